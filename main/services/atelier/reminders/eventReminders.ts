import type { ReminderKey } from '../../../../shared/fashion/reminders.ts';
import type { ServiceContext } from '../../../context.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import type { OrderEvent } from '../events.ts';
import { orderVars } from './orderVars.ts';
import { holdReminder, remindClient, withdrawReminder } from './send.ts';

/** These run inside the transaction of the order or the measurement, so a refused one sends nothing. */

/** How long the news of an order waits for its deposit, which the client pays at the till right after ordering. */
const TIME_TO_PAY = 10 * 60_000;

export function remindOfOrder(ctx: ServiceContext, event: OrderEvent, orderId: number): void {
  if (!moduleEnabled(ctx.db, 'atelier')) return;
  const order = orderVars(ctx, orderId);
  if (!order) return;
  const { o, vars } = order;
  const scope = `order:${orderId}`;
  const tell = (key: ReminderKey) => remindClient(ctx, key, o.customer_id, vars, scope);
  if (event === 'order_ready') tell('order_ready');
  if (event === 'order_created') {
    tell('order_received');
    if (o.paid < o.deposit_required) holdReminder(ctx, 'order_received', scope, TIME_TO_PAY);
  }
  if (event === 'order_cancelled') withdrawReminder(ctx, 'order_received', scope);
  // It says what is paid, so it is written anew.
  if (event === 'payment_received' && withdrawReminder(ctx, 'order_received', scope)) tell('order_received');
}

export function confirmMeasurements(
  ctx: ServiceContext,
  customerId: number,
  profile: string,
  version: number,
  versionId: number,
): void {
  if (!moduleEnabled(ctx.db, 'atelier')) return;
  remindClient(ctx, 'measurement_confirmation', customerId, { profile, version }, `measure:${versionId}`);
}
