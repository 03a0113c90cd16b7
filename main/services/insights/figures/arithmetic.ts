import { percent } from '../../reports/query.ts';

/** A part in percent of a whole, to one decimal; 0 when the whole is 0. */
export const share = percent;

/** The change in percent, null without an earlier figure. A loss that shrinks is a rise. */
export function pct(now: number, before: number): number | null {
  return before === 0 ? null : percent(now - before, Math.abs(before));
}

/** 0 when there is nothing to divide by. */
export function per(amount: number, count: number): number {
  return count ? amount / count : 0;
}
