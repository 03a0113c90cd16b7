/*
 * Adds sync columns to five ledger tables and gives each row a uuid worked out from its content.
 * The callbacks in up say what identifies a row, and identify writes the uuid and fills in missing
 * timestamps. Categories must be done before budgets, whose identity contains the category's uuid.
 * The unique indexes come last, when every row has its final uuid.
 */
import type { NodeSqliteDriver, SqlRow } from '../driver.ts';
import { identityUuid, naturalUuid } from '../identities.ts';
import type { Migration } from '../migrate.ts';
import { now } from '../time.ts';
import { addMissingColumns } from './syncColumns.ts';

/**
 * The ledger travels between devices. Each record's uuid follows from what it is, so that devices which upgrade one
 * by one, and hold copies of the same database, agree on it.
 */
export const accountingSync: Migration = {
  id: 84,
  name: 'accounting_sync',
  up(db) {
    const moment = now();
    for (const table of [
      'accounts',
      'journal_entries',
      'expense_categories',
      'expense_budgets',
      'bank_reconciliations',
    ]) {
      addMissingColumns(db, table, {
        uuid: 'TEXT',
        created_at: 'TEXT',
        updated_at: 'TEXT',
        deleted_at: 'TEXT',
        sync_status: `TEXT NOT NULL DEFAULT 'synced'`,
        server_version: 'INTEGER NOT NULL DEFAULT 0',
        device_id: 'TEXT',
        branch_id: 'INTEGER',
        created_by_user_id: 'INTEGER',
        updated_by_user_id: 'INTEGER',
      });
    }
    db.exec('ALTER TABLE journal_entries ADD COLUMN reference_uuid TEXT');

    identify(db, 'accounts', moment, (account) => naturalUuid('accounts', account));
    identify(db, 'expense_categories', moment, (category) => naturalUuid('expense_categories', category));
    // A budget is identified by its category's uuid and the month, because category_id is a local
    // number. If the category no longer exists, null takes its place.
    identify(db, 'expense_budgets', moment, (budget) => {
      const category = db
        .prepare('SELECT uuid FROM expense_categories WHERE id = ?')
        .get(Number(budget.category_id));
      return identityUuid('expense_budgets', [category?.uuid ?? null, budget.month]);
    });
    identify(db, 'bank_reconciliations', moment, (done) =>
      identityUuid('bank_reconciliations', [
        done.account_code,
        done.statement_date,
        done.statement_balance,
        done.created_at,
      ]),
    );
    // Sorted by content, so the order in which the lines were stored does not alter the entry's
    // identity. The LEFT JOIN keeps a line whose account is gone, with a NULL code.
    const linesOf = db.prepare(`
      SELECT accounts.code, debit, credit FROM journal_lines LEFT JOIN accounts ON accounts.id = account_id
      WHERE entry_id = ? ORDER BY accounts.code, debit, credit
    `);
    // Uses created_at as it was before the update; a missing one counts as null and not as this
    // device's moment, which would differ elsewhere.
    identify(db, 'journal_entries', moment, (entry) =>
      identityUuid('journal', [
        entry.entry_no,
        entry.entry_date,
        entry.created_at,
        entry.memo,
        entry.reference_type,
        linesOf.all(Number(entry.id)).map(({ code, debit, credit }) => ({ code, debit, credit })),
      ]),
    );
    db.exec(`
      CREATE UNIQUE INDEX idx_accounts_sync_uuid ON accounts (uuid);
      CREATE UNIQUE INDEX idx_expense_categories_sync_uuid ON expense_categories (uuid);
      CREATE UNIQUE INDEX idx_expense_budgets_sync_uuid ON expense_budgets (uuid);
      CREATE UNIQUE INDEX idx_bank_reconciliations_sync_uuid ON bank_reconciliations (uuid);
      CREATE UNIQUE INDEX idx_journal_sync_uuid ON journal_entries (uuid);
    `);
  },
};

/** Two records may be told apart by nothing but capitals or blanks; the later ones are numbered. */
function identify(
  db: NodeSqliteDriver,
  table: string,
  moment: string,
  identityOf: (row: SqlRow) => string | null,
): void {
  // The right-hand sides see the old values, so a missing updated_at takes the original created_at
  // and falls back to the moment if that is missing too.
  const name = db.prepare(`
    UPDATE ${table} SET uuid = ?, updated_at = COALESCE(updated_at, created_at, ?), created_at = COALESCE(created_at, ?)
    WHERE id = ?
  `);
  const taken = new Set<string>();
  // Goes by id, so that copies with the same rows number their duplicates alike.
  for (const row of db.prepare(`SELECT * FROM ${table} ORDER BY id`).all()) {
    const identity = identityOf(row)!;
    let uuid = identity;
    // The first row keeps the plain identity X, the second gets X-2, the third X-3.
    for (let n = 2; taken.has(uuid); n++) uuid = `${identity}-${n}`;
    taken.add(uuid);
    name.run(uuid, moment, moment, row.id);
  }
}
