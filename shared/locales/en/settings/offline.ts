/**
 * Texts for keeping a separate copy of the business on a device and for returning to the host.
 * They tell the user that local changes stay on the device until synchronization succeeds, which
 * is why a recovery copy can be exported. The authenticator code is worded as needed only if
 * enabled.
 */
export const settingsOffline = {
  'settings.offline.title': 'Offline on this device',
  'settings.offline.description':
    'Keep a separate copy of this business on this trusted device so you can work without reaching the host. Changes synchronize automatically when the host is reachable again.',
  'settings.offline.enabled':
    'This device has its own business database. Local changes stay here until synchronization succeeds.',
  'settings.offline.seat':
    'This device becomes an installation of its own. Enable it only on a device that you trust.',
  'settings.offline.export': 'Export recovery copy',
  'settings.offline.disable': 'Return to host',
  'settings.offline.password': 'Owner password',
  'settings.offline.code': 'Authenticator code, if enabled',
  'settings.offline.enable': 'Enable offline storage',
} as const;
