import type { Tables } from '../../db/tables.ts';

/** What the notifications' channels answer. */
export interface NotificationAnswers {
  'notifications.list': NotificationList;
  'notifications.markRead': NotificationList;
  'notifications.markAllRead': NotificationList;
}

export type NotificationRow = Tables['notifications'];
export type NotificationList = { rows: NotificationRow[]; unread: number };
