/*
 * Declares the payroll and staff reports as plain data: what each is called, which permission and
 * module it needs, and which columns its result has. Nothing is computed here. Every entry spreads
 * one of two shared bases and then adds its own key, wording and columns. The catalogue index
 * appends the list to the other groups, and the access filters and translation helpers read the
 * fields from there. A report's key also forms its message keys, so renaming one loses its
 * translated title and description.
 */
import { COLUMNS, SUMMED } from '../columns.ts';
import type { ReportDefinition } from '../report.ts';

/**
 * The builders don't use `this`, so they work when taken out of the object. `N('people', 'People',
 * SUMMED)` gives a right-aligned number column with `summed: true`; `M` does the same for money in
 * minor units.
 */
const { M, N, T, D } = COLUMNS;

/**
 * `as const` keeps 'date' a literal, which the filter type asks for, instead of widening it to
 * string. With the module switched off these reports are offered to nobody, super admins included.
 */
const HR = { group: 'HR', permission: 'hr.view', module: 'hr_payroll', filters: ['date'] } as const;
/**
 * Overrides only the group and the permission; the module and the date filter still come from
 * `HR`. The spread has to come first, or it would put the HR values back.
 */
const PAYROLL = { ...HR, group: 'Payroll', permission: 'payroll.view' } as const;
/**
 * The three schedules that spread this list share the same two column objects, so changing one in
 * place would show in all of them.
 */
const EMPLOYEE = [T('full_name', 'Employee'), T('employee_no', 'Staff no.')];

/**
 * The order here is the order within the group in report lists. Columns without `SUMMED` stay out
 * of the totals row, as all of those in the leave balances do.
 */
export const HR_REPORTS: readonly ReportDefinition[] = [
  {
    ...PAYROLL,
    key: 'payroll_summary',
    title: 'Payroll Summary',
    description:
      'Each pay run in the period: gross, PAYE, pension, NHF, take-home and what it cost the business',
    keywords: ['salary', 'wages', 'pay run'],
    columns: [
      T('run_no', 'Run'),
      D('period_from', 'From'),
      D('period_to', 'To'),
      N('people', 'People', SUMMED),
      M('gross', 'Gross', SUMMED),
      M('tax', 'PAYE', SUMMED),
      M('pension_employee', 'Pension (employee)', SUMMED),
      M('pension_employer', 'Pension (employer)', SUMMED),
      M('housing_fund', 'NHF', SUMMED),
      M('net', 'Take-home', SUMMED),
      M('employer_cost', 'Cost to business', SUMMED),
    ],
  },
  {
    ...PAYROLL,
    key: 'paye_schedule',
    title: 'PAYE Schedule',
    description:
      'Each person’s taxable pay and PAYE in the period, with their TIN and state, ready to file with the tax office',
    keywords: ['tax', 'remittance', 'income tax', 'filing'],
    columns: [
      ...EMPLOYEE,
      T('tax_id', 'TIN'),
      T('tax_state', 'State'),
      M('gross', 'Gross pay', SUMMED),
      M('taxable_pay', 'Taxable pay', SUMMED),
      M('tax', 'PAYE', SUMMED),
    ],
  },
  {
    ...PAYROLL,
    key: 'pension_schedule',
    title: 'Pension Schedule',
    description:
      'Employee and employer pension for each person, with their RSA PIN and administrator, ready to send to each PFA',
    keywords: ['pfa', 'rsa', 'contributory pension'],
    columns: [
      ...EMPLOYEE,
      T('pension_pin', 'RSA PIN'),
      T('pension_pfa', 'PFA'),
      M('employee', 'Employee', SUMMED),
      M('voluntary', 'Voluntary', SUMMED),
      M('employer', 'Employer', SUMMED),
      M('total', 'Total', SUMMED),
    ],
  },
  {
    ...PAYROLL,
    key: 'nhf_schedule',
    title: 'NHF Schedule',
    description: 'Each person’s National Housing Fund contribution and NHF number in the period',
    keywords: ['housing fund', 'fmbn'],
    columns: [
      ...EMPLOYEE,
      T('nhf_number', 'NHF no.'),
      M('basic', 'Basic pay', SUMMED),
      M('housing_fund', 'NHF', SUMMED),
    ],
  },
  {
    ...PAYROLL,
    key: 'payroll_by_department',
    title: 'Payroll by Department',
    description: 'What each department was paid and cost in the period',
    columns: [
      T('department', 'Department'),
      N('people', 'People', SUMMED),
      M('gross', 'Gross', SUMMED),
      M('tax', 'PAYE', SUMMED),
      M('net', 'Take-home', SUMMED),
      M('cost', 'Cost to business', SUMMED),
    ],
  },
  {
    ...HR,
    key: 'headcount',
    title: 'Headcount & Turnover',
    description: 'People by department and status, with who joined and who left in the period',
    keywords: ['staff', 'employees', 'attrition'],
    columns: [
      T('department', 'Department'),
      N('headcount', 'Headcount', SUMMED),
      N('joined', 'Joined', SUMMED),
      N('left_count', 'Left', SUMMED),
      N('new_starters', 'Still settling in', SUMMED),
    ],
  },
  {
    ...HR,
    key: 'leave_balances',
    title: 'Leave Balances',
    description:
      'What each person is entitled to, has taken, is waiting on and has left, by kind of leave, as at the end of the period',
    columns: [
      T('full_name', 'Employee'),
      T('leave_type', 'Leave'),
      N('entitled', 'Entitled'),
      N('taken', 'Taken'),
      N('pending', 'Waiting'),
      N('remaining', 'Left'),
    ],
  },
  {
    ...HR,
    key: 'leave_taken',
    title: 'Leave Taken',
    description: 'Every approved leave in the period, by person and kind',
    columns: [
      T('full_name', 'Employee'),
      T('leave_type', 'Leave'),
      D('start_date', 'From'),
      D('end_date', 'To'),
      N('days', 'Days', SUMMED),
      T('paid', 'Paid?'),
    ],
  },
];
