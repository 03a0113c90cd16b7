/*
 * Takes product rows whose columns already have the form's names and saves them one after another.
 * Each row is turned into texts, matched to a stored product by SKU or barcode, laid over that
 * product or a blank one, and passed to `saveProduct`. What a row throws becomes an entry in the
 * answer's errors, and the loop goes on. Between rows the loop gives way to the till, and one
 * audit entry sums up the whole run.
 */
import { amountNotationOf } from '../../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { yieldToTill } from '../../../platform/checkpoints.ts';
import { audit } from '../../audit/audit.ts';
import { getSettings } from '../../settings/settings.ts';
import { type ProductInput, saveProduct } from '../saveProduct.ts';
import { isExtraBarcode } from './findProduct.ts';
import { assertCellTexts, assertOneBarcode, productAsInput } from './productCells.ts';
import type { MappedImport } from './records.ts';
import { cellText, priceIn, problemOf, quantityIn, type RawRow } from './sheet.ts';

/** Yields to the event loop after this long, so that sales go on during an import. */
const SLICE_MS = 15;

/**
 * Saves rows whose columns are already mapped to the product form's fields. Each row has its own transaction, so one
 * that fails leaves the others saved.
 */
export async function importProducts(
  ctx: ServiceContext,
  { rows, updateExisting = false }: ChannelData<'products.import'>,
): Promise<MappedImport> {
  requireUser(ctx);
  const answer: MappedImport = { imported: 0, updated: 0, errors: [] };
  let began = performance.now();
  for (const [index, row] of rows.entries()) {
    try {
      // `importRow` returns the name of the counter to raise, so a row that throws raises neither.
      answer[importRow(ctx, row, updateExisting)] += 1;
    } catch (failure) {
      // The first entry is reported as row 2, as in a sheet whose headings take up row 1.
      answer.errors.push({ row: index + 2, ...problemOf(failure) });
    }
    if (performance.now() - began < SLICE_MS) continue;
    await yieldToTill(ctx);
    // The slice starts anew after the wait, so that time spent on the till doesn't count against
    // the next rows.
    began = performance.now();
  }
  const summary = { ...answer, errors: answer.errors.length };
  audit(ctx, 'product.imported', 'product', null, null, summary);
  return answer;
}

function importRow(ctx: ServiceContext, row: RawRow, updateExisting: boolean): 'imported' | 'updated' {
  const cells = new Map(Object.entries(row).map(([column, value]) => [column, cellText(column, value)]));
  const text = (column: string) => cells.get(column) ?? '';
  const notation = amountNotationOf(getSettings(ctx.db));
  const number = (column: string) => quantityIn(cells, column, notation) ?? 0;
  const amount = (column: string) => priceIn(cells, column, notation, 1) ?? 0;

  if (!text('name')) throw invalid(msg('errors.catalog.name_required'));
  assertCellTexts(cells, notation);
  const stored = storedProduct(ctx, text('sku'), text('barcode'));
  if (stored && !updateExisting) {
    throw invalid(msg('errors.catalog.product_already_exists_enable_update'));
  }
  // Opening stock is read for new products only. A stored one starts from its own values, so cells
  // left empty don't reset its prices.
  const product: ProductInput = stored
    ? { ...productAsInput(stored), id: stored.id }
    : { name: '', cost_price: 0, selling_price: 0, opening_stock: number('opening_stock') };
  product.name = text('name');
  if (text('sku')) product.sku = text('sku');
  const barcode = text('barcode');
  assertOneBarcode(barcode, stored?.barcode);
  // A barcode that the product already has as an extra one must not replace its main barcode.
  if (barcode && !(stored && isExtraBarcode(ctx, stored.id, barcode))) product.barcode = barcode;
  if (text('category')) Object.assign(product, { category_id: null, category_name: text('category') });
  if (text('cost_price')) product.cost_price = amount('cost_price');
  if (text('selling_price')) product.selling_price = amount('selling_price');
  if (text('reorder_level')) product.reorder_level = number('reorder_level');
  // Unlike the cells above, an empty one here clears the stored text, but only if the row has the
  // column at all.
  for (const column of ['description', 'generic_name', 'manufacturer'] as const) {
    if (cells.has(column)) product[column] = text(column) || null;
  }
  saveProduct(ctx, product);
  return stored ? 'updated' : 'imported';
}

function storedProduct(ctx: ServiceContext, sku: string, barcode: string): Tables['products'] | undefined {
  if (!sku && !barcode) return undefined;
  // The barcode counts only for rows without a SKU. Products in use come before deleted ones, then
  // the lowest id, so a deleted one is found only if no other has the code.
  return ctx.db
    .prepare<Tables['products']>(
      `SELECT * FROM products WHERE ${sku ? 'sku' : 'barcode'} = ? ORDER BY deleted_at IS NOT NULL, id`,
    )
    .get(sku || barcode);
}
