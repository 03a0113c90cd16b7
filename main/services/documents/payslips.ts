/*
 * Turns payslips into one printable document, a sheet for each person. `renderPayslips` chooses
 * the title and gives each payslip words in its own currency; `payslipBody` then writes the head
 * and picks one of two layouts, by whether the line has statutory figures or pay components. Both
 * layouts share the helpers for salary, extra earnings and pieces, which leave out rows without an
 * amount. Gross and net are printed as stored and not worked out here, so the rows add up only if
 * the input does.
 */
import type { HoursPaid } from '../../../shared/hr/payroll/payLine.ts';
import { ownRulesName } from '../../../shared/hr/payroll/rules.ts';
import type { HtmlContent } from '../../../shared/html.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { Tables } from '../../db/tables.ts';
import { head, heading, page } from './atelier/page.ts';
import { columnTable } from './columns.ts';
import { type DocWords, docWords, type Wording, wording } from './docWords.ts';
import type { DocumentCurrency } from './format.ts';
import { dotted, isEmpty, line, pages, row, table, typed } from './page.ts';

type Text = string | null;
type Reasoned = { reason: Text; amount: number };

/**
 * Amounts are in minor units: 500 prints as $5.00 in a currency with two decimals.
 */
export type PayslipInput = {
  house: { name: string };
  run: { run_no: string; period_from: string; period_to: string; rules_label?: Text };
  worker: {
    name: string;
    role?: Text;
    employee_no?: Text;
    department?: Text;
    tax_id?: Text;
    pension_pin?: Text;
    /** The pension fund's administrator. */
    pension_pfa?: Text;
    nhf_number?: Text;
    /** With the account number masked. */
    bank?: Text;
  };
  /** A missing amount counts as 0. `salary` is what is left after unpaid leave. */
  line: Partial<Tables['payroll_lines']> & { net: number };
  /** What the salary of somebody paid by the hour is for. */
  by_hour?: Record<'worked' | 'leave', HoursPaid> | null;
  /** What of the tax and contributions is for earlier payslips. */
  late_taxes?: number;
  /**
   * The kind decides the place: earnings before the gross, deductions before their total, benefits
   * under what the employer pays. A single entry is enough for the full layout.
   */
  components?: readonly { name: string; kind: 'earning' | 'deduction' | 'benefit'; amount: number }[] | null;
  /** What the bonus and the deductions of the line are for, where that is known. */
  bonuses?: readonly Reasoned[];
  deductions?: readonly Reasoned[];
  /**
   * Printed by the full layout alone; null leaves out the whole section.
   */
  ytd?: { gross: number; tax: number; pension: number; housing_fund: number; net: number } | null;
  tax_name?: Text;
  note?: Text;
  pieces: readonly { stage: string; count: number; earnings: number }[];
  currency: DocumentCurrency;
};

/** One payslip to a sheet, always A5. */
export function renderPayslips(payslips: readonly PayslipInput[], t?: Translator | null): string {
  const words = docWords(t);
  const [first] = payslips;
  // One payslip is titled with the worker's name. Several take the run number of the first, so
  // they are expected to be from the same run. An empty list still gives a title, with no number
  // in it.
  const title =
    first && payslips.length === 1
      ? words.T('printing.fashion.payslip', { name: first.worker.name })
      : words.T('printing.fashion.payslips', { run_no: first?.run.run_no ?? '' });
  // The wording is made for each payslip, as `currency` belongs to the payslip. The translator is
  // shared.
  const bodies = payslips.map((payslip) =>
    payslipBody(payslip, wording({ t: words.t, currency: payslip.currency })),
  );
  return page(words, title, pages(bodies), 'a5');
}

function payslipBody(payslip: PayslipInput, words: Wording): HtmlContent {
  const { house, run, worker, components } = payslip;
  const { T, ltr, date } = words;
  const { tax, pension_employee, housing_fund, health_employee, gross } = payslip.line;
  // 0 and missing both count as not given, and an empty list has a length of 0. A line with only
  // salary, bonus, advances and net therefore gets the simple layout.
  const statutory = [tax, pension_employee, housing_fund, health_employee, gross, components?.length].some(
    Boolean,
  );
  const period = T('printing.fashion.period', { from: date(run.period_from), to: date(run.period_to) });
  return [
    head(house, [
      heading(T('printing.fashion.payslip_heading', { name: worker.name })),
      line('muted', dotted(ltr(run.run_no), period, worker.role && typed(worker.role))),
      line('muted', identity(worker, words)),
    ]),
    statutory ? fullLayout(payslip, words) : simpleLayout(payslip, words),
  ];
}

function identity(worker: PayslipInput['worker'], { T }: DocWords): HtmlContent {
  // Gives an empty value for a missing fact, which `dotted` drops together with its label and its
  // dot.
  const fact = (label: string, value?: Text) => value && [`${label}: `, typed(value)];
  const { pension_pin, pension_pfa } = worker;
  // The administrator is added in brackets after the pension number and isn't shown without one.
  return dotted(
    fact(T('printing.payslip.staff_no'), worker.employee_no),
    worker.department && typed(worker.department),
    fact(T('printing.payslip.tax_id'), worker.tax_id),
    fact(
      T('printing.payslip.pension_pin'),
      pension_pin && pension_pfa ? `${pension_pin} (${pension_pfa})` : pension_pin,
    ),
    fact(T('printing.payslip.nhf_no'), worker.nhf_number),
    fact(T('printing.payslip.paid_to'), worker.bank),
  );
}

/** The hours of paid leave stand apart. */
function salaryRows(
  label: string,
  salary: number,
  { by_hour }: PayslipInput,
  { T, money }: Wording,
): HtmlContent {
  // Without hours the salary is one row, and none at all when it is 0.
  if (!by_hour) return amountRow(label, salary, money);
  const { worked, leave } = by_hour;
  // Without a rate the row names the hours alone; an `hours` of 0 with an amount would still be
  // printed.
  const hoursOf = (name: string, { hours, rate }: HoursPaid) =>
    `${name} · ${rate === null ? T('fashion.workers.hours_short', { hours }) : T('hr.payroll.hours_paid', { hours, rate: money(rate) })}`;
  // The worked part is what remains of the salary, not `worked.amount`, so the two rows add up to
  // `salary`: 1,000.00 with 100.00 of leave gives 900.00 and 100.00. In the full layout that
  // salary still includes unpaid leave, which is taken off in a later row.
  return [
    amountRow(hoursOf(label, worked), salary - leave.amount, money),
    amountRow(hoursOf(T('printing.payslip.paid_leave'), leave), leave.amount, money),
  ];
}

function simpleLayout(payslip: PayslipInput, words: Wording): HtmlContent {
  const { line: pay, pieces } = payslip;
  const { T, money, deduction } = words;
  // Earnings and deductions share one table here, so what is taken off goes through `deduction`
  // and gets a minus sign. The net pay uses `row` and not `amountRow`, which would drop it at 0.
  return [
    table('apart', [
      salaryRows(T('printing.fashion.salary'), sum(pay.salary), payslip, words),
      extraEarnings(payslip, words),
      amountRow(T('printing.fashion.advances'), pay.advances, deduction),
      reasonedRows(T('printing.fashion.deductions'), pay.deductions, payslip.deductions, deduction),
      row(T('printing.fashion.net_pay'), money(pay.net), 'strong'),
    ]),
    piecesTable(pieces, words),
  ];
}

function fullLayout(payslip: PayslipInput, words: Wording): HtmlContent {
  const { line: pay, run, ytd, note } = payslip;
  const { T, money, deduction } = words;
  const amount = (label: string, value: number | undefined) => amountRow(label, value, money);
  // Other kinds become false instead of being filtered out. The table leaves them out, and
  // `isEmpty` sees a list of nothing but false as empty.
  const components = (kind: string) =>
    payslip.components?.map(
      (component) => component.kind === kind && amount(component.name, component.amount),
    );
  const section = (title: string, rows: HtmlContent) => [heading(title), table('figures', rows)];
  // A tax that nobody has named gets the word of the payslip's language.
  const taxName = ownRulesName(payslip.tax_name) ?? T('printing.payslip.tax');

  // `other_deductions` is what was really taken for the deduction components.
  const totalDeductions = sum(
    pay.tax,
    pay.pension_employee,
    pay.voluntary_pension,
    pay.housing_fund,
    pay.health_employee,
    pay.other_deductions,
    pay.advances,
    pay.deductions,
  );
  // Kept apart from the deductions because it isn't taken from the worker's pay. With no amount in
  // it `isEmpty` is true, and the section goes with its heading.
  const employerPays = [
    amount(T('printing.payslip.employer_pension'), pay.pension_employer),
    amount(T('printing.payslip.employer_health'), pay.health_employer),
    components('benefit'),
  ];

  const rules = ownRulesName(run.rules_label);

  // `salary` is already without unpaid leave, so the leave is added back for the basic salary and
  // then shown as taken off: 900.00 + 100.00 = 1,000.00, then −100.00. Leaving out either step
  // would break the way down to the gross. Under deductions the amounts have no minus sign, since
  // the heading says what they are.
  return [
    section(T('printing.payslip.earnings'), [
      salaryRows(T('printing.payslip.basic'), sum(pay.salary, pay.unpaid_leave), payslip, words),
      components('earning'),
      extraEarnings(payslip, words),
      amountRow(T('printing.payslip.unpaid_leave'), pay.unpaid_leave, deduction),
      row(T('printing.payslip.gross'), money(pay.gross ?? 0), 'strong'),
    ]),
    section(T('printing.payslip.deductions'), [
      amount(taxName, pay.tax),
      amount(T('printing.payslip.pension'), pay.pension_employee),
      amount(T('printing.payslip.voluntary_pension'), pay.voluntary_pension),
      amount(T('printing.payslip.housing_fund'), pay.housing_fund),
      amount(T('printing.payslip.health'), pay.health_employee),
      components('deduction'),
      amount(T('printing.fashion.advances'), pay.advances),
      reasonedRows(T('printing.fashion.deductions'), pay.deductions, payslip.deductions, money),
      row(T('printing.payslip.total_deductions'), money(totalDeductions), 'strong'),
    ]),
    table('apart net', row(T('printing.fashion.net_pay'), money(pay.net), 'strong')),
    !isEmpty(employerPays) && section(T('printing.payslip.employer_pays'), employerPays),
    ytd &&
      section(T('printing.payslip.year_to_date'), [
        amount(T('printing.payslip.gross'), ytd.gross),
        amount(taxName, ytd.tax),
        amount(T('printing.payslip.pension'), ytd.pension),
        amount(T('printing.payslip.housing_fund'), ytd.housing_fund),
        amount(T('printing.fashion.net_pay'), ytd.net),
      ]),
    piecesTable(payslip.pieces, words),
    line('apart muted', rules && T('printing.payslip.rules', { rules })),
    line(
      'muted',
      payslip.late_taxes ? T('printing.payslip.late_taxes', { amount: money(payslip.late_taxes) }) : null,
    ),
    line('muted', note && typed(note)),
  ];
}

/**
 * Used by both layouts, so a new kind of extra pay added here appears in each.
 */
function extraEarnings({ line: pay, bonuses }: PayslipInput, { T, money }: Wording): HtmlContent {
  return [
    amountRow(T('printing.fashion.piece_earnings'), pay.piece_earnings, money),
    amountRow(T('printing.fashion.commission'), pay.commission, money),
    amountRow(T('printing.fashion.overtime'), pay.overtime, money),
    reasonedRows(T('printing.fashion.bonus'), pay.bonus, bonuses, money),
  ];
}

function piecesTable(pieces: PayslipInput['pieces'], { T, money }: Wording): HtmlContent {
  // Returns before the heading, which would otherwise stand over an empty table. The pieces
  // explain the piece-rate earnings and are not added to any total here.
  if (pieces.length === 0) return null;
  return [
    heading(T('printing.fashion.pieces')),
    columnTable('pieces', pieces, [
      { heading: T('printing.fashion.col.stage'), cell: (piece) => typed(piece.stage) },
      { heading: T('printing.fashion.pieces'), amount: true, cell: (piece) => piece.count },
      { heading: T('printing.fashion.col.earned'), amount: true, cell: (piece) => money(piece.earnings) },
    ]),
  ];
}

function reasonedRows(
  label: string,
  amount: number | undefined,
  parts: readonly Reasoned[] = [],
  write: (amount: number) => string,
): HtmlContent {
  // Once there are parts, `amount` is not looked at: a bonus of 500 given as 300 and 200 prints
  // those two rows. The parts have to add up to the amount, or the rows won't match the totals.
  if (parts.length === 0) return amountRow(label, amount, write);
  return parts.map((part) =>
    amountRow(part.reason ? `${label} · ${part.reason}` : label, part.amount, write),
  );
}

/** Nothing for an amount of 0. */
function amountRow(
  label: string,
  amount: number | undefined,
  write: (amount: number) => string,
): HtmlContent {
  // A negative amount is still printed. The label goes through `typed` because component names and
  // reasons are free text.
  return amount ? row(typed(label), write(amount)) : null;
}

function sum(...amounts: (number | undefined)[]): number {
  // A missing amount counts as 0, as one undefined would turn the whole total into NaN.
  return amounts.reduce<number>((total, amount) => total + (amount ?? 0), 0);
}
