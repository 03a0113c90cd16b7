/*
 * Runs real resets against a shop database opened anew for every test and compares its rows before
 * and after. Rows come from sales made through the till, or from addRow where only their presence
 * matters. The first suite fills nearly all tables and checks that the plan, the dry run and the
 * rows that vanish agree. The second covers refused input, what stays or is recalculated, the
 * traces left for sync, and the rollback after a failure. The helpers share the shop and till that
 * beforeEach replaces, so they read them when called.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { addRow, tableNames } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { remainingRows, run } from './engine.ts';
import { KEPT_TABLES, RESET_GROUPS } from './groups.ts';

const ALL = RESET_GROUPS.map(({ key }) => key);
/** Without those in which a made-up row would change how the program works. */
const EVERY_TABLE = [...RESET_GROUPS.flatMap(({ tables }) => [...tables]), ...KEPT_TABLES].filter(
  (table) => !['organizations', 'settings', 'sync_queue', 'sync_state', 'removed_lines'].includes(table),
);

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop();
  till = tillOf(shop);
});
afterEach(() => shop.close());

/**
 * The last argument of run is left out, so nothing is spared for being made after a certain time.
 */
const reset = (...groups: string[]) => run(shop.ctx(), groups, false, 'reset-1');
/**
 * Takes the first column of each row, in the order of the query. An empty list therefore means
 * that the query found no rows.
 */
const column = (sql: string) =>
  shop.db
    .prepare(sql)
    .all()
    .map((row) => Object.values(row)[0]);

/**
 * Leaves one sale line with a quantity of 2, tied to a customer. Later counts rest on that: one
 * linked row in sale_items, not two.
 */
async function sellOnCredit() {
  await till.openShifts(['owner']);
  const product = await till.product();
  const customer_id = await till.customer();
  const sold = await till.sell([till.line(product, 2)], [till.pay('cash', 500)], { customer_id });
  return { product, customer_id, sold };
}

describe('the groups', () => {
  it('know every table: each is cleared by one group or named as kept', () => {
    const named = [...RESET_GROUPS.flatMap(({ tables }) => [...tables]), ...KEPT_TABLES];
    // Sorting keeps duplicates, so this fails for a table named twice as well as for one that is
    // missing or no longer exists.
    expect(named.sort()).toEqual(tableNames(shop.db).sort());
  });

  // One case for each of the 20 groups alone, then one with all of them together.
  it.each([...ALL.map((key) => [key]), ALL])(
    'can be cleared when every table has linked rows: %s',
    (...groups) => {
      // Twice, so that optional links to tables that come later are filled too.
      for (const table of [...EVERY_TABLE, ...EVERY_TABLE]) {
        // A walk-in customer would survive the reset, so the made-up ones are marked as ordinary.
        addRow(shop.db, table, table === 'customers' ? { is_walk_in: 0 } : {}, true);
      }
      const before = till.dump();
      const preview = run(shop.ctx(), groups, true, '');
      // A dry run has no transaction around it, so a write would stay and show here.
      expect(till.dump()).toEqual(before);

      const plan = reset(...groups);
      expect(plan).toEqual({ ...preview, reset_id: 'reset-1', at: plan.at });
      // SQLite doesn't enforce foreign keys while the reset deletes, so a dangling link would
      // raise no error by itself.
      expect(column('SELECT * FROM pragma_foreign_key_check')).toEqual([]);
      // Asks for the groups of the plan, which can be more than were requested.
      expect(remainingRows(shop.ctx(), plan.groups)).toBe(0);
      // The plan names every row that went, cascades included.
      const after = till.dump();
      // A table that gained rows gives a negative number, such as 3 - 5 = -2, and the filter below
      // drops it.
      const lost = Object.keys(before)
        .sort()
        .map((table) => ({ table, rows: before[table]!.length - after[table]!.length }));
      expect(lost.filter(({ rows }) => rows > 0)).toEqual(
        plan.tables.filter(({ table }) => table !== 'users'),
      );
    },
  );
});

describe('a reset', () => {
  // One unknown key refuses the whole list, even beside a valid one. Plain objects inherit
  // "constructor", so a lookup in one would wrongly find it.
  it.each([
    [['sales', 'constructor'], 'errors.data_reset.unknown_group'],
    [[], 'errors.data_reset.nothing_chosen'],
  ])('refuses the groups %j', (groups, key) => {
    expect(() => reset(...groups)).toThrow(expect.objectContaining({ code: 'validation', key }));
  });

  it('of the sales clears what customers owe but for earlier debts, restarts the receipt numbers and leaves the stock', async () => {
    const { product, customer_id, sold } = await sellOnCredit();
    const debtor = await till.customer({ owed_before: 5000 });
    await shop.call('payments.record', { customer_id: debtor, amount: 2000 });
    expect(reset('sales')).toMatchObject({ groups: ['sales'], added: [] });
    const balance = 'SELECT account_balance FROM customers WHERE id = ?';
    // The debtor owed 5000 and paid 2000. The payment is cleared and the opening entry stays, so
    // the balance returns to 5000 and not to 3000.
    expect([customer_id, debtor].map((id) => till.value(balance, id))).toEqual([0, 5000]);
    expect(till.stock(product)).toBe(8);
    const next = await till.sell([till.line(product)], [till.pay('cash', 1000)]);
    expect(next.sale.receipt_no).toBe(sold.sale.receipt_no);
  });

  it('takes along the groups that cannot stay, and only unlinks those that can', async () => {
    await sellOnCredit();
    // Stock comes first because the plan follows the order of RESET_GROUPS, not that of the
    // request.
    expect(reset('products')).toMatchObject({
      groups: ['stock', 'products'],
      added: [{ group: 'stock', because: 'products' }],
      detached: [{ table: 'sale_items', column: 'product_id', rows: 1 }],
    });
    expect(column('SELECT name FROM sale_items')).toEqual(['Product 1']);
  });

  it('keeps the walk-in customer and every owner, also one through a role of their own', async () => {
    await till.customer();
    const role_id = addRow(shop.db, 'roles');
    addRow(shop.db, 'role_permissions', { role_id, permission_code: '*' });
    // The manager becomes an owner through the "*" permission alone, without the super_admin role.
    addRow(shop.db, 'user_roles', { role_id, user_id: till.personId('manager') });
    for (const person of ['owner', 'cashier'] as const) {
      addRow(shop.db, 'worker_profiles', { user_id: till.personId(person) });
    }
    // Read before the reset, which deletes the row.
    const [cashier] = column(`SELECT uuid FROM users WHERE username = 'cashier'`);

    const plan = reset('staff', 'customers');
    expect(column('SELECT username FROM users ORDER BY id')).toEqual(['owner', 'manager']);
    expect(column('SELECT user_id FROM worker_profiles')).toEqual([till.personId('owner')]);
    expect(column('SELECT is_walk_in FROM customers')).toEqual([1]);
    expect(plan.entities).toContainEqual({ entity: 'users', all: false, uuids: [cashier] });
  });

  it('leaves nothing that sync could bring back', async () => {
    const { id } = await till.product();
    const customer = await till.customer();
    const [role] = column(`SELECT uuid FROM roles WHERE code = 'super_admin'`);
    const state = {
      [`dirty_sync:products:${id}`]: {},
      [`dirty_sync:customers:${customer}`]: {},
      'deferred_arrival:products:p': { entity: 'products', payload: {} },
      'deferred_arrival:customers:c': { entity: 'customers', payload: {} },
      'deferred_arrival:users:clerk': { entity: 'users', payload: { roles: [] } },
      'deferred_arrival:users:owner': { entity: 'users', payload: { roles: [{ role_id__uuid: role }] } },
    };
    for (const [key, value] of Object.entries(state))
      addRow(shop.db, 'sync_state', { key, value: JSON.stringify(value) });
    addRow(shop.db, 'custom_field_values', { module: 'products', record_key: String(id) });
    addRow(shop.db, 'custom_field_values', { module: 'customers', record_key: String(customer) });

    expect(reset('products', 'staff').entities).toContainEqual({ entity: 'products', all: true, uuids: [] });
    // The clerk's arrival goes because it carries no owner role. Customers weren't chosen, so
    // their entries stay.
    expect(column(`SELECT key FROM sync_state WHERE key LIKE '%:%' ORDER BY key`)).toEqual([
      'deferred_arrival:customers:c',
      'deferred_arrival:users:owner',
      `dirty_sync:customers:${customer}`,
    ]);
    const queued = column('SELECT DISTINCT entity FROM sync_queue ORDER BY entity');
    expect(queued).toEqual(['accounts', 'customers', 'journal_entries']);
    expect(column('SELECT module FROM custom_field_values')).toEqual(['customers']);
  });

  // Without user_roles there are no owners before or after, so comparing the counts finds no
  // change. Only the separate check for zero owners catches it.
  it.each([
    ['system_data_changed', 'CREATE TRIGGER t AFTER DELETE ON sales BEGIN DELETE FROM tax_rates; END'],
    ['rows_remain', 'CREATE TRIGGER t BEFORE DELETE ON sales BEGIN SELECT RAISE(IGNORE); END'],
    [
      'links_broken',
      'CREATE TRIGGER t AFTER DELETE ON sales BEGIN UPDATE product_serials SET sale_id = 99; END',
    ],
    ['no_owner_left', 'DELETE FROM user_roles'],
  ])('changes nothing when it fails with %s', async (key, sabotage) => {
    await sellOnCredit();
    addRow(shop.db, 'product_serials');
    shop.db.exec(sabotage);
    // Taken after the sabotage, so that only changes by the reset itself count.
    const before = till.dump();
    expect(() => reset('sales')).toThrow(
      expect.objectContaining({ code: 'reset_failed', key: `errors.data_reset.${key}` }),
    );
    expect(till.dump()).toEqual(before);
    // A rollback doesn't restore this setting; the finally block of resetTransaction does.
    expect(column('PRAGMA foreign_keys')).toEqual([1]);
  });
});
