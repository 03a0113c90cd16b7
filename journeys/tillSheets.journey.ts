/*
 * Works the till's sheets by finger and by keyboard in a small touch window, and checks the
 * outcome mostly by holding the cart and reading it back from the main process. All tests share
 * one shop, so they depend on their order: the first opens the register, later ones meet the
 * carts, the custom field and the currency that earlier ones left behind. Before each test the
 * till page is opened anew. `tap` sends true touch events and also checks the size of each button,
 * while `keys` goes to whatever has the focus.
 */
import { statSync } from 'node:fs';
import { join } from 'node:path';
import type { BoundingBox, CDPSession, KeyInput } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { stockKeeperOf } from '../main/testing/stockKeeper.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let touch: CDPSession;
beforeAll(async () => {
  shop = openShop();
  await shop.call('settings.update', {
    extra_business_types: ['cafe', 'phone_repair'],
    modules: { serials: true, layby: true, restaurant: true, accounting: true },
  });
  const { product, customer } = tillOf(shop);
  await customer({ name: 'Amara Obi' });
  const shirt = await product({ name: 'Shirt', selling_price: 1250, opening_stock: 0 });
  // The shirt itself has no stock; the five pieces of each size belong to its variants.
  for (const name of ['Large', 'Small']) {
    await shop.call('products.saveVariant', { product_id: shirt.id, name, opening_stock: 5 });
  }
  const phone = await product({
    name: 'Phone',
    selling_price: 20_000,
    track_serials: true,
    opening_stock: 3,
  });
  await shop.call('serials.register', { product_id: phone.id, serials: ['AB12', 'AB13', 'AB14'] });
  // Somebody has carried it over without a transfer, and it can be typed or scanned.
  const elsewhere = stockKeeperOf(shop).addWarehouse('Cellar');
  // The row is changed directly, so that AB12 lies in another warehouse than the till sells from
  // while no transfer is on record. The keyboard test then types it.
  shop.db.prepare(`UPDATE product_serials SET warehouse_id = ? WHERE serial = 'AB12'`).run(elsewhere);
  const charger = await product({ name: 'Charger', track_serials: true });
  await shop.call('serials.register', { product_id: charger.id, serials: ['CH1', 'CH2'] });
  // Both parts of the kit carry serial numbers, so a single kit in the cart needs two of them, one
  // for the phone and one for the charger.
  await product({
    name: 'Travel kit',
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items: [phone, charger].map(({ id }) => ({ component_product_id: id, quantity: 1 })),
  });
  await product({ name: 'Mug', selling_price: 500, allow_price_override: true });
  const coffee = await product({ name: 'Coffee', selling_price: 300 });
  // Exactly one size must be chosen and Regular is preset, so the keyboard test has to move away
  // from it to show that its choice counts.
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Size',
    min_select: 1,
    max_select: 1,
    options: [
      { name: 'Regular', price: 0, is_default: true },
      { name: 'Big', price: 50 },
    ],
    product_ids: [coffee.id],
  });
  program = await startProgram({ shop });
  await signIn();
});
/**
 * Sets the shared `till` and `touch`, which belong to one window. After the power cut it runs
 * again, because the old page and its touch session are gone by then.
 */
async function signIn() {
  till = await program.window();
  await till.page.setViewport({ width: 1024, height: 640, hasTouch: true });
  touch = await till.page.createCDPSession();
  await till.signIn();
}
/** A tap on the curtain in front of the till would be lost. */
async function openTill() {
  // The tiles must be there and the curtain gone before a test may tap. Tests also call this in
  // their middle, to have the till open with settings or fields that were changed meanwhile.
  await till.open('/pos');
  await till.page.waitForSelector('.tile');
  await till.page.waitForSelector('.till-curtain', { hidden: true });
}
beforeEach(openTill);
afterAll(async () => {
  await program?.close();
  shop?.close();
});

async function keys(...pressed: KeyInput[]) {
  for (const key of pressed) await till.page.keyboard.press(key);
}

/** Waits until the control with the focus has this name or text. */
const focusOn = (name: string) =>
  expect
    .poll(
      () => till.page.evaluate('document.activeElement.ariaLabel ?? document.activeElement.textContent'),
      {
        timeout: 20_000,
      },
    )
    .toContain(name);

/** A finger on the button of the topmost sheet that begins with this text. It must be in sight, 44 px high and at rest. */
async function tap(text: string) {
  // The script is polled until it returns a rectangle. It gives null while the topmost sheet is
  // still animated, then skips buttons that are disabled or lie in an inert layer. The position is
  // remembered on `window` and counts only when two polls in a row find the same one, so a button
  // that still moves is not tapped where it no longer is. The match is by beginning: `1` would
  // also fit a button called `10%`, and the first in the document wins.
  const place = await till.page.waitForFunction(`
    (() => {
      if (document.querySelector('.sheet-layer:not([inert]) .sheet')?.getAnimations().length) return null;
      const place = [...document.querySelectorAll('button:enabled')]
        .find((one) => !one.closest('[inert]') && (one.ariaLabel ?? one.textContent).startsWith(${JSON.stringify(text)}))
        ?.getBoundingClientRect().toJSON();
      const before = window.placeBefore;
      window.placeBefore = JSON.stringify(place);
      return window.placeBefore === before && place;
    })()`);
  const { x, y, width, height } = (await place.jsonValue()) as BoundingBox;
  // The smaller side is measured, so a button that is high enough but too narrow fails as well.
  // The text is passed along to name the button in the failure.
  expect(Math.round(Math.min(width, height)), text).toBeGreaterThanOrEqual(44);
  const point = { x: x + width / 2, y: y + height / 2 };
  // Both at once: on a busy computer, a finger that is lifted later counts as a long press.
  await Promise.all([
    touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] }),
    touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
  ]);
}

/**
 * Also fulfilled at once when no sheet is open, so it can be called without knowing.
 */
const sheetCloses = () => till.page.waitForSelector('.sheet-layer', { hidden: true });
const addTile = (name: string) => till.page.locator(`.tile:enabled ::-p-text(${name})`).click();

/** Holds the cart, to read it as the main process got it. */
async function heldLines() {
  // An open sheet makes the cart's own buttons inert, and `tap` would wait for Hold in vain.
  await sheetCloses();
  // Earlier tests leave their held carts behind, so the count has to grow by one rather than reach
  // a fixed number.
  const before = (await till.ask('sales.heldList', {})).length;
  await tap('Hold');
  await expect.poll(() => till.ask('sales.heldList', {}), { timeout: 20_000 }).toHaveLength(before + 1);
  // The newest cart comes first in the list. Its lines are stored as JSON text and are parsed here
  // for the comparison.
  const [held] = await till.ask('sales.heldList', {});
  return { ...held, lines: JSON.parse(held!.cart_json) };
}

test('by finger: the register is opened, and cash is taken out', async () => {
  await tap('Open shift');
  // The digits give an opening float of $100.00. The last `Open shift` is the button inside the
  // sheet.
  for (const key of ['1', '0', '0', 'Open shift']) await tap(key);
  await sheetCloses();
  await tap('Shift');
  for (const key of ['Cash out', '1', '2', '.', '5', 'To the owner', 'Record cash out']) await tap(key);
  await till.press('Record');
  // $100.00 in the drawer less the $12.50 taken out.
  await till.sees('$87.50');
  expect((await till.ask('cash.currentShift')).report?.movements).toContainEqual(
    expect.objectContaining({ kind: 'cash_out', amount: 1250, reason: 'To the owner' }),
  );
  const accounts = await till.ask('accounting.trialBalance');
  // Only the withdrawal shows in this account: the balance is -1250, without the float of 10000.
  expect(accounts.find(({ name }) => name === 'Cash on Hand')).toMatchObject({ balance: -1250 });
});

test('by keyboard: a variant, options, serial numbers and the customer', async () => {
  await addTile('Shirt');
  await focusOn('Large');
  // The focus starts on Large, so one step to the right chooses Small.
  await keys('ArrowRight', 'Enter');
  await sheetCloses();

  await addTile('Phone');
  await till.sees('AB14');
  // Spaces and case are ignored, so ` ab 12 ` is taken as AB12. The second entry is then the same
  // number again and must be refused, not counted twice.
  for (const serial of [' ab 12 ', 'AB12']) await till.page.keyboard.type(`${serial}\n`);
  await till.sees('AB12 is already in this sale.');
  // The arrows walk through the list of numbers and Space ticks one, AB13 as the held cart shows.
  // Tab and Enter then reach and press the button that confirms.
  await keys('ArrowDown', 'ArrowRight', 'Space', 'Tab', 'Enter');
  await sheetCloses();

  await addTile('Coffee');
  await till.sees('Regular');
  await keys('ArrowRight', 'Enter');
  await sheetCloses();

  await keys('F2');
  await focusOn('Search for the customer');
  await till.page.keyboard.type('amar');
  await till.sees('Amara Obi');
  await keys('Enter', 'Enter');

  // Lines are matched in the order in which they were added. The phone line has quantity 2 because
  // two numbers were given, without anybody typing a quantity.
  expect(await heldLines()).toMatchObject({
    customer_name: 'Amara Obi',
    lines: [
      { name: 'Shirt · Small' },
      { quantity: 2, serials: ['AB12', 'AB13'] },
      { modifiers: [{ name: 'Big', price: 50 }] },
    ],
  });
});

test('by finger: a line is changed and discounted, and a give-away needs its reason', async () => {
  await addTile('Shirt');
  await tap('Large');
  await sheetCloses();
  await till.page.locator('button ::-p-text(Shirt · Large)').click();
  for (const key of ['2', 'One more', 'Small', 'Discount', 'Give away']) await tap(key);
  // Two, one more, and the change to Small leave three shirts at $12.50, which makes $37.50. The
  // button stays disabled until a reason is chosen.
  await till.page.waitForSelector('.sheet-footer .primary:disabled ::-p-text(Give away $37.50)');
  // What is typed replaces a suggestion.
  for (const key of ['Percent', '10%', '3', '3', 'Damaged', 'Take $12.38 off']) await tap(key);

  // The typed 33 has replaced the suggested 10. Of $37.50 that is $12.375, shown on the button as
  // $12.38, while the line keeps the percentage.
  expect((await heldLines()).lines).toMatchObject([
    { name: 'Shirt · Small', quantity: 3, discount_percent: 33, discount_reason: 'Damaged' },
  ]);
});

test('by finger: a product whose price may change is sold at the price that was typed', async () => {
  await addTile('Mug');
  await till.page.locator('.cart-line-main ::-p-text(Mug)').click();
  for (const key of ['Price', '7', '.', '5', 'Save']) await tap(key);
  expect((await heldLines()).lines).toMatchObject([{ name: 'Mug', unit_price: 750 }]);
});

test('a set asks for the number of each product in it before it is paid', async () => {
  await addTile('Travel kit');
  // Pay asks for the phone's number first and for the charger's next, each with its own
  // confirmation. AB13 is still on offer although an earlier held cart lists it.
  for (const key of ['Pay', 'AB13', 'Add 1 unit', 'CH2', 'Add 1 unit']) await tap(key);
  await till.sees('Exact');
  // Leaves the payment without paying, and the numbers chosen on the way must stay on the line.
  await keys('Escape');
  expect((await heldLines()).lines).toMatchObject([{ name: 'Travel kit', serials: ['AB13', 'CH2'] }]);
});

test('a new customer lays goods by; the whole price is no deposit', async () => {
  await addTile('Shirt');
  await tap('Large');
  await sheetCloses();
  await keys('F2');
  await focusOn('Search for the customer');
  await till.page.keyboard.type('Kofi');
  await tap('New');
  await tap('Save and choose');
  await sheetCloses();

  await tap('Held');
  await tap('Start a lay-by');
  // A deposit equal to the price of $12.50 is answered with a hint, and the amount has to be
  // lowered before the lay-by can start.
  await till.fill('Deposit', '12.50');
  await till.sees('That pays for the goods in full');
  await till.fill('Deposit', '5');
  await tap('Card');
  await tap('Take $5.00 deposit');
  await till.press('Take payment');
  await sheetCloses();

  await tap('Held');
  await till.sees('Lay-by · $5.00 of $12.50 paid');
  const [kofis] = await till.ask('sales.heldList', {});
  expect(kofis).toMatchObject({ customer_name: 'Kofi', paid: 500 });
  const { id: payment_method_id } = (await till.ask('settings.listPaymentMethods')).find(
    ({ code }) => code === 'card',
  )!;
  // Paid past the window, while its sheet is open: the row must go from $5.00 to $7.00 without
  // being opened again.
  await till.ask('layby.pay', { id: kofis!.id, amount: 200, payment_method_id });
  await till.sees('Lay-by · $7.00 of $12.50 paid');
  await till.page.locator('.sheet-row button ::-p-text(Pay)').click();
  // Voiding the $2.00 brings the lay-by back to $5.00 paid, which is read from a freshly opened
  // list.
  await till.press('Void payment $2.00');
  await till.press('Void payment');
  await till.sees('Payment voided');
  await keys('Escape');
  await sheetCloses();
  await tap('Held');
  await till.sees('Lay-by · $5.00 of $12.50 paid');
  await tap('Collect');
  // What is left to collect: $12.50 less the $5.00 deposit.
  await till.page.locator('.cart-pay ::-p-text($7.50)').wait();
});

/**
 * Expects the payment sheet with an amount that covers the total. Space presses the confirming
 * button by its focus alone, and Enter leaves the finished sale, so both also check where the
 * focus lands.
 */
async function completeSale() {
  await tap('Complete sale');
  await till.sees('Confirm payment');
  await keys('Space');
  await till.sees('Sale complete');
  await keys('Enter');
  await sheetCloses();
}

test('a custom field that is deleted or added meanwhile does not hold up the open sale', async () => {
  // The same definition is saved twice, once to be deleted under an open sale and once to appear
  // in one.
  const field = {
    module: 'sales',
    label: 'Table tent',
    field_type: 'text',
    config: { required: true },
  } as const;
  const { uuid } = await till.ask('customFields.saveDefinition', field);
  await openTill();
  await addTile('Mug');
  // The open till still knows the field as required, yet the sale must go through without it.
  await till.ask('customFields.deleteDefinition', { uuid });
  await tap('Pay');
  await tap('Exact');
  await completeSale();

  await addTile('Mug');
  await tap('Pay');
  await tap('Exact');
  // Added while the payment is already open, and it has to be filled in before the sale completes.
  // The field stays from here on, which is why the next test fills it in too.
  await till.ask('customFields.saveDefinition', field);
  await till.fill('Table tent *', '7');
  await completeSale();
});

test('a power cut takes neither the cart nor what was paid on it', async () => {
  await addTile('Mug');
  await tap('Pay');
  await tap('Exact');
  // They have only a part of it.
  await tap('2');
  // Undefined as long as the file does not exist, so that polling can wait for it instead of
  // failing.
  const savedAt = () => statSync(join(program.userData, 'carts.dat'), { throwIfNoEntry: false })?.mtimeMs;
  await expect.poll(savedAt, { timeout: 20_000 }).toBeDefined();
  const before = savedAt();
  await tap('Add part payment');
  await till.sees('$2.00 paid of $5.00');
  await expect
    .poll(() => till.ask('display.current'), { timeout: 20_000 })
    .toMatchObject({ total: 500, paid_earlier: 200 });
  // The power may be cut only after the part payment has reached the file. A changed time of
  // writing shows that; without this wait the test would depend on luck.
  await expect.poll(savedAt, { timeout: 20_000 }).not.toBe(before);

  await program.cutPower();
  await signIn();
  await openTill();
  await till.sees('$2.00 paid of $5.00');
  await till.fill('Table tent *', '8');
  // Exact now means the remaining $3.00, as $2.00 of the $5.00 were paid before the cut.
  await tap('Exact');
  await completeSale();
});

test('in a currency without decimals, a point typed into an amount only groups its thousands', async () => {
  // This changes the shared shop for good, and the dollar amounts in the tests above would no
  // longer fit. So it stays last.
  await till.ask('settings.update', { locale: 'vi-VN', currency_symbol: '₫', decimal_places: 0 });
  await openTill();
  await tap('Shift');
  await tap('Cash in');
  // With no decimal places the point cannot start a fraction: the amount is 15000 whole units,
  // neither 15 nor 1500000.
  await till.page.keyboard.type('15.000', { delay: 130 });
  await till.sees('₫15.000');
  await tap('Extra change');
  await tap('Record cash in');
  await till.press('Record');
  await expect
    .poll(async () => (await till.ask('cash.currentShift')).report?.movements, { timeout: 20_000 })
    .toContainEqual(expect.objectContaining({ kind: 'cash_in', amount: 15_000 }));
});
