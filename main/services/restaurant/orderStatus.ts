import { msg } from '../../../shared/i18n/descriptor.ts';
import { isBegun, type ServiceStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { closeDoneTickets } from './kitchen/tickets.ts';
import { assertMayCancelSentFood, requireLive, requireOrder } from './orderRules.ts';
import { getOrder, orderItems, stampOrder } from './orders.ts';
import type { OrderDetail, OrderedDish, RestaurantOrder } from './records.ts';
import { cancelledLines } from './settledLines.ts';
import { writeOffDishes } from './waste.ts';

/**
 * Sets the status by hand; the table follows. The tip is only recorded, and stays when none is given. Whoever cancels the
 * order may know better than the kitchen's display which of its dishes were `made`.
 */
export function setOrderStatus(
  ctx: ServiceContext,
  orderId: number,
  status: ServiceStatus | 'cancelled',
  { tip, made }: Pick<ChannelData<'restaurant.setStatus'>, 'tip' | 'made'> = {},
): OrderDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    if (requireOrder(ctx, orderId).status === 'closed') {
      throw invalid(msg('errors.restaurant.order_already_closed'));
    }
    const order = requireLive(ctx, orderId);
    if (status === 'cancelled') {
      const dishes = orderItems(ctx, orderId);
      const wasted = dishes.filter(made ? ({ id }: OrderedDish) => made.includes(id) : isBegun);
      if (wasted.length > 0 || dishes.some((line) => line.status !== 'new')) assertMayCancelSentFood(ctx);
      writeOffDishes(ctx, order, wasted);
      noteVoidedFood(ctx, orderId);
      endUnpaid(ctx, order);
    } else setTableStatus(ctx, order.table_id, TABLE_STATUS[status], orderId);
    updateRow(ctx, 'restaurant_orders', orderId, { status, tip: tip ?? order.tip });
    stampOrder(ctx, orderId, status);
    audit(ctx, 'restaurant.order_status', 'restaurant_order', orderId, { status: order.status }, { status });
    return getOrder(ctx, orderId);
  });
}

/**
 * Another computer may cancel the order too without having heard of the ticket, and the food must not come back for that. How
 * much the kitchen was told of stays known, below zero, for the parts of a dish that are on other bills.
 */
function noteVoidedFood({ db }: ServiceContext, orderId: number): void {
  db.prepare(
    `UPDATE restaurant_order_items SET sent_quantity = -ABS(IFNULL(sent_quantity, 0))
     WHERE order_id = ? AND status NOT IN ('new', 'cancelled')`,
  ).run(orderId);
}

/** The order is cancelled, and its table free for the next one. */
export function endUnpaid(
  ctx: ServiceContext,
  { id, table_id }: Pick<RestaurantOrder, 'id' | 'table_id'>,
): void {
  const ended = { status: 'cancelled', closed_at: now(), settled_lines: cancelledLines(ctx, id) };
  updateRow(ctx, 'restaurant_orders', id, ended);
  closeDoneTickets(ctx);
  releaseTable(ctx, table_id, id);
}
