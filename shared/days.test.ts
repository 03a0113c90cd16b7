/*
 * Checks day counts and the conversion between instants and local days, for zones with uneven
 * offsets, with clock changes and without a usable name.
 */
import { expect, it } from 'vitest';
import { addDays, daysBetween, dayWindow, knownZone, localDate, localMoment } from './days.ts';

it('counts days on the calendar', () => {
  expect(daysBetween('2024-03-01', '2024-02-28')).toBe(-2);
  expect(daysBetween('2026-03-28T23:00:00Z', '2026-03-30')).toBe(2);
  expect(addDays('2024-02-28', 2)).toBe('2024-03-01');
});

// St John's is 3 hours 30 minutes behind UTC in winter, so the millisecond before 03:30 still
// belongs to the old year.
it.each([
  ['Africa/Nairobi', '2025-05-04T22:00:00Z', '2025-05-05', '01:00'],
  ['Asia/Kathmandu', '2025-05-04T18:15:00Z', '2025-05-05', '00:00'],
  ['America/St_Johns', '2025-01-01T03:29:59.999Z', '2024-12-31', '23:59'],
  ['UTC', '2025-01-01T00:00:00Z', '2025-01-01', '00:00'],
])('reads the clock of %s', (zone, at, date, time) => {
  expect(localMoment(at, zone)).toEqual({ date, time });
});

// London's day lasts 23 hours and New York's 25. In Santiago the clocks skip midnight, so that day
// begins at 01:00 local time.
it.each([
  ['Africa/Lagos', '2025-05-02', '2025-05-01T23:00', '2025-05-02T23:00'],
  ['Europe/London', '2025-03-30', '2025-03-30T00:00', '2025-03-30T23:00'],
  ['America/New_York', '2025-11-02', '2025-11-02T04:00', '2025-11-03T05:00'],
  ['America/Santiago', '2025-09-07', '2025-09-07T04:00', '2025-09-08T03:00'],
])('finds where a day begins and ends in %s', (zone, day, start, end) => {
  expect(dayWindow(day, zone)).toEqual({ start: `${start}:00.000Z`, end: `${end}:00.000Z` });
});

it.each(['America/Santiago', 'America/Havana', 'Atlantic/Azores', 'Africa/Cairo', 'Pacific/Auckland'])(
  'starts every day of the year at its first instant in %s',
  (zone) => {
    for (let day = '2025-01-01'; day < '2026-01-01'; day = addDays(day, 1)) {
      // The millisecond before must still fall on the previous day; otherwise a start somewhere
      // later in the day would pass, too.
      const start = Date.parse(dayWindow(day, zone).start);
      expect([localDate(start - 1, zone), localDate(start, zone)]).toEqual([addDays(day, -1), day]);
    }
  },
);

it.each(['', null, 'Mars/Olympus'])('uses the computer’s own zone for %j', (zone) => {
  expect(knownZone(zone)).toBeUndefined();
  // `new Date` with separate numbers reads them in the computer's zone, so this holds wherever the
  // test runs. Month 4 is May.
  expect(localMoment(new Date(2026, 4, 10, 23, 30), zone)).toEqual({ date: '2026-05-10', time: '23:30' });
  expect(dayWindow('2026-05-10', zone).start).toBe(new Date(2026, 4, 10).toISOString());
});
