/*
 * Measures the dashboard's summary against the same large reads in plain SQL, then times the
 * exceptions, the insights and the anomaly detectors. The SQL runs on a connection of its own. At
 * the end a year's worth of these reads runs at once while the slowest scan is measured. The steps
 * are awaited in turn, so only that last one has them overlapping.
 */
import { ok, strictEqual } from 'node:assert';
import { runDetectors } from '../../main/services/insights/storedInsights.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { compareWithFloor, LONGEST_STALL, openFloorConnection, timeRead } from './measure.ts';
import { seller, slowestScanDuring } from './selling.ts';

/**
 * Taken once when the module loads, so every date range here ends on the same day.
 */
const to = today();
/**
 * Seven days with today included: on 10 March the week starts on 4 March.
 */
const WEEK = `sale_date >= '${addDays(to, -6)}' AND status <> 'voided'`;

/** The summary's large reads: the week's sales, lines and tenders, and every product's stock. */
const FLOOR = [
  `SELECT sale_date, user_id, strftime('%H', created_at, 'localtime'), COUNT(*), SUM(total), SUM(tax_total + cost_total),
     SUM(discount_total) FROM sales WHERE sale_date >= '${addDays(to, -13)}' AND status <> 'voided' GROUP BY 1, 2, 3`,
  `SELECT SUM(quantity), SUM(line_total) FROM sales s CROSS JOIN sale_items ON sale_id = s.id WHERE ${WEEK}
   GROUP BY +product_id, name ORDER BY 2 DESC LIMIT 8`,
  `SELECT SUM(amount) FROM sales s CROSS JOIN sale_payments ON sale_id = s.id WHERE ${WEEK} GROUP BY +payment_method_id`,
  `SELECT SUM(held * cost_price), SUM(held * selling_price), SUM(is_active AND track_stock AND reorder_level > 0 AND on_hand <= reorder_level)
   FROM (SELECT product_id, SUM(quantity) AS on_hand, SUM(MAX(quantity, 0)) AS held FROM inventory_levels GROUP BY 1)
   CROSS JOIN products p ON p.id = product_id WHERE deleted_at IS NULL`,
];

export async function benchDashboard(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  const connection = openFloorConnection(shop);
  try {
    const sell = await seller(shop);
    // Queried anew at each call, so a check compares with the sales as they stand at that moment
    // and not with an earlier total.
    const takings = () => tillOf(shop).value(`SELECT SUM(total) FROM sales WHERE ${WEEK}`);
    const summary = () => shop.call('dashboard.summary');
    const detectors = () => runDetectors(shop.ctx(null), { today: to, full: true });
    strictEqual((await summary()).sales, takings());
    // Prepared once, so the rounds pay only for running the statements. In their SQL, CROSS JOIN
    // makes SQLite read the tables in the order written, and the unary plus keeps it from using an
    // index for the grouping.
    const floor = FLOOR.map((sql) => connection.prepare(sql));
    return [
      ...(await compareWithFloor({
        name: 'dashboard summary, 7 days',
        limit: 2,
        rounds: 7,
        before: sell,
        ours: summary,
        floor: () => floor.map((statement) => statement.all()),
      })),
      ...(await timeRead(shop, {
        name: 'exceptions by employee, 7 days',
        limit: 200,
        read: () => shop.call('dashboard.exceptions'),
        // Rows alone are not enough: at least one employee must have sales in the period.
        check: (rows) => ok(rows.some(({ sales }) => sales > 0)),
      })),
      ...(await timeRead(shop, {
        name: 'insights, 7 days',
        mainThreadLimit: LONGEST_STALL,
        read: () => shop.call('dashboard.insights'),
        // An empty pulse gives undefined here and fails the comparison.
        check: ({ pulse }) => strictEqual(pulse[0]?.value, takings()),
      })),
      ...(await timeRead(shop, {
        name: 'anomaly detectors, full pass',
        mainThreadLimit: LONGEST_STALL,
        read: detectors,
        check: ({ found, updated }) => strictEqual(updated, found),
      })),
      await slowestScanDuring(shop, 'a year’s dashboard and the detectors run', async () => {
        // Going back 364 days makes 365 with today.
        const year = { from: addDays(to, -364), to };
        await Promise.all([
          shop.call('dashboard.summary', year),
          shop.call('dashboard.insights', year),
          shop.call('dashboard.exceptions', year),
          shop.call('dashboard.panels'),
          detectors(),
        ]);
      }),
    ];
  } finally {
    // The extra connection is closed before the shop whose database it reads.
    connection.close();
    shop.close();
  }
}
