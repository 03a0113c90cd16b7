/*
 * Runs payroll from draft to payment through channel calls and compares payslips, warnings and
 * ledger balances with amounts worked out by hand. Before each test a fresh shop is opened with
 * one worker on 100,000 a month and the date held at 20 January 2026; afterwards its books are
 * checked for consistency. The helpers wrap the path from draft to posted run, and what happens
 * between these two steps decides whether a draft is still accepted. Later tests open two or three
 * synced computers, let them act before they exchange data with settle, and then compare their
 * results.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { SqlRow } from '../../../db/driver.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { addRow } from '../../../testing/addRow.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { clerkWith, hire, openHrShop } from '../../../testing/hr.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../../testing/till.ts';
import { momentOf } from '../../../testing/today.ts';
import { accountTotals } from '../../ledger/totals.ts';
import { payrollWarnings } from './warnings.ts';

/**
 * With the clock at 20 January, JANUARY is still running and FEBRUARY lies ahead. A test that
 * needs a finished period moves the clock first, since a draft whose pay has changed is refused
 * once its period is over.
 */
const JANUARY = { from: '2026-01-01', to: '2026-01-31' };
const FEBRUARY = { from: '2026-02-01', to: '2026-02-28' };
const MARCH = { from: '2026-03-01', to: '2026-03-31' };

/**
 * Assigned anew before each test. The hooks read shop when they run, so a test may put another
 * shop in its place and still have that one checked and closed.
 */
let shop: Shop;
let till: Till;
let user_id: number;
beforeEach(async () => {
  // Just Date is faked, so real timers and promises go on working while the calendar stands still.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-20T12:00:00Z') });
  shop = openHrShop();
  till = tillOf(shop);
  // No rules come with this, so 100,000 of pay arrives as 100,000 net until a test saves rules of
  // its own.
  await shop.call('hr.saveSettings', { country: 'CUSTOM' });
  user_id = await hire(shop, { pay_model: 'mixed', monthly_salary: 100_000, start_date: '2025-01-01' });
});
afterEach(() => {
  // The consistency check needs the database open, so closing comes last.
  vi.useRealTimers();
  assertConsistent(shop.db);
  shop.close();
});

const draft = async (period = JANUARY) => (await shop.call('payroll.create', period)).run.id;
/**
 * Without paid_from the wages leave the bank, account 1010. Wages in cash come out of a drawer and
 * need an open shift.
 */
const post = (id: number, paid_from?: 'cash') => shop.call('payroll.post', { id, paid_from });
/**
 * Gives the first line alone, so a test with several people has to look up its line unless the
 * first is the one it means.
 */
const pay = async (period = JANUARY) => (await post(await draft(period))).lines[0]!;
/**
 * Paid from the bank, because an advance or loan without paid_from comes out of a drawer and needs
 * an open shift.
 */
const adjust = (
  kind: ChannelInput<'workforce.addAdjustment'>['kind'],
  amount: number,
  installment?: number,
) => shop.call('workforce.addAdjustment', { user_id, kind, amount, installment, paid_from: 'bank' });
/**
 * Written straight into the table, so finished_at can lie before or after the present time of the
 * test.
 */
const finishTask = (earnings: number, finished_at: string) =>
  addRow(shop.db, 'worker_tasks', { user_id, status: 'done', stage: 'sewing', earnings, finished_at });
/**
 * Repayments are entries of their own in this list, so one advance that was paid back twice gives
 * three numbers.
 */
const outstanding = async () => (await shop.call('workforce.adjustments')).map((entry) => entry.outstanding);

it.each([
  ['the bank', {}],
  ['the safe', { paid_from: 'cash', drawer: 'none' }],
] as const)(
  'has wages in the year in which %s paid them, also where they are entered later',
  async (_, paid) => {
    // Adds up the debits on the wages account up to and including a day. The December run is
    // entered on 20 January but dated 30 December, so the sum is 0 up to the 29th and 100,000 up
    // to the 31st.
    const until = (to: string) => accountTotals(shop.ctx(), { to, code: '5300' })[0]!.debit;
    const december = { from: '2025-12-01', to: '2025-12-31' };
    await shop.call('payroll.post', { id: await draft(december), paid_on: '2025-12-30', ...paid });
    expect([until('2025-12-29'), until('2025-12-31')]).toEqual([0, 100_000]);

    // A drawer pays today.
    await till.openShifts(['owner']);
    await shop.call('payroll.post', { id: await draft(), paid_on: '2025-12-30', paid_from: 'cash' });
    expect([until('2025-12-31'), until('2026-01-20')]).toEqual([100_000, 200_000]);
  },
);

it.each([
  ['the bank', 'bank', {}],
  ['the safe', 'cash', { drawer: 'none' }],
] as const)(
  'has an advance and its repayment on the days on which they went through %s',
  async (_, by, place) => {
    // Debits and credits are read apart, so the repayment doesn't lower what this returns: 5000 is
    // a debit from 30 December on, and the 2000 paid back is a credit from 10 January on.
    // December's payroll takes the advance off although it was entered in January, because the day
    // of the money counts.
    const owed = (to: string) => accountTotals(shop.ctx(), { to, code: '1300' })[0]!.debit;
    const advance = { user_id, kind: 'advance', amount: 5000, paid_from: by, ...place } as const;
    const { id } = await shop.call('workforce.addAdjustment', { ...advance, paid_on: '2025-12-30' });
    expect([owed('2025-12-29'), owed('2025-12-31')]).toEqual([0, 5000]);
    const december = { from: '2025-12-01', to: '2025-12-31' };
    expect((await shop.call('payroll.preview', december))[0]).toMatchObject({ advances: 5000 });
    const repaid = { id, amount: 2000, paid_into: by, paid_on: '2026-01-10', ...place } as const;
    await shop.call('workforce.recordRepayment', repaid);
    const back = (to: string) => accountTotals(shop.ctx(), { to, code: '1300' })[0]!.credit;
    expect([back('2026-01-09'), back('2026-01-10')]).toEqual([0, 2000]);
  },
);

it('posts every amount to its account, and the remittances clear the liabilities', async () => {
  // The pay is 100,000 basic and 20,000 housing. Tax and pension are taken of 120,000, the housing
  // fund and health of the basic pay alone. With contributions_relieved off, contributions don't
  // lower the taxed amount, so tax is a plain 12,000.
  const rules = {
    bands: [{ up_to: null, rate: 0.1 }],
    pension: { employee: 0.08, employer: 0.1 },
    housing_fund: { employee: 0.025 },
    health: { employee: 0.05, employer: 0.07 },
    contributions_relieved: false,
  };
  await shop.call('hr.saveSettings', { rules });
  await hire(shop, { user_id, voluntary_pension: 1000 });
  const components = await shop.call('payroll.components');
  for (const [code, value] of [
    ['housing', 20_000],
    ['life_assurance', 300],
    ['union_dues', 500],
  ] as const) {
    const component_id = components.find((component) => component.code === code)!.id;
    await shop.call('payroll.setEmployeeComponent', { user_id, component_id, value });
  }
  // Neither of these lowers the tax, which stays at 10 % of 120,000. One instalment of 3000 comes
  // back, which leaves 9000 of the loan on account 1300.
  await adjust('loan', 12_000, 3000);
  await adjust('deduction', 400);
  await till.openShifts(['owner']);
  const drawer = (await till.expectedCash())!;

  const { run } = await post(await draft(), 'cash');
  // 120,000 less 12,000 tax, 9600 and 1000 pension, 2500 housing fund, 5000 health, 500 union
  // dues, 3000 of the loan and the 400 deduction leaves 86,000. The employer's cost is 119,600
  // wages, 19,000 contributions and 300 life assurance.
  expect(run).toMatchObject({ run_no: 'PAY-00001', status: 'posted', total: 86_000, employer_cost: 138_900 });
  expect(await till.expectedCash()).toBe(drawer - 86_000);
  // Liabilities hold the shares of both sides: 2420 has 18 % of 120,000 plus the voluntary 1000,
  // and 2440 has 12 % of 100,000. The employer's part of these, 12,000 and 7000, is the cost on
  // 5310. 2450 collects the 300 and the 500, which no remittance clears. The balances add up to
  // zero.
  expect(till.ledger()).toEqual({
    5300: 119_600,
    5310: 19_000,
    5320: 300,
    2410: -12_000,
    2420: -22_600,
    2430: -2500,
    2440: -12_000,
    2450: -800,
    1300: 9000,
    1000: -86_000,
    1010: -12_000,
  });
  expect(till.value(`SELECT COUNT(*) FROM notifications WHERE kind = 'hr.personal'`)).toBe(1);

  const payment = { run_id: run.id, paid_on: '2026-01-20' };
  await shop.call('payroll.remit', { ...payment, kind: 'paye', amount: 5000 });
  // 5000 of 12,000 has been paid, so 7000 is the most that may follow. The loop then pays what
  // each kind still owes, which makes five payments: two of tax and one each for pension, housing
  // fund and health.
  await expect(shop.call('payroll.remit', { ...payment, kind: 'paye', amount: 7001 })).rejects.toMatchObject({
    key: 'errors.payroll.more_than_owed',
  });
  for (const { kind, outstanding } of await shop.call('payroll.remittancesDue')) {
    await shop.call('payroll.remit', { ...payment, kind, amount: outstanding });
  }
  expect(Object.keys(till.ledger()).filter((code) => code.startsWith('24'))).toEqual(['2450']);
  const payments = await shop.call('payroll.remittances');
  expect(payments).toHaveLength(5);

  // Removing a payment puts its liability back in full, and removing it again finds nothing. The
  // same amount can then be paid anew, so a removed payment no longer counts towards the limit.
  const byMistake = payments.find(({ kind }) => kind === 'pension')!;
  await shop.call('payroll.removeRemittance', { id: byMistake.id });
  expect(till.ledger()).toMatchObject({ 2420: -22_600 });
  await expect(shop.call('payroll.removeRemittance', { id: byMistake.id })).rejects.toMatchObject({
    code: 'not_found',
  });
  await shop.call('payroll.remit', { ...payment, kind: 'pension', amount: 22_600 });
  expect(till.ledger()).not.toHaveProperty('2420');

  await shop.call('settings.update', { modules: { accounting: true } });
  await shop.call('accounting.saveAccount', { code: '2460', name: 'Unions', type: 'liability' });
  // The new mapping moves no balance: the 800 stays on 2450 until the manual entry below carries
  // it over. deductionsHeld goes by the mapped account.
  await shop.call('accounting.saveMapping', { mapping: { 2450: '2460' } });
  const lines = [
    { account: '2450', debit: 800 },
    { account: '2460', credit: 800 },
  ];
  await shop.call('accounting.postManual', { memo: 'To an account of their own', lines });
  expect(await shop.call('payroll.deductionsHeld')).toEqual({ account: '2460', amount: 800 });
});

it('pays a joiner and a leaver for their days, and nobody outside the period', async () => {
  // 31,000 over the 31 days of January is 1000 a day. Whoever starts on the 31st gets one day and
  // whoever leaves on the 2nd gets two, so the first and last day both count. One day outside the
  // period means no line at all, not a line with zero.
  const salaried = (full_name: string, start_date: string) =>
    hire(shop, { full_name, start_date, monthly_salary: 31_000 });
  const leaves = async (name: string, end_date: string) =>
    shop.call('hr.offboard', { user_id: await salaried(name, '2020-01-01'), end_date, reason: 'resigned' });
  await salaried('Joiner', '2026-01-31');
  await salaried('Later', '2026-02-01');
  await leaves('Leaver', '2026-01-02');
  await leaves('Earlier', '2025-12-31');
  const lines = await shop.call('payroll.preview', JANUARY);
  expect(lines.map(({ full_name, net }) => [full_name, net])).toEqual([
    ['Amina Bello', 100_000],
    ['Joiner', 1000],
    ['Leaver', 2000],
  ]);
});

it('pays hours and commission of days after the last one or before the first, whatever the pay is now', async () => {
  await till.openShifts(['owner']);
  const goods = await till.product({ selling_price: 5000 });
  // Each person works three hours on 5 January and is named on a sale of 5000, both after their
  // last day. By the hour that is 3 × 1200 = 3600, by commission 10 % of 5000 = 500. A salary is
  // worth nothing without days of employment.
  const leaver = async (full_name: string, pay: ChannelInput<'hr.saveEmployee'>) => {
    const staff_user_id = await hire(shop, { full_name, start_date: '2025-01-01', ...pay });
    const hours = { clock_in: '2026-01-05T09:00:00Z', clock_out: '2026-01-05T12:00:00Z' };
    addRow(shop.db, 'time_clock', { user_id: staff_user_id, ...hours });
    await till.sell([till.line(goods, 1, { staff_user_id })], [till.pay('cash', 5000)]);
    await shop.call('hr.offboard', { user_id: staff_user_id, end_date: '2025-12-31', reason: 'resigned' });
    return staff_user_id;
  };
  await leaver('Bola Ojo', { pay_model: 'hourly', hourly_rate: 1200 });
  await leaver('Chi Obi', { pay_model: 'commission', commission_rate: 10 });
  await leaver('Dan Eze', { pay_model: 'salary', monthly_salary: 9000 });
  const efe = await leaver('Efe Udo', { pay_model: 'hourly', hourly_rate: 2000 });
  // While the hourly pay stands, the three January hours are worth 6000. Once a salary has
  // replaced it, the January run leaves this person out, since the new employment starts in
  // February, and the warnings for February ask for the 6000 by the pay of then.
  await shop.call('hr.rehire', { user_id: efe, start_date: '2026-02-01' });
  const paid = (lines: { full_name: string; net: number }[]) =>
    lines.map(({ full_name, net }) => [full_name, net]);
  const others = [
    ['Amina Bello', 100_000],
    ['Bola Ojo', 3600],
    ['Chi Obi', 500],
  ];
  expect(paid(await shop.call('payroll.preview', JANUARY))).toEqual([...others, ['Efe Udo', 6000]]);

  vi.setSystemTime(new Date('2026-02-01T12:00:00Z'));
  await hire(shop, { user_id: efe, pay_model: 'salary', monthly_salary: 50_000 });
  const { run, lines } = await post(await draft());
  expect(paid(lines)).toEqual(others);
  expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
    { run_no: run.run_no, people: [{ full_name: 'Efe Udo', amount: 6000, left_out: efe }] },
  ]);
});

// At 1000 a day in January, the first case has ten days before the gap and ten after it. In the
// second, February has 24 of 28 days: 31,000 × 24 / 28 = 26,571. In the third, the new start lies
// before the last day, so no gap is left.
it.each([
  ['in the same month', '2026-01-10', '2026-01-22', 20_000, 31_000],
  ['before the month was paid', '2026-01-31', '2026-02-05', 31_000, 26_571],
  ['by mistake', '2026-01-10', '2025-01-01', 31_000, 31_000],
])(
  'pays whoever left and was hired again %s for both times',
  async (_, end_date, start_date, january, february) => {
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      start_date: '2025-01-01',
      monthly_salary: 31_000,
    });
    await shop.call('hr.offboard', { user_id: bola, end_date, reason: 'resigned' });
    await shop.call('hr.rehire', { user_id: bola, start_date });
    const paid = async (period: typeof JANUARY) =>
      (await shop.call('payroll.preview', period)).find((line) => line.user_id === bola)?.net;
    expect(await paid(JANUARY)).toBe(january);
    expect(await paid(FEBRUARY)).toBe(february);
  },
);

it('pays up to the last day that was corrected, also where somebody was rehired for it', async () => {
  vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
  const leave = { user_id, reason: 'resigned' } as const;
  const paid = async () =>
    (await shop.call('payroll.preview', FEBRUARY)).find((line) => line.user_id === user_id)?.net;
  // February has 28 days, so a last day on the 14th gives half the salary and one on the 7th a
  // quarter. Rehiring with the unchanged start date takes the leaving back. The last day in
  // January is entered without a rehire and still replaces the one before.
  await shop.call('hr.offboard', { ...leave, end_date: '2026-02-14' });
  expect(await paid()).toBe(50_000);
  const { start_date } = (await shop.call('hr.employee', { user_id })).employee;
  await shop.call('hr.rehire', { user_id, start_date: start_date! });
  await shop.call('hr.offboard', { ...leave, end_date: '2026-02-07' });
  expect(await paid()).toBe(25_000);
  await shop.call('hr.offboard', { ...leave, end_date: '2026-01-31' });
  expect(await paid()).toBeUndefined();
});

it('takes nothing for unpaid leave after the last day', async () => {
  const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
  // The leave covers 15 weekdays, of which Monday the 12th to Thursday the 15th lie within the
  // employment. The later ones must not come off, because their salary isn't paid in the first
  // place.
  const dates = { start_date: '2026-01-12', end_date: '2026-01-30' };
  await shop.call('leave.request', { user_id, leave_type_id, ...dates });
  await shop.call('hr.offboard', { user_id, end_date: '2026-01-15', reason: 'resigned' });
  // 15 of 31 days, less 4 of 22 working days.
  expect(await shop.call('payroll.preview', JANUARY)).toMatchObject([
    { unpaid_days: 4, net: 48_387 - 18_182 },
  ]);
});

it('takes approved unpaid leave by the working days that lie in the period', async () => {
  const leave = (code: string, start_date: string, end_date: string, fields: SqlRow = {}) => {
    const leave_type_id = till.value(`SELECT id FROM leave_types WHERE code = '${code}'`);
    addRow(shop.db, 'leave_requests', {
      user_id,
      leave_type_id,
      start_date,
      end_date,
      status: 'approved',
      ...fields,
    });
  };
  // January has 22 weekdays.
  for (const holiday_date of ['2026-01-01', '2026-01-19'])
    addRow(shop.db, 'public_holidays', { holiday_date });
  // Of this leave 2 and 5 January count: the 1st is a holiday and the 3rd and 4th are a weekend.
  // With the half day that is 2.5 days. The two holidays leave 20 working days at 5000, so 12,500
  // comes off. The pending request counts for nothing, and annual leave is paid.
  leave('unpaid', '2025-12-29', '2026-01-05');
  leave('unpaid', '2026-01-07', '2026-01-07', { half_day: 1 });
  leave('unpaid', '2026-01-12', '2026-01-13', { status: 'pending' });
  leave('annual', '2026-01-14', '2026-01-15');
  expect(await shop.call('payroll.preview', JANUARY)).toMatchObject([
    { unpaid_days: 2.5, unpaid_leave: 12_500, net: 87_500 },
  ]);
});

it('pays commission on what the person sold, without voided sales and those of the online store', async () => {
  await hire(shop, {
    user_id: shop.ctx().user!.id,
    pay_model: 'commission',
    commission_rate: 10,
    start_date: '2025-01-01',
  });
  await till.openShifts(['owner']);
  const goods = await till.product({ selling_price: 5000 });
  // The line names no staff, so the sale counts for the owner who makes it. Commission is 10 % of
  // this first sale without its tax; the two that follow have the same goods and would show at
  // once if they were counted.
  const { sale } = await till.sell([till.line(goods)], [till.pay('cash', 10_000)]);
  await till.voidSale((await till.sell([till.line(goods)], [till.pay('cash', 10_000)])).sale.id);
  const online = await till.sell([till.line(goods)], [till.pay('cash', 10_000)]);
  shop.db.prepare(`UPDATE sales SET source = 'woocommerce' WHERE id = ?`).run(online.sale.id);
  const [owner] = await shop.call('payroll.preview', JANUARY);
  expect(owner).toMatchObject({
    full_name: 'Ada Owner',
    commission: Math.round((sale.total - sale.tax_total) / 10),
  });
});

it('pays each day by its own working hours, whose first day can be corrected until it is paid', async () => {
  // 110,000 over 22 weekdays is 5000 a day. On both days the clock runs from 9:00 to 17:00, which
  // is no overtime until the working day ends at 13:00. The shorter hours are saved on 3 February
  // and leave January alone until hours_from is moved back.
  await hire(shop, { user_id, pay_model: 'salary', monthly_salary: 110_000 });
  for (const day of ['2026-01-12', '2026-01-26'])
    addRow(shop.db, 'time_clock', { user_id, clock_in: `${day}T09:00:00Z`, clock_out: `${day}T17:00:00Z` });
  vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
  const drafted = await draft();
  const overtime = async () => (await shop.call('payroll.preview', JANUARY))[0]!.overtime;
  // Half a day of overtime each time, at 1.5.
  await shop.call('hr.saveSettings', { day_end: '13:00' });
  expect(await overtime()).toBe(0);
  // From the 26th just one of the two days is short, and its four hours past 13:00 come to 1.5 ×
  // 5000 = 7500. The next step pays 3 × 5000 for that same day, as the 12th lies before the 20th.
  // Back at 1.5 from 1 January, both days count: 2 × 7500.
  await shop.call('hr.saveSettings', { hours_from: '2026-01-26' });
  expect(await overtime()).toBe(7500);
  await shop.call('hr.saveSettings', { overtime_multiplier: 3, hours_from: '2026-01-20' });
  expect(await overtime()).toBe(15_000);
  await shop.call('hr.saveSettings', { overtime_multiplier: 1.5, hours_from: '2026-01-01' });
  expect(await overtime()).toBe(15_000);
  // This draft was made before the hours changed and holds no overtime, so it would pay too
  // little.
  await expect(post(drafted)).rejects.toMatchObject({ key: 'errors.payroll.pay_changed' });

  expect(await pay()).toMatchObject({ overtime: 15_000 });
  // Once January is paid its hours are fixed. Neither a later first day nor a longer working day
  // from 1 January on changes what the preview gives for it.
  await shop.call('hr.saveSettings', { hours_from: '2026-02-02' });
  expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
  await shop.call('hr.saveSettings', { day_end: '17:00', hours_from: '2026-01-01' });
  expect(await overtime()).toBe(15_000);
  expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
});

it('takes off unpaid leave by the working week of its days', async () => {
  const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
  // Monday to Sunday. With the six-day week from the 19th on, the leave has five working days of
  // 24 in the month. From the 17th on, that Saturday counts too, in the leave as in the month: 6
  // of 25 days, 24,000.
  const week = { start_date: '2026-01-12', end_date: '2026-01-18' };
  addRow(shop.db, 'time_clock', { user_id, clock_in: '2026-01-05T09:00:00Z' });
  await shop.call('leave.request', { user_id, leave_type_id, ...week });
  const unpaid = async () => (await shop.call('payroll.preview', JANUARY))[0];
  await shop.call('hr.saveSettings', { workdays: [1, 2, 3, 4, 5, 6], hours_from: '2026-01-19' });
  // 22 weekdays, and the Saturdays 24 and 31.
  expect(await unpaid()).toMatchObject({ unpaid_days: 5, unpaid_leave: Math.round((100_000 * 5) / 24) });
  await shop.call('hr.saveSettings', { hours_from: '2026-01-17' });
  expect(await unpaid()).toMatchObject({ unpaid_days: 6, unpaid_leave: 24_000 });
});

describe('nothing is paid twice or never', () => {
  it('leaves what was entered after the draft to the next run', async () => {
    // The bonus of 100 and the task of 1000 are there when January is drafted. The task of 2000
    // also lies in January but comes after the draft, so February picks it up. The 9 from
    // December, before the first period, turns up in none of the three runs, and March finds
    // nothing left over.
    await adjust('bonus', 100);
    finishTask(1000, momentOf('2026-01-31T23:59'));
    finishTask(9, '2025-12-10T10:00:00.000Z');
    const january = await draft();
    await adjust('bonus', 200);
    finishTask(2000, '2026-01-20T10:00:00.000Z');
    expect((await post(january)).lines).toMatchObject([{ bonus: 100, piece_earnings: 1000 }]);
    expect(await pay(FEBRUARY)).toMatchObject({ bonus: 200, piece_earnings: 2000 });
    expect(await pay({ from: '2026-03-01', to: '2026-03-31' })).toMatchObject({
      bonus: 0,
      piece_earnings: 0,
    });
  });

  // The second column is the time at which the leaving is entered: on the last day itself, or the
  // day before, when it is still ahead. In both cases January pays 100,000 and the one-off of
  // 5000, and the task finished an hour after the draft waits for February.
  it.each([
    ['has left', '2026-01-31T12:00:00Z'],
    ['is still listed as leaving', '2026-01-30T12:00:00Z'],
  ])('pays who %s in the next run what their last one did not count, and nothing else', async (_, told) => {
    const component_id = Number(till.value(`SELECT id FROM pay_components WHERE code = 'thirteenth'`));
    await shop.call('payroll.setEmployeeComponent', { user_id, component_id, value: 5000 });
    vi.setSystemTime(new Date('2026-01-31T12:00:00Z'));
    const january = await draft();
    finishTask(700, '2026-01-31T13:00:00.000Z');
    vi.setSystemTime(new Date(told));
    await shop.call('hr.offboard', { user_id, end_date: '2026-01-31', reason: 'resigned' });
    expect((await post(january)).lines).toMatchObject([{ net: 105_000 }]);

    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    const offered = await shop.call('workforce.workers', { leavers: true });
    expect(offered.map((worker) => worker.user_id)).toContain(user_id);
    // Drafted before the bonus of 300, so it holds the 700 alone: no salary, and the one-off isn't
    // paid again. The bonus gets a run of its own in March, long after the last day, and April has
    // nothing left to pay.
    const february = await draft(FEBRUARY);
    await adjust('bonus', 300);
    vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
    expect((await post(february)).lines).toMatchObject([{ salary: 0, piece_earnings: 700, net: 700 }]);
    const march = { from: '2026-03-01', to: '2026-03-31' };
    expect(await pay(march)).toMatchObject({ bonus: 300, net: 300 });
    const april = await shop.call('payroll.preview', { from: '2026-04-01', to: '2026-04-30' });
    expect(april.filter(({ gross }) => gross > 0)).toEqual([]);
  });

  it.each(['bonus', 'deduction', 'advance'] as const)(
    'refuses a draft whose %s another run has settled',
    async (kind) => {
      await adjust(kind, 500);
      // Both drafts count the same 500. Posting January settles it, and posting February as it
      // stands would settle it again. The two dumps show that the refusal leaves no trace.
      const [january, february] = [await draft(), await draft(FEBRUARY)];
      await post(january);
      const before = till.dump();
      await expect(post(february)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
      expect(till.dump()).toEqual(before);
      expect(await pay(FEBRUARY)).toMatchObject({ net: 100_000 });
    },
  );

  it('pays a 13th month once, and an allowance in every run', async () => {
    const components = await shop.call('payroll.components');
    // Drafted before the two components are given, so the warnings name both for it. Later drafts
    // hold them. Of the two later ones, February becomes out of date once January has paid the
    // 90,000; a new one has 100,000 and the allowance of 700.
    const early = await draft();
    for (const [code, value] of [
      ['thirteenth', 90_000],
      ['housing', 700],
    ] as const) {
      const component_id = components.find((component) => component.code === code)!.id;
      await shop.call('payroll.setEmployeeComponent', { user_id, component_id, value });
    }
    const { given_since } = await shop.call('payroll.warnings', { ...JANUARY, run_id: early });
    expect(given_since.map(({ name }) => name).sort()).toEqual(['13th month', 'Housing allowance']);
    const [january, february] = [await draft(), await draft(FEBRUARY)];
    expect((await shop.call('payroll.warnings', { ...JANUARY, run_id: january })).given_since).toEqual([]);
    expect((await post(january)).lines).toMatchObject([{ gross: 190_700 }]);
    await expect(post(february)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
    expect(await pay(FEBRUARY)).toMatchObject({ gross: 100_700 });
    expect((await shop.call('payroll.warnings', MARCH)).changed_since_paid).toEqual([]);
  });

  it.each([
    ['thirteenth', false],
    ['housing', true],
  ])('pays a draft of an older version unless it has one-offs: %s', async (code, isPaid) => {
    const component_id = Number(till.value(`SELECT id FROM pay_components WHERE code = '${code}'`));
    await shop.call('payroll.setEmployeeComponent', { user_id, component_id, value: 700 });
    const older = await draft();
    // Takes the list of counted components out of the draft. Without it there is no telling which
    // one-offs the draft includes, so a draft with a 13th month is refused. An allowance paid in
    // each run doesn't depend on the list.
    shop.db
      .prepare(`UPDATE payroll_lines SET detail_json = json_remove(detail_json, '$.counted.components')`)
      .run();
    if (isPaid) expect((await post(older)).lines).toMatchObject([{ gross: 100_700 }]);
    else {
      await expect(post(older)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
      expect(await pay()).toMatchObject({ gross: 100_700 });
      expect(await pay(FEBRUARY)).toMatchObject({ gross: 100_000 });
    }
  });

  it('pays a one-off as it is by then, and takes what the pay did not cover of a deduction from the next one', async () => {
    const { id: component_id } = await shop.call('payroll.saveComponent', {
      name: 'Uniform',
      kind: 'deduction',
      regular: false,
    });
    const given = { user_id, component_id, value: 90_000 };
    const { id } = await shop.call('payroll.setEmployeeComponent', given);
    // Holds 90,000 of a one-off that is then raised to 130,000. The pay covers 100,000 of it, so
    // net stops at 0 and isn't negative; the other 30,000 comes off February.
    const early = await draft();
    vi.setSystemTime(new Date('2026-02-02T12:00:00Z'));
    await shop.call('payroll.setEmployeeComponent', { ...given, id, value: 130_000 });
    const { given_since } = await shop.call('payroll.warnings', { ...JANUARY, run_id: early });
    expect(given_since).toEqual([{ full_name: 'Amina Bello', name: 'Uniform' }]);
    await expect(post(early)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
    expect(await pay()).toMatchObject({ other_deductions: 100_000, net: 0 });
    expect(await pay(FEBRUARY)).toMatchObject({ other_deductions: 30_000, net: 70_000 });
    expect(await pay(MARCH)).toMatchObject({ net: 100_000 });
  });

  it('recovers advances and loans run by run, as far as the pay allows', async () => {
    // January takes the instalment of 30,000 in full and 70,000 of the advance, which leaves
    // 20,000 of each. February takes 20,000 for the loan, less than the instalment, because no
    // more is owed. With both at zero, account 1300 drops out of the ledger.
    await adjust('loan', 50_000, 30_000);
    await adjust('advance', 90_000);
    expect(await pay()).toMatchObject({ advances: 100_000, net: 0 });
    expect(await outstanding()).toEqual([20_000, 20_000]);
    expect(await pay(FEBRUARY)).toMatchObject({ advances: 40_000, net: 60_000 });
    expect(await outstanding()).toEqual([0, 0]);
    expect(till.ledger()).not.toHaveProperty('1300');
  });
});

it('takes money back for an advance or loan outside payroll, into the drawer or the bank', async () => {
  await till.openShifts(['owner']);
  // Paid out of the drawer, as no paid_from is given. The drawer started empty, so it stands at
  // -5000 after 50,000 out and 45,000 back in. The January draft counts on the advance as it was
  // and is refused.
  const { id } = await shop.call('workforce.addAdjustment', { user_id, kind: 'advance', amount: 50_000 });
  const january = await draft();
  await shop.call('workforce.recordRepayment', { id, amount: 45_000, paid_into: 'cash' });
  expect(await till.expectedCash()).toBe(-5000);
  expect(till.ledger()).toMatchObject({ 1300: 5000, 1000: -5000 });
  await expect(post(january)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
  // 5000 is still owed, and neither a repayment nor an instalment may go beyond that. The one
  // object carries the fields of both calls.
  for (const channel of ['workforce.recordRepayment', 'workforce.setInstallment'] as const) {
    const tooMuch = { id, amount: 5001, installment: 5001, paid_into: 'bank' } as const;
    await expect(shop.call(channel, tooMuch)).rejects.toMatchObject({ key: 'errors.payroll.more_than_owed' });
  }
  await shop.call('workforce.recordRepayment', { id, amount: 2000, paid_into: 'bank' });
  expect(await pay()).toMatchObject({ advances: 3000, net: 97_000 });
  expect(await outstanding()).toEqual([0, 0, 0]);
  expect(till.ledger()).not.toHaveProperty('1300');
});

it('pays an advance and a tax out once, though their answer was lost and they are sent again', async () => {
  await shop.call('hr.saveSettings', { rules: { bands: [{ up_to: null, rate: 0.1 }] } });
  const advance = {
    user_id,
    kind: 'advance',
    amount: 2000,
    paid_from: 'bank',
    request_key: 'one-press',
  } as const;
  // The second call has the same request_key and changes nothing. The tax payment below uses the
  // same text as its key and still goes through once, so a key holds for one sort of payment.
  for (let sent = 0; sent < 2; sent++) await shop.call('workforce.addAdjustment', advance);
  expect(till.ledger()).toEqual({ 1300: 2000, 1010: -2000 });
  const { run } = await post(await draft());
  const part = {
    run_id: run.id,
    kind: 'paye',
    amount: 3000,
    paid_on: '2026-01-20',
    request_key: 'one-press',
  } as const;
  for (let sent = 0; sent < 2; sent++) await shop.call('payroll.remit', part);
  expect(till.ledger()).toMatchObject({ 2410: -7000 });
});

it('takes back a bonus or deduction until a run has settled it', async () => {
  const { id } = await adjust('bonus', 500);
  const mistaken = await adjust('deduction', 120_000);
  const [january, again] = [await draft(), await draft()];
  // Both drafts hold the deduction of 120,000, so its removal makes them out of date. The new run
  // pays 100,000 and the bonus of 500. After that the bonus can't be removed; nor can a loan, even
  // before any instalment, as its money has already gone out.
  await shop.call('workforce.removeAdjustment', mistaken);
  await expect(post(january)).rejects.toMatchObject({ key: 'errors.payroll.draft_out_of_date' });
  await shop.call('payroll.discard', { id: again });
  expect(await pay()).toMatchObject({ net: 100_500 });
  const loan = await adjust('loan', 100, 10);
  for (const settled of [id, loan.id]) {
    await expect(shop.call('workforce.removeAdjustment', { id: settled })).rejects.toMatchObject({
      key: 'errors.workforce.adjustment_stays',
    });
  }
});

it('takes of a deduction what each pay covers, until the rest is paid back or taken back', async () => {
  const { id } = await adjust('deduction', 230_000);
  expect(await pay()).toMatchObject({ deductions: 100_000, net: 0 });
  // January took all of its 100,000 and left 130,000. The instalment slows down the rest, so
  // February keeps 70,000 of its pay and 100,000 stays owed.
  await shop.call('workforce.setInstallment', { id, installment: 30_000 });
  expect(await pay(FEBRUARY)).toMatchObject({ deductions: 30_000, net: 70_000 });
  expect(await outstanding()).toEqual([100_000]);
  await shop.call('workforce.recordRepayment', { id, amount: 60_000, paid_into: 'bank' });
  // A deduction is booked against wages: January cost 0 and February 70,000, and the 60,000 that
  // came back lowers that to 10,000. The removal below then drops the 40,000 still open, not what
  // was already taken.
  expect(till.ledger()).toEqual({ 5300: 10_000, 1010: -10_000 });
  await shop.call('workforce.removeAdjustment', { id });
  expect(await pay(MARCH)).toMatchObject({ deductions: 0, net: 100_000 });
});

/**
 * The worker keeps 80 % of the wages after 10 % tax, 8 % pension and 2 % health. The employer adds
 * 13 %, so the authorities get 18 % for pension and 5 % for health.
 */
const CONTRIBUTIONS = {
  bands: [{ up_to: null, rate: 0.1 }],
  pension: { employee: 0.08, employer: 0.1 },
  health: { employee: 0.02, employer: 0.03 },
  contributions_relieved: false,
};

it('takes back of overpaid wages only what was left after tax and contributions, and owes the authorities less', async () => {
  await shop.call('hr.saveSettings', { rules: CONTRIBUTIONS });
  const { run } = await post(await draft());
  await shop.call('payroll.remit', { run_id: run.id, kind: 'paye', amount: 10_000, paid_on: '2026-01-20' });
  // Of 30,000 too much, 3000 went in tax, 2400 in pension and 600 in health, so the worker got
  // 24,000 and owes no more than that. outstanding counts before these shares and repayable after
  // them: a repayment of 8000 settles 8000 × 30,000 / 24,000 = 10,000.
  const correction = { user_id, kind: 'deduction', amount: 30_000, corrects_run_id: run.id } as const;
  const { id } = await shop.call('workforce.addAdjustment', correction);
  const repay = (amount: number) => shop.call('workforce.recordRepayment', { id, amount, paid_into: 'bank' });
  const owing = async () => {
    const deduction = (await shop.call('workforce.adjustments')).find((entry) => entry.id === id)!;
    return [deduction.outstanding, deduction.repayable];
  };
  expect(await owing()).toEqual([30_000, 24_000]);
  await shop.call('hr.offboard', { user_id, end_date: '2026-01-31', reason: 'resigned' });
  expect(
    (await shop.call('payroll.warnings', { ...MARCH, run_id: await draft(MARCH) })).leavers_owe,
  ).toMatchObject([{ amount: 24_000 }]);
  await shop.call('hr.rehire', { user_id, start_date: '2026-02-01' });
  await expect(repay(24_001)).rejects.toMatchObject({ key: 'errors.payroll.more_than_owed' });
  await repay(8000);
  expect(await owing()).toEqual([20_000, 16_000]);
  await repay(8000);
  // 20,000 before tax is settled by now. Wages fall to 80,000 and the employer's 13 % by 2600.
  // 2410 shows 2000 in the shop's favour, since 10,000 was paid over where 8000 is due. The bank
  // paid 80,000 and 10,000 and got 16,000 back.
  expect(till.ledger()).toEqual({
    5300: 80_000,
    5310: 10_400,
    2410: 2000,
    2420: -14_400,
    2440: -4000,
    1010: -74_000,
  });

  // The tax had been paid over, so the next run owes less. Payroll takes the rest before tax and contributions.
  expect(await pay(FEBRUARY)).toMatchObject({
    deductions: 10_000,
    tax: 9000,
    pension_employee: 7200,
    net: 72_000,
  });
  // February's tax is 9000 less the 2000 paid too much for January; pension and health are 18 %
  // and 5 % of 90,000. January stays in the list, with pension and health lowered by the
  // repayments.
  const due = await shop.call('payroll.remittancesDue');
  expect(due.map(({ kind, outstanding }) => [kind, outstanding])).toEqual([
    ['paye', 7000],
    ['pension', 16_200],
    ['health', 4500],
    ['paye', 0],
    ['pension', 14_400],
    ['health', 4000],
  ]);
  expect(till.ledger()).toMatchObject({ 2410: -7000, 2420: -30_600, 2440: -8500 });
  // What the schedules of the year say is what was paid over and what is still due.
  const total = async (key: string, column: string) =>
    (await shop.call('reports.run', { key, params: { from: JANUARY.from, to: FEBRUARY.to } })).totals?.[
      column
    ];
  expect([await total('paye_schedule', 'tax'), await total('pension_schedule', 'total')]).toEqual([
    17_000, 30_600,
  ]);
});

it('takes back of overpaid wages what was left of them, also when the same payslip had taken back earlier ones', async () => {
  await shop.call('hr.saveSettings', { rules: CONTRIBUTIONS });
  // This second person keeps the totals of the February run above zero. The other payslip is taxed
  // on nothing, and a run whose tax, pension or health total is 0 counts as exempt from it, so
  // without this person the correction below would come out at the full 30,000.
  await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 100_000, start_date: '2025-01-01' });
  const deduct = (amount: number, corrects_run_id: number) =>
    shop.call('workforce.addAdjustment', { user_id, kind: 'deduction', amount, corrects_run_id });
  await deduct(100_000, (await post(await draft())).run.id);
  const { run, lines } = await post(await draft(FEBRUARY));
  expect(lines[0]).toMatchObject({ tax: 0, pension_employee: 0, deductions: 100_000 });
  // This corrects February itself. What counts is by how much 30,000 less would lower the tax and
  // contributions on February's own wages, not the zeros on the payslip, so 6000 of it went to the
  // authorities.
  const { id } = await deduct(30_000, run.id);
  const recorded = (await shop.call('workforce.adjustments')).find((entry) => entry.id === id);
  expect(recorded).toMatchObject({ repayable: 24_000 });
});

it.each(['in cash', 'with the next pay'])(
  'takes back of an overpaid commission what was left of it after the tax on one-off pay: %s',
  async (way) => {
    // The first 1,200,000 of a year is free, exactly twelve salaries of 100,000. The commission of
    // 50,000 therefore lies wholly in the 20 % band and bears 10,000 tax. Sharing the tax out
    // evenly over all the pay would give too little for it.
    const bands = [
      { up_to: 1_200_000, rate: 0 },
      { up_to: null, rate: 0.2 },
    ];
    await shop.call('hr.saveSettings', { rules: { bands } });
    await hire(shop, { user_id, commission_rate: 10 });
    await till.openShifts(['owner']);
    const goods = await till.product({ selling_price: 500_000 });
    const line = till.line(goods, 1, { staff_user_id: user_id });
    const { sale } = await till.sell([line], [till.pay('cash', 500_000)]);
    expect(await pay()).toMatchObject({ commission: 50_000, tax: 10_000, net: 140_000 });
    await till.voidSale(sale.id);
    await shop.call('workforce.recordDifferences', FEBRUARY);
    const [deduction] = await shop.call('workforce.adjustments');
    expect(deduction).toMatchObject({ amount: 50_000, repayable: 40_000 });
    // In cash, 40,000 settles the whole 50,000. With the next pay, 50,000 comes off and its tax
    // comes back as a negative one: 100,000 - 50,000 + 10,000 = 60,000. By both ways nothing is
    // due to the authorities in the end.
    if (way === 'in cash')
      await shop.call('workforce.recordRepayment', { id: deduction!.id, amount: 40_000, paid_into: 'cash' });
    else expect(await pay(FEBRUARY)).toMatchObject({ deductions: 50_000, tax: -10_000, net: 60_000 });
    const due = await shop.call('payroll.remittancesDue');
    expect(due.map(({ outstanding }) => outstanding)).toEqual(due.map(() => 0));
  },
);

it('takes a wrong bonus back as one, without contributions and beside what was paid for the days', async () => {
  await shop.call('hr.saveSettings', { rules: CONTRIBUTIONS });
  await adjust('bonus', 50_000);
  const { run } = await post(await draft());
  const wrong = { user_id, kind: 'deduction', amount: 50_000, corrects_run_id: run.id } as const;
  // is_extra marks the 50,000 as pay beside the wages for days. It therefore lowers the tax but
  // not the base of pension and health, and it isn't set off against the leave for all of January,
  // for which the full 100,000 is asked back.
  await shop.call('workforce.addAdjustment', { ...wrong, is_extra: true });
  const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
  const month = { start_date: JANUARY.from, end_date: JANUARY.to };
  await shop.call('leave.request', { user_id, leave_type_id, ...month });
  const { changed_since_paid } = await shop.call('payroll.warnings', FEBRUARY);
  expect(changed_since_paid).toMatchObject([{ people: [{ amount: -100_000 }] }]);
  // Tax is 10 % of the remaining 50,000, while 8 % and 2 % are taken of 100,000: 50,000 - 5000 -
  // 8000 - 2000 = 35,000. The difference for the leave was shown but not recorded, so it isn't in
  // here.
  expect(await pay(FEBRUARY)).toMatchObject({
    deductions: 50_000,
    tax: 5000,
    pension_employee: 8000,
    health_employee: 2000,
    net: 35_000,
  });
});

it('takes back of wages that came with a later run what was left of them', async () => {
  await shop.call('hr.saveSettings', { rules: CONTRIBUTIONS });
  await post(await draft());
  vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
  // Ten days of January, 10,000, come as a bonus with February. The later deduction corrects
  // January, where this person has no line, so the shares have to be found in the February
  // payslip. 20 % went off there, which leaves 8000.
  const bola = await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 31_000, start_date: '2026-01-22' });
  await shop.call('workforce.recordDifferences', FEBRUARY);
  await post(await draft(FEBRUARY));
  await hire(shop, { user_id: bola, start_date: '2026-02-01' });
  await shop.call('workforce.recordDifferences', MARCH);
  const [deduction] = await shop.call('workforce.adjustments', { user_id: bola });
  expect(deduction).toMatchObject({ kind: 'deduction', amount: 10_000, repayable: 8000 });
});

it('holds contributions back of late hours, but not of their overtime', async () => {
  await shop.call('hr.saveSettings', { rules: CONTRIBUTIONS });
  await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000, start_date: '2025-01-01' });
  const clock = (day: string, hours: number) =>
    addRow(shop.db, 'time_clock', {
      user_id,
      clock_in: `${day}T06:00:00.000Z`,
      clock_out: new Date(Date.parse(`${day}T06:00:00Z`) + hours * 3_600_000).toISOString(),
    });
  clock('2026-01-05', 8);
  expect(await pay()).toMatchObject({ gross: 8000, pension_employee: 640, net: 6400 });
  // Ten hours at the plain rate are 10,000, and the supplement for two of them is 1000. February
  // has no hours of its own, so its figures come from this bonus alone: tax on 11,000, pension and
  // health on 10,000.
  clock('2026-01-06', 10);
  await shop.call('workforce.recordDifferences', FEBRUARY);
  // 10 hours, of which 2 are paid half as much again.
  expect(await pay(FEBRUARY)).toMatchObject({
    bonus: 11_000,
    tax: 1100,
    pension_employee: 800,
    pension_employer: 1000,
    health_employee: 200,
    net: 8900,
  });
});

it('says what a leaver still owes after the last pay, of which the shop can take more', async () => {
  const { id } = await adjust('loan', 60_000, 10_000);
  await shop.call('hr.offboard', { user_id, end_date: '2026-01-31', reason: 'resigned' });
  const owing = async (run_id: number) =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id })).leavers_owe;
  const owes = { full_name: 'Amina Bello', amount: 50_000 };
  // The last pay takes one instalment, so 50,000 stays owed, and covers_more says that the pay
  // could bear more. With a deduction of 90,000 the instalment uses up the last 10,000. An
  // instalment of all 60,000 ends the warning.
  expect(await owing(await draft())).toEqual([{ ...owes, covers_more: true }]);
  const { id: deduction } = await adjust('deduction', 90_000);
  expect(await owing(await draft())).toEqual([{ ...owes, covers_more: false }]);
  await shop.call('workforce.removeAdjustment', { id: deduction });
  await shop.call('workforce.setInstallment', { id, installment: 60_000 });
  const last = await draft();
  expect(await owing(last)).toEqual([]);
  expect((await post(last)).lines).toMatchObject([{ advances: 60_000, net: 40_000 }]);
});

it('names the one-off deduction that a last pay does not cover', async () => {
  const uniform = { name: 'Uniform', kind: 'deduction', regular: false } as const;
  const { id: component_id } = await shop.call('payroll.saveComponent', uniform);
  const given = { user_id, component_id, value: 130_000 };
  const { id } = await shop.call('payroll.setEmployeeComponent', given);
  // Makes a new draft for each question. For somebody who stays, the uncovered 30,000 waits for
  // the next pay and isn't named. Once the last day is entered, no next pay will cover it. Lowered
  // to 90,000, it fits into the 100,000.
  const named = async () =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id: await draft() })).leavers_deductions;
  expect(await named()).toEqual([]);
  await shop.call('hr.offboard', { user_id, end_date: '2026-01-31', reason: 'resigned' });
  expect(await named()).toEqual([{ full_name: 'Amina Bello', name: 'Uniform' }]);
  await shop.call('payroll.setEmployeeComponent', { ...given, id, value: 90_000 });
  expect(await named()).toEqual([]);
});

it('says what a leaver owes also before the last pay, which may cover little', async () => {
  await adjust('loan', 60_000, 10_000);
  await adjust('deduction', 95_000);
  await shop.call('hr.offboard', { user_id, end_date: '2026-02-02', reason: 'resigned' });
  // The deduction takes 95,000 of a full January salary. The other 5000 goes to the loan, less
  // than its instalment, and 55,000 stays owed. February has two more days of employment, but the
  // warning doesn't wait for them.
  expect(await shop.call('payroll.warnings', { ...JANUARY, run_id: await draft() })).toMatchObject({
    leavers_owe: [{ full_name: 'Amina Bello', amount: 55_000, covers_more: false }],
  });
});

it('takes off a last pay also what was recorded after its period, since no later run could', async () => {
  await shop.call('hr.offboard', { user_id, end_date: '2026-01-31', reason: 'resigned' });
  vi.setSystemTime(new Date('2026-02-02T12:00:00Z'));
  const run_id = await draft();
  vi.setSystemTime(new Date('2026-02-02T12:05:00Z'));
  // Recorded after the period and after the draft. For somebody who stays this would wait for
  // February; for a leaver it belongs to January, so it counts as missing from the draft, and a
  // new draft takes it off.
  await adjust('deduction', 5000);
  expect(await shop.call('payroll.warnings', { ...JANUARY, run_id })).toMatchObject({
    recorded_since: [{ full_name: 'Amina Bello', kind: 'deduction' }],
    recorded_later: [],
  });
  expect(await pay()).toMatchObject({ deductions: 5000, net: 95_000 });
});

it('says whose bonus was recorded after the period and waits for the next run', async () => {
  vi.setSystemTime(new Date('2026-02-02T12:00:00Z'));
  await adjust('bonus', 500);
  // January names whoever has something waiting, since the bonus dates from 2 February. Seen from
  // February the same bonus isn't late, and once that run has paid it, January has nothing to name
  // either.
  const waiting = async (period: object) =>
    (await shop.call('payroll.warnings', { ...JANUARY, ...period })).recorded_later;
  expect(await waiting({})).toEqual(['Amina Bello']);
  expect(await pay()).toMatchObject({ bonus: 0 });
  const february = { from: '2026-02-01', to: '2026-02-28' };
  expect(await waiting(february)).toEqual([]);
  expect(await pay(february)).toMatchObject({ bonus: 500 });
  expect(await waiting({})).toEqual([]);
});

it('settles with the pay of a month that is over what is recorded on its payday', async () => {
  await post(await draft());
  const bola = await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 31_000, start_date: '2026-01-22' });
  vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
  // settled_by lets what is recorded on 2 March go into the pay of February. That holds for the
  // bonus, 500 beside the 10,000 owed for ten days of January, and for the advance. No instalment
  // of the loan is taken yet, or advances would be 2300. The entry itself keeps the real day.
  const now = { user_id: bola, paid_from: 'bank', settled_by: FEBRUARY.to } as const;
  await shop.call('workforce.addAdjustment', { ...now, kind: 'bonus', amount: 500 });
  await shop.call('workforce.addAdjustment', { ...now, kind: 'advance', amount: 2000 });
  await shop.call('workforce.addAdjustment', { ...now, kind: 'loan', amount: 900, installment: 300 });
  await shop.call('workforce.recordDifferences', FEBRUARY);
  const { lines } = await post(await draft(FEBRUARY));
  const line = lines.find((one) => one.user_id === bola);
  expect(line).toMatchObject({ salary: 31_000, bonus: 10_500, advances: 2000 });
  const advance = (await shop.call('workforce.adjustments')).find(({ kind }) => kind === 'advance');
  expect(advance).toMatchObject({ outstanding: 0, entry_date: '2026-03-02' });
});

it('pays who only had their sign-in switched off what the shop still owes them, as a bonus', async () => {
  await adjust('advance', 8000);
  await shop.call('users.setActive', { user_id, active: false });
  const offered = await shop.call('workforce.workers', { leavers: true });
  expect(offered.map((worker) => worker.user_id)).toContain(user_id);
  vi.setSystemTime(new Date('2026-02-02T12:00:00Z'));
  const { run } = await post(await draft());
  // The reason names the January run, which left this person out, so the ten days aren't asked for
  // again. February pays the bonus without any salary and takes the earlier advance off it: 30,000
  // - 8000 = 22,000.
  const days = { user_id, kind: 'bonus', amount: 30_000, reason: `${run.run_no}: ten days` } as const;
  await shop.call('workforce.addAdjustment', days);
  vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
  const run_id = await draft(FEBRUARY);
  const { left_out, changed_since_paid } = await shop.call('payroll.warnings', { ...FEBRUARY, run_id });
  expect(left_out).toContainEqual(
    expect.objectContaining({ full_name: 'Amina Bello', reason: 'no_sign_in' }),
  );
  expect(changed_since_paid).toEqual([]);
  expect((await post(run_id)).lines).toMatchObject([
    { salary: 0, bonus: 30_000, advances: 8000, net: 22_000 },
  ]);
  expect((await shop.call('payroll.warnings', MARCH)).changed_since_paid).toEqual([]);
});

it('asks whether a bonus was for the last days of somebody whose sign-in was off, or a farewell', async () => {
  await pay(JANUARY);
  vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
  await shop.call('users.setActive', { user_id, active: false });
  const settled_by = FEBRUARY.to;
  // Paid with the February run while the sign-in is off. Once the last day is entered, half of
  // February, 50,000, turns out to be owed. The records don't say whether the bonus was meant for
  // those days, so it isn't set off. left_out false below leaves the question open, and the
  // person's id records the 50,000.
  await shop.call('workforce.addAdjustment', { user_id, kind: 'bonus', amount: 60_000, settled_by });
  const { run_no } = (await post(await draft(FEBRUARY))).run;
  await shop.call('hr.offboard', { user_id, end_date: '2026-02-14', reason: 'resigned' });
  const asked = async () => (await shop.call('payroll.warnings', MARCH)).changed_since_paid;
  const people = [{ full_name: 'Amina Bello', amount: 50_000, left_out: user_id }];
  expect(await asked()).toEqual([{ run_no, people }]);
  await shop.call('workforce.recordDifferences', { ...MARCH, left_out: false });
  expect(await asked()).toEqual([{ run_no, people }]);
  await shop.call('workforce.recordDifferences', { ...MARCH, left_out: user_id });
  expect(await asked()).toEqual([]);
});

it('says what a draft lacks that was recorded in its period since', async () => {
  await adjust('bonus', 500);
  vi.setSystemTime(new Date('2026-01-31T12:00:00Z'));
  const lacks = async (run_id: number) =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id })).recorded_since;
  const first = await draft();
  expect(await lacks(first)).toEqual([]);
  vi.setSystemTime(new Date('2026-01-31T13:00:00Z'));
  // An hour after the first draft, so that draft lacks it. The bonus had been there before and
  // isn't named.
  await adjust('advance', 300);
  expect(await lacks(first)).toEqual([{ full_name: 'Amina Bello', kind: 'advance' }]);
  expect(await lacks(await draft())).toEqual([]);
});

describe('paid leave', () => {
  let leave_id: number;
  // Runs after the outer beforeEach. In January the leave covers Thursday the 29th and Friday the
  // 30th, so two working days fall into the period, and the clock moves past them.
  beforeEach(async () => {
    const annual = (await shop.call('leave.types')).find(({ code }) => code === 'annual')!;
    const days = { start_date: '2026-01-29', end_date: '2026-02-03' };
    leave_id = (await shop.call('leave.request', { user_id, leave_type_id: annual.id, ...days })).id;
    vi.setSystemTime(new Date('2026-01-31T12:00:00Z'));
  });
  const warnings = async (run_id?: number) => shop.call('payroll.warnings', { ...JANUARY, run_id });

  it('is named for whoever has neither a salary nor hours, since their pay has no such days', async () => {
    expect((await warnings()).paid_leave).toEqual([]);
    await hire(shop, { user_id, pay_model: 'piece_rate' });
    expect((await warnings()).paid_leave).toEqual([{ full_name: 'Amina Bello', days: 2 }]);
  });

  it('is paid by the hour with contributions, less what somebody worked on those days', async () => {
    await shop.call('hr.saveSettings', { rules: { pension: { employee: 0.08, employer: 0.1 } } });
    await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000 });
    // Two days at eight hours, the length that counts where a person has none of their own, make
    // 16 hours.
    const full_days = await draft();
    expect((await shop.call('payroll.run', { id: full_days })).lines).toMatchObject([{ salary: 16_000 }]);
    await hire(shop, { user_id, day_hours: 6 });
    expect((await warnings(full_days)).new_pay).toMatchObject([{ full_name: 'Amina Bello' }]);
    // A normal day, one on which she was called in for four hours, and the rest of that one.
    for (const [from, to] of [
      ['05T09:00', '05T15:00'],
      ['30T09:00', '30T13:00'],
    ]) {
      const times = { clock_in: `2026-01-${from}:00Z`, clock_out: `2026-01-${to}:00Z` };
      await shop.call('staff.correct', { user_id, ...times, note: '' });
    }
    await adjust('bonus', 500);
    // 6 + 4 hours were worked. Leave gives six hours for the 29th and, as four were worked on the
    // 30th, two for that day. That makes 18 hours, and pension is 8 % of 18,000. When the leave is
    // cancelled, its eight hours are asked back.
    const run_id = await draft();
    expect(await warnings(run_id)).toMatchObject({ paid_leave: [], leave_and_bonus: ['Amina Bello'] });
    expect((await post(run_id)).lines).toMatchObject([{ salary: 18_000, pension_employee: 1440 }]);
    const { html } = await shop.call('payroll.slip', { run_id, user_id });
    expect(html).toMatch(/Basic salary · 10 h × \$10\.00.*\$100\.00.*Paid leave · 8 h × \$10\.00.*\$80\.00/s);

    // She had been ill in none of them after all.
    await shop.call('leave.cancel', { id: leave_id });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toMatchObject([
      { people: [{ full_name: 'Amina Bello', amount: -8000 }] },
    ]);
  });
});

it('names whom it pays nothing, and gives them no payslip', async () => {
  await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000 });
  await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 1000, start_date: '2020-01-01' });
  // Made while the hourly worker has no hours. Adding some clears the reason at once, although
  // this draft doesn't hold them, and removing them again lets the same draft be posted. A person
  // who gets nothing isn't counted in the run and gets no notification.
  const run_id = await draft();
  const paidNothing = async () =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id })).left_out
      .filter(({ reason }) => reason === 'no_work')
      .map(({ full_name }) => full_name);
  expect(await paidNothing()).toEqual(['Amina Bello']);
  // Once her hours are entered, the draft only has to be prepared again.
  const times = { clock_in: '2026-01-05T09:00:00Z', clock_out: '2026-01-05T17:00:00Z' };
  await shop.call('staff.correct', { user_id, ...times, note: '' });
  expect(await paidNothing()).toEqual([]);
  const [entry] = await shop.call('staff.entries', JANUARY);
  await shop.call('staff.removeHours', { id: entry!.id });
  await post(run_id);
  expect(await shop.call('payroll.runs')).toMatchObject([{ people: 1 }]);
  expect((await shop.call('payroll.slip', { run_id })).html).not.toContain('Amina');
  expect(till.value(`SELECT COUNT(*) FROM notifications WHERE kind = 'hr.personal'`)).toBe(1);
});

it('says whose pay has changed, whichever of the two it pays', async () => {
  const named = async () =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id: await draft() })).new_pay;
  const before = await draft();
  expect(await named()).toEqual([]);
  vi.setSystemTime(momentOf('2026-02-01T12:00'));
  // Entered on 1 February with January still unpaid. A new draft would pay the raise and the old
  // one wouldn't; both name the person, because nobody has said from which day it counts. February
  // begins on the day of the raise and needs no question.
  await hire(shop, { user_id, monthly_salary: 120_000 });
  expect(await named()).toMatchObject([{ full_name: 'Amina Bello' }]);
  const { new_pay } = await shop.call('payroll.warnings', { ...JANUARY, run_id: before });
  expect(new_pay).toMatchObject([{ full_name: 'Amina Bello' }]);
  expect(
    (await shop.call('payroll.warnings', { ...FEBRUARY, run_id: await draft(FEBRUARY) })).new_pay,
  ).toEqual([]);
});

describe('a new pay', () => {
  beforeEach(() => vi.setSystemTime(new Date('2026-02-03T12:00:00Z')));

  it('counts from another day when the one that was said was wrong', async () => {
    await hire(shop, { user_id, monthly_salary: 131_000 });
    // Saves the day before creating the run, because the salary is worked out at creation, and
    // checks that the warnings repeat the day.
    const sayAndPrepare = async (day: string) => {
      await shop.call('payroll.setNewPayStart', { from: JANUARY.from, people: [{ user_id, day }] });
      const { run, lines } = await shop.call('payroll.create', JANUARY);
      const { new_pay_from } = await shop.call('payroll.warnings', { ...JANUARY, run_id: run.id });
      expect(new_pay_from).toEqual([{ user_id, full_name: 'Amina Bello', day }]);
      return lines[0]!.salary;
    };
    // From 1 January the new salary holds for the whole month. From the 17th, 16 days count by
    // 100,000 and 15 by 131,000, each over 31, which makes 115,000. The second answer replaces the
    // first; the raise to 140,000 is a change of its own and leaves that answer in force.
    expect(await sayAndPrepare('2026-01-01')).toBe(131_000);
    expect(await sayAndPrepare('2026-01-17')).toBe(115_000);
    // A later raise has a day of its own.
    await hire(shop, { user_id, monthly_salary: 140_000 });
    expect(await sayAndPrepare('2026-02-01')).toBe(115_000);
  });

  // The first draft shows who has a new pay, the answer is saved for those people, and the second
  // draft uses it and must have no question left. The first line is returned, and the people added
  // in the tests below have names that come before the other worker's.
  const startOn = async (day: string) => {
    const run_id = await draft();
    const { new_pay } = await shop.call('payroll.warnings', { ...JANUARY, run_id });
    const people = new_pay.map((person) => ({ user_id: person.user_id, day }));
    await shop.call('payroll.setNewPayStart', { from: JANUARY.from, people });
    const again = await draft();
    expect((await shop.call('payroll.warnings', { ...JANUARY, run_id: again })).new_pay).toEqual([]);
    return (await post(again)).lines[0];
  };

  it.each([
    ['2026-01-01', 131_000],
    ['2026-01-17', 115_000],
    ['2026-02-01', 100_000],
  ])('counts from the day that somebody says: %s', async (day, salary) => {
    // All days at the new rate give 131,000, 16 old and 15 new ones 115,000, and all old ones
    // 100,000. Whatever was said, the paid run shows no difference later, and February has the
    // full new salary.
    await hire(shop, { user_id, monthly_salary: 131_000 });
    expect(await startOn(day)).toMatchObject({ salary });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
    expect(await pay(FEBRUARY)).toMatchObject({ salary: 131_000 });
  });

  it('pays the hours of each day at the rate of then', async () => {
    const abe = await hire(shop, { full_name: 'Abe', pay_model: 'hourly', hourly_rate: 1200 });
    for (const day of ['2026-01-05', '2026-01-17', '2026-01-19']) {
      const times = { clock_in: `${day}T09:00:00Z`, clock_out: `${day}T13:00:00Z` };
      await shop.call('staff.correct', { user_id: abe, ...times, note: '' });
    }
    // A day of leave after the change is worth eight hours at 1301. Of the worked hours, four lie
    // before the 17th and eight from then on. With two rates in one row, the payslip shows the
    // hours without a rate.
    const sick = (await shop.call('leave.types')).find(({ code }) => code === 'sick')!;
    const day_off = { start_date: '2026-01-20', end_date: '2026-01-20' };
    await shop.call('leave.request', { user_id: abe, leave_type_id: sick.id, ...day_off });
    await hire(shop, { user_id: abe, hourly_rate: 1301 });
    const { run_id, salary } = (await startOn('2026-01-17'))!;
    expect(salary).toBe(4 * 1200 + (8 + 8) * 1301);
    expect((await shop.call('payroll.slip', { run_id, user_id: abe })).html).toMatch(/Basic salary · 12 h</);
  });

  it('pays each day of leave by the hours of then', async () => {
    const abe = await hire(shop, { full_name: 'Abe', pay_model: 'hourly', hourly_rate: 1000, day_hours: 4 });
    const sick = (await shop.call('leave.types')).find(({ code }) => code === 'sick')!;
    // Working days are the 15th, 16th, 19th and 20th. The first two count four hours each, the
    // others eight, as day_hours null goes back to the usual length. The rate is the same on all
    // of them, so the payslip can show 24 hours in one row.
    const days = { start_date: '2026-01-15', end_date: '2026-01-20' };
    await shop.call('leave.request', { user_id: abe, leave_type_id: sick.id, ...days });
    await hire(shop, { user_id: abe, day_hours: null });
    const { run_id, salary } = (await startOn('2026-01-17'))!;
    expect(salary).toBe((4 + 4 + 8 + 8) * 1000);
    expect((await shop.call('payroll.slip', { run_id, user_id: abe })).html).toContain('24 h × $10.00');
    await hire(shop, { user_id: abe, day_hours: 2 });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
  });

  it('pays somebody who began within the period only by the days since', async () => {
    const abe = await hire(shop, { full_name: 'Abe', monthly_salary: 310_000, start_date: '2026-01-17' });
    // 341,000 / 31 is 11,000 a day, for the 15 days from the 17th on. The days before it aren't
    // filled up by the old salary, since the person wasn't employed yet.
    await hire(shop, { user_id: abe, monthly_salary: 341_000 });
    expect(await startOn('2026-01-17')).toMatchObject({ salary: 15 * 11_000 });
  });

  it('pays the hours until somebody gets a salary, and that by days from then on', async () => {
    const abe = await hire(shop, { full_name: 'Abe', pay_model: 'hourly', hourly_rate: 1200 });
    // The 5th and the 16th are paid by the hour, 16 × 1200. The eight hours on the 19th are
    // covered by the salary, 15 days at 10,000, and must not be paid on top of it.
    for (const day of ['2026-01-05', '2026-01-16', '2026-01-19']) {
      const times = { clock_in: `${day}T09:00:00Z`, clock_out: `${day}T17:00:00Z` };
      await shop.call('staff.correct', { user_id: abe, ...times, note: '' });
    }
    await hire(shop, { user_id: abe, pay_model: 'salary', monthly_salary: 310_000 });
    expect(await startOn('2026-01-17')).toMatchObject({ salary: 16 * 1200 + 150_000, overtime: 0 });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
  });

  it('is owed for hours that were forgotten by the pay of their day', async () => {
    const abe = await hire(shop, { full_name: 'Abe', pay_model: 'hourly', hourly_rate: 1200 });
    const work = (day: string) => {
      const times = { clock_in: `${day}T09:00:00Z`, clock_out: `${day}T17:00:00Z` };
      return shop.call('staff.correct', { user_id: abe, ...times, note: '' });
    };
    for (const day of ['2026-01-06', '2026-01-19']) await work(day);
    await hire(shop, { user_id: abe, pay_model: 'salary', monthly_salary: 310_000 });
    await startOn('2026-01-17');
    const owed = async () =>
      (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid.flatMap(({ people }) => people);
    // The 20th belongs to the time of the salary, so forgotten hours add nothing. The 5th lies
    // before it, and its eight hours are owed at 1200 although the person has a salary now.
    await work('2026-01-20');
    expect(await owed()).toEqual([]);
    await work('2026-01-05');
    expect(await owed()).toEqual([{ full_name: 'Abe', amount: 8 * 1200 }]);
  });

  // Each case has ten hours on one day and another day off. By the hour, two extra hours add half
  // the rate, 2 × 600, and a day off costs nothing. By salary, 352,000 / 22 is 16,000 a day or
  // 2000 an hour, so overtime is 2 × 1.5 × 2000 and the day off 16,000.
  it.each([
    ['before it', '2026-01-05', '2026-01-06', 1200, 0],
    ['after it', '2026-01-19', '2026-01-20', 3 * 2000, 16_000],
  ])(
    'pays overtime and takes off unpaid leave by the pay of their own day: %s',
    async (_, long, off, overtime, unpaid_leave) => {
      const abe = await hire(shop, { full_name: 'Abe', pay_model: 'hourly', hourly_rate: 1200 });
      const times = { clock_in: `${long}T09:00:00Z`, clock_out: `${long}T19:00:00Z` };
      await shop.call('staff.correct', { user_id: abe, ...times, note: '' });
      const leave_type_id = (await shop.call('leave.types')).find(({ code }) => code === 'unpaid')!.id;
      await shop.call('leave.request', { user_id: abe, leave_type_id, start_date: off, end_date: off });
      await hire(shop, { user_id: abe, pay_model: 'salary', monthly_salary: 352_000 });
      expect(await startOn('2026-01-17')).toMatchObject({ overtime, unpaid_leave });
      expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
    },
  );
});

it('taxes people on what they earned, also when a draft had shown that it pays too much', async () => {
  await shop.call('hr.saveSettings', { rules: { bands: [{ up_to: null, rate: 0.1 }] } });
  await hire(shop, { user_id, monthly_salary: 120_000 });
  // This draft just lends its number. The deduction names it and so counts as wages paid too much,
  // which lowers the taxed pay to 110,000. The gross on the payslip stays at 120,000, and net is
  // 120,000 - 11,000 - 10,000.
  const { run } = await shop.call('payroll.create', JANUARY);
  const fromTheMiddle = { user_id, kind: 'deduction', amount: 10_000, reason: run.run_no } as const;
  await shop.call('workforce.addAdjustment', fromTheMiddle);
  expect(await pay()).toMatchObject({ gross: 120_000, tax: 11_000, deductions: 10_000, net: 99_000 });
});

it('says whose salary it pays only from their start date on, until that is corrected', async () => {
  const bola = await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 310_000, start_date: '2026-01-30' });
  const warnings = async (run_id: number) => shop.call('payroll.warnings', { ...JANUARY, run_id });
  const run_id = await draft();
  expect(await warnings(run_id)).toMatchObject({
    started_within: [{ full_name: 'Bola Ojo', day: '2026-01-30' }],
    changed: [],
  });
  // The old draft pays two days, so it is named as changed once the start date is corrected. A new
  // one pays the whole month and has no start within the period to point out.
  await hire(shop, { user_id: bola, start_date: '2020-01-01' });
  expect((await warnings(run_id)).changed).toEqual(['Bola Ojo']);
  expect((await warnings(await draft())).started_within).toEqual([]);
});

it('says who gets no salary because their start date lies after the period, until that is corrected', async () => {
  const entered = { monthly_salary: 310_000, start_date: '2026-02-02' };
  const bola = await hire(shop, { full_name: 'Bola Ojo', ...entered });
  await hire(shop, { full_name: 'Chidi Eze', pay_model: 'hourly', ...entered });
  // Both people start after January, but just the one with a salary is named; hourly pay goes by
  // hours, and there are none. The filter drops people without a pay record, who are listed for
  // another reason.
  const leftOut = async (run_id?: number) =>
    (await shop.call('payroll.warnings', { ...JANUARY, run_id })).left_out.filter(
      ({ reason }) => reason !== 'no_record',
    );
  const named = [{ full_name: 'Bola Ojo', reason: 'starts_later', day: '2026-02-02' }];
  const run_id = await draft();
  expect([await leftOut(), await leftOut(run_id)]).toEqual([named, named]);
  await hire(shop, { user_id: bola, start_date: '2020-01-01' });
  expect([await leftOut(), await leftOut(run_id)]).toEqual([[], []]);
  expect((await shop.call('payroll.warnings', { ...JANUARY, run_id })).changed).toEqual(['Bola Ojo']);
});

it('says which days lie between two payrolls, when somebody earned something on them', async () => {
  await hire(shop, { user_id, pay_model: 'piece_rate' });
  await pay({ from: '2026-01-01', to: '2026-01-28' });
  // The first run ends on the 28th. The three days after it are reported once a task was finished
  // in them, and a period that begins on the 29th leaves no gap.
  const skipped = async (from: string) =>
    (await shop.call('payroll.warnings', { from, to: '2026-02-28' })).skipped_days;
  expect(await skipped('2026-02-01')).toBeNull();
  finishTask(1000, '2026-01-30T10:00:00.000Z');
  expect(await skipped('2026-02-01')).toEqual({ from: '2026-01-29', to: '2026-01-31' });
  expect(await skipped('2026-01-29')).toBeNull();
});

// The last column is what February pays for the task of 31 January, finished after January's
// draft. It goes by the way of pay that January used: 1000 by the piece, and 0 where a salary had
// covered it.
it.each([
  ['by the piece', 'piece_rate', 'salary', 1000],
  ['a salary', 'salary', 'piece_rate', 0],
] as const)('pays work that came after its payroll as it was paid then: %s', async (_, then, now, earned) => {
  await hire(shop, { user_id, pay_model: then });
  const id = await draft();
  finishTask(1000, '2026-01-31T10:00:00.000Z');
  vi.setSystemTime(new Date('2026-01-31T12:00:00Z'));
  await post(id);
  await hire(shop, { user_id, pay_model: now });
  finishTask(300, '2026-02-01T13:00:00.000Z');
  // Work in February goes by the present pay. The last check shows that tasks worth nothing are
  // tied to a run as well, so a later change of pay can't bring them up again.
  const sewn = now === 'piece_rate' ? 300 : 0;
  expect(await pay(FEBRUARY)).toMatchObject({ piece_earnings: earned + sewn });
  expect(till.value('SELECT COUNT(*) FROM worker_tasks WHERE payroll_run_id IS NULL')).toBe(0);
});

describe('a draft whose period has changed since', () => {
  const clock = (clock_in: string, clock_out: string | null, worker = user_id) =>
    addRow(shop.db, 'time_clock', { user_id: worker, clock_in, clock_out });
  const warnings = (run_id?: number) => shop.call('payroll.warnings', { ...JANUARY, run_id });

  // Each row has a change made after the draft and the people whose pay it alters. With an empty
  // list the draft still pays January rightly: three hours on a Sunday add nothing to a salary,
  // the raise is for the next month, and the bonus waits for the next run.
  it.each<[string, () => unknown, string[]]>([
    ['hours', () => shop.db.exec(`UPDATE time_clock SET clock_out = '2026-01-10T20:00:00Z'`), ['Bola Ojo']],
    [
      'unpaid leave',
      () =>
        shop.call('leave.request', {
          user_id,
          leave_type_id: Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`)),
          start_date: '2026-01-12',
          end_date: '2026-01-23',
        }),
      ['Amina Bello'],
    ],
    [
      'a last day',
      () => shop.call('hr.offboard', { user_id, end_date: '2026-01-15', reason: 'resigned' }),
      ['Amina Bello'],
    ],
    [
      'somebody new',
      () => hire(shop, { full_name: 'Dan', monthly_salary: 50_000, start_date: '2026-01-30' }),
      ['Dan'],
    ],
    [
      'a trial day before the first one',
      async () => {
        const pay = { pay_model: 'hourly', hourly_rate: 1200 } as const;
        const dan = await hire(shop, { full_name: 'Dan', start_date: '2026-02-02', ...pay });
        clock('2026-01-30T10:00:00Z', '2026-01-30T14:00:00Z', dan);
      },
      ['Dan'],
    ],
    ['a short day of a salaried person', () => clock('2026-01-11T09:00:00Z', '2026-01-11T12:00:00Z'), []],
    ['next month’s salary', () => hire(shop, { user_id, monthly_salary: 200_000 }), []],
    ['a bonus for the next run', () => adjust('bonus', 500), []],
  ])('by %s is refused once the period is over, if it pays somebody wrongly', async (_, change, changed) => {
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      pay_model: 'hourly',
      hourly_rate: 1200,
      start_date: '2025-01-01',
    });
    clock('2026-01-10T10:00:00Z', null, bola);
    // Two equal drafts. The late one is tried after the period and refused if the change matters;
    // the clock then goes back to 31 January, where the early one can still be posted. With a
    // harmless change, the early one is posted on 1 February itself.
    const [early, late] = [await draft(), await draft()];
    await change();
    expect((await warnings(late)).changed).toEqual(changed);

    vi.setSystemTime(new Date('2026-02-01T12:00:00Z'));
    if (changed.length > 0) {
      await expect(post(late)).rejects.toMatchObject({
        key: 'errors.payroll.pay_changed',
        params: { names: changed[0] },
      });
      vi.setSystemTime(new Date('2026-01-31T12:00:00Z'));
    }
    expect((await post(early)).run.status).toBe('posted');
  });

  it('is named with the next run, when it has been paid already', async () => {
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      pay_model: 'hourly',
      hourly_rate: 1200,
      start_date: '2025-01-01',
    });
    const { run } = await post(await draft());
    const sincePaid = async () => (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    await adjust('bonus', 500);
    expect(await sincePaid()).toEqual([]);
    // From a till that had been offline.
    clock('2026-01-10T10:00:00Z', '2026-01-10T14:00:00Z', bola);
    const differs = (amount: number) => [{ run_no: run.run_no, people: [{ full_name: 'Bola Ojo', amount }] }];
    expect(await sincePaid()).toEqual(differs(4800));
    // Turns the number into small letters with a space, which is still recognised as naming the
    // run, so the 4 × 1200 = 4800 counts as recorded.
    const reason = `Hours of ${run.run_no.toLowerCase().replace('-', ' ')}`;
    await shop.call('workforce.addAdjustment', { user_id: bola, kind: 'bonus', amount: 4800, reason });
    expect(await sincePaid()).toEqual([]);
    // Neither a raise nor a shorter working day makes January worth more.
    await hire(shop, { user_id: bola, hourly_rate: 2000 });
    await shop.call('hr.saveSettings', { day_start: '08:00', day_end: '10:00' });
    expect(await sincePaid()).toEqual([]);
    // Another hour is worth 1200, the rate of then, not 2000. After all hours are deleted, the
    // recorded 4800 is asked back; the 1200 was never recorded and just drops out.
    clock('2026-01-11T10:00:00Z', '2026-01-11T11:00:00Z', bola);
    expect(await sincePaid()).toEqual(differs(1200));
    shop.db.exec('DELETE FROM time_clock');
    expect(await sincePaid()).toEqual(differs(-4800));
  });

  it('is asked for once when part of it was recorded by hand, in the shop’s own words', async () => {
    const pay = { pay_model: 'hourly', hourly_rate: 1200, start_date: '2025-01-01' } as const;
    const bola = await hire(shop, { full_name: 'Bola Ojo', ...pay });
    const { id: corrects_run_id } = (await post(await draft())).run;
    clock('2026-01-10T10:00:00Z', '2026-01-10T14:00:00Z', bola);
    // corrects_run_id ties this to the run, so the reason can be free text. It covers 1800 of
    // 4800, and recordDifferences adds the other 3000.
    const own = { user_id: bola, amount: 1800, reason: 'Saturday' } as const;
    await shop.call('workforce.addAdjustment', { ...own, kind: 'bonus', corrects_run_id });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toMatchObject([
      { people: [{ full_name: 'Bola Ojo', amount: 3000 }] },
    ]);
    await shop.call('workforce.recordDifferences', FEBRUARY);
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
    // Both bonuses are undue now, and one deduction of 4800 takes them back. In the preview for
    // February the two sides cancel out.
    shop.db.exec('DELETE FROM time_clock');
    await shop.call('workforce.recordDifferences', FEBRUARY);
    expect(await shop.call('payroll.preview', FEBRUARY)).toContainEqual(
      expect.objectContaining({ user_id: bola, bonus: 4800, deductions: 4800, net: 0 }),
    );
  });

  it('does not take back a bonus for a forgotten day that names the run', async () => {
    const pay = { pay_model: 'hourly', hourly_rate: 1200, start_date: '2025-01-01' } as const;
    const bola = await hire(shop, { full_name: 'Bola Ojo', ...pay });
    const { run_no } = (await post(await draft())).run;
    const owed = async () => {
      const [changed] = (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
      return changed?.people[0]?.amount ?? 0;
    };
    const record = (kind: 'bonus' | 'deduction', amount: number) =>
      shop.call('workforce.addAdjustment', {
        user_id: bola,
        kind,
        amount,
        reason: `${run_no}: forgotten day`,
      });
    // No hours are on record for this day, so the bonus exceeds what the records show as owed. It
    // isn't asked back. An hour on another day is owed besides, and when the four forgotten hours
    // arrive, worth just these 4800, that amount stays at 1200.
    await record('bonus', 4800);
    expect(await owed()).toBe(0);
    clock('2026-01-11T10:00:00Z', '2026-01-11T11:00:00Z', bola);
    expect(await owed()).toBe(1200);
    // The hours of the forgotten day arrive after all.
    clock('2026-01-10T10:00:00Z', '2026-01-10T14:00:00Z', bola);
    expect(await owed()).toBe(1200);
    // 5000 is recorded where 1200 was owed. Once the hours are gone, 1200 is asked back: what a
    // bonus gave beyond the difference of its time stays with the person.
    await record('bonus', 5000);
    shop.db.exec('DELETE FROM time_clock');
    expect(await owed()).toBe(-1200);
    await record('deduction', 1200);
    expect(await owed()).toBe(0);
  });

  it('is not named for nights that a run paid by the calendar day, which no longer decides', async () => {
    const pay = { pay_model: 'hourly', hourly_rate: 1200, start_date: '2025-01-01' } as const;
    const bola = await hire(shop, { full_name: 'Bola Ojo', ...pay });
    // Taken as whole nights, the first two entries make 5 + 2.5 hours and the third has 6, so none
    // passes eight. By the calendar, the 11th has 2.5 + 6 = 8.5 hours.
    clock(momentOf('2026-01-10T19:00'), momentOf('2026-01-11T00:00'), bola);
    clock(momentOf('2026-01-11T00:30'), momentOf('2026-01-11T03:00'), bola);
    clock(momentOf('2026-01-11T18:00'), momentOf('2026-01-12T00:00'), bola);
    await post(await draft());
    const sincePaid = async () => (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    expect(await sincePaid()).toEqual([]);
    // Half an hour more than eight was clocked in on the 11th.
    const overtime = JSON.stringify({ hours: 0.25, days: 0.09375 });
    // Makes the run look as if it had counted by the calendar day: the mark for whole nights goes,
    // and overtime is stored. 0.25 is half an hour at half the rate, and 0.09375 is the same half
    // hour at 1.5 as a part of an eight-hour day. The recalculation must then follow that way of
    // counting.
    shop.db
      .prepare(
        `UPDATE payroll_lines SET detail_json = json_set(json_remove(detail_json, '$.basis.calendar.nights_whole'),
           '$.basis.overtime', json(iif(user_id = ?, ?, '{"hours":0,"days":0}')))`,
      )
      .run(bola, overtime);
    expect(await sincePaid()).toEqual([]);
    clock('2026-01-20T10:00:00Z', '2026-01-20T11:00:00Z', bola);
    expect(await sincePaid()).toMatchObject([{ people: [{ full_name: 'Bola Ojo', amount: 1200 }] }]);
  });

  it('is named also when old days were paid late', async () => {
    vi.setSystemTime(new Date('2026-06-01T12:00:00Z'));
    await pay({ from: '2026-05-01', to: '2026-05-31' });
    // January is paid after May here, so the newer run has the older days, and June has to look
    // further back than the latest period. The entry is sought among others, since May lacked this
    // person too.
    const { run } = await post(await draft());
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      monthly_salary: 50_000,
      start_date: '2025-01-01',
    });
    const june = { from: '2026-06-01', to: '2026-06-30' };
    const { changed_since_paid } = await shop.call('payroll.warnings', june);
    expect(changed_since_paid).toContainEqual({
      run_no: run.run_no,
      people: [{ full_name: 'Bola Ojo', amount: 50_000, left_out: bola }],
    });
  });

  // A paid run keeps the working week and the switches of its time. Recalculated by the new ones,
  // the leave would have a sixth working day, or nothing would come off for it, and both would
  // look like a difference.
  it.each<[string, ChannelInput<'hr.saveSettings'>, ChannelInput<'settings.update'>]>([
    ['begins to work on Saturdays', { workdays: [1, 2, 3, 4, 5, 6] }, {}],
    ['switches HR off', {}, { modules: { hr_payroll: false } }],
  ])('is worth as much as before when the business %s', async (_, hr, settings) => {
    const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
    const week = { start_date: '2026-01-05', end_date: '2026-01-11' };
    await shop.call('leave.request', { user_id, leave_type_id, ...week });
    await post(await draft());
    await shop.call('hr.saveSettings', hr);
    await shop.call('settings.update', settings);
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
  });

  it('is named when more came back than somebody sold, whose commission an earlier run has paid', async () => {
    const owner = { user_id: shop.ctx().user!.id, pay_model: 'commission', commission_rate: 10 } as const;
    await hire(shop, { ...owner, start_date: '2025-01-01' });
    await till.openShifts(['owner']);
    const sold = await till.sell([till.line(await till.product(), 3)], [till.pay('cash', 3000)]);
    vi.setSystemTime(momentOf('2026-02-01T12:00'));
    await pay();
    // Two of three pieces at 1000 come back in February, when nothing was sold, so commission is
    // 10 % of -2000. The February run doesn't take the 200 off by itself; the warnings for March
    // name it under that run.
    await till.refund(sold, [2]);
    vi.setSystemTime(momentOf('2026-03-01T12:00'));
    const { run } = await post(await draft(FEBRUARY));
    const sincePaid = async () => (await shop.call('payroll.warnings', MARCH)).changed_since_paid;
    const people = [{ full_name: 'Ada Owner', amount: -200 }];
    expect(await sincePaid()).toEqual([{ run_no: run.run_no, people }]);
    const takenBack = { user_id: owner.user_id, kind: 'deduction', amount: 200, reason: run.run_no } as const;
    await shop.call('workforce.addAdjustment', takenBack);
    expect(await sincePaid()).toEqual([]);
  });

  it('is worth the pay of then to somebody who was entered too late', async () => {
    const { run } = await post(await draft());
    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    const start = { start_date: '2025-01-01' };
    const bola = await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 0, ...start });
    const chi = await hire(shop, { full_name: 'Chi Obi', pay_model: 'hourly', hourly_rate: 1000, ...start });
    clock('2026-01-10T10:00:00Z', '2026-01-10T14:00:00Z', chi);
    // Corrected on the day of entry, so the pay of then is 44,000 and not 0. That is 250 an hour
    // over 22 days of eight hours, and two hours of overtime at 1.5 add 750.
    await hire(shop, { user_id: bola, monthly_salary: 44_000 });
    // Two hours more than a working day, at 250 and a half.
    clock('2026-01-12T08:00:00Z', '2026-01-12T18:00:00Z', bola);
    vi.setSystemTime(new Date('2026-02-20T12:00:00Z'));
    // Hours, multiplier and raises from 20 February on don't reach back, whichever channel saves
    // them. January stays at 44,750 and at 4 × 1000.
    await shop.call('hr.saveSettings', { day_start: '09:00', day_end: '16:00', overtime_multiplier: 2 });
    await hire(shop, { user_id: bola, monthly_salary: 60_000 });
    await hire(shop, { user_id: chi, hourly_rate: 1500 });
    await shop.call('workforce.saveProfile', { user_id: bola, monthly_salary: 70_000, ...start });
    const people = [
      { full_name: 'Bola Ojo', amount: 44_750, left_out: bola },
      { full_name: 'Chi Obi', amount: 4000, left_out: chi },
    ];
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
      { run_no: run.run_no, people },
    ]);
  });

  it('is worth the way of pay and the commission of then to whom it lacked', async () => {
    const cashier = till.personId('cashier');
    await till.openShifts(['cashier']);
    const tea = till.line(await till.product(), 10);
    const sale = { shift_id: undefined, lines: [tea], payments: [till.pay('cash', 10_000)] };
    await shop.call('sales.checkout', sale, { as: 'cashier' });
    const { run } = await post(await draft());
    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    const start = { start_date: '2025-01-01' };
    // The cashier sold for 10,000 in January before having a pay record, so 10 % is owed. The
    // other two are owed a whole month, one as a salary and one as an apprentice's stipend.
    await hire(shop, { user_id: cashier, pay_model: 'commission', commission_rate: 10, ...start });
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      pay_model: 'salary',
      monthly_salary: 50_000,
      ...start,
    });
    const efe = await hire(shop, { full_name: 'Efe Udo', is_apprentice: true, stipend: 9000, ...start });
    vi.setSystemTime(new Date('2026-02-20T12:00:00Z'));
    // These later changes must not reach January: at 20 % the commission would be 2000, and the
    // new salaries would take the place of commission and stipend.
    await shop.call('staff.setCommission', { user_id: cashier, rate: 20 });
    await hire(shop, { user_id: cashier, pay_model: 'mixed', monthly_salary: 30_000 });
    await hire(shop, { user_id: bola, pay_model: 'hourly', hourly_rate: 1000 });
    await hire(shop, { user_id: efe, is_apprentice: false, monthly_salary: 70_000 });
    const people = [
      { full_name: 'Bola Ojo', amount: 50_000, left_out: bola },
      { full_name: 'Chi Cashier', amount: 1000, left_out: cashier },
      { full_name: 'Efe Udo', amount: 9000, left_out: efe },
    ];
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
      { run_no: run.run_no, people },
    ]);
  });

  it('is worth the allowances of then to whom it lacked', async () => {
    const component_id = Number(till.value(`SELECT id FROM pay_components WHERE code = 'housing'`));
    const give = async (worker: number, value: number, starts_on?: string) => {
      const given = { user_id: worker, component_id, value, starts_on };
      const { id } = await shop.call('payroll.setEmployeeComponent', given);
      return () => shop.call('payroll.setEmployeeComponent', { ...given, id, remove: true });
    };
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      monthly_salary: 31_000,
      start_date: '2026-02-01',
    });
    // When January is paid this person starts in February. With the start corrected to 1 January,
    // the month is owed with the allowance of then, 31,000 + 3100, and the person added later is
    // owed 50,000 + 5000.
    const endBolas = await give(bola, 3100);
    const { run } = await post(await draft());
    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    await hire(shop, { user_id: bola, start_date: '2026-01-01' });
    const chi = await hire(shop, { full_name: 'Chi Obi', monthly_salary: 50_000, start_date: '2025-01-01' });
    const endChis = await give(chi, 5000);
    // Another computer removed this one at once, and told so a month later.
    await (await give(chi, 400))();
    shop.db.exec(`UPDATE employee_components SET deleted_at = '2026-03-03T12:00:00Z' WHERE value = 400`);
    const sincePaid = async () => (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    const owed = (ofBola: number, ofChi: number) => [
      {
        run_no: run.run_no,
        people: [
          { full_name: 'Bola Ojo', amount: ofBola, left_out: bola },
          { full_name: 'Chi Obi', amount: ofChi, left_out: chi },
        ],
      },
    ];
    expect(await sincePaid()).toEqual(owed(34_100, 55_000));

    vi.setSystemTime(new Date('2026-02-20T12:00:00Z'));
    // Allowances that end or begin on 20 February leave January as it was. One with a starts_on of
    // 1 January does count for it, so 200 is added until it is removed again.
    await endBolas();
    await endChis();
    await give(bola, 700);
    await give(chi, 900);
    expect(await sincePaid()).toEqual(owed(34_100, 55_000));
    const endMistaken = await give(chi, 200, '2026-01-01');
    expect(await sincePaid()).toEqual(owed(34_100, 55_200));
    await endMistaken();
    expect(await sincePaid()).toEqual(owed(34_100, 55_000));
  });

  it('is worth no one-off, which the next run pays, and an earlier one has paid for good', async () => {
    const component_id = Number(till.value(`SELECT id FROM pay_components WHERE code = 'thirteenth'`));
    const bola = await hire(shop, { full_name: 'Bola Ojo', monthly_salary: 0, start_date: '2026-01-31' });
    // With a salary of 0, the 9000 is all that January pays this person. Moving the start date
    // past January doesn't make it a debt.
    await shop.call('payroll.setEmployeeComponent', { user_id: bola, component_id, value: 9000 });
    await post(await draft());
    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    await hire(shop, { user_id: bola, start_date: '2026-02-01' });
    // One day of January is owed, 31,000 / 31 = 1000. The one-off of 5000 isn't in that amount,
    // because the February run pays it and it would come twice.
    const chi = await hire(shop, { full_name: 'Chi Obi', monthly_salary: 31_000, start_date: '2026-01-31' });
    await shop.call('payroll.setEmployeeComponent', { user_id: chi, component_id, value: 5000 });
    const [changed] = (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    expect(changed?.people).toEqual([{ full_name: 'Chi Obi', amount: 1000, left_out: chi }]);
    const { lines } = await post(await draft(FEBRUARY));
    expect(lines.map(({ allowances }) => allowances)).toEqual([0, 0, 5000]);
  });

  it('takes back what it was corrected by, when somebody turns out to have started later', async () => {
    const { run } = await post(await draft());
    vi.setSystemTime(new Date('2026-02-03T12:00:00Z'));
    const bola = await hire(shop, {
      full_name: 'Bola Ojo',
      monthly_salary: 31_000,
      start_date: '2026-01-31',
    });
    const reason = `Missing from ${run.run_no}`;
    // Pays the one missing day and names the run. When the start moves to February, that day is no
    // longer due, and the run together with its correction has paid 1000 too much.
    await shop.call('workforce.addAdjustment', { user_id: bola, kind: 'bonus', amount: 1000, reason });
    await hire(shop, { user_id: bola, start_date: '2026-02-01' });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
      { run_no: run.run_no, people: [{ full_name: 'Bola Ojo', amount: -1000 }] },
    ]);
  });

  it.each(['bonus', 'deduction'] as const)('leaves a %s for miscounted pieces alone', async (kind) => {
    await hire(shop, { user_id, pay_model: 'piece_rate' });
    const { run } = await post(await draft());
    // The reason names the run, yet no hours, days or leave have changed. The 1500 must not look
    // like a difference to be undone, whether it was given or taken.
    const reason = `${run.run_no}: 5 pieces, not 6`;
    await shop.call('workforce.addAdjustment', { user_id, kind, amount: 1500, reason });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([]);
  });

  it('taxes people on what they earned, after hours that were paid too much were taken back', async () => {
    await shop.call('hr.saveSettings', { rules: { bands: [{ up_to: null, rate: 0.1 }] } });
    await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000 });
    const clock = (clock_in: string, clock_out: string) =>
      insertRow(shop.ctx(), 'time_clock', { user_id, clock_in, clock_out });
    const id = clock('2026-01-05T09:00:00.000Z', '2026-01-05T17:00:00.000Z');
    clock('2026-02-02T09:00:00.000Z', '2026-02-02T17:00:00.000Z');
    vi.setSystemTime(momentOf('2026-02-01T12:00'));
    await pay();
    const hours = { clock_in: '2026-01-05T09:00:00.000Z', clock_out: '2026-01-05T14:00:00.000Z' };
    await shop.call('staff.correct', { id, ...hours, note: 'Left at 2' });
    const [changed] = (await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    expect(changed).toMatchObject({ people: [{ amount: -3000 }] });
    // This names the run and lowers the taxed pay of February to 8000 - 3000, so tax is 500. The
    // 100 for the cup names none and comes off after tax: 8000 - 500 - 3100 = 4400.
    const takenBack = { user_id, kind: 'deduction', amount: 3000, reason: changed!.run_no } as const;
    await shop.call('workforce.addAdjustment', takenBack);
    await shop.call('workforce.addAdjustment', { user_id, kind: 'deduction', amount: 100, reason: 'A cup' });
    vi.setSystemTime(momentOf('2026-03-01T12:00'));
    // 13 hours in both months, of which 8 have been paid and taxed.
    expect(await pay(FEBRUARY)).toMatchObject({ gross: 8000, tax: 500, deductions: 3100, net: 4400 });
  });

  it('is recorded apart from the pay of each person whom the run lacked, who may have been paid by hand', async () => {
    await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000 });
    await post(await draft());
    clock('2026-01-05T09:00:00Z', '2026-01-05T12:00:00Z');
    const late = { monthly_salary: 50_000, start_date: '2020-01-01' };
    const bola = await hire(shop, { full_name: 'Bola Ojo', ...late });
    await hire(shop, { full_name: 'Chi Obi', ...late });
    // With false, just the changed pay of people in the run is recorded, here 3 × 1000. An id adds
    // that one person whom the run lacked and leaves the third waiting. The repeated call doesn't
    // record the 3000 again.
    const recorded = async (left_out: number | false) => {
      await shop.call('workforce.recordDifferences', { ...FEBRUARY, left_out });
      return (await shop.call('workforce.adjustments')).map((one) => [one.full_name, one.amount]).sort();
    };
    expect(await recorded(false)).toEqual([['Amina Bello', 3000]]);
    expect(await recorded(bola)).toEqual([
      ['Amina Bello', 3000],
      ['Bola Ojo', 50_000],
    ]);
  });

  it('is asked about whoever was entered late until they are paid, and then only for what is left of it', async () => {
    await post(await draft());
    const late = { pay_model: 'hourly', hourly_rate: 1000, start_date: '2026-01-01' } as const;
    const [byHand, recorded] = [
      await hire(shop, { full_name: 'Bola Ojo', ...late }),
      await hire(shop, { full_name: 'Chi Obi', ...late }),
    ];
    const work = (day: string) => {
      for (const id of [byHand, recorded]) clock(`${day}T09:00:00Z`, `${day}T12:00:00Z`, id);
    };
    work('2026-01-05');
    work('2026-02-05');
    // Records January for one of the two and leaves the other open, so February asks about that
    // one alone.
    await shop.call('workforce.recordDifferences', { ...FEBRUARY, left_out: recorded });
    const asked = async (period: typeof MARCH) =>
      (await shop.call('payroll.warnings', period)).changed_since_paid.flatMap(({ people }) => people);
    expect(await asked(FEBRUARY)).toMatchObject([{ full_name: 'Bola Ojo', amount: 3000 }]);
    vi.setSystemTime(new Date('2026-02-28T12:00:00Z'));
    await post(await draft(FEBRUARY));
    // February has paid both by now. The person whose January was left unrecorded is taken as
    // settled and isn't asked about again, even when another January day turns up. The other one
    // is owed three more hours.
    expect(await asked(MARCH)).toEqual([]);
    work('2026-01-06');
    expect(await asked(MARCH)).toMatchObject([{ full_name: 'Chi Obi', amount: 3000 }]);
  });

  it('is asked about first days whose hours are entered only after the next pay', async () => {
    await post(await draft());
    const bola = { full_name: 'Bola Ojo', pay_model: 'hourly', hourly_rate: 1000 } as const;
    const user_id = await hire(shop, { ...bola, start_date: '2026-01-30' });
    vi.setSystemTime(new Date('2026-02-28T12:00:00Z'));
    // This run has no pay for the new person, who has no hours yet. January therefore isn't taken
    // as settled, and the eight hours entered in March are asked for.
    await post(await draft(FEBRUARY));
    vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
    const hours = { clock_in: '2026-01-30T09:00:00Z', clock_out: '2026-01-30T17:00:00Z' };
    await shop.call('staff.correct', { user_id, ...hours, note: 'First day' });
    const [january] = (await shop.call('payroll.warnings', MARCH)).changed_since_paid;
    expect(january?.people).toEqual([{ full_name: 'Bola Ojo', amount: 8000, left_out: user_id }]);
  });

  it('is recorded once, however often that is pressed', async () => {
    await hire(shop, { user_id, pay_model: 'hourly', hourly_rate: 1000 });
    vi.setSystemTime(momentOf('2026-01-30T12:00'));
    const { run } = await post(await draft());
    const last = { clock_in: '2026-01-30T14:00:00.000Z', clock_out: '2026-01-30T20:00:00.000Z' };
    insertRow(shop.ctx(), 'time_clock', { user_id, ...last });
    const preparer = await clerkWith(shop, 'payroll.run');
    // The second call finds the difference recorded and adds nothing. It is made by a clerk with
    // the right to run payroll.
    for (const _ of [1, 2]) await shop.call('workforce.recordDifferences', FEBRUARY, preparer);
    expect(await shop.call('workforce.adjustments')).toMatchObject([
      { kind: 'bonus', amount: 6000, reason: run.run_no },
    ]);
    expect(await pay(FEBRUARY)).toMatchObject({ bonus: 6000 });
  });

  it('is taken back once, also when the next pay does not cover it', async () => {
    const { run } = await post(await draft());
    const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
    const away = (start_date: string, end_date: string) =>
      shop.call('leave.request', { user_id, leave_type_id, start_date, end_date });
    const takeBack = (amount: number, reason: string) =>
      shop.call('workforce.addAdjustment', { user_id, kind: 'deduction', amount, reason });
    const sincePaid = async () => (await shop.call('payroll.warnings', MARCH)).changed_since_paid;
    // No working day of January is left, so 100,000 is owed back. February keeps 10 of its 20
    // working days, and its 50,000 all goes into the deduction. What stays outstanding is recorded
    // already and must not be asked for again.
    await away('2026-01-01', '2026-02-13');
    await takeBack(100_000, run.run_no);
    const { run_no } = (await post(await draft(FEBRUARY))).run;
    expect(await outstanding()).toEqual([50_000]);
    expect(await sincePaid()).toEqual([]);

    // The rest of February is unpaid now as well. Its net was 0, but its 50,000 had paid off part
    // of the deduction and so counts as paid. March takes both halves, 50,000 + 50,000.
    await away('2026-02-14', '2026-02-28');
    expect(await sincePaid()).toEqual([{ run_no, people: [{ full_name: 'Amina Bello', amount: -50_000 }] }]);
    await takeBack(50_000, run_no);
    expect(await sincePaid()).toEqual([]);
    vi.setSystemTime(momentOf('2026-03-31T12:00'));
    expect(await pay(MARCH)).toMatchObject({ deductions: 100_000, net: 0 });
  });

  it('asks for all of a later difference after a raise that was to begin later was taken off', async () => {
    vi.setSystemTime(new Date('2026-02-02T12:00:00Z'));
    const { run } = await shop.call('payroll.create', JANUARY);
    const raise = { user_id, kind: 'deduction', amount: 10_000, reason: run.run_no } as const;
    // Names the run while it is still a draft, so it doesn't count as a correction of what was
    // paid. Set off against the leave, it would leave 30,909 to ask for in place of 40,909.
    await shop.call('workforce.addAdjustment', raise);
    vi.setSystemTime(new Date('2026-02-02T12:05:00Z'));
    await post(run.id);
    const leave_type_id = Number(till.value(`SELECT id FROM leave_types WHERE code = 'unpaid'`));
    const week = { start_date: '2026-01-12', end_date: '2026-01-22' };
    // 9 of 22 working days.
    await shop.call('leave.request', { user_id, leave_type_id, ...week });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
      { run_no: run.run_no, people: [{ full_name: 'Amina Bello', amount: -40_909 }] },
    ]);
  });

  it('takes the allowance back too from whoever had left before the period', async () => {
    const component_id = Number(till.value(`SELECT id FROM pay_components WHERE code = 'housing'`));
    await shop.call('payroll.setEmployeeComponent', { user_id, component_id, value: 5000 });
    const { run } = await post(await draft());
    await shop.call('hr.offboard', { user_id, end_date: '2025-12-20', reason: 'resigned' });
    expect((await shop.call('payroll.warnings', FEBRUARY)).changed_since_paid).toEqual([
      { run_no: run.run_no, people: [{ full_name: 'Amina Bello', amount: -105_000 }] },
    ]);
  });

  it('says whom it leaves out and whose hours need a look', async () => {
    const bola = await hire(shop, { full_name: 'Bola Ojo', start_date: '2026-01-05' });
    // One entry is open since the 9th, one since this morning, and one lasts 24 hours. Today's
    // means that somebody is still at work; the other two are doubtful, until a correction by hand
    // confirms them, even with the same times.
    clock('2026-01-09T10:00:00Z', null);
    clock('2026-01-20T10:00:00Z', null);
    clock('2026-01-10T10:00:00Z', '2026-01-11T10:00:00Z', bola);
    const cashier = shop.ctx('cashier').user!.id;
    await shop.call('users.setActive', { user_id: bola, active: false });
    const reasons = async (run_id?: number) =>
      Object.fromEntries(
        (await warnings(run_id)).left_out.map((person) => [person.full_name, person.reason]),
      );
    expect(payrollWarnings(shop.ctx(), JANUARY)).toMatchObject({
      still_in: ['Amina Bello'],
      doubtful_hours: [
        { full_name: 'Amina Bello', day: '2026-01-09' },
        { full_name: 'Bola Ojo', day: '2026-01-10' },
      ],
    });
    const [entry] = await shop.call('staff.entries', { ...JANUARY, user_id: bola });
    await shop.call('staff.correct', { ...entry!, note: 'He was there' });
    expect(payrollWarnings(shop.ctx(), JANUARY).doubtful_hours).toMatchObject([{ day: '2026-01-09' }]);
    expect(await reasons()).toMatchObject({ 'Bola Ojo': 'no_sign_in', 'Chi Cashier': 'no_record' });

    // Paid by the hour, he gets what he worked.
    await hire(shop, { user_id: bola, pay_model: 'hourly', hourly_rate: 1200 });
    expect(await reasons()).not.toHaveProperty('Bola Ojo');
    // Worked hours are paid although the sign-in is off: 24 at 1200, and half the rate more, 600,
    // for the 16 beyond eight.
    expect(await shop.call('payroll.preview', JANUARY)).toMatchObject([{}, { net: 24 * 1200 + 16 * 600 }]);
    const hours = await draft();
    expect(await reasons(hours)).not.toHaveProperty('Bola Ojo');
    expect((await warnings(hours)).changed).toEqual([]);
    // Paid by the piece since, he still has a salary to get for the period.
    await hire(shop, { user_id: bola, pay_model: 'salary', monthly_salary: 50_000 });
    vi.setSystemTime('2026-02-02T12:00:00Z');
    // Changed after January, so the salary still decides for that month, and the person is named
    // as left out.
    await hire(shop, { user_id: bola, pay_model: 'piece_rate' });
    expect(await reasons()).toMatchObject({ 'Bola Ojo': 'no_sign_in' });
    await hire(shop, { user_id: bola, pay_model: 'salary' });

    // Back at work, but in the list of people who may sign in only.
    await shop.call('hr.offboard', { user_id, end_date: '2025-12-20', reason: 'resigned' });
    expect(await reasons()).not.toHaveProperty('Amina Bello');
    await shop.call('users.setActive', { user_id, active: true });
    expect(await reasons()).toMatchObject({ 'Amina Bello': 'has_left' });

    const id = await draft();
    // Added after the draft, which therefore lacks this person. Without a draft to compare there
    // is nothing to report.
    await hire(shop, { user_id: cashier, monthly_salary: 50_000 });
    expect(await reasons(id)).toMatchObject({ 'Bola Ojo': 'no_sign_in', 'Chi Cashier': 'added_since' });
    expect(await reasons()).not.toHaveProperty('Chi Cashier');
  });
});

it('refuses what cannot be paid, and writes nothing', async () => {
  // Two drafts each for January and February. One of January is paid and one of February
  // discarded, so the table can try runs in different states.
  const [paid, twin, discarded, unpaid] = [
    await draft(),
    await draft(),
    await draft(FEBRUARY),
    await draft(FEBRUARY),
  ];
  await post(paid);
  await shop.call('payroll.discard', { id: discarded });
  const before = till.dump();
  const cash = { user_id, kind: 'advance', amount: 1 } as const;
  // Each row has an attempt and the key of its refusal. The first period shares a single day with
  // the paid January, which is enough. Cash needs an open shift and a loan an instalment. The
  // equal dumps afterwards show that none of the attempts left a trace.
  for (const [attempt, key] of [
    [() => draft({ from: '2026-01-31', to: '2026-02-06' }), 'workforce.period_already_been_paid_run_no'],
    [() => draft({ from: '2026-03-02', to: '2026-03-01' }), 'workforce.period_ends_before_starts'],
    [() => post(twin), 'workforce.period_already_been_paid_run_no'],
    [() => post(paid), 'workforce.run_no_already_run_status'],
    [() => post(discarded), 'workforce.run_no_already_run_status'],
    [() => post(unpaid, 'cash'), 'workforce.open_your_shift_before_paying_wages'],
    [() => post(999), 'missing.payroll_run'],
    [() => shop.call('payroll.discard', { id: paid }), 'workforce.paid_run_stays_record'],
    [
      () => shop.call('payroll.remit', { run_id: paid, kind: 'paye', amount: 1, paid_on: '2026-02-01' }),
      'missing.payroll_run',
    ],
    [() => shop.call('workforce.addAdjustment', cash), 'workforce.open_your_shift_before_paying_out'],
    [() => adjust('loan', 100), 'workforce.how_much_comes_back_each_payroll'],
  ] as const) {
    await expect(attempt()).rejects.toMatchObject({ key: `errors.${key}` });
  }
  expect(till.dump()).toEqual(before);
  expect((await shop.call('payroll.runs')).map(({ id }) => id)).toEqual([unpaid, twin, paid]);
});

it('waits for approval, records the approver, and asks nobody about a run that cannot be paid', async () => {
  const levels = [{ name: 'Finance', role_codes: [], permissions: [], min_amount: 0 }];
  await shop.call('settings.update', {
    approval_workflows: { payroll_run: { enabled: true, min_amount: 0, distinct_approvers: true, levels } },
  });
  const approver = await clerkWith(shop, 'payroll.approve');
  const [id, twin] = [await draft(), await draft()];
  // Tried twice on purpose: the second attempt finds the request waiting, and the list below has
  // one entry, not two.
  await expect(post(id)).rejects.toMatchObject({ code: 'in_approvals' });
  await expect(post(id)).rejects.toMatchObject({ code: 'in_approvals' });
  const waiting = await shop.call('approvals.list', {}, approver);
  expect(waiting).toMatchObject([
    { reference: 'PAY-00001', amount: 100_000, summary: '2026-01-01 – 2026-01-31 · 1' },
  ]);

  await shop.call('approvals.decide', { id: waiting[0]!.id, approve: true }, approver);
  expect((await post(id)).run).toMatchObject({ status: 'posted', approved_by: approver.id });
  // January is paid by now, so the twin fails before a request is made; otherwise an approver
  // would decide on something that can't happen. Discarding a draft takes its waiting request back
  // in the same way.
  await expect(post(twin)).rejects.toMatchObject({ code: 'validation' });
  expect(await shop.call('approvals.list', {}, approver)).toEqual([]);

  const given_up = await draft(FEBRUARY);
  await expect(post(given_up)).rejects.toMatchObject({ code: 'in_approvals' });
  await shop.call('payroll.discard', { id: given_up });
  expect(await shop.call('approvals.list', {}, approver)).toEqual([]);
});

it('lets a workshop without the HR module pay its workers, with no tax and no notices', async () => {
  // Closed here because the variable is overwritten; afterEach closes the new shop. till still
  // belongs to the old one and can't be used in this test.
  shop.close();
  shop = openShop({ currency: 'NGN' });
  const foreman = await clerkWith(shop, 'workforce.manage');
  await shop.call('workforce.saveProfile', {
    user_id: foreman.id,
    pay_model: 'salary',
    monthly_salary: 50_000_000,
  });
  await expect(shop.call('payroll.runs', {}, { as: 'cashier' })).rejects.toMatchObject({ code: 'forbidden' });
  const { run } = await shop.call('payroll.create', JANUARY, foreman);
  expect((await shop.call('payroll.post', { id: run.id }, foreman)).run).toMatchObject({
    total: 50_000_000,
    rules_label: null,
  });
  expect((await shop.call('payroll.payslip', { run_id: run.id }, foreman)).html).toContain('500,000.00');
  expect(shop.db.prepare(`SELECT 1 FROM notifications WHERE kind = 'hr.personal'`).all()).toEqual([]);
});

it('counts what two computers recovered of one loan before they heard of each other', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const person = await hire(first, { monthly_salary: 500_000, start_date: '2025-01-01' });
    await first.call('workforce.addAdjustment', {
      user_id: person,
      kind: 'loan',
      amount: 60_000,
      installment: 20_000,
      paid_from: 'bank',
    });
    await business.settle();

    // Creates and posts on one computer. Until the next settle the other one knows nothing of it,
    // so the places of the settle calls decide what each has heard.
    const payOn = async (computer: Shop, period: typeof JANUARY) =>
      computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id });
    // Each computer takes 20,000 without knowing of the other. The recovered amounts have to add
    // up when they meet, which leaves 20,000; if one state replaced the other, 40,000 would be
    // left.
    await payOn(first, JANUARY);
    await payOn(second, FEBRUARY);
    await business.settle();
    for (const computer of business.shops) {
      expect(await computer.call('workforce.adjustments')).toMatchObject([{ outstanding: 20_000 }]);
    }

    // Together these are just the 20,000 still owed. Repayments are rows in the same table, so
    // MAX(recovered) picks the loan with its full 60,000.
    for (const [computer, amount] of [
      [first, 8000],
      [second, 12_000],
    ] as const) {
      const [loan] = await computer.call('workforce.adjustments');
      await computer.call('workforce.recordRepayment', { id: loan!.id, amount, paid_into: 'bank' });
    }
    await business.settle();
    for (const { db } of business.shops) {
      expect(db.prepare('SELECT MAX(recovered) AS recovered FROM payroll_adjustments').get()).toEqual({
        recovered: 60_000,
      });
    }

    const march = { from: '2026-03-01', to: '2026-03-31' };
    // Both computers pay March, so both runs are named in paid_twice. One deduction of a month's
    // salary that names either run clears the difference.
    for (const computer of business.shops) await payOn(computer, march);
    await business.settle();
    const sincePaid = () => first.call('payroll.warnings', { from: '2026-04-01', to: '2026-04-30' });
    const { paid_twice } = await sincePaid();
    expect(paid_twice).toHaveLength(2);
    const takenBack = { user_id: person, kind: 'deduction', amount: 500_000 } as const;
    await first.call('workforce.addAdjustment', { ...takenBack, reason: `Twice in ${paid_twice[0]}` });
    expect((await sincePaid()).changed_since_paid).toEqual([]);
  } finally {
    await business.close();
  }
});

it('names once what is owed for days that two payrolls paid', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const hourly = { pay_model: 'hourly', hourly_rate: 1000, start_date: '2025-01-01' } as const;
    const ada = await hire(first, { full_name: 'Ada Hourly', ...hourly });
    await business.settle();
    // The first computer pays without having heard of somebody.
    await hire(second, { full_name: 'Bola New', monthly_salary: 500_000, start_date: '2025-01-01' });
    // The first computer's run lacks the new person and the second one's has them. Since one of
    // the two paid the person for January, nothing is owed.
    for (const computer of business.shops)
      await computer.call('payroll.post', { id: (await computer.call('payroll.create', JANUARY)).run.id });
    await business.settle();
    const sincePaid = async (computer: Shop) =>
      (await computer.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    for (const computer of business.shops) expect(await sincePaid(computer)).toEqual([]);

    const shift = { clock_in: '2026-01-12T09:00:00.000Z', clock_out: '2026-01-12T11:00:00.000Z' };
    // Two forgotten hours fall on days that two runs paid. They are asked for once, 2000, under a
    // number on which both computers agree, and one bonus settles them.
    insertRow(first.ctx(), 'time_clock', { user_id: ada, ...shift });
    await business.settle();
    const owed = await sincePaid(first);
    expect(owed).toMatchObject([{ people: [{ full_name: 'Ada Hourly', amount: 2000 }] }]);
    expect(await sincePaid(second)).toEqual(owed);
    const bonus = { user_id: ada, kind: 'bonus', amount: 2000, reason: owed[0]!.run_no } as const;
    await first.call('workforce.addAdjustment', bonus);
    expect(await sincePaid(first)).toEqual([]);
  } finally {
    await business.close();
  }
});

/** One computer takes an instalment of a loan that was paid back whole on the other. */
async function takeTooMuchOfLoan(business: Awaited<ReturnType<typeof openSyncedShops>>) {
  const [first, second] = business.shops as [Shop, Shop];
  const person = await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
  const loan = { user_id: person, kind: 'loan', amount: 60_000, installment: 20_000 } as const;
  const { id } = await first.call('workforce.addAdjustment', { ...loan, paid_from: 'bank' });
  await business.settle();

  // No settle follows, so the second computer still sees the whole loan and takes 20,000 from the
  // January pay. Then 80,000 has come back for 60,000, and the shop owes the person 20,000.
  await first.call('workforce.recordRepayment', { id, amount: 60_000, paid_into: 'bank' });
  const payOn = async (computer: Shop, period: typeof JANUARY) =>
    computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id });
  await payOn(second, JANUARY);
  await business.settle();
  return { first, second, payOn };
}

it('still owes staff what was taken of a loan beyond its amount when the accounts are cleared', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const { first, payOn } = await takeTooMuchOfLoan(business);
    const phrase = tillOf(first).value<string>('SELECT name FROM organizations');
    const answer = { phrase, password: SHOP_PASSWORD, acknowledged: true };
    await first.call('dataReset.perform', { groups: ['finance'], ...answer });
    // The reset keeps the 20,000 owed to the person and sets it against account 3000. The next run
    // pays it with the salary, so 1300 drops out and 120,000 leaves the bank.
    expect(tillOf(first).ledger()).toEqual({ 1300: -20_000, 3000: 20_000 });
    await payOn(first, FEBRUARY);
    expect(tillOf(first).ledger()).toEqual({ 3000: 20_000, 5300: 100_000, 1010: -120_000 });
  } finally {
    await business.close();
  }
});

it('is owed more than it lent when two computers gave back what three had taken of one advance', async () => {
  const business = await openSyncedShops(3, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop, Shop];
    const user_id = await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
    const advance = { user_id, kind: 'advance', amount: 60_000, paid_from: 'bank' } as const;
    await first.call('workforce.addAdjustment', advance);
    await business.settle();
    const pay = async (computers: Shop[], period: typeof JANUARY) => {
      for (const computer of computers)
        await computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id });
      await business.settle();
    };
    // All three take the whole 60,000, which is 120,000 too much. In February two of them each
    // give that back, 240,000 together. On balance 60,000 more was given than taken, so with the
    // 60,000 lent the person owes 120,000.
    await pay(business.shops, JANUARY);
    await pay([first, second], FEBRUARY);
    for (const computer of business.shops) {
      expect(tillOf(computer).ledger()).toMatchObject({ 1300: 120_000 });
      expect(await computer.call('workforce.adjustments')).toMatchObject([{ outstanding: 120_000 }]);
    }
  } finally {
    await business.close();
  }
});

it('gives back what two computers took of one loan beyond its amount', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const { first, second, payOn } = await takeTooMuchOfLoan(business);

    const march = { from: '2026-03-01', to: '2026-03-31' };
    // This draft would give the 20,000 back as well. After the first computer has done so, posting
    // it would give them twice.
    const { run: stale } = await second.call('payroll.create', march);
    expect((await payOn(first, FEBRUARY)).lines).toMatchObject([{ advances: -20_000, net: 120_000 }]);
    await business.settle();
    await expect(second.call('payroll.post', { id: stale.id })).rejects.toMatchObject({
      key: 'errors.payroll.draft_out_of_date',
    });
    for (const computer of business.shops) {
      expect(await computer.call('payroll.preview', march)).toMatchObject([{ advances: 0, net: 100_000 }]);
      expect(tillOf(computer).ledger()).toEqual({ 5300: 200_000, 1010: -200_000 });
    }
  } finally {
    await business.close();
  }
});

it('takes what was paid back beyond one loan off another loan of somebody who has left', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const { first, payOn } = await takeTooMuchOfLoan(business);
    const person = (await first.call('workforce.adjustments'))[0]!.user_id;
    // Equals what was taken too much on the loan. The person has left and February brings no
    // salary, so the run sets the two against each other and account 1300 is cleared.
    const loan = { user_id: person, kind: 'advance', amount: 20_000, paid_from: 'bank' } as const;
    await first.call('workforce.addAdjustment', loan);
    await first.call('hr.offboard', { user_id: person, end_date: '2026-01-20', reason: 'resigned' });
    await payOn(first, FEBRUARY);
    const owed = (await first.call('workforce.adjustments')).filter(({ outstanding }) => outstanding > 0);
    expect(owed).toEqual([]);
    expect(tillOf(first).ledger()).not.toHaveProperty('1300');
  } finally {
    await business.close();
  }
});

it('keeps a run paid, and what it settled, whatever another computer did that had not heard of it', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    // The same row can have another id on the other computer, so it is looked up there by what it
    // is.
    const idOn = (computer: Shop, table: string) => tillOf(computer).value(`SELECT id FROM ${table}`);
    const person = await hire(first, {
      pay_model: 'mixed',
      monthly_salary: 100_000,
      start_date: '2025-01-01',
    });
    const loan = { user_id: person, kind: 'loan', amount: 60_000, installment: 10_000 } as const;
    await first.call('workforce.addAdjustment', { ...loan, paid_from: 'bank' });
    await first.call('workforce.addAdjustment', { user_id: person, kind: 'bonus', amount: 700 });
    const task = {
      user_id: person,
      stage: 'sewing',
      rate: 500,
      pieces: 2,
      assigned_at: new Date().toISOString(),
    };
    await first.call('workforce.finish', { id: insertRow(first.ctx(), 'worker_tasks', task) });
    // 100,000, the bonus of 700 and two pieces at 500, less the instalment of 10,000, make the
    // 91,700 expected below.
    const { run } = await first.call('payroll.create', JANUARY);
    await business.settle();

    await second.call('workforce.setInstallment', {
      id: idOn(second, `payroll_adjustments WHERE kind = 'loan'`),
      installment: 40_000,
    });
    // The clock moves on before the posting and again before the discard, so the second computer's
    // changes are the later ones. If the latest change simply won, the paid run would be gone and
    // its bonus removed.
    vi.setSystemTime(Date.now() + 60_000);
    await first.call('payroll.post', { id: run.id });
    vi.setSystemTime(Date.now() + 60_000);
    await second.call('payroll.discard', { id: idOn(second, 'payroll_runs') });
    const bonus = idOn(second, `payroll_adjustments WHERE kind = 'bonus'`);
    await second.call('workforce.removeAdjustment', { id: bonus });
    updateRow(second.ctx(), 'worker_tasks', idOn(second, 'worker_tasks'), {
      due_at: new Date().toISOString(),
    });
    await business.settle();

    for (const computer of business.shops) {
      expect(await computer.call('payroll.runs')).toMatchObject([{ status: 'posted', total: 91_700 }]);
      expect(await computer.call('workforce.adjustments')).toHaveLength(2);
      await expect(computer.call('payroll.create', JANUARY)).rejects.toMatchObject({
        key: 'errors.workforce.period_already_been_paid_run_no',
      });
      // The piece work stays settled. The instalment of 40,000 from the second computer is kept
      // and holds from February on, as it contradicts nothing that was paid.
      expect(await computer.call('payroll.preview', FEBRUARY)).toMatchObject([
        { piece_earnings: 0, advances: 40_000 },
      ]);
    }
  } finally {
    await business.close();
  }
});

// The last column is the place of the computer that withdraws the run: 1 recorded it itself, 0
// knows it from syncing.
it.each([
  ['the bank', { paid_from: 'bank' }, 1],
  ['a drawer', { paid_from: 'cash' }, 1],
  ['cash that was put away', { paid_from: 'cash', drawer: 'none' }, 1],
  ['cash that was put away, on the other one', { paid_from: 'cash', drawer: 'none' }, 0],
] as const)('withdraws a run that two computers recorded, of which one paid from %s', async (_, paid, at) => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const [here, there] = [tillOf(first), tillOf(second)];
    const rules = { bands: [{ up_to: null, rate: 0.1 }] };
    await first.call('hr.saveSettings', { country: 'CUSTOM', rules });
    const person = await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
    const loan = { user_id: person, kind: 'loan', amount: 60_000, installment: 10_000 } as const;
    await first.call('workforce.addAdjustment', { ...loan, paid_from: 'bank' });
    await first.call('workforce.addAdjustment', { user_id: person, kind: 'bonus', amount: 700 });
    await business.settle();
    await there.openShifts(['owner']);
    const { run } = await first.call('payroll.create', JANUARY);
    await first.call('payroll.post', { id: run.id });
    const { 2410: owed = 0, 1010: bank = 0, ...others } = here.ledger();

    vi.setSystemTime(Date.now() + 60_000);
    const idThere = there.value<number>(`SELECT id FROM users WHERE full_name = 'Amina Bello'`);
    // The second computer alone knows this one, so its run pays 750 in bonuses where the first
    // one's pays 700.
    await second.call('workforce.addAdjustment', { user_id: idThere, kind: 'bonus', amount: 50 });
    const { run: again } = await second.call('payroll.create', JANUARY);
    await second.call('payroll.post', { id: again.id, ...paid });
    const taxes = { run_id: again.id, kind: 'paye', amount: -owed, paid_on: '2026-01-20' } as const;
    await second.call('payroll.remit', taxes);
    const discard = () => {
      const id = tillOf(business.shops[at]!).value('SELECT id FROM payroll_runs WHERE uuid = ?', again.uuid);
      return business.shops[at]!.call('payroll.discard', { id });
    };
    // As far as this computer knows, its run is the only one for January, and such a run stays.
    // After settle both computers see two, and one may go.
    if (at === 1)
      await expect(discard()).rejects.toMatchObject({ key: 'errors.workforce.paid_run_stays_record' });
    await business.settle();
    expect((await first.call('payroll.warnings', FEBRUARY)).paid_twice).toHaveLength(2);
    const overpaid = { user_id: person, kind: 'deduction', amount: 750 } as const;
    const { run_no } = (await first.call('payroll.runs')).find(({ id }) => id !== run.id)!;
    await first.call('workforce.addAdjustment', { ...overpaid, reason: run_no });
    await business.settle();

    await discard();
    await business.settle();
    expect(await there.expectedCash()).toBe(0);
    for (const computer of business.shops) {
      // Wages, loan and drawer are as if the second run had not been. The tax payment stays and
      // counts for the run that remains, so 2410 is cleared. owed is negative, so adding it lowers
      // the bank by what was paid over.
      expect(tillOf(computer).ledger()).toEqual({ ...others, 1010: bank + owed });
      expect(await computer.call('payroll.remittancesDue')).toMatchObject([{ outstanding: 0 }]);
      expect(await computer.call('payroll.runs')).toMatchObject([{ run_no: run.run_no }]);
      // The 50 was paid by the withdrawn run alone and is open again; the 700 stays settled by the
      // other. The deduction named the withdrawn run and still stands, so the remaining run is
      // asked for 750.
      expect(await computer.call('payroll.preview', FEBRUARY)).toMatchObject([
        { bonus: 50, deductions: 750, advances: 10_000 },
      ]);
      expect(await computer.call('payroll.warnings', FEBRUARY)).toMatchObject({
        paid_twice: [],
        changed_since_paid: [{ run_no: run.run_no, people: [{ amount: 750 }] }],
      });
      assertConsistent(computer.db);
    }
  } finally {
    await business.close();
  }
});

it('asks once for the difference when two runs settled one bonus, or a correction names the number that a run then lost', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const person = await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
    const bonus = { user_id: person, kind: 'bonus' } as const;
    const december = (await first.call('payroll.create', { from: '2025-12-01', to: '2025-12-31' })).run;
    await first.call('payroll.post', { id: december.id });
    await first.call('workforce.addAdjustment', { ...bonus, amount: 700, corrects_run_id: december.id });
    await business.settle();

    const march = { from: '2026-03-01', to: '2026-03-31' };
    // The second computer drafts February with the bonus of 700. The first then gives January the
    // same number and pays the same bonus, and neither hears of the other before both runs are
    // posted.
    const later = (await second.call('payroll.create', FEBRUARY)).run;
    vi.setSystemTime(Date.now() + 60_000);
    const { run } = await first.call('payroll.create', JANUARY);
    await first.call('payroll.post', { id: run.id });
    expect(run.run_no).toBe(later.run_no);
    const overtime = { clock_in: '2026-01-12T08:00:00.000Z', clock_out: '2026-01-12T17:00:00.000Z' };
    insertRow(first.ctx(), 'time_clock', { user_id: person, ...overtime });
    const [forgotten] = (await first.call('payroll.warnings', FEBRUARY)).changed_since_paid;
    const { amount } = forgotten!.people[0]!;
    // Ties the overtime to January by the number that January has on this computer at the time.
    await first.call('workforce.addAdjustment', { ...bonus, amount, reason: run.run_no });
    vi.setSystemTime(Date.now() + 60_000);
    await second.call('payroll.post', { id: later.id });
    await business.settle();

    const changed = async (computer: Shop) =>
      (await computer.call('payroll.warnings', march)).changed_since_paid;
    const named = (await changed(first)).map(({ run_no, people }) => [run_no, people[0]!.amount]);
    // The later run has a longer number once the computers have met, and it is asked to give the
    // second 700 back. If the correction for overtime had lost its run, its amount would turn up
    // here too.
    expect(named).toEqual([[expect.stringMatching(`${run.run_no}-`), -700]]);
    expect(await changed(second)).toEqual(await changed(first));
    const [correction] = await changed(first);
    const taken = { user_id: person, kind: 'deduction', amount: 700, reason: correction!.run_no } as const;
    const { id } = await first.call('workforce.addAdjustment', taken);
    const recorded = (await first.call('workforce.adjustments')).find((entry) => entry.id === id);
    // The bonus had corrected wages of December, so taking it back counts as basic and pensionable
    // pay too.
    expect(recorded).toMatchObject({ basic_pay: 700, pensionable_pay: 700 });
    await business.settle();
    for (const computer of business.shops) expect(await changed(computer)).toEqual([]);
  } finally {
    await business.close();
  }
});

it('gives back what two runs took of one deduction, less what is still owed of another', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    await hire(first, { monthly_salary: 1000, start_date: '2025-01-01' });
    const deduct = (computer: Shop, amount: number) =>
      computer.call('workforce.addAdjustment', {
        user_id: tillOf(computer).value<number>(`SELECT id FROM users WHERE full_name = 'Amina Bello'`),
        kind: 'deduction',
        amount,
      });
    const payOn = async (computer: Shop, period: typeof JANUARY) =>
      computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id });
    await deduct(first, 700);
    await business.settle();
    // Not synced, so the second computer knows of the 700 alone. It takes 700 for January while
    // the first takes 1000 for February. That is 1700 for 1300, so March gives 400 back on top of
    // the 1000.
    await deduct(first, 600);
    // The pay covers 1000 of the 1300.
    await payOn(first, FEBRUARY);
    vi.setSystemTime(Date.now() + 60_000);
    await payOn(second, JANUARY);
    await business.settle();
    for (const computer of business.shops) {
      expect((await computer.call('payroll.warnings', MARCH)).changed_since_paid).toEqual([]);
      expect(await computer.call('payroll.preview', MARCH)).toMatchObject([{ deductions: -400, net: 1400 }]);
    }
  } finally {
    await business.close();
  }
});

it('gives back overpaid wages that somebody paid back on two computers as taxed pay', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first] = business.shops as [Shop, Shop];
    await first.call('hr.saveSettings', {
      country: 'CUSTOM',
      rules: { bands: [{ up_to: null, rate: 0.1 }] },
    });
    const person = await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
    const payOn = async (computer: Shop, period: typeof JANUARY) =>
      computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id });
    const { run } = await payOn(first, JANUARY);
    const correction = { user_id: person, kind: 'deduction', amount: 30_000 } as const;
    await first.call('workforce.addAdjustment', { ...correction, corrects_run_id: run.id });
    await business.settle();
    // After 10 % tax the worker had 27,000 of the 30,000. The first computer gets all of it back,
    // and the second gets 18,000, which stands for 20,000 before tax. That 20,000 is too much.
    for (const [place, amount] of [27_000, 18_000].entries()) {
      const computer = business.shops[place]!;
      const { id } = (await computer.call('workforce.adjustments')).find(({ kind }) => kind === 'deduction')!;
      await computer.call('workforce.recordRepayment', { id, amount, paid_into: 'bank' });
    }
    await business.settle();
    const { lines } = await payOn(first, FEBRUARY);
    // The 20,000 goes back as pay: tax is 10 % of 120,000, and 108,000 is paid out. With January's
    // 10,000 less 3000 and 2000 for the two repayments, the tax owed is 5000 + 12,000 = 17,000.
    expect(lines).toMatchObject([{ deductions: -20_000, tax: 12_000, net: 108_000 }]);
    await business.settle();
    for (const computer of business.shops) {
      const due = await computer.call('payroll.remittancesDue');
      const owed = due.reduce((sum, { outstanding }) => sum + outstanding, 0);
      expect([owed, tillOf(computer).ledger()[2410]]).toEqual([17_000, -17_000]);
    }
  } finally {
    await business.close();
  }
});

it('owes a deduction again that was given back before the run that had taken it twice was withdrawn', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const person = await hire(first, { monthly_salary: 1000, start_date: '2025-01-01' });
    await first.call('workforce.addAdjustment', { user_id: person, kind: 'deduction', amount: 600 });
    await business.settle();
    const payOn = async (computer: Shop, period: typeof JANUARY) =>
      (await computer.call('payroll.post', { id: (await computer.call('payroll.create', period)).run.id }))
        .run;
    await payOn(first, JANUARY);
    vi.setSystemTime(Date.now() + 60_000);
    const { id } = await payOn(second, JANUARY);
    await business.settle();
    // Both computers took the 600 for January, and this run gives one of them back. When the
    // second run is withdrawn its 600 no longer counts either, so on balance nothing was taken and
    // March takes it anew.
    await payOn(first, FEBRUARY);
    await business.settle();
    await second.call('payroll.discard', { id });
    await business.settle();
    for (const computer of business.shops) {
      expect(await computer.call('payroll.preview', MARCH)).toMatchObject([{ deductions: 600, net: 400 }]);
    }
  } finally {
    await business.close();
  }
});

it('recovers what two computers gave back of one loan', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const { first, second, payOn } = await takeTooMuchOfLoan(business);

    // 20,000 had been taken too much, and each computer returns it without knowing of the other.
    // 40,000 back leaves the person owing 20,000, in the list as on account 1300.
    await payOn(first, FEBRUARY);
    await payOn(second, { from: '2026-03-01', to: '2026-03-31' });
    await business.settle();
    for (const computer of business.shops) {
      expect(await computer.call('workforce.adjustments')).toContainEqual(
        expect.objectContaining({ kind: 'loan', outstanding: 20_000 }),
      );
      expect(tillOf(computer).ledger()[1300]).toBe(20_000);
    }
  } finally {
    await business.close();
  }
});

it('pays a tax over once that two computers recorded, also after it was taken back', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [office] = business.shops as [Shop];
    await office.call('hr.saveSettings', {
      country: 'CUSTOM',
      rules: { bands: [{ up_to: null, rate: 0.1 }] },
    });
    await hire(office, { monthly_salary: 100_000, start_date: '2025-01-01' });
    await office.call('payroll.post', { id: (await office.call('payroll.create', JANUARY)).run.id });
    // Both computers record the same 6000 of 10,000, and after they meet it counts once. The
    // payment is then removed, and the second round shows that a removal neither blocks nor
    // doubles the next one.
    for (let time = 0; time < 2; time++) {
      await business.settle();
      for (const computer of business.shops) {
        const run_id = tillOf(computer).value<number>('SELECT id FROM payroll_runs');
        await computer.call('payroll.remit', { run_id, kind: 'paye', amount: 6000, paid_on: '2026-01-20' });
      }
      await business.settle();
      for (const computer of business.shops) expect(tillOf(computer).ledger()[2410]).toBe(-4000);
      const id = tillOf(office).value<number>('SELECT MAX(id) FROM payroll_remittances');
      await office.call('payroll.removeRemittance', { id });
    }
  } finally {
    await business.close();
  }
});

it('keeps a tax payment removed whose payroll another computer withdrew', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first, second] = business.shops as [Shop, Shop];
    const rules = { bands: [{ up_to: null, rate: 0.1 }] };
    await first.call('hr.saveSettings', { country: 'CUSTOM', rules });
    await hire(first, { monthly_salary: 100_000, start_date: '2025-01-01' });
    await business.settle();
    const payOn = async (computer: Shop) =>
      (await computer.call('payroll.post', { id: (await computer.call('payroll.create', JANUARY)).run.id }))
        .run.id;
    await payOn(first);
    vi.setSystemTime(Date.now() + 60_000);
    const run_id = await payOn(second);
    // Tied to the run that is withdrawn later. A payment that stands would pass to the run that
    // remains; this one was removed on the first computer before the withdrawal and has to stay
    // removed, so the full 10,000 is due.
    await second.call('payroll.remit', { run_id, kind: 'paye', amount: 6000, paid_on: '2026-01-20' });
    await business.settle();
    const id = tillOf(first).value<number>('SELECT id FROM payroll_remittances');
    await first.call('payroll.removeRemittance', { id });
    vi.setSystemTime(Date.now() + 60_000);
    await second.call('payroll.discard', { id: run_id });
    await business.settle();
    for (const computer of business.shops) {
      expect(await computer.call('payroll.remittancesDue')).toMatchObject([{ outstanding: 10_000 }]);
      expect(tillOf(computer).ledger()[2410]).toBe(-10_000);
    }
  } finally {
    await business.close();
  }
});
