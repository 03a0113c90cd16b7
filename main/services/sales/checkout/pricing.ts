import { goodsName, goodsPrice } from '../../../../shared/catalogue/goods.ts';
import type { LineModifier } from '../../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity, type UnitFields } from '../../../../shared/quantity.ts';
import type { CartLine } from '../../../../shared/sales/cart.ts';
import { validateLinePrice, validateQuantity } from '../../../../shared/sales/lineProblems.ts';
import { isServiceSku } from '../../../../shared/tradeWork/serviceSkus.ts';
import type { TradeSource, TradeWorkKind } from '../../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, invalid, notFound } from '../../../errors.ts';
import { findByBarcode } from '../../catalogue/lookups.ts';
import { ingredientCost } from '../../catalogue/modifiers/ingredients.ts';
import { resolveModifiers } from '../../catalogue/modifiers/lineModifiers.ts';
import { NUMBERED_PARTS } from '../../catalogue/productRows.ts';
import { memberPrice } from '../../customers/groupPrices.ts';
import { batchFor } from '../../inventory/batches.ts';
import { costOf, isRestricted } from '../../inventory/goods.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { assertCarried } from '../../settings/outlets.ts';
import { type GivenEarlier, quotedName, type UsedPromise, usePromise } from './promised.ts';
import type { CheckoutRequest } from './request.ts';

const PRODUCT_COLUMNS = [
  'id',
  'name',
  'sku',
  'product_type',
  'category_id',
  'collection_id',
  'selling_price',
  'cost_price',
  'minimum_price',
  'tax_inclusive',
  'allow_price_override',
  'is_active',
  'is_restricted',
  'track_stock',
  'track_batches',
  'track_expiry',
  'track_serials',
  'loyalty_points',
] as const;

type Product = Pick<Tables['products'], (typeof PRODUCT_COLUMNS)[number]> &
  UnitFields & { tax_rate: number | null; numbered_parts: string | null };

/** A cart line as the catalogue confirms it. */
export type SaleLine = {
  key: string;
  product: Product;
  product_id: number;
  variant_id: number | null;
  batch_id: number | null;
  category_id: number | null;
  collection_id: number | null;
  name: string;
  sku: string | null;
  quantity: number;
  /** Without the modifiers. */
  unit_price: number;
  /** With the ingredients of the modifiers. */
  cost_price: number;
  /** What the line costs in all, where that is no multiple of its quantity. */
  line_cost: number | null;
  modifiers: LineModifier[];
  tax_rate: number;
  tax_inclusive: boolean;
  tax_on_top: boolean;
  discount_amount: number;
  discount_percent: number;
  discount_reason: string | null;
  is_comp: boolean;
  promotion_id: number | null;
  offers?: readonly number[];
  left_at?: string;
  /** Set where a lay-by or trade work promised the discount or price. */
  given_earlier: Partial<GivenEarlier> | null;
  note: string | null;
  /** In the order of `numberedGoods`. */
  serials: readonly string[];
  source: TradeSource | null;
  staff_user_id: number | null;
  minimum_price: number | null;
  price_agreed: boolean;
  /** What anybody else pays, where this line costs less. */
  shelf_price: number | null;
  /** Whether that is what all of the customer's group pay. */
  is_group_price: boolean;
  /** A line of a lay-by is as that agreed it. This is what differs for the same customer without one. */
  today?: Partial<SaleLine>;
};

/**
 * `base` is this customer's price for this variant and batch; `shelf` is what anybody pays. A batch may have a price of
 * its own, but costs the average, at which Inventory holds all batches.
 */
type CatalogueEntry = {
  name: string;
  sku: string | null;
  base: number;
  shelf: number;
  batch: number | null;
  cost: number;
};

/** Work that sells a catalogue product at the price that it was written up at, with the rights that this took. */
const PRICED_WORK: ReadonlySet<TradeWorkKind | undefined> = new Set([
  'restaurant_order',
  'appointment',
  'gym_membership',
  'preorder',
] as const);

/** Reads the line's product again, and checks its price, quantity and discount, the rules before the rights. */
export function priceLine(request: CheckoutRequest, sent: CartLine): SaleLine {
  const { ctx } = request;
  const fromTable = sent.source?.kind === 'restaurant_order';
  const promise: UsedPromise | null = sent.source ? { terms: 'price' } : usePromise(sent, request.promised);
  const product = productToSell(ctx, sent, promise);
  assertPrescribedIfRestricted(ctx, product, sent);
  const prices = catalogueEntry(request, product, sent);

  // A table's options were checked and priced when they were ordered, and come from its fresh bill. By now one may be
  // sold out or dearer, and the guests must still be able to pay what the bill says.
  const chosen = sent.modifiers ?? [];
  const enforce = moduleEnabled(ctx.db, 'restaurant');
  const modifiers = fromTable ? [...chosen] : resolveModifiers(ctx, product, chosen, { enforce });

  // A guest's share of a dear dish needs more decimals than stock has, or the bills would not add up to the dish.
  const share = fromTable && sent.share;
  const line: SaleLine = {
    key: sent.key,
    product,
    product_id: product.id,
    variant_id: sent.variant_id ?? null,
    batch_id: sent.batch_id ?? null,
    category_id: product.category_id,
    collection_id: product.collection_id,
    // Otherwise a receipt could name goods that were never sold. Trade work and quotes bring their own names.
    name: (sent.source && sent.name) || quotedName(sent, request.promised) || prices.name,
    sku: prices.sku,
    quantity: share ? sent.quantity : tidyQuantity(sent.quantity),
    unit_price: roundMoney(sent.unit_price),
    cost_price: (costOfWork(sent, product) ?? prices.cost) + ingredientCost(ctx, modifiers),
    line_cost: sent.line_cost ?? null,
    modifiers,
    tax_rate: sent.tax_rate ?? product.tax_rate ?? 0,
    tax_inclusive: sent.tax_inclusive ?? product.tax_inclusive === 1,
    tax_on_top: product.tax_inclusive === 0,
    ...handDiscount(sent),
    is_comp: sent.is_comp ?? false,
    promotion_id: null,
    offers: sent.offers,
    left_at: sent.left_at ?? (promise ? request.promised.keptSince : undefined),
    given_earlier: sent.source ? { approved_by: sent.approved_by ?? null } : (promise?.given ?? null),
    note: sent.note ?? null,
    serials: sent.serials ?? [],
    source: sent.source ?? null,
    staff_user_id: sent.staff_user_id ?? null,
    minimum_price: sent.source ? (sent.minimum_price ?? null) : product.minimum_price,
    price_agreed: promise !== null && promise.terms !== 'goods',
    shelf_price: null,
    is_group_price:
      promise?.given?.is_group_price ??
      (!sent.source && sent.unit_price === prices.base && prices.base !== (prices.batch ?? prices.shelf)),
  };

  // Before any right counts: nobody has chosen this price, it only was that of the shelf a moment ago.
  const fromShelf = sent.base_price != null && !sent.scanned_code && !sent.source;
  if (fromShelf && (line.unit_price !== prices.base || changesTax(line))) refuseIfShown(request);
  const ownPrice = changesPrice(line, prices) && !confirmedByScaleLabel(ctx, line, sent.scanned_code);
  assertValidPrice(line, ownPrice && !line.price_agreed);
  if (!fromTable) assertWholeUnits(line);
  // Agreed by whoever wrote up the work or began the lay-by. The product's price may have changed since.
  const settled =
    promise?.terms === 'tested_price' ||
    PRICED_WORK.has(sent.source?.kind) ||
    (sent.source && isServiceSku(product.sku));
  if ((ownPrice && !settled && lowersPrice(line, prices)) || changesTax(line)) {
    request.requireRight('sale.price_override', 'Changing item prices');
  }
  if (!settled && (line.discount_amount > 0 || line.discount_percent > 0)) {
    request.requireRight('sale.discount', 'Applying discounts');
  }
  if (line.is_comp && !line.discount_reason) {
    throw invalid(msg('errors.sales.say_why_line_name_being_given', { line_name: line.name }));
  }
  // Work is sold through products that have no price of their own.
  const shelf = line.source
    ? (sent.list_price ?? 0)
    : (line.given_earlier?.list_price ?? prices.batch ?? prices.shelf);
  return {
    ...line,
    shelf_price: line.unit_price < shelf ? shelf : null,
    today: sent.laid_by ? todaysTerms(line, sent, prices) : undefined,
  };
}

/** What the customer would pay for the goods without the lay-by. A price that was typed or weighed stays. */
function todaysTerms(
  line: SaleLine,
  sent: CartLine,
  { base, batch, shelf }: CatalogueEntry,
): Partial<SaleLine> {
  if (sent.own_price || sent.scanned_code) return {};
  const anybody = batch ?? shelf;
  return {
    unit_price: base,
    tax_inclusive: line.product.tax_inclusive === 1,
    price_agreed: false,
    given_earlier: null,
    shelf_price: base < anybody ? anybody : null,
    is_group_price: base !== anybody,
  };
}

/** For prices that are not, or no longer, what the till shows. It then asks for them again and shows the new total. */
export function refuseIfShown({ input }: CheckoutRequest): void {
  if (input.shown_total === undefined) return;
  throw new AppError('prices_changed', msg('pos.till.checkout.check_again'), {}, 409);
}

/** What the fresh bill names: the material of a garment made to order, a repair's part, or nothing for a fee. */
function costOfWork({ source, cost_price }: CartLine, { product_type }: Product): number | undefined {
  return source && product_type === 'service' ? cost_price : undefined;
}

const SELECT_PRODUCT = `
  SELECT ${PRODUCT_COLUMNS.map((column) => `p.${column}`).join(', ')}, p.deleted_at, t.rate AS tax_rate,
    u.allow_decimal AS unit_allow_decimal, u.abbreviation AS unit_abbreviation, ${NUMBERED_PARTS} AS numbered_parts
  FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id LEFT JOIN units u ON u.id = p.unit_id
  WHERE p.id = ?`;

/** What was promised can be sold although it is deleted, off sale or not carried here any more. */
function productToSell(ctx: ServiceContext, sent: CartLine, promise: UsedPromise | null): Product {
  const product = ctx.db
    .prepare<Product & { deleted_at: string | null }>(SELECT_PRODUCT)
    .get(sent.product_id);
  if (!product || (product.deleted_at && !promise))
    throw notFound(msg('errors.missing.product_line_raw_name', { raw_name: sent.name }));
  if (promise) return product;
  assertCarried(ctx, product.id);
  if (!product.is_active)
    throw invalid(msg('errors.sales.p_name_not_available_sale', { p_name: product.name }));
  return product;
}

function assertPrescribedIfRestricted(ctx: ServiceContext, product: Product, sent: CartLine): void {
  if (sent.source?.kind === 'dispense' || !moduleEnabled(ctx.db, 'pharmacy')) return;
  if (isRestricted(ctx, product)) {
    throw invalid(msg('errors.pharmacy.restricted_needs_prescription', { name: product.name }));
  }
}

function catalogueEntry(
  { ctx, registered, warehouseId }: CheckoutRequest,
  product: Product,
  { variant_id = null, batch_id }: CartLine,
): CatalogueEntry {
  let sku = product.sku;
  let shelf = product.selling_price;
  let cost = costOf(ctx, product);
  let name = product.name;
  let batchPrice: number | null = null;
  if (variant_id) {
    // A deleted one may have been promised, and is offered nowhere else.
    const variant = ctx.db
      .prepare<Tables['product_variants']>('SELECT * FROM product_variants WHERE id = ?')
      .get(variant_id);
    if (variant?.product_id !== product.id) throw notFound(msg('errors.missing.product_variant'));
    shelf = goodsPrice(product, variant);
    cost = costOf(ctx, product, variant);
    sku = variant.sku || sku;
    name = goodsName(product, variant);
  }
  let base = memberPrice(ctx, { product, selling_price: shelf }, registered?.customer_group_id);
  if (batch_id) {
    const batch = batchFor(ctx, batch_id, { product_id: product.id, warehouse_id: warehouseId });
    if (batch.deleted_at || batch.variant_id !== variant_id) throw notFound(msg('errors.missing.batch'));
    batchPrice = batch.selling_price || null;
    base = batchPrice ?? base;
  }
  return { name, sku, base, cost, batch: batchPrice, shelf };
}

/** What the till worked out for a promotion is dropped: promotions are applied again afterwards. */
function handDiscount(sent: CartLine) {
  if (sent.promotion_id) return { discount_amount: 0, discount_percent: 0, discount_reason: null };
  return {
    discount_amount: Math.max(roundMoney(sent.discount_amount ?? 0), 0),
    discount_percent: sent.is_comp ? 100 : Math.max(sent.discount_percent ?? 0, 0),
    discount_reason: sent.discount_reason?.trim() || null,
  };
}

function assertValidPrice({ name, quantity, unit_price, minimum_price }: SaleLine, ownPrice: boolean): void {
  const err = validateLinePrice({ quantity, unit_price, minimum_price: ownPrice ? minimum_price : null });
  if (err) throw invalid(msg('errors.sales.line_name_err', { line_name: name, err }));
}

function assertWholeUnits({ name, quantity, product }: SaleLine): void {
  const fraction = validateQuantity(quantity, product);
  if (fraction) throw invalid(msg('errors.sales.line_name_fraction', { line_name: name, fraction }));
}

function changesPrice({ unit_price }: SaleLine, { base, shelf }: CatalogueEntry): boolean {
  return unit_price !== base && unit_price !== shelf;
}

/** A product that allows price changes may be sold for more, never for less. */
function lowersPrice({ unit_price, product }: SaleLine, { base }: CatalogueEntry): boolean {
  return !product.allow_price_override || unit_price < base;
}

/** Another tax changes what the customer pays, as another price does. Trade work and agreed prices bring their own. */
function changesTax({ source, tax_rate, tax_inclusive, product, given_earlier }: SaleLine): boolean {
  if (source) return false;
  if (tax_rate !== (product.tax_rate ?? 0)) return true;
  const isUsual = tax_inclusive === (product.tax_inclusive === 1);
  return tax_rate > 0 && !isUsual && tax_inclusive !== given_earlier?.tax_inclusive;
}

/**
 * A scale prints the price into the barcode, so reading the label again confirms it. Only for goods that are weighed or
 * whose price may change at the till: any six-digit code makes a label, and anybody can print one.
 */
function confirmedByScaleLabel(
  ctx: ServiceContext,
  line: SaleLine,
  code: string | null | undefined,
): boolean {
  const { product } = line;
  if (!product.allow_price_override && !product.unit_allow_decimal) return false;
  const label = code ? findByBarcode(ctx, { barcode: code, for_sale: true }) : null;
  return (
    label?.scale?.kind === 'price' &&
    label.product.id === line.product_id &&
    label.product.selling_price === line.unit_price
  );
}
