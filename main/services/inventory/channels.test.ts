/*
 * Exercises the inventory channels, and the batch channels of products, against a real shop
 * database: adjustments, stock levels, the list of movements, warehouses with bins, and batches.
 * Each test gets a new shop with one product, rice, that costs 250 and has no stock yet. Helpers
 * insert products and places directly and book stock through recordMovement, while the behaviour
 * under test goes through shop.call. Results are read back from the channels' answers, or from the
 * tables where a channel does not show them.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';

import { insertRow, type RowData } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { findInconsistencies } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { momentOf, today } from '../../testing/today.ts';
import { updateSettings } from '../settings/settings.ts';
import { recordMovement } from './movements.ts';
import type { MovementRow } from './records.ts';

let shop: Shop;
let rice: number;
beforeEach(() => {
  shop = openShop({ type: 'wholesale', modules: ['warehouse'] });
  rice = addProduct({ name: 'Rice', sku: 'RICE', cost_price: 250 });
});
afterEach(() => shop.close());

/**
 * Inserts the row without going through the products channel, so no stock is booked with it. Ids
 * rise in the order of the calls, which the paging test relies on.
 */
function addProduct(data: RowData<'products'>): number {
  return insertRow(shop.ctx(), 'products', { name: 'Something', ...data });
}

function addPlace(name: string, data: RowData<'warehouses'> = {}): number {
  return insertRow(shop.ctx(), 'warehouses', { code: name, name, ...data });
}

/**
 * The sign chooses the type: a positive quantity is booked as a purchase, any other as a sale.
 * Going through recordMovement keeps the levels in step with the movements, which a plain insert
 * would not.
 */
function stock(product_id: number, quantity: number, warehouse_id = shop.warehouseId, variant_id?: number) {
  const movement_type = quantity > 0 ? 'purchase' : 'sale';
  recordMovement(shop.ctx(), { product_id, variant_id, warehouse_id, quantity, movement_type });
}

/**
 * The default quantity of 0 is itself refused as no change, so a test has to give its own quantity
 * to get anything booked.
 */
const adjust = (input: Partial<ChannelInput<'inventory.adjust'>>) =>
  shop.call('inventory.adjust', { product_id: rice, quantity: 0, reason: 'adjustment', ...input });
const movements = () => shop.call('inventory.movements', {}).then(({ rows }) => rows);

describe('an adjustment', () => {
  // From a stock of 7, a plain quantity is added with its sign, and set_to books the difference,
  // so 10 gives 3. A write-off such as damage takes its positive quantity off, so 4 gives -4,
  // while set_to 5 still gives -2.
  test.each([
    [{ quantity: 10, set_to: true }, 3],
    [{ quantity: -2 }, -2],
    [{ quantity: 4, reason: 'damage' }, -4],
    [{ quantity: 5, set_to: true, reason: 'damage' }, -2],
  ] as const)('%o of 7 changes the stock by %d', async (input, change) => {
    stock(rice, 7);
    const { rows } = await adjust({ ...input, note: 'shelf' });
    expect(rows[0]).toMatchObject({ product_id: rice, quantity: 7 + change });
    const [movement] = await movements();
    expect(movement).toMatchObject({ quantity: change, unit_cost: 250, note: 'ADJ-000001 — shelf' });
  });

  test('sets no stock by a count that something was sold after', async () => {
    stock(rice, 7);
    // booked_so_far is the stock the books showed when the count was made. Object.assign yields a
    // type that TypeScript does not check for surplus properties.
    const count = (quantity: number, booked_so_far: number) =>
      adjust(Object.assign({ quantity, set_to: true }, { booked_so_far }));
    stock(rice, -1);
    // The books are at 6 after the sale, so a count based on 7 is refused. Setting 6 regardless
    // would ignore the piece sold since. The next count names the current 6 and goes through.
    await expect(count(6, 7)).rejects.toMatchObject({ code: 'overtaken' });
    expect((await count(5, 6)).rows[0]).toMatchObject({ quantity: 5 });
  });

  test('sets no batch by a count that something was sold after', async () => {
    const batch = { product_id: rice, batch_no: 'A', quantity: 5 };
    const { id } = (await shop.call('products.saveBatch', batch)).rows[0]!;
    await adjust({ batch_id: id, quantity: -5, reason: 'damage' });
    // The damage emptied the batch, so it holds 0 and not the 5 this count was based on. Without
    // the refusal, 4 pieces would reappear.
    const counted = Object.assign({ ...batch, id, quantity: 4 }, { booked_so_far: 5 });
    await expect(shop.call('products.saveBatch', counted)).rejects.toMatchObject({ code: 'overtaken' });
  });

  test.each([
    [{ quantity: 0 }, 'no change'],
    [{ quantity: 7, set_to: true, reason: 'damage' }, 'no change'],
    [{ quantity: 8, set_to: true, reason: 'expiry' }, 'a write-off that adds stock'],
    [{ quantity: -8 }, 'more than there is'],
    [{ quantity: 1, warehouse_id: 999 }, 'no such warehouse'],
    [{ quantity: 1, variant_id: 999 }, 'no such variant'],
    [{ quantity: 1, product_id: 999 }, 'no such product'],
  ] as const)('%o is refused as %s and takes no number', async (input, _why) => {
    // One movement exists before the refused call, which is why exactly one is expected after it.
    stock(rice, 7);
    await expect(adjust(input)).rejects.toMatchObject({
      code: expect.stringMatching(/validation|not_found|insufficient_stock/),
    });
    expect(await movements()).toHaveLength(1);
    // The first adjustment to succeed gets number 1, which shows that the refused one left no gap
    // in the numbering.
    await adjust({ quantity: 1 });
    expect((await movements())[0]?.note).toBe('ADJ-000001');
  });

  test('puts nothing into stock that is not kept there', async () => {
    const product_id = addProduct({ name: 'Haircut', track_stock: 0 });
    await expect(adjust({ product_id, quantity: 5 })).rejects.toMatchObject({
      key: 'errors.inventory.not_kept_in_stock',
    });
  });

  test('takes only the reasons that people can choose', async () => {
    // The cast gets a reason past the compiler that its type does not allow, so that the check at
    // run time is what refuses it.
    const reason = 'sale' as 'damage';
    await expect(adjust({ quantity: 1, reason })).rejects.toMatchObject({ code: 'validation' });
  });

  test('goes below zero where the till may', async () => {
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
    // Rice has no stock here, so taking one off leads straight to -1. Without the setting, taking
    // off more than there is gets refused, as in the table above.
    expect((await adjust({ quantity: -1 })).rows[0]).toMatchObject({ quantity: -1 });
  });

  test('repeated with the same request key is done once', async () => {
    const input = { quantity: 5, request_key: 'one press of Apply' };
    const first = await adjust(input);
    // Stock changes between the two calls, to 6. The repeated call must still give the first
    // answer with 5, so it cannot have been worked out anew.
    stock(rice, 1);
    expect(await adjust(input)).toEqual(first);
    // One movement is from the adjustment and one from stock(). A third would mean that the
    // repeated request was booked again.
    expect(await movements()).toHaveLength(2);
  });

  test('of a batch happens where the batch lies', async () => {
    const cellar = addPlace('Cellar');
    const { rows } = await shop.call('products.saveBatch', {
      product_id: rice,
      batch_no: 'B1',
      quantity: 6,
      warehouse_id: cellar,
    });
    const batch_id = rows[0]!.id;
    const expired = { batch_id, quantity: 6, reason: 'expiry', note: 'Expired batch B1' } as const;
    const beans = addProduct({ name: 'Beans' });
    // The batch is of rice and lies in the cellar. Naming another product or warehouse along with
    // it is refused, not silently overridden.
    for (const other of [{ product_id: beans }, { warehouse_id: shop.warehouseId }]) {
      await expect(adjust({ ...expired, ...other })).rejects.toMatchObject({ code: 'not_found' });
    }
    await adjust({ batch_id, quantity: 4, set_to: true });
    // These 5 belong to no batch. The cellar now holds 9, of which 4 are in the batch, so the two
    // figures can be told apart.
    stock(rice, 5, cellar);
    await adjust({ batch_id, quantity: 6, set_to: true });
    // The 6 is compared with the 4 in the batch, which gives 2 and brings the cellar to 11.
    // Compared with the 9 in the cellar it would have been -3.
    expect((await movements())[0]).toMatchObject({ quantity: 2, after_quantity: 11 });
    await adjust(expired);
    expect((await movements())[0]).toMatchObject({ warehouse_id: cellar, batch_id, after_quantity: 5 });
    // A batch with nothing left in it drops out of the list, while the 5 loose ones remain in the
    // cellar.
    expect((await shop.call('products.batches', {})).rows).toEqual([]);
  });
});

describe('levels', () => {
  test('add up variants and warehouses, and filter and sort by the sum', async () => {
    const cellar = addPlace('Cellar');
    const shirt = addProduct({ name: 'shirt', reorder_level: 5 });
    const large = addRow(shop.db, 'product_variants', { product_id: shirt });
    const soap = addProduct({ name: 'Soap', reorder_level: 5 });
    addProduct({ name: 'Delivery', track_stock: false });
    // Added as plain floating-point numbers, 2.1 and 2.2 come to 4.300000000000001, but the list
    // has to show exactly 4.3.
    stock(shirt, 2.1);
    stock(shirt, 2.2, cellar, large);
    stock(soap, 9);
    const names = async (query: ChannelInput<'inventory.levels'>) => {
      const { rows, total } = await shop.call('inventory.levels', query);
      expect(total).toBe(rows.length);
      return rows.map((row) => [row.name, row.quantity]);
    };
    // Without a sort the newest product comes first. Delivery is missing because no stock is kept
    // of it.
    expect(await names({})).toEqual([
      ['Soap', 9],
      ['shirt', 4.3],
      ['Rice', 0],
    ]);
    expect(await names({ sort: 'quantity', dir: 'asc' })).toEqual([
      ['Rice', 0],
      ['shirt', 4.3],
      ['Soap', 9],
    ]);
    // With a warehouse chosen, quantity is what lies there, and products with nothing there are
    // still listed with 0. Equal quantities put the newer product first.
    expect(await names({ sort: 'quantity', dir: 'desc', warehouseId: cellar })).toEqual([
      ['shirt', 2.2],
      ['Soap', 0],
      ['Rice', 0],
    ]);
    expect(await names({ sort: 'quantity', warehouseId: cellar, outOnly: true })).toEqual([
      ['Soap', 0],
      ['Rice', 0],
    ]);
    // Upper and lower case make no difference, or shirt would come after Soap.
    expect(await names({ sort: 'name', warehouseId: cellar })).toEqual([
      ['Rice', 0],
      ['shirt', 2.2],
      ['Soap', 0],
    ]);
    const here = await shop.call('inventory.levels', { warehouseId: cellar, search: 'shirt' });
    // quantity follows the chosen warehouse, while stock_on_hand stays the sum over all places.
    expect(here.rows).toMatchObject([{ quantity: 2.2, stock_on_hand: 4.3 }]);
    // The 4.3 shirts are below their reorder level of 5. Rice was given no level and does not
    // count as low, even at 0.
    expect(await names({ lowOnly: true })).toEqual([['shirt', 4.3]]);
    expect(await names({ outOnly: true, warehouseId: cellar, search: 'S' })).toEqual([['Soap', 0]]);
    expect(await shop.call('inventory.lowStock', {})).toMatchObject([{ name: 'shirt', quantity: 4.3 }]);
    const at = { product_ids: [shirt, shirt, 999], warehouse_ids: [cellar] };
    // A product asked for twice is answered once, and an unknown one gets 0 instead of an error.
    // The shirt has 0 because the 2.2 in the cellar belong to its variant.
    expect(await shop.call('inventory.stockAt', at)).toMatchObject([
      { product_id: shirt, warehouse_id: cellar, quantity: 0 },
      { product_id: 999, warehouse_id: cellar, quantity: 0 },
    ]);
  });

  test('every page of a list holds its own rows, counted from either end', async () => {
    for (const name of ['B', 'c', 'A', 'B', 'D', 'E']) addProduct({ name });
    const pages = async (query: ChannelInput<'inventory.levels'>) => {
      const found: number[] = [];
      // Seven products fill four pages of two, the last one half, and the fifth page must come
      // back empty.
      for (const page of [1, 2, 3, 4, 5]) {
        const { rows } = await shop.call('inventory.levels', { ...query, page, pageSize: 2 });
        found.push(...rows.map((row) => row.product_id));
      }
      // Subtracting the id of rice leaves 0 for rice and 1 to 6 for the others in the order they
      // were added.
      return found.map((id) => id - rice);
    };
    expect(await pages({})).toEqual([6, 5, 4, 3, 2, 1, 0]);
    expect(await pages({ sort: 'name' })).toEqual([3, 4, 1, 2, 5, 6, 0]);
    // Products 4 and 1 are both called B. The newer one comes first in either direction, so this
    // is not simply the ascending list turned round.
    expect(await pages({ sort: 'name', dir: 'desc' })).toEqual([0, 6, 5, 2, 4, 1, 3]);
    for (const [nth, quantity] of Object.entries({ 2: 3, 4: 0.1, 5: 3 })) stock(rice + Number(nth), quantity);
    // The four products without stock count as 0 and come first, newest to oldest, followed by 0.1
    // and the two with 3.
    expect(await pages({ sort: 'quantity' })).toEqual([6, 3, 1, 0, 4, 5, 2]);
    expect(await pages({ sort: 'quantity', dir: 'desc' })).toEqual([5, 2, 4, 6, 3, 1, 0]);
  });
});

test('movements tell their route, and are found by product, note, day and type', async () => {
  const supplier = addRow(shop.db, 'suppliers', { name: 'Mill' });
  const order = addRow(shop.db, 'purchase_orders', { supplier_id: supplier });
  const receipt = addRow(shop.db, 'goods_receipts', { purchase_order_id: order });
  const given = { product_id: rice, warehouse_id: shop.warehouseId };
  // The receipt leads to the order and the order to the supplier, which is how the movement can
  // name Mill as the place the goods came from.
  const goods_receipt = { reference_type: 'goods_receipt', reference_id: receipt, note: 'GRN 100%' };
  recordMovement(shop.ctx(), { ...given, quantity: 9, movement_type: 'purchase', ...goods_receipt });
  recordMovement(shop.ctx(), { ...given, quantity: -1, movement_type: 'damage' });
  // Half an hour before midnight tests the edge of the day: the search for 31 March below must
  // still include it.
  shop.db
    .prepare('UPDATE stock_movements SET created_at = ? WHERE quantity = -1')
    .run(momentOf('2026-03-31T23:30'));

  expect(await movements()).toMatchObject([
    { product_name: 'Rice', user_name: 'Ada Owner', from_place: 'Main Store', to_place: null },
    { from_place: 'Mill', to_place: 'Main Store' },
  ]);
  const count = async (query: ChannelInput<'inventory.movements'>) =>
    (await shop.call('inventory.movements', query)).total;
  expect(await count({ search: '0%' })).toBe(1);
  // The percent sign is taken literally. As a wildcard, this would have matched the 100% in the
  // note.
  expect(await count({ search: '%0' })).toBe(0);
  expect(await count({ search: 'rice' })).toBe(2);
  expect(await count({ from: '2026-03-31', to: '2026-03-31' })).toBe(1);
  expect(await count({ type: 'damage', userId: shop.ctx().user!.id })).toBe(1);
  const notes = await shop.call('inventory.movements', { sort: 'note' });
  // The movement without a note comes last.
  expect(notes.rows.map((row) => row.note)).toEqual(['GRN 100%', null]);
  for (const sort of ['product_name', 'warehouse_name', 'user_name', 'note', 'created_at', 'quantity']) {
    expect(await count({ sort, dir: 'desc' })).toBe(2);
  }
});

test('movements can be read page by page in every order, whichever of them are wanted', async () => {
  const cellar = addPlace('Cellar');
  const oil = addProduct({ name: 'Oil' });
  for (let i = 0; i < 40; i++) {
    // The remainders mix two products, two places, and entries by the owner, a cashier or nobody.
    // Quantities run from 1 to 5 and repeat, so pages are cut in the middle of equal values, and
    // every sixth note is missing.
    recordMovement(shop.ctx(i % 9 === 0 ? null : i % 5 === 0 ? 'cashier' : 'owner'), {
      product_id: i % 3 ? rice : oil,
      warehouse_id: i % 4 ? shop.warehouseId : cellar,
      // One of few purchases, so that both ways of finding a page are taken.
      movement_type: i % 20 === 7 ? 'purchase' : 'opening_stock',
      quantity: 1 + ((i * 7) % 5),
      note: i % 6 ? `Shelf ${i % 7}` : undefined,
    });
  }
  const sorts = ['created_at', 'quantity', 'before_quantity', 'after_quantity', 'note'] as const;
  const names = ['product_name', 'warehouse_name', 'user_name', 'movement_type'] as const;
  const filters = [
    {},
    { type: 'purchase' },
    { warehouseId: cellar },
    { search: 'shelf 3' },
    { search: 'oil' },
  ] as const;
  for (const filter of filters) {
    // The unpaged answer in the default order serves as the reference for which rows must turn up.
    const all = await shop.call('inventory.movements', filter);
    for (const sort of [...sorts, ...names]) {
      for (const dir of ['asc', 'desc'] as const) {
        const rows: MovementRow[] = [];
        for (let page = 1; rows.length < all.total; page++) {
          rows.push(
            ...(await shop.call('inventory.movements', { ...filter, sort, dir, page, pageSize: 7 })).rows,
          );
          // 40 rows at 7 a page need 6 pages. If pages came back empty, the loop would not reach
          // the total, and this ends it.
          expect(page).toBeLessThan(8);
        }
        const about = JSON.stringify({ ...filter, sort, dir });
        // Comparing the ids finds rows that were repeated or skipped between pages. The sort
        // compares them as text, which does no harm as both sides are sorted alike.
        expect(rows.map((row) => row.id).sort(), about).toEqual(all.rows.map((row) => row.id).sort());
        const values = rows.map((row) => row[sort]);
        const filled = values.filter((value) => value !== null);
        const up = filled.toSorted((a, b) => (a < b ? -1 : a > b ? 1 : 0));
        const missing = values.filter((value) => value === null);
        // Empty values stand at the end in both directions, so they are kept apart while the rest
        // is reversed.
        expect(values, about).toEqual([...(dir === 'asc' ? up : up.reverse()), ...missing]);
      }
    }
  }
});

describe('warehouses and bins', () => {
  test('a new default takes the mark from the old one, and the other tills hear of both', async () => {
    const list = await shop.call('inventory.saveWarehouse', {
      code: ' cellar ',
      name: 'Cellar',
      is_default: true,
    });
    // The code is trimmed and put in capitals. A place saved without a purpose becomes a store.
    expect(list.map((place) => [place.code, place.is_default, place.purpose])).toEqual([
      ['CELLAR', 1, 'store'],
      ['MAIN-STORE', 0, 'selling'],
    ]);
    const queued = shop.db.prepare(`SELECT payload_json FROM sync_queue WHERE entity = 'warehouses'`).all();
    const marks = queued.map((row) => JSON.parse(String(row.payload_json)).is_default);
    // Both rows must be queued. If just the new default were sent, another till would end up with
    // two warehouses marked.
    expect(marks.sort()).toEqual([0, 1]);
  });

  test('what does not exist is refused, and leaves no trace', async () => {
    const place = { code: 'X', name: 'X' };
    const missing = { code: 'not_found' };
    await expect(shop.call('inventory.saveWarehouse', { ...place, id: 999 })).rejects.toMatchObject(missing);
    await expect(shop.call('inventory.saveWarehouse', { ...place, branch_id: 999 })).rejects.toMatchObject(
      missing,
    );
    const bin = { warehouse_id: shop.warehouseId, code: ' a1 ' };
    await expect(shop.call('inventory.saveBin', { ...bin, id: 999 })).rejects.toMatchObject(missing);
    await expect(shop.call('inventory.saveBin', { ...bin, warehouse_id: 999 })).rejects.toMatchObject(
      missing,
    );
    expect(shop.db.prepare(`SELECT 1 FROM audit_logs WHERE entity = 'warehouse'`).all()).toEqual([]);
    // The list holds this one bin, so the refused calls before it added none.
    expect(await shop.call('inventory.saveBin', bin)).toMatchObject([{ code: 'A1', is_active: 1 }]);
  });
});

describe('batches', () => {
  const save = (batch: Partial<ChannelInput<'products.saveBatch'>>) =>
    shop.call('products.saveBatch', { product_id: rice, batch_no: 'B1', ...batch });

  test('of the first stock are told apart by their expiry dates, which corrects no stock and posts nothing', async () => {
    const [opening] = (await save({ quantity: 30 })).rows;
    const posted = () => shop.db.prepare('SELECT COUNT(*) AS entries FROM journal_entries').get();
    const before = posted();
    // Naming from_batch_id moves part of an existing batch into a new one. The new batch takes
    // over the cost of 250 but has its own expiry date.
    const part = { from_batch_id: opening!.id, batch_no: 'B2', expiry_date: '2030-01-01' };
    // The answer of the first one got lost.
    const sent = { ...part, quantity: 20, request_key: 'one-press' };
    await save(sent);
    // Sent again with the same key, it gives the same result. Done a second time it would need 20
    // from a batch that has 10 left.
    expect((await save(sent)).rows).toMatchObject([
      { batch_no: 'B2', quantity: 20, expiry_date: '2030-01-01', cost_price: 250 },
      { batch_no: 'B1', quantity: 10, expiry_date: null },
    ]);
    await expect(save({ ...part, quantity: 11 })).rejects.toMatchObject({ code: 'insufficient_stock' });
    await expect(save({ ...part, quantity: -1 })).rejects.toMatchObject({ code: 'validation' });
    // The goods stay in stock at the same cost, so the split must add no journal entry.
    expect(posted()).toEqual(before);
    expect(findInconsistencies(shop.db)).toEqual([]);
  });

  test('are told apart while the goods are counted, which leaves the count as it is', async () => {
    const [opening] = (await save({ quantity: 30 })).rows;
    const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [rice] });
    await shop.call('inventory.saveCountItems', {
      count_id: id,
      items: [{ id: items[0]!.id, counted_quantity: 28, age: 0 }],
    });
    // The split comes after the 28 were counted but before the count is run. It moves goods
    // between batches without changing their sum, so the count still applies.
    await save({ from_batch_id: opening!.id, batch_no: 'B2', expiry_date: '2030-01-01', quantity: 20 });
    await shop.call('inventory.runCount', { id });
    // The count is worked off in the background, so the levels are read once the runner has
    // finished.
    await shop.app.countRunner.idle();
    const levels = shop.db.prepare('SELECT quantity FROM inventory_levels WHERE product_id = ?').all(rice);
    expect(levels).toEqual([{ quantity: 28 }]);
  });

  test('bring their quantity in and change it through movements', async () => {
    const { rows } = await save({ quantity: 30 });
    const id = rows[0]!.id;
    expect((await save({ id, quantity: 25 })).rows).toMatchObject([{ quantity: 25, product_name: 'Rice' }]);
    // Changing just the expiry date books nothing, which is why two movements are expected below
    // and not three.
    await save({ id, expiry_date: '2030-01-01' });
    expect((await movements()).map((row) => [row.movement_type, row.quantity])).toEqual([
      ['adjustment', -5],
      ['opening_stock', 30],
    ]);
    const beans = addProduct({ name: 'Beans' });
    // The batch belongs to rice, so naming beans along with its id finds nothing.
    await expect(save({ id, product_id: beans, quantity: 1 })).rejects.toMatchObject({ code: 'not_found' });
    await expect(save({ id, supplier_id: 999 })).rejects.toMatchObject({ code: 'not_found' });
    await expect(save({ supplier_id: 999 })).rejects.toMatchObject({ code: 'not_found' });
    await expect(save({ id, quantity: -1 })).rejects.toMatchObject({ code: 'validation' });
  });

  test('that expire today or did already are listed as expiring', async () => {
    const day = (days: number) => addDays(today(), days);
    // Yesterday, today and tomorrow lie on both sides of the limit. The batch without a date must
    // appear in neither list.
    for (const days of [-1, 0, 1])
      await save({ batch_no: `in ${days}`, expiry_date: day(days), quantity: 1 });
    await save({ batch_no: 'never', quantity: 1 });
    const { rows } = await shop.call('products.batches', { expiringWithinDays: 0 });
    // A limit of 0 days includes today and what has already expired. This list has the later date
    // first, while inventory.expiring starts with the earliest.
    expect(rows.map((row) => row.batch_no)).toEqual(['in 0', 'in -1']);
    const soon = await shop.call('inventory.expiring', { withinDays: 1 });
    expect(soon.map((row) => row.batch_no)).toEqual(['in -1', 'in 0', 'in 1']);
  });
});
