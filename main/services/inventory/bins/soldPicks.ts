import { printedNumber } from '../../../../shared/business/numbering.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { printedWithNumberOf } from '../../../db/sharedNumbers.ts';
import { now } from '../../../db/time.ts';
import { invalid } from '../../../errors.ts';
import { pick } from '../../../pick.ts';
import { takeOffBackTwice } from '../backTwice.ts';
import { calledOff } from '../calledOff.ts';
import { takeOutOfCount } from '../counts/lateMovements.ts';
import { stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { moveStock, settleBatches } from '../portions.ts';
import { numbersOf, serialsOf } from '../serials.ts';
import { postStockValue } from '../stockValue.ts';
import { levelKey, type Stock } from './binStock.ts';
import { takenAt } from './documents.ts';
import {
  addReserved,
  getPick,
  type ItemToPick,
  movementOf,
  partsOf,
  partsWithDocuments,
  sumOf,
  type WithDocument,
} from './pickLists.ts';
import type { PickLine, PickList } from './records.ts';

/** Which sales a pick list names, and which of its goods they have taken out of stock already. */

type Wanted = Pick<ItemToPick, 'product_id' | 'variant_id' | 'quantity'> & {
  sale_id?: number | null;
};

/** A receipt number, and its sale if there is one. */
export type Named = { number: string; sale_id: number | undefined };

/** Somebody packs what was sold, such as online orders. The text may name several receipts, or a customer beside them. */
export function salesNamed(
  ctx: ServiceContext,
  text: string | null,
  warehouse_id: number,
  items: readonly Wanted[],
): Named[] {
  const find = (number: string, isWhole = false): Named => ({
    number,
    sale_id: saleNamed(ctx, number, isWhole, warehouse_id, items),
  });
  const named = partsOf(text).flatMap((part) => {
    // A shop's own prefix may hold a blank.
    const whole = find(part, true);
    return whole.sale_id || !/\s/.test(part) ? whole : part.split(/\s+/).map((word) => find(word));
  });
  return [...new Map(named.map((one) => [one.sale_id ?? one.number, one])).values()];
}

/** Where several sales may be meant, it is the one that sold more of these goods. */
function saleNamed(
  ctx: ServiceContext,
  text: string,
  isWhole: boolean,
  warehouse_id: number,
  items: readonly Wanted[],
): number | undefined {
  const ids = salesWithNumber(ctx, text, isWhole);
  if (ids.length < 2) return ids[0];
  const soldBy = (id: number) =>
    items.reduce((sum, { product_id, variant_id = null, quantity, sale_id }) => {
      const parts = partsSold(ctx, id, { product_id, variant_id, warehouse_id }, quantity);
      return sum + (sale_id === id ? quantity : sumOf(parts));
    }, 0);
  const sold = new Map(ids.map((id) => [id, soldBy(id)]));
  return ids.reduce((best, id) => (sold.get(id)! > sold.get(best)! ? id : best));
}

const isPrintedAs = (column: string) =>
  `(${column} = ?1 COLLATE NOCASE OR ${printedNumber(column)} = UPPER(?1) AND ?1 GLOB '*[0-9]*')`;

/**
 * Two computers that worked apart may have printed a receipt number for one sale each. A sale also goes by the number of
 * its parked cart, quote, lay-by, pre-order or delivery, and an online order by its number in the store. Among other
 * words that needs a #, since it may be just any number.
 */
function salesWithNumber({ db }: ServiceContext, text: string, isWhole: boolean): number[] {
  const named = db
    .prepare<{ id: number; number: string }>(
      'SELECT id, receipt_no AS number FROM sales WHERE receipt_no = ? COLLATE NOCASE',
    )
    .get(text);
  const isStanding = db.prepare(`SELECT 1 FROM sales WHERE id = ? AND status NOT IN ('voided', 'refunded')`);
  const sales = named
    ? [named, ...printedWithNumberOf(db, { table: 'sales', column: 'receipt_no' }, named.number)]
    : db
        .prepare<{ id: number }>(
          `SELECT sale_id AS id FROM invoices WHERE ${isPrintedAs('invoice_no')} AND sale_id IS NOT NULL
           UNION SELECT sale_id FROM deliveries WHERE ${isPrintedAs('delivery_no')} AND sale_id IS NOT NULL
           UNION SELECT sale_id FROM preorders WHERE ${isPrintedAs('preorder_no')} AND sale_id IS NOT NULL
           UNION SELECT s.id FROM held_sales h JOIN layby_payments ON held_sale_id = h.id JOIN sales s ON s.uuid = applied_sale_uuid
           WHERE h.reference = ?1 COLLATE NOCASE
           UNION SELECT sale_id FROM held_sales WHERE reference = ?1 COLLATE NOCASE AND sale_id IS NOT NULL
           UNION SELECT id FROM sales WHERE held_no = ?1 COLLATE NOCASE
             AND NOT EXISTS (SELECT 1 FROM held_sales WHERE reference = ?1 COLLATE NOCASE)
           UNION SELECT id FROM (
             SELECT id, source_ref_id, SUBSTR(receipt_no, 5 + INSTR(SUBSTR(receipt_no, 5), '-')) AS order_no FROM sales
             WHERE receipt_no > 'WEB-' AND receipt_no < 'WEB.' AND source = 'woocommerce')
           WHERE order_no = ?2 OR order_no || '-' GLOB ?2 || '-' || source_ref_id || '-*' ORDER BY 1 DESC`,
        )
        .all(text, isWhole || text.startsWith('#') ? text.replace(/^#/, '') : null);
  return sales.map(({ id }) => id).filter((id) => isStanding.get(id));
}

/** Among other words a bare number may be any number. A parked cart may go by a name and a number like +234 80 or 'Ann & Bo'. */
export function isNamed(reference: string, text: string): boolean {
  const name = text.toLowerCase();
  const listOf = (parts: string[]) => `,${parts.join()},`;
  const parts = partsOf(reference.toLowerCase());
  const words = /\D/.test(name) ? parts.flatMap((part) => part.split(/\s+/)) : [];
  return words.includes(name) || listOf(parts).includes(listOf(partsOf(name)));
}

/**
 * A list may pack a parked cart by its reference, which names nothing once the cart is rung up. So the list names the
 * receipt beside it.
 */
export function nameReceipt(ctx: ServiceContext, parked: string, receipt_no: string): void {
  const lists = ctx.db
    .prepare<{ id: number; reference: string }>(
      `SELECT id, reference FROM pick_lists WHERE status IN ('open', 'picking', 'picked', 'packed') AND reference IS NOT NULL`,
    )
    .all();
  for (const { id, reference } of lists.filter((list) => isNamed(list.reference, parked)))
    updateRow(ctx, 'pick_lists', id, { reference: `${reference}, ${receipt_no}`, updated_at: now() }, false);
}

type SoldGoods = ReturnType<typeof movementOf> & { quantity: number; note: string };

type PartSold = { sale_id: number; quantity: number; sold_elsewhere: number; out_of_count?: number };

/**
 * What a sale sold of this quantity, and no pick list has yet. The till may have taken it out of another warehouse than
 * the one that sends it.
 */
export function partsSold(
  ctx: ServiceContext,
  sale_id: number | undefined,
  stock: Stock,
  quantity: number,
): PartSold[] {
  if (!sale_id) return [];
  const left = leftToPick(ctx, sale_id, stock);
  const sold = Math.min(quantity, left.everywhere);
  const here = Math.max(0, Math.min(sold, left.here));
  return [
    { sale_id, quantity: here, sold_elsewhere: 0 },
    { sale_id, quantity: tidyQuantity(sold - here), sold_elsewhere: 1 },
  ].filter((part) => part.quantity > 0);
}

/** An online order names no piece before it leaves. */
const SOLD_BY_NUMBER = `SELECT 1 FROM product_serials u JOIN sales s ON s.id = u.sale_id
  WHERE u.sale_id = ? AND u.product_id = ? AND u.status = 'sold' AND u.deleted_at IS NULL AND s.source IS NOT 'woocommerce'`;

/** Pieces that were sold by their numbers are sent from where they were: any other would leave beside them. */
export function partsToSend(ctx: ServiceContext, { number, sale_id }: Named, stock: Stock, quantity: number) {
  const parts = partsSold(ctx, sale_id, stock, quantity);
  const isElsewhere = parts.some((part) => part.sold_elsewhere);
  if (isElsewhere && ctx.db.prepare(SOLD_BY_NUMBER).get(sale_id, stock.product_id))
    throw invalid(msg('errors.warehouse.not_sold_with', { receipt: number }));
  return parts;
}

const moved = (by: string) => `(SELECT TOTAL(quantity) FROM stock_movements
  WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND ${by})`;
const listed = (by: string) => `(SELECT TOTAL(l.quantity)
  FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
  WHERE l.sale_id = ?4 AND l.product_id = ?1 AND IFNULL(l.variant_id, 0) = ?2 AND ${by})`;
const SOLD = `reference_type = 'sale' AND reference_id = ?4`;

/** What other computers took out of their bins for the sale, and put back. Their movements arrive without list and bin. */
const PICKED_ELSEWHERE = `SELECT created_at, 0, iif(reference_type = 'pick_list', -quantity, quantity) AS quantity
  FROM stock_movements WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2
    AND sent_for = (SELECT uuid FROM sales WHERE id = ?4) AND movement_type = 'transfer_in'
    AND reference_id IS NULL AND bin_id IS NULL`;

/**
 * Below zero where pick lists have more than is still sold. What other computers took for the sale out of another warehouse
 * is among its movements.
 */
export function leftToPick(ctx: ServiceContext, saleId: number, stock: Stock) {
  const sent = `SELECT k.dispatched_at, 0, -l.quantity FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
    WHERE l.sale_id = ?4 AND l.product_id = ?1 AND IFNULL(l.variant_id, 0) = ?2
      AND k.status = 'dispatched' AND NOT l.sold_elsewhere UNION ALL ${PICKED_ELSEWHERE}`;
  const left = ctx.db
    .prepare<Record<'sold' | 'calledOff' | 'dispatched' | 'listed' | 'here', number>>(
      `SELECT -${moved(`${SOLD} AND movement_type = 'sale'`)} AS sold,
         ${calledOff({ sale: '?4', product: '?1', variant: '?2', sent })} AS calledOff,
         ${listed(`k.status = 'dispatched' AND NOT l.sold_elsewhere`)}
         - ${moved(`${SOLD} AND movement_type = 'transfer_out'`)}
         - (SELECT TOTAL(quantity) FROM (${PICKED_ELSEWHERE})) AS dispatched,
         ${listed(`k.status NOT IN ('dispatched', 'cancelled')`)} AS listed,
         -${moved(`${SOLD} AND movement_type <> 'transfer_out' AND warehouse_id = ?3`)}
         - ${listed(`k.status <> 'cancelled' AND k.warehouse_id = ?3 AND NOT l.sold_elsewhere`)}
         + (SELECT TOTAL(quantity) FROM (${PICKED_ELSEWHERE} AND warehouse_id = ?3)) AS here`,
    )
    .get(...levelKey(stock), saleId)!;
  const unsent = tidyQuantity(left.sold - left.calledOff - left.dispatched);
  return {
    unsent,
    everywhere: tidyQuantity(unsent - left.listed),
    here: tidyQuantity(left.here),
  };
}

/** Whether everything that a sale took out of stock has left. Some of it may be sent later. */
export function isAllSent(ctx: ServiceContext, saleId: number): boolean {
  const goods = ctx.db
    .prepare<Stock>(
      `SELECT DISTINCT product_id, variant_id, warehouse_id FROM stock_movements
       WHERE reference_type = 'sale' AND reference_id = ? AND movement_type = 'sale'`,
    )
    .all(saleId);
  return goods.every((stock) => leftToPick(ctx, saleId, stock).unsent <= 0);
}

/**
 * The applied counts of what lay there between two moments, also those by which somebody set the stock by hand, and how
 * much more they found than there should have been. What earlier lists have taken out of them doesn't matter, so the pairs
 * that `leaveCount` writes are left out: they are sent for nothing.
 */
const COUNTS = `SELECT at, counted_quantity - (SELECT TOTAL(quantity) FROM stock_movements
    WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND warehouse_id = ?3 AND created_at < applied
      AND (reference_type IS NOT 'putaway' OR sent_for IS NOT NULL)) AS beyond
  FROM (SELECT IFNULL(counted_at, applied) AS at, *
    FROM (SELECT MIN(i.applied_at, IFNULL(c.run_started_at, i.applied_at)) AS applied, i.counted_at, i.counted_quantity
      FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
      WHERE i.product_id = ?1 AND IFNULL(i.variant_id, 0) = ?2 AND c.warehouse_id = ?3 AND i.applied_at IS NOT NULL
      UNION ALL SELECT created_at, NULL, after_quantity FROM stock_movements
      WHERE product_id = ?1 AND IFNULL(variant_id, 0) = ?2 AND warehouse_id = ?3 AND counted))
  WHERE at > ?4 AND at < ?5 ORDER BY at`;

/**
 * Since which count the stock has goods that were sold and not yet picked. Whoever counts again may leave them out, as
 * they should.
 */
function countedSince(
  ctx: ServiceContext,
  goods: SoldGoods,
  soldAt: string,
  pickedAt: string,
): string | undefined {
  const counts = ctx.db.prepare<{ at: string; beyond: number }>(COUNTS);
  let since: string | undefined;
  for (const { at, beyond } of counts.all(...levelKey(goods), soldAt, pickedAt)) {
    const isFound = tidyQuantity(beyond + (since ? goods.quantity : 0)) > 0;
    since = isFound ? (since ?? at) : undefined;
  }
  return since;
}

/** The sale or the document that took goods out of stock, and when it did. */
type Taker = Pick<PickLine, 'sale_id' | 'leaves_with'> & { taken_at: string };

/**
 * A count that found more than there should be, once these goods were sold, has found them in their bin. They leave the
 * stock when they are picked, so they are put back as of then, and that count no longer has them. Returns how many: those
 * that were picked before, for a list that was cancelled, only matter to the counts since.
 */
function leaveCount(ctx: ServiceContext, taker: Taker, goods: SoldGoods, pickedAt: string): number {
  const [product_id, variant_id] = levelKey(goods);
  const cancelled = ctx.db
    .prepare<{ id: number; out_of_count: number; since: string }>(
      `SELECT l.id, l.out_of_count, k.updated_at AS since FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
       WHERE (l.sale_id = ? OR l.leaves_with = ?) AND l.product_id = ? AND IFNULL(l.variant_id, 0) = ?
         AND l.out_of_count > 0 AND k.status = 'cancelled'`,
    )
    .all(taker.sale_id, taker.leaves_with, product_id!, variant_id!);
  let rest = goods.quantity;
  for (const { id, out_of_count, since } of cancelled) {
    const quantity = Math.min(rest, out_of_count);
    if (quantity === 0) break;
    leaveCountSince(ctx, since, { ...goods, quantity }, pickedAt);
    updateRow(ctx, 'pick_list_items', id, { out_of_count: tidyQuantity(out_of_count - quantity) }, false);
    rest = tidyQuantity(rest - quantity);
  }
  const isFound = rest > 0 && leaveCountSince(ctx, taker.taken_at, { ...goods, quantity: rest }, pickedAt);
  return isFound ? goods.quantity : tidyQuantity(goods.quantity - rest);
}

export function leaveCountSince(
  ctx: ServiceContext,
  since: string,
  goods: SoldGoods,
  pickedAt: string,
): boolean {
  const at = countedSince(ctx, goods, since, pickedAt);
  if (!at) return false;
  const { quantity, allow_negative: _, ...stock } = goods;
  const put = { reference_type: 'putaway', reference_id: null, sent_for: null, user_id: ctx.user?.id };
  const unit_cost = stockCost(ctx, stock);
  const created_at = new Date(Date.parse(at) - 1).toISOString();
  // Both in the same way, so that neither changes what the stock is worth.
  const back = { ...stock, ...put, unit_cost, movement_type: 'transfer_in', quantity, created_at };
  recordLateMovement(ctx, back);
  recordLateMovement(ctx, {
    ...back,
    movement_type: 'transfer_out',
    quantity: -quantity,
    created_at: pickedAt,
  });
  return true;
}

/**
 * The same for the last so many pieces that were picked for a line, each as of when it was. Until the sale or the document
 * has taken them, the counts are right to have them.
 */
export function leavePicked(ctx: ServiceContext, list: PickList, line: PickLine, quantity: number): number {
  const taken_at = takenAt(ctx, list, line);
  if (!taken_at) return 0;
  const goods = { ...movementOf(list, line), note: english('finance.memo.picked', { number: list.pick_no }) };
  const picks = ctx.db
    .prepare<{ quantity: number; at: string }>(
      `SELECT -quantity AS quantity, created_at AS at FROM stock_movements
       WHERE reference_type = 'pick_list' AND reference_id = ? AND product_id = ? AND variant_id IS ?
         AND bin_id IS NOT NULL ORDER BY id DESC`,
    )
    .all(list.id, line.product_id, line.variant_id);
  let [rest, found] = [quantity, 0];
  for (const pick of picks) {
    const part = Math.min(rest, pick.quantity);
    if (part <= 0) break;
    found += leaveCount(ctx, { ...line, taken_at }, { ...goods, quantity: part }, pick.at);
    rest = tidyQuantity(rest - part);
  }
  return tidyQuantity(found);
}

/** The same for what no count was known to have when it was picked. */
export function leaveLaterCounts(ctx: ServiceContext, list: PickList, line: PickLine): void {
  const found = leavePicked(ctx, list, line, tidyQuantity(line.picked_quantity - line.out_of_count));
  const out_of_count = tidyQuantity(line.out_of_count + found);
  if (found) updateRow(ctx, 'pick_list_items', line.id, { out_of_count }, false);
}

/** SQL for the lines of a count `c` that were picked here while this computer hadn't heard of it. */
const PICKED_SINCE = `FROM pick_lists k JOIN pick_list_items l ON l.pick_list_id = k.id
  WHERE k.warehouse_id = c.warehouse_id AND k.status NOT IN ('open', 'cancelled') AND k.updated_at > c.created_at
    AND (l.sale_id IS NOT NULL OR l.leaves_with IS NOT NULL) AND NOT l.sold_elsewhere AND l.picked_quantity > l.out_of_count`;

/** SQL for the first count of the goods of a `movement` since that was made: it tells more once the movement is known. */
export const countSince = (movement: string) => `(SELECT i.count_id FROM stock_count_items i
  JOIN stock_counts c ON c.id = i.count_id AND c.warehouse_id = ${movement}.warehouse_id
  WHERE i.product_id = ${movement}.product_id AND i.applied_at > ${movement}.created_at
    AND EXISTS (SELECT 1 FROM pick_lists) ORDER BY i.applied_at LIMIT 1)`;

export const HAS_PICKS_SINCE = `EXISTS (SELECT 1 ${PICKED_SINCE.replaceAll('c.', 'stock_counts.')})`;

/**
 * Counts may have found what was picked here since somebody typed them, once they are applied, or they or what was moved
 * before them are known here. One that is being applied had them only where it adds to the stock.
 */
export function leaveArrivedCounts(
  ctx: ServiceContext,
  countIds: readonly number[],
  productId: number | null = null,
): void {
  const picked = ctx.db.prepare<{ id: number; list: number }>(
    `SELECT l.id, k.id AS list FROM stock_counts c CROSS JOIN ${PICKED_SINCE.slice('FROM '.length)}
     AND c.id = ? AND l.product_id = IFNULL(?, l.product_id)
     AND EXISTS (SELECT 1 FROM stock_count_items i WHERE i.count_id = c.id AND i.product_id = l.product_id
       AND i.variant_id IS l.variant_id AND IFNULL(i.counted_at, i.applied_at) < k.updated_at
       AND (c.status <> 'running' OR i.applied_difference > 0))`,
  );
  for (const countId of countIds)
    for (const { id, list: listId } of picked.all(countId, productId)) {
      const list = getPick(ctx, listId);
      leaveLaterCounts(ctx, list, list.items.find((line) => line.id === id)!);
    }
}

/** What the till took out of other warehouses is still there, so they get it back, and this one gives it to the sale. */
export function takeForSale(ctx: ServiceContext, list: PickList, line: PickLine, sale_id: number): void {
  const stock = movementOf(list, line);
  const others = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT warehouse_id AS id FROM stock_movements
       WHERE reference_type = 'sale' AND reference_id = ? AND warehouse_id <> ?`,
    )
    .all(sale_id, list.warehouse_id);
  let wanted = line.picked_quantity;
  for (const { id: warehouse_id } of others) {
    const quantity = Math.min(wanted, leftToPick(ctx, sale_id, { ...stock, warehouse_id }).here);
    if (quantity <= 0) continue;
    wanted = tidyQuantity(wanted - quantity);
    const note = english('finance.memo.dispatched', { number: list.pick_no });
    const sale = { reference_type: 'sale', reference_id: sale_id, note, unit_cost: stockCost(ctx, line) };
    const goods = { ...pick(line, ['product_id', 'variant_id']), ...sale };
    const back = { ...goods, movement_type: 'transfer_in', quantity, warehouse_id } as const;
    moveStock(ctx, { ...stock, ...goods, movement_type: 'transfer_out', quantity: -quantity });
    moveStock(ctx, { ...back, allow_negative: true });
    takeOutOfCount(ctx, { ...back, created_at: now(), device_id: ctx.deviceId });
    settleBatches(ctx, back);
  }
  addReserved(ctx, stock, -line.picked_quantity);
}

/** Two computers that worked apart may each have sent what was sold once. The shop got it back once, and the rest is gone. */
export function settleSentTwice(ctx: ServiceContext, saleIds: readonly number[]): void {
  for (const id of saleIds)
    takeOffBackTwice(ctx, 'sale', id, ({ quantity, unit_cost, note }) =>
      postStockValue(ctx, { sold: roundMoney(quantity * unit_cost) }, note ?? ''),
    );
}

/** Goods may be picked first and sold afterwards. What a sale took is off the stock, so it is reserved no longer. */
export function leaveToSales(ctx: ServiceContext, listId: number, sales: readonly Named[]): PickList {
  for (const sale of sales) if (sale.sale_id) leaveToSale(ctx, getPick(ctx, listId), sale);
  return getPick(ctx, listId);
}

function leaveToSale(ctx: ServiceContext, list: PickList, sale: Named): void {
  for (const line of list.items.filter((one) => !one.sale_id)) {
    const stock = movementOf(list, line);
    let rest: Pick<PickLine, 'quantity' | 'picked_quantity'> = line;
    for (const sold of partsToSend(ctx, sale, stock, line.picked_quantity)) {
      const { sale_id, quantity } = sold;
      const out_of_count = sold.sold_elsewhere ? 0 : leavePicked(ctx, list, { ...line, sale_id }, quantity);
      rest = giveLineTo(ctx, { ...line, ...rest }, { ...sold, out_of_count });
      if (!sold.sold_elsewhere) addReserved(ctx, stock, -sold.quantity);
    }
  }
}

/** Also once more before the goods leave: the documents may ask for more or less by then, or be called off. */
export function leaveToDocuments(ctx: ServiceContext, listId: number): PickList {
  const list = getPick(ctx, listId);
  const parts = partsWithDocuments(ctx, list, list.items);
  ctx.db.prepare('UPDATE pick_list_items SET leaves_with = NULL WHERE pick_list_id = ?').run(listId);
  for (const line of list.items) {
    let rest: Pick<PickLine, 'quantity' | 'picked_quantity'> = line;
    for (const part of parts.get(line.id) ?? []) rest = giveLineTo(ctx, { ...line, ...rest }, part);
  }
  return getPick(ctx, listId);
}

/** Gives a part of a line to the sale or the document that takes it out of stock. Returns what is left for others. */
export function giveLineTo(
  ctx: ServiceContext,
  line: PickLine,
  taken: PartSold | WithDocument,
  serials: readonly string[] = [],
) {
  const picked = Math.min(taken.quantity, line.picked_quantity);
  const part = {
    leaves_with: null,
    ...taken,
    picked_quantity: picked,
    serials_json: numbersOf(serials),
  };
  const quantity = tidyQuantity(line.quantity - taken.quantity);
  const picked_quantity = tidyQuantity(line.picked_quantity - picked);
  if (quantity > 0) {
    const goods = pick(line, ['pick_list_id', 'product_id', 'variant_id', 'name', 'bin_id']);
    insertRow(ctx, 'pick_list_items', { ...goods, ...part }, false);
    const left = serialsOf(line).filter((serial) => !serials.includes(serial));
    const rest = { quantity, picked_quantity, serials_json: numbersOf(left) };
    updateRow(ctx, 'pick_list_items', line.id, rest, false);
  } else updateRow(ctx, 'pick_list_items', line.id, part, false);
  return { quantity, picked_quantity };
}
