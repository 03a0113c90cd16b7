import { z } from 'zod';

import { cloudId, empty } from './parts.ts';

/** The cloud service sets the upper limits, and says so in its refusal. */
const optionalCount = z.int().positive().nullable().default(null);

export const apiKeySchemas = {
  'apiKeys.list': () => empty,
  'apiKeys.create': () =>
    z.object({
      name: z.string().max(200).regex(/\S/),
      scopes: z.array(z.string().min(1).max(100)).min(1).max(100),
      rate_limit: optionalCount,
      expires_in_days: optionalCount,
    }),
  'apiKeys.rotate': () => z.object({ id: cloudId }),
  'apiKeys.revoke': () => z.object({ id: cloudId }),
  'apiKeys.requests': () => z.object({ id: cloudId }),
};
