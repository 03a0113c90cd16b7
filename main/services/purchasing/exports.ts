/*
 * Builds the CSV files of purchasing: a template with one example, the lines of one order, and a
 * list of orders with their custom fields. The template and the single order share their columns,
 * so both have the form of lines to import. All three go through csvFile, which chooses the
 * decimal sign by the locale.
 */
import { writesDecimalComma } from '../../../shared/i18n/amountNotation.ts';
import type { ServiceContext } from '../../context.ts';
import { amountCell, type CsvCell, type CsvFile, csvText } from '../../platform/csv.ts';
import { exportColumns } from '../customFields/exportColumns.ts';
import { getSettings } from '../settings/settings.ts';
import { getPurchaseOrder, listPurchaseOrders } from './orders.ts';
import type { PurchaseOrderRow } from './records.ts';

const PURCHASE_LINE_COLUMNS = ['sku', 'name', 'quantity', 'unit_cost', 'tax_rate', 'batch_no', 'expiry_date'];

const ORDER_COLUMNS = [
  'po_number',
  'supplier',
  'status',
  'order_date',
  'expected_date',
  'subtotal',
  'tax',
  'total',
  'paid',
];

/**
 * Looked at between pages, so the list stops at the first page that reaches it: with full pages of
 * 500, after 20.
 */
const MOST_ORDERS = 10_000;

export function purchaseLineTemplateCsv(ctx: ServiceContext): CsvFile {
  return csvFile(ctx, PURCHASE_LINE_COLUMNS, [
    ['SKU-001', 'Example product', 10, amountCell(250, 2), 0, 'LOT-2026-01', '2027-12-31'],
  ]);
}

/** In stock units, so that the file can be imported into a new order. */
export function purchaseOrderCsv(ctx: ServiceContext, id: number): CsvFile {
  const decimals = getSettings(ctx.db).decimal_places;
  // The two null cells stand under batch and expiry, which the shared headings include; without
  // them the rows would be shorter than the headings.
  const lines = getPurchaseOrder(ctx, { id }).items.map((line) => [
    line.sku,
    line.name,
    line.quantity,
    amountCell(line.unit_cost, decimals),
    line.tax_rate,
    null,
    null,
  ]);
  return csvFile(ctx, PURCHASE_LINE_COLUMNS, lines);
}

/** The newest orders that the person may see. */
export function purchaseOrdersCsv(ctx: ServiceContext): CsvFile {
  const orders: PurchaseOrderRow[] = [];
  for (let page = 1; orders.length < MOST_ORDERS; page += 1) {
    const { rows } = listPurchaseOrders(ctx, { page, pageSize: 500 });
    // Ends at an empty page and not at a short one, so it does not depend on how many rows a page
    // really holds.
    if (rows.length === 0) break;
    orders.push(...rows);
  }
  const decimals = getSettings(ctx.db).decimal_places;
  const custom = exportColumns(
    ctx,
    'purchase_orders',
    orders.map(({ uuid }) => uuid),
    decimals,
  );
  const lines = orders.map((order) => [
    order.po_number,
    order.supplier_name,
    order.status,
    order.order_date,
    order.expected_date,
    ...[order.subtotal, order.tax_total, order.total, order.paid].map((amount) =>
      amountCell(amount, decimals),
    ),
    ...custom.csvCells(order.uuid),
  ]);
  return csvFile(ctx, [...ORDER_COLUMNS, ...custom.columns.map(({ label }) => label)], lines);
}

/**
 * rows leaves out the heading, so the template counts as 1.
 */
function csvFile(ctx: ServiceContext, headings: readonly string[], lines: readonly CsvCell[][]): CsvFile {
  const decimalComma = writesDecimalComma(getSettings(ctx.db).locale);
  return { csv: `${csvText([headings, ...lines], decimalComma)}\n`, rows: lines.length };
}
