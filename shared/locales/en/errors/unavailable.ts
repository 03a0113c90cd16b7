/** Why something is not offered. The main process answers these in English; `sayAgain` says them in any language. */
export const errorsUnavailable = {
  'errors.unavailable.backups_in_own_folder': 'Your business keeps its backups in its own folder only.',
  'errors.unavailable.not_available': 'Not available',
  'errors.unavailable.reveal_file':
    'The file goes to your browser’s downloads, where your browser can open it.',
  'errors.unavailable.outside_storage': 'That location is outside this business’s own storage.',
  'errors.unavailable.backups_not_included': 'Online backups are not included for this business.',
  'errors.unavailable.backups_not_now': 'Zorvaline cloud backups are not available right now.',
  'errors.unavailable.no_account': 'This computer is not connected to a Zorvaline account yet.',
  'errors.unavailable.platform_no_key':
    'This build has no key to verify platform settings, so it runs without them',
  'errors.unavailable.platform_incomplete': 'The platform settings are incomplete',
  'errors.unavailable.platform_not_signed': 'The platform settings are not signed by Zorvaline',
  'errors.unavailable.platform_not_settings': 'That is not a platform settings document',
  'errors.unavailable.platform_malformed': 'The platform settings are malformed',
  'errors.unavailable.platform_not_read': 'The platform settings could not be read',
  'errors.unavailable.platform_not_reached': 'The platform could not be reached',
  'errors.unavailable.platform_not_fetched': 'The platform settings could not be fetched',
  'errors.unavailable.biometric_system': 'Not supported on this system',
  'errors.unavailable.touch_id': 'This Mac has no Touch ID, or no fingerprint set up in System Settings',
  'errors.unavailable.windows_hello':
    'Windows Hello is not set up on this computer (Settings › Accounts › Sign-in options)',
} as const;
