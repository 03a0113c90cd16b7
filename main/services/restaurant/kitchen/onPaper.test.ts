/*
 * Plays random evenings in a restaurant and checks after every step that the printed slips alone
 * would lead a cook to make what the database says is to be made. Each step picks a live order and
 * a random action, and the slips that come out of it are read into a running count per table and
 * dish. The expected count is built anew from the stored order lines, less what guests gave back
 * in part, and the two must be equal. The running count is never reset, so a slip that is missing
 * or wrong shows at the step that caused it.
 */
import { expect, test } from 'vitest';
import { addRow } from '../../../testing/addRow.ts';
import { openEvening } from '../../../testing/restaurantEvening.ts';
import { linesOf } from '../../../testing/sampleDocuments.ts';
import type { CheckoutResult } from '../../sales/records.ts';
import type { KitchenDocument } from '../records.ts';

const STEPS = 200;
/** Refusals that random staff run into. Any other fails the test. */
const EXPECTED =
  /already has an order|already at that table|no new items|Put something|Choose the orders|Leave at least/;

/** Also what was paid first. */
const TO_MAKE = `SELECT IFNULL(t.name, '') AS place, i.name, i.quantity FROM restaurant_order_items i
  JOIN restaurant_orders o ON o.id = i.order_id LEFT JOIN restaurant_tables t ON t.id = o.table_id
  WHERE i.kitchen_ticket_id IS NOT NULL AND i.status NOT IN ('cancelled', 'served') AND o.status <> 'cancelled'`;

const PLACE_OF_SALE = `SELECT IFNULL(t.name, '') FROM restaurant_orders o LEFT JOIN restaurant_tables t ON t.id = o.table_id
  WHERE o.sale_id = ?`;

/** How many of each dish go to each table. */
class Dishes {
  readonly #counts = new Map<string, number>();

  add(table: string, dish: string, quantity: number): void {
    // An order without a table arrives as '' from the queries but as 'Counter' from a slip, and
    // both must end up under one key: 2 Soup for '' count as 'Counter: Soup'.
    const key = `${table || 'Counter'}: ${dish}`;
    const count = (this.#counts.get(key) ?? 0) + quantity;
    // A dish that was sent and then cancelled must look like one that was never ordered, or
    // toEqual would see an extra key. Negative counts stay, so a slip that takes away too much is
    // noticed.
    if (count === 0) this.#counts.delete(key);
    else this.#counts.set(key, count);
  }

  list = () => Object.fromEntries([...this.#counts].sort());
}

/** What a cook who has nothing but the slips makes of the next one. */
function read(dishes: Dishes, { html }: KitchenDocument): void {
  const slip = linesOf(html);
  // The heading is appended to the searched copy so that indexOf always finds it. Without that, a
  // slip lacking this section would give -1 and lose its last line.
  const lines = slip.slice(0, [...slip, 'Still to make:'].indexOf('Still to make:'));
  const items = lines.flatMap((line) => {
    // '2 × | Soup / → B' gives 2, 'Soup' and 'B'; without the arrow, movedTo stays undefined and
    // the slip's own table applies. Lines that don't match are dropped, so dish names must be a
    // single word.
    const [, quantity, dish, movedTo] = /^(\d+) × \| (\w+)(?: \/ → (.*))?$/.exec(line) ?? [];
    return dish ? { quantity: Number(quantity), dish, movedTo } : [];
  });
  const isMove = lines[0] === 'MOVED';
  const isCancelled = lines[0] === 'CANCELLED';
  const [from = '', to = ''] = isMove ? lines[1]!.split(' → ') : [];
  const table = lines[isCancelled ? 3 : 2]!.split(' · ')[0]!.replace('Takeaway', 'Counter');
  for (const { quantity, dish, movedTo = table } of items) {
    // A move changes no total: 2 Soup from A to B count as -2 for A and +2 for B.
    if (isMove) dishes.add(from, dish, -quantity);
    dishes.add(isMove ? to : movedTo, dish, isCancelled ? -quantity : quantity);
  }
}

test.each([5, 12, 48])(
  'on generated evening %i the slips alone tell the kitchen what to make for which table',
  async (seed) => {
    const { shop, house, whole, shuffle, oneOf } = await openEvening(seed);
    // The slip reader takes only digits as a quantity, so the dishes need a unit without decimals.
    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    const menu = [
      await house.dish({ name: 'Soup', unit_id }),
      await house.dish({ name: 'Steak', unit_id }),
      await house.dish({ name: 'Wine', unit_id, category_id: house.drinks }),
    ];
    const tables = [await house.table('A'), await house.table('B'), await house.table('C')];
    // Without a real printer, no slip waits to be printed.
    addRow(shop.db, 'printer_profiles', { name: 'Pass', kind: 'kitchen' });
    const sales: CheckoutResult[] = [];
    /** Some of a dish whose others are still to be made. */
    const givenBack: { place: string; name: string; quantity: number }[] = [];
    const onPaper = new Dishes();
    const printed = ({ documents = [] }: { documents?: readonly KitchenDocument[] }) => {
      for (const slip of documents) read(onPaper, slip);
    };
    const live = async () => (await shop.call('restaurant.orders', { open: true, pageSize: 500 })).rows;
    const order = (bill: { id: number }) => house.add(bill, { dish: oneOf(menu), quantity: whole(1, 3) });

    type Act = (order_id: number, others: readonly number[]) => Promise<unknown>;
    const actions: Record<string, Act> = {
      seat: async () => {
        const table_id = oneOf([...tables, null]);
        return order(await shop.call('restaurant.openOrder', { table_id, separate: !whole(0, 3) }));
      },
      order: (id) => order({ id }),
      send: async (order_id) => printed(await shop.call('restaurant.sendToKitchen', { order_id })),
      // The same call under a second name gives sending two entries among the names that are drawn
      // from.
      sendMore: async (order_id) => printed(await shop.call('restaurant.sendToKitchen', { order_id })),
      move: async (order_id) =>
        printed(await shop.call('restaurant.transferTable', { order_id, to_table_id: oneOf(tables) })),
      merge: async (target_order_id, others) =>
        printed(
          await shop.call('restaurant.mergeTables', {
            target_order_id,
            source_order_ids: others.slice(0, 1),
          }),
        ),
      // Takes from 1 up to all of each chosen line. No slips are read from the result, so a split
      // must leave the counts per table as they were.
      split: async (order_id) => {
        const { items } = await house.reread({ id: order_id });
        const some = items.filter(() => whole(0, 1));
        const parts = some.map(({ id, quantity }) => ({ item_id: id, quantity: whole(1, quantity) }));
        return shop.call('restaurant.splitOrder', { order_id, bills: [{ items: parts }] });
      },
      cancelDish: async (id) => {
        const [line] = shuffle((await house.reread({ id })).items);
        if (line) printed(await shop.call('restaurant.updateItem', { item_id: line.id, cancel: true }));
      },
      cancel: async (order_id) =>
        printed(await shop.call('restaurant.setStatus', { order_id, status: 'cancelled' })),
      pay: async (id) => {
        const { items } = await house.reread({ id });
        // every() is true for an empty list, hence the check of the length. Orders with unsent
        // dishes stay unpaid.
        if (items.length > 0 && items.every(({ status }) => status !== 'new'))
          sales.push(await house.pay({ id }));
      },
      giveBack: async () => {
        // Taking the sale off the list means it is refunded at most once, even if nothing is drawn
        // to be returned.
        const sold = sales.pop();
        const returned = sold?.items.map(({ quantity }) => whole(0, quantity)) ?? [];
        if (!sold || !returned.some(Boolean)) return;
        const place = house.till.value<string>(PLACE_OF_SALE, sold.sale.id);
        const waiting = async () =>
          (await shop.call('kds.waitingSlips')).filter(({ ticket_no }) => ticket_no.startsWith('CANCEL'));
        // The refund's slips are found by comparing what waits before and after it, so this must
        // be read first.
        const before = (await waiting()).map(({ html }) => html);
        await house.till.refund(sold, returned);
        // If 1 of 3 comes back, TO_MAKE still counts 3 and the 1 is taken off below. A line
        // returned in full is not noted, so the query itself has to leave it out.
        for (const [index, { name, quantity }] of sold.items.entries())
          if (returned[index]! < quantity) givenBack.push({ place, name, quantity: returned[index]! });
        printed({ documents: (await waiting()).filter(({ html }) => !before.includes(html)) });
      },
    };

    for (let step = 0; step < STEPS; step++) {
      const [first, ...others] = shuffle((await live()).map(({ id }) => id));
      // With no live order there is nothing to act on, so the step seats new guests.
      const name = first ? oneOf(Object.keys(actions)) : 'seat';
      await actions[name]!(first ?? 0, others).catch((refusal) =>
        expect(String(refusal), `step ${step}, ${name}`).toMatch(EXPECTED),
      );
      const wanted = new Dishes();
      const toMake = shop.db.prepare<{ place: string; name: string; quantity: number }>(TO_MAKE).all();
      for (const { place, name: dish, quantity } of toMake) wanted.add(place, dish, quantity);
      // These stay in the list for the rest of the evening, because the query goes on counting the
      // full quantity.
      for (const { place, name: dish, quantity } of givenBack) wanted.add(place, dish, -quantity);
      expect(onPaper.list(), `step ${step}, ${name}`).toEqual(wanted.list());
    }
  },
);
