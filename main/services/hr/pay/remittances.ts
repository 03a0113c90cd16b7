import { type PaidFrom, REMITTANCE_KINDS, type RemittanceKind } from '../../../../shared/hr/payroll/terms.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { uuidOf } from '../../../db/links.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { asSameAct, nextTime } from '../../../db/sameAct.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { accountMapping, mappedCode } from '../../ledger/mapping.ts';
import { postJournal } from '../../ledger/posting.ts';
import { tenderAccountOfKind } from '../../ledger/tenders.ts';
import { accountTotals, balanceByNature } from '../../ledger/totals.ts';
import { moneyText } from '../../settings/moneyText.ts';
import type { PayrollRemittance, RemittanceDue } from './records.ts';
import { requireRun } from './runs.ts';

/**
 * The total of a run that each authority is owed, the account on which it waits, and the shares in pay that came back outside
 * payroll, which the authority is owed less.
 */
export const LIABILITIES = {
  paye: { total: 'tax_total', account: '2410', repaid: ['tax'] },
  pension: { total: 'pension_total', account: '2420', repaid: ['pension_employee', 'pension_employer'] },
  nhf: { total: 'housing_fund_total', account: '2430', repaid: ['housing_fund'] },
  health: { total: 'health_total', account: '2440', repaid: ['health_employee', 'health_employer'] },
} as const;

/** SQL for what an authority is owed less for pay that came back outside payroll. */
export function repaidTo(kind: RemittanceKind): string {
  return `(SELECT TOTAL(${LIABILITIES[kind].repaid.join(' + ')}) FROM payroll_adjustments)`;
}

/** Also what has been paid in full. */
export function remittancesDue(ctx: ServiceContext): RemittanceDue[] {
  const payments = ctx.db
    .prepare<{ run_id: number; kind: string; paid: number }>(
      'SELECT run_id, kind, SUM(amount) AS paid FROM payroll_remittances WHERE deleted_at IS NULL GROUP BY run_id, kind',
    )
    .all();
  const paidSoFar = new Map(payments.map(({ run_id, kind, paid }) => [`${run_id} ${kind}`, paid]));
  const due = ctx.db
    .prepare<Tables['payroll_runs']>(
      `SELECT * FROM payroll_runs WHERE status = 'posted' AND deleted_at IS NULL ORDER BY period_to DESC, id DESC`,
    )
    .all()
    .flatMap((run) =>
      REMITTANCE_KINDS.flatMap((kind) => {
        const { id: run_id, run_no, period_from, period_to } = run;
        const owed = run[LIABILITIES[kind].total];
        const paid = paidSoFar.get(`${run_id} ${kind}`) ?? 0;
        return owed
          ? { run_id, run_no, period_from, period_to, kind, owed, paid, outstanding: owed - paid }
          : [];
      }),
    );
  // The run whose pay came back may have been paid over, so its shares come off the oldest that is still owed. So does what a
  // run took back of earlier ones beyond its own.
  const repaid = ctx.db
    .prepare<Record<RemittanceKind, number>>(
      `SELECT ${REMITTANCE_KINDS.map((kind) => `${repaidTo(kind)} AS ${kind}`).join(', ')}`,
    )
    .get()!;
  const lower = (item: RemittanceDue, less: number) => {
    item.owed -= less;
    item.outstanding -= less;
    repaid[item.kind] -= less;
  };
  for (const item of due) lower(item, Math.min(0, item.outstanding));
  for (const item of due.toReversed()) lower(item, Math.min(repaid[item.kind], item.outstanding));
  // The next run owes less by the rest.
  for (const item of due) lower(item, repaid[item.kind]);
  return due;
}

export function remittanceDue(
  ctx: ServiceContext,
  { run_id, kind }: Pick<RemittanceDue, 'run_id' | 'kind'>,
): RemittanceDue | undefined {
  return remittancesDue(ctx).find((item) => item.run_id === run_id && item.kind === kind);
}

/** What runs have held back for unions, cooperatives and the like. A journal entry records that it was paid over. */
export function deductionsHeld(ctx: ServiceContext): { account: string; amount: number } {
  const account = mappedCode(accountMapping(ctx), '2450');
  const [total] = accountTotals(ctx, { code: account });
  return { account, amount: total ? balanceByNature(total.account.type, total) : 0 };
}

export function listRemittances(ctx: ServiceContext): PayrollRemittance[] {
  return ctx.db
    .prepare<PayrollRemittance>(
      `SELECT p.*, r.run_no FROM payroll_remittances p LEFT JOIN payroll_runs r ON r.id = p.run_id
       WHERE p.deleted_at IS NULL ORDER BY p.paid_on DESC, p.id DESC`,
    )
    .all();
}

/** Cash goes off the cash account only: no drawer is opened for it. */
export function recordRemittance(ctx: ServiceContext, input: ChannelData<'payroll.remit'>): number {
  const user = requireUser(ctx);
  const { run_id, kind, amount, paid_on, paid_from = 'bank' } = input;
  return ctx.db.transaction(() => {
    const due = remittanceDue(ctx, input);
    if (!due) throw notFound(msg('errors.missing.payroll_run'));
    if (amount > due.outstanding) {
      throw invalid(msg('errors.payroll.more_than_owed', { owed: moneyText(ctx.db, due.outstanding) }), {
        field: 'amount',
      });
    }
    const owed = [uuidOf(ctx.db, 'payroll_runs', run_id) ?? '', 'remit', kind, String(due.paid)];
    const act = nextTime(ctx.db, 'payroll_remittances', [...owed, String(amount), paid_from]);
    // Two computers that record the same payment of one debt have paid it once.
    const id = asSameAct(ctx, act, () => {
      const id = insertRow(ctx, 'payroll_remittances', {
        run_id,
        kind,
        period_from: due.period_from,
        period_to: due.period_to,
        amount,
        paid_on,
        paid_from,
        reference: input.reference || null,
        user_id: user.id,
      });
      postJournal(ctx, {
        entry_date: paid_on,
        memo: memoOf(kind, due.run_no),
        reference_type: 'payroll_remittance',
        reference_id: id,
        lines: [
          { account: LIABILITIES[kind].account, debit: amount },
          { account: tenderAccountOfKind(paid_from), credit: amount },
        ],
      });
      return id;
    });
    audit(ctx, 'payroll.remitted', 'payroll_run', run_id, null, { kind, amount });
    return id;
  });
}

/** Takes back a payment that was recorded by mistake, on its own day, so that it is owed again. */
export function removeRemittance(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const payment = requireRow(ctx, 'payroll_remittances', id, msg('errors.missing.line'));
    const { uuid, run_id, amount, paid_on } = payment;
    const kind = payment.kind as RemittanceKind;
    updateRow(ctx, 'payroll_remittances', id, { deleted_at: now() });
    const reference = { reference_type: 'payroll_remittance', reference_id: id } as const;
    asSameAct(ctx, [uuid, 'remove'], () =>
      postJournal(ctx, {
        entry_date: paid_on,
        memo: english('finance.memo.void', { number: memoOf(kind, requireRun(ctx, run_id!).run_no) }),
        ...reference,
        reverses: reference,
        lines: [
          { account: tenderAccountOfKind(payment.paid_from as PaidFrom), debit: amount },
          { account: LIABILITIES[kind].account, credit: amount },
        ],
      }),
    );
    audit(ctx, 'payroll.remittance_removed', 'payroll_run', run_id, { kind, amount });
  });
}

function memoOf(kind: RemittanceKind, runNo: string): string {
  return `${kind.toUpperCase()} for ${runNo}`;
}
