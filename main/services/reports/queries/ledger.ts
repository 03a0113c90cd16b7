/*
 * Turns the ledger's statements and its journal lines into flat report rows. The trial balance,
 * profit and loss and balance sheet only reshape what the statement functions work out, while the
 * two listings of journal lines run their own SQL over the same joined tables. The general ledger
 * alone carries something from row to row, a running balance, so its lines have to be read oldest
 * first.
 */
import { addDays } from '../../../../shared/days.ts';
import type { ReportRow } from '../../../../shared/reports/report.ts';
import type { StatementLine } from '../../ledger/records.ts';
import { balanceSheet, profitAndLoss, trialBalance } from '../../ledger/statements.ts';
import { accountTotals, balanceByNature } from '../../ledger/totals.ts';
import { type ReportQueries, select } from '../query.ts';
import { onDays, optional, pinned, sql, userName } from '../sql.ts';

const ENTRY_LINE = sql`e.id AS entry_id, e.entry_date, e.entry_no, a.code AS account_code, a.name AS account_name,
  e.memo, l.debit, l.credit`;
/**
 * In SQLite a CROSS JOIN also fixes the order of the loops: entries first, then the lines of each,
 * then the account of each line. The conditions on the entry therefore narrow the work before any
 * line is read.
 */
const ENTRY_LINES = sql`journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
  CROSS JOIN accounts a ON a.id = l.account_id`;

/** `ledger_code` is what a drill opens; totals and the earnings, which are no account, have none. */
function section(name: string, lines: readonly StatementLine[], total: number): ReportRow[] {
  // An empty list of lines still gives its total row.
  return [
    ...lines.map(({ code, name: account_name, amount }) => ({
      section: name,
      account_code: code,
      account_name,
      amount,
      ledger_code: code === '3999' ? null : code,
    })),
    { section: name, account_code: null, account_name: `Total ${name.toLowerCase()}`, amount: total },
  ];
}

export const ledgerQueries: ReportQueries = {
  trial_balance: (ctx, q) =>
    trialBalance(ctx, q.to, q.userId).map(({ code, name, ...sums }) => ({
      account_code: code,
      account_name: name,
      ledger_code: code,
      ...sums,
    })),

  profit_loss(ctx, q) {
    const statement = profitAndLoss(ctx, q.from, q.to, q.userId);
    return [
      ...section('Income', statement.income, statement.totalIncome),
      ...section('Expenses', statement.expenses, statement.totalExpenses),
      { section: 'Result', account_code: null, account_name: 'Net profit', amount: statement.netProfit },
    ];
  },

  balance_sheet(ctx, q) {
    const sheet = balanceSheet(ctx, q.to, q.userId);
    return [
      ...section('Assets', sheet.assets, sheet.totalAssets),
      ...section('Liabilities', sheet.liabilities, sheet.totalLiabilities),
      ...section('Equity', sheet.equity, sheet.totalEquity),
    ];
  },

  general_ledger(ctx, q) {
    const lines = select<{ debit: number; credit: number }>(
      ctx,
      sql`SELECT ${ENTRY_LINE} FROM ${ENTRY_LINES}
      WHERE ${onDays('e.entry_date', q)}
        ${optional(['l.account_id IN (SELECT id FROM accounts WHERE code = ?)', q.accountCode])}
      ORDER BY e.entry_date, e.id, l.id LIMIT ${q.limit}`,
    );
    // Gives undefined when no account was asked for or no totals come back, and otherwise the
    // account's type with its signed amount.
    const balanceOn = (to: string) => {
      const [total] = q.accountCode ? accountTotals(ctx, { to, code: q.accountCode }) : [];
      return total && { type: total.account.type, amount: balanceByNature(total.account.type, total) };
    };
    // The opening balance runs up to the day before the period, so that the lines of the first day
    // are added once, by the loop below.
    const opening = balanceOn(addDays(q.from, -1));
    if (!opening) return lines.map((line) => ({ ...line, balance: null }));

    let balance = opening.amount;
    const rows = lines.map((line) => {
      // The balance shown is the one after the line: an opening 500 with lines worth +200 and -50
      // gives 700 and then 650.
      balance += balanceByNature(opening.type, line);
      return { ...line, balance };
    });
    // The limit may have cut lines off, and the closing balance is still that of the period's end.
    const closing = rows.length < q.limit ? balance : balanceOn(q.to)!.amount;
    // The account code is certain to be set here, since without one there is no opening balance
    // and the method has already returned.
    return { rows, meta: { account_code: q.accountCode!, opening: opening.amount, closing } };
  },

  journal_entries: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${ENTRY_LINE}, e.reference_type, ${userName('e.user_id')} AS user_name FROM ${ENTRY_LINES}
      WHERE ${pinned('e.id = ?', q.entryId, onDays('e.entry_date', q))} ${optional(['e.user_id = ?', q.userId])}
      ORDER BY e.entry_date DESC, e.id DESC, l.id LIMIT ${q.limit}`,
    ),
};
