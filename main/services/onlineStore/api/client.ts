import { english } from '../../../../shared/i18n/english.ts';
import { errorText } from '../../../errors.ts';
import { parseJson } from '../../../json.ts';
import { ADDRESS_ADVICE, hasStatus, httpError, WooHttpError } from './errors.ts';
import type { RateLimiter, Sleep } from './rateLimiter.ts';
import type { WooAnswer, WooRequest, WooTransport } from './transport.ts';
import type { BatchAnswer, StoreBody, StoreRecord } from './types.ts';

const IN_REQUEST_TRIES = 3;
/** The most records that the store answers in a page, or takes in a batch. */
export const PAGE_SIZE = 100;
/** How many smaller pages stand for one that the store fails over. */
const PARTS = 10;
/** Longer waits are left to the job queue. */
const LONGEST_WAIT = 30_000;

type Method = WooRequest['method'];
export type Query = Record<string, string | number | boolean | readonly number[] | null | undefined>;
export type WooCallInfo = { method: Method; path: string; status: number; ms: number; error?: string };
export type WooPage<T> = { items: T[]; total: number | null; totalPages: number | null; last: boolean };

export type WooClientOptions = {
  storeUrl: string;
  key: string;
  secret: string;
  transport: WooTransport;
  limiter: RateLimiter;
  sleep: Sleep;
  allowTls12?: boolean;
  authInQuery?: boolean;
  /** Called after every attempt. */
  onCall?: (call: WooCallInfo) => void;
  /** Called for a record that the store fails to list, with its id where that alone can be read. */
  onUnreadable?: (path: string, record: { id: number | undefined; before: number | undefined }) => void;
  timeoutMs?: number;
  signal?: AbortSignal;
};

/** The REST API of one store. Every failure is a `WooHttpError`. */
export class WooClient {
  /** The TLS version of the latest answer. */
  lastTls: string | null = null;
  /** When the store gave its latest answer, by its own clock. */
  answeredAt = '';
  readonly #options: WooClientOptions;
  readonly #answersAfter = new WeakMap<WooHttpError, Promise<boolean>>();

  constructor(options: WooClientOptions) {
    this.#options = options;
  }

  async get<T>(path: string, query: Query = {}): Promise<T> {
    return (await this.#request<T>('GET', path, query)).data;
  }

  async post<T>(path: string, body: StoreBody): Promise<T> {
    return (await this.#request<T>('POST', path, {}, body)).data;
  }

  async put<T>(path: string, body: StoreBody): Promise<T> {
    return (await this.#request<T>('PUT', path, {}, body)).data;
  }

  async delete(path: string, query: Query): Promise<void> {
    await this.#request('DELETE', path, query);
  }

  batch<T>(path: string, operations: { create: StoreBody[]; update: StoreBody[] }): Promise<BatchAnswer<T>> {
    return this.post(`${path}/batch`, operations);
  }

  async page<T>(path: string, query: Query, page = 1, perPage = PAGE_SIZE): Promise<WooPage<T>> {
    const { data, headers } = await this.#request<T[]>('GET', path, { ...query, page, per_page: perPage });
    // Taken for an empty list, it would unlink every product that was asked for.
    if (!Array.isArray(data)) throw unreadableAnswer(200);
    const count = (name: string) => (/^\d+$/.test(headers[name] ?? '') ? Number(headers[name]) : null);
    const totalPages = count('x-wp-totalpages');
    const last = data.length === 0 || (totalPages === null ? data.length < perPage : page >= totalPages);
    return { items: data.filter(hasId), total: count('x-wp-total'), totalPages, last };
  }

  /**
   * A page of a list that is walked. Some stores fail over a single broken record, or take too long for a full page. It
   * then comes in smaller ones, and without what can't be read at all. The list of one product's variations is left to it.
   */
  async pageInParts<T extends StoreRecord>(
    path: string,
    query: Query,
    page: number,
    perPage = PAGE_SIZE,
  ): Promise<Pick<WooPage<T>, 'items' | 'last'> & { isWhole: boolean }> {
    let failure: unknown;
    try {
      return { ...(await this.page<T>(path, query, page, perPage)), isWhole: true };
    } catch (error) {
      // What the store refuses to list at all, no smaller page brings.
      if (perPage === 1 || path.includes('/') || hasStatus(error, 400) || !(await this.stillAnswers(error)))
        throw error;
      failure = error;
    }
    const size = perPage / PARTS;
    const items: T[] = [];
    let isWhole = true;
    for (let part = 1; part <= PARTS; part++) {
      const found = await this.pageInParts<T>(path, query, (page - 1) * PARTS + part, size).catch(
        async (error) => {
          if (size > 1 || !(await this.stillAnswers(error))) throw error;
          const place = (page - 1) * PARTS + part;
          const named = await this.page<T>(path, { ...query, _fields: 'id' }, place, 1).catch(() => null);
          this.#options.onUnreadable?.(path, { id: named?.items[0]?.id, before: items.at(-1)?.id });
          return { items: [], last: false, isWhole: false };
        },
      );
      items.push(...found.items);
      isWhole &&= found.isWhole;
      if (found.last) return { items, last: true, isWhole };
    }
    if (items.length === 0) throw failure;
    return { items, last: false, isWhole };
  }

  /**
   * Whether the store answers other requests after it has failed with this one. The fault then lies in what was asked, such
   * as a broken record, or a text that a firewall takes for an attack.
   */
  async stillAnswers(failure: unknown): Promise<boolean> {
    return failure instanceof WooHttpError && !failure.concernsConnection && this.answersAfter(failure);
  }

  /** Whether the store still shows anything. It is asked once for each failure, however often that is handed on. */
  answersAfter(failure: WooHttpError): Promise<boolean> {
    const answers = this.#answersAfter.get(failure) ?? this.#answers();
    this.#answersAfter.set(failure, answers);
    return answers;
  }

  async #answers(): Promise<boolean> {
    const ask = (path: string) => this.#request('GET', path, { per_page: 1 }, undefined, 1);
    try {
      await ask('products/categories');
    } catch (error) {
      // One that only fails with its categories may still show its orders.
      if (hasStatus(error, 0, 401)) return false;
      return ask('orders').then(
        () => true,
        () => false,
      );
    }
    return true;
  }

  /** For `catch`: null where the store fails with this request only, or the keys have no right to it. */
  readonly nullUnlessDown = async (failure: unknown): Promise<null> => {
    if (hasStatus(failure, 403) || (await this.stillAnswers(failure))) return null;
    throw failure;
  };

  /** Walks a list. The next page is fetched only when the caller has handled the last one. */
  async *eachPage<T extends StoreRecord>(
    path: string,
    query: Query,
    startPage = 1,
  ): AsyncGenerator<{ items: T[]; page: number }> {
    for (let page = startPage; ; page++) {
      const { items, last } = await this.pageInParts<T>(path, query, page);
      if (items.length > 0) yield { items, page };
      if (last) return;
    }
  }

  async #request<T>(method: Method, path: string, query: Query, body?: StoreBody, tries = IN_REQUEST_TRIES) {
    const { limiter, sleep, onCall, signal } = this.#options;
    for (let attempt = 1; ; attempt++) {
      await limiter.take();
      const began = performance.now();
      try {
        const answer = await this.#send(method, path, query, body);
        const { status, headers } = answer;
        if (status < 200 || status > 299) throw httpError(answer);
        const data = method === 'DELETE' ? {} : readJson(answer.body);
        if (typeof data !== 'object' || data === null) throw unreadableAnswer(status);
        const answered_at = new Date(Date.parse(headers.date ?? '') || Date.now()).toISOString();
        for (const record of Array.isArray(data) ? data.filter(Boolean) : [data])
          Object.assign(record, { answered_at });
        this.answeredAt = answered_at;
        onCall?.({ method, path, status, ms: performance.now() - began });
        return { data: data as T, headers };
      } catch (failure) {
        signal?.throwIfAborted();
        const error = failure instanceof WooHttpError ? failure : networkError(errorText(failure));
        const { status, retryable, retryAfterMs } = error;
        onCall?.({ method, path, status, ms: performance.now() - began, error: errorText(failure) });
        if (retryAfterMs) limiter.backOff(retryAfterMs);
        if (!retryable || attempt === tries || (retryAfterMs ?? 0) > LONGEST_WAIT) throw error;
        if (method === 'POST' && creates(body) && !WAS_TURNED_AWAY.includes(status)) throw error;
        await sleep(retryAfterMs ?? 1000 * attempt);
      }
    }
  }

  async #send(method: Method, path: string, query: Query, body: StoreBody | undefined): Promise<WooAnswer> {
    const { storeUrl, key, secret, authInQuery, allowTls12, timeoutMs = 30_000, signal } = this.#options;
    const url = new URL(`${storeUrl}/wp-json/wc/v3/${path}`);
    const parameters = { ...query, ...(authInQuery && { consumer_key: key, consumer_secret: secret }) };
    for (const [name, value] of Object.entries(parameters)) {
      if (value !== null && value !== undefined) url.searchParams.set(name, String(value));
    }
    const answer = await this.#options.transport({
      method,
      url: url.href,
      headers: {
        accept: 'application/json',
        'user-agent': 'Zorvaline-WooCommerce/1',
        ...(body && { 'content-type': 'application/json' }),
        ...(!authInQuery && { authorization: `Basic ${Buffer.from(`${key}:${secret}`).toString('base64')}` }),
      },
      body: body && JSON.stringify(body),
      timeoutMs,
      minTls: allowTls12 ? 'TLSv1.2' : 'TLSv1.3',
      signal,
    });
    this.lastTls = answer.tls ?? this.lastTls;
    return answer;
  }
}

/**
 * A slow store may have made the records although its answer was lost. Whoever asked looks for them before it asks again. Only
 * where the store was too busy to begin, nothing was made.
 */
const creates = (body: StoreBody | undefined) => !Array.isArray(body?.create) || body.create.length > 0;
const WAS_TURNED_AWAY = [429, 503];

/** Nothing else can be told apart from the store's other records. */
const hasId = (record: unknown) =>
  Number.isSafeInteger(Number((record as StoreRecord | null)?.id)) && Number((record as StoreRecord).id) > 0;

/** A host that shows PHP's notices puts them before the JSON, which has a line of its own. */
function readJson(body: string): unknown {
  return parseJson(body) ?? parseJson(body.slice(body.search(/^[[{]/m)));
}

/** A maintenance page, a firewall's challenge or the shop's front page, sent with a status of success. */
function unreadableAnswer(status: number): WooHttpError {
  const message = `The website did not answer with WooCommerce data. ${ADDRESS_ADVICE} A firewall or a maintenance page may also be in the way.`;
  return new WooHttpError(message, status, 'unreadable', true);
}

function networkError(reason: string): WooHttpError {
  if (/protocol version|wrong version|unsupported protocol|\balert /i.test(reason)) {
    const message =
      'The website does not support TLS 1.3. Ask the host to enable it, or allow TLS 1.2 for this connection.';
    return new WooHttpError(message, 0, 'tls', false);
  }
  const problem = /certificate/i.test(reason)
    ? "this computer does not trust the website's certificate. Ask the host to install a valid one with its whole chain."
    : reason;
  return new WooHttpError(english('errors.stored.store_not_reached', { problem }), 0, 'network', true);
}
