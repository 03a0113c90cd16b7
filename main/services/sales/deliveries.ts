/*
 * Books deliveries, lists them page by page and moves them from one status to the next. Booking,
 * saving details and changing status each run in one transaction with their audit entry, and the
 * checks throw before that entry is written. Which goods travel is worked out in
 * `deliveryGoods.ts` and kept on the row as `goods_json`, where null on a delivery of a sale
 * stands for the whole sale. That value is set at booking and cut down once more when the delivery
 * leaves.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { DELIVERY_MOVES, DELIVERY_STATUSES, isOpenDelivery } from '../../../shared/sales/deliveries.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { allIds } from '../../db/largeLists.ts';
import { paginate } from '../../db/paginate.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { assertMayOpen, othersRecords, ownerClause } from '../users/visibility.ts';
import { deliveryOf, goodsAsItLeaves, goodsFor, goodsOf } from './deliveryGoods.ts';
import { SALE_TO_OPEN } from './queries.ts';
import type { Delivery, DeliveryRow } from './records.ts';

export function listDeliveries(
  ctx: ServiceContext,
  query: ChannelData<'deliveries.list'> = {},
): PageResult<DeliveryRow> {
  const { conditions, params, where } = filters('d.deleted_at IS NULL');
  const own = ownerClause(ctx, 'delivery', 'd.user_id');
  where(own.sql, ...own.params);
  if (query.status) {
    // 'open' stands for every status that `isOpenDelivery` accepts; another value is matched as it
    // is. Two open statuses give `IN (?, ?)` with both names as parameters.
    const statuses = query.status === 'open' ? DELIVERY_STATUSES.filter(isOpenDelivery) : [query.status];
    where(`d.status IN (${statuses.map(() => '?').join(', ')})`, ...statuses);
  }
  // The left join keeps deliveries that belong to no sale; their receipt number, totals and
  // `sale_status` come back null.
  const page = paginate<Omit<DeliveryRow, 'goods'>>(
    ctx.db,
    `SELECT d.*, s.receipt_no, s.total, s.balance_due, s.status AS sale_status FROM deliveries d LEFT JOIN sales s ON s.id = d.sale_id
     WHERE ${conditions.join(' AND ')}`,
    params,
    { ...query, orderBy: 'd.id DESC' },
  );
  // Asked once for the whole page, not row by row. Rows without a sale add nothing to the list of
  // ids.
  const closed = othersRecords(ctx, {
    page: 'sales',
    ids: page.rows.flatMap(({ sale_id }) => sale_id ?? []),
  });
  const rows = page.rows.map((row) => {
    // Someone who may not open the sale can't look up its goods there, so `goodsOf` spells them
    // out even where the delivery takes everything.
    const isClosed = row.sale_id !== null && closed.includes(row.sale_id);
    return { ...row, goods: goodsOf(ctx, row, isClosed) };
  });
  return { ...page, rows };
}

/** What is left out is taken from the registered customer: the one named, else the sale's. */
export function createDelivery(ctx: ServiceContext, input: ChannelData<'deliveries.create'>): number {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    const sale = input.sale_id
      ? requireRow(ctx, 'sales', input.sale_id, msg('errors.missing.sale'))
      : undefined;
    if (sale) {
      // This comes before the booking check because that one's error names the delivery, which
      // only people who may open the sale should read.
      assertMayOpen(ctx, SALE_TO_OPEN, sale.id);
      assertNotBooked(ctx, sale.id);
    }
    // A customer named in the input has to exist. The sale's own customer may be lacking, and then
    // the contact and address must have been typed in.
    const customer = input.customer_id
      ? requireRow(ctx, 'customers', input.customer_id, msg('errors.missing.customer'))
      : findRow(ctx, 'customers', sale?.customer_id ?? 0);
    // A walk-in customer lends no name, phone or address, and the delivery isn't linked to one.
    const registered = customer?.is_walk_in ? undefined : customer;

    // `||` and not `??`, so that a field of mere spaces, empty once trimmed, also falls back to
    // the registered customer.
    const contact_name = input.contact_name?.trim() || registered?.name;
    const address = input.address?.trim() || registered?.address?.trim();
    if (!contact_name) throw invalid(msg('errors.deliveries.who_going'), { field: 'contact_name' });
    if (!address) throw invalid(msg('errors.deliveries.where_going_enter_address'), { field: 'address' });

    const goods_json = sale ? goodsFor(ctx, sale.id, input.goods) : null;
    const delivery = {
      delivery_no: nextDocumentNumber(ctx, 'delivery'),
      sale_id: sale?.id,
      customer_id: registered?.id,
      contact_name,
      phone: input.phone?.trim() || registered?.phone || null,
      address,
      rider: input.rider?.trim() || null,
      status: 'pending',
      scheduled_for: input.scheduled_for,
      note: input.note,
      goods_json,
      user_id: user.id,
    } as const;
    // The insert waits in a function so that `asSameAct` can run it under a key made of the sale's
    // uuid and its goods. Without a sale there is nothing to build such a key from, and it runs
    // directly.
    const book = () => insertRow(ctx, 'deliveries', delivery);
    // Another computer may be booking the same goods.
    const id = sale
      ? asSameAct(ctx, nextTime(ctx.db, 'deliveries', [sale.uuid, 'deliver', goods_json]), book)
      : book();
    saveValuesForId(ctx, 'deliveries', id, input.custom_fields, { creating: true });
    audit(ctx, 'delivery.created', 'delivery', id, null, { sale_id: sale?.id ?? null });
    return id;
  });
}

/** Of a sale that was booked anew, such as an order that a customer has changed. */
export function deliverInstead(ctx: ServiceContext, saleId: number, sale_id: number): void {
  // Takes cancelled and deleted deliveries along too, as the query asks for nothing but the sale.
  // Their `goods_json` can stay: it names products by uuid, not by sale line.
  for (const id of allIds(ctx.db, 'SELECT id FROM deliveries WHERE sale_id = ?', [saleId]))
    updateRow(ctx, 'deliveries', id, { sale_id });
}

export function saveDeliveryDetails(
  ctx: ServiceContext,
  { id, custom_fields }: ChannelData<'deliveries.saveDetails'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { status } = requireDelivery(ctx, id);
    if (!isOpenDelivery(status))
      throw invalid(msg('errors.deliveries.delivery_d_status', { d_status: status }));
    saveValuesForId(ctx, 'deliveries', id, custom_fields, { creating: false });
    updateRow(ctx, 'deliveries', id, {});
    // Records which fields were sent, not their values.
    audit(ctx, 'delivery.details', 'delivery', id, null, { fields: Object.keys(custom_fields) });
  });
}

export function setDeliveryStatus(ctx: ServiceContext, input: ChannelData<'deliveries.setStatus'>): void {
  requireUser(ctx);
  const { id, status } = input;
  ctx.db.transaction(() => {
    const delivery = requireDelivery(ctx, id);
    // The status is read inside the transaction, so the move is judged by what the row says now
    // and not by what the screen showed.
    if (!DELIVERY_MOVES[delivery.status].includes(status)) {
      const move = { d_status: delivery.status, status };
      throw invalid(msg('errors.deliveries.delivery_d_status_cannot_become_status', move));
    }
    // A blank rider keeps the earlier one, so a delivery that had its rider at booking can go out
    // without naming one again.
    const rider = input.rider?.trim() || delivery.rider;
    if (status === 'out' && !rider) throw invalid(msg('errors.deliveries.who_taking_enter_rider'));
    // Goods and times change only with their own move: going out sets `goods_json` and
    // `dispatched_at`, and 'delivered' later leaves both alone. `goodsAsItLeaves` must read the
    // row before this update. Once 'out', the delivery would count among those that have left, and
    // its own two chairs of two would seem taken already.
    updateRow(ctx, 'deliveries', id, {
      status,
      rider,
      note: input.note || delivery.note,
      goods_json: status === 'out' ? goodsAsItLeaves(ctx, delivery) : delivery.goods_json,
      dispatched_at: status === 'out' ? now() : delivery.dispatched_at,
      delivered_at: status === 'delivered' ? now() : delivery.delivered_at,
    });
    audit(ctx, `delivery.${status}`, 'delivery', id, { status: delivery.status }, { status, rider });
  });
}

function requireDelivery(ctx: ServiceContext, id: number): Delivery {
  return requireRow(ctx, 'deliveries', id, msg('errors.missing.delivery')) as Delivery;
}

/**
 * A sale may have several deliveries, and is refused only when nothing is left to send. With two
 * of three chairs booked, `deliveryOf` gives null and the third can still be booked.
 */
function assertNotBooked(ctx: ServiceContext, saleId: number): void {
  const delivery_no = deliveryOf(ctx, saleId);
  if (delivery_no)
    throw invalid(msg('errors.deliveries.sale_already_going_out_delivery_no', { delivery_no }));
}
