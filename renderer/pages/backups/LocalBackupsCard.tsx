import { Database } from 'lucide-react';
import { useState } from 'react';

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
  useAttempt,
  useConfirm,
  useToast,
} from '../../kit/index.ts';
import { BackupRow, RESTORE_WORD } from './BackupRow.tsx';
import { useIsLinked } from './useIsLinked.ts';

export function LocalBackupsCard() {
  const { t } = useT();
  const toast = useToast();
  const confirm = useConfirm();
  const { attempt, busy } = useAttempt();
  const backups = useQuery('backup.list');
  const [chosen, setChosen] = useState<string>();
  const title = t(
    useIsLinked() ? 'settings.backup.available_on_main_till' : 'settings.backup.available_title',
  );

  async function restore(path: string) {
    setChosen(path);
    const { ok, ...check } = await call('backup.validate', { path });
    const message = storedText(check.message);
    if (!ok) return toast.push({ title: t('settings.backup.toast.unusable'), body: message, level: 'error' });
    const confirmed = await confirm({
      title: t('settings.backup.confirm.restore_title'),
      message: t('settings.backup.confirm.restore_message', { check: message }),
      confirmLabel: t('settings.backup.restore'),
      requireText: RESTORE_WORD,
    });
    if (confirmed) await call('backup.restore', { path });
  }

  return (
    <SettingsCard title={title} description={t('settings.backup.available_description')}>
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
              {entries.map(({ id, path, created_at, size_bytes, status, exists }) => (
                <BackupRow
                  key={id}
                  name={path.split(/[\\/]/).at(-1)!}
                  createdAt={created_at}
                  bytes={size_bytes}
                  notes={[status === 'ok' && !exists && t('settings.backup.file_missing')]}
                >
                  <StatusBadge status={status} />
                  <Button
                    type="button"
                    size="sm"
                    disabled={!exists || busy}
                    loading={busy && chosen === path}
                    onClick={() =>
                      attempt(() => restore(path), {
                        failed: t('settings.backup.cloud.toast.restore_failed'),
                      })
                    }
                  >
                    {t('settings.backup.restore')}
                  </Button>
                </BackupRow>
              ))}
            </ul>
          )
        }
      </Loaded>
    </SettingsCard>
  );
}
