/*
 * Follows pay components from their creation to the allowances in a payroll preview. The first
 * tests use one shop and cover codes, flags, percentages, dates and switching off. The others run
 * two synced computers, where `settle` is the moment at which they learn of each other's changes;
 * what is done between two settles happens without the other knowing. The order of settling,
 * giving and paying is therefore what these tests are about.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

/**
 * Makes an earning unless the fields say otherwise, since they are spread last, and answers with
 * the id.
 */
const save = async (name: string, fields: Partial<ChannelInput<'payroll.saveComponent'>> = {}) =>
  (await shop.call('payroll.saveComponent', { name, kind: 'earning', ...fields })).id;

it('keeps components apart by their codes, also in other scripts, and stores only flags that fit the kind', async () => {
  await expect(save('Transport')).rejects.toMatchObject({ key: 'errors.payroll.component_exists' });
  // Two Arabic names must give two codes, and the same name twice must clash. A code built from
  // Latin letters alone would make the second one fail already.
  await save('بدل سكن');
  await save('بدل نقل');
  await expect(save('بدل نقل')).rejects.toMatchObject({ key: 'errors.payroll.component_exists' });
  // The code drops the exclamation mark and joins the words as `bus_fare`. Both flags are sent as
  // true but stored as 0, because the component is a deduction.
  const id = await save('Bus fare!', { kind: 'deduction', taxable: true, pensionable: true });
  const components = await shop.call('payroll.components');
  expect(components.find((component) => component.id === id)).toMatchObject({
    code: 'bus_fare',
    taxable: 0,
    pensionable: 0,
  });
});

it('pays a component only while it is given, in force and switched on', async () => {
  const user_id = await hire(shop, { monthly_salary: 100_000, start_date: '2020-01-01' });
  const component_id = await save('Risk', { calc: 'percent_of_basic' });
  const give = (value: number, fields: Partial<ChannelInput<'payroll.setEmployeeComponent'>> = {}) =>
    shop.call('payroll.setEmployeeComponent', { user_id, component_id, value, ...fields });
  // Reads January for the one person hired, so the dates given below are judged against 1 to 31
  // January.
  const allowances = async () =>
    (await shop.call('payroll.preview', { from: '2025-01-01', to: '2025-01-31' }))[0]!.allowances;

  // Percentages are in hundredths: 10,000 is 100 percent of the basic pay and the most allowed.
  await expect(give(10_001)).rejects.toMatchObject({ key: 'errors.payroll.percent_too_high' });
  const { id } = await give(10_000);
  // In force on the last day of the period is enough for the full amount: 100,000 + 7.5 percent of
  // 100,000 = 107,500. The next two miss January by a day at either end and add nothing.
  await give(750, { starts_on: '2025-01-31' });
  await give(1, { starts_on: '2025-02-01' });
  await give(1, { ends_on: '2024-12-31' });
  expect(await allowances()).toBe(107_500);
  // The id exists but belongs to someone else, so naming another person must not remove it.
  await expect(give(0, { id, remove: true, user_id: 1 })).rejects.toMatchObject({ code: 'not_found' });
  await give(0, { id, remove: true });
  expect(await allowances()).toBe(7500);
  // Saving under its own id keeps the name without a clash. The 750 is still given, yet pays
  // nothing once the component is off.
  await save('Risk', { id: component_id, calc: 'percent_of_basic', is_active: false });
  expect(await allowances()).toBe(0);
});

it('pays an allowance once that two computers gave to one person, at the later amount', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [first] = business.shops as [Shop, Shop];
    await hire(first, { monthly_salary: 100_000, start_date: '2020-01-01' });
    await business.settle();
    // No settle within the loop, so each computer gives the allowance unaware of the other: 20,000
    // on the first and 20,001 on the second.
    for (const [index, computer] of business.shops.entries()) {
      const employee = (await computer.call('hr.employees', { q: 'Amina' }))[0]!;
      const [housing] = await computer.call('payroll.components');
      await computer.call('payroll.setEmployeeComponent', {
        user_id: employee.user_id,
        component_id: housing!.id,
        value: 20_000 + index,
      });
    }
    await business.settle();
    for (const computer of business.shops) {
      const lines = await computer.call('payroll.preview', { from: '2025-01-01', to: '2025-01-31' });
      // Adding both up would give 40,001; the later amount alone is paid, and both computers agree
      // on it.
      expect(lines).toMatchObject([{ allowances: 20_001 }]);
    }
  } finally {
    await business.close();
  }
});

it('pays a 13th month once, though another computer changes it after that, and again where its payroll was withdrawn', async () => {
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  try {
    const [office, counter] = business.shops as [Shop, Shop];
    await hire(office, { monthly_salary: 100_000, start_date: '2020-01-01' });
    await business.settle();
    // Without an id this gives a new component; with one it changes what was given before.
    const give = async (computer: Shop, value: number, id?: number) => {
      const { user_id } = (await computer.call('hr.employees', { q: 'Amina' }))[0]!;
      const component = (await computer.call('payroll.components')).find(
        ({ code }) => code === 'thirteenth',
      )!;
      const given = { id, user_id, component_id: component.id, value };
      return computer.call('payroll.setEmployeeComponent', given);
    };
    const pay = async (computer: Shop, month: string) => {
      const { run } = await computer.call('payroll.create', { from: `${month}-01`, to: `${month}-28` });
      return computer.call('payroll.post', { id: run.id });
    };
    // Settles first, so both previews of April rest on the same data.
    const allowances = async () => {
      await business.settle();
      const next = { from: '2025-04-01', to: '2025-04-30' };
      const lines = await Promise.all(business.shops.map((shop) => shop.call('payroll.preview', next)));
      return lines.map(([line]) => line!.allowances);
    };

    await give(office, 90_000);
    await business.settle();
    await pay(office, '2025-02');
    const { id } = counter.db.prepare<{ id: number }>('SELECT id FROM employee_components').get()!;
    // The office has paid February, but the counter hasn't heard of it and can still change the
    // amount. After settling, the payment stands and the 95,000 is not owed on top; a further
    // change is refused.
    await give(counter, 95_000, id);
    expect(await allowances()).toEqual([0, 0]);
    await expect(give(counter, 96_000, id)).rejects.toMatchObject({ code: 'not_found' });

    // Only the office knows of the next one, and its payroll is the one too many.
    await give(office, 80_000);
    const { run } = await pay(office, '2025-03');
    // The counter pays March without knowing of the 80,000, which only the office's run contains.
    await pay(counter, '2025-03');
    expect(await allowances()).toEqual([0, 0]);
    await office.call('payroll.discard', { id: run.id });
    // With the office's run gone, nothing has paid the 80,000 any more, so it is due again on both
    // computers. The 13th month paid in February stays paid.
    expect(await allowances()).toEqual([80_000, 80_000]);
  } finally {
    await business.close();
  }
});
