/*
 * Lists the online copies and restores one after the user has typed the confirming word. The first
 * try goes without a secret. If it is refused for want of a key, an owner gets the unlock dialog,
 * which calls the same restore again with what was typed. One piece of state holds the refused
 * copy and decides whether that dialog is open.
 */
import { useState } from 'react';

import type { CloudBackupCopy, LockedDevice } from '../../../main/services/cloudBackups/records.ts';
import { isPassphraseCopy } from '../../../shared/cloud/backups.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorCode, failureNotice } from '../../core/refusals.ts';
import { KEY_INPUT, LockedDevices, lockedDevices } from '../../features/existingBusiness/index.ts';
import { Button, FormDialog, TextField, useConfirm, useForm, useToast } from '../../kit/index.ts';
import { BackupRow, RESTORE_WORD } from './BackupRow.tsx';
import { useRestore } from './useRestore.tsx';

/**
 * The copy is kept along with the devices so that the dialog retries exactly the one that was
 * refused.
 */
type Locked = { copy: CloudBackupCopy; devices: LockedDevice[] };

/** The business's online copies. When this computer's own keys don't open one, the owner is asked for its key. */
export function OnlineCopies({ copies, isOwner }: { copies: CloudBackupCopy[]; isOwner: boolean }) {
  const { t } = useT();
  const toast = useToast();
  const confirm = useConfirm();
  const { prepare, isRunning, sheet } = useRestore();
  const [locked, setLocked] = useState<Locked>();

  const restore = (copy: CloudBackupCopy, secret?: string) =>
    prepare(
      async (isCurrent) => {
        // An answer with restored false means that the restore was called off during this call,
        // which is worth a toast. After a cancel on the sheet isCurrent is false, and the toast is
        // left out because the user has just done it here.
        const answer = await call('backup.cloudRestore', { id: copy.id, secret });
        // Any answer settles the matter of the key, so the dialog closes before the outcome is
        // looked at. A refused key rejects instead and never reaches this line.
        setLocked(undefined);
        if (answer.restored || !isCurrent()) return;
        toast.push({ title: t('settings.backup.cloud.toast.restore_cancelled') });
      },
      (failure) => {
        // False hands the failure back to prepare, which shows its general toast. Somebody who is
        // not an owner gets that toast for a missing key as well.
        if (!isOwner || errorCode(failure) !== 'backup_key') return false;
        // Devices are read from the failure only after a secret was tried, so the dialog first
        // opens with nothing but its field.
        const devices = secret ? lockedDevices(failure) : [];
        setLocked({ copy, devices });
        // After a typed secret, an empty list is reported as a wrong key. When there are devices,
        // the dialog lists them and no toast is shown.
        if (secret && devices.length === 0) {
          const title = t('settings.backup.cloud.toast.wrong_key');
          toast.push(failureNotice(title, failure));
        }
        // Tells prepare that the failure has been dealt with, so it adds no second toast.
        return true;
      },
    );

  // The word is asked for once per restore: a retry from the unlock dialog calls restore directly
  // and does not come through here.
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
            <Button type="button" size="sm" disabled={isRunning} onClick={() => confirmAndRestore(copy)}>
              {t('settings.backup.cloud.restore')}
            </Button>
          </BackupRow>
        ))}
      </ul>
      {sheet}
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
  // The promise of restore resolves after a failure too, because prepare catches it. The form
  // therefore cannot learn the outcome from it; the parent shows it by clearing or keeping its
  // locked state.
  const form = useForm({
    initial: { secret: '' },
    untracked: ['secret'],
    // `restore` closes the dialog itself, and keeps it open after a wrong key.
    save: ({ secret }) => restore(secret).then(() => false),
    onClose,
  });
  // An empty device name takes the fallback as well, so the sentence in the description has no
  // gap.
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
