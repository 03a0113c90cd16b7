// hledger reads the journal's rows and has to arrive at our trial balance, profit and loss and balance sheet.
import assert from 'node:assert/strict';

import { insertRow } from '../../main/db/rows.ts';
import { postJournal, reverseJournal } from '../../main/services/ledger/posting.ts';
import { buyerOf } from '../../main/testing/buyer.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { addDays } from '../../shared/days.ts';
import { SYSTEM_ACCOUNTS } from '../../shared/ledger/accounts.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import { assertSameStatements, byCode, hledger, journalText } from './statements.ts';

/**
 * One month, a single day, the whole year, and a span that reaches far beyond the entries at both
 * ends.
 */
const PERIODS = [
  ['2025-02-01', '2025-02-28'],
  ['2025-06-15', '2025-06-15'],
  ['2025-01-01', '2025-12-31'],
  ['2000-01-01', '2999-12-31'],
] as const;

/** A year of entries out of date order, with reversals, a mapping that changes on the way, and shifts that are off. */
async function fillJournal(shop: Shop): Promise<void> {
  // Each of these functions has a generator of its own, so an extra draw in one does not change
  // the numbers in the others.
  const { whole } = randomFrom(13);
  const ctx = shop.ctx();
  const anyAccount = () => SYSTEM_ACCOUNTS[whole(0, SYSTEM_ACCOUNTS.length - 1)]!.code;
  for (let n = 1; n <= 2000; n++) {
    // Saved before entry 1000 is posted, so 999 entries precede the change. Reversals from n =
    // 1000 to n = 1960 reach back to entries 500 to 980, which were posted before it.
    if (n === 1000) await shop.call('accounting.saveMapping', { mapping: { 1000: '1020', 4100: '4000' } });
    const debits = Array.from({ length: whole(1, 4) }, () => ({
      account: anyAccount(),
      debit: whole(1, 999_999),
    }));
    // One credit line takes the sum of the debits, so each entry balances: debits of 300 and 450
    // give a credit of 750.
    const credit = debits.reduce((sum, line) => sum + line.debit, 0);
    postJournal(ctx, {
      entry_date: addDays('2025-01-01', whole(0, 364)),
      memo: `Entry ${n}`,
      reference_type: 'sale',
      reference_id: n,
      lines: [...debits, { account: anyAccount(), credit }],
    });
    // Half of n is a number already posted, and a different one each time: 40 reverses 20, and 80
    // reverses 40. No entry is reversed twice.
    if (n % 40 === 0) reverseJournal(ctx, 'sale', n / 2, { memo: 'Void' });
    if (n % 100 === 0) {
      await shop.call('cash.openShift', { opening_float: 5000 });
      // Against a float of 5000, the counted cash can be up to 1000 short or over.
      await shop.call('cash.closeShift', { actual_cash: whole(4000, 6000) });
    }
  }
}

/** Orders that arrive in two parts with freight, are partly returned, and are partly paid with tax withheld. */
async function addPurchases(shop: Shop): Promise<void> {
  const { whole } = randomFrom(22);
  const buyer = buyerOf(shop);
  const goods = [
    await buyer.product({ caseOf: 12 }),
    await buyer.product(),
    await buyer.product({ caseOf: 6 }),
  ];
  for (let n = 0; n < 30; n++) {
    const order = await buyer.order(
      goods.map((product) => ({
        ...product,
        quantity: 5,
        unit_cost: whole(1, 9999),
        tax_rate: whole(0, 2) * 7.5,
      })),
    );
    // The first product arrives as 2 + 3 and the second as 5 + 0, both complete. The third comes
    // only in the second delivery, with 1 to 5 of the 5 ordered, so some orders stay short.
    await buyer.receive(order, [2, 5, 0], { extra_costs: whole(0, 999) });
    await buyer.receive(order, [3, 0, whole(1, 5)], { extra_costs: whole(0, 999) });
    // None of these exceeds what was received: 1 of 5, at most 5 of 5, and 0.5 of at least 1.
    await buyer.sendBack(order, [1, whole(0, 5), 0.5]);
    // The amount is drawn without regard to the order's value, so a payment can be smaller or
    // larger than what is owed.
    const payment = { amount: whole(1, 99_999), withholding_rate: whole(0, 2) * 2.5 };
    await shop.call('suppliers.pay', { supplier_id: order.supplier_id, ...payment });
  }
}

/** Split expenses that are corrected or deleted, banking, assets that wear out and are sold, and cheques of every fate. */
async function addSpending(shop: Shop): Promise<void> {
  const { whole } = randomFrom(20);
  const anyDay = () => addDays('2025-01-01', whole(0, 364));
  const anyExpense = () => {
    const items = [1, 2].map(() => ({ category_id: whole(1, 5), unit_amount: whole(1, 99_999) }));
    // The total has to be the sum of the split lines, so it is worked out from them and not drawn.
    const amount = items.reduce((sum, line) => sum + line.unit_amount, 0);
    return { category_id: items[0]!.category_id, amount, items, expense_date: anyDay() };
  };
  const bank = await shop.call('cheques.saveBankAccount', { name: 'Main', ledger_code: '1020' });
  for (let n = 1; n <= 30; n++) {
    await shop.call('expenses.save', anyExpense());
    // Using n as the id relies on the nth new expense getting id n, and on a correction creating
    // no new one. Expense 6, for example, is saved, corrected and then deleted.
    if (n % 2 === 0) await shop.call('expenses.save', { ...anyExpense(), id: n });
    if (n % 3 === 0) await shop.call('expenses.delete', { id: n });
    await shop.call('finance.bank', { amount: whole(1, 99_999), date: anyDay() });
    // The salvage value is at most 999 and the cost at least 1000, so there is always something to
    // write off.
    const asset = { name: `Asset ${n}`, cost: whole(1000, 999_999), salvage: whole(0, 999) };
    await shop.call('finance.addAsset', { ...asset, purchase_date: anyDay(), life_months: whole(1, 24) });

    const cheque = { cheque_no: String(n), amount: whole(1, 99_999), bank_account_id: bank.id };
    const issued = await shop.call('cheques.record', { ...cheque, direction: 'issued', supplier_id: n });
    if (n % 3 === 0) await shop.call('cheques.bounce', { id: issued.id, reason: 'Unsigned' });
    const { id } = await shop.call('cheques.record', {
      ...cheque,
      direction: 'received',
      purpose: 'other',
      party_name: 'Tenant',
    });
    await shop.call('cheques.deposit', { id, bank_account_id: bank.id });
    await shop.call('cheques.clear', { id, cleared_on: anyDay() });
  }
  // Runs after all the purchases, because their dates are spread over the year and an asset bought
  // late in the loop may belong to an early month.
  for (let month = 1; month <= 12; month++) {
    await shop.call('finance.depreciate', { month: `2025-${String(month).padStart(2, '0')}` });
  }
  for (const id of [5, 10, 15, 20])
    await shop.call('finance.disposeAsset', { id, proceeds: whole(0, 999_999) });
}

const shop = openShop({ modules: ['accounting', 'purchasing', 'suppliers', 'expenses', 'cheques'] });
try {
  // Account 1020 has to exist before `addSpending` ties the bank account to it and `fillJournal`
  // maps 1000 to it.
  insertRow(shop.ctx(), 'accounts', { code: '1020', name: 'Safe', type: 'asset' });
  await addPurchases(shop);
  await addSpending(shop);
  // The entries that follow belong to no documents.
  assertConsistent(shop.db);
  await fillJournal(shop);
  // The text is a snapshot, while the statements come from the database. Nothing may be posted
  // between here and the last comparison.
  const journal = journalText(shop);

  await assertSameStatements(shop, journal, PERIODS);

  // Only the documents in question are read here: the random entries use every account.
  const { owed } = shop.db.prepare<{ owed: number }>('SELECT SUM(balance) AS owed FROM suppliers').get()!;
  // `journalText` puts the reference type in each entry's description, which is what `desc:`
  // selects on. Its amounts are debit less credit, so a debt of 500 shows as -500 here and as 500
  // in the supplier's balance.
  assert.deepEqual(hledger(journal, 'balance', ':2000$', 'desc:goods_receipt|supplier_|cheque').accounts, {
    2000: -owed,
  });
  console.log('What is owed to suppliers agrees with their balances');

  const used = (await shop.call('expenses.manageCategories')).filter(({ in_use }) => in_use);
  assert.deepEqual(
    hledger(journal, 'balance', '^expenses:', 'desc:expense').accounts,
    byCode(used.map(({ id, spent }) => ({ code: String(6200 + id), amount: spent }))),
  );
  const assets = (await shop.call('finance.assets')).filter(({ status }) => status === 'active');
  // The pattern takes accounts 1500 and 1510 together, whose sum has to be the book value. Assets
  // that were sold are left out of the other side, so their entries must cancel out to zero.
  assert.equal(
    hledger(journal, 'balance', ':15[01]0$', 'desc:fixed_asset|depreciation').total,
    assets.reduce((sum, asset) => sum + asset.book_value, 0),
  );
  console.log(
    'What each expense category spent and what the fixed assets are worth agree with their accounts',
  );

  // The judge itself must be able to say no.
  shop.db.exec('UPDATE journal_lines SET debit = debit + 1 WHERE id = 1');
  // The journal is written out again, because the earlier text does not contain the altered line.
  assert.throws(() => hledger(journalText(shop), 'balance'), /could not balance|unbalanced/);
} finally {
  shop.close();
}
