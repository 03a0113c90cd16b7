import { isSet } from '../../../shared/catalogue/goods.ts';
import type { LineModifier } from '../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { AppError } from '../../errors.ts';
import {
  depleteIngredients,
  ingredientCost,
  type LeavingStock,
  SOLD,
} from '../catalogue/modifiers/ingredients.ts';
import { batchesToSell } from '../inventory/batches.ts';
import type { SentGoods } from '../inventory/bins/sentBefore.ts';
import { storedGoods } from '../inventory/goods.ts';
import { dateBeforeCount } from '../inventory/lateMovement.ts';
import { recordMovement, type StockMovementRequest } from '../inventory/movements.ts';
import { placeToCookFrom, placeToServeFrom } from '../inventory/placeToTakeFrom.ts';
import { moveStock, portionsToSend, recordPortions, takenOut } from '../inventory/portions.ts';

/**
 * What a sold line takes out of stock. Voids and returns tell the movements apart by their notes: a product's own
 * carry the receipt number alone, those of a set's components and of ingredients a longer text.
 */

export type StockedProduct = Pick<
  Tables['products'],
  'id' | 'name' | 'product_type' | 'track_stock' | 'track_batches' | 'track_expiry'
>;

type SoldLine = {
  /** What the receipt calls it. */
  name: string;
  quantity: number;
  variant_id?: number | null;
  batch_id?: number | null;
  cost_price: number;
};

type LineWithOptions = SoldLine & { modifiers?: readonly LineModifier[] };

export type StockSale = LeavingStock & {
  /** What had been sent of the line's goods before. The sale takes these out of the batches that they left. */
  sent?: readonly SentGoods[];
};

/**
 * Takes a sold line out of stock, with the ingredients of its options. Returns what it cost in all, or null where that is
 * its quantity at its cost price. What is in stock costs what the stock is worth less: a pinch of salt for each dish, or
 * 333 g of rice, comes to no whole cents, and Inventory would keep what is rounded off.
 */
export function takeSoldLine(
  ctx: ServiceContext,
  product: StockedProduct,
  line: LineWithOptions,
  sale: StockSale,
): number | null {
  const { modifiers = [], cost_price, quantity } = line;
  // The ingredients leave the stock at their own cost.
  const own = { ...line, cost_price: cost_price - ingredientCost(ctx, modifiers) };
  const expected = tidyQuantity(cost_price * quantity);
  const isExact = !isSet(product) && modifiers.length === 0 && Number.isInteger(expected);
  if (isExact && !sale.leftAt) {
    deductLine(ctx, product, own, sale);
    return null;
  }
  const { worth, unstocked } = takeLine(ctx, product, own, sale);
  const cost = worth + roundMoney(unstocked);
  return isExact || cost === roundMoney(expected) ? null : cost;
}

/** Takes what a dish was made of out of stock, for which nobody pays. Returns how much less the stock is worth. */
export function takeWaste(
  ctx: ServiceContext,
  product: StockedProduct,
  line: LineWithOptions,
  order: Pick<StockSale, 'id' | 'receiptNo' | 'warehouseId' | 'leftAt'>,
): number {
  const as = { movement_type: 'damage', reference_type: 'restaurant_order' } as const;
  return takeLine(ctx, product, line, { ...order, as, allowNegative: true }).worth;
}

/** Returns how much less the stock is worth, and the cost of what has no stock to take from. */
function takeLine(ctx: ServiceContext, product: StockedProduct, line: LineWithOptions, sale: StockSale) {
  const { last } = ctx.db
    .prepare<{ last: number }>('SELECT COALESCE(MAX(id), 0) AS last FROM stock_movements')
    .get()!;
  const unstocked = deductLine(ctx, product, line, sale);
  const taken = ctx.db
    .prepare<Pick<Tables['stock_movements'], 'id' | 'before_quantity' | 'after_quantity' | 'unit_cost'>>(
      `SELECT id, before_quantity, after_quantity, unit_cost FROM stock_movements INDEXED BY idx_stock_movements_reference
       WHERE reference_type = ? AND reference_id = ? AND id > ?`,
    )
    .all((sale.as ?? SOLD).reference_type, sale.id, last);
  if (sale.leftAt) for (const { id } of taken) dateBeforeCount(ctx, id, sale.leftAt);
  const worth = taken.reduce(
    (sum, { before_quantity, after_quantity, unit_cost }) =>
      sum + wholeWorth(before_quantity, unit_cost) - wholeWorth(after_quantity, unit_cost),
    0,
  );
  return { worth, unstocked };
}

const deductLine = (ctx: ServiceContext, product: StockedProduct, line: LineWithOptions, sale: StockSale) =>
  deductStock(ctx, product, line, sale) + depleteIngredients(ctx, line, sale);

/** Rounded up from a half, also below zero, so that what leaves one after the other adds up. */
const wholeWorth = (quantity: number, unitCost: number | null) =>
  Math.floor(tidyQuantity(quantity * (unitCost ?? 0)) + 0.5);

/** Returns the cost of what it has no stock to take from, in fractions of a cent. */
export function deductStock(
  ctx: ServiceContext,
  product: StockedProduct,
  line: SoldLine,
  sale: StockSale,
): number {
  const sold = {
    ...(sale.as ?? SOLD),
    reference_id: sale.id,
    warehouse_id: sale.warehouseId,
    allow_negative: sale.allowNegative,
  } as const;
  const takeSent = (movement: StockMovementRequest) => takeWhatWasSent(ctx, movement, sale.sent);

  if (isSet(product)) {
    const note = english('finance.memo.in_bundle', { source: sale.receiptNo, name: line.name });
    const components = componentsOf(ctx, product.id, line.quantity);
    let unstocked = components.length > 0 ? 0 : line.cost_price * line.quantity;
    for (const component of components) {
      const { id: product_id, quantity, cost_price } = component;
      if (!component.track_stock) {
        unstocked += quantity * cost_price;
        continue;
      }
      const part = { ...sold, product_id, quantity: -quantity, unit_cost: cost_price, note };
      const movement = takeSent(part);
      if (!movement) continue;
      const { is_ingredient } = component;
      const findPlace = is_ingredient ? placeToCookFrom : placeToServeFrom;
      const goods = { product_id, quantity: -movement.quantity };
      const placed = { ...movement, warehouse_id: findPlace(ctx, goods, sale) };
      // Packs are handed over as they are, so none may have expired. What goes into a dish is the cook's to judge.
      if (component.track_batches && !is_ingredient) takeFromBatches(ctx, component, placed);
      else moveStock(ctx, placed);
    }
    return unstocked;
  }
  if (!product.track_stock) return line.cost_price * line.quantity;

  const whole: StockMovementRequest = {
    ...sold,
    product_id: product.id,
    variant_id: line.variant_id,
    batch_id: line.batch_id,
    quantity: -line.quantity,
    unit_cost: line.cost_price,
    note: sale.receiptNo,
  };
  const movement = takeSent(whole);
  if (!movement) return 0;
  if (sale.leftAt) {
    const goods = { ...movement, quantity: -movement.quantity };
    movement.warehouse_id = placeToServeFrom(ctx, goods, sale);
  }
  if (product.track_batches && !line.batch_id) takeFromBatches(ctx, product, movement);
  else recordMovement(ctx, movement);
  return 0;
}

type BatchedProduct = Pick<StockedProduct, 'id' | 'name' | 'track_batches' | 'track_expiry'>;
type Component = BatchedProduct & {
  track_stock: number;
  quantity: number;
  cost_price: number;
  /**
   * Whether it is used up in making a dish, and not handed over as it is. A combo names what its dish is made of, which
   * has no price by itself.
   */
  is_ingredient: 0 | 1;
};

/** How much of each stock-tracked component is in so many units of a set. */
export const stockedComponents = (ctx: ServiceContext, setId: number, units: number): Component[] =>
  componentsOf(ctx, setId, units).filter(({ track_stock }) => track_stock);

export type OrderedGoods = {
  product: StockedProduct | undefined;
  variant_id: number | null;
  quantity: number;
};

/** What a line takes out of stock: its goods, or the parts of a set. */
export function stockedGoods(ctx: ServiceContext, { product, variant_id, quantity }: OrderedGoods) {
  if (!product) return [];
  if (isSet(product))
    return stockedComponents(ctx, product.id, quantity).map((part) => ({ ...part, variant_id: 0 }));
  return product.track_stock
    ? [{ id: product.id, variant_id: variant_id ?? 0, quantity, is_ingredient: 0 }]
    : [];
}

function componentsOf(ctx: ServiceContext, setId: number, units: number): Component[] {
  return ctx.db
    .prepare<Component>(
      `SELECT p.id, p.name, p.track_stock, p.track_batches, p.track_expiry, p.cost_price, i.quantity,
         p.track_serials = 0
           AND (s.product_type = 'composite' OR p.selling_price = 0 AND p.track_expiry = 0) AS is_ingredient
       FROM product_bundle_items i JOIN products p ON p.id = i.component_product_id
       JOIN products s ON s.id = i.bundle_product_id
       WHERE i.bundle_product_id = ? ORDER BY i.id`,
    )
    .all(setId)
    .map((component) => ({ ...component, quantity: tidyQuantity(component.quantity * units) }))
    .filter(({ quantity }) => quantity > 0);
}

/** Returns what is left to take. What was sent is gone, whatever has expired or was oversold since. */
function takeWhatWasSent<Movement extends StockMovementRequest>(
  ctx: ServiceContext,
  movement: Movement,
  sent: readonly SentGoods[] = [],
): Movement | null {
  const goods = sent.find(
    ({ product_id, variant_id }) =>
      product_id === movement.product_id && (variant_id ?? 0) === (movement.variant_id ?? 0),
  );
  if (!goods?.quantity) return movement;
  const { quantity, portions } = goods;
  const taken = portionsToSend(ctx, { ...movement, quantity }, portions);
  recordPortions(ctx, { ...movement, allow_negative: true }, takenOut(taken));
  const left = tidyQuantity(movement.quantity + quantity);
  return left < 0 ? { ...movement, quantity: left } : null;
}

function takeFromBatches(ctx: ServiceContext, product: BatchedProduct, movement: StockMovementRequest): void {
  const wanted = -movement.quantity;
  const { allocations, shortfall: short } = batchesToSell(ctx, product, { ...movement, quantity: wanted });
  const picked = tidyQuantity(wanted - short);
  if (short > 0 && !movement.allow_negative) {
    throw new AppError(
      'insufficient_stock',
      msg('errors.sales.not_enough_unexpired_stock_p_name', {
        p_name: storedGoods(ctx, movement).name,
        picked: String(picked),
      }),
      { product_id: product.id },
    );
  }
  for (const { batch_id, quantity } of allocations)
    recordMovement(ctx, { ...movement, batch_id, quantity: -quantity });
  if (short > 0) recordMovement(ctx, { ...movement, quantity: -short });
}
