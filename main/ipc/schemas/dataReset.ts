/*
 * Checks what is sent to preview, perform and follow a data reset.
 */
import { z } from 'zod';

/**
 * An empty list passes; a 101st group or a name over 40 characters is refused.
 */
const groups = z.array(z.string().max(40)).max(100);

export const dataResetSchemas = {
  'dataReset.preview': () => z.object({ groups }),
  'dataReset.perform': () =>
    z.object({
      groups,
      phrase: z.string().max(400),
      password: z.string().max(400),
      acknowledged: z.boolean(),
    }),
  'dataReset.status': () => z.object({ reset_id: z.uuid().optional() }),
};
