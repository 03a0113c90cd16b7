import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';

/** What a customer has paid lately. Cash is in a drawer, where a count finds it. */
const PAYMENTS = `(SELECT * FROM customer_payments WHERE customer_id = customers.id AND created_at > DATE('now', '-30 days')
  AND amount > 0 AND is_opening = 0 AND payment_method_id NOT IN (SELECT id FROM payment_methods WHERE kind = 'cash')
  AND uuid NOT IN (SELECT voids_uuid FROM customer_payments WHERE voids_uuid IS NOT NULL))`;

/**
 * The payment `e` arrived here after `p`, which somebody had recorded later for as much, without having heard of it. Two
 * references tell two payments apart, and by the same one they are one record.
 */
const PAID_APART = `FROM ${PAYMENTS} p JOIN ${PAYMENTS} e ON e.id > p.id AND e.created_at < p.created_at
  AND e.device_id <> p.device_id AND e.amount = p.amount AND '' IN (IFNULL(e.reference, ''), IFNULL(p.reference, ''))`;

/** SQL for whether one of the `customers` may have paid once what two computers have recorded. */
export const MAYBE_PAID_ONCE = `EXISTS (SELECT 1 ${PAID_APART})`;

type Paid = { id: number; uuid: string; device_id: string; amount: number; name: string };

/** Only people know whether the money came twice, so both payments stay, and whoever recorded the later one is told. */
export function reportPaidApart(ctx: ServiceContext, customerIds: readonly number[]): void {
  const payments = ctx.db.prepare<Paid>(
    `SELECT p.id, p.uuid, p.device_id, p.amount, customers.name FROM customers JOIN customer_payments p ON p.customer_id = customers.id
     WHERE customers.id IN (SELECT value FROM json_each(?)) AND p.id IN (SELECT p.id ${PAID_APART})`,
  );
  for (const { id, uuid, device_id, amount, name } of payments.all(JSON.stringify(customerIds)))
    if (isMadeHere(ctx, device_id))
      notify(ctx, {
        kind: 'payment_recorded_apart',
        title: english('notifications.notice.customer_paid_apart', {
          name,
          amount: moneyText(ctx.db, amount),
        }),
        body: english('notifications.notice.customer_paid_apart_help'),
        level: 'warning',
        entity: 'customer_payment',
        entity_id: id,
        dedupe_key: `customer-paid-apart-${uuid}`,
      });
}
