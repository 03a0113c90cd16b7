/*
 * Runs the start, the checks and the backups of the large shop one after another, three times
 * over, and reports the median of the longest stall for each. A 1 ms timer does the measuring, and
 * except during the start it also writes small rows, so waits for the disk show as well. The steps
 * depend on each other: the start reopens the database closed just before it, and the test reads
 * the backup just made.
 */
import { ok, strictEqual } from 'node:assert';
import { rm } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

import { uuid } from '../../main/db/time.ts';
import { openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { copyAtStart, createBackup } from '../../main/services/backups/backups.ts';
import { inspectInChildProcess } from '../../main/services/backups/inspection.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, median } from './measure.ts';

const RUNS = 3;
/** Milliseconds between writes: more than several busy tills make together. */
const WRITE_EVERY = 20;

/** The longest that the till stands still while the program checks and copies the large shop's database. */
export async function benchStalls(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  const stalls = new Map<string, number[]>();
  const watch = async (name: string, work: () => Promise<unknown>, writer?: Shop) => {
    stalls.set(name, [...(stalls.get(name) ?? []), await longestStall(work, writer)]);
  };
  try {
    for (let run = 0; run < RUNS; run++) {
      const { path } = shop.db;
      shop.db.close();
      // No writer is passed here, because the shop's database is closed until the work itself has
      // opened it.
      await watch('start', async () => {
        shop.db = (await openAppDatabase()).db;
      });
      // Makes sure that the start opened the large shop's file and not some other database.
      strictEqual(shop.db.path, path);
      await watch('nothing going on', () => wait(2000), shop);
      await watch('copy after the start', () => copyAtStart(shop.db), shop);
      await watch(
        'daily check',
        async () => ok((await inspectInChildProcess('thorough', shop.db.path)).ok),
        shop,
      );
      let copy = '';
      const backUp = async () => {
        copy = (await createBackup(shop.db)).path;
      };
      await watch('backup', backUp, shop);
      await watch('test of a backup', async () => ok((await inspectInChildProcess('copy', copy)).ok), shop);
      // Each run then begins without the copies of the last one, which would also pile up on the
      // disk.
      await rm(shop.platform.paths.backups, { recursive: true });
    }
    return [...stalls].map(([name, longest]) => ({
      name: `longest stall, ${name}`,
      value: median(longest),
      unit: 'ms',
      limit: name === 'nothing going on' ? undefined : LONGEST_STALL,
    }));
  } finally {
    shop.close();
  }
}

/** The longest that a timer waited for the main thread, or a commit to `shop` for the disk, during the work. */
export async function longestStall(work: () => Promise<unknown>, shop?: Shop): Promise<number> {
  const insert = shop?.db.prepare(
    `INSERT INTO audit_logs (action, entity_id, created_at) VALUES ('bench.row', ?, '2026-01-01')`,
  );
  let longest = 0;
  let last = performance.now();
  let written = last;
  const timer = setInterval(() => {
    // `last` is the moment of the previous tick, so the time of the insert falls between it and
    // `moment`: a commit that waits 30 ms counts as a stall of at least 30.
    if (last - written >= WRITE_EVERY) {
      insert?.run(uuid());
      written = last;
    }
    const moment = performance.now();
    longest = Math.max(longest, moment - last);
    last = moment;
  }, 1);
  try {
    await work();
    // What the work did last counts too.
    await wait(5);
  } finally {
    // Stops the timer even when the work throws, or it would go on writing to the shop.
    clearInterval(timer);
  }
  return longest;
}
