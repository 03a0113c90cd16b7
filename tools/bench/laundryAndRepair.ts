/*
 * Times what a laundry that also does repairs reads: the open work at the till, the run sheet, the
 * technicians, and twelve views each of the ticket and the job list. Both lists go through the
 * same function, which gets their differences from a table of names and SQL. Apart from the
 * settings nothing is written here, so the expected figures rest on the rows that the large shop
 * brings along. Views of the lists are checked against SQL built beside each query.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, timeRead } from './measure.ts';
import { OPEN_WORK } from './rows/laundryAndRepair.ts';

const limit = 50;

/**
 * `ownOrder` is put into a query that calls the list's table `w`, so the alias must stay the same
 * in both places. SQLite sorts NULL first, so `NULLS LAST` is what puts jobs without a technician
 * at the end. `as const` keeps the channels and sort names as literal types, which the type of the
 * queries is built from.
 */
const LISTS = [
  {
    channel: 'laundry.tickets',
    table: 'laundry_tickets',
    number: 'ticket_no',
    prefix: 'LDY',
    ownSort: 'piece_count',
    ownOrder: '(SELECT SUM(quantity) FROM laundry_ticket_items WHERE ticket_id = w.id)',
  },
  {
    channel: 'repair.jobs',
    table: 'repair_jobs',
    number: 'job_no',
    prefix: 'JOB',
    ownSort: 'technician_name',
    ownOrder: '(SELECT full_name FROM users WHERE id = technician_id) NULLS LAST',
  },
] as const;

/** The lists of tickets and jobs, and the till's open work, beside 100,000 past ones of each. */
export async function benchLaundryAndRepair(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'laundry' });
  try {
    // The shop opens as a laundry only, so repairs are switched on before the first call that
    // concerns them.
    await shop.call('settings.update', { extra_business_types: ['repair'], modules: { repair: true } });
    const rows = await benchOpenWork(shop);
    for (const list of LISTS) rows.push(...(await benchList(shop, list)));
    return rows;
  } finally {
    shop.close();
  }
}

async function benchOpenWork(shop: Shop): Promise<BenchRow[]> {
  const kinds = ['laundry_ticket', 'repair_job'] as const;
  return [
    ...(await timeRead(shop, {
      name: 'open work at the till',
      limit,
      read: () => shop.call('tradeWork.open', { kinds: [...kinds] }),
      // This 100 counts both kinds together. Like the other fixed figures here, it has to change
      // with the generator of the rows.
      check: (work) => strictEqual(work.filter(({ status }) => status === 'ready').length, 100),
    })),
    ...(await timeRead(shop, {
      name: 'open work at the till, searched',
      limit,
      read: () => shop.call('tradeWork.open', { kinds: [...kinds], search: '-100400' }),
      // The order counts too: the ticket has to come before the job.
      check: (work) =>
        deepStrictEqual(
          work.map(({ ref }) => ref),
          ['LDY-100400', 'JOB-100400'],
        ),
    })),
    ...(await timeRead(shop, {
      name: 'laundry run sheet',
      limit,
      read: () => shop.call('laundry.runs'),
      check: ({ deliveries }) => strictEqual(deliveries.length, OPEN_WORK / 10),
    })),
    ...(await timeRead(shop, {
      name: 'technicians',
      limit,
      read: () => shop.call('repair.technicians'),
      check: (people) =>
        strictEqual(
          people.reduce((sum, { open_jobs }) => sum + open_jobs, 0),
          333,
        ),
    })),
  ];
}

async function benchList(
  shop: Shop,
  { channel, table, number, prefix, ownSort, ownOrder }: (typeof LISTS)[number],
) {
  const page = 1000;
  const open = `status <> 'collected'`;
  // Customers who share a name, whatever its capitals, are kept apart by their id, so the work of
  // one is not mixed with that of another.
  const name = '(SELECT name FROM customers WHERE id = customer_id) COLLATE NOCASE, customer_id';
  // Without the letters, telephone numbers would be found too.
  const search = `${prefix}-1002`;
  // With six digits, `LDY-1002` stands for LDY-100200 to LDY-100299. The case that searches for
  // 0502 names no status in its SQL, so it passes only if all the numbers found there are
  // collected.
  const found = `(${number} LIKE '%${search}%')`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<typeof channel>, where: string, order?: string][] = [
    ['open', { active: true }, open],
    ['open, searched', { active: true, search }, `${open} AND ${found}`],
    ['open, by customer', { active: true, sort: 'customer_name' }, open, name],
    ['all, middle page', { page }, 'TRUE'],
    ['collected, middle page', { status: 'collected', page }, `NOT ${open}`],
    ['all, searched', { search }, found],
    ['collected, searched', { status: 'collected', search: `${prefix}-0502` }, `${number} LIKE '%-0502%'`],
    ['all, middle page by number', { sort: number, page }, 'TRUE', number],
    ['all, middle page by day received', { sort: 'received_at', page }, 'TRUE', 'received_at'],
    ['all, middle page by balance', { sort: 'balance_due', page }, 'TRUE', 'balance_due'],
    ['all, middle page by customer', { sort: 'customer_name', page }, 'TRUE', name],
    [`all, middle page by ${ownSort}`, { sort: ownSort, page }, 'TRUE', ownOrder],
  ];
  const rows: BenchRow[] = [];
  for (const [label, query, where, order] of cases) {
    // The id always comes last, newest first. Many rows share a day or a balance, and without a
    // fixed order among them the program and this SQL could rightly put different rows on page
    // 1000. Sorted by day it reads `ORDER BY received_at, id DESC`; with no order given, only `id
    // DESC` is left.
    const sql = `SELECT id FROM ${table} w WHERE ${where} ORDER BY ${order ? `${order}, ` : ''}id DESC`;
    const timed = await timeRead(shop, {
      name: `${channel}, ${label}`,
      limit,
      read: () => shop.call(channel, query),
      check: (answer) => checkPage<{ id: number }>(shop, answer, 'id', sql),
    });
    rows.push(...timed);
  }
  return rows;
}
