import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { type LineAmounts, sumAmounts } from '../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { insertRow } from '../../db/rows.ts';
import { asSameAct, OF_AN_ACT, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { stockCost } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { changeSupplierBalance } from './balance.ts';

/** A computer that joins the business reads orders of all years, which were looked into long ago. */
const DAYS = 30;

const GONE_BACK = `FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
  WHERE r.purchase_order_id = o.id AND i.purchase_order_item_id = l.id`;

/** SQL for whether more of one of the `purchase_orders` arrived than was ordered, or went back than had arrived. */
export const BOOKED_TWICE = `EXISTS (SELECT 1 FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id
  WHERE o.id = purchase_orders.id AND (l.received_quantity > l.quantity + 5e-7
    OR (SELECT TOTAL(MAX(i.quantity, 0)) ${GONE_BACK}) > l.received_quantity + 5e-7))`;

type Order = Pick<Tables['purchase_orders'], 'id' | 'uuid' | 'po_number' | 'supplier_id'>;

type Line = {
  id: number;
  name: string;
  ordered: number;
  received: number;
  /** What people sent back, and what the program has since. */
  sent: number;
  corrected: number;
};

/** Pieces with numbers of their own have all arrived. */
const NUMBERED = `(SELECT COUNT(*) FROM product_serials WHERE product_id = l.product_id AND variant_id IS l.variant_id
  AND goods_receipt_id IN (SELECT id FROM goods_receipts WHERE purchase_order_id = o.id))`;

const LINES = `SELECT l.id, l.name, MAX(l.quantity, ${NUMBERED}) AS ordered, l.received_quantity AS received,
    (SELECT ROUND(TOTAL(i.quantity), 6) ${GONE_BACK} AND NOT r.${OF_AN_ACT}) AS sent,
    (SELECT ROUND(TOTAL(i.quantity), 6) ${GONE_BACK} AND r.${OF_AN_ACT}) AS corrected
  FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id WHERE o.id = ? ORDER BY l.id`;

/** The last receipt or return of a line, whose price counts. */
type Booked = Pick<
  Tables['supplier_return_items'],
  'product_id' | 'variant_id' | 'batch_id' | 'unit_cost' | 'tax_rate' | 'line_total'
> &
  Pick<Tables['supplier_returns'], 'warehouse_id' | 'user_id' | 'created_at' | 'device_id'> & {
    booked: number;
    track_stock: 0 | 1;
  };

const LAST_RETURN = `SELECT i.product_id, i.variant_id, i.batch_id, i.unit_cost, i.tax_rate, i.line_total,
    i.quantity AS booked, r.warehouse_id, r.user_id, r.created_at, r.device_id, p.track_stock
  FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id JOIN products p ON p.id = i.product_id
  WHERE i.purchase_order_item_id = ? AND r.purchase_order_id = ? AND NOT r.${OF_AN_ACT}
  ORDER BY r.created_at DESC, r.uuid DESC LIMIT 1`;

/** With its share of the freight, which was billed once too. */
const LAST_RECEIPT = `SELECT i.product_id, i.variant_id, i.batch_id, l.unit_cost, l.tax_rate,
    i.line_total + COALESCE(ROUND(g.extra_costs * (i.line_total - i.tax_amount)
      / (SELECT NULLIF(SUM(line_total - tax_amount), 0) FROM goods_receipt_items WHERE goods_receipt_id = g.id)), 0) AS line_total,
    i.quantity AS booked, o.warehouse_id, g.user_id, g.created_at, g.device_id, p.track_stock
  FROM purchase_orders o JOIN goods_receipts g ON g.purchase_order_id = o.id
  JOIN goods_receipt_items i ON i.goods_receipt_id = g.id JOIN products p ON p.id = i.product_id
  JOIN purchase_order_items l ON l.id = i.purchase_order_item_id
  WHERE l.id = ? AND o.id = ? ORDER BY g.created_at DESC, g.uuid DESC LIMIT 1`;

/**
 * Goods of an order can arrive only once, and go back once. What two computers that worked apart booked beyond that is put
 * right by a return, which is below 0 where too much went back: so the stock and the supplier's balance have it once.
 */
export function settleBookedTwice(ctx: ServiceContext, orderIds: readonly number[]): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  for (const id of orderIds) {
    const lines = ctx.db
      .prepare<Line>(LINES)
      .all(id)
      .flatMap((line) => bookedBeyond(ctx, id, line));
    const last = lines.toSorted((a, b) => (a.created_at < b.created_at ? 1 : -1))[0];
    if (!last || last.created_at < since) continue;
    const order = ctx.db.prepare<Order>('SELECT * FROM purchase_orders WHERE id = ?').get(id)!;
    const what = lines.some(({ beyond }) => beyond > 0) ? 'received' : 'sent_back';
    const memo = english(`notifications.notice.${what}_twice`, { number: order.po_number });
    const wrong = lines.filter(({ beyond, corrected }) => beyond !== corrected);
    const act = [order.uuid, 'booked twice', ...wrong.map((line) => `${line.beyond} ${line.corrected}`)];
    if (wrong.length > 0 && writtenInAct(ctx.db, 'supplier_returns', act) === undefined)
      asSameAct(ctx, act, () => correct(ctx, order, { ...last, memo }, wrong));
    notify(ctx, {
      kind: `purchase_${what}_twice`,
      title: memo,
      body: english(`notifications.notice.${what}_twice_help`),
      level: 'warning',
      entity: 'purchase_order',
      entity_id: id,
      dedupe_key: `${what}-twice-${order.uuid}`,
      push: isMadeHere(ctx, last.device_id ?? ''),
    });
  }
}

/** `beyond` is how much has to go back for the line to be right: below 0, too much went back. */
function bookedBeyond(
  { db }: ServiceContext,
  orderId: number,
  line: Line,
): (Line & Booked & { beyond: number })[] {
  const { id, ordered, received, sent } = line;
  const arrived = Math.max(0, received - ordered);
  const wentBack = Math.max(0, sent - Math.min(received, ordered));
  if (arrived < 5e-7 && wentBack < 5e-7) return [];
  const last = db.prepare<Booked>(arrived > 0 ? LAST_RECEIPT : LAST_RETURN).get(id, orderId);
  return last ? [{ ...last, ...line, beyond: tidyQuantity(arrived - wentBack) }] : [];
}

type Heading = Pick<Booked, 'warehouse_id' | 'user_id' | 'created_at'> & { memo: string };

function correct(
  ctx: ServiceContext,
  { id: purchase_order_id, supplier_id }: Order,
  { memo, warehouse_id, user_id, created_at }: Heading,
  lines: readonly (Line & Booked & { beyond: number })[],
): void {
  const items = lines.map((line) => {
    const quantity = tidyQuantity(line.beyond - line.corrected);
    return { ...line, ...amountsOf(line, quantity), quantity };
  });
  const sums = sumAmounts(items);
  const return_id = insertRow(ctx, 'supplier_returns', {
    ...{ supplier_id, purchase_order_id, warehouse_id, user_id, created_at, ...sums },
    return_no: nextDocumentNumber(ctx, 'supplier_return'),
    reason: memo,
  });
  let stocked = 0;
  let uncounted = 0;
  for (const item of items) {
    const { product_id, variant_id, batch_id, name, quantity, tax_rate } = item;
    const unit_cost = stockCost(ctx, item);
    const goods = { product_id, variant_id, batch_id };
    insertRow(
      ctx,
      'supplier_return_items',
      {
        ...{ return_id, ...goods, purchase_order_item_id: item.id, name, quantity, tax_rate },
        ...{ unit_cost: item.unit_cost, line_total: item.total },
      },
      false,
    );
    if (!item.track_stock) {
      uncounted += item.net;
      continue;
    }
    recordLateMovement(ctx, {
      ...{
        ...goods,
        warehouse_id: item.warehouse_id,
        quantity: -quantity,
        unit_cost,
        created_at,
        note: memo,
      },
      ...{ movement_type: 'supplier_return', reference_type: 'supplier_return', reference_id: return_id },
    });
    stocked += roundMoney(quantity * unit_cost);
  }
  changeSupplierBalance(ctx, supplier_id, -sums.total);
  postJournal(ctx, {
    memo,
    reference_type: 'supplier_return',
    reference_id: return_id,
    entry_date: dayOf(ctx, created_at),
    lines: [
      signedLine('2000', sums.total),
      signedLine('1200', -stocked),
      signedLine('5200', -uncounted),
      signedLine('2100', -sums.tax_total),
      signedLine('5100', stocked + uncounted + sums.tax_total - sums.total),
    ],
  });
}

/** The share of what the last receipt or return came to. */
function amountsOf({ booked, line_total, tax_rate }: Booked, quantity: number): LineAmounts {
  const total = roundMoney((line_total * quantity) / booked);
  const net = roundMoney(total / (1 + tax_rate / 100));
  return { net, tax: total - net, total };
}
