/*
 * Tells which employee field a column heading stands for. EMPLOYEE_LABELS ties each field to the
 * catalogue keys of its form labels, and employeeLabel is built from it. FALLBACKS turns a table
 * of other common names around, so that a name leads to its field. isEmployeeHeadings asks the two
 * in that order to spot the line of headings. The keys of EMPLOYEE_LABELS are the field names for
 * both, and `satisfies` rejects a fallback for any other.
 */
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

/**
 * Built once, when the module loads, and shared by all callers.
 */
export const employeeLabel = labelFinder(EMPLOYEE_LABELS);

/** What other programs call a column, where a list has no better heading for it. */
const FALLBACKS = new Map(
  Object.entries({
    full_name: [
      ...['employee', 'employee_name', 'staff_name', 'name_of_employee', 'employee_full_name', 'nom_complet'],
      ...['nom_et_prenom', 'nom_et_prenoms', 'nombre_completo', 'nombre_y_apellidos', 'nombre_y_apellido'],
      ...[
        'nome_completo',
        'nome_do_funcionario',
        'jina_kamili',
        'cikakken_suna',
        'الاسم_الكامل',
        'اسم_الموظف',
      ],
      ...['员工姓名', 'पूरा_नाम', 'कर्मचारी_का_नाम'],
    ],
    employee_no: [
      'staff_id',
      'staff_no',
      'staff_number',
      'employee_id',
      'emp_id',
      'emp_no',
      'payroll_no',
      '工号',
    ],
    email: ['email_address', 'e_mail', 'e_mail_address'],
    phone: ['phone_number', 'phone_no', 'mobile', 'mobile_no', 'mobile_number', 'telephone'],
    job_role: ['job', 'position', 'designation', 'role', 'poste', 'puesto', 'cargo', '职位'],
    start_date: [
      ...[
        'started',
        'joined',
        'date_joined',
        'joining_date',
        'date_of_joining',
        'hire_date',
        'date_hired',
        'employment_date',
      ],
      ...['date_d_embauche', 'fecha_de_ingreso', 'data_de_admissao', '入职日期'],
    ],
    // "Salary" alone may be that of a year.
    monthly_salary: [
      ...['monthly_pay', 'monthly_wage', 'monthly_basic', 'monthly_basic_salary', 'basic_monthly_salary'],
      ...['gross_monthly_salary', 'monthly_gross_salary', 'salary_per_month', 'pay_per_month'],
      ...[
        'salaire_mensuel',
        'salaire_mensuel_brut',
        'salaire_brut_mensuel',
        'salario_mensual',
        'sueldo_mensual',
      ],
    ],
    hourly_rate: ['hourly_pay', 'hourly_wage', 'rate_per_hour', 'pay_per_hour'],
    date_of_birth: ['dob', 'birth_date', 'birthday'],
    bank_account_no: ['bank_account', 'account_no', 'bank_account_number', 'iban', 'iban_no', 'iban_number'],
  } satisfies Partial<Record<keyof typeof EMPLOYEE_LABELS, readonly string[]>>).flatMap(([column, names]) =>
    names.map((name) => [name, column as keyof typeof EMPLOYEE_LABELS]),
  ),
);

/**
 * The heading goes through headingName because the table is keyed by plain names such as 'dob',
 * which gives date_of_birth. A name that is not in the table gives undefined. If a name were
 * listed under two fields, the later one would win, as a Map keeps the last value of a key.
 */
export const employeeFallback = (heading: string) => FALLBACKS.get(headingName(heading));

/** Whether a line of a file names its columns. What stands above it is the title of a printed list. */
export function isEmployeeHeadings(line: readonly string[]): boolean {
  // One cell that stands for the full name is enough; no other column is asked for. The field's
  // own name is tested apart, because the fallbacks do not list it. A cell that a form label gives
  // to another field does not count, even if the fallbacks have it under full_name. An empty line
  // gives false.
  return line.some(
    (cell) =>
      headingName(cell) === 'full_name' || (employeeLabel(cell) ?? employeeFallback(cell)) === 'full_name',
  );
}
