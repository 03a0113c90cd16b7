import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { DEPOSIT_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { insertRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { postJournal } from '../ledger/posting.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';

/** A computer that joins the business reads returns of all years, which were looked into long ago. */
const DAYS = 30;

/** SQL for whether more came back of a return's sale than was sold. */
export const RETURNED_TWICE = `EXISTS (SELECT 1 FROM sales s WHERE s.id = sale_returns.sale_id AND (s.status = 'voided'
  OR EXISTS (SELECT 1 FROM sale_items WHERE sale_id = s.id AND returned_quantity > quantity)))`;

type Returned = { id: number; uuid: string; receipt_no: string; device_id: string };

const RECENTLY_RETURNED = `sale_returns r JOIN sales s ON s.id = r.sale_id
  WHERE r.id IN (SELECT value FROM json_each(?)) AND MAX(r.created_at, COALESCE(s.voided_at, '')) > ?`;

/**
 * Two computers that worked apart may each have taken the same goods back: both returned them, or one voided the sale.
 * Only people know what came back and how much money went out, so both stay in the books. What both took off the
 * customer's debt was owed only once.
 */
export function settleReturnedTwice(ctx: ServiceContext, returnIds: number[]): void {
  const recent = [JSON.stringify(returnIds), addDays(now().slice(0, 10), -DAYS)];
  chargeCreditedTwice(ctx, recent);
  const sales = ctx.db
    .prepare<Returned>(`SELECT s.id, s.uuid, s.receipt_no, r.device_id FROM ${RECENTLY_RETURNED}`)
    .all(...recent);
  for (const { id, uuid, receipt_no: number, device_id } of sales) {
    notify(ctx, {
      kind: 'sale_returned_twice',
      title: english('notifications.notice.returned_twice', { number }),
      body: english('notifications.notice.returned_twice_help'),
      level: 'warning',
      entity: 'sale',
      entity_id: id,
      dedupe_key: `returned-twice-${uuid}`,
      push: isMadeHere(ctx, device_id),
    });
  }
}

/** The method of what gives an account back a credit that it got twice. No money changes hands by it. */
const ON_ACCOUNT = `(SELECT id FROM payment_methods WHERE kind = 'credit' ORDER BY code LIMIT 1)`;

type Credited = {
  id: number;
  uuid: string;
  customer_id: number;
  receipt_no: string;
  payment_method_id: number;
  returned_at: string;
  /** What returns took off the debt, though the same goods had been taken off it or paid back already. */
  twice: number;
  charged: number;
};

/**
 * What was paid out twice, in money or onto the account, is not charged to the customer: people are told to look into it.
 * The deposits of work and the payments of online orders are settled with these.
 */
function chargeCreditedTwice(ctx: ServiceContext, recent: readonly string[]): void {
  const sales = ctx.db
    .prepare<Credited>(
      `WITH sale AS (
         SELECT s.*, (SELECT MAX(created_at) FROM sale_returns WHERE sale_id = s.id) AS last_return,
           (SELECT TOTAL(iif(s.status = 'voided', l.amount, 0)) FROM sale_returns r
             JOIN sale_return_items l ON l.return_id = r.id WHERE r.sale_id = s.id)
           + (SELECT TOTAL((SELECT SUM(l.amount) FROM sale_return_items l WHERE l.sale_item_id = i.id) - i.line_total)
             FROM sale_items i WHERE i.sale_id = s.id AND s.status <> 'voided' AND i.returned_quantity > i.quantity) AS again,
           (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = s.id) AS off_debt,
           (SELECT TOTAL(payout) FROM sale_returns WHERE sale_id = s.id) AS paid_out,
           (SELECT TOTAL(amount) FROM customer_payment_allocations WHERE sale_id = s.id)
           + (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id AND s.status <> 'voided') AS paid_in
         FROM sales s JOIN customers c ON c.id = s.customer_id AND c.is_walk_in = 0
         WHERE s.id IN (SELECT s.id FROM ${RECENTLY_RETURNED}) AND s.source IS NOT 'woocommerce'
           AND NOT EXISTS (SELECT 1 FROM sale_payments p JOIN payment_methods m ON m.id = p.payment_method_id
             WHERE p.sale_id = s.id AND m.code = '${DEPOSIT_METHOD_CODE}')
       )
       SELECT id, uuid, customer_id, receipt_no, ${ON_ACCOUNT} AS payment_method_id,
         MAX(last_return, COALESCE(voided_at, '')) AS returned_at,
         MAX(0, MIN(off_debt, again - MAX(0, paid_out - paid_in))) AS twice,
         (SELECT -TOTAL(amount) FROM customer_payments
           WHERE sale_id = sale.id AND payment_method_id = ${ON_ACCOUNT}) AS charged
       FROM sale WHERE twice <> charged`,
    )
    .all(...recent);
  for (const { id: sale_id, uuid, customer_id, receipt_no, payment_method_id, ...sale } of sales) {
    const { returned_at: created_at, twice, charged } = sale;
    // Another computer that knew of fewer returns has charged less.
    const act = [uuid, 'credited twice', String(twice), String(charged)];
    if (writtenInAct(ctx.db, 'journal_entries', act)) continue;
    const amount = charged - twice;
    const memo = english('notifications.notice.returned_twice', { number: receipt_no });
    asSameAct(ctx, act, () => {
      const id = insertRow(ctx, 'customer_payments', {
        ...{ customer_id, sale_id, amount, payment_method_id, reference: receipt_no, note: memo, created_at },
        receipt_no: nextDocumentNumber(ctx, 'customer_payment'),
      });
      changeAccountBalance(ctx, customer_id, -amount);
      const [more, less] = [Math.max(-amount, 0), Math.max(amount, 0)];
      postJournal(ctx, {
        reference_type: 'customer_payment',
        reference_id: id,
        reverses: { reference_type: 'sale', reference_id: sale_id },
        entry_date: dayOf(ctx, created_at),
        memo,
        lines: [
          { account: '1100', debit: more, credit: less },
          { account: '4000', debit: less, credit: more },
        ],
      });
    });
  }
}
