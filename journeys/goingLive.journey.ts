/*
 * Follows one business from an empty program through set-up, deletion and reset, and then a second
 * one that syncs between two computers. The tests must run in their order: the sample data of the
 * first is what the next ones delete from and clear, and the reset of everything needs the
 * business name and password from the set-up. Numbers are read by asking the program through its
 * window, while the steps themselves mostly go through the pages. The last test closes the first
 * program and puts another into the same variables, so the clean-up at the end closes whichever is
 * running.
 */
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { SHOP_PASSWORD } from '../main/testing/shop.ts';
import { openSyncedShops } from '../main/testing/syncedShops.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** A newcomer looks around in the sample data, deletes something by mistake, and then goes live. */

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  // No shop is handed over here, so the window opens on the set-up.
  program = await startProgram({ headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(() => program?.close());

const productCount = async () => (await till.ask('products.list', {})).total;
const saleCount = async () => (await till.ask('sales.list', {})).total;

test('the set-up leaves a shop with goods and a week of sales', async () => {
  await till.press('Continue');
  await till.fill('Business name *', 'Corner Shop');
  await till.choose('Currency *', 'USD');
  await till.page.locator('[role=option] ::-p-text(USD)').click();
  // Three more steps are passed with what they suggest.
  for (let step = 0; step < 3; step++) await till.press('Continue');
  await till.fill('Full name *', 'Ada Obi');
  await till.fill('Username *', 'ada');
  await till.fill('Password *', 'open sesame');
  await till.fill('Confirm password *', 'open sesame');
  await till.press('Finish setup');
  await till.page.waitForSelector('.account-trigger');
  // The sample data has 18 products and 19 sales; the later tests count on these same numbers.
  expect([await productCount(), await saleCount()]).toEqual([18, 19]);
});

test('a deleted record is restored, and another is purged', async () => {
  await till.ask('brands.save', { name: 'Acme' });
  await till.ask('brands.delete', { id: 1 });
  await till.open('/settings/deleted');
  await till.press('Restore');
  await till.sees('Acme restored');
  await till.sees('No deleted records');

  // The restored brand has kept its id, so it can be deleted under it again. The page stays open
  // and has to show the new record by itself.
  await till.ask('brands.delete', { id: 1 });
  await till.press('Delete for good');
  await till.fill('Reason *', 'Entered twice');
  await till.page.click('[role=dialog] [type=submit]');
  await till.sees('Acme deleted for good');
  await till.sees('No deleted records');
});

test('the reset clears what was chosen, after a changed plan and a wrong password', async () => {
  await till.open('/settings/data-reset');
  await till.press('Only what I choose');
  for (const group of ['Sales, payments and gift cards', 'Products and catalogue']) await till.press(group);
  await till.press('Review');
  await till.sees('Added: these cannot stay without “Products and catalogue”.');
  await till.press('Continue');

  // Saved after the review, this purchase makes the plan on the screen out of date. Even the right
  // password must then lead to another look at the plan and not to the reset.
  const line = { product_id: 1, quantity: 1, unit_cost: 90 };
  await till.ask('purchasing.save', { supplier_id: 1, warehouse_id: 1, items: [line] });
  await confirm('open sesame');
  await till.sees('More would be deleted now');
  await till.sees('Purchasing');
  await till.press('Continue');

  await confirm('a guess');
  await till.sees('That password is not correct.');
  // The wrong password has deleted nothing.
  expect(await saleCount()).toBe(19);
  // Only the password is typed again; the tick and the phrase are still in place.
  await till.fill('Your password *', 'open sesame');
  await till.page.keyboard.press('Enter');
  await till.sees('The backup from before is at');
  // The wait begins before the press, or a quick reload could be over before anybody waits for it.
  await Promise.all([till.page.waitForNavigation({ waitUntil: 'load' }), till.press('Start fresh')]);
  await till.page.waitForSelector('.account-trigger');
  expect([await productCount(), await saleCount()]).toEqual([0, 0]);
  // Customers were not among the chosen groups, so the four from the sample data are still there.
  expect((await till.ask('customers.list', {})).total).toBe(4);
});

/**
 * Fills in the last step of a reset and sends it with Enter. The label itself holds the name of
 * the business, so this works where that is “Corner Shop”.
 */
async function confirm(password: string) {
  await till.page.locator('::-p-text(I understand that)').click();
  await till.fill('Type “Corner Shop” to confirm *', 'Corner Shop');
  await till.fill('Your password *', password);
  await till.page.keyboard.press('Enter');
}

test('after a reset of everything, the settings load the sample data again', async () => {
  // Asked with no group chosen, just to learn the keys of the groups, which are then all handed to
  // the reset.
  const { groups } = await till.ask('dataReset.preview', { groups: [] });
  const confirmation = { phrase: 'Corner Shop', password: 'open sesame', acknowledged: true };
  // A window that did not confirm the reset itself reloads, possibly before it has the answer.
  await Promise.all([
    till.page.waitForNavigation({ waitUntil: 'load' }),
    till
      .ask('dataReset.perform', { groups: groups.map(({ key }) => key), ...confirmation })
      .catch(() => null),
  ]);
  await till.open('/settings/appearance');
  await till.press('Load sample data');
  await till.sees('made-up products');
  await till.page.locator('[role=dialog] button[type=submit]').click();
  await till.sees('18 products and 19 sales were added.');
  // With goods in the shop again, the offer to load samples has to go.
  await till.page.waitForSelector('::-p-aria(Load sample data)', { hidden: true });
});

test('in a business that syncs, the owner sees the other computer being cleared', async () => {
  const business = await openSyncedShops(2);
  onTestFinished(business.close);
  // The shop taken out here is the one the program will run on; the one left at index 0 plays the
  // other computer.
  const shop = business.shops.pop()!;
  await business.shops[0]!.call('demo.seed');
  await business.settle();
  await shop.call('settings.update', { sync: { server_url: business.cloud.url } });
  await program.close();
  program = await startProgram({
    shop,
    headless: true,
    env: { ZVL_CLOUD_TOKEN: business.cloud.issueToken('corner-shop') },
  });
  shop.close();
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  // The 19 sales were entered on the other computer. They are asked for again and again, for up to
  // 30 seconds, until the program has them.
  await vi.waitFor(async () => expect(await saleCount()).toBe(19), 30_000);

  await till.open('/settings/data-reset');
  await till.press('Review');
  await till.sees('on every other device of the business');
  await till.press('Continue');
  await confirm(SHOP_PASSWORD);
  await till.sees('What is entered there from now on stays');
  await till.screenshot('reset-devices');
  // The other computer hears of the reset when it syncs. One round is enough for it to stop being
  // a waiting device, without this window being reloaded.
  await business.shops[0]!.app.sync.runOnce();
  await till.page.waitForSelector('::-p-text(A waiting device)', { hidden: true });

  await till.open('/settings/data-reset');
  await till.press('See devices');
  await till.sees('Started the reset');
});
