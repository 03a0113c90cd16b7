import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';

/**
 * Taxed goods whose prices are meant otherwise than the business says of new ones: most often it was set up wrongly, and noticed
 * that on its first receipts. Goods without a tax follow the setting once they get one, and memberships always have it in.
 */
const PRICED_OTHERWISE = `deleted_at IS NULL AND tax_rate_id IS NOT NULL AND tax_inclusive <> ?
  AND id NOT IN (SELECT product_id FROM gym_plans WHERE product_id IS NOT NULL)`;

const PART = 200;

export function countPricedOtherwise(ctx: ServiceContext): { count: number } {
  return ctx.db
    .prepare<{ count: number }>(`SELECT COUNT(*) AS count FROM products WHERE ${PRICED_OTHERWISE}`)
    .get(Number(getSettings(ctx.db).tax_inclusive_pricing))!;
}

/** Their prices stay as they are, and from now on have the tax in them or on top, as those of new goods. */
export async function setTaxInPrices(ctx: ServiceContext): Promise<{ changed: number }> {
  const { tax_inclusive_pricing } = getSettings(ctx.db);
  const next = ctx.db.prepare<{ id: number }>(
    `SELECT id FROM products WHERE ${PRICED_OTHERWISE} AND id > ? ORDER BY id LIMIT ${PART}`,
  );
  const after = (id: number) => next.all(Number(tax_inclusive_pricing), id);
  let changed = 0;
  for (let part = after(0); part.length > 0; part = after(part.at(-1)!.id)) {
    ctx.db.transaction(() => {
      for (const { id } of part) updateRow(ctx, 'products', id, { tax_inclusive: tax_inclusive_pricing });
    });
    changed += part.length;
    await yieldToTill(ctx);
  }
  audit(ctx, 'product.tax_in_prices', 'product', null, null, {
    tax_inclusive: tax_inclusive_pricing,
    changed,
  });
  return { changed };
}
