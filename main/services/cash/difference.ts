import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { rowUuid } from '../../db/time.ts';
import { audit } from '../audit/audit.ts';
import { postJournal } from '../ledger/posting.ts';
import { dayOf } from '../settings/clock.ts';
import type { CashShift } from './records.ts';

/** Books what a count found over or short, on the day of that count. Another computer that does the same has drawers of its own. */
export function postDifference(
  ctx: ServiceContext,
  { id, closed_at }: Pick<CashShift, 'id' | 'closed_at'>,
  difference: number,
): void {
  const amount = Math.abs(difference);
  const over = difference > 0;
  postJournal(ctx, {
    uuid: rowUuid(),
    entry_date: closed_at && dayOf(ctx, closed_at),
    memo: english('finance.memo.cash_over_short', { number: String(id) }),
    reference_type: 'cash_shift',
    reference_id: id,
    lines: [
      { account: over ? '1000' : '6100', debit: amount },
      { account: over ? '6100' : '1000', credit: amount },
    ],
  });
}

/** The drawer was counted right, and should have held that much more, or less where the amount is below 0. */
export function correctExpected(ctx: ServiceContext, shift: CashShift, amount: number): void {
  const before = { expected: shift.expected_cash!, difference: shift.difference! };
  const after = { expected: before.expected + amount, difference: before.difference - amount };
  updateRow(ctx, 'cash_shifts', shift.id, { expected_cash: after.expected, difference: after.difference });
  postDifference(ctx, shift, -amount);
  audit(ctx, 'shift.count_corrected', 'cash_shift', shift.id, before, after);
}
