import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PermissionGrant } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ApprovalLevel } from '../../../shared/settings/approvals.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { areaOf } from './areas.ts';
import type { ApprovalRequest } from './records.ts';

/** Who may sign off a level. It is asked anew at every decision: roles change while documents wait. */

function qualifies(user: SessionUser, { role_codes, permissions }: ApprovalLevel, area: string): boolean {
  if (user.is_super_admin) return true;
  if (role_codes.length === 0 && permissions.length === 0) {
    return hasPermission(user.permissions, areaOf(area).permission);
  }
  if (role_codes.some((code) => user.roles.includes(code))) return true;
  return (
    permissions.length > 0 &&
    permissions.every((code) => hasPermission(user.permissions, code as PermissionGrant))
  );
}

/** Why this person may not decide the request now; null when they may. Nobody decides what they asked for. */
export function blockedReason(
  db: NodeSqliteDriver,
  user: SessionUser,
  request: ApprovalRequest,
): MessageDescriptor | null {
  if (request.status !== 'pending') return msg('errors.approvals.no_longer_waiting');
  if (request.requested_by === user.id) return msg('errors.approvals.someone_else_must_approve');
  const approvedBefore = request.steps.some(
    (step) => step.user_id === user.id && step.decision === 'approved',
  );
  if (request.distinct_approvers && approvedBefore) return msg('errors.approvals.approved_earlier_level');
  const asked = currentLevel(request);
  if (!asked) return msg('errors.approvals.no_level_waiting');
  const level = withoutDeletedRoles(db, asked);
  if (qualifies(user, level, request.area)) return null;
  return msg('errors.approvals.level_approved_by', {
    level: String(request.current_level),
    name: level.name,
    who: describeLevel(db, level, request.area),
  });
}

export function currentLevel(request: ApprovalRequest): ApprovalLevel | undefined {
  return request.levels[request.current_level - 1];
}

/**
 * A document keeps the levels of the day it was sent, and a role may go meanwhile. Nobody can be given that one any
 * more, so a level that asked for no other is open to whoever has the area's right.
 */
function withoutDeletedRoles(db: NodeSqliteDriver, level: ApprovalLevel): ApprovalLevel {
  const exists = db.prepare('SELECT 1 FROM roles WHERE code = ? AND deleted_at IS NULL');
  return { ...level, role_codes: level.role_codes.filter((code) => exists.get(code)) };
}

function describeLevel(db: NodeSqliteDriver, level: ApprovalLevel, area: string): string {
  const roles = level.role_codes.map((code) => roleName(db, code)).join(' or ');
  const count = String(level.permissions.length);
  if (roles && level.permissions.length > 0)
    return english('errors.approvals.who_has_role_or_permissions', { roles, count });
  if (roles) return english('errors.approvals.who_has_role', { roles });
  if (level.permissions.length > 0) return english('errors.approvals.who_has_permissions', { count });
  return english('errors.approvals.who_may', { right: areaOf(area).permission.replace('.', ' ') });
}

function roleName(db: NodeSqliteDriver, code: string): string {
  return db.prepare<{ name: string }>('SELECT name FROM roles WHERE code = ?').get(code)?.name ?? code;
}

/** The people who qualify for a level, whoever raises the document. */
export function eligibleApprovers(
  ctx: ServiceContext,
  { area, level }: { area: string; level: ApprovalLevel },
): { id: number; full_name: string }[] {
  const present = withoutDeletedRoles(ctx.db, level);
  return activePeople(ctx.db)
    .filter((user) => qualifies(user, present, area))
    .map(({ id, full_name }) => ({ id, full_name }));
}

/** The ids of those who may decide the request's current level now. */
export function approversOf(ctx: ServiceContext, request: ApprovalRequest): number[] {
  return activePeople(ctx.db)
    .filter((user) => blockedReason(ctx.db, user, request) === null)
    .map((user) => user.id);
}

function activePeople(db: NodeSqliteDriver): SessionUser[] {
  return db
    .prepare<{ id: number }>(
      'SELECT id FROM users WHERE is_active = 1 AND deleted_at IS NULL ORDER BY full_name',
    )
    .all()
    .map(({ id }) => buildSessionUser(db, id));
}
