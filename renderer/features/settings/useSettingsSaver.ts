import { useCallback, useState } from 'react';

import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { rememberDeviceTheme } from '../../core/deviceTheme.ts';
import { currentT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { type FormOptions, useForm, useToast } from '../../kit/index.ts';

type SettingsPatch = ChannelInput<'settings.update'>;

/** Saves a change of the settings and puts it into force in this window. */
async function saveSettings(patch: SettingsPatch): Promise<void> {
  await call('settings.update', patch);
  const theme = patch.appearance?.theme;
  if (theme) {
    rememberDeviceTheme(theme);
    useApp.setState({ deviceTheme: theme });
  }
  useApp.getState().applyBootstrap(await call('app.bootstrap'));
}

/** The form of a `SettingsCard`: `initial` is what the settings hold now, and `patch` makes the change to send. */
export function useSettingsForm<Values extends object>({
  patch,
  ...options
}: Omit<FormOptions<Values, void>, 'save'> & { patch: (values: Values) => SettingsPatch }) {
  return useForm<Values, void>({
    done: currentT().t('common.toast.settings_saved'),
    ...options,
    save: (values) => saveSettings(patch(values)),
  });
}

/** For a setting that is saved at once, without a form. Reports the outcome in a toast. */
export function useSettingsSaver() {
  const { push } = useToast();
  const [busy, setBusy] = useState(false);
  const save = useCallback(
    async (patch: SettingsPatch): Promise<boolean> => {
      const { t } = currentT();
      setBusy(true);
      try {
        await saveSettings(patch);
        push({ title: t('common.toast.settings_saved'), level: 'success' });
        return true;
      } catch (failure) {
        push({ title: t('common.toast.could_not_save'), body: errorMessage(failure), level: 'error' });
        return false;
      } finally {
        setBusy(false);
      }
    },
    [push],
  );
  return { save, busy };
}

export type SettingOption = { value: string; label: string; hint?: string };

/** The saved value stays among the choices, also when the list no longer offers it. */
export function withCurrent(
  { t }: Translator,
  options: readonly SettingOption[],
  current: string | null | undefined,
): readonly SettingOption[] {
  if (!current || options.some(({ value }) => value === current)) return options;
  return [{ value: current, label: current, hint: t('settings.region.currently_saved') }, ...options];
}
