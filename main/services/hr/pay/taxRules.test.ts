/*
 * Runs payrolls against a shop with a fake clock, to check which tax rules apply to which period.
 * Each test starts with November paid at 10% and the clock at 2 January, so December is over but
 * unpaid. The tests then save rules with or without a first day and compare previews, payslips and
 * refused drafts. Amounts are in hundredths: a salary of 100,000 is $1,000.00.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { assertConsistent } from '../../../testing/consistency.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';

const NOVEMBER = { from: '2026-11-01', to: '2026-11-30' };
const DECEMBER = { from: '2026-12-01', to: '2026-12-31' };
const JANUARY = { from: '2027-01-01', to: '2027-01-31' };

let shop: Shop;
let user_id: number;
beforeEach(async () => {
  // Only `Date` is faked, so timers and promises that the calls wait for still run.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-11-30T18:00:00Z') });
  shop = openHrShop();
  await shop.call('hr.saveSettings', { country: 'CUSTOM', rules: flat(0.1) });
  user_id = await hire(shop, { monthly_salary: 100_000, start_date: '2025-01-01' });
  await pay(NOVEMBER);
  vi.setSystemTime(new Date('2027-01-02T12:00:00Z'));
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

/**
 * One band without an upper limit taxes the whole pay at one rate: 0.1 of 100,000 is 10,000.
 */
const flat = (rate: number) => ({ bands: [{ up_to: null, rate }] });
const prepare = async (period: typeof JANUARY) => (await shop.call('payroll.create', period)).run.id;
const pay = async (period: typeof JANUARY) => shop.call('payroll.post', { id: await prepare(period) });
/**
 * Reads the first line of the preview, so it suits only tests in which one person is paid.
 */
const taxOf = async (period: typeof JANUARY) => (await shop.call('payroll.preview', period))[0]!.tax;

it('taxes December by its own rules, though those of January are entered first', async () => {
  expect((await shop.call('hr.settings')).new_rules).toMatchObject({ unpaid: DECEMBER.from, usual: '' });
  await shop.call('hr.saveSettings', { rules: flat(0.2), rules_from: '2027-02-01' });
  // Rules that begin in February leave January at 10%.
  expect(await taxOf(JANUARY)).toBe(10_000);
  // They were meant for January.
  await shop.call('hr.saveSettings', { rules: flat(0.2), rules_from: JANUARY.from });
  expect([await taxOf(DECEMBER), await taxOf(JANUARY)]).toEqual([10_000, 20_000]);

  const { run } = await pay(DECEMBER);
  // This save brings no rules, so the rates of December and January must stay as they were.
  await shop.call('hr.saveSettings', { payslip_note: 'Happy new year' });
  const wrong = {
    user_id,
    kind: 'deduction',
    amount: 1000,
    corrects_run_id: run.id,
    is_extra: true,
  } as const;
  await shop.call('workforce.addAdjustment', wrong);
  // The correction belongs to December, so its 10% counts: of the 1000 taken back, 100 had gone to
  // tax and 900 are left to repay. At January's 20% it would be 800.
  expect(await shop.call('workforce.adjustments')).toMatchObject([{ outstanding: 1000, repayable: 900 }]);
  // January's own 20,000 less the 100 of tax that December paid too much.
  expect(await taxOf(JANUARY)).toBe(19_900);

  const { id } = (await shop.call('workforce.adjustments'))[0]!;
  await shop.call('workforce.recordRepayment', { id, amount: 900, paid_into: 'bank' });
  const { run: january } = await pay(JANUARY);
  const { html } = await shop.call('payroll.slip', { run_id: january.id });
  // The `s` flag lets `.*` run across line breaks, so this checks the order of the amounts and not
  // the layout of the page.
  expect(html).toMatch(/Deductions.*\$200\.00.*Year to date.*\$199\.00/s);
});

it('lets the tables of the new year wait for it when everything up to today is paid', async () => {
  // One hour after November was paid, on its last day, so the first unpaid day lies in the future.
  vi.setSystemTime(new Date('2026-11-30T19:00:00Z'));
  expect((await shop.call('hr.settings')).new_rules).toMatchObject({ unpaid: DECEMBER.from, usual: '' });
  await shop.call('hr.saveSettings', { rules: flat(0.2), rules_from: JANUARY.from });
  expect([await taxOf(DECEMBER), await taxOf(JANUARY)]).toEqual([10_000, 20_000]);
});

it('keeps the rules of the first payroll when those of the new year are entered before it', async () => {
  const other = openHrShop();
  onTestFinished(() => other.close());
  const newRules = async () => (await other.call('hr.settings')).new_rules;
  const taxesOf = async () => {
    const taxIn = async (period: typeof JANUARY) => (await other.call('payroll.preview', period))[0]!.tax;
    return [await taxIn(DECEMBER), await taxIn(JANUARY)];
  };
  await hire(other, { monthly_salary: 100_000, start_date: '2025-01-01' });
  await other.call('hr.saveSettings', { country: 'CUSTOM' });
  // There is nothing to date until the first rules are saved.
  expect(await newRules()).toBe(null);
  await other.call('hr.saveSettings', { rules: flat(0.1) });
  const { earliest, usual } = (await newRules())!;
  // Before any payroll, the day offered is the earliest one, so saving from it corrects the first
  // rules instead of adding a second set.
  expect(usual).toBe(earliest);
  // A typing mistake, and the tables of the new year with another one.
  await other.call('hr.saveSettings', { rules: flat(0.15), rules_from: usual });
  expect(await taxesOf()).toEqual([15_000, 15_000]);
  await other.call('hr.saveSettings', { rules: flat(0.3), rules_from: JANUARY.from });
  expect(await newRules()).toMatchObject({ earliest, usual: JANUARY.from });
  // The same first day replaces the 30% entered before, while December keeps its 15%.
  await other.call('hr.saveSettings', { rules: flat(0.2), rules_from: JANUARY.from });
  expect(await taxesOf()).toEqual([15_000, 20_000]);
});

it('takes or gives back with the next payslip what late tables change for pay that is out', async () => {
  const [FEBRUARY, MARCH] = [
    { from: '2027-02-01', to: '2027-02-28' },
    { from: '2027-03-01', to: '2027-03-31' },
  ];
  // Contributions don't lower the taxed pay here, so at 20% the tax stays 20,000 whatever the
  // pension share is.
  const withPension = (rate: number, employee: number) => ({
    ...flat(rate),
    pension: { employee, employer: 0.1 },
    contributions_relieved: false,
  });
  const sharesOf = async (period: typeof JANUARY) => {
    const { tax, pension_employee, pension_employer } = (await shop.call('payroll.preview', period))[0]!;
    return [tax, pension_employee, pension_employer];
  };
  await pay(DECEMBER);
  await pay(JANUARY);
  vi.setSystemTime(new Date('2027-02-05T12:00:00Z'));
  const draft = await prepare(FEBRUARY);
  await shop.call('hr.saveSettings', { rules: withPension(0.2, 0.08), rules_from: JANUARY.from });
  // February's own 20,000, 8000 and 10,000, and for January the 10,000 of tax and both pension
  // shares that its payslip lacked.
  expect(await sharesOf(FEBRUARY)).toEqual([30_000, 16_000, 20_000]);
  await expect(shop.call('payroll.post', { id: draft })).rejects.toMatchObject({
    key: 'errors.payroll.pay_changed',
  });
  const { run } = await pay(FEBRUARY);
  const { html } = await shop.call('payroll.slip', { run_id: run.id });
  // The employee's part for January: 10,000 of tax and 8000 of pension. The employer's 10,000
  // isn't in it.
  expect(html).toContain('include $180.00 for earlier payslips');
  expect(await sharesOf(MARCH)).toEqual([20_000, 8000, 10_000]);

  // The new tables had a typing mistake, and were to begin in February.
  await shop.call('hr.saveSettings', { rules: withPension(0.15, 0.08), rules_from: JANUARY.from });
  // January and February were each taxed 5000 too much, so March's 15,000 shrinks to 5000. The
  // pension shares are the same in both tables.
  expect(await sharesOf(MARCH)).toEqual([5000, 8000, 10_000]);
  await shop.call('hr.saveSettings', { rules_from: FEBRUARY.from });
  // January falls back to 10% without a pension. For both months 40,000 of tax was taken and
  // 25,000 is right; the 15,000 between them uses up March's tax, as one month of pension shares
  // does March's.
  expect(await sharesOf(MARCH)).toEqual([0, 0, 0]);
  await pay(MARCH);
  assertConsistent(shop.db);
});

// The corrections are functions because `shop` and `user_id` have no value yet when this table is
// built.
it.each<[string, () => Promise<unknown>]>([
  ['the rules were wrong', () => shop.call('hr.saveSettings', { rules: flat(0.2) })],
  ['a relief had been forgotten', () => hire(shop, { user_id, other_reliefs: 120_000 })],
])('asks to prepare a draft again once its taxes have changed: %s', async (_, correct) => {
  const id = await prepare(DECEMBER);
  const changed = async () => (await shop.call('payroll.warnings', { ...DECEMBER, run_id: id })).changed;
  expect(await changed()).toEqual([]);
  await correct();
  expect(await changed()).toEqual(['Amina Bello']);
  await expect(shop.call('payroll.post', { id })).rejects.toMatchObject({
    key: 'errors.payroll.pay_changed',
  });
  await pay(DECEMBER);
});

it('refuses a draft with outdated taxes also before its period is over, and when a bonus was recorded since', async () => {
  vi.setSystemTime(new Date('2026-12-23T12:00:00Z'));
  await hire(shop, {
    full_name: 'Ben Okoro',
    pay_model: 'hourly',
    hourly_rate: 1000,
    start_date: '2025-01-01',
  });
  const id = await prepare(DECEMBER);
  // The bonus is newer than the draft and changes the gross as well. It must not hide that the
  // taxes on the drafted pay are out of date.
  await shop.call('workforce.addAdjustment', { user_id, kind: 'bonus', amount: 5000 });
  await shop.call('hr.saveSettings', { rules: flat(0.2) });
  // Only one name is expected, since the hourly worker has no clocked hours here that a new rate
  // could tax.
  await expect(shop.call('payroll.post', { id })).rejects.toMatchObject({
    key: 'errors.payroll.pay_changed',
    params: { names: 'Amina Bello' },
  });
  await pay(DECEMBER);
});
