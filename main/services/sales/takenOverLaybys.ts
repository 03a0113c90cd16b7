import { english } from '../../../shared/i18n/english.ts';
import { LAYBY_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { STANDING } from '../../db/heldSales.ts';
import { REPLACED_IDS } from '../../db/madeHere.ts';
import { insertRow } from '../../db/rows.ts';
import { notify } from '../notifications/notifications.ts';
import { laybyPaid, removeHeld } from './held.ts';

/**
 * A computer that takes the place of a lost one has its lay-bys as of the backup. Lay-bys don't sync, but what was paid on
 * them since then arrives, and so do the sales that collected them.
 */

/**
 * Other computers may have given the same number to a lay-by of theirs. Only those whose lay-bys are here count, which a
 * computer that joins beside them doesn't get.
 */
const MAKERS = `(SELECT device_id FROM journal_entries WHERE reference_type = 'layby'
  AND reference_id IN (SELECT held_sale_id FROM layby_payments) UNION ALL ${REPLACED_IDS})`;

type Arrived = {
  id: number;
  held_sale_id: number;
  user_id: number;
  created_at: string;
  amount: number;
  payment_method_id: number;
  applied_sale_uuid: string | null;
};

const ARRIVED = `SELECT e.id, h.id AS held_sale_id, IFNULL(e.user_id, p.user_id) AS user_id, e.created_at,
    SUM(l.credit - l.debit) FILTER (WHERE l.posted_as = '2200') AS amount, p.applied_sale_uuid,
    (SELECT id FROM payment_methods
     WHERE kind = iif(EXISTS (SELECT 1 FROM journal_lines WHERE entry_id = e.id AND posted_as = '1000'), 'cash', 'card')
     ORDER BY is_active DESC, sort_order LIMIT 1) AS payment_method_id
  FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
  JOIN held_sales h ON h.layby = 1 AND INSTR(e.memo, ' ' || h.reference || ' ')
  JOIN layby_payments p ON p.id = (SELECT MIN(id) FROM layby_payments WHERE held_sale_id = h.id)
  WHERE e.id IN (SELECT value FROM json_each(?)) AND e.reference_type = 'layby' AND e.reference_id IS NULL
    AND e.device_id IN ${MAKERS}
  GROUP BY e.id ORDER BY e.created_at`;

export function followMoneyOfLaybys(ctx: ServiceContext, entryIds: ReadonlySet<number>): void {
  const { db } = ctx;
  const link = db.prepare(`UPDATE journal_entries SET reference_id = ? WHERE id = ?`);
  for (const { id, ...payment } of db.prepare<Arrived>(ARRIVED).all(JSON.stringify([...entryIds]))) {
    const { held_sale_id, amount, created_at } = payment;
    link.run(held_sale_id, id);
    if (amount > 0) insertRow(ctx, 'layby_payments', payment, false);
    else if (laybyPaid(ctx, held_sale_id) <= -amount) {
      db.prepare(`UPDATE layby_payments SET refunded_at = ? WHERE held_sale_id = ? AND ${STANDING}`).run(
        created_at,
        held_sale_id,
      );
      removeHeld(ctx, held_sale_id);
    }
  }
  nameMissing(ctx, entryIds);
}

/** Of a lay-by that began after the backup only the money is here, so the owner hears of it before its customer comes. */
function nameMissing(ctx: ServiceContext, entryIds: ReadonlySet<number>): void {
  const memos = ctx.db
    .prepare<{ memo: string }>(
      `SELECT memo FROM journal_entries WHERE id IN (SELECT value FROM json_each(?)) AND reference_type = 'layby'
         AND reference_id IS NULL AND device_id IN ${MAKERS} ORDER BY created_at`,
    )
    .all(JSON.stringify([...entryIds]));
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

export function followCollectedLaybys({ db }: ServiceContext, saleIds: ReadonlySet<number>): void {
  const collected = db.prepare<{ uuid: string; held_sale_id: number }>(
    `SELECT s.uuid, h.id AS held_sale_id FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id
     JOIN payment_methods m ON m.id = p.payment_method_id AND m.code = '${LAYBY_METHOD_CODE}'
     JOIN held_sales h ON h.layby = 1 AND h.reference = p.reference AND h.customer_id = s.customer_id
     WHERE s.id IN (SELECT value FROM json_each(?)) AND s.device_id IN ${MAKERS}`,
  );
  const apply = db.prepare(
    `UPDATE layby_payments SET applied_sale_uuid = ? WHERE held_sale_id = ? AND ${STANDING}`,
  );
  for (const { uuid, held_sale_id } of collected.all(JSON.stringify([...saleIds])))
    apply.run(uuid, held_sale_id);
}
