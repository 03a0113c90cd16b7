/*
 * Builds two CSV files of products, a price list and a fuller export, which share their price
 * columns. Each is a list of headings paired with functions that make a cell from a product, and
 * goes with a query to writeProducts. That reads the products in batches, collects their cells and
 * reads its own text back as an import would, to note what each line says. The notes are kept
 * before the file is returned. A heading has to be one that columnOf understands, since the
 * reading back depends on it.
 */
import { wholeStock } from '../../../shared/catalogue/goods.ts';
import { columnOf } from '../../../shared/catalogue/importColumns.ts';
import { priceRuleOf } from '../../../shared/catalogue/priceRules.ts';
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { parseCsv } from '../../../shared/parseCsv.ts';
import { SEES_COST } from '../../../shared/permissions/seesCost.ts';
import type { ServiceContext } from '../../context.ts';
import { inOrder } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { amountCell, type CsvCell, type CsvFile, csvText } from '../../platform/csv.ts';
import { getSettings } from '../settings/settings.ts';
import { exportedLine, keepExport } from './imports/keptFiles.ts';
import { normaliseRow } from './imports/sheet.ts';
import { readProducts } from './productRows.ts';
import { listedIds } from './products.ts';
import type { ProductListRow } from './records.ts';

/** CSV exports in the format of the imports. Importing an unchanged export changes nothing. */

type Column = readonly [heading: string, cell: (product: ProductListRow) => CsvCell];

/** Rows read per batch; other requests run in between. */
const BATCH_ROWS = 100;

export function priceListCsv(
  ctx: ServiceContext,
  filter: ChannelData<'products.priceListCsv'>,
): Promise<CsvFile> {
  const { cost, selling, rule, others } = priceColumns(ctx);
  const columns: Column[] = [
    ['sku', (product) => product.sku],
    ['barcode', (product) => product.barcode],
    ['name', (product) => product.name],
    cost,
    selling,
    ...rule,
    ...others,
  ];
  // The filter is spread last, so a sort order in it would replace the one by name.
  return writeProducts(ctx, { sort: 'name', ...filter }, columns);
}

/** Without what the goods cost, and the markup that tells it, for those to whom the list of products doesn't show it. */
export function exportProductsCsv(ctx: ServiceContext): Promise<CsvFile> {
  const { cost, selling, rule, others } = priceColumns(ctx);
  // These names are read once for the whole file, which saves a query for each cell.
  const units = namesIn(ctx, 'units');
  const suppliers = namesIn(ctx, 'suppliers');
  const taxRates = namesIn(ctx, 'tax_rates');
  const columns: Column[] = [
    ['name', (product) => product.name],
    ['sku', (product) => product.sku],
    ['barcode', (product) => product.barcode],
    ['category', (product) => product.category_name],
    ['brand', (product) => product.brand_name],
    ['unit', (product) => units(product.unit_id)],
    ...(may(ctx, ...SEES_COST) ? [cost, selling, ...rule] : [selling]),
    ...others,
    ['tax_rate', (product) => taxRates(product.tax_rate_id)],
    ['stock', wholeStock],
    ['reorder_level', (product) => product.reorder_level],
    ['supplier', (product) => suppliers(product.supplier_id)],
    ['description', (product) => product.description],
    ['generic_name', (product) => product.generic_name],
    ['manufacturer', (product) => product.manufacturer],
    ['track_stock', (product) => (product.track_stock ? 'yes' : 'no')],
    ['active', (product) => (product.is_active ? 'yes' : 'no')],
  ];
  // Asks for products of every status, so the active column is what tells them apart.
  return writeProducts(ctx, { sort: 'name', status: 'all' }, columns);
}

/** Leaves out records that are no longer in use, since the import would not find them. */
function namesIn(ctx: ServiceContext, table: 'units' | 'suppliers' | 'tax_rates') {
  // Only tax rates can be out of use without being deleted. The table name goes into the SQL as
  // text, which is why its type allows just these three.
  const inUse = table === 'tax_rates' ? 'AND is_active = 1' : '';
  const rows = ctx.db
    .prepare<{ id: number; name: string }>(`SELECT id, name FROM ${table} WHERE deleted_at IS NULL ${inUse}`)
    .all();
  const names = new Map(rows.map(({ id, name }) => [id, name]));
  // No id, and the id of a record that was left out above, both give null.
  return (id: number | null) => (id ? (names.get(id) ?? null) : null);
}

/** The price rule is exported with the price: importing a price alone would remove the rule. */
function priceColumns(ctx: ServiceContext) {
  const { decimal_places: decimals } = getSettings(ctx.db);
  // Prices are whole numbers of the smallest unit: with 2 decimal places, 1250 is written as
  // 12.50. Null stays null, so that a price that isn't set differs from one of 0.
  const amount = (minor: number | null) => (minor === null ? null : amountCell(minor, decimals));
  const price = (column: 'cost_price' | 'selling_price' | 'wholesale_price' | 'minimum_price'): Column => [
    column,
    (product) => amount(product[column]),
  ];
  const rule = (basis: 'markup' | 'margin', kind: 'percent' | 'flat'): Column => [
    kind === 'flat' ? `${basis}_amount` : basis,
    (product) => {
      const own = priceRuleOf(product);
      // At most one of the four rule columns is filled for a product. With a margin of 30 percent,
      // the margin column says 30% and markup, markup_amount and margin_amount are null. Without a
      // rule, all four are.
      if (own?.basis !== basis || own.kind !== kind) return null;
      // A flat value is money and is scaled like a price, whereas a percentage is written as it
      // stands.
      return kind === 'flat' ? amount(own.value) : { amount: `${own.value}%` };
    },
  ];
  return {
    cost: price('cost_price'),
    selling: price('selling_price'),
    rule: [
      rule('markup', 'percent'),
      rule('margin', 'percent'),
      rule('markup', 'flat'),
      rule('margin', 'flat'),
    ],
    others: [price('wholesale_price'), price('minimum_price')],
  };
}

/** Also keeps the file. When it comes back, only what was edited in it is news. */
async function writeProducts(
  ctx: ServiceContext,
  query: ChannelData<'products.list'>,
  columns: readonly Column[],
): Promise<CsvFile> {
  // Only the ids and their order are settled here. The products are read batch by batch, so a
  // change made meanwhile to one in a later batch still gets into the file.
  const ids = listedIds(ctx, query);
  const notation = amountNotationOf(getSettings(ctx.db));
  const headings = columns.map(([heading]) => heading);
  const read = new Map(headings.map((heading) => [heading, columnOf(heading)]));
  // The same pairs the other way round: `read` leads from heading to column for normaliseRow, this
  // from column to heading. Two headings for one column would leave only the later one here.
  const reading = { columns: Object.fromEntries([...read].map(([heading, column]) => [column, heading])) };
  const lines: CsvCell[][] = [];
  const said: string[] = [];
  for (let at = 0; at < ids.length; at += BATCH_ROWS) {
    const part = ids.slice(at, at + BATCH_ROWS);
    // Puts the products in the order of the ids, so that the sorting of the list holds across
    // batches.
    const products = inOrder(part, readProducts(ctx, part));
    const written = products.map((product) => columns.map(([, cell]) => cell(product)));
    lines.push(...written);
    // Notes are taken from the written text, not from the products, so they hold what an import
    // would find after rounding and notation. The headings go with each batch for the parser, but
    // are not added to `lines`.
    const rows = parseCsv(csvText([headings, ...written], notation.decimalComma));
    // Row and product are matched by position alone, so the parser must give one row for each
    // product, in the same order.
    for (const [index, row] of rows.entries())
      said.push(exportedLine(products[index]!.uuid, normaliseRow(row, read), { reading, notation }));
    await yieldToTill(ctx);
  }
  // Awaited before returning: if keeping the notes fails, no file is handed out.
  await keepExport(ctx, headings, said);
  // The row count is that of the products, without the line of headings.
  return { csv: csvText([headings, ...lines], notation.decimalComma), rows: lines.length };
}
