import { expect, test } from 'vitest';
import { splitBySeat, splitEvenly } from '../../../shared/restaurant/splitPlans.ts';
import { isBegun } from '../../../shared/restaurant/statuses.ts';
import { lineAmount, type PlannedBill } from '../../../shared/restaurant/tableOrder.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openEvening } from '../../testing/restaurantEvening.ts';
import type { OrderDetail, RestaurantOrderItem } from './records.ts';

const STEPS = 250;
/** Refusals that random staff run into. Any other fails the test. */
const EXPECTED =
  /already has an order|already at that table|no new items|Leave at least|Put something|in order|no items/;

/** The test keeps its own account of what was ordered and not cancelled. After every step the program must agree. */
test.each([1, 2, 3, 4, 5, 6])(
  'on generated evening %i no dish and no money appears or vanishes',
  async (seed) => {
    const { shop, house, whole, shuffle, oneOf } = await openEvening(seed);

    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    const menu = [house.burger, house.beer];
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
    const sales: Awaited<ReturnType<typeof house.pay>>[] = [];
    const split = (order: OrderDetail, plan: PlannedBill[]) =>
      shop.call('restaurant.splitOrder', {
        order_id: order.id,
        bills: plan.map((bill) => ({ items: [...bill.items] })),
      });

    async function order(bill: { id: number }) {
      const [dish, quantity, withExtra] = [oneOf(menu), whole(1, 4), whole(0, 1) === 1];
      await house.add(bill, {
        dish,
        quantity,
        seat: whole(0, 3) || null,
        modifiers: withExtra ? [extra] : [],
      });
      count(dish.id, quantity, quantity * (dish.selling_price + (withExtra ? extra.price : 0)));
      if (withExtra) extras += quantity;
    }

    const actions: Record<string, (bill: OrderDetail, others: { id: number }[]) => Promise<unknown>> = {
      order,
      orderMore: order,
      send: house.send,
      move: ({ id }) => shop.call('restaurant.transferTable', { order_id: id, to_table_id: oneOf(tables) }),
      splitEvenly: (bill) => split(bill, splitEvenly(bill.items, whole(2, 4))),
      splitBySeat: (bill) => split(bill, splitBySeat(bill.items)),
      splitByHand(bill) {
        const several = bill.items.filter((line) => !line.share_label && line.quantity >= 2);
        const items = several.map((line) => ({ item_id: line.id, quantity: 1 }));
        return split(bill, [{ items }, { items: items.slice(1) }]);
      },
      async merge({ id }, others) {
        const source_order_ids = shuffle(others)
          .slice(0, whole(1, 3))
          .map((other) => other.id);
        if (others.length > 0)
          await shop.call('restaurant.mergeTables', { target_order_id: id, source_order_ids });
      },
      async cook() {
        const ticket = oneOf(await shop.call('kds.tickets'));
        const status = oneOf(['preparing', 'ready', 'completed'] as const);
        if (ticket) await shop.call('kds.setStatus', { ticket_id: ticket.id, status });
      },
      async cancel({ id, items }) {
        const everything = items.length === 0 || whole(0, 2) === 0;
        if (everything) await shop.call('restaurant.setStatus', { order_id: id, status: 'cancelled' });
        const [line] = items;
        const quantity = everything || line!.share_label ? undefined : whole(1, line!.quantity);
        if (!everything)
          await shop.call('restaurant.updateItem', { item_id: line!.id, cancel: true, quantity });
        const cancelled = everything ? items : [{ ...line!, quantity: quantity ?? line!.quantity }];
        cancelled.forEach(takeOff);
        wasted.push(...cancelled.filter(isBegun));
      },
      async pay(bill) {
        sales.push(await house.pay(bill));
      },
      async voidSale() {
        if (sales.length > 0 && whole(0, 1)) await house.till.voidSale(sales.pop()!.sale.id);
      },
      async refund() {
        const sold = sales.pop();
        const quantities = sold?.items.map((item) => item.quantity) ?? [];
        if (sold) await house.till.refund(sold, quantities, { restock: false });
      },
    };

    const liveOrders = async () => (await shop.call('restaurant.orders', { open: true, pageSize: 500 })).rows;
    const takings = () => house.till.value(`SELECT TOTAL(total) FROM sales WHERE status <> 'voided'`);
    const succeeded = new Set<string>();

    for (let step = 0; step < STEPS; step++) {
      const [first, ...others] = shuffle(await liveOrders());
      const name = !first || whole(0, 7) === 0 ? 'seat' : oneOf(Object.keys(actions));
      try {
        if (name !== 'seat') await actions[name]!(await house.reread(first!), others);
        else
          await order(
            await shop.call('restaurant.openOrder', {
              table_id: oneOf([...tables, null]),
              separate: !whole(0, 3),
            }),
          );
        succeeded.add(name);
      } catch (failure) {
        expect(String(failure), `step ${step}, ${name}`).toMatch(EXPECTED);
      }

      const live = await liveOrders();
      expect(
        live.reduce((sum, bill) => sum + bill.subtotal, takings()),
        `money after step ${step}, ${name}`,
      ).toBe(owed);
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
      const awaited = lines.filter((line) => !['new', 'served'].includes(line.status));
      expect(
        awaited.filter((line) => !onBoard(line)),
        `food that the kitchen can't see after step ${step}`,
      ).toEqual([]);
      for (const table of (await shop.call('restaurant.floor')).tables) {
        const here = live.filter((bill) => bill.table_id === table.id).map((bill) => bill.id);
        expect(here.length > 0 ? here : [null]).toContain(table.current_order_id);
        expect(table.status === 'available').toBe(here.length === 0);
      }
    }

    for (const { id, item_count } of await liveOrders()) if (item_count > 0) await house.pay({ id });
    expect(takings()).toBe(owed);
    for (const { product_id, quantity, modifiers_json } of wasted) {
      count(product_id, quantity, 0);
      if (modifiers_json) extras += quantity;
    }
    for (const dish of menu)
      if (dish !== toast) expect(10_000 - house.till.stock(dish)).toBeCloseTo(dishes.get(dish.id)!, 4);
    const eaten = 0.12 * dishes.get(toast.id)! + 0.03 * extras;
    expect(1000 - house.till.stock(cheese), 'cheese on toast and as an extra').toBeCloseTo(eaten, 4);
    expect([...succeeded]).toEqual(expect.arrayContaining(['merge', 'splitEvenly', 'splitByHand', 'pay']));
    assertConsistent(shop.db);
  },
);
