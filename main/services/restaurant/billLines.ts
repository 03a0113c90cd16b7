/*
 * Turns stored order lines into cart lines and works out from them what each bill comes to.
 * Product data is read as it is now, while price, quantity and options come from the order line.
 * Totals are worked out for a whole list of bills at once, so that products, promotions and
 * customers are looked up for the list and not again for each bill. Matching options to this
 * till's menu is a separate step, which the totals don't need.
 */
import { type LineModifier, parseModifiers } from '../../../shared/catalogue/modifiers.ts';
import { applyPromotions, type PromotionContext } from '../../../shared/catalogue/promotions.ts';
import { lineName } from '../../../shared/restaurant/tableOrder.ts';
import { type CartLine, computeCartTotals } from '../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { pick } from '../../pick.ts';
import { listGroups } from '../catalogue/modifiers/groups.ts';
import {
  applicablePromotions,
  exhaustedPromotions,
  keptPromotions,
  offersAt,
} from '../catalogue/promotions/promotions.ts';
import { moduleEnabled } from '../settings/modules.ts';
import type { RestaurantOrderItem } from './records.ts';

/**
 * The rate is null for a product without a tax rate, and becomes 0 on the cart line.
 */
type SoldProduct = Pick<
  Tables['products'],
  'id' | 'sku' | 'cost_price' | 'tax_inclusive' | 'track_stock' | 'minimum_price'
> & { tax_rate: number | null };

/** What a cart line takes from its product as that is now, by product id. Deleted products are read too. */
export function productCartFields(ctx: ServiceContext, lines: readonly { product_id: number }[]) {
  // The ids go in as one JSON array, so a single statement serves any number of lines. A product
  // that is on several lines comes back once.
  const products = ctx.db
    .prepare<SoldProduct>(
      `SELECT p.id, p.sku, p.cost_price, p.tax_inclusive, p.track_stock, p.minimum_price, t.rate AS tax_rate
       FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id
       WHERE p.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(lines.map((line) => line.product_id)));
  return new Map(
    products.map(({ id, tax_rate, tax_inclusive, track_stock, ...stored }) => [
      id,
      {
        ...stored,
        variant_id: null,
        batch_id: null,
        discount_amount: 0,
        discount_percent: 0,
        tax_rate: tax_rate ?? 0,
        tax_inclusive: tax_inclusive === 1,
        track_stock: track_stock === 1,
      },
    ]),
  );
}

/** An order's lines as the till's cart lines, at the prices at which they were ordered. */
export function orderLines(ctx: ServiceContext, items: readonly RestaurantOrderItem[]): CartLine[] {
  const products = productCartFields(ctx, items);
  const promoted = moduleEnabled(ctx.db, 'promotions');
  // The product's fields are spread first, so that the line's own win: its variant_id replaces the
  // null from the product. The result keeps the order and length of the items, because bill()
  // pairs lines with their left_at by index.
  return items.map((item) => ({
    ...products.get(item.product_id),
    key: String(item.id),
    product_id: item.product_id,
    variant_id: item.variant_id,
    name: lineName(item),
    share: item.share_label,
    quantity: item.quantity,
    unit_price: item.unit_price,
    note: item.note,
    modifiers: parseModifiers(item.modifiers_json),
    ...(promoted &&
      item.ordered_at && { offers: offersOf(ctx, item.offers ?? offersAt(ctx, item.ordered_at)) }),
  }));
}

/** The ids of promotions whose uuids a line keeps. Lines of an earlier version only say when they were ordered. */
const offersOf = (ctx: ServiceContext, uuids: string): number[] =>
  ctx.db.remember(`offersOf ${uuids}`, () =>
    keptPromotions(ctx).flatMap(({ id, uuid }) => (uuids.includes(uuid) ? id : [])),
  );

/**
 * A line's options with the ids and ingredients of this till's menu, found by name: an order that was taken on another
 * till holds that till's ids. The prices stay as ordered.
 */
export function localOptions(
  ctx: ServiceContext,
  { product_id, modifiers }: Pick<CartLine, 'product_id' | 'modifiers'>,
): LineModifier[] {
  if (!modifiers?.length) return [];
  const groups = listGroups(ctx, { productId: product_id });
  return modifiers.map(({ name, price, group_name }) => {
    // The group's name must match as well, since two groups may each have an option called
    // "Large", with different ids.
    const offered = groups.flatMap((group) => (group.name === group_name ? group.options : []));
    const option = offered.find((one) => one.name === name);
    // An option that the menu here no longer has keeps its name and price, but gets no ids.
    if (!option) return { name, price, group_name };
    const ingredient = option.ingredient_product_id
      ? pick(option, ['ingredient_product_id', 'ingredient_quantity'])
      : {};
    return { name, price, group_name, group_id: option.group_id, option_id: option.id, ...ingredient };
  });
}

/** What the till will take for each of these bills: with tax and promotions, before any tip. */
export function billTotals(ctx: ServiceContext, bills: readonly Bill[]): number[] {
  const earlier = moduleEnabled(ctx.db, 'promotions') ? keptPromotions(ctx) : [];
  const carts = bills.map(({ items }) => orderLines(ctx, items));
  // Without kept promotions the cart totals are final, and the lookups below are spared.
  if (earlier.length === 0) return carts.map((lines) => computeCartTotals(lines).total);

  const offers = applicablePromotions(ctx);
  const products = groupsOfProducts(ctx, carts.flat());
  // Bills without a customer share the null key. For customers 7, 7 and null, offersFor runs
  // twice, not three times.
  const customers = new Map<number | null, CustomerOffers>();
  return bills.map(({ customer_id }, position) => {
    const customer = customers.get(customer_id) ?? offersFor(ctx, customer_id);
    customers.set(customer_id, customer);
    // The carts were mapped from these same bills, so each position has one.
    const lines = applyPromotions(carts[position]!, offers, {
      ...customer,
      earlier,
      categoryOf: (id) => products.get(id)?.category_id,
      collectionOf: (id) => products.get(id)?.collection_id,
    });
    return computeCartTotals(lines).total;
  });
}

type Bill = { customer_id: number | null; items: readonly RestaurantOrderItem[] };
type CustomerOffers = Pick<PromotionContext, 'exhausted' | 'customerTier' | 'customerGroupId'>;

function groupsOfProducts(ctx: ServiceContext, lines: readonly CartLine[]) {
  const rows = ctx.db
    .prepare<Pick<Tables['products'], 'id' | 'category_id' | 'collection_id'>>(
      'SELECT id, category_id, collection_id FROM products WHERE id IN (SELECT value FROM json_each(?))',
    )
    .all(JSON.stringify(lines.map((line) => line.product_id)));
  return new Map(rows.map((row) => [row.id, row]));
}

function offersFor(ctx: ServiceContext, customerId: number | null): CustomerOffers {
  const customer = customerId ? findRow(ctx, 'customers', customerId) : undefined;
  // A walk-in customer counts as nobody for used-up promotions and customer groups, but the tier
  // is still read from the customer's row.
  const registered = customer && !customer.is_walk_in ? customer : null;
  return {
    exhausted: exhaustedPromotions(ctx, registered?.id),
    customerTier: customer?.tier ?? 'standard',
    customerGroupId: registered?.customer_group_id,
  };
}
