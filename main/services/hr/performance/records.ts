import type { FeedbackKind, GoalStatus, ReviewStatus } from '../../../../shared/hr/performance.ts';
import type { SyncedRecord } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';

export type Goal = Omit<Tables['performance_goals'], keyof SyncedRecord | 'status' | 'set_by'> & {
  status: GoalStatus;
  full_name: string;
  set_by_name: string | null;
  updated_at: string;
};

export type Review = Omit<Tables['performance_reviews'], keyof SyncedRecord | 'status'> & {
  status: ReviewStatus;
  full_name: string;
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
