/*
 * Describes the input of the tailoring reminder, digest and broadcast calls as zod schemas, each
 * built when its function is called.
 */
import { z } from 'zod';

import { empty, id, isoDate, optionalId } from './parts.ts';

/**
 * A reminder body that is sent needs one character left after trimming, so three spaces are
 * refused, while the subject may be blank or null.
 */
export const reminderSchemas = {
  'atelier.reminders': () => empty.optional(),
  'atelier.saveReminder': () =>
    z.object({
      id,
      enabled: z.boolean().optional(),
      // Sixty days either way.
      offset_minutes: z.int().min(-86_400).max(86_400).optional(),
      subject: z.string().trim().max(200).nullish(),
      body: z.string().trim().min(1).max(1000).optional(),
    }),
  'atelier.digest': () => z.object({ day: isoDate.optional() }).default({}),
  'atelier.broadcast': () =>
    z.object({
      message: z.string().trim().min(1).max(900),
      tier: z.string().trim().max(40).nullish(),
      customer_group_id: optionalId,
    }),
};
