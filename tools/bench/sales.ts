/*
 * Times the reads of the sales pages on the large shop and checks each answer against SQL written
 * by hand, so a fast but wrong answer fails. Plain pages and filters are held to a fixed limit.
 * Searches, sorts and the summary are also compared with a floor, the same answer read straight
 * from the database over a second connection. The groups share one shop and run one after another,
 * and it is closed even when a check throws.
 */
import { strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { SaleListRow } from '../../main/services/sales/records.ts';
import type { Shop, ShopPerson } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { benchCheckout } from './checkout.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, compareWithFloor, LONGEST_STALL, openFloorConnection, timeRead } from './measure.ts';
import { SALES } from './rows/sql.ts';

/**
 * The channel's input may be absent; without that case, `query.search` can be read directly below.
 */
type Query = NonNullable<ChannelInput<'sales.list'>>;

/** The sales list, its summary, finding a receipt, and checkout. */
export async function benchSales(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    // Each `await` finishes before the next starts, so no measurement runs beside another.
    return [
      ...(await benchPages(shop)),
      ...(await benchSearchesAndSorts(shop)),
      ...(await benchSummary(shop)),
      ...(await timeRead(shop, {
        name: 'a receipt by its number',
        limit: 1,
        // The code is a whole receipt link rather than a bare number, and the check expects the
        // sale whose id ends it.
        read: () => shop.call('sales.byReceiptNo', { code: 'https://shop.example/r/sale-123456' }),
        check: (found) => strictEqual(found?.id, 123_456),
      })),
      ...(await benchCheckout(shop)),
    ];
  } finally {
    shop.close();
  }
}

const MONTH_AGO = addDays(today(), -30);

/**
 * Each case pairs a query with the condition that must pick the same sales by hand, newest id
 * first. At 50 a page, 400,000 sales fill 8,000 pages, so page 4,000 is the middle. The optional
 * last item is the person who asks: for the cashier the condition adds `user_id = 3`, though the
 * query itself names no user, so the check also proves that the list is narrowed to their own
 * sales.
 */
async function benchPages(shop: Shop): Promise<BenchRow[]> {
  // biome-ignore format: one case a line
  const cases: [string, Query, string, ShopPerson?][] = [
    ['first page', {}, 'TRUE'],
    ['middle page', { page: SALES / 100 }, 'TRUE'],
    ['last 30 days', { from: MONTH_AGO, to: today() }, `sale_date >= '${MONTH_AGO}'`],
    ['completed', { status: 'completed' }, `status = 'completed'`],
    ['voided', { status: 'voided' }, `status = 'voided'`],
    ['paid', { payment: 'paid' }, `balance_due = 0 AND status <> 'voided'`],
    ['overdue', { payment: 'overdue' }, `balance_due > 0 AND due_date < '${today()}'`],
    ['a cashier’s own', {}, 'user_id = 3', 'cashier'],
    ['a cashier’s own of 30 days', { from: MONTH_AGO, to: today() }, `user_id = 3 AND sale_date >= '${MONTH_AGO}'`, 'cashier'],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, condition, as] of cases) {
    const timed = await timeRead(shop, {
      name: `sales, ${name}`,
      limit: 50,
      read: () => shop.call('sales.list', query, { as }),
      check: (page) =>
        checkPage(shop, page, 'id', `SELECT id FROM sales WHERE ${condition} ORDER BY id DESC`),
    });
    rows.push(...timed);
  }
  return rows;
}

/** A read against the same answer by hand, and how long it keeps the main thread busy. */
async function againstFloor<Answer>(
  shop: Shop,
  name: string,
  read: () => Promise<Answer>,
  floorSql: string[],
  check: (answer: Answer) => void,
): Promise<BenchRow[]> {
  const connection = openFloorConnection(shop);
  // Prepared once, outside the floor function, so the rounds run the statements without preparing
  // them again.
  const statements = floorSql.map((sql) => connection.prepare(sql));
  // Only the second row, the time on the main thread, is kept; the comparison below gives the row
  // for the duration.
  const [, busy] = await timeRead(shop, { name, mainThreadLimit: LONGEST_STALL, read, check });
  const floor = () => statements.map((statement) => statement.all());
  // As after every sale, no count is cached.
  const before = () => shop.db.exec('UPDATE sales SET note = note WHERE id = 1');
  const compared = await compareWithFloor({ name, limit: 2, rounds: 5, ours: read, floor, before });
  connection.close();
  return [...compared, busy!];
}

async function benchSearchesAndSorts(shop: Shop): Promise<BenchRow[]> {
  // The text is looked for in the receipt number, the note, and the name and phone of the
  // customer. The customers are matched in a subquery, so a sale without one can still be found by
  // its number or note.
  const contains = (text: string) => `(s.receipt_no LIKE '%${text}%' OR s.note LIKE '%${text}%'
    OR s.customer_id IN (SELECT id FROM customers WHERE name LIKE '%${text}%' OR phone LIKE '%${text}%'))`;
  // A subquery rather than a join keeps sales without a customer in the list, with NULL as their
  // sort key.
  const customer = '(SELECT name FROM customers WHERE id = s.customer_id) COLLATE NOCASE';
  const cashier = '(SELECT full_name FROM users WHERE id = s.user_id) COLLATE NOCASE';
  const lines = '(SELECT COUNT(*) FROM sale_items WHERE sale_id = s.id)';
  // biome-ignore format: one case a line
  const cases: [string, Query, where: string, order: string][] = [
    ['searched by number', { search: '012345' }, contains('012345'), ''],
    ['searched by customer', { search: 'okafor' }, contains('okafor'), ''],
    ['by total', { sort: 'total', dir: 'desc' }, 'TRUE', 's.total DESC,'],
    ['by last update', { sort: 'updated_at' }, 'TRUE', 's.updated_at,'],
    ['by customer', { sort: 'customer_name' }, 'TRUE', `${customer},`],
    ['by cashier', { sort: 'cashier_name' }, 'TRUE', `${cashier},`],
    ['by number of lines', { sort: 'item_count', dir: 'desc' }, 'TRUE', `${lines} DESC,`],
    ['by time', { sort: 'created_at' }, 'TRUE', 's.created_at,'],
    ['by receipt number', { sort: 'receipt_no' }, 'TRUE', 's.receipt_no COLLATE NOCASE,'],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, where, order] of cases) {
    // `order` is empty or ends in a comma, so the id always comes last and settles ties. By total
    // this reads `ORDER BY s.total DESC, s.id DESC`, which leaves one possible order for the check
    // to compare.
    const ids = `SELECT s.id FROM sales s WHERE ${where} ORDER BY ${order} s.id DESC`;
    // A search counts as it finds; a sort needs no more than the size of the table.
    const page = query.search
      ? `SELECT id, COUNT(*) OVER () AS total FROM (${ids}) LIMIT 50`
      : `SELECT id, (SELECT COUNT(*) FROM sales) AS total FROM (${ids} LIMIT 50)`;
    // The names and line counts are looked up for the 50 sales of the page, not for the whole
    // table. SQLite keeps the order of a CROSS JOIN, so `page` is read first and drives the
    // lookups.
    const floor = `SELECT s.*, page.total, c.name, u.full_name, ${lines} FROM (${page}) page
      CROSS JOIN sales s ON s.id = page.id LEFT JOIN customers c ON c.id = s.customer_id LEFT JOIN users u ON u.id = s.user_id`;
    const read = () => shop.call('sales.list', query);
    rows.push(
      ...(await againstFloor(shop, `sales ${name}`, read, [floor], (answer) =>
        checkPage<SaleListRow>(shop, answer, 'id', ids),
      )),
    );
  }
  return rows;
}

function benchSummary(shop: Shop): Promise<BenchRow[]> {
  const late = `due_date < '${today()}'`;
  // A comparison is 0 or 1 in SQLite, so `SUM(balance_due > 0)` counts the unpaid sales while
  // `SUM(balance_due)` adds up what they owe. Only `value` has a name, as it is the one figure the
  // check reads; the others make the floor do comparable work.
  const totals = `SELECT COUNT(*), SUM(total) AS value, SUM(balance_due > 0), SUM(iif(balance_due > 0, total, 0)), SUM(balance_due),
      SUM(balance_due > 0 AND ${late}), SUM(iif(balance_due > 0 AND paid_total > 0 AND NOT ${late}, balance_due, 0))
    FROM sales WHERE status <> 'voided'`;
  // A line of 1,150 with 150 tax and two pieces at a cost of 300 earns 400. Lines of voided sales
  // are left out, as they are from the totals.
  const profit = `SELECT ROUND(SUM(line_total - tax_amount - cost_price * quantity)) AS profit FROM sale_items
    WHERE sale_id NOT IN (SELECT id FROM sales WHERE status = 'voided')`;
  return againstFloor(
    shop,
    'sales summary with profit',
    () => shop.call('sales.summary'),
    [totals, profit],
    (summary) => {
      strictEqual(summary.total.value, shop.db.prepare(totals).get()!.value);
      strictEqual(summary.profit, shop.db.prepare(profit).get()!.profit);
    },
  );
}
