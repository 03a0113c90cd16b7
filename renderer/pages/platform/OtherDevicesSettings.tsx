/*
 * Draws a settings card that lists the other devices on which the program can be used. The
 * platform string of the window's bridge picks the entries and their order, and each entry takes
 * its address from the downloads in the platform status. Until a status with downloads is there,
 * the addresses are resolved from the build instead. An entry with an address becomes a link, and
 * one without becomes plain text with a tag.
 */
import { ExternalLink, Globe, Laptop, Monitor, Smartphone, TabletSmartphone } from 'lucide-react';
import type { MouseEvent } from 'react';

import { BUILD } from '../../../shared/build.ts';
import { type DownloadKey, resolveDownloads } from '../../../shared/cloud/platform.ts';
import { call } from '../../core/calls.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Icon, Tag, useAttempt } from '../../kit/index.ts';
import { usePlatformStatus } from './usePlatformStatus.ts';
import './platform.css';

const ICONS = { web: Globe, windows: Monitor, macos: Laptop, ios: TabletSmartphone, android: Smartphone };

/** By the platform that the bridge reports. */
function otherWaysToUse(platform: string): DownloadKey[] {
  if (platform === 'win32') return ['web', 'ios', 'android', 'macos'];
  if (platform === 'darwin') return ['web', 'ios', 'android', 'windows'];
  if (platform === 'web') return ['windows', 'macos', 'ios', 'android'];
  // The phone app reports one platform for both systems, so both of its own entries are left out
  // here.
  if (platform === 'mobile') return ['web', 'windows', 'macos'];
  // A platform that is not named above gets the full list.
  return ['web', 'ios', 'android', 'windows', 'macos'];
}

export default function OtherDevicesSettings() {
  const { t } = useT();
  const downloads = usePlatformStatus().data?.downloads ?? resolveDownloads(null, BUILD.webApp);
  return (
    <SettingsCard title={t('settings.devices.title')} description={t('settings.devices.description')}>
      <ul className="other-devices" aria-label={t('settings.devices.ways_label')}>
        {otherWaysToUse(window.pos.platform).map((way) => (
          <li key={way}>
            <WayToUse way={way} url={downloads[way]} />
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}

function WayToUse({ way, url }: { way: DownloadKey; url: string | null }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const content = (
    <>
      <Icon icon={ICONS[way]} size={22} />
      <div>
        <strong>{t(`settings.devices.${way}.name`)}</strong>
        <p className="settings-note">{t(`settings.devices.${way}.description`)}</p>
      </div>
    </>
  );
  // A null or empty address means that this way is not offered yet, so nothing can be clicked.
  if (!url) {
    return (
      <div className="other-device">
        {content}
        <Tag>{t('settings.devices.coming_soon')}</Tag>
      </div>
    );
  }

  // Without `preventDefault` the window would also follow the link itself.
  const openInSystemBrowser = (event: MouseEvent) => {
    event.preventDefault();
    void attempt(() => call('app.openExternal', { url }), { failed: t('common.toast.did_not_work') });
  };
  // Outside the desktop app the handler is undefined, and the browser opens the new tab.
  return (
    <a
      className="other-device"
      href={url}
      target="_blank"
      rel="noopener noreferrer"
      onClick={appKind() === 'desktop' ? openInSystemBrowser : undefined}
    >
      {content}
      <Icon icon={ExternalLink} />
      <span className="visually-hidden">{t('settings.devices.opens_externally')}</span>
    </a>
  );
}
