/*
 * Works one shop through a headless browser window: forms are filled and buttons pressed on the
 * screen, while till.ask talks to the program directly to act or to read back what it holds. Shop,
 * program and window are shared, so the tests depend on their order. Dana is created in the first
 * test and is still signed in when the second opens her account page. The custom field added in
 * the third test is what the offered actions at the end look for.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { codeAt, currentStep } from '../main/services/users/twoStep.ts';
import { buyerOf } from '../main/testing/buyer.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let goods: { supplier_id: number; product_id: number };

beforeAll(async () => {
  shop = openShop();
  const buyer = buyerOf(shop);
  goods = { supplier_id: await buyer.supplier(), product_id: (await buyer.product()).product_id };
  await addRole(shop, 'buyer', ['purchase.view', 'purchase.create', 'purchase.approve']);
  await addRole(shop, 'reader', [
    'settings.manage',
    'custom_fields.manage',
    'customer.view',
    'customer.manage',
  ]);
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  // Optional chaining lets a set-up that failed halfway still close what it had opened. The
  // program goes first because it runs on the shop.
  await program?.close();
  shop?.close();
});

/**
 * Matches the accessible name and the role together, so a button and a checkbox with one label
 * stay apart. The name is put between double quotes and must not contain one.
 */
const press = (name: string, role: string) =>
  till.page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click();
const shows = (selector: string) => till.page.waitForSelector(selector);

/**
 * Returns right after Enter without waiting for an outcome, because a password may lead to a page
 * or to a code field. The caller has to wait for the one it expects.
 */
async function signInAtTheScreen(username: string) {
  await till.ask('auth.logout');
  await till.open('/');
  await shows('::-p-aria(Sign in)');
  // This query answers null at once when the button is absent, so the wait for the sign-in screen
  // has to come before it.
  await (await till.page.$('::-p-aria(Use username and password)'))?.click();
  // Three clicks select a name that is already in the box, so that typing replaces it.
  await till.page.locator('::-p-aria([name="Username"][role="combobox"])').click({ count: 3 });
  await till.page.keyboard.type(username);
  await till.page.keyboard.press('Tab');
  await till.fill('Password', SHOP_PASSWORD);
  await till.page.keyboard.press('Enter');
}

test('the owner makes a role and a person, who signs in and sees just that', async () => {
  await till.signIn();
  await till.open('/users');
  await press('Roles', 'button');
  await till.press('New role');
  await till.fill('Name *', 'Greeter');
  await press('View customers', 'checkbox');
  await till.press('Add role');
  await shows('.roles-manager h3::-p-text(Greeter)');
  await till.page.keyboard.press('Escape');

  await till.press('Add a person');
  await till.fill('Full name *', 'Dana Desk');
  await till.fill('Username *', 'dana');
  await till.fill('Password', SHOP_PASSWORD);
  // A click toggles. The session below may hold nothing but customer.view, so this click is meant
  // to clear a preselected role, and the next one ticks Greeter.
  await press('Cashier', 'checkbox');
  await press('Greeter', 'checkbox');
  await till.press('Save');
  await till.sees('Person saved');

  await signInAtTheScreen('dana');
  await shows('#page h1::-p-text(Customers)');
  expect((await till.ask('auth.session')).session?.permissions).toEqual(['customer.view']);
  expect(await till.page.$('nav a[href$="/pos"], nav a[href$="/users"]')).toBeNull();
  await till.open('/users');
  await till.sees('You do not have permission to open this page.');
});

test('a two-step code is set up, asked for at the next sign-in, and cleared by the owner', async () => {
  await till.open('/account');
  await till.fill('Your password', SHOP_PASSWORD);
  await till.press('Set up two-step sign-in');
  const key = await shows('.two-step-key code');
  // The key is shown in groups; the spaces have to go before a code can be worked out from it.
  const secret = (await key!.evaluate((code) => code.textContent)).replaceAll(' ', '');
  // Kept because the next sign-in needs a code from a later step than the one used here.
  const step = currentStep();
  await till.fill('Code from the app', codeAt(secret, step));
  await till.press('Turn on');
  await till.sees('Two-step sign-in is on');

  await signInAtTheScreen('dana');
  await shows('.credentials-code');
  // The password alone must not open a session.
  expect((await till.ask('auth.session')).session).toBeNull();
  // Takes a step after the used one, even if the clock has not moved on. With step 100 used, the
  // code is for 101 while the clock still says 100, and for 102 once it says 102.
  await till.fill('Code from your authenticator app', codeAt(secret, Math.max(step + 1, currentStep())));
  await till.page.keyboard.press('Enter');
  await shows('.top-bar');

  await till.signIn();
  await till.open('/users');
  await till.press('Clear two-step sign-in for Dana Desk');
  await till.press('Clear it');
  await till.sees('Two-step sign-in cleared');
  await till.open('/audit');
  await till.fill('Action starts with', 'auth.two_step');
  // Polls, because the table is filtered after the typing. Two entries are expected: turning on
  // and clearing.
  await till.page.waitForFunction(`document.querySelectorAll('tbody tr').length === 2`);
});

test('a required custom field stops a save', async () => {
  await till.signIn();
  await till.open('/settings/custom-fields');
  await till.press('Add a field');
  await till.fill('Label *', 'Tax number');
  await press('Required', 'switch');
  await till.press('Save field');
  await till.sees('Field added');

  await till.open('/customers?new=1');
  await till.fill('Name *', 'Ann');
  await till.press('Save');
  await shows('[data-answer="customers.tax_number"] [aria-invalid]');
  await till.fill('Tax number *', 'T-17');
  await till.press('Save');
  await till.press('Open Ann');
  await till.sees('T-17');
});

test('an order climbs the two levels of a new workflow', async () => {
  await till.open('/settings/approvals');
  await press('Use a workflow for purchase orders', 'switch');
  await till.press('Add a level');
  await till.press('Save workflows');
  await till.sees('Approval workflows saved');

  await till.signIn('buyer');
  // 3 × 500 cents gives the $15.00 named on the final approval button.
  const items = [{ product_id: goods.product_id, quantity: 3, unit_cost: 500 }];
  const { id, po_number } = await till.ask('purchasing.save', { supplier_id: goods.supplier_id, items });
  await till.open('/approvals');
  // The buyer holds purchase.approve, yet this press just sends the order to level 1.
  await till.press(`Approve ${po_number}`);
  await till.sees(`${po_number} sent for approval`);

  await till.signIn('manager');
  await till.open('/approvals');
  await till.press(`Approve ${po_number}`);
  await till.sees('Level 1 approved');
  await till.sees('Waiting for others');

  await till.signIn();
  await till.open('/approvals');
  await till.press(`Details of ${po_number}`);
  await till.press('Give final approval for $15.00');
  await till.sees('Nothing is waiting for you');
  expect((await till.ask('purchasing.get', { id })).status).toBe('approved');
});

// The window is passed as a function because this call runs while the tests are being collected,
// before beforeAll has given till a value.
testOfferedActions(
  { address: '/settings/custom-fields', window: () => till },
  { owner: ['Add a field', 'Edit Tax number'], reader: ['Edit Tax number'] },
);
