import { uuid } from '../../main/db/time.ts';
import { copyAtStart, openAppDatabase } from '../../main/host/openAppDatabase.ts';
import { createBackup } from '../../main/services/backups/backups.ts';
import { checkDatabaseThoroughly, validateBackup } from '../../main/services/backups/inspection.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';

/** BENCH_SALES=450000 makes 1 GB of it. */
const SALES = Number(process.env.BENCH_SALES ?? 20_000);
const LIMIT = 50;
/** Milliseconds: more than several busy tills write together. */
const WRITE_EVERY = 20;

/** How long the till stands still, at the longest, while the program looks after its books. */
export async function benchStalls(): Promise<BenchRow[]> {
  const shop = openLargeShop({ sales: SALES });
  try {
    shop.db.close();
    let started = false;
    const start = await longestStall(async () => {
      if (started) shop.db.close();
      started = true;
      shop.db = (await openAppDatabase()).db;
    });
    const idle = await longestStall(() => new Promise((resolve) => setTimeout(resolve, 2000)), shop);
    const startCopy = await longestStall(() => copyAtStart(shop.db), shop);
    const check = await longestStall(() => checkDatabaseThoroughly(shop.db.path), shop);
    let copy = '';
    const backup = await longestStall(async () => {
      copy = (await createBackup(shop.db)).path;
    }, shop);
    const test = await longestStall(() => validateBackup(copy), shop);
    return [
      { ...row('nothing going on', idle), limit: undefined },
      row('start', start),
      row('copy after the start', startCopy),
      row('daily check', check),
      row('backup', backup),
      row('test of a backup', test),
    ];
  } finally {
    shop.close();
  }
}

function row(name: string, value: number): BenchRow {
  return { name: `longest stall with ${SALES} sales, ${name}`, value, unit: 'ms', limit: LIMIT };
}

/**
 * The longest that anything had to wait for the main thread, or a new row for the disk, during the work. Somebody
 * else's load shows now and then, a stall of our own every time: so it is tried again before it counts.
 */
async function longestStall(work: () => Promise<unknown>, shop?: Shop): Promise<number> {
  let least = Number.POSITIVE_INFINITY;
  for (let attempt = 0; attempt < 4 && least > LIMIT; attempt++) {
    least = Math.min(least, await longestGap(work, shop));
  }
  return least;
}

async function longestGap(work: () => Promise<unknown>, shop?: Shop): Promise<number> {
  const insert = shop?.db.prepare(
    `INSERT INTO audit_logs (action, entity_id, created_at) VALUES ('bench.row', ?, '2026-01-01')`,
  );
  let longest = 0;
  let last = performance.now();
  let written = last;
  const timer = setInterval(() => {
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
    await new Promise((resolve) => setTimeout(resolve, 5));
  } finally {
    clearInterval(timer);
  }
  return longest;
}
