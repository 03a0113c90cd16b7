import { randomUUID } from 'node:crypto';

/** The current time as an ISO timestamp in UTC. */
export function now(): string {
  return new Date().toISOString();
}

export function uuid(): string {
  return randomUUID();
}
