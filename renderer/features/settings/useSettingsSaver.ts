import { useCallback, useState } from 'react';

import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';

import { reloadBootstrap, useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { rememberDeviceTheme } from '../../core/deviceTheme.ts';
import { currentT, useT } from '../../core/language.ts';
import { failureNotice } from '../../core/refusals.ts';
import { type ConfirmOptions, type FormOptions, useConfirm, useForm, useToast } from '../../kit/index.ts';

type SettingsPatch = ChannelInput<'settings.update'>;

/** Saves a change of the settings and puts it into force in this window. */
export async function saveSettings(patch: SettingsPatch): Promise<void> {
  await call('settings.update', patch);
  const theme = patch.appearance?.theme;
  if (theme) {
    rememberDeviceTheme(theme);
    useApp.setState({ deviceTheme: theme });
  }
  await reloadBootstrap();
}

type SettingsFormOptions<Values> = Omit<FormOptions<Values, unknown>, 'save' | 'initial'> & {
  /** What the settings hold now. */
  initial: Values;
  /** The change to send. */
  patch: (values: Values) => SettingsPatch;
  /** Saves first what the card shows beside the settings. */
  saveOthers?: (values: Values) => Promise<unknown>;
  /** A question to confirm before these values are saved. */
  ask?: (values: Values) => ConfirmOptions | false | Promise<ConfirmOptions | false>;
};

/** The form of a `SettingsCard`. It reports the outcome in a toast, and keeps the changes after a refusal. */
export function useSettingsForm<Values extends object>({
  patch,
  saveOthers,
  ask,
  ...options
}: SettingsFormOptions<Values>) {
  const { t } = useT();
  const confirm = useConfirm();
  return useForm<Values>({
    // A function, because the save may change the language.
    done: () => currentT().t('common.toast.settings_saved'),
    failed: t('common.toast.could_not_save'),
    showsStored: true,
    ...options,
    async save(values) {
      const question = await ask?.(values);
      if (question && !(await confirm(question))) return false;
      await saveOthers?.(values);
      return saveSettings(patch(values));
    },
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
        push(failureNotice(t('common.toast.could_not_save'), failure));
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
