/*
 * Turns a seed set into catalogue products with opening stock or dated batches. Categories come
 * first because each product refers to one by id. The returned ids keep the order of the set's
 * products.
 */
import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { ensureCategory, saveProduct } from '../catalogue/saveProduct.ts';
import { saveBatch } from '../inventory/batches.ts';
import { today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import type { Cents, SeedSet } from './seeds/seedSet.ts';

/** Creates the set's categories and products with their stock, and returns the products' ids. */
export function seedProducts(
  ctx: ServiceContext,
  set: SeedSet,
  suppliers: readonly number[],
  cents: Cents,
): number[] {
  // A product whose `cat` is not in the set's categories finds nothing here and is saved with an
  // undefined category.
  const categories = new Map(set.categories.map((name) => [name, ensureCategory(ctx, name)]));
  const { default_tax_rate_id, tax_inclusive_pricing } = getSettings(ctx.db);
  return set.products.map((row, position) => {
    const isService = row.type === 'service';
    const cost_price = cents(row.cost);
    // Suppliers are dealt out in turn by position; an empty list gives undefined. Services do not
    // track stock and allow their price to be overridden.
    const id = saveProduct(ctx, {
      name: row.name,
      barcode: row.barcode,
      category_id: categories.get(row.cat),
      product_type: row.type ?? 'standard',
      cost_price,
      selling_price: cents(row.price),
      tax_rate_id: default_tax_rate_id,
      tax_inclusive: tax_inclusive_pricing,
      reorder_level: row.reorder ?? 0,
      track_stock: !isService,
      track_batches: row.expiry ?? false,
      track_expiry: row.expiry ?? false,
      generic_name: row.generic,
      manufacturer: row.mfr,
      supplier_id: suppliers[position % suppliers.length],
      opening_stock: row.stock ?? 0,
      allow_price_override: isService,
    });
    if (!row.expiry) return id;

    // Every third medicine has a batch that expires soon, for the expiry warnings.
    const batches = [
      { batch_no: `B${2401 + position}`, quantity: 12 + 3 * position, days: position % 3 === 0 ? 20 : 400 },
      { batch_no: `B${2501 + position}`, quantity: 20, days: 400 },
    ];
    // `days` is split off because only the date worked out from it is saved. The product at
    // position 3 gets batch B2404 with 21 pieces expiring in 20 days, and B2504 with 20 pieces
    // expiring in 400.
    for (const { days, ...batch } of batches) {
      saveBatch(ctx, {
        ...batch,
        product_id: id,
        cost_price,
        supplier_id: suppliers[0],
        expiry_date: addDays(today(ctx), days),
      });
    }
    return id;
  });
}
