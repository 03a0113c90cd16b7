/*
 * Lists the newest online backup of each device, takes a key and asks the main process to restore
 * with it. `stage` leads from the form through the running restore to the restart, and a refusal
 * leads back to the form with its reason. If there is no backup to list, a notice and a way back
 * take the form's place. After a refusal the person can also change over to joining an open till,
 * where the host passes `onJoin`.
 */
import { type FormEvent, useState } from 'react';

import { newestByDevice } from '../../../shared/cloud/backups.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Notice, Spinner, TextField } from '../../kit/index.ts';
import { KEY_INPUT, LockedDevices, lockedDevices } from './LockedDevices.tsx';
import { openSignInAfterRestart } from './restart.ts';
import './existingBusiness.css';

/** Sets this computer up from the newest online backup that the typed key opens. */
export function BringInBusiness({ onCancel, onJoin }: { onCancel: () => void; onJoin?: () => void }) {
  const { t } = useT();
  // Not live, so the list is meant to stay as first read while the key is being typed.
  const { data: status, loading, error } = useQuery('onboarding.cloudBackups', {}, { live: false });
  const [secret, setSecret] = useState('');
  // 'opening' is set only after the restore call has succeeded, and nothing here leads back from
  // it.
  const [stage, setStage] = useState<'form' | 'bringing' | 'opening'>('form');
  const [failure, setFailure] = useState<unknown>(null);
  if (loading) return <Spinner label={t('onboarding.bring_in.looking')} />;
  if (stage === 'opening') return <Spinner label={t('onboarding.bring_in.opening')} />;

  // Missing data counts as no backups, so a failed query ends in the notice below, which shows the
  // query's error before any reason in the status.
  const copies = newestByDevice(status?.backups ?? []);
  if (copies.length === 0) {
    return (
      <div className="existing-panel">
        <Notice>{error ?? status?.reason ?? status?.error ?? t('onboarding.bring_in.none')}</Notice>
        <p>{t('onboarding.bring_in.none_hint')}</p>
        <footer>
          <Button type="button" size="lg" onClick={onCancel}>
            {t('common.actions.back')}
          </Button>
        </footer>
      </div>
    );
  }

  const busy = stage === 'bringing';
  // Empty unless the refusal's details hold a list of devices. It picks one of two notices: the
  // device list if there is one, otherwise the plain error message.
  const devices = lockedDevices(failure);

  async function bringIn(event: FormEvent) {
    event.preventDefault();
    // Enter can submit the form as well as the button, so a running restore and a blank key are
    // stopped here too.
    if (busy || !secret.trim()) return;
    setStage('bringing');
    setFailure(null);
    try {
      // The key is sent exactly as typed; `trim` serves only to tell whether it is blank.
      await call('onboarding.restoreCloudBackup', { secret });
      setStage('opening');
      void openSignInAfterRestart();
    } catch (refusal) {
      setFailure(refusal);
      setStage('form');
    }
  }

  return (
    <form className="existing-panel" onSubmit={bringIn}>
      <p>{t('onboarding.bring_in.lead')}</p>
      <p>{t('onboarding.bring_in.replaces')}</p>
      <Notice>
        <strong>{t('onboarding.bring_in.copies')}</strong>
        <ul className="device-list">
          {copies.map(({ id, device_name, created_at }) => (
            <li key={id}>
              <bdi>{device_name || t('settings.backup.cloud.another_computer')}</bdi> · {dateTime(created_at)}
            </li>
          ))}
        </ul>
      </Notice>
      <TextField
        {...KEY_INPUT}
        label={t('onboarding.bring_in.secret')}
        hint={t('onboarding.bring_in.secret_hint')}
        value={secret}
        onChange={setSecret}
      />
      {devices.length > 0 && <LockedDevices devices={devices} />}
      {failure !== null && devices.length === 0 && (
        <Notice tone="bad">
          <strong>{errorMessage(failure)}</strong>
        </Notice>
      )}
      {failure !== null && onJoin && (
        <>
          <Button type="button" variant="primary" block onClick={onJoin}>
            {t('onboarding.bring_in.join_instead')}
          </Button>
          <p className="existing-note">{t('onboarding.bring_in.join_instead_hint')}</p>
        </>
      )}
      <footer>
        <Button type="button" size="lg" disabled={busy} onClick={onCancel}>
          {t('common.actions.cancel')}
        </Button>
        <Button type="submit" variant="primary" size="lg" loading={busy} disabled={!secret.trim()}>
          {t('onboarding.bring_in.submit')}
        </Button>
      </footer>
    </form>
  );
}
