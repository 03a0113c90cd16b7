/*
 * Gives a simulated computer the random steps of somebody who keeps the books: expenses, cheques,
 * bank accounts, assets, budgets and journal entries. Each action picks existing rows with any,
 * draws amounts and choices with int, and sends the result through shop.call, so the services do
 * all the writing. prepare runs the calls that create a bank account, which many of the actions
 * choose from. Actions share no variables; what one leaves in the database is what another may
 * pick later.
 */
import { today } from '../../today.ts';
import { type Computer, type DomainActions, NothingToChoose } from '../computer.ts';

const END = { reason: 'Wrong amount' };

/**
 * Without an id this enters a new expense. With one, every other field is drawn again, so a
 * correction may change category, amount, payment method and drawer all at once.
 */
const expense = ({ shop, till, any, int }: Computer, id?: number) =>
  shop.call('expenses.save', {
    id,
    category_id: any('expense_categories').id,
    amount: int(1, 50) * 10,
    expense_date: today(),
    payment_method_id: till.methodId(int(0, 1) ? 'cash' : 'card'),
    from_drawer: int(0, 1) === 1,
  });

/**
 * Used after an OR, where AND binds tighter, so the choice is a deposited cheque or an issued one
 * still pending. Joining it to a further AND would need brackets around the whole.
 */
const issued = `direction = 'issued' AND status = 'pending'`;
const ofABankAccount = 'code IN (SELECT ledger_code FROM bank_accounts)';

/** Beside the actions of expenses and equipment. */
export const accountantActions: DomainActions = {
  modules: ['expenses', 'accounting', 'cheques'],
  prepare: async ({ shop, unique }) => {
    // The ledger account comes first, because the bank account refers to it by this code.
    const code = unique('10');
    await shop.call('accounting.saveAccount', { code, name: unique('Bank'), type: 'asset' });
    await shop.call('cheques.saveBankAccount', { name: unique('Bank'), ledger_code: code });
  },
  actions: {
    'enter an expense of the drawer or the bank': (computer) => expense(computer),
    'correct an expense': (computer) => expense(computer, computer.any('expenses').id),
    'write a cheque for rent': ({ shop, any, unique, int }) =>
      shop.call('cheques.record', {
        direction: 'issued',
        purpose: 'other',
        party_name: 'Landlord',
        cheque_no: unique('I'),
        amount: int(1, 900),
        counter_account: int(0, 1) ? any('accounts', `type = 'expense'`).code : null,
        bank_account_id: any('bank_accounts').id,
      }),
    'receive a cheque': ({ shop, any, unique, int }) => {
      const cheque = { direction: 'received', cheque_no: unique('R') };
      if (int(0, 1))
        return shop.call('cheques.record', {
          ...cheque,
          purpose: 'other',
          party_name: 'Tenant',
          amount: int(1, 900),
          counter_account: int(0, 1) ? any('accounts', `type = 'income'`).code : null,
        });
      // Only a customer who owes something will do: the balance is the upper bound of the amount,
      // so the cheque never exceeds the debt just read.
      const { id, account_balance } = any('customers', 'account_balance > 0');
      return shop.call('cheques.record', { ...cheque, customer_id: id, amount: int(1, account_balance) });
    },
    'bank a cheque': ({ shop, any }) =>
      shop.call('cheques.deposit', {
        id: any('cheques', `direction = 'received' AND status = 'pending'`).id,
        bank_account_id: any('bank_accounts').id,
      }),
    'hear that a cheque was paid': ({ shop, any }) =>
      shop.call('cheques.clear', { id: any('cheques', `status = 'deposited' OR ${issued}`).id }),
    'hear that a cheque bounced': ({ shop, any }) =>
      shop.call('cheques.bounce', { id: any('cheques', `status = 'deposited' OR ${issued}`).id, ...END }),
    'void a cheque': async ({ shop, any }) => {
      const { id } = any('cheques', `status IN ('pending', 'deposited')`);
      const approver = await shop.call('auth.authorize', { permission: 'cheque.void', pin: '1111' });
      return shop.call('cheques.void', { id, authorized_by: approver.id, ...END });
    },
    'buy furniture': ({ shop, unique, int }) =>
      shop.call('finance.addAsset', {
        name: unique('Desk'),
        cost: int(1000, 9000),
        purchase_date: today(),
        life_months: int(1, 36),
      }),
    'sell furniture': ({ shop, any, int }) =>
      shop.call('finance.disposeAsset', {
        id: any('fixed_assets', `status = 'active' AND name LIKE 'Desk%'`).id,
        proceeds: int(0, 9000),
      }),
    'set a budget or remove it': ({ shop, any, int }) =>
      shop.call('finance.setBudget', {
        category_id: any('expense_categories').id,
        month: today().slice(0, 7),
        amount: int(0, 2) * 500,
      }),
    'open a bank account': async ({ shop, unique }) => {
      const code = unique('10');
      await shop.call('accounting.saveAccount', { code, name: unique('Bank'), type: 'asset' });
      await shop.call('cheques.saveBankAccount', { name: unique('Bank'), ledger_code: code });
    },
    'move a bank account to another ledger account': ({ shop, any }) => {
      // The new ledger account is one that some bank account already uses, so two may come to
      // share it, or the choice may fall on its present one and change nothing.
      const { id, name } = any('bank_accounts');
      return shop.call('cheques.saveBankAccount', {
        id,
        name,
        ledger_code: any('accounts', ofABankAccount).code,
      });
    },
    'renumber the ledger account of a bank account': ({ shop, any, unique }) => {
      // The id stays and the code changes, so the bank account that knew its ledger account by the
      // old code is put to the test. The parent is passed on as it was read.
      const { id, name, parent_id } = any('accounts', `${ofABankAccount} AND is_system = 0`);
      return shop.call('accounting.saveAccount', { id, name, type: 'asset', parent_id, code: unique('10') });
    },
    // Another computer may have given the code to an account of its own.
    'add an account to the chart': ({ shop, unique, int }) =>
      shop.call('accounting.saveAccount', {
        code: `609${int(0, 9)}`,
        name: unique('Costs'),
        type: int(0, 1) ? 'expense' : 'asset',
      }),
    'delete an account': ({ shop, any }) =>
      shop.call('accounting.deleteAccount', { id: any('accounts', 'is_system = 0').id }),
    'reconcile a bank account': async ({ shop, any, int }) => {
      const account_code = any('accounts', ofABankAccount).code;
      const { opening, lines } = await shop.call('finance.unreconciled', { account_code });
      const ticked = lines.filter(() => int(0, 3) > 0);
      // With every line left out there is nothing to reconcile, so the step ends as one without a
      // choice.
      if (ticked.length === 0) throw new NothingToChoose('No line to tick');
      // The statement is made to agree with the ticked lines: an opening of 100 with a debit of 50
      // and a credit of 20 gives 130.
      await shop.call('finance.reconcile', {
        account_code,
        line_ids: ticked.map(({ id }) => id),
        statement_date: today(),
        statement_balance: ticked.reduce((sum, { debit, credit }) => sum + debit - credit, opening),
      });
    },
    'enter a journal entry': ({ shop, any, int }) => {
      const amount = int(1, 900);
      // Both lines carry the same amount, so the entry balances.
      const lines = [
        { account: any('accounts', 'is_system = 0').code, debit: amount },
        { account: '3000', credit: amount },
      ];
      return shop.call('accounting.postManual', { memo: 'Put in by the owner', lines });
    },
    'reverse a journal entry': async ({ shop, any }) => {
      // A reversal is posted as a manual entry too, so it may be picked and reversed in its turn.
      const { id, memo } = any('journal_entries', `reference_type = 'manual'`);
      const { legs } = await shop.call('accounting.entry', { id });
      // Swapping the sides cancels each leg: a debit of 300 comes back as a credit of 300, and the
      // entry still balances.
      const lines = legs.map((leg) => ({ account: leg.account_code, debit: leg.credit, credit: leg.debit }));
      // Each reversal of a reversal puts the prefix in front once more, so the memo is cut to 100
      // characters.
      await shop.call('accounting.postManual', { memo: `Reversed: ${memo}`.slice(0, 100), lines });
    },
  },
};
