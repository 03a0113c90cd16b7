import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageRequest, PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { resolveConflict } from '../../db/outbox.ts';
import { countRows, pageOf } from '../../db/paginate.ts';
import { requireRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import type { OutboxEntry } from './records.ts';

/** The condition of the index of refused entries; a query that repeats it reads only those. */
export const REFUSED = `status <> 'synced' AND (attempts > 0 OR status <> 'pending')`;

const UNSENT_IDS = `SELECT id FROM sync_queue WHERE status IN ('pending', 'syncing', 'failed', 'conflict')`;

/** The entries that the server does not have yet, oldest first. */
export function listOutbox({ db }: ServiceContext, request: PageRequest): PageResult<OutboxEntry> {
  const { page, pageSize } = pageOf(request);
  const rows = db
    .prepare<OutboxEntry>(
      `SELECT id, entity, operation, status, last_error, attempts, created_at FROM sync_queue
       WHERE id IN (${UNSENT_IDS} ORDER BY id LIMIT ? OFFSET ?) ORDER BY id`,
    )
    .all(pageSize, (page - 1) * pageSize);
  return { rows, total: countRows(db, UNSENT_IDS, []), page, pageSize };
}

const START_AGAIN = `UPDATE sync_queue
  SET status = 'pending', attempts = 0, next_attempt_at = NULL, last_error = NULL, updated_at = ?`;

/**
 * Makes every entry due that the server refused, also those in conflict: no screen settles them one by one, and each
 * holds sync up. Returns their number.
 */
export function retryFailed({ db }: ServiceContext): number {
  return db
    .prepare(
      `${START_AGAIN} WHERE id IN (SELECT id FROM sync_queue WHERE ${REFUSED}) AND status <> 'syncing'`,
    )
    .run(now()).changes;
}

/** Early versions counted a lost connection as a refusal. Returns how many such entries wait again. */
export function recoverTransportFailures({ db }: ServiceContext): number {
  return db
    .prepare(
      `${START_AGAIN} WHERE id IN (SELECT id FROM sync_queue WHERE ${REFUSED})
         AND status IN ('failed', 'pending') AND attempts > 0
         AND (last_error GLOB 'Could not reach the server*' OR last_error GLOB '*did not respond in time*'
           OR last_error GLOB 'Server returned 5*'
           OR last_error IN ('Server Error', 'Service Unavailable', 'Too Many Attempts.'))`,
    )
    .run(now()).changes;
}

export function settleConflict(
  ctx: ServiceContext,
  { id, resolution }: { id: number; resolution: string },
): void {
  // Sending a closed entry again would bring back an old state of its record.
  if (requireRow(ctx, 'sync_queue', id, msg('errors.sync.entry_missing')).status === 'synced') return;
  resolveConflict(ctx, id, resolution);
}

export function hasWaitingEntry(db: NodeSqliteDriver, entity: string, uuid: string): boolean {
  const sql = `SELECT 1 FROM sync_queue WHERE entity = ? AND entity_uuid = ? AND +status IN ('pending', 'syncing')`;
  return db.prepare(sql).get(entity, uuid) !== undefined;
}
