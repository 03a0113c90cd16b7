/*
 * Plays a restaurant's day in two windows of one program, the till's and the kitchen display's,
 * with slips going to a test printer. The tests form one story and must run in order: order and
 * ticket numbers count on, and later tests use stations and unpaid orders that earlier ones left.
 * The windows update some time after an input, so the helpers poll the screen until it matches. At
 * the end, roles are compared by the actions they are offered on the floor and on an open order.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { receiveQrOrders } from '../main/services/restaurant/qr/receiving.ts';
import { startPrinter, type TestPrinter } from '../main/testing/printer.ts';
import { restaurantOf } from '../main/testing/restaurant.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole, personWithRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { troubleNextAnswer } from './badWifi.ts';
import { testOfferedActions } from './offeredActions.ts';

const PATIENT = { timeout: 30_000 };

let shop: Shop;
let printer: TestPrinter;
let program: Program;
let main: TestWindow;
let kitchen: TestWindow;
let kitchenStation: number;
/** Its code. */
let beer: string;

beforeAll(async () => {
  shop = openShop({ type: 'restaurant' });
  printer = await startPrinter();
  const house = await restaurantOf(shop);
  kitchenStation = house.kitchen;
  beer = (await shop.call('products.get', { id: house.beer.id })).sku!;
  await house.till.openShifts(['cashier']);
  for (const name of ['Window', 'Corner', 'Patio']) await house.table(name);
  // Exactly one topping is required, so tapping the burger asks for it first. Cheese adds $1.50.
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Topping',
    min_select: 1,
    max_select: 1,
    options: [
      { name: 'Cheese', price: 150 },
      { name: 'Plain', price: 0 },
    ],
    product_ids: [house.burger.id],
  });
  await shop.call('settings.savePrinter', {
    name: 'Pass',
    kind: 'kitchen',
    connection: 'network',
    address: printer.address,
    is_default: true,
  });
  await shop.call('settings.update', {
    appearance: { animations: false },
    extra_business_types: ['bakery'],
    modules: { qr_catalogue: true },
    qr_ordering: { enabled: true },
  });
  const atWindow = (await shop.call('qr.tables')).tables.find(({ name }) => name === 'Window')!;
  const items = [{ product_id: house.beer.id, quantity: 1 }];
  // Two orders come from the table called Window and one from the catalogue's own code, which ends
  // up on the order-ahead page.
  const codes = [atWindow, atWindow, await shop.call('qrCatalogue.code')];
  // The position in the list serves as the remote id, so the two orders for the same table and
  // beer still count as different ones.
  receiveQrOrders(
    shop.ctx(null),
    codes.map(({ token }, remote_id) => ({ remote_id, token, items })),
  );
  for (const role of ['waiter', 'kitchen_staff']) await personWithRole(shop, role);
  await addRole(shop, 'runner', ['restaurant.use', 'product.view']);
  // The kitchen window shares the till's session, so whoever works the floor there needs "kds.use" too.
  await addRole(shop, 'host', [
    'restaurant.use',
    'restaurant.split',
    'restaurant.transfer',
    'restaurant.merge',
    'product.view',
    'customer.view',
    'pos.use',
    'kds.use',
  ]);
  program = await startProgram({ shop });
  main = await program.window();
});
afterAll(async () => {
  await program?.close();
  await printer?.switchOff();
  shop?.close();
});

/**
 * Compares the trimmed texts of all matching elements, in page order, and retries until they are
 * exactly those expected. Without an expected text it waits until nothing matches, so
 * `column('preparing')` says that this column is empty.
 */
const shows = ({ page }: TestWindow, selector: string, ...expected: string[]) =>
  expect
    .poll(() => page.$$eval(selector, (found) => found.map((element) => element.textContent.trim())), PATIENT)
    .toEqual(expected);
/**
 * Lists the open sheets from the bottom up and skips those that are closing. `dialogs()` waits
 * until none is open.
 */
const dialogs = (...titles: string[]) =>
  shows(main, '.sheet-layer:not(.closing) .sheet-heading h2', ...titles);
/**
 * A sheet that lies under another is inert; leaving it out keeps a tile of the same name there
 * from being pressed.
 */
const tile = (name: string) =>
  main.page.locator(`.sheet-layer:not([inert]) .choice-tile:enabled ::-p-text(${name})`).click();
const table = (name: string) => main.page.locator(`.floor-table ::-p-text(${name})`).click();
const column = (status: string, ...dishes: string[]) =>
  shows(kitchen, `.kds-column[data-status=${status}] li strong`, ...dishes);

test('a table is seated, and its dishes reach their stations', async () => {
  await main.signIn('host');
  await main.open('/restaurant');
  await main.press('Kitchen display');
  kitchen = await program.window('Kitchen Display');
  await kitchen.choose('Station', String(kitchenStation));
  await main.page.bringToFront();

  await table('Window');
  await main.fill('Guests', '2');
  await main.page.keyboard.press('Enter');
  await dialogs('Window · ORD-000001');
  // Two bottles, scanned one right after the other.
  await main.scan(beer, beer);
  await main.sees('Not sent');
  // Quicker than any answer, as when a linked till reaches its main till over Wi-Fi.
  await main.page.evaluate(`{
    const press = (name) => document.querySelector(\`.order-lines [aria-label="\${name} Beer"]\`).click();
    for (const name of ['One more', 'One more', 'One more']) press(name);
  }`);
  await shows(main, '.order-lines output', '5');
  for (const left of ['4', '3', '2', '1']) {
    await main.press('One fewer Beer');
    await shows(main, '.order-lines output', left);
  }
  await tile('Burger');
  await main.page.locator('.modifier-option ::-p-text(Cheese)').click();
  await main.page.locator('.sheet-layer:not([inert]) .sheet-footer .primary:not([aria-disabled])').click();
  await main.press('Send to kitchen (2)');
  // Each station gets its own slip, and closing the bar's brings up the kitchen's.
  await dialogs('Window · ORD-000001', 'Bar · KT-00001');
  await main.page.keyboard.press('Escape');
  await dialogs('Window · ORD-000001', 'Kitchen · KT-00002');
  await main.page.keyboard.press('Escape');
  await column('new', 'Burger');
  await kitchen.sees('+ Cheese');

  // One more of a sent dish is a new line, which the kitchen gets too.
  await main.press('One more Burger');
  await main.press('Send to kitchen (1)');
  await dialogs('Window · ORD-000001', 'Kitchen · KT-00003');
  await main.page.keyboard.press('Escape');
  await column('new', 'Burger', 'Burger');
  // One beer at $5.00 and two burgers with cheese at $11.50 each.
  await shows(main, '.order-subtotal strong', '$28.00');
  expect(await accessibilityProblems(main.page)).toEqual([]);
});

test('the kitchen rings until the tickets are seen, and works them oldest first', async () => {
  await kitchen.page.bringToFront();
  // Counts the tones that the page starts, and still passes each call on so that the sound works
  // as before.
  await kitchen.page.evaluate(`{
    window.tones = 0;
    const start = OscillatorNode.prototype.start;
    OscillatorNode.prototype.start = function (...when) { window.tones++; start.apply(this, when); };
  }`);
  await kitchen.press('Refresh');
  await kitchen.page.waitForFunction('window.tones > 0');
  // Two tickets wait, but only one offers to be accepted; the other is locked.
  await shows(kitchen, '.ticket:not([data-locked]) .primary:not([aria-disabled])', 'Accept');
  expect(await accessibilityProblems(kitchen.page)).toEqual([]);
  await kitchen.press('Seen all (2)');
  await shows(kitchen, '.ticket[data-mark=unseen]');

  // A slip that didn't come out is no ticket that somebody took, and can be tried again.
  await printer.switchOff();
  await kitchen.press('Print KT-00002');
  const print = () => kitchen.page.locator('.sheet-footer .primary:not([aria-disabled])').click();
  // With the printer off, the ticket has to stay where it is. A slip that does come out accepts
  // the ticket and moves it to preparing.
  await print();
  await kitchen.sees('Not everything was printed');
  await column('preparing');
  await printer.switchOn();
  await print();
  await column('preparing', 'Burger');
  await kitchen.page.locator('[data-status=preparing] .primary').click();
  await column('ready', 'Burger');
  await kitchen.press('Served');
  await column('ready');
  // The ticket keeps how it was accepted, by printing and not by a press on Accept. The second
  // burger's ticket is untouched and still new.
  const [first] = await main.ask('kds.tickets', { includeCompleted: true, stationId: kitchenStation });
  expect(first).toMatchObject({ status: 'completed', accepted_via: 'print' });
});

test('the guests move and split the bill, the cashier takes both halves, and the table is free', async () => {
  await main.page.bringToFront();
  await main.press('Move');
  await tile('Corner');
  await main.press('Move to Corner');
  await dialogs('Corner · ORD-000001', 'Bar · MOVE-ORD-000001');
  await main.page.keyboard.press('Escape');
  await shows(kitchen, '.ticket h3', 'Corner');

  await main.press('Split');
  await main.sees('Put something on a new bill');
  await main.press('One more Beer on Bill 2');
  // What stays is listed before the new bill: moving the one beer leaves $23.00 and makes $5.00.
  // Splitting evenly then halves the $28.00, whatever was moved by hand.
  await shows(main, '.split-kept span, .split-bill .num', '$23.00', '$5.00');
  await main.press('Split evenly');
  await shows(main, '.split-kept span, .split-bill .num', '$14.00', '$14.00');
  expect(await accessibilityProblems(main.page)).toEqual([]);
  await main.press('Split bill');
  await main.sees('Bill 2 · $14.00');

  await main.signIn('cashier');
  await kitchen.press('Refresh');
  // The cashier's sign-in has cut the display off from its tickets, and it has to say so instead
  // of just looking quiet. The owner's sign-in and a refresh clear the notice later.
  await kitchen.sees('New tickets are not arriving.');
  await main.page.bringToFront();
  // The split made order 2 out of order 1, which is why the next table opens number 3. Waiting for
  // the empty cart makes sure that one half is paid before the other is loaded.
  for (const id of [1, 2]) {
    await main.open(`/pos?work=restaurant_order:${id}:full`);
    await shows(main, '.cart-pay strong', '$14.00');
    await main.page.keyboard.press('F9');
    await main.page.locator('.sheet-footer .primary:not([aria-disabled])').click();
    await shows(main, '.cart-pay strong', '$0.00');
  }

  await main.signIn('owner');
  await main.open('/restaurant');
  await shows(main, '.floor-table-status', 'Free', 'Free', 'Free');
  expect((await main.ask('sales.list', {})).rows.map((sale) => sale.total)).toEqual([1400, 1400]);
  await kitchen.press('Refresh');
  await shows(kitchen, '.notice');
  // Paid, and not made yet.
  await column('new', 'Burger');
  await kitchen.press('Exit');
  await expect.poll(() => kitchen.page.isClosed(), PATIENT).toBe(true);
});

test('the till opens a table, whose bill comes back to it; one opened by mistake is cancelled', async () => {
  await main.open('/pos');
  await main.press('Tables');
  await tile('Patio');
  await dialogs('Patio · ORD-000003');
  await tile('Beer');
  // The beer hasn't been sent, so billing stops at a notice whose button sends it. After the slip,
  // the bill has to be asked for again.
  await main.press('Bill $5.00');
  await main.sees('1 item has not been sent to the kitchen');
  await main.page.locator('.notice button').click();
  await dialogs('Patio · ORD-000003', 'Bar · KT-00004');
  await main.page.keyboard.press('Escape');
  await dialogs('Patio · ORD-000003');
  await main.press('Bill $5.00');
  await main.fill('Tip', '1');
  await main.press('Charge at till');
  // The tip is kept with the order, as 100 cents, and isn't part of the $5.00 that the cart shows.
  await shows(main, '.cart-pay strong', '$5.00');
  expect(await main.ask('restaurant.getOrder', { id: 3 })).toMatchObject({
    status: 'billing',
    tip: 100,
    guest_count: 2,
  });

  await main.page.evaluate(`location.hash = '/restaurant/orders/3'`);
  await main.press('Status');
  await main.press('Cancel order');
  await dialogs('Patio · ORD-000003', 'Cancel order ORD-000003?');
  // Emptied so that slips printed earlier can't satisfy the check at the end of this test.
  printer.received.length = 0;
  // Picking the beer here has it written off as damage, which takes one out of stock.
  await main.press('1× Beer');
  await main.press('Cancel order');
  await main.sees('No order is open right now.');
  expect((await main.ask('inventory.movements', {})).rows[0]).toMatchObject({
    movement_type: 'damage',
    product_name: 'Beer',
    quantity: -1,
  });
  // The bar hears of it on paper.
  await expect.poll(() => printer.received.length, PATIENT).toBeGreaterThan(0);
});

test('a manager adds a table and drags it into place', async () => {
  await main.open('/restaurant');
  await main.press('Edit floor');
  await main.press('Add table');
  await main.fill('Name *', 'Z1');
  await main.press('Save table');
  await dialogs();
  const { x, y } = (await (await main.page.waitForSelector('.plan-table ::-p-text(Z1)'))!.boundingBox())!;
  // Grabs the table 5 pixels inside its corner and moves it 200 to the right and 55 up. It can't
  // pass the upper edge, so the stored position is 200 and 0.
  await main.page.mouse.move(x + 5, y + 5);
  await main.page.mouse.down();
  await main.page.mouse.move(x + 205, y - 50, { steps: 4 });
  await main.page.mouse.up();
  await expect
    .poll(async () => (await main.ask('restaurant.floor')).tables.at(-1), PATIENT)
    .toMatchObject({ name: 'Z1', seats: 4, pos_x: 200, pos_y: 0 });
});

test('a new station takes over a category', async () => {
  await main.open('/settings/stations');
  await main.press('Add station');
  await main.fill('Name *', 'Pool');
  await main.press('Save changes');
  await dialogs();
  await main.page.locator('[aria-label=Pool] ::-p-aria(Edit)').click();
  // Beer is in this category: its slips went to the bar so far, and come from Pool in the tests
  // below.
  await main.press('Cold drinks');
  await main.press('Save changes');
  await main.sees('1 category');
});

test('guests’ orders are turned away, put on their table’s bill, or held at the counter', async () => {
  await main.open('/order-ahead');
  await main.press('Accept');
  await main.sees('Waiting at the counter as a held sale');

  await main.open('/restaurant');
  // Both orders are for Window: one is refused, and the other becomes ORD-000004, which stays
  // unpaid until the comparison of roles at the end.
  await main.press('2 QR orders waiting');
  await main.press('Turn away');
  await main.fill('Why *', 'Sent twice');
  await main.press('Turn it away');
  await main.sees('1 order is waiting.');
  await main.press('Accept');
  // Those who sat there when it came have paid.
  await main.press('Guests at Window now');
  await dialogs('Window · ORD-000004');
  await main.press('Send to kitchen (1)');
  await dialogs('Window · ORD-000004', 'Pool · KT-00005');
  // The window asks for this slip again, although it closed before anything was printed.
  await main.open('/restaurant');
  await dialogs('Pool · KT-00005');
  await main.page.keyboard.press('Escape');
  await dialogs();
});

test('the kitchen hears of what a cashier sells at the counter', async () => {
  await main.signIn('cashier');
  await main.open('/pos');
  await main.page.locator('.tile:enabled ::-p-text(Beer)').click();
  // The beer already in the cart goes along into the takeaway order, so it can be sent before it
  // is paid.
  await main.press('Tables');
  await main.press('Takeaway');
  await dialogs('Takeaway · ORD-000005');
  await main.press('Send to kitchen (1)');
  await dialogs('Takeaway · ORD-000005', 'Pool · KT-00006');
  await main.page.keyboard.press('Escape');
  await main.press('Bill $5.00');
  await main.press('Charge at till');
  await shows(main, '.cart-pay strong', '$5.00');
  await shows(main, '.order-types [aria-pressed=true]', 'Takeaway');
});

test('a table pays for its fish by weight, and for each catch of the day what it costs', async () => {
  await main.signIn('owner');
  const kilogram = (await main.ask('units.list')).find(({ abbreviation }) => abbreviation === 'kg')!;
  await main.ask('products.save', {
    name: 'Sea bass',
    cost_price: 1500,
    selling_price: 4000,
    unit_id: kilogram.id,
  });
  // With a selling price of zero and an override allowed, the price is asked for each time.
  const open = { cost_price: 0, selling_price: 0, allow_price_override: true, track_stock: false };
  await main.ask('products.save', { name: 'Catch of the day', ...open });
  await main.open('/restaurant');
  await table('Patio');
  await main.fill('Guests', '2');
  await main.page.keyboard.press('Enter');
  await tile('Sea bass');
  // 0.35 kg at $40.00 per kg is $14.00.
  await main.fill('Quantity', '0.35');
  await main.press('Add · $14.00');
  await main.sees('Bill $14.00');
  // Each catch is added at its own price: 14.00 + 21.50 = 35.50, and 35.50 + 25.00 = 60.50.
  for (const [price, bill] of [
    ['21.50', '35.50'],
    ['25.00', '60.50'],
  ] as const) {
    await tile('Catch of the day');
    await main.fill('Price', price);
    await main.press(`Add · $${price}`);
    await main.sees(`Bill $${bill}`);
  }
});

test('a dish that is tapped while its bill is loading goes onto it', async () => {
  await main.signIn('owner');
  const { id } = await main.ask('restaurant.openOrder', { order_type: 'takeaway' });
  await main.open('/restaurant');
  await troubleNextAnswer(main.page, 'siblings', 2000);
  await main.page.evaluate(`location.hash = '/restaurant/orders/${id}'`);
  const beer = await main.page.waitForSelector('.menu-dish ::-p-text(Beer)');
  // Clicks from inside the page at once, since a locator's own waiting could let the bill finish
  // loading first.
  await beer!.evaluate((name) => name.closest('button')!.click());
  await shows(main, '.order-subtotal strong', '$5.00');
  await main.ask('restaurant.setStatus', { order_id: id, status: 'cancelled' });
});

test('a long wine list goes on to its end', async () => {
  await main.signIn('owner');
  const wine = { cost_price: 700, selling_price: 2000, track_stock: false };
  // With three digits throughout, the names sort as the numbers do, so 161 is the last of the 61
  // wines and appears only after “Show more”.
  for (let number = 101; number <= 161; number++)
    await main.ask('products.save', { name: `Wine ${number}`, ...wine });
  const { id } = await main.ask('restaurant.openOrder', { order_type: 'takeaway' });
  await main.open(`/restaurant/orders/${id}`);
  await tile('Show more');
  await tile('Wine 161');
  await shows(main, '.order-subtotal strong', '$20.00');
  await main.ask('restaurant.setStatus', { order_id: id, status: 'cancelled' });
});

test('a cook, whose first page is the kitchen, finds the way out of it', async () => {
  await main.signIn('kitchen_staff');
  await main.open('/');
  await main.press('Exit');
  await main.sees('My sign-in');
});

const RESHAPING = ['order: Move', 'order: Merge', 'order: Split'];

// Looks at the floor first and then at the order on Window, whose actions carry the prefix `order:
// `. That order still holds the guests' beer for $5.00, so a test that settled or cancelled it
// would change these lists. The runner is offered nothing on it.
testOfferedActions(
  {
    address: '/restaurant',
    window: () => main,
    async walk(look) {
      await look();
      await table('Window');
      await look('order');
    },
  },
  {
    runner: ['Takeaway'],
    waiter: ['Takeaway', ...RESHAPING, 'order: Bill $5.00'],
    owner: ['Takeaway', 'Menu options', 'Edit floor', 'Kitchen display', ...RESHAPING, 'order: Bill $5.00'],
  },
);
