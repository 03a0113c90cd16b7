import { z } from 'zod';

import { empty, id, optionalId } from './parts.ts';

export const PRINT_JOB_TYPES = ['receipt', 'kitchen', 'laundry', 'job_card', 'label', 'report'] as const;

const jobType = z.enum(PRINT_JOB_TYPES);
const station = z.string().max(120).nullish();
// Whole numbers from 1 to 10 are made of it where it is printed.
const copies = z.number();

export const printingSchemas = {
  'printing.plan': () => z.object({ job_type: jobType, station }),
  'printing.printers': () => empty,
  'printing.submit': () =>
    z.object({
      job_type: jobType,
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
        .min(1),
    }),
};
