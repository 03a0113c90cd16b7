/*
 * Describes the input of the calls for products, variants, imports, price lists, categories,
 * brands and units. Field pieces defined first are reused below: some are schemas, others plain
 * objects of fields that are spread into several entries. Product forms and filters are built by
 * functions that the map refers to directly, while the spreadsheet imports share one set of fields
 * and add their own. Limits on length and sign are set here, and the meaning of imported cells is
 * left to the services.
 */
import { z } from 'zod';

import {
  barcode,
  customFieldValues,
  empty,
  id,
  isBought,
  LONGEST_DESCRIPTION,
  LONGEST_SKU,
  money,
  optionalId,
  page,
  priceRuleFields,
  quantity,
  shortText,
} from './parts.ts';

/**
 * Not trimmed: spaces at the ends are kept and count towards the limit. Null and a missing value
 * pass.
 */
const optionalText = (longest: number) => z.string().max(longest).nullish();
/**
 * Plain fields rather than a schema, so that categories and units can spread them beside their
 * own. A limit changed here changes for brands as well. The id may be left out, as for an entry
 * that has none yet.
 */
const listItem = {
  id: id.optional(),
  // The service refuses a blank name, with a message that names the list.
  name: z.string().max(120),
  color: optionalText(30),
  sort_order: z.int().optional(),
};

/**
 * Trimmed first, then measured against LONGEST_SKU, so a pasted code with spaces around it isn't
 * refused for them.
 */
const code = z.string().trim().max(LONGEST_SKU).nullish();
const flag = z.boolean().optional();
/**
 * Money alone lets a negative amount through, so the lower limit is added here for the prices of
 * products and variants. A price of 0 passes.
 */
const price = money.min(0);

/**
 * A margin is a share of the selling price, so the price is the cost divided by 1 minus the
 * margin: a cost of 60 at 50% gives 120, and 100% would divide by zero. Here 99.5 passes and 100
 * fails, with the error put on the value field. A percentage on another basis may go over 100 as
 * far as this check goes.
 */
const priceRule = priceRuleFields.refine(
  (rule) => rule.basis !== 'margin' || rule.kind !== 'percent' || rule.value < 100,
  {
    message: 'A margin must be under 100%.',
    path: ['value'],
  },
);

/**
 * Name, cost price and selling price must be present, while most other fields may be missing. For
 * the reorder level and the opening stock, 0 is allowed by name, whatever the lower limit of
 * quantity. An extra barcode must have at least one character, and its pack quantity may be left
 * out, but each bundle item has to state its quantity. Warranty ends at 3650 days, ten years of
 * 365, and preparation at 1440 minutes, one day.
 */
const productInput = () =>
  z.object({
    id: optionalId,
    name: shortText,
    sku: code,
    barcode: barcode.nullish(),
    description: z.string().trim().max(LONGEST_DESCRIPTION).nullish(),
    category_id: optionalId,
    category_name: optionalText(100),
    brand_id: optionalId,
    unit_id: optionalId,
    product_type: z.enum(['standard', 'service', 'bundle', 'composite', 'serialized']).optional(),
    cost_price: price,
    selling_price: price,
    price_rule: priceRule.nullish(),
    wholesale_price: price.nullish(),
    minimum_price: price.nullish(),
    tax_rate_id: optionalId,
    tax_inclusive: flag,
    reorder_level: quantity.or(z.literal(0)).optional(),
    track_stock: flag,
    track_batches: flag,
    track_serials: flag,
    warranty_days: z.int().min(0).max(3650).optional(),
    prep_minutes: z.int().min(0).max(1440).nullish(),
    track_expiry: flag,
    is_restricted: flag,
    generic_name: optionalText(200),
    manufacturer: optionalText(200),
    supplier_id: optionalId,
    image_path: optionalText(500),
    is_active: flag,
    allow_price_override: flag,
    loyalty_points: z.int().min(0).optional(),
    opening_stock: quantity.or(z.literal(0)).nullish(),
    opening_warehouse_id: optionalId,
    is_bought: isBought,
    extra_barcodes: z
      .array(z.object({ barcode: barcode.min(1), pack_quantity: quantity.optional() }))
      .optional(),
    bundle_items: z.array(z.object({ component_product_id: id, quantity, unit_id: optionalId })).optional(),
    custom_fields: customFieldValues.optional(),
  });

/**
 * Serves both products.list and products.priceListCsv, so a filter added here is accepted by the
 * two alike. At most 1000 ids fit in one call.
 */
const productFilter = () =>
  page.extend({
    ids: z.array(id).max(1000).optional(),
    status: z.enum(['active', 'inactive', 'all']).optional(),
    categoryId: optionalId,
    lowStock: flag,
    gap: z.enum(['price_below_cost', 'no_cost_price', 'missing_barcode']).optional(),
  });

/**
 * Null needs its own test because typeof null is 'object'. Texts, numbers and booleans pass; a
 * Date, an array or a nested object doesn't. One such cell fails the whole list of rows: { price:
 * 12, note: null } is fine, { price: { value: 12 } } is not.
 */
const isPlainCell = (cell: unknown) => cell === null || typeof cell !== 'object';

/** Rows of a spreadsheet, each cell by its heading. The services read every cell as a text. */
const sheetRows = z.array(
  z.custom<Readonly<Record<string, unknown>>>(
    (row) => typeof row === 'object' && row !== null && Object.values(row).every(isPlainCell),
  ),
);
/**
 * Spread into products.importBulk and products.importPrices, which add their own fields. Rows are
 * required, though the list may be empty. Switches declared as nullish accept null as well as a
 * missing value, but preview and keep_changes refuse null, so code that reads them meets true,
 * false or undefined.
 */
const fileImport = {
  rows: sheetRows,
  sample: sheetRows.optional(),
  preview: flag,
  check: z.string().max(40).nullish(),
  expected_rows: z.int().min(0).optional(),
  of_supplier: z.boolean().nullish(),
  cost_of_pack: z.boolean().nullish(),
  price_of_pack: z.boolean().nullish(),
  quantity_of_pack: z.boolean().nullish(),
  set_back: z.boolean().nullish(),
  columns: z.record(z.string().max(40), z.string().max(500)).nullish(),
  with_tax: z.boolean().nullish(),
  notes: z.array(z.string()).optional(),
  /** Whether what was changed or deleted here since the last import or export stays so, where the file says the same as then. */
  keep_changes: z.boolean().optional(),
};

/**
 * Entries such as products.save hand over the builder function itself, and the others wrap their
 * schema in a function, so each value is called in the same way. A barcode lookup takes any text
 * of up to 200 characters instead of the barcode schema used for saving, so an odd scan can end as
 * a search without a result and not as a refused call.
 */
export const catalogueSchemas = {
  'products.search': () =>
    z.object({
      q: z.string().max(200).optional(),
      limit: z.int().min(1).optional(),
      categoryId: optionalId,
      brandId: optionalId,
      for_sale: flag,
      goods_only: flag,
    }),
  'products.list': productFilter,
  'products.get': () => z.object({ id }),
  'products.save': productInput,
  'products.delete': () => z.object({ id }),
  'products.byBarcode': () => z.object({ barcode: z.string().max(200), for_sale: flag }),
  'products.options': () => z.object({ product_id: id, for_sale: flag }),
  'products.inCart': () => z.object({ product_ids: z.array(id) }),
  'products.variants': () => z.object({ product_id: id }),
  'products.saveVariant': () =>
    z.object({
      id: id.nullish(),
      product_id: id,
      name: z.string().max(200),
      sku: optionalText(LONGEST_SKU),
      barcode: barcode.nullish(),
      attributes: z.record(z.string().max(100), z.union([z.string().max(200), z.number()])).nullish(),
      cost_price: price.nullish(),
      selling_price: price.nullish(),
      is_active: flag.nullable(),
      opening_stock: z.number().nullish(),
      opening_warehouse_id: optionalId,
      is_bought: isBought,
    }),
  'products.pricedOtherwise': () => empty,
  'products.setTaxInPrices': () => empty,
  'products.untaxed': () => empty,
  'products.setDefaultTax': () => empty,
  'products.importBulk': () =>
    z.object({
      ...fileImport,
      mode: z.enum(['upsert', 'create', 'update']).optional(),
      warehouse_id: optionalId,
      /**
       * Whether goods that had stock before get that of the file: as what lies there now, or as what was there at the start or, in an
       * export, when it was written.
       */
      stock_in_file: z.enum(['now', 'opening']).nullish(),
      /** The ids of goods that the file calls otherwise than the last time, by what it calls them now. */
      renamed: z.record(z.string().max(500), id).nullish(),
    }),
  'products.import': () => z.object({ rows: sheetRows, updateExisting: flag }),
  'products.priceListCsv': productFilter,
  'products.exportCsv': () => empty,
  'products.importPrices': () => z.object({ ...fileImport, round_to: money.min(0).nullish() }),

  'categories.list': () => empty,
  'categories.save': () =>
    z.object({
      ...listItem,
      parent_id: optionalId,
      printer_profile_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'categories.delete': () => z.object({ id }),
  'brands.list': () => empty,
  'brands.save': () => z.object(listItem),
  'brands.delete': () => z.object({ id }),
  'units.list': () => empty,
  'units.save': () =>
    z.object({ ...listItem, abbreviation: optionalText(20), allow_decimal: z.boolean().optional() }),
  'units.delete': () => z.object({ id }),
};
