import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { updateRow } from '../../db/rows.ts';
import { postJournal } from '../ledger/posting.ts';
import { materialCost } from './orders.ts';

type Sold = {
  order_id: number;
  sale_id: number;
  sale: string;
  receipt_no: string;
  line_id: number;
  quantity: number;
  cost_price: number;
  cost_total: number;
};

/** The orders that were handed over here, each with the line of the sale that carries the cost of its material. */
const SOLD = `
  SELECT o.id AS order_id, s.id AS sale_id, s.uuid AS sale, s.receipt_no, i.id AS line_id, i.quantity, i.cost_price,
    s.cost_total
  FROM atelier_orders o JOIN sales s ON s.id = o.sale_id JOIN sale_items i ON i.id = (
    SELECT id FROM sale_items WHERE sale_id = s.id AND source_uuid = o.uuid
    ORDER BY cost_price = 0, quantity <> 1, id LIMIT 1)
  WHERE o.id IN (SELECT value FROM json_each(?)) AND o.status = 'delivered' AND s.status <> 'voided'
    AND ${madeHere('s.device_id')}`;

/**
 * Another computer may have issued material to an order, or taken some back, that was handed over here meanwhile. Its
 * cost joins that of the sale, so that a void or return of the sale undoes both.
 */
export function addLateMaterial(ctx: ServiceContext, orderIds: ReadonlySet<number>): void {
  const sold = ctx.db.prepare<Sold>(SOLD).all(JSON.stringify([...orderIds]), ctx.deviceId);
  for (const { order_id, sale_id, sale, receipt_no, line_id, quantity, cost_price, cost_total } of sold) {
    const cost = roundMoney(materialCost(ctx, order_id) / quantity);
    const added = roundMoney((cost - cost_price) * quantity);
    if (added === 0) continue;
    updateRow(ctx, 'sale_items', line_id, { cost_price: cost }, false);
    updateRow(ctx, 'sales', sale_id, { cost_total: cost_total + added });
    const uuid = identityUuid('late-material', [sale, cost_price, cost]);
    if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) continue;
    postJournal(ctx, {
      uuid,
      memo: english('finance.memo.stock_corrected', { number: receipt_no }),
      reference_type: 'sale',
      reference_id: sale_id,
      lines: [
        { account: '5000', debit: Math.max(added, 0), credit: Math.max(-added, 0) },
        { account: '1200', debit: Math.max(-added, 0), credit: Math.max(added, 0) },
      ],
    });
  }
}
