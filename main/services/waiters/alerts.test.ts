/*
 * Follows the alerts that waiters and managers get, from the first notice through the repeated
 * calls to the escalation, and what silences them. Time is the main input: the tests set a fake
 * clock to a number of seconds after a fixed start and run the timer's passes by hand, except for
 * one test of the background job. Ann holds the only table at first. Her unread alerts and the
 * managers' notices are read separately, since an alert goes to the managers when no waiter can be
 * reached.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Restaurant, restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { addWaiter, type TestWaiter } from '../../testing/waiters.ts';
import { waiterNudgeJob } from './job.ts';
import { autoNudge } from './nudges.ts';
import { takePushes } from './pushes.ts';
import { qrOrderArrived } from './tableEvents.ts';

const START = '2026-05-01T18:00:00.000Z';

let shop: Shop;
let place: Restaurant;
let table_id: number;
let ann: TestWaiter;

beforeEach(async () => {
  // Only the date is faked, so that real timers keep working under the awaited calls. It must be
  // set before the shop opens, or the rows made during setup would carry the real time.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(START) });
  shop = openShop({ type: 'restaurant' });
  place = await restaurantOf(shop);
  table_id = await place.table('T1');
  ann = await addWaiter(shop, 'Ann', [table_id]);
});
afterEach(() => {
  // The queue of pushes lives outside the shop, so what is left in it would reach the next test.
  takePushes();
  vi.useRealTimers();
  shop.close();
});

/**
 * Counts from the start and not from the current time, so a test can also set the clock back.
 */
const at = (seconds: number) => vi.setSystemTime(Date.parse(START) + seconds * 1000);
const cook = (ticket_id: number, status: 'preparing' | 'ready' | 'completed') =>
  shop.call('kds.setStatus', { ticket_id, status });
const notices = async () =>
  (await shop.call('notifications.list')).rows
    .filter((row) => row.kind.startsWith('waiter.'))
    .map((row) => row.title);

/**
 * One dish gives one ticket. It is ready at whatever second the clock stands, and the calls are
 * counted from there.
 */
async function readyBurger() {
  const { order, tickets } = await ann.order(table_id, place.burger);
  await cook(tickets[0]!.id, 'ready');
  return { order_id: order.id, ticket_id: tickets[0]!.id };
}

/** Runs the timer's passes, and answers what happened at which second. */
function runTimer(from: number, to: number): string[] {
  const happened = [];
  // Passes are five seconds apart and include the last second, so equal bounds give a single pass.
  // The clock stays at the last pass afterwards.
  for (let second = from; second <= to; second += 5) {
    at(second);
    // Without a user, as nobody is signed in behind a timer.
    const { nudged, escalated } = autoNudge(shop.ctx(null));
    if (nudged.length > 0) happened.push(`call ${second}`);
    if (escalated.length > 0) happened.push(`escalation ${second}`);
  }
  return happened;
}

describe('who is alerted', () => {
  it('tells nobody what a waiter does at their own table, and the waiter what others do', async () => {
    const { order } = await ann.order(table_id, place.burger);
    expect([await ann.unread(), await notices()]).toEqual([[], []]);
    // Two beers in one go make one alert that counts both. The newest alert comes first in the
    // list below.
    await place.add(order, place.beer, place.beer);
    await cook(order.tickets[0]!.id, 'preparing');
    expect(await ann.unread()).toEqual(['Being prepared: T1', '2 items added at T1']);
  });

  it("falls back to the order's own waiter", async () => {
    // A takeaway order has no table, and so no table's waiters to tell.
    const { tickets } = await ann.order(null, place.burger);
    await cook(tickets[0]!.id, 'ready');
    expect(await ann.unread()).toEqual(['Ready to serve: Takeaway']);
  });

  it("tells the managers when a waiter's screen has gone silent, or they have signed out", async () => {
    const callAnn = async () => (await shop.call('waiters.callWaiter', { table_id })).delivered_to;
    // Nothing has come from Ann's waiter screen since the setup, 601 seconds ago. Her calls on the
    // restaurant channels below don't count as a sign of life, so the call still reaches no waiter
    // and goes to the managers.
    at(601);
    // At the counter, where nobody needs to be told of what she does herself, or that it is being made.
    const order = await ann.call('restaurant.openOrder', { table_id });
    await ann.call('restaurant.addItems', {
      order_id: order.id,
      items: [{ product_id: place.burger.id, quantity: 1 }],
    });
    const { tickets } = await ann.call('restaurant.sendToKitchen', { order_id: order.id });
    await cook(tickets[0]!.id, 'preparing');
    expect(await callAnn()).toBe(0);
    expect(await notices()).toEqual(['T1 is asking for you']);
    // Any sign from the waiter's screen makes her reachable again.
    await ann.call('waiter.floor');
    expect(await callAnn()).toBe(1);
    // Lets Ann appear on a second device. Signing out there must leave her reachable through the
    // first, and only the sign-out after the restore ends that one too.
    const elsewhere = vi.spyOn(shop.platform, 'deviceId').mockReturnValue('the counter');
    await ann.call('waiter.floor');
    await ann.call('auth.logout');
    expect(await callAnn()).toBe(1);
    elsewhere.mockRestore();
    await ann.call('auth.logout');
    expect(await callAnn()).toBe(0);
  });

  it('rings nobody for work that was rolled back', () => {
    // The push is queued inside a transaction that then fails, so it has to vanish with the rows.
    // The same event outside a transaction is queued at once, which shows that the first try left
    // nothing that blocks it.
    const failing = () => {
      qrOrderArrived(shop.ctx(null), '1', table_id, '1× Beer');
      throw new Error('disk full');
    };
    expect(() => shop.db.transaction(failing)).toThrow();
    expect(takePushes()).toEqual([]);
    qrOrderArrived(shop.ctx(null), '1', table_id, '1× Beer');
    expect(takePushes()).toEqual([{ user_ids: [ann.id], kind: 'qr_order', table_id, order_id: null }]);
  });

  it('never fails the kitchen when an alert cannot be stored', async () => {
    // Makes every insert of an alert fail. The ticket must still become ready and be listed for
    // pick-up, with the failure only in the log.
    shop.db.exec(
      `CREATE TRIGGER broken BEFORE INSERT ON waiter_alerts BEGIN SELECT RAISE(ABORT, 'broken'); END`,
    );
    await readyBurger();
    expect(await shop.call('waiters.pickups')).toHaveLength(1);
    expect((await shop.call('waiters.log', { level: 'error' })).rows).toMatchObject([
      { event: 'alert.failed' },
    ]);
  });

  it("does not let one waiter acknowledge another's alerts", async () => {
    await readyBurger();
    const [alert] = await ann.call('waiter.alerts', { unread: true });
    expect(alert).toMatchObject({ items: '1× Burger', table_name: 'T1', seen_at: null });
    const bob = await addWaiter(shop, 'Bob');
    // Ids that belong to somebody else are passed over without an error, and the count tells that
    // nothing was marked.
    expect(await bob.call('waiter.markAlerts', { ids: [alert!.id] })).toEqual({ acknowledged: 0 });
  });
});

describe('food at the pass', () => {
  it('calls three more times, a minute apart, and then tells the managers once', async () => {
    await readyBurger();
    // The food is ready at second 0, so the calls fall at 60, 120 and 180 and the managers hear at
    // 240. Running on to 500 shows that nothing follows.
    expect(runTimer(0, 500)).toEqual(['call 60', 'call 120', 'call 180', 'escalation 240']);
    // The first notice counts as the first call, so the three repeats are named 2nd to 4th.
    expect(await ann.unread()).toEqual([
      ...['4th', '3rd', '2nd'].map((nth) => `${nth} call: ready to serve at T1`),
      'Ready to serve: T1',
    ]);
    expect(await notices()).toEqual(["Nobody has picked up T1's food"]);
  });

  it('is called by the background job, which tells the screens', async () => {
    const { ticket_id } = await readyBurger();
    vi.useRealTimers();
    // The job's timeout has to be faked before the job starts, or advancing the clock wouldn't
    // fire it. Until here the real timeout was in use, and the date goes back to the start.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(START) });
    // Spied on only now, so that broadcasts from ordering and cooking are not among the calls.
    const broadcast = vi.spyOn(shop.app, 'broadcast');
    waiterNudgeJob.start(shop.app);
    await vi.advanceTimersByTimeAsync(60_000);
    waiterNudgeJob.stop(shop.app);
    expect(broadcast.mock.calls).toMatchObject([
      ['event.waiter', { user_ids: [ann.id], kind: 'order_ready' }],
      ['event.kdsChanged', { nudged: [ticket_id], escalated: [] }],
    ]);
  });

  it('keeps 30 seconds before a call by hand, which counts and moves the next automatic one', async () => {
    const { ticket_id } = await readyBurger();
    await expect(ann.call('waiters.nudge', { ticket_id })).rejects.toMatchObject({ code: 'forbidden' });
    // 0.8 seconds are left of the 30, and the answer rounds them up to 1 so that it never tells
    // somebody to wait 0 seconds.
    at(29.2);
    await expect(shop.call('waiters.nudge', { ticket_id })).rejects.toMatchObject({
      code: 'too_soon',
      details: { seconds: 1 },
    });
    at(30);
    expect(await shop.call('waiters.nudge', { ticket_id })).toMatchObject({
      nudge_no: 1,
      delivered_to: 1,
      pickup: { last_nudge_by_name: 'Ada Owner', nudge_wait_seconds: 30, recipients: [{ full_name: 'Ann' }] },
    });
    // The call by hand at 30 is one of the three, so two automatic ones remain. Each waits a
    // minute from the call before it: 90, 150, and the escalation at 210.
    expect(runTimer(30, 300)).toEqual(['call 90', 'call 150', 'escalation 210']);
  });

  it.each<[string, (food: { ticket_id: number; order_id: number }) => Promise<unknown>]>([
    ['the waiter picks it up', ({ ticket_id }) => ann.call('waiter.pickUp', { ticket_id })],
    [
      'the waiter serves the order',
      ({ order_id }) => ann.call('waiter.setStep', { order_id, step: 'delivered' }),
    ],
    ['the kitchen completes the ticket', ({ ticket_id }) => cook(ticket_id, 'completed')],
  ])('goes quiet when %s', async (_, answer) => {
    const food = await readyBurger();
    // Leaves two unread alerts, the first notice and the call at 60, so that the answer has
    // something to clear.
    runTimer(0, 60);
    await answer(food);
    // The timer runs first in this list, so the unread alerts and notices are read after all its
    // passes.
    expect([runTimer(65, 400), await ann.unread(), await notices()]).toEqual([[], [], []]);
  });

  it('is called for until it is served, also where the guests paid first', async () => {
    await place.till.openShifts(['owner']);
    const { order, tickets } = await ann.order(table_id, place.burger);
    await place.pay(order);
    at(10);
    await cook(tickets[0]!.id, 'ready');
    // The minute runs from second 10, when the food was ready, and not from the order. That the
    // order is already paid doesn't stop the calls.
    expect(runTimer(10, 75)).toEqual(['call 70']);
    await ann.call('waiter.setStep', { order_id: order.id, step: 'delivered' });
    expect([runTimer(80, 400), await ann.unread()]).toEqual([[], []]);
  });

  it('calls nobody by itself while the business has no active waiter, but by hand the managers', async () => {
    // With the only profile suspended, neither the ready food nor 500 seconds of passes may tell
    // anybody, managers included.
    shop.db.exec(`UPDATE waiter_profiles SET employment_status = 'suspended'`);
    const order = await place.cooking(null, place.burger);
    const ticket_id = order.tickets[0]!.id;
    await cook(ticket_id, 'ready');
    expect([runTimer(0, 500), await notices()]).toEqual([[], []]);
    await shop.call('waiters.nudge', { ticket_id });
    // It is still named the 2nd call, although nobody was told of the first.
    expect(await notices()).toEqual(['2nd call: ready to serve at Takeaway']);
  });

  it('lets whoever is called pick the food up and serve it', async () => {
    const { order_id, ticket_id } = await readyBurger();
    const to_table_id = await place.table('T2');
    // Nobody holds T2, so the order's own waiter is called and may serve it. The older alert keeps
    // the name of the table at which it was raised.
    await shop.call('restaurant.transferTable', { order_id, to_table_id });
    runTimer(60, 60);
    expect(await ann.unread()).toEqual(['2nd call: ready to serve at T2', 'Ready to serve: T1']);
    expect(await ann.call('waiter.pickUp', { ticket_id })).toMatchObject({ picked_up: 1 });
    await ann.call('waiter.setStep', { order_id, step: 'delivered' });

    // Once T2 has a waiter on the floor, Ann's being the order's own waiter no longer opens it to
    // her.
    const bob = await addWaiter(shop, 'Bob', [to_table_id]);
    await expect(ann.call('waiter.order', { id: order_id })).rejects.toMatchObject({ code: 'forbidden' });
    expect(await bob.call('waiter.order', { id: order_id })).toMatchObject({ id: order_id });
  });

  it('leaves with the tables that are handed over, and when its order is cancelled', async () => {
    const { order_id } = await readyBurger();
    const bob = await addWaiter(shop, 'Bob');
    await shop.call('waiters.transferTables', { from_user_id: ann.id, to_user_id: bob.id, mode: 'move' });
    expect(await ann.unread()).toEqual([]);
    // Only looked for among the rest, since the handover itself may leave Bob a notice too.
    expect(await bob.unread()).toContain('Ready to serve: T1');
    await shop.call('restaurant.setStatus', { order_id, status: 'cancelled' });
    expect(await bob.unread()).not.toContain('Ready to serve: T1');
  });

  it('leaves whoever handed it over to a waiter who is not there yet, and the managers hear of it', async () => {
    const { ticket_id } = await readyBurger();
    const bob = await addWaiter(shop, 'Bob');
    // Bob can hold the table but can't be reached. The alert leaves Ann all the same, the managers
    // get it meanwhile, and it is waiting for Bob when he signs in.
    await bob.call('waiter.signOut');
    await shop.call('waiters.transferTables', { from_user_id: ann.id, to_user_id: bob.id, mode: 'move' });
    expect([await ann.unread(), await notices()]).toEqual([[], ['Ready to serve: T1']]);
    await bob.call('waiter.signIn');
    expect(await bob.unread()).toContain('Ready to serve: T1');
    expect(await bob.call('waiter.pickUp', { ticket_id })).toMatchObject({ picked_up: 1 });
  });

  it('calls the waiter of the table to which the order has moved', async () => {
    const { order_id } = await readyBurger();
    const to_table_id = await place.table('T2');
    const bob = await addWaiter(shop, 'Bob', [to_table_id]);
    await shop.call('restaurant.transferTable', { order_id, to_table_id });
    runTimer(60, 60);
    // Bob's first alert names T2, as it was raised for him after the move, and Ann's own is
    // withdrawn.
    expect(await bob.unread()).toEqual(['2nd call: ready to serve at T2', 'Ready to serve: T2']);
    expect(await ann.unread()).toEqual([]);
  });
});

describe("the waiter's steps", () => {
  it('moves only the tickets that are behind, and leaves held lines unserved', async () => {
    const { order, tickets } = await ann.order(table_id, place.burger, place.beer);
    const order_id = order.id;
    // Puts one ticket ahead of the other. The step to "in_progress" must lift the one behind to
    // "preparing" without pulling this one back from "ready".
    await cook(tickets[0]!.id, 'ready');
    await ann.call('waiter.addToOrder', {
      order_id,
      items: [{ product_id: place.beer.id, quantity: 1 }],
      send: false,
    });
    const statuses = (rows: { status: string }[]) => rows.map((row) => row.status);

    const cooking = await ann.call('waiter.setStep', { order_id, step: 'in_progress' });
    expect(statuses(cooking.tickets)).toEqual(['ready', 'preparing']);
    const served = await ann.call('waiter.setStep', { order_id, step: 'delivered' });
    // The order's own status comes first, then its three lines. The beer that was never sent stays
    // "new" even though the order is served.
    expect(statuses([served, ...served.items])).toEqual(['served', 'served', 'served', 'new']);
  });
});

it('lets the main course wait while the guests order another round', async () => {
  const { order } = await ann.order(table_id, place.beer);
  const items = [{ product_id: place.burger.id, quantity: 2 }];
  await ann.call('waiter.addToOrder', { order_id: order.id, items, send: false });
  // The burgers are already on the order but not sent. Keeping them held means that this round
  // makes a ticket for the bar alone, and the later send makes the kitchen's.
  const round = await ann.call('waiter.addToOrder', {
    order_id: order.id,
    items: [{ product_id: place.beer.id, quantity: 1 }],
    keep_held: true,
  });
  expect(round.tickets).toMatchObject([{ station: 'Bar' }]);
  expect(round.order.items.map(({ name, status }) => `${name} ${status}`)).toEqual([
    'Beer sent',
    'Burger new',
    'Beer sent',
  ]);
  const { tickets } = await ann.call('waiter.sendOrder', { order_id: order.id });
  expect(tickets).toMatchObject([{ station: 'Kitchen' }]);
});

it('adds up how a waiter did', async () => {
  const bob = await addWaiter(shop, 'Bob');
  await place.till.openShifts();
  const paid = await readyBurger();
  // Raises four alerts, at 0, 60, 120 and 180, and one escalation at 240.
  runTimer(0, 240);
  at(270);
  // Serving at 270 gives a serving time of 4.5 minutes and answers all four alerts at once, after
  // 270, 210, 150 and 90 seconds, which is 180 on average.
  await ann.call('waiter.setStep', { order_id: paid.order_id, step: 'delivered' });
  await shop.call('restaurant.setStatus', { order_id: paid.order_id, status: 'billing', tip: 150 });
  await place.pay({ id: paid.order_id });
  await expect(
    ann.call('waiter.setStep', { order_id: paid.order_id, step: 'delivered' }),
  ).rejects.toMatchObject({
    key: 'errors.restaurant.order_closed',
  });
  // Counts as an order with two items but is never paid, so sales stay at the burger's 1000. The
  // cancelled order after it adds to neither.
  await ann.order(table_id, place.beer, place.beer);
  const cancelled = await ann.order(null, place.burger);
  await shop.call('restaurant.setStatus', { order_id: cancelled.order.id, status: 'cancelled' });
  at(1800);
  // Ann is on the floor since the setup, so this sign-in must not start a second stretch: from 0
  // to 5400 is 1.5 hours.
  await ann.call('waiter.signIn');
  at(5400);
  await ann.call('waiter.signOut');
  at(7200);

  const [first, second] = await shop.call('waiters.performance', { from: START, to: '2026-05-02T00:00:00Z' });
  expect(first).toEqual({
    ...{ user_id: ann.id, full_name: 'Ann', code: 'W001', hours_on_floor: 1.5 },
    ...{ orders: 2, guests: 2, tables: 1, items: 3, sales: 1000, tips: 150, avg_serve_minutes: 4.5 },
    ...{ alerts: 4, avg_response_seconds: 180, requests_answered: 0 },
    ...{ pickups: 1, avg_pickup_seconds: 270, nudges: 3, escalations: 1 },
  });
  // Bob never signs out, so his time runs to the present, 7200 seconds or 2 hours, and not to the
  // end of the period asked for. With nothing served, his average is null and not 0.
  expect(second).toMatchObject({ user_id: bob.id, orders: 0, avg_serve_minutes: null, hours_on_floor: 2 });
});
