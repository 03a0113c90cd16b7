import type { ReactNode } from 'react';
import { date, dateTime, money, number } from '../../core/formatting.ts';
import { StampCell } from '../../core/people.tsx';
import { StatusBadge } from '../Labels.tsx';
import { type SortKey, sortedBy, sortKeyOf } from '../tables/sortKeys.ts';

/** One column of a `List`. Mostly a title and a field: `{ title, field: 'total', as: 'money' }`. */
export type ListColumn<Row> = {
  title: string;
  /** What the cell shows ("—" when empty) and what the heading sorts by. */
  field?: keyof Row & string;
  /**
   * How the field is written. Money and numbers stand at the end of their column, also with a `cell` of your own.
   * A "code" never wraps; "stamp" is when and by whom the row last changed; "picture" is a narrow column without a heading.
   */
  as?: 'money' | 'number' | 'date' | 'dateTime' | 'status' | 'code' | 'stamp' | 'picture';
  /** In place of the field's value. */
  cell?: (row: Row) => ReactNode;
  /** A quiet second line. */
  sub?: (row: Row) => ReactNode;
  /** The column that names the row, where that is not the first. It is bold, and the row's title on a phone. */
  main?: boolean;
  strong?: boolean;
  tone?: (row: Row) => 'ok' | 'warn' | 'bad' | 'muted' | false | undefined;
  /** The sort key that the channel takes, where it differs from `field`; false for a heading that does not sort. */
  sort?: string | false;
  /** In a list without `paging`: what to sort by, where neither the field nor the cell's text will do. */
  sortValue?: (row: Row) => SortKey | undefined;
  /** Its cell in the totals row. */
  total?: ReactNode;
  /** On a phone the columns follow under the row's title; "end" stands beside it, and a "bare" value needs no label. */
  phone?: 'end' | 'bare' | 'hidden';
};

export const EMPTY_CELL = '—';

export function isFigure<Row>(column: ListColumn<Row>): boolean {
  return column.as === 'money' || column.as === 'number';
}

export function cellContent<Row extends object>(column: ListColumn<Row>, row: Row): ReactNode {
  if (column.cell) return column.cell(row);
  if (column.as === 'stamp') return <StampCell record={row} />;
  const value = column.field && row[column.field];
  if (value === null || value === undefined || value === '') return EMPTY_CELL;
  switch (column.as) {
    case 'money':
      return money(Number(value));
    case 'number':
      return <bdi dir="ltr">{number(Number(value))}</bdi>;
    case 'date':
      return date(String(value));
    case 'dateTime':
      return dateTime(String(value));
    case 'status':
      return <StatusBadge status={String(value)} />;
    default:
      return String(value);
  }
}

/** The key under which a heading sorts; undefined for one that does not. */
export function sortKeyFor<Row extends object>(
  column: ListColumn<Row>,
  rows: readonly Row[],
  paged: boolean,
): string | undefined {
  if (column.sort === false || column.as === 'picture') return undefined;
  const key = column.sort ?? column.field;
  if (paged || key) return key;
  return rows.some((row) => sortValueOf(column, row) !== null) ? column.title : undefined;
}

function sortValueOf<Row extends object>(column: ListColumn<Row>, row: Row): SortKey {
  if (column.sortValue) return column.sortValue(row) ?? null;
  const value = column.field ? row[column.field] : column.cell?.(row);
  if (typeof value === 'number' || typeof value === 'boolean') return Number(value);
  if (typeof value !== 'string' || value === '' || value === EMPTY_CELL) return null;
  return !column.field && isFigure(column) ? sortKeyOf(value) : value;
}

export function sortedRows<Row extends object>(
  rows: readonly Row[],
  column: ListColumn<Row>,
  descending: boolean,
): Row[] {
  return sortedBy(rows, (row) => sortValueOf(column, row), descending);
}
