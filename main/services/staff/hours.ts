/*
 * Reports, lists, corrects and removes the entries of `time_clock`. Both readings select by
 * `IN_PERIOD` with the same two bounds, so they agree on which entries a period holds; the list
 * shows open entries too, and the payroll run that covers each entry. Both changes need a
 * signed-in user and run in one transaction, which reads the old row first and hands it to the
 * audit.
 */
import { asUtc, minuteCounter } from '../../../shared/hr/timeClock.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp, roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, dayOf, endOf } from '../settings/clock.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import type { HoursRow, StaffPeriod, TimeEntry } from './records.ts';
import { keepAnswer, keepCorrectedPresses } from './timeClock.ts';

/** The manager's view of the time clock. An entry belongs to the day of its clock-in. */

const IN_PERIOD = `t.clock_in >= ? AND t.clock_in < ? AND t.deleted_at IS NULL`;

/** Open entries are left out. */
export function hoursReport(ctx: ServiceContext, { from, to }: StaffPeriod): HoursRow[] {
  // The order carries through to the answer: `Map.groupBy` keeps people in the order in which they
  // first appear, and each person's entries by clock-in. Grouping by id keeps two people of the
  // same name apart.
  const entries = ctx.db
    .prepare<{ user_id: number; full_name: string; clock_in: string; clock_out: string }>(
      `SELECT t.user_id, u.full_name, t.clock_in, t.clock_out FROM time_clock t CROSS JOIN users u ON u.id = t.user_id
       WHERE ${IN_PERIOD} AND t.clock_out IS NOT NULL ORDER BY u.full_name COLLATE NOCASE, t.clock_in`,
    )
    .all(beginningOf(ctx, from), endOf(ctx, to));
  // One counter serves the whole report, so it is told whose entry it is given each time.
  const minutesAdded = minuteCounter();
  return [...Map.groupBy(entries, ({ user_id }) => user_id)].map(([user_id, own]) => {
    // Rounded once, after adding up: three entries of 20.4 minutes make 61.2 and so 61, where
    // rounding each would give 60.
    const minutes = roundHalfUp(own.reduce((sum, entry) => sum + minutesAdded(user_id, entry), 0));
    const { full_name } = own[0]!;
    // Hours come from the rounded minutes, so the two figures agree: 61 minutes are 1.02 hours.
    return { user_id, full_name, shifts: own.length, minutes, hours: roundTo(minutes / 60, 2) };
  });
}

/**
 * With a null `user_id` the query compares the column with itself, which lets everybody's entries
 * through.
 */
export function listEntries(
  ctx: ServiceContext,
  { from, to, user_id }: ChannelData<'staff.entries'>,
): TimeEntry[] {
  const payments = Map.groupBy(paymentsWithin(ctx, { from, to }), (payment) => payment.user_id);
  return ctx.db
    .prepare<Omit<TimeEntry, 'paid_by'>>(
      `SELECT t.*, u.full_name, editor.full_name AS edited_by_name
       FROM time_clock t CROSS JOIN users u ON u.id = t.user_id LEFT JOIN users editor ON editor.id = t.edited_by
       WHERE ${IN_PERIOD} AND t.user_id = COALESCE(?, t.user_id) ORDER BY t.clock_in DESC`,
    )
    .all(beginningOf(ctx, from), endOf(ctx, to), user_id)
    .map((entry) => {
      const clock_in = asUtc(entry.clock_in);
      const day = dayOf(ctx, clock_in);
      // Both ends of a run count: one from the 1st to the 15th covers a clock-in on the 15th, but
      // not one on the 16th. If several runs cover the day, the first one found is named.
      const paid = payments.get(entry.user_id)?.find((run) => run.period_from <= day && day <= run.period_to);
      return {
        ...entry,
        clock_in,
        clock_out: entry.clock_out && asUtc(entry.clock_out),
        paid_by: paid?.run_no ?? null,
      };
    });
}

/**
 * Finds posted runs that overlap the period, even if they reach beyond it. For the 10th to the
 * 20th, a run from the 1st to the 15th is needed too, as it covers an entry of the 12th.
 */
function paymentsWithin(ctx: ServiceContext, { from, to }: StaffPeriod) {
  return ctx.db
    .prepare<{ user_id: number; run_no: string; period_from: string; period_to: string }>(
      `SELECT l.user_id, r.run_no, r.period_from, r.period_to
       FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
       WHERE r.status = 'posted' AND r.deleted_at IS NULL AND r.period_from <= ? AND r.period_to >= ?`,
    )
    .all(to, from);
}

/** Unless somebody says where: the manager's branch, if that person works there. */
const workplaceOf = ({ db, branchId }: ServiceContext, userId: number) =>
  buildSessionUser(db, userId, branchId).branch_id;

/**
 * Compares moments, not texts, because the same time may be written in more than one way. An open
 * end equals only another open end.
 */
const isSameMoment = (one: string | null, other: string | null) =>
  one && other ? Date.parse(asUtc(one)) === Date.parse(asUtc(other)) : one === other;

/**
 * Without a clock-out the entry is open again. Without an entry it adds hours that nobody clocked, such as from a sheet of
 * paper. Somebody may have clocked, or been chosen, in another one's place.
 */
export function correctEntry(ctx: ServiceContext, { id, ...input }: ChannelData<'staff.correct'>): void {
  const editor = requireUser(ctx);
  // Stored like those of the time clock, since days are compared as texts.
  const stored = (moment: string) => new Date(asUtc(moment)).toISOString();
  // `toISOString` throws on a moment that can't be read, which happens here before anything is
  // written.
  const clock_in = stored(input.clock_in);
  const clock_out = input.clock_out ? stored(input.clock_out) : null;
  const note = input.note.trim();
  // Only a change to an existing entry needs a reason; spaces alone don't count as one.
  if (id && !note) throw invalid(msg('errors.staff.say_why_hours_being_changed'), { field: 'note' });
  // Comparing texts works because both have the same form by now. Equal times are refused too:
  // 17:00 to 17:00 is no shift.
  if (clock_out && clock_out <= clock_in) {
    throw invalid(msg('errors.staff.clocking_out_come_after_clocking'), { field: 'clock_out' });
  }
  ctx.db.transaction(() => {
    const before = id ? requireRow(ctx, 'time_clock', id, msg('errors.missing.time_entry')) : null;
    // The 0 stands for nobody: a new entry that names no person still goes through the user check
    // below.
    const user_id = input.user_id ?? before?.user_id ?? 0;
    if (user_id !== before?.user_id) requireRow(ctx, 'users', user_id, msg('errors.missing.user'));
    assertLink(ctx, 'branches', input.branch_id, before?.branch_id, msg('errors.missing.branch'));
    // A named branch comes first, then the entry's own, even if the entry moves to another person;
    // the workplace is worked out only when both are absent.
    const branch_id = input.branch_id ?? before?.branch_id ?? workplaceOf(ctx, user_id);
    const values = { user_id, clock_in, clock_out, note, branch_id, edited_by: editor.id };
    if (before) {
      // Both calls get the row as it was and come before the update. The second is made only if
      // neither time moved, as when just the note or the branch changes.
      keepCorrectedPresses(ctx, before);
      if (isSameMoment(clock_in, before.clock_in) && isSameMoment(clock_out, before.clock_out))
        keepAnswer(ctx, before);
      updateRow(ctx, 'time_clock', before.id, values);
    }
    const corrected = before?.id ?? insertRow(ctx, 'time_clock', values);
    audit(ctx, 'staff.hours_corrected', 'time_clock', corrected, before, input);
  });
}

/**
 * Takes out hours that were added or clocked by mistake. They also become no time at all, which every computer believes in
 * whatever order it hears of them.
 */
export function removeHours(ctx: ServiceContext, { id }: ChannelData<'staff.removeHours'>): void {
  const editor = requireUser(ctx);
  ctx.db.transaction(() => {
    const before = requireRow(ctx, 'time_clock', id, msg('errors.missing.time_entry'));
    // An entry from 9:00 to 17:00 becomes 9:00 to 9:00, and an open one is closed the same way.
    // The old clock-out is overwritten, so the audit below gets the row read beforehand.
    updateRow(ctx, 'time_clock', id, {
      clock_out: before.clock_in,
      edited_by: editor.id,
      deleted_at: now(),
    });
    audit(ctx, 'staff.hours_removed', 'time_clock', id, before);
  });
}
