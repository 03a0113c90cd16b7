import { isSet } from '../../../shared/catalogue/goods.ts';
import {
  type Priced,
  type PriceRule,
  priceAfterEdit,
  priceRuleColumns,
  priceRuleOf,
  priceRuleProblem,
} from '../../../shared/catalogue/priceRules.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, replaceLines, updateRow } from '../../db/rows.ts';
import { isInAct, nextUuid } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { checkReorder } from '../inventory/movements.ts';
import { isNeverStocked, openStock } from '../inventory/openingStock.ts';
import { stockPlaceId } from '../inventory/places.ts';
import { putStockIntoBatches } from '../inventory/portions.ts';
import { postingTypedCost } from '../inventory/typedCost.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSettings } from '../settings/settings.ts';
import { assertBarcodeFree, assertSkuFree, isNumberedSku, nextSku } from './codes.ts';
import { insertItem } from './lists.ts';
import { assertInNoOption, assertNotUsedUp, replaceRecipe } from './recipes.ts';
import { searchTextOf } from './searchText.ts';

export type ProductInput = ChannelData<'products.save'>;
type Product = Tables['products'];

/**
 * Creates or updates a product. It writes the whole record: fields that an edit leaves out are cleared, except the
 * SKU, preparation time, price rule, extra barcodes, components and custom fields.
 */
export function saveProduct(ctx: ServiceContext, input: ProductInput, known: Known = {}): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    assertLinks(ctx, input);
    return writeProduct(ctx, input, known);
  });
}

/** What tells a new product from others: its name alone, where it has no code, or the uuid that it has elsewhere. */
type Known = { isNamed?: boolean; uuid?: string | null };

/**
 * `saveProduct` for an import, which has looked up every link already and undoes the whole file when a row fails.
 * A savepoint and five look-ups for each row would hold the till up for much longer.
 */
export function writeProduct(ctx: ServiceContext, input: ProductInput, known: Known = {}): number {
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.catalog.product_name_required'));
  const stored = input.id ? storedProduct(ctx, input.id) : null;
  const before = stored && { ...stored, price_rule: priceRuleOf(stored) };
  const product = { ...fieldsOf(ctx, input, stored), ...pricesOf(input, before), name };
  if (product.sku) assertSkuFree(ctx, product.sku, stored?.id);
  // Computers that worked apart may each have given it away. That stops nobody from saving anything else.
  if (product.barcode && product.barcode !== stored?.barcode)
    assertBarcodeFree(ctx, product.barcode, { productId: stored?.id });

  const id = stored ? changeProduct(ctx, stored, product, input) : addProduct(ctx, product, input, known);
  if (input.extra_barcodes) replaceBarcodes(ctx, id, input.extra_barcodes);
  if (input.bundle_items && isSet(product)) {
    replaceRecipe(ctx, id, input.bundle_items);
  }
  if (stored && isSet(product) && !isSet(stored)) assertNotUsedUp(ctx, stored);
  if (stored && product.track_serials && !stored.track_serials && moduleEnabled(ctx.db, 'serials'))
    assertInNoOption(ctx, stored);
  saveValuesForId(ctx, 'products', id, input.custom_fields, { creating: !stored });
  return id;
}

function storedProduct(ctx: ServiceContext, id: number): Product {
  const product = ctx.db.prepare<Product>('SELECT * FROM products WHERE id = ?').get(id);
  if (!product) throw notFound(msg('errors.missing.product'));
  return product;
}

/** For whoever edits a product. The online store also updates those that were deleted here. */
export function assertNotDeleted(ctx: ServiceContext, id: number): void {
  if (storedProduct(ctx, id).deleted_at) throw notFound(msg('errors.catalog.product_deleted'));
}

function assertLinks(ctx: ServiceContext, input: ProductInput): void {
  const stored = input.id ? storedProduct(ctx, input.id) : null;
  assertLink(ctx, 'categories', input.category_id, stored?.category_id, msg('errors.missing.category'));
  assertLink(ctx, 'brands', input.brand_id, stored?.brand_id, msg('errors.missing.brand'));
  assertLink(ctx, 'units', input.unit_id, stored?.unit_id, msg('errors.missing.unit'));
  assertLink(ctx, 'tax_rates', input.tax_rate_id, stored?.tax_rate_id, msg('errors.missing.tax_rate'));
  assertLink(ctx, 'suppliers', input.supplier_id, stored?.supplier_id, msg('errors.missing.supplier'));
}

/** The prices to store. A price rule overrides the typed selling price. */
export function pricesOf(input: ProductInput, before: Priced | null) {
  const price_rule = input.price_rule === undefined ? before?.price_rule : input.price_rule;
  if (price_rule) assertValidRule(price_rule);
  const { cost_price, minimum_price = null, wholesale_price = null } = input;
  const selling_price = priceAfterEdit({ ...input, price_rule }, before);
  assertValidPrices({ cost_price, selling_price, minimum_price });
  const columns = input.price_rule === undefined ? {} : priceRuleColumns(input.price_rule);
  return { cost_price, selling_price, wholesale_price, minimum_price, ...columns };
}

export function assertValidPrices({
  cost_price,
  selling_price,
  minimum_price,
}: Pick<Product, 'cost_price' | 'selling_price' | 'minimum_price'>): void {
  if (selling_price < 0 || cost_price < 0) throw invalid(msg('errors.catalog.prices_cannot_negative'));
  if (Math.max(selling_price, cost_price) > LARGEST_AMOUNT) {
    throw invalid(msg('errors.validation.field_invalid', { field: 'price' }));
  }
  if (minimum_price !== null && minimum_price > selling_price) {
    throw invalid(msg('errors.catalog.minimum_price_cannot_exceed_selling_price'));
  }
}

function assertValidRule(rule: PriceRule): void {
  const problem = priceRuleProblem(rule);
  if (problem === 'margin_too_high') throw invalid(msg('errors.catalog.margin_too_high'));
  if (problem) throw invalid(msg('errors.catalog.prices_cannot_negative'));
}

/** Whether its stock is counted. What isn't has none: a service, a set, and whatever somebody has switched it off for. */
export const countsStock = ({
  product_type = 'standard',
  track_stock,
}: Pick<ProductInput, 'product_type' | 'track_stock'>) =>
  track_stock !== false && product_type !== 'service' && !isSet({ product_type });

function fieldsOf(ctx: ServiceContext, input: ProductInput, stored: Product | null) {
  const type = input.product_type ?? 'standard';
  const sku = input.sku?.trim() || stored?.sku || nextSku(ctx);
  const barcode = input.barcode?.trim() || null;
  const { description = null, generic_name = null, manufacturer = null } = input;
  // Only a new product gets the shop's usual tax, and only where the input says nothing about it.
  const usual = stored ? null : getSettings(ctx.db);
  return {
    sku,
    barcode,
    description,
    category_id: categoryOf(ctx, input) ?? deletedLink(ctx, 'categories', stored?.category_id),
    brand_id: input.brand_id ?? deletedLink(ctx, 'brands', stored?.brand_id),
    unit_id: input.unit_id ?? null,
    supplier_id: input.supplier_id ?? null,
    generic_name,
    manufacturer,
    image_path: input.image_path ?? null,
    product_type: type,
    tax_rate_id: (input.tax_rate_id === undefined ? usual?.default_tax_rate_id : input.tax_rate_id) ?? null,
    tax_inclusive: input.tax_inclusive ?? usual?.tax_inclusive_pricing ?? false,
    reorder_level: input.reorder_level ?? 0,
    track_stock: countsStock(input),
    // Only a batch has an expiry date.
    track_batches: Boolean(input.track_batches || input.track_expiry),
    track_expiry: input.track_expiry ?? false,
    track_serials: input.track_serials ?? type === 'serialized',
    is_restricted: input.is_restricted ?? false,
    allow_price_override: input.allow_price_override ?? false,
    is_active: input.is_active !== false,
    warranty_days: input.warranty_days ?? 0,
    loyalty_points: input.loyalty_points ?? 0,
    ...(input.prep_minutes !== undefined && { prep_minutes: input.prep_minutes || null }),
    search_text: searchTextOf({ name: input.name, sku, barcode, generic_name, manufacturer, description }),
  };
}

function categoryOf(ctx: ServiceContext, { category_id, category_name }: ProductInput): number | null {
  if (category_id) return category_id;
  const name = category_name?.trim();
  return name ? ensureCategory(ctx, name) : null;
}

/** A product's deleted category or brand reads as none, so a save without one keeps it for reports and a restore. */
function deletedLink(
  { db }: ServiceContext,
  table: 'categories' | 'brands',
  storedId: number | null | undefined,
): number | null {
  const deleted = `SELECT id FROM ${table} WHERE id = ? AND deleted_at IS NOT NULL`;
  return (storedId && db.prepare<{ id: number }>(deleted).get(storedId)?.id) || null;
}

/** Finds the category by name, or creates it: one category, whichever computers do so before they hear of each other. */
export function ensureCategory(ctx: ServiceContext, name: string): number {
  const found = ctx.db
    .prepare<{ id: number }>('SELECT id FROM categories WHERE name = ? COLLATE NOCASE AND deleted_at IS NULL')
    .get(name);
  return found?.id ?? insertItem(ctx, 'category', { name, sort_order: 0 });
}

type WrittenProduct = ReturnType<typeof fieldsOf> & ReturnType<typeof pricesOf> & { name: string };

const IS_WITH_PARTNER = `EXISTS (SELECT 1 FROM consignment_lines l JOIN consignments c ON c.id = l.consignment_id
  WHERE l.product_id = ?1 AND c.status = 'open' AND c.deleted_at IS NULL)`;
const IS_HELD = 'EXISTS (SELECT 1 FROM inventory_levels WHERE product_id = ?1 AND quantity <> 0)';
/** Here, with a partner, on the way to another warehouse, or in something that is still being made. */
const IS_STOCKED = `SELECT 1 WHERE ${IS_HELD} OR ${IS_WITH_PARTNER}
  OR EXISTS (SELECT 1 FROM stock_transfers t JOIN stock_transfer_items i ON i.transfer_id = t.id
    WHERE i.product_id = ?1 AND t.status = 'dispatched' AND t.deleted_at IS NULL)
  OR EXISTS (SELECT 1 FROM stock_issues s JOIN stock_issue_items i ON i.issue_id = s.id
    WHERE i.product_id = ?1 AND s.status = 'issued' AND s.deleted_at IS NULL)
  OR EXISTS (SELECT 1 FROM production_batches b JOIN batch_materials m ON m.batch_id = b.id
    WHERE m.product_id = ?1 AND m.issued_qty > m.returned_qty AND b.status NOT IN ('completed', 'cancelled'))
  OR EXISTS (SELECT 1 FROM atelier_orders o JOIN atelier_order_materials m ON m.order_id = o.id
    WHERE m.product_id = ?1 AND o.status = 'open')`;

type CountedAs = { counted: boolean; unit_id: number | null };

/**
 * Stock that is no longer counted would leave the stock list while its value stays in the ledger, and goods that are
 * counted in boxes from now on would be as many boxes as they were pieces.
 */
export function assertStockStaysTrue(
  ctx: ServiceContext,
  stored: CountedAs & Pick<Product, 'id' | 'name'>,
  product: CountedAs,
): void {
  const uncounted = stored.counted && !product.counted;
  const { unit_id } = product;
  if (!uncounted && (!unit_id || unit_id === stored.unit_id)) return;
  if (!ctx.db.prepare(IS_STOCKED).get(stored.id)) return;
  const { name } = stored;
  if (uncounted) throw invalid(msg('errors.catalog.still_in_stock', { name }));
  const unit = ctx.db
    .prepare<{ name: string }>(
      `SELECT u.name FROM product_units pu JOIN units u ON u.id = pu.unit_id
       WHERE pu.product_id = ? AND pu.unit_id = ? AND pu.factor <> 1`,
    )
    .get(stored.id, unit_id);
  if (unit) throw invalid(msg('errors.catalog.stock_in_other_unit', { name, unit: unit.name }));
}

function changeProduct(
  ctx: ServiceContext,
  stored: Product,
  product: WrittenProduct,
  input: ProductInput,
): number {
  const { id } = stored;
  const counted = stored.track_stock === 1;
  assertStockStaysTrue(ctx, { ...stored, counted }, { ...product, counted: product.track_stock });
  postingTypedCost(ctx, { product_id: id, name: product.name }, () =>
    updateRow(ctx, 'products', id, product),
  );
  if (product.track_batches && !stored.track_batches) putStockIntoBatches(ctx, id);
  const isFirst = input.opening_stock && isNeverStocked(ctx, id, input.opening_warehouse_id);
  if (!counted || isFirst) openProductStock(ctx, id, product, input);
  const auditChange = (action: string, columns: readonly ('name' | 'selling_price' | 'cost_price')[]) =>
    audit(ctx, action, 'product', id, pick(stored, columns), pick(product, columns));
  auditChange('product.updated', ['name', 'selling_price', 'cost_price']);
  if (product.selling_price !== stored.selling_price) auditChange('product.price_changed', ['selling_price']);
  if (product.reorder_level !== stored.reorder_level || Number(product.track_stock) !== stored.track_stock) {
    checkReorder(ctx, id);
  }
  return id;
}

/** One product, whichever computers add it before they hear of each other. A short code may stand for another one there. */
function addProduct(
  ctx: ServiceContext,
  product: WrittenProduct,
  input: ProductInput,
  { isNamed, uuid }: Known,
): number {
  const code = product.barcode || (isNumberedSku(product.sku) ? '' : product.sku);
  const { name, product_type, track_stock } = product;
  const isKnown = (code || isNamed) && !uuid && !isInAct(ctx.db);
  const identity = ['product', name.toLowerCase(), code.toLowerCase(), product_type, String(track_stock)];
  const own = isKnown ? nextUuid(ctx.db, 'products', identity) : (uuid ?? undefined);
  const id = insertRow(ctx, 'products', { ...product, uuid: own });
  audit(ctx, 'product.created', 'product', id, null, pick(product, ['name', 'sku', 'selling_price']));
  openProductStock(ctx, id, product, input);
  return id;
}

/** When its stock begins to be counted. */
function openProductStock(
  ctx: ServiceContext,
  product_id: number,
  { name, track_stock, cost_price }: WrittenProduct,
  { opening_stock, opening_warehouse_id, is_bought }: ProductInput,
): void {
  if (!track_stock || !opening_stock || opening_stock < 0) return;
  const warehouse_id = stockPlaceId(ctx, opening_warehouse_id);
  const goods = { product_id, name, warehouse_id, is_bought };
  openStock(ctx, { ...goods, quantity: opening_stock, unit_cost: cost_price });
}

/** Leaves the barcodes of variants alone. */
function replaceBarcodes(
  ctx: ServiceContext,
  id: number,
  barcodes: NonNullable<ProductInput['extra_barcodes']>,
): void {
  const add = ctx.db.prepare(
    'INSERT OR IGNORE INTO product_barcodes (product_id, barcode, pack_quantity) VALUES (?, ?, ?)',
  );
  replaceLines(ctx, 'product_barcodes', id, () => {
    ctx.db.prepare('DELETE FROM product_barcodes WHERE product_id = ? AND variant_id IS NULL').run(id);
    for (const { barcode, pack_quantity = 1 } of barcodes)
      if (barcode.trim()) add.run(id, barcode.trim(), pack_quantity);
  });
}

/** Sold once, in stock, or still to be made, handed over or settled. */
const IS_IN_USE = `SELECT 1 WHERE EXISTS (SELECT 1 FROM sale_items WHERE product_id = ?1)
  OR ${IS_HELD} OR ${IS_WITH_PARTNER}
  OR EXISTS (SELECT 1 FROM preorders WHERE product_id = ?1 AND status IN ('waiting', 'ready') AND deleted_at IS NULL)
  OR EXISTS (SELECT 1 FROM production_batches
    WHERE product_id = ?1 AND status NOT IN ('completed', 'cancelled') AND deleted_at IS NULL)`;

/** A product that is in use is deactivated instead of deleted. */
export function deleteProduct(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    storedProduct(ctx, id);
    if (ctx.db.prepare(IS_IN_USE).get(id)) {
      updateRow(ctx, 'products', id, { is_active: false });
      audit(ctx, 'product.deactivated', 'product', id);
    } else {
      updateRow(ctx, 'products', id, { deleted_at: now(), is_active: false });
      audit(ctx, 'product.deleted', 'product', id);
    }
  });
}
