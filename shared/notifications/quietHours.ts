import type { NotificationPriority } from './audiences.ts';

/** Times of day, "HH:MM" on a 24-hour clock. */
export type QuietHours = { readonly start?: string | null; readonly end?: string | null };

/** Whether a push may go now: an urgent one always may. */
export function outsideQuietHours(
  priority: NotificationPriority,
  { start, end }: QuietHours,
  localTime: string,
): boolean {
  return priority === 'high' || !inQuietHours(localTime.slice(0, 5), start ?? '', end ?? '');
}

/** The start of the quiet hours belongs to them, their end does not; they may run past midnight. */
export function inQuietHours(time: string, start: string, end: string): boolean {
  const [at, from, to] = [minutes(time), minutes(start), minutes(end)];
  if (at === null || from === null || to === null || from === to) return false;
  return from < to ? at >= from && at < to : at >= from || at < to;
}

/** Minutes since midnight of "8:30" or "08:30", or null for any other text. */
function minutes(time: string): number | null {
  const [, hour, minute] = /^(\d{1,2}):(\d{2})$/.exec(time.trim()) ?? [];
  if (!hour || !minute || Number(hour) > 23 || Number(minute) > 59) return null;
  return Number(hour) * 60 + Number(minute);
}
