import { english } from '../../../shared/i18n/english.ts';
import { LAYBY_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { cartWithUuids, OPEN_HELD_SALES, STANDING } from '../../db/heldSales.ts';
import { REPLACED_IDS } from '../../db/madeHere.ts';
import { insertRow } from '../../db/rows.ts';
import { notify } from '../notifications/notifications.ts';
import { laybyPaid, removeHeld } from './held.ts';

/**
 * A computer that takes the place of a lost one has its lay-bys as of the backup. Lay-bys don't sync, but what was paid on
 * them since then arrives, with what it was paid for, and so do the sales that collected them.
 */

/** A lay-by as the ledger entries of its payments tell it, for the computer that takes this one's place. */
export function laybyToRebuild({ db }: ServiceContext, heldId: number): string {
  return db
    .prepare<{ layby: string }>(
      `SELECT json_object('reference', reference, 'total', total, 'due_date', due_date, 'created_at', created_at,
         'customer', (SELECT uuid FROM customers WHERE id = customer_id), 'quote', quote_uuid, 'cart', json(${cartWithUuids('main')}),
         'custom_fields', json(custom_fields_json)) AS layby FROM held_sales WHERE id = ?`,
    )
    .get(heldId)!.layby;
}

/**
 * Other computers may have given the same number to a lay-by of theirs. Only those whose lay-bys are here count, which a
 * computer that joins beside them doesn't get.
 */
const MAKERS = `(SELECT device_id FROM journal_entries WHERE reference_type = 'layby'
  AND reference_id IN (SELECT held_sale_id FROM layby_payments)
  UNION ALL SELECT value FROM sync_state WHERE key = 'device.self' UNION ALL ${REPLACED_IDS})`;

/**
 * SQL for the ledger entries of such lay-bys that came back without them. A lost computer may be repaired, and both then have
 * the lay-bys of the backup.
 */
export const OF_LOST_LAYBY = `reference_type = 'layby' AND reference_id IS NULL AND (device_id IN ${MAKERS}
  OR (layby ->> 'reference', layby ->> 'created_at') IN (SELECT reference, created_at FROM held_sales WHERE layby = 1))`;

/** SQL for the sales that have collected a lay-by. */
export const COLLECTED_LAYBY = `EXISTS (SELECT 1 FROM sale_payments p
  JOIN payment_methods m ON m.id = p.payment_method_id AND m.code = '${LAYBY_METHOD_CODE}' WHERE p.sale_id = sales.id)`;

/** Once all that is known of them has arrived. */
export function followLostLaybys(ctx: ServiceContext, entryIds: readonly number[]): void {
  rebuildLaybys(ctx);
  followMoney(ctx);
  followCollectedLaybys(ctx);
  nameMissing(ctx, entryIds);
}

/**
 * Those that began after the backup. A computer that makes entries after its place was taken is still in use, and its
 * customers come there.
 */
function rebuildLaybys({ db }: ServiceContext): void {
  db.exec(`INSERT INTO held_sales
      (reference, customer_id, user_id, cart_json, total, created_at, custom_fields_json, layby, due_date, quote_uuid)
    SELECT layby ->> 'reference', (SELECT id FROM customers WHERE uuid = layby ->> 'customer'), user_id, layby -> 'cart',
      layby ->> 'total', layby ->> 'created_at', layby ->> 'custom_fields', 1, layby ->> 'due_date', layby ->> 'quote'
    FROM journal_entries WHERE ${OF_LOST_LAYBY} AND layby IS NOT NULL
      AND created_at < IFNULL((SELECT value FROM sync_state WHERE key = 'restored_at'), '9')
      AND layby ->> 'reference' NOT IN (SELECT reference FROM held_sales WHERE layby = 1)
    GROUP BY layby ->> 'reference' ORDER BY MIN(created_at)`);
}

type Arrived = {
  id: number;
  held_sale_id: number;
  user_id: number;
  branch_id: number | null;
  created_at: string;
  amount: number;
  payment_method_id: number;
};

const ARRIVED = `SELECT e.id, h.id AS held_sale_id, IFNULL(e.user_id, h.user_id) AS user_id, e.branch_id, e.created_at,
    SUM(l.credit - l.debit) FILTER (WHERE l.posted_as = '2200') AS amount,
    (SELECT id FROM payment_methods
     WHERE kind = iif(EXISTS (SELECT 1 FROM journal_lines WHERE entry_id = e.id AND posted_as = '1000'), 'cash', 'card')
     ORDER BY is_active DESC, sort_order LIMIT 1) AS payment_method_id
  FROM (SELECT * FROM journal_entries WHERE ${OF_LOST_LAYBY}) e JOIN journal_lines l ON l.entry_id = e.id
  JOIN held_sales h ON h.layby = 1 AND INSTR(e.memo, ' ' || h.reference || ' ')
  GROUP BY e.id ORDER BY e.created_at`;

function followMoney(ctx: ServiceContext): void {
  const { db } = ctx;
  const link = db.prepare(`UPDATE journal_entries SET reference_id = ? WHERE id = ?`);
  for (const { id, ...payment } of db.prepare<Arrived>(ARRIVED).all()) {
    const { held_sale_id, amount, created_at } = payment;
    link.run(held_sale_id, id);
    if (amount > 0) insertRow(ctx, 'layby_payments', payment, false);
    else if (laybyPaid(ctx, held_sale_id) <= -amount) {
      db.prepare(`UPDATE layby_payments SET refunded_at = ? WHERE held_sale_id = ? AND ${STANDING}`).run(
        created_at,
        held_sale_id,
      );
      removeHeld(ctx, held_sale_id);
    } else {
      // One payment was entered wrongly.
      db.prepare(
        `UPDATE layby_payments SET refunded_at = ? WHERE id = (SELECT MAX(id) FROM layby_payments
           WHERE held_sale_id = ? AND amount = ? AND ${STANDING})`,
      ).run(created_at, held_sale_id, -amount);
    }
  }
}

export function followCollectedLaybys({ db }: ServiceContext): void {
  db.exec(`UPDATE layby_payments SET applied_sale_uuid = collected.uuid FROM (
      SELECT h.id, sales.uuid FROM ${OPEN_HELD_SALES} h
      JOIN sales ON sales.customer_id = h.customer_id AND sales.created_at > h.created_at
      WHERE h.layby = 1 AND sales.status <> 'voided' AND ${COLLECTED_LAYBY}
        AND h.reference IN (SELECT reference FROM sale_payments WHERE sale_id = sales.id)) collected
    WHERE held_sale_id = collected.id AND ${STANDING}`);
}

/** Of a lay-by that an older version began only the money is here, so the owner hears of it before its customer comes. */
function nameMissing(ctx: ServiceContext, entryIds: readonly number[]): void {
  const memos = ctx.db
    .prepare<{ memo: string }>(
      `SELECT memo FROM journal_entries WHERE id IN (SELECT value FROM json_each(?)) AND layby IS NULL AND ${OF_LOST_LAYBY}
       ORDER BY created_at`,
    )
    .all(JSON.stringify(entryIds));
  const [before, after] = english('finance.memo.layby_payment', { number: '|' }).split('|') as [
    string,
    string,
  ];
  for (const { memo } of memos) {
    if (!memo.startsWith(before) || !memo.endsWith(after)) continue;
    const list = memo.slice(before.length, -after.length);
    notify(ctx, {
      kind: 'backup.restored',
      level: 'warning',
      title: english('notifications.notice.layby_missing'),
      body: english('notifications.notice.backup_restored_laybys', { list }),
      dedupe_key: `layby-missing:${list}`,
    });
  }
}
