/*
 * Runs printing from end to end: HTML goes through the shop's services or straight to the backend,
 * and the result is read back from a test printer, a PDF or small scripts that replace the
 * system's print commands. One backend and its offscreen browser serve all tests, while each test
 * gets a shop and a printer of its own, so what the printer received belongs to that test alone.
 * Many lengths are checked in dots: at 203 dpi a millimetre is about 8 dots, and one byte of a
 * picture's row holds eight of them.
 */
import { mkdtempSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';

import { marker } from '../../../shared/printing/pageCss.ts';
import type { MonoBitmap } from '../../services/printing/commands.ts';
import { startHttpServer } from '../../testing/httpServer.ts';
import { openPrintBackend, startPrinter, type TestPrinter } from '../../testing/printer.ts';
import { decodeEscPos, scanCodes, toPng } from '../../testing/printerOutput.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { sendRaw } from './network.ts';
import { renderPdf } from './pageSize.ts';

const folder = mkdtempSync(join(tmpdir(), 'zorvaline-printing-'));
const { backend, offscreen, close } = openPrintBackend(folder, { info() {}, warn() {}, error() {} });
afterAll(async () => {
  await close();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

let shop: Shop;
let printer: TestPrinter;
beforeEach(async () => {
  shop = openShop();
  // The shop's services print through its platform, so its functions are replaced by those of the
  // shared backend. Only the receipt profile is then pointed at the test printer; other kinds need
  // a profile passed by hand.
  Object.assign(shop.platform, backend);
  printer = await startPrinter();
  shop.db
    .prepare(`UPDATE printer_profiles SET connection = 'network', address = ? WHERE kind = 'receipt'`)
    .run(printer.address);
});
afterEach(async () => {
  await printer.switchOff();
  shop.close();
});

const page = (markers: string, body: string) =>
  `<!doctype html><html><head><style>${markers} body{margin:0}</style></head><body>${body}</body></html>`;
const black = (heightMm: number) => `<div style="height:${heightMm}mm;background:#000"></div>`;
const roll = (body: string) => page(marker('paper', 80), body);
/**
 * Carries both markers, for a label and for A4 paper, so a check that looks at one of them alone
 * could take it for the wrong thing.
 */
const SHEET_OF_LABELS = page(`${marker('label', '210x297x0')} ${marker('paper', 'a4')}`, '');
/**
 * Goes through the job queue, which keeps a status and allows a retry; `backend.print` goes
 * without it.
 */
const submit = (html: string) => shop.call('printing.submit', { job_type: 'receipt', title: 'Test', html });
const profile = (kind: string) => ({ name: 'P', kind, connection: 'network', address: printer.address });
/**
 * Decodes everything since the start of the test, so the events of several jobs add up in one
 * list.
 */
const paper = () => decodeEscPos(Buffer.concat(printer.received));
/**
 * Looks at the second byte of each row and counts the rows where all its eight dots are black.
 * With 8 rows to a millimetre, a block of 10 mm gives 80.
 */
const blackRows = ({ bits, bytesPerRow }: MonoBitmap) =>
  bits.filter((byte, i) => i % bytesPerRow === 1 && byte === 255).length;

it.each([
  [80, 203, 'barcode', 72],
  [58, 203, 'qr', 48],
  [80, 300, 'barcode', 72],
] as const)(
  'prints a %s mm receipt at %s dpi whose %s scans',
  async (paper_width, dpi, kind, bytesPerRow) => {
    const receipt = { paper_width, layout: { dpi }, code: { kind } };
    const { code } = await shop.call('settings.previewReceipt', { receipt });
    expect(await shop.call('settings.testPrint', { receipt })).toMatchObject({ ok: true });
    const { events, pictures } = paper();
    expect(events).toEqual(['picture', 'feed', 'feed', 'feed', 'cut']);
    // 72 bytes are 576 dots, and the 48 of the narrow roll are 384. The case with 300 dpi expects
    // the same 72 bytes as the one with 203.
    expect(pictures[0]?.bytesPerRow).toBe(bytesPerRow);
    expect(await scanCodes(toPng(pictures[0]!))).toEqual([code.value]);
  },
);

it('prints a receipt for a wide roll whole on a narrow one', async () => {
  const html = roll('<div style="width:72mm;height:9mm;background:#000"></div>');
  await backend.print({ html, profile: { ...profile('receipt'), paper_width: 58 } });
  const { bytesPerRow, bits } = paper().pictures[0]!;
  const edges = [0, bytesPerRow - 1].map(
    (column) => bits.filter((byte, i) => i % bytesPerRow === column && byte === 255).length,
  );
  // The page shrinks by 48/72 to fit, so 9 mm of height become 6 mm, or 48 rows. Both the first
  // and the last byte are black in all 48, which shows that neither side was cut off.
  expect([bytesPerRow, ...edges]).toEqual([48, 48, 48]);
});

it('prints receipts that come at once one after the other, with a drawer pulse among them', async () => {
  const [first, second, drawer] = await Promise.all([
    submit(roll(black(100))),
    submit(roll(black(10))),
    shop.call('settings.testDrawer'),
  ]);
  expect([first.job.status, second.job.status, drawer.ok]).toEqual(['sent', 'sent', true]);
  const { events, pictures } = paper();
  // Two jobs that mixed would show two pictures before a cut. The pattern leaves out feeds and the
  // drawer's pulse, so the place of the pulse is not checked.
  expect(events.filter((event) => /picture|cut/.test(event))).toEqual(['picture', 'cut', 'picture', 'cut']);
  expect(pictures.map(blackRows)).toEqual([800, 80]);
});

it('prints a receipt of over two metres whole, and no blank paper after it', async () => {
  await submit(roll(`${black(2100)}<div style="height:50mm"></div>`));
  const { pictures } = paper();
  // 2100 mm are 16,800 rows, which arrive as one picture of 16,000 and one of 800. Of the 400
  // blank rows that follow, only 16 remain, which makes the second picture 816 high.
  expect(pictures.map(blackRows)).toEqual([16_000, 800]);
  expect(pictures[1]?.height).toBe(816);
});

// The fourth value is the printer's kind and defaults to a receipt printer. The same sheet of
// labels is tried on a receipt and on a label printer, because each refuses it with other words.
it.each([
  ['an empty page', roll(''), 'The printout came out empty'],
  ['an endless page', roll(black(50_000)), 'too long for a roll'],
  ['a sheet', page(marker('paper', 'a4'), 'Invoice'), 'this printout is laid out for A4'],
  ['labels', page(marker('label', '40x30x2'), ''), 'P is set up as a receipt printer'],
  ['a sheet of labels', SHEET_OF_LABELS, 'this printout is laid out for A4'],
  ['a sheet of labels', SHEET_OF_LABELS, 'P prints rolls of labels', 'label'],
  ['a sheet', page(marker('paper', 'a4'), 'Invoice'), 'Install this one on the computer', 'a4'],
])('sends nothing of %s to a roll printer', async (_what, html, words, kind = 'receipt') => {
  const outcome = await backend.print({ html, profile: profile(kind) });
  expect(outcome).toEqual({ ok: false, message: expect.stringContaining(words) });
  expect(printer.received).toEqual([]);
});

it('says that a printer is off or broke off, and prints the job once when it is back', async () => {
  await printer.switchOff();
  const { job, targets } = await submit(roll(black(10)));
  expect(targets).toMatchObject([{ status: 'failed', error_code: 'refused' }]);
  await printer.switchOn();
  printer.mode = 'break off';
  expect((await shop.call('printing.retryJob', { id: job.id })).job.status).toBe('failed');
  printer.mode = 'print';
  expect((await shop.call('printing.retryJob', { id: job.id })).job.status).toBe('sent');
  // Retrying a job that was already sent must not print it again; the single picture and cut below
  // cover all attempts together.
  await shop.call('printing.retryJob', { id: job.id });
  expect(paper().events.filter((event) => event !== 'feed')).toEqual(['picture', 'cut']);
});

it('cuts each copy off by itself, and opens the drawer once', async () => {
  // Without feed lines the decoded events hold nothing but pictures, cuts and the drawer, so the
  // whole list can be compared.
  await shop.call('settings.update', {
    receipt: { copies: 2, feed_lines: 0, open_drawer_after_print: true },
  });
  await submit(roll(black(10)));
  expect(paper().events).toEqual(['picture', 'cut', 'picture', 'cut', 'drawer']);
});

it('prints and cuts once on a printer that answers but never closes the connection', async () => {
  printer.mode = 'answer';
  expect((await submit(roll(black(10)))).job.status).toBe('sent');
  expect(paper().events.filter((event) => event !== 'feed')).toEqual(['picture', 'cut']);
  // Otherwise another computer's slip could come before the cut.
  expect(printer.received).toHaveLength(1);
});

it('waits for a printer that is busy with another computer', async () => {
  await printer.switchOff();
  const printing = submit(roll(black(10)));
  // The first attempt meets a printer that is switched off, so the job must keep trying for at
  // least this second. A printer that stays off ends in a failure, as the test of retries shows.
  setTimeout(printer.switchOn, 1000);
  expect((await printing).job.status).toBe('sent');
});

it.each(['hang', 'stay silent', 'run dry', 'babble'] as const)(
  'does not call it sent when a printer may %s, but says that the paper may have come out',
  async (mode) => {
    printer.mode = mode;
    // The direct call allows a timeout of 100 ms. `unconfirmed` sets this outcome apart from a
    // plain failure: the bytes may have reached the paper, so printing again could give a second
    // slip.
    expect(await sendRaw(printer.address, Buffer.alloc(1000), { timeoutMs: 100, escPos: true })).toEqual({
      ok: false,
      unconfirmed: true,
      message: expect.stringContaining('look before you print again'),
    });
  },
);

it('ends the connection test of an address where a scale sends its weight all day', async () => {
  printer.mode = 'babble';
  // Data never stops coming in this mode, so a probe that waited for silence would not return.
  expect(await backend.probePrinter(profile('receipt'))).toMatchObject({ ok: true });
});

it.runIf(process.platform === 'linux')('goes on printing after its browser was killed', async () => {
  const killBrowser = () => {
    // Chromium keeps this link in its profile folder, and its target ends in the process id after
    // a hyphen. The host's name may hold hyphens too, hence the last part.
    const lock = readlinkSync(join(folder, 'browser-documents', 'SingletonLock'));
    process.kill(Number(lock.split('-').at(-1)), 'SIGKILL');
  };
  // The script's promise never settles, so the browser surely dies while the page is in use. The
  // call has to reject then, not hang.
  const interrupted = offscreen.withPage(roll(''), { width: 100, height: 100 }, (shown) => {
    killBrowser();
    return shown.evaluate('new Promise(() => {})');
  });
  await expect(interrupted).rejects.toThrow();
  await backend.preparePrinting();
  // The second kill comes between two jobs, after the browser was made ready again; the next job
  // must notice that and start another.
  killBrowser();
  expect((await submit(roll(black(10)))).job.status).toBe('sent');
  expect(paper().pictures).toHaveLength(1);
});

it('sends each label as a job of its own, every one on the same dots', async () => {
  // The margin lies outside the label and must not be printed: the picture below begins with black
  // dots. Only the last of the 61 labels differs, with 20 mm of black for 10.
  const label = (index: number) =>
    `<section class="pg" style="width:40mm;height:30mm;margin:9px;overflow:hidden">${black(index === 60 ? 20 : 10)}</section>`;
  const html = page(
    marker('label', '40x30x2'),
    Array.from({ length: 61 }, (_, index) => label(index)).join(''),
  );
  const zebra = { ...profile('label'), label_language: 'zpl' };
  expect(await backend.print({ html, profile: zebra, copies: 2 })).toMatchObject({ ok: true });
  const jobs = Buffer.concat(printer.received).toString().split('^XA').slice(1);
  // Sixty labels are equal to the dot and one is not, so 61 jobs make a set of two.
  expect([printer.received.length, jobs.length, new Set(jobs).size]).toEqual([2, 61, 2]);
  // 40 by 30 mm are 320 by 240 dots, or 40 bytes by 240 rows: 9600 bytes. The 10 mm of black take
  // 80 rows, 3200 bytes, which are 6400 hex digits F; the other 160 rows are 12,800 zeros. The two
  // copies are left to the printer by ^PQ2.
  expect(jobs[0]).toMatch(/^\n\^PW320\n\^LL240\n.*GFA,9600,9600,40,F{6400}0{12800}\^FS\n\^PQ2\n/s);
});

it.each([
  ['a short receipt', roll(black(40)), [72, 41]],
  ['a long receipt', roll(black(400)), [72, 401]],
  ['an A5 document', page(marker('paper', 'a5'), 'Text'), [148, 210]],
  ['a document without paper', page('', 'Text'), [210, 297]],
])('makes one PDF page of the right size for %s', async (_what, html, size) => {
  const pdf = Buffer.from((await renderPdf(offscreen, html)).bytes).toString('latin1');
  const pages = [...pdf.matchAll(/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/g)];
  // A PDF measures in points, 72 to the inch, so 204 points come to 71.97 and round to 72 mm.
  // Comparing with a list of one size also proves that there is a single page.
  expect(pages.map((box) => box.slice(1).map((points) => Math.round((Number(points) * 25.4) / 72)))).toEqual([
    size,
  ]);
});

/** Stands in for the programs of the system's print queues. */
function putPrograms(programs: Record<string, string>): void {
  // Each value becomes the body of a shell script. Scripts stay in the folder after a test, and
  // one of the same name is overwritten.
  for (const [name, script] of Object.entries(programs))
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  // The folder comes first, so these scripts are found before the system's own programs.
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
}

it('spreads what was laid out for a roll over the sheets of an office printer, which would cut it off', async () => {
  putPrograms({
    lp: `echo "$@" >> ${folder}/orders; cat > ${folder}/document`,
    lpoptions: 'echo "PageSize: A4 *Letter"',
    lpstat: '',
  });
  const html = roll(black(100).repeat(4));
  // Orders are appended and the document is overwritten, so the last line and the file belong to
  // the latest print. The calls must therefore run one after the other. 400 mm of black need two
  // sheets of either size.
  const printed = async (kind: string) => {
    await backend.print({ html, profile: { name: 'P', kind, connection: 'system', address: 'Office' } });
    const orders = readFileSync(join(folder, 'orders'), 'utf8').trim().split('\n');
    const pages = readFileSync(join(folder, 'document'), 'latin1').match(/MediaBox/g);
    return [/media=(\S+)/.exec(orders.at(-1)!)?.[1], pages?.length];
  };
  // The owner said so, or its driver does.
  expect([await printed('a4'), await printed('receipt')]).toEqual([
    ['A4', 2],
    ['Letter', 2],
  ]);
});

it('says that an attached printer is off, whose queue takes everything', async () => {
  const off = 'printer Bar now printing Bar-1.\\n\\tWaiting for printer to become available.';
  // For Bar, `lpstat -p` reports a printer that waits, and any other question names a job still in
  // the queue. For Till it prints nothing, which counts as done. `lp` accepts both without
  // complaint.
  putPrograms({
    lp: 'cat > /dev/null',
    lpstat: `[ "$2" = Bar ] || exit 0; [ "$1" = -p ] && printf '${off}' || echo Bar-1`,
  });
  const print = (address: string) =>
    backend.print({
      html: roll('Beer'),
      profile: { name: 'P', kind: 'kitchen', connection: 'usb', address },
    });
  expect([await print('Bar'), await print('Till')]).toMatchObject([
    { ok: false, unconfirmed: true, message: expect.stringContaining('P is off or not connected') },
    { ok: true },
  ]);
});

it('lets a document run no script and reach no other address', async () => {
  const server = await startHttpServer((_request, response) => void response.end('Secret'));
  const attempts = `<meta http-equiv="refresh" content="0;url=${server.url}"><img src="${server.url}">
    <iframe src="file:///etc/passwd"></iframe><script>document.title = 'ran'</script>`;
  // The wait of 300 ms gives the refresh, the image and the script time to act. An empty title
  // shows that the script did not run, and the server's list shows that nothing called it.
  const shown = await offscreen.withPage(page('', attempts), { width: 100, height: 100 }, (loaded) =>
    loaded.evaluate(
      'new Promise((resolve) => setTimeout(() => resolve([document.title, location.protocol]), 300))',
    ),
  );
  await server.close();
  expect([shown, server.requests]).toEqual([['', 'https:'], []]);
});

it('shares a PDF under a safe name', async () => {
  const revealed: string[] = [];
  // `push` returns the new length, so this notes the path and answers ok in one step.
  shop.platform.revealFile = async (path) => ({ ok: revealed.push(path) > 0 });
  vi.stubEnv('TMPDIR', shop.folder);
  const { path } = await shop.call('documents.share', { html: roll('Text'), name: '../SALE/1' });
  expect(revealed).toEqual([path]);
  // The slashes become spaces, so the dots in front can't lead out of the folder.
  expect(path).toMatch(/zorvaline-share-\w+[\\/]\.\. SALE 1\.pdf$/);
  expect(readFileSync(path).toString('latin1', 0, 4)).toBe('%PDF');
});
