import { msg } from '../../../shared/i18n/descriptor.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { madeHere, REPLACED_IDS } from '../../db/madeHere.ts';
import { notFound } from '../../errors.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { sessionOutlets } from '../settings/outlets.ts';

/** In the audit log, with the computer as its entity: a later sign-in there begins in that branch. */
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
 * The person as they begin to work on the asking computer, which stands in one branch. Most people may work in all of
 * them, and would sell another one's goods if they began in the default one. Whoever changed the branch here today goes
 * on in it.
 */
export function buildNewSession({ db, deviceId }: ServiceContext, userId: number): SessionUser {
  type Place = { branch_id: number | null };
  const changes = `SELECT branch_id FROM audit_logs
    WHERE entity = 'device' AND entity_id = ? AND action = '${BRANCH_CHANGED}'`;
  const chosenToday = db.prepare<Place>(
    `${changes} AND user_id = ? AND created_at >= ? ORDER BY id DESC LIMIT 1`,
  );
  const drawers = `SELECT id, branch_id FROM cash_shifts
    WHERE (${madeHere('device_id')} OR device_id IN (${REPLACED_IDS}))`;
  const ownDrawer = db.prepare<Place>(
    `${drawers} AND user_id = ? ORDER BY device_id = ? DESC, id DESC LIMIT 1`,
  );
  // Most of the last ones tell: whoever once sold for another branch here moves nobody else there.
  const usualDrawer = db.prepare<Place>(
    `SELECT branch_id FROM (${drawers} ORDER BY device_id = ? DESC, id DESC LIMIT 10)
     GROUP BY branch_id ORDER BY COUNT(*) DESC, MAX(id) DESC`,
  );
  // An office or a store room has no drawer.
  const lastChosen = db.prepare<Place>(`${changes} ORDER BY user_id = ? DESC, id DESC LIMIT 1`);
  const place =
    chosenToday.get(deviceId, userId, beginningOf({ db }, today({ db }))) ??
    ownDrawer.get(deviceId, userId, deviceId) ??
    usualDrawer.get(deviceId, deviceId) ??
    lastChosen.get(deviceId, userId);
  const user = buildSessionUser(db, userId, place?.branch_id);
  if (!place?.branch_id || user.branch_ids.includes(place.branch_id)) return user;
  const open = 'SELECT name FROM branches WHERE id = ? AND is_active = 1 AND deleted_at IS NULL';
  const branch = db.prepare<{ name: string }>(open).get(place.branch_id);
  return { ...user, ...(branch && { computer_branch: branch.name }) };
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
