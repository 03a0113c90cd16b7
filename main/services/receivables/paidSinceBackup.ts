import type { DatabaseSync } from 'node:sqlite';

import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';

/**
 * A shop that goes back to a backup no longer knows what customers have paid on their accounts since. Nobody may be reminded
 * of a debt that they have paid, so those customers hear nothing until a payment of theirs is entered again.
 */

const OPTION = 'paid_since_backup';

/** By uuid, and when the backup was restored. */
type PaidSince = { customer: string; payment: string; at: string };

/** For a copy that is about to replace the database `live`. What the sync server knows comes back from there. */
export function notePaidSince(copy: DatabaseSync): void {
  const at = now();
  const paid = copy
    .prepare(
      `SELECT c.uuid AS customer, p.uuid AS payment FROM live.customer_payments p JOIN live.customers c ON c.id = p.customer_id
       WHERE p.server_version = 0 AND p.amount > 0 AND p.deleted_at IS NULL`,
    )
    .all()
    .map((payment) => ({ ...payment, at }) as PaidSince);
  const notedIn = (database: 'main' | 'live') => {
    const stored = copy.prepare(`SELECT value FROM ${database}.settings WHERE key = ?`).get(OPTION)?.value;
    return (parseJson(stored as string) ?? []) as PaidSince[];
  };
  const isKnown = copy.prepare('SELECT 1 FROM main.customer_payments WHERE uuid = ?');
  const noted = [...notedIn('main'), ...notedIn('live'), ...paid].filter(
    ({ payment }) => !isKnown.get(payment),
  );
  const byPayment = new Map(noted.reverse().map((one) => [one.payment, one]));
  if (byPayment.size > 0)
    copy
      .prepare('INSERT OR REPLACE INTO main.settings (key, value, updated_at) VALUES (?, ?, ?)')
      .run(OPTION, JSON.stringify([...byPayment.values()]), at);
}

/** Whose payments are still missing since a backup was restored. */
export const paidSinceBackup = (db: NodeSqliteDriver): { id: number; name: string }[] =>
  db
    .prepare<{ id: number; name: string }>(
      `SELECT DISTINCT c.id, c.name FROM settings s, json_each(s.value) noted
       JOIN customers c ON c.uuid = noted.value ->> 'customer'
       WHERE s.key = '${OPTION}' AND c.deleted_at IS NULL AND NOT EXISTS
         (SELECT 1 FROM customer_payments WHERE customer_id = c.id AND created_at > noted.value ->> 'at')
       ORDER BY c.name`,
    )
    .all();
