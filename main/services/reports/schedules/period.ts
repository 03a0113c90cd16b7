import { addDays, localMoment, type TimeZone } from '../../../../shared/days.ts';
import { computeNextRun } from './nextRun.ts';
import type { ReportSchedule, ScheduleTiming } from './records.ts';

/** From this time on, the day of sending counts as over. */
const NOON = '12:00';

/** The days that a report sent at a moment covers: the last day that is over, the week up to it, or the last month. */
export function coveredDays({ frequency }: Pick<ScheduleTiming, 'frequency'>, zone: TimeZone, at: Date) {
  const { date, time } = localMoment(at, zone);
  const to = time >= NOON ? date : addDays(date, -1);
  if (frequency === 'daily') return { from: to, to };
  if (frequency === 'weekly') return { from: addDays(to, -6), to };
  const nextMonth = `${addDays(to, 1).slice(0, 7)}-01`;
  const end = addDays(nextMonth, -1);
  return { from: `${end.slice(0, 7)}-01`, to: end };
}

/** The last moment up to `at` for which a due schedule was meant: the computer may have been off since. */
export function latestRun(schedule: ReportSchedule, zone: TimeZone, at: Date): Date {
  let run = new Date(schedule.next_run_at ?? at);
  for (;;) {
    const next = new Date(computeNextRun(schedule, zone, run));
    if (next > at) return run;
    run = next;
  }
}
