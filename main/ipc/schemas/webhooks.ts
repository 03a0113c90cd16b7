import { z } from 'zod';

import { empty, id } from './parts.ts';

export const webhookSchemas = {
  'webhooks.list': () => empty,
  // Unknown event codes are dropped by the service, not refused.
  'webhooks.add': () =>
    z.object({ url: z.string().max(2000), events: z.array(z.string().max(100)).max(100) }),
  'webhooks.setActive': () => z.object({ id, active: z.boolean() }),
  'webhooks.remove': () => z.object({ id }),
  'webhooks.ping': () => z.object({ id }),
  'webhooks.deliveries': () => z.object({ id }),
};
