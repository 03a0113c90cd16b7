/** A corrected entry holds UTC times without a zone, which JavaScript would read as local ones. */
export function asUtc(moment: string): string {
  return /(Z|[+-]\d\d:\d\d)$/.test(moment) ? moment : `${moment}Z`;
}

/** A longer entry is most likely a forgotten clock-out, and would be paid in full. */
export const LONGEST_LIKELY_HOURS = 16;

/** How long an entry has lasted, with fractions; an open one counts up to `now`. */
export function clockMinutes(
  entry: { clock_in: string; clock_out: string | null },
  now: Date = new Date(),
): number {
  const end = entry.clock_out ? Date.parse(asUtc(entry.clock_out)) : now.getTime();
  return Math.max(0, (end - Date.parse(asUtc(entry.clock_in))) / 60_000);
}
