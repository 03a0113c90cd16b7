/*
 * Connects the `sync.` channels to the app's sync, its queue and the tills, each with the
 * permission it asks for.
 */
import { done, handle, serve } from '../../ipc/registry.ts';
import { listOutbox, retryFailed, settleConflict } from './queue.ts';
import { askTillsToSync, tillSyncSummary } from './tills.ts';

export function registerSyncHandlers(): void {
  const manage = { permission: 'sync.manage', module: 'sync' } as const;
  handle('sync.connectionRestored', { public: true }, ({ sync }) => {
    sync.reconnect();
    return done();
  });
  handle('sync.status', {}, ({ sync }) => sync.status());
  handle('sync.runNow', manage, ({ sync }) => sync.runOnce());
  handle('sync.devices', { public: true }, tillSyncSummary);
  // Asks for the permission alone, unlike `manage`, which names the module too.
  handle('sync.requestAll', { permission: 'sync.manage' }, askTillsToSync);
  serve('sync.queue', manage, listOutbox);
  handle('sync.retryFailed', manage, (app) => {
    const retried = retryFailed(app.serviceContext());
    app.sync.nudge();
    return { retried };
  });
  handle('sync.resolveConflict', manage, (app, data) => {
    // The queue changes before the nudge, so a run that starts then finds the change.
    settleConflict(app.serviceContext(), data);
    app.sync.nudge();
    return app.sync.status();
  });
}
