/*
 * Sorts all the rows in memory and cuts out the page to draw; a new order starts again at page 1.
 * Until the rows arrive, null is treated as an empty list.
 */
import { useMemo, useState } from 'react';
import { usePageSize } from '../../theme/pageSize.ts';
import { type SortKey, sortedBy } from '../sortKeys.ts';
import type { SortParams } from '../tableSort.ts';
import type { Paging } from './usePages.ts';

/** `usePages` for a channel that answers all its rows at once, too many to draw. Columns sort by their `field`. */
export function useLocalPages<Row extends Record<string, SortKey>>(
  name: string,
  all: readonly Row[] | null,
): { rows: readonly Row[]; paging: Paging } {
  const [asked, onPage] = useState(1);
  const [order, setOrder] = useState<SortParams>({});
  const { pageSize, set: onPageSize } = usePageSize(name, () => onPage(1));
  const sorted = useMemo(() => {
    const { sort, dir } = order;
    return all && sort ? sortedBy(all, (row) => row[sort] ?? null, dir === 'desc') : (all ?? []);
  }, [all, order]);
  // Clamped on each render, as the rows may become fewer: 45 rows by 20 make 3 pages, so an asked
  // 5 becomes 3. No rows still give page 1.
  const page = Math.max(1, Math.min(asked, Math.ceil(sorted.length / pageSize)));

  function onOrder(next: SortParams) {
    setOrder(next);
    onPage(1);
  }

  return {
    rows: sorted.slice((page - 1) * pageSize, page * pageSize),
    paging: { page, pageSize, total: sorted.length, onPage, onPageSize, order, onOrder },
  };
}
