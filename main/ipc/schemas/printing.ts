/*
 * Describes the input for print routes, print jobs and printer tests. Routes and jobs share the
 * job type, station and copies rules, so a value that can be saved in a route also fits a
 * submitted job.
 */
import { z } from 'zod';

import { empty, id, optionalId, page, printJobType } from './parts.ts';

/**
 * May be left out or null, in routes, plans and jobs alike.
 */
const station = z.string().max(120).nullish();
// Rounded and limited to 1 to 10 when printing.
const copies = z.number().optional();
const printer = z.object({ printer_profile_id: id });

/**
 * A target in `submit` names either a profile or a system printer. The union takes the first shape
 * that fits, and zod drops unknown keys, so a target with a valid `printer_profile_id` and a
 * `system_printer` keeps only the profile. At most 20 targets pass, and the list may be absent.
 */
export const printingSchemas = {
  'printing.routes': () => empty,
  'printing.saveRoute': () =>
    z.object({
      id: optionalId,
      job_type: printJobType,
      station,
      printer_profile_id: id,
      copies,
      is_active: z.boolean().optional(),
      sort_order: z.int().min(0).max(9999).optional(),
    }),
  'printing.deleteRoute': () => z.object({ id }),
  'printing.plan': () => z.object({ job_type: printJobType, station, station_id: optionalId }),
  'printing.printers': () => empty,
  'printing.submit': () =>
    z.object({
      job_type: printJobType,
      station,
      reference: z.string().max(120).nullish(),
      title: z.string().max(300),
      html: z.string(),
      source: z.string().max(60).nullish(),
      source_id: optionalId,
      targets: z
        .array(
          z.union([
            z.object({ printer_profile_id: id, copies }),
            z.object({ system_printer: z.string().max(300), copies }),
          ]),
        )
        .max(20)
        .optional(),
    }),
  'printing.jobs': () =>
    page
      .extend({
        status: z.enum(['all', 'pending', 'sent', 'partial', 'failed']).optional(),
        job_type: printJobType.or(z.literal('all')).optional(),
      })
      .optional(),
  'printing.retryJob': () => z.object({ id }),
  'printing.testConnection': () => printer,
  'printing.alignmentTest': () => printer,
  'settings.testDrawer': () => z.object({ printer_profile_id: optionalId }).optional(),
};
