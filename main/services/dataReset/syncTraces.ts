import type { NodeSqliteDriver } from '../../db/driver.ts';
import { columnNames } from '../../db/links.ts';
import { entityShared, SYNC_TABLES } from '../../db/syncEntities.ts';
import { parseJson } from '../../json.ts';
import type { SyncChange } from '../cloud/wire.ts';
import { countRows, GROUP_OF_TABLE, KEEP_ROWS, OWNER_ROLE_IDS, type ResetGroupKey } from './groups.ts';
import type { Marks } from './marking.ts';
import type { DataResetEntity, ResetPlan } from './records.ts';

/** Whatever sync knows of the marked rows, and could otherwise bring back. */

function hasUuid(db: NodeSqliteDriver, table: string): boolean {
  return columnNames(db, table).includes('uuid');
}

/** What the cloud service must clear. Child tables travel inside their parents and need no entry. */
export function markedEntities(
  db: NodeSqliteDriver,
  marks: Marks,
  tables: ResetPlan['tables'],
): DataResetEntity[] {
  return tables
    .filter(({ table }) => SYNC_TABLES.has(table) && hasUuid(db, table))
    .map(({ table, rows }) => {
      const all = !KEEP_ROWS.has(table) && rows === countRows(db, table);
      const marked = all
        ? []
        : db.prepare<{ uuid: string | null }>(`SELECT uuid FROM ${marks.rows(table)}`).all();
      return { entity: table, all, uuids: marked.flatMap(({ uuid }) => uuid ?? []) };
    });
}

/** Drops the changes from other devices that still wait for a related record. An owner's stays, as owners do. */
export function dropDeferredArrivals(db: NodeSqliteDriver, chosen: ReadonlySet<ResetGroupKey>): void {
  const ownerRoles = db
    .prepare<{ uuid: string }>(`SELECT uuid FROM roles WHERE id IN (${OWNER_ROLE_IDS})`)
    .all();
  const isOwner = ({ entity, payload }: Partial<SyncChange>) =>
    entity === 'users' &&
    Array.isArray(payload?.roles) &&
    payload.roles.some((role) => ownerRoles.some(({ uuid }) => uuid === role?.role_id__uuid));

  const waiting = db
    .prepare<{ key: string; value: string | null }>(
      `SELECT key, value FROM sync_state WHERE key GLOB 'deferred_arrival:*'`,
    )
    .all();
  for (const { key, value } of waiting) {
    const change = (parseJson(value) ?? {}) as Partial<SyncChange>;
    const group = GROUP_OF_TABLE.get(change.entity ?? '');
    if (group && chosen.has(group) && !isOwner(change))
      db.prepare('DELETE FROM sync_state WHERE key = ?').run(key);
  }
}

/**
 * Notes rows that are to be sent. The sync engine queues them in slices: at once, they would hold up the tills. A note with a value
 * names an error.
 */
export function noteForSync(db: NodeSqliteDriver, table: string, rows: string): void {
  if (!entityShared(db, table)) return;
  db.exec(`INSERT OR REPLACE INTO sync_state (key) SELECT 'dirty_sync:${table}:' || id FROM ${rows}`);
}

/** Drops the uploads and the custom field values of a table's marked rows. */
export function dropTraces(db: NodeSqliteDriver, marks: Marks, table: string): void {
  const ids = `SELECT CAST(rowid AS TEXT) FROM ${marks.rows(table)}`;
  const uuids = hasUuid(db, table) ? `SELECT uuid FROM ${marks.rows(table)}` : null;
  const dirty = `dirty_sync:${table}:`;
  db.prepare(`DELETE FROM sync_state WHERE key GLOB ? AND substr(key, ?) IN (${ids})`).run(
    `${dirty}*`,
    dirty.length + 1,
  );
  if (uuids) dropUploads(db, table, uuids);

  if (!db.prepare('SELECT 1 FROM custom_field_values WHERE module = ?').get(table)) return;
  const keys = uuids ? `${ids} UNION ALL ${uuids}` : ids;
  const values = `custom_field_values WHERE module = '${table}' AND record_key IN (${keys})`;
  dropUploads(db, 'custom_field_values', `SELECT uuid FROM ${values}`);
  db.prepare(`DELETE FROM ${values}`).run();
}

function dropUploads(db: NodeSqliteDriver, entity: string, uuids: string): void {
  if (!db.prepare('SELECT 1 FROM sync_queue WHERE entity = ?').get(entity)) return;
  db.prepare(`DELETE FROM sync_queue WHERE entity = ? AND entity_uuid IN (${uuids})`).run(entity);
}
