import { isSet } from '../../../shared/catalogue/goods.ts';
import { type LineModifier, parseModifiers } from '../../../shared/catalogue/modifiers.ts';
import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { optionMemo } from '../catalogue/modifiers/ingredients.ts';
import { linesToMake } from '../documents/slips/ticketDishes.ts';
import { batchAt } from '../inventory/batches.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { dateBeforeCount } from '../inventory/lateMovement.ts';
import { recordMovement, type StockMovementRequest } from '../inventory/movements.ts';
import { defaultWarehouseId, placeToComeBackTo, sellingPlaceId } from '../inventory/places.ts';
import {
  moveStock,
  type Portion,
  portionsAfter,
  portionsArrived,
  portionsBack,
  withRest,
} from '../inventory/portions.ts';
import { releaseSerials } from '../inventory/serials.ts';
import { clearUncounted } from '../inventory/typedCost.ts';
import { validOutlet } from '../settings/outlets.ts';
import type { Sale, SaleDetail, SaleItem } from './records.ts';

/**
 * What voids and returns put back into stock. They always allow a negative level: one that is still below zero
 * afterwards must not keep goods from coming back.
 */

type Product = Pick<Tables['products'], 'id' | 'name' | 'product_type' | 'track_stock'>;
type Restocking = Pick<
  StockMovementRequest,
  'warehouse_id' | 'movement_type' | 'reference_type' | 'reference_id' | 'note'
> &
  BeforeCount & { never_sold: boolean };
type Taken = Pick<
  Tables['stock_movements'],
  'product_id' | 'variant_id' | 'warehouse_id' | 'batch_id' | 'quantity' | 'unit_cost' | 'note'
> & {
  left_at: string;
  /** Whether it left before the sale, as a table's dishes do. */
  is_dated: 0 | 1;
};

/** What some units of a set or of a line's options used up of one product, and all that its sale `taken` for them. */
type PartOfSet = Pick<Taken, 'product_id' | 'quantity' | 'unit_cost'> & { taken: readonly Taken[] };

type SoldLine = Pick<SaleItem, 'id' | 'quantity'>;

/** Deleted products count: what was sold of them can still come back. */
export function productOfLine(ctx: ServiceContext, item: SaleItem): Product | undefined {
  return ctx.db
    .prepare<Product>('SELECT id, name, product_type, track_stock FROM products WHERE id = ?')
    .get(item.product_id);
}

/** Puts back everything that the sale took; each batch gets exactly what it gave. */
export function restockVoidedSale(
  ctx: ServiceContext,
  { sale, items }: SaleDetail,
  { before_count }: BeforeCount = {},
): void {
  const hasTable = items.some((item) => item.source_kind === 'restaurant_order');
  const movement: Omit<Restocking, 'warehouse_id' | 'never_sold'> = {
    before_count,
    movement_type: 'void',
    reference_type: 'sale',
    reference_id: sale.id,
    note: english('finance.memo.void', { number: sale.receipt_no }),
  };
  releaseSerials(ctx, sale.id);
  // A dish also sets right batches that held more than the stock: one gives too much, and the rest stays. Only the
  // difference has left, and only that may be weighed into the cost. A table's rounds left at different times, and may be
  // paid with other goods.
  const ofTable = ({ is_dated }: Taken) => sale.source === 'restaurant' || (hasTable && is_dated === 1);
  const keyOf = (taken: Taken) => {
    const { product_id, variant_id, warehouse_id, unit_cost, note, left_at } = taken;
    return [product_id, variant_id, warehouse_id, unit_cost, note, ofTable(taken) && left_at].join(' ');
  };
  const taken = takenBySale(ctx, sale.id);
  for (const alike of Map.groupBy(taken, keyOf).values()) {
    const { product_id, variant_id, unit_cost, ...left } = alike[0]!;
    const sold = alike.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0);
    const warehouse_id = placeToComeBackTo(ctx, left.warehouse_id);
    const goods = { product_id, variant_id, warehouse_id, unit_cost, never_sold: ofTable(alike[0]!) };
    for (const { quantity, left_at, ...part } of portionsBack(alike, sold)) {
      const batch_id = batchAt(ctx, part.batch_id, warehouse_id);
      putBack(ctx, { ...movement, ...goods, batch_id, quantity, sold_at: left_at });
    }
  }
  // What is no longer counted has no stock.
  clearUncounted(ctx, [...new Set(taken.map(({ product_id }) => product_id))]);
}

/**
 * What was sold when no batch held it may come back to a shelf that is kept in batches by now. What was only rung up by
 * mistake has never left the shelf, and so a count since `sold_at` has found it. With `never_sold`, such counts stand for sure.
 */
function putBack(
  ctx: ServiceContext,
  { before_count, never_sold, sold_at, ...goods }: StockMovementRequest & Restocking & { sold_at: string },
  gave: readonly Portion[] = [],
): void {
  if (never_sold) {
    const { quantity, batch_id } = goods;
    for (const part of withRest(portionsBack(gave, quantity), quantity, batch_id)) {
      const back = { ...goods, ...part, allow_negative: true };
      dateBeforeCount(ctx, part.batch_id ? recordMovement(ctx, back) : moveStock(ctx, back), sold_at);
    }
    return;
  }
  moveEntered(ctx, { ...goods, allow_negative: true }, { before_count, known_since: sold_at }, (moved) =>
    moved.batch_id ? recordMovement(ctx, moved) : moveStock(ctx, moved, gave),
  );
}

/** Puts so many units of one line back, with their serial numbers and ingredients. */
export function restockReturnedLine(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  {
    quantity,
    serials,
    before_count,
    variant_id: isVariant,
  }: BeforeCount & {
    quantity: number;
    serials?: readonly string[] | undefined;
    /** Which one it is of goods that had no variants when they were sold. */
    variant_id?: number | null | undefined;
  },
  saleReturn: { id: number; return_no: string },
): void {
  const elsewhere = otherPlace(ctx, sale);
  const movement: Restocking = {
    warehouse_id: elsewhere ?? warehouseOf(ctx, sale),
    movement_type: 'return',
    reference_type: 'sale_return',
    reference_id: saleReturn.id,
    note: saleReturn.return_no,
    before_count,
    never_sold: linesToMake(ctx, sale.id).includes(item.id),
  };
  const product = productOfLine(ctx, item);
  for (const { memo, lines, ...part } of takenForOptions(ctx, sale.id, item, quantity)) {
    const sold_at = leftAt(part.taken, lines, item);
    putPartBack(ctx, sale, part, [memo], { ...movement, note: `${movement.note} · ${memo}`, sold_at });
  }
  if (!product) return;
  const line = { sale_item_id: item.id, product_id: product.id, variant_id: item.variant_id };
  releaseSerials(ctx, sale.id, { ...line, quantity, serials, elsewhere });
  if (isSet(product)) restockComponents(ctx, sale, item, product, { units: quantity, serials }, movement);
  else if (product.track_stock) {
    const { id: product_id } = product;
    const { variant_id } = item;
    const alike = takenOf(ctx, sale, product_id).filter((part) => part.variant_id === variant_id);
    const [taken] = alike;
    // What a table had may have come from the kitchen.
    const warehouse_id = elsewhere ?? placeToComeBackTo(ctx, taken?.warehouse_id ?? movement.warehouse_id);
    // The cost of the line has that of its options' ingredients in it, which come back by themselves.
    const unit_cost = taken?.unit_cost ?? item.cost_price;
    const lines = linesOf(ctx, sale.id, product_id).filter((line) => line.variant_id === variant_id);
    const sold_at = taken ? leftAt(alike, lines, item) : sale.created_at;
    const goods = { product_id, variant_id: variant_id ?? isVariant, warehouse_id, unit_cost, sold_at };
    const parts = isVariant
      ? [{ quantity }]
      : spreadOverBatches(ctx, sale, item, { product_id, warehouse_id, quantity });
    for (const part of parts) putBack(ctx, { ...movement, ...goods, ...part });
  }
}

/** When the goods of a line left. The lines took theirs in order, and a table's rounds left at different times. */
function leftAt(taken: readonly Taken[], lines: readonly SoldLine[], item: SoldLine): string {
  const sum = (parts: readonly { quantity: number }[]) => parts.reduce((all, part) => all + part.quantity, 0);
  const before = sum(lines.filter(({ id }) => id < item.id)) + item.quantity / 2;
  const after = portionsAfter(taken, (sum(taken) * before) / sum(lines));
  return (after.find(({ quantity }) => quantity > 0) ?? taken[0]!).left_at;
}

const linesOf = ({ db }: ServiceContext, saleId: number, productId: number) =>
  db
    .prepare<SoldLine & Pick<SaleItem, 'variant_id'>>(
      'SELECT id, variant_id, quantity FROM sale_items WHERE sale_id = ? AND product_id = ?',
    )
    .all(saleId, productId);

function warehouseOf(ctx: ServiceContext, sale: Sale): number {
  return sale.warehouse_id ?? defaultWarehouseId(ctx);
}

/** Goods that were bought in one branch or at one outlet, and brought back to another, are on the shelf there. */
function otherPlace(ctx: ServiceContext, sale: Sale): number | null {
  if (ctx.branchId && sale.branch_id && ctx.branchId !== sale.branch_id) return sellingPlaceId(ctx);
  const [outlet, soldAt] = [ctx.user?.outlet_id, sale.warehouse_id].map((id) =>
    validOutlet(ctx.db, ctx.branchId, id),
  );
  return outlet && soldAt && outlet !== soldAt ? outlet : null;
}

/**
 * What a sale took for the options of so many units of a line. The options themselves hold product ids of the computer that made the sale,
 * and may use up something else by now.
 */
export function takenForOptions(
  ctx: ServiceContext,
  saleId: number,
  item: SaleItem,
  units: number,
): (PartOfSet & { memo: string; lines: readonly SoldLine[] })[] {
  const options = parseModifiers(item.modifiers_json);
  if (options.length === 0) return [];
  const alike = ctx.db
    .prepare<SoldLine & Pick<SaleItem, 'modifiers_json'>>(
      'SELECT id, quantity, modifiers_json FROM sale_items WHERE sale_id = ? AND name = ?',
    )
    .all(saleId, item.name);
  const taken = takenBySale(ctx, saleId);
  // Older sales don't name the option's group.
  const memoOf = ({ name, group_name }: LineModifier) => {
    const memo = optionMemo({ name, group_name }, item.name);
    return taken.some((part) => isUnder(part, [memo])) ? memo : optionMemo({ name }, item.name);
  };
  return [...new Set(options.map(memoOf))].flatMap((memo) => {
    const lines = alike.filter((line) =>
      parseModifiers(line.modifiers_json).some((option) => memoOf(option) === memo),
    );
    const sold = lines.reduce((sum, line) => sum + line.quantity, 0);
    return shareOfTaken(taken, [memo], { units, sold }).map((part) => ({ ...part, memo, lines }));
  });
}

function restockComponents(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  set: Product,
  { units, serials }: { units: number; serials: readonly string[] | undefined },
  movement: Restocking,
): void {
  const memos = memosOfSet(ctx, sale.id, set);
  for (const part of takenForSet(ctx, sale.id, set, units)) {
    const { product_id, quantity } = part;
    const line = { sale_item_id: item.id, product_id, variant_id: null };
    const elsewhere = otherPlace(ctx, sale);
    releaseSerials(ctx, sale.id, { ...line, quantity, serials, elsewhere });
    const note = english('finance.memo.in_bundle', { source: movement.note, name: item.name });
    const sold_at = leftAt(part.taken, linesOf(ctx, sale.id, set.id), item);
    putPartBack(ctx, sale, part, memos, { ...movement, note, sold_at });
  }
}

/** Puts a component or an ingredient back where it was taken, into the batches that it came out of. */
function putPartBack(
  ctx: ServiceContext,
  sale: Sale,
  { product_id, quantity, unit_cost, taken }: PartOfSet,
  memos: readonly string[],
  movement: Restocking & { sold_at: string },
): void {
  const elsewhere = otherPlace(ctx, sale);
  const places = new Set(taken.map(({ warehouse_id }) => warehouse_id));
  const placeOf = ({ warehouse_id }: Taken) =>
    elsewhere ?? placeToComeBackTo(ctx, places.has(warehouse_id) ? warehouse_id : taken[0]!.warehouse_id);
  const moved = Map.groupBy([...taken, ...alreadyReturned(ctx, sale, product_id, memos)], placeOf);
  const gave = [...moved].map(([warehouse_id, parts]) => ({
    warehouse_id,
    parts,
    quantity: parts.reduce((sum, part) => tidyQuantity(sum + part.quantity), 0),
  }));
  for (const { parts, ...place } of portionsArrived(gave, quantity)) {
    const goods = { ...movement, ...place, product_id, unit_cost };
    putBack(ctx, goods, stillOut(ctx, place.warehouse_id, parts));
  }
}

/** What a sale took for so many units of a set, not what its recipe says by now. */
export function takenForSet(
  ctx: ServiceContext,
  saleId: number,
  set: Pick<Product, 'id' | 'name'>,
  units: number,
): PartOfSet[] {
  const { sold } = ctx.db
    .prepare<{ sold: number }>(
      'SELECT TOTAL(quantity) AS sold FROM sale_items WHERE sale_id = ? AND product_id = ?',
    )
    .get(saleId, set.id)!;
  return shareOfTaken(takenBySale(ctx, saleId), memosOfSet(ctx, saleId, set), { units, sold });
}

/** The set may have been sold under other names than it has by now. */
function memosOfSet({ db }: ServiceContext, saleId: number, set: Pick<Product, 'id' | 'name'>): string[] {
  const soldAs = db
    .prepare<{ name: string }>('SELECT DISTINCT name FROM sale_items WHERE sale_id = ? AND product_id = ?')
    .all(saleId, set.id);
  return [set, ...soldAs].map(({ name }) => english('finance.memo.in_bundle', { source: '', name }));
}

const isUnder = ({ note }: Pick<Taken, 'note'>, memos: readonly string[]) =>
  memos.some((memo) => note?.endsWith(memo));

/** What was taken under these memos for so many of the units that were sold, by product. */
function shareOfTaken(
  taken: readonly Taken[],
  memos: readonly string[],
  { units, sold }: { units: number; sold: number },
): PartOfSet[] {
  const parts = taken.filter((part) => isUnder(part, memos));
  return [...Map.groupBy(parts, (part) => part.product_id).values()]
    .map((alike) => {
      const whole = alike.reduce((sum, part) => sum + part.quantity, 0);
      const { product_id, unit_cost } = alike[0]!;
      return { product_id, unit_cost, quantity: tidyQuantity((whole * units) / sold), taken: alike };
    })
    .filter(({ quantity }) => quantity !== 0);
}

/** Everything that a sale took out of stock, as positive quantities in the order it was taken. */
function takenBySale(ctx: ServiceContext, saleId: number): Taken[] {
  return ctx.db
    .prepare<Taken>(
      `SELECT product_id, variant_id, warehouse_id, batch_id, -quantity AS quantity, unit_cost, note,
         IFNULL(moved_at, created_at) AS left_at,
         moved_at IS NOT NULL OR created_at < (SELECT created_at FROM sales WHERE id = reference_id) AS is_dated
       FROM stock_movements INDEXED BY idx_stock_movements_reference
       WHERE reference_type = 'sale' AND reference_id = ? AND movement_type = 'sale' ORDER BY id`,
    )
    .all(saleId);
}

/**
 * The part that a product's own lines took, without sets and ingredients. Its note is the number that the sale was made
 * with: one that another computer's sale had too has since got a suffix.
 */
function takenOf(ctx: ServiceContext, sale: Sale, productId: number): Taken[] {
  return takenBySale(ctx, sale.id).filter(
    ({ product_id, note }) => product_id === productId && note !== null && sale.receipt_no.startsWith(note),
  );
}

/**
 * Returned goods go back to the batches that their line took them from, or checkout could never pick them again. Movements
 * don't name their line, but the lines took their stock in order. Of each, what was taken first comes back first.
 */
function spreadOverBatches(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  { product_id, warehouse_id, quantity }: Pick<Taken, 'product_id' | 'warehouse_id' | 'quantity'>,
): Portion[] {
  const taken = takenOf(ctx, sale, product_id).filter(({ variant_id }) => variant_id === item.variant_id);
  const { earlier } = ctx.db
    .prepare<{ earlier: number }>(
      `SELECT TOTAL(quantity) AS earlier FROM sale_items
       WHERE sale_id = ? AND product_id = ? AND variant_id IS ? AND id < ?`,
    )
    .get(sale.id, product_id, item.variant_id, item.id)!;
  const cameBack = item.returned_quantity - quantity;
  const back = portionsBack(portionsAfter(taken, tidyQuantity(earlier + cameBack)), quantity);
  const portions = back.map((part) => ({
    batch_id: batchAt(ctx, part.batch_id, warehouse_id),
    quantity: part.quantity,
  }));
  return withRest(portions, quantity);
}

/** What these movements leave each batch without. */
function stillOut(ctx: ServiceContext, warehouseId: number, moved: readonly Taken[]): Portion[] {
  const out = new Map<number, number>();
  for (const { quantity, ...part } of moved) {
    // What came back at another branch is in that branch's batch of the same number.
    const batch_id = batchAt(ctx, part.batch_id, warehouseId);
    if (batch_id) out.set(batch_id, tidyQuantity((out.get(batch_id) ?? 0) + quantity));
  }
  return [...out].map(([batch_id, quantity]) => ({ batch_id, quantity }));
}

/** What returns have put back under these memos, as negative quantities. */
function alreadyReturned(
  ctx: ServiceContext,
  sale: Sale,
  productId: number,
  memos: readonly string[],
): Taken[] {
  return ctx.db
    .prepare<Taken>(
      `SELECT m.product_id, m.variant_id, m.warehouse_id, m.batch_id, -m.quantity AS quantity, m.unit_cost, m.note,
         m.created_at AS left_at, 0 AS is_dated
       FROM sale_returns r CROSS JOIN stock_movements m INDEXED BY idx_stock_movements_reference
         ON m.reference_type = 'sale_return' AND m.reference_id = r.id
       WHERE r.sale_id = ? AND m.product_id = ? AND m.note IS NOT NULL`,
    )
    .all(sale.id, productId)
    .filter((part) => isUnder(part, memos));
}
