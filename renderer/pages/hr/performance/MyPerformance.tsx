/*
 * Supplies the performance parts of a person's own page: a banner for a review that needs them,
 * their goals, and their reviews with the feedback they received. All the data arrives as props,
 * and nothing is fetched here. The banner and the review list each remember their own opened
 * review, and both show it in the same dialog, which works out what the person can do next.
 */
import { ClipboardList, Target } from 'lucide-react';
import { useState } from 'react';
import type { Goal } from '../../../../main/services/hr/performance/records.ts';
import type { MyHr } from '../../../../main/services/hr/records.ts';
import { date, dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Notice, Tag, TitledCard, useEditedRow } from '../../../kit/index.ts';
import { dateRange, ReviewStatusTag } from '../labels.tsx';
import { Stars } from '../Stars.tsx';
import { GoalDialog } from './GoalDialog.tsx';
import { GoalTable } from './GoalTable.tsx';
import { ReviewDialog } from './ReviewDialog.tsx';

/**
 * Tag colours by feedback kind; a kind without an entry here would get no tone.
 */
const FEEDBACK_TONE = { praise: 'ok', concern: 'warn', note: 'neutral' } as const;

/** Points to the first review that waits for the person to write or to read. */
export function ReviewBanner({ reviews }: Pick<MyHr, 'reviews'>) {
  const { t } = useT();
  // The hook is given the current reviews as well as holding the opened one, so the dialog is tied
  // to the list and not to a separate copy in plain state.
  const [opened, setOpened] = useEditedRow(reviews);
  // Takes the first match in list order, with no preference between the two statuses. If a
  // completed review precedes one in self_review, the banner says that a review is ready to read;
  // the other gets its turn once the first has moved on. Reviews in other statuses show no banner.
  const waiting = reviews.find(({ status }) => status === 'self_review' || status === 'completed');
  return (
    <>
      {waiting && (
        <Notice
          icon={ClipboardList}
          action={
            <Button variant="primary" size="sm" onClick={() => setOpened(waiting)}>
              {t('hr.me.open_review')}
            </Button>
          }
        >
          {t(waiting.status === 'self_review' ? 'hr.me.review_waiting' : 'hr.me.review_ready')}
        </Notice>
      )}
      {opened && <ReviewDialog review={opened} onClose={() => setOpened(null)} />}
    </>
  );
}

/**
 * Passing `userId` as `selfId` makes the dialog skip its person picker, so a goal added here
 * belongs to that user. The table gets rows without a query, because the goals come from the
 * parent.
 */
export function MyGoals({ userId, goals }: { userId: number; goals: readonly Goal[] }) {
  const { t } = useT();
  const [adding, setAdding] = useState(false);
  return (
    <TitledCard
      title={t('hr.me.goals')}
      className="hr-list-card"
      action={
        <Button size="sm" icon={Target} onClick={() => setAdding(true)}>
          {t('hr.performance.set_goal')}
        </Button>
      }
    >
      <GoalTable rows={goals} mine />
      {adding && <GoalDialog selfId={userId} onClose={() => setAdding(false)} />}
    </TitledCard>
  );
}

/**
 * Reviews come first and open on click, while feedback is plain text below them. The message for
 * an empty card depends on the sum of both lists, so a single piece of feedback without any review
 * is enough to suppress it. The manager's stars appear in a line only when there is a rating.
 */
export function MyReviews({ reviews, feedback }: Pick<MyHr, 'reviews' | 'feedback'>) {
  const { t } = useT();
  const [opened, setOpened] = useEditedRow(reviews);
  return (
    <TitledCard title={t('hr.me.reviews_feedback')}>
      {reviews.map((review) => (
        <button key={review.id} type="button" className="hr-review-line" onClick={() => setOpened(review)}>
          <span>{dateRange(review.period_from, review.period_to)}</span>
          {review.manager_rating && <Stars rating={review.manager_rating} />}
          <ReviewStatusTag status={review.status} />
        </button>
      ))}
      {feedback.map(({ id, kind, body, author_name, created_at }) => (
        <div key={id}>
          <p className="hr-written">
            <Tag tone={FEEDBACK_TONE[kind]}>{t(`hr.feedback.${kind}`)}</Tag> {body}
          </p>
          <small className="muted">{dotted(author_name, date(created_at))}</small>
        </div>
      ))}
      {reviews.length + feedback.length === 0 && <p className="muted">{t('hr.me.no_reviews')}</p>}
      {opened && <ReviewDialog review={opened} onClose={() => setOpened(null)} />}
    </TitledCard>
  );
}
