/*
 * Lists payroll runs beneath four figures taken from one posted run. The same query feeds both, so
 * the figures and the rows come from one answer. Opening a row passes just the run's id to the
 * caller, which decides what to show.
 */
import { Banknote } from 'lucide-react';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Columns, List, Stat } from '../../../kit/index.ts';
import { periodOf, RunStatusTag } from './labels.tsx';

export function Runs({ onOpen }: { onOpen: (id: number) => void }) {
  const { t } = useT();
  const runs = useQuery('payroll.runs');
  // This takes the first posted run in the order of the answer, so the figures rely on that order.
  // It is undefined while nothing is loaded or posted.
  const last = runs.data?.find(({ status }) => status === 'posted');
  // The test is for undefined, so a tax total of 0 is shown as money and not as a dash.
  const figure = (amount: number | undefined) => (amount === undefined ? '—' : money(amount));

  return (
    <>
      <Columns least={170}>
        <Stat label={t('hr.payroll.last_net')} value={figure(last?.total)} foot={last && periodOf(last)} />
        <Stat label={t('hr.payroll.last_tax')} value={figure(last?.tax_total)} />
        <Stat label={t('hr.payroll.last_pension')} value={figure(last?.pension_total)} />
        <Stat label={t('hr.payroll.last_cost')} value={figure(last?.employer_cost || last?.total)} />
      </Columns>
      <List
        label={t('hr.payroll.tab.runs')}
        query={runs}
        rows={runs.data}
        onOpen={(run) => onOpen(run.id)}
        empty={{ icon: Banknote, title: t('hr.payroll.no_runs'), message: t('hr.payroll.no_runs_message') }}
        columns={[
          { title: t('hr.payroll.run'), field: 'run_no', as: 'code' },
          { title: t('hr.payroll.period'), field: 'period_to', cell: periodOf, phone: 'bare' },
          { title: t('hr.payroll.people'), field: 'people', as: 'number' },
          {
            title: t('hr.payroll.gross'),
            field: 'gross_total',
            as: 'money',
            // With || a gross of 0 also gives way to the net total, which ?? would not do.
            cell: (run) => money(run.gross_total || run.total),
          },
          { title: t('hr.payroll.tax'), field: 'tax_total', as: 'money' },
          { title: t('hr.payroll.net'), field: 'total', as: 'money', strong: true, phone: 'end' },
          {
            title: t('hr.field.status'),
            field: 'status',
            cell: (run) => <RunStatusTag status={run.status} />,
            phone: 'bare',
          },
        ]}
      />
    </>
  );
}
