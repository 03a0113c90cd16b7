import type { ServiceContext } from '../../context.ts';
import { parseJson } from '../../json.ts';
import type { LastReset } from './records.ts';

/** What this device remembers of earlier resets. */

const APPLIED_KEY = 'data_resets_applied';
const LAST_KEY = 'data_reset_last';
const APPLIED_IDS_KEPT = 100;

export function appliedResets(ctx: ServiceContext): string[] {
  const ids = read(ctx, APPLIED_KEY);
  return Array.isArray(ids) ? ids : [];
}

/** Call it in the reset's transaction: an id that is lost in a crash would clear the next day's sales too. */
export function markApplied(ctx: ServiceContext, resetId: string): void {
  write(ctx, APPLIED_KEY, [...new Set([...appliedResets(ctx), resetId])].slice(-APPLIED_IDS_KEPT));
}

/** The last reset that was confirmed on this device. */
export function lastReset(ctx: ServiceContext): LastReset | null {
  return (read(ctx, LAST_KEY) as LastReset | undefined) ?? null;
}

export function saveLastReset(ctx: ServiceContext, last: LastReset): void {
  write(ctx, LAST_KEY, last);
}

function read({ db }: ServiceContext, key: string): unknown {
  return parseJson(
    db.prepare<{ value: string | null }>('SELECT value FROM sync_state WHERE key = ?').get(key)?.value,
  );
}

function write({ db }: ServiceContext, key: string, value: unknown): void {
  db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(key, JSON.stringify(value));
}
