import { randomUUID, randomUUIDv7 } from 'node:crypto';

/** The current time as an ISO timestamp in UTC. */
export function now(): string {
  return new Date().toISOString();
}

export function uuid(): string {
  return randomUUID();
}

/** For a new row. It begins with the time, so the rows of one sale share a page of their index and don't write one each. */
export function rowUuid(): string {
  return randomUUIDv7();
}
