/*
 * Turns a report into the text of a CSV file, with what a caller needs to name and preview it. The
 * report runs without totals and without a row limit; its columns are then chosen and relabelled,
 * and each value becomes a cell by its type. Nothing is written to disk here.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { roundMoney } from '../../../shared/money.ts';
import { findReport } from '../../../shared/reports/catalogue/index.ts';
import { chooseColumns, type ReportColumn } from '../../../shared/reports/columns.ts';
import type { ReportParams, ReportResult, ReportValue } from '../../../shared/reports/report.ts';
import type { ServiceContext } from '../../context.ts';
import { amountCell, type CsvCell, csvText, textCell } from '../../platform/csv.ts';
import { clockStamp } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import type { Days } from './records.ts';
import { runReport } from './runReport.ts';

export type ReportFile = Pick<ReportResult, 'title' | 'columns'> & {
  csv: string;
  rows: number;
  firstRows: ReportResult['rows'];
  /** The days that it covers, unless it shows how things stand now. */
  days: Days | null;
};

const FIRST_ROWS = 10;

/** Runs a report and writes every row as CSV, under the headings given by column key. A long read. */
export function reportFile(
  ctx: ServiceContext,
  key: string,
  params: ReportParams,
  headings: Readonly<Record<string, string>>,
): ReportFile {
  const result = runReport(ctx, key, params, { totals: false, everyRow: true });
  // A column without a heading of its own keeps the report's label.
  const columns = chooseColumns(result.columns, params.columns).map((column) => ({
    ...column,
    label: headings[column.key] ?? column.label,
  }));
  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  // Cells are looked up by column key, so they follow the chosen columns and stay in line with the
  // headings.
  const lines = result.rows.map((row) =>
    columns.map((column) => csvCell(ctx, column, row[column.key], decimals)),
  );
  const csv = csvText([columns.map(({ label }) => label), ...lines], decimalComma);
  // The account joins the title where the report has one, as "Title: account".
  return {
    title: [result.title, result.meta.account].filter(Boolean).join(': '),
    columns,
    csv,
    rows: result.rows.length,
    firstRows: result.rows.slice(0, FIRST_ROWS),
    days: findReport(key)?.filters.includes('date') ? { from: result.meta.from, to: result.meta.to } : null,
  };
}

function csvCell(
  ctx: ServiceContext,
  { key, type, holds = key === 'phone' ? 'phones' : undefined }: ReportColumn,
  value: ReportValue | undefined,
  decimals: number,
): CsvCell {
  // Amounts are rounded first and then written with the shop's decimals; other numbers stay
  // numbers. A datetime without a value falls through to the text cell.
  if (typeof value === 'number') return type === 'money' ? amountCell(roundMoney(value), decimals) : value;
  if (type === 'datetime' && value) return clockStamp(ctx, value);
  return textCell(value, holds);
}
