/*
 * Runs the end-of-day summary against a shop with its own database and checks its figures, wording
 * and sending. A fresh shop on Nairobi time is opened before each test and shared through `shop`
 * and `till`. Sales and payments are made through the services at the current time, so tests that
 * need them on 5 March move the stored rows there with SQL before they build. `build` goes
 * straight to the figures, while `run` takes the whole path through recorded runs, alerts and the
 * outbox.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import { addIds } from '../../db/madeHere.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { businessInsights } from '../insights/businessInsights.ts';
import { profitAndLoss } from '../ledger/statements.ts';
import type { OutboxRow } from '../messages/records.ts';
import { getRun } from '../reports/schedules/runs.ts';
import { payLayby } from '../sales/layby.ts';
import { dayOf } from '../settings/clock.ts';
import { shareComputerNames } from '../settings/computerNames.ts';
import { updateSettings } from '../settings/settings.ts';
import { renderEndOfDay } from './render.ts';
import { type EndOfDaySchedule, runEndOfDay } from './run.ts';
import { buildEndOfDay } from './summary.ts';

const DAY = '2026-03-05';
/** Nine in the evening in Nairobi, which is three hours east of UTC. */
const EVENING = new Date('2026-03-05T18:00:00Z');

let shop: Shop;
let till: Till;
// The shift's opening is put in the far future so that it doesn't count as left open on 5 March;
// otherwise `open_shifts` could show up where no problems are expected. Tests about shifts set a
// time of their own.
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  updateSettings(shop.ctx(), { timezone: 'Africa/Nairobi' });
  await till.openShifts(['owner']);
  shop.db.exec(`UPDATE cash_shifts SET opened_at = '2999'`);
});
afterEach(() => shop.close());

/**
 * Sells one product for 1000 in cash, then moves the sale to `at`. The sale stores its day apart
 * from its moment, so both columns must change together: 21:00Z on 4 March has to become 5 March.
 */
async function sell(at = '2026-03-05T10:00:00.000Z', name = 'Tea'): Promise<void> {
  const { sale } = await till.sell([till.line(await till.product({ name }))], [till.pay('cash', 1000)]);
  shop.db
    .prepare('UPDATE sales SET created_at = ?, sale_date = ? WHERE id = ?')
    .run(at, dayOf(shop, at), sale.id);
}

/**
 * With `syncs` false, as for a shop with one computer, the checks on unsent records and other
 * devices find nothing.
 */
const build = (params = {}, syncs = false) =>
  buildEndOfDay(shop.ctx(), eodConfig(params), DAY, { at: EVENING, syncs });
/**
 * Keeps the report's order of checks, so expected keys must be listed in that order too.
 */
const problems = (syncs = false) =>
  build({}, syncs).checks.flatMap(({ key, status }) => (status === 'ok' ? [] : key));
const outbox = () => shop.db.prepare<OutboxRow>('SELECT * FROM notification_outbox ORDER BY id').all();
const alerts = () =>
  shop.db
    .prepare<{ title: string; body: string }>(
      `SELECT title, body FROM notifications WHERE kind = 'report.failed'`,
    )
    .all();

/**
 * Only e-mail is enabled, so WhatsApp numbers given in `fields` can't be reached. The fixed id
 * goes into the messages' keys, which lets a test repeat a run and find nothing queued twice.
 */
function run(fields: Partial<EndOfDaySchedule> = {}, { test = false, at = EVENING } = {}) {
  const deps = {
    ctx: shop.ctx(null),
    settings: shop.app.settings(),
    words: shop.app.documentTranslator(),
    enabledChannels: ['email'] as const,
    syncs: false,
    computer: { device_id: 'this', name: 'Front' },
    log: shop.platform.log,
  };
  const schedule = {
    id: 1,
    name: 'Closing',
    params: {},
    email_recipients: ['ada@example.com'],
    whatsapp_numbers: [],
  };
  return runEndOfDay(deps, { ...schedule, ...fields }, at, { test });
}

it('counts the sales of the local day, the expenses dated on it, and only the chosen branches', async () => {
  // In Nairobi these are the last millisecond of 4 March, the first and last of 5 March, and the
  // first of 6 March. The middle two count, so net is 2 × 1000.
  for (const at of ['04T20:59:59.999', '04T21:00:00.000', '05T20:59:59.999', '05T21:00:00.000'])
    await sell(`2026-03-${at}Z`);
  const other = addRow(shop.db, 'branches', { name: 'Market' });
  addRow(shop.db, 'expenses', { expense_date: DAY, amount: 300, branch_id: other });
  // Entered in the evening but dated the day before, so its 7 must be missing: net profit is 800 −
  // 300 = 500.
  addRow(shop.db, 'expenses', { expense_date: '2026-03-04', amount: 7, created_at: EVENING.toISOString() });
  expect(build()).toMatchObject({
    status: 'ok',
    summary: { transactions: 2, net: 2000, average: 1000, customers: 0 },
    profit: { gross_profit: 800, net_profit: 500 },
    by_branch: [
      { net: 2000, expenses: 0 },
      { name: 'Market', net: 0, expenses: 300 },
    ],
  });
  // The branch comes as text, beside something that is no number. Market alone is counted, with
  // its expense of 300 and no sales.
  expect(build({ branch_ids: [String(other), 'x'] })).toMatchObject({
    status: 'warning',
    summary: { net: 0 },
    expenses: { total: 300 },
  });
  // Even a top of 0 leaves one product in the list.
  expect(build({ top: 0 }).products).toHaveLength(1);
});

it('names a product and not one of its variants for all that was sold of it', async () => {
  const soup = await till.product({ name: 'Soup' });
  for (const size of ['Small', 'Large']) {
    const variant_id = await till.variant(soup, size);
    const { sale } = await till.sell([till.line(soup, 1, { variant_id })], [till.pay('cash', 1000)]);
    shop.db
      .prepare('UPDATE sales SET created_at = ?, sale_date = ? WHERE id = ?')
      .run(`${DAY}T10`, DAY, sale.id);
  }
  // Two sales of different variants end up in one row under the product's name: 1 + 1 pieces for
  // 1000 + 1000.
  expect(build().products).toEqual([{ name: 'Soup', quantity: 2, revenue: 2000 }]);
});

it('takes a return off the profit as the ledger does: without its tax, and with the cost of what is back in stock', async () => {
  const lamp = await till.product({ cost_price: 500 });
  // The tax comes on top, so the customer pays 1075, but only 1000 may count as revenue or refund.
  const line = () => till.line(lamp, 1, { tax_rate: 7.5, tax_inclusive: false });
  const profits = [];
  // Both rounds fall on the same day, so the second summary holds both sales and both returns.
  for (const restock of [true, false]) {
    const sold = await till.sell([line()], [till.pay('cash', 1075)]);
    await till.refund(sold, [1], { restock });
    shop.db.exec(
      `UPDATE sales SET sale_date = '${DAY}'; UPDATE sale_returns SET created_at = '${DAY}T10:00'`,
    );
    profits.push(build().profit);
  }
  // After the first round the 1000 sold is refunded and the cost of 500 goes with the lamp back
  // into stock. After the second, refunds reach 2000, and the lamp that was not restocked leaves
  // its 500 as a loss.
  expect(profits).toMatchObject([
    { net_revenue: 0, refunds: 1000, cost: 0, net_profit: 0 },
    { net_revenue: 0, refunds: 2000, cost: 500, net_profit: -500 },
  ]);
  // The journal entries were not moved to 5 March, so the ledger is asked about today.
  const today = dayOf(shop, Date.now());
  expect(profitAndLoss(shop.ctx(), today, today).netProfit).toBe(-500);
});

it('agrees with the ledger and the insights on goods that were paid as an expense', async () => {
  const today = dayOf(shop, Date.now());
  // Ten pieces at 600 are worth the 6000 that is paid as an expense below.
  const tea = await till.product({ cost_price: 600, opening_stock: 10, is_bought: true });
  const [category] = await shop.call('expenses.saveCategory', { name: 'Goods' });
  await shop.call('expenses.save', { category_id: category!.id, amount: 6000, expense_date: today });
  await till.sell([till.line(tea)], [till.pay('cash', 1000)]);

  const report = buildEndOfDay(shop.ctx(), eodConfig({}), today, { at: new Date(), syncs: false });
  // The 6000 is listed among the expenses but went into stock, so it isn't taken off the profit:
  // 1000 − 600 = 400. Taking it off would give −5600.
  expect(report.profit).toMatchObject({ expenses: 6000, into_stock: 6000, net_profit: 400 });
  expect(profitAndLoss(shop.ctx(), today, today).netProfit).toBe(400);
  const { pulse, inferences } = businessInsights(shop.ctx(), { from: today, to: today });
  expect(pulse.find(({ key }) => key === 'net')?.value).toBe(400);
  expect(inferences.map(({ key }) => key)).not.toContain('net_loss');
});

it('counts what was paid on a lay-by in the branch that took it', async () => {
  updateSettings(shop.ctx(), { modules: { layby: true } });
  const market = addRow(shop.db, 'branches', { name: 'Market' });
  const payment_method_id = till.methodId('card');
  const cart = {
    lines: [till.line(await till.product(), 3)],
    total: 3000,
    customer_id: await till.customer(),
  };
  const { id } = await shop.call('layby.create', { ...cart, deposit: 1000, payment_method_id });
  // The second payment is made in the other branch, by a context that differs only in its
  // `branchId`.
  payLayby({ ...shop.ctx(), branchId: market }, { id, amount: 500, payment_method_id });
  shop.db.exec(`UPDATE layby_payments SET created_at = '2026-03-05T10:00:00.000Z'`);
  // One summary per branch: each must show its own payment and not the 1500 paid on the whole
  // lay-by.
  const taken = [shop.branchId, market].map((branch) => build({ branch_ids: [branch] }).deposits.total);
  expect(taken).toEqual([1000, 500]);
});

it('names gross sales and discounts that add up to the total, also of prices with tax', async () => {
  const lamp = await till.product();
  const line = till.line(lamp, 1, { tax_rate: 15, tax_inclusive: true, discount_amount: 100 });
  await till.sell([line], [till.pay('cash', 900)]);
  shop.db.exec(`UPDATE sales SET sale_date = '${DAY}'`);
  // The customer pays 1000 − 100 = 900, of which 900 × 15 / 115 ≈ 117 is tax. Gross leaves the tax
  // out, 783 + 100 = 883, so that 883 − 100 + 117 is 900 again.
  expect(build().summary).toMatchObject({ gross: 883, discount: 100, tax: 117, net: 900 });
});

it('names what was paid for gift cards, less what was paid back for them', async () => {
  const issue = (amount: number, paid: 'cash' | 'bank' | 'not') =>
    shop.call('giftcards.issue', { amount, paid });
  await issue(5000, 'cash');
  await issue(700, 'bank');
  await issue(300, 'not');
  const { id } = await issue(2000, 'bank');
  await shop.call('giftcards.void', { id, reason: 'Mistake', paid_back: 'bank' });
  // These figures follow the date of the journal entries, so moving those is enough.
  shop.db.exec(`UPDATE journal_entries SET entry_date = '${DAY}'`);
  // The card that was not paid for adds nothing, and the voided one cancels itself out: 700 + 2000
  // − 2000.
  expect(build().gift_cards).toEqual({ by_cash: 5000, by_bank: 700 });
});

// Each row damages stored data and names the checks that must notice, in order. One change can set
// off two: a line total of 999 fits neither the sale of 1000 nor its splits. Foreign keys are
// turned off in one case because SQLite could otherwise refuse to delete methods that payments
// refer to.
it.each([
  ['UPDATE sale_payments SET amount = 999', ['payments_match']],
  ['UPDATE sales SET balance_due = 1', ['totals_match']],
  ['UPDATE sale_items SET line_total = 999', ['lines_match', 'splits_match']],
  ['UPDATE expense_items SET amount = 1', ['expenses_match']],
  ['PRAGMA foreign_keys = OFF; DELETE FROM payment_methods', ['splits_match']],
  [`UPDATE cash_shifts SET opened_at = '2026-03-01'`, ['open_shifts']],
  [
    `UPDATE cash_shifts SET opened_at = '2026-03-05', closed_at = '2026-03-05T12', difference = -5`,
    ['cash_variance'],
  ],
  [`UPDATE sales SET status = 'voided'`, ['no_sales']],
])('notices %s', async (damage, found) => {
  await sell();
  addRow(shop.db, 'expense_items', {
    amount: 300,
    expense_id: addRow(shop.db, 'expenses', { expense_date: DAY, amount: 300 }),
  });
  // Nothing may be found before the damage, or a check that fires regardless would pass for one
  // that works.
  expect(problems()).toEqual([]);
  shop.db.exec(damage);
  expect(problems()).toEqual(found);
});

it('names the tills as people do', async () => {
  for (const name of ['Tea', 'Rice', 'Soap', 'Oil']) await sell(undefined, name);
  // The fourth sale isn't picked out and stays on this computer, which is why the platform's
  // device name is expected below.
  const [own, linked, earlier] = shop.db.prepare<{ id: number }>('SELECT id FROM sales').all();
  const move = shop.db.prepare('UPDATE sales SET device_id = ? WHERE id = ?');
  move.run('linked', linked!.id);
  move.run('elsewhere', own!.id);
  // Before this computer got another name.
  move.run('earlier', earlier!.id);
  addIds(shop.db, 'device.former', ['earlier']);
  addRow(shop.db, 'lan_devices', { device_id: 'linked', name: 'Back counter' });
  shareComputerNames(shop.ctx(), { elsewhere: 'Mall' });
  const { html } = await shop.call('notifications.previewEndOfDay', { date: DAY });
  // The angle brackets make sure that the name fills its cell alone.
  for (const name of [shop.platform.deviceName(), 'Back counter', 'Mall'])
    expect(html).toContain(`>${name}<`);
  expect(html).not.toContain('earlier');
});

it('warns of records that have not synced, and of other devices that were not heard from', async () => {
  await sell();
  expect((await shop.call('notifications.previewEndOfDay', { date: DAY })).status).toBe('ok');
  // Once the shop syncs, the sale still waiting in `sync_queue` and the lack of a last pull are
  // each reported.
  expect(problems(true)).toEqual(['unsent_here', 'others_missing']);
  // An empty queue and a pull two hours before the evening's build settle both checks.
  shop.db.exec(
    `DELETE FROM sync_queue; INSERT OR REPLACE INTO sync_state (key, value) VALUES ('last_pull_at', '2026-03-05T16:00:00.000Z')`,
  );
  expect(problems(true)).toEqual([]);
});

it('words the chosen sections in their own order, and keeps names from acting as markup or formulas', async () => {
  await sell(undefined, '=1+1, <b>');
  // Products are asked for before expenses, yet the text puts expenses first. It also opens with
  // the sales, which weren't asked for, and passes over the unknown section.
  const report = build({ sections: ['products', 'expenses', 'unknown'] });
  const { subject, text, whatsapp, html, csv } = renderEndOfDay(report, shop.app.documentTranslator(), {
    test: true,
    at: EVENING,
  });
  expect(subject).toBe('[Test] End of day: Corner Shop — 2026-03-05');
  expect(text).toMatch(
    /^End-of-day summary — Corner Shop\nThursday, March 5, 2026 · .+\nAll figures reconciled.\n\nSALES\n {2}Total sales: \$10.00\n/,
  );
  // The `\s` also matches the narrow no-break space that Intl may write before PM. 18:00Z is 9:00
  // PM in Nairobi.
  expect(text).toMatch(
    /\n\nEXPENSES\n {2}No expenses recorded.\n\nBEST SELLERS\n {2}=1\+1, <b>: \$10.00 · ×1\n\nSent by Zorvaline at Mar 5, 2026, 9:00\sPM.$/,
  );
  // No net profit is named without the profit section, and the expenses get no block of their own
  // because it would have no rows.
  expect(whatsapp).toContain(
    '*Total sales: $10.00* (1 sale)\nAverage sale: $10.00\nTotal expenses: $0.00\n\n*Best sellers*\n•',
  );
  expect(html).toContain('=1+1, &lt;b&gt;');
  // The apostrophe keeps a spreadsheet from reading the name as a formula, and the comma in it
  // calls for the quotation marks.
  expect(csv).toContain(`\r\n\r\nBest sellers\r\n"'=1+1, <b>",$10.00 · ×1`);
});

it('names the online store in the reader’s language beside the cashiers', async () => {
  await sell();
  // Such a sale comes from the store and not from a person, so its label has to be translated
  // instead of taken from a user.
  shop.db.exec(`UPDATE sales SET source = 'woocommerce'`);
  await shop.call('settings.update', { language: 'fr' });
  expect(renderEndOfDay(build(), shop.app.documentTranslator()).text).toContain('Boutique en ligne: ');
});

it('sends a day once to whoever can be reached, and says who cannot', async () => {
  await sell();
  const schedule = { params: { day: 'yesterday' }, whatsapp_numbers: ['123456', '654321'] };
  // This is ten past midnight on 6 March in Nairobi, so yesterday is 5 March. Reckoned in UTC it
  // would be the 4th.
  const afterMidnight = { at: new Date('2026-03-05T21:10:00Z') };
  const first = await run(schedule, afterMidnight);
  expect(first).toMatchObject({ status: 'queued', queued: 1, date: DAY, report_status: 'ok' });
  // The warning about the channel is added to the recorded run only; the report's own status above
  // stays ok.
  expect(getRun(shop.ctx(), first.run_id)).toMatchObject({
    period_from: '2026-03-04T21:00:00.000Z',
    summary: { net: 1000 },
    checks: expect.arrayContaining([expect.objectContaining({ key: 'channel_off_whatsapp' })]),
  });
  expect(alerts()).toMatchObject([{ body: 'Recipients of “Closing” on a channel that is not set up: 2.' }]);
  // The same schedule, day and minute give the same keys, so no message is added, though the run
  // still has the status queued.
  expect(await run(schedule, afterMidnight)).toMatchObject({ status: 'queued', queued: 0 });
  expect(outbox()).toMatchObject([
    { recipient: 'ada@example.com', attachment_name: 'end-of-day-2026-03-05.csv' },
  ]);
});

it('sends the evening’s summary also after one that was sent by hand during the day', async () => {
  await sell();
  // The minute is part of a message's key, so noon and evening don't shut each other out.
  await run({}, { at: new Date('2026-03-05T12:00:00Z') });
  await sell();
  expect(await run()).toMatchObject({ queued: 1, date: DAY });
  expect(outbox()[1]!.body).toContain('Total sales: $20.00');
});

it('holds back a summary that does not add up, but never a test', async () => {
  // Seven sales are more than the alert names: it lists five and ends in an ellipsis.
  for (let n = 0; n < 7; n++) await sell();
  shop.db.exec('UPDATE sale_payments SET amount = 1');
  const params = { on_mismatch: 'hold' };
  expect(await run({ params })).toMatchObject({ status: 'held', queued: 0 });
  expect(alerts()).toMatchObject([
    {
      title: expect.stringContaining('was held'),
      body: expect.stringMatching(/: (SALE-\d+, ){4}SALE-\d+…$/),
    },
  ]);
  // The test goes out in spite of `hold`, with both marks in its subject.
  expect(await run({ params }, { test: true })).toMatchObject({ status: 'queued', queued: 1 });
  expect(outbox()).toMatchObject([
    { subject: expect.stringMatching(/^\[Test\] ⚠ Check figures · End of day/) },
  ]);
});

it('records a run without recipients, and one that fails', async () => {
  expect(await run({ email_recipients: [] })).toMatchObject({ status: 'empty' });
  // Takes away a table that the report reads, so that building it throws.
  shop.db.exec('ALTER TABLE expense_items RENAME TO broken');
  const { run_id } = await run();
  expect(getRun(shop.ctx(), run_id)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('expense_items'),
  });
  expect(alerts().map(({ title }) => title)).toEqual([
    'The end-of-day report has nobody to go to',
    'The end-of-day report could not be prepared',
  ]);
  expect(outbox()).toEqual([]);
});

it('names whoever took or gave back cash that no drawer expects', async () => {
  const customer_id = await till.customer();
  const at = '2026-03-05T10:00:00.000Z';
  // Taken by the manager, for whom `beforeEach` opened no shift.
  addRow(shop.db, 'customer_payments', {
    customer_id,
    amount: 50_000,
    payment_method_id: till.methodId('cash'),
    user_id: shop.ctx('manager').user!.id,
    created_at: at,
  });
  // The owner's drawer is now open before 10:00, the moment to which the money below is dated.
  shop.db.exec(`UPDATE cash_shifts SET opened_at = '2026-03-05T08:00:00.000Z'`);
  const tea = till.line(await till.product());
  // Hides the outer `sell`. These sales keep the current time, so on 5 March only the money given
  // back for them counts.
  const sell = (code = 'cash') => till.sell([tea], [till.pay(code, 1000)]);
  for (const as of ['owner', 'manager'] as const) {
    const authorized_by = till.personId(as);
    await shop.call('sales.void', { id: (await sell()).sale.id, reason: 'Mistake', authorized_by }, { as });
    for (const code of ['cash', 'card']) {
      const { sale, items } = await sell(code);
      const refund_method_id = till.methodId(code);
      const returned = [{ sale_item_id: items[0]!.id, quantity: 1 }];
      const request = { sale_id: sale.id, items: returned, reason: 'Stale', refund_method_id, authorized_by };
      await shop.call('sales.refund', request, { as });
    }
  }
  const { shift } = await shop.call('cash.currentShift');
  // Without a shift on the sale, the void itself says where the money came from: the open drawer,
  // or none.
  for (const drawer of [shift!.id, 'none'] as const) {
    const { sale } = await sell();
    // As if the drawer that took it had been counted since.
    shop.db.prepare('UPDATE sales SET shift_id = NULL WHERE id = ?').run(sale.id);
    const request = { id: sale.id, reason: 'Mistake', authorized_by: till.personId('manager'), drawer };
    await shop.call('sales.void', request, { as: 'manager' });
  }
  // Money given back belongs to the day of the return or void, so those moments are moved and not
  // the sales' own.
  shop.db.prepare('UPDATE sale_returns SET created_at = ?').run(at);
  shop.db.prepare('UPDATE sales SET voided_at = ? WHERE voided_at IS NOT NULL').run(at);

  // The −2000 is two sales of 1000: the manager's cash refund and the void with `none`. It stays
  // apart from the 50,000 taken, so that neither hides the other.
  expect(build().cash_outside_shifts).toEqual([
    { name: 'Musa Manager', amount: 50_000 },
    { name: 'Musa Manager', amount: -2000 },
  ]);
  const { text } = renderEndOfDay(build(), shop.app.documentTranslator());
  // The sign turns into wording here: −2000 reads as $20.00 given back.
  expect(text).toContain('$500.00 in cash that no shift expects');
  expect(text).toContain('$20.00 given back in cash outside a shift');
});
