/*
 * Lets the owner see, confirm and carry out a reset on this device. The preview is a dry run of
 * the same engine that deletes. confirmReset then checks the person, the phrase and the password,
 * and plans once more to see that nothing has been added since. performReset expects that check
 * and the backup to be done, and does the deleting and the record keeping in one transaction.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import { requirePerson } from '../users/person.ts';
import { verifySecret } from '../users/secrets.ts';
import { slowGuessing } from '../users/throttle.ts';
import { resetTransaction, run } from './engine.ts';
import { markApplied, saveLastReset } from './history.ts';
import { resetWithAccounts } from './openAccounts.ts';
import type { ResetPlan } from './records.ts';

/** The owner's reset on this device: preview, confirmation and the run itself. */

export function requireOwner(ctx: ServiceContext): SessionUser {
  const user = requireUser(ctx);
  if (!user.is_super_admin)
    throw new AppError('forbidden', msg('errors.data_reset.owner_only'), undefined, 403);
  return user;
}

/**
 * Passing `true` makes this a dry run: it returns the plan with its row counts and deletes
 * nothing.
 */
export function previewReset(ctx: ServiceContext, groups: readonly string[]): ResetPlan {
  requireOwner(ctx);
  return run(ctx, groups, true, '');
}

/** What the owner must type: the name of the business. */
export function confirmationPhrase({ db }: ServiceContext): string {
  const organization = db.prepare<{ name: string }>('SELECT name FROM organizations ORDER BY id').get();
  // Falls back to the first organization when the settings hold no name or only blanks. The result
  // may be empty, which confirmReset refuses.
  return getSettings(db).business_name.trim() || (organization?.name.trim() ?? '');
}

/** Checks the confirmation, and that no other groups would go than the ones that the owner reviewed. */
export async function confirmReset(
  ctx: ServiceContext,
  { groups, phrase: typed, password, acknowledged }: ChannelData<'dataReset.perform'>,
): Promise<ResetPlan> {
  const owner = requireOwner(ctx);
  if (!acknowledged) throw invalid(msg('errors.data_reset.not_acknowledged'));
  const phrase = confirmationPhrase(ctx);
  // Without a name there is nothing to type, so an empty answer must not count as a match.
  // Capitals matter, blanks at the ends don't.
  if (!phrase || typed.trim() !== phrase) throw invalid(msg('errors.data_reset.phrase_mismatch', { phrase }));
  await assertPassword(ctx, owner, password);

  const plan = await longRead(ctx, 'dataReset.plan', groups);
  // Asking for "products" alone adds "stock" and fails the first test. "sales" twice adds nothing,
  // but gives one group for two keys and fails the second. The new plan goes with the error.
  if (plan.added.length > 0 || plan.groups.length !== groups.length) {
    throw new AppError('reset_plan_changed', msg('errors.data_reset.plan_changed'), { plan }, 409);
  }
  return plan;
}

async function assertPassword(ctx: ServiceContext, owner: SessionUser, password: string): Promise<void> {
  const hash = findRow(ctx, 'users', owner.id)?.password_hash;
  if (!hash) throw invalid(msg('errors.data_reset.password_needed'));
  // The mismatch is thrown inside the callback, so slowGuessing sees the failed attempt.
  await slowGuessing(ctx.db, requirePerson(ctx.db, owner.id), async () => {
    if (await verifySecret(password, hash)) return;
    throw new AppError('invalid_credentials', msg('errors.data_reset.wrong_password'), undefined, 401);
  });
}

type ResetDetails = { reset_id: string; backup: string; cloud: 'cleared' | 'local_only' };

/** The audit entry is written after the deletions, so it survives a reset of the activity log. */
export function performReset(
  ctx: ServiceContext,
  groups: readonly string[],
  { reset_id, backup, cloud }: ResetDetails,
): ResetPlan {
  const owner = requireOwner(ctx);
  // Deletions, mark, summary and audit entry succeed or fail together.
  return resetTransaction(ctx.db, () => {
    const plan = resetWithAccounts(ctx, () => run(ctx, groups, false, reset_id));
    const { requested, added, total: rows, tables, detached, preserved, at } = plan;
    // Makes applyRemoteReset return null if this reset is later received from the cloud service,
    // which would otherwise run it again.
    markApplied(ctx, reset_id);
    saveLastReset(ctx, { reset_id, at, groups: plan.groups, rows, cloud: cloud === 'cleared', backup });
    audit(ctx, 'data.reset', 'system', reset_id, null, {
      groups: plan.groups,
      requested,
      added,
      rows,
      tables,
      detached,
      preserved,
      backup,
      cloud,
      confirmed_by: owner.username,
      confirmation: { phrase: true, password: true, acknowledged: true },
    });
    return plan;
  });
}
