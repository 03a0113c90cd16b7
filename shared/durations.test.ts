/*
 * Pins shift lengths to whole minutes that never fall below 0, and the wording of minutes and
 * hours.
 */
import { expect, it } from 'vitest';
import { formatDuration, shiftMinutes } from './durations.ts';

it('measures a shift in whole minutes', () => {
  // Six seconds short of the hour, so rounding down must give 59.
  const now = new Date('2026-01-01T09:59:54Z');
  const opened = '2026-01-01T09:00:00Z';
  expect(shiftMinutes(opened, null, now)).toBe(59);
  expect(shiftMinutes(opened, '2026-01-01T08:00:00Z', now)).toBe(0);
  expect(shiftMinutes('long ago', null, now)).toBe(0);
});

it('words a duration', () => {
  expect([0, 60, 61, 1500].map(formatDuration)).toEqual(['0 min', '1 h', '1 h 1 min', '25 h']);
});
