import { sameBarcodes } from '../../../shared/catalogue/barcodes.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { SERVICE_SKUS } from '../../../shared/tradeWork/serviceSkus.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import { inOrder } from '../../db/paginate.ts';
import type { Tables } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import {
  HAS_VARIANT_CODE,
  MATCHES_SEARCH,
  readScaleLabel,
  SEARCHED,
  scaleItemCodes,
  searchPattern,
} from '../inventory/goods.ts';
import { setSellableStock, setSellableVariantStock } from '../inventory/sellable.ts';
import { carriedAt } from '../settings/outlets.ts';
import { findProduct, readProduct, readProducts, VARIANT_COLUMNS } from './productRows.ts';
import type { BarcodeMatch, ProductListRow, ProductVariant } from './records.ts';

/** Product search and barcode lookup. They run on every key press and scan, so they must be quick. */

type Search = ChannelData<'products.search'> & {
  /** Only active products, unless false. */
  activeOnly?: boolean;
};

type Condition = { sql: string; params: SqlParam[] };

const MAX_RESULTS = 500;
const LAST_CHARACTER = '\u{10ffff}';

/** Whether a product has one of several words. It takes a `wordPattern`. */
const HAS_WORD = `' ' || ${SEARCHED} || ' ' GLOB ?`;

/** Figures stand for themselves, as in "(50cl)": the barcode of nearly anything has a 13 in it, and codes end in "-4". */
function wordPattern(word: string): string {
  if (!/\d/.test(word)) return searchPattern(word);
  return searchPattern(word)
    .replace('*', '*[^-.,0-9a-z]')
    .replace(/(?<=\d)\*$/, '[^0-9]*');
}

/**
 * Exact codes first, then names that start with the text, then matches anywhere; each group sorted by name. Only where
 * there is none, the words count one by one.
 */
export function searchProducts(ctx: ServiceContext, search: Search = {}): ProductListRow[] {
  const text = search.q?.trim() ?? '';
  const limit = Math.min(search.limit ?? 60, MAX_RESULTS);
  const scope = searchScope(ctx, search);
  const found: number[] = [];
  const add = (sql: string, ...params: SqlParam[]) => {
    const wanted = limit - found.length;
    if (wanted <= 0) return;
    const rows = ctx.db
      .prepare<{ id: number }>(
        `SELECT p.id FROM products p WHERE ${sql} AND ${scope.sql}
         AND p.id NOT IN (SELECT value FROM json_each(?)) ORDER BY p.name COLLATE NOCASE LIMIT ?`,
      )
      .all(...params, ...scope.params, JSON.stringify(found), wanted);
    for (const { id } of rows) found.push(id);
  };

  if (text) {
    add('(p.barcode = ? OR p.sku = ?)', text, text);
    // A complete code identifies its product, so a scan skips the full search.
    const wholeCode = found.length > 0 && /^\S{6,}$/.test(text) && /\d/.test(text);
    add('p.name COLLATE NOCASE >= ? AND p.name COLLATE NOCASE < ?', text, text + LAST_CHARACTER);
    add('p.id IN (SELECT product_id FROM product_barcodes WHERE barcode = ?)', text);
    add(HAS_VARIANT_CODE, text);
    if (!wholeCode) add(MATCHES_SEARCH, searchPattern(text));
    if (found.length === 0) for (const code of sameBarcodes(text)) add('p.barcode = ?', code);
    // "hilux pad" finds "Brake pad front Hilux", unless something is called just that.
    const words = text.split(/\s+/);
    if (found.length === 0 && words.length > 1)
      add(words.map(() => HAS_WORD).join(' AND '), ...words.map(wordPattern));
  } else {
    const browsed = search.for_sale && !search.categoryId && !search.brandId;
    add(browsed ? NO_MATERIAL : 'TRUE');
  }
  const rows = inOrder(found, readProducts(ctx, found));
  return search.for_sale ? setSellableStock(ctx, rows) : rows;
}

/**
 * A workshop's cloth, buttons and made-up parts, and a kitchen's ingredients, would bury what is sold. Their category and a
 * search still show them.
 */
export const NO_MATERIAL = `(p.selling_price > 0 OR p.material_kind IS NULL
  AND p.id NOT IN (SELECT product_id FROM style_boms WHERE is_composite = 1)
  AND (p.has_variants = 1 OR p.id NOT IN (SELECT component_product_id FROM product_bundle_items
    UNION ALL SELECT component_product_id FROM bom_items
    UNION ALL SELECT ingredient_product_id FROM modifier_options WHERE ingredient_product_id IS NOT NULL)))`;

function searchScope(ctx: ServiceContext, search: Search): Condition {
  const { for_sale, goods_only, categoryId, brandId, activeOnly = true } = search;
  const { conditions, params, where } = filters('p.deleted_at IS NULL');
  if (activeOnly) where('p.is_active = 1');
  if (for_sale) {
    const carried = carriedAt(ctx);
    where(carried.sql, ...carried.params);
    where(OFFERED_BY_ITSELF);
  }
  if (goods_only) where(`p.product_type <> 'service'`);
  if (categoryId) where('p.category_id = ?', categoryId);
  if (brandId) where('p.brand_id = ?', brandId);
  return { sql: conditions.join(' AND '), params };
}

/** Leaves out what the trades sell their work through, unless the shop has given it a price. */
export const OFFERED_BY_ITSELF = `(p.selling_price > 0 OR IFNULL(p.sku, '') NOT IN (${SERVICE_SKUS.map((sku) => `'${sku}'`)}))`;

const ANY_OUTLET: Condition = { sql: 'TRUE', params: [] };

/** Leaves out deleted and inactive products, which may still hold a code that a new one reuses. */
const onlyActive = ({ sql, params }: Condition): Condition => ({
  sql: `p.deleted_at IS NULL AND p.is_active = 1 AND ${sql}`,
  params,
});

/** The product for a scale's item code. If a pack barcode has the code, the search ends there. */
function findByItemCode(ctx: ServiceContext, code: string, carried: Condition): ProductListRow | null {
  const live = onlyActive(carried);
  const pack = (among: Condition) => productOfExtraBarcode(ctx, code, among)?.product ?? null;
  const product = productWith(ctx, 'sku', code, live) ?? pack(live);
  if (product || pack(onlyActive(ANY_OUTLET))) return product;
  return productWith(ctx, 'barcode', code, live) ?? pack(carried);
}

/**
 * Looks up a scanned code as a scale label, a product, a variant, a pack or a typed SKU. Variants and packs of
 * products that are no longer sold are found last.
 */
export function findByBarcode(
  ctx: ServiceContext,
  { barcode, for_sale }: ChannelData<'products.byBarcode'>,
): BarcodeMatch | null {
  const match = findCode(ctx, barcode.trim(), for_sale ? carriedAt(ctx) : ANY_OUTLET);
  if (match && for_sale) {
    setSellableStock(ctx, [match.product]);
    if (match.variant) setSellableVariantStock(ctx, [match.variant]);
  }
  return match;
}

function findCode(ctx: ServiceContext, code: string, carried: Condition): BarcodeMatch | null {
  if (!code) return null;
  const [printed, ...shorter] = scaleItemCodes(ctx, code);
  const found = scaleLabel(ctx, code, carried, printed) ?? findGoods(ctx, code, carried);
  if (found) return found;
  // With Caps Lock on, a scanner types small letters.
  for (const spelling of [...sameBarcodes(code), code.toUpperCase()]) {
    const goods = spelling !== code && findGoods(ctx, spelling, carried);
    if (goods) return goods;
  }
  for (const itemCode of shorter) {
    const weighed = scaleLabel(ctx, code, carried, itemCode);
    if (weighed) return weighed;
  }
  return null;
}

function findGoods(ctx: ServiceContext, code: string, carried: Condition): BarcodeMatch | null {
  const live = onlyActive(carried);
  const asMatch = (product: ProductListRow | null) => product && { product, variant: null, pack_quantity: 1 };
  return (
    asMatch(productWith(ctx, 'barcode', code, live)) ??
    productOfVariant(ctx, code, live) ??
    productOfExtraBarcode(ctx, code, live) ??
    asMatch(productWith(ctx, 'sku', code, live)) ??
    productOfVariant(ctx, code, live, 'v.sku COLLATE NOCASE') ??
    productOfVariant(ctx, code, carried) ??
    productOfExtraBarcode(ctx, code, carried)
  );
}

function scaleLabel(
  ctx: ServiceContext,
  code: string,
  carried: Condition,
  itemCode: string | undefined,
): BarcodeMatch | null {
  const reading = readScaleLabel(ctx, code);
  const product = itemCode ? findByItemCode(ctx, itemCode, carried) : null;
  if (!reading || !product) return null;
  const { itemCode: _, ...scale } = reading;
  const match = { product, variant: null, pack_quantity: 1, scale };
  if (scale.kind !== 'price' || !scale.price) return match;
  const weight = weightAtPrice(product, scale.price);
  return weight
    ? { ...match, scale: { kind: 'weight', weight } }
    : { ...match, product: { ...product, selling_price: scale.price } };
}

/** What a weighed piece at this price weighs: as one whole unit, 200 g of cheese would take a kilogram out of stock. */
function weightAtPrice(product: ProductListRow, price: number): number | null {
  const { selling_price, unit_allow_decimal, variant_count } = product;
  if (!unit_allow_decimal || variant_count > 0 || selling_price <= 0) return null;
  const weight = tidyQuantity(price / selling_price);
  return roundMoney(selling_price * weight) === price ? weight : null;
}

function productWith(
  ctx: ServiceContext,
  column: 'sku' | 'barcode',
  code: string,
  among: Condition,
): ProductListRow | null {
  return findProduct(ctx, `p.${column} = ? AND ${among.sql}`, code, ...among.params) ?? null;
}

/** Labels of variants without a barcode carry their SKU. */
function productOfVariant(
  ctx: ServiceContext,
  code: string,
  among: Condition,
  column: 'v.barcode' | 'v.sku COLLATE NOCASE' = 'v.barcode',
): BarcodeMatch | null {
  const variant = ctx.db
    .prepare<ProductVariant>(
      `SELECT ${VARIANT_COLUMNS} FROM product_variants v JOIN products p ON p.id = v.product_id
       WHERE ${column} = ? AND v.is_active = 1 AND v.deleted_at IS NULL AND ${among.sql} ORDER BY v.id`,
    )
    .get(code, ...among.params);
  const product = variant && readProduct(ctx, variant.product_id);
  return product ? { product, variant, pack_quantity: 1 } : null;
}

function productOfExtraBarcode(ctx: ServiceContext, code: string, among: Condition): BarcodeMatch | null {
  const row = ctx.db
    .prepare<Tables['product_barcodes']>(
      `SELECT e.* FROM product_barcodes e JOIN products p ON p.id = e.product_id
       WHERE e.barcode = ? AND ${among.sql} ORDER BY e.id`,
    )
    .get(code, ...among.params);
  const product = row && readProduct(ctx, row.product_id);
  if (!product) return null;
  const variant = row.variant_id
    ? ctx.db
        .prepare<ProductVariant>(`SELECT ${VARIANT_COLUMNS} FROM product_variants v WHERE v.id = ?`)
        .get(row.variant_id)
    : undefined;
  return { product, variant: variant ?? null, pack_quantity: row.pack_quantity };
}
