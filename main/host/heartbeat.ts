import type { SyncStatus } from '../../shared/sync/syncStatus.ts';
import type { UpdateStatus } from '../../shared/updates/updates.ts';
import type { BackgroundJob } from '../platform/backgroundJobs.ts';
import { Loop } from '../platform/loops.ts';
import { platform } from '../platform/platform.ts';
import { ApiClient } from '../services/cloud/apiClient.ts';
import type { AppContext } from './context.ts';

/** What this install is: it goes with every call to the cloud service. */
export interface ClientInfo {
  version: string;
  platform: 'desktop-mac' | 'desktop-windows' | 'desktop-linux';
  channel: UpdateStatus['channel'];
  /** A newer version that was found and doesn't run yet. */
  available: string | null;
}

export type SyncHealth = Pick<
  SyncStatus,
  'pending' | 'failed' | 'conflicts' | 'last_push_at' | 'last_pull_at' | 'blocked'
>;

export interface HeartbeatReport {
  /** This device's own ids of branches mean nothing to the cloud service. */
  branch_id: null;
  app_version: string;
  platform: ClientInfo['platform'];
  channel: ClientInfo['channel'];
  update_available?: string;
  /** Null on a device that doesn't synchronise. */
  sync: SyncHealth | null;
}

export interface HeartbeatReply {
  /** The back office asks this device to move to a version. */
  update_request?: { version?: string } | null;
}

const SOON = 60_000;
const EVERY = 30 * 60_000;

export const heartbeatJob: BackgroundJob = {
  name: 'The heartbeat',
  start: (app) => app.heartbeat.start(),
  stop: (app) => app.heartbeat.stop(),
};

/** Tells the back office every half hour how this device is, and a minute after synchronisation got stuck or free. */
export class Heartbeat {
  #ctx: AppContext;
  #steady = new Loop('Heartbeat', () => this.sendHeartbeat());
  #extra = new Loop('Heartbeat', () => {
    this.#extra.stop();
    return this.sendHeartbeat();
  });

  constructor(ctx: AppContext) {
    this.#ctx = ctx;
  }

  start(): void {
    this.stop();
    this.#steady.start({ first: SOON, every: EVERY });
  }

  stop(): void {
    this.#steady.stop();
    this.#extra.stop();
  }

  /** Whatever else changes within the minute is told by the same beat. */
  heartbeatAfterSyncChange(): void {
    if (this.#steady.running && !this.#extra.running) this.#extra.start({ first: SOON, every: SOON });
  }

  async sendHeartbeat(): Promise<HeartbeatReply | undefined> {
    const reply = await this.#ctx.cloud
      .serviceClient({ timeoutMs: 20_000 })
      ?.heartbeat(heartbeatReport(this.#ctx));
    updateAskedFor(this.#ctx, reply?.update_request?.version);
    return reply;
  }
}

function heartbeatReport(ctx: AppContext): HeartbeatReport {
  const { version, available, ...info } = clientInfo(ctx);
  return {
    branch_id: null,
    app_version: version,
    ...info,
    ...(available ? { update_available: available } : {}),
    sync: syncHealth(ctx),
  };
}

/** Never fails: a call to the cloud service must not hang on what it tells beside. */
export function clientInfo(ctx: AppContext): ClientInfo {
  const update = ctx.updates.current();
  return {
    version: platform().version,
    platform:
      process.platform === 'darwin'
        ? 'desktop-mac'
        : process.platform === 'win32'
          ? 'desktop-windows'
          : 'desktop-linux',
    channel: updateChannel(ctx),
    available: update.available ? update.version : null,
  };
}

function updateChannel(ctx: AppContext): ClientInfo['channel'] {
  try {
    return ctx.settings().update_channel === 'beta' ? 'beta' : 'stable';
  } catch {
    return 'stable';
  }
}

function syncHealth(ctx: AppContext): SyncHealth | null {
  try {
    const status = ctx.sync.status();
    if (!status.enabled) return null;
    const { pending, failed, conflicts, last_push_at, last_pull_at, blocked } = status;
    return { pending, failed, conflicts, last_push_at, last_pull_at, blocked };
  } catch {
    return null;
  }
}

/** Any reply of the cloud service may name a version that this device is asked to move to. */
function updateAskedFor(ctx: AppContext, version: string | null | undefined): void {
  if (version) void ctx.updates.requested(version);
}

/** From here on every call to the cloud service carries `clientInfo`, and every reply may ask for an update. */
export function installCloudHooks(ctx: AppContext): void {
  ApiClient.hooks.clientInfo = () => clientInfo(ctx);
  ApiClient.hooks.onUpdateRequest = (version) => updateAskedFor(ctx, version);
}
