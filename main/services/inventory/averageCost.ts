import { english } from '../../../shared/i18n/english.ts';
import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { besideAct } from '../../db/sameAct.ts';
import {
  COSTED,
  type Cost,
  type CostCuts,
  type Costed,
  costBack,
  costOf,
  DELIVERIES,
  LATEST_MOVED,
  RETURNS,
  type Returned,
  SET_COST,
  type SetCost,
  TAKEN_BACK,
} from './correctedPrices.ts';
import { type NamedGoods, STOCK_COST, stockCost } from './goods.ts';
import { postStockValue, stockValue, type ValueChange } from './stockValue.ts';
import { addUnposted } from './valueApart.ts';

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
  postNewCost(ctx, productId, weighDelivery(ctx, productId, added));
}

/** The same for one of many goods. What it returns goes to `postNewCosts` with that of the others. */
export function weighDelivery(ctx: ServiceContext, productId: number, added: AddedGoods): ValueChange {
  return changingCosts(ctx, { ...added, product_id: productId }, () => weighInto(ctx, productId, added));
}

/**
 * Inventory holds what goods cost when they came in, and the stock is worth what its average cost says. Those move apart
 * where an average is rounded for each piece, where goods were sold before they came in, at the cost known by then, and
 * where pieces in stock beside a delivery get another cost, as from before a product had variants. The difference belongs
 * to the cost of sales, or Inventory would keep it for ever.
 */
function changingCosts(ctx: ServiceContext, added: NamedGoods & AddedStock, weigh: () => void): ValueChange {
  const { product_id, variant_id, quantity, unit_cost } = added;
  const isFirstCost = variant_id && stockCost(ctx, { product_id }) === 0;
  const posted = stockValue(ctx, product_id) + quantity * (unit_cost - stockCost(ctx, added));
  weigh();
  const opening = isFirstCost ? valueOfOthers(ctx, product_id) : 0;
  return { opening, sold: roundMoney(posted) + opening - stockValue(ctx, product_id) };
}

/**
 * Stock that follows its product's cost had none. From now on it is worth something, as if somebody had typed that cost. What was
 * oversold has left already, so its cost belongs to its sales.
 */
function valueOfOthers(ctx: ServiceContext, productId: number): number {
  const { value } = ctx.db
    .prepare<{ value: number }>(
      `SELECT TOTAL(held * cost_price) AS value FROM (
         SELECT SUM(l.quantity) AS held, p.cost_price FROM inventory_levels l JOIN products p ON p.id = l.product_id
         LEFT JOIN product_variants v ON v.id = l.variant_id WHERE l.product_id = ? AND COALESCE(v.cost_price, 0) = 0
         GROUP BY l.variant_id)
       WHERE held > 0`,
    )
    .get(productId)!;
  return roundMoney(value);
}

function postNewCost(ctx: ServiceContext, productId: number, change: ValueChange): void {
  const product = ctx.db.prepare<{ name: string }>('SELECT name FROM products WHERE id = ?').get(productId)!;
  postNewCosts(ctx, english('finance.memo.cost_changed', product), [[productId, change]]);
}

/** Call it even when nothing has changed. Another computer that books the same may know other costs, or none. */
export function postNewCosts(
  ctx: ServiceContext,
  memo: string,
  changes: readonly (readonly [productId: number, change: ValueChange])[],
): void {
  const sum = (kind: keyof ValueChange) =>
    changes.reduce((total, [, change]) => total + (change[kind] ?? 0), 0);
  besideAct(ctx.db, () => postStockValue(ctx, { opening: sum('opening'), sold: sum('sold') }, memo, changes));
}

function weighInto(ctx: ServiceContext, productId: number, added: AddedGoods): void {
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
function updateVariantAverageCost(
  ctx: ServiceContext,
  variantId: number,
  added: AddedStock,
  sync = false,
): void {
  const { cost_price, on_hand } = ctx.db
    .prepare<{ cost_price: number; on_hand: number }>(
      `SELECT ${STOCK_COST} AS cost_price,
         (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id AND variant_id = v.id) AS on_hand
       FROM product_variants v JOIN products p ON p.id = v.product_id WHERE v.id = ?`,
    )
    .get(variantId)!;
  const before = { quantity: tidyQuantity(on_hand - added.quantity), unit_cost: cost_price };
  updateRow(ctx, 'product_variants', variantId, { cost_price: averageCost(before, added) }, sync);
}

/** What is in stock of the other variants would be worth the product's new cost, though nothing happened to it. */
function keepCostOfOtherVariants(ctx: ServiceContext, productId: number, cost_price: number): void {
  const following = ctx.db
    .prepare<{ id: number }>(
      `SELECT v.id FROM product_variants v WHERE v.product_id = ? AND v.cost_price = 0 AND v.deleted_at IS NULL
         AND (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = v.product_id AND variant_id = v.id) <> 0`,
    )
    .all(productId);
  if (cost_price > 0) for (const { id } of following) updateRow(ctx, 'product_variants', id, { cost_price });
}

export function weighMovement(
  ctx: ServiceContext,
  moved: Returned & { movement_type: StockMovementType },
): void {
  if (moved.quantity > 0 && RETURNS.includes(moved.movement_type)) weighReturnedStock(ctx, moved);
}

/**
 * Call it after recording the movement. What left before its cost was known, at 0, says nothing about it: Inventory
 * learns its value now, as that of the goods on the shelf when the cost was typed. Where nobody has typed one since the
 * sale, a delivery or another computer has told it, and the cost of sales has it.
 */
export function weighReturnedStock(ctx: ServiceContext, returned: Returned): void {
  postNewCost(ctx, returned.product_id, weighReturned(ctx, returned));
}

function weighReturned(ctx: ServiceContext, returned: Returned): ValueChange {
  const { product_id, variant_id, quantity, unit_cost } = returned;
  const cost = stockCost(ctx, returned);
  if (unit_cost === cost || unit_cost === null || unit_cost === undefined) return {};
  if (unit_cost === 0) {
    const value = roundMoney(quantity * cost);
    return wasSoldSinceTyped(ctx, returned) ? { sold: -value } : { opening: value };
  }
  const right_cost = variant_id
    ? costBack(ctx.db, 'product_variants', variant_id, { ...returned, unit_cost }, cost)
    : costBack(ctx.db, 'products', product_id, { ...returned, unit_cost }, cost);
  const added = { product_id, variant_id, quantity, unit_cost: right_cost };
  const { sold = 0, ...change } = changingCosts(ctx, added, () => {
    if (!variant_id) return weighInto(ctx, product_id, { quantity, unit_cost: right_cost });
    const follows = costOf(ctx.db, 'product_variants', variant_id)?.cost_price === 0;
    // Its movements don't say what its product cost by then, so other computers have to be told.
    updateVariantAverageCost(ctx, variant_id, added, follows);
  });
  return { ...change, sold: sold + roundMoney(quantity * (unit_cost - right_cost)) };
}

/** Whether the sale that these goods come back from was made after somebody had last typed what they cost. */
function wasSoldSinceTyped(
  { db }: ServiceContext,
  { product_id, variant_id, reference_type, reference_id }: Returned,
): boolean {
  const sale = { sale: '?1', sale_return: '(SELECT sale_id FROM sale_returns WHERE id = ?1)' }[
    reference_type ?? ''
  ];
  if (!sale) return false;
  const sold = db.prepare(
    `SELECT 1 FROM stock_movements m JOIN products p ON p.id = m.product_id
       LEFT JOIN product_variants v ON v.id = m.variant_id
     WHERE m.reference_type = 'sale' AND m.reference_id = ${sale} AND m.movement_type = 'sale'
       AND m.product_id = ?2 AND m.variant_id IS ?3
       AND m.created_at >= MAX(COALESCE(p.cost_set_at, ''), COALESCE(v.cost_set_at, ''))`,
  );
  return sold.get(reference_id ?? null, product_id, variant_id || null) !== undefined;
}

type Moved = {
  movement_type: string;
  product_id: number;
  variant_id: number | null;
  quantity: number;
  unit_cost: number | null;
  reference_type?: string | null;
  reference_id?: number | null;
  created_at: string;
};

const PRODUCT_OF = {
  products: '?1',
  product_variants: '(SELECT product_id FROM product_variants WHERE id = ?1)',
};

/**
 * What a variant without a cost of its own was worth before each of its movements: its product's cost of that time. That
 * is what it moved at last, unless somebody has typed another since.
 */
function followedCosts(db: NodeSqliteDriver, variantId: number) {
  const product = db
    .prepare<SetCost>(
      `SELECT ${SET_COST} FROM products WHERE id = (SELECT product_id FROM product_variants WHERE id = ?)`,
    )
    .get(variantId);
  let {
    cost_price: cost,
    set_cost,
    cost_set_at,
  } = product ?? { cost_price: 0, set_cost: 0, cost_set_at: '' };
  let since = '';
  return ({ created_at, movement_type, unit_cost }: Moved): number => {
    if (since < cost_set_at && cost_set_at <= created_at) cost = set_cost;
    const before = cost;
    if (unit_cost && movement_type !== 'supplier_return') cost = unit_cost;
    since = created_at;
    return before;
  };
}

/** What stock is worth once some more has come in, by the same rules as where that was recorded. */
function weigh(table: Costed, held: number, cost: number, moved: Moved, followed: number): number {
  const { movement_type, variant_id, quantity, unit_cost } = moved;
  if (movement_type === PRICE_CUT) return Math.max(0, cost - (unit_cost ?? 0));
  if (quantity <= 0 || unit_cost === null || unit_cost === cost) return cost;
  const follows = table === 'product_variants' && cost === 0;
  if (!DELIVERIES.includes(movement_type)) {
    if (!RETURNS.includes(movement_type) || unit_cost === 0) return cost;
    // Only a delivery of a variant moves its product's cost too.
    if (table === 'products' && variant_id) return cost;
    if (follows && unit_cost === followed) return cost;
  }
  return averageCost({ quantity: held, unit_cost: follows ? followed : cost }, { quantity, unit_cost });
}

function writeCost(db: NodeSqliteDriver, table: Costed, id: number, cost: number): void {
  const product = db
    .prepare<{ id: number; uuid: string }>(`SELECT id, uuid FROM products WHERE id = ${PRODUCT_OF[table]}`)
    .get(id)!;
  const before = stockValue({ db }, product.id);
  db.prepare(`UPDATE ${table} SET cost_price = ? WHERE id = ?`).run(cost, id);
  addUnposted(db, product.uuid, { value: stockValue({ db }, product.id) - before });
}

/** So many movements of some goods are gone through again at most. Beyond them, what arrives is weighed in as it comes. */
const MOST_REPLAYED = 1000;

type Arrived = Moved & { since: string; takes_back: 0 | 1 };

/**
 * After movements have arrived, and the levels have them. Oversold stock has no cost, so an average depends on the order
 * of deliveries and sales: every computer goes through the movements again in the order in which they were made. A count
 * may have changed another one since somebody looked at the shelf.
 */
export function followArrivedCosts(db: NodeSqliteDriver, movementIds: ReadonlySet<number>): void {
  const arrived = db
    .prepare<Arrived>(
      `SELECT product_id, variant_id, created_at, movement_type, quantity, unit_cost, reference_type, reference_id,
         IFNULL(counted_at, created_at) AS since, quantity < 0 AND ${TAKEN_BACK} AS takes_back
       FROM stock_movements WHERE id IN (SELECT value FROM json_each(?)) AND unit_cost IS NOT NULL ORDER BY since, uuid`,
    )
    .all(JSON.stringify([...movementIds]));
  for (const [table, key] of [
    ['products', 'product_id'],
    ['product_variants', 'variant_id'],
  ] as const) {
    for (const [id, moved] of Map.groupBy(arrived, (movement) => movement[key]))
      if (
        id &&
        (moved.some(({ takes_back }) => takes_back) || movedAtOtherCost(db, table, id, moved[0]!.since))
      )
        settleCost(db, table, id, moved);
  }
}

/**
 * Nearly always, everything since then has moved at the cost that this computer has too, and so has what moved last before.
 * A cost that somebody typed in between may have been forgotten where nothing seemed to be in stock.
 */
function movedAtOtherCost(db: NodeSqliteDriver, table: Costed, id: number, since: string): boolean {
  const { last } = db
    .prepare<{ last: string | null }>(
      `SELECT MAX(created_at) AS last FROM stock_movements WHERE ${COSTED[table]} AND created_at < ?2`,
    )
    .get(id, since)!;
  const other = `SELECT 1 FROM ${table} own WHERE id = ?1 AND (set_cost <> cost_price AND cost_set_at > ?2
    OR EXISTS (SELECT 1 FROM stock_movements WHERE ${COSTED[table]} AND created_at >= ?2 AND unit_cost <> own.cost_price))`;
  return db.prepare(other).get(id, last ?? '') !== undefined;
}

/** Once all movements are here: their order of arrival may have made the stock look empty, or larger than it was. */
export function settleCosts(db: NodeSqliteDriver, productUuid: string): void {
  const product = db.prepare<{ id: number }>('SELECT id FROM products WHERE uuid = ?').get(productUuid);
  if (!product) return;
  settleCost(db, 'products', product.id);
  const variants = db.prepare<{ id: number }>('SELECT id FROM product_variants WHERE product_id = ?');
  for (const { id } of variants.all(product.id)) settleCost(db, 'product_variants', id);
}

/** What a corrected price has taken off the costs stands between the movements. */
const PRICE_CUT = 'price_cut';
const CUT_OF = { products: 'cost_cut', product_variants: 'variant_cost_cut' } as const;

export function settleCost(
  db: NodeSqliteDriver,
  table: Costed,
  id: number,
  arrived: readonly Moved[] = [],
): void {
  const goods = costOf(db, table, id);
  if (!goods) return;
  const cost = costFromMovements(db, table, id, goods, arrived);
  if (cost !== goods.cost_price) writeCost(db, table, id, cost);
}

/** Works the average out from the cost that somebody set last, or from the last delivery that found nothing in stock. */
function costFromMovements(
  db: NodeSqliteDriver,
  table: Costed,
  id: number,
  goods: Cost,
  arrived: readonly Moved[] = [],
): number {
  const latest = db
    .prepare<Moved>(
      `SELECT movement_type, product_id, variant_id, quantity, unit_cost, reference_type, reference_id, created_at, uuid,
         before_quantity
       FROM stock_movements WHERE ${COSTED[table]} AND created_at >= ?2 AND deleted_at IS NULL AND NOT ${TAKEN_BACK}
       UNION ALL SELECT '${PRICE_CUT}', product_id, variant_id, 0, ${CUT_OF[table]}, NULL, NULL, created_at, uuid, NULL
       FROM supplier_return_items i JOIN supplier_returns r ON r.id = i.return_id
       WHERE ${COSTED[table]} AND (cost_cut <> 0 OR variant_cost_cut <> 0) AND created_at >= ?2
       ORDER BY ${LATEST_MOVED} LIMIT ${MOST_REPLAYED}`,
    )
    .all(id, goods.cost_set_at);
  let held = goods.on_hand;
  let cost = goods.set_cost;
  let replayed = latest;
  for (const [place, { movement_type, quantity, unit_cost }] of latest.entries()) {
    held = tidyQuantity(held - quantity);
    if (held > 0 || !unit_cost || !DELIVERIES.includes(movement_type)) continue;
    replayed = latest.slice(0, place + 1);
    break;
  }
  if (replayed.length === MOST_REPLAYED) {
    replayed = [...arrived].reverse();
    held = replayed.reduce((stock, { quantity }) => tidyQuantity(stock - quantity), goods.on_hand);
    cost = goods.cost_price;
  }
  const followed = table === 'product_variants' && cost === 0 ? followedCosts(db, id) : () => 0;
  for (const moved of replayed.reverse()) {
    const { unit_cost } = moved;
    const isBack = RETURNS.includes(moved.movement_type) && moved.quantity > 0;
    const known =
      isBack && unit_cost && unit_cost !== cost
        ? { ...moved, unit_cost: costBack(db, table, id, { ...moved, unit_cost }, cost) }
        : moved;
    cost = weigh(table, held, cost, known, followed(moved));
    held = tidyQuantity(held + moved.quantity);
  }
  return cost;
}

/** Call it once a batch has taken back what it had put into stock. Returns how much more the stock is worth at its cost without that. */
export function costWithoutTakenBack(
  ctx: ServiceContext,
  productId: number,
  variantIds: Iterable<number>,
): number {
  const value = stockValue(ctx, productId);
  const weigh = (table: Costed, id: number) => {
    const cost_price = costFromMovements(ctx.db, table, id, costOf(ctx.db, table, id)!);
    updateRow(ctx, table, id, { cost_price }, false);
  };
  weigh('products', productId);
  for (const id of variantIds) weigh('product_variants', id);
  return stockValue(ctx, productId) - value;
}

/** Takes off what goods cost less since a price was corrected. What the stock is worth less then goes to `postNewCosts`. */
export function cutCosts(
  ctx: ServiceContext,
  { product_id, variant_id }: NamedGoods,
  { cost_cut, variant_cost_cut }: CostCuts,
): ValueChange {
  const value = stockValue(ctx, product_id);
  const cut = (table: Costed, id: number, by: number) => {
    const { cost_price } = costOf(ctx.db, table, id)!;
    if (by !== 0) updateRow(ctx, table, id, { cost_price: Math.max(0, cost_price - by) }, false);
    return cost_price;
  };
  const before = cut('products', product_id, cost_cut);
  if (variant_id) cut('product_variants', variant_id, variant_cost_cut);
  if (variant_id && cost_cut !== 0) keepCostOfOtherVariants(ctx, product_id, before);
  return { sold: value - stockValue(ctx, product_id) };
}

/** The same for prices that another computer has corrected. */
export function followCostCuts({ db }: ServiceContext, returnIds: ReadonlySet<number>): void {
  const corrected = db
    .prepare<CostCuts & { product_id: number; variant_id: number | null; created_at: string }>(
      `SELECT product_id, variant_id, cost_cut, variant_cost_cut, created_at
       FROM supplier_return_items i JOIN supplier_returns r ON r.id = i.return_id
       WHERE (cost_cut <> 0 OR variant_cost_cut <> 0) AND r.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify([...returnIds]));
  for (const { product_id, variant_id, created_at, ...cuts } of corrected)
    for (const [table, id] of [
      ['products', product_id],
      ['product_variants', variant_id],
    ] as const) {
      const cut = {
        movement_type: PRICE_CUT,
        product_id,
        variant_id,
        quantity: 0,
        unit_cost: cuts[CUT_OF[table]],
        created_at,
      };
      if (id) settleCost(db, table, id, [cut]);
    }
}
