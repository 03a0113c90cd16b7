/*
 * Binds the notification and push channels to their service functions once
 * registerNotificationHandlers is called. Marking as read and unregistering a device are each
 * paired, through `after`, with the matching list function, and push.config alone is registered
 * with `handle` instead of `serve`.
 */
import { after, handle, serve } from '../../ipc/registry.ts';
import { listNotifications, markAllRead, markRead } from './notifications.ts';
import { pushConfig } from './pushConfig.ts';
import { listDevices, registerDevice, unregisterDevice } from './pushDevices.ts';
import { ownPreferences, savePreferences } from './pushPreferences.ts';

export function registerNotificationHandlers(): void {
  serve('notifications.list', {}, listNotifications);
  serve('notifications.markRead', {}, after(markRead, listNotifications));
  serve('notifications.markAllRead', {}, after(markAllRead, listNotifications));

  handle('push.config', {}, pushConfig);
  serve('push.register', {}, registerDevice);
  serve('push.unregister', {}, after(unregisterDevice, listDevices));
  serve('push.devices', {}, listDevices);
  serve('push.preferences', {}, ownPreferences);
  serve('push.savePreferences', {}, savePreferences);
}
