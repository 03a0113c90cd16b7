/*
 * Changes nothing in the database, because its up function is empty.
 */
import type { Migration } from '../migrate.ts';

/** PENDING. */
export const recordVisibility: Migration = {
  id: 64,
  name: 'record_visibility',
  up: () => {},
};
