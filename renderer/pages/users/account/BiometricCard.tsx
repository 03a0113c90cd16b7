/*
 * Draws the settings card on which signed-in people see, add and remove their own biometric
 * enrollments. A single status query supplies both the state of this device and the person's
 * enrollments, which are then split by device id into the one made here and those made elsewhere.
 * Enrolling and removing go through one shared runner, so they share a busy flag and a failure
 * message, and a success also empties the typed password.
 */
import { Fingerprint } from 'lucide-react';
import { useState } from 'react';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';

import { call } from '../../../core/calls.ts';
import { dateTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Trans } from '../../../core/Trans.tsx';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Button, RecordLines, Row, TextField, useAttempt } from '../../../kit/index.ts';
import { biometricMethodLabel } from '../labels.ts';

export function BiometricCard() {
  const translator = useT();
  const { t } = translator;
  const status = useQuery('biometrics.status').data;
  const { busy, attempt } = useAttempt();
  const [password, setPassword] = useState('');
  // The hooks above have to run on every render, so this early return stays below them. Nothing is
  // drawn until the status has arrived.
  if (!status) return null;

  const { enabled, device, mine, device_id } = status;
  const deviceName = sayAgain(translator, device.label);
  // Undefined when this device has no enrollment, in which case the filter below keeps the whole
  // list. The filter compares objects and not device ids, so exactly the record found here is left
  // out.
  const here = mine.find((enrollment) => enrollment.device_id === device_id);
  const elsewhere = mine.filter((enrollment) => enrollment !== here);

  // The password is cleared only when the attempt succeeded; after a failure it stays in the field
  // for another try.
  async function run(request: () => Promise<unknown>, done: string) {
    if (await attempt(request, { done, failed: t('common.toast.did_not_work') })) setPassword('');
  }
  const remove = (id: number, done: string) => run(() => call('biometrics.remove', { id }), done);

  // The order of the cases matters. The feature being off comes first, then a device that cannot
  // do it, and only then whether this device is enrolled; the password form is what remains for a
  // usable device without an enrollment.
  function thisDevice() {
    if (!enabled) return <p className="settings-note">{t('staff.account.bio.not_enabled')}</p>;
    if (!device.available)
      return (
        <p className="settings-note">
          {device.reason ? sayAgain(translator, device.reason) : t('staff.account.bio.unavailable')}
        </p>
      );
    if (here) {
      return (
        <Row>
          <p>
            <Trans
              k={here.last_used_at ? 'staff.account.bio.here_used' : 'staff.account.bio.here_unused'}
              params={{
                method: biometricMethodLabel(translator, here.method),
                when: dateTime(here.last_used_at),
              }}
              components={{ b: <strong /> }}
            />
          </p>
          <Button
            type="button"
            className="push"
            disabled={busy}
            onClick={() => remove(here.id, t('staff.account.bio.removed_here'))}
          >
            {t('staff.account.bio.remove_here')}
          </Button>
        </Row>
      );
    }
    return (
      <form
        className="settings-adder"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          void run(
            () => call('biometrics.enroll', { password }),
            t('staff.account.bio.set_up_done', { device: deviceName }),
          );
        }}
      >
        <TextField
          type="password"
          autoComplete="current-password"
          label={t('staff.account.bio.your_password')}
          value={password}
          onChange={setPassword}
        />
        <Button type="submit" icon={Fingerprint} loading={busy} disabled={password === ''}>
          {t('staff.account.bio.set_up', { device: deviceName })}
        </Button>
      </form>
    );
  }

  // The list of other devices does not depend on what thisDevice returns, so enrollments made
  // elsewhere can be removed even from a device that cannot enroll.
  return (
    <SettingsCard
      title={t('staff.biometrics.title')}
      description={t('staff.account.bio.sub', { device: deviceName })}
    >
      {thisDevice()}
      {elsewhere.length > 0 && (
        <div>
          <h3>{t('staff.account.bio.other_devices')}</h3>
          <RecordLines items={elsewhere}>
            {({ id, method, created_at }) => (
              <>
                <div>
                  {t('staff.account.bio.other_line', {
                    method: biometricMethodLabel(translator, method),
                    when: dateTime(created_at),
                  })}
                </div>
                <Button
                  type="button"
                  size="sm"
                  variant="subtle"
                  disabled={busy}
                  onClick={() => remove(id, t('staff.biometrics.removed'))}
                >
                  {t('common.actions.remove')}
                </Button>
              </>
            )}
          </RecordLines>
        </div>
      )}
    </SettingsCard>
  );
}
