import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import { hasSharedSettings, writeShared } from './sharing.ts';

/** Named options that the whole business shares; every other one stays on its computer. */
const SHARED_OPTIONS: ReadonlySet<string> = new Set([
  'accounts.mapping',
  'computers',
  'expenses.category_accounts',
  'laundry_settings',
  'hr',
  'messages.automatic_senders',
  'messages.computers',
  'messages.daily_digests',
  'online_stores',
  'online_store.cash_on_delivery',
  'waiters',
  'restaurant.queue_mode',
]);

/** Stores an option of this computer. */
export function setSetting(db: NodeSqliteDriver, key: string, value: unknown): void {
  db.prepare(
    `INSERT INTO settings (key, value, updated_at) VALUES (?, ?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`,
  ).run(key, JSON.stringify(value ?? null), now());
}

/**
 * Stores an option and, where the business shares it, offers it to the other computers. `before` is what held until now,
 * defaults included: only what differs from it is taken for a choice, beside those of another computer.
 */
export function setBusinessSetting(
  ctx: ServiceContext,
  key: string,
  value: unknown,
  before: unknown = getSetting<unknown>(ctx.db, key, {}),
): void {
  ctx.db.transaction(() => {
    setSetting(ctx.db, key, value);
    if (SHARED_OPTIONS.has(key) && hasSharedSettings(ctx.db)) {
      writeShared(ctx, `option:${key}`, JSON.stringify(value ?? null), {
        before: JSON.stringify(before),
        evenUnchanged: true,
      });
    }
  });
}

/** An option's value, the business's before this computer's; `fallback` when there is none or it is damaged. */
export function getSetting<T>(db: NodeSqliteDriver, key: string, fallback: T): T {
  const stored = sharedOption(db, key) ?? localOption(db, key);
  const value = parseJson(stored);
  return value === undefined ? fallback : (value as T);
}

function sharedOption(db: NodeSqliteDriver, key: string): string | undefined {
  if (!SHARED_OPTIONS.has(key) || !hasSharedSettings(db)) return undefined;
  return db
    .prepare<{ value: string }>(
      'SELECT value FROM business_settings WHERE section = ? AND deleted_at IS NULL',
    )
    .get(`option:${key}`)?.value;
}

function localOption(db: NodeSqliteDriver, key: string): string | undefined {
  return db.prepare<{ value: string }>('SELECT value FROM settings WHERE key = ?').get(key)?.value;
}
