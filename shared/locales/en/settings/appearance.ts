export const settingsAppearance = {
  'settings.appearance.title': 'Appearance on this computer',
  'settings.appearance.theme': 'Theme',
  'settings.appearance.theme_system': 'System default',
  'settings.appearance.theme_light': 'Light',
  'settings.appearance.theme_dark': 'Dark',
  'settings.appearance.density': 'Density',
  'settings.appearance.density_comfortable': 'Comfortable',
  'settings.appearance.density_compact': 'Compact',
  'settings.appearance.touch_mode': 'Touch screen',
  'settings.appearance.touch_mode_hint': 'Larger buttons and rows, for fingers.',
  'settings.appearance.show_shortcuts': 'Show keyboard shortcuts',
  'settings.appearance.show_shortcuts_hint': 'Names the keys beside the buttons that have one.',
} as const;
