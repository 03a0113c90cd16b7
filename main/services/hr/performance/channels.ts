/*
 * Connects the performance channels to the services for goals, reviews and feedback. All of them
 * are registered with the same HR access, and the input goes to the service as it arrives. Where a
 * service answers a bare id, a small wrapper puts it into an object for the caller.
 */
import { after, done, serve } from '../../../ipc/registry.ts';
import { HR } from '../access.ts';
import { addFeedback, listFeedback } from './feedback.ts';
import { listGoals, saveGoal, updateGoal } from './goals.ts';
import { acknowledgeReview, completeReview, listReviews, startReview, submitSelfReview } from './reviews.ts';

/** Who may do what depends on whose record it is, so the services check. */
export function registerPerformanceHandlers(): void {
  serve('performance.goals', HR, listGoals);
  serve('performance.saveGoal', HR, (ctx, input) => ({ id: saveGoal(ctx, input) }));
  // updateGoal answers nothing itself, so it is combined with done.
  serve('performance.updateGoal', HR, after(updateGoal, done));

  serve('performance.reviews', HR, listReviews);
  serve('performance.startReview', HR, startReview);
  serve('performance.selfReview', HR, submitSelfReview);
  serve('performance.completeReview', HR, completeReview);
  serve('performance.acknowledge', HR, acknowledgeReview);

  serve('performance.feedback', HR, listFeedback);
  serve('performance.addFeedback', HR, (ctx, input) => ({ id: addFeedback(ctx, input) }));
}
