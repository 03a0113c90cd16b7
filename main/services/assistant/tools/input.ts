/** Reading what the model passed to a tool. */

import { addDays, daysBetween, isCalendarDay } from '../../../../shared/days.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { clamp, roundHalfUp } from '../../../../shared/rounding.ts';
import { isPlainObject } from '../../../../shared/settings/merge.ts';
import type { Days } from '../../reports/records.ts';
import type { ToolContext, ToolInput } from './tool.ts';

/**
 * Counted with both end days, hence the `<` and the `1 -` in `period`.
 */
const LONGEST_PERIOD_DAYS = 731;

/**
 * Anything but a string or a number reads as empty, so callers need to test only for that.
 */
export function text(given: unknown, max = 200): string {
  return typeof given === 'string' || typeof given === 'number' ? String(given).trim().slice(0, max) : '';
}

/**
 * `Number('')` is 0, so empty text is turned into NaN first. Blank input gives undefined, while
 * "0" gives 0.
 */
export function numberOf(given: unknown): number | undefined {
  const number = Number(text(given) || Number.NaN);
  return Number.isFinite(number) ? number : undefined;
}

/** A whole number within bounds. Zero counts as not given. */
export function bounded(given: unknown, least: number, most: number, fallback: number): number {
  return clamp(roundHalfUp(numberOf(given) || fallback), least, most);
}

export function choice<const Value extends string>(
  given: unknown,
  values: readonly Value[],
): Value | undefined {
  return values.find((value) => value === given);
}

/** A record's number. A longer row of digits is a barcode or a SKU. */
export function idOf(given: unknown): number | undefined {
  // "42" and "#42" both give 42. A leading zero or an eighth digit gives undefined.
  const digits = /^#?([1-9]\d{0,6})$/.exec(text(given))?.[1];
  return digits ? Number(digits) : undefined;
}

export function dayOf(given: unknown): string | undefined {
  return typeof given === 'string' && isCalendarDay(given) ? given : undefined;
}

/** Every comma groups: "12,50" is 1,250. The card shows the amount as it was understood. */
export function toMinor(given: unknown, decimals: number): number | undefined {
  // Currency signs and spaces go along with the commas: "1,250.50" with two decimals becomes
  // 1250.5 × 100 = 125050.
  const amount = numberOf(typeof given === 'string' ? given.replace(/[^\d.-]/g, '') : given);
  return amount === undefined ? undefined : roundMoney(amount * 10 ** decimals);
}

/**
 * An entry that is not an object becomes an empty one instead of vanishing, so the others keep
 * their positions.
 */
export function recordsOf(given: unknown, most: number): ToolInput[] {
  return Array.isArray(given) ? given.slice(0, most).map((entry) => (isPlainObject(entry) ? entry : {})) : [];
}

/**
 * With nothing given and today 10 May, seven days run from 4 to 10 May. Days that cannot be read
 * count as not given, a pair in the wrong order is swapped, and too long a period loses its
 * earliest days.
 */
export function period({ today }: Pick<ToolContext, 'today'>, input: ToolInput, defaultDays = 7): Days {
  const given = dayOf(input.to) ?? today;
  const end = given > today ? today : given;
  const start = dayOf(input.from) ?? addDays(end, 1 - defaultDays);
  const [from, to] = start > end ? [end, start] : [start, end];
  return {
    from: daysBetween(from, to) < LONGEST_PERIOD_DAYS ? from : addDays(to, 1 - LONGEST_PERIOD_DAYS),
    to,
  };
}
