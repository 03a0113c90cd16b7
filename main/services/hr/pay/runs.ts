/*
 * Stores payroll runs as a header row in payroll_runs plus one payroll_lines row per person, and
 * reads them back. Creating a run first refuses a period that touches a posted one, then writes
 * header, lines and audit entry in a single transaction. Money goes into its own columns, while
 * the rest of a line's working is kept as JSON that is parsed again on reading. The overlap check
 * is also exported by itself, and a run can be summarised for approval.
 */
import { LINE_MONEY } from '../../../../shared/hr/payroll/payLine.ts';
import { paysAnything, runTotals } from '../../../../shared/hr/payroll/totals.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow } from '../../../db/rows.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { DescribedDocument } from '../../approvals/areas.ts';
import { audit } from '../../audit/audit.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import type { LineDetail, PayLine, PayrollRun, Period, RunDetail, RunLine, RunSummary } from './records.ts';
import { rulesInForce } from './rulesInForce.ts';

/** SQL for `paysAnything`. */
export const PAYS_ANYTHING = `(${LINE_MONEY.map((column) => `l.${column} <> 0`).join(' OR ')})`;

/**
 * The people figure leaves out lines whose money columns are all zero, so it can be lower than the
 * number of lines stored. Runs that end on the same day are ordered by id, newest first.
 */
export function listRuns(ctx: ServiceContext): RunSummary[] {
  return ctx.db
    .prepare<RunSummary>(
      `SELECT id, run_no, period_from, period_to, status, total, gross_total, tax_total, pension_total,
         housing_fund_total, employer_cost, posted_at,
         (SELECT COUNT(*) FROM payroll_lines l WHERE l.run_id = r.id AND ${PAYS_ANYTHING}) AS people
       FROM payroll_runs r WHERE deleted_at IS NULL ORDER BY period_to DESC, id DESC`,
    )
    .all();
}

/** Also a discarded one. */
export function requireRun(ctx: ServiceContext, id: number): PayrollRun {
  // Left joins keep the run when a user row is absent; a run nobody has approved simply gets a
  // null approved_by_name.
  const run = ctx.db
    .prepare<PayrollRun>(
      `SELECT r.*, preparer.full_name AS prepared_by, approver.full_name AS approved_by_name FROM payroll_runs r
       LEFT JOIN users preparer ON preparer.id = r.user_id LEFT JOIN users approver ON approver.id = r.approved_by
       WHERE r.id = ?`,
    )
    .get(id);
  if (!run) throw notFound(msg('errors.missing.payroll_run'));
  return run;
}

/** With `userId`, only that person's line. */
export function getRun(ctx: ServiceContext, id: number, userId?: number | null): RunDetail {
  // Loading the run first makes an unknown id throw instead of giving an empty list. In the query
  // below, a null userId compares l.user_id with itself, which lifts the filter. The run's totals
  // stay those of the whole run even when one person's line is asked for.
  const run = requireRun(ctx, id);
  // A line whose person has not synced to this computer still counts: the run's totals include it.
  const lines = ctx.db
    .prepare<Omit<RunLine, 'detail'>>(
      `SELECT l.*, COALESCE(u.full_name, '') AS full_name FROM payroll_lines l LEFT JOIN users u ON u.id = l.user_id
       WHERE l.run_id = ? AND l.user_id = COALESCE(?, l.user_id) ORDER BY u.full_name COLLATE NOCASE, l.id`,
    )
    .all(id, userId)
    .map((line): RunLine => ({ ...line, detail: JSON.parse(line.detail_json || '{}') }));
  return { run, lines };
}

/** Stores what `computePay` gave as a draft, which is never computed again. Returns its id. */
export function createRun(ctx: ServiceContext, { from, to }: Period, lines: readonly PayLine[]): number {
  const user = requireUser(ctx);
  // One transaction, so a line that fails to insert cannot leave behind a header whose totals have
  // no lines to match.
  return ctx.db.transaction(() => {
    // Checked before a document number is taken.
    assertPeriodUnpaid(ctx, { from, to });
    const id = insertRow(ctx, 'payroll_runs', {
      run_no: nextDocumentNumber(ctx, 'payroll_run'),
      period_from: from,
      period_to: to,
      status: 'draft',
      ...runTotals(lines),
      rules_label: rulesInForce(ctx, to)?.label,
      user_id: user.id,
    });
    // Column names and placeholders both come from LINE_MONEY, and the values below are mapped
    // from it too, so their order agrees. A column added there must also exist in payroll_lines.
    const insertLine = ctx.db.prepare(
      `INSERT INTO payroll_lines (run_id, user_id, detail_json, ${LINE_MONEY.join(', ')})
       VALUES (?, ?, ?, ${LINE_MONEY.map(() => '?').join(', ')})`,
    );
    for (const line of lines) {
      insertLine.run(
        id,
        line.user_id,
        JSON.stringify(detailOf(line)),
        ...LINE_MONEY.map((column) => line[column]),
      );
    }
    // Here people counts every line, including those that pay nothing, unlike the figure in
    // listRuns.
    audit(ctx, 'payroll.drafted', 'payroll_run', id, null, { from, to, people: lines.length });
    return id;
  });
}

/**
 * Picks the fields that have no column of their own; getRun returns them as detail. A new PayLine
 * field is lost on saving unless it is added here.
 */
function detailOf(line: PayLine): LineDetail {
  const { pieces, late_days, role, pay_model, components, hours, unpaid_days, tax_working } = line;
  const { counted, basis } = line;
  return {
    pieces,
    late_days,
    role,
    pay_model,
    components,
    hours,
    unpaid_days,
    tax_working,
    counted,
    basis,
  };
}

/** SQL for the paid run that stayed when the run `r` was withdrawn. */
export const RUN_THAT_STAYED = `(SELECT o.id FROM payroll_runs o
  WHERE r.status = 'withdrawn' AND o.status = 'posted' AND o.period_from <= r.period_to AND o.period_to >= r.period_from
  ORDER BY o.run_no LIMIT 1)`;

/** A posted run that pays some days of a period, apart from the one `except`. */
export function paidRunWithin({ db }: ServiceContext, { from, to }: Period, except = 0) {
  // Two periods overlap when each starts no later than the other ends, hence to is bound before
  // from. A posted run for 1–31 March blocks 31 March–30 April, because both include the 31st.
  return db
    .prepare<{ run_no: string }>(
      `SELECT run_no FROM payroll_runs
       WHERE status = 'posted' AND deleted_at IS NULL AND period_from <= ? AND period_to >= ? AND id <> ?`,
    )
    .get(to, from, except);
}

/** Drafts may overlap; a posted run closes its days for good. */
export function assertPeriodUnpaid(ctx: ServiceContext, period: Period): void {
  const paid = paidRunWithin(ctx, period);
  if (paid) throw invalid(msg('errors.workforce.period_already_been_paid_run_no', { run_no: paid.run_no }));
}

/**
 * The amount falls back to the run's total when employer_cost is zero. A run without a user_id is
 * attributed to the current user, who is required only in that case.
 */
export function describeRun(ctx: ServiceContext, id: number): DescribedDocument {
  const { run, lines } = getRun(ctx, id);
  return {
    reference: run.run_no,
    summary: `${run.period_from} – ${run.period_to} · ${lines.filter(paysAnything).length}`,
    amount: run.employer_cost || run.total,
    requested_by: run.user_id ?? requireUser(ctx).id,
  };
}
