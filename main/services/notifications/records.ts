import type { NotificationCategory, NotificationPriority } from '../../../shared/notifications/audiences.ts';
import type { Tables } from '../../db/tables.ts';
import type { PushServices } from '../cloud/records.ts';

/** What the notifications' channels answer. */
export interface NotificationAnswers {
  'notifications.list': NotificationList;
  'notifications.markRead': NotificationList;
  'notifications.markAllRead': NotificationList;
  'push.config': PushConfig;
  'push.register': PushDevice;
  'push.unregister': PushDevice[];
  'push.devices': PushDevice[];
  'push.preferences': PushPreferences;
  'push.savePreferences': PushPreferences;
}

export type NotificationRow = Tables['notifications'];
export type NotificationList = { rows: NotificationRow[]; unread: number };

/** What a phone receives. Title and body are safe for a lock screen. */
export type PushPayload = {
  kind: string;
  title: string;
  body: string;
  category: NotificationCategory;
  priority: NotificationPriority;
  route: string | null;
  tag: string | null;
};

/** A push and the people it is for, as "event.push" carries it. */
export type PushSignal = PushPayload & { user_ids: number[] };

export type PushDevice = Pick<
  Tables['push_devices'],
  'id' | 'kind' | 'platform' | 'label' | 'last_seen_at' | 'last_error' | 'created_at'
> & { enabled: boolean };

export type PushPreferences = {
  muted: NotificationCategory[];
  /** "HH:MM" in the business's time zone; both or neither. */
  quiet_start: string | null;
  quiet_end: string | null;
};

/** `reason` says why nothing is available: "not_connected" without a cloud token, else the failure's code. */
export type PushConfig = PushServices & { reason: string | null };
