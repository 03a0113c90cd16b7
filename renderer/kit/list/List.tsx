import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import type { Query } from '../../core/queries.ts';
import { useSurface } from '../../theme/screen.ts';
import type { Action } from '../buttons/Actions.tsx';
import { Button } from '../buttons/Button.tsx';
import { Card } from '../Card.tsx';
import { Select } from '../choices/Choices.tsx';
import { useRootAttribute } from '../hooks.ts';
import { Field } from '../inputs/Field.tsx';
import { EmptyState, type EmptyStateProps, ErrorState, TableSkeleton } from '../states.tsx';
import { Pagination } from '../tables/Pagination.tsx';
import { PickBar, type Picks } from '../tables/Picks.tsx';
import type { SortParams } from '../tables/tableSort.ts';
import { type ListColumn, sortedRows, sortKeyFor } from './columns.tsx';
import { FilterBar } from './FilterBar.tsx';
import { type RowsProps, type SortableColumn, StackedRows, TableRows } from './rows.tsx';
import type { Filters } from './useFilters.ts';
import { useOwnPages } from './useOwnPages.ts';
import type { Paging } from './usePages.ts';
import './list.css';

export type ListSelection<Row> = {
  picks: Picks<Row>;
  /** What can be done with the selected rows; shown in a bar while there are any. */
  actions: ReactNode;
  /** In place of "Select all", "Select {name}", "2 selected", "Clear selection" and the name of the bar. */
  labels?: { all?: string; one?: (row: Row) => string; count?: string; clear?: string; bar?: string };
};

export type ListProps<Row> = {
  /** Names the table for a screen reader. */
  label: string;
  rows: readonly Row[] | null | undefined;
  /** The query behind the rows: the list shows its placeholder, and its failure with a retry. */
  query?: Pick<Query<unknown>, 'data' | 'error' | 'refresh'>;
  /** From `usePages`. Without it the list holds all its rows and sorts them itself. */
  paging?: Paging;
  /**
   * For a list that holds thousands of rows itself: remembers under this name how many a page shows. Without it, pages
   * begin when there are more than a hundred.
   */
  pagedAs?: string;
  /** A column that is not shown is `false`. */
  columns: readonly (ListColumn<NoInfer<Row>> | false)[];
  filters?: Filters;
  /** At the far end of the filter bar. */
  barEnd?: ReactNode;
  empty: EmptyStateProps;
  /** For rows without an `id`. */
  rowKey?: (row: Row) => string | number;
  /** For "Open {name}" and "Select {name}"; by default the field of the main column. */
  rowName?: (row: Row) => string;
  onOpen?: (row: Row) => void;
  /** The buttons at the end of a row. What the person may not do is `false`. */
  rowActions?: (row: Row) => readonly (Action | false)[];
  selection?: ListSelection<NoInfer<Row>> | false;
  /** Heads the totals row, which shows when a column has a `total`. */
  totalsLabel?: string;
  /** In place of "Open {name}", the hidden heading "Actions" and "Clear filters". */
  labels?: { open?: (row: Row) => string; actions?: string; clearFilters?: string };
};

/**
 * A list of records: filter bar, table, totals and pager, with its loading, empty and failed states. Directly inside a
 * `Page` it fills the window and only its rows scroll; anywhere else it is as high as its rows.
 */
export function List<Row extends object>(props: ListProps<Row>) {
  const { query, paging, filters, selection } = props;
  const { isPhone } = useSurface();
  const [ownOrder, setOwnOrder] = useState<SortParams>({});
  const order = paging?.order ?? ownOrder;
  const onOrder = paging?.onOrder ?? setOwnOrder;

  const given = props.rows ?? [];
  const columns = props.columns
    .filter((column) => column !== false)
    .map((column) => ({ ...column, sortKey: sortKeyFor(column, given, paging !== undefined) }));
  const sortedBy = !paging && order.sort && columns.find((column) => column.sortKey === order.sort);
  const sorted = sortedBy ? sortedRows(given, sortedBy, order.dir === 'desc') : given;
  const view = JSON.stringify([order, filters?.values]);
  const own = useOwnPages(props.pagedAs, paging ? 0 : sorted.length, view);
  const rows = own ? sorted.slice((own.page - 1) * own.pageSize, own.page * own.pageSize) : sorted;
  const pages = paging ?? own;

  const scroller = useRef<HTMLDivElement>(null);
  useScrollToStart(scroller, `${pages?.page} ${pages?.pageSize} ${view}`);

  const main = columns.find((column) => column.main) ?? columns.find((column) => column.as !== 'picture');
  const shown: RowsProps<Row> = {
    ...props,
    rows,
    columns,
    main,
    order,
    onOrder,
    selection: selection || undefined,
    rowName: props.rowName ?? ((row) => String((main?.field && row[main.field]) ?? '')),
  };
  // A page beyond the last has no rows for a moment, although the list is not empty.
  const loading =
    (query ? query.data === null : !props.rows) || (rows.length === 0 && Boolean(paging?.total));

  function body() {
    if (query?.error) return <ErrorState message={query.error} onRetry={query.refresh} />;
    if (loading) return <TableSkeleton rows={8} cols={isPhone ? 2 : Math.max(2, columns.length)} />;
    if (rows.length === 0) return <NoRows filters={filters} empty={props.empty} />;
    return isPhone ? <StackedRows {...shown} /> : <TableRows {...shown} />;
  }

  const sortable = columns.filter((column) => column.sortKey);
  return (
    <Card padded={false} className="list">
      <FilterBar
        filters={filters}
        end={props.barEnd}
        clearLabel={props.labels?.clearFilters}
        sort={
          filters && sortable.length > 0 && <SortField columns={sortable} order={order} onOrder={onOrder} />
        }
      />
      {/* Rows that open nothing take no focus, so the frame does, for scrolling by keyboard. */}
      <div className="list-rows" ref={scroller} tabIndex={props.onOpen || isPhone ? undefined : 0}>
        {body()}
      </div>
      <div className="list-foot" data-no-print>
        {selection && selection.picks.picked.length > 0 && <SelectionBar {...selection} />}
        {pages && !query?.error && <Pagination {...pages} />}
      </div>
    </Card>
  );
}

/** What somebody looks for may be among the rows that a list leaves out by itself, such as finished work. */
function NoRows({ filters, empty }: Pick<ListProps<unknown>, 'filters' | 'empty'>) {
  const { t } = useT();
  const hiding = Object.entries(filters?.definitions ?? {}).find(
    ([key, { kind, initial }]) => kind === 'toggle' && initial && filters?.values[key],
  );
  if (!filters?.active || !hiding) return <EmptyState {...empty} />;
  const [key, { label }] = hiding;
  return (
    <EmptyState
      icon={empty.icon}
      title={t('common.state.nothing_matches')}
      action={
        <Button onClick={() => filters.set({ [key]: false })}>
          {t('common.filters.turn_off', { filter: label })}
        </Button>
      }
    />
  );
}

/** Another page, order or filter starts at its first row, whether the rows or the whole page scroll. */
function useScrollToStart(scroller: { current: HTMLElement | null }, view: string): void {
  const shown = useRef(view);
  useLayoutEffect(() => {
    if (shown.current === view) return;
    shown.current = view;
    scroller.current?.scrollTo({ top: 0 });
    const list = scroller.current?.parentElement;
    const top = list?.closest('#page, .sheet-body')?.getBoundingClientRect().top ?? 0;
    if (list && list.getBoundingClientRect().top < top) list.scrollIntoView({ block: 'start' });
  }, [scroller, view]);
}

function SelectionBar<Row>({ picks, actions, labels }: ListSelection<Row>) {
  const { t } = useT();
  useRootAttribute('data-picking');
  return (
    <PickBar aria-label={labels?.bar ?? t('common.selection.label')}>
      <strong>{labels?.count ?? t('common.selection.count', { count: picks.picked.length })}</strong>
      {actions}
      <Button type="button" size="sm" variant="subtle" className="push" onClick={picks.clear}>
        {labels?.clear ?? t('common.selection.clear')}
      </Button>
    </PickBar>
  );
}

type SortFieldProps<Row> = Pick<Paging, 'order' | 'onOrder'> & { columns: readonly SortableColumn<Row>[] };

function SortField<Row>({ columns, order, onOrder }: SortFieldProps<Row>) {
  const { t } = useT();
  const choices = columns.flatMap(({ title, sortKey }) =>
    (['asc', 'desc'] as const).map((dir) => ({ sort: sortKey, dir, title })),
  );
  return (
    <Field label={t('common.sort.label')}>
      <Select
        value={choices.findIndex(({ sort, dir }) => sort === order.sort && dir === order.dir)}
        onChange={(event) => {
          const chosen = choices[Number(event.target.value)];
          onOrder(chosen ? { sort: chosen.sort, dir: chosen.dir } : {});
        }}
      >
        <option value={-1}>{t('common.sort.default')}</option>
        {choices.map(({ title, dir }, place) => (
          <option key={place} value={place}>
            {t(`common.sort.${dir}`, { column: title })}
          </option>
        ))}
      </Select>
    </Field>
  );
}
