import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';

/**
 * The only writer of what the business owes a supplier: a positive amount raises the debt. Call it in the transaction
 * of the receipt, return, payment or unpaid cheque that explains the change. A deleted supplier who is owed something
 * again comes back with the debt, which nobody would see otherwise.
 */
export function changeSupplierBalance(ctx: ServiceContext, supplierId: number, amount: number): void {
  if (amount === 0) return;
  ctx.db.prepare('UPDATE suppliers SET balance = balance + ? WHERE id = ?').run(amount, supplierId);
  const owed = ctx.db
    .prepare<{ name: string }>(
      'SELECT name FROM suppliers WHERE id = ? AND deleted_at IS NOT NULL AND balance > 0',
    )
    .get(supplierId);
  if (!owed) return;
  updateRow(ctx, 'suppliers', supplierId, { deleted_at: null });
  audit(ctx, 'suppliers.restored', 'suppliers', supplierId, null, owed);
}

/** A quantity and a cost can each be within their limits while their product is not. */
export function assertAmountFits(amount: number): void {
  if (amount > LARGEST_AMOUNT) throw invalid(msg('errors.purchasing.amount_too_large'));
}
