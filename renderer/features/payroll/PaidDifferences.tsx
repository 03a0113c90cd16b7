import { TriangleAlert } from 'lucide-react';
import type { PayDifference, PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice, singlePress, useAttempt } from '../../kit/index.ts';

/** The period is the one that is paid next. */
type Props = { from: string; to: string; differences: PayrollWarnings['changed_since_paid'] };

/** What earlier payrolls left unpaid or paid too much. One press records it for all who were in them, and one for the others. */
export function PaidDifferences(props: Props) {
  return [false, true].map((left_out) => (
    <Differences key={String(left_out)} {...props} left_out={left_out} />
  ));
}

function Differences({ from, to, differences, left_out }: Props & { left_out: boolean }) {
  const { t } = useT();
  const mayRecord = useApp((app) => app.can('payroll.run') || app.can('workforce.manage'));
  const { attempt, busy } = useAttempt();
  const runs = differences
    .map(({ run_no, people }) => ({
      run_no,
      people: people.filter((one) => Boolean(one.left_out) === left_out),
    }))
    .filter(({ people }) => people.length > 0);
  if (runs.length === 0) return null;

  const record = () =>
    attempt(() => call('workforce.recordDifferences', { from, to, left_out }), {
      done: t('fashion.production.recorded'),
      failed: t('fashion.atelier.record_failed'),
    });
  return (
    <Notice
      tone="warn"
      icon={TriangleAlert}
      action={
        mayRecord && (
          <Button type="button" loading={busy} onClick={singlePress(record)}>
            {t('hr.payroll.record_differences')}
          </Button>
        )
      }
    >
      {runs.map(({ run_no, people }) => (
        <p key={run_no}>
          {t(left_out ? 'hr.payroll.left_out_of_paid' : 'hr.payroll.changed_since_paid', {
            number: run_no,
            names: withAmounts(people),
          })}
        </p>
      ))}
    </Notice>
  );
}

export function withAmounts(people: readonly PayDifference[]): string {
  return people.map(({ full_name, amount }) => dotted(full_name, money(amount))).join(', ');
}
