import { LEDGER_LINES } from '../../../shared/ledger/accounts.ts';
import { filters } from '../../db/filters.ts';
import { pageOf } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { descendantIds, requireAccount } from './accounts.ts';
import type { AccountLedgerRow, AccountLedgerView } from './records.ts';
import { balanceByNature, type LedgerReader } from './totals.ts';

const MOST_LINES = 20_000;

/**
 * The lines of an account and its sub-accounts with a running balance. With a page of them the sums cover the whole
 * period, otherwise the lines returned.
 */
export function accountLedger(
  ctx: LedgerReader,
  query: ChannelData<'accounting.accountLedger'>,
): AccountLedgerView {
  const { accountId, includeSubAccounts = true, from, to, part, limit = LEDGER_LINES } = query;
  const { page, pageSize } = pageOf(part ?? {});
  const skipped = part ? (page - 1) * pageSize : 0;
  const account = requireAccount(ctx, accountId);
  const ids = [accountId, ...(includeSubAccounts ? descendantIds(ctx, accountId) : [])];

  const { conditions, params, where } = filters();
  where('l.account_id IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
  if (from) where('e.entry_date >= ?', from);
  if (to) where('e.entry_date <= ?', to);
  // Along the date index the lines come in order, so the limit ends the search too. They leave SQLite as one JSON
  // text, because thousands of its own row objects take longer to make and to pass between threads than to find.
  const { json } = ctx.db
    .prepare<{ json: string }>(
      `SELECT '[' || COALESCE(group_concat(line), '') || ']' AS json FROM (
         SELECT json_object('line_id', l.id, 'entry_id', e.id, 'entry_no', e.entry_no, 'entry_date', e.entry_date,
           'memo', e.memo, 'reference_type', e.reference_type, 'reference_id', e.reference_id, 'account_id', a.id,
           'account_code', a.code, 'account_name', a.name, 'debit', l.debit, 'credit', l.credit, 'balance', 0) AS line
         FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id CROSS JOIN accounts a ON a.id = l.account_id
         WHERE ${conditions.join(' AND ')} ORDER BY e.entry_date, e.id, l.id LIMIT ? OFFSET ?
       )`,
    )
    .get(...params, part ? pageSize : Math.min(limit, MOST_LINES), skipped)!;
  const rows: AccountLedgerRow[] = JSON.parse(json);

  const opening = from ? balanceByNature(account.type, sumsBefore(ctx, ids, from)) : 0;
  /** The sums of the period's first lines, or of all. */
  const sumsOf = (lines: number) =>
    ctx.db
      .prepare<Sums & { lines: number }>(
        `SELECT COUNT(*) AS lines, COALESCE(SUM(debit), 0) AS debit, COALESCE(SUM(credit), 0) AS credit FROM (
           SELECT l.debit, l.credit FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
           WHERE ${conditions.join(' AND ')} ORDER BY e.entry_date, e.id, l.id LIMIT ?)`,
      )
      .get(...params, lines)!;
  const before = skipped > 0 ? opening + balanceByNature(account.type, sumsOf(skipped)) : opening;
  let balance = before;
  for (const row of rows) {
    balance += balanceByNature(account.type, row);
    row.balance = balance;
  }
  const shown = { account, accounts: ids.length, opening, before, rows };
  if (!part) {
    const total = (side: 'debit' | 'credit') => rows.reduce((sum, row) => sum + row[side], 0);
    return { ...shown, closing: balance, debits: total('debit'), credits: total('credit') };
  }
  const all = sumsOf(-1);
  const closing = opening + balanceByNature(account.type, all);
  return { ...shown, closing, debits: all.debit, credits: all.credit, lines: all.lines };
}

type Sums = { debit: number; credit: number };

/** Everything, less what came since: periods are mostly recent, and this way no old line's date is looked up. */
function sumsBefore({ db }: LedgerReader, accountIds: readonly number[], day: string) {
  const sums = (source: string, ...params: string[]) =>
    db
      .prepare<Sums>(
        `SELECT COALESCE(SUM(debit), 0) AS debit, COALESCE(SUM(credit), 0) AS credit FROM ${source}
         WHERE account_id IN (SELECT value FROM json_each(?))`,
      )
      .get(...params, JSON.stringify(accountIds))!;
  const all = sums('journal_lines');
  const since = sums(
    'journal_entries e CROSS JOIN journal_lines ON entry_id = e.id AND e.entry_date >= ?',
    day,
  );
  return { debit: all.debit - since.debit, credit: all.credit - since.credit };
}
