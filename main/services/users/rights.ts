import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionGrant } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { SessionUser } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { AppError, invalid } from '../../errors.ts';

/** Nobody hands out, or takes over, more than they hold themselves. */

type HeldRole = { id: number; code: string; name: string };

export function rolesOf(db: NodeSqliteDriver, userId: number): HeldRole[] {
  return db
    .prepare<HeldRole>(
      'SELECT r.id, r.code, r.name FROM user_roles ur JOIN roles r ON r.id = ur.role_id WHERE ur.user_id = ?',
    )
    .all(userId);
}

export function grantsOf(db: NodeSqliteDriver, roleId: number): PermissionGrant[] {
  return db
    .prepare<{ code: PermissionGrant }>(
      'SELECT permission_code AS code FROM role_permissions WHERE role_id = ? ORDER BY permission_code',
    )
    .all(roleId)
    .map(({ code }) => code);
}

function beyondRightsOf(db: NodeSqliteDriver, actor: SessionUser, role: HeldRole): PermissionGrant[] {
  if (actor.is_super_admin) return [];
  return grantsOf(db, role.id).filter((grant) => grant === '*' || !hasPermission(actor.permissions, grant));
}

export function mayMoreThan(db: NodeSqliteDriver, actor: SessionUser, userId: number): boolean {
  return rolesOf(db, userId).some((role) => beyondRightsOf(db, actor, role).length > 0);
}

/** Refuses a role that reaches further than the rights of whoever gives it, or uses it by another's secret. */
export function refuseBeyond(db: NodeSqliteDriver, actor: SessionUser, role: HeldRole): void {
  const beyond = beyondRightsOf(db, actor, role);
  if (beyond.length === 0) return;
  throw new AppError(
    'forbidden',
    msg('errors.auth.role_beyond_your_own', { role: role.name, permissions: firstFew(beyond) }),
    { role: role.code, permissions: beyond },
    403,
  );
}

/** For the secret of another person: with it, everything that they may do could be done in their name. */
export function refuseBeyondPerson(db: NodeSqliteDriver, actor: SessionUser, userId: number): void {
  if (userId === actor.id) return;
  for (const role of rolesOf(db, userId)) refuseBeyond(db, actor, role);
}

/** Only a super admin changes another one: once nobody is one, nobody can make one. */
export function protectSuperAdmin(db: NodeSqliteDriver, actor: SessionUser, userId: number): void {
  if (userId === actor.id || actor.is_super_admin) return;
  for (const role of rolesOf(db, userId)) {
    if (grantsOf(db, role.id).includes('*')) refuseBeyond(db, actor, role);
  }
}

/** A super admin may step down or switch themselves off, but not as the last one. */
export function requireSuperAdmin(db: NodeSqliteDriver): void {
  if (!hasSuperAdmin(db)) throw invalid(msg('errors.auth.last_super_admin'));
}

export function hasSuperAdmin(db: NodeSqliteDriver): boolean {
  return db.prepare(`${SUPER_ADMINS} AND u.is_active = 1`).get() !== undefined;
}

export function holdsSuperAdmin(db: NodeSqliteDriver, userId: number): boolean {
  return db.prepare(`${SUPER_ADMINS} AND u.id = ?`).get(userId) !== undefined;
}

export const SUPER_ADMINS = `SELECT u.id FROM users u JOIN user_roles ur ON ur.user_id = u.id
  JOIN role_permissions rp ON rp.role_id = ur.role_id AND rp.permission_code = '*' WHERE u.deleted_at IS NULL`;

export function firstFew(codes: readonly string[]): string {
  return codes.slice(0, 5).join(', ');
}
