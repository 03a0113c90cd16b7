import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';

/** Longer than a scanner takes from one key to the next. */
const PAUSE_MS = 60;
/** As long as it takes to read what the first Enter has opened. */
const BETWEEN_ENTERS_MS = 600;

/**
 * People pause before Enter and Tab, and look at what an Enter has opened before they press it again. Without that the
 * program takes what a test has just typed for a scanned code, and a second Enter for a slip.
 */
export function pauseBeforeEnter({ keyboard }: Page): void {
  const press = keyboard.press.bind(keyboard);
  let enteredAt = 0;
  keyboard.press = async (key, options) => {
    if (key === 'Enter' || key === 'Tab') await wait(PAUSE_MS);
    if (key === 'Enter') {
      await wait(Math.max(0, enteredAt + BETWEEN_ENTERS_MS - Date.now()));
      enteredAt = Date.now();
    }
    return press(key, options);
  };
}
