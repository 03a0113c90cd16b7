/*
 * Walks through the program's screens in one window and fails when a screen reports a problem or
 * the program logs an error. A single shop is filled with work before the tests, and both of them
 * use its window. The first test collects addresses from the menu, the page list and the settings;
 * the second walks the page list as a cashier and compares the screens that open with a fixed
 * list.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { workInEveryDomain } from '../main/testing/busyShop.ts';
import type { Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { openSampleShop } from '../tools/look/sampleShop.ts';
import { menuAddresses, pageAddresses, type Screen, settingsAddresses, walkScreens } from './walkScreens.ts';

const PATIENCE_MS = 600_000;

/** Some of these are open to everybody, and show each person what is theirs. */
const OPEN_TO_CASHIERS = [
  '/',
  '/account',
  '/appointments',
  '/approvals',
  '/assistant',
  '/cash',
  '/customers',
  '/deliveries',
  '/gift-cards',
  '/hr',
  '/invoices',
  '/labels',
  '/me/hr',
  '/order-ahead',
  '/payments',
  '/pos',
  '/products',
  '/restaurant',
  '/restaurant/orders',
  '/rtw',
  '/sales',
];

let shop: Shop;
let program: Program;
let window: TestWindow;

/** A shop with every module and the work of every trade. */
beforeAll(async () => {
  shop = await openSampleShop();
  await shop.call('settings.update', { inventory: { warehouses: true }, stock_issuing: { enabled: true } });
  await workInEveryDomain(shop);
  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 768 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Takes a logged error together with up to three indented lines below it, so that a failing test
 * shows the start of the stack. Without a match the result is null, hence the empty list.
 */
const loggedErrors = () => program.log().match(/^.*\[error\].*(\n\s.*){0,3}/gim) ?? [];

test('every screen opens without a fault', { timeout: PATIENCE_MS }, async () => {
  await window.signIn();
  await window.open('/');
  const addresses = [await menuAddresses(window), await pageAddresses(), await settingsAddresses(window)];
  // An address can come from several sources; the set has it walked once.
  expect(await walkScreens(window, [...new Set(addresses.flat())])).toEqual([]);
  expect(loggedErrors()).toEqual([]);
});

test('a cashier reaches only what a cashier may', { timeout: PATIENCE_MS }, async () => {
  await window.signIn('cashier');
  await window.open('/');
  const reached = new Set<string>();
  const onScreen = ({ address, closed }: Screen) => void (closed || reached.add(address));
  expect(await walkScreens(window, await pageAddresses(), onScreen)).toEqual([]);
  // The default sort compares code units, so a new entry in the fixed list has to stand in that
  // order.
  expect([...reached].sort()).toEqual(OPEN_TO_CASHIERS);
  expect(loggedErrors()).toEqual([]);
});
