/*
 * Describes with zod what requests about workers, piece rates and tasks may carry. Each channel
 * leads to a function that gives its schema, built from the shared parts and the two small
 * helpers. Ranges are checked here, but no id is looked up.
 */
import { z } from 'zod';
import { FASHION_PAY_MODELS } from '../../../shared/fashion/settings.ts';
import { calendarDay, empty, id, isoDateTime, money, optionalDate, optionalId, pct } from './parts.ts';

/**
 * Stands uncalled as the entry of the channels that need nothing but an id, since an entry is
 * itself a function.
 */
const byId = () => z.object({ id });
/**
 * Trimming comes before the length checks, so a text of spaces alone fails min(1).
 */
const stage = () => z.string().trim().min(1).max(40);

/**
 * Pieces must be above 0 when a task is assigned, but a correction may set them to 0. For workers
 * the whole object may be left out.
 */
export const workforceSchemas = {
  'workforce.workers': () => z.object({ leavers: z.boolean() }).partial().optional(),
  'workforce.saveProfile': () =>
    z.object({
      user_id: id,
      job_role: z.string().trim().max(120).nullish(),
      pay_model: z.enum(FASHION_PAY_MODELS).optional(),
      monthly_salary: money.min(0).optional(),
      skills: z.string().trim().max(500).nullish(),
      supervisor_id: optionalId,
      start_date: calendarDay.or(z.literal('')).nullish(),
      is_apprentice: z.boolean().optional(),
      stipend: money.min(0).optional(),
      max_open_tasks: z.int().min(1).max(100).optional(),
      commission_rate: pct.optional(),
    }),

  'workforce.pieceRates': () => empty,
  'workforce.savePieceRate': () =>
    z.object({
      id: optionalId,
      stage: stage(),
      garment_type: z.string().trim().max(80).nullish(),
      rate: money.min(0),
      remove: z.boolean().optional(),
    }),

  'workforce.tasks': () =>
    z.object({ user_id: optionalId, open: z.boolean().optional(), from: optionalDate, to: optionalDate }),
  'workforce.assign': () =>
    z.object({
      user_id: id,
      stage: stage(),
      line_id: optionalId,
      batch_id: optionalId,
      due_at: isoDateTime.nullish(),
      pieces: z.number().positive().max(100_000).nullish(),
      is_rework: z.boolean().optional(),
      override: z.boolean().optional(),
      /** The open task of somebody who can't do it, which is called off with this. */
      instead_of: optionalId,
    }),
  'workforce.start': byId,
  'workforce.finish': byId,
  'workforce.cancelTask': byId,
  'workforce.correctTask': () => z.object({ id, pieces: z.number().min(0).max(100_000) }),
  'workforce.workload': () => empty,
};
