/*
 * Puts the assistant's tools to work in a test shop with a test cloud, and checks what the model
 * reads, what the screen gets and which tools are offered. Each test starts from two sales of tea:
 * $20.00 by card eight days ago and $30.00 in cash today, the second by the cashier. Many expected
 * figures are sums of these two, so a change to the setup reaches far. Settings go through the
 * shop's channels, while dates, roles and balances are often written straight to the database. The
 * table at the end checks `period` by itself.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { addRow } from '../../../testing/addRow.ts';
import { switchOnAssistant, type TestAssistant } from '../../../testing/assistant.ts';
import { buyerOf } from '../../../testing/buyer.ts';
import { calls, says } from '../../../testing/cloud/ai.ts';
import { startCloud, type TestCloud } from '../../../testing/cloud/index.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import { terms } from './howTo.ts';
import { period } from './input.ts';

/**
 * All four are assigned anew before each test, so a test may change roles, settings or dates
 * without minding the next one.
 */
let shop: Shop;
let cloud: TestCloud;
let assistant: TestAssistant;
let till: ReturnType<typeof tillOf>;

// The order matters: the assistant needs both the shop and the cloud, and the shifts are opened
// before anything is sold.
beforeEach(async () => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  cloud = await startCloud();
  assistant = await switchOnAssistant(shop, cloud);
  till = tillOf(shop);
  await till.openShifts();
  const tea = await till.product({ name: 'Tea' });
  await till.sell([till.line(tea, 2)], [till.pay('card', 2000)]);
  // There is no WHERE, so this must run while the first sale is the only one. Eight days back puts
  // it outside the last seven days and inside the seven before them, where it serves as the
  // earlier figure.
  shop.db.prepare('UPDATE sales SET sale_date = ?').run(addDays(today(), -8));
  // Sold by somebody else than the first sale, so that figures by staff and figures limited to
  // one's own sales have something to tell apart.
  await till.sell([till.line(tea, 3)], [till.pay('cash', 3000)], { as: 'cashier' });
});
afterEach(async () => {
  await cloud.close();
  shop.close();
});

test('the figures are the shop’s, with money written out for the model and left whole for the charts', async () => {
  // From 2000 to 3000 is a change of 1000 / 2000, or 50 percent. The model reads "Staff 1" in
  // place of the cashier's name.
  expect((await assistant.useTool('business_overview')).data).toMatchObject({
    takings: '$30.00',
    takings_previous_period: '$20.00',
    change_percent: 50,
    gross_profit_after_refunds: '$12.00',
    sales_by_staff: [{ cashier: 'Staff 1', takings: '$30.00' }],
  });
  const byDay = await assistant.useTool('sales_by_day', { measure: 'takings' });
  expect(byDay.data).toMatchObject({ total: '$50.00', days_with_sales: 2 });
  // Days without sales stand in the chart as 0, and the filter takes them out. What remains are
  // plain minor units in order of date: 2000 for $20.00, then 3000.
  expect(byDay.answer.charts[0]!.series[0]!.values.filter(Boolean)).toEqual([2000, 3000]);

  // The cashier's 3000 more and the owner's 2000 less make the change of $10.00. The chart carries
  // the real names, which the model does not get.
  const change = await assistant.useTool('explain_change', { measure: 'takings', by: 'staff' });
  expect(change.data).toMatchObject({
    change: '$10.00',
    biggest_contributors: [{ staff: 'Staff 1', change: '$30.00' }],
  });
  expect(change.answer.charts).toMatchObject([
    { labels: ['Chi Cashier', 'Ada Owner'], series: [{ values: [3000, -2000] }] },
  ]);

  // The limit of 1 cuts only the rows that the model reads: the count stays 2 and the totals still
  // add $30.00 and $20.00.
  const report = await assistant.useTool('run_report', { report: 'sales_by_payment', limit: 1 });
  expect(report.data).toMatchObject({
    rows: [{ amount: '$30.00' }],
    row_count: 2,
    totals: { amount: '$50.00' },
  });
  // Two rows without a date are few enough for both bars and a table.
  expect(report.answer.charts.map(({ kind }) => kind)).toEqual(['bar', 'table']);
  // A sale without any payment needs credit to be allowed and a customer to owe it.
  await shop.call('settings.update', { credit: { allow: true } });
  await till.sell([till.line(await till.product())], [], {
    customer_id: await till.customer({ name: 'Ana' }),
  });
  // Only the unpaid sale has a balance due. Dated years back, the debt is no longer new, so 1000
  // in the chart shows that the full amount owed was drawn and not the new part of it.
  shop.db.exec(`UPDATE sales SET sale_date = '2020-01-01' WHERE balance_due > 0`);
  expect((await assistant.useTool('receivables_aging')).answer.charts[0]).toMatchObject({
    title: 'Customer Debts: Owed',
    series: [{ values: [1000] }],
  });

  // Ten days from tomorrow fall into two weekly parts, one of seven days and one of three.
  const { projection } = (await assistant.useTool('project_figures', { days_ahead: 10 })).data;
  expect(projection).toMatchObject({
    from: addDays(today(), 1),
    to: addDays(today(), 10),
    by_week: { length: 2 },
  });
  // This is the shift that took the cash sale: the card sale of $20.00 must not be in it.
  expect((await assistant.useTool('shift_detail', { shift_id: 3 })).data).toMatchObject({
    cashSales: '$30.00',
    sales: { count: 1, total: '$30.00', discounts: '$0.00' },
  });
});

test('a report of how things stand now is not passed off as one of last month', async () => {
  const lastMonth = { from: addDays(today(), -60), to: addDays(today(), -30) };
  // This report has no date filter, so the days asked for are dropped and the answer is as at
  // today.
  const { data, answer } = await assistant.useTool('run_report', { report: 'receivables', ...lastMonth });
  expect(data).toMatchObject({ as_at: today() });
  expect(data).not.toHaveProperty('period');
  // The label is compared whole, so a "from … to …" behind the title would fail here.
  expect(answer.steps).toMatchObject([{ label: 'Ran Customer Debts' }]);
  // The same days given to a report that does filter by date must come back as its period.
  const sales = await assistant.useTool('run_report', { report: 'sales_daily', ...lastMonth });
  expect(sales.data).toMatchObject({ period: lastMonth });
});

test('a report is kept to the customer who is asked about, or refused', async () => {
  await shop.call('settings.update', { credit: { allow: true } });
  const tea = await till.product();
  // Nothing is paid, so Ana owes $20.00 and Ben $50.00. A total of $70.00 below would mean that
  // the filter was lost.
  for (const [name, quantity] of [
    ['Ana Souza', 2],
    ['Ben Obi', 5],
  ] as const)
    await till.sell([till.line(tea, quantity)], [], { customer_id: await till.customer({ name }) });
  const of = async (report: string) =>
    (await assistant.useTool('run_report', { report, customer: 'Ana' })).data;
  expect((await of('customer_invoices')).totals).toMatchObject({ balance_due: '$20.00' });
  // A refusal reaches the model as text in place of data, which is why this looks for words and
  // not for fields.
  expect(await of('stock_current')).toContain('can’t be limited to one customer');
});

test('a person without the right to profit gets no cost and no profit', async () => {
  // Taken from all roles, so the manager asked as below has lost it too.
  shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'reports.profit'`);
  // The order of these calls is tied to the list of errors below. The first three are about profit
  // or cost itself and are refused; the last three have other things to tell and must answer
  // without it.
  const { replies } = await assistant.useTools(
    [
      ['sales_by_day', { measure: 'profit' }],
      ['explain_change', { measure: 'profit' }],
      ['run_report', { report: 'stock_valuation' }],
      ['run_report', { report: 'sales_by_product' }],
      ['business_overview'],
      ['reorder_suggestions'],
    ],
    'manager',
  );
  expect(replies.map(({ is_error }) => is_error ?? false)).toEqual([true, true, true, false, false, false]);
  // Searches the whole written answers, names of fields included, so even an empty cost column
  // would be found.
  expect(JSON.stringify(replies.slice(3))).not.toMatch(/profit|cost|margin/i);
  expect(assistant.offeredTools()).not.toContain('data_health');
});

test('who sees only their own sales is told so, and gets no 0 for what the whole business is owed', async () => {
  // Every customer now owes $50.00, so a 0 for the cashier would be a false statement and not just
  // an empty one.
  shop.db.exec('UPDATE customers SET account_balance = 5000');
  const { data } = await assistant.useTool('business_overview', {}, 'cashier');
  expect(data).toMatchObject({ takings: '$30.00', sales_count: 1 });
  expect(data).not.toHaveProperty('customers_owing');
  // The limit is told to the model in the context of the turn. The manager's turn further down
  // must not carry it.
  expect(cloud.ai.turns.at(-1)!.context).toMatch(/only this person’s own.*: dashboard figures; sales/);
  await assistant.useTool('business_overview', {}, 'manager');
  expect(cloud.ai.turns.at(-1)!.context).not.toContain('only this person’s own');
});

test('a sale after midnight has the time of the shop’s own clock, for the model and on the screen', async () => {
  await shop.call('settings.update', { timezone: 'Africa/Lagos' });
  // Lagos is one hour ahead of UTC all year, so 23:20 UTC on `before` is 00:20 on `day`. The
  // stored moment and the date of the sale thus name different days.
  const [before, day] = [addDays(today(), -3), addDays(today(), -2)];
  shop.db.prepare('UPDATE sales SET created_at = ?, sale_date = ?').run(`${before}T23:20:00.000Z`, day);
  const list = { report: 'sales_list', from: day, to: day };
  const { data, answer } = await assistant.useTool('run_report', list);
  // Twice the same, because the update above moved both sales.
  const sold = [{ created_at: `${day} 00:20` }, { created_at: `${day} 00:20` }];
  expect(data.rows).toMatchObject(sold);
  // The table is the last chart that a report adds. Its rows must show the same clock as those the
  // model reads.
  expect(answer.charts.at(-1)!.rows).toMatchObject(sold);
  const walkIn = (await assistant.useTool('customer_detail', { customer: 'WALKIN' })).data;
  expect(walkIn.stats.last_sale_at).toBe(`${day} 00:20`);
});

test('the trial balance reaches the accounts of the expenses, which come last', async () => {
  await shop.call('settings.update', { modules: { accounting: true } });
  const { rows, row_count } = (await assistant.useTool('trial_balance')).data;
  // Equal lengths mean that no row was cut; a limit on the rows would take the expenses first.
  expect(rows).toHaveLength(row_count);
});

test('what customers without a name have spent tells nobody the takings who sees only their own', async () => {
  // Both sales were made without naming a customer, so the walk-in record gathers them: two for
  // the owner, but only the cashier's own for the cashier.
  const stats = async (as: 'owner' | 'cashier') =>
    (await assistant.useTool('customer_detail', { customer: 'WALKIN' }, as)).data.stats;
  expect(await stats('owner')).toMatchObject({ sales_count: 2, total_spent: '$50.00' });
  expect(await stats('cashier')).toMatchObject({ sales_count: 1, total_spent: '$30.00' });
});

test('a person in one of two branches gets that branch’s figures, and no tool that can’t keep to it', async () => {
  const other = addRow(shop.db, 'branches', { name: 'Airport', is_active: 1 });
  // Picked by its total, the $20.00 sale moves to the new branch and the $30.00 one stays.
  shop.db.prepare('UPDATE sales SET branch_id = ? WHERE total = 2000').run(other);
  // Membership of a single branch is what pins the manager to it; the owner goes on seeing both.
  shop.db
    .prepare(
      `INSERT INTO user_branches (user_id, branch_id) SELECT id, ? FROM users WHERE username = 'manager'`,
    )
    .run(shop.branchId);
  expect((await assistant.useTool('sales_by_day', {}, 'manager')).data.total).toBe('$30.00');
  // Tools whose figures can't be limited to one branch are withheld from a person pinned to one,
  // so none with these beginnings may be left.
  expect(assistant.offeredTools().filter((name) => /^(business|propose|stock)_/.test(name))).toEqual([]);
  expect((await assistant.useTool('sales_by_day')).data.total).toBe('$50.00');

  const at = async (branch: string, report = 'sales_daily') =>
    (await assistant.useTool('run_report', { report, branch })).data;
  // The name is found whatever its capitals, and the answer gives it as the branch writes it.
  expect(await at('airport')).toMatchObject({ branch: 'Airport', totals: { gross: '$20.00' } });
  // What customers owe is not kept by branch, so the answer must say that it covers all of them,
  // although one was named.
  expect((await at('Airport', 'receivables')).branch).toContain('all branches');
  // An unknown branch is answered with the ones there are, which lets the model try again.
  expect(await at('Harbour')).toContain('There are: ');
});

test('the look ahead and the customer groups come with their own switches, and holidays are told', async () => {
  // Cutting the first five characters leaves month and day: "2026-03-12" becomes "03-12".
  const holidays = [{ date: addDays(today(), 2).slice(5), name: 'Market day' }];
  // The forecasting part is still off, so the tool does not exist for the model and the answer is
  // a text saying so.
  const { data } = await assistant.useTool('plan_ahead');
  expect(data).toContain('no tool called');
  // With nothing left on the shelf, the tea that was sold must turn up among the products running
  // short.
  shop.db.exec('UPDATE inventory_levels SET quantity = 0');
  const modules = { ai_marketing: true, crm: true, accounting: true };
  await shop.call('settings.update', { modules });
  await shop.call('ai.saveSettings', { features: { forecasting: true, marketing: true }, holidays });
  // The two balances are the cash sale and the card sale of the setup. Expected takings are
  // matched by form only, since the projection is not what this test is about.
  expect((await assistant.useTool('plan_ahead', { days_ahead: 3 })).data).toMatchObject({
    money_now: [{ balance: '$30.00' }, { balance: '$20.00' }],
    expected_takings: expect.stringMatching(/^\$\d/),
    expected_sales: [{}, {}, {}],
    running_short: [{ product: 'Tea', likely_to_sell: expect.any(Number) }],
    unusual_days: [{ date: addDays(today(), 2), what: 'Market day' }],
  });
  expect(assistant.offeredTools()).toContain('customer_groups');
  // The part stays switched on in the assistant's settings; turning its module off must be enough
  // to take the tool away.
  await shop.call('settings.update', { modules: { ai_marketing: false } });
  // One more turn, so that the tools offered are worked out again with the module off.
  await assistant.useTool('plan_ahead');
  expect(assistant.offeredTools()).not.toContain('customer_groups');
});

test('a day that has only begun pulls no forecast down', async () => {
  await shop.call('settings.update', { modules: { ai_marketing: true } });
  await shop.call('ai.saveSettings', { features: { forecasting: true } });
  // Moves both sales of the setup far behind the history that forecasts read, leaving only the
  // fourteen made below.
  shop.db.prepare('UPDATE sales SET sale_date = ?').run(addDays(today(), -400));
  const tea = await till.product({ opening_stock: 14 });
  // One sale of $10.00 for each of the last fourteen finished days and none today, so every day
  // that should count is alike.
  for (let day = 1; day <= 14; day++) {
    const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    // Narrowed to the sale just made, or each round would move all the earlier ones to the same
    // day.
    shop.db.prepare('UPDATE sales SET sale_date = ? WHERE id = ?').run(addDays(today(), -day), sale.id);
  }
  const { history, projection } = (await assistant.useTool('project_figures')).data;
  expect(history).toMatchObject({ days: 14, to: addDays(today(), -1) });
  // Thirty days at $10.00. Had today counted as a day without sales, the average and so the total
  // would be lower.
  expect(projection).toMatchObject({ from: addDays(today(), 1), total: '$300.00' });
  // Seven days at $10.00, with one sale expected on each.
  expect((await assistant.useTool('plan_ahead')).data).toMatchObject({
    expected_takings: '$70.00',
    expected_sales: { 0: { date: addDays(today(), 1), sales: 1 }, length: 7 },
  });
});

test('a gift card’s code, which would spend it, stays here', async () => {
  await shop.call('settings.update', { modules: { accounting: true } });
  // The two cards are paid for in different ways, so that the shift can show each amount under its
  // own heading.
  const { code } = await shop.call('giftcards.issue', { amount: 5000, paid: 'cash' });
  await shop.call('giftcards.issue', { amount: 700, paid: 'bank' });
  // Only the last four characters are asked for; the other three results are ones in which gift
  // cards leave traces.
  const { replies } = await assistant.useTools([
    ['gift_card_lookup', { code: code.slice(-4) }],
    ['shift_detail', { shift_id: 1 }],
    ['run_report', { report: 'cash_movement' }],
    ['run_report', { report: 'general_ledger' }],
  ]);
  // Just the first two replies are read in detail. The reports matter for the search through all
  // turns at the end.
  const [found, shift] = replies.map(({ content }) => JSON.parse(content));
  expect(found.cards).toMatchObject([{ code_ends_with: code.slice(-4), balance: '$50.00' }]);
  expect(shift.giftCardsSold).toEqual([
    { amount: '$50.00', paid_in_cash: '$50.00', paid_by_bank: '$0.00' },
    { amount: '$7.00', paid_in_cash: '$0.00', paid_by_bank: '$7.00' },
  ]);

  // Whoever holds a card can ask about it all the same.
  cloud.ai.play(calls(['gift_card_lookup', { code: 'Gift card 1' }]), says('Gift card 1 holds $50.'));
  // The code is typed in small letters and must be recognised all the same. The model works with
  // "Gift card 1", and the real code is put back into the reply.
  const { content } = await assistant.ask(`What is left on ${code.toLowerCase()}?`);
  expect(content).toBe(`${code} holds $50.`);
  // Looks through everything sent to the model in this test, whatever the capitals. The last four
  // characters alone may appear.
  expect(JSON.stringify(cloud.ai.turns)).not.toMatch(new RegExp(code, 'i'));
});

test('an order that was paid on account is not owed any more', async () => {
  const buyer = buyerOf(shop);
  const goods = await buyer.product({ caseOf: 12, reorder_level: 20 });
  // One case of twelve for $12.05, so `unit_cost` is the price of the case and not of a piece.
  const order = await buyer.order([{ ...goods, quantity: 1, unit_cost: 1205 }]);
  await buyer.receive(order, [1]);
  // The payment names the supplier and no order, yet the order has to show as paid.
  await shop.call('purchasing.pay', { supplier_id: order.supplier_id, amount: 1205 });
  const { orders } = (await assistant.useTool('purchase_orders')).data;
  expect(orders).toMatchObject([{ total: '$12.05', paid: '$12.05', owed: '$0.00' }]);

  // An order is drafted in pieces, so that is what the suggestions count.
  const { suggestions } = (await assistant.useTool('reorder_suggestions')).data;
  // Suggestions count pieces: 36 are three cases of 12, which `bought_as` spells out.
  expect(suggestions).toMatchObject([
    { name: 'Tea' },
    { suggested: 36, bought_as: expect.stringMatching(/^3 × .* of 12$/) },
  ]);
  // The draft takes the 36 pieces as suggested and must turn them into three cases: 3 × $12.05 =
  // $36.15. A "#" before a number names a record by its id.
  const lines = [{ product: `#${goods.product_id}`, quantity: 36 }];
  const draft = { supplier: `#${order.supplier_id}`, lines, reason: 'Low' };
  expect((await assistant.useTool('propose_purchase_order', draft)).data.lines).toEqual([
    expect.stringMatching(/^3 × Goods 1 \(.* of 12\) at \$12\.05$/),
    'Total $36.15',
  ]);
});

test('a long result is cut, and says how to ask for less', async () => {
  // Each name has 175 characters of filler, so a hundred of them make over 17,000 characters, more
  // than an answer may hold.
  for (let made = 0; made < 100; made++)
    addRow(shop.db, 'products', { name: `${made} ${'long '.repeat(35)}`, track_stock: 1, is_active: 1 });
  const { replies } = await assistant.useTools([['run_report', { report: 'stock_current', limit: 100 }]]);
  // Comparing everything from character 16,000 on shows both that the cut falls exactly there and
  // that only the note follows it.
  expect(replies[0]!.content.slice(16_000)).toBe('… [cut short: ask for a shorter period or fewer rows]');
});

test('the guide is searched by the stems of a question, and a feature that is off says how to get it', async () => {
  // Common words are dropped and endings removed, but "ing" stays whole, as nothing would be left
  // of it without its ending.
  expect(terms('How do I print labels for classes, accounting, ing?')).toEqual([
    'print',
    'label',
    'class',
    'account',
    'ing',
  ]);
  const found = async (question: string) => (await assistant.useTool('how_to', { question })).data.results;
  expect((await found('How do I give a refund?'))[0]).toMatchObject({
    kind: 'guide',
    title: expect.stringContaining('Refunds'),
  });
  // The feature is off in this shop. It is found all the same, together with the way to get it.
  expect(await found('laundry')).toMatchObject([
    { kind: 'feature', switched_on: false, how_to_get_it: expect.any(String) },
  ]);
});

// Today is 2026-03-10 in each case. Without usable days the period is the last seven, today
// included; "2026-3-1" is not written as asked and counts as missing, and an end in the future is
// brought back to today. Days in the wrong order are swapped. 31 February does not exist, so the
// end becomes today, and a start in 2020 is moved up to two years before it.
test.each([
  [{}, '2026-03-04', '2026-03-10'],
  [{ from: '2026-3-1', to: '2027-01-01' }, '2026-03-04', '2026-03-10'],
  [{ from: '2026-03-05', to: '2026-03-01' }, '2026-03-01', '2026-03-05'],
  [{ from: '2020-01-01', to: '2026-02-31' }, '2024-03-10', '2026-03-10'],
])('the period %j is %s to %s', (input, from, to) => {
  expect(period({ today: '2026-03-10' }, input)).toEqual({ from, to });
});
