/*
 * Runs stock changes through the shop's own calls and compares the ledger they leave behind,
 * account by account, to show which of them count as capital, as a loss or gain, or as cost of
 * sales. Balances are in hundredths, debits above 0 and credits below, so 10 pieces at 6.00 read
 * as 6000 in 1200. A test sets up goods, changes them in a fixed order and then reads the ledger.
 * Days are made to pass by dating stored rows back, since the age of a movement or a count can
 * decide the account. The shop and its two helpers are shared by the tests and made anew for each.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { insertRow } from '../../db/rows.ts';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { updateSettings } from '../settings/settings.ts';

/**
 * Reassigned before each test, so the helpers below must read it when they are called and never
 * keep a copy.
 */
let shop: Shop;
let till: Till;
let buyer: Buyer;
// The shop has to be open first, because both helpers are built on it and act on the same
// database.
beforeEach(() => {
  shop = openShop({ modules: ['purchasing', 'accounting'] });
  till = tillOf(shop);
  buyer = buyerOf(shop);
});
// Each test also has to leave a consistent database, whatever it expects of the ledger. The check
// needs an open database, so it comes before the close.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * The reason helps to choose the account that stands against 1200: opening stock goes to 3000 and
 * damage to 5100, while a plain adjustment may end in either, depending on what happened to the
 * goods before.
 */
type Reason = 'adjustment' | 'damage' | 'opening_stock';
/**
 * The quantity is a difference and not a new total. For damage it is given above 0 and still takes
 * goods away: 2 of 10 pieces leave 4800 in 1200.
 */
const adjust = (goods: Goods, quantity: number, reason: Reason = 'adjustment') =>
  shop.call('inventory.adjust', { product_id: goods.id, quantity, reason });
/**
 * Saves the product with a new cost, which also revalues what is in stock. The selling price is
 * set to 10.00 along with it, whatever it was.
 */
const cost = ({ id, name }: Goods, cost_price: number) =>
  shop.call('products.save', { id, name, cost_price, selling_price: 1000 });
/**
 * Orders at 6.00 and receives in full into the shop's own warehouse. Tests that need another place
 * or price use the buyer directly. The extra fields go to the receipt, such as before_count for a
 * delivery that is entered after the goods were already counted or corrected.
 */
const deliver = async ({ id }: Goods, quantity: number, fields?: Parameters<Buyer['receive']>[2]) =>
  buyer.receive(
    await buyer.order([{ product_id: id, quantity, unit_cost: 600 }], { warehouse_id: shop.warehouseId }),
    [quantity],
    fields,
  );
/**
 * Takes a transfer from the shop through all its stages, in the order they depend on: it is saved,
 * leaves and arrives. It arrives in full, so a loss in these tests can only come from a later
 * count.
 */
async function send({ id: product_id }: Goods, quantity: number, to_warehouse_id: number): Promise<void> {
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id };
  const { id } = await shop.call('inventory.saveTransfer', { ...places, items: [{ product_id, quantity }] });
  await shop.call('inventory.dispatchTransfer', { id });
  await shop.call('inventory.receiveTransfer', { id });
}
/**
 * Counts a single product and gives each line of the count the same figure. Without a warehouse or
 * an is_opening, the call gets neither and falls back on its own defaults.
 */
async function count(
  { id }: Goods,
  counted_quantity: number,
  where: { warehouse_id?: number; is_opening?: boolean } = {},
): Promise<void> {
  const begun = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [id], ...where });
  const items = begun.items.map((line) => ({ id: line.id, counted_quantity }));
  await shop.call('inventory.saveCountItems', { count_id: begun.id, items });
  await shop.call('inventory.runCount', { id: begun.id });
  // The runner works on after the call has returned. A ledger that was read before it is idle
  // could lack what the count posts.
  await shop.app.countRunner.idle();
}

/**
 * Dates all movements back instead of moving the clock, so whatever is done next looks that many
 * days younger. Counted lines keep their dates here.
 */
const pass = (days: number) =>
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-${days} days')`,
  );

/** Each begins with 10 pieces at 6.00. */
test.each<[string, (goods: Goods) => Promise<unknown>, Record<string, number>]>([
  ['opening stock', async () => {}, { 1200: 6000, 3000: -6000 }],
  ['more opening stock', (goods) => adjust(goods, 5, 'opening_stock'), { 1200: 9000, 3000: -9000 }],
  ['damage', (goods) => adjust(goods, 2, 'damage'), { 1200: 4800, 3000: -6000, 5100: 1200 }],
  [
    'a correction weeks later',
    async (goods) => {
      // The two weeks make the difference: a correction on the first day is still part of the
      // first stock and goes to 3000, as the mistyped figures below show, but this one piece is a
      // gain of 600 in 5100.
      pass(14);
      await adjust(goods, 1);
    },
    { 1200: 6600, 3000: -6000, 5100: -600 },
  ],
  ['a short count', (goods) => count(goods, 7), { 1200: 4200, 3000: -6000, 5100: 1800 }],
  ['the right cost of opening stock', (goods) => cost(goods, 700), { 1200: 7000, 3000: -7000 }],
  [
    'a new cost of goods that came in later',
    async (goods) => {
      // Of the 8000 in 5100, 6000 are the 10 pieces that turned up late, and 2000 are the 1.00 by
      // which all 20 became dearer. The 6000 in 3000 stay as they were, unlike in the case before,
      // where the new cost came at once.
      pass(14);
      await adjust(goods, 10);
      await cost(goods, 700);
    },
    { 1200: 14_000, 3000: -6000, 5100: -8000 },
  ],
])('%s is in the ledger', async (_, change, expected) => {
  // A product begins with 10 pieces at 6.00 unless told otherwise, so the expected figures include
  // 6000 in 1200 and the same against it.
  await change(await till.product());
  expect(till.ledger()).toEqual(expected);
});

/** 10 pieces at 6.00, of which another number was typed first. */
test.each<[string, number, { is_bought?: boolean; set_to?: boolean }, Record<string, number>]>([
  ['too many', 100, { set_to: true }, { 3000: -6000 }],
  ['too few', 1, { set_to: true }, { 3000: -6000 }],
  ['too many, taken off', 100, {}, { 3000: -6000 }],
  ['too many that were paid as an expense', 100, { is_bought: true, set_to: true }, { 5200: -6000 }],
  ['too few that were paid as an expense', 1, { is_bought: true }, { 5200: -6000 }],
])('a mistyped first stock is no loss or gain once it is right: %s', async (_, typed, how, expected) => {
  // With set_to the quantity is the new total, and without it the difference, so both ways of
  // putting a figure right are covered.
  const { set_to = false, is_bought } = how;
  const { id } = await till.product({ opening_stock: typed, is_bought });
  // For 100 typed pieces the difference is 10 - 100 = -90, and for 1 it is 9. Either way 10 pieces
  // remain, worth 6000.
  const quantity = set_to ? 10 : 10 - typed;
  await shop.call('inventory.adjust', { product_id: id, quantity, set_to, reason: 'adjustment' });
  // What was paid as an expense has 5200 against it in place of 3000, and the correction has to go
  // to that same account. A remainder in 5100 would fail the exact comparison.
  expect(till.ledger()).toEqual({ 1200: 6000, ...expected });
});

// Both products open with 50 pieces, 60,000 together. Taking 45 off the mistyped one lowers 3000
// by 27,000 to 33,000, and the 30 that were used cost 18,000. What is left is 5 and 20 pieces, or
// 15,000.
test('what a kitchen has used up by hand in its first week is a cost, and what was mistyped there is none', async () => {
  const flour = { selling_price: 0, opening_stock: 50 };
  const [used, mistyped] = [await till.product(flour), await till.product(flour)];
  await adjust(mistyped, -45);
  // Only the second adjustment comes after these five days. Both have the same reason and
  // direction, so the order of these lines decides which one is a cost.
  pass(5);
  await adjust(used, -30);
  expect(till.ledger()).toEqual({ 1200: 15_000, 3000: -33_000, 5100: 18_000 });
});

test('what is missing of goods that have been sold is a loss, and an invoice for what was corrected is no gain', async () => {
  await till.openShifts(['owner']);
  const [sold, delivered] = [await till.product(), await till.product()];
  await till.sell([till.line(sold, 1)], [till.pay('cash', 1000)]);
  // This is the same day, but one piece has been sold by now, so the missing two are a loss of
  // 1200 and no mistyped first stock.
  await adjust(sold, -2);
  expect(till.ledger()).toMatchObject({ 3000: -12_000, 5100: 1200 });
  await adjust(delivered, 5);
  // The delivery takes the place of the 5 pieces that were just added by hand: stock stays at 15
  // and doesn't rise to 20. The supplier is owed 3000, and 3000 is back at the 12,000 that both
  // products opened with.
  await deliver(delivered, 5, { before_count: true });
  expect(till.stock(delivered)).toBe(15);
  expect(till.ledger()).toMatchObject({ 2000: -3000, 3000: -12_000, 5100: 1200 });
});

// Goods that begin with none get their first 5 pieces by a count or by a correction, and both ways
// put 3000 against capital.
test('the first stock and the first cost of a product are no gain', async () => {
  const [counted, corrected] = [
    await till.product({ opening_stock: 0 }),
    await till.product({ opening_stock: 0 }),
  ];
  await count(counted, 5);
  await adjust(corrected, 5);
  expect(till.ledger()).toEqual({ 1200: 6000, 3000: -6000 });
  // The 10 pieces have no cost at first, so they are worth nothing in the ledger. Their first cost
  // of 1.00 adds 1000 to both accounts.
  await cost(await till.product({ cost_price: 0 }), 100);
  expect(till.ledger()).toEqual({ 1200: 7000, 3000: -7000 });
});

// The opening count is worth 6000, and 5.00 as the right cost lowers it to 5000 on both sides. The
// eleventh piece is then a gain of 500, and the fall to 4.00 takes 1100 off all 11, which leaves
// 600 in 5100 and 3000 untouched.
test('the right cost of what the first count found is no loss, and that of what a later one found is', async () => {
  const goods = await till.product({ opening_stock: 0 });
  await count(goods, 10, { is_opening: true });
  await cost(goods, 500);
  expect(till.ledger()).toEqual({ 1200: 5000, 3000: -5000 });
  await count(goods, 11);
  await cost(goods, 400);
  expect(till.ledger()).toEqual({ 1200: 4400, 3000: -5000, 5100: 600 });
});

/** Each lets days go by, has goods delivered to the shop, transferred to the store or sent to another branch, or counts the shop, its store or another branch. People leave the tick as it is. */
type Step = number | ['delivery' | 'transfer' | 'sent' | 'shop' | 'store' | 'branch', number];
// The cases tell goods that were there or only moved from those that went missing. After 50 in the
// shop and 20 in the store, a shop with 30 has lost nothing, as the 20 are the ones it lacks. A
// branch that was sent 20 and counts 18 has lost 2, or 1200, but if it counts 30, the other 10
// were its own and add 6000 to 3000.
test.each<[string, Step[], Record<string, number>]>([
  ['a shop and its store on two weekends', [['shop', 30], 9, ['store', 20]], { 1200: 30_000, 3000: -30_000 }],
  [
    'a shop that was robbed between two counts',
    [['shop', 5], 7, ['store', 1], ['shop', 4]],
    { 1200: 3000, 3000: -3600, 5100: 600 },
  ],
  [
    'a new store that was filled from the shop, and no transfer entered',
    [['shop', 50], 90, ['store', 20], ['shop', 30]],
    { 1200: 30_000, 3000: -30_000 },
  ],
  [
    'a store that its shop was filled from later, and no transfer entered',
    [
      ['store', 60],
      ['shop', 20],
      ['store', 20],
      ['shop', 60],
    ],
    { 1200: 48_000, 3000: -48_000 },
  ],
  [
    'a branch that joins with its own stock',
    [['shop', 30], 90, ['branch', 20]],
    { 1200: 30_000, 3000: -30_000 },
  ],
  [
    'less than was sent to a new branch',
    [['shop', 50], 90, ['sent', 20], ['branch', 18]],
    { 1200: 28_800, 3000: -30_000, 5100: 1200 },
  ],
  [
    'a branch that joins with its own stock and was sent some',
    [['shop', 50], 90, ['sent', 20], ['branch', 30]],
    { 1200: 36_000, 3000: -36_000 },
  ],
  [
    'more than was delivered',
    [
      ['delivery', 20],
      ['shop', 28],
    ],
    { 1200: 16_800, 2000: -12_000, 3000: -4800 },
  ],
  [
    'what was delivered in two places',
    [
      ['delivery', 50],
      ['shop', 30],
      ['store', 20],
    ],
    { 1200: 30_000, 2000: -30_000 },
  ],
  [
    'less than was delivered to a new shop',
    [['delivery', 20], 90, ['shop', 18]],
    { 1200: 10_800, 2000: -12_000, 5100: 1200 },
  ],
  [
    'less than was sent to its store',
    [['delivery', 50], ['transfer', 20], 90, ['store', 18]],
    { 1200: 28_800, 2000: -30_000, 5100: 1200 },
  ],
])('what a shop began with is no profit, nor is it lost: it first counts %s', async (_, steps, expected) => {
  const goods = await till.product({ opening_stock: 0 });
  const store = stockKeeperOf(shop).addWarehouse('Store');
  // The call returns all branches, so the new one is picked out by its code.
  const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
  const branch_id = branches.find(({ code }) => code === 'MALL')!.id;
  // This warehouse belongs to the other branch, while the store is added through the shop's own
  // stock keeper.
  const branch = insertRow(shop.ctx(), 'warehouses', { code: 'MALL', name: 'Mall', branch_id });
  const places = { shop: shop.warehouseId, store, branch };
  // Hides the helper of the same name above, because the dates of counted lines must go back too.
  // With the movements alone moved, an earlier count would still look like one of today.
  const pass = (days: number) => {
    const earlier = (column: string) =>
      `${column} = strftime('%Y-%m-%dT%H:%M:%fZ', ${column}, '-${days} days')`;
    shop.db.exec(`UPDATE stock_movements SET ${earlier('created_at')};
      UPDATE stock_count_items SET ${earlier('applied_at')}`);
  };
  for (const step of steps) {
    if (typeof step === 'number') pass(step);
    else if (step[0] === 'delivery') await deliver(goods, step[1]);
    else if (step[0] === 'transfer') await send(goods, step[1], store);
    else if (step[0] === 'sent') await send(goods, step[1], branch);
    else {
      const warehouse_id = places[step[0]];
      // The answer depends on what has been counted so far, so it is asked right before each
      // count. Its were_there is passed on as the tick, and where nothing is asked it stays
      // undefined.
      const first = await shop.call('inventory.isFirstCount', { warehouse_id });
      await count(goods, step[1], { warehouse_id, is_opening: first?.were_there });
    }
  }
  expect(till.ledger()).toEqual(expected);
});

// Each begins with a count of 50 pieces, 30,000 in 1200 against 3000. A later delivery of 20
// leaves the stock alone and moves 12,000 of this from 3000 to what the supplier is owed. A right
// figure of 5 lowers both sides to 3000, whether it is typed or counted, and nothing is lost.
test.each<[string, (goods: Goods) => Promise<unknown>, Record<string, number>]>([
  [
    'a delivery that is entered later',
    (goods) => deliver(goods, 20, { before_count: true }),
    { 1200: 30_000, 2000: -12_000, 3000: -18_000 },
  ],
  [
    'the right figure, where one was mistyped',
    ({ id }) =>
      shop.call('inventory.adjust', {
        ...{ product_id: id, quantity: 5, set_to: true, reason: 'adjustment', before_count: 'ask' },
      }),
    { 1200: 3000, 3000: -3000 },
  ],
  ['the right figure of a second count', (goods) => count(goods, 5), { 1200: 3000, 3000: -3000 }],
])('%s changes what a first count found the shop to have begun with', async (_, correct, expected) => {
  const goods = await till.product({ opening_stock: 0 });
  await count(goods, 50, { is_opening: true });
  await correct(goods);
  expect(till.ledger()).toEqual(expected);
});

// The shop holds 10 of each. The store is found with 5 of the first on one day, then with 4 of it
// and 20 of the second. So 45 pieces were there to begin with, which is 27,000, and 44 remain,
// which is 26,400.
test('a full count of a new place may take two days: what is found on the second one was there, and what is missing since the first is lost', async () => {
  const warehouse_id = stockKeeperOf(shop).addWarehouse('Store');
  const goods = [await till.product({ opening_stock: 0 }), await till.product({ opening_stock: 0 })];
  for (const product of goods) await count(product, 10, { is_opening: true });
  const countStore = async (...found: (number | null)[]) => {
    const is_opening = (await shop.call('inventory.isFirstCount', { warehouse_id }))?.were_there;
    const { id, items } = await shop.call('inventory.startCount', { kind: 'full', warehouse_id, is_opening });
    // Lines are matched by product, as their order in the count is not relied on. A figure of null
    // leaves a line uncounted, which is not the same as finding 0.
    const counted = goods.map((product, place) => ({
      id: items.find((line) => line.product_id === product.id)!.id,
      counted_quantity: found[place] ?? null,
    }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: counted });
    await shop.call('inventory.runCount', { id });
    await shop.app.countRunner.idle();
  };
  await countStore(5, null);
  await countStore(4, 20);
  expect(till.ledger()).toEqual({ 1200: 26_400, 3000: -27_000, 5100: 600 });
});

test('people are asked about each part of a place that they begin to count, and not once it has been counted for a month', async () => {
  const [first, second] = [
    await till.product({ opening_stock: 0 }),
    await till.product({ opening_stock: 0 }),
  ];
  // The call answers null when there is nothing to ask, so anything else means that people are
  // asked.
  const isAsked = async ({ id }: Goods) =>
    (await shop.call('inventory.isFirstCount', { product_ids: [id] })) !== null;
  await count(first, 5, { is_opening: true });
  expect([await isAsked(first), await isAsked(second)]).toEqual([false, true]);
  // Only the first product has ever been counted. Once that count is 40 days old, the second is no
  // longer asked about either, so the question depends on the place and not just on the product.
  shop.db.exec(`UPDATE stock_count_items SET applied_at = DATE(applied_at, '-40 days')`);
  expect(await isAsked(second)).toBe(false);
});

/** Each received, or sold where below 0. */
test.each([
  ['sold some before that', [-5, 20]],
  ['has sold more since', [20, -25]],
])('a first count is no gain after a delivery, in a shop that %s', async (_, moves) => {
  // Stock isn't kept while the module is off, which lets the first case sell 5 pieces before there
  // are any. It has to be on again for the counts.
  updateSettings(shop.ctx(), { modules: { inventory: false } });
  await till.openShifts(['owner']);
  const goods = await till.product({ opening_stock: 0 });
  for (const quantity of moves) {
    if (quantity < 0) await till.sell([till.line(goods, -quantity)], [till.pay('cash', -quantity * 1000)]);
    else await deliver(goods, quantity);
  }
  updateSettings(shop.ctx(), { modules: { inventory: true } });
  await count(goods, 55);
  // The stock on record is 15 in one case and -5 in the other, so the count of 55 finds far more
  // than that, and none of it may be a gain. One more piece in the next count is a gain of 600.
  expect(till.ledger()).not.toHaveProperty('5100');
  await count(goods, 56);
  expect(till.ledger()).toMatchObject({ 1200: 33_600, 5100: -600 });
});

// The counter sells 5 it doesn't have, so it stands at -5 and a count of 10 finds 15 too many. The
// back room then has 5 of its 20, which is 15 too few. The two cancel out, and 15 pieces remain at
// 9000 with nothing in 5100.
test('what was carried from the store to the counter, and never entered, is no loss when both are counted', async () => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  await till.openShifts(['owner']);
  const goods = await till.product({ opening_stock: 0 });
  const place = { code: 'BACK', name: 'Back room', branch_id: shop.branchId, is_active: true };
  await shop.call('inventory.saveWarehouse', { ...place, purpose: 'store' });
  const warehouse_id = till.value<number>(`SELECT id FROM warehouses WHERE code = 'BACK'`);
  const order = await buyer.order([{ product_id: goods.id, quantity: 20, unit_cost: 600 }], { warehouse_id });
  await buyer.receive(order, [20]);
  await till.sell([till.line(goods, 5)], [till.pay('cash', 5000)]);
  await count(goods, 10);
  await count(goods, 5, { warehouse_id });
  expect(till.ledger()).toEqual({ 1000: 5000, 1200: 9000, 2000: -12_000, 4000: -5000, 5000: 3000 });
});

test('goods that get variants are in stock once when these are counted, and only what is missing is a loss', async () => {
  const { id } = await till.product();
  for (const name of ['M', 'S']) await shop.call('products.saveVariant', { product_id: id, name });
  // Fills the lines of the variants by position, null for one that isn't counted, and returns the
  // stock without a variant beside that of all variants.
  const countVariants = async (...quantities: (number | null)[]) => {
    const begun = await shop.call('inventory.startCount', { kind: 'full' });
    // On the shelf is nothing without a size, so that line stays empty.
    const lines = begun.items.filter(({ variant_id }) => variant_id);
    const items = lines.map((line, n) => ({ id: line.id, counted_quantity: quantities[n]! }));
    await shop.call('inventory.saveCountItems', { count_id: begun.id, items });
    await shop.call('inventory.runCount', { id: begun.id });
    await shop.app.countRunner.idle();
    const { stock_on_hand, variants_on_hand } = await shop.call('products.get', { id });
    return [stock_on_hand, variants_on_hand];
  };
  // The 4 pieces come out of the 10 without a size, and the other 6 may still belong to the size
  // that wasn't counted, so nothing is lost yet. Once both sizes have 4, the last 2 have no place
  // left and are a loss of 1200.
  expect(await countVariants(4, null)).toEqual([6, 4]);
  expect(till.ledger()).toEqual({ 1200: 6000, 3000: -6000 });
  expect(await countVariants(4, 4)).toEqual([0, 8]);
  expect(till.ledger()).toEqual({ 1200: 4800, 3000: -6000, 5100: 1200 });
});

// The 20% tax on 1000 is kept apart in 2100 and never enters the cost of the goods. The sale
// therefore takes exactly 1000 out of 1200, and the 200 stay to be claimed.
test('goods that were bought with tax and sold leave nothing in stock, and their tax where it is claimed', async () => {
  await till.openShifts(['owner']);
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 100, tax_rate: 20 }]);
  await buyer.receive(order, [10]);
  expect(till.ledger()).toEqual({ 1200: 1000, 2100: 200, 2000: -1200 });
  const sold = { id: goods.product_id, name: 'Goods', selling_price: 200 };
  await till.sell([till.line(sold, 10)], [till.pay('cash', 2000)]);
  expect(till.ledger()).toEqual({ 1000: 2000, 2100: 200, 2000: -1200, 4000: -2000, 5000: 1000 });
});

// A nail costs 1.499 of the smallest coin, and 2000 of them are in stock at 1 each. The other 998
// go to 5000 on receipt, so the sale takes out the 2000 that are there, and the full 2998 end up
// as cost.
test('goods that cost less than the smallest coin each leave nothing in stock either', async () => {
  await till.openShifts(['owner']);
  const nails = await buyer.product({ caseOf: 1000, cost_price: 0 });
  await buyer.receive(await buyer.order([{ ...nails, quantity: 2, unit_cost: 1499 }]), [2]);
  expect(till.ledger()).toEqual({ 1200: 2000, 2000: -2998, 5000: 998 });
  const sold = { id: nails.product_id, name: 'Nails', selling_price: 5 };
  await till.sell([till.line(sold, 2000)], [till.pay('cash', 10_000)]);
  expect(till.ledger()).toEqual({ 1000: 10_000, 2000: -2998, 4000: -10_000, 5000: 2998 });
});

// The goods come in at 1000 with 200 of freight and 200 of tax, so 1400 are owed. The supplier
// credits 1200, and the freight is still owed and becomes a cost in 5100.
test('goods that go back take their freight out of stock, which the supplier does not credit', async () => {
  const order = await buyer.order([
    { ...(await buyer.product()), quantity: 10, unit_cost: 100, tax_rate: 20 },
  ]);
  await buyer.receive(order, [10], { extra_costs: 200 });
  await buyer.sendBack(order, [10]);
  expect(till.ledger()).toEqual({ 2000: -200, 5100: 200 });
});

// Each part lists the quantities per order line, and a missing figure leaves that line alone. The
// parts of both cases add up to the 10 and 2 that were received.
test.each([
  ['at once', [[10, 2]]],
  ['in parts', [[3], [7, 1], [0, 1]]],
])(
  'a delivery that was entered at a wrong price and goes back %s leaves the goods at their cost',
  async (_, parts) => {
    await till.openShifts(['owner']);
    const goods = await till.product();
    const line = { product_id: goods.id, quantity: 10, unit_cost: 60_000 };
    const order = await buyer.order([line, { ...line, quantity: 2, unit_cost: 0 }]);
    await buyer.receive(order, [10, 2]);
    // The sale happens while the wrong price of 600.00 is mixed into the cost. When the delivery
    // has gone back, these 4 must have cost 2400 and the 6 that are left be worth 3600, as if it
    // had never come. Their refund then leaves only the opening stock.
    const sold = await till.sell([till.line(goods, 4)], [till.pay('cash', 4000)]);
    for (const part of parts) await buyer.sendBack(order, part);
    expect(till.ledger()).toEqual({ 1000: 4000, 1200: 3600, 3000: -6000, 4000: -4000, 5000: 2400 });
    await till.refund(sold, [4]);
    expect(till.ledger()).toEqual({ 1200: 6000, 3000: -6000 });
  },
);

// The 10 pieces left at 6.00, and the 10 in stock now cost 10.00. They must come back at 6000,
// which makes 16,000 and an average of 8.00. At today's cost it would be 20,000.
test.each<[string, (sold: CheckoutResult) => Promise<unknown>]>([
  ['return', (sold) => till.refund(sold, [10])],
  ['void', ({ sale }) => till.voidSale(sale.id)],
])('a %s after a dearer delivery brings the goods back at what they left for', async (_, takeBack) => {
  await till.openShifts(['owner']);
  const { id } = await till.product();
  const goods = { id, name: 'Lamp', selling_price: 1000 };
  const sold = await till.sell([till.line(goods, 10)], [till.pay('cash', 10_000)]);
  await buyer.receive(await buyer.order([{ product_id: id, quantity: 10, unit_cost: 1000 }]), [10]);
  await takeBack(sold);
  expect([till.ledger()[1200], (await shop.call('products.get', { id })).cost_price]).toEqual([16_000, 800]);
});

/** Each sends all 10 pieces away at 6.00, and returns what lets them arrive. */
test.each<[string, (goods: { product_id: number }, cellar: number) => Promise<() => Promise<unknown>>]>([
  [
    'a transfer',
    async (goods, cellar) => {
      const places = { from_warehouse_id: cellar, to_warehouse_id: shop.warehouseId };
      const { id } = await shop.call('inventory.saveTransfer', {
        ...places,
        items: [{ ...goods, quantity: 10 }],
      });
      await shop.call('inventory.dispatchTransfer', { id });
      // The goods are on their way by now. The receipt is handed back as a function, so that the
      // test can put a dearer delivery in between.
      return () => shop.call('inventory.receiveTransfer', { id });
    },
  ],
  [
    'a stock issue',
    async (goods, cellar) => {
      const places = { from_warehouse_id: cellar, to_warehouse_id: shop.warehouseId };
      const items = [{ ...goods, quantity: 10 }];
      // Issues have to be enabled in the settings before one is saved.
      updateSettings(shop.ctx(), { stock_issuing: { enabled: true } });
      const { id } = await shop.call('stockIssues.save', { purpose: 'sales', ...places, items });
      await shop.call('stockIssues.issue', { id });
      return () => shop.call('stockIssues.receive', { id });
    },
  ],
])('%s that arrives after a dearer delivery is still worth what it cost', async (_, send) => {
  const cellar = stockKeeperOf(shop).addWarehouse('Cellar');
  const { id } = await till.product({ opening_warehouse_id: cellar });
  const arrive = await send({ product_id: id }, cellar);
  const line = { product_id: id, quantity: 10, unit_cost: 1000 };
  // The delivery reaches the shop while the 10 pieces from the cellar are in neither place. They
  // still arrive at 6.00, so 6000 and 10,000 make an average of 8.00.
  await buyer.receive(await buyer.order([line], { warehouse_id: shop.warehouseId }), [10]);
  await arrive();
  expect([till.ledger()[1200], (await shop.call('products.get', { id })).cost_price]).toEqual([16_000, 800]);
});

// The sale has no cost to post. Once 1.00 is typed and the 4 are back, all 10 pieces are worth
// 1000 against 3000, with no gain left over from the 4 that left at nothing.
test('goods that left before anybody typed their cost are worth it once they are back', async () => {
  await till.openShifts(['owner']);
  const { id, name, selling_price } = await till.product({ cost_price: 0 });
  const sold = await till.sell([till.line({ id, name, selling_price }, 4)], [till.pay('cash', 4000)]);
  await shop.call('products.save', { id, name, selling_price, cost_price: 100 });
  await till.refund(sold, [4]);
  expect(till.ledger()).toEqual({ 1200: 1000, 3000: -1000 });
});

test.each(['stay sold', 'are voided', 'come back'])(
  'a cost without its decimal point is put right for goods that %s',
  async (then) => {
    await till.openShifts(['owner']);
    const goods = await till.product();
    // At the right cost, which the mistake doesn't touch.
    await till.sell([till.line(goods, 2)], [till.pay('cash', 2000)]);
    await cost(goods, 60_000);
    const sold = await till.sell([till.line(goods, 3)], [till.pay('cash', 3000)]);
    // Setting the cost right also has to reach the 3 pieces that were sold at 600.00. What follows
    // must bring them back at 6.00 and not at the cost they were sold for.
    await cost(goods, 600);
    if (then === 'are voided') await till.voidSale(sold.sale.id);
    if (then === 'come back') await till.refund(sold, [3]);
    // Either all 5 stay sold, or just the 2 from before the mistake, and these make up the whole
    // cost of sales at 6.00 each.
    const left = then === 'stay sold' ? 5 : 2;
    expect(till.ledger()).toMatchObject({ 1200: 6000 - left * 600, 3000: -6000, 5000: left * 600 });
    expect(till.value('SELECT cost_price FROM products WHERE id = ?', goods.id)).toBe(600);
  },
);

test('so is one that sizes follow, and the cost of a service is no loss of stock', async () => {
  await till.openShifts(['owner']);
  const shirt = await till.product({ opening_stock: 0 });
  const variant_id = await till.variant(shirt, 'Large');
  // Goes along with each save, so that the haircut stays a service without stock.
  const service = { product_type: 'service', opening_stock: 0 } as const;
  const haircut = await till.product(service);
  const setCosts = async (cost_price: number) => {
    await cost(shirt, cost_price);
    const { id, name, selling_price } = haircut;
    await shop.call('products.save', { ...service, id, name, selling_price, cost_price });
  };
  await setCosts(60_000);
  await till.sell([till.line(shirt, 3, { variant_id }), till.line(haircut)], [till.pay('cash', 4000)]);
  await setCosts(600);
  // A partial match wouldn't notice an extra account, so 5100 is taken out and checked by itself.
  const { 5100: lost, ...ledger } = till.ledger();
  // The shirts are put right: 3 cost 1800 and 7 are worth 4200. The haircut keeps the 60,000 that
  // its sale has posted against 5200, as a new cost of a service changes no stock.
  expect(ledger).toMatchObject({ 1200: 4200, 3000: -6000, 5000: 1800 + 60_000, 5200: -60_000 });
  expect(lost).toBeUndefined();
});

test.each(['void', 'return'])(
  'a %s takes back the cost that a later delivery told of goods',
  async (undone) => {
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
    await till.openShifts(['owner']);
    const goods = await till.product({ cost_price: 0, opening_stock: 0 });
    const sold = await till.sell([till.line(goods, 2)], [till.pay('cash', 2000)]);
    // The 2 pieces were sold without a cost and below zero. The delivery tells it, so 600 of its
    // 3000 go to 5000 and 8 pieces remain. Undoing the sale has to take those 600 back too, or 10
    // pieces would be worth just 2400.
    await buyer.receive(await buyer.order([{ product_id: goods.id, quantity: 10, unit_cost: 300 }]), [10]);
    expect(till.ledger()).toMatchObject({ 1200: 2400, 5000: 600 });
    await (undone === 'void' ? till.voidSale(sold.sale.id) : till.refund(sold, [2]));
    expect(till.ledger()).toEqual({ 1200: 3000, 2000: -3000 });
  },
);

test('a void weighs only what was sold into the cost, also where the sale had set a batch right', async () => {
  const milk = await till.product({ track_batches: true });
  // Selling a soup takes one milk out of stock, and the soup has none of its own.
  const bundle_items = [{ component_product_id: milk.id, quantity: 1 }];
  const soup = await till.product({ product_type: 'composite', bundle_items, opening_stock: 0 });
  // As when two computers received into it.
  shop.db.exec('UPDATE product_batches SET quantity = quantity + 4');
  await till.openShifts(['owner']);
  const { sale } = await till.sell([till.line(soup)], [till.pay('cash', 1000)]);
  await cost(milk, 300);
  // The sale also dealt with the 4 that the batch had too many. They were never sold, so the void
  // must not bring them back at 6.00 along with the one milk.
  await till.voidSale(sale.id);
  // Nine at 3.00 and one at 6.00.
  expect([till.ledger()[1200], till.value('SELECT cost_price FROM products WHERE id = ?', milk.id)]).toEqual([
    3300, 330,
  ]);
});

test('a delivery of one size leaves another size that was oversold at what its sale has posted', async () => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  await till.openShifts(['owner']);
  const shirt = await till.product({ cost_price: 1000, opening_stock: 0 });
  const [S, M] = [
    await till.variant(shirt, 'S', { opening_stock: 0 }),
    await till.variant(shirt, 'M', { opening_stock: 0 }),
  ];
  await till.sell([till.line(shirt, 3, { variant_id: S })], [till.pay('cash', 3 * shirt.selling_price)]);
  // M comes first, so the cost of the shirt changes while S is still at -3. The delivery of S must
  // then settle exactly the 3000 that its sale took out, which leaves the 3 of M at 3900.
  for (const [variant_id, unit_cost] of [
    [M, 1300],
    [S, 1000],
  ] as const) {
    const order = await buyer.order([{ product_id: shirt.id, variant_id, quantity: 3, unit_cost }]);
    await buyer.receive(order, [3]);
  }
  expect(till.ledger()[1200]).toBe(3900);
});

test('sizes that were opened without a cost are worth something once another size is bought', async () => {
  const shirt = await till.product({ cost_price: 0, opening_stock: 0 });
  // These 15 have no cost yet, so nothing is in the ledger for them until M arrives. Their rise to
  // 3750 is then capital, like other first costs, and comes on top of the 5000 paid for M.
  await till.variant(shirt, 'S', { opening_stock: 15 });
  const variant_id = await till.variant(shirt, 'M', { opening_stock: 0 });
  const order = await buyer.order([{ product_id: shirt.id, variant_id, quantity: 5, unit_cost: 1000 }]);
  await buyer.receive(order, [5]);
  // The average over all 20 is 2.50, which S follows.
  expect(till.ledger()).toEqual({ 1200: 8750, 2000: -5000, 3000: -3750 });
});

test('sizes that were sold before a delivery first tells their cost are no capital, but cost of sales', async () => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  await till.openShifts(['owner']);
  const shirt = await till.product({ cost_price: 0, opening_stock: 0 });
  const lines = [];
  for (const [name, sold] of Object.entries({ S: 3, M: 2 })) {
    const variant_id = await till.variant(shirt, name, { opening_stock: 0 });
    await till.sell([till.line(shirt, sold, { variant_id })], [till.pay('card', sold * 1000)]);
    // The lines are collected so that one delivery tells the cost of both sizes, each of which is
    // below zero by then.
    lines.push({ product_id: shirt.id, variant_id, quantity: 20, unit_cost: 130 });
  }
  await buyer.receive(await buyer.order(lines), [20, 20]);
  // Of the 40 pieces, 5 were sold beforehand and cost 650, and the other 35 are worth 4550.
  // Nothing may go to 3000, since neither size had a first stock.
  expect(till.ledger()).toEqual({ 1010: 5000, 1200: 4550, 2000: -5200, 4000: -5000, 5000: 650 });
});

test('a size that comes free beside others in stock is worth what the ledger says', async () => {
  const shirt = await till.product({ cost_price: 300, opening_stock: 0 });
  await till.variant(shirt, 'S', { opening_stock: 3 });
  const variant_id = await till.variant(shirt, 'M', { opening_stock: 0 });
  const order = await buyer.order([{ product_id: shirt.id, variant_id, quantity: 2, unit_cost: 0 }]);
  await buyer.receive(order, [2]);
  // The 2 free pieces are carried at 3.00 like the others, so 5 pieces make 1500. Nobody was paid
  // for them, and their 600 lower the cost in 5000.
  expect(till.ledger()).toEqual({ 1200: 1500, 3000: -900, 5000: -600 });
});
