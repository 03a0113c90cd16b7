/*
 * Runs payLine for one employee at a time and checks the payslip it returns. Each case changes a
 * few fields of a common January, a common employee on a salary of 30,000,000 and a month without
 * extras, while small builders supply components, tasks, overtime and pay taken back. After the
 * figures that a case names, a second check adds up the whole payslip, which catches an amount
 * that is counted in one place and left out in another.
 */
import { expect, test } from 'vitest';

import {
  type ComponentInForce,
  overtimeWorth,
  type PayFacts,
  type PayPeriod,
  type PayTerms,
  payLine,
} from './payLine.ts';
import { type PayrollRules, payrollRulesFor } from './rules.ts';
import { NO_SHARES } from './tax.ts';

/**
 * A fixed day, not today's, because the expected figures hold for the rules of that day.
 */
const IN_2026 = { day: '2026-01-31', decimals: 2 };
/**
 * The 20 working days are given, not counted from the dates, and unpaid leave is divided by them:
 * two days take 30,000,000 × 2 ÷ 20 = 3,000,000 off the salary. Of the 27,000,000 left, 8 % and
 * 2.5 % go to contributions, and 15 % of (24,165,000 × 12 − 80,000,000) ÷ 12 is the tax of
 * 2,624,750.
 */
const JANUARY: PayPeriod = {
  from: '2026-01-01',
  to: '2026-01-31',
  rules: payrollRulesFor('NG', IN_2026),
  working_days: 20,
};
/**
 * The base is the pay of a whole month. A period or an employment that covers less of it earns a
 * share by calendar days, rounded to a whole amount: 16 of 31 days give 15,483,871.
 */
const SALARIED: PayTerms = {
  pay_model: 'salary',
  base: 30_000_000,
  hourly_rate: 0,
  day_hours: null,
  commission_rate: 0,
  start_date: null,
  end_date: null,
  is_employed: 1,
  earlier: [],
  annual_rent: 0,
  other_reliefs: 0,
  voluntary_pension: 0,
  pension_exempt: 0,
  nhf_exempt: 0,
  health_exempt: 0,
  tax_exempt: 0,
};
/**
 * The usual hours are not zero, because a day of paid leave is worth that many to somebody paid by
 * the hour: (32 + 8) × 1,200 = 48,000.
 */
const NOTHING: PayFacts = {
  worked_minutes: 0,
  overtime: { hours: 0, days: 0 },
  late_days: 0,
  unpaid_days: 0,
  paid_leave_days: 0,
  usual_hours: 8,
  sold: 0,
  tasks: [],
  bonuses: [],
  deductions: [],
  instalments: [],
  components: [],
};
/**
 * Without rules there is neither tax nor contribution, so a case shows the pay and its deductions
 * alone.
 */
const UNTAXED = { rules: null };
/**
 * Only the bands and the pension differ from the CUSTOM rules. 30,000,000 less 8 % is 27,600,000,
 * a tenth of which is 2,760,000; the first late tax of 10,000,000 makes it 12,760,000. The
 * 14,840,000 then left do not cover the second.
 */
const FLAT_TAX: PayrollRules = {
  ...payrollRulesFor('CUSTOM', IN_2026),
  bands: [{ up_to: null, rate: 0.1 }],
  pension: { employee: 0.08, employer: 0 },
};
/**
 * Somebody paid by the hour gets only the part above the normal rate, as the hours themselves are
 * in worked_minutes: 10 × 200,000 × 0.5 = 1,000,000. Mixed pay gets the whole: 2 × 1,000 × 1.5 =
 * 3,000.
 */
const overtime = (minutes: number, overtime_multiplier = 1.5) =>
  overtimeWorth(minutes, { day_hours: 8, overtime_multiplier });

/**
 * A fixed value is an amount, but with percent_of_basic it counts hundredths of a percent: 2500 is
 * 25 %. The commission_rate of the terms is a plain percentage instead, where 2.5 means 2.5 %. A
 * regular fixed component shrinks with a part month, as 3,100,000 × 16 ÷ 31 = 1,600,000.
 */
const component = (value: number, fields: Partial<ComponentInForce> = {}): ComponentInForce => ({
  uuid: 'given',
  code: 'c',
  name: 'C',
  kind: 'earning',
  calc: 'fixed',
  taxable: 1,
  pensionable: 1,
  regular: 1,
  value,
  ...fields,
});
/**
 * The amount is part of the uuid so that two tasks of one stage stay distinct. Pieces can be
 * fractions: 0.1 and 0.2 must come out as exactly 0.3, which plain addition in floating point does
 * not give.
 */
const task = (stage: string, pieces: number, amount: number) => ({
  uuid: `${stage}${amount}`,
  stage,
  pieces,
  amount,
});
/**
 * Pay that an earlier payroll gave too much. It also lowers the basic pay on which percentages are
 * reckoned: 8,000 now and 5,000 late less 3,000 is 10,000, so a deduction of 10 % takes 1,000.
 * Contributions can even turn negative and add to what can be taken back: 1,895,000 + 80,000 +
 * 25,000 = 2,000,000.
 */
const takenBack = (amount: number) => ({
  uuid: 'hours',
  amount,
  basic_pay: amount,
  pensionable_pay: amount,
  is_pay: true,
});

/**
 * Whatever a case leaves out comes from JANUARY, SALARIED and NOTHING.
 */
type Case = {
  name: string;
  period?: Partial<PayPeriod>;
  terms?: Partial<PayTerms>;
  facts?: Partial<PayFacts>;
  /**
   * Only the fields worth checking in this case.
   */
  pay: object;
};

// Every figure was worked out by hand.
test.each<Case>([
  {
    name: 'new tax rules for two earlier payslips, of which the pay covers one',
    period: { rules: FLAT_TAX },
    facts: {
      late_taxes: [
        { ...NO_SHARES, uuid: 'first', tax: 10_000_000 },
        { ...NO_SHARES, uuid: 'second', tax: 20_000_000 },
      ],
    },
    pay: { pension_employee: 2_400_000, tax: 12_760_000, net: 14_840_000 },
  },
  {
    // 16/31 of everything, the percentage only once. Tax: 15 % of (18,891,355 × 12 − 80,000,000) ÷ 12.
    name: 'a joiner',
    terms: { start_date: '2026-01-16' },
    facts: { components: [component(2500, { calc: 'percent_of_basic' }), component(3_100_000)] },
    pay: {
      salary: 15_483_871,
      allowances: 3_870_968 + 1_600_000,
      pension_employee: 1_676_387,
      pension_employer: 2_095_484,
      housing_fund: 387_097,
      tax: 1_833_703,
      net: 17_057_652,
    },
  },
  {
    // 10/31, but a one-off whole. Tax: 15 % of (8,950,000 × 12 − 80,000,000) ÷ 12.
    name: 'a leaver',
    terms: { base: 31_000_000, end_date: '2026-01-10' },
    facts: { components: [component(50_000, { regular: 0, taxable: 0, pensionable: 0 })] },
    pay: { salary: 10_000_000, allowances: 50_000, tax: 342_500, net: 8_657_500 },
  },
  {
    name: 'two of twenty working days unpaid',
    facts: { unpaid_days: 2 },
    pay: { salary: 27_000_000, unpaid_leave: 3_000_000, tax: 2_624_750, net: 21_540_250 },
  },
  {
    // Tax: 44,728,800 ÷ 12 on the 170 hours, and 18 % of the overtime premium in full.
    name: 'hourly work with overtime',
    terms: { pay_model: 'hourly', hourly_rate: 200_000 },
    facts: { worked_minutes: 170 * 60, overtime: overtime(600) },
    pay: { salary: 34_000_000, overtime: 1_000_000, hours: 170, tax: 3_907_400, net: 27_522_600 },
  },
  {
    name: 'a percentage of what somebody earns by the hour, who had a salary before',
    period: UNTAXED,
    terms: { pay_model: 'hourly', hourly_rate: 1200 },
    facts: {
      worked_minutes: 32 * 60,
      paid_leave_days: 1,
      components: [component(1000, { calc: 'percent_of_basic' })],
    },
    pay: { salary: 48_000, allowances: 4800, net: 52_800 },
  },
  {
    // A tenth of 8 hours now and 5 of an earlier payroll, less 3 that it had paid too much.
    name: 'a percentage off what earlier payrolls left unpaid or paid too much',
    period: UNTAXED,
    terms: { pay_model: 'hourly', hourly_rate: 1000 },
    facts: {
      worked_minutes: 8 * 60,
      bonuses: [{ uuid: 'late', amount: 5500, basic_pay: 5000 }],
      deductions: [takenBack(3000)],
      components: [component(1000, { kind: 'deduction', calc: 'percent_of_basic' })],
    },
    pay: { gross: 13_500, other_deductions: 1000, net: 9500 },
  },
  {
    name: 'a percentage off the last hours of a leaver, which a later run pays',
    period: UNTAXED,
    terms: { pay_model: 'hourly', end_date: '2025-12-31' },
    facts: {
      bonuses: [{ uuid: 'late', amount: 5000, basic_pay: 5000 }],
      components: [
        component(1000, { kind: 'deduction', calc: 'percent_of_basic' }),
        component(2000, { kind: 'deduction' }),
      ],
    },
    pay: { other_deductions: 500, net: 4500 },
  },
  {
    // As where the leave is taken off its own month.
    name: 'a percentage off a salary with unpaid leave that was entered too late',
    period: UNTAXED,
    terms: { base: 100_000 },
    facts: {
      deductions: [{ ...takenBack(5000), unpaid_leave: -5000 }],
      components: [component(1000, { kind: 'deduction', calc: 'percent_of_basic' })],
    },
    pay: { other_deductions: 10_000, net: 85_000 },
  },
  {
    name: 'hourly work in a shop that pays nothing more for overtime',
    period: UNTAXED,
    terms: { pay_model: 'hourly', hourly_rate: 200_000 },
    facts: { worked_minutes: 170 * 60, overtime: overtime(600, 0) },
    pay: { salary: 34_000_000, overtime: 0 },
  },
  {
    name: 'piece work, which earns no salary, overtime or pension',
    terms: { pay_model: 'piece_rate' },
    facts: {
      overtime: overtime(600),
      tasks: [task('cutting', 2, 4_000_000), task('sewing', 0.1, 5_000_000), task('sewing', 0.2, 1_000_000)],
    },
    pay: {
      salary: 0,
      overtime: 0,
      pension_employee: 0,
      tax: 500_000,
      net: 9_500_000,
      pieces: [
        { stage: 'cutting', count: 2, earnings: 4_000_000 },
        { stage: 'sewing', count: 0.3, earnings: 6_000_000 },
      ],
    },
  },
  {
    // 7/30 of the month. Tax: 37,640,400 on 6,265,000 × 52, ÷ 52.
    name: 'a weekly run',
    period: { to: '2026-01-07' },
    pay: { salary: 7_000_000, tax: 723_854, net: 5_541_146 },
  },
  ...['2026-01-31', '2026-02-28'].map((to) => ({
    // Taxed as 24 of them: 15 % of (13,425,000 × 24 − 80,000,000) up to 300,000,000, and 18 % above, ÷ 24.
    name: `half a month to ${to}`,
    period: { from: `${to.slice(0, 8)}16`, to },
    pay: { salary: 15_000_000, tax: 1_541_500 },
  })),
  {
    name: 'February, a whole month',
    period: { ...UNTAXED, from: '2028-02-01', to: '2028-02-29' },
    pay: { net: 30_000_000 },
  },
  {
    // 176,000 ÷ (22 × 8) is 1,000 an hour.
    name: 'mixed pay without the HR module',
    period: UNTAXED,
    terms: { pay_model: 'mixed', base: 176_000, commission_rate: 2.5 },
    facts: {
      overtime: overtime(120),
      sold: 100_020,
      tasks: [task('sewing', 1, 700)],
      bonuses: [{ uuid: 'b', amount: 10 }],
    },
    pay: { overtime: 3000, commission: 2501, taxable_pay: 182_211, net: 182_211, tax_working: null },
  },
  {
    name: 'recoveries that the pay does not cover, oldest first',
    period: UNTAXED,
    terms: { base: 50_000 },
    facts: {
      components: [component(5000, { kind: 'deduction' }), component(900, { kind: 'benefit' })],
      deductions: [{ uuid: 'damage', amount: 15_000 }],
      instalments: ['old', 'new', 'newest'].map((uuid) => ({ uuid, amount: 20_000 })),
    },
    pay: {
      other_deductions: 5000,
      employer_benefits: 900,
      deductions: 15_000,
      advances: 30_000,
      net: 0,
      counted: {
        recoveries: [
          { uuid: 'damage', amount: 15_000 },
          { uuid: 'old', amount: 20_000 },
          { uuid: 'new', amount: 10_000 },
        ],
      },
    },
  },
  {
    // 8 % and 2.5 % are due on the 200,000 that stay.
    name: 'earlier pay that this one gives back in part, with the contributions on that part',
    terms: { base: 1_000_000, voluntary_pension: 179_000 },
    facts: { deductions: [takenBack(1_000_000)] },
    pay: { deductions: 800_000, pension_employee: 16_000, housing_fund: 5000, net: 0 },
  },
  {
    // The contributions on 1,000,000 more than the basic pay of this period had been paid over.
    name: 'earlier basic pay that a bonus gives back',
    terms: { base: 1_000_000 },
    facts: { bonuses: [{ uuid: 'b', amount: 895_000 }], deductions: [takenBack(3_000_000)] },
    pay: { deductions: 2_000_000, pension_employee: -80_000, housing_fund: -25_000, net: 0 },
  },
  {
    // A tenth of 9,200,000: the contribution on earlier pay is due once, and not twelve times.
    name: 'the last hours of a leaver, which a later run pays as a bonus',
    period: { rules: FLAT_TAX },
    terms: { base: 0 },
    facts: {
      bonuses: [{ uuid: 'b', amount: 10_000_000, basic_pay: 10_000_000, pensionable_pay: 10_000_000 }],
    },
    pay: { pension_employee: 800_000, tax: 920_000, net: 8_280_000 },
  },
  {
    // One day is paid: 1,500,000, less 8 % and 2.5 %.
    name: 'a voluntary pension above the pay',
    terms: { voluntary_pension: 2_000_000 },
    facts: { unpaid_days: 19, components: [component(5000, { kind: 'deduction' })] },
    pay: { gross: 1_500_000, voluntary_pension: 1_342_500, components: [{ amount: 0 }], net: 0 },
  },
])('$name', ({ period, terms, facts, pay }) => {
  // The spread is shallow: a list or an object in a case replaces the default one as a whole.
  const line = payLine({ ...JANUARY, ...period }, { ...SALARIED, ...terms }, { ...NOTHING, ...facts });
  // Fields that a case does not name are ignored, but a list must match in length. That is how the
  // recoveries prove that nothing was taken for 'newest'.
  expect(line).toMatchObject(pay);
  // What the employee bears. The employer's own pension share is not part of it, as it does not
  // reduce the net pay.
  const statutory =
    line.tax + line.pension_employee + line.housing_fund + line.health_employee + line.voluntary_pension;
  // Holds for every case, and exactly. With two unpaid days, 27,000,000 − 2,624,750 − 2,160,000 −
  // 675,000 = 21,540,250. Unpaid leave is not subtracted here, since the gross pay is already
  // without it.
  expect(line.gross - statutory - line.other_deductions - line.deductions - line.advances).toBe(line.net);
});
