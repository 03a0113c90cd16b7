import { kept } from './i18n/kept.ts';

/** Days are texts "YYYY-MM-DD", counted on the calendar alone: no time zone or clock change moves a count. */

const DAY = 86_400_000;

/** Midnight UTC at the start of a day; a longer ISO text is read by its first ten characters. */
function midnight(day: string): number {
  return Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)) - 1, Number(day.slice(8, 10)));
}

/** Whole days from one day to another, negative when the second is earlier. */
export function daysBetween(from: string, to: string): number {
  return Math.round((midnight(to) - midnight(from)) / DAY);
}

export function addDays(day: string, days: number): string {
  return new Date(midnight(day) + days * DAY).toISOString().slice(0, 10);
}

/** The same day of another month, or that month's last day. */
export function addMonths(day: string, months: number): string {
  const at = new Date(midnight(day));
  const last = new Date(Date.UTC(at.getUTCFullYear(), at.getUTCMonth() + months + 1, 0));
  last.setUTCDate(Math.min(at.getUTCDate(), last.getUTCDate()));
  return last.toISOString().slice(0, 10);
}

/** Whether the text is a day that the calendar has. */
export function isCalendarDay(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && addDays(text, 0) === text;
}

/** Whether the text is a month of the calendar, as YYYY-MM. */
export function isMonth(text: string): boolean {
  return /^\d{4}-(0[1-9]|1[0-2])$/.test(text);
}

/** Services send these English names, and the screens translate them. */
export const WEEKDAY_NAMES = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
export const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

/** 0 for Sunday to 6 for Saturday. */
export function weekdayOf(day: string): number {
  return new Date(midnight(day)).getUTCDay();
}

/** A zone name from the settings. An empty or unknown one means the computer's own zone. */
export type TimeZone = string | null | undefined;
/** A date, milliseconds since 1970, or an ISO text. */
export type Instant = Date | number | string;

type ZoneClock = {
  format: Intl.DateTimeFormat;
  /** The offset during each UTC day, or null for a day on which the clocks change: reading one takes some 15 µs. */
  offsets: Map<number, number | null>;
};

const zoneClocks = new Map<string, ZoneClock | null>();

function zoneClock(zone: TimeZone): ZoneClock | null {
  if (!zone) return null;
  return kept(zoneClocks, zone, () => {
    try {
      const format = new Intl.DateTimeFormat('en-US', { timeZone: zone, timeZoneName: 'longOffset' });
      return { format, offsets: new Map() };
    } catch {
      return null;
    }
  });
}

/** The name, if the time-zone database has it. */
export function knownZone(zone: TimeZone): string | undefined {
  return zone && zoneClock(zone) ? zone : undefined;
}

/** The zone's offset from UTC at an instant, in milliseconds, positive in the east. */
function offsetAt(at: Instant, zone: TimeZone): number {
  const moment = new Date(at);
  const clock = zoneClock(zone);
  if (!clock) return 0 - moment.getTimezoneOffset() * 60_000;
  const day = Math.floor(moment.getTime() / DAY);
  let offset = clock.offsets.get(day);
  if (offset === undefined) {
    const first = readOffset(clock, day * DAY);
    offset = first === readOffset(clock, (day + 1) * DAY) ? first : null;
    clock.offsets.set(day, offset);
  }
  return offset ?? readOffset(clock, moment);
}

function readOffset({ format }: ZoneClock, at: Date | number): number {
  const [, sign, hours = 0, minutes = 0, seconds = 0] =
    /GMT([+-])(\d\d):(\d\d)(?::(\d\d))?/.exec(format.format(at)) ?? [];
  const size = ((Number(hours) * 60 + Number(minutes)) * 60 + Number(seconds)) * 1000;
  return sign === '-' ? 0 - size : size;
}

/** No zone changes its clocks twice within this time. */
const LEAST_BETWEEN_CHANGES = 21 * DAY;
/** No record is older. */
const FIRST_CHANGES = Date.UTC(2000, 0, 1);

/**
 * The zone's offsets from UTC in a period, in minutes, each with the instant (in milliseconds) since which it holds.
 * The first also serves for what was before.
 */
export function clockOffsets(from: string, to: string, zone: TimeZone): { since: number; minutes: number }[] {
  const start = Math.max(midnight(from) - DAY, FIRST_CHANGES);
  const end = Math.min(midnight(to) + 2 * DAY, Date.now() + 366 * DAY);
  const offsets = [{ since: start, minutes: offsetAt(start, zone) / 60_000 }];
  for (let at = start; at < end; at += LEAST_BETWEEN_CHANGES) {
    let [before, after] = [at, Math.min(at + LEAST_BETWEEN_CHANGES, end)];
    const changed = offsetAt(after, zone);
    if (changed === offsetAt(before, zone)) continue;
    while (after - before > 1) {
      const middle = Math.floor((before + after) / 2);
      if (offsetAt(middle, zone) === changed) after = middle;
      else before = middle;
    }
    offsets.push({ since: after, minutes: changed / 60_000 });
  }
  return offsets;
}

/** The date ("YYYY-MM-DD") and time ("HH:MM", 24 hours) that the zone's clocks show at an instant. */
export function localMoment(at: Instant, zone: TimeZone): { date: string; time: string } {
  const shown = new Date(new Date(at).getTime() + offsetAt(at, zone)).toISOString();
  return { date: shown.slice(0, 10), time: shown.slice(11, 16) };
}

export function localDate(at: Instant, zone: TimeZone): string {
  return localMoment(at, zone).date;
}

export function localTime(at: Instant, zone: TimeZone): string {
  return localMoment(at, zone).time;
}

/** The time of a payment that was entered with its day alone: it comes after those that were taken on that day. */
export const DAY_ALONE = '23:59';

/** Whether a payment was entered so. One that is taken in that minute has milliseconds, too. */
export function isDayAlone(at: string, zone: TimeZone): boolean {
  return at.endsWith(':00.000Z') && localTime(at, zone) === DAY_ALONE;
}

/** The instant, in milliseconds, at which a day begins in the zone. */
function localMidnight(day: string, zone: TimeZone): number {
  return localInstant(day, '00:00', zone);
}

/** The instant, in milliseconds, at which the zone's clocks show a time ("HH:MM") on a day. */
export function localInstant(day: string, time: string, zone: TimeZone): number {
  const guess = midnight(day) + (Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5))) * 60_000;
  const estimate = guess - offsetAt(guess, zone);
  // The offset may change between the guess and the instant, so take it again nearer to that.
  const corrected = guess - offsetAt(estimate, zone);
  // Where the clocks skip the time (even midnight, in Chile and Cuba), the correction lands before the jump.
  return corrected + offsetAt(corrected, zone) < guess ? estimate : corrected;
}

/** Stands for "from the beginning" in a period. */
export const FIRST_DAY = '1900-01-01';
/** Stands for "without an end" in a period. ISO texts of later years no longer sort as texts. */
export const LAST_DAY = '9999-12-31';

/** A local day as ISO texts: a record belongs to it when start <= its time < end. It may last 23 or 25 hours. */
export function dayWindow(day: string, zone: TimeZone): { start: string; end: string } {
  return {
    start: new Date(localMidnight(day, zone)).toISOString(),
    end:
      day < LAST_DAY
        ? new Date(localMidnight(addDays(day, 1), zone)).toISOString()
        : `${LAST_DAY}T23:59:59.999Z`,
  };
}

/** Month and day ("MM-DD") of the birthdays kept on a day. Those of 29 February fall on the 28th in other years. */
export function birthdaysOn(day: string): string[] {
  const isLast = day.endsWith('-02-28') && addDays(day, 1).endsWith('-03-01');
  return isLast ? ['02-28', '02-29'] : [day.slice(5)];
}
