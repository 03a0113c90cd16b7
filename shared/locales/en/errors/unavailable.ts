/** Why something is not offered. The main process answers these in English; `sayAgain` says them in any language. */
export const errorsUnavailable = {
  'errors.unavailable.backups_in_own_folder': 'Your business keeps its backups in its own folder only.',
  'errors.unavailable.backups_not_included': 'Online backups are not included for this business.',
  'errors.unavailable.backups_not_now': 'Zorvaline cloud backups are not available right now.',
  'errors.unavailable.no_account': 'This computer is not connected to a Zorvaline account yet.',
  'errors.unavailable.biometric_system': 'Not supported on this system',
  'errors.unavailable.touch_id': 'This Mac has no Touch ID, or no fingerprint set up in System Settings',
  'errors.unavailable.windows_hello':
    'Windows Hello is not set up on this computer (Settings › Accounts › Sign-in options)',
} as const;
