import type { ServiceContext } from '../../../context.ts';
import { OPEN_HELD_SALES, storedCart } from '../../../db/heldSales.ts';
import { branchOfPlace, sellingPlaceId } from '../places.ts';

type Goods = { product_id: number; variant_id?: number | null };
type Kept = Goods & { quantity: number };

const keyOf = ({ product_id, variant_id }: Goods) => `${product_id}:${variant_id || 0}`;

/** The goods of these lines, or the parts of sets. */
const GOODS = `SELECT IFNULL(i.component_product_id, p.id) AS product_id,
    iif(i.id, 0, IFNULL(line.value ->> 'variant_id', 0)) AS variant_id,
    SUM(line.value ->> 'quantity' * IFNULL(i.quantity, 1)) AS quantity
  FROM json_each(?) line JOIN products p ON p.id = line.value ->> 'product_id'
  LEFT JOIN product_bundle_items i ON i.bundle_product_id = p.id AND p.product_type IN ('bundle', 'composite')
  GROUP BY 1, 2`;

/**
 * How much of some goods lies somewhere with a customer's name on it, and is still in stock: what lay-bys and pre-orders
 * that are ready will take from this warehouse. Parked carts may be long forgotten.
 */
export function keptForCustomers(ctx: ServiceContext, warehouseId: number): (goods: Goods) => number {
  const branchId = branchOfPlace(ctx, warehouseId);
  if (warehouseId !== sellingPlaceId({ ...ctx, branchId })) return () => 0;
  // A lay-by is in the branch that took its first payment.
  const laybys = ctx.db.prepare<{ cart_json: string }>(
    `SELECT cart_json FROM ${OPEN_HELD_SALES} h WHERE layby AND ?1 IS IFNULL((SELECT branch_id FROM journal_entries
       WHERE reference_type = 'layby' AND reference_id = h.id ORDER BY id LIMIT 1), ?1)`,
  );
  const ready = ctx.db.prepare<Kept>(
    `SELECT product_id, variant_id, quantity FROM preorders
     WHERE status = 'ready' AND branch_id IS ? AND deleted_at IS NULL`,
  );
  const lines: Kept[] = [
    ...laybys.all(branchId).flatMap(({ cart_json }) => storedCart(ctx.db, cart_json)),
    ...ready.all(branchId),
  ];
  const goods = ctx.db.prepare<Kept>(GOODS).all(JSON.stringify(lines));
  const kept = new Map(goods.map((one) => [keyOf(one), one.quantity]));
  return (one) => kept.get(keyOf(one)) ?? 0;
}
