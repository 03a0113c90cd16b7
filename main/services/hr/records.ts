import type { HeldBefore } from '../../../shared/hr/heldBefore.ts';
import type { PayFrequency, PayrollRules } from '../../../shared/hr/payroll/rules.ts';
import type {
  ChecklistPhase,
  DocumentKind,
  EmployeeStatus,
  EmploymentType,
  EXEMPTIONS,
  ExitReason,
  PayModel,
  PERSONAL_TEXTS,
  RELIEFS,
} from '../../../shared/hr/people.ts';
import type { HoursByDay } from '../../../shared/hr/workingHours.ts';
import type { SavedFileResult } from '../../platform/records.ts';
import type { Holiday, LeaveAhead, LeaveBalance, LeaveRequest, LeaveType } from './leave/records.ts';
import type { PayslipSummary } from './pay/records.ts';
import type { FeedbackNote, Goal, Review } from './performance/records.ts';

/** A country's tax rules, and the business's changes to them. */
export type TaxRules = { country: string; rules: Partial<PayrollRules> | null };

/** The first day on which new rules may begin, and what to suggest. */
export type NewRules = { earliest: string; usual: string };

export type HrSettings = HoursByDay &
  TaxRules & {
    earlier_rules: HeldBefore<TaxRules>;
    leave_year_start_month: number;
    employee_no_prefix: string;
    onboarding_tasks: string[];
    offboarding_tasks: string[];
    /** How far ahead expiring documents and probation ends are announced. */
    warn_days: number;
    email_payslips: boolean;
    payslip_note: string;
  };

export type HrSettingsWithRules = {
  settings: HrSettings;
  rules: PayrollRules;
  preset: PayrollRules;
  /** For working hours. Null when no day before today waits to be paid. */
  new_hours: NewRules | null;
  /** For tax rules, with the first day that isn't paid. Null before the first payroll until some are entered. */
  new_rules: (NewRules & { unpaid: string }) | null;
};

export type Department = {
  id: number;
  name: string;
  code: string | null;
  head_user_id: number | null;
  head_name: string | null;
  parent_id: number | null;
  is_active: number;
  /** Those who have not left. */
  people: number;
};

/** All null for a viewer who may not see them. */
export type SensitiveFields = Record<
  (typeof PERSONAL_TEXTS)[number] | 'date_of_birth' | 'exit_notes',
  string | null
> &
  Record<
    | (typeof RELIEFS)[number]
    | (typeof EXEMPTIONS)[number]
    | 'monthly_salary'
    | 'hourly_rate'
    | 'stipend'
    | 'commission_rate',
    number | null
  >;

/** A user with their worker profile. The profile's fields are null while they have none. */
export type Employee = SensitiveFields & {
  user_id: number;
  full_name: string;
  email: string | null;
  phone: string | null;
  role_name: string | null;
  has_profile: number;
  employee_no: string | null;
  job_role: string | null;
  department_id: number | null;
  department_name: string | null;
  supervisor_id: number | null;
  employment_type: EmploymentType | null;
  status: EmployeeStatus;
  start_date: string | null;
  probation_end: string | null;
  end_date: string | null;
  exit_reason: ExitReason | null;
  notice_days: number | null;
  pay_model: PayModel | null;
  pay_frequency: PayFrequency | null;
  /** What a day of paid leave is worth to somebody paid by the hour, unless it is the business's working day. */
  day_hours: number | null;
  is_apprentice: number | null;
  skills: string | null;
  max_open_tasks: number | null;
  on_leave_today: number;
  /** Since when, while they are on the clock. */
  clocked_in: string | null;
  sensitive_hidden: boolean;
};

/** A pay component that one person has been given. */
export type ComponentAssignment = {
  id: number;
  component_id: number;
  name: string;
  kind: 'earning' | 'benefit' | 'deduction';
  calc: 'fixed' | 'percent_of_basic';
  /** Minor units, or hundredths of a percent. */
  value: number;
  starts_on: string | null;
  ends_on: string | null;
  note: string | null;
};

export type HrEvent = {
  id: number;
  kind: string;
  event_date: string;
  summary: string | null;
  details_json: string | null;
  /** Null for a pay change that the viewer may not see. */
  details: Record<string, unknown> | null;
  created_at: string;
  recorded_by_name: string | null;
};

export type HrChecklistItem = {
  id: number;
  phase: ChecklistPhase;
  task: string;
  due_date: string | null;
  done_at: string | null;
  done_by_name: string | null;
};

export type HrDocument = {
  id: number;
  /** Null for a document of the whole business. */
  user_id: number | null;
  full_name: string | null;
  kind: DocumentKind;
  title: string;
  file_path: string;
  file_name: string | null;
  mime: string | null;
  size: number;
  expires_on: string | null;
  confidential: number;
  uploaded_by_name: string | null;
  created_at: string;
};

export type DocumentContents = { name: string; mime: string; base64: string };

type Named = { user_id: number; full_name: string };

export type UpcomingDates = {
  documents: { id: number; title: string; expires_on: string; full_name: string | null }[];
  probation: (Named & { probation_end: string })[];
  birthdays: (Named & { on: string })[];
  anniversaries: (Named & { on: string; years: number })[];
};

export type ImportedPay = { monthly_salary?: number; hourly_rate?: number; bank_account_no?: string | null };

export type EmployeeImportResult = {
  applied: boolean;
  added: number;
  updated: number;
  /** `row` is the line of the sheet, whose first line holds the headings. */
  problems: { row: number; message: string }[];
  /** Headings of columns that the import doesn't know, such as "Salary", which may be for a month or a year. */
  ignored_columns?: string[];
  /** The first pay in another currency. */
  other_currency?: string;
  /** Those who have left according to the sheet. They are left out. */
  left?: string[];
  /** What rows are called that hold the total of those above. They are left out. */
  totals?: string[];
  /** Those whom the sheet knows by their number or e-mail, with another name. */
  renamed?: { row: number; from: string; name: string }[];
  /** In a preview, what the sheet changes in anybody's pay, which may be a thousand times too much, and in the account for it. */
  pay?: { row: number; name: string; before: ImportedPay; after: ImportedPay }[];
  /** A date that may be of two months, where no other date of the file tells its form, and the days it may be. */
  unclear_date?: { text: string; day_first: string; month_first: string };
};

/** Everything on the signed-in person's own page. */
export type MyHr = {
  employee: Employee | null;
  balances: LeaveBalance[];
  booked_ahead: LeaveAhead | null;
  requests: LeaveRequest[];
  leave_types: LeaveType[];
  holidays: Holiday[];
  goals: Goal[];
  reviews: Review[];
  feedback: FeedbackNote[];
  documents: HrDocument[];
  checklist: HrChecklistItem[];
  payslips: PayslipSummary[];
};

type Saved = { id: number };
type Done = { ok: true };

export type HrAnswers = {
  'hr.settings': HrSettingsWithRules;
  'hr.saveSettings': HrSettings;
  'hr.departments': Department[];
  'hr.saveDepartment': Saved;
  'hr.employees': Employee[];
  'hr.employee': { employee: Employee; components: ComponentAssignment[] };
  /** `pin_taken`: somebody else has the new PIN too. */
  'hr.saveEmployee': Employee & { pin_taken: boolean };
  'hr.history': HrEvent[];
  'hr.addEvent': Saved;
  'hr.checklist': HrChecklistItem[];
  'hr.tickChecklist': Done;
  'hr.addChecklistItem': Saved;
  'hr.offboard': Employee;
  'hr.rehire': Employee;
  'hr.upcoming': UpcomingDates;
  'hr.documents': HrDocument[];
  'hr.addDocument': Saved;
  'hr.openDocument': DocumentContents | SavedFileResult;
  'hr.removeDocument': Done;
  'hr.importPreview': EmployeeImportResult;
  'hr.import': EmployeeImportResult;
  'hr.importTemplate': SavedFileResult;
  'hr.saveOpening': Saved;
  'hr.exportData': SavedFileResult;
  'hr.forget': { user_id: number; name: string };
  'hr.me': MyHr;
};
