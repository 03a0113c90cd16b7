import { useState } from 'react';

import type { CloudBackupCopy, LockedDevice } from '../../../main/services/cloudBackups/records.ts';
import { isPassphraseCopy } from '../../../shared/cloud/backups.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorCode, errorMessage, storedText } from '../../core/refusals.ts';
import { KEY_INPUT, LockedDevices, lockedDevices } from '../../features/existingBusiness/index.ts';
import { Button, FormDialog, TextField, useConfirm, useForm, useToast } from '../../kit/index.ts';
import { BackupRow, RESTORE_WORD } from './BackupRow.tsx';

type Locked = { copy: CloudBackupCopy; devices: LockedDevice[] };

/** The business's online copies. When this computer's own keys don't open one, the owner is asked for its key. */
export function OnlineCopies({ copies, isOwner }: { copies: CloudBackupCopy[]; isOwner: boolean }) {
  const { t } = useT();
  const toast = useToast();
  const confirm = useConfirm();
  const [restoring, setRestoring] = useState<CloudBackupCopy['id']>();
  const [locked, setLocked] = useState<Locked>();

  async function restore(copy: CloudBackupCopy, secret?: string) {
    setRestoring(copy.id);
    try {
      const answer = await call('backup.cloudRestore', { id: copy.id, secret });
      setLocked(undefined);
      if (!answer.restored)
        toast.push({
          title: t('settings.backup.cloud.toast.restore_cancelled'),
          body: storedText(answer.message),
        });
    } catch (failure) {
      const report = (title: string) => toast.push({ title, body: errorMessage(failure), level: 'error' });
      if (!isOwner || errorCode(failure) !== 'backup_key')
        return report(t('settings.backup.cloud.toast.restore_failed'));
      const devices = secret ? lockedDevices(failure) : [];
      setLocked({ copy, devices });
      if (secret && devices.length === 0) report(t('settings.backup.cloud.toast.wrong_key'));
    } finally {
      setRestoring(undefined);
    }
  }

  async function confirmAndRestore(copy: CloudBackupCopy) {
    const confirmed = await confirm({
      title: t('settings.backup.cloud.confirm.restore_title'),
      message: t('settings.backup.cloud.confirm.restore_message'),
      confirmLabel: t('settings.backup.cloud.restore'),
      requireText: RESTORE_WORD,
    });
    if (confirmed) await restore(copy);
  }

  return (
    <>
      <ul aria-label={t('settings.backup.cloud.title')}>
        {copies.map((copy) => (
          <BackupRow
            key={copy.id}
            name={copy.file_name}
            createdAt={copy.created_at}
            bytes={copy.size_bytes}
            notes={[
              copy.device_name || t('settings.backup.cloud.another_computer'),
              isPassphraseCopy(copy) && t('settings.backup.cloud.passphrase_tag'),
            ]}
          >
            <Button
              type="button"
              size="sm"
              disabled={restoring !== undefined}
              loading={restoring === copy.id}
              onClick={() => confirmAndRestore(copy)}
            >
              {t('settings.backup.cloud.restore')}
            </Button>
          </BackupRow>
        ))}
      </ul>
      {locked && (
        <UnlockDialog
          {...locked}
          restore={(secret) => restore(locked.copy, secret)}
          onClose={() => setLocked(undefined)}
        />
      )}
    </>
  );
}

type UnlockDialogProps = Locked & { restore: (secret: string) => Promise<void>; onClose: () => void };

function UnlockDialog({ copy, devices, restore, onClose }: UnlockDialogProps) {
  const { t } = useT();
  const form = useForm({
    initial: { secret: '' },
    untracked: ['secret'],
    // `restore` closes the dialog itself, and keeps it open after a wrong key.
    save: ({ secret }) => restore(secret).then(() => false),
    onClose,
  });
  const device = copy.device_name || t('settings.backup.cloud.unlock.another_computer');
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('settings.backup.cloud.unlock.title_secret')}
      description={
        isPassphraseCopy(copy)
          ? t('settings.backup.cloud.unlock.locked_passphrase')
          : t('settings.backup.cloud.unlock.locked_device', { device })
      }
      saveLabel={t('settings.backup.cloud.unlock.open_restore')}
      canSave={form.values.secret.trim() !== ''}
    >
      <TextField
        {...form.field('secret')}
        required
        {...KEY_INPUT}
        label={t('settings.backup.cloud.unlock.secret_label')}
      />
      {devices.length > 0 && <LockedDevices devices={devices} />}
    </FormDialog>
  );
}
