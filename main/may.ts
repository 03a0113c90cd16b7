import type { PermissionCode } from '../shared/permissions/catalog.ts';
import { hasPermission } from '../shared/permissions/hasPermission.ts';
import type { ServiceContext } from './context.ts';

/** Whether the signed-in person holds at least one of these permissions. Null stands for something open to everybody. */
export function may({ user }: Pick<ServiceContext, 'user'>, ...codes: (PermissionCode | null)[]): boolean {
  return (
    user !== null &&
    codes.some((code) => code === null || hasPermission(user.permissions, code, user.is_super_admin))
  );
}

/** Work without a signed-in person sees the whole business, so it passes too. */
export function maySee(ctx: ServiceContext, ...codes: PermissionCode[]): boolean {
  return !ctx.user || may(ctx, ...codes);
}
