import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { OPEN_HELD_SALES, storedCart } from '../../db/heldSales.ts';
import type { OffTheShelf } from './counts/records.ts';
import { branchOfPlace, sellingPlaceId } from './places.ts';

type Goods = { product_id: number; variant_id?: number | null };
type Quantity = Goods & { quantity: number };

const keyOf = ({ product_id, variant_id }: Goods) => `${product_id}:${variant_id || 0}`;

/** The goods of these lines, or the parts of sets. */
const GOODS = `SELECT IFNULL(i.component_product_id, p.id) AS product_id,
    iif(i.id, 0, IFNULL(line.value ->> 'variant_id', 0)) AS variant_id,
    SUM(line.value ->> 'quantity' * IFNULL(i.quantity, 1)) AS quantity
  FROM json_each(?) line JOIN products p ON p.id = line.value ->> 'product_id'
  LEFT JOIN product_bundle_items i ON i.bundle_product_id = p.id AND p.product_type IN ('bundle', 'composite')
  GROUP BY 1, 2`;

const daysAgo = (days: number) => `strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-${days} days')`;
/** SQL: what nobody has finished since has most likely been forgotten, and not its goods. */
const PREPARED_SINCE = daysAgo(14);
/** Furniture may leave weeks after it was sold. */
const SOLD_SINCE = daysAgo(90);

/** What of its goods this warehouse has picked, keeps for customers or has yet to deliver. Parked carts may be long forgotten. */
export function offTheShelf(ctx: ServiceContext, warehouseId: number): (goods: Goods) => OffTheShelf {
  const goodsOf = (lines: readonly Quantity[]) => {
    const goods = lines.length > 0 ? ctx.db.prepare<Quantity>(GOODS).all(JSON.stringify(lines)) : [];
    return new Map(goods.map((one) => [keyOf(one), one.quantity]));
  };
  const kept = goodsOf(keptForCustomers(ctx, warehouseId));
  const sold = goodsOf(toBeDelivered(ctx, warehouseId));
  const picked = ctx.db.prepare<{ reserved: number }>(
    'SELECT reserved FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
  );
  return (goods) => {
    const reserved = picked.get(goods.product_id, goods.variant_id || 0, warehouseId)?.reserved ?? 0;
    return {
      kept: tidyQuantity(reserved + (kept.get(keyOf(goods)) ?? 0)),
      sold: tidyQuantity(sold.get(keyOf(goods)) ?? 0),
    };
  };
}

/** What lay-bys, pre-orders that are ready and dispensings that were prepared will take from the place that sells. */
function keptForCustomers(ctx: ServiceContext, warehouseId: number): Quantity[] {
  const branchId = branchOfPlace(ctx, warehouseId);
  if (warehouseId !== sellingPlaceId({ ...ctx, branchId })) return [];
  // A lay-by is in the branch that took its first payment.
  const laybys = ctx.db.prepare<{ cart_json: string }>(
    `SELECT cart_json FROM ${OPEN_HELD_SALES} h WHERE layby AND ?1 IS IFNULL((SELECT branch_id FROM layby_payments
       WHERE held_sale_id = h.id ORDER BY id LIMIT 1), ?1)`,
  );
  const ordered = ctx.db.prepare<Quantity>(
    `SELECT product_id, variant_id, quantity FROM preorders
     WHERE status = 'ready' AND branch_id IS ?1 AND deleted_at IS NULL
     UNION ALL SELECT p.id, v.id, item.value ->> 'quantity' FROM dispense_orders o, json_each(o.items_json) item
     JOIN products p ON p.uuid = item.value ->> 'product_uuid'
     LEFT JOIN product_variants v ON v.uuid = item.value ->> 'variant_uuid'
     WHERE o.status = 'awaiting_payment' AND o.created_at > ${PREPARED_SINCE} AND o.branch_id IS ?1 AND o.deleted_at IS NULL`,
  );
  return [
    ...laybys.all(branchId).flatMap(({ cart_json }) => storedCart(ctx.db, cart_json)),
    ...ordered.all(branchId),
  ];
}

/** SQL for how many of a sold line `i` were given up before they had left: any of its goods, or as whoever took them back said. */
export const CALLED_OFF = `(SELECT TOTAL(b.quantity) FROM sale_returns r JOIN sale_return_items b ON b.return_id = r.id
  WHERE r.sale_id = i.sale_id AND b.sale_item_id = i.id AND (r.never_delivered OR r.created_at < IFNULL((SELECT MIN(dispatched_at)
    FROM deliveries WHERE sale_id = i.sale_id AND +status IN ('out', 'delivered') AND deleted_at IS NULL
      AND (goods_json IS NULL OR EXISTS (SELECT 1 FROM json_each(goods_json) part
        WHERE part.value ->> 'product_uuid' = (SELECT uuid FROM products WHERE id = i.product_id)
          AND part.value ->> 'variant_uuid' IS (SELECT uuid FROM product_variants WHERE id = i.variant_id)))), '9999')))`;

/**
 * Of a dish, nothing is left on the shelf. A website's orders wait until somebody has sent them, or a driver takes them along. Where a
 * delivery took only a part of its sale, the rest goes another day, whether that is booked yet or not.
 */
function toBeDelivered({ db }: ServiceContext, warehouseId: number): Quantity[] {
  return db
    .prepare<Quantity>(
      `WITH waiting AS (
         SELECT sale_id AS id, goods_json IS NOT NULL AS in_parts FROM deliveries WHERE status IN ('pending', 'failed')
           AND deleted_at IS NULL AND MAX(created_at, IFNULL(scheduled_for, '')) > ${SOLD_SINCE}
         UNION SELECT sale_id, TRUE FROM deliveries WHERE goods_json IS NOT NULL AND status <> 'cancelled'
           AND deleted_at IS NULL AND MAX(created_at, IFNULL(scheduled_for, '')) > ${PREPARED_SINCE}
         UNION ALL SELECT id, FALSE FROM sales WHERE source = 'woocommerce' AND sent_at IS NULL AND created_at > ${SOLD_SINCE}
           AND NOT EXISTS (SELECT 1 FROM deliveries d WHERE d.sale_id = sales.id AND d.status <> 'cancelled')
       ), unsent AS (
         SELECT s.id, in_parts FROM waiting CROSS JOIN sales s ON s.id = waiting.id
         WHERE s.status <> 'voided' AND s.sent_at IS NULL AND s.warehouse_id = ?
       ), packed AS MATERIALIZED (
         SELECT l.sale_id, l.product_id, l.variant_id, l.picked_quantity AS quantity
         FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id AND k.status = 'dispatched'
         WHERE l.sale_id IN (SELECT id FROM unsent)
       )
       SELECT i.product_id, i.variant_id, i.quantity - i.returned_quantity AS quantity
       FROM unsent JOIN sale_items i ON i.sale_id = unsent.id AND NOT in_parts
       JOIN products p ON p.id = i.product_id AND p.product_type <> 'composite'
       UNION ALL SELECT l.product_id, l.variant_id, -l.quantity
       FROM unsent JOIN packed l ON l.sale_id = unsent.id AND NOT in_parts
       UNION ALL SELECT i.product_id, i.variant_id, MAX(0, SUM(i.quantity - called_off) - MAX(SUM(i.returned_quantity - called_off),
         (SELECT TOTAL(part.value ->> 'quantity') FROM deliveries d, json_each(d.goods_json) part
          WHERE d.sale_id = i.sale_id AND +d.status IN ('out', 'delivered') AND d.deleted_at IS NULL
            AND part.value ->> 'product_uuid' = p.uuid AND part.value ->> 'variant_uuid' IS v.uuid),
         (SELECT TOTAL(quantity) FROM packed WHERE sale_id = i.sale_id AND product_id = p.id AND variant_id IS v.id)))
       FROM (SELECT i.*, ${CALLED_OFF} AS called_off FROM unsent JOIN sale_items i ON i.sale_id = unsent.id AND in_parts) i
       JOIN products p ON p.id = i.product_id AND p.product_type <> 'composite'
       LEFT JOIN product_variants v ON v.id = i.variant_id GROUP BY i.sale_id, p.id, v.id`,
    )
    .all(warehouseId);
}
