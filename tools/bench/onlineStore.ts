import { strictEqual } from 'node:assert';
import { monitorEventLoopDelay } from 'node:perf_hooks';

import {
  connectionSettings,
  connectStore,
  installEngine,
  runDueJobs,
} from '../../main/testing/onlineStore/engine.ts';
import { startFakeStore } from '../../main/testing/onlineStore/fakeStore.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { LONGEST_STALL } from './measure.ts';

const PRODUCTS = 10_000;
const PAGES = PRODUCTS / 100;
/** Beside the pages: the category, and the first page of each empty list. */
const OTHER_REQUESTS = 5;

/**
 * The first full pass of a catalogue into an empty store, and of that store into an empty till. The store answers
 * over HTTPS on the same thread, so its work counts against us; only the rate limiter's waits are left out.
 */
export async function benchOnlineStore(): Promise<BenchRow[]> {
  const store = await startFakeStore();
  const rows: BenchRow[] = [];
  const fullPass = async (name: string, shop: Shop, id: number) => {
    store.requests.length = 0;
    await shop.call('woo.syncNow', { id, mode: 'full' });
    const delays = monitorEventLoopDelay({ resolution: 1 });
    const began = performance.now();
    delays.enable();
    await runDueJobs(shop.app);
    delays.disable();
    const took = performance.now() - began;
    const { metrics } = (await shop.call('woo.connections')).connections[0]!;
    strictEqual(metrics.linked.products, PRODUCTS);
    strictEqual(metrics.queued + metrics.dead, 0);
    strictEqual(store.data.products.size, PRODUCTS);
    rows.push(
      { name: `online store: ${name}`, value: took, unit: 'ms' },
      {
        name: `online store: ${name}, requests`,
        value: store.requests.length,
        unit: '',
        limit: PAGES + OTHER_REQUESTS,
      },
      {
        name: `online store: ${name}, longest stall`,
        value: delays.max / 1e6,
        unit: 'ms',
        limit: LONGEST_STALL,
      },
    );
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
        if (direction === 'sent') await fullPass('10,000 products at rest', shop, id);
      } finally {
        await shop.app.woo.close();
        shop.close();
      }
    }
  } finally {
    await store.close();
  }
  return rows;
}

async function addProducts(shop: Shop): Promise<void> {
  const details = { cost_price: 400, selling_price: 1000, opening_stock: 5, category_name: 'Kitchen' };
  const description = 'Made to last, and easy to clean. '.repeat(10);
  for (let n = 1; n <= PRODUCTS; n++)
    await shop.call('products.save', { ...details, description, name: `Product ${n}` });
}
