/*
 * Checks both sides of the threshold on one database: a short log is left alone, a long one is
 * copied completely.
 */
import { expect, it } from 'vitest';

import { openShop } from '../testing/shop.ts';
import { checkpointWhenDue } from './checkpoints.ts';

it('copies the log into the database once a thousand pages wait in it', async () => {
  const shop = openShop();
  const write = (bytes: number) => shop.db.exec(`INSERT INTO ballast VALUES (zeroblob(${bytes}))`);
  const waiting = () => {
    // NOOP only reports the two counts, so measuring copies nothing.
    const { log, checkpointed } = shop.db.prepare('PRAGMA wal_checkpoint(NOOP)').get()!;
    return Number(log) - Number(checkpointed);
  };
  shop.db.exec('CREATE TABLE ballast (bytes BLOB)');
  await checkpointWhenDue(shop.app);
  expect(waiting()).toBeGreaterThan(0);
  // At 4096 bytes a page this makes about 1,220 pages.
  write(5_000_000);
  expect(waiting()).toBeGreaterThan(1000);
  await checkpointWhenDue(shop.app);
  expect(waiting()).toBe(0);
  shop.close();
});
