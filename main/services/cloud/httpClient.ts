import { open } from 'node:fs/promises';

import { isLoopbackHost } from '../../../shared/cloud/serviceUrl.ts';
import type { ClientInfo } from '../../host/heartbeat.ts';
import { parseJson } from '../../json.ts';
import { ApiError, hasStatus, noReply, refusal } from './apiError.ts';
import { readAiEvents, readSyncEvents, type SyncEventHandlers, textChunks } from './eventStreams.ts';
import type { AiTurnRequest } from './wire.ts';

const DEFAULT_TIMEOUT_MS = 15_000;
/** Bytes a millisecond. The count of a whole supermarket has two megabytes, and all later changes wait behind it. */
const SLOWEST_UPLOAD = 10;
const AI_IDLE_MS = 60_000;
const LIVE_SYNC_IDLE_MS = 45_000;
const JSON_TYPE = 'application/json';
const JSON_OR_BYTES = `${JSON_TYPE}, application/octet-stream`;
const EVENT_STREAM = 'text/event-stream';

export type ApiClientOptions = {
  baseUrl: string;
  deviceId: string;
  appVersion: string;
  token?: string | null;
  timeoutMs?: number;
  fetchImpl?: typeof fetch;
};

/** `auth: false` leaves the token out. */
type CallOptions = { method?: string; auth?: boolean };
export type RawOptions = CallOptions & {
  body?: RequestInit['body'];
  contentType?: string;
  timeoutMs?: number;
};

type RawReply = { status: number; headers: Headers; bytes: Buffer };

/** How `ApiClient` talks to a server: headers, time-outs, streams and errors. It never retries. */
export class HttpClient {
  /** Process-wide hooks that the host sets at start-up. Their failures are ignored. */
  static readonly hooks: {
    clientInfo?: () => ClientInfo | undefined;
    onUpdateRequest?: (version: string) => void;
  } = {};

  #options: ApiClientOptions;
  /** How far this computer's clock was ahead of the server's at its last answer; below 0, behind it. */
  clockAheadMs: number | null = null;

  constructor(options: ApiClientOptions) {
    this.#options = { ...options };
  }

  setToken(token: string | null): void {
    this.#options.token = token;
  }

  setBaseUrl(baseUrl: string): void {
    this.#options.baseUrl = baseUrl;
  }

  /** The headers that say which device and version is calling. */
  identity(): Record<string, string> {
    const info = ignoringFailure(() => HttpClient.hooks.clientInfo?.());
    return {
      'x-device-id': this.#options.deviceId,
      'x-app-version': info?.version || this.#options.appVersion,
      ...(info?.platform && { 'x-app-platform': info.platform }),
      ...(info?.channel && { 'x-update-channel': info.channel }),
      ...(info?.available && { 'x-update-available': info.available }),
    };
  }

  /** A JSON call. A reply that is not JSON, such as a hotspot's login page, counts as being offline. */
  request<Reply = unknown>(
    path: string,
    { body, json = JSON.stringify(body), ...call }: CallOptions & { body?: unknown; json?: string } = {},
  ): Promise<Reply> {
    const sending = (json?.length ?? 0) / SLOWEST_UPLOAD;
    const timeout = this.#options.timeoutMs ?? DEFAULT_TIMEOUT_MS;
    return withTimeout(timeout + sending, async (signal, restart) => {
      const init = { ...call, body: json, contentType: JSON_TYPE };
      const response = await this.#send(path, JSON_TYPE, init, signal);
      let text = '';
      // Cut short, a page of changes that is long for a slow line would never be read, nor any after it.
      for await (const chunk of textChunks(response.body ?? [], restart)) text += chunk;
      const value = JSON.parse(text || '{}');
      if (!response.ok) throw refusal(response.status, value);
      return value;
    });
  }

  /** A call whose body and reply pass through unchanged. */
  raw(path: string, init: RawOptions = {}): Promise<RawReply> {
    return withTimeout(init.timeoutMs ?? this.#options.timeoutMs ?? DEFAULT_TIMEOUT_MS, async (signal) => {
      const response = await this.#send(path, JSON_OR_BYTES, init, signal);
      await throwIfRefused(response);
      const { status, headers } = response;
      return { status, headers, bytes: Buffer.from(await response.arrayBuffer()) };
    });
  }

  /** Like `raw`, for a reply too large to hold in memory: its body is written to the file `target`. */
  async download(path: string, target: string, init: RawOptions = {}): Promise<Headers> {
    await using file = await open(target, 'w', 0o600);
    return await withTimeout(init.timeoutMs ?? DEFAULT_TIMEOUT_MS, async (signal) => {
      const response = await this.#send(path, JSON_OR_BYTES, init, signal);
      await throwIfRefused(response);
      for await (const chunk of response.body ?? []) {
        // A full disk is not a lost connection.
        await file
          .appendFile(chunk)
          .catch((error) => Promise.reject(new ApiError(507, error.message, 'disk')));
      }
      return response.headers;
    });
  }

  /** One step of the assistant's answer, event by event. It times out only when the server falls silent. */
  async aiTurn(
    body: AiTurnRequest,
    onEvent: (name: string, value: unknown) => void,
    { idleMs = AI_IDLE_MS, signal }: { idleMs?: number; signal?: AbortSignal } = {},
  ): Promise<void> {
    const idle = startTimer(idleMs, signal);
    try {
      const init = { method: 'POST', body: JSON.stringify(body), contentType: JSON_TYPE };
      const response = await this.#send('/api/ai/turn', EVENT_STREAM, init, idle.signal);
      await throwIfRefused(response);
      if (!response.body) throw new ApiError(0, 'The server sent nothing back', 'empty_stream');
      await readAiEvents(response.body, onEvent, idle.restart);
    } catch (error) {
      if (error instanceof ApiError) throw error;
      throw signal?.aborted ? new ApiError(0, 'Stopped', 'stopped') : noReply(idle.signal.aborted);
    } finally {
      idle.release();
    }
  }

  /**
   * Listens to the wake-up stream of live sync: true once a stream has run and ended, false when the server offers
   * none. A lost stream is a plain error.
   */
  async watchSync(handlers: SyncEventHandlers, signal: AbortSignal): Promise<boolean> {
    const subscription = await this.#liveSubscription();
    if (!subscription || signal.aborted) return false;
    const url = URL.parse(subscription.url);
    const secure = url?.protocol === 'https:' || (url?.protocol === 'http:' && isLoopbackHost(url.hostname));
    if (!url || !secure || url.username || url.password) throw new Error('Live sync requires HTTPS');

    const idle = startTimer(LIVE_SYNC_IDLE_MS, signal);
    try {
      // The stream may be another party's, so it gets neither the device's token nor its headers.
      const response = await (this.#options.fetchImpl ?? fetch)(url, {
        headers: { accept: EVENT_STREAM, authorization: `Bearer ${subscription.token}` },
        redirect: 'error',
        signal: idle.signal,
      });
      if (!response.ok || !response.body || !response.headers.get('content-type')?.includes(EVENT_STREAM)) {
        throw new Error('Live sync connection unavailable');
      }
      await readSyncEvents(response.body, handlers, idle.restart);
      return true;
    } finally {
      idle.release();
    }
  }

  async #liveSubscription(): Promise<{ url: string; token: string } | undefined> {
    try {
      return (await this.request<{ subscription?: { url: string; token: string } }>('/api/sync/live'))
        .subscription;
    } catch (error) {
      if (hasStatus(error, 404, 405)) return undefined;
      throw error;
    }
  }

  async #send(path: string, accept: string, init: RawOptions, signal: AbortSignal): Promise<Response> {
    const { baseUrl, token, fetchImpl = fetch } = this.#options;
    const { method = 'GET', body, contentType, auth = true } = init;
    const response = await fetchImpl(baseUrl.replace(/\/$/, '') + path, {
      method,
      body,
      signal,
      headers: {
        accept,
        ...(contentType && { 'content-type': contentType }),
        ...this.identity(),
        ...(token && auth && { authorization: `Bearer ${token}` }),
      },
      // A redirected POST would arrive as a GET without its body, and its 200 would count as success.
      redirect: method === 'GET' ? 'follow' : 'manual',
      // With any other pair of values, fetch keeps all that it sent in memory, to be able to send it again.
      ...(body instanceof Blob && { redirect: 'error', window: null }),
    });
    const serverTime = Date.parse(response.headers.get('date') ?? '');
    this.clockAheadMs = Number.isNaN(serverTime) ? null : Date.now() - serverTime;
    const wantedVersion = response.headers.get('x-update-request')?.trim();
    if (wantedVersion) ignoringFailure(() => HttpClient.hooks.onUpdateRequest?.(wantedVersion));
    return response;
  }
}

async function throwIfRefused(response: Response): Promise<void> {
  if (!response.ok) throw refusal(response.status, parseJson(await response.text()));
}

async function withTimeout<T>(
  ms: number,
  call: (signal: AbortSignal, restart: () => void) => Promise<T>,
): Promise<T> {
  const timer = startTimer(ms);
  try {
    return await call(timer.signal, timer.restart);
  } catch (error) {
    throw error instanceof ApiError ? error : noReply(timer.signal.aborted);
  } finally {
    timer.release();
  }
}

/** A signal that fires when the time runs out or `stop` fires. `release` also drops a connection left open. */
function startTimer(ms: number, stop?: AbortSignal) {
  const controller = new AbortController();
  const abort = () => controller.abort();
  let timer = setTimeout(abort, ms).unref();
  if (stop?.aborted) abort();
  stop?.addEventListener('abort', abort);
  return {
    signal: controller.signal,
    restart() {
      clearTimeout(timer);
      timer = setTimeout(abort, ms).unref();
    },
    release() {
      clearTimeout(timer);
      stop?.removeEventListener('abort', abort);
      abort();
    },
  };
}

function ignoringFailure<T>(hook: () => T): T | undefined {
  try {
    return hook();
  } catch {
    return undefined;
  }
}
