/*
 * Checks the report pages, the ledger and the mailed summary of the day against two known sales,
 * $1,200.00 in cash and $50.00 by card. The figures expected later follow from these sales, so a
 * change in the set-up shows up in several tests. Pages redraw and mail arrives some time after a
 * press, so many checks are retried until they hold. A mail server of the test's own collects what
 * is sent.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type MailServer, mailSetUp, startMailServer } from '../main/testing/mailServer.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;
let mail: MailServer;

beforeAll(async () => {
  mail = await startMailServer();
  shop = openShop({ modules: ['accounting'] });
  const till = tillOf(shop);
  // Both shifts stay open, and the summary of the day later counts them.
  await till.openShifts(['owner', 'manager']);
  const tea = await till.product({ name: 'Tea', sku: 'AB_12', opening_stock: 500 });
  const rice = await till.product({ name: 'Rice', selling_price: 2500 });
  // One sale of 120 separate lines gives a list longer than the 100 rows that the screen draws at
  // first.
  await till.sell(
    Array.from({ length: 120 }, () => till.line(tea)),
    [till.pay('cash', 120_000)],
  );
  await till.sell([till.line(rice, 2)], [till.pay('card', 5000)], { as: 'manager' });
  await personWithRole(shop, 'inventory_officer');
  program = await startProgram({ shop });
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await Promise.all([program?.close(), mail?.close()]);
  shop?.close();
});

const cells = (selector: string) =>
  window.page.$$eval(selector, (found) => found.map((cell) => cell.textContent));
/**
 * Runs the whole check again, with its query, until it passes or 30 seconds are over.
 */
const eventually = (check: () => Promise<void>) => vi.waitFor(check, 30_000);

/** Answers the save dialog, and reads the file once the page says that it is written. */
async function save(dialogTitle: string, name: string, done: string): Promise<string> {
  // A full path typed as the name puts the file into the shop's folder, wherever the dialog
  // starts.
  const path = join(shop.folder, name);
  const dialog = await program.window(dialogTitle);
  await dialog.fill('Name', path);
  // The dialog's window closes under the key.
  await dialog.page.keyboard.down('Enter').catch(() => {});
  await window.sees(done);
  return readFileSync(path, 'utf8');
}

test('the owner finds a report, narrows it, drills down, and exports and prints what is shown', async () => {
  await window.open('/reports');
  await window.sees('$1,250.00');
  // The report found is headed “Sales by Product”, so the search looks beyond the title.
  await window.page.type('.report-list input', 'sellers best');
  await window.page.waitForFunction(`document.querySelectorAll('.report-list li').length === 1`);
  await window.page.click('.report-list li button');
  await eventually(async () =>
    expect(await cells('.report td:first-child')).toEqual(['Tea', 'Rice', 'Total']),
  );
  // Tea, which sold more, came first until now; sorting by name moves the products, while the
  // total stays last.
  await window.page.click('th[data-sort-key=name]');
  expect(await cells('.report td:first-child')).toEqual(['Rice', 'Tea', 'Total']);

  await window.page.click('.report-title button');
  await window.press('SKU extra');
  await window.page.keyboard.press('Escape');
  await window.sees('AB_12');
  await window.choose('Cashier', String(tillOf(shop).personId('manager')));
  await window.sees('Cashier: Musa Manager');
  // `innerText` leaves out what the current media hides, so the heading meant for paper can be
  // read only while print is emulated.
  await window.page.emulateMediaType('print');
  expect(await window.page.evaluate(`document.querySelector('.report-info').innerText`)).toMatch(
    /20\d\d to .*Cashier: Musa Manager$/s,
  );
  await window.page.emulateMediaType();
  await eventually(async () => expect(await cells('.report td:first-child')).toEqual(['Rice', 'Total']));
  expect(await accessibilityProblems(window.page)).toEqual([]);
  await window.press('Export CSV');
  // A profit of 38.00 on a revenue of 50.00 is a margin of 76 percent.
  expect(await save('Export report', 'report.csv', 'Report exported')).toMatch(
    /Product,SKU,Qty,Revenue,Profit,Margin\nRice,[\w-]+,2,50.00,38.00,76$/,
  );

  await window.press('Clear filters');
  await window.page.locator('button[title="Show the details of Tea"]').click();
  await eventually(async () =>
    expect(await cells('.report-path li')).toEqual(['Sales by Product', 'Tea Items Sold']),
  );
  // Another product chosen here would change the heading, but not the rows.
  expect(await window.page.$('.report-filters [placeholder="Any product"]')).toBeNull();
  await eventually(async () => expect(await cells('.report tbody tr')).toHaveLength(100));
  await window.press('PDF');
  expect(await save('Save as PDF', 'report.pdf', 'Report saved as PDF')).toMatch(/^%PDF/);

  // Paper gets every row, also those that the screen has not drawn yet.
  await window.page.evaluate(`dispatchEvent(new Event('beforeprint'))`);
  // Checked once and not retried: the rows have to be there as soon as the event is handled.
  expect(await cells('.report tbody tr')).toHaveLength(120);
  await window.page.evaluate(`dispatchEvent(new Event('afterprint'))`);

  await window.press('Back to the top');
  await window.sees('AB_12');
});

test('a page that was left open over New Year shows the new day as today', async () => {
  // Sets the page's clock to 15 seconds before midnight UTC on New Year's Eve and lets it run on.
  // Only `new Date()` and `Date.now()` are shifted; dates made from given values stay as they are.
  // This works on documents loaded afterwards, so it comes before the page is opened.
  const clock = await window.page.evaluateOnNewDocument(`{
    const [Now, ahead] = [Date, Date.parse('2026-12-31T23:59:45Z') - Date.now()];
    Date = class extends Now {
      constructor(...given) { given.length > 0 ? super(...given) : super(Now.now() + ahead); }
      static now() { return Now.now() + ahead; }
    };
  }`);
  await window.open('/reports');
  await window.press('Today');
  const days = () =>
    window.page.$$eval('.report-dates input', (inputs) => inputs.map((input) => input.value));
  // The 30 seconds of retrying outlast the 15 that are left of the old year.
  await eventually(async () => expect(await days()).toEqual(['Jan 01, 2027', 'Jan 01, 2027']));
  // Otherwise pages loaded by later tests would get the shifted clock too.
  await window.page.removeScriptToEvaluateOnNewDocument(clock.identifier);
});

test('the general ledger of one account shows its balances', async () => {
  await window.open('/accounting');
  await window.press('General ledger');
  await window.page.waitForSelector('option[value="1000"]');
  await window.choose('Account', '1000');
  // The cash sale alone; the $50.00 by card is not in this account.
  await window.sees('Closing $1,200.00');
});

test('the end-of-day summary is previewed, tested and scheduled, and arrives with its figures', async () => {
  await window.ask('notifications.saveTransport', mailSetUp(mail.port));
  await window.open('/settings/notifications');
  await window.press('New schedule');
  await window.fill('Name *', 'Closing');
  await window.fill('Email to', 'ada@example.com');
  await window.page.keyboard.press('Enter');
  await window.press('Preview');
  await window.sees('Shifts still open: 2');
  await window.press('Send test');
  // Waiting here also settles the order of the list, by which the two mails are told apart below.
  await eventually(async () => expect(mail.received).toHaveLength(1));
  await window.press('Save schedule');
  await window.sees('Schedule saved');
  await window.press('Send now');
  await eventually(async () => expect(mail.received).toHaveLength(2));

  const [tested, sent] = mail.received.map(({ parsed }) => parsed);
  expect(tested!.subject).toBe(`[Test] ${sent!.subject}`);
  expect(sent!.text).toContain('Total sales: $1,250.00');
  // The amount contains a comma itself, so it has to be quoted in the CSV.
  expect(String(sent!.attachments[0]!.content)).toContain('Total sales,"$1,250.00"');
  await window.press('Refresh');
  // Two mails have arrived, but the test mail isn't counted.
  await window.sees('1 sent');
});

testOfferedActions(
  { address: '/reports', window: () => window },
  {
    manager: ['Print', 'PDF', 'Export CSV', 'Inventory', 'Accounting'],
    inventory_officer: ['Print', 'Inventory'],
  },
);
