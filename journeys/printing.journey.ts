/*
 * Sends print jobs from the program to a test printer on the network and checks both the job's
 * state on the screen and what reached the printer. The printer is switched off, made to hang and
 * brought back, while the program is killed once in between. Later tests use the printer settings
 * saved by the first. The last test covers a printer that shows its document in a window instead.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPrinter, type TestPrinter } from '../main/testing/printer.ts';
import { decodeEscPos } from '../main/testing/printerOutput.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let printer: TestPrinter;
let program: Program;
let till: TestWindow;
let saleId: number;

beforeAll(async () => {
  shop = openShop();
  printer = await startPrinter();
  const seller = tillOf(shop);
  await seller.openShifts(['owner']);
  const sold = await seller.sell([seller.line(await seller.product())], [seller.pay('cash', 1000)]);
  saleId = sold.sale.id;
  // Closing the shift gives the cash page a report to print.
  await shop.call('cash.closeShift', { actual_cash: 1000 });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  await printer?.switchOff();
  shop?.close();
});

/**
 * Empties the printer's buffer as it reads, so each call sees what arrived since the one before.
 * Paper feeds are dropped, leaving pictures and cuts.
 */
const paper = () =>
  decodeEscPos(Buffer.concat(printer.received.splice(0))).events.filter((e) => e !== 'feed');

test('a network printer is set up, misses a report while it is off, and prints it on a retry', async () => {
  await till.open('/settings/printers');
  await till.press('Open Front Desk Printer');
  await till.choose('Connection', 'network');
  await till.fill('Address', printer.address);
  await till.press('Save');
  await till.sees('Receipts · Network');
  await till.press('Open Front Desk Printer');
  await till.press('Test connection');
  await till.sees('answered and is ready');

  await printer.switchOff();
  await till.open('/cash');
  await till.page.locator('tr.is-clickable').click();
  await till.press('Print report');
  await till.sees(printer.address);
  await till.fill('Copies', '2');
  await till.screenshot('print-preview');
  await till.press('Print');
  await till.sees('refused the connection');

  // The printer has to answer again at the address saved in the settings, or the retry could not
  // reach it.
  await printer.switchOn();
  await till.open('/settings/printing');
  await till.press('Retry');
  await till.sees('Sent to the printer');
  // Two copies, each a picture followed by a cut. The attempt that was refused adds nothing.
  expect(paper()).toEqual(['picture', 'cut', 'picture', 'cut']);
});

test('a job that was waiting when the program was killed prints only when somebody asks', async () => {
  printer.mode = 'hang';
  // Not awaited, since the printer hangs. The empty catch takes the rejection when the program is
  // killed, which would otherwise fail the run as unhandled.
  till.ask('sales.print', { id: saleId }).catch(() => {});
  // The job must be stored as pending before the power is cut, or there would be nothing to find
  // after the restart.
  await expect.poll(async () => (await till.ask('printing.jobs', { status: 'pending' })).total).toBe(1);
  await program.cutPower();
  // Set before the restart, so that a job printed without being asked would show up in the empty
  // check below.
  printer.mode = 'print';
  // The old window went down with the program, so till has to point to a new one.
  till = await program.window();
  await till.signIn();
  await till.open('/settings/printing');
  await till.sees('Pending');
  expect(paper()).toEqual([]);
  await till.press('Retry');
  await till.sees('Sent to the printer');
  expect(paper()).toEqual(['picture', 'cut']);
});

test('a preview printer shows its document in a window, under a title that is only text', async () => {
  // The window is looked up by this exact title, so it would not be found if the closing tag ended
  // the title early.
  const title = 'Table </title><b>4';
  const html = '<p>Two soups</p><script>document.body.textContent = "ran"</script>';
  const { job } = await till.ask('printing.submit', { job_type: 'kitchen', title, html });
  expect(job.status).toBe('sent');
  const { page } = await program.window(title);
  // Had the script run, the text would be "ran" and this wait would time out.
  await page.waitForFunction(
    `document.querySelector('iframe').contentDocument.body.innerText === 'Two soups'`,
  );
});
