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

/**
 * Two computers that recorded a payment by the same reference have recorded one. People are told, since a customer may
 * use a reference again; phones hear of it from the computer that was first. A cheque is paid once, whoever writes that down.
 */
export function reportRecordedTwice(ctx: ServiceContext, paymentId: number, firstDevice: string): void {
  const payment = ctx.db
    .prepare<Payment>(
      `SELECT uuid, amount, reference FROM customer_payments
       WHERE id = ? AND created_at > ? AND amount > 0 AND id NOT IN (SELECT payment_id FROM cheques
         WHERE direction = 'received' AND payment_id IS NOT NULL)`,
    )
    .get(paymentId, addDays(now().slice(0, 10), -DAYS));
  if (!payment) return;
  const { uuid, amount, reference } = payment;
  notify(ctx, {
    kind: 'payment_recorded_twice',
    title: english('notifications.notice.recorded_twice', { reference, amount: moneyText(ctx.db, amount) }),
    body: english('notifications.notice.recorded_twice_help'),
    level: 'warning',
    entity: 'customer_payment',
    entity_id: paymentId,
    dedupe_key: `recorded-twice-${uuid}`,
    push: isMadeHere(ctx, firstDevice),
  });
}
