/*
 * Opens two synced shops of one business, gives both the same extra trades and modules, and opens
 * the owner's shift on each till. A test works through either computer or till, then calls the
 * returned check with a query. That check first settles the sync, then compares the answers of
 * both databases, and last examines each database by itself.
 */
import { expect } from 'vitest';
import { updateSettings } from '../services/settings/settings.ts';
import { assertConsistent, looseBatches } from './consistency.ts';
import type { Shop } from './shop.ts';
import { openSyncedShops, type SyncedShops } from './syncedShops.ts';
import { type Till, tillOf } from './till.ts';

export type TwoComputers = {
  business: SyncedShops;
  computers: [Shop, Shop];
  tills: [Till, Till];
  /** The first row of a query, which both computers must answer alike. */
  afterSync(sql: string): Promise<Record<string, unknown>>;
};

/** Two computers of one business in several trades, each with the owner's shift open. */
export async function openTwoComputers(): Promise<TwoComputers> {
  const business = await openSyncedShops(2, {
    type: 'fashion_design',
    modules: ['loyalty', 'suppliers', 'purchasing', 'cheques'],
  });
  const computers = business.shops as [Shop, Shop];
  const modules = { laundry: true, repair: true, gym: true, gym_pro: true, restaurant: true, pharmacy: true };
  for (const shop of computers)
    updateSettings(shop.ctx(), {
      extra_business_types: ['laundry', 'repair', 'gym', 'restaurant', 'pharmacy'],
      modules,
    });
  const tills = computers.map(tillOf) as [Till, Till];
  for (const till of tills) await till.openShifts(['owner']);
  return {
    business,
    computers,
    tills,
    async afterSync(sql) {
      await business.settle();
      // `get` reads only the first row, so a query that can match several needs a fixed order or
      // an aggregate to compare like with like.
      const [first, second] = computers.map(({ db }) => db.prepare(sql).get()!);
      expect(second).toEqual(first);
      for (const { db } of computers) {
        assertConsistent(db);
        expect(looseBatches(db)).toEqual([]);
      }
      return first!;
    },
  };
}
