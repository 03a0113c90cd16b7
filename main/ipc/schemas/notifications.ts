import { z } from 'zod';

import { empty, id } from './parts.ts';

export const notificationSchemas = {
  'notifications.list': () =>
    z.object({ limit: z.int().min(1).max(200).optional(), unreadOnly: z.boolean().optional() }),
  'notifications.markRead': () => z.object({ id }),
  'notifications.markAllRead': () => empty,
};
