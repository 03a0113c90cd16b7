import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

import { paperOfHtml, rollDots } from '../../shared/printing/paper.ts';
import type { Offscreen } from '../host/shell/offscreen.ts';

// Left to itself, the decoder downloads this file.
const wasm = readFileSync(fileURLToPath(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm')));
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });

/** What an independent decoder reads from a roll document, drawn in black and white at the dots of a print head. */
export async function scanPrinted(offscreen: Offscreen, html: string): Promise<string[]> {
  const paper = paperOfHtml(html)!;
  const width = rollDots(paper);
  const zoom = width / ((paper.printableMm * 96) / 25.4);
  const picture = await offscreen.withPage(html, { width, height: 100 }, async (page) => {
    await page.addStyle(
      `html{zoom:${zoom};overflow:hidden;background:#fff;filter:grayscale(1) contrast(1000)}`,
    );
    const height = await page.evaluate<number>('Math.ceil(document.body.getBoundingClientRect().bottom)');
    return page.capture({ width, height });
  });
  const codes = await readBarcodes(picture, { textMode: 'Plain' });
  return codes.map(({ text }) => text);
}
