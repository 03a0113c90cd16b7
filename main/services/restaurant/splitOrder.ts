/*
 * Divides a live order into several bills, and works out what the till would take if it were
 * divided so. The split runs in one transaction: it checks the plan, opens an order for each bill
 * that has items, hands over the parts and then writes what stays behind. All bills draw on one
 * shared remainder per line, so every part must be taken before the rest is written. The price is
 * worked out on copies of the lines in memory, without moving any of them.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import {
  type PlannedBill,
  planAmounts,
  SHARE_DECIMALS,
  subtotalOf,
} from '../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, updateRow } from '../../db/rows.ts';
import { AppError, invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { billTotals } from './billLines.ts';
import { requireLive, requireOrder, requireTableService } from './orderRules.ts';
import { changeLine, getOrder, insertOrder, insertPart, moveLine, orderItems, recalc } from './orders.ts';
import type { OrderedDish, RestaurantOrderItem, SplitPrice, SplitResult } from './records.ts';

/** The new bills, or the ids of the lines that go whole onto one new bill. */
export type SplitPlan = readonly PlannedBill[] | readonly number[];

/** A line of the order while its parts are handed out. */
type Remainder = { line: OrderedDish; left: number; share_label: string | null; moved: boolean };

/** The new bills stand at the same table. Kitchen tickets stay with the order, so one can hold lines of several bills. */
export function splitOrder(ctx: ServiceContext, orderId: number, plan: SplitPlan): SplitResult {
  requireTableService(ctx, 'restaurant.split', 'split');
  return ctx.db.transaction(() => {
    const order = requireLive(ctx, orderId);
    const lines = orderItems(ctx, orderId);
    const planned = plannedBills(plan, lines);
    const { problem } = planAmounts(lines, planned);
    if (problem) throw invalid(problem);
    for (const bill of planned)
      assertLink(ctx, 'customers', bill.customer_id, null, msg('errors.missing.customer'));

    // Parts of one line can go to several bills, so what is left of it is counted here across all
    // of them, starting from its full quantity.
    const remainders = new Map<number, Remainder>(
      lines.map((line) => [
        line.id,
        { line, left: line.quantity, share_label: line.share_label, moved: false },
      ]),
    );
    // The order itself counts as bill 1, so the first new one is named bill 2 unless it has a
    // label. A planned bill without items opens no order, but its place still counts: if the first
    // is empty, the second is bill 3.
    const billIds = planned.flatMap((bill, position) => {
      if (bill.items.length === 0) return [];
      const id = insertOrder(ctx, {
        ...pick(order, ['table_id', 'left_tables', 'order_type', 'waiter_id', 'status']),
        ...pick(order, ['sent_at', 'ready_at', 'served_at']),
        // The party is counted once, on the order that it came with.
        guest_count: 0,
        customer_id: bill.customer_id,
        note:
          bill.label?.trim() ||
          english('finance.memo.split_from', { bill: String(position + 2), number: order.order_no }),
      });
      for (const part of bill.items) takePart(ctx, remainders.get(part.item_id)!, part, id);
      recalc(ctx, id);
      return id;
    });
    for (const remainder of remainders.values()) keepRemainder(ctx, remainder);
    recalc(ctx, orderId);
    updateRow(ctx, 'restaurant_orders', orderId, {});

    const original = getOrder(ctx, orderId);
    const bills = billIds.map((id) => getOrder(ctx, id));
    const before = subtotalOf(lines);
    const after = bills.reduce((sum, bill) => sum + bill.subtotal, original.subtotal);
    // The subtotals must match those of the lines as they were read before the split, to the cent.
    // Throwing inside the transaction undoes the new orders and the moved lines.
    if (after !== before) {
      throw new AppError('split_mismatch', msg('errors.restaurant.bills_would_not_add_up_order'), {
        before,
        after,
      });
    }
    audit(ctx, 'restaurant.order_split', 'restaurant_order', orderId, null, {
      bills: bills.map((bill) => pick(bill, ['order_no', 'subtotal', 'customer_id'])),
      kept: original.subtotal,
    });
    return { original, bills, split: bills[0]! };
  });
}

/** Every share is rounded to whole cents, so the bills may differ a little from the whole without a lost offer. */
export function priceSplit(
  ctx: ServiceContext,
  { order_id, bills }: ChannelData<'restaurant.priceSplit'>,
): SplitPrice {
  const { customer_id } = requireOrder(ctx, order_id);
  const lines = orderItems(ctx, order_id);
  const left = new Map(lines.map((line) => [line.id, line.quantity]));
  // This also takes each share off what is left, so it has to run before the staying lines are
  // worked out. An id that isn't on the order adds no line to its bill.
  const divided = bills.map((bill) => ({
    customer_id: bill.customer_id ?? null,
    items: bill.items.flatMap(({ item_id, quantity }) => {
      const line = lines.find(({ id }) => id === item_id);
      left.set(item_id, (left.get(item_id) ?? 0) - quantity);
      return line ? { ...line, quantity } : [];
    }),
  }));
  const staying = lines
    .map((line) => ({ ...line, quantity: roundTo(left.get(line.id)!, SHARE_DECIMALS) }))
    .filter(({ quantity }) => quantity > QUANTITY_EPSILON);
  const parts = [{ customer_id, items: staying }, ...divided];
  // The undivided order is priced first and taken off the front, which leaves the staying part and
  // then the new bills, in the order of the plan.
  const [whole = 0, ...totals] = billTotals(ctx, [{ customer_id, items: lines }, ...parts]);
  const total = totals.reduce((sum, amount) => sum + amount, 0);
  // Each line of each part may be off by a cent from rounding. With three shares, 1002 against
  // 1000 is a difference of 2, which isn't above 3 and counts as no loss; 1100 against 1000 gives
  // a lost offer of 100.
  const rounded = parts.reduce((count, { items }) => count + items.length, 0);
  return { bills: totals, total, lost_offers: total - whole > rounded ? total - whole : 0 };
}

function plannedBills(plan: SplitPlan, lines: readonly RestaurantOrderItem[]): readonly PlannedBill[] {
  // An empty plan passes here as well, and stays a plan without bills. Ids become a single bill
  // that takes each line in its full quantity.
  if (plan.every((entry) => typeof entry !== 'number')) return plan;
  const quantities = new Map(lines.map((line) => [line.id, line.quantity]));
  return [{ items: plan.map((item_id) => ({ item_id, quantity: quantities.get(item_id) ?? 0 })) }];
}

/** The last part of a line takes the line itself along; every other part is a copy. */
function takePart(
  ctx: ServiceContext,
  remainder: Remainder,
  { quantity, share_label }: PlannedBill['items'][number],
  order_id: number,
): void {
  const { line } = remainder;
  remainder.left -= quantity;
  if (share_label) remainder.share_label = share_label;
  const part = { share_label: share_label ?? line.share_label, share_of: line.share_of ?? line.uuid };
  // Of a line of 3 that goes to three bills by 1 each, the first two leave 2 and 1 and get copies;
  // the third leaves 0, so the line itself moves and its quantity becomes 1. The tolerance catches
  // fractions that don't subtract to exactly 0, and the flag keeps the line from moving twice.
  if (remainder.left <= QUANTITY_EPSILON && !remainder.moved) {
    remainder.moved = true;
    moveLine(ctx, line.id, order_id);
    if (quantity !== line.quantity) changeLine(ctx, line.id, { ...part, quantity });
  } else {
    insertPart(ctx, line, { ...part, order_id, quantity });
  }
}

function keepRemainder(ctx: ServiceContext, { line, left, share_label, moved }: Remainder): void {
  // A line that moved belongs to another bill now, and one that nobody took from must stay as it
  // is. Of 3 with 1 taken, 2 stay, marked as a share of the same line as the copies.
  if (moved || left === line.quantity) return;
  changeLine(ctx, line.id, {
    quantity: roundTo(left, SHARE_DECIMALS),
    share_label,
    share_of: line.share_of ?? line.uuid,
  });
}
