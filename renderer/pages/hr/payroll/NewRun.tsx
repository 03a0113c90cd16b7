/*
 * Asks for the period of a new payroll run and creates it, starting from the period that
 * nextPeriod works out from the existing runs. The outer component waits for those runs, and the
 * inner one owns the form.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { nextPeriod, PeriodWarnings } from '../../../features/payroll/index.ts';
import { DateField, FormDialog, FormGrid, useForm } from '../../../kit/index.ts';

type Props = { onPrepared: (id: number) => void; onClose: () => void };

export function NewRun(props: Props) {
  const runs = useQuery('payroll.runs');
  // Mounting the dialog earlier would work out the starting dates before the existing runs are
  // known.
  if (runs.loading) return null;
  return <PeriodDialog {...props} next={nextPeriod(runs.data)} />;
}

function PeriodDialog({ next, onPrepared, onClose }: Props & { next: { from: string; to: string } }) {
  const { t } = useT();
  const form = useForm({
    initial: () => next,
    untracked: ['from', 'to'],
    save: (period) => call('payroll.create', period),
    // The new run's id goes to the caller, which decides what to do with it.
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
        <DateField {...form.field('from')} happened label={t('hr.leave.from')} required autoFocus />
        <DateField {...form.field('to')} since={form.values.from} label={t('hr.leave.to')} required />
      </FormGrid>
      <PeriodWarnings {...form.values} />
    </FormDialog>
  );
}
