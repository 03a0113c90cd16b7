/*
 * Checks from two sides that costs of goods are withheld: real answers are searched for known
 * amounts, and the database schema is searched for cost columns that nobody has classified. Both
 * tests use one shop, opened once for the whole file.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../testing/shop.ts';
import { tillOf } from '../testing/till.ts';
import { COSTS_OF_GOODS } from './costsOfGoods.ts';

/** What the business itself, its equipment and its people cost: the rights of their own channels decide. */
const OTHER_COSTS = ['adds_costs', 'cost', 'employer_cost', 'extra_costs', 'labour_cost'];

let shop: Shop;
beforeAll(() => {
  shop = openShop();
});
afterAll(() => shop.close());

test('a cashier gets no cost of goods, whichever answer holds it, and a manager does', async () => {
  const till = tillOf(shop);
  await till.openShifts();
  // An unusual cost makes it easy to find in the JSON: 4321 for one, and 2 × 4321 = 8642 for the
  // sale line.
  const tea = await till.product({ name: 'Tea', barcode: '4006381333931', cost_price: 4321 });
  const { sale } = await till.sell([till.line(tea, 2)], [till.pay('cash', 2000)], { as: 'cashier' });
  const answersOf = async (as: 'cashier' | 'manager') =>
    JSON.stringify([
      await shop.call('products.list', {}, { as }),
      await shop.call('products.byBarcode', { barcode: '4006381333931' }, { as }),
      await shop.call('sales.get', { id: sale.id }, { as }),
    ]);
  const shown = await answersOf('cashier');
  // Proves that the cashier's answers hold the product at all; empty answers would pass the next
  // check too.
  expect(shown).toContain('"selling_price":1000');
  expect(shown).not.toMatch(/:(4321|8642)\b/);
  expect(await answersOf('manager')).toMatch(/:4321\b.*:8642\b/);
});

test('every column with a cost is known as one of goods, or as another', () => {
  // A new column with "cost" in its name fails this test until it is added to one of the two
  // lists. The query sorts by name, so OTHER_COSTS must stay in alphabetical order.
  const columns = shop.db
    .prepare<{ name: string }>(
      `SELECT DISTINCT c.name FROM pragma_table_list t JOIN pragma_table_info(t.name) c
       WHERE t.schema = 'main' AND c.name LIKE '%cost%' ORDER BY c.name`,
    )
    .all()
    .map(({ name }) => name);
  expect(columns.filter((name) => !COSTS_OF_GOODS.has(name))).toEqual(OTHER_COSTS);
});
