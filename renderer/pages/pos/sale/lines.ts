import type { CartGoods, CartProduct, ProductListRow } from '../../../../main/services/catalogue/records.ts';
import { goodsName, goodsPrice, isSet } from '../../../../shared/catalogue/goods.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { CartLine } from '../../../../shared/sales/cart.ts';
import { applyOffers } from '../../../../shared/sales/offers.ts';
import type { ModifierChoice } from '../../../features/modifiers/index.ts';

/** How products become cart lines. */

export type SoldVariant = {
  id: number;
  name: string;
  selling_price: number;
  /** A scanned variant comes without it. */
  stock_on_hand?: number;
};

/** What a tap or a scan asks to add. */
export type Item = {
  product: ProductListRow;
  quantity?: number;
  variant?: SoldVariant | null;
  serials?: readonly string[];
  choice?: ModifierChoice;
  /** The scale's label that gave the price. */
  scannedCode?: string;
};

type ProductBasics = Pick<ProductListRow, 'name' | 'selling_price'>;

/** Checkout gets none of the extra fields, and held sales lose them. */
export type SaleLine = CartLine & {
  collection_id?: number | null;
  tax_on_top?: boolean;
  product?: ProductBasics;
  track_serials?: boolean;
  numbered_parts?: string | null;
  has_variants?: boolean;
  /** Whether the cashier may type another price. */
  open_price?: boolean;
  /** The discount that a quote or a lay-by agreed for so many units. */
  agreed?: { quantity: number; discount_amount: number };
  /** A line of a lay-by is as that agreed it. This is what differs at the shelf price of today. */
  today?: Partial<SaleLine>;
};

const LONGEST_NAME = 200;

export function isCombo(product: Pick<ProductListRow, 'component_count' | 'product_type'>): boolean {
  return product.component_count > 0 || isSet(product);
}

/** Selling a combo takes its parts out of stock, so its own level says nothing. */
export function hasOwnStock(
  product: Pick<CartProduct, 'track_stock' | 'component_count' | 'product_type'>,
): boolean {
  return Boolean(product.track_stock) && !isCombo(product);
}

/** Each piece of such a line was added with its number. Those in a set are asked about when it is paid. */
export function hasOwnSerials({ serials, numbered_parts }: SaleLine): boolean {
  return Boolean(serials?.length) && !numbered_parts;
}

export function stockCeiling(line: CartLine, allowNegativeStock: boolean): number | null {
  if (allowNegativeStock || !line.track_stock || line.available == null) return null;
  return Math.max(0, line.available);
}

export function nameAndPrice(product: ProductBasics, variant?: SoldVariant | null) {
  const price = goodsPrice(product, variant);
  return {
    name: goodsName(product, variant).slice(0, LONGEST_NAME),
    unit_price: price,
    base_price: price,
  };
}

function catalogueFields(product: CartProduct, variant: SoldVariant | null | undefined) {
  const { name, selling_price } = product;
  return {
    product: { name, selling_price },
    category_id: product.category_id,
    collection_id: product.collection_id,
    tax_on_top: !product.tax_inclusive,
    track_stock: hasOwnStock(product),
    track_serials: product.track_serials === 1,
    numbered_parts: product.numbered_parts,
    has_variants: product.variant_count > 0,
    open_price: product.allow_price_override === 1,
    available: (variant ?? product).stock_on_hand ?? null,
    unit_abbreviation: product.unit_abbreviation,
    unit_allow_decimal: product.unit_allow_decimal,
  };
}

export function newLine(key: string, item: Item, quantity: number): SaleLine {
  const { product, variant, serials, choice, scannedCode } = item;
  return {
    key,
    product_id: product.id,
    variant_id: variant?.id ?? null,
    batch_id: null,
    sku: product.sku,
    quantity,
    ...nameAndPrice(product, variant),
    ...catalogueFields(product, variant),
    minimum_price: product.minimum_price,
    discount_amount: 0,
    discount_percent: 0,
    tax_rate: product.tax_rate ?? 0,
    tax_inclusive: Boolean(product.tax_inclusive),
    note: choice?.note ?? null,
    ...(serials?.length && { serials: [...serials] }),
    ...(choice?.modifiers.length && { modifiers: [...choice.modifiers] }),
    ...(scannedCode && { scanned_code: scannedCode }),
  };
}

/**
 * A quote that named no variant promised its price for any of them. Of a lay-by only an agreed discount goes on, unless
 * today's offers take off more.
 */
export function withVariant(line: SaleLine, variant: SoldVariant): SaleLine {
  const { name, unit_price } = line;
  const quoted = line.base_price == null && !line.variant_id && !line.today;
  const [begun] = applyOffers([line]);
  return {
    ...begun!,
    ...nameAndPrice(line.product ?? { name, selling_price: unit_price }, variant),
    ...(quoted && { unit_price, base_price: null }),
    variant_id: variant.id,
    available: variant.stock_on_hand ?? null,
    scanned_code: null,
    price_agreed: quoted && line.price_agreed,
    own_price: quoted && line.own_price,
    today: begun!.today && {},
    serials: undefined,
  };
}

/**
 * The line with its goods as the catalogue has them now. Trade work, quotes and scale labels keep their price, and
 * goods have the tax rate of today. Without its category and collection, the till would miss promotions that checkout gives.
 */
export function withCatalogue(line: SaleLine, { product, variants }: CartGoods): SaleLine {
  const variant = variants.find(({ id }) => id === line.variant_id);
  const completed = {
    ...line,
    ...catalogueFields(product, variant),
    ...(line.variant_id && !variant && { available: null }),
  };
  const tax = { tax_rate: product.tax_rate ?? 0, tax_inclusive: Boolean(product.tax_inclusive) };
  if (line.source) {
    return {
      ...completed,
      tax_rate: line.tax_rate ?? tax.tax_rate,
      tax_inclusive: line.tax_inclusive ?? tax.tax_inclusive,
    };
  }
  const taxed = { ...completed, ...tax };
  const price = goodsPrice(product, variant);
  const { minimum_price } = product;
  const today = { unit_price: price, base_price: price, price_agreed: false, agreed: undefined };
  if (line.price_agreed) {
    // An agreed price goes on with its tax in it, or on top, whatever the shop does by now. Without a tax neither was agreed.
    const agreed = { ...taxed, ...(line.tax_rate && { tax_inclusive: line.tax_inclusive }) };
    if (!line.today) return agreed;
    const hasShelfPrice = !line.own_price && !line.scanned_code;
    return {
      ...agreed,
      minimum_price,
      today: hasShelfPrice ? { ...today, tax_inclusive: tax.tax_inclusive } : {},
    };
  }
  return line.base_price == null || line.scanned_code ? taxed : { ...taxed, ...today, minimum_price };
}

export function agreedDiscount({ quantity, discount_amount }: CartLine): SaleLine['agreed'] {
  return discount_amount ? { quantity, discount_amount } : undefined;
}

/** Fewer units than were agreed get their share of the agreed discount. */
export function withQuantity(line: SaleLine, quantity: number): SaleLine {
  const { agreed } = line;
  if (!agreed) return { ...line, quantity };
  // Rounded down, so that checkout still finds the price as agreed.
  const share = Math.floor(tidyQuantity(agreed.discount_amount * Math.min(1, quantity / agreed.quantity)));
  return { ...line, quantity, discount_amount: share };
}

/** A line of a lay-by. What a promotion took off when it began was promised as well. */
export function laidByLine(line: SaleLine): SaleLine {
  const agreed = agreedDiscount(line);
  return { ...line, promotion_id: null, base_price: null, price_agreed: true, today: {}, agreed };
}
