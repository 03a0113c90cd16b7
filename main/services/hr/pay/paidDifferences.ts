import { addDays, addMonths } from '../../../../shared/days.ts';
import {
  addPay,
  commissionOn,
  earnedSince,
  grossPay,
  NO_PAY,
  type Pay,
  partOfPay,
  termsOf,
} from '../../../../shared/hr/payroll/payLine.ts';
import type { ServiceContext } from '../../../context.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { byFullName } from './attendance.ts';
import { readPayFacts } from './computePay.ts';
import type { PayrollAdjustment, PayrollRun, Period, RunDetail } from './records.ts';
import { getRun, listRuns, RUN_THAT_STAYED } from './runs.ts';

export type Person = { user_id: number; full_name: string };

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
 * deductions that correct the run have put right that much of it. Whose days the run didn't pay may have been paid in
 * another way, so that is asked for each of them, until a payroll pays them that knew of those days.
 */
export function changedSincePaid(ctx: ServiceContext, runs: readonly RunDetail[]) {
  const differencesOf = sincePaid(ctx, runs);
  return runs.flatMap((paid) => {
    const people = differencesOf(paid)
      .filter(({ amount }) => amount !== 0)
      .map((person) => ({
        ...person,
        left_out: person.amount > 0 && !hasPaidDays(paid, person.user_id) && person.user_id,
      }))
      .filter(
        ({ left_out, is_corrected }) =>
          !left_out || is_corrected || !runs.some((later) => hasAskedAbout(ctx, paid, later, left_out)),
      );
    return people.length > 0 ? [{ run: paid.run, people }] : [];
  });
}

const detailOf = ({ lines }: RunDetail, userId: number) =>
  lines.find(({ user_id }) => user_id === userId)?.detail;

/**
 * Whether a run paid somebody for its days. It didn't where only their sign-in had been switched off: nobody knew then how
 * much salary that left.
 */
function hasPaidDays(run: RunDetail, userId: number): boolean {
  const detail = detailOf(run, userId);
  const { basis, pay_model = '' } = detail ?? {};
  const lackedSalary = basis?.is_employed === 0 && !basis.end_date && ['salary', 'mixed'].includes(pay_model);
  return detail !== undefined && !lackedSalary;
}

/**
 * Whether people were asked about somebody's unpaid days in a run before a later one paid them. They weren't where the hours
 * that somebody is paid by were entered only afterwards, as for first days that their payslip lacked.
 */
function hasAskedAbout(ctx: ServiceContext, { run }: RunDetail, later: RunDetail, userId: number): boolean {
  const { basis, pay_model } = detailOf(later, userId) ?? {};
  const knewOfDays = basis?.is_employed === 1 && (basis.start_date ?? '') <= run.period_to;
  if (!knewOfDays || later.run.posted_at! <= run.posted_at!) return false;
  if (pay_model !== 'hourly') return true;
  const hours = ctx.db
    .prepare<{ entered: string | null }>(
      `SELECT MIN(created_at) AS entered FROM time_clock
       WHERE user_id = ? AND deleted_at IS NULL AND clock_in >= ? AND clock_in < ?`,
    )
    .get(userId, beginningOf(ctx, run.period_from), endOf(ctx, run.period_to));
  return (hours?.entered ?? '') <= later.run.posted_at!;
}

/** Finds what the people of a run are still owed, or have got too much. `runs` are all that may have paid its days. */
function sincePaid(ctx: ServiceContext, runs: readonly RunDetail[]) {
  const corrections = correctionsOfRuns(ctx);
  const twice = paidTwice(runs);
  return (paid: RunDetail): (Person & Pay & { is_corrected: boolean })[] => {
    const within = runs.filter((other) => paysAllDaysOf(paid, other));
    const corrected = Map.groupBy(
      within.flatMap(({ run }) => corrections.get(run.id) ?? []),
      ({ user_id }) => user_id,
    );
    const settledTwice = settledByAnotherRun(ctx, paid);
    const sharesDays = twice.includes(paid.run.run_no);
    const asked = [...corrected].flatMap(([userId, own]) => (own.some((one) => one.asked) ? [userId] : []));
    return payDifferences(payFactsOf(ctx, paid, asked))
      .filter(({ user_id }) => !runs.some((other) => answersInstead(other, paid, user_id)))
      .map((person) => {
        const notTwice = addPay(person, settledTwice.get(person.user_id) ?? NO_PAY, -1);
        const own = corrected.get(person.user_id) ?? [];
        return { ...person, ...leftOf(notTwice, own, sharesDays), is_corrected: own.length > 0 };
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
    ...asked,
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
         sign * a.basic_pay AS basic_pay, sign * a.pensionable_pay AS pensionable_pay,
         sign * a.unpaid_leave AS unpaid_leave
       FROM (SELECT *, iif(kind = 'bonus', 1, -1) AS sign FROM payroll_adjustments) a
       JOIN payroll_runs r ON r.uuid = a.corrects_uuid
       WHERE a.deleted_at IS NULL AND a.is_extra = 0 AND (a.kind = 'bonus' OR a.asked > 0 OR a.created_at >= r.posted_at)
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
         TOTAL(own.unpaid_leave) AS unpaid_leave,
         TOTAL(own.amount) FILTER (WHERE own.kind = 'task') AS tasks
       FROM payroll_lines l CROSS JOIN json_each(l.detail_json, '$.counted') list CROSS JOIN json_each(list.value) counted
       JOIN (
         SELECT uuid, kind, amount, basic_pay, pensionable_pay, unpaid_leave, payroll_run_id FROM payroll_adjustments
         WHERE kind = 'bonus'
         UNION ALL SELECT e.uuid, 'bonus', e.value, 0, e.value * c.pensionable, 0, e.payroll_run_id
         FROM employee_components e JOIN pay_components c ON c.id = e.component_id
         WHERE c.kind = 'earning' AND c.calc = 'fixed'
         UNION ALL SELECT uuid, 'task', earnings, 0, 0, 0, payroll_run_id FROM worker_tasks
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

export function paidTwice(runs: readonly RunDetail[]): string[] {
  const shareDays = (a: PayrollRun, b: PayrollRun) =>
    a.id !== b.id && a.period_from <= b.period_to && b.period_from <= a.period_to;
  return runs
    .filter((one) => runs.some((other) => shareDays(one.run, other.run)))
    .map(({ run }) => run.run_no);
}

/** What a run was worked out from, and what a new one of its period would be. `corrected` as in `payDifferences`. */
export function payFactsOf(
  ctx: ServiceContext,
  { run, lines }: RunDetail,
  corrected: readonly number[] = [],
) {
  // A one-off is paid once, whatever its period's days turn out to be: by that run, or else by the next.
  const isOfDays = ({ regular }: { regular: number }) => run.status !== 'posted' || regular === 1;
  const drafted = new Map(
    lines.map(({ user_id, detail: { basis } }) => [
      user_id,
      basis?.components ? { ...basis, components: basis.components.filter(isOfDays) } : basis,
    ]),
  );
  const dates = { from: run.period_from, to: run.period_to };
  const { people, ...facts } = readPayFacts(ctx, dates, {
    people: [...[...drafted.keys()].filter((id) => drafted.get(id)?.is_employed !== 0), ...corrected],
    // A draft is compared with what a new one would pay, since corrected hours count for all that isn't paid yet.
    calendar: run.status === 'posted' ? lines[0]?.detail.basis?.calendar : undefined,
    is_paid: run.status === 'posted',
    statutory: run.rules_label !== null,
  });
  const ofDays = people.map(({ facts: { components, ...done }, ...person }) => ({
    ...person,
    facts: { ...done, components: components.filter(isOfDays) },
  }));
  return { run, drafted, people: ofDays, ...facts };
}

/**
 * For everybody, how much more a new draft would pay, because hours, leave, sales or days of employment have changed since.
 * Somebody who is not in the run counts only with a start date, or one who was hired later would hold it up. Whom the run or
 * a correction that it asked for (`corrected`) paid as employed still was, also if the sign-in has been switched off since.
 */
export function payDifferences({
  run,
  drafted,
  period,
  people,
  partsOf,
}: ReturnType<typeof payFactsOf>): (Person & Pay)[] {
  const difference = ({ facts, ...person }: (typeof people)[number]) => {
    const basis = drafted.get(person.user_id);
    if (basis) {
      const sameDays = { ...facts, parts: partsOf(person.user_id, basis.parts) };
      const since = earnedSince(period, person, sameDays, basis);
      if (run.status !== 'posted') return since;
      // An earlier run has paid the commission on what came back beyond the sales of the period.
      const returned = Math.min(0, commissionOn(period, termsOf(basis, person), sameDays));
      return { ...since, amount: since.amount + returned };
    }
    if (drafted.has(person.user_id) || !person.start_date) return NO_PAY;
    // The next run pays their piece work and bonuses.
    return grossPay(period, person, { ...facts, tasks: [], bonuses: [] });
  };
  return people
    .map((person) => ({
      user_id: person.user_id,
      full_name: person.full_name,
      ...difference(person),
    }))
    .sort(byFullName);
}
