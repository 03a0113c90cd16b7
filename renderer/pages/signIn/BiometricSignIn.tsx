/*
 * Asks once, when it mounts, who has enrolled on this computer, and draws one button for each of
 * them, or nothing when there is nobody to offer. A press sends that person's id to the main
 * process, and the answer goes into the app store, the same step that ends a PIN or password
 * sign-in.
 */
import { Fingerprint } from 'lucide-react';
import { useEffect, useState } from 'react';

import type { BiometricsStatus } from '../../../main/services/users/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Notice } from '../../kit/index.ts';

/** The computer's own fingerprint or face prompt, for the people who set it up here. */
export function BiometricSignIn() {
  const { t } = useT();
  const [status, setStatus] = useState<BiometricsStatus>();
  const [busy, setBusy] = useState<number>();
  const [refusal, setRefusal] = useState<string>();
  useEffect(() => {
    // A failed status call is swallowed on purpose: `status` stays undefined, so nothing is drawn
    // and the card can still be used.
    call('biometrics.status').then(setStatus, () => {});
  }, []);

  if (!status?.enabled || !status.device.available || status.enrolled.length === 0) return null;
  const device = status.device.label;

  async function signIn(user_id: number) {
    // Holds the id and not a flag, so the pressed button alone shows the wait while the others are
    // merely disabled.
    setBusy(user_id);
    setRefusal(undefined);
    try {
      useApp.getState().applyBootstrap(await call('auth.loginBiometric', { user_id }));
    } catch (failure) {
      setRefusal(errorMessage(failure));
    }
    // Reached after a refusal too, since the catch does not rethrow; otherwise the buttons would
    // stay disabled.
    setBusy(undefined);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a form's borders
    <div role="group" className="biometrics" aria-label={t('staff.biometrics.sign_in_with', { device })}>
      {status.enrolled.map(({ user_id, full_name: name }) => (
        <Button
          key={user_id}
          type="button"
          size="lg"
          block
          icon={Fingerprint}
          loading={busy === user_id}
          disabled={busy !== undefined}
          onClick={() => signIn(user_id)}
        >
          {status.enrolled.length === 1
            ? t('staff.biometrics.sign_in_as', { name, device })
            : t('staff.biometrics.person_device', { name, device })}
        </Button>
      ))}
      {refusal && <Notice tone="bad">{refusal}</Notice>}
    </div>
  );
}
