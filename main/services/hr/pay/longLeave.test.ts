/*
 * Checks which people `longLeave` names for one month. Each case becomes a person with the same
 * shift on fixed weekdays and a stretch of leave without shifts; the ids that come back are turned
 * into case names again and compared with the cases marked `asked`.
 */
import { expect, it, onTestFinished } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { addRow } from '../../../testing/addRow.ts';
import { hire, openHrShop } from '../../../testing/hr.ts';
import { updateSettings } from '../../settings/settings.ts';
import { longLeave } from './longLeave.ts';

/**
 * Weeks are counted back from the 31st, a Tuesday, so they run from Wednesday to Tuesday.
 */
const MARCH = { from: '2026-03-01', to: '2026-03-31' };
type Case = Pick<Partial<ChannelInput<'hr.saveEmployee'>>, 'pay_model' | 'day_hours'> & {
  days: number[];
  until: string;
  leave: { start_date: string; end_date: string };
  /**
   * First day with shifts. From 4 March, the weeks with leave begin on the 4th and 11th, and
   * neither has 14 days of work before it.
   */
  since?: string;
  asked?: boolean;
};

/**
 * Monday to Friday, which falls into two of those weeks: two days before the 11th, three from it
 * on.
 */
const WEEK_OFF = { start_date: '2026-03-09', end_date: '2026-03-13' };

it('asks about leave that pays people by the hour for more than they usually work', async () => {
  const shop = openHrShop();
  onTestFinished(() => shop.close());
  // Clock times are written below without a zone, so local days have to equal UTC days.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  const [type] = await shop.call('leave.types');
  // 1 is Monday.
  const cases: Record<string, Case> = {
    'a whole week': { days: [1, 2, 3, 4, 5], until: '16:30', leave: WEEK_OFF },
    'three days a week': { days: [1, 3, 5], until: '17:00', leave: WEEK_OFF, asked: true },
    'on one of three days': {
      days: [1, 3, 5],
      until: '17:00',
      leave: { ...WEEK_OFF, end_date: '2026-03-09' },
    },
    'in the mornings': { days: [1, 2, 3, 4, 5], until: '13:00', leave: WEEK_OFF, asked: true },
    'in the mornings, as recorded': { days: [1, 2, 3, 4, 5], until: '13:00', day_hours: 4, leave: WEEK_OFF },
    'since the week before': { days: [1, 2, 3, 4, 5], until: '17:00', since: '2026-03-04', leave: WEEK_OFF },
    'by salary': { days: [1, 3, 5], until: '17:00', pay_model: 'salary', leave: WEEK_OFF },
  };
  const names = new Map<number, string>();
  for (const [full_name, one] of Object.entries(cases)) {
    // Null lets the usual hours of the settings count as a day of leave, unless the case brings
    // its own.
    const {
      days,
      until,
      leave,
      day_hours,
      since = '2026-01-26',
      pay_model = 'hourly',
    } = { day_hours: null, ...one };
    const user_id = await hire(shop, { full_name, pay_model, day_hours, start_date: '2025-01-01' });
    names.set(user_id, full_name);
    for (let day = since; day <= MARCH.to; day = addDays(day, 1)) {
      const isOff = day >= leave.start_date && day <= leave.end_date;
      // A bare date is parsed as UTC midnight, so only the UTC weekday is right on every computer.
      if (days.includes(new Date(day).getUTCDay()) && !isOff)
        addRow(shop.db, 'time_clock', { user_id, clock_in: `${day}T09:00`, clock_out: `${day}T${until}` });
    }
    await shop.call('leave.request', { ...leave, user_id, leave_type_id: type!.id });
  }
  const asked = Object.keys(cases).filter((name) => cases[name]?.asked);
  expect(longLeave(shop.ctx(), MARCH).map(({ user_id }) => names.get(user_id))).toEqual(asked);
  // Leave of a month that was paid is no longer asked about.
  expect(longLeave(shop.ctx(), { from: '2026-04-01', to: '2026-04-30' })).toEqual([]);
});
