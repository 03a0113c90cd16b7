import { createHash } from 'node:crypto';

import type { NodeSqliteDriver } from './driver.ts';
import { freeUuid, naturalUuid } from './records.ts';
import { now } from './time.ts';

/** Tables that every device seeds for itself, so that equal rows must name themselves alike. */
export const NATURAL_UUID_TABLES = ['tax_rates', 'payment_methods', 'printer_profiles'] as const;

/** A uuid that follows from what a record is: its copies on other devices arrive at the same one. */
export function identityUuid(prefix: string, identity: readonly unknown[]): string {
  const digest = createHash('sha256').update(JSON.stringify(identity), 'utf8').digest('hex');
  return `${prefix}-${digest.slice(0, 32)}`;
}

/** Gives every row of the table that has no uuid one, and keeps uuids unique from then on. */
export function giveUuids(db: NodeSqliteDriver, table: string): void {
  const moment = now();
  const name = db.prepare(`
    UPDATE ${table} SET uuid = ?, created_at = COALESCE(created_at, ?), updated_at = COALESCE(updated_at, ?)
    WHERE id = ?
  `);
  for (const row of db.prepare(`SELECT * FROM ${table} WHERE uuid IS NULL OR uuid = '' ORDER BY id`).all()) {
    name.run(freeUuid(db, table, naturalUuid(table, row)), moment, moment, row.id);
  }
  db.exec(`CREATE UNIQUE INDEX IF NOT EXISTS idx_${table}_uuid ON ${table} (uuid)`);
}

/** The uuids of a stored JSON list of category ids, as such a list again; none when no category is left. */
export function categoryUuids(db: NodeSqliteDriver, stored: string | null): string | null {
  const uuidOf = db.prepare<{ uuid: string | null }>('SELECT uuid FROM categories WHERE id = ?');
  const uuids = parseIds(stored).flatMap((id) => uuidOf.get(id)?.uuid || []);
  return uuids.length > 0 ? JSON.stringify(uuids) : null;
}

function parseIds(stored: string | null): number[] {
  try {
    const list: unknown = JSON.parse(stored || '[]');
    return Array.isArray(list) ? list.filter((id) => Number.isFinite(id)) : [];
  } catch {
    return [];
  }
}
