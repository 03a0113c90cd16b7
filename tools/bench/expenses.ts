/*
 * Times the lists of expenses, requisitions and cheques, and the bank lines still to reconcile, in
 * one large shop. Pages are compared with reference SQL through `checkPage`, and totals with sums
 * taken straight from the tables. The groups run in turn; the cheques are announced before their
 * repeat is timed, and the reconciliation ticks off old journal lines before its read.
 */
import { ok, strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { dueAlerts } from '../../main/services/banking/dueAlerts.ts';
import type { ExpenseRow } from '../../main/services/expenses/records.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, LONGEST_STALL, timeRead } from './measure.ts';

const PAGE = 50;

/** The lists of expenses, requisitions and cheques, and the lines to reconcile. */
export async function benchExpenses(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['expenses', 'accounting', 'cheques'] });
  try {
    return [
      ...(await benchSpending(shop)),
      ...(await benchCheques(shop)),
      ...(await benchReconciliation(shop)),
    ];
  } finally {
    shop.close();
  }
}

async function benchSpending(shop: Shop): Promise<BenchRow[]> {
  const { value } = tillOf(shop);
  const page = 200;
  // Expenses of one date are ordered by id, so the expected ids have a single order. The
  // one-category case also expects every expense of category 1 whose id divides by ten: 40 belongs
  // to the list, 41 does not.
  const newest = (condition: string) =>
    `SELECT id FROM expenses WHERE ${condition} ORDER BY expense_date DESC, id DESC`;
  // Only the sorted value is selected, so expenses with equal amounts or categories may come in
  // either order. NOCASE matters for the category names and has no effect on numbers.
  const sorted = (by: string) => `SELECT ${by} FROM expenses ORDER BY 1 COLLATE NOCASE`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'expenses.list'>, keyof ExpenseRow, string][] = [
    ['first page', {}, 'id', newest('TRUE')],
    ['middle page', { page }, 'id', newest('TRUE')],
    ['one category', { categoryId: 2 }, 'id', newest('category_id = 2 OR (category_id = 1 AND id % 10 = 0)')],
    ['middle page by amount', { sort: 'amount', page }, 'amount', sorted('amount')],
    ['middle page by category', { sort: 'category_name', page }, 'category_name', sorted('(SELECT name FROM expense_categories WHERE id = category_id)')],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, column, sql] of cases) {
    const timed = await timeRead(shop, {
      name: `expenses, ${name}`,
      limit: PAGE,
      read: () => shop.call('expenses.list', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return [
    ...rows,
    ...(await timeRead(shop, {
      name: 'expense categories with their use',
      limit: PAGE,
      read: () => shop.call('expenses.manageCategories'),
      // What the categories spent must add up to all expenses, so an expense that is left out or
      // counted twice shows.
      check: (categories) =>
        strictEqual(
          categories.reduce((sum, { spent }) => sum + spent, 0),
          value('SELECT SUM(amount) FROM expenses'),
        ),
    })),
    ...(await timeRead(shop, {
      name: 'requisitions, middle page by amount',
      limit: PAGE,
      read: () => shop.call('requisitions.list', { sort: 'amount', page: 30 }),
      check: (answer) =>
        checkPage(shop, answer, 'amount', 'SELECT amount FROM expense_requisitions ORDER BY 1'),
    })),
  ];
}

async function benchCheques(shop: Shop): Promise<BenchRow[]> {
  // This call announces the 200 due cheques. It must come before the timed calls below, which
  // expect to find none left to announce.
  strictEqual(dueAlerts(shop.ctx(null)), 200);
  return [
    ...(await timeRead(shop, {
      name: 'cheques, every status',
      limit: PAGE,
      read: () => shop.call('cheques.list', { direction: 'received' }),
      check: (cheques) => strictEqual(cheques.length, 500),
    })),
    ...(await timeRead(shop, {
      name: 'due cheques, all announced already',
      limit: 5,
      read: async () => dueAlerts(shop.ctx(null)),
      check: (announced) => strictEqual(announced, 0),
    })),
  ];
}

/** For a shop that reconciles every month: all older lines are ticked. */
function benchReconciliation(shop: Shop): Promise<BenchRow[]> {
  const { value } = tillOf(shop);
  // Shared by the update and the check, so both speak of the same account.
  const bankLines = `account_id = (SELECT id FROM accounts WHERE code = '1010')`;
  // The one bound date is both the tick and the cut-off. The comparison is strict, so entries
  // dated exactly 30 days ago stay open.
  shop.db
    .prepare(
      `UPDATE journal_lines SET reconciled_at = ?1
       WHERE ${bankLines} AND entry_id IN (SELECT id FROM journal_entries WHERE entry_date < ?1)`,
    )
    .run(addDays(today(), -30));
  return timeRead(shop, {
    name: 'a month of bank lines to reconcile',
    limit: 500,
    mainThreadLimit: LONGEST_STALL,
    read: () => shop.call('finance.unreconciled'),
    check({ opening, lines }) {
      // Guards against timing a list that is nearly empty.
      ok(lines.length > 1000);
      // The opening balance has to stand for the ticked lines. With an opening of 500 and open
      // lines of 200 debit and 50 credit the result is 650, which must equal the sum of all bank
      // lines.
      strictEqual(
        lines.reduce((sum, line) => sum + line.debit - line.credit, opening),
        value(`SELECT SUM(debit - credit) FROM journal_lines WHERE ${bankLines}`),
      );
    },
  });
}
