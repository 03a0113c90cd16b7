import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';

/** Longer than a scanner takes from one key to the next. */
const PAUSE_MS = 60;

/** People pause before Enter and Tab. Without it the program takes what a test has just typed for a scanned code. */
export function pauseBeforeEnter({ keyboard }: Page): void {
  const press = keyboard.press.bind(keyboard);
  keyboard.press = async (key, options) => {
    if (key === 'Enter' || key === 'Tab') await wait(PAUSE_MS);
    return press(key, options);
  };
}
