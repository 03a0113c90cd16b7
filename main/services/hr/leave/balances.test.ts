/*
 * Exercises leave balances, bookings, carry-over, holidays and leave types through the service
 * channels, so permission checks, storage and arithmetic run together. Each test opens its own
 * shop, hires people, books or adjusts leave, and reads the result back with leave.balances or a
 * related channel. The expected figures rest on 20 days a year for the type under test and on a
 * leave year that starts in January until a test changes the setting.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { hire, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';

const ANNUAL = 1;

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

/**
 * The first line of the answer is taken to be the annual type, as the lines come in order of type
 * id.
 */
const annual = async (user_id: number, on: string) => (await shop.call('leave.balances', { user_id, on }))[0];
const book = (user_id: number, start_date: string, end_date: string) =>
  shop.call('leave.request', { user_id, leave_type_id: ANNUAL, start_date, end_date });

it('gives a joiner their share, and counts leave whole in the leave year in which it starts', async () => {
  const id = await hire(shop, { start_date: '2025-07-01' });
  // Monday 29 December to Friday 9 January holds 10 working days. All 10 count in 2025, although
  // most of them fall in 2026.
  await book(id, '2025-12-29', '2026-01-09');
  // The 1.25 days are rounded up to 1.5, so 2025 ends with 10 + 1.5 - 10 = 1.5 days.
  await shop.call('leave.adjust', {
    user_id: id,
    leave_type_id: ANNUAL,
    days: 1.25,
    reason: 'Sunday',
    leave_year: 2025,
  });
  expect(await annual(id, '2025-12-31')).toMatchObject({
    entitled: 10,
    adjusted: 1.5,
    taken: 10,
    remaining: 1.5,
  });
  expect(await annual(id, '2026-01-05')).toMatchObject({
    entitled: 20,
    adjusted: 0,
    taken: 0,
    remaining: 20,
  });

  await shop.call('hr.saveSettings', { leave_year_start_month: 4 });
  // With an April start, 31 March 2026 still belongs to the year that began in April 2025.
  // Somebody who joined on 1 July has 9 of its 12 months, hence 15 of 20 days.
  expect(await annual(id, '2026-03-31')).toMatchObject({ entitled: 15, taken: 10 });
  expect(await annual(id, '2026-04-01')).toMatchObject({ entitled: 20, taken: 0 });
});

it('carries what is left up to the cap, once, and nothing for those who have left', async () => {
  const [rested, tired, gone] = [await hire(shop), await hire(shop), await hire(shop, { status: 'left' })];
  // These dates hold 17 working days, which leaves 3 of 20. The person without a booking has 20
  // left and is held to the cap of 5.
  await book(rested, '2025-06-02', '2025-06-24');
  expect(await shop.call('leave.carryOver', { from_year: 2025 })).toEqual({ carried: 2 });
  expect(await shop.call('leave.carryOver', { from_year: 2025 })).toEqual({ carried: 0 });
  const carried = await Promise.all([rested, tired, gone].map((id) => annual(id, '2026-01-01')));
  expect(carried.map((line) => line?.adjusted)).toEqual([3, 5, 0]);
  const thisYear = new Date().getFullYear();
  // Without a year, the run goes from the previous leave year into the current one. The total
  // stays 5 whether or not that pair of years was carried above.
  await shop.call('leave.carryOver', {});
  expect((await annual(tired, `${thisYear}-06-01`))?.adjusted).toBe(5);
});

it('goes on showing what somebody who has left was still owed on their last day', async () => {
  const user_id = await hire(shop, { start_date: '2020-01-01' });
  await shop.call('hr.offboard', { user_id, end_date: '2025-12-31', reason: 'resigned' });
  // No leave year is given, so the adjustment goes to the year of the last day worked, 2025. The
  // balance read without a date uses the same day: 20 - 2 = 18.
  await shop.call('leave.adjust', { user_id, leave_type_id: ANNUAL, days: -2, reason: 'Paper list' });
  expect((await shop.call('leave.balances', { user_id }))[0]).toMatchObject({ entitled: 20, remaining: 18 });
  // The second employment covers half of 2026, so it earns 10 days.
  await shop.call('hr.rehire', { user_id, start_date: '2026-07-01' });
  expect((await shop.call('leave.balances', { user_id, on: '2026-12-31' }))[0]).toMatchObject({
    entitled: 10,
  });
});

it('counts no leave that was booked beyond somebody’s last day', async () => {
  const user_id = await hire(shop, { start_date: '2020-01-01' });
  // All of this lies after the last day and drops out of the balance. Of the next booking only 26,
  // 27 and 30 June remain, which gives the 3 days taken.
  await book(user_id, '2025-08-04', '2025-08-15');
  await book(user_id, '2025-06-26', '2025-07-02');
  await shop.call('hr.offboard', { user_id, end_date: '2025-06-30', reason: 'resigned' });
  expect((await shop.call('leave.balances', { user_id }))[0]).toMatchObject({
    entitled: 10,
    taken: 3,
    remaining: 7,
  });
});

it('shows a cashier their own balances and nobody else’s', async () => {
  const as = { as: 'cashier' } as const;
  expect(await shop.call('leave.balances', undefined, as)).toHaveLength(6);
  await expect(shop.call('leave.balances', { user_id: await hire(shop) }, as)).rejects.toMatchObject({
    code: 'forbidden',
  });
});

it('shows people what they have booked in the next leave year', async () => {
  const as = { as: 'cashier' } as const;
  const ahead = async () => (await shop.call('hr.me', undefined, as)).booked_ahead;
  expect(await ahead()).toBeNull();
  const year = new Date().getFullYear() + 1;
  // Seven days in a row hold five working days whatever weekday 1 March falls on, so the test
  // holds in any year.
  const week = { start_date: `${year}-03-01`, end_date: `${year}-03-07` };
  await shop.call('leave.request', { leave_type_id: ANNUAL, ...week }, as);
  expect(await ahead()).toMatchObject({
    start: `${year}-01-01`,
    balances: [{ leave_type_id: ANNUAL, pending: 5, remaining: 15 }],
  });
});

it('takes holidays out of the working days, and frees the date of a removed one', async () => {
  const christmas = { holiday_date: '2025-12-25', name: 'Christmas' };
  const week = async () =>
    (await shop.call('leave.days', { start_date: '2025-12-22', end_date: '2025-12-28' })).days;
  // Christmas 2025 is a Thursday, so the week from Monday to Sunday drops from 5 working days to
  // 4.
  const { id } = await shop.call('leave.saveHoliday', christmas);
  expect(await week()).toBe(4);
  await expect(shop.call('leave.saveHoliday', christmas)).rejects.toMatchObject({
    key: 'errors.leave.holiday_exists',
  });
  await shop.call('leave.saveHoliday', { ...christmas, id, remove: true });
  expect(await week()).toBe(5);
  await shop.call('leave.saveHoliday', christmas);
  expect(await shop.call('leave.holidays', { year: 2025 })).toMatchObject([christmas]);
});

it('keeps leave types apart by their code, in any script, and hides one that is switched off', async () => {
  const save = (name: string, more = {}) =>
    shop.call('leave.saveType', { name, days_per_year: 2.25, ...more });
  // Both spellings reduce to the code study_leave_exam. A type that is switched off still holds
  // its code, so the second save is refused.
  await save('Study Leave (exam)', { is_active: false });
  await expect(save('study leave: exam')).rejects.toMatchObject({ key: 'errors.leave.type_exists' });
  await save('إجازة حج');
  await save('إجازة زواج');
  // The six types present from the start and the two Arabic ones are listed. The inactive type
  // appears only on request, with its 2.25 days rounded to 2.5.
  expect(await shop.call('leave.types')).toHaveLength(8);
  expect((await shop.call('leave.types', { include_inactive: true }))[6]).toMatchObject({
    code: 'study_leave_exam',
    days_per_year: 2.5,
  });
});
