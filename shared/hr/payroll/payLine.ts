import { percentOf, roundMoney } from '../../money.ts';
import { tidyQuantity } from '../../quantity.ts';
import { roundHalfUp, roundTo } from '../../rounding.ts';
import { coveredWithin, type Employment } from '../employment.ts';
import { daysIn, monthsIn } from './period.ts';
import type { PayrollRules } from './rules.ts';
import {
  combineShares,
  NO_SHARES,
  ownShares,
  type PayEarning,
  type PayslipTax,
  payslipTax,
  type Shares,
} from './tax.ts';
import type { ComponentCalc, ComponentKind } from './terms.ts';

/** One person's pay for one period, as a pure calculation. Amounts are minor units. */

const WORKING_DAYS_A_MONTH = 22;

/** What is the same for everybody in a run. Both days are included. */
export type PayPeriod = {
  from: string;
  to: string;
  /** How much of a month's salary it pays, where earlier payrolls of the same month decide that. */
  months?: number;
  /** Null without the HR module: no tax and no contributions. */
  rules: PayrollRules | null;
  working_days: number;
};

/** What somebody earns by. */
export type PayRates = {
  pay_model: string;
  /** The monthly salary, or an apprentice's stipend. */
  base: number;
  hourly_rate: number;
  /** What a day of paid leave is worth to somebody paid by the hour. Null for the business's working day. */
  day_hours: number | null;
  commission_rate: number;
};

/** Flags are 0 or 1, as stored. The rates are those of the period's last day. */
export type PayTerms = Employment &
  PayRates & {
    /** Not when only the sign-in was switched off, since nobody knows the last day then. */
    is_employed: number;
    /** Those that ended before the person was hired again. */
    earlier: readonly Employment[];
    annual_rent: number;
    other_reliefs: number;
    voluntary_pension: number;
    pension_exempt: number;
    nhf_exempt: number;
    health_exempt: number;
    tax_exempt: number;
  };

export type ComponentInForce = {
  /** That of what the person was given. */
  uuid: string;
  code: string;
  name: string;
  kind: ComponentKind;
  calc: ComponentCalc;
  taxable: number;
  pensionable: number;
  regular: number;
  value: number;
};

/** A record that a line pays or recovers. Named by uuid, because a draft may be posted on another computer. */
export type CountedRecord = { uuid: string; amount: number };
/** A one-off with the value that it had, and what of that is left for a later run, because the pay didn't cover a deduction. */
type CountedComponent = CountedRecord & { value: number; left: number };

/**
 * Pay, and how much of it contributions are due on: some on basic pay, pensions also on pensionable allowances. Percentages
 * of basic pay count what unpaid leave took off it, too.
 */
export const NO_PAY = { amount: 0, basic_pay: 0, pensionable_pay: 0, unpaid_leave: 0 };
export type Pay = typeof NO_PAY;

function combinePay(combine: (key: keyof Pay) => number): Pay {
  return {
    amount: combine('amount'),
    basic_pay: combine('basic_pay'),
    pensionable_pay: combine('pensionable_pay'),
    unpaid_leave: combine('unpaid_leave'),
  };
}

/** Overtime by the hours and the rate of each day: in hours of extra hourly pay, and in working days of a salary. */
export type OvertimeWorth = { hours: number; days: number };

export function overtimeWorth(
  minutes: number,
  { day_hours, overtime_multiplier }: { day_hours: number; overtime_multiplier: number },
): OvertimeWorth {
  const hours = minutes / 60;
  return {
    // An hourly worker's overtime is already paid once in the hourly pay.
    hours: hours * Math.max(0, overtime_multiplier - 1),
    days: (hours * overtime_multiplier) / day_hours,
  };
}

/** What of the period itself decides the pay. A draft keeps it, so that a later correction is noticed. */
export type PeriodFacts = {
  worked_minutes: number;
  overtime: OvertimeWorth;
  unpaid_days: number;
  /** Paid by the hour. A salary includes them. */
  paid_leave_days: number;
  /** The length of the business's working day. */
  usual_hours: number;
  /** Without tax. */
  sold: number;
};

/** Days of a period on which somebody earned by the same rates, with what they did on them. */
export type PayPart = { from: string; to: string } & PayRates & PeriodFacts;

/** The pay of an earlier run in it, if it corrects one. */
type Correction = CountedRecord & Partial<Pay>;

/** What the rules that count by now take of an earlier payroll, named by its uuid, beyond what it and others since have taken. */
export type LateTaxes = Shares & { uuid: string };

/** What the person did, and is owed or owes. */
export type PayFacts = PeriodFacts & {
  /** Where a new pay began within the period. */
  parts?: readonly PayPart[] | undefined;
  late_days: number;
  /** One from before a new pay has the pay model of then. */
  tasks: readonly (CountedRecord & { stage: string; pieces: number; pay_model?: string })[];
  bonuses: readonly Correction[];
  /**
   * `is_pay` when it takes back what a run paid too much. What the authorities got of that (`shares`) comes back with it, or,
   * where the payslip of those days hasn't paid it, this one is taxed on less.
   */
  deductions: readonly (Correction & { is_pay?: boolean; shares?: Shares | null })[];
  /** What is due of each advance and loan, oldest first. Below 0 is given back. */
  instalments: readonly CountedRecord[];
  components: readonly ComponentInForce[];
  late_taxes?: readonly LateTaxes[];
};

export const LINE_MONEY = [
  'salary',
  'piece_earnings',
  'commission',
  'overtime',
  'bonus',
  'allowances',
  'unpaid_leave',
  'gross',
  'taxable_pay',
  'tax',
  'pension_employee',
  'pension_employer',
  'housing_fund',
  'health_employee',
  'health_employer',
  'voluntary_pension',
  'other_deductions',
  'employer_benefits',
  'advances',
  'deductions',
  'net',
] as const;

export type LineMoney = Record<(typeof LINE_MONEY)[number], number>;

export type PayWorking = {
  pieces: { stage: string; count: number; earnings: number }[];
  /** A deduction's amount is what could be taken. */
  components: { code: string; name: string; kind: ComponentKind; amount: number }[];
  late_days: number;
  hours: number;
  unpaid_days: number;
  tax_working: PayslipTax['annual'] | null;
  /** Posting settles exactly these. */
  counted: Record<'tasks' | 'adjustments' | 'recoveries', CountedRecord[]> & {
    components: CountedComponent[];
    taxes?: readonly LateTaxes[];
  };
  basis: PayBasis;
};

/** Older lines lack some fields, and have the working hours of the whole period, when no day kept its own. */
export type PayBasis = Omit<PeriodFacts, 'overtime' | 'paid_leave_days' | 'usual_hours'> &
  Pick<PayTerms, 'start_date' | 'end_date' | 'earlier'> & {
    overtime?: OvertimeWorth;
    paid_leave_days?: number;
    usual_hours?: number;
    day_hours?: number | null;
    overtime_minutes?: number;
    is_employed?: number;
    rates?: Omit<PayRates, 'day_hours'>;
    parts?: readonly PayPart[] | undefined;
    components?: PayFacts['components'];
    /** Those of the day on which it was paid: others may turn out to count for it. */
    rules?: PayrollRules | null;
    calendar?: {
      working_days: number;
      /** A night is one working day. Before, what was clocked in after midnight was the next day's. */
      nights_whole?: true;
      day_hours?: number;
      overtime_multiplier?: number;
      workdays?: readonly number[];
    };
  };

export function payLine(period: PayPeriod, terms: PayTerms, facts: PayFacts): LineMoney & PayWorking {
  const { earned, components } = earnings(period, terms, facts);
  const ofKind = (kind: ComponentKind) => components.filter((component) => component.kind === kind);
  const allowances = ofKind('earning');
  const benefits = ofKind('benefit');
  const gross = payOf(earned, allowances).amount;
  const due = taxAndContributions(period, terms, earned, allowances, facts);

  // When the pay does not cover everything, it is taken in the order of these lines.
  let left = gross;
  const take = (amount = 0) => {
    const taken = Math.min(amount, left);
    left -= taken;
    return taken;
  };
  const statutory = {
    tax: take(due?.tax),
    pension_employee: take(due?.pension_employee),
    housing_fund: take(due?.housing_fund),
    health_employee: take(due?.health_employee),
    voluntary_pension: take(due?.voluntary_pension),
  };
  // Of earlier payslips, as many as it covers: the others wait for the next one.
  if (due && facts.late_taxes?.length && ownShares(statutory) < ownShares(due))
    return payLine(period, terms, { ...facts, late_taxes: facts.late_taxes.slice(0, -1) });
  const componentsTaken = ofKind('deduction').map((owed) => {
    const amount = take(owed.amount);
    return { ...owed, amount, left: owed.value - roundMoney((owed.value * amount) / (owed.amount || 1)) };
  });
  const deductions = facts.deductions.map((owed) => ({
    ...owed,
    ...partOfDeduction(owed, take(owed.amount)),
  }));
  // Pay that is taken back lowers the tax and the contributions.
  if (total(deductions) < total(facts.deductions)) return payLine(period, terms, { ...facts, deductions });
  const advances = facts.instalments.map((owed) => ({ ...owed, amount: take(owed.amount) }));

  return {
    ...earned,
    ...statutory,
    allowances: total(allowances),
    gross,
    taxable_pay: due?.taxable_pay ?? gross,
    pension_employer: due?.pension_employer ?? 0,
    health_employer: due?.health_employer ?? 0,
    employer_benefits: total(benefits),
    other_deductions: total(componentsTaken),
    deductions: total(deductions),
    advances: total(advances),
    net: left,
    pieces: piecesByStage(facts.tasks),
    components: [...allowances, ...benefits, ...componentsTaken].map(({ code, name, kind, amount }) => ({
      code,
      name,
      kind,
      amount,
    })),
    late_days: facts.late_days,
    hours: roundTo(facts.worked_minutes / 60, 1),
    unpaid_days: facts.unpaid_days,
    tax_working: due?.annual ?? null,
    counted: {
      // Whoever gets nothing may only lack their way of pay. Their work waits for the run that pays it.
      tasks: gross > 0 || terms.pay_model === 'piece_rate' ? facts.tasks.map(counted) : [],
      adjustments: facts.bonuses.map(counted),
      recoveries: [...deductions, ...advances].filter(({ amount }) => amount !== 0).map(counted),
      // Regular ones go on, and a 13th month is paid once.
      components: [...allowances, ...benefits, ...componentsTaken]
        .filter(({ regular, amount }) => !regular && amount !== 0)
        .map(({ uuid, amount, value, left = 0 }) => ({ uuid, amount, value, left })),
      taxes: facts.late_taxes,
    },
    basis: basisOf(period, terms, facts),
  };
}

function basisOf(period: PayPeriod, terms: PayTerms, facts: PayFacts): PayBasis {
  const { start_date, end_date, is_employed, earlier } = terms;
  const { pay_model, base, hourly_rate, day_hours, commission_rate } = terms;
  const { worked_minutes, overtime, unpaid_days, paid_leave_days, usual_hours, sold, components, parts } =
    facts;
  return {
    worked_minutes,
    overtime,
    unpaid_days,
    paid_leave_days,
    usual_hours,
    day_hours,
    sold,
    start_date,
    end_date,
    is_employed,
    earlier,
    rates: { pay_model, base, hourly_rate, commission_rate },
    parts,
    components,
    rules: period.rules,
    calendar: { working_days: period.working_days, nights_whole: true },
  };
}

/** What somebody earns before tax. */
export function grossPay(period: PayPeriod, terms: PayTerms, facts: PayFacts): Pay {
  const { earned, components } = earnings(period, terms, facts);
  return payOf(
    earned,
    components.filter(({ kind }) => kind === 'earning'),
  );
}

function payOf(earned: Earned, allowances: readonly ComponentAmount[]): Pay {
  const { salary, piece_earnings, commission, overtime, bonus, unpaid_leave } = earned;
  return {
    unpaid_leave,
    amount: salary + piece_earnings + commission + overtime + bonus + total(allowances),
    basic_pay: salary,
    pensionable_pay: salary + total(allowances.filter(({ pensionable }) => pensionable)),
  };
}

/** The part of a pay that comes to `amount`. */
export function partOfPay(pay: Pay, amount: number): Pay {
  return { ...combinePay((key) => (pay.amount ? roundMoney((pay[key] * amount) / pay.amount) : 0)), amount };
}

function partOfDeduction({ shares, ...owed }: PayFacts['deductions'][number], amount: number) {
  return {
    ...partOfPay({ ...NO_PAY, ...owed }, amount),
    shares: shares && combineShares((key) => roundMoney((shares[key] * amount) / (owed.amount || 1))),
  };
}

export function addPay(pay: Pay, more: Pay, sign: 1 | -1 = 1): Pay {
  return combinePay((key) => pay[key] + sign * more[key]);
}

/** Somebody's terms with the pay by which a line was worked out. */
export function termsOf<Terms extends PayTerms>({ rates, day_hours }: PayBasis, terms: Terms): Terms {
  return { ...terms, ...(day_hours !== undefined && { day_hours }), ...rates };
}

/**
 * What somebody would earn more, or below 0 less, on today's hours, leave, sales and days of employment than on those
 * of a draft. Both are worth what the draft paid for them: a new salary or allowance may be meant for the next period.
 */
export function earnedSince(period: PayPeriod, terms: PayTerms, facts: PayFacts, drafted: PayBasis): Pay {
  const then = asDrafted(period, terms, facts, drafted);
  const { components } = then.facts;
  return addPay(
    grossPay(period, termsOf(drafted, terms), { ...facts, components }),
    grossPay(then.period, then.terms, then.facts),
    -1,
  );
}

/** What a draft was worked out from: its hours, leave, sales, days of employment and pay beside what else holds now. */
export function asDrafted(period: PayPeriod, terms: PayTerms, facts: PayFacts, drafted: PayBasis) {
  const { components = facts.components, calendar, rules: _, overtime_minutes = 0, ...others } = drafted;
  const overtime = overtimeWorth(overtime_minutes, { day_hours: 8, overtime_multiplier: 1.5, ...calendar });
  const { paid_leave_days, usual_hours } = facts;
  const then = { overtime, paid_leave_days, usual_hours, parts: undefined, ...others };
  return {
    period: { ...period, ...calendar },
    terms: { ...termsOf(drafted, terms), ...then },
    facts: { ...facts, components, ...then },
  };
}

/** Without a rate where that changed within the period. */
export type HoursPaid = { hours: number; rate: number | null; amount: number };

/** What somebody paid by the hour got their pay for. Older lines don't say. */
export function hoursPaid({ basis }: Partial<PayWorking>): Record<'worked' | 'leave', HoursPaid> | null {
  if (!basis?.rates) return null;
  const { paid_leave_days = 0, usual_hours = 0, day_hours = null, rates } = basis;
  const parts = basis.parts ?? [{ ...basis, ...rates, paid_leave_days, usual_hours, day_hours }];
  if (parts.some(({ pay_model }) => pay_model !== 'hourly')) return null;
  const paid = (hoursOf: (part: (typeof parts)[number]) => number) => {
    const used = parts.filter((part) => hoursOf(part) > 0);
    const [first = rates] = used;
    return {
      hours: roundTo(sum(used.map(hoursOf)), 2),
      rate: used.every(({ hourly_rate }) => hourly_rate === first.hourly_rate) ? first.hourly_rate : null,
      amount: roundMoney(sum(used.map((part) => hoursOf(part) * part.hourly_rate))),
    };
  };
  return { worked: paid(hoursWorked), leave: paid(hoursOfLeave) };
}

/** What of somebody's tax and contributions is for earlier payslips. */
export function lateTaxesOf({ counted }: Partial<PayWorking>): number {
  return sum((counted?.taxes ?? []).map(ownShares));
}

const hoursWorked = ({ worked_minutes }: Pick<PayPart, 'worked_minutes'>) => worked_minutes / 60;
const hoursOfLeave = (part: Pick<PayPart, 'paid_leave_days' | 'day_hours' | 'usual_hours'>) =>
  part.paid_leave_days * (part.day_hours ?? part.usual_hours);

function earnsBy(way: 'salary' | 'hourly' | 'piece_rate' | 'commission', model: string): boolean {
  return model === way || (model === 'mixed' && way !== 'hourly');
}

function partsOf(
  { from, to }: Pick<PayPeriod, 'from' | 'to'>,
  terms: PayTerms,
  facts: PayFacts,
): readonly PayPart[] {
  return facts.parts ?? [{ ...terms, ...facts, from, to }];
}

/** Below 0 when more came back than was sold, which no run takes off. */
export function commissionOn(period: PayPeriod, terms: PayTerms, facts: PayFacts): number {
  return sum(
    partsOf(period, terms, facts).map(({ pay_model, sold, commission_rate }) =>
      earnsBy('commission', pay_model) ? percentOf(sold, commission_rate) : 0,
    ),
  );
}

type Earned = Pick<
  LineMoney,
  'salary' | 'unpaid_leave' | 'piece_earnings' | 'commission' | 'overtime' | 'bonus'
>;
type ComponentAmount = ComponentInForce & { amount: number; left?: number };
type TaxedComponent = Pick<ComponentAmount, 'name' | 'amount' | 'taxable' | 'pensionable' | 'regular'>;

function earnings(
  period: PayPeriod,
  terms: PayTerms,
  facts: PayFacts,
): { earned: Earned; components: ComponentAmount[] } {
  const months = period.months ?? monthsIn(period);
  const employedIn = ({ from, to }: Pick<PayPart, 'from' | 'to'>) =>
    terms.is_employed
      ? sum(coveredWithin([terms, ...terms.earlier], from, to).map(daysIn)) / daysIn(period)
      : 0;
  const employed = employedIn(period);
  const parts = partsOf(period, terms, facts);
  const salaried = parts.filter(({ pay_model }) => earnsBy('salary', pay_model));
  const hourly = parts.filter(({ pay_model }) => earnsBy('hourly', pay_model));
  const basicOf = (some: readonly PayPart[]) =>
    sum(some.map((part) => part.base * months * employedIn(part)));

  const salary = roundMoney(basicOf(salaried));
  const unpaidLeave = Math.min(
    salary,
    roundMoney(
      sum(salaried.map(({ base, unpaid_days }) => (base * months * unpaid_days) / period.working_days)),
    ),
  );
  const hourlyPay =
    roundMoney(sum(hourly.map((part) => hoursWorked(part) * part.hourly_rate))) +
    roundMoney(sum(hourly.map((part) => hoursOfLeave(part) * part.hourly_rate)));
  const overtime =
    sum(hourly.map((part) => part.hourly_rate * part.overtime.hours)) +
    (salary > 0 ? sum(salaried.map((part) => (part.base / WORKING_DAYS_A_MONTH) * part.overtime.days)) : 0);

  // Whoever is paid by the hour may still have the salary of before on record.
  const basicPay = basicOf(parts.filter((part) => !hourly.includes(part))) + hourlyPay;
  // Corrections of earlier payrolls have the allowances in them, but nothing has been deducted from them yet.
  const corrected = basicIn(facts.bonuses) - basicIn(facts.deductions);
  const amountOf = ({ kind, calc, value, regular }: ComponentInForce) =>
    calc === 'percent_of_basic'
      ? roundMoney((Math.max(0, basicPay + (kind === 'earning' ? 0 : corrected)) * value) / 10_000)
      : roundMoney(value * (regular ? employed : 1));
  // After their last day, people get no allowances, also not those that are paid whole.
  const inForce = facts.components.filter(
    ({ kind, calc }) => employed > 0 || (kind !== 'earning' && calc === 'percent_of_basic'),
  );

  return {
    earned: {
      salary: salary - unpaidLeave + hourlyPay,
      unpaid_leave: unpaidLeave,
      piece_earnings: total(
        facts.tasks.filter((task) => earnsBy('piece_rate', task.pay_model ?? terms.pay_model)),
      ),
      commission: Math.max(0, commissionOn(period, terms, facts)),
      overtime: roundMoney(overtime),
      bonus: total(facts.bonuses),
    },
    components: inForce.map((component) => ({ ...component, amount: amountOf(component) })),
  };
}

const basicIn = (corrections: readonly Correction[]) =>
  sum(corrections.flatMap(({ basic_pay, unpaid_leave }) => [basic_pay, unpaid_leave]));

/** A run pays everybody, so its length and not a person's own pay frequency says how often this pay comes. */
export function periodsPerYear(period: Pick<PayPeriod, 'from' | 'to'>): number {
  const months = monthsIn(period);
  return [0.5, 1].includes(months) ? 12 / months : roundHalfUp(365 / daysIn(period));
}

function taxAndContributions(
  period: PayPeriod,
  terms: PayTerms,
  earned: Earned,
  allowances: readonly TaxedComponent[],
  { bonuses, deductions, late_taxes = [] }: Pick<PayFacts, 'bonuses' | 'deductions' | 'late_taxes'>,
): PayslipTax | null {
  const { rules } = period;
  if (!rules) return null;
  const own = deductions.filter(({ shares }) => !shares);
  const earlier = deductions.filter(({ shares }) => shares);
  const corrected = (key: 'basic_pay' | 'pensionable_pay') =>
    sum(bonuses.map((bonus) => bonus[key])) - sum(own.map((deduction) => deduction[key]));
  const oneOff = (name: string, amount: number): PayEarning => ({
    name,
    amount,
    taxable: true,
    pensionable: false,
    regular: false,
  });
  const due = payslipTax({
    rules,
    periods_per_year: periodsPerYear(period),
    earnings: [
      { name: 'Basic', amount: earned.salary, taxable: true, pensionable: true, regular: true, basic: true },
      ...allowances.map(({ name, amount, taxable, pensionable, regular }) => ({
        name,
        amount,
        taxable: Boolean(taxable),
        pensionable: Boolean(pensionable),
        regular: Boolean(regular),
      })),
      { ...oneOff('Piece work', earned.piece_earnings), regular: true },
      oneOff('Commission', earned.commission),
      oneOff('Overtime', earned.overtime),
      oneOff('Bonus', earned.bonus),
    ],
    taken_back: total(own.filter(({ is_pay }) => is_pay)),
    corrected: { basic_pay: corrected('basic_pay'), pensionable_pay: corrected('pensionable_pay') },
    annual_rent: terms.annual_rent,
    other_annual_reliefs: terms.other_reliefs,
    voluntary_pension: terms.voluntary_pension,
    pension_exempt: Boolean(terms.pension_exempt),
    housing_fund_exempt: Boolean(terms.nhf_exempt),
    health_exempt: Boolean(terms.health_exempt),
    tax_exempt: Boolean(terms.tax_exempt),
  });
  const back = combineShares(
    (key) => sum(earlier.map(({ shares }) => shares?.[key])) - sum(late_taxes.map((late) => late[key])),
  );
  const relieved = rules.contributions_relieved ? ownShares({ ...back, tax: 0 }) : 0;
  return {
    ...due,
    ...combineShares((key) => due[key] - back[key]),
    taxable_pay: due.taxable_pay - total(earlier) + relieved,
  };
}

/** What tax rules take of a line that was paid, whichever it was paid by. */
export function taxesOnPaid(
  period: PayPeriod,
  terms: PayTerms,
  line: LineMoney & { detail: Partial<PayWorking> },
  corrections: Pick<PayFacts, 'bonuses' | 'deductions'>,
): Shares {
  const { components = [], basis } = line.detail;
  const allowances = components.flatMap(({ code, kind, amount }) => {
    const given = basis?.components?.find((component) => component.code === code);
    return given && kind === 'earning' ? { ...given, amount } : [];
  });
  return taxAndContributions(period, terms, line, allowances, corrections) ?? NO_SHARES;
}

function piecesByStage(tasks: PayFacts['tasks']): PayWorking['pieces'] {
  return [...Map.groupBy(tasks, ({ stage }) => stage)].map(([stage, done]) => ({
    stage,
    count: tidyQuantity(done.reduce((count, { pieces }) => count + pieces, 0)),
    earnings: total(done),
  }));
}

function counted({ uuid, amount }: CountedRecord): CountedRecord {
  return { uuid, amount };
}

function total(items: readonly { amount: number }[]): number {
  return sum(items.map(({ amount }) => amount));
}

function sum(amounts: readonly (number | undefined)[]): number {
  return amounts.reduce<number>((sum, amount = 0) => sum + amount, 0);
}
