/*
 * Runs payroll calls against a fresh shop and checks who may read a payslip, what it shows, how it
 * is e-mailed and how its PDF is named. Each test starts from the two people hired in beforeEach,
 * then makes runs by month with draft, which leaves a run unpaid, or pay, which posts it. Amounts
 * go in as minor units and appear on the page with two decimals, so 11_100 shows as 111.00.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addRow } from '../../../testing/addRow.ts';
import { clerkWith, hire, openHrShop } from '../../../testing/hr.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import type { Shop } from '../../../testing/shop.ts';

const CASHIER = { as: 'cashier' } as const;

let shop: Shop;
let cashier: number;
let colleague: number;
beforeEach(async () => {
  shop = openHrShop();
  await shop.call('hr.saveSettings', { country: 'CUSTOM' });
  const start_date = '2020-01-01';
  // The cashier is tied to the user that CASHIER calls run as, so the tests can compare one's own
  // payslip with somebody else's. The two salaries differ so that 777.00 in an output gives away
  // the colleague's figures.
  cashier = await hire(shop, {
    user_id: shop.ctx('cashier').user!.id,
    start_date,
    monthly_salary: 11_100,
    bank_name: 'First',
    bank_account_no: '0123456789',
    personal_email: 'chi@example.com',
  });
  colleague = await hire(shop, { start_date, monthly_salary: 77_700 });
});
afterEach(() => shop.close());

/**
 * Ends on the 28th because every month has that day.
 */
const draft = async (month: string) =>
  (await shop.call('payroll.create', { from: `${month}-01`, to: `${month}-28` })).run.id;
const pay = async (month: string) => (await shop.call('payroll.post', { id: await draft(month) })).run.id;

it('shows people their own payslip once it is paid, and nobody else’s', async () => {
  const [run_id, unpaid] = [await pay('2025-01'), await draft('2025-02')];
  const { html } = await shop.call('payroll.slip', { run_id }, CASHIER);
  expect(html).toContain('First ••••6789');
  // Looks for the unmasked account number and for the colleague's pay and name.
  expect(html).not.toMatch(/0123456789|777\.00|Amina/);
  expect(await shop.call('payroll.mySlips', {}, CASHIER)).toMatchObject([{ run_id, net: 11_100 }]);
  // Without CASHIER the same call returns everybody. The s flag lets the dot cross line breaks
  // between the two names.
  expect((await shop.call('payroll.slip', { run_id })).html).toMatch(/Amina Bello.*Chi Cashier/s);

  // These are functions so that each call starts only inside its own expect. They cover somebody
  // else's payslip, one's own while the run is still a draft, and calls that need a right the
  // caller lacks. The last two show that viewing and running payroll is not enough to post, nor
  // viewing alone to discard.
  for (const attempt of [
    () => shop.call('payroll.slip', { run_id, user_id: colleague }, CASHIER),
    () => shop.call('payroll.slipPdf', { run_id, user_id: colleague }, CASHIER),
    () => shop.call('payroll.slip', { run_id: unpaid }, CASHIER),
    () => shop.call('payroll.payslip', { run_id, user_id: cashier }, CASHIER),
    () => shop.call('payroll.run', { id: run_id }, CASHIER),
    () => shop.call('payroll.preview', { from: '2025-03-01', to: '2025-03-31' }, CASHIER),
    () => shop.call('payroll.employeeComponents', { user_id: colleague }, CASHIER),
    () => shop.call('payroll.emailSlips', { run_id }, CASHIER),
    async () =>
      shop.call('payroll.post', { id: unpaid }, await clerkWith(shop, 'payroll.view', 'payroll.run')),
    async () => shop.call('payroll.discard', { id: unpaid }, await clerkWith(shop, 'payroll.view')),
  ]) {
    await expect(attempt()).rejects.toMatchObject({ code: 'forbidden' });
  }
});

it('adds up the year from its opening figures and its runs up to the payslip', async () => {
  await shop.call('hr.saveOpening', { user_id: cashier, tax_year: 2025, gross: 500_000 });
  await pay('2025-01');
  const run_id = await pay('2025-02');
  await pay('2025-03');
  await pay('2024-12');
  const slip = async (run_id: number) => (await shop.call('payroll.slip', { run_id, user_id: cashier })).html;
  // 5,000.00 of opening figures plus 111.00 for January and for February. March ends after this
  // payslip and December 2024 belongs to another year, so neither counts.
  expect(await slip(run_id)).toMatch(/Year to date.*5,222\.00/s);
  expect(await slip(await draft('2025-04'))).not.toContain('Year to date');
});

it('e-mails each payslip once, to its own person, and names who has no address', async () => {
  const run_id = await draft('2025-01');
  // The channel is off here too, so this also fixes the order of the checks: an unpaid run is
  // reported before a missing channel.
  await expect(shop.call('payroll.emailSlips', { run_id })).rejects.toMatchObject({ code: 'not_paid' });
  await shop.call('payroll.post', { id: run_id });
  await expect(shop.call('payroll.emailSlips', { run_id })).rejects.toMatchObject({ code: 'channel_off' });
  addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
  expect(await shop.call('payroll.emailSlips', { run_id })).toEqual({ queued: 1, missing: ['Amina Bello'] });
  // A repeated call queues nothing new but still names those without an address.
  expect(await shop.call('payroll.emailSlips', { run_id })).toEqual({ queued: 0, missing: ['Amina Bello'] });
  const mails = shop.db.prepare(`SELECT * FROM notification_outbox WHERE source = 'payroll_run'`).all();
  expect(mails).toMatchObject([{ recipient: 'chi@example.com', attachment_name: 'payslip-PAY-00001.html' }]);
  expect(mails[0]!.html).toContain('111.00');
  expect(JSON.stringify(mails)).not.toContain('777.00');

  // A failed mail may be queued again. Hiring the same user_id changes the address, and the single
  // row expected below shows that the new mail takes the failed one's place.
  shop.db.exec(`UPDATE notification_outbox SET status = 'failed'`);
  await hire(shop, { user_id: cashier, personal_email: 'right@example.com' });
  expect(await shop.call('payroll.emailSlips', { run_id })).toMatchObject({ queued: 1 });
  expect(shop.db.prepare(`SELECT recipient, status FROM notification_outbox`).all()).toEqual([
    { recipient: 'right@example.com', status: 'queued' },
  ]);
});

it('names a saved PDF after the run, and after the person when it is one payslip', async () => {
  const saved = recordSavedFiles(shop);
  // Only the file names matter here, so any bytes will do for the PDF.
  shop.platform.renderPdf = async () => Buffer.from('%PDF');
  const run_id = await pay('2025-01');
  await shop.call('payroll.slipPdf', { run_id });
  await shop.call('payroll.slipPdf', { run_id }, CASHIER);
  // The first call covers two people and gets the run number alone; the cashier's own covers one
  // and adds the name.
  expect(saved.map(({ name }) => name)).toEqual(['PAY-00001.pdf', 'PAY-00001-Chi-Cashier.pdf']);
});

it('says for how many hours somebody is paid, and at what rate', async () => {
  const user_id = await hire(shop, { full_name: 'Efe Udo', pay_model: 'hourly', hourly_rate: 1200 });
  addRow(shop.db, 'time_clock', {
    user_id,
    clock_in: '2025-01-06T09:00:00.000Z',
    clock_out: '2025-01-06T16:30:00.000Z',
  });
  const { html } = await shop.call('payroll.slip', { run_id: await draft('2025-01'), user_id });
  // 09:00 to 16:30 is 7.5 hours, and 7.5 × 1200 is 9000, shown as $90.00.
  expect(html).toMatch(/Basic salary · 7\.5 h × \$12\.00.*\$90\.00/s);
  expect(html).not.toMatch(/>0</);
});

it('says what bonuses and deductions are for', async () => {
  const user_id = cashier;
  const given = { user_id, settled_by: '2025-01-28' } as const;
  await shop.call('workforce.addAdjustment', { ...given, kind: 'bonus', amount: 500, reason: 'Stocktaking' });
  // Without a reason the label stands alone, with no dot after it.
  await shop.call('workforce.addAdjustment', { ...given, kind: 'bonus', amount: 300 });
  await shop.call('workforce.addAdjustment', { ...given, kind: 'deduction', amount: 200, reason: '1 < 2' });
  const { html } = await shop.call('payroll.slip', { run_id: await draft('2025-01'), user_id });
  // The reason must arrive escaped, and bonuses must come before deductions.
  expect(html).toMatch(/>Bonus · Stocktaking<.*\$5\.00.*>Bonus<.*\$3\.00.*Deductions · 1 &lt; 2<.*\$2\.00/s);
});
