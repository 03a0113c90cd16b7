/*
 * Opens, reads, lists and updates restaurant orders and the lines on them. The calls that open an
 * order or save its details do all their work in one transaction and answer with a fresh read of
 * the whole order. The stored subtotal is derived from the lines, and the helpers that change,
 * split or move a line don't renew it, so the recalculation has to run after them.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { subtotalOf } from '../../../shared/restaurant/tableOrder.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { paginate } from '../../db/paginate.ts';
import { assertLink, insertRow, type RowData, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { orderOpened } from '../waiters/tableEvents.ts';
import { billTotals } from './billLines.ts';
import { liveOrderAt, requireTable, setTableStatus } from './floor.ts';
import { LIVE, requireLive } from './orderRules.ts';
import type {
  KitchenTicket,
  NamedOrder,
  OrderDetail,
  OrderedDish,
  OrderListRow,
  RestaurantOrderItem,
  SiblingOrder,
} from './records.ts';

/**
 * The prefixes t, u and c are the aliases set in ORDERS_WITH_NAMES, so the two belong in the same
 * query.
 */
const NAMES = 't.name AS table_name, u.full_name AS waiter_name, c.name AS customer_name';
/**
 * Left joins keep an order that has no table, waiter or customer; the name is then null.
 */
const ORDERS_WITH_NAMES = `restaurant_orders o
  LEFT JOIN restaurant_tables t ON t.id = o.table_id
  LEFT JOIN users u ON u.id = o.waiter_id
  LEFT JOIN customers c ON c.id = o.customer_id`;

/**
 * A table that has an order answers with that order, untouched, unless a `separate` bill is asked for. The waiter is whoever opens it,
 * unless another is named.
 */
export function openOrder(
  ctx: ServiceContext,
  input: ChannelData<'restaurant.openOrder'>,
  waiterId?: number | null,
): OrderDetail {
  const user = requireUser(ctx);
  // Custom fields are split off here, so the audit entry further down records the other input
  // only.
  const { custom_fields, ...details } = input;
  return ctx.db.transaction(() => {
    const table = input.table_id ? requireTable(ctx, input.table_id) : undefined;
    const running = table && liveOrderAt(ctx, table);
    if (running && !input.separate) return getOrder(ctx, running);

    assertLink(ctx, 'customers', input.customer_id, null, msg('errors.missing.customer'));
    // Without a type in the input, an order with a table is dine_in and one without is takeaway. A
    // guest count of 0 is kept, since only null or undefined becomes 1.
    const id = insertOrder(ctx, {
      table_id: table?.id,
      order_type: input.order_type ?? (table ? 'dine_in' : 'takeaway'),
      status: 'open',
      waiter_id: waiterId ?? user.id,
      guest_count: input.guest_count ?? 1,
      customer_id: input.customer_id,
      note: input.note,
    });
    if (custom_fields) saveValuesForId(ctx, 'restaurant_orders', id, custom_fields, { creating: true });
    // If the table already names the running order, say 7, a separate bill leaves it pointing at
    // 7, and the new bill shows up as a sibling through its table_id. Otherwise the table takes
    // the new order as its current one.
    if (table && running !== table.current_order_id) setTableStatus(ctx, table.id, 'occupied', id);
    audit(ctx, 'restaurant.order_opened', 'restaurant_order', id, null, details);
    orderOpened(ctx, id);
    return getOrder(ctx, id);
  });
}

/** Writes an order without lines under the next order number. */
export function insertOrder(ctx: ServiceContext, order: RowData<'restaurant_orders'>): number {
  const order_no = nextDocumentNumber(ctx, 'restaurant_order');
  // The number, the zero amounts and the opening time come after the spread, so they win over
  // whatever the caller passed.
  return insertRow(ctx, 'restaurant_orders', { ...order, order_no, subtotal: 0, tip: 0, opened_at: now() });
}

/**
 * Finds the order by id alone, so closed ones are answered too.
 */
export function getOrder(ctx: ServiceContext, id: number): OrderDetail {
  const { db } = ctx;
  const order = db
    .prepare<NamedOrder>(`SELECT o.*, ${NAMES} FROM ${ORDERS_WITH_NAMES} WHERE o.id = ?`)
    .get(id);
  if (!order) throw notFound(msg('errors.missing.order'));
  const items = orderItems(ctx, id);
  const tickets = db
    .prepare<KitchenTicket>('SELECT * FROM kitchen_tickets WHERE order_id = ? ORDER BY id')
    .all(id);
  // A takeaway order has no siblings, because in SQL a comparison with a null table_id matches no
  // row. LIVE needs the alias o.
  const siblings = db
    .prepare<SiblingOrder>(
      `SELECT o.id, o.order_no, o.subtotal, o.status, o.note, c.name AS customer_name
       FROM restaurant_orders o LEFT JOIN customers c ON c.id = o.customer_id
       WHERE o.table_id = ? AND o.id <> ? AND ${LIVE} ORDER BY o.id`,
    )
    .all(order.table_id, id);
  // The total is worked out at each read, from the lines just loaded and the customer, and isn't
  // the stored subtotal.
  const [bill_total = 0] = billTotals(ctx, [{ customer_id: order.customer_id, items }]);
  return { ...order, items, tickets, siblings, bill_total };
}

/** The lines of an order that are not cancelled. */
export function orderItems(ctx: ServiceContext, orderId: number): OrderedDish[] {
  return ctx.db
    .prepare<OrderedDish>(
      `SELECT i.*, u.allow_decimal AS unit_allow_decimal
       FROM restaurant_order_items i JOIN products p ON p.id = i.product_id LEFT JOIN units u ON u.id = p.unit_id
       WHERE i.order_id = ? AND i.status <> 'cancelled' ORDER BY i.course, i.id`,
    )
    .all(orderId);
}

export function listOrders(
  ctx: ServiceContext,
  query: ChannelData<'restaurant.orders'> = {},
): PageResult<OrderListRow> {
  // There is a condition from the start, so the WHERE below is never left empty.
  const { conditions, params, where } = filters(query.open ? LIVE : 'o.deleted_at IS NULL');
  if (query.only_tables) {
    // The tables travel as one JSON parameter, whatever their number. An empty list still filters:
    // it leaves only orders without a table that belong to the given waiter.
    where(
      '(o.table_id IN (SELECT value FROM json_each(?)) OR (o.table_id IS NULL AND o.waiter_id = ?))',
      JSON.stringify(query.only_tables),
      query.own_waiter_id ?? 0,
    );
  }
  if (query.status) where('o.status = ?', query.status);
  if (query.table_id) where('o.table_id = ?', query.table_id);
  if (query.from) where('o.opened_at >= ?', beginningOf(ctx, query.from));
  // The upper bound is exclusive, while the lower one is inclusive.
  if (query.to) where('o.opened_at < ?', endOf(ctx, query.to));
  // item_count counts lines, not portions: one line with a quantity of 3 adds 1.
  const sql = `
    SELECT o.*, ${NAMES},
      (SELECT COUNT(*) FROM restaurant_order_items i WHERE i.order_id = o.id AND i.status <> 'cancelled') AS item_count
    FROM ${ORDERS_WITH_NAMES} WHERE ${conditions.join(' AND ')}`;
  return paginate(ctx.db, sql, params, { ...query, orderBy: 'o.id DESC' });
}

export function saveOrderDetails(
  ctx: ServiceContext,
  { order_id, custom_fields = {} }: ChannelData<'restaurant.saveOrderDetails'>,
): OrderDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    requireLive(ctx, order_id);
    saveValuesForId(ctx, 'restaurant_orders', order_id, custom_fields, { creating: false });
    updateRow(ctx, 'restaurant_orders', order_id, {});
    // Only the names of the fields go into the audit entry, not their values.
    const fields = Object.keys(custom_fields);
    audit(ctx, 'restaurant.order_details', 'restaurant_order', order_id, null, { fields });
    return getOrder(ctx, order_id);
  });
}

/** Brings the stored subtotal up to date with the order's lines, which reach other devices inside it. */
export function recalc(ctx: ServiceContext, orderId: number): void {
  // Summed anew from all lines that aren't cancelled, so running it twice does no harm. A subtotal
  // equal to the limit still passes.
  const subtotal = subtotalOf(orderItems(ctx, orderId));
  if (subtotal > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  updateRow(ctx, 'restaurant_orders', orderId, { subtotal });
}

/** Notes when, since another computer may send the line as it was before. */
export function changeLine(
  ctx: ServiceContext,
  id: number,
  changes: RowData<'restaurant_order_items'>,
): void {
  updateRow(ctx, 'restaurant_order_items', id, { ...changes, changed_at: now() }, false);
}

/** So much of a dish as a line of its own, which names the one that was ordered. Returns its id. */
export function insertPart(
  ctx: ServiceContext,
  dish: RestaurantOrderItem & { unit_allow_decimal?: unknown },
  part: RowData<'restaurant_order_items'>,
): number {
  // These fields stay behind: the new row needs its own id and uuid, and unit_allow_decimal was
  // joined in from the units table.
  const {
    id: _id,
    uuid,
    prep_minutes: _notCopied,
    sent_quantity: _countedOnce,
    unit_allow_decimal: _ofTheProduct,
    ...line
  } = dish;
  // Parts of parts still name the first dish: splitting line A gives B with share_of A, and
  // splitting B gives C with share_of A, not B. Values in `part` override the copied ones.
  return insertRow(
    ctx,
    'restaurant_order_items',
    { ...line, share_of: line.share_of ?? uuid, ...part },
    false,
  );
}

/** Notes when, since another computer may move the line to another order. */
export function moveLine(ctx: ServiceContext, id: number, order_id: number): void {
  // Neither order's subtotal is renewed here, so both the old and the new order need recalc.
  updateRow(ctx, 'restaurant_order_items', id, { order_id, moved_at: now() }, false);
}

/** Notes the first time that an order was ready, and the first time that it was served. */
export function stampOrder(ctx: ServiceContext, orderId: number, status: string): void {
  if (status !== 'ready' && status !== 'served') return;
  const at = now();
  // COALESCE keeps a time already set. Ready at 10:00 and served at 10:20 stores both; an order
  // served at 10:20 without having been ready gets 10:20 for both. For 'ready' the null leaves
  // served_at as it is.
  ctx.db
    .prepare(
      'UPDATE restaurant_orders SET ready_at = COALESCE(ready_at, ?), served_at = COALESCE(served_at, ?) WHERE id = ?',
    )
    .run(at, status === 'served' ? at : null, orderId);
}
