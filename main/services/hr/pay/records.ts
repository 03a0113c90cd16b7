import type { LineMoney, OvertimeWorth, PayWorking } from '../../../../shared/hr/payroll/payLine.ts';
import type { PayslipTax } from '../../../../shared/hr/payroll/tax.ts';
import type {
  AdjustmentKind,
  ComponentCalc,
  ComponentKind,
  RemittanceKind,
} from '../../../../shared/hr/payroll/terms.ts';
import type { Tables } from '../../../db/tables.ts';
import type { SavedFileResult } from '../../../platform/records.ts';
import type { ComponentAssignment } from '../records.ts';

/** Both days included, as YYYY-MM-DD. */
export type Period = { from: string; to: string };

export type AttendanceSummary = {
  user_id: number;
  full_name: string;
  days: number;
  late_days: number;
  late_minutes: number;
  worked_minutes: number;
  overtime_minutes: number;
  overtime: OvertimeWorth;
};

export type PayrollAdjustment = Omit<Tables['payroll_adjustments'], 'kind'> & {
  /** A repayment of an advance or loan is listed on its own. */
  kind: AdjustmentKind | 'repayment';
  full_name: string;
  /** What is left to take of an advance, a loan or a deduction. */
  outstanding: number;
  /** What that comes to when it is paid back outside payroll: without the tax on pay that was too much. */
  repayable: number;
};

export type WorkerProductivity = {
  user_id: number;
  full_name: string;
  pieces: number;
  tasks: number;
  /** Null when no task had a due time. */
  on_time_percent: number | null;
  minutes_per_stage: Record<string, number>;
  rework_percent: number;
  /** Null without planned material. */
  material_variance_percent: number | null;
  wasted: number;
  /** Null where the reader may not know what the person is paid. */
  earnings: number | null;
};

/** What a stored line keeps beside its amounts. */
export type LineDetail = PayWorking & { role: string | null; pay_model: string };

export type PayLine = LineMoney & LineDetail & { user_id: number; full_name: string };

/** A run is withdrawn when another one has paid its days, on a computer that hadn't heard of it. */
export type RunStatus = 'draft' | 'posted' | 'discarded' | 'withdrawn';

export type PayrollRun = Omit<Tables['payroll_runs'], 'status'> & {
  status: RunStatus;
  prepared_by: string | null;
  approved_by_name: string | null;
};

export type RunLine = Tables['payroll_lines'] & { full_name: string; detail: Partial<LineDetail> };

export type RunDetail = { run: PayrollRun; lines: RunLine[] };

export type RunSummary = Pick<
  PayrollRun,
  | 'id'
  | 'run_no'
  | 'period_from'
  | 'period_to'
  | 'status'
  | 'total'
  | 'gross_total'
  | 'tax_total'
  | 'pension_total'
  | 'housing_fund_total'
  | 'employer_cost'
  | 'posted_at'
> & { people: number };

/** Why a run pays somebody nothing. */
export type LeftOut = 'no_sign_in' | 'no_record' | 'has_left' | 'starts_later' | 'added_since' | 'no_work';

/** Below 0, what somebody got too much. */
export type PayDifference = { full_name: string; amount: number };

/** The people, by name, whose pay for a period needs a look before it is paid. */
export type PayrollWarnings = {
  still_in: string[];
  /** Whose presses on the time clock don't fit together, or are further apart than a shift lasts. */
  doubtful_hours: { full_name: string; day: string }[];
  /** Who may have forgotten a whole day. */
  short_weeks: (Period & { full_name: string })[];
  /** Working days of paid leave of people whose pay doesn't include them, since they have neither a salary nor hours. */
  paid_leave: { full_name: string; days: number }[];
  /** Who gets more hours for a week of paid leave than they usually work. */
  long_leave: string[];
  /** Whose paid leave is in a draft as hours, beside a bonus that somebody may have recorded for it. */
  leave_and_bonus: string[];
  /** Whom a new draft would pay differently. */
  changed: string[];
  /** Those of them from whose drafted pay it would take other taxes or contributions. */
  other_taxes: string[];
  /**
   * Whom the runs of the last two months would pay differently today, or left out, with the user id of these. No later run
   * makes up for it.
   */
  changed_since_paid: { run_no: string; people: (PayDifference & { left_out?: number })[] }[];
  /** The numbers of paid runs that share days: two computers paid before they heard of each other. */
  paid_twice: string[];
  /** Between the last paid run and this period, and somebody earned something. No later run pays them. */
  skipped_days: Period | null;
  /** With their start date. */
  left_out: { full_name: string; reason: LeftOut; day: string }[];
  /** Who leaves, and what they still owe after this pay, of which it could cover more or not. */
  leavers_owe: (PayDifference & { covers_more: boolean })[];
  /** The one-off deductions among pay components that somebody's last pay doesn't cover, or only in part. */
  leavers_deductions: { full_name: string; name: string }[];
  /** Whose advances, deductions or bonuses were recorded after the period and wait for the next run. */
  recorded_later: string[];
  /** What a draft lacks of its period's advances, deductions and bonuses, since it was prepared before them. */
  recorded_since: { full_name: string; kind: AdjustmentKind }[];
  /** The allowances and other pay components that were given, changed or removed after a draft was prepared. */
  given_since: { full_name: string; name: string }[];
  /** Paid by the piece, for work that is ready but whose tasks are still open. Only finished ones are paid. */
  open_tasks: string[];
  /** Whom a draft pays for the whole period what they have earned only since some day of it, or since then. */
  new_pay: { user_id: number; full_name: string }[];
  /** The day that was said for it, as long as it can still be corrected. */
  new_pay_from: { user_id: number; full_name: string; day: string }[];
  /** Whose salary a draft pays only from their start date on. It may be just the day on which their record was made. */
  started_within: { full_name: string; day: string }[];
};

export type PayComponent = Pick<
  Tables['pay_components'],
  | 'id'
  | 'code'
  | 'name'
  | 'default_value'
  | 'taxable'
  | 'pensionable'
  | 'regular'
  | 'is_active'
  | 'sort_order'
> & { kind: ComponentKind; calc: ComponentCalc; people: number };

/** `pension` is the person's own contribution. */
export type YearToDateTotals = Record<'gross' | 'tax' | 'pension' | 'housing_fund' | 'net', number>;

type OfRun = { run_id: number } & Pick<PayrollRun, 'run_no' | 'period_from' | 'period_to'>;

export type PayslipSummary = OfRun &
  Pick<PayrollRun, 'posted_at'> &
  Pick<LineMoney, 'gross' | 'tax' | 'pension_employee' | 'housing_fund' | 'net'>;

export type RemittanceDue = OfRun & { kind: RemittanceKind; owed: number; paid: number; outstanding: number };

export type PayrollRemittance = Omit<Tables['payroll_remittances'], 'kind'> & {
  kind: RemittanceKind;
  run_no: string | null;
};

type Saved = { id: number };

export type PayrollAnswers = {
  'workforce.attendance': AttendanceSummary[];
  'workforce.adjustments': PayrollAdjustment[];
  'workforce.addAdjustment': Saved;
  'workforce.recordDifferences': { ok: true };
  'workforce.removeAdjustment': { ok: true };
  'workforce.recordRepayment': Saved;
  'workforce.setInstallment': { ok: true };
  'workforce.productivity': WorkerProductivity[];
  'payroll.preview': PayLine[];
  'payroll.runs': RunSummary[];
  'payroll.run': RunDetail;
  'payroll.create': RunDetail;
  'payroll.warnings': PayrollWarnings;
  'payroll.post': RunDetail;
  'payroll.discard': { ok: true };
  'payroll.setNewPayStart': { ok: true };
  'payroll.payslip': { html: string };
  'payroll.components': PayComponent[];
  'payroll.saveComponent': Saved;
  'payroll.employeeComponents': ComponentAssignment[];
  'payroll.setEmployeeComponent': Saved;
  'payroll.remittancesDue': RemittanceDue[];
  'payroll.remittances': PayrollRemittance[];
  'payroll.deductionsHeld': { account: string; amount: number };
  'payroll.removeRemittance': { ok: true };
  'payroll.remit': Saved;
  'payroll.mySlips': PayslipSummary[];
  'payroll.slip': { html: string };
  'payroll.slipPdf': SavedFileResult;
  'payroll.emailSlips': { queued: number; missing: string[] };
  'payroll.rulesPreview': PayslipTax;
};
