/*
 * Checks the requests that list and mark notifications, register devices for push messages and
 * save quiet hours.
 */
import { z } from 'zod';

import { empty, id, optionalId } from './parts.ts';

const pushKind = z.enum(['webpush', 'fcm', 'apns']);
/**
 * One generous limit for tokens, keys and labels alike: 4096 characters pass and 4097 are refused.
 */
const pushText = z.string().max(4096);

/**
 * Registering needs a kind and a token, but the keys aren't tied to the kind. To unregister, a
 * device may be named by id or by token.
 */
export const notificationSchemas = {
  'notifications.list': () =>
    z.object({ limit: z.int().min(1).max(200).optional(), unreadOnly: z.boolean().optional() }),
  'notifications.markRead': () => z.object({ id }),
  'notifications.markAllRead': () => empty,
  'push.config': () => empty,
  'push.register': () =>
    z.object({
      kind: pushKind,
      token: pushText,
      keys: z.object({ p256dh: pushText.optional(), auth: pushText.optional() }).nullish(),
      platform: pushText.nullish(),
      label: pushText.nullish(),
    }),
  'push.unregister': () => z.object({ id: optionalId, kind: pushKind.nullish(), token: pushText.nullish() }),
  'push.devices': () => empty,
  'push.preferences': () => empty,
  // Unknown categories and malformed times are dropped by the service, not refused.
  'push.savePreferences': () =>
    z.object({
      muted: z.array(z.string().max(40)).max(50).nullish(),
      quiet_start: z.string().max(20).nullish(),
      quiet_end: z.string().max(20).nullish(),
    }),
};
