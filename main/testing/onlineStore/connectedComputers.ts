/*
 * Opens several computers that sync with each other and connects them to one fake store. The mug
 * is saved on the first computer and settled before any of them connects. `pass` syncs one
 * computer with the store, while `syncBoth` does so for the connections in turn and then settles
 * the computers among themselves. One such round has run before the test gets control.
 */
import { onTestFinished } from 'vitest';

import type { WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import type { Shop } from '../shop.ts';
import { openSyncedShops } from '../syncedShops.ts';
import { connectionSettings, connectStore, installEngine, runDueJobs } from './engine.ts';
import { startFakeStore } from './fakeStore.ts';

/** Computers of one business that are all connected to its store, which has a mug already. */
export async function openConnectedComputers(count: number, options: Partial<WooOptions> = {}) {
  const { shops, settle, close, cloud, join } = await openSyncedShops(count, { modules: ['ecommerce'] });
  const store = await startFakeStore();
  onTestFinished(async () => {
    // The engines close first, while the store and databases they work with are still open.
    for (const { app } of shops) await app.woo.close();
    await Promise.all([store.close(), close()]);
  });
  await shops[0]!.call('products.save', {
    ...{ name: 'Mug', sku: 'MUG', cost_price: 100, selling_price: 1000, opening_stock: 10 },
  });
  await settle();
  const connections: { shop: Shop; id: number }[] = [];
  const installed = new Set<Shop>();
  const connect = async (shop: Shop, more: Partial<WooOptions> = {}) => {
    // Connecting a computer again keeps its engine, as a new one would replace that in `app.woo`.
    if (!installed.has(shop)) installEngine(shop.app, store);
    installed.add(shop);
    const settings = connectionSettings(store.url, { ...options, ...more });
    connections.push({ shop, id: (await connectStore(shop, settings)).id });
  };
  for (const shop of shops) await connect(shop);
  /** One pass of a computer over the store. */
  const pass = async (shop: Shop, mode: 'incremental' | 'full' = 'incremental') => {
    const { id } = connections.find((connection) => connection.shop === shop)!;
    await shop.call('woo.syncNow', { id, mode });
    await runDueJobs(shop.app);
    // The store's clock moves only when told, so this gives later changes a later modification
    // time.
    store.data.passSeconds(10);
  };
  const syncBoth = async () => {
    for (const { shop } of connections) await pass(shop);
    await settle();
  };
  await syncBoth();
  return { shops, store, syncBoth, connections, connect, pass, settle, cloud, join };
}
