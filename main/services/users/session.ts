/*
 * Puts the signed-in person into the app context, takes them out again, and builds them anew when
 * they choose another branch or outlet. A switch checks the new session before setting it, so a
 * refused one leaves the old session in use. Both switches need somebody signed in.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { SessionUser } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { BootstrapPayload } from '../app/records.ts';
import { audit } from '../audit/audit.ts';
import { tellComputerBranch } from './computerBranch.ts';
import type { SessionState } from './records.ts';
import { BRANCH_CHANGED, buildSessionUser } from './sessionUser.ts';

export function readSession(ctx: AppContext): SessionState {
  return { session: ctx.session, training: ctx.training, modules: ctx.modules() };
}

export function startSession(ctx: AppContext, user: SessionUser): BootstrapPayload {
  ctx.setSession(user);
  return ctx.bootstrap();
}

export function endSession(ctx: AppContext): { ok: true } {
  const { session } = ctx;
  if (session) {
    // Written before the session is cleared, while there is still somebody to name.
    audit(ctx.serviceContext(), 'auth.logout', 'user', session.id);
    ctx.setTraining(session.id, false);
  }
  ctx.setSession(null);
  return { ok: true };
}

/**
 * The selling outlet is chosen anew, also when the branch is the one in use. With `stands_here` the computer stands in that
 * branch, and everybody begins there from now on.
 */
export function switchBranch(
  ctx: AppContext,
  { branch_id, stands_here }: ChannelData<'auth.switchBranch'>,
): BootstrapPayload {
  const next = buildSessionUser(ctx.db, ctx.session!.id, branch_id);
  // buildSessionUser falls back to another branch instead of failing, so a different id in the
  // result means that the wanted one is closed or not theirs.
  if (next.branch_id !== branch_id) {
    throw new AppError('forbidden', msg('errors.auth.you_not_assigned_branch'), undefined, 403);
  }
  ctx.setSession(next);
  // Taken after the new session is set: buildNewSession later reads the branch of this audit entry
  // as the one chosen today.
  const here = ctx.serviceContext();
  if (stands_here) tellComputerBranch(here, branch_id);
  audit(here, BRANCH_CHANGED, 'device', here.deviceId);
  return ctx.bootstrap();
}

export function switchOutlet(
  ctx: AppContext,
  { outlet_id }: { outlet_id?: number | null },
): BootstrapPayload {
  const next = buildSessionUser(ctx.db, ctx.session!.id, ctx.branchId, outlet_id);
  if (outlet_id && next.outlet_id !== outlet_id) {
    throw new AppError('invalid', msg('errors.outlets.not_an_outlet'), undefined, 422);
  }
  return startSession(ctx, next);
}
