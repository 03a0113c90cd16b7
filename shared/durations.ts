import type { MessageParams } from './i18n/descriptor.ts';
import type { MessageKey } from './i18n/keys.ts';

/** Whole minutes that a shift has lasted, up to `now` while it is open; 0 for times that can't be read. */
export function shiftMinutes(openedAt: string, closedAt: string | null | undefined, now: Date): number {
  const end = closedAt ? Date.parse(closedAt) : now.getTime();
  return Math.max(Math.floor((end - Date.parse(openedAt)) / 60_000), 0) || 0;
}

/** English: "45 min", "2 h", "2 h 5 min". */
export function formatDuration(minutes: number): string {
  const { h, m } = hoursAndMinutes(minutes);
  if (h === 0) return `${m} min`;
  return m === 0 ? `${h} h` : `${h} h ${m} min`;
}

type Words = { t: (key: MessageKey, params?: MessageParams) => string };

export function formatDurationIn(words: Words, minutes: number): string {
  const { h, m } = hoursAndMinutes(minutes);
  if (h === 0) return words.t('business.duration.minutes', { m });
  return m === 0
    ? words.t('business.duration.hours', { h })
    : words.t('business.duration.hours_minutes', { h, m });
}

export function shiftDurationIn(
  words: Words,
  openedAt: string,
  closedAt: string | null | undefined,
  now: Date,
): string {
  return formatDurationIn(words, shiftMinutes(openedAt, closedAt, now));
}

function hoursAndMinutes(minutes: number) {
  const h = Math.floor(minutes / 60);
  return { h, m: minutes - h * 60 };
}
