import type { Pay } from '../../../../shared/hr/payroll/payLine.ts';
import type { AdjustmentKind } from '../../../../shared/hr/payroll/terms.ts';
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

/** With its whole amount, and what is due of it. */
export type DueAdjustment = Pay & {
  user_id: number;
  uuid: string;
  kind: AdjustmentKind;
  corrects_uuid: string | null;
  due: number;
};

export const DUE_COLUMNS =
  'a.user_id, a.uuid, a.kind, a.corrects_uuid, a.amount, a.basic_pay, a.pensionable_pay, a.unpaid_leave';

const OVERPAID = `
  SELECT ${DUE_COLUMNS}, a.amount - SUM(back.amount) AS due
  FROM (
    SELECT recovery.value ->> 'uuid' AS uuid, recovery.value ->> 'amount' AS amount
    FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
    CROSS JOIN json_each(l.detail_json, '$.counted.recoveries') recovery WHERE r.status = 'posted'
    UNION ALL SELECT loan_uuid, amount FROM payroll_adjustments WHERE loan_uuid IS NOT NULL
  ) back CROSS JOIN payroll_adjustments a ON a.uuid = back.uuid
  GROUP BY a.id HAVING SUM(back.amount) > a.amount`;

/** SQL for what staff owe the business of advances and loans, less what it has to give back to them. */
export const OWED_BY_STAFF = `
  SELECT TOTAL(amount - recovered) + (SELECT TOTAL(due) FROM (${OVERPAID}) WHERE kind <> 'deduction')
  FROM payroll_adjustments WHERE kind IN ('advance', 'loan')`;

/**
 * What staff have paid back beyond what they owed, with what is due below 0: two computers took it before they heard of each
 * other. The next run gives it back.
 */
export function overpaid({ db }: Pick<ServiceContext, 'db'>): DueAdjustment[] {
  return db.prepare<DueAdjustment>(OVERPAID).all();
}
