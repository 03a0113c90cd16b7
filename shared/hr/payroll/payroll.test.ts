/*
 * Pins the results of the payroll calculations that stand on their own: a payslip's tax and
 * contributions, the checks on tax rules, and the dates and month share of a pay period. Payslip
 * cases go through small builders that fill in a monthly Nigerian payslip, so each case names only
 * what it varies. The date cases are tables with periods written as text, which each test parses
 * before the call. No state is shared beyond constants, so the tests can run in any order.
 */
import { describe, expect, it } from 'vitest';
import { monthsLeft, nextPayPeriod } from './period.ts';
import { CUSTOM_RULES, NIGERIA_2026, payrollRulesFor, payrollRulesProblems } from './rules.ts';
import { type PayEarning, type PayslipInput, payslipTax, taxOnAnnual } from './tax.ts';

const IN_2026 = { day: '2026-01-31', decimals: 2 };

/**
 * `fields` is spread last, so a case can override any default, the amount included.
 */
const earning = (amount: number, fields: Partial<PayEarning> = {}): PayEarning => ({
  name: 'Pay',
  amount,
  taxable: true,
  pensionable: true,
  regular: true,
  ...fields,
});
/**
 * The housing fund depends on this flag: below it is 2.5% of the basic 30,000,000, which is
 * 750,000, and not of the whole 50,000,000.
 */
const basic = (amount: number) => earning(amount, { basic: true });
const payslip = (earnings: PayEarning[], fields: Partial<PayslipInput> = {}) =>
  payslipTax({ rules: NIGERIA_2026, periods_per_year: 12, earnings, ...fields });

describe('a monthly payslip', () => {
  // The -5 must not count: gross stays exactly 50,000,000.
  const pay = [basic(30_000_000), earning(20_000_000), earning(-5)];

  it('carries its share of the year’s tax', () => {
    // The year is worked out first and then divided. Pension and housing fund relieve 12 ×
    // 4,750,000 = 57,000,000, which leaves 543,000,000 taxable. The bands take 0 + 33,000,000 +
    // 43,740,000 = 76,740,000, a twelfth of which is 6,395,000.
    expect(payslip(pay)).toMatchObject({
      gross: 50_000_000,
      taxable_pay: 45_250_000,
      pension_employee: 4_000_000,
      pension_employer: 5_000_000,
      housing_fund: 750_000,
      tax: 6_395_000,
      annual: {
        gross: 600_000_000,
        reliefs: 57_000_000,
        taxable: 543_000_000,
        tax: 76_740_000,
        exempt: false,
      },
      bands: [{ tax: 0 }, { tax: 33_000_000 }, { taxed: 243_000_000, tax: 43_740_000 }],
      statutory_total: 11_145_000,
    });
  });

  it('pays all the tax that a bonus adds to the year', () => {
    const bonus = earning(10_000_000, { pensionable: false, regular: false });
    // 1,800,000 more than without the bonus: 18% of all 10,000,000, taken at once and not spread
    // over twelve payslips.
    expect(payslip([...pay, bonus]).tax).toBe(8_195_000);
  });

  it('relieves rent up to its cap', () => {
    // 750,000 less a month is 9,000,000 a year, which at 18% means a relief of 50,000,000, however
    // high the rent of 300,000,000.
    expect(payslip(pay, { annual_rent: 300_000_000 }).tax).toBe(5_645_000);
  });

  it('takes no tax from small pay or from an exempt person, but still their contributions', () => {
    // 12 × 7,000,000 = 84,000,000 a year is still exempt.
    expect(payslip([basic(7_000_000)])).toMatchObject({
      tax: 0,
      pension_employee: 560_000,
      housing_fund: 175_000,
      annual: { exempt: true },
    });
    // One unit more a month ends the exemption. The tax is 0 all the same, because 84,000,012 less
    // 8,820,000 of contributions stays within the untaxed first band, so only `exempt` and
    // `taxable` show the difference.
    expect(payslip([basic(7_000_001)])).toMatchObject({
      tax: 0,
      annual: { exempt: false, taxable: 75_180_012 },
    });
    expect(payslip(pay, { tax_exempt: true })).toMatchObject({ tax: 0, pension_employee: 4_000_000 });
    expect(payslip(pay, { pension_exempt: true })).toMatchObject({
      pension_employee: 0,
      pension_employer: 0,
    });
  });
});

it('works a band’s top out without the next one', () => {
  expect(taxOnAnnual(0, NIGERIA_2026.bands)).toEqual({ tax: 0, bands: [] });
  // Income exactly at the first band's top must not open an empty second one.
  expect(taxOnAnnual(80_000_000, NIGERIA_2026.bands).bands).toHaveLength(1);
});

it('lays a business’s own rules over its country’s', () => {
  expect(payrollRulesFor('ng', IN_2026)).toEqual(NIGERIA_2026);
  // A country keeps its own code here, and only a missing one becomes `CUSTOM`.
  expect([payrollRulesFor('GH', IN_2026).country, payrollRulesFor(null, IN_2026).country]).toEqual([
    'GH',
    'CUSTOM',
  ]);
  // An empty list of bands counts as not set, so the country's bands stay while the name is
  // replaced.
  const own = payrollRulesFor('NG', IN_2026, { bands: [], tax_name: 'Tax' });
  expect(own).toEqual({ ...NIGERIA_2026, tax_name: 'Tax' });
});

it.each([
  [[], ['rules_need_a_band']],
  [
    [
      [80, 0],
      [null, 1.2],
    ],
    ['rate_between_0_100'],
  ],
  [
    [
      [null, 0],
      [100, 0.1],
    ],
    ['open_band_last', 'last_band_open'],
  ],
  [
    [
      [100, 0.1],
      [100, 0.2],
      [null, 0.3],
    ],
    ['bands_rise'],
  ],
  [
    [
      [0, 0.1],
      [null, 0.3],
    ],
    ['bands_rise'],
  ],
] as const)('finds in the bands %j: %j', (bands, problems) => {
  // Rates are fractions, so 1.2 is 120%, and an `up_to` of null is the open top band.
  const rules = { ...CUSTOM_RULES, bands: bands.map(([up_to, rate]) => ({ up_to, rate })) };
  // The order of the problems counts, too.
  expect(payrollRulesProblems(rules)).toEqual(problems.map((name) => `errors.payroll.${name}`));
});

it('refuses a contribution of everything', () => {
  const rules = { ...NIGERIA_2026, pension: { employee: 1, employer: 0 } };
  expect(payrollRulesProblems(rules)).toEqual(['errors.payroll.rate_between_0_100']);
});

it.each([
  ['2026-02-10', '', '2026-02-01 2026-02-28'],
  ['2027-01-01', '', '2026-12-01 2026-12-31'],
  ['2026-02-10', '2026-01-01 2026-01-31', '2026-02-01 2026-02-28'],
  ['2026-01-31', '2026-01-01 2026-01-31', '2026-02-01 2026-02-28'],
  ['2026-02-27', '2026-01-27 2026-02-26', '2026-02-27 2026-03-26'],
  ['2026-03-01', '2026-01-01 2026-01-31', '2026-02-01 2026-02-28'],
  ['2026-06-01', '2026-01-01 2026-01-31', '2026-05-01 2026-05-31'],
  ['2026-02-10', '2026-02-02 2026-02-08', '2026-02-09 2026-02-15'],
  ['2026-03-09', '2026-02-22 2026-02-28', '2026-03-01 2026-03-07'],
  ['2027-01-11', '2026-12-14 2026-12-27', '2026-12-28 2027-01-10'],
  ['2026-12-31', '2026-12-01 2026-12-15', '2026-12-16 2026-12-31'],
  ['2027-01-15', '2026-12-16 2026-12-31', '2027-01-01 2027-01-15'],
  // The first one paid the rest of a month.
  ['2027-02-26', '2027-01-15 2027-01-31', '2027-02-01 2027-02-28'],
  // Weeks from Monday to Saturday, of which one ends with the month.
  ['2026-11-07', '2026-10-26 2026-10-31, 2026-10-19 2026-10-24', '2026-11-01 2026-11-07'],
  // Somebody left on the 10th and was paid at once, which pays everybody up to then.
  ['2026-03-12', '2026-03-01 2026-03-10, 2026-02-01 2026-02-28', '2026-03-11 2026-03-31'],
  [
    '2026-04-02',
    '2026-03-11 2026-03-31, 2026-03-01 2026-03-10, 2026-02-01 2026-02-28',
    '2026-04-01 2026-04-30',
  ],
  // On a Friday, where weeks end on Sunday.
  ['2026-03-14', '2026-03-09 2026-03-13, 2026-03-02 2026-03-08', '2026-03-14 2026-03-15'],
  // Weeks again after two that were paid together, and weeks in place of months.
  [
    '2026-01-12',
    '2025-12-22 2026-01-04, 2025-12-15 2025-12-21, 2025-12-08 2025-12-14',
    '2026-01-05 2026-01-11',
  ],
  [
    '2026-02-16',
    '2026-02-08 2026-02-14, 2026-02-01 2026-02-07, 2026-01-01 2026-01-31, 2025-12-01 2025-12-31',
    '2026-02-15 2026-02-21',
  ],
  // Months in place of weeks.
  [
    '2026-03-31',
    '2026-02-01 2026-02-28, 2026-01-26 2026-01-31, 2026-01-19 2026-01-25, 2026-01-12 2026-01-18',
    '2026-03-01 2026-03-31',
  ],
])('on %s, after payrolls of %s, the next one is of %s', (today, paid, next) => {
  // Splitting an empty text still gives one entry, which would become a period without an end, so
  // no payrolls needs its own case.
  const periods = paid ? paid.split(', ').map((period) => period.split(' ')) : [];
  const { from, to } = nextPayPeriod(
    today,
    periods.map(([from, to]) => ({ from: from!, to: to! })),
  );
  expect(`${from} ${to}`).toBe(next);
});

it.each([
  ['the rest of a month after somebody left', '2026-05-13 2026-05-31', '2026-05-01 2026-05-12', 18],
  ['the rest of February', '2026-02-11 2026-02-28', '2026-02-01 2026-02-10', 20],
  ['a part in the middle', '2026-05-13 2026-05-20', '2026-05-01 2026-05-12', 8],
  ['a part after unpaid days', '2026-05-13 2026-05-31', '2026-05-05 2026-05-12', 19],
  [
    'the last of four weeks',
    '2027-02-22 2027-02-28',
    '2027-02-01 2027-02-07, 2027-02-08 2027-02-14, 2027-02-15 2027-02-21',
    7,
  ],
  ['a whole month', '2026-02-01 2026-02-28', '2026-01-01 2026-01-31', 30],
])('pays for %s', (_, period, paid, thirtieths) => {
  const read = (text: string) => ({ from: text.slice(0, 10), to: text.slice(11) });
  // A month counts as 30 days: after 12 paid days of May 18 are left, though 19 follow, and after
  // 10 of February 20, though 18 follow. A part that doesn't complete the month gets its own days,
  // such as 8. The result is a fraction, hence `toBeCloseTo`.
  expect(monthsLeft(read(period), paid.split(', ').map(read)) * 30).toBeCloseTo(thirtieths);
});
