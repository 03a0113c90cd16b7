import { ok } from 'node:assert';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from '../../main/host/shell/browser.ts';
import { openScreen } from '../../main/testing/screen.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import { SHIPPED } from '../../shared/locales/shipped.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { median, medianTime } from './measure.ts';

const ROUNDS = 5;

/** How soon a shop that is set up can sign in, and how quickly the program answers its pages. */
export async function benchWindow(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const bare = await timeBareBrowser();
  const small = await timeProgram(openShop());
  // The language with the largest texts and a font of its own.
  const hindiShop = openShop();
  await hindiShop.call('settings.update', { language: 'hi' });
  const hindi = await timeProgram(hindiShop);
  ok(
    hindi.languages.join() === 'hi' && small.languages.length === 0,
    'A start loads the language that it needs',
  );
  const largeShop = await openLargeShop();
  // Every start checks the whole file before anything is written to it.
  const check = medianTime(3, () => largeShop.db.exec('PRAGMA quick_check'));
  const large = await timeProgram(largeShop);
  const limit = Math.round(2 * bare);
  return [
    { name: 'window: the bare browser shows an empty page', value: bare, unit: 'ms' },
    { name: 'window: the sign-in screen is ready, new shop', value: small.start, unit: 'ms', limit },
    {
      name: 'window: the sign-in screen is ready in Hindi, new shop',
      value: hindi.start,
      unit: 'ms',
      limit: Math.round(small.start + 100),
    },
    { name: `window: SQLite's quick check of the large shop`, value: check, unit: 'ms' },
    {
      name: 'window: the sign-in screen is ready, large shop',
      value: large.start,
      unit: 'ms',
      limit: Math.round(limit + check),
    },
    { name: 'window: a call and its answer', value: small.call, unit: 'ms', limit: 2 },
  ];
}

/** Starts the program on the shop's database as `npm start` does, with the compile cache, and closes the shop. */
async function timeProgram(shop: Shop): Promise<{ start: number; call: number; languages: string[] }> {
  const env = { NODE_COMPILE_CACHE: join(shop.folder, 'compile-cache') };
  const program = await startProgram({ shop, env });
  try {
    // The first start only fills the caches.
    let till = await program.window();
    const starts: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await program.restart();
      till = await program.window();
      await till.page.waitForFunction(`performance.getEntriesByName('sign-in-ready').length > 0`);
      const ready = await till.page.evaluate(
        `performance.timeOrigin + performance.getEntriesByName('sign-in-ready')[0].startTime`,
      );
      starts.push(Number(ready) - program.startedAt());
      ok((await till.ask('app.bootstrap')).onboarded, 'The set-up wizard was timed');
    }
    const languages = (await till.page.evaluate(LOADED_LANGUAGES)) as string[];
    return { start: median(starts), call: Number(await till.page.evaluate(TIME_CALLS)), languages };
  } finally {
    await program.close();
    shop.close();
  }
}

async function timeBareBrowser(): Promise<number> {
  const screen = await openScreen({ width: 1440, height: 900 });
  const profile = mkdtempSync(join(tmpdir(), 'zorvaline-bare-'));
  process.env.DISPLAY = screen.display;
  const times: number[] = [];
  // The first round only makes the profile.
  for (let round = 0; round <= ROUNDS; round++) {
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
    if (round > 0) times.push(Number(result.value) - began);
    await browser.close();
  }
  await screen.close();
  rmSync(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
  return median(times);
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
