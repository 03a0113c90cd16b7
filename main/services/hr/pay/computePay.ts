import {
  type ComponentInForce,
  type PayBasis,
  type PayFacts,
  type PayPeriod,
  type PayTerms,
  partOfPay,
  payLine,
} from '../../../../shared/hr/payroll/payLine.ts';
import { monthsLeft } from '../../../../shared/hr/payroll/period.ts';
import type { AdjustmentKind } from '../../../../shared/hr/payroll/terms.ts';
import { dayLength, hoursOn } from '../../../../shared/hr/workingHours.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import { pick } from '../../../pick.ts';
import { beginningOf, dayOf, endOf } from '../../settings/clock.ts';
import { soldByPerson } from '../../staff/commissions.ts';
import { earlierPay, payByDays } from '../../staff/payChanges.ts';
import { leaveDays, workingDays } from '../leave/workingDays.ts';
import { earlierEmployments, rehiredSince } from '../people/employments.ts';
import { hrSettings } from '../settings.ts';
import { attendance, byFullName } from './attendance.ts';
import { lateTaxes } from './lateTaxes.ts';
import { type DoneOn, partsByPay } from './newPay.ts';
import { DUE_COLUMNS, type DueAdjustment, OWED, overpaid } from './overpaid.ts';
import { paidLeave } from './paidLeave.ts';
import type { PayLine, Period } from './records.ts';
import { sharesOfPart } from './repayable.ts';
import { rulesInForce } from './rulesInForce.ts';

const RATES = ['pay_model', 'base', 'hourly_rate', 'day_hours', 'commission_rate'] as const;

/** What everybody would be paid for a period. Writes nothing. */
export function computePay(ctx: ServiceContext, dates: Period): PayLine[] {
  const { period, people } = readPayFacts(ctx, dates);
  return people
    .flatMap(({ facts, ...person }) => {
      const { user_id, full_name, role, pay_model, is_employed } = person;
      const line = payLine(period, person, facts);
      // Whoever has left may get back tax that was too much.
      const isPaid = is_employed || line.gross > 0 || line.net > 0 || line.counted.recoveries.length > 0;
      return isPaid ? [{ user_id, full_name, role, pay_model, ...line }] : [];
    })
    .sort(byFullName);
}

/**
 * Everybody with an HR record, and what their pay for the period is worked out from. It reads each kind of fact once for
 * all people. To compare them with a run (`made`), the people whom it took for employed still are, overtime and unpaid
 * leave are counted as they were for it, and the pay and allowances of a paid one are those of the period's last day.
 */
export function readPayFacts(
  ctx: ServiceContext,
  dates: Period,
  made?: { people: readonly number[]; calendar: PayBasis['calendar']; statutory: boolean; is_paid: boolean },
) {
  const { from, to } = dates;
  if (to < from) throw invalid(msg('errors.workforce.period_ends_before_starts'), { field: 'to' });
  const rules = rulesInForce(ctx, to);
  const statutory = made?.statutory ?? rules !== null;
  const { workdays, day_hours, overtime_multiplier = statutory ? undefined : 1.5 } = made?.calendar ?? {};
  const period: PayPeriod = {
    from,
    to,
    months: monthsLeft(dates, paidPeriods(ctx)),
    rules,
    working_days: made?.calendar?.working_days ?? (statutory ? Math.max(1, workingDays(ctx, from, to)) : 22),
  };
  const nights_apart = made?.calendar !== undefined && !made.calendar.nights_whole;
  const tasks = byPerson(unpaidTasks(ctx, dates));
  const adjustments = byPerson<OpenAdjustment>(
    [...overpaid(ctx), ...openAdjustments(ctx, dates)].map((adjustment) => {
      const { user_id, uuid, kind, corrects_uuid, due } = adjustment;
      const { shares, paid } = sharesOfPart(ctx, adjustment, due);
      return {
        user_id,
        uuid,
        kind,
        ...partOfPay(adjustment, due),
        is_pay: kind === 'deduction' && corrects_uuid !== null,
        shares: paid ? shares : null,
      };
    }),
  );
  const asOf = made?.is_paid ? endOf(ctx, to) : undefined;
  const components = byPerson(statutory ? componentsInForce(ctx, dates, asOf) : []);
  const usual_hours = Math.max(1, dayLength(hoursOn(hrSettings(ctx), to)) / 60);
  const earlier = earlierEmployments(ctx);
  const others = [...(made?.people ?? []), ...rehiredSince(ctx, from, to)];

  const doneIn = (days: Period): DoneOn => {
    const present = byPerson(attendance(ctx, days, { day_hours, overtime_multiplier, nights_apart }));
    const sales = byPerson(soldByPerson(ctx, days));
    const unpaid = statutory ? leaveDays(ctx, days, { paid: false, workdays }) : null;
    const leaveOf = statutory ? paidLeave(ctx, days) : () => 0;
    return (userId, own_hours) => {
      const [worked] = present.get(userId) ?? [];
      const { sold = 0, refunded = 0 } = sales.get(userId)?.[0] ?? {};
      return {
        worked_minutes: worked?.worked_minutes ?? 0,
        overtime: worked?.overtime ?? { hours: 0, days: 0 },
        late_days: worked?.late_days ?? 0,
        unpaid_days: unpaid?.get(userId) ?? 0,
        paid_leave_days: leaveOf(userId, own_hours ?? usual_hours),
        usual_hours,
        sold: sold - refunded,
      };
    };
  };
  const done = doneIn(dates);
  const partsOf = partsByPay(doneIn);
  const payOf = payByDays(ctx, asOf);
  const lateTaxesOf = made?.is_paid ? () => [] : lateTaxes(ctx, from);
  const people = payablePeople(ctx, dates, others).map((found) => {
    const { user_id } = found;
    const byDays = payOf(user_id, dates);
    const person = { ...found, ...byDays.at(-1)!.before, earlier: earlier.get(user_id) ?? [] };
    const open = (...kinds: AdjustmentKind[]) =>
      adjustments.get(user_id)?.filter(({ kind }) => kinds.includes(kind)) ?? [];
    const facts: PayFacts = {
      ...done(user_id, person.day_hours),
      parts: partsOf(
        user_id,
        byDays.map(({ before, ...days }) => ({ ...days, ...pick(found, RATES), ...before })),
      ),
      tasks: tasks.get(user_id) ?? [],
      // A joiner's wait for the first pay.
      bonuses: person.is_employed || (person.start_date ?? '') <= to ? open('bonus') : [],
      deductions: open('deduction'),
      instalments: open('advance', 'loan'),
      components: components.get(user_id) ?? [],
      late_taxes: lateTaxesOf(person),
    };
    return { ...person, facts };
  });
  return { period, people, partsOf };
}

function paidPeriods({ db }: ServiceContext): Period[] {
  return db
    .prepare<Period>(
      `SELECT period_from AS "from", period_to AS "to" FROM payroll_runs WHERE status = 'posted' AND deleted_at IS NULL`,
    )
    .all();
}

type OfPerson = { user_id: number };
type OpenAdjustment = OfPerson & PayFacts['deductions'][number] & { kind: AdjustmentKind };

function byPerson<Row extends OfPerson>(rows: Row[]): Map<number, Row[]> {
  return Map.groupBy(rows, (row) => row.user_id);
}

/**
 * A leaver is employed in the period in which they left, and a joiner in the one in which they start. The others may be
 * owed something all the same: hours, piece work and sales are paid whenever they were done, also on a trial day, after
 * the last one, or when only the sign-in has been switched off. Nobody knows how much salary that leaves, so the shop records
 * a bonus for it.
 */
function payablePeople(ctx: ServiceContext, { from, to }: Period, others: readonly number[]) {
  return ctx.db
    .prepare<OfPerson & Omit<PayTerms, 'earlier'> & { full_name: string; role: string | null }>(
      `SELECT w.user_id, u.full_name, COALESCE(u.commission_rate, 0) AS commission_rate,
         COALESCE(NULLIF(w.job_role, ''), (
           SELECT r.name FROM user_roles ur JOIN roles r ON r.id = ur.role_id WHERE ur.user_id = u.id ORDER BY r.id LIMIT 1
         )) AS role,
         COALESCE(NULLIF(w.pay_model, ''), 'salary') AS pay_model, iif(w.is_apprentice, w.stipend, w.monthly_salary) AS base,
         w.hourly_rate, w.day_hours, w.start_date, w.end_date, w.annual_rent, w.other_reliefs, w.voluntary_pension,
         w.pension_exempt, w.nhf_exempt, w.health_exempt, w.tax_exempt,
         (COALESCE(w.start_date, '') <= ?1 AND (w.end_date >= ?2 OR (u.is_active = 1 AND w.status IS NOT 'left'))
           OR w.user_id IN (SELECT value FROM json_each(?3))) IS TRUE AS is_employed
       FROM worker_profiles w JOIN users u ON u.id = w.user_id
       WHERE w.deleted_at IS NULL AND u.deleted_at IS NULL AND (is_employed OR w.end_date < ?2 OR w.start_date > ?1
         OR w.pay_model IN ('hourly', 'piece_rate', 'commission')
         OR w.user_id IN (SELECT user_id FROM payroll_adjustments a WHERE a.kind = 'bonus' AND ${IS_OPEN}))`,
    )
    .all(to, from, JSON.stringify(others));
}

/**
 * Those of the period, and those that were finished in an earlier paid period after its run had been drafted. The latter
 * are worth what they were then, however the person is paid since.
 */
function unpaidTasks(ctx: ServiceContext, { from, to }: Period) {
  const begins = beginningOf(ctx, from);
  const payThen = earlierPay(ctx);
  const payOf = payByDays(ctx);
  const payOn = (userId: number, day: string) =>
    payOf(userId, { from, to }).find((part) => part.to >= day)?.before;
  const periods = paidPeriods(ctx).map((paid) => [beginningOf(ctx, paid.from), endOf(ctx, paid.to)] as const);
  // Without it, every task that was ever left unpaid would be read.
  const earliest = [begins, ...periods.map(([start]) => start)].sort()[0];
  return ctx.db
    .prepare<OfPerson & PayFacts['tasks'][number] & { finished_at: string }>(
      `SELECT user_id, uuid, earnings AS amount, stage, pieces, finished_at FROM worker_tasks t
       WHERE status = 'done' AND payroll_run_id IS NULL AND deleted_at IS NULL AND finished_at >= ? AND finished_at < ?
         AND (finished_at >= ? OR EXISTS (
           SELECT 1 FROM json_each(?) WHERE t.finished_at >= value ->> 0 AND t.finished_at < value ->> 1))
       ORDER BY finished_at`,
    )
    .all(earliest, endOf(ctx, to), begins, JSON.stringify(periods))
    .map(({ finished_at, ...task }) => ({
      ...task,
      pay_model: (finished_at < begins
        ? payThen(task.user_id, finished_at)
        : payOn(task.user_id, dayOf(ctx, finished_at))
      )?.pay_model,
    }));
}

/** SQL for an adjustment of which a run has still something to count. */
export const IS_OPEN = `a.deleted_at IS NULL
  AND iif(a.kind = 'bonus', a.payroll_run_id IS NULL, ${OWED} > 0)`;

/**
 * SQL for an adjustment that a run of the days ?1 to ?2 counts: what was recorded by its last one. Of whoever has left by
 * then it counts later ones too, since no later run pays them anything to deduct from.
 */
export const IS_DUE = `(a.entry_date <= ?2 OR a.user_id IN (
  SELECT user_id FROM worker_profiles WHERE end_date BETWEEN ?1 AND ?2 AND deleted_at IS NULL))`;

/**
 * Oldest first. What is due of what somebody owes is what one run may take. A deduction that corrects a run takes back what
 * that pays too much, and may do so in the same period, when a draft had shown it.
 */
function openAdjustments(ctx: ServiceContext, { from, to }: Period) {
  return ctx.db
    .prepare<DueAdjustment>(
      `SELECT ${DUE_COLUMNS}, MIN(iif(installment > 0, installment, amount), amount - recovered) AS due
       FROM payroll_adjustments a WHERE ${IS_OPEN} AND ${IS_DUE} ORDER BY entry_date, id`,
    )
    .all(from, to);
}

/**
 * As they are now, or as they were at a moment. For somebody who was entered later, and for an allowance that was given
 * later with a start date, that is a day after the entry, so that mistakes can be put right. A removed one was last
 * changed when it was removed; its `deleted_at` says when this computer was told.
 */
function componentsInForce(ctx: ServiceContext, { from, to }: Period, moment = '9999') {
  return ctx.db
    .prepare<OfPerson & ComponentInForce>(
      `SELECT a.user_id, a.uuid, c.code, c.name, c.kind, c.calc, c.taxable, c.pensionable, c.regular, a.value
       FROM (
         SELECT a.*, MAX(?, COALESCE(strftime('%Y-%m-%dT%H:%M:%fZ',
           MAX(w.created_at, iif(a.starts_on <> '', a.created_at, '')), '+1 day'), '')) AS moment
         FROM employee_components a JOIN worker_profiles w ON w.user_id = a.user_id
       ) a JOIN pay_components c ON c.id = a.component_id
       WHERE COALESCE(a.created_at, '') < a.moment AND iif(a.deleted_at IS NULL AND a.payroll_run_id IS NULL, '9999', a.updated_at) >= a.moment
         AND c.deleted_at IS NULL AND c.is_active = 1
         AND COALESCE(a.starts_on, '') <= ? AND (COALESCE(a.ends_on, '') = '' OR a.ends_on >= ?)
       ORDER BY c.sort_order, c.id, a.id`,
    )
    .all(moment, to, from);
}
