import { rowUuid, timeOfUuid } from '../../db/time.ts';

/**
 * A reset's id begins with its time, and the other computers keep what they have made since. Their clocks may be minutes apart, so that
 * is the server's time. `aheadMs` is how far this computer's clock is ahead of it.
 */

/** The server tells its time in whole seconds, and takes a moment to answer. */
const SAME_MS = 5000;
const differenceOf = (aheadMs: number | null) => (Math.abs(aheadMs ?? 0) < SAME_MS ? 0 : aheadMs!);

export function newResetId(aheadMs: number | null): string {
  const time = (Date.now() - differenceOf(aheadMs)).toString(16).padStart(12, '0');
  return `${time.slice(0, 8)}-${time.slice(8)}${rowUuid().slice(13)}`;
}

/** When a reset was made, by this computer's clock. Null for an id without a time, as older computers make them. */
export function timeOfReset(resetId: string, aheadMs: number | null): string | null {
  const time = timeOfUuid(resetId);
  return time && new Date(Date.parse(time) + differenceOf(aheadMs)).toISOString();
}
