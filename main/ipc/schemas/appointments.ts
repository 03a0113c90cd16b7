/*
 * Describes the input for reading, booking and updating appointments. The schemas check types,
 * lengths and permitted statuses, while rules that join several fields, such as a start time with
 * its duration, are left to the code behind the channels.
 */
import { z } from 'zod';
import { APPOINTMENT_STATUSES } from '../../../shared/appointments/appointments.ts';
import { calendarDay, customFieldValues, id, optionalId, unroundedMoney } from './parts.ts';

/**
 * Saving takes an optional `id`, so one channel serves new and existing bookings. `starts_at` is
 * only limited to 40 characters here. The `prefault` lets the list of services be asked for
 * without input, which then parses as an empty object.
 */
export const appointmentSchemas = {
  'appointments.day': () => z.object({ day: calendarDay }),
  'appointments.coming': () => z.object({ staff_user_id: id }),
  'appointments.save': () =>
    z.object({
      id: optionalId,
      customer_id: optionalId,
      customer_name: z.string().max(200).nullish(),
      phone: z.string().max(60).nullish(),
      service: z.string().max(200).nullish(),
      product_id: optionalId,
      price: unroundedMoney.nullish(),
      staff_user_id: optionalId,
      /** Where the customer comes to. Left out, a new booking is for the branch at work, and another keeps its own. */
      branch_id: optionalId,
      starts_at: z.string().max(40).nullish(),
      duration_minutes: z.number().nullish(),
      note: z.string().max(2000).nullish(),
      authorized_by: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'appointments.services': () =>
    z
      .object({
        id: optionalId,
        search: z.string().max(200).nullish(),
        limit: z.int().nullish(),
        customer_id: optionalId,
      })
      .prefault({}),
  'appointments.saveDetails': () => z.object({ id, custom_fields: customFieldValues.optional() }),
  'appointments.setStatus': () => z.object({ id, status: z.enum(APPOINTMENT_STATUSES) }),
};
