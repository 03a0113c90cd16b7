/*
 * Sets up a restaurant's menu in a test shop and gives short ways to serve it. An order is opened
 * for a table or for none, gets its dishes, goes to the kitchen and is paid at the till from its
 * bill. Each step goes through a channel and takes only the order's id, so an order object from an
 * earlier step can be passed on even when its contents are out of date.
 */
import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { OrderDetail } from '../services/restaurant/records.ts';
import type { Shop, ShopPerson } from './shop.ts';
import { type Goods, tillOf } from './till.ts';

/**
 * Either bare goods, which mean one of them, or a dish with the fields of an order line, such as a
 * quantity.
 */
type Ordered =
  Goods | (Omit<ChannelInput<'restaurant.addItems'>['items'][number], 'product_id'> & { dish: Goods });

/**
 * Taken from what the function answers, so a helper added there is known here without a second
 * list.
 */
export type Restaurant = Awaited<ReturnType<typeof restaurantOf>>;

/** Table service in tests, through the channels. The menu has a burger at 1000 and, for the bar, a beer at 500. */
export async function restaurantOf(shop: Shop) {
  const till = tillOf(shop);
  // The id is looked up by name after saving, so each category needs a name of its own.
  const category = async (name: string) => {
    await shop.call('categories.save', { name });
    return till.value('SELECT id FROM categories WHERE name = ?', name);
  };
  const mains = await category('Mains');
  const drinks = await category('Cold drinks');
  // What the caller gives comes last and wins: the beer replaces the category of mains with that
  // of drinks.
  const dish = (fields: Parameters<typeof till.product>[0]) =>
    till.product({ category_id: mains, opening_stock: 10_000, ...fields });

  const add = (order: { id: number }, ...ordered: Ordered[]) => {
    // The key `dish` tells the two forms apart. A bare burger becomes its id with quantity 1,
    // while { dish: burger, quantity: 2 } keeps its 2 and gets the burger's id.
    const items = ordered.map((each) =>
      'dish' in each ? { ...each, product_id: each.dish.id } : { product_id: each.id, quantity: 1 },
    );
    return shop.call('restaurant.addItems', { order_id: order.id, items });
  };
  const open = async (table_id: number | null, ...ordered: Ordered[]): Promise<OrderDetail> => {
    const order = await shop.call('restaurant.openOrder', { table_id });
    // With nothing ordered, the empty order is answered as it was opened, and no items are sent.
    return ordered.length > 0 ? add(order, ...ordered) : order;
  };
  const send = async (order: { id: number }) =>
    (await shop.call('restaurant.sendToKitchen', { order_id: order.id })).order;

  return {
    till,
    mains,
    drinks,
    dish,
    burger: await dish({ name: 'Burger' }),
    beer: await dish({ name: 'Beer', selling_price: 500, cost_price: 200, category_id: drinks }),
    kitchen: till.value(`SELECT id FROM stations WHERE kind = 'kitchen'`),
    bar: till.value(`SELECT id FROM stations WHERE kind = 'bar'`),
    open,
    add,
    send,

    async table(name: string, fields: Partial<ChannelInput<'restaurant.saveTable'>> = {}): Promise<number> {
      const { tables } = await shop.call('restaurant.saveTable', { name, ...fields });
      // The channel answers with a list of tables, so the new one is found by its name. That must
      // be unique, and `fields` must not change it.
      return tables.find((table) => table.name === name)!.id;
    },

    async onFloor(tableId: number) {
      return (await shop.call('restaurant.floor')).tables.find((table) => table.id === tableId)!;
    },

    /** Opens an order and sends it to the kitchen. */
    async cooking(tableId: number | null, ...ordered: Ordered[]): Promise<OrderDetail> {
      return send(await open(tableId, ...ordered));
    },

    // Orders answered earlier don't change by themselves; this fetches the present state.
    reread: (order: { id: number }) => shop.call('restaurant.getOrder', { id: order.id }),

    /** Pays the order's bill in cash, to the cent. The cashier needs an open shift. */
    async pay(order: { id: number }, as: ShopPerson = 'owner') {
      const bill = await shop.call(
        'tradeWork.bill',
        { kind: 'restaurant_order', id: order.id, part: 'full' },
        { as },
      );
      const lines = bill.lines as Parameters<typeof till.sell>[0];
      // When nothing is due, the sale is made without a payment, not with one of zero.
      return till.sell(lines, bill.due > 0 ? [till.pay('cash', bill.due)] : [], { as });
    },
  };
}
