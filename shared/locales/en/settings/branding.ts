/**
 * Points people from the branding settings to the separate page for the sign-in screens.
 */
export const settingsBranding = {
  'settings.branding.sign_in_moved':
    'The sign-in screens have their own page now, with three layouts and a preview.',
  'settings.branding.sign_in_open': 'Open',
} as const;
