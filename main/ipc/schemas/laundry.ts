import { z } from 'zod';

import { customFieldValues, id, money, optionalId, quantity, shortText } from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();
const fee = money.min(0).nullish();

const garment = z.object({
  garment_type_id: optionalId,
  garment_name: shortText,
  service_id: id,
  quantity,
  unit_price: money.min(0).optional(),
  stain_notes: text(300),
  color: text(40),
  brand: text(60),
  damage_notes: text(300),
  starch: z.enum(['none', 'light', 'medium', 'heavy']).nullish(),
  finish: z.enum(['hanger', 'folded']).nullish(),
});

const items = z.array(garment).min(1, 'Add at least one garment');

const ticket = () =>
  z.object({
    expected_at: text(40),
    special_instructions: text(1000),
    discount: money.min(0).optional(),
    intake: z.enum(['drop_off', 'pickup']).optional(),
    return_mode: z.enum(['collect', 'delivery']).optional(),
    contact_phone: text(40),
    pickup_address: text(300),
    pickup_at: text(40),
    delivery_address: text(300),
    delivery_at: text(40),
    express: z.boolean().optional(),
    pickup_fee: fee,
    delivery_fee: fee,
    items,
    customer_id: id,
    deposit: money.min(0).optional(),
    custom_fields: customFieldValues.optional(),
  });

export const laundrySchemas = {
  'laundry.create': ticket,
  // Fields that are left out keep their value.
  'laundry.update': () =>
    ticket()
      .partial()
      .extend({ id, rider: text(120) }),
};
