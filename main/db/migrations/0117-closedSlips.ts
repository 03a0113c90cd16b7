import type { Migration } from '../migrate.ts';

/** A kitchen slip that no printer took is offered again until somebody has seen to it. */
export const closedSlips: Migration = {
  id: 117,
  name: 'closed_slips',
  up: (db) =>
    db.exec(`ALTER TABLE print_jobs
ADD COLUMN closed_at TEXT; -- somebody has printed this kitchen slip since, or told the kitchen`),
};
