/*
 * Takes cheques through their whole life by calling the shop's channels and reads the outcome from
 * the ledger, the balances and the raw tables. A received cheque goes from record to deposit to
 * clear and is posted only on clearing, while an issued one is posted when it is recorded and
 * undone by a bounce or a void. The tests share a shop, a bank account on ledger account 1020 and
 * a supplier, all made anew before each test. After each test the database is checked for
 * consistency, so a test can fail there even when its own expectations hold.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { CYCLE_STEPS } from '../cycle/steps.ts';
import { dueAlerts } from './dueAlerts.ts';

let shop: Shop;
let till: Till;
let bank_account_id: number;
let supplier_id: number;

// The order matters: ledger account 1020 has to exist before the bank account can name it as its
// ledger_code.
beforeEach(async () => {
  shop = openShop({ modules: ['cheques', 'accounting', 'suppliers'] });
  till = tillOf(shop);
  await shop.call('accounting.saveAccount', { code: '1020', name: 'Current account', type: 'asset' });
  const bank = { name: 'Main', account_number: '12-3456 789', ledger_code: '1020' };
  bank_account_id = (await shop.call('cheques.saveBankAccount', bank)).id;
  supplier_id = await buyerOf(shop).supplier('Mill');
});
afterEach(() => {
  // Has to come before the close, since it reads the open database.
  assertConsistent(shop.db);
  shop.close();
});

type Input = Partial<ChannelInput<'cheques.record'>>;

/**
 * Fields given by a test come last in the spread and so win over the defaults. That also lets a
 * test pass null to take a default away.
 */
const record = (fields: Input) =>
  shop.call('cheques.record', { direction: 'received', cheque_no: '101', amount: 500, ...fields });
const issue = (fields: Input = {}) =>
  record({ direction: 'issued', supplier_id, bank_account_id, ...fields });
/**
 * Stands for a party that is neither a customer nor a supplier on file, so only a name is given.
 * The const assertion keeps 'other' a literal type, as the channel's input expects.
 */
const OTHER = { purpose: 'other', party_name: 'Landlord' } as const;

/**
 * Asks for the approval with a PIN first and hands the approver's id on to the void. Passing such
 * an id without the authorize call is refused, as a test further down shows. Without voided_on the
 * service picks the day.
 */
async function voidIt(id: number, voided_on?: string) {
  const approver = await shop.call('auth.authorize', { permission: 'cheque.void', pin: '1111' });
  return shop.call('cheques.void', { id, reason: 'Torn', voided_on, authorized_by: approver.id });
}

test('a bank account keeps only the last four digits of its number, also through an edit', async () => {
  // The edit sends no account number, yet the last four stay. They are the digits 6789 of '12-3456
  // 789', with the space skipped.
  expect(
    await shop.call('cheques.saveBankAccount', { id: bank_account_id, name: 'Old', is_active: false }),
  ).toMatchObject({ account_last4: '6789' });
  // Searches a dump of the database for a piece of the number as it was typed, so a copy kept in
  // another table would be found too.
  expect(JSON.stringify(till.dump())).not.toContain('3456 789');
  // The edit also made the account inactive, which takes it off this list.
  expect(await shop.call('cheques.bankAccounts')).toEqual([]);
  await expect(
    shop.call('cheques.saveBankAccount', { name: 'X', ledger_code: '4000' }),
  ).rejects.toMatchObject({
    key: 'errors.cheques.bad_account',
  });
});

test('a renumbered account keeps its bank account, its open cheques and whatever is posted there', async () => {
  // Looked up by code on each call, because the code changes during the test while the id stays.
  const account = (code: string) => till.value('SELECT id FROM accounts WHERE code = ?', code);
  const renumber = (from: string, code: string) => {
    const type = from === '1020' ? 'asset' : 'income';
    return shop.call('accounting.saveAccount', { id: account(from), code, name: code, type });
  };
  await shop.call('accounting.saveAccount', { code: '4310', name: 'Rent received', type: 'income' });
  // Sends whatever is posted as 1010 to account 1020, so the renumbering has to change the mapping
  // as well.
  await shop.call('accounting.saveMapping', { mapping: { 1010: '1020' } });
  const rent = await record({ ...OTHER, counter_account: '4310' });
  await renumber('1020', '1021');
  await renumber('4310', '4311');
  expect((await shop.call('accounting.mapping')).mapping).toEqual({ 1010: '1021' });

  // With the mapping emptied, what still holds 1021 is the bank account, and what holds 4311 is
  // the open cheque's counter account. Either must be enough to refuse the deletion.
  await shop.call('accounting.saveMapping', { mapping: {} });
  for (const code of ['1021', '4311']) {
    await expect(shop.call('accounting.deleteAccount', { id: account(code) })).rejects.toMatchObject({
      key: 'errors.accounting.account_name_where_something_being_posted',
    });
  }
  await shop.call('cheques.deposit', { id: rent.id, bank_account_id });
  await shop.call('cheques.clear', { id: rent.id });
  // In these ledger maps debits are positive and credits negative. Both sides land on the new
  // codes, though the cheque was recorded under the old ones.
  expect(till.ledger()).toEqual({ 1021: 500, 4311: -500 });
});

describe('a received cheque', () => {
  test('that comes back after it had cleared leaves the bank account again', async () => {
    await till.openShifts(['owner']);
    const customer_id = await till.customer();
    // The empty list means that nothing is paid, so the whole 1000 of the sale goes on the
    // customer's account, 1100.
    await till.sell([till.line(await till.product())], [], { customer_id });
    const { id } = await record({ customer_id });
    await shop.call('cheques.deposit', { id, bank_account_id });
    const { payment_id } = await shop.call('cheques.clear', { id });
    expect(till.ledger()).toMatchObject({ 1020: 500, 1100: 500 });

    const authorized_by = till.personId('owner');
    // Voids the payment that clearing created, not the cheque. The cheque therefore stays
    // 'cleared' and only carries the payment_voided mark.
    await shop.call('payments.void', { id: payment_id!, reason: 'No funds', authorized_by });
    expect(till.ledger()).toMatchObject({ 1100: 1000 });
    // An account whose balance is back at nil is left out of the map, hence undefined and not 0.
    expect(till.ledger()[1020]).toBeUndefined();
    expect(await shop.call('cheques.get', { id })).toMatchObject({ status: 'cleared', payment_voided: 1 });
  });

  // Returns a customer who owes exactly 1000 from an unpaid sale, the figure that the limits and
  // balances below are worked out from.
  async function debtor(): Promise<number> {
    await till.openShifts(['owner']);
    const customer_id = await till.customer();
    await till.sell([till.line(await till.product())], [], { customer_id });
    return customer_id;
  }

  test('settles the account only when it clears, and only once', async () => {
    const customer_id = await debtor();
    const before = till.ledger();
    // One unit above the 1000 owed, so this pins the exact limit.
    await expect(record({ customer_id, amount: 1001 })).rejects.toMatchObject({
      key: 'errors.cheques.more_than_owed',
    });
    const { id } = await record({ customer_id });
    await expect(shop.call('cheques.clear', { id })).rejects.toMatchObject({
      key: 'errors.cheques.deposit_first',
    });
    await shop.call('cheques.deposit', { id, bank_account_id });
    // Depositing posts nothing. The cheque still counts as in hand until it clears.
    expect(till.ledger()).toEqual(before);
    expect(await shop.call('cheques.summary')).toMatchObject({ in_hand: 500, in_hand_count: 1, due_soon: 1 });

    await shop.call('cheques.clear', { id });
    // A cheque that has cleared no longer waits as deposited, so a second clear gets the same
    // refusal as one that was never banked.
    await expect(shop.call('cheques.clear', { id })).rejects.toMatchObject({
      key: 'errors.cheques.deposit_first',
    });
    await expect(voidIt(id)).rejects.toMatchObject({ key: 'errors.cheques.cannot_void' });
    expect(till.ledger()).toEqual({ ...before, 1100: 500, 1020: 500 });
  });

  test('clears when the customer has paid otherwise meanwhile, the rest as credit, and bounces without a posting', async () => {
    const customer_id = await debtor();
    const { id } = await record({ customer_id, amount: 1000 });
    // Each cheque is measured against the debt by itself: 1000 and 500 are both accepted though
    // only 1000 is owed, because neither has lowered the balance yet.
    const bounced = await record({ customer_id });
    for (const cheque of [id, bounced.id])
      await shop.call('cheques.deposit', { id: cheque, bank_account_id });
    await shop.call('payments.record', {
      customer_id,
      amount: 200,
      payment_method_id: till.methodId('card'),
    });
    const before = till.ledger();
    await shop.call('cheques.bounce', { id: bounced.id, reason: 'No funds' });
    expect(till.ledger()).toEqual(before);
    await shop.call('cheques.clear', { id });
    // The card payment left 800 owed, so the cheque of 1000 takes the account to 800 - 1000 =
    // -200. The limit that applies on recording must not block the clearing.
    expect(till.ledger()).toEqual({ ...before, 1100: -200, 1020: 1000 });
    expect(till.value('SELECT account_balance FROM customers WHERE id = ?', customer_id)).toBe(-200);
    expect(await shop.call('cheques.summary')).toMatchObject({ in_hand: 0, bounced_30d: 1 });
  });

  test('brings back a customer who was deleted meanwhile, with the credit that they paid for', async () => {
    const customer_id = await debtor();
    const { id } = await record({ customer_id, amount: 1000 });
    await shop.call('cheques.deposit', { id, bank_account_id });
    const cash = { amount: 1000, payment_method_id: till.methodId('cash') };
    // Brings the debt to nil before the customer is deleted, so all 1000 of the cheque ends up as
    // credit.
    await shop.call('payments.record', { customer_id, ...cash });
    await shop.call('customers.delete', { id: customer_id });
    await shop.call('cheques.clear', { id });
    const { rows } = await shop.call('customers.list');
    expect(rows).toMatchObject([{ id: customer_id, account_balance: -1000, is_active: 1 }]);
  });

  test('from somebody else is income on the day it cleared', async () => {
    const { id } = await record(OTHER);
    await shop.call('cheques.deposit', { id, bank_account_id });
    await shop.call('cheques.clear', { id, cleared_on: '2026-03-06' });
    // Without a counter_account, a received cheque from another party is credited to 4300.
    expect(till.ledger()).toEqual({ 1020: 500, 4300: -500 });
    expect(till.value('SELECT entry_date FROM journal_entries')).toBe('2026-03-06');
  });

  test('pays the customer’s debt on the day on which it cleared', async () => {
    const customer_id = await debtor();
    const { id } = await record({ customer_id });
    await shop.call('cheques.deposit', { id, bank_account_id });
    const cleared_on = addDays(today(), -3);
    await shop.call('cheques.clear', { id, cleared_on });
    // The helper is a const declared further down, which works because tests run only after the
    // whole module has been evaluated. It leaves out the sale itself, which was posted under
    // another reference type.
    expect(daysPosted()).toBe(cleared_on);
  });

  test('can’t be banked early, and is announced once from the day before it is due', async () => {
    const due_date = addDays(today(), 10);
    const { id } = await record({ ...OTHER, due_date });
    await expect(shop.call('cheques.deposit', { id, bank_account_id })).rejects.toMatchObject({
      params: { date: due_date },
    });
    // A time without a zone is read as local time, and noon keeps the moment well inside the
    // intended day.
    const daysBefore = (days: number) => new Date(`${addDays(due_date, -days)}T12:00`);
    // Two days ahead is still too early. The next line announces the cheque one day ahead, through
    // the cycle step, and on the due day itself the stored notification keeps it from being
    // announced again.
    expect(dueAlerts(shop.ctx(null), daysBefore(2))).toBe(0);
    expect(CYCLE_STEPS.find((step) => step.module === 'cheques')?.run(shop.app, daysBefore(1))).toBe(1);
    expect(dueAlerts(shop.ctx(null), daysBefore(0))).toBe(0);
    expect(till.value('SELECT title FROM notifications')).toBe('Cheque 101 from Landlord can be banked');
    // Matched by pattern because the due date moves with the day on which the test runs.
    expect(till.value('SELECT body FROM notifications')).toMatch(
      /^[\d.]+, due [A-Z][a-z]{2} \d{1,2}, \d{4}$/,
    );
  });
});

test('cheques on the accounts of people whom a data reset has cleared can still end', async () => {
  await till.openShifts(['owner']);
  const customer_id = await till.customer();
  await till.sell([till.line(await till.product())], [], { customer_id });
  const issued = await issue({ amount: 300 });
  const received = await record({ customer_id, due_date: today() });
  const confirmation = { phrase: 'Corner Shop', password: SHOP_PASSWORD, acknowledged: true };
  const { plan } = await shop.call('dataReset.preview', { groups: ['suppliers', 'customers'] });
  // Takes the groups from the previewed plan rather than repeating the two that were asked for.
  await shop.call('dataReset.perform', { groups: plan!.groups, ...confirmation });
  await voidIt(issued.id);
  // The fallback covers an account that the map omits at nil. Undoing the cheque must not leave
  // the cleared supplier account with a balance.
  expect(till.ledger()[2000] ?? 0).toBe(0);
  await shop.call('cheques.deposit', { id: received.id, bank_account_id });
  await shop.call('cheques.clear', { id: received.id });
  expect(till.ledger()).toMatchObject({ 1020: 500 });
});

/** Of cheques and the payments that they are. */
const daysPosted = () =>
  till.value<string>(`SELECT group_concat(DISTINCT entry_date) FROM journal_entries
    WHERE reference_type IN ('cheque', 'customer_payment', 'supplier_payment')`);

describe('an issued cheque', () => {
  // Negative when the supplier has been paid ahead. No purchase is made in these tests, so one
  // cheque of 500 gives -500.
  const owed = () => buyerOf(shop).balance({ supplier_id });

  test('pays the supplier when it is written, and clearing posts nothing more', async () => {
    const { id } = await issue();
    expect(await shop.call('cheques.summary')).toMatchObject({ unpresented: 500, unpresented_count: 1 });
    await shop.call('cheques.clear', { id });
    // An issued cheque has no deposit step, so a repeated clear is refused with a key of its own.
    await expect(shop.call('cheques.clear', { id })).rejects.toMatchObject({
      key: 'errors.cheques.cannot_clear',
    });
    await expect(shop.call('cheques.bounce', { id, reason: 'Late' })).rejects.toMatchObject({
      key: 'errors.cheques.cannot_bounce',
    });
    expect([owed(), till.ledger()]).toEqual([-500, { 2000: 500, 1020: -500 }]);
  });

  test('that is entered later counts on the day on it, and one for later today', async () => {
    const cheque_date = addDays(today(), -3);
    await issue({ cheque_date });
    expect(daysPosted()).toBe(cheque_date);
    // A date in the future is not used for the posting, which falls on today instead. The joined
    // string then holds both days.
    await issue({ cheque_no: '102', cheque_date: addDays(today(), 3) });
    expect(daysPosted()).toBe(`${cheque_date},${today()}`);
  });

  test('that came back before the year was over leaves it as if it had not been written', async () => {
    const written = addDays(today(), -40);
    // Reads two independent views as of one day: the last running balance on the supplier's
    // statement and the trial balance of 1020.
    const on = async (to: string) => {
      const params = { supplierId: supplier_id, from: written, to };
      const { rows } = await shop.call('reports.run', { key: 'contact_statement', params });
      const balances = await shop.call('accounting.trialBalance', { to });
      return [rows.at(-1)?.balance, balances.find(({ code }) => code === '1020')?.balance];
    };
    const [bounced, voided] = [
      await issue({ cheque_date: written }),
      await issue({ cheque_date: written, cheque_no: '102' }),
    ];
    const back = addDays(written, 9);
    await shop.call('cheques.bounce', { id: bounced.id, reason: 'Unsigned', bounced_on: back });
    // It can't have come back before it was written.
    await voidIt(voided.id, addDays(written, -1));
    // The void counts from the day of writing and cancels its cheque at once, so -500 on that day
    // is the bounced cheque alone. Nine days later its return brings both views to 0.
    expect([await on(written), await on(back)]).toEqual([
      [-500, -500],
      [0, 0],
    ]);
  });

  test('that bounces or is voided is undone on its own accounts, wherever things are posted by now', async () => {
    const [bounced, voided, other] = [
      await issue(),
      await issue({ cheque_no: '102' }),
      await issue({ ...OTHER, cheque_no: '103' }),
    ];
    // Moves the bank account and the mapping after the cheques were posted. Undoing them on the
    // accounts in force now would leave amounts on both the old and the new codes, and the ledger
    // would not come out empty.
    await shop.call('cheques.saveBankAccount', { id: bank_account_id, name: 'Main', ledger_code: '1010' });
    await shop.call('accounting.saveMapping', { mapping: { 2000: '2100', 6000: '6100' } });
    await shop.call('cheques.bounce', { id: bounced.id, reason: 'Unsigned' });
    await voidIt(voided.id);
    await voidIt(other.id);
    expect([owed(), till.ledger()]).toEqual([0, {}]);
  });

  test('is one line on the bank account that card and bank is posted to', async () => {
    await shop.call('accounting.saveMapping', { mapping: { 1010: '1020' } });
    await issue();
    // Matching an array also checks its length, so a second line for the same cheque would fail
    // here.
    expect((await shop.call('finance.unreconciled')).lines).toMatchObject([{ debit: 0, credit: 500 }]);
  });

  test('that was entered wrongly is voided, and entered again under its number', async () => {
    // Each issue uses the default number 101, which a void makes free again. Only the last cheque
    // is left to count.
    await voidIt((await issue({ amount: 5000 })).id);
    await voidIt((await issue()).id);
    await issue();
    expect([owed(), till.ledger()]).toEqual([-500, { 2000: 500, 1020: -500 }]);
  });

  test('is undone on a till that has the cheque without the link to its entry', async () => {
    const { id } = await issue();
    // The void now has to find the entry to undo without the stored id.
    shop.db.exec('UPDATE cheques SET journal_entry_id = NULL');
    await voidIt(id);
    expect([owed(), till.ledger()]).toEqual([0, {}]);
  });

  test('is not voided on the word of an approver who was only named, not even oneself', async () => {
    const { id } = await issue();
    // These ids are real people apart from the null, but no PIN was given for them. The same void
    // goes through below once authorize has been called.
    for (const authorized_by of [null, till.personId('manager'), till.personId('owner')]) {
      await expect(shop.call('cheques.void', { id, reason: 'Torn', authorized_by })).rejects.toMatchObject({
        code: 'authorization_required',
      });
    }
    expect(await voidIt(id)).toMatchObject({ status: 'cancelled', approved_by_name: 'Ada Owner' });
  });

  // Each row spoils an otherwise valid cheque, and the second value is the end of the error key.
  // In the first row the spaces are trimmed, so the number clashes with 101.
  test.each<[Input, string]>([
    [{ cheque_no: ' 101 ' }, 'number_used'],
    [{ cheque_no: ' ' }, 'number_required'],
    [{ amount: 0 }, 'amount_required'],
    [{ direction: 'sideways' }, 'bad_direction'],
    [{ cheque_date: '2026-03-02', due_date: '2026-03-01' }, 'due_before_date'],
    [{ supplier_id: null }, 'supplier_required'],
    [{ bank_account_id: null }, 'bank_required'],
    [{ purpose: 'other' }, 'party_required'],
    [{ ...OTHER, counter_account: '9999' }, 'bad_account'],
  ])('%j is refused and leaves nothing behind', async (fields, key) => {
    // Provides the 101 that the first row clashes with. The other attempts use 102 unless their
    // row sets a number, so they fail for their own reason.
    await issue();
    const before = till.dump();
    await expect(issue({ cheque_no: '102', ...fields })).rejects.toMatchObject({
      key: `errors.cheques.${key}`,
    });
    // Comparing full dumps shows that a refused call leaves no half-written rows in any table
    // dumped.
    expect(till.dump()).toEqual(before);
  });
});
