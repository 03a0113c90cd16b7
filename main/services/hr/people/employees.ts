/*
 * Reads people together with their profile, department, leave and time clock, for lists and for
 * single records. Both go through one SELECT and then through the mask, which blanks sensitive
 * fields unless the caller may see that person's. Someone without a profile still appears, with
 * empty profile fields and the status active. The raw profile lookup at the end bypasses both.
 */
import { EXEMPTIONS, PERSONAL_TEXTS, RELIEFS } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { contains } from '../../../db/like.ts';
import type { Tables } from '../../../db/tables.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { today } from '../../settings/clock.ts';
import { STILL_IN } from '../../staff/timeClock.ts';
import { seesSensitive } from '../access.ts';
import type { Employee, SensitiveFields } from '../records.ts';

export type WorkerProfile = Tables['worker_profiles'];

/**
 * The SELECT takes each of these from the profile table, so a name added here must be a column of
 * worker_profiles. It is then fetched and masked without further changes.
 */
const SENSITIVE_COLUMNS = [
  ...PERSONAL_TEXTS,
  ...RELIEFS,
  ...EXEMPTIONS,
  'date_of_birth',
  'exit_notes',
  'monthly_salary',
  'hourly_rate',
  'stipend',
] as const;

/**
 * The commission rate is apart because it is stored on the user, not on the profile.
 */
const SENSITIVE_FIELDS: readonly (keyof SensitiveFields)[] = [...SENSITIVE_COLUMNS, 'commission_rate'];

/**
 * A missing profile, a null and an empty status all read as active, so a filter for active finds
 * those people too.
 */
const STATUS = `COALESCE(NULLIF(w.status, ''), 'active')`;

/** Takes today's date twice. */
const EMPLOYEE_SELECT = `
  SELECT u.id AS user_id, u.full_name, u.email, u.phone, u.commission_rate,
    (SELECT r.name FROM user_roles ur JOIN roles r ON r.id = ur.role_id WHERE ur.user_id = u.id ORDER BY r.id LIMIT 1)
      AS role_name,
    w.id IS NOT NULL AS has_profile, w.employee_no, w.job_role, w.department_id, d.name AS department_name,
    w.supervisor_id, w.employment_type, ${STATUS} AS status, w.start_date, w.probation_end, w.end_date, w.exit_reason,
    w.notice_days, w.pay_model, w.pay_frequency, w.day_hours, w.is_apprentice, w.skills, w.max_open_tasks,
    ${SENSITIVE_COLUMNS.map((column) => `w.${column}`).join(', ')},
    EXISTS (SELECT 1 FROM leave_requests l WHERE l.user_id = u.id AND l.status = 'approved' AND l.deleted_at IS NULL
            AND l.start_date <= ? AND l.end_date >= ?) AS on_leave_today,
    (SELECT MAX(t.clock_in) FROM time_clock t WHERE t.user_id = u.id AND ${STILL_IN}) AS clocked_in
  FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
  LEFT JOIN departments d ON d.id = w.department_id`;

/** Forgotten people, whose usernames begin with two underscores, are never listed. */
export function listEmployees(ctx: ServiceContext, filter: ChannelData<'hr.employees'> = {}): Employee[] {
  // Uses substr because an underscore is a wildcard in LIKE.
  const { conditions, params, where } = filters('u.deleted_at IS NULL', `substr(u.username, 1, 2) <> '__'`);
  if (filter.q) {
    const searched = { names: ['u.full_name', 'w.job_role'], phones: ['u.phone'], others: ['w.employee_no'] };
    where(...contains(filter.q, searched));
  }
  if (filter.department_id) where('w.department_id = ?', filter.department_id);
  // A status asked for by name wins over include_left. Otherwise IS NOT keeps people without a
  // profile, whose status is null; <> would drop them.
  if (filter.status) where(`${STATUS} = ?`, filter.status);
  else if (!filter.include_left) where(`w.status IS NOT 'left'`);
  // The two dates come first because their placeholders stand in the SELECT, ahead of those in the
  // WHERE.
  return ctx.db
    .prepare<Employee>(
      `${EMPLOYEE_SELECT} WHERE ${conditions.join(' AND ')} ORDER BY u.full_name COLLATE NOCASE, u.id`,
    )
    .all(today(ctx), today(ctx), ...params)
    .map((row) => mask(ctx, row));
}

/**
 * Unlike the list, this also finds people who have left or been forgotten, as long as the user row
 * is not deleted.
 */
export function findEmployee(ctx: ServiceContext, userId: number): Employee | null {
  const row = ctx.db
    .prepare<Employee>(`${EMPLOYEE_SELECT} WHERE u.id = ? AND u.deleted_at IS NULL`)
    .get(today(ctx), today(ctx), userId);
  return row ? mask(ctx, row) : null;
}

export function getEmployee(ctx: ServiceContext, userId: number): Employee {
  const employee = findEmployee(ctx, userId);
  if (!employee) throw notFound(msg('errors.missing.person'));
  return employee;
}

/**
 * Decided row by row, since people may see their own details. It changes the row it is given, and
 * sensitive_hidden tells a reader that a null was hidden and may not be empty.
 */
function mask(ctx: ServiceContext, row: Employee): Employee {
  row.sensitive_hidden = !seesSensitive(ctx, row.user_id);
  if (row.sensitive_hidden) for (const field of SENSITIVE_FIELDS) row[field] = null;
  return row;
}

/** A person's profile row, also a removed one. It is not masked, so it must not reach a screen. */
export function findProfile(ctx: ServiceContext, userId: number): WorkerProfile | undefined {
  return ctx.db.prepare<WorkerProfile>('SELECT * FROM worker_profiles WHERE user_id = ?').get(userId);
}
