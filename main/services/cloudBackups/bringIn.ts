import { join } from 'node:path';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { openDatabase } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import { writeFileAtomic } from '../../files.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { type RestoredDatabase, restoreAndRestart } from '../backups/restore.ts';
import { forgetSenderLink } from '../link/linkSettings.ts';
import { getSetting } from '../settings/options.ts';
import { forgetSenderSyncState } from '../sync/broughtInCopy.ts';
import type { CloudBackupAnswers, CloudBackupStatus } from './records.ts';

export const FINISH_SETUP_FILE = 'finish-setup.json';

/** These channels are public, so they must never touch a computer that holds a business. */
export function assertNotSetUp(app: AppContext): void {
  if (app.settings().onboarded) {
    throw new AppError('already_onboarded', msg('errors.web.already_set_up'), undefined, 409);
  }
}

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
  const { setUp } = prepareBroughtInCopy(path, { keepUnsent: true });
  const logLine = `Brought the business in from online copy ${copy.id} (${message})`;
  const { previous } = await startOnCopy(app, { path, setUp }, logLine);
  return { restored: true, message, previous };
}

/** Removes from another computer's database what was true of that computer alone, and tells whether it was set up. */
export function prepareBroughtInCopy(file: string, options: { keepUnsent: boolean }): { setUp: boolean } {
  const db = openDatabase(file);
  try {
    forgetSenderSyncState(db, options);
    forgetSenderLink(db);
    return { setUp: getSetting<{ onboarded?: unknown } | null>(db, 'app', null)?.onboarded === true };
  } finally {
    db.close();
  }
}

/** Makes the next start finish the set-up from the database that was just brought in. */
function askToFinishSetup(): void {
  writeFileAtomic(join(platform().paths.userData, FINISH_SETUP_FILE), '{}');
}

/** Puts a prepared copy in place of the new computer's empty database, and restarts on it. */
export function startOnCopy(
  app: AppContext,
  { path, setUp }: { path: string; setUp: boolean },
  logLine: string,
): Promise<RestoredDatabase> {
  return restoreAndRestart(app, path, {
    // The download took a while, and the wizard may have been finished meanwhile.
    beforeClosing: () => assertNotSetUp(app),
    beforeRestart() {
      if (!setUp) askToFinishSetup();
      app.cloud.host.log.info(logLine);
    },
  });
}
