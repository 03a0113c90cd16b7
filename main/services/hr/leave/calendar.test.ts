/*
 * Checks the leave calendar and the iCalendar file made from it. The first test looks at which
 * entries a reader gets and on which dates. The second captures the file instead of saving it,
 * reads it with ical.js and then checks the raw text for escaping, time stamp and line length.
 */
import ICAL from 'ical.js';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { hire, openHrShop } from '../../../testing/hr.ts';
import type { Shop } from '../../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

it('shows birthdays and anniversaries of both years to HR only, and 29 February on the 28th', async () => {
  // Somebody who started in December 2025 has no anniversary that year, and the one in December
  // 2026 lies outside the range.
  await hire(shop, { date_of_birth: '1996-02-29', start_date: '2025-12-15' });
  await hire(shop, { full_name: 'Tunde Ade', start_date: '2020-12-10' });
  await shop.call('leave.saveHoliday', { holiday_date: '2025-12-25', name: 'Christmas' });
  const range = { from: '2025-12-01', to: '2026-02-28' };
  expect(
    (await shop.call('leave.calendar', range)).map(({ date, kind, title }) => [date, kind, title]),
  ).toEqual([
    ['2025-12-10', 'anniversary', 'Tunde Ade · 5'],
    ['2025-12-25', 'holiday', 'Christmas'],
    ['2026-02-28', 'birthday', 'Amina Bello'],
  ]);
  expect(await shop.call('leave.calendar', range, { as: 'cashier' })).toMatchObject([{ kind: 'holiday' }]);
});

it('writes holidays and approved leave into a file that another program reads', async () => {
  // Commas, semicolons and a backslash need escaping, while the Arabic text and the emoji take
  // several bytes a character and force the line to be folded.
  const name = `Bello, Amina; \\ ${'عائشة '.repeat(12)}🌴`;
  const user_id = await hire(shop, { full_name: name, date_of_birth: '1990-06-10' });
  const leave = { leave_type_id: 1, start_date: '2025-05-30', end_date: '2025-06-04' };
  await shop.call('leave.request', { ...leave, user_id });
  // The cashier's own request stays pending, so it must be missing from the file, as must the
  // birthday on 10 June.
  await shop.call('leave.request', leave, { as: 'cashier' });
  await shop.call('leave.saveHoliday', { holiday_date: '2025-06-30', name: 'Eid\r\nEND:VEVENT' });
  let file = '';
  shop.platform.saveFile = async ({ contents }) => {
    file = String(contents);
    return { path: null, canceled: true };
  };
  await shop.call('leave.calendarFile', { from: '2025-06-01', to: '2025-06-30' });

  const events = ICAL.Component.fromString(file)
    .getAllSubcomponents('vevent')
    .map((event) => new ICAL.Event(event));
  // Leave that began before the range keeps its real start. Each end is the day after the last
  // day, as iCalendar expects.
  expect(events.map((event) => [event.summary, String(event.startDate), String(event.endDate)])).toEqual([
    [`${name} · Annual leave`, '2025-05-30', '2025-06-05'],
    ['Eid\nEND:VEVENT', '2025-06-30', '2025-07-01'],
  ]);
  // The parser forgives these faults; calendars on phones may not.
  expect(file).toContain('SUMMARY:Bello\\, Amina\\; \\\\ ');
  expect(file).toMatch(/^DTSTAMP:\d{8}T\d{6}Z\r$/m);
  expect(file.split('\r\n').filter((line) => Buffer.byteLength(line) > 75)).toEqual([]);
});
