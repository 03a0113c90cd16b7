/*
 * Warns the shop about an online order: with a store run at hand, both in the run's log and as a
 * notification that leads to the sale, otherwise by the notification alone.
 */
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { notify } from '../../notifications/notifications.ts';
import type { StoreRun } from '../run.ts';
import type { MappedOrder } from './mapping.ts';

type Booked = { id: number };

/**
 * The entity is called an order, yet `local_id` holds the id of the sale booked for it here.
 */
export const about = ({ remote_id }: Pick<MappedOrder, 'remote_id'>, { id }: Booked) => ({
  entity: 'order',
  local_id: id,
  remote_id,
});

/** Says what somebody in the shop has to look at. */
export function tell(
  run: StoreRun,
  order: Pick<MappedOrder, 'remote_id' | 'number'>,
  sale: Booked,
  event: string,
  message: string,
): void {
  run.log({ ...about(order, sale), level: 'warn', event, message });
  notifyOfOrder(run.ctx, order.number, sale.id, message);
}

/**
 * `tell` passes no `dedupe_key`. `reportOrdersSoldElsewhere` builds one from the uuids of the sale
 * and the goods, so repeated reports of the same shortage carry the same key.
 */
export function notifyOfOrder(
  ctx: ServiceContext,
  number: string,
  saleId: number,
  message: string,
  dedupe_key?: string,
): void {
  notify(ctx, {
    kind: 'online.order',
    level: 'warning',
    title: english('notifications.notice.online_order_check', { number }),
    body: message,
    entity: 'sale',
    entity_id: saleId,
    route: `/sales/${saleId}`,
    dedupe_key,
  });
}
