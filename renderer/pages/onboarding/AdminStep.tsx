/*
 * Asks for the first administrator's name, username, password and optional PIN during set-up. The
 * step keeps nothing itself: each field shows its value from `answers`, sends its edits back
 * through `change`, and shows whatever `problem` returns for the same key. A new field therefore
 * needs one key that is the same in all three places.
 */
import { useT } from '../../core/language.ts';
import { Field, FormGrid, Input, SecretInput } from '../../kit/index.ts';
import { usernameFrom } from './answers.ts';
import type { StepProps } from './steps.ts';

/**
 * The username passes through `usernameFrom` at every keystroke, so `answers` holds the converted
 * form and not the raw typing; the other fields are stored as typed. The two passwords are not
 * compared here, a mismatch can only show through `problem`. `inputMode` merely suggests a number
 * pad for the PIN and does not keep letters out.
 */
export function AdminStep({ answers, change, problem }: StepProps) {
  const { t } = useT();
  return (
    <FormGrid>
      <Field label={t('onboarding.admin.full_name')} error={problem('full_name')} required>
        <Input
          name="full_name"
          maxLength={200}
          autoComplete="name"
          value={answers.full_name}
          onChange={(event) => change({ full_name: event.target.value })}
        />
      </Field>
      <Field
        label={t('onboarding.admin.username')}
        hint={t('onboarding.admin.username_hint')}
        error={problem('username')}
        required
      >
        <Input
          name="username"
          maxLength={60}
          autoComplete="username"
          autoCapitalize="off"
          autoCorrect="off"
          spellCheck={false}
          dir="ltr"
          value={answers.username}
          onChange={(event) => change({ username: usernameFrom(event.target.value) })}
        />
      </Field>
      <Field
        label={t('onboarding.admin.password')}
        hint={t('onboarding.admin.password_hint')}
        error={problem('password')}
        required
      >
        <SecretInput
          name="password"
          maxLength={100}
          autoComplete="new-password"
          value={answers.password}
          onChange={(event) => change({ password: event.target.value })}
        />
      </Field>
      <Field label={t('onboarding.admin.confirm')} error={problem('confirm')} required>
        <SecretInput
          name="confirm"
          maxLength={100}
          autoComplete="new-password"
          value={answers.confirm}
          onChange={(event) => change({ confirm: event.target.value })}
        />
      </Field>
      <Field label={t('onboarding.admin.pin')} hint={t('onboarding.admin.pin_hint')} error={problem('pin')}>
        <SecretInput
          name="pin"
          inputMode="numeric"
          maxLength={8}
          autoComplete="off"
          value={answers.pin}
          onChange={(event) => change({ pin: event.target.value })}
        />
      </Field>
    </FormGrid>
  );
}
