import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { CostComparison, PriceHistory, PricePaid } from './records.ts';

/** What a material cost on each purchase order, and on each roll that came without one. Oldest first. */
export function priceHistory(ctx: ServiceContext, productId: number): PriceHistory {
  const rows = ctx.db
    .prepare<PricePaid>(
      `SELECT date, supplier_name, unit_cost, quantity, po_number FROM (
         SELECT o.order_date AS date, s.name AS supplier_name, i.unit_cost, i.received_quantity AS quantity,
           o.po_number, 0 AS is_roll, o.id
         FROM purchase_order_items i JOIN purchase_orders o ON o.id = i.purchase_order_id
         LEFT JOIN suppliers s ON s.id = o.supplier_id WHERE i.product_id = ? AND i.received_quantity > 0
         UNION ALL
         SELECT substr(b.created_at, 1, 10), COALESCE(s.name, 'Not recorded'), b.cost_price, b.quantity, b.batch_no, 1, b.id
         FROM product_batches b LEFT JOIN suppliers s ON s.id = b.supplier_id
         WHERE b.product_id = ? AND b.deleted_at IS NULL AND b.id NOT IN (
           SELECT batch_id FROM stock_movements WHERE product_id = ? AND movement_type = 'purchase' AND batch_id IS NOT NULL))
       ORDER BY date, is_roll, id`,
    )
    .all(productId, productId, productId);
  const costs = rows.map(({ unit_cost }) => unit_cost);
  const [first, last] = [costs[0], costs.at(-1)];
  if (first === undefined || last === undefined) return { rows, summary: null };
  const change_percent = percentOf(last - first, first) ?? 0;
  return { rows, summary: { lowest: Math.min(...costs), highest: Math.max(...costs), last, change_percent } };
}

const COSTS = {
  orders: `SELECT o.id, o.order_no AS reference, c.name, o.total AS revenue, o.estimated_cost AS estimated,
      o.actual_cost AS actual, o.status
    FROM atelier_orders o JOIN customers c ON c.id = o.customer_id
    WHERE o.deleted_at IS NULL AND o.status <> 'cancelled' AND o.order_date >= ? AND o.order_date < ?
    ORDER BY o.order_date DESC, o.id DESC`,
  batches: `SELECT b.id, b.batch_no AS reference, p.name, ROUND(b.produced_qty * p.selling_price) AS revenue,
      b.estimated_cost AS estimated,
      b.material_cost + b.labour_cost + iif(b.status = 'completed', b.overhead_cost, 0) AS actual, b.status
    FROM production_batches b JOIN products p ON p.id = b.product_id
    WHERE b.deleted_at IS NULL AND b.status <> 'cancelled' AND b.created_at >= ? AND b.created_at < ?
    ORDER BY b.id DESC`,
};

/** Both days are included, and either may be left out. Newest first. */
export function estimateVsActual(
  ctx: ServiceContext,
  kind: keyof typeof COSTS,
  from?: string | null,
  to?: string | null,
): CostComparison[] {
  return (
    ctx.db
      .prepare<Omit<CostComparison, 'difference' | 'difference_percent' | 'margin_percent'>>(COSTS[kind])
      // "~" sorts after every time of the last day.
      .all(from ?? '', `${to ?? ''}~`)
      .map((row) => ({
        ...row,
        difference: row.actual - row.estimated,
        difference_percent: percentOf(row.actual - row.estimated, row.estimated),
        margin_percent: percentOf(row.revenue - row.actual, row.revenue),
      }))
  );
}

function percentOf(part: number, whole: number): number | null {
  return whole === 0 ? null : roundTo((part / whole) * 100, 1);
}
