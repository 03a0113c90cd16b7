/** What a settings section is made of, whichever domain it belongs to. */

export { SettingsCard, type SettingsCardProps } from './SettingsCard.tsx';
export { type SettingOption, useSettingsForm, useSettingsSaver, withCurrent } from './useSettingsSaver.ts';
