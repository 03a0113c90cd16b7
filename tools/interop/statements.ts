// hledger's view of a shop's ledger, beside the program's own statements.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';

import type { StatementLine } from '../../main/services/ledger/records.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { addDays } from '../../shared/days.ts';
import type { AccountType } from '../../shared/ledger/accounts.ts';
import { splitCsv } from '../../shared/parseCsv.ts';

/** hledger tells an account's type by the first part of its name. */
const TOP_LEVEL: Record<AccountType, string> = {
  asset: 'assets',
  liability: 'liabilities',
  equity: 'equity',
  income: 'revenues',
  expense: 'expenses',
};

/** The stored rows in hledger's format, read with no code of the ledger. */
export function journalText({ db }: Shop): string {
  const lines = db
    .prepare<{ entry_no: string; entry_date: string; type: AccountType; code: string; amount: number }>(
      `SELECT concat_ws(' ', e.entry_no, e.reference_type) AS entry_no, e.entry_date, a.type, a.code, l.debit - l.credit AS amount
       FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id JOIN accounts a ON a.id = l.account_id`,
    )
    .all();
  return [...Map.groupBy(lines, (line) => `${line.entry_date} ${line.entry_no}`)]
    .flatMap(([heading, entry]) => [
      heading,
      // With only one space before it, an amount would be read as part of the account's name.
      ...entry.map(
        ({ type, code, amount }) => `    ${TOP_LEVEL[type]}:${code}  ${(amount / 100).toFixed(2)}`,
      ),
      '',
    ])
    .join('\n');
}

/** One report of hledger's, as minor units by account code, and its last line. */
export function hledger(journal: string, ...args: string[]) {
  const csv = execFileSync('hledger', ['-f', '-', ...args, '-O', 'csv'], {
    input: journal,
    encoding: 'utf8',
    stdio: 'pipe',
    env: { ...process.env, LC_ALL: 'C.UTF-8' },
  });
  const rows = splitCsv(csv.trim()).map(
    ([name = '', amount]) => [name.split(':')[1], Math.round(Number(amount) * 100)] as const,
  );
  return {
    accounts: Object.fromEntries(rows.filter(([code, amount]) => code && amount !== 0)),
    total: rows.at(-1)![1],
  };
}

export function byCode(lines: readonly Pick<StatementLine, 'code' | 'amount'>[]): Record<string, number> {
  return Object.fromEntries(
    lines.filter(({ amount }) => amount !== 0).map(({ code, amount }) => [code, amount]),
  );
}

/** hledger has to arrive at the trial balance, the profit and loss and the balance sheet of each period. */
export async function assertSameStatements(
  shop: Shop,
  journal: string,
  periods: readonly (readonly [from: string, to: string])[],
): Promise<void> {
  for (const [from, to] of periods) {
    // hledger's end date is the first day that is left out.
    const until = ['-e', addDays(to, 1)];

    const trial = await shop.call('accounting.trialBalance', { to });
    const balances = hledger(journal, 'balance', ...until);
    assert.notDeepEqual(balances.accounts, {});
    assert.deepEqual(
      byCode(trial.map(({ code, balance }) => ({ code, amount: balance }))),
      balances.accounts,
    );

    const profit = await shop.call('accounting.profitLoss', { from, to });
    assert.deepEqual(
      { accounts: byCode([...profit.income, ...profit.expenses]), total: profit.netProfit },
      hledger(journal, 'incomestatement', '-b', from, ...until),
    );

    const sheet = await shop.call('accounting.balanceSheet', { to });
    assert.deepEqual(
      { accounts: byCode([...sheet.assets, ...sheet.liabilities]), total: sheet.totalEquity },
      hledger(journal, 'balancesheet', ...until),
    );
    console.log(`${from} to ${to}: trial balance, profit and loss and balance sheet agree`);
  }
}
