/*
 * Measures what working through a link costs a till, and how checkouts hold up when sixteen linked
 * tills sell at once. The cashiers are saved in the shop first, then the main till starts as a
 * process on the same folder and is put in server mode, and only then can the tills link, sign in
 * and open their shifts. The tills live in this process, and their calls go to the main till. One
 * of them serves to compare linked reads with direct ones; all of them take part in the rush.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';

import { freePort, type NewTill, openLinkedTill } from '../../main/testing/linkedTills.ts';
import { SHOP_PASSWORD, type Shop } from '../../main/testing/shop.ts';
import { type Goods, tillOf } from '../../main/testing/till.ts';
import { startTillProcess, type TillProcess } from '../../main/testing/tillProcess.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { median } from './measure.ts';

const TILLS = 16;
const SECONDS = 30;
/**
 * The rush uses up 16 × 30 × 5 = 2400 different products, so the shop must have that many to sell.
 */
const LINES = 5;
const READS = 500;
/** As in the windows' live queries. */
const RELOAD_AFTER_MS = 50;

/** The main till is a process of its own on the large shop, and each of its commits waits for the disk. */
export async function benchLink(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  const tills: NewTill[] = [];
  let main: TillProcess | undefined;
  try {
    for (let n = 0; n < TILLS; n++) {
      await shop.call('users.save', {
        username: `till${n}`,
        full_name: `Cashier ${n}`,
        password: SHOP_PASSWORD,
        role_codes: ['cashier'],
      });
    }
    main = await startTillProcess(shop.folder);
    const port = await freePort();
    await main.call('auth.loginPassword', { username: 'owner', password: SHOP_PASSWORD });
    await main.call('lan.setMode', { mode: 'server', port });
    for (let n = 0; n < TILLS; n++) {
      const till = await openLinkedTill({ call: main.call, port }, `Till ${n}`);
      tills.push(till);
      await till.signIn(`till${n}`);
      await till.call('cash.openShift', { opening_float: 0 });
    }
    // The direct reads are now asked by the same cashier as the first till's, since benchOverhead
    // demands equal answers from both.
    await main.call('auth.loginPassword', { username: 'till0', password: SHOP_PASSWORD });
    return [...(await benchOverhead(main, tills[0]!)), ...(await benchRush(shop, tills))];
  } finally {
    // The tills go before the main till that they are linked to; main is still undefined if
    // something failed before it started.
    for (const till of tills) till.close();
    await main?.kill();
    shop.close();
  }
}

async function benchOverhead(main: TillProcess, till: NewTill): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  const reads = [
    ['a small read', (at: Pick<NewTill, 'call'>) => at.call('sales.heldList', {})],
    [
      'a page of 60 products',
      (at: Pick<NewTill, 'call'>) => at.call('products.search', { for_sale: true, limit: 60 }),
    ],
  ] as const;
  for (const [name, read] of reads) {
    deepStrictEqual(await read(till), await read(main));
    const times = { linked: [] as number[], direct: [] as number[] };
    // Direct and linked reads alternate, so that both meet the same load.
    for (let i = 0; i < READS; i++) {
      await read(main);
      // lastMs belongs to the latest call, so it has to be taken before main is asked anything
      // else.
      times.direct.push(main.lastMs);
      const began = performance.now();
      await read(till);
      times.linked.push(performance.now() - began);
    }
    rows.push({
      name: `what the link adds to ${name}`,
      value: median(times.linked) - median(times.direct),
      unit: 'ms',
      limit: 3,
    });
  }
  return rows;
}

async function benchRush(shop: Shop, tills: NewTill[]): Promise<BenchRow[]> {
  const desk = tillOf(shop);
  // Multiplying and taking the remainder scatters the ids in an order that is the same in every
  // run: 101 gives 99798 and comes late, 102 gives 7714 and comes early.
  const products = shop.db
    .prepare<Goods>(
      `SELECT id, name, selling_price FROM products WHERE track_stock AND id % 300 > 100 AND id % 60 <> 7
       ORDER BY id * 7919 % 100003`,
    )
    .all();
  const payments = [desk.pay('cash', 1_000_000)];
  // Sales with a higher id are those of the rush.
  const lastSale = desk.value('SELECT MAX(id) FROM sales');
  const screens = tills.map(showTillScreen);
  const times: number[] = [];
  const start = performance.now();
  await Promise.all(
    tills.map(async (till) => {
      for (let second = 0; second < SECONDS; second++) {
        // Each sale falls at a random moment of its own second, counted from the common start:
        // 0.25 in second 3 means 3250 ms. A till that is late has a negative wait and goes on at
        // once, so delays do not push back the later sales.
        await wait(start + (second + Math.random()) * 1000 - performance.now());
        // Taking lines off the shared list involves no await, so no two tills get the same
        // product.
        const lines = products.splice(0, LINES).map((product) => desk.line(product));
        const began = performance.now();
        await till.call('sales.checkout', { lines, payments, idempotency_key: randomUUID() });
        times.push(performance.now() - began);
      }
    }),
  );
  // Each screen waits for its reloads to finish before it gives its count.
  const reloads = (await Promise.all(screens.map((close) => close()))).reduce((sum, count) => sum + count);
  // Every checkout must have left a receipt number of its own, 480 in all.
  strictEqual(
    desk.value('SELECT COUNT(DISTINCT receipt_no) FROM sales WHERE id > ?', lastSale),
    TILLS * SECONDS,
  );
  // Of 480 times this is the 476th, as 475.2 is rounded up; four sales may be slower.
  const slowest = times.toSorted((a, b) => a - b)[Math.ceil(times.length * 0.99) - 1]!;
  return [
    { name: `${TILLS} tills, a sale a second each: median checkout`, value: median(times), unit: 'ms' },
    {
      name: `${TILLS} tills, a sale a second each: 99 of 100 within`,
      value: slowest,
      unit: 'ms',
      limit: 100,
    },
    { name: 'reloads of their screens meanwhile', value: reloads / SECONDS, unit: 'a second' },
  ];
}

/** Reloads what the till screen does after each change that it hears of. Closing it answers how often it did. */
function showTillScreen(till: NewTill): () => Promise<number> {
  const reloads: Promise<unknown>[] = [];
  let timer: NodeJS.Timeout | undefined;
  const reload = () =>
    Promise.all([
      till.call('products.search', { for_sale: true, limit: 60 }),
      till.call('categories.list', {}),
      till.call('sales.heldList', {}),
    ]);
  // Each change restarts the timer, so a burst with gaps under 50 ms leads to one reload.
  till.platform.broadcast = (event) => {
    if (event !== 'event.dataChanged') return;
    clearTimeout(timer);
    timer = setTimeout(() => reloads.push(reload()), RELOAD_AFTER_MS);
  };
  // Events are cut off first, then a reload still waiting on its timer is dropped and not counted;
  // those already begun are awaited.
  return async () => {
    till.platform.broadcast = () => {};
    clearTimeout(timer);
    return (await Promise.all(reloads)).length;
  };
}
