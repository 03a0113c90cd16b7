import { createHash } from 'node:crypto';
import { textOfRequest } from '../../shared/link/retries.ts';
import type { NodeSqliteDriver, NotPromise } from '../db/driver.ts';
import { now } from '../db/time.ts';
import type { Channel } from './contract.ts';

/**
 * Idempotency. A request that moves money or stock may arrive twice, after a double click or a retry. With a request
 * key it runs once, and repeats get the first answer.
 */

const KEEP_KEYS_DAYS = 7;
const KEEP_ANSWER_BYTES = 256 * 1024;
const DAY = 86_400_000;

/**
 * The only once-only channels whose handlers may be async: one waits for a printer, the other for requests of
 * its own. Their key is stored after their writes, so each must itself refuse to do finished work again.
 */
const ASYNC_ONCE_CHANNELS = ['ai.proposals.approve', 'printing.retryJob'] as const satisfies Channel[];
export type AsyncOnceChannel = (typeof ASYNC_ONCE_CHANNELS)[number];

export function isAsyncOnceChannel(channel: string): boolean {
  return ASYNC_ONCE_CHANNELS.some((name) => name === channel);
}

/** What a window sends beside a request's own fields. A repeated request may bring another `booked_so_far`. */
export type BesideRequest = { request_key?: string; booked_so_far?: unknown };

export function splitRequest(payload: unknown): { key: string | null; bookedSoFar?: unknown; rest: unknown } {
  if (payload === null || typeof payload !== 'object' || Array.isArray(payload)) {
    return { key: null, rest: payload };
  }
  const { request_key: key, booked_so_far: bookedSoFar, ...rest } = payload as BesideRequest;
  return {
    key: typeof key === 'string' && key.length >= 8 ? key.slice(0, 100) : null,
    bookedSoFar,
    rest,
  };
}

const inFlight = new WeakMap<NodeSqliteDriver, Map<string, Promise<unknown>>>();

export async function once(
  ctx: { readonly db: NodeSqliteDriver },
  channel: string,
  key: string,
  payload: unknown,
  run: () => unknown,
): Promise<unknown> {
  const { db } = ctx;
  const onceId = `${channel}:${key}:${fingerprint(payload)}`;
  let running = inFlight.get(db);
  if (!running) {
    running = new Map();
    inFlight.set(db, running);
  }
  const first = running.get(onceId);
  if (first) return first;
  const work = runFirst(db, onceId, channel, run);
  running.set(onceId, work);
  try {
    return await work;
  } finally {
    running.delete(onceId);
  }
}

async function runFirst(
  db: NodeSqliteDriver,
  onceId: string,
  channel: string,
  run: () => unknown,
): Promise<unknown> {
  const stored = db
    .prepare<{ result_json: string | null }>('SELECT result_json FROM request_keys WHERE key = ?')
    .get(onceId);
  if (stored) return stored.result_json === null ? null : JSON.parse(stored.result_json);
  if (isAsyncOnceChannel(channel)) {
    const answer = await run();
    storeAnswer(db, onceId, channel, answer);
    return answer;
  }
  // The handler's writes and its stored answer are committed together. A promise rolls both back.
  return db.transaction(() => {
    const answer = run() as NotPromise;
    storeAnswer(db, onceId, channel, answer);
    return answer;
  });
}

function storeAnswer(db: NodeSqliteDriver, onceId: string, channel: string, answer: unknown): void {
  const json = answer === undefined ? null : JSON.stringify(answer);
  db.prepare('INSERT INTO request_keys (key, channel, result_json, created_at) VALUES (?, ?, ?, ?)').run(
    onceId,
    channel,
    json !== null && json.length <= KEEP_ANSWER_BYTES ? json : null,
    now(),
  );
}

/** Stores the key of a request whose answer is not kept. Whether it is new. */
export function storeKey(db: NodeSqliteDriver, key: string, channel: string): boolean {
  const insert =
    'INSERT INTO request_keys (key, channel, created_at) VALUES (?, ?, ?) ON CONFLICT DO NOTHING';
  return db.prepare(insert).run(key, channel, now()).changes > 0;
}

export function hasKey(db: NodeSqliteDriver, key: string): boolean {
  return db.prepare('SELECT 1 FROM request_keys WHERE key = ?').get(key) !== undefined;
}

function fingerprint(payload: unknown): string {
  return createHash('sha256').update(textOfRequest(payload)).digest('hex').slice(0, 16);
}

export function pruneRequestKeys(ctx: { readonly db: NodeSqliteDriver }): void {
  const oldest = new Date(Date.now() - KEEP_KEYS_DAYS * DAY).toISOString();
  ctx.db.prepare('DELETE FROM request_keys WHERE created_at < ?').run(oldest);
}
