/*
 * Guards for the stock issue services: each returns normally or throws, so callers put them ahead
 * of the work they protect. The permission checks get the signed-in user first and then test the
 * codes, while the last guard asks the settings instead.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { ISSUE_PERMISSIONS, PLACE_PERMISSIONS } from '../../../../shared/inventory/stockIssues.ts';
import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../../shared/permissions/hasPermission.ts';
import type { ServiceContext, SessionUser } from '../../../context.ts';
import { AppError, requireUser } from '../../../errors.ts';
import { getSettings } from '../../settings/settings.ts';

/**
 * Passes the super admin flag along with the permission list, so the callers need not test it
 * themselves.
 */
export function holds(user: SessionUser, permission: PermissionCode): boolean {
  return hasPermission(user.permissions, permission, user.is_super_admin);
}

/**
 * Returns the user, so that a service can record who acted without looking the session up again.
 */
export function requirePermission(ctx: ServiceContext, permission: PermissionCode): SessionUser {
  const user = requireUser(ctx);
  if (holds(user, permission)) return user;
  const refusal = msg('errors.stock_issues.you_not_allowed_what', { permission });
  throw new AppError('forbidden', refusal, { permission }, 403);
}

/**
 * One permission of the list is enough, so the refusal names no single code.
 */
export function assertSeesIssues(ctx: ServiceContext): void {
  const user = requireUser(ctx);
  if (ISSUE_PERMISSIONS.some((permission) => holds(user, permission))) return;
  throw new AppError(
    'forbidden',
    msg('errors.stock_issues.you_not_allowed_see_stock_issues'),
    undefined,
    403,
  );
}

/**
 * Any one of the list will do, but the error details name just the first.
 */
export function assertSeesPlaces(ctx: ServiceContext): void {
  const user = requireUser(ctx);
  if (PLACE_PERMISSIONS.some((one) => holds(user, one))) return;
  throw new AppError('forbidden', msg('errors.permission'), { permission: PLACE_PERMISSIONS[0] }, 403);
}

/** Only new work is stopped: what is under way can still be cancelled, received and returned. */
export function assertIssuingOn(ctx: ServiceContext): void {
  if (getSettings(ctx.db).stock_issuing.enabled) return;
  const refusal = msg('errors.stock_issues.stock_issuing_switched_off_manager_turn');
  throw new AppError('feature_off', refusal, undefined, 403);
}
