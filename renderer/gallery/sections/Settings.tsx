import { useEffect } from 'react';
import { useApp } from '../../core/app.ts';
import { OfflineDeviceCard } from '../../pages/sync/OfflineDeviceCard.tsx';
import { Specimen } from '../Specimen.tsx';
import '../../pages/settings/settings.css';

/** What a desktop never shows: the settings of a browser that keeps a copy of the business. */
export function SettingsSection() {
  useEffect(() => useApp.setState({ session: { is_super_admin: true } as never }), []);
  return (
    <Specimen title="An offline copy in a browser">
      <OfflineDeviceCard />
    </Specimen>
  );
}
