/*
 * Checks what single migrations do to rows that were written before them. One database in memory
 * climbs through the versions: a test brings it to the version before its step, writes rows in the
 * shape of that time, runs the step and reads the rows again. Rows, roles and settings of earlier
 * tests stay in place, and some later tests build on them, so the tests must run together and in
 * this order. Steps that need several cases are also run by calling their up function directly,
 * which does not count them as applied.
 */
import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, describe, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openDatabase, type SqlRow, type SqlValue } from '../driver.ts';
import { linkTargets } from '../links.ts';
import { runMigrations } from '../migrate.ts';
import { rankOf } from '../recordState.ts';
import { SYNCED_COLUMNS, WHEN_SET } from '../syncedColumns.ts';
import type { Tables } from '../tables.ts';
import { unchosenWarehouses } from './0122-unchosenWarehouses.ts';
import { earlierStockInLedger, STOCK_TO_OPEN } from './0139-earlierStockInLedger.ts';
import { auditedRecords } from './0151-auditedRecords.ts';
import { pointsWithoutCents } from './0153-pointsWithoutCents.ts';
import { MIGRATIONS } from './index.ts';
import { columnNames } from './syncColumns.ts';

/** One database that is migrated further from test to test: each writes its rows just before the step that it is about. */
const db = openDatabase(':memory:');
afterAll(() => db.close());

/**
 * Runs whatever is still to be applied up to and including this version; what has run is skipped.
 * After upTo(10), upTo(11) runs migration 11 alone. There is no way back to a lower version.
 */
const upTo = (version: number) => runMigrations(db, MIGRATIONS.slice(0, version));
/**
 * Returns the id of the new row. Columns that a test does not name are left to addRow.
 */
const add = (table: string, row: SqlRow = {}) => addRow(db, table, row);
const all = (sql: string) => db.prepare(sql).all();
/**
 * The table name is put into the text because SQL takes parameters for values only. The row is
 * taken to exist.
 */
const read = (table: string, id: number) => db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
/**
 * The first column of each row as a plain list, which is empty if no row matches.
 */
const column = (sql: string, ...params: SqlValue[]) =>
  db
    .prepare(sql)
    .all(...params)
    .map((row) => Object.values(row)[0]);

/**
 * Goes through add, so it works at whatever version the database has reached. Each permission
 * becomes a row of its own, and a role without any gets none.
 */
function role(code: string, ...permissions: string[]): number {
  const id = add('roles', { code });
  for (const permission_code of permissions) add('role_permissions', { role_id: id, permission_code });
  return id;
}

/**
 * Sorted by code, so expected lists have to be written in alphabetical order.
 */
const grantsOf = (id: number) =>
  column('SELECT permission_code FROM role_permissions WHERE role_id = ? ORDER BY 1', id);

/**
 * A string is stored as it is, which lets a test write settings that are no JSON; anything else is
 * stringified. The whole document is replaced, so nothing of an earlier test's settings is left.
 */
function writeSettings(settings: unknown): void {
  db.prepare(`INSERT OR REPLACE INTO settings (key, value, updated_at) VALUES ('app', ?, '2025')`).run(
    typeof settings === 'string' ? settings : JSON.stringify(settings),
  );
}

const readSettings = () => JSON.parse(String(column(`SELECT value FROM settings WHERE key = 'app'`)[0]));

// The versions only rise from one test to the next. A test for another migration belongs where its
// version falls, because upTo can't undo a step that has run.
describe('old databases', () => {
  it('a shift was last changed when it closed, or opened', () => {
    upTo(10);
    const open = add('cash_shifts', { opened_at: '08:00' });
    const closed = add('cash_shifts', { opened_at: '08:00', closed_at: '17:00' });
    // The closing time wins where there is one: 17:00 for the closed shift, 08:00 for the open
    // one.
    upTo(11);
    expect(read('cash_shifts', open)).toMatchObject({ created_at: '08:00', updated_at: '08:00' });
    expect(read('cash_shifts', closed)).toMatchObject({ created_at: '08:00', updated_at: '17:00' });
  });

  it('a payment method that the shop itself called layby stays as it is', () => {
    upTo(21);
    const own = add('payment_methods', { code: 'layby', name: 'Our lay-by' });
    upTo(22);
    // Asks for all methods with this code, so a second one added beside the shop's own would show
    // as well.
    expect(all(`SELECT id, name FROM payment_methods WHERE code = 'layby'`)).toEqual([
      { id: own, name: 'Our lay-by' },
    ]);
  });

  it('a printer takes over the living categories that named it', () => {
    upTo(35);
    const [used, unused] = [add('printer_profiles'), add('printer_profiles')];
    const printed = [1, 2].map(() => add('categories', { printer_profile_id: used }));
    // The only category that names this printer is deleted, so the printer ends with null and not
    // with an empty list.
    add('categories', { printer_profile_id: unused, deleted_at: '2025' });
    upTo(36);
    // Compared as text: the ids in ascending order, as JSON.stringify writes them.
    expect(read('printer_profiles', used).category_ids).toBe(JSON.stringify(printed));
    expect(read('printer_profiles', unused).category_ids).toBeNull();
  });

  it('menu options keep their ingredient and are offered to the other tills', () => {
    upTo(37);
    const flour = add('products', { uuid: 'flour' });
    const pizza = add('products', { uuid: 'pizza' });
    const group = add('modifier_groups');
    // The ingredient is named by its local id here. Other tills can't know that number, so the
    // step adds the product's uuid, 'flour'.
    const option = add('modifier_options', { group_id: group, price: 150, ingredient_product_id: flour });
    add('product_modifier_groups', { product_id: pizza, group_id: group });
    upTo(38);
    const { uuid } = read('modifier_groups', group);
    expect(uuid).toBeTruthy();
    expect(read('modifier_options', option)).toMatchObject({ price: 150, ingredient_product_uuid: 'flour' });
    expect(column('SELECT group_uuid FROM product_modifier_groups WHERE group_id = ?', group)).toEqual([
      uuid,
    ]);
    // This is the whole queue, in order: the group and the product that offers it. The option and
    // its ingredient get no entries of their own.
    expect(column('SELECT entity_uuid FROM sync_queue ORDER BY id')).toEqual([uuid, 'pizza']);
  });

  it('each branch sells from its first warehouse in use, the default one before others', () => {
    upTo(38);
    const warehouse = (branch_id: number | null, is_default: number, is_active = 1) =>
      add('warehouses', { branch_id, is_default, is_active });
    // In branch 1 the default warehouse wins over the one before it. The only one of branch 2 is
    // not in use, so that branch gets no selling warehouse. Branch 3 sells from its single
    // warehouse although it is no default, and one without a branch stays a store.
    const ids = [warehouse(1, 0), warehouse(1, 1), warehouse(2, 1, 0), warehouse(3, 0), warehouse(null, 0)];
    upTo(39);
    expect(ids.map((id) => read('warehouses', id).purpose)).toEqual([
      'store',
      'selling',
      'store',
      'selling',
      'store',
    ]);
  });

  it('an idle limit is set where the shop had none', () => {
    upTo(39);
    writeSettings({ security: { idle_minutes: 0, pin: true } });
    upTo(40);
    // Only the limit of 0 is replaced, by 30; the neighbouring pin setting must survive.
    expect(readSettings()).toEqual({ security: { idle_minutes: 30, pin: true } });
  });

  it('colours are cleaned, and what is no colour is dropped', () => {
    upTo(44);
    // The table has no such column at version 44, so the test adds it to have colours to clean.
    db.exec('ALTER TABLE categories ADD COLUMN color TEXT');
    const ids = [' #A1B2C3 ', 'red', '#abc', '#12345G', null].map((color) => add('categories', { color }));
    upTo(45);
    // The first loses its spaces and capitals. A colour name, a short form of three digits and a G
    // among the digits all become null.
    expect(ids.map((id) => read('categories', id).color)).toEqual(['#a1b2c3', null, null, null, null]);
  });

  it('a debt falls due after 30 days, and a voided sale owes nothing', () => {
    upTo(45);
    const sale = (status: string, balance_due: number) =>
      add('sales', { status, balance_due, sale_date: '2024-01-15' });
    const [owing, voided, paid] = [sale('completed', 500), sale('voided', 500), sale('completed', 0)];
    upTo(46);
    // 15 January plus 30 days: 16 days lead to 31 January, and 14 more to 14 February.
    expect(read('sales', owing)).toMatchObject({ balance_due: 500, due_date: '2024-02-14' });
    // The 500 of the voided sale is cleared, so it gets no due date either.
    expect(read('sales', voided)).toMatchObject({ balance_due: 0, due_date: null });
    expect(read('sales', paid)).toMatchObject({ balance_due: 0, due_date: null });
  });

  it('drinks go to the bar, everything else and unknown tickets to the kitchen', () => {
    upTo(50);
    // 'Barbecue' begins with 'Bar' and must still go to the kitchen, so finding those letters in a
    // name is not enough.
    const names = ['Soft Drinks', 'Barbecue', 'Teas', 'Mains'];
    const ids = names.map((name) => add('categories', { name }));
    // Old tickets hold their station as text. 'Teas' is also a category, while 'Grill' matches
    // nothing and has to fall back to the kitchen.
    const tickets = ['Teas', 'Grill'].map((station) => add('kitchen_tickets', { station }));
    upTo(51);
    // Undefined if the category has no station, which would fail the comparison below.
    const stationOf = (id: number) =>
      column(
        'SELECT name FROM stations JOIN station_categories ON station_id = id WHERE category_id = ?',
        id,
      )[0];
    expect(ids.map(stationOf)).toEqual(['Bar', 'Kitchen', 'Bar', 'Kitchen']);
    expect(
      tickets.map((id) => read('stations', Number(read('kitchen_tickets', id).station_id)).name),
    ).toEqual(['Bar', 'Kitchen']);
  });

  it('stations of one name are still told apart', () => {
    upTo(59);
    const twin = add('stations', { name: 'Kitchen', kind: 'kitchen' });
    upTo(60);
    // The two prefixes keep the uuids apart even where the names are the same.
    expect(read('stations', 1).uuid).toMatch(/^station-/);
    expect(read('stations', twin).uuid).toMatch(/^stn-/);
  });

  it('the organisation takes its name from the settings, unless these say nothing', () => {
    upTo(60);
    const organization = add('organizations', { name: 'Old name', sync_status: 'synced' });
    writeSettings({ business_name: ' Ada & Sons ' });
    upTo(61);
    // The name loses its outer spaces, and the row goes from synced to pending, so that the change
    // is sent.
    expect(read('organizations', organization)).toMatchObject({ name: 'Ada & Sons', sync_status: 'pending' });
  });

  it('roles see the records that they always saw', () => {
    upTo(63);
    const own = role('our_clerk', 'sale.view');
    const accountant = role('accountant', 'sale.view');
    // Inside this test, all is the id of a role and hides the helper of that name.
    const all = role('boss', '*');
    upTo(64);
    // A role with a code of the shop's own gets the view_my permissions, while the accountant
    // below, known by its code, gets view_all.
    expect(grantsOf(own)).toEqual(['delivery.view_my', 'payment.view_my', 'sale.view', 'sale.view_my']);
    expect(grantsOf(accountant)).toContain('sale.view_all');
    // '*' already covers everything, so nothing is added to it.
    expect(grantsOf(all)).toEqual(['*']);
  });

  it('only the old default font moves on, and unreadable settings stop nothing', () => {
    upTo(64);
    writeSettings({ appearance: { font: 'comfortaa' } });
    upTo(65);
    expect(readSettings()).toEqual({ appearance: { font: 'quicksand' } });
    // Stored as raw text. No test writes other settings before version 121, so the steps up to
    // there run with this broken document as well.
    writeSettings('{broken');
    // Index 64 holds migration 65. It counts as applied by now, so upTo would skip it; calling up
    // runs it again.
    expect(() => MIGRATIONS[64]!.up(db)).not.toThrow();
  });

  it('HR permissions go to the built-in roles that have them, and to whoever led the workforce', () => {
    upTo(65);
    // The auditor has no permission at all and is recognised by its code. The lead has an unknown
    // code and is recognised by workforce.manage.
    const [lead, other, auditor] = [
      role('lead', 'workforce.manage'),
      role('other', 'sale.view'),
      role('auditor'),
    ];
    upTo(66);
    expect(grantsOf(lead)).toEqual([
      'hr.view',
      'payroll.approve',
      'payroll.run',
      'payroll.view',
      'workforce.manage',
    ]);
    expect(grantsOf(other)).toEqual(['sale.view']);
    expect(grantsOf(auditor)).toContain('hr.view');
  });

  it('deleting customers is granted to those who could delete products and manage customers', () => {
    upTo(77);
    // Both permissions are needed, so the role that only manages customers gets nothing.
    const [both, one, boss] = [
      role('both', 'product.delete', 'customer.manage'),
      role('one', 'customer.manage'),
      role('chief', '*'),
    ];
    upTo(78);
    // The role with '*' gets a row for customer.delete too, unlike at step 64, where '*' stayed
    // alone.
    expect([both, one, boss].map((id) => grantsOf(id).includes('customer.delete'))).toEqual([
      true,
      false,
      true,
    ]);
  });

  it('payment methods that would name themselves alike are numbered', () => {
    upTo(79);
    // Both codes lead to the same uuid once capitals and separators are evened out, so the second
    // one gets '-2'.
    const [first, second] = ['Gift Card', 'gift-card'].map((code) => add('payment_methods', { code }));
    const category = add('categories', { uuid: 'mains' });
    // No category has the id 9999, so it is left out when the ids are turned into uuids.
    const printer = add('printer_profiles', { category_ids: JSON.stringify([category, 9999]) });
    upTo(80);
    expect(linkTargets(db, 'products').get('tax_rate_id')).toBe('tax_rates');
    expect(read('payment_methods', second!).uuid).toBe(`${read('payment_methods', first!).uuid}-2`);
    expect(read('printer_profiles', printer).category_uuids).toBe('["mains"]');
  });

  it('deposits taken on the work itself become receipts, also where two trades number alike', () => {
    upTo(80);
    const laundry = add('laundry_tickets', { ticket_no: 'T-1', deposit: 500, total: 2000 });
    // The deposit of 900 is above the total of 700. What is owed afterwards is 0, not -200.
    const repair = add('repair_jobs', { job_no: 'T-1', deposit: 900, total: 700 });
    add('laundry_tickets', { ticket_no: 'T-2', deposit: 500, total: 2000, deleted_at: '2025' });
    const order = add('atelier_orders', { order_no: 'A-1', balance_due: 4000 });
    // The receipt comes to 2000, the deposit and the part payment. The refund of 1000 is neither
    // added nor taken off.
    for (const kind of ['deposit', 'part', 'refund']) {
      add('atelier_payments', { order_id: order, kind, amount: 1000 });
    }
    upTo(81);
    // Sorted by receipt number. The laundry ticket and the repair job are both called T-1, so the
    // second receipt ends in '-2', and the deleted ticket T-2 has none. All three are marked
    // synced, so they do not wait to be sent.
    expect(
      all(`SELECT receipt_no, total, legacy, sync_status, source_kind, source_id, owing_after
        FROM deposit_receipts JOIN deposit_receipt_lines ON receipt_id = deposit_receipts.id ORDER BY 1`),
    ).toEqual([
      {
        receipt_no: 'A-1-DEP',
        total: 2000,
        source_kind: 'atelier_order',
        source_id: order,
        owing_after: 4000,
        legacy: 1,
        sync_status: 'synced',
      },
      {
        receipt_no: 'T-1-DEP',
        total: 500,
        source_kind: 'laundry_ticket',
        source_id: laundry,
        owing_after: 1500,
        legacy: 1,
        sync_status: 'synced',
      },
      {
        receipt_no: 'T-1-DEP-2',
        total: 900,
        source_kind: 'repair_job',
        source_id: repair,
        owing_after: 0,
        legacy: 1,
        sync_status: 'synced',
      },
    ]);
  });

  it('expense categories told apart by capitals alone do not keep the database from opening', () => {
    upTo(83);
    // Without outer spaces and capitals both names are the same, so uuids made from the name alone
    // would clash.
    const [rent, twin] = ['Rent', ' rent '].map((name) => add('expense_categories', { name }));
    const budgets = [rent!, twin!].map((category_id) =>
      add('expense_budgets', { category_id, month: '2026-01' }),
    );
    const entry = add('journal_entries', { created_at: '2025' });
    upTo(84);
    expect(read('expense_categories', twin!).uuid).toBe(`${read('expense_categories', rent!).uuid}-2`);
    // A set drops duplicates, so a size of 2 means that the two budgets of one month have
    // different uuids.
    expect(new Set(budgets.map((id) => read('expense_budgets', id).uuid)).size).toBe(2);
    expect(read('journal_entries', entry)).toMatchObject({ updated_at: '2025', sync_status: 'synced' });
  });

  it('payments of one amount and moment stay two records', () => {
    upTo(84);
    // The two payments agree in amount and moment, so a uuid made from these values alone would
    // merge them.
    const ids = [1, 2].map(() => add('customer_payments', { amount: 100, created_at: '2025' }));
    upTo(85);
    const payments = ids.map((id) => read('customer_payments', id));
    expect(new Set(payments.map(({ uuid }) => uuid)).size).toBe(2);
    expect(payments[0]).toMatchObject({ updated_at: '2025', sync_status: 'synced' });
  });

  it('deposits that a sale had taken off like a discount become its payments, and those of cancelled work are settled', () => {
    upTo(89);
    const sale = (status: string) => {
      // The discount of 4500 is made up of 4000 in deposits and a real discount of 500. That is
      // why only 5500 of the 10,000 is left as the total.
      const sums = { subtotal: 10_000, discount_total: 4500, total: 5500, paid_total: 5500 };
      const id = add('sales', { status, ...sums });
      const line = { sale_id: id, source_uuid: 'job', own_discount: 0 };
      // The lines carry the 4500 as 1500 and 3000, one to two, and their totals add up to 5500.
      const lines = [
        add('sale_items', { ...line, discount_amount: 1500, line_total: 1833 }),
        add('sale_items', { ...line, discount_amount: 3000, line_total: 3667 }),
      ];
      return { id, lines };
    };
    const [collected, returned] = [sale('completed'), sale('refunded')];
    // Two valid receipts of 2000 make up the 4000. The voided one must not count, or the deposits
    // would come to 6000.
    for (const status of ['completed', 'completed', 'voided']) {
      const receipt_id = add('deposit_receipts', { status });
      add('deposit_receipt_lines', {
        receipt_id,
        source_uuid: 'job',
        ref: 'JOB-7',
        amount: 2000,
        paid_back: 0,
      });
    }
    const [cancelled, open] = (['cancelled', 'received'] as const).map((status) => {
      add('repair_jobs', { uuid: status, job_no: status, status });
      return add('deposit_receipt_lines', { source_uuid: status, amount: 2000 });
    });
    upTo(90);
    // For the cancelled job the whole 2000 is released, for the job still in work nothing.
    expect([cancelled!, open!].map((line) => read('deposit_receipt_lines', line).released)).toEqual([
      2000, 0,
    ]);
    const { id, lines } = collected;
    // The 4000 moves from the discount to the payments: 4500 becomes 500, and 5500 becomes 9500 in
    // both the total and what was paid.
    expect(read('sales', id)).toMatchObject({ total: 9500, discount_total: 500, paid_total: 9500 });
    // The remaining 500 is split one to two, into 167 and 333. Each line total grows by what its
    // discount loses: 1833 + 1333 = 3166 and 3667 + 2667 = 6334, together 9500.
    expect(lines.map((line) => read('sale_items', line))).toMatchObject([
      { discount_amount: 167, line_total: 3166 },
      { discount_amount: 333, line_total: 6334 },
    ]);
    // Both receipts become one payment of 4000. The refunded sale has the same deposits behind it
    // and gets none.
    expect(all('SELECT sale_id, amount, reference FROM sale_payments WHERE source_uuid IS NOT NULL')).toEqual(
      [{ sale_id: id, amount: 4000, reference: 'JOB-7' }],
    );
    expect(read('sales', returned.id)).toMatchObject({ total: 5500, discount_total: 4500 });
  });

  it('what had ended gets the rank that its state has today, and is not sent again', () => {
    upTo(96);
    // Built from SYNCED_COLUMNS, so a table whose state is described there is tested without being
    // named here. There is one row for each value that ends a record.
    const ended = Object.entries(SYNCED_COLUMNS).flatMap(([table, { state }]) => {
      if (!state || !columnNames(db, table).has('state_rank')) return [];
      // Some states end as soon as their column is set, so any value will do. Others list the
      // values that end them, partly in nested lists, which flat() opens.
      const values = state.ends === WHEN_SET ? ['2025'] : state.ends.flat();
      return values.map((value) => ({ table, state, id: add(table, { [state.column]: value }) }));
    });
    const open = add('laundry_tickets', { status: 'ready' });
    // This row has a rank already, and the step must leave it at 102.
    const openedAgain = add('laundry_tickets', { status: 'collected', state_rank: 102 });
    const before = ended.map(({ table, id }) => read(table, id));
    upTo(97);
    // Whole rows are compared and only the rank may differ. A changed sync_status or updated_at,
    // which could send the row again, would fail here.
    expect(ended.map(({ table, id }) => read(table, id))).toEqual(
      before.map((row, index) => ({ ...row, state_rank: rankOf(ended[index]!.state, row) })),
    );
    expect([open, openedAgain].map((id) => read('laundry_tickets', id).state_rank)).toEqual([0, 102]);
  });

  it('whether there are several warehouses follows the business again where nobody has chosen it', () => {
    upTo(121);
    // Writes the choice in both places that hold it, the computer's own settings and the shared
    // section. Older sections are deleted first, because left() reads all of them.
    const shared = (details_at: string | null) => {
      writeSettings({ inventory: { count_approval_above: 5, warehouses: false } });
      db.exec('DELETE FROM business_settings');
      add('business_settings', { section: 'inventory', value: '{"warehouses":false}', details_at });
    };
    const left = () => [readSettings().inventory, ...column('SELECT value FROM business_settings')];
    // details_at has a time for value.warehouses, which counts as a choice, so the setting stays
    // in both places.
    shared('2026 {"value.warehouses":"2026"}');
    // Called directly so that the step does not count as applied; upTo(122) can then still run it
    // for the second case.
    unchosenWarehouses.up(db);
    expect(left()).toEqual([{ count_approval_above: 5, warehouses: false }, '{"warehouses":false}']);
    shared(null);
    upTo(122);
    // With no time noted the setting goes from both places, and the approval limit beside it
    // stays.
    expect(left()).toEqual([{ count_approval_above: 5 }, '{}']);
  });

  it('bonuses and deductions are linked to the payroll that their reason names', () => {
    upTo(125);
    const day = (on: number) => ({ created_at: `2026-01-0${on}` });
    // A run is created and posted on the same day, the one given as paid.
    const run = (uuid: string, run_no: string, paid: number) =>
      add('payroll_runs', { uuid, run_no, posted_at: `2026-01-0${paid}`, ...day(paid) });
    run('december', 'PAY-00001', 1);
    // Another computer had given its number away too.
    run('january', 'PAY-00002-B', 4);
    run('later', 'PAY-00002', 6);
    // The first reason finds PAY-00001 by its digits alone. On day 5 only the January run,
    // PAY-00002-B, has been paid, so the second goes there; on day 7 PAY-00002 itself exists and
    // is taken. 'Christmas' names no payroll, and a loan is neither bonus nor deduction.
    const named = [
      { kind: 'bonus', reason: 'Hours of pay 00001', ...day(2) },
      { kind: 'deduction', reason: 'PAY-00002', ...day(5) },
      { kind: 'deduction', reason: 'PAY-00002', ...day(7) },
      { kind: 'bonus', reason: 'Christmas', ...day(7) },
      { kind: 'loan', reason: 'PAY-00001', ...day(7) },
    ].map((row) => add('payroll_adjustments', row));
    upTo(126);
    expect(named.map((id) => read('payroll_adjustments', id).corrects_uuid)).toEqual([
      'december',
      'january',
      'later',
      null,
      null,
    ]);
  });

  it('stock that moved before the ledger knew its value is to be entered there', () => {
    upTo(138);
    const isNoted = () => column(`SELECT 1 FROM sync_state WHERE key = '${STOCK_TO_OPEN}'`).length === 1;
    // Movements left by earlier tests would decide the result, so the table is emptied first.
    db.exec('DELETE FROM stock_movements');
    // A movement far in the future is not one from before the ledger, so nothing is noted.
    add('stock_movements', { created_at: '2999' });
    earlierStockInLedger.up(db);
    expect(isNoted()).toBe(false);
    add('stock_movements', { created_at: '2025' });
    earlierStockInLedger.up(db);
    expect(isNoted()).toBe(false);
    // The movement of 2025 was older than this database's first migration, and that alone noted
    // nothing. Only with that migration put back to 2024 does the same movement count.
    db.exec(`UPDATE schema_migrations SET applied_at = '2024' WHERE id = 1`);
    upTo(139);
    expect(isNoted()).toBe(true);
  });
  it('whoever paid something that a restored backup lacks is still reminded of none of it', () => {
    upTo(141);
    const customer_id = add('customers', { uuid: 'ann', account_balance: 5 });
    add('sales', { customer_id, total: 7, balance_due: 5, due_date: '2026' });
    const note = (kind: string) => ({
      kind,
      customer: 'ann',
      record: 'r',
      state: '[]',
      changed: '2025',
      at: '2026',
    });
    // One note is about a payment and one about a membership, both of the same customer.
    const value = JSON.stringify([note('customer_payments'), note('gym_memberships')]);
    add('settings', { key: 'changed_since_backup', value });
    upTo(142);
    const noted = (key: string) =>
      JSON.parse(String(column(`SELECT value FROM settings WHERE key = '${key}'`)[0]));
    // The payment's note is used up and leaves the list; the other one stays as it was.
    expect(noted('changed_since_backup')).toEqual([note('gym_memberships')]);
    expect(noted('settled_before_restore')).toEqual({ ann: 3 });
  });
  it('what lists and exports said of goods is kept apart', () => {
    upTo(145);
    // Each key joins where the cell came from, the field and the column heading with commas. A
    // heading may contain a comma itself, as in 'price, gross', so only the first two commas
    // separate.
    const cells = {
      'products,name,item': 'Tea',
      'products,selling_price,price, gross': '250,,',
      'export,name,name': 'Green tea',
      'export,selling_price,selling_price': '300,,',
    };
    const product_id = add('products');
    const listed_as = JSON.stringify(['', '', 'tea']);
    add('last_imports', { product_id, listed_as, cells: JSON.stringify(cells) });
    upTo(146);
    const stored = db.prepare('SELECT * FROM last_imports WHERE product_id = ?').get(product_id)!;
    expect(stored.listed_as).toBe('tea');
    // Cells of lists keep their full key. Those of exports go under an export numbered 1 and are
    // named by their field alone.
    expect(JSON.parse(String(stored.cells))).toEqual({
      lists: { 'products,name,item': 'Tea', 'products,selling_price,price, gross': '250,,' },
      exports: { 1: { name: 'Green tea', selling_price: '300,,' } },
    });
  });

  it('each list and export is kept as a file of its own', () => {
    upTo(148);
    // This test writes nothing itself: the files come from the last_imports row that the test
    // before it left.
    const files = db.prepare<{ is_export: number; content: Uint8Array }>('SELECT * FROM product_files').all();
    // One row has become two files, one for the list and one for the export, each packed with gzip
    // and with its cells named by field.
    expect(
      files.map(({ is_export, content }) => [is_export, JSON.parse(String(gunzipSync(content))).cells]),
    ).toEqual([
      [0, { name: 'Tea', selling_price: '250,,' }],
      [1, { name: 'Green tea', selling_price: '300,,' }],
    ]);
  });

  it('the audit log keeps only the end of the codes that spend gift cards', () => {
    upTo(149);
    const log = (action: string, after_json: string | null) => add('audit_logs', { action, after_json });
    // In turn: a full code, one that is already shortened, an entry without a code, one without
    // any JSON, and a code that belongs to a product.
    const ids = [
      log('giftcard.issued', '{"code":"GC-1234-5678","amount":5}'),
      log('giftcard.redeemed', '{"code":"…5678"}'),
      log('giftcard.batch_issued', '{"batch_no":"B1"}'),
      log('giftcard.voided', null),
      log('product.created', '{"code":"T1-00000"}'),
    ];
    upTo(150);
    // Only the first entry changes: GC-1234-5678 is cut to its last four characters, and the
    // amount stays.
    expect(ids.map((id) => read('audit_logs', id).after_json)).toEqual([
      '{"code":"…5678","amount":5}',
      '{"code":"…5678"}',
      '{"batch_no":"B1"}',
      null,
      '{"code":"T1-00000"}',
    ]);
  });

  it('auditors see the records of which they read reports, and accountants unless the business took that from them', () => {
    upTo(150);
    // Both roles were added by the tests of steps 64 and 66, and are looked up here by their
    // codes.
    const [auditor, accountant] = ['auditor', 'accountant'].map((code) =>
      Number(column('SELECT id FROM roles WHERE code = ?', code)[0]),
    );
    // Taken from every role and given back to the auditor alone, so the accountant stands for one
    // from whom the business took it.
    db.exec(`DELETE FROM role_permissions WHERE permission_code = 'audit.view'`);
    add('role_permissions', { role_id: auditor!, permission_code: 'audit.view' });
    upTo(151);
    expect([auditor!, accountant!].map((id) => grantsOf(id).includes('repair.view_all'))).toEqual([
      true,
      false,
    ]);

    add('role_permissions', { role_id: accountant!, permission_code: 'audit.view' });
    db.exec(`DELETE FROM role_permissions WHERE permission_code = 'shift.view_all'`);
    // Step 151 has been applied, so it is called directly to run again, now that the accountant
    // may read the audit log.
    auditedRecords.up(db);
    const kinds = ['shift', 'repair', 'laundry'];
    // shift.view_all was deleted just before and is still absent, while the other two are granted.
    expect(kinds.filter((kind) => grantsOf(accountant!).includes(`${kind}.view_all`))).toEqual([
      'repair',
      'laundry',
    ]);
  });

  it('points gave all of a sale back in currencies without cents, unless the shop had chosen other ones', () => {
    upTo(152);
    // Each call writes new settings and runs the step directly, so that three cases can be tried
    // before it counts as applied.
    const migrated = (decimal_places: number, points_per_currency_unit: number) => {
      writeSettings({ decimal_places, loyalty: { points_per_currency_unit, redemption_value: 1 } });
      pointsWithoutCents.up(db);
      return readSettings().loyalty.points_per_currency_unit;
    };
    // Without cents, a sale of 1000 at 1 point per unit earned 1000 points worth 1 each, all of it
    // back; at 0.01 it earns 10. A rate of 0.05 was chosen by the shop and stays, as does 1 where
    // the currency has two decimals.
    expect([migrated(0, 1), migrated(0, 0.05), migrated(2, 1)]).toEqual([0.01, 0.05, 1]);

    // Whoever has saved the settings of the till shares them, and computers that join later are to get the new points.
    const shared = (points: number) => `{"points_per_currency_unit":${points},"redemption_value":1}`;
    const id = add('business_settings', { section: 'loyalty', value: shared(1) });
    const after = () => {
      pointsWithoutCents.up(db);
      return [
        read('business_settings', id).value,
        ...column(`SELECT key FROM sync_state WHERE key LIKE 'dirty%' AND value IS NULL`),
      ];
    };
    // No decimal places are shared yet, so the shared points stay at 1 and nothing is marked for
    // sending.
    expect(after()).toEqual([shared(1)]);
    add('business_settings', { section: 'decimal_places', value: '0' });
    // The shared 0 decides, although this till's own settings still say 2. The section is
    // rewritten, and its key in sync_state marks it to be sent.
    expect(after()).toEqual([shared(0.01), `dirty_sync:business_settings:${id}`]);
  });

  it('kept lists and exports name their products in a way that other computers know', () => {
    upTo(153);
    // Removes the files and marks of earlier tests, since the checks below count everything in
    // both tables.
    db.exec('DELETE FROM product_files; DELETE FROM sync_state');
    const product = add('products');
    const keep = (is_export: number, price: string, export_id?: number) =>
      add('product_files', {
        ...{ is_export, export_id: export_id ?? null, kept_at: '2026' },
        content: gzipSync(`{"id":${product},"cells":{"name":"Tea","selling_price":"${price}"}}`),
      });
    const exported = keep(1, '250');
    // The second file names the first as its export, by local id.
    keep(1, '270', exported);
    // This content is not gzip, so the step can't read it. The file is dropped and does not stop
    // the migration.
    add('product_files', { content: 'damaged' });
    upTo(154);
    const files = all('SELECT * FROM product_files ORDER BY id') as Tables['product_files'][];
    const { uuid } = read('products', product);
    // The content is base64 text now instead of bytes, and inside it the product's local id has
    // given way to its uuid.
    expect(files.map(({ content }) => String(gunzipSync(Buffer.from(content, 'base64'))))).toEqual([
      `{"uuid":"${uuid}","cells":{"name":"Tea","selling_price":"250"}}`,
      `{"uuid":"${uuid}","cells":{"name":"Tea","selling_price":"270"}}`,
    ]);
    // The link between the files is turned the same way: the second names the first by uuid, and
    // the first, which had no link, has null.
    expect(files.map(({ export_uuid }) => export_uuid)).toEqual([null, files[0]!.uuid]);
    // Two entries for the two files that are left; the damaged one leaves none.
    expect(column('SELECT COUNT(*) FROM sync_state')).toEqual([2]);
  });
});
