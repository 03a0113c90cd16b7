import { SYNC_TABLES } from '../../db/syncEntities.ts';
import type { TableName } from '../../db/tables.ts';
import { applyChange } from './arrival/applyChange.ts';
import type { Pass } from './pass.ts';
import { DEFERRED_ARRIVAL, stateEntries } from './state.ts';

type Purged = { entity: TableName; record: string };

const PURGED = `SELECT entity, before_json AS record FROM audit_logs
  WHERE action IN (${[...SYNC_TABLES].map((table) => `'${table}.purged'`).join(', ')})
    AND before_json ->> 'uuid' IN (SELECT value FROM json_each(?))`;

const NAMED = /__uuid":"([^"]+)"/g;

/**
 * What was removed from this computer for good comes back as deleted, where another one had used it before it heard of the
 * deletion. Its payments and stock movements would wait here for ever. Returns whether there was any.
 */
export function bringBackPurged({ ctx, write }: Pass): boolean {
  const waiting = stateEntries(ctx.db, DEFERRED_ARRIVAL).map(({ value }) => value);
  if (waiting.length === 0) return false;
  const uuids = new Set([...waiting.join().matchAll(NAMED)].map(([, uuid]) => uuid));
  const records = ctx.db
    .prepare<Purged>(PURGED)
    .all(JSON.stringify([...uuids]))
    .map(({ entity, record }) => ({ entity, payload: JSON.parse(record) }))
    .filter(
      ({ entity, payload }) => !ctx.db.prepare(`SELECT 1 FROM ${entity} WHERE uuid = ?`).get(payload.uuid),
    );
  if (records.length === 0) return false;
  write((changed) => {
    for (const { entity, payload } of records) {
      const { uuid, server_version, updated_at } = payload;
      const change = {
        entity,
        entity_uuid: uuid,
        operation: 'delete',
        payload,
        server_version,
        updated_at,
      } as const;
      applyChange(ctx, change, changed, { moreComes: false });
    }
  });
  return true;
}
