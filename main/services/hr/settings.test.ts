/*
 * Saves HR settings through the channel and reads them back, to pin down how a patch is merged,
 * refused and dated. The first tests use one fresh shop each and cover merging, tax rules and
 * rights. The later ones cover working hours that change from a given day, which depend on what is
 * unpaid and on what another computer saved meanwhile.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { hoursOn } from '../../../shared/hr/workingHours.ts';
import { insertRow } from '../../db/rows.ts';
import { clerkWith, openHrShop } from '../../testing/hr.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { setSetting } from '../settings/options.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

it('changes only what is sent, and tidies it', async () => {
  const before = (await shop.call('hr.settings')).settings;
  // The days come back sorted and without the double 1. The service itself only drops empty tasks,
  // so the spaces have to be trimmed before it sees them. An undefined field counts as not sent.
  await shop.call('hr.saveSettings', {
    workdays: [5, 1, 1, 3],
    onboarding_tasks: [' Keys ', ' '],
    warn_days: undefined,
  });
  expect((await shop.call('hr.settings')).settings).toEqual({
    ...before,
    workdays: [1, 3, 5],
    onboarding_tasks: ['Keys'],
  });
});

it('keeps a removed scheme removed, until the rules go back to the preset', async () => {
  await shop.call('hr.saveSettings', { country: 'ng', rules: { housing_fund: null } });
  // This patch carries no rules, so the null that removes the housing fund must survive the merge
  // with what is stored.
  await shop.call('hr.saveSettings', { grace_minutes: 5 });
  expect(await shop.call('hr.settings')).toMatchObject({
    rules: { housing_fund: null, pension: { employee: 0.08 } },
    preset: { housing_fund: { employee: 0.025 } },
  });
  // Null for the rules as a whole drops the shop's own changes, whereas null for one scheme
  // removes that scheme.
  await shop.call('hr.saveSettings', { rules: null });
  const { rules, preset } = await shop.call('hr.settings');
  expect(rules).toEqual(preset);
});

it.each([0, 2, 3])('withholds the same Nigerian tax in a shop with %i decimals', async (decimal_places) => {
  await shop.call('settings.update', { currency: 'NGN', decimal_places });
  await shop.call('hr.saveSettings', { country: 'NG' });
  // Amounts are in the smallest unit. With 2 decimals the factor is 100, so a basic of 300,000 is
  // sent as 30,000,000 and the tax is 6,395,000.
  const naira = 10 ** decimal_places;
  expect(
    await shop.call('payroll.rulesPreview', { monthly_basic: 300_000 * naira, allowances: 200_000 * naira }),
  ).toMatchObject({ tax: 63_950 * naira });
});

// The day ends at 17:00 by default, so a start at 17:00 leaves no working day: the end must be
// later than the start. In the second row the last tax band stops at 100, which leaves higher pay
// without a band.
it.each([
  [{ day_start: '17:00' }, 'errors.hr.working_day_times'],
  [{ rules: { bands: [{ up_to: 100, rate: 0.1 }] } }, 'errors.payroll.last_band_open'],
])('refuses %j and stores nothing', async (patch, key) => {
  const before = await shop.call('hr.settings');
  await expect(shop.call('hr.saveSettings', patch)).rejects.toMatchObject({ key });
  expect(await shop.call('hr.settings')).toEqual(before);
});

it('leaves the tax rules and the payslip note to those who set up payroll', async () => {
  const clerk = await clerkWith(shop, 'leave.manage');
  await shop.call('hr.saveSettings', { workdays: [1] }, clerk);
  // An empty note and null rules count as sent, because the check for the payroll right looks only
  // for undefined.
  for (const patch of [{ payslip_note: '' }, { rules: null }, { country: 'NG' }]) {
    await expect(shop.call('hr.saveSettings', patch, clerk)).rejects.toMatchObject({ code: 'forbidden' });
  }
});

it('lets each of two computers that were apart change its own hours from its own day on', async () => {
  // Only the date is faked, so real timers still run for whatever waits on them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-20T12:00:00Z') });
  const business = await openSyncedShops(2, { modules: ['hr_payroll'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    await business.close();
  });
  const [office, branch] = business.shops as [Shop, Shop];
  const user_id = office.ctx().user!.id;
  // Earlier hours are kept only if some day is unpaid. With no payroll yet, that day comes from
  // the first clock-in, which here lies before both changes.
  insertRow(office.ctx(), 'time_clock', { user_id, clock_in: '2026-03-02T08:00:00Z' });
  await business.settle();
  // Nothing is settled between the two saves, so neither computer knows of the other's change when
  // it stores its own.
  await office.call('hr.saveSettings', { day_end: '18:00', hours_from: '2026-03-10' });
  await branch.call('hr.saveSettings', { overtime_multiplier: 2, hours_from: '2026-03-12' });
  await business.settle();
  for (const { call } of business.shops) {
    const { settings } = await call('hr.settings');
    const on = (day: string) => {
      const { day_end, overtime_multiplier } = hoursOn(settings, day);
      return [day_end, overtime_multiplier];
    };
    // The 9th is before both changes. The 10th and 11th have only the office's later closing, and
    // from the 12th the branch's multiplier of 2 counts as well.
    expect(['2026-03-09', '2026-03-10', '2026-03-11', '2026-03-12'].map(on)).toEqual([
      ['17:00', 1.5],
      ['18:00', 1.5],
      ['18:00', 1.5],
      ['18:00', 2],
    ]);
  }
});

it('keeps the earlier working hours that another version stored', async () => {
  const earlier_hours = [
    {
      workdays: [1, 2],
      day_start: '08:00',
      day_end: '12:00',
      grace_minutes: 0,
      overtime_multiplier: 2,
      last_day: '2026-03-31',
    },
  ];
  // Written straight to the store in the plain form, without the form that a save writes now.
  // Saving an unrelated field converts the hours, and they must read back the same.
  setSetting(shop.db, 'hr', { earlier_hours });
  await shop.call('hr.saveSettings', { warn_days: 9 });
  expect((await shop.call('hr.settings')).settings.earlier_hours).toEqual(earlier_hours);
});
