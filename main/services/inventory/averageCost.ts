import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { type NamedGoods, STOCK_COST, stockCost } from './goods.ts';

/** Stock that came in: so many stock units at this cost each. */
export type AddedStock = { quantity: number; unit_cost: number };
type AddedGoods = AddedStock & { variant_id?: number | null };

/** The moving average. Stock that was oversold has no cost left to weigh, so it counts as none. */
export function averageCost(before: AddedStock, added: AddedStock): number {
  const held = Math.max(0, before.quantity);
  return roundMoney((held * before.unit_cost + added.quantity * added.unit_cost) / (held + added.quantity));
}

/**
 * Moves a product's cost price over all its warehouses and variants, and that of the variant that came in. Call it after
 * recording the movement.
 */
export function updateAverageCost(ctx: ServiceContext, productId: number, added: AddedGoods): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT cost_price, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS on_hand
       FROM products p WHERE id = ?`,
    )
    .get(productId)!;
  if (added.variant_id) {
    updateVariantAverageCost(ctx, added.variant_id, added);
    keepCostOfOtherVariants(ctx, productId, cost_price);
  }
  const cost = averageCost(
    { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price },
    added,
  );
  if (cost !== cost_price) updateRow(ctx, 'products', productId, { cost_price: cost }, false);
}

/** While a variant has no cost price of its own, what it holds is worth its product's. */
function updateVariantAverageCost(ctx: ServiceContext, variantId: number, added: AddedStock): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT ${STOCK_COST} AS cost_price,
         (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id AND variant_id = v.id) AS on_hand
       FROM product_variants v JOIN products p ON p.id = v.product_id WHERE v.id = ?`,
    )
    .get(variantId)!;
  const before = { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price };
  updateRow(ctx, 'product_variants', variantId, { cost_price: averageCost(before, added) }, false);
}

/** What is in stock of the other variants would be worth the product's new cost, though nothing happened to it. */
function keepCostOfOtherVariants(ctx: ServiceContext, productId: number, cost_price: number): void {
  const following = ctx.db
    .prepare<{ id: number }>(
      `SELECT v.id FROM product_variants v WHERE v.product_id = ? AND v.cost_price = 0 AND v.deleted_at IS NULL
         AND (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = v.product_id AND variant_id = v.id) > 0`,
    )
    .all(productId);
  if (cost_price > 0) for (const { id } of following) updateRow(ctx, 'product_variants', id, { cost_price });
}

/** Goods that come back at what they left for: their document gives Inventory just that much back. */
const RETURNS: readonly string[] = ['return', 'void', 'production_return'] satisfies StockMovementType[];

type Returned = NamedGoods & { quantity: number; unit_cost?: number | null };

export function weighMovement(
  ctx: ServiceContext,
  moved: Returned & { movement_type: StockMovementType },
): void {
  if (moved.quantity > 0 && RETURNS.includes(moved.movement_type)) weighReturnedStock(ctx, moved);
}

/** Call it after recording the movement. What left before its cost was known, at 0, says nothing about it. */
export function weighReturnedStock(ctx: ServiceContext, returned: Returned): void {
  const { product_id, variant_id, quantity, unit_cost } = returned;
  if (unit_cost && unit_cost !== stockCost(ctx, returned))
    updateAverageCost(ctx, product_id, { variant_id, quantity, unit_cost });
}

type Moved = { movement_type: string; quantity: number; unit_cost: number | null };

/** What gives a variant that followed its product a cost of its own. */
const DELIVERIES: readonly string[] = ['purchase', 'production_output'] satisfies StockMovementType[];

/** The stock and the movements of one of them, whose id is the first parameter, and what its stock costs without its own. */
const COSTED = {
  products: { moves: 'product_id = ?1', fallback: '0' },
  product_variants: {
    moves: 'product_id = (SELECT product_id FROM product_variants WHERE id = ?1) AND variant_id = ?1',
    fallback: '(SELECT cost_price FROM products WHERE id = product_id)',
  },
};
type Costed = keyof typeof COSTED;
type Cost = { cost_price: number; set_cost: number; cost_set_at: string; on_hand: number; fallback: number };

function costOf(db: NodeSqliteDriver, table: Costed, id: number): Cost | undefined {
  const { moves, fallback } = COSTED[table];
  return db
    .prepare<Cost>(
      `SELECT cost_price, set_cost, COALESCE(cost_set_at, '') AS cost_set_at, ${fallback} AS fallback,
         (SELECT TOTAL(quantity) FROM inventory_levels WHERE ${moves}) AS on_hand
       FROM ${table} WHERE id = ?1`,
    )
    .get(id);
}

/** What the rest is worth when stock comes or goes at a cost of its own, as on a computer that held another average. */
function weigh(table: Costed, { fallback }: Cost, held: number, cost: number, moved: Moved): number {
  const { movement_type, quantity, unit_cost } = moved;
  const follows = table === 'product_variants' && cost === 0;
  const isReturn = RETURNS.includes(movement_type);
  if (unit_cost === null || unit_cost === cost || (isReturn && unit_cost === 0)) return cost;
  if (follows && (isReturn ? unit_cost === fallback : !DELIVERIES.includes(movement_type))) return cost;
  if (quantity > 0) {
    return averageCost({ quantity: held, unit_cost: follows ? fallback : cost }, { quantity, unit_cost });
  }
  const left = tidyQuantity(held + quantity);
  return left > 0 ? Math.max(0, roundMoney((held * cost + quantity * unit_cost) / left)) : cost;
}

function writeCost(db: NodeSqliteDriver, table: Costed, id: number, cost: number): void {
  db.prepare(`UPDATE ${table} SET cost_price = ? WHERE id = ?`).run(cost, id);
}

/**
 * Weighs a movement that has arrived, and that the levels have by now, into the average cost of its variant and its
 * product. One from before the cost was last set by hand says nothing about it.
 */
export function weighArrivedMovement(db: NodeSqliteDriver, movement: SqlRow): void {
  const moved = movement as unknown as Moved & { created_at: string };
  const { product_id, variant_id, unit_cost = null } = movement;
  // Nearly every movement comes at the cost that this computer has too.
  const known = db.prepare('SELECT 1 FROM products WHERE id = ? AND cost_price = ?');
  if (unit_cost === null || (!variant_id && known.get(product_id, unit_cost))) return;
  for (const [table, id] of [
    ['product_variants', variant_id],
    ['products', product_id],
  ] as const) {
    const goods = typeof id === 'number' && id > 0 ? costOf(db, table, id) : undefined;
    if (!goods || moved.created_at < goods.cost_set_at) continue;
    const cost = weigh(table, goods, tidyQuantity(goods.on_hand - moved.quantity), goods.cost_price, moved);
    if (cost !== goods.cost_price) writeCost(db, table, Number(id), cost);
  }
}

/** After a cost that somebody set elsewhere has arrived: what has moved here since then is weighed into it. */
export function startFromSetCost(db: NodeSqliteDriver, table: Costed, id: number): void {
  const goods = costOf(db, table, id)!;
  const since = db
    .prepare<Moved>(
      `SELECT movement_type, quantity, unit_cost FROM stock_movements
       WHERE ${COSTED[table].moves} AND created_at >= ?2 AND deleted_at IS NULL ORDER BY created_at, uuid`,
    )
    .all(id, goods.cost_set_at);
  let held = since.reduce((stock, { quantity }) => tidyQuantity(stock - quantity), goods.on_hand);
  let cost = goods.set_cost;
  for (const moved of since) {
    cost = weigh(table, goods, held, cost, moved);
    held = tidyQuantity(held + moved.quantity);
  }
  writeCost(db, table, id, cost);
}
