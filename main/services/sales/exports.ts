/*
 * Turns a filtered list of sales into CSV text, by sale or by sale line. One list of columns
 * drives the SELECT, the header row and the cells, so the three stay in the same order. Custom
 * field answers are looked up afterwards by sale uuid and go to the right of the built-in columns.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { SEES_COST } from '../../../shared/permissions/seesCost.ts';
import type { ServiceContext } from '../../context.ts';
import { selectFrom } from '../../db/largeLists.ts';
import { may } from '../../may.ts';
import { amountCell, type CsvCell, type CsvFile, csvText } from '../../platform/csv.ts';
import { exportColumns } from '../customFields/exportColumns.ts';
import { moduleOf } from '../customFields/kinds.ts';
import { getSettings } from '../settings/settings.ts';
import { type SalesQuery, salesFilter } from './list.ts';
import { LATEST_FIRST, SALES_WITH_NAMES } from './queries.ts';

/**
 * The header is also the SQL alias and the key under which the cell is read from the row, so it
 * must be unique within a list and must not be `uuid`.
 */
type Column = [header: string, sql: string, kind?: 'money'];

const SHARED_COLUMNS: Column[] = [
  ['receipt_no', 's.receipt_no'],
  ['date', 's.sale_date'],
  ['customer', `COALESCE(c.name, 'Walk-in')`],
  ['cashier', 'u.full_name'],
  ['status', 's.status'],
];

const PER_SALE: Column[] = [
  ...SHARED_COLUMNS,
  ['source', 's.source'],
  ['items', '(SELECT COUNT(*) FROM sale_items WHERE sale_id = s.id)'],
  ['subtotal', 's.subtotal', 'money'],
  ['discount', 's.discount_total', 'money'],
  ['tax', 's.tax_total', 'money'],
  ['total', 's.total', 'money'],
  ['paid', 's.paid_total', 'money'],
  ['balance_due', 's.balance_due', 'money'],
];

/**
 * Kept as one shared object because the export drops it by identity: an equal tuple written
 * straight into the list would get past that filter.
 */
const COST: Column = ['cost', 'i.cost_price', 'money'];

const PER_LINE: Column[] = [
  ...SHARED_COLUMNS,
  ['item', 'i.name'],
  ['sku', 'i.sku'],
  ['quantity', 'i.quantity'],
  ['unit_price', 'i.unit_price', 'money'],
  ['discount', 'i.discount_amount', 'money'],
  ['tax', 'i.tax_amount', 'money'],
  ['line_total', 'i.line_total', 'money'],
  COST,
  ['returned', 'i.returned_quantity'],
];

type ExportRow = { uuid: string } & Record<string, string | number | null>;

/** The filtered sales, newest first: one row for each sale or, with `lines`, for each of its lines. */
export function exportSalesCsv(
  ctx: ServiceContext,
  query: SalesQuery & { lines?: boolean },
  today: string,
): CsvFile {
  const seesCost = may(ctx, ...SEES_COST);
  const columns = (query.lines ? PER_LINE : PER_SALE).filter((column) => seesCost || column !== COST);
  const list = salesFilter(ctx, query, today);
  // The inner join gives a sale without lines no row here, though it has one in the export by
  // sale.
  const from = query.lines ? `${SALES_WITH_NAMES} JOIN sale_items i ON i.sale_id = s.id` : SALES_WITH_NAMES;
  const selected = ['s.uuid', ...columns.map(([header, sql]) => `${sql} AS "${header}"`)].join(', ');
  const rows = ctx.db
    .prepare<ExportRow>(
      `${selectFrom(selected, { ...list, from })} ORDER BY ${LATEST_FIRST}${query.lines ? ', i.id' : ''}`,
    )
    .all(...list.params);

  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  // By line, a uuid comes once for each line of its sale, and each of those rows repeats the
  // sale's answers.
  const custom = may(ctx, moduleOf('sales').viewPermission)
    ? exportColumns(
        ctx,
        'sales',
        rows.map((row) => row.uuid),
        decimals,
      )
    : undefined;
  const customColumns = custom?.columns ?? [];
  // A null in a money column becomes 0 through `Number`.
  const cellsOf = (row: ExportRow): CsvCell[] => [
    ...columns.map(([header, , kind]) =>
      kind === 'money' ? amountCell(Number(row[header]), decimals) : row[header],
    ),
    ...(custom?.csvCells(row.uuid) ?? []),
  ];
  const headers = [...columns.map(([header]) => header), ...customColumns.map(({ label }) => label)];
  // The count leaves out the header row, which is written even when no sale matches.
  return { csv: csvText([headers, ...rows.map(cellsOf)], decimalComma), rows: rows.length };
}
