/*
 * Runs the start-up of the books against real SQLite files and checks what it adds, what it
 * repairs and what it leaves alone. Each test begins with books that were initialised once, so a
 * further call stands for the next start of the program. Whole rows are compared before and after,
 * which also catches a changed name, order or identity.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { type NodeSqliteDriver, openDatabase } from '../db/driver.ts';
import { MIGRATIONS } from '../db/migrations/index.ts';
import { addRow } from '../testing/addRow.ts';
import { initializeDatabase } from './initializeDatabase.ts';

let folder: string;
let db: NodeSqliteDriver;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-start-'));
  // A file on disk is needed, because the check gets the path of the books and runs in a child
  // process.
  db = openDatabase(join(folder, 'books.sqlite'));
  await initializeDatabase(db);
});

afterEach(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

const SEEDED = [
  'permissions',
  'roles',
  'role_permissions',
  'accounts',
  'payment_methods',
  'expense_categories',
  'tax_rates',
  'units',
  'customers',
  'printer_profiles',
];

/**
 * Sorted by rowid, so two snapshots are equal only if the same rows still hold the same values in
 * the same order.
 */
const everySeededRow = () => SEEDED.map((table) => db.prepare(`SELECT * FROM ${table} ORDER BY rowid`).all());
/**
 * The text is placed right after FROM, so callers may add a WHERE clause to the table name.
 */
const count = (sql: string) => db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${sql}`).get()!.n;

it('gives new books every step of the schema and the rows that every business needs', () => {
  expect(count('schema_migrations')).toBe(MIGRATIONS.length);
  expect([
    count('roles WHERE is_system = 1'),
    count('accounts WHERE is_system = 1'),
    count('tax_rates'),
    count('units'),
    count('customers WHERE is_walk_in = 1'),
    count('printer_profiles'),
    count(`payment_methods WHERE code IN ('cash', 'card') AND kind = code`),
  ]).toEqual([15, 34, 3, 10, 1, 2, 2]);
  // Both counts are at least zero, so a sum of zero proves that neither table has a row without a
  // uuid.
  expect(count(`payment_methods WHERE uuid IS NULL`) + count('tax_rates WHERE uuid IS NULL')).toBe(0);
});

it('changes nothing at the next start', async () => {
  const before = everySeededRow();
  // With `checked` set and no step applied, the child process is skipped. `toEqual` ignores the
  // `unfinished` key, which is undefined here.
  expect(await initializeDatabase(db, { checked: true })).toEqual({
    applied: [],
    current: MIGRATIONS.length,
  });
  expect(everySeededRow()).toEqual(before);
});

it('pays open sales with the credit that earlier versions left on the account', async () => {
  const customer = addRow(db, 'customers', { account_balance: 800 });
  const sale = addRow(db, 'sales', { customer_id: customer, total: 2800, balance_due: 2800 });
  // Puts the table back into the shape it had without `credit_used`. The index goes first, since
  // SQLite refuses to drop a column that an index uses.
  db.exec('DROP INDEX idx_sales_credit_used; ALTER TABLE sales DROP COLUMN credit_used');
  await initializeDatabase(db, { checked: true });
  // The customer owes 800 in all, yet the sale alone is open with 2800. The difference of 2000 is
  // credit, which counts as paid and leaves 800 due.
  expect(db.prepare('SELECT paid_total, balance_due FROM sales WHERE id = ?').get(sale)).toEqual({
    paid_total: 2000,
    balance_due: 800,
  });
});

it('leaves what the shop made of the built-in rows alone, and brings back only what everybody needs', async () => {
  db.exec(`
    UPDATE payment_methods SET name = 'Notes and coins', sort_order = 40 WHERE code = 'cash';
    UPDATE customers SET name = 'Passer-by', code = 'C-1' WHERE is_walk_in = 1;
    UPDATE accounts SET name = 'Till money' WHERE code = '1000';
    UPDATE units SET deleted_at = '2026-01-01T00:00:00.000Z';
    DELETE FROM role_permissions WHERE role_id IN (SELECT id FROM roles WHERE code IN ('manager', 'super_admin'));
    UPDATE roles SET deleted_at = '2026-01-01T00:00:00.000Z' WHERE code = 'waiter';
    DELETE FROM printer_profiles;
  `);
  // Taken after the shop's changes, so it records the state that the next start has to respect.
  const before = everySeededRow();
  await initializeDatabase(db);
  expect(count('printer_profiles')).toBe(2);
  // Only the super admin gets the "*" permission back; a manager role stripped of its permissions
  // stays stripped.
  expect(
    db
      .prepare(
        `SELECT r.code, p.permission_code FROM role_permissions p JOIN roles r ON r.id = p.role_id
         WHERE r.code IN ('manager', 'super_admin')`,
      )
      .all(),
  ).toEqual([{ code: 'super_admin', permission_code: '*' }]);
  // Removes again exactly what the start brought back. If the rest equals the snapshot, nothing
  // else was touched: not the renamed rows, nor the units and the waiter role marked as deleted.
  db.exec(`DELETE FROM printer_profiles; DELETE FROM role_permissions WHERE permission_code = '*'`);
  expect(everySeededRow()).toEqual(before);
});

it('leaves the expense categories as the shop has made them', async () => {
  // One category is renamed and one deleted, so a seed that looked for missing names would bring
  // back both "Electricity" and "Fuel".
  db.exec(`UPDATE expense_categories SET name = 'Light and power' WHERE name = 'Electricity';
    DELETE FROM expense_categories WHERE name = 'Fuel'`);
  const names = () => db.prepare('SELECT name FROM expense_categories ORDER BY id').all();
  const before = names();
  await initializeDatabase(db);
  expect(names()).toEqual(before);
});

// Two books seeded independently must agree on every uuid, which random ones would not. Otherwise
// tills that exchange books would hold the same built-in row twice.
it('gives the built-in rows the same identity on every till', async () => {
  const other = openDatabase(join(folder, 'other.sqlite'));
  await initializeDatabase(other);
  const identities = (books: NodeSqliteDriver) =>
    ['roles', 'accounts', 'payment_methods', 'expense_categories', 'tax_rates', 'printer_profiles'].map(
      (table) => books.prepare(`SELECT uuid FROM ${table} ORDER BY id`).all(),
    );
  expect(identities(other)).toEqual(identities(db));
  other.close();
});
