import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { addCashMovement, requireShift } from '../../cash/drawer.ts';
import { postJournal } from '../../ledger/posting.ts';
import { tenderAccountOfKind } from '../../ledger/tenders.ts';
import { today } from '../../settings/clock.ts';
import { requirePerson } from '../input.ts';
import type { PayrollAdjustment } from './records.ts';

export function listAdjustments(
  ctx: ServiceContext,
  { user_id }: ChannelData<'workforce.adjustments'> = {},
): PayrollAdjustment[] {
  return ctx.db
    .prepare<PayrollAdjustment>(
      `SELECT a.*, u.full_name, iif(a.kind IN ('advance', 'loan'), a.amount - a.recovered, 0) AS outstanding
       FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE a.deleted_at IS NULL AND a.user_id = COALESCE(?, a.user_id) ORDER BY a.entry_date DESC, a.id DESC`,
    )
    .all(user_id);
}

/** An advance or a loan is paid out now and recovered by later runs. A bonus or a deduction waits for the next run. */
export function addAdjustment(ctx: ServiceContext, input: ChannelData<'workforce.addAdjustment'>): number {
  requireUser(ctx);
  const { user_id, kind, amount, paid_from = 'cash' } = input;
  const reason = input.reason || null;
  if (kind === 'loan' && !input.installment) {
    throw invalid(msg('errors.workforce.how_much_comes_back_each_payroll'), { field: 'installment' });
  }
  const installment = { loan: input.installment ?? 0, advance: amount, bonus: 0, deduction: 0 }[kind];

  return ctx.db.transaction(() => {
    const { full_name } = requirePerson(ctx, user_id);
    const id = insertRow(ctx, 'payroll_adjustments', {
      user_id,
      kind,
      amount,
      reason,
      installment,
      entry_date: today(ctx),
    });
    if (kind === 'advance' || kind === 'loan') {
      const memo = english(`finance.memo.${kind}`, { name: full_name });
      const reference = { reference_type: 'payroll_adjustment', reference_id: id } as const;
      if (paid_from === 'cash') {
        const shift = requireShift(ctx, msg('errors.workforce.open_your_shift_before_paying_out'));
        addCashMovement(ctx, { shift_id: shift.id, kind: 'cash_out', amount, reason: memo, ...reference });
      }
      postJournal(ctx, {
        memo,
        ...reference,
        lines: [
          { account: '1300', debit: amount },
          { account: tenderAccountOfKind(paid_from), credit: amount },
        ],
      });
    }
    audit(ctx, `workforce.${kind}`, 'user', user_id, null, { amount, reason });
    return id;
  });
}
