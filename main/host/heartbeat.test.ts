/*
 * Drives the heartbeat with fake timers and collects the reports it would send, so hours of
 * beating pass at once. The client's `heartbeat` method is replaced, and `sent` holds the reports
 * in the order they went out.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SyncStatus } from '../../shared/sync/syncStatus.ts';
import { ApiClient } from '../services/cloud/apiClient.ts';
import { openShop, type Shop } from '../testing/shop.ts';
import { Heartbeat, type HeartbeatReport } from './heartbeat.ts';

const MINUTE = 60_000;
const SYNC: SyncStatus = {
  enabled: true,
  online: true,
  pending: 2,
  failed: 0,
  conflicts: 0,
  last_push_at: null,
  last_pull_at: null,
  last_error: null,
  in_progress: false,
  blocked: null,
  clock_ahead_ms: 0,
};

let shop: Shop;
let heartbeat: Heartbeat;
let sent: HeartbeatReport[];

beforeEach(() => {
  shop = openShop();
  sent = [];
  shop.app.cloud.saveAccount({ token: 'token' });
  vi.spyOn(ApiClient.prototype, 'heartbeat').mockImplementation(async (report) => {
    sent.push(report);
    return {};
  });
  // The fake clock must be in place before `start`, or the loops would be set on real timers.
  vi.useFakeTimers();
  heartbeat = new Heartbeat(shop.app);
  heartbeat.start();
});
afterEach(() => {
  heartbeat.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
  shop.close();
});

it('beats a minute after the start and every half hour', async () => {
  // Beats fall at minutes 1, 31 and 61, so 62 minutes hold three.
  await vi.advanceTimersByTimeAsync(62 * MINUTE);
  expect(sent).toHaveLength(3);
  expect(sent[0]).toEqual({
    branch_id: null,
    app_version: expect.any(String),
    platform: expect.stringMatching(/^desktop-/),
    channel: 'stable',
    sync: null,
  });
});

it('tells of synchronisation that got stuck and free within a minute once, as it is by then', async () => {
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  shop.app.sync.status = () => ({ ...SYNC, pending: 9 });
  heartbeat.heartbeatAfterSyncChange();
  await vi.advanceTimersByTimeAsync(MINUTE / 2);
  shop.app.sync.status = () => SYNC;
  // The extra loop is already running from the first change, so this call neither adds a beat nor
  // moves the one due at minute 6.
  heartbeat.heartbeatAfterSyncChange();
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  // The beat at minute 1 had no synchronisation to report. The one at minute 6 reads the status
  // when it is sent and so tells 2, not the 9 that started it.
  expect(sent.map(({ sync }) => sync?.pending)).toEqual([undefined, 2]);
});
