/*
 * Lists the orders that guests send by QR code and lets staff accept or turn each one away. Rows
 * from `qr_orders` pass through `withItems`, which parses the stored lines and adds what a person
 * needs for deciding: variants, a moved bill, and whether the guests have paid. Accepting or
 * rejecting first goes through `requireWaiting`, so an order is decided while its status is still
 * `new`, and ends in `decide`, which records the outcome and the audit entry. In between, a table
 * order becomes dishes on a restaurant bill, and a counter order becomes a held sale.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { findTexts } from '../../../../shared/i18n/sayAgain.ts';
import { isMeasured } from '../../../../shared/quantity.ts';
import { computeCartTotals } from '../../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { findRow, type RowData, requireRow, updateRow } from '../../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../../db/sameAct.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { resolveModifiers } from '../../catalogue/modifiers/lineModifiers.ts';
import { requireGoods } from '../../inventory/goods.ts';
import { holdSale } from '../../sales/held.ts';
import { waiterOf } from '../../waiters/tables.ts';
import { productCartFields } from '../billLines.ts';
import { liveBill } from '../carriedOn.ts';
import { addItems } from '../orderItems.ts';
import { joinNote } from '../orderRules.ts';
import { openOrder } from '../orders.ts';
import type { QrOrder, QrOrderLine, QrOrderList, QrVariant } from '../records.ts';
import { addingTo, billWithOrder } from './acceptedTwice.ts';
import { havePaidSince, movedBill } from './billOfGuest.ts';

/**
 * Counted after trimming, so spaces do not help to reach it.
 */
const SHORTEST_REASON = 3;

/** `waiting` counts every new order of the channel, whatever the other filters. */
export function listQrOrders(ctx: ServiceContext, query: ChannelData<'qr.orders'> = {}): QrOrderList {
  // `conditions` and `params` are shared by the queries below and grow as filters are added. The
  // count has to run before the status filter joins them, or `waiting` would change with the list
  // being looked at.
  const { conditions, params, where } = filters('1');
  if (query.channel) where('channel = ?', query.channel);
  const { waiting } = ctx.db
    .prepare<{ waiting: number }>(
      `SELECT COUNT(*) AS waiting FROM qr_orders WHERE status = 'new' AND ${conditions.join(' AND ')}`,
    )
    .get(...params)!;
  if (query.status) where('status = ?', query.status);
  const newest = (which: string, limit: number) =>
    ctx.db
      .prepare<Tables['qr_orders']>(
        `SELECT * FROM qr_orders WHERE ${conditions.join(' AND ')} AND ${which} ORDER BY id DESC LIMIT ?`,
      )
      .all(...params, limit);
  // Without a limit 50 rows are returned, and a request for 500 gets 200.
  const limit = Math.min(query.limit ?? 50, 200);
  // One that was overlooked still has to be accepted or turned away after a busy evening.
  const undecided = newest(`status = 'new'`, limit);
  // Decided orders fill the room that is left: with a limit of 50 and 8 undecided, up to 42. A
  // status filter simply leaves one of the two lists empty, because its condition contradicts the
  // other.
  const decided = newest(`status <> 'new'`, limit - undecided.length);
  // Puts both lists back into one order by id. Undecided 40 and 3 with decided 41 and 39 become
  // 41, 40, 39, 3.
  const rows = [...undecided, ...decided].sort((one, other) => other.id - one.id);
  return { rows: withItems(ctx, rows), waiting };
}

type Choices = NonNullable<ChannelData<'qr.accept'>['choices']>;
/**
 * A stored line with the choices of whoever accepts it laid over the guest's own values.
 */
type ChosenLine = QrOrder['items'][number] & Choices[number];

/**
 * A table's order joins the bill that its guests had when it came, wherever that is now, and one for the counter becomes
 * a held sale. Both take today's prices. What the guest wrote about the whole order goes onto every line, where the
 * cook reads it. A guest names only the product, so whoever accepts the order chooses its variant and options, and says how
 * much a fish weighs.
 */
export function acceptQrOrder(
  ctx: ServiceContext,
  { id, choices = [], bill_id }: ChannelData<'qr.accept'>,
): QrOrder {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // The check for a waiting order shares a transaction with the bill and the decision, so a
    // second acceptance finds the status changed and is refused.
    const order = requireWaiting(ctx, id);
    const note = guestsNote(order);
    // Choices belong to lines by position, not by product, so the caller must keep the order of
    // `items`. A line without a choice stays as the guest sent it.
    const lines = order.items.map((item, place): ChosenLine => {
      const line = { ...item, ...choices[place] };
      return { ...line, note: joinNote(line.note, note) };
    });
    // `variants` is filled for new orders alone, which `requireWaiting` has just made sure of.
    // Automatic acceptance passes no choices, so such an order stops here and stays waiting.
    const open = lines.find((line) => line.variants.length > 0 && !line.variant_id);
    if (open) throw invalid(msg('errors.qr_orders.choose_variant', { name: open.name }));
    // Looks at the choice and not at the merged line, which always carries the quantity the guest
    // sent. A missing quantity or 0 is refused.
    const unweighed = lines.find((line, place) => isMeasured(line) && !choices[place]?.quantity);
    if (unweighed) throw invalid(msg('errors.qr_orders.how_much', { name: unweighed.name }));
    if (order.channel === 'counter') {
      const held_sale_id = acceptCounterOrder(ctx, order, lines);
      return decide(ctx, id, 'accepted', { held_sale_id }, { held_sale_id });
    }
    const order_id = acceptTableOrder(ctx, order, lines, bill_id);
    return decide(ctx, id, 'accepted', { restaurant_order_id: order_id }, { order_id });
  });
}

/** That some of it is sold out is for whoever accepts the order, and not for the cook or the receipt. */
function guestsNote({ note }: QrOrder): string | null {
  // The stored note may hold the guest's words and the sold-out notice joined together. Splitting
  // it lets the notice be dropped while the other parts are kept.
  const parts = note?.split(' · ') ?? [];
  return joinNote(...parts.filter((part) => findTexts('notifications.notice.off_menu', part).length === 0));
}

/**
 * Computers that ask at the same moment may both collect an order. They open one bill for it and add its dishes once. It is that of the
 * table's waiter, with its tip, and not of whoever lets it in at the till.
 */
function acceptTableOrder(
  ctx: ServiceContext,
  order: QrOrder,
  lines: readonly ChosenLine[],
  chosenBill?: number | null,
): number {
  const { remote_id, table_id, restaurant_order_id, moved_bill, customer_name, phone } = order;
  const table = order.table_name ?? '';
  // Comes before the questions about bills: an order that is already on one needs no answer, and
  // its dishes must not be added again.
  const known = billWithOrder(ctx, { remote_id, table_id });
  if (known) return known;
  // `chosenBill` has three states. Left out, nobody has answered yet, and a moved bill makes this
  // throw. Null means not that bill, and its id means that bill; the id of another one is refused.
  if (moved_bill && chosenBill !== null && chosenBill !== moved_bill.id) {
    throw invalid(msg('errors.qr_orders.whose_guests', { table }));
  }
  // Here null is the one answer that passes. `withItems` never sets `guests_paid` together with
  // `moved_bill`, so at most one of these two questions arises.
  if (order.guests_paid && chosenBill !== null) {
    throw invalid(msg('errors.qr_orders.guests_paid', { table }));
  }
  const opening = ['qr order', remote_id];
  const waiter = table_id && waiterOf(ctx, table_id);
  // The first match wins: a bill already opened for this `remote_id`, the bill the order came with
  // if it is still live, the moved bill if it was chosen, and otherwise a new one. Opening under
  // the same `opening` key that is looked up first is what keeps a repeat from making a second
  // bill.
  const id =
    writtenInAct(ctx.db, 'restaurant_orders', opening) ??
    liveBill(ctx, restaurant_order_id) ??
    (chosenBill && moved_bill?.id) ??
    asSameAct(
      ctx,
      opening,
      () => openOrder(ctx, { table_id, note: joinNote(customer_name, phone) }, waiter).id,
    );
  // The key is made from the bill's row as well, so it can be built only once the bill is settled.
  const adding = addingTo(remote_id, findRow(ctx, 'restaurant_orders', id)!);
  if (writtenInAct(ctx.db, 'restaurant_order_items', adding)) return id;
  // The name and price stored with the guest's line are left behind here.
  const items = lines.map((line) =>
    pick(line, ['product_id', 'variant_id', 'quantity', 'modifiers', 'note']),
  );
  asSameAct(ctx, adding, () => addItems(ctx, id, items));
  return id;
}

function acceptCounterOrder(
  ctx: ServiceContext,
  { id, remote_id, customer_name, phone }: QrOrder,
  chosen: readonly ChosenLine[],
): number {
  const cartFields = productCartFields(ctx, chosen);
  // The position in `key` keeps two lines of the same product apart: order 12 gives `qr-12-0` and
  // `qr-12-1`. Fields set here win over those from `cartFields`, and options are resolved without
  // enforcing the product's rules for them.
  const lines = chosen.map((line, position) => {
    const { product, name, sku, selling_price } = requireGoods(ctx, line);
    return {
      ...cartFields.get(product.id),
      ...pick(line, ['product_id', 'variant_id', 'quantity', 'note']),
      key: `qr-${id}-${position}`,
      name,
      sku,
      unit_price: selling_price,
      modifiers: resolveModifiers(ctx, product, line.modifiers ?? [], { enforce: false }),
    };
  });
  // Falls back to `remote_id` when the guest left neither name nor phone. The 60 characters
  // include the `QR ` in front.
  const reference = `QR ${joinNote(customer_name, phone) ?? remote_id}`.slice(0, 60);
  return holdSale(ctx, { lines, total: computeCartTotals(lines).total, reference, forAnybody: true }).id;
}

export function rejectQrOrder(ctx: ServiceContext, input: ChannelData<'qr.reject'>): QrOrder {
  requireUser(ctx);
  // Trimmed before it is measured and stored, so ` no ` counts as two characters and is refused.
  const reason = input.reason.trim();
  if (reason.length < SHORTEST_REASON) throw invalid(msg('errors.qr_orders.say_why_being_turned_away'));
  return ctx.db.transaction(() => {
    requireWaiting(ctx, input.id);
    return decide(ctx, input.id, 'rejected', { reject_reason: reason }, { reason });
  });
}

/** The right to serve the counter does not open the restaurant's table orders. */
export function assertCounterOrder(ctx: ServiceContext, id: number): void {
  // A table order gives the same error as an id that does not exist.
  if (requireQrOrder(ctx, id).channel !== 'counter') throw notFound(msg('errors.missing.order'));
}

/**
 * Expects the caller to have checked, in the same transaction, that the order is waiting; the
 * audit entry states `new` as the old status without reading it. The order is read again
 * afterwards, so it comes back without variants or questions about its bill.
 */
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
  return withItems(ctx, [requireRow(ctx, 'qr_orders', id, msg('errors.missing.order'))])[0]!;
}

/**
 * Returns one order for each row, in the same order, which `requireQrOrder` relies on when it
 * takes the first. Stored items that are not a list become an empty one.
 */
function withItems(ctx: ServiceContext, rows: readonly Tables['qr_orders'][]): QrOrder[] {
  const orders = rows.map(({ items_json, ...row }) => {
    const items: unknown = parseJson(items_json);
    return { ...row, items: Array.isArray(items) ? (items as QrOrderLine[]) : [] };
  });
  const waiting = orders.filter((order) => order.status === 'new').flatMap((order) => order.items);
  // One query serves all the waiting orders. The ids travel as a single JSON parameter, so their
  // number does not change the statement, and an empty list finds nothing.
  const variants = ctx.db
    .prepare<QrVariant & { product_id: number }>(
      `SELECT id, name, sku, selling_price, product_id FROM product_variants
       WHERE product_id IN (SELECT value FROM json_each(?)) AND is_active = 1 AND deleted_at IS NULL ORDER BY name`,
    )
    .all(JSON.stringify(waiting.map((line) => line.product_id)));
  const ofProduct = Map.groupBy(variants, (variant) => variant.product_id);
  return orders.map((order) => {
    // Decided orders skip the bill lookups and get no variants, since nothing is left to choose.
    const isNew = order.status === 'new';
    const moved_bill = isNew ? movedBill(ctx, order) : null;
    return {
      ...order,
      moved_bill,
      guests_paid: isNew && !moved_bill && havePaidSince(ctx, order),
      items: order.items.map((line) => ({
        ...line,
        variants: isNew ? (ofProduct.get(line.product_id) ?? []) : [],
      })),
    };
  });
}
