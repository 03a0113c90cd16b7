/*
 * Times syncing passes between a shop and a fake online store, and counts the requests of the full
 * ones. The same store serves both directions: the first shop fills it with products, and the
 * second, empty shop takes them in, so the order of the two matters. Orders are measured
 * afterwards in the large shop, against a store of their own. Each timed pass is asked for first
 * and then carried out by running the due jobs.
 */
import { strictEqual } from 'node:assert';
import { monitorEventLoopDelay } from 'node:perf_hooks';

import {
  connectionSettings,
  connectStore,
  installEngine,
  runDueJobs,
} from '../../main/testing/onlineStore/engine.ts';
import { type FakeStore, startFakeStore } from '../../main/testing/onlineStore/fakeStore.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL } from './measure.ts';

const PRODUCTS = 10_000;
/**
 * A request carries a hundred products, so 10,000 need 100 requests, and with the others a full
 * pass may make 105.
 */
const PAGES = PRODUCTS / 100;
/** Beside the pages: the category, and the first page of each empty list. */
const OTHER_REQUESTS = 5;
const ORDERS = 20;

/**
 * The first full pass of a catalogue into an empty store, and of that store into an empty till. The store answers
 * over HTTPS on the same thread, so its work counts against us; only the rate limiter's waits are left out.
 */
export async function benchOnlineStore(): Promise<BenchRow[]> {
  const store = await startFakeStore();
  const rows: BenchRow[] = [];
  const fullPass = async (name: string, shop: Shop, id: number) => {
    // Forgets the requests of connecting and of earlier passes, so that the count is this pass's
    // own.
    store.requests.length = 0;
    const timed = await timePass(name, shop, { id, mode: 'full' });
    const { metrics } = (await shop.call('woo.connections')).connections[0]!;
    // A pass that stopped halfway would look fast, so all products must be linked, no job left
    // queued or dead, and the store must hold each product once.
    strictEqual(metrics.linked.products, PRODUCTS);
    strictEqual(metrics.queued + metrics.dead, 0);
    strictEqual(store.data.products.size, PRODUCTS);
    rows.push(...timed, {
      name: `online store: ${name}, requests`,
      value: store.requests.length,
      unit: '',
      limit: PAGES + OTHER_REQUESTS,
    });
  };
  try {
    for (const direction of ['sent', 'taken in']) {
      const shop = openShop({ modules: ['ecommerce'] });
      try {
        if (direction === 'sent') await addProducts(shop);
        shop.db.exec('PRAGMA synchronous = FULL');
        // The products were written without flushing, which would otherwise be made up for in the timed pass.
        shop.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
        installEngine(shop.app, store);
        const { id } = await connectStore(shop, connectionSettings(store.url));
        await fullPass(`10,000 products ${direction}`, shop, id);
        // Everything is linked by now, so this is the cost of a full pass that finds nothing to
        // send, held to the same number of requests.
        if (direction === 'sent') await fullPass('10,000 products at rest', shop, id);
      } finally {
        // The engine works on the shop's database, so it closes first.
        await shop.app.woo.close();
        shop.close();
      }
    }
  } finally {
    await store.close();
  }
  return [...rows, ...(await benchOrders())];
}

async function timePass(
  name: string,
  shop: Shop,
  pass: { id: number; mode: 'full' | 'incremental' },
): Promise<BenchRow[]> {
  // Asking for the pass stays outside the clock; runDueJobs does the timed work.
  await shop.call('woo.syncNow', pass);
  const delays = monitorEventLoopDelay({ resolution: 1 });
  const began = performance.now();
  delays.enable();
  await runDueJobs(shop.app);
  delays.disable();
  // The histogram counts nanoseconds: 52,000,000 is a stall of 52 ms, over the limit.
  const stall = { value: delays.max / 1e6, unit: 'ms', limit: LONGEST_STALL };
  return [
    { name: `online store: ${name}`, value: performance.now() - began, unit: 'ms' },
    { name: `online store: ${name}, longest stall`, ...stall },
  ];
}

/** A pass follows every sale at a till, and looks at each open order. */
async function benchOrders(): Promise<BenchRow[]> {
  const store = await startFakeStore();
  const shop = await openLargeShop({ modules: ['ecommerce'] });
  try {
    // The store has the goods before it is connected, so the first pass can find them there.
    const sold = addGoods(store, shop);
    installEngine(shop.app, store);
    const options = { create_remote: false } as const;
    const { id } = await connectStore(shop, connectionSettings(store.url, options));
    // Clears what connecting made due, untimed, so that the orders placed next are what the timed
    // pass has to take in.
    await runDueJobs(shop.app);
    for (const goods of sold) store.data.placeOrder(goods);
    const taken = await timePass(`${ORDERS} orders taken in`, shop, { id, mode: 'incremental' });
    const { metrics } = (await shop.call('woo.connections')).connections[0]!;
    // One order is placed for each of the goods, so this also fails if the shop had fewer than 20
    // that fit.
    strictEqual(metrics.linked.orders, ORDERS);
    // Nothing new has been ordered since, so what remains is looking at the open orders.
    const after = await timePass(`a pass with ${ORDERS} open orders`, shop, { id, mode: 'incremental' });
    return [...taken, ...after];
  } finally {
    await shop.app.woo.close();
    await store.close();
    shop.close();
  }
}

/**
 * Copies goods from the shop into the store under the same name and SKU. Inactive goods, those
 * with variants and those without a SKU are passed over.
 */
function addGoods({ data }: FakeStore, { db }: Shop) {
  return db
    .prepare<{ name: string; sku: string }>(
      'SELECT name, sku FROM products WHERE sku IS NOT NULL AND has_variants = 0 AND is_active = 1 LIMIT ?',
    )
    .all(ORDERS)
    .map((goods) =>
      data.saveProduct({ ...goods, regular_price: '10.00', manage_stock: true, stock_quantity: 5 }),
    );
}

/**
 * Saves the products one at a time through the shop's own channel. The description is 33
 * characters ten times over, so each product carries some text as well.
 */
async function addProducts(shop: Shop): Promise<void> {
  const details = { cost_price: 400, selling_price: 1000, opening_stock: 5, category_name: 'Kitchen' };
  const description = 'Made to last, and easy to clean. '.repeat(10);
  for (let n = 1; n <= PRODUCTS; n++)
    await shop.call('products.save', { ...details, description, name: `Product ${n}` });
}
