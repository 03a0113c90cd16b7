/*
 * Checks that two computers agree on average costs, and on the value of Inventory, after stock and
 * costs were changed on either of them. Each test changes goods through the shops and tills,
 * sometimes with a false clock, and reads the outcome through afterSync. Product and sale ids
 * belong to one computer, so they are looked up again on the other before it acts. Work that the
 * other must know about is settled first, and work that should collide is left unsent.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buyerOf } from '../../testing/buyer.ts';
import type { Shop } from '../../testing/shop.ts';
import type { Till } from '../../testing/till.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { updateSettings } from '../settings/settings.ts';

/** What one computer does to the average cost of goods, another works out from their movements. */

let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

/**
 * Orders the lines and receives them in full. The quantities are matched to the lines by position,
 * so both must keep the same order.
 */
async function receive(
  shop: Shop,
  lines: { product_id: number; variant_id?: number; quantity: number; unit_cost: number }[],
) {
  const buyer = buyerOf(shop);
  await buyer.receive(
    await buyer.order(lines),
    lines.map(({ quantity }) => quantity),
  );
}

/**
 * A product without variants still gives a row, with null for the variant. A product with several
 * gives one row for each.
 */
const COSTS = `SELECT p.cost_price AS product, v.cost_price AS variant
  FROM products p LEFT JOIN product_variants v ON v.product_id = p.id`;

test.each<
  [
    string,
    { product: number; variant?: number },
    (shop: Shop, till: TwoComputers['tills'][0]) => Promise<unknown>,
  ]
>([
  [
    'a variant that was in stock at the cost of its product',
    { product: 1500, variant: 1500 },
    async (shop, till) => {
      const { id: product_id } = await till.product({ opening_stock: 0, cost_price: 1000 });
      await shop.call('products.saveVariant', { product_id, name: 'Large', opening_stock: 5 });
      const variant_id = till.value<number>('SELECT id FROM product_variants');
      // The variant's five took the product's 1000, so (5 × 1000 + 5 × 2000) / 10 = 1500, for the
      // variant and the product alike.
      await receive(shop, [{ product_id, variant_id, quantity: 5, unit_cost: 2000 }]);
    },
  ],
  [
    'a variant whose product got another cost meanwhile',
    { product: 1600, variant: 1600 },
    async (shop, till) => {
      const { id: product_id } = await till.product({ name: 'Shirt', opening_stock: 0, cost_price: 1000 });
      await shop.call('products.saveVariant', { product_id, name: 'Large', opening_stock: 5 });
      const variant_id = till.value<number>('SELECT id FROM product_variants');
      await shop.call('products.save', {
        id: product_id,
        name: 'Shirt',
        cost_price: 1200,
        selling_price: 3000,
      });
      // The cost typed on the product counts for the variant's five as well: (5 × 1200 + 5 × 2000)
      // / 10 = 1600.
      await receive(shop, [{ product_id, variant_id, quantity: 5, unit_cost: 2000 }]);
    },
  ],
  [
    'a size that was sold out when another one came in dearer, and that a customer brings back',
    { product: 2000, variant: 1000 },
    async (shop, till) => {
      const shirt = await till.product({ name: 'Shirt', opening_stock: 0, cost_price: 1000 });
      const small = await till.variant(shirt, 'Small', { opening_stock: 1 });
      const large = await till.variant(shirt, 'Large', { opening_stock: 0 });
      const { sale } = await till.sell(
        [till.line(shirt, 1, { variant_id: small })],
        [till.pay('cash', 1000)],
      );
      // Nothing is left of the shirt at this point, so its cost becomes the 2000 of this delivery
      // alone.
      await receive(shop, [{ product_id: shirt.id, variant_id: large, quantity: 5, unit_cost: 2000 }]);
      // The small one comes back at its own 1000, and the product's cost stays at 2000.
      await till.voidSale(sale.id);
    },
  ],
  [
    'a batch that was entered at a cost of its own',
    { product: 600 },
    async (shop, till) => {
      // The product keeps its 600, although the batch has a cost of 900.
      const { id: product_id } = await till.product({ opening_stock: 10, cost_price: 600 });
      await shop.call('products.saveBatch', { product_id, batch_no: 'B1', quantity: 10, cost_price: 900 });
    },
  ],
])('%s', async (_what, costs, act) => {
  await act(apart.computers[0], apart.tills[0]);
  const [shop] = apart.computers;
  const here = shop.db.prepare(COSTS).get();
  // The computer that did the work is checked first, so a wrong sum there is not mistaken for an
  // error in syncing. Cases that name no variant expect null.
  expect(here).toEqual({ variant: null, ...costs });
  expect(await apart.afterSync(COSTS)).toEqual(here);
});

test('goods that were oversold, of which some came free with those that were paid for', async () => {
  const [till] = apart.tills;
  // Without this setting the till could not be relied on to sell three where there is one.
  updateSettings(apart.computers[0].ctx(), { pos: { allow_negative_stock: true } });
  const goods = [];
  for (const name of ['Tea', 'Milk', 'Rice', 'Salt', 'Soap', 'Oil'])
    goods.push(await till.product({ name, opening_stock: 1 }));
  await till.sell(
    goods.map((one) => till.line(one, 3)),
    [till.pay('cash', 18_000)],
  );
  // The paid line stands before the free one, so the two that are owed come out of the seven and
  // not out of the three.
  const lines = goods.flatMap(({ id: product_id }) => [
    { product_id, quantity: 7, unit_cost: 600 },
    { product_id, quantity: 3, unit_cost: 0 },
  ]);
  await receive(apart.computers[0], lines);
  // Two of the seven were sold already.
  const costs = 'SELECT MIN(cost_price) AS least, MAX(cost_price) AS most FROM products';
  // Stock goes from -2 to 5 at 600, and three free ones make it 8: 5 × 600 / 8 = 375. Least and
  // most being equal shows that all six goods got this cost.
  expect(await apart.afterSync(costs)).toEqual({ least: 375, most: 375 });
});

test.each<[string, number, (shop: Shop, product_id: number) => Promise<unknown>]>([
  ['came in', 2000, (shop, product_id) => receive(shop, [{ product_id, quantity: 20, unit_cost: 2500 }])],
  [
    'got another cost',
    1200,
    (shop, id) => shop.call('products.save', { id, name: 'Tea', cost_price: 1200, selling_price: 3000 }),
  ],
])('goods that %s after a delivery, though where the clock is behind', async (_what, product, act) => {
  const [ahead, behind] = apart.computers;
  const { id } = await apart.tills[0].product({ name: 'Tea', opening_stock: 10, cost_price: 1000 });
  // Only Date is replaced, one hour ahead, so timers keep running and awaited work can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  try {
    await receive(ahead, [{ product_id: id, quantity: 10, unit_cost: 2000 }]);
  } finally {
    // The real clock must return even when the delivery fails, or the tests that follow would run
    // an hour ahead.
    vi.useRealTimers();
  }
  // The second computer must know the goods and the delivery before it acts on them.
  await apart.business.settle();
  // The delivery made it 20 at 1500, and 20 more at 2500 give 2000. A typed 1200 must stand as it
  // is: if it were placed before the delivery by its clock time, the average would become (10 ×
  // 1200 + 10 × 2000) / 20 = 1600.
  await act(behind, apart.tills[1].value<number>('SELECT id FROM products'));
  expect(await apart.afterSync(COSTS)).toEqual({ product, variant: null });
});

test('a delivery of goods that were entered where the clock is a year ahead', async () => {
  const [office, shopFloor] = apart.computers;
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 365 * 86_400_000 });
  try {
    await apart.tills[1].product({ name: 'Tea', opening_stock: 0, cost_price: 1000 });
    // This pass runs while the clock is still a year ahead, so the goods are sent under that time.
    await shopFloor.call('sync.runNow');
  } finally {
    vi.useRealTimers();
  }
  await apart.business.settle();
  const product_id = apart.tills[0].value<number>('SELECT id FROM products');
  // There was no stock, so the cost must become the 2000 of this delivery, although by the clock
  // the goods were entered long after it.
  await receive(office, [{ product_id, quantity: 10, unit_cost: 2000 }]);
  expect(await apart.afterSync(COSTS)).toEqual({ product: 2000, variant: null });
});

test('a cost that was typed between two deliveries, where the clock had fallen back by years', async () => {
  const [office, shopFloor] = apart.computers;
  const { id: product_id } = await apart.tills[0].product({
    name: 'Tea',
    opening_stock: 10,
    cost_price: 1000,
  });
  // Ten at 1000 and ten at 2000 make twenty at 1500.
  await receive(office, [{ product_id, quantity: 10, unit_cost: 2000 }]);
  await apart.business.settle();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2015-01-01T09:00:00Z') });
  try {
    // The computer hears from the server with its clock already back in 2015, and only then is the
    // cost typed.
    await shopFloor.call('sync.runNow');
    const id = apart.tills[1].value<number>('SELECT id FROM products');
    await shopFloor.call('products.save', { id, name: 'Tea', cost_price: 1200, selling_price: 3000 });
  } finally {
    vi.useRealTimers();
  }
  // The typed cost replaces the 1500, though its time is years before both the goods and their
  // delivery.
  expect(await apart.afterSync(COSTS)).toEqual({ product: 1200, variant: null });
  // Twenty at the typed 1200 and twenty at 2500 give (24,000 + 50,000) / 40 = 1850.
  await receive(office, [{ product_id, quantity: 20, unit_cost: 2500 }]);
  expect(await apart.afterSync(COSTS)).toEqual({ product: 1850, variant: null });
});

/**
 * The id must be the one that the acting computer uses for these goods.
 */
type Goods = { id: number; name: string; sku: string; selling_price: number };

/**
 * The keys are also the words in the test titles. Using satisfies keeps them as exact names, so
 * the table of cases can only name an act that exists.
 */
const ACTS = {
  'type a cost': ({ shop }, goods) => shop.call('products.save', { ...goods, cost_price: 900 }),
  'import costs': ({ shop }, { sku }) => shop.call('products.importPrices', { rows: [{ sku, cost: '9' }] }),
  'sell one': (place, goods) => sell(place, goods, 1),
  'sell all': (place, goods) => sell(place, goods, 10),
  'void a sale of more than there is': async (place, goods) => {
    // Twelve are sold of ten, which takes the stock to -2 until the void brings it back to 10.
    updateSettings(place.shop.ctx(), { pos: { allow_negative_stock: true } });
    await place.till.voidSale((await sell(place, goods, 12)).sale.id);
  },
  'send one back for less': async ({ shop }, { id: product_id }) =>
    shop.call('purchasing.returnToSupplier', {
      supplier_id: await buyerOf(shop).supplier(),
      reason: 'Old',
      items: [{ product_id, quantity: 1, unit_cost: 100 }],
    }),
} satisfies Record<string, (place: { shop: Shop; till: Till }, goods: Goods) => Promise<unknown>>;
type Act = keyof typeof ACTS;

/**
 * The payment fits only goods that sell at 1000 each. The acts above may use this function before
 * its declaration, as they run only once the tests do.
 */
const sell = ({ till }: { till: Till }, goods: Goods, quantity: number) =>
  till.sell([till.line(goods, quantity)], [till.pay('cash', quantity * 1000)]);

// Each row gives the cost at the start, what the first and then the second computer does, and the
// stock and value that must remain. Selling one while the other types 900 leaves nine, worth 8100.
// Selling all ten leaves nothing to value, whatever cost was typed.
test.each<[known: number, elsewhere: Act, here: Act, stock: number, value: number]>([
  [600, 'sell one', 'type a cost', 9, 9 * 900],
  [600, 'type a cost', 'type a cost', 10, 10 * 900],
  [600, 'import costs', 'import costs', 10, 10 * 900],
  [600, 'type a cost', 'sell all', 0, 0],
  [0, 'type a cost', 'sell one', 9, 9 * 900],
  [600, 'void a sale of more than there is', 'type a cost', 10, 10 * 900],
  [600, 'send one back for less', 'import costs', 9, 9 * 900],
])(
  'a cost of %i: Inventory holds the stock after "%s" on one computer and "%s" on another',
  async (known, elsewhere, here, stock, value) => {
    await apart.tills[0].product({ name: 'Tea', sku: 'TEA', opening_stock: 10, cost_price: known });
    // Both start from the same ten. After this neither hears of the other until both have acted.
    await apart.business.settle();
    for (const [place, act] of [elsewhere, here].entries()) {
      const [shop, till] = [apart.computers[place]!, apart.tills[place]!];
      const id = till.value<number>('SELECT id FROM products');
      await ACTS[act]({ shop, till }, { id, name: 'Tea', sku: 'TEA', selling_price: 1000 });
      // What happens in one millisecond has no order that both computers know.
      await new Promise((resolve) => setTimeout(resolve, 2));
    }
    // The tables are joined without a condition, which is right only while there is a single
    // product. TOTAL gives 0 where SUM would give null.
    const held =
      'SELECT TOTAL(l.quantity) AS stock, TOTAL(l.quantity * p.cost_price) AS value FROM inventory_levels l, products p';
    expect(await apart.afterSync(held)).toEqual({ stock, value });
    // The books of each computer must agree with quantity times cost. An account without an entry
    // counts as 0.
    for (const till of apart.tills) expect(till.ledger()[1200] ?? 0).toBe(value);
  },
);

// One computer brings stock in while the other, which has not heard of it, stops counting the
// goods. Neither quantity nor value may be left over from what came in.
test.each(['void a sale', 'take goods back', 'receive some'])(
  'Inventory holds nothing of goods that one computer stopped counting, though another went on to %s',
  async (act) => {
    const [[here, there], [till, other]] = [apart.computers, apart.tills];
    const tea = { name: 'Tea', cost_price: 600, selling_price: 1000, tax_rate_id: null };
    const { id } = await till.product({ ...tea, opening_stock: 2 });
    // Both pieces are sold, so the first computer sees no stock when it stops counting.
    await till.sell([till.line({ ...tea, id }, 2)], [till.pay('cash', 2000)]);
    await apart.business.settle();
    const goods = { product_id: other.value<number>('SELECT id FROM products'), quantity: 5, unit_cost: 600 };
    // The sale is fetched on the second computer, with that computer's ids, so that it can be
    // voided or refunded there.
    const sold = await there.call('sales.get', { id: other.value<number>('SELECT id FROM sales') });
    if (act === 'void a sale') await other.voidSale(sold.sale.id);
    else if (act === 'receive some') await receive(there, [goods]);
    else await other.refund({ ...sold, kind: 'sale' } as unknown as CheckoutResult, [2]);
    // There is no sync between the other computer's act and this one, so the goods still stand at
    // zero here.
    await here.call('products.save', { ...tea, id, track_stock: false });
    // SUM gives null when there are no lines, so a value of 0 also shows that lines were posted
    // and cancel out.
    const held = `SELECT TOTAL(quantity) AS stock, (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS value
      FROM inventory_levels`;
    expect(await apart.afterSync(held)).toEqual({ stock: 0, value: 0 });
  },
);

test('Inventory holds the stock after a price file whose changes cancel out, while another computer sold', async () => {
  const [till, other] = apart.tills;
  const [tea] = [
    await till.product({ name: 'Tea', sku: 'T' }),
    await till.product({ name: 'Milk', sku: 'M' }),
  ];
  await apart.business.settle();
  const id = other.value<number>(`SELECT id FROM products WHERE name = 'Tea'`);
  // The five are sold without the first computer knowing, so the price file is read there as if
  // all ten were left.
  await other.sell([other.line({ ...tea, id }, 5)], [other.pay('cash', 5000)]);
  // With ten of each at 600, Tea rises by 10 × 100 and Milk falls by 10 × 100, which comes to
  // nothing in total.
  const rows = [
    { sku: 'T', cost: '7' },
    { sku: 'M', cost: '5' },
  ];
  await apart.computers[0].call('products.importPrices', { rows });
  const inventory = `SELECT SUM(debit - credit) AS value FROM journal_lines WHERE posted_as = '1200'`;
  // The sale changes that sum: five of Tea at 700 and ten of Milk at 500 are worth 8500.
  expect(await apart.afterSync(inventory)).toEqual({ value: 5 * 700 + 10 * 500 });
});

test('goods whose cost was typed where none seemed to be left get one cost, with those that came back elsewhere', async () => {
  const [till, other] = apart.tills;
  const tea = await till.product({ name: 'Tea', sku: 'T' });
  const sold = [];
  // The three sales use up all ten, so the first computer sees none left when the cost is typed.
  for (const quantity of [5, 2, 3])
    sold.push(await till.sell([till.line(tea, quantity)], [till.pay('cash', quantity * 1000)]));
  await apart.business.settle();
  // Sale ids may differ between computers, so the sale is found by its quantity, which no other
  // sale here has.
  await other.voidSale(other.value<number>('SELECT sale_id FROM sale_items WHERE quantity = 2'));
  // The pause puts the return of the two clearly before the typed cost, so they take the new 9.00.
  await new Promise((resolve) => setTimeout(resolve, 2));
  await apart.computers[0].call('products.importPrices', { rows: [{ sku: 'T', cost: '9' }] });
  await new Promise((resolve) => setTimeout(resolve, 2));
  // The sale of five is the first in the list. Its goods return after the cost was typed and keep
  // their 600: (2 × 900 + 5 × 600) / 7 is 685.7, rounded to 686.
  await till.voidSale(sold[0]!.sale.id);
  // 2 at 9.00, and 5 at 6.00.
  expect(await apart.afterSync(COSTS)).toEqual({ product: 686, variant: null });
});
