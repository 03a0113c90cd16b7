/*
 * Answers which tables sync, and under which parent, from two maps that are built once at import
 * from the entity list. A child table is found only through its parent's entry, while entityShared
 * also reads this device's setting from sync_state.
 */
import type { NodeSqliteDriver } from './driver.ts';

export type SyncRef = { column: string; table: string; via: string; required?: boolean };
export type SyncChild = { table: string; key: string; as?: string; refs?: readonly SyncRef[] };
export type SyncEntity = {
  table: string;
  order: number;
  pull: boolean;
  optional?: string;
  children?: readonly SyncChild[];
};

export const SYNC_ENTITIES: readonly SyncEntity[] = [];

const byTable = new Map(SYNC_ENTITIES.map((entity) => [entity.table, entity]));
/**
 * Keyed by child table, so a child listed under two entities would keep only the last parent.
 */
const parents = new Map(
  SYNC_ENTITIES.flatMap((entity) =>
    (entity.children ?? []).map((child) => [child.table, { parent: entity.table, key: child.key }] as const),
  ),
);

export const SYNC_TABLES: ReadonlySet<string> = new Set(byTable.keys());
export const SYNC_TOUCHED: ReadonlySet<string> = new Set([...byTable.keys(), ...parents.keys()]);

export function syncEntity(table: string): SyncEntity | undefined {
  return byTable.get(table);
}

export function syncParent(table: string): { parent: string; key: string } | undefined {
  return parents.get(table);
}

/** Whether this device sends and takes the entity; only the kitchen stations have a switch for it. */
export function entityShared(db: NodeSqliteDriver, table: string): boolean {
  // A table without an optional key counts as shared, even one that is not listed. With a key, a
  // missing row means not shared.
  const key = syncEntity(table)?.optional;
  if (!key) return true;
  return (
    db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?').get(key)?.value === 'shared'
  );
}
