/*
 * Describes the input for listing, saving, deleting and applying promotions. One flat shape serves
 * every kind in PROMOTION_KINDS, so the fields that only some kinds need are optional and are not
 * checked against `kind` here. `is_active` takes 0, 1, true or false and passes it on unconverted.
 */
import { z } from 'zod';

import { PROMOTION_KINDS } from '../../../shared/catalogue/promotions.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import { empty, id, isoDateTime, optionalId } from './parts.ts';

/**
 * Covers `value`, the minimum spend and the use limits. A missing `value` becomes 0, but null
 * fails there, while the others accept null.
 */
const figure = z.number().min(-LARGEST_AMOUNT).max(LARGEST_AMOUNT);
/**
 * Fractions such as 0.5 pass, as do null and a missing value; a negative count fails here.
 */
const count = z.number().min(0).max(LARGEST_QUANTITY).nullish();
const text = (longest: number) => z.string().max(longest).nullish();

// A blank name, a negative value and malformed times or days pass here: the service has its own messages for them.
export const promotionSchemas = {
  'promotions.list': () => z.object({ activeOnly: z.boolean().optional() }).optional(),
  'promotions.save': () =>
    z.object({
      id: optionalId,
      name: z.string().max(200),
      kind: z.enum(PROMOTION_KINDS),
      value: figure.default(0),
      min_quantity: count,
      free_quantity: count,
      product_id: optionalId,
      category_id: optionalId,
      collection_id: optionalId,
      customer_tier: text(40),
      customer_group_id: optionalId,
      time_from: text(20),
      time_to: text(20),
      days_of_week: text(60),
      min_spend: figure.nullish(),
      max_uses: figure.nullish(),
      max_uses_per_customer: figure.nullish(),
      coupon_code: text(40),
      starts_at: isoDateTime.nullish(),
      ends_at: isoDateTime.nullish(),
      is_active: z.union([z.literal([0, 1]), z.boolean()]).optional(),
    }),
  'promotions.delete': () => z.object({ id }),
  'promotions.applicable': () => empty.optional(),
  'promotions.exhausted': () =>
    z.object({ customer_id: optionalId, idempotency_key: z.string().max(100).optional() }).optional(),
};
