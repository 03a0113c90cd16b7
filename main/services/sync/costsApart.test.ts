import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buyerOf } from '../../testing/buyer.ts';
import type { Shop } from '../../testing/shop.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';

/** What one computer does to the average cost of goods, another works out from their movements. */

let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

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
      await receive(shop, [{ product_id, variant_id, quantity: 5, unit_cost: 2000 }]);
    },
  ],
  [
    'a batch that was entered at a cost of its own',
    { product: 600 },
    async (shop, till) => {
      const { id: product_id } = await till.product({ opening_stock: 10, cost_price: 600 });
      await shop.call('products.saveBatch', { product_id, batch_no: 'B1', quantity: 10, cost_price: 900 });
    },
  ],
])('%s', async (_what, costs, act) => {
  await act(apart.computers[0], apart.tills[0]);
  const [shop] = apart.computers;
  const here = shop.db.prepare(COSTS).get();
  expect(here).toEqual({ variant: null, ...costs });
  expect(await apart.afterSync(COSTS)).toEqual(here);
});

test('goods that came in after others, though where the clock is behind', async () => {
  const [ahead, behind] = apart.computers;
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  try {
    const { id: product_id } = await apart.tills[0].product({ opening_stock: 10, cost_price: 1000 });
    await receive(ahead, [{ product_id, quantity: 10, unit_cost: 2000 }]);
  } finally {
    vi.useRealTimers();
  }
  await apart.business.settle();
  const product_id = apart.tills[1].value<number>('SELECT id FROM products');
  await receive(behind, [{ product_id, quantity: 20, unit_cost: 2500 }]);
  expect(await apart.afterSync(COSTS)).toEqual({ product: 2000, variant: null });
});
