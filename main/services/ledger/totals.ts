import { type AccountType, DEBIT_NATURE } from '../../../shared/ledger/accounts.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import type { ChartAccount } from './records.ts';

/** Sums over the journal, from which every balance and statement is made. No total is ever stored. */

export type LedgerReader = Pick<ServiceContext, 'db'>;

export type JournalScope = {
  /** Both days are inclusive. */
  from?: string | null;
  to?: string | null;
  /** Keeps the entries that one person posted. */
  userId?: number | null;
  /** Adds up only the accounts of these types. */
  types?: readonly AccountType[];
  /** Answers only the account of this code. */
  code?: string;
};

export type AccountTotal = {
  account: ChartAccount;
  debit: number;
  credit: number;
  /** Whether it has any line in the scope; the lines may still add up to nothing. */
  posted: boolean;
};

/** Every account by code, also one that sync marked as deleted: its lines still count. */
export function accountTotals(
  { db }: LedgerReader,
  { from, to, userId, types, code }: JournalScope = {},
): AccountTotal[] {
  const { conditions, params, where } = filters('TRUE');
  let source = 'journal_lines l';
  if (from || userId) {
    source = 'journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id';
    if (from) where('e.entry_date >= ?', from);
    if (to) where('e.entry_date <= ?', to);
    if (userId) where('e.user_id = ?', userId);
  } else if (to) {
    // Most lines count, so leaving the later entries out is much quicker than looking up each line's date.
    const later = 'SELECT id FROM journal_entries WHERE entry_date > ?';
    const { first } = db
      .prepare<{ first: number | null }>(`SELECT MIN(+id) AS first FROM (${later})`)
      .get(to)!;
    if (first !== null) where(`(l.entry_id < ? OR l.entry_id NOT IN (${later}))`, first, to);
  }
  if (types) {
    // The plus keeps SQLite from searching each entry once for every account.
    const ofTypes = 'SELECT id FROM accounts WHERE type IN (SELECT value FROM json_each(?))';
    where(`+l.account_id IN (${ofTypes})`, JSON.stringify(types));
  }
  if (code) where('l.account_id = (SELECT id FROM accounts WHERE code = ?)', code);
  return db
    .prepare<ChartAccount & { debit: number | null; credit: number | null }>(
      `SELECT a.*, sums.debit, sums.credit FROM accounts a LEFT JOIN (
         SELECT l.account_id, SUM(l.debit) AS debit, SUM(l.credit) AS credit FROM ${source}
         WHERE ${conditions.join(' AND ')} GROUP BY l.account_id
       ) sums ON sums.account_id = a.id ORDER BY a.code`,
    )
    .all(...params)
    .filter((account) => !code || account.code === code)
    .map(({ debit, credit, ...account }) => ({
      account,
      debit: debit ?? 0,
      credit: credit ?? 0,
      posted: debit !== null,
    }));
}

/** Positive in the account's normal direction. */
export function balanceByNature(
  type: AccountType,
  { debit, credit }: { debit: number; credit: number },
): number {
  return DEBIT_NATURE.has(type) ? debit - credit : credit - debit;
}
