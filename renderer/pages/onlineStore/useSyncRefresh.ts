import { useEffect, useEffectEvent } from 'react';

import { onEvent } from '../../core/calls.ts';
import { useLive } from '../../core/queries.ts';

/** Refreshes at intervals while the window is visible, and whenever the engine has run jobs. */
export function useSyncRefresh(refresh: () => unknown, everyMs: number): void {
  useLive(refresh, { everyMs });
  const refreshNow = useEffectEvent(refresh);
  useEffect(() => onEvent('event.wooStatus', () => void refreshNow()), []);
}
