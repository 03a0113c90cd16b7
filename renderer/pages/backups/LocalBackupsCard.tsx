/*
 * Lists the local backups and restores one of them, or a file that the user picks. Both ways meet
 * in one function, which has the file validated, asks the user to type a word, and only then
 * starts the restore. The two calls to the main process run through the shared prepare, so its
 * sheet has to be drawn here for them to be cancellable. A linked till gets its own title and no
 * button for picking a file.
 */
import { Database, FileUp } from 'lucide-react';

import type { BackupEntry } from '../../../main/services/backups/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  EmptyState,
  Loaded,
  StatusBadge,
  TableSkeleton,
  useConfirm,
  useToast,
} from '../../kit/index.ts';
import { BackupRow, RESTORE_WORD } from './BackupRow.tsx';
import { useIsLinked } from './useIsLinked.ts';
import { useRestore } from './useRestore.tsx';

export function LocalBackupsCard() {
  const { t } = useT();
  const toast = useToast();
  const confirm = useConfirm();
  const backups = useQuery('backup.list');
  const deviceId = useApp((app) => app.device_id);
  // The files of a linked till are not on the computer that restores them.
  const isLinked = useIsLinked();
  const title = t(isLinked ? 'settings.backup.available_on_main_till' : 'settings.backup.available_title');
  const { prepare, isRunning, sheet } = useRestore();

  async function restore(path: string) {
    // Carries the result out of the callback, since prepare resolves without a value and also
    // resolves after a failure. It stays empty when the file is refused, the check is cancelled or
    // the call fails, and each of these ends the restore before the question is asked.
    let check = '';
    await prepare(async (isCurrent) => {
      // Cancelling does not end this await, so the answer can still come in late. The check after
      // it then drops the answer: no toast, and nothing to confirm.
      const { ok, message } = await call('backup.validate', { path });
      if (!isCurrent()) return;
      if (ok) check = storedText(message);
      else {
        // An unusable file is a regular answer and not a rejection, so it needs its own toast
        // here; prepare only reports calls that reject.
        const body = storedText(message);
        toast.push({ title: t('settings.backup.toast.unusable'), body, level: 'error' });
      }
    });
    if (!check) return;
    // Asked between two runs of prepare, so the sheet is gone while the question is open. The
    // message repeats what the validation said about the file.
    const confirmed = await confirm({
      title: t('settings.backup.confirm.restore_title'),
      message: t('settings.backup.confirm.restore_message', { check }),
      confirmLabel: t('settings.backup.restore'),
      requireText: RESTORE_WORD,
    });
    // A second run of prepare brings the sheet back and gets a new number, independent of the one
    // used for the check.
    if (confirmed) await prepare(() => call('backup.restore', { path }));
  }

  // A picked file needs no list entry: its path goes through the same validation and question as a
  // listed backup.
  async function restoreFile() {
    const { path } = await call('backup.chooseFile');
    if (path) await restore(path);
  }

  // The switch narrows kind to the names that have a translation. Any other kind is shown as it is
  // stored, so a new one needs both a case here and a text.
  function nameOf({ kind }: BackupEntry): string {
    switch (kind) {
      case 'manual':
      case 'scheduled':
      case 'pre_migration':
      case 'pre_reset':
      case 'pre_restore':
      case 'cloud':
      case 'joined':
        return t(`settings.backup.kind.${kind}`);
      default:
        return kind;
    }
  }

  // A backup whose file is gone keeps its row, but its button is disabled. If its status is ok,
  // the badge gives way to a note that the file is missing; any other status keeps its badge. The
  // file name is cut at both kinds of slash, so data\a.db and data/a.db both give a.db.
  return (
    <SettingsCard
      title={title}
      description={t('settings.backup.available_description')}
      footer={
        !isLinked && (
          <Button type="button" icon={FileUp} disabled={isRunning} onClick={restoreFile}>
            {t('settings.backup.restore_file')}
          </Button>
        )
      }
    >
      <Loaded query={backups} waiting={<TableSkeleton rows={3} cols={3} />}>
        {(entries) =>
          entries.length === 0 ? (
            <EmptyState
              icon={Database}
              title={t('settings.backup.empty_title')}
              message={t('settings.backup.empty_message')}
            />
          ) : (
            <ul aria-label={title}>
              {entries.map((entry) => (
                <BackupRow
                  key={entry.id}
                  name={nameOf(entry)}
                  createdAt={entry.created_at}
                  bytes={entry.size_bytes}
                  notes={[
                    entry.device_id !== null &&
                      entry.device_id !== deviceId &&
                      !isLinked &&
                      t('settings.backup.cloud.another_computer'),
                    entry.status === 'ok' && !entry.exists && t('settings.backup.file_missing'),
                    entry.path.split(/[\\/]/).at(-1)!,
                  ]}
                >
                  {(entry.exists || entry.status !== 'ok') && <StatusBadge status={entry.status} />}
                  <Button
                    type="button"
                    size="sm"
                    disabled={!entry.exists || isRunning}
                    onClick={() => restore(entry.path)}
                  >
                    {t('settings.backup.restore')}
                  </Button>
                </BackupRow>
              ))}
            </ul>
          )
        }
      </Loaded>
      {sheet}
    </SettingsCard>
  );
}
