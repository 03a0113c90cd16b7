/*
 * Runs one program with several windows on one restaurant shop and checks what the windows have in
 * common: who is signed in, practice mode, wordings and the outlet. A step taken in one window, by
 * clicks or through `ask`, is followed by a wait for its effect in another. The tests depend on
 * their order, since `till` and `kitchen` stay open from one to the next and held sales,
 * warehouses and the signed-in person carry over. What a person leaves unfinished, such as a cart,
 * a count or a form, is followed through sign-outs and page loads as well.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { restaurantOf } from '../main/testing/restaurant.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** The windows of one computer share its session. */

let shop: Shop;
let program: Program;
let till: TestWindow;
/**
 * Assigned by the first test and not by the set-up, so the later tests that use it can't run on
 * their own.
 */
let kitchen: TestWindow;

// The people, the table and the settings are in the shop before the program starts, so the first
// window already opens with them.
beforeAll(async () => {
  shop = openShop({ type: 'restaurant' });
  const house = await restaurantOf(shop);
  await house.till.openShifts(['owner', 'cashier']);
  await house.table('Window');
  await personWithRole(shop, 'waiter');
  // Five idle minutes are the limit here. The tests let 6 pass, which is just beyond it.
  await shop.call('settings.update', { appearance: { animations: false }, security: { idle_minutes: 5 } });
  program = await startProgram({ shop });
  till = await program.window();
});
// The question marks matter when the set-up fails half-way: whichever of the two was never
// assigned is skipped, and the first error stays visible. The program goes before the shop that it
// works on.
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/** Lets a window's clock run ahead; it looks at it every few seconds. */
const passMinutes = ({ page }: TestWindow, minutes: number) =>
  page.evaluate(`{ const { now } = Date; Date.now = () => now() + ${minutes} * 60_000; }`);

test('an unattended till holds the sale, and the kitchen keeps its board', async () => {
  await till.signIn();
  await till.open('/pos');
  await till.page.locator('.till ::-p-text(Burger)').click();
  await till.page.waitForSelector('.cart-pay:enabled');
  // The till asks for the kitchen's window, and `program.window` then finds it by its title.
  await till.ask('kds.openWindow');
  kitchen = await program.window('Kitchen Display');
  await kitchen.sees('Nothing here');

  // Only the till's page gets the new clock. The kitchen's own clock stands still in comparison,
  // so what it shows afterwards must come from the shared sign-out.
  await passMinutes(till, 6);
  await till.sees('Signed out');
  await till.sees('Held as');
  await kitchen.sees('Nobody is signed in at the till.');
  // The notice appears while the columns are still there: the board isn't replaced by a sign-in
  // screen.
  expect(await kitchen.page.$('.kds-column')).not.toBeNull();

  // It is held, so it must not be in the cart as well.
  await till.signIn();
  await till.open('/pos');
  // Waits until the goods are drawn. On a page that is still empty the next check would pass
  // without proving anything.
  await till.page.waitForSelector('.till ::-p-text(Burger)');
  expect(await till.page.$('.cart-pay:enabled')).toBeNull();
  // Leaves nobody signed in, from where the next test goes on.
  await till.ask('auth.logout');
});

// Depends on the test before: the kitchen's window is open and one sale is held. The waiter gets a
// refusal in the kitchen and the manager makes it vanish, though nobody touches that window.
test('the kitchen’s board goes on as soon as somebody with the right signs in', async () => {
  await till.signIn('waiter');
  await kitchen.sees('Whoever is signed in at the till may not use the kitchen display.');
  await till.signIn('manager');
  await kitchen.page.waitForSelector('.kds .notice', { hidden: true });
  // The one held sale is the burger of the first test. Changing the person twice has neither taken
  // it away nor added another.
  expect(await till.ask('sales.heldList')).toHaveLength(1);
});

/** Somebody else than the last person is taken to the start page, which would overtake another one that opens before. */
async function arrives(person: string) {
  await till.page.waitForSelector(`.account-trigger[title="${person}"]`);
  await till.page.waitForFunction(`location.hash === '#/'`);
}

test('a second window of the program follows who signs in, and a cart waits for its cashier', async () => {
  await till.signIn('cashier');
  await till.open('/pos');
  await till.page.locator('.till ::-p-text(Burger)').click();
  await till.page.waitForSelector('.cart-pay:enabled');
  await till.ask('display.open', {});
  const second = await program.window('Customer Display');
  // The customer display is moved to an ordinary page, so that it serves as a second full window
  // with its own account button.
  await second.page.evaluate(`void (location.hash = '#/sales')`);
  await second.page.waitForSelector('.account-trigger[title="Chi Cashier"]');

  const practises = '.till [aria-pressed=true]::-p-text(Practice)';
  // Practice mode is switched in the second window and read from the till's pressed button, once
  // for on and once for off. It must be off again before the real cart is looked for later.
  await second.ask('session.training', { on: true });
  await till.page.waitForSelector(practises);
  await second.ask('session.training', { on: false });
  await till.page.waitForSelector(practises, { hidden: true });

  await second.ask('auth.logout');
  // Both windows have to reach the sign-in screen before the next person signs in. Otherwise a
  // till that had never left its page could pass for one that followed.
  for (const { page } of [second, till]) await page.waitForSelector('::-p-aria(Sign in)');
  await second.signIn('manager');
  await arrives('Musa Manager');
  await till.page.evaluate(`void (location.hash = '#/pos')`);
  // The manager really has the till's page open before signing out. So the cashier's cart has to
  // survive somebody else's visit to that same page, and not merely a change of name.
  await till.page.waitForSelector('.till');
  await second.ask('auth.logout');
  await till.page.waitForSelector('::-p-aria(Sign in)');
  await second.signIn('cashier');
  await arrives('Chi Cashier');
  await till.page.evaluate(`void (location.hash = '#/pos')`);
  await till.sees('The sale that you left is in the cart again');
  await till.page.waitForSelector('.cart-pay:enabled');
  // The cart comes back without a question: no dialog may be open that the cashier would have to
  // answer first.
  expect(await till.page.$$('[role=alertdialog], [role=dialog]')).toHaveLength(0);
});

test('a new wording shows in every window at once', async () => {
  await till.signIn();
  await till.open('/sales');
  const wording = { lang: 'en', key: 'shell.all_sections' };
  // Saved in the kitchen and read in the till, which isn't loaded again in between. The reset
  // below goes the same way and gives the later tests the usual wording back.
  await kitchen.ask('i18n.save', { ...wording, text: 'Everything here' });
  await till.sees('Everything here');
  await kitchen.ask('i18n.reset', wording);
  await till.sees('All sections');
});

test('a cart outlasts a page that is loaded again', async () => {
  await till.signIn();
  await till.open('/pos');
  // Counted before anything is in the cart. The checks below compare with this number, so other
  // entries of the page don't disturb them.
  const others = await till.page.evaluate('sessionStorage.length');
  await till.page.locator('.till ::-p-text(Burger)').click();
  await till.page.waitForSelector('.cart-pay:enabled');
  // Stored once the new line has been painted.
  for (let time = 1; time <= 3; time++) {
    // Three rounds, because a cart that was brought back once must still be stored for the next
    // load. Were it forgotten on being read, the second round would fail here.
    await till.page.waitForFunction(`sessionStorage.length > ${others}`);
    await till.open('/pos');
    await till.sees('The sale that you left is in the cart again');
    await till.page.waitForSelector('.cart-pay:enabled');
  }
  // What is no longer in the cart is forgotten at once: the page may be loaded again before the next frame.
  await till.page.evaluate('window.requestAnimationFrame = () => 0');
  // Frames no longer come, so a removal that waited for one would never happen. F4 holds the sale,
  // and the number of entries must still fall back to what it was before the cart.
  await till.page.keyboard.press('F4');
  await till.sees('Held as');
  await till.page.waitForFunction(`sessionStorage.length === ${others}`);
});

test('an outlet that opens during a sale waits for its end, and going there asks about the cart', async () => {
  await till.open('/pos');
  await till.page.locator('.till ::-p-text(Burger)').click();
  await till.page.waitForSelector('.cart-pay:enabled');
  // A second place that sells gives the shop another outlet while the till has a burger in its
  // cart.
  await kitchen.ask('inventory.saveWarehouse', { code: 'BAR', name: 'Bar', purpose: 'selling' });

  const { outlets = [] } = (await kitchen.ask('auth.session')).session!;
  // The switch comes from the other window, without a question at the till. There the sale has to
  // be in the cart again afterwards.
  await kitchen.ask('auth.switchOutlet', { outlet_id: outlets[0]!.id });
  await till.sees('The sale that you left is in the cart again');
  await till.page.waitForSelector('.cart-pay:enabled');

  await till.page.click('.account-trigger');
  await till.press('Bar');
  await till.sees('1 item is in the cart and will be removed.');
  // The question about the cart takes the place of the list of outlets, so the two don't stand
  // open together.
  expect(await till.page.$('.outlet-choices')).toBeNull();
  await till.press('Leave');
  await till.page.waitForSelector('.account-trigger[aria-expanded=false]');
  // After "Leave" the cart is empty, which the disabled pay button shows. The session must then
  // name an outlet by its number.
  await till.page.waitForSelector('.cart-pay:disabled');
  expect((await till.ask('auth.session')).session).toMatchObject({ outlet_id: expect.any(Number) });
});

test('what somebody counted is saved when they are signed out among the shelves', async () => {
  await till.signIn();
  await till.open('/products');
  await till.press('Select Burger');
  await till.press('Count');
  await till.press('Start');
  await till.press('At the shelves, now');
  // The figure is typed and no button is pressed after it, so whatever the count holds later was
  // saved by the sign-out.
  await till.fill('Counted: Burger', '9000');
  await passMinutes(till, 6);
  await till.sees('Signed out');
  await till.signIn();
  const { rows } = await till.ask('inventory.counts', {});
  const { items } = await till.ask('inventory.getCount', { id: rows[0]!.id });
  // One line is expected, since only the burger was selected. The list must match in length too,
  // so an extra line would fail.
  expect(items).toMatchObject([{ name: 'Burger', counted_quantity: 9000 }]);
});

test('a half-filled form comes back to whoever typed it, and to nobody else', async () => {
  const newCustomer = async (person = 'Ada Owner') => {
    await till.page.waitForSelector(`.account-trigger[title="${person}"]`);
    // Somebody else than the last person is first taken to the start page.
    const isThere = `location.hash = '#/customers', document.body.innerText.includes('New guest')`;
    // The expression is run again at each poll: it sets the address first and then looks for the
    // button. If the start page overtakes one attempt, the next one half a second later goes to
    // the customers again.
    await till.page.waitForFunction(isThere, { polling: 500 });
    await till.press('New guest');
    await till.page.waitForSelector('::-p-aria(Table by the window)');
  };
  // Keeps the values that contain a letter from a to z. Empty fields and those with bare numbers
  // drop out, so an untouched form gives an empty list.
  const typed = () =>
    till.page.$$eval('.sheet input', (fields) =>
      fields.map(({ value }) => value).filter((text) => /[a-z]/i.test(text)),
    );
  await till.signIn();
  // A field that the shop has defined itself has to be kept like the built-in name, so both are
  // filled in below.
  await till.ask('customFields.saveDefinition', {
    module: 'customers',
    label: 'Table by the window',
    field_type: 'text',
  });
  const leaveIdle = async () => {
    await passMinutes(till, 6);
    await till.page.waitForSelector('::-p-aria(Sign in)');
    await till.signIn('manager');
  };
  // The owner loses the form in two ways: signed out by the clock, or replaced by a manager who
  // signs in at the kitchen's window. Each round ends with the owner signed in, as the next one
  // needs.
  for (const giveWay of [leaveIdle, () => kitchen.signIn('manager')]) {
    await newCustomer();
    await till.fill('Name *', 'Ngozi');
    await till.fill('Table by the window', 'always');
    await giveWay();
    await newCustomer('Musa Manager');
    expect(await typed()).toEqual([]);
    await till.press('Cancel');
    await till.signIn();
    await newCustomer();
    // Polled, because the form can be there a moment before the kept values are filled in.
    await expect.poll(typed, { timeout: 5000 }).toEqual(['Ngozi', 'always']);
    await till.press('Cancel');
    await newCustomer();
    // Cancelling has thrown the kept values away, so the same person now gets an empty form.
    expect(await typed()).toEqual([]);
    await till.press('Cancel');
  }
});

test('a page that is opened in the moment of a sign-in leaves no window empty', async () => {
  await till.signIn('manager');
  await arrives('Musa Manager');
  await till.page.evaluate(`location.hash = '#/customers'`);
  await till.sees('New guest');
  // Replaces `replaceState` for a single call. That call puts the real function back, carries out
  // the change and then sets the address to the customers in a microtask, which is directly behind
  // the page's own change and before any timer could run.
  await till.page.evaluate(`{
    const { replaceState } = history;
    history.replaceState = (...change) => {
      history.replaceState = replaceState;
      history.replaceState(...change);
      queueMicrotask(() => (location.hash = '#/customers'));
    };
  }`);
  await till.ask('auth.logout');
  await till.page.waitForSelector('::-p-aria(Sign in)');
  // The owner follows a manager here, so the sign-in leads to the start page while the other
  // address is being set.
  await till.signIn();
  await till.sees(', Ada');
});
