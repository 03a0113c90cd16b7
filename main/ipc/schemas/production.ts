/*
 * Describes the input of production requests, from bills of materials through batches to quality
 * checks, rework and reports. Small builders at the top hold the shared limits for text, days,
 * costs and piece counts, and the map combines them per request. Requests that change a batch's
 * progress or stock mostly also carry `before_count`. Each field is checked by itself here;
 * nothing compares one field with another or with stored records.
 */
import { z } from 'zod';
import { BATCH_STATUSES } from '../../../shared/fashion/production.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import {
  beforeCount,
  calendarDay,
  customFieldValues,
  empty,
  id,
  money,
  optionalDate,
  optionalId,
  pct,
} from './parts.ts';

const byId = () => z.object({ id });
/**
 * Trimming comes before the length check, so a text of spaces only becomes empty and fails
 * `min(1)`.
 */
const text = (longest: number) => z.string().trim().min(1).max(longest);
/**
 * Unlike `text`, spaces only pass here and arrive as an empty string; null and a missing value
 * pass too.
 */
const optionalText = (longest: number) => z.string().trim().max(longest).nullish();
/**
 * A cleared date field may send an empty string. It passes unchanged, so code that reads the day
 * has to treat it like null or a missing value.
 */
const optionalDay = () => calendarDay.or(z.literal('')).nullish();
/**
 * Zero is a valid cost and differs from leaving it out, which stays undefined.
 */
const cost = () => money.min(0).optional();
/**
 * Finished pieces are whole, so 2.5 fails, while 0 passes for an output with nothing to book.
 * Produced and rejected are limited separately, not by their sum.
 */
const pieces = () => z.int().min(0).max(LARGEST_QUANTITY);

/**
 * Material quantities are positive whichever way the goods move, and `kind` gives the direction:
 * bringing back 5 is `quantity: 5` with `return`, while -5 fails. They may be fractions, unlike
 * pieces. `batches` needs an object even without a filter, so `{}` passes and undefined fails. A
 * planned size may be 0, but a batch needs at least one size row, as a bill needs at least one
 * item.
 */
export const productionSchemas = {
  'production.boms': () => empty,
  'production.bom': byId,
  'production.saveBom': () =>
    z.object({
      id: optionalId,
      product_id: id,
      name: optionalText(120),
      is_composite: z.boolean().optional(),
      embellishment_cost: cost(),
      packaging_cost: cost(),
      overhead_percent: z.number().min(0).max(200).nullish(),
      overhead_per_unit: cost(),
      target_margin_percent: z.number().min(0).max(95).nullish(),
      notes: optionalText(1000),
      items: z
        .array(
          z.object({
            component_product_id: id,
            component_variant_id: optionalId,
            quantity: z.number().positive().max(10_000),
            size_factors: z.record(z.string().max(20), z.number().min(0).max(10)).nullish(),
            wastage_percent: pct.optional(),
            kind: optionalText(40),
          }),
        )
        .min(1)
        .max(80),
      labour: z
        .array(z.object({ stage: text(40), rate: money.min(0) }))
        .max(20)
        .optional(),
    }),

  'production.batches': () =>
    z.object({ status: z.enum(['open', 'all', ...BATCH_STATUSES, 'cancelled']).optional() }),
  'production.batch': byId,
  'production.createBatch': () =>
    z.object({
      product_id: id,
      bom_id: optionalId,
      sizes: z
        .array(z.object({ size: text(200), planned: z.int().min(0).max(100_000), variant_id: optionalId }))
        .min(1)
        .max(500),
      start_date: optionalDay(),
      due_date: optionalDay(),
      notes: optionalText(1000),
      custom_fields: customFieldValues.optional(),
    }),
  'production.saveDetails': () => z.object({ id, custom_fields: customFieldValues }),
  'production.advance': () =>
    z.object({
      id,
      to: z.enum(['cutting', 'sewing', 'finishing', 'qc']).nullish(),
      worker_id: optionalId,
      before_count: beforeCount,
    }),
  'production.complete': () =>
    z.object({
      batch_id: id,
      outputs: z
        .array(z.object({ output_id: id, produced: pieces(), rejected: pieces().optional() }))
        .min(1)
        .max(500),
      /** Pieces that are not counted yet are still being made, and the batch stays open. */
      more_to_come: z.boolean().optional(),
      expiry_date: optionalDay(),
      before_count: beforeCount,
    }),
  'production.cancel': () => z.object({ id, reason: text(300) }),
  'production.openAgain': () => z.object({ id, before_count: beforeCount }),

  'production.material': () =>
    z.object({
      batch_id: id,
      product_id: id,
      variant_id: optionalId,
      quantity: z.number().positive().max(100_000),
      kind: z.enum(['issue', 'return', 'waste', 'leave_out']),
      worker_id: optionalId,
      note: optionalText(300),
      roll_id: optionalId,
      before_count: beforeCount,
    }),
  'production.qc': () =>
    z.object({
      batch_id: id,
      items: z.array(z.object({ label: text(120), ok: z.boolean() })).max(40),
      note: optionalText(500),
    }),
  'production.rework': () =>
    z.object({
      batch_id: optionalId,
      order_id: optionalId,
      line_id: optionalId,
      stage: optionalText(40),
      reason: text(500),
      quantity: z.int().min(1).max(100_000).optional(),
      cost: cost(),
      responsible_user_id: optionalId,
    }),
  'production.resolveRework': () => z.object({ id, outcome: z.enum(['fixed', 'scrapped']) }),

  'production.board': () => empty,
  'production.variance': () =>
    z.object({ by: z.enum(['style', 'worker']), from: optionalDate, to: optionalDate }),
  'production.suggestions': () => empty,
  'production.orderedAhead': () => empty,
  'production.staff': () => empty,
};
