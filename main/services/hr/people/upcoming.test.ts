/*
 * Checks which dates are announced on a given day and which reminders are stored. Each test gets a
 * shop of its own, closed afterwards along with the return to real time. One test moves the clock
 * and asks through the channel, the other runs the reminders directly and reads the notifications
 * table.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { hire, openHrShop, SMALL_PDF } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';
import { remindHr } from './upcoming.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

// The window includes both ends: from 1 June, 8 June is announced and 9 June is not. A birth or
// start on 29 February falls on the 28th in a year without that day.
it.each([
  ['2025-12-28', '2020-01-02', { on: '2026-01-02', years: 6 }],
  ['2025-06-01', '2024-06-01', { on: '2025-06-01', years: 1 }],
  ['2025-06-01', '2024-06-08', { on: '2025-06-08', years: 1 }],
  ['2025-06-01', '2024-06-09', null],
  ['2025-06-01', '2024-05-31', null],
  ['2027-02-25', '2024-02-29', { on: '2027-02-28', years: 3 }],
  ['2028-02-25', '2024-02-29', { on: '2028-02-29', years: 4 }],
])('on %s, a birth or start on %s is announced as %j', async (today, day, expected) => {
  // Only Date is faked, so timers that the awaited calls may need keep running.
  vi.useFakeTimers({ now: new Date(`${today}T12:00:00Z`), toFake: ['Date'] });
  await hire(shop, { start_date: day, date_of_birth: day });
  // Zero years is no anniversary, so this person must not appear in either list.
  await hire(shop, { full_name: 'Starts today', start_date: today });
  expect(await shop.call('hr.upcoming')).toMatchObject({
    birthdays: expected ? [{ on: expected.on }] : [],
    anniversaries: expected ? [expected] : [],
  });
});

it('reminds once of each expiry and probation end, and again when the date moves', async () => {
  const user_id = await hire(shop, { probation_end: '2020-03-01' });
  // Long past, far ahead and without a date: only the first leads to a notice.
  for (const expires_on of ['2020-01-01', '2999-01-01', null]) {
    await shop.call('hr.addDocument', { user_id, kind: 'id', title: 'Permit', data: SMALL_PDF, expires_on });
  }
  remindHr(shop.ctx(null));
  // The same person with a new date; the second run must add this one notice and repeat neither of
  // the others.
  await hire(shop, { user_id, probation_end: '2020-04-01' });
  remindHr(shop.ctx(null));
  expect(shop.db.prepare(`SELECT title FROM notifications WHERE kind = 'hr.due' ORDER BY id`).all()).toEqual([
    { title: 'Permit (Amina Bello): expiry date Jan 1, 2020' },
    { title: 'Amina Bello: end of probation on Mar 1, 2020' },
    { title: 'Amina Bello: end of probation on Apr 1, 2020' },
  ]);
});
