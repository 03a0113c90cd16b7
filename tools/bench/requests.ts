/*
 * Measures what two layers cost over bare SQL in the same large shop: a very small read sent
 * through the dispatcher, and thousands of product inserts through `insertRow`. Both sides must do
 * the same work, so the read's answers are compared before the timing and the rows queued for sync
 * are counted after the inserts.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';

import { insertRow } from '../../main/db/rows.ts';
import { dispatch } from '../../main/ipc/dispatch.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { openLargeShop } from './largeShop.ts';
import { compareWithFloor, median, openFloorConnection } from './measure.ts';

/** What the dispatcher and `insertRow` add to the SQL that they stand for. */
export async function benchRequests(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    return [await benchRead(shop), ...(await benchInsert(shop))];
  } finally {
    shop.close();
  }
}

const READS = 5000;

async function benchRead(shop: Shop): Promise<BenchRow> {
  // `dispatch` is called directly, with no sign-in before it, so the session is set by hand.
  shop.app.setSession(shop.ctx().user);
  const read = () => dispatch(shop.app, 'settings.listTaxRates', null);
  const connection = openFloorConnection(shop);
  const select = connection.prepare(
    'SELECT * FROM tax_rates WHERE deleted_at IS NULL ORDER BY is_default DESC, rate',
  );
  deepStrictEqual(await read(), { ok: true, data: select.all() });

  const times = { ours: [] as number[], floor: [] as number[] };
  // The two sides take turns inside one loop, so a machine that slows down halfway slows both.
  for (let i = 0; i < READS; i++) {
    let began = performance.now();
    await read();
    times.ours.push(performance.now() - began);
    began = performance.now();
    select.all();
    times.floor.push(performance.now() - began);
  }
  connection.close();
  // The medians are in milliseconds. Times 1000 gives microseconds, and times 1500 gives one and a
  // half times the floor: a floor of 0.02 ms allows 20 × 1.5 + 30 = 60 µs.
  return {
    name: 'a small read through dispatch',
    value: median(times.ours) * 1000,
    unit: 'µs',
    limit: Math.round(median(times.floor) * 1500 + 30),
  };
}

const ROWS = 5000;
const ROUNDS = 5;

/** Each round is one transaction, since committing would otherwise be most of both sides. */
async function benchInsert(shop: Shop): Promise<BenchRow[]> {
  const ctx = shop.ctx();
  const connection = openFloorConnection(shop);
  const insertProduct = floorWrites(connection).syncedInsert('products');
  // Both sides draw from this one counter, so no name or SKU comes twice in any round.
  let made = 0;
  const product = () => ({ name: `Tea ${++made}`, sku: `TEA-${made}`, cost_price: 120, selling_price: 200 });
  const rows = await compareWithFloor({
    name: `insertRow of ${ROWS} products`,
    limit: 3,
    rounds: ROUNDS,
    ours: () =>
      shop.db.transaction(() => {
        for (let i = 0; i < ROWS; i++) insertRow(ctx, 'products', product());
      }),
    floor() {
      connection.exec('BEGIN IMMEDIATE');
      for (let i = 0; i < ROWS; i++) insertProduct(product());
      connection.exec('COMMIT');
    },
  });
  const queued = connection
    .prepare(`SELECT COUNT(*) AS count FROM sync_queue WHERE entity = 'products'`)
    .get();
  connection.close();
  // Each side must have queued one entry for each product: 2 × 5 × 5000 = 50,000. A floor that
  // left out the sync queue would look too fast, and fails here.
  strictEqual(queued?.count, 2 * ROUNDS * ROWS);
  return rows;
}
