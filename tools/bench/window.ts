import { ok } from 'node:assert';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { startBrowser } from '../../main/host/shell/browser.ts';
import { openScreen } from '../../main/testing/screen.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import { SHIPPED } from '../../shared/locales/shipped.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { median, medianTime } from './measure.ts';

const ROUNDS = 8;
/** Moved on by one each round, it lets each of four start as often after each other one. What starts after the browser alone takes longer. */
const ORDER = [0, 1, 3, 2];
/** What a program does behind its first screen is over by then, and doesn't slow down the next one's start. */
const SETTLING_MS = 3000;

/**
 * How soon a shop that is set up can sign in, and how quickly the program answers its pages. All start in turns, so that
 * each meets the same load.
 */
export async function benchWindow(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const largeShop = await openLargeShop();
  // Every start checks the whole file before anything is written to it.
  const check = medianTime(3, () => largeShop.db.exec('PRAGMA quick_check'));
  const hindiShop = openShop();
  // The language with the largest texts and a font of its own.
  await hindiShop.call('settings.update', { language: 'hi' });

  const browser = await openBareBrowser();
  const small = await openProgram(openShop());
  const hindi = await openProgram(hindiShop);
  const large = await openProgram(largeShop);
  try {
    const starters = [browser, small, hindi, large];
    const times: number[][] = starters.map(() => []);
    for (let round = 0; round < ROUNDS; round++) {
      for (const place of ORDER) {
        const index = (place + round) % starters.length;
        await wait(SETTLING_MS);
        times[index]!.push(await starters[index]!.start());
      }
    }
    const [bare, english, inHindi, inLarge] = times.map(median) as [number, number, number, number];
    const loaded = { english: await small.languages(), hindi: await hindi.languages() };
    ok(
      loaded.hindi.join() === 'hi' && loaded.english.length === 0,
      'A start loads the language that it needs',
    );
    const limit = Math.round(2 * bare);
    return [
      { name: 'window: the bare browser shows an empty page', value: bare, unit: 'ms' },
      { name: 'window: the sign-in screen is ready, new shop', value: english, unit: 'ms', limit },
      {
        name: 'window: the sign-in screen is ready in Hindi, new shop',
        value: inHindi,
        unit: 'ms',
        limit: Math.round(english + 100),
      },
      { name: `window: SQLite's quick check of the large shop`, value: check, unit: 'ms' },
      {
        name: 'window: the sign-in screen is ready, large shop',
        value: inLarge,
        unit: 'ms',
        limit: Math.round(limit + check),
      },
      { name: 'window: a call and its answer', value: await small.call(), unit: 'ms', limit: 2 },
    ];
  } finally {
    for (const { close } of [browser, small, hindi, large]) await close();
  }
}

/** Starts the program on the shop's database as `npm start` does, with the compile cache. */
async function openProgram(shop: Shop) {
  const { thriftyMemory } = await import('../setup.mjs');
  const env = { ...thriftyMemory, NODE_COMPILE_CACHE: join(shop.folder, 'compile-cache') };
  // The first start only fills the caches.
  const program = await startProgram({ shop, env });
  let till = await program.window();
  return {
    async start(): Promise<number> {
      await program.restart();
      till = await program.window();
      await till.page.waitForFunction(`performance.getEntriesByName('sign-in-ready').length > 0`);
      const ready = await till.page.evaluate(
        `performance.timeOrigin + performance.getEntriesByName('sign-in-ready')[0].startTime`,
      );
      ok((await till.ask('app.bootstrap')).onboarded, 'The set-up wizard was timed');
      return Number(ready) - program.startedAt();
    },
    languages: async () => (await till.page.evaluate(LOADED_LANGUAGES)) as string[],
    call: async () => Number(await till.page.evaluate(TIME_CALLS)),
    async close(): Promise<void> {
      await program.close();
      shop.close();
    },
  };
}

async function openBareBrowser() {
  const screen = await openScreen({ width: 1440, height: 900 });
  const profile = mkdtempSync(join(tmpdir(), 'zorvaline-bare-'));
  async function start(): Promise<number> {
    process.env.DISPLAY = screen.display;
    const began = Date.now();
    const browser = startBrowser({ profile, headless: false }, 'data:text/html,<title>Empty</title>');
    const { targetInfos } = await browser.send('Target.getTargets');
    const { targetId } = targetInfos.find(({ type }) => type === 'page')!;
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
    const { result } = await browser.session(sessionId).send('Runtime.evaluate', {
      expression: `new Promise((done) => {
        const look = () => document.readyState === 'complete' ? done(performance.timeOrigin + performance.now()) : setTimeout(look, 1);
        look();
      })`,
      awaitPromise: true,
      returnByValue: true,
    });
    await browser.close();
    return Number(result.value) - began;
  }
  // The first start only makes the profile.
  await start();
  return {
    start,
    async close(): Promise<void> {
      await screen.close();
      rmSync(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}

/** Each shipped language is a file named after its code. */
const LOADED_LANGUAGES = `performance.getEntriesByType('resource')
  .flatMap(({ name }) => name.match(/\\/assets\\/(${[...SHIPPED.keys()].join('|')})-[^/]+\\.js$/)?.[1] ?? [])`;

const TIME_CALLS = `(async () => {
  const times = [];
  for (let call = 0; call < 300; call++) {
    const began = performance.now();
    await pos.invoke('app.version');
    times.push(performance.now() - began);
  }
  return times.sort((a, b) => a - b)[150];
})()`;
