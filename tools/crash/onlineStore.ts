/*
 * Connects the program to a fake store with forty products and an order for each, and runs the due
 * sync jobs. Act and check both go through syncWithStore: the first is killed on the way, the
 * second runs to its end on the same folder. What the first had already brought in must be
 * recognised by the second, or the counts go above forty.
 */
import { deepStrictEqual } from 'node:assert';

import { platform, runWithPlatform } from '../../main/platform/platform.ts';
import { CloudServices } from '../../main/services/cloud/cloudServices.ts';
import { listConnections, saveConnection, setSecrets } from '../../main/services/onlineStore/connections.ts';
import { findInconsistencies } from '../../main/testing/consistency.ts';
import { connectionSettings, installEngine, runDueJobs } from '../../main/testing/onlineStore/engine.ts';
import { STORE_KEYS, startFakeStore } from '../../main/testing/onlineStore/fakeStore.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { openApplication, type Scene } from './scene.ts';

const RECORDS = 40;

/** Starts the program beside a store that always holds the same products and orders, and lets it sync. */
async function syncWithStore(note: (fact: string) => void) {
  const store = await startFakeStore();
  for (let n = 1; n <= RECORDS; n++) {
    // One of the five is ordered below, so each product should end at 4, the quantity the check
    // looks for.
    const stock = { manage_stock: true, stock_quantity: 5 };
    const product = store.data.saveProduct({ name: `Product ${n}`, regular_price: '2.00', ...stock });
    store.data.placeOrder(product, 1, {
      order_key: `order-${n}`,
      billing: { email: `buyer${n}@example.com` },
    });
  }
  const app = await openApplication();
  const host = platform();
  app.cloud = new CloudServices(app, host);
  installEngine(app, store);
  const ctx = app.serviceContext();
  // The first run finds no connection and passes no id, which makes a new one. The run after a
  // kill passes the id it finds, so the same connection is pointed at the new store's address.
  const id = saveConnection(
    ctx,
    { ...connectionSettings(store.url), id: listConnections(ctx)[0]?.id },
    ctx.deviceId,
  );
  setSecrets(
    ctx,
    id,
    { key: host.protect(STORE_KEYS.consumer_key), secret: host.protect(STORE_KEYS.consumer_secret) },
    ctx.deviceId,
  );
  // The only note, so each kill falls after the connection is saved, while jobs run or things are
  // closed.
  note('connected');
  await runDueJobs(app);
  await app.woo.close();
  await store.close();
  return app.db;
}

/** Killed in a pass. After the next start every product, order and customer has come in exactly once. */
export const onlineStore: Scene = {
  name: 'onlineStore',
  prepare() {
    const shop = openShop({ modules: ['ecommerce'] });
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    // The database comes back open, and closing it is left to the caller.
    (await syncWithStore(note)).close();
  },
  async check(folder) {
    // Nobody reads notes here, so they go nowhere.
    const db = await runWithPlatform(createTestPlatform(folder), () => syncWithStore(() => {}));
    // An order booked twice would add a sale, or take a second piece and leave 3, which drops that
    // product from the last count. Each order has its own email address, hence forty customers
    // besides the walk-in one.
    const counts = [
      'products',
      'sales',
      'customers WHERE is_walk_in = 0',
      'inventory_levels WHERE quantity = 4',
    ].map((rows) => db.prepare(`SELECT 1 FROM ${rows}`).all().length);
    const problems = findInconsistencies(db);
    db.close();
    deepStrictEqual([counts, problems], [Array(counts.length).fill(RECORDS), []]);
  },
};
