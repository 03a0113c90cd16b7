/** Reads what the labels of products show, and lays them out with the shop's settings. */

import { localDate } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { today } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import type { LabelItem, LabelSheetLayout } from './records.ts';
import { layoutLabelSheet, renderProductLabels } from './sheet.ts';

/**
 * One requested line: a product, perhaps a variant, a batch and a number of copies.
 */
type WantedLabel = ChannelData<'labels.render'>['items'][number];

/**
 * Whatever the request holds besides items and template goes on as sheet options. The currency is
 * split off because the layout takes it by itself, while the business name and today's date become
 * the context that labels are drawn with.
 */
export function renderLabels(ctx: ServiceContext, request: ChannelData<'labels.render'>): LabelSheetLayout {
  const { items, template, ...options } = request;
  const { currency, ...context } = shopDetails(ctx);
  return layoutLabelSheet(labelItemsFor(ctx, items), template, currency, context, options);
}

/** Shelf labels on plain A4. Deleted products get theirs too. */
export function shelfLabels(
  ctx: ServiceContext,
  request: ChannelData<'products.labelHtml'>,
): { html: string } {
  const { items, ...options } = request;
  // The inner join drops a line whose product has no row, so a shorter result means that something
  // is missing. Sorting by the array key keeps the order of the request, and a product asked for
  // twice gets two rows.
  const rows = ctx.db
    .prepare<LabelItem>(
      `SELECT p.name, p.sku, p.barcode, p.selling_price, COALESCE(wanted.value ->> 'copies', 1) AS copies
       FROM json_each(?) wanted CROSS JOIN products p ON p.id = wanted.value ->> 'product_id'
       ORDER BY wanted.key`,
    )
    .all(JSON.stringify(items));
  if (rows.length < items.length) throw notFound(msg('errors.catalog.product_no_longer_exists'));
  const { currency, businessName } = shopDetails(ctx);
  return { html: renderProductLabels(rows, currency, { ...options, businessName }) };
}

/**
 * One item for each wanted line, in order. Unless its batch is named, a label carries the one that leaves the shelf first:
 * one that has expired only when there is no other.
 */
export function labelItemsFor(ctx: ServiceContext, wanted: readonly WantedLabel[]): LabelItem[] {
  // Left joins keep a row for every wanted line, even when nothing matches, so that rows and
  // `wanted` can be paired by index below. A variant without a barcode falls back to its own SKU,
  // never to the product's barcode, which would be the same for all sizes. The batch subquery
  // sorts expired ones last, then by earliest date, then undated, then by id; a batch that expires
  // today is not yet expired. A batch named in the request skips the stock and variant checks but
  // must belong to the product.
  const rows = ctx.db
    .prepare<LabelItem & { product_id: number | null; variant_id: number | null }>(
      `SELECT p.id AS product_id, v.id AS variant_id, p.name, v.name AS variant,
         COALESCE(NULLIF(v.sku, ''), p.sku) AS sku,
         IIF(v.id IS NULL, p.barcode, COALESCE(NULLIF(v.barcode, ''), v.sku)) AS barcode,
         IIF(v.selling_price > 0, v.selling_price, p.selling_price) AS selling_price,
         p.wholesale_price, p.style_code, c.name AS category, collection.name AS collection,
         batch.batch_no, batch.expiry_date
       FROM json_each(?) wanted
       LEFT JOIN products p ON p.id = wanted.value ->> 'product_id' AND p.deleted_at IS NULL
       LEFT JOIN product_variants v
         ON v.id = wanted.value ->> 'variant_id' AND v.product_id = p.id AND v.deleted_at IS NULL
       LEFT JOIN categories c ON c.id = p.category_id AND c.deleted_at IS NULL
       LEFT JOIN collections collection ON collection.id = p.collection_id
       LEFT JOIN product_batches batch ON p.track_batches = 1 AND batch.product_id = p.id AND batch.id = COALESCE(wanted.value ->> 'batch_id', (
         SELECT b.id FROM product_batches b
         WHERE b.product_id = p.id AND b.quantity > 0 AND b.deleted_at IS NULL
           AND (v.id IS NULL OR b.variant_id IS NULL OR b.variant_id = v.id)
         ORDER BY p.track_expiry = 1 AND COALESCE(b.expiry_date > '' AND b.expiry_date < ?, 0), b.expiry_date NULLS LAST, b.id LIMIT 1))
       ORDER BY wanted.key`,
    )
    .all(JSON.stringify(wanted), today(ctx));
  return rows.map(({ product_id, variant_id, ...item }, index) => {
    const line = wanted[index]!;
    // Null here means an unknown or deleted product. Throwing refuses the whole request, so no
    // sheet comes out with labels silently left out.
    if (!product_id) throw notFound(msg('errors.missing.product'));
    // A line that names no variant also has null here, so only a line that asked for one can fail.
    if (line.variant_id && !variant_id) throw notFound(msg('errors.missing.variant'));
    return { ...item, copies: line.copies ?? 1 };
  });
}

/**
 * The date is taken in the shop's time zone, so a label printed around midnight carries the shop's
 * day and not that of the computer.
 */
function shopDetails({ db }: ServiceContext) {
  const { business_name, currency_symbol, decimal_places, locale, timezone } = getSettings(db);
  return {
    currency: { symbol: currency_symbol, decimals: decimal_places, locale },
    businessName: business_name,
    today: localDate(Date.now(), timezone),
  };
}
