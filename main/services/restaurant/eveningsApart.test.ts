/*
 * Lets three computers of one restaurant work on the same bills while they know only part of what
 * the others did. Each step runs a random action against one computer's own database and counts
 * what was ordered, lowered, cancelled or sent; now and then a single computer syncs. After every
 * ninth step all are settled, and then they must hold the same bills, ask for an amount of each
 * dish that the counts allow, and show unfinished food on some kitchen board.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { splitEvenly } from '../../../shared/restaurant/splitPlans.ts';
import type { PlannedBill } from '../../../shared/restaurant/tableOrder.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import type { OrderDetail } from './records.ts';

/**
 * Also the number of dishes on the menu: a step orders one at most, so the menu can't run out. As
 * a multiple of 9 it makes the last step end with a check.
 */
const STEPS = 45;
/** Refusals that random staff run into. Any other fails the test. */
const EXPECTED =
  /already has an order|already at that table|no new items|Leave at least|Put something|in order|no items|has been (paid|merged)|cancelled|already (closed|been)/i;

/**
 * Bills are told apart by uuid and tables by name, not by ids, which belong to one database. Both
 * levels are sorted by uuid so that equal contents compare as equal.
 */
const BILLS = `SELECT o.uuid, o.status, o.subtotal, t.name AS "table", (SELECT json_group_array(json_array(uuid, ROUND(quantity, 6), status))
    FROM (SELECT * FROM restaurant_order_items WHERE order_id = o.id ORDER BY uuid)) AS dishes
  FROM restaurant_orders o LEFT JOIN restaurant_tables t ON t.id = o.table_id ORDER BY o.uuid`;
const LIVE_DISHES = `SELECT i.uuid, i.name, i.quantity, i.status FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
  WHERE i.status <> 'cancelled' AND o.status NOT IN ('closed', 'cancelled', 'merged')`;
/** What was paid first as well. */
const COOKING = `SELECT i.uuid, i.name, i.status FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
  WHERE i.status IN ('sent', 'preparing', 'ready') AND o.status <> 'cancelled'`;
/** A dish that several computers took money for is paid once. */
const PAID = `SELECT name, SUM(quantity) AS quantity FROM (
    SELECT i.name, MAX(line.value) AS quantity FROM sales s, json_each(s.settled_lines) bill, json_each(bill.value) line
      JOIN restaurant_order_items i ON i.uuid = line.key WHERE s.status <> 'voided' GROUP BY i.uuid
  ) GROUP BY name`;
const ON_TICKET = 'SELECT uuid, name, quantity FROM restaurant_order_items WHERE kitchen_ticket_id = ?';
const ON_BOARD = `SELECT i.uuid FROM restaurant_order_items i JOIN kitchen_tickets k ON k.id = i.kitchen_ticket_id
  JOIN restaurant_orders o ON o.id = k.order_id WHERE k.status <> 'completed' AND o.status <> 'cancelled'`;

type Dish = { uuid: string; name: string; quantity: number; status: string };

beforeEach(() => repeatable());

/** Each dish is ordered once, so that what its bills ask for can be compared with what was ordered and paid. */
test.each([2, 3, 10, 56, 810])(
  'on evening %i three computers that are apart ask once for what was ordered, and the kitchen sees it',
  async (seed) => {
    const business = await openSyncedShops(3, { type: 'restaurant' });
    // Registered before anything else can fail, so the shops are closed after a failed test too.
    onTestFinished(() => business.close());
    const { shops } = business;
    const tills = shops.map(tillOf);
    const { whole, shuffle } = randomFrom(seed);
    // Gives undefined for an empty list, which the steps for tickets and sales check for.
    const oneOf = <T>(values: readonly T[]) => shuffle(values)[0]!;
    for (const till of tills) await till.openShifts(['owner']);
    const menu = Array.from({ length: STEPS }, (_, n) => `Dish ${n}`);
    for (const name of menu)
      await tills[0]!.product({ name, selling_price: oneOf([333, 1000, 1999]), opening_stock: 100 });
    for (const name of ['A', 'B', 'C']) await shops[0]!.call('restaurant.saveTable', { name });
    // Dishes and tables were entered on the first computer, and the others need them before they
    // can take orders.
    await business.settle();

    // These counts go by the dish's name, which is unique and the same on all computers, while a
    // split spreads a dish over several lines.
    const ordered = new Map<string, number>();
    const lowered = new Map<string, number>();
    const cancelled = new Map<string, number>();
    /** What a kitchen got, by line, and what was cancelled by somebody who knew of that. */
    const sent = new Map<string, { name: string; quantity: number }>();
    const voided = new Map<string, number>();
    const count = (counts: Map<string, number>, name: string, quantity: number) =>
      counts.set(name, (counts.get(name) ?? 0) + quantity);

    const takenOff = (dishes: readonly Omit<Dish, 'uuid'>[]) => {
      for (const { name, quantity, status } of dishes) {
        count(cancelled, name, quantity);
        // The status is what this computer knew. If another one had sent the dish meanwhile, it
        // still reads as new here and counts as cancelled but not as voided.
        if (status !== 'new') count(voided, name, quantity);
      }
    };

    async function step(at: number) {
      const { call, db } = shops[at]!;
      const till = tills[at]!;
      const idOf = (table: string, name: string) =>
        till.value<number>(`SELECT id FROM ${table} WHERE name = ?`, name);
      const anyTable = () => idOf('restaurant_tables', oneOf(['A', 'B', 'C']));
      const order = async ({ id }: { id: number }) => {
        // Taken off the menu for good, so no other line has this name unless it was split from
        // this one.
        const name = menu.pop()!;
        const quantity = whole(1, 3);
        const items = [{ product_id: idOf('products', name), quantity }];
        await call('restaurant.addItems', { order_id: id, items });
        count(ordered, name, quantity);
      };
      const split = ({ id }: OrderDetail, plan: readonly PlannedBill[]) =>
        call('restaurant.splitOrder', {
          order_id: id,
          bills: plan.map(({ items }) => ({ items: [...items] })),
        });

      const live = (await call('restaurant.orders', { open: true, pageSize: 500 })).rows;
      const [first, ...others] = shuffle(live);
      // A separate bill is opened even where the table has one, so that tables gather several
      // bills.
      if (!first || whole(0, 11) === 0)
        return order(await call('restaurant.openOrder', { table_id: anyTable(), separate: true }));
      const bill = await call('restaurant.getOrder', { id: first.id });
      const { id: order_id, items } = bill;
      const actions: (() => Promise<unknown>)[] = [
        () => order(bill),
        async () => {
          const { tickets } = await call('restaurant.sendToKitchen', { order_id });
          for (const { id } of tickets)
            for (const { uuid, ...dish } of db.prepare<Dish>(ON_TICKET).all(id))
              if (dish.quantity > (sent.get(uuid)?.quantity ?? 0)) sent.set(uuid, dish);
        },
        () => call('restaurant.transferTable', { order_id, to_table_id: anyTable() }),
        () => split(bill, splitEvenly(items, whole(2, 3))),
        () =>
          split(bill, [{ items: items.slice(0, 1).map(({ id, quantity }) => ({ item_id: id, quantity })) }]),
        async () => {
          if (others[0])
            await call('restaurant.mergeTables', {
              target_order_id: order_id,
              source_order_id: others[0].id,
            });
        },
        async () => {
          const ticket = oneOf(await call('kds.tickets'));
          if (ticket) await call('kds.setStatus', { ticket_id: ticket.id, status: 'ready' });
        },
        async () => {
          if (!items[0]) return;
          await call('restaurant.updateItem', { item_id: items[0].id, cancel: true });
          takenOff(items.slice(0, 1));
        },
        async () => {
          if (whole(0, 2) > 0) return;
          await call('restaurant.setStatus', { order_id, status: 'cancelled' });
          takenOff(items);
        },
        async () => {
          const line = items.find(({ share_label }) => !share_label);
          if (!line) return;
          // Lowering is tried on lines that are new as far as this computer knows, and never to
          // zero. Going from 3 to 2 leaves 3 as ordered and books 1 as lowered.
          const by = line.status === 'new' && line.quantity > 1 ? oneOf([1, -1]) : 1;
          await call('restaurant.updateItem', { item_id: line.id, quantity: line.quantity + by });
          count(by > 0 ? ordered : lowered, line.name, Math.abs(by));
        },
        async () => {
          // Another computer may take money for the same bill before they sync, which is why the
          // check counts each line's largest paid quantity instead of the sum.
          const due = await call('tradeWork.bill', { kind: 'restaurant_order', id: order_id, part: 'full' });
          await till.sell(due.lines as Parameters<typeof till.sell>[0], [till.pay('cash', due.due)]);
        },
        async () => {
          // Any completed sale in this database, including those that arrived from another
          // computer.
          const sale = oneOf(
            db.prepare<{ id: number }>(`SELECT id FROM sales WHERE status = 'completed'`).all(),
          );
          if (sale) await till.voidSale(sale.id);
        },
      ];
      await oneOf(actions)();
    }

    function check() {
      const [bills, ...others] = shops.map(({ db }) => db.prepare(BILLS).all());
      // After settling, no computer may differ from the first, so the dishes below are read from
      // that one alone.
      for (const other of others) expect(other).toEqual(bills);
      const { db } = shops[0]!;
      const awaited = db.prepare<Dish>(LIVE_DISHES).all();
      const paid = new Map(
        db
          .prepare<Pick<Dish, 'name' | 'quantity'>>(PAID)
          .all()
          .map((dish) => [dish.name, dish.quantity]),
      );
      const sum = (dishes: Iterable<Pick<Dish, 'name' | 'quantity'>>, name: string) =>
        [...dishes].reduce((total, dish) => total + (dish.name === name ? dish.quantity : 0), 0);
      for (const [name, quantity] of ordered) {
        const asked = sum(awaited, name);
        const cooked = sum(sent.values(), name);
        const isPaid = paid.get(name) ?? 0;
        const wanted = quantity - (lowered.get(name) ?? 0);
        // Once a kitchen got some of it, a lowering made elsewhere may or may not hold, so the
        // upper limit is all that was ordered.
        const most = (cooked > 0 ? quantity : wanted) - isPaid;
        // If 3 are sent on one computer while another cancels them as new, wanted less cancelled
        // is 0 but cooked less voided is 3. The larger one holds: food the kitchen got is still to
        // be paid for.
        const least = Math.max(
          wanted - (cancelled.get(name) ?? 0),
          Math.min(quantity, cooked) - (voided.get(name) ?? 0),
        );
        // Shares of a split dish are fractions, hence the tolerance. A dish that is paid in full
        // leaves 0 to ask for.
        expect(asked, `${name} of ${quantity}`).toBeLessThan(Math.max(most, 0) + 1e-3);
        expect(asked, `${name} of ${quantity}`).toBeGreaterThan(least - isPaid - 1e-3);
      }
      // One board showing the dish is enough, whichever computer it belongs to.
      const boards = new Set(
        shops.flatMap((shop) =>
          shop.db
            .prepare<{ uuid: string }>(ON_BOARD)
            .all()
            .map(({ uuid }) => uuid),
        ),
      );
      const cooking = db.prepare<Dish>(COOKING).all();
      expect(cooking.filter(({ uuid }) => !boards.has(uuid))).toEqual([]);
      for (const shop of shops) assertConsistent(shop.db);
    }

    for (let done = 1; done <= STEPS; done++) {
      await step(whole(0, 2)).catch((refusal) => expect(String(refusal)).toMatch(EXPECTED));
      // Just one computer, and not necessarily the one that acted, so the others go on with older
      // knowledge.
      if (whole(0, 4) === 0) await shops[whole(0, 2)]!.app.sync.runOnce();
      if (done % 9 > 0) continue;
      await business.settle();
      check();
    }
  },
);
