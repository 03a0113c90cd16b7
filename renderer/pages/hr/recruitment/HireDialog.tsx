/*
 * Dialog that turns one applicant into a hire. It collects a start date, today by default, and a
 * monthly salary, then sends both with the applicant's id in one recruitment.hire call.
 */
import type { Applicant } from '../../../../main/services/hr/recruitment/records.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { useT } from '../../../core/language.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  MoneyField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import { optionalAmount } from './amounts.ts';

export function HireDialog({ applicant, onClose }: { applicant: Applicant; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    // The salary starts from the applicant's offer amount, so an agreed figure need not be typed
    // again. A null amount is sent as null through optionalAmount, which keeps "no salary given"
    // apart from a salary of 0.
    initial: () => ({ start_date: today(), monthly_salary: applicant.offer_amount as TypedAmount }),
    save: ({ start_date, monthly_salary }) =>
      call('recruitment.hire', {
        id: applicant.id,
        start_date,
        monthly_salary: optionalAmount(monthly_salary),
      }),
    done: t('hr.recruitment.hired'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      title={t('hr.recruitment.hire_name', { name: applicant.full_name })}
      description={t('hr.recruitment.hire_explained')}
      saveLabel={t('hr.recruitment.hire')}
    >
      <FormGrid>
        <DateField {...form.field('start_date')} label={t('hr.field.start_date')} required />
        <MoneyField {...form.field('monthly_salary')} label={t('hr.field.monthly_salary')} />
      </FormGrid>
    </FormDialog>
  );
}
