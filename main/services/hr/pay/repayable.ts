import { addPay, NO_PAY, type Pay, periodsPerYear } from '../../../../shared/hr/payroll/payLine.ts';
import type { PayrollRules } from '../../../../shared/hr/payroll/rules.ts';
import {
  combineShares,
  NO_SHARES,
  ownShares,
  type PayslipTax,
  payslipTax,
  type Shares,
  taxWith,
} from '../../../../shared/hr/payroll/tax.ts';
import { roundMoney } from '../../../../shared/money.ts';
import type { ServiceContext } from '../../../context.ts';
import { parseJson } from '../../../json.ts';
import type { PayrollAdjustment, Period } from './records.ts';
import { rulesInForce } from './rulesInForce.ts';

type Correction = Pay & Pick<PayrollAdjustment, 'uuid' | 'user_id' | 'corrects_uuid'> & { kind: string };
type Owing = Correction & Pick<PayrollAdjustment, 'outstanding'>;
type SharesPaid = { shares: Shares; paid: boolean };
const NOT_PAID: SharesPaid = { shares: NO_SHARES, paid: false };
/** For older workings, which don't say it. */
const NOTHING_ONCE = { taken_back: 0, relieved_once: 0 };
type Exempt = Record<'tax_exempt' | 'pension_exempt' | 'housing_fund_exempt' | 'health_exempt', number>;

/**
 * What somebody pays back for what is outstanding. Of pay that a run paid too much, they only got what was left after tax and
 * contributions.
 */
export function repayable(ctx: ServiceContext, adjustment: Owing): number {
  const { outstanding } = adjustment;
  return outstanding - ownShares(sharesOfPart(ctx, adjustment, outstanding).shares);
}

/** What the authorities are owed less once somebody has paid back `amount`. */
export function repaidShares(ctx: ServiceContext, adjustment: Owing, amount: number): Shares {
  const settled = (amount * adjustment.outstanding) / repayable(ctx, adjustment);
  return sharesOfPart(ctx, adjustment, settled).shares;
}

/**
 * What the authorities got of `part` of an overpaid amount. It isn't `paid` where the payslip of those days brought less than
 * that, such as when goods came back in a month without sales.
 */
export function sharesOfPart(ctx: ServiceContext, adjustment: Correction, part: number): SharesPaid {
  const { kind, amount, corrects_uuid } = adjustment;
  if (kind !== 'deduction' || !corrects_uuid || part === 0) return NOT_PAID;
  const { shares, paid } = sharesPaid(ctx, adjustment);
  return { paid, shares: combineShares((key) => roundMoney((shares[key] * part) / amount)) };
}

function sharesPaid(ctx: ServiceContext, adjustment: Correction): SharesPaid {
  // Whom the run lacked got it with a later one. Older workings don't say how much was paid once.
  const paid = ctx.db
    .prepare<
      Exempt & Period & { run_id: number; rules: string | null; working: string | null; one_off: number }
    >(
      `SELECT r.id AS run_id, r.period_from AS "from", r.period_to AS "to", l.detail_json -> '$.basis.rules' AS rules,
         l.detail_json -> '$.tax_working' AS working,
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
  const rules = (parseJson(paid?.rules) as PayrollRules | undefined) ?? (paid && rulesInForce(ctx, paid.to));
  if (!rules || !paid || !working) return NOT_PAID;
  const annual = { ...NOTHING_ONCE, ...working, one_off: paid.one_off };
  const periods_per_year = periodsPerYear(paid);
  const contributionsOn = (corrected: Pay) =>
    payslipTax({
      rules,
      periods_per_year,
      earnings: [],
      corrected,
      pension_exempt: Boolean(paid.pension_exempt),
      housing_fund_exempt: Boolean(paid.housing_fund_exempt),
      health_exempt: Boolean(paid.health_exempt),
    });
  const taxAfter = (corrected: Pay) => {
    const relieved = rules.contributions_relieved ? ownShares({ ...contributionsOn(corrected), tax: 0 }) : 0;
    // Commission, overtime and bonuses aren't pensionable either.
    const one_off = corrected.amount - corrected.pensionable_pay;
    const regular = corrected.pensionable_pay - relieved;
    return taxWith({ regular, one_off }, { rules, periods_per_year, annual });
  };
  const before = correctedBefore(ctx, adjustment, paid.run_id);
  const isTaxed = !paid.tax_exempt && !annual.exempt;
  const tax = isTaxed ? taxAfter(before) - taxAfter(addPay(before, adjustment, -1)) : 0;
  const contributions = contributionsOn(adjustment);
  const regular = (annual.gross - annual.one_off) / periods_per_year;
  return {
    shares: combineShares((key) => (key === 'tax' ? tax : contributions[key])),
    paid:
      regular + before.pensionable_pay >= adjustment.pensionable_pay &&
      regular + annual.one_off + before.amount >= adjustment.amount,
  };
}

/** What earlier corrections of the same run have changed in somebody's pay, beside what the payslip of `paid_by` says. */
function correctedBefore({ db }: ServiceContext, { uuid }: Correction, paid_by: number): Pay {
  return db
    .prepare<Pay & { kind: string }>(
      `SELECT a.kind, a.amount, a.basic_pay, a.pensionable_pay, a.unpaid_leave
       FROM payroll_adjustments own JOIN payroll_adjustments a ON a.user_id = own.user_id AND a.corrects_uuid = own.corrects_uuid
       WHERE own.uuid = ? AND a.deleted_at IS NULL AND (a.created_at, a.uuid) < (own.created_at, own.uuid)
         AND (a.kind = 'deduction' OR a.payroll_run_id IS NOT ?)`,
    )
    .all(uuid, paid_by)
    .reduce((sum, correction) => addPay(sum, correction, correction.kind === 'bonus' ? 1 : -1), NO_PAY);
}
