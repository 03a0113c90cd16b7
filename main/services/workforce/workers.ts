/*
 * Lists people with their work settings and open tasks, measures one person's load against their
 * limit, and saves the settings. A work profile is optional, so the reads start from the users and
 * fill the gaps with defaults. Both reads are built from the same SQL pieces, which keeps their
 * task counts and limits in agreement. Saving writes the commission to the user row and the rest
 * to the profile, in one transaction.
 */
import { addMonths } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasAnyPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { notePayChange } from '../staff/payChanges.ts';
import { STILL_IN } from '../staff/timeClock.ts';
import type { WorkerEntry } from './records.ts';

/**
 * Stands in wherever no limit is known: in the SQL, for an id that finds no user, and when a
 * profile is saved without one.
 */
const DEFAULT_TASK_LIMIT = 5;

/** Columns for a query over `users u` and their `worker_profiles w`. */
const OPEN_TASKS = `(SELECT COUNT(*) FROM worker_tasks t
  WHERE t.user_id = u.id AND t.status IN ('assigned', 'started') AND t.deleted_at IS NULL)`;
const TASK_LIMIT = `COALESCE(w.max_open_tasks, ${DEFAULT_TASK_LIMIT})`;
/**
 * The deletion test belongs in the join. In a WHERE clause it could not tell a user whose profile
 * is deleted from one to be left out, while here they stay and get the defaults.
 */
const WORKERS = 'users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL';

/**
 * Other people's pay is shown only to those who set it. With `leavers`, also who left within the last year, or had their
 * sign-in switched off, which is all that a workshop without HR does.
 */
export function listWorkers(
  ctx: ServiceContext,
  { leavers = false }: ChannelData<'workforce.workers'> = {},
): WorkerEntry[] {
  const user = requireUser(ctx);
  // Worked out once for whoever asks. Their own row is exempt from the hiding further down.
  const seesPay = hasAnyPermission(
    user.permissions,
    ['workforce.manage', 'hr.sensitive'],
    user.is_super_admin,
  );
  // Without `leavers` the bound is null, the comparison is never true, and only active users
  // remain. With it, an inactive user needs a profile, and their end date, or else the last update
  // of the user row, must fall within twelve months: asked on 2031-06-15, from 2031-06-15 back to
  // 2030-06-15 counts.
  return ctx.db
    .prepare<Omit<WorkerEntry, 'pay_hidden'>>(
      `SELECT u.id AS user_id, u.full_name, u.commission_rate,
         (SELECT r.name FROM user_roles ur JOIN roles r ON r.id = ur.role_id
           WHERE ur.user_id = u.id ORDER BY r.id LIMIT 1) AS role_name,
         w.job_role, COALESCE(w.pay_model, 'salary') AS pay_model, COALESCE(w.monthly_salary, 0) AS monthly_salary,
         w.skills, w.supervisor_id, s.full_name AS supervisor_name, w.start_date,
         COALESCE(w.is_apprentice, 0) AS is_apprentice, COALESCE(w.stipend, 0) AS stipend,
         ${TASK_LIMIT} AS max_open_tasks, ${OPEN_TASKS} AS open_tasks,
         (SELECT MAX(t.clock_in) FROM time_clock t WHERE t.user_id = u.id AND ${STILL_IN}) AS clocked_in
       FROM ${WORKERS} LEFT JOIN users s ON s.id = w.supervisor_id
       WHERE u.deleted_at IS NULL AND (u.is_active = 1 OR iif(w.id, COALESCE(w.end_date, u.updated_at), NULL) >= ?)
       ORDER BY u.full_name COLLATE NOCASE, u.id`,
    )
    .all(leavers ? addMonths(today(ctx), -12) : null)
    .map((worker) =>
      seesPay || worker.user_id === user.id
        ? { ...worker, pay_hidden: false }
        : { ...worker, monthly_salary: 0, stipend: 0, commission_rate: 0, pay_hidden: true },
    );
}

/**
 * An id without a user row reads as 0 open tasks and the default limit, not as an error.
 */
export function openTaskCount(ctx: ServiceContext, userId: number): { open: number; limit: number } {
  const capacity = ctx.db
    .prepare<{ open: number; limit: number }>(
      `SELECT ${OPEN_TASKS} AS open, ${TASK_LIMIT} AS "limit" FROM ${WORKERS} WHERE u.id = ?`,
    )
    .get(userId);
  return { open: capacity?.open ?? 0, limit: capacity?.limit ?? DEFAULT_TASK_LIMIT };
}

/** Writes all the work fields: one that is left out goes back to its default. HR's own fields stay. */
export function saveProfile(ctx: ServiceContext, input: ChannelData<'workforce.saveProfile'>): number {
  requireUser(ctx);
  const { user_id, commission_rate } = input;
  requireRow(ctx, 'users', user_id, msg('errors.missing.person'));
  if (input.supervisor_id === user_id)
    throw invalid(msg('errors.workforce.someone_cannot_supervise_themselves'));
  // Written as a negated range so that NaN is refused too; `< 0 || > 100` would let it pass.
  if (commission_rate !== undefined && !(commission_rate >= 0 && commission_rate <= 100)) {
    throw invalid(msg('errors.workforce.commission_between_0_100'));
  }
  // Empty text becomes null through `||`, while `??` keeps a 0 that was given, so a limit of 0 is
  // not turned into 5.
  const profile = {
    user_id,
    job_role: input.job_role || null,
    pay_model: input.pay_model ?? 'salary',
    monthly_salary: input.monthly_salary ?? 0,
    skills: input.skills || null,
    supervisor_id: input.supervisor_id ?? null,
    start_date: input.start_date || null,
    is_apprentice: input.is_apprentice ? 1 : 0,
    stipend: input.stipend ?? 0,
    max_open_tasks: input.max_open_tasks ?? DEFAULT_TASK_LIMIT,
  };
  return ctx.db.transaction(() => {
    // Deleted profiles are read as well, because a row of either kind must lead to an update and
    // not to an insert.
    const stored = ctx.db
      .prepare<Tables['worker_profiles']>('SELECT * FROM worker_profiles WHERE user_id = ?')
      .get(user_id);
    assertLink(ctx, 'users', profile.supervisor_id, stored?.supervisor_id, msg('errors.missing.person'));
    // Both writes that can alter pay sit inside the callback, so that `notePayChange` spans them
    // together.
    const id = notePayChange(ctx, user_id, () => {
      // A commission that is left out keeps its value, unlike the fields of the profile.
      if (commission_rate !== undefined) updateRow(ctx, 'users', user_id, { commission_rate });
      if (!stored) return insertRow(ctx, 'worker_profiles', profile);
      // A person has one row for good, so a deleted profile comes back.
      updateRow(ctx, 'worker_profiles', stored.id, { ...profile, deleted_at: null });
      return stored.id;
    });
    audit(ctx, 'workforce.profile_saved', 'user', user_id, null, profile);
    return id;
  });
}
