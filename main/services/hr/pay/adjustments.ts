import { addPay, NO_PAY, type Pay, partOfPay } from '../../../../shared/hr/payroll/payLine.ts';
import { ownShares } from '../../../../shared/hr/payroll/tax.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { runsByName } from '../../../db/migrations/0126-correctedRuns.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { asSameAct, nextTime } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { drawerIfAny } from '../../cash/enteredCash.ts';
import { postJournal, signedLine } from '../../ledger/posting.ts';
import { tenderAccountOfKind } from '../../ledger/tenders.ts';
import { today, whenPaid } from '../../settings/clock.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { requirePerson } from '../input.ts';
import { OWED } from './overpaid.ts';
import { changedSincePaid, correctedPay, paidLately } from './paidDifferences.ts';
import type { PayrollAdjustment } from './records.ts';
import { LIABILITIES } from './remittances.ts';
import { repaidShares, repayable } from './repayable.ts';
import { requireRun } from './runs.ts';

/** Each with the day on which money moved, also where an earlier month's payroll takes it back. */
export function listAdjustments(
  ctx: ServiceContext,
  { user_id }: ChannelData<'workforce.adjustments'> = {},
): PayrollAdjustment[] {
  return ctx.db
    .prepare<Omit<PayrollAdjustment, 'repayable'>>(
      `SELECT a.*, u.full_name, ${OWED} AS outstanding, COALESCE((
           SELECT MIN(entry_date) FROM journal_entries WHERE reference_type = 'payroll_adjustment' AND reference_id = a.id
         ), a.entry_date) AS entry_date
       FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE a.deleted_at IS NULL AND a.user_id = COALESCE(?, a.user_id) ORDER BY a.entry_date DESC, a.id DESC`,
    )
    .all(user_id)
    .map((adjustment) => ({ ...adjustment, repayable: repayable(ctx, adjustment) }));
}

/** Two computers that record the same for somebody on one day have done it once, unless cash moved in both drawers. */
function asRecordedOnce(ctx: ServiceContext, act: string[] | null, record: () => number): number {
  return act ? asSameAct(ctx, nextTime(ctx.db, 'payroll_adjustments', act), record) : record();
}

/** An advance or a loan is paid out now and recovered by later runs. A bonus or a deduction waits for the next run. */
export function addAdjustment(
  ctx: ServiceContext,
  input: ChannelData<'workforce.addAdjustment'>,
  difference?: Pay,
): number {
  requireUser(ctx);
  const { user_id, kind, amount, paid_from = 'cash', corrects_run_id } = input;
  const reason = input.reason || null;
  if (kind === 'loan' && !input.installment) {
    throw invalid(msg('errors.workforce.how_much_comes_back_each_payroll'), { field: 'installment' });
  }
  const installment = { loan: input.installment ?? 0, advance: amount, bonus: 0, deduction: 0 }[kind];

  return ctx.db.transaction(() => {
    const { full_name, uuid } = requirePerson(ctx, user_id);
    const isPaidOut = kind === 'advance' || kind === 'loan';
    const corrects_uuid = isPaidOut
      ? null
      : corrects_run_id
        ? requireRun(ctx, corrects_run_id).uuid
        : (runsByName(ctx.db)({ reason: reason ?? '', created_at: now() }) ?? null);
    // Contributions are due on pay for somebody's days, and not on a bonus.
    const is_extra = corrects_uuid !== null && input.is_extra === true;
    const noShift = msg('errors.workforce.open_your_shift_before_paying_out');
    const drawer = isPaidOut && paid_from === 'cash' ? drawerIfAny(ctx, amount, input, noShift) : null;
    const day = isPaidOut ? whenPaid(ctx, drawer ? drawer.entry_date : input.paid_on).entry_date : today(ctx);
    // An advance may be on the pay of a month that is over, and a loan is paid back from the next one on.
    const settled_by = kind === 'loan' ? day : (input.settled_by ?? day);
    const entry_date = [settled_by, day].sort()[0]!;
    const when = isPaidOut ? [day, paid_from] : [entry_date, null];
    const typed = [uuid, kind, amount, installment, reason, ...when];
    const act = drawer ? null : typed.map(String);
    const id = asRecordedOnce(ctx, act, () => {
      const { asked, basic_pay, pensionable_pay, unpaid_leave } = difference
        ? { ...difference, asked: amount }
        : correctedPay(ctx, { user_id, kind, amount, corrects_uuid: is_extra ? null : corrects_uuid });
      const id = insertRow(ctx, 'payroll_adjustments', {
        user_id,
        kind,
        amount,
        reason,
        installment,
        entry_date,
        corrects_uuid,
        asked,
        is_extra: Number(is_extra),
        basic_pay,
        pensionable_pay,
        unpaid_leave,
      });
      if (!isPaidOut) return id;
      const memo = english(`finance.memo.${kind}`, { name: full_name });
      const reference = { reference_type: 'payroll_adjustment', reference_id: id } as const;
      drawer?.move({ reason: memo, ...reference });
      postJournal(ctx, {
        entry_date: day,
        memo,
        ...reference,
        lines: [
          { account: '1300', debit: amount },
          { account: tenderAccountOfKind(paid_from), credit: amount },
        ],
      });
      return id;
    });
    audit(ctx, `workforce.${kind}`, 'user', user_id, null, { amount, reason });
    return id;
  });
}

/** Records the bonuses and deductions that the payroll page asks for before a period is paid. */
export function recordDifferences(
  ctx: ServiceContext,
  { left_out: asked, ...period }: ChannelData<'workforce.recordDifferences'>,
): void {
  ctx.db.transaction(() => {
    for (const { run, people } of changedSincePaid(ctx, paidLately(ctx, period)))
      for (const { user_id, left_out, ...owed } of people) {
        if (asked !== undefined && asked !== left_out) continue;
        const kind = owed.amount > 0 ? 'bonus' : 'deduction';
        const pay = addPay(NO_PAY, owed, kind === 'bonus' ? 1 : -1);
        const { amount } = pay;
        const correction = { corrects_run_id: run.id, reason: run.run_no, settled_by: period.to };
        addAdjustment(ctx, { user_id, kind, amount, ...correction }, pay);
      }
  });
}

/** Takes back a bonus, or what no run has taken of a deduction. A draft that counted it can no longer be paid. */
export function removeAdjustment(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const adjustment = requireAdjustment(ctx, id);
    const { user_id, kind, amount, reason, payroll_run_id, recovered, outstanding } = adjustment;
    const isOpen = kind === 'bonus' ? !payroll_run_id : kind === 'deduction' && outstanding > 0;
    if (!isOpen) throw invalid(msg('errors.workforce.adjustment_stays'));
    updateRow(
      ctx,
      'payroll_adjustments',
      id,
      recovered > 0 ? partOfPay(adjustment, recovered) : { deleted_at: now() },
    );
    audit(ctx, 'workforce.adjustment_removed', 'user', user_id, { kind, amount, reason });
  });
}

/** What a run has paid stays on record, although another computer that hadn't heard of the run took it back. */
export function keepSettledAdjustments({ db }: Pick<ServiceContext, 'db'>): void {
  db.exec(
    'UPDATE payroll_adjustments SET deleted_at = NULL WHERE deleted_at IS NOT NULL AND payroll_run_id IS NOT NULL',
  );
}

/** Money that comes back outside payroll, also for a deduction. It also undoes an advance or loan that was recorded by mistake. */
export function recordRepayment(
  ctx: ServiceContext,
  { id: loanId, amount, paid_into, paid_on, ...said }: ChannelData<'workforce.recordRepayment'>,
): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const loan = requireAdjustment(ctx, loanId);
    const { user_id, kind, recovered } = loan;
    refuseMoreThan(ctx, repayable(ctx, loan), amount);
    const shares = repaidShares(ctx, loan, amount);
    const settled = amount + ownShares(shares);
    const noShift = msg('errors.cash.open_shift_before_recording_cash');
    const drawer = paid_into === 'cash' ? drawerIfAny(ctx, -amount, said, noShift) : null;
    const { entry_date } = whenPaid(ctx, drawer ? drawer.entry_date : paid_on);
    const act = drawer ? null : [loan.uuid, 'repay', String(recovered), String(amount)];
    const id = asRecordedOnce(ctx, act, () => {
      const id = insertRow(ctx, 'payroll_adjustments', {
        user_id,
        kind: 'repayment',
        amount: settled,
        ...shares,
        entry_date,
        loan_uuid: loan.uuid,
      });
      const memo = english('finance.memo.repayment', { name: requirePerson(ctx, user_id).full_name });
      const reference = { reference_type: 'payroll_adjustment', reference_id: id } as const;
      drawer?.move({ reason: memo, ...reference });
      postJournal(ctx, {
        entry_date,
        memo,
        ...reference,
        lines: [
          { account: tenderAccountOfKind(paid_into), debit: amount },
          ...Object.values(LIABILITIES).map(({ account, repaid }) =>
            signedLine(
              account,
              repaid.reduce((sum, share) => sum + shares[share], 0),
            ),
          ),
          signedLine('5310', -shares.pension_employer - shares.health_employer),
          // A deduction lowers the wages, as in a run.
          { account: kind === 'deduction' ? '5300' : '1300', credit: settled },
        ],
      });
      return id;
    });
    updateRow(ctx, 'payroll_adjustments', loanId, { recovered: recovered + settled });
    audit(ctx, 'workforce.repayment', 'user', user_id, null, { amount, paid_into });
    return id;
  });
}

/** What each run from the next draft on takes back, such as the whole rest from somebody's last pay. */
export function setInstallment(
  ctx: ServiceContext,
  { id, installment }: ChannelData<'workforce.setInstallment'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const before = requireAdjustment(ctx, id);
    refuseMoreThan(ctx, before.outstanding, installment);
    updateRow(ctx, 'payroll_adjustments', id, { installment });
    audit(
      ctx,
      'workforce.installment_set',
      'user',
      before.user_id,
      { installment: before.installment },
      { installment },
    );
  });
}

function requireAdjustment(ctx: ServiceContext, id: number) {
  const adjustment = requireRow(ctx, 'payroll_adjustments', id, msg('errors.missing.line'));
  const { outstanding } = ctx.db
    .prepare<{ outstanding: number }>(`SELECT ${OWED} AS outstanding FROM payroll_adjustments a WHERE id = ?`)
    .get(id)!;
  return { ...adjustment, outstanding };
}

function refuseMoreThan({ db }: ServiceContext, owed: number, amount: number): void {
  if (amount > owed) {
    throw invalid(msg('errors.payroll.more_than_owed', { owed: moneyText(db, owed) }), { field: 'amount' });
  }
}
