/*
 * Runs a main till and a linked kiosk against each other, with a wiretap between them that
 * records, replays, replaces or holds back their traffic. The first tests send recorded, forged or
 * incomplete requests and expect a refusal. The later ones drop an answer after the main till has
 * done the work, then check by row counts that a repeat isn't done twice and that a deliberate
 * second request is. The last ones shift clocks or break the connection. Every test gets its own
 * shop, tills and tap, and the kiosk starts out signed in as the owner.
 */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type MainTill,
  type NewTill,
  openLinkedTill,
  startMainTill,
  until,
} from '../../testing/linkedTills.ts';
import { restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { startWiretap } from '../../testing/wiretap.ts';
import type { OrderDetail } from '../restaurant/records.ts';
import { issueToken, verifyToken } from './hub/tokens.ts';
import { readLan, writeLan } from './linkSettings.ts';
import { connectWebSocket } from './transport/webSocket.ts';

/** What somebody on the shop's network can do who is not paired. */

let shop: Shop;
let main: MainTill;
let kiosk: NewTill;
let tap: Awaited<ReturnType<typeof startWiretap>>;

// The order counts: the tap needs the main till's port, and the kiosk is given the tap's port so
// that its traffic passes through there. The sign-in comes last, so it is the latest recorded
// exchange when a test begins.
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  main = await startMainTill(shop);
  tap = await startWiretap(main.port);
  kiosk = await openLinkedTill(main, 'Kiosk', tap.port);
  await kiosk.signIn('owner');
});
// Real time comes back first, because some tests move the system clock and would otherwise leave
// it moved for the next one.
afterEach(() => {
  vi.useRealTimers();
  main.link.stop();
  tap.close();
  kiosk.close();
  shop.close();
});

/** What the kiosk would still store when it closes in order is not there afterwards. */
async function losePower(): Promise<void> {
  // The copy is taken while the link still runs. Writing it back after the stop overwrites
  // whatever the stop stored, so the restart reads the older state.
  const stored = readLan(kiosk.app.db, kiosk.platform);
  kiosk.link.stop();
  writeLan(kiosk.app.db, stored);
  await kiosk.restart();
}

/**
 * Goes straight to the main till and not through the tap, and can leave a request unfinished.
 * Errors are swallowed because a connection reset is an expected outcome here, and an 'error'
 * event without a listener would throw. `resume` drains the answer, without which the socket might
 * not report its close.
 */
function rawRequest(head: string): Socket {
  const socket = connect(main.port, '127.0.0.1').on('error', () => {});
  socket.write(head);
  return socket.resume();
}
/**
 * Has to be called before the socket closes, since a close that has already happened would never
 * resolve it.
 */
const closed = (socket: Socket) => new Promise((resolve) => socket.on('close', resolve));

// Device 1 is the kiosk, so the row that names it without a seal gets past the device lookup and
// fails with `bad_seal`. The rows without a device, or with text in place of its number, stop
// earlier with `not_linked`.
test.each([
  ['GET', '/', {}, '', 404, 'not_found'],
  ['GET', '//', {}, '', 404, 'not_found'],
  ['GET', '/lan/invoke', {}, '', 404, 'not_found'],
  ['POST', '/lan/pair', {}, '{}', 409, 'pairing_closed'],
  ['POST', '/lan/invoke', {}, '{"channel":"app.bootstrap"}', 401, 'not_linked'],
  ['POST', '/lan/invoke', { 'x-lan-device': '1 OR 1' }, '', 401, 'not_linked'],
  ['POST', '/lan/invoke', { 'x-lan-device': '1' }, '{"channel":"app.bootstrap"}', 401, 'bad_seal'],
  ['GET', '/lan/asset?device=1&name=logo.png&at=NOW&sig=x', {}, '', 401, 'not_linked'],
])('%s %s is refused', async (method, address, headers, body, status, error) => {
  // The table is built when the file loads, so the current time can only be filled in here.
  const path = address.replace('NOW', String(Date.now()));
  expect(await tap.send({ method, path, headers, body })).toEqual({
    status,
    body: JSON.stringify({ error }),
  });
});

test.each([
  'no json',
  '[]',
  '{"client_public":"x","device_id":"d","proof":"p"}',
  '{"client_public":{},"device_id":1,"proof":[]}',
])('the pairing request %s is a bad request', async (body) => {
  // Pairing has to be open, or the answer would be 409 as in the table above and the body would
  // prove nothing.
  await main.call('lan.startPairing');
  expect((await tap.send({ method: 'POST', path: '/lan/pair', headers: {}, body })).status).toBe(400);
});

test('a recorded request shows nothing and is not run again, even by a restarted main till', async () => {
  await kiosk.call('customers.save', { name: 'Cleo Recorded' });
  const { request } = tap.exchanges.at(-1)!;
  // Covers everything recorded so far, the sign-in from the setup included, and not just the last
  // request.
  expect(JSON.stringify(tap.exchanges)).not.toMatch(/Cleo Recorded|open sesame/);
  expect(await tap.send(request)).toEqual({ status: 401, body: '{"error":"stale"}' });
  // A restart drops what the main till holds only in memory. The row count decides here, not the
  // answer: it would be 2 if the replay had been run.
  await main.restart();
  await tap.send(request);
  expect(tillOf(shop).value(`SELECT COUNT(*) FROM customers WHERE name = 'Cleo Recorded'`)).toBe(1);
});

test("a recorded answer, such as the owner's sign-in, fits no other request", async () => {
  // Has to be read before the logout, which adds an exchange of its own.
  const ownersSignIn = tap.exchanges.at(-1)!.answer;
  await kiosk.call('auth.logout');
  for (const replaceAnswer of [() => ownersSignIn, ({ body }: { body: string }) => body]) {
    tap.replaceAnswer = replaceAnswer;
    await expect(kiosk.call('auth.loginPin', { pin: '0000' })).rejects.toMatchObject({
      key: 'errors.lan.unreadable',
    });
  }
  tap.replaceAnswer = undefined;
  // The owner's recorded answer must not have signed anybody in at the kiosk either.
  expect((await kiosk.call('auth.session')).session).toBeNull();
});

test('a recorded call opens the drawer neither on the same connection nor on the next', async () => {
  const opened = vi.spyOn(kiosk.platform, 'openCashDrawer');
  const drawer = {
    name: 'Roll',
    kind: 'receipt',
    connection: 'usb',
    address: null,
    device_id: (await main.call('lan.status')).devices[0]!.device_id,
  };
  // Marks how much had been received before, so that the slice below holds just the bytes of this
  // one drawer call.
  const seen = tap.live!.fromHub.length;
  await main.link.platform.openCashDrawer(drawer);
  const recorded = Buffer.concat(tap.live!.fromHub.slice(seen));
  // Without this, an empty recording would let the test pass with nothing replayed.
  expect(recorded.length).toBeGreaterThan(0);

  // The real call after each replay travels down the same connection, so the replay has arrived by
  // the time that call is done. Three real calls make three openings, and a replay that worked
  // would make more.
  tap.live!.till.write(recorded);
  await main.link.platform.openCashDrawer(drawer);
  await kiosk.restart();
  await kiosk.connected();
  tap.live!.till.write(recorded);
  await main.link.platform.openCashDrawer(drawer);
  expect(opened).toHaveBeenCalledTimes(3);
});

test("a recorded address of the live connection does not take the till's place", async () => {
  const address = `ws://127.0.0.1:${main.port}${tap.live!.path}`;
  await expect(connectWebSocket(address)).rejects.toThrow('Refused (401)');
  // With the kiosk gone and the main till restarted, the old address does get a connection. It
  // must still not count as a connected device, and it has to be dropped within nine seconds.
  kiosk.link.stop();
  await main.restart();
  const intruder = await connectWebSocket(address);
  intruder.listen({ onMessage() {}, onClose() {} });
  expect(main.link.status()).toMatchObject({ connected_devices: 0 });
  intruder.send('x'.repeat(5000));
  await expect.poll(() => intruder.open, { timeout: 9000 }).toBe(false);
});

test('a token serves only unchanged and at the till that it was issued to', () => {
  const secret = Buffer.alloc(32, 1);
  const claims = { u: 3, b: 1, o: null, d: 7, exp: Date.now() + 60_000 };
  const token = issueToken(secret, claims);
  // Joins the claims of a token for user 1 to the signature of the token for user 3. The expiry is
  // a minute ahead, so neither null below can come from an expired token.
  const asOwner = `${issueToken(secret, { ...claims, u: 1 }).split('.')[0]}.${token.split('.')[1]}`;
  expect(verifyToken(secret, token, 7)).toEqual(claims);
  expect([verifyToken(secret, token, 8), verifyToken(secret, asOwner, 7)]).toEqual([null, null]);
});

test('large bodies of strangers are not waited for, and one address gets only so many connections', async () => {
  // Announces 30,000,000 bytes and sends one. A server that waited for the rest would keep the
  // socket open, and the `Promise.all` below would not resolve.
  const post = (path: string) =>
    `POST ${path} HTTP/1.1\r\nHost: till\r\nX-Lan-Device: 1\r\nContent-Length: 30000000\r\n\r\nx`;
  await Promise.all(['/lan/pair', '/lan/invoke', '/elsewhere'].map((path) => closed(rawRequest(post(path)))));

  // These connect and send nothing. At least 12 of the 140 have to be closed, which leaves at most
  // 128 open from one address.
  const idle = Array.from({ length: 140 }, () => rawRequest(''));
  await expect
    .poll(() => idle.filter((socket) => socket.closed).length, { timeout: 9000 })
    .toBeGreaterThan(11);
  for (const socket of idle) socket.destroy();
  // A failed call counts as null, so this keeps asking until the kiosk is served again.
  await expect.poll(() => kiosk.call('auth.session').catch(() => null)).not.toBeNull();
});

test('a request that is still arriving when its till is unlinked is not run', async () => {
  await kiosk.call('auth.session');
  const { headers, body } = tap.exchanges.at(-1)!.request;
  // The added `expect` header makes the server answer with an interim 100 once it has the head,
  // before any body is sent.
  const lines = Object.entries({ ...headers, expect: '100-continue' }).map(
    ([name, value]) => `${name}: ${value}\r\n`,
  );
  const socket = rawRequest(`POST /lan/invoke HTTP/1.1\r\n${lines.join('')}\r\n`);
  // Waiting for that interim answer proves that the head was taken in while the till was still
  // linked. Unlinking earlier would merely test a till that was unlinked from the start.
  await once(socket, 'data');
  await main.call('lan.unlinkDevice', { id: 1 });
  socket.write(body);
  expect(String((await once(socket, 'data'))[0])).toContain('not_linked');
});

test('a checkout whose answer is cut off is one sale after Pay is pressed again, and the link recovers', async () => {
  const desk = tillOf(shop);
  await kiosk.call('cash.openShift', { opening_float: 0 });
  const lines = [desk.line(await desk.product())];
  const checkout = { lines, payments: [desk.pay('cash', 1000)], idempotency_key: 'pay-pressed-twice' };
  // With null the kiosk gets no answer, though the main till has already saved the sale.
  // `lan_unanswered` therefore means that the outcome is unknown, not that nothing happened.
  tap.replaceAnswer = () => null;
  await expect(kiosk.call('sales.checkout', checkout)).rejects.toMatchObject({ code: 'lan_unanswered' });
  expect(kiosk.link.status().connected).toBe(false);
  tap.replaceAnswer = undefined;
  // This call carries the key of the lost checkout but doesn't settle it: a cart under another key
  // is still refused afterwards.
  await kiosk.call('promotions.exhausted', { idempotency_key: checkout.idempotency_key });
  const rungUpAnew = { ...checkout, idempotency_key: 'another-cart' };
  await expect(kiosk.call('sales.checkout', rungUpAnew)).rejects.toMatchObject({
    key: 'errors.lan.last_was_saved',
  });
  // The first cart may have changed since.
  await kiosk.call('sales.checkout', { ...checkout, payments: [desk.pay('cash', 2000)] });
  // The key was the same and the payment was 2000 in place of 1000, yet it counts as the same
  // sale.
  expect(desk.value('SELECT COUNT(*) FROM sales')).toBe(1);
  await kiosk.connected();
});

test.each([
  ['', async () => {}],
  [' after a restart', () => kiosk.restart().then(() => kiosk.signIn('owner'))],
])(
  'once a till has heard%s that a cart was sold, the next customer can pay at once',
  async (_, meanwhile) => {
    const desk = tillOf(shop);
    await kiosk.call('cash.openShift', { opening_float: 0 });
    const lines = [desk.line(await desk.product())];
    const cart = (idempotency_key: string) => ({
      lines,
      payments: [desk.pay('cash', 1000)],
      idempotency_key,
    });
    tap.replaceAnswer = () => null;
    await expect(kiosk.call('sales.checkout', cart('first'))).rejects.toMatchObject({
      code: 'lan_unanswered',
    });
    tap.replaceAnswer = undefined;
    await meanwhile();
    // A non-null `paid` tells the till that the first cart was sold. That settles the lost answer,
    // so the second cart isn't stopped by `last_was_saved`, although its lines and payment are
    // equal.
    expect((await kiosk.call('sales.tryCheckout', cart('first'))).paid).not.toBeNull();
    await kiosk.call('sales.checkout', cart('second'));
    expect(desk.value('SELECT COUNT(*) FROM sales')).toBe(2);
  },
);

test('a till that lost the answer to a cash sale gets at the change once it hears that the sale was saved', async () => {
  const desk = tillOf(shop);
  const printer = { name: 'Roll', kind: 'receipt', connection: 'usb', address: 'Roll' } as const;
  await kiosk.call('settings.savePrinter', printer);
  await kiosk.call('cash.openShift', { opening_float: 0 });
  const lines = [desk.line(await desk.product())];
  const cart = { lines, payments: [desk.pay('cash', 2000)], idempotency_key: 'change is due' };
  const opened = vi.spyOn(kiosk.platform, 'openCashDrawer');
  tap.replaceAnswer = () => null;
  await expect(kiosk.call('sales.checkout', cart)).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  // Polled because the drawer may open later than the call fails. It opens once for the sale
  // itself and a second time when the till asks with `unanswered` set.
  await expect.poll(() => opened.mock.calls.length).toBe(1);
  await kiosk.call('sales.tryCheckout', { ...cart, unanswered: true });
  await expect.poll(() => opened.mock.calls.length).toBe(2);
});

test('whatever a till asks for again after a lost answer is done once, and once more when it is meant', async () => {
  const save = (name: string) => kiosk.call('suppliers.save', { name });
  const count = () => tillOf(shop).value('SELECT COUNT(*) FROM suppliers');
  tap.replaceAnswer = () => null;
  // Both of these and the answered one after them are a single request to the main till, so they
  // leave one row. Once an answer has arrived, the same call means a new supplier, which makes
  // two.
  await expect(save('Mill')).rejects.toMatchObject({ code: 'lan_unanswered' });
  await expect(save('Mill')).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  await save('Mill');
  expect(count()).toBe(1);
  await save('Mill');
  expect(count()).toBe(2);

  tap.replaceAnswer = () => null;
  await expect(save('Mill')).rejects.toThrow();
  tap.replaceAnswer = undefined;
  // The lost save above made the third row. After 301 seconds an equal request no longer counts as
  // a repeat, so this one adds the fourth.
  vi.setSystemTime(Date.now() + 301_000);
  await save('Mill');
  expect(count()).toBe(4);
});

test('whoever keeps trying while the main till is away, or saves something else first, saves it once', async () => {
  const save = (name: string) => kiosk.call('suppliers.save', { name });
  tap.replaceAnswer = () => null;
  // Tries at 0 and 240 seconds, and the last save comes at 480. That is beyond the 301 seconds of
  // the test above when counted from the first try, but only 240 after the latest one, so it is
  // still a repeat. Dyer and Mill make two rows.
  for (let minutes = 0; minutes < 8; minutes += 4) {
    await expect(save('Mill')).rejects.toMatchObject({ code: 'lan_unanswered' });
    vi.setSystemTime(Date.now() + 240_000);
  }
  tap.replaceAnswer = undefined;
  await save('Dyer');
  await save('Mill');
  expect(tillOf(shop).value('SELECT COUNT(*) FROM suppliers')).toBe(2);
});

test('what was changed once more since a lost answer can be set back', async () => {
  await kiosk.call('suppliers.save', { name: 'Mill' });
  const id = tillOf(shop).value('SELECT id FROM suppliers');
  const rename = (name: string) => kiosk.call('suppliers.save', { id, name });
  tap.replaceAnswer = () => null;
  await expect(rename('Dyer')).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  // The second name equals the request whose answer was lost, but Weaver has changed the same
  // supplier in between. Taking it for a repeat would leave the name at Weaver.
  for (const name of ['Weaver', 'Dyer']) await rename(name);
  expect(tillOf(shop).value('SELECT name FROM suppliers')).toBe('Dyer');
});

test('cash that is entered again in a new dialog after a lost answer moves once, and the till says so', async () => {
  const told = () =>
    kiosk.heard('event.notification').filter((news) => JSON.stringify(news).includes('already saved this'));
  await kiosk.call('cash.openShift', { opening_float: 0 });
  // Each dialog has a request key of its own.
  const enter = (dialog: string) => {
    // The key differs with every dialog, so the main till can't recognise the repeat by it and has
    // to go by the rest of the movement.
    const movement = { kind: 'cash_in' as const, amount: 500, reason: 'Change', request_key: dialog };
    return kiosk.call('cash.movement', movement);
  };
  tap.replaceAnswer = () => null;
  await expect(enter('first dialog')).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  // The second dialog is taken for the lost first one: expected cash stays at 500 and one notice
  // is shown. The third is a movement of its own, so it brings 1000 and no further notice.
  expect(await enter('second dialog')).toMatchObject({ expectedCash: 500 });
  expect(told()).toHaveLength(1);
  expect(await enter('third dialog')).toMatchObject({ expectedCash: 1000 });
  expect(told()).toHaveLength(1);
});

// Each row gives a circumstance in which the new entry may well be meant. Unlike the supplier
// saved after 301 seconds, cash isn't booked right away then: the till is told once about the lost
// entry.
test.each([
  ['of another amount', () => {}, { amount: 700 }],
  ['long after', () => vi.setSystemTime(Date.now() + 301_000), {}],
  ['after a new sign-in', () => kiosk.signIn('owner'), {}],
  ['after a restart', () => kiosk.restart().then(() => kiosk.signIn('owner')), {}],
  ['after a power cut', () => losePower().then(() => kiosk.signIn('owner')), {}],
])('an entry %s says first that the one whose answer got lost was saved', async (_when, meanwhile, other) => {
  await kiosk.call('cash.openShift', { opening_float: 0 });
  const movement = { kind: 'cash_in' as const, amount: 500, reason: 'Change' };
  tap.replaceAnswer = () => null;
  await expect(kiosk.call('cash.movement', movement)).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  await meanwhile();
  const again = () => kiosk.call('cash.movement', { ...movement, ...other });
  // The refusal comes only once. The same call right after it is taken as meant and books the
  // second movement.
  await expect(again()).rejects.toMatchObject({ key: 'errors.lan.last_was_saved' });
  expect(tillOf(shop).value('SELECT COUNT(*) FROM cash_movements')).toBe(1);
  await again();
  expect(tillOf(shop).value('SELECT COUNT(*) FROM cash_movements')).toBe(2);
});

test('a return whose answer got lost is booked once, whoever approves it the second time', async () => {
  const desk = tillOf(shop);
  await kiosk.signIn('cashier');
  await kiosk.call('cash.openShift', { opening_float: 0 });
  // Three are sold and one is given back, so the quantity left would not stop a second return.
  const lines = [desk.line(await desk.product(), 3)];
  const sold = await kiosk.call('sales.checkout', { lines, payments: [desk.pay('cash', 3000)] });
  if (sold.kind !== 'sale') throw new Error('The cart became a deposit');
  const items = [{ sale_item_id: sold.items[0]!.id, quantity: 1 }];
  const giveBack = (authorized_by?: number) =>
    kiosk.call('sales.refund', { sale_id: sold.sale.id, items, reason: 'Not wanted', authorized_by });
  const approve = (pin: string) => kiosk.call('auth.authorize', { permission: 'sale.refund', pin });
  const manager = await approve('2222');
  tap.replaceAnswer = () => null;
  await expect(giveBack(manager.id)).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  const owner = await approve('1111');
  // The approver is now the owner and not the manager, so the two requests differ in
  // `authorized_by` and must still be taken as one.
  await giveBack(owner.id);
  expect(desk.value('SELECT COUNT(*) FROM sale_returns')).toBe(1);
});

test('dishes ordered after a round whose answer got lost are sent to the kitchen too', async () => {
  await shop.call('settings.update', { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const { open, add, burger, beer, till } = await restaurantOf(shop);
  const order = await open(null, burger);
  // Names the dishes that are still new in the order as the caller last saw it. Sending the same
  // old order again therefore names the same dishes.
  const send = ({ items }: OrderDetail) => {
    const unsent = items.filter(({ status }) => status === 'new').map(({ id }) => id);
    return kiosk.call('restaurant.sendToKitchen', { order_id: order.id, unsent });
  };
  tap.replaceAnswer = () => null;
  await expect(send(order)).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  await send(order);
  const tickets = () => till.value('SELECT COUNT(*) FROM kitchen_tickets');
  expect(tickets()).toBe(1);
  tap.replaceAnswer = () => null;
  await expect(send(await add(order, burger))).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  // The second burger already went out with the lost request, so this round is about the beer and
  // must not pass for a repeat. The tickets go from 1 to 2 with that burger and to 3 with the
  // beer.
  await send(await add(order, beer));
  expect(tickets()).toBe(3);
});

test('a message to every client goes out once when it is asked for again after a lost answer', async () => {
  shop.db.exec(
    `INSERT INTO notification_transports (channel, is_enabled, updated_at) VALUES ('whatsapp', 1, '')`,
  );
  await main.call('customers.save', { name: 'Amina', phone: '0701' });
  const send = () => kiosk.call('atelier.broadcast', { message: 'New lace is in' });
  tap.replaceAnswer = () => null;
  await expect(send()).rejects.toMatchObject({ code: 'lan_unanswered' });
  tap.replaceAnswer = undefined;
  // The repeat still reports one queued message, as if it had done the work, while the outbox
  // holds a single row.
  expect(await send()).toMatchObject({ queued: 1 });
  expect(tillOf(shop).value('SELECT COUNT(*) FROM notification_outbox')).toBe(1);
});

test('what a main till had saved when it lost power is not done again, but once more when it is meant', async () => {
  const desk = tillOf(shop);
  await kiosk.call('cash.openShift', { opening_float: 0 });
  const lines = [desk.line(await desk.product())];
  const checkout = { lines, payments: [desk.pay('cash', 1000)], idempotency_key: 'pay-pressed-twice' };
  // The keys double as table names for the row counts below, and `suppliers` has to stay first
  // because the end of the test reads `rows()[0]`.
  const requests = {
    suppliers: () => kiosk.call('suppliers.save', { name: 'Mill' }),
    sales: () => kiosk.call('sales.checkout', checkout),
  };
  const raised = { rows: [{ name: lines[0]!.name!, change: '+10%' }] };
  // The preview supplies the `check` value that the actual import below has to present.
  const { check } = await kiosk.call('products.importPrices', { ...raised, preview: true });
  // Each is refused before it writes anything once it is done.
  const finished = [
    () => kiosk.call('products.importPrices', { rows: [], check, expected_rows: 1 }),
    () => kiosk.call('cash.closeShift', { actual_cash: 1000 }),
  ];
  const rows = () => Object.keys(requests).map((table) => desk.value(`SELECT COUNT(*) FROM ${table}`));
  const before = rows();
  tap.replaceAnswer = () => null;
  // The shift is closed last, after the sale that needs it open. All four requests are carried out
  // although the kiosk hears of none.
  for (const send of [...Object.values(requests), ...finished])
    await expect(send()).rejects.toMatchObject({ code: 'lan_unanswered' });
  const saved = rows();
  expect(saved).toEqual(before.map((count) => Number(count) + 1));
  tap.replaceAnswer = undefined;
  await main.restart();

  // After the restart the main till still knows that these were done but doesn't give back their
  // first answers, so it refuses once with `already_saved`.
  for (const send of [requests.suppliers, ...finished])
    await expect(send()).rejects.toMatchObject({ key: 'errors.lan.already_saved' });
  // It finds its own first answer.
  expect(await requests.sales()).toMatchObject({ kind: 'sale' });
  expect(rows()).toEqual(saved);
  // Asked for again after that refusal, the supplier is meant and gets a second row.
  await requests.suppliers();
  expect(rows()[0]).toBe(Number(saved[0]) + 1);
});

test('a till whose clock is off works by that of the main till, up to the hour of summer time', async () => {
  // Both tills run in this process, so the caller tells whose clock is read.
  const clock = (offMs: number) => {
    // The real clock is bound before the spy replaces it, or the replacement would call itself.
    const real = Date.now.bind(Date);
    return vi.spyOn(Date, 'now').mockImplementation(() => {
      // The call stack shows who is asking: code under the link's client folder gets the shifted
      // time, everything else the real one.
      const atTill = new Error().stack?.includes('services/link/client/');
      return real() + (atTill ? offMs : 0);
    });
  };
  for (const hours of [1, -1]) {
    clock(hours * 3_600_000);
    await kiosk.restart();
    await kiosk.signIn('owner');
    await kiosk.connected();
    // Has to go before the next round, as `clock` would otherwise take the shifted clock for the
    // real one.
    vi.restoreAllMocks();
  }
  clock(24 * 3_600_000);
  await kiosk.restart();
  await expect(kiosk.signIn('owner')).rejects.toMatchObject({ key: 'errors.lan.clocks_differ' });
  vi.restoreAllMocks();
});

test('a request to a main till without power fails as soon as that is certain', async () => {
  tap.silent = true;
  // Deliberately not awaited: the request has to be under way when the connection breaks.
  const asked = kiosk.call('products.list', {});
  tap.live!.till.destroy();
  // The code differs from the `lan_unanswered` of a dropped answer, where the connection had still
  // delivered the request.
  await expect(asked).rejects.toMatchObject({ code: 'lan_unreachable' });
});

test('after a break, nothing is saved by figures that others may have changed meanwhile', async () => {
  const suppliers = () => tillOf(shop).value('SELECT COUNT(*) FROM suppliers');
  const before = Number(suppliers());
  tap.silent = true;
  tap.live!.till.destroy();
  // The kiosk must know of the break before the tap lets traffic through again, or the save below
  // might still go out over the old state.
  await until(() => !kiosk.link.status().connected, 'the till has noticed');
  const elapsed = performance.now.bind(performance);
  // Puts the monotonic clock ten seconds ahead, so a wait measured by it runs out without the test
  // having to sit through it.
  vi.spyOn(performance, 'now').mockImplementation(() => elapsed() + 10_000);
  tap.silent = false;
  const save = () => kiosk.call('suppliers.save', { name: 'Mill' });
  await expect(save()).rejects.toMatchObject({ code: 'lan_unreachable' });
  expect(suppliers()).toBe(before);
  // The true clock has to be back before the kiosk reconnects. The same save then works, which
  // shows that only the break had stopped it.
  vi.restoreAllMocks();
  await kiosk.connected();
  await save();
  expect(suppliers()).toBe(before + 1);
});

test('a till that wakes up saves nothing by the figures from before it fell asleep', async () => {
  const suppliers = () => tillOf(shop).value('SELECT COUNT(*) FROM suppliers');
  const before = Number(suppliers());
  // The main till has given up the connection, and the till can't know that yet.
  const { hub } = tap.live!;
  // Taking off the close listeners keeps the tap from passing the break on, so only the main
  // till's side ends.
  hub.removeAllListeners('close').destroy();
  await until(() => !main.link.overview().devices[0]!.connected, 'the main till has noticed');
  // Makes sure that the kiosk still believes in its connection. Otherwise this would repeat the
  // test above.
  expect(kiosk.link.status().connected).toBe(true);
  const save = () => kiosk.call('suppliers.save', { name: 'Mill' });
  await expect(save()).rejects.toMatchObject({ code: 'lan_unreachable' });
  expect(suppliers()).toBe(before);
  await kiosk.connected();
  await save();
  expect(suppliers()).toBe(before + 1);
});

test('nothing is saved while the news of what others changed is stuck on its way', async () => {
  const suppliers = () => tillOf(shop).value('SELECT COUNT(*) FROM suppliers');
  const save = (name: string) => kiosk.call('suppliers.save', { name });
  await save('Weaver');
  // Corking holds back what is written to the kiosk without closing anything, so the news of Dyer
  // gets stuck while the connection looks intact.
  tap.live!.till.cork();
  await main.call('suppliers.save', { name: 'Dyer' });
  // Counted after Weaver and Dyer, so the refused save must leave it as it is and the one after
  // reconnecting adds exactly one.
  const before = Number(suppliers());
  const elapsed = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => elapsed() + 10_000);
  await expect(save('Mill')).rejects.toMatchObject({ code: 'lan_unreachable' });
  expect(suppliers()).toBe(before);
  vi.restoreAllMocks();
  await kiosk.connected();
  await save('Mill');
  expect(suppliers()).toBe(before + 1);
});
