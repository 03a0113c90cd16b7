/*
 * Pins down how typed days, months and times are understood, with the current day passed in so
 * that the results don't depend on the clock. Tables cover the order of figures, the guessed year,
 * the limits and the guessed half of the day. A round trip then checks that what the writers
 * produce can be read back in many locales.
 */
import { expect, it } from 'vitest';
import { addMonths } from '../../../shared/days.ts';
import { readDay, readMonth, readTime, writeDay, writeMonth, writeTime } from './dateText.ts';

/**
 * In June, April is two months back, the furthest that a month without a year still stays in this
 * year. A later month here would turn "3/4" into a day of 2027.
 */
const TODAY = '2026-06-15';

// "3/4/85" gives 1985 because two digits reach at most 30 years ahead, to 2056. "3/4/202" fails
// for want of a four-digit year, and thirteen figures in a row fit no known length of date.
it.each([
  ['en-GB', '03/04/2026', '2026-04-03'],
  ['en-US', '03/04/2026', '2026-03-04'],
  ['en-US', '2026-04-03', '2026-04-03'],
  ['en-US', '3 apr 27', '2027-04-03'],
  ['de', '3.4.26', '2026-04-03'],
  ['zh', '26/4/3', '2026-04-03'],
  ['zh', '20260403', '2026-04-03'],
  ['en-GB', '030426', '2026-04-03'],
  ['en-GB', '03042026', '2026-04-03'],
  ['en-GB', '3/4', '2026-04-03'],
  ['en-GB', '3/4/85', '1985-04-03'],
  ['ar-EG', '٣/٤/٢٠٢٦', '2026-04-03'],
  ['en-GB', '29/02/2028', '2028-02-29'],
  ['en-GB', '29/02/2026', null],
  ['en-GB', '04/13/2026', null],
  ['en-GB', '3/4/202', null],
  ['en-GB', '3 Apx 12', null],
  ['en-GB', 'April 2026', null],
  ['en-GB', '6001240100011', null],
])('in %s reads "%s" as %s', (locale, typed, day) => expect(readDay(typed, locale, TODAY)).toBe(day));

// From November, September is two months back and stays in 2026, while February is nine back and
// moves to 2027. From February, December is ten ahead and so belongs to the year before.
it.each([
  ['2027-01-02', '30/12', '2026-12-30'],
  ['2027-02-20', '31 Dec', '2026-12-31'],
  ['2026-12-30', '5/1', '2027-01-05'],
  ['2026-11-02', '5/2', '2027-02-05'],
  ['2026-11-02', '5/9', '2026-09-05'],
])('on %s takes "%s" for %s', (today, typed, day) => {
  expect(readDay(typed, 'en-GB', today)).toBe(day);
  // A month alone must get the same year as a day in it.
  expect(readMonth(day.slice(5, 7), 'en-GB', today)).toBe(day.slice(0, 7));
});

// The holiday takes two steps: December lies after November, so it starts as 2025-12-25, then
// moves on a year at a time until it reaches `since`. Tomorrow's payment keeps its day past `max`,
// so that the field can report it as too late.
it.each([
  ['the first day of a report', '2026-12-30', '1/1', { since: '' }, '2026-01-01'],
  ['its last day', '2026-12-30', '31/1', { since: '2026-01-01' }, '2026-01-31'],
  ['a year’s last day', '2026-06-15', '31/12', { since: '2026-01-01' }, '2026-12-31'],
  ['last autumn', '2027-02-10', '1/11', { since: '' }, '2026-11-01'],
  ['a holiday of next year', '2026-11-02', '25/12', { since: '2027-01-01' }, '2027-12-25'],
  ['a period over the new year', '2026-12-30', '5/1', { since: '2026-12-01' }, '2027-01-05'],
  ['next month’s rent', '2026-12-30', '1/1', { happened: true }, '2027-01-01'],
  ['a payment of tomorrow', '2027-01-04', '5/1', { happened: true, max: '2027-01-04' }, '2027-01-05'],
  ['a receipt of last autumn', '2027-01-10', '15/10', { happened: true }, '2026-10-15'],
  ['a day with its year', '2026-12-30', '5/1/27', { since: '' }, '2027-01-05'],
  ['no day after the limit', '2026-12-30', '5/1', { max: '2026-12-30' }, '2026-01-05'],
  ['no day before the limit', '2026-12-01', '1/11', { min: '2026-12-01' }, '2027-11-01'],
])('takes a typed day for %s', (_, today, typed, limits, day) =>
  expect(readDay(typed, 'en-GB', today, limits)).toBe(day),
);

// Without `since`, January typed in December would be the coming one, 2027-01.
it('takes a typed month for a past one where only those count', () => {
  expect(readMonth('jan', 'en-GB', '2026-12-30', { since: '' })).toBe('2026-01');
});

it.each([
  ['1430', '14:30'],
  ['930', '09:30'],
  ['9', '09:00'],
  ['14h30', '14:30'],
  ['2:30 pm', '14:30'],
  ['12am', '00:00'],
  ['12 p', '12:00'],
  ['24:00', null],
  ['9:75', null],
  ['9:5', null],
  ['14 am', null],
  ['9 o’clock', null],
])('reads the time "%s" as %s', (typed, time) => expect(readTime(typed, 'en')).toBe(time));

// Distance goes around midnight: 01:30 is two and a half hours from 23:00, 13:30 nine and a half.
// A leading zero, as in "05:30", or a 24-hour locale rules out the guess.
it.each([
  ['en-US', '2:30', undefined, '14:30'],
  ['en-US', '5:30', '17:00', '17:30'],
  ['en-US', '5:30', '05:00', '05:30'],
  ['en-US', '5', '09:00', '05:00'],
  ['en-US', '12', '17:00', '12:00'],
  ['en-US', '1:30', '23:00', '01:30'],
  ['en-US', '05:30', '17:00', '05:30'],
  ['ar-EG', '٥:٣٠', '17:00', '17:30'],
  ['en-GB', '5:30', '17:00', '05:30'],
])('in %s takes "%s" in the place of %s for %s', (locale, typed, before, time) =>
  expect(readTime(typed, locale, before)).toBe(time),
);

it.each(
  'en en-GB en-NG en-CA fr fr-CA de es es-MX pt-BR ar ar-EG ar-SA ar-SY ha hi sw zh ru th tr'.split(' '),
)('reads back every day, month and time that it writes in %s', (locale) => {
  for (let step = 0; step < 12; step += 1) {
    const day = addMonths('2026-01-03', step);
    // The even hours include 00:05 and 12:05, which a 12-hour clock tells apart by the half of the
    // day alone.
    const time = `${String(step * 2).padStart(2, '0')}:05`;
    expect(readDay(writeDay(day, locale), locale, TODAY)).toBe(day);
    expect(readMonth(writeMonth(day.slice(0, 7), locale), locale, TODAY)).toBe(day.slice(0, 7));
    expect(readTime(writeTime(time, locale), locale)).toBe(time);
  }
});

// With 0 years ahead the latest year is 2026, so 48 falls back to 1948; the usual 30 would make it
// 2048.
it('takes two digits of a year of birth for a past one', () => {
  expect(['12/3/48', '12/3/26'].map((typed) => readDay(typed, 'en-GB', TODAY, { yearsAhead: 0 }))).toEqual([
    '1948-03-12',
    '2026-03-12',
  ]);
});
