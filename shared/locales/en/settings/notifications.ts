/**
 * Title and body of the test notification that shows whether notifications reach a device.
 */
export const settingsNotifications = {
  'settings.push.test_title': 'Test notification',
  'settings.push.test_body': 'Notifications from Zorvaline reach this device.',
} as const;
