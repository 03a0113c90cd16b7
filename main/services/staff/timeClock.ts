import { addDays, localDate } from '../../../shared/days.ts';
import { asUtc, clockMinutes, LONGEST_NIGHT_SHIFT, minuteCounter } from '../../../shared/hr/timeClock.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { freeUuid, identityUuid } from '../../db/identities.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { dayOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { buildNewSession } from '../users/sessionUser.ts';
import { holdersOfPin, peopleWithPin } from '../users/signIn.ts';
import { throttleFor } from '../users/throttle.ts';
import type { ClockEntry, Clocked, MyDay, OnTheClock } from './records.ts';

/** One less than Node's pool of threads, so that files and sign-ins don't queue behind a punch. */
const PINS_AT_ONCE = 3;

/** In hours. Two shifts after each other, with the break between them. Whoever works beyond that has begun another day. */
export const LONGEST_SHIFT = 17.5;

/** In hours after midnight. Nobody who left before that had come for the next day. */
const DAY_ENDS = 4;

/**
 * In minutes. Whoever reads the same a second time within that, on a computer that has not heard of the first time, has not
 * left or come back in between.
 */
const SAME_PRESS = { in: 60, out: 5 };

/** In minutes. Whoever presses again that soon has read the wrong thing, and now reads the right one. */
const SECOND_THOUGHT = 2;

/** How the uuids of entries begin whose clock-in was shown as a clock-out. */
const BACK = 'back';
const isBack = ({ uuid }: { uuid: string }) => uuid.startsWith(`${BACK}-`);

type Entry = ClockEntry & {
  uuid: string;
  device_id: string;
  branch_id: number | null;
  deleted_at: string | null;
  edited_by: number | null;
};
/** A press on a time clock, and what the person read there. */
type Press = { at: string; said: Clocked['action']; entry: number };
type Stint = Pick<ClockEntry, 'clock_in' | 'clock_out'>;

const minutesBetween = (clock_in: string, clock_out: string) => clockMinutes({ clock_in, clock_out });

function minutesShared(one: Stint, other: Stint): number {
  const [, from] = [one.clock_in, other.clock_in].sort();
  const [to] = [one.clock_out ?? now(), other.clock_out ?? now()].sort();
  return minutesBetween(from!, to!);
}

/**
 * A shift lasts for the day on which it began, until a restaurant closes, and one that began in the evening until the next
 * morning.
 */
export function isOfShift(ctx: ServiceContext, began: string, moment: string): boolean {
  const hours = minutesBetween(began, moment) / 60;
  if (hours <= LONGEST_NIGHT_SHIFT) return true;
  const sameNight = new Date(Date.parse(moment) - DAY_ENDS * 3_600_000).toISOString();
  return hours <= LONGEST_SHIFT && dayOf(ctx, began) >= dayOf(ctx, sameNight);
}

/** How the uuids of entries begin that keep what was pressed before somebody corrected it. */
const PRESSED = 'pressed';

const uuidOfPressed = (uuid: string) => identityUuid(PRESSED, [uuid]);
const isPressed = ({ uuid }: Entry) => uuid.startsWith(`${PRESSED}-`);

/** Keeps something about an entry as a deleted one of its own, which travels to the other computers. */
function keepBeside(ctx: ServiceContext, uuid: string, entry: Tables['time_clock']): void {
  if (ctx.db.prepare('SELECT 1 FROM time_clock WHERE uuid = ?').get(uuid)) return;
  const { user_id, clock_in, clock_out } = entry;
  insertRow(ctx, 'time_clock', { uuid, user_id, clock_in, clock_out, deleted_at: now() });
}

/** A correction overwrites the presses of its entry, and the hours of another till may need them. */
export function keepCorrectedPresses(ctx: ServiceContext, before: Tables['time_clock']): void {
  if (!before.edited_by) keepBeside(ctx, uuidOfPressed(before.uuid), before);
}

const uuidOfAnswer = ({ uuid, clock_in, clock_out }: Stint & { uuid: string }) =>
  identityUuid(PRESSED, [uuid, ...[clock_in, clock_out].map((at) => at && Date.parse(asUtc(at)))]);

/** Somebody has looked at an entry, and saved its hours as they were. */
export function keepAnswer(ctx: ServiceContext, entry: Tables['time_clock']): void {
  keepBeside(ctx, uuidOfAnswer(entry), entry);
}

/** Somebody has taken it out, so its presses say nothing any more. No correction is as short. */
const isRemoved = ({ clock_in, clock_out, edited_by }: Entry) => edited_by !== null && clock_out === clock_in;

export function isAnswered({ db }: ServiceContext, entry: Stint & { uuid: string }): boolean {
  return db.prepare('SELECT 1 FROM time_clock WHERE uuid = ?').get(uuidOfAnswer(entry)) !== undefined;
}

/** Every press, in order. Entries keep them: none changes its clock-in, and those that don't count are only marked deleted. */
function pressesOf(entries: readonly Entry[]): Press[] {
  const presses = new Map<string, Press>();
  for (const { id, clock_out, edited_by } of entries)
    if (clock_out && !edited_by) presses.set(clock_out, { at: clock_out, said: 'out', entry: id });
  for (const entry of entries) {
    const { id, clock_in } = entry;
    const said = isBack(entry) ? 'out' : 'in';
    if (said === 'in' || !presses.has(clock_in)) presses.set(clock_in, { at: clock_in, said, entry: id });
  }
  return [...presses.values()].sort((a, b) => a.at.localeCompare(b.at));
}

/** What one time clock would have recorded that had heard of every press at once. */
function stintsOf(presses: readonly Press[], isOver: boolean): Stint[] {
  const turns: string[] = [];
  const repeats: string[] = [];
  let firstThought = '';
  /**
   * For somebody who seems to have come once more than they left: they pressed again on their way out, or an earlier press
   * that looked like a repeated one was their return from a short break. Answers nothing when neither explains it.
   */
  const evenOut = () => {
    const [before, last] = turns.slice(-2);
    if (last && minutesBetween(before!, last) < SAME_PRESS.out) return turns.pop();
    const repeated = repeats.pop();
    if (repeated) turns.splice(turns.findLastIndex((turn) => turn < repeated) + 1, 0, repeated);
    return repeated;
  };
  for (const [index, { at, said }] of presses.entries()) {
    const before = presses[index - 1];
    const since = before ? minutesBetween(before.at, at) : Infinity;
    const wasSo = turns.length % 2 === (said === 'in' ? 1 : 0);
    if (since >= SECOND_THOUGHT) {
      firstThought = at;
      if (!wasSo || since >= SAME_PRESS[said]) turns.push(at);
      else repeats.push(at);
    } else if (!wasSo) {
      if (turns.at(-1)! < firstThought) turns.push(at);
      else if (!evenOut()) turns.pop();
    }
  }
  // Somebody pressed once too often, or forgot to, and has left.
  if (isOver && turns.length % 2 && !evenOut() && turns.length > 1 && presses.at(-1)!.said === 'out')
    turns.splice(1, turns.length - 2);
  return Array.from({ length: Math.ceil(turns.length / 2) }, (_, pair) => ({
    clock_in: turns[pair * 2]!,
    clock_out: turns[pair * 2 + 1] ?? null,
  }));
}

/** Entries of one person that can't all be right, and those of shifts that have been settled before. */
function doubtful(entries: readonly Entry[]): Set<number> {
  const settled = entries.filter((entry) => entry.deleted_at || isBack(entry));
  return new Set([...settled, ...contradictory(entries)].map(({ id }) => id));
}

function contradictory(entries: readonly Entry[]): Entry[] {
  const found: Entry[] = [];
  const counted = entries.filter(({ deleted_at, edited_by }) => !deleted_at && !edited_by);
  for (const [index, entry] of counted.entries()) {
    const next = counted[index + 1];
    if (next && (!entry.clock_out || entry.clock_out >= next.clock_in)) found.push(entry, next);
  }
  return found;
}

/**
 * Computers that worked apart each take a press for a clock-in or a clock-out by what they know. Where their entries don't
 * fit, the presses of that shift say when the person was in, but for hours that somebody has corrected. Gives the open
 * entries of such shifts that are over: nobody knows when they ended, and the next press doesn't say it.
 */
function settleShifts(ctx: ServiceContext, userId: number, since = now()): Set<number> {
  const firstDay = addDays(since.slice(0, 10), -2);
  // With those of one more day, on which the first shift may have begun, and with a night shift that lasted into that day.
  const all = ctx.db
    .prepare<Entry>(
      `SELECT id, uuid, device_id, branch_id, clock_in, clock_out, deleted_at, edited_by FROM time_clock
       WHERE user_id = ?1 AND clock_in >= date(?2, '-2 days') AND MAX(clock_in, COALESCE(clock_out, '')) >= date(?2, '-1 day')
       ORDER BY clock_in, uuid`,
    )
    .all(userId, firstDay)
    .map((entry) => ({
      ...entry,
      clock_in: asUtc(entry.clock_in),
      clock_out: entry.clock_out && asUtc(entry.clock_out),
    }));
  const pressed = new Map(all.filter(isPressed).map((entry) => [entry.uuid, entry]));
  const entries = all.filter((entry) => !isPressed(entry) && !isRemoved(entry));
  // A computer that had not heard of the correction took the press for one that doesn't count.
  for (const entry of entries.filter(({ edited_by, deleted_at }) => edited_by && deleted_at)) {
    updateRow(ctx, 'time_clock', entry.id, { deleted_at: null });
    entry.deleted_at = null;
  }
  const forgotten = new Set<number>();
  const inDoubt = doubtful(entries);
  if (inDoubt.size === 0 && !entries.some(({ edited_by }) => edited_by)) return forgotten;

  const shifts: Press[][] = [];
  const pressedOf = (entry: Entry) => {
    const kept = entry.edited_by && pressed.get(uuidOfPressed(entry.uuid));
    return kept ? { ...entry, clock_in: kept.clock_in, clock_out: kept.clock_out, edited_by: null } : entry;
  };
  // A clock-out that had been forgotten, and was pressed with the next shift, belongs to neither once it is corrected.
  const late = new Set(
    entries
      .filter(({ edited_by }) => edited_by)
      .map(pressedOf)
      .filter(({ clock_in, clock_out }) => clock_out && !isOfShift(ctx, clock_in, clock_out))
      .map(({ clock_out }) => clock_out),
  );
  for (const press of pressesOf(entries.map(pressedOf)).filter(({ at }) => !late.has(at))) {
    const shift = shifts.at(-1);
    if (shift && isOfShift(ctx, shift[0]!.at, press.at)) shift.push(press);
    else shifts.push([press]);
  }
  for (const presses of shifts) {
    const [from, to] = [presses[0]!.at, presses.at(-1)!.at];
    const own = entries.filter(
      (entry) => pressedOf(entry).clock_in >= from && pressedOf(entry).clock_in <= to,
    );
    const fits = !presses.some(({ entry }) => inDoubt.has(entry));
    const isOver = !isOfShift(ctx, from, now());
    if (from < firstDay) continue;
    if (own.some(({ edited_by }) => edited_by)) {
      const open = isOver && settleAroundCorrected(ctx, userId, own, presses, pressedOf);
      if (open) forgotten.add(open);
      continue;
    }
    if (fits) continue;
    // One that lasted into the next shift hides a press of that one.
    for (const { id } of own) inDoubt.add(id);
    const open = writeStints(ctx, userId, own, presses, stintsOf(presses, isOver));
    if (open && isOver) forgotten.add(open);
  }
  return forgotten;
}

/**
 * Somebody has corrected hours of a shift whose presses several tills had each taken for something else. A correction stands
 * for one stay, and the presses say when the person was in besides. Gives the entry that stays open.
 */
function settleAroundCorrected(
  ctx: ServiceContext,
  userId: number,
  entries: readonly Entry[],
  presses: readonly Press[],
  pressedOf: (entry: Entry) => Entry,
): number | undefined {
  const corrected = entries.filter(({ edited_by, deleted_at }) => edited_by && !deleted_at);
  const others = entries.filter(({ edited_by }) => !edited_by);
  const tills = new Set(entries.map(({ device_id }) => device_id));
  if (tills.size < 2) return undefined;
  const pressed = entries.map(pressedOf).sort((a, b) => a.clock_in.localeCompare(b.clock_in));
  if (pressed.some(({ edited_by }) => edited_by) || doubtful(pressed).size === 0)
    return others.find(({ clock_out, deleted_at }) => !clock_out && !deleted_at)?.id;
  const isPair = (entry: Entry) => (stint: Stint) =>
    stint.clock_in === pressedOf(entry).clock_in && stint.clock_out === pressedOf(entry).clock_out;
  const settled = stintsOf(presses, true);
  // A correction of hours that had not been settled says itself where the person was in between.
  const stints = corrected.every((entry) => settled.some(isPair(entry))) ? settled : stintsOf(presses, false);
  for (const entry of corrected) {
    const closeness = (stint: Stint) => (isPair(entry)(stint) ? Infinity : minutesShared(stint, entry));
    const [meant] = stints.toSorted((a, b) => closeness(b) - closeness(a));
    if (meant && closeness(meant) > 0) stints.splice(stints.indexOf(meant), 1);
  }
  const ids = new Set(others.map(({ id }) => id));
  return writeStints(
    ctx,
    userId,
    others,
    presses.filter(({ entry }) => ids.has(entry)),
    stints,
  );
}

/** Gives the entry that is open. */
function writeStints(
  ctx: ServiceContext,
  user_id: number,
  entries: readonly Entry[],
  presses: readonly Press[],
  stints: readonly Stint[],
): number | undefined {
  let open: number | undefined;
  const counted = new Set<number>();
  for (const { clock_in, clock_out } of stints) {
    const entry = entries.find((one) => one.clock_in === clock_in);
    // Whoever read in another branch that they leave had come there. What they pressed next names it.
    const named = entries.find(
      (one) => !isBack(one) && one.clock_in >= clock_in && one.clock_in <= (clock_out ?? now()),
    );
    const values = { clock_out, deleted_at: null, branch_id: (named ?? entry)?.branch_id };
    if (entry && (entry.clock_out !== clock_out || entry.deleted_at))
      updateRow(ctx, 'time_clock', entry.id, values);
    // The entry of that press may have been corrected, and stand for another stay.
    const uuid = freeUuid(ctx.db, 'time_clock', uuidOfPress(ctx, user_id, clock_in));
    const id = entry?.id ?? insertRow(ctx, 'time_clock', { uuid, user_id, clock_in, ...values });
    counted.add(id);
    if (!clock_out) open = id;
  }
  const others = entries.filter(({ id }) => !counted.has(id));
  for (const { id, deleted_at } of others)
    if (!deleted_at) updateRow(ctx, 'time_clock', id, { deleted_at: now() });
  const kept = new Set([...stints, ...others].flatMap(({ clock_in, clock_out }) => [clock_in, clock_out]));
  for (const { at } of presses) if (!kept.has(at)) keepPress(ctx, user_id, at);
  return open;
}

function uuidOfPress({ db }: ServiceContext, userId: number, at: string): string {
  const person = db.prepare<{ uuid: string }>('SELECT uuid FROM users WHERE id = ?').get(userId);
  return identityUuid(BACK, [person?.uuid, at]);
}

/** As an entry that doesn't count. */
function keepPress(ctx: ServiceContext, user_id: number, at: string): void {
  const uuid = uuidOfPress(ctx, user_id, at);
  if (ctx.db.prepare('SELECT 1 FROM time_clock WHERE uuid = ?').get(uuid)) return;
  insertRow(ctx, 'time_clock', { uuid, user_id, clock_in: at, deleted_at: now() });
}

/** An arriving clock-out replaces the one that is here, which was a press too. */
export function keepReplacedPress(ctx: ServiceContext, before: SqlRow | undefined, arrived: SqlRow): void {
  if (!before?.clock_out || before.edited_by || !('clock_out' in arrived)) return;
  const clock_out = String(before.clock_out);
  // What a corrected entry had been before is kept with the correction, but for the beginning of a later shift.
  if (arrived.edited_by && isOfShift(ctx, asUtc(String(before.clock_in)), clock_out)) return;
  if (clock_out !== arrived.clock_out) keepPress(ctx, Number(before.user_id), clock_out);
}

/** Older hours have been paid, and come in when a computer joins the business. */
export function settleArrivedHours(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const people = ctx.db
    .prepare<{ user_id: number; since: string }>(
      `SELECT user_id, MIN(clock_in) AS since FROM time_clock
       WHERE id IN (SELECT value FROM json_each(?)) AND clock_in > date(?, '-1 month') GROUP BY user_id`,
    )
    .all(JSON.stringify([...ids]), now());
  for (const { user_id, since } of people) settleShifts(ctx, user_id, since);
}

/**
 * SQL for an entry `t` of somebody who is still in. Whoever has come again since is no longer in from an earlier time, unless a
 * correction says so.
 */
export const STILL_IN = `t.clock_out IS NULL AND t.deleted_at IS NULL AND (t.edited_by IS NOT NULL
  OR t.clock_in = (SELECT MAX(clock_in) FROM time_clock WHERE user_id = t.user_id AND deleted_at IS NULL))`;

function openEntry(ctx: ServiceContext, userId: number): ClockEntry | undefined {
  const open = ctx.db.prepare<ClockEntry>(
    `SELECT id, clock_in, clock_out FROM time_clock t WHERE user_id = ? AND ${STILL_IN} ORDER BY clock_in DESC`,
  );
  const forgotten = settleShifts(ctx, userId, open.get(userId)?.clock_in);
  return open.all(userId).find(({ id }) => !forgotten.has(id));
}

function clockIn(ctx: ServiceContext, userId: number): Clocked {
  insertRow(ctx, 'time_clock', { user_id: userId, clock_in: now() });
  audit(ctx, 'staff.clock_in', 'user', userId);
  return { action: 'in' };
}

function clockOut(ctx: ServiceContext, userId: number, { id, clock_in }: ClockEntry): Clocked {
  const clock_out = now();
  updateRow(ctx, 'time_clock', id, { clock_out });
  const minutes = roundHalfUp(minutesBetween(clock_in, clock_out));
  audit(ctx, 'staff.clock_out', 'user', userId, undefined, { minutes });
  return { action: 'out', minutes };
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
      // Nobody need be signed in. Then it is the branch in which the person's own sign-in would begin.
      const branchId = ctx.branchId ?? buildNewSession(ctx, person.id).branch_id;
      const atBranch = { ...ctx, branchId };
      const open = openEntry(atBranch, person.id);
      const clocked = open ? clockOut(atBranch, person.id, open) : clockIn(atBranch, person.id);
      return { user: person.full_name, ...clocked };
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
       WHERE ${STILL_IN} ORDER BY +t.clock_in`,
    )
    .all()
    .map((entry) => ({ ...entry, clock_in: asUtc(entry.clock_in) }));
}

export function clockSelf(ctx: ServiceContext, { action }: ChannelData<'staff.clockSelf'>): Clocked {
  const { id } = requireUser(ctx);
  return ctx.db.transaction(() => {
    const open = openEntry(ctx, id);
    if (action === 'in') {
      if (open) throw invalid(msg('errors.staff.you_already_clocked'));
      return clockIn(ctx, id);
    }
    if (!open) throw invalid(msg('errors.staff.you_not_clocked'));
    return clockOut(ctx, id, open);
  });
}

/** The entries that began on a day of the business's time zone, and an earlier one if the person is still in. */
export function myDay(ctx: ServiceContext, { day }: ChannelData<'staff.myDay'>): MyDay {
  const { id: userId } = requireUser(ctx);
  const { timezone } = getSettings(ctx.db);
  const entries = ctx.db
    .prepare<ClockEntry>(
      `SELECT id, clock_in, clock_out FROM time_clock t
       WHERE user_id = ? AND (${STILL_IN} OR (clock_out IS NOT NULL AND deleted_at IS NULL
         AND clock_in >= date(?, '-1 day') AND clock_in < date(?, '+2 days')))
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
    open: entries.findLast(({ clock_out }) => !clock_out) ?? null,
    entries,
    minutes_today: roundHalfUp(entries.reduce((sum, entry) => sum + minutesAdded(userId, entry), 0)),
  };
}
