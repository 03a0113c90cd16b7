/*
 * Drives the till in a real window and measures how long the screen takes to answer, then how much
 * memory many sales leave behind. For each layout it fills a long cart, times scans and taps that
 * add to it, voids the sale and times payments. The steps wait for an exact number of cart lines,
 * so each has to leave an empty cart to the next. The clock runs inside the page: it is set up
 * first, then the input is sent, then the result is awaited.
 */
import { equal } from 'node:assert';
import { setTimeout as wait } from 'node:timers/promises';

import { plugInScanner } from '../../main/testing/scanner.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { startProgram, type TestWindow } from '../../main/testing/window.ts';
import { TILL_LAYOUTS } from '../../shared/settings/till.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { median } from './measure.ts';

const LINES = 100;
const ROUNDS = 15;
const PAYMENTS = 5;
/** Slows the page only; the main process runs at full speed. */
const SLOWDOWN = 4;
/** A cashier's pause, in which whatever the last step set off comes to rest. */
const PAUSE_MS = 400;

type Desk = { window: TestWindow; scanner: Awaited<ReturnType<typeof plugInScanner>>; codes: string[] };

/** The till in a real window on the large shop: from a key or a finger to the painted result, and its memory. */
export async function benchTill(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const shop = await openLargeShop();
  const codes = wellStockedCodes(shop);
  const program = await startProgram({ shop, size: { width: 1366, height: 768 } });
  try {
    const window = await program.window();
    await window.signIn();
    await window.ask('cash.openShift', { opening_float: 0 });
    const desk = { window, codes, scanner: await plugInScanner(window.page) };
    const rows: BenchRow[] = [];
    for (const layout of TILL_LAYOUTS) {
      await window.ask('settings.update', { pos: { till_layout: layout } });
      await window.open('/pos');
      await window.sees('in the drawer');
      const { scans, taps } = await timeAdding(desk);
      rows.push(
        ...timeRows(`till, ${layout}: a scan's Enter to the painted line`, scans, 100),
        ...timeRows(`till, ${layout}: a tapped tile to the painted line`, taps, 50),
        ...timeRows(
          `till, ${layout}: the last key of a cash payment to the change`,
          await timePaying(desk),
          250,
        ),
      );
    }
    return [...rows, ...(await measureMemory(desk))];
  } finally {
    await program.close();
    shop.close();
  }
}

/**
 * The codes are sold again and again: the first 100 five times in each layout, and, if 300 are
 * found, each of them five times in the memory test. A stock of 50 covers that for up to nine
 * layouts.
 */
function wellStockedCodes({ db, warehouseId }: Shop): string[] {
  return db
    .prepare<{ barcode: string }>(
      `SELECT p.barcode FROM products p JOIN inventory_levels l ON l.product_id = p.id AND l.warehouse_id = ?
       WHERE l.quantity >= 50 AND p.is_active AND p.barcode IS NOT NULL ORDER BY p.id DESC LIMIT 300`,
    )
    .all(warehouseId)
    .map(({ barcode }) => barcode);
}

/**
 * Only the median has a limit. The slowest row names the real number of times, which is lower than
 * planned if too few tiles could be tapped.
 */
function timeRows(name: string, times: number[], limit: number): BenchRow[] {
  return [
    { name, value: median(times), unit: 'ms', limit },
    { name: `${name}, slowest of ${times.length}`, value: Math.max(...times), unit: 'ms' },
  ];
}

/**
 * Gives source text for the page to run, not an answer. The count must match exactly, so a cart
 * with one line too many doesn't pass.
 */
const hasLines = (count: number) => `document.querySelectorAll('.cart-line').length === ${count}`;

/** From the time of the input event until the frame that shows `result` has been painted. */
async function timeToPaint(
  { page }: TestWindow,
  input: 'Enter' | 'release',
  result: string,
  act: () => Promise<unknown>,
) {
  await page.emulateCPUThrottling(SLOWDOWN);
  await wait(PAUSE_MS);
  // `void` keeps `evaluate` from waiting for the promise, which can't resolve before `act` has
  // run. The clock starts at the event's own time stamp, on the same scale as `performance.now()`,
  // so time that the event spends queued counts too. With `release`, a later pointerup or keyup
  // moves the start until the result shows. The observer tests `result` after DOM changes, so it
  // must not be true before the input.
  await page.evaluate(`void (window.painted = new Promise((resolve) => {
    let began;
    const done = new AbortController();
    const options = { capture: true, signal: done.signal };
    const begin = (event) => { began = event.timeStamp; };
    if (${input === 'Enter'}) addEventListener('keydown', (event) => event.key === 'Enter' && begin(event), options);
    else for (const type of ['pointerup', 'keyup']) addEventListener(type, begin, options);
    const observer = new MutationObserver(() => {
      if (!(${result})) return;
      observer.disconnect();
      done.abort();
      // What a frame's callback posts runs once that frame is painted; this comes before the work that the till left
      // until then. The next frame may still come first.
      const painted = () => resolve(performance.now() - began);
      requestAnimationFrame(() => {
        scheduler.postTask(painted, { priority: 'user-blocking' });
        requestAnimationFrame(painted);
      });
    });
    observer.observe(document.body, { childList: true, subtree: true });
  }))`);
  await act();
  const ms = Number(await page.evaluate('window.painted'));
  await page.emulateCPUThrottling(null);
  return ms;
}

async function fillCart({ window, scanner, codes }: Desk): Promise<void> {
  await window.page.focus('#till-search');
  await scanner.scan(...codes.slice(0, LINES));
  await window.page.waitForFunction(hasLines(LINES));
}

async function timeAdding(desk: Desk) {
  const { window, scanner, codes } = desk;
  await fillCart(desk);
  let lines = LINES;
  const scans: number[] = [];
  // Codes 100 to 114 aren't in the cart yet, so the expected count goes from 101 to 115.
  for (const code of codes.slice(LINES, LINES + ROUNDS)) {
    scans.push(await timeToPaint(window, 'Enter', hasLines(++lines), () => scanner.scanInRealTime(code)));
  }
  const taps: number[] = [];
  // Picked after the scans, so that products already in the cart are left out: each tap has to add
  // a line.
  for (const tile of (await window.page.$$('.tile:enabled:not(.in-cart)')).slice(0, ROUNDS)) {
    await tile.scrollIntoView();
    const { x, y } = await tile.clickablePoint();
    // The button is held for 60 ms, but the clock starts at the release, so the hold isn't
    // counted.
    const tap = () => window.page.mouse.click(x, y, { delay: 60 });
    taps.push(await timeToPaint(window, 'release', hasLines(++lines), tap));
  }
  await window.press('Void sale');
  await window.page.locator('.sheet .danger').click();
  await window.page.waitForSelector('.sheet', { hidden: true });
  return { scans, taps };
}

async function timePaying(desk: Desk): Promise<number[]> {
  const { page } = desk.window;
  const times: number[] = [];
  for (let round = 0; round < PAYMENTS; round++) {
    await fillCart(desk);
    await page.keyboard.press('F8');
    await page.locator('.pay-row > :last-child').click();
    await page.keyboard.press('Enter');
    await page.waitForSelector('.pay-confirm');
    const confirm = () => page.keyboard.press('Space', { delay: 60 });
    times.push(await timeToPaint(desk.window, 'release', `document.querySelector('.done-change')`, confirm));
    // Closes the finished sale. `.done-change` must be gone before the next round, which waits for
    // it to appear.
    await page.keyboard.press('Enter');
    await page.waitForSelector('.sheet', { hidden: true });
  }
  return times;
}

async function measureMemory({ window, scanner, codes }: Desk): Promise<BenchRow[]> {
  const { page } = window;
  await window.ask('settings.update', { pos: { till_layout: 'classic' } });
  await window.open('/pos');
  await window.sees('in the drawer');
  const session = await page.createCDPSession();
  const lastSale = async () => (await window.ask('sales.recent', { limit: 1 }))[0]!.id;
  // The base for the check in `sell`: with 1000 here, the last id has to be 1050 after the first
  // part and 1500 after the second.
  const first = await lastSale();
  // Unlike waiting for a selector, this keeps no handle that would keep the element alive.
  const shown = (selector: string) => page.waitForFunction(`Boolean(document.querySelector('${selector}'))`);

  async function sell(from: number, to: number) {
    for (let sale = from; sale < to; sale++) {
      // Sale 0 takes codes 0 to 2 and sale 1 takes 3 to 5. With 300 codes, sale 100 starts again
      // at 0.
      await scanner.scan(...[0, 1, 2].map((item) => codes[(sale * 3 + item) % codes.length]!));
      await page.waitForFunction(hasLines(3));
      await page.keyboard.press('F9');
      await shown('.pay-confirm');
      await page.keyboard.press('Space');
      await shown('.done');
    }
    equal(await lastSale(), first + to, 'Not every sale was made');
    await wait(2000);
    await session.send('HeapProfiler.collectGarbage');
    const { usedSize, embedderHeapUsedSize } = await session.send('Runtime.getHeapUsage');
    return (usedSize + embedderHeapUsedSize) / 2 ** 20;
  }

  const early = await sell(0, 50);
  // Goes on in the same page without a reload, so whatever the sales leave behind adds up. From 20
  // MB early, the limit is 24 MB.
  const late = await sell(50, 500);
  return [
    { name: 'till: scripts and DOM in memory after 50 sales', value: early, unit: 'MB' },
    { name: 'till: scripts and DOM in memory after 500 sales', value: late, unit: 'MB', limit: early * 1.2 },
  ];
}
