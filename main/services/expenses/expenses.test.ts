/*
 * Drives the expense channels of a newly opened shop and checks what they leave in the ledger, the
 * drawer, the bank reconciliation, the sync queue and the lists. Most tests go through spend,
 * which fills in a valid expense so that a case names only what it is about, and then compare
 * balances by account code. A debit balance is positive, a credit balance negative, and an account
 * that comes to nothing is absent.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { seedExpenseCategories } from '../../db/seeds/lists.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { setBusinessSetting } from '../settings/options.ts';

/**
 * The seeded categories with ids 1 and 2 post to 6201 and 6202, which is 6200 plus the id.
 */
const RENT = 1;
const POWER = 2;

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['expenses', 'accounting'] });
  till = tillOf(shop);
});
afterEach(() => {
  // Reads the database, so it has to come before close. It covers the shop that the tests share,
  // not the synced shops that one test opens for itself.
  assertConsistent(shop.db);
  shop.close();
});

type Input = Partial<ChannelInput<'expenses.save'>> & { request_key?: string };

/**
 * The defaults make a cash expense, since no payment method is given. The result is the highest id
 * in the table, which after an edit need not be the one that was edited.
 */
async function spend(fields: Input = {}, as?: ShopPerson): Promise<number> {
  await shop.call(
    'expenses.save',
    { category_id: RENT, amount: 100, expense_date: '2026-03-10', ...fields },
    { as },
  );
  return till.value('SELECT MAX(id) FROM expenses');
}

/**
 * Lines are rounded one by one: 0.5 × 333 = 166.5 becomes 167 and 99.6 becomes 100, together 267.
 * A line without a quantity counts as one.
 */
const SPLIT = [
  { category_id: RENT, quantity: 0.5, unit_amount: 333 },
  { category_id: POWER, unit_amount: 99.6 },
];

describe('an expense', () => {
  test('debits the account of each line’s category and credits what it was paid from', async () => {
    await spend({ amount: 267, items: SPLIT, payment_method_id: till.methodId('mobile') });
    await spend({ amount: 40 });
    // Rent is 167 from the split plus 40 from the second expense. The mobile payment is credited
    // to 1010, the expense without a method to cash in 1000.
    expect(till.ledger()).toEqual({ 6201: 207, 6202: 100, 1010: -267, 1000: -40 });
    // The split line is the first use of 6202, so the account is made on the way. Its new row has
    // to wait in the sync queue, once.
    const queued = `SELECT COUNT(*) FROM sync_queue q JOIN accounts a ON a.uuid = q.entity_uuid WHERE a.code = '6202'`;
    expect(till.value(queued)).toBe(1);
  });

  test('is paid from the bank also by a shop that takes only cash at the till', async () => {
    // Transfer is switched off along with the other methods that are not cash, and must be
    // accepted all the same.
    shop.db.exec(`UPDATE payment_methods SET is_active = 0 WHERE kind <> 'cash'`);
    await spend({ payment_method_id: till.methodId('transfer') });
    expect(till.ledger()).toEqual({ 6201: 100, 1010: -100 });
  });

  // Each case breaks one rule of an otherwise valid expense. 0.4 rounds to 0, 266 is one less than
  // the lines of the split, and the drawer case fails because no shift is open.
  test.each<[Input, string]>([
    [{ amount: 0.4 }, 'errors.cash.amount_must_greater_than_zero'],
    [{ expense_date: '' }, 'errors.expenses.date_required'],
    [{ category_id: 999 }, 'errors.missing.expense_category'],
    [{ amount: 266, items: SPLIT }, 'errors.expenses.lines_add_up_linetotal_which_not'],
    [
      { items: [{ category_id: RENT, quantity: 0, unit_amount: 100 }] },
      'errors.requisitions.each_line_needs_quantity_greater_than',
    ],
    [{ items: [{ category_id: RENT, unit_amount: -1 }] }, 'errors.requisitions.line_cannot_negative_amount'],
    [{ from_drawer: true }, 'errors.expenses.open_shift_pay_expense_from_cash'],
    [{ requisition_id: 7 }, 'errors.missing.requisition'],
    [{ id: 7 }, 'errors.missing.expense'],
  ])('%j is refused and leaves nothing behind', async (fields, key) => {
    const before = till.dump();
    await expect(spend(fields)).rejects.toMatchObject({ key });
    // The whole dump is compared, so a refusal may not leave even a half-written row behind.
    expect(till.dump()).toEqual(before);
  });

  test('stands in the ledger once however often it is edited, and not at all when deleted', async () => {
    const id = await spend();
    await spend({ id, amount: 267, items: SPLIT });
    // This save has no lines, which removes the two that the one before it wrote, and it moves the
    // cost to the other category.
    await spend({ id, amount: 50, category_id: POWER });
    expect(till.ledger()).toEqual({ 6202: 50, 1000: -50 });
    expect((await shop.call('expenses.list')).rows).toMatchObject([{ amount: 50, items: [] }]);

    expect(await shop.call('expenses.delete', { id })).toMatchObject({ rows: [], sum: 0 });
    expect(till.ledger()).toEqual({});
    await expect(shop.call('expenses.delete', { id })).rejects.toMatchObject({ code: 'not_found' });
  });

  test('is corrected in the month to which it belongs, and only when a figure changes', async () => {
    // Reads November and December side by side, so that a correction that lands in the wrong month
    // shows up.
    const profits = async () => {
      const months = ['2025-11', '2025-12'].map((month) => ({ from: `${month}-01`, to: `${month}-30` }));
      const statements = months.map((month) => shop.call('accounting.profitLoss', month));
      return (await Promise.all(statements)).map(({ netProfit }) => netProfit);
    };
    const rent = { amount: 1000, expense_date: '2025-11-03' };
    const id = await spend(rent);
    // A new description changes no figure, so the ledger keeps its single entry.
    await spend({ id, ...rent, description: 'Shop rent' });
    expect(till.value('SELECT COUNT(*) FROM journal_entries')).toBe(1);
    await spend({ id, ...rent, amount: 900 });
    expect(await profits()).toEqual([-900, 0]);
    // The new date takes the 900 out of November and puts 1000 into December.
    await spend({ id, ...rent, expense_date: '2025-12-03' });
    expect(await profits()).toEqual([0, -1000]);
    await shop.call('expenses.delete', { id });
    expect(await profits()).toEqual([0, 0]);
  });

  test('that is on the bank’s statement stays there when its category is corrected, until its amount is', async () => {
    const paid = { payment_method_id: till.methodId('transfer') };
    const id = await spend(paid);
    const open = async () => (await shop.call('finance.unreconciled', {})).lines;
    const line_ids = (await open()).map((line) => line.id);
    await shop.call('finance.reconcile', {
      line_ids,
      statement_balance: -100,
      statement_date: '2026-03-31',
    });
    // The cost changes category three times and ends with power, while no bank line opens up
    // again.
    for (const category_id of [POWER, RENT, POWER]) await spend({ ...paid, id, category_id });
    expect([await open(), till.ledger()]).toEqual([[], { 6202: 100, 1010: -100 }]);
    // A new amount does touch the bank. The reconciled line of 100 stays, a debit of 100 takes it
    // back and 90 is credited anew. Those two are open, and the opening balance is still the
    // reconciled -100.
    await spend({ ...paid, id, amount: 90, category_id: POWER });
    expect(await shop.call('finance.unreconciled', {})).toMatchObject({
      opening: -100,
      lines: [{ debit: 100 }, { credit: 90 }],
    });
  });

  test('leaves the drawer once when it is sent again after a lost answer', async () => {
    await shop.call('cash.openShift', { opening_float: 1000 });
    // By then the screen may offer other places.
    for (const drawer of [1, undefined])
      await spend({ from_drawer: drawer !== undefined, drawer, request_key: 'one-press' });
    // The second send has the same key but names no drawer. It records nothing more, so 1000 - 100
    // = 900 is left.
    expect([await till.expectedCash(), till.value('SELECT COUNT(*) FROM expenses')]).toEqual([900, 1]);
  });

  test('takes out of the drawer what it is corrected to, until that is counted', async () => {
    await shop.call('cash.openShift', { opening_float: 1000 });
    const id = await spend({ from_drawer: true });
    // The number is what the drawer should then hold: the float of 1000 less the corrected amount,
    // or all of it while the expense is paid by card. The steps build on each other. The last one
    // names no method, so it is cash again and comes out of the same drawer.
    const corrections: [Input, number][] = [
      [{ amount: 150 }, 850],
      [{ amount: 15, description: 'One zero too many' }, 985],
      [{ amount: 15, payment_method_id: till.methodId('card') }, 1000],
      [{ amount: 20 }, 980],
    ];
    for (const [fields, expected] of corrections) {
      await spend({ id, ...fields });
      const cash = till.ledger()['1000'] ?? 0;
      // The float itself is not in the ledger, so cash there is what the drawer holds minus 1000.
      expect([await till.expectedCash(), cash]).toEqual([expected, expected - 1000]);
      const { report } = await shop.call('cash.currentShift');
      expect(report!.expenseList).toHaveLength(fields.payment_method_id ? 0 : 1);
    }
    await shop.call('expenses.delete', { id });
    expect([await till.expectedCash(), till.ledger()]).toEqual([1000, {}]);

    // Asking for the drawer has no effect when the method is not cash.
    await spend({ from_drawer: true, payment_method_id: till.methodId('card') });
    const { report } = await shop.call('cash.currentShift');
    expect(report).toMatchObject({ expectedCash: 1000, expenseList: [] });
  });
});

// Each case gets the id of the wrong expense and a function that counts the drawer, and differs in
// how it repairs the expense and whether the count comes first. All four end with a single expense
// of 500.
test.each<[string, (id: number, count: () => Promise<unknown>) => Promise<unknown>]>([
  ['corrected before the drawer is counted', (id, count) => spend({ id, amount: 500 }).then(count)],
  ['corrected after it was counted', (id, count) => count().then(() => spend({ id, amount: 500 }))],
  [
    'deleted before the drawer is counted',
    (id, count) =>
      shop
        .call('expenses.delete', { id })
        .then(() => spend({ amount: 500, from_drawer: true }))
        .then(count),
  ],
  [
    'deleted after it was counted',
    async (id, count) => {
      await spend({ amount: 500, from_drawer: true });
      await count();
      await shop.call('expenses.delete', { id });
    },
  ],
])('an expense typed wrong and %s leaves the cash that was counted in the ledger', async (_, putRight) => {
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const wrong = await spend({ amount: 5000, from_drawer: true });
  // The count of 9500 is the float less the true 500. In the cases that count first, the wrong
  // 5000 is still in the expected cash, so the repair has to correct the closed shift as well to
  // bring its difference to 0.
  await putRight(wrong, () => shop.call('cash.closeShift', { actual_cash: 9500 }));
  expect(till.ledger()).toEqual({ 6201: 500, 1000: -500 });
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 9500, difference: 0 });
});

test('an expense that was forgotten may be why its drawer was short', async () => {
  const day = today();
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: 'cashier' });
  const authorized_by = await till.approval('cash.override_difference');
  const counted = { actual_cash: 8000, authorized_by };
  const { shift } = await shop.call('cash.closeShift', counted, { as: 'cashier' });
  const wages = { amount: 2000, expense_date: day };
  const id = await spend({ ...wages, explains_shortage: shift.id });
  // The count had already taken the missing 10,000 - 8000 = 2000 out of cash. The expense that
  // explains it moves the cost to 6201 and must not take a second 2000.
  expect(till.ledger()).toEqual({ 6201: 2000, 1000: -2000 });
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 8000, difference: 0 });
  await spend({ ...wages, amount: 5 });
  await shop.call('expenses.delete', { id });
  // Without its explanation the shortage is back in 6100. The 5 was not tied to the shift and
  // stays where it is.
  expect(till.ledger()).toEqual({ 6100: 2000, 6201: 5, 1000: -2005 });
  // It was something else that the drawer had paid.
  await spend({ ...wages, amount: 1500, explains_shortage: shift.id });
  // Of the missing 2000, 1500 is now explained and 500 remains a shortage. 6201 holds 1500 + 5,
  // and cash has not moved.
  expect(till.ledger()).toEqual({ 6100: 500, 6201: 1505, 1000: -2005 });
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 8500, difference: -500 });
});

test('nobody hides what their drawer lacked in an expense unless they may approve a difference', async () => {
  // The role can enter expenses and run a shift, but lacks the permission to approve a difference.
  await addRole(shop, 'clerk', ['cash.shift', 'expense.create', 'expense.view']);
  const clerk = 'clerk' as ShopPerson;
  await shop.call('cash.openShift', { opening_float: 10_000 }, { as: clerk });
  const id = await spend({ from_drawer: true, expense_date: today() }, clerk);
  await shop.call('cash.closeShift', { actual_cash: 9800 }, { as: clerk });
  const shifts = async () => (await shop.call('cash.shifts')).rows;
  const counted = await shifts();
  expect(counted).toMatchObject([{ expected_cash: 9900, difference: -100 }]);
  // Raising the expense from 100 to 200 would explain the missing 100 exactly. The shift must keep
  // its expected 9900 and its difference of -100 all the same, and cash stays 200 down, as it was
  // counted.
  await spend({ id, amount: 200, expense_date: today() }, clerk);
  expect([await shifts(), till.ledger()['1000']]).toEqual([counted, -200]);
});

test('an expense that was entered as paid by the bank, or out of the safe, can turn out to be paid from a drawer', async () => {
  const expense_date = today();
  await shop.call('cash.openShift', { opening_float: 10_000 });
  const fuel = await spend({ expense_date, payment_method_id: till.methodId('transfer') });
  // The edit names no method, which makes it cash, and from_drawer then finds the open shift. The
  // 100 leaves the drawer instead of the bank.
  await spend({ id: fuel, expense_date, from_drawer: true });
  expect([await till.expectedCash(), till.ledger()]).toEqual([9900, { 6201: 100, 1000: -100 }]);

  const wages = { amount: 2000, expense_date };
  const id = await spend({ ...wages, payment_method_id: till.methodId('transfer') });
  // After the fuel 9900 is expected, so a count of 7900 is short by just the 2000 of the wages.
  // The next save ties them to this closed shift.
  const { shift } = await shop.call('cash.closeShift', { actual_cash: 7900 });
  await spend({ ...wages, id, explains_shortage: shift.id });
  expect(till.ledger()).toEqual({ 6201: 2100, 1000: -2100 });
  expect((await shop.call('cash.shifts')).rows[0]).toMatchObject({ expected_cash: 7900, difference: 0 });
});

test('an expense that is paid from the drawer later costs its own month, and leaves each day the cash that was counted', async () => {
  await shop.call('cash.openShift', { opening_float: 1000 });
  // The balance of cash at the end of a day, from the entries dated up to and including it.
  const cashOn = (day: string) =>
    till.value(
      `SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
       WHERE l.posted_as = '1000' AND e.entry_date <= ?`,
      day,
    );
  const profit = async (from: string, to: string) =>
    (await shop.call('accounting.profitLoss', { from, to })).netProfit;
  const id = await spend({ from_drawer: true });
  // The cost belongs to March, but the cash left a drawer that was opened today. Cash on the tenth
  // must therefore stay as it was, and the 100 is missing only as of today.
  expect([cashOn('2026-03-10'), cashOn(today())]).toEqual([0, -100]);
  await spend({ id, amount: 150, expense_date: '2026-03-12' });
  expect([cashOn('2026-03-12'), cashOn(today())]).toEqual([0, -150]);
  expect(await profit('2026-03-01', '2026-03-31')).toBe(-150);
  expect(await profit('2026-04-01', today())).toBe(0);
  await shop.call('expenses.delete', { id });
  // Deletion has to undo both sides, the cost in March and the cash of today.
  expect([cashOn('2026-03-12'), cashOn(today())]).toEqual([0, 0]);
  expect(await profit('2026-03-01', '2026-03-31')).toBe(0);
});

describe('the list', () => {
  test('finds split lines by category, takes % literally, and totals all pages', async () => {
    await spend({ amount: 267, items: SPLIT, description: '50% deposit' });
    await spend({ amount: 5, description: '50 bags', expense_date: '2026-03-11' });
    const amounts = async (query: ChannelInput<'expenses.list'>) => {
      const { rows, sum } = await shop.call('expenses.list', query);
      return [rows.map(({ amount }) => amount), sum];
    };
    // The latest date comes first, so the page holds the 5, while the sum covers both expenses.
    expect(await amounts({ pageSize: 1 })).toEqual([[5], 272]);
    expect(await amounts({ sort: 'amount', dir: 'desc' })).toEqual([[267, 5], 272]);
    // Only 100 of the split is power, yet the expense is listed and summed with its full 267.
    expect(await amounts({ categoryId: POWER })).toEqual([[267], 267]);
    // As a wildcard, the % would match the 50 bags too.
    expect(await amounts({ search: '50%' })).toEqual([[267], 267]);
    expect(await amounts({ from: '2026-03-11', to: '2026-03-11' })).toEqual([[5], 5]);
  });

  test('hides other people’s expenses from somebody who sees only their own, also by id', async () => {
    const permissions = ['expense.view', 'expense.create', 'expense.delete'];
    await shop.call('roles.save', { code: 'spender', name: 'Spender', permissions });
    // Replaces the cashier's role by one that has just the three permissions above.
    shop.db.exec(`UPDATE user_roles SET role_id = (SELECT id FROM roles WHERE code = 'spender')
      WHERE user_id = ${till.personId('cashier')}`);
    const id = await spend();
    await spend({ amount: 7 }, 'cashier');
    expect(await shop.call('expenses.list', {}, { as: 'cashier' })).toMatchObject({ total: 1, sum: 7 });
    await expect(spend({ id }, 'cashier')).rejects.toMatchObject({ code: 'forbidden' });
    await expect(shop.call('expenses.delete', { id }, { as: 'cashier' })).rejects.toMatchObject({
      code: 'forbidden',
    });
  });
});

describe('a category', () => {
  const named = async (name: string) =>
    (await shop.call('expenses.manageCategories')).find((category) => category.name === name);

  test('never shares its account with the category that has the same id on another till', async () => {
    // 6201 is spoken for by a category that this till does not have. Rent therefore moves on to
    // 6202, and power, whose own code that would be, to 6203. The third expense finds rent's
    // account again, which makes 200.
    setBusinessSetting(shop.ctx(), 'expenses.category_accounts', { 'made-elsewhere': '6201' });
    await spend();
    await spend({ category_id: POWER, amount: 5 });
    await spend();
    expect(till.ledger()).toEqual({ 6202: 200, 6203: 5, 1000: -205 });
  });

  test('has an account of its own, also when two computers gave the same code to two categories', async () => {
    const business = await openSyncedShops(2, { modules: ['expenses', 'accounting'] });
    try {
      const tills = business.shops.map(tillOf);
      // The tills have not exchanged anything yet, so neither can see which code the other gives
      // to its new category.
      for (const [index, name] of ['Diesel', 'Guards'].entries()) {
        const one = business.shops[index]!;
        await one.call('expenses.saveCategory', { name });
        const category_id = tills[index]!.value('SELECT MAX(id) FROM expense_categories');
        const payment_method_id = tills[index]!.methodId('cash');
        await one.call('expenses.save', {
          category_id,
          amount: 1000 * (index + 1),
          payment_method_id,
          expense_date: '2026-03-10',
        });
      }
      await business.settle();
      // Both computers must end up with two separate accounts, each with its own name and amount.
      for (const { db } of business.shops) {
        const spent = db.prepare(`SELECT a.name, SUM(l.debit) AS spent FROM journal_lines l
          JOIN accounts a ON a.id = l.account_id WHERE l.debit > 0 GROUP BY a.id ORDER BY a.name`);
        expect(spent.all().map(Object.values)).toEqual([
          ['Diesel', 1000],
          ['Guards', 2000],
        ]);
      }
    } finally {
      await business.close();
    }
  });

  test('follows its account to a new code', async () => {
    const first = await spend();
    const id = till.value(`SELECT id FROM accounts WHERE code = '6201'`);
    await shop.call('accounting.saveAccount', { id, code: '6150', name: 'Rent', type: 'expense' });
    await spend({ id: first, description: 'Nothing but a new text' });
    await spend();
    // The account is looked up by its uuid before its code, so the second expense finds it under
    // 6150, and no new 6201 is made.
    expect(till.ledger()).toEqual({ 6150: 200, 1000: -200 });
    // The edit that changed only the text posts nothing, although the code had changed by then:
    // two expenses, two entries.
    expect(till.value('SELECT COUNT(*) FROM journal_entries')).toBe(2);
  });

  test('beyond the range of codes posts to operating expenses', async () => {
    shop.db.exec(
      `INSERT INTO expense_categories (id, name, uuid) VALUES (799, 'Last', 'a'), (800, 'Beyond', 'b')`,
    );
    // 6200 + 799 = 6999 is the last code of the range. 6200 + 800 lies beyond it, so no code is
    // found and the amount goes to 6000.
    await spend({ category_id: 799 });
    await spend({ category_id: 800 });
    expect(till.ledger()).toEqual({ 6999: 100, 6000: 100, 1000: -200 });
  });

  test('comes back from the archive under its name in any case, and a rename can’t take another’s', async () => {
    await shop.call('expenses.saveCategory', { id: RENT, name: 'Électricité', is_active: false });
    expect(await shop.call('expenses.categories')).not.toContainEqual(expect.objectContaining({ id: RENT }));
    await expect(
      shop.call('expenses.saveCategory', { id: POWER, name: 'ÉLECTRICITÉ' }),
    ).rejects.toMatchObject({
      key: 'errors.expenses.there_already_category_called_input_name',
    });
    // Outer spaces and case do not count, not even for accented letters. This finds the archived
    // category and makes it active again instead of adding a second one.
    await shop.call('expenses.saveCategory', { name: ' électricité ' });
    expect(await named('Électricité')).toMatchObject({ id: RENT, is_active: 1 });
  });

  test('can be added again, and seeded again, under the name that a renamed one had', async () => {
    await shop.call('expenses.saveCategory', { id: RENT, name: 'Lease' });
    await shop.call('expenses.saveCategory', { id: POWER, name: 'Power' });
    await shop.call('expenses.saveCategory', { name: 'Rent' });
    seedExpenseCategories(shop.db);
    // The renamed category keeps its uuid, so the new one under the old name gets the same uuid
    // with -2 added.
    expect((await named('Rent'))?.uuid).toBe(`${(await named('Lease'))?.uuid}-2`);
  });

  test('takes its ledger account along when it is renamed, unless that was given a name of its own', async () => {
    const account = () => till.value(`SELECT name FROM accounts WHERE code = '6201'`);
    await spend();
    await shop.call('expenses.saveCategory', { id: RENT, name: 'Lease' });
    expect(account()).toBe('Lease');
    // A name that differs from the category's counts as the account's own, so the rename that
    // follows leaves it alone.
    shop.db.exec(`UPDATE accounts SET name = 'Premises' WHERE code = '6201'`);
    await shop.call('expenses.saveCategory', { id: RENT, name: 'Rent' });
    expect(account()).toBe('Premises');
  });

  test('is deleted only while nothing uses it, not even a split line', async () => {
    await spend({ amount: 267, items: SPLIT });
    // Expenses counts what is filed under the category itself, while spent includes split lines: 0
    // and 100 here. The one line is enough to keep the category in use.
    expect(await named('Electricity')).toMatchObject({ in_use: true, expenses: 0, spent: 100 });
    await expect(shop.call('expenses.deleteCategory', { id: POWER })).rejects.toMatchObject({
      key: 'errors.expenses.c_name_been_used_so_archive',
    });
    const { id, uuid } = (await named('Water'))!;
    await shop.call('expenses.deleteCategory', { id });
    expect(await named('Water')).toBeUndefined();
    // The deletion has to reach the other computers too, so it is queued under the uuid.
    expect(till.value('SELECT operation FROM sync_queue WHERE entity_uuid = ?', uuid)).toBe('delete');
  });
});
