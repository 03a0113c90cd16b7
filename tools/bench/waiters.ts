/*
 * Fills a restaurant with a long history and a busy evening, then times what the waiters' screens
 * and the manager's lists read from it. Each read comes with the answer it must give, so a fast
 * but wrong result fails. The history goes in as one block of SQL before the live orders are
 * placed through the waiters, and the reads have to tell the two apart.
 */
import { strictEqual } from 'node:assert';

import { autoNudge } from '../../main/services/waiters/nudges.ts';
import { restaurantOf } from '../../main/testing/restaurant.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { addWaiter, type TestWaiter } from '../../main/testing/waiters.ts';
import type { BenchRow } from './bench.ts';
import { timeRead } from './measure.ts';
import { numbers, timestampOf, UUID } from './rows/sql.ts';

const PAST_ORDERS = 100_000;
const WAITERS = 10;
const TABLES_EACH = 10;
/**
 * With ten tables each, these fill the first six waiters' tables, the first waiter's among them.
 */
const READY_TICKETS = 60;
/** These run on the main thread: every few seconds, or for every waiter's screen after every change. */
const LIMIT = 25;

/** The waiters' reads on a full evening, after three years of orders, alerts and pickups. */
export async function benchWaiters(): Promise<BenchRow[]> {
  const shop = openShop({ type: 'restaurant' });
  try {
    const ann = await fillEvening(shop);
    const month = {
      from: new Date(Date.now() - 30 * 86_400_000).toISOString(),
      to: new Date().toISOString(),
    };
    const count = (sql: string, ...values: string[]) =>
      shop.db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${sql}`).get(...values)!.n;
    // The third value is the answer that the read must give. The first waiter has 20,000 past
    // alerts, of which 60 may come back. The pickups must leave out the thousands of past ones
    // that were never confirmed, and `total` counts the whole log, not just the page of 100.
    const cases: [string, () => Promise<number> | number, number][] = [
      ['floor', async () => (await ann.tables()).length, TABLES_EACH],
      ['alerts', async () => (await ann.call('waiter.alerts', { limit: 60 })).length, 60],
      ['orders', async () => (await ann.call('waiter.orders')).length, TABLES_EACH],
      ['pickups', async () => (await shop.call('waiters.pickups')).length, READY_TICKETS],
      ['team', async () => (await shop.call('waiters.list')).length, WAITERS],
      ['log', async () => (await shop.call('waiters.log', { pageSize: 100 })).total, count('waiter_log')],
      [
        'warnings',
        async () => (await shop.call('waiters.log', { level: 'warn' })).total,
        count(`waiter_log WHERE level <> 'info'`),
      ],
      ['nudge pass with nothing due', () => autoNudge(shop.ctx(null), 0).nudged.length, 0],
    ];
    const rows: BenchRow[] = [];
    for (const [name, read, expected] of cases) {
      const check = (answer: number) => strictEqual(answer, expected);
      rows.push(...(await timeRead(shop, { name: `waiters: ${name}`, limit: LIMIT, read, check })));
    }
    const performance = await timeRead(shop, {
      name: 'waiters: performance over 30 days',
      limit: 300,
      mainThreadLimit: LIMIT,
      // The sum over the waiters must equal the orders opened in the same half-open range, so an
      // order left out or counted twice shows up.
      read: () => shop.call('waiters.performance', month),
      check: (waiters) =>
        strictEqual(
          waiters.reduce((sum, waiter) => sum + waiter.orders, 0),
          count('restaurant_orders WHERE opened_at >= ? AND opened_at < ?', month.from, month.to),
        ),
    });
    return [...rows, ...performance];
  } finally {
    shop.close();
  }
}

/** Answers the first waiter, all of whose tables have food waiting. */
async function fillEvening(shop: Shop): Promise<TestWaiter> {
  const place = await restaurantOf(shop);
  const seats: { waiter: TestWaiter; table: number }[] = [];
  for (let number = 0; number < WAITERS; number++) {
    const tables = [];
    // `history` finds tables and waiters by counting up from the first id, so the ids made in
    // these loops must follow each other without a gap.
    for (let table = 0; table < TABLES_EACH; table++) tables.push(await place.table(`T${number}-${table}`));
    const waiter = await addWaiter(shop, `Waiter${number}`, tables);
    seats.push(...tables.map((table) => ({ waiter, table })));
  }
  const first = seats[0]!;
  // Has to come before the live orders: the later inserts in `history` copy from the whole of
  // `restaurant_orders` and would give this evening's orders completed tickets and pickups too.
  shop.db.transaction(() => shop.db.exec(history(first.waiter.id, first.table, place.burger.id)));
  for (const { waiter, table } of seats.slice(0, READY_TICKETS)) {
    const { tickets } = await waiter.order(table, place.burger);
    await shop.call('kds.setStatus', { ticket_id: tickets[0]!.id, status: 'ready' });
  }
  return first.waiter;
}

/** Nobody ever acknowledged "being prepared", and every third pickup was never confirmed. */
function history(firstWaiter: number, firstTable: number, dish: number): string {
  // Only the first insert can use `past`, so the others read the stored orders. A ticket takes its
  // order's id, which lets pickups and alerts use one number for both. Order 37 goes to the table
  // 37 places and the waiter 7 places after the first. `id % 3` is zero for order 3, whose pickup
  // stays open, while orders 1 and 2 are confirmed. Each order gets two alerts and three log rows,
  // and with order 20 all three are warnings.
  return `
    ${numbers(PAST_ORDERS)}, past AS (SELECT n, ${timestampOf('n', PAST_ORDERS)} AS at FROM numbers)
    INSERT INTO restaurant_orders
      (order_no, table_id, status, waiter_id, subtotal, opened_at, sent_at, served_at, uuid, created_at, updated_at)
    SELECT 'PAST-' || n, ${firstTable} + n % ${WAITERS * TABLES_EACH}, 'closed', ${firstWaiter} + n % ${WAITERS}, 1000,
      at, at, at, ${UUID}, at, at FROM past;
    INSERT INTO kitchen_tickets (id, ticket_no, order_id, status, created_at)
    SELECT id, order_no, id, 'completed', opened_at FROM restaurant_orders;
    INSERT INTO restaurant_order_items (order_id, product_id, name, quantity, unit_price, status, kitchen_ticket_id)
    SELECT id, ${dish}, 'Burger', 1, 1000, 'served', id FROM restaurant_orders;
    INSERT INTO waiter_pickups (ticket_id, order_id, ready_at, picked_up_at, picked_up_by)
    SELECT id, id, opened_at, IIF(id % 3, opened_at, NULL), IIF(id % 3, waiter_id, NULL) FROM restaurant_orders;
    INSERT INTO waiter_alerts (user_id, kind, priority, order_id, ticket_id, title, created_at, acknowledged_at)
    SELECT waiter_id, IIF(ready, 'order_ready', 'order_accepted'), IIF(ready, 'high', 'normal'), id, IIF(ready, id, NULL),
      order_no, opened_at, IIF(ready, opened_at, NULL)
    FROM restaurant_orders CROSS JOIN (SELECT 0 AS ready UNION ALL SELECT 1);
    INSERT INTO waiter_log (level, event, user_id, order_id, created_at)
    SELECT IIF(id % 20, 'info', 'warn'), event, waiter_id, id, opened_at FROM restaurant_orders
    CROSS JOIN (SELECT 'order.placed' AS event UNION ALL SELECT 'ticket.picked_up' UNION ALL SELECT 'order.step');`;
}
