import { isSet } from '../../../shared/catalogue/goods.ts';
import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { type IngredientMovement, restoreIngredients } from '../catalogue/modifiers/ingredients.ts';
import { recordMovement } from '../inventory/movements.ts';
import { defaultWarehouseId } from '../inventory/places.ts';
import { moveStock } from '../inventory/portions.ts';
import { releaseSerials } from '../inventory/serials.ts';
import type { Sale, SaleDetail, SaleItem } from './records.ts';

/**
 * What voids and returns put back into stock. They always allow a negative level: one that is still below zero
 * afterwards must not keep goods from coming back.
 */

type Product = Pick<Tables['products'], 'id' | 'name' | 'product_type' | 'track_stock'>;
type Taken = Pick<
  Tables['stock_movements'],
  'product_id' | 'variant_id' | 'batch_id' | 'quantity' | 'unit_cost' | 'note'
>;

/** Deleted products count: what was sold of them can still come back. */
export function productOfLine(ctx: ServiceContext, item: SaleItem): Product | undefined {
  return ctx.db
    .prepare<Product>('SELECT id, name, product_type, track_stock FROM products WHERE id = ?')
    .get(item.product_id);
}

/** Puts back everything that the sale took; each batch gets exactly what it gave. */
export function restockVoidedSale(ctx: ServiceContext, { sale }: SaleDetail): void {
  const movement: IngredientMovement = {
    warehouse_id: warehouseOf(ctx, sale),
    movement_type: 'void',
    reference_type: 'sale',
    reference_id: sale.id,
    note: english('finance.memo.void', { number: sale.receipt_no }),
  };
  releaseSerials(ctx, sale.id);
  for (const { note: _, ...taken } of takenBySale(ctx, sale.id)) {
    recordMovement(ctx, { ...movement, ...taken, allow_negative: true });
  }
}

/** Puts so many units of one line back, with their serial numbers and ingredients. */
export function restockReturnedLine(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  quantity: number,
  saleReturn: { id: number; return_no: string },
): void {
  const movement: IngredientMovement = {
    warehouse_id: warehouseOf(ctx, sale),
    movement_type: 'return',
    reference_type: 'sale_return',
    reference_id: saleReturn.id,
    note: saleReturn.return_no,
  };
  const product = productOfLine(ctx, item);
  restoreIngredients(ctx, item, quantity, movement);
  if (!product) return;
  const line = { sale_item_id: item.id, product_id: product.id, variant_id: item.variant_id };
  releaseSerials(ctx, sale.id, { ...line, quantity });
  if (isSet(product)) restockComponents(ctx, sale, item, product, quantity, movement);
  else if (product.track_stock) {
    const goods = { product_id: product.id, variant_id: item.variant_id, unit_cost: item.cost_price };
    for (const part of spreadOverBatches(ctx, sale, item, product.id, quantity)) {
      recordMovement(ctx, { ...movement, ...goods, ...part, allow_negative: true });
    }
  }
}

function warehouseOf(ctx: ServiceContext, sale: Sale): number {
  return sale.warehouse_id ?? defaultWarehouseId(ctx);
}

function restockComponents(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  set: Product,
  units: number,
  movement: IngredientMovement,
): void {
  for (const { product_id, quantity, unit_cost } of takenForSet(ctx, sale.id, item.name, set, units)) {
    releaseSerials(ctx, sale.id, { sale_item_id: item.id, product_id, variant_id: null, quantity });
    const note = english('finance.memo.in_bundle', { source: movement.note, name: set.name });
    moveStock(ctx, { ...movement, product_id, quantity, unit_cost, note, allow_negative: true });
  }
}

/** What a sale took for so many units of a set, not what its recipe says by now. */
export function takenForSet(
  ctx: ServiceContext,
  saleId: number,
  soldAs: string,
  set: Pick<Product, 'id' | 'name'>,
  units: number,
): Pick<Taken, 'product_id' | 'quantity' | 'unit_cost'>[] {
  const { sold } = ctx.db
    .prepare<{ sold: number }>(
      'SELECT TOTAL(quantity) AS sold FROM sale_items WHERE sale_id = ? AND product_id = ?',
    )
    .get(saleId, set.id)!;
  const inSet = [set.name, soldAs].map((name) => english('finance.memo.in_bundle', { source: '', name }));
  const taken = takenBySale(ctx, saleId).filter(({ note }) => inSet.some((memo) => note?.endsWith(memo)));
  return [...Map.groupBy(taken, (part) => part.product_id).values()]
    .map((parts) => {
      const whole = parts.reduce((sum, part) => sum + part.quantity, 0);
      return { ...parts[0]!, quantity: tidyQuantity((whole * units) / sold) };
    })
    .filter(({ quantity }) => quantity !== 0);
}

/** Everything that a sale took out of stock, as positive quantities in the order it was taken. */
function takenBySale(ctx: ServiceContext, saleId: number): Taken[] {
  return ctx.db
    .prepare<Taken>(
      `SELECT product_id, variant_id, batch_id, -quantity AS quantity, unit_cost, note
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
 * Returned goods go back to the batches that the sale took them from, or checkout could never pick them again.
 * The line's own batch comes first, and none gets more than it gave.
 */
function spreadOverBatches(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  productId: number,
  quantity: number,
): { batch_id: number | null; quantity: number }[] {
  const stillOut = new Map<number, number>(item.batch_id ? [[item.batch_id, 0]] : []);
  const moved = [...takenOf(ctx, sale, productId), ...alreadyReturned(ctx, sale, productId)];
  for (const { batch_id, variant_id, quantity } of moved) {
    if (!batch_id || variant_id !== item.variant_id) continue;
    stillOut.set(batch_id, tidyQuantity((stillOut.get(batch_id) ?? 0) + quantity));
  }
  const parts = [];
  let left = quantity;
  for (const [batch_id, out] of stillOut) {
    const part = Math.min(out, left);
    if (part <= 0) continue;
    parts.push({ batch_id, quantity: part });
    left = tidyQuantity(left - part);
  }
  return left > 0 ? [...parts, { batch_id: null, quantity: left }] : parts;
}

/** What the sale's returns have put back of a product so far, as negative quantities. */
function alreadyReturned(ctx: ServiceContext, sale: Sale, productId: number): Taken[] {
  return ctx.db
    .prepare<Taken>(
      `SELECT m.product_id, m.variant_id, m.batch_id, -m.quantity AS quantity, m.unit_cost, m.note
       FROM sale_returns r CROSS JOIN stock_movements m INDEXED BY idx_stock_movements_reference
         ON m.reference_type = 'sale_return' AND m.reference_id = r.id
       WHERE r.sale_id = ? AND m.product_id = ? AND instr(r.return_no, m.note) = 1`,
    )
    .all(sale.id, productId);
}
