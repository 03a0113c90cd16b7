import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { moduleEnabled } from '../settings/modules.ts';
import type { RestaurantOrder } from './records.ts';

export { LIVE } from '../../db/liveOrders.ts';

export function requireOrder(ctx: ServiceContext, id: number): RestaurantOrder {
  return requireRow(ctx, 'restaurant_orders', id, msg('errors.missing.order'));
}

export function requireLive(ctx: ServiceContext, id: number): RestaurantOrder {
  const order = requireOrder(ctx, id);
  const { order_no, status } = order;
  if (status === 'closed' || order.sale_id) {
    throw invalid(msg('errors.restaurant.order_no_already_been_paid', { order_no }));
  }
  if (status === 'cancelled') throw invalid(msg('errors.restaurant.order_no_cancelled', { order_no }));
  if (status === 'merged') {
    throw invalid(msg('errors.restaurant.order_no_already_been_merged_into', { order_no }));
  }
  return order;
}

const TABLE_SERVICE = {
  move: ['errors.restaurant.table_service_off_move', 'errors.restaurant.not_allowed_move'],
  merge: ['errors.restaurant.table_service_off_merge', 'errors.restaurant.not_allowed_merge'],
  split: ['errors.restaurant.table_service_off_split', 'errors.restaurant.not_allowed_split'],
} as const;

/** The channels ask for the same module and permission; this guards callers inside the main process. */
export function requireTableService(
  ctx: ServiceContext,
  permission: 'restaurant.transfer' | 'restaurant.merge' | 'restaurant.split',
  action: keyof typeof TABLE_SERVICE,
): void {
  const [switchedOff, notAllowed] = TABLE_SERVICE[action];
  if (!moduleEnabled(ctx.db, 'table_service')) {
    throw new AppError('module_disabled', msg(switchedOff), { module: 'table_service' }, 403);
  }
  if (!may(ctx, permission)) {
    throw new AppError('forbidden', msg(notAllowed), { permission }, 403);
  }
}

/** Food that the kitchen knows of, or that is made and would leave the stock without a payment, is cancelled only with "sale.void" itself: a grant of "sale.*" is not enough. */
export function assertMayCancelSentFood(ctx: ServiceContext): void {
  const { permissions, is_super_admin } = requireUser(ctx);
  if (is_super_admin || permissions.includes('sale.void')) return;
  const refusal = msg('errors.restaurant.cancelling_item_already_sent_kitchen');
  throw new AppError('authorization_required', refusal, { permission: 'sale.void' }, 403);
}

export function orderTitle({
  order_no,
  table_name,
}: {
  order_no: string;
  table_name?: string | null;
}): string {
  const order = english('pos.work_line.order', { number: order_no });
  return table_name ? `${table_name} · ${order}` : order;
}

/** The texts that are not empty, as one note; null when there is none. */
export function joinNote(...texts: (string | null | undefined)[]): string | null {
  return texts.filter(Boolean).join(' · ') || null;
}
