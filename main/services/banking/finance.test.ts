/*
 * Checks bank reconciliation, monthly budgets and fixed assets by calling the finance channels and
 * comparing the resulting ledger. Each test gets a new shop, whose database is checked for
 * consistency before it is closed. Much of it concerns repetition and late entries: a line is
 * reconciled once, a month is depreciated once, and a sale entered late still puts its cost in the
 * right month.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { postJournal } from '../ledger/posting.ts';

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['expenses', 'accounting'] });
  till = tillOf(shop);
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

describe('the bank', () => {
  // The statement balance is the total after ticking, so it is compared with the opening balance
  // plus the ticked lines and not with those lines alone.
  const reconcile = (line_ids: number[], statement_balance: number) =>
    shop.call('finance.reconcile', { line_ids, statement_balance, statement_date: '2026-03-31' });

  test('is reconciled to the last unit, each line once', async () => {
    await shop.call('finance.bank', { amount: 25, date: '2026-03-02', reference: ' 77 ' });
    await shop.call('finance.bank', { amount: 100, date: '2026-03-01' });
    await shop.call('finance.bank', { amount: 7, date: '2026-03-03', from: '1010', to: '1000' });
    // 25 + 100 went in and 7 came back out, which leaves 118 in the bank.
    expect(till.ledger()).toEqual({ 1010: 118, 1000: -118 });
    // Lines come by date and not in the order of entry, and up_to leaves out the withdrawal of 3
    // March.
    expect((await shop.call('finance.unreconciled', { up_to: '2026-03-02' })).lines).toMatchObject([
      { debit: 100 },
      { debit: 25, memo: 'Banked · 77' },
    ]);
    const [first, ...rest] = (await shop.call('finance.unreconciled')).lines.map(({ id }) => id);
    // An id given twice counts once, otherwise the total would be 200 and not 100.
    expect(await reconcile([first!, first!], 100)).toMatchObject({ lines: 1 });

    const before = till.dump();
    // The opening 100 plus 25 - 7 makes 118 cleared, so a statement of 117 differs by -1.
    await expect(reconcile(rest, 117)).rejects.toMatchObject({
      params: { cleared: '118', difference: '-1' },
    });
    await expect(reconcile([first!], 200)).rejects.toMatchObject({
      key: 'errors.finance.some_those_lines_were_reconciled_already',
    });
    // The first id belongs to a line that isn't on the bank account, and the second to no line
    // here. Both get the same refusal.
    for (const foreign of [first! + 1, 999]) {
      await expect(reconcile([foreign], 0)).rejects.toMatchObject({
        key: 'errors.finance.some_those_lines_not_account',
      });
    }
    expect(till.dump()).toEqual(before);

    // Empties the queue so that the count below sees only what this reconciliation adds.
    shop.db.exec('DELETE FROM sync_queue');
    // Amounts are whole units, so 118.4 is taken as 118 and agrees.
    await reconcile(rest, 118.4);
    expect(await shop.call('finance.unreconciled')).toEqual({ opening: 118, lines: [] });
    expect(
      till.value(`SELECT COUNT(*) FROM sync_queue WHERE payload_json LIKE '%reconciliation_id__uuid%'`),
    ).toBe(2);
  });

  test('is the account that card and bank is posted to', async () => {
    await shop.call('accounting.saveAccount', { code: '1020', name: 'Savings bank', type: 'asset' });
    await shop.call('accounting.saveMapping', { mapping: { 1010: '1020' } });
    await shop.call('finance.bank', { amount: 25, date: '2026-03-01' });
    const { lines } = await shop.call('finance.unreconciled');
    // The reconciliation has to follow the mapping too, or it would refuse this line as not on its
    // account.
    expect(await reconcile([lines[0]!.id], 25)).toMatchObject({ lines: 1 });
  });

  test('all lines up to the statement date are ticked at once, but for some and for what came later', async () => {
    const lines = Array.from({ length: 600 }, () => ({ account: '1010', debit: 2 }));
    postJournal(shop.ctx(), {
      entry_date: '2026-03-01',
      memo: 'Card sales',
      reference_type: 'banking',
      lines: [...lines, { account: '1000', credit: 1200 }],
    });
    await shop.call('finance.bank', { amount: 50, date: '2026-04-01' });
    // Page 6 holds the last 100 of the 600 lines, while the figures under 'all' cover every page:
    // 600 times 2 is 1200.
    const page = { up_to: '2026-03-31', part: { page: 6, pageSize: 100 } };
    const seen = await shop.call('finance.unreconciled', page);
    expect(seen).toMatchObject({ opening: 0, all: { lines: 600, amount: 1200 } });
    expect(seen.lines).toHaveLength(100);
    // Dated inside the period but entered after the page was read, so the user has not seen it.
    await shop.call('finance.bank', { amount: 7, date: '2026-03-20' });

    // Sends only the exceptions in place of hundreds of ids. newest_line marks how far the user's
    // view went and keeps the line of 7 from being ticked unseen.
    const all_but = { newest_line: seen.all!.newest!, unticked: [seen.lines[0]!.id] };
    const finish = (statement_balance: number) =>
      shop.call('finance.reconcile', {
        line_ids: [],
        all_but,
        statement_balance,
        statement_date: page.up_to,
      });
    // One of the 600 lines is unticked, so 599 times 2 gives 1198, which is 2 short of the
    // statement.
    await expect(finish(1200)).rejects.toMatchObject({ params: { cleared: '1198', difference: '2' } });
    expect(await finish(1198)).toMatchObject({ lines: 599 });
    expect(till.value('SELECT lines FROM bank_reconciliations')).toBe(599);
    // What remains is the unticked line, the one entered after the view, and the one dated after
    // the statement.
    expect((await shop.call('finance.unreconciled')).lines).toMatchObject([
      { debit: 2 },
      { debit: 7 },
      { debit: 50 },
    ]);
  });

  // The rows are an amount below one unit, a transfer from 1000 to itself, since that is the
  // default source, and an account that doesn't exist.
  test.each([{ amount: 0.4 }, { amount: 5, to: '1000' }, { amount: 5, to: '9999' }])(
    'refuses banking %j',
    async (input) => {
      await expect(shop.call('finance.bank', input)).rejects.toMatchObject({ code: 'validation' });
    },
  );
});

test('a budget is compared with its month’s spending, and 0 removes it', async () => {
  const set = async (amount: number, month = '2026-03') =>
    (await shop.call('finance.setBudget', { category_id: 1, month, amount })).find(
      (row) => row.category_id === 1,
    );
  // The outer dates fall just outside March, so only the expense on its last day counts.
  for (const expense_date of ['2026-02-28', '2026-03-31', '2026-04-01']) {
    await shop.call('expenses.save', { category_id: 1, amount: 5, expense_date });
  }
  // 5 of 200 is 2.5 percent, rounded to 3. Overspending is not capped: 5 of 4 gives 125.
  expect(await set(200)).toMatchObject({ budget: 200, actual: 5, remaining: 195, used_percent: 3 });
  expect(await set(4)).toMatchObject({ remaining: -1, used_percent: 125 });
  // Without a budget there is nothing to divide by, so the percentage is null.
  expect(await set(0)).toMatchObject({ budget: 0, used_percent: null });
  expect(till.value(`SELECT operation FROM sync_queue WHERE entity = 'expense_budgets'`)).toBe('delete');
  await expect(set(-1)).rejects.toMatchObject({ key: 'errors.finance.budget_cannot_negative' });
  await expect(set(1, '2026-13')).rejects.toMatchObject({ key: 'errors.finance.budget_month_like_2026_09' });
});

describe('a fixed asset', () => {
  // The default asset costs 1000 over 5 months, so 200 a month. Bought on 31 January, it is first
  // charged in February.
  const add = (fields: Partial<ChannelInput<'finance.addAsset'>> = {}) =>
    shop.call('finance.addAsset', {
      name: 'Van',
      cost: 1000,
      purchase_date: '2026-01-31',
      life_months: 5,
      ...fields,
    });
  const run = async (month: number) =>
    (await shop.call('finance.depreciate', { month: `2026-0${month}` })).total;

  // Charges are rounded and the last one is limited to what remains: 1000 over 6 months gives 167
  // five times and then 165. Over 3 months, 333 three times leaves a book value of 1. With a
  // salvage of 400, only 600 is spread, at 300 a month.
  test.each([
    [{ life_months: 6 }, [0, 167, 167, 167, 167, 167, 165, 0], 0],
    [{ life_months: 3 }, [0, 333, 333, 333, 0, 0, 0, 0], 1],
    [{ life_months: 2, salvage: 400 }, [0, 300, 300, 0, 0, 0, 0, 0], 400],
  ])('%j is charged each month of its life once', async (fields, charges, book_value) => {
    await add(fields);
    for (const [index, charge] of charges.entries()) {
      // The two runs are awaited in order, so the second must find its month already charged.
      expect([await run(index + 1), await run(index + 1)]).toEqual([charge, 0]);
    }
    expect(await shop.call('finance.assets')).toMatchObject([{ book_value }]);
    expect(till.ledger()).toEqual({
      1500: 1000,
      1010: -1000,
      6200: 1000 - book_value,
      1510: book_value - 1000,
    });
  });

  test('moves the cash in the drawer that it is bought or sold for, unless that was in the safe', async () => {
    await shop.call('cash.openShift', { opening_float: 5000 });
    const id = await add({ paid_from: '1000' });
    // With drawer 'none' the ledger still credits 1000, but the shift's expected cash doesn't
    // change. That is why the drawer falls by 1000 and the ledger by 2000.
    await add({ paid_from: '1000', drawer: 'none' });
    const inDrawer = async () => (await shop.call('cash.currentShift')).report?.expectedCash;
    expect(await inDrawer()).toBe(4000);
    expect(till.ledger()).toEqual({ 1500: 2000, 1000: -2000 });
    await shop.call('finance.disposeAsset', { id, proceeds: 700, paid_to: '1000' });
    expect(await inDrawer()).toBe(4700);
    // Nothing was depreciated, so selling at 700 what cost 1000 puts a loss of 300 on 6200.
    expect(till.ledger()).toEqual({ 1500: 1000, 1000: -1300, 6200: 300 });
  });

  test('that is paid in instalments is owed to its supplier', async () => {
    const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Cold Ltd' });
    // Paying from 2000 posts the cost as a debt to the supplier, which the ordinary supplier
    // payment then lowers to 600.
    await add({ paid_from: '2000', supplier_id });
    await shop.call('suppliers.pay', { supplier_id, amount: 400, payment_method_id: till.methodId('card') });
    expect((await shop.call('suppliers.get', { id: supplier_id })).balance).toBe(600);
    expect(till.ledger()).toEqual({ 1500: 1000, 1010: -400, 2000: -600 });
  });

  // Another computer's entry may arrive before the month of its asset.
  test('a month that is only in the ledger is not posted again', async () => {
    await add();
    await run(2);
    // Leaves the journal entry as the only trace of February.
    shop.db.exec('DELETE FROM asset_depreciation');
    expect(await run(2)).toBe(0);
    expect(await shop.call('finance.assets')).toMatchObject([{ depreciated: 200 }]);
    expect(till.ledger()).toMatchObject({ 1510: -200 });
  });

  // Two charges of 200 leave a book value of 600. Selling at 500 adds a loss of 100 to the 400 on
  // 6200, while 700 puts a gain of 100 on 4300. Proceeds of -5 count as nothing, so the full 600
  // is lost.
  test.each([
    [500, -100, { 1010: -500, 6200: 500 }],
    [700, 100, { 1010: -300, 6200: 400, 4300: -100 }],
    [-5, -600, { 1010: -1000, 6200: 1000 }],
  ])('sold for %i leaves the ledger with a gain of %i', async (proceeds, gain, ledger) => {
    const id = await add();
    await run(2);
    await run(3);
    // A disposal dated before the purchase is refused, and the error names the field.
    await expect(
      shop.call('finance.disposeAsset', { id, proceeds, date: '2001-01-01' }),
    ).rejects.toMatchObject({
      details: { field: 'date' },
    });
    expect(await shop.call('finance.disposeAsset', { id, proceeds, date: '2026-04-10' })).toEqual({ gain });
    expect(await run(4)).toBe(0);
    await expect(shop.call('finance.disposeAsset', { id })).rejects.toMatchObject({ code: 'validation' });
    expect(till.ledger()).toEqual(ledger);
  });

  // Nets the lines posted as 6200 for each month. Months whose charge was fully taken back come to
  // 0 and are dropped.
  const costsByMonth = () =>
    shop.db
      .prepare(
        `SELECT SUBSTR(e.entry_date, 1, 7) AS month, SUM(l.debit - l.credit) AS cost FROM journal_entries e
         JOIN journal_lines l ON l.entry_id = e.id WHERE l.posted_as = '6200' GROUP BY 1 HAVING cost <> 0`,
      )
      .all()
      .map(Object.values);

  test('a month before its disposal is charged also once that is entered, and the disposal costs less', async () => {
    const id = await add();
    await run(2);
    await shop.call('finance.disposeAsset', { id, proceeds: 500, date: '2026-04-10' });
    // At its entry the disposal cost 1000 - 200 - 500 = 300. The late charge of 200 for March
    // lowers that to 100 in April, and the total stays 500. April, the month of the sale, gets no
    // charge.
    expect([await run(3), await run(3), await run(4)]).toEqual([200, 0, 0]);
    expect(costsByMonth()).toEqual([
      ['2026-02', 200],
      ['2026-03', 200],
      ['2026-04', 100],
    ]);
    expect(till.ledger()).toEqual({ 1010: -500, 6200: 500 });
  });

  test('one sold in December and entered in February costs the new year nothing', async () => {
    const id = await add({ purchase_date: '2025-10-31' });
    // Charges four months, two of them after the sale that is entered next.
    for (const month of ['2025-11', '2025-12', '2026-01', '2026-02'])
      await shop.call('finance.depreciate', { month });
    const sale = { id, proceeds: 500, date: '2025-12-20' };
    expect(await shop.call('finance.disposeAsset', sale)).toEqual({ gain: -100 });
    // January and February are taken back in their own months. November and December keep their
    // charges, leaving 600, so December holds its 200 plus the loss of 100.
    expect(costsByMonth()).toEqual([
      ['2025-11', 200],
      ['2025-12', 300],
    ]);
    expect(till.ledger()).toEqual({ 1010: -500, 6200: 500 });
  });

  // A salvage equal to the cost would leave nothing to spread, and a life has to be in whole
  // months.
  test.each([{ name: ' ' }, { cost: 0 }, { salvage: 1000 }, { life_months: 2.5 }, { paid_from: '9999' }])(
    '%j is refused',
    async (fields) => {
      await expect(add(fields)).rejects.toMatchObject({ code: 'validation' });
      expect(await shop.call('finance.assets')).toEqual([]);
    },
  );
});
