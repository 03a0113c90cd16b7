import type { DatabaseSync } from 'node:sqlite';

import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { dayOf } from '../settings/clock.ts';
import { getSetting } from '../settings/options.ts';

/**
 * A shop that goes back to a backup no longer knows what customers have paid, returned, renewed or collected since. Nobody may
 * be reminded of what is settled, so those customers get no such reminders until it is entered again.
 */

const OPTION = 'changed_since_backup';

/** The records that automatic reminders go by, and the columns that tell whether one has changed for them. */
const RECORDS = {
  sales: 'balance_due',
  // Each visit changes the rest.
  gym_memberships: 'status, ends_on',
  atelier_orders: 'updated_at',
  measurement_profiles: 'updated_at',
};
type Kind = keyof typeof RECORDS;
const KINDS = Object.keys(RECORDS) as Kind[];

/**
 * For a copy that is about to replace the database `live`, where an earlier restore may have noted some too. What the sync
 * server knows comes back from there. `at` is when the backup was restored.
 */
export function noteChangedSince(copy: DatabaseSync): void {
  const at = now();
  const changed = KINDS.flatMap((kind) =>
    copy
      .prepare(
        `WITH since (kind, customer, record, state, changed, at) AS (
           SELECT n.value ->> 'kind', n.value ->> 'customer', n.value ->> 'record', n.value ->> 'state',
             n.value ->> 'changed', n.value ->> 'at'
           FROM (SELECT key, value FROM main.settings UNION SELECT key, value FROM live.settings) s, json_each(s.value) n
           WHERE s.key = '${OPTION}' AND n.value ->> 'kind' = ?1
           UNION
           SELECT ?1, (SELECT uuid FROM live.customers WHERE id = customer_id), uuid, json_array(${RECORDS[kind]}), updated_at, ?2
           FROM live.${kind} WHERE sync_status <> 'synced' AND ${kind === 'sales' ? "due_date <> ''" : 'TRUE'})
         SELECT * FROM since WHERE NOT EXISTS (SELECT 1 FROM main.${kind}
           WHERE uuid = since.record AND (updated_at > since.changed OR json_array(${RECORDS[kind]}) = since.state))`,
      )
      .all(kind, at),
  );
  if (changed.length > 0)
    copy
      .prepare('INSERT OR REPLACE INTO main.settings (key, value, updated_at) VALUES (?, ?, ?)')
      .run(OPTION, JSON.stringify(changed), at);
}

/** Payments and returns don't date their sale anew, and a backup reminds nobody of a sale that it lacks. */
const OWED_AGAIN = `EXISTS (SELECT 1 FROM sales WHERE uuid = n.value ->> 'record'
  AND balance_due > json_extract(n.value ->> 'state', '$[0]'))`;

const isMissing = (kind: Kind) => `NOT EXISTS (
  SELECT 1 FROM ${kind} again WHERE again.customer_id = c.id
    AND iif(n.value ->> 'record' IN (SELECT uuid FROM ${kind}),
      again.uuid = n.value ->> 'record' AND again.updated_at >= n.value ->> 'changed', again.created_at > n.value ->> 'at'))`;

/** SQL: the ids of the customers whose records of this kind are still missing, or as they were, since a backup was restored. */
export const changedSinceBackup = (kind: Kind): string => `
  SELECT c.id FROM settings s, json_each(s.value) n CROSS JOIN customers c ON c.uuid = n.value ->> 'customer'
  WHERE s.key = '${OPTION}' AND n.value ->> 'kind' = '${kind}' AND ${kind === 'sales' ? OWED_AGAIN : isMissing(kind)}`;

/** When a copy took the place of a database that can't tell any more what it had done since, as on a new computer. */
export const WENT_ON_ALONE = 'went_on_alone';

/** In which the owner can enter from paper what customers have paid since the backup. */
const DAYS_TO_ENTER = 7;

export const wentOnAlone = (db: NodeSqliteDriver): string => getSetting(db, WENT_ON_ALONE, '');

/** The day from which automatic reminders of money, of memberships and of finished work go out again; empty if they never waited. */
export function remindersFrom(ctx: ServiceContext): string {
  const moment = wentOnAlone(ctx.db);
  return moment && addDays(dayOf(ctx, moment), DAYS_TO_ENTER);
}

export const remindersWait = (ctx: ServiceContext, day: string): boolean => day < remindersFrom(ctx);

/** The names of the customers who get no reminders of something for that reason. */
export const notRemindedSinceBackup = (db: NodeSqliteDriver): string[] =>
  db
    .prepare<{ name: string }>(
      `SELECT name FROM customers WHERE deleted_at IS NULL AND id IN (${KINDS.map(changedSinceBackup).join(' UNION ')})
       ORDER BY name`,
    )
    .all()
    .map(({ name }) => name);
