/*
 * Answers whether somebody may manage waiters, and finds the waiter profile behind a user id. The
 * profile lookups share one query and differ only in what a missing profile gives: undefined,
 * false or a not-found error.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { Employment } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import { may } from '../../may.ts';

type Waiter = { id: number; code: string; employment_status: Employment; full_name: string };

export function isWaiterManager(ctx: ServiceContext): boolean {
  return may(ctx, 'waiter.manage');
}

export function myProfile(ctx: ServiceContext, userId: number): Waiter | undefined {
  // Employment status is returned but not filtered on, so a caller that needs an active waiter
  // must test it, as `signIn` does.
  return ctx.db
    .prepare<Waiter>(
      `SELECT p.id, p.code, p.employment_status, u.full_name
       FROM waiter_profiles p JOIN users u ON u.id = p.user_id WHERE p.user_id = ?`,
    )
    .get(userId);
}

export function hasWaiterProfile(ctx: ServiceContext, userId: number): boolean {
  return myProfile(ctx, userId) !== undefined;
}

export function requireWaiter(ctx: ServiceContext, userId: number): Waiter {
  const waiter = myProfile(ctx, userId);
  if (!waiter) throw notFound(msg('errors.waiters.not_found'));
  return waiter;
}
