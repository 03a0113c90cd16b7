import type { Migration } from '../migrate.ts';

/** Sync is on unless the shop says otherwise, which the settings know by themselves. */
export const syncOn: Migration = {
  id: 72,
  name: 'sync_on',
  up: () => {},
};
