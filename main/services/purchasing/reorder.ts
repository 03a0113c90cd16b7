/*
 * Works out which goods to buy again, how many, from whom and at what price, and saves the chosen
 * ones as draft orders. Suggestions pass through a chain: products that are low or selling are
 * read, split into variants, turned into needs, and then joined with how they are bought, what is
 * on order and what is in transfer. Quantities stay in stock units until the last step, which
 * rounds them up to whole buying units. The price query also answers the question for last orders
 * on its own. Drafting is separate: it takes the lines it is given and doesn't work out the
 * suggestions again.
 */
import { goodsName } from '../../../shared/catalogue/goods.ts';
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english, englishOf } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { costInUnit, type StoredLineCost } from '../../../shared/purchasing/costs.ts';
import { QUANTITY_EPSILON, tidyQuantity } from '../../../shared/quantity.ts';
import { clamp, roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { daysOnSale, TOOK_GOODS } from '../inventory/pace.ts';
import { expiredStock } from '../inventory/sellable.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { correctedPriceOf, correctedTaxOf } from './billedPrices.ts';
import { requireOrder } from './orders.ts';
import type { DraftedOrder, LastOrder, ReorderSuggestion } from './records.ts';
import { savePurchaseOrder } from './saveOrder.ts';
import { storedSupplier } from './suppliers.ts';

/**
 * Figures are in stock units. `variant` is set once a product has been split. `sold` is net of
 * returns, so it can be negative.
 */
type Stock = {
  id: number;
  variant?: Variant;
  on_hand: number;
  reorder_level: number;
  sold: number;
  /** In how many days it was sold. */
  days: number;
};
type Variant = Pick<Tables['product_variants'], 'id' | 'name' | 'sku' | 'cost_price'>;
/**
 * `suggestionFor` spreads what it doesn't take out by name into its answer, so a field added here
 * ends up in the suggestion too.
 */
type Need = Omit<Stock, 'days'> & {
  per_day: number;
  days_left: number | null;
  runsOut: boolean;
  needed: number;
};

/** How a product is bought, and from whom: who supplied it last, or its own supplier while it was never ordered. */
type Buying = Pick<
  ReorderSuggestion,
  'name' | 'sku' | 'unit' | 'unit_id' | 'supplier_id' | 'supplier_name'
> & {
  id: number;
  /**
   * For a stock unit, like the cost of a variant. `factor` is how many stock units the buying unit
   * holds, 1 where goods are bought in the stock unit.
   */
  cost_price: number;
  factor: number;
  tax_rate: number | null;
};

/** What is at its reorder level or will run out within the cover period, the most urgent first. */
export function reorderSuggestions(
  ctx: ServiceContext,
  options: ChannelData<'purchasing.reorderSuggestions'>,
): ReorderSuggestion[] {
  // Options out of range are pulled in rather than refused: 3 days become 7. The same `days` must
  // go to both readers below, or products and their variants would be measured over different
  // periods.
  const days = clamp(Math.round(options.days ?? 30), 7, 180);
  const coverDays = clamp(options.coverDays ?? 14, 1, 120);
  const stocks = byVariant(ctx, lowOrSelling(ctx, days), days);
  const needs = stocks.flatMap((stock) => needOf(stock, coverDays) ?? []);
  // Two sizes of one shirt are two needs with the same product id. How it is bought is the same
  // for both, so the map keeps one entry for each product, while orders and transfers are kept by
  // variant.
  const buying = new Map(buyingOf(ctx, needs).map((product) => [product.id, product]));
  const ordered = new Map(
    orderedOf(
      ctx,
      needs.map(({ id }) => id),
    ).map((row) => [goodsKey(row.product_id, row.variant_id), row]),
  );
  const transferred = onTransfer(ctx);
  // The supplier is known only after the join, so the filter comes last. Goods without sales count
  // as 9999 days and come after those that run out; among equals, the smaller stock goes first.
  return needs
    .map((need) => {
      const key = goodsKey(need.id, need.variant?.id);
      return suggestionFor(need, buying.get(need.id)!, ordered.get(key), transferred.get(key));
    })
    .filter(({ supplier_id }) => !options.supplier_id || supplier_id === options.supplier_id)
    .sort((a, b) => (a.days_left ?? 9999) - (b.days_left ?? 9999) || a.on_hand - b.on_hand);
}

/**
 * `goods` is SQL text put into the query as it stands, so it may name columns of the query around
 * it. TOTAL gives 0 where there are no stock rows, while SUM would give null and lose the product
 * in the comparison. Warehouses are added together.
 */
const forSale = (goods: string) =>
  `(SELECT TOTAL(quantity) FROM inventory_levels WHERE ${goods}) - ${expiredStock(goods)}`;

/** A product that has no sales and is above its reorder level is never suggested, so it is not read either. */
function lowOrSelling(ctx: ServiceContext, days: number): Stock[] {
  // Values are bound in the order of their question marks in the finished text, those of the
  // inserted fragments included: start of the period, two for the days on sale, then today for the
  // expired stock. Movements out are negative, hence the minus before SUM. The plus before
  // `product_id` keeps SQLite from choosing an index for the grouping. ROUND stops a stock like
  // 5.0000000001 from passing for more than a level of 5.
  return ctx.db
    .prepare<Stock>(
      `WITH sold AS MATERIALIZED (
         SELECT product_id, -SUM(quantity) AS quantity FROM stock_movements
         WHERE created_at >= ? AND ${TOOK_GOODS} GROUP BY +product_id)
       SELECT p.id, p.reorder_level, COALESCE(sold.quantity, 0) AS sold, ${daysOnSale('p.created_at')} AS days,
         ${forSale('product_id = p.id')} AS on_hand
       FROM products p LEFT JOIN sold ON sold.product_id = p.id
       WHERE p.deleted_at IS NULL AND p.track_stock = 1 AND p.is_active = 1
         AND (sold.quantity > 0 OR (p.reorder_level > 0 AND ROUND(on_hand, 6) <= p.reorder_level))
       ORDER BY p.id`,
    )
    .all(beginningOf(ctx, addDays(today(ctx), -days)), days, now(), today(ctx));
}

/** Splits a product that comes in variants into these, which are bought one by one and share its reorder level. */
function byVariant(ctx: ServiceContext, stocks: readonly Stock[], days: number): Stock[] {
  // Here the fragments come before the list of products, so the list is bound last. Variants that
  // are deleted or inactive are left out; a product with no others stays whole.
  const variants = ctx.db
    .prepare<Variant & { product_id: number } & Pick<Stock, 'on_hand' | 'days'>>(
      `SELECT v.id, v.product_id, v.name, v.sku, v.cost_price, ${daysOnSale('v.created_at')} AS days,
         ${forSale('product_id = v.product_id AND variant_id = v.id')} AS on_hand
       FROM json_each(?) wanted CROSS JOIN products p ON p.id = wanted.value
       JOIN product_variants v ON v.product_id = p.id
       WHERE v.is_active = 1 AND v.deleted_at IS NULL ORDER BY v.id`,
    )
    .all(days, now(), today(ctx), JSON.stringify(stocks.map(({ id }) => id)));
  if (variants.length === 0) return [...stocks];
  const sales = ctx.db
    .prepare<{ variant_id: number; quantity: number }>(
      `SELECT variant_id, -SUM(quantity) AS quantity FROM stock_movements
       WHERE created_at >= ? AND ${TOOK_GOODS} AND variant_id IS NOT NULL GROUP BY +variant_id`,
    )
    .all(beginningOf(ctx, addDays(today(ctx), -days)));
  const sold = new Map(sales.map(({ variant_id, quantity }) => [variant_id, quantity]));
  // Variants are read for all products at once and handed out by product here, instead of one
  // query for each.
  const variantsOf = Map.groupBy(variants, ({ product_id }) => product_id);
  return stocks.flatMap((stock) => {
    const own = variantsOf.get(stock.id);
    if (!own) return stock;
    // Judged by the stock of the whole product. At a level of 10 with three sizes, each gets 4,
    // rounded up. If the product is above its level, each gets 0, and a size is then suggested
    // only when its own sales will empty it.
    const isLow = stock.on_hand <= stock.reorder_level;
    const reorder_level = isLow ? Math.ceil(stock.reorder_level / own.length) : 0;
    return own.map(({ on_hand, days, ...variant }) => ({
      id: stock.id,
      variant,
      on_hand,
      days,
      reorder_level,
      sold: sold.get(variant.id) ?? 0,
    }));
  });
}

/** Orders enough for twice the cover period, or up to twice the reorder level. */
function needOf(stock: Stock, coverDays: number): Need | null {
  const { id, variant, reorder_level, days } = stock;
  // Sums of fractions carry tiny errors, which would tip the comparisons and the rounding up
  // below.
  const on_hand = tidyQuantity(stock.on_hand);
  // More may have come back in these days than was sold in them.
  const sold = Math.max(0, tidyQuantity(stock.sold));
  // Null without sales, which also avoids dividing by zero. Stock below zero gives negative days
  // and so counts as running out.
  const lasts = sold > 0 ? tidyQuantity((on_hand * days) / sold) : null;
  const runsOut = lasts !== null && lasts < coverDays;
  if (!runsOut && !(reorder_level > 0 && on_hand <= reorder_level)) return null;
  // The target is a stock to reach, not a quantity to buy: 60 sold in 30 days with 14 days of
  // cover make 60 * 14 * 2 / 30 = 56. It is at least 1.
  const target = Math.max(Math.ceil(tidyQuantity((sold * coverDays * 2) / days)), reorder_level * 2, 1);
  // With 10 on hand, 46 of those 56 are needed. Stock below zero counts as 0, so what is missing
  // isn't ordered on top.
  const needed = Math.ceil(tidyQuantity(target - Math.max(0, on_hand)));
  if (needed <= 0) return null;
  // Part of a day is dropped for display only; whether goods run out was decided above on the
  // exact figure.
  const days_left = lasts === null ? null : Math.floor(lasts);
  return {
    id,
    variant,
    on_hand,
    reorder_level,
    sold,
    per_day: roundTo(sold / days, 2),
    days_left,
    runsOut,
    needed,
  };
}

/**
 * The space keeps product 1 with variant 23 apart from product 12 with variant 3. Null from the
 * database and undefined from a need without a variant give the same key, which the lookups depend
 * on.
 */
const goodsKey = (productId: number, variantId: number | null | undefined) =>
  `${productId} ${variantId ?? ''}`;

/** Goods between two warehouses are in neither, and come in without being bought again. */
function onTransfer(ctx: ServiceContext): Map<string, number> {
  // A dispatched transfer has only taken goods out so far, so its movements add up to minus what
  // is under way. Other states are left out, as received goods are already back in stock. CROSS
  // JOIN makes SQLite start from the transfers.
  const goods = ctx.db
    .prepare<{ product_id: number; variant_id: number | null; quantity: number }>(
      `SELECT m.product_id, m.variant_id, -SUM(m.quantity) AS quantity
       FROM stock_transfers t CROSS JOIN stock_movements m ON m.reference_type = 'stock_transfer' AND m.reference_id = t.id
       WHERE t.status = 'dispatched' AND t.deleted_at IS NULL GROUP BY m.product_id, m.variant_id`,
    )
    .all();
  return new Map(goods.map((row) => [goodsKey(row.product_id, row.variant_id), row.quantity]));
}

/**
 * `unit_cost` is null when a cost was typed after the order, and also when the line was free.
 * Either way the suggestion falls back on the cost of the goods.
 */
type Ordered = LastOrder & { on_order: number };

/**
 * What is still to come in, drafts included, and the latest order: that from the supplier, where there is one. Free goods
 * tell no price, so an order that paid for some comes first. With a single MAX, the bare columns are those of its line.
 */
function orderedOf(
  ctx: ServiceContext,
  productIds: readonly number[],
  supplierId: number | null = null,
): Ordered[] {
  // The score ranks by steps: 2e12 for a line that cost something, 1e12 for the wanted supplier,
  // then the order id. A paid order from somebody else (2e12 + id) so beats a free one from the
  // supplier (1e12 + id). Without a supplier the middle step is 0 for orders that name one. Adding
  // another MAX or MIN aggregate would break the link between the score and the bare columns; MAX
  // with two arguments is a plain function and does no harm. `on_order` still sums all lines of
  // the group, counts a received order as 0 and ignores deliveries beyond the order.
  return ctx.db
    .prepare<
      Omit<Ordered, keyof StoredLineCost> &
        StoredLineCost & { typed_since: number } & Record<'corrected' | 'corrected_tax', number | null>
    >(
      `SELECT l.product_id, l.variant_id, o.id AS order_id,
         MAX((l.line_total > 0) * 2e12 + (o.supplier_id IS ?) * 1e12 + o.id) AS latest,
         l.quantity, l.unit_factor, l.unit_cost, l.tax_rate, l.line_total,
         ${correctedPriceOf({ order: 'o.id', line: 'l.id' })} AS corrected,
         ${correctedTaxOf({ order: 'o.id', line: 'l.id' })} AS corrected_tax,
         EXISTS (SELECT 1 FROM (SELECT set_cost, cost_set_at FROM products WHERE id = l.product_id
             UNION ALL SELECT set_cost, cost_set_at FROM product_variants WHERE id = l.variant_id)
           WHERE cost_set_at > o.created_at
             -- A delivery sets that of goods without stock.
             AND set_cost NOT IN (SELECT unit_cost FROM goods_receipt_items WHERE product_id = l.product_id)
             -- One of another size sets that of sizes without a cost of their own.
             AND NOT EXISTS (SELECT 1 FROM stock_movements WHERE product_id = l.product_id AND variant_id IS l.variant_id
               AND movement_type = 'purchase' AND created_at >= cost_set_at)
         ) AS typed_since,
         ROUND(TOTAL(iif(o.status = 'received', 0, MAX(0, l.quantity - l.received_quantity))), 6) AS on_order
       FROM purchase_order_items l JOIN purchase_orders o ON o.id = l.purchase_order_id
       WHERE l.product_id IN (SELECT value FROM json_each(?)) AND o.status <> 'cancelled' AND o.deleted_at IS NULL
       GROUP BY l.product_id, l.variant_id`,
    )
    .all(supplierId, JSON.stringify(productIds))
    .map(
      ({ product_id, variant_id, order_id, on_order, typed_since, corrected, corrected_tax, ...line }) => ({
        ...{ product_id, variant_id, order_id, on_order },
        tax_rate: corrected_tax ?? line.tax_rate,
        unit_cost:
          typed_since || line.line_total === 0
            ? null
            : (corrected ?? costInUnit(line) / (line.unit_factor || 1)),
      }),
    );
}

/**
 * Which orders were the last for these goods, and at what price: the supplier's own, unless they never supplied them.
 * Cancelled orders don't count.
 */
export function lastOrders(
  ctx: ServiceContext,
  { product_ids, supplier_id }: ChannelData<'purchasing.lastOrders'>,
): LastOrder[] {
  // Goods that were never ordered have no row here, so callers can't match the answer to
  // `product_ids` by position.
  return orderedOf(ctx, product_ids, supplier_id).map(({ on_order: _, ...last }) => last);
}

/**
 * Gives a row for each wanted product even if it was never ordered or has no supplier, since what
 * follows the product is joined loosely. `suggestionFor` relies on that.
 */
function buyingOf(ctx: ServiceContext, products: readonly { id: number }[]): Buying[] {
  // A purchase unit counts only with a factor above 0, if it isn't the stock unit and its unit
  // still exists; otherwise the unit id is null and the factor 1. The latest order is sought over
  // all variants, paid lines first, so a free sample doesn't change the supplier. If the supplier
  // of that order was deleted, the id stays and the name is null; a deleted supplier of the
  // product itself gives neither.
  return ctx.db
    .prepare<Buying>(
      `SELECT p.id, p.name, p.sku, p.cost_price, bought.unit_id, COALESCE(bought.factor, 1) AS factor,
         (SELECT COALESCE(NULLIF(abbreviation, ''), name) FROM units
          WHERE id = COALESCE(bought.unit_id, p.unit_id)) AS unit,
         COALESCE(${correctedTaxOf({ order: 'o.id', line: 'l.id' })}, l.tax_rate) AS tax_rate,
         COALESCE(o.supplier_id, s.id) AS supplier_id, s.name AS supplier_name
       FROM json_each(?) wanted CROSS JOIN products p ON p.id = wanted.value
       LEFT JOIN product_units bought ON bought.product_id = p.id AND bought.is_purchase_default = 1
         AND bought.factor > 0 AND bought.unit_id IS NOT p.unit_id
         AND EXISTS (SELECT 1 FROM units WHERE id = bought.unit_id AND deleted_at IS NULL)
       LEFT JOIN purchase_order_items l ON l.id = (
         SELECT line.id FROM purchase_order_items line JOIN purchase_orders latest ON latest.id = line.purchase_order_id
         WHERE line.product_id = p.id AND latest.status <> 'cancelled' AND latest.deleted_at IS NULL
         ORDER BY line.line_total > 0 DESC, latest.created_at DESC, latest.uuid DESC, line.id DESC LIMIT 1)
       LEFT JOIN purchase_orders o ON o.id = l.purchase_order_id
       LEFT JOIN suppliers s ON s.id = COALESCE(o.supplier_id, p.supplier_id) AND s.deleted_at IS NULL`,
    )
    .all(JSON.stringify(products.map(({ id }) => id)));
}

function suggestionFor(
  { id, variant, runsOut, needed, ...figures }: Need,
  product: Buying,
  ordered: Ordered | undefined,
  transferred = 0,
): ReorderSuggestion {
  const { factor } = product;
  // Only whole buying units are ordered: 46 needed in cases of 12 are 3.83, so 4 cases, which is
  // 48 in stock. The epsilon keeps a quotient a hair above a whole number from adding one more.
  const suggested = Math.ceil(needed / factor - QUANTITY_EPSILON);
  // Goods that are both low and running out are said to run out. Negative days from stock below
  // zero read as 0.
  const reason = runsOut
    ? msg('business.reorder.runs_out', { count: Math.max(0, figures.days_left ?? 0) })
    : msg('business.reorder.at_level', { level: String(figures.reorder_level) });
  // The price is per stock unit up to here and is multiplied before rounding, so 1000 / 12 comes
  // back as 1000 for the case. A variant cost of 0 counts as not set and gives way to that of the
  // product. What is on order is reported beside the suggestion, not taken off it.
  return {
    product_id: id,
    variant_id: variant?.id ?? null,
    name: goodsName(product, variant),
    sku: variant?.sku || product.sku,
    ...figures,
    on_order: tidyQuantity((ordered?.on_order ?? 0) + transferred),
    suggested,
    suggested_in_stock: tidyQuantity(suggested * factor),
    unit_id: product.unit_id,
    unit_factor: factor,
    unit: product.unit,
    supplier_id: product.supplier_id,
    supplier_name: product.supplier_name,
    // What goods cost in stock has their freight in it.
    unit_cost: roundMoney((ordered?.unit_cost ?? (variant?.cost_price || product.cost_price)) * factor),
    tax_rate: product.tax_rate ?? 0,
    reason: englishOf(reason),
    reason_key: reason.key,
    reason_params: reason.params,
  };
}

/** Saves one draft order for each supplier: all of them, or none. */
export function draftReorders(
  ctx: ServiceContext,
  input: ChannelData<'purchasing.draftReorders'>,
): { orders: DraftedOrder[] } {
  requireUser(ctx);
  // Lines set to 0 are skipped, and need no supplier either. If none is left, the call fails, so
  // at least one order exists further down.
  const lines = input.lines.filter(({ quantity }) => quantity > 0);
  if (lines.length === 0) throw invalid(msg('errors.purchasing.choose_least_one_thing_order'));
  // A line without a supplier stops everything here, before the transaction begins. The groups
  // keep the order in which suppliers first appear, and orders are saved in that order.
  const bySupplier = Map.groupBy(lines, ({ supplier_id, product_id }) => {
    if (supplier_id) return supplier_id;
    const p_name = findRow(ctx, 'products', product_id)?.name ?? 'an item';
    throw invalid(msg('errors.purchasing.choose_supplier_p_name_never_been', { p_name }));
  });
  // If one supplier is unknown or one order can't be saved, the error undoes the orders saved
  // before it, and no audit entry remains.
  return ctx.db.transaction(() => {
    const orders = [...bySupplier].map(([supplier_id, items]): DraftedOrder => {
      const note = english('finance.memo.reorder_draft');
      const id = savePurchaseOrder(ctx, { supplier_id, warehouse_id: input.warehouse_id, items, note });
      const supplier_name = storedSupplier(ctx, supplier_id).name;
      return { id, po_number: requireOrder(ctx, id).po_number, supplier_name, lines: items.length };
    });
    const numbers = orders.map(({ po_number }) => po_number);
    // One entry stands for the whole batch: it is filed under the first order and lists the
    // numbers of all.
    audit(ctx, 'purchase.reorder_drafted', 'purchase_order', orders[0]!.id, null, { orders: numbers });
    return { orders };
  });
}
