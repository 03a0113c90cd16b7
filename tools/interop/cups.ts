// A real CUPS scheduler gets our documents. Its Zebra driver has to put each on paper of the right size, with a
// barcode that scans, and to pass the drawer pulse through unchanged.
import assert from 'node:assert/strict';
import { setTimeout as wait } from 'node:timers/promises';
import { renderBarcode } from '../../main/services/documents/barcode.ts';
import { openPrintBackend, startPrinter } from '../../main/testing/printer.ts';
import { scanCodes, toPng } from '../../main/testing/printerOutput.ts';
import { openShop } from '../../main/testing/shop.ts';
import { marker } from '../../shared/printing/pageCss.ts';
import { startCups } from './cupsServer.ts';
import { decodeZebraPages } from './zebraPages.ts';

/**
 * About 7.99 dots to the millimetre, so a row of 72 bytes is 576 dots, or 72.1 mm.
 */
const DOTS_PER_MM = 203 / 25.4;

const shop = openShop();
const printer = await startPrinter();
const { backend, close } = openPrintBackend(shop.folder, shop.platform.log);
// This has to come before the first call to the shop, so that printing goes through the backend
// just opened.
Object.assign(shop.platform, backend);
const cups = await startCups('Till_Roll', printer.address);

/** What the printer receives for one request. */
async function output(request: () => Promise<unknown>): Promise<Buffer> {
  // Emptied in place, because the printer goes on filling this same array. Requests must run one
  // at a time: a second one would clear or mix up what the first is waiting for.
  printer.received.length = 0;
  await request();
  // The scheduler filters a job in processes of its own, so bytes may arrive after the request has
  // settled. 600 waits of 100 ms give them a minute.
  for (let tries = 0; printer.received.length === 0; tries++) {
    assert.ok(tries < 600, 'Nothing reached the printer');
    await wait(100);
  }
  return printer.received[0]!;
}

async function printPages(css: string, body: string) {
  const html = `<!doctype html><html><head><style>${css} body{margin:0}</style></head><body>${body}</body></html>`;
  const bytes = await output(async () => {
    const { job } = await shop.call('printing.submit', { job_type: 'report', title: 'Check', html });
    assert.equal(job.status, 'sent');
  });
  // Latin-1 turns every byte into exactly one character, so the text patterns see the driver's
  // bytes unchanged.
  return decodeZebraPages(bytes.toString('latin1'));
}

async function assertPages(
  name: string,
  css: string,
  bodies: string[],
  [widthMm, heightMm]: [number, number],
) {
  const pages = await printPages(css, bodies.join(''));
  assert.equal(pages.length, bodies.length, `${name}: pages`);
  for (const page of pages) {
    // Each bit is one dot, and rows are whole bytes, so the measured width moves in steps of about
    // 1 mm. The tolerance of 1.5 mm allows for that.
    const size = [(page.bytesPerRow * 8) / DOTS_PER_MM, page.height / DOTS_PER_MM] as const;
    assert.ok(
      Math.abs(size[0] - widthMm) < 1.5 && Math.abs(size[1] - heightMm) < 1.5,
      `${name} is ${size} mm`,
    );
    assert.deepEqual(await scanCodes(toPng(page)), ['123456'], `${name}: barcode`);
  }
  console.log(`${name}: ${pages.length} × ${widthMm} × ${heightMm} mm, and the barcode scans`);
}

/** A box with a barcode at its very bottom, which a page that is too short would lose. */
const box = (heightMm: number) =>
  `<div style="height:${heightMm}mm;display:grid;place-items:end center;break-inside:avoid">
    ${renderBarcode('123456', { symbology: 'code128' }).svg}</div>`;

try {
  assert.deepEqual(await shop.call('settings.listSystemPrinters'), [
    { name: 'Till_Roll', displayName: 'Till Roll', isDefault: true },
  ]);

  await assertPages('long receipt', marker('paper', 80), [box(400)], [72, 401]);
  // The expected height is less than the width. If the sides were swapped, 41 × 72 mm would fail
  // the check.
  await assertPages('receipt wider than long', marker('paper', 80), [box(40)], [72, 41]);
  const labelCss = `${marker('label', '40x30x2')} @page{size:40mm 30mm;margin:0}`;
  // Two boxes of 29 mm cannot share a page of 30 mm, and neither may be split, so there must be
  // two pages.
  await assertPages('labels', labelCss, [box(29), box(29)], [40, 30]);
  // Margins of 10 mm leave 190 mm of the sheet's 210 mm, so the box of 185 mm fits on one page.
  await assertPages(
    'A5 sheet',
    `${marker('paper', 'a5')} @page{size:A5;margin:10mm}`,
    [box(185)],
    [148, 210],
  );

  const receipt = { code: { kind: 'barcode' } } as const;
  const sample = await output(() => shop.call('settings.testPrint', { receipt }));
  const [page, ...more] = decodeZebraPages(sample.toString('latin1'));
  assert.deepEqual([await scanCodes(toPng(page!)), more], [['SAMPLE-000001'], []]);

  // A placed receipt is scaled and moved on a page as wide as the whole roll.
  shop.db.exec('UPDATE printer_profiles SET print_left_mm = 2, print_width_mm = 76');
  // This stays after the other page checks, which expect a width of 72 mm. A scale of 76 / 72
  // makes the box of 100 mm about 105.6 mm high.
  await assertPages('placed receipt', marker('paper', 80), [box(100)], [80, 106]);

  const pulse = await output(() => shop.call('settings.testDrawer'));
  assert.equal(pulse.toString('hex'), '1b700019fa');

  const targets = [{ system_printer: 'Nobody' }];
  const refused = await shop.call('printing.submit', {
    job_type: 'report',
    title: 'Check',
    html: 'Text',
    targets,
  });
  // An unknown queue does not make the call itself reject: the reason is reported on the target.
  assert.match(refused.targets[0]?.error_message ?? '', /^Could not print: .*does not exist/);
} finally {
  // The scheduler stops first, so it is no longer sending when the printer is switched off.
  await cups.stop();
  await close();
  await printer.switchOff();
  shop.close();
}
