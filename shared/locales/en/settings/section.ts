export const settingsSection = {
  'settings.section.sign-in': 'Sign-in screens',
} as const;
