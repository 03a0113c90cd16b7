import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import type { WebhookEventCode } from './records.ts';

export const WEBHOOK_EVENTS: readonly { code: WebhookEventCode; label: string }[] = [
  { code: 'sale.completed', label: 'A sale is completed' },
  { code: 'sale.voided', label: 'A sale is voided' },
  { code: 'sale.refunded', label: 'A sale is refunded' },
  { code: 'lead.created', label: 'A lead is created' },
  { code: 'lead.won', label: 'A lead is won' },
  { code: 'lead.lost', label: 'A lead is lost' },
];

/**
 * Queues an event, in the caller's transaction, for every active webhook that listens to it (or for `onlyHook`
 * alone) and returns their number. `data` is called only when there is one: most shops have none.
 */
export function emit(
  ctx: ServiceContext,
  event: WebhookEventCode | 'ping',
  data: () => unknown,
  onlyHook?: number,
): number {
  const hooks = ctx.db
    .prepare<{ id: number; events: string }>(
      'SELECT id, events FROM webhooks WHERE is_active = 1 AND deleted_at IS NULL ORDER BY id',
    )
    .all()
    .filter(({ id, events }) => (onlyHook ? id === onlyHook : JSON.parse(events).includes(event)));
  if (hooks.length === 0) return 0;
  const moment = now();
  const body = JSON.stringify({ event, created_at: moment, device_id: ctx.deviceId || null, data: data() });
  const insert = ctx.db.prepare(
    `INSERT INTO webhook_deliveries (webhook_id, event, payload, next_attempt_at, created_at)
     VALUES (?, ?, ?, ?, ?)`,
  );
  for (const { id } of hooks) insert.run(id, event, body, moment, moment);
  return hooks.length;
}

/**
 * A sale as receivers get it. They may rely on these names and their order. `sale_date` is the day on the business's
 * clock, and every moment is UTC.
 */
export function salePayload(ctx: ServiceContext, saleId: number) {
  const sale = ctx.db
    .prepare(
      `SELECT s.id, s.uuid, s.receipt_no, s.status, s.sale_date, s.subtotal, s.discount_total, s.tax_total, s.total,
         s.paid_total, c.code AS customer_code, c.name AS customer_name, b.name AS branch
       FROM sales s
       LEFT JOIN customers c ON c.id = s.customer_id AND c.is_walk_in = 0
       LEFT JOIN branches b ON b.id = s.branch_id
       WHERE s.id = ?`,
    )
    .get(saleId);
  const items = ctx.db
    .prepare(
      `SELECT sku, name, quantity, unit_price, discount_amount, tax_amount, line_total
       FROM sale_items WHERE sale_id = ? ORDER BY id`,
    )
    .all(saleId);
  const payments = ctx.db
    .prepare(
      `SELECT m.code AS method, p.amount FROM sale_payments p
       LEFT JOIN payment_methods m ON m.id = p.payment_method_id WHERE p.sale_id = ? ORDER BY p.id`,
    )
    .all(saleId);
  return { ...sale, items, payments };
}
