/*
 * Checks that goods which a pick list sends for a document leave the stock once, whichever of the
 * two goes first. A list belongs to a document by carrying its number as the reference, be it a
 * transfer, a sale, an invoice or a production batch. The first tests share one shop, set up anew
 * each time with 12 rice in one bin, and use the helpers to save, list, send and count. The later
 * ones open two synced shops of their own and choose when the computers hear of each other by
 * where they call settle.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { insertRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type StockKeeper, stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { tillOf } from '../../../testing/till.ts';

let shop: Shop;
let keeper: StockKeeper;
let rice: number;
let store: number;

beforeEach(async () => {
  shop = openShop({ type: 'warehouse' });
  keeper = stockKeeperOf(shop);
  store = keeper.addWarehouse('Store');
  rice = keeper.addProduct('Rice', 12);
  const bin = { warehouse_id: shop.warehouseId, code: 'A', is_active: true };
  const to_bin_id = insertRow(shop.ctx(), 'warehouse_bins', bin, false);
  // All 12 rice go into the bin, so the lists can pick up to 12, and the expected levels below
  // count down from that number.
  await shop.call('warehouse.putaway', { product_id: rice, quantity: 12, to_bin_id });
});
afterEach(() => {
  // Every reservation must be gone once a test has ended, so a list or transfer left half done
  // shows up here. TOTAL gives 0 where SUM would give null if the table had no rows.
  const reserved = shop.db.prepare<{ sum: number }>('SELECT TOTAL(reserved) AS sum FROM inventory_levels');
  expect(reserved.get()).toEqual({ sum: 0 });
  assertConsistent(shop.db);
  shop.close();
});

/**
 * With an id the same transfer is saved again with the new quantity; without one a new transfer is
 * made.
 */
const saveTransfer = (quantity: number, id?: number) => {
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id: store };
  return shop.call('inventory.saveTransfer', { id, ...places, items: [{ product_id: rice, quantity }] });
};
/**
 * The reference alone ties the list to a document, so it has to be exactly the document's number.
 */
const newList = (reference: string, quantity: number) =>
  shop.call('warehouse.savePick', { reference, items: [{ product_id: rice, quantity }] });

/**
 * Takes a list all the way out: each line is picked in full before the list is packed and then
 * dispatched. A list on another computer needs that computer's shop as the second argument.
 */
async function send(id: number, at = shop) {
  const { items } = await at.call('warehouse.getPick', { id });
  for (const item of items)
    await at.call('warehouse.pickItem', { item_id: item.id, quantity: item.quantity });
  await at.call('warehouse.setPickStatus', { id, status: 'packed' });
  await at.call('warehouse.setPickStatus', { id, status: 'dispatched' });
}

/**
 * The quantity is what someone finds on the shelf, not a difference. The count covers a single
 * product, which is why its first item is the one to fill in.
 */
async function countGoods(at: Shop, product_id: number, counted_quantity: number) {
  const shelf = { warehouse_id: at.warehouseId, product_ids: [product_id] };
  const { id: count_id, items } = await at.call('inventory.startCount', { kind: 'cycle', ...shelf });
  await at.call('inventory.saveCountItems', { count_id, items: [{ id: items[0]!.id, counted_quantity }] });
  await at.call('inventory.completeCount', { id: count_id });
}

test.each(['before', 'after'])(
  'what lists send beyond their transfer leaves the stock with them, also when it left %s them',
  async (when) => {
    const { id, transfer_no } = await saveTransfer(4);
    const dispatch = () => shop.call('inventory.dispatchTransfer', { id });
    if (when === 'before') await dispatch();
    await send((await newList(transfer_no, 6)).id);
    // This reference only contains the transfer's number, so its 4 do not belong to the transfer.
    // The first list covers the transfer's 4 and sends 2 more: 12 - 4 - 2 - 4 = 2.
    await send((await newList(`${transfer_no} for Ada`, 4)).id);
    if (when === 'after') await dispatch();
    expect(keeper.level(rice)).toBe(2);
  },
);

test.each(['before', 'after'])(
  'a count between a transfer and its pick list, which left %s the transfer, changes nothing',
  async (when) => {
    const { id, transfer_no } = await saveTransfer(4);
    const list = await newList(transfer_no, 4);
    // The first step runs ahead of the count and the second behind it; reversing them lets the
    // transfer go first and the list last.
    const steps = [() => send(list.id), () => shop.call('inventory.dispatchTransfer', { id })];
    if (when === 'after') steps.reverse();
    await steps[0]!();
    // The shelf follows the list, not the transfer: 8 are left once the list has gone, but all 12
    // still lie there when only the transfer was dispatched. Either way the stock ends at 8.
    await countGoods(shop, rice, when === 'before' ? 8 : 12);
    await steps[1]!();
    expect(keeper.level(rice)).toBe(8);
  },
);

test('a count finds sold goods that still wait on the shelf, also when a list has sent others ahead of their transfer', async () => {
  const { id, transfer_no } = await saveTransfer(4);
  await send((await newList(transfer_no, 4)).id);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { sale } = await till.sell(
    [till.line({ id: rice, name: 'Rice', selling_price: 1000 }, 2)],
    [till.pay('cash', 2000)],
  );
  // The list took 4 of the 12, and the 2 sold ones are still on the shelf, so the count finds 8.
  await countGoods(shop, rice, 8);
  await send((await newList(sale.receipt_no, 2)).id);
  // The transfer's goods were gone before the count, so dispatching it now takes nothing more.
  // Only the 2 of the sale leave after the count: 8 - 2 = 6.
  await shop.call('inventory.dispatchTransfer', { id });
  expect(keeper.level(rice)).toBe(6);
});

test('a transfer that is corrected to what its list has sent takes no more than that', async () => {
  const { id, transfer_no } = await saveTransfer(4);
  await send((await newList(transfer_no, 12)).id);
  // Of the 12 sent, 4 wait for the transfer to take them from the stock, and the other 8 have left
  // it already: 12 - 8 = 4.
  expect(keeper.level(rice)).toBe(4);
  await saveTransfer(12, id);
  // The transfer now covers all 12, but 8 of them are already out of the stock, so it takes the
  // remaining 4 and not 12.
  await shop.call('inventory.dispatchTransfer', { id });
  expect(keeper.level(rice)).toBe(0);
});

test('a list that takes the place of another, which is cancelled, sends the goods of the transfer', async () => {
  const { id, transfer_no } = await saveTransfer(4);
  const first = await newList(transfer_no, 4);
  const second = await newList(transfer_no, 4);
  // Both lists are open for the same 4, and the newer one is still told that its goods leave with
  // the transfer.
  expect(second.items).toMatchObject([{ leaves_with: transfer_no }]);
  await send(second.id);
  const { items } = await shop.call('warehouse.getPick', { id: first.id });
  // Once the second list has sent the 4, nothing of the transfer is left for the first list to
  // send.
  expect(items).toMatchObject([{ leaves_with: null }]);
  await shop.call('warehouse.setPickStatus', { id: first.id, status: 'cancelled' });
  await shop.call('inventory.dispatchTransfer', { id });
  expect(keeper.level(rice)).toBe(8);
});

test('material that a list has sent beyond what its batch planned is issued to the batch once', async () => {
  // The shop was opened as a warehouse, so production is switched on before the batch is used.
  const trade = { extra_business_types: ['manufacturer' as const], modules: { production: true } };
  await shop.call('settings.update', trade);
  const batch = { batch_no: 'PB-00001', product_id: keeper.addProduct('Cake') };
  const batch_id = insertRow(shop.ctx(), 'production_batches', batch);
  insertRow(shop.ctx(), 'batch_materials', { batch_id, product_id: rice, planned_qty: 4 }, false);
  await send((await newList(batch.batch_no, 12)).id);
  // The batch planned 4, so those stay in the stock until they are issued, while the 8 beyond the
  // plan leave with the list.
  expect(keeper.level(rice)).toBe(4);
  // Issuing the full 12 takes only the 4 that are still in the stock, since the list has already
  // taken 8.
  await shop.call('production.material', { batch_id, product_id: rice, kind: 'issue', quantity: 12 });
  expect(keeper.level(rice)).toBe(0);
});

test('a list for a transfer that another computer sends, and this one has not heard of, leaves the stock once', async () => {
  const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
  const [office, here] = [shops[0]!, shops[1]!];
  const desk = stockKeeperOf(office);
  const tins = desk.addProduct('Tins', 12);
  const to_warehouse_id = desk.addWarehouse('Store');
  await settle();
  const places = { from_warehouse_id: office.warehouseId, to_warehouse_id };
  const items = [{ product_id: tins, quantity: 4 }];
  // No settle follows, so the other computer makes its list with a transfer number it does not
  // know yet.
  const { id, transfer_no } = await office.call('inventory.saveTransfer', { ...places, items });

  // The product is looked up by name, because its id on this computer need not be the one it has
  // in the office.
  const { id: product_id } = here.db
    .prepare<{ id: number }>(`SELECT id FROM products WHERE name = 'Tins'`)
    .get()!;
  const bin = { warehouse_id: here.warehouseId, code: 'A', is_active: true };
  const to_bin_id = insertRow(here.ctx(), 'warehouse_bins', bin, false);
  await here.call('warehouse.putaway', { product_id, quantity: 12, to_bin_id });
  // One more than the transfer holds, so both parts are tested: 4 go with the transfer and 1 goes
  // beyond it, which leaves 12 - 5 = 7 on both computers.
  const wanted = { reference: transfer_no, items: [{ product_id, quantity: 5 }] };
  await send((await here.call('warehouse.savePick', wanted)).id, here);
  await office.call('inventory.dispatchTransfer', { id });
  await settle();
  const left = [desk.level(tins), stockKeeperOf(here).level(product_id)];
  // The check after each test sees only the shared shop, so these two are checked here, before
  // they are closed.
  for (const { db } of shops) assertConsistent(db);
  await close();
  expect(left).toEqual([7, 7]);
});

/**
 * The steps a case can put in any order. The transfer is dispatched and its list sent in the
 * office, the count is made on the other computer, and sendSale takes the place of the computer
 * that sends, 0 for the office or 1 for the other.
 */
type Work = {
  take: () => Promise<unknown>;
  sendTransfer: () => Promise<unknown>;
  sendSale: (at?: number) => Promise<unknown>;
  count: (quantity: number) => Promise<unknown>;
  settle: () => Promise<unknown>;
};

// Each case gives its title, the stock expected on both computers and its steps. All start from 12
// tins, a transfer of 4 and a sale of 2 that both computers know. Where no list is sent for the
// sale, its 2 are still on the shelf and are part of what is counted.
test.each<[string, number, (work: Work) => Promise<void>]>([
  [
    'counts what is left once a list has sent the transfer',
    8,
    async ({ take, sendTransfer, count }) => {
      await sendTransfer();
      // There is no settle before this count, so it finds 8 without the other computer having been
      // told why.
      await count(8);
      await take();
    },
  ],
  [
    'counts the goods of a transfer that are still to be sent',
    8,
    async ({ take, sendTransfer, count }) => {
      await take();
      // The transfer is dispatched but its goods have not been picked, so all 12 are found, and
      // the list then brings them to 8.
      await count(12);
      await sendTransfer();
    },
  ],
  [
    'finds sold goods after a list has sent those of a transfer',
    6,
    async ({ take, sendTransfer, sendSale, count, settle }) => {
      await sendTransfer();
      await settle();
      await count(8);
      // The sale's 2 were among the 8 counted, so sending them leaves 6, and the late dispatch of
      // the transfer changes nothing.
      await sendSale(1);
      await take();
    },
  ],
  [
    'sends a sale once more',
    4,
    async ({ take, sendTransfer, sendSale, settle }) => {
      await take();
      await sendTransfer();
      await sendSale(0);
      await settle();
      // The sale's goods were already sent from the office, so this second list takes 2 more: 12 -
      // 4 - 2 - 2 = 4.
      await sendSale(1);
    },
  ],
])('the stock is what is on the shelf when another computer %s', async (_, left, steps) => {
  const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
  const [office, there] = [shops[0]!, shops[1]!];
  const tills = shops.map(tillOf);
  await tills[0]!.openShifts(['owner']);
  const tins = await tills[0]!.product({ name: 'Tins', opening_stock: 12 });
  const to_warehouse_id = stockKeeperOf(office).addWarehouse('Store');
  await settle();
  // Kept in the order of the shops, so the place of a computer finds both its shop and its own id
  // for the tins.
  const ids = tills.map((till) => till.value<number>(`SELECT id FROM products WHERE name = 'Tins'`));
  // Both computers get a bin with the 12 tins, as a case may send a list from either.
  for (const [place, at] of shops.entries()) {
    const bin = { warehouse_id: at.warehouseId, code: 'A', is_active: true };
    const to_bin_id = insertRow(at.ctx(), 'warehouse_bins', bin, false);
    await at.call('warehouse.putaway', { product_id: ids[place]!, quantity: 12, to_bin_id });
  }
  const places = { from_warehouse_id: office.warehouseId, to_warehouse_id };
  const items = [{ product_id: tins.id, quantity: 4 }];
  const { id, transfer_no } = await office.call('inventory.saveTransfer', { ...places, items });
  const { sale } = await tills[0]!.sell([tills[0]!.line(tins, 2)], [tills[0]!.pay('cash', 2000)]);
  await settle();
  const sendList = async (reference: string, quantity: number, place: number) => {
    const wanted = { reference, items: [{ product_id: ids[place]!, quantity }] };
    await send((await shops[place]!.call('warehouse.savePick', wanted)).id, shops[place]);
  };
  await steps({
    take: () => office.call('inventory.dispatchTransfer', { id }),
    sendTransfer: () => sendList(transfer_no, 4, 0),
    sendSale: (place = 0) => sendList(sale.receipt_no, 2, place),
    count: (quantity) => countGoods(there, ids[1]!, quantity),
    settle,
  });
  // Whatever the case left unsynced is exchanged now, since both computers must arrive at the same
  // level.
  await settle();
  const levels = tills.map((till, place) =>
    till.value(
      'SELECT quantity FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
      ids[place]!,
      shops[place]!.warehouseId,
    ),
  );
  for (const { db } of shops) assertConsistent(db);
  await close();
  expect(levels).toEqual([left, left]);
});

test.each([
  ['transfers', 'before'],
  ['transfers', 'after'],
  ['quotes', 'before'],
  ['quotes', 'after'],
])(
  'two %s that got one number leave the stock once, listed %s the computers heard of each other',
  async (kind, when) => {
    const { shops, settle, close } = await openSyncedShops(2, { type: 'warehouse' });
    const tills = shops.map(tillOf);
    const tins = await tills[0]!.product({ name: 'Tins', opening_stock: 30 });
    stockKeeperOf(shops[0]!).addWarehouse('Store');
    await settle();
    const work = [];
    for (const [i, at] of shops.entries()) {
      const till = tills[i]!;
      await till.openShifts(['owner']);
      // The tins were made on the first computer, so each one looks up its own id for them.
      const id = till.value<number>(`SELECT id FROM products WHERE name = 'Tins'`);
      const bin = { warehouse_id: at.warehouseId, code: 'A', is_active: true };
      const to_bin_id = insertRow(at.ctx(), 'warehouse_bins', bin, false);
      await at.call('warehouse.putaway', { product_id: id, quantity: 30, to_bin_id });
      const to_warehouse_id = till.value<number>(`SELECT id FROM warehouses WHERE name = 'Store'`);
      const places = { from_warehouse_id: at.warehouseId, to_warehouse_id };
      // The quantities differ, 4 on the first computer and 5 on the second, so that taking one
      // document for the other would show in the result.
      const items = [{ product_id: id, quantity: 4 + i }];
      let reference: string;
      let take: () => Promise<unknown>;
      if (kind === 'transfers') {
        const transfer = await at.call('inventory.saveTransfer', { ...places, items });
        reference = transfer.transfer_no;
        take = () => at.call('inventory.dispatchTransfer', { id: transfer.id });
      } else {
        const customer_id = await till.customer();
        const lines = items.map((item) => ({ ...item, unit_price: tins.selling_price }));
        const { invoice } = await at.call('invoices.save', { customer_id, lines });
        const quote = { customer_id, invoice_id: invoice.id };
        const paid = [till.pay('cash', tins.selling_price * (4 + i))];
        reference = invoice.invoice_no;
        // The sale is made from the invoice, and the id of the tins is replaced by the one this
        // computer uses.
        take = () => till.sell([till.line({ ...tins, id }, 4 + i)], paid, quote);
      }
      const list = () => at.call('warehouse.savePick', { reference, items });
      // Holds the list if it is made before the computers sync, or false if it is still to be made
      // after that.
      work.push({ at, id, reference, take, list, made: when === 'before' && (await list()) });
    }
    // The case rests on this: both documents were made without a sync in between and got the same
    // number.
    expect(work[0]!.reference).toBe(work[1]!.reference);
    await settle();
    for (const { at, take, list, made } of work) {
      // Each computer sends its list before it takes its own document, and neither syncs until
      // both are done.
      await send((made || (await list())).id, at);
      await take();
    }
    await settle();
    const left = work.map(({ id }, i) => tills[i]!.stock({ id }));
    for (const { db } of shops) assertConsistent(db);
    await close();
    // Both documents count, each of them once: 30 - 4 - 5 = 21 on either computer.
    expect(left).toEqual([21, 21]);
  },
);
