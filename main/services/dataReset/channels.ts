/*
 * Answers the three requests of the data reset: a preview of what would go, the reset itself and
 * its progress on other devices. A reset runs in a fixed order of confirmation, backup, cloud
 * record, deletion and acknowledgement. A failure in the first three ends it with the local
 * records still in place, while a failed acknowledgement no longer undoes anything. One reset id
 * ties the local history, the cloud record and the later status together.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { handle } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { platform } from '../../platform/platform.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';
import { isNewKind, isUnknown, mayBeUnknown } from '../sync/newKinds.ts';
import { backUpBeforeReset } from './backup.ts';
import { remainingRows } from './engine.ts';
import { RESET_GROUPS } from './groups.ts';
import { lastReset } from './history.ts';
import type { CloudResetStatus, DataResetAnswers, ResetOverview, ResetPlan } from './records.ts';
import { confirmationPhrase, confirmReset, performReset, requireOwner } from './reset.ts';
import { newResetId } from './resetTime.ts';

const manage = { permission: 'settings.manage' } as const;

export function registerDataResetHandlers(): void {
  handle('dataReset.preview', manage, overview);
  handle('dataReset.perform', manage, resetEverywhere);
  handle('dataReset.status', manage, resetStatus);
}

/** The client of the cloud service, when this device shares its records there. */
function sharingClient(app: AppContext): ApiClient | undefined {
  return app.sync.status().enabled ? app.cloud.apiClient() : undefined;
}

async function overview(
  app: AppContext,
  { groups }: ChannelData<'dataReset.preview'>,
): Promise<ResetOverview> {
  const ctx = app.serviceContext();
  // Rows are counted for one group at a time, so each can be shown before anything is chosen. The
  // plan is a longer read and stays null until at least one group is picked.
  return {
    groups: RESET_GROUPS.map(({ key, label }) => ({ key, label, rows: remainingRows(ctx, [key]) })),
    phrase: confirmationPhrase(ctx),
    plan: groups.length > 0 ? await longRead(ctx, 'dataReset.plan', groups) : null,
    cloud: sharingClient(app) ? 'cloud' : 'local_only',
    last: lastReset(ctx),
  };
}

/** The cloud service hears of the reset before anything is deleted, or other devices would send the records back. */
async function resetEverywhere(
  app: AppContext,
  confirmation: ChannelData<'dataReset.perform'>,
): Promise<DataResetAnswers['dataReset.perform']> {
  const ctx = app.serviceContext();
  // Comes first, so a rejected confirmation leaves neither a backup nor a cloud record behind.
  const plan = await confirmReset(ctx, confirmation);
  const backup = await backUpBeforeReset(ctx).catch((error) => {
    throw new AppError('backup_failed', msg('errors.data_reset.backup_failed'), { reason: textOf(error) });
  });
  // Not awaited: the reset doesn't wait for the online copy.
  app.copyBackupOnline(backup);
  // Fetched once, so that the record, the local history and the acknowledgement agree even if
  // syncing is switched while the reset runs.
  const client = sharingClient(app);
  const reset_id = newResetId(app.sync.status().clock_ahead_ms);
  // Throws when the cloud service can't be told, which ends the reset before the deletion below.
  // Without a client it is just undefined.
  const recorded = client && (await recordInCloud(ctx, client, { ...plan, reset_id }, backup));
  const result = performReset(ctx, plan.groups, {
    reset_id,
    backup,
    cloud: client ? 'cleared' : 'local_only',
  });
  // The session is read again because the reset has just changed the database beneath it.
  app.refreshSessionFromDb();

  const receipt = {
    status: 'applied',
    rows_cleared: result.total,
    remaining: result.remaining,
  } as const;
  // The reset stands without the acknowledgement, which the sync engine sends again.
  const acknowledged = await client?.acknowledgeDataReset(reset_id, receipt).catch(() => null);
  app.broadcast('event.dataReset', { reset_id, groups: result.groups, here: true });
  // The newest cloud status wins: that of the acknowledgement, else that of the record, else null
  // for a device that doesn't share.
  return { result, backup, cloud: acknowledged ?? recorded ?? null };
}

async function recordInCloud(
  ctx: ServiceContext,
  client: ApiClient,
  { reset_id, groups, entities }: ResetPlan,
  backup: string,
): Promise<CloudResetStatus> {
  const record = (known: ResetPlan['entities']) =>
    client.createDataReset({
      reset_id,
      groups,
      entities: known,
      user_name: ctx.user?.username ?? null,
      user_uuid: null,
      device_name: platform().deviceName(),
      confirmation: { phrase: true, password: true, acknowledged: true, backup },
    });
  // It has none of the others, and would refuse the reset for them.
  const known = entities.filter(({ entity }) => !isUnknown(ctx.db, entity));
  // The second, shorter list for a server that refuses the first. With ten known kinds of which
  // one is new, it holds nine.
  const older = known.filter(({ entity }) => !isNewKind(entity));
  try {
    // The await keeps a rejection inside this try, so a failure of either attempt becomes the same
    // error. If no kind was new, both lists are equally long and a second attempt would only
    // repeat the first.
    return await record(known).catch((error) => {
      // It may let others ask for kinds that it doesn't know.
      if (!mayBeUnknown(error) || older.length === known.length) throw error;
      return record(older);
    });
  } catch (error) {
    // The service's own code says more than a message. The path of the backup goes along, since
    // that copy already exists by now.
    const reason = error instanceof ApiError ? error.code : textOf(error);
    throw new AppError('cloud_unreachable', msg('errors.data_reset.cloud_unreachable'), { reason, backup });
  }
}

async function resetStatus(
  app: AppContext,
  asked: ChannelData<'dataReset.status'>,
): Promise<DataResetAnswers['dataReset.status']> {
  const ctx = app.serviceContext();
  // The permission on the channel isn't enough here; the person must also be the owner.
  requireOwner(ctx);
  const last = lastReset(ctx);
  // Without an id in the request, the last reset in this device's history is meant.
  const resetId = asked.reset_id ?? last?.reset_id;
  const client = sharingClient(app);
  if (!resetId || !client) return { last, cloud: null };
  try {
    return { last, cloud: await client.dataResetStatus(resetId) };
  } catch (error) {
    // A cloud failure is returned as text and not thrown, so the local history still reaches the
    // screen.
    return { last, cloud: null, error: textOf(error) };
  }
}

function textOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
