import { daysIn } from '../../../../shared/hr/payroll/period.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { endOf } from '../../settings/clock.ts';
import { soldByPerson } from '../../staff/commissions.ts';
import { type PayTermsThen, payByDays, setPayStart } from '../../staff/payChanges.ts';
import { attendance } from './attendance.ts';
import type { Period } from './records.ts';

/**
 * What each person earns in a period. A new pay that begins within it counts from its day on: the salary by days, the hourly
 * rate by hours and the commission by sales.
 */
export function payWithin(
  ctx: ServiceContext,
  period: Period,
  leaveIn: (days: Period) => (person: { user_id: number; day_hours: number | null }) => number,
) {
  const partsOf = payByDays(ctx);
  const done = new Map<string, ReturnType<typeof readDone>>();
  const readDone = (days: Period) => ({
    minutes: new Map(attendance(ctx, days).map((one) => [one.user_id, one.worked_minutes])),
    leave: leaveIn(days),
    sold: new Map(soldByPerson(ctx, days).map((one) => [one.user_id, one.sold])),
  });
  const doneIn = (days: Period) => kept(done, days.from + days.to, () => readDone(days));
  return <Person extends PayTermsThen & { user_id: number; day_hours: number | null }>(
    person: Person,
  ): Person => {
    const { user_id } = person;
    const parts = partsOf(user_id, period).map(({ before, ...days }) => ({ ...person, ...before, days }));
    const last = parts.at(-1)!;
    if (parts.length === 1 || parts.some(({ pay_model }) => pay_model !== last.pay_model)) return last;
    const mean = (term: 'base' | 'hourly_rate' | 'commission_rate', weight: (days: Period) => number) => {
      const weights = parts.map(({ days }) => weight(days));
      const whole = weights.reduce((sum, one) => sum + one, 0);
      return whole
        ? parts.reduce((sum, part, at) => sum + (part[term] * weights[at]!) / whole, 0)
        : last[term];
    };
    return {
      ...last,
      base: mean('base', daysIn),
      hourly_rate: mean('hourly_rate', (days) => {
        const { minutes, leave } = doneIn(days);
        return (minutes.get(user_id) ?? 0) / 60 + leave(person);
      }),
      commission_rate: mean('commission_rate', (days) => doneIn(days).sold.get(user_id) ?? 0),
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
