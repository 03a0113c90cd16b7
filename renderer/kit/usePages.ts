import { useState } from 'react';
import type { ChannelAnswer, ServedChannel } from '../../main/ipc/answers.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { PageRequest, PageResult } from '../../shared/paging.ts';
import { useQuery } from '../core/queries.ts';
import { usePageSize } from '../theme/pageSize.ts';
import { useResetOnChange } from './hooks.ts';
import { useServerSort } from './tableSort.ts';

/** The channels that answer one page of a list. */
export type PagedChannel = {
  [C in ServedChannel]: ChannelAnswer<C> extends PageResult<unknown> ? C : never;
}[ServedChannel];

/**
 * A long list, one page at a time: the query for `Loaded`, what its table takes to sort it, and what its
 * `Pagination` takes. The last page stays in sight until the next one is there; another filter, order or page size
 * starts again at the first. `name` is the one under which this computer remembers the page size.
 */
export function usePages<C extends PagedChannel>(
  name: string,
  channel: C,
  filter: Omit<ChannelInput<C>, keyof PageRequest>,
) {
  const [page, setPage] = useState(1);
  const { pageSize, set: onPageSize } = usePageSize(name);
  const { params, table } = useServerSort(() => setPage(1));
  useResetOnChange(JSON.stringify([filter, pageSize]), () => setPage(1));

  const request = { ...filter, ...params, page, pageSize } as ChannelInput<C>;
  const query = useQuery(channel, request, { keepPrevious: true });
  const total = query.data?.total ?? 0;
  // The last rows of the last page are gone.
  const last = Math.max(1, Math.ceil(total / pageSize));
  if (query.data && !query.loading && page > last) setPage(last);

  return { query, table, pagination: { page, pageSize, total, onPage: setPage, onPageSize } };
}
