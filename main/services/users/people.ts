/*
 * Lists, adds and changes people, gives them roles and branches, and stores their PIN and password
 * as hashes. Saving checks and hashes the input first, then writes everything in one transaction,
 * comparing rights before and after to stamp `rights_set_at` and `super_admin_until`. Those two
 * columns are what bringBackSuperAdmin goes by when no active super admin is left. The checks of
 * rights.ts decide whom the actor may change and which roles they may give.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { insertRow, type RowData, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { hasSecret, requireOwnSecret } from './ownSecret.ts';
import { requirePerson } from './person.ts';
import type { NamedPerson, UserListRow } from './records.ts';
import {
  hasSuperAdmin,
  holdsSuperAdmin,
  protectSuperAdmin,
  refuseBeyond,
  refuseBeyondPerson,
  requireSuperAdmin,
  rolesOf,
  SUPER_ADMINS,
} from './rights.ts';
import { hashSecret } from './secrets.ts';
import { holdersOfPin, peopleWithPin } from './signIn.ts';

/**
 * The hashes stay out of the result, which only says as 1 or 0 whether there is one. A two-step
 * row without `enabled_at` doesn't count. group_concat gives NULL for no rows, hence COALESCE.
 * Switched-off people are listed, deleted ones aren't.
 */
export function listUsers(ctx: ServiceContext): UserListRow[] {
  return ctx.db
    .prepare<UserListRow>(
      `SELECT u.id, u.uuid, u.username, u.full_name, u.email, u.phone, u.is_active, u.last_login_at, u.created_at,
         u.updated_at, u.last_login_method, u.last_login_device, u.last_login_ip, u.last_seen_at, u.avatar_path, u.language,
         u.pin_hash IS NOT NULL AS has_pin,
         u.password_hash IS NOT NULL AS has_password,
         EXISTS (SELECT 1 FROM user_totp t WHERE t.user_id = u.id AND t.enabled_at IS NOT NULL) AS has_two_step,
         COALESCE((SELECT group_concat(r.code) FROM user_roles ur JOIN roles r ON r.id = ur.role_id
                   WHERE ur.user_id = u.id), '') AS roles,
         COALESCE((SELECT group_concat(branch_id) FROM user_branches WHERE user_id = u.id), '') AS branches
       FROM users u WHERE u.deleted_at IS NULL ORDER BY u.full_name`,
    )
    .all();
}

/** The people whom a screen offers to choose from. */
export function directory(ctx: ServiceContext): NamedPerson[] {
  requireUser(ctx);
  return ctx.db
    .prepare<NamedPerson>(
      'SELECT id, full_name FROM users WHERE is_active = 1 AND deleted_at IS NULL ORDER BY full_name',
    )
    .all();
}

/** Everybody who ever was: old records name people who have left. */
export function names(ctx: ServiceContext): NamedPerson[] {
  requireUser(ctx);
  return ctx.db.prepare<NamedPerson>('SELECT id, full_name FROM users').all();
}

/** A password or PIN that isn't given stays as it was. */
export function saveUser(ctx: ServiceContext, input: ChannelData<'users.save'>): number {
  const actor = requireUser(ctx);
  const username = input.username.trim();
  const fullName = input.full_name.trim();
  if (!username) throw invalid(msg('errors.auth.username_required'));
  if (!fullName) throw invalid(msg('errors.auth.full_name_required'));
  // Hashed before the transaction opens, so a malformed PIN or password is refused before anything
  // is written. An empty one adds no key, and the stored hash isn't touched.
  const secrets = {
    ...(input.pin && { pin_hash: hashPin(input.pin) }),
    ...(input.password && { password_hash: hashPassword(input.password) }),
  };
  // Left out, `language` keeps its stored value, while `email` and `phone` become null. Only an
  // explicit false switches the person off.
  const person = {
    username,
    full_name: fullName,
    email: input.email ?? null,
    phone: input.phone ?? null,
    ...(input.language !== undefined && { language: input.language }),
    is_active: input.is_active === false ? 0 : 1,
  };
  return ctx.db.transaction(() => {
    // Has to be read before anything changes. A new person has no earlier rights, so the
    // comparison below differs and stamps them.
    const before = input.id && rightsOf(ctx.db, input.id);
    const wasSuperAdmin = input.id ? holdsSuperAdmin(ctx.db, input.id) : false;
    const id = input.id
      ? changePerson(ctx, actor, input.id, person, secrets)
      : addPerson(ctx, person, secrets);
    giveRoles(ctx, actor, id, input.role_codes);
    // Looks at what is stored, so it must follow the writing of the row and the roles. A super
    // admin who saves somebody else still is one afterwards, so only saving oneself needs this.
    if (id === actor.id && actor.is_super_admin) requireSuperAdmin(ctx.db);
    giveBranches(ctx, id, input.branch_ids ?? []);
    if (rightsOf(ctx.db, id) !== before) updateRow(ctx, 'users', id, { rights_set_at: now() });
    // Losing the role stamps the moment, gaining it clears the stamp. holdsSuperAdmin ignores
    // `is_active`, so switching somebody off changes nothing here.
    if (holdsSuperAdmin(ctx.db, id) !== wasSuperAdmin)
      updateRow(ctx, 'users', id, { super_admin_until: wasSuperAdmin ? now() : null });
    const rights = { roles: input.role_codes, branches: input.branch_ids ?? [] };
    audit(ctx, 'user.permissions_changed', 'user', id, null, rights);
    saveValuesForId(ctx, 'users', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

/** Whether a person may sign in, with their roles and branches, to compare. */
function rightsOf(db: ServiceContext['db'], id: number): string {
  // Both lists are ordered because saving deletes and inserts their rows anew: roles 2 and 3 must
  // read the same in whichever order they were given.
  const rights = db.prepare<{ rights: string }>(
    `SELECT json_array(is_active, (SELECT json_group_array(role_id ORDER BY role_id) FROM user_roles WHERE user_id = users.id),
       (SELECT json_group_array(branch_id ORDER BY branch_id) FROM user_branches WHERE user_id = users.id)) AS rights
     FROM users WHERE id = ?`,
  );
  return rights.get(id)?.rights ?? '';
}

type PersonFields = { username: string; full_name: string; is_active: number } & RowData<'users'>;

/**
 * A new person needs at least one of PIN and password. The log gets the two names, not the hashes.
 */
function addPerson(ctx: ServiceContext, person: PersonFields, secrets: RowData<'users'>): number {
  refuseTaken(ctx, person.username);
  if (Object.keys(secrets).length === 0) throw invalid(msg('errors.auth.set_password_pin_new_user'));
  const id = insertRow(ctx, 'users', { ...person, ...secrets });
  const { username, full_name } = person;
  audit(ctx, 'user.created', 'user', id, null, { username, full_name });
  return id;
}

function changePerson(
  ctx: ServiceContext,
  actor: SessionUser,
  id: number,
  person: PersonFields,
  secrets: RowData<'users'>,
): number {
  // Read before the update, to give the log its old values. `secrets` goes into the row but not
  // into the log.
  const { username, full_name, email, phone, is_active } = requirePerson(ctx.db, id);
  protectSuperAdmin(ctx.db, actor, id);
  // Asked only when a PIN or password is given: without one, an actor may correct the phone number
  // of somebody with more rights, as long as that isn't a super admin.
  if (Object.keys(secrets).length > 0) refuseSecretOf(ctx, actor, id);
  refuseTaken(ctx, person.username, id);
  updateRow(ctx, 'users', id, { ...person, ...secrets });
  audit(ctx, 'user.updated', 'user', id, { username, full_name, email, phone, is_active }, person);
  return id;
}

/**
 * Names of deleted people are free again. `exceptId` lets a person keep their own name; a new one
 * has no id yet, hence 0.
 */
function refuseTaken(ctx: ServiceContext, username: string, exceptId = 0): void {
  const sql = 'SELECT 1 FROM users WHERE username = ? AND deleted_at IS NULL AND id <> ?';
  if (ctx.db.prepare(sql).get(username, exceptId)) throw invalid(msg('errors.auth.username_already_taken'));
}

/** Roles that the person holds already may stay, whoever saves them. */
function giveRoles(ctx: ServiceContext, actor: SessionUser, userId: number, codes: readonly string[]): void {
  if (codes.length === 0) throw invalid(msg('errors.auth.assign_least_one_role'));
  if (!actor.is_super_admin && codes.includes('super_admin')) {
    throw new AppError('forbidden', msg('errors.auth.only_super_admin_grant_super_admin'), undefined, 403);
  }
  // Unknown and deleted roles drop out silently, and a code given twice still matches its role
  // once. Only if nothing is left does the next check refuse.
  const roles = ctx.db
    .prepare<{ id: number; code: string; name: string }>(
      'SELECT id, code, name FROM roles WHERE code IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL',
    )
    .all(JSON.stringify(codes));
  if (roles.length === 0) throw invalid(msg('errors.auth.assign_least_one_role'));
  // Must be read before the DELETE below, which empties what it looks at.
  const held = new Set(rolesOf(ctx.db, userId).map((role) => role.id));
  for (const role of roles) if (!held.has(role.id)) refuseBeyond(ctx.db, actor, role);

  ctx.db.prepare('DELETE FROM user_roles WHERE user_id = ?').run(userId);
  const give = ctx.db.prepare('INSERT INTO user_roles (user_id, role_id) VALUES (?, ?)');
  for (const role of roles) give.run(userId, role.id);
}

function giveBranches(ctx: ServiceContext, userId: number, branchIds: readonly number[]): void {
  const held = ctx.db.prepare('SELECT 1 FROM user_branches WHERE user_id = ? AND branch_id = ?');
  // A branch that the person has already isn't looked up, so it may stay even if requireRow would
  // now refuse it. This too has to precede the DELETE.
  for (const branchId of branchIds) {
    if (!held.get(userId, branchId)) requireRow(ctx, 'branches', branchId, msg('errors.missing.branch'));
  }
  ctx.db.prepare('DELETE FROM user_branches WHERE user_id = ?').run(userId);
  const give = ctx.db.prepare('INSERT INTO user_branches (user_id, branch_id) VALUES (?, ?)');
  // The Set drops repeats: 4, 4, 7 gives two rows. An empty list leaves no rows, which stands for
  // all branches.
  for (const branchId of new Set(branchIds)) give.run(userId, branchId);
}

function hashPin(pin: string): string {
  if (!/^\d{4,8}$/.test(pin)) throw invalid(msg('errors.auth.pin_must_4_8_digits'));
  return hashSecret(pin);
}

function hashPassword(password: string): string {
  if (password.length < 6) throw invalid(msg('errors.auth.password_must_least_6_characters'));
  return hashSecret(password);
}

export function setUserPin(ctx: ServiceContext, { user_id, pin }: { user_id: number; pin: string }): void {
  refuseSecretOf(ctx, requireUser(ctx), user_id);
  storeSecret(ctx, user_id, { pin_hash: hashPin(pin) }, 'user.pin_changed');
}

export function setUserPassword(
  ctx: ServiceContext,
  { user_id, password }: { user_id: number; password: string },
): void {
  refuseSecretOf(ctx, requireUser(ctx), user_id);
  storeSecret(ctx, user_id, { password_hash: hashPassword(password) }, 'user.password_changed');
}

/** Nobody takes over somebody with more rights. One's own secrets are changed where the present one is asked for. */
function refuseSecretOf(ctx: ServiceContext, actor: SessionUser, userId: number): void {
  const person = requirePerson(ctx.db, userId);
  refuseBeyondPerson(ctx.db, actor, userId);
  // refuseBeyondPerson lets actors through for themselves, so they are stopped here. Somebody
  // without any secret may still set a first one this way.
  if (userId === actor.id && hasSecret(person)) throw invalid(msg('errors.auth.own_secret_under_account'));
}

/**
 * The change and its log entry share one transaction, so that neither is kept without the other.
 * The log is given the action but no values.
 */
function storeSecret(ctx: ServiceContext, userId: number, secret: RowData<'users'>, action: string): void {
  ctx.db.transaction(() => {
    updateRow(ctx, 'users', userId, secret);
    audit(ctx, action, 'user', userId);
  });
}

/** Either of a person's own secrets lets them change both. */
export async function changeOwnSecret(
  ctx: ServiceContext,
  { current, password, pin }: { current?: string | null; password?: string; pin?: string },
): Promise<void> {
  const { id } = requireUser(ctx);
  // Awaited before anything is stored, or a refusal would come too late. Somebody without a secret
  // has none to be asked for.
  if (hasSecret(requirePerson(ctx.db, id))) await requireOwnSecret(ctx, current);
  if (password) storeSecret(ctx, id, { password_hash: hashPassword(password) }, 'user.password_changed');
  if (pin) storeSecret(ctx, id, { pin_hash: hashPin(pin) }, 'user.pin_changed');
}

/**
 * Whether somebody else has this PIN too, so that neither can sign in or approve by it alone. Stored PINs can't be
 * compared, so it has to be asked when one is given.
 */
export async function isPinTaken(ctx: ServiceContext, pin: string, userId: number): Promise<boolean> {
  // Without the first condition, a PIN that the person has already would count as taken.
  const others = peopleWithPin(ctx).filter((person) => person.id !== userId && person.is_active === 1);
  return (await holdersOfPin(pin, others)).length > 0;
}

export function setUserActive(
  ctx: ServiceContext,
  { user_id, active }: { user_id: number; active: boolean },
): void {
  const actor = requireUser(ctx);
  // Together with protectSuperAdmin this keeps a super admin active: only one of them can switch
  // off another, and not themselves.
  if (user_id === actor.id && !active) throw invalid(msg('errors.auth.you_cannot_disable_your_own_account'));
  requirePerson(ctx.db, user_id);
  protectSuperAdmin(ctx.db, actor, user_id);
  ctx.db.transaction(() => {
    // `super_admin_until` isn't touched, as the role stays. The moment of switching off is kept in
    // `rights_set_at`.
    updateRow(ctx, 'users', user_id, { is_active: active, rights_set_at: now() });
    audit(ctx, active ? 'user.enabled' : 'user.disabled', 'user', user_id);
  });
}

/**
 * Two computers may each have switched off the other's last super admin, or taken that role from them. Whoever it happened
 * to last is one again, or nobody could manage the business any more.
 */
export function bringBackSuperAdmin(ctx: ServiceContext): void {
  if (hasSuperAdmin(ctx.db)) return;
  // No super admin is active at this point, so those found by role are switched off, and the rest
  // lost the role. The latest moment wins: if one lost the role at 10:00 and another was switched
  // off at 10:05, the second is chosen. `uuid` settles a tie. People with neither password nor PIN
  // are passed over.
  const last = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM users WHERE (id IN (${SUPER_ADMINS}) OR super_admin_until IS NOT NULL)
         AND deleted_at IS NULL AND COALESCE(password_hash, pin_hash) IS NOT NULL
       ORDER BY COALESCE(super_admin_until, rights_set_at, updated_at) DESC, uuid`,
    )
    .get();
  if (!last) return;
  // Somebody who was merely switched off still has the role and needs no second row.
  if (!holdsSuperAdmin(ctx.db, last.id))
    ctx.db
      .prepare(`INSERT INTO user_roles (user_id, role_id) SELECT ?, id FROM roles WHERE code = 'super_admin'`)
      .run(last.id);
  updateRow(ctx, 'users', last.id, { is_active: true, super_admin_until: null, rights_set_at: now() });
  audit(ctx, 'user.enabled', 'user', last.id);
}
