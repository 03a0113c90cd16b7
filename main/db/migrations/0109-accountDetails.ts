import type { Migration } from '../migrate.ts';

/** Whoever gives an account another code here keeps the name that it got elsewhere. */
export const accountDetails: Migration = {
  id: 109,
  name: 'account_details',
  up(db) {
    for (const table of ['accounts', 'bank_accounts', 'expense_categories'])
      db.exec(`ALTER TABLE ${table} ADD COLUMN details_at TEXT`);
  },
};
