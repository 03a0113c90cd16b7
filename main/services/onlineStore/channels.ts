/*
 * Binds the `woo.*` channels to the functions of the neighbouring modules, each under a view, sync
 * or manage permission of the ecommerce module. Handlers that need the host, the receiver, the
 * background jobs or the engine receive the whole app, while the listings and the discarding of a
 * job go through `serve` as plain service functions. A changed connection restarts the background
 * job, and newly queued work asks the engine for a tick. In each case the change is stored first,
 * so that whatever starts next reads the new state.
 */
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { whoCollects } from '../receivables/onDelivery.ts';
import { listEvents } from './activity.ts';
import { listConflicts, resolveConflict } from './conflicts.ts';
import {
  getConnection,
  listConnections,
  removeConnection,
  saveConnection,
  setSecrets,
  summary,
} from './connections.ts';
import { testConnection } from './connectionTest.ts';
import { beforeFirstSync } from './firstSync.ts';
import { onlineStoreJob } from './job.ts';
import { discardJob, listJobs, requestPass, retryAllDead, retryJob } from './queue.ts';
import { setReceiverConfig } from './webhooks/receiver.ts';
import { registerWebhooks } from './webhooks/registration.ts';

/** Queues work, then has the engine look at it without waiting for it. */
function thenTick<Data, Answer>(queue: (ctx: ServiceContext, data: Data) => Answer) {
  return (app: AppContext, data: Data): Answer => {
    // If queueing throws, no tick follows. The tick's promise is dropped on purpose, so the caller
    // has its answer before any request to the store is finished.
    const answer = queue(app.serviceContext(), data);
    void app.woo.tick();
    return answer;
  };
}

export function registerWooHandlers(): void {
  const view = { permission: 'ecommerce.view', module: 'ecommerce' } as const;
  const sync = { permission: 'ecommerce.sync', module: 'ecommerce' } as const;
  const manage = { permission: 'ecommerce.manage', module: 'ecommerce' } as const;

  handle('woo.connections', view, (app) => {
    const ctx = app.serviceContext();
    return {
      connections: listConnections(ctx).map((connection) => summary(ctx, connection)),
      receiver: app.woo.receiver.status(),
      secure_storage: app.woo.host.supports('secure-storage'),
      cash_on_delivery: whoCollects(ctx),
    };
  });
  handle('woo.saveConnection', manage, (app, data) => {
    const ctx = app.serviceContext();
    // The save returns the id, so a new connection and an edited one are read back in the same
    // way.
    const id = saveConnection(ctx, data, app.woo.host.deviceId());
    app.background.restart(onlineStoreJob);
    return summary(ctx, getConnection(ctx, id));
  });
  handle('woo.setCredentials', manage, (app, { id, consumer_key, consumer_secret, webhook_secret }) => {
    const { host } = app.woo;
    // Only a text is protected. Null and undefined pass through as they are, so `setSecrets` can
    // still tell the two apart.
    const seal = (text: string | null | undefined) => (typeof text === 'string' ? host.protect(text) : text);
    const secrets = {
      key: seal(consumer_key),
      secret: seal(consumer_secret),
      webhook_secret: seal(webhook_secret),
    };
    setSecrets(app.serviceContext(), id, secrets, host.deviceId());
    app.background.restart(onlineStoreJob);
    return done();
  });
  handle('woo.removeConnection', manage, (app, data) => {
    removeConnection(app.serviceContext(), data);
    app.background.restart(onlineStoreJob);
    return done();
  });
  handle('woo.test', manage, (app, { id }) => testConnection(app.woo, id));
  handle('woo.beforeFirstSync', manage, (app, { id }) => beforeFirstSync(app.woo, id));
  handle('woo.registerWebhooks', manage, async (app, { id }) => {
    // The restart waits for the registration. If that rejects, the job keeps running as it was.
    const webhook_ids = await registerWebhooks(app.woo, id);
    app.background.restart(onlineStoreJob);
    return { webhook_ids };
  });
  handle('woo.setReceiver', manage, async (app, config) => {
    setReceiverConfig(app.serviceContext(), config);
    // Awaited, so that the status returned is the one reached with the new settings.
    await app.woo.syncReceiver();
    return app.woo.receiver.status();
  });

  serve('woo.events', view, listEvents);
  serve('woo.jobs', view, listJobs);
  serve('woo.conflicts', view, listConflicts);
  handle('woo.syncNow', sync, thenTick(requestPass));
  handle('woo.retryJob', sync, thenTick(after(retryJob, done)));
  handle('woo.retryDead', sync, thenTick(retryAllDead));
  // Discarding queues nothing, so it goes without a tick.
  serve('woo.discardJob', sync, after(discardJob, done));
  handle('woo.resolveConflict', sync, thenTick(after(resolveConflict, done)));
}
