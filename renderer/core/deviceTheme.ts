/*
 * Keeps a theme picked on this device in its preferences and lays it over the business's settings.
 */
import type { AppSettings } from '../../shared/settings/settings.ts';
import { readPreference, savePreference } from './preferences.ts';

export type ThemeChoice = AppSettings['appearance']['theme'];

const KEY = 'zorvaline.deviceTheme';

/** The theme chosen on this device, which overrides the business's. */
export function readDeviceTheme(): ThemeChoice | null {
  // A stored value outside these three counts as no choice.
  const stored = readPreference(KEY);
  return stored === 'light' || stored === 'dark' || stored === 'system' ? stored : null;
}

export function rememberDeviceTheme(theme: ThemeChoice): void {
  savePreference(KEY, theme);
}

export function withDeviceTheme(settings: AppSettings, chosen: ThemeChoice | null): AppSettings {
  // Hands back the same object when nothing differs; otherwise a copy, leaving the given settings
  // untouched.
  if (!chosen || chosen === settings.appearance.theme) return settings;
  return { ...settings, appearance: { ...settings.appearance, theme: chosen } };
}
