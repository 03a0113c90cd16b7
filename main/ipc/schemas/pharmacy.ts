/*
 * Describes the input of pharmacy requests for alerts, stock plans, orders and the register.
 * Planning and preparing build on the same line shape, and preparing adds a price to it.
 */
import { z } from 'zod';
import { id, isoDate, optionalId, page, quantity, unroundedMoney } from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();
/**
 * Built anew per call, so `prepare` can extend it with `unit_price` without changing what
 * `fefoPlan` accepts.
 */
const line = () => z.object({ product_id: id, variant_id: optionalId, quantity });
const MOST_LINES = 200;

/**
 * With `prefault({})`, a missing input becomes `{}` and is still parsed, so the inner rules run on
 * it.
 */
export const pharmacySchemas = {
  'pharmacy.alerts': () => z.object({ withinDays: z.number().nullish() }).prefault({}),
  'pharmacy.fefoPlan': () => z.object({ lines: z.array(line()).max(MOST_LINES), warehouse_id: optionalId }),
  'pharmacy.prepare': () =>
    z.object({
      lines: z.array(line().extend({ unit_price: unroundedMoney.min(0).nullish() })).max(MOST_LINES),
      customer_id: optionalId,
      patient_name: text(200),
      prescriber: text(200),
      prescription_no: text(120),
      note: text(2000),
    }),
  'pharmacy.orders': () =>
    page.extend({ status: z.enum(['awaiting_payment', 'paid', 'cancelled']).optional() }).prefault({}),
  'pharmacy.cancelOrder': () => z.object({ id, reason: text(500) }),
  'pharmacy.register': () =>
    page
      .extend({ restrictedOnly: z.boolean().optional(), from: isoDate.optional(), to: isoDate.optional() })
      .prefault({}),
};
