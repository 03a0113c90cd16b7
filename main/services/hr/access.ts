import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import { may } from '../../may.ts';

/** The meta of every channel that needs the HR module. */
export const HR = { module: 'hr_payroll' } as const;

export function forbidden(): AppError {
  return new AppError('forbidden', msg('errors.forbidden'), undefined, 403);
}

/** Refuses unless the acting user holds at least one of these permissions. */
export function need(ctx: ServiceContext, ...codes: PermissionCode[]): void {
  if (!may(ctx, ...codes)) throw forbidden();
}

export function self({ user }: ServiceContext, userId: number | null | undefined): boolean {
  return user !== null && user.id === userId;
}

/** People may see their own; anybody else needs one of the permissions. */
export function needUnlessSelf(
  ctx: ServiceContext,
  userId: number | null | undefined,
  ...codes: PermissionCode[]
): void {
  if (!self(ctx, userId)) need(ctx, ...codes);
}

/** Whether the acting user may see this person's pay, bank, tax and identity details. */
export function seesSensitive(ctx: ServiceContext, userId: number): boolean {
  return self(ctx, userId) || may(ctx, 'hr.sensitive');
}

/** One who has left can decide nothing, and would be the only one to be asked. */
export function supervisorOf({ db }: ServiceContext, userId: number): number | null {
  const profile = db
    .prepare<{ supervisor_id: number | null }>(
      `SELECT w.supervisor_id FROM worker_profiles w JOIN users s ON s.id = w.supervisor_id AND s.is_active = 1
       WHERE w.user_id = ? AND w.deleted_at IS NULL`,
    )
    .get(userId);
  return profile?.supervisor_id ?? null;
}

export function supervises(ctx: ServiceContext, userId: number): boolean {
  return self(ctx, supervisorOf(ctx, userId));
}
