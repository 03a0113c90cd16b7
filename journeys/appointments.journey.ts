/*
 * Takes a salon's bookings through the program's window, from the diary to the till, and checks
 * the stored result with requests to the main process. Amounts are kept in hundredths, so 4500
 * shows as $45.00. The tests share one shop, one program and one window and run in order: each
 * starts with the user whom the one before left signed in, and with the products and bookings made
 * so far.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { addDays } from '../shared/days.ts';
import { chargeAtTillPath } from '../shared/tradeWork/tradeWork.ts';
import { payAtTill } from './atTheTill.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;
let stylist: number;

beforeAll(async () => {
  shop = openShop({ type: 'salon' });
  const till = tillOf(shop);
  // The manager plays the stylist, both in the diary and where the commission is counted.
  stylist = till.personId('manager');
  // Only the owner gets a shift here. The cashier's is opened in the last test, which is the first
  // to sell as the cashier.
  await till.openShifts(['owner']);
  await till.product({ name: 'Locks', product_type: 'service', selling_price: 6000 });
  const braids = await till.product({ name: 'Braids', product_type: 'service', selling_price: 4500 });
  const group_id = await shop.call('customerGroups.save', { name: 'Regulars' });
  // Amina's group pays 4000 for braids where others pay 4500, so the price shows whether the
  // booking knows who she is.
  await shop.call('customerGroups.setPrices', { product_id: braids.id, prices: [{ group_id, price: 4000 }] });
  await till.customer({ name: 'Amina', phone: '0801234567', customer_group_id: group_id });
  const earlier = { customer_name: 'Bola', service: 'Trim', staff_user_id: stylist };
  // The test may run past midnight.
  for (const day of [today(), addDays(today(), 1)])
    await shop.call('appointments.save', { ...earlier, starts_at: `${day}T09:45:00` });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn('owner');
});
afterAll(async () => {
  // The setup may have failed half-way, so either may be unset. The program goes first, as it
  // works on the shop.
  await program?.close();
  shop?.close();
});

test('a booking is refused while the stylist is busy, takes another time, and goes from the diary to the bill', async () => {
  const day = today();
  await window.open('/appointments?new=1');
  // The dialog is ready once its first field has the focus. Keys typed earlier would go elsewhere.
  await window.page.waitForSelector('[role=dialog] [role=combobox]:focus');
  // On the phone they say what they want before who they are.
  await window.page.locator('[role=dialog] [placeholder^="Choose a service"]').click();
  // No customer is chosen yet, so the list offers the ordinary price. Choosing Amina below has to
  // bring it down to 40.00.
  await window.page.locator('[role=option]::-p-text(Braids · $45.00)').click();
  await window.page.locator('[role=dialog] [role=combobox]').click();
  await window.page.keyboard.type('ami');
  await window.page.locator('[role=option]::-p-text(Amina)').click();
  await window.page.waitForSelector('[role=dialog] input[value="40.00"]');
  await window.choose('With', String(stylist));
  // The time has not been touched: the refusal counts on the one the dialog suggests running into
  // Bola's 09:45.
  await window.press('Book');
  await window.sees('That time is taken: Bola is booked then');
  await window.fill('Time *', '14:30');
  await window.press('Book');
  await window.sees('Amina is booked at 14:30');

  await window.page.locator('button[aria-label="Change: Amina"]').click();
  await window.choose('With', '');
  await window.press('Save');
  await window.sees('Amina is booked at 14:30');
  // Bola at 09:45 comes first and is skipped. Without a stylist the booking still keeps the
  // group's price of 4000.
  const [, amina] = await window.ask('appointments.day', { day });
  expect(amina).toMatchObject({ customer_name: 'Amina', staff_user_id: null, price: 4000 });

  // A cell with one button has that button's name, so `press` would click the cell.
  const step = (name: string) => window.page.locator(`button[aria-label="${name}: Amina"]`).click();
  await step('Arrived');
  await step('Done');
  // The buttons move when the next one appears, and a click meant for "Change" would hit it.
  await window.page.waitForSelector('button[aria-label="Charge at till: Amina"]');
  // In the chair she wanted something else, and it took longer.
  await step('Change');
  const service = await window.page.waitForSelector('[role=dialog] [placeholder^="Choose a service"]');
  // Three clicks select the whole text, so what is typed replaces "Braids" and is not added to it.
  await service!.click({ count: 3 });
  await window.page.keyboard.type('Loc');
  await window.page.locator('[role=option]::-p-text(Locks · $60.00)').click();
  // Picking a service sets its price. Waiting for the 60.00 keeps it from arriving after the 50
  // typed below and overwriting it.
  await window.page.waitForSelector('[role=dialog] input[value="60.00"]');
  await window.fill('Price', '50');
  await window.press('Save');
  await window.sees('$50.00');
  await step('Charge at till');
  // The till has to ask for the 50.00 agreed in the diary, not for the 60.00 of the product.
  await payAtTill(window, '$50.00', 'sale');
  await window.open('/appointments');
  await window.sees('$50.00 · Paid');
  // An array must match in length too, so this also proves that the changes and the sale added no
  // further booking.
  expect(await window.ask('appointments.day', { day })).toMatchObject([
    { customer_name: 'Bola' },
    { customer_name: 'Amina', phone: '0801234567', status: 'done' },
  ]);
});

test('a service whose name is typed to the end costs what it costs', async () => {
  await window.open('/appointments?new=1');
  await window.page.waitForSelector('[role=dialog] [role=combobox]:focus');
  await window.page.keyboard.type('Zoe');
  await window.page.locator('[role=dialog] [placeholder^="Choose a service"]').click();
  // No option is picked here. The name alone, in small letters, has to find Locks and its 6000.
  await window.page.keyboard.type('locks');
  await window.fill('Time *', '17:00');
  await window.press('Book');
  await window.sees('Zoe is booked at 17:00');
  // The day comes in order of time, and 17:00 is the latest so far, after 09:45 and 14:30. It is
  // asked anew at each call, so the second check sees the change.
  const booked = async () => (await window.ask('appointments.day', { day: today() })).at(-1);
  expect(await booked()).toMatchObject({ price: 6000 });

  // Pasted over a service that was picked, the other one comes in one go.
  await window.page.locator('button[aria-label="Change: Zoe"]').click();
  await window.page.locator('[role=dialog] [placeholder^="Choose a service"]').click({ count: 3 });
  // Puts in the whole word as one input without any key presses, as pasting does.
  await window.page.keyboard.sendCharacter('Braids');
  await window.press('Save');
  await window.sees('Zoe is booked at 17:00');
  expect(await booked()).toMatchObject({ service: 'Braids', price: 4500 });
});

test('a receptionist at the till goes back to the diary when somebody calls', async () => {
  await window.signIn('cashier');
  await window.open('/pos');
  await window.press('Leave the till');
  await window.sees('Who is coming, when, and who will see them.');
  // The next test sells as the owner, whose shift is open since the setup.
  await window.signIn('owner');
});

test('what a walk-in has done counts for whoever served them', async () => {
  // A rate in per cent: 40 of the 4500 sold below makes 1800.
  await window.ask('staff.setCommission', { user_id: stylist, rate: 40 });
  await window.open('/pos');
  await window.sees('in the drawer');
  await window.page.keyboard.press('F1');
  await window.page.keyboard.type('Braids');
  await window.page.keyboard.press('Enter');
  await window.page.locator('.cart-line-main').click();
  // The owner is at the till, so without this choice nothing would tie the sale to the stylist.
  await window.choose('Counts for', String(stylist));
  await window.press('Done');
  await payAtTill(window, '$45.00', 'sale');
  // Starts a day early, in case midnight falls between the sale and this question.
  const period = { from: addDays(today(), -1), to: today() };
  const [earned] = await window.ask('staff.commission', period);
  // The 5000 from the first test is not among the 4500: that booking had no stylist any more.
  expect(earned).toMatchObject({ user_id: stylist, sold: 4500, commission: 1800 });
});

test('what the salon adds can be booked and sold at once, also what it adds in a quote', async () => {
  await window.open('/products?new=1');
  // Neither this product nor the one from the quote is said to be a service, yet both have to turn
  // up among the services below.
  await window.fill('Name *', 'Beard trim');
  await window.fill('Selling price', '30');
  await window.press('Save');
  await window.sees('Product added');

  await window.open('/invoices');
  await window.press('New quote');
  await window.page.locator('[role=dialog] [placeholder^="Search by name"]').fill('Wedding make-up');
  await window.page.locator('[role=option]::-p-text(Create product)').click();
  await window.press('Create and use');
  await window.sees('Wedding make-up created');
  const offered = await window.ask('appointments.services');
  // The whole list in alphabetical order, so a product that any earlier test left behind would
  // show here.
  expect(offered.map(({ name }) => name)).toEqual(['Beard trim', 'Braids', 'Locks', 'Wedding make-up']);
});

test('a receptionist takes a coupon for what was booked, in each layout of the till', async () => {
  await window.signIn('owner');
  await window.ask('promotions.save', { name: 'Open day', kind: 'coupon', value: 50, coupon_code: 'OPEN' });
  const booking = {
    customer_name: 'Ngozi',
    service: 'Braids',
    price: 4500,
    starts_at: `${today()}T23:00:00`,
  };
  const id = await window.ask('appointments.save', booking);
  await window.signIn('cashier');
  await window.ask('cash.openShift', { opening_float: 0 });
  // Only the owner changes the layout and only the cashier sells, hence the two sign-ins in each
  // round.
  for (const till_layout of ['classic', 'counter'] as const) {
    await window.signIn('owner');
    await window.ask('settings.update', { pos: { till_layout } });
    await window.signIn('cashier');
    await window.open(chargeAtTillPath('appointment', id, 'charge'));
    await window.page.waitForSelector('.till-curtain', { hidden: true });
    // The coupon field belongs to the line of the cart. The classic layout opens it with one
    // click, the counter needs a second one on the line's own button.
    await window.page.locator(till_layout === 'classic' ? '.cart-line-main' : '.cart-words').click();
    if (till_layout === 'counter') await window.page.locator('.cart-line-actions button').click();
    // The code was saved as "OPEN"; small letters have to do.
    await window.fill('Coupon code', 'open');
    await window.press('Use coupon');
    await window.sees('OPEN applied');
    await window.press('Done');
    // The coupon takes 50 per cent: half of $45.00 is $22.50.
    await window.page.locator('.cart-pay strong::-p-text($22.50)').wait();
    // Voiding leaves the booking unpaid, so the second round can bring the same one to the till
    // again.
    await window.press('Void sale');
    await window.press('Void');
    await window.page.locator('.cart-pay strong::-p-text($0.00)').wait();
  }
});
