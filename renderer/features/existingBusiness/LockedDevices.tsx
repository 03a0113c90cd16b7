import type { LockedDevice } from '../../../main/services/cloudBackups/records.ts';
import { useT } from '../../core/language.ts';
import { isPosError } from '../../core/refusals.ts';
import { Notice } from '../../kit/index.ts';
import './existingBusiness.css';

/** For the field in which a recovery key or passphrase is typed. */
export const KEY_INPUT = {
  autoFocus: true,
  dir: 'ltr',
  autoComplete: 'off',
  autoCorrect: 'off',
  autoCapitalize: 'characters',
  spellCheck: false,
} as const;

/** The devices that a refused restore names. */
export function lockedDevices(failure: unknown): LockedDevice[] {
  const { devices } = ((isPosError(failure) && failure.details) || {}) as { devices?: LockedDevice[] };
  return Array.isArray(devices) ? devices : [];
}

/** Says where the key of each device's backup is to be found. */
export function LockedDevices({ devices }: { devices: readonly LockedDevice[] }) {
  const { t } = useT();
  return (
    <Notice tone="bad">
      <strong>{t('onboarding.bring_in.no_copy_opened')}</strong>
      <ul className="device-list">
        {devices.map(({ name, passphrase, web, reinstalled }, place) => {
          const where = passphrase ? 'passphrase' : web ? 'web' : reinstalled ? 'reinstalled' : 'device';
          return <li key={place}>{t(`onboarding.bring_in.where_${where}`, { device: name })}</li>;
        })}
      </ul>
    </Notice>
  );
}
