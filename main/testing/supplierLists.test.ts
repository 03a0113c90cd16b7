/*
 * Runs one seeded simulation of price lists and deliveries over three days, expects it to report
 * no problems, and closes the shop even if that fails.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { SupplierLists } from './supplierLists.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test('the lists and deliveries of three suppliers reach the goods that they mean, at the cost of a piece', async () => {
  const shop = new SupplierLists(seed);
  try {
    expect(await shop.trade({ from: '2026-01-29', days: 3, steps: 6 })).toEqual([]);
  } finally {
    shop.shop.close();
  }
});
