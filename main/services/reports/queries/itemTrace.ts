import { wholeCost } from '../../purchasing/billedPrices.ts';
import { allDays } from '../../settings/clock.ts';
import { type ReportQuery, select } from '../query.ts';
import { CASHIER_NAME, customerName, localDay, lookUp, onDays, optional, Sql, sql } from '../sql.ts';
import { productFilters, saleFilters } from './conditions.ts';

/** A movement that took pieces of the line's own goods. Those of sets and ingredients have a longer note. */
const takes = (
  m: Sql,
) => sql`${m}.reference_type = 'sale' AND ${m}.reference_id = s.id AND ${m}.movement_type = 'sale'
  AND +${m}.product_id = i.product_id AND ${m}.variant_id IS i.variant_id AND instr(s.receipt_no, ${m}.note) = 1`;

/**
 * How many pieces of the line a movement took: a line may have emptied one batch and gone on with the next. Movements
 * don't name their line, but the lines of a sale took their goods in order.
 */
const SOLD_BEFORE = sql`(SELECT TOTAL(e.quantity) FROM sale_items e
  WHERE e.sale_id = s.id AND +e.product_id = i.product_id AND e.variant_id IS i.variant_id AND e.id < i.id)`;
const TAKEN_BEFORE = sql`(SELECT -TOTAL(e.quantity) FROM stock_movements e WHERE ${takes(sql`e`)} AND e.id < m.id)`;
const TAKEN = sql`ROUND(MIN(${SOLD_BEFORE} + i.quantity, ${TAKEN_BEFORE} - m.quantity)
  - MAX(${SOLD_BEFORE}, ${TAKEN_BEFORE}), 6)`;

const COST = new Sql(wholeCost('d', 'g'));
const QUANTITY = sql`iif(m.id IS NULL, i.quantity, ${TAKEN})`;
const NET = sql`iif(m.id IS NULL, i.line_total - i.tax_amount,
  ROUND((i.line_total - i.tax_amount) * ${TAKEN} / i.quantity, 6))`;

function latestDelivery(condition: Sql): Sql {
  return sql`(SELECT l.id FROM goods_receipt_items l CROSS JOIN goods_receipts r ON r.id = l.goods_receipt_id
    WHERE l.product_id = i.product_id AND l.variant_id IS i.variant_id AND ${condition} AND r.created_at <= s.created_at
    ORDER BY r.created_at DESC, l.id DESC LIMIT 1)`;
}

/**
 * Each sold line with the delivery that it most likely came from: that of its batch, else the last before the sale. One that
 * came out of several batches has a row for each, or a recall would miss the customer.
 */
export const itemTrace: ReportQuery = (ctx, q) => {
  const delivery = sql`iif(b.id IS NULL, ${latestDelivery(sql`r.deleted_at IS NULL`)}, ${latestDelivery(sql`l.batch_id = b.id`)})`;
  // Taking the period's sales by id lets the limit end the tracing early.
  return select(
    ctx,
    sql`SELECT s.id AS sale_id, o.id AS purchase_order_id, s.sale_date, s.receipt_no, i.name,
      ${customerName('s.customer_id')} AS customer, ${QUANTITY} AS quantity,
      iif(i.quantity = 0, 0, (i.line_total - i.tax_amount) * 1.0 / i.quantity) AS sale_price,
      ${localDay('COALESCE(g.created_at, b.created_at)', allDays(ctx))} AS purchased_on,
      ${lookUp('suppliers', 'COALESCE(o.supplier_id, b.supplier_id)')} AS supplier,
      COALESCE(ROUND(${COST}), b.cost_price) AS purchase_price,
      ${NET} - ROUND(${QUANTITY} * COALESCE(${COST}, b.cost_price, i.cost_price)) AS profit,
      CASE WHEN b.id IS NOT NULL THEN iif(d.id IS NULL, 'Batch, no delivery on record', 'Batch')
        ELSE iif(d.id IS NULL, 'No delivery on record', 'Latest delivery before the sale') END AS traced_by,
      o.po_number, g.grn_number, b.batch_no, i.cost_price AS cost_at_sale, ${CASHIER_NAME} AS cashier
    FROM sales s NOT INDEXED CROSS JOIN sale_items i ON i.sale_id = s.id
    LEFT JOIN stock_movements m INDEXED BY idx_stock_movements_reference ON ${takes(sql`m`)} AND ${TAKEN} > 0
    LEFT JOIN product_batches b ON b.id = COALESCE(m.batch_id, i.batch_id)
    LEFT JOIN goods_receipt_items d ON d.id = ${delivery}
    LEFT JOIN goods_receipts g ON g.id = d.goods_receipt_id
    LEFT JOIN purchase_orders o ON o.id = g.purchase_order_id
    WHERE s.id IN (SELECT id FROM sales WHERE ${onDays('sale_date', q)} AND status <> 'voided')
      AND i.product_id IS NOT NULL ${saleFilters(q)} ${productFilters('i.product_id', q)}
      ${optional(['COALESCE(o.supplier_id, b.supplier_id) = ?', q.supplierId])}
    ORDER BY s.id DESC, i.id, m.id LIMIT ${q.limit}`,
  );
};
