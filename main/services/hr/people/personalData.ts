/*
 * Gathers what is held about one person for an export, and blanks it when a former employee is to
 * be forgotten. Erasing overwrites the users row instead of deleting it, so pay, leave and other
 * rows that point at the user id still find a person. The new username doubles as the mark of an
 * erased account. By that mark and the uuid, an older copy of the database can be compared with
 * the current one, and whoever it still knows is put through the same erasure again.
 */
import type { DatabaseSync } from 'node:sqlite';
import { PERSONAL_TEXTS } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { removePhoto } from '../../users/avatars.ts';
import { protectSuperAdmin } from '../../users/rights.ts';
import { need, needUnlessSelf } from '../access.ts';
import { deleteDocument, listDocuments } from '../documents/documents.ts';
import { requirePerson } from '../input.ts';
import { checklist } from './checklists.ts';
import { findProfile, getEmployee } from './employees.ts';
import { history } from './history.ts';

/** Everything that HR holds about one person. */
export function exportEmployeeData(ctx: ServiceContext, userId: number) {
  requireUser(ctx);
  needUnlessSelf(ctx, userId, 'hr.sensitive');
  // Each statement given to this helper has exactly one placeholder, the user id.
  const rows = (sql: string) => ctx.db.prepare(sql).all(userId);
  // Feedback that is not shared and pay lines of runs that are not posted stay out. Documents are
  // listed by kind, title and dates, without their contents.
  const data = {
    exported_at: now(),
    employee: getEmployee(ctx, userId),
    history: history(ctx, userId),
    checklist: checklist(ctx, userId),
    leave: rows(
      `SELECT l.*, t.name AS leave_type FROM leave_requests l JOIN leave_types t ON t.id = l.leave_type_id
       WHERE l.user_id = ? AND l.deleted_at IS NULL ORDER BY l.start_date`,
    ),
    goals: rows('SELECT * FROM performance_goals WHERE user_id = ? AND deleted_at IS NULL ORDER BY id'),
    reviews: rows('SELECT * FROM performance_reviews WHERE user_id = ? AND deleted_at IS NULL ORDER BY id'),
    feedback: rows(
      'SELECT kind, body, created_at FROM feedback_notes WHERE user_id = ? AND shared = 1 AND deleted_at IS NULL ORDER BY id',
    ),
    documents: listDocuments(ctx, { user_id: userId }).map((document) =>
      pick(document, ['kind', 'title', 'created_at', 'expires_on']),
    ),
    payslips: rows(
      `SELECT r.run_no, r.period_from, r.period_to, l.gross, l.tax, l.pension_employee, l.housing_fund, l.net
       FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id
       WHERE l.user_id = ? AND r.status = 'posted' AND r.deleted_at IS NULL ORDER BY r.period_to`,
    ),
    time_clock: rows(
      'SELECT clock_in, clock_out FROM time_clock WHERE user_id = ? AND deleted_at IS NULL ORDER BY clock_in',
    ),
  };
  audit(ctx, 'hr.data_exported', 'user', userId);
  return data;
}

/**
 * The profile columns set to null on erasure. A new column with personal data has to join this
 * list or the shared one, or it survives.
 */
const ERASED_COLUMNS = [...PERSONAL_TEXTS, 'date_of_birth', 'exit_notes', 'skills'] as const;
const BLANK = '—';
/**
 * Written by erasePerson and searched for by employeesRememberedIn. If it changed, accounts erased
 * under the old prefix would no longer be recognised and would be missing from the list after a
 * restore.
 */
const FORGOTTEN_USERNAME = '__forgotten_';

/** Erases a former employee's personal data. Their sales, pay and leave stay, under a neutral name. */
export function forgetEmployee(
  ctx: ServiceContext,
  { user_id, reason }: ChannelData<'hr.forget'>,
): { user_id: number; name: string } {
  const actor = requireUser(ctx);
  need(ctx, 'hr.sensitive');
  if (user_id === actor.id) throw invalid(msg('errors.hr.cannot_forget_yourself'));
  if (!reason) throw invalid(msg('errors.hr.say_why'), { field: 'reason' });
  return ctx.db.transaction(() => {
    const person = requirePerson(ctx, user_id);
    protectSuperAdmin(ctx.db, actor, user_id);
    // A person without a profile counts as left and may be forgotten. Any other status, 'leaving'
    // included, stops the erasure.
    const status = findProfile(ctx, user_id)?.status ?? 'left';
    if (status !== 'left') throw new AppError('still_employed', msg('errors.hr.forget_only_former'));

    const name = erasePerson(ctx, person);
    // The entry holds the id and the reason but not the old name, which would otherwise outlive
    // the erasure in the log.
    audit(ctx, 'hr.forgotten', 'user', user_id, null, { reason });
    return { user_id, name };
  });
}

/** Answers the neutral name. */
function erasePerson(ctx: ServiceContext, { id: user_id, avatar_path }: Tables['users']): string {
  // The id keeps the replacement distinct for each person: user 42 becomes "Former employee #42"
  // with the username "__forgotten_42". A second run writes the same values again.
  const name = `Former employee #${user_id}`;
  updateRow(ctx, 'users', user_id, {
    full_name: name,
    username: `${FORGOTTEN_USERNAME}${user_id}`,
    email: null,
    phone: null,
    avatar_path: null,
    pin_hash: null,
    password_hash: null,
    is_active: 0,
  });
  ctx.db.prepare('DELETE FROM user_totp WHERE user_id = ?').run(user_id);
  ctx.db.prepare('DELETE FROM biometric_enrollments WHERE user_id = ?').run(user_id);
  // A removed file cannot be rolled back, so the photo goes only once the changes are committed.
  // The path comes from the row as it was before the update cleared it.
  ctx.db.afterCommit(() => removePhoto(avatar_path));
  const profile = findProfile(ctx, user_id);
  if (profile) {
    updateRow(
      ctx,
      'worker_profiles',
      profile.id,
      Object.fromEntries(ERASED_COLUMNS.map((column) => [column, null])),
    );
  }

  const documents = ctx.db
    .prepare<{ id: number; file_path: string }>(
      'SELECT id, file_path FROM hr_documents WHERE user_id = ? AND deleted_at IS NULL',
    )
    .all(user_id);
  for (const document of documents) deleteDocument(ctx, document, { title: BLANK, file_name: null });
  // The two queries below do not look at deleted_at, so rows already marked as deleted are blanked
  // as well.
  const idsOf = (sql: string) =>
    ctx.db
      .prepare<{ id: number }>(sql)
      .all(user_id)
      .map(({ id }) => id);
  for (const id of idsOf('SELECT id FROM feedback_notes WHERE user_id = ?')) {
    updateRow(ctx, 'feedback_notes', id, { body: BLANK });
  }
  // Somebody hired from an application has their name and contact details stored there a second
  // time.
  for (const id of idsOf('SELECT id FROM applicants WHERE hired_user_id = ?')) {
    updateRow(ctx, 'applicants', id, {
      full_name: name,
      email: null,
      phone: null,
      cv_path: null,
      notes: null,
    });
  }
  return name;
}

/** The uuids of forgotten employees whom an older copy of the database still knows. */
export function employeesRememberedIn(copy: DatabaseSync, { db }: Pick<ServiceContext, 'db'>): string[] {
  // The prefix has 12 characters, so the test reads substr(username, 1, 12). LIKE would treat its
  // underscores as wildcards.
  const isForgotten = `substr(username, 1, ${FORGOTTEN_USERNAME.length}) = '${FORGOTTEN_USERNAME}'`;
  const forgotten = db.prepare<{ uuid: string }>(`SELECT uuid FROM users WHERE ${isForgotten}`).all();
  // The uuids travel as one JSON array in a single parameter, however many there are; an empty
  // array matches nobody. The list has to be drawn up while the current database still holds the
  // marks, so before the copy takes its place.
  return copy
    .prepare(`SELECT uuid FROM users WHERE NOT ${isForgotten} AND uuid IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(forgotten.map(({ uuid }) => uuid)))
    .map(({ uuid }) => String(uuid));
}

/** After a restore. */
export function forgetEmployeesAgain(ctx: ServiceContext, uuids: readonly string[]): void {
  // Permission, status and reason belong to the first erasure and are not asked for again. A uuid
  // that is not in the database matches no row and is passed over.
  const people = ctx.db.prepare<Tables['users']>(
    'SELECT * FROM users WHERE uuid IN (SELECT value FROM json_each(?))',
  );
  for (const person of people.all(JSON.stringify(uuids))) erasePerson(ctx, person);
}
