import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { SUPPLIER_BALANCE } from '../../db/documentSums.ts';
import { updateRow } from '../../db/rows.ts';
import { notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { cancelApproval } from '../approvals/engine.ts';
import { audit } from '../audit/audit.ts';
import { changeSupplierBalance } from './balance.ts';
import { requireOrder } from './orders.ts';
import { storedSupplier } from './suppliers.ts';

/** What names the supplier of an order too, and where its id is the parameter. */
const NAMING = {
  supplier_returns: 'purchase_order_id = ?',
  supplier_payments: 'purchase_order_id = ?',
  product_serials: 'goods_receipt_id IN (SELECT id FROM goods_receipts WHERE purchase_order_id = ?)',
  product_batches: `id IN (SELECT i.batch_id FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
    WHERE g.purchase_order_id = ?)`,
} as const;

const OWED_OTHERWISE = `SELECT id, ${SUPPLIER_BALANCE} - balance AS difference FROM suppliers own WHERE id IN (?, ?)`;

/**
 * An order that was entered for the wrong supplier goes to the right one, with what is owed for it: its goods may be sold,
 * so nobody could return and order them again. Payments on account stay with whom they were recorded for.
 */
export function changeOrderSupplier(
  ctx: ServiceContext,
  { id, supplier_id }: ChannelData<'purchasing.changeSupplier'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const order = requireOrder(ctx, id);
    const { id: former } = storedSupplier(ctx, order.supplier_id);
    const supplier = storedSupplier(ctx, supplier_id);
    if (supplier.deleted_at) throw notFound(msg('errors.missing.supplier'));
    if (supplier.id === former) return;
    updateRow(ctx, 'purchase_orders', id, { supplier_id, state_since: null });
    cancelApproval(ctx, 'purchase_order', id, 'Changed after it was sent for approval');
    for (const [table, condition] of Object.entries(NAMING) as [keyof typeof NAMING, string][]) {
      const named = ctx.db.prepare<{ id: number }>(
        `SELECT id FROM ${table} WHERE supplier_id = ? AND ${condition}`,
      );
      for (const row of named.all(former, id)) updateRow(ctx, table, row.id, { supplier_id });
    }
    const owed = ctx.db.prepare<{ id: number; difference: number }>(OWED_OTHERWISE);
    for (const one of owed.all(former, supplier_id)) changeSupplierBalance(ctx, one.id, one.difference);
    audit(ctx, 'purchase.supplier_changed', 'purchase_order', id, { supplier_id: former }, { supplier_id });
  });
}
