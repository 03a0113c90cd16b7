import { headingName, labelFinder } from '../i18n/labelFinder.ts';

/** The form's labels of each column, by which a business names it in its own language. */
export const EMPLOYEE_LABELS = {
  full_name: ['hr.field.name'],
  employee_no: ['hr.field.employee_no'],
  email: ['hr.field.work_email'],
  phone: ['hr.field.phone'],
  job_role: ['hr.field.job_role'],
  department: ['hr.field.department'],
  employment_type: ['hr.field.employment_type'],
  start_date: ['hr.field.start_date'],
  pay_model: ['hr.field.pay_model'],
  monthly_salary: ['hr.field.monthly_salary'],
  hourly_rate: ['hr.field.hourly_rate'],
  bank_name: ['hr.field.bank_name'],
  bank_account_no: ['hr.field.bank_account_no'],
  bank_account_name: ['hr.field.bank_account_name'],
  tax_id: ['hr.field.tax_id'],
  pension_pin: ['hr.field.pension_pin'],
  pension_pfa: ['hr.field.pension_pfa'],
  nhf_number: ['hr.field.nhf_number'],
  date_of_birth: ['hr.field.date_of_birth'],
  gender: ['hr.field.gender'],
  address: ['hr.field.address'],
  emergency_name: ['hr.field.emergency_name'],
  emergency_phone: ['hr.field.emergency_phone'],
  status: ['hr.field.status', 'hr.status.active'],
} as const;

export const employeeLabel = labelFinder(EMPLOYEE_LABELS);

/** Whether a line of a file names its columns. What stands above it is the title of a printed list. */
export function isEmployeeHeadings(line: readonly string[]): boolean {
  return line.some((cell) => headingName(cell) === 'full_name' || employeeLabel(cell) === 'full_name');
}
