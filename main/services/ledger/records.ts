import type { AccountType, PostingRole } from '../../../shared/ledger/accounts.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';

/** What the accounting channels answer. Amounts are in minor units. */
export interface LedgerAnswers {
  'accounting.accounts': AccountWithBalance[];
  'accounting.saveAccount': AccountWithBalance[];
  'accounting.deleteAccount': AccountWithBalance[];
  'accounting.mapping': {
    roles: readonly PostingRole[];
    mapping: AccountMapping;
    accounts: AccountWithBalance[];
  };
  'accounting.saveMapping': { mapping: AccountMapping };

  'accounting.journal': PageResult<JournalRow>;
  'accounting.entry': JournalEntryDetail;
  'accounting.postManual': number;

  'accounting.trialBalance': TrialBalanceRow[];
  'accounting.profitLoss': ProfitLossStatement;
  'accounting.balanceSheet': BalanceSheetStatement;
  'accounting.tree': AccountTreeNode[];
  'accounting.accountLedger': AccountLedgerView;
}

export type ChartAccount = Omit<Tables['accounts'], 'type'> & { type: AccountType };

/** The balance is by the account's nature, so a normal one is positive. Null where it was not asked for. */
export type AccountWithBalance = ChartAccount & { balance: number | null };

/** From a posting role's code to the code of the account chosen for it. Roles on their own account are left out. */
export type AccountMapping = Readonly<Record<string, string>>;

export type JournalEntry = Tables['journal_entries'];
export type JournalLine = Tables['journal_lines'];

type NamedAccount = { account_code: string; account_name: string };

export type JournalRow = JournalEntry & { lines: (JournalLine & NamedAccount)[] };

export type JournalLeg = Pick<JournalLine, 'id' | 'account_id' | 'debit' | 'credit'> &
  NamedAccount & { account_type: AccountType };

export type JournalEntryDetail = JournalEntry & {
  user_name: string | null;
  legs: JournalLeg[];
  debits: number;
  credits: number;
};

type AccountHeading = Pick<ChartAccount, 'code' | 'name' | 'type'>;

/** The balance is debit less credit, whatever the account's nature. */
export type TrialBalanceRow = AccountHeading & { debit: number; credit: number; balance: number };

export type StatementLine = AccountHeading & { amount: number };

export type ProfitLossStatement = {
  income: StatementLine[];
  expenses: StatementLine[];
  totalIncome: number;
  totalExpenses: number;
  netProfit: number;
};

export type BalanceSheetStatement = {
  assets: StatementLine[];
  liabilities: StatementLine[];
  /** Ends with the earnings to date, which belong to no account. */
  equity: StatementLine[];
  totalAssets: number;
  totalLiabilities: number;
  totalEquity: number;
};

export type AccountTreeNode = AccountHeading &
  Pick<ChartAccount, 'id' | 'is_system' | 'parent_id'> & {
    own_balance: number;
    /** With every sub-account rolled in. */
    balance: number;
    depth: number;
    /** From the top-level account down to the parent. */
    ancestors: number[];
    /** The number of direct sub-accounts. */
    children: number;
  };

export type AccountLedgerRow = Pick<
  JournalEntry,
  'entry_no' | 'entry_date' | 'memo' | 'reference_type' | 'reference_id'
> &
  Pick<JournalLine, 'entry_id' | 'account_id' | 'debit' | 'credit'> &
  NamedAccount & {
    line_id: number;
    /** The running balance after this line. */
    balance: number;
  };

export type AccountLedgerView = {
  account: ChartAccount;
  /** How many accounts' lines it holds. */
  accounts: number;
  opening: number;
  closing: number;
  debits: number;
  credits: number;
  /** The balance before the first of the rows. */
  before: number;
  rows: AccountLedgerRow[];
  /** How many lines the period has, where a page of them was asked for. */
  lines?: number;
};
