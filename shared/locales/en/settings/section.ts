/**
 * Holds two headings for groups of settings. The "sign-in" key is spelled with a hyphen, unlike
 * the underscores in neighbouring tables, and a lookup has to use that exact spelling.
 */
export const settingsSection = {
  'settings.section.connection': 'Connection',
  'settings.section.sign-in': 'Sign-in screens',
} as const;
