/*
 * Prints receipts and labels through a test printer on the network and records, for each job, the
 * time to its first byte, its whole duration and the longest stall. The runs follow a day's
 * course: getting ready, a first receipt, nine in a row, one after a quiet spell, a long one and a
 * batch of labels. They share one printer object whose record of bytes is emptied before each job,
 * so jobs have to run one after another.
 */
import { ok, strictEqual } from 'node:assert';
import { setTimeout as wait } from 'node:timers/promises';

import { printingJob } from '../../main/services/printing/job.ts';
import { openPrintBackend, startPrinter } from '../../main/testing/printer.ts';
import { DEFAULT_LABEL_TEMPLATE } from '../../shared/labels/template.ts';
import { marker } from '../../shared/printing/pageCss.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, median } from './measure.ts';
import { longestStall } from './stalls.ts';

const FIRST_BYTE_MS = 400;
/** Longer than the minute after which an off-screen browser that nobody keeps ready closes. */
const QUIET_MS = 70_000;

/** From the request to print to the first byte at a network printer, and how long the main thread is held for it. */
export async function benchPrinting(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['labels'] });
  const printer = await startPrinter();
  const { backend, close } = openPrintBackend(shop.folder, shop.platform.log);
  // The backend has to be in place before the printing job starts and the first receipt is sent.
  Object.assign(shop.platform, backend);
  const network = { connection: 'network', address: printer.address, is_default: true } as const;
  const saved = await shop.call('settings.savePrinter', { ...network, name: 'Counter', kind: 'receipt' });
  const printer_profile_id = saved.find(({ name }) => name === 'Counter')!.id;
  await shop.call('settings.savePrinter', { ...network, name: 'Labels', kind: 'label' });
  const { id } = shop.db.prepare<{ id: number }>('SELECT MAX(id) AS id FROM sales').get()!;

  async function measure(print: () => Promise<{ job: { status: string } }>) {
    // Setting the length to zero empties both arrays in place, so the printer keeps writing to the
    // same ones and index 0 belongs to this job.
    printer.firstBytesAt.length = printer.received.length = 0;
    const began = performance.now();
    // A job that ends in another state fails the bench, so a fast failure can't pass for a fast
    // print.
    const stall = await longestStall(async () => strictEqual((await print()).job.status, 'sent'));
    return { firstByte: printer.firstBytesAt[0]! - began, whole: performance.now() - began, stall };
  }
  const receipt = () => measure(async () => (await shop.call('sales.print', { id, printer_profile_id })).job);

  try {
    // As at the program's start. Signing in and ringing up the first sale take longer than this.
    printingJob.start(shop.app);
    // The wait itself leaves the main thread free, so a stall seen in these eight seconds comes
    // from the preparation running beside it.
    const preparing = await longestStall(() => wait(8000));
    const first = await receipt();
    const busy = [];
    // An odd number of runs gives the median a middle value, the fifth of nine.
    for (let run = 0; run < 9; run++) busy.push(await receipt());
    await wait(QUIET_MS);
    const quiet = await receipt();
    const long = await measure(() =>
      shop.call('printing.submit', {
        job_type: 'receipt',
        title: 'Bench',
        html: longReceipt(),
        targets: [{ printer_profile_id }],
      }),
    );
    // At least 1,080,000 bytes must have arrived, which shows that the long receipt was really
    // sent at length.
    ok(printer.received[0]!.length > 72 * 15_000);
    const items = shop.db
      .prepare<{ product_id: number }>(
        'SELECT id AS product_id FROM products WHERE deleted_at IS NULL LIMIT 500',
      )
      .all();
    const render = () => shop.call('labels.render', { items, template: DEFAULT_LABEL_TEMPLATE });
    // Rendering happens inside the measured function, so the figures cover drawing as well as
    // printing.
    const labels = await measure(async () =>
      shop.call('printing.submit', { job_type: 'label', title: 'Bench', html: (await render()).html }),
    );
    // Latin-1 turns each byte into one character, so image data can't upset the search. Splitting
    // at 500 print commands leaves 501 parts.
    strictEqual(Buffer.concat(printer.received).toString('latin1').split('\r\nPRINT 1,1\r\n').length, 501);

    const time = (name: string, value: number, limit?: number) => ({ name, value, unit: 'ms', limit });
    return [
      time('first byte of the first receipt of the day', first.firstByte, FIRST_BYTE_MS),
      time('first byte of a receipt', median(busy.map(({ firstByte }) => firstByte)), FIRST_BYTE_MS),
      time('first byte of a receipt after a quiet spell', quiet.firstByte, FIRST_BYTE_MS),
      time('labels of 500 products, drawn and printed as one job', labels.whole),
      time('longest stall, getting ready to print', preparing, LONGEST_STALL),
      time('longest stall, first receipt of the day', first.stall, LONGEST_STALL),
      time('longest stall, receipt', median(busy.map(({ stall }) => stall)), LONGEST_STALL),
      time('longest stall, receipt of two metres', long.stall, LONGEST_STALL),
      time('longest stall, 500 labels', labels.stall, LONGEST_STALL),
    ];
  } finally {
    // Printing stops first, while its backend and printer still exist, and the shop closes last.
    await printingJob.stop(shop.app);
    await close();
    await printer.switchOff();
    shop.close();
  }
}

function longReceipt(): string {
  // 390 lines of 5 mm make 1,950 mm, the two metres named in the results.
  const lines = Array.from({ length: 390 }, (_, i) => `<div>${i + 1} × An article of the shop ${i}.50</div>`);
  return `<!doctype html><style>${marker('paper', 80)} div{height:5mm;font:bold 3mm monospace}</style>${lines.join('')}`;
}
