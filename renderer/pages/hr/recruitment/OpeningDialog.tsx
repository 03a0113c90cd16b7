/*
 * One dialog both posts a new job opening and edits an existing one; which of the two depends on
 * whether it is given an opening. The form copies the opening's values, or defaults, into fields
 * that can be typed in, and saving turns the typed values back into numbers and amounts. The id in
 * the reply is handed to the caller, which can then show the saved opening.
 */
import type { JobOpening } from '../../../../main/services/hr/recruitment/records.ts';
import { EMPLOYMENT_TYPES } from '../../../../shared/hr/people.ts';
import { OPENING_STATUSES } from '../../../../shared/hr/recruitment.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  MoneyField,
  NumberField,
  optionsOf,
  SelectField,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import { useDepartments } from '../PersonSelect.tsx';
import { optionalAmount } from './amounts.ts';

/**
 * A null opening means a new job is being posted. onSaved carries the id from the reply, because a
 * new opening has no id the caller could know beforehand.
 */
type OpeningDialogProps = { opening: JobOpening | null; onSaved: (id: number) => void; onClose: () => void };

export function OpeningDialog({ opening, onSaved, onClose }: OpeningDialogProps) {
  const { t } = useT();
  // Read without a Loaded wrapper, so the dialog appears without waiting for the department list.
  const departments = useDepartments().data;
  // Positions is held as text while it is edited: an opening with 3 positions starts as "3", a new
  // one as "1". Missing salaries start as null rather than 0, so an untouched field stays "no
  // amount".
  const form = useForm({
    initial: {
      title: opening?.title ?? '',
      department_id: opening?.department_id ?? null,
      employment_type: opening?.employment_type ?? 'full_time',
      positions: String(opening?.positions ?? 1),
      closes_on: opening?.closes_on ?? '',
      salary_from: (opening?.salary_from ?? null) as TypedAmount,
      salary_to: (opening?.salary_to ?? null) as TypedAmount,
      status: opening?.status ?? 'open',
      description: opening?.description ?? '',
      requirements: opening?.requirements ?? '',
    },
    // The spread has to come first so that the converted values after it replace the typed ones.
    // The hiring manager has no field here and is passed through from the opening, so that the
    // call still carries it; for a new opening both it and the id are undefined. Number("") is 0,
    // so an emptied positions field is sent as 1, while "4" is sent as 4.
    save: (values) =>
      call('recruitment.saveOpening', {
        ...values,
        id: opening?.id,
        hiring_manager_id: opening?.hiring_manager_id,
        positions: Number(values.positions) || 1,
        salary_from: optionalAmount(values.salary_from),
        salary_to: optionalAmount(values.salary_to),
      }),
    onSaved: ({ id }) => onSaved(id),
    onClose,
  });

  return (
    <FormDialog form={form} size="lg" title={opening?.title ?? t('hr.recruitment.post_job')}>
      <FormGrid>
        <TextField
          {...form.field('title')}
          label={t('hr.recruitment.job_title')}
          maxLength={200}
          required
          autoFocus
        />
        <SelectField
          {...form.field('department_id')}
          label={t('hr.field.department')}
          options={optionsOf(departments, '—')}
        />
        <SelectField
          {...form.field('employment_type')}
          label={t('hr.field.employment_type')}
          options={EMPLOYMENT_TYPES.map((value) => ({ value, label: t(`hr.employment.${value}`) }))}
        />
        <NumberField
          {...form.field('positions')}
          label={t('hr.recruitment.positions')}
          min={1}
          max={500}
          whole
        />
        <MoneyField {...form.field('salary_from')} label={t('hr.recruitment.salary_from')} />
        <MoneyField {...form.field('salary_to')} label={t('hr.recruitment.salary_to')} />
        <DateField {...form.field('closes_on')} label={t('hr.recruitment.closes_on')} />
        <SelectField
          {...form.field('status')}
          label={t('hr.field.status')}
          options={OPENING_STATUSES.map((value) => ({ value, label: t(`hr.recruitment.status.${value}`) }))}
        />
      </FormGrid>
      <TextareaField
        {...form.field('description')}
        label={t('hr.recruitment.description')}
        rows={3}
        maxLength={8000}
      />
      <TextareaField
        {...form.field('requirements')}
        label={t('hr.recruitment.requirements')}
        rows={3}
        maxLength={8000}
      />
    </FormDialog>
  );
}
