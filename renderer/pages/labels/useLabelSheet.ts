import { useMemo } from 'react';

import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { useQuery } from '../../core/queries.ts';
import { useDebounced } from '../../kit/index.ts';

export type SheetRequest = ChannelInput<'labels.render'>;

const PAUSE_MS = 120;

/** Draws labels once the editing pauses. The last answer stays after a failure, and while there is no item. */
export function useLabelSheet(request: SheetRequest) {
  const settled = useDebounced(JSON.stringify(request), PAUSE_MS);
  const asked = useMemo((): SheetRequest => JSON.parse(settled), [settled]);
  // Not live: every sale on another till would draw thousands of labels again. A print asks afresh.
  return useQuery('labels.render', asked, {
    enabled: asked.items.length > 0,
    keepPrevious: true,
    live: false,
  });
}
