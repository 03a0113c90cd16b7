/*
 * Checks the requests for leave types, holidays, balances, leave requests and the leave calendar.
 * Days off are given as dates with a half-day flag, and the channel that works with those dates
 * alone shares its fields with the one that files a request.
 */
import { z } from 'zod';
import { flag, optionalText, text, year } from './hr.ts';
import { id, isoDate, name, optionalDate, optionalId } from './parts.ts';

/**
 * Fractions pass, so 12.5 days is a valid allowance. `leave.adjust` has its own range from -366,
 * because an adjustment may take days away.
 */
const daysOfAYear = z.number().min(0).max(366);
/**
 * Both days are required, but their order isn't checked: from 2026-03-10 to 2026-03-01 passes.
 */
const period = () => z.object({ from: isoDate, to: isoDate });
/**
 * Plain fields rather than a schema, so that they can be spread into a larger object.
 */
const dates = { start_date: isoDate, end_date: isoDate, half_day: flag };

export const leaveSchemas = {
  'leave.types': () => z.object({ include_inactive: flag }),
  'leave.saveType': () =>
    z.object({
      id: optionalId,
      name: text(120),
      code: optionalText(40),
      days_per_year: daysOfAYear,
      paid: flag,
      carry_over_cap: daysOfAYear.nullish(),
      requires_approval: flag,
      allow_negative: flag,
      colour: optionalText(20),
      is_active: flag,
    }),
  'leave.holidays': () => z.object({ year: year.nullish() }),
  'leave.saveHoliday': () =>
    z.object({ id: optionalId, holiday_date: isoDate, name: text(120), remove: flag }),
  'leave.balances': () => z.object({ user_id: optionalId, on: isoDate.optional() }),
  'leave.adjust': () =>
    z.object({
      user_id: id,
      leave_type_id: id,
      days: z.number().min(-366).max(366),
      reason: name,
      leave_year: year.optional(),
    }),
  /** Without a year, from the last one. */
  'leave.carryOver': () => z.object({ from_year: year.optional() }),
  'leave.days': () => z.object(dates),
  'leave.requests': () =>
    z.object({ status: optionalText(20), user_id: optionalId, from: optionalDate, to: optionalDate }),
  'leave.request': () =>
    z.object({ user_id: optionalId, leave_type_id: id, ...dates, reason: optionalText(1000) }),
  'leave.decide': () => z.object({ id, approve: z.boolean(), note: optionalText(500) }),
  'leave.cancel': () => z.object({ id }),
  'leave.calendar': period,
  'leave.calendarFile': period,
};
