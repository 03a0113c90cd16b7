/*
 * Reads and saves the variants of a product, for the catalogue and for the till. The readers share
 * one column list but keep different rows: the options leave out deleted and inactive variants,
 * while a cart gets both. Saving runs in one transaction that checks the product, settles the SKU
 * and barcode, writes the row, posts a typed cost or an opening stock, marks the product as having
 * variants and leaves an audit record. A new row has to be written before its opening stock, which
 * needs the id.
 */
import { goodsCost, goodsName, IN_CART } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, type RowData, updateRow } from '../../db/rows.ts';
import { asSameAct, isInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { requireVariant } from '../inventory/movements.ts';
import { openStock } from '../inventory/openingStock.ts';
import { stockPlaceId } from '../inventory/places.ts';
import { setSellableStock, setSellableVariantStock } from '../inventory/sellable.ts';
import { postingTypedCost } from '../inventory/typedCost.ts';
import { assertBarcodeFree, isVariantSkuFree } from './codes.ts';
import { readProduct, readProducts, VARIANT_COLUMNS } from './productRows.ts';
import { assertNotUsedUp, recipeLines } from './recipes.ts';
import type { CartGoods, ProductOptions, ProductVariant } from './records.ts';

/**
 * `order` goes into the SQL as text and not as a bound value, so callers may pass only column
 * lists written in the code.
 */
export function listVariants(
  ctx: ServiceContext,
  { product_id }: { product_id: number },
  order = 'v.name',
): ProductVariant[] {
  return ctx.db
    .prepare<ProductVariant>(
      `SELECT ${VARIANT_COLUMNS} FROM product_variants v WHERE v.product_id = ? AND v.deleted_at IS NULL ORDER BY ${order}`,
    )
    .all(product_id);
}

/** The variants and components that the till offers before the product goes into the cart. */
export function productOptions(
  ctx: ServiceContext,
  { product_id, for_sale }: ChannelData<'products.options'>,
): ProductOptions {
  const product = readProduct(ctx, product_id);
  if (!product || product.deleted_at) throw notFound(msg('errors.missing.product'));
  // As they were entered: by name, L would come before S.
  const variants = listVariants(ctx, { product_id }, 'v.created_at, v.id');
  const active = variants.filter((variant) => variant.is_active);
  // The return values are not used: both calls must fill in the stock on the very objects that are
  // returned below. Without `for_sale` that work is skipped.
  if (for_sale) {
    setSellableStock(ctx, [product]);
    setSellableVariantStock(ctx, active);
  }
  return {
    product,
    variants: active,
    components: recipeLines(ctx, product_id).map((line) => ({
      product_id: line.component_product_id,
      name: line.name,
      quantity: line.quantity_in_unit,
      unit: line.unit,
    })),
  };
}

/** The goods of a cart as they are now: what they cost, their tax, and how much of them the till can sell. */
export function cartGoods(ctx: ServiceContext, { product_ids }: ChannelData<'products.inCart'>): CartGoods[] {
  // The ids travel as one JSON array, so the statement stays the same for any number of goods.
  // There is no filter on `deleted_at` or `is_active`: goods already in a cart still find their
  // variant after it is withdrawn.
  const variants = ctx.db
    .prepare<ProductVariant>(
      `SELECT ${VARIANT_COLUMNS} FROM product_variants v WHERE v.product_id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(product_ids));
  const ofProduct = Map.groupBy(setSellableVariantStock(ctx, variants), ({ product_id }) => product_id);
  return setSellableStock(ctx, readProducts(ctx, product_ids)).map((product) => ({
    product: pick(product, IN_CART),
    variants: ofProduct.get(product.id) ?? [],
  }));
}

/** Writes the whole variant: fields that are left out are cleared. */
export function saveVariant(ctx: ServiceContext, input: ChannelData<'products.saveVariant'>): number {
  requireUser(ctx);
  const { id, product_id } = input;
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.catalog.variant_name_required'));
  return ctx.db.transaction(() => {
    const product = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(product_id);
    if (!product) throw notFound(msg('errors.missing.product'));
    if (product.deleted_at) throw notFound(msg('errors.catalog.product_deleted'));
    // An existing variant must belong to this product. A new one is checked with `assertNotUsedUp`
    // only while the product tracks stock and has no variants yet; the flag set at the end of this
    // transaction skips that check for later variants.
    if (id) requireVariant(ctx, id, product_id);
    else if (product.track_stock && !product.has_variants) assertNotUsedUp(ctx, product);
    // A blank SKU counts as none and gets a generated one. The id 0 stands for a variant that has
    // no row yet, so no row is left out of the comparison.
    const sku = input.sku?.trim() || skuFor(ctx, product.sku, name, id ?? 0);
    if (!isVariantSkuFree(ctx, sku, id ?? 0)) {
      throw invalid(msg('errors.catalog.variant_sku_sku_already_exists', { sku }));
    }
    // Omitted prices become 0 and fractions are rounded, so 12.5 is stored as 13. An omitted
    // `is_active` means active; only an explicit false switches the variant off.
    const variant = {
      product_id,
      name,
      sku,
      barcode: input.barcode?.trim() || null,
      attributes_json: input.attributes ? JSON.stringify(input.attributes) : null,
      cost_price: Math.round(input.cost_price ?? 0),
      selling_price: Math.round(input.selling_price ?? 0),
      is_active: input.is_active !== false,
    };
    const stored = id ? findRow(ctx, 'product_variants', id) : null;
    // A barcode that the variant already carries is not checked again, so an edit of other fields
    // can't fail because of it.
    if (variant.barcode && variant.barcode !== stored?.barcode)
      assertBarcodeFree(ctx, variant.barcode, { productId: product_id, variantId: id ?? 0 });
    const goods = { name: goodsName(product, variant) };
    const savedId = id ?? addVariant(ctx, product, variant);
    // The update is handed over as a callback, so `postingTypedCost` has to run it for the edit to
    // be stored. An opening stock sent with an edit is ignored; it counts only for a new variant
    // of a product that tracks stock, and only above 0.
    if (id) {
      postingTypedCost(ctx, { product_id, variant_id: id, ...goods }, () =>
        updateRow(ctx, 'product_variants', id, variant),
      );
    } else if (product.track_stock && input.opening_stock && input.opening_stock > 0) {
      openStock(ctx, {
        product_id,
        variant_id: savedId,
        ...goods,
        warehouse_id: stockPlaceId(ctx, input.opening_warehouse_id),
        quantity: input.opening_stock,
        unit_cost: goodsCost(product, variant),
        is_bought: input.is_bought,
      });
    }
    updateRow(ctx, 'products', product_id, { has_variants: true }, false);
    audit(ctx, id ? 'variant.updated' : 'variant.created', 'product_variant', savedId, null, variant);
    return savedId;
  });
}

/** One variant, whichever computers add it to the product before they hear of each other. */
function addVariant(
  ctx: ServiceContext,
  product: Tables['products'],
  variant: RowData<'product_variants'> & { name: string; barcode: string | null },
): number {
  const insert = () => insertRow(ctx, 'product_variants', variant);
  // The name is lower-cased, so "Red" and "RED" with the same barcode and product give one
  // identity. A different barcode makes it another variant.
  const identity = ['variant', product.uuid, variant.name.toLowerCase(), variant.barcode];
  // Inside an act that is already running, the row is simply inserted as part of it.
  return isInAct(ctx.db) ? insert() : asSameAct(ctx, identity, insert);
}

/**
 * "Large / Red" of SKU-12 is SKU-12-LARGERED. A name without any Latin letter or digit gets a number, and so does "1.5 L" beside
 * "15 L". One that is entered twice gets the same code, and is refused.
 */
function skuFor(ctx: ServiceContext, productSku: string | null, name: string, ownId: number): string {
  const start = productSku ? `${productSku}-` : '';
  const letters = name.toUpperCase().replace(/[^A-Z0-9]+/g, '');
  // Rows with the same name, in either case, don't count as taken. That is why a repeated name
  // keeps its code and meets the check in `saveVariant`, instead of quietly getting a number.
  const ofAnother = ctx.db.prepare(
    'SELECT 1 FROM product_variants WHERE sku = ? AND id <> ? AND name <> ? COLLATE NOCASE',
  );
  // For SKU-12, "15 L" gives SKU-12-15L; "1.5 L" strips to the same letters, finds that taken and
  // becomes SKU-12-15L-2. A name that strips to nothing starts at SKU-12-1 and goes on with
  // SKU-12-2. Without a product SKU the code is just the letters or the number.
  let sku = start + (letters || 1);
  for (let number = 2; ofAnother.get(sku, ownId, name); number++)
    sku = start + (letters && `${letters}-`) + number;
  return sku;
}

/** Whether its code is such a number, which elsewhere may stand for another of the product's variants. */
export const hasNumberedSku = ({ name, sku }: Pick<ProductVariant, 'name' | 'sku'>) =>
  !/[a-z0-9]/i.test(name) && /-\d+$/.test(sku ?? '');
