import { localDate } from '../../shared/days.ts';

/** The day on this computer's clock, which is also the clock of a test shop. */
export function today(): string {
  return localDate(Date.now(), null);
}

/** The moment at which that clock shows a time ("2026-03-01T23:59"), as it is stored. */
export function momentOf(time: string): string {
  return new Date(time).toISOString();
}
