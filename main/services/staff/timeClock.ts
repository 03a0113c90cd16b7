import { localDate } from '../../../shared/days.ts';
import { asUtc, clockMinutes, LONGEST_LIKELY_HOURS, minuteCounter } from '../../../shared/hr/timeClock.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { identityUuid } from '../../db/identities.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { dayOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { holdersOfPin, peopleWithPin } from '../users/signIn.ts';
import { throttleFor } from '../users/throttle.ts';
import type { ClockEntry, Clocked, MyDay, OnTheClock } from './records.ts';

/** One less than Node's pool of threads, so that files and sign-ins don't queue behind a punch. */
const PINS_AT_ONCE = 3;

/** Whoever clocks in again sooner than that, on a computer that has not heard of the first time, did not mean to leave. */
const SHORTEST_LIKELY_MINUTES = 60;

/** In hours. Nobody comes back in the evening for a longer night. */
const LONGEST_LIKELY_NIGHT = 8;

/** In hours. Whoever comes later than that after an evening's clock-in comes for the next day. */
const LONGEST_NIGHT_SHIFT = 12.5;

/** Whoever presses again sooner than that, on a computer that has not heard of the first time, has not been away. */
const SHORTEST_LIKELY_BREAK = 15;

const isSamePress = (clock_in: string, clock_out: string) =>
  clockMinutes({ clock_in, clock_out }) < SHORTEST_LIKELY_BREAK;

/** How the uuids of the entries begin that `splitAtBreak` adds. */
const BACK = 'back';

type OpenStint = {
  /** The first open entry of the newest day, and the others: sync can leave a person with several. */
  id: number;
  doubles: number[];
  came: string;
  /** When they seem to have left. */
  left: string | null;
};

/** A shift lasts for the day on which it began, and one that began in the evening until the next morning. */
function isOfShift(ctx: ServiceContext, began: string, moment: string): boolean {
  const hours = clockMinutes({ clock_in: began, clock_out: moment }) / 60;
  const longest = dayOf(ctx, began) === dayOf(ctx, moment) ? LONGEST_LIKELY_HOURS : LONGEST_NIGHT_SHIFT;
  return began <= moment && hours <= longest;
}

/** When the shift began to which a person's clock-in belongs. */
function beginningOfShift(ctx: ServiceContext, userId: number, clock_in: string): string {
  return ctx.db
    .prepare<{ clock_in: string }>(
      `SELECT clock_in FROM time_clock WHERE user_id = ?1 AND clock_in BETWEEN date(?2, '-2 days') AND ?2 ORDER BY clock_in`,
    )
    .all(userId, clock_in)
    .map((entry) => asUtc(entry.clock_in))
    .reduce((began, moment) => (isOfShift(ctx, began, moment) ? began : moment));
}

const areOfOneShift = (ctx: ServiceContext, userId: number, ...moments: [string, string]) =>
  new Set(moments.map((moment) => beginningOfShift(ctx, userId, asUtc(moment)))).size === 1;

/**
 * Computers that worked apart each take a press for a clock-in or a clock-out by what they know. When these don't fit, and
 * somebody seems to have worked through the night, the presses of that shift, one after the other, say when they were in.
 */
function stintByPresses(
  ctx: ServiceContext,
  userId: number,
  entry: { clock_in: string; clock_out: string | null },
): { clock_in: string; clock_out: string } | undefined {
  const began = beginningOfShift(ctx, userId, entry.clock_in);
  const isOfThis = (moment: string) => isOfShift(ctx, began, moment);
  const endedInTime = entry.clock_out && isOfThis(entry.clock_out);
  if (endedInTime || clockMinutes(entry) <= LONGEST_LIKELY_NIGHT * 60) return undefined;
  const entries = ctx.db
    .prepare<Omit<ClockEntry, 'id'> & { edited_by: number | null }>(
      `SELECT clock_in, clock_out, edited_by FROM time_clock
       WHERE user_id = ?1 AND clock_in BETWEEN date(?2) AND date(?2, '+2 days') ORDER BY clock_in`,
    )
    .all(userId, began)
    .map((row) => ({
      ...row,
      clock_in: asUtc(row.clock_in),
      clock_out: row.clock_out && asUtc(row.clock_out),
    }))
    .filter(({ clock_in }) => isOfThis(clock_in));
  const fit = entries.every(({ clock_out }, at) => {
    const next = entries[at + 1];
    return !next || (clock_out && clock_out <= next.clock_in);
  });
  if (fit || entries.some(({ edited_by }) => edited_by)) return undefined;

  const moments = entries.flatMap(({ clock_in, clock_out }) => [clock_in, clock_out ?? clock_in]);
  const presses: string[] = [];
  for (const moment of moments.filter(isOfThis).sort()) {
    if (presses.length === 0 || !isSamePress(presses.at(-1)!, moment)) presses.push(moment);
  }
  const at = presses.findLastIndex((moment) => moment <= entry.clock_in);
  const [clock_in, clock_out] = presses.slice(at - (at % 2));
  const sinceFirst = clockMinutes({ clock_in: presses[0]!, clock_out: entry.clock_out });
  if (presses.length % 2 || !clock_in || !clock_out || sinceFirst <= LONGEST_LIKELY_HOURS * 60)
    return undefined;
  return clockMinutes({ clock_in, clock_out }) < SHORTEST_LIKELY_MINUTES
    ? undefined
    : { clock_in, clock_out };
}

/**
 * Whoever clocked in on two computers that worked apart came once, at the earlier time. If nobody clocks them out, the
 * second time was when they left: the time clock of that computer had taken them for somebody who comes.
 */
function openStint(ctx: ServiceContext, userId: number): OpenStint | undefined {
  const open = ctx.db
    .prepare<ClockEntry>(
      `SELECT id, clock_in, clock_out FROM time_clock
       WHERE user_id = ? AND clock_out IS NULL AND deleted_at IS NULL ORDER BY clock_in DESC`,
    )
    .all(userId)
    .map((entry) => ({ ...entry, clock_in: asUtc(entry.clock_in) }));
  const [newest] = open;
  if (!newest) return undefined;
  const began = beginningOfShift(ctx, userId, newest.clock_in);
  const [first, ...doubles] = open
    .filter(({ clock_in }) => clock_in >= began)
    .sort((a, b) => a.clock_in.localeCompare(b.clock_in));
  const past = stintByPresses(ctx, userId, doubles.at(-1) ?? first!);
  return {
    id: first!.id,
    doubles: doubles.map(({ id }) => id),
    came: past?.clock_in ?? first!.clock_in,
    left: past?.clock_out ?? null,
  };
}

function clockIn(ctx: ServiceContext, userId: number): Clocked {
  insertRow(ctx, 'time_clock', { user_id: userId, clock_in: now() });
  audit(ctx, 'staff.clock_in', 'user', userId);
  return { action: 'in' };
}

/** A double that stayed open would be clocked out the next morning instead of in. */
function clockOut(ctx: ServiceContext, userId: number, { id, doubles, came, left }: OpenStint): Clocked {
  const entry = { clock_in: came, clock_out: left ?? now() };
  for (const double of doubles) updateRow(ctx, 'time_clock', double, { deleted_at: now() });
  updateRow(ctx, 'time_clock', id, entry);
  const minutes = roundHalfUp(clockMinutes(entry));
  audit(ctx, 'staff.clock_out', 'user', userId, undefined, { minutes });
  return { action: 'out', minutes };
}

/**
 * Whoever came back from a break, and was clocked out once more (`splitAtBreak`), pressed the next time to leave. If they
 * had come back on a computer that knew of the break, they were leaving already.
 */
function endAfterBreak(ctx: ServiceContext, arrived: string): void {
  const pairs = ctx.db
    .prepare<{ id: number; user_id: number; came: string; last: number; left: string }>(
      `SELECT first.id, first.user_id, first.clock_in AS came, last.id AS last, last.clock_in AS left
       FROM time_clock first JOIN time_clock last ON last.user_id = first.user_id AND last.clock_in > first.clock_in
       WHERE last.clock_out IS NULL AND last.deleted_at IS NULL AND last.edited_by IS NULL
         AND COALESCE(first.clock_out, last.clock_in) = last.clock_in AND first.deleted_at IS NULL AND first.edited_by IS NULL
         AND (first.uuid GLOB '${BACK}-*' OR last.uuid GLOB '${BACK}-*')
         AND last.user_id IN (SELECT user_id FROM time_clock WHERE id IN (SELECT value FROM json_each(?)))
       ORDER BY left`,
    )
    .all(arrived);
  const ended = new Set<number>();
  for (const { id, user_id, came, last, left } of pairs) {
    if (ended.has(id) || isSamePress(came, left) || !areOfOneShift(ctx, user_id, came, left)) continue;
    ended.add(id).add(last);
    updateRow(ctx, 'time_clock', id, { clock_out: left });
    updateRow(ctx, 'time_clock', last, { deleted_at: now() });
  }
}

/**
 * Whoever clocked in on two computers that worked apart has left once one of them clocked them out. The other entry would
 * stay open overnight. Entries that somebody has corrected say nothing about that.
 */
export function endDoublesOfLeft(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const arrived = JSON.stringify([...ids]);
  endAfterBreak(ctx, arrived);
  const left = ctx.db
    .prepare<{ id: number; user_id: number; clock_in: string; other_in: string; clock_out: string }>(
      `SELECT open.id, open.user_id, open.clock_in, other.clock_in AS other_in, other.clock_out
       FROM time_clock open JOIN time_clock other ON other.user_id = open.user_id
       WHERE open.clock_out IS NULL AND open.deleted_at IS NULL AND open.edited_by IS NULL
         AND other.clock_out > open.clock_in AND other.deleted_at IS NULL AND other.edited_by IS NULL
         AND other.clock_in BETWEEN date(open.clock_in, '-1 day') AND date(open.clock_in, '+2 days')
         AND open.user_id IN (SELECT user_id FROM time_clock WHERE id IN (SELECT value FROM json_each(?)))
       ORDER BY other.clock_out`,
    )
    .all(arrived);
  for (const { id, user_id, clock_in, other_in, clock_out } of left) {
    if (areOfOneShift(ctx, user_id, clock_in, other_in)) updateRow(ctx, 'time_clock', id, { clock_out });
  }
  const long = ctx.db
    .prepare<ClockEntry & { user_id: number }>(
      `SELECT id, user_id, clock_in, clock_out FROM time_clock
       WHERE deleted_at IS NULL AND edited_by IS NULL AND clock_in > date(?1, '-1 month')
         AND julianday(COALESCE(clock_out, ?1)) - julianday(clock_in) > ${LONGEST_LIKELY_NIGHT} / 24.0
         AND user_id IN (SELECT user_id FROM time_clock WHERE id IN (SELECT value FROM json_each(?2)))`,
    )
    .all(now(), arrived)
    .map(({ id, user_id, clock_in, clock_out }) => ({
      id,
      stint: stintByPresses(ctx, user_id, { clock_in: asUtc(clock_in), clock_out }),
    }));
  for (const { id, stint } of long) if (stint) updateRow(ctx, 'time_clock', id, stint);
}

/**
 * Whoever went for a break on one computer and came back on another that had not heard of it was clocked out there a
 * second time. Then the entry ends with the break, and the second time begins another one, the same on every computer.
 */
export function splitAtBreak(
  ctx: ServiceContext,
  id: number,
  before: SqlRow | undefined,
  arrived: SqlRow,
): void {
  if (!before?.clock_out || !arrived.clock_out || before.edited_by || arrived.edited_by) return;
  const [clock_out, back] = [String(before.clock_out), String(arrived.clock_out)];
  if (isSamePress(clock_out, back)) return;
  updateRow(ctx, 'time_clock', id, { clock_out });
  const uuid = identityUuid(BACK, [String(before.uuid), back]);
  if (ctx.db.prepare('SELECT 1 FROM time_clock WHERE uuid = ?').get(uuid)) return;
  const user_id = Number(before.user_id);
  insertRow(ctx, 'time_clock', { uuid, user_id, clock_in: back, created_at: back, updated_at: back });
}

/** Clocks whoever has this PIN in or out. It needs no sign-in, so wrong PINs slow their till down. */
export function punch(
  ctx: ServiceContext,
  { pin }: ChannelData<'staff.punch'>,
): Promise<Clocked & { user: string }> {
  const throttle = throttleFor(ctx.db, `time clock ${ctx.deviceId}`);
  return throttle.attempt(async () => {
    const holder = await firstHolderOf(ctx, pin);
    return ctx.db.transaction(() => {
      // Read again: the person may have been switched off, or given another PIN, during the search.
      const person = holder && findRow(ctx, 'users', holder.id);
      if (!person?.is_active || person.pin_hash !== holder?.pin_hash) {
        throttle.failAndForgetOld();
        throw new AppError(
          'invalid_credentials',
          msg('errors.staff.pin_does_not_belong_anybody'),
          undefined,
          401,
        );
      }
      const open = openStint(ctx, person.id);
      const ended = open && clockOut(ctx, person.id, open);
      return { user: person.full_name, ...(ended && !open.left ? ended : clockIn(ctx, person.id)) };
    });
  });
}

/** Of two active people with one PIN, the one with the lower id. */
async function firstHolderOf(ctx: ServiceContext, pin: string) {
  const people = peopleWithPin(ctx).filter(({ is_active }) => is_active);
  for (let from = 0; from < people.length; from += PINS_AT_ONCE) {
    const [holder] = await holdersOfPin(pin, people.slice(from, from + PINS_AT_ONCE));
    if (holder) return holder;
  }
}

export function onTheClock(ctx: ServiceContext): OnTheClock[] {
  return ctx.db
    .prepare<OnTheClock>(
      `SELECT t.id, t.user_id, t.clock_in, u.full_name FROM time_clock t JOIN users u ON u.id = t.user_id
       WHERE t.clock_out IS NULL AND t.deleted_at IS NULL ORDER BY +t.clock_in`,
    )
    .all()
    .map((entry) => ({ ...entry, clock_in: asUtc(entry.clock_in) }));
}

export function clockSelf(ctx: ServiceContext, { action }: ChannelData<'staff.clockSelf'>): Clocked {
  const { id } = requireUser(ctx);
  return ctx.db.transaction(() => {
    const open = openStint(ctx, id);
    if (action === 'in') {
      if (open && !open.left) throw invalid(msg('errors.staff.you_already_clocked'));
      if (open) clockOut(ctx, id, open);
      return clockIn(ctx, id);
    }
    if (!open) throw invalid(msg('errors.staff.you_not_clocked'));
    return clockOut(ctx, id, open);
  });
}

/** The entries that began on a day of the business's time zone, and any that is still open. */
export function myDay(ctx: ServiceContext, { day }: ChannelData<'staff.myDay'>): MyDay {
  const { id: userId } = requireUser(ctx);
  const { timezone } = getSettings(ctx.db);
  const entries = ctx.db
    .prepare<ClockEntry>(
      `SELECT id, clock_in, clock_out FROM time_clock
       WHERE user_id = ? AND deleted_at IS NULL
         AND (clock_out IS NULL OR (clock_in >= date(?, '-1 day') AND clock_in < date(?, '+2 days')))
       ORDER BY clock_in`,
    )
    .all(userId, day, day)
    .map(({ id, clock_in, clock_out }) => ({
      id,
      clock_in: asUtc(clock_in),
      clock_out: clock_out && asUtc(clock_out),
    }))
    .filter(({ clock_in, clock_out }) => !clock_out || localDate(clock_in, timezone) === day);
  const minutesAdded = minuteCounter();
  return {
    open: entries.find(({ clock_out }) => !clock_out) ?? null,
    entries,
    minutes_today: roundHalfUp(entries.reduce((sum, entry) => sum + minutesAdded(userId, entry), 0)),
  };
}
