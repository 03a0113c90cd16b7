import type { DatabaseSync } from 'node:sqlite';

import type { ServiceContext } from '../../context.ts';
import { parseJson } from '../../json.ts';
import { type OpenedAccounts, openedBy } from './openAccounts.ts';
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

export type UndoneReset = {
  reset_id: string;
  groups: string[];
  /** What it posted, where the other computers got that too. */
  opened: OpenedAccounts | null;
};

/** The resets that were made since `copy`, with the groups that they cleared. */
export function resetsAfterCopy(ctx: ServiceContext, copy: DatabaseSync): UndoneReset[] {
  const stored = copy.prepare('SELECT value FROM sync_state WHERE key = ?').get(APPLIED_KEY)?.value;
  const known = parseJson(typeof stored === 'string' ? stored : null);
  const later = appliedResets(ctx).filter((id) => !(Array.isArray(known) && known.includes(id)));
  const entry = ctx.db.prepare<{ after_json: string | null }>(
    `SELECT after_json FROM audit_logs WHERE entity = 'system' AND entity_id = ?
     AND action IN ('data.reset', 'data.reset_received')`,
  );
  return later.flatMap((reset_id) => {
    const { groups, cloud } = (parseJson(entry.get(reset_id)?.after_json) ?? {}) as {
      groups?: string[];
      cloud?: string;
    };
    return groups
      ? [{ reset_id, groups, opened: cloud === 'local_only' ? null : openedBy(ctx, reset_id) }]
      : [];
  });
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
