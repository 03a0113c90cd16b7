import { afterEach, beforeEach, expect, it } from 'vitest';

import { clerkWith, openHrShop } from '../../testing/hr.ts';
import type { Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

it('changes only what is sent, and tidies it', async () => {
  const before = (await shop.call('hr.settings')).settings;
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
  await shop.call('hr.saveSettings', { grace_minutes: 5 });
  expect(await shop.call('hr.settings')).toMatchObject({
    rules: { housing_fund: null, pension: { employee: 0.08 } },
    preset: { housing_fund: { employee: 0.025 } },
  });
  await shop.call('hr.saveSettings', { rules: null });
  const { rules, preset } = await shop.call('hr.settings');
  expect(rules).toEqual(preset);
});

it.each([0, 2, 3])('withholds the same Nigerian tax in a shop with %i decimals', async (decimal_places) => {
  await shop.call('settings.update', { currency: 'NGN', decimal_places });
  await shop.call('hr.saveSettings', { country: 'NG' });
  const naira = 10 ** decimal_places;
  expect(
    await shop.call('payroll.rulesPreview', { monthly_basic: 300_000 * naira, allowances: 200_000 * naira }),
  ).toMatchObject({ tax: 63_950 * naira });
});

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
  for (const patch of [{ payslip_note: '' }, { rules: null }, { country: 'NG' }]) {
    await expect(shop.call('hr.saveSettings', patch, clerk)).rejects.toMatchObject({ code: 'forbidden' });
  }
});
