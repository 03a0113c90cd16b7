import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Line, Till } from '../../testing/till.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import type { CheckoutResult } from './records.ts';

/** What came back on each of two computers that worked apart. */

let apart: TwoComputers;
let sold: [CheckoutResult, CheckoutResult];
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

async function sell(lines: Line[]) {
  const { tills, computers, business } = apart;
  const total = lines.reduce((sum, { quantity, unit_price }) => sum + quantity * unit_price, 0);
  await tills[0].sell(lines, [tills[0].pay('cash', total)]);
  await business.settle();
  const [here, there] = computers.map((shop, index) =>
    shop.call('sales.get', { id: apart.tills[index]!.value<number>('SELECT MAX(id) FROM sales') }),
  );
  sold = [(await here) as unknown as CheckoutResult, (await there) as unknown as CheckoutResult];
}

const takeBack =
  (quantity: number, restock = true) =>
  (on: 0 | 1) =>
    apart.tills[on].refund(sold[on], [quantity], { restock });
const voidIt = (on: 0 | 1) => apart.tills[on].voidSale(sold[on].sale.id);

/** 10 of each goods, and how many units of the first line are sold. */
const GOODS: { [name: string]: (till: Till) => Promise<Line> } = {
  'bottles of two batches': async (till) => {
    const { id: product_id, ...milk } = await till.product({ track_batches: true, opening_stock: 0 });
    const [shop] = apart.computers;
    const batch = { product_id, warehouse_id: shop.warehouseId };
    await shop.call('products.saveBatch', { ...batch, batch_no: 'OLD', quantity: 2 });
    await shop.call('products.saveBatch', { ...batch, batch_no: 'NEW', quantity: 8 });
    return till.line({ id: product_id, ...milk }, 3);
  },
  'sets of a pot and two cups': async (till) => {
    const [pot, cup] = [await till.product(), await till.product()];
    const bundle_items = [
      { component_product_id: pot.id, quantity: 1 },
      { component_product_id: cup.id, quantity: 2 },
    ];
    return till.line(await till.product({ product_type: 'bundle', bundle_items }), 3);
  },
};

const STOCK = `SELECT (SELECT json_group_array(CAST(quantity AS INT) ORDER BY product_id) FROM inventory_levels) AS stock,
  (SELECT json_group_array(CAST(quantity AS INT) ORDER BY batch_no) FROM product_batches) AS batches`;

test.each([
  {
    goods: 'bottles of two batches',
    whole: { stock: '[10]', batches: '[8,2]' },
    less: { stock: '[9]', batches: '[8,1]' },
  },
  {
    goods: 'sets of a pot and two cups',
    whole: { stock: '[10,10]', batches: '[]' },
    less: { stock: '[9,8]', batches: '[]' },
  },
])(
  '$goods are on the shelf once, though each of two computers took them back',
  async ({ goods, whole, less }) => {
    const line = await GOODS[goods]!(apart.tills[0]);
    const cases = [
      [takeBack(1), voidIt, whole],
      [takeBack(3), takeBack(3), whole],
      // Of a damaged one, only the loss is left.
      [takeBack(1, false), voidIt, less],
    ] as const;
    for (const [here, there, expected] of cases) {
      await sell([line]);
      await here(0);
      await there(1);
      expect(await apart.afterSync(STOCK)).toEqual(expected);
    }
  },
);

test('goods that came back twice are as many as were counted since', async () => {
  const [shop] = apart.computers;
  const tea = await apart.tills[0].product();
  await sell([apart.tills[0].line(tea, 3)]);
  await voidIt(1);
  await takeBack(1)(0);
  const { id: count_id } = await shop.call('inventory.startCount', {
    ...{ kind: 'cycle', warehouse_id: shop.warehouseId, product_ids: [tea.id] },
  });
  const id = apart.tills[0].value<number>('SELECT id FROM stock_count_items');
  await shop.call('inventory.saveCountItems', { count_id, items: [{ id, counted_quantity: 9 }] });
  await shop.call('inventory.completeCount', { id: count_id });
  expect(await apart.afterSync(STOCK)).toMatchObject({ stock: '[9]' });
});
