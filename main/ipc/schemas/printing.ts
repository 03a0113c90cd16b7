import { z } from 'zod';

import { empty, id, optionalId, printJobType } from './parts.ts';

const station = z.string().max(120).nullish();
// Rounded and limited to 1 to 10 when printing.
const copies = z.number();

export const printingSchemas = {
  'printing.plan': () => z.object({ job_type: printJobType, station }),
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
        .min(1),
    }),
};
