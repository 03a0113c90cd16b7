import { useEffect } from 'react';

import { onEvent } from '../../core/calls.ts';
import { useQuery } from '../../core/queries.ts';

/** Follows a new platform configuration, which arrives without a write to the database. */
export function usePlatformStatus() {
  const query = useQuery('platform.status');
  const { revalidate } = query;
  useEffect(() => onEvent('event.platformChanged', revalidate), [revalidate]);
  return query;
}
