import { isRoundedBarcode, PRINTED, scannedBarcode } from '../../../../shared/catalogue/barcodes.ts';
import { isSet } from '../../../../shared/catalogue/goods.ts';
import { priceAfterEdit, priceRuleOf, sameRule } from '../../../../shared/catalogue/priceRules.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { taxInInclusive, taxOnExclusive } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid } from '../../../errors.ts';
import { LONGEST_DESCRIPTION, LONGEST_SKU } from '../../../ipc/schemas/parts.ts';
import { assertNoDate, assertNotSpoilt, tidyName } from '../../../platform/importRows.ts';
import type { ProductInput } from '../saveProduct.ts';
import type { NamedRecords } from './namedRecords.ts';
import {
  categoriesIn,
  flagIn,
  isTaxedIn,
  priceIn,
  priceRuleAfter,
  quantityIn,
  rateOfTax,
  readQuantity,
  type SheetNotation,
  type SheetRow,
} from './sheet.ts';

/** The product form's length limits, so that every imported product can be saved there again. */
const LONGEST = {
  name: 200,
  sku: LONGEST_SKU,
  barcode: 80,
  category: 100,
  brand: 120,
  unit: 120,
  description: LONGEST_DESCRIPTION,
  generic_name: 200,
  manufacturer: 200,
};

export function assertCellTexts(row: SheetRow, notation: SheetNotation): void {
  for (const [field, longest] of Object.entries(LONGEST)) {
    const text = (field === 'category' ? categoriesIn(row, notation)[0] : row.get(field)) ?? '';
    if (text.length > longest) throw invalid(msg('errors.validation.field_invalid', { field }));
    assertNotSpoilt(field, text);
  }
  const value = row.get('barcode') ?? '';
  if (isRoundedBarcode(value)) throw invalid(msg('errors.import.lost_digits', { column: 'barcode', value }));
}

/** Refuses several in one cell, which no scanner reads as one. A product that was saved so keeps what it has. */
export function assertOneBarcode(barcode: string, held: string | null | undefined): void {
  const codes = barcode.split(/[\s,;/|]+/).filter(Boolean);
  if (barcode !== held && codes.length > 1 && codes.every((code) => PRINTED.test(code))) {
    throw invalid(msg('errors.import.several_barcodes', { value: barcode }));
  }
}

type Goods = Pick<Tables['products'], 'tax_rate_id'> & { tax_inclusive?: boolean | number | null };
type Reading = {
  notation: SheetNotation;
  named: NamedRecords;
  pieces: number;
  /** The columns that say what an earlier file did. */
  repeated?: ReadonlySet<string>;
  /** Whether the prices of this business include tax, as it says for new goods. */
  taxInNewPrices?: boolean;
};

/**
 * The row's price, with the tax in it or on top as these goods have theirs: those of their sizes and packs go on meaning
 * the same. Goods that have none yet take it as it is.
 */
export function sellingPriceIn(
  row: SheetRow,
  { tax_rate_id, tax_inclusive }: Partial<Goods>,
  { notation, named, pieces }: Reading,
): number | null {
  const price = priceIn(row, 'selling_price', notation, pieces);
  const isTaxed = isTaxedIn(row, 'selling_price', notation) ?? tax_inclusive;
  if (!price || tax_inclusive == null || Boolean(isTaxed) === Boolean(tax_inclusive)) return price;
  const rate = named.rateOf(tax_rate_id);
  return isTaxed ? price - taxInInclusive(price, rate) : price + taxOnExclusive(price, rate);
}

/** The row's cost, without the tax: what a shop pays of it on purchases is set against what it collects. */
export function costIn(
  row: SheetRow,
  { tax_rate_id }: Partial<Goods>,
  { notation, named, pieces }: Reading,
): number | null {
  const cost = priceIn(row, 'cost_price', notation, pieces);
  return cost && isTaxedIn(row, 'cost_price', notation)
    ? cost - taxInInclusive(cost, named.rateOf(tax_rate_id))
    : cost;
}

/** The row without the cost of a set with components, which costs what they do today. */
export function withoutCostOfSet(
  { db }: ServiceContext,
  row: SheetRow,
  { id, product_type = 'standard' }: { id?: number; product_type?: string },
): SheetRow {
  const component = db.prepare('SELECT 1 FROM product_bundle_items WHERE bundle_product_id = ?');
  return isSet({ product_type }) && component.get(id) ? new Map(row).set('cost_price', '') : row;
}

/** Copies the values of a row about packs of so many pieces into the input and returns the changed columns. A blank cell changes nothing. */
export function fillIn(input: ProductInput, row: SheetRow, reading: Reading): string[] {
  const { notation, named, pieces, repeated, taxInNewPrices = false } = reading;
  const stored = { ...input };
  const changes: string[] = [];
  const set = <Field extends keyof ProductInput>(
    column: string,
    field: Field,
    value: ProductInput[Field] | null,
  ) => {
    if (value === null || value === undefined || value === input[field]) return;
    input[field] = value;
    changes.push(column);
  };
  const text = (column: string) => row.get(column) || null;
  const price = (column: string) => priceIn(row, column, notation, pieces);
  const idOf = (column: string, find: (name: string) => number | null, name = text(column)) => {
    try {
      return name ? find(name) : null;
    } catch (failure) {
      // Since that file, a tax rate or a supplier may have got another name, or be gone.
      if (repeated?.has(column)) return null;
      throw failure;
    }
  };

  const name = tidyName(row.get('name') ?? '');
  if (name !== tidyName(input.name)) {
    assertNoDate('name', name);
    set('name', 'name', name || null);
  }
  const barcode = scannedBarcode(row.get('barcode') ?? '');
  assertOneBarcode(barcode, input.barcode);
  set('barcode', 'barcode', barcode || null);
  set('category', 'category_id', idOf('category', named.category, categoriesIn(row, notation)[0] ?? null));
  set('brand', 'brand_id', idOf('brand', named.brand));
  set('unit', 'unit_id', idOf('unit', named.unit));

  const tax = row.get('tax_rate') || (notation.isTaxTicked && row.has('tax_rate') ? 'no' : '');
  const rate = rateOfTax(tax, row.get('selling_price') ?? '', notation);
  set(
    'tax_rate',
    'tax_rate_id',
    idOf(
      'tax_rate',
      (name) => named.taxRate(name, input.tax_rate_id),
      tax && rate !== undefined ? `${rate}%` : tax,
    ),
  );

  const isFirstTax = !named.rateOf(stored.tax_rate_id ?? null) && named.rateOf(input.tax_rate_id ?? null) > 0;
  // Where a business begins to charge tax, customers go on paying what its prices say, if these include it.
  if (isFirstTax && input.tax_inclusive === false)
    input.tax_inclusive = isTaxedIn(row, 'selling_price', notation) ?? taxInNewPrices;

  set('cost_price', 'cost_price', costIn(row, input, reading));
  set('minimum_price', 'minimum_price', price('minimum_price'));
  const before = input.price_rule ?? null;
  const rule = priceRuleAfter(row, input, notation, pieces);
  const typed = sellingPriceIn(row, input, reading);
  if (typed !== null) input.tax_inclusive ??= isTaxedIn(row, 'selling_price', notation);
  const selling = rule ? priceAfterEdit({ ...input, price_rule: rule }, stored) : typed;
  set('selling_price', 'selling_price', selling);
  if (!sameRule(rule, before)) {
    input.price_rule = rule;
    changes.push(rule?.basis ?? 'price_rule');
  }
  set('wholesale_price', 'wholesale_price', price('wholesale_price'));

  const isSame = readQuantity(row.get('reorder_level') ?? '', notation, pieces) === input.reorder_level;
  const reorder = isSame ? null : quantityIn(row, 'reorder_level', notation, pieces);
  if (reorder !== null && reorder < 0) throw invalid(msg('errors.catalog.quantity_cannot_negative'));
  set('reorder_level', 'reorder_level', reorder);
  set('supplier', 'supplier_id', idOf('supplier', named.supplier));
  set('description', 'description', text('description'));
  set('generic_name', 'generic_name', text('generic_name'));
  set('manufacturer', 'manufacturer', text('manufacturer'));
  set('track_stock', 'track_stock', flagIn(row, 'track_stock'));
  set('active', 'is_active', flagIn(row, 'active'));
  return changes;
}

/** The save input that leaves the product unchanged. */
export function productAsInput(product: Tables['products']): ProductInput {
  return {
    name: product.name,
    sku: product.sku,
    barcode: product.barcode,
    description: product.description,
    category_id: product.category_id,
    brand_id: product.brand_id,
    unit_id: product.unit_id,
    product_type: product.product_type as ProductInput['product_type'],
    cost_price: product.cost_price,
    selling_price: product.selling_price,
    wholesale_price: product.wholesale_price,
    minimum_price: product.minimum_price,
    price_rule: priceRuleOf(product),
    prep_minutes: product.prep_minutes,
    tax_rate_id: product.tax_rate_id,
    tax_inclusive: product.tax_inclusive === 1,
    reorder_level: product.reorder_level,
    track_stock: product.track_stock === 1,
    track_batches: product.track_batches === 1,
    track_expiry: product.track_expiry === 1,
    track_serials: product.track_serials === 1,
    warranty_days: product.warranty_days,
    is_restricted: product.is_restricted === 1,
    generic_name: product.generic_name,
    manufacturer: product.manufacturer,
    supplier_id: product.supplier_id,
    image_path: product.image_path,
    is_active: product.is_active === 1,
    allow_price_override: product.allow_price_override === 1,
    loyalty_points: product.loyalty_points,
  };
}
