import { PRINTED, sameBarcodes, scannedBarcode } from '../../../../shared/catalogue/barcodes.ts';
import { isSet } from '../../../../shared/catalogue/goods.ts';
import { type PriceRuleColumns, priceRuleOf } from '../../../../shared/catalogue/priceRules.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { notFound } from '../../../errors.ts';
import { parseJson } from '../../../json.ts';
import { pick } from '../../../pick.ts';
import { isBarcodeFree, isNumberedSku, isSkuFree, isVariantSkuFree } from '../../catalogue/codes.ts';
import { measuredIn } from '../../catalogue/imports/packs.ts';
import { type ProductInput, saveProduct } from '../../catalogue/saveProduct.ts';
import { saveVariant } from '../../catalogue/variants.ts';
import { JOIN_CATEGORY } from '../../inventory/goods.ts';
import { openStock } from '../../inventory/openingStock.ts';
import { stockPlaceId } from '../../inventory/places.ts';
import { sellableStock } from '../../inventory/sellable.ts';
import { stockedComponents } from '../../sales/stock.ts';
import { dayOf, today } from '../../settings/clock.ts';
import { PAGE_SIZE } from '../api/client.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { decodeEntities, entriesOf, normaliseGmt, plainName, textOf } from '../api/values.ts';
import { lastInStep } from '../inStep.ts';
import { FROM_STORE_ONLY } from '../otherComputers.ts';
import type { StoreRun } from '../run.ts';
import { FOUND_SINCE_BACKUP } from '../soldSinceBackup.ts';
import { localCategory } from './categories.ts';
import { sameText } from './mapping.ts';
import { toStorePrice } from './priceTax.ts';

/** The till's products as the store sees them. Writes go through the catalogue's own services. */

/** The selling price is what the store has to ask. */
type Shared = 'id' | 'name' | 'sku' | 'barcode' | 'selling_price' | 'cost_price' | 'updated_at';
/** What every warehouse together can sell: expired goods are not offered. */
type Stocked = { stock: number };

export type LocalVariant = Pick<Tables['product_variants'], Shared> &
  Stocked & { is_active: boolean; attributes: Record<string, string> };

export type LocalProduct = Pick<Tables['products'], Shared | 'uuid' | 'description' | 'tax_inclusive'> &
  Stocked & {
    tax_rate: number | null;
    category: string | null;
    is_active: boolean;
    is_deleted: boolean;
    /** Of a set: whether any of its parts is kept in stock. */
    track_stock: boolean;
    product_type: string;
    is_set: boolean;
    /** Its price follows from its cost, and cannot be set. */
    has_price_rule: boolean;
    variants: LocalVariant[];
  };

export type PulledFields = Partial<
  Pick<
    LocalProduct,
    'name' | 'sku' | 'selling_price' | 'cost_price' | 'description' | 'category' | 'barcode' | 'is_active'
  >
>;

/**
 * How many of a set its parts are enough for, or null where none of them is kept in stock. `heldOf` is how much of a part
 * is promised to others.
 */
export function setsInStock(
  ctx: ServiceContext,
  { id: setId }: { id: number },
  heldOf: (partId: number) => number = () => 0,
): number | null {
  const parts = stockedComponents(ctx, setId, 1);
  if (parts.length === 0) return null;
  const enoughFor = ({ id, quantity, is_ingredient }: (typeof parts)[number]) =>
    ((sellableStock(ctx, id, null, is_ingredient === 1).get(0) ?? 0) - heldOf(id)) / quantity;
  return Math.floor(Math.min(...parts.map(enoughFor)) + 1e-9);
}

/** A deleted product loads as not for sale. */
export function loadLocalProduct(run: StoreRun, id: number): LocalProduct | undefined {
  const { ctx } = run;
  const product = ctx.db
    .prepare<
      Omit<
        LocalProduct,
        'variants' | 'stock' | 'is_active' | 'is_deleted' | 'track_stock' | 'is_set' | 'has_price_rule'
      > &
        PriceRuleColumns & { for_sale: number; deleted: number; tracked: number }
    >(
      `SELECT p.id, p.uuid, p.name, p.sku, p.barcode, p.description, p.selling_price, p.cost_price, p.updated_at,
         p.price_basis, p.price_rule_kind, p.price_rule_value, p.is_active AND p.deleted_at IS NULL AS for_sale, p.deleted_at IS NOT NULL AS deleted, p.track_stock AS tracked,
         p.product_type, p.tax_inclusive, t.rate AS tax_rate, c.name AS category
       FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id ${JOIN_CATEGORY} WHERE p.id = ?`,
    )
    .get(id);
  if (!product) return undefined;
  const levels = sellableStock(ctx, id, null);
  const variants = ctx.db
    .prepare<Tables['product_variants']>(
      'SELECT * FROM product_variants WHERE product_id = ? AND deleted_at IS NULL ORDER BY id',
    )
    .all(id)
    .map((variant) => ({
      ...pick(variant, ['id', 'name', 'sku', 'barcode', 'cost_price', 'updated_at']),
      stock: levels.get(variant.id) ?? 0,
      // The till sells a variant without a price of its own at its product's.
      selling_price: toStorePrice(run, variant.selling_price || product.selling_price, product),
      is_active: variant.is_active === 1,
      attributes: Object.fromEntries(
        Object.entries(parseJson(variant.attributes_json) ?? {}).map(([name, value]) => [
          name,
          String(value),
        ]),
      ),
    }));
  const { for_sale, deleted, tracked, price_basis, price_rule_kind, price_rule_value, ...fields } = product;
  const rule = priceRuleOf({ price_basis, price_rule_kind, price_rule_value });
  const updated_at = [product, ...variants].reduce(
    (latest, row) => (row.updated_at > latest ? row.updated_at : latest),
    '',
  );
  const is_set = isSet(product);
  const sets = is_set ? setsInStock(ctx, product) : null;
  const stock = sets ?? levels.get(0) ?? 0;
  const track_stock = is_set ? sets !== null : tracked === 1;
  const flags = {
    is_active: for_sale === 1,
    is_deleted: deleted === 1,
    track_stock,
    is_set,
    has_price_rule: rule !== null,
  };
  const selling_price = toStorePrice(run, product.selling_price, product);
  return { ...fields, ...flags, selling_price, stock, updated_at, variants };
}

/** How much a size of the store holds, such as "5 kg", of goods that the till keeps by the kilogram or litre as a whole. */
export function amountInSize(
  { db }: ServiceContext,
  productId: number,
  size: string,
): { amount: number; unit: string } | undefined {
  const unit = db
    .prepare<Pick<Tables['units'], 'name' | 'abbreviation'>>(
      `SELECT u.name, u.abbreviation FROM products p JOIN units u ON u.id = p.unit_id
       WHERE p.id = ? AND u.allow_decimal AND NOT p.has_variants`,
    )
    .get(productId);
  const amount = unit ? measuredIn(size, [unit.abbreviation, unit.name]) : 0;
  return amount > 0 ? { amount, unit: unit!.abbreviation || unit!.name } : undefined;
}

/** Every product that is neither deleted nor a service nor a workshop's material, a page of ids at a time. */
export function* allLocalProductIds(ctx: ServiceContext): Generator<number[]> {
  const after = ctx.db.prepare<{ id: number }>(
    `SELECT id FROM products NOT INDEXED
     WHERE id > ? AND deleted_at IS NULL AND product_type <> 'service' AND material_kind IS NULL
     ORDER BY id LIMIT ?`,
  );
  for (let last = 0; ; ) {
    const ids = after.all(last, PAGE_SIZE).map(({ id }) => id);
    if (ids.length === 0) return;
    last = ids.at(-1)!;
    yield ids;
  }
}

export function lastMovementId(ctx: ServiceContext): number {
  return ctx.db.prepare<{ id: number | null }>('SELECT MAX(id) AS id FROM stock_movements').get()!.id ?? 0;
}

/**
 * The products that changed or expired from this moment on, or whose tax rate, batches or warehouse did, or that were counted
 * after a restore, whose stock moved after this movement, or that open orders hold or let go, with the sets that they are in
 * and the parts that they are made of. Deleted ones too.
 */
export function* localChangesSince(
  ctx: ServiceContext,
  moment: string,
  movementId: number,
  held: readonly number[],
): Generator<number[]> {
  const ids = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM products WHERE deleted_at IS NULL AND updated_at >= ?
       UNION ALL SELECT id FROM products WHERE deleted_at IS NOT NULL AND updated_at >= ?
       UNION ALL SELECT id FROM products WHERE deleted_at IS NULL AND updated_at = '${FROM_STORE_ONLY}' AND created_at >= ?
       UNION ALL SELECT product_id FROM product_variants WHERE updated_at >= ?
       UNION ALL SELECT p.id FROM tax_rates t CROSS JOIN products p ON p.tax_rate_id = t.id WHERE t.updated_at >= ?
       UNION ALL SELECT product_id FROM stock_movements WHERE id > ?
       UNION ALL ${FOUND_SINCE_BACKUP}
       UNION ALL SELECT product_id FROM product_batches WHERE updated_at >= ?
       UNION ALL SELECT l.product_id FROM warehouses w CROSS JOIN inventory_levels l ON l.warehouse_id = w.id WHERE w.updated_at >= ?
       UNION ALL SELECT product_id FROM product_batches WHERE expiry_date >= ? AND expiry_date < ?
       UNION ALL SELECT value FROM json_each(?)`,
    )
    .all(
      moment,
      moment,
      moment,
      moment,
      moment,
      movementId,
      moment,
      moment,
      moment,
      dayOf(ctx, moment),
      today(ctx),
      JSON.stringify(held),
    );
  const related = ctx.db
    .prepare<{ id: number }>(
      `SELECT bundle_product_id AS id FROM product_bundle_items
       WHERE component_product_id IN (SELECT value FROM json_each(?1))
       UNION SELECT component_product_id FROM product_bundle_items
       WHERE bundle_product_id IN (SELECT value FROM json_each(?1))`,
    )
    .all(JSON.stringify(ids.map(({ id }) => id)));
  const changed = [...new Set([...ids, ...related].map(({ id }) => id))];
  for (let start = 0; start < changed.length; start += PAGE_SIZE)
    yield changed.slice(start, start + PAGE_SIZE);
}

export type SkuHolder = { product_id: number; variant_id: number | null };

type StoreCodes = Pick<StoreVariation, 'sku' | 'global_unique_id'>;

/**
 * What has the SKU of something in the store, or its barcode: many websites have that for a SKU, others beside it. A product's SKU
 * wins over a variant's. The store's SKUs ignore case, so an exact match is only preferred. A code that a till gave by itself counts
 * only for a product of the same name, also where a variant holds it.
 */
export function productBySku(
  ctx: ServiceContext,
  { sku, global_unique_id }: StoreCodes,
  name: string | undefined,
): SkuHolder | undefined {
  const barcode = scannedBarcode(textOf(global_unique_id));
  for (const code of [textOf(sku), PRINTED.test(barcode) ? barcode : '']) {
    const holder = code ? (productWithSku(ctx, code, name) ?? productWithBarcode(ctx, code)) : undefined;
    if (holder) return holder;
  }
  return undefined;
}

function productWithSku(ctx: ServiceContext, sku: string, name: string | undefined): SkuHolder | undefined {
  const find = (sql: string) =>
    ctx.db.prepare<SkuHolder & { name: string }>(`${sql} AND p.deleted_at IS NULL`).get(sku);
  const holder =
    find('SELECT id AS product_id, NULL AS variant_id, name FROM products p WHERE sku = ?') ??
    find(`SELECT product_id, v.id AS variant_id, p.name FROM product_variants v JOIN products p ON p.id = v.product_id
      WHERE v.sku = ? AND v.deleted_at IS NULL`) ??
    find('SELECT id AS product_id, NULL AS variant_id, name FROM products p WHERE sku = ? COLLATE NOCASE');
  return holder && mayPair({ ...holder, sku }, name) ? holder : undefined;
}

/** Only a barcode of the trade is the same everywhere. That of a pack stands for several pieces. */
function productWithBarcode({ db }: ServiceContext, code: string): SkuHolder | undefined {
  const barcode = scannedBarcode(code);
  if (!PRINTED.test(barcode)) return undefined;
  return db
    .prepare<SkuHolder>(
      `WITH code AS (SELECT value FROM json_each(?))
       SELECT held.product_id, held.variant_id FROM (
         SELECT id AS product_id, NULL AS variant_id, 1 AS place FROM products WHERE barcode IN code
         UNION ALL SELECT product_id, id, 2 FROM product_variants WHERE barcode IN code AND deleted_at IS NULL
         UNION ALL SELECT product_id, variant_id, 3 FROM product_barcodes WHERE barcode IN code AND pack_quantity = 1
       ) held JOIN products p ON p.id = held.product_id
       WHERE p.deleted_at IS NULL AND p.product_type <> 'service' ORDER BY held.place LIMIT 1`,
    )
    .get(JSON.stringify([barcode, ...sameBarcodes(barcode)]));
}

/** Whether a SKU is enough to take the store's product of that name for the till's. */
const mayPair = (product: { sku: string | null; name: string }, storeName: string | undefined) =>
  !isNumberedSku(product.sku) || sameText(textOf(storeName), product.name);

/** The same for one that the store has with the SKU of the till's, or with its barcode for a SKU. */
export const mayPairWith = ({ name }: Pick<LocalProduct, 'name'>, stored: StoreProduct) =>
  mayPair({ sku: textOf(stored.sku), name }, stored.name);

/**
 * The one product of this name that has no partner in the store. A store product with a SKU goes only with one that nobody
 * gave another code.
 */
export function unlinkedProductNamed(run: StoreRun, stored: StoreProduct): Named | null {
  const [first, second] = unlinkedProductsNamed(run, stored);
  return first && !second && mayGoByName(first, stored.sku) ? first : null;
}

type Named = Pick<Tables['products'], 'id' | 'sku' | 'barcode' | 'has_variants'>;

export const unlinkedProductsNamed = ({ ctx, connection }: StoreRun, stored: StoreProduct): Named[] =>
  ctx.db
    .prepare<Named>(
      `SELECT id, sku, barcode, has_variants FROM products p
       WHERE id > 0 AND name = ? COLLATE NOCASE AND deleted_at IS NULL AND product_type <> 'service' AND NOT EXISTS
         (SELECT 1 FROM woo_links WHERE connection_id = ? AND entity = 'product' AND local_id = p.id)`,
    )
    .all(plainName(decodeEntities(textOf(stored.name))), connection.id)
    .filter((product) => !isOtherEdition(product, stored));

const ISBN = /^97[89]\d{10}$/;

/** Each edition of a book has an ISBN of its own, and most have the title of others. */
function isOtherEdition({ barcode }: Pick<Named, 'barcode'>, { sku, global_unique_id }: StoreCodes): boolean {
  const isbns = [sku, global_unique_id].map((code) => scannedBarcode(textOf(code))).filter(isIsbn);
  return isbns.length > 0 && isIsbn(barcode ?? '') && !isbns.includes(barcode!);
}

const isIsbn = (code: string) => ISBN.test(code);

export const mayGoByName = (own: { sku: string | null }, sku: string | null | undefined) =>
  !textOf(sku) || isNumberedSku(own.sku);

/** The words of a size, whatever stands between them. "1,5 L" isn't "15 L", and a minus is part of a lens. */
const wordsOfSize = (text: string) =>
  text
    .toLowerCase()
    .split(/[\s()[\];|–—]+|(?<!\d)[,:/]|[,:/](?!\d)/)
    .filter((word) => word && word !== '-');

/** What a product's name says after another's: " (M)" of "Shirt (M)", or "M" of "Shirt-M". */
const sizeIn = (name: string, length: number) => name.slice(length).replace(/^-/, '');

/** The only one that is this size, such as "5kg" for "5 kg", or else that has its words in another order. */
function onlySize<T>(named: readonly { size: string; goods: T }[], size: string): T | undefined {
  if (wordsOfSize(size).length === 0) return undefined;
  const ordered = (text: string) =>
    wordsOfSize(text)
      .join(' ')
      .replace(/(\d) (?=\p{L})/gu, '$1');
  const sorted = (text: string) => wordsOfSize(text).sort().join(' ');
  for (const form of [ordered, sorted]) {
    const [first, second] = named.filter((one) => form(one.size) === form(size));
    if (first) return second ? undefined : first.goods;
  }
  return undefined;
}

/** The product without a partner in the store that is named after one of its sizes, such as "Shirt - M", by the same rule. */
export function unlinkedProductOfSize(
  { ctx, connection }: StoreRun,
  parent: StoreProduct,
  { attributes, sku }: StoreVariation,
): number | undefined {
  const name = plainName(decodeEntities(textOf(parent.name)));
  const options = entriesOf(attributes).map(({ option }) => decodeEntities(option));
  const begun = ctx.db
    .prepare<{ id: number; sku: string | null; name: string }>(
      `SELECT id, sku, name FROM products p
       WHERE id > 0 AND name COLLATE NOCASE > ?1 AND name COLLATE NOCASE < ?1 || char(1114111)
       AND deleted_at IS NULL AND product_type <> 'service' AND NOT EXISTS
         (SELECT 1 FROM woo_links WHERE connection_id = ?2 AND entity = 'product' AND local_id = p.id)`,
    )
    .all(name, connection.id);
  const named = begun
    .filter((goods) => /^[^\p{L}\p{N}]/u.test(goods.name.slice(name.length)))
    .map((goods) => ({ goods, size: sizeIn(goods.name, name.length) }));
  const found = onlySize(named, options.join(', '));
  return found && mayGoByName(found, sku) ? found.id : undefined;
}

export type VariantHolder = { product_id: number; variant_id: number };

/** The variant that a store product is named after, such as "Shirt - M", by the same rule. */
export function variantNamed(ctx: ServiceContext, { name, sku }: StoreProduct): VariantHolder | undefined {
  const whole = plainName(decodeEntities(textOf(name)));
  const find = ctx.db.prepare<VariantHolder & { sku: string | null; size: string }>(
    `SELECT v.product_id, v.id AS variant_id, p.sku, v.name AS size FROM products p JOIN product_variants v ON v.product_id = p.id
     WHERE p.id > 0 AND p.name = ? COLLATE NOCASE AND p.deleted_at IS NULL AND p.has_variants AND v.deleted_at IS NULL`,
  );
  const found = [...whole.matchAll(/[^\p{L}\p{N}]/gu)].flatMap(({ index }) => {
    const sizes = find.all(whole.slice(0, index)).map((goods) => ({ goods, size: goods.size }));
    return onlySize(sizes, sizeIn(whole, index)) ?? [];
  });
  const [first, second] = found;
  return first && !second && mayGoByName(first, sku) ? first : undefined;
}

/**
 * The deleted product that a store product went with while another computer was connected. One that was made since is
 * another.
 */
export function deletedPartner({ ctx, connection }: StoreRun, stored: StoreProduct): number | null {
  if (!lastInStep(ctx, connection.store_url)) return null;
  const sku = textOf(stored.sku) || onlineSku(stored.id);
  const deleted = ctx.db
    .prepare<{ id: number; name: string }>(
      'SELECT id, name FROM products WHERE sku = ? COLLATE NOCASE AND deleted_at > ?',
    )
    .get(sku, normaliseGmt(stored.date_created_gmt) ?? '');
  return deleted && mayPair({ ...deleted, sku }, stored.name) ? deleted.id : null;
}

const onlineSku = (remoteId: number) => `ONLINE-${remoteId}`;

/** For a store product without a SKU, or whose SKU is another product's number here. */
export function skuFromStore(ctx: ServiceContext, sku: string | null | undefined, remoteId: number): string {
  if (sku && !(isNumberedSku(sku) && !isSkuFree(ctx, sku))) return sku;
  return firstFree(onlineSku(remoteId), (own) => isSkuFree(ctx, own));
}

/** The same for a variation. Its till code may also be a variant's that goes with another variation. */
export function variantSkuFromStore(ctx: ServiceContext, product: LocalProduct, { id, sku }: StoreVariation) {
  const isFree = (code: string) => isVariantSkuFree(ctx, code);
  const given = textOf(sku);
  return given && isFree(given) ? given : firstFree(`${product.sku}-${id}`, isFree);
}

function firstFree(code: string, isFree: (code: string) => boolean): string {
  let free = code;
  for (let attempt = 2; !isFree(free); attempt++) free = `${code}-${attempt}`;
  return free;
}

/** Saves the pulled fields. A save writes the whole product, so everything else is sent back as it is stored. */
export function updateFromStore(
  run: StoreRun,
  id: number,
  { category, ...pulled }: PulledFields,
  from: StoreProduct,
): void {
  const { ctx } = run;
  const stored = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
  if (!stored) throw notFound(msg('errors.missing.product'));
  const price = pulled.selling_price ?? stored.selling_price;
  saveProduct(ctx, {
    ...pick(stored, [
      'id',
      'name',
      'sku',
      'barcode',
      'description',
      'cost_price',
      'selling_price',
      'category_id',
    ]),
    ...pick(stored, [
      'wholesale_price',
      'tax_rate_id',
      'reorder_level',
      'unit_id',
      'brand_id',
      'supplier_id',
    ]),
    ...pick(stored, ['image_path', 'loyalty_points', 'warranty_days', 'generic_name', 'manufacturer']),
    product_type: stored.product_type as ProductInput['product_type'],
    minimum_price: (stored.minimum_price ?? 0) > price ? null : stored.minimum_price,
    tax_inclusive: stored.tax_inclusive === 1,
    track_stock: stored.track_stock === 1,
    track_batches: stored.track_batches === 1,
    track_expiry: stored.track_expiry === 1,
    track_serials: stored.track_serials === 1,
    is_restricted: stored.is_restricted === 1,
    allow_price_override: stored.allow_price_override === 1,
    is_active: stored.is_active === 1,
    ...pulled,
    ...(isOfOtherGoods(ctx, pulled, id) && { barcode: stored.barcode }),
    ...(category !== undefined && { category_id: localCategory(run, category, from) }),
  });
}

/** Whether the till finds something else by the barcode, which keeps it. Refused, no order of the product would come in. */
const isOfOtherGoods = (ctx: ServiceContext, { barcode }: PulledFields, productId?: number) =>
  barcode && !isBarcodeFree(ctx, barcode, { productId });

export function createFromStore(
  run: StoreRun,
  { category, ...pulled }: PulledFields & Pick<ProductInput, 'tax_inclusive' | 'tax_rate_id'>,
  from: StoreProduct,
  stock: { managed: boolean; quantity: number },
  uuid: string | null,
): number {
  const { ctx } = run;
  const barcode = isOfOtherGoods(ctx, pulled) ? null : pulled.barcode;
  const product = { name: 'Untitled product', cost_price: 0, selling_price: 0, ...pulled, barcode };
  const category_id = localCategory(run, category ?? null, from);
  const id = saveProduct(ctx, { ...product, category_id, track_stock: stock.managed }, { uuid });
  if (stock.managed && stock.quantity > 0)
    openStock(ctx, {
      product_id: id,
      name: product.name,
      warehouse_id: stockPlaceId(ctx),
      quantity: stock.quantity,
      unit_cost: product.cost_price,
    });
  if (uuid) leaveToMaker(ctx, id);
  return id;
}

export const productWithUuid = ({ db }: ServiceContext, uuid: string | null) =>
  db
    .prepare<Pick<Tables['products'], 'id' | 'deleted_at'>>(
      'SELECT id, deleted_at FROM products WHERE uuid = ?',
    )
    .get(uuid);

/**
 * The store knows neither what goods cost nor how many there were at first. So what the computer that made them says of them
 * holds, though it arrives later.
 */
function leaveToMaker({ db }: ServiceContext, productId: number): void {
  for (const change of [
    `products SET updated_at = ?1, cost_set_at = '' WHERE id = ?2`,
    `product_variants SET updated_at = ?1, cost_set_at = '' WHERE product_id = ?2`,
    `stock_movements SET updated_at = ?1 WHERE product_id = ?2 AND movement_type = 'opening_stock'`,
  ])
    db.prepare(`UPDATE ${change}`).run(FROM_STORE_ONLY, productId);
}

type VariationFields = Pick<LocalVariant, 'sku' | 'name' | 'selling_price' | 'attributes' | 'is_active'> & {
  opening_stock?: number;
};

/** The store never changes a variant's cost price or barcode. */
export function applyRemoteVariation(
  ctx: ServiceContext,
  product_id: number,
  id: number | null,
  fields: VariationFields,
): number {
  const kept = ctx.db
    .prepare<Pick<LocalVariant, 'cost_price' | 'barcode'>>(
      'SELECT cost_price, barcode FROM product_variants WHERE id = ?',
    )
    .get(id);
  return ctx.db.transaction(() => {
    const savedId = saveVariant(ctx, { ...fields, ...kept, id, product_id });
    if (!id && findRow(ctx, 'products', product_id)?.updated_at === FROM_STORE_ONLY)
      leaveToMaker(ctx, product_id);
    return savedId;
  });
}

/**
 * The store prices each size by itself. Where all of them have come with a price of their own, the one that most have becomes
 * the product's, and these follow it: a new price that somebody gives the product would hold for none of them.
 */
export function sharePriceOfSizes(run: StoreRun, before: LocalProduct, from: StoreProduct): void {
  const { ctx } = run;
  const productId = before.id;
  const product = findRow(ctx, 'products', productId);
  if (!product || product.updated_at === FROM_STORE_ONLY || priceRuleOf(product)) return;
  const sizes = ctx.db
    .prepare<Tables['product_variants']>(
      'SELECT * FROM product_variants WHERE product_id = ? AND deleted_at IS NULL ORDER BY id',
    )
    .all(productId);
  if (sizes.length === 0 || sizes.some(({ selling_price }) => selling_price === 0)) return;
  const isAsBefore = ({ id, selling_price }: Tables['product_variants']) =>
    before.variants.some(
      (size) => size.id === id && size.selling_price === toStorePrice(run, selling_price, before),
    );
  // Prices that were typed here stay as they are, unless the product has none.
  if (product.selling_price > 0 && sizes.every(isAsBefore)) return;
  const isItsOwn = (price: number) => Number(price === product.selling_price);
  const [[selling_price, sharing]] = [...Map.groupBy(sizes, (size) => size.selling_price)].sort(
    ([price, some], [other, others]) => others.length - some.length || isItsOwn(other) - isItsOwn(price),
  ) as [[number, Tables['product_variants'][]]];
  ctx.db.transaction(() => {
    if (product.selling_price !== selling_price) updateFromStore(run, productId, { selling_price }, from);
    for (const { id, attributes_json, is_active, ...size } of sharing)
      applyRemoteVariation(ctx, productId, id, {
        ...pick(size, ['sku', 'name']),
        attributes: (parseJson(attributes_json) ?? {}) as Record<string, string>,
        is_active: is_active === 1,
        selling_price: 0,
      });
  });
}
