/*
 * Times setting up a new installation with sample data, and then the deleted records and the data
 * reset in a large shop. Every business type is set up in an installation of its own, and only the
 * slowest is reported. The resets are previewed and never carried out here, so each preview finds
 * the same shop.
 */
import { equal } from 'node:assert/strict';
import { RESET_GROUPS } from '../../main/services/dataReset/groups.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { openNewInstallation, setUpAnswers } from '../../main/testing/newInstallation.ts';
import { BUSINESS_TYPES } from '../../shared/business/businessTypes.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';

/**
 * The keys become the names of the rows, and the values are the groups sent to the preview. The
 * empty list asks for a preview with no group chosen.
 */
const PREVIEWS = {
  'opening the data reset': [],
  'dry run of everything': RESET_GROUPS.map(({ key }) => key),
  'dry run of the products': ['products'],
};

/** The set-up with sample data, the recycle bin and the data reset. */
export async function benchGoingLive(): Promise<BenchRow[]> {
  return [await slowestSetUp(), ...(await inLargeShop())];
}

async function slowestSetUp(): Promise<BenchRow> {
  let slowest = { type: '', time: 0 };
  for (const type of BUSINESS_TYPES) {
    const installation = openNewInstallation();
    try {
      const start = performance.now();
      const { needs_demo } = await installation.setUp({
        ...setUpAnswers,
        business_type: type,
        seed_demo: true,
      });
      // Taken before the consistency check, so that check does not count as set-up time.
      const time = performance.now() - start;
      // A set-up that left its sample data out would look fast, so it stops the run and names the
      // type.
      if (needs_demo) throw new Error(`The sample data of ${type} did not load`);
      assertConsistent(installation.db);
      if (time > slowest.time) slowest = { type, time };
    } finally {
      installation.close();
    }
  }
  return {
    name: `set-up with sample data, slowest type (${slowest.type})`,
    value: slowest.time,
    unit: 'ms',
    limit: 3000,
  };
}

async function inLargeShop(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    // Marks the products whose id divides by 100 as deleted, with their last update as the time.
    // The check below expects 200 of them.
    shop.db.exec('UPDATE products SET deleted_at = updated_at WHERE id % 100 = 0');
    const list = await timeRead(shop, {
      name: 'deleted records',
      limit: LONGEST_STALL,
      read: () => shop.call('records.deleted'),
      check: (rows) => equal(rows.filter(({ entity }) => entity === 'products').length, 200),
    });
    // Each preview is timed once and reported in seconds, without a limit.
    const resets: BenchRow[] = [];
    for (const [name, groups] of Object.entries(PREVIEWS)) {
      const start = performance.now();
      const { plan } = await shop.call('dataReset.preview', { groups });
      // A preview may come back without a plan; its row then says 0 rows.
      resets.push({
        name: `${name} (${plan?.total ?? 0} rows)`,
        value: (performance.now() - start) / 1000,
        unit: 's',
      });
    }
    return [...list, ...resets];
  } finally {
    shop.close();
  }
}
