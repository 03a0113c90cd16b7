/*
 * Turns a product and a customer group into the price that members pay, and stores those prices. A
 * customer id becomes a group id in groupOf, groupPrice looks up that group's price, and
 * memberPrice and memberPriceWithTax build on the result. Prices to be charged are read through
 * PRICES_IN_FORCE, so those of a deleted group count as absent although their rows remain. Writing
 * happens in one transaction, which also updates the row of each group whose prices really
 * changed.
 */
import { priceInGroup } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { priceWithTax, roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, requireRow, updateRow } from '../../db/rows.ts';
import { now, rowUuid } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { Goods } from '../inventory/goods.ts';
import { billedProduct } from '../tradeWork/billing.ts';
import { storedGroup } from './groups.ts';
import type { GroupPrice, ProductGroupPrice } from './records.ts';

/** Customers on other devices may still name a deleted group, so its prices must not be charged. */
export const PRICES_IN_FORCE = `customer_group_prices p
  JOIN customer_groups g ON g.id = p.group_id AND g.deleted_at IS NULL`;

export function groupOf(ctx: ServiceContext, customerId: number | null | undefined): number | null {
  // An id of 0, null or undefined, a customer who is not found and a customer without a group all
  // give null, which groupPrice accepts as "no group".
  return customerId ? (findRow(ctx, 'customers', customerId)?.customer_group_id ?? null) : null;
}

/** What the group's members pay for the product, or null for the shelf price. A stored 0 means the shelf price too. */
export function groupPrice(
  ctx: ServiceContext,
  productId: number,
  groupId: number | null | undefined,
): number | null {
  if (!groupId) return null;
  const stored = ctx.db
    .prepare<{ price: number }>(
      `SELECT p.price FROM ${PRICES_IN_FORCE} WHERE p.group_id = ? AND p.product_id = ?`,
    )
    .get(groupId, productId);
  // The operator is || and not ??, so a stored 0 becomes null just like a missing row. With ?? the
  // goods would be priced at 0.
  return stored?.price || null;
}

/** What a member of the group pays for the goods. */
export function memberPrice(
  ctx: ServiceContext,
  {
    product,
    selling_price,
  }: { product: Pick<Goods['product'], 'id' | 'selling_price'>; selling_price: number },
  groupId: number | null | undefined,
): number {
  return priceInGroup(selling_price, product, groupPrice(ctx, product.id, groupId));
}

/** The same with its tax, as goods are written up on work. */
export function memberPriceWithTax(
  ctx: ServiceContext,
  goods: Pick<Goods, 'product' | 'selling_price'>,
  groupId: number | null | undefined,
): number {
  // The tax is put on the member price, so it follows what the group pays and not the shelf price.
  return priceWithTax(memberPrice(ctx, goods, groupId), billedProduct(ctx, goods.product.id));
}

export function allGroupPrices(ctx: ServiceContext, { group_id }: { group_id: number }): GroupPrice[] {
  // A stored 0 is returned as 0 here, whereas groupPrice turns it into null.
  return ctx.db
    .prepare<GroupPrice>(`SELECT p.product_id, p.price FROM ${PRICES_IN_FORCE} WHERE p.group_id = ?`)
    .all(group_id);
}

export function productGroupPrices(
  ctx: ServiceContext,
  { product_id }: { product_id: number },
): ProductGroupPrice[] {
  // The product is matched in the ON clause, so a group without a price for it still appears, with
  // a price of null. In the WHERE clause that condition would drop such groups.
  return ctx.db
    .prepare<ProductGroupPrice>(
      `SELECT g.id AS group_id, g.name AS group_name, g.color, p.price
       FROM customer_groups g LEFT JOIN customer_group_prices p ON p.group_id = g.id AND p.product_id = ?
       WHERE g.deleted_at IS NULL ORDER BY g.sort_order, g.name`,
    )
    .all(product_id);
}

/** A price of null removes the group's price. */
export function setProductGroupPrices(
  ctx: ServiceContext,
  { product_id, prices }: ChannelData<'customerGroups.setPrices'>,
): void {
  requireUser(ctx);
  // A throw at a later entry undoes the prices already written for earlier ones.
  ctx.db.transaction(() => {
    requireRow(ctx, 'products', product_id, msg('errors.missing.product'));
    const remove = ctx.db.prepare('DELETE FROM customer_group_prices WHERE group_id = ? AND product_id = ?');
    // The WHERE on the update makes storing an equal price count as 0 changes. On a conflict the
    // row keeps its first uuid, and the new one is discarded.
    const store = ctx.db.prepare(
      `INSERT INTO customer_group_prices (group_id, product_id, price, uuid, details_at) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (group_id, product_id) DO UPDATE SET price = excluded.price, details_at = excluded.details_at
         WHERE price <> excluded.price`,
    );
    const changedGroups = new Set<number>();
    for (const { group_id, price } of prices) {
      // NaN and Infinity are refused along with negative numbers, while null passes because it
      // means removal.
      if (price !== null && !(Number.isFinite(price) && price >= 0)) {
        throw invalid(msg('errors.customer_groups.group_price_cannot_negative'));
      }
      // Only an unknown group id throws here; a deleted group is accepted.
      storedGroup(ctx, group_id);
      const { changes } =
        price === null
          ? remove.run(group_id, product_id)
          : store.run(group_id, product_id, roundMoney(price), rowUuid(), now());
      // Removing a price that was not there also gives 0 changes, so that group is left alone.
      if (changes > 0) changedGroups.add(group_id);
    }
    // Prices sync inside their group's record.
    for (const id of changedGroups) updateRow(ctx, 'customer_groups', id, {});
    // The entry holds the prices as they were given, before rounding and including unchanged ones.
    if (changedGroups.size > 0) audit(ctx, 'product.group_prices', 'product', product_id, null, { prices });
  });
}
