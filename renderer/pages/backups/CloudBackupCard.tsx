/*
 * Draws the state of the online backups from a status that the parent loads: a skeleton until it
 * is there, then the figures, warnings and copies, and for an owner also the recovery key and the
 * passphrase. The card fetches no status of its own. After an upload or a change of passphrase it
 * calls reload, and the new status comes back in through the props.
 */
import { Cloud, CloudUpload, LockKeyhole, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { CloudBackupStatus } from '../../../main/services/cloudBackups/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { OWNER_PERMISSION } from '../../../shared/permissions/catalog.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { megabytes, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Fact, SettingsCard } from '../../features/settings/index.ts';
import { Button, Columns, EmptyState, Notice, TableSkeleton, useAttempt } from '../../kit/index.ts';
import { OnlineCopies } from './OnlineCopies.tsx';
import { PassphraseDialog } from './PassphraseDialog.tsx';
import { RecoveryKeyPanel } from './RecoveryKeyPanel.tsx';

/**
 * The promise of reload matters: sendNow waits for it before the upload counts as finished.
 */
type CloudBackupCardProps = { status: CloudBackupStatus | null; reload: () => Promise<void> };

export function CloudBackupCard({ status, reload }: CloudBackupCardProps) {
  const translator = useT();
  const { t } = translator;
  const { attempt, busy } = useAttempt();
  // Also handed to the list of copies, where it decides whether a copy that does not open asks for
  // its key.
  const isOwner = useApp((app) => app.can(OWNER_PERMISSION));
  const [editingPassphrase, setEditingPassphrase] = useState(false);
  const title = t('settings.backup.cloud.title');
  // The hooks all stand above this early return, because React needs the same hooks in the same
  // order at every render. A new hook belongs above it too.
  if (!status) {
    return (
      <SettingsCard title={title}>
        <TableSkeleton rows={3} cols={3} />
      </SettingsCard>
    );
  }

  const { allowed, target, reason, has_passphrase, last_upload, backups, error } = status;
  // A failed upload and a failed list can carry the same message, and the Set then shows it once.
  // The filter drops the false or null that is left when the last upload went well, when there was
  // none, or when there is no error, so a size of 0 means that there is nothing to warn about.
  const warnings = new Set([last_upload?.ok === false && last_upload.message, error].filter(Boolean));
  // The finally reloads after a failure too, so that a failed upload can show up in the status. It
  // also waits for the promise of reload, which keeps the button loading until the fresh status
  // has been asked for and answered.
  const sendNow = () =>
    attempt(() => call('backup.cloudUpload').finally(reload), {
      done: t('settings.backup.cloud.toast.sent'),
      failed: t('settings.backup.cloud.toast.not_sent'),
    });

  // The body is left out when it is neither an owner's view nor allowed and has no warnings; the
  // description then says why on its own. Inside it, the list of copies depends on its length and
  // not on allowed, so an owner still sees the copies that are there after online backups stop
  // being allowed.
  return (
    <>
      <SettingsCard
        title={title}
        description={
          allowed
            ? t('settings.backup.cloud.description', { target: target.kind })
            : reason
              ? sayAgain(translator, reason)
              : t('settings.backup.cloud.unavailable')
        }
        footer={
          <>
            {isOwner && (
              <Button type="button" icon={LockKeyhole} onClick={() => setEditingPassphrase(true)}>
                {t(
                  has_passphrase
                    ? 'settings.backup.cloud.change_passphrase'
                    : 'settings.backup.cloud.set_passphrase',
                )}
              </Button>
            )}
            <Button
              type="button"
              variant="primary"
              icon={CloudUpload}
              disabled={!allowed}
              loading={busy}
              onClick={sendNow}
            >
              {t('settings.backup.cloud.send_now')}
            </Button>
          </>
        }
      >
        {(isOwner || allowed || warnings.size > 0) && (
          <>
            {isOwner && <RecoveryKeyPanel hasPassphrase={has_passphrase} />}
            {allowed && <Figures {...status} />}
            {[...warnings].map((warning) => (
              <Notice key={String(warning)} tone="warn" icon={TriangleAlert}>
                <bdi>{warning}</bdi>
              </Notice>
            ))}
            {backups.length > 0 && <OnlineCopies copies={backups} isOwner={isOwner} />}
            {/* A list that could not be read says nothing about whether there are copies. */}
            {allowed && !error && backups.length === 0 && (
              <EmptyState
                icon={Cloud}
                title={t('settings.backup.cloud.empty_title')}
                message={t('settings.backup.cloud.empty_message')}
              />
            )}
          </>
        )}
      </SettingsCard>
      {editingPassphrase && (
        <PassphraseDialog
          isSet={has_passphrase}
          onChanged={reload}
          onClose={() => setEditingPassphrase(false)}
        />
      )}
    </>
  );
}

/**
 * A quota of null or 0 leaves the used space standing alone, without an "of" part, and a retention
 * of null or 0 shows a dash.
 */
function Figures({ used_bytes, quota_bytes, retention_days, last_upload }: CloudBackupStatus) {
  const { t } = useT();
  // Compared with null and not merely tested for truth, so 0 used bytes are shown as a size and
  // not as unknown.
  const used = used_bytes === null ? '—' : megabytes(used_bytes);
  const when = last_upload ? relative(last_upload.at) : t('settings.backup.cloud.never');
  // Compared with false, because without any upload the value is undefined, and "never" must not
  // be worded as a failure.
  const failed = last_upload?.ok === false;
  return (
    <Columns least={150}>
      <Fact
        label={t('settings.backup.cloud.space_used')}
        value={
          quota_bytes ? t('settings.backup.cloud.space_of', { used, quota: megabytes(quota_bytes) }) : used
        }
      />
      <Fact
        label={t('settings.backup.cloud.kept_for')}
        value={retention_days ? t('settings.backup.cloud.days', { count: retention_days }) : '—'}
      />
      <Fact
        label={t('settings.backup.cloud.last_sent')}
        value={failed ? t('settings.backup.cloud.last_sent_failed', { when }) : when}
      />
    </Columns>
  );
}
