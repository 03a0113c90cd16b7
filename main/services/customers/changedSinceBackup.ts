import type { DatabaseSync } from 'node:sqlite';

import { addDays } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { RESTORED_AT } from '../../db/restoredAt.ts';
import { now } from '../../db/time.ts';
import { dayOf } from '../settings/clock.ts';
import { getSetting } from '../settings/options.ts';
import { SALE_IS_OPEN } from './customerList.ts';

/**
 * A shop that goes back to a backup no longer knows what customers have paid, returned, renewed or collected since. Nobody may
 * be reminded of what is settled, so those customers get no such reminders until it is entered again.
 */

/** By the customer's uuid: how much had come off their account when a backup was restored. */
const SETTLED = 'settled_before_restore';

/** The same of the customer `c`, by payments, returns and voids alike. Whatever is entered again, it comes to this again. */
const settledIn = (
  db: 'main' | 'live',
) => `(SELECT TOTAL(total - (SELECT TOTAL(amount) FROM ${db}.sale_payments
    WHERE sale_id = s.id AND created_at <= s.created_at))
  FROM ${db}.sales s WHERE customer_id = c.id AND due_date <> '') - c.account_balance`;

/** SQL: the ids of the customers who still owe, in a restored backup, what they may have settled since. */
export const SETTLED_SINCE_BACKUP = `
  SELECT c.id FROM settings n, json_each(n.value) before CROSS JOIN customers c ON c.uuid = before.key
  WHERE n.key = '${SETTLED}' AND before.value > ${settledIn('main')} AND EXISTS (
    SELECT 1 FROM sales WHERE customer_id = c.id AND ${SALE_IS_OPEN}
      AND created_at < (SELECT value FROM sync_state WHERE key = '${RESTORED_AT}'))`;

const CHANGED = 'changed_since_backup';

/** The other records that automatic reminders go by, and the columns that tell whether one has changed for them. */
const RECORDS = {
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
  const noted = (option: string) =>
    `(SELECT value FROM main.settings WHERE key = '${option}' UNION SELECT value FROM live.settings WHERE key = '${option}') s, json_each(s.value) n`;
  const changed = KINDS.flatMap((kind) =>
    copy
      .prepare(
        `WITH since (kind, customer, record, state, changed, at) AS (
           SELECT n.value ->> 'kind', n.value ->> 'customer', n.value ->> 'record', n.value ->> 'state',
             n.value ->> 'changed', n.value ->> 'at'
           FROM ${noted(CHANGED)} WHERE n.value ->> 'kind' = ?1
           UNION
           SELECT ?1, (SELECT uuid FROM live.customers WHERE id = customer_id), uuid, json_array(${RECORDS[kind]}), updated_at, ?2
           FROM live.${kind} WHERE sync_status <> 'synced')
         SELECT * FROM since WHERE NOT EXISTS (SELECT 1 FROM main.${kind}
           WHERE uuid = since.record AND (updated_at > since.changed OR json_array(${RECORDS[kind]}) = since.state))`,
      )
      .all(kind, at),
  );
  const { settled } = copy
    .prepare(
      `SELECT json_group_object(uuid, settled) AS settled FROM (
         SELECT uuid, MAX(settled) AS settled FROM (
           SELECT n.key AS uuid, n.value AS settled FROM ${noted(SETTLED)}
           UNION ALL SELECT uuid, ${settledIn('live')} FROM live.customers c WHERE sync_status <> 'synced')
         GROUP BY uuid) before
       WHERE settled > IFNULL((SELECT ${settledIn('main')} FROM main.customers c WHERE uuid = before.uuid), 0)`,
    )
    .get() as { settled: string };
  const save = copy.prepare('INSERT OR REPLACE INTO main.settings (key, value, updated_at) VALUES (?, ?, ?)');
  save.run(CHANGED, JSON.stringify(changed), at);
  save.run(SETTLED, settled, at);
}

/** SQL: the ids of the customers whose records of this kind are still missing, or as they were, since a backup was restored. */
export const changedSinceBackup = (kind: Kind): string => `
  SELECT c.id FROM settings s, json_each(s.value) n CROSS JOIN customers c ON c.uuid = n.value ->> 'customer'
  WHERE s.key = '${CHANGED}' AND n.value ->> 'kind' = '${kind}' AND NOT EXISTS (
    SELECT 1 FROM ${kind} again WHERE again.customer_id = c.id
      AND iif(n.value ->> 'record' IN (SELECT uuid FROM ${kind}),
        again.uuid = n.value ->> 'record' AND again.updated_at >= n.value ->> 'changed', again.created_at > n.value ->> 'at'))`;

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
      `SELECT name FROM customers WHERE deleted_at IS NULL AND id IN (${[SETTLED_SINCE_BACKUP, ...KINDS.map(changedSinceBackup)].join(' UNION ')})
       ORDER BY name`,
    )
    .all()
    .map(({ name }) => name);
