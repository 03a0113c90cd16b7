import type { Migration } from '../migrate.ts';

/** Changes nothing any more; its number stays taken. */
export const flatDefault: Migration = {
  id: 27,
  name: 'flat_default',
  up: () => {},
};
