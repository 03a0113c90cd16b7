import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';

const KEY_GAP_MS = 2;
/** Shorter pauses occur within a code. */
const PAUSE_MS = 120;

/**
 * A barcode scanner on this page. Like a real one it never waits for the page, and its keys carry their own times,
 * so that a loaded machine cannot stretch a code into slow typing.
 */
export async function plugInScanner(page: Page) {
  const session = await page.createCDPSession();

  function send(key: string, atMs: number): Promise<unknown> {
    const timestamp = atMs / 1000;
    const press = key === 'Enter' ? { key, text: '\r', windowsVirtualKeyCode: 13 } : { key, text: key };
    return Promise.all([
      session.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp, ...press }),
      session.send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp, key }),
    ]);
  }

  return {
    /** All keys arrive at once, as they do on a page that was busy while they were typed. */
    async scan(...codes: string[]): Promise<void> {
      const keys = codes.flatMap((code) => [...code, 'Enter']);
      // Well after the last key that was typed by hand, and before the next one.
      const start = Date.now() + PAUSE_MS;
      await Promise.all(keys.map((key, index) => send(key, start + index * KEY_GAP_MS)));
      await wait(Math.max(0, start + keys.length * KEY_GAP_MS + PAUSE_MS - Date.now()));
    },

    /** With real pauses between the keys, for measuring. */
    async scanInRealTime(code: string): Promise<void> {
      const start = Date.now();
      const sent: Promise<unknown>[] = [];
      for (const [index, key] of [...code, 'Enter'].entries()) {
        const at = start + index * KEY_GAP_MS;
        await wait(Math.max(0, at - Date.now()));
        sent.push(send(key, at));
      }
      await Promise.all(sent);
    },
  };
}
