import { isDeepStrictEqual } from 'node:util';
import { addDays, addMonths } from '../../../../shared/days.ts';
import { DELIVERED_STAGE, READY_STAGE } from '../../../../shared/fashion/stages.ts';
import {
  addPay,
  commissionOn,
  earnedSince,
  grossPay,
  NO_PAY,
  type Pay,
  partOfPay,
} from '../../../../shared/hr/payroll/payLine.ts';
import { paysAnything } from '../../../../shared/hr/payroll/totals.ts';
import { asUtc } from '../../../../shared/hr/timeClock.ts';
import type { ServiceContext } from '../../../context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { earlierPay, payByDays } from '../../staff/payChanges.ts';
import { leaveDays } from '../leave/workingDays.ts';
import { rehiredSince } from '../people/employments.ts';
import { byFullName, clockEntries } from './attendance.ts';
import { IS_DUE, IS_OPEN, readPayFacts, statutoryOn } from './computePay.ts';
import { doubtfulHours, isOver } from './doubtfulHours.ts';
import { OWED } from './overpaid.ts';
import type {
  LeftOut,
  PayrollAdjustment,
  PayrollRun,
  PayrollWarnings,
  Period,
  RunDetail,
} from './records.ts';
import { repayable } from './repayable.ts';
import { getRun, listRuns, RUN_THAT_STAYED } from './runs.ts';
import { shortWeeks } from './shortWeeks.ts';

type Person = { user_id: number; full_name: string };

/** What to put right before a period is paid, since no later run pays it. With `run_id`, also what that draft lacks. */
export function payrollWarnings(
  ctx: ServiceContext,
  { run_id, ...asked }: ChannelData<'payroll.warnings'>,
): PayrollWarnings {
  const draft = run_id ? getRun(ctx, run_id) : null;
  const dates = draft ? { from: draft.run.period_from, to: draft.run.period_to } : asked;
  const entries = clockEntries(ctx, dates);
  const people = currentStaff(ctx, dates);
  const nameOf = new Map(people.map(({ user_id, full_name }) => [user_id, full_name]));
  const namesOf = (some: readonly { user_id: number }[]) =>
    [...new Set(some.map(({ user_id }) => nameOf.get(user_id) ?? ''))].filter(Boolean);

  const changed = draft ? changedPay(ctx, draft) : [];
  const paid = paidLately(ctx, dates);
  const onPaidLeave = leaveDays(ctx, dates, { paid: true });
  const accounted = new Set([...changed, ...(draft?.lines ?? [])].map(({ user_id }) => user_id));
  /** They get only a bonus, or what they did. */
  const withoutSalary = new Set(
    draft?.lines.filter(({ detail }) => detail.basis?.is_employed === 0).map(({ user_id }) => user_id),
  );
  return {
    still_in: namesOf(
      entries.filter(({ clock_in, clock_out }) => !clock_out && !isOver(ctx, asUtc(clock_in))),
    ),
    doubtful_hours: doubtfulHours(ctx, dates).flatMap(({ user_id, day }) => {
      const full_name = nameOf.get(user_id);
      return full_name ? [{ full_name, day }] : [];
    }),
    short_weeks: shortWeeks(ctx, dates).flatMap(({ user_id, ...week }) => {
      const full_name = nameOf.get(user_id);
      return full_name ? [{ full_name, ...week }] : [];
    }),
    paid_leave: people.flatMap(({ user_id, full_name, pay_model, is_salaried }) => {
      const days = onPaidLeave.get(user_id);
      return days && !is_salaried && pay_model !== 'hourly' ? [{ full_name, days }] : [];
    }),
    leave_and_bonus: draft ? leaveAndBonus(ctx, draft) : [],
    changed: changed.map(({ full_name }) => full_name),
    changed_since_paid: changedSincePaid(ctx, paid).map(({ run, people }) => ({
      run_no: run.run_no,
      people: people.map(({ full_name, amount }) => ({ full_name, amount })),
    })),
    paid_twice: paidTwice(paid),
    skipped_days: skippedDays(ctx, dates, paid[0]),
    left_out: [
      ...people.flatMap(({ user_id, full_name, reason, day, is_salaried }) =>
        (accounted.has(user_id) && !(reason && withoutSalary.has(user_id))) || !(reason ? is_salaried : draft)
          ? []
          : { full_name, reason: reason ?? ('added_since' as const), day },
      ),
      ...(draft?.lines ?? [])
        .filter((line) => !paysAnything(line) && (line.detail.basis?.end_date ?? dates.to) >= dates.from)
        .map(({ full_name }) => ({ full_name, reason: 'no_work' as const, day: '' })),
    ],
    leavers_owe: draft ? leaversOwing(ctx, draft) : [],
    recorded_later: recordedLater(ctx, dates),
    recorded_since: draft ? recordedSince(ctx, draft) : [],
    open_tasks: withOpenTasks(ctx),
    new_pay: draft ? withNewPay(ctx, draft) : [],
    started_within: draft ? startedWithin(draft) : [],
  };
}

function leaveAndBonus({ db }: ServiceContext, { run }: RunDetail): string[] {
  return db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM payroll_lines l JOIN users u ON u.id = l.user_id
       CROSS JOIN json_each(l.detail_json, '$.counted.adjustments') counted
       JOIN payroll_adjustments a ON a.uuid = counted.value ->> 'uuid'
       WHERE l.run_id = ? AND a.corrects_uuid IS NULL AND l.detail_json ->> '$.pay_model' = 'hourly'
         AND l.detail_json ->> '$.basis.paid_leave_days' > 0
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(run.id)
    .map(({ full_name }) => full_name);
}

function recordedLater(ctx: ServiceContext, { from, to }: Period): string[] {
  return ctx.db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE ${IS_OPEN} AND a.kind IN ('advance', 'loan', 'deduction', 'bonus') AND NOT ${IS_DUE}
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(from, to)
    .map(({ full_name }) => full_name);
}

function recordedSince(ctx: ServiceContext, { run }: RunDetail): PayrollWarnings['recorded_since'] {
  return ctx.db
    .prepare<PayrollWarnings['recorded_since'][number]>(
      `SELECT DISTINCT u.full_name, a.kind FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE ${IS_OPEN} AND a.kind <> 'repayment' AND ${IS_DUE} AND a.created_at > ?3
       ORDER BY u.full_name COLLATE NOCASE, a.kind`,
    )
    .all(run.period_from, run.period_to, run.created_at);
}

/** Paid by the piece, with tasks that nobody has finished although their garment or batch is. */
function withOpenTasks(ctx: ServiceContext): string[] {
  return ctx.db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM worker_tasks t
       JOIN worker_profiles w ON w.user_id = t.user_id AND w.pay_model IN ('piece_rate', 'mixed')
       JOIN users u ON u.id = t.user_id
       LEFT JOIN atelier_order_lines l ON l.id = t.line_id LEFT JOIN production_batches b ON b.id = t.batch_id
       WHERE t.status IN ('assigned', 'started') AND t.deleted_at IS NULL
         AND (l.stage IN (?, ?) OR b.status = 'completed')
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(READY_STAGE, DELIVERED_STAGE)
    .map(({ full_name }) => full_name);
}

/**
 * Whose pay changed after the period's first day: a run pays all of it at what they earned when it was prepared, unless
 * somebody has said from which day the new one counts.
 */
function withNewPay(ctx: ServiceContext, { run, lines }: RunDetail): Person[] {
  const payThen = earlierPay(ctx);
  const partsOf = payByDays(ctx);
  const firstDayEnds = endOf(ctx, run.period_from);
  return lines
    .filter(({ user_id, detail: { basis } }) => {
      const before = payThen(user_id, firstDayEnds);
      if (!before || isDeepStrictEqual(before, basis?.rates ?? before)) return false;
      const [first] = partsOf(user_id, { from: run.period_from, to: run.period_to });
      return !isDeepStrictEqual(before, first?.before) || before.pay_model !== basis?.rates?.pay_model;
    })
    .map(({ user_id, full_name }) => ({ user_id, full_name }));
}

function startedWithin({ run, lines }: RunDetail): PayrollWarnings['started_within'] {
  return lines.flatMap(({ full_name, detail }) => {
    const day = detail.basis?.start_date ?? '';
    return day > run.period_from && ['salary', 'mixed'].includes(detail.pay_model ?? '')
      ? { full_name, day }
      : [];
  });
}

/** Also whoever leaves in the next month, since their last pay may cover little, or has left lately. */
function leaversOwing(ctx: ServiceContext, { run, lines }: RunDetail): PayrollWarnings['leavers_owe'] {
  const netOf = new Map(lines.map(({ user_id, net }) => [user_id, net]));
  const counted = lines.flatMap(({ detail }) => detail.counted?.recoveries ?? []);
  const taken = new Map(counted.map(({ uuid, amount }) => [uuid, Math.max(0, amount)]));
  const owing = ctx.db
    .prepare<PayrollAdjustment>(
      `SELECT a.*, u.full_name, ${OWED} AS outstanding
       FROM worker_profiles w JOIN users u ON u.id = w.user_id JOIN payroll_adjustments a ON a.user_id = u.id
       WHERE w.end_date BETWEEN ? AND ? AND a.deleted_at IS NULL ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(addMonths(run.period_from, -2), addMonths(run.period_to, 1));
  return [...Map.groupBy(owing, ({ user_id }) => user_id)]
    .map(([user_id, own]) => ({
      full_name: own[0]!.full_name,
      amount: own.reduce((sum, { outstanding, ...adjustment }) => {
        const left = outstanding - (taken.get(adjustment.uuid) ?? 0);
        return sum + repayable(ctx, { ...adjustment, outstanding: left });
      }, 0),
      covers_more: (netOf.get(user_id) ?? 0) > 0,
    }))
    .filter(({ amount }) => amount > 0);
}

/**
 * Weeks are paid before last week's hours are corrected, so this looks at more than the last run. A run may also have paid
 * older days late.
 */
export function paidLately(ctx: ServiceContext, { from }: Pick<Period, 'from'>): RunDetail[] {
  const since = addMonths(from, -2);
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM payroll_runs WHERE status = 'posted' AND deleted_at IS NULL AND period_to < ?
         AND (period_to >= ? OR posted_at >= ?)
       ORDER BY period_to DESC, id DESC`,
    )
    .all(from, since, beginningOf(ctx, since))
    .map(({ id }) => getRun(ctx, id));
}

/**
 * Hours of a till that was offline, a voided sale or leave booked afterwards, and bonuses that two runs paid. Bonuses and
 * deductions that correct the run have put right that much of it.
 */
export function changedSincePaid(ctx: ServiceContext, runs: readonly RunDetail[]) {
  const differencesOf = sincePaid(ctx, runs);
  return runs.flatMap((paid) => {
    const people = differencesOf(paid).filter(({ amount }) => amount !== 0);
    return people.length > 0 ? [{ run: paid.run, people }] : [];
  });
}

/** Finds what the people of a run are still owed, or have got too much. `runs` are all that may have paid its days. */
function sincePaid(ctx: ServiceContext, runs: readonly RunDetail[]) {
  const corrections = correctionsOfRuns(ctx);
  const twice = paidTwice(runs);
  return (paid: RunDetail): (Person & Pay)[] => {
    const within = runs.filter((other) => paysAllDaysOf(paid, other));
    const corrected = Map.groupBy(
      within.flatMap(({ run }) => corrections.get(run.id) ?? []),
      ({ user_id }) => user_id,
    );
    const settledTwice = settledByAnotherRun(ctx, paid);
    const sharesDays = twice.includes(paid.run.run_no);
    const asked = [...corrected].flatMap(([userId, own]) => (own.some((one) => one.asked) ? [userId] : []));
    return payDifferences(ctx, paid, asked)
      .filter(({ user_id }) => !runs.some((other) => answersInstead(other, paid, user_id)))
      .map((person) => {
        const owed = addPay(person, settledTwice.get(person.user_id) ?? NO_PAY, -1);
        return { ...person, ...leftOf(owed, corrected.get(person.user_id) ?? [], sharesDays) };
      });
  };
}

/**
 * What corrections leave of a difference. As far as nobody was asked for one, it was meant as it is, such as a bonus for a
 * forgotten day, and is never taken back. But a later difference of at least as much includes it: the hours of that day may
 * have arrived. What was deducted for days that were paid twice counts once they no longer are.
 */
function leftOf(owed: Pay, corrections: readonly Correction[], sharesDays: boolean): Pay {
  const askedOf = ({ asked }: Correction) => (sharesDays ? 0 : asked);
  const lessAsked = corrections.reduce(
    (left, correction) => addPay(left, partOfPay(correction, askedOf(correction)), -1),
    owed,
  );
  return corrections.reduce((left, correction) => {
    const own = correction.amount - askedOf(correction);
    const isIncluded = own * left.amount > 0 && Math.abs(own) <= Math.abs(left.amount);
    return isIncluded ? addPay(left, partOfPay(correction, own), -1) : left;
  }, lessAsked);
}

/**
 * What a bonus or deduction that is about to be recorded corrects, and how much of it the payroll page asks for (`asked`).
 * The rest is basic pay, such as for a forgotten day, if the run paid any.
 */
export function correctedPay(
  ctx: ServiceContext,
  {
    user_id,
    kind,
    amount,
    corrects_uuid,
  }: Pick<PayrollAdjustment, 'user_id' | 'kind' | 'amount' | 'corrects_uuid'>,
): Pay & { asked: number } {
  const last = listRuns(ctx).find(({ status }) => status === 'posted');
  const runs = last && corrects_uuid ? paidLately(ctx, { from: addDays(last.period_to, 1) }) : [];
  const corrected = runs.find(({ run }) => run.uuid === corrects_uuid);
  const isPaidTwice = kind === 'deduction' && paidTwice(runs).includes(corrected?.run.run_no ?? '');
  const owed = runs
    .filter((paid) => corrected && !isPaidTwice && paysAllDaysOf(paid, corrected))
    .flatMap(sincePaid(ctx, runs))
    .filter((person) => person.user_id === user_id)
    .reduce((sum, person) => addPay(sum, person, kind === 'bonus' ? 1 : -1), NO_PAY);
  const asked = partOfPay(owed, Math.min(amount, Math.max(0, owed.amount)));
  const paid = ctx.db
    .prepare<{ salary: number }>(
      'SELECT l.salary FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id WHERE r.uuid = ? AND l.user_id = ?',
    )
    .get(corrects_uuid, user_id);
  const rest = Math.min(amount - asked.amount, paid?.salary ?? 0);
  return {
    amount,
    basic_pay: asked.basic_pay + rest,
    pensionable_pay: asked.pensionable_pay + rest,
    asked: isPaidTwice ? amount : asked.amount,
  };
}

const paysAllDaysOf = ({ run }: RunDetail, other: RunDetail) =>
  run.period_from <= other.run.period_from && run.period_to >= other.run.period_to;

/**
 * Of two runs that pay the same days, only one is compared with what somebody has earned, or the difference would be owed
 * twice: the one that paid them. Every computer has to choose the same.
 */
function answersInstead(other: RunDetail, run: RunDetail, userId: number): boolean {
  if (other === run || !paysAllDaysOf(other, run)) return false;
  const [otherPaid, paid] = [other, run].map(({ lines }) => lines.some(({ user_id }) => user_id === userId));
  if (otherPaid !== paid) return otherPaid === true;
  return !paysAllDaysOf(run, other) || other.run.run_no < run.run.run_no;
}

/** Amounts below 0 were deducted. */
type Correction = Pay & Record<'run_id' | 'user_id' | 'asked', number>;

/**
 * By the id of the run that each corrects, or of the one that stayed when that was withdrawn. What was deducted because of a
 * draft, such as for a raise that was to begin later, is no part of what changed after it was paid.
 */
function correctionsOfRuns({ db }: ServiceContext): Map<number, Correction[]> {
  const corrections = db
    .prepare<Correction>(
      `SELECT COALESCE(${RUN_THAT_STAYED}, r.id) AS run_id, a.user_id, sign * a.amount AS amount, sign * a.asked AS asked,
         sign * a.basic_pay AS basic_pay, sign * a.pensionable_pay AS pensionable_pay
       FROM (SELECT *, iif(kind = 'bonus', 1, -1) AS sign FROM payroll_adjustments) a
       JOIN payroll_runs r ON r.uuid = a.corrects_uuid
       WHERE a.deleted_at IS NULL AND (a.kind = 'bonus' OR a.asked > 0 OR a.created_at >= r.posted_at)
       ORDER BY a.id`,
    )
    .all();
  return Map.groupBy(corrections, ({ run_id }) => run_id);
}

/**
 * What a run paid somebody that another one has settled: the computer that paid it had not heard of the other. Runs that
 * share days pay more than that twice, and are named for themselves.
 */
function settledByAnotherRun({ db }: ServiceContext, { run, lines }: RunDetail): Map<number, Pay> {
  const settled = db
    .prepare<Pay & { user_id: number; tasks: number }>(
      `SELECT l.user_id, TOTAL(own.amount) FILTER (WHERE own.kind = 'bonus') AS amount,
         TOTAL(own.basic_pay) AS basic_pay, TOTAL(own.pensionable_pay) AS pensionable_pay,
         TOTAL(own.amount) FILTER (WHERE own.kind = 'task') AS tasks
       FROM payroll_lines l CROSS JOIN json_each(l.detail_json, '$.counted') list CROSS JOIN json_each(list.value) counted
       JOIN (
         SELECT uuid, kind, amount, basic_pay, pensionable_pay, payroll_run_id FROM payroll_adjustments
         WHERE kind = 'bonus'
         UNION ALL SELECT uuid, 'task', earnings, 0, 0, payroll_run_id FROM worker_tasks
       ) own ON own.uuid = counted.value ->> 'uuid'
       JOIN payroll_runs other ON other.id = own.payroll_run_id
       WHERE l.run_id = ?1 AND other.id <> ?1 AND (other.period_to < ?2 OR other.period_from > ?3)
       GROUP BY l.user_id`,
    )
    .all(run.id, run.period_from, run.period_to);
  const pieceWork = new Map(lines.map(({ user_id, piece_earnings }) => [user_id, piece_earnings]));
  // Piece work counts only for whoever is paid by it.
  return new Map(
    settled.map(({ user_id, tasks, ...bonus }) => [
      user_id,
      { ...bonus, amount: bonus.amount + Math.min(tasks, pieceWork.get(user_id)!) },
    ]),
  );
}

/** Of the days since the last paid run. Its period may have ended with the day on which it was prepared. */
function skippedDays(ctx: ServiceContext, { from }: Period, last?: RunDetail): Period | null {
  const days = { from: last ? addDays(last.run.period_to, 1) : from, to: addDays(from, -1) };
  if (days.to < days.from) return null;
  const { period, people } = readPayFacts(ctx, days);
  const earned = people.some(
    ({ facts, ...person }) => grossPay(period, person, { ...facts, bonuses: [] }).amount > 0,
  );
  return earned ? days : null;
}

function paidTwice(runs: readonly RunDetail[]): string[] {
  const shareDays = (a: PayrollRun, b: PayrollRun) =>
    a.id !== b.id && a.period_from <= b.period_to && b.period_from <= a.period_to;
  return runs
    .filter((one) => runs.some((other) => shareDays(one.run, other.run)))
    .map(({ run }) => run.run_no);
}

/**
 * Whom a new draft would pay differently, because hours, leave, sales or days of employment have changed since.
 * Somebody who is not in the draft counts only with a start date, or one who was hired later would hold it up.
 */
function changedPay(ctx: ServiceContext, draft: RunDetail): Person[] {
  return payDifferences(ctx, draft).filter(({ amount }) => amount !== 0);
}

/**
 * For everybody, how much more a new draft would pay. Whom the run or a correction that it asked for (`corrected`) paid as
 * employed still was, also if the sign-in has been switched off since.
 */
function payDifferences(
  ctx: ServiceContext,
  { run, lines }: RunDetail,
  corrected: readonly number[] = [],
): (Person & Pay)[] {
  const drafted = new Map(lines.map((line) => [line.user_id, line.detail.basis]));
  const dates = { from: run.period_from, to: run.period_to };
  const { period, people } = readPayFacts(ctx, dates, {
    people: [...[...drafted.keys()].filter((id) => drafted.get(id)?.is_employed !== 0), ...corrected],
    // A draft is compared with what a new one would pay, since corrected hours count for all that isn't paid yet.
    calendar: run.status === 'posted' ? lines[0]?.detail.basis?.calendar : undefined,
    statutory: run.rules_label !== null,
  });
  const payThen = earlierPay(ctx);
  const periodEnds = endOf(ctx, run.period_to);
  const difference = ({ facts, ...person }: (typeof people)[number]) => {
    const basis = drafted.get(person.user_id);
    if (basis) {
      // An earlier run has paid the commission on what came back beyond the sales of the period.
      const returned = Math.min(0, commissionOn(facts.sold, basis.rates ?? person));
      // The hours of a day of leave can be corrected until they are paid.
      const { day_hours = person.day_hours } = run.status === 'posted' ? basis : person;
      const since = earnedSince(period, { ...person, day_hours }, facts, basis);
      return run.status === 'posted' ? { ...since, amount: since.amount + returned } : since;
    }
    if (drafted.has(person.user_id) || !person.start_date) return NO_PAY;
    // The next run pays their piece work and bonuses.
    const then = run.status === 'posted' ? payThen(person.user_id, periodEnds) : undefined;
    const terms = { ...person, ...then };
    return grossPay(period, terms, { ...facts, tasks: [], bonuses: [] });
  };
  return people
    .map((person) => ({
      user_id: person.user_id,
      full_name: person.full_name,
      ...difference(person),
    }))
    .sort(byFullName);
}

type Staff = Person & { reason: LeftOut | null; day: string; pay_model: string; is_salaried: boolean };

/**
 * Whoever belongs to the business in the period, by name, and why a run would not pay them. Somebody who left may be back
 * with nothing but their sign-in switched on again, and a start date may be just the day on which the record was made.
 * Neither holds up pay for what people did.
 */
function currentStaff(ctx: ServiceContext, { from, to }: Period): Staff[] {
  const hasLeft = `u.is_active = 1 AND w.status = 'left' AND COALESCE(w.end_date, '') < ?1`;
  const rehired = 'u.id IN (SELECT value FROM json_each(?4))';
  const payThen = earlierPay(ctx);
  const periodEnds = endOf(ctx, to);
  // Their way of pay may have changed before the period is paid.
  const isSalaried = (person: Person & { pay_model: string }) =>
    [person, payThen(person.user_id, periodEnds)].some(
      (terms) => terms && !['hourly', 'piece_rate', 'commission'].includes(terms.pay_model),
    );
  return ctx.db
    .prepare<Omit<Staff, 'is_salaried'>>(
      `SELECT u.id AS user_id, u.full_name,
         CASE WHEN w.id IS NULL THEN 'no_record' WHEN ${hasLeft} THEN 'has_left'
           WHEN u.is_active = 0 AND w.end_date IS NULL THEN 'no_sign_in'
           WHEN w.start_date > ?2 AND NOT ${rehired} THEN 'starts_later' END AS reason,
         COALESCE(w.start_date, '') AS day, COALESCE(w.pay_model, '') AS pay_model
       FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
       WHERE u.deleted_at IS NULL AND substr(u.username, 1, 2) <> '__'
         AND (iif(w.id IS NULL, u.is_active AND ?3, w.status IS NOT 'left' OR w.end_date >= ?1)
             AND (COALESCE(w.start_date, '') <= ?2 OR u.is_active) AND COALESCE(w.end_date, ?1) >= ?1
           OR ${hasLeft} OR ${rehired})
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(from, to, statutoryOn(ctx) ? 1 : 0, JSON.stringify(rehiredSince(ctx, from, to)))
    .map((person) => ({ ...person, is_salaried: isSalaried(person) }));
}
