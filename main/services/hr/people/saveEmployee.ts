/*
 * Creates or changes an employee across the user account and the worker profile in one
 * transaction. The account comes first because the profile needs its id. The input is then turned
 * into profile values in three groups, job, pay and personal, of which the last two depend on the
 * caller's rights. Undefined stands for "not sent" and is dropped before a write, while null
 * clears the column. The profile as it was before decides between a hire and an edit, and it is
 * what the history events and the list of changed fields are measured against.
 */
import { type EmployeeStatus, EXEMPTIONS, PERSONAL_TEXTS, RELIEFS } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { uuidOf } from '../../../db/links.ts';
import { assertLink, insertRow, updateRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { notePayChange } from '../../staff/payChanges.ts';
import { saveUser } from '../../users/people.ts';
import { need } from '../access.ts';
import { optionalDay, optionalText, requirePerson } from '../input.ts';
import type { Employee } from '../records.ts';
import { startChecklist } from './checklists.ts';
import { nextEmployeeNo } from './employeeNumbers.ts';
import { findProfile, getEmployee, type WorkerProfile } from './employees.ts';
import { recordEvent } from './history.ts';

export type EmployeeInput = ChannelData<'hr.saveEmployee'>;
type ProfileValues = Partial<WorkerProfile>;

/** Creates or changes a person and their profile. A field that is not sent keeps its value; an empty one is cleared. */
export function saveEmployee(ctx: ServiceContext, input: EmployeeInput): Employee {
  return getEmployee(ctx, storeEmployee(ctx, input));
}

/** As `saveEmployee`, answering only the person's id. */
export function storeEmployee(ctx: ServiceContext, input: EmployeeInput): number {
  const actor = requireUser(ctx);
  // A PIN or a role lets somebody sign in, so sending either needs a further right, asked for
  // before anything is written.
  if (grantsSignIn(input)) need(ctx, 'users.manage');
  // The first half keeps two missing values from counting as a match: a new person without a
  // supervisor has neither id.
  if (input.supervisor_id && input.supervisor_id === input.user_id) {
    throw invalid(msg('errors.workforce.someone_cannot_supervise_themselves'), { field: 'supervisor_id' });
  }
  return ctx.db.transaction(() => {
    // An existing account may have no profile yet. Then stored is undefined and the person is
    // treated as newly hired, although the account itself is only updated.
    const stored = input.user_id ? findProfile(ctx, input.user_id) : undefined;
    assertLink(
      ctx,
      'departments',
      input.department_id,
      stored?.department_id,
      msg('errors.missing.department'),
    );
    assertLink(ctx, 'users', input.supervisor_id, stored?.supervisor_id, msg('errors.missing.person'));
    const userId = input.user_id ? updatePerson(ctx, input.user_id, input) : createPerson(ctx, input);

    const sensitive = may(ctx, 'hr.sensitive');
    // Fields that were not sent are gone after this step. Otherwise the merge of stored and new
    // values further down would show them as changed to undefined.
    const values = withoutUndefined({
      employee_no: chooseEmployeeNo(ctx, userId, input.employee_no || stored?.employee_no),
      ...jobValues(input),
      // Whoever hires somebody also says what they were offered.
      ...((sensitive || !stored) && payValues(input)),
      ...(sensitive && personalValues(input)),
    });
    // These defaults are for a first profile only. An edit that leaves out the status must not put
    // the person back to onboarding.
    if (!stored) {
      values.status ??= 'onboarding';
      values.pay_model ??= 'salary';
    }
    // The commission rate lives on the user row and the other pay fields on the profile, so both
    // writes are kept inside the one callback.
    notePayChange(ctx, userId, () => {
      if (sensitive && input.commission_rate !== undefined) {
        updateRow(ctx, 'users', userId, { commission_rate: input.commission_rate });
      }
      // Saving also brings back a profile marked as deleted. The events come from comparing the
      // stored profile with the same profile overlaid by the new values, without reading it again.
      if (stored) {
        updateRow(ctx, 'worker_profiles', stored.id, { ...values, deleted_at: null });
        recordChanges(ctx, stored, { ...stored, ...values });
      } else insertRow(ctx, 'worker_profiles', { ...values, user_id: userId });
    });
    if (!stored) {
      // The hire is dated by the start day, which need not be today; without one, today is used.
      recordEvent(ctx, userId, 'hired', values.start_date ?? today(ctx));
      startChecklist(ctx, userId, 'onboarding');
    }

    // Only the names of the fields: the audit log is open to people who may not see pay.
    const changed = keysOf(values).filter((field) => values[field] !== stored?.[field]);
    // The action follows from whether a user id was sent, not from whether a profile existed. A
    // first profile for an existing account is therefore logged as saved, not as added.
    audit(ctx, input.user_id ? 'hr.employee_saved' : 'hr.employee_added', 'user', userId, null, {
      changed,
      by: actor.id,
    });
    return userId;
  });
}

/**
 * An empty PIN or an empty list of roles grants nothing.
 */
function grantsSignIn({ pin, role_codes }: EmployeeInput): boolean {
  return Boolean(pin || role_codes?.length);
}

/**
 * A person with a PIN or roles is handed to saveUser. Anybody else gets a bare users row without
 * credentials, inserted right here, so that path makes its own check for a taken username and its
 * own audit entry.
 */
function createPerson(ctx: ServiceContext, input: EmployeeInput): number {
  const full_name = input.full_name?.trim();
  if (!full_name) throw invalid(msg('errors.hr.name_the_employee'), { field: 'full_name' });
  const username = input.username || freeUsername(ctx, full_name);
  const person = { username, full_name, email: input.email || null, phone: optionalText(input.phone, 40) };
  if (grantsSignIn(input)) {
    // If no branches are sent, the person gets the branch of the current context, or none if there
    // is none.
    return saveUser(ctx, {
      ...person,
      pin: input.pin || undefined,
      role_codes: input.role_codes ?? [],
      branch_ids: input.branch_ids ?? (ctx.branchId ? [ctx.branchId] : []),
    });
  }
  if (usernameTaken(ctx, username)) throw invalid(msg('errors.auth.username_already_taken'));
  const id = insertRow(ctx, 'users', { ...person, is_active: 1 });
  audit(ctx, 'user.created', 'user', id, null, { username, full_name, no_sign_in: true });
  return id;
}

/**
 * The last number used for a username, kept between calls so that two people added within the same
 * millisecond get different ones.
 */
let lastSuffix = 0;

/** An import adds several people a millisecond, and all names without Latin letters share one stem. */
function freeUsername(ctx: ServiceContext, fullName: string): string {
  // "Amina Bello" becomes "amina.bello": each run of other characters turns into one dot, and a
  // dot at either end is dropped. A name with no Latin letters or digits shrinks to nothing and
  // falls back to "staff" below.
  const stem = fullName
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '.')
    .replace(/^\.|\.$/g, '')
    .slice(0, 24);
  for (;;) {
    // If the clock reads 1000 and 1000 was used last, the next number is 1001, so it moves on even
    // when the clock stands still or goes back. Only the last four base 36 digits are kept. These
    // repeat after 1,679,616 steps, about 28 minutes of milliseconds, which is why the loop still
    // asks the database.
    lastSuffix = Math.max(Date.now(), lastSuffix + 1);
    const username = `${stem || 'staff'}.${lastSuffix.toString(36).slice(-4)}`;
    if (!usernameTaken(ctx, username)) return username;
  }
}

/**
 * The username of a deleted account counts as free.
 */
function usernameTaken(ctx: ServiceContext, username: string): boolean {
  return (
    ctx.db.prepare('SELECT 1 FROM users WHERE username = ? AND deleted_at IS NULL').get(username) !==
    undefined
  );
}

function updatePerson(ctx: ServiceContext, userId: number, input: EmployeeInput): number {
  const stored = requirePerson(ctx, userId);
  // A name cannot be cleared: a blank one is treated as not sent. An empty email is stored as
  // null.
  const values = withoutUndefined({
    full_name: input.full_name?.trim() || undefined,
    email: ifSent(input.email, (email) => email || null),
    phone: ifSent(input.phone, (phone) => optionalText(phone, 40)),
  });
  // An untouched row is not sent again, so that it cannot undo a PIN changed on another till meanwhile.
  if (keysOf(values).some((field) => values[field] !== stored[field]))
    updateRow(ctx, 'users', userId, values);
  return userId;
}

/**
 * The number sent comes first, then the stored one, and only without either is a new one drawn. An
 * empty string counts as not sent, so an edit cannot clear the number. The person's own profile is
 * left out of the search, or saving an unchanged number would be refused.
 */
function chooseEmployeeNo(ctx: ServiceContext, userId: number, wanted: string | null | undefined): string {
  const employee_no = wanted || nextEmployeeNo(ctx);
  const taken = ctx.db
    .prepare(
      `SELECT 1 FROM worker_profiles WHERE employee_no = ? AND employee_no <> '' AND deleted_at IS NULL AND user_id <> ?`,
    )
    .get(employee_no, userId);
  if (taken) throw invalid(msg('errors.hr.employee_no_taken', { employee_no }), { field: 'employee_no' });
  return employee_no;
}

/** Whoever is set to one of these stays. Notice is often spent on leave or suspended, so those keep the last day. */
const STAYING: readonly (EmployeeStatus | undefined)[] = ['onboarding', 'probation', 'active'];

/**
 * Setting somebody who is leaving to 'active' also clears the last day and the exit reason. When
 * no status is sent, both are left alone, because undefined is not among the staying ones.
 */
function jobValues(input: EmployeeInput): ProfileValues {
  const { department_id, supervisor_id, employment_type, status, notice_days, pay_frequency } = input;
  return {
    ...(STAYING.includes(status) && { end_date: null, exit_reason: null }),
    job_role: ifSent(input.job_role, (role) => optionalText(role, 120)),
    department_id,
    supervisor_id,
    employment_type,
    status,
    start_date: ifSent(input.start_date, (day) => optionalDay(day, 'start_date')),
    probation_end: ifSent(input.probation_end, (day) => optionalDay(day, 'probation_end')),
    notice_days,
    skills: ifSent(input.skills, (skills) => optionalText(skills, 500)),
    is_apprentice: ifSent(input.is_apprentice, Number),
    pay_frequency,
  };
}

/**
 * Taken over as sent: null clears a value, and the caller drops what is undefined.
 */
function payValues(input: EmployeeInput): ProfileValues {
  const { pay_model, monthly_salary, hourly_rate, day_hours, stipend } = input;
  return { pay_model, monthly_salary, hourly_rate, day_hours, stipend };
}

function personalValues(input: EmployeeInput): ProfileValues {
  const values: ProfileValues = {
    date_of_birth: ifSent(input.date_of_birth, (day) => optionalDay(day, 'date_of_birth')),
  };
  for (const field of PERSONAL_TEXTS) {
    values[field] = ifSent(input[field], (text) => optionalText(text, field === 'address' ? 400 : 120));
  }
  for (const field of RELIEFS) values[field] = input[field];
  // Turned into 0 or 1 to compare equal to the stored number; true against 1 would be listed as a
  // change on each save.
  for (const field of EXEMPTIONS) values[field] = ifSent(input[field], Number);
  return values;
}

/**
 * Both arguments are whole profiles, so a field that was not sent is equal on both sides and
 * records nothing. One save can record up to three events.
 */
function recordChanges(ctx: ServiceContext, before: WorkerProfile, after: WorkerProfile): void {
  const record = (kind: string, summary: string | null, details?: object) =>
    recordEvent(ctx, before.user_id, kind, today(ctx), summary, details);
  // A change of role reads "Cook → Chef", and a first role "— → Cook".
  const fromTo = (field: 'job_role' | 'status') => `${before[field] || '—'} → ${after[field] || '—'}`;

  if (after.job_role !== before.job_role) record('role_changed', fromTo('job_role'));
  if (after.department_id !== before.department_id) {
    const [from, to] = [before.department_id, after.department_id];
    // A missing department has no uuid to look up and is passed on as it is, so a move from none
    // to department 3 has a null from_uuid.
    const [from_uuid, to_uuid] = [from, to].map((id) => id && uuidOf(ctx.db, 'departments', id));
    record('transferred', null, { from, to, from_uuid, to_uuid });
  }
  if (after.status !== before.status) record('status_changed', fromTo('status'));
}

/**
 * Tells "not sent" from "sent empty": undefined passes through, while null and '' reach the
 * conversion. Without this, Number would turn a flag that was not sent into NaN.
 */
function ifSent<Sent, Stored>(value: Sent | undefined, convert: (value: Sent) => Stored): Stored | undefined {
  return value === undefined ? undefined : convert(value);
}

/** `updateRow` would store undefined as NULL. */
function withoutUndefined<Values extends object>(values: Values): Partial<Values> {
  return Object.fromEntries(
    Object.entries(values).filter(([, value]) => value !== undefined),
  ) as Partial<Values>;
}

function keysOf<Values extends object>(values: Values): (keyof Values)[] {
  return Object.keys(values) as (keyof Values)[];
}
