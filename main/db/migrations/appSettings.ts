import type { NodeSqliteDriver } from '../driver.ts';

type Json = Record<string, unknown>;

export function isRecord(value: unknown): value is Json {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** This computer's settings document, unless set-up has not run or the document can't be parsed. */
export function readAppSettings(db: NodeSqliteDriver): Json | null {
  const row = db.prepare<{ value: string }>(`SELECT value FROM settings WHERE key = 'app'`).get();
  if (!row) return null;
  try {
    const settings: unknown = JSON.parse(row.value);
    return isRecord(settings) ? settings : null;
  } catch {
    return null;
  }
}

/** Without a timestamp, `updated_at` stays as it is. */
export function writeAppSettings(db: NodeSqliteDriver, settings: Json, moment?: string): void {
  db.prepare(`UPDATE settings SET value = ?, updated_at = COALESCE(?, updated_at) WHERE key = 'app'`).run(
    JSON.stringify(settings),
    moment,
  );
}
