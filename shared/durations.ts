import type { Translator } from './i18n/translator.ts';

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

export function formatDurationIn(translator: Pick<Translator, 't'>, minutes: number): string {
  const { h, m } = hoursAndMinutes(minutes);
  if (h === 0) return translator.t('business.duration.minutes', { m });
  return m === 0
    ? translator.t('business.duration.hours', { h })
    : translator.t('business.duration.hours_minutes', { h, m });
}

export function shiftDurationIn(
  translator: Pick<Translator, 't'>,
  openedAt: string,
  closedAt: string | null | undefined,
  now: Date,
): string {
  return formatDurationIn(translator, shiftMinutes(openedAt, closedAt, now));
}

function hoursAndMinutes(minutes: number) {
  const h = Math.floor(minutes / 60);
  return { h, m: minutes - h * 60 };
}
