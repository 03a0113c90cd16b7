/*
 * Shapes of the rows and answers for goals, reviews and feedback. Each row type picks columns from
 * its table, narrows the status or kind to the shared union and adds names that come from joined
 * users.
 */
import type { FeedbackKind, GoalStatus, ReviewStatus } from '../../../../shared/hr/performance.ts';
import type { Tables } from '../../../db/tables.ts';

export type Goal = Pick<
  Tables['performance_goals'],
  'id' | 'user_id' | 'title' | 'description' | 'target' | 'progress' | 'unit' | 'weight' | 'due_date'
> & {
  status: GoalStatus;
  full_name: string;
  set_by_name: string | null;
  updated_at: string;
};

/**
 * The fields of the reviewer's half are null until it is written, and also where `hideManagerHalf`
 * blanks them for the person reviewed.
 */
export type Review = Pick<
  Tables['performance_reviews'],
  | 'id'
  | 'user_id'
  | 'reviewer_id'
  | 'period_from'
  | 'period_to'
  | 'self_rating'
  | 'self_comments'
  | 'manager_rating'
  | 'strengths'
  | 'improvements'
  | 'manager_comments'
  | 'completed_at'
  | 'acknowledged_at'
> & {
  status: ReviewStatus;
  full_name: string;
  /**
   * Null when the left join finds no user for `reviewer_id`.
   */
  reviewer_name: string | null;
};

export type FeedbackNote = Pick<Tables['feedback_notes'], 'id' | 'body' | 'shared' | 'created_at'> & {
  kind: FeedbackKind;
  author_name: string | null;
};

export type PerformanceAnswers = {
  'performance.goals': Goal[];
  'performance.saveGoal': { id: number };
  'performance.updateGoal': { ok: true };
  'performance.reviews': Review[];
  'performance.startReview': Review;
  'performance.selfReview': Review;
  'performance.completeReview': Review;
  'performance.acknowledge': Review;
  'performance.feedback': FeedbackNote[];
  'performance.addFeedback': { id: number };
};
