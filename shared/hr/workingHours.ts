import { addDays } from '../days.ts';

/** What decides who is late, and what overtime and unpaid leave are worth. */
export type WorkingHours = {
  /** 0 is Sunday. */
  workdays: readonly number[];
  day_start: string;
  day_end: string;
  grace_minutes: number;
  overtime_multiplier: number;
};

/** The present hours, and those before them with the last day of each, oldest first. */
export type HoursByDay = WorkingHours & { earlier_hours: readonly (WorkingHours & { last_day: string })[] };

export function hoursOn(hours: HoursByDay, day: string): WorkingHours {
  return hours.earlier_hours.find(({ last_day }) => last_day >= day) ?? hours;
}

function only({ workdays, day_start, day_end, grace_minutes, overtime_multiplier }: WorkingHours) {
  return { workdays, day_start, day_end, grace_minutes, overtime_multiplier };
}

export function sameHours(one: WorkingHours, other: WorkingHours): boolean {
  return JSON.stringify(only(one)) === JSON.stringify(only(other));
}

/** The first day of the present hours; empty when there were no others before. */
export function hoursSince({ earlier_hours }: HoursByDay): string {
  const last = earlier_hours.at(-1);
  return last ? addDays(last.last_day, 1) : '';
}

/** The hours of the days before `from`, on which others begin, or on which the present ones should have begun. */
export function hoursBefore(
  hours: HoursByDay,
  from: string,
  { onlyMoved }: { onlyMoved: boolean },
): HoursByDay['earlier_hours'] {
  const { earlier_hours: earlier } = hours;
  const replaced = onlyMoved ? earlier.at(-1) : hours;
  if (!replaced) return earlier;
  const past = { ...replaced, earlier_hours: onlyMoved ? earlier.slice(0, -1) : earlier };
  const last_day = addDays(from, -1);
  return [
    ...past.earlier_hours.filter((one) => one.last_day < last_day),
    { ...only(hoursOn(past, last_day)), last_day },
  ];
}
