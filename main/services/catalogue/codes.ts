import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';

/** SKUs and barcodes: generating them, and checking that they are free. */

/** One above the highest automatic SKU that was ever given, deleted products included. */
export function nextSku(ctx: ServiceContext): string {
  return numberedSku(highestSkuNumber(ctx) + 1);
}

export function numberedSku(number: number): string {
  return `SKU-${String(number).padStart(6, '0')}`;
}

/**
 * Whether a code is of the automatic series, or a variant's made of one. Every installation gives the same ones, so that
 * elsewhere it may stand for another product.
 */
export const isNumberedSku = (sku: string | null | undefined) =>
  /^SKU-\d{6,}(-.*)?$/i.test(sku?.trim() ?? '');

/** Whether the shop has given goods a code itself, which a supplier's list may have too. */
export const hasOwnCode = ({ sku }: { sku: string | null }) => Boolean(sku) && !isNumberedSku(sku);

/** A larger number is a shop's own code that only looks automatic. Counting on from it would overflow. */
const MAX_SKU_NUMBER = 1e15;

/** SQL for the highest number in a table of products. The expression must match idx_products_number exactly. */
export const highestNumberIn = (products: string) =>
  `SELECT MAX(CAST(substr(sku, 5) AS INTEGER)) AS number FROM ${products}
   WHERE substr(sku, 1, 5) BETWEEN 'SKU-0' AND 'SKU-9' AND CAST(substr(sku, 5) AS INTEGER) < ${MAX_SKU_NUMBER}`;

/** A restore notes how far the numbers had come (`carryOn`): the goods of lost products still have their labels. */
export function highestSkuNumber(ctx: ServiceContext): number {
  const { number } = ctx.db
    .prepare<{ number: number | null }>(
      `SELECT MAX(number) AS number FROM (${highestNumberIn('products')}
       UNION ALL SELECT next_value - 1 FROM document_sequences WHERE key = 'sku')`,
    )
    .get()!;
  return number ?? 0;
}

export function isSkuFree(ctx: ServiceContext, sku: string, ownId = 0): boolean {
  return !ctx.db.prepare('SELECT 1 FROM products WHERE sku = ? AND id <> ?').get(sku, ownId);
}

/**
 * A deleted product keeps its SKU for the day that somebody restores it. An import and a website take it away: whoever
 * deletes what a faulty file has made, and imports the mended one, could otherwise only purge them one by one.
 */
export function deletedProductWithSku(ctx: ServiceContext, sku: string): { id: number } | undefined {
  const deleted = 'SELECT id FROM products WHERE sku = ? AND deleted_at IS NOT NULL';
  return ctx.db.prepare<{ id: number }>(deleted).get(sku);
}

export function takeSkuFromDeleted(ctx: ServiceContext, sku: string): void {
  const deleted = deletedProductWithSku(ctx, sku);
  if (deleted) updateRow(ctx, 'products', deleted.id, { sku: null });
}

export function isVariantSkuFree(ctx: ServiceContext, sku: string, ownId = 0): boolean {
  return !ctx.db.prepare('SELECT 1 FROM product_variants WHERE sku = ? AND id <> ?').get(sku, ownId);
}

export function assertSkuFree(ctx: ServiceContext, sku: string, ownId = 0): void {
  if (!isSkuFree(ctx, sku, ownId)) throw skuTaken(sku);
}

export const skuTaken = (sku: string) =>
  invalid(msg('errors.catalog.sku_sku_already_used_another_product', { sku }));

/** For an import preview: whether an earlier row takes this barcode away from the product. */
export type GaveUpBarcode = (productId: number, barcode: string) => boolean;

type HolderOfBarcode = { productId?: number | undefined; variantId?: number | null | undefined };

/**
 * The other product that the till finds by this barcode, be it one of its variants or a pack of it. Variants may share the barcode
 * of their own product.
 */
function otherHolder(
  ctx: ServiceContext,
  barcode: string,
  own: HolderOfBarcode = {},
  gaveUp?: GaveUpBarcode,
): { name: string } | undefined {
  const { productId = 0, variantId = null } = own;
  const holders = ctx.db
    .prepare<{ id: number; name: string; is_main: number }>(
      `SELECT p.id, p.name, held.is_main FROM (
         SELECT id, 1 AS is_main FROM products WHERE barcode = ?1 AND id <> ?2
         UNION ALL SELECT product_id, 0 FROM product_barcodes WHERE barcode = ?1 AND product_id <> ?2
         UNION ALL SELECT product_id, 0 FROM product_variants
           WHERE barcode = ?1 AND deleted_at IS NULL AND iif(?3 IS NULL, product_id <> ?2, id <> ?3)
       ) held JOIN products p ON p.id = held.id WHERE p.deleted_at IS NULL`,
    )
    .all(barcode, productId, variantId);
  return holders.find(({ id, is_main }) => !is_main || !gaveUp?.(id, barcode));
}

export const isBarcodeFree = (ctx: ServiceContext, barcode: string, own?: HolderOfBarcode): boolean =>
  !otherHolder(ctx, barcode, own);

export function assertBarcodeFree(
  ctx: ServiceContext,
  barcode: string,
  own?: HolderOfBarcode,
  gaveUp?: GaveUpBarcode,
): void {
  const other = otherHolder(ctx, barcode, own, gaveUp);
  if (other)
    throw invalid(msg('errors.catalog.barcode_barcode_already_used_another', { barcode, name: other.name }));
}
