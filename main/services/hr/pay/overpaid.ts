import type { ServiceContext } from '../../../context.ts';
import { RECOVERIES } from '../../../db/documentSums.ts';

/**
 * SQL for what somebody still owes of the adjustment `a`: an advance, a loan or a deduction. Older runs settled a whole
 * deduction without saying how much of it the pay had covered.
 */
export const OWED = `iif(a.kind IN ('advance', 'loan') OR a.kind = 'deduction' AND (a.payroll_run_id IS NULL OR EXISTS (
    SELECT 1 FROM ${RECOVERIES}
    WHERE l.user_id = a.user_id AND l.run_id = a.payroll_run_id AND recovery.value ->> 'uuid' = a.uuid)),
  a.amount - a.recovered, 0)`;

type Overpaid = {
  user_id: number;
  uuid: string;
  kind: 'advance' | 'loan' | 'deduction';
  amount: number;
  corrects_uuid: string | null;
};

const OVERPAID = `
  SELECT loan.user_id, loan.uuid, loan.kind, loan.corrects_uuid, loan.amount - SUM(back.amount) AS amount
  FROM (
    SELECT recovery.value ->> 'uuid' AS uuid, recovery.value ->> 'amount' AS amount
    FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
    CROSS JOIN json_each(l.detail_json, '$.counted.recoveries') recovery WHERE r.status = 'posted'
    UNION ALL SELECT loan_uuid, amount FROM payroll_adjustments WHERE loan_uuid IS NOT NULL
  ) back CROSS JOIN payroll_adjustments loan ON loan.uuid = back.uuid
  GROUP BY loan.id HAVING SUM(back.amount) > loan.amount`;

/** SQL for what staff owe the business of advances and loans, less what it has to give back to them. */
export const OWED_BY_STAFF = `
  SELECT TOTAL(amount - recovered) + (SELECT TOTAL(amount) FROM (${OVERPAID}) WHERE kind <> 'deduction')
  FROM payroll_adjustments WHERE kind IN ('advance', 'loan')`;

/**
 * What staff have paid back beyond what they owed, as amounts below 0: two computers took it before they heard of each
 * other. The next run gives it back.
 */
export function overpaid({ db }: Pick<ServiceContext, 'db'>): Overpaid[] {
  return db.prepare<Overpaid>(OVERPAID).all();
}
