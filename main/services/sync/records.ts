import type { PageResult } from '../../../shared/paging.ts';
import type { SyncStatus } from '../../../shared/sync/syncStatus.ts';

export interface SyncAnswers {
  'sync.connectionRestored': { ok: true };
  'sync.status': SyncStatus;
  'sync.runNow': SyncStatus;
  /** Null when the cloud service cannot be asked. */
  'sync.devices': TillSyncSummary | null;
  /** The cloud service's reply. */
  'sync.requestAll': unknown;
  'sync.queue': PageResult<OutboxEntry>;
  'sync.retryFailed': { retried: number };
  'sync.resolveConflict': SyncStatus;
}

export type TillSyncSummary = {
  tills: number;
  never_synced: number;
  last_synced_at: string | null;
  /** When every till was last asked to sync. */
  sync_requested_at: string | null;
};

export type OutboxEntry = {
  id: number;
  entity: string;
  operation: 'upsert' | 'delete';
  status: 'pending' | 'syncing' | 'failed' | 'conflict';
  last_error: string | null;
  attempts: number;
  created_at: string;
};
