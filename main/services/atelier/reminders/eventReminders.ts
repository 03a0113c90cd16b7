import type { ServiceContext } from '../../../context.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import type { OrderEvent } from '../events.ts';
import { orderVars } from './orderVars.ts';
import { remindClient } from './send.ts';

/** These run inside the transaction of the order or the measurement, so a refused one sends nothing. */

export function remindOfOrder(ctx: ServiceContext, event: OrderEvent, orderId: number): void {
  if ((event !== 'order_created' && event !== 'order_ready') || !moduleEnabled(ctx.db, 'atelier')) return;
  const order = orderVars(ctx, orderId);
  const key = event === 'order_created' ? 'order_received' : 'order_ready';
  if (order) remindClient(ctx, key, order.o.customer_id, order.vars, `order:${orderId}`);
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
