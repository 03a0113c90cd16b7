export { useSettings } from '../../core/app.ts';
/** What a settings section is made of, whichever domain it belongs to. */

export { Fact } from './Fact.tsx';
export { SettingsCard, type SettingsCardProps, SettingsForm } from './SettingsCard.tsx';
export { SECTIONS, type SectionPath, type SettingsSection, useShownSections } from './sections.ts';
export {
  type SettingOption,
  saveSettings,
  useSettingsForm,
  useSettingsSaver,
  withCurrent,
} from './useSettingsSaver.ts';
export { useStartingLists, useStartingText } from './useStartingText.ts';
