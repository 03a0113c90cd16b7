/*
 * Times the pages that list everything in a large shop, and weighs what they are sent. A full
 * stock count and the bank's reconciliation run one after the other on the same shop, through the
 * same calls that a page makes. Each measured call adds a row for its time and one for the size of
 * its answer, and hands the answer on, because the next step needs its ids or totals. Reconciling
 * comes last, since it uses up the open lines that the bank tab is timed with.
 */
import { strictEqual } from 'node:assert';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL } from './measure.ts';
import { longestStall } from './stalls.ts';

/** What a page gets must not grow with the age of the shop: it passes through the browser, which freezes meanwhile. */
const LARGEST_ANSWER_KB = 100;

/** What the pages ask for that lists everything there is. */
export async function benchAnswers(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['accounting'] });
  try {
    return [...(await benchFullCount(shop)), ...(await benchBank(shop))];
  } finally {
    shop.close();
  }
}

async function measureAnswer<Answer>(
  rows: BenchRow[],
  name: string,
  limit: number,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const began = performance.now();
  const answer = await ask();
  // The clock is read before the answer is turned into JSON, so weighing it doesn't count as
  // waiting. The size is in characters, which equals bytes only for plain Latin text.
  rows.push(
    { name, value: performance.now() - began, unit: 'ms', limit },
    {
      name: `${name}, answer`,
      value: JSON.stringify(answer).length / 1024,
      unit: 'KB',
      limit: LARGEST_ANSWER_KB,
    },
  );
  return answer;
}

/** A shop that has never reconciled has a line for every card sale it ever made. */
async function benchBank(shop: Shop): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  const statement_date = today();
  // Kept as a function because it runs twice: once timed, and once at the end to see that no line
  // is left.
  const ask = () =>
    shop.call('finance.unreconciled', { up_to: statement_date, part: { page: 1, pageSize: 100 } });
  const { opening, all } = await measureAnswer(rows, 'opening the bank tab', 1500, ask);
  const cash = (await shop.call('accounting.accounts', { balances: false })).find(
    ({ code }) => code === '1000',
  );
  // The ledger starts on the first of the month: a statement_date of 2025-03-18 gives 2025-03-01.
  await measureAnswer(rows, 'opening the cash ledger of this month', 1500, () =>
    shop.call('accounting.accountLedger', {
      accountId: cash!.id,
      from: `${statement_date.slice(0, 7)}-01`,
      part: { pageSize: 100 },
    }),
  );
  const name = `reconciling ${all!.lines} lines`;
  const began = performance.now();
  // The lines are named by the newest one and the exceptions, here none, so the request stays
  // small however many there are. The balance is the opening one plus the sum of all open lines,
  // which is what a statement shows once every one of them has cleared.
  const stall = await longestStall(() =>
    shop.call('finance.reconcile', {
      line_ids: [],
      all_but: { newest_line: all!.newest!, unticked: [] },
      statement_balance: opening + all!.amount,
      statement_date,
    }),
  );
  // Without this, a call that reconciled nothing would pass for a very fast one.
  strictEqual((await ask()).all!.lines, 0);
  return [
    ...rows,
    { name, value: performance.now() - began, unit: 'ms' },
    { name: `${name}, longest stall`, value: stall, unit: 'ms', limit: LONGEST_STALL },
  ];
}

async function benchFullCount(shop: Shop): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  // The first long read of a process loads its code.
  await shop.call('inventory.startCount', { kind: 'full', part: { pageSize: 1 } });
  const { id, items } = await measureAnswer(rows, 'starting a full count', 1500, () =>
    shop.call('inventory.startCount', { kind: 'full', part: { pageSize: 1 } }),
  );
  await measureAnswer(rows, 'saving a line of it', 700, () =>
    shop.call('inventory.saveCountItems', {
      count_id: id,
      items: [{ id: items[0]!.id, counted_quantity: 5 }],
      part: { pageSize: 1 },
    }),
  );
  await measureAnswer(rows, 'its page in the middle', 700, () =>
    shop.call('inventory.getCount', { id, part: { page: 900, pageSize: 50 } }),
  );
  await measureAnswer(rows, 'finding a product in it', 700, () =>
    shop.call('inventory.getCount', { id, part: { search: '12345', pageSize: 50 } }),
  );
  return rows;
}
