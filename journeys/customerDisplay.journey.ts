/*
 * Plays sales to a customer display and checks what the customer gets to read. The till window
 * pushes states with display.push, and the second window, opened from the settings by the first
 * test, has to follow them. Later tests rely on that same display window and on the till having
 * been left on the POS settings page, so their order matters. Amounts are pushed in hundredths and
 * shown as dollars.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let display: TestWindow;
beforeAll(async () => {
  shop = openShop();
  program = await startProgram({ shop });
  till = await program.window();
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Reads the text at once without waiting, so a call belongs after a sees that proves the new state
 * has arrived.
 */
const displayed = () => display.page.$eval('main', (main) => main.textContent);
/**
 * An img element alone proves nothing; a width above 0 means that its picture was loaded and
 * decoded.
 */
const pictureShown = (view: string) =>
  display.page.waitForFunction(`document.querySelector('.${view} img')?.naturalWidth > 0`);

/**
 * The changed mark disappears once the form has nothing unsaved, so what follows can count on the
 * new settings.
 */
async function saveDisplayCard() {
  await till.page.locator('.settings-card:last-child > footer [type=submit]:not([aria-disabled])').click();
  await till.page.waitForSelector('form[data-changed]', { hidden: true });
}

test('opened in the middle of a sale it shows the cart, then the change', async () => {
  // Pushed before the display exists, so the window has to catch up with a state it never saw
  // arrive. The line totals already have the discount taken off: 250 + 700 = 950.
  await till.ask('display.push', {
    state: 'cart',
    customer: 'Amara Obi',
    lines: [
      { name: 'Bread', quantity: 1, discount: 0, total: 250 },
      { name: 'Apples', quantity: 2.5, discount: 50, total: 700 },
    ],
    discount: 50,
    tax: 0,
    total: 950,
  });
  await till.open('/settings/pos');
  await till.press('Open display');
  display = await program.window('Customer Display');
  await display.sees('Serving Amara Obi');
  // textContent runs the pieces together without spaces. A quantity of 1 is not written out, and a
  // tax of 0 leaves no line between the saving and the total.
  expect(await displayed()).toContain(
    ['Bread$2.50', 'Apples× 2.5−$0.50$7.00', 'You save$0.50', 'Total$9.50'].join(''),
  );

  await till.ask('display.push', { state: 'paid', total: 950, paid: 2000, change: 1050 });
  await display.sees('Your change $10.50');
  // With no change to give, the display names the amount paid instead and must not mention change.
  await till.ask('display.push', { state: 'paid', total: 950, change: 0 });
  await display.sees('Paid $9.50');
  expect(await displayed()).not.toContain('change');
});

test('the next person’s customers see nothing of the last sale', async () => {
  const lines = [{ name: 'Bread', quantity: 1, total: 250 }];
  await till.ask('display.push', { state: 'cart', customer: 'Amara Obi', lines, total: 250 });
  await display.sees('Serving Amara Obi');
  await till.ask('auth.logout');
  await display.sees('Your items will show here');
  expect(await displayed()).not.toContain('Amara');
  // The next test starts on this settings page, which needs somebody signed in again.
  await till.signIn();
  await till.open('/settings/pos');
});

test('the slide show starts when the till is quiet, skips a broken video and gives way to the next sale', async () => {
  // Two different failures: the first file has bytes but can't be played, the second has none. The
  // empty one is refused on upload; the broken one is accepted and has to be passed over during
  // the show.
  const [video, empty] = [join(program.userData, 'broken.webm'), join(program.userData, 'empty.mp4')];
  writeFileSync(video, 'not a video');
  writeFileSync(empty, '');
  const picture = await till.screenshot('till-settings');
  await (await till.page.$('input[type=file]'))?.uploadFile(video, empty, picture);
  await till.sees('Could not add empty.mp4');
  await till.sees('broken.webm');
  await till.fill('Start the slide show after (seconds)', '1');
  await saveDisplayCard();
  expect((await till.ask('app.bootstrap')).settings.pos.customer_display).toMatchObject({
    idle_seconds: 1,
    media: [{ kind: 'video' }, { kind: 'image' }],
  });

  // A cart without lines counts as a quiet till, so the slides are due after the one second set
  // above.
  await till.ask('display.push', { state: 'cart', lines: [] });
  await pictureShown('slides');
  await till.ask('display.push', {
    state: 'cart',
    lines: [{ name: 'Milk', quantity: 1, total: 120 }],
    total: 120,
  });
  await display.sees('Milk');
});

test('in mirror mode it shows the till’s own window', async () => {
  await till.press('The till’s screen');
  await saveDisplayCard();
  await pictureShown('mirror');
});
