/** The cloud service's AI relay, which writes the assistant's words. Whatever it sends is outside input. */

import { randomBytes } from 'node:crypto';

import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { AppContext } from '../../host/context.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError, noReply } from '../cloud/apiError.ts';
import type { AiTurnRequest } from '../cloud/wire.ts';
import type { RelayStatus } from './records.ts';

/**
 * Only two calls of the client are asked for, so any object with these two can stand in as a
 * relay.
 */
export type AiRelay = Pick<ApiClient, 'aiStatus' | 'aiTurn'>;

/**
 * The input is unknown because it comes from outside: whoever runs the call must check it first.
 * The signature is carried along as it came.
 */
export type ToolCall = { type: 'tool_call'; id: string; name: string; input: unknown; signature?: unknown };
export type RelayPart =
  | { type: 'text'; text: string }
  | ToolCall
  | { type: 'tool_result'; tool_call_id: string; content: string; is_error?: true };
export type RelayMessage = { role: 'user' | 'assistant'; content: RelayPart[] };

export const NO_RELAY = 'ai_no_relay';
const STATUS_CACHE_MS = 60_000;

/** None while this computer has no token for the cloud service. */
export function relayFor(app: AppContext): AiRelay | undefined {
  // Asked anew on each call and not kept, so a token gained or lost shows at the next call.
  return app.cloud.serviceClient({ override: 'ZVL_AI_RELAY_URL' });
}

/**
 * Joins the prefix, the time in base 36 and 40 random bits. Five bytes stay below 2^40, well
 * within the whole numbers that JavaScript holds exactly. The random part is not padded, so the
 * length of an id can vary.
 */
export function newTurnId(prefix: 't' | 'b'): string {
  return `${prefix}${Date.now().toString(36)}${randomBytes(5).readUIntBE(0, 5).toString(36)}`;
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
/**
 * Makes a count fit to add up: 12.4 gives 12, while -3, NaN, a string or 1e9 and above give 0.
 */
const countOf = (value: unknown) =>
  typeof value === 'number' && value > 0 && value < 1e9 ? Math.round(value) : 0;

type StepListener = {
  signal?: AbortSignal;
  onText?(delta: string): void;
  onUsage?(input: number, output: number): void;
};

/** Sends one step and reads its stream to the end. */
export async function relayStep(relay: AiRelay, request: AiTurnRequest, listener: StepListener = {}) {
  // An empty stop means that the last event has not come yet; the check after the stream relies on
  // it.
  const step = { text: '', calls: [] as ToolCall[], stop: '' };
  const onEvent = (name: string, value: unknown) => {
    // An event that is not a plain object is read as an empty one, so each field below falls back
    // to its default instead of throwing.
    const event = isPlainObject(value) ? value : {};
    if (name === 'text') {
      step.text += textOf(event.delta);
      listener.onText?.(textOf(event.delta));
    } else if (name === 'tool_call') {
      const { id, input, signature } = event;
      step.calls.push({
        type: 'tool_call',
        id: textOf(id),
        name: textOf(event.name),
        input: input ?? {},
        signature,
      });
    } else if (name === 'usage') {
      listener.onUsage?.(countOf(event.input_tokens), countOf(event.output_tokens));
    } else if (name === 'done') {
      // A last event without a reason still counts as an end. Left empty, it would look like a
      // stream that broke off.
      step.stop = textOf(event.stop) || 'end';
    } else if (name === 'error') {
      throw new ApiError(502, textOf(event.message), textOf(event.code) || 'provider_error');
    }
  };
  await relay.aiTurn(request, onEvent, { signal: listener.signal });
  // A stream without its last event broke off, and half an answer must not pass for a whole one.
  if (!step.stop) throw noReply(false);
  return step;
}

/**
 * Keyed weakly by the app, so a cached status does not keep an app in memory once nothing else
 * uses it.
 */
const statusCache = new WeakMap<AppContext, { status: RelayStatus; readAt: number }>();

/** Never fails: a relay that can't be reached is one that is not available. */
export async function relayStatus(app: AppContext): Promise<RelayStatus> {
  const cached = statusCache.get(app);
  // The absolute value covers a clock that is set back. After a jump of an hour the difference is
  // -3,600,000, which without it would pass as fresh until the clock caught up.
  if (cached && Math.abs(Date.now() - cached.readAt) < STATUS_CACHE_MS) return cached.status;
  const relay = relayFor(app);
  // This answer is not cached, so the assistant becomes available as soon as there is a token,
  // without a wait of a minute.
  if (!relay) return { available: false, code: NO_RELAY, message: null, allowance: null };
  const status = await askStatus(relay);
  // A failed attempt is cached too, so an unreachable relay is asked about once a minute at most
  // when calls follow one another. The time is taken after the reply, not before.
  statusCache.set(app, { status, readAt: Date.now() });
  return status;
}

async function askStatus(relay: AiRelay): Promise<RelayStatus> {
  try {
    // Unpacked inside the try, so an empty reply ends in the catch like any other failure.
    const { available, code, message, allowance = null } = await relay.aiStatus();
    return {
      available: available === true,
      code: textOf(code) || null,
      message: textOf(message) || null,
      allowance,
    };
  } catch (error) {
    // Errors of another kind, such as a reply that can't be unpacked, are reported as no reply at
    // all.
    const { code, message } = error instanceof ApiError ? error : noReply(false);
    return { available: false, code, message, allowance: null };
  }
}

/**
 * For use when something has changed that makes the last status stale; the next relayStatus then
 * asks the relay again.
 */
export function dropStatusCache(app: AppContext): void {
  statusCache.delete(app);
}
