import type { ChequeDirection, ChequeStatus } from '../../../shared/expenses/statuses.ts';
import type { AccountType } from '../../../shared/ledger/accounts.ts';
import type { Tables } from '../../db/tables.ts';

/** What the finance and cheque channels answer. Amounts are in minor units. */
export interface BankingAnswers {
  'finance.bank': { entry_id: number };
  'finance.unreconciled': Unreconciled;
  'finance.reconcile': { reconciliation_id: number; lines: number };
  'finance.budgets': BudgetRow[];
  'finance.setBudget': BudgetRow[];

  'finance.assets': FixedAsset[];
  'finance.addAsset': number;
  'finance.depreciate': { assets: number; total: number };
  /** A loss is a negative gain. */
  'finance.disposeAsset': { gain: number };

  'cheques.bankAccounts': BankAccount[];
  'cheques.saveBankAccount': BankAccount;
  'cheques.ledgerAccounts': LedgerChoice[];
  'cheques.list': Cheque[];
  'cheques.get': Cheque;
  'cheques.record': Cheque;
  'cheques.deposit': Cheque;
  'cheques.clear': Cheque;
  'cheques.bounce': Cheque;
  'cheques.void': Cheque;
  'cheques.summary': ChequeSummary;
}

export type StatementLine = Pick<Tables['journal_lines'], 'id' | 'debit' | 'credit'> &
  Pick<Tables['journal_entries'], 'entry_no' | 'entry_date' | 'memo'>;

/**
 * `opening` is what the lines that were reconciled before add up to. With a page of the lines comes the sum of `all`,
 * and the id of the newest.
 */
export type Unreconciled = {
  opening: number;
  lines: StatementLine[];
  all?: { lines: number; amount: number; newest: number | null };
};

export type BudgetRow = {
  category_id: number;
  name: string;
  /** 0 when none is set. */
  budget: number;
  actual: number;
  remaining: number;
  used_percent: number | null;
};

export type FixedAsset = Tables['fixed_assets'] & { depreciated: number; book_value: number };

export type BankAccount = Tables['bank_accounts'] & { ledger_name: string | null };

export type LedgerChoice = { code: string; name: string; type: AccountType };

export type Cheque = Omit<Tables['cheques'], 'direction' | 'status' | 'purpose'> & {
  direction: ChequeDirection;
  status: ChequeStatus;
  /** "account" settles a customer's or supplier's account; "other" is posted against `counter_account`. */
  purpose: 'account' | 'other';
  bank_account_name: string | null;
  recorded_by_name: string | null;
  approved_by_name: string | null;
  /** Whether the bank took the money of a received cheque back after it had cleared. */
  payment_voided: number;
};

export type ChequeSummary = {
  /** Received, and not cleared yet. */
  in_hand: number;
  in_hand_count: number;
  /** Issued, and not cleared yet. */
  unpresented: number;
  unpresented_count: number;
  /** Open cheques that are due within a week, or overdue. */
  due_soon: number;
  bounced_30d: number;
};
