/*
 * Connects the channels for online backups, their keys and the setting up of a new computer to the
 * services behind them, and fixes what each caller needs: the backup permission, the owner's
 * permission, or no user at all. Sending makes a local backup first and uploads that file.
 * Restoring fetches the online copy first and only then moves on to replacing the data here. Key
 * changes and uploads are audited after they succeed.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { OWNER_PERMISSION } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { AppError, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { handle } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { createBackup, pruneBackups } from '../backups/backups.ts';
import { askToReplace, restoreAndRestart } from '../restore/restoreAndRestart.ts';
import { bringInFromBackup, findOnlineBackups } from './bringIn.ts';
import type { CloudBackupAnswers, CloudBackupCopy } from './records.ts';

export function registerCloudBackupHandlers(): void {
  const manage = { permission: 'backup.manage' } as const;
  handle('backup.cloudList', manage, (app) => app.cloudBackups.status());
  handle('backup.cloudUpload', manage, sendCopyNow);
  handle('backup.cloudRestore', manage, restoreOnlineCopy);

  const owner = { permission: OWNER_PERMISSION } as const;
  handle('backup.setPassphrase', owner, (app, { passphrase }) => {
    app.cloudBackups.keys.setPassphrase(passphrase);
    // Read back after saving, so that the answer and the audit action follow what is stored, not
    // what was typed.
    const has_passphrase = app.cloudBackups.keys.passphrase() !== null;
    auditBackup(app, has_passphrase ? 'backup.passphrase_set' : 'backup.passphrase_cleared');
    return { has_passphrase };
  });
  handle('backup.recoveryKey', owner, (app) => {
    // Written before the keys are read, so a failing audit entry keeps them from being returned.
    auditBackup(app, 'backup.recovery_key_viewed');
    return app.cloudBackups.keys.recoveryKeys();
  });
  handle('backup.setRecoveryKey', owner, (app, { key }) => {
    app.cloudBackups.keys.setRecoveryKey(key);
    // Records only whether a key was typed, not the key itself.
    auditBackup(app, 'backup.recovery_key_changed', { own: Boolean(key) });
    return app.cloudBackups.keys.recoveryKeys();
  });

  // A computer that is not set up has no users yet.
  const beforeSetUp = { public: true } as const;
  // No permission guards these channels, so both backup handlers begin with assertNotSetUp.
  handle('onboarding.cloudBackups', beforeSetUp, findOnlineBackups);
  handle('onboarding.restoreCloudBackup', beforeSetUp, bringInFromBackup);
  handle('license.joinBusiness', beforeSetUp, (app, signIn) => app.join.start(signIn));
  handle('onboarding.joinStatus', beforeSetUp, (app) => app.join.status());
  handle('onboarding.joinCancel', beforeSetUp, (app) => app.join.cancel());
}

async function sendCopyNow(app: AppContext): Promise<CloudBackupCopy> {
  const { directory, keep } = app.settings().backup;
  const { path } = await createBackup(app.db, 'manual', directory);
  // Pruning finishes before the upload starts. If the upload then fails, the error reaches the
  // caller and no upload is audited, though the local backup has already been made.
  await pruneBackups(app.db, keep);
  const copy = await app.cloudBackups.upload(path);
  auditBackup(app, 'backup.uploaded', { path, cloud_id: copy.id });
  return copy;
}

async function restoreOnlineCopy(
  app: AppContext,
  { id, ...typed }: ChannelData<'backup.cloudRestore'>,
): Promise<CloudBackupAnswers['backup.cloudRestore']> {
  const { permissions, is_super_admin } = requireUser(app.serviceContext());
  // `typed` is everything but the id, so a field added to the channel falls under this check too.
  // With all of them empty the backup permission is enough; a single filled one calls for the
  // owner's permission.
  if (Object.values(typed).some(Boolean) && !hasPermission(permissions, OWNER_PERMISSION, is_super_admin)) {
    throw new AppError(
      'forbidden',
      msg('errors.platform.only_owner_open_copy_passphrase_recovery'),
      undefined,
      403,
    );
  }
  return app.restores.run(async (stop) => {
    // Fetching comes first, so a copy that can't be fetched ends the restore before
    // restoreAndRestart is reached.
    const { path, message } = await app.cloudBackups.fetch(id, typed);
    // The copy itself tells whose it is, but not that this computer had another id before a new installation.
    const isForeign = await app.cloudBackups.isFromAnotherComputer(id);
    const ask = askToReplace(app, 'shell.native.restore_online_title');
    const done = await restoreAndRestart(app, path, { stop, isForeign, ask });
    // An empty result means that the restore did not go ahead; the answer then carries the message
    // from the fetch.
    return done
      ? { restored: true, from: done.restored, previous: done.previous }
      : { restored: false, message };
  });
}

/**
 * The type holds every action under the "backup." prefix. Callers pass paths, ids and flags in
 * `after`, and leave out the passphrase and the key.
 */
function auditBackup(app: AppContext, action: `backup.${string}`, after: object | null = null): void {
  audit(app.serviceContext(), action, 'backup', null, null, after);
}
