import { z } from 'zod';

import { empty, id, page } from './parts.ts';

const ownChannel = z.enum(['email', 'whatsapp', 'sms']);

export const cycleSchemas = {
  'notifications.config': () => empty,
  'notifications.saveTransport': () =>
    z.object({
      channel: ownChannel,
      is_enabled: z.boolean().optional(),
      // Other keys are dropped: the configuration is stored and audited in the clear.
      config: z
        .object({
          host: z.string().max(255),
          port: z.int().min(1).max(65_535),
          secure: z.union([z.boolean(), z.enum(['true', 'false'])]),
          username: z.string().max(255),
          from_address: z.string().max(200),
          from_name: z.string().max(200),
          endpoint: z.string().max(1000),
          sender: z.string().max(40),
        })
        .partial(),
      secret: z.string().max(4096).nullish(),
    }),
  'notifications.sendTest': () =>
    z.object({ channel: ownChannel, recipient: z.string().trim().min(1).max(200) }),
  'notifications.outbox': () =>
    page
      .pick({ page: true, pageSize: true })
      .extend({ status: z.enum(['queued', 'sending', 'sent', 'failed']).nullish() }),
  'notifications.retryOutbox': () => empty,
  'push.test': () => empty,

  // The service refuses blank texts in its own words, and shortens long ones.
  'support.submit': () =>
    z.object({
      area: z.string().max(200).nullish(),
      subject: z.string().max(2000),
      body: z.string().max(50_000),
      contact: z.string().max(500).nullish(),
      context: z
        .record(z.string().max(40), z.string().max(2000))
        .refine((context) => Object.keys(context).length <= 20)
        .nullish(),
    }),
  'support.list': () => page.extend({ status: z.enum(['open', 'resolved']).nullish() }),
  'support.resolve': () => z.object({ id, resolution: z.string().max(50_000).nullish() }),
};
