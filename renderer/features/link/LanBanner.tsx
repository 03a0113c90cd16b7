import { WifiOff } from 'lucide-react';

import type { LanStatus } from '../../../main/services/link/records.ts';
import { useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';
import { useLanStatus } from './link.ts';
import './link.css';

/** Stands across the top of a linked till's window for as long as its main till is not connected. */
export function LanBanner({ initial }: { initial?: LanStatus }) {
  const { t } = useT();
  const status = useLanStatus(initial);
  if (status?.mode !== 'client' || status.connected) return null;
  return (
    <div className="lan-banner" role="alert" data-above-sheets>
      <p>
        <Icon icon={WifiOff} size={14} />
        {t('settings.lan.banner', { name: status.hub_name || t('settings.lan.main_till') })}
      </p>
    </div>
  );
}
