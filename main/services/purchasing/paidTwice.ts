import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';

/** SQL for whether one of the `suppliers` was paid more than was owed. */
export const OVERPAID = 'balance < 0';

const DAYS = 30;

type Payment = { id: number; name: string; uuid: string; amount: number; device_id: string };

const PAID_TWICE = `SELECT s.id, s.name, p.uuid, p.amount, p.device_id
  FROM suppliers s JOIN supplier_payments p ON p.supplier_id = s.id AND p.amount > 0 AND p.created_at >= ?2
  WHERE s.id IN (SELECT value FROM json_each(?1)) AND s.${OVERPAID} AND EXISTS (
    SELECT 1 FROM supplier_payments WHERE supplier_id = s.id AND amount = p.amount AND device_id <> p.device_id
      AND created_at BETWEEN ?2 AND p.created_at AND uuid <> p.uuid)`;

/**
 * Two computers that worked apart may have paid a supplier the same amount in different ways or on different days. Only
 * people know whether the money left twice, so both payments stay.
 */
export function reportSuppliersPaidTwice(ctx: ServiceContext, supplierIds: readonly number[]): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  const payments = ctx.db.prepare<Payment>(PAID_TWICE).all(JSON.stringify(supplierIds), since);
  for (const { id, name, uuid, amount, device_id } of payments)
    notify(ctx, {
      kind: 'supplier_paid_twice',
      title: english('notifications.notice.supplier_paid_twice', { name, amount: moneyText(ctx.db, amount) }),
      body: english('notifications.notice.supplier_paid_twice_help'),
      level: 'warning',
      entity: 'supplier',
      entity_id: id,
      dedupe_key: `supplier-paid-twice-${uuid}`,
      push: isMadeHere(ctx, device_id),
    });
}
