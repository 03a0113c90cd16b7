import type { PaidFrom } from '../../../../shared/hr/payroll/terms.ts';
import { paysAnything, runTotals, sumLines } from '../../../../shared/hr/payroll/totals.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { gate } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { drawerIfAny } from '../../cash/enteredCash.ts';
import { type JournalPostingLine, postJournal, signedLine } from '../../ledger/posting.ts';
import { tenderAccountOfKind } from '../../ledger/tenders.ts';
import { notify } from '../../notifications/notifications.ts';
import { today, whenPaid } from '../../settings/clock.ts';
import type { RunDetail, RunLine } from './records.ts';
import { statutoryOn } from './rulesInForce.ts';
import { assertPeriodUnpaid, getRun, requireRun } from './runs.ts';
import { settle, settlementOf } from './settlement.ts';

/** What a run is stored as paid from where cash left no drawer for it, which other computers can't tell from their own records. */
export const PUT_AWAY = 'safe';

/** Pays a draft. Call it outside a transaction: the approval request that it starts must outlive its refusal. */
export async function postRun(
  ctx: ServiceContext,
  { id, ...paid }: ChannelData<'payroll.post'>,
): Promise<RunDetail> {
  const user = requireUser(ctx);
  const { paid_from = 'bank', paid_on, drawer, moved_by_hand } = paid;
  const wasPutAway = paid_from === 'cash' && (drawer === 'none' || moved_by_hand);
  const changed = await changedSince(ctx, id);
  // Nobody is asked to approve what could not be paid. Nothing below waits, so these checks still hold there.
  const draft = getRun(ctx, id);
  const { run_no, uuid, period_from, period_to } = draft.run;
  const status = isDoneElsewhere(ctx, [uuid, 'post']) ? 'posted' : draft.run.status;
  if (status !== 'draft')
    throw invalid(msg('errors.workforce.run_no_already_run_status', { run_no, run_status: status }));
  assertPeriodUnpaid(ctx, { from: period_from, to: period_to });
  if (changed.length > 0) {
    throw invalid(msg('errors.payroll.pay_changed', { names: changed.join(', '), run_no }));
  }
  const settlement = settlementOf(ctx, draft);

  const approval = gate(ctx, 'payroll_run', id);
  if (approval.state === 'pending') {
    throw new AppError('in_approvals', msg('errors.payroll.waiting_for_approval'), {
      request_id: approval.request.id,
    });
  }

  return ctx.db.transaction(() => {
    const net = asSameAct(ctx, [uuid, 'post'], () => payOut(ctx, draft, { ...paid, paid_from }));
    settle(ctx, id, settlement);
    if (statutoryOn(ctx)) announcePayslips(ctx, draft);
    updateRow(ctx, 'payroll_runs', id, {
      status: 'posted',
      posted_at: now(),
      total: net,
      paid_from: wasPutAway ? PUT_AWAY : paid_from,
      approved_by: approval.state === 'approved' ? approval.approver : user.id,
      approved_at: now(),
    });
    audit(
      ctx,
      'payroll.posted',
      'payroll_run',
      id,
      { status: 'draft' },
      { status: 'posted', net, paid_from, paid_on },
    );
    return { run: requireRun(ctx, id), lines: draft.lines };
  });
}

/**
 * Whose pay has changed since the draft was prepared. Until the period is over, that is only who would pay other taxes: hours
 * grow every day then, and a run that waits for its approval could never be paid.
 */
async function changedSince(ctx: ServiceContext, id: number): Promise<string[]> {
  const { status, period_from: from, period_to: to } = requireRun(ctx, id);
  if (status !== 'draft') return [];
  const { changed, other_taxes } = await longRead(ctx, 'payroll.warnings', { from, to, run_id: id });
  return to < today(ctx) ? changed : other_taxes;
}

/** The drawer row and the journal entry. Returns the net pay. */
function payOut(
  ctx: ServiceContext,
  { run, lines }: RunDetail,
  { paid_from, paid_on, ...said }: Omit<ChannelData<'payroll.post'>, 'id'> & { paid_from: PaidFrom },
): number {
  const totals = runTotals(lines);
  const reference = { reference_type: 'payroll_run', reference_id: run.id } as const;
  const noShift = msg('errors.workforce.open_your_shift_before_paying_wages');
  const drawer =
    paid_from === 'cash' && totals.total > 0 ? drawerIfAny(ctx, totals.total, said, noShift) : null;
  drawer?.move({ reason: english('finance.memo.wages', { number: run.run_no }), ...reference });
  postJournal(ctx, {
    entry_date: drawer ? drawer.entry_date : whenPaid(ctx, paid_on).entry_date,
    memo: english('finance.memo.payroll', { number: run.run_no }),
    ...reference,
    lines: journalLines(lines, tenderAccountOfKind(paid_from)),
  });
  return totals.total;
}

/** What a run posts, with its net pay credited to `tender`. */
export function journalLines(lines: readonly RunLine[], tender: string): JournalPostingLine[] {
  const totals = runTotals(lines);
  const advances = sumLines(lines, 'advances');
  return [
    signedLine('5300', totals.gross_total - sumLines(lines, 'deductions')),
    signedLine('5310', sumLines(lines, 'pension_employer', 'health_employer')),
    signedLine('5320', sumLines(lines, 'employer_benefits')),
    signedLine('2410', -totals.tax_total),
    signedLine('2420', -totals.pension_total),
    signedLine('2430', -totals.housing_fund_total),
    signedLine('2440', -totals.health_total),
    signedLine('2450', -sumLines(lines, 'other_deductions', 'employer_benefits')),
    signedLine('1300', -advances),
    { account: tender, credit: totals.total },
  ];
}

function announcePayslips(ctx: ServiceContext, { run, lines }: RunDetail): void {
  const title = english('hr.notice.payslip_ready', { from: run.period_from, to: run.period_to });
  for (const { user_id } of lines.filter(paysAnything)) {
    notify(ctx, {
      kind: 'hr.personal',
      title,
      entity: 'payroll_run',
      entity_id: run.id,
      dedupe_key: `payslip:${run.id}:${user_id}`,
      user_ids: [user_id],
      route: '/me/hr',
    });
  }
}
