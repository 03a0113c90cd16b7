/*
 * Records feedback about a person through a form that starts as shared praise with nobody chosen.
 * The fields bind to the form by name, and saving sends them in one call.
 */
import { FEEDBACK_KINDS, type FeedbackKind } from '../../../../shared/hr/performance.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { FormDialog, Row, Segmented, TextareaField, ToggleField, useForm } from '../../../kit/index.ts';
import { PersonSelect, usePeople } from '../PersonSelect.tsx';

export function FeedbackDialog({ onClose }: { onClose: () => void }) {
  const { t } = useT();
  const people = usePeople().data;
  // The casts widen the starting values: without them TypeScript could infer just null for the
  // person, and a chosen id would not fit.
  const form = useForm({
    initial: { user_id: null as number | null, kind: 'praise' as FeedbackKind, body: '', shared: true },
    // With nobody chosen this resolves to false and no call is made. The null check also narrows
    // user_id to a number, which is why it is taken out of the values and put back after the
    // spread.
    save: async ({ user_id, ...values }) =>
      user_id !== null && call('performance.addFeedback', { ...values, user_id }),
    done: t('hr.performance.feedback_saved'),
    onClose,
  });
  return (
    <FormDialog form={form} title={t('hr.performance.give_feedback')}>
      <PersonSelect
        {...form.field('user_id')}
        label={t('hr.field.name')}
        people={people}
        required
        autoFocus
      />
      <Row>
        <Segmented
          {...form.field('kind')}
          aria-label={t('hr.performance.feedback_kind')}
          options={FEEDBACK_KINDS.map((value) => ({ value, label: t(`hr.feedback.${value}`) }))}
        />
      </Row>
      <TextareaField
        {...form.field('body')}
        label={t('hr.performance.feedback')}
        rows={4}
        maxLength={4000}
        required
      />
      <ToggleField {...form.field('shared')} label={t('hr.performance.share_with_them')} />
    </FormDialog>
  );
}
