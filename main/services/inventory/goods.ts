import { sameBarcodes } from '../../../shared/catalogue/barcodes.ts';
import { type EmbeddedReading, parseEmbeddedBarcode } from '../../../shared/catalogue/embeddedBarcode.ts';
import { goodsCost, goodsName, goodsPrice, isSet } from '../../../shared/catalogue/goods.ts';
import { fold } from '../../../shared/fold.ts';
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { UnitFields } from '../../../shared/quantity.ts';
import { validateQuantity } from '../../../shared/sales/lineProblems.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { searchedWords } from '../../db/like.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, requireRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound } from '../../errors.ts';
import { getSettings } from '../settings/settings.ts';

/**
 * What a piece of goods is called, costs and sells for: a product, or one variant of it. Every service that names
 * goods asks here. What a warehouse holds of it is `stockLevel`.
 */
export type Goods = {
  product: Tables['products'];
  variant: Tables['product_variants'] | null;
  /** "Cotton T-shirt · Large" */
  name: string;
  sku: string | null;
  selling_price: number;
  /** For a set, what its components cost. */
  cost_price: number;
};

export type NamedGoods = { product_id: number; variant_id?: number | null };

/** What names the goods on every computer. */
export const goodsUuids = (db: NodeSqliteDriver, { product_id, variant_id }: NamedGoods) => [
  uuidOf(db, 'products', product_id),
  variant_id ? uuidOf(db, 'product_variants', variant_id) : null,
];

/** Refuses a product that was deleted, which a screen elsewhere may still show, and a variant of another product. */
export function requireGoods(
  ctx: ServiceContext,
  named: NamedGoods,
  missing = msg('errors.missing.product'),
  missingVariant?: MessageDescriptor,
): Goods {
  const goods = storedGoods(ctx, named, missing, missingVariant);
  if (goods.product.deleted_at) throw notFound(missing);
  return goods;
}

/** Also goods that were deleted since, such as sold ones that still have to be sent. */
export function storedGoods(
  ctx: ServiceContext,
  { product_id, variant_id }: NamedGoods,
  missing = msg('errors.missing.product'),
  missingVariant = msg('errors.missing.product_variant'),
): Goods {
  const product = requireRow(ctx, 'products', product_id, missing);
  const variant = variant_id ? (findRow(ctx, 'product_variants', variant_id) ?? null) : null;
  if (variant_id && variant?.product_id !== product_id) throw notFound(missingVariant);
  return {
    product,
    variant,
    name: goodsName(product, variant),
    sku: variant?.sku || product.sku,
    selling_price: goodsPrice(product, variant),
    cost_price: costOf(ctx, product, variant),
  };
}

/** For whoever puts pieces on the shelf by hand: goods whose stock is not counted have none. */
export function assertKeptInStock({ db }: ServiceContext, { product_id }: NamedGoods): void {
  const uncounted = db
    .prepare<{ name: string }>('SELECT name FROM products WHERE id = ? AND track_stock = 0')
    .get(product_id);
  if (uncounted) throw invalid(msg('errors.inventory.not_kept_in_stock', uncounted));
}

/** Refuses a part of something that leaves whole, or a phone could be charged as a hundredth of one. */
export function assertWholeUnits(
  { db }: ServiceContext,
  { product_id, name }: { product_id: number | null; name: string },
  quantity: number,
): void {
  const unit = db
    .prepare<UnitFields>(
      `SELECT iif(p.track_serials, 0, u.allow_decimal) AS unit_allow_decimal, u.abbreviation AS unit_abbreviation
       FROM products p LEFT JOIN units u ON u.id = p.unit_id WHERE p.id = ?`,
    )
    .get(product_id);
  const fraction = validateQuantity(quantity, unit);
  if (fraction) throw invalid(msg('errors.sales.line_name_fraction', { line_name: name, fraction }));
}

/** A set costs what its components cost. One without components keeps the cost that was typed. */
export function costOf(
  ctx: ServiceContext,
  product: Pick<Tables['products'], 'id' | 'product_type' | 'cost_price'>,
  variant?: Pick<Tables['product_variants'], 'cost_price'> | null,
): number {
  const components = isSet(product)
    ? ctx.db.prepare<{ cost: number | null }>(`SELECT ${componentCost('?')} AS cost`).get(product.id)!.cost
    : null;
  return components ?? goodsCost(product, variant);
}

/** Sold on prescription only: a medicine marked so, and any set with one in it. */
export function isRestricted(
  ctx: ServiceContext,
  product: Pick<Tables['products'], 'id' | 'product_type' | 'is_restricted'>,
): boolean {
  if (product.is_restricted) return true;
  if (!isSet(product)) return false;
  const part = ctx.db.prepare(
    `SELECT 1 FROM product_bundle_items i JOIN products p ON p.id = i.component_product_id
     WHERE i.bundle_product_id = ? AND p.is_restricted = 1`,
  );
  return part.get(product.id) !== undefined;
}

function componentCost(setId: string): string {
  return `(SELECT ROUND(SUM(i.quantity * c.cost_price)) FROM product_bundle_items i
    JOIN products c ON c.id = i.component_product_id WHERE i.bundle_product_id = ${setId})`;
}

/** The same in SQL: for a product `p` LEFT JOINed with its variant `v`. */
export const GOODS_NAME = `p.name || COALESCE(' · ' || v.name, '')`;
export const GOODS_SKU = `COALESCE(NULLIF(v.sku, ''), p.sku)`;
export const GOODS_BARCODE = `COALESCE(NULLIF(v.barcode, ''), p.barcode)`;
/** What goods are found by. */
export const GOODS_TEXTS = {
  names: ['p.name', 'v.name'],
  others: ['p.sku', 'p.barcode', 'v.sku', 'v.barcode'],
};

/**
 * SQL for how many pieces a text stands for as the whole SKU or barcode of goods: 1, or what a pack holds. NULL for other
 * goods. They come first in what a search finds: the code TOP-1 on a label is also a part of TOP-10. A scale's label has
 * the code of its goods as a part, which is given as `itemCodes` where their weight doesn't matter.
 */
export function piecesOfCode(
  text: string,
  itemCodes: readonly string[] = [],
): [sql: string, ...params: string[]] {
  const skus = JSON.stringify([text, ...itemCodes]);
  const barcodes = JSON.stringify([text, ...sameBarcodes(text), ...itemCodes]);
  const sql = `CASE WHEN ${GOODS_SKU} COLLATE NOCASE IN (SELECT value FROM json_each(?))
    OR ${GOODS_BARCODE} IN (SELECT value FROM json_each(?)) THEN 1
    ELSE (SELECT b.pack_quantity FROM product_barcodes b WHERE b.barcode = ? AND b.product_id = p.id
          AND COALESCE(b.variant_id, v.id) IS v.id) END`;
  return [sql, skus, barcodes, text];
}

/** What a scale has printed on a piece of loose goods, or null for any other code. */
export function readScaleLabel({ db }: Pick<ServiceContext, 'db'>, code: string): EmbeddedReading | null {
  const { price_embedded_barcodes, barcode_prefix } = getSettings(db).pos;
  if (!price_embedded_barcodes) return null;
  return parseEmbeddedBarcode(code, barcode_prefix ? { prefixes: [barcode_prefix] } : {});
}

/**
 * The codes that the goods on a scale's label may have in the shop: what the scale writes as 000123 is 00123 on its screen,
 * and 123 in a spreadsheet. Empty for any other code.
 */
export function scaleItemCodes(ctx: Pick<ServiceContext, 'db'>, code: string): string[] {
  const itemCode = readScaleLabel(ctx, code)?.itemCode ?? '';
  const zeros = itemCode.search(/[^0]/);
  return zeros < 0 ? [] : Array.from({ length: zeros + 1 }, (_, cut) => itemCode.slice(cut));
}

export const GOODS_PRICE = 'COALESCE(NULLIF(v.selling_price, 0), p.selling_price)';
/** Of goods that are in stock, so never of a set. */
export const STOCK_COST = 'COALESCE(NULLIF(v.cost_price, 0), p.cost_price)';
/** Null unless the product is a set with components. */
export const SET_COST = `CASE WHEN p.product_type IN ('bundle', 'composite') THEN ${componentCost('p.id')} END`;
/** Of anything that is sold. */
export const GOODS_COST = `COALESCE(${SET_COST}, ${STOCK_COST})`;

/** For whatever shows or sorts products `p` today. Reports go on naming a category that was deleted. */
export const JOIN_CATEGORY = 'LEFT JOIN categories c ON c.id = p.category_id AND c.deleted_at IS NULL';

/** The name, codes and description of a product `p`. */
export const SEARCHED = 'COALESCE(p.search_text, lower(p.name))';

/** Whether a text occurs in them. It takes a `searchPattern`. */
export const MATCHES_SEARCH = `${SEARCHED} GLOB ?`;

export function searchPattern(text: string): string {
  // Telephones type the apostrophe of O’Brien as a curly one, computers as a straight one.
  return `*${fold(text)
    .replace(/[*?[]/g, '[$&]')
    .replace(/['‘’ʼ]/g, "['‘’ʼ]")}*`;
}

/** Whether a product `p` has what was typed into a list's search. */
export function matchesSearch(text: string): [condition: string, ...params: string[]] {
  const words = searchedWords(text);
  return [words.map(() => MATCHES_SEARCH).join(' AND '), ...words.map(searchPattern)];
}

/** SQL for whether a text is the barcode or SKU of one of the variants of a product `p`. */
export const HAS_VARIANT_CODE = `p.id IN (
  SELECT v.product_id FROM (SELECT ? AS code) typed
  JOIN product_variants v ON v.barcode = typed.code OR v.sku IN (typed.code, upper(typed.code))
  WHERE v.deleted_at IS NULL)`;

/**
 * Widens a search for products `p` to those that a scanned code names: that of a variant, a pack or a scale's label, or a
 * barcode that is stored without its first zeros. They are looked up first, since they are few, and comparing every product
 * with them would slow the search down.
 */
export function orWholeCode(
  ctx: Pick<ServiceContext, 'db'>,
  [condition, ...params]: [condition: string, ...params: string[]],
  code: string,
): [condition: string, ...params: string[]] {
  const codes = JSON.stringify([code, ...sameBarcodes(code), ...scaleItemCodes(ctx, code)]);
  const found = ctx.db
    .prepare<{ id: number }>(
      `SELECT p.id FROM products p WHERE ${HAS_VARIANT_CODE}
       UNION SELECT product_id FROM product_barcodes WHERE barcode IN (SELECT value FROM json_each(?))
       UNION SELECT id FROM products WHERE barcode IN (SELECT value FROM json_each(?))
       UNION SELECT id FROM products WHERE sku IN (SELECT value FROM json_each(?))`,
    )
    .all(code, codes, codes, codes);
  if (found.length === 0) return [condition, ...params];
  const ids = JSON.stringify(found.map(({ id }) => id));
  return [`(${condition} OR p.id IN (SELECT value FROM json_each(?)))`, ...params, ids];
}

/** What one stock unit cost, also of goods that were deleted since: their pieces are still worth it. */
export function stockCost(ctx: ServiceContext, { product_id, variant_id }: NamedGoods): number {
  const row = ctx.db
    .prepare<{ cost: number }>(
      `SELECT ${STOCK_COST} AS cost FROM products p LEFT JOIN product_variants v ON v.id = ? AND v.product_id = p.id
       WHERE p.id = ?`,
    )
    .get(variant_id ?? null, product_id);
  return row?.cost ?? 0;
}
