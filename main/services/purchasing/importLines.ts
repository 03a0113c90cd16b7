import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseAmount } from '../catalogue/imports/sheet.ts';
import { getSettings } from '../settings/settings.ts';
import type { ImportedPurchaseLine, PurchasingAnswers } from './records.ts';

type SheetRow = ChannelData<'purchasing.importLines'>['rows'][number];
type Product = { id: number; sku: string; barcode: string | null; name: string };

/** The headings that suppliers use for each column, in the order in which they are tried. */
const HEADINGS = {
  code: ['sku', 'code', 'barcode', 'itemcode'],
  name: ['name', 'description', 'item', 'product'],
  quantity: ['quantity', 'qty', 'units'],
  cost: ['unitcost', 'cost', 'price', 'unitprice'],
  tax: ['taxrate', 'tax', 'vat'],
  batch: ['batchno', 'batch', 'lot'],
  expiry: ['expirydate', 'expiry', 'expires', 'bestbefore'],
};

/** Reads a supplier's sheet into order lines. It saves nothing and refuses nothing: every row comes back. */
export function matchImportedLines(
  ctx: ServiceContext,
  { rows }: ChannelData<'purchasing.importLines'>,
): PurchasingAnswers['purchasing.importLines'] {
  const decimals = getSettings(ctx.db).decimal_places;
  const findProduct = productFinder(ctx);
  const lines = rows.map((row, index): ImportedPurchaseLine => {
    const cell = cellReader(row);
    const [code, name] = [cell('code'), cell('name')];
    const product = findProduct(code, name);
    const quantity = numberIn(cell('quantity'));
    return {
      row: index + 1,
      product_id: product?.id ?? null,
      sku: product?.sku ?? code,
      name: product?.name ?? name,
      quantity,
      unit_cost: parseAmount(cell('cost'), decimals) || 0,
      tax_rate: numberIn(cell('tax')),
      batch_no: cell('batch') || null,
      expiry_date: cell('expiry') || null,
      problem: problemOf(product, code || name, quantity),
    };
  });
  const problems = lines.filter(({ problem }) => problem).length;
  return { lines, matched: lines.length - problems, problems };
}

function problemOf(product: Product | undefined, named: string, quantity: number): string | null {
  if (!product)
    return named ? english('errors.stored.import_no_product') : english('errors.stored.import_no_name');
  return quantity > 0 ? null : english('errors.stored.import_no_quantity');
}

/** "Unit Cost", "unit_cost" and "unit-cost" are one heading. An empty cell counts: the next heading is not tried. */
function cellReader(row: SheetRow): (column: keyof typeof HEADINGS) => string {
  const cells = new Map<string, SheetRow[string]>();
  for (const [heading, value] of Object.entries(row)) {
    const name = heading.toLowerCase().replace(/[\s_-]+/g, '');
    if (!cells.has(name)) cells.set(name, value);
  }
  return (column) =>
    String(HEADINGS[column].map((name) => cells.get(name)).find((value) => value != null) ?? '').trim();
}

/** Read like an amount, to six decimals: "12 kg" is 12, "2,5" is 2.5, and what can't be read is 0. */
function numberIn(text: string): number {
  return (parseAmount(text, 6) || 0) / 1e6;
}

/** Compared here, because SQLite knows the capitals of A to Z only and suppliers write "CAFÉ". */
function productFinder(ctx: ServiceContext): (code: string, name: string) => Product | undefined {
  const byCode = new Map<string, Product>();
  const byName = new Map<string, Product>();
  // Newest first, so that the oldest product keeps a code or a name that several have.
  const products = ctx.db
    .prepare<Product>(
      'SELECT id, sku, barcode, name FROM products WHERE is_active = 1 AND deleted_at IS NULL ORDER BY id DESC',
    )
    .all();
  for (const product of products) {
    for (const code of [product.sku, product.barcode]) if (code) byCode.set(code.toLowerCase(), product);
    byName.set(product.name.toLowerCase(), product);
  }
  return (code, name) => byCode.get(code.toLowerCase()) ?? byName.get(name.toLowerCase());
}
