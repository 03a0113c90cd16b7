import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { dayOf } from '../settings/clock.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import { storeDigest } from './links.ts';
import type { StoreRun } from './run.ts';

/**
 * Connections and links stay on their computer. So that another one can go on where it has stopped, or this one after it was
 * disconnected, the business notes until when each store was in step.
 */
export type InStep = {
  /** Until when everything has travelled, by the clock of either side. */
  till: string;
  store: string;
  /** The last change by the sync server's count that was known then. An older edit that came later has yet to travel. */
  heard: number;
  /** The first day whose orders are booked; null where all are. Left out while orders don't travel. */
  orders_from?: string | null | undefined;
  /** When the last order changed of which a data reset has cleared the sale, and the computer that knows which ones those are. */
  cleared?: { until: string; device: string | null } | undefined;
};

export type Reached = Pick<InStep, 'till' | 'store' | 'heard'>;
type Scope = Pick<StoreRun, 'ctx' | 'connection'>;

const OPTION = 'online_stores';
const HOUR = 3_600_000;

const storesInStep = ({ db }: ServiceContext) => getSetting<{ [store: string]: InStep }>(db, OPTION, {});

export const lastInStep = (ctx: ServiceContext, storeUrl: string): InStep | undefined =>
  storesInStep(ctx)[storeDigest(storeUrl)];

/** How far this computer has read what the others sent. */
export const heardUntil = ({ db }: ServiceContext): number =>
  Number(
    db.prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = 'pull_cursor'`).get()?.value,
  ) || 0;

/** Notes it for all computers, at the end of a pass. Once an hour is enough while the connection stays. */
export function noteInStep(run: Scope, reached: Reached, everyMs = HOUR): void {
  const { ctx, connection } = run;
  if (!reached.store) return;
  const before = lastInStep(ctx, connection.store_url);
  if (Date.parse(reached.till) - Date.parse(before?.till ?? '') < everyMs) return;
  const until = lastCleared(run);
  const cleared = until ? { until, device: ctx.deviceId } : before?.cleared;
  setBusinessSetting(ctx, OPTION, {
    ...storesInStep(ctx),
    [storeDigest(connection.store_url)]: {
      ...reached,
      cleared,
      orders_from: bookedFrom(run, cleared?.until),
    },
  });
}

/** Only this computer's links keep out the orders whose sales a data reset has cleared. */
function lastCleared({ ctx, connection }: Scope): string | null {
  return ctx.db
    .prepare<{ until: string | null }>(
      `SELECT MAX(remote_modified_at) AS until FROM woo_links l WHERE connection_id = ? AND entity = 'order'
         AND NOT EXISTS (SELECT 1 FROM sales WHERE id = l.local_id)`,
    )
    .get(connection.id)!.until;
}

function bookedFrom({ ctx, connection }: Scope, cleared: string | undefined): string | null | undefined {
  const { orders, import_orders_from } = connection.options;
  if (orders !== 'pull') return undefined;
  const afterCleared = cleared ? addDays(dayOf(ctx, cleared), 1) : null;
  return (
    [import_orders_from, afterCleared]
      .filter((day) => day !== null)
      .sort()
      .at(-1) ?? null
  );
}
