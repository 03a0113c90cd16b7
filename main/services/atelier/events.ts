import type { ServiceContext } from '../../context.ts';

/** Listeners run at once, inside the transaction of the change, so one that throws undoes it. */

export type OrderEvent =
  | 'order_created'
  | 'fitting_booked'
  | 'payment_received'
  | 'order_ready'
  | 'order_delivered'
  | 'order_cancelled';

type EventDetails = { fitting_id?: number; amount?: number };

export type OrderListener = (
  ctx: ServiceContext,
  event: OrderEvent,
  orderId: number,
  extra?: EventDetails,
) => void;

const listeners = new Set<OrderListener>();

export function onEvent(listener: OrderListener): void {
  listeners.add(listener);
}

export function onOrderEvent(
  ctx: ServiceContext,
  event: OrderEvent,
  orderId: number,
  extra?: EventDetails,
): void {
  for (const listener of listeners) listener(ctx, event, orderId, extra);
}
