import type { UpdateStatus } from '../../../shared/updates/updates.ts';

/** "ready" is downloaded, and goes in at a restart. "reload" and "store" are for browsers and phones. */
export type UpdateStage = 'deferred' | 'downloading' | 'manual' | 'ready' | 'reload' | 'store';

/** Null when there is no update to show. */
export function updateStage(status: UpdateStatus | null | undefined): UpdateStage | null {
  if (!status?.supported || !status.available) return null;
  const { mode, downloaded } = status;
  if (mode === 'reload' || mode === 'store') return mode;
  if (status.deferred && mode !== 'manual' && !downloaded) return 'deferred';
  if (status.downloading && !downloaded) return 'downloading';
  return mode === 'manual' || !downloaded ? 'manual' : 'ready';
}
