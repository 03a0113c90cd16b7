import { z } from 'zod';

import { cartLine, customFieldValues, id, isoDate, money, optionalId, pct, quantity } from './parts.ts';

const payment = z.object({
  payment_method_id: id,
  amount: money.positive(),
  reference: z.string().max(120).nullish(),
  currency: z.string().trim().toUpperCase().length(3).nullish(),
  foreign_amount: money.positive().nullish(),
});

const quoteLine = z.object({
  product_id: id,
  variant_id: optionalId,
  quantity,
  unit_price: money.min(0).nullish(),
  discount_amount: money.min(0).optional(),
  discount_percent: pct.optional(),
  note: z.string().max(500).nullish(),
});

export const salesSchemas = {
  // What was paid before, a deposit for instance, is never taken from the till's word: it follows from the lines.
  'sales.checkout': () =>
    z.object({
      lines: z.array(cartLine).min(1, 'Add at least one item to the cart'),
      payments: z.array(payment).default([]),
      customer_id: optionalId,
      order_discount_amount: money.min(0).optional(),
      order_discount_percent: pct.optional(),
      order_discount_reason: z.string().max(200).nullish(),
      note: z.string().max(1000).nullish(),
      source: z.enum(['pos', 'online']).optional(),
      source_ref_id: optionalId,
      held_sale_id: optionalId,
      redeem_points: z.int().min(0).optional(),
      idempotency_key: z.string().max(100).optional(),
      coupon_code: z.string().trim().max(60).nullish(),
      authorized_by: optionalId,
      invoice_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'invoices.save': () =>
    z.object({
      id: optionalId,
      customer_id: id,
      issue_date: isoDate.optional(),
      valid_until: isoDate.optional(),
      order_discount_amount: money.min(0).optional(),
      order_discount_percent: pct.optional(),
      note: z.string().max(2000).nullish(),
      lines: z.array(quoteLine).min(1, 'Add at least one item to the quote'),
      custom_fields: customFieldValues.optional(),
    }),
};
