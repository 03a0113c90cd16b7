/*
 * Edits the security settings: how long the app may stand idle before sign-out, and whether
 * biometric sign-in is allowed. One settings form holds the values of both cards. The two idle
 * times share one kind of field, which offers presets and a box for custom minutes, and hands the
 * form a whole number within its limits. The state of the current device is queried separately and
 * is only displayed.
 */
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';

import { readNumber } from '../../../shared/typedNumbers.ts';
import { DEFAULT_IDLE_MINUTES, IDLE_PRESETS, MAX_IDLE_MINUTES } from '../../../shared/users/idle.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard, SettingsForm, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import {
  type FieldBinding,
  FormGrid,
  Input,
  Notice,
  Row,
  SelectField,
  Stack,
  Tag,
  ToggleField,
} from '../../kit/index.ts';
import { describeIdleIn } from '../../shell/idle/useIdleSignOut.ts';
import './users.css';

export default function SecuritySettings() {
  const { t } = useT();
  // The patch puts the values back under the security key they were read from. Managers' custom
  // time starts from everyone's, or from DEFAULT_IDLE_MINUTES when that is 0, because a 0 for
  // managers would mean "same as everyone".
  const form = useSettingsForm({ initial: useSettings().security, patch: (security) => ({ security }) });
  return (
    <SettingsForm form={form}>
      <SettingsCard
        form={form}
        title={t('settings.security.idle_title')}
        description={t('settings.security.idle_description')}
      >
        <FormGrid>
          <MinutesField {...form.field('idle_minutes')} />
          <MinutesField
            {...form.field('manager_idle_minutes')}
            managers
            everyone={form.values.idle_minutes || DEFAULT_IDLE_MINUTES}
          />
        </FormGrid>
        <p className="settings-note">{t('settings.security.two_step_note')}</p>
      </SettingsCard>
      <SettingsCard
        form={form}
        title={t('settings.security.biometric_title')}
        description={t('settings.security.biometric_description')}
      >
        <ToggleField
          {...form.field('biometric_login')}
          label={t('settings.security.biometric_allow')}
          hint={t('settings.security.biometric_allow_hint')}
        />
        <ThisDevice />
        <Notice tone="warn" icon={TriangleAlert}>
          {t('settings.security.biometric_warning')}
        </Notice>
      </SettingsCard>
    </SettingsForm>
  );
}

type MinutesFieldProps = FieldBinding<number> & {
  /**
   * Adds 0 to the presets, changes the texts and raises the lowest custom time to 1.
   */
  managers?: boolean;
  /** Where the managers' own time begins: until then theirs was everyone's. */
  everyone?: number;
};

/** 0 means "never" for everyone, and "same as everyone" for managers. */
function MinutesField({ name, value, onChange, managers, everyone = 0 }: MinutesFieldProps) {
  const translator = useT();
  const { t } = translator;
  // Remembers that the user asked for the box, even while its number equals a preset.
  const [choseCustom, setChoseCustom] = useState(false);
  /** As it is typed, until the box is left. */
  const [typed, setTyped] = useState<string | null>(null);
  const presets: readonly number[] = managers ? [0, ...IDLE_PRESETS] : IDLE_PRESETS;
  // A stored time that is no preset opens the box by itself. If 7 is not among the presets, a
  // stored 7 shows as custom.
  const custom = choseCustom || !presets.includes(value);
  const label = t(managers ? 'settings.security.managers_after' : 'settings.security.everyone_after');
  // Managers can't type 0, as their 0 is the preset "same as everyone". For everyone else a typed
  // 0 turns the sign-out off.
  const least = managers ? 1 : 0;

  // 0 is tested first because it is a meaning and not a duration. Only everyone's field marks the
  // default as recommended.
  function presetLabel(minutes: number): string {
    if (minutes === 0) return t('settings.security.same_as_everyone');
    const duration = describeIdleIn(translator, minutes);
    return minutes === DEFAULT_IDLE_MINUTES && !managers
      ? t('settings.security.recommended', { duration })
      : duration;
  }

  return (
    <Stack gap="s">
      <SelectField<number | 'custom'>
        name={name}
        label={label}
        hint={t(managers ? 'settings.security.managers_after_hint' : 'settings.security.everyone_after_hint')}
        value={custom ? 'custom' : value}
        options={[
          ...presets.map((minutes) => ({ value: minutes, label: presetLabel(minutes) })),
          { value: 'custom', label: t('settings.security.custom') },
        ]}
        onChange={(chosen) => {
          // Choosing a preset also closes the box, unless the value is still outside the presets.
          setChoseCustom(chosen === 'custom');
          // Choosing custom keeps the current number as the starting point. Managers on 0 are the
          // exception: with everyone at 15 their box opens at 15, as 0 is below their least.
          if (chosen !== 'custom') onChange(chosen);
          else if (managers && value === 0) onChange(everyone);
        }}
      />
      {custom && (
        <Row className="custom-minutes">
          <Input
            inputMode="numeric"
            className="num"
            aria-label={t('settings.security.custom_minutes', { label })}
            value={typed ?? value}
            onChange={({ target }) => {
              // Otherwise the box would vanish as soon as its number happens to be a preset.
              setChoseCustom(true);
              // The box keeps the raw text while the form gets the adjusted number. Without this,
              // half-typed input would be rewritten under the user's hands. Leaving the box clears
              // the text, and the number in the form shows again.
              setTyped(target.value);
              // Text that gives no number counts as 1, so the form still holds a valid time.
              const minutes = Math.round(readNumber(target.value) ?? 1);
              // Keeps the time between least and MAX_IDLE_MINUTES. A 12.6 is rounded to 13 before
              // this, a 0 becomes 1 for managers, and anything above the maximum becomes the
              // maximum.
              onChange(Math.min(Math.max(minutes, least), MAX_IDLE_MINUTES));
            }}
            onBlur={() => setTyped(null)}
          />
          <span className="settings-note">
            {t('settings.security.minutes_note', {
              duration:
                value === 0 && !managers
                  ? t('settings.security.never_signs_out')
                  : describeIdleIn(translator, value),
            })}
          </span>
        </Row>
      )}
    </Stack>
  );
}

/**
 * Informs only: nothing here changes the form. An available device shows its label. Otherwise the
 * reason is shown, or a general text if there is none.
 */
function ThisDevice() {
  const { t, list } = useT();
  const status = useQuery('biometrics.status').data;
  // Without a status the row is left out, so that it doesn't claim the device has no check before
  // that is known.
  if (!status) return null;
  const { device, enrolled } = status;
  return (
    <Row className="settings-note">
      <strong>{t('settings.security.this_device')}</strong>
      {device.available ? (
        <Tag tone="ok">{t('settings.security.device_available', { device: storedText(device.label) })}</Tag>
      ) : (
        <span>{device.reason ? storedText(device.reason) : t('settings.security.no_device_check')}</span>
      )}
      {enrolled.length > 0 && (
        <span>
          {t('settings.security.set_up_for', { names: list(enrolled.map(({ full_name }) => full_name)) })}
        </span>
      )}
    </Row>
  );
}
