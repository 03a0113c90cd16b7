/*
 * Checks the count of working days and the yearly leave entitlement against fixed dates around
 * 2026.
 */
import { expect, it } from 'vitest';
import { leaveEntitlement, workingDaysBetween } from './leave.ts';

// 2 March 2026 is a Monday. The whole year has 52 weeks with 260 working days and an odd Thursday.
// Only Friday 25 December comes off, as the 26th is a Saturday and 1 January 2027 lies outside.
it.each([
  ['2026-03-02', '2026-03-08', {}, 5],
  ['2026-03-02', '2026-03-08', { holidays: ['2026-03-04'] }, 4],
  ['2026-03-02', '2026-03-08', { workdays: [1, 2, 3, 4, 5, 6] }, 6],
  ['2026-03-07', '2026-03-09', { half_day: true }, 0.5],
  ['2026-03-07', '2026-03-08', { half_day: true }, 0],
  ['2026-03-03', '2026-03-02', {}, 0],
  ['2026-01-01', '2026-12-31', { holidays: ['2026-12-25', '2026-12-26', '2027-01-01'] }, 260],
])('from %s to %s with %j there are %f working days', (from, to, options, want) => {
  expect(workingDaysBetween(from, to, options)).toBe(want);
});

// From 15 October 78 of 365 days are left: 20 × 78 ÷ 365 is 4.27, which rounds to 4.5.
it.each([
  [{ start_date: '2026-07-01' }, 10],
  [{ start_date: '2026-10-15' }, 4.5],
  [{ start_date: '2026-04-01', days_per_year: 21 }, 16],
  [{ start_date: '2020-01-01' }, 20],
  [{ start_date: '2020-01-01', end_date: '2026-01-18' }, 1],
  [{ start_date: '2027-01-01', carried_over: 2 }, 2],
  [{ start_date: '2026-10-01', earlier: [{ start_date: '2020-01-01', end_date: '2026-06-30' }] }, 15],
  [{ start_date: '2026-05-01', earlier: [{ start_date: null, end_date: '2026-06-30' }] }, 20],
  [{ carried_over: 8, carry_over_cap: 5 }, 25],
  [{ carried_over: -3 }, 20],
])('with %j a person has %f days of leave', (fields, want) => {
  const year = { days_per_year: 20, year_start: '2026-01-01', year_end: '2026-12-31' };
  expect(leaveEntitlement({ ...year, ...fields })).toBe(want);
});
