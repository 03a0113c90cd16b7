/*
 * Runs the accounting calls against a shop opened afresh for each test: changes to the chart of
 * accounts, the role mapping, manual entries and the statements read from them. The helpers name
 * accounts by code and write an entry as signed amounts, so an expected figure can be added up
 * from the entries posted before it. Each test ends with a consistency check of its database, also
 * where calls were refused.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import type { AccountType } from '../../../shared/ledger/accounts.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { accountByCode } from './mapping.ts';
import { profitAndLoss, trialBalance } from './statements.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ modules: ['accounting'] });
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const idOf = (code: string) => accountByCode(shop.ctx(), code)!.id;

const add = (code: string, parent?: string, type: AccountType = 'asset') =>
  shop.call('accounting.saveAccount', {
    code,
    name: `Account ${code}`,
    type,
    parent_id: parent ? idOf(parent) : null,
  });

/** Amounts by account code, credits negative. */
function post(entry_date: string, amounts: Record<string, number>, memo = 'Entry') {
  // { 1000: 5, 3000: -5 } becomes a debit of 5 on 1000 and a credit of 5 on 3000. JavaScript walks
  // such numeric keys in ascending order, so the lines follow the codes however the object is
  // written. An amount of 0 becomes a credit of 0, which posting drops.
  const lines = Object.entries(amounts).map(([account, amount]) =>
    amount > 0 ? { account, debit: amount } : { account, credit: Math.abs(amount) },
  );
  return shop.call('accounting.postManual', { memo, entry_date, lines });
}

const refusal = (key: string) => ({ key: expect.stringContaining(key) });

describe('the chart', () => {
  beforeEach(async () => {
    await add('1020');
    await add('1021', '1020');
  });

  // Account 1020 cannot move under 1021 because that is its own child, and cannot become an
  // expense because the child is an asset. 1000 is refused as an account that the application
  // posts to itself.
  test.each([
    ['1020', { code: ' ' }, 'account_needs_code'],
    ['1020', { name: ' ' }, 'account_needs_name'],
    ['1020', { code: '1000' }, 'already_exists'],
    ['1020', { type: 'expense' }, 'sub_accounts_different_type'],
    ['1020', { parent: '1020' }, 'cannot_sit_under_itself'],
    ['1020', { parent: '1021' }, 'cannot_sit_under_itself'],
    ['1021', { parent: '4000' }, 'holds_parent_type'],
    ['1000', { code: '1001' }, 'used_application_itself'],
    ['1000', { type: 'income' }, 'used_application_itself'],
  ] as const)('account %s cannot be changed to %j', async (code, change, key) => {
    const parent_id = 'parent' in change ? idOf(change.parent) : null;
    const account = { id: idOf(code), code, name: 'Name', type: 'asset', parent_id, ...change } as const;
    await expect(shop.call('accounting.saveAccount', account)).rejects.toMatchObject(refusal(key));
  });

  test('the code of a renumbered account can be used again', async () => {
    await shop.call('accounting.saveAccount', {
      id: idOf('1020'),
      code: ' 1030 ',
      name: 'Safe',
      type: 'asset',
    });
    const codes = (await add('1020')).map(({ code }) => code);
    expect(codes.slice(0, 5)).toEqual(['1000', '1010', '1020', '1021', '1030']);
  });

  test('only an account that nothing uses can be deleted, and the other devices hear of it', async () => {
    const remove = (code: string) => shop.call('accounting.deleteAccount', { id: idOf(code) });
    await add('1022');
    await post('2025-01-01', { 1021: 5, 3000: -5 });
    await shop.call('accounting.saveMapping', { mapping: { 1000: '1022' } });
    // Each account has an obstacle of its own: 1100 is used by the application, 1020 has 1021
    // below it, 1021 has an entry, and 1022 is the choice for role 1000.
    await expect(remove('1100')).rejects.toMatchObject(refusal('used_application_itself'));
    await expect(remove('1020')).rejects.toMatchObject(refusal('sub_accounts_under'));
    await expect(remove('1021')).rejects.toMatchObject(refusal('entries_posted'));
    await expect(remove('1022')).rejects.toMatchObject(refusal('something_being_posted'));

    // A role pointed at its own code or at an empty one is left out when saved. The mapping ends
    // up empty, which frees 1022.
    await shop.call('accounting.saveMapping', { mapping: { 1000: '1000', 1010: '' } });
    expect((await remove('1022')).map(({ code }) => code)).not.toContain('1022');
    expect(shop.db.prepare(`SELECT entity FROM sync_queue WHERE operation = 'delete'`).all()).toEqual([
      { entity: 'accounts' },
    ]);
  });

  test('the code of a deleted account can be given to another, old or new', async () => {
    await add('1022');
    // The id is looked up at each call, so the second removal hits the new 1022 and not the
    // deleted one.
    const remove = () => shop.call('accounting.deleteAccount', { id: idOf('1022') });
    await remove();
    const renumbered = { id: idOf('1020'), code: '1022', name: 'Safe', type: 'asset' } as const;
    await shop.call('accounting.saveAccount', renumbered);
    await shop.call('accounting.saveAccount', { ...renumbered, code: '1020' });
    await add('1022');
    await remove();
    const codes = (await add('1022')).map(({ code }) => code);
    expect(codes.slice(2, 6)).toEqual(['1020', '1021', '1022', '1100']);
  });

  test.each([
    [{ 3000: '1020' }, 'role_not_something'],
    [{ 1010: '9999' }, 'there_no_account_code'],
  ])('the mapping %j is refused and the stored one stays', async (mapping, key) => {
    // A valid choice is stored first. The refused call throws while it checks the roles, before
    // the setting is written, so this choice must survive.
    await shop.call('accounting.saveMapping', { mapping: { 1000: '1020' } });
    await expect(shop.call('accounting.saveMapping', { mapping })).rejects.toMatchObject(refusal(key));
    expect((await shop.call('accounting.mapping')).mapping).toEqual({ 1000: '1020' });
  });

  test('the tree rolls balances up, and an account deleted elsewhere leaves it but not the statements', async () => {
    await add('1022', '1021');
    await post('2025-01-01', { 1020: 100, 1021: 40, 1022: 60, 3000: -200 });
    const branch = async () =>
      (await shop.call('accounting.tree')).filter(({ code }) => code.startsWith('102'));
    // 1022 has 60, 1021 adds its own 40 to make 100, and 1020 adds 100 to make 200.
    expect(await branch()).toMatchObject([
      { code: '1020', own_balance: 100, balance: 200, depth: 0, children: 1 },
      { code: '1021', own_balance: 40, balance: 100, depth: 1 },
      { code: '1022', balance: 60, ancestors: [idOf('1020'), idOf('1021')] },
    ]);

    // Set directly in the table, because the call refuses to delete an account that has others
    // under it. The 100 on 1020 still counts in the balance sheet, so the assets stay at 200.
    shop.db.exec(`UPDATE accounts SET deleted_at = '2025-02-01' WHERE code = '1020'`);
    expect(await branch()).toMatchObject([{ code: '1021', parent_id: null, depth: 0 }, { code: '1022' }]);
    expect((await shop.call('accounting.balanceSheet', { to: '2025-01-01' })).totalAssets).toBe(200);
  });
});

describe('manual entries', () => {
  test.each([
    ['2025-01-01', { 1000: 5, 3000: -5 }, ' ', 'Say what the entry is for'],
    ['2025-01-01', { 1000: 0, 3000: 0 }, 'Nothing', 'at least one line'],
    ['2025-02-30', { 1000: 5, 3000: -5 }, 'No such day', 'YYYY-MM-DD'],
  ])('%s %j "%s" is refused', async (day, amounts, memo, reason) => {
    await expect(post(day, amounts, memo)).rejects.toThrow(reason);
    expect((await shop.call('accounting.journal')).total).toBe(0);
  });

  test('go onto the accounts that were chosen, so that the one a role has left can be emptied', async () => {
    await shop.call('finance.bank', { amount: 500 });
    await add('1020');
    await shop.call('accounting.saveMapping', { mapping: { 1010: '1020' } });
    // Manual lines skip the mapping. Were it applied, both would land on 1020 and cancel out, and
    // the 500 would stay on 1010.
    await post('2025-01-01', { 1020: 500, 1010: -500 }, 'To the new account');
    const balances = (await shop.call('accounting.accounts')).filter(({ balance }) => balance);
    expect(balances).toMatchObject([
      { code: '1000', balance: -500 },
      { code: '1020', balance: 500 },
    ]);
  });

  test('an entry shows who posted it, its largest debit first', async () => {
    const id = await post('2025-01-01', { 1000: 300, 4000: -1000, 5000: 700 });
    const entry = await shop.call('accounting.entry', { id });
    expect(entry).toMatchObject({
      reference_type: 'manual',
      user_name: 'Ada Owner',
      debits: 1000,
      credits: 1000,
    });
    expect(entry.legs.map((leg) => leg.account_code)).toEqual(['5000', '1000', '4000']);
  });
});

describe('reading three months', () => {
  // March is posted first and the sale last, so the order by id differs from the order by date.
  // The dates are the last day of January, both ends of February and the first of March, so a
  // bound that is off by one day changes the figures.
  beforeEach(async () => {
    await add('1001', '1000');
    await post('2025-03-01', { 1000: -70, 6000: 70 }, 'March');
    await post('2025-01-31', { 1000: 500, 4300: -500 }, 'January');
    await post('2025-02-28', { 1000: -30, 1001: 30 }, 'To the safe');
    await post(
      '2025-02-01',
      { 1000: 1150, 1200: -600, 2100: -150, 4000: -1100, 4200: 100, 5000: 600 },
      'Sale',
    );
  });
  const february = { from: '2025-02-01', to: '2025-02-28' };

  test('profit and loss lists only what was posted in the period', async () => {
    expect(await shop.call('accounting.profitLoss', february)).toMatchObject({
      income: [
        { code: '4000', amount: 1100 },
        { code: '4200', amount: -100 },
      ],
      expenses: [{ code: '5000', amount: 600 }],
      netProfit: 400,
    });
  });

  test('the balance sheet and the trial balance count the last day and not the next', async () => {
    const sheet = await shop.call('accounting.balanceSheet', { to: february.to });
    // 1000 holds 500 + 1150 - 30 = 1620, 1001 holds 30 and 1200 holds -600, together 1050. Equity
    // is the profit so far, 500 from January and 400 from February.
    expect(sheet).toMatchObject({ totalAssets: 1050, totalLiabilities: 150, totalEquity: 900 });
    expect(sheet.equity.at(-1)).toMatchObject({ code: '3999', amount: 900 });
    const trial = await shop.call('accounting.trialBalance', { to: february.to });
    expect(trial).toHaveLength(35);
    expect(trial[0]).toMatchObject({ code: '1000', debit: 1650, credit: 30, balance: 1620 });
  });

  test('the statements can be kept to the entries of one person', () => {
    const manager = shop.ctx('manager').user!.id;
    shop.db.prepare(`UPDATE journal_entries SET user_id = ? WHERE memo IN ('January', 'March')`).run(manager);
    // Up to the end of February the manager has only January's 500. Over the year March's cost of
    // 70 comes off, which leaves 430.
    expect(trialBalance(shop.ctx(), february.to, manager)[0]?.balance).toBe(500);
    expect(profitAndLoss(shop.ctx(), '2025-01-01', '2025-12-31', manager).netProfit).toBe(430);
  });

  // With 1001 included, February opens at January's 500 and runs to 1650 with the sale, 1620 as 30
  // leaves 1000, and 1650 again as it reaches 1001. On page 2 `before` is the balance that page 1
  // ended on, while debits and credits cover the whole period. With a limit of 2 the sums stop at
  // the second line.
  test.each([
    ['1000', february, { opening: 500, closing: 1650, accounts: 2 }, [1650, 1620, 1650]],
    ['1000', { ...february, includeSubAccounts: false }, { closing: 1620, accounts: 1 }, [1650, 1620]],
    ['1000', { limit: 2 }, { opening: 0, closing: 1650, debits: 1650, credits: 0 }, [500, 1650]],
    [
      '1000',
      { ...february, part: { page: 2, pageSize: 2 } },
      { opening: 500, before: 1620, closing: 1650, debits: 1180, credits: 30, lines: 3 },
      [1650],
    ],
    ['1000', { from: '2025-04-01' }, { opening: 1580, closing: 1580 }, []],
    ['4000', {}, { closing: 1100 }, [1100]],
  ])('the ledger of %s for %j runs in date order', async (code, query, sums, balances) => {
    const ledger = await shop.call('accounting.accountLedger', { accountId: idOf(code), ...query });
    expect(ledger).toMatchObject(sums);
    expect(ledger.rows.map((row) => row.balance)).toEqual(balances);
  });

  // Without a sort the last posted comes first, so of the four entries March, posted first, is
  // alone on page 2 in spite of its late date. Filtering by 1001 still lists both lines of the
  // transfer.
  test.each([
    [february, ['Sale:6', 'To the safe:2']],
    [{ accountCode: '1001' }, ['To the safe:2']],
    [{ pageSize: 3, page: 2 }, ['March:2']],
    [{ sort: 'entry_date', pageSize: 2 }, ['January:2', 'Sale:6']],
  ])('the journal for %j lists whole entries', async (query, expected) => {
    const { rows } = await shop.call('accounting.journal', query);
    expect(rows.map(({ memo, lines }) => `${memo}:${lines.length}`)).toEqual(expected);
  });
});
