import { ok } from 'node:assert';
import { openShop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import { englishCatalogue } from '../../shared/i18n/english.ts';
import type { BenchRow } from './bench.ts';

const SEARCH = 'common.actions.save';
const FRAME_MS = 1000 / 60;

const RECORD_FRAMES = `window.frameTimes = [];
  requestAnimationFrame(function record(at) { frameTimes.push(at); requestAnimationFrame(record); })`;

/** Types a search into the translation editor, over every text of the program, and counts the dropped frames. */
export async function benchWording(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const shop = openShop();
  const program = await startProgram({ shop });
  try {
    const till = await program.window();
    const { page } = till;
    await till.signIn();
    await till.open('/settings/translations');
    await page.waitForSelector('.wording');
    await page.locator('.settings-content input[type=search]').click();
    await page.evaluate(RECORD_FRAMES);
    await page.keyboard.type(SEARCH, { delay: 120 });
    await page.waitForFunction(`document.querySelector('.wording code').textContent.startsWith('${SEARCH}')`);
    const times = (await page.evaluate('frameTimes')) as number[];
    ok(times.length > SEARCH.length, 'The window drew no frames');
    const dropped = Math.round((times.at(-1)! - times[0]!) / FRAME_MS) - (times.length - 1);
    const name = `wording: frames dropped in ${SEARCH.length} keystrokes over ${englishCatalogue().size} texts`;
    return [{ name, value: dropped, unit: 'frames', limit: 0 }];
  } finally {
    await program.close();
    shop.close();
  }
}
