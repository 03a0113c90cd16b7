/*
 * Times the customer search, the lists of customers and payments, and a reminder scan with nothing
 * left to send. Each list case pairs a query for the service with SQL that gives the right order,
 * and `checkPage` compares the two on one column. The groups share one shop and run in turn. The
 * scan comes last because it changes the settings and sends the reminders that are due.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { CustomerListRow } from '../../main/services/customers/records.ts';
import { scanReminders } from '../../main/services/receivables/reminders.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, timeRead } from './measure.ts';

const SEARCH = 30;
const PAGE = 50;
const SCAN = 20;

/** Finding a customer, the lists of customers and payments, and the reminder scan that runs every minute. */
export async function benchCustomers(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    return [
      ...(await benchSearch(shop)),
      ...(await benchList(shop)),
      ...(await benchPayments(shop)),
      ...(await benchScan(shop)),
    ];
  } finally {
    shop.close();
  }
}

async function benchSearch(shop: Shop): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  for (const q of ['', 'w', 'Wei Sil', '8001049', 'nobody']) {
    // The four fields are searched as one text. `concat_ws` skips a NULL phone or email, where
    // plain concatenation would make the whole text NULL, and the bar keeps a match from running
    // across two fields. The walk-in customer is put first only for the empty query. With any
    // other query that sort key is 0 for everybody and the name decides.
    const wanted = shop.db
      .prepare<{ name: string }>(
        `SELECT name FROM customers WHERE concat_ws('|', name, phone, email, code) LIKE ?
         ORDER BY is_walk_in AND ? = '' DESC, name COLLATE NOCASE LIMIT 12`,
      )
      .all(`%${q}%`, q);
    const timed = await timeRead(shop, {
      name: `customer found by "${q}"`,
      limit: SEARCH,
      read: () => shop.call('customers.search', { q, limit: 12 }),
      // Names are compared rather than ids, so customers with the same name may come in either
      // order.
      check: (found) =>
        deepStrictEqual(
          found.map(({ name }) => name),
          wanted.map(({ name }) => name),
        ),
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchList(shop: Shop): Promise<BenchRow[]> {
  // Builds the reference for a whole list, without a limit; the page number stands only in the
  // service's query. The ids are compared where the order ends in the id and is therefore unique.
  // Where ties are possible, as between equal names, the sorted column itself is compared.
  const select = (column: string, order: string, condition = 'TRUE') =>
    `SELECT ${column} FROM customers c WHERE NOT is_walk_in AND ${condition} ORDER BY ${order}`;
  const owing = 'account_balance > 0';
  // Needs the alias `c` from `select`. It is used there as the selected column, and the order '1'
  // then sorts by that first column.
  const oldestDue = '(SELECT MIN(due_date) FROM sales WHERE customer_id = c.id AND balance_due > 0)';
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'customers.list'>, keyof CustomerListRow, string][] = [
    ['first page', {}, 'id', select('id', 'id DESC')],
    ['middle page', { page: 500 }, 'id', select('id', 'id DESC')],
    ['middle page by name', { sort: 'name', page: 500 }, 'name', select('name', 'name COLLATE NOCASE')],
    ['by phone', { sort: 'phone' }, 'phone', select('phone', 'phone')],
    ['by group', { sort: 'group_name' }, 'id', select('id', 'customer_group_id NULLS LAST, id DESC')],
    ['loyalty members', { loyalty: true, sort: 'points', dir: 'desc' }, 'id', select('id', 'loyalty_points DESC, id DESC', 'loyalty_points > 0')],
    ['owing, by balance', { withBalance: true, sort: 'balance', dir: 'desc' }, 'id', select('id', 'account_balance DESC, id DESC', owing)],
    ['owing, by oldest due date', { withBalance: true, sort: 'oldest_due' }, 'oldest_due', select(oldestDue, '1', owing)],
    ['owing, middle page by name', { withBalance: true, sort: 'name', page: 120 }, 'name', select('name', 'name COLLATE NOCASE', owing)],
    ['searched', { search: 'silva' }, 'id', select('id', 'id DESC', "name LIKE '%silva%'")],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, column, sql] of cases) {
    const timed = await timeRead(shop, {
      name: `customers, ${name}`,
      limit: PAGE,
      read: () => shop.call('customers.list', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}

/** The page opens on the last 30 days. Other domains' rows may add payments on account and refunds. */
async function benchPayments(shop: Shop): Promise<BenchRow[]> {
  const from = addDays(today(), -30);
  // Compares text: a timestamp of the first day begins with the bare date and is longer, so it
  // sorts after it and the whole day is included.
  const month = `created_at >= '${from}'`;
  // Money in and out as one list: payments of sales, payments on account, and refunds as negative
  // amounts. Returns that paid nothing out are dropped. A refund carries the user of the return
  // but the customer of the original sale.
  const payments = `(
    SELECT p.created_at, p.amount, s.user_id, s.customer_id FROM sale_payments p JOIN sales s ON s.id = p.sale_id
    UNION ALL SELECT created_at, amount, user_id, customer_id FROM customer_payments
    UNION ALL SELECT r.created_at, -r.payout, r.user_id, s.customer_id FROM sale_returns r JOIN sales s ON s.id = r.sale_id
      WHERE r.payout > 0)`;
  const cases: [string, ChannelInput<'payments.list'>, string][] = [
    ['30 days', { from }, month],
    ['30 days, middle page', { from, page: 100 }, month],
    ['30 days by amount', { from, sort: 'amount' }, month],
    ['30 days of one cashier', { from, userId: 2 }, `${month} AND user_id = 2`],
    ['one customer', { customerId: 9 }, 'customer_id = 9'],
    ['three years', {}, 'TRUE'],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query = {}, condition] of cases) {
    // Without a sort the newest payments come first; by amount the smallest do. Only the sorted
    // column is selected and compared, so rows that tie may change places.
    const [column, order] = query.sort ? (['amount', '1'] as const) : (['created_at', '1 DESC'] as const);
    const timed = await timeRead(shop, {
      name: `payments, ${name}`,
      limit: PAGE,
      read: () => shop.call('payments.list', query),
      check(answer) {
        checkPage(
          shop,
          answer,
          column,
          `SELECT ${column} FROM ${payments} WHERE ${condition} ORDER BY ${order}`,
        );
        // The total must cover everything the filter matches, not just the page shown, with
        // refunds subtracted.
        const { sum } = shop.db
          .prepare(`SELECT SUM(amount) AS sum FROM ${payments} WHERE ${condition}`)
          .get()!;
        strictEqual(answer.totals.amount, sum);
      },
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchScan(shop: Shop): Promise<BenchRow[]> {
  // With the shop on UTC, 12:00Z below is noon in its own time too, and the final check expects a
  // scan outside quiet hours.
  await shop.call('settings.update', { timezone: 'UTC', credit: { reminders: { enabled: true } } });
  const ctx = shop.ctx(null);
  const at = new Date(`${today()}T12:00Z`);
  const scan = () => scanReminders(ctx, { at, channels: { email: true, sms: false } });
  let sent = 0;
  // Scans until one sends nothing. If scans sent 50, 50, 7 and 0, `sent` would end at 107 after
  // four of them.
  for (let last = scan(); last.sent > 0; last = scan()) sent += last.sent;
  // Had nothing been due, the timed scans would be idle for the wrong reason.
  ok(sent > 0, 'Some reminders were due today');
  const { checked } = shop.db
    .prepare('SELECT COUNT(*) AS checked FROM customers WHERE account_balance > 0')
    .get()!;
  return timeRead(shop, {
    name: `reminder scan of ${checked} debtors that finds nothing`,
    limit: SCAN,
    read: scan,
    // Every debtor must still be looked at; a scan that skipped them would be fast but fail here.
    check: (answer) => deepStrictEqual(answer, { checked, sent: 0, quiet: false }),
  });
}
