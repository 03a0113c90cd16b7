import type { ServiceContext } from '../../../context.ts';
import { approvedLeave } from '../leave/workingDays.ts';
import { daysWorked } from './attendance.ts';
import type { Period } from './records.ts';

/**
 * Counts somebody's working days of paid leave in a period, less what they worked on them all the same: whoever was well
 * again sooner, or called in, is paid for those hours, and not for the same ones of leave.
 */
export function paidLeave(ctx: ServiceContext, period: Period): (userId: number, dayHours: number) => number {
  const leave = approvedLeave(ctx, period, { paid: true });
  const worked = leave.size > 0 ? daysWorked(ctx, period) : new Map<number, never>();
  return (userId, dayHours) => {
    const daysIn = leave.get(userId);
    if (!daysIn) return 0;
    const dates = Map.groupBy(worked.get(userId) ?? [], ({ date }) => date);
    return [...dates].reduce((left, [date, own]) => {
      if (date < period.from) return left;
      const off = daysIn({ from: date, to: date });
      const present = own.reduce((sum, { minutes }) => sum + minutes, 0) / 60 / dayHours;
      return left - Math.min(off, Math.max(0, off + present - 1));
    }, daysIn(period));
  };
}
