import type { MessageKey } from '../../i18n/keys.ts';
import { roundMoney } from '../../money.ts';
import { roundTo } from '../../rounding.ts';

/** Amounts in minor units a year; rates are fractions (0.15 is 15 %). */

/** Runs from the previous band's top to its own; the last band is open. */
export type TaxBand = { up_to: number | null; rate: number };

export type PayrollRules = {
  country: string;
  label: string;
  /** What payslips call the income tax. */
  tax_name: string;
  bands: readonly TaxBand[];
  /** Yearly pay up to which nobody pays income tax; 0 for no such limit. */
  exempt_up_to: number;
  personal_allowance: number;
  /** On pensionable pay. */
  pension: { employee: number; employer: number } | null;
  /** On basic pay. */
  housing_fund: { employee: number } | null;
  /** On basic pay. */
  health: { employee: number; employer: number } | null;
  /** A share of the rent paid, up to a cap. */
  rent_relief: { rate: number; cap: number } | null;
  /** Whether a person's own contributions reduce taxable pay. */
  contributions_relieved: boolean;
};

/** In kobo. */
export const NIGERIA_2026: PayrollRules = {
  country: 'NG',
  label: 'Nigeria Tax Act 2025',
  tax_name: 'PAYE',
  bands: [
    { up_to: 80_000_000, rate: 0 },
    { up_to: 300_000_000, rate: 0.15 },
    { up_to: 1_200_000_000, rate: 0.18 },
    { up_to: 2_500_000_000, rate: 0.21 },
    { up_to: 5_000_000_000, rate: 0.23 },
    { up_to: null, rate: 0.25 },
  ],
  exempt_up_to: 84_000_000,
  personal_allowance: 0,
  pension: { employee: 0.08, employer: 0.1 },
  housing_fund: { employee: 0.025 },
  health: null,
  rent_relief: { rate: 0.2, cap: 50_000_000 },
  contributions_relieved: true,
};

/** Where every other country starts. */
export const CUSTOM_RULES: PayrollRules = {
  country: 'custom',
  label: 'Custom',
  tax_name: 'Income tax',
  bands: [{ up_to: null, rate: 0 }],
  exempt_up_to: 0,
  personal_allowance: 0,
  pension: null,
  housing_fund: null,
  health: null,
  rent_relief: null,
  contributions_relieved: true,
};

/** What somebody called the rules or the income tax. The words that custom rules start with are English, and name nothing. */
export function ownRulesName(name: string | null | undefined): string | null {
  return !name || name === CUSTOM_RULES.label || name === CUSTOM_RULES.tax_name ? null : name;
}

/** With the first day of each, oldest first. Those of a new law are added, since the pay of earlier days keeps its own. */
const PAYROLL_PRESETS: ReadonlyMap<string, readonly { since: string; rules: PayrollRules }[]> = new Map([
  ['NG', [{ since: '2026-01-01', rules: NIGERIA_2026 }]],
]);

function presetOn(country: string, day: string): PayrollRules | undefined {
  const presets = PAYROLL_PRESETS.get(country);
  return (presets?.findLast(({ since }) => since <= day) ?? presets?.[0])?.rules;
}

/** Pay periods a year. */
const PAY_FREQUENCIES = { monthly: 12, fortnightly: 26, weekly: 52 } as const;
export type PayFrequency = keyof typeof PAY_FREQUENCIES;

/** The country's rules of a day, and the business's own laid over them: those are in its number of decimals already. */
export function payrollRulesFor(
  country: string | null | undefined,
  { day, decimals }: { day: string; decimals: number },
  own?: Partial<PayrollRules> | null,
): PayrollRules {
  const code = (country || 'custom').toUpperCase();
  const base = inDecimals(presetOn(code, day) ?? { ...CUSTOM_RULES, country: code }, decimals);
  return { ...base, ...own, bands: own?.bands?.length ? own.bands : base.bands };
}

/** Whether two rule sets take the same of every pay, whatever they are called. 2.9 / 100 may be stored as 0.028999999999999998. */
export function sameTaxes(one: PayrollRules, other: PayrollRules): boolean {
  const figures = (rules: PayrollRules) =>
    JSON.stringify({ ...rules, country: undefined, label: undefined, tax_name: undefined }, (_, value) =>
      typeof value === 'number' ? roundTo(value, 10) : value,
    );
  return figures(one) === figures(other);
}

/** Built-in amounts have two decimals. */
function inDecimals(rules: PayrollRules, decimals: number): PayrollRules {
  const scaled = (amount: number) => roundMoney(amount * 10 ** (decimals - 2));
  const { rent_relief } = rules;
  return {
    ...rules,
    bands: rules.bands.map(({ up_to, rate }) => ({ up_to: up_to === null ? null : scaled(up_to), rate })),
    exempt_up_to: scaled(rules.exempt_up_to),
    personal_allowance: scaled(rules.personal_allowance),
    rent_relief: rent_relief && { ...rent_relief, cap: scaled(rent_relief.cap) },
  };
}

/** What is wrong with a rule set, each fault once, in the order found. */
export function payrollRulesProblems(rules: PayrollRules): MessageKey[] {
  const problems = new Set<MessageKey>();
  const isRate = (rate: number) => rate >= 0 && rate < 1;

  if (rules.bands.length === 0) problems.add('errors.payroll.rules_need_a_band');
  let top = 0;
  rules.bands.forEach((band, i) => {
    if (!isRate(band.rate)) problems.add('errors.payroll.rate_between_0_100');
    if (band.up_to === null) {
      if (i < rules.bands.length - 1) problems.add('errors.payroll.open_band_last');
      return;
    }
    if (!(band.up_to > top)) problems.add('errors.payroll.bands_rise');
    top = band.up_to;
  });
  if (rules.bands.length > 0 && rules.bands.at(-1)?.up_to !== null) {
    problems.add('errors.payroll.last_band_open');
  }

  const { pension, housing_fund, health, rent_relief } = rules;
  const rates = [
    pension?.employee,
    pension?.employer,
    housing_fund?.employee,
    health?.employee,
    health?.employer,
    rent_relief?.rate,
  ];
  if (rates.some((rate) => rate != null && !isRate(rate))) problems.add('errors.payroll.rate_between_0_100');
  return [...problems];
}
