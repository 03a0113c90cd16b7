/*
 * Renders up to two notices about payrolls already paid: one for people whose pay has changed
 * since, one for people who were left out. `runsWith` splits the differences between them, and
 * `RecordButton` sends the next period together with whom to record for. Both notices show to
 * everyone who gets here, but the buttons need one of two rights.
 */
import { TriangleAlert } from 'lucide-react';
import type { PayDifference, PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Notice, Row, singlePress, useAttempt } from '../../kit/index.ts';

/** The one that is paid next. */
type Period = { from: string; to: string };
type Props = Period & { differences: PayrollWarnings['changed_since_paid'] };

/**
 * What earlier payrolls left unpaid or paid too much. One press records it for all who were in them. Each of the others has a
 * button of their own, since they may have been paid by hand.
 */
export function PaidDifferences({ differences, ...period }: Props) {
  const { t } = useT();
  const mayRecord = useApp((app) => app.can('payroll.run') || app.can('workforce.manage'));
  // A run can appear in both lists: if one of its people has `left_out` and another has not, each
  // notice names only its own.
  const changed = runsWith(differences, ({ left_out }) => !left_out);
  const lacking = runsWith(differences, ({ left_out }) => left_out);
  // Keyed by the id in `left_out`, so a person missing from two runs gets one button, not two.
  const leftOut = new Map(
    lacking.flatMap(({ people }) => people.map(({ left_out = 0, full_name }) => [left_out, full_name])),
  );
  return (
    <>
      {changed.length > 0 && (
        <Notice
          tone="warn"
          icon={TriangleAlert}
          action={mayRecord && <RecordButton {...period} left_out={false} />}
        >
          {changed.map(({ run_no, people }) => (
            <p key={run_no}>
              {t('hr.payroll.changed_since_paid', { number: run_no, names: withAmounts(people) })}
            </p>
          ))}
        </Notice>
      )}
      {lacking.length > 0 && (
        <Notice tone="warn" icon={TriangleAlert}>
          {lacking.map(({ run_no, people }) => (
            <p key={run_no}>
              {t('hr.payroll.left_out_of_paid', { number: run_no, names: withAmounts(people) })}
            </p>
          ))}
          {mayRecord && (
            <Row>
              {[...leftOut].map(([user_id, name]) => (
                <RecordButton key={user_id} {...period} left_out={user_id} name={name} />
              ))}
            </Row>
          )}
        </Notice>
      )}
    </>
  );
}

type Differences = Props['differences'];

/**
 * Keeps the matching people of each run and drops runs left with nobody, so an empty result means
 * no notice.
 */
function runsWith(
  differences: Differences,
  isMeant: (person: Differences[number]['people'][number]) => unknown,
): Differences {
  return differences
    .map(({ run_no, people }) => ({ run_no, people: people.filter(isMeant) }))
    .filter(({ people }) => people.length > 0);
}

/**
 * `name` is only for the label; the rest is sent as it is. `left_out` is false for the shared
 * button and a person's id for a single one.
 */
function RecordButton({ name, ...asked }: Period & { left_out: number | false; name?: string }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const record = () =>
    attempt(() => call('workforce.recordDifferences', asked), {
      done: t('fashion.production.recorded'),
      failed: t('fashion.atelier.record_failed'),
    });
  return (
    <Button type="button" loading={busy} onClick={singlePress(record)}>
      {dotted(t('hr.payroll.record_differences'), name)}
    </Button>
  );
}

/**
 * Joins the people with commas, each with their own amount; an empty list gives an empty string.
 */
export function withAmounts(people: readonly PayDifference[]): string {
  return people.map(({ full_name, amount }) => dotted(full_name, money(amount))).join(', ');
}
