import { z } from 'zod';

import { id } from './parts.ts';

const search = z.string().max(200);
const flag = z.boolean();

export const inventorySchemas = {
  // Anything else than a known product is left out of the answer.
  'productUnits.for': () => z.object({ product_ids: z.array(z.unknown()).max(1000) }),
  'productUnits.table': () =>
    z.object({ search: search.nullish(), only_converted: flag.nullish() }).optional(),
  'productUnits.save': () =>
    z.object({
      product_id: id,
      // The service says which unit needs a better factor.
      units: z
        .array(
          z.object({
            unit_id: id,
            factor: z.number(),
            is_purchase_default: flag.nullish(),
            is_issue_default: flag.nullish(),
          }),
        )
        .max(100),
      allow_decimals: flag.nullish(),
    }),
};
