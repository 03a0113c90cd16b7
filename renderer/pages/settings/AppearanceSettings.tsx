import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, useSettingsSaver } from '../../features/settings/index.ts';
import { Button, Field, FormGrid, Select, TableSkeleton, Toggle, useDerivedState } from '../../kit/index.ts';

/** How the screens of this computer look. */
export default function AppearanceSettings() {
  const { t } = useT();
  const stored = useApp((app) => app.settings?.appearance);
  const [look, setLook] = useDerivedState(stored, () => stored);
  const { save, busy } = useSettingsSaver();
  if (!look) return <TableSkeleton />;

  const change = (patch: Partial<typeof look>) => setLook({ ...look, ...patch });
  return (
    <SettingsCard
      title={t('settings.appearance.title')}
      footer={
        <Button variant="primary" loading={busy} onClick={() => save({ appearance: look })}>
          {t('common.actions.save_changes')}
        </Button>
      }
    >
      <FormGrid>
        <Field label={t('settings.appearance.theme')}>
          <Select
            value={look.theme}
            onChange={(event) => change({ theme: event.target.value as typeof look.theme })}
          >
            <option value="system">{t('settings.appearance.theme_system')}</option>
            <option value="light">{t('settings.appearance.theme_light')}</option>
            <option value="dark">{t('settings.appearance.theme_dark')}</option>
          </Select>
        </Field>
        <Field label={t('settings.appearance.density')}>
          <Select
            value={look.density}
            onChange={(event) => change({ density: event.target.value as typeof look.density })}
          >
            <option value="comfortable">{t('settings.appearance.density_comfortable')}</option>
            <option value="compact">{t('settings.appearance.density_compact')}</option>
          </Select>
        </Field>
      </FormGrid>
      <Toggle
        checked={look.touch_mode}
        onChange={(touch_mode) => change({ touch_mode })}
        label={t('settings.appearance.touch_mode')}
        hint={t('settings.appearance.touch_mode_hint')}
      />
      <Toggle
        checked={look.show_shortcuts !== false}
        onChange={(show_shortcuts) => change({ show_shortcuts })}
        label={t('settings.appearance.show_shortcuts')}
        hint={t('settings.appearance.show_shortcuts_hint')}
      />
    </SettingsCard>
  );
}
