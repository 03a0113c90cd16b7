/*
 * Checks how bins, pick lists, counts, transfers and sales share one stock without taking the same
 * goods off it twice. A test starts with 12 rice that lie in no bin, works through named service
 * calls, and then compares bins, level, reserved quantity and often the ledger. The usual path is
 * put away, save a list, pick its lines, mark it packed, then dispatched or cancelled. The
 * recurring question is which step takes the goods off: the sale, the count, the transfer or the
 * dispatch. Tests with synced computers open shops of their own, which exchange changes on settle.
 */
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { insertRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type StockKeeper, stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { type Line, type Till, tillOf } from '../../../testing/till.ts';
import type { CheckoutResult } from '../../sales/records.ts';
import { today } from '../../settings/clock.ts';
import { INVENTORY_AT_COST } from '../stockValue.ts';
import type { PickList } from './records.ts';

/**
 * These are set anew before each test, and the helpers read them when they are called. So the
 * helpers work only inside a test: the tables given to test.each are built earlier, while shop is
 * still undefined.
 */
let shop: Shop;
let keeper: StockKeeper;
let rice: number;
let a: number;
let b: number;
/**
 * Gives back the id of the new bin. The default warehouse is read at the moment of the call, so a
 * shop must be open by then. Writing the row directly allows a bin that is out of use from the
 * start.
 */
const addBin = (code: string, warehouse_id = shop.warehouseId, is_active = true) =>
  insertRow(shop.ctx(), 'warehouse_bins', { warehouse_id, code, is_active }, false);

// Rice starts with a level of 12 and lies in neither bin, so all 12 count as waiting. The ledger
// checks further down rely on a cost of 100 a piece.
beforeEach(() => {
  shop = openShop({ type: 'warehouse', modules: ['serials', 'layby'] });
  keeper = stockKeeperOf(shop);
  rice = keeper.addProduct('Rice', 12, { reorder_level: 3 });
  [a, b] = [addBin('A'), addBin('B')];
});
// Looks at whatever state a test leaves behind, so stock and books have to agree at the end even
// where a test is about a refusal. Shops from openSyncedShops are not covered here; the tests that
// open them also close them.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Without from_bin_id the goods come from what is waiting, that is, the level less what the bins
 * show. With it they move from one bin to another. The level stays as it is either way.
 */
const putAway = (quantity: number, to_bin_id: number, from_bin_id?: number) =>
  shop.call('warehouse.putaway', { product_id: rice, quantity, to_bin_id, from_bin_id });
/**
 * A list without a reference belongs to no sale, so its goods have to come out of the free stock,
 * and they leave the level on dispatch.
 */
const newList = (quantity: number) =>
  shop.call('warehouse.savePick', { items: [{ product_id: rice, quantity }] });
/**
 * Picks for the first line of the list only. Where a list may be split into several lines, as when
 * it names two sales, the tests loop over list.items instead. Without bin_id the fullest bin is
 * used.
 */
const pick = (list: PickList, quantity: number, bin_id?: number) =>
  shop.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity, bin_id });
/**
 * The call rejects when the step does not fit the status: an open list cannot be marked packed,
 * and a dispatched one cannot be dispatched again.
 */
const mark = ({ id }: PickList, status: 'packed' | 'dispatched' | 'cancelled') =>
  shop.call('warehouse.setPickStatus', { id, status });

/** As the count sheet does, which says when a line was typed. */
async function count(
  counted_quantity: number,
  at = shop,
  product = rice,
  beforeApplying?: () => Promise<unknown>,
) {
  // Limits the count to one product, so items has a single line and items[0] is the one to fill
  // in.
  const shelf = { warehouse_id: at.warehouseId, product_ids: [product] };
  const { id, items } = await at.call('inventory.startCount', { kind: 'cycle', ...shelf });
  // The two pauses keep the start, the typing and the applying of the count at different moments;
  // within one millisecond it would be undecided what came before what. An age of 0 says that the
  // figure was typed just now.
  await setTimeout(5);
  await at.call('inventory.saveCountItems', {
    count_id: id,
    items: [{ id: items[0]!.id, counted_quantity, age: 0 }],
  });
  await setTimeout(5);
  // Lets a test move goods after the figure was typed but before it is applied, the gap in which a
  // shelf can change under a count.
  await beforeApplying?.();
  await at.call('inventory.completeCount', { id });
}

/** All 12 lie in bin A, and a cart with 3 of them is parked. */
async function parkRice() {
  // Parking takes nothing out of the bin or off the level. Callers get the line itself back, so
  // the sale that they ring up later has the same 3 pieces as the cart.
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3);
  const held = await shop.call('sales.hold', { lines: [line], total: 3000 });
  const items = [{ product_id: rice, quantity: 3 }];
  return { till, line, held, items };
}

/**
 * Puts bins, waiting and reserved into one object for toEqual. A bin that holds nothing is left
 * out, so an expected value without B also says that B is empty. Bins and waiting add up to the
 * level: A 4, B 3 and waiting 5 make 12. Waiting falls below zero when goods were sold off the
 * level but still show in a bin.
 */
async function whereabouts() {
  const [row] = (await shop.call('warehouse.binStock', {})).rows;
  // Takes the first row without asking for a product or a warehouse, so the figure has a meaning
  // only where that row is the one for rice in the shop.
  const { reserved } = shop.db.prepare<{ reserved: number }>('SELECT reserved FROM inventory_levels').get()!;
  const bins = Object.fromEntries(row!.bins.map((bin) => [bin.code, bin.quantity]));
  return { ...bins, waiting: row!.unassigned_quantity, reserved };
}

// The count of 9 has already brought the level from 12 down to 9, since the parcel was gone. A
// plain dispatch would take its 3 pieces off again and leave 6. A at 9 with nothing waiting shows
// that the level stayed at 9.
test('a parcel that had left before its shelf was counted is gone once, though its dispatch is entered later', async () => {
  await putAway(12, a);
  const list = await newList(3);
  await pick(list, 3, a);
  await mark(list, 'packed');
  await count(9);
  // With 'ask' the call refuses if a count came in between, so that somebody can say whether the
  // parcel had left before it; true is that answer.
  const send = (before_count: boolean | 'ask') =>
    shop.call('warehouse.setPickStatus', { id: list.id, status: 'dispatched', before_count });
  // found is what the count changed: 9 counted less 12 expected gives -3. The refusal leaves the
  // list packed, so the next call can still dispatch it.
  await expect(send('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -3 } });
  await send(true);
  expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });
  // Stock at cost less the journal balance posted as 1200 has to be exactly 0. A dispatch that
  // took the 3 pieces off one side and not the other would show here, even with the bins right.
  const { value } = shop.db
    .prepare<{ value: number }>(
      `SELECT ${INVENTORY_AT_COST} - (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS value`,
    )
    .get()!;
  expect(value).toBe(0);
});

// With 9 of 12 in A, 3 are waiting and 5 are too many. Once those 3 are in B, 4 cannot leave it.
// Moving 2.5 from A to B gives 9 - 2.5 = 6.5 and 3 + 2.5 = 5.5, still 12 together, so fractions
// have to be kept too.
test('putting away changes the bins, but neither the level nor the low-stock notices', async () => {
  await putAway(9, a);
  await expect(putAway(5, b)).rejects.toThrow('Only 3 are waiting');
  await putAway(3, b);
  await expect(putAway(4, a, b)).rejects.toThrow('Bin B holds only 3');
  await putAway(2.5, b, a);
  expect(await whereabouts()).toEqual({ A: 6.5, B: 5.5, waiting: 0, reserved: 0 });
  expect(keeper.level(rice)).toBe(12);
  expect((await shop.call('warehouse.binStock', { unassignedOnly: true })).rows).toEqual([]);
  // The reorder level is 3. Taking goods out of the waiting ones must not look like stock running
  // low while the level stays at 12.
  expect(shop.db.prepare(`SELECT title FROM notifications WHERE kind = 'low_stock'`).all()).toEqual([]);
});

// The sale lowers the level to 2 but leaves bin A at 12, so waiting is -10 until somebody tells
// the program what left the shelf.
test('what was sold off the shelf is taken out of its bin, which makes room for what arrives', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  await till.sell(
    [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 10)],
    [till.pay('cash', 10_000)],
  );
  // A to_bin_id of null takes goods out of a bin without naming another. The 10 leave A and bring
  // waiting from -10 to 0. Without this step the 5 that arrive would bring it only to -5, and they
  // could not be put into B.
  const move = { product_id: rice, quantity: 10, from_bin_id: a, to_bin_id: null };
  expect(await shop.call('warehouse.putaway', move)).toEqual({ moved: 10, to_bin: null });
  keeper.move(rice, 5);
  await putAway(5, b);
  expect(await whereabouts()).toEqual({ A: 2, B: 5, waiting: 0, reserved: 0 });
});

test('the stock history says what moved between bins, and counts only what left', async () => {
  await putAway(12, a);
  const list = await newList(5);
  await pick(list, 5);
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  const day = today(shop.ctx());
  const history = await shop.call('inventory.stockHistory', { productId: rice, from: day, to: day });
  // The four rows of the two moves cancel out, so they count neither as in nor as out: 12 came in,
  // 5 left, and 12 - 5 = 7 remain.
  expect(history).toMatchObject({ total_in: 12, total_out: 5, closing: 7 });
  // Newest first. A move writes two rows, one for the bin and one for the waiting goods, so
  // putting away and picking give four rows between the dispatch at the top and the opening stock
  // at the bottom, which has no wording.
  expect(history.rows.map(({ wording }) => wording)).toEqual([
    'Dispatched from the warehouse',
    'Moved within the warehouse',
    'Taken from bin A',
    'Put into bin A',
    'Moved within the warehouse',
    undefined,
  ]);
  const { rows } = await shop.call('inventory.movements', { productId: rice });
  expect(rows.map(({ moved_within }) => moved_within)).toEqual([0, 1, 1, 1, 1, 0]);
  const params = { from: day, to: day };
  const report = await shop.call('reports.run', { key: 'warehouse_movements', params });
  // The report leaves out moves within the warehouse altogether, so the dispatch of 5 is its one
  // row.
  expect(report.rows).toMatchObject([{ movement_type: 'transfer_out', moved: 5 }]);
});

// The table holds functions, as shop and keeper are not set yet when it is built. The test calls
// them once beforeEach has run.
test.each([
  ['different warehouse', () => addBin('C', keeper.addWarehouse('Cellar'))],
  ['no longer in use', () => addBin('C', shop.warehouseId, false)],
  ['not found', () => 999],
])('a bin is refused: %s', async (refusal, bin) => {
  const id = bin();
  // Putting away and picking each take a bin id from the caller, so both have to refuse it. For
  // the pick, the list of 1 is saved first, which works although no bin holds any rice.
  await expect(putAway(1, id)).rejects.toThrow(refusal);
  await expect(pick(await newList(1), 1, id)).rejects.toThrow(refusal);
});

test('a list is picked from the fullest bin, packed, and dispatched once', async () => {
  await putAway(4, a);
  await putAway(8, b);
  const list = await newList(5);
  // B holds 8 and A holds 4, so B comes first, and a pick that names no bin goes there.
  expect(list.items[0]!.bins.map((bin) => bin.quantity)).toEqual([8, 4]);
  await expect(mark(list, 'packed')).rejects.toThrow('open cannot be marked packed');
  expect(await pick(list, 2)).toMatchObject({ status: 'picking', items: [{ bin_code: 'B' }] });
  await expect(pick(list, 4)).rejects.toThrow('Only 3 are left');
  // By now 2 pieces are out of their bin. Saving over the list could change the very line that
  // they were picked for.
  await expect(shop.call('warehouse.savePick', list)).rejects.toThrow('nobody has started');
  expect((await pick(list, 3)).status).toBe('picked');
  // The 5 picked have left B, 8 - 5 = 3, but not the warehouse: they wait and are reserved until
  // the dispatch, so the level is still 4 + 3 + 5 = 12.
  expect(await whereabouts()).toEqual({ A: 4, B: 3, waiting: 5, reserved: 5 });
  await mark(list, 'packed');
  // A count needs them as well, until they are sent.
  const counted = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [rice] });
  // kept is the part of the expected 12 that is packed and not in a bin. Whoever counts has to
  // include those 5; left out, they would go off the level with the count and once more with the
  // dispatch.
  expect(counted.items).toMatchObject([{ expected_quantity: 12, kept: 5 }]);
  await mark(list, 'dispatched');
  await expect(mark(list, 'dispatched')).rejects.toThrow('cannot be marked');
  expect(await whereabouts()).toEqual({ A: 4, B: 3, waiting: 0, reserved: 0 });
});

test('what is reserved or was sold is not free to pick, whatever the bin shows', async () => {
  await putAway(12, a);
  const list = await newList(8);
  await pick(list, 4);
  keeper.move(rice, -6);
  // The level is 12 - 6 = 6, and 4 of these are reserved by this very list, which leaves 2 free.
  // Bin A still shows 8, so going by the bin alone would have allowed the 4.
  await expect(pick(list, 4)).rejects.toThrow('Only 2 are free');
});

test('cancelling puts everything back into the last bin picked from', async () => {
  await putAway(6, a);
  await putAway(6, b);
  const list = await newList(4);
  await pick(list, 2, a);
  await pick(list, 2, b);
  expect(await mark(list, 'cancelled')).toMatchObject({ items: [{ picked_quantity: 0 }] });
  // Picking 2 from each brought both bins to 4. The goods are not shared out by where they came
  // from: all 4 go into B, which was used last.
  expect(await whereabouts()).toEqual({ A: 4, B: 8, waiting: 0, reserved: 0 });
});

test('a list can be cancelled although its goods were sold at the till meanwhile', async () => {
  await putAway(12, a);
  const list = await newList(10);
  await pick(list, 10);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // Of the 12, 10 are reserved, yet the sale of 5 goes through and brings the level down to 7.
  await till.sell([till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 5)], [till.pay('cash', 5000)]);
  await mark(list, 'cancelled');
  // All 10 go back into A, which then shows 12 against a level of 7, so waiting is 7 - 12 = -5.
  // The bin has to be allowed to show more than the level here, or the list could not be closed.
  expect(await whereabouts()).toEqual({ A: 12, waiting: -5, reserved: 0 });
});

test('what was sold leaves the stock once, also when it is packed with a pick list', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = { id: rice, name: 'Rice', selling_price: 1000 };
  const sell = async (quantity: number) =>
    (await till.sell([till.line(goods, quantity)], [till.pay('cash', 1000 * quantity)])).sale;
  // Picks line by line with the line's own quantity, as a list for a sale may come back split into
  // several lines.
  const packed = async (reference: string, quantity: number) => {
    const items = [{ product_id: rice, quantity }];
    const list = await shop.call('warehouse.savePick', { reference, items });
    for (const item of list.items)
      await shop.call('warehouse.pickItem', { item_id: item.id, quantity: item.quantity });
    await mark(list, 'packed');
    return list;
  };
  const first = await sell(2);
  // Taken after the sale, which has booked the goods out already. Anything that the dispatch
  // booked on top would show in the comparison below.
  const ledger = till.ledger();
  await mark(await packed(first.receipt_no, 2), 'dispatched');
  // The sale brought the level to 10 and picking brought A from 12 to 10, so the dispatch had
  // nothing left to take.
  expect(await whereabouts()).toEqual({ A: 10, waiting: 0, reserved: 0 });
  expect(till.ledger()).toEqual(ledger);

  // One more than was sold, such as a piece that replaces a broken one.
  await mark(await packed(first.receipt_no, 1), 'dispatched');
  expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });

  // The last pieces, which the customer no longer wants once they are packed.
  const last = await sell(9);
  // By the level nothing is free any more, while the 9 pieces still lie in A. Picking has to go by
  // what this sale took, or sold goods could never be packed once they are the last.
  const list = await packed(last.receipt_no, 9);
  expect(keeper.level(rice)).toBe(0);
  await till.voidSale(last.id);
  // The void has put the 9 back on the level, so no sale stands behind this parcel any more. The
  // list can still be cancelled, which returns the goods to A.
  await expect(mark(list, 'dispatched')).rejects.toThrow('no longer sold');
  await mark(list, 'cancelled');
  expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });
});

test('a parked cart that is packed before it is rung up leaves the stock once', async () => {
  const { till, line, held, items } = await parkRice();
  // In lower case and with words after it, as somebody might type it: the cart's number still has
  // to be found in the text.
  const reference = `${held.reference.toLowerCase()} for Ada`;
  const list = await shop.call('warehouse.savePick', { reference, items });
  await pick(list, 3);
  await mark(list, 'packed');
  // held_sale_id ties the sale to the cart that the list names. This sale takes the 3 off the
  // level, 12 - 3 = 9, so the dispatch after it must not.
  const { sale } = await till.sell([line], [till.pay('cash', 3000)], { held_sale_id: held.id });
  // The dispatch adds the receipt number to the reference, so that the list shows which sale it
  // belongs to.
  expect((await mark(list, 'dispatched')).reference).toBe(`${reference}, ${sale.receipt_no}`);
  expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });
});

test('a pick list knows the sale of a parked cart by its number, and by no name that later lists may bear', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const lines = [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3)];
  const items = [{ product_id: rice, quantity: 3 }];
  const sendAfterSale = async (typed?: string) => {
    const held = await shop.call('sales.hold', { lines, total: 3000, reference: typed });
    const again = { lines, total: 3000, reference: held.reference, held_sale_id: held.id };
    // The cart is parked a second time here. The sale and the list go by the id and the reference
    // that this call gives back, not by those of the first time.
    const { id: held_sale_id, reference } = await shop.call('sales.hold', again);
    await till.sell(lines, [till.pay('cash', 3000)], { held_sale_id });
    const list = await shop.call('warehouse.savePick', { reference, items });
    await pick(list, 3);
    await mark(list, 'packed');
    await mark(list, 'dispatched');
  };
  // No name is typed, so the cart has the number that the program gave it. The list finds the sale
  // by it, and the level goes from 12 to 9 once.
  await sendAfterSale();
  expect([keeper.level(rice), await shop.call('sales.heldList')]).toEqual([9, []]);
  // With a typed name the list is not tied to the sale, as a later parcel may bear the same name.
  // So the sale and the dispatch each take 3: 9 - 3 - 3 = 3.
  await sendAfterSale('Ada');
  expect(keeper.level(rice)).toBe(3);
});

test('a cart that is parked under a customer’s name knows what was sent for it from what they got before', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // The name holds signs, spaces and digits, and the goods sent under it still have to be matched
  // with the cart.
  const reference = 'QR Ada & Bo · +234 80';
  const send = async (quantity: number) => {
    const items = [{ product_id: rice, quantity }];
    const list = await shop.call('warehouse.savePick', { reference, items });
    await pick(list, quantity);
    await mark(list, 'packed');
    await mark(list, 'dispatched');
  };
  // Goes out before there is a cart, so it takes 2 off the level for good: 12 - 2 = 10.
  await send(2);
  const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3);
  const cart = { lines: [line], total: 3000, reference };
  // The statement below gives the cart the same time as the first dispatch, and such a tie has to
  // count as sent before. Its subquery yields one row because just one pick list exists so far, so
  // it has to run before the next send.
  const first = await shop.call('sales.hold', cart);
  // Parked in the very moment in which the earlier goods left.
  shop.db.exec('UPDATE held_sales SET created_at = (SELECT dispatched_at FROM pick_lists)');
  // This parcel leaves after the cart was parked, so it counts towards it. The level is now 9, and
  // the sale of 3 has 2 more to take.
  await send(1);
  const { id: held_sale_id } = await shop.call('sales.hold', { ...cart, held_sale_id: first.id });
  await till.sell([line], [till.pay('cash', 3000)], { held_sale_id });
  // The first 2 and the 3 sold leave 7. Counting the first parcel towards the cart as well would
  // leave 9, and leaving out the second one would give 6.
  expect([keeper.level(rice), await shop.call('sales.heldList')]).toEqual([12 - 2 - 3, []]);
});

test.each(['parked cart', 'lay-by', 'quote', 'pre-order'])(
  'the last pieces, sent for a %s before it is rung up, leave the stock once',
  async (kind) => {
    shop.db.prepare('UPDATE products SET track_batches = 1 WHERE id = ?').run(rice);
    await putAway(12, a);
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer();
    // Sells 11 of the 12, so that the last piece can go along unsold. After the dispatch the level
    // is 0, and the sale must still go through.
    const lines = [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 11)];
    const cart = { lines, total: 11_000, customer_id };
    // Only the entry for this kind is called, so a run sets up one order. It gives the number to
    // write on the list, and a ring function that is kept until the goods have left.
    const { reference, ring } = await {
      'parked cart': async () => {
        const { id, reference } = await shop.call('sales.hold', cart);
        return { reference, ring: () => till.sell(lines, [till.pay('cash', 11_000)], { held_sale_id: id }) };
      },
      'lay-by': async () => {
        // The deposit of 500 is paid at once, so 11,000 - 500 = 10,500 is left to pay when the
        // lay-by is rung up.
        const deposit = { deposit: 500, payment_method_id: till.methodId('cash') };
        const { id, reference } = await shop.call('layby.create', { ...cart, ...deposit });
        return { reference, ring: () => till.sell(lines, [till.pay('cash', 10_500)], { held_sale_id: id }) };
      },
      quote: async () => {
        const goods = [{ product_id: rice, quantity: 11, unit_price: 1000 }];
        const { invoice } = await shop.call('invoices.save', { customer_id, lines: goods });
        const fields = { customer_id, invoice_id: invoice.id };
        const ring = () => till.sell(lines, [till.pay('cash', 11_000)], fields);
        return { reference: invoice.invoice_no, ring };
      },
      'pre-order': async () => {
        // The shop was opened as a warehouse, so its trade settings are widened before a pre-order
        // is created.
        const trade = { extra_business_types: ['manufacturer' as const], modules: { production: true } };
        await shop.call('settings.update', trade);
        const order = { customer_id, product_id: rice, quantity: 11, unit_price: 1000 };
        const { id, preorder_no } = await shop.call('rtw.createPreorder', order);
        await shop.call('rtw.preorders', {});
        const ring = async () => {
          // The bill is drawn up when the order is rung up and not when it is made, so the lines
          // and the amount due are those of that moment, after the dispatch.
          const bill = await shop.call('tradeWork.bill', { kind: 'preorder', id, part: 'balance' });
          return till.sell(bill.lines as Line[], [till.pay('cash', bill.due)]);
        };
        return { reference: preorder_no, ring };
      },
    }[kind]!();
    // The twelfth is a gift.
    const items = [{ product_id: rice, quantity: 12 }];
    const list = await shop.call('warehouse.savePick', { reference: `Ada ${reference}`, items });
    await pick(list, 12);
    await mark(list, 'packed');
    await mark(list, 'dispatched');
    // What the dispatch booked under 5000 for all 12 pieces. The sale must not add to it.
    const { 5000: cost } = till.ledger();

    const sold = await ring();
    const { reserved } = shop.db
      .prepare<{ reserved: number }>('SELECT reserved FROM inventory_levels')
      .get()!;
    // If the sale did not know what had been sent for it, the level would fall to -11 and the cost
    // would be booked a second time.
    expect([keeper.level(rice), reserved, till.ledger()[5000]]).toEqual([0, 0, cost]);
    const sent = await shop.call('warehouse.getPick', { id: list.id });
    // The line of 12 was split in two: 1 piece that went as a gift and 11 that belong to the sale.
    // The void below concerns the 11.
    expect(sent).toMatchObject({ status: 'dispatched', items: [{ quantity: 1 }, { quantity: 11 }] });
    await till.voidSale(sold.sale.id);
    // Voiding brings back the 11 that were sold but not the gift, whose cost of 100 stays booked.
    expect([keeper.level(rice), till.ledger()[5000]]).toEqual([11, 100]);
    const day = today(shop.ctx());
    const history = await shop.call('inventory.stockHistory', { productId: rice, from: day, to: day });
    expect(history.closing).toBe(11);
  },
);

test('another computer rings up a quote whose last pieces were sent for it, and no more', async () => {
  const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse', modules: ['serials'] });
  const tills = shops.map(tillOf);
  for (const till of tills) await till.openShifts(['owner']);
  const here = shops[0]!;
  const tea = await tills[0]!.product({ name: 'Tea', opening_stock: 5, track_serials: true });
  const serials = ['T1', 'T2', 'T3', 'T4', 'T5'];
  await here.call('serials.register', { product_id: tea.id, serials });
  const bin = insertRow(here.ctx(), 'warehouse_bins', { warehouse_id: here.warehouseId, code: 'A' }, false);
  await here.call('warehouse.putaway', { product_id: tea.id, quantity: 5, to_bin_id: bin });
  const customer_id = await tills[0]!.customer();
  // Makes two quotes for the same tea: one whose pieces are sent, and one that must not be served
  // from them.
  const quoteOf = async (quantity: number) => {
    const lines = [{ product_id: tea.id, quantity, unit_price: 1000 }];
    return (await here.call('invoices.save', { customer_id, lines })).invoice.invoice_no;
  };
  const [sent, other] = [await quoteOf(5), await quoteOf(1)];
  const items = [{ product_id: tea.id, quantity: 5 }];
  const { id, ...list } = await here.call('warehouse.savePick', { reference: `Ada ${sent}`, items });
  await here.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 5 });
  await here.call('warehouse.setPickStatus', { id, status: 'packed' });
  const numbers = [{ item_id: list.items[0]!.id, serials }];
  await here.call('warehouse.setPickStatus', { id, status: 'dispatched', lines: numbers });
  // From here on the other computer knows of the dispatch, and by its level too there is no tea
  // left.
  await settle();

  const ring = async (invoice_no: string, quantity: number) => {
    const till = tills[1]!;
    // Ids are looked up by number or name in the database of the computer that sells, as a row
    // need not have the same id on both.
    const invoice_id = till.value(`SELECT id FROM invoices WHERE invoice_no = '${invoice_no}'`);
    const customer = till.value(`SELECT customer_id FROM invoices WHERE id = ${invoice_id}`);
    const goods = {
      id: till.value(`SELECT id FROM products WHERE name = 'Tea'`),
      name: 'Tea',
      selling_price: 1000,
    };
    const fields = { customer_id: customer, invoice_id };
    // sent_for asks for the pieces that have already left for this quote. By the stock alone
    // nothing could be offered, as all five are gone.
    const asked = { product_id: goods.id, for_sale: true, sent_for: [invoice_no] };
    const offered = (await shops[1]!.call('serials.available', asked)).map(({ serial }) => serial);
    const line = till.line(goods, quantity, { serials: offered });
    return till.sell([line], [till.pay('cash', 1000 * quantity)], fields);
  };
  const known = shops[1]!.db.prepare(
    'SELECT DISTINCT sent_for FROM stock_movements WHERE sent_for IS NOT NULL',
  );
  // The link reaches this computer with the stock movements, and the number of the one quote that
  // was sent is the only value among them.
  expect(known.all()).toEqual([{ sent_for: sent }]);
  // For the second quote the level of 0 counts as it stands; the 5 pieces that left for the first
  // one do not help it.
  await expect(ring(other, 1)).rejects.toThrow('Not enough stock');
  await ring(sent, 5);
  await settle();
  // The figures are read before the shops close and compared afterwards, so a wrong one cannot
  // leave them open. A ledger without an entry for 1200 counts as 0.
  const stock = shops.map(({ db }, place) => {
    assertConsistent(db);
    const id = tills[place]!.value(`SELECT id FROM products WHERE name = 'Tea'`);
    return [tills[place]!.stock({ id }), tills[place]!.ledger()[1200] ?? 0];
  });
  await expect(ring(other, 1)).rejects.toThrow('Not enough stock');
  await close();
  expect(stock).toEqual([
    [0, 0],
    [0, 0],
  ]);
});

test.each(['before', 'after'])(
  'a cart that another computer sends by its number leaves the stock once, when it is rung up %s that',
  async (when) => {
    const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
    const tills = shops.map(tillOf);
    for (const till of tills) await till.openShifts(['owner']);
    const tea = await tills[0]!.product({ name: 'Tea', opening_stock: 5 });
    await settle();
    // The same product on both computers, each time with the id that it has in that database.
    const teas = tills.map((till) => ({
      ...tea,
      id: till.value<number>(`SELECT id FROM products WHERE name = 'Tea'`),
    }));
    const product_id = teas[1]!.id;
    const bin = { warehouse_id: shops[1]!.warehouseId, code: 'A', is_active: true };
    const to_bin_id = insertRow(shops[1]!.ctx(), 'warehouse_bins', bin, false);
    await shops[1]!.call('warehouse.putaway', { product_id, quantity: 5, to_bin_id });
    // Computer 0 sells 4 and computer 1 sells 1, which together use up the 5 in stock.
    const lineOf = (place: number) => tills[place]!.line(teas[place]!, place === 0 ? 4 : 1);
    const park = (place: number) => shops[place]!.call('sales.hold', { lines: [lineOf(place)], total: 1000 });
    const ring = (place: number, held_sale_id: number) =>
      tills[place]!.sell([lineOf(place)], [tills[place]!.pay('cash', 4000)], { held_sale_id });
    // Computer 1 has a parked cart of its own, which is rung up at once. The list below has to be
    // counted towards the cart of the other computer and not towards this one.
    const [cart, other] = [await park(0), await park(1)];
    await ring(1, other.id);
    // Either the sale is known before the list is made, or it is rung up once the dispatch has
    // been synced. In both cases 5 - 1 - 4 = 0; taking the 4 twice would give -4.
    if (when === 'before') await ring(0, cart.id);
    await settle();

    const here = shops[1]!;
    const items = [{ product_id, quantity: 4 }];
    const list = await here.call('warehouse.savePick', { reference: cart.reference, items });
    await here.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 4 });
    await here.call('warehouse.setPickStatus', { id: list.id, status: 'packed' });
    await here.call('warehouse.setPickStatus', { id: list.id, status: 'dispatched' });
    await settle();
    if (when === 'after') await ring(0, cart.id);
    await settle();
    const left = tills.map((till, place) => till.stock(teas[place]!));
    await close();
    expect(left).toEqual([0, 0]);
  },
);

test('the numbered pieces that were sent for a cart are those that it sells', async () => {
  const phone = keeper.addProduct('Phone', 4, { track_serials: true });
  await shop.call('serials.register', { product_id: phone, serials: ['A1', 'A2', 'A3', 'A4'] });
  await shop.call('warehouse.putaway', { product_id: phone, quantity: 4, to_bin_id: a });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = { id: phone, name: 'Phone', selling_price: 1000 };
  // The cart names A1 and A2, while A2, A3 and A4 are sent below: one that fits, one in place of
  // A1, and one too many.
  const lines = [
    { ...till.line(goods), serials: ['A1'], note: 'For Ada' },
    { ...till.line(goods), serials: ['A2'] },
  ];
  const held = await shop.call('sales.hold', { lines, total: 2000 });
  const items = [{ product_id: phone, quantity: 3 }];
  const list = await shop.call('warehouse.savePick', { reference: held.reference, items });
  await pick(list, 3);
  await mark(list, 'packed');
  const sent = [{ item_id: list.items[0]!.id, serials: ['A2', 'A3', 'A4'] }];
  await shop.call('warehouse.setPickStatus', { id: list.id, status: 'dispatched', lines: sent });
  const offered = async (sent_for: string[]) => {
    const units = await shop.call('serials.available', { product_id: phone, for_sale: true, sent_for });
    return units.map(({ serial }) => serial);
  };
  // The pieces that were sent for the cart come first, then A1, which is still on the shelf.
  expect(await offered([held.reference])).toEqual(['A2', 'A3', 'A4', 'A1']);

  const { sale } = await till.sell(lines, [till.pay('cash', 2000)], { held_sale_id: held.id });
  const { serials } = await shop.call('sales.get', { id: sale.id });
  // The sale takes two of the pieces that were sent. A1 is named on its line but never left, so A3
  // stands in for it.
  expect(serials.map(({ serial }) => serial)).toEqual(['A2', 'A3']);
  // The dispatch took 3 of the 4 and the sale takes no more. A1 is still there to sell, and A4,
  // which was sent but not bought, counts as written off.
  expect([keeper.level(phone), await offered([])]).toEqual([1, ['A1']]);
  expect(await shop.call('serials.lookup', { serial: 'A4' })).toMatchObject([{ status: 'written_off' }]);
});

test('the batches that were sent for a cart are those that it sells, though they have expired since', async () => {
  const milk = keeper.addProduct('Milk', 0, { track_batches: true, track_expiry: true });
  const day = today(shop.ctx());
  const batch = { product_id: milk, quantity: 3, cost_price: 100 };
  // The batch expires today, so it can still go out now. Its date is moved into the past further
  // down, once the goods have left.
  const saved = await shop.call('products.saveBatch', { ...batch, batch_no: 'OLD', expiry_date: day });
  await shop.call('warehouse.putaway', { product_id: milk, quantity: 3, to_bin_id: a });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const lines = [till.line({ id: milk, name: 'Milk', selling_price: 1000 }, 3)];
  const held = await shop.call('sales.hold', { lines, total: 3000 });
  const items = [{ product_id: milk, quantity: 3 }];
  const list = await shop.call('warehouse.savePick', { reference: held.reference, items });
  await pick(list, 3);
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  // Gives the sale a batch that it could take by mistake: 3 fresh pieces, just as many as it
  // needs.
  await shop.call('products.saveBatch', { ...batch, batch_no: 'NEW', expiry_date: '2099-01-01' });
  const old = saved.rows.find(({ batch_no }) => batch_no === 'OLD')!;
  shop.db.prepare(`UPDATE product_batches SET expiry_date = '2020-01-01' WHERE id = ?`).run(old.id);

  const { sale } = await till.sell(lines, [till.pay('cash', 3000)], { held_sale_id: held.id });
  const sold = shop.db.prepare(
    `SELECT batch_id, quantity FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ?`,
  );
  // One movement of -3 from the old batch: the sale takes over what was sent although the date has
  // passed since, and leaves NEW at 3.
  expect(sold.all(sale.id)).toEqual([{ batch_id: old.id, quantity: -3 }]);
  const { rows } = await shop.call('products.batches', { productId: milk });
  expect(rows).toMatchObject([{ batch_no: 'NEW', quantity: 3 }]);
});

// After the title come the quantities sold, the figures found one after the other, and the level
// at the end. Selling 3 brings 12 to 9; a last count of 12 shows that they still lie there, so
// picking takes them off: 12 - 3 = 9. With 11 found and three single pieces picked, 8 are left. A
// last figure of 9 ends at 6 when it was reached by way of 10, but stays 9 when it fell from 12 at
// once by the 3 sold.
test.each([
  ['all of them', [3], [11, 12], 9],
  ['all but those that were lost since', [3], [12, 10, 9], 6],
  ['all but one, of several sales', [1, 1, 1], [11], 8],
  ['none, as somebody counted again without them', [3], [12, 9], 9],
  ['all of them, where the stock was set by hand', [3], [11, 12], 9, true],
  ['none, as somebody set it by hand again without them', [3], [12, 9], 9, true],
])(
  'sold goods that a count found on the shelf leave the stock when they are picked: %s',
  async (_, quantities, found, left, byHand = false) => {
    // set_to makes the quantity the new level and not a change to it, so a correction by hand says
    // the same as a count does.
    const setByHand = (quantity: number) =>
      shop.call('inventory.adjust', { product_id: rice, quantity, set_to: true, reason: 'adjustment' });
    await putAway(12, a);
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const receipts: string[] = [];
    for (const quantity of quantities) {
      const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, quantity);
      receipts.push((await till.sell([line], [till.pay('cash', 1000 * quantity)])).sale.receipt_no);
    }
    // Read after the sales and before the counts, so the difference below shows what counting and
    // picking did together.
    const { 1200: before } = till.ledger();
    for (const quantity of found) await (byHand ? setByHand : count)(quantity);
    for (const [place, quantity] of quantities.entries()) {
      // Saved twice: the first list is picked and cancelled, the second picked for good. The goods
      // may leave the level once for the two of them, so cancelling has to undo what the first
      // pick did.
      const wanted = { reference: receipts[place], items: [{ product_id: rice, quantity }] };
      const list = await shop.call('warehouse.savePick', wanted);
      await pick(list, quantity);
      // Back in their bin, they are picked once more.
      await mark(list, 'cancelled');
      await pick(await shop.call('warehouse.savePick', wanted), quantity);
    }
    // Bin A has given 3 pieces for good and stands at 9 in each case, while the level is left.
    // Waiting is the gap between them: 6 - 9 = -3 where 3 were lost.
    expect(await whereabouts()).toEqual({ A: 9, waiting: left - 9, reserved: 0 });
    // At a cost of 100 a piece, a level of 6 has to show as 300 less in the ledger, and a level of
    // 9 as no change at all.
    expect(till.ledger()[1200]! - before!).toBe((left - 9) * 100);
  },
);

test.each([
  ['with them', 12],
  ['without them', 9],
])(
  'sold goods that are picked before a count is applied leave the stock once, counted %s',
  async (_, counted) => {
    await putAway(12, a);
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3);
    const { sale } = await till.sell([line], [till.pay('cash', 3000)]);
    const { 1200: before } = till.ledger();
    const wanted = { reference: sale.receipt_no, items: [{ product_id: rice, quantity: 3 }] };
    // The figure is typed, then the 3 are picked, then the count is applied. Counted with them, 12
    // has to end at 9, as they left the shelf after the typing. Counted without them, 9 is right
    // as it stands, and taking the 3 off there as well would give 6.
    await count(counted, shop, rice, async () => pick(await shop.call('warehouse.savePick', wanted), 3));
    expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });
    expect(till.ledger()[1200]).toBe(before);
  },
);

test('sold goods that a count found leave the stock when they are picked, also for a list from before the sale', async () => {
  const { till, line, held, items } = await parkRice();
  // Names the cart, as there is no receipt yet. The sale takes the level to 9 and the count puts
  // it back to 12. Picking then has to find out by way of the cart that these 3 are the sold ones,
  // and takes them off: 9 again.
  const list = await shop.call('warehouse.savePick', { reference: held.reference, items });
  await till.sell([line], [till.pay('cash', 3000)], { held_sale_id: held.id });
  await count(12);
  await pick(list, 3);
  expect(await whereabouts()).toEqual({ A: 9, waiting: 0, reserved: 0 });
});

// seller is the computer that rings up the 3 pieces, and isKnown says whether both know of the
// sale before the count. Counting 11 with the sold ones leaves 11 - 3 = 8. Counting 12 where the
// sale is still unknown leaves 12 - 3 = 9. Counting 9 without them is final.
test.each([
  ['with what was sold there', 0, true, 11, 8],
  ['with what was sold here', 1, false, 12, 9],
  ['without what was sold', 1, true, 9, 9],
])(
  'another computer counts sold goods while this one, unaware of it, sends them: %s',
  async (_, seller, isKnown, counted, left) => {
    const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
    const tills = shops.map(tillOf);
    for (const till of tills) await till.openShifts(['owner']);
    await tills[0]!.product({ name: 'Tea', opening_stock: 12 });
    await settle();
    const tea = tills.map((till) => ({
      id: till.value(`SELECT id FROM products WHERE name = 'Tea'`),
      name: 'Tea',
      selling_price: 1000,
    }));
    const [there, here] = [shops[0]!, shops[1]!];
    const bin = insertRow(here.ctx(), 'warehouse_bins', { warehouse_id: here.warehouseId, code: 'A' }, false);
    const goods = { product_id: tea[1]!.id, quantity: 12 };
    await here.call('warehouse.putaway', { ...goods, to_bin_id: bin });
    const till = tills[seller]!;
    const { sale } = await till.sell([till.line(tea[seller]!, 3)], [till.pay('cash', 3000)]);
    if (isKnown) await settle();
    // There is no settle between this count and the dispatch, so the sending computer goes by what
    // it knew before. The two can agree only once both sides are synced below.
    await count(counted, there, tea[0]!.id);
    const items = [{ ...goods, quantity: 3 }];
    const { id, ...list } = await here.call('warehouse.savePick', { reference: sale.receipt_no, items });
    await here.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 3 });
    for (const status of ['packed', 'dispatched'] as const)
      await here.call('warehouse.setPickStatus', { id, status });
    await settle();
    // A piece costs 600 here, so the ledger has to stand at left * 600 on both computers; a level
    // that is right by itself is not enough.
    const stock = tills.map((one, place) => [one.stock(tea[place]!), one.ledger()[1200]]);
    for (const { db } of shops) assertConsistent(db);
    await close();
    expect(stock).toEqual([
      [left, left * 600],
      [left, left * 600],
    ]);
  },
);

test('sold goods that were counted and then picked leave the ledger as it is, also on a computer that syncs', async () => {
  const { shops, settle, close } = await openSyncedShops(1, { type: 'warehouse' });
  const one = shops[0]!;
  const till = tillOf(one);
  await till.openShifts(['owner']);
  const tea = await till.product({ opening_stock: 12 });
  const bin = insertRow(one.ctx(), 'warehouse_bins', { warehouse_id: one.warehouseId, code: 'A' }, false);
  await one.call('warehouse.putaway', { product_id: tea.id, quantity: 12, to_bin_id: bin });
  const { sale } = await till.sell([till.line(tea, 3)], [till.pay('cash', 3000)]);
  await settle();
  // Taken once the sale is booked and synced. The count then adds 3 pieces and picking takes the
  // same 3 off, so their bookings have to cancel each other out.
  const ledger = till.ledger();
  await count(12, one, tea.id);
  const items = [{ product_id: tea.id, quantity: 3 }];
  const list = await one.call('warehouse.savePick', { reference: sale.receipt_no, items });
  await one.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 3 });
  // The comparison waits for another sync, as that must not change the books either.
  await settle();
  expect(till.ledger()).toEqual(ledger);
  await close();
});

test.each([
  ['before', true],
  ['after', false],
])(
  'goods that are packed for a transfer leave the stock once, also when it left %s the list',
  async (_, isFirst) => {
    await putAway(12, a);
    const to_warehouse_id = keeper.addWarehouse('Branch');
    const goods = [{ product_id: rice, quantity: 12 }];
    const transfer = await shop.call('inventory.saveTransfer', {
      ...{ from_warehouse_id: shop.warehouseId, to_warehouse_id },
      items: goods,
    });
    const send = () => shop.call('inventory.dispatchTransfer', { id: transfer.id });
    // Sending the transfer takes the 12 off the level. The list holds the same goods, so whichever
    // comes second has nothing more to take; otherwise the level would be -12.
    if (isFirst) await send();
    // The transfer's number, though it stands behind another word, is what ties the list to it.
    const reference = `Branch ${transfer.transfer_no}`;
    const list = await shop.call('warehouse.savePick', { reference, items: goods });
    await pick(list, 12);
    await mark(list, 'packed');
    await mark(list, 'dispatched');
    if (!isFirst) await send();
    expect(keeper.level(rice)).toBe(0);
    // Neither order may leave a reservation behind, or goods that arrive later would seem to be
    // taken.
    const { reserved } = shop.db
      .prepare<{ reserved: number }>('SELECT reserved FROM inventory_levels')
      .get()!;
    expect(reserved).toBe(0);
  },
);

test('a production batch takes its material out of stock, and a list for it what else it sends', async () => {
  const dress = keeper.addProduct('Dress', 6);
  const batch = { batch_no: 'PB-00001', product_id: dress };
  const batch_id = insertRow(shop.ctx(), 'production_batches', batch);
  // Rice is planned as material of the batch, and the dress is what the batch makes. So nothing
  // but the list accounts for dresses that leave.
  insertRow(shop.ctx(), 'batch_materials', { batch_id, product_id: rice, planned_qty: 4 }, false);
  await putAway(12, a);
  await shop.call('warehouse.putaway', { product_id: dress, quantity: 6, to_bin_id: a });
  const items = [rice, dress].map((product_id) => ({ product_id, quantity: 4 }));
  const list = await shop.call('warehouse.savePick', { reference: batch.batch_no, items });
  for (const { id } of list.items) await shop.call('warehouse.pickItem', { item_id: id, quantity: 4 });
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  // Rice stays at 12, because taking it off is left to the production batch. The dresses are not
  // its material, so the dispatch takes them off: 6 - 4 = 2.
  expect([keeper.level(rice), keeper.level(dress)]).toEqual([12, 2]);
});

test('a list for more than is still sold is not dispatched', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const sold = await till.sell(
    [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 5)],
    [till.pay('cash', 5000)],
  );
  const packed = async (quantity: number) => {
    const items = [{ product_id: rice, quantity }];
    const list = await shop.call('warehouse.savePick', { reference: sold.sale.receipt_no, items });
    await pick(list, quantity);
    await mark(list, 'packed');
    return list;
  };
  const five = await packed(5);
  // Brings back 2 of the 5. Now 3 are still sold, and the packed list for 5 asks for more than
  // that.
  await till.refund(sold, [2]);
  await expect(mark(five, 'dispatched')).rejects.toThrow('no longer sold');
  await mark(five, 'cancelled');
  // Of the 3 that are still sold, 2 are sent and 1 is to come. The level is 12 - 5 + 2 = 9, and
  // this dispatch leaves it there.
  await mark(await packed(2), 'dispatched');
  // The customer brings one of them back, and gets the last one.
  await till.refund(sold, [1]);
  await mark(await packed(1), 'dispatched');
  // One piece came back, 9 + 1 = 10, and sending the last sold one took nothing off. The returned
  // piece lies in no bin yet, hence the 1 that waits. In all 3 were sent while 2 are still sold,
  // so the check has to allow for what came back.
  expect([keeper.level(rice), await whereabouts()]).toEqual([10, { A: 9, waiting: 1, reserved: 0 }]);
  // All that is still sold has been sent, so this one is a gift.
  await mark(await packed(1), 'dispatched');
  expect(keeper.level(rice)).toBe(9);
});

test('a list for several sales takes nothing off the stock that they took', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const sell = async (quantity: number) => {
    const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, quantity);
    return (await till.sell([line], [till.pay('cash', 1000 * quantity)])).sale.receipt_no;
  };
  const reference = `${await sell(2)}, ${await sell(3)}`;
  const items = [{ product_id: rice, quantity: 5 }];
  const list = await shop.call('warehouse.savePick', { reference, items });
  // A list that names two receipts may have a line for each sale, so the lines are picked by their
  // own quantities and not as one of 5.
  for (const { id, quantity } of list.items) await shop.call('warehouse.pickItem', { item_id: id, quantity });
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  // Selling 2 and 3 took the level from 12 to 7, and picking 5 took A to 7. If just one of the
  // receipts were found, the other one's pieces would go off a second time.
  expect([keeper.level(rice), await whereabouts()]).toEqual([7, { A: 7, waiting: 0, reserved: 0 }]);
});

test('what the shop sold and the store sends leaves the stock once, from the store, unless it is called off', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const store = keeper.addWarehouse('Store');
  keeper.move(rice, 20, undefined, store);
  const place = { warehouse_id: store, product_id: rice, quantity: 20 };
  // Rice now lies in two warehouses: 12 in the shop, where the till sells, and 20 in the store,
  // all of them in bin S. The sales below take from the first, and the lists send from the second.
  await shop.call('warehouse.putaway', { ...place, to_bin_id: addBin('S', store) });
  const sell = async (quantity: number) => {
    const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, quantity);
    return (await till.sell([line], [till.pay('cash', 1000 * quantity)])).sale;
  };
  const packed = async (reference: string, ...quantities: number[]) => {
    const items = quantities.map((quantity) => ({ product_id: rice, quantity }));
    const list = await shop.call('warehouse.savePick', { warehouse_id: store, reference, items });
    for (const { id, quantity } of list.items)
      await shop.call('warehouse.pickItem', { item_id: id, quantity });
    await mark(list, 'packed');
    return list;
  };
  const first = await sell(4);
  const second = await sell(3);
  const ledger = till.ledger();
  // The 4 of the first sale are spread over two lists, and the lines of 1 and 4 on the second list
  // do not match the sales either. In all it comes out even: 2 + 1 + 4 = 4 + 3.
  const part = await packed(first.receipt_no, 2);
  const rest = await packed(`${first.receipt_no}, ${second.receipt_no}`, 1, 4);
  // The list that was packed last goes first, so the result must not depend on the order in which
  // the two leave.
  await mark(rest, 'dispatched');
  await mark(part, 'dispatched');
  // The sales took 7 from the shop, which still has those pieces. So the dispatches bring the shop
  // from 5 back to 12 and the store from 20 down to 13. The goods only change places, and the
  // ledger stays as it was after the sales.
  expect([keeper.level(rice), keeper.level(rice, store), till.ledger()]).toEqual([12, 13, ledger]);

  const third = await sell(5);
  const undone = await packed(third.receipt_no, 5);
  await till.voidSale(third.id);
  // The void has already given the 5 back to the shop. Sending them now would take 5 from the
  // store for a sale that no longer stands.
  await expect(mark(undone, 'dispatched')).rejects.toThrow('no longer sold');
  await mark(undone, 'cancelled');
  expect([keeper.level(rice), keeper.level(rice, store), till.ledger()]).toEqual([12, 13, ledger]);

  const fourth = await sell(6);
  // They are still there, since the store sends others.
  await count(12);
  // The sale brought the shop to 6, and the count has set it back to 12 already. So the dispatch
  // takes 6 from the store, 13 - 6 = 7, and gives the shop nothing; another 6 would make it 18.
  await mark(await packed(fourth.receipt_no, 6), 'dispatched');
  expect([keeper.level(rice), keeper.level(rice, store), till.ledger()[5100]]).toEqual([12, 7, undefined]);
});

// sent has one quantity per computer, and isTold says whether they sync after each dispatch. The
// store loses whatever was sent, such as 20 - 10 - 10 = 0 in the second row. The shop gets back no
// more than it sold, so it ends at 20 in each row.
test.each<[string, number[], boolean, number, ((till: Till, sold: CheckoutResult) => Promise<unknown>)?]>([
  ['a part of what a third place sold', [6, 4], true, 10],
  ['all that a third place sold, before they hear of each other', [10, 10], false, 0],
  ['more in all than a third place sold, before they hear of each other', [10, 4], false, 6],
  [
    'the rest of what was sold, once some was called off',
    [7, 7],
    false,
    6,
    (till, sold) => till.refund(sold, [3]),
  ],
  [
    'or void what was sold, without the other one',
    [0, 10],
    false,
    10,
    (till, sold) => till.voidSale(sold.sale.id),
  ],
])('two computers may each send %s', async (_, sent, isTold, leftInStore, callOff) => {
  const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
  const [till, keepers] = [tillOf(shops[0]!), shops.map(stockKeeperOf)];
  await till.openShifts(['owner']);
  const goods = await till.product({ name: 'Tea', opening_stock: 20, selling_price: 1000 });
  keepers[0]!.move(goods.id, 20, undefined, keepers[0]!.addWarehouse('Store'));
  const sold = await till.sell([till.line(goods, 10)], [till.pay('cash', 10_000)]);
  const reference = sold.sale.receipt_no;
  // Both computers know of the sale before some of it is called off. That change stays on the
  // first one for now, so the second may send goods that are no longer sold.
  await settle();
  await callOff?.(till, sold);

  // Finds a row by its name in the database of the computer at hand, since the ids may differ
  // between the two.
  const idOf = (one: Shop, table: string, name: string) =>
    one.db.prepare<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`).get(name)!.id;
  for (const [place, quantity] of sent.entries()) {
    // With a quantity of 0 this computer sends nothing, so no bin and no list is made there.
    if (quantity === 0) continue;
    const one = shops[place]!;
    const [warehouse_id, product_id] = [idOf(one, 'warehouses', 'Store'), idOf(one, 'products', 'Tea')];
    const bin = insertRow(one.ctx(), 'warehouse_bins', { warehouse_id, code: 'S', is_active: true }, false);
    await one.call('warehouse.putaway', { warehouse_id, product_id, quantity, to_bin_id: bin });
    const items = [{ product_id, quantity }];
    const list = await one.call('warehouse.savePick', { warehouse_id, reference, items });
    for (const { id, quantity } of list.items)
      await one.call('warehouse.pickItem', { item_id: id, quantity });
    for (const status of ['packed', 'dispatched'] as const)
      await one.call('warehouse.setPickStatus', { id: list.id, status });
    if (isTold) await settle();
  }
  await settle();
  const levels = shops.map((one, place) => {
    const product = idOf(one, 'products', 'Tea');
    return [keepers[place]!.level(product), keepers[place]!.level(product, idOf(one, 'warehouses', 'Store'))];
  });
  for (const { db } of shops) assertConsistent(db);
  await close();
  // In the fourth row 3 of the 10 come back and 7 are sent twice. The store ends at 20 - 14 = 6,
  // and the shop at 10 + 3 + 7 = 20, not at 27.
  expect(levels).toEqual([
    [20, leftInStore],
    [20, leftInStore],
  ]);
});

test.each([
  ['the other computer', [1]],
  ['both computers, also twice', [0, 1, 1, 0]],
])(
  'goods that the shop sold and the store sends are in the shop once, when %s counted it',
  async (_, counting) => {
    const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
    const [till, keepers] = [tillOf(shops[0]!), shops.map(stockKeeperOf)];
    await till.openShifts(['owner']);
    const goods = await till.product({ name: 'Tea', opening_stock: 20 });
    const store = keepers[0]!.addWarehouse('Store');
    keepers[0]!.move(goods.id, 20, undefined, store);
    const { sale } = await till.sell([till.line(goods, 10)], [till.pay('cash', 10_000)]);
    await settle();
    // After the sale the shop's level is 10. A count of 19 says that the sold pieces are still
    // there, one lost aside, so the level already includes them. If the dispatch from the store
    // gave the shop its 10 back as well, it would show 29. Counting again, on either computer,
    // must not change that.
    const tea = shops.map(
      ({ db }) => db.prepare<{ id: number }>(`SELECT id FROM products WHERE name = 'Tea'`).get()!.id,
    );
    // One of them is lost.
    for (const one of counting) await count(19, shops[one], tea[one]);
    const place = { warehouse_id: store, product_id: goods.id, quantity: 10 };
    await shops[0]!.call('warehouse.putaway', {
      ...place,
      to_bin_id: insertRow(
        shops[0]!.ctx(),
        'warehouse_bins',
        { warehouse_id: store, code: 'S', is_active: true },
        false,
      ),
    });
    const list = await shops[0]!.call('warehouse.savePick', {
      ...place,
      reference: sale.receipt_no,
      items: [place],
    });
    await shops[0]!.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 10 });
    for (const status of ['packed', 'dispatched'] as const)
      await shops[0]!.call('warehouse.setPickStatus', { id: list.id, status });
    await settle();
    const levels = shops.map((one, i) => keepers[i]!.level(tea[i]!, one.warehouseId));
    for (const { db } of shops) assertConsistent(db);
    await close();
    expect(levels).toEqual([19, 19]);
  },
);

test.each(['receipt', 'quote'])(
  'goods that one computer sends by a %s leave the stock once, also when it hears of the sale later',
  async (kind) => {
    const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse', modules: ['serials'] });
    const [till, here] = [tillOf(shops[0]!), shops[1]!];
    await till.openShifts(['owner']);
    const phone = await till.product({ name: 'Phone', opening_stock: 4, track_serials: true });
    await shops[0]!.call('serials.register', { product_id: phone.id, serials: ['A1', 'A2', 'A3', 'A4'] });
    const customer_id = await till.customer();
    const quoted = [{ product_id: phone.id, quantity: 2, unit_price: 1000 }];
    const { invoice } = await shops[0]!.call('invoices.save', { customer_id, lines: quoted });
    await settle();
    // Sells A1 and A2, while the list below sends A2 and A3, so the records have to follow what
    // really left.
    const sell = () => {
      const line = till.line(phone, 2, { serials: ['A1', 'A2'] });
      return till.sell([line], [till.pay('cash', 2000)], { customer_id, invoice_id: invoice.id });
    };
    // For a receipt the sale is rung up now, after the last settle, so the sending computer cannot
    // know of it yet. For a quote it is rung up only after the dispatch and the count.
    const reference = kind === 'quote' ? invoice.invoice_no : (await sell()).sale.receipt_no;

    const product_id = tillOf(here).value(`SELECT id FROM products WHERE name = 'Phone'`);
    const bin = { warehouse_id: here.warehouseId, code: 'A', is_active: true };
    const to_bin_id = insertRow(here.ctx(), 'warehouse_bins', bin, false);
    await here.call('warehouse.putaway', { product_id, quantity: 4, to_bin_id });
    const items = [{ product_id, quantity: 2 }];
    const { id, ...list } = await here.call('warehouse.savePick', { reference, items });
    const item_id = list.items[0]!.id;
    await here.call('warehouse.pickItem', { item_id, quantity: 2 });
    await here.call('warehouse.setPickStatus', { id, status: 'packed' });
    const lines = [{ item_id, serials: ['A2', 'A3'] }];
    await here.call('warehouse.setPickStatus', { id, status: 'dispatched', lines });
    // Confirms the 2 pieces that remain. When the sale arrives afterwards, it must not take
    // another 2 off this counted figure.
    await count(2, here, product_id);
    if (kind === 'quote') await sell();
    await settle();
    const stock = shops.map((one, place) => {
      assertConsistent(one.db);
      const sold = one.db.prepare<{ serial: string }>(
        `SELECT serial FROM product_serials WHERE status = 'sold' ORDER BY serial`,
      );
      const desk = tillOf(one);
      // place chooses the id that the phone has in the database being read.
      const left = desk.stock({ id: [phone.id, product_id][place]! });
      return [left, desk.ledger()[1200], sold.all().map(({ serial }) => serial)];
    });
    await close();
    // Two pieces at 600 each make 1200, and the numbers marked as sold are A2 and A3, those that
    // were sent, on both computers.
    const expected = [2, 1200, ['A2', 'A3']];
    expect(stock).toEqual([expected, expected]);
  },
);

test('an online order is packed by its number in the store', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = { id: rice, name: 'Rice', selling_price: 1000 };
  // The receipt is WEB-1-1234, and just its last part is typed. By itself or behind a # it leads
  // to the sale, so the dispatch takes nothing. Behind a plain word it does not, and the 2 pieces
  // leave as goods of their own.
  for (const [text, taken] of [
    ['1234', 0],
    ['Ann #1234', 0],
    // Just any number.
    ['Samples 1234', 2],
  ] as const) {
    const { sale } = await till.sell([till.line(goods, 2)], [till.pay('cash', 2000)]);
    shop.db
      .prepare(`UPDATE sales SET receipt_no = 'WEB-1-1234', source = 'woocommerce' WHERE id = ?`)
      .run(sale.id);
    // Read once the sale has taken its 2, so the difference shows what the dispatch alone did.
    const level = keeper.level(rice);
    const items = [{ product_id: rice, quantity: 2 }];
    const list = await shop.call('warehouse.savePick', { reference: text, items });
    await pick(list, 2);
    await mark(list, 'packed');
    await mark(list, 'dispatched');
    expect([text, level - keeper.level(rice)]).toEqual([text, taken]);
    // Frees the number for the next round. Otherwise two sales would bear it, and the list could
    // be matched with the earlier one.
    shop.db.prepare(`UPDATE sales SET receipt_no = 'X' || id WHERE id = ?`).run(sale.id);
  }
});

test('a set is picked by what is in it, and nothing is listed that no bin can hold', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // A hamper is made of 2 rice and starts without stock of its own, so selling 3 takes 6 rice off
  // the level.
  const bundle_items = [{ component_product_id: rice, quantity: 2 }];
  const hamper = await till.product({ product_type: 'bundle', bundle_items, opening_stock: 0 });
  const wrapping = await till.product({ name: 'Wrapping', track_stock: false, opening_stock: 0 });
  const { receipt_no } = (await till.sell([till.line(hamper, 3)], [till.pay('cash', 3000)])).sale;
  const save = (product_id: number) =>
    shop.call('warehouse.savePick', { reference: receipt_no, items: [{ product_id, quantity: 3 }] });
  // Refused on saving, so that no list comes about with a line that nobody could pick.
  await expect(save(wrapping.id)).rejects.toMatchObject({ key: 'errors.inventory.not_kept_in_stock' });
  const list = await save(hamper.id);
  // The 3 hampers asked for become 3 * 2 = 6 rice on the list. Picking them takes A from 12 to 6,
  // and the dispatch takes nothing more, as the sale already did.
  expect(list.items).toMatchObject([{ name: 'Rice', quantity: 6 }]);
  await pick(list, 6);
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  expect(await whereabouts()).toEqual({ A: 6, waiting: 0, reserved: 0 });
});

test('a list may name the delivery or the quote of a sale', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const customer_id = await till.customer();
  const lines = [{ product_id: rice, quantity: 3, unit_price: 1000 }];
  const { invoice } = await shop.call('invoices.save', { customer_id, lines });
  const line = till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3);
  const { sale } = await till.sell([line], [till.pay('cash', 3000)], { customer_id, invoice_id: invoice.id });
  const to = { contact_name: 'Ann', address: '4 Marina' };
  const delivery = await shop.call('deliveries.create', { sale_id: sale.id, ...to });
  // The two lists share the 3 pieces sold, 2 and 1. The sale_id on each line shows that the sale
  // was found, although no list names its receipt.
  for (const [reference, quantity] of [
    [`Ann ${till.value('SELECT delivery_no FROM deliveries WHERE id = ?', delivery)}`, 2],
    [invoice.invoice_no, 1],
  ] as const) {
    const items = [{ product_id: rice, quantity }];
    const list = await shop.call('warehouse.savePick', { reference, items });
    expect(list.items).toMatchObject([{ sale_id: sale.id, quantity }]);
  }
});

test('a lay-by that is packed by its number leaves the stock once, also when it is paid off afterwards', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const lines = [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 3)];
  const { id, reference } = await shop.call('layby.create', {
    ...{ lines, total: 3000, deposit: 500 },
    ...{ customer_id: await till.customer(), payment_method_id: till.methodId('cash') },
  });
  const items = [{ product_id: rice, quantity: 3 }];
  const list = await shop.call('warehouse.savePick', { reference, items });
  await pick(list, 3);
  await mark(list, 'packed');
  // Paid off while the goods stand packed: 3000 - 500 = 2500. This sale takes the 3 off the level,
  // 12 - 3 = 9, so the dispatch that follows must leave it alone.
  await till.sell(lines, [till.pay('cash', 2500)], { held_sale_id: id });
  await mark(list, 'dispatched');
  expect([keeper.level(rice), await whereabouts()]).toEqual([9, { A: 9, waiting: 0, reserved: 0 }]);
});

test('what lies in a bin that is no longer in use can leave it', async () => {
  await putAway(12, a);
  await shop.call('inventory.saveBin', {
    id: a,
    warehouse_id: shop.warehouseId,
    code: 'A',
    is_active: false,
  });
  // Moving out of the retired bin has to work, or its 12 pieces would be stuck there. Moving them
  // back is what the next line refuses.
  await putAway(12, b, a);
  await expect(putAway(12, a, b)).rejects.toThrow('no longer in use');
  expect(await whereabouts()).toEqual({ B: 12, waiting: 0, reserved: 0 });
});

test('of two sales whose receipts have one number, a list packs the one that sold its goods', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const sell = async (id: number) =>
    (await till.sell([till.line({ id, name: 'Goods', selling_price: 1000 }, 2)], [till.pay('cash', 2000)]))
      .sale;
  // Another product is sold first and gets the plain number. The rice sale below then gets the
  // same number with an ending.
  const { receipt_no } = await sell((await till.product()).id);
  // As when it arrives from another computer that had given out the same number.
  shop.db
    .prepare('UPDATE sales SET receipt_no = ? WHERE id = ?')
    .run(`${receipt_no}-3F2A`, (await sell(rice)).id);

  const items = [{ product_id: rice, quantity: 2 }];
  // The plain number fits the first receipt exactly, but that sale has no rice in it. Going by it
  // would make the dispatch take 2 more off the level, which gives 8 and not 10.
  const list = await shop.call('warehouse.savePick', { reference: receipt_no, items });
  await pick(list, 2);
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  expect(keeper.level(rice)).toBe(10);
});

test('goods that are sold once they are packed leave the stock once', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  // The reference names a person and no sale, so the 11 pieces are picked from free stock and
  // reserved.
  const list = await shop.call('warehouse.savePick', {
    reference: 'Ann Lee',
    items: [{ product_id: rice, quantity: 11 }],
  });
  await shop.call('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 11 });
  await mark(list, 'packed');
  const goods = { id: rice, name: 'Rice', selling_price: 1000 };
  // Just 1 of the 12 is not reserved, yet the sale of 10 goes through. It brings the level to 2
  // while 11 stand packed.
  const { sale } = await till.sell([till.line(goods, 10)], [till.pay('cash', 10000)]);

  const dispatch = (receipt_no: string) =>
    shop.call('warehouse.setPickStatus', { id: list.id, status: 'dispatched', receipt_no });
  // A receipt that does not fit is refused, and the list stays packed, so the right one can still
  // be given.
  await expect(dispatch('ANN')).rejects.toThrow('Sale ANN took none of these goods');
  // The eleventh is a gift.
  expect((await dispatch(sale.receipt_no)).items.map(({ quantity }) => quantity)).toEqual([1, 10]);
  // The sale took 10 and the dispatch takes the eleventh: 12 - 10 - 1 = 1. The line was split into
  // 1 and 10 to keep the two apart.
  expect(await whereabouts()).toEqual({ A: 1, waiting: 0, reserved: 0 });
  assertConsistent(shop.db);
});

test('the last pieces can be picked also when their sale came after the list', async () => {
  await putAway(12, a);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = { id: rice, name: 'Rice', selling_price: 1000 };
  const sell = async (quantity: number) =>
    (await till.sell([till.line(goods, quantity)], [till.pay('cash', 1000 * quantity)])).sale;
  const { receipt_no } = await sell(1);
  // Works out the next receipt number by turning the final 1 into a 2, so that the list can name a
  // sale that does not exist yet. The check on the second sale confirms that it got this number.
  const reference = receipt_no.replace(/1$/, '2');
  const list = await shop.call('warehouse.savePick', {
    reference,
    items: [{ product_id: rice, quantity: 11 }],
  });
  await pick(list, 2);
  expect((await sell(10)).receipt_no).toBe(reference);
  // The level is now 12 - 1 - 10 = 1, so by free stock 8 would be too many. Together with the 2
  // picked before, they are the 10 that this sale took.
  await pick(list, 8);
  // The eleventh is a gift, and the last one in stock.
  expect(await pick(list, 1)).toMatchObject({ status: 'picked' });
  // The piece left in A is that of the first sale, which no list has picked. It counts as -1 and
  // the picked gift as +1, so waiting is 0. Only the gift is reserved, as the other 10 are already
  // off the level.
  expect(await whereabouts()).toEqual({ A: 1, waiting: 0, reserved: 1 });
  await mark(list, 'packed');
  await mark(list, 'dispatched');
  expect(keeper.level(rice)).toBe(0);
});

test('a dispatch asks for the numbers of what goes beyond the sale', async () => {
  const phone = keeper.addProduct('Phone', 3, { track_serials: true });
  await shop.call('serials.register', { product_id: phone, serials: ['A1', 'A2', 'A3'] });
  await shop.call('warehouse.putaway', { product_id: phone, quantity: 3, to_bin_id: a });
  const list = await shop.call('warehouse.savePick', { items: [{ product_id: phone, quantity: 3 }] });
  await pick(list, 3);
  await mark(list, 'packed');
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const goods = { id: phone, name: 'Phone', selling_price: 1000 };
  // The sale names A1 and A2, so of the 3 packed pieces one is left whose number nobody has given
  // yet.
  const sold = { ...till.line(goods, 2), serials: ['A1', 'A2'] };
  const { receipt_no } = (await till.sell([sold], [till.pay('cash', 2000)])).sale;
  const dispatch = (lines?: { item_id: number; serials: string[] }[]) =>
    shop.call('warehouse.setPickStatus', { id: list.id, status: 'dispatched', receipt_no, lines });
  await expect(dispatch()).rejects.toThrow('Choose 1');
  // Naming A3 is enough, as the other two numbers are known from the sale. After that no number is
  // left in stock.
  await dispatch([{ item_id: list.items[0]!.id, serials: ['A3'] }]);
  expect(await shop.call('serials.available', { product_id: phone })).toEqual([]);
});

test('a piece that was sold by its number is sent from where it was, and one that was not from anywhere', async () => {
  const phone = keeper.addProduct('Phone', 2, { track_serials: true });
  const store = keeper.addWarehouse('Store');
  keeper.move(phone, 2, undefined, store);
  const numbered = { product_id: phone, serials: ['A1', 'A2'] };
  await shop.call('serials.register', numbered);
  // A1 and A2 are in the shop, B1 and B2 in the store, so a number also tells where its piece is.
  await shop.call('serials.register', { ...numbered, serials: ['B1', 'B2'], warehouse_id: store });
  const place = { warehouse_id: store, product_id: phone, quantity: 2 };
  await shop.call('warehouse.putaway', { ...place, to_bin_id: addBin('S', store) });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const sold = { ...till.line({ id: phone, name: 'Phone', selling_price: 1000 }, 1), serials: ['A1'] };
  const { sale } = await till.sell([sold], [till.pay('cash', 1000)]);
  const save = (reference?: string) =>
    shop.call('warehouse.savePick', { ...place, reference, items: [{ product_id: phone, quantity: 1 }] });
  const refusal = { key: 'errors.warehouse.not_sold_with' };
  // The sale took A1, which is in the shop, so the store cannot send that piece, and another one
  // would not be the piece that was sold.
  await expect(save(sale.receipt_no)).rejects.toMatchObject(refusal);
  const list = await save();
  await pick(list, 1);
  await mark(list, 'packed');
  const dispatch = { id: list.id, status: 'dispatched', receipt_no: sale.receipt_no } as const;
  const lines = [{ item_id: list.items[0]!.id, serials: ['B1'] }];
  // This list was saved without a sale, so the rule has to hold again when the receipt is named at
  // dispatch.
  await expect(shop.call('warehouse.setPickStatus', { ...dispatch, lines })).rejects.toMatchObject(refusal);
  // The refusals changed nothing: the shop is at 2 - 1 = 1 after the sale, and the store still has
  // its 2.
  expect([keeper.level(phone), keeper.level(phone, store)]).toEqual([1, 2]);

  // As when it came in from an online store, which names no piece.
  shop.db.prepare(`UPDATE sales SET source = 'woocommerce' WHERE id = ?`).run(sale.id);
  // Puts A1 back in stock and cuts its tie to the sale. The sale then has a piece but no number,
  // so the store may send one of its own.
  shop.db
    .prepare(`UPDATE product_serials SET status = 'in_stock', sale_id = NULL, sale_item_id = NULL`)
    .run();
  await shop.call('warehouse.setPickStatus', dispatch);
  // The store gives the piece, 2 - 1 = 1, and the shop gets back what the sale took, 1 + 1 = 2. No
  // number was named in this dispatch.
  expect([keeper.level(phone), keeper.level(phone, store)]).toEqual([2, 1]);
  // The store is down to one phone while B1 and B2 are both still recorded there. Giving B1 to the
  // sale's line brings numbers and level together again.
  const [line] = await shop.call('serials.withoutSerial', { product_id: phone });
  await shop.call('serials.recordSent', {
    product_id: phone,
    serial: 'B1',
    sale_item_id: line!.sale_item_id,
  });
});

test('a dispatch strikes off the numbers of the pieces that leave, and no others', async () => {
  const phone = keeper.addProduct('Phone', 3, { track_serials: true });
  await shop.call('serials.register', { product_id: phone, serials: ['A1', 'A2', 'A3'] });
  await shop.call('warehouse.putaway', { product_id: phone, quantity: 3, to_bin_id: a });
  const list = await shop.call('warehouse.savePick', { items: [{ product_id: phone, quantity: 2 }] });
  await pick(list, 2);
  await mark(list, 'packed');
  const dispatch = (...serials: string[]) =>
    shop.call('warehouse.setPickStatus', {
      id: list.id,
      status: 'dispatched',
      lines: [{ item_id: list.items[0]!.id, serials }],
    });
  // Three numbers for two pieces are refused, and so is B9, which was never registered. Neither
  // attempt may strike off A1, which both of them name, and the list stays packed for the right
  // numbers.
  await expect(dispatch('A1', 'A2', 'A3')).rejects.toMatchObject({ key: 'errors.serials.more_than_pieces' });
  await expect(dispatch('A1', 'B9')).rejects.toMatchObject({ key: 'errors.serials.not_here' });
  await dispatch('A1', 'A3');
  // Two of three have left, and the one number still in stock matches the level of 3 - 2 = 1.
  expect(await shop.call('serials.available', { product_id: phone })).toMatchObject([{ serial: 'A2' }]);
  expect(keeper.level(phone)).toBe(1);
});
