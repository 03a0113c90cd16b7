import { randomUUID } from 'node:crypto';

/** The current moment, as records carry it. */
export function now(): string {
  return new Date().toISOString();
}

export function uuid(): string {
  return randomUUID();
}
