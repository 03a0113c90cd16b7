/*
 * Checks the tax counts and which goods are picked as examples, and in what order.
 */
import { expect, it } from 'vitest';
import { tellingProducts } from './tellingProducts.ts';

it('shows the dearest product of each tax, the one that earns least and the first', () => {
  const goods = [
    ['Tea', 300, 0, 100],
    ['Lamp', 2400, 20, 1000],
    ['Free sample', 0, 20, 0],
    ['Eggs', 360, 20, 2040],
    ['Mug', 600, 20, 200],
    ['Book', 800, 0, 400],
  ] as const;
  const rows = goods.map(([name, price, tax_rate, cost_price], at) => ({
    ...{ row: at + 2, action: 'create' as const, name, sku: null },
    charged: { price, tax_rate, cost_price },
  }));
  // Pen has no `charged`, so no tax counts it.
  const { taxes, examples } = tellingProducts([...rows, { row: 8, action: 'error', name: 'Pen', sku: null }]);
  expect(taxes).toEqual([
    { rate: 20, count: 4 },
    { rate: 0, count: 2 },
  ]);
  // Eggs earn least: 360 less 60 tax and 2040 cost is -1740.
  expect(examples.map(({ name }) => name)).toEqual(['Lamp', 'Book', 'Eggs', 'Tea']);
  expect(tellingProducts([]).examples).toEqual([]);
});
