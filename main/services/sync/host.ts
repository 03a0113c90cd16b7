import { publishOwnLists } from '../../db/publishOwnLists.ts';
import { onSyncQueued } from '../../db/syncSignal.ts';
import type { AppContext } from '../../host/context.ts';
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';
import { runWithPlatform } from '../../platform/platform.ts';
import { publishSharedSettings } from '../settings/settings.ts';
import { bringBackSuperAdmin } from '../users/people.ts';
import { SyncEngine } from './engine.ts';

/** When one of these arrives, every window reads its settings again. */
const SHARED_CONFIG = new Set(['business_settings', 'printer_profiles', 'tax_rates', 'payment_methods']);
/** These decide what the signed-in person may do, and where. Selling outlets are warehouses. */
const SESSION_TABLES = new Set(['users', 'roles', 'branches', 'warehouses']);

/** Ties the engine to the application. Nothing runs until `syncJob` starts it. */
export function createSyncEngine(app: AppContext): SyncEngine {
  return new SyncEngine({
    db: () => app.db,
    ctx: () => ({
      db: app.db,
      user: null,
      branchId: app.own.branchId,
      deviceId: app.cloud.host.deviceId(),
      origin: { device: null, ip: null },
    }),
    client: () => app.cloud.apiClient(),
    // Before set-up, the business's people and branches would clash with those that the wizard creates.
    enabled: () => isSyncOn(app),
    inUse: () => app.syncInUse?.() ?? false,
    inBackground: (work) => runWithPlatform(app.cloud.host, () => app.inBackground(work)),
    onStatus(status) {
      app.broadcast('event.syncStatus', status);
      app.notificationCenter.setOnline(status.online);
    },
    onApplied(tables) {
      if (tables.some((table) => SESSION_TABLES.has(table))) app.refreshSessionFromDb();
      const channel = tables.some((table) => SHARED_CONFIG.has(table)) ? 'settings.update' : 'sync.applied';
      app.broadcast('event.dataChanged', { channel, tables, reason: 'sync_applied' });
    },
    onReset(reset) {
      app.refreshSessionFromDb();
      app.broadcast('event.dataReset', { ...reset, here: false });
    },
    afterPull(ctx) {
      bringBackSuperAdmin(ctx);
      publishSharedSettings(ctx);
      publishOwnLists(ctx);
    },
    onBlockedChange: () => app.heartbeat.heartbeatAfterSyncChange(),
    log: (level, message, ...details) => app.cloud.host.log[level](message, ...details),
  });
}

/** Whether this computer exchanges its records with the others of the business. */
export function isSyncOn(app: AppContext): boolean {
  return app.settings().onboarded && app.modules().sync && isSwitchedOn(app);
}

function isSwitchedOn(app: AppContext): boolean {
  return app.settings().sync.enabled && app.cloud.endpoints().syncUrl !== null;
}

export const syncJob: BackgroundJob = {
  name: 'Synchronization',
  start(app) {
    const { sync } = app;
    onSyncQueued(app.db, () => sync.nudge());
    if (isSwitchedOn(app)) return sync.start(app.settings().sync.interval_minutes);
    sync.stop();
    // No pass will tell the windows that sync is off now.
    app.broadcast('event.syncStatus', sync.status());
  },
  stop(app) {
    app.sync.stop();
    onSyncQueued(app.db, null);
  },
};
