import { msg } from '../../../../shared/i18n/descriptor.ts';
import { invalid } from '../../../errors.ts';
import type { ScheduleTiming } from './records.ts';

/** The first run after `from`, by this computer's clock and time zone. */
export function computeNextRun(schedule: ScheduleTiming, from = new Date()): string {
  const [hour = Number.NaN, minute = Number.NaN] = schedule.time_of_day.split(':').map(Number);
  if (Number.isNaN(hour + minute)) throw invalid(msg('errors.report_schedules.send_time_not_valid_time'));
  const next = candidateDays(schedule, from)
    .map((day) => new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minute))
    .find((moment) => moment > from);
  if (!next) throw invalid(msg('errors.report_schedules.schedule_never_comes_round'));
  return next.toISOString();
}

/** At noon, which no change of the clocks moves to another day. */
function candidateDays({ frequency, day_of_week, day_of_month }: ScheduleTiming, from: Date): Date[] {
  const day = (monthsAhead: number, date: number) =>
    new Date(from.getFullYear(), from.getMonth() + monthsAhead, date, 12);
  const week = Array.from({ length: 8 }, (_, ahead) => day(0, from.getDate() + ahead));
  if (frequency === 'daily') return week;
  if (frequency === 'weekly') return week.filter((candidate) => candidate.getDay() === (day_of_week ?? 1));
  return Array.from({ length: 13 }, (_, ahead) => {
    const lastOfMonth = day(ahead + 1, 0).getDate();
    return day(ahead, Math.min(day_of_month ?? 1, lastOfMonth));
  });
}
