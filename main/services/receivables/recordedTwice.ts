import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';

/** A computer that joins the business reads payments of all years, of which people have heard long ago. */
const DAYS = 30;

type Payment = { uuid: string; amount: number; reference: string };

/** SQL for the payment with an id, unless it is older than a day. A cheque is paid once, whoever writes that down. */
const PAYMENTS = {
  customer_payments: `SELECT uuid, amount, reference FROM customer_payments
    WHERE id = ? AND created_at > ? AND amount > 0 AND id NOT IN (SELECT payment_id FROM cheques
      WHERE direction = 'received' AND payment_id IS NOT NULL)`,
  deposit_receipts: `SELECT r.uuid, p.amount, p.reference FROM deposit_receipts r
    JOIN deposit_receipt_payments p ON p.receipt_id = r.id WHERE r.id = ? AND r.created_at > ?`,
} as const;
export type Payments = keyof typeof PAYMENTS;

export const isPayment = (table: string): table is Payments => Object.hasOwn(PAYMENTS, table);

/**
 * Two computers that recorded a payment by the same reference have recorded one. People are told, since a customer may
 * use a reference again; phones hear of it from the computer that was first.
 */
export function reportRecordedTwice(
  ctx: ServiceContext,
  table: Payments,
  id: number,
  firstDevice: string,
): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  const payment = ctx.db.prepare<Payment>(PAYMENTS[table]).get(id, since);
  if (!payment) return;
  const { uuid, amount, reference } = payment;
  notify(ctx, {
    kind: 'payment_recorded_twice',
    title: english('notifications.notice.recorded_twice', { reference, amount: moneyText(ctx.db, amount) }),
    body: english('notifications.notice.recorded_twice_help'),
    level: 'warning',
    entity: table.slice(0, -1),
    entity_id: id,
    dedupe_key: `recorded-twice-${uuid}`,
    push: isMadeHere(ctx, firstDevice),
  });
}
