import { localDate } from '../../shared/days.ts';

/** The day on this computer's clock, which is also the clock of a test shop. */
export function today(): string {
  return localDate(Date.now(), null);
}
