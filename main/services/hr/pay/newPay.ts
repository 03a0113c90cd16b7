import { coveredWithin, type Employment } from '../../../../shared/hr/employment.ts';
import { earnsBy, SEVERAL_WAYS } from '../../../../shared/hr/payroll/payLine.ts';
import { daysIn } from '../../../../shared/hr/payroll/period.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { endOf } from '../../settings/clock.ts';
import { soldByPerson } from '../../staff/commissions.ts';
import { type PayTermsThen, payByDays, setPayStart } from '../../staff/payChanges.ts';
import { leaveDays as daysOfLeave } from '../leave/workingDays.ts';
import { attendance } from './attendance.ts';
import type { paidLeave } from './paidLeave.ts';
import type { Period } from './records.ts';

/**
 * What each person earns in a period. A new pay that begins within it counts from its day on: the salary by days of
 * employment, the hourly rate by hours, the hours a day by days of paid leave and the commission by sales.
 */
export function payWithin(
  ctx: ServiceContext,
  period: Period,
  { usual_hours, leaveIn }: { usual_hours: number; leaveIn: (days: Period) => ReturnType<typeof paidLeave> },
) {
  const partsOf = payByDays(ctx);
  const done = new Map<string, ReturnType<typeof readDone>>();
  const readDone = (days: Period) => ({
    attended: new Map(attendance(ctx, days).map((one) => [one.user_id, one])),
    leave: leaveIn(days),
    unpaid: daysOfLeave(ctx, days, { paid: false }),
    sold: new Map(soldByPerson(ctx, days).map((one) => [one.user_id, one.sold])),
  });
  const doneIn = (days: Period) => kept(done, days.from + days.to, () => readDone(days));
  return <Person extends PayTermsThen & Employment & { user_id: number; earlier: readonly Employment[] }>(
    person: Person,
  ): Person => {
    const { user_id } = person;
    const parts = partsOf(user_id, period).map(({ before, ...days }) => ({ ...person, ...before, days }));
    const last = parts.at(-1)!;
    if (parts.length === 1) return last;
    const rows = parts.map(({ days, day_hours, pay_model, ...rates }) => {
      const { attended, leave, unpaid, sold } = doneIn(days);
      const { worked_minutes = 0, overtime } = attended.get(user_id) ?? {};
      const hours = day_hours ?? usual_hours;
      const leaveDays = leave(user_id, hours);
      const paidHours = worked_minutes / 60 + leaveDays * hours;
      return {
        base: earnsBy('salary', pay_model) ? rates.base : 0,
        hourly_rate: earnsBy('hourly', pay_model) ? rates.hourly_rate : 0,
        day_hours: hours,
        commission_rate: earnsBy('commission', pay_model) ? rates.commission_rate : 0,
        days: coveredWithin([person, ...person.earlier], days.from, days.to).reduce(
          (sum, stretch) => sum + daysIn(stretch),
          0,
        ),
        leaveDays,
        paidHours,
        overtimeDays: overtime?.days ?? 0,
        overtimeHours: overtime?.hours ?? 0,
        unpaidDays: unpaid.get(user_id) ?? 0,
        sold: sold.get(user_id) ?? 0,
      };
    });
    const mean = (
      term: 'base' | 'hourly_rate' | 'day_hours' | 'commission_rate',
      weight: 'days' | 'paidHours' | 'leaveDays' | 'sold' | 'overtimeDays' | 'overtimeHours' | 'unpaidDays',
    ) => {
      const present = rows.at(-1)![term];
      const whole = rows.reduce((sum, row) => sum + row[weight], 0);
      if (!whole || rows.every((row) => row[term] === present)) return present;
      return rows.reduce((sum, row) => sum + (row[term] * row[weight]) / whole, 0);
    };
    const ofDaysWith = (
      weight: 'overtimeDays' | 'overtimeHours' | 'unpaidDays',
      term: 'base' | 'hourly_rate',
    ) => (rows.some((row) => row[weight] > 0) ? mean(term, weight) : undefined);
    return {
      ...last,
      pay_model: parts.every(({ pay_model }) => pay_model === last.pay_model) ? last.pay_model : SEVERAL_WAYS,
      base: mean('base', 'days'),
      hourly_rate: mean('hourly_rate', 'paidHours'),
      day_hours: mean('day_hours', 'leaveDays'),
      commission_rate: mean('commission_rate', 'sold'),
      day_rates: {
        overtime_base: ofDaysWith('overtimeDays', 'base'),
        overtime_hourly: ofDaysWith('overtimeHours', 'hourly_rate'),
        unpaid_base: ofDaysWith('unpaidDays', 'base'),
      },
    };
  };
}

/** Says from which day the new pay counts that people were given after the first day of a period. */
export function setNewPayStart(
  ctx: ServiceContext,
  { from, people }: ChannelData<'payroll.setNewPayStart'>,
): void {
  const { id: by } = requireUser(ctx);
  const moment = endOf(ctx, from);
  ctx.db.transaction(() => {
    for (const { user_id, day } of people) {
      setPayStart(ctx, { user_id, day, moment });
      audit(ctx, 'hr.employee_saved', 'user', user_id, null, { changed: ['pay_start'], by });
    }
  });
}
