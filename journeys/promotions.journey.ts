/*
 * Creates, changes and redeems promotions in a browser window, then checks what was stored or what
 * the cart shows. The tests share one shop and window and run in the order they are written. The
 * first expects its promotion to be the only one in the list, so it has to stay first. Amounts are
 * typed and shown in whole currency units but stored in hundredths, so 700 is $7.00.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['promotions'] });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a new promotion is refused at its field, then saved with its days and dates', async () => {
  await till.open('/promotions');
  await till.press('Create a promotion');
  await till.fill('Name *', 'Weekend');
  await till.fill('Percent off', '120');
  // Sunday is pressed before Saturday and yet '6,7' is stored: days count from Monday as 1 and are
  // kept in order.
  await till.press('Sun');
  await till.press('Sat');
  await till.fill('Ends', '2030-05-31');
  await till.press('Save');
  await till.sees('A percentage cannot exceed 100.');
  await till.fill('Percent off', '12.5');
  await till.press('Save');
  await till.sees('Promotion saved');
  expect(await till.ask('promotions.list')).toMatchObject([
    { value: 12.5, days_of_week: '6,7', starts_at: null, ends_at: '2030-05-31' },
  ]);
});

test('pausing a promotion keeps its amount and the targets that the form does not show', async () => {
  const { id: product_id } = await till.ask('products.save', {
    name: 'Honey',
    cost_price: 400,
    selling_price: 700,
  });
  const stored = {
    name: 'Honey week',
    kind: 'fixed',
    value: 250,
    product_id,
    customer_tier: 'gold',
  } as const;
  await till.ask('promotions.save', stored);
  await till.open('/promotions');
  await till.press('Open Honey week');
  await till.choose('Status', '0');
  await till.press('Save');
  await till.sees('Promotion saved');
  // The product and the tier come back unchanged although only the status was touched. The amount
  // of 250 must also survive its way through the form.
  expect((await till.ask('promotions.list'))[0]).toMatchObject({ ...stored, is_active: 0 });
});

test('two for one is limited to one product', async () => {
  const { id: product_id } = await till.ask('products.save', {
    name: 'Cola',
    cost_price: 90,
    selling_price: 150,
  });
  await till.open('/promotions');
  await till.press('New promotion');
  await till.fill('Name *', 'Cola week');
  await till.choose('Type', 'buy_x_get_y');
  await till.fill('Number to buy *', '2');
  await till.fill('Number free *', '1');
  await till.choose('Search or scan a product', 'cola');
  await till.page.locator('[role=option] ::-p-text(Cola)').click();
  await till.press('Save');
  await till.sees('Promotion saved');
  // The list holds promotions of the earlier tests by now, so this looks for one entry among them.
  expect(await till.ask('promotions.list')).toContainEqual(
    expect.objectContaining({ name: 'Cola week', kind: 'buy_x_get_y', product_id }),
  );
});

test('a cashier takes a coupon in the layouts for touch screens', async () => {
  await till.ask('products.save', { name: 'Tea', cost_price: 400, selling_price: 700, opening_stock: 5 });
  await till.ask('promotions.save', { name: 'Gala', kind: 'coupon', value: 50, coupon_code: 'GALA' });
  await till.signIn('cashier');
  // Opened once, as the shift serves both layouts.
  await till.ask('cash.openShift', { opening_float: 0 });
  for (const till_layout of ['counter', 'keypad'] as const) {
    // The cashier's turn is interrupted to change the layout under the default sign-in, then the
    // cashier returns.
    await till.signIn();
    await till.ask('settings.update', { pos: { till_layout } });
    await till.signIn('cashier');
    await till.open('/pos');
    await till.page.waitForSelector('.till-curtain', { hidden: true });
    await till.page.locator('.tile[title=Tea]').click();
    await till.page.locator('.cart-line-actions button:enabled::-p-text(Discount)').click();
    // Typed in small letters although the code is stored as GALA.
    await till.fill('Coupon code', 'gala');
    await till.press('Use coupon');
    await till.sees('GALA applied');
    await till.sees('already takes $3.50 off this line');
    await till.page.keyboard.press('Escape');
    // Half of 700 is taken off, so 350 is left to pay.
    await till.page.locator('.cart-pay strong::-p-text($3.50)').wait();
    // The cart has to be empty again before the next layout, or its total would include this tea.
    await till.press('Void sale');
    await till.press('Void');
    await till.page.locator('.cart-pay strong::-p-text($0.00)').wait();
  }
});
