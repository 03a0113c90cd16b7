/*
 * Lets an account sit under another through a nullable parent_id, indexed for finding an account's
 * children; existing accounts start at the top.
 */
import type { Migration } from '../migrate.ts';

/** Accounts under accounts. */
export const accountTree: Migration = {
  id: 33,
  name: 'account_tree',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE accounts ADD COLUMN parent_id INTEGER; -- empty at the top
CREATE INDEX idx_accounts_parent ON accounts (parent_id);
`;
