import type { NodeSqliteDriver } from '../../db/driver.ts';

/** The `sync_state` table: one text value for each key. */

export const PULL_CURSOR = 'pull_cursor';
export const LAST_PULL_AT = 'last_pull_at';
/** What the server's clock showed then, since this computer's may be off by years. */
export const SERVER_TIME = 'server_time';
export const LAST_PUSH_AT = 'last_push_at';
export const BLOCKED_PULL = 'blocked_pull';
/**
 * In the payload of a change: whether the device that sent it had more to send, as after days without a connection. Here:
 * the devices that have, and when they were last heard of.
 */
export const MORE_FOLLOWS = 'more_follows';
/** When this device last sent only a part of what there was to send. */
export const PART_SENT_AT = 'part_sent_at';
/** A JSON list of entities to read again from the beginning, and the cursor of that reading. */
export const CATCHUP_ENTITIES = 'catchup_entities';
export const CATCHUP_CURSOR = 'catchup_cursor';

/** Prefixes of keys that exist once for each record. */
export const DEFERRED_ARRIVAL = 'deferred_arrival:';
/** Records that are settled once nothing more is on its way, by table and id. */
export const TO_SETTLE = 'to_settle:';
/** Goods kept in batches that have moved elsewhere, by the ids of the product, the variant and the warehouse. */
export const ARRIVED_STOCK = 'arrived_stock:';
/** Records that one computer deleted and another made, by table and id. */
export const MADE_APART = 'made_apart:';
export const DIRTY_ROW = 'dirty_sync:';
export const CLASH_DROPPED = 'clash_dropped:';

export type StateEntry = { key: string; value: string | null };

export function readState(db: NodeSqliteDriver, key: string): string | null {
  return db.prepare<StateEntry>('SELECT value FROM sync_state WHERE key = ?').get(key)?.value ?? null;
}

export function writeState(db: NodeSqliteDriver, key: string, value: string): void {
  db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(key, value);
}

export function deleteState(db: NodeSqliteDriver, key: string): void {
  db.prepare('DELETE FROM sync_state WHERE key = ?').run(key);
}

/** The entries whose key starts with `prefix`, which ends in a colon, in key order. */
export function stateEntries(db: NodeSqliteDriver, prefix: string, limit = -1, after = prefix): StateEntry[] {
  return db
    .prepare<StateEntry>('SELECT key, value FROM sync_state WHERE key > ? AND key < ? ORDER BY key LIMIT +?')
    .all(after, endOf(prefix), limit);
}

export function countStateEntries(db: NodeSqliteDriver, prefix: string): number {
  return db
    .prepare<{ count: number }>('SELECT COUNT(*) AS count FROM sync_state WHERE key > ? AND key < ?')
    .get(prefix, endOf(prefix))!.count;
}

/** The semicolon follows the colon, so this range uses the index where LIKE would not. */
function endOf(prefix: string): string {
  return `${prefix.slice(0, -1)};`;
}

/** Whether a device that had more to send at this time is still waited for. It may be offline for days, or broken. */
export function isAwaited(hadMoreAt: string | null): boolean {
  return (hadMoreAt ?? '') > new Date(Date.now() - 10 * 60_000).toISOString();
}

/** How far this device has read, in the numbers of the server's head. */
export function cursorPosition(db: NodeSqliteDriver): number {
  return Number(readState(db, PULL_CURSOR)) || 0;
}
