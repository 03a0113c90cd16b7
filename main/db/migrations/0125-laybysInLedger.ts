import type { Migration } from '../migrate.ts';

/** Lay-bys don't sync, but their money does: so a computer that takes a lost one's place gets its lay-bys back. */
export const laybysInLedger: Migration = {
  id: 125,
  name: 'laybys_in_ledger',
  up: (db) =>
    db.exec(`
      ALTER TABLE journal_entries ADD COLUMN layby TEXT; -- JSON: what was paid for
      ALTER TABLE journal_entries ADD COLUMN no_drawer INTEGER; -- 1 where its cash came out of none, as people say
    `),
};
