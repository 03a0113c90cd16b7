import type { ServiceContext } from '../context.ts';
import type { SqlRow } from './driver.ts';
import { tableExists, uuidOf, withLinkUuids } from './links.ts';
import { syncEntity } from './syncEntities.ts';
import { signalSyncQueued } from './syncSignal.ts';
import type { TableName } from './tables.ts';
import { now, uuid } from './time.ts';

export type SyncOperation = 'upsert' | 'delete';
export type SyncPayload = Record<string, unknown>;

/** Queues the row's current state, with its child rows, in the outbox. */
export function enqueueRow(ctx: ServiceContext, table: string, id: number, entityName = table): void {
  const row = ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id);
  if (!row || typeof row.uuid !== 'string' || row.uuid === '') return;
  const payload = {
    ...withLinkUuids(ctx.db, table, row),
    ...ownLinks(ctx, table, row),
    ...childrenOf(ctx, entityName, id),
  };
  enqueueSync(ctx, entityName, row.uuid, row.deleted_at ? 'delete' : 'upsert', payload);
}

function childrenOf(ctx: ServiceContext, entityName: string, id: number): SyncPayload {
  const payload: SyncPayload = {};
  for (const child of syncEntity(entityName)?.children ?? []) {
    if (!tableExists(ctx.db, child.table)) continue;
    payload[child.as ?? child.table] = ctx.db
      // Other tills number the children in the order in which they arrive.
      .prepare(`SELECT * FROM ${child.table} WHERE ${child.key} = ? ORDER BY rowid`)
      .all(id)
      .map((childRow) => withLinkUuids(ctx.db, child.table, childRow));
  }
  return payload;
}

/** A record's child rows as JSON. As a long read, it keeps thousands of them off the main thread. */
export function serializeChildren(ctx: ServiceContext, table: TableName, id: number): string {
  return JSON.stringify(childrenOf(ctx, table, id));
}

/** Like `enqueueRow`, with children from `serializeChildren` that have not changed since. */
export function enqueueWithChildren(
  ctx: ServiceContext,
  table: TableName,
  id: number,
  children: string,
): void {
  const row = ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
  const json = `${JSON.stringify(withLinkUuids(ctx.db, table, row)).slice(0, -1)},${children.slice(1)}`;
  enqueueSync(ctx, table, String(row.uuid), row.deleted_at ? 'delete' : 'upsert', json);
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
