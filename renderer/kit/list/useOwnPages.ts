import { useState } from 'react';
import { usePageSize } from '../../theme/pageSize.ts';
import { useResetOnChange } from '../hooks.ts';
import type { PaginationProps } from '../tables/Pagination.tsx';

/** Pages of a list that holds all its rows. Another `view` (order or filters) starts at the first page. */
export function useOwnPages(
  name: string | undefined,
  total: number,
  view: string,
): PaginationProps | undefined {
  const [wanted, onPage] = useState(1);
  const { pageSize, set: onPageSize } = usePageSize(name ?? '', () => onPage(1));
  useResetOnChange(view, () => onPage(1));
  if (!name) return undefined;
  const page = Math.min(wanted, Math.max(1, Math.ceil(total / pageSize)));
  return { page, pageSize, total, onPage, onPageSize };
}
