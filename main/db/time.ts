import { randomUUID } from 'node:crypto';

/** The current time as an ISO timestamp in UTC. */
export function now(): string {
  return new Date().toISOString();
}

/** The current date in UTC. */
export function today(): string {
  return now().slice(0, 10);
}

export function uuid(): string {
  return randomUUID();
}
