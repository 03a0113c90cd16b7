/*
 * Works out when a schedule next falls due. It lists candidate days in ascending order, starting
 * from the business's own date, turns each into an instant at the schedule's time and takes the
 * first that lies after the given moment.
 */
import {
  addDays,
  addMonths,
  daysBetween,
  localDate,
  localInstant,
  type TimeZone,
  weekdayOf,
} from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { invalid } from '../../../errors.ts';
import type { ScheduleTiming } from './records.ts';

/** The first run after `from`, on the clock of the business's time zone. */
export function computeNextRun(schedule: ScheduleTiming, zone: TimeZone, from = new Date()): string {
  const { time_of_day } = schedule;
  if (!/^\d\d:\d\d$/.test(time_of_day))
    throw invalid(msg('errors.report_schedules.send_time_not_valid_time'));
  // Strictly later matters: `latestRun` feeds each result back in as `from`, and would loop
  // forever if the same moment came back.
  const next = candidateDays(schedule, localDate(from, zone))
    .map((day) => localInstant(day, time_of_day, zone))
    .find((moment) => moment > from.getTime());
  if (next === undefined) throw invalid(msg('errors.report_schedules.schedule_never_comes_round'));
  return new Date(next).toISOString();
}

function candidateDays({ frequency, day_of_week, day_of_month }: ScheduleTiming, today: string): string[] {
  // Eight days, so that a weekly time already past today still finds the same weekday next week.
  const week = Array.from({ length: 8 }, (_, ahead) => addDays(today, ahead));
  if (frequency === 'daily') return week;
  if (frequency === 'weekly') return week.filter((day) => weekdayOf(day) === (day_of_week ?? 1));
  return Array.from({ length: 13 }, (_, ahead) => {
    const first = addMonths(`${today.slice(0, 7)}-01`, ahead);
    const daysOfMonth = daysBetween(first, addMonths(first, 1));
    // Day 31 in a 30-day month becomes min(31, 30) - 1 = 29 days after the first, the 30th.
    return addDays(first, Math.min(day_of_month ?? 1, daysOfMonth) - 1);
  });
}
