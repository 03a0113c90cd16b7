/*
 * Starts the built program on a test shop, signs in and opens the translations page. It then types
 * one search key by key and hands droppedFrames the whole stretch from the first keystroke to the
 * matching result. The bundle is refreshed before the window opens, and the program is closed
 * before its shop.
 */
import { openShop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import { englishCatalogue } from '../../shared/i18n/english.ts';
import type { BenchRow } from './bench.ts';
import { droppedFrames } from './frames.ts';

const SEARCH = 'common.actions.save';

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
    // The stretch ends when the first listed key starts with the search, so the work after the
    // last keystroke counts too.
    const dropped = await droppedFrames(page, async () => {
      await page.keyboard.type(SEARCH, { delay: 120 });
      await page.waitForFunction(
        `document.querySelector('.wording code').textContent.startsWith('${SEARCH}')`,
      );
    });
    const name = `wording: frames dropped in ${SEARCH.length} keystrokes over ${englishCatalogue().size} texts`;
    return [{ name, value: dropped, unit: 'frames', limit: 0 }];
  } finally {
    await program.close();
    shop.close();
  }
}
