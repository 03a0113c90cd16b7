/*
 * Reports on payroll, the schedules for the authorities, headcount and leave. The payroll reports
 * share one rule for which runs belong to a period, and two fragments build on it: one for the
 * lines of people who were paid, one that also takes off what was paid back later. The fragments
 * and the queries around them rely on the same aliases, `l`, `r`, `u` and `w`, so renaming one
 * means changing both sides. Headcount and leave read the staff records instead.
 */
import { localDate } from '../../../../shared/days.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { staffBalances } from '../../hr/leave/balances.ts';
import { PAYS_ANYTHING } from '../../hr/pay/runs.ts';
import { percent, type ReportQueries, type RunParams, select, sum } from '../query.ts';
import { lookUp, onDays, Sql, sql } from '../sql.ts';

/**
 * Also covers people without a worker profile, for whom the joined `w` is all null.
 */
const DEPARTMENT = sql`COALESCE(${lookUp('departments', 'w.department_id')}, 'No department')`;

/** A run also has lines of people who got nothing. */
const IS_PAID = new Sql(PAYS_ANYTHING);

/** Whoever has moved to another department since a pay run `r` was in this one. */
const DEPARTMENT_THEN = sql`COALESCE((
  SELECT d.name FROM hr_events e JOIN departments d ON d.uuid = e.details_json ->> 'from_uuid'
  WHERE e.user_id = l.user_id AND e.kind = 'transferred' AND e.deleted_at IS NULL AND e.event_date > r.period_to
  ORDER BY e.event_date, e.id LIMIT 1), ${DEPARTMENT})`;

/** A pay run `r` belongs to the period in which it ends. Up to today, that is also one that was paid before its last day. */
function postedRuns({ from, to, zone }: RunParams): Sql {
  // Take a run for days 1 to 30 that was paid on day 25. A report up to today, day 25, includes it
  // because it has begun. Once day 25 is past, a report up to that day leaves it out, and it
  // belongs to the period that holds day 30. Today is taken in the report's own time zone.
  const begunOrOver =
    to >= localDate(new Date(), zone) ? sql`r.period_from <= ${to}` : sql`r.period_to <= ${to}`;
  return sql`r.status = 'posted' AND r.deleted_at IS NULL AND r.period_to >= ${from} AND ${begunOrOver}`;
}

/** The pay lines `l` with the person `u` and their worker profile `w`, which may be missing. */
function paidLines(q: RunParams): Sql {
  // Goes after FROM and already holds the WHERE, so a caller may add AND or GROUP BY but no
  // further join.
  return sql`payroll_lines l JOIN payroll_runs r ON r.id = l.run_id JOIN users u ON u.id = l.user_id
    LEFT JOIN worker_profiles w ON w.user_id = l.user_id WHERE ${IS_PAID} AND ${postedRuns(q)}`;
}

/**
 * What the authorities get for the people `u`, as lines `l` with their worker profile `w`: that of the pay runs, less their
 * shares in overpaid wages that somebody has paid back outside payroll since.
 */
function owedToAuthorities(q: RunParams): Sql {
  // UNION ALL keeps lines that happen to be equal, which UNION would merge and so lose money. The
  // second half must follow the column order of the first. It takes off the share that was
  // taxable: for 10,000 paid back with 800 pension, 250 housing fund and no health, taxable pay
  // changes by 800 + 250 - 10,000 = -8,950. Gross and salary stay as they were paid.
  return sql`(
      SELECT l.user_id, l.gross, l.salary, l.taxable_pay, l.tax, l.pension_employee, l.voluntary_pension, l.pension_employer,
        l.housing_fund
      FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id WHERE ${postedRuns(q)}
      UNION ALL
      SELECT back.user_id, 0, 0, back.pension_employee + back.housing_fund + back.health_employee - back.amount, -back.tax,
        -back.pension_employee, 0, -back.pension_employer, -back.housing_fund
      FROM payroll_adjustments back JOIN payroll_adjustments a ON a.uuid = back.loan_uuid
      WHERE a.corrects_uuid IS NOT NULL AND ${onDays('back.entry_date', q)}
    ) l JOIN users u ON u.id = l.user_id LEFT JOIN worker_profiles w ON w.user_id = l.user_id`;
}

export const hrQueries: ReportQueries = {
  // The test for paid people stands in the join and not in the WHERE, so a run in which nobody got
  // anything still has its row, with 0 people and totals of 0.
  payroll_summary: (ctx, q) =>
    select(
      ctx,
      sql`SELECT r.run_no, r.period_from, r.period_to, COUNT(l.id) AS people, TOTAL(l.gross) AS gross,
        TOTAL(l.tax) AS tax, TOTAL(l.pension_employee + l.voluntary_pension) AS pension_employee,
        TOTAL(l.pension_employer) AS pension_employer, TOTAL(l.housing_fund) AS housing_fund, TOTAL(l.net) AS net,
        r.employer_cost
      FROM payroll_runs r LEFT JOIN payroll_lines l ON l.run_id = r.id AND ${IS_PAID}
      WHERE ${postedRuns(q)} GROUP BY r.id ORDER BY r.period_to, r.id`,
    ),

  // Someone without gross pay in the period still appears if tax was corrected, as the authority's
  // figure then changes by a negative amount.
  paye_schedule: (ctx, q) =>
    select(
      ctx,
      sql`SELECT u.full_name, w.employee_no, w.tax_id, w.tax_state, SUM(l.gross) AS gross,
        SUM(l.taxable_pay) AS taxable_pay, SUM(l.tax) AS tax
      FROM ${owedToAuthorities(q)} GROUP BY l.user_id HAVING SUM(l.gross) > 0 OR SUM(l.tax) <> 0 ORDER BY w.tax_state, u.full_name`,
    ),

  // The inner query gives the total a name to filter and sort by. People whose amounts cancel out
  // are left out, but a negative total stays.
  pension_schedule: (ctx, q) =>
    select(
      ctx,
      sql`SELECT * FROM (
        SELECT u.full_name, w.employee_no, w.pension_pin, w.pension_pfa, SUM(l.pension_employee) AS employee,
          SUM(l.voluntary_pension) AS voluntary, SUM(l.pension_employer) AS employer,
          SUM(l.pension_employee + l.voluntary_pension + l.pension_employer) AS total
        FROM ${owedToAuthorities(q)} GROUP BY l.user_id
      ) WHERE total <> 0 ORDER BY pension_pfa, full_name`,
    ),

  nhf_schedule: (ctx, q) =>
    select(
      ctx,
      sql`SELECT u.full_name, w.employee_no, w.nhf_number, SUM(l.salary) AS basic, SUM(l.housing_fund) AS housing_fund
      FROM ${owedToAuthorities(q)} GROUP BY l.user_id HAVING SUM(l.housing_fund) <> 0 ORDER BY u.full_name`,
    ),

  // Somebody who moved between two runs counts in both departments, and DISTINCT counts them once
  // in a department however many runs there were. Cost adds the employer's shares: gross 200,000
  // less deductions of 5,000 plus 20,000 employer pension is 215,000.
  payroll_by_department: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${DEPARTMENT_THEN} AS department, COUNT(DISTINCT l.user_id) AS people, SUM(l.gross) AS gross,
        SUM(l.tax) AS tax, SUM(l.net) AS net,
        SUM(l.gross - l.deductions + l.pension_employer + l.health_employer + l.employer_benefits) AS cost
      FROM ${paidLines(q)} GROUP BY 1 ORDER BY cost DESC`,
    ),

  // The headcount is of today, while joined and left_count follow the period. IS NOT also counts
  // profiles without a status.
  headcount(ctx, q) {
    const rows = select(
      ctx,
      sql`SELECT ${DEPARTMENT} AS department, COUNT(*) FILTER (WHERE w.status IS NOT 'left') AS headcount,
        COUNT(*) FILTER (WHERE ${onDays('w.start_date', q)}) AS joined,
        COUNT(*) FILTER (WHERE ${onDays('w.end_date', q)}) AS left_count,
        COUNT(*) FILTER (WHERE w.status IN ('onboarding', 'probation')) AS new_starters
      FROM worker_profiles w JOIN users u ON u.id = w.user_id WHERE w.deleted_at IS NULL AND u.deleted_at IS NULL
      GROUP BY 1 ORDER BY headcount DESC, department`,
    );
    // Leavers are measured against those still here plus themselves: 18 staying and 2 left give 2
    // in 20. With nobody staying the figure is 0.
    const [staying, left] = [sum(rows, 'headcount'), sum(rows, 'left_count')];
    return { rows, meta: { turnover_percent: staying ? percent(left, staying + left) : 0 } };
  },

  // Balances are as at the end of the period. Adjustments are folded into the entitlement, so 20
  // days with an adjustment of -2 show as 18, and lines with nothing in them are skipped.
  leave_balances: (ctx, q) =>
    staffBalances(ctx, q.to)
      .filter((line) => line.entitled || line.adjusted || line.taken || line.pending)
      .map(({ full_name, name, entitled, adjusted, taken, pending, remaining }) => ({
        full_name,
        leave_type: name,
        entitled: tidyQuantity(entitled + adjusted),
        taken,
        pending,
        remaining,
      })),

  // Leave that overlaps the period is listed with its full number of days, including those outside
  // it.
  leave_taken: (ctx, q) =>
    select(
      ctx,
      sql`SELECT u.full_name, t.name AS leave_type, l.start_date, l.end_date, l.days,
        iif(t.paid, 'Paid', 'Unpaid') AS paid
      FROM leave_requests l JOIN users u ON u.id = l.user_id JOIN leave_types t ON t.id = l.leave_type_id
      WHERE l.status = 'approved' AND l.deleted_at IS NULL AND l.start_date <= ${q.to} AND l.end_date >= ${q.from}
      ORDER BY l.start_date, l.id`,
    ),
};
