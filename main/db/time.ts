import { randomUUID, randomUUIDv7 } from 'node:crypto';

let written = { at: Number.NaN, text: '' };

/** The current time as an ISO timestamp in UTC. Each save asks many times within a millisecond. */
export function now(): string {
  const at = Date.now();
  if (at !== written.at) written = { at, text: new Date(at).toISOString() };
  return written.text;
}

/**
 * The time of a change to what was last changed at `previous`. A computer whose clock is ahead may have written that,
 * and whoever changes it afterwards is later all the same.
 */
export function changeTime(previous: unknown): string {
  const at = now();
  if (!(String(previous ?? '') > at)) return at;
  const before = Date.parse(String(previous));
  return Number.isNaN(before) ? at : new Date(before + 1).toISOString();
}

/** What is dated later was written where the clock was ahead by more than a day. */
export const aDayAhead = () => new Date(Date.now() + 24 * 60 * 60 * 1000).toISOString();

/**
 * SQL for the latest time that a right clock can have written, with `aDayAhead` as the second parameter. A clock that has
 * fallen back here, as with an empty battery, is behind the server's when this computer last read from it.
 */
export const LATEST = `MAX(?2, COALESCE(
  (SELECT strftime('%Y-%m-%dT%H:%M:%fZ', value, '+1 day') FROM sync_state WHERE key = 'server_time'), ''))`;

/** The same as SQL for an update of the column that holds the time, with the current time as its parameter. */
export const changeTimeSql = (column: string) =>
  `(SELECT COALESCE(iif(${column} > at, strftime('%Y-%m-%dT%H:%M:%fZ', ${column}, '+0.001 seconds'), NULL), at)
    FROM (SELECT ? AS at))`;

export function uuid(): string {
  return randomUUID();
}

let latest = { time: '', place: 0 };

/**
 * For a new row. It begins with the time, so the rows of one sale share a page of their index and don't write one each.
 * Those of one millisecond sort in the order in which they were written, on every computer.
 */
export function rowUuid(): string {
  const id = randomUUIDv7();
  const time = id.slice(0, 13);
  latest = { time, place: time === latest.time ? Math.min(latest.place + 1, 0xfff) : 0 };
  return `${time}-7${latest.place.toString(16).padStart(3, '0')}${id.slice(18)}`;
}

/** When such a uuid was made, or null for one without a time. */
export function timeOfUuid(id: string): string | null {
  const [, high, low] = /^([\da-f]{8})-([\da-f]{4})-7/i.exec(id) ?? [];
  return high && low ? new Date(Number.parseInt(high + low, 16)).toISOString() : null;
}
