/*
 * Times four views of a list of 50,000 stock issues, then the list of stock that lies in no bin,
 * all in one large shop opened as a warehouse. Each half first writes its own rows straight into
 * the database, then reads through the program's channels. Every answer is checked against
 * separate SQL, so a fast but wrong answer does not pass.
 */
import { strictEqual } from 'node:assert';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { IssueRow } from '../../main/services/inventory/issues/records.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, timeRead } from './measure.ts';

const ISSUES = 50_000;
const BINS = 500;
const PAGE = 25;
/** What a worker thread reads. */
const LONG = 400;

/** Years of stock issues, and a warehouse whose stock lies in bins. */
export async function benchIssuesAndBins(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'warehouse' });
  try {
    return [...(await benchIssues(shop)), ...(await benchBins(shop))];
  } finally {
    shop.close();
  }
}

async function benchIssues(shop: Shop): Promise<BenchRow[]> {
  // Every 500th issue stays requested, which makes 100 open ones among 50,000. They lie half an
  // hour apart and the last is dated now, so the first is almost three years old. Each issue gets
  // five lines with five different products.
  shop.db.exec(`
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${ISSUES})
    INSERT INTO stock_issues (issue_no, purpose, from_warehouse_id, department, status, requested_by, uuid, created_at, updated_at, issued_at)
    SELECT 'SIV-' || i, 'processing', ${shop.warehouseId}, 'Kitchen', iif(i % 500, 'consumed', 'requested'), 1, 'issue-' || i,
      strftime('%Y-%m-%dT%H:%M:%fZ', 'now', ((i - ${ISSUES}) * 1800) || ' seconds'), '2026-01-01', iif(i % 500, '2026-01-01', NULL) FROM n;
    INSERT INTO stock_issue_items (issue_id, product_id, name, quantity_requested, quantity_issued, unit_cost)
    SELECT i.id, 1 + (i.id * 7 + line.value) % 40000, 'Item', 3, 3, 100 FROM stock_issues i, json_each('[1,2,3,4,5]') line`);
  const newest = (condition: string) => `SELECT id FROM stock_issues WHERE ${condition} ORDER BY id DESC`;
  // The case sorted by this compares the counts and not the ids: the issues made here all have
  // five lines, and its SQL sets no order among equals.
  const lines = '(SELECT COUNT(*) FROM stock_issue_items WHERE issue_id = i.id)';
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'stockIssues.list'>, keyof IssueRow, string, number?][] = [
    ['open ones', { status: 'open' }, 'id', newest(`status = 'requested'`)],
    ['finished ones', { status: 'done' }, 'id', newest(`status = 'consumed'`)],
    ['middle page', { page: 500 }, 'id', newest('TRUE')],
    ['by number of lines', { sort: 'item_count' }, 'item_count', `SELECT ${lines} FROM stock_issues i ORDER BY 1`, LONG],
  ];
  const rows: BenchRow[] = [];
  // A case without a limit of its own gets PAGE. Only the one with LONG also gets a separate limit
  // for the main thread, which must stay free while a worker reads.
  for (const [name, query, column, sql, limit = PAGE] of cases) {
    const timed = await timeRead(shop, {
      name: `stock issues, ${name}`,
      limit,
      mainThreadLimit: limit > PAGE ? PAGE : undefined,
      read: () => shop.call('stockIssues.list', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}

function benchBins(shop: Shop): Promise<BenchRow[]> {
  const place = `warehouse_id = ${shop.warehouseId}`;
  // Only products with an odd id are put into bins; the even ones are what the list has to find.
  // The bin is chosen by counting on from the lowest id, so product 1003 goes to the lowest plus
  // 3. This needs bin ids without gaps.
  shop.db.exec(`
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${BINS})
    INSERT INTO warehouse_bins (warehouse_id, zone, code) SELECT ${shop.warehouseId}, i % 10, 'B-' || i FROM n;
    INSERT INTO warehouse_bin_stock (bin_id, product_id, variant_id, quantity, updated_at)
    SELECT (SELECT MIN(id) FROM warehouse_bins) + product_id % ${BINS}, product_id, variant_id, quantity, updated_at
    FROM inventory_levels WHERE ${place} AND quantity > 0 AND product_id % 2`);
  // The counterpart of the insert above: the same place and a quantity above zero, but even ids.
  // `NOT` binds more loosely than `%`, so it negates the remainder. Deleted products are left out
  // here, though the insert does not look at that.
  const waiting = shop.db.prepare<{ count: number }>(
    `SELECT COUNT(*) AS count FROM inventory_levels l JOIN products p ON p.id = product_id
     WHERE ${place} AND quantity > 0 AND NOT product_id % 2 AND p.deleted_at IS NULL`,
  );
  return timeRead(shop, {
    name: 'stock that waits for a bin',
    limit: LONG,
    mainThreadLimit: PAGE,
    read: () => shop.call('warehouse.binStock', { unassignedOnly: true, warehouse_id: shop.warehouseId }),
    check: (answer) => strictEqual(answer.total, waiting.get()!.count),
  });
}
