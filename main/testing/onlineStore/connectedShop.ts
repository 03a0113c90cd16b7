/*
 * Starts a fake store, opens a shop with an engine for it and connects the two, but leaves the
 * first sync to the test. `sync` asks for a pass, runs the due jobs and then moves the store's
 * clock on. The other helpers prepare products, read the shop's tables or change what the engine
 * finds, all on the same shop and store.
 */
import { onTestFinished } from 'vitest';

import type { WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import type { SqlParam } from '../../db/driver.ts';
import { createHttpsTransport } from '../../services/onlineStore/api/transport.ts';
import type { WooEngineOptions } from '../../services/onlineStore/engine.ts';
import { openShop } from '../shop.ts';
import { connectionSettings, connectStore, installEngine, runDueJobs } from './engine.ts';
import { startFakeStore } from './fakeStore.ts';

/** A shop with a connection to a store of its own. Nothing runs, and nothing waits, until the test syncs. */
export async function openConnectedShop(given: Partial<WooOptions> = {}, engine: WooEngineOptions = {}) {
  const store = await startFakeStore();
  const shop = openShop({ modules: ['ecommerce'] });
  const waits: number[] = [];
  // Sleeps are noted in `waits` instead of waited for. The caller's options come last, so a
  // `sleep` of its own takes the place of this one and leaves `waits` empty.
  const newEngine = () => installEngine(shop.app, store, { sleep: async (ms) => waits.push(ms), ...engine });
  newEngine();
  onTestFinished(async () => {
    // The engine closes before the store and the database that it uses.
    await shop.app.woo.close();
    await store.close();
    shop.close();
  });

  const settings = connectionSettings(store.url, given);
  const connect = () => connectStore(shop, settings);
  const { id, webhook_path } = await connect();
  const rows = (sql: string, ...values: SqlParam[]) => shop.db.prepare(sql).all(...values);

  const work = () => runDueJobs(shop.app);
  const sync = async (mode: 'incremental' | 'full' = 'incremental', connectionId = id) => {
    await shop.call('woo.syncNow', { id: connectionId, mode });
    await work();
    store.data.passSeconds(10);
  };
  return {
    ...{
      shop,
      store,
      web: store.data,
      id,
      webhook_path,
      settings,
      waits,
      connect,
      newEngine,
      rows,
      work,
      sync,
    },
    /** Connects the shop to another store as well. */
    async openSecondStore() {
      const market = await startFakeStore();
      onTestFinished(() => market.close());
      const extraCa = [store, market].map(({ certificate }) => certificate.cert);
      // The new engine replaces the first, so its transport has to accept both certificates, or
      // the earlier connection would fail. Sleeps of this engine are not added to `waits`.
      installEngine(shop.app, market, { transport: createHttpsTransport({ extraCa }) });
      return { market, ...(await connectStore(shop, connectionSettings(market.url))) };
    },
    addProduct: async (name: string, details: object = {}) => {
      const sku = name.toUpperCase();
      await shop.call('products.save', { name, sku, cost_price: 400, selling_price: 1000, ...details });
      return shop.db.prepare<{ id: number }>('SELECT id FROM products WHERE name = ?').get(name)!.id;
    },
    product: (sku: string) => rows('SELECT * FROM products WHERE sku = ?', sku)[0],
    messages: (event: string) =>
      rows('SELECT message FROM woo_events WHERE event = ?', event).map((row) => row.message),
    /** As if every back-off had run out. */
    makeJobsDue: () =>
      shop.db.exec(`UPDATE woo_jobs SET next_attempt_at = created_at WHERE status = 'queued'`),
    /** What further passes of both kinds change on either side. */
    async changesAtRest() {
      // Requests for a sync are left out of the audit count, because the passes below make them
      // themselves.
      const count = () => ({
        store: store.data.writes,
        till: rows(`SELECT 1 FROM audit_logs WHERE action <> 'woo.sync_requested'`).length,
        failures: rows(`SELECT 1 FROM woo_events WHERE event IN ('job.dead', 'job.retry')`).length,
      });
      const before = count();
      for (const mode of ['incremental', 'full', 'incremental'] as const) await sync(mode);
      // Gives the changed counts with their new value: `till` going from 5 to 6 yields `['till',
      // 6]`, and an empty list means that nothing moved.
      return Object.entries(count()).filter(([side, after]) => before[side as keyof typeof before] !== after);
    },
  };
}
