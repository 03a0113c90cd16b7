/*
 * Publishes a shop's lists twice, emptying the queue before each run, so that each count is one
 * run's own.
 */
import { expect, it } from 'vitest';

import { openShop } from '../testing/shop.ts';
import { publishOwnLists } from './publishOwnLists.ts';

it('queues the rows that the server has never seen, once', () => {
  const shop = openShop();
  const publish = () => {
    shop.db.exec('DELETE FROM sync_queue');
    publishOwnLists(shop.ctx());
    return shop.db.prepare(`SELECT 1 FROM sync_queue WHERE entity = 'printer_profiles'`).all().length;
  };
  // A version above 0 means the server has the row, so only one profile is left to queue.
  shop.db.exec(`UPDATE printer_profiles SET server_version = 4 WHERE kind = 'kitchen'`);
  expect([publish(), publish()]).toEqual([1, 0]);
  shop.close();
});
