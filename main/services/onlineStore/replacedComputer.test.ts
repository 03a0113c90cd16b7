import { copyFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

import { openAppDatabase } from '../../host/openAppDatabase.ts';
import { openSealing } from '../../platform/sealing.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { installEngine } from '../../testing/onlineStore/engine.ts';
import { STORE_KEYS } from '../../testing/onlineStore/fakeStore.ts';
import { prepareBroughtInCopy } from '../restore/broughtInCopy.ts';

it('a computer that takes the place of a lost one asks for the keys of its website, and then goes on where that had stopped', async () => {
  const { shop, store, web, id, sync, addProduct } = await openConnectedShop();
  const tea = await addProduct('Tea', { opening_stock: 10 });
  await sync('full');
  const { path } = await shop.call('backup.create', {});
  const { platform } = shop;
  const { database, userData } = platform.paths;
  shop.db.close();
  for (const end of ['-wal', '-shm']) rmSync(`${database}${end}`, { force: true });
  prepareBroughtInCopy(path, { keepUnsent: true });
  copyFileSync(path, database);
  Object.assign(platform, openSealing(join(userData, 'new')), { deviceId: () => 'new' });
  shop.db = (await openAppDatabase()).db;
  installEngine(shop.app, store);

  web.placeOrder(web.bySku('TEA')!, 2);
  await sync();
  const { rows } = await shop.call('notifications.list', {});
  expect(rows).toMatchObject([
    {
      title: 'The online store could not be kept in step',
      body: 'Add the store’s API keys to the connection first.',
    },
  ]);
  await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
  await sync();
  expect(
    shop.db.prepare('SELECT TOTAL(quantity) AS left FROM inventory_levels WHERE product_id = ?').get(tea),
  ).toEqual({ left: 8 });
});
