import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { batchAt } from '../batches.ts';
import { stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { moveStock, type Portion, portionsBack, stillOutOfBatches } from '../portions.ts';
import type { AvailableSerial } from '../records.ts';
import { availableSerials, putBackStruckOff, sellInstead, serialsOf } from '../serials.ts';
import { postStockValue } from '../stockValue.ts';
import { leaveWithDocument } from './documentPicks.ts';
import { DOCUMENTS, type DocumentTable } from './documents.ts';
import { getPick, type ItemToPick, movementOf, namesDocument, partsWithDocuments } from './pickLists.ts';
import type { PickLine, PickList } from './records.ts';
import { giveLineTo, isNamed, leftToPick, salesNamed } from './soldPicks.ts';

/** An online order may be packed and sent before it comes in as a sale, and a parked cart before it is rung up. */

/**
 * The parked cart, the quote or the order that is rung up. Its number doesn't lead to the sale yet. Only a parked cart has
 * a moment: it may go by a name that an earlier one had.
 */
export type RungUp = { known_as: string; sold_at?: string };

type SaleToCome = {
  id: number;
  warehouse_id: number;
  /** Whatever was sent before is for another sale. */
  sold_at?: string;
  rungUp?: readonly RungUp[];
};

/** What was sent of some goods, by its batches and numbers. */
export type SentGoods = Pick<ItemToPick, 'product_id' | 'variant_id' | 'quantity'> & {
  portions: Portion[];
  serials: string[];
};

type Goods = Pick<ItemToPick, 'product_id' | 'variant_id'>;

type Dispatched = { id: number; reference: string; dispatched_at: string };

/** Each computer has parked carts of its own, so only other documents may be printed with another's number. */
const isNamedBy = (reference: string, { known_as, sold_at }: RungUp) =>
  isNamed(reference, known_as) || (!sold_at && namesDocument(reference, known_as));

const isSentFor = ({ reference, dispatched_at }: Dispatched, rungUp: readonly RungUp[]) =>
  rungUp.some((document) => dispatched_at > (document.sold_at ?? '') && isNamedBy(reference, document));

/** The lines that left the stock without a sale, on lists that `isFor` it. */
function linesSent(
  ctx: ServiceContext,
  { product_id, variant_id }: Goods,
  isFor: (list: Dispatched) => boolean,
): { list: PickList; line: PickLine }[] {
  const isSame = (line: PickLine) =>
    line.product_id === product_id && (variant_id == null || (line.variant_id ?? 0) === variant_id);
  return ctx.db
    .prepare<Dispatched>(
      `SELECT DISTINCT k.id, k.reference, k.dispatched_at FROM pick_list_items l JOIN pick_lists k ON k.id = l.pick_list_id
       WHERE l.product_id = ? AND l.sale_id IS NULL AND l.picked_quantity > 0
         AND k.status = 'dispatched' AND k.reference IS NOT NULL ORDER BY k.id`,
    )
    .all(product_id)
    .filter(isFor)
    .map(({ id }) => getPick(ctx, id))
    .flatMap((list) => list.items.map((line) => ({ list, line })))
    .filter(({ line }) => isSame(line) && !line.sale_id && !line.leaves_with && line.picked_quantity > 0);
}

/**
 * The sale takes its goods out of stock once more. So what a list that names it has sent comes back first, and the list
 * leaves it to the sale. Of numbered pieces, those that the sale names come before others.
 */
export function bringBackSent(
  ctx: ServiceContext,
  sale: SaleToCome,
  goods: ItemToPick,
  named: ReadonlySet<string> = new Set(),
): SentGoods {
  const { product_id, variant_id, quantity } = goods;
  const sent: SentGoods = { product_id, variant_id, quantity: 0, portions: [], serials: [] };
  const isFor = (sentList: Dispatched) => {
    if (sale.rungUp) return isSentFor(sentList, sale.rungUp);
    if (sentList.dispatched_at < (sale.sold_at ?? '')) return false;
    const { reference, warehouse_id, items } = getPick(ctx, sentList.id);
    return salesNamed(ctx, reference, warehouse_id, items).some((one) => one.sale_id === sale.id);
  };
  for (const { list, line } of linesSent(ctx, { product_id, variant_id: variant_id || 0 }, isFor)) {
    const part = Math.min(tidyQuantity(quantity - sent.quantity), line.picked_quantity);
    if (part <= 0) break;
    const numbers = serialsOf(line).sort((a, b) => Number(named.has(b)) - Number(named.has(a)));
    const serials = numbers.slice(0, part);
    const taken = { sale_id: sale.id, quantity: part, sold_elsewhere: 0 };
    const { warehouse_id } = sale;
    sent.portions.push(...bringBack(ctx, list, line, taken, { serials, warehouse_id }));
    sent.quantity = tidyQuantity(sent.quantity + part);
    sent.serials.push(...putBackStruckOff(ctx, { product_id, warehouse_id: sale.warehouse_id }, serials));
  }
  const elsewhere = sentElsewhere(ctx, { product_id, variant_id: variant_id || 0 }, sale.rungUp);
  const part = Math.min(tidyQuantity(quantity - sent.quantity), elsewhere.quantity);
  const numbers = elsewhere.serials
    .sort((a, b) => Number(named.has(b)) - Number(named.has(a)))
    .slice(0, part);
  sent.quantity = tidyQuantity(sent.quantity + part);
  sent.serials.push(...putBackStruckOff(ctx, { product_id, warehouse_id: sale.warehouse_id }, numbers));
  return sent;
}

/** Books what a line has sent into the warehouse out of which somebody else takes it now, and returns its batches. */
function bringBack(
  ctx: ServiceContext,
  list: PickList,
  line: PickLine,
  taken: Parameters<typeof giveLineTo>[2],
  { serials, warehouse_id = list.warehouse_id, taken_at }: Returning,
): Portion[] {
  const { quantity } = taken;
  const left = movementOf(list, line);
  const portions = portionsBack(stillOutOfBatches(ctx, left), quantity).map((portion) => ({
    ...portion,
    batch_id: batchAt(ctx, portion.batch_id, warehouse_id),
  }));
  giveLineTo(ctx, line, taken, serials);
  const unit_cost = stockCost(ctx, line);
  const note = english('finance.memo.dispatched', { number: list.pick_no });
  // The stock history takes a pick list's `transfer_in` for goods that only left their bin.
  const movement_type = 'transfer_out';
  const { allow_negative: _, ...back } = { ...left, warehouse_id, unit_cost, note, movement_type, quantity };
  if (taken_at) recordLateMovement(ctx, { ...back, created_at: taken_at });
  else moveStock(ctx, { ...back, movement_type, allow_negative: true }, portions);
  postStockValue(ctx, { sold: -roundMoney(quantity * unit_cost) }, note);
  return portions;
}

type Returning = {
  serials: readonly string[];
  warehouse_id?: number;
  /** When another computer took the goods. Whoever has counted them since has found what the list left. */
  taken_at?: string;
};

/**
 * Call it before a transfer or another document takes its goods out of stock: it may ask for more by now than when lists
 * that name it were sent.
 */
export function bringBackSentWith(ctx: ServiceContext, number: string, taken_at?: string): void {
  const lists = ctx.db
    .prepare<{ id: number; reference: string }>(
      `SELECT id, reference FROM pick_lists WHERE status = 'dispatched' AND reference IS NOT NULL ORDER BY id`,
    )
    .all()
    .filter(({ reference }) => namesDocument(reference, number));
  for (const { id } of lists) {
    const list = getPick(ctx, id);
    const parts = partsWithDocuments(ctx, list, list.items);
    for (const line of list.items) {
      if (line.leaves_with === number) leaveWithDocument(ctx, list, line, taken_at ?? now());
      const part = parts.get(line.id)?.find(({ leaves_with }) => leaves_with === number);
      if (!part) continue;
      const serials = serialsOf(line).slice(0, part.quantity);
      // Whoever has counted them since has found what the list left.
      bringBack(ctx, list, line, { ...part, out_of_count: part.quantity }, { serials, taken_at });
    }
  }
}

/** The same once this computer hears that another has taken them, since pick lists stay on their own. */
export function bringBackTakenElsewhere(
  ctx: ServiceContext,
  table: DocumentTable,
  ids: readonly number[],
): void {
  const { type, number } = DOCUMENTS[table];
  const taken = ctx.db
    .prepare<{ number: string; at: string }>(
      `SELECT d.${number} AS number, MIN(m.created_at) AS at FROM ${table} d
       JOIN stock_movements m ON m.reference_type = ? AND m.reference_id = d.id AND m.quantity < 0
       WHERE d.id IN (SELECT value FROM json_each(?)) GROUP BY d.id`,
    )
    .all(type, JSON.stringify(ids));
  for (const { number, at } of taken) bringBackSentWith(ctx, number, at);
}

/**
 * What other computers have sent for a document and not brought back. They do that once they hear of its sale
 * (`bringBackSoldElsewhere`), so until then the sale may take more than there is. The numbers of the pieces were struck
 * off in the moment in which these left.
 */
function sentElsewhere(
  ctx: ServiceContext,
  { product_id, variant_id }: Goods,
  rungUp: readonly RungUp[] = [],
): { quantity: number; serials: string[] } {
  if (rungUp.length === 0) return { quantity: 0, serials: [] };
  const sent = ctx.db
    .prepare<{ sent_for: string; quantity: number }>(
      `SELECT sent_for, -SUM(quantity) AS quantity FROM stock_movements
       WHERE product_id = ?1 AND (?2 IS NULL OR IFNULL(variant_id, 0) = ?2) AND sent_for IS NOT NULL
         AND reference_type = 'pick_list'
       GROUP BY sent_for HAVING SUM(quantity) < 0`,
    )
    .all(product_id, variant_id ?? null)
    .filter(({ sent_for }) => rungUp.some((document) => isNamedBy(sent_for, document)));
  const struckOff = ctx.db.prepare<{ serial: string }>(
    `SELECT DISTINCT u.serial FROM stock_movements m JOIN product_serials u ON u.product_id = m.product_id
       AND u.status = 'written_off' AND u.deleted_at IS NULL AND IFNULL(u.variant_id, m.variant_id) IS m.variant_id
       AND ABS(julianday(u.updated_at) - julianday(m.created_at)) * 86400 < 1
     WHERE m.product_id = ? AND m.sent_for IN (SELECT value FROM json_each(?)) AND m.quantity < 0`,
  );
  const names = JSON.stringify(sent.map(({ sent_for }) => sent_for));
  return {
    quantity: sent.reduce((sum, { quantity }) => tidyQuantity(sum + quantity), 0),
    serials: struckOff.all(product_id, names).map(({ serial }) => serial),
  };
}

/** SQL for whether a pick list may have sent what one of the `sales` took out of stock once more. */
export const MAYBE_SENT_BEFORE = `EXISTS (SELECT 1 FROM pick_lists WHERE status = 'dispatched' AND reference IS NOT NULL)`;

const LISTS_OF_THEIR_GOODS = `SELECT DISTINCT k.id FROM pick_lists k JOIN pick_list_items l ON l.pick_list_id = k.id
  WHERE k.status = 'dispatched' AND k.reference IS NOT NULL AND l.sale_id IS NULL AND l.picked_quantity > 0
    AND l.product_id IN (SELECT product_id FROM stock_movements
      WHERE reference_type = 'sale' AND movement_type = 'sale' AND reference_id IN (SELECT value FROM json_each(?)))
  ORDER BY k.id`;

/** Another computer may have sold, by a receipt or a quote, what was sent here before this one heard of that sale. */
export function bringBackSoldElsewhere(ctx: ServiceContext, saleIds: readonly number[]): void {
  for (const { id } of ctx.db.prepare<{ id: number }>(LISTS_OF_THEIR_GOODS).all(JSON.stringify(saleIds))) {
    const { reference, warehouse_id, items } = getPick(ctx, id);
    for (const { sale_id } of salesNamed(ctx, reference, warehouse_id, items))
      if (sale_id && saleIds.includes(sale_id)) bringBackOnce(ctx, getPick(ctx, id), sale_id);
  }
}

/** As of the sale, which thereby takes nothing: whoever has counted the goods since has found what the list left. */
function bringBackOnce(ctx: ServiceContext, list: PickList, sale_id: number): void {
  const taken = ctx.db.prepare<Tables['stock_movements']>(
    `SELECT * FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ? AND movement_type = 'sale'
       AND product_id = ? AND variant_id IS ? ORDER BY id`,
  );
  for (const line of list.items) {
    if (line.sale_id || line.leaves_with) continue;
    const goods = movementOf(list, line);
    const { everywhere } = leftToPick(ctx, sale_id, goods);
    let left = Math.min(line.picked_quantity, everywhere);
    if (left <= 0) continue;
    const serials = serialsOf(line).slice(0, left);
    giveLineTo(ctx, line, { sale_id, quantity: left, sold_elsewhere: 0 }, serials);
    sellInstead(ctx, sale_id, line.product_id, serials);
    const note = english('finance.memo.dispatched', { number: list.pick_no });
    for (const { quantity, batch_id, warehouse_id, created_at } of taken.all(
      sale_id,
      line.product_id,
      line.variant_id,
    )) {
      const part = Math.min(left, -quantity);
      if (part <= 0) continue;
      left = tidyQuantity(left - part);
      const { allow_negative: _, ...moved } = goods;
      const unit_cost = stockCost(ctx, line);
      const back = { ...moved, warehouse_id, batch_id, unit_cost, note, created_at };
      recordLateMovement(ctx, { ...back, movement_type: 'transfer_out', quantity: part });
      postStockValue(ctx, { sold: -roundMoney(part * unit_cost) }, note);
    }
  }
}

/** The till also offers the pieces that were sent for what it rings up, and these first. */
export function serialsToOffer(
  ctx: ServiceContext,
  { sent_for = [], ...wanted }: ChannelData<'serials.available'>,
): AvailableSerial[] {
  const parked = ctx.db.prepare<{ at: string | null }>(
    'SELECT MAX(created_at) AS at FROM held_sales WHERE reference = ?',
  );
  const rungUp = sent_for.map((known_as) => ({ known_as, sold_at: parked.get(known_as)?.at ?? undefined }));
  const sent = rungUp.length > 0 ? linesSent(ctx, wanted, (list) => isSentFor(list, rungUp)) : [];
  const gone = ctx.db.prepare<AvailableSerial>(
    `SELECT * FROM product_serials
     WHERE product_id = ? AND status = 'written_off' AND deleted_at IS NULL AND serial IN (SELECT value FROM json_each(?))
     ORDER BY serial`,
  );
  const elsewhere = sentElsewhere(ctx, wanted, rungUp);
  const numbers = [...sent.flatMap(({ line }) => serialsOf(line)), ...elsewhere.serials];
  return [...gone.all(wanted.product_id, JSON.stringify(numbers)), ...availableSerials(ctx, wanted)];
}
