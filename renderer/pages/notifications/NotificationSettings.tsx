/*
 * Lays out the notification settings page as a stack of cards. One query supplies the events,
 * transports and secure-storage flag, which go down as props to the alert and transport cards; the
 * schedule, run and outbox cards take nothing from it. The tray card stands apart, since it reads
 * and saves desktop settings instead.
 */
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard, saveSettings, useSettings } from '../../features/settings/index.ts';
import { Loaded, Toggle, useAttempt } from '../../kit/index.ts';
import { AlertCards } from './AlertCards.tsx';
import { OutboxCard } from './OutboxCard.tsx';
import { ReportRunsCard } from './schedules/ReportRunsCard.tsx';
import { SchedulesCard } from './schedules/SchedulesCard.tsx';
import { TransportCard } from './TransportCard.tsx';
import './notifications.css';

/** Who hears of what, how messages leave, and what became of them. */
export default function NotificationSettings() {
  const config = useQuery('notifications.config');
  return (
    <Loaded query={config}>
      {({ events, transports, secure_storage }) => (
        <>
          {['win32', 'linux'].includes(window.pos.platform) && <TrayCard />}
          <AlertCards events={events} />
          <TransportCard transports={transports} secureStorage={secure_storage} />
          <SchedulesCard />
          <ReportRunsCard />
          <OutboxCard />
        </>
      )}
    </Loaded>
  );
}

/**
 * Shown only on Windows and Linux. The switch keeps no copy of its state: it shows what
 * useSettings gives, and it is disabled while a save runs so that a second click can't start
 * another.
 */
function TrayCard() {
  const { t } = useT();
  const { desktop } = useSettings();
  const { attempt, busy } = useAttempt();
  return (
    <SettingsCard title={t('settings.push.tray_title')}>
      <Toggle
        label={t('settings.push.tray_label')}
        hint={t('settings.push.tray_hint')}
        checked={desktop.close_to_tray}
        disabled={busy}
        onChange={(close_to_tray) =>
          attempt(() => saveSettings({ desktop: { close_to_tray } }), {
            failed: t('common.toast.could_not_save'),
          })
        }
      />
    </SettingsCard>
  );
}
