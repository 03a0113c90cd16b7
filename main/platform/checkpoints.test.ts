/*
 * Tests when the write-ahead log is copied into the database and when other work gets a turn. The
 * tests measure the log itself, a real timer or the number of fake timers.
 */
import { expect, it, vi } from 'vitest';

import { openShop } from '../testing/shop.ts';
import { checkpointJob, checkpointWhenDue, yieldToTill } from './checkpoints.ts';

it('copies the log into the database before a commit has to', async () => {
  const shop = openShop();
  // Counts the log's frames that are not yet copied into the database.
  const waiting = () => {
    const { log, checkpointed } = shop.db.prepare('PRAGMA wal_checkpoint(NOOP)').get()!;
    return Number(log) - Number(checkpointed);
  };
  shop.db.exec('CREATE TABLE ballast (bytes BLOB)');
  await checkpointWhenDue(shop.ctx());
  expect(waiting()).toBeGreaterThan(0);
  shop.db.exec('INSERT INTO ballast VALUES (zeroblob(3000000))');
  // With SQLite's default page of 4096 bytes, 3,000,000 bytes fill about 733 pages, just above
  // this bound.
  expect(waiting()).toBeGreaterThan(700);
  await checkpointWhenDue(shop.ctx());
  expect(waiting()).toBe(0);
  shop.close();
});

it('lets the till in between two parts of a job, also when the log was copied before the first', async () => {
  const shop = openShop();
  shop.db.exec('CREATE TABLE ballast AS SELECT zeroblob(3000000) AS bytes');
  await yieldToTill(shop.ctx());
  let others = 0;
  setTimeout(() => others++);
  const began = performance.now();
  // Holds the thread for 5 ms, so the timer falls due but cannot fire until yieldToTill lets go.
  while (performance.now() - began < 5);
  await yieldToTill(shop.ctx());
  expect(others).toBe(1);
  shop.close();
});

it('looks again after a write, and not while nothing is written', async () => {
  const shop = openShop();
  shop.db.exec('CREATE TABLE ballast (bytes BLOB)');
  vi.useFakeTimers();
  checkpointJob.start(shop.app);
  await vi.advanceTimersByTimeAsync(1000);
  expect(vi.getTimerCount()).toBe(0);
  shop.db.exec('INSERT INTO ballast VALUES (1)');
  // The write alone sets the timer, as none was pending before it.
  expect(vi.getTimerCount()).toBe(1);
  checkpointJob.stop(shop.app);
  expect(vi.getTimerCount()).toBe(0);
  shop.close();
});
