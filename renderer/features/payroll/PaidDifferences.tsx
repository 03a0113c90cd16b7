import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PayDifference, PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice, singlePress, useAttempt } from '../../kit/index.ts';

/** The one that is paid next. */
type Period = { from: string; to: string };
type Props = Period & { differences: PayrollWarnings['changed_since_paid'] };

/**
 * What earlier payrolls left unpaid or paid too much. One press records it for all who were in them. Each of the others has a
 * press of their own, since they may have been paid by hand.
 */
export function PaidDifferences({ differences, ...period }: Props) {
  const { t } = useT();
  const changed = differences
    .map(({ run_no, people }) => ({ run_no, people: people.filter(({ left_out }) => !left_out) }))
    .filter(({ people }) => people.length > 0);
  const leftOut = Map.groupBy(
    differences.flatMap(({ run_no, people }) =>
      people.flatMap(({ left_out, ...person }) => (left_out ? [{ ...person, left_out, run_no }] : [])),
    ),
    ({ left_out }) => left_out,
  );
  return (
    <>
      {changed.length > 0 && (
        <Recordable {...period} left_out={false}>
          {changed.map(({ run_no, people }) => (
            <p key={run_no}>
              {t('hr.payroll.changed_since_paid', { number: run_no, names: withAmounts(people) })}
            </p>
          ))}
        </Recordable>
      )}
      {[...leftOut].map(([user_id, owed]) => (
        <Recordable key={user_id} {...period} left_out={user_id}>
          {t('hr.payroll.left_out_of_paid', {
            number: owed.map(({ run_no }) => run_no).join(', '),
            names: withAmounts([
              { full_name: owed[0]!.full_name, amount: owed.reduce((sum, { amount }) => sum + amount, 0) },
            ]),
          })}
        </Recordable>
      ))}
    </>
  );
}

function Recordable({ children, ...asked }: Period & { left_out: number | false; children: ReactNode }) {
  const { t } = useT();
  const mayRecord = useApp((app) => app.can('payroll.run') || app.can('workforce.manage'));
  const { attempt, busy } = useAttempt();
  const record = () =>
    attempt(() => call('workforce.recordDifferences', asked), {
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
      {children}
    </Notice>
  );
}

export function withAmounts(people: readonly PayDifference[]): string {
  return people.map(({ full_name, amount }) => dotted(full_name, money(amount))).join(', ');
}
