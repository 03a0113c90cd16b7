/*
 * Checks how goods that people enter by hand as bought are booked, when the money for them is
 * recorded separately as an expense or a delivery. Each test enters goods through the shop's
 * channels, may then pay, sell, correct or receive a delivery, and compares the ledger, the profit
 * or the stock with worked figures. Debits are positive and credits negative in the ledger, and
 * amounts are in hundredths. A fresh shop with an open shift is set up before each test, and its
 * books are checked for consistency afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addRow } from '../../testing/addRow.ts';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../settings/clock.ts';

let shop: Shop;
let till: Till;
let buyer: Buyer;
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  buyer = buyerOf(shop);
  await till.openShifts(['owner']);
});
// The check must run before the database is closed, and it also covers what a test does not
// compare itself.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const CLOTH = { name: 'Wool', cost_price: 1000, selling_price: 0, tax_rate_id: null };
const BOUGHT = { is_bought: true };

/**
 * A material kept by the roll is created here without stock, which follows as rolls. The others
 * can bring theirs along through opening_stock.
 */
async function fabric(by_roll: boolean, first: { opening_stock?: number; is_bought?: boolean } = {}) {
  const material = { name: 'Wool', material_kind: 'fabric', cost_price: 1000, by_roll, ...first } as const;
  return (await shop.call('materials.save', material)).id;
}

async function roll(): Promise<number> {
  const product_id = await fabric(true);
  const wool = { product_id, roll_no: 'W-1', quantity: 30, cost_price: 1000 };
  await shop.call('materials.receiveRoll', { ...wool, ...BOUGHT });
  return product_id;
}

/**
 * Takes the money out of the drawer as an expense of today, so it counts in profit(), whose period
 * ends today. It books no goods, which is why the tests enter those separately.
 */
async function pay(amount: number): Promise<void> {
  const [category] = await shop.call('expenses.saveCategory', { name: 'Cloth' });
  await shop.call('expenses.save', {
    category_id: category!.id,
    amount,
    expense_date: today(shop.ctx()),
    from_drawer: true,
  });
}

async function profit(): Promise<number> {
  const period = { from: '2000-01-01', to: today(shop.ctx()) };
  return (await shop.call('accounting.profitLoss', period)).netProfit;
}

/** 30 metres at 10.00, paid out of the drawer. Each is added another way. */
test.each<[string, () => Promise<{ id: number; variant_id?: number }>]>([
  ['a roll', async () => ({ id: await roll() })],
  [
    'the first stock of a material',
    async () => ({ id: await fabric(false, { opening_stock: 30, ...BOUGHT }) }),
  ],
  ['the first stock of a product', () => till.product({ ...CLOTH, opening_stock: 30, ...BOUGHT })],
  [
    'the first stock of a variant',
    async () => {
      const product = await till.product({ ...CLOTH, opening_stock: 0 });
      // The stock belongs to the variant, so its id has to travel along for the sale to take the
      // goods from the right place.
      return {
        ...product,
        variant_id: await till.variant(product, 'Blue', { opening_stock: 30, ...BOUGHT }),
      };
    },
  ],
  [
    'goods that had no stock yet',
    async () => {
      const product = await till.product({ ...CLOTH, opening_stock: 0 });
      const set = { product_id: product.id, quantity: 30, set_to: true, reason: 'adjustment' } as const;
      await shop.call('inventory.adjust', { ...set, ...BOUGHT });
      return product;
    },
  ],
  [
    'what restocks goods that were sold out',
    async () => {
      const product = await till.product({ ...CLOTH, opening_stock: 5 });
      // Taking the 5 off with the reason they came in with cancels their opening entry. Otherwise
      // account 3000 would keep a balance, which the test below rules out.
      await shop.call('inventory.adjust', { product_id: product.id, quantity: -5, reason: 'opening_stock' });
      await shop.call('inventory.adjust', {
        product_id: product.id,
        quantity: 30,
        reason: 'adjustment',
        ...BOUGHT,
      });
      return product;
    },
  ],
  [
    'a batch',
    async () => {
      const product = await till.product({ ...CLOTH, opening_stock: 0, track_batches: true });
      await shop.call('products.saveBatch', {
        product_id: product.id,
        batch_no: 'B-1',
        quantity: 30,
        ...BOUGHT,
      });
      return product;
    },
  ],
])('%s that was paid as an expense costs only what is used of it', async (_, add) => {
  const { id, variant_id } = await add();
  await pay(30_000);
  const goods = { id, name: 'Suit', selling_price: 5000 };
  // 10 of the 30 are sold at 50.00 each, which brings 50,000 into the drawer.
  await till.sell([till.line(goods, 10, { variant_id })], [till.pay('cash', 50_000)]);

  // The drawer holds 50,000 less the 30,000 paid. The stock is worth 30,000 less 10 sold at 1000.
  expect(till.ledger()).toMatchObject({ 1000: 20_000, 1200: 20_000 });
  expect(till.ledger()).not.toHaveProperty('3000');
  // 50,000 from the sale less 10,000 for the goods used. If the purchase were not offset against
  // the expense, the whole 30,000 would weigh on the profit as well.
  expect(await profit()).toBe(40_000);
});

test('goods that were there before are no gain, in whichever place they are entered first', async () => {
  const { id } = await till.product({ ...CLOTH, opening_stock: 0 });
  const [shelf] = await shop.call('inventory.warehouses');
  const store = addRow(shop.db, 'warehouses', { name: 'Store' });
  for (const warehouse_id of [shelf!.id, store]) {
    const set = { product_id: id, warehouse_id, quantity: 10, set_to: true, reason: 'adjustment' } as const;
    // The second place is counted when the product already has stock in the first. Its 10 must
    // still go against 3000 like the others, not show up as a gain.
    await shop.call('inventory.adjust', { ...set, is_bought: false });
  }
  expect(till.ledger()).toEqual({ 1200: 20_000, 3000: -20_000 });
});

test('what goods have cost that were paid as an expense may be known later', async () => {
  const { id } = await till.product({ ...CLOTH, cost_price: 0, opening_stock: 30, ...BOUGHT });
  await pay(30_000);
  // CLOTH carries the cost of 1000, which replaces the 0 from before. The 30 pieces are then worth
  // 30,000 and cancel out the expense.
  await shop.call('products.save', { ...CLOTH, id });
  expect(await profit()).toBe(0);
});

test('new goods that two computers count for the first time are in stock once', async () => {
  const business = await openSyncedShops(2, { modules: ['accounting'] });
  await tillOf(business.shops[0]!).product({ ...CLOTH, opening_stock: 0 });
  await business.settle();
  for (const one of business.shops) {
    // Each computer looks the product up in its own database, by a name that both of them have
    // after the first settling.
    const { id } = one.db.prepare<{ id: number }>(`SELECT id FROM products WHERE name = 'Wool'`).get()!;
    const set = { product_id: id, quantity: 30, set_to: true, reason: 'adjustment' } as const;
    // Nothing is settled between the two counts, so neither computer knows of the other's 30.
    // Added up they would make 60 pieces and 60,000.
    await one.call('inventory.adjust', { ...set, ...BOUGHT });
  }
  await business.settle();
  for (const one of business.shops) {
    expect(tillOf(one).ledger()).toEqual({ 1200: 30_000, 5200: -30_000 });
    // The check after each test sees just the shop from the setup, so these databases are checked
    // here.
    assertConsistent(one.db);
  }
  await business.close();
});

test.each([0, 10])(
  'new goods that were mistyped cost nothing once that is put right, beside %i from before',
  async (older) => {
    const { id: product_id } = await till.product({ ...CLOTH, opening_stock: older });
    const adjust = { product_id, reason: 'adjustment' } as const;
    await shop.call('inventory.adjust', { ...adjust, quantity: 50, ...BOUGHT });
    // With 10 from before, the stock goes from 60 to 15. The 45 taken off reduce the 50,000 in
    // 5200 to 5000 instead of becoming a loss in 5100, though this call does not mention
    // is_bought.
    await shop.call('inventory.adjust', { ...adjust, quantity: older + 5, set_to: true });
    expect(till.ledger()).toMatchObject({ 5200: -5000 });
    expect(till.ledger()).not.toHaveProperty('5100');
  },
);

test('new goods that are taken off and added again, as on the way to another shelf, stay out of the costs', async () => {
  const { id: product_id } = await till.product({ ...CLOTH, opening_stock: 5 });
  // At this point the opening stock is the sole movement, so it alone becomes a month older than
  // the new goods.
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-1 month')`);
  const adjust = { product_id, reason: 'adjustment' } as const;
  await shop.call('inventory.adjust', { ...adjust, quantity: 20, ...BOUGHT });
  // Neither step says is_bought. The 20 must still leave 5200 and return to it, while the older 5
  // stay in 3000.
  for (const quantity of [-20, 20]) await shop.call('inventory.adjust', { ...adjust, quantity });
  expect(till.ledger()).toEqual({ 1200: 25_000, 3000: -5000, 5200: -20_000 });
});

test('a mistyped cost of goods that were bought is no gain once it is right', async () => {
  const { id } = await till.product({ ...CLOTH, cost_price: 10_000, opening_stock: 30, ...BOUGHT });
  // The value falls from 300,000 to 30,000. The difference has to leave the account that the
  // purchase was credited to, or the profit would be off by 270,000.
  await shop.call('products.save', { ...CLOTH, id });
  await pay(30_000);
  expect(await profit()).toBe(0);
});

test.each([0, 10])(
  'a roll whose delivery is entered as well is in stock once, beside %i metres from before',
  async (older) => {
    const product_id = await fabric(true);
    const add = (roll_no: string, quantity: number, is_bought: boolean) =>
      shop.call('materials.receiveRoll', { product_id, roll_no, quantity, cost_price: 1000, is_bought });
    if (older) await add('Old', older, false);
    await add('New', 30, true);
    const order = await buyer.order([{ product_id, quantity: 30, unit_cost: 1000 }]);
    const receive = (before_count: 'ask' | boolean) =>
      buyer.receive(order, [{ quantity: 30, batch_no: 'Delivered' }], { before_count });
    // Asking first refuses the delivery and reports that goods were entered by hand, so the caller
    // can decide whether they are the same ones.
    await expect(receive('ask')).rejects.toMatchObject({ code: 'before_count', details: { by_hand: true } });
    // Answering true lets the delivery take the place of the 30 entered by hand. The older roll
    // stays, and the 30,000 is now owed in 2000.
    await receive(true);
    expect(till.ledger()).toEqual({
      1200: 30_000 + older * 1000,
      2000: -30_000,
      ...(older && { 3000: -older * 1000 }),
    });
    const rolls = await shop.call('materials.rolls', { product_id });
    // The roll entered by hand may remain in the list with nothing on it, so empty rolls are left
    // out before comparing.
    expect(
      rolls.filter(({ quantity }) => quantity !== 0).map(({ roll_no, quantity }) => [roll_no, quantity]),
    ).toEqual([...(older ? [['Old', older]] : []), ['Delivered', 30]]);
  },
);

test('pieces that somebody added to a batch are no gain and no cost once their delivery is entered', async () => {
  const { id: product_id } = await till.product({ ...CLOTH, opening_stock: 0, track_batches: true });
  const batch = { product_id, batch_no: 'B-1', cost_price: 1000 };
  const { rows } = await shop.call('products.saveBatch', { ...batch, quantity: 10 });
  // Raising the batch from 10 to 34 adds 24 by hand. The delivery of 24 replaces exactly those, so
  // 34 remain and the first 10 keep their entry in 3000.
  await shop.call('products.saveBatch', { ...batch, id: rows[0]!.id, quantity: 34 });
  const order = await buyer.order([{ product_id, quantity: 24, unit_cost: 1000 }]);
  await buyer.receive(order, [{ quantity: 24, batch_no: 'B-2' }], { before_count: true });
  expect(till.ledger()).toEqual({ 1200: 34_000, 2000: -24_000, 3000: -10_000 });
});

test('new goods that somebody counted are no gain and no cost once their delivery is entered', async () => {
  const { id: product_id } = await till.product({ ...CLOTH, opening_stock: 0 });
  const set = { product_id, quantity: 30, set_to: true, reason: 'adjustment' } as const;
  await shop.call('inventory.adjust', { ...set, ...BOUGHT });
  const order = await buyer.order([{ product_id, quantity: 30, unit_cost: 1000 }]);
  await buyer.receive(order, [30], { before_count: true });
  // The credit in 5200 from the count must be gone completely, since toEqual would not accept an
  // extra account.
  expect(till.ledger()).toEqual({ 1200: 30_000, 2000: -30_000 });
});

test('a list that says what goods had at the start adds nothing to those that were entered as new', async () => {
  const wool = await till.product({ ...CLOTH, sku: 'W1', opening_stock: 10, ...BOUGHT });
  await shop.call('inventory.adjust', { product_id: wool.id, quantity: 20, reason: 'adjustment', ...BOUGHT });
  const rows = [{ code: 'W1', name: 'Wool', stock: '10' }];
  // The file speaks of the start, when there were 10, and those are already booked. Adding them
  // again would give 40, and taking them as the present stock would give 10.
  await shop.call('products.importBulk', { rows, stock_in_file: 'opening' });
  expect(till.stock(wool)).toBe(30);
});
