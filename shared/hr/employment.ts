import { addDays } from '../days.ts';

/** From the first to the last day. One that is not set leaves that end open. */
export type Employment = { start_date: string | null; end_date: string | null };

/** The stretches of a period that employments, or requests for leave, cover. Days that two of them share count once. */
export function coveredWithin(
  ranges: readonly Employment[],
  from: string,
  to: string,
): { from: string; to: string }[] {
  const stretches: { from: string; to: string }[] = [];
  let next = from;
  for (const { start_date, end_date } of ranges.toSorted(byStart)) {
    const first = start_date && start_date > next ? start_date : next;
    const last = end_date && end_date < to ? end_date : to;
    if (last < first) continue;
    stretches.push({ from: first, to: last });
    next = addDays(last, 1);
  }
  return stretches;
}

function byStart(a: Employment, b: Employment): number {
  return (a.start_date ?? '').localeCompare(b.start_date ?? '');
}
