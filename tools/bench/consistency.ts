import { findInconsistencies } from '../../main/testing/consistency.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';

/** The generated rows must add up as real ones do, or the other benches time a shop that could not exist. */
export async function benchConsistency(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    const found = findInconsistencies(shop.db);
    for (const problem of found.slice(0, 10)) console.error(problem);
    return [{ name: 'inconsistencies in the large shop', value: found.length, unit: '', limit: 0 }];
  } finally {
    shop.close();
  }
}
