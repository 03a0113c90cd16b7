/*
 * Checks what is sent to the staff channels: settings, departments, employee records, checklists,
 * leaving and rehiring, documents, imports and opening pay figures. The short pieces at the top
 * are exported for reuse, so changing a limit there can affect more than the table below. Some are
 * finished schemas and others are functions that take a length or return fields to spread. Most
 * fields of an employee may be missing, which lets one channel serve both a new record and a
 * change to a few fields.
 */
import { z } from 'zod';

import {
  CHECKLIST_PHASES,
  EMPLOYEE_STATUSES,
  EMPLOYMENT_TYPES,
  EXIT_REASONS,
  PAY_MODELS,
} from '../../../shared/hr/people.ts';
import { calendarDay, empty, hhmm, id, isoDate, money, name, optDate, optionalId, rate } from './parts.ts';

/**
 * Trims first and measures afterwards, so text consisting only of spaces arrives as an empty
 * string and passes. A channel that needs content has to add min(), as the country in
 * hr.saveSettings does: " N " is one character after trimming and fails min(2).
 */
export const text = (longest: number) => z.string().trim().max(longest);
/**
 * A handler can receive null, undefined or an empty string here, and blank input is not turned
 * into null.
 */
export const optionalText = (longest: number) => text(longest).nullish();
/**
 * One shared schema, not a builder. That works because zod's methods return a new schema:
 * amount.nullable() for the top of a tax band leaves this one as it is.
 */
export const amount = money.min(0);
/**
 * True, false or missing. Null is refused, unlike by the flag in inventory.ts.
 */
export const flag = z.boolean().optional();
/**
 * Both ends are included, so 2000 and 2100 pass and 1999 fails.
 */
export const year = z.int().min(2000).max(2100);
/**
 * Serves as the whole table entry of channels that need only an employee, such as hr.history and
 * hr.exportData.
 */
export const person = () => z.object({ user_id: id });

/** Empty is allowed. */
export const emailAddress = () =>
  text(200)
    .pipe(z.union([z.email(), z.literal('')]))
    .nullish();

/** What lets a new employee sign in. */
export const signIn = () => ({
  pin: z
    .string()
    .regex(/^(\d{4,8})?$/)
    .nullish(),
  role_codes: z.array(z.string().max(60)).max(20).optional(),
});

/** Null removes a scheme; a missing field leaves it to the country's preset. */
const payrollRules = () =>
  z
    .object({
      label: text(80),
      tax_name: text(40),
      bands: z
        .array(z.object({ up_to: amount.nullable(), rate }))
        .min(1)
        .max(20),
      exempt_up_to: amount,
      personal_allowance: amount,
      pension: z.object({ employee: rate, employer: rate }).nullable(),
      housing_fund: z.object({ employee: rate }).nullable(),
      health: z.object({ employee: rate, employer: rate }).nullable(),
      rent_relief: z.object({ rate, cap: amount }).nullable(),
      contributions_relieved: z.boolean(),
    })
    .partial();

/**
 * Preview and import share this builder, so input that parses for the one parses for the other. At
 * least one header is needed, but rows may be an empty list. The width of a row is not compared
 * with the headers: a row of 3 cells under 10 headers passes, while one of 81 cells fails the
 * whole input.
 */
const importInput = () =>
  z.object({
    headers: z.array(z.string().max(120)).min(1).max(80),
    rows: z.array(z.array(z.string().max(500)).max(80)).max(5000),
    tax_year: year.optional(),
    /** How to read 03/04/2026, where no other date of the file tells. */
    month_first: flag,
  });

/**
 * In hr.saveSettings, partial() reaches only the top level. A screen may send just grace_minutes,
 * but a pension inside the rules still needs both employee and employer rates. Workdays are 1 to 7
 * numbers from 0 to 6, and repeated ones are not removed. hr.saveDepartment also carries the
 * removal flag, and its name stays mandatory even then. In hr.saveEmployee a missing user_id and a
 * missing full_name both parse. Its PIN is 4 to 8 digits or empty: "1234" passes, "123" does not.
 */
export const hrSchemas = {
  'hr.settings': () => empty,
  'hr.saveSettings': () =>
    z
      .object({
        country: text(6).min(2),
        rules: payrollRules().nullable(),
        /** Payrolls that end before this day keep the rules of then. */
        rules_from: calendarDay,
        workdays: z.array(z.int().min(0).max(6)).min(1).max(7),
        day_start: hhmm,
        day_end: hhmm,
        overtime_multiplier: z.number().min(0).max(5),
        grace_minutes: z.int().min(0).max(240),
        /** The first day of these hours. Earlier ones keep theirs. */
        hours_from: calendarDay,
        leave_year_start_month: z.int().min(1).max(12),
        employee_no_prefix: text(10),
        onboarding_tasks: z.array(text(300)).max(40),
        offboarding_tasks: z.array(text(300)).max(40),
        warn_days: z.int().min(0).max(365),
        email_payslips: z.boolean(),
        payslip_note: text(500),
      })
      .partial(),
  'hr.departments': () => empty,
  'hr.saveDepartment': () =>
    z.object({
      id: optionalId,
      name: text(120),
      code: optionalText(20),
      head_user_id: optionalId,
      parent_id: optionalId,
      is_active: flag,
      remove: flag,
    }),
  'hr.employees': () =>
    z.object({
      q: optionalText(120),
      department_id: optionalId,
      status: optionalText(20),
      include_left: flag,
    }),
  'hr.employee': person,
  'hr.saveEmployee': () =>
    z.object({
      user_id: optionalId,
      full_name: text(200).optional(),
      username: optionalText(60),
      email: emailAddress(),
      phone: optionalText(40),
      ...signIn(),
      branch_ids: z.array(id).max(100).optional(),
      employee_no: optionalText(30),
      job_role: optionalText(120),
      department_id: optionalId,
      supervisor_id: optionalId,
      employment_type: z.enum(EMPLOYMENT_TYPES).optional(),
      status: z.enum(EMPLOYEE_STATUSES).optional(),
      start_date: optDate,
      probation_end: optDate,
      notice_days: z.int().min(0).max(365).nullish(),
      pay_model: z.enum(PAY_MODELS).optional(),
      pay_frequency: z.enum(['monthly', 'fortnightly', 'weekly']).optional(),
      monthly_salary: amount.optional(),
      hourly_rate: amount.optional(),
      day_hours: z.number().positive().max(24).nullish(),
      commission_rate: z.number().min(0).max(100).optional(),
      is_apprentice: flag,
      stipend: amount.optional(),
      skills: optionalText(500),
      date_of_birth: optDate,
      gender: optionalText(40),
      address: optionalText(400),
      personal_email: optionalText(200),
      emergency_name: optionalText(120),
      emergency_phone: optionalText(40),
      emergency_relation: optionalText(60),
      national_id: optionalText(60),
      tax_id: optionalText(60),
      tax_state: optionalText(60),
      pension_pin: optionalText(60),
      pension_pfa: optionalText(120),
      nhf_number: optionalText(60),
      bank_name: optionalText(120),
      bank_account_no: optionalText(40),
      bank_account_name: optionalText(120),
      annual_rent: amount.optional(),
      other_reliefs: amount.optional(),
      voluntary_pension: amount.optional(),
      pension_exempt: flag,
      nhf_exempt: flag,
      health_exempt: flag,
      tax_exempt: flag,
    }),
  'hr.history': person,
  'hr.addEvent': () =>
    z.object({ user_id: id, kind: z.string().max(40), event_date: isoDate, summary: optionalText(1000) }),
  'hr.checklist': person,
  'hr.tickChecklist': () => z.object({ id, done: z.boolean() }),
  'hr.addChecklistItem': () =>
    z.object({ user_id: id, phase: z.enum(CHECKLIST_PHASES), task: name, due_date: optDate }),
  'hr.offboard': () =>
    z.object({
      user_id: id,
      end_date: isoDate,
      reason: z.enum(EXIT_REASONS),
      notes: optionalText(2000),
      disable_access: flag,
    }),
  'hr.rehire': () => z.object({ user_id: id, start_date: isoDate }),
  'hr.upcoming': () => empty,
  'hr.documents': () => z.object({ user_id: optionalId, expiring: flag }),
  'hr.addDocument': () =>
    z.object({
      user_id: optionalId,
      kind: z.string().max(40),
      title: name,
      file_name: optionalText(200),
      data: z.string().max(14_000_000),
      expires_on: optDate,
      confidential: flag,
    }),
  'hr.openDocument': () => z.object({ id, save: flag }),
  'hr.removeDocument': () => z.object({ id }),
  'hr.importPreview': importInput,
  'hr.import': importInput,
  'hr.importTemplate': () => empty,
  'hr.saveOpening': () =>
    z.object({
      user_id: id,
      tax_year: year,
      gross: amount.optional(),
      tax: amount.optional(),
      pension_employee: amount.optional(),
      pension_employer: amount.optional(),
      housing_fund: amount.optional(),
      net: amount.optional(),
    }),
  'hr.exportData': person,
  'hr.forget': () => z.object({ user_id: id, reason: text(200) }),
  'hr.me': () => empty,
};
