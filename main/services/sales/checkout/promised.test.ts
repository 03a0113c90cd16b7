/*
 * Runs sales through a test shop to check what checkout accepts when a parked sale, lay-by, quote
 * or table order fixed the goods or price earlier, and which floor and stock limits still hold.
 * Each test starts from a fresh shop with a lamp at 1000, then typically makes a promise, changes
 * the product and rings it up by passing the held sale's or invoice's id. Refusals are matched by
 * message or by the permission asked for, successes by totals and remaining stock. The shop, till
 * and lamp are shared variables, set anew before each test.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { addDays } from '../../../../shared/days.ts';
import { insertRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { restaurantOf } from '../../../testing/restaurant.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';

let shop: Shop;
let till: Till;
let lamp: Goods;

beforeEach(async () => {
  shop = openShop({ type: 'restaurant', modules: ['layby', 'promotions'] });
  till = tillOf(shop);
  await till.openShifts(['owner', 'cashier']);
  lamp = await till.product({ name: 'Lamp', opening_stock: 20 });
});
// The consistency check reads the database, so it has to come before the shop is closed.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Sales rung up as the cashier show which steps need a permission that this user lacks.
 */
const as = 'cashier';
const BELOW = { message: 'Lamp: Price is below the minimum allowed price' };
const needs = (permission: string) => ({ code: 'authorization_required', details: { permission } });
const cash = (amount: number) => [till.pay('cash', amount)];
/**
 * Saves under the lamp's id but leaves the `lamp` variable as it was, so `till.line(lamp)` still
 * asks 1000 after a price change, like a till that has not reloaded.
 */
const change = (fields: Parameters<Till['product']>[0]) =>
  till.product({ id: lamp.id, name: 'Lamp', ...fields });
/**
 * With 300 paid down on 1000, 700 is left to pay when the goods are collected.
 */
const layby = async (fields = {}) =>
  shop.call(
    'layby.create',
    {
      lines: [till.line(lamp, 1, fields)],
      customer_id: await till.customer(),
      total: 1000,
      deposit: 300,
      payment_method_id: till.methodId('cash'),
    },
    { as },
  );

describe('what was promised', () => {
  test.each([
    ['off sale', () => change({ is_active: false })],
    ['deleted', () => shop.call('products.delete', { id: lamp.id })],
  ])('is sold although the product is %s since, and nothing more of it', async (_, retire) => {
    const lines = [till.line(lamp)];
    const parked = await shop.call('sales.hold', { lines, total: 1000 }, { as });
    const { id: laidBy } = await layby();
    const { invoice } = await shop.call('invoices.save', {
      customer_id: await till.customer(),
      lines: [{ product_id: lamp.id, quantity: 1 }],
    });
    await retire();
    // Two lines of one lamp meet a promise of one. The first uses it up, the second finds a
    // remaining quantity of 0 and is treated as an ordinary sale of a retired product.
    await expect(
      till.sell([...lines, till.line(lamp)], cash(2000), { as, held_sale_id: parked.id }),
    ).rejects.toMatchObject({ message: expect.stringContaining('Lamp') });
    await till.sell(lines, cash(1000), { as, held_sale_id: parked.id });
    await till.sell(lines, cash(700), { as, held_sale_id: laidBy });
    await till.sell(lines, cash(1000), { invoice_id: invoice.id });
    // 20 lamps less one each for the parked sale, the lay-by and the quote.
    expect(till.stock(lamp)).toBe(17);
  });

  test('costs no more than when the lay-by began, and a cashier needs nobody for it', async () => {
    const { id } = await layby();
    await change({ selling_price: 1200 });
    // Without the lay-by's id, 1000 is just a typed price below today's 1200.
    await expect(till.sell([till.line(lamp)], cash(1000), { as })).rejects.toMatchObject(
      needs('sale.price_override'),
    );
    // One below the agreed 1000 no longer counts as the agreed price: the promise then covers the
    // goods alone, and the price needs the right again.
    await expect(
      till.sell([till.line(lamp, 1, { unit_price: 999 })], cash(999), { as, held_sale_id: id }),
    ).rejects.toMatchObject(needs('sale.price_override'));
    expect((await till.sell([till.line(lamp)], cash(700), { as, held_sale_id: id })).sale.total).toBe(1000);
  });

  // Today's price, the promotion's percentage and the expected total. The third row gives 1600
  // less 50 % = 800, which beats the agreed 1000; in the first, 1200 is dearer, so 1000 stands.
  test.each([
    [1200, 0, 1000],
    [800, 0, 800],
    [1600, 50, 800],
  ])(
    'on a lay-by of 1000 costs what it would at %i less %i %%, if that is less, also where the till has not heard of it',
    async (selling_price, value, total) => {
      const { id } = await layby();
      await change({ selling_price });
      if (value) await shop.call('promotions.save', { name: 'Sale', kind: 'percentage', value });
      const sold = await till.sell([till.line(lamp, 1, { laid_by: true })], cash(total - 300), {
        as,
        held_sale_id: id,
      });
      expect(sold.sale).toMatchObject({ total, balance_due: 0 });
    },
  );

  // 5 × 1000 plus 7 × 900 makes the 11,300 laid by. Of that, 4 and 7 are collected: 3200 + 6300 =
  // 9500, less the deposit of 300, is the 9200 paid.
  test('keeps its price under a promotion that began since, and beside another promise of the same goods', async () => {
    const begun = {
      lines: [till.line(lamp, 5), till.line(lamp, 7, { discount_percent: 10 })],
      customer_id: await till.customer(),
      total: 11_300,
      deposit: 300,
      payment_method_id: till.methodId('cash'),
      authorized_by: await till.approval('sale.discount'),
    };
    const { id } = await shop.call('layby.create', begun, { as });
    await change({ selling_price: 1200, is_active: false });
    await shop.call('promotions.save', { name: 'Sale', kind: 'percentage', value: 20 });
    // The promotion's discount is left out when the promise is looked up, so this line asks 1000
    // and matches the five at full price. Counted in, it would ask 800, match neither agreed price
    // and need a right.
    const offered = till.line(lamp, 4, { unit_price: 1000, promotion_id: 1, discount_amount: 800 });
    const agreed = till.line(lamp, 7, { unit_price: 1000, discount_percent: 10 });
    const sold = await till.sell([offered, agreed], cash(9200), { as, held_sale_id: id });
    expect(sold.items.map(({ line_total }) => line_total)).toEqual([3200, 6300]);
  });

  // This is why collecting a lay-by at its agreed price asks for no right again.
  test('is tested when the lay-by begins', async () => {
    await expect(layby({ unit_price: 500 })).rejects.toMatchObject(needs('sale.price_override'));
    await expect(layby({ discount_percent: 50 })).rejects.toMatchObject(needs('sale.discount'));
  });

  test('at a table is paid, although the dish is sold out, off the menu or dearer by now', async () => {
    const restaurant = await restaurantOf(shop);
    const fish = await restaurant.dish({ name: 'Fish', opening_stock: 1, minimum_price: 900 });
    const order = await restaurant.cooking(await restaurant.table('T1'), fish, fish, restaurant.burger);
    await till.product({ id: fish.id, selling_price: 1500, minimum_price: 1200, is_active: false });
    await shop.call('products.delete', { id: restaurant.burger.id });
    expect((await restaurant.pay(order, as)).sale.total).toBe(3000);
    // One fish in stock and two on the order: the bill is still paid, and stock goes below zero.
    expect(till.stock(fish)).toBe(-1);
  });
});

describe('the minimum price', () => {
  beforeEach(() => change({ minimum_price: 900 }));

  // The 11 % off the whole sale brings 1000 to 890, under the floor of 900.
  test.each([
    ['a line’s discount', { discount_percent: 50 }, {}],
    ['a typed price', { unit_price: 899 }, {}],
    ['the whole sale’s discount', {}, { order_discount_percent: 11 }],
  ])('holds for %s', async (_, line, sale) => {
    await expect(till.sell([till.line(lamp, 1, line)], cash(1000), sale)).rejects.toMatchObject(BELOW);
  });

  test.each(['a lay-by', 'a quote'])('holds for a discount on the whole sale of %s', async (kind) => {
    // Makes a new promise for each attempt, so the refused sale and the accepted one don't depend
    // on each other.
    const ring = async (sale: object) => {
      const held = kind === 'a lay-by' ? await layby() : null;
      const { invoice } = await shop.call('invoices.save', {
        customer_id: await till.customer(),
        lines: [{ product_id: lamp.id, quantity: 1 }],
      });
      const from = held ? { held_sale_id: held.id } : { invoice_id: invoice.id };
      return till.sell([till.line(lamp)], cash(1000), { ...from, ...sale });
    };
    await expect(ring({ order_discount_percent: 11 })).rejects.toMatchObject(BELOW);
    // Exactly 900 is allowed, as the minimum itself is not below the minimum.
    expect((await ring({ order_discount_percent: 10 })).sale.total).toBe(900);
  });

  test('lets the owner’s own offers and a give-away go below', async () => {
    // A give-away without a reason would be refused, whatever the price.
    await till.sell([till.line(lamp, 1, { is_comp: true, discount_reason: 'Goodwill' })], []);
    await shop.call('customerGroups.save', { name: 'Trade' });
    const group_id = till.value('SELECT MAX(id) FROM customer_groups');
    await shop.call('customerGroups.setPrices', { product_id: lamp.id, prices: [{ group_id, price: 700 }] });
    const customer_id = await till.customer({ customer_group_id: group_id });
    // 700 is this customer's own catalogue price, so it does not count as a typed price and the
    // minimum is not applied.
    await till.sell([till.line(lamp, 1, { unit_price: 700 })], cash(700), { customer_id });
    await shop.call('promotions.save', { name: 'Half', kind: 'percentage', value: 50 });
    expect((await till.sell([till.line(lamp)], cash(500))).sale.total).toBe(500);
  });
});

test('tiles, scans and carts show what checkout can take: unexpired goods of the selling point', async () => {
  const place = (fields: object) =>
    insertRow(shop.ctx(), 'warehouses', { branch_id: shop.ctx().branchId, ...fields });
  // Must run before Back is added: Back is then the one default warehouse, and the lookup of
  // `shopId` by `is_default = 0` finds the shop's own.
  shop.db.prepare(`UPDATE warehouses SET purpose = 'selling', is_default = 0`).run();
  const back = place({ name: 'Back', code: 'BACK', purpose: 'store', is_default: true });
  const inBatches = { track_batches: true, track_expiry: true, opening_stock: 0 };
  const pot = await till.product({ name: 'Pot', barcode: 'POT-1', ...inBatches });
  const shopId = till.value('SELECT id FROM warehouses WHERE is_default = 0');
  // Of these 28 pots, 3 can be sold: 5 expired yesterday and 20 lie in the store room.
  for (const [warehouse_id, quantity, days] of [
    [shopId, 3, 9],
    [shopId, 5, -1],
    [back, 20, 9],
  ] as const) {
    await shop.call('products.saveBatch', {
      product_id: pot.id,
      batch_no: `B${quantity}`,
      quantity,
      warehouse_id,
      expiry_date: addDays(today(), days),
    });
  }
  const [tile] = await shop.call('products.search', { q: 'Pot', for_sale: true });
  const scanned = await shop.call('products.byBarcode', { barcode: 'POT-1', for_sale: true });
  const [inCart] = await shop.call('products.inCart', { product_ids: [pot.id] });
  expect([tile, scanned?.product, inCart?.product].map((row) => row?.stock_on_hand)).toEqual([3, 3, 3]);
  await expect(till.sell([till.line(pot, 4)], cash(4000))).rejects.toMatchObject({
    code: 'insufficient_stock',
  });
  await till.sell([till.line(pot, 3)], cash(3000));
  // `till.stock` also counts the expired and stored pots, so 28 less 3 leaves 25.
  expect(till.stock(pot)).toBe(25);
});
