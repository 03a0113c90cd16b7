import { TriangleAlert } from 'lucide-react';
import type { PayDifference, PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice, singlePress, useAttempt } from '../../kit/index.ts';

/** The period is the one that is paid next. */
type Props = { from: string; to: string; differences: PayrollWarnings['changed_since_paid'] };

/** What earlier payrolls left unpaid or paid too much. One press records it for all. */
export function PaidDifferences({ from, to, differences }: Props) {
  const { t } = useT();
  const mayRecord = useApp((app) => app.can('payroll.run') || app.can('workforce.manage'));
  const { attempt, busy } = useAttempt();
  if (differences.length === 0) return null;

  const record = () =>
    attempt(() => call('workforce.recordDifferences', { from, to }), {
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
      {differences.map(({ run_no, people }) => (
        <p key={run_no}>
          {t('hr.payroll.changed_since_paid', { number: run_no, names: withAmounts(people) })}
        </p>
      ))}
    </Notice>
  );
}

export function withAmounts(people: readonly PayDifference[]): string {
  return people.map(({ full_name, amount }) => dotted(full_name, money(amount))).join(', ');
}
