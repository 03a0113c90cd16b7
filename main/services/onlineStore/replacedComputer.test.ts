import { expect, it } from 'vitest';

import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { STORE_KEYS } from '../../testing/onlineStore/fakeStore.ts';
import { replaceComputer } from '../../testing/replacedComputer.ts';
import { tillOf } from '../../testing/till.ts';

it('a computer that takes the place of a lost one asks for the keys of its website, and offers nothing that was sold since the backup', async () => {
  const { shop, web, id, sync, addProduct, newEngine } = await openConnectedShop();
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await addProduct('Tea', { opening_stock: 10 });
  const sell = (quantity: number) =>
    till.sell(
      [till.line({ id: tea, name: 'Tea', selling_price: 1000 }, quantity)],
      [till.pay('cash', 1000 * quantity)],
    );
  await sync('full');
  const { path } = await shop.call('backup.create', {});
  await sell(5);
  await sync();

  await replaceComputer(shop, path);
  newEngine();
  web.placeOrder(web.bySku('TEA')!, 2);
  await sync();
  const { rows } = await shop.call('notifications.list', {});
  expect(rows).toMatchObject([
    {
      title: 'The online store could not be kept in step',
      body: 'Add the store’s API keys to the connection first.',
    },
    {
      body: expect.stringContaining('The website doesn’t offer what was sold since until you count it here'),
    },
  ]);
  // The shop goes on selling until somebody has found the keys.
  await sell(1);
  await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
  await sync();
  const left = () => [till.stock({ id: tea }), web.bySku('TEA')!.stock_quantity];
  expect(left()).toEqual([7, 2]);
  await sell(1);
  await sync('full');
  expect(left()).toEqual([6, 1]);
});
