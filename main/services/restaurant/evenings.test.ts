/*
 * Plays a random but seeded evening in one restaurant and keeps a second set of books beside the
 * program. Each step draws one action for an open bill, or seats new guests, and books the effect
 * on dishes, money and tips in counters that the actions share. Then open bills, sales, kitchen
 * board and floor plan are read back and compared with those books, even if the step was refused.
 * At the end the remaining bills are paid, and reports, offers and stock must agree as well.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { splitBySeat, splitEvenly } from '../../../shared/restaurant/splitPlans.ts';
import { isBegun } from '../../../shared/restaurant/statuses.ts';
import { lineAmount, type PlannedBill } from '../../../shared/restaurant/tableOrder.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openEvening } from '../../testing/restaurantEvening.ts';
import type { ShopPerson } from '../../testing/shop.ts';
import type { OrderDetail, RestaurantOrderItem } from './records.ts';

/**
 * Nine hours in 250 steps move the clock by 129.6 seconds a step: happy hour begins at step 84,
 * the new year at step 139, and happy hour is over from step 167.
 */
const STEPS = 250;
/** The guests stay until four in the morning, in another year. */
const [OPENS, CLOSES] = [Date.parse('2026-12-31T19:00:00Z'), Date.parse('2027-01-01T04:00:00Z')];
const NEW_YEAR = Date.parse('2027-01-01T00:00:00Z');
/** Refusals that random staff run into. Any other fails the test. */
const EXPECTED =
  /already has an order|already at that table|no new items|Leave at least|Put something|in order|no items/;

beforeEach(() => repeatable());
afterEach(() => {
  vi.useRealTimers();
});

/** The test keeps its own account of what was ordered and not cancelled. After every step the program must agree. */
test.each([1, 2, 3, 4, 5, 6])(
  'on generated evening %i no dish and no money appears or vanishes',
  async (seed) => {
    // Only Date is faked, so real timers still run for the calls awaited below. It comes before
    // the shop is opened, so that whatever is dated then belongs to this evening.
    vi.useFakeTimers({ toFake: ['Date'], now: OPENS });
    const { shop, house, whole, shuffle, oneOf } = await openEvening(seed);
    // The test works out hours and days in UTC, so the shop has to as well, or offers and daily
    // takings would change over at different moments.
    await shop.call('settings.update', { timezone: 'UTC' });

    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    const menu = [house.burger, house.beer];
    // A free dish, one too cheap to give three bills a whole amount each, and odd prices that
    // leave a remainder when halved: splitting must not lose or invent the difference.
    for (const selling_price of [0, 2, 333, 1999, 12_345_677])
      menu.push(await house.dish({ selling_price, unit_id }));
    const units = await shop.call('units.list');
    const [kilo, gram] = ['Kilogram', 'Gram'].map((name) => units.find((unit) => unit.name === name)!.id);
    const cheese = await house.till.product({ unit_id: kilo, opening_stock: 1000 });
    await shop.call('productUnits.save', {
      product_id: cheese.id,
      units: [{ unit_id: gram!, factor: 0.001 }],
      allow_decimals: true,
    });
    // At 0.001 kilogram to the gram, a toast takes 0.12 from the cheese, which is stocked in
    // kilograms. The toast has no stock of its own.
    const component = { component_product_id: cheese.id, quantity: 120, unit_id: gram };
    const toast = await house.dish({
      product_type: 'composite',
      bundle_items: [component],
      opening_stock: 0,
      unit_id,
    });
    menu.push(toast);
    const extra = { name: 'Extra', price: 75 };
    const ingredient = {
      ingredient_product_id: cheese.id,
      ingredient_quantity: 30,
      ingredient_unit_id: gram,
    };
    const product_ids = menu.map((dish) => dish.id);
    await shop.call('restaurant.saveModifierGroup', {
      name: 'Extras',
      min_select: 0,
      max_select: 1,
      options: [{ ...extra, ...ingredient }],
      product_ids,
    });
    const tables: number[] = [];
    for (const name of ['A', 'B', 'C', 'D', 'E', 'F']) tables.push(await house.table(name));

    const happyHour = {
      name: 'Happy hour',
      kind: 'percentage',
      value: 50,
      product_id: house.beer.id,
    } as const;
    // The window runs past midnight although the last date is the 31st: a beer ordered at 00:30 on
    // the first still counts as on offer.
    const tonight = { starts_at: '2026-12-31', ends_at: '2026-12-31', time_from: '22:00', time_to: '01:00' };
    await shop.call('promotions.save', { ...happyHour, ...tonight });
    /** Somebody starts and ends this one by hand. */
    const special = { name: 'Special', kind: 'percentage', value: 10, product_id: house.burger.id } as const;
    const [saved] = await shop.call('promotions.save', { ...special, is_active: 0 });
    let isSpecial = false;
    // Comparing objects works because the menu holds the very objects that house.beer and
    // house.burger refer to.
    const isOffered = (dish: { id: number }) => {
      const hour = new Date().getUTCHours();
      return dish === house.beer ? hour >= 22 || hour < 1 : dish === house.burger && isSpecial;
    };
    /** The lines that were ordered while their dish was on offer, by uuid. Their parts name them. */
    const offered = new Set<string | null>();

    // The full price of what was ordered and not cancelled. Paying doesn't lower it, as the amount
    // then moves from the open bills to the sales and the check adds up both.
    let owed = 0;
    let extras = 0;
    const dishes = new Map(menu.map((dish) => [dish.id, 0]));
    const count = (id: number, quantity: number, amount: number) => {
      dishes.set(id, dishes.get(id)! + quantity);
      owed += amount;
    };
    const takeOff = (line: RestaurantOrderItem) => {
      count(line.product_id, -line.quantity, -lineAmount(line));
      if (line.modifiers_json) extras -= line.quantity;
    };
    /** What the kitchen had begun is used up, though its guests don't pay. */
    const wasted: RestaurantOrderItem[] = [];
    // Voiding and refunding take the sale off this list, so neither is tried on a sale that has
    // had the other.
    const sales: { sold: Awaited<ReturnType<typeof house.pay>>; day: string }[] = [];
    const waiters = new Map<number, ShopPerson>();
    // By order id, and kept after payment, because the waiters' report is compared with them at
    // the end.
    const tips = new Map<number, number>();
    const tipOf = (id: number) => tips.get(id) ?? 0;
    // Both days are there from the start in date order, since the daily report is compared with
    // these entries as a list.
    const takings = new Map([
      ['2026-12-31', 0],
      ['2027-01-01', 0],
    ]);
    const take = (day: string, amount: number) => takings.set(day, takings.get(day)! + amount);
    async function pay(bill: { id: number }) {
      const sold = await house.pay(bill);
      const day = Date.now() < NEW_YEAR ? '2026-12-31' : '2027-01-01';
      take(day, sold.sale.total);
      sales.push({ sold, day });
    }
    async function split(order: OrderDetail, plan: PlannedBill[]) {
      const { bills } = await shop.call('restaurant.splitOrder', {
        order_id: order.id,
        bills: plan.map((bill) => ({ items: [...bill.items] })),
      });
      // Bills that come out of a split belong to the waiter of the order they were split from. The
      // tip stays with that order.
      for (const { id } of bills) waiters.set(id, waiters.get(order.id)!);
    }

    async function order(bill: { id: number }) {
      const [dish, quantity, withExtra] = [oneOf(menu), whole(1, 4), whole(0, 1) === 1];
      const { items } = await house.add(bill, {
        dish,
        quantity,
        seat: whole(0, 3) || null,
        modifiers: withExtra ? [extra] : [],
      });
      // The line just added is the one with the highest id. What counts is the moment of ordering,
      // so a beer from 00:50 stays on offer when it is paid at two.
      if (isOffered(dish)) offered.add(items.reduce((one, other) => (other.id > one.id ? other : one)).uuid);
      // Offers are left out here: two dishes at 333 with the extra are booked as 2 × (333 + 75) =
      // 816, and the sales are read with their discounts added back.
      count(dish.id, quantity, quantity * (dish.selling_price + (withExtra ? extra.price : 0)));
      if (withExtra) extras += quantity;
    }

    // Each name is equally likely to be drawn, so listing order twice doubles its chance. The
    // books are changed after the call, because a refusal throws and must leave them as they were.
    const actions: Record<string, (bill: OrderDetail, others: { id: number }[]) => Promise<unknown>> = {
      order,
      orderMore: order,
      send: house.send,
      move: ({ id }) => shop.call('restaurant.transferTable', { order_id: id, to_table_id: oneOf(tables) }),
      splitEvenly: (bill) => split(bill, splitEvenly(bill.items, whole(2, 4))),
      splitBySeat: (bill) => split(bill, splitBySeat(bill.items)),
      splitByHand(bill) {
        // With lines of 3 and 2, the first bill gets one of each and the second one of the latter,
        // which leaves 2 and 0 behind. With a single line the second bill is empty.
        const several = bill.items.filter((line) => !line.share_label && line.quantity >= 2);
        const items = several.map((line) => ({ item_id: line.id, quantity: 1 }));
        return split(bill, [{ items }, { items: items.slice(1) }]);
      },
      async merge({ id }, others) {
        const source_order_ids = shuffle(others)
          .slice(0, whole(1, 3))
          .map((other) => other.id);
        if (others.length === 0) return;
        await shop.call('restaurant.mergeTables', { target_order_id: id, source_order_ids });
        tips.set(
          id,
          [id, ...source_order_ids].reduce((sum, bill) => sum + tipOf(bill), 0),
        );
        // Only after the sum above, which still reads the tips of the merged orders.
        for (const source of source_order_ids) tips.delete(source);
      },
      async askForBill({ id }) {
        const tip = 100 * whole(0, 9);
        await shop.call('restaurant.setStatus', { order_id: id, status: 'billing', tip });
        tips.set(id, tip);
      },
      async startOrEndSpecial() {
        isSpecial = !isSpecial;
        await shop.call('promotions.save', { ...special, id: saved!.id, is_active: isSpecial });
      },
      async cook() {
        const ticket = oneOf(await shop.call('kds.tickets'));
        const status = oneOf(['preparing', 'ready', 'completed'] as const);
        if (ticket) await shop.call('kds.setStatus', { ticket_id: ticket.id, status });
      },
      async cancel({ id, items }) {
        // An order without lines can only be cancelled whole; another is in one case out of three.
        // Otherwise its first line goes, in part or, if it is a share of a split dish, entirely.
        const everything = items.length === 0 || whole(0, 2) === 0;
        if (everything) await shop.call('restaurant.setStatus', { order_id: id, status: 'cancelled' });
        if (everything) tips.delete(id);
        const [line] = items;
        const quantity = everything || line!.share_label ? undefined : whole(1, line!.quantity);
        if (!everything)
          await shop.call('restaurant.updateItem', { item_id: line!.id, cancel: true, quantity });
        const cancelled = everything ? items : [{ ...line!, quantity: quantity ?? line!.quantity }];
        cancelled.forEach(takeOff);
        // The lines were read before the cancellation, so their status still tells whether the
        // kitchen had begun.
        wasted.push(...cancelled.filter(isBegun));
      },
      pay,
      async voidSale() {
        const last = whole(0, 1) ? sales.pop() : undefined;
        if (!last) return;
        await house.till.voidSale(last.sold.sale.id);
        // Only the takings change. What is owed stays, so the check expects the money of a voided
        // sale on an open bill again.
        take(last.day, -last.sold.sale.total);
      },
      async refund() {
        const sold = sales.pop()?.sold;
        const quantities = sold?.items.map((item) => item.quantity) ?? [];
        // A refund leaves the books alone: the sale still counts as sold, and without restocking
        // the food stays used up.
        if (sold) await house.till.refund(sold, quantities, { restock: false });
      },
    };

    const liveOrders = async () => (await shop.call('restaurant.orders', { open: true, pageSize: 500 })).rows;
    /** Without what offers took off. */
    const sold = () =>
      house.till.value(`SELECT TOTAL(total + discount_total) FROM sales WHERE status <> 'voided'`);
    const succeeded = new Set<string>();

    for (let step = 0; step < STEPS; step++) {
      vi.setSystemTime(OPENS + ((CLOSES - OPENS) * step) / STEPS);
      const [first, ...others] = shuffle(await liveOrders());
      const name = !first || whole(0, 7) === 0 ? 'seat' : oneOf(Object.keys(actions));
      try {
        if (name !== 'seat') await actions[name]!(await house.reread(first!), others);
        else {
          const as = oneOf(['owner', 'manager'] as const);
          const guests = { table_id: oneOf([...tables, null]), separate: !whole(0, 3) };
          const bill = await shop.call('restaurant.openOrder', guests, { as });
          if (!waiters.has(bill.id)) waiters.set(bill.id, as);
          await order(bill);
        }
        succeeded.add(name);
      } catch (failure) {
        // The checks below run after a refusal too, so a refused call must not leave half its work
        // behind.
        expect(String(failure), `step ${step}, ${name}`).toMatch(EXPECTED);
      }

      const live = await liveOrders();
      expect(
        live.reduce((sum, bill) => sum + bill.subtotal, sold()),
        `money after step ${step}, ${name}`,
      ).toBe(owed);
      // Lines of paid orders are included, because paying doesn't lower the count of dishes
      // either.
      const lines = shop.db
        .prepare<RestaurantOrderItem>(
          `SELECT i.* FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
         WHERE i.status <> 'cancelled' AND o.status <> 'cancelled'`,
        )
        .all();
      for (const [id, quantity] of dishes) {
        const onBills = lines
          .filter((line) => line.product_id === id)
          .reduce((sum, line) => sum + line.quantity, 0);
        expect(onBills, `dishes after step ${step}, ${name}`).toBeCloseTo(quantity, 8);
      }
      const board = await shop.call('kds.tickets');
      expect(
        board.filter(({ items }) => items.length === 0),
        `tickets without food after step ${step}`,
      ).toEqual([]);
      const onBoard = (line: RestaurantOrderItem) =>
        board
          .find((ticket) => ticket.id === line.kitchen_ticket_id)
          ?.items.some((dish) => dish.product_id === line.product_id && dish.quantity > line.quantity - 1e-6);
      // Sent, begun or ready food must be on its ticket even when the order has been paid already.
      const awaited = lines.filter((line) => !['new', 'served'].includes(line.status));
      expect(
        awaited.filter((line) => !onBoard(line)),
        `food that the kitchen can't see after step ${step}`,
      ).toEqual([]);
      for (const table of (await shop.call('restaurant.floor')).tables) {
        const here = live.filter((bill) => bill.table_id === table.id).map((bill) => bill.id);
        // With several live orders at a table any of them may be the current one; with none it
        // must be null.
        expect(here.length > 0 ? here : [null]).toContain(table.current_order_id);
        expect(table.status === 'available').toBe(here.length === 0);
      }
    }

    for (const { id, item_count } of await liveOrders()) if (item_count > 0) await pay({ id });
    expect(sold()).toBe(owed);
    const period = { from: '2026-12-31', to: '2027-01-01' };
    const report = async (key: string) => (await shop.call('reports.run', { key, params: period })).rows;
    expect((await report('sales_daily')).map(({ date, gross }) => [date, gross])).toEqual([...takings]);
    for (const { user_id, tips: given } of await report('waiter_performance')) {
      const own = [...tips].filter(([id]) => house.till.personId(waiters.get(id)!) === user_id);
      expect(given).toBe(own.reduce((sum, [, tip]) => sum + tip, 0));
    }
    // A share is traced to the line it was split from, as only that line's uuid was noted when it
    // was ordered.
    const onOffer = shop.db
      .prepare<RestaurantOrderItem>(
        `SELECT i.* FROM restaurant_order_items i JOIN restaurant_orders o ON o.id = i.order_id
         WHERE i.status <> 'cancelled' AND o.status = 'closed'`,
      )
      .all()
      .filter(({ share_of, uuid }) => offered.has(share_of ?? uuid))
      .reduce((sum, { quantity }) => sum + quantity, 0);
    const promoted = `sale_items i JOIN sales s ON s.id = i.sale_id WHERE s.status <> 'voided' AND promotion_id > 0`;
    expect(house.till.value(`SELECT TOTAL(quantity) FROM ${promoted}`)).toBeCloseTo(onOffer, 1);
    // Not before the steps are over, since their checks compare these counts with lines that
    // aren't cancelled. The amount is 0 because nobody pays for waste.
    for (const { product_id, quantity, modifiers_json } of wasted) {
      count(product_id, quantity, 0);
      if (modifiers_json) extras += quantity;
    }
    for (const dish of menu)
      if (dish !== toast) expect(10_000 - house.till.stock(dish)).toBeCloseTo(dishes.get(dish.id)!, 4);
    // Ten toasts and four extras, for example, use 1.2 + 0.12 = 1.32 kilograms.
    const eaten = 0.12 * dishes.get(toast.id)! + 0.03 * extras;
    expect(1000 - house.till.stock(cheese), 'cheese on toast and as an extra').toBeCloseTo(eaten, 4);
    // An evening on which these were refused each time would prove little, so each must have got
    // through at least once.
    expect([...succeeded]).toEqual(expect.arrayContaining(['merge', 'splitEvenly', 'splitByHand', 'pay']));
    assertConsistent(shop.db);
  },
);
