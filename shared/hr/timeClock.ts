/** A corrected entry holds UTC times without a zone, which JavaScript would read as local ones. */
export function asUtc(moment: string): string {
  return /(Z|[+-]\d\d:\d\d)$/.test(moment) ? moment : `${moment}Z`;
}

/** A longer entry is most likely a forgotten clock-out, and would be paid in full. */
export const LONGEST_LIKELY_HOURS = 16;

/** In hours. Whoever comes later than that after an evening's clock-in comes for the next day. */
export const LONGEST_NIGHT_SHIFT = 12.5;

/** In hours. Whoever seems to leave sooner may have meant to come, and not seen that their first press had counted. */
export const SHORTEST_LIKELY_HOURS = 0.5;

type ClockEntry = { clock_in: string; clock_out: string | null };

/** In milliseconds; an open entry lasts up to `now`. */
function boundsOf({ clock_in, clock_out }: ClockEntry, now: Date): [from: number, to: number] {
  return [Date.parse(asUtc(clock_in)), clock_out ? Date.parse(asUtc(clock_out)) : now.getTime()];
}

const minutesBetween = (from: number, to: number) => Math.max(0, (to - from) / 60_000);

/** How long an entry has lasted, with fractions. */
export function clockMinutes(entry: ClockEntry, now: Date = new Date()): number {
  return minutesBetween(...boundsOf(entry, now));
}

/**
 * For adding up what people have worked, from their entries in the order of clock-in. Whoever clocked in on two
 * computers, or whose forgotten clock-out was put in later, may have entries that overlap: that time counts once.
 */
export function minuteCounter(now: Date = new Date()): (userId: number, entry: ClockEntry) => number {
  const countedUntil = new Map<number, number>();
  return (userId, entry) => {
    const [from, to] = boundsOf(entry, now);
    const until = countedUntil.get(userId) ?? from;
    countedUntil.set(userId, Math.max(until, to));
    return minutesBetween(Math.max(from, until), to);
  };
}
