import { msg } from '../../../shared/i18n/descriptor.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { requireApprover } from '../users/supervisors.ts';
import { fashionOf } from './settings.ts';

/** The id of whoever approves: the signed-in person if they hold the permission, else the named supervisor. */
export function approver(
  ctx: ServiceContext,
  userId: number | null | undefined,
  permission: PermissionCode,
  what: string,
): number {
  const user = requireUser(ctx);
  if (may(ctx, permission)) return user.id;
  return requireApprover(ctx, permission, userId, {
    needed: msg('errors.atelier.what_needs_managers_approval', { what, action: wordKey(what) }),
    notAllowed: msg('errors.atelier.user_not_allowed_approve'),
  }).id;
}

/** Who lets garments leave while money is owed on them. */
export function releaseApprover(ctx: ServiceContext, userId: number | null | undefined): number {
  return fashionOf(ctx).pickup_requires_balance
    ? approver(ctx, userId, 'atelier.override', 'Handing over a garment with money owed')
    : approver(ctx, userId, 'sale.credit', 'Leaving a balance on the account');
}
