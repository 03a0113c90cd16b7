/*
 * Exercises the register of numbered units from registration through sale, refund, receipt,
 * write-off and transfer. Before each test a fresh shop gets one product tracked by serial number,
 * with three pieces in stock and no numbers on record, so a test must register or receive numbers
 * before it can use them. Some steps go through the channels, while others call the register's
 * functions directly, which change numbers but move no stock. Steps build on each other within a
 * test, so their order matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import { tillOf } from '../../testing/till.ts';
import { receiptContext } from '../sales/receipts/context.ts';
import { recordMovement } from './movements.ts';
import { receiveSerials, releaseSerials, sellSerials } from './serials.ts';

let shop: Shop;
let phone: number;
beforeEach(() => {
  shop = openShop({ modules: ['serials'] });
  phone = insertRow(shop.ctx(), 'products', { name: 'Phone', track_serials: true, warranty_days: 30 });
  // These three pieces are the ceiling for registration, which refuses more numbers than the
  // warehouse has stock. Expected counts below rest on this quantity.
  recordMovement(shop.ctx(), {
    product_id: phone,
    warehouse_id: shop.warehouseId,
    movement_type: 'purchase',
    quantity: 3,
  });
});
afterEach(() => shop.close());

const register = (...serials: string[]) => shop.call('serials.register', { product_id: phone, serials });
/**
 * Without `for_sale` this lists numbers in stock in any warehouse, sorted by serial, so a number
 * that has landed elsewhere still shows up.
 */
const onShelf = async () =>
  (await shop.call('serials.available', { product_id: phone })).map(({ serial }) => serial);
/**
 * Calls the register directly, so a refusal is thrown synchronously and the stock level stays as
 * it was.
 */
const sell = (sale_id: number, quantity: number, ...serials: string[]) =>
  sellSerials(shop.ctx(), { product_id: phone, serials, quantity, sale_id, sale_item_id: 1, name: 'Phone' });

test('numbers are registered for units on the shelf, each once', async () => {
  await expect(register('ab 1', 'AB1')).rejects.toMatchObject({ key: 'errors.serials.s_list_twice' });
  // The blank entry is dropped before counting, so three texts add two numbers.
  expect(await register('ab 1', '', 'b2')).toEqual({ added: 2 });
  await expect(register('AB1')).rejects.toMatchObject({ key: 'errors.serials.s_already_record_product' });
  // Two known and two new numbers make 4, over the 3 in stock, so there is room for 3 - 2 = 1.
  await expect(register('C3', 'D4')).rejects.toMatchObject({
    params: { onShelf: '3', known: '2', count: '1' },
  });
  expect(await onShelf()).toEqual(['AB1', 'B2']);
});

test('the till offers the pieces of its own warehouse, and one recorded elsewhere comes back to it', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const cellar = stockKeeperOf(shop).addWarehouse('Cellar');
  await register('HERE');
  stockKeeperOf(shop).move(phone, 1, undefined, cellar);
  // Registration checks the stock of the warehouse it is given, so the piece has to be in the
  // cellar before its number can be registered there.
  await shop.call('serials.register', { product_id: phone, serials: ['THERE'], warehouse_id: cellar });
  const offered = async () =>
    (await shop.call('serials.available', { product_id: phone, for_sale: true }))
      .filter(({ elsewhere }) => !elsewhere)
      .map(({ serial }) => serial);
  expect(await offered()).toEqual(['HERE']);
  const goods = { id: phone, name: 'Phone', selling_price: 1000 };
  // Selling rewrites the unit's warehouse to that of the sale, which is why the refund brings
  // THERE back among the till's own pieces instead of to the cellar.
  const sold = await till.sell([till.line(goods, 1, { serials: ['THERE'] })], [till.pay('cash', 1000)]);
  await till.refund(sold, [1]);
  expect(await offered()).toEqual(['HERE', 'THERE']);
});

test('a sale takes exactly its numbers, and a refund puts the newest back', async () => {
  await register('A1', 'B2', 'C3');
  const sale = addRow(shop.db, 'sales');
  // In turn: too few numbers, a fractional quantity that no count of numbers can equal, one number
  // twice once normalised, and a number not on record. Each is refused before a unit is updated,
  // so all three can still be sold below.
  for (const [quantity, ...serials] of [
    [2, 'A1'],
    [1.5, 'A1'],
    [2, 'A1', 'a1'],
    [1, 'Z9'],
  ] as const) {
    expect(() => sell(sale, quantity, ...serials)).toThrow();
  }
  sell(sale, 3, 'a1', 'B2', 'C3');
  expect(() => sell(sale, 1, 'A1'), 'sold already').toThrow(/already been sold/);
  expect(await shop.call('serials.lookup', { serial: 'a' })).toMatchObject([
    { serial: 'A1', product_name: 'Phone', under_warranty: true },
  ]);
  // No number is named and the variant fits all three equally, so the highest id wins: C3,
  // registered last.
  expect(
    releaseSerials(shop.ctx(), sale, { sale_item_id: 1, product_id: phone, variant_id: null, quantity: 1 }),
  ).toBe(1);
  expect(await onShelf()).toEqual(['C3']);
  // Without a returned line there is no limit, so both units still sold are released. That also
  // clears their sale and warranty, as the lookup then shows.
  expect(releaseSerials(shop.ctx(), sale)).toBe(2);
  expect(await shop.call('serials.lookup', { serial: 'A1' })).toMatchObject([
    { sale_id: null, under_warranty: false },
  ]);
});

test('a receipt brings as many numbers as units', () => {
  const received = {
    product_id: phone,
    warehouse_id: shop.warehouseId,
    goods_receipt_id: addRow(shop.db, 'goods_receipts'),
    supplier_id: null,
    name: 'Phone',
  };
  // The count is checked before anything is stored, so X1 is still new when the full delivery
  // follows.
  expect(() => receiveSerials(shop.ctx(), { ...received, serials: ['X1'], quantity: 2 })).toThrow(
    /2 received/,
  );
  receiveSerials(shop.ctx(), { ...received, serials: ['X1', 'X2'], quantity: 2 });
});

test('a number follows its variant: it is registered, sold, printed and returned with it', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const product = await till.product({ name: 'Phone X', product_type: 'serialized', opening_stock: 0 });
  const variants: Record<string, number> = {};
  for (const [name, serials] of [
    ['Black', ['B1', 'B2']],
    ['White', ['W1']],
  ] as const) {
    // Registration compares against the variant's own stock, so each variant opens with as many
    // pieces as it has numbers.
    variants[name] = await till.variant(product, name, { opening_stock: serials.length });
    await shop.call('serials.register', {
      product_id: product.id,
      variant_id: variants[name],
      serials: [...serials],
    });
  }
  const line = (name: string, ...serials: string[]) =>
    till.line(product, serials.length, { name, variant_id: variants[name], serials });
  await expect(till.sell([line('White', 'B1')], [till.pay('cash', 1000)])).rejects.toMatchObject({
    key: 'errors.serials.of_other_variant',
  });
  const sold = await till.sell([line('White', 'W1'), line('Black', 'B1')], [till.pay('cash', 2000)]);
  expect(receiptContext(shop.ctx(), sold.sale.id).items.map((item) => item.serials)).toEqual([
    ['W1'],
    ['B1'],
  ]);
  // Returns one piece of the first line, the white one. B1 stays sold, and B2 never left.
  await till.refund(sold, [1], { refund_method_id: till.methodId('cash') });
  const left = await shop.call('serials.available', { product_id: product.id });
  expect(left.map(({ serial }) => serial)).toEqual(['B2', 'W1']);
  assertConsistent(shop.db);
});

test('numbers leave with the pieces that are written off or sent to another warehouse', async () => {
  await register('A1', 'B2');
  const adjust = (quantity: number, ...numbers: string[]) =>
    shop.call('inventory.adjust', { product_id: phone, quantity, reason: 'damage', serials: numbers });
  // Two numbers for one piece are refused, and A1 has to remain in stock for the next adjustment
  // to take it.
  await expect(adjust(-1, 'A1', 'B2')).rejects.toMatchObject({ key: 'errors.serials.more_than_pieces' });
  await adjust(-1, 'a1');
  expect(await onShelf()).toEqual(['B2']);

  const cellar = insertRow(shop.ctx(), 'warehouses', { code: 'C', name: 'Cellar' });
  // Two pieces travel but only one is named: a transfer accepts fewer numbers than pieces, never
  // more.
  const { id } = await shop.call('inventory.saveTransfer', {
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: cellar,
    items: [{ product_id: phone, quantity: 2, serials: ['B2'] }],
  });
  await shop.call('inventory.dispatchTransfer', { id });
  expect(await onShelf()).toEqual([]);
  await shop.call('inventory.receiveTransfer', { id });
  expect(await shop.call('serials.available', { product_id: phone })).toMatchObject([
    { serial: 'B2', warehouse_id: cellar },
  ]);

  // A count doesn't ask: what it finds missing is struck off by hand, and may turn up again.
  await shop.call('serials.writeOff', { product_id: phone, serials: ['B2'] });
  expect(await onShelf()).toEqual([]);
  expect(await shop.call('search.global', { q: 'B2' })).toMatchObject([{ subtitle: 'Written off' }]);
  const again = { product_id: phone, warehouse_id: cellar, serials: ['B2'] };
  // Striking off moved no stock, so the cellar still holds two pieces with no number in stock, and
  // a written-off number may be registered again.
  expect(await shop.call('serials.register', again)).toEqual({ added: 1 });
});

test('whichever piece arrives of a short transfer can be sold, and one that turns up is registered again', async () => {
  await register('A1', 'B2', 'C3');
  const cellar = stockKeeperOf(shop).addWarehouse('Cellar');
  const send = async (arrived: number, ...serials: string[]) => {
    const { id } = await shop.call('inventory.saveTransfer', {
      from_warehouse_id: shop.warehouseId,
      to_warehouse_id: cellar,
      items: [{ product_id: phone, quantity: serials.length, serials }],
    });
    await shop.call('inventory.dispatchTransfer', { id });
    // The receipt refers to lines by id, which has to be read back from the saved transfer.
    const { items } = await shop.call('inventory.getTransfer', { id });
    const received = [{ item_id: items[0]!.id, quantity: arrived }];
    await shop.call('inventory.receiveTransfer', { id, received });
  };
  await send(1, 'A1', 'B2');
  // One piece arrived, but nobody said which, so both numbers land in the cellar while C3 never
  // left.
  expect(await onShelf()).toEqual(['A1', 'B2', 'C3']);
  await send(0, 'C3');
  // When nothing arrives, the number is written off instead of landing.
  expect(await onShelf()).toEqual(['A1', 'B2']);

  // All three pieces have left this warehouse, so its stock is 0 and C3 would be refused without
  // this added piece.
  await shop.call('inventory.adjust', { product_id: phone, quantity: 1, reason: 'adjustment' });
  expect(await register('C3')).toEqual({ added: 1 });
});
