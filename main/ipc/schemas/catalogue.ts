import { z } from 'zod';

import { customFieldValues, empty, id, optionalId } from './parts.ts';

const optionalText = (longest: number) => z.string().max(longest).nullish();
const listItem = {
  id: id.optional(),
  // A blank name is refused by the service, which says which list wants it.
  name: z.string().max(120),
  color: optionalText(30),
  sort_order: z.int().optional(),
};

export const catalogueSchemas = {
  'categories.list': () => empty,
  'categories.save': () =>
    z.object({
      ...listItem,
      parent_id: optionalId,
      printer_profile_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'categories.delete': () => z.object({ id }),
  'brands.list': () => empty,
  'brands.save': () => z.object(listItem),
  'brands.delete': () => z.object({ id }),
  'units.list': () => empty,
  'units.save': () =>
    z.object({ ...listItem, abbreviation: optionalText(20), allow_decimal: z.boolean().optional() }),
  'units.delete': () => z.object({ id }),
};
