/*
 * Refuses a request by throwing an AppError, in a fixed order: no session (401), a permission not
 * held (403), then a module that is switched off (403), which is checked for public channels as
 * well.
 */
import { msg } from '../../shared/i18n/descriptor.ts';
import { hasAnyPermission } from '../../shared/permissions/hasPermission.ts';
import { AppError } from '../errors.ts';
import type { HandlerContext, HandlerMeta } from './registry.ts';

export function checkAccess(ctx: Pick<HandlerContext, 'session' | 'modules'>, meta: HandlerMeta): void {
  if (!meta.public) {
    const { session } = ctx;
    if (!session) throw new AppError('unauthenticated', msg('errors.session_ended'), undefined, 401);
    // Each list is checked separately, so holding a right from `permission` does not make up for
    // `also`. An absent list becomes empty and demands nothing.
    for (const needed of [[meta.permission ?? []].flat(), [meta.also ?? []].flat()]) {
      if (needed.length > 0 && !hasAnyPermission(session.permissions, needed, session.is_super_admin)) {
        throw new AppError('forbidden', msg('errors.permission'), { permission: needed[0] }, 403);
      }
    }
  }
  if (meta.module && !ctx.modules()[meta.module]) {
    const text = msg('errors.ipc.feature_not_enabled_your_business');
    throw new AppError('module_disabled', text, { module: meta.module }, 403);
  }
}
