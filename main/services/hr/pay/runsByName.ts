import { fold } from '../../../../shared/fold.ts';
import { latinDigits } from '../../../../shared/typedNumbers.ts';
import type { ServiceContext } from '../../../context.ts';
import type { PayrollRun } from './records.ts';

/** SQL for the paid run that stayed when the run `r` was withdrawn. */
export const RUN_THAT_STAYED = `(SELECT o.id FROM payroll_runs o
  WHERE r.status = 'withdrawn' AND o.status = 'posted' AND o.period_from <= r.period_to AND o.period_to >= r.period_from
  ORDER BY o.run_no LIMIT 1)`;

type NamedRun = Pick<PayrollRun, 'run_no' | 'posted_at'> & { answers: number };

/** People also type PAY-00012 as "pay 00012". A correction that names no run is asked for again, and paid twice. */
const lettersAndDigits = (text: string) => fold(latinDigits(text)).replace(/[^\p{L}\p{N}]/gu, '');

/** Finds the run that the reason of a bonus or a deduction names. `answers` is the id of the one that stayed. */
export function runsByName({
  db,
}: Pick<ServiceContext, 'db'>): (correction: { reason: string; created_at: string }) => NamedRun | undefined {
  const runs = db
    .prepare<NamedRun>(
      `SELECT run_no, posted_at, COALESCE(${RUN_THAT_STAYED}, id) AS answers FROM payroll_runs r ORDER BY length(run_no) DESC, id`,
    )
    .all()
    .map((run) => ({ ...run, typed: lettersAndDigits(run.run_no) }));
  // When two computers have given away one number, one of the runs gets a suffix. The reason may be older than that, but
  // only a run that had been paid can have been corrected.
  return ({ reason, created_at }) => {
    const text = lettersAndDigits(reason);
    const named = runs.find(({ typed }) => text.includes(typed));
    const sameNumber = runs.filter(({ run_no }) => named && run_no.startsWith(`${named.run_no}-`));
    return [named, ...sameNumber].find((run) => run?.posted_at && run.posted_at <= created_at) ?? named;
  };
}
