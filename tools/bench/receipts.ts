/*
 * Times how long a long receipt takes to become HTML, and how long the receipt designer takes to
 * show a typed letter in its preview. The first part calls the renderer directly in this process.
 * The second runs the program headless on a shop of its own, signs in, opens the receipt settings
 * and types into the header field, while a script inside the page watches the preview.
 */
import { ok } from 'node:assert';
import { renderReceiptHtml } from '../../main/services/documents/receipt/renderReceiptHtml.ts';
import { receiptWith, withLines } from '../../main/testing/sampleDocuments.ts';
import { openShop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import { DEFAULT_RECEIPT_CODE } from '../../shared/printing/receiptLayout.ts';
import type { BenchRow } from './bench.ts';
import { median, medianTime } from './measure.ts';

/** The designer waits this long after the last key before it asks for a preview. */
const PAUSE_MS = 120;

export async function benchReceipts(): Promise<BenchRow[]> {
  const cases = [
    [80, 'none'],
    [80, 'barcode'],
    [80, 'qr'],
    ['a4', 'none'],
  ] as const;
  const rows = cases.map(([paper_width, kind]): BenchRow => {
    const receipt = withLines(
      receiptWith({ paper_width, design: 'detailed', code: { ...DEFAULT_RECEIPT_CODE, kind } }),
      30,
    );
    // The thirtieth line has to be in the HTML, so a receipt that was cut short cannot pass for a
    // fast one.
    ok(renderReceiptHtml(receipt).includes('cold pressed 30'));
    const value = medianTime(200, () => renderReceiptHtml(receipt));
    return { name: `receipt of 30 lines, paper ${paper_width}, code ${kind}`, value, unit: 'ms', limit: 2 };
  });
  const value = await timePreview();
  return [
    ...rows,
    { name: 'receipt designer: the preview follows, after its pause', value, unit: 'ms', limit: 100 },
  ];
}

/** From a key to the first frame that shows its letter in the sample. */
const WATCH = `window.followed = new Promise((done) => {
  addEventListener('input', ({ target, timeStamp }) => {
    const shown = () => document.querySelector('.receipt-preview iframe').contentDocument.body?.textContent.includes(target.value);
    const look = () => shown() ? done(performance.now() - timeStamp) : requestAnimationFrame(look);
    look();
  }, { once: true });
}), null`;

async function timePreview(): Promise<number> {
  (await import('../setup.mjs')).buildWhatChanged();
  const shop = openShop();
  const program = await startProgram({ shop, headless: true });
  try {
    const till = await program.window();
    await till.page.setViewport({ width: 1600, height: 1000 });
    await till.signIn();
    await till.open('/settings/receipt');
    await till.page.waitForSelector('.receipt-preview iframe');
    await till.page.focus('input[name=header]');
    const times: number[] = [];
    for (const letter of 'abcdefghijklmno') {
      // Armed again before each key, since its listener fires once. The script's value is null and
      // not the promise, so this call returns before the key is typed; waiting for the promise
      // here would never end.
      await till.page.evaluate(WATCH);
      await till.page.keyboard.type(letter);
      // The watcher looks for the field's whole value, so a preview of the earlier letters does
      // not count. A frame 150 ms after the key is noted as 30.
      times.push(Number(await till.page.evaluate('followed')) - PAUSE_MS);
    }
    return median(times);
  } finally {
    await program.close();
    shop.close();
  }
}
