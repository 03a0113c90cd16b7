import { isCalendarDay, localMoment, type TimeZone } from '../days.ts';

export const APPOINTMENT_STATUSES = ['booked', 'arrived', 'done', 'no_show', 'cancelled'] as const;
export type AppointmentStatus = (typeof APPOINTMENT_STATUSES)[number];

/** What each status may become. */
export const NEXT: Record<AppointmentStatus, readonly AppointmentStatus[]> = {
  booked: ['arrived', 'no_show', 'cancelled'],
  arrived: ['done', 'cancelled'],
  done: [],
  no_show: [],
  cancelled: [],
};

export function isCalledOff(status: AppointmentStatus): boolean {
  return status === 'cancelled' || status === 'no_show';
}

const START = /^(\d{4}-\d\d-\d\d)T((?:[01]\d|2[0-3]):[0-5]\d)(?::[0-5]\d(?:\.\d+)?)?(Z|[+-]\d\d:\d\d)?$/;

export function isValidStart(text: string): boolean {
  return START.test(text) && isCalendarDay(text.slice(0, 10)) && !Number.isNaN(Date.parse(text));
}

/** A start as the diary stores it: the day and time on the shop's clock, without a zone. */
export function startOnShopClock(start: string, zone: TimeZone): string {
  if (!START.exec(start)?.[3]) return start;
  const { date, time } = localMoment(start, zone);
  return `${date}T${time}:00`;
}
