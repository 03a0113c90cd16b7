import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from '../../main/host/shell/browser.ts';
import { openScreen } from '../../main/testing/screen.ts';
import { startProgram } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';

const ROUNDS = 4;

/** How soon the program is there, and how quickly it answers its pages. */
export async function benchWindow(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const bare = await timeBareBrowser();
  const program = await startProgram();
  try {
    const opened: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await program.cutPower();
      const { page } = await program.window();
      const ready = await page.evaluate(
        `performance.timeOrigin + performance.getEntriesByName('program-ready')[0].startTime`,
      );
      opened.push(Number(ready) - program.startedAt());
    }
    const { page } = await program.window();
    const call = Number(await page.evaluate(TIME_CALLS));
    return [
      { name: 'window: the bare browser shows an empty page', value: bare, unit: 'ms' },
      { name: 'window: the main page is ready', value: Math.min(...opened), unit: 'ms', limit: 2 * bare },
      { name: 'window: a call and its answer, median', value: call, unit: 'ms', limit: 2 },
    ];
  } finally {
    await program.close();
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
  return Math.min(...times);
}

const TIME_CALLS = `(async () => {
  const times = [];
  for (let call = 0; call < 300; call++) {
    const began = performance.now();
    await pos.invoke('app.version');
    times.push(performance.now() - began);
  }
  return times.sort((a, b) => a - b)[150];
})()`;
