import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { DEPOSIT_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { correctCustomerAccount } from '../receivables/correction.ts';
import { takeOffRestockedTwice } from './restockedTwice.ts';

/** A computer that joins the business reads returns of all years, which were looked into long ago. */
const DAYS = 30;

/** SQL for whether more came back of one of the `sales` than was sold. */
export const RETURNED_TWICE = `(status = 'voided' AND EXISTS (SELECT 1 FROM sale_returns WHERE sale_id = sales.id)
  OR EXISTS (SELECT 1 FROM sale_items WHERE sale_id = sales.id AND returned_quantity > quantity))`;

type Returned = { id: number; uuid: string; receipt_no: string; device_id: string };

const RECENTLY_RETURNED = `SELECT id, uuid, receipt_no,
    (SELECT device_id FROM sale_returns WHERE sale_id = sales.id ORDER BY created_at DESC, uuid DESC LIMIT 1) AS device_id
  FROM sales WHERE id IN (SELECT value FROM json_each(?)) AND ${RETURNED_TWICE}
    AND MAX((SELECT MAX(created_at) FROM sale_returns WHERE sale_id = sales.id), COALESCE(voided_at, '')) > ?`;

/**
 * Two computers that worked apart may each have taken the same goods back: both returned them, or one voided the sale.
 * Both stay in the books, and what the program itself keeps is put right: the goods are on the shelf once, and what both
 * took off the customer's debt was owed only once. Only people know how much money went out.
 */
export function settleReturnedTwice(ctx: ServiceContext, saleIds: readonly number[]): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  const sales = ctx.db.prepare<Returned>(RECENTLY_RETURNED).all(JSON.stringify(saleIds), since);
  chargeCreditedTwice(
    ctx,
    sales.map(({ id }) => id),
  );
  for (const { id, uuid, receipt_no: number, device_id } of sales) {
    takeOffRestockedTwice(ctx, id);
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
 * Sales that count a deposit of work and online orders stay as they are, since their payments change later.
 */
function chargeCreditedTwice(ctx: ServiceContext, saleIds: readonly number[]): void {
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
         WHERE s.id IN (SELECT value FROM json_each(?)) AND s.source IS NOT 'woocommerce'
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
    .all(JSON.stringify(saleIds));
  for (const { id: sale_id, uuid, customer_id, receipt_no, payment_method_id, ...sale } of sales) {
    const { returned_at: created_at, twice, charged } = sale;
    // Another computer that knew of fewer returns has charged less.
    const act = [uuid, 'credited twice', String(twice), String(charged)];
    if (writtenInAct(ctx.db, 'journal_entries', act)) continue;
    const amount = charged - twice;
    const memo = english('notifications.notice.returned_twice', { number: receipt_no });
    asSameAct(ctx, act, () =>
      correctCustomerAccount(ctx, {
        ...{ customer_id, sale_id, amount, payment_method_id, created_at },
        ...{ reference: receipt_no, note: memo, account: '4000' },
        reverses: { reference_type: 'sale', reference_id: sale_id },
      }),
    );
  }
}
