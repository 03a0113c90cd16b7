import { useState } from 'react';
import { usePageSize } from '../../theme/pageSize.ts';
import { useResetOnChange } from '../hooks.ts';
import type { PaginationProps } from '../tables/Pagination.tsx';

/** A list that names no pages is shown whole up to this length: a table of a thousand rows holds up the window. */
const MOST_AT_ONCE = 100;

/** Pages of a list that holds all its rows. Another `view` (order or filters) starts at the first page. */
export function useOwnPages(
  name: string | undefined,
  total: number,
  view: string,
): PaginationProps | undefined {
  const [wanted, onPage] = useState(1);
  const chosen = usePageSize(name ?? '', () => onPage(1));
  useResetOnChange(view, () => onPage(1));
  if (!name && total <= MOST_AT_ONCE) return undefined;
  const pageSize = name ? chosen.pageSize : MOST_AT_ONCE;
  const page = Math.min(wanted, Math.max(1, Math.ceil(total / pageSize)));
  return { page, pageSize, total, onPage, onPageSize: name ? chosen.set : undefined };
}
