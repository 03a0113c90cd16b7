import { english } from '../../../shared/i18n/english.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { SyncBlock, SyncStatus } from '../../../shared/sync/syncStatus.ts';
import { describeRecord } from '../../db/describeRecord.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { parseJson } from '../../json.ts';
import type { SyncChange } from '../cloud/wire.ts';
import { REFUSED } from './queue.ts';
import {
  BLOCKED_PULL,
  countStateEntries,
  DEFERRED_ARRIVAL,
  DIRTY_ROW,
  LAST_PULL_AT,
  LAST_PUSH_AT,
  readState,
  stateEntries,
} from './state.ts';

/** The note that a row leaves when it could not be queued. */
export type DirtyRow = { entity: string; rowId: number; error: string; since: string };

const DAY_MS = 86_400_000;

export const REJECTED = english('errors.stored.sync_rejected');

/** The part of the status that the database knows. */
export function storedStatus(
  db: NodeSqliteDriver,
): Omit<SyncStatus, 'enabled' | 'online' | 'last_error' | 'in_progress' | 'clock_ahead_ms'> {
  const entries = db.prepare<{ count: number }>('SELECT COUNT(*) AS count FROM sync_queue WHERE status = ?');
  const count = (status: string) => entries.get(status)!.count;
  return {
    pending: count('pending') + count('syncing') + countStateEntries(db, DIRTY_ROW),
    failed: count('failed'),
    conflicts: count('conflict'),
    last_push_at: readState(db, LAST_PUSH_AT),
    last_pull_at: readState(db, LAST_PULL_AT),
    // A change that cannot be applied comes first, since all later ones wait behind it.
    blocked: blockedPull(db) ?? dirtyRow(db) ?? deferredArrival(db) ?? refusedEntry(db) ?? null,
  };
}

/** A stored JSON object; undefined when the text is damaged. */
export function parseStored<T>(text: string | null | undefined): T | undefined {
  const value = parseJson(text);
  return isPlainObject(value) ? (value as T) : undefined;
}

export function blockedPull(db: NodeSqliteDriver): SyncBlock | undefined {
  return parseStored(readState(db, BLOCKED_PULL));
}

function firstStored<T>(db: NodeSqliteDriver, prefix: string): T | undefined {
  for (let [entry] = stateEntries(db, prefix, 1); entry; [entry] = stateEntries(db, prefix, 1, entry.key)) {
    const value = parseStored<T>(entry.value);
    if (value) return value;
  }
  return undefined;
}

function dirtyRow(db: NodeSqliteDriver): SyncBlock | undefined {
  const note = firstStored<DirtyRow>(db, DIRTY_ROW);
  if (!note) return undefined;
  const { entity, rowId, error, since } = note;
  return { direction: 'push', entity, label: `${entity} ${rowId}`, error, since };
}

function deferredArrival(db: NodeSqliteDriver): SyncBlock | undefined {
  const change = firstStored<SyncChange>(db, DEFERRED_ARRIVAL);
  if (!change) return undefined;
  const { entity, entity_uuid, payload, updated_at } = change;
  const label = describeRecord(entity, entity_uuid, payload);
  return {
    direction: 'pull',
    entity,
    label,
    error: english('errors.stored.sync_waits_for_record'),
    since: updated_at,
  };
}

/**
 * A change that has waited for a day when a pass fails. Such a failure hardly ends by itself, and meanwhile the other
 * computers lack what was sold here. What the server doesn't know yet has a time for its next attempt.
 */
export function overdueEntry(db: NodeSqliteDriver, error: string): SyncBlock | null {
  const entry = db
    .prepare<Tables['sync_queue']>(
      `SELECT * FROM sync_queue WHERE status = 'pending' AND next_attempt_at IS NULL ORDER BY id LIMIT 1`,
    )
    .get();
  return entry && Date.now() - Date.parse(entry.created_at) > DAY_MS ? blockOf(entry, error) : null;
}

function refusedEntry(db: NodeSqliteDriver): SyncBlock | undefined {
  const entry = db
    .prepare<Tables['sync_queue']>(
      `SELECT * FROM sync_queue WHERE ${REFUSED}
         AND (+status IN ('failed', 'conflict') OR (+status = 'pending' AND last_error IS NOT NULL))
       ORDER BY id LIMIT 1`,
    )
    .get();
  return entry && blockOf(entry, entry.last_error || REJECTED);
}

function blockOf(entry: Tables['sync_queue'], error: string): SyncBlock {
  const { entity, entity_uuid, payload_json, created_at } = entry;
  const label = describeRecord(entity, entity_uuid, parseJson(payload_json));
  return { direction: 'push', entity, label, error, since: created_at };
}
