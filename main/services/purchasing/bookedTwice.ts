/*
 * Finds goods of a purchase order that were booked as received or sent back beyond what can be,
 * and books the difference as a supplier return. settleBookedTwice reads the figures of the
 * order's lines in SQL, lets bookedBeyond work out the excess from what people booked, and hands
 * the lines to correct, which writes the return, the stock movements, the supplier's balance and
 * the journal. Corrections written before are counted apart from people's bookings and subtracted,
 * so a second run over the same rows books nothing more and a later change books only the
 * difference.
 */
import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { ORDER_STATUS, RECEIVED } from '../../db/documentSums.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, OF_AN_ACT, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { stockCost } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { revaluing } from '../inventory/stockValue.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { changeSupplierBalance } from './balance.ts';
import { forgetDeliveries, type GoneBack, wholeDeliveries } from './wholeDeliveries.ts';

/** A computer that joins the business reads orders of all years, which were looked into long ago. */
const DAYS = 30;

/**
 * Ends inside its WHERE, so that its users add conditions with AND, and takes the aliases o and l
 * from the query around it. Returns that correct prices are left out.
 */
const GONE_BACK = `FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
  WHERE NOT r.corrects_prices AND r.purchase_order_id = o.id AND i.purchase_order_item_id = l.id AND i.product_id = l.product_id`;

const ARRIVED = `FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
  WHERE g.purchase_order_id = o.id AND i.purchase_order_item_id = l.id AND i.product_id = l.product_id`;

/** How much of a line two receipts both brought: by the numbers of the pieces, or because somebody said so. */
const REPEATED = `((SELECT COUNT(*) - COUNT(DISTINCT n.value) FROM (SELECT i.serials_json ${ARRIVED}), json_each(serials_json) n)
  + (SELECT ROUND(TOTAL(MIN(again, before)), 6) FROM (SELECT SUM(i.quantity) AS again,
      (SELECT TOTAL(quantity) FROM goods_receipt_items
       WHERE goods_receipt_id = g.repeats_id AND purchase_order_item_id = l.id AND product_id = l.product_id) AS before
    ${ARRIVED} AND i.serials_json IS NULL AND g.repeats_id IS NOT NULL GROUP BY g.id)))`;

/**
 * SQL for whether more of one of the `purchase_orders` arrived than was ordered, or the same goods twice, or more went
 * back than had arrived. What was put right once may need it again.
 */
export const BOOKED_TWICE = `EXISTS (SELECT 1 FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id
  WHERE o.id = purchase_orders.id AND (l.received_quantity > l.quantity + 5e-7 OR ${REPEATED} > 0
    OR (SELECT TOTAL(i.quantity) ${GONE_BACK} AND NOT r.${OF_AN_ACT}) > l.received_quantity + 5e-7
    OR EXISTS (SELECT 1 ${GONE_BACK} AND r.${OF_AN_ACT})))`;

type Order = Pick<Tables['purchase_orders'], 'id' | 'uuid' | 'po_number' | 'supplier_id'>;

/** Above 0, it has to go back; below 0, it went back and never arrived. */
type Amounts = { quantity: number; total: number; tax: number };

type Line = {
  id: number;
  name: string;
  /** How many can have arrived. Pieces with numbers of their own all have. */
  most: number;
  repeated: number;
  /** How many of its goods can have gone back twice. Pieces with numbers of their own all went. */
  back_again: number;
  /** What the program has put right so far. */
  corrected_quantity: number;
  corrected_total: number;
};

/**
 * For most, 5 ordered and 7 numbered pieces from receipts of this order give 7, so the 2 more are
 * not taken for a double booking. back_again looks at returns of the same goods from any order: 6
 * sent back, of which 4 numbered pieces have that status, leave 2. IS also matches a variant that
 * is null, where = would not.
 */
const LINES = `SELECT l.id, l.name, MAX(l.quantity, (SELECT COUNT(*) FROM product_serials
      WHERE product_id = l.product_id AND variant_id IS l.variant_id
        AND goods_receipt_id IN (SELECT id FROM goods_receipts WHERE purchase_order_id = o.id))) AS most,
    ${REPEATED} AS repeated,
    (SELECT ROUND(TOTAL(i.quantity), 6) FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
     WHERE i.product_id = l.product_id AND i.variant_id IS l.variant_id AND NOT r.${OF_AN_ACT})
    - (SELECT COUNT(*) FROM product_serials WHERE product_id = l.product_id AND variant_id IS l.variant_id
       AND status = 'returned_to_supplier') AS back_again,
    (SELECT ROUND(TOTAL(i.quantity), 6) ${GONE_BACK} AND r.${OF_AN_ACT}) AS corrected_quantity,
    (SELECT TOTAL(i.line_total) ${GONE_BACK} AND r.${OF_AN_ACT}) AS corrected_total
  FROM purchase_orders o JOIN purchase_order_items l ON l.purchase_order_id = o.id WHERE o.id = ? ORDER BY l.id`;

/** What people have booked of a line. */
type Booked = Amounts &
  Pick<Tables['supplier_return_items'], 'product_id' | 'variant_id' | 'batch_id' | 'unit_cost' | 'tax_rate'> &
  Pick<Tables['supplier_returns'], 'warehouse_id' | 'user_id' | 'created_at' | 'device_id'> & {
    track_stock: 0 | 1;
  };

/** With their share of the freight, which was billed once too. */
const RECEIPTS = `SELECT i.product_id, i.variant_id, i.batch_id, l.unit_cost, COALESCE(i.tax_rate, l.tax_rate) AS tax_rate,
    i.quantity, i.tax_amount AS tax,
    i.line_total + COALESCE(ROUND(g.extra_costs * (i.line_total - i.tax_amount)
      / (SELECT NULLIF(SUM(line_total - tax_amount), 0) FROM goods_receipt_items WHERE goods_receipt_id = g.id)), 0) AS total,
    o.warehouse_id, g.user_id, g.created_at, g.device_id, p.track_stock
  FROM purchase_orders o JOIN goods_receipts g ON g.purchase_order_id = o.id
  JOIN goods_receipt_items i ON i.goods_receipt_id = g.id JOIN products p ON p.id = i.product_id
  JOIN purchase_order_items l ON l.id = i.purchase_order_item_id AND l.product_id = i.product_id
  WHERE l.id = ? AND o.id = ? ORDER BY g.repeats_id IS NULL, g.created_at DESC, g.uuid DESC`;

/**
 * The line total includes the tax, so it is taken out again: 1100 at 10 % is 1000 and 100 of tax.
 * The newest come first because latestOf takes from the front. Returns that the program wrote are
 * left out, or a correction would count as goods that went back.
 */
const RETURNS = `SELECT i.product_id, i.variant_id, i.batch_id, i.unit_cost, i.tax_rate, i.quantity,
    i.line_total - ROUND(i.line_total / (1 + i.tax_rate / 100)) AS tax, i.line_total AS total,
    r.warehouse_id, r.user_id, r.created_at, r.device_id, p.track_stock
  FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id JOIN products p ON p.id = i.product_id
  JOIN purchase_order_items l ON l.id = i.purchase_order_item_id AND l.product_id = i.product_id
  WHERE l.id = ? AND r.purchase_order_id = ? AND NOT r.${OF_AN_ACT}
  ORDER BY r.created_at DESC, r.uuid DESC`;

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
    // The newest booking decides whether the matter is too old, and gives the return its date,
    // person and warehouse. The sort makes a copy, so lines stay in the order of their ids, in
    // which the act below lists its figures.
    const last = lines.toSorted((a, b) => (a.created_at < b.created_at ? 1 : -1))[0];
    if (!last || last.created_at < since) continue;
    const order = ctx.db.prepare<Order>('SELECT * FROM purchase_orders WHERE id = ?').get(id)!;
    const what = lines.some(({ quantity }) => quantity > 0) ? 'received' : 'sent_back';
    const memo = english(`notifications.notice.${what}_twice`, { number: order.po_number });
    const wrong = lines.filter(
      (line) => line.quantity !== line.corrected_quantity || line.total !== line.corrected_total,
    );
    // The act is named by the order and by the figures wanted and already corrected, so the same
    // bookings lead to the same name, while a change in either figure makes a new one.
    const act = [
      ...[order.uuid, 'booked twice'],
      ...wrong.flatMap((line) =>
        [line.quantity, line.total, line.corrected_quantity, line.corrected_total].map(String),
      ),
    ];
    // Nothing is written where this very act is there already. The notice below stands outside the
    // condition, so it is also given where the correction was booked before, with the same
    // dedupe_key.
    if (wrong.length > 0 && writtenInAct(ctx.db, 'supplier_returns', act) === undefined)
      asSameAct(ctx, act, () => correct(ctx, order, { ...last, memo }, lines));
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

/**
 * Here quantity, total and tax are no longer those of the last booking but the whole excess of the
 * line, of which a part may have been corrected.
 */
type Beyond = Line & Booked;

/** The last receipt or return of a line, with all that was booked beyond what can be. */
function bookedBeyond({ db }: ServiceContext, orderId: number, line: Line): Beyond[] {
  const receipts = db.prepare<Booked>(RECEIPTS).all(line.id, orderId);
  const returns = db.prepare<Booked>(RETURNS).all(line.id, orderId);
  const arrived = sumOf(receipts);
  // With 10 ordered and two receipts of 10, once is 10 and 10 are over. With 10 ordered and two
  // receipts of 4, the second marked as a repeat, once is 8 - 4 = 4 and 4 are over.
  const once = Math.min(line.most, arrived - line.repeated);
  const over = latestOf(receipts, arrived - once);
  // No more can go back than arrived: 20 sent back of 10 that came gives 10 too many. Where fewer
  // went back, the difference is below 0 and latestOf gives zeros.
  const back = latestOf(returns, Math.min(sumOf(returns) - once, line.back_again));
  const last = over.quantity > 0 ? receipts[0] : (returns[0] ?? receipts[0]);
  // A line with a correction stays even when nothing is beyond any more, so that correct can undo
  // it: 0 wanted less 10 corrected books -10.
  if (!last || (over.quantity === 0 && back.quantity === 0 && line.corrected_quantity === 0)) return [];
  const quantity = tidyQuantity(over.quantity - back.quantity);
  return [{ ...last, ...line, quantity, total: over.total - back.total, tax: over.tax - back.tax }];
}

/**
 * Tidied after each step, so that fractions like 0.1 + 0.2 leave no remainder that would pass for
 * an excess.
 */
const sumOf = (booked: readonly Amounts[]) =>
  booked.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0);

/** What so many of the latest came to. */
function latestOf(booked: readonly Amounts[], most: number): Amounts {
  // Expects the newest first. For 15 out of 10 at 1000 and 10 at 900 it takes the first whole and
  // half of the second, which makes 1450.
  const sum = { quantity: 0, total: 0, tax: 0 };
  for (const { quantity, total, tax } of booked) {
    const part = Math.min(quantity, tidyQuantity(most - sum.quantity));
    // Also ends the walk where most is 0 or less, and before a quantity of 0 would be divided by.
    if (part <= 0) break;
    sum.quantity = tidyQuantity(sum.quantity + part);
    sum.total += roundMoney((total * part) / quantity);
    sum.tax += roundMoney((tax * part) / quantity);
  }
  return sum;
}

type Heading = Pick<Booked, 'warehouse_id' | 'user_id' | 'created_at'> & { memo: string };

/**
 * Books the difference between what should be corrected and what has been. It gets all the lines
 * with an excess, not only the wrong ones, because the tax corrected so far is read for the order
 * as a whole.
 */
function correct(
  ctx: ServiceContext,
  { id: purchase_order_id, supplier_id }: Order,
  { memo, warehouse_id, user_id, created_at }: Heading,
  lines: readonly Beyond[],
): void {
  const corrected = ctx.db
    .prepare<{ tax: number }>(
      `SELECT TOTAL(tax_total) AS tax FROM supplier_returns
       WHERE purchase_order_id = ? AND ${OF_AN_ACT} AND NOT corrects_prices`,
    )
    .get(purchase_order_id)!;
  // Starts below 0 with the tax of earlier corrections, then adds what the lines should have: 100
  // corrected and 150 wanted leave 50.
  const tax_total = lines.reduce((sum, { tax }) => sum + tax, -corrected.tax);
  const total = lines.reduce((sum, line) => sum + line.total - line.corrected_total, 0);
  const return_id = insertRow(ctx, 'supplier_returns', {
    ...{ supplier_id, purchase_order_id, warehouse_id, user_id, created_at },
    ...{ subtotal: total - tax_total, tax_total, total },
    return_no: nextDocumentNumber(ctx, 'supplier_return'),
    reason: memo,
  });
  const back: GoneBack[] = [];
  let uncounted = 0;
  for (const line of lines) {
    const { product_id, variant_id, batch_id, name, tax_rate } = line;
    const quantity = tidyQuantity(line.quantity - line.corrected_quantity);
    const line_total = line.total - line.corrected_total;
    if (quantity === 0 && line_total === 0) continue;
    const unit_cost = stockCost(ctx, line);
    const goods = { product_id, variant_id, batch_id };
    insertRow(
      ctx,
      'supplier_return_items',
      {
        ...{ return_id, ...goods, purchase_order_item_id: line.id, name, quantity, tax_rate },
        ...{ unit_cost: line.unit_cost, line_total },
      },
      false,
    );
    if (!line.track_stock) uncounted += roundMoney(line_total / (1 + tax_rate / 100));
    else if (quantity !== 0) {
      // The sign turns: 10 received too many leave the stock, and 10 sent back too often return to
      // it. The movement is dated at the line's own last booking, not at the newest of the order.
      recordLateMovement(ctx, {
        ...{ ...goods, warehouse_id: line.warehouse_id, quantity: -quantity, unit_cost, note: memo },
        ...{ movement_type: 'supplier_return', reference_type: 'supplier_return', reference_id: return_id },
        created_at: line.created_at,
      });
      back.push({ product_id, variant_id, quantity, cost: roundMoney(quantity * unit_cost) });
    }
  }
  const whole = wholeDeliveries(
    ctx,
    { id: return_id, purchase_order_id },
    back.filter(({ quantity }) => quantity > 0),
  );
  const stocked = [...back, ...whole.map(({ beyond }) => ({ cost: beyond }))].reduce(
    (sum, { cost }) => sum + cost,
    0,
  );
  // Read from SQL once the return's items are written, not reckoned from the old figure. The
  // order's status is read after its lines have been updated.
  const received = ctx.db.prepare<{ received_quantity: number }>(
    `SELECT ${RECEIVED} AS received_quantity FROM purchase_order_items own WHERE id = ?`,
  );
  for (const { id } of lines) updateRow(ctx, 'purchase_order_items', id, received.get(id)!, false);
  const order = ctx.db.prepare<Pick<Tables['purchase_orders'], 'status'>>(
    `SELECT ${ORDER_STATUS} AS status FROM purchase_orders own WHERE id = ?`,
  );
  updateRow(ctx, 'purchase_orders', purchase_order_id, order.get(purchase_order_id)!);
  // A positive total is for goods that came only once but were booked twice, so it lowers the
  // balance.
  changeSupplierBalance(ctx, supplier_id, -total);
  // The five signed lines add up to 0 whatever the figures, as the last takes what is left: with
  // total 1100, stocked 950, uncounted 0 and tax 100 it is -50. A change to one line has to be
  // matched there.
  postJournal(ctx, {
    memo,
    reference_type: 'supplier_return',
    reference_id: return_id,
    entry_date: dayOf(ctx, created_at),
    ...revaluing(
      ctx,
      whole.map(({ product_id, beyond }) => [product_id, { corrected: -beyond }] as const),
      [
        signedLine('2000', total),
        signedLine('1200', -stocked),
        signedLine('5200', -uncounted),
        signedLine('2100', -tax_total),
        signedLine('5100', stocked + uncounted + tax_total - total),
      ],
    ),
  });
  forgetDeliveries(ctx, memo, whole);
}
