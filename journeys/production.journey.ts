/*
 * Takes garments from a costed bill of materials through cutting, sewing, checks and rework to the
 * shelf, the till and the tailor's pay. The tests share one shop and window and must run in order:
 * batch 1 is planned in the first, sewn in the second, and completed and sold in the third. Later
 * tests count on its batch number, its costs and the tailor's earnings. The bakery comes last
 * because it changes the business type of the shared shop.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { workshopOf } from '../main/testing/workshop.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let house: TestWindow;
let tailorId: number;

/**
 * Batch 1 is PB-00001, the first one planned. It is read in the rights of whoever is signed in.
 */
const batch = async () => (await house.ask('production.batch', { id: 1 })).batch;

/**
 * Typing the name narrows the list; the click on the option is what makes the choice.
 */
async function pick(search: string, name: string) {
  await house.choose(search, name);
  await house.page.locator(`[role="option"]::-p-text(${name})`).click();
}

/** As a real double click, whose second click comes after the answer to the first. */
async function doublePress(name: string, answered: () => Promise<unknown>) {
  // The element is held before the first press, because the button may carry another name once the
  // answer has come.
  const button = await house.page.locator(`::-p-aria([name="${name}"][role="button"])`).waitHandle();
  await house.press(name);
  await answered();
  await button.hover();
  // A click count of 2 marks this as the second half of a double click. Without it the page would
  // see a new single click.
  await house.page.mouse.down({ clickCount: 2 });
  await house.page.mouse.up({ clickCount: 2 });
}

beforeAll(async () => {
  shop = openShop({ type: 'fashion_design' });
  const workshop = workshopOf(shop);
  await workshop.material('Linen', 1000);
  await workshop.style('Kaftan', { reorder_level: 5 });
  await tillOf(shop).openShifts(['owner']);
  await personWithRole(shop, 'tailor');
  // The screen and the calls choose a worker by id, so it is read from the database once.
  tailorId = tillOf(shop).value(`SELECT id FROM users WHERE username = 'tailor'`);

  program = await startProgram({ shop, headless: true });
  house = await program.window();
  await house.page.setViewport({ width: 1366, height: 900 });
  await house.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a bill is written and costed, and a batch is planned from it and cut', async () => {
  await house.open('/production?tab=boms');
  await house.press('New bill');
  await pick('Find a style', 'Kaftan');
  await pick('Add a material', 'Linen');
  // The comma is a decimal sign here: 2.5 of a material at $10.00 is $25.00.
  await house.fill('Quantity of Linen', '2,5');
  await house.fill('Size factors for Linen', 'XXL=2');
  await house.fill('Rate for Sewing', '5');
  await house.press('Save');
  // $25.00 of linen and $5.00 of sewing make $30.00, and 15% overhead brings it to $34.50.
  await house.sees('$34.50');

  await house.press('Board');
  await house.press('Plan 10');
  await house.choose('Size run', 'S–XXL');
  await house.press('Plan batch');
  await house.sees('PB-00001 · Kaftan');
  // If the second click counted, the batch would move on to sewing. The status check at the end of
  // the test guards this.
  await doublePress('Start cutting', () => house.sees('Move to Sewing'));
  await house.press('Issue, return or waste');
  await house.choose('What happened', 'return');
  await house.fill('How much *', '99');
  await house.press('Record');
  // Ten pieces with one XXL at double use: 9 × 2.5 + 1 × 5 = 27.5. A return may not exceed what
  // was issued.
  await house.sees('Only 27.5 of it');
  await house.fill('How much *', '0,5');
  await house.press('Record');
  // 27.5 less 0.5 leaves 27, at $10.00 each.
  await house.sees('$270.00');
  expect((await batch()).status).toBe('cutting');
});

test('a tailor is given the sewing, and earns its rate', async () => {
  await house.open('/workers');
  await house.press('Open Sam Tailor / Machinist');
  await house.choose('Paid by', 'piece_rate');
  await house.fill('Most open tasks at once', '1');
  await house.press('Save');
  await house.sees('0 / 1');

  await house.press('Workload');
  // Given directly to fill the tailor's limit of one, so that the next task on the screen brings
  // up the warning.
  await house.ask('workforce.assign', { user_id: tailorId, stage: 'pressing', batch_id: 1 });
  await house.press('Give a task');
  await house.choose('Who *', String(tailorId));
  // Written in small letters on purpose: the number must be found all the same.
  await house.fill('Work order or batch *', 'pb-00001');
  await house.choose('Stage *', 'sewing');
  await house.press('Give the task');
  await house.sees('already has 1 open task, of at most 1');
  await house.press('Give it anyway');
  await house.sees('2/1');
  // The older task stands below the one that was just given.
  await house.page.locator('li:last-child > [aria-label="Call off PB-00001"]').click();
  await house.press('Call off the task');
  await house.sees('1/1');

  await house.signIn('tailor');
  await house.open('/workers?tab=workload');
  await house.press('Start PB-00001');
  await house.press('Finish PB-00001');
  await house.sees('0/1');
  // The tailor may work on the batch but gets no cost field at all, hence undefined and not 0.
  expect((await batch()).labour_cost).toBeUndefined();
  await house.signIn();
  // Ten pieces at 500 cents. The labour is booked when the task is finished.
  expect((await batch()).labour_cost).toBe(5000);
});

test('the batch is checked, reworked and completed, and a piece is sold at its real cost', async () => {
  await house.signIn();
  await house.open('/production?tab=batches');
  await house.press('Open PB-00001');
  await house.press('Move to Sewing');
  await house.press('Move to Finishing');
  await house.press('Run the checklist');
  await house.press('Seams and stitching');
  await house.press('Save the check');
  await house.sees('Failed');
  await house.press('Send back for rework');
  await house.fill('What is wrong *', 'Puckered seam');
  // This amount is part of the batch's cost later on.
  await house.fill('Cost to fix', '6');
  await house.press('Send back');
  await house.press('Fixed');
  await house.sees('Marked as fixed');

  await house.press('Send back for rework');
  await house.fill('What is wrong *', 'Torn sleeve');
  await house.press('Send back');
  // A scrapped piece takes one off what can be completed, while a fixed one does not.
  await house.press('Scrapped');
  await house.sees('Marked as scrapped');

  await house.press('Complete and stock');
  await house.sees('Scrapped in rework: 1.');
  await house.fill('Good pieces in M', '20');
  // The other sizes hold 7, so 20 in M makes 27. Too high a count is shown beside the plan.
  await house.sees('Planned: 10. Counted: 27.');
  await house.fill('Good pieces in M', '2');
  await house.fill('Rejected pieces in M', '1');
  await house.press('Put on the shelf');
  // This line is for size M. With the 7 of the other sizes there are 9 good pieces, which share
  // the whole cost: linen 270, sewing 50 and the repair 6.
  await house.sees('2 made, 1 rejected');
  // (270 + 50 + 6) × 1.15 / 9
  await house.sees('$41.66');

  await house.open('/pos');
  await house.sees('Kaftan');
  // The curtain lies over the till while it loads and would catch the click.
  await house.page.waitForSelector('.till-curtain', { hidden: true });
  await house.page.locator('button ::-p-text(Kaftan)').click();
  await house.sees('Subtotal · 1 item');
  await house.page.keyboard.press('F9');
  await house.page.locator('.sheet-footer .primary:not([aria-disabled])').click();
  await house.sees('The cart is empty');
  // The sale must carry the real cost of $41.66, rounded to the cent, and not the $34.50 of the
  // bill.
  expect((await house.ask('sales.get', { id: 1 })).items).toMatchObject([
    { name: 'Kaftan', cost_price: 4166 },
  ]);
});

test('pieces are counted by colour as well as by size', async () => {
  // Reuses the linen of batch 1, so the test needs no material of its own.
  const { product_id: material } = (await house.ask('production.batch', { id: 1 })).materials[0]!;
  const scarf = { name: 'Scarf', cost_price: 0, selling_price: 900 };
  const { id: product_id } = await house.ask('products.save', scarf);
  for (const name of ['Blue / M', 'White / M']) await house.ask('products.saveVariant', { product_id, name });
  await house.ask('production.saveBom', {
    product_id,
    items: [{ component_product_id: material, quantity: 0.1 }],
  });
  const variants = await house.ask('products.variants', { product_id });
  // Both entries have size M, so the variant id is what keeps the two colours apart.
  const sizes = variants.map((variant) => ({ size: 'M', planned: 4, variant_id: variant.id }));
  const { batch } = await house.ask('production.createBatch', { product_id, sizes });
  // Goes straight to the check, since the stages between are covered by the tests above.
  await house.ask('production.advance', { id: batch.id, to: 'qc' });
  await house.open('/production?tab=batches');
  await house.press(`Open ${batch.batch_no}`);
  await house.press('Complete and stock');
  await house.fill('Rejected pieces in M · White / M', '1');
  await house.press('Put on the shelf');
  await house.sees('3 made, 1 rejected');
  const { outputs } = await house.ask('production.batch', { id: batch.id });
  // Four were planned of each; the rejected one comes off White alone.
  expect(outputs.map(({ variant_name, produced }) => [variant_name, produced])).toEqual([
    ['Blue / M', 4],
    ['White / M', 3],
  ]);
});

test('what is ordered ahead is planned for its day, and finished in parts', async () => {
  const { id: customer_id } = await house.ask('customers.save', { name: 'Amina' });
  const { id: product_id } = await house.ask('products.save', {
    name: 'Turban',
    cost_price: 0,
    selling_price: 900,
  });
  // The far due date keeps the order from becoming overdue.
  const order = { customer_id, product_id, quantity: 24, due_date: '2099-12-24' };
  await house.ask('rtw.createPreorder', order);
  await house.open('/production');
  await house.sees('24 ordered · 24 still missing');
  await house.press('Plan 24');
  await house.press('Plan batch');
  await house.sees('24 planned · due Dec 24, 2099');
  await house.press('Start cutting');
  await house.press('Move to Sewing');
  await house.press('Move to Finishing');
  await house.press('Complete and stock');
  await house.fill('Good pieces in One size', '18');
  // 24 less 18. Choosing this keeps the batch open for the rest.
  await house.press('Another 6 will follow');
  await house.press('Put on the shelf');
  await house.sees('18 made');
  await house.press('Complete and stock');
  // The second part starts from the 6 that remain, and 18 + 6 gives the 24 below.
  await house.sees('(6 planned)');
  await house.press('Put on the shelf');
  await house.sees('24 made');

  // There were only 20.
  await house.press('Open again');
  // Opening the batch again takes its 24 pieces back out of stock, so the new count replaces the
  // old one.
  await house.sees('Its pieces leave the stock');
  await house.page.keyboard.press('Enter');
  await house.press('Complete and stock');
  await house.fill('Good pieces in One size', '20');
  await house.press('Put on the shelf');
  await house.sees('20 made');
  // 20 and not 44, which is what a second booking on top of the first would give.
  expect(await house.ask('products.get', { id: product_id })).toMatchObject({ stock_on_hand: 20 });
});

test('a batch that was planned by mistake is cancelled', async () => {
  const { batch } = await house.ask('production.batch', { id: 1 });
  // Uses the Kaftan, which already has a bill.
  await house.ask('production.createBatch', {
    product_id: batch.product_id,
    sizes: [{ size: 'M', planned: 5 }],
  });
  await house.open('/production?tab=batches');
  // The fourth batch of the shop, after the Kaftan, the Scarf and the Turban. Another batch
  // planned earlier would shift this number.
  await house.press('Open PB-00004');
  await house.press('Cancel batch');
  await house.fill('Reason *', 'The client withdrew');
  // Limited to the dialog, so the click cannot land on a button of the page behind it.
  await house.page.locator('[role=dialog] button.danger').click();
  await house.sees('Batch PB-00004 cancelled');
});

test('the tailor’s piece earnings are paid, less an advance', async () => {
  await house.open('/workers?tab=pay');
  await house.choose('Who *', String(tailorId));
  // An advance of $20.00 against $50.00 earned, ten pieces at $5.00, leaves the $30.00 of the
  // payroll.
  await house.fill('Amount *', '20');
  await house.press('Record');
  await house.sees('$20.00 owed');
  // In the first days of a month, last month's payroll may still be due.
  await house.fill('To', today());
  await house.press('Work out payroll');
  await house.sees('PAY-00001 · $30.00');
  await house.press('Pay and post');
  await house.sees('No later run pays what is missing from this one.');
  await house.page.keyboard.press('Enter');
  await house.sees('Payroll paid and posted');
  // The run has taken the whole advance back.
  expect(await house.ask('workforce.adjustments')).toMatchObject([{ amount: 2000, outstanding: 0 }]);

  await house.signIn('tailor');
  await house.open('/workers?tab=productivity');
  // Productivity shows what was earned, before the advance is taken off.
  await house.sees('$50.00');
});

test('a tailor reads bills and batches without what they cost', async () => {
  await house.signIn('tailor');
  for (const tab of ['boms', 'batches']) {
    await house.open(`/production?tab=${tab}`);
    // The Kaftan batch is completed by now, so the list has to show completed ones.
    if (tab === 'batches') await house.choose('Show', 'completed');
    await house.sees('Kaftan');
    // This reads the headings at once, so the wait for a row has to come first.
    const headings = await house.page.$$eval('main th', (cells) => cells.map((cell) => cell.textContent));
    // Makes sure that headings were read, since an empty list would pass the next check too.
    expect(headings).toContain('Style');
    expect(headings.join()).not.toMatch(/cost|margin/i);
  }
});

// Registered while the tests are collected, when house has no value yet, so the window is handed
// over as a function.
testOfferedActions(
  { address: '/production?tab=boms', window: () => house },
  { tailor: [], owner: ['New bill'] },
);
testOfferedActions(
  { address: '/production?tab=batches', window: () => house },
  { tailor: [], owner: ['New batch'] },
);
testOfferedActions(
  { address: '/workers?tab=workload', window: () => house },
  { tailor: [], owner: ['Give a task'] },
);

test('a bakery sets what production reads, and reads of no fabrics', async () => {
  await house.signIn();
  // Changes the shared shop for good, so a test that needs the fashion house must stand above this
  // one.
  await house.ask('settings.update', {
    business_type: 'bakery',
    modules: { production: true, atelier: false },
  });
  await house.open('/settings/production');
  await house.fill('Overhead (%)', '20');
  await house.fill('Target margin (%)', '55');
  await house.fill('Kept on cancellation (%)', '10');
  await house.press('Save changes');
  await house.sees('Settings saved');
  const { settings, modules } = await house.ask('app.bootstrap');
  // The percentages are kept under fashion for a bakery as well.
  expect(settings.fashion).toMatchObject({
    overhead_percent: 20,
    target_margin_percent: 55,
    cancellation_keep_percent: 10,
  });
  expect(modules.atelier).toBe(false);

  // With the atelier switched off, these pages must still open, but with general words.
  await house.open('/rtw');
  await house.sees('Products by season');
  await house.open('/production/materials');
  await house.press('New material');
  await house.sees('Raw material');
});
