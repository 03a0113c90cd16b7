/*
 * Lets somebody switch between goals and reviews across people, and start new goals, feedback and
 * reviews. Both lists are queried whichever view is showing, so the switch only changes which one
 * is drawn. The page actions set the name of a dialog, and closing it sets that name back to null.
 * An existing review opens through separate state tied to the loaded reviews.
 */
import { ClipboardList, MessageSquareText, Target } from 'lucide-react';
import { useState } from 'react';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PageActions } from '../../../features/page/index.ts';
import { Actions, List, Row, Segmented, useEditedRow } from '../../../kit/index.ts';
import { dateRange, ReviewStatusTag } from '../labels.tsx';
import { Stars } from '../Stars.tsx';
import { FeedbackDialog } from './FeedbackDialog.tsx';
import { GoalDialog } from './GoalDialog.tsx';
import { GoalTable } from './GoalTable.tsx';
import { ReviewDialog } from './ReviewDialog.tsx';
import { StartReviewDialog } from './StartReviewDialog.tsx';

/** No control here tests a permission: what a person may do depends on whose record it is, which the services know. */
export function PerformanceTab() {
  const { t } = useT();
  const goals = useQuery('performance.goals', {});
  const reviews = useQuery('performance.reviews', {});
  const [view, setView] = useState<'goals' | 'reviews'>('goals');
  // A single value for the three creation dialogs keeps more than one of them from being open at
  // once.
  const [dialog, setDialog] = useState<'feedback' | 'goal' | 'review' | null>(null);
  // Fed from the reviews query, not from the visible table, so it works on the same rows in either
  // view. It is independent of `dialog`, and closing one leaves the other alone.
  const [opened, setOpened] = useEditedRow(reviews.data);
  const close = () => setDialog(null);

  return (
    <>
      <Row>
        <Segmented
          aria-label={t('hr.tab.performance')}
          options={[
            { value: 'goals', label: t('hr.performance.goals') },
            { value: 'reviews', label: t('hr.performance.reviews') },
          ]}
          value={view}
          onChange={setView}
        />
      </Row>
      <PageActions>
        <Actions
          items={[
            {
              label: t('hr.performance.give_feedback'),
              icon: MessageSquareText,
              // The action buttons stay the same in both views, so feedback can be given while
              // reviews are listed. Feedback appears in neither table here.
              onClick: () => setDialog('feedback'),
            },
            { label: t('hr.performance.set_goal'), icon: Target, onClick: () => setDialog('goal') },
            {
              label: t('hr.performance.start_review'),
              icon: ClipboardList,
              primary: true,
              // When a review has been started, the dialog's onStarted callback switches the view
              // to reviews, so a person who began on the goals view ends up at the list that holds
              // reviews.
              onClick: () => setDialog('review'),
            },
          ]}
        />
      </PageActions>
      {view === 'goals' ? (
        <GoalTable query={goals} rows={goals.data} />
      ) : (
        <List
          label={t('hr.performance.reviews')}
          query={reviews}
          rows={reviews.data}
          pagedAs="reviews"
          onOpen={setOpened}
          empty={{
            icon: ClipboardList,
            title: t('hr.performance.no_reviews'),
            message: t('hr.performance.no_reviews_message'),
          }}
          columns={[
            { title: t('hr.field.name'), field: 'full_name' },
            {
              title: t('hr.performance.period'),
              field: 'period_to',
              // The column is bound to period_to but displays the whole range, so the field named
              // here and the text in the cell differ.
              cell: ({ period_from, period_to }) => dateRange(period_from, period_to),
            },
            { title: t('hr.performance.reviewer'), field: 'reviewer_name' },
            {
              title: t('hr.performance.rating'),
              field: 'manager_rating',
              // A review that the manager has not rated yet shows a dash in place of stars.
              cell: ({ manager_rating }) => (manager_rating ? <Stars rating={manager_rating} /> : '—'),
            },
            {
              title: t('hr.field.status'),
              field: 'status',
              phone: 'end',
              // The status here is display only; it moves on through the review dialog that a
              // click on the row opens.
              cell: ({ status }) => <ReviewStatusTag status={status} />,
            },
          ]}
        />
      )}
      {dialog === 'feedback' && <FeedbackDialog onClose={close} />}
      {dialog === 'goal' && <GoalDialog onClose={close} />}
      {dialog === 'review' && <StartReviewDialog onStarted={() => setView('reviews')} onClose={close} />}
      {opened && <ReviewDialog review={opened} onClose={() => setOpened(null)} />}
    </>
  );
}
