/*
 * Warns on a posted payroll when another posted one covers some of the same days, and offers to
 * withdraw the run shown. The other run is looked up in the list of runs, the button appears for
 * people with either of two permissions, and a confirmed press discards the run and then tells the
 * caller.
 */
import { TriangleAlert, Undo2 } from 'lucide-react';
import type { PayrollRun } from '../../../main/services/hr/pay/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Notice, singlePress, useAttempt } from '../../kit/index.ts';

/** Two computers may have recorded one payroll before they heard of each other. The one that wasn't paid out is withdrawn. */
export function PaidTwice({ run, onWithdrawn }: { run: PayrollRun; onWithdrawn: () => void }) {
  const { t } = useT();
  const mayWithdraw = useApp((app) => app.can('payroll.approve') || app.can('workforce.manage'));
  const runs = useQuery('payroll.runs').data ?? [];
  const { attempt, busy } = useAttempt();
  const { id, run_no, status, period_from, period_to } = run;
  // Both ends belong to a period, so one shared day is enough: a run for days 1 to 15 meets one
  // for days 15 to 30, since 15 <= 15 and 30 >= 1.
  const other = runs.find(
    (one) =>
      one.id !== id &&
      one.status === 'posted' &&
      one.period_from <= period_to &&
      one.period_to >= period_from,
  );
  // Until the runs have loaded the list is empty, so nothing shows.
  if (status !== 'posted' || !other) return null;

  const withdraw = () =>
    attempt(() => call('payroll.discard', { id }).then(onWithdrawn), {
      ask: {
        title: t('hr.payroll.withdraw_question', { number: run_no }),
        message: t('hr.payroll.withdraw_explained'),
        confirmLabel: t('hr.payroll.withdraw'),
      },
      failed: t('common.state.did_not_work'),
    });
  return (
    <Notice
      tone="warn"
      icon={TriangleAlert}
      action={
        mayWithdraw && (
          <Button type="button" icon={Undo2} loading={busy} onClick={singlePress(withdraw)}>
            {t('hr.payroll.withdraw')}
          </Button>
        )
      }
    >
      {t('hr.payroll.also_paid', { number: other.run_no })}
    </Notice>
  );
}
