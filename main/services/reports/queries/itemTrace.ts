import { allDays } from '../../settings/clock.ts';
import { type ReportQuery, select } from '../query.ts';
import { customerName, localDay, lookUp, onDays, optional, type Sql, sql, userName } from '../sql.ts';
import { productFilters, saleFilters } from './conditions.ts';

const BATCH = sql`COALESCE(i.batch_id, (
  SELECT m.batch_id FROM stock_movements m
  WHERE m.reference_type = 'sale' AND m.reference_id = s.id AND m.movement_type = 'sale'
    AND +m.product_id = i.product_id AND m.batch_id IS NOT NULL
  ORDER BY m.id LIMIT 1))`;

function latestDelivery(condition: Sql): Sql {
  return sql`(SELECT l.id FROM goods_receipt_items l CROSS JOIN goods_receipts r ON r.id = l.goods_receipt_id
    WHERE l.product_id = i.product_id AND l.variant_id IS i.variant_id AND ${condition} AND r.created_at <= s.created_at
    ORDER BY r.created_at DESC, l.id DESC LIMIT 1)`;
}

/** Each sold line with the delivery that it most likely came from: that of its batch, else the last before the sale. */
export const itemTrace: ReportQuery = (ctx, q) => {
  const delivery = sql`iif(b.id IS NULL, ${latestDelivery(sql`r.deleted_at IS NULL`)}, ${latestDelivery(sql`l.batch_id = b.id`)})`;
  // Taking the period's sales by id lets the limit end the tracing early.
  return select(
    ctx,
    sql`SELECT s.id AS sale_id, o.id AS purchase_order_id, s.sale_date, s.receipt_no, i.name,
      ${customerName('s.customer_id')} AS customer, i.quantity,
      iif(i.quantity = 0, 0, (i.line_total - i.tax_amount) * 1.0 / i.quantity) AS sale_price,
      ${localDay('COALESCE(g.created_at, b.created_at)', allDays(ctx))} AS purchased_on,
      ${lookUp('suppliers', 'COALESCE(o.supplier_id, b.supplier_id)')} AS supplier,
      COALESCE(d.unit_cost, b.cost_price) AS purchase_price,
      i.line_total - i.tax_amount - ROUND(i.quantity * COALESCE(d.unit_cost, b.cost_price, i.cost_price)) AS profit,
      CASE WHEN b.id IS NOT NULL THEN iif(d.id IS NULL, 'Batch, no delivery on record', 'Batch')
        ELSE iif(d.id IS NULL, 'No delivery on record', 'Latest delivery before the sale') END AS traced_by,
      o.po_number, g.grn_number, b.batch_no, i.cost_price AS cost_at_sale, ${userName('s.user_id')} AS cashier
    FROM sales s NOT INDEXED CROSS JOIN sale_items i ON i.sale_id = s.id
    LEFT JOIN product_batches b ON b.id = ${BATCH}
    LEFT JOIN goods_receipt_items d ON d.id = ${delivery}
    LEFT JOIN goods_receipts g ON g.id = d.goods_receipt_id
    LEFT JOIN purchase_orders o ON o.id = g.purchase_order_id
    WHERE s.id IN (SELECT id FROM sales WHERE ${onDays('sale_date', q)} AND status <> 'voided')
      AND i.product_id IS NOT NULL ${saleFilters(q)} ${productFilters('i.product_id', q)}
      ${optional(['COALESCE(o.supplier_id, b.supplier_id) = ?', q.supplierId])}
    ORDER BY s.id DESC, i.id LIMIT ${q.limit}`,
  );
};
