/*
 * Checks what surrounds the pages: the menu, the account menu, signing in and out, and the address
 * in between. One window serves all tests, and people change in it, either directly through signIn
 * or through the account menu as at a real till. Accessibility problems are collected with the
 * section search and the account menu open as well as closed, since their content is on the page
 * just then.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop, type ShopPerson } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  shop = openShop();
  program = await startProgram({ shop, headless: true });
  till = await program.window();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/** Opens the program at an address with somebody signed in already. */
async function open(address: string, person: ShopPerson) {
  await till.signIn(person);
  await till.open(address);
}

/**
 * Prefers the label over the text, because a field or an icon button has no text of its own to be
 * told by.
 */
const focused = () =>
  till.page.evaluate('document.activeElement.ariaLabel || document.activeElement.textContent');

const problems = () => accessibilityProblems(till.page);

test('a cashier is kept out of the settings, by the menu and by the address', async () => {
  // The owner's visit shows that the settings do open in this window, so the refusal that follows
  // is due to the cashier.
  await open('/settings/appearance', 'owner');
  await till.page.waitForSelector('.settings-card');
  await open('/settings', 'cashier');
  await till.sees('You do not have permission to open this page.');
  expect(await till.page.$('nav a[href="#/settings"]')).toBeNull();
});

test('everything in the frame is reached with the keyboard, named and readable', async () => {
  await open('/settings/appearance', 'owner');
  await till.page.waitForSelector('.settings-card');
  expect(await problems()).toEqual([]);

  await till.page.focus('nav a[href="#/settings"]');
  await till.page.keyboard.down('Control');
  await till.page.keyboard.press('m');
  await till.page.keyboard.up('Control');
  await till.page.waitForSelector('[role=dialog]');
  expect(await focused()).toBe('Find a section');
  expect(await problems()).toEqual([]);
  await till.page.keyboard.press('Escape');
  // Focus returns to the link from which the search was opened, possibly a moment after the dialog
  // has gone, hence the polling.
  await expect.poll(focused).toBe('Settings');

  await till.page.focus('.account-trigger');
  await till.page.keyboard.press('ArrowDown');
  await till.page.waitForSelector('[aria-label="Your account"]');
  // One step up from where the menu opens leads to its last entry. The helper changeTo signs out
  // by the same keys, so a new last entry would break it as well.
  await till.page.keyboard.press('ArrowUp');
  expect(await focused()).toBe('Sign out');
  expect(await problems()).toEqual([]);
  await till.page.keyboard.press('Escape');
  expect(await focused()).toContain('Account');
});

test('whoever comes back is where they were, and anybody else starts at their own first page', async () => {
  await open('/settings/appearance', 'owner');
  // The same person gets their page back, while the cashier, for whom it is closed, must not land
  // on it.
  await changeTo('owner');
  expect(await address()).toBe('#/settings/appearance');
  await changeTo('cashier');
  expect(await address()).not.toContain('settings');
});

test('signing out asks before it throws unsaved work away', async () => {
  await open('/purchases/new', 'owner');
  await till.fill('Note', 'Before noon');
  await till.page.focus('.account-trigger');
  await till.page.keyboard.press('ArrowDown');
  await till.press('Sign out');
  await till.press('Keep editing');
  expect(await address()).toBe('#/purchases/new');
  // Takes the unsaved change back, so that nothing is left to ask about when the window closes.
  await till.fill('Note', '');
});

const address = () => till.page.evaluate('location.hash');

/** Signs out at the account menu; the next person signs in without a reload, as at the sign-in screen. */
async function changeTo(person: ShopPerson) {
  await till.page.focus('.account-trigger');
  for (const key of ['ArrowDown', 'ArrowUp', 'Enter'] as const) await till.page.keyboard.press(key);
  // The account button has to vanish first. Otherwise the wait at the end could be met by the
  // button of the person who is leaving.
  await till.page.waitForSelector('.account-trigger', { hidden: true });
  await till.signIn(person);
  // The window reads anew who is signed in when something about people changes.
  await till.ask('users.setAvatar', { style: 'green' });
  await till.page.waitForSelector('.account-trigger');
}
