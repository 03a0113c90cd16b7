import { msg } from '../../../shared/i18n/descriptor.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { requireApprover } from '../users/supervisors.ts';

/**
 * Passes when the cashier holds the permission or a supervisor who holds it has approved. Returns that supervisor,
 * or null when the cashier's own right was enough. `what` names the action in the refusal, whose message has its own sentence for each.
 */
export function requirePermissionOrAuth(
  ctx: ServiceContext,
  permission: PermissionCode,
  authorizedBy: number | null | undefined,
  what: string,
): SessionUser | null {
  requireUser(ctx);
  if (may(ctx, permission)) return null;
  return requireApprover(ctx, permission, authorizedBy, {
    needed: msg('errors.sales.what_requires_manager_authorization', { what, action: wordKey(what) }),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  });
}

/**
 * Whoever takes money for work or goods ahead may call that off only with the right to give the money back, or with a
 * supervisor's approval. Returns that supervisor's id, or null when their own right was enough.
 */
export function requireRightToCancel(
  ctx: ServiceContext,
  permission: PermissionCode,
  authorizedBy: number | null | undefined,
): number | null {
  requireUser(ctx);
  if (may(ctx, permission)) return null;
  return requireApprover(ctx, permission, authorizedBy, {
    needed: msg('errors.sales.cancelling_needs_approval'),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  }).id;
}

/** Voids and refunds always name an approver. Whoever holds the permission may name themselves. */
export function requireApproval(
  ctx: ServiceContext,
  permission: PermissionCode,
  authorizedBy: number | null | undefined,
  what: string,
): SessionUser {
  requireUser(ctx);
  return requireApprover(ctx, permission, authorizedBy, {
    needed: msg('errors.sales.what_needs_supervisors_approval', { what, action: wordKey(what) }),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  });
}

/** Who approved and who acted, as the audit entry of a void or refund records them. */
export function approvalTrail(ctx: ServiceContext, approver: SessionUser) {
  return {
    authorized_by: approver.id,
    authorized_by_name: approver.full_name,
    performed_by: requireUser(ctx).id,
  };
}
