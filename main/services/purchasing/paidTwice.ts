import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';

/** The payment `e` arrived here after `p`, which somebody had recorded later for as much, without having heard of it. */
const UNHEARD = `e.id > p.id AND e.created_at < p.created_at`;
const AS_MUCH = 'e.supplier_id = p.supplier_id AND e.amount = p.amount AND e.device_id <> p.device_id';

const DAYS = 30;
const LATELY = `(SELECT DATE(MAX(created_at), '-${DAYS} days') FROM supplier_payments WHERE supplier_id = suppliers.id)`;

/** SQL for whether one of the `suppliers` may have been paid twice. */
export const MAYBE_PAID_TWICE = `(balance < 0 OR EXISTS (SELECT 1 FROM supplier_payments p JOIN supplier_payments e
  ON ${AS_MUCH} AND ${UNHEARD} AND e.created_at >= ${LATELY}
  WHERE p.supplier_id = suppliers.id AND p.created_at >= ${LATELY}))`;

type Payment = {
  id: number;
  name: string;
  uuid: string;
  amount: number;
  device_id: string;
  refunded: number;
};

/** The earliest first, each with what was paid back since, where it was recorded. */
const PAID_TWICE = `SELECT s.id, s.name, p.uuid, p.amount, p.device_id,
    (SELECT -TOTAL(amount) FROM supplier_payments
     WHERE supplier_id = s.id AND amount < 0 AND device_id = p.device_id AND created_at >= p.created_at) AS refunded
  FROM suppliers s JOIN supplier_payments p ON p.supplier_id = s.id AND p.amount > 0 AND p.created_at >= ?2
  WHERE s.id IN (SELECT value FROM json_each(?1)) AND EXISTS (
    SELECT 1 FROM supplier_payments e WHERE ${AS_MUCH} AND e.created_at BETWEEN ?2 AND p.created_at
      AND e.uuid <> p.uuid AND (s.balance < 0 OR ${UNHEARD})) ORDER BY p.created_at`;

const paidTwice = ({ db }: ServiceContext, supplierIds: readonly number[]) =>
  db.prepare<Payment>(PAID_TWICE).all(JSON.stringify(supplierIds), addDays(now().slice(0, 10), -DAYS));

/** How much a supplier may pay back: their debt, or what was recorded twice while other bills are open. */
export function mostRefund(ctx: ServiceContext, { id, balance }: { id: number; balance: number }): number {
  const twice = paidTwice(ctx, [id]);
  const left = twice.reduce((sum, { amount }) => sum + amount, -(twice[0]?.refunded ?? 0));
  return Math.max(0, -balance, left);
}

/**
 * Two computers that worked apart may have paid a supplier the same amount in different ways or on different days. Only
 * people know whether the money left twice, so both payments stay.
 */
export function reportSuppliersPaidTwice(ctx: ServiceContext, supplierIds: readonly number[]): void {
  for (const { id, name, uuid, amount, device_id } of paidTwice(ctx, supplierIds))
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
