import { SERVICE_SKUS } from '../../../shared/tradeWork/serviceSkus.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';

const IS_MEMBERSHIP = 'id IN (SELECT product_id FROM gym_plans WHERE product_id IS NOT NULL)';

/**
 * Taxed goods whose prices are meant otherwise than the business says of new ones: most often it was set up wrongly, and noticed
 * that on its first receipts. Goods without a tax follow the setting once they get one, and memberships always have it in.
 */
const PRICED_OTHERWISE = `deleted_at IS NULL AND tax_rate_id IS NOT NULL AND tax_inclusive <> ? AND NOT ${IS_MEMBERSHIP}`;

/**
 * What a business sold before it had to charge a tax. Goods from a list that says 0 % or "no" have the rate "No Tax", which the form
 * shows like none. Whether its work is taxed the business is asked by itself.
 */
const UNTAXED = `deleted_at IS NULL
  AND (tax_rate_id IS NULL OR tax_rate_id IN (SELECT id FROM tax_rates WHERE rate = 0 AND name = 'No Tax'))
  AND IFNULL(sku, '') NOT IN (SELECT value FROM json_each(?))`;
const WORK = JSON.stringify(SERVICE_SKUS);

const PART = 200;

export function countPricedOtherwise(ctx: ServiceContext): { count: number } {
  return countProducts(ctx, PRICED_OTHERWISE, Number(getSettings(ctx.db).tax_inclusive_pricing));
}

/** Their prices stay as they are, and from now on have the tax in them or on top, as those of new goods. */
export async function setTaxInPrices(ctx: ServiceContext): Promise<{ changed: number }> {
  const { tax_inclusive_pricing: tax_inclusive } = getSettings(ctx.db);
  const changed = await changeProducts(ctx, PRICED_OTHERWISE, Number(tax_inclusive), () => ({
    tax_inclusive,
  }));
  audit(ctx, 'product.tax_in_prices', 'product', null, null, { tax_inclusive, changed });
  return { changed };
}

export function countUntaxed(ctx: ServiceContext): { count: number } {
  return countProducts(ctx, UNTAXED, WORK);
}

/** The prices of goods without a tax stay as they are, and have the default one in them or on top, as those of new goods. */
export async function setDefaultTax(ctx: ServiceContext): Promise<{ changed: number }> {
  const { default_tax_rate_id: tax_rate_id, tax_inclusive_pricing: tax_inclusive } = getSettings(ctx.db);
  if (!tax_rate_id) return { changed: 0 };
  const changed = await changeProducts(ctx, UNTAXED, WORK, ({ is_membership }) => ({
    tax_rate_id,
    tax_inclusive: is_membership === 1 || tax_inclusive,
  }));
  audit(ctx, 'product.tax_in_prices', 'product', null, null, { tax_rate_id, tax_inclusive, changed });
  return { changed };
}

function countProducts(ctx: ServiceContext, where: string, param: SqlParam): { count: number } {
  return ctx.db
    .prepare<{ count: number }>(`SELECT COUNT(*) AS count FROM products WHERE ${where}`)
    .get(param)!;
}

type Found = { id: number; is_membership: number };

async function changeProducts(
  ctx: ServiceContext,
  where: string,
  param: SqlParam,
  change: (product: Found) => { tax_rate_id?: number; tax_inclusive: boolean },
): Promise<number> {
  const next = ctx.db.prepare<Found>(
    `SELECT id, ${IS_MEMBERSHIP} AS is_membership FROM products WHERE ${where} AND id > ? ORDER BY id LIMIT ${PART}`,
  );
  let changed = 0;
  for (let part = next.all(param, 0); part.length > 0; part = next.all(param, part.at(-1)!.id)) {
    ctx.db.transaction(() => {
      for (const product of part) updateRow(ctx, 'products', product.id, change(product));
    });
    changed += part.length;
    await yieldToTill(ctx);
  }
  return changed;
}
