import type { ServiceContext } from '../context.ts';
import type { NodeSqliteDriver, SqlRow } from './driver.ts';
import { addLinkUuids, type KnownRecord, tableExists, uuidOf } from './links.ts';
import { forgetLostValues } from './lostValues.ts';
import { leaveOutNewColumns, newColumns } from './newColumns.ts';
import { addOpenLinks, type LinkOwner } from './openLinks.ts';
import { updateState } from './recordState.ts';
import { removedLines } from './removedLines.ts';
import { type SyncChild, syncEntity } from './syncEntities.ts';
import { signalSyncQueued } from './syncSignal.ts';
import { now, rowUuid, uuid } from './time.ts';

export type SyncOperation = 'upsert' | 'delete';
export type SyncPayload = Record<string, unknown>;

/**
 * A record with more child rows than this is queued without them: they would hold up the till when they are written,
 * and again at each change of the entry's status. The sync engine reads them when it sends the entry.
 */
const MOST_QUEUED_CHILDREN = 1000;
/** How the payload of such an entry begins. */
const CHILDREN_FOLLOW = '{"$children":"follow",';

/** Whether an entry's child rows are still to be added, as SQL on `sync_queue`. */
export const CHILDREN_FOLLOW_SQL = `substr(payload_json, 1, ${CHILDREN_FOLLOW.length}) = '${CHILDREN_FOLLOW}'`;

/** Queues the row's current state, with its child rows, in the outbox. */
export function enqueueRow(ctx: ServiceContext, table: string, id: number, entityName = table): void {
  const row = ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id);
  if (!row || typeof row.uuid !== 'string' || row.uuid === '') return;
  const { uuid, deleted_at, server_version } = row;
  keepState(ctx.db, table, row);
  forgetLostValues(ctx.db, table, uuid);
  for (const child of syncEntity(entityName)?.children ?? []) if (child.merges) nameLines(ctx.db, child, id);
  const record = { table, entity: table, id, uuid, version: Number(server_version) };
  const payload: SyncPayload = Object.assign(addLinks(ctx.db, table, row, record), ownLinks(ctx, table, row));
  const children = childrenOf(ctx, entityName, record, MOST_QUEUED_CHILDREN);
  enqueueSync(
    ctx,
    entityName,
    uuid,
    deleted_at ? 'delete' : 'upsert',
    children ? Object.assign(payload, children) : CHILDREN_FOLLOW + JSON.stringify(payload).slice(1),
  );
}

type QueuedRecord = KnownRecord & LinkOwner;

function keepState(db: NodeSqliteDriver, table: string, row: SqlRow): void {
  const changed = updateState(table, row);
  if (changed.length === 0) return;
  const values = changed.map((column) => row[column]);
  db.prepare(`UPDATE ${table} SET ${changed.join(' = ?, ')} = ? WHERE id = ?`).run(...values, row.id);
}

/** Adds the links of a record's own row, or of one of its child rows. */
function addLinks(db: NodeSqliteDriver, table: string, row: SqlRow, record: QueuedRecord): SqlRow {
  const sent = addOpenLinks(db, table, addLinkUuids(db, table, row, record), record);
  return leaveOutNewColumns(db, table, sent);
}

/** Lines that are brought together one by one get their uuids when they first leave. */
function nameLines(db: NodeSqliteDriver, { table, key }: SyncChild, recordId: number): void {
  const name = db.prepare(`UPDATE ${table} SET uuid = ? WHERE id = ?`);
  for (const row of db.prepare(`SELECT * FROM ${table} WHERE ${key} = ?`).all(recordId)) {
    if (!row.uuid) name.run(rowUuid(), row.id);
    keepState(db, table, row);
  }
}

/** Null where there are more than `most` of one kind. */
function childrenOf(
  ctx: ServiceContext,
  entityName: string,
  record: QueuedRecord,
  most: number,
): SyncPayload | null {
  const payload: SyncPayload = {};
  const kinds = syncEntity(entityName)?.children ?? [];
  for (const child of kinds) {
    if (!tableExists(ctx.db, child.table)) continue;
    if (child.merges) payload.$removed = [...removedLines(ctx.db, record.uuid)];
    const own = `FROM ${child.table} WHERE ${child.key} = ?`;
    // A record that may have several kinds lacks most of them, and asking for one row is far quicker than sorting none.
    const isNew = newColumns(ctx.db)?.columns[child.table]?.includes(child.key);
    if ((isNew || kinds.length > 1) && !ctx.db.prepare(`SELECT 1 ${own}`).get(record.id)) {
      if (!isNew) payload[child.as] = [];
      continue;
    }
    // Other tills number the children in the order in which they arrive.
    const rows = ctx.db.prepare(`SELECT * ${own} ORDER BY rowid LIMIT ${most + 1}`).all(record.id);
    if (rows.length > most) return null;
    payload[child.as] = rows.map((row) => addLinks(ctx.db, child.table, row, record));
  }
  return payload;
}

type QueuedPayload = { entity: string; entity_uuid: string; payload_json: string };

/** The payload of an entry as it is sent, as JSON. Large ones are put together in a worker thread: it is a long read. */
export function completePayload(
  ctx: ServiceContext,
  { entity, entity_uuid, payload_json }: QueuedPayload,
): string {
  const row = ctx.db
    .prepare<{ id: number; version: number }>(
      `SELECT id, server_version AS version FROM ${entity} WHERE uuid = ?`,
    )
    .get(entity_uuid);
  const record = row && { ...row, table: entity, entity, uuid: entity_uuid };
  const children = record && childrenOf(ctx, entity, record, Number.MAX_SAFE_INTEGER - 1);
  return JSON.stringify({ ...JSON.parse(payload_json), $children: undefined, ...children });
}

export function childrenFollow({ payload_json }: Pick<QueuedPayload, 'payload_json'>): boolean {
  return payload_json.startsWith(CHILDREN_FOLLOW);
}

/** An answer about an expense category names it by its local id, stored as text. */
function ownLinks(ctx: ServiceContext, table: string, row: SqlRow): SyncPayload {
  if (table === 'custom_field_values' && row.module === 'expense_categories') {
    return { record_key__uuid: uuidOf(ctx.db, 'expense_categories', Number(row.record_key)) };
  }
  return {};
}

/** Inserts an outbox entry, or updates the one that is still pending for this record. A text is the payload as JSON. */
export function enqueueSync(
  ctx: ServiceContext,
  entity: string,
  entityUuid: string,
  operation: SyncOperation,
  payload: SyncPayload | string,
): void {
  const json = typeof payload === 'string' ? payload : JSON.stringify(payload);
  const key = `${entity}:${entityUuid}:${operation}:${uuid()}`;
  const moment = now();
  const waiting = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM sync_queue WHERE entity = ? AND entity_uuid = ? AND status = 'pending' ORDER BY id DESC LIMIT 1`,
    )
    .get(entity, entityUuid);
  if (waiting) {
    ctx.db
      .prepare(
        'UPDATE sync_queue SET idempotency_key = ?, operation = ?, payload_json = ?, updated_at = ? WHERE id = ?',
      )
      .run(key, operation, json, moment, waiting.id);
  } else {
    ctx.db
      .prepare(
        `INSERT INTO sync_queue (idempotency_key, entity, entity_uuid, operation, payload_json, status, attempts, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?, 'pending', 0, ?, ?)`,
      )
      .run(key, entity, entityUuid, operation, json, moment, moment);
  }
  signalSyncQueued(ctx);
}

/** Resolves an entry that the server reported as a conflict: send ours again, or keep the server's state. */
export function resolveConflict(ctx: ServiceContext, id: number, resolution: string): void {
  const sql =
    resolution === 'keep_local'
      ? `UPDATE sync_queue SET status = 'pending', attempts = 0, last_error = NULL, updated_at = ? WHERE id = ?`
      : `UPDATE sync_queue SET status = 'synced', updated_at = ? WHERE id = ?`;
  ctx.db.prepare(sql).run(now(), id);
}
