/*
 * Sorts the whole list in memory, then turns just the rows near the scroll position into `tr`
 * elements. A press on a heading reaches `useServerSort` as an event on the table; the new
 * `params` reorder the rows, and the virtualizer picks its slice from that order. Empty rows above
 * and below the slice keep the scroll height of the full list.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useMemo, useRef } from 'react';
import { classes } from '../classes.ts';
import { openRow } from './openRow.ts';
import { type SortKey, sortedBy } from './sortKeys.ts';
import { useServerSort } from './tableSort.ts';
import './table.css';

export type Column<Row> = {
  /**
   * Must be unique among the columns: the heading carries it as `data-sort-key`, and the chosen
   * sort finds its column by it.
   */
  key: string;
  title: string;
  cell: (row: Row) => ReactNode;
  /** Makes the heading sort by this value. */
  sortBy?: (row: Row) => SortKey;
  /** Figures stand at the end of their column. */
  numeric?: boolean;
  /** A CSS width; columns without one share the rest. */
  width?: string;
};

export type VirtualTableProps<Row> = {
  rows: readonly Row[];
  columns: readonly Column<Row>[];
  rowKey: (row: Row) => string | number;
  /**
   * Makes each row focusable; without it the frame itself takes the focus, so that the keyboard
   * can scroll it.
   */
  onOpen?: (row: Row) => void;
  selected?: (row: Row) => boolean;
  /** A CSS height for the frame; without one it fills its parent. */
  height?: string;
  'aria-label': string;
};

/** A table that draws only the rows in sight, for lists of more than a few hundred. */
export function VirtualTable<Row>(props: VirtualTableProps<Row>) {
  const { columns, rowKey, onOpen, selected, height } = props;
  const frame = useRef<HTMLDivElement>(null);
  // The `data-sort-server` mark in `table` keeps the shared sorting from moving the drawn rows in
  // the DOM, where it would order a mere slice.
  const { params, table } = useServerSort(() => frame.current?.scrollTo({ top: 0 }));
  // With no sort chosen no column matches, and the rows keep the order given. A `columns` array
  // built anew on each render sorts again each time.
  const rows = useMemo(() => {
    const by = columns.find((column) => column.key === params.sort)?.sortBy;
    return by ? sortedBy(props.rows, by, params.dir === 'desc') : props.rows;
  }, [props.rows, columns, params]);

  const virtual = useVirtualizer({
    count: rows.length,
    getScrollElement: () => frame.current,
    // Drawn rows are not measured, so every row has to keep this height or the offsets drift from
    // what is on screen.
    estimateSize: () => rowHeight(),
    overscan: 12,
  });
  const shown = virtual.getVirtualItems();
  // With 1000 rows of 46 px and rows 88 to 122 drawn, `before` is 88 × 46 = 4048 and `after` is
  // 46000 − 5658 = 40342.
  const before = shown[0]?.start ?? 0;
  const after = virtual.getTotalSize() - (shown.at(-1)?.end ?? 0);

  return (
    <div className="table-frame virtual" ref={frame} style={{ height }} tabIndex={onOpen ? undefined : 0}>
      <table
        {...table}
        className="table fixed"
        aria-label={props['aria-label']}
        aria-rowcount={rows.length + 1}
      >
        <colgroup>
          {columns.map((column) => (
            <col key={column.key} style={{ width: column.width }} />
          ))}
        </colgroup>
        <thead>
          <tr aria-rowindex={1}>
            {columns.map((column) => (
              <th
                key={column.key}
                className={classes(column.numeric && 'num') || undefined}
                data-sort-key={column.sortBy && column.key}
              >
                {column.title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {before > 0 && <tr className="table-gap" style={{ height: before }} aria-hidden />}
          {shown.map(({ index }) => {
            const row = rows[index]!;
            return (
              <tr
                key={rowKey(row)}
                aria-rowindex={index + 2}
                aria-selected={selected?.(row)}
                {...(onOpen && openRow(() => onOpen(row)))}
              >
                {columns.map((column) => (
                  <td key={column.key} className={column.numeric ? 'num' : undefined}>
                    {column.cell(row)}
                  </td>
                ))}
              </tr>
            );
          })}
          {after > 0 && <tr className="table-gap" style={{ height: after }} aria-hidden />}
        </tbody>
      </table>
    </div>
  );
}

/** The height that the theme gives a row. */
function rowHeight(): number {
  // The property must be in pixels, since `parseFloat` drops the unit; a missing one gives NaN and
  // falls back to 46.
  return Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--row')) || 46;
}
