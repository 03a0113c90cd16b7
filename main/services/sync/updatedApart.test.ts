/*
 * Tests two computers of one business that run different versions of the program. The second is
 * made older by dropping columns from its database, or by stripping a field from what it has
 * queued. Both then work and sync, and the tests check that the older one neither erases what it
 * doesn't know nor keeps the others from understanding it. Both tests share `apart`, which the
 * hook closes after each.
 */
import { afterEach, expect, test } from 'vitest';
import { updateRow } from '../../db/rows.ts';
import { restaurantOf } from '../../testing/restaurant.ts';
import type { Shop } from '../../testing/shop.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { upgradeDatabase } from '../restore/upgradeDatabase.ts';
import { forgetSenderSyncState } from './broughtInCopy.ts';

/**
 * Each test has to assign this before anything else can fail, since the hook closes whatever it
 * holds.
 */
let apart: TwoComputers;
afterEach(() => apart.business.close());

/** What the program of the second computer doesn't know yet. */
const NEWER = {
  sale_items: ['own_discount'],
  restaurant_order_items: ['offers', 'ordered_at'],
};

/**
 * One row with both lists, so that a single comparison covers them. It can only run where the
 * columns exist: on the second computer that is after its update.
 */
const FACTS = `SELECT
  (SELECT json_group_array(own_discount) FROM sale_items) AS sold,
  (SELECT json_group_array(json_array(offers, ordered_at)) FROM restaurant_order_items) AS ordered`;

/**
 * The edit goes through `updateRow` and not plain SQL, because it has to reach the other computer
 * with the next sync.
 */
const addNotes = (till: Shop, note: string) => {
  for (const table of ['sales', 'restaurant_orders'] as const) {
    const { id } = till.db.prepare(`SELECT id FROM ${table}`).get()!;
    updateRow(till.ctx(), table, Number(id), { note });
  }
};

// The cases differ in how the second computer gets its columns back; all that comes before is the
// same for each.
test.each<{
  follows: string;
  keepsHistory: boolean;
  /** A new computer reads everything, also what was removed here for good. */
  isNew?: true;
  update: (till: Shop) => void;
}>([
  {
    follows: 'reads them again, though its update was interrupted',
    keepsHistory: true,
    // Without its row, migration 147 runs a second time and stops at a column that is already
    // there, which stands for the interruption. The row is put back with its own values, so that
    // the next upgrade gets through.
    update({ db }) {
      const done = db.prepare('DELETE FROM schema_migrations WHERE id = 147 RETURNING *').get()!;
      expect(() => upgradeDatabase(db)).toThrow('duplicate column');
      db.prepare('INSERT INTO schema_migrations (id, name, applied_at) VALUES (?, ?, ?)').run(
        ...[done.id!, done.name!, done.applied_at!],
      );
      upgradeDatabase(db);
    },
  },
  {
    follows: 'edits them and is updated once more before it has read them again',
    keepsHistory: false,
    // The edit falls between two upgrades, before any sync. Dropping `cost_set_at` makes the
    // database lack a column once more when the second upgrade starts.
    update(till) {
      upgradeDatabase(till.db);
      addNotes(till, 'Edited without a network');
      till.db.exec('ALTER TABLE products DROP COLUMN cost_set_at');
      upgradeDatabase(till.db);
    },
  },
  {
    follows: 'is replaced by a new one that starts with its backup',
    keepsHistory: false,
    isNew: true,
    // The same database plays the new computer. Having forgotten its sync state, it also reads the
    // product again that it had purged, hence the count of 1 at the end.
    update({ db }) {
      forgetSenderSyncState(db, { keepUnsent: true });
      upgradeDatabase(db);
    },
  },
])(
  'a computer that is updated days after another one takes nothing from its records, and $follows',
  async ({ keepsHistory, isNew, update }) => {
    apart = await openTwoComputers();
    const { business, afterSync } = apart;
    business.cloud.sync.options.keepsHistory = keepsHistory;
    const [office, till] = apart.computers;
    const house = await restaurantOf(office);
    await office.call('promotions.save', {
      name: 'Happy hour',
      kind: 'percentage',
      value: 50,
      product_id: house.beer.id,
    });
    const mistake = await house.dish({ name: 'Mistake', opening_stock: 0 });
    await office.call('products.delete', { id: mistake.id });
    await business.settle();
    const mistakes = () => apart.tills[1].value(`SELECT COUNT(*) FROM products WHERE name = 'Mistake'`);
    // Looked up on the second computer, as ids may differ between the two.
    const id = apart.tills[1].value(`SELECT id FROM products WHERE name = 'Mistake'`);
    await till.call('records.purge', { entity: 'products', id, reason: 'Made by mistake' });
    // Dropped before the order and the sale are made, so that these arrive where there is no place
    // for the discount, the offers or the time.
    for (const [table, columns] of Object.entries(NEWER))
      for (const column of columns) till.db.exec(`ALTER TABLE ${table} DROP COLUMN ${column}`);

    await house.open(await house.table('A'), house.beer);
    await house.till.sell(
      [{ ...house.till.line(house.burger, 2), discount_amount: 300 }],
      [house.till.pay('cash', 1700)],
    );
    // Taken before the sync, as the measure for both later comparisons.
    const facts = office.db.prepare(FACTS).get()!;
    expect(JSON.parse(String(facts.sold))).toEqual([300]);
    await business.settle();
    // The older computer now sends the same sale and order back. The office has to take the note
    // and still keep its discount of 300.
    addNotes(till, 'Ada was here');
    await business.settle();
    expect(office.db.prepare('SELECT note FROM sales').get()).toEqual({ note: 'Ada was here' });
    expect(office.db.prepare(FACTS).get()).toEqual(facts);

    till.db.exec('ALTER TABLE products DROP COLUMN cost_set_at');
    update(till);
    expect(await afterSync(FACTS)).toEqual(facts);
    expect(mistakes()).toBe(isNew ? 1 : 0);
  },
);

test('a payment that a computer with an older version has taken back is voided on the others too', async () => {
  apart = await openTwoComputers();
  const { business, computers, tills } = apart;
  const [office, till] = computers;
  const customer_id = await tills[0].customer({ credit_limit: 5000 });
  await tills[0].sell([tills[0].line(await tills[0].product())], [], { customer_id });
  const payment_method_id = tills[0].methodId('transfer');
  await office.call('customers.receivePayment', { customer_id, amount: 1000, payment_method_id });
  await business.settle();
  const paid = 'SELECT id FROM customer_payments WHERE amount > 0';
  const authorized_by = tills[1].personId('owner');
  await till.call('payments.void', { id: tills[1].value<number>(paid), reason: 'Bounced', authorized_by });
  // Has to happen between the void and the sync, while the change still waits in the queue. It
  // leaves the payload without the reference to the voided payment.
  till.db.exec(`UPDATE sync_queue SET payload_json = json_remove(payload_json, '$.voids_uuid')
    WHERE entity = 'customer_payments'`);
  await business.settle();
  expect(await office.call('payments.get', { id: tills[0].value<number>(paid) })).toMatchObject({
    is_voided: 1,
  });
});
