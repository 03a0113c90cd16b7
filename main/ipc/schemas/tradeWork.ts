/*
 * Describes the input for listing open trade work and billing it; both take their kinds from
 * tradeSource.
 */
import { z } from 'zod';

import { money, tradeSource } from './parts.ts';

export const tradeWorkSchemas = {
  'tradeWork.open': () =>
    z.object({
      search: z.string().max(200).nullish(),
      limit: z.int().optional(),
      kinds: z.array(tradeSource.shape.kind).max(20).optional(),
    }),
  'tradeWork.bill': () => tradeSource.extend({ amount: money.nullish() }),
};
