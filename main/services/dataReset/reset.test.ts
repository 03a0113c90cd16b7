/*
 * Runs resets against a real shop with sample data and checks what is left in the tables, the
 * accounts, the backup and the sync queue. The first block goes through the owner's channels,
 * where `perform` supplies a valid confirmation that a test can spoil in one place. The second
 * calls the two functions for resets from another device directly, in the order in which the sync
 * engine does. Each test starts with a new shop, and `sampleSales` is the number of sales that an
 * untouched shop or a backup must show.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { RESET_GROUPS } from './groups.ts';
import { appliedResets } from './history.ts';
import { openedBy } from './openAccounts.ts';
import { applyRemoteReset, backUpBeforeRemoteReset } from './remote.ts';

/**
 * In the order of RESET_GROUPS, which is also the order that the announced event is compared with.
 */
const ALL = RESET_GROUPS.map(({ key }) => key);

let shop: Shop;
let till: Till;
let sampleSales: number;
beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  till = tillOf(shop);
  sampleSales = (await shop.call('demo.seed')).sales;
});
afterEach(() => shop.close());

/**
 * The blanks around the phrase are deliberate, as confirmReset trims what was typed. `changed` is
 * spread last, so it can replace any part of the confirmation and even `groups`.
 */
function perform(groups: string[], changed: Partial<ChannelInput<'dataReset.perform'>> = {}) {
  const confirmation = { phrase: ' Corner Shop ', password: SHOP_PASSWORD, acknowledged: true };
  return shop.call('dataReset.perform', { groups, ...confirmation, ...changed });
}

const salesLeft = () => till.value('SELECT COUNT(*) FROM sales');

/**
 * Opens the backup as a database of its own and read-only, so looking into it can't alter it.
 */
function salesInBackup(path: string): number | undefined {
  const copy = openDatabase(path, { readOnly: true });
  const sales = copy.prepare<{ n: number }>('SELECT COUNT(*) AS n FROM sales').get()?.n;
  copy.close();
  return sales;
}

/**
 * Puts a plain file where the backup folder should be. Nothing can be created inside a file, so
 * each later backup fails.
 */
async function breakBackupFolder() {
  const directory = join(shop.folder, 'a file');
  writeFileSync(directory, '');
  await shop.call('settings.update', { backup: { directory } });
}

describe('the owner’s reset', () => {
  it('keeps the stock, and no loss or gain is booked once that is what the shop really has', async () => {
    const sample = till.value(`SELECT product_id FROM inventory_levels WHERE quantity > 0 LIMIT 1`);
    const [own, counted] = [await till.product(), await till.product()];
    await till.openShifts(['owner']);
    await till.sell([till.line(own, 9)], [till.pay('cash', 9000)]);
    const buyer = buyerOf(shop);
    await buyer.receive(await buyer.order([{ product_id: own.id, quantity: 2, unit_cost: 900 }]), [2]);
    // Runs a stock count from start to end. Whether it is an opening count is asked each time,
    // because the reset in between may change the answer. The runner must be idle before the next
    // step relies on the counted quantity.
    const count = async (counted_quantity: number) => {
      const product_ids = [counted.id];
      const is_opening = (await shop.call('inventory.isFirstCount', { product_ids }))?.were_there;
      const begun = await shop.call('inventory.startCount', { kind: 'cycle', product_ids, is_opening });
      const items = begun.items.map(({ id }) => ({ id, counted_quantity }));
      await shop.call('inventory.saveCountItems', { count_id: begun.id, items });
      await shop.call('inventory.runCount', { id: begun.id });
      await shop.app.countRunner.idle();
    };
    await count(9);
    const suggested = async () => (await shop.call('purchasing.reorderSuggestions')).map(({ name }) => name);
    const soldADay = async () =>
      (await shop.call('inventory.stockHistory', { productId: own.id, from: today(), to: today() })).per_day;
    // Nine pieces sold within the one day asked for make 9 a day. Once the sales are cleared, the
    // rate is 0 and the product is no longer suggested for reordering.
    expect([await suggested(), await soldADay()]).toEqual([expect.arrayContaining([own.name]), 9]);
    await perform(['sales', 'shifts', 'purchasing']);
    expect(await suggested()).not.toContain(own.name);
    expect(await soldADay()).toBe(0);
    const set = (product_id: number, quantity: number) =>
      shop.call('inventory.adjust', { product_id, quantity, set_to: true, reason: 'adjustment' });
    // The first corrections after the reset tell what the shop really has. They must not reach
    // account 5100, though they change the quantities.
    await set(own.id, 10);
    await set(sample, 0);
    await count(4);
    // Fixes the cost at 600 after the delivery at 900, so the loss at the end of the test has a
    // known value.
    await shop.call('products.save', { id: own.id, name: own.name, cost_price: 600, selling_price: 1000 });
    expect(till.ledger()).not.toHaveProperty('5100');
    await till.openShifts(['owner']);
    await till.sell([till.line(own, 1)], [till.pay('cash', 1000)]);
    // From here on a correction is a real loss: 10 pieces less 1 sold leave 9, and setting them to
    // 8 books one piece at 600.
    await set(own.id, 8);
    expect(till.ledger()).toMatchObject({ 5100: 600 });
    assertConsistent(shop.db);
  });

  // Each group is cleared alone and then all together, since a group may leave behind rows that
  // only cause trouble when its neighbours stay.
  it.each([...ALL.map((key) => ({ groups: [key] })), { groups: ALL }])(
    'of $groups leaves a backup and a shop that can sell',
    async ({ groups }) => {
      await till.customer({ owed_before: 5000 });
      // Some groups bring others with them, and a reset is refused if its plan would add any. The
      // groups are therefore taken from the preview: "products" alone becomes "stock" and
      // "products".
      const { plan } = await shop.call('dataReset.preview', { groups });
      const { backup } = await perform(plan!.groups);
      expect(salesInBackup(backup)).toBe(sampleSales);
      // Signs in without a session, which shows that the owner's account and password outlast even
      // a reset of the staff.
      await shop.call('auth.loginPassword', { username: 'owner', password: SHOP_PASSWORD }, { as: null });
      await till.openShifts(['owner']);
      await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
      assertConsistent(shop.db);
    },
  );

  // Debit less credit, so goods and debts owed to the shop are positive, while income and capital
  // are negative. It goes by the account a line is on now, not by the code it was posted as.
  const balance = (code: string) =>
    till.value(
      'SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE a.code = ?',
      code,
    );

  it('of the sales takes them out of the accounts, where Inventory is the stock that is left', async () => {
    // The variant costs 300 more than its product. Valuing the stock by the product's cost alone
    // would give a wrong sum, which the test would notice.
    await till.variant(await till.product({ cost_price: 600 }), 'Large', { cost_price: 900 });
    await perform(['sales']);
    const atProductCost = till.value(
      'SELECT ROUND(TOTAL(l.quantity * p.cost_price)) FROM inventory_levels l JOIN products p ON p.id = l.product_id',
    );
    // The query counts the variant's ten pieces at 600 instead of 900, so 10 × 300 = 3000 is
    // missing from it.
    const held = atProductCost + 10 * 300;
    expect(held).toBeGreaterThan(0);
    // What is left is the stock against opening capital. Income, cost of sales and customers'
    // debts go to zero with the sales.
    expect(['1200', '3000', '4000', '5000', '1100'].map(balance)).toEqual([held, -held, 0, 0, 0]);
    // The expenses of the sample data stay.
    expect(till.value(`SELECT COUNT(*) FROM journal_entries WHERE reference_type = 'expense'`)).toBe(2);
  });

  it('of the sales counts the stock once that is on two accounts, since the shop chose another', async () => {
    await shop.call('settings.update', { modules: { accounting: true } });
    await shop.call('accounting.saveAccount', { code: '1290', name: 'Goods', type: 'asset' });
    // From now on stock is posted to 1290, while the value of the sample goods was posted before
    // the change. The reset has to look at both accounts.
    await shop.call('accounting.saveMapping', { mapping: { 1200: '1290' } });
    await till.product({ cost_price: 600 });
    await perform(['sales']);
    const held = till.value(
      'SELECT ROUND(TOTAL(l.quantity * p.cost_price)) FROM inventory_levels l JOIN products p ON p.id = l.product_id',
    );
    // Only the sum matters here. If the reset valued the whole stock on one account and left the
    // old value on the other, the sum would exceed `held`.
    expect(balance('1200') + balance('1290')).toBe(held);
  });

  it('of the accounts opens them with what the records say, and an older sale can still be voided', async () => {
    // Of 700 in tax, 200 has been paid over, so the new accounts must open with 500 still owed on
    // 2410.
    const run_id = addRow(shop.db, 'payroll_runs', { status: 'posted', tax_total: 700 });
    addRow(shop.db, 'payroll_remittances', { run_id, kind: 'paye', amount: 200 });
    await till.openShifts(['owner']);
    const product = await till.product();
    const customer_id = await till.customer();
    const sold = await till.sell([till.line(product, 2)], [till.pay('cash', 500)], { customer_id });
    await perform(['finance']);
    const accounts = ['1000', '1100', '2410', '4000', '5000'];
    // Two pieces at 1000 less 500 paid leave the customer owing 1500. The opening takes this from
    // the sale's record, while income and cost start at zero.
    expect(accounts.map(balance)).toEqual([0, 1500, -500, 0, 0]);
    const stock = balance('1200');
    await till.voidSale(sold.sale.id);
    // Voiding reverses the whole sale, though its first entry is gone: 500 goes back out of the
    // cash, the debt of 1500 ends, and 2000 of income and 1200 of cost are taken back from zero.
    expect(accounts.map(balance)).toEqual([-500, 0, -500, 2000, -1200]);
    expect(balance('1200')).toBe(stock + 1200);
  });

  it.each(['before', 'after'])(
    'of the customers takes their debts off the account that the shop chose %s moving them there by hand',
    async (when) => {
      await shop.call('settings.update', { modules: { accounting: true } });
      await till.openShifts(['owner']);
      // Sold without any payment, so the full price becomes the customer's debt.
      await till.sell([till.line(await till.product())], [], { customer_id: await till.customer() });
      // The new accounts open with what is owed, without the sales behind it.
      await perform(['finance']);
      const owed = balance('1100');
      expect(owed).toBeGreaterThan(0);
      await shop.call('accounting.saveAccount', { code: '1190', name: 'Our customers', type: 'asset' });
      const choose = () => shop.call('accounting.saveMapping', { mapping: { 1100: '1190' } });
      if (when === 'before') await choose();
      // Moves the debt by hand: 1190 receives what 1100 gives up. No sale or customer record knows
      // of this entry, so the reset can't find the debt through them.
      const lines = [
        { account: '1190', debit: owed },
        { account: '1100', credit: owed },
      ];
      await shop.call('accounting.postManual', { memo: 'New account', lines });
      if (when === 'after') await choose();
      // Both groups are named because clearing customers forces the sales to go too, and a plan
      // that adds a group is refused.
      await perform(['sales', 'customers']);
      expect(['1100', '1190'].map(balance)).toEqual([0, 0]);
    },
  );

  it.each([true, false])(
    'of the sales clears debts from the account too that they were moved to by hand (chosen for them: %s)',
    async (chosen) => {
      await shop.call('settings.update', { modules: { accounting: true } });
      await till.openShifts(['owner']);
      const before = balance('1100');
      await till.sell([till.line(await till.product())], [], { customer_id: await till.customer() });
      const owed = balance('1100');
      expect(owed).toBe(before + 1000);
      await shop.call('accounting.saveAccount', { code: '1190', name: 'Old debts', type: 'asset' });
      const lines = [
        { account: '1190', debit: owed },
        { account: '1100', credit: owed },
      ];
      await shop.call('accounting.postManual', { memo: 'Old debts', lines });
      if (chosen) await shop.call('accounting.saveMapping', { mapping: { 1100: '1190' } });
      const { result } = await perform(['sales']);
      // Without the sale's lines, the entry made by hand would leave 1100 at minus `owed` and 1190
      // at plus `owed`. The reset has to offset both, whichever account is chosen for debts.
      expect(['1100', '1190'].map(balance)).toEqual([0, 0]);
      // The offsets are debit less credit. With nothing owed before the sale, that is 1000 on 1100
      // and -1000 on 1190.
      expect(openedBy(shop.ctx(null), result.reset_id).moved).toEqual({ 1100: owed, 1190: -owed });
    },
  );

  it('of the customers switches off the promotions of a group, for computers that join later too', async () => {
    const customer_group_id = await shop.call('customerGroups.save', { name: 'Staff' });
    const name = 'Half for staff';
    await shop.call('promotions.save', { name, kind: 'percentage', value: 50, customer_group_id });
    // Saving the promotion may have queued it as active. With the queue emptied, what is found
    // below comes from the reset.
    shop.db.exec('DELETE FROM sync_queue');
    await perform(['sales', 'customers']);
    const state = 'SELECT is_active, customer_group_id FROM promotions WHERE name = ?';
    // The link to the cleared group becomes NULL, so nothing would limit the discount to staff any
    // longer. That is why the promotion has to be off as well.
    expect(shop.db.prepare(state).get(name)).toEqual({ is_active: 0, customer_group_id: null });
    expect(
      till.value(`SELECT payload_json ->> 'is_active' FROM sync_queue WHERE entity = 'promotions'`),
    ).toBe(0);
  });

  // A group price links a customer group to a product. Neither side may drag in the other, or
  // clearing customers would take the catalogue too.
  it('of the customers keeps a catalogue in which a group has a price of its own', async () => {
    const group_id = await shop.call('customerGroups.save', { name: 'Resellers' });
    addRow(shop.db, 'customer_group_prices', {
      group_id,
      product_id: await till.product().then((p) => p.id),
    });
    const plan = async (group: string) =>
      (await shop.call('dataReset.preview', { groups: [group] })).plan?.groups;
    expect([await plan('customers'), await plan('products')]).toEqual([
      ['sales', 'customers'],
      ['stock', 'products'],
    ]);
  });

  it('of the staff keeps their shifts in the list', async () => {
    await till.openShifts(['cashier']);
    await perform(['staff']);
    // The shift outlives its cashier, so the list must still show it, with no name.
    expect((await shop.call('cash.shifts', {})).rows).toMatchObject([{ status: 'open', cashier_name: null }]);
  });

  it('is logged, announced and remembered, and offers the sample data again', async () => {
    // Signs in a person whom the reset of the staff deletes. The session must end with it, which
    // is checked below.
    shop.app.setSession(buildSessionUser(shop.db, till.personId('cashier')));
    const { result, backup, cloud } = await perform(ALL);
    const { reset_id, total } = result;
    expect(cloud).toBeNull();
    // One action in the whole log: the older entries are cleared, and the entry on the reset is
    // written afterwards.
    expect(till.value('SELECT group_concat(action) FROM audit_logs')).toBe('data.reset');
    expect(shop.platform.sent).toContainEqual({
      channel: 'event.dataReset',
      payload: { reset_id, groups: ALL, here: true },
    });
    expect(shop.app.session).toBeNull();
    expect(await shop.call('dataReset.status')).toMatchObject({
      last: { reset_id, rows: total, backup, cloud: false },
    });
    // The reset may come back to the computer that made it. Its id is already marked as applied,
    // so nothing is cleared a second time.
    expect(applyRemoteReset(shop.ctx(null), { reset_id, groups: ALL, by: null })).toBeNull();
    expect(await shop.call('demo.seed')).toMatchObject({ sales: sampleSales });
  });

  // Each case spoils one part and leaves the rest valid, so the error shows which check refused.
  // The phrase is compared with its capitals. For "sales" twice the plan adds nothing, but has one
  // group where two were asked for.
  it.each([
    [{ acknowledged: false }, 'not_acknowledged'],
    [{ phrase: 'corner shop' }, 'phrase_mismatch'],
    [{ password: '1111' }, 'wrong_password'],
    [{ groups: ['products'] }, 'plan_changed'],
    [{ groups: ['sales', 'sales'] }, 'plan_changed'],
    // As many keys as the plan has, but "stock" was never shown.
    [{ groups: ['products', 'products'] }, 'plan_changed'],
  ])('with %j changes nothing', async (changed, key) => {
    const before = till.dump();
    await expect(perform(['sales'], changed)).rejects.toMatchObject({ key: `errors.data_reset.${key}` });
    expect(till.dump()).toEqual(before);
  });

  // The owner can mend the folder and try again, so here a failed backup stops the reset. One from
  // another device goes ahead regardless.
  it('deletes nothing without a backup', async () => {
    await breakBackupFolder();
    await expect(perform(ALL)).rejects.toMatchObject({
      code: 'backup_failed',
      key: 'errors.data_reset.backup_failed',
    });
    expect(salesLeft()).toBe(sampleSales);
  });

  it('is closed to whoever only manages the settings', async () => {
    const role_id = till.value(`SELECT id FROM roles WHERE code = 'cashier'`);
    addRow(shop.db, 'role_permissions', { role_id, permission_code: 'settings.manage' });
    // Everything else in the request is valid, so only the missing ownership can be the reason for
    // the refusal.
    const request = { groups: ALL, phrase: 'Corner Shop', password: SHOP_PASSWORD, acknowledged: true };
    for (const channel of ['dataReset.preview', 'dataReset.perform', 'dataReset.status'] as const) {
      await expect(shop.call(channel, request, { as: 'cashier' })).rejects.toMatchObject({
        key: 'errors.data_reset.owner_only',
      });
    }
  });
});

describe('a reset from another device', () => {
  // The second group is unknown here. It is dropped, and the sales are cleared all the same.
  const reset = { reset_id: 'r1', groups: ['sales', 'of a newer version'], by: 'ada' };
  async function receive(received = reset) {
    await backUpBeforeRemoteReset(shop.ctx(null), received);
    return applyRemoteReset(shop.ctx(null), received);
  }

  it('is backed up and applied once, however often it is listed', async () => {
    expect(await receive()).toMatchObject({ groups: ['sales'] });
    await till.openShifts(['owner']);
    await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
    expect(await receive()).toBeNull();
    // The one sale was made after the reset. Were the reset applied again, it would be gone.
    expect(salesLeft()).toBe(1);
    const backups = await shop.call('backup.list');
    // A second backup would show up here with one sale in it. An id that is already applied is
    // skipped before the backup, too.
    expect(backups.map(({ kind, path }) => [kind, salesInBackup(path)])).toEqual([
      ['pre_reset', sampleSales],
    ]);
  });

  it('is applied even when the backup fails', async () => {
    await breakBackupFolder();
    await receive();
    expect(salesLeft()).toBe(0);
  });

  it('is tried again after a failure', async () => {
    // The audit entry is the last step, when the sales are already deleted and the id is marked.
    // Failing there shows that both are rolled back; a mark left behind would make the next
    // attempt return null.
    shop.db.exec(
      `CREATE TRIGGER full BEFORE INSERT ON audit_logs BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
    );
    await expect(receive()).rejects.toThrow('disk full');
    expect([salesLeft(), appliedResets(shop.ctx())]).toEqual([sampleSales, []]);
  });

  it('that names no known group is only noted, among the last hundred', async () => {
    // Sends 101 resets, r0 to r100. Each is noted before its groups are looked at, and the oldest,
    // r0, drops out of the list.
    for (let n = 0; n <= 100; n++) await receive({ reset_id: `r${n}`, groups: ['unknown'], by: 'ada' });
    expect(appliedResets(shop.ctx())).toEqual(Array.from({ length: 100 }, (_, n) => `r${n + 1}`));
    expect(salesLeft()).toBe(sampleSales);
  });
});
