/*
 * Adds an applicant to a job opening or edits an existing one, using one form for both. A null
 * applicant means a new one: the fields start empty, the stage starts at 'applied' and the title
 * invites adding. On save the form values are joined with the ids from the props, and the offer is
 * converted from its typed form. A hired applicant opens read-only.
 */
import type { Applicant } from '../../../../main/services/hr/recruitment/records.ts';
import { SETTABLE_STAGES } from '../../../../shared/hr/recruitment.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  DateTimeField,
  FormDialog,
  FormGrid,
  MoneyField,
  SelectField,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import { RATINGS } from '../Stars.tsx';
import { optionalAmount } from './amounts.ts';

/**
 * The opening's id is needed even when editing, because it goes out with each save; `applicant` is
 * null for a new one.
 */
type ApplicantDialogProps = { openingId: number; applicant: Applicant | null; onClose: () => void };

/** Somebody who has been hired is only shown. */
export function ApplicantDialog({ openingId, applicant, onClose }: ApplicantDialogProps) {
  const { t } = useT();
  // The real stage, kept apart from the form's. The form below replaces 'hired' with 'offer', so
  // whether the dialog is read-only has to be decided from this variable; the form value can't
  // tell a hired applicant from one with an offer.
  const stage = applicant?.stage ?? 'applied';
  const form = useForm({
    initial: {
      full_name: applicant?.full_name ?? '',
      source: applicant?.source ?? '',
      email: applicant?.email ?? '',
      phone: applicant?.phone ?? '',
      stage: stage === 'hired' ? 'offer' : stage,
      rating: applicant?.rating ?? null,
      interview_at: applicant?.interview_at ?? '',
      offer_amount: (applicant?.offer_amount ?? null) as TypedAmount,
      notes: applicant?.notes ?? '',
    },
    // The spread comes first so that the converted offer_amount replaces the typed one; in the
    // other order the raw input would be sent. For a new applicant the id is undefined, which sets
    // creating apart from updating.
    save: (values) =>
      call('recruitment.saveApplicant', {
        ...values,
        id: applicant?.id,
        opening_id: openingId,
        offer_amount: optionalAmount(values.offer_amount),
      }),
    onClose,
  });

  // Stage choices come from SETTABLE_STAGES, so this form offers no stage outside that list. The
  // rating list puts a null choice before the numeric ones, which lets a rating be cleared again;
  // a value of 3 is labelled ★★★ but saved as the number.
  return (
    <FormDialog
      form={form}
      size="lg"
      title={applicant?.full_name ?? t('hr.recruitment.add_applicant')}
      readOnly={stage === 'hired'}
    >
      <FormGrid>
        <TextField
          {...form.field('full_name')}
          label={t('hr.field.name')}
          maxLength={200}
          required
          autoFocus
        />
        <TextField
          {...form.field('source')}
          label={t('hr.recruitment.source')}
          placeholder={t('hr.recruitment.source_hint')}
          maxLength={80}
        />
        <TextField {...form.field('email')} label={t('hr.field.work_email')} type="email" maxLength={200} />
        <TextField {...form.field('phone')} label={t('hr.field.phone')} type="tel" maxLength={40} />
        <SelectField
          {...form.field('stage')}
          label={t('hr.recruitment.stage_label')}
          options={SETTABLE_STAGES.map((value) => ({ value, label: t(`hr.recruitment.stage.${value}`) }))}
        />
        <SelectField
          {...form.field('rating')}
          label={t('hr.performance.rating')}
          options={[
            { value: null, label: '—' },
            ...RATINGS.map((value) => ({ value, label: '★'.repeat(value) })),
          ]}
        />
        <DateTimeField {...form.field('interview_at')} label={t('hr.recruitment.interview_at')} />
        <MoneyField {...form.field('offer_amount')} label={t('hr.recruitment.offer_amount')} />
      </FormGrid>
      <TextareaField {...form.field('notes')} label={t('hr.recruitment.notes')} rows={4} maxLength={8000} />
    </FormDialog>
  );
}
