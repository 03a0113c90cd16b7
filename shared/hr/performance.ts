/**
 * Lists the choices for goals and feedback as arrays that their types derive from, and tells which
 * review statuses count as completed.
 */
export const GOAL_STATUSES = ['open', 'achieved', 'missed', 'dropped'] as const;
export type GoalStatus = (typeof GOAL_STATUSES)[number];

export type ReviewStatus = 'self_review' | 'manager_review' | 'completed' | 'acknowledged';

export const FEEDBACK_KINDS = ['praise', 'concern', 'note'] as const;
export type FeedbackKind = (typeof FEEDBACK_KINDS)[number];

/** Whether the reviewer has written their half. */
export function isCompleted(status: ReviewStatus): boolean {
  // 'acknowledged' counts too, so comparing with 'completed' alone would miss those reviews.
  return status === 'completed' || status === 'acknowledged';
}
