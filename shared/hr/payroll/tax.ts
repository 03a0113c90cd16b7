import { roundMoney } from '../../money.ts';
import { roundHalfUp } from '../../rounding.ts';
import type { PayrollRules, TaxBand } from './rules.ts';

/** What a pay period brings a person. */
export type PayEarning = {
  name: string;
  amount: number;
  taxable: boolean;
  pensionable: boolean;
  /** Paid every period; otherwise a one-off such as a bonus. */
  regular: boolean;
  /** Part of basic pay. */
  basic?: boolean;
};

export type PayslipInput = {
  rules: PayrollRules;
  periods_per_year: number;
  earnings: readonly PayEarning[];
  /** Earlier pay that comes back now. It lowers the tax as a bonus of that amount would raise it. */
  taken_back?: number;
  /** Pay of earlier payslips that contributions are still due on, or below 0 that they were paid on by mistake. */
  corrected?: { basic_pay: number; pensionable_pay: number };
  annual_rent?: number | null;
  other_annual_reliefs?: number | null;
  /** Per period. */
  voluntary_pension?: number | null;
  pension_exempt?: boolean;
  housing_fund_exempt?: boolean;
  health_exempt?: boolean;
  tax_exempt?: boolean;
};

/** What the authorities get of some pay. */
export const NO_SHARES = {
  tax: 0,
  pension_employee: 0,
  housing_fund: 0,
  health_employee: 0,
  pension_employer: 0,
  health_employer: 0,
};
export type Shares = typeof NO_SHARES;

export function combineShares(combine: (key: keyof Shares) => number): Shares {
  return {
    tax: combine('tax'),
    pension_employee: combine('pension_employee'),
    housing_fund: combine('housing_fund'),
    health_employee: combine('health_employee'),
    pension_employer: combine('pension_employer'),
    health_employer: combine('health_employer'),
  };
}

/** What tax and contributions take of somebody's pay. */
export function ownShares(pay: Omit<Shares, 'pension_employer' | 'health_employer'>): number {
  return pay.tax + pay.pension_employee + pay.housing_fund + pay.health_employee;
}

/** What one band takes of a year's taxable pay. */
export type BandTax = { from: number; to: number | null; rate: number; taxed: number; tax: number };

export type PayslipTax = {
  gross: number;
  taxable_pay: number;
  pension_employee: number;
  pension_employer: number;
  housing_fund: number;
  health_employee: number;
  health_employer: number;
  voluntary_pension: number;
  /** Income tax of the period. */
  tax: number;
  /**
   * `one_off` is the part of the gross that was paid once, and `relieved_once` that of the reliefs for contributions on earlier
   * pay. What was taken back only lowers the taxable pay.
   */
  annual: {
    gross: number;
    one_off: number;
    taken_back: number;
    reliefs: number;
    relieved_once: number;
    taxable: number;
    tax: number;
    exempt: boolean;
  };
  bands: BandTax[];
  /** Tax and the person's own statutory contributions. */
  statutory_total: number;
};

/** The tax on a year's taxable pay. The bands' own taxes are rounded for show and may miss it by a unit. */
export function taxOnAnnual(taxable: number, bands: readonly TaxBand[]): { tax: number; bands: BandTax[] } {
  const lines: BandTax[] = [];
  let from = 0;
  let tax = 0;
  for (const { up_to, rate } of bands) {
    if (taxable <= from) break;
    const taxed = Math.max(0, Math.min(taxable, up_to ?? taxable) - from);
    tax += taxed * rate;
    lines.push({ from, to: up_to, rate, taxed, tax: roundMoney(taxed * rate) });
    if (up_to === null) break;
    from = up_to;
  }
  return { tax: roundMoney(tax), bands: lines };
}

/**
 * The tax of one payslip. Regular pay is taxed as a year of it, each period carrying its share;
 * one-off pay is taxed in full in the period that pays it, as the tax that it adds to the year.
 */
export function payslipTax(input: PayslipInput): PayslipTax {
  const { rules, earnings } = input;
  const periods = Math.max(1, roundHalfUp(input.periods_per_year));
  const sumOf = (counts: (earning: PayEarning) => boolean | undefined) =>
    earnings.filter(counts).reduce((sum, earning) => sum + Math.max(0, earning.amount), 0);

  const gross = sumOf(() => true);
  const { basic_pay, pensionable_pay } = input.corrected ?? { basic_pay: 0, pensionable_pay: 0 };
  // Below 0, contributions on earlier pay come back.
  const pensionable = sumOf((earning) => earning.pensionable) + pensionable_pay;
  const basic = sumOf((earning) => earning.basic) + basic_pay;
  const regular = sumOf((earning) => earning.taxable && earning.regular);
  const paidOnce = sumOf((earning) => earning.taxable && !earning.regular);
  const takenBack = input.taken_back ?? 0;
  const regularUntaxed = sumOf((earning) => !earning.taxable && earning.regular);

  const pension = input.pension_exempt ? null : rules.pension;
  const health = input.health_exempt ? null : rules.health;
  const pensionEmployee = roundMoney(pensionable * (pension?.employee ?? 0));
  const housingFund = input.housing_fund_exempt ? 0 : roundMoney(basic * (rules.housing_fund?.employee ?? 0));
  const healthEmployee = roundMoney(basic * (health?.employee ?? 0));
  const voluntaryPension = Math.max(0, roundHalfUp(input.voluntary_pension ?? 0));

  const contributions = rules.contributions_relieved
    ? pensionEmployee + housingFund + healthEmployee + voluntaryPension
    : 0;
  // Those on earlier pay are due once, and not in every period of the year.
  const onEarlierPay = rules.contributions_relieved
    ? roundMoney(pensionable_pay * (pension?.employee ?? 0)) +
      (input.housing_fund_exempt ? 0 : roundMoney(basic_pay * (rules.housing_fund?.employee ?? 0))) +
      roundMoney(basic_pay * (health?.employee ?? 0))
    : 0;
  const rentRelief = rules.rent_relief
    ? Math.min(
        rules.rent_relief.cap,
        roundMoney(Math.max(0, input.annual_rent ?? 0) * rules.rent_relief.rate),
      )
    : 0;
  const regularReliefs =
    (contributions - onEarlierPay) * periods +
    rentRelief +
    Math.max(0, input.other_annual_reliefs ?? 0) +
    rules.personal_allowance;
  const reliefs = regularReliefs + onEarlierPay;

  const annualGross = regular * periods + paidOnce;
  const exempt =
    Boolean(input.tax_exempt) ||
    (rules.exempt_up_to > 0 && (regular + regularUntaxed) * periods + paidOnce <= rules.exempt_up_to);
  const annualTaxable = Math.max(0, annualGross - takenBack - reliefs);
  const regularTax = taxOnAnnual(Math.max(0, regular * periods - regularReliefs), rules.bands).tax;
  const whole = taxOnAnnual(annualTaxable, rules.bands);
  const tax = exempt ? 0 : Math.max(0, roundMoney(regularTax / periods + (whole.tax - regularTax)));

  return {
    gross,
    taxable_pay: Math.max(0, regular + paidOnce - takenBack - contributions),
    pension_employee: pensionEmployee,
    pension_employer: roundMoney(pensionable * (pension?.employer ?? 0)),
    housing_fund: housingFund,
    health_employee: healthEmployee,
    health_employer: roundMoney(basic * (health?.employer ?? 0)),
    voluntary_pension: voluntaryPension,
    tax,
    annual: {
      gross: annualGross,
      one_off: paidOnce,
      taken_back: takenBack,
      reliefs,
      relieved_once: onEarlierPay,
      taxable: annualTaxable,
      tax: exempt ? 0 : whole.tax,
      exempt,
    },
    bands: whole.bands,
    statutory_total: tax + pensionEmployee + housingFund + healthEmployee,
  };
}

/** The tax that a payslip would have had if it had paid `more`. `annual` is its working. */
export function taxWith(
  more: { regular: number; one_off: number },
  {
    rules,
    periods_per_year,
    annual,
  }: Pick<PayslipInput, 'rules' | 'periods_per_year'> & Pick<PayslipTax, 'annual'>,
): number {
  const regular = (annual.gross - annual.one_off) / periods_per_year + more.regular;
  const one_off = annual.one_off + more.one_off;
  // What one kind of pay lacks comes off the other.
  return payslipTax({
    rules,
    periods_per_year,
    earnings: [
      {
        name: 'Pay',
        amount: regular + Math.min(0, one_off),
        taxable: true,
        pensionable: false,
        regular: true,
      },
      {
        name: 'One-off pay',
        amount: one_off + Math.min(0, regular),
        taxable: true,
        pensionable: false,
        regular: false,
      },
    ],
    taken_back: annual.taken_back + annual.relieved_once,
    other_annual_reliefs: annual.reliefs - annual.relieved_once - rules.personal_allowance,
  }).tax;
}
