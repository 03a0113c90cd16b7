/*
 * Checks the requests that edit modifier groups with their options, order the groups and tie them
 * to products. A group is saved together with its options in one request.
 */
import { z } from 'zod';

import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { empty, id, optionalId } from './parts.ts';

/**
 * Fractions pass, as an ingredient quantity such as 0.25 needs.
 */
const count = z.number().max(1_000_000).nullish();
const flag = z.boolean().nullish();
/**
 * The order of the ids is kept, and an empty list passes.
 */
const idList = z.array(id).max(10_000);

/** The service checks for missing values, and names the group or option in its message. */
const option = z.object({
  id: optionalId,
  name: z.string().max(100),
  price: z.number().max(LARGEST_AMOUNT),
  is_default: flag,
  is_active: flag,
  ingredient_product_id: optionalId,
  ingredient_quantity: count,
  ingredient_unit_id: optionalId,
});

/**
 * A group's own id may be left out but not be null, while an option's id may be either.
 */
export const modifierSchemas = {
  'restaurant.modifierGroups': () => z.object({ product_id: optionalId }),
  'restaurant.saveModifierGroup': () =>
    z.object({
      id: id.optional(),
      name: z.string().max(120),
      min_select: count,
      max_select: count,
      free_quantity: count,
      sort_order: z.int().nullish(),
      options: z.array(option).max(500),
      product_ids: idList.optional(),
    }),
  'restaurant.deleteModifierGroup': () => z.object({ id }),
  'restaurant.saveModifierGroupOrder': () => z.object({ ids: idList }),
  'restaurant.modifierMenu': () => empty,
  'restaurant.productModifierGroups': () => z.object({ product_id: id }),
  'restaurant.setProductModifierGroups': () => z.object({ product_id: id, group_ids: idList }),
};
