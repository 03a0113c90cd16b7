/*
 * Moves backup files between this computer and the online place that the cloud endpoints name.
 * Outgoing files pass from `afterBackup` or `upload` through `#send`, and the outcome is saved in
 * the settings, where `status` finds it. Incoming copies pass through `#receive`, and a wrong key
 * becomes a refusal that lists the devices whose keys would open them. A fetched copy is only
 * handed to the caller; replacing the live database is not done here.
 */
import { stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isPassphraseCopy, newestByDevice } from '../../../shared/cloud/backups.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { now } from '../../db/time.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { fileStamp } from '../backups/backups.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { noReply, rethrowAsRefusal } from '../cloud/apiError.ts';
import { messageOr } from '../cloud/platformConfig.ts';
import type { BackupList } from '../cloud/wire.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { BACKUP_FORMAT, encryptBackup, sha256Hex } from './backupFile.ts';
import { BackupKeys } from './keys.ts';
import type {
  BackupAvailability,
  CloudBackupCopy,
  CloudBackupStatus,
  LastUpload,
  LockedDevice,
  TypedKeys,
} from './records.ts';
import { type OpenedCopy, receiveCopy, withTransferFolder } from './transfer.ts';

/**
 * Holds the latest outcome only, as each recorded upload overwrites the one before. It lives in
 * the database, so a restored copy brings back its own older value.
 */
const LAST_UPLOAD_KEY = 'cloud_backup_last';

type CopyId = CloudBackupCopy['id'];

/** `app.cloudBackups`: sends encrypted copies of the database online, lists them and brings them back. */
export class CloudBackups {
  #app: AppContext;

  constructor(app: AppContext) {
    this.#app = app;
  }

  /** The computer that holds the database, also when a linked till asks. */
  get #host(): PlatformAdapter {
    return this.#app.cloud.host;
  }

  /**
   * Built anew on each access, so no `BackupKeys` object is kept between calls.
   */
  get keys(): BackupKeys {
    return new BackupKeys(this.#host);
  }

  /**
   * `reason` is null exactly when `allowed` is true, and `upload` relies on that by testing
   * `reason` alone.
   */
  availability(): BackupAvailability {
    const { cloud } = this.#app;
    const { backupTarget: target, choice, platformEnabled } = cloud.endpoints();
    // A refusal still carries the target, because `#client` takes its URL from here without
    // looking at `allowed`.
    const refuse = (reason: string) => ({ allowed: false, target, reason });
    if (target.kind === 'folder') {
      // A folder as target can be the business's own choice or the result of what the platform
      // offers, and the user is told which.
      if (choice.mode === 'own' && choice.backups === 'own') {
        return refuse(english('errors.unavailable.backups_in_own_folder'));
      }
      return refuse(
        platformEnabled
          ? english('errors.unavailable.backups_not_included')
          : english('errors.unavailable.backups_not_now'),
      );
    }
    if (!cloud.account().token) return refuse(english('errors.unavailable.no_account'));
    return { allowed: true, target, reason: null };
  }

  async status(): Promise<CloudBackupStatus> {
    const status: CloudBackupStatus = {
      ...this.availability(),
      has_passphrase: this.keys.passphrase() !== null,
      last_upload: getSetting<LastUpload | null>(this.#app.db, LAST_UPLOAD_KEY, null),
      backups: [],
      quota_bytes: null,
      used_bytes: null,
      retention_days: null,
      error: null,
    };
    // Without a place online the answer is complete here, with an empty list and no call to the
    // server.
    if (!status.allowed) return status;
    try {
      // Fields that the server leaves out become null, so the status has the same shape whatever
      // it sends.
      const { backups, quota_bytes = null, used_bytes = null, retention_days = null } = await this.#list();
      return { ...status, backups, quota_bytes, used_bytes, retention_days };
    } catch (error) {
      // A failed listing does not reject: the caller still gets the availability and the last
      // upload, with the reason in `error`.
      return { ...status, error: messageOr(error, english('errors.stored.online_copies_not_listed')) };
    }
  }

  /** Encrypts and sends a local backup, and records how that went. */
  async upload(file: string): Promise<CloudBackupCopy> {
    // Checked outside the `try`, so a refusal here does not overwrite the last real outcome with a
    // failure.
    const { reason } = this.availability();
    if (reason) throw new AppError('cloud_backup_unavailable', reason);
    try {
      const copy = await this.#send(file);
      this.#record(true, null);
      return copy;
    } catch (error) {
      // Has to come before `rethrowAsRefusal`, which throws and so ends the method.
      this.#record(false, messageOr(error, english('errors.stored.online_copy_not_sent')));
      rethrowAsRefusal(error);
    }
  }

  /** Never rejects: the local backup counts as done whether or not its online copy goes. */
  async afterBackup(file: string): Promise<void> {
    try {
      // Only an explicit `false` switches this off; a setting that is missing counts as on. A shop
      // with no place online is skipped quietly instead of being warned after each backup.
      if (this.#app.settings().backup.cloud === false || !this.availability().allowed) return;
      await this.upload(file);
      this.#host.log.info('Backup copy sent online');
    } catch (error) {
      this.#host.log.warn('Backup copy could not be sent online', error);
      this.#app.broadcast('event.notification', {
        kind: 'backup',
        title: english('notifications.notice.online_copy_not_sent'),
        body: messageOr(error, english('notifications.notice.online_copy_later')),
        level: 'warning',
      });
    }
  }

  /** Brings one copy back and leaves it beside the local backups, checked and ready to restore. */
  async fetch(id: CopyId, typed: TypedKeys): Promise<OpenedCopy> {
    try {
      return await this.#receive(id, typed);
    } catch (error) {
      if (!isWrongKey(error)) throw error;
      // The lookup only serves to name the device. If the list fails too or lacks the id, the
      // caller gets the first error.
      const copy = await this.#find(id).catch(() => undefined);
      throw copy ? lockedElsewhere([copy], this.#host) : error;
    }
  }

  /** Under this computer's name but another id, the copy was sent before the program was installed again here. */
  async isFromAnotherComputer(id: CopyId): Promise<boolean> {
    // A copy that is not in the list counts as this computer's own, but a list that cannot be
    // fetched rejects.
    const copy = await this.#find(id);
    const host = this.#host;
    return !!copy && copy.device_id !== host.deviceId() && copy.device_name !== host.deviceName();
  }

  /** Like `fetch`, for the newest copy that opens: the owner need not know whose key was typed. */
  async fetchAny(typed: TypedKeys): Promise<OpenedCopy & { id: CopyId }> {
    const copies = newestByDevice((await this.#list()).backups);
    if (copies.length === 0) {
      throw new AppError('cloud_backup_none', msg('errors.cloud_backup.none_online'), undefined, 404);
    }
    // Copies are downloaded and tried one after another until one opens. Only a wrong key moves on
    // to the next; any other failure, such as a lost connection, ends the search.
    for (const { id } of copies) {
      try {
        return { ...(await this.#receive(id, typed)), id };
      } catch (error) {
        if (!isWrongKey(error)) throw error;
      }
    }
    throw lockedElsewhere(copies, this.#host);
  }

  #send(source: string): Promise<CloudBackupCopy> {
    const host = this.#host;
    const key = this.keys.key();
    const byPassphrase = key.mode === 'passphrase';
    return withTransferFolder(host, async (folder) => {
      const file = join(folder, 'copy.zrvlbk');
      const { size } = await stat(source);
      await encryptBackup(source, file, key);
      // The checksum is taken from the encrypted file, so encryption has to be finished first.
      // `original_size` is the size before encryption, and a source named `a.sqlite` is sent as
      // `a.zrvlbk`.
      const { backup } = await this.#client().uploadBackup({
        file,
        file_name: `${basename(source, '.sqlite')}.zrvlbk`,
        sha256: await sha256Hex(file),
        meta: {
          format: BACKUP_FORMAT,
          // The cloud service and older versions know a recovery key as the device's own key.
          key_mode: byPassphrase ? 'passphrase' : 'device',
          key_hint: byPassphrase ? 'passphrase' : `device:${host.deviceId().slice(0, 8)}`,
          original_size: size,
          created_at: now(),
          app_version: host.version,
        },
      });
      // Whatever answered without the stored copy was not the backup server.
      if (!backup) throw noReply(false);
      return backup;
    });
  }

  /**
   * Not async, so an error from `#client` is thrown by the call itself. Both callers make that
   * call inside a `try` in an async method, where it is handled like a rejection.
   */
  #receive(id: CopyId, typed: TypedKeys): Promise<OpenedCopy> {
    const client = this.#client();
    const folder = this.#app.settings().backup.directory || this.#host.paths.backups;
    // The id comes from the server.
    const name = `zorvaline-cloud-${String(id).replace(/[^a-z0-9-]/gi, '')}-${fileStamp(now())}.sqlite`;
    const download = (file: string) => client.downloadBackup(id, file).catch(rethrowAsRefusal);
    return receiveCopy(this.#host, download, this.keys.keysFor(typed), join(folder, name));
  }

  async #find(id: CopyId): Promise<CloudBackupCopy | undefined> {
    // Compared as text, so that 7 and '7' are the same id.
    return (await this.#list()).backups.find((copy) => String(copy.id) === String(id));
  }

  async #list(): Promise<BackupList> {
    const list = await this.#client().listBackups().catch(rethrowAsRefusal);
    // An answer without an array of backups is an error. Taken as an empty list, it would tell the
    // owner that no copies exist.
    return Array.isArray(list?.backups) ? list : rethrowAsRefusal(noReply(false));
  }

  #client(): ApiClient {
    const { url } = this.availability().target;
    if (url) return this.#app.cloud.client(url, { timeoutMs: 30_000 });
    throw new AppError(
      'cloud_backup_unavailable',
      msg('errors.cloud_backup.there_nowhere_online_keep_backups'),
    );
  }

  #record(ok: boolean, message: string | null): void {
    setSetting(this.#app.db, LAST_UPLOAD_KEY, { at: now(), ok, message } satisfies LastUpload);
  }
}

/**
 * `fetch` and `fetchAny` depend on this code to tell a key that does not fit from all other
 * failures.
 */
function isWrongKey(error: unknown): boolean {
  return error instanceof AppError && error.code === 'backup_key';
}

/** The refusal that names the devices whose keys are needed, the easiest to get first. */
function lockedElsewhere(copies: readonly CloudBackupCopy[], host: PlatformAdapter): AppError {
  // Lower comes first: passphrase 0, web 1, another till 2, reinstalled 3. A passphrase copy
  // therefore leads even if its device was also reinstalled, and equal ranks keep their order
  // because the sort is stable.
  const rank = ({ passphrase, web, reinstalled }: LockedDevice) =>
    passphrase ? 0 : web ? 1 : reinstalled ? 3 : 2;
  const devices = copies
    .map((copy): LockedDevice => {
      const name = copy.device_name || 'A till';
      // Only the end of the name decides: `Office (web)` counts as web, `(web) Office` does not.
      const web = /\(web\)\s*$/.test(name);
      // The same name under another device id is read as this computer before it was installed
      // again.
      const reinstalled =
        !web && copy.device_name === host.deviceName() && copy.device_id !== host.deviceId();
      return { name, web, passphrase: isPassphraseCopy(copy), reinstalled, created_at: copy.created_at };
    })
    .sort((a, b) => rank(a) - rank(b));
  const message = msg('errors.cloud_backup.no_copy_opened', {
    devices: devices.map(({ name }) => name).join(', '),
  });
  return new AppError('backup_key', message, { key_mode: 'device', devices }, 422);
}
