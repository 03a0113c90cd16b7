/*
 * Takes a program that has no shop yet through its first use and then through signing out and in.
 * The first test creates the account that the other two work with, so the order matters. The small
 * helpers all act on the shared `till`: keys go in through its keyboard, waiting for a selector
 * serves as a check, and `person` asks the session who is really signed in, whatever the screen
 * shows.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  program = await startProgram({ headless: true });
  till = await program.window();
});
afterAll(() => program?.close());

/**
 * Fails when the element doesn't come in time, so a call without an `expect` is a check too.
 */
const shows = (selector: string) => till.page.waitForSelector(selector);
const press = async (...keys: Parameters<typeof till.page.keyboard.press>[0][]) => {
  // Each key is awaited before the next, because the first may move the focus that the second
  // depends on.
  for (const key of keys) await till.page.keyboard.press(key);
};
const type = (text: string, delay = 0) => till.page.keyboard.type(text, { delay });
/** At a person's pace: what comes faster is a scanner. */
const typePin = (pin: string) => type(pin, 90);
/**
 * Gives undefined while nobody is signed in, which the check after the scanned PIN relies on.
 */
const person = async () => (await till.ask('auth.session')).session?.username;

const problems = () => accessibilityProblems(till.page);

test('a newcomer sets up a bakery in French with the keyboard alone and stands in the program', async () => {
  await shows('[data-step=language] input:focus');
  expect(await problems()).toEqual([]);
  await press('ArrowDown', 'Enter');

  await shows('[data-step=business] [name=business_name]:focus');
  await till.sees('Parlez-nous de votre entreprise');
  // Enter after a single letter must not leave the step, clear the field or move the cursor: the
  // rest is typed straight on, and the name has to come out whole at the end.
  await type('B');
  await press('Enter');
  await type('oulangerie Martin');
  expect(await problems()).toEqual([]);
  await press('Tab', 'Tab', 'Tab', 'Tab', 'Tab');
  await type('eur');
  await press('Enter', 'Enter');

  await shows('[data-step=type] input:focus');
  // Goes down until the bakery is chosen, so its position in the list doesn't matter.
  while (!(await till.page.$('[value=bakery]:checked'))) await press('ArrowDown');
  expect(await problems()).toEqual([]);
  await press('Enter');

  await shows('[data-step=branch] [name=branch_name]:focus');
  await press('Enter');

  await shows('[data-step=admin] [name=full_name]:focus');
  await type('Claire Martin');
  await press('Tab');
  // The umlaut and the space are not taken into the user name: "cläire 1" becomes "clire1", which
  // is checked below and used to sign in later.
  await type('cläire 1');
  await press('Tab');
  await type('open sesame');
  await press('Tab', 'Tab');
  await type('open sesame');
  await press('Tab', 'Tab');
  await type('4711');
  expect(await problems()).toEqual([]);
  await press('Enter');

  await shows('.account-trigger');
  expect(await person()).toBe('clire1');
  const { settings } = await till.ask('app.bootstrap');
  expect(settings).toMatchObject({
    business_name: 'Boulangerie Martin',
    business_type: 'bakery',
    language: 'fr',
  });
});

test('they sign out, mistype the PIN, and come back in with the right one', async () => {
  await till.open('/products');
  await shows('.top-bar');
  await till.page.focus('.account-trigger');
  await press('ArrowDown', 'ArrowUp', 'Enter');
  await shows('.keypad');
  expect(await problems()).toEqual([]);

  await typePin('4712');
  await press('Enter');
  await shows('[role=alert]');
  // A wrong PIN leaves no filled dot behind, so the next attempt doesn't continue the old one.
  expect(await till.page.$$('.pin-dots [data-filled]')).toEqual([]);
  expect(await problems()).toEqual([]);

  // The right PIN, but at a scanner's speed. It must not sign anybody in.
  await till.scan('4711');
  expect(await person()).toBeUndefined();

  // Three clicks select the whole name, so that typing replaces it. The name is typed at a
  // person's pace too.
  await till.page.click('.username input', { count: 3 });
  await typePin('clire1');
  await press('Enter');
  await typePin('4711');
  await press('Enter');
  await shows('.account-trigger');
  expect(await person()).toBe('clire1');
});

test('somebody who is switched off while signed in is told so at the sign-in screen', async () => {
  const [claire] = await till.ask('users.list');
  const { id, username, full_name } = claire!;
  const role_codes = ['super_admin'];
  // The second account gets the same role before the first is switched off, so the shop isn't left
  // without an active one.
  await till.ask('users.save', { username: 'paul', full_name: 'Paul Petit', pin: '5522', role_codes });
  await till.ask('users.save', { id, username, full_name, role_codes, is_active: false });
  await till.sees('Le compte de Claire Martin a été désactivé');
  await shows('.keypad, .credentials-secret');
});
