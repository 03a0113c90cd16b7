import { after, done, handle, serve } from '../../ipc/registry.ts';
import { WEBHOOK_EVENTS } from './events.ts';
import { webhookJob } from './job.ts';
import {
  addWebhook,
  listWebhooks,
  ping,
  recentDeliveries,
  removeWebhook,
  setWebhookActive,
} from './webhooks.ts';

export function registerWebhookHandlers(): void {
  const manage = { permission: 'settings.manage' } as const;
  serve('webhooks.list', manage, (ctx) => ({ hooks: listWebhooks(ctx), events: WEBHOOK_EVENTS }));
  serve('webhooks.add', manage, addWebhook);
  serve('webhooks.setActive', manage, after(setWebhookActive, done));
  serve('webhooks.remove', manage, after(removeWebhook, done));
  serve('webhooks.deliveries', manage, recentDeliveries);
  handle('webhooks.ping', manage, (app, data) => {
    ping(app.serviceContext(), data);
    app.background.restart(webhookJob);
    return done();
  });
}
