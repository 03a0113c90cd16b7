/*
 * Ties people to devices through rows in biometric_enrollments and turns a passed platform prompt
 * into a session user. The prompt answers only whether it was passed, so the caller names the
 * person, and the row for that user and ctx.deviceId decides whether the prompt counts for them.
 * Enrolling takes the prompt and then the password; signing in checks the row before the prompt
 * and once more afterwards. The security setting gates enrolling, signing in and the list of
 * enrolled people, but not the removal of an enrollment or a look at one's own.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { may } from '../../may.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import { noteSignIn } from './noteSignIn.ts';
import { requireOwnSecret } from './ownSecret.ts';
import { requirePerson } from './person.ts';
import type { BiometricsStatus, Enrollment } from './records.ts';
import { noteRefusal } from './signIn.ts';

/**
 * Signing in by the computer's own fingerprint or face prompt. The system keeps what it compares; here stands only
 * who may use the prompt on which computer.
 */
const isSwitchedOn = (ctx: ServiceContext) => getSettings(ctx.db).security.biometric_login === true;

/**
 * Asks the settings at each call and keeps no answer, so it can stand both before a prompt and
 * behind it.
 */
function requireSwitchedOn(ctx: ServiceContext): void {
  if (isSwitchedOn(ctx)) return;
  const text = msg('errors.biometrics.fingerprint_face_sign_switched_off');
  throw new AppError('biometric_disabled', text, undefined, 403);
}

/**
 * Answers before anybody has signed in too: "mine" is then empty, and those enrolled here are cut
 * down to id and name, without the enrollment's own id or method.
 */
export async function biometricsStatus(app: AppContext): Promise<BiometricsStatus> {
  const device = await platform().biometric.status();
  // Taken after the wait for the platform, so the person in it is the one signed in when the
  // answer is put together.
  const ctx = app.serviceContext();
  return {
    enabled: isSwitchedOn(ctx),
    device,
    enrolled: enrolledOnDevice(ctx).map(({ user_id, full_name }) => ({ user_id, full_name })),
    mine: ctx.user ? enrollmentsFor(ctx, { user_id: ctx.user.id }) : [],
    device_id: ctx.deviceId,
  };
}

type EnrolledPerson = { id: number; user_id: number; full_name: string; method: string };

/**
 * Serves the status as well as loginWithBiometrics, so whoever is not offered cannot sign in
 * either. The row of a person who is inactive or deleted may remain, but it is passed over here.
 */
function enrolledOnDevice(ctx: ServiceContext): EnrolledPerson[] {
  if (!isSwitchedOn(ctx)) return [];
  return ctx.db
    .prepare<EnrolledPerson>(
      `SELECT e.id, e.user_id, u.full_name, e.method
       FROM biometric_enrollments e JOIN users u ON u.id = e.user_id
       WHERE e.device_id = ? AND u.is_active = 1 AND u.deleted_at IS NULL ORDER BY u.full_name`,
    )
    .all(ctx.deviceId);
}

/** On every computer, whether or not this one offers it. */
export function enrollmentsFor(ctx: ServiceContext, { user_id }: { user_id: number }): Enrollment[] {
  return ctx.db
    .prepare<Enrollment>(
      `SELECT id, device_id, method, created_at, last_used_at FROM biometric_enrollments
       WHERE user_id = ? ORDER BY created_at, id`,
    )
    .all(user_id);
}

/** The password proves that whoever passed this computer's prompt is the person who is signed in. */
export async function enroll(ctx: ServiceContext, { password }: { password: string }): Promise<Enrollment[]> {
  const prompt = platform().biometric;
  const { available, method, reason } = await prompt.status();
  if (!available) throw invalid(reason || msg('errors.auth.device_cannot_check_fingerprint_face'));
  if (!(await prompt.verify('set up Zorvaline sign-in on this device'))) throw didNotPass();

  // Checked behind the prompt, so that a setting switched off while it stood open still stops the
  // enrollment.
  requireSwitchedOn(ctx);
  const { id } = requireUser(ctx);
  // A PIN is not accepted here. This is also the last wait: the callback of the transaction below
  // runs without any, so the row and its audit entry are written together or not at all.
  await requireOwnSecret(ctx, password, {
    passwordOnly: true,
    wrong: msg('errors.biometrics.password_not_right'),
  });
  // One row per person and device: enrolling a second time on the same computer renews the method
  // and the date, while the row's id and last_used_at stay.
  ctx.db.transaction(() => {
    ctx.db
      .prepare(
        `INSERT INTO biometric_enrollments (user_id, device_id, method, created_at) VALUES (?, ?, ?, ?)
         ON CONFLICT (user_id, device_id) DO UPDATE SET method = excluded.method, created_at = excluded.created_at`,
      )
      .run(id, ctx.deviceId, method, now());
    audit(ctx, 'auth.biometric_enrolled', 'user', id, null, { device: ctx.deviceId, method });
  });
  return enrollmentsFor(ctx, { user_id: id });
}

export function removeEnrollment(ctx: ServiceContext, { id }: { id: number }): void {
  const user = requireUser(ctx);
  // Read before deleting, because the rights check needs the owner, and the audit entry needs both
  // owner and device once the row is gone.
  const found = ctx.db
    .prepare<Tables['biometric_enrollments']>('SELECT * FROM biometric_enrollments WHERE id = ?')
    .get(id);
  if (!found) throw notFound(msg('errors.missing.fingerprint_face_sign'));
  if (found.user_id !== user.id && !may(ctx, 'users.manage')) {
    const text = msg('errors.biometrics.only_owner_somebody_who_manages_users');
    throw new AppError('forbidden', text, undefined, 403);
  }
  ctx.db.transaction(() => {
    ctx.db.prepare('DELETE FROM biometric_enrollments WHERE id = ?').run(id);
    audit(ctx, 'auth.biometric_removed', 'user', found.user_id, null, { device: found.device_id });
  });
}

export async function loginWithBiometrics(
  ctx: ServiceContext,
  { user_id }: { user_id: number },
): Promise<SessionUser> {
  requireSwitchedOn(ctx);
  // Looked up first, so that no prompt opens for a person who is not set up on this device, and
  // because the prompt's text needs their name.
  const person = enrolledOnDevice(ctx).find((one) => one.user_id === user_id);
  if (!person) throw invalid(msg('errors.auth.person_not_set_up_sign_device'));
  const reason = msg('auth.login.fingerprint_reason', { name: person.full_name });
  if (!(await platform().biometric.verify(reason))) {
    // Only a failed prompt is noted as a refusal; a person who is not enrolled here was turned
    // away above without a note.
    noteRefusal(ctx, user_id, { method: 'biometric' });
    throw didNotPass();
  }
  return signInEnrolled(ctx, user_id);
}

/** Asks everything again: the prompt may have stood open while somebody changed it. */
function signInEnrolled(ctx: ServiceContext, userId: number): SessionUser {
  requireSwitchedOn(ctx);
  if (requirePerson(ctx.db, userId).is_active !== 1) {
    throw new AppError('user_inactive', msg('errors.user_inactive'), undefined, 403);
  }
  return ctx.db.transaction(() => {
    const { changes } = ctx.db
      .prepare('UPDATE biometric_enrollments SET last_used_at = ? WHERE user_id = ? AND device_id = ?')
      .run(now(), userId, ctx.deviceId);
    // No row changed means that the enrollment was removed while the prompt stood open. Throwing
    // inside the transaction keeps the sign-in from being noted.
    if (changes === 0) throw invalid(msg('errors.biometrics.person_not_set_up_fingerprint_face'));
    return noteSignIn(ctx, userId, 'biometric');
  });
}

function didNotPass(): AppError {
  const text = msg('errors.auth.fingerprint_face_check_did_not_pass');
  return new AppError('invalid_credentials', text, undefined, 401);
}
