import { LEDGER_LINES } from '../../../shared/ledger/accounts.ts';
import { filters } from '../../db/filters.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { descendantIds, requireAccount } from './accounts.ts';
import type { AccountLedgerRow, AccountLedgerView } from './records.ts';
import { balanceByNature, type LedgerReader } from './totals.ts';

const MOST_LINES = 20_000;

/** The lines of an account and its sub-accounts with a running balance. The sums cover the lines returned. */
export function accountLedger(
  ctx: LedgerReader,
  query: ChannelData<'accounting.accountLedger'>,
): AccountLedgerView {
  const { accountId, includeSubAccounts = true, from, to, limit = LEDGER_LINES } = query;
  const account = requireAccount(ctx, accountId);
  const ids = [accountId, ...(includeSubAccounts ? descendantIds(ctx, accountId) : [])];

  const { conditions, params, where } = filters();
  where('l.account_id IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
  if (from) where('e.entry_date >= ?', from);
  if (to) where('e.entry_date <= ?', to);
  // Along the date index the lines come in order, so the limit ends the search too.
  const rows = ctx.db
    .prepare<AccountLedgerRow>(
      `SELECT l.id AS line_id, l.entry_id, e.entry_no, e.entry_date, e.memo, e.reference_type, e.reference_id,
         l.account_id, a.code AS account_code, a.name AS account_name, l.debit, l.credit, 0 AS balance
       FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id JOIN accounts a ON a.id = l.account_id
       WHERE ${conditions.join(' AND ')} ORDER BY e.entry_date, e.id, l.id LIMIT ?`,
    )
    .all(...params, Math.min(limit, MOST_LINES));

  const opening = from ? balanceByNature(account.type, sumsBefore(ctx, ids, from)) : 0;
  const view = { account, accounts: ids.length, opening, closing: opening, debits: 0, credits: 0, rows };
  for (const row of rows) {
    view.debits += row.debit;
    view.credits += row.credit;
    view.closing += balanceByNature(account.type, row);
    row.balance = view.closing;
  }
  return view;
}

function sumsBefore({ db }: LedgerReader, accountIds: readonly number[], day: string) {
  return db
    .prepare<{ debit: number; credit: number }>(
      `SELECT COALESCE(SUM(debit), 0) AS debit, COALESCE(SUM(credit), 0) AS credit FROM journal_lines
       WHERE account_id IN (SELECT value FROM json_each(?))
         AND entry_id NOT IN (SELECT id FROM journal_entries WHERE entry_date >= ?)`,
    )
    .get(JSON.stringify(accountIds), day)!;
}
