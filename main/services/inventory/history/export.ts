/*
 * Turns the stock ledger of one product into CSV text, one line per movement, and tells how many
 * movements it holds.
 */
import { writesDecimalComma } from '../../../../shared/i18n/amountNotation.ts';
import { STOCK_MOVEMENT_WORDING } from '../../../../shared/inventory/stockMovements.ts';
import type { ServiceContext } from '../../../context.ts';
import { type CsvFile, csvText } from '../../../platform/csv.ts';
import { clockStamp } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { type HistoryQuery, stockHistory } from './history.ts';

/**
 * In the order of the cells in `stockHistoryCsv`, which are matched to these by position alone.
 */
const HEADINGS = [
  'Date',
  'Product',
  'SKU',
  'Variant',
  'Warehouse',
  'Movement',
  'Reference',
  'Change',
  'Balance',
  'By',
  'From or to',
  'Note',
];
const WORDING = new Map<string, string>(Object.entries(STOCK_MOVEMENT_WORDING));

/** Every movement that the query shows, in its order. */
export function stockHistoryCsv(ctx: ServiceContext, query: HistoryQuery): CsvFile {
  // `all` comes after the spread, so it wins over the query's own. The last argument only bounds
  // the usage rates, which the file leaves out.
  const { product, rows } = stockHistory(ctx, { ...query, all: true }, query.to);
  const lines = rows.map((row) => [
    clockStamp(ctx, row.created_at),
    product.name,
    product.sku,
    row.variant_name,
    row.warehouse_name,
    row.wording ?? WORDING.get(row.movement_type) ?? row.movement_type,
    row.reference,
    row.quantity,
    row.balance,
    row.user_name,
    row.counterparty,
    row.note,
  ]);
  return {
    csv: csvText([HEADINGS, ...lines], writesDecimalComma(getSettings(ctx.db).locale)),
    rows: rows.length,
  };
}
