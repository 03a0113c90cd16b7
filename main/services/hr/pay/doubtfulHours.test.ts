/*
 * Checks which days `doubtfulHours` asks about, by writing rows for one person straight into
 * `time_clock` and comparing the days that come back. The two tables cover single days and nights.
 * The last two tests also save entries through the `staff.correct` channel, since saving an entry
 * with unchanged times is what settles a question. Every test gets a new shop, so no rows carry
 * over.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addRow } from '../../../testing/addRow.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { updateSettings } from '../../settings/settings.ts';
import { doubtfulHours } from './doubtfulHours.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  // The rows are written in UTC. In another time zone an entry near midnight could fall on a
  // different day from the one expected.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
});
afterEach(() => {
  shop.close();
});

/**
 * Marks an entry as saved by somebody. The two cases with a forgotten clock-in differ in this
 * field alone, and it turns the answer from true to false.
 */
const CORRECTED = { edited_by: 1 };
/**
 * A deleted entry still counts as a sign of a press: at 12:00, in the middle of a stay from 08:00
 * to 17:00, it raises the question, at 08:10 it does not.
 */
const NOT_COUNTED = { deleted_at: '2026-03-03' };

// Each case gives a name, whether the day is asked about, and the entries. A stay of a few seconds
// is judged by what precedes it: 17:00:00 to 17:00:20 is doubtful five hours after the last
// clock-out, but 17:00:10 to 17:00:20 is not, ten seconds after one.
it.each<[string, boolean, [from: string, to: string | null, fields?: object][]]>([
  [
    'a day with a break',
    false,
    [
      ['08:00:00', '12:00:00'],
      ['13:00:00', '17:00:00'],
    ],
  ],
  ['a forgotten clock-out', true, [['08:00:00', null]]],
  [
    'a forgotten clock-in',
    true,
    [
      ['08:00:00', '12:00:00'],
      ['17:00:00', '17:00:20'],
    ],
  ],
  [
    'the same, once somebody has saved it',
    false,
    [
      ['08:00:00', '12:00:00'],
      ['17:00:00', '17:00:20', CORRECTED],
    ],
  ],
  [
    'one press too many',
    false,
    [
      ['08:00:00', '17:00:00'],
      ['17:00:10', '17:00:20'],
    ],
  ],
  [
    'a break that was clocked when it was over',
    true,
    [
      ['08:00:00', '13:00:00'],
      ['13:00:30', '17:00:00'],
    ],
  ],
  [
    'a press on another till in the middle of the day',
    true,
    [
      ['08:00:00', '17:00:00'],
      ['12:00:00', null, NOT_COUNTED],
    ],
  ],
  [
    'a second press on the way in',
    false,
    [
      ['08:00:00', '17:00:00'],
      ['08:10:00', null, NOT_COUNTED],
    ],
  ],
  [
    'hours that go on after corrected ones',
    true,
    [
      ['08:00:00', '16:00:00', CORRECTED],
      ['13:00:00', '17:00:00'],
    ],
  ],
  [
    'hours within corrected ones',
    false,
    [
      ['08:00:00', '17:00:00', CORRECTED],
      ['13:00:00', '17:00:00'],
    ],
  ],
  [
    'hours that two managers corrected on two computers',
    true,
    [
      ['08:00:00', '16:00:00', CORRECTED],
      ['13:00:00', '17:00:00', CORRECTED],
    ],
  ],
  [
    'the last of several stays that overlap corrected ones',
    true,
    [
      ['08:00:00', '16:00:00', CORRECTED],
      ['10:00:00', '12:00:00'],
      ['13:00:00', '17:00:00'],
    ],
  ],
])('asks about days that may lack a press: %s (%s)', (_, isAsked, entries) => {
  for (const [from, to, fields] of entries) {
    // Null has to stay null, for an entry that was never clocked out.
    const clock_out = to && `2026-03-02T${to}Z`;
    addRow(shop.db, 'time_clock', { user_id: 1, clock_in: `2026-03-02T${from}Z`, clock_out, ...fields });
  }
  const asked = doubtfulHours(shop.ctx(), { from: '2026-03-01', to: '2026-03-31' });
  expect(asked).toEqual(isAsked ? [{ user_id: 1, day: '2026-03-02' }] : []);
});

// A night is reported under the day of its clock-in: 17:00 on the 2nd to 08:00 on the 3rd gives
// the 2nd only. In the last case three stays of five, seven and seven hours, with seven hours off
// in the night, raise nothing.
it.each<[string, string[], [from: string, to: string][]]>([
  ['nobody clocked out in the evening', ['02'], [['02T17:00', '03T08:00']]],
  [
    'each press since a forgotten one said the opposite',
    ['02', '03'],
    [
      ['02T14:00', '02T18:00'],
      ['02T22:00', '03T10:00'],
      ['03T14:00', '03T18:00'],
    ],
  ],
  [
    'a barkeeper has been in from closing time to opening time since a forgotten press',
    ['02', '04', '05'],
    [
      ['02T17:00', '03T17:00'],
      ['04T01:30', '04T17:00'],
      ['05T01:30', '05T17:00'],
    ],
  ],
  [
    'long days with a short night between them are right',
    [],
    [
      ['02T10:00', '02T15:00'],
      ['02T18:00', '03T01:00'],
      ['03T08:00', '03T15:00'],
    ],
  ],
])('asks about nights that would be paid: %s', (_, days, entries) => {
  for (const [from, to] of entries)
    addRow(shop.db, 'time_clock', {
      user_id: 1,
      clock_in: `2026-03-${from}:00Z`,
      clock_out: `2026-03-${to}:00Z`,
    });
  const asked = doubtfulHours(shop.ctx(), { from: '2026-03-01', to: '2026-03-31' });
  expect(asked.map(({ day }) => day)).toEqual(days.map((day) => `2026-03-${day}`));
});

it('asks about a night that overlaps the next month in both, until somebody saves one of its entries as it is', async () => {
  // The two entries share 02:00 to 04:00 on 1 April. Both are marked as corrected, so that mark
  // alone does not settle an overlap.
  for (const [clock_in, clock_out] of [
    ['2026-03-31T20:00:00', '2026-04-01T04:00:00'],
    ['2026-04-01T02:00:00', '2026-04-01T06:00:00'],
  ] as const)
    addRow(shop.db, 'time_clock', { user_id: 1, clock_in, clock_out, ...CORRECTED });
  // A function, because the question is put again after each save. It gives one list of days per
  // month.
  const asked = () =>
    [
      { from: '2026-03-01', to: '2026-03-31' },
      { from: '2026-04-01', to: '2026-04-30' },
    ].map((month) => doubtfulHours(shop.ctx(), month).map(({ day }) => day));
  expect(asked()).toEqual([['2026-03-31'], ['2026-04-01']]);

  const [entry] = await shop.call('staff.entries', { from: '2026-03-31', to: '2026-03-31' });
  const save = (clock_out: string) =>
    shop.call('staff.correct', { ...entry!, clock_out, note: 'She showed me' });
  await save(entry!.clock_out!);
  expect(asked()).toEqual([[], []]);
  // An hour more changes the entry, which still overlaps the other one, so the earlier
  // confirmation no longer holds and both months ask again.
  await save('2026-04-01T05:00:00Z');
  expect(asked()).toEqual([['2026-03-31'], ['2026-04-01']]);
});

it('asks about the long nights of a guard until somebody saves one of them as it is', async () => {
  // Days are not padded, so `day` has to lie between 10 and 30 for both dates to be valid.
  const night = (day: number, from = '18:00', to = '08:00') => {
    const [clock_in, clock_out] = [`2026-03-${day}T${from}:00.000Z`, `2026-03-${day + 1}T${to}:00.000Z`];
    addRow(shop.db, 'time_clock', { user_id: 1, clock_in, clock_out });
  };
  night(10);
  night(12, '18:20', '08:10');
  night(20, '14:00', '05:00');
  const asked = () =>
    doubtfulHours(shop.ctx(), { from: '2026-03-01', to: '2026-03-31' }).map(({ day }) => day);
  expect(asked()).toEqual(['2026-03-10', '2026-03-12', '2026-03-20']);

  const [entry] = await shop.call('staff.entries', { from: '2026-03-10', to: '2026-03-10' });
  const save = (clock_out: string) =>
    shop.call('staff.correct', { ...entry!, clock_out, note: 'She showed me' });
  // Cut to eight hours, this night is no longer asked about, but that says nothing for the others.
  await save('2026-03-11T02:00:00Z');
  expect(asked()).toEqual(['2026-03-12', '2026-03-20']);
  // This save puts 08:00 back, and the next one leaves the entry as it is. That confirms a night
  // of 14 hours from 18:00, and with it the one on the 12th, which begins 20 minutes and ends 10
  // minutes later. The one on the 20th, 15 hours from 14:00, is still asked about.
  await save('2026-03-11T08:00:00Z');
  await save('2026-03-11T08:00:00Z');
  expect(asked()).toEqual(['2026-03-20']);
});
