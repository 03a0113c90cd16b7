import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { hasAnyPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { ownerClause } from '../users/visibility.ts';

/** Whoever approves, receives or pays does so for everybody's orders, and has to see them for that. */
export const ACTS_ON_ANY_ORDER = [
  'purchase.approve',
  'purchase.receive',
  'supplier.manage',
] as const satisfies readonly PermissionCode[];

/** The condition that keeps a list to the purchase records that the viewer may see. */
export function purchasesOf(ctx: ServiceContext, column: string): { sql: string; params: SqlParam[] } {
  const { user } = ctx;
  if (user && hasAnyPermission(user.permissions, ACTS_ON_ANY_ORDER)) return { sql: 'TRUE', params: [] };
  return ownerClause(ctx, 'purchase', column);
}
