/*
 * Edits the stored appearance settings in one card. The form starts from the app's copy, each
 * field binds to it by name, and saving hands the values over as an appearance patch.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, useSettingsForm } from '../../features/settings/index.ts';
import { FormGrid, SelectField, ToggleField } from '../../kit/index.ts';

/** How the screens of this computer look. */
export default function AppearanceSettings() {
  const { t } = useT();
  // Settings must be loaded before this renders: with app.settings still null, reading appearance
  // would throw.
  const stored = useApp((app) => app.settings!.appearance);
  const form = useSettingsForm({
    initial: { ...stored, show_shortcuts: stored.show_shortcuts !== false },
    patch: (appearance) => ({ appearance }),
  });
  return (
    <SettingsCard title={t('settings.appearance.title')} form={form}>
      <FormGrid>
        <SelectField
          {...form.field('theme')}
          label={t('settings.appearance.theme')}
          options={[
            { value: 'system', label: t('settings.appearance.theme_system') },
            { value: 'light', label: t('settings.appearance.theme_light') },
            { value: 'dark', label: t('settings.appearance.theme_dark') },
          ]}
        />
        <SelectField
          {...form.field('density')}
          label={t('settings.appearance.density')}
          options={[
            { value: 'comfortable', label: t('settings.appearance.density_comfortable') },
            { value: 'compact', label: t('settings.appearance.density_compact') },
          ]}
        />
      </FormGrid>
      <ToggleField
        {...form.field('touch_mode')}
        label={t('settings.appearance.touch_mode')}
        hint={t('settings.appearance.touch_mode_hint')}
      />
      <ToggleField
        {...form.field('show_shortcuts')}
        label={t('settings.appearance.show_shortcuts')}
        hint={t('settings.appearance.show_shortcuts_hint')}
      />
    </SettingsCard>
  );
}
