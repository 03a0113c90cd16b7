/*
 * Times two heavy jobs on stock in one large shop. The first applies a count of 20,000 lines three
 * times and takes the medians of the time and of the longest stall. The second gives one product
 * 100,000 movements and reads pages of its history, with each balance checked against a sum over
 * the movements. The counts run before those movements are added.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { updateSettings } from '../../main/services/settings/settings.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, median, timeRead } from './measure.ts';
import { longestStall } from './stalls.ts';

const LINES = 20_000;
const RUNS = 3;
const MOVEMENTS = 100_000;

/** Applying a large stock count, and the history of a product that sells all day. */
export async function benchCountsAndHistory(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    return [...(await benchCount(shop)), ...(await benchHistory(shop))];
  } finally {
    shop.close();
  }
}

async function benchCount(shop: Shop): Promise<BenchRow[]> {
  // With a limit, the run has to work out the value of the correction first.
  updateSettings(shop.ctx(), { inventory: { count_approval_above: 1e13 } });
  // The shop needs at least 20,000 such products, or the number of adjusted lines falls short and
  // the check fails.
  const product_ids = shop.db
    .prepare<{ id: number }>(
      'SELECT id FROM products WHERE deleted_at IS NULL AND track_stock AND is_active AND NOT has_variants LIMIT ?',
    )
    .all(LINES)
    .map(({ id }) => id);
  const stalls: number[] = [];
  const times: number[] = [];
  for (let run = 1; run <= RUNS; run++) {
    const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids });
    // The runs count 1001, 1002 and 1003 of each product. As each differs from the run before,
    // every line needs a correction again, and no run is quick for want of work.
    const entries = items.map((line) => ({ id: line.id, counted_quantity: 1000 + run }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: entries });
    const began = performance.now();
    // The work may go on after `inventory.runCount` has answered, so the timing also waits for the
    // runner to be idle. Starting the count and saving its items stay outside it.
    const apply = async () => {
      await shop.call('inventory.runCount', { id });
      await shop.app.countRunner.idle();
    };
    stalls.push(await longestStall(apply));
    times.push(performance.now() - began);
    const { status, progress } = await shop.call('inventory.getCount', { id });
    deepStrictEqual([status, progress.adjusted], ['completed', LINES]);
  }
  const name = `applying a count of ${LINES} lines`;
  return [
    { name, value: median(times), unit: 'ms' },
    { name: `${name}, longest stall`, value: median(stalls), unit: 'ms', limit: LONGEST_STALL },
  ];
}

async function benchHistory(shop: Shop): Promise<BenchRow[]> {
  const productId = 5;
  // The movements lie 900 seconds apart going back from this day. The oldest is 90,000,000 seconds
  // back, nearly 1,042 days, so a range of 1,100 days holds all of them.
  const to = today();
  // Over the last three years, one in a thousand a delivery.
  shop.db
    .prepare(
      `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?)
       INSERT INTO stock_movements (product_id, warehouse_id, movement_type, quantity, created_at, uuid)
       SELECT ?, ?, iif(i % 1000, 'sale', 'purchase'), iif(i % 1000, -1, 1000),
         strftime('%Y-%m-%dT%H:%M:%fZ', ?, (-i * 900) || ' seconds'), 'history-' || i FROM n`,
    )
    .run(MOVEMENTS, productId, shop.warehouseId, to);
  // The expected balance after a movement is the sum of the product's movements up to and
  // including it. The id decides between movements of the same time. No type is filtered out, so a
  // page of deliveries must still show balances that include the sales between them.
  const balanceAt = shop.db.prepare<{ sum: number }>(
    'SELECT TOTAL(quantity) AS sum FROM stock_movements WHERE product_id = ? AND (created_at, id) <= (?, ?)',
  );
  const all = { productId, from: addDays(to, -1100), to };
  // With 50 rows a page, page 1000 ends at row 50,000, halfway through the new movements. Those
  // include 100 deliveries, enough to fill a page on their own.
  const cases: [string, ChannelInput<'inventory.stockHistory'>][] = [
    ['as it opens', { ...all, from: addDays(to, -29) }],
    ['all of them', all],
    ['middle page', { ...all, page: 1000 }],
    ['deliveries only', { ...all, groups: ['purchase'] }],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query] of cases) {
    const timed = await timeRead(shop, {
      name: `history of ${MOVEMENTS} movements, ${name}`,
      limit: 200,
      mainThreadLimit: 25,
      read: () => shop.call('inventory.stockHistory', query),
      check(history) {
        // Without this, an empty answer would pass, as the loop would have no balance to compare.
        strictEqual(history.rows.length, 50);
        for (const row of history.rows)
          strictEqual(row.balance, balanceAt.get(productId, row.created_at, row.id)!.sum);
      },
    });
    rows.push(...timed);
  }
  return rows;
}
