/*
 * Plays restaurant evenings through the app's own channels and checks that the stock ends up as
 * the shelves really are, however paying, cooking, counting, refunding and voiding fall in
 * between. The first test draws its steps by chance from a seed and keeps a second account in
 * shelves, which changes only when food is cooked or goods arrive. The others each fix one order
 * of events in which a dish could be taken off or put back twice. Burgers start at 10,000, so
 * 9,999 means that exactly one is gone.
 */
import { beforeEach, expect, test } from 'vitest';
import { splitEvenly } from '../../../shared/restaurant/splitPlans.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openEvening } from '../../testing/restaurantEvening.ts';
import { billedLines } from '../../testing/till.ts';
import { today } from '../settings/clock.ts';
import type { OrderDetail } from './records.ts';

const STEPS = 80;
/** Refusals that random staff run into. Any other fails the test. */
const EXPECTED = /already has an order|already at that table|Leave at least|Put something|in order|no items/;

beforeEach(() => repeatable());

/** The test keeps its own account of what lies on the shelves, which somebody counts now and then. */
test.each([{ seed: 12 }, { seed: 26 }, { seed: 42 }, { seed: 285 }, { seed: 2061, refunds: true }])(
  'on generated evening $seed the stock ends as the shelves do, whenever they are counted',
  async ({ seed, refunds = false }) => {
    // The test takes all of its chance from these, so a seed that fails can be played again step
    // by step.
    const { shop, house, whole, shuffle, oneOf } = await openEvening(seed);

    const cheese = await house.dish({ name: 'Cheese', selling_price: 0, cost_price: 100 });
    const steak = await house.dish({ name: 'Steak' });
    const bundle_items = [{ component_product_id: cheese.id, quantity: 2 }];
    // The toast has no stock of its own: each one takes two cheeses. That is why shelves below
    // holds only cheese and steak.
    const toast = await house.dish({ product_type: 'composite', opening_stock: 0, bundle_items });
    const extra = { name: 'Extra', price: 75 };
    const ingredient = { ingredient_product_id: cheese.id, ingredient_quantity: 1 };
    await shop.call('restaurant.saveModifierGroup', {
      name: 'Extras',
      options: [{ ...extra, ...ingredient }],
      product_ids: [steak.id, toast.id],
    });
    const tables: number[] = [];
    for (const name of ['A', 'B', 'C', 'D']) tables.push(await house.table(name));
    // Has to agree with the stock that house.dish gives a new dish, or the two accounts would
    // differ from the start.
    const shelves = new Map([cheese, steak].map(({ id }) => [id, 10_000]));
    const use = (id: number, quantity: number) => shelves.set(id, shelves.get(id)! - quantity);

    async function order(bill: { id: number }) {
      const dish = oneOf([steak, toast]);
      await house.add(bill, { dish, quantity: whole(1, 4), modifiers: whole(0, 1) ? [extra] : [] });
      await house.send(bill);
    }

    /** Food waits on the shelf until the kitchen begins it, also if its guests have paid. */
    async function cook() {
      // Takes one ticket that nobody has begun. Returning false when there is none is what ends
      // the loop after the last step.
      const ticket = (await shop.call('kds.tickets')).find(({ status }) => status === 'new');
      if (!ticket) return false;
      // Three toasts with the extra take 2 * 3 + 3 = 9 cheeses; three steaks with it take 3 steaks
      // and 3 cheeses. Only these two dishes are ever ordered and there is only one extra, so any
      // modifiers at all mean one more cheese for each.
      for (const { product_id, quantity, modifiers_json } of ticket.items) {
        if (product_id === steak.id) use(steak.id, quantity);
        else use(cheese.id, 2 * quantity);
        if (modifiers_json) use(cheese.id, quantity);
      }
      // The kitchen may skip steps. A ticket that goes straight from new to completed has to use
      // up its food just the same.
      const status = oneOf(['preparing', 'ready', 'completed'] as const);
      await shop.call('kds.setStatus', { ticket_id: ticket.id, status });
      return true;
    }

    /** What somebody has counted and not applied yet. */
    const typed: number[] = [];
    async function applyCount() {
      const id = typed.pop();
      if (id) await shop.call('inventory.completeCount', { id });
      return id;
    }

    async function count() {
      // Calls take turns: one writes a count down, the next applies it, so at most one sheet is
      // waiting. Whatever is cooked or received in between has to survive when the older number is
      // applied.
      if (!(await applyCount())) {
        // Whoever counts finds what really lies there, so shelves itself doesn't change.
        const [product_id, counted_quantity] = oneOf([...shelves]);
        const sheet = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
        const items = [{ id: sheet.items[0]!.id, counted_quantity, age: 0 }];
        await shop.call('inventory.saveCountItems', { count_id: sheet.id, items });
        typed.push(sheet.id);
      }
    }

    const sales: number[] = [];

    async function receive() {
      const [product_id, held] = oneOf([...shelves]);
      shelves.set(product_id, held + 7);
      await shop.call('inventory.adjust', { product_id, quantity: 7, reason: 'adjustment' });
    }

    // Ordering, cooking and counting stand here twice and so come up twice as often. Each action
    // gets a bill as it is now, and another open one if there is any.
    const actions: ((bill: OrderDetail, other?: { id: number }) => Promise<unknown>)[] = [
      order,
      order,
      cook,
      cook,
      count,
      count,
      ({ id }) => shop.call('restaurant.transferTable', { order_id: id, to_table_id: oneOf(tables) }),
      ({ id, items }) => {
        const bills = splitEvenly(items, whole(2, 4)).map((bill) => ({ items: [...bill.items] }));
        return shop.call('restaurant.splitOrder', { order_id: id, bills });
      },
      async ({ id }, other) => {
        if (other)
          await shop.call('restaurant.mergeTables', { target_order_id: id, source_order_id: other.id });
      },
      async ({ id, items: [line] }) => {
        // A part of a divided dish is cancelled whole, since its quantity may be a fraction. One
        // time in four the whole order goes instead. The shelves stay as they are: what was cooked
        // is gone, and the rest was never taken.
        const quantity = line?.share_label ? undefined : whole(1, line?.quantity ?? 1);
        if (!whole(0, 3)) await shop.call('restaurant.setStatus', { order_id: id, status: 'cancelled' });
        else if (line) await shop.call('restaurant.updateItem', { item_id: line.id, cancel: true, quantity });
      },
      async (bill) => sales.push((await house.pay(bill)).sale.id),
      async () => {
        // Popping a sale means that it is voided or refunded once at most. Its food doesn't return
        // to the shelf; the bill is open again and gets paid later, at the latest after the last
        // step.
        const sale = sales.pop();
        if (sale) await house.till.voidSale(sale);
      },
      receive,
    ];
    /** Guests get money back for some of what the kitchen has yet to begin, or for some of what they didn't like. */
    async function refund() {
      const sale_id = sales.pop();
      if (!sale_id) return;
      const { items: sold, to_make } = await shop.call('sales.get', { id: sale_id });
      const restock = whole(0, 1) === 1;
      // With restock only what the kitchen has yet to begin is given back, without it only what it
      // has begun. So shelves needs no change in either case.
      const items = sold
        .filter(({ id }) => to_make.includes(id) === restock)
        .map(({ id, quantity }) => {
          // About a third of the whole quantities are refunded from 1 up to all of them. Fractions
          // of a divided dish go back in full.
          const isPart = Number.isInteger(quantity) && whole(0, 2) === 0;
          return { sale_item_id: id, quantity: isPart ? whole(1, quantity) : quantity };
        });
      const authorized_by = house.till.personId('owner');
      if (items.length > 0)
        await shop.call('sales.refund', { sale_id, items, reason: 'Not wanted', restock, authorized_by });
    }
    if (refunds) {
      actions.push(refund);
      // What is still to be made shows only where the kitchen says when it begins.
      await order(await shop.call('restaurant.openOrder', { table_id: null }));
      await cook();
    }
    // One page has to hold every open bill, or some would stay unpaid at the end. Even if all 80
    // steps split a bill into four, that adds only 240.
    const openBills = async () => (await shop.call('restaurant.orders', { open: true, pageSize: 500 })).rows;
    for (let step = 0; step < STEPS; step++) {
      const [first, other] = shuffle(await openBills());
      // Without an open bill, and otherwise one time in eight, a new order is opened instead.
      const seated = first && whole(0, 7) > 0;
      const work = seated
        ? oneOf(actions)(await house.reread(first), other)
        : shop
            .call('restaurant.openOrder', { table_id: oneOf([...tables, null]), separate: !whole(0, 3) })
            .then(order);
      // An expected refusal just uses up the step. For any other, the expectation inside the catch
      // throws, and so fails the test and names the step.
      await work.catch((failure) => expect(String(failure), `step ${step}`).toMatch(EXPECTED));
    }
    // Everything still waiting is cooked before the last count is applied, so that count is older
    // than the food that was used after it.
    while (await cook());
    await applyCount();
    // Voiding puts cooked food back into the stock until its bill is paid again, while the shelves
    // have lost it for good. So the two can be compared only once all bills are paid. Empty ones
    // can't be.
    for (const { id, item_count } of await openBills()) if (item_count > 0) await house.pay({ id });
    // Dishes divided by three leave rounded shares, so a difference below 0.00005 is let pass.
    for (const goods of [cheese, steak])
      expect(house.till.stock(goods), goods.name).toBeCloseTo(shelves.get(goods.id)!, 4);
    assertConsistent(shop.db);
  },
);

test('a dish that was paid first and waits while the shelf is counted is gone once, also if its sale is voided', async () => {
  const { shop, house } = await openEvening(1);
  const order = await house.cooking(null, house.burger);
  const { sale } = await house.pay(order);
  const sheet = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [house.burger.id] });
  // The burger is paid for but not begun, so it still lies on the shelf and is counted among the
  // 10,000.
  const items = [{ id: sheet.items[0]!.id, counted_quantity: 10_000, age: 0 }];
  await shop.call('inventory.saveCountItems', { count_id: sheet.id, items });
  await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'ready' });
  // The kitchen made the burger after the shelf was counted, so applying the count has to leave
  // 10,000 - 1 = 9,999.
  await shop.call('inventory.completeCount', { id: sheet.id });
  expect(house.till.stock(house.burger)).toBe(9_999);
  await house.till.voidSale(sale.id);
  await house.pay(order);
  // Voided and paid again, the same burger must not be taken off a second time, which would give
  // 9,998.
  expect(house.till.stock(house.burger)).toBe(9_999);
  assertConsistent(shop.db);
});

test('one of two burgers that were paid first is given back before a count, and the other one made after it', async () => {
  const { shop, house } = await openEvening(1);
  const order = await house.cooking(null, { dish: house.burger, quantity: 2 });
  // One burger comes back and the other is still to be made, so all 10,000 are on the shelf when
  // they are counted. Only the one begun afterwards may go.
  await house.till.refund(await house.pay(order), [1], { restock: true });
  const counted = {
    product_id: house.burger.id,
    quantity: 10_000,
    set_to: true,
    reason: 'adjustment',
  } as const;
  await shop.call('inventory.adjust', counted);
  await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'preparing' });
  expect(house.till.stock(house.burger)).toBe(9_999);
  assertConsistent(shop.db);
});

test('a burger that was paid first, counted on the shelf and given back before the kitchen began it is there once', async () => {
  const { shop, house } = await openEvening(1);
  const eaten = await house.cooking(null, house.burger);
  await shop.call('kds.setStatus', { ticket_id: eaten.tickets[0]!.id, status: 'ready' });
  const cold = await house.pay(eaten);
  const paid = await house.pay(await house.cooking(null, { dish: house.burger, quantity: 2 }));
  // One burger has been eaten. The two that were paid and not begun still lie there and are part
  // of the 9,999.
  const counted = { product_id: house.burger.id, quantity: 9_999, set_to: true } as const;
  await shop.call('inventory.adjust', { ...counted, reason: 'adjustment' });
  const toMake = async ({ sale }: typeof paid) => (await shop.call('sales.get', { id: sale.id })).to_make;
  // Nothing is left to make of the burger that was served, while the line of two still waits for
  // the kitchen.
  expect([await toMake(cold), await toMake(paid)]).toEqual([[], [paid.items[0]!.id]]);
  await house.till.refund(paid, [2], { restock: true });
  // The count has already seen both burgers, so giving them back must not raise the stock to
  // 10,001.
  expect(house.till.stock(house.burger)).toBe(9_999);
  assertConsistent(shop.db);
});

test('a round that was ordered after a count and given back unmade comes back after it, whatever earlier rounds did', async () => {
  const { shop, house } = await openEvening(1);
  const toast = await house.dish({
    product_type: 'composite',
    opening_stock: 0,
    bundle_items: [{ component_product_id: house.beer.id, quantity: 1 }],
  });
  const order = await house.cooking(null, house.burger, toast);
  await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'ready' });
  const product_ids = [house.burger.id, house.beer.id];
  const sheet = await shop.call('inventory.startCount', { kind: 'cycle', product_ids });
  // One burger and the beer in one toast have been used, though the bill is still unpaid, so 9,999
  // of each are left.
  const items = sheet.items.map(({ id }) => ({ id, counted_quantity: 9_999, age: 0 }));
  await shop.call('inventory.saveCountItems', { count_id: sheet.id, items });
  await house.add(order, { dish: house.burger, quantity: 6 }, { dish: toast, quantity: 6 });
  await house.send(order);
  const paid = await house.pay(order);
  // The quantity tells the rounds apart: lines of 6 are from the second round and go back in full,
  // while those of 1 were eaten.
  const givenBack = paid.items.map(({ quantity }) => (quantity === 6 ? 6 : 0));
  await house.till.refund(paid, givenBack, { restock: true });
  await shop.call('inventory.completeCount', { id: sheet.id });
  // The second round went out and came back after the shelf was counted. With - 6 + 6 on top of
  // the count, both stay at 9,999.
  expect([house.burger, house.beer].map(house.till.stock)).toEqual([9_999, 9_999]);
  assertConsistent(shop.db);
});

test('a table’s bill that was paid with goods from the counter is voided and paid again after a count', async () => {
  const { shop, house } = await openEvening(1);
  const { till } = house;
  const cigars = await till.product();
  const order = await house.cooking(null, house.burger);
  await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'ready' });
  const bill = await shop.call('tradeWork.bill', { kind: 'restaurant_order', id: order.id, part: 'full' });
  const lines = [...billedLines(bill), till.line(cigars)];
  // The payment has to cover the cigars as well, which the amount due for the table leaves out.
  const { sale } = await till.sell(lines, [till.pay('cash', bill.due + 1000)]);
  const sheet = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [house.burger.id] });
  const items = [{ id: sheet.items[0]!.id, counted_quantity: 9_999, age: 0 }];
  await shop.call('inventory.saveCountItems', { count_id: sheet.id, items });
  await shop.call('inventory.completeCount', { id: sheet.id });
  await till.voidSale(sale.id);
  await house.pay(order);
  // The burger was made before the count and stays gone once. The cigars went back with the voided
  // sale and aren't on the table's own bill, so paying that again leaves all 10.
  expect([till.stock(house.burger), till.stock(cigars)]).toEqual([9_999, 10]);
  assertConsistent(shop.db);
});

test('in the stock history, food that guests get their money back for comes back after it was sold', async () => {
  const { shop, house } = await openEvening(1);
  const from = today(shop);
  const order = await house.cooking(null, house.burger);
  await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'ready' });
  const { sale } = await house.pay(order);
  await house.till.voidSale(sale.id);
  const query = { productId: house.burger.id, from, to: today(shop), sort: 'asc' } as const;
  const { rows } = await shop.call('inventory.stockHistory', query);
  // All of it happens on one day, so the date alone can't put the rows in order. With the return
  // listed before the sale, the balances wouldn't run from 10,000 down to 9,999 and back.
  expect(rows.map(({ balance }) => balance)).toEqual([10_000, 9_999, 10_000]);
});
