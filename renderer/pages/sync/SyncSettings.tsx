import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { BusinessSyncCard } from './BusinessSyncCard.tsx';
import { CloudSyncCard } from './CloudSyncCard.tsx';
import { OfflineDeviceCard } from './OfflineDeviceCard.tsx';
import { OutboxCard } from './OutboxCard.tsx';

/** How this computer shares its records with the business's others, and what has not left it yet. */
export default function SyncSettings() {
  const { t } = useT();
  const isOn = useApp((app) => app.modules?.sync);
  return (
    <>
      {isOn ? (
        <CloudSyncCard />
      ) : (
        <SettingsCard title={t('settings.sync.title')} description={t('settings.sync.module_off')} />
      )}
      <OfflineDeviceCard />
      <BusinessSyncCard />
      {isOn && <OutboxCard />}
    </>
  );
}
