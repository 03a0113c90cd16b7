import axe from 'axe-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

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
  const credentials = JSON.stringify({ username: person, password: SHOP_PASSWORD });
  await till.page.evaluate(`pos.invoke('auth.loginPassword', ${credentials})`);
  await till.page.evaluate(`location.hash = ${JSON.stringify(address)}`);
  await till.page.reload();
  till = await program.window();
}

const focused = () =>
  till.page.evaluate('document.activeElement.ariaLabel || document.activeElement.textContent');

async function problems() {
  await till.page.evaluate(axe.source);
  return till.page.evaluate(`(async () => {
    await Promise.allSettled(document.getAnimations().map((one) => one.finished));
    const { violations } = await axe.run(document, { resultTypes: ['violations'] });
    return violations.flatMap(({ id, nodes }) => nodes.map((node) => id + ': ' + node.html.slice(0, 120)));
  })()`);
}

test('a cashier is kept out of the settings, by the menu and by the address', async () => {
  await open('/settings', 'owner');
  await till.sees('The look of this computer');
  await open('/settings', 'cashier');
  await till.sees('You do not have permission to open this page.');
  expect(await till.page.$('nav a[href="#/settings"]')).toBeNull();
});

test('everything in the frame is reached with the keyboard, named and readable', async () => {
  await open('/settings', 'owner');
  await till.sees('The look of this computer');
  expect(await problems()).toEqual([]);

  await till.page.focus('nav a[href="#/settings"]');
  await till.page.keyboard.down('Control');
  await till.page.keyboard.press('m');
  await till.page.keyboard.up('Control');
  await till.page.waitForSelector('[role=dialog]');
  expect(await focused()).toBe('Find a section');
  expect(await problems()).toEqual([]);
  await till.page.keyboard.press('Escape');
  await expect.poll(focused).toBe('Settings');

  await till.page.focus('.account-trigger');
  await till.page.keyboard.press('ArrowDown');
  await till.page.waitForSelector('[aria-label="Your account"]');
  await till.page.keyboard.press('ArrowUp');
  expect(await focused()).toBe('Sign out');
  expect(await problems()).toEqual([]);
  await till.page.keyboard.press('Escape');
  expect(await focused()).toContain('Account');
});
