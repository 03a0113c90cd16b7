import type { SessionUser } from '../../../shared/users/session.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { audit } from '../audit/audit.ts';
import type { SignInMethod } from './records.ts';
import { buildNewSession } from './sessionUser.ts';

/** Records that somebody proved who they are, and answers them as the session's new person. */
export function noteSignIn(ctx: ServiceContext, userId: number, method: SignInMethod): SessionUser {
  const { device, ip } = ctx.origin;
  const moment = now();
  // When people sign in is nobody's business on the other devices: the row is not queued.
  ctx.db
    .prepare(
      `UPDATE users SET last_login_at = ?, last_seen_at = ?, last_login_method = ?, last_login_device = ?,
         last_login_ip = ? WHERE id = ?`,
    )
    .run(moment, moment, method, device, ip, userId);
  const user = buildNewSession(ctx, userId);
  audit({ ...ctx, user, branchId: user.branch_id }, 'auth.login', 'user', userId, null, {
    method,
    device,
    ip,
  });
  return user;
}
