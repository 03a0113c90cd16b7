/*
 * Provides two helpers for measuring a shop at work: one prepares a till and a product and hands
 * back a function that sells it, the other scans a barcode again and again while some work runs.
 */
import { ok } from 'node:assert';
import { setTimeout as wait } from 'node:timers/promises';

import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import type { BenchRow } from './bench.ts';
import { LONGEST_STALL } from './measure.ts';

/** Returns a function that makes one sale. */
export async function seller(shop: Shop): Promise<() => Promise<unknown>> {
  const till = tillOf(shop);
  if (!(await shop.call('cash.currentShift')).report) await till.openShifts(['owner']);
  const goods = await till.product({ opening_stock: 10_000 });
  const line = () => till.line(goods, 1, { discount_amount: 10 });
  return () => till.sell([line()], [till.pay('cash', goods.selling_price - 10)]);
}

/** Counts from the moment each scan is due, so a main thread that is busy with a large answer shows. */
export async function slowestScanDuring(
  shop: Shop,
  what: string,
  work: () => Promise<unknown>,
): Promise<BenchRow> {
  const barcode = tillOf(shop).value<string>(
    'SELECT barcode FROM products WHERE barcode IS NOT NULL AND is_active',
  );
  const scan = () => shop.call('products.byBarcode', { barcode });
  // Fails early if the barcode finds nothing, before any work has started.
  ok(await scan());
  let running = true;
  const done = work().finally(() => {
    running = false;
  });
  let slowest = 0;
  while (running) {
    // If the timer fires 40 ms late and the scan takes 2 ms, this counts 42 ms, not 2.
    const due = performance.now() + 5;
    await wait(5);
    await scan();
    slowest = Math.max(slowest, performance.now() - due);
  }
  // The loop also ends when the work fails; awaiting it here passes the error on.
  await done;
  return {
    name: `slowest scan while ${what}`,
    value: slowest,
    unit: 'ms',
    limit: LONGEST_STALL,
  };
}
