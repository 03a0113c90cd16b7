import { addDays, localDate } from '../../../../shared/days.ts';
import {
  asUtc,
  clockMinutes,
  LONGEST_LIKELY_HOURS,
  LONGEST_NIGHT_SHIFT,
} from '../../../../shared/hr/timeClock.ts';
import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { isAnswered, isOfShift } from '../../staff/timeClock.ts';
import type { Period } from './records.ts';

/** In minutes. Whoever presses again that soon had read the wrong thing: an earlier press is missing. */
const AT_ONCE = 2;
/** In minutes. Less is how exactly people remember. */
const ROUGHLY = 10;
/** In minutes. A press that doesn't count, and is that far from all that do, may have begun or ended a stay or a break. */
const IN_BETWEEN = 30;

/** In minutes. Nobody works for a whole day without one. */
const REST = 6 * 60;

/** In minutes. How much a person's hours differ from day to day, also when the clocks change. */
const ABOUT_THE_SAME = 90;

type Entry = {
  user_id: number;
  uuid: string;
  clock_in: string;
  clock_out: string | null;
  edited_by: number | null;
  deleted_at: string | null;
};
type Stay = Entry & { clock_out: string };

/** In minutes, below 0 when it is earlier. */
const minutesFrom = (one: string, other: string) => (Date.parse(other) - Date.parse(one)) / 60_000;

/**
 * Days whose presses don't fit together: somebody forgot one, or tills had not heard of each other or of a correction.
 * Nobody can tell how long the person worked, but for whoever asks them, and saves the hours.
 */
export function doubtfulHours(ctx: ServiceContext, { from, to }: Period): { user_id: number; day: string }[] {
  const { timezone } = getSettings(ctx.db);
  // With the days beside the period, on which a night shift may have begun or ended, and without what somebody took out.
  const entries = ctx.db
    .prepare<Entry>(
      `SELECT t.user_id, t.uuid, t.clock_in, t.clock_out, t.edited_by, t.deleted_at
       FROM users u CROSS JOIN time_clock t ON t.user_id = u.id
       WHERE t.clock_in >= ? AND t.clock_in < ? AND t.uuid NOT LIKE 'pressed-%'
         AND (t.deleted_at IS NULL OR t.edited_by IS NULL)
       ORDER BY t.clock_in`,
    )
    .all(beginningOf(ctx, addDays(from, -1)), endOf(ctx, addDays(to, 1)))
    .map((entry) => ({
      ...entry,
      clock_in: asUtc(entry.clock_in),
      clock_out: entry.clock_out && asUtc(entry.clock_out),
    }));
  return [...Map.groupBy(entries, ({ user_id }) => user_id)].flatMap(([user_id, own]) => {
    // Whoever forgot to clock out can't do so any more: their next press is a clock-in.
    const open = own.filter(
      ({ clock_in, clock_out, deleted_at }) => !clock_out && !deleted_at && isOver(ctx, clock_in),
    );
    const doubtful = [...open, ...doubtfulStays(ctx, own)];
    const days = new Set(doubtful.map(({ clock_in }) => localDate(clock_in, timezone)));
    return [...days]
      .sort()
      .filter((day) => day >= from && day <= to)
      .map((day) => ({ user_id, day }));
  });
}

/** Whether the shift that began then has ended by now, whatever the time clock says. */
export function isOver(ctx: ServiceContext, began: string): boolean {
  return !isOfShift(ctx, began, now());
}

function doubtfulStays(ctx: ServiceContext, entries: readonly Entry[]): Stay[] {
  const stays = entries.filter((entry): entry is Stay => !entry.deleted_at && entry.clock_out !== null);
  const uncounted = entries.filter(({ deleted_at }) => deleted_at);
  const unexplained = uncounted
    .flatMap(({ clock_in, clock_out }) => [clock_in, clock_out ?? clock_in])
    .filter((at) =>
      stays.every((stay) =>
        [stay.clock_in, stay.clock_out].every((end) => Math.abs(minutesFrom(end, at)) >= IN_BETWEEN),
      ),
    )
    .map((at) => stays.findLast(({ clock_in }) => clock_in < at) ?? stays[0]);
  const overlapping = overlappingInPart(ctx, stays);
  const restless = withoutRest(stays);
  return stays.filter((stay, index) => {
    const next = stays[index + 1];
    if (overlapping.has(stay) || isTooLong(ctx, stay)) return true;
    if (stay.edited_by) return false;
    if (unexplained.includes(stay) || restless.has(stay)) return true;
    const before = stays[index - 1];
    const away = next ? minutesFrom(stay.clock_out, next.clock_in) : Infinity;
    if (clockMinutes(stay) < AT_ONCE)
      return away >= AT_ONCE && !(before && minutesFrom(before.clock_out, stay.clock_in) < AT_ONCE);
    if (!next || next.edited_by || away < 0) return false;
    // They may also have clocked in and out on the other till while they worked.
    const isBreak = (one: Entry) => one.clock_in === stay.clock_out && one.clock_out === next.clock_in;
    return (away < AT_ONCE && clockMinutes(next) >= AT_ONCE) || uncounted.some(isBreak);
  });
}

/**
 * Somebody has forgotten a press, and may not have noticed that each one since has said the opposite: then they are paid for
 * the time between their shifts. Whoever corrects the hours may have typed a wrong day.
 */
function isTooLong(ctx: ServiceContext, stay: Stay): boolean {
  const hours = clockMinutes(stay) / 60;
  if (stay.edited_by) return hours > LONGEST_LIKELY_HOURS && !isAnswered(ctx, stay);
  return hours > LONGEST_NIGHT_SHIFT && !isUsual(ctx, stay);
}

/** Somebody has been asked about such a shift before, and saved it as it was: guards may work for 14 hours each time. */
function isUsual(ctx: ServiceContext, stay: Stay): boolean {
  const apart = (one: Stay) => Math.abs(minutesFrom(asUtc(one.clock_in), stay.clock_in)) % (24 * 60);
  return ctx.db
    .prepare<Stay>(
      `SELECT uuid, clock_in, clock_out FROM time_clock
       WHERE user_id = ? AND edited_by IS NOT NULL AND clock_out IS NOT NULL AND deleted_at IS NULL`,
    )
    .all(stay.user_id)
    .some(
      (one) =>
        Math.min(apart(one), 24 * 60 - apart(one)) <= ABOUT_THE_SAME &&
        clockMinutes(stay) <= clockMinutes(one) + ABOUT_THE_SAME &&
        isAnswered(ctx, one),
    );
}

/** Those that follow each other for more than a day: what is paid is when the person wasn't there. */
function withoutRest(stays: readonly Stay[]): Set<Stay> {
  const found = new Set<Stay>();
  let row: Stay[] = [];
  for (const stay of stays) {
    if (row.every(({ clock_out }) => minutesFrom(clock_out, stay.clock_in) >= REST)) row = [];
    row.push(stay);
    if (minutesFrom(row[0]!.clock_in, stay.clock_out) > 24 * 60) for (const one of row) found.add(one);
  }
  return found;
}

/**
 * Those of which one begins before the other has ended, and ends after it. Also corrected ones, which two managers may have
 * saved, until one of them is saved as it is. Both are named, since only one of them may be in the period.
 */
function overlappingInPart(ctx: ServiceContext, stays: readonly Stay[]): Set<Stay> {
  const found = new Set<Stay>();
  let last = stays[0];
  for (const stay of stays) {
    const pair = [last!, stay];
    const longer = minutesFrom(last!.clock_out, stay.clock_out);
    const isInPart = longer >= ROUGHLY && minutesFrom(stay.clock_in, last!.clock_out) >= ROUGHLY;
    if (isInPart && !pair.some((one) => isAnswered(ctx, one))) for (const one of pair) found.add(one);
    if (longer > 0) last = stay;
  }
  return found;
}
