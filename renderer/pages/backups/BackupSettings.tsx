/*
 * Draws the backup page as three cards: the form for the daily backup with its manual run, the
 * online copies, and the local list. The page holds one cloud status and hands it to the first two
 * cards, so that the toggle and the cloud card judge by the same answer; the local card runs its
 * own query. Edits in the form pass through its patch on their way to the settings, while a manual
 * backup skips the saving and reads the folder straight from the form.
 */
import { DatabaseBackup, FolderOpen } from 'lucide-react';
import type { CloudBackupStatus } from '../../../main/services/cloudBackups/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useLive, useQuery } from '../../core/queries.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import {
  Button,
  Field,
  type FieldBinding,
  FormGrid,
  Input,
  NumberField,
  SelectField,
  ToggleField,
  useAttempt,
} from '../../kit/index.ts';
import { CloudBackupCard } from './CloudBackupCard.tsx';
import { LocalBackupsCard } from './LocalBackupsCard.tsx';
import { useIsLinked } from './useIsLinked.ts';
import './backups.css';

/**
 * The value stays a number and only the label is padded, so hour 7 is offered as 07:00 and the
 * list ends at 23:00.
 */
const HOURS = Array.from({ length: 24 }, (_, hour) => ({
  value: hour,
  label: `${String(hour).padStart(2, '0')}:00`,
}));
/**
 * Number('') is 0, so an emptied field falls through the || in the patch below and is saved as 30.
 */
const KEEP_WHEN_EMPTY = 30;

export default function BackupSettings() {
  // Not live: every sale at another till would call the cloud service. A copy also goes online by itself, unannounced.
  const online = useQuery('backup.cloudList', undefined, { live: false });
  // A reload every 15 seconds stands in for the live updates that are turned off above, so a copy
  // that went online by itself still turns up while the page is open.
  useLive(online.revalidate, { everyMs: 15_000, onChange: false });
  return (
    <>
      <DailyBackupCard online={online.data} />
      <CloudBackupCard status={online.data} reload={online.revalidate} />
      <LocalBackupsCard />
    </>
  );
}

function DailyBackupCard({ online }: { online: CloudBackupStatus | null }) {
  const { t } = useT();
  const { backup } = useSettings();
  const isLinked = useIsLinked();
  const { attempt, busy } = useAttempt();
  // A second attempt with its own busy flag: an open folder picker disables only its own button
  // and does not put the backup button into its loading state.
  const folder = useAttempt();
  // The stored settings are turned into what the inputs can hold. A null directory becomes empty
  // text, keep becomes text so that it can be empty during typing, and cloud counts as on unless
  // it is exactly false, so a setting that was never stored shows as on.
  const form = useSettingsForm({
    initial: {
      ...backup,
      keep: String(backup.keep),
      directory: backup.directory ?? '',
      cloud: backup.cloud !== false,
    },
    // The way back to the stored shape: a keep of '14' becomes 14, and a directory of nothing but
    // spaces becomes null. The other fields travel in rest unchanged, so a further plain setting
    // needs no line here.
    patch: ({ keep, directory, ...rest }) => ({
      backup: { ...rest, keep: Number(keep) || KEEP_WHEN_EMPTY, directory: directory.trim() || null },
    }),
  });

  // Into the folder that is on the screen, saved or not: whoever has just chosen a stick takes it away afterwards.
  const directory = form.values.directory.trim() || null;
  // This does not save the form, so a changed hour or count stays unsaved when a backup is made in
  // between.
  const backUpNow = () =>
    attempt(() => call('backup.create', { kind: 'manual', directory }), {
      done: t('settings.backup.toast.created'),
      failed: t('settings.backup.toast.failed'),
    });

  // Only fills in the field; the path reaches the settings when the form is saved. An answer
  // without a path leaves the folder as it was, and a rejection is left to folder.attempt at the
  // button, which shows the toast.
  async function chooseFolder() {
    const { path } = await call('app.selectDirectory');
    if (path) form.set({ directory: path });
  }

  return (
    <SettingsCard
      title={t('settings.backup.auto_title')}
      description={t('settings.backup.auto_description')}
      form={form}
      footer={
        <Button type="button" icon={DatabaseBackup} loading={busy} onClick={backUpNow}>
          {t('settings.backup.back_up_now')}
        </Button>
      }
    >
      <ToggleField {...form.field('enabled')} label={t('settings.backup.enabled')} />
      <FormGrid>
        <SelectField {...form.field('hour')} options={HOURS} label={t('settings.backup.time_of_day')} />
        <NumberField {...form.field('keep')} whole min={0} max={365} label={t('settings.backup.keep')} />
      </FormGrid>
      <Field
        name="directory"
        label={t('settings.backup.folder')}
        hint={t(isLinked ? 'settings.backup.folder_on_main_till' : 'settings.backup.folder_hint')}
      >
        <div className="settings-adder">
          <Input
            dir="ltr"
            maxLength={500}
            spellCheck={false}
            placeholder={t('settings.backup.folder_placeholder')}
            value={form.values.directory}
            onChange={(event) => form.set({ directory: event.target.value })}
          />
          {!isLinked && (
            <Button
              type="button"
              icon={FolderOpen}
              disabled={folder.busy}
              onClick={() => folder.attempt(chooseFolder, { failed: t('common.toast.did_not_work') })}
            >
              {t('settings.backup.choose_folder')}
            </Button>
          )}
        </div>
      </Field>
      <CloudBackupToggle {...form.field('cloud')} status={online} />
    </SettingsCard>
  );
}

/** Shown off while online copies are not allowed, without changing what is saved. */
function CloudBackupToggle({
  status,
  ...field
}: FieldBinding<boolean> & { status: CloudBackupStatus | null }) {
  const translator = useT();
  const { t } = translator;
  const isLinked = useIsLinked();
  // A status that is still null counts as not allowed, so the toggle is disabled until the first
  // answer is in. With a saved true and allowed false it is drawn as off, yet the form goes on
  // holding true and would save true.
  const allowed = status?.allowed === true;
  return (
    <ToggleField
      {...field}
      value={allowed && field.value}
      disabled={!allowed}
      label={t('settings.backup.cloud.toggle')}
      hint={
        allowed
          ? t(
              isLinked
                ? 'settings.backup.cloud.toggle_hint_on_main_till'
                : 'settings.backup.cloud.toggle_hint',
              { target: status.target.kind },
            )
          : status?.reason && sayAgain(translator, status.reason)
      }
    />
  );
}
