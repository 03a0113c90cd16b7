/*
 * Drives a whole restaurant shop through the calls its windows use, and checks what the kitchen
 * gets from them: tickets on the board, slips for the printers, pushes and figures. A typical test
 * opens an order, sends it, changes it by splitting, moving, cancelling, paying or refunding, and
 * then reads back the board or the slip's HTML. The shop's database carries the state from call to
 * call, so the order of the calls within a test matters. Where a test needs old timestamps or a
 * setting the calls refuse, it writes to the database itself.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { splitEvenly } from '../../../../shared/restaurant/splitPlans.ts';
import type { TicketStatus } from '../../../../shared/restaurant/statuses.ts';
import { addRow } from '../../../testing/addRow.ts';
import { type Restaurant, restaurantOf } from '../../../testing/restaurant.ts';
import { linesOf } from '../../../testing/sampleDocuments.ts';
import { openShop, type Shop, type ShopPerson } from '../../../testing/shop.ts';
import type { Goods } from '../../../testing/till.ts';
import { onSignal } from '../../notifications/push.ts';
import type { ChangedOrder, KitchenDocument, OrderDetail } from '../records.ts';
import { endPaidTickets } from './tickets.ts';

/**
 * Replaced before each test. Nothing carries over from one to the next, so ticket numbers start
 * again and the push test can name KT-00001 outright.
 */
let shop: Shop;
let house: Restaurant;
let table: number;

beforeEach(async () => {
  shop = openShop({ type: 'restaurant' });
  // The order counts here: the restaurant is set up in the shop that was just opened, and the
  // table in that restaurant.
  house = await restaurantOf(shop);
  table = await house.table('Window');
});
afterEach(() => shop.close());

/**
 * Accepts undefined so that a ticket picked from a list can be passed as it is; a missing one
 * fails right here with a TypeError. Two tests below have a `move` of their own, which takes
 * guests to another table instead.
 */
const move = (ticket: { id: number } | undefined, status: TicketStatus, as?: ShopPerson) =>
  shop.call('kds.setStatus', { ticket_id: ticket!.id, status }, { as });
const stationsOf = (order: OrderDetail) => order.tickets.map((ticket) => ticket.station);

describe('sending', () => {
  test('each station gets one ticket and slip with its own lines, and a second round only the new ones', async () => {
    // Bread has no category that could lead it to a station. It must still be cooked, so it is
    // expected on the kitchen's slip.
    const order = await house.open(
      table,
      house.burger,
      house.beer,
      await house.dish({ name: 'Bread', category_id: null }),
    );
    const { documents } = await shop.call('restaurant.sendToKitchen', { order_id: order.id });
    expect(documents).toMatchObject([{ station_id: house.kitchen }, { station_id: house.bar }]);
    // With the `g` flag, the match lists the names in the order they stand on the slip, and twice
    // if printed twice. So this also proves that no dish strays onto the other station's slip.
    expect(documents.map(({ html }) => html.match(/Burger|Beer|Bread/g))).toEqual([
      ['Burger', 'Bread'],
      ['Beer'],
    ]);
    expect(shop.platform.sent).toContainEqual({
      channel: 'event.kdsChanged',
      payload: { order_id: order.id },
    });
    // Everything on the order has been sent by now, so sending again has to fail rather than
    // repeat the first slips.
    await expect(house.send(order)).rejects.toMatchObject({
      key: 'errors.restaurant.there_no_new_items_send',
    });

    await house.send(await house.add(order, house.beer));
    // Two tickets of one beer, where a single ticket with two would mean that the second round had
    // been added to the first.
    const board = await shop.call('kds.tickets', { stationId: house.bar });
    expect(board.map((ticket) => ticket.items.length)).toEqual([1, 1]);
  });

  test('the waiter’s own screen gets the slips to print, as the restaurant’s does', async () => {
    const dish = ({ id: product_id }: Goods) => ({ product_id, quantity: 1 });
    const items = [dish(house.burger), dish(house.beer)];
    const placed = await shop.call('waiter.createOrder', { table_id: table, items });
    expect(placed.documents).toMatchObject([{ station_id: house.kitchen }, { station_id: house.bar }]);
    // With `send: false` the beer is on the order, but the bar isn't told. When the order is sent
    // later, this beer is the one new line, so the kitchen, which has its burger already, gets no
    // second slip.
    const held = { order_id: placed.order.id, items: [dish(house.beer)], send: false };
    expect((await shop.call('waiter.addToOrder', held)).documents).toEqual([]);
    const { documents } = await shop.call('waiter.sendOrder', { order_id: held.order_id });
    expect(documents).toMatchObject([{ station_id: house.bar, html: expect.stringContaining('Beer') }]);
  });

  test('a station that gets another name keeps its printers', async () => {
    const bar = addRow(shop.db, 'printer_profiles', { name: 'Counter', kind: 'kitchen', address: 'counter' });
    await shop.call('printing.saveRoute', { job_type: 'kitchen', station: 'bar', printer_profile_id: bar });
    // As the default, Pass is what the plan could fall back on. A route that was lost along with
    // the station's old name would therefore show up as Pass instead of Counter.
    addRow(shop.db, 'printer_profiles', { name: 'Pass', kind: 'kitchen', address: 'pass', is_default: 1 });
    await shop.call('stations.save', { id: house.bar, name: 'Terrace', kind: 'bar' });
    // Asks by the new name and the id together, while the route was saved under the old name. Only
    // the id can still connect the two.
    const plan = { job_type: 'kitchen', station: 'Terrace', station_id: house.bar } as const;
    expect((await shop.call('printing.plan', plan)).targets).toMatchObject([{ printer_name: 'Counter' }]);
  });

  test('guests who move are announced at each station that still cooks for them, but at no printer twice', async () => {
    // Moves the same order on from wherever it is and gives the stations that get a slip. It reads
    // `order` when called, so it can stand above the line that sets it.
    const move = async (to_table_id: number) => {
      const { documents } = await shop.call('restaurant.transferTable', { order_id: order.id, to_table_id });
      return documents.map(({ station_id }) => station_id);
    };
    const order = await house.cooking(table, house.burger, house.beer);
    const [corner, garden] = [await house.table('Corner'), await house.table('Garden')];
    // Both stations cook for these guests, but neither has a printer of its own yet. Two slips
    // would come out of the same printer, so there is one.
    expect(await move(corner)).toEqual([house.kitchen]);
    for (const [name, station_id] of [
      ['Pass', house.kitchen],
      ['Counter', house.bar],
    ] as const) {
      // The address is the name, which makes these two separate printers. From here on each
      // station has its own, and the next move must reach both.
      const printer = addRow(shop.db, 'printer_profiles', { name, kind: 'receipt', address: name });
      await shop.call('stations.setMappings', { station_id, printer_profile_ids: [printer] });
    }
    expect(await move(garden)).toEqual([house.kitchen, house.bar]);
  });

  test('the kitchen hears which dishes go along when some of the guests move with their own bill', async () => {
    const soup = await house.dish({ name: 'Soup' });
    const { id: order_id, items, tickets } = await house.cooking(table, house.burger, soup, house.beer);
    // The burger gets a bill of its own, while soup and beer stay behind. It was on the same
    // ticket as the soup, which is now cooked for two places.
    const { split } = await shop.call('restaurant.splitOrder', { order_id, item_ids: [items[0]!.id] });
    const move = async (order_id: number, name: string) => {
      const to_table_id = await house.table(name);
      const { documents } = await shop.call('restaurant.transferTable', { order_id, to_table_id });
      // Keeps the line that says where the guests go and the lines with a quantity, so the rest of
      // the slip's wording can change without breaking the test.
      return documents.map(({ html }) => linesOf(html).filter((line) => /→|×/.test(line)));
    };
    expect(await move(split.id, 'Corner')).toEqual([['Window → Corner', '1 × | Burger']]);
    const { html } = await shop.call('kds.ticketHtml', { id: tickets[0]!.id });
    // The ticket printed before the split still holds both dishes. The burger must now say where
    // it goes, and the soup, whose guests stayed, must say nothing.
    expect(linesOf(html)).toEqual(expect.arrayContaining(['1 × | Burger / → Corner', '1 × | Soup']));
    // The burger has left this order, so its first line is now the soup. Without rereading,
    // `items[0]` would still be the burger.
    const [shared] = (await house.reread({ id: order_id })).items;
    const bills = splitEvenly([shared!], 2).map((bill) => ({ items: [...bill.items] }));
    const sharing = await shop.call('restaurant.splitOrder', { order_id, bills });
    // Half of the soup moves away, but the other half stays with the first bill. The dish is still
    // one plate, so no slip announces it for Bench.
    expect(await move(sharing.split.id, 'Bench')).toEqual([]);
    // Now the bill that kept its share moves, and the slip names the soup as one whole dish and
    // not as a half. Beer comes on the same slip, since the bar has no printer of its own.
    expect(await move(order_id, 'Garden')).toEqual([['Window → Garden', '1 × | Soup', '1 × | Beer']]);
  });

  test('cancelled food gets a slip at each station that was still to make it', async () => {
    // Boils each slip down to its ticket, its station, its heading and the lines that say what is
    // cancelled or still to be made. An answer without documents gives undefined, which would not
    // pass for an empty list.
    const cancelled = async (request: Promise<ChangedOrder>) =>
      (await request).documents?.map(({ ticket_id, station_id, html }) => [
        ...[ticket_id, station_id, linesOf(html)[0]],
        ...linesOf(html).filter((line) => /×|Still/.test(line)),
      ]);
    const cancelLine = (order: OrderDetail, place: number) =>
      cancelled(shop.call('restaurant.updateItem', { item_id: order.items[place]!.id, cancel: true }));
    const order = await house.cooking(table, house.burger, { dish: house.burger, quantity: 2 }, house.beer);
    const more = await house.add(order, house.beer);
    // Place 3 is the beer that was added but never sent. The bar hasn't heard of it, so there is
    // nothing to take back.
    expect(await cancelLine(more, 3)).toEqual([]);
    // Three burgers were sent in two lines. Cancelling the line of 2 leaves 1, which the slip
    // repeats so that the cook need not work it out. The ticket is 0, as a cancellation isn't a
    // ticket of its own.
    expect(await cancelLine(more, 1)).toEqual([
      [0, house.kitchen, 'CANCELLED', '2 × | Burger', 'Still to make:', '1 × | Burger'],
    ]);
    // The bar has served its beer, so it has nothing left to stop. When the whole order is
    // cancelled next, the kitchen alone must get a slip.
    await move(
      order.tickets.find(({ station_id }) => station_id === house.bar),
      'completed',
    );
    const whole = { order_id: order.id, status: 'cancelled' } as const;
    // One burger was left after the first cancellation, and it goes now. With nothing more to
    // make, the slip has no "Still to make:" part.
    expect(await cancelled(shop.call('restaurant.setStatus', whole))).toEqual([
      [0, house.kitchen, 'CANCELLED', '1 × | Burger'],
    ]);
  });

  test('a shared dish is made for as long as one guest still wants it', async () => {
    const order = await house.cooking(table, house.burger);
    const bills = splitEvenly(order.items, 2).map((bill) => ({ items: [...bill.items] }));
    const { original, split } = await shop.call('restaurant.splitOrder', { order_id: order.id, bills });
    const cancel = async ({ items }: OrderDetail) =>
      (await shop.call('restaurant.updateItem', { item_id: items[0]!.id, cancel: true })).documents?.length;
    // The two calls run one after the other. While the second guest still wants the share, the
    // first cancellation brings 0 slips; the second takes the last share and brings 1.
    expect([await cancel(original), await cancel(split)]).toEqual([0, 1]);
  });

  test('a category follows its station, then its name, then the default', async () => {
    // Sends a fresh order on each call, since a ticket that was already sent can't show where the
    // next one would go. Without a table, the orders don't get in each other's way.
    const route = async () => stationsOf(await house.cooking(null, house.beer));
    const pool = await shop.call('stations.save', { name: 'Pool', sort_order: 30 });
    // The drinks are given to Pool outright, which must win over Bar, the station they go to by
    // themselves. Once Pool is switched off, they are expected back there.
    await shop.call('stations.setMappings', { station_id: pool.id, category_ids: [house.drinks] });
    expect(await route()).toEqual(['Pool']);
    await shop.call('stations.deactivate', { id: pool.id });
    expect(await route()).toEqual(['Bar']);
    await shop.call('stations.deactivate', { id: house.bar });
    expect(await route()).toEqual(['Kitchen']);
    // Written straight to the database, because the call refuses to switch off the last active
    // station. Even then the beer gets a ticket, under the name of its category.
    shop.db.exec('UPDATE stations SET is_active = 0');
    expect(await route()).toEqual(['Cold drinks']);
  });

  test('a ticket is pushed to its station’s people, unless the station does not ring', async () => {
    const pushes: unknown[] = [];
    onSignal((signal) => pushes.push(signal));
    // `onSignal` is not bound to the shop, so closing the shop would leave this listener in place
    // for later tests.
    onTestFinished(() => onSignal());
    const cook = house.till.personId('manager');
    await shop.call('stations.setMappings', { station_id: house.kitchen, user_ids: [cook] });
    await shop.call('stations.save', { id: house.bar, name: 'Bar', kind: 'bar', ring_enabled: false });
    // Two burgers and a beer make two tickets but a single push: the burgers share one ticket,
    // hence "2 items", and the bar has its ringing switched off.
    await house.cooking(table, house.burger, house.burger, house.beer);
    expect(pushes).toMatchObject([
      { title: 'Kitchen: new ticket KT-00001', body: 'Window · 2 items', user_ids: [cook] },
    ]);
  });
});

describe('tickets', () => {
  test('the oldest new ticket goes first, unless its order was cancelled or the shop allows any order', async () => {
    const orders = [];
    for (let n = 0; n < 4; n++) orders.push(await house.cooking(null, house.burger));
    // The third ticket is skipped because it is never touched. It stays new, and the figures at
    // the end depend on it.
    const [, second, , fourth] = orders.map((order) => order.tickets[0]);
    // The first ticket is still new, so the second can't pass it, not even by going straight to
    // ready without being started.
    await expect(move(second, 'ready')).rejects.toMatchObject({ key: 'errors.restaurant.queue_is_fifo' });
    await shop.call('restaurant.setStatus', { order_id: orders[0]!.id, status: 'cancelled' });
    await move(second, 'preparing');
    await shop.call('stations.queueMode', { mode: 'any' });
    // The third ticket is still waiting in front of this one, which would have been refused before
    // the mode was changed.
    await move(fourth, 'preparing');
    // The first order is cancelled and no longer counts. Second, third and fourth make 3 waiting,
    // and of these only the third has not been begun, which leaves 1 unacknowledged.
    expect((await shop.call('stations.summaries'))[0]).toMatchObject({ waiting: 3, unacknowledged: 1 });
  });

  test('a cancelled order is no work for the kitchen on the dashboard either', async () => {
    await house.cooking(null, house.burger);
    const { id } = await house.cooking(table, house.burger);
    await shop.call('restaurant.setStatus', { order_id: id, status: 'cancelled' });
    const { restaurant } = await shop.call('dashboard.summary');
    // The cancelled order was the one at the table, so no table is open. The other has no table
    // but is still to be cooked, which makes the queue 1.
    expect(restaurant).toEqual({ open_tables: 0, kitchen_queue: 1 });
    expect(await shop.call('kds.tickets')).toHaveLength(1);
  });

  test('lines, order and table follow the tickets, also backwards, until the bill is asked for', async () => {
    const order = await house.cooking(table, house.burger, house.beer);
    const [food, drink] = order.tickets;
    // Puts the order, its table, the food and the drink into one line, in that order. "preparing
    // preparing sent ready" thus means that only the drink is ready.
    const state = async () => {
      const { status, items } = await house.reread(order);
      return [status, (await house.onFloor(table)).status, ...items.map((line) => line.status)].join(' ');
    };
    await move(drink, 'ready');
    expect(await state()).toBe('preparing preparing sent ready');
    await move(drink, 'completed');
    // The drink is served and the food has only been sent, yet the order and its table already
    // count as served.
    expect(await state()).toBe('served served sent served');
    await move(food, 'ready');
    // The food becoming ready brings the order back from served to ready, and the table back to
    // preparing. A status that could only go forwards would hide the second course.
    expect(await state()).toBe('ready preparing ready served');
    await shop.call('restaurant.setStatus', { order_id: order.id, status: 'billing' });
    await move(food, 'completed');
    // Once the bill is asked for, a finished ticket still changes its own lines, but order and
    // table must stay at billing.
    expect(await state()).toBe('billing billing served served');
  });

  test('a dish that guests share is made once, and one that was cancelled not at all', async () => {
    // The dish for four and the single burger are separate lines on one ticket. The note belongs
    // to the first and must stay with it when it is divided.
    const order = await house.open(table, { dish: house.burger, quantity: 4, note: 'Rare' }, house.burger);
    const [shared] = order.items;
    const half = { item_id: shared!.id, quantity: 2, share_label: '½ share' };
    const sent = await shop.call('restaurant.sendToKitchen', { order_id: order.id });
    // Half of the four goes to another bill after the kitchen has its ticket. What the guests owe
    // is now 2 and 2, but what the cook makes must remain 4.
    await shop.call('restaurant.splitOrder', { order_id: order.id, bills: [{ items: [half] }] });
    const board = () => shop.call('kds.tickets');
    expect((await board())[0]!.items).toMatchObject([
      { quantity: 4, share_label: null, note: 'Rare' },
      { quantity: 1 },
    ]);
    const slip = await shop.call('kds.ticketHtml', { id: sent.tickets[0]!.id });
    expect(linesOf(slip.html)).toContain('4 × | Burger / ! Rare');

    // The ids are read once, before the first cancellation, as the board changes with each. The
    // single burger goes first and then the first bill's share, which leaves the other bill's 2
    // with its label.
    for (const { id } of (await board())[0]!.items.toReversed())
      await shop.call('restaurant.updateItem', { item_id: id, cancel: true });
    expect((await board())[0]!.items).toMatchObject([{ quantity: 2, share_label: '½ share' }]);
    const left = (await board())[0]!.items[0]!;
    await shop.call('restaurant.updateItem', { item_id: left.id, cancel: true });
    // With its last dish cancelled the ticket is gone from the board as a whole, and doesn't stay
    // there empty.
    expect(await board()).toEqual([]);
  });

  test('a slip is printed as its order is by then, and not at all once every dish is cancelled', async () => {
    const printed: string[] = [];
    let hasPaper = true;
    // Reads `hasPaper` at the moment of printing, so the test can let the paper run out and come
    // back without replacing the printer.
    const answer = () => ({ ok: hasPaper, message: '' });
    shop.platform.probePrinter = async () => ({ ...answer(), code: 'reachable', address: null });
    shop.platform.print = async ({ html }) => {
      // Records a slip only when it really came out, as its table and its dishes in the order they
      // are printed.
      if (hasPaper) printed.push(html.match(/Window|Corner|Burger|Soup|Bread/g)!.join(' '));
      return answer();
    };
    const dishes = [house.burger, await house.dish({ name: 'Soup' }), await house.dish({ name: 'Bread' })];
    const order = await house.open(table, ...dishes);
    const { documents } = await shop.call('restaurant.sendToKitchen', { order_id: order.id });
    const { ticket_id, html } = documents[0]!;
    const printer = (category_ids: number[]) => ({
      printer_profile_id: addRow(shop.db, 'printer_profiles', {
        ...{ name: 'Grill', kind: 'kitchen', connection: 'network', address: 'grill' },
        category_ids: JSON.stringify(category_ids),
      }),
    });
    // An empty list of categories takes every dish, the other printer takes the mains only. These
    // dishes are all mains, so both are expected to print the same.
    const targets = [printer([]), printer([house.mains])];
    // The HTML is the one from sending and still says Window and Burger. If the printed slip says
    // Corner and has no burger, it was made anew from the ticket given as its source.
    const document = { title: 'Slip', html, source: 'kitchen_ticket', source_id: ticket_id };
    const print = () => shop.call('printing.submit', { job_type: 'kitchen', ...document, targets });
    const cancel = (place: number) =>
      shop.call('restaurant.updateItem', { item_id: order.items[place]!.id, cancel: true });

    await cancel(0);
    const to_table_id = await house.table('Corner');
    await shop.call('restaurant.transferTable', { order_id: order.id, to_table_id });
    await print();
    // `splice(0)` gives what was printed and empties the list, so the later checks see only their
    // own slips.
    expect(printed.splice(0)).toEqual(['Corner Soup Bread', 'Corner Soup Bread']);

    hasPaper = false;
    // This print fails for want of paper, but its job is kept. The soup is cancelled before the
    // retry, which must then print bread alone, though the job was made with both.
    const { id } = (await print()).job;
    hasPaper = true;
    await cancel(1);
    await shop.call('printing.retryJob', { id });
    expect(printed.splice(0)).toEqual(['Corner Bread', 'Corner Bread']);

    hasPaper = false;
    const left = (await print()).job;
    hasPaper = true;
    await cancel(2);
    // No dish is left, so there is no slip to make. A new print and the retry of the failed job
    // are both refused, and neither may bring out an empty slip.
    await expect(print()).rejects.toMatchObject({ code: 'not_found' });
    await expect(shop.call('printing.retryJob', { id: left.id })).rejects.toMatchObject({
      code: 'not_found',
    });
    expect(printed).toEqual([]);
  });

  test('nobody is asked for a slip again once what its printer missed is cancelled', async () => {
    const desserts = addRow(shop.db, 'categories', { name: 'Desserts' });
    const cake = await house.dish({ name: 'Cake', category_id: desserts });
    const printer = (name: string, category_id: number) => ({
      printer_profile_id: addRow(shop.db, 'printer_profiles', {
        ...{ name, kind: 'kitchen', address: name, category_ids: `[${category_id}]` },
      }),
    });
    const targets = [printer('Grill', house.mains), printer('Pastry', desserts)];
    // Pastry never prints and Grill always does, so the slip is out in part: the burger is on
    // paper and the cake isn't.
    shop.platform.print = async ({ profile }) => ({ ok: profile!.name === 'Grill', message: '' });
    const order = await house.open(null, house.burger, cake);
    const { documents } = await shop.call('restaurant.sendToKitchen', { order_id: order.id });
    const { ticket_id: source_id, html } = documents[0]!;
    const slip = { title: 'Slip', html, source: 'kitchen_ticket', source_id, targets };
    await shop.call('printing.submit', { job_type: 'kitchen', ...slip });
    // The digits are taken out, since only the kind of slip matters here: the ticket's own or its
    // cancellation.
    const waiting = async () =>
      (await shop.call('kds.waitingSlips')).map(({ ticket_no }) => ticket_no.replace(/\d+/, ''));
    expect(await waiting()).toEqual(['KT-']);
    const item_id = order.items.find(({ name }) => name === 'Cake')!.id;
    await shop.call('restaurant.updateItem', { item_id, cancel: true });
    // What Pastry missed is no longer wanted, and the burger was printed, so the ticket's slip is
    // done with. The cancellation is a new slip that hasn't been printed yet, and it takes its
    // place.
    expect(await waiting()).toEqual(['CANCEL-KT-']);
  });

  test('whoever sent a slip that is on no paper is asked for it until it is printed or seen to', async () => {
    let hasPaper = false;
    const answer = async () => ({ ok: hasPaper, message: '' });
    shop.platform.print = answer;
    const targets = [
      { printer_profile_id: addRow(shop.db, 'printer_profiles', { name: 'Grill', kind: 'kitchen' }) },
    ];
    const logged = async () => (await shop.call('printing.jobs', {})).total;
    const print = (slip: KitchenDocument) => {
      const { ticket_id, ticket_no: reference, html } = slip;
      const document = {
        title: 'Slip',
        reference,
        html,
        source: 'kitchen_ticket',
        source_id: ticket_id || null,
      };
      return shop.call('printing.submit', { job_type: 'kitchen', ...document, targets });
    };
    const waiting = async (as?: ShopPerson) =>
      (await shop.call('kds.waitingSlips', undefined, { as })).map(({ ticket_no }) => ticket_no);
    const sent = async () => {
      const order = await house.open(null, house.burger);
      // The slip waits from the moment of sending, before any print was tried.
      const { documents } = await shop.call('restaurant.sendToKitchen', { order_id: order.id });
      // The window that was to print it can close at once.
      expect(await waiting()).toContain(documents[0]!.ticket_no);
      const before = await logged();
      await print(documents[0]!);
      // The failed attempt is logged as exactly one job, and none had been made by the sending
      // itself.
      expect(await logged()).toBe(before + 1);
      return { order, slip: documents[0]! };
    };
    // Sent one after the other, so the tickets stand in this order in the queue. The first can
    // later be started without breaking the rule that the oldest goes first.
    const orders = [await sent(), await sent(), await sent(), await sent()];
    const [accepted, printed, closed, cancelled] = orders.map(({ slip }) => slip) as [
      KitchenDocument,
      KitchenDocument,
      KitchenDocument,
      KitchenDocument,
    ];
    await print(printed);
    // The second slip has now failed twice and is still listed once. The manager sent none of
    // these and is asked for none.
    expect(await waiting()).toEqual(orders.map(({ slip }) => slip.ticket_no));
    expect(await waiting('manager')).toEqual([]);

    const { documents } = await shop.call('restaurant.setStatus', {
      order_id: orders[3]!.order.id,
      status: 'cancelled',
    });
    expect(await waiting()).toContain(`CANCEL-${cancelled.ticket_no}`);
    await print(documents![0]!);
    // Three ways for a slip to stop waiting: the kitchen starts its ticket, somebody closes it, or
    // its order is cancelled. In the last case the failed cancellation waits instead.
    await move({ id: accepted.ticket_id }, 'preparing');
    await shop.call('kds.closeSlip', closed);
    expect(await shop.call('kds.ticketHtml', { id: closed.ticket_id })).toMatchObject({ wanted: false });
    expect(await waiting()).toEqual([printed.ticket_no, `CANCEL-${cancelled.ticket_no}`]);

    hasPaper = true;
    const offered = async () => (await shop.call('kds.ticketHtml', { id: printed.ticket_id })).wanted;
    expect(await offered()).toBe(true);
    // Another window, or the log's "Retry", while this one still offers it.
    await print(printed);
    expect(await offered()).toBe(false);
    hasPaper = false;
    // A later copy that fails must not bring back the question, because the slip has been on paper
    // once.
    await print(printed);
    expect(await waiting()).toEqual([`CANCEL-${cancelled.ticket_no}`]);
  });

  test('closing the slip of one cancelled dish leaves that of the next on its ticket', async () => {
    addRow(shop.db, 'printer_profiles', { name: 'Grill', kind: 'kitchen', connection: 'network' });
    const { items } = await house.cooking(null, house.burger, house.burger, house.burger);
    const cancel = async ({ id: item_id }: { id: number }) =>
      (await shop.call('restaurant.updateItem', { item_id, cancel: true })).documents![0]!;
    await shop.call('kds.closeSlip', await cancel(items[0]!));
    // Both slips come from the same ticket and carry ticket 0, so closing one by that number alone
    // would close the other too. Comparing the HTML shows which of them is left.
    const [first, second] = [await cancel(items[1]!), await cancel(items[2]!)];
    await shop.call('kds.closeSlip', first);
    const waiting = await shop.call('kds.waitingSlips');
    // Leaves out the slip of the ticket itself, which has a real id, and keeps the cancellations.
    expect(waiting.filter(({ ticket_id }) => !ticket_id).map(({ html }) => html)).toEqual([second.html]);
  });

  // Run with and without a table, because bills that belong together can't be recognised by their
  // table: here they have none, or one of them has moved.
  test.each([true, false])(
    'a dish that was divided before it was sent is made once (at a table: %s)',
    async (seated) => {
      const divided = async () => {
        const order = await house.open(seated ? table : null, {
          dish: house.burger,
          quantity: 1,
          note: 'Rare',
        });
        const bills = splitEvenly(order.items, 4).map((bill) => ({ items: [...bill.items] }));
        return shop.call('restaurant.splitOrder', { order_id: order.id, bills });
      };
      const split = await divided();
      const to_table_id = await house.table('Corner');
      await shop.call('restaurant.transferTable', { order_id: split.split.id, to_table_id });
      // Without a table, this is a second burger with the same note, divided in the same way. Only
      // where it came from sets it apart, so it shows that shares are not matched by their looks.
      const unrelated = seated
        ? await house.open(await house.table('Patio'), house.burger)
        : (await divided()).split;

      // Sends just one of the bills. The kitchen must get the whole burger from it, not a quarter.
      const sent = await shop.call('restaurant.sendToKitchen', { order_id: split.bills[1]!.id });
      expect(
        sent.documents.map(({ html }) => linesOf(html).filter((line) => line.includes('Burger'))),
      ).toEqual([['1 × | Burger / ! Rare']]);
      // The other bills count as sent along with it, including the one at Corner. Each is then
      // refused when it is sent itself, or the burger would be made again.
      for (const { id } of [split.original, ...split.bills]) {
        expect(await house.reread({ id })).toMatchObject({ status: 'sent', items: [{ status: 'sent' }] });
        await expect(house.send({ id })).rejects.toMatchObject({ code: 'validation' });
      }
      expect(await house.reread(unrelated)).toMatchObject({ status: 'open' });
    },
  );

  test('a dish that is sold whole is made whole, also once a guest has paid for a share of it', async () => {
    await house.till.openShifts(['owner']);
    // A unit without decimals is sold in whole pieces only, yet the guests pay for quarters of the
    // steak.
    const unit_id = house.till.value('SELECT id FROM units WHERE allow_decimal = 0');
    const order = await house.open(table, await house.dish({ name: 'Steak', unit_id }));
    const bills = splitEvenly(order.items, 4).map((bill) => ({ items: [...bill.items] }));
    const { original, split } = await shop.call('restaurant.splitOrder', { order_id: order.id, bills });
    // One share is paid and off the open bills before the kitchen hears of the dish. Adding up
    // what is still open would give less than the 1 steak that must be made.
    await house.pay(split);
    await house.send(original);
    expect((await shop.call('kds.tickets'))[0]!.items).toMatchObject([{ quantity: 1, share_label: null }]);
  });

  test('a cook with a station of their own sees and works no other', async () => {
    // Calls without `as` come from the owner, so this turns the caller into a cook of the bar, who
    // no longer sees the kitchen's ticket.
    await shop.call('stations.setMappings', {
      station_id: house.bar,
      user_ids: [house.till.personId('owner')],
    });
    const [food] = (await house.cooking(table, house.burger, house.beer)).tickets;
    expect(await shop.call('kds.tickets')).toMatchObject([{ station: 'Bar' }]);
    const refused = { key: 'errors.restaurant.not_your_station' };
    await expect(move(food, 'preparing')).rejects.toMatchObject(refused);
    await expect(shop.call('kds.acknowledge', { ticket_id: food!.id })).rejects.toMatchObject(refused);
  });

  test('the target is the slowest dish as it was sent, else the station’s, and a cook sees how they did', async () => {
    await shop.call('stations.save', { id: house.kitchen, name: 'Kitchen', target_minutes: 15 });
    const slow = await house.dish({ name: 'Roast', prep_minutes: 10 });
    // Roast takes 10 minutes and Soup 8. They are made side by side, so the target is the longer
    // 10, not the sum of 18, and it wins over the station's 15.
    const [timed] = (await house.cooking(table, slow, await house.dish({ name: 'Soup', prep_minutes: 8 })))
      .tickets;
    const [untimed] = (await house.cooking(null, house.burger)).tickets;
    // Changes the dishes after they were sent. The tickets keep the targets they had by then, or a
    // later edit would turn work that was on time into late work.
    shop.db.exec('UPDATE products SET prep_minutes = 45');
    // The ticket went straight to ready, so it has no start, but it still counts as seen.
    expect(await move(timed, 'ready')).toMatchObject({
      target_minutes: 10,
      started_at: null,
      acknowledged_at: expect.any(String),
    });
    expect(await move(untimed, 'preparing')).toMatchObject({ target_minutes: 15 });

    // The cook waits 3:02 and then takes 11:58, which are rounded to 3 and 12 minutes. Against the
    // target of 10 that is 2 over.
    shop.db
      .prepare('UPDATE kitchen_tickets SET created_at = ?, accepted_at = ?, ready_at = ? WHERE id = ?')
      .run(...['00:00', '03:02', '15:00'].map((time) => `2020-05-01T12:${time}.000Z`), timed!.id);
    const work = await shop.call('kds.mine', { from: '2020-05-01', to: '2020-05-01' });
    expect(work.tickets).toMatchObject([
      { wait_minutes: 3, prep_minutes: 12, over_minutes: 2, items: '1× Roast, 1× Soup' },
    ]);
    // Without dates, the ticket from 2020 is counted as well: it is the one done and late. The
    // burger is still being made, so it has no part in the average of 12.
    expect((await shop.call('kds.mine')).summary).toMatchObject({
      done: 1,
      in_progress: 1,
      late: 1,
      on_time: 0,
      avg_prep_minutes: 12,
    });
    expect((await shop.call('kds.mine', {}, { as: 'manager' })).tickets).toEqual([]);
  });
});

describe('food that is paid before it is made', () => {
  const SENT_AT = '2026-03-06T12:00:00Z';
  const dishes = async () =>
    (await shop.call('kds.tickets')).flatMap(({ items }) => items.map((line) => line.name));

  beforeEach(async () => {
    // Runs after the outer setup, when the shop is already open. Only the clock is replaced, so
    // timers and promises go on as usual; the shift then opens at this time.
    vi.setSystemTime(SENT_AT);
    onTestFinished(() => void vi.useRealTimers());
    await shop.call('settings.update', { timezone: 'UTC' });
    await house.till.openShifts(['owner']);
  });

  // `marked` means that the kitchen finished an earlier ticket on its screen. `minutes` run from
  // `paid_at`, which is also when the order is sent, and is `SENT_AT` where a case gives none.
  type Case = { status: TicketStatus; marked?: true; paid_at?: string; minutes: number; stays: boolean };
  // Where nothing was marked, a paid ticket is there after 59 minutes and gone after 61. Where the
  // kitchen marks its work, it lasts into the night: paid at 12:00, it stays for 15 hours, until
  // 03:00, and is gone at 04:00. Paid at 01:00, it goes at 04:00 too, after 3 hours, so the time
  // of day decides and not the age. Ready food goes at once.
  test.each<Case>([
    { status: 'new', minutes: 59, stays: true },
    { status: 'preparing', minutes: 61, stays: false },
    { status: 'new', marked: true, minutes: 15 * 60, stays: true },
    { status: 'new', marked: true, minutes: 16 * 60, stays: false },
    { status: 'new', marked: true, paid_at: '2026-03-07T10:00:00Z', minutes: 2 * 60, stays: true },
    { status: 'new', marked: true, paid_at: '2026-03-07T01:00:00Z', minutes: 2 * 60, stays: true },
    { status: 'new', marked: true, paid_at: '2026-03-07T01:00:00Z', minutes: 3 * 60, stays: false },
    { status: 'ready', minutes: 0, stays: false },
  ])('$status, marked: $marked, $minutes minutes after $paid_at', async (kitchen) => {
    const { status, marked, paid_at = SENT_AT, minutes, stays } = kitchen;
    // The earlier ticket is completed and so off the board, where it would otherwise be counted
    // along with the one under test.
    if (marked) {
      const [before] = (await house.cooking(table, house.burger)).tickets;
      await move(before, 'ready');
      await move(before, 'completed');
    }
    vi.setSystemTime(paid_at);
    const order = await house.cooking(null, house.burger);
    if (status !== 'new') await move(order.tickets[0], status);
    await house.pay(order);
    vi.setSystemTime(Date.parse(paid_at) + minutes * 60_000);
    // Called directly, so that it runs at exactly the minute of the case and not when the job
    // comes round.
    endPaidTickets(shop.ctx());
    // `Number` turns true into 1 and false into 0, the number of tickets that should be left.
    expect(await shop.call('kds.tickets', { stationId: house.kitchen })).toHaveLength(Number(stays));
    // A ticket that is ended takes its dish along to served, while one that stays leaves it as
    // sent.
    expect((await house.reread(order)).items[0]!.status).toBe(stays ? 'sent' : 'served');
  });

  test('the kitchen hears that nobody waits for a shared dish once one guest got the money back and the other cancels', async () => {
    const order = await house.cooking(table, house.burger);
    const bills = splitEvenly(order.items, 2).map(({ items }) => ({ items: [...items] }));
    const { split } = await shop.call('restaurant.splitOrder', { order_id: order.id, bills });
    const fries = await house.dish({ name: 'Fries' });
    // The fries are never sent. They are there so that the paid bill still holds something after
    // the refund, which takes back the share of the burger alone.
    await house.add(order, fries);
    const sold = await house.pay(order);
    await house.till.refund(sold, [sold.items[0]!.quantity]);
    const { documents } = await shop.call('restaurant.setStatus', {
      order_id: split.id,
      status: 'cancelled',
    });
    // The refund ended one share and this cancellation the other. Only now does nobody want the
    // burger, and the kitchen gets one slip for it.
    expect(documents).toHaveLength(1);
    expect(await shop.call('kds.tickets')).toEqual([]);
  });

  test('a dish for which guests got their money back isn’t made', async () => {
    const fries = await house.dish({ name: 'Fries' });
    const sold = await house.pay(await house.cooking(null, house.burger, fries, house.burger));
    expect(await dishes()).toEqual(['Burger', 'Fries', 'Burger']);
    // The printer is added after the ticket was sent, so the refund's slip is the only one that
    // waits.
    addRow(shop.db, 'printer_profiles', { name: 'Grill', kind: 'kitchen' });
    // The quantities go by the lines of the sale. Here the first burger is given back, and the
    // second, a line of its own, is still to be made.
    await house.till.refund(sold, [1]);
    const [slip, ...others] = await shop.call('kds.waitingSlips');
    expect(others).toEqual([]);
    expect(linesOf(slip!.html).filter((line) => /CANCELLED|Still|×/.test(line))).toEqual([
      'CANCELLED',
      '1 × | Burger',
      'Still to make:',
      '1 × | Fries',
      '1 × | Burger',
    ]);
    await move((await shop.call('kds.tickets'))[0], 'preparing');
    expect(await dishes()).toEqual(['Fries', 'Burger']);
    // The ticket was already started, but with the last two dishes refunded it leaves the board
    // all the same.
    await house.till.refund(sold, [0, 1, 1]);
    expect(await shop.call('kds.tickets')).toEqual([]);
  });

  test('of two burgers, the kitchen makes one once the other was given back', async () => {
    const sold = await house.pay(await house.cooking(null, { dish: house.burger, quantity: 2 }, house.beer));
    // Reads the kitchen's tickets only, so the beer, which is never refunded, doesn't show.
    const burgers = async () =>
      (await shop.call('kds.tickets', { stationId: house.kitchen })).map(({ items }) => items[0]!.quantity);
    expect(await burgers()).toEqual([2]);
    addRow(shop.db, 'printer_profiles', { name: 'Grill', kind: 'kitchen' });
    // Both burgers are one line, so this refund lowers its quantity from 2 to 1 and does not
    // remove it. The second one takes the rest, and its slip has nothing more to list as still to
    // make.
    await house.till.refund(sold, [1]);
    expect(await burgers()).toEqual([1]);
    await house.till.refund(sold, [1]);
    expect(await burgers()).toEqual([]);
    const slips = (await shop.call('kds.waitingSlips')).map(({ html }) =>
      linesOf(html).filter((line) => /CANCELLED|Still|×/.test(line)),
    );
    expect(slips).toEqual([
      ['CANCELLED', '1 × | Burger', 'Still to make:', '1 × | Burger'],
      ['CANCELLED', '1 × | Burger'],
    ]);
  });
});

describe('stations', () => {
  test('the last active station is switched off neither by its button nor by saving it', async () => {
    // With the bar off, the kitchen is the last one. Saving it as inactive has the same effect as
    // the button, so it must meet the same refusal.
    await shop.call('stations.deactivate', { id: house.bar });
    const refused = { key: 'errors.stations.last_one' };
    await expect(shop.call('stations.deactivate', { id: house.kitchen })).rejects.toMatchObject(refused);
    await expect(
      shop.call('stations.save', { id: house.kitchen, name: 'K', is_active: false }),
    ).rejects.toMatchObject(refused);
  });

  test('figures are brought into range, and an edit without a target keeps it', async () => {
    const grill = await shop.call('stations.save', {
      name: ' Grill ',
      ring_volume: 150,
      ring_repeat_seconds: 5,
      target_minutes: 12.5,
    });
    // The name loses its spaces, volume 150 comes down to 100, a repeat of 5 seconds goes up to
    // 10, and 12.5 minutes are rounded to 13.
    expect(grill).toMatchObject({
      name: 'Grill',
      ring_volume: 100,
      ring_repeat_seconds: 10,
      target_minutes: 13,
    });
    expect(await shop.call('stations.save', { id: grill.id, name: 'Grill' })).toMatchObject({
      target_minutes: 13,
    });
  });

  test('stations are queued for sync only once they are shared, then with their categories', async () => {
    // Gives the number of categories in each waiting entry, oldest first, so `[2, 0]` is one
    // station with two and one with none.
    const queued = () =>
      shop.db
        .prepare<{ payload_json: string }>(
          `SELECT payload_json FROM sync_queue WHERE entity = 'stations' ORDER BY id`,
        )
        .all()
        .map((row) => JSON.parse(row.payload_json).categories.length);
    await shop.call('stations.setMappings', {
      station_id: house.kitchen,
      category_ids: [house.mains, house.drinks],
    });
    expect(queued()).toEqual([]);
    await shop.call('stations.setSharing', { mode: 'shared' });
    // Sharing queues the stations as they are by then: the kitchen with both categories, the bar
    // with none.
    expect(queued()).toEqual([2, 0]);
    expect(house.till.value(`SELECT value FROM sync_state WHERE key = 'catchup_entities'`)).toContain(
      '"stations"',
    );

    const take = (user_ids: number[]) =>
      shop.call('stations.setMappings', { station_id: house.bar, category_ids: [house.drinks], user_ids });
    // The person doesn't exist, so the whole change is refused. The categories given with it must
    // not be queued either.
    await expect(take([999])).rejects.toMatchObject({ code: 'not_found' });
    expect(queued()).toEqual([2, 0]);
    await take([]);
    // Drinks go from the kitchen to the bar, so both stations change. There are still two entries
    // and not four, as the new state takes the place of what was waiting.
    expect(queued()).toEqual([1, 1]);
  });
});
