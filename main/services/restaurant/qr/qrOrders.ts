import { msg } from '../../../../shared/i18n/descriptor.ts';
import { linesGross } from '../../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { type RowData, requireRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { getProduct } from '../../catalogue/products.ts';
import { holdSale } from '../../sales/held.ts';
import { productCartFields } from '../billLines.ts';
import { addItems } from '../orderItems.ts';
import { joinNote } from '../orderRules.ts';
import { openOrder } from '../orders.ts';
import type { QrOrder, QrOrderList } from '../records.ts';

const SHORTEST_REASON = 3;

/** `waiting` counts every new order of the channel, whatever the other filters. */
export function listQrOrders(ctx: ServiceContext, query: ChannelData<'qr.orders'> = {}): QrOrderList {
  const { conditions, params, where } = filters('1');
  if (query.channel) where('channel = ?', query.channel);
  const { waiting } = ctx.db
    .prepare<{ waiting: number }>(
      `SELECT COUNT(*) AS waiting FROM qr_orders WHERE status = 'new' AND ${conditions.join(' AND ')}`,
    )
    .get(...params)!;
  if (query.status) where('status = ?', query.status);
  const rows = ctx.db
    .prepare<Tables['qr_orders']>(
      `SELECT * FROM qr_orders WHERE ${conditions.join(' AND ')} ORDER BY id DESC LIMIT ?`,
    )
    .all(...params, Math.min(query.limit ?? 50, 200));
  return { rows: rows.map(withItems), waiting };
}

/**
 * A table's order joins that table's bill, and one for the counter becomes a held sale. Both take today's prices. What
 * the guest wrote about the whole order goes onto every line, where the cook reads it.
 */
export function acceptQrOrder(ctx: ServiceContext, { id }: { id: number }): QrOrder {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const order = requireWaiting(ctx, id);
    if (order.channel === 'counter') {
      const held_sale_id = acceptCounterOrder(ctx, order);
      return decide(ctx, id, 'accepted', { held_sale_id }, { held_sale_id });
    }
    const order_id = acceptTableOrder(ctx, order);
    return decide(ctx, id, 'accepted', { restaurant_order_id: order_id }, { order_id });
  });
}

function acceptTableOrder(
  ctx: ServiceContext,
  { table_id, customer_name, phone, note, items }: QrOrder,
): number {
  const { id } = openOrder(ctx, { table_id, note: joinNote(customer_name, phone) });
  addItems(
    ctx,
    id,
    items.map((item) => ({ ...pick(item, ['product_id', 'quantity']), note: joinNote(item.note, note) })),
  );
  return id;
}

function acceptCounterOrder(
  ctx: ServiceContext,
  { id, remote_id, customer_name, phone, note, items }: QrOrder,
): number {
  const cartFields = productCartFields(ctx, items);
  const lines = items.map(({ product_id, quantity, note: ofDish }, position) => {
    const { name, selling_price } = getProduct(ctx, { id: product_id });
    const key = `qr-${id}-${position}`;
    return {
      ...cartFields.get(product_id),
      key,
      product_id,
      name,
      quantity,
      unit_price: selling_price,
      note: joinNote(ofDish, note),
    };
  });
  const reference = `QR ${joinNote(customer_name, phone) ?? remote_id}`.slice(0, 60);
  return holdSale(ctx, { lines, total: linesGross(lines), reference }).id;
}

export function rejectQrOrder(ctx: ServiceContext, input: ChannelData<'qr.reject'>): QrOrder {
  requireUser(ctx);
  const reason = input.reason.trim();
  if (reason.length < SHORTEST_REASON) throw invalid(msg('errors.qr_orders.say_why_being_turned_away'));
  return ctx.db.transaction(() => {
    requireWaiting(ctx, input.id);
    return decide(ctx, input.id, 'rejected', { reject_reason: reason }, { reason });
  });
}

/** The right to serve the counter does not open the restaurant's table orders. */
export function assertCounterOrder(ctx: ServiceContext, id: number): void {
  if (requireQrOrder(ctx, id).channel !== 'counter') throw notFound(msg('errors.missing.order'));
}

function decide(
  ctx: ServiceContext,
  id: number,
  status: 'accepted' | 'rejected',
  outcome: RowData<'qr_orders'>,
  audited: object,
): QrOrder {
  updateRow(
    ctx,
    'qr_orders',
    id,
    { ...outcome, status, decided_by: requireUser(ctx).id, decided_at: now() },
    false,
  );
  audit(ctx, `qr_order.${status}`, 'qr_order', id, { status: 'new' }, audited);
  return requireQrOrder(ctx, id);
}

function requireWaiting(ctx: ServiceContext, id: number): QrOrder {
  const order = requireQrOrder(ctx, id);
  if (order.status !== 'new') {
    throw invalid(msg('errors.qr_orders.order_already_been_row_status', { row_status: order.status }));
  }
  return order;
}

function requireQrOrder(ctx: ServiceContext, id: number): QrOrder {
  return withItems(requireRow(ctx, 'qr_orders', id, msg('errors.missing.order')));
}

function withItems({ items_json, ...row }: Tables['qr_orders']): QrOrder {
  const items = parseJson(items_json);
  return { ...row, items: Array.isArray(items) ? items : [] };
}
