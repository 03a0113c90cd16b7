import { msg } from '../../../shared/i18n/descriptor.ts';
import {
  isLiveStatus,
  type ServiceStatus,
  TICKET_STATUSES,
  type TicketStatus,
} from '../../../shared/restaurant/statuses.ts';
import type { OrderStep } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { assertOrderAccess, assertTableAccess } from '../waiters/access.ts';
import { logFailure, logWaiter, type Place } from '../waiters/log.ts';
import { orderDelivered } from '../waiters/pickups.ts';
import { pushOrderUpdate } from '../waiters/tables.ts';
import { ticketsOfOrder } from '../waiters/tickets.ts';
import { liveBill } from './carriedOn.ts';
import { sendToKitchen } from './kitchen/send.ts';
import { setTicketStatus } from './kitchen/tickets.ts';
import { addItems } from './orderItems.ts';
import { requireOrder } from './orderRules.ts';
import { setOrderStatus } from './orderStatus.ts';
import { getOrder, openOrder } from './orders.ts';
import type { OrderDetail, SentOrder } from './records.ts';

/** Orders taken on the waiter's screen. A waiter is held to their own tables here, whatever the settings say. */

export function getWaiterOrder(ctx: ServiceContext, { id }: { id: number }): OrderDetail {
  assertOrderAccess(ctx, id);
  return getOrder(ctx, id);
}

/** Before the order's transaction, so that a free table stays claimed even when the order fails. */
export function claimToOrder(
  ctx: ServiceContext,
  { table_id, items }: ChannelData<'waiter.createOrder'>,
): void {
  if (items.length === 0) throw invalid(msg('errors.restaurant.no_items_add'));
  assertTableAccess(ctx, table_id, { claim: true });
}

/** Opens the table's order, or adds to the one that it has. */
export function placeOrder(ctx: ServiceContext, input: ChannelData<'waiter.createOrder'>): SentOrder {
  const { items, send = true, keep_held, ...opening } = input;
  const { table_id } = opening;
  return submit(ctx, { table_id }, { items: items.length }, () => {
    const placed = addAndSend(ctx, { order_id: openOrder(ctx, opening).id, items, send, keep_held });
    const detail = { items: items.length, sent: send, tickets: placed.tickets.length };
    logWaiter(ctx, 'info', 'order.placed', { table_id, order_id: placed.order.id, detail });
    return placed;
  });
}

/** What a waiter was still picking while the order was merged goes to the bill that took it over. */
export function addToOrder(ctx: ServiceContext, input: ChannelData<'waiter.addToOrder'>): SentOrder {
  const { items } = input;
  const { table_id } = assertOrderAccess(ctx, input.order_id);
  const order_id = liveBill(ctx, input.order_id) ?? input.order_id;
  return submit(ctx, { table_id, order_id }, { items: items.length }, () =>
    addAndSend(ctx, { ...input, order_id }),
  );
}

export function sendOrder(ctx: ServiceContext, { order_id }: { order_id: number }): SentOrder {
  const { table_id } = assertOrderAccess(ctx, order_id);
  return submit(ctx, { table_id, order_id }, {}, () => sendToKitchen(ctx, order_id));
}

function addAndSend(
  ctx: ServiceContext,
  { order_id, items, send = true, keep_held }: ChannelData<'waiter.addToOrder'>,
): SentOrder {
  const order = addItems(ctx, order_id, items);
  if (!send) return { order, tickets: [] };
  const ids = order.items.map(({ id }) => id).sort((one, other) => one - other);
  return sendToKitchen(ctx, order_id, keep_held ? ids.slice(-items.length) : undefined);
}

/** One transaction. Its failure is logged, so that managers see orders that never arrived. */
function submit(ctx: ServiceContext, place: Place, detail: object, work: () => SentOrder): SentOrder {
  try {
    return ctx.db.transaction(work);
  } catch (failure) {
    logFailure(ctx, 'order.submit_failed', place, detail, failure);
    throw failure;
  }
}

const STEPS: Record<OrderStep, { tickets: TicketStatus; order: ServiceStatus }> = {
  in_progress: { tickets: 'preparing', order: 'preparing' },
  completed: { tickets: 'ready', order: 'ready' },
  delivered: { tickets: 'completed', order: 'served' },
};

const rankOf = (status: string) => (TICKET_STATUSES as readonly string[]).indexOf(status);

/**
 * Brings the order's tickets that are behind up to this step, by the kitchen's own rules, and sets the order. Guests who
 * paid first get their food as well.
 */
export function setOrderStep(
  ctx: ServiceContext,
  { order_id, step }: ChannelData<'waiter.setStep'>,
): OrderDetail {
  const { table_id } = assertOrderAccess(ctx, order_id);
  const target = STEPS[step];
  return ctx.db.transaction(() => {
    const { status } = requireOrder(ctx, order_id);
    const behind = ticketsOfOrder(ctx, order_id).filter(
      (ticket) => rankOf(ticket.status) < rankOf(target.tickets),
    );
    if (!isLiveStatus(status) && (status !== 'closed' || behind.length === 0))
      throw invalid(msg('errors.restaurant.order_closed'));
    for (const { id } of behind) setTicketStatus(ctx, id, target.tickets);
    if (isLiveStatus(status)) setOrderStatus(ctx, order_id, target.order);
    if (step === 'delivered') {
      ctx.db
        .prepare(
          `UPDATE restaurant_order_items SET status = 'served'
           WHERE order_id = ? AND status IN ('sent', 'preparing', 'ready')`,
        )
        .run(order_id);
      orderDelivered(ctx, order_id);
    }
    pushOrderUpdate(ctx, table_id, order_id);
    logWaiter(ctx, 'info', 'order.step', { table_id, order_id, detail: { step } });
    return getOrder(ctx, order_id);
  });
}
