import type { NotificationPriority } from './audiences.ts';

/** "HH:MM" on a 24-hour clock. */
export type QuietHours = { readonly start?: string | null; readonly end?: string | null };

/** Whether a push may go now. The start of the window is quiet, its end is not; it may run over midnight. */
export function outsideQuietHours(
  priority: NotificationPriority,
  quiet: QuietHours,
  localTime: string,
): boolean {
  const { start, end } = quiet;
  if (priority === 'high' || !start || !end || start === end) return true;
  const time = localTime.slice(0, 5);
  const isQuiet = start < end ? time >= start && time < end : time >= start || time < end;
  return !isQuiet;
}
