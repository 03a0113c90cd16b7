import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import { bringBackWithDebt } from '../ledger/deletedDebts.ts';

/**
 * The only writer of what the business owes a supplier: a positive amount raises the debt. Call it in the transaction
 * of the receipt, return, payment or unpaid cheque that explains the change.
 */
export function changeSupplierBalance(ctx: ServiceContext, supplierId: number, amount: number): void {
  if (amount === 0) return;
  ctx.db.prepare('UPDATE suppliers SET balance = balance + ? WHERE id = ?').run(amount, supplierId);
  bringBackWithDebt(ctx, 'suppliers', [supplierId]);
}

/** A quantity and a cost can each be within their limits while their product is not. */
export function assertAmountFits(amount: number): void {
  if (amount > LARGEST_AMOUNT) throw invalid(msg('errors.purchasing.amount_too_large'));
}
