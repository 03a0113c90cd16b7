import {
  clockOffsets,
  DAY_ALONE,
  dayWindow,
  type Instant,
  localDate,
  localInstant,
  localMoment,
  type TimeZone,
} from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { getSettings, updateSettings } from './settings.ts';

/**
 * The business's days and hours. They follow its own clock, wherever this computer stands; stored moments stay UTC, and
 * a moment is compared with a day through these functions alone.
 */

type Business = Pick<ServiceContext, 'db'>;

export function today(business: Business): string {
  return dayOf(business, Date.now());
}

export function dayOf({ db }: Business, moment: Instant): string {
  return localDate(moment, getSettings(db).timezone);
}

/** The moment at which a day begins, as moments are stored. */
export function beginningOf({ db }: Business, day: string): string {
  return dayWindow(day, getSettings(db).timezone).start;
}

/** The moment at which the clock shows a time ("HH:MM") on a day. */
export function momentAt({ db }: Business, day: string, time: string): string {
  return new Date(localInstant(day, time, getSettings(db).timezone)).toISOString();
}

/**
 * When money moved that somebody enters with its day. Payments have no day of their own: lists, statements and reports go by
 * the moment, and the ledger by the same day.
 */
export function whenPaid(business: Business, day: string | null | undefined): Paid {
  const entry_date = today(business);
  return day && day < entry_date
    ? { created_at: momentAt(business, day, DAY_ALONE), entry_date: day }
    : { created_at: new Date().toISOString(), entry_date };
}

export type Paid = { created_at: string; entry_date: string };

/** The moment of a day and time on the business's clock, such as "2026-03-10T21:30". */
export function momentOnClock(business: Business, shown: string): string {
  return momentAt(business, shown.slice(0, 10), shown.slice(11, 16));
}

/** "2026-04-03 18:30": a stored moment as files and mails show it. A text that is none stays. */
export function clockStamp({ db }: Business, at: Instant): string {
  if (typeof at === 'string' && (at.length <= 10 || Number.isNaN(Date.parse(at)))) return at;
  const { date, time } = localMoment(at, getSettings(db).timezone);
  return `${date} ${time}`;
}

/** The moment at which the next day begins: what is earlier still belongs to the day. */
export function endOf({ db }: Business, day: string): string {
  return dayWindow(day, getSettings(db).timezone).end;
}

/**
 * Gives a business that has named no time zone this computer's, so that all its computers count by one clock. Not for a
 * computer that synchronises: a laptop abroad would give the shop its own zone.
 */
export function nameTimeZone(ctx: ServiceContext): void {
  if (!getSettings(ctx.db).timezone) updateSettings(ctx, { timezone: computerZone() });
}

export function computerZone(): string {
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}

/** Days from the first to the last, on the clock of a zone. */
export type ClockDays = { from: string; to: string; zone: TimeZone };

export function clockDays<Days extends { from: string; to: string }>(
  { db }: Business,
  days: Days,
): Days & ClockDays {
  return { ...days, zone: getSettings(db).timezone };
}

/** For records of any age. */
export function allDays(business: Business): ClockDays {
  return clockDays(business, { from: '2000-01-01', to: '9999-12-31' });
}

/** SQL for the day of a stored moment, exact for moments in the period. Use it for grouping: no index serves it. */
export function localDay(column: string, days: ClockDays): string {
  return `date(${column}, ${offsetOf(column, days)})`;
}

/** SQL for the hour of a stored moment, from '00' to '23'. */
export function localHour(column: string, days: ClockDays): string {
  return `strftime('%H', ${column}, ${offsetOf(column, days)})`;
}

/** The zone's offset at a stored moment, as SQLite's date functions take it. */
function offsetOf(column: string, { from, to, zone }: ClockDays): string {
  const [first, ...changes] = clockOffsets(from, to, zone).map(({ since, minutes }) => ({
    since: new Date(since).toISOString(),
    offset: `'${minutes} minutes'`,
  }));
  if (changes.length === 0) return first!.offset;
  const cases = changes.reverse().map(({ since, offset }) => `WHEN ${column} >= '${since}' THEN ${offset}`);
  return `CASE ${cases.join(' ')} ELSE ${first!.offset} END`;
}
