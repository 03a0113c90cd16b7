/*
 * Takes pick lists through their life: writing, picking, packing, dispatching, cancelling, and
 * going on for a sale that was booked anew. Each line leaves with a sale (`sale_id`), with another
 * document (`leaves_with`) or with the list itself, and that decides what is booked for it.
 * Picking empties a bin and reserves the goods, unless a sale has already taken them off the
 * stock. Sales and documents may turn up after a list was written, so lines are matched with them
 * again on the way, and later steps must use the list as it is after that.
 */
import { isSet } from '../../../../shared/catalogue/goods.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { postJournal } from '../../ledger/posting.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { moveEntered } from '../counts/lateDocuments.ts';
import { assertKeptInStock, stockCost, storedGoods } from '../goods.ts';
import { defaultWarehouseId } from '../places.ts';
import { portionsToSend, recordPortions, takenOut } from '../portions.ts';
import { numbersOf, takeSerials } from '../serials.ts';
import { binQuantity, levelKey, relocate, requireActiveBin, type Stock, suggestBin } from './binStock.ts';
import { takenAt } from './documents.ts';
import {
  addReserved,
  getPick,
  type ItemToPick,
  movementOf,
  partsWithDocuments,
  sumOf,
  THE_LEVEL,
} from './pickLists.ts';
import type { PickLine, PickList, PickStatus } from './records.ts';
import {
  giveLineTo,
  isAllSent,
  leaveLaterCounts,
  leavePicked,
  leaveToDocuments,
  leaveToSales,
  leftToPick,
  type Named,
  nameReceipt,
  partsSold,
  partsToSend,
  salesNamed,
  takeForSale,
} from './soldPicks.ts';

type PickInput = ChannelData<'warehouse.savePick'>;

/** Writes a list that nobody has started. Nothing is reserved until a line is picked. */
export function savePick(ctx: ServiceContext, input: PickInput): number {
  const user = requireUser(ctx);
  if (input.items.length === 0) throw invalid(msg('errors.warehouse.add_least_one_line_pick'));
  const head = {
    warehouse_id: input.warehouse_id ?? defaultWarehouseId(ctx),
    reference: input.reference?.trim() || null,
    note: input.note?.trim() || null,
    updated_at: now(),
  };
  // One transaction covers the number, the head and the lines, so that a line that is refused
  // leaves no half-written list behind.
  return ctx.db.transaction(() => {
    requireRow(ctx, 'warehouses', head.warehouse_id, msg('errors.missing.warehouse'));
    let { id } = input;
    if (id) {
      if (getPick(ctx, id).status !== 'open') {
        throw invalid(msg('errors.warehouse.only_unstarted_pick_list_edited'));
      }
      updateRow(ctx, 'pick_lists', id, head, false);
      // All lines are written anew, so they get new ids. That is possible only because an open
      // list has nothing picked or reserved that hangs on the old ones.
      ctx.db.prepare('DELETE FROM pick_list_items WHERE pick_list_id = ?').run(id);
    } else {
      const pick_no = nextDocumentNumber(ctx, 'pick_list');
      const list = { ...head, pick_no, status: 'open', user_id: user.id, created_at: head.updated_at };
      id = insertRow(ctx, 'pick_lists', list, false);
    }
    // Sets are taken apart before sales are looked up, so that both the lookup and the lines deal
    // with the goods that bins hold.
    const items = input.items.flatMap((item) => goodsToPick(ctx, item));
    const sales = salesNamed(ctx, head.reference, head.warehouse_id, items);
    for (const item of items) insertLine(ctx, id, head.warehouse_id, item, sales);
    leaveToDocuments(ctx, id);
    // Counts the lines as they were entered, not those that sets and sales have split them into.
    audit(ctx, input.id ? 'pick.updated' : 'pick.created', 'pick_list', id, null, {
      items: input.items.length,
    });
    return id;
  });
}

/** No bin holds a set, only what is in it. */
function goodsToPick(ctx: ServiceContext, item: ItemToPick): ItemToPick[] {
  const quantity = tidyQuantity(item.quantity);
  if (quantity <= 0) throw invalid(msg('errors.warehouse.quantities_must_greater_than_zero'));
  const { product } = storedGoods(ctx, item);
  if (!isSet(product)) {
    assertKeptInStock(ctx, item);
    return [{ ...item, quantity }];
  }
  // Three sets with 2 of a product in each give one item of 6. Parts that are not kept in stock
  // are left out, and a set with nothing else in it is refused. The items have no bin or variant,
  // so insertLine suggests a bin for each.
  const parts = ctx.db
    .prepare<{ product_id: number; quantity: number }>(
      `SELECT p.id AS product_id, ROUND(i.quantity * ?, 6) AS quantity
       FROM product_bundle_items i JOIN products p ON p.id = i.component_product_id
       WHERE i.bundle_product_id = ? AND i.quantity > 0 AND p.track_stock = 1 ORDER BY i.id`,
    )
    .all(quantity, product.id);
  if (parts.length === 0) throw invalid(msg('errors.inventory.not_kept_in_stock', { name: product.name }));
  return parts;
}

function insertLine(
  ctx: ServiceContext,
  pick_list_id: number,
  warehouse_id: number,
  item: ItemToPick,
  sales: readonly Named[],
): void {
  const { product_id, variant_id = null, quantity } = item;
  const { name } = storedGoods(ctx, { product_id, variant_id });
  // The line may end up without a bin; pickItem then needs one from the picker.
  const bin_id = item.bin_id ?? suggestBin(ctx, { product_id, variant_id, warehouse_id });
  if (bin_id) requireActiveBin(ctx, bin_id, warehouse_id);
  const line = { pick_list_id, product_id, variant_id, name, bin_id };
  // One item can become several lines, as a line belongs to one sale at most. With 10 to pick and
  // a part of 4 for a sale, a line of 4 goes in for that sale and one of 6 without any. Each sale
  // is offered only what the ones before it have left.
  let unsold = quantity;
  for (const sale of sales)
    for (const part of partsToSend(ctx, sale, { ...item, warehouse_id }, unsold)) {
      insertRow(ctx, 'pick_list_items', { ...line, ...part }, false);
      unsold = tidyQuantity(unsold - part.quantity);
    }
  if (unsold > 0) insertRow(ctx, 'pick_list_items', { ...line, quantity: unsold }, false);
}

/** What a till sold out of this warehouse is off its stock before it leaves. */
const isOffStock = ({ sale_id, sold_elsewhere }: Tables['pick_list_items']) => !!sale_id && !sold_elsewhere;

/**
 * Takes stock out of a bin and reserves it until the list is dispatched. What was sold, also since the list was made, is
 * off the stock already and only leaves its bin. Returns the list's id.
 */
export function pickItem(ctx: ServiceContext, input: ChannelData<'warehouse.pickItem'>): number {
  requireUser(ctx);
  const quantity = tidyQuantity(input.quantity);
  if (quantity <= 0) throw invalid(msg('errors.warehouse.picked_quantity_must_greater_than_zero'));
  return ctx.db.transaction(() => {
    const { pick_list_id } = requireRow(
      ctx,
      'pick_list_items',
      input.item_id,
      msg('errors.missing.pick_line'),
    );
    const list = getPick(ctx, pick_list_id);
    const line = list.items.find(({ id }) => id === input.item_id)!;
    if (list.status !== 'open' && list.status !== 'picking') {
      throw invalid(msg('errors.warehouse.pick_list_no_longer_being_picked'));
    }
    const left = tidyQuantity(line.quantity - line.picked_quantity);
    if (quantity > left) {
      throw invalid(msg('errors.warehouse.only_quantity_left_pick_line', { quantity: String(left) }));
    }
    // The picker's own choice goes before the bin on the line.
    const bin_id = input.bin_id ?? line.bin_id;
    if (!bin_id) throw invalid(msg('errors.warehouse.choose_bin_line_picked_from'));
    requireActiveBin(ctx, bin_id, list.warehouse_id);
    const stock = movementOf(list, line);
    assertInBin(ctx, stock, bin_id, quantity);
    // Works out how much of this pick must still be free in the warehouse. What sales here have
    // taken off the level needn't be, nor what documents cover beyond the quantity picked earlier.
    // Picking 5 with 2 sold leaves 3; if documents cover 4 and 3 were picked before, 1 more is
    // covered, so 2 must be free.
    const sales = salesNamed(ctx, list.reference, list.warehouse_id, list.items);
    let unsold = isOffStock(line) ? 0 : quantity;
    if (!line.sale_id)
      for (const { sale_id } of sales)
        for (const part of partsSold(ctx, sale_id, stock, unsold))
          if (!part.sold_elsewhere) unsold = tidyQuantity(unsold - part.quantity);
    const documented = sumOf(partsWithDocuments(ctx, list, list.items).get(line.id) ?? []);
    const beyond = tidyQuantity(unsold - Math.max(0, documented - line.picked_quantity));
    if (beyond > 0) assertFree(ctx, stock, beyond);

    const note = english('finance.memo.picked', { number: list.pick_no });
    relocate(ctx, { ...stock, from_bin_id: bin_id, to_bin_id: null, quantity, note });
    let { out_of_count } = line;
    // A sale here has lowered the level already, so reserving its goods too would take them off
    // what is free twice. Goods that were sold elsewhere are still on this level and do get
    // reserved.
    if (!isOffStock(line)) addReserved(ctx, stock, quantity);
    if (!line.sold_elsewhere) out_of_count += leavePicked(ctx, list, line, quantity);
    const picked_quantity = tidyQuantity(line.picked_quantity + quantity);
    // The bin that was really used replaces the suggested one, as returnToBin puts the goods back
    // by it.
    updateRow(ctx, 'pick_list_items', line.id, { bin_id, picked_quantity, out_of_count }, false);
    // `list` was read before this pick, so this line is judged by `left` and only the others by
    // their stored quantities.
    const complete =
      quantity === left &&
      list.items.every((other) => other.id === line.id || other.picked_quantity >= other.quantity);
    const updated_at = now();
    const progress = complete ? { status: 'picked', picked_at: updated_at } : { status: 'picking' };
    updateRow(ctx, 'pick_lists', list.id, { ...progress, updated_at }, false);
    // Comes after the updates above, which rest on the line as it was read: giving it to a sale
    // first would change whether it is to be reserved.
    leaveToSales(ctx, list.id, sales);
    audit(ctx, 'pick.line_picked', 'pick_list', list.id, null, { item_id: line.id, bin_id, quantity });
    return list.id;
  });
}

function assertInBin(ctx: ServiceContext, stock: Stock, bin_id: number, quantity: number): void {
  const available = binQuantity(ctx, bin_id, stock);
  if (available < quantity) {
    const refusal = msg('errors.warehouse.bin_holds_only_available', { available: String(available) });
    throw new AppError('insufficient_stock', refusal, { bin_id, available });
  }
}

/** A sale lowers the level and no bin, so a bin can show more than the warehouse has free. */
function assertFree(ctx: ServiceContext, stock: Stock, quantity: number): void {
  // A product without a level here has nothing free. What other lists have reserved doesn't count
  // as free either.
  const level = ctx.db
    .prepare<{ free: number }>(`SELECT quantity - reserved AS free FROM inventory_levels WHERE ${THE_LEVEL}`)
    .get(...levelKey(stock));
  const free = tidyQuantity(level?.free ?? 0);
  if (free < quantity) {
    const refusal = msg('errors.warehouse.only_free_unit_s_free_pick', { free: String(free) });
    throw new AppError('insufficient_stock', refusal, { available: free });
  }
}

type StatusChange = ChannelData<'warehouse.setPickStatus'>;

/** The statuses that are set by hand, and those that each may follow. */
const NEXT_STATUS: Record<StatusChange['status'], readonly PickStatus[]> = {
  packed: ['picked'],
  dispatched: ['packed'],
  cancelled: ['open', 'picking', 'picked', 'packed'],
};

export function setPickStatus(ctx: ServiceContext, change: StatusChange): number {
  const { id, status, lines, receipt_no, before_count } = change;
  requireUser(ctx);
  ctx.db.transaction(() => {
    // Replaced below whenever lines are given to sales or documents, so that the bookings see the
    // lines as they are then.
    let list = getPick(ctx, id);
    if (!NEXT_STATUS[status].includes(list.status)) {
      throw invalid(
        msg('errors.warehouse.pl_status_pick_list_cannot_marked', { pl_status: list.status, status }),
      );
    }
    if (status === 'packed') leaveToDocuments(ctx, id);
    if (status === 'dispatched') {
      const receipt = receipt_no?.trim();
      // A receipt number that is given at the dispatch goes before the list's own reference.
      const sales = salesNamed(ctx, receipt || list.reference, list.warehouse_id, list.items);
      list = leaveToSales(ctx, id, sales);
      // Each sale that the given receipt names must have a line on this list. One that has none,
      // or no `sale_id`, stops the dispatch; without a receipt such sales are passed over.
      const packed = new Set(list.items.map((line) => line.sale_id));
      const other = sales.find(({ sale_id }) => !sale_id || !packed.has(sale_id));
      if (receipt && other) throw invalid(msg('errors.warehouse.not_sold_with', { receipt: other.number }));
      list = leaveToDocuments(ctx, id);
      if (receipt && moduleEnabled(ctx.db, 'serials')) assertNumbersGiven(list, lines);
    }
    // Must come after the matching above, as that can change which sale or document a line leaves
    // with. Lines with nothing picked have nothing to book or to put back.
    const picked = list.items.filter((line) => line.picked_quantity > 0);
    if (status === 'cancelled') for (const line of picked) returnToBin(ctx, list, line);
    if (status === 'dispatched') {
      // A negative rest means that more is being sent for the sale than it still sells, so the
      // whole dispatch is refused before any line is booked.
      const isUndone = (line: PickLine) =>
        line.sale_id && leftToPick(ctx, line.sale_id, movementOf(list, line)).everywhere < 0;
      if (picked.some(isUndone)) throw invalid(msg('errors.warehouse.sale_undone'));
      const serialsOf = new Map(lines?.map(({ item_id, serials }) => [item_id, serials]));
      // Each call books its line's movements, and only lines that the list sends by itself add to
      // the cost. The journal gets one entry for their sum: two such lines that cost 12 and 8
      // beside a sold one give 20.
      const cost = picked.reduce(
        (sum, line) => sum + dispatchLine(ctx, list, line, { serials: serialsOf.get(line.id), before_count }),
        0,
      );
      postJournal(ctx, {
        memo: english('finance.memo.dispatched', { number: list.pick_no }),
        reference_type: 'stock_value',
        lines: [
          { account: '5000', debit: cost },
          { account: '1200', credit: cost },
        ],
      });
    }
    const updated_at = now();
    const stamps = {
      ...(status === 'packed' && { packed_at: updated_at }),
      ...(status === 'dispatched' && { dispatched_at: updated_at }),
    };
    updateRow(ctx, 'pick_lists', id, { status, updated_at, ...stamps }, false);
    // The Set asks once for each sale, however many lines it has. A sale that still waits for
    // goods from another list stays without `sent_at`.
    if (status === 'dispatched')
      for (const sale_id of new Set(picked.map((line) => line.sale_id)))
        if (sale_id && isAllSent(ctx, sale_id)) updateRow(ctx, 'sales', sale_id, { sent_at: updated_at });
    audit(ctx, `pick.${status}`, 'pick_list', id, null, lines && { lines });
  });
  return id;
}

/** Nobody is asked for the numbers of what was sold, and before the dispatch nobody knows how much went beyond that. */
function assertNumbersGiven({ items }: PickList, given: StatusChange['lines'] = []): void {
  // Refuses the first tracked line that the list sends by itself and that has no entry in `given`.
  // Only the presence of an entry matters here; its numbers go to takeSerials later.
  for (const { id, name, track_serials, sale_id, leaves_with, picked_quantity } of items) {
    if (
      !track_serials ||
      sale_id ||
      leaves_with ||
      !picked_quantity ||
      given.some(({ item_id }) => item_id === id)
    )
      continue;
    const beyond = { input_name: name, quantity: String(picked_quantity) };
    throw invalid(msg('errors.serials.input_name_sold_serial_number_choose', beyond));
  }
}

/** Returns what the goods cost. */
function dispatchLine(
  ctx: ServiceContext,
  list: PickList,
  line: PickLine,
  { serials = [], before_count }: { serials?: readonly string[] } & Pick<StatusChange, 'before_count'>,
): number {
  const stock = movementOf(list, line);
  // A sale here has booked its goods already, so nothing more is moved. Goods that were sold
  // elsewhere are taken out for their sale now. Either way this list adds no cost.
  if (line.sale_id) {
    if (line.sold_elsewhere) takeForSale(ctx, list, line, line.sale_id);
    return 0;
  }
  // The document takes the goods off the stock and accounts for them itself, so only the
  // reservation ends here.
  if (line.leaves_with) {
    leaveLaterCounts(ctx, list, line);
    addReserved(ctx, stock, -line.picked_quantity);
    return 0;
  }
  const gone = takeSerials(ctx, { ...stock, quantity: line.picked_quantity }, serials, 'written_off');
  if (gone.length > 0) updateRow(ctx, 'pick_list_items', line.id, { serials_json: numbersOf(gone) }, false);
  const unit_cost = stockCost(ctx, line);
  const note = english('finance.memo.dispatched', { number: list.pick_no });
  // Worked out before the movement is booked, while the goods are still in stock, and recorded
  // with the goods that moveEntered hands back.
  const portions = takenOut(portionsToSend(ctx, { ...stock, quantity: line.picked_quantity }));
  const sent = {
    ...stock,
    movement_type: 'transfer_out',
    quantity: -line.picked_quantity,
    unit_cost,
    note,
  } as const;
  moveEntered(ctx, sent, { before_count }, (goods) => recordPortions(ctx, goods, portions));
  // The movement has lowered the level, so the reservation must go too, or the goods would be
  // missing from what is free twice.
  addReserved(ctx, stock, -line.picked_quantity);
  // Rounded for each line, so that the journal's sum is made of whole amounts of money.
  return roundMoney(line.picked_quantity * unit_cost);
}

type BookedAnew = Pick<Tables['sales'], 'id' | 'receipt_no'>;

/** What the sale has taken out of stock, and the one before it hadn't. */
const SOLD_BEYOND = `SELECT product_id, variant_id, -ROUND(SUM(iif(reference_id = ?1, quantity, -quantity)), 6) AS quantity
  FROM stock_movements WHERE reference_type = 'sale' AND movement_type = 'sale' AND reference_id IN (?1, ?2)
  GROUP BY product_id, variant_id HAVING SUM(iif(reference_id = ?1, -quantity, quantity)) > 0`;

/**
 * The lists of a sale that was booked anew, such as an order that a customer has changed, go on for the new one. What that
 * no longer sells goes back into its bin, and what it sells beyond the other one is still to be picked. Returns the numbers of the lists
 * that somebody has to look at once more.
 */
export function packInstead(ctx: ServiceContext, before: BookedAnew, sale: BookedAnew): string[] {
  const all = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT k.id FROM pick_lists k JOIN pick_list_items l ON l.pick_list_id = k.id
       WHERE l.sale_id = ? AND k.status <> 'cancelled' ORDER BY k.id`,
    )
    .all(before.id)
    .map(({ id }) => getPick(ctx, id));
  // Dispatched lists only have their lines passed on to the new sale, as their goods are gone. The
  // others may still change.
  const [sent, lists] = [true, false].map((isSent) =>
    all.filter(({ status }) => (status === 'dispatched') === isSent),
  ) as [PickList[], PickList[]];
  for (const list of sent) {
    for (const line of list.items.filter(({ sale_id }) => sale_id === before.id)) {
      // Asked anew for each line, since the lines before it may have used up part of what the new
      // sale sells. If 5 were sent and 3 are still to go, 3 pass to the new sale.
      const { everywhere } = leftToPick(ctx, sale.id, movementOf(list, line));
      const quantity = Math.min(line.picked_quantity, everywhere);
      // Wherever it lay, it has left the stock.
      if (quantity > 0) giveLineTo(ctx, line, { sale_id: sale.id, quantity, sold_elsewhere: 0 });
    }
    // The goods left with the earlier list, so the sale gets that list's time and not the present
    // one.
    if (isAllSent(ctx, sale.id)) updateRow(ctx, 'sales', sale.id, { sent_at: list.dispatched_at });
  }
  // Without a list that is still in the warehouse, nothing is added for what the new sale sells
  // beyond the old one.
  if (lists.length === 0) return [];
  nameReceipt(ctx, before.receipt_no, sale.receipt_no);
  // Holds the list objects themselves, so that a list that changes in several ways is named once.
  const changed = new Set<PickList>();
  for (const list of lists)
    for (const line of list.items) {
      if (line.sale_id !== before.id) continue;
      const stock = movementOf(list, line);
      let rest: Pick<PickLine, 'quantity' | 'picked_quantity'> = line;
      // Shares the line out among what the new sale sells, picked goods first. With 4 of 5 picked
      // and a part of 3, all 3 count as picked, and `out_of_count` can't go beyond them.
      for (const part of partsSold(ctx, sale.id, stock, line.quantity)) {
        const picked = Math.min(part.quantity, rest.picked_quantity);
        const out_of_count = Math.min(picked, line.out_of_count);
        // Only a move between the two kinds of sale changes what is reserved. For 3 picked goods,
        // going from sold here to sold elsewhere reserves 3, the other way releases 3, and staying
        // the same gives 0.
        addReserved(ctx, stock, picked * (part.sold_elsewhere - line.sold_elsewhere));
        rest = giveLineTo(ctx, { ...line, ...rest }, { ...part, out_of_count });
      }
      if (rest.quantity <= 0) continue;
      changed.add(list);
      // What the new sale doesn't want goes back before its line is deleted, as returnToBin needs
      // the line's bin and also updates its row.
      if (rest.picked_quantity > 0) returnToBin(ctx, list, { ...line, ...rest });
      ctx.db.prepare('DELETE FROM pick_list_items WHERE id = ?').run(line.id);
    }
  const [first] = lists;
  // If the new sale has 7 of a product and the old one had 5, a line for 2 is added. It goes on
  // the oldest list still in the warehouse, and insertLine gives it to the new sale.
  for (const item of ctx.db.prepare<ItemToPick>(SOLD_BEYOND).all(sale.id, before.id)) {
    changed.add(first!);
    insertLine(ctx, first!.id, first!.warehouse_id, item, [{ number: sale.receipt_no, sale_id: sale.id }]);
  }
  for (const { id } of changed) {
    // Read again, as the lines have changed since. The empty list must be asked about first,
    // because `every` is true for no lines at all. A packed list falls back to `picked` or
    // further, so that it has to be packed once more.
    const { items } = getPick(ctx, id);
    const isPicked = items.every((line) => line.picked_quantity >= line.quantity);
    const isBegun = items.some((line) => line.picked_quantity > 0);
    const status = items.length === 0 ? 'cancelled' : isPicked ? 'picked' : isBegun ? 'picking' : 'open';
    updateRow(ctx, 'pick_lists', id, { status, updated_at: now() }, false);
  }
  return [...changed].map(({ pick_no }) => pick_no);
}

/** A line keeps only the last bin that it was picked from, so all of it goes back there. */
function returnToBin(ctx: ServiceContext, list: PickList, line: PickLine): void {
  const stock = movementOf(list, line);
  const { bin_id: to_bin_id, picked_quantity: quantity } = line;
  const note = english('finance.memo.pick_cancelled', { number: list.pick_no });
  // Spread after the movement's own fields, so that `putaway` without an id replaces the reference
  // to the list.
  const putBack = {
    from_bin_id: null,
    to_bin_id,
    quantity,
    reference_type: 'putaway',
    reference_id: null,
    note,
  };
  if (to_bin_id) relocate(ctx, { ...stock, ...putBack });
  // Mirrors pickItem: only what was reserved there is released here.
  if (!isOffStock(line)) addReserved(ctx, stock, -quantity);
  // No count until now has what is sold, wherever it lay.
  const isGone = isOffStock(line) || (line.leaves_with && takenAt(ctx, list, line));
  // Goods that a sale or document has already taken off the stock stay out of the count although
  // they lie in the bin again. For 4 such goods this is 4; for goods that simply return to stock
  // it is 0.
  const out_of_count = isGone ? quantity : 0;
  updateRow(ctx, 'pick_list_items', line.id, { picked_quantity: 0, out_of_count }, false);
}
