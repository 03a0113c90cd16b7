/*
 * Plays a restaurant's evening in one window that changes hands between manager, owner and the
 * waiter Ann: waiters are set up, orders go to bar and kitchen, and slips are printed, lost or
 * offered again. A test printer stands at the bar and its `mode` decides how it fails, while
 * `received` shows what arrived. The tests share shop, tables and open orders, and each relies on
 * what the earlier ones left. Whoever switches the printer's mode must therefore set it again for
 * the test that needs another.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { receiveQrOrders } from '../main/services/restaurant/qr/receiving.ts';
import { addRow } from '../main/testing/addRow.ts';
import { startPrinter, type TestPrinter } from '../main/testing/printer.ts';
import { restaurantOf } from '../main/testing/restaurant.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addWaiter } from '../main/testing/waiters.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { troubleNextAnswer } from './badWifi.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let windowSeat: number;
let barPrinter: TestPrinter;

beforeAll(async () => {
  shop = openShop({ type: 'restaurant' });
  const place = await restaurantOf(shop);
  windowSeat = await place.table('Window');
  await place.table('Corner');
  // With nothing required, the burger can be sent without cheese; the extra costs $1.50 when
  // chosen.
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Extras',
    min_select: 0,
    max_select: 1,
    free_quantity: 0,
    options: [{ name: 'Cheese', price: 150 }],
    product_ids: [place.burger.id],
  });
  barPrinter = await startPrinter();
  const bar = addRow(shop.db, 'printer_profiles', {
    ...{ name: 'Bar', kind: 'kitchen', connection: 'network', address: barPrinter.address },
  });
  await shop.call('stations.setMappings', { station_id: place.bar, printer_profile_ids: [bar] });
  // All windows of one computer share a session, so Ann also plays the kitchen.
  const ann = await addWaiter(shop, 'Ann');
  await shop.call('users.save', {
    id: ann.id,
    username: 'ann',
    full_name: 'Ann',
    role_codes: ['waiter', 'kitchen_staff'],
  });
  // Ann was signed on while she was added. She has to start off the floor, because her first test
  // signs on through the page.
  await ann.call('waiter.signOut');
  await shop.call('settings.update', { modules: { multi_branch: true }, qr_ordering: { enabled: true } });
  // The token ties an order to the Window table, so the order received below is laid to that table
  // and not to Corner.
  const { token } = (await shop.call('qr.tables')).tables.find(({ id }) => id === windowSeat)!;
  const items = [{ product_id: place.beer.id, quantity: 3 }];
  // Received without a user, as an order from a guest's phone belongs to nobody on the staff.
  receiveQrOrders(shop.ctx(null), [{ remote_id: 1, token, items }]);
  // Entered directly and already acknowledged, so that Ann finds it in her list of alerts later.
  addRow(shop.db, 'waiter_alerts', {
    ...{ user_id: ann.id, kind: 'qr_order', title: 'QR order at Window', table_id: windowSeat },
    acknowledged_at: new Date().toISOString(),
  });
  // The second branch, which the manager's test chooses by its number 2.
  await shop.call('branches.save', { code: 'APT', name: 'Airport' });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
});
afterAll(async () => {
  await program?.close();
  await barPrinter?.switchOff();
  shop?.close();
});

/**
 * Counts exactly, so a count of 0 waits until the last match is gone. The selector is put between
 * single quotes and must not contain any itself.
 */
const shows = (selector: string, count: number) =>
  till.page.waitForFunction(`document.querySelectorAll('${selector}').length === ${count}`);

test('a manager adds waiters, plans a shift, gives out a table and changes a setting', async () => {
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.signIn('manager');
  await till.open('/waiters');
  // The place in the list keeps the two PINs apart and gives the expected staff numbers, W002 and
  // W003, as Ann was there before them.
  for (const [place, name] of ['李明', '王芳'].entries()) {
    await till.press('Add waiter');
    await till.fill('Full name *', name);
    await till.fill('PIN *', `987${place}`);
    if (place === 1) await till.choose('Branch', '2');
    await till.press('Save');
    await till.sees(`W00${place + 2}`);
    // The dialog must be gone before the next round presses the button behind it.
    await shows('[role=dialog]', 0);
  }
  const usernames = (await till.ask('waiters.list')).map((waiter) => waiter.username);
  // These names offer no Latin letters to build a username from, so the accounts are numbered
  // instead.
  expect(usernames).toEqual(['ann', 'waiter.1', 'waiter.2']);

  await till.press('Shifts');
  // An end before the start at 09:00 is on the next day.
  await till.fill('Ends *', '02:00');
  await till.press('Add shift');
  await shows('.waiters-lines > li', 1);

  await till.open('/waiters?tab=tables');
  await till.press('Window');
  await till.press('Save 1 table');
  await till.sees('Tables saved');
  await till.press('Call the waiter of Window');
  // The table has its waiter, but nobody has signed on yet, so the call reaches no one.
  await till.sees('No waiter of this table is on the floor');

  await till.open('/waiters?tab=settings');
  // Leaving the field saves it. 5000 is above the limit and is stored as 1800, while the
  // neighbouring `nudge_max` keeps its 3.
  await till.fill('Then every (seconds)', '5000');
  await till.page.keyboard.press('Tab');
  await till.sees('Settings saved');
  expect(await till.ask('waiters.settings')).toMatchObject({ nudge_every_seconds: 1800, nudge_max: 3 });

  await till.signIn();
  const branches = (await till.ask('users.list')).map((user) => [user.username, user.branches]);
  // The first waiter was saved without touching the branch and belongs to branch 1, the second to
  // the chosen branch 2.
  expect(Object.fromEntries(branches)).toMatchObject({ 'waiter.1': '1', 'waiter.2': '2' });
});

test('a waiter takes an order on a phone, is rung when it is ready, and serves it', async () => {
  await till.page.setViewport({ width: 390, height: 800 });
  // Replaces the vibration by a list that can be read. It takes effect only in documents loaded
  // afterwards, so it must stand before Ann's pages are opened.
  await till.page.evaluateOnNewDocument(
    'window.vibrations = []; navigator.vibrate = (pattern) => vibrations.push(pattern)',
  );
  // Ringing is told by the last call alone: a pattern that begins with 400. Any other last call,
  // or none at all, counts as quiet.
  const vibrating = (yes: boolean) =>
    till.page.waitForFunction(`(vibrations.at(-1)?.[0] === 400) === ${yes}`);
  await till.signIn('ann');
  await till.open('/waiter');
  await till.press('Sign on');
  await till.sees('On the floor since');

  // Two quick taps are two dishes, also at the lower end of a small screen.
  await till.page.setViewport({ width: 390, height: 500 });
  await till.page.locator('.waiter-table').click();
  // Both taps must count as beers, so the note's sheet shows $10.00 for two at $5.00.
  await till.page.locator('.choice-tile::-p-text(Beer)').click({ count: 2 });
  await till.page.setViewport({ width: 390, height: 800 });
  await till.press('Kitchen note for Beer');
  await till.fill('Kitchen note', 'No nuts');
  await till.press('Update · $10.00');
  await till.press('Burger $10.00');
  await till.page.locator('::-p-text(Cheese)').click();
  await till.page.locator('.sheet-layer:not([inert]) .sheet-footer .primary').click();
  // Two beers for $10.00 and a burger for $10.00 with cheese for $1.50.
  await till.sees('$21.50');
  // An order not yet sent is not thrown away by Escape; the question that follows keeps it.
  await till.page.keyboard.press('Escape');
  await till.press('Keep editing');
  await till.press('Send');
  await till.sees('Sent to 2 stations');
  await vi.waitUntil(() => barPrinter.received.length > 0, 20_000);
  await till.press('Close');

  const tickets = await till.ask('kds.tickets');
  // Sets one station's ticket to ready, as the cook would. It is allowed in Ann's session because
  // she also has the kitchen's role.
  const ready = (station: string) =>
    till.ask('kds.setStatus', {
      ticket_id: tickets.find((one) => one.station === station)!.id,
      status: 'ready',
    });
  await ready('Bar');
  await till.sees('Ready to serve: Window');
  await vibrating(true);

  // Only the bar is ready. Serving now would also take the burger off the kitchen's display, so
  // Ann is warned and goes back.
  await till.press('Served');
  await till.sees(
    '1 item is not ready yet. Whatever the kitchen is still making leaves its display.\n1× Burger',
  );
  await till.press('Cancel');
  // Picking up the drinks ends the call and the ringing, but leaves the burger open.
  await till.press('Picked up');
  await shows('.waiter-call', 0);
  await vibrating(false);

  // On another screen the banner calls her back.
  await till.page.evaluate(`location.hash = '/account'`);
  await shows('.waiter', 0);
  await ready('Kitchen');
  await shows('.attention-banner', 1);
  await vibrating(true);
  await till.page.locator('.attention-banner .primary').click();
  await till.sees('Burger');
  await till.press('Served');
  await till.sees('Order marked as served');
  await vibrating(false);
  // Exactly one table is on her floor, so `.waiter-table` means Window in all of her tests. The
  // subtotal is without the guest's three beers, which nobody has accepted.
  expect((await till.ask('waiter.floor')).tables).toMatchObject([
    { id: windowSeat, status: 'served', guest_count: 2, subtotal: 2150 },
  ]);

  // She may go nowhere else from the till, but back to her tables.
  await till.press('Till');
  await till.press('Leave the till');
  await till.sees('On the floor since');

  // What a guest has ordered is not on the table's bill before somebody accepts it.
  await till.press('Alerts (1)');
  await till.sees('QR order: Window');
  await till.page.evaluate(`document.querySelector('.waiter-row:last-child button').click()`);
  await till.sees('3 × Beer');

  // The first tap also unlocks the sound, whose button must not leave before the table has got the tap.
  await till.open('/waiter');
  await till.page.locator('.waiter-table').click();
  await till.press('Add items');

  await till.signIn('manager');
  await till.open('/waiters?tab=activity');
  await till.sees('Food picked up');
  // Checked over the whole log up to here, so an error in the manager's test fails this one too.
  expect(program.log()).not.toMatch(/\[error\]/);
});

async function switchBarPrinter(is_active: boolean): Promise<void> {
  // The profile is saved as a whole, so its id and address are read first and handed back
  // unchanged. The user signed in must be allowed to change printers; the tests use the owner.
  const bar = (await till.ask('printing.routes')).printers.find(({ name }) => name === 'Bar')!;
  const profile = { name: 'Bar', kind: 'kitchen', connection: 'network', address: bar.address } as const;
  await till.ask('settings.savePrinter', { id: bar.id, ...profile, is_active });
}

/**
 * Sends one beer for Window and does not wait for the outcome, because the printer's state decides
 * what shows up next. Needs Ann signed in on her tables page.
 */
async function orderBeer(): Promise<void> {
  await till.page.locator('.waiter-table').click();
  await till.press('Add items');
  await till.press('Beer $5.00');
  await till.press('Send');
}

test('an order whose answer got lost is cooked once, and what was picked since follows it', async () => {
  await till.signIn('ann');
  await till.open('/waiter');
  await till.page.locator('.waiter-table').click();
  await till.press('Add items');
  await till.press('Beer $5.00');
  await till.press('Beer $5.00');
  await troubleNextAnswer(till.page, 'documents');
  await till.press('Send');
  await till.sees('The order was not sent');
  // Picked after the failed sending. It must not be mixed into the order that is tried again, but
  // go as a round of its own.
  await till.press('Beer $5.00');
  await till.press('Send');
  await till.sees('Sent to 2 stations');
  const [order] = (await till.ask('restaurant.orders', { open: true })).rows;
  const { items } = await till.ask('restaurant.getOrder', { id: order!.id });
  // The first two beers stay one line and the later beer another, in the order of sending.
  expect(items.slice(-2).map(({ name, quantity }) => `${quantity} ${name}`)).toEqual(['2 Beer', '1 Beer']);
  // One line is from the test before, two are from here. If the repeated sending were taken as a
  // new order, there would be more.
  expect(items.filter(({ name }) => name === 'Beer')).toHaveLength(3);

  // What is tapped while the order is still on its way waits for the next round.
  await till.press('Add items');
  await till.press('Burger $10.00');
  await till.page.locator('.sheet-layer:not([inert]) .sheet-footer .primary').click();
  await till.sees('1 item');
  await troubleNextAnswer(till.page, 'documents', 500);
  // Both clicks happen in one script, so the beer is tapped before the answer to Send can arrive.
  // `findLast` takes the last match in the document.
  await till.page.evaluate(`{
    const buttons = [...document.querySelectorAll('.sheet-layer:not([inert]) button')];
    for (const name of ['Send', 'Beer']) buttons.findLast((button) => button.innerText.startsWith(name)).click();
  }`);
  await till.sees('Add items');
  // The burger is gone with its order and only the late beer is left, at $5.00.
  await till.sees('1 item\n$5.00');
});

test('a waiter hears that the bar’s printer is switched off, and can print elsewhere', async () => {
  await till.signIn('owner');
  await switchBarPrinter(false);
  await till.signIn('ann');
  await till.open('/waiter');
  // The order is taken although its slip cannot be printed, and the message names the reason.
  await orderBeer();
  await till.sees('Bar is switched off in its printer profile');
  await till.sees('Other printers');

  // The slip is offered again after the page is reopened, until she declines. After that it stays
  // away and no slip is waiting any more.
  await till.open('/waiter');
  await till.sees('Other printers');
  await till.press('Cancel');
  await shows('[role=dialog]', 0);
  await till.open('/waiter');
  await till.sees('On the floor since');
  expect(await till.ask('kds.waitingSlips')).toEqual([]);
});

test('a slip that no printer took finds the waiter who has left the table', async () => {
  await till.signIn('owner');
  await switchBarPrinter(true);
  barPrinter.mode = 'break off';
  await till.signIn('ann');
  await till.open('/waiter');
  await orderBeer();
  // She closes the table before the printer has failed, so the offer must find her outside its
  // sheet.
  await till.press('Close');
  await till.sees('Other printers');
  // The slip is offered on a page that has nothing to do with tables, too.
  await till.open('/account');
  await till.sees('Other printers');
  barPrinter.mode = 'print';
  // Emptied in place, so that the wait below is ended only by what the new attempt prints.
  barPrinter.received.length = 0;
  await till.press('Print');
  await vi.waitUntil(() => barPrinter.received.length > 0, 20_000);
  // The next window would wait for this job, and then offer whatever was recorded meanwhile.
  await shows('[role=dialog]', 0);
});

test('a waiting slip is no longer offered once its dishes are cancelled', async () => {
  await till.signIn('owner');
  const ann = (await till.ask('waiters.list')).find(({ username }) => username === 'ann')!;
  // A dish that the kitchen has got is cancelled by a manager only.
  const role_codes = ['waiter', 'manager'];
  // Saving replaces the list of roles, so `waiter` is named again beside `manager`.
  await till.ask('users.save', { id: ann.user_id, username: 'ann', full_name: 'Ann', role_codes });
  await till.signIn('ann');
  await till.open('/waiter');
  barPrinter.mode = 'break off';
  await orderBeer();
  // The slip opens over the table's sheet, in the moment when that could be closed.
  await till.sees('Other printers');
  const [order] = (await till.ask('restaurant.orders', { open: true })).rows;
  const { items } = await till.ask('restaurant.getOrder', { id: order!.id });
  // The newest item is the beer just ordered. It is cancelled past the window, which must take
  // back the offer on its own.
  const { documents } = await till.ask('restaurant.updateItem', { item_id: items.at(-1)!.id, cancel: true });
  // Two sheets were open, the table's and the slip's. One is left once the slip is no longer
  // offered.
  await shows('[role=dialog]', 1);
  const { ticket_id, html } = documents![0]!;
  // The cancelling has produced a slip of its own, which is closed here so that it does not wait
  // for the next test.
  await till.ask('kds.closeSlip', { ticket_id, html });
});

test('a kitchen printer that hangs does not hold up the bar’s slip', async () => {
  const grill = await startPrinter();
  // Registered before anything can fail, so the hanging printer is switched off however the test
  // ends.
  onTestFinished(grill.switchOff);
  grill.mode = 'hang';
  await till.signIn('owner');
  const profile = { name: 'Grill', kind: 'kitchen', connection: 'network', address: grill.address } as const;
  await till.ask('settings.savePrinter', profile);
  const { id } = (await till.ask('printing.routes')).printers.find(({ name }) => name === 'Grill')!;
  const kitchen = (await till.ask('stations.list')).find(({ kind }) => kind === 'kitchen')!;
  // From here on the kitchen prints on the Grill, which accepts its work and never finishes it.
  await till.ask('stations.setMappings', { station_id: kitchen.id, printer_profile_ids: [id] });
  await till.signIn('ann');
  await till.open('/waiter');
  // The test before left the bar's printer breaking off.
  barPrinter.mode = 'print';
  barPrinter.received.length = 0;
  await till.page.locator('.waiter-table').click();
  await till.press('Add items');
  await till.press('Burger $10.00');
  await till.page.locator('.sheet-layer:not([inert]) .sheet-footer .primary').click();
  await till.press('Beer $5.00');
  await till.press('Send');
  // The one order has a slip for each station. The bar's must arrive although the kitchen's hangs,
  // with more time than elsewhere.
  await vi.waitUntil(() => barPrinter.received.length > 0, 60_000);
  await till.signIn('owner');
  const { rows } = await till.ask('printing.jobs', { status: 'pending' });
  // The Grill's job is still pending, so the bar's slip did not arrive merely because the other
  // had been given up.
  expect(rows.flatMap(({ targets }) => targets.map((target) => target.printer_name))).toContain('Grill');
});
