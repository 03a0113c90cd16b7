/** The fixed choices of an employee's record, in the order of their menus. */

export const EMPLOYEE_STATUSES = [
  'onboarding',
  'probation',
  'active',
  'on_leave',
  'suspended',
  'leaving',
  'left',
] as const;
export type EmployeeStatus = (typeof EMPLOYEE_STATUSES)[number];

export const EMPLOYMENT_TYPES = ['full_time', 'part_time', 'contract', 'intern', 'casual'] as const;
export type EmploymentType = (typeof EMPLOYMENT_TYPES)[number];

export const PAY_MODELS = ['salary', 'hourly', 'commission', 'piece_rate', 'mixed'] as const;
export type PayModel = (typeof PAY_MODELS)[number];

export const EXIT_REASONS = [
  'resigned',
  'terminated',
  'retired',
  'contract_ended',
  'redundancy',
  'deceased',
  'other',
] as const;
export type ExitReason = (typeof EXIT_REASONS)[number];

/** The history events that are entered by hand. The services write the others. */
export const EVENT_KINDS = [
  'commendation',
  'warning',
  'suspension',
  'promoted',
  'confirmed',
  'note',
] as const;

export const CHECKLIST_PHASES = ['onboarding', 'offboarding'] as const;
export type ChecklistPhase = (typeof CHECKLIST_PHASES)[number];

export const DOCUMENT_KINDS = [
  'contract',
  'offer_letter',
  'id',
  'passport_photo',
  'certificate',
  'cv',
  'reference',
  'tax',
  'pension',
  'medical',
  'disciplinary',
  'appraisal',
  'policy',
  'other',
] as const;
export type DocumentKind = (typeof DOCUMENT_KINDS)[number];

export const MAX_DOCUMENT_BYTES = 10 * 1024 * 1024;

/** Personal, identity and bank details. Like pay, they are shown only to the person and to holders of "hr.sensitive". */
export const PERSONAL_TEXTS = [
  'gender',
  'address',
  'personal_email',
  'emergency_name',
  'emergency_phone',
  'emergency_relation',
  'national_id',
  'tax_id',
  'tax_state',
  'pension_pin',
  'pension_pfa',
  'nhf_number',
  'bank_name',
  'bank_account_no',
  'bank_account_name',
] as const;
export const RELIEFS = ['annual_rent', 'other_reliefs', 'voluntary_pension'] as const;
export const EXEMPTIONS = ['pension_exempt', 'nhf_exempt', 'health_exempt', 'tax_exempt'] as const;

export function isOneOf<Value extends string>(values: readonly Value[], text: unknown): text is Value {
  return values.some((value) => value === text);
}
