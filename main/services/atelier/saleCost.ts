import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { madeHere } from '../../db/madeHere.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { postedCosts } from '../sales/checkout/posting.ts';
import { materialCost } from './orders.ts';

type Sold = {
  order_id: number;
  sale_id: number;
  sale: string;
  receipt_no: string;
  line_id: number;
  quantity: number;
  cost: number;
  cost_total: number;
  names_sale: 0 | 1;
};

/**
 * The sales made here that handed an order over, each with the line that carries the cost of its material. What a void or
 * a whole return has undone stays as it is. A void's entry is there before the sale says that it is voided.
 */
const SOLD = `
  SELECT o.id AS order_id, s.id AS sale_id, s.uuid AS sale, s.receipt_no, i.id AS line_id, i.quantity,
    COALESCE(i.line_cost, ROUND(i.cost_price * i.quantity)) AS cost, s.cost_total, o.sale_id IS s.id AS names_sale
  FROM atelier_orders o CROSS JOIN sale_items i ON i.source_uuid = o.uuid CROSS JOIN sales s ON s.id = i.sale_id
  WHERE o.id IN (SELECT value FROM json_each(?)) AND ${madeHere('s.device_id')} AND s.status <> 'voided'
    AND i.id = (SELECT id FROM sale_items WHERE sale_id = s.id AND source_uuid = o.uuid
      ORDER BY cost_price = 0, quantity <> 1, id LIMIT 1)
    AND EXISTS (SELECT 1 FROM sale_items
      WHERE sale_id = s.id AND source_uuid = o.uuid AND quantity > returned_quantity)
    AND NOT EXISTS (SELECT 1 FROM journal_entries WHERE reference_type = 'sale_reversal' AND reference_id = s.id)`;

/**
 * Another computer may have issued material to an order, or taken some back, that was handed over here meanwhile. Its
 * cost joins that of the sale, so that a void or return of the sale undoes both. Where both handed the order over, only
 * the sale that the order names bears the cost.
 */
export function settleSaleCost(ctx: ServiceContext, orderIds: ReadonlySet<number>): void {
  const sold = ctx.db.prepare<Sold>(SOLD).all(JSON.stringify([...orderIds]), ctx.deviceId);
  for (const one of sold) {
    const { order_id, sale_id, sale, receipt_no, line_id, quantity, cost_total } = one;
    const cost = one.names_sale ? materialCost(ctx, order_id) : 0;
    const added = cost - one.cost;
    if (added === 0) continue;
    updateRow(
      ctx,
      'sale_items',
      line_id,
      { cost_price: roundMoney(cost / quantity), line_cost: cost },
      false,
    );
    updateRow(ctx, 'sales', sale_id, { cost_total: cost_total + added });
    const uuid = identityUuid('late-material', [sale, one.cost, cost]);
    if (ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?').get(uuid)) continue;
    const services = servicesAdded(ctx, sale_id, added);
    postJournal(ctx, {
      uuid,
      memo: english('finance.memo.stock_corrected', { number: receipt_no }),
      reference_type: 'sale',
      reference_id: sale_id,
      lines: [signedLine('5000', added), signedLine('1200', services - added), signedLine('5200', -services)],
    });
  }
}

/** How much of what the sale costs more, or less, is for services, which never were in stock. */
function servicesAdded(ctx: ServiceContext, saleId: number, added: number): number {
  const items = ctx.db
    .prepare<Tables['sale_items']>('SELECT * FROM sale_items WHERE sale_id = ?')
    .all(saleId);
  const { posted } = ctx.db
    .prepare<{ posted: number }>(
      `SELECT TOTAL(l.credit - l.debit) AS posted FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
       WHERE e.reference_type = 'sale' AND e.reference_id = ? AND l.posted_as = '5200'`,
    )
    .get(saleId)!;
  const services = postedCosts(ctx, items).service_cost - posted;
  return Math.max(Math.min(added, 0), Math.min(services, Math.max(added, 0)));
}
