import { priceWithTax, type Taxed } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { OFFERED_BY_ITSELF } from '../catalogue/lookups.ts';
import { allGroupPrices, groupOf, groupPrice } from '../customers/groupPrices.ts';
import { billedProduct, workSearch } from '../tradeWork/billing.ts';
import type { ServiceProduct } from './records.ts';

/** The product that charges an appointment which was booked without one. */
export const APPT_SKU = 'APPT-SERVICE';

/** The services that can be booked. Gym plans and other trades' labour are services too, but sold in their own way. */
export function serviceProducts(
  ctx: ServiceContext,
  { id, search, limit, customer_id }: ChannelData<'appointments.services'> = {},
): ServiceProduct[] {
  const group_id = groupOf(ctx, customer_id);
  const groupPrices = new Map(
    group_id ? allGroupPrices(ctx, { group_id }).map(({ product_id, price }) => [product_id, price]) : [],
  );
  const found = workSearch(search ?? '', { names: ['name'], others: ['sku'] });
  return ctx.db
    .prepare<ServiceProduct & Taxed>(
      `SELECT id, name, sku, selling_price, tax_inclusive,
         (SELECT rate FROM tax_rates WHERE id = tax_rate_id) AS tax_rate
       FROM products p INDEXED BY idx_products_services
       WHERE product_type = 'service' AND deleted_at IS NULL AND is_active = 1 AND sku IS NOT ? AND ${OFFERED_BY_ITSELF}
         AND id = COALESCE(?, id)
         AND id NOT IN (SELECT product_id FROM gym_plans WHERE product_id IS NOT NULL)${found.sql}
       ORDER BY name COLLATE NOCASE LIMIT ?`,
    )
    .all(APPT_SKU, id ?? null, ...found.args, Math.min(200, Math.max(1, limit ?? 30)))
    .map(({ tax_rate, tax_inclusive, selling_price, ...service }) => ({
      ...service,
      selling_price: priceWithTax(groupPrices.get(service.id) || selling_price, { tax_rate, tax_inclusive }),
    }));
}

/** What the till asks this customer for the service. A booking's price has its tax in it. */
export function servicePrice(
  ctx: ServiceContext,
  productId: number,
  customerId: number | null | undefined,
): number {
  const product = billedProduct(ctx, productId);
  return priceWithTax(groupPrice(ctx, productId, groupOf(ctx, customerId)) ?? product.selling_price, product);
}
