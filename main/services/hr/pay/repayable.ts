import { periodsPerYear } from '../../../../shared/hr/payroll/payLine.ts';
import { type PayslipTax, taxOnPart } from '../../../../shared/hr/payroll/tax.ts';
import { roundMoney } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import { parseJson } from '../../../json.ts';
import { rulesInForce } from './computePay.ts';
import type { PayrollAdjustment } from './records.ts';

type Owing = Pick<PayrollAdjustment, 'user_id' | 'amount' | 'corrects_uuid' | 'outstanding'> & {
  kind: string;
};

/**
 * What somebody pays back for what is outstanding. Of pay that a run paid too much, they only got what was left after tax.
 */
export function repayable(ctx: ServiceContext, adjustment: Owing): number {
  const { kind, amount, corrects_uuid, outstanding } = adjustment;
  if (kind !== 'deduction' || !corrects_uuid || outstanding <= 0) return outstanding;
  return outstanding - roundMoney((taxHeldBack(ctx, adjustment) * outstanding) / amount);
}

function taxHeldBack(ctx: ServiceContext, { user_id, amount, corrects_uuid }: Owing): number {
  const rules = rulesInForce(ctx);
  const paid = ctx.db
    .prepare<{ from: string; to: string; tax: number; working: string | null }>(
      `SELECT r.period_from AS "from", r.period_to AS "to", l.tax, l.detail_json -> '$.tax_working' AS working
       FROM payroll_runs r JOIN payroll_lines l ON l.run_id = r.id
       WHERE r.uuid = ? AND l.user_id = ? AND r.posted_at IS NOT NULL`,
    )
    .get(corrects_uuid, user_id);
  const annual = parseJson(paid?.working) as PayslipTax['annual'] | null;
  if (!rules || !paid || !annual) return 0;
  return Math.min(paid.tax, taxOnPart(amount, { rules, periods_per_year: periodsPerYear(paid), annual }));
}
