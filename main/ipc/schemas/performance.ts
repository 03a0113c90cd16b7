/*
 * Describes with zod what goal, review and feedback requests may carry, keyed by request name. The
 * map's functions build a schema on demand from the small shared pieces above it. Self review and
 * completion have separate shapes but share one rating scale.
 */
import { z } from 'zod';
import { FEEDBACK_KINDS, GOAL_STATUSES } from '../../../shared/hr/performance.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { flag, optionalText, person, text } from './hr.ts';
import { id, isoDate, name, optDate, optionalId } from './parts.ts';

/**
 * Whole numbers only: 1 and 5 pass, while 0, 6 and 3.5 fail. Both review steps require it.
 */
export const rating = z.int().min(1).max(5);
/**
 * Negative targets pass; `updateGoal` adds `min(0)`, so progress runs from 0 to LARGEST_AMOUNT.
 */
const figure = z.number().min(-LARGEST_AMOUNT).max(LARGEST_AMOUNT);
const comments = optionalText(4000);
/**
 * Status is plain text because goals and reviews share this filter; GOAL_STATUSES would not fit
 * both.
 */
const listFilter = () => z.object({ user_id: optionalId, status: optionalText(20) });

export const performanceSchemas = {
  'performance.goals': listFilter,
  'performance.saveGoal': () =>
    z.object({
      id: optionalId,
      user_id: id,
      title: name,
      description: optionalText(2000),
      target: figure.nullish(),
      unit: optionalText(40),
      weight: z.int().min(1).max(10).optional(),
      due_date: optDate,
    }),
  'performance.updateGoal': () =>
    z.object({ id, progress: figure.min(0).optional(), status: z.enum(GOAL_STATUSES).optional() }),
  'performance.reviews': listFilter,
  'performance.startReview': () =>
    z.object({ user_id: id, reviewer_id: optionalId, period_from: isoDate, period_to: isoDate }),
  'performance.selfReview': () => z.object({ id, self_rating: rating, self_comments: comments }),
  'performance.completeReview': () =>
    z.object({
      id,
      manager_rating: rating,
      strengths: comments,
      improvements: comments,
      manager_comments: comments,
    }),
  'performance.acknowledge': () => z.object({ id }),
  'performance.feedback': person,
  'performance.addFeedback': () =>
    z.object({ user_id: id, kind: z.enum(FEEDBACK_KINDS), body: text(4000).min(1), shared: flag }),
};
