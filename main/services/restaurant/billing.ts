import { msg } from '../../../shared/i18n/descriptor.ts';
import { SERVICE_STATUSES } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { keptPromotions } from '../catalogue/promotions/promotions.ts';
import { soldDishes } from '../documents/slips/ticketDishes.ts';
import { orderTypeAtTill, workSearch } from '../tradeWork/billing.ts';
import type { TradeWorkProvider, UndoneSale } from '../tradeWork/providers.ts';
import { assertOrderAccess, canServeOrder, waiterHeld } from '../waiters/access.ts';
import { billTotals, localOptions, orderLines } from './billLines.ts';
import { carryOn } from './carriedOn.ts';
import { settleDividedDishes } from './dividedDishes.ts';
import { releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { goneSince } from './goneSince.ts';
import { withCancelSlips } from './kitchen/slips.ts';
import { closeDoneTickets, endPaidTickets } from './kitchen/tickets.ts';
import { joinNote, LIVE, orderTitle, requireLive, requireOrder } from './orderRules.ts';
import { endUnpaid } from './orderStatus.ts';
import { getOrder, orderItems } from './orders.ts';
import type { NamedOrder, RestaurantOrder, RestaurantOrderItem } from './records.ts';
import { linesOfSales, noteSettledLines, settledLines } from './settledLines.ts';

type ChargeableOrder = Omit<NamedOrder, 'waiter_name'> & { phone: string | null };

/** How the till charges a table's order: always in full, and without the tip. */
export const restaurantWork: TradeWorkProvider = {
  kind: 'restaurant_order',
  module: 'restaurant',
  saleSource: 'restaurant',

  open(ctx, { search, limit }) {
    const held = waiterHeld(ctx);
    const orders = chargeableOrders(ctx, search, limit).filter((order) => !held || canServeOrder(ctx, order));
    const items = ctx.db
      .prepare<RestaurantOrderItem>(
        `SELECT * FROM restaurant_order_items
         WHERE order_id IN (SELECT value FROM json_each(?)) AND status <> 'cancelled'`,
      )
      .all(JSON.stringify(orders.map((order) => order.id)));
    const itemsOf = Map.groupBy(items, (item) => item.order_id);
    const totals = billTotals(
      ctx,
      orders.map(({ id, customer_id }) => ({ customer_id, items: itemsOf.get(id) ?? [] })),
    );
    return orders.map((order, position) => ({
      kind: 'restaurant_order',
      id: order.id,
      ref: order.order_no,
      // The note tells the guests of one table apart, and says whose takeaway it is.
      title: joinNote(orderTitle(order), order.note) ?? order.order_no,
      customer_id: order.customer_id,
      customer_name: order.customer_name,
      phone: order.phone,
      status: order.status,
      amount_due: totals[position]!,
      parts: ['full'],
      at: order.opened_at,
    }));
  },

  bill(ctx, id, part) {
    if (part !== 'full') throw invalid(msg('errors.trade.part_not_offered'));
    if (waiterHeld(ctx)) assertOrderAccess(ctx, id);
    const { order_no } = requireLive(ctx, id);
    const order = getOrder(ctx, id);
    if (order.items.length === 0) throw invalid(msg('errors.restaurant.order_no_items'));
    const source = { kind: 'restaurant_order', id, part } as const;
    const lines = orderLines(ctx, order.items);
    const left = goneSince(ctx, order, order.items);
    const offers = new Set(lines.flatMap((line) => line.offers ?? []));
    return {
      source,
      ref: order_no,
      title: orderTitle(order),
      customer_id: order.customer_id,
      customer_name: order.customer_name,
      lines: lines.map((line, index) => ({
        ...line,
        modifiers: localOptions(ctx, line),
        source,
        left_at: left[index],
      })),
      promotions: offers.size > 0 ? keptPromotions(ctx).filter((offer) => offers.has(offer.id)) : [],
      prior_discount: 0,
      deposit_credit: 0,
      due: order.bill_total,
      owing_after: 0,
      order_type: orderTypeAtTill(ctx, order.order_type),
      unsent: getsTickets(ctx) ? order.items.filter((line) => line.status === 'new').length : 0,
    };
  },

  settle(ctx, id, _part, { sale_id }) {
    const order = getOrder(ctx, id);
    const { table_id, tip } = order;
    updateRow(ctx, 'restaurant_orders', id, {
      status: 'closed',
      sale_id,
      closed_at: now(),
      settled_lines: sale_id ? noteSettledLines(ctx, order, sale_id) : settledLines(ctx, id),
    });
    endPaidTickets(ctx);
    serveSentDishes(ctx, id);
    releaseTable(ctx, table_id, id);
    audit(ctx, 'restaurant.order_closed', 'restaurant_order', id, null, { sale_id, tip });
  },

  reverse(ctx, id, _part, { sale_id, by }) {
    const order = findRow(ctx, 'restaurant_orders', id);
    if (!order || !sale_id) return;
    if (order.sale_id !== sale_id) {
      if (order.sale_id) keepToOtherSale(ctx, id, { sale_id });
      return;
    }
    // A computer that hadn't heard of the payment may have sent the lines as they were before.
    serveSentDishes(ctx, id);
    const dishes = new Set(orderItems(ctx, id).map((line) => line.status));
    const status = SERVICE_STATUSES.find((step) => dishes.has(step)) ?? 'open';
    updateRow(ctx, 'restaurant_orders', id, {
      status,
      sale_id: null,
      closed_at: null,
      settled_lines: null,
    });
    keepDishesPaidElsewhere(ctx, order, sale_id);
    settleDividedDishes(ctx, JSON.stringify([order.uuid]));
    // New guests keep their table: the reopened order then stands beside theirs.
    const table = order.table_id ? findRow(ctx, 'restaurant_tables', order.table_id) : undefined;
    if (orderItems(ctx, id).length === 0) endUnpaid(ctx, order);
    else if (table && !table.current_order_id)
      setTableStatus(ctx, table.id, status === 'open' ? 'occupied' : TABLE_STATUS[status], id);
    audit(ctx, 'restaurant.order_reopened', 'restaurant_order', id, null, { sale_id, by });
  },

  passOn: keepToOtherSale,

  /** The kitchen needn't make a dish for which guests got all their money back. */
  returnPart(ctx, id, { sale_id, return_id }) {
    const giveBack = () => {
      for (const dish of soldDishes(ctx, sale_id)) {
        if (dish.order_id !== id || !dish.is_returned) continue;
        updateRow(ctx, 'restaurant_order_items', dish.id, { status: 'served' }, false);
      }
      closeDoneTickets(ctx);
      updateRow(ctx, 'restaurant_orders', id, {});
      return getOrder(ctx, id);
    };
    withCancelSlips(ctx, id, giveBack, return_id);
  },
};

/** Where nobody sends any, the kitchen hears of its dishes in another way. */
const getsTickets = ({ db }: ServiceContext): boolean =>
  db
    .prepare(`SELECT 1 FROM kitchen_tickets WHERE created_at > strftime('%FT%T', 'now', '-7 days') LIMIT 1`)
    .get() !== undefined;

/** The other computer's sale may not have charged all that the voided one had. */
function keepToOtherSale(ctx: ServiceContext, id: number, { sale_id }: Pick<UndoneSale, 'sale_id'>): void {
  const order = requireOrder(ctx, id);
  const settled_lines = linesOfSales(ctx, order, sale_id);
  if (settled_lines === '{}') return;
  updateRow(ctx, 'restaurant_orders', id, { settled_lines });
  const next = carryOn(ctx, { ...order, settled_lines }, sale_id);
  if (next) {
    keepDishesPaidElsewhere(ctx, { ...order, id: next }, sale_id);
    if (orderItems(ctx, next).length === 0) endUnpaid(ctx, { ...order, id: next });
  }
  settleDividedDishes(ctx, JSON.stringify([order.uuid]));
  releaseTable(ctx, order.table_id, id);
}

/**
 * Dishes that were on another bill before, or since, were also paid on that one where nobody had heard that they moved. They
 * go back there, so that nobody is asked for them again.
 */
function keepDishesPaidElsewhere(
  ctx: ServiceContext,
  { id, opened_at, closed_at }: RestaurantOrder,
  undoneSale: number | null,
): void {
  const bills = ctx.db
    .prepare<RestaurantOrder>(
      `SELECT * FROM restaurant_orders WHERE status = 'closed' AND uuid IN (
         SELECT bill.key FROM sales s CROSS JOIN json_each(s.settled_lines) bill CROSS JOIN json_each(bill.value) line
         WHERE s.created_at BETWEEN strftime('%FT%T', ?, '-1 day') AND strftime('%FT%T', ?, '+1 day') AND s.status <> 'voided' AND s.id IS NOT ?
           AND line.key IN (SELECT uuid FROM restaurant_order_items WHERE order_id = ?)) ORDER BY uuid`,
    )
    .all(opened_at, closed_at, undoneSale, id);
  for (const bill of bills) carryOn(ctx, bill, undoneSale);
}

/**
 * What a kitchen still makes follows its ticket, here or on another computer. What none ever got can still be sent if the
 * sale is voided. Shares go there with the other guests'.
 */
function serveSentDishes(ctx: ServiceContext, orderId: number): void {
  ctx.db
    .prepare(
      `UPDATE restaurant_order_items SET status = 'served'
       WHERE order_id = ? AND status <> 'cancelled' AND (status <> 'new' OR share_label IS NOT NULL)
         AND iif(kitchen_ticket_id, (SELECT k.status FROM kitchen_tickets k WHERE k.id = kitchen_ticket_id) = 'completed', ticket_uuid IS NULL)`,
    )
    .run(orderId);
}

/** Those who asked for the bill come first. The "+" keeps SQLite on the small index of live orders. */
function chargeableOrders(ctx: ServiceContext, search: string, limit: number): ChargeableOrder[] {
  const matching = workSearch(search, {
    names: ['t.name', 'c.name'],
    phones: ['c.phone'],
    others: ['o.order_no'],
  });
  return ctx.db
    .prepare<ChargeableOrder>(
      `SELECT o.*, t.name AS table_name, c.name AS customer_name, c.phone
       FROM restaurant_orders o
       LEFT JOIN restaurant_tables t ON t.id = o.table_id LEFT JOIN customers c ON c.id = o.customer_id
       WHERE ${LIVE} AND +o.sale_id IS NULL ${matching.sql}
         AND EXISTS (SELECT 1 FROM restaurant_order_items i WHERE i.order_id = o.id AND i.status <> 'cancelled')
       ORDER BY o.status = 'billing' DESC, o.opened_at, o.id LIMIT ?`,
    )
    .all(...matching.args, limit);
}
