/*
 * Widens the worker and payroll tables, creates the HR and payroll tables, fills in starting leave
 * types and pay components, and grants the new permissions. The steps in up depend on their order:
 * the schema indexes a column added just before it, and the seeds write to tables the schema
 * creates. Permissions come from the shared catalog, and who receives them depends on whether a
 * role is built in. Every new table takes the shared SYNC columns.
 */
import { PERMISSIONS } from '../../../shared/permissions/catalog.ts';
import { BUILT_IN_ROLES } from '../../../shared/permissions/roles.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';
import { now } from '../time.ts';
import { addPermissions, grantToRole } from './permissions.ts';
import { addMissingColumns, SYNC } from './syncColumns.ts';

/** Worker profiles and payroll runs grow into HR and payroll. */
export const hrPayroll: Migration = {
  id: 66,
  name: 'hr_payroll',
  up(db) {
    // This has to come before the schema, whose first statement builds an index on
    // worker_profiles.employee_no. The new department_id refers to departments before that table
    // exists, which SQLite allows, since it looks up the parent table only when rows are changed.
    for (const [table, columns] of Object.entries(WIDENED)) addMissingColumns(db, table, columns);
    db.exec(SCHEMA);
    // Both seeds use plain inserts, so they need the tables just created and would fail on the
    // unique code index if the same codes were already there.
    seedLeaveTypes(db);
    seedPayComponents(db);
    grantPermissions(db);
  },
};

/**
 * The default is what lets SQLite add a NOT NULL column to a table that already has rows; those
 * rows then read 0.
 */
const MONEY = 'INTEGER NOT NULL DEFAULT 0';

/**
 * Maps each existing table to its new columns, as column name to SQL definition. A column added
 * here must either allow NULL or carry a default, as rows already exist. The text columns are left
 * without one, so older profiles read NULL, and code that reads status or pay_frequency has to
 * handle the empty case.
 */
const WIDENED = {
  worker_profiles: {
    employee_no: 'TEXT',
    department_id: 'INTEGER REFERENCES departments(id)',
    employment_type: 'TEXT', // full_time, part_time, contract, intern, casual
    status: 'TEXT', // onboarding, probation, active, on_leave, suspended, leaving, left; empty counts as active
    probation_end: 'TEXT',
    notice_days: 'INTEGER',
    pay_frequency: 'TEXT', // monthly, fortnightly, weekly; empty counts as monthly
    hourly_rate: MONEY,
    end_date: 'TEXT',
    exit_reason: 'TEXT', // resigned, terminated, retired, contract_ended, redundancy, deceased, other
    exit_notes: 'TEXT',
    date_of_birth: 'TEXT',
    gender: 'TEXT',
    address: 'TEXT',
    personal_email: 'TEXT',
    emergency_name: 'TEXT',
    emergency_phone: 'TEXT',
    emergency_relation: 'TEXT',
    national_id: 'TEXT',
    tax_id: 'TEXT',
    tax_state: 'TEXT',
    pension_pin: 'TEXT',
    pension_pfa: 'TEXT',
    nhf_number: 'TEXT',
    bank_name: 'TEXT',
    bank_account_no: 'TEXT',
    bank_account_name: 'TEXT',
    annual_rent: MONEY,
    other_reliefs: MONEY,
    voluntary_pension: MONEY,
    pension_exempt: 'INTEGER NOT NULL DEFAULT 0',
    nhf_exempt: 'INTEGER NOT NULL DEFAULT 0',
    health_exempt: 'INTEGER NOT NULL DEFAULT 0',
    tax_exempt: 'INTEGER NOT NULL DEFAULT 0',
  },
  payroll_lines: {
    allowances: MONEY,
    unpaid_leave: MONEY,
    gross: MONEY,
    taxable_pay: MONEY,
    tax: MONEY,
    pension_employee: MONEY,
    pension_employer: MONEY,
    housing_fund: MONEY,
    health_employee: MONEY,
    health_employer: MONEY,
    voluntary_pension: MONEY,
    other_deductions: MONEY,
    employer_benefits: MONEY,
  },
  payroll_runs: {
    gross_total: MONEY,
    tax_total: MONEY,
    pension_total: MONEY,
    housing_fund_total: MONEY,
    health_total: MONEY,
    employer_cost: MONEY,
    rules_label: 'TEXT', // the payroll rules that the run was computed under
    paid_from: 'TEXT', // the account that the net pay left from
    approved_by: 'INTEGER',
    approved_at: 'TEXT',
  },
};

/**
 * Inserts the starting leave types with a single timestamp, so created_at and updated_at are equal
 * on all of them. Columns left out of the insert take their defaults, which makes each type active
 * and in need of approval.
 */
function seedLeaveTypes(db: NodeSqliteDriver): void {
  const moment = now();
  const add = db.prepare(`
    INSERT INTO leave_types
      (code, name, days_per_year, paid, carry_over_cap, allow_negative, colour, uuid, created_at, updated_at)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)
  `);
  // The numbers are days per year, paid, carry-over cap and whether the balance may go negative.
  // Annual leave reads as 20 days, paid, at most 5 carried over, never below zero. Unpaid leave
  // has 0 days, so it must be allowed to go negative or nobody could take any.
  for (const [code, name, days, paid, carried, overdrawn, colour] of [
    ['annual', 'Annual leave', 20, 1, 5, 0, '#2f9e6b'],
    ['sick', 'Sick leave', 12, 1, 0, 0, '#d9822b'],
    ['maternity', 'Maternity leave', 84, 1, 0, 0, '#c2417a'],
    ['paternity', 'Paternity leave', 14, 1, 0, 0, '#3b6fd6'],
    ['compassionate', 'Compassionate leave', 5, 1, 0, 0, '#7a5bc4'],
    ['unpaid', 'Unpaid leave', 0, 0, 0, 1, '#7b8794'],
  ] as const) {
    // The uuid is built from the code, for example leave-annual, so separate databases seed the
    // same type under the same uuid. Changing a code here would break that match with databases
    // already seeded.
    add.run(code, name, days, paid, carried, overdrawn, colour, `leave-${code}`, moment, moment);
  }
}

/**
 * Inserts the starting pay components. Their calc, default_value and is_active are not given, so
 * each starts as an active, fixed component with a value of 0.
 */
function seedPayComponents(db: NodeSqliteDriver): void {
  const moment = now();
  const add = db.prepare(`
    INSERT INTO pay_components
      (sort_order, code, name, kind, taxable, pensionable, regular, uuid, created_at, updated_at)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)
  `);
  // The three flags are taxable, pensionable and regular, in the order of the insert's columns.
  // Housing and transport are the only pensionable ones. Leave allowance, 13th month and
  // reimbursement are not regular, so they are not treated as paid every period.
  const components = [
    ['housing', 'Housing allowance', 'earning', 1, 1, 1],
    ['transport', 'Transport allowance', 'earning', 1, 1, 1],
    ['meal', 'Meal allowance', 'earning', 1, 0, 1],
    ['utility', 'Utility allowance', 'earning', 1, 0, 1],
    ['leave_allowance', 'Leave allowance', 'earning', 1, 0, 0],
    ['thirteenth', '13th month', 'earning', 1, 0, 0],
    ['reimbursement', 'Reimbursement', 'earning', 0, 0, 0],
    ['health_insurance', 'Health insurance (HMO)', 'benefit', 0, 0, 1],
    ['life_assurance', 'Group life assurance', 'benefit', 0, 0, 1],
    ['union_dues', 'Union dues', 'deduction', 0, 0, 1],
    ['cooperative', 'Cooperative savings', 'deduction', 0, 0, 1],
  ] as const;
  components.forEach((component, place) => {
    // The position in the list becomes sort_order, which is why that column comes first in the
    // insert. Meal allowance is at index 2, so it is stored with sort_order 2, its six listed
    // values, the uuid pay-component-meal and the same moment twice. That makes ten values for ten
    // placeholders, so a field added to the tuples needs a column and a placeholder too.
    add.run(place, ...component, `pay-component-${component[0]}`, moment, moment);
  });
}

/**
 * Adds the HR and Payroll permissions, then grants them role by role. Built-in roles receive what
 * the shared role definitions list, while a shop's own roles are judged by whether they hold
 * workforce.manage.
 */
function grantPermissions(db: NodeSqliteDriver): void {
  const added = PERMISSIONS.filter(({ group }) => group === 'HR' || group === 'Payroll');
  // Each permission is added in its own call because the group is passed along with it and differs
  // between the two sets.
  for (const { code, group, description } of added) addPermissions(db, group, { [code]: description });

  // Roles holding the wildcard permission are left out, as they need no separate grants. EXISTS
  // gives 1 or 0, so leads works directly as a condition below.
  const roles = db.prepare<{ code: string; leads: number }>(`
    SELECT code, EXISTS (
      SELECT 1 FROM role_permissions WHERE role_id = id AND permission_code = 'workforce.manage'
    ) AS leads
    FROM roles WHERE NOT EXISTS (SELECT 1 FROM role_permissions WHERE role_id = id AND permission_code = '*')
  `);
  for (const { code, leads } of roles.all()) {
    const builtIn = BUILT_IN_ROLES.get(code);
    if (builtIn) {
      // Only codes from the two new groups are considered, so a built-in role's other permissions
      // are not touched here.
      const earned = added.filter((permission) => builtIn.permissions.includes(permission.code));
      grantToRole(db, code, ...earned.map((permission) => permission.code));
    } else if (leads) {
      // A shop's own role that already manages the workforce gets these four permissions; one
      // without workforce.manage gets nothing and has to be given them by hand.
      grantToRole(db, code, 'hr.view', 'payroll.view', 'payroll.run', 'payroll.approve');
    }
  }
}

/**
 * SYNC supplies uuid, created_at, updated_at and deleted_at, which the seeds fill and the partial
 * indexes rely on. Those unique indexes cover only rows that are not deleted: two live leave types
 * cannot share a code, but once one has deleted_at set, its code can be used again. The employee
 * number index also skips NULL and blank, so many workers can go without a number. Leave days are
 * REAL so that half days such as 0.5 fit.
 */
const SCHEMA = `
CREATE UNIQUE INDEX IF NOT EXISTS idx_worker_profiles_no ON worker_profiles (employee_no)
  WHERE employee_no IS NOT NULL AND employee_no <> '' AND deleted_at IS NULL;

CREATE TABLE departments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  code TEXT,
  head_user_id INTEGER,
  parent_id INTEGER REFERENCES departments(id),
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

CREATE TABLE pay_components (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  kind TEXT NOT NULL DEFAULT 'earning', -- earning, benefit or deduction
  calc TEXT NOT NULL DEFAULT 'fixed', -- fixed or percent_of_basic
  default_value INTEGER NOT NULL DEFAULT 0,
  taxable INTEGER NOT NULL DEFAULT 1,
  pensionable INTEGER NOT NULL DEFAULT 0,
  regular INTEGER NOT NULL DEFAULT 1, -- paid every period, so pro-rated
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_pay_components_code ON pay_components (code) WHERE deleted_at IS NULL;

CREATE TABLE employee_components (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  component_id INTEGER NOT NULL REFERENCES pay_components(id),
  value INTEGER NOT NULL DEFAULT 0,
  starts_on TEXT,
  ends_on TEXT,
  note TEXT,
  payroll_run_id INTEGER, -- The run that has paid a one-off component
  details_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_employee_components_user ON employee_components (user_id);

CREATE TABLE payroll_remittances (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  run_id INTEGER REFERENCES payroll_runs(id),
  kind TEXT NOT NULL,
  period_from TEXT NOT NULL,
  period_to TEXT NOT NULL,
  amount INTEGER NOT NULL,
  paid_on TEXT NOT NULL,
  paid_from TEXT NOT NULL DEFAULT 'bank',
  reference TEXT,
  user_id INTEGER,
  ${SYNC}
);

CREATE TABLE payroll_openings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  tax_year INTEGER NOT NULL,
  gross INTEGER NOT NULL DEFAULT 0,
  tax INTEGER NOT NULL DEFAULT 0,
  pension_employee INTEGER NOT NULL DEFAULT 0,
  pension_employer INTEGER NOT NULL DEFAULT 0,
  housing_fund INTEGER NOT NULL DEFAULT 0,
  net INTEGER NOT NULL DEFAULT 0,
  source TEXT,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_payroll_openings_year ON payroll_openings (user_id, tax_year) WHERE deleted_at IS NULL;

CREATE TABLE leave_types (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code TEXT NOT NULL,
  name TEXT NOT NULL,
  days_per_year REAL NOT NULL DEFAULT 0,
  paid INTEGER NOT NULL DEFAULT 1,
  carry_over_cap REAL,
  requires_approval INTEGER NOT NULL DEFAULT 1,
  allow_negative INTEGER NOT NULL DEFAULT 0,
  colour TEXT,
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_leave_types_code ON leave_types (code) WHERE deleted_at IS NULL;

CREATE TABLE leave_requests (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  leave_type_id INTEGER NOT NULL REFERENCES leave_types(id),
  start_date TEXT NOT NULL,
  end_date TEXT NOT NULL,
  half_day INTEGER NOT NULL DEFAULT 0,
  days REAL NOT NULL,
  reason TEXT,
  status TEXT NOT NULL DEFAULT 'pending',
  requested_by INTEGER,
  decided_by INTEGER,
  decided_at TEXT,
  decision_note TEXT,
  ${SYNC}
);
CREATE INDEX idx_leave_requests_user ON leave_requests (user_id, start_date);
CREATE INDEX idx_leave_requests_dates ON leave_requests (start_date, end_date);

CREATE TABLE leave_adjustments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  leave_type_id INTEGER NOT NULL REFERENCES leave_types(id),
  leave_year INTEGER NOT NULL,
  days REAL NOT NULL,
  reason TEXT,
  created_by INTEGER,
  ${SYNC}
);

CREATE TABLE public_holidays (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  holiday_date TEXT NOT NULL,
  name TEXT NOT NULL,
  ${SYNC}
);
CREATE UNIQUE INDEX idx_public_holidays_date ON public_holidays (holiday_date) WHERE deleted_at IS NULL;

CREATE TABLE hr_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  kind TEXT NOT NULL,
  event_date TEXT NOT NULL,
  summary TEXT,
  details_json TEXT,
  recorded_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_hr_events_user ON hr_events (user_id, event_date);

CREATE TABLE hr_checklist_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  phase TEXT NOT NULL, -- onboarding or offboarding
  task TEXT NOT NULL,
  due_date TEXT,
  done_at TEXT,
  done_by INTEGER,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);
CREATE INDEX idx_hr_checklist_user ON hr_checklist_items (user_id, phase);

CREATE TABLE hr_documents (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER, -- empty: a document of the business, not of one person
  kind TEXT NOT NULL,
  title TEXT NOT NULL,
  file_path TEXT NOT NULL,
  file_name TEXT,
  mime TEXT,
  size INTEGER NOT NULL DEFAULT 0,
  expires_on TEXT,
  confidential INTEGER NOT NULL DEFAULT 0,
  uploaded_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_hr_documents_user ON hr_documents (user_id);

CREATE TABLE performance_goals (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  title TEXT NOT NULL,
  description TEXT,
  target REAL,
  progress REAL NOT NULL DEFAULT 0,
  unit TEXT,
  weight INTEGER NOT NULL DEFAULT 1,
  due_date TEXT,
  status TEXT NOT NULL DEFAULT 'open',
  set_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_performance_goals_user ON performance_goals (user_id);

CREATE TABLE performance_reviews (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  reviewer_id INTEGER,
  period_from TEXT NOT NULL,
  period_to TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'self_review',
  self_rating INTEGER,
  self_comments TEXT,
  manager_rating INTEGER,
  strengths TEXT,
  improvements TEXT,
  manager_comments TEXT,
  completed_at TEXT,
  acknowledged_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_performance_reviews_user ON performance_reviews (user_id);

CREATE TABLE feedback_notes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  author_id INTEGER,
  kind TEXT NOT NULL DEFAULT 'note',
  body TEXT NOT NULL,
  shared INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

CREATE TABLE job_openings (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  title TEXT NOT NULL,
  department_id INTEGER REFERENCES departments(id),
  employment_type TEXT NOT NULL DEFAULT 'full_time',
  positions INTEGER NOT NULL DEFAULT 1,
  description TEXT,
  requirements TEXT,
  salary_from INTEGER,
  salary_to INTEGER,
  status TEXT NOT NULL DEFAULT 'open',
  opened_on TEXT,
  closes_on TEXT,
  hiring_manager_id INTEGER,
  ${SYNC}
);

CREATE TABLE applicants (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  opening_id INTEGER NOT NULL REFERENCES job_openings(id),
  full_name TEXT NOT NULL,
  email TEXT,
  phone TEXT,
  source TEXT,
  stage TEXT NOT NULL DEFAULT 'applied', -- applied, screening, interview, offer, hired, rejected, withdrawn
  rating INTEGER,
  cv_path TEXT,
  notes TEXT,
  interview_at TEXT,
  offer_amount INTEGER,
  hired_user_id INTEGER,
  ${SYNC}
);
CREATE INDEX idx_applicants_opening ON applicants (opening_id, stage);
`;
