import { expect, test } from 'vitest';

import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

test('the shift report knows of practice sales and of carts that were thrown away', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['cashier']);
  const as = { as: 'cashier' } as const;
  const tea = await till.product({ selling_price: 500 });
  await shop.call('sales.discardCart', { total: 700, items: 2 }, as);
  await shop.call('session.training', { on: true }, as);
  const payments = [till.pay('cash', 500)];
  await shop.call('sales.checkout', { lines: [till.line(tea)], payments }, as);
  const { report } = await shop.call('cash.currentShift', undefined, as);
  expect(report).toMatchObject({
    sales: { count: 0 },
    practised: { count: 1, total: 500 },
    discarded: { count: 1, total: 700 },
  });
  shop.close();
});
