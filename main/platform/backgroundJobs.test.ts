/*
 * Tests how background jobs start, restart and stop, with a fresh shop and an empty call list for
 * each test. Recorded jobs write to that list, so its order shows what ran and when.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openDatabase } from '../db/driver.ts';

import { openShop, type Shop } from '../testing/shop.ts';
import { type BackgroundJob, loopJob } from './backgroundJobs.ts';

let shop: Shop;
let calls: string[];

beforeEach(() => {
  shop = openShop();
  calls = [];
});
afterEach(() => shop.close());

const recorded = (name: string): BackgroundJob => ({
  name,
  start: () => calls.push(`start ${name}`),
  stop: () => calls.push(`stop ${name}`),
});

it("leaves the business's jobs out on a linked till, also when the settings change", async () => {
  const jobs = [
    { job: recorded('sync'), onLinkedTill: false, restartOnSettingsChange: true },
    { job: recorded('tray'), onLinkedTill: true, restartOnSettingsChange: true },
    { job: recorded('updates'), onLinkedTill: true },
  ];
  shop.app.background.start(jobs, { linkedTill: true });
  await shop.call('settings.update', { business_name: 'Other Shop' });
  shop.app.background.restart(jobs[0]!.job);
  // The first two entries come from the start and the last from the settings change, which passes
  // over updates because it has no restart flag. The sync job was filtered out at the start, so
  // restarting it adds nothing.
  expect(calls).toEqual(['start tray', 'start updates', 'start tray']);
});

it('stops every job before the database closes, although one fails and one is slow, and starts none again', async () => {
  const fail = () => Promise.reject(new Error('broken'));
  const slow: BackgroundJob = {
    ...recorded('slow'),
    async stop(app) {
      // Gives up a turn before reading, so the read would fail if the database closed without
      // waiting for this promise.
      await new Promise(setImmediate);
      calls.push(`slow read ${app.db.prepare('SELECT id FROM branches').all().length}`);
    },
  };
  const jobs = [{ name: 'broken', start: fail, stop: fail }, slow, recorded('last')].map((job) => ({
    job,
    onLinkedTill: false,
  }));
  shop.app.background.start(jobs, { linkedTill: false });
  await Promise.all([shop.app.shutdown(), shop.app.shutdown()]);
  shop.db = openDatabase(shop.db.path);
  // Neither call adds an entry: stopping emptied the list of running jobs, and a start after it
  // returns at once.
  shop.app.background.restart(slow);
  shop.app.background.start(jobs, { linkedTill: false });
  // The stop of the last job comes before the slow read because all are told to stop before any is
  // waited for. The broken job's rejections are caught and leave no entry.
  expect(calls).toEqual(['start slow', 'start last', 'stop last', 'slow read 1']);
});

it('runs a loop as nobody, whoever is signed in at the till', async () => {
  shop.app.setSession(shop.ctx('cashier').user);
  const user = await new Promise((resolve) => {
    const job = loopJob('Reminders', { every: 60_000 }, (app) => resolve(app.serviceContext().user));
    shop.app.background.start([{ job, onLinkedTill: false }], { linkedTill: false });
  });
  await shop.app.background.stop();
  expect(user).toBeNull();
});
