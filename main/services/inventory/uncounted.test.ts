/*
 * Takes goods with `track_stock` off through purchases, sales, refunds and a voided sale, and
 * checks that they end with no stock and that their cost stays out of Inventory, account 1200. A
 * new shop is opened before each test, and the till and the buyer both act on that one. Expected
 * ledger figures follow from the quantities and costs in the test itself, so changing one of these
 * changes the other.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';

/** Goods whose stock somebody has stopped counting. */

let shop: Shop;
let till: Till;
let buyer: Buyer;
beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  till = tillOf(shop);
  buyer = buyerOf(shop);
  await till.openShifts();
});
afterEach(() => shop.close());

const water = { name: 'Water', cost_price: 200, selling_price: 500, tax_rate_id: null };

test('they have no stock: buying and selling them leaves Inventory alone, and a later count begins anew', async () => {
  const goods = await till.product(water);
  const { id } = goods;
  const save = (fields: object) => shop.call('products.save', { ...water, id, ...fields });
  const still = { key: 'errors.catalog.still_in_stock' };
  await expect(save({ track_stock: false })).rejects.toMatchObject(still);
  // The bulk import doesn't reject as a whole: the same refusal comes back as the problem of its
  // row.
  const { rows } = await shop.call('products.importBulk', { rows: [{ name: 'Water', track_stock: 'no' }] });
  expect(rows[0]?.problem).toMatchObject(still);
  await shop.call('inventory.adjust', { product_id: id, quantity: -10, reason: 'adjustment' });
  await save({ track_stock: false });

  // 20 come in and 5 go back at 300 each, which leaves 4500. Of the 4 sold one is refunded, so 3
  // at 300 make the 900 in 5000, and 3600 stay in 5200.
  const order = await buyer.order([{ product_id: id, quantity: 20, unit_cost: 300 }]);
  await buyer.receive(order, [20]);
  await buyer.sendBack(order, [5]);
  const sold = await till.sell([till.line(goods, 4)], [till.pay('cash', 2000)]);
  await till.refund(sold, [1]);
  // Bought for 4500, of which 900 were sold.
  expect(till.ledger()).toMatchObject({ 5000: 900, 5200: 3600 });
  await save({ track_stock: false, cost_price: 400 });
  expect([till.stock(goods), till.ledger()['1200']]).toEqual([0, undefined]);

  // Counting starts from the typed cost: 11 at 400 make 4400.
  await shop.call('products.importBulk', { rows: [{ name: 'Water', track_stock: 'yes', stock: '11' }] });
  expect([till.stock(goods), till.ledger()['1200']]).toEqual([11, 4400]);
  assertConsistent(shop.db);
});

test('what an older version left them is no stock either', async () => {
  const goods = await till.product(water);
  // Written straight into the table, since saving the product would be refused while it has stock.
  shop.db.exec('UPDATE products SET track_stock = 0');
  const before = till.ledger();
  await shop.call('products.importPrices', { rows: [{ name: 'Water', cost: '3' }] });
  expect([till.stock(goods), till.ledger()]).toEqual([0, before]);
});

test('what a sale from before took is no stock when it is voided', async () => {
  const goods = await till.product(water);
  // All ten are sold, so that counting may stop; voiding the sale would bring them back.
  const sold = await till.sell([till.line(goods, 10)], [till.pay('cash', 5000)]);
  await shop.call('products.save', { ...water, id: goods.id, track_stock: false });
  await till.voidSale(sold.sale.id);
  expect([till.stock(goods), till.ledger()['1200']]).toEqual([0, undefined]);
  assertConsistent(shop.db);
});

test('as the ingredient of an option, or sold with one that is counted, each costs what it is', async () => {
  const [burger, cheese] = [await till.product(), await till.product({ name: 'Cheese' })];
  const uncounted = { track_stock: false, opening_stock: 0 };
  const [salt, salad] = [await till.product(uncounted), await till.product(uncounted)];
  const options = [cheese, salt].map(({ id, name }) => ({
    name,
    price: 0,
    ingredient_product_id: id,
    ingredient_quantity: 1,
  }));
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Extras',
    max_select: 2,
    options,
    product_ids: [burger.id, salad.id],
  });
  const modifiers = options.map(({ name }) => ({ name, price: 0 }));
  const lines = [till.line(burger, 2, { modifiers }), till.line(salad, 2, { modifiers })];
  const sold = await till.sell(lines, [till.pay('cash', 4000)]);
  assertConsistent(shop.db);
  await till.refund(sold, [1, 1]);
  // Kept after the refund are a burger, a salad, two cheese and two salt, at 600 each: 3600. The
  // salad and the salt aren't counted, so their 1800 comes out of 5200, and only the other 1800
  // has left Inventory.
  expect(till.ledger()).toMatchObject({ 5000: 3600, 5200: -1800, 1200: 10_200 });
  assertConsistent(shop.db);
});
