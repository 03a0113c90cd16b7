import { hash } from 'node:crypto';

import type { NodeSqliteDriver, SqlRow } from './driver.ts';
import { now, uuid } from './time.ts';

/** Tables that every device seeds by itself, so equal rows must get the same uuid everywhere. */
export const NATURAL_UUID_TABLES = ['tax_rates', 'payment_methods', 'printer_profiles'] as const;

/** A deterministic uuid: the same identity gives the same uuid on every device. */
export function identityUuid(prefix: string, identity: readonly unknown[]): string {
  return `${prefix}-${digest(JSON.stringify(identity))}`;
}

/** `wanted` if no row of the table has it, otherwise with the first free suffix of "-2", "-3" and so on. */
export function freeUuid(db: NodeSqliteDriver, table: string, wanted: string | null): string {
  const base = wanted ?? uuid();
  const holder = db.prepare(`SELECT 1 FROM ${table} WHERE uuid = ?`);
  let candidate = base;
  for (let n = 2; holder.get(candidate); n++) candidate = `${base}-${n}`;
  return candidate;
}

/** The deterministic uuid of a seeded row, the same on every device. Null for other tables. */
export function naturalUuid(table: string, row: SqlRow): string | null {
  switch (table) {
    case 'printer_profiles':
      return printerUuid(row);
    case 'expense_categories':
      return `expense-category-${digest(text(row.name).trim().toLowerCase())}`;
    case 'accounts':
      return `account-${digest(text(row.code))}`;
    case 'tax_rates':
      return `tax-${slug(text(row.name)) || 'rate'}-${Number(row.rate) || 0}`;
    case 'payment_methods':
      return `pay-${slug(text(row.code)) || uuid()}`;
    case 'roles':
      return row.is_system ? `role-${text(row.code)}` : null;
    default:
      return null;
  }
}

/** The same on every device for the same name, kind, connection, address and device. */
function printerUuid(row: SqlRow): string {
  const where = [row.connection, row.address, row.device_id].map((value) => value ?? null);
  return identityUuid('printer', [text(row.name), text(row.kind) || 'receipt', ...where]);
}

function text(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}

function digest(value: string): string {
  return hash('sha256', value).slice(0, 32);
}

/** Keeps letters and digits of any script, so that two Arabic names don't collide. */
function slug(value: string): string {
  return value
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '-')
    .replace(/^-+|-+$/g, '');
}

/** Gives a uuid to every row that lacks one, and adds the unique index. */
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

/** Maps a stored JSON array of category ids to a JSON array of their uuids. Null when none of them exists. */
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
