/*
 * Checks the requests for materials, their rolls and price history, and the cost reports of the
 * atelier and production. Receiving a roll and finding one share the same rule for its number, so
 * both get it in the same form.
 */
import { z } from 'zod';

import { MATERIAL_KINDS } from '../../../shared/fashion/production.ts';
import {
  barcode,
  customFieldValues,
  empty,
  id,
  isBought,
  label,
  money,
  optionalDate,
  optionalId,
  page,
} from './parts.ts';

/**
 * Spaces are trimmed before the length is checked. A blank text passes as an empty string, not as
 * null.
 */
const text = (longest: number) => z.string().trim().max(longest).nullish();
const rollNumber = () => z.string().trim().min(1).max(60);
/**
 * Zero passes here, unlike the quantity of a received roll, which must be above 0.
 */
const stockQuantity = () => z.number().min(0).max(1_000_000);
/**
 * Paging without a search text, plus two optional days. A request that is left out becomes an
 * empty object.
 */
const period = () => page.omit({ search: true }).extend({ from: optionalDate, to: optionalDate }).default({});

export const materialSchemas = {
  'materials.list': () => z.object({ kind: text(20), q: text(120), low: z.boolean().optional() }).default({}),
  'materials.save': () =>
    z.object({
      id: optionalId,
      name: label,
      material_kind: z.enum(MATERIAL_KINDS),
      colour: text(60),
      fabric_width: z.number().min(0).max(500).nullish(),
      unit_id: optionalId,
      sku: text(60),
      barcode: barcode.max(60).nullish(),
      cost_price: money.min(0),
      reorder_level: stockQuantity().optional(),
      supplier_id: optionalId,
      by_roll: z.boolean().optional(),
      opening_stock: stockQuantity().nullish(),
      is_bought: isBought,
      opening_warehouse_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'materials.receiveRoll': () =>
    z.object({
      product_id: id,
      roll_no: rollNumber(),
      quantity: z.number().positive().max(100_000),
      cost_price: money.min(0),
      supplier_id: optionalId,
      location: text(60),
      is_bought: isBought,
    }),
  'materials.rolls': () => z.object({ product_id: id }),
  'materials.findRoll': () => z.object({ code: rollNumber() }),
  'materials.priceHistory': () => z.object({ product_id: id }),
  'atelier.clientFabrics': () => empty.optional(),
  'atelier.costs': period,
  'production.costs': period,
};
