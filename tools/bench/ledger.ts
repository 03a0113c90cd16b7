/*
 * Times the accounting reads, the shift pages and the posting of journal entries in a large shop,
 * and checks what the reads answer against plain SQL. The shop's own code is reached through
 * shop.call and postJournal, while the floors run hand-written statements on a second connection
 * to the same database. The groups are awaited one after another, so no two measurements share the
 * thread, and posting runs last, after the reads have been checked against the journal.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';
import type { DatabaseSync } from 'node:sqlite';

import { now } from '../../main/db/time.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { accountByCode } from '../../main/services/ledger/mapping.ts';
import { postJournal } from '../../main/services/ledger/posting.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { addDays } from '../../shared/days.ts';
import { LEDGER_LINES } from '../../shared/ledger/accounts.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, compareWithFloor, LONGEST_STALL, openFloorConnection, timeRead } from './measure.ts';

/**
 * Milliseconds that a page may take, not a number of rows.
 */
const PAGE = 50;
/**
 * Read once when the module loads, so a run that passes midnight keeps one day throughout.
 */
const to = now().slice(0, 10);
/**
 * BETWEEN counts both ends, so the month spans 31 days.
 */
const from = addDays(to, -30);

/** The journal, the statements and the cash page in the large shop, and writing a sale's entry. */
export async function benchLedger(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['accounting'] });
  const floor = openFloorConnection(shop);
  try {
    return [
      ...(await benchJournal(shop)),
      ...(await benchStatements(shop, floor)),
      ...(await benchAccountLedger(shop, floor)),
      ...(await benchShifts(shop)),
      ...(await benchPosting(shop, floor)),
    ];
  } finally {
    // Both connections close even when a measurement throws.
    floor.close();
    shop.close();
  }
}

async function benchJournal(shop: Shop): Promise<BenchRow[]> {
  const since = (day: string) => `entry_date BETWEEN '${day}' AND '${to}'`;
  const yearAgo = addDays(to, -365);
  // An IN rather than a join: an entry with two cash lines still counts once, as it does in the
  // journal's list.
  const onCash = `id IN (SELECT entry_id FROM journal_lines JOIN accounts a ON a.id = account_id WHERE code = '1000')`;
  // Each case pairs a query with the SQL condition that must pick the same entries. Page 4000
  // skips 3999 pages, and checkPage fails on an empty page, so the shop must hold more entries
  // than that.
  const cases: [string, ChannelInput<'accounting.journal'>, string][] = [
    ['first page', {}, 'TRUE'],
    ['middle page', { page: 4000 }, 'TRUE'],
    ['a month', { from, to }, since(from)],
    ['a year', { from: yearAgo, to }, since(yearAgo)],
    ['all years by date', { from: '2000-01-01', to }, since('2000-01-01')],
    ['a month of one account', { from, to, accountCode: '1000' }, `${since(from)} AND ${onCash}`],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, condition] of cases) {
    const timed = await timeRead(shop, {
      name: `journal, ${name}`,
      limit: PAGE,
      read: () => shop.call('accounting.journal', query),
      // Ids are unique, so this order has no ties and the page must match row by row.
      check: (page) =>
        checkPage(shop, page, 'id', `SELECT id FROM journal_entries WHERE ${condition} ORDER BY id DESC`),
    });
    rows.push(...timed);
  }
  return rows;
}

/** A read against its floor, and how long it keeps the main thread busy. `check` gets both answers. */
async function againstFloor<Answer, Floor>(
  shop: Shop,
  name: string,
  {
    read,
    floor,
    check,
  }: { read: () => Promise<Answer>; floor: () => Floor; check: (ours: Answer, floor: Floor) => void },
): Promise<BenchRow[]> {
  // With a mainThreadLimit, timeRead answers two rows. The first, the waiting time, is dropped
  // because compareWithFloor below measures it too.
  const [, mainThread] = await timeRead(shop, {
    name,
    mainThreadLimit: LONGEST_STALL,
    read,
    // The check comes once, after the last timed run, and nothing is written between the read and
    // this floor, so both see the same data.
    check: (answer) => check(answer, floor()),
  });
  // The limit is a ratio of medians: 30 ms against a floor of 20 ms gives 1.5, within 2.
  return [...(await compareWithFloor({ name, limit: 2, rounds: 5, ours: read, floor })), mainThread!];
}

async function benchStatements(shop: Shop, connection: DatabaseSync): Promise<BenchRow[]> {
  // No entry lies after today, so the least that a statement up to today needs is one pass over the lines' index.
  const allTime = connection.prepare(
    'SELECT account_id, SUM(debit) - SUM(credit) AS balance FROM journal_lines GROUP BY account_id',
  );
  const yearAgo = addDays(to, -365);
  // Entries below the first id after the day need no look at their date; the NOT IN sorts out the
  // rest. If entries 70 and 72 lie after the day and 71 does not, line sums take 69 by the first
  // test and 71 by the second. With no later entry MIN is NULL, but NOT IN an empty set holds for
  // every line. The plus keeps SQLite from walking the ids in order to find the minimum.
  const upToDay = connection.prepare(
    `SELECT account_id, SUM(debit) - SUM(credit) AS balance FROM journal_lines
     WHERE entry_id < (SELECT MIN(+id) FROM journal_entries WHERE entry_date > :day)
       OR entry_id NOT IN (SELECT id FROM journal_entries WHERE entry_date > :day) GROUP BY account_id`,
  );
  // CROSS JOIN makes SQLite start from the month's entries and look up their lines. The plus signs
  // keep account_id from steering it to an index on that column.
  const month = connection.prepare(
    `SELECT account_id, SUM(debit) - SUM(credit) AS balance
     FROM journal_entries e CROSS JOIN journal_lines ON entry_id = e.id
     WHERE entry_date BETWEEN ? AND ? AND +account_id IN (SELECT id FROM accounts WHERE type IN ('income', 'expense'))
     GROUP BY +account_id`,
  );
  // An account without a sum makes this throw, which timeRead reports as a wrong answer.
  const balanceOf = (code: string, sums: ReturnType<typeof allTime.all>) =>
    Number(sums.find((sum) => sum.account_id === accountByCode(shop.ctx(), code)!.id)!.balance);

  return [
    ...(await againstFloor(shop, 'trial balance', {
      read: () => shop.call('accounting.trialBalance', { to }),
      floor: () => allTime.all(),
      // Account 1000 has to come first in the answer; its balance alone is compared.
      check: ([cash], sums) => strictEqual(cash?.balance, balanceOf('1000', sums)),
    })),
    ...(await againstFloor(shop, 'balance sheet', {
      read: () => shop.call('accounting.balanceSheet', { to }),
      floor: () => allTime.all(),
      check: ({ assets }, sums) => strictEqual(assets[0]?.amount, balanceOf('1000', sums)),
    })),
    ...(await againstFloor(shop, 'balance sheet of a year ago', {
      read: () => shop.call('accounting.balanceSheet', { to: yearAgo }),
      floor: () => upToDay.all({ day: yearAgo }),
      check: ({ assets }, sums) => strictEqual(assets[0]?.amount, balanceOf('1000', sums)),
    })),
    ...(await againstFloor(shop, 'chart of accounts', {
      read: () => shop.call('accounting.tree'),
      floor: () => allTime.all(),
      check: ([cash], sums) => strictEqual(cash?.own_balance, balanceOf('1000', sums)),
    })),
    ...(await againstFloor(shop, 'profit and loss of a month', {
      read: () => shop.call('accounting.profitLoss', { from, to }),
      floor: () => month.all(from, to),
      // Income stands on the credit side, so debit minus credit is negative: 1000 credited gives
      // -1000, and the sign is turned to match the statement.
      check: ({ income }, sums) => strictEqual(income[0]?.amount, -balanceOf('4000', sums)),
    })),
  ];
}

function benchAccountLedger(shop: Shop, connection: DatabaseSync): Promise<BenchRow[]> {
  const accountId = accountByCode(shop.ctx(), '1000')!.id;
  // The opening balance is the whole balance less what moved from the first day on: 900 in all
  // with 250 since then leaves 650. This spares reading the years before the month.
  const opening = connection.prepare(
    `SELECT (SELECT SUM(debit - credit) FROM journal_lines WHERE account_id = :accountId)
       - (SELECT SUM(debit - credit) FROM journal_entries e CROSS JOIN journal_lines ON entry_id = e.id
          WHERE account_id = :accountId AND entry_date >= :from) AS balance`,
  );
  // Cut at LEDGER_LINES, and the check compares every id in order, so the service must cut and
  // sort in the same way.
  const lines = connection.prepare(
    `SELECT l.id, entry_id, entry_no, entry_date, memo, reference_type, reference_id, debit, credit
     FROM journal_entries e CROSS JOIN journal_lines l ON entry_id = e.id
     WHERE account_id = ? AND entry_date BETWEEN ? AND ? ORDER BY entry_date, e.id LIMIT ${LEDGER_LINES}`,
  );
  return againstFloor(shop, 'cash ledger of a month', {
    read: () => shop.call('accounting.accountLedger', { accountId, from, to }),
    floor: () => ({
      opening: opening.get({ accountId, from })!.balance,
      lines: lines.all(accountId, from, to),
    }),
    check(ledger, floor) {
      // A month with few lines would measure next to nothing, so it fails here.
      ok(ledger.rows.length > 1000);
      strictEqual(ledger.opening, floor.opening);
      deepStrictEqual(
        ledger.rows.map((row) => row.line_id),
        floor.lines.map((line) => line.id),
      );
    },
  });
}

async function benchShifts(shop: Shop): Promise<BenchRow[]> {
  // The bare shift_id leaves out sales without a shift. Voided sales are left out as well, since
  // the count must equal the one in the shift report.
  const busiest = shop.db
    .prepare<{ id: number; count: number }>(
      `SELECT shift_id AS id, COUNT(*) AS count FROM sales WHERE shift_id AND status <> 'voided' GROUP BY 1 ORDER BY 2 DESC`,
    )
    .get()!;
  return [
    ...(await timeRead(shop, {
      name: 'shift report, the busiest shift',
      limit: LONGEST_STALL,
      read: () => shop.call('cash.shiftReport', { id: busiest.id }),
      check: ({ sales }) => strictEqual(sales.count, busiest.count),
    })),
    ...(await timeRead(shop, {
      name: 'shifts, sorted by expected cash',
      limit: PAGE,
      read: () => shop.call('cash.shifts', { sort: 'expected_cash' }),
      // Two shifts may expect the same cash, so the values are compared and not the ids.
      check: (page) =>
        checkPage(shop, page, 'expected_cash', 'SELECT expected_cash FROM cash_shifts ORDER BY 1 NULLS LAST'),
    })),
  ];
}

const ENTRIES_A_ROUND = 200;

/** All entries of a round share one commit, as a posting shares its sale's: the disk would hide everything else. */
function benchPosting(shop: Shop, connection: DatabaseSync): Promise<BenchRow[]> {
  const ctx = shop.ctx();
  // The entry balances: debits of 1150 and 600 make 1750, as do credits of 1000, 150 and 600.
  const lines = [
    { account: '1000', debit: 1150, credit: 0 },
    { account: '4000', debit: 0, credit: 1000 },
    { account: '2100', debit: 0, credit: 150 },
    { account: '5000', debit: 600, credit: 0 },
    { account: '1200', debit: 0, credit: 600 },
  ];
  // Both sides use the same headings, and each round starts again at 1, so reference ids repeat
  // from round to round.
  const heading = (n: number) => ({ memo: `Sale ${n}`, reference_type: 'sale', reference_id: n }) as const;

  const writes = floorWrites(connection);
  // Reshaped once here, so that the floor's time holds only its writes.
  const stored = lines.map(({ account, debit, credit }) => [account, debit, credit] as const);

  return compareWithFloor({
    name: `posting ${ENTRIES_A_ROUND} entries of five lines`,
    limit: 3,
    rounds: 15,
    ours: () =>
      shop.db.transaction(() => {
        for (let n = 1; n <= ENTRIES_A_ROUND; n++) postJournal(ctx, { ...heading(n), lines });
      }),
    floor() {
      // Takes the write lock at once. The other side has committed by then, because
      // compareWithFloor runs the two in turns.
      connection.exec('BEGIN IMMEDIATE');
      for (let n = 1; n <= ENTRIES_A_ROUND; n++) writes.post(heading(n), stored);
      connection.exec('COMMIT');
    },
  });
}
