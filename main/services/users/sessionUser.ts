import { msg } from '../../../shared/i18n/descriptor.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { madeHere } from '../../db/madeHere.ts';
import { notFound } from '../../errors.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { sessionOutlets } from '../settings/outlets.ts';
import { computerBranch } from './computerBranch.ts';

/** In the audit log, with the computer as its entity. */
export const BRANCH_CHANGED = 'auth.branch_changed';

type Person = Pick<SessionUser, 'id' | 'username' | 'full_name' | 'avatar_path' | 'language'>;

/** The person as services and screens know them. Whether they are still active is for the caller to ask. */
export function buildSessionUser(
  db: NodeSqliteDriver,
  userId: number,
  preferredBranchId?: number | null,
  preferredOutletId?: number | null,
): SessionUser {
  const person = db
    .prepare<Person>(
      'SELECT id, username, full_name, avatar_path, language FROM users WHERE id = ? AND deleted_at IS NULL',
    )
    .get(userId);
  if (!person) throw notFound(msg('errors.missing.user'));

  const held = db
    .prepare<{ code: string; name: string }>(
      'SELECT r.code, r.name FROM user_roles ur JOIN roles r ON r.id = ur.role_id WHERE ur.user_id = ? ORDER BY r.id',
    )
    .all(userId);
  const roles = held.map(({ code }) => code);
  const permissions = db
    .prepare<{ code: string }>(
      `SELECT DISTINCT rp.permission_code AS code FROM user_roles ur
       JOIN role_permissions rp ON rp.role_id = ur.role_id WHERE ur.user_id = ?`,
    )
    .all(userId)
    .map((permission) => permission.code);
  const isSuperAdmin = roles.includes('super_admin') || permissions.includes('*');

  const branchIds = allowedBranches(db, userId, isSuperAdmin);
  const branchId = currentBranch(db, branchIds, preferredBranchId);
  return {
    ...person,
    roles,
    role_names: held.map(({ name }) => name),
    permissions,
    is_super_admin: isSuperAdmin,
    branch_ids: branchIds,
    branch_id: branchId,
    ...sessionOutlets(db, branchId, preferredOutletId),
  };
}

/**
 * The person as they begin to work on the asking computer. Most people may work in all branches, and would sell another
 * one's goods if they began in the default one. Whoever changed the branch here today, or has a drawer open, goes on there.
 */
export function buildNewSession({ db, deviceId }: ServiceContext, userId: number): SessionUser {
  type Place = { branch_id: number | null };
  const chosenToday = db.prepare<Place>(
    `SELECT branch_id FROM audit_logs WHERE entity = 'device' AND entity_id = ? AND action = '${BRANCH_CHANGED}'
       AND user_id = ? AND created_at >= ? ORDER BY id DESC LIMIT 1`,
  );
  const openDrawer = db.prepare<Place>(
    `SELECT branch_id FROM cash_shifts WHERE ${madeHere('device_id')} AND user_id = ? AND status = 'open'
     ORDER BY id DESC LIMIT 1`,
  );
  const place =
    chosenToday.get(deviceId, userId, beginningOf({ db }, today({ db }))) ?? openDrawer.get(deviceId, userId);
  return buildSessionUser(db, userId, place?.branch_id ?? computerBranch({ db, deviceId }));
}

/** A person who was given no branch works in all of them, and so does a super admin. */
function allowedBranches(db: NodeSqliteDriver, userId: number, isSuperAdmin: boolean): number[] {
  const own = db
    .prepare<{ branch_id: number }>(
      'SELECT branch_id FROM user_branches WHERE user_id = ? ORDER BY branch_id',
    )
    .all(userId)
    .map((row) => row.branch_id);
  if (own.length > 0 && !isSuperAdmin) return own;
  return db
    .prepare<{ id: number }>('SELECT id FROM branches WHERE is_active = 1 AND deleted_at IS NULL ORDER BY id')
    .all()
    .map((branch) => branch.id);
}

/** A branch that has closed is left for another one, which its people would not find by themselves. */
function currentBranch(db: NodeSqliteDriver, allowed: number[], preferred?: number | null): number {
  const open = db
    .prepare<{ id: number }>(
      'SELECT id FROM branches WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, id',
    )
    .all()
    .map(({ id }) => id)
    .filter((id) => allowed.includes(id));
  if (preferred && open.includes(preferred)) return preferred;
  // Books without any branch at all: the first one will be number 1.
  return open[0] ?? allowed[0] ?? 1;
}
