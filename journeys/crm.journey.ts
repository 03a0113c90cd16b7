/*
 * Drives a service shop's window through lead handling, a marketing campaign and a project's
 * costs. The setup seeds customers, sales and roles directly in the shop, then starts one program
 * whose window the tests share. Steps act through the page, while figures that the page doesn't
 * show are asked for with window.ask. The tests run in order against the same data: the actions
 * check at the end opens the Shop front project of the setup, after the project test has archived
 * its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addRow } from '../main/testing/addRow.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'service', modules: ['crm', 'project_management'] });
  addRow(shop.db, 'notification_transports', { channel: 'whatsapp', is_enabled: 1 });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const customer_id = await till.customer({ name: 'Amina', phone: '08010000001' });
  const goods = await till.product({ opening_stock: 100 });
  // Amina's sale has to be the first of the shop, because the project test picks it as
  // SALE-000001. It takes 5000 for five items, the $50.00 that the project earns there.
  await till.sell([till.line(goods, 5)], [till.pay('cash', 5000)], { customer_id });
  // Fifty newer sales lie on top of Amina's, so the project test has to look for hers by name.
  for (let later = 0; later < 50; later++) await till.sell([till.line(goods)], [till.pay('cash', 1000)]);
  await addRole(shop, 'seller', ['crm.view', 'crm.manage', 'customer.view']);
  await addRole(shop, 'viewer', ['project.view', 'project.view_all']);
  await addRole(shop, 'worker', ['project.view', 'project.view_all', 'project.log_time']);
  await addRole(shop, 'planner', ['project.view', 'project.view_all', 'project.manage']);
  const { id: project_id } = await shop.call('projects.save', { name: 'Shop front' });
  await shop.call('projects.saveTask', { project_id, title: 'Paint' });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
});
// The question marks matter when the setup fails halfway: the hook still runs, and either variable
// may be unset. The program goes first, as it was started on the shop.
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const openCard = (title: string) => window.page.locator(`#page button ::-p-text(${title})`).click();

/**
 * Resolves once no dialog is visible, so that the next click can't land while the drawer is still
 * in the way.
 */
async function closeDrawer() {
  await window.page.keyboard.press('Escape');
  await window.page.waitForSelector('[role=dialog]', { hidden: true });
}

test('a seller follows up a prospect, and a campaign reaches only the customer who agreed', async () => {
  await window.signIn('seller');
  await window.open('/crm');
  await window.press('New lead');
  await window.fill('What they want *', 'School uniforms');
  await window.press('Not a customer yet');
  await window.fill('Name *', 'Bola');
  await window.fill('Phone', '08010000002');
  await window.fill('Estimated value', '250');
  await window.press('Save');
  await window.press('Agrees to marketing messages');
  await window.fill('Summary', 'Send the price list');
  // A date long past makes the follow-up due at once, whatever day the test runs.
  await window.fill('Follow up on', '2020-01-15');
  await window.press('Schedule follow-up');
  await window.sees('Follow-up due');
  await closeDrawer();
  await window.press('Move on a stage');
  // The card has changed columns, and keyboard users must not lose their place: the focus has to
  // be on a button in the new column.
  await window.page.waitForSelector('[aria-label=Contacted] button:focus');
  await window.press('Follow-ups');
  await window.press('Done');
  await window.sees('No follow-ups to make');

  await window.signIn('owner');
  await window.open('/crm');
  await openCard('School uniforms');
  await window.press('Edit lead');
  await window.press('Clear search');
  // These keys go to whatever has the focus, so clearing the search must leave the cursor in its
  // field. The text starts in the middle of "Amina", which must match too.
  await window.page.keyboard.type('mina');
  await window.press('Amina · 08010000001');
  await window.press('Save');
  await window.sees('08010000001');
  await window.press('Mark as won');
  await window.sees('Reopen');
  await closeDrawer();
  await window.sees('100%');
  // The 250 that was typed is kept in hundredths, 250 × 100 = 25,000. The lead still belongs to
  // the seller although the owner edited it and won it.
  expect(await window.ask('crm.lead', { id: 1 })).toMatchObject({ value: 25_000, owner_name: 'Sam seller' });

  await window.press('Segments');
  await window.press('New segment');
  await window.fill('Name *', 'With a phone');
  await window.press('Has a phone number');
  await window.press('Save');
  // Amina comes from the setup and Bola was entered with the lead; both have a phone, but only
  // Bola agreed to marketing.
  await window.sees('2 customers, 1 agreed to marketing');
  await window.press('Campaigns');
  await window.press('New campaign');
  await window.fill('Name *', 'Spring offer');
  await window.fill('Message *', 'Hello {name}');
  await window.press('Save draft');
  await window.press('Send');
  await window.sees('It goes to the one customer who agreed');
  // The first press only asked. This one confirms, after the question with the number of
  // recipients has appeared.
  await window.press('Send');
  await window.sees('1 message on the way, 1 skipped');
  await window.press('Stop sending');
  await window.sees('won’t be sent: 1');
  // Stopping asks first as well. Afterwards the message that was waiting drops from 1 to 0, while
  // the customer who was skipped stays counted.
  await window.press('Stop sending');
  await window.sees('0 messages, 1 skipped');
});

test('a project gets a task, a milestone, hours and a sale, and shows its profit', async () => {
  await window.signIn('owner');
  await window.open('/projects');
  await window.press('New project');
  await window.fill('Name *', 'Kitchen');
  await window.fill('Budget', '60');
  await window.fill('Hourly rate', '20');
  await window.press('Save changes');
  await window.press('Add task');
  await window.fill('Task', 'Measure');
  await window.page.keyboard.press('Enter');
  await window.press('Move on a column');
  // The press above brought the task to In progress. Waiting for the focus in the named column
  // before pressing Enter proves that the button keeps it after a move, and keeps a key from being
  // lost. Enter in Review then takes the task to Done.
  for (const column of ['In progress', 'Review']) {
    await window.page.waitForSelector(`[aria-label="${column}"] button:focus`);
    await window.page.keyboard.press('Enter');
  }
  await window.page.waitForSelector('[aria-label=Done] li');
  await window.press('Edit task');
  await window.fill('Task *', 'Measure twice');
  await window.press('Save changes');
  await window.page.waitForSelector('[aria-label=Done] li ::-p-text(Measure twice)');

  await window.press('Milestones');
  await window.fill('Milestone', 'Survey');
  await window.press('Add milestone');
  await window.press('Survey is done');
  await window.page.waitForSelector('[role=dialog] s');
  await window.press('Time');
  await window.fill('Hours', '1.5');
  await window.press('Log time');
  await window.sees('Time logged: 1h 30m');
  await window.press('Money');
  await window.choose('Record', 'amina');
  await window.page.locator('[role=option] ::-p-text(SALE-000001)').click();
  await window.press('Link');
  // The sale brought $50.00, less $30.00 for its goods and $30.00 for an hour and a half.
  await window.sees('−$10.00');
  // An hour and a half at 20 is $30.00, half of the budget of 60. With the goods counted as well
  // it would be 100%.
  await window.sees('50%');
  await closeDrawer();
  await window.sees('1 of 1 task done');

  await openCard('Kitchen');
  await window.press('Archive');
  await window.sees('Archive Kitchen?');
  // The drawer underneath has an Archive button of its own. Leaving out inert layers makes the
  // click hit the one in the question.
  await window.page.locator('.sheet-layer:not([inert]) .sheet-footer button ::-p-text(Archive)').click();
  // The click returns before the project is archived, so the list is asked for again until Kitchen
  // is gone from it.
  await expect
    .poll(async () => (await window.ask('projects.list')).map(({ name }) => name))
    .toEqual(['Shop front']);
});

const PLANNING = ['New project', 'Edit project', 'Archive', 'Add task', 'Edit task', 'Delete task'];

testOfferedActions(
  {
    address: '/projects',
    // A function, because this call runs while the tests are being collected, before beforeAll has
    // given the variable a value.
    window: () => window,
    walk: async (look) => {
      // Looks twice, at the list of projects and at an open one, since the expected actions are
      // spread over both.
      await look();
      await openCard('Shop front');
      await look();
      await closeDrawer();
    },
  },
  {
    owner: [...PLANNING, 'Move on a column', 'Time', 'Money'],
    planner: [...PLANNING, 'Time'],
    worker: ['Move on a column', 'Time'],
    viewer: [],
  },
);
