/*
 * Checks the payloads of the rtw channels for collections, preorders, consignments and the
 * lookbook. Every entry in the map is a function that builds a Zod schema when it is called, so
 * the helpers above the map are shared rules and not state. Zod objects drop keys that they don't
 * name, so a new field has to be added here before it shows up in the parsed payload. The schemas
 * look at each field alone and never compare two of them.
 */
import { z } from 'zod';
import { PREORDER_STATUSES } from '../../../shared/fashion/preorders.ts';
import { tenders } from './atelier.ts';
import {
  beforeCount,
  calendarDay,
  drawer,
  empty,
  id,
  isoDateTime,
  label,
  money,
  optionalId,
} from './parts.ts';

/**
 * Trimming comes before the length check, so spaces around the text don't count towards the limit.
 * Null and a missing value both pass.
 */
const optionalText = (longest: number) => z.string().trim().max(longest).nullish();
/**
 * The literal beside calendarDay goes through unchanged, so code behind these channels can receive
 * it, null, undefined or a day.
 */
const optionalDay = () => calendarDay.or(z.literal('')).nullish();
/**
 * Zero is a valid price and differs from null or a missing one, which also pass. Only negative
 * amounts are refused.
 */
const price = () => money.min(0).nullish();
/**
 * A count may be left out but may not be null, and 0 passes. Fractions pass as well, since nothing
 * asks for a whole number.
 */
const reported = () => z.number().min(0).optional();
/**
 * Sent, sold and returned serials share this one rule. The number of serials isn't compared with
 * the quantity on the same line.
 */
const serials = z.array(z.string().max(80)).max(5000).optional();

/**
 * Quantities use positive(), so 0 is refused while 0.5 and 1000 pass for a preorder. The quantity
 * may be left out when a preorder is created, but not when it is changed. In assignStyles,
 * collection_id may be null but must be present. A cancel reason is trimmed before min(1), so one
 * made of spaces is refused.
 */
export const readyToWearSchemas = {
  'rtw.collections': () => z.object({ includeInactive: z.boolean().optional() }),
  'rtw.collection': () => z.object({ id }),
  'rtw.saveCollection': () =>
    z.object({
      id: optionalId,
      name: label,
      season: optionalText(80),
      launch_date: optionalDay(),
      markdowns: z
        .array(z.object({ starts_on: calendarDay, percent: z.number().min(1).max(99) }))
        .max(12)
        .optional(),
      is_active: z.boolean().optional(),
    }),
  'rtw.assignStyles': () =>
    z.object({
      collection_id: id.nullable(),
      product_ids: z.array(id).min(1).max(500),
      style_codes: z.record(z.string(), z.string().max(40)).optional(),
    }),

  'rtw.preorders': () => z.object({ status: z.enum(['open', 'all', ...PREORDER_STATUSES]).optional() }),
  'rtw.createPreorder': () =>
    z.object({
      customer_id: id,
      product_id: id,
      variant_id: optionalId,
      quantity: z.number().positive().max(1000).optional(),
      unit_price: price(),
      authorized_by: optionalId,
      due_date: optionalDay(),
      notes: optionalText(500),
      deposit: price(),
      payments: tenders(),
    }),
  'rtw.changePreorder': () =>
    z.object({
      id,
      product_id: id,
      variant_id: optionalId,
      quantity: z.number().positive().max(1000),
      due_date: optionalDay(),
      notes: optionalText(500),
      deposit: price(),
    }),
  'rtw.cancelPreorder': () =>
    z.object({
      id,
      reason: z.string().trim().min(1).max(500),
      refund_as: z.enum(['cash', 'store_credit', 'none']),
      payment_method_id: optionalId,
      drawer,
      keep_amount: price(),
      authorized_by: optionalId,
    }),

  'rtw.consignments': () => empty,
  'rtw.consignment': () => z.object({ id }),
  'rtw.sendConsignment': () =>
    z.object({
      partner_customer_id: id,
      authorized_by: optionalId,
      before_count: beforeCount,
      notes: optionalText(500),
      lines: z
        .array(
          z.object({
            product_id: id,
            variant_id: optionalId,
            quantity: z.number().positive().max(100_000),
            unit_price: price(),
            serials,
          }),
        )
        .min(1)
        .max(200),
    }),
  'rtw.settleConsignment': () =>
    z.object({
      id,
      before_count: beforeCount,
      lines: z
        .array(
          z.object({
            line_id: id,
            sold: reported(),
            returned: reported(),
            sold_serials: serials,
            returned_serials: serials,
          }),
        )
        .min(1)
        .max(200),
    }),
  'rtw.takeReportBack': () => z.object({ id, reported_at: isoDateTime }),

  'rtw.lookbook': () => z.object({ all: z.boolean().optional() }),
  'rtw.saveLook': () =>
    z.object({
      id: optionalId,
      title: label,
      garment_type: optionalText(80),
      description: optionalText(500),
      image_path: optionalText(500),
      price_from: money.min(0).optional(),
      is_public: z.boolean().optional(),
      remove: z.boolean().optional(),
    }),
};
