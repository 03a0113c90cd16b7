import type { ReportColumn } from '../../../shared/reports/columns.ts';
import type { ReportValue } from '../../../shared/reports/report.ts';
import { date, dateTime, money, number, percent } from '../../core/formatting.ts';

export const isEmpty = (value: ReportValue | undefined) =>
  value === undefined || value === null || value === '';

export function cellText({ type }: ReportColumn, value: ReportValue | undefined): string {
  if (isEmpty(value)) return '—';
  if (type === 'money') return money(Number(value));
  if (type === 'number') return number(Number(value));
  if (type === 'percent') return percent(Number(value));
  if (type === 'date') return date(value);
  if (type === 'datetime') return dateTime(value);
  // Our own codes, like "partially_received", read as words. A SKU such as AB_12 stays as it is.
  const text = String(value);
  return /^[a-z0-9_]+$/.test(text) ? text.replaceAll('_', ' ') : text;
}
