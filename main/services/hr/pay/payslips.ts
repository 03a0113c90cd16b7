/*
 * Decides whose payslips a request may get, and turns the lines of a payroll run into pages, a
 * file name and e-mails. Every rendered form starts in plainPayslips, which reads the run and
 * leaves out lines that pay nothing; fullPayslips adds personal details, year to date, tax name
 * and note for the forms that people keep. Rights are settled separately in whosePayslips, whose
 * answer fits the user_id of a PayslipChoice. E-mails are only built here and handed back to the
 * caller.
 */
import { type CountedRecord, hoursPaid, lateTaxesOf } from '../../../../shared/hr/payroll/payLine.ts';
import type { AdjustmentKind } from '../../../../shared/hr/payroll/terms.ts';
import { paysAnything } from '../../../../shared/hr/payroll/totals.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, requireUser } from '../../../errors.ts';
import { may } from '../../../may.ts';
import { letterhead } from '../../documents/letterhead.ts';
import { type PayslipInput, renderPayslips } from '../../documents/payslips.ts';
import type { OutgoingMessage } from '../../messages/outbox.ts';
import { forbidden, self } from '../access.ts';
import { hrSettings, taxRulesOn } from '../settings.ts';
import type { PayslipSummary, RunLine, YearToDateTotals } from './records.ts';
import { getRun, PAYS_ANYTHING, requireRun } from './runs.ts';

/** Without `user_id`, everybody's. `stages` has the workshop's names for the stage codes of piece work. */
export type PayslipChoice = {
  run_id: number;
  user_id?: number | null;
  stages: readonly { code: string; label: string }[];
};

/**
 * Lists paid runs only, latest period first. It takes userId as given, so the caller settles whose
 * list this may be. PAYS_ANYTHING is SQL text placed in the query, while plainPayslips filters
 * with paysAnything in code; change them together, or the list and the payslips will disagree.
 */
export function payslipsFor(ctx: ServiceContext, userId: number): PayslipSummary[] {
  return ctx.db
    .prepare<PayslipSummary>(
      `SELECT l.run_id, r.run_no, r.period_from, r.period_to, r.posted_at, l.gross, l.tax, l.pension_employee,
         l.housing_fund, l.net
       FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id
       WHERE l.user_id = ? AND r.status = 'posted' AND r.deleted_at IS NULL AND ${PAYS_ANYTHING} ORDER BY r.period_to DESC`,
    )
    .all(userId);
}

/** Whose payslips a request gets: null for everybody's. Without a payroll right, only one's own, once it is paid. */
export function whosePayslips(ctx: ServiceContext, runId: number, asked?: number | null): number | null {
  // Null and undefined both mean that nobody in particular was asked for. Only payroll.view turns
  // that into everybody; others fall back to their own id.
  const userId = asked ?? (may(ctx, 'payroll.view') ? null : requireUser(ctx).id);
  if (may(ctx, 'payroll.view', 'workforce.manage')) return userId;
  // Being oneself is tested first, so asking for a colleague is refused before the run is even
  // read. One's own draft gets the same error as somebody else's payslip.
  if (!self(ctx, userId) || requireRun(ctx, runId).status !== 'posted') throw forbidden();
  return userId;
}

/** `name` is what to call the file. */
export function payslipsHtml(ctx: ServiceContext, choice: PayslipChoice): { html: string; name: string } {
  const { t, run, payslips } = fullPayslips(ctx, choice);
  // Set only when there is exactly one payslip, which also happens when everybody was asked for
  // but the run pays one person. Each stretch of characters outside ASCII letters, digits,
  // underscore and dash becomes one dash: PAY-00001 and "Chi Cashier" give PAY-00001-Chi-Cashier.
  const [only] = payslips.length === 1 ? payslips : [];
  return {
    html: renderPayslips(payslips, t),
    name: only ? `${run.run_no}-${only.worker.name.replace(/[^\w-]+/g, '-')}` : run.run_no,
  };
}

/** The workshop's form: no tax numbers, bank or year to date. */
export function workshopPayslipsHtml(ctx: ServiceContext, choice: PayslipChoice): string {
  const { t, payslips } = plainPayslips(ctx, choice);
  return renderPayslips(payslips, t);
}

/** One e-mail for each person of a paid run, and the names of those who have no address. */
export function payslipEmails(
  ctx: ServiceContext,
  choice: PayslipChoice,
): { messages: OutgoingMessage[]; missing: string[] } {
  const { t, run, payslips } = fullPayslips(ctx, choice);
  if (run.status !== 'posted') throw new AppError('not_paid', msg('errors.payroll.waiting_for_approval'));
  // An empty array makes flatMap drop the person. The test on email matches the one for missing
  // below, so each payslip ends up in exactly one of the two lists.
  const messages = payslips.flatMap((payslip): OutgoingMessage | [] => {
    if (!payslip.email) return [];
    // Rendered one at a time so that a mail holds nobody else's figures.
    const html = renderPayslips([payslip], t);
    // The dedupe_key joins run and person, such as payslip:7:12:email, and leaves out the address.
    // A corrected address therefore still counts as the same mail.
    return {
      channel: 'email',
      recipient: payslip.email,
      subject: `${payslip.house.name}: payslip ${run.period_from} – ${run.period_to}`,
      body: `Your payslip for ${run.period_from} to ${run.period_to} is attached. You can also see it in My HR.`,
      html,
      attachment: { name: `payslip-${run.run_no}.html`, mime: 'text/html', content: html },
      dedupe_key: `payslip:${run.id}:${payslip.line.user_id}:email`,
      source: 'payroll_run',
      source_id: run.id,
    };
  });
  return { messages, missing: payslips.filter(({ email }) => !email).map(({ worker }) => worker.name) };
}

function plainPayslips(ctx: ServiceContext, { run_id, user_id, stages }: PayslipChoice) {
  const { run, lines } = getRun(ctx, run_id, user_id);
  const { t, organization, currency } = letterhead(ctx);
  // Loads the reasons for all lines in one query, before the loop below asks for them line by
  // line.
  const adjustments = reasonsOf(ctx, lines);
  const labels = new Map(stages.map(({ code, label }) => [code, label]));
  // Keeps the line on each payslip because fullPayslips and payslipEmails need its user_id. A
  // stage code without a label is shown as the code itself.
  const payslips = lines.filter(paysAnything).map((line): PayslipInput & { line: RunLine } => ({
    house: { name: organization.name },
    currency,
    run,
    worker: { name: line.full_name, role: line.detail.role },
    line,
    by_hour: hoursPaid(line.detail),
    late_taxes: lateTaxesOf(line.detail),
    components: line.detail.components,
    bonuses: adjustments(line.detail.counted?.adjustments, 'bonus'),
    deductions: adjustments(line.detail.counted?.recoveries, 'deduction'),
    pieces: (line.detail.pieces ?? []).map((work) => ({
      ...work,
      stage: labels.get(work.stage) ?? work.stage,
    })),
  }));
  return { t, run, payslips };
}

/** Answers what those of one kind are for among the records that a line has settled. */
function reasonsOf(ctx: ServiceContext, lines: readonly RunLine[]) {
  // The ids travel as one JSON array that json_each unpacks, so the statement has a single
  // parameter however many people there are. An empty list simply finds no rows.
  const rows = ctx.db
    .prepare<Pick<Tables['payroll_adjustments'], 'uuid' | 'kind' | 'reason'>>(
      `SELECT uuid, kind, reason FROM payroll_adjustments
       WHERE kind IN ('bonus', 'deduction') AND user_id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(lines.map(({ user_id }) => user_id)));
  const known = new Map(rows.map((row) => [row.uuid, row]));
  // The default covers lines whose detail has no counted records.
  return (settled: readonly CountedRecord[] = [], kind: AdjustmentKind) =>
    settled.flatMap(({ uuid, amount }) => {
      const row = known.get(uuid);
      // The amount is the one settled in the run; only the reason comes from the table. Records of
      // another kind, or not found, are skipped without an entry.
      return row?.kind === kind ? { reason: row.reason, amount } : [];
    });
}

function fullPayslips(ctx: ServiceContext, choice: PayslipChoice) {
  const { t, run, payslips } = plainPayslips(ctx, choice);
  const { payslip_note } = hrSettings(ctx);
  // Asks for the rules of the run's last day, so an old payslip doesn't take its tax name from
  // today's.
  const { tax_name } = taxRulesOn(ctx, run.period_to);
  const userIds = payslips.map(({ line }) => line.user_id);
  const details = personalDetails(ctx, userIds);
  // yearToDate counts posted runs only, so beside a draft its totals would lack the draft's own
  // figures.
  const totals = run.status === 'posted' ? yearToDate(ctx, userIds, run.period_to) : null;
  return {
    t,
    run,
    payslips: payslips.map((payslip) => {
      // Takes the bank fields out before the rest is spread into worker, so that only the masked
      // form gets there. Any new column in PersonalDetails lands in worker unless it is named
      // here.
      const { email, bank_name, bank_account_no, ...numbers } = details.get(payslip.line.user_id) ?? {};
      return {
        ...payslip,
        email,
        worker: { ...payslip.worker, ...numbers, bank: maskedBank(bank_name, bank_account_no) },
        ytd: totals?.get(payslip.line.user_id),
        tax_name,
        note: payslip_note || null,
      };
    }),
  };
}

type PersonalDetails = Pick<
  Tables['worker_profiles'],
  'employee_no' | 'tax_id' | 'pension_pin' | 'pension_pfa' | 'nhf_number' | 'bank_name' | 'bank_account_no'
> & { department: string | null; email: string | null };

/**
 * The profile's deleted_at is tested in the join, not in WHERE, so a user without a live profile
 * still gets a row, with nulls and the account's own e-mail. NULLIF makes an empty personal
 * address fall back in the same way.
 */
function personalDetails(ctx: ServiceContext, userIds: number[]): Map<number, PersonalDetails> {
  const rows = ctx.db
    .prepare<PersonalDetails & { id: number }>(
      `SELECT u.id, COALESCE(NULLIF(w.personal_email, ''), u.email) AS email, w.employee_no, d.name AS department,
         w.tax_id, w.pension_pin, w.pension_pfa, w.nhf_number, w.bank_name, w.bank_account_no
       FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
       LEFT JOIN departments d ON d.id = w.department_id WHERE u.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(userIds));
  return new Map(rows.map(({ id, ...details }) => [id, details]));
}

/**
 * The posted runs that end in the calendar year up to a day, and the opening figures of that year, less what somebody has paid
 * back of overpaid wages, with its tax and contributions.
 */
function yearToDate(ctx: ServiceContext, userIds: number[], upTo: string): Map<number, YearToDateTotals> {
  // Dates are cut and compared as text, which relies on the form YYYY-MM-DD. A run counts whole in
  // the year its period ends: one from 20 December to 19 January belongs to the new year.
  const year = upTo.slice(0, 4);
  // UNION ALL keeps equal rows, so two months with the same pay both count. Its parts match by
  // position and must list their columns in the same order. The last part takes only repayments
  // whose loan_uuid points to an adjustment with a corrects_uuid. Paying back 1000 with 100 tax
  // and 80 pension lowers tax by 100, pension by 80 and net by 820, and leaves gross alone.
  const rows = ctx.db
    .prepare<YearToDateTotals & { user_id: number }>(
      `SELECT user_id, SUM(gross) AS gross, SUM(tax) AS tax, SUM(pension_employee) AS pension,
         SUM(housing_fund) AS housing_fund, SUM(net) AS net
       FROM (
         SELECT l.user_id, l.gross, l.tax, l.pension_employee, l.housing_fund, l.net
         FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
         WHERE r.status = 'posted' AND r.deleted_at IS NULL AND r.period_to BETWEEN ?1 AND ?2
         UNION ALL SELECT user_id, gross, tax, pension_employee, housing_fund, net FROM payroll_openings
         WHERE tax_year = ?3 AND deleted_at IS NULL
         UNION ALL SELECT back.user_id, 0, -back.tax, -back.pension_employee, -back.housing_fund,
           back.tax + back.pension_employee + back.housing_fund + back.health_employee - back.amount
         FROM payroll_adjustments back JOIN payroll_adjustments a ON a.uuid = back.loan_uuid
         WHERE a.corrects_uuid IS NOT NULL AND back.entry_date BETWEEN ?1 AND ?2
       ) WHERE user_id IN (SELECT value FROM json_each(?4)) GROUP BY user_id`,
    )
    .all(`${year}-01-01`, upTo, Number(year), JSON.stringify(userIds));
  // Somebody with no rows in any of the three sources has no entry, and so no ytd.
  return new Map(rows.map(({ user_id, ...totals }) => [user_id, totals]));
}

/**
 * "First" and "0123456789" give "First ••••6789". If one is missing the other stands alone, and
 * without both the result is null, not an empty string.
 */
function maskedBank(bank?: string | null, account?: string | null): string | null {
  return [bank, account && `••••${account.slice(-4)}`].filter(Boolean).join(' ') || null;
}
