/*
 * Checks that a shop's day is the day of its own time zone and not the UTC date, in reports,
 * lists, exports, the dashboard, journal entries and expiry dates. Each test fakes the clock,
 * opens a fresh shop into the shared `shop`, sets its time zone and only then trades through a
 * till, so that the records fall on the shop's days. Moving the clock with `setSystemTime` makes
 * hours or a midnight pass. The moments are picked so that local and UTC date differ at some step,
 * where confusing the two would show.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { ReportParams } from '../../../shared/reports/report.ts';
import { insertRow } from '../../db/rows.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { stockHistoryCsv } from '../inventory/history/export.ts';
import { updateSettings } from '../settings/settings.ts';
import { reportFile } from './csv.ts';

let shop: Shop;
afterEach(() => shop.close());

/** The same day twice: its afternoon, and an hour whose UTC date is another day, in another month. */
const DAYS = [
  ['America/Sao_Paulo', '2026-03-31', '2026-03-31T18:00:00Z', '2026-04-01T00:30:00Z'],
  ['Asia/Shanghai', '2026-04-01', '2026-03-31T23:00:00Z', '2026-04-01T07:00:00Z'],
] as const;

it.each(DAYS)('keeps a day of %s together in every report and list', async (timezone, day, ...hours) => {
  // Only `Date` is faked, so real timers still run and awaited work can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(hours[0]) });
  shop = openShop({ modules: ['expenses'] });
  updateSettings(shop.ctx(), { timezone });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await till.product();
  const customer_id = await till.customer();
  // Each round sells two teas for 2000 and takes one back, so the day ends with 4000 sold, 2000
  // returned, two shifts and four payments, two in and two out.
  for (const hour of hours) {
    vi.setSystemTime(new Date(hour));
    await shop.call('staff.clockSelf', { action: 'in' });
    const sold = await till.sell([till.line(tea, 2)], [till.pay('cash', 2000)], { customer_id });
    await till.refund(sold, [1]);
    await shop.call('staff.clockSelf', { action: 'out' });
  }

  const period = { from: day, to: day };
  const rows = async (key: string, params: ReportParams = {}) =>
    (await shop.call('reports.run', { key, params: { ...period, ...params } })).rows;
  expect(await rows('sales_daily')).toMatchObject([{ date: day, transactions: 2 }]);
  // In São Paulo the second round is already April in UTC, and grouping by UTC date would split
  // these amounts between two months.
  expect(await rows('tax_periods')).toMatchObject([
    { month: day.slice(0, 7), taxable: 4000, returned: 2000 },
  ]);
  for (const key of ['sales_returns', 'attendance']) expect(await rows(key), key).toHaveLength(2);
  expect(await rows('payments_list'), 'payments_list').toHaveLength(4);
  expect(await rows('contact_statement', { customerId: customer_id })).toMatchObject([{ balance: 0 }]);

  const files = [
    reportFile(shop.ctx(), 'payments_list', period, {}),
    stockHistoryCsv(shop.ctx(), { ...period, productId: tea.id }),
  ];
  // The pattern counts the lines that begin with the shop's day and a time. A row stamped with
  // another date would be missing from the count.
  for (const { csv, rows: count } of files)
    expect(csv.match(new RegExp(`^${day} \\d\\d:\\d\\d,`, 'gm'))).toHaveLength(count);

  const { sales, previous_period } = await shop.call('dashboard.summary', { date: day });
  expect(sales).toBe(4000);
  expect(previous_period.to < day).toBe(true);
  const lists = [
    shop.call('sales.list', period),
    shop.call('payments.list', period),
    shop.call('inventory.movements', { ...period, productId: tea.id }),
  ];
  // The opening stock came in at the first hour.
  expect((await Promise.all(lists)).map(({ total }) => total)).toEqual([2, 4, 5]);
  expect(await shop.call('staff.hours', period)).toMatchObject([{ shifts: 2 }]);
  expect(till.value('SELECT COUNT(*) FROM journal_entries WHERE entry_date <> ?', day)).toBe(0);
});

it('leaves the tax and the account statement of a month as they were when one of its sales is voided later', async () => {
  // This is 21:30 on 31 March in São Paulo, so both sales belong to March although UTC is already
  // in April.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-04-01T00:30:00Z') });
  shop = openShop({ modules: ['accounting'] });
  updateSettings(shop.ctx(), { timezone: 'America/Sao_Paulo' });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tax_rate_id = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 7.5 });
  const tea = await till.product({ tax_rate_id });
  const customer_id = await till.customer({ credit_limit: 10_000 });
  const sell = () => till.sell([till.line(tea)], [till.pay('credit', 1075)], { customer_id });
  const [voidedAtOnce, voidedLater] = [await sell(), await sell()];
  // Voided on the day of its sale, this one adds nothing to either month. The other void comes at
  // 15:00 on 1 April and counts in April alone.
  await till.voidSale(voidedAtOnce.sale.id);
  vi.setSystemTime(new Date('2026-04-01T18:00:00Z'));
  await till.voidSale(voidedLater.sale.id);

  const march = { from: '2026-03-01', to: '2026-03-31' };
  const april = { from: '2026-04-01', to: '2026-04-30' };
  const totals = async (key: string, days: ReportParams) =>
    (await shop.call('reports.run', { key, params: days })).totals;
  for (const key of ['tax_summary', 'tax_periods']) {
    expect(await totals(key, march), key).toMatchObject({ taxable: 1000, tax: 75, tax_due: 75 });
    expect(await totals(key, april), key).toMatchObject({ tax: 0, returned: 1000, tax_due: -75 });
  }
  expect(await totals('tax_lines', march)).toMatchObject({ tax: 75 });
  const statement = (days: ReportParams) =>
    shop.call('reports.run', { key: 'contact_statement', params: { ...days, customerId: customer_id } });
  // `toMatchObject` compares the length of an array too, so the sale that was voided at once may
  // not show up as a row.
  expect((await statement(march)).rows).toMatchObject([{ kind: 'Sale', charged: 1075, balance: 1075 }]);
  expect((await statement(april)).rows).toMatchObject([
    { kind: 'Brought forward', balance: 1075 },
    { kind: 'Sale voided', settled: 1075, balance: 0 },
  ]);
});

// São Paulo goes from 21:30 to 00:01, Shanghai from 09:00 to 07:00 the next day. In the first, UTC
// has already left the last day while things must still hold; in the second, UTC is still on it
// when they must have ended.
it.each([
  ['America/Sao_Paulo', '2026-04-01T00:30:00Z', '2026-04-01T03:01:00Z'],
  ['Asia/Shanghai', '2026-03-31T01:00:00Z', '2026-03-31T23:00:00Z'],
])('lets what ends today hold until midnight in %s, and no longer', async (timezone, evening, morning) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(evening) });
  shop = openShop({ type: 'gym', modules: ['promotions', 'gym_pro'] });
  updateSettings(shop.ctx(), { timezone });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const lastDay = '2026-03-31';
  const tea = await till.product();
  await shop.call('promotions.save', {
    name: 'Today only',
    kind: 'percentage',
    value: 50,
    product_id: tea.id,
    starts_at: lastDay,
    ends_at: lastDay,
  });
  // With no opening stock, the batch of 5 is the only milk. Two attempts can't use it up, so a
  // refusal comes from the expiry date and not from a shortage.
  const milk = await till.product({ opening_stock: 0, track_batches: true, track_expiry: true });
  await shop.call('products.saveBatch', {
    product_id: milk.id,
    batch_no: 'B1',
    quantity: 5,
    expiry_date: lastDay,
  });
  const customer_id = await till.customer();
  addRow(shop.db, 'gym_memberships', {
    customer_id,
    plan_name: 'Monthly',
    starts_on: '2026-03-02',
    ends_on: lastDay,
    status: 'active',
  });
  const { invoice } = await shop.call('invoices.save', {
    customer_id,
    issue_date: '2026-03-02',
    valid_until: lastDay,
    lines: [{ product_id: tea.id, quantity: 1 }],
  });

  // The answers are for the promotion, the batch, the membership and the invoice, in this order.
  // The tea costs 1000, so a total of 500 shows that the 50% came off.
  const holds = async () => [
    (await till.sell([till.line(tea)], [till.pay('cash', 1000)])).sale.total === 500,
    await till.sell([till.line(milk)], [till.pay('cash', 1000)]).then(...yesOrNo),
    (await shop.call('gym.members', {}))[0]!.standing === 'expiring',
    await shop.call('invoices.toCart', { id: invoice.id }).then(...yesOrNo),
  ];
  expect(await holds()).toEqual([true, true, true, true]);
  vi.setSystemTime(new Date(morning));
  expect(await holds()).toEqual([false, false, false, false]);
});

/**
 * Spread into `then`, the first function answers a fulfilled promise and the second a rejected
 * one.
 */
const yesOrNo = [() => true, () => false] as const;
