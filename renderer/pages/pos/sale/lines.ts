import type { ProductListRow, ProductOptions } from '../../../../main/services/catalogue/records.ts';
import type { CartLine } from '../../../../shared/sales/cart.ts';
import type { ModifierChoice } from '../../../features/modifiers/index.ts';

/** How products become cart lines. */

export type SoldVariant = {
  id: number;
  name: string;
  selling_price: number | null;
  cost_price: number | null;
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

type ProductBasics = Pick<ProductListRow, 'name' | 'selling_price' | 'cost_price'>;

/** Checkout ignores the two extra fields, and held sales lose them. */
export type SaleLine = CartLine & { collection_id?: number | null; product?: ProductBasics };

const LONGEST_NAME = 200;

export function isCombo(product: Pick<ProductListRow, 'component_count' | 'product_type'>): boolean {
  return product.component_count > 0 || ['bundle', 'composite'].includes(product.product_type);
}

/** Selling a combo takes its parts out of stock, so its own level says nothing. */
export function hasOwnStock(product: ProductListRow): boolean {
  return Boolean(product.track_stock) && !isCombo(product);
}

export function stockCeiling(line: CartLine, allowNegativeStock: boolean): number | null {
  if (allowNegativeStock || !line.track_stock || line.available == null) return null;
  return Math.max(0, line.available);
}

/** A variant without a price or cost of its own has its product's. */
export function nameAndPrice(product: ProductBasics, variant?: SoldVariant | null) {
  const price = variant?.selling_price || product.selling_price;
  return {
    name: (variant ? `${product.name} · ${variant.name}` : product.name).slice(0, LONGEST_NAME),
    unit_price: price,
    base_price: price,
    cost_price: variant?.cost_price || product.cost_price,
  };
}

function catalogueFields(product: ProductListRow, variant: SoldVariant | null | undefined) {
  const { name, selling_price, cost_price } = product;
  return {
    product: { name, selling_price, cost_price },
    category_id: product.category_id,
    collection_id: product.collection_id,
    track_stock: hasOwnStock(product),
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

export function withVariant(line: SaleLine, variant: SoldVariant): SaleLine {
  const { name, unit_price, cost_price = 0 } = line;
  return {
    ...line,
    ...nameAndPrice(line.product ?? { name, selling_price: unit_price, cost_price }, variant),
    variant_id: variant.id,
    available: variant.stock_on_hand ?? null,
    scanned_code: null,
  };
}

/**
 * Completes a line that was held, quoted or billed with what checkout will read from the catalogue. Without its
 * category and collection, the till would miss promotions that checkout gives.
 */
export function withCatalogue(line: SaleLine, { product, variants }: ProductOptions): SaleLine {
  const variant = variants.find(({ id }) => id === line.variant_id);
  return {
    ...line,
    ...catalogueFields(product, variant),
    ...(line.variant_id && !variant && { available: null }),
    tax_rate: line.tax_rate ?? product.tax_rate ?? 0,
    tax_inclusive: line.tax_inclusive ?? Boolean(product.tax_inclusive),
  };
}
