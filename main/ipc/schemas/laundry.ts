/*
 * Checks the requests for laundry tickets, their progress and cancellation, and the services,
 * garments, prices and settings behind them. Garment lines go into a list, the list into a ticket,
 * and creating and updating a ticket both start from that one ticket shape. Amounts on a ticket
 * must be whole minor units, whereas catalogue prices and default fees may carry fractions.
 */
import { z } from 'zod';

import { FINISHES, STARCH_LEVELS } from '../../../shared/laundry/pricing.ts';
import { ALL_STAGES, INTAKES, RETURN_MODES } from '../../../shared/laundry/stages.ts';
import {
  customFieldValues,
  drawer,
  id,
  isoDate,
  money,
  optionalId,
  page,
  quantity,
  shortText,
  unroundedMoney,
} from './parts.ts';

/**
 * Missing, null and blank text all pass, and nothing is trimmed, so surrounding spaces count
 * towards the longest length.
 */
const text = (longest: number) => z.string().max(longest).nullish();
/**
 * The limit of 0 comes on top of the range that `money` has already: 250 passes, while -1 and 2.5
 * are refused.
 */
const fee = money.min(0).nullish();

/**
 * The ids of the garment type and the service may both be missing, but the name may not: a garment
 * can be described by its name alone.
 */
const garment = z.object({
  /** Of a garment that is on the ticket already. */
  id: optionalId,
  garment_type_id: optionalId,
  garment_name: shortText,
  service_id: optionalId,
  quantity,
  unit_price: money.min(0).optional(),
  stain_notes: text(300),
  color: text(40),
  brand: text(60),
  damage_notes: text(300),
  starch: z.enum(STARCH_LEVELS).nullish(),
  finish: z.enum(FINISHES).nullish(),
});

/**
 * The lower limit survives `partial()` on the ticket: an update may leave the list out, but an
 * empty list is refused there too.
 */
const items = z.array(garment).min(1, 'Add at least one garment');

/**
 * The base for both creating and updating. The update calls `partial()` before it adds `id`; in
 * the other order the id would become optional, and a request that names no ticket would pass.
 */
const ticket = () =>
  z.object({
    expected_at: text(40),
    special_instructions: text(1000),
    discount: money.min(0).optional(),
    intake: z.enum(INTAKES).optional(),
    return_mode: z.enum(RETURN_MODES).optional(),
    contact_phone: text(40),
    pickup_address: text(300),
    pickup_at: text(40),
    delivery_address: text(300),
    delivery_at: text(40),
    express: z.boolean().optional(),
    pickup_fee: fee,
    delivery_fee: fee,
    items,
    authorized_by: optionalId,
  });

/**
 * A request with no input at all is read as an empty object, and `activeOnly` then stays
 * undefined. Null isn't replaced and is refused.
 */
const catalogueQuery = () => z.object({ activeOnly: z.boolean().optional() }).prefault({});

export const laundrySchemas = {
  'laundry.tickets': () =>
    page
      .extend({
        status: z.string().max(40).optional(),
        active: z.boolean().optional(),
        overdue: z.boolean().optional(),
      })
      .prefault({}),
  'laundry.get': () => z.object({ id }),
  'laundry.create': () =>
    ticket().extend({
      customer_id: id,
      deposit: money.min(0).optional(),
      deposit_method_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  // Fields that are left out keep their value.
  'laundry.update': () =>
    ticket()
      .partial()
      .extend({ id, rider: text(120) }),
  'laundry.saveDetails': () => z.object({ id, custom_fields: customFieldValues.optional() }),
  'laundry.setStatus': () => z.object({ id, status: z.enum(ALL_STAGES), note: text(500), rider: text(120) }),
  'laundry.cancel': () =>
    z.object({
      id,
      reason: text(500),
      refund: z.boolean().optional(),
      refund_method_id: optionalId,
      drawer,
      authorized_by: optionalId,
    }),
  'laundry.runs': () => z.object({ date: isoDate.optional() }).prefault({}),
  'laundry.ticketHtml': () => z.object({ id }),

  'laundry.services': catalogueQuery,
  'laundry.saveService': () =>
    z.object({
      id: optionalId,
      name: z.string().max(120),
      price: unroundedMoney,
      unit: z.string().max(20).nullish(),
      turnaround_hours: z.number().min(0).max(8760).optional(),
      is_active: z.boolean().optional(),
      steps: z.array(z.string().max(40)).max(20).optional(),
    }),
  'laundry.garments': catalogueQuery,
  'laundry.saveGarment': () =>
    z.object({ id: optionalId, name: z.string().max(120), is_active: z.boolean().optional() }),
  'laundry.prices': () => z.object({}).optional(),
  'laundry.savePrice': () =>
    z.object({ garment_type_id: id, service_id: id, price: unroundedMoney.nullish() }),
  'laundry.settings': () => z.object({}).optional(),
  'laundry.saveSettings': () =>
    z
      .object({
        express_surcharge_percent: z.number(),
        express_hours: z.number(),
        pickup_fee: unroundedMoney,
        delivery_fee: unroundedMoney,
        starch_price: unroundedMoney,
      })
      .partial(),
};
