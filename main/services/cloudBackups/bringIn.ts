import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { assertNotSetUp, startOnCopy } from '../restore/newComputer.ts';
import type { CloudBackupAnswers, CloudBackupStatus } from './records.ts';

export async function findOnlineBackups(app: AppContext): Promise<CloudBackupStatus> {
  assertNotSetUp(app);
  // A new computer may not have the platform's configuration yet.
  if (!app.cloud.endpoints().cloudBackupAllowed) await app.cloud.platformConfig.refresh();
  return app.cloudBackups.status();
}

/** Sets a new computer up from an online backup of the business. */
export async function bringInFromBackup(
  app: AppContext,
  { id, ...typed }: ChannelData<'onboarding.restoreCloudBackup'>,
): Promise<CloudBackupAnswers['onboarding.restoreCloudBackup']> {
  assertNotSetUp(app);
  if (!Object.values(typed).some(Boolean)) {
    throw new AppError('backup_key', msg('errors.web.backup_key_needed'), undefined, 422);
  }
  const { cloudBackups } = app;
  const copy = id ? { ...(await cloudBackups.fetch(id, typed)), id } : await cloudBackups.fetchAny(typed);
  const { path, message } = copy;
  app.cloud.host.log.info(`Bringing the business in from online copy ${copy.id} (${message})`);
  // Nobody is asked here, so it can't be called off.
  const { previous } = (await startOnCopy(app, path, { isForeign: true }))!;
  return { restored: true, message, previous };
}
