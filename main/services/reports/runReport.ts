import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { COMPARES_PEOPLE, OWN_IN_QUERY, reportEntity } from '../../../shared/reports/access.ts';
import { findReport } from '../../../shared/reports/catalogue/index.ts';
import { COLUMNS, OPTIONAL, type ReportColumn } from '../../../shared/reports/columns.ts';
import {
  DEFAULT_ROW_LIMIT,
  MAX_ROW_LIMIT,
  type ReportParams,
  type ReportResult,
} from '../../../shared/reports/report.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import { maySee } from '../../may.ts';
import { type ExportColumns, exportColumns } from '../customFields/exportColumns.ts';
import { clockDays, today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { onlyOwner, seesAll } from '../users/visibility.ts';
import { REPORT_QUERIES } from './queries/index.ts';
import { runWithTotals } from './totals.ts';

/** The reports that offer custom fields as columns: the kind of record, and the row field that holds its key. */
const CUSTOM_FIELDS = new Map<string, [module: string, keyField: string]>([
  ['product_purchases', ['products', 'product_uuid']],
  ['fashion_pipeline', ['atelier_orders', 'order_uuid']],
  ['fashion_batch_yield', ['production_batches', 'batch_uuid']],
]);

/** What looks up so much for each row that the screen does without the totals of the rows beyond its limit. */
const TOTALS_OF_SHOWN: ReadonlySet<string> = new Set(['item_trace']);

/**
 * Runs a report of the catalogue for the person of `ctx`, or for the whole business without one. The caller checks
 * that the person is offered it. A long period takes seconds in a large shop: go through `longRead(ctx, 'reports.run')`.
 */
export function runReport(
  ctx: ServiceContext,
  key: string,
  params: ReportParams = {},
  { totals: wantsTotals = true, everyRow = false } = {},
): ReportResult {
  const scoped = scopedReportParams(ctx, key, params);
  const definition = findReport(key);
  const query = REPORT_QUERIES.get(key);
  if (!definition || !query) throw new Error(`Unknown report "${key}"`);

  const to = scoped.to || today(ctx);
  const run = {
    from: scoped.from || to,
    to,
    limit: everyRow ? Number.MAX_SAFE_INTEGER : clamp(scoped.limit ?? DEFAULT_ROW_LIMIT, 1, MAX_ROW_LIMIT),
  };
  const withheld = definition.columns.filter((column) => !mayKnow(ctx, column));
  const columns = definition.columns.filter((column) => !withheld.includes(column));
  const summed = wantsTotals ? columns.filter((column) => column.summed).map((column) => column.key) : [];
  const { answer, shown, all } = runWithTotals(
    (limit) => query(ctx, clockDays(ctx, { ...scoped, ...run, limit })),
    run.limit,
    summed,
  );
  const { rows, meta } = Array.isArray(answer) ? { rows: answer, meta: {} } : answer;
  for (const column of withheld) for (const row of rows) delete row[column.key];
  const truncated = definition.filters.includes('limit') && rows.length >= run.limit;
  const whole = truncated && summed.length > 0 && !TOTALS_OF_SHOWN.has(key) ? all() : null;
  const totals = Object.entries(whole ?? shown).map(([column, total]) => [column, tidy(total)]);
  const result: ReportResult = {
    key,
    title: definition.title,
    columns,
    rows,
    ...(totals.length > 0 && { totals: Object.fromEntries(totals) }),
    meta: {
      ...run,
      truncated,
      ...(truncated && !whole && { totals_of_shown: true }),
      ...(showsOwnOnly(ctx, key) && { own_records: true }),
      ...meta,
    },
  };
  const custom = CUSTOM_FIELDS.get(key);
  return custom ? withCustomFields(ctx, result, ...custom) : result;
}

export function mayKnow(ctx: ServiceContext, { sensitive }: ReportColumn): boolean {
  return !sensitive || maySee(ctx, ...sensitive);
}

/** Somebody who sees only their own records gets those, whomever they asked for. */
function scopedReportParams(ctx: ServiceContext, key: string, params: ReportParams): ReportParams {
  const compared = COMPARES_PEOPLE.get(key);
  if (compared && !seesAll(ctx, compared)) {
    throw new AppError('forbidden', msg('errors.visibility.report_compares_people'), { key }, 403);
  }
  const userId = scopedTo(ctx, key);
  return userId === null ? params : { ...params, userId };
}

function scopedTo(ctx: ServiceContext, key: string): number | null {
  const definition = findReport(key);
  // The People page shows them everybody's hours too.
  if (key === 'attendance' && maySee(ctx, 'attendance.view')) return null;
  return definition?.filters.includes('user') ? onlyOwner(ctx, reportEntity(key, definition.group)) : null;
}

function showsOwnOnly(ctx: ServiceContext, key: string): boolean {
  return (
    scopedTo(ctx, key) !== null ||
    (OWN_IN_QUERY.get(key)?.some((entity) => onlyOwner(ctx, entity) !== null) ?? false)
  );
}

/** Whole sums stay as they are: a large amount of money has no room for six decimals. */
function tidy(total: number): number {
  return Number.isInteger(total) ? total : tidyQuantity(total);
}

function withCustomFields(
  ctx: ServiceContext,
  result: ReportResult,
  module: string,
  keyField: string,
): ReportResult {
  const keys = result.rows.map((row) => String(row[keyField] ?? ''));
  let fields: ExportColumns;
  try {
    fields = exportColumns(ctx, module, keys, getSettings(ctx.db).decimal_places);
  } catch {
    // Someone who may not see these fields still gets the report.
    return result;
  }
  for (const [index, row] of result.rows.entries()) {
    const cells = fields.cells.get(keys[index]!);
    for (const { key } of fields.columns) row[`cf_${key}`] = cells?.get(key) ?? '';
  }
  const added = fields.columns.map(({ key, label, holds }) => ({
    ...COLUMNS.T(`cf_${key}`, label, OPTIONAL),
    ...(holds && { holds }),
  }));
  return { ...result, columns: [...result.columns, ...added] };
}
