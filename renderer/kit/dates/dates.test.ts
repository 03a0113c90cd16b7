/*
 * Checks day ranges, names, ages and field texts against fixed moments with results worked out by
 * hand. Tests that depend on the present freeze it with fake timers, and those about a certain
 * zone set it before they convert anything. Many cases sit on both sides of a boundary, so
 * shifting a limit by one breaks them.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createTranslator } from '../../../shared/i18n/translator.ts';
import { configureFormatting } from '../../core/formatting.ts';
import { customRange, presetRange, rangeLabel } from './dateRange.ts';
import {
  ago,
  dayPartAt,
  dayPast,
  greetingPartAt,
  hourName,
  toIso,
  toLocal,
  weekdayName,
} from './dateWords.ts';

// Without this a frozen clock would carry over into the next test.
afterEach(() => vi.useRealTimers());

it('makes the presets end today, and takes an unknown key for the last week', () => {
  vi.useFakeTimers({ now: new Date('2026-03-14T12:00:00Z') });
  expect(presetRange('today')).toEqual({
    key: 'today',
    from: '2026-03-14',
    to: '2026-03-14',
    label: 'Today',
  });
  expect(presetRange('yesterday')).toMatchObject({ from: '2026-03-13', to: '2026-03-13' });
  // Both ends count: 8 to 14 March is seven days.
  for (const key of ['12', 'custom', '7']) {
    expect(presetRange(key)).toEqual({
      key: '7',
      from: '2026-03-08',
      to: '2026-03-14',
      label: 'Last 7 days',
    });
  }
  expect(customRange('2026-03-01', '2026-03-01').label).toBe('2026-03-01');
  expect(customRange('2026-03-01', '2026-03-02').label).toBe('2026-03-01 → 2026-03-02');
  expect(rangeLabel(createTranslator({ lang: 'en' }), { key: 'x', from: '', to: '', label: 'Easter' })).toBe(
    'Easter',
  );
});

it('says days, hours and ages in the reader’s language', () => {
  const french = createTranslator({ lang: 'fr' });
  const english = createTranslator({ lang: 'en' });
  expect(weekdayName(french, 'Monday')).toBe('lundi');
  expect(weekdayName(english, 'Monday', 'short')).toBe('Mon');
  expect(weekdayName(french, 'Payday')).toBe('Payday');
  // 12 % 12 makes midnight hour 0; the pattern takes it with one digit or two.
  expect(hourName(french, '12am')).toMatch(/^0?0 ?h$/);
  expect(hourName(french, '9AM')).toBe('9AM');

  vi.useFakeTimers({ now: new Date('2026-03-14T12:00:00Z') });
  const back = (days: number) => ago(new Date(Date.now() - days * 86_400_000).toISOString());
  // Tomorrow gives -1 days, which counts as today. Months begin at 60 days, and 75 / 30 = 2.5
  // rounds up to 3.
  expect([back(-1), back(1), back(59), back(60), back(75), ago(null)]).toEqual([
    'today',
    'yesterday',
    '59 days ago',
    '2 months ago',
    '3 months ago',
    'never',
  ]);
});

it('greets by the clock, never with "good night"', () => {
  const at = (time: string) => new Date(`2026-03-14T${time}:00`);
  // Hour 4 is night but lies before 12, so the greeting turns to morning; hour 21 turns to
  // evening.
  expect([dayPartAt(at('04:59')), greetingPartAt(at('04:59'))]).toEqual(['night', 'morning']);
  expect([dayPartAt(at('21:00')), greetingPartAt(at('21:00'))]).toEqual(['night', 'evening']);
});

// The New York rows lie around the spring change: 06:30Z is 01:30 at UTC-5, and an hour later it
// is 03:30 at UTC-4.
it.each([
  ['Africa/Lagos', '2026-03-14T23:30:00.000Z', '2026-03-15T00:30'],
  ['America/New_York', '2026-03-08T06:30:00.000Z', '2026-03-08T01:30'],
  ['America/New_York', '2026-03-08T07:30:00.000Z', '2026-03-08T03:30'],
])('brings a moment into a date-time field and back on the clock of %s', (timezone, iso, text) => {
  configureFormatting({ timezone });
  expect([toLocal(iso), toIso(text)]).toEqual([text, iso]);
  expect([toLocal(''), toLocal('soon'), toIso('')]).toEqual(['', '', undefined]);
});

it('keeps a moment that was not changed, also in the hour that comes twice when clocks go back', () => {
  configureFormatting({ timezone: 'America/New_York' });
  // Both show as 01:30 in New York, so only the second argument can tell them apart and bring back
  // the 20 seconds.
  const moments = ['2026-11-01T05:30:20.000Z', '2026-11-01T06:30:20.000Z'];
  expect(moments.map((iso) => toIso(toLocal(iso), iso))).toEqual(moments);
  expect(toIso('2026-11-01T03:30', moments[0])).toBe('2026-11-01T08:30:00.000Z');
});

it('takes a time that is still to come for that of yesterday, on the clock of the business', () => {
  configureFormatting({ timezone: 'America/New_York' });
  vi.useFakeTimers({ now: new Date('2027-01-01T14:00:00Z') });
  // 14:00Z is 09:00 in New York. A time equal to now stays today; only a later one moves back,
  // here across the year.
  expect(['08:59', '09:00', '18:00'].map((time) => dayPast('2027-01-01', time))).toEqual([
    '2027-01-01',
    '2027-01-01',
    '2026-12-31',
  ]);
  expect(dayPast('2026-12-30', '18:00')).toBe('2026-12-30');
});
