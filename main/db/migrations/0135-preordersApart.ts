import type { Migration } from '../migrate.ts';

/** When a client last changed a pre-order, so that another computer that finds it ready doesn't put the old wishes back. */
export const preordersApart: Migration = {
  id: 135,
  name: 'preorders_apart',
  up: (db) => db.exec('ALTER TABLE preorders ADD COLUMN ordered_at TEXT'),
};
