import { expect, it } from 'vitest';
import { addDays, daysBetween, daysUntil } from './days.ts';

it('counts days on the calendar', () => {
  expect(daysBetween('2024-03-01', '2024-02-28')).toBe(-2);
  expect(daysBetween('2026-03-28T23:00:00Z', '2026-03-30')).toBe(2);
  expect(addDays('2024-02-28', 2)).toBe('2024-03-01');
});

it('counts the days left on the shop’s own clock', () => {
  const noon = new Date(2026, 4, 10, 12);
  expect(['2026-05-09', '2026-05-10', '2026-05-11', ''].map((day) => daysUntil(day, noon))).toEqual([
    -1,
    0,
    1,
    null,
  ]);
});
