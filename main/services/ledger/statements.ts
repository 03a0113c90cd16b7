/*
 * Builds the trial balance, profit and loss statement, balance sheet and account tree afresh on
 * every call from the per-account sums of `accountTotals`. Each function picks a scope of days,
 * user or types, then shapes the totals into rows. The two statements go through `linesOf` and
 * `sum`, so their amounts are signed by the account's nature, while the trial balance keeps plain
 * debit less credit.
 */
import type { AccountType } from '../../../shared/ledger/accounts.ts';
import type {
  AccountTreeNode,
  BalanceSheetStatement,
  ProfitLossStatement,
  StatementLine,
  TrialBalanceRow,
} from './records.ts';
import { type AccountTotal, accountTotals, balanceByNature, type LedgerReader } from './totals.ts';

export function trialBalance(
  ctx: LedgerReader,
  to?: string | null,
  userId?: number | null,
): TrialBalanceRow[] {
  // Accounts without any line stay in, with zeros. A credit-natured account usually comes out
  // negative: debit 200 and credit 500 give -300.
  return accountTotals(ctx, { to, userId }).map(({ account: { code, name, type }, debit, credit }) => ({
    code,
    name,
    type,
    debit,
    credit,
    balance: debit - credit,
  }));
}

/** Lists only the accounts that were posted to in the period. */
export function profitAndLoss(
  ctx: LedgerReader,
  from: string,
  to: string,
  userId?: number | null,
): ProfitLossStatement {
  // `posted` is tested and not the amount, so an account whose lines cancel out in the period is
  // still listed, with 0.
  const totals = accountTotals(ctx, { from, to, userId, types: ['income', 'expense'] }).filter(
    ({ posted }) => posted,
  );
  const income = linesOf(totals, 'income');
  const expenses = linesOf(totals, 'expense');
  const [totalIncome, totalExpenses] = [sum(income), sum(expenses)];
  return { income, expenses, totalIncome, totalExpenses, netProfit: totalIncome - totalExpenses };
}

export function balanceSheet(ctx: LedgerReader, to: string, userId?: number | null): BalanceSheetStatement {
  const totals = accountTotals(ctx, { to, userId });
  const assets = linesOf(totals, 'asset');
  const liabilities = linesOf(totals, 'liability');
  // No entry ever closes a year, so all earnings since the first day stand here.
  const earnings = sum(linesOf(totals, 'income')) - sum(linesOf(totals, 'expense'));
  // The earnings line is added even at zero, and `totalEquity` includes it. With 1000 of sales and
  // 300 of expenses, all in cash, assets are 700 and so are the earnings, which makes both sides
  // agree.
  const equity: StatementLine[] = [
    ...linesOf(totals, 'equity'),
    { code: '3999', name: 'Current Period Earnings', type: 'equity', amount: earnings },
  ];
  return {
    assets,
    liabilities,
    equity,
    totalAssets: sum(assets),
    totalLiabilities: sum(liabilities),
    totalEquity: sum(equity),
  };
}

function linesOf(totals: readonly AccountTotal[], type: AccountType): StatementLine[] {
  return totals
    .filter(({ account }) => account.type === type)
    .map((total) => ({
      code: total.account.code,
      name: total.account.name,
      type,
      amount: balanceByNature(type, total),
    }));
}

function sum(lines: readonly StatementLine[]): number {
  return lines.reduce((total, line) => total + line.amount, 0);
}

/** The chart in tree order: each account is followed by all of its sub-accounts. */
export function accountTree(ctx: LedgerReader, { to }: { to?: string | null } = {}): AccountTreeNode[] {
  const totals = accountTotals(ctx, { to }).filter(({ account }) => !account.deleted_at);
  const ids = new Set<number | null>(totals.map(({ account }) => account.id));
  // A sub-account whose parent was filtered out above is grouped under null, so it moves to the
  // top level and isn't lost.
  const byParent = Map.groupBy(totals, ({ account }) =>
    ids.has(account.parent_id) ? account.parent_id : null,
  );

  const nodes: AccountTreeNode[] = [];
  const visit = (total: AccountTotal, ancestors: number[]): number => {
    const { id, code, name, type, is_system } = total.account;
    const children = byParent.get(id) ?? [];
    const own_balance = balanceByNature(type, total);
    const node = {
      id,
      code,
      name,
      type,
      is_system,
      parent_id: ancestors.at(-1) ?? null,
      own_balance,
      balance: own_balance,
      depth: ancestors.length,
      ancestors,
      children: children.length,
    };
    // The node goes in before its children, which gives the tree order, and its balance grows
    // afterwards in the same object. An own balance of 100 with children of 40 and 10 ends at 150.
    nodes.push(node);
    for (const child of children) node.balance += visit(child, [...ancestors, id]);
    return node.balance;
  };
  for (const top of byParent.get(null) ?? []) visit(top, []);
  return nodes;
}
