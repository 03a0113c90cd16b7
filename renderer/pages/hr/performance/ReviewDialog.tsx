/*
 * Shows one review and offers the single step that the viewer can take on it, if there is one. The
 * step follows from the review's status and from whether the viewer is its subject, and it then
 * decides which fields appear, which call saves them and how the button is labelled. Parts that
 * are already written are shown above the fields.
 */
import type { Review } from '../../../../main/services/hr/performance/records.ts';
import { isCompleted } from '../../../../shared/hr/performance.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Field,
  Form,
  FormError,
  Modal,
  SaveButton,
  Section,
  TextareaField,
  useForm,
} from '../../../kit/index.ts';
import { dateRange } from '../labels.tsx';
import { Stars, StarsInput } from '../Stars.tsx';

/**
 * These values also end up in the translation key of the save button, so renaming one means
 * renaming its key too.
 */
type Step = 'submit_self' | 'complete' | 'acknowledge';

/** What the viewer can do next with the review. */
function nextStep({ status }: Review, own: boolean): Step | null {
  // Somebody else can complete the review until it counts as completed, even while it is still in
  // self_review. The subject can submit in self_review and acknowledge at exactly 'completed'; any
  // other status gives null, which leaves the dialog readable without a save button.
  if (!own) return isCompleted(status) ? null : 'complete';
  if (status === 'self_review') return 'submit_self';
  return status === 'completed' ? 'acknowledge' : null;
}

export function ReviewDialog({ review, onClose }: { review: Review; onClose: () => void }) {
  const { t } = useT();
  const { id } = review;
  const own = useApp((app) => app.session?.id === review.user_id);
  const step = nextStep(review, own);
  // The rating starts from the self rating, then the manager's, then 3. A manager opening a review
  // with a self rating of 4 therefore starts at 4 and can change it. Comments start empty, since
  // the written ones are displayed separately.
  const form = useForm({
    initial: {
      rating: review.self_rating ?? review.manager_rating ?? 3,
      strengths: review.strengths ?? '',
      improvements: review.improvements ?? '',
      comments: '',
    },
    // The order of the checks matters: acknowledging is also done by the subject, so it must be
    // tested before `own`, or it would be sent as a self review. It sends the id alone. The single
    // rating and comments fields become self_ or manager_ values depending on who saves, and
    // strengths and improvements go out only with the manager's call.
    save({ rating, comments, ...points }) {
      if (step === 'acknowledge') return call('performance.acknowledge', { id });
      if (own) return call('performance.selfReview', { id, self_rating: rating, self_comments: comments });
      return call('performance.completeReview', {
        id,
        manager_rating: rating,
        manager_comments: comments,
        ...points,
      });
    },
    onClose,
  });
  const textField = (name: 'strengths' | 'improvements' | 'comments', rows: number) => (
    <TextareaField {...form.field(name)} label={t(`hr.performance.${name}`)} rows={rows} maxLength={4000} />
  );

  return (
    <Modal
      size="lg"
      title={t('hr.performance.review_of', { name: review.full_name })}
      description={dateRange(review.period_from, review.period_to)}
      onClose={form.requestClose}
      footer={
        <>
          <FormError form={form} />
          <Button onClick={form.requestClose}>{t('common.actions.close')}</Button>
          {step && <SaveButton form={form}>{t(`hr.performance.${step}`)}</SaveButton>}
        </>
      }
    >
      <Form form={form} canSave={step !== null}>
        <WrittenHalves review={review} />
        {(step === 'submit_self' || step === 'complete') && (
          <>
            <Field group label={t('hr.performance.rating')}>
              <StarsInput {...form.field('rating')} />
            </Field>
            {step === 'complete' && textField('strengths', 2)}
            {step === 'complete' && textField('improvements', 2)}
            {textField('comments', 4)}
          </>
        )}
      </Form>
    </Modal>
  );
}

/**
 * The self half appears as soon as it has a rating or comments, which lets the manager read it
 * while completing the review. The manager's half waits for a completed status, so an unfinished
 * review shows none of its contents here.
 */
function WrittenHalves({ review }: { review: Review }) {
  const { t } = useT();
  const { self_rating, self_comments, manager_rating, manager_comments } = review;
  // Yields the empty value itself when nothing was written, so neither the label nor the paragraph
  // is drawn.
  const point = (name: 'strengths' | 'improvements') =>
    review[name] && (
      <p className="hr-written">
        <strong>{t(`hr.performance.${name}`)}:</strong> {review[name]}
      </p>
    );
  return (
    <>
      {(self_rating || self_comments) && (
        <Section title={t('hr.performance.self_half')} action={self_rating && <Stars rating={self_rating} />}>
          {self_comments && <p className="hr-written">{self_comments}</p>}
        </Section>
      )}
      {isCompleted(review.status) && (
        <Section
          title={t('hr.performance.manager_half')}
          action={manager_rating && <Stars rating={manager_rating} />}
        >
          {point('strengths')}
          {point('improvements')}
          {manager_comments && <p className="hr-written">{manager_comments}</p>}
        </Section>
      )}
    </>
  );
}
