/*
 * Describes the input for quotes, whose requests go under `invoices.` names. A quote is saved with
 * its lines in one request, and later requests to print, send, cancel or move it to the cart refer
 * to it by `id`.
 */
import { z } from 'zod';

import { QUOTE_STATUSES } from '../../../shared/quotes/quotes.ts';
import {
  calendarDay,
  customFieldValues,
  id,
  money,
  optionalDate,
  optionalId,
  page,
  pct,
  quantity,
} from './parts.ts';

/**
 * `recipient` is trimmed before the address check, so an address with a stray space passes, and
 * spaces only become an empty string, which is allowed like null. Discounts may come as an amount,
 * a percentage or both, on the order and on each line; nothing here chooses between them.
 * `unit_price` may be null or missing, but 0 is a real price.
 */
export const quoteSchemas = {
  'invoices.list': () =>
    page
      .extend({
        status: z.enum(QUOTE_STATUSES).nullish(),
        openOnly: z.boolean().optional(),
        customerId: optionalId,
        from: optionalDate,
        to: optionalDate,
      })
      .optional(),
  'invoices.get': () => z.object({ id }),
  'invoices.save': () =>
    z.object({
      id: optionalId,
      customer_id: id,
      issue_date: calendarDay.optional(),
      valid_until: calendarDay.optional(),
      order_discount_amount: money.min(0).optional(),
      order_discount_percent: pct.optional(),
      note: z.string().max(2000).nullish(),
      lines: z
        .array(
          z.object({
            product_id: id,
            variant_id: optionalId,
            quantity,
            unit_price: money.min(0).nullish(),
            discount_amount: money.min(0).optional(),
            discount_percent: pct.optional(),
            note: z.string().max(500).nullish(),
          }),
        )
        .min(1, 'Add at least one item to the quote'),
      custom_fields: customFieldValues.optional(),
    }),
  'invoices.html': () => z.object({ id }),
  'invoices.pdf': () => z.object({ id }),
  'invoices.send': () =>
    z.object({
      id,
      recipient: z
        .string()
        .trim()
        .pipe(z.email('Enter a valid email address').max(160).or(z.literal('')))
        .nullish(),
      message: z.string().max(2000).nullish(),
    }),
  'invoices.toCart': () => z.object({ id }),
  'invoices.saveCustomFields': () => z.object({ id, custom_fields: customFieldValues.optional() }),
  'invoices.cancel': () => z.object({ id, reason: z.string().max(500) }),
};
