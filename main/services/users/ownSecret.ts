import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { type Person, requirePerson } from './person.ts';
import { verifySecret } from './secrets.ts';
import { slowGuessing } from './throttle.ts';

/**
 * Asked before anything changes how the signed-in person signs in: whoever finds their screen open must not be able to
 * lock them out or come back as them. Their password will do, and their PIN unless only the password is taken.
 */
export function requireOwnSecret(
  ctx: ServiceContext,
  typed: string | null | undefined,
  { passwordOnly = false, wrong = msg('errors.auth.current_secret_wrong') } = {} as Options,
): Promise<void> {
  const { id } = requireUser(ctx);
  return slowGuessing(ctx.db, requirePerson(ctx.db, id), async () => {
    // Read here: they may have been changed while this attempt waited.
    const { password_hash, pin_hash } = requirePerson(ctx.db, id);
    if (await verifySecret(typed ?? '', password_hash)) return;
    if (!passwordOnly && (await verifySecret(typed ?? '', pin_hash))) return;
    audit(ctx, 'user.secret_change_refused', 'user', id, null, ctx.origin);
    throw new AppError('invalid_credentials', wrong, undefined, 401);
  });
}

type Options = { passwordOnly?: boolean; wrong?: MessageDescriptor };

export const hasSecret = ({ password_hash, pin_hash }: Person): boolean =>
  password_hash !== null || pin_hash !== null;
