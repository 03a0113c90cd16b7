/*
 * Starts a review for a chosen person over a period, with an optional reviewer. A successful save
 * informs the caller through `onStarted`, which is separate from closing the dialog.
 */
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { useT } from '../../../core/language.ts';
import { DateField, FormDialog, FormGrid, useForm } from '../../../kit/index.ts';
import { PersonSelect, usePeople } from '../PersonSelect.tsx';

export function StartReviewDialog({ onStarted, onClose }: { onStarted: () => void; onClose: () => void }) {
  const { t } = useT();
  const people = usePeople().data;
  const form = useForm({
    // The period runs from the first day of the current year to today. If today() gives
    // 2031-05-20, the slice keeps 2031 and the range is 2031-01-01 to 2031-05-20.
    initial: () => ({
      user_id: null as number | null,
      reviewer_id: null as number | null,
      period_from: `${today().slice(0, 4)}-01-01`,
      period_to: today(),
    }),
    // Only the person is checked here, so reviewer_id may go out as null, which matches the
    // picker's allowNone. Without a person no call is made. The end date field takes the chosen
    // start as its `since`, so it follows a change of period_from.
    save: async ({ user_id, ...values }) =>
      user_id !== null && call('performance.startReview', { ...values, user_id }),
    done: t('hr.performance.review_started'),
    onSaved: onStarted,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      title={t('hr.performance.start_review')}
      description={t('hr.performance.review_explained')}
      saveLabel={t('hr.performance.start_review')}
    >
      <PersonSelect
        {...form.field('user_id')}
        label={t('hr.field.name')}
        people={people}
        required
        autoFocus
      />
      <PersonSelect
        {...form.field('reviewer_id')}
        label={t('hr.performance.reviewer')}
        hint={t('hr.performance.reviewer_hint')}
        people={people}
        allowNone
      />
      <FormGrid>
        <DateField {...form.field('period_from')} since="" label={t('hr.leave.from')} required />
        <DateField
          {...form.field('period_to')}
          since={form.values.period_from}
          label={t('hr.leave.to')}
          required
        />
      </FormGrid>
    </FormDialog>
  );
}
