import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { columnNames, resolveLinks } from '../../db/links.ts';
import { NEW_COLUMNS, type NewColumns, newColumns } from '../../db/newColumns.ts';
import { SYNC_ENTITIES, type SyncEntity, syncEntity } from '../../db/syncEntities.ts';
import type { TableName } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import type { SyncChange } from '../cloud/wire.ts';
import { arrivingChildren, replaceChildren } from './arrival/children.ts';
import { keepOwnColumns, type Payload, rowFrom, shapeOf } from './arrival/shapes.ts';
import { addId, arrivalsOf } from './arrival/workOut.ts';
import {
  CATCHUP_CURSOR,
  CATCHUP_ENTITIES,
  cursorPosition,
  deleteState,
  readState,
  writeState,
} from './state.ts';
import { parseStored } from './status.ts';

/**
 * A computer that isn't updated yet leaves out what newer ones send in columns and tables that it lacks. Once it is updated,
 * it reads those records again.
 */

/** Computers of one business are hardly ever updated further apart. */
const UPDATES_APART = 30 * 86_400_000;

/** In `sync_state`: what a database was when its update began. An interrupted one is completed at the next start. */
const UPDATED_FROM = 'updated_from';
type Schema = { updated_at: string; columns: Readonly<Record<string, readonly string[]>> };

const tablesOf = ({ table, children }: SyncEntity): TableName[] => [
  table,
  ...children.map((child) => child.table),
];

const hasNewColumns = (entity: SyncEntity, { columns }: Pick<NewColumns, 'columns'>) =>
  tablesOf(entity).some((table) => columns[table]);

/** The synced columns of a database that is about to be updated. Null when it is new, or from before there was sync. */
export function schemaBefore(db: NodeSqliteDriver, isDue: boolean): (Schema & { resumes?: true }) | null {
  if (columnNames(db, 'sync_state').length === 0) return null;
  const interrupted = parseStored<Schema>(readState(db, UPDATED_FROM));
  if (interrupted) return { ...interrupted, resumes: true };
  const { updated_at } = db
    .prepare<{ updated_at: string }>('SELECT MAX(applied_at) AS updated_at FROM schema_migrations')
    .get()!;
  const tables = SYNC_ENTITIES.flatMap(tablesOf);
  const columns = Object.fromEntries(tables.map((table) => [table, columnNames(db, table)]));
  if (isDue) writeState(db, UPDATED_FROM, JSON.stringify({ updated_at, columns } satisfies Schema));
  return { updated_at, columns };
}

/** Has the records read again that may have arrived without the columns which were added since. */
export function askForNewColumns(db: NodeSqliteDriver, before: Schema): void {
  // What the update before added may not have been read yet.
  const { columns: unread = {}, since = now() } = newColumns(db) ?? {};
  const columns = { ...unread };
  for (const [table, had] of Object.entries(before.columns)) {
    const added = columnNames(db, table).filter((column) => !had.includes(column));
    if (added.length > 0) columns[table] = [...(unread[table] ?? []), ...added];
  }
  const entities = SYNC_ENTITIES.filter((entity) => hasNewColumns(entity, { columns }));
  db.transaction(() => {
    deleteState(db, UPDATED_FROM);
    if (entities.length === 0 || !hasSynced(db)) return;
    const listed = parseJson(readState(db, CATCHUP_ENTITIES));
    // What was still to be read goes on from where that was.
    const cursor = Array.isArray(listed) ? Number(readState(db, CATCHUP_CURSOR)) : Number.POSITIVE_INFINITY;
    const from = Math.min(cursor, (firstNumberSince(db, before.updated_at) ?? 1) - 1);
    // A server whose cursors aren't numbers would refuse one.
    if (from > 0 && cursorPosition(db) > 0) writeState(db, CATCHUP_CURSOR, String(from));
    else deleteState(db, CATCHUP_CURSOR);
    const wanted = new Set([...(Array.isArray(listed) ? listed : []), ...entities.map(({ table }) => table)]);
    writeState(db, CATCHUP_ENTITIES, JSON.stringify([...wanted]));
    writeState(db, NEW_COLUMNS, JSON.stringify({ since, columns } satisfies NewColumns));
  });
}

/** Whether a server has numbered any record. A copy of another computer's database no longer says how far that had read. */
function hasSynced(db: NodeSqliteDriver): boolean {
  return SYNC_ENTITIES.some(({ table }) =>
    db.prepare(`SELECT 1 FROM ${table} WHERE server_version > 0 LIMIT 1`).get(),
  );
}

/** The first number that the server gave to a change since the last update, and for a while before it. */
function firstNumberSince(db: NodeSqliteDriver, updatedAt: string): number | null {
  const since = new Date(Date.parse(updatedAt) - UPDATES_APART).toISOString();
  const numbers = SYNC_ENTITIES.map(
    ({ table }) =>
      `SELECT MIN(server_version) AS first FROM ${table} WHERE server_version > 0 AND updated_at >= ?1`,
  );
  return numbers
    .flatMap((sql) => db.prepare<{ first: number | null }>(sql).get(since)!.first ?? [])
    .reduce<number | null>((least, first) => Math.min(least ?? first, first), null);
}

/**
 * Takes over what a record that is here already lacks of an arriving copy, because it came before the update. Returns
 * whether there is nothing else to do with that copy.
 */
export function fillNewColumns(ctx: ServiceContext, change: SyncChange, changed: Set<string>): boolean {
  const { db } = ctx;
  const added = newColumns(db);
  const entity = syncEntity(change.entity);
  if (!added || !entity) return false;
  const record = db.prepare(`SELECT * FROM ${entity.table} WHERE uuid = ?`).get(change.entity_uuid);
  // One that is gone was removed here for good, unless its whole table is new.
  if (!record) return hasNewColumns(entity, added) && !added.columns[entity.table]?.includes('uuid');
  if (Number(record.server_version) < change.server_version) return false;
  const isUnchanged = String(record.updated_at) < added.since;
  let filled = false;

  /** The rows that are here take it from those that were sent of the same table. */
  const fill = (table: TableName, here: SqlRow[], arriving: readonly Payload[], isNamed: boolean) => {
    const columns = new Set(added.columns[table]);
    if (columns.size === 0) return;
    for (const raw of arriving) {
      const sent = resolveLinks(db, table, rowFrom(shapeOf(db, table), raw), raw);
      keepOwnColumns(table, sent);
      const known = isNamed ? ['uuid'] : Object.keys(sent).filter((column) => !columns.has(column));
      const place = here.findIndex((row) => known.every((column) => row[column] === sent[column]));
      const [row] = place < 0 ? [] : here.splice(place, 1);
      for (const column of row ? columns : []) {
        if (sent[column] === undefined || sent[column] === row![column]) continue;
        if (!isUnchanged && row![column]) continue;
        db.prepare(`UPDATE OR IGNORE ${table} SET ${column} = ? WHERE rowid = ?`).run(
          sent[column],
          row!.$row!,
        );
        filled = true;
      }
    }
  };

  const rows = (table: TableName, key: string) =>
    db.prepare(`SELECT *, rowid AS "$row" FROM ${table} WHERE ${key} = ? ORDER BY rowid`).all(record.id!);
  fill(entity.table, rows(entity.table, 'id'), [change.payload], true);
  for (const child of entity.children) {
    const isNewTable = added.columns[child.table]?.includes(child.key);
    if (isNewTable && (isUnchanged || rows(child.table, child.key).length === 0)) {
      const owner = { entity: entity.table, id: Number(record.id), version: change.server_version };
      replaceChildren(db, child, owner, change.payload, false);
    }
    const arriving = (arrivingChildren(child, change.payload) ?? []).map((raw) => ({
      ...raw,
      [child.key]: record.id,
    }));
    fill(child.table, rows(child.table, child.key), arriving, child.merges);
  }
  // What follows from documents may be worked out in another way since the update.
  const { written, former } = arrivalsOf(ctx, changed);
  addId(filled ? written : former, entity.table, Number(record.id));
  if (filled) changed.add(entity.table);
  return true;
}
