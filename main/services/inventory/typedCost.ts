import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { detailChangedAt } from '../../db/editTimes.ts';
import { uuidOf } from '../../db/links.ts';
import { asSameAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { type Cost, costOf, isFarOff, isMistyped } from './correctedPrices.ts';
import { hasOnlyOpeningStock } from './foundFirst.ts';
import { goodsUuids, type NamedGoods, stockCost } from './goods.ts';
import { lastMovement, moveStock } from './portions.ts';
import { type AddedKind, postingStockValue, postStockValue, wasFirstBought } from './stockValue.ts';

/** As `postingStockValue`, for a cost price that somebody types. What was sold at a mistyped one cost as much too. */
export function postingTypedCost(
  ctx: ServiceContext,
  goods: NamedGoods & { name: string },
  write: () => void,
): void {
  const before = ownCost(ctx, goods);
  const { memo, kind } = postingKnownCost(ctx, goods, write);
  const sold = soldMistyped(ctx, goods, before);
  if (sold !== 0) postStockValue(ctx, { sold, [kind]: sold }, memo);
}

/** The same for a cost that the program learns from a document, which has posted what was sold. */
export function postingKnownCost(
  ctx: ServiceContext,
  { name, ...goods }: NamedGoods & { name: string },
  write: () => void,
): { memo: string; kind: AddedKind } {
  clearUncounted(ctx, [goods.product_id]);
  const memo = english('finance.memo.cost_changed', { name });
  const kind = kindOfCost(ctx, goods);
  postingStockValue(ctx, goods.product_id, { memo, kind, moved: 0 }, write);
  return { memo, kind };
}

/** Whoever adds the first stock may not know what it has cost. */
function kindOfCost(ctx: ServiceContext, goods: NamedGoods): AddedKind {
  if (hasOnlyOpeningStock(ctx, goods.product_id)) return 'opening';
  if (stockCost(ctx, goods) !== 0) return 'corrected';
  return wasFirstBought(ctx, goods.product_id) ? 'absorbed' : 'opening';
}

const ownCost = ({ db }: ServiceContext, { product_id, variant_id }: NamedGoods): Cost =>
  (variant_id ? costOf(db, 'product_variants', variant_id) : costOf(db, 'products', product_id))!;

/**
 * How much more the goods cost that were sold since the cost `before` was typed, at a mistyped one, and haven't come back.
 * Variants without a cost of their own were sold at their product's. Inventory has nothing of what isn't counted.
 */
function soldMistyped(ctx: ServiceContext, goods: NamedGoods, before: Cost): number {
  const right = stockCost(ctx, goods);
  const isTyped = ownCost(ctx, goods).cost_set_at !== before.cost_set_at;
  // Reading what may have been sold a hundred thousand times takes long.
  if (!isTyped || ![before.set_cost, before.cost_price].some((cost) => isFarOff(cost, right))) return 0;
  const sold = ctx.db
    .prepare<{ quantity: number; cost: number; price: number }>(
      `SELECT i.quantity - i.returned_quantity AS quantity, i.cost_price AS cost, 1.0 * i.line_total / i.quantity AS price
       FROM sale_items i JOIN sales s ON s.id = i.sale_id AND s.status <> 'voided' AND s.created_at >= ?3
       WHERE i.product_id = ?1 AND (SELECT track_stock FROM products WHERE id = ?1) AND (i.variant_id IS ?2
         OR ?2 IS NULL AND i.variant_id IN (SELECT id FROM product_variants WHERE product_id = ?1 AND cost_price = 0))`,
    )
    .all(goods.product_id, goods.variant_id || null, before.cost_set_at);
  return sold.reduce(
    (sum, { quantity, cost, price }) =>
      isMistyped(cost, right, price) ? sum + roundMoney(quantity * (right - cost)) : sum,
    0,
  );
}

type Level = Pick<Tables['inventory_levels'], 'product_id' | 'variant_id' | 'warehouse_id' | 'quantity'>;

/** SQL for whether one of the `products` has stock though it is not counted. */
export const UNCOUNTED_STOCK = `track_stock = 0
  AND EXISTS (SELECT 1 FROM inventory_levels WHERE product_id = products.id AND quantity <> 0)`;

/**
 * Goods that are not counted have no stock. Whoever stops counting them has none left, so what there is has moved on
 * another computer that hadn't heard of it, or came back with a voided sale: that put its cost into Inventory. Older
 * versions left them what they had, and their sales have taken that out of Inventory since.
 */
export function clearUncounted(ctx: ServiceContext, productIds: readonly number[]): void {
  const products = ctx.db
    .prepare<Tables['products']>(
      `SELECT * FROM products WHERE id IN (SELECT value FROM json_each(?)) AND ${UNCOUNTED_STOCK}`,
    )
    .all(JSON.stringify(productIds));
  for (const product of products) {
    const hadNone = detailChangedAt('products', product, 'product_type') > product.created_at;
    const memo = english('finance.memo.stock_corrected', { number: product.name });
    const levels = ctx.db
      .prepare<Level>(
        `SELECT product_id, NULLIF(variant_id, 0) AS variant_id, warehouse_id, quantity FROM inventory_levels
         WHERE product_id = ? AND quantity <> 0`,
      )
      .all(product.id);
    for (const { quantity, ...goods } of levels) {
      const clear = () =>
        moveStock(ctx, {
          ...{ ...goods, quantity: -quantity, unit_cost: stockCost(ctx, goods) },
          ...{ movement_type: 'adjustment', note: memo },
        });
      const place = [...goodsUuids(ctx.db, goods), uuidOf(ctx.db, 'warehouses', goods.warehouse_id)];
      // Each computer does it when it hears of them.
      asSameAct(ctx, ['uncounted', ...place, lastMovement(ctx, goods)], () => {
        if (hadNone || quantity < 0) postingStockValue(ctx, product.id, { memo, kind: 'corrected' }, clear);
        else clear();
      });
    }
  }
}
