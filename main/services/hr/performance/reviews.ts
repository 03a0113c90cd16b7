/*
 * Carries a performance review from `self_review` through `manager_review` and `completed` to
 * `acknowledged`. Each step reads the review, checks who is acting and then the status, and writes
 * the change with its audit entry inside one transaction. All but the last also tell the person
 * whose turn it is or who awaits the result. Every review that leaves here passes through
 * `hideManagerHalf`, so what it shows depends on the acting user. The reviewer may complete a
 * review straight from `self_review`, which skips `manager_review`.
 */
import { isCompleted } from '../../../../shared/hr/performance.ts';
import { type MessageDescriptor, msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { notify } from '../../notifications/notifications.ts';
import { assertVisible, ownerClause } from '../../users/visibility.ts';
import { forbidden, needUnlessSelf, self, supervisorOf } from '../access.ts';
import { requireDay, requirePerson } from '../input.ts';
import { manages } from './manages.ts';
import type { Review } from './records.ts';

/**
 * The reviewer is left-joined, so a review without one is still found. The text ends inside its
 * WHERE clause, and callers append further conditions with AND.
 */
const REVIEW_SELECT = `
  SELECT r.id, r.user_id, u.full_name, r.reviewer_id, m.full_name AS reviewer_name, r.period_from, r.period_to,
    r.status, r.self_rating, r.self_comments, r.manager_rating, r.strengths, r.improvements, r.manager_comments,
    r.completed_at, r.acknowledged_at
  FROM performance_reviews r JOIN users u ON u.id = r.user_id LEFT JOIN users m ON m.id = r.reviewer_id
  WHERE r.deleted_at IS NULL`;

export function listReviews(ctx: ServiceContext, filter: ChannelData<'performance.reviews'> = {}): Review[] {
  // Reviewers see the reviews they are to write as well as their own, the same two ids that
  // `getReview` checks for a single review.
  const visible = ownerClause(ctx, 'performance', 'r.user_id', { also: ['r.reviewer_id'] });
  const { conditions, params, where } = filters();
  where(visible.sql, ...visible.params);
  if (filter.user_id) where('r.user_id = ?', filter.user_id);
  if (filter.status) where('r.status = ?', filter.status);
  // The visibility condition is put in before the optional filters, so there is something to
  // follow the AND even with an empty filter.
  return ctx.db
    .prepare<Review>(`${REVIEW_SELECT} AND ${conditions.join(' AND ')} ORDER BY r.period_to DESC, r.id DESC`)
    .all(...params)
    .map((review) => hideManagerHalf(ctx, review));
}

/**
 * Checks no visibility. Callers must have settled that the acting user may have this review, as
 * `getReview` does, or as `startReview` does by its own rule.
 */
function readReview(ctx: ServiceContext, id: number): Review {
  const review = ctx.db.prepare<Review>(`${REVIEW_SELECT} AND r.id = ?`).get(id);
  if (!review) throw notFound(msg('errors.missing.review'));
  return hideManagerHalf(ctx, review);
}

function getReview(ctx: ServiceContext, id: number): Review {
  const review = readReview(ctx, id);
  assertVisible(ctx, 'performance', [review.user_id, review.reviewer_id]);
  return review;
}

/** The person reads the reviewer's half only once it is complete, whatever permissions they hold. */
function hideManagerHalf(ctx: ServiceContext, review: Review): Review {
  if (!self(ctx, review.user_id) || isCompleted(review.status)) return review;
  // Returns a copy with the four fields blanked. Nothing is changed in the database.
  return { ...review, manager_rating: null, strengths: null, improvements: null, manager_comments: null };
}

/**
 * Needs the right to manage the person, which a supervisor has without the permission. The
 * reviewer is the one named, else the person's supervisor, else whoever starts the review.
 */
export function startReview(ctx: ServiceContext, input: ChannelData<'performance.startReview'>): Review {
  const actor = requireUser(ctx);
  const { user_id } = input;
  if (!manages(ctx, user_id)) throw forbidden();
  const from = requireDay(input.period_from, 'period_from');
  const to = requireDay(input.period_to, 'period_to');
  // Days compare as text, which follows the calendar for the form 2025-01-01. A period of a single
  // day passes, because only an earlier end is refused.
  if (to < from) throw invalid(msg('errors.workforce.period_ends_before_starts'), { field: 'period_to' });
  const reviewer = input.reviewer_id ?? supervisorOf(ctx, user_id) ?? actor.id;
  // Tested after the fallbacks, so it also catches somebody without a supervisor who starts a
  // review of themselves.
  if (reviewer === user_id)
    throw invalid(msg('errors.performance.not_own_reviewer'), { field: 'reviewer_id' });

  return ctx.db.transaction(() => {
    // Both ids are checked before the insert, as either may have come straight from the input.
    for (const person of [user_id, reviewer]) requirePerson(ctx, person);
    const id = insertRow(ctx, 'performance_reviews', {
      user_id,
      reviewer_id: reviewer,
      period_from: from,
      period_to: to,
      status: 'self_review',
    });
    audit(ctx, 'performance.review_started', 'performance_review', id, null, { user_id, reviewer });
    announce(ctx, id, 'self', user_id, msg('hr.notice.review_waiting', { from, to }));
    // The starter gets it back even if they take no part in it and will not see it again.
    return readReview(ctx, id);
  });
}

/**
 * Works only while the status is `self_review`, so the person writes their half once. If the
 * reviewer has completed the review first, the person can no longer add theirs.
 */
export function submitSelfReview(ctx: ServiceContext, input: ChannelData<'performance.selfReview'>): Review {
  const { id, self_rating } = input;
  return ctx.db.transaction(() => {
    const { status, reviewer_id, full_name } = ownReview(ctx, id);
    if (status !== 'self_review') throw invalid(msg('errors.performance.review_moved_on'));
    // Empty comments are stored as null, like the reviewer's texts in `completeReview`.
    const self_comments = input.self_comments || null;
    updateRow(ctx, 'performance_reviews', id, { self_rating, self_comments, status: 'manager_review' });
    audit(ctx, 'performance.self_review', 'performance_review', id);
    if (reviewer_id) {
      announce(ctx, id, 'manager', reviewer_id, msg('hr.notice.review_ready_for_you', { name: full_name }));
    }
    return readReview(ctx, id);
  });
}

/** The reviewer need not wait for the person's own half. */
export function completeReview(
  ctx: ServiceContext,
  input: ChannelData<'performance.completeReview'>,
): Review {
  requireUser(ctx);
  const { id, manager_rating } = input;
  return ctx.db.transaction(() => {
    const { user_id, reviewer_id, status } = getReview(ctx, id);
    // Comes before the permission check, so that holding "performance.manage" doesn't let anybody
    // rate themselves.
    if (self(ctx, user_id)) throw invalid(msg('errors.performance.not_own_reviewer'));
    // The named reviewer needs no permission. Somebody else who can see the review needs
    // "performance.manage", and `reviewer_id` stays as it was when they complete it.
    needUnlessSelf(ctx, reviewer_id, 'performance.manage');
    if (isCompleted(status)) throw invalid(msg('errors.performance.review_moved_on'));
    // The half, the status and the time go into one update, so the person can't meet a completed
    // review with its ratings missing.
    updateRow(ctx, 'performance_reviews', id, {
      manager_rating,
      strengths: input.strengths || null,
      improvements: input.improvements || null,
      manager_comments: input.manager_comments || null,
      status: 'completed',
      completed_at: now(),
    });
    audit(ctx, 'performance.review_completed', 'performance_review', id, null, { rating: manager_rating });
    announce(ctx, id, 'done', user_id, msg('hr.notice.review_complete'));
    return readReview(ctx, id);
  });
}

export function acknowledgeReview(
  ctx: ServiceContext,
  { id }: ChannelData<'performance.acknowledge'>,
): Review {
  return ctx.db.transaction(() => {
    // Compares with `completed` itself instead of calling `isCompleted`, so a second
    // acknowledgement is refused and `acknowledged_at` keeps the first time.
    if (ownReview(ctx, id).status !== 'completed')
      throw invalid(msg('errors.performance.review_not_complete'));
    updateRow(ctx, 'performance_reviews', id, { status: 'acknowledged', acknowledged_at: now() });
    audit(ctx, 'performance.review_acknowledged', 'performance_review', id);
    return readReview(ctx, id);
  });
}

/**
 * For the steps that belong to the person alone. A reviewer gets past `getReview` but is refused
 * here, and this happens before the callers look at the status.
 */
function ownReview(ctx: ServiceContext, id: number): Review {
  const review = getReview(ctx, id);
  if (!self(ctx, review.user_id)) throw forbidden();
  return review;
}

function announce(
  ctx: ServiceContext,
  id: number,
  step: 'self' | 'manager' | 'done',
  userId: number,
  title: MessageDescriptor,
): void {
  // The key joins step and review, such as `review.manager:7`, so the notices of one review don't
  // share a key. The reviewer is sent to the performance tab, the person to their own page.
  notify(ctx, {
    kind: 'hr.personal',
    title: englishOf(title),
    entity: 'performance_review',
    entity_id: id,
    dedupe_key: `review.${step}:${id}`,
    user_ids: [userId],
    route: step === 'manager' ? '/hr?tab=performance' : '/me/hr',
  });
}
