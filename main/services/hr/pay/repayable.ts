import { periodsPerYear } from '../../../../shared/hr/payroll/payLine.ts';
import { type PayslipTax, payslipTax, taxOnPart } from '../../../../shared/hr/payroll/tax.ts';
import { ownShares } from '../../../../shared/hr/payroll/totals.ts';
import { roundMoney } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import { parseJson } from '../../../json.ts';
import { rulesInForce } from './computePay.ts';
import type { PayrollAdjustment } from './records.ts';

type Owing = Pick<
  PayrollAdjustment,
  'user_id' | 'amount' | 'basic_pay' | 'pensionable_pay' | 'corrects_uuid' | 'outstanding'
> & { kind: string };

/** What the authorities got of some pay. */
const NO_SHARES = {
  tax: 0,
  pension_employee: 0,
  housing_fund: 0,
  health_employee: 0,
  pension_employer: 0,
  health_employer: 0,
};
type Shares = typeof NO_SHARES;
type Exempt = Record<'tax_exempt' | 'pension_exempt' | 'housing_fund_exempt' | 'health_exempt', number>;

/**
 * What somebody pays back for what is outstanding. Of pay that a run paid too much, they only got what was left after tax and
 * contributions.
 */
export function repayable(ctx: ServiceContext, adjustment: Owing): number {
  return adjustment.outstanding - ownShares(sharesOfPart(ctx, adjustment, adjustment.outstanding));
}

/** What the authorities are owed less once somebody has paid back `amount`. */
export function repaidShares(ctx: ServiceContext, adjustment: Owing, amount: number): Shares {
  const settled = (amount * adjustment.outstanding) / repayable(ctx, adjustment);
  return sharesOfPart(ctx, adjustment, settled);
}

function sharesOfPart(ctx: ServiceContext, adjustment: Owing, part: number): Shares {
  const { kind, amount, corrects_uuid, outstanding } = adjustment;
  if (kind !== 'deduction' || !corrects_uuid || outstanding <= 0) return NO_SHARES;
  const whole = sharesPaid(ctx, adjustment);
  const shareOf = (key: keyof Shares) => roundMoney((whole[key] * part) / amount);
  return {
    tax: shareOf('tax'),
    pension_employee: shareOf('pension_employee'),
    housing_fund: shareOf('housing_fund'),
    health_employee: shareOf('health_employee'),
    pension_employer: shareOf('pension_employer'),
    health_employer: shareOf('health_employer'),
  };
}

function sharesPaid(ctx: ServiceContext, adjustment: Owing): Shares {
  const rules = rulesInForce(ctx);
  // What the payslip itself took may be less, since it corrected earlier ones too. Whom the run lacked got it with a later one.
  // Older workings don't say how much was paid once.
  const paid = ctx.db
    .prepare<Exempt & { from: string; to: string; working: string | null; one_off: number }>(
      `SELECT r.period_from AS "from", r.period_to AS "to", l.detail_json -> '$.tax_working' AS working,
         COALESCE(l.detail_json ->> '$.tax_working.one_off', l.commission + l.overtime + l.bonus) AS one_off,
         r.tax_total = 0 AS tax_exempt, w.pension_exempt OR r.pension_total = 0 AS pension_exempt,
         w.nhf_exempt OR r.housing_fund_total = 0 AS housing_fund_exempt,
         w.health_exempt OR r.health_total = 0 AS health_exempt
       FROM payroll_runs corrected JOIN payroll_runs r ON r.period_from >= corrected.period_from AND r.posted_at IS NOT NULL
       JOIN payroll_lines l ON l.run_id = r.id JOIN worker_profiles w ON w.user_id = l.user_id
       WHERE corrected.uuid = ? AND l.user_id = ? ORDER BY r.id <> corrected.id, r.period_from LIMIT 1`,
    )
    .get(adjustment.corrects_uuid, adjustment.user_id);
  const working = parseJson(paid?.working) as PayslipTax['annual'] | null;
  if (!rules || !paid || !working) return NO_SHARES;
  const annual = { ...working, one_off: paid.one_off };
  const periods_per_year = periodsPerYear(paid);
  const { pension_employee, housing_fund, health_employee, pension_employer, health_employer } = payslipTax({
    rules,
    periods_per_year,
    earnings: [],
    corrected: adjustment,
    pension_exempt: Boolean(paid.pension_exempt),
    housing_fund_exempt: Boolean(paid.housing_fund_exempt),
    health_exempt: Boolean(paid.health_exempt),
  });
  const contributions = {
    pension_employee,
    housing_fund,
    health_employee,
    pension_employer,
    health_employer,
  };
  const relieved = rules.contributions_relieved ? ownShares({ tax: 0, ...contributions }) : 0;
  const isTaxed = !paid.tax_exempt && !annual.exempt;
  // Commission, overtime and bonuses aren't pensionable either.
  const one_off = Math.min(adjustment.amount - adjustment.pensionable_pay, annual.one_off);
  const part = { regular: adjustment.amount - one_off - relieved, one_off };
  const tax = isTaxed ? taxOnPart(part, { rules, periods_per_year, annual }) : 0;
  return { tax, ...contributions };
}
