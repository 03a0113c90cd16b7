import { addDays } from '../../../../shared/days.ts';
import { dayLength, hoursOn } from '../../../../shared/hr/workingHours.ts';
import type { ServiceContext } from '../../../context.ts';
import { approvedLeave } from '../leave/workingDays.ts';
import { hrSettings } from '../settings.ts';
import { daysWorked } from './attendance.ts';
import { paidLeave } from './paidLeave.ts';
import type { Period } from './records.ts';
import { statutoryOn } from './rulesInForce.ts';
import { WEEKS_BEFORE } from './shortWeeks.ts';

/** People stay on for some minutes, and may clock their breaks or not. */
const ABOUT_THE_SAME = 1.1;

/**
 * Who is paid by the hour, and gets more hours for a week with leave than for any of the weeks before. Leave counts on each day
 * on which the business works, and they may come on only some of these, or for less than a whole day.
 */
export function longLeave(ctx: ServiceContext, { from, to }: Period): { user_id: number }[] {
  const onLeave = approvedLeave(ctx, { from, to }, { paid: true });
  if (onLeave.size === 0 || !statutoryOn(ctx)) return [];
  const worked = daysWorked(ctx, { from: addDays(from, -7 * (WEEKS_BEFORE.length + 1)), to });
  const [firstArrival = to] = [...worked.values()].flatMap((days) => days.map(({ date }) => date)).sort();

  const weeks: (Period & { leaveOf: ReturnType<typeof paidLeave> })[] = [];
  for (let end = to; end >= from && end >= firstArrival; end = addDays(end, -7)) {
    const first = addDays(end, -6);
    const leaveOf = paidLeave(ctx, { from: first > from ? first : from, to: end });
    weeks.push({ from: first, to: end, leaveOf });
  }
  const usualHours = dayLength(hoursOn(hrSettings(ctx), to)) / 60;
  return ctx.db
    .prepare<{ user_id: number; day_hours: number | null }>(
      `SELECT user_id, day_hours FROM worker_profiles WHERE pay_model = 'hourly' AND deleted_at IS NULL`,
    )
    .all()
    .filter(({ user_id, day_hours }) => {
      const days = worked.get(user_id);
      if (!days || !onLeave.has(user_id)) return false;
      const dayHours = day_hours ?? usualHours;
      const hoursIn = (week: Period, before = 0) => {
        const [first, last] = [addDays(week.from, -7 * before), addDays(week.to, -7 * before)];
        return days.reduce(
          (sum, { date, minutes }) => sum + (date >= first && date <= last ? minutes / 60 : 0),
          0,
        );
      };
      return weeks.some((week) => {
        const leave = week.leaveOf(user_id, dayHours) * dayHours;
        // Whoever has begun lately may have no whole week to compare with.
        if (leave === 0 || days[0]!.date > addDays(week.from, -14)) return false;
        const usual = Math.max(...WEEKS_BEFORE.map((before) => hoursIn(week, before)));
        return usual > 0 && hoursIn(week) + leave > usual * ABOUT_THE_SAME;
      });
    })
    .map(({ user_id }) => ({ user_id }));
}
