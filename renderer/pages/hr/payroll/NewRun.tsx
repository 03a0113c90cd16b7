import { firstOfMonth, lastOfMonth } from '../../../../shared/hr/dates.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { useT } from '../../../core/language.ts';
import { PeriodWarnings } from '../../../features/payroll/index.ts';
import { DateField, FormDialog, FormGrid, useForm } from '../../../kit/index.ts';

export function NewRun({ onPrepared, onClose }: { onPrepared: (id: number) => void; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({ from: firstOfMonth(today()), to: lastOfMonth(today()) }),
    untracked: ['from', 'to'],
    save: (period) => call('payroll.create', period),
    onSaved: ({ run }) => onPrepared(run.id),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      title={t('hr.payroll.new_run')}
      description={t('hr.payroll.prepare_explained')}
      saveLabel={t('hr.payroll.prepare')}
    >
      <FormGrid>
        <DateField {...form.field('from')} label={t('hr.leave.from')} required autoFocus />
        <DateField {...form.field('to')} label={t('hr.leave.to')} required />
      </FormGrid>
      <PeriodWarnings {...form.values} />
    </FormDialog>
  );
}
