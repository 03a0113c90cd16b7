import { PDFiumLibrary } from '@hyzyla/pdfium';

import type { CapturedBitmap } from '../../../services/printing/commands.ts';

export type PagePicture = CapturedBitmap & { dpi: number };

/** An A4 page at 600 dpi would be 140 MB. */
const MAX_PIXELS = 20_000_000;

/** Draws each page of a PDF at the printer's resolution, or at a whole fraction of it where that is too large. */
export async function* renderPages(pdf: Uint8Array, printerDpi: number): AsyncGenerator<PagePicture> {
  const library = await PDFiumLibrary.init();
  const document = await library.loadDocument(pdf);
  for (const page of document.pages()) {
    const { originalWidth, originalHeight } = page.getOriginalSize();
    const pixels = originalWidth * originalHeight * (printerDpi / 72) ** 2;
    const dpi = printerDpi / Math.ceil(Math.sqrt(pixels / MAX_PIXELS));
    const { data, width, height } = await page.render({
      width: Math.round((originalWidth * dpi) / 72),
      height: Math.round((originalHeight * dpi) / 72),
      render: 'bitmap',
    });
    // The library gives red first, and Windows wants blue first.
    for (let at = 0; at < data.length; at += 4) {
      const red = data[at]!;
      data[at] = data[at + 2]!;
      data[at + 2] = red;
    }
    yield { data, width, height, dpi };
  }
}
