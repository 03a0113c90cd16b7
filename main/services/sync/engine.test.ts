/*
 * Drives a SyncEngine on a fake clock against a plain `server` object, and checks at which moments
 * it runs a pass or polls the head. Shop, client, host and engine are built anew before each test,
 * and a test steers them by changing `server` fields or host functions. The stub client notes
 * milliseconds since `began` in `passes` and `polls`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { insertRow } from '../../db/rows.ts';
import { onSyncQueued } from '../../db/syncSignal.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError, noReply } from '../cloud/apiError.ts';
import type { SyncEventHandlers } from '../cloud/eventStreams.ts';
import type { UploadedChange } from '../cloud/wire.ts';
import { SyncEngine, type SyncHost } from './engine.ts';

/** When passes run. The clock is wound by hand and the server answers at once; `pass.test.ts` has the real one. */

const SECOND = 1000;

let shop: Shop;
let engine: SyncEngine;
let began: number;
let passes: number[];
let polls: number[];
let server: {
  head: number;
  failure?: ApiError;
  headFailure?: ApiError;
  stream?: SyncEventHandlers;
  endStream?(): void;
  streams: boolean;
};
let host: SyncHost;

beforeEach(() => {
  shop = openShop();
  // setImmediate stays real, because `wait` needs it to let promises go on while the clock stands
  // still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  began = Date.now();
  passes = [];
  polls = [];
  server = { head: 0, streams: false };
  const client: Partial<ApiClient> = {
    // A pass asks for resets first, so this call marks its start. The time is noted before the
    // throw, so failed passes count too.
    async pendingDataResets() {
      passes.push(Date.now() - began);
      if (server.failure) throw server.failure;
      return { resets: [] };
    },
    pushChanges: async (items) => ({
      results: items.map((item) => ({ ...(JSON.parse(item) as UploadedChange), status: 'accepted' })),
    }),
    // The cursor stands at 100 after a pass, so only a head above 100 is news.
    pullChanges: async () => ({ changes: [], cursor: '100', has_more: false }),
    async syncHead() {
      polls.push(Date.now() - began);
      if (server.headFailure) throw server.headFailure;
      return { head: server.head };
    },
    // The promise stays open until `endStream` settles it, and the kept handlers let a test speak
    // as the server.
    watchSync: (handlers) =>
      new Promise((resolve) => {
        if (!server.streams) return resolve(false);
        server.stream = handlers;
        server.endStream = () => resolve(true);
      }),
  };
  host = {
    db: () => shop.db,
    ctx: () => shop.ctx(null),
    client: () => client as ApiClient,
    enabled: () => true,
    inUse: () => false,
    inBackground: (work) => work(),
    onStatus() {},
    onApplied() {},
    onReset() {},
    afterPull() {},
    onBlockedChange: vi.fn(),
    log() {},
  };
  engine = new SyncEngine(host);
  onSyncQueued(shop.db, () => engine.nudge());
});
afterEach(() => {
  // Stopping comes first, so that no timer starts a pass on the closed database.
  engine.stop();
  vi.useRealTimers();
  shop.close();
});

/** Winds the clock in small steps, and lets every pass end at the moment at which it began. */
async function wait(ms: number, step = SECOND): Promise<void> {
  for (let waited = 0; waited <= ms; waited += step) {
    // The first round advances by 0 and fires what is already due. A remainder of `ms` smaller
    // than `step` is not waited.
    await vi.advanceTimersByTimeAsync(waited === 0 ? 0 : step);
    while (engine.status().in_progress) await new Promise(setImmediate);
  }
}

async function start(minutes = 60): Promise<void> {
  engine.start(minutes);
  await wait(0);
}

const change = () => insertRow(shop.ctx(), 'brands', { name: 'Acme' });

// Three changes end at 200 ms, and 150 ms of quiet make 350. Of eight, the last at 700 ms would
// wait until 850, but the limit of 750 ms after the first change cuts that short.
test.each([
  { changes: 3, expected: 350 },
  { changes: 8, expected: 750 },
])('$changes changes 100 ms apart leave in one pass after $expected ms', async ({ changes, expected }) => {
  await start();
  for (let i = 0; i < changes; i++) {
    change();
    await wait(100, 50);
  }
  await wait(SECOND, 50);
  expect(passes).toEqual([0, expected]);
  expect(engine.status().pending).toBe(0);
});

test('whatever asks during a pass gets exactly one more, and nothing after a stop', async () => {
  engine.start(60);
  // The pass from `start` is still running, so this change and `runOnce` set the same flag and
  // share one extra pass.
  change();
  expect(await engine.runOnce()).toMatchObject({ in_progress: true });
  await wait(2 * SECOND);
  expect(passes).toHaveLength(2);
  engine.start(60);
  change();
  engine.stop();
  await wait(300 * SECOND, 10 * SECOND);
  expect([passes.length, polls]).toEqual([3, []]);
});

test('nothing runs while sync is off, and a full pass runs at least a minute apart', async () => {
  host.enabled = () => false;
  // An interval of 0 is raised to one minute, and its timer keeps repeating while sync is off.
  await start(0);
  expect(await engine.runOnce()).toMatchObject({ enabled: false, online: false });
  host.enabled = () => true;
  await wait(130 * SECOND, 10 * SECOND);
  expect(passes).toEqual([60 * SECOND, 120 * SECOND]);
});

test('a lost connection is tried again ever more slowly, and at once when the network is back', async () => {
  // The head has to fail too, since an answer while the connection is down would start a pass
  // before the retry is due.
  server.failure = server.headFailure = noReply(false);
  await start();
  await wait(350 * SECOND, 5 * SECOND);
  expect(passes).toEqual([0, 15, 45, 105, 225, 345].map((seconds) => seconds * SECOND));
  expect(engine.status().online).toBe(false);
  server.failure = undefined;
  engine.reconnect();
  await wait(200 * SECOND, 10 * SECOND);
  expect(passes.slice(6)).toEqual([350 * SECOND]);
});

test('a change that a computer could not send for a day is named, until it has left', async () => {
  change();
  server.failure = server.headFailure = new ApiError(401, 'That token was withdrawn');
  await start();
  await wait(23 * 3600 * SECOND, 3600 * SECOND);
  expect(engine.status().blocked).toBeNull();
  await wait(2 * 3600 * SECOND, 3600 * SECOND);
  expect(engine.status().blocked).toMatchObject({ label: 'Acme', error: 'That token was withdrawn' });
  server.failure = undefined;
  expect(await engine.runOnce()).toMatchObject({ pending: 0, blocked: null });
});

test('a head that answers shows that the connection is back', async () => {
  host.inUse = () => true;
  server.failure = new ApiError(503, 'Down');
  await start();
  server.failure = undefined;
  // The retry is due at 15 s, but the poll at 10 s is answered and runs a pass, whose success
  // clears the retry.
  await wait(30 * SECOND);
  expect(passes).toEqual([0, 10 * SECOND]);
});

test('a head beyond the cursor runs a pass, but is not chased when the cursor does not move', async () => {
  host.inUse = () => true;
  await start();
  // 100 equals the cursor. 120 runs a pass that leaves the cursor at 100, so the second 120 is
  // passed over, while 121 is newer.
  for (const head of [100, 120, 120, 121]) {
    server.head = head;
    await wait(10 * SECOND);
  }
  expect(passes).toEqual([0, 20 * SECOND, 40 * SECOND]);
});

test('an idle till asks seldom, at once when somebody comes back, and never a server that cannot tell', async () => {
  await start();
  await wait(150 * SECOND, 10 * SECOND);
  server.headFailure = new ApiError(404, 'Not found');
  // The last answer is 30 s old, more than the 10 s between polls in use, so this one is due at
  // once.
  engine.wake();
  await wait(400 * SECOND, 10 * SECOND);
  expect(polls).toEqual([120 * SECOND, 150 * SECOND]);
});

test('the live stream wakes the engine and slows the polling, until it ends', async () => {
  host.inUse = () => true;
  server.streams = true;
  await start();
  for (const announce of [
    () => server.stream!.onReady(),
    () => server.stream!.onHead(100),
    () => server.stream!.onHead(101),
  ]) {
    announce();
    await wait(0);
  }
  // While live, polls are 60 s apart even in use. The loss at 70 s moves the next from 120 to 80
  // s.
  await wait(70 * SECOND);
  const ended = server.stream;
  server.endStream!();
  await wait(10 * SECOND);
  expect([passes, polls]).toEqual([
    [0, 0, 0],
    [60 * SECOND, 80 * SECOND],
  ]);
  expect(server.stream).not.toBe(ended);
});

test('what the engine queues itself earns one follow-up pass, and no more', async () => {
  // The follow-up pass writes as well, yet its own writes earn no third.
  host.afterPull = () => void change();
  await start();
  await wait(30 * SECOND);
  expect(passes).toHaveLength(2);
});

test('the host hears when sync gets stuck or free, but not of what the first pass finds', async () => {
  change();
  shop.db.exec(`UPDATE sync_queue SET status = 'conflict'`);
  // The first pass only records the block, the second finds the same one.
  await engine.runOnce();
  await engine.runOnce();
  expect(host.onBlockedChange).not.toHaveBeenCalled();
  shop.db.exec('DELETE FROM sync_queue');
  await engine.runOnce();
  expect(host.onBlockedChange).toHaveBeenCalledExactlyOnceWith(null);
});
