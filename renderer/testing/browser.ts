import { type Browser, launch } from 'puppeteer-core';
import { findBrowser } from '../../main/host/shell/browser.ts';

/** A headless browser of the computer's own; the caller closes it. */
export function openBrowser(): Promise<Browser> {
  const root = process.getuid?.() === 0;
  return launch({
    executablePath: findBrowser(),
    pipe: true,
    args: [
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      ...(root ? ['--no-sandbox'] : []),
    ],
  });
}
