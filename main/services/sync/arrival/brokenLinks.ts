import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { localId } from '../../../db/links.ts';
import { syncEntity } from '../../../db/syncEntities.ts';
import type { SyncChange } from '../../cloud/wire.ts';
import { shapeOf } from './shapes.ts';

/**
 * Whether a foreign key of the change's record, or of one of its child rows, names no row. SQLite's own check would
 * read whole tables, which takes seconds in a large shop.
 */
export function hasBrokenLink(db: NodeSqliteDriver, { entity, entity_uuid }: SyncChange): boolean {
  const id = localId(db, { target: entity, uuid: entity_uuid });
  if (id === undefined) return false;
  return [{ table: entity, key: 'id' }, ...(syncEntity(entity)?.children ?? [])].some(({ table, key }) =>
    shapeOf(db, table).foreignKeys.some(({ column, target, targetColumn }) =>
      db
        .prepare(
          `SELECT 1 FROM ${table} own WHERE ${key} = ? AND ${column} IS NOT NULL
             AND NOT EXISTS (SELECT 1 FROM ${target} WHERE ${targetColumn} = own.${column})`,
        )
        .get(id),
    ),
  );
}
