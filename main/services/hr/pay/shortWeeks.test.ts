/*
 * Builds nine weeks of clock entries for three people and checks which of their weeks are asked
 * about. The expectations build on each other: each holiday or leave fills one gap, which makes
 * the week after it comparable.
 */
import { expect, it, onTestFinished } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { addRow } from '../../../testing/addRow.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import { updateSettings } from '../../settings/settings.ts';
import { shortWeeks } from './shortWeeks.ts';

/**
 * Four whole weeks, from a Monday to a Sunday. The entries begin five weeks earlier, so the week
 * from 9 March is the first with six weeks before it.
 */
const MARCH = { from: '2026-03-02', to: '2026-03-29' };

it('asks about a week with fewer days than usual, unless they had leave or it was a holiday', async () => {
  const shop = openHrShop();
  onTestFinished(() => shop.close());
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  const people = { hourly: 0, salary: 0 };
  for (const pay_model of ['hourly', 'salary'] as const) {
    const user_id = await hire(shop, { full_name: pay_model, pay_model, start_date: '2025-01-01' });
    people[pay_model] = user_id;
    // Nights from Monday to Friday with a break after midnight, but for some days in March. On the 25th nobody came.
    const missed = pay_model === 'hourly' ? ['2026-03-09', '2026-03-19'] : ['2026-03-10'];
    for (let week = '2026-01-26'; week <= MARCH.to; week = addDays(week, 7))
      for (const day of [0, 1, 2, 3, 4].map((offset) => addDays(week, offset))) {
        if ([...missed, '2026-03-25'].includes(day)) continue;
        const next = addDays(day, 1);
        addRow(shop.db, 'time_clock', { user_id, clock_in: `${day}T20:00`, clock_out: `${next}T00:30` });
        addRow(shop.db, 'time_clock', { user_id, clock_in: `${next}T01:00`, clock_out: `${next}T05:00` });
      }
  }
  // Whoever works four days and has four off comes on three or four days of a week.
  const guard = await hire(shop, { full_name: 'guard', pay_model: 'hourly', start_date: '2025-01-01' });
  // In the week from 9 March the guard comes on three days instead of four, but so it was in the
  // week from 26 January, so four isn't their usual number.
  for (let first = '2026-01-24'; first <= MARCH.to; first = addDays(first, 8))
    for (const day of [0, 1, 2, 3].map((offset) => addDays(first, offset)))
      addRow(shop.db, 'time_clock', { user_id: guard, clock_in: `${day}T07:00`, clock_out: `${day}T19:00` });
  const asked = () => shortWeeks(shop.ctx(), MARCH).map(({ user_id, from }) => [user_id, from]);
  // The hourly worker also missed the 19th, but the week before that one is itself short and can't
  // serve as a comparison.
  expect(asked()).toEqual([[people.hourly, '2026-03-09']]);
  await shop.call('leave.saveHoliday', { holiday_date: '2026-03-09', name: 'Day off' });
  // With the 9th accounted for, the week from the 16th has six full weeks before it and stands out
  // with four days of five.
  expect(asked()).toEqual([[people.hourly, '2026-03-16']]);
  const [type] = await shop.call('leave.types');
  const leave = { user_id: people.hourly, leave_type_id: type!.id };
  await shop.call('leave.request', { ...leave, start_date: '2026-03-19', end_date: '2026-03-19' });
  // The week from the 23rd isn't asked about either: nobody came on the 25th, though two people
  // had on the 18th, so that day counts as closed.
  expect(asked()).toEqual([]);
  // A mistyped year doesn't hold up the answer.
  expect(shortWeeks(shop.ctx(), { ...MARCH, from: '0026-03-02' })).toEqual([]);
});
