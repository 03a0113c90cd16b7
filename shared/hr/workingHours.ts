import { type HeldBefore, heldBefore, heldOn, thatEnded } from './heldBefore.ts';

/** What decides who is late, and what overtime and unpaid leave are worth. */
export type WorkingHours = {
  /** 0 is Sunday. */
  workdays: readonly number[];
  day_start: string;
  day_end: string;
  grace_minutes: number;
  overtime_multiplier: number;
};

export const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** In minutes. */
export function dayLength({ day_start, day_end }: Pick<WorkingHours, 'day_start' | 'day_end'>): number {
  return minutesOf(day_end) - minutesOf(day_start);
}

export type HoursByDay = WorkingHours & { earlier_hours: HeldBefore<WorkingHours> };

export function hoursOn(hours: HoursByDay, day: string): WorkingHours {
  return heldOn<WorkingHours>(day, hours, hours.earlier_hours);
}

function only({ workdays, day_start, day_end, grace_minutes, overtime_multiplier }: WorkingHours) {
  return { workdays, day_start, day_end, grace_minutes, overtime_multiplier };
}

export function sameHours(one: WorkingHours, other: WorkingHours): boolean {
  return JSON.stringify(only(one)) === JSON.stringify(only(other));
}

/** The hours of the days before `from`, on which others begin. */
export function hoursBefore(
  hours: HoursByDay,
  from: string,
  options: Parameters<typeof heldBefore>[3],
): HoursByDay['earlier_hours'] {
  return heldBefore(only(hours), hours.earlier_hours, from, options);
}

/** What is set together, and so changes together. */
const RULES = [['workdays'], ['day_start', 'day_end'], ['grace_minutes'], ['overtime_multiplier']] as const;

/** By the first name of each rule, what it said before, with the last day on which it did. */
export type StoredHours = {
  readonly [rule: string]: readonly (Partial<WorkingHours> & { last_day: string })[];
};

/** Earlier hours in a form in which two computers that were apart may each change another rule from another day on. */
export function hoursToStore(hours: HoursByDay): StoredHours {
  const stored = RULES.map((rule) => {
    const said = (row: WorkingHours) => Object.fromEntries(rule.map((name) => [name, row[name]]));
    const ended = thatEnded<WorkingHours>(hours.earlier_hours, hours, said);
    return [rule[0], ended.map((row) => ({ ...said(row), last_day: row.last_day }))];
  });
  return Object.fromEntries(stored);
}

export function hoursFromStore(present: WorkingHours, stored: StoredHours): HoursByDay['earlier_hours'] {
  const rules = Object.values(stored);
  const lastDays = new Set(rules.flatMap((rows) => rows.map(({ last_day }) => last_day)));
  return [...lastDays].sort().map((last_day) => {
    const then = rules.map((rows) => rows.find((row) => row.last_day >= last_day));
    return { ...only(Object.assign({}, present, ...then)), last_day };
  });
}
