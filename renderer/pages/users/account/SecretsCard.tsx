/*
 * Changes the signed-in person's password or PIN with one form. The chosen kind decides which call
 * is made, how long the new secret must be, which field component is used and how the texts read.
 * The current secret has to be given and the new one typed twice, and the same readiness check
 * governs both the save button and submitting the form.
 */
import { useState } from 'react';

import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { useSharedPinWarning } from '../../../features/staff/index.ts';
import {
  Form,
  FormError,
  FormGrid,
  Row,
  SaveButton,
  Segmented,
  TextField,
  useForm,
} from '../../../kit/index.ts';
import { PinField, SHORTEST_PIN } from '../PinField.tsx';

/**
 * The least number of characters for each kind, looked up by the readiness check below. The PIN's
 * limit comes from the module of its field, so the two stay in step.
 */
const SHORTEST = { password: 6, pin: SHORTEST_PIN };

/** Changes one's own password or PIN. */
export function SecretsCard() {
  const { t } = useT();
  const [kind, setKind] = useState<'password' | 'pin'>('password');
  const warnOfSharedPin = useSharedPinWarning();
  const form = useForm({
    initial: { current: '', secret: '', again: '' },
    untracked: ['current', 'secret', 'again'],
    // The answer about a taken PIN arrives with a call that has already succeeded, so the warning
    // is a notice and does not stop the change.
    async save({ current, secret }) {
      if (kind === 'pin') warnOfSharedPin((await call('auth.changePin', { current, pin: secret })).pin_taken);
      else await call('auth.changePassword', { current, password: secret });
    },
    done: t(`staff.account.secrets.${kind}_changed`),
    // Takes the secrets off the screen after a save. The chosen kind lives outside the form and
    // stays as it was.
    onSaved: (): void => form.reset(),
  });
  const { current, secret, again } = form.values;
  // With kind password, five characters typed twice are not enough, while six that match are,
  // provided the current secret is filled in.
  const ready = current !== '' && secret.length >= SHORTEST[kind] && again === secret;
  // Used for both the new secret and its repetition, so the two always accept the same input.
  const SecretField = kind === 'pin' ? PinField : TextField;
  const masked = { type: 'password', autoComplete: 'new-password' } as const;

  return (
    <SettingsCard
      title={t('staff.account.secrets.title')}
      description={t('staff.account.secrets.sub')}
      footer={
        <>
          <FormError form={form} />
          <SaveButton form={form} disabled={!ready}>
            {t(`staff.account.secrets.save_${kind}`)}
          </SaveButton>
        </>
      }
    >
      <Row>
        <Segmented
          aria-label={t('staff.account.secrets.title')}
          value={kind}
          options={[
            { value: 'password', label: t('staff.account.secrets.change_password') },
            { value: 'pin', label: t('staff.account.secrets.change_pin') },
          ]}
          onChange={(next) => {
            // A new secret typed for one kind is not carried over to the other. The reset empties
            // all three fields, and the current secret, captured at render, is then put back; the
            // other way round it would be lost.
            setKind(next);
            form.reset();
            form.set({ current });
          }}
        />
      </Row>
      <Form form={form} canSave={ready}>
        <TextField
          {...form.field('current')}
          required
          type="password"
          autoComplete="current-password"
          label={t('staff.account.secrets.current')}
          hint={t('staff.account.secrets.current_hint')}
        />
        <FormGrid>
          <SecretField
            {...form.field('secret')}
            required
            {...masked}
            label={t(`staff.account.secrets.new_${kind}`)}
            hint={t(`staff.account.secrets.${kind}_rule`)}
          />
          <SecretField
            {...form.field('again')}
            required
            {...masked}
            label={t('staff.account.secrets.again')}
            error={again !== '' && again !== secret && t('staff.account.secrets.mismatch')}
          />
        </FormGrid>
      </Form>
    </SettingsCard>
  );
}
