import { z } from 'zod';

import { customFieldValues, optionalId, shortText } from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();

const supplierInput = () =>
  z.object({
    id: optionalId,
    name: shortText,
    contact_person: text(160),
    phone: text(40),
    email: text(160),
    address: text(500),
    tax_id: text(80),
    credit_days: z.int().min(0).max(365).optional(),
    is_active: z.boolean().optional(),
    custom_fields: customFieldValues.optional(),
  });

export const purchasingSchemas = {
  'suppliers.save': supplierInput,
};
