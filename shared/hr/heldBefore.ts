import { addDays } from '../days.ts';

/** What held before the present rules, with the last day of each, oldest first. */
export type HeldBefore<Rules> = readonly (Rules & { last_day: string })[];

export function heldOn<Rules>(day: string, present: Rules, earlier: HeldBefore<Rules>): Rules {
  return earlier.find(({ last_day }) => last_day >= day) ?? present;
}

/** The first day of the present rules; empty when there were no others before. */
export function heldSince(earlier: HeldBefore<object>): string {
  const last = earlier.at(-1);
  return last ? addDays(last.last_day, 1) : '';
}

/**
 * The rules of the days before `from`, on which others begin, or on which the present ones should have begun. Days before
 * `unpaid` keep those by which they were paid.
 */
export function heldBefore<Rules extends object>(
  present: Rules,
  earlier: HeldBefore<Rules>,
  from: string,
  { onlyMoved, unpaid }: { onlyMoved: boolean; unpaid: string },
): HeldBefore<Rules> {
  const replaced = onlyMoved ? earlier.at(-1) : present;
  if (!replaced) return earlier;
  const until = (rules: Rules, before: HeldBefore<Rules>, end: string) => {
    const last_day = addDays(end, -1);
    return [
      ...before.filter((one) => one.last_day < last_day),
      { ...heldOn(last_day, rules, before), last_day },
    ];
  };
  const corrected = until(replaced, onlyMoved ? earlier.slice(0, -1) : earlier, from);
  return [...until(present, earlier, unpaid), ...corrected.filter(({ last_day }) => last_day >= unpaid)];
}

/** Those after which something else was said. */
export function thatEnded<Rules extends object>(
  earlier: HeldBefore<Rules>,
  present: Rules,
  said: (rules: Rules) => unknown,
): HeldBefore<Rules> {
  return earlier.filter(
    (rules, index) => JSON.stringify(said(rules)) !== JSON.stringify(said(earlier[index + 1] ?? present)),
  );
}
