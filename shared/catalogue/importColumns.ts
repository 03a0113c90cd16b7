/** The columns that the import of products reads. */
export const PRODUCT_COLUMNS: ReadonlySet<string> = new Set([
  'name',
  'sku',
  'barcode',
  'category',
  'brand',
  'unit',
  'cost_price',
  'selling_price',
  'markup',
  'margin',
  'markup_amount',
  'margin_amount',
  'wholesale_price',
  'minimum_price',
  'tax_rate',
  'opening_stock',
  'location',
  'reorder_level',
  'supplier',
  'description',
  'generic_name',
  'manufacturer',
  'track_stock',
  'active',
]);

const ALIASES = new Map(
  Object.entries({
    name: ['product', 'product_name', 'item', 'item_name', 'title'],
    sku: ['code', 'item_code', 'product_code'],
    barcode: ['upc', 'ean', 'gtin'],
    selling_price: ['price', 'sale_price', 'sell_price', 'retail_price', 'unit_price'],
    cost_price: ['cost', 'buying_price', 'purchase_price'],
    wholesale_price: ['wholesale'],
    minimum_price: ['min_price', 'minimum', 'floor_price'],
    tax_rate: ['tax', 'vat', 'tax_percent'],
    opening_stock: ['qty', 'quantity', 'stock', 'on_hand'],
    location: ['warehouse', 'store', 'stock_location', 'store_location', 'current_location', 'branch_store'],
    reorder_level: ['reorder', 'reorder_point'],
    active: ['status', 'is_active'],
    unit: ['uom'],
    change: ['percent_change', 'adjust', 'adjustment'],
    markup: ['mark_up', 'markup_percent', 'markup_pct'],
    margin: ['margin_percent', 'margin_pct', 'profit_margin', 'gross_margin'],
    markup_amount: ['markup_flat', 'markup_value', 'profit_amount'],
    margin_amount: ['margin_flat', 'margin_value'],
  }).flatMap(([column, aliases]) => aliases.map((alias) => [alias, column])),
);

/** "Item Code" and "ITEM-CODE" both map to sku. Unknown headings are passed on. */
export function columnOf(heading: string): string {
  const name = heading
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
  return ALIASES.get(name) ?? name;
}

/** Whether a line of a file names its columns. What stands above it is the title of a printed list. */
export function isHeadings(line: readonly string[]): boolean {
  return line.filter((cell) => PRODUCT_COLUMNS.has(columnOf(cell))).length > 1;
}
