/*
 * Draws the rows of a list from one set of props in either of two layouts, a table with headings
 * and a totals row or a stack of items for a phone. Both take each row's key, opening props, tick
 * box and actions from `useRowParts`, and print values through `Cell`, so the layouts differ only
 * in arrangement. Nothing here sorts or holds the order: a pressed heading reports the order it
 * wants through `onOrder`, and the rows are drawn as they arrive.
 */
import type { KeyboardEvent, ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { type Action, Actions } from '../buttons/Actions.tsx';
import { classes } from '../classes.ts';
import { openRow } from '../tables/openRow.ts';
import { PickBox, type Picks } from '../tables/Picks.tsx';
import type { SortParams } from '../tables/tableSort.ts';
import { cellContent, EMPTY_CELL, isFigure, type ListColumn } from './columns.tsx';
import '../tables/table.css';

/**
 * With a `sortKey` the heading can be pressed, and the key is both sent to `onOrder` and compared
 * with `order.sort`. Without one it is plain text.
 */
export type SortableColumn<Row> = ListColumn<Row> & { sortKey: string | undefined };

export type RowsProps<Row> = {
  label: string;
  rows: readonly Row[];
  columns: readonly SortableColumn<Row>[];
  /** The column that names the row. */
  main: SortableColumn<Row> | undefined;
  /**
   * An empty object stands for the list's own order.
   */
  order: SortParams;
  onOrder: (order: SortParams) => void;
  rowKey?: (row: Row) => string | number;
  rowName: (row: Row) => string;
  onOpen?: (row: Row) => void;
  /**
   * An entry may be `false`, so a caller can write `condition && action`; such entries are dropped
   * before drawing.
   */
  rowActions?: (row: Row) => readonly (Action | false)[];
  selection?: { picks: Picks<Row>; labels?: { all?: string; one?: (row: Row) => string } };
  totalsLabel?: string;
  labels?: { open?: (row: Row) => string; actions?: string };
};

/** The rows of a `List` as a table. */
export function TableRows<Row extends object>(props: RowsProps<Row>) {
  const { rows, columns, main, selection } = props;
  const { t } = useT();
  const parts = useRowParts(props);
  // One row with actions is enough to give the whole table the extra column. Rows without them
  // then get an empty cell, which keeps the columns in line.
  const hasActions = parts.some(({ actions }) => actions);
  // -1 when no column has a total, and then the footer is not drawn at all.
  const firstTotal = columns.findIndex((column) => column.total !== undefined);
  // The label fills the space before the first total, tick column included: a first total at index
  // 2 in a list with selection gives a span of 3. It is 0 when the very first column has a total
  // and there is no selection, and the label cell is then left out.
  const labelSpan = firstTotal + (selection ? 1 : 0);
  return (
    <table className="table" aria-label={props.label} data-sort-managed="">
      <thead>
        <tr>
          {selection && (
            <th className="narrow">
              <PickBox
                picks={{ ...selection.picks, set: selection.picks.setPage }}
                rows={rows}
                aria-label={selection.labels?.all ?? t('common.selection.all')}
              />
            </th>
          )}
          {columns.map((column, place) => (
            <Heading key={place} column={column} order={props.order} onOrder={props.onOrder} />
          ))}
          {hasActions && (
            <th className="narrow">
              <span className="visually-hidden">{props.labels?.actions ?? t('common.list.actions')}</span>
            </th>
          )}
        </tr>
      </thead>
      <tbody>
        {parts.map(({ row, key, opens, tick, actions }) => (
          <tr key={key} {...opens} aria-selected={selection?.picks.has(row)}>
            {tick && <td className="narrow">{tick}</td>}
            {columns.map((column, place) => (
              <td key={place} className={columnClass(column)}>
                <Cell column={column} row={row} main={column === main} />
              </td>
            ))}
            {hasActions && <td className="narrow">{actions}</td>}
          </tr>
        ))}
      </tbody>
      {firstTotal >= 0 && (
        <tfoot>
          <tr>
            {labelSpan > 0 && <td colSpan={labelSpan}>{props.totalsLabel ?? t('common.list.total')}</td>}
            {columns.slice(firstTotal).map((column, place) => (
              <td key={place} className={columnClass(column)}>
                {column.total}
              </td>
            ))}
            {hasActions && <td />}
          </tr>
        </tfoot>
      )}
    </table>
  );
}

/** The same rows on a phone: a title with its main figure, and the other columns under it. Nothing is cut off. */
export function StackedRows<Row extends object>(props: RowsProps<Row>) {
  const { main, selection } = props;
  const { t } = useT();
  const parts = useRowParts(props);
  // `main` is found by identity, so it must be the same object as in `columns`; a copy would
  // appear again under the title.
  const columns = props.columns.filter((one) => one !== main && one.phone !== 'hidden' && one.as !== 'stamp');
  const pictures = columns.filter((column) => column.as === 'picture');
  const ends = columns.filter((column) => column.phone === 'end');
  const others = columns.filter((column) => !pictures.includes(column) && !ends.includes(column));
  // Taken from all the columns, so a total still shows when its column is the title or is hidden
  // on a phone.
  const totals = props.columns.filter((column) => column.total !== undefined);
  const cells = (some: typeof columns, row: Row) =>
    some.map((column, place) => (
      <div key={place} className={isFigure(column) ? 'num' : undefined}>
        <Cell column={column} row={row} />
      </div>
    ));
  return (
    <>
      <ul className="stacked-rows" aria-label={props.label}>
        {parts.map(({ row, key, opens, tick, actions }) => (
          <li key={key} {...opens} data-selected={selection?.picks.has(row) || undefined}>
            {tick}
            {cells(pictures, row)}
            <div className="stacked-body">
              <div className="stacked-title">{main && <Cell column={main} row={row} main />}</div>
              <div className="stacked-end">{cells(ends, row)}</div>
              <dl className="stacked-facts">
                {others
                  .filter((column) => !isBlank(cellContent(column, row)))
                  .map((column, place) => (
                    <div key={place}>
                      <dt
                        className={
                          column.as === 'status' || column.phone === 'bare' ? 'visually-hidden' : undefined
                        }
                      >
                        {column.title}
                      </dt>
                      <dd>
                        <Cell column={column} row={row} />
                      </dd>
                    </div>
                  ))}
              </dl>
            </div>
            {actions}
          </li>
        ))}
      </ul>
      {totals.length > 0 && (
        <div className="stacked-totals">
          <strong>{props.totalsLabel ?? t('common.list.total')}</strong>
          <dl className="stacked-facts">
            {totals.map((column, place) => (
              <div key={place}>
                <dt>{column.title}</dt>
                <dd className="num">{column.total}</dd>
              </div>
            ))}
          </dl>
        </div>
      )}
    </>
  );
}

/** What a row has in both layouts. */
function useRowParts<Row extends object>(props: RowsProps<Row>) {
  const { rowKey, rowName, onOpen, selection } = props;
  const { t } = useT();
  return props.rows.map((row, place) => {
    const name = rowName(row);
    const actions = props.rowActions?.(row).filter((action) => action !== false) ?? [];
    // Without `rowKey` the key is the row's `id`, and failing that its place. A place stays with
    // the position and not with the row, so after a new order React would reuse the elements for
    // other rows.
    return {
      row,
      key: rowKey?.(row) ?? ('id' in row ? String(row.id) : place),
      opens: onOpen && {
        ...openRow(() => onOpen(row)),
        'aria-label': props.labels?.open?.(row) ?? (name ? t('common.list.open', { name }) : undefined),
      },
      tick: selection && (
        <PickBox
          picks={selection.picks}
          rows={[row]}
          aria-label={selection.labels?.one?.(row) ?? t('common.selection.one', { name })}
        />
      ),
      actions: actions.length > 0 && (
        <div className="row-actions">
          <Actions items={actions} size="sm" />
        </div>
      ),
    };
  });
}

type HeadingProps<Row> = Pick<RowsProps<Row>, 'order' | 'onOrder'> & { column: SortableColumn<Row> };

/** A press sorts ascending, the next descending, the third returns to the list's own order. */
function Heading<Row>({ column, order, onOrder }: HeadingProps<Row>) {
  const { sortKey: sort, title } = column;
  if (!sort) {
    return (
      <th className={columnClass(column)}>
        {column.as === 'picture' ? <span className="visually-hidden">{title}</span> : title}
      </th>
    );
  }
  // Undefined while another column sorts the list, so the first press here starts ascending. The
  // value is also the stem of `aria-sort`: "asc" becomes "ascending".
  const dir = order.sort === sort ? order.dir : undefined;
  // From undefined to "asc", from "asc" to "desc", and from "desc" to `{}`, which drops the sort
  // key as well.
  const next = () => onOrder(dir === 'desc' ? {} : { sort, dir: dir === 'asc' ? 'desc' : 'asc' });
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Space would otherwise scroll the page.
    event.preventDefault();
    next();
  }
  return (
    <th
      className={classes('is-sortable', columnClass(column))}
      aria-sort={dir ? `${dir}ending` : 'none'}
      tabIndex={0}
      onClick={next}
      onKeyDown={onKeyDown}
    >
      {title}
    </th>
  );
}

function Cell<Row extends object>(props: { column: ListColumn<Row>; row: Row; main?: boolean }) {
  const { column, row, main = false } = props;
  const content = cellContent(column, row);
  const sub = column.sub?.(row);
  // A `cell` that returns the dash itself counts as empty too, and emptiness wins over the
  // column's own tone. `|| undefined` matters because React would write `false` into a data
  // attribute as text.
  const tone = content === EMPTY_CELL ? 'muted' : column.tone?.(row) || undefined;
  // An explicit `strong: false` takes the bold off even the main column, since `??` falls back to
  // `main` only when `strong` is not set.
  const Text = (column.strong ?? main) ? 'strong' : 'span';
  return (
    <>
      <Text data-tone={tone}>{content}</Text>
      {!isBlank(sub) && <small>{sub}</small>}
    </>
  );
}

/**
 * Figures come first; of the rest, a column with any `as` except "picture" stays on one line, and
 * one without `as` gets no class.
 */
function columnClass<Row>(column: ListColumn<Row>): string | undefined {
  if (isFigure(column)) return 'num';
  if (column.as === 'picture') return 'narrow';
  return column.as ? 'one-line' : undefined;
}

/**
 * Zero is not blank, so a count of 0 keeps its place. The dash is, which drops an empty fact on a
 * phone together with its label.
 */
function isBlank(content: ReactNode): boolean {
  return (
    content === null || content === undefined || content === false || content === '' || content === EMPTY_CELL
  );
}
