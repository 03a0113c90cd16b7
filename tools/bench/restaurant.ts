/*
 * Fills a large restaurant with open orders, then times what the staff look at and how fast a sent
 * order shows up in the kitchen. The steps depend on their order: seating comes first, the reads
 * are checked against counts that must hold still, and sending comes last because it adds tickets.
 * The reads go through the shop's calls, while sending drives two real windows of the program, one
 * for the floor and one for the kitchen.
 */
import { equal, ok } from 'node:assert';
import { setTimeout as wait } from 'node:timers/promises';

import type { Shop } from '../../main/testing/shop.ts';
import { startProgram, type TestWindow } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, LONGEST_STALL, median, timeRead } from './measure.ts';
import { TABLES } from './rows/restaurant.ts';

const OPEN_TICKETS = 60;
const SENDS = 9;
/** A waiter's pause, in which whatever the last step set off comes to rest. */
const PAUSE_MS = 700;

/** A full evening in a restaurant with three years of orders behind it. */
export async function benchRestaurant(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const shop = await openLargeShop({ type: 'restaurant' });
  try {
    const unsent = await seatGuests(shop);
    return [...(await timeReads(shop)), ...(await timeSending(shop, unsent))];
  } finally {
    shop.close();
  }
}

/** Leaves 60 tickets on the board, and returns the names of further tables whose orders are not sent yet. */
async function seatGuests(shop: Shop): Promise<string[]> {
  // Four dishes make four lines in each order, which is the number in the label of the button that
  // `timeOneSend` presses.
  const dishes = await shop.call('products.search', { for_sale: true, limit: 4 });
  const items = dishes.map(({ id }) => ({ product_id: id, quantity: 2, note: 'No onion' }));
  const unsent: string[] = [];
  // Tables are taken by id from 1 upwards. The first orders are sent until the board holds 60
  // tickets; the next nine stay unsent and end the loop.
  for (let table_id = 1; unsent.length < SENDS; table_id++) {
    const { id: order_id, table_name } = await shop.call('restaurant.openOrder', { table_id });
    await shop.call('restaurant.addItems', { order_id, items });
    // The tickets themselves are counted, not the orders, so this holds however many tickets one
    // order makes.
    if ((await shop.call('kds.tickets')).length < OPEN_TICKETS)
      await shop.call('restaurant.sendToKitchen', { order_id });
    else unsent.push(table_name!);
  }
  return unsent;
}

async function timeReads(shop: Shop): Promise<BenchRow[]> {
  const limit = LONGEST_STALL;
  // What counts as a live order. The floor, the open bills and the list of open orders are all
  // checked against this one condition.
  const live = `FROM restaurant_orders WHERE status NOT IN ('closed', 'cancelled', 'merged')`;
  // Counts straight from the tables, so that a wrong answer from a service is not checked against
  // itself.
  const count = (from: string) => shop.db.prepare<{ n: number }>(`SELECT COUNT(*) AS n ${from}`).get()!.n;
  const openTickets = count(`FROM kitchen_tickets WHERE status <> 'completed'`);
  // Seven days back, cut to the day in UTC. Timestamps are compared with it as text: one of that
  // same day is longer with the same beginning, so it sorts after the bare date and is included.
  const weekAgo = new Date(Date.now() - 7 * 86_400_000).toISOString().slice(0, 10);
  return [
    await timeRead(shop, {
      name: 'restaurant: the floor',
      limit,
      read: () => shop.call('restaurant.floor'),
      check({ tables }) {
        equal(tables.length, TABLES);
        // Tables on one side, orders on the other: the two agree only while no table has more than
        // one live order.
        equal(tables.filter((table) => table.open_orders > 0).length, count(live));
      },
    }),
    await timeRead(shop, {
      name: 'restaurant: the kitchen’s tickets',
      limit,
      read: () => shop.call('kds.tickets'),
      check: (tickets) => equal(tickets.length, openTickets),
    }),
    await timeRead(shop, {
      name: 'restaurant: the stations’ counts',
      limit,
      read: () => shop.call('stations.summaries'),
      // The waiting tickets of all stations add up to the open tickets, so a ticket counted at two
      // stations, or at none, would show here.
      check: (stations) =>
        equal(
          stations.reduce((sum, station) => sum + station.waiting, 0),
          openTickets,
        ),
    }),
    await timeRead(shop, {
      name: 'restaurant: a cook’s week',
      limit,
      read: () => shop.call('kds.mine', { from: weekAgo }),
      check: ({ summary }) =>
        equal(
          summary.tickets,
          count(`FROM kitchen_tickets WHERE accepted_by = 1 AND created_at >= '${weekAgo}'`),
        ),
    }),
    await timeRead(shop, {
      name: 'restaurant: the till’s open bills',
      limit,
      // The limit has to stay above the number of live orders, or the length could no longer match
      // the count.
      read: () => shop.call('tradeWork.open', { kinds: ['restaurant_order'], limit: 200 }),
      check: (bills) => equal(bills.length, count(live)),
    }),
    await timeRead(shop, {
      name: 'restaurant: open orders',
      limit,
      read: () => shop.call('restaurant.orders', { open: true }),
      check: (page) => checkPage(shop, page, 'id', `SELECT id ${live} ORDER BY id DESC`),
    }),
    await timeRead(shop, {
      name: 'restaurant: all orders by value',
      mainThreadLimit: limit,
      read: () => shop.call('restaurant.orders', { sort: 'subtotal', dir: 'desc' }),
      // Compared by subtotal and not by id, since orders of equal value may come in either order.
      check: (page) =>
        checkPage(shop, page, 'subtotal', 'SELECT subtotal FROM restaurant_orders ORDER BY 1 DESC'),
    }),
  ].flat();
}

async function timeSending(shop: Shop, tables: readonly string[]): Promise<BenchRow[]> {
  const program = await startProgram({ shop });
  try {
    const floor = await program.window();
    await floor.signIn();
    // The kitchen window is opened from the floor's window, so this must come before the program
    // is asked for it.
    await floor.ask('kds.openWindow');
    const kitchen = await program.window('Kitchen Display');
    // Waits until the tickets from `seatGuests` are on the board; one that arrived later would be
    // taken for the ticket just sent.
    await kitchen.page.waitForFunction(`document.querySelectorAll('.ticket').length >= ${OPEN_TICKETS}`);
    const times: number[] = [];
    // Each table serves for one measurement, because after sending it has nothing unsent left.
    for (const table of tables) {
      await floor.open('/restaurant');
      await floor.page.locator(`.floor-table ::-p-text(${table})`).click();
      await floor.sees('Not sent');
      await wait(PAUSE_MS);
      times.push(await timeOneSend(floor, kitchen));
    }
    const name = 'restaurant: "Send" to the ticket painted in the kitchen window';
    // Only the median has a limit. The slowest send is listed for information, since one hiccup
    // would decide it.
    return [
      { name, value: median(times), unit: 'ms', limit: 200 },
      { name: `${name}, slowest of ${times.length}`, value: Math.max(...times), unit: 'ms' },
    ];
  } finally {
    await program.close();
  }
}

/** Both windows read the computer's clock: one as the button is released, the other once the new ticket is painted. */
async function timeOneSend(floor: TestWindow, kitchen: TestWindow): Promise<number> {
  // Listens in the capture phase on the window, so the time is taken before the button's own
  // handlers run.
  await floor.page.evaluate(`addEventListener('pointerup', () => { window.sentAt = Date.now(); }, true)`);
  // Set up before the button is pressed, or a quick ticket would be missed. `void` keeps this call
  // from waiting for the promise. Changes that leave the number of tickets as it was, such as a
  // ticking clock, are passed over.
  await kitchen.page.evaluate(`void (window.paintedAt = new Promise((resolve) => {
    const count = () => document.querySelectorAll('.ticket').length;
    const before = count();
    const observer = new MutationObserver(() => {
      if (count() === before) return;
      observer.disconnect();
      // A message posted from a frame's callback arrives once that frame is painted.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(Date.now());
      requestAnimationFrame(() => port2.postMessage(0));
    });
    observer.observe(document.body, { childList: true, subtree: true });
  }))`);
  await floor.press('Send to kitchen (4)');
  // The kitchen's promise is awaited first; by then the button has been released and `sentAt` is
  // set.
  const ms =
    Number(await kitchen.page.evaluate('window.paintedAt')) -
    Number(await floor.page.evaluate('window.sentAt'));
  ok(ms > 0, 'The ticket was there before it was sent');
  return ms;
}
