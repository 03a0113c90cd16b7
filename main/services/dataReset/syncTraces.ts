import type { NodeSqliteDriver } from '../../db/driver.ts';
import { columnNames } from '../../db/links.ts';
import { SYNC_TABLES } from '../../db/syncEntities.ts';
import { parseJson } from '../../json.ts';
import type { SyncChange } from '../cloud/wire.ts';
import { GROUP_OF_TABLE, KEEP_ROWS, OWNER_ROLE_IDS, type ResetGroupKey } from './groups.ts';
import { isMarked } from './marking.ts';
import type { DataResetEntity } from './records.ts';

/** Whatever sync knows of the marked rows, and could otherwise bring back. */

function hasUuid(db: NodeSqliteDriver, table: string): boolean {
  return columnNames(db, table).includes('uuid');
}

function markedUuids(table: string): string {
  return `SELECT uuid FROM ${table} WHERE ${isMarked(table)} AND uuid IS NOT NULL`;
}

/** What the cloud service must clear. Child tables travel inside their parents and need no entry. */
export function markedEntities(db: NodeSqliteDriver, tables: readonly string[]): DataResetEntity[] {
  return tables
    .filter((table) => SYNC_TABLES.has(table) && hasUuid(db, table))
    .map((entity) => {
      const all =
        !KEEP_ROWS.has(entity) && !db.prepare(`SELECT 1 FROM ${entity} WHERE NOT ${isMarked(entity)}`).get();
      const rows = all ? [] : db.prepare<{ uuid: string }>(markedUuids(entity)).all();
      return { entity, all, uuids: rows.map(({ uuid }) => uuid) };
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

/** Drops the uploads and the custom field values of a table's marked rows. */
export function dropTraces(db: NodeSqliteDriver, table: string): void {
  const dirty = `dirty_sync:${table}:`;
  db.prepare(
    `DELETE FROM sync_state WHERE key GLOB ?
       AND CAST(substr(key, ?) AS INTEGER) IN (SELECT rid FROM temp.zvl_reset_marked WHERE tbl = ?)`,
  ).run(`${dirty}*`, dirty.length + 1, table);

  const keys = [`SELECT CAST(rowid AS TEXT) FROM ${table} WHERE ${isMarked(table)}`];
  if (hasUuid(db, table)) {
    keys.push(markedUuids(table));
    dropUploads(db, table, markedUuids(table));
  }
  if (!db.prepare('SELECT 1 FROM custom_field_values WHERE module = ?').get(table)) return;
  const values = `custom_field_values WHERE module = '${table}' AND record_key IN (${keys.join(' UNION ALL ')})`;
  dropUploads(db, 'custom_field_values', `SELECT uuid FROM ${values}`);
  db.prepare(`DELETE FROM ${values}`).run();
}

function dropUploads(db: NodeSqliteDriver, entity: string, uuids: string): void {
  db.prepare(`DELETE FROM sync_queue WHERE entity = ? AND entity_uuid IN (${uuids})`).run(entity);
}
