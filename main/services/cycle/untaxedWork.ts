/*
 * Finds the products for work that have been sold without a tax rate although the shop's default
 * rate is above zero, and raises a warning about each. The query does all the choosing, and the
 * dedupe key, made from the product's uuid, ties the notice to that product.
 */
import { english } from '../../../shared/i18n/english.ts';
import { SERVICE_SKUS } from '../../../shared/tradeWork/serviceSkus.ts';
import type { ServiceContext } from '../../context.ts';
import { notify } from '../notifications/notifications.ts';
import { getSettings } from '../settings/settings.ts';

/**
 * With no default rate the first placeholder is null, the join matches nothing and no product is
 * reported.
 */
const UNTAXED = `SELECT p.id, p.uuid, p.name, t.name AS tax FROM products p JOIN tax_rates t ON t.id = ? AND t.rate > 0
  WHERE p.sku IN (SELECT value FROM json_each(?)) AND p.tax_rate_id IS NULL AND p.deleted_at IS NULL
    AND EXISTS (SELECT 1 FROM sale_items WHERE product_id = p.id)`;

/** The products that work is sold through begin without tax. Only the shop knows whether its work is taxed, and is told once. */
export function reportUntaxedWork(ctx: ServiceContext): void {
  const untaxed = ctx.db
    .prepare<{ id: number; uuid: string; name: string; tax: string }>(UNTAXED)
    .all(getSettings(ctx.db).default_tax_rate_id, JSON.stringify(SERVICE_SKUS));
  for (const { id, uuid, name, tax } of untaxed)
    notify(ctx, {
      kind: 'work_untaxed',
      title: english('notifications.notice.work_untaxed', { name }),
      body: english('notifications.notice.work_untaxed_help', { tax }),
      level: 'warning',
      entity: 'product',
      entity_id: id,
      dedupe_key: `work-untaxed-${uuid}`,
      push: false,
    });
}
