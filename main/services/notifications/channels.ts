import { after, serve } from '../../ipc/registry.ts';
import { listNotifications, markAllRead, markRead } from './notifications.ts';

export function registerNotificationHandlers(): void {
  serve('notifications.list', {}, listNotifications);
  serve('notifications.markRead', {}, after(markRead, listNotifications));
  serve('notifications.markAllRead', {}, after(markAllRead, listNotifications));
}
