/*
 * Runs the whole report catalogue over one year in a large shop and checks both speed and figures.
 * Reports with an entry in `FLOORS` are compared with the plain SQL there, on a second connection
 * to the same data; the others have a fixed limit in milliseconds. A sale is made before the timed
 * rounds, so that reports run on data that has just changed. The end-of-day summary, and scans
 * made while long reports run, are timed last on the same shop.
 */
import { ok, strictEqual } from 'node:assert';
import type { DatabaseSync } from 'node:sqlite';
import { sum } from '../../main/services/reports/query.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import { BUSINESS_TYPES } from '../../shared/business/businessTypes.ts';
import { MODULE_KEYS } from '../../shared/business/modules.ts';
import { addDays } from '../../shared/days.ts';
import { REPORT_DEFINITIONS } from '../../shared/reports/catalogue/index.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { compareWithFloor, LONGEST_STALL, median, openFloorConnection, timeRead } from './measure.ts';
import { seller, slowestScanDuring } from './selling.ts';

const QUICK = 200;
/** Where the limit cuts a report off, its totals are added up over all of it. */
const QUICK_WITH_TOTALS = 500;
/**
 * Worked out once, as the module loads, so that the SQL texts and the report parameters share one
 * year even if the bench runs past midnight.
 */
const to = today();
/**
 * Both ends count: 364 days back and today make 365 days.
 */
const YEAR = { from: addDays(to, -364), to };

/**
 * `trending_products` widens its span by replacing the start date in this text, and `replace`
 * changes just the first match, so the date must not appear here twice.
 */
const SALES = `sale_date BETWEEN '${YEAR.from}' AND '${to}' AND status <> 'voided'`;
/**
 * In SQLite, CROSS JOIN fixes the order of the loops: sales of the year first, then their lines.
 * The `+` before a column in the queries below keeps SQLite from using an index for that term, so
 * a GROUP BY does not pull the plan towards an index on the product.
 */
const LINES = `sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${SALES}`;
/**
 * `figure` is the name under which the checked column is added up later. The short names let the
 * category query sum the sums for each product once more.
 */
const LINE_SUMS = `SUM(i.line_total) AS figure, SUM(i.quantity) AS a, SUM(i.discount_amount) AS b, SUM(i.tax_amount) AS c,
  SUM(i.cost_price * i.quantity) AS d`;
const BALANCES =
  'SELECT account_id, SUM(debit) AS figure, SUM(credit) FROM journal_lines GROUP BY account_id';

/** The reports that must read a whole year's rows: the column that is checked, and the least SQL that adds it up. */
const FLOORS: Record<string, [column: string | null, sql: string]> = {
  sales_hourly: [
    'net',
    `SELECT strftime('%H', created_at, 'localtime'), COUNT(*), SUM(total) AS figure FROM sales WHERE ${SALES} GROUP BY 1`,
  ],
  sales_by_category: [
    'revenue',
    `SELECT SUM(figure) AS figure, SUM(a), SUM(b), SUM(c), SUM(d)
    FROM (SELECT i.product_id, ${LINE_SUMS} FROM ${LINES} GROUP BY +i.product_id)
    LEFT JOIN products p ON p.id = product_id GROUP BY p.category_id`,
  ],
  sales_by_product: [
    'revenue',
    `SELECT ${LINE_SUMS} FROM ${LINES} GROUP BY +i.product_id ORDER BY figure DESC LIMIT 1000`,
  ],
  abc_analysis: [
    'revenue',
    `SELECT SUM(i.line_total) AS figure, SUM(i.quantity), SUM(SUM(i.line_total)) OVER ()
    FROM ${LINES} GROUP BY +i.product_id ORDER BY figure DESC LIMIT 1000`,
  ],
  trending_products: [
    null,
    `SELECT SUM(iif(sale_date >= '${YEAR.from}', i.line_total, -i.line_total)) AS change,
      SUM(i.line_total), SUM(i.quantity), SUM(i.quantity) FILTER (WHERE sale_date >= '${YEAR.from}')
    FROM ${LINES.replace(YEAR.from, addDays(YEAR.from, -365))} GROUP BY +i.product_id ORDER BY ABS(change) DESC LIMIT 1000`,
  ],
  discounts_given: [
    'subtotal',
    `SELECT SUM(ROUND(i.unit_price * i.quantity)) AS figure, SUM(i.discount_amount) AS discount FROM ${LINES}
    GROUP BY +s.user_id HAVING discount > 0`,
  ],
  tax_summary: [
    'tax',
    `SELECT SUM(i.tax_amount) AS figure, SUM(i.line_total) FROM ${LINES} GROUP BY i.tax_rate`,
  ],
  fashion_revenue_stream: [
    'amount',
    `SELECT SUM(i.line_total - i.tax_amount) AS figure FROM ${LINES} GROUP BY s.source`,
  ],
  fashion_revenue_style: [
    'revenue',
    `SELECT SUM(i.line_total - i.tax_amount) AS figure, SUM(i.quantity),
    SUM(i.quantity * i.cost_price) FROM ${LINES} GROUP BY +i.product_id ORDER BY figure DESC LIMIT 1000`,
  ],
  fashion_retention: [
    'spent',
    `SELECT SUM(total) FILTER (WHERE day >= '${YEAR.from}') AS figure, COUNT(*), MIN(day), MAX(day) FROM (
      SELECT customer_id, sale_date AS day, total FROM sales WHERE status <> 'voided'
      UNION ALL SELECT customer_id, order_date, total FROM atelier_orders WHERE status <> 'cancelled'
    ) WHERE customer_id NOT IN (SELECT id FROM customers WHERE is_walk_in = 1)
    GROUP BY customer_id HAVING figure > 0 ORDER BY figure DESC LIMIT 1000`,
  ],
  purchase_sale: [
    null,
    `SELECT SUM(quantity), SUM(amount) FROM (
      SELECT i.product_id, i.quantity, i.line_total AS amount FROM ${LINES}
      UNION ALL SELECT product_id, quantity, quantity * unit_cost
      FROM goods_receipts g CROSS JOIN goods_receipt_items ON goods_receipt_id = g.id WHERE g.created_at >= '${YEAR.from}'
    ) GROUP BY product_id ORDER BY 2 DESC LIMIT 1000`,
  ],
  dead_stock: [
    'value',
    `SELECT ROUND(quantity * cost_price) AS figure
    FROM (SELECT product_id, SUM(quantity) AS quantity FROM inventory_levels GROUP BY 1) CROSS JOIN products p ON p.id = product_id
    WHERE quantity > 0 AND p.deleted_at IS NULL AND product_id NOT IN (
      SELECT product_id FROM stock_movements WHERE created_at >= '${YEAR.from}' AND movement_type = 'sale')
    ORDER BY figure DESC LIMIT 1000`,
  ],
  trial_balance: ['debit', BALANCES],
  balance_sheet: [null, BALANCES],
  profit_loss: [
    null,
    `SELECT SUM(debit), SUM(credit) FROM journal_entries e CROSS JOIN journal_lines ON entry_id = e.id
    WHERE entry_date >= '${YEAR.from}' AND +account_id IN (SELECT id FROM accounts WHERE type IN ('income', 'expense'))
    GROUP BY +account_id`,
  ],
};

/**
 * Every report over a year in the large shop, after a sale: quick, or within twice its floor. The large shop has no
 * payroll and no workshop, so those reports are timed on empty tables.
 */
export async function benchReports(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  const floor = openFloorConnection(shop);
  try {
    // The loops below run the whole catalogue, whatever trade or module a report belongs to, so
    // the other business types and all modules are switched on first.
    await shop.call('settings.update', {
      extra_business_types: BUSINESS_TYPES.filter((type) => type !== 'retail'),
      modules: Object.fromEntries(MODULE_KEYS.map((key) => [key, true])),
    });
    const sell = await seller(shop);
    // The awaits inside the array run one after another, so no bench competes with the next. Only
    // the last one overlaps work on purpose: scans are timed while three reports run with a limit
    // of 10,000 rows.
    return [
      ...(await benchQuickReports(shop, sell)),
      ...(await benchAgainstFloors(shop, floor, sell)),
      ...(await benchEndOfDay(shop)),
      await slowestScanDuring(shop, 'reports of a year run', async () => {
        for (const key of ['sales_by_category', 'sale_lines', 'item_trace']) await run(shop, key, 10_000);
      }),
    ];
  } finally {
    floor.close();
    shop.close();
  }
}

const run = (shop: Shop, key: string, limit?: number) =>
  shop.call('reports.run', { key, params: { ...YEAR, limit } });

/** Lists the slowest five, and any other that is over the limit. */
async function benchQuickReports(shop: Shop, sell: () => Promise<unknown>): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  // Whatever has an entry in `FLOORS` is left to `benchAgainstFloors`, so a new report lands here
  // until it gets a floor.
  for (const { key } of REPORT_DEFINITIONS.filter((report) => !(report.key in FLOORS))) {
    const times: number[] = [];
    let limit = QUICK;
    for (let round = 0; round < 3; round++) {
      // The sale is made before the clock starts, so its own time is not counted.
      await sell();
      const began = performance.now();
      const { meta } = await run(shop, key);
      times.push(performance.now() - began);
      // One truncated round is enough to raise the limit for this report from 200 to 500 ms.
      if (meta.truncated) limit = QUICK_WITH_TOTALS;
    }
    rows.push({ name: `${key}, a year`, value: median(times), unit: 'ms', limit });
  }
  // Read after the rounds, so the sales they made are included. No sale may come between this
  // query and the report, or the two sums would differ.
  const takings = tillOf(shop).value(`SELECT SUM(total) FROM sales WHERE ${SALES}`);
  strictEqual((await run(shop, 'sales_daily')).totals?.gross, takings);
  // Slowest first, and each row is held to its own limit. In seventh place, a report of 250 ms
  // stays in the list if its limit is 200, and drops out if its limit is 500.
  return rows
    .sort((a, b) => b.value - a.value)
    .filter(({ value, limit = QUICK }, place) => place < 5 || value > limit);
}

async function benchAgainstFloors(
  shop: Shop,
  connection: DatabaseSync,
  sell: () => Promise<unknown>,
): Promise<BenchRow[]> {
  const rows: BenchRow[] = [];
  for (const [key, [column, sql]] of Object.entries(FLOORS)) {
    const floor = connection.prepare(sql);
    // The totals of a report that its limit cuts off cover all of it, which takes a second pass.
    const uncut = sql.replace(/\s+ORDER BY (?:(?!ORDER BY)[\s\S])*LIMIT 1000\s*$/, '');
    // The pattern strips just the last ORDER BY with its LIMIT 1000. A query without that ending
    // comes back unchanged and needs no second pass, as its rows are already complete. Without a
    // checked column there may be no `figure`, so 1 is totalled instead, which still goes through
    // the whole result.
    const whole =
      uncut === sql
        ? null
        : connection.prepare(`SELECT TOTAL(${column ? 'figure' : 1}) AS figure FROM (${uncut})`);
    const result = await run(shop, key);
    // An empty report would be fast and prove nothing.
    ok(result.rows.length > 0, key);
    // The report's total is compared with the sum over the uncut result, not over the first 1000
    // rows. `whole` yields a single row and an uncut floor yields many; `sum` adds up either.
    if (column) strictEqual(result.totals?.[column], sum((whole ?? floor).all(), 'figure'), key);
    rows.push(
      ...(await compareWithFloor({
        name: `${key}, a year`,
        limit: 2,
        rounds: 3,
        before: sell,
        ours: () => run(shop, key),
        // Rows are fetched with `all`, because SQLite does its work as the rows are stepped
        // through. The second pass belongs to the floor only where the report's totals need one.
        floor() {
          floor.all();
          whole?.all();
        },
      })),
    );
  }
  return rows;
}

function benchEndOfDay(shop: Shop): Promise<BenchRow[]> {
  return timeRead(shop, {
    name: 'end-of-day summary',
    limit: QUICK,
    mainThreadLimit: LONGEST_STALL,
    // Yesterday is a day that is over. The check wants sales in it and no part of the summary in
    // error, so a summary that failed early does not count as quick.
    read: () => shop.call('notifications.previewEndOfDay', { date: addDays(to, -1) }),
    check: ({ checks }) => ok(checks.every(({ key, status }) => key !== 'no_sales' && status !== 'error')),
  });
}
