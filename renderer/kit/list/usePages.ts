import { useEffect, useRef } from 'react';
import type { ChannelAnswer } from '../../../main/ipc/answers.ts';
import type { Channel } from '../../../main/ipc/contract.ts';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { PageRequest, PageResult } from '../../../shared/paging.ts';
import { type Query, useQuery } from '../../core/queries.ts';
import { usePageSize } from '../../theme/pageSize.ts';
import type { PaginationProps } from '../tables/Pagination.tsx';
import type { SortParams } from '../tables/tableSort.ts';
import { useAddress } from './useAddress.ts';

/** The channels that answer one page of a list. */
export type PagedChannel = {
  [C in Channel]: ChannelAnswer<C> extends PageResult<unknown> ? C : never;
}[Channel];

/** What a `List` takes to page and sort through the main process. */
export type Paging = PaginationProps & { order: SortParams; onOrder: (order: SortParams) => void };

export type Pages<Answer extends PageResult<unknown>> = {
  /** Its `data` is the whole answer, with whatever comes beside the rows. */
  query: Query<Answer>;
  /** Empty until the first answer. */
  rows: Answer['rows'];
  paging: Paging;
};

const NO_ROWS: never[] = [];

/**
 * A long list, one page at a time; spread the result into `<List>`. Page and order live in the address (not with
 * `local`), and the previous rows stay until the next are there. A `sort` in the payload is the order while no heading
 * is chosen. `name` is the one under which this computer remembers the page size.
 */
export function usePages<C extends PagedChannel>(
  name: string,
  channel: C,
  payload: Omit<ChannelInput<C>, 'page' | 'pageSize'> & Pick<PageRequest, 'sort' | 'dir'>,
  { local = false, enabled = true } = {},
): Pages<ChannelAnswer<C>> {
  const { params, set } = useAddress(local);
  const { pageSize, set: onPageSize } = usePageSize(name, () => set({ page: null }));
  const page = Number(/^[1-9]\d{0,8}$/.exec(params.get('page') ?? '')?.[0] ?? 1);
  const sort = /^\w{1,40}$/.exec(params.get('sort') ?? '')?.[0];
  const order: SortParams = sort ? { sort, dir: params.get('dir') === 'desc' ? 'desc' : 'asc' } : {};
  const onPage = (next: number) => set({ page: next > 1 ? String(next) : null });

  const request = { ...payload, ...order, page, pageSize } as ChannelInput<C>;
  const query = useQuery(channel, request, { keepPrevious: true, enabled });
  const total = query.data?.total ?? 0;

  // Filters in the address reset the page themselves. This covers a payload that changed for another reason, and a
  // last page whose rows were deleted.
  const now = { asked: JSON.stringify(payload), address: params.toString() };
  const before = useRef(now);
  const lastPage = Math.max(1, Math.ceil(total / pageSize));
  useEffect(() => {
    const changed = before.current.asked !== now.asked;
    const moved = before.current.address !== now.address;
    before.current = now;
    if (changed && !moved && page > 1) onPage(1);
    else if (!changed && !moved && query.data && !query.loading && page > lastPage) onPage(lastPage);
  });

  return {
    query,
    rows: query.data?.rows ?? NO_ROWS,
    paging: {
      page,
      pageSize,
      total,
      onPage,
      onPageSize,
      order,
      onOrder: (next) => set({ sort: next.sort, dir: next.dir, page: null }),
    },
  };
}
