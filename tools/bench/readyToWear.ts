/*
 * Adds collections, pre-orders and consignments to a large fashion shop by direct SQL, then times
 * the screens that read them. Each answer is reduced to one number and compared with a query on
 * the same tables. The rows go in before the first timing, and the reads then run one after
 * another against data that this code no longer changes.
 */
import { strictEqual } from 'node:assert';
import { checkPreorders } from '../../main/services/readyToWear/preorderReadiness.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { timeRead } from './measure.ts';
import { numbers, timestampOf, UUID } from './rows/sql.ts';

const PREORDERS = 5000;
/**
 * These are part of the 5,000 above and not added to them.
 */
const OPEN_PREORDERS = 300;
const CONSIGNMENTS = 2000;

/** The ready-to-wear lists and the fashion dashboard, beside the large shop's orders, batches and tasks. */
export async function benchReadyToWear(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'fashion_design' });
  try {
    addRows(shop);
    // The reduction to a number happens inside the timed read, but it is only a length or a short
    // sum next to the call itself.
    const time = (name: string, limit: number, read: () => Promise<number>, sql: string) =>
      timeRead(shop, { name, limit, read, check: (figure) => strictEqual(figure, tillOf(shop).value(sql)) });
    // Going back 29 days and counting today makes 30.
    const month = { from: addDays(today(), -29), to: today() };
    // In the query for the collection's revenue, CROSS JOIN makes SQLite keep the tables in the
    // written order. It starts from the 50 products and looks up their sale lines, instead of
    // walking through all sales.
    return [
      ...(await time(
        'collections',
        100,
        async () => (await shop.call('rtw.collections')).reduce((sum, { styles }) => sum + styles, 0),
        'SELECT COUNT(*) FROM products WHERE collection_id IS NOT NULL AND deleted_at IS NULL',
      )),
      ...(await time(
        'a collection of 50 styles',
        100,
        async () => (await shop.call('rtw.collection', { id: 1 })).totals.revenue,
        `SELECT TOTAL(i.line_total) FROM products p CROSS JOIN sale_items i ON i.product_id = p.id
         CROSS JOIN sales s ON s.id = i.sale_id WHERE p.collection_id = 1 AND p.deleted_at IS NULL AND s.status = 'completed'`,
      )),
      ...(await time(
        'open pre-orders',
        100,
        async () => (await shop.call('rtw.preorders')).length,
        `SELECT COUNT(*) FROM preorders WHERE status <> 'collected'`,
      )),
      ...(await time(
        'all pre-orders',
        100,
        async () => (await shop.call('rtw.preorders', { status: 'all' })).length,
        'SELECT COUNT(*) FROM preorders',
      )),
      ...(await time(
        'consignments',
        100,
        async () => (await shop.call('rtw.consignments')).length,
        'SELECT COUNT(*) FROM consignments',
      )),
      ...(await time(
        'fashion dashboard of 30 days',
        100,
        async () =>
          (
            await shop.call('fashion.dashboard', month)
          ).wip.batches.reduce((sum, { pieces }) => sum + pieces, 0),
        `SELECT SUM(planned_qty) FROM production_batches WHERE status <> 'completed'`,
      )),
    ];
  } finally {
    shop.close();
  }
}

/** 40 collections of 50 styles, pre-orders of which the newest are open, and consignments of ten lines. No stock moved. */
function addRows(shop: Shop): void {
  const stamps = (count: number) => `${UUID}, ${timestampOf('n', count)}, ${timestampOf('n', count)}`;
  // The remainder spreads products 1 to 2000 evenly over 40 collections, 50 in each: product 40
  // goes to collection 1 and product 41 to collection 2. Pre-orders above 4,700 are waiting, which
  // leaves 300 open. A consignment's ten lines name ten consecutive products, wrapping round after
  // 2000, so none repeats within it. Collections come before the products that point to them, and
  // consignments before their lines, which are built by reading them.
  shop.db.exec(`
    INSERT INTO collections (id, name, uuid, created_at, updated_at)
    ${numbers(40)} SELECT n, 'Collection ' || n, ${stamps(40)} FROM numbers;
    UPDATE products SET collection_id = 1 + id % 40 WHERE id <= 2000;

    INSERT INTO preorders (preorder_no, customer_id, product_id, unit_price, total, status, uuid, created_at, updated_at)
    ${numbers(PREORDERS)} SELECT 'PRE-' || n, 10 + n, 1 + n % 2000, 9000, 9000,
      iif(n > ${PREORDERS - OPEN_PREORDERS}, 'waiting', 'collected'), ${stamps(PREORDERS)} FROM numbers;

    INSERT INTO consignments (id, consignment_no, partner_customer_id, partner_name, sent_at, uuid, created_at, updated_at)
    ${numbers(CONSIGNMENTS)} SELECT n, 'CSG-' || n, 10 + n % 30, 'Partner', ${timestampOf('n', CONSIGNMENTS)},
      ${stamps(CONSIGNMENTS)} FROM numbers;
    INSERT INTO consignment_lines (consignment_id, product_id, qty_sent, unit_price)
    ${numbers(10)} SELECT c.id, 1 + (c.id + n) % 2000, 5, 9000 FROM consignments c CROSS JOIN numbers;
  `);
  // Has to follow the inserts, since it works on the pre-orders just added. The timed list counts
  // whatever is not collected as open, so it doesn't depend on an open one still being marked as
  // waiting.
  checkPreorders(shop.ctx());
}
