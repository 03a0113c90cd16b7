/*
 * Times the workshop's scan, board, order lists, searches and debtors, and the till's list of
 * orders to charge, on a shop with many orders. The cloth is set up first, because a scan can only
 * cut what its garment asks for. Each reading also checks its answer against figures that follow
 * from how the large shop is filled, so a change to those rows may need new numbers here. The
 * readings run one after the other on one shop, and only the scan changes it.
 */
import { equal } from 'node:assert';

import { tillOf } from '../../main/testing/till.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';
import { OPEN_ORDERS } from './rows/atelier.ts';

/** A workshop with 2,000 open orders and 50,000 behind it. */
export async function benchAtelier(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'fashion_design' });
  try {
    const { id: cloth } = await tillOf(shop).product({ name: 'Bench cloth', opening_stock: 10_000 });
    const waiting = `SELECT id FROM atelier_orders WHERE status = 'open' AND stage = 'fabric_ready'`;
    // Gives every garment that waits for cutting 2.5 of the new cloth, and collects the codes to
    // scan. The stock of 10,000 is enough for 4,000 such cuts.
    const codes = shop.db
      .prepare<{ work_order_code: string }>(
        `UPDATE atelier_order_lines SET fabric_product_id = ?, fabric_qty = 2.5 WHERE order_id IN (${waiting})
         RETURNING work_order_code`,
      )
      .all(cloth);
    const limit = LONGEST_STALL;
    return [
      await timeRead(shop, {
        name: 'atelier: a scan that cuts cloth',
        limit: 20,
        // A scan moves its garment on, so each run takes a fresh code off the list. Lower case
        // makes sure that the scan finds a code however it is typed.
        read: () => shop.call('atelier.scan', { code: codes.pop()!.work_order_code.toLowerCase() }),
        // Shows that the garment reached the cutting stage and that its cloth was booked with it.
        check: ({ history, materials }) =>
          equal(`${history[0]?.to_stage} ${materials[0]?.quantity}`, 'cutting 2.5'),
      }),
      await timeRead(shop, {
        name: 'atelier: the stage board',
        limit: 100,
        read: () => shop.call('atelier.board'),
        // Every open order has two garments, so 2,000 orders make 4,000. The scans before this
        // only move garments between columns and leave the sum alone.
        check: (columns) =>
          equal(
            columns.reduce((sum, { garments }) => sum + garments, 0),
            2 * OPEN_ORDERS,
          ),
      }),
      await timeRead(shop, {
        name: 'atelier: delivered orders',
        limit,
        read: () => shop.call('atelier.orders', { status: 'delivered' }),
        // The list stops at 300 orders however many were delivered, and order 1 must lead it.
        check: (orders) => equal(`${orders.length} ${orders[0]?.id}`, '300 1'),
      }),
      await timeRead(shop, {
        name: 'atelier: a search of the open orders',
        limit,
        // The code holds the order's number padded to six digits, so "051234-2" must find order
        // 51234 and no other.
        read: () => shop.call('atelier.orders', { q: '051234-2' }),
        check: (orders) => equal(orders.map(({ id }) => id).join(), '51234'),
      }),
      await timeRead(shop, {
        name: 'atelier: a search of the delivered orders',
        mainThreadLimit: limit,
        // Only the main thread's share has a limit here, not the whole time that the search takes.
        read: () => shop.call('atelier.orders', { status: 'delivered', q: '041234-2' }),
        check: (orders) => equal(orders.map(({ id }) => id).join(), '41234'),
      }),
      await timeRead(shop, {
        name: 'atelier: orders that owe',
        limit,
        read: () => shop.call('atelier.orders', { status: 'all', owing: true }),
        check: (orders) => equal(orders.length, 300),
      }),
      await timeRead(shop, {
        name: 'atelier: debtors',
        limit,
        read: () => shop.call('atelier.debtors'),
        // Unlike the list of orders that owe, which stops at 300, this one has a row for every
        // open order.
        check: ({ rows }) => equal(rows.length, OPEN_ORDERS),
      }),
      await timeRead(shop, {
        name: 'atelier: the till’s orders to charge',
        limit,
        read: () => shop.call('tradeWork.open', { kinds: ['atelier_order'] }),
        // Counts only work whose first part to bill is the balance, and expects 50 of it out of
        // all the open orders.
        check: (work) => equal(work.filter(({ parts }) => parts[0] === 'balance').length, 50),
      }),
    ].flat();
  } finally {
    shop.close();
  }
}
