import { z } from 'zod';

import { id } from './parts.ts';

/** The service checks it against its own list of tables. */
const entity = z.string().max(60);

export const recycleBinSchemas = {
  'records.deleted': () => z.object({ entity: entity.optional() }),
  'records.restore': () => z.object({ entity, id }),
  'records.purge': () => z.object({ entity, id, reason: z.string().max(500) }),
};
