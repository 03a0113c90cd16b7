/*
 * Drives the tailoring side of the program through its own window, from measuring a client to
 * handing over the finished garment. The setup fills a fashion shop with orders, cloth, a printer
 * and staff roles, and then starts the program on it. The tests share one window and one set of
 * data, so their order matters: the first saves the measurements that later ones pick, and a
 * sign-in holds for the tests that follow until the next one. What the screen shows is checked
 * against what the program answers when asked directly.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { atelierOf } from '../main/testing/atelier.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole, personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { payAtTill } from './atTheTill.ts';
import { testOfferedActions } from './offeredActions.ts';

/**
 * Ids follow the order in which orders are made. The setup makes 1 to 3, and the gown of the first
 * test becomes 4, with the code ATL-000004. One more order made before it would shift them.
 */
const [FOR_ROLES, TO_CANCEL, ON_CREDIT, NEW] = [1, 2, 3, 4];

let shop: Shop;
let program: Program;
let desk: TestWindow;
let cloth: number;

beforeAll(async () => {
  shop = openShop({ type: 'fashion_design' });
  const [till, atelier] = [tillOf(shop), atelierOf(shop)];
  await till.openShifts(['owner']);
  const customer_id = await till.customer({ name: 'Amina Yusuf' });
  cloth = await atelier.cloth('Swiss lace', [10]);
  // This order has a client but no measurements, because none are saved yet. A later test adds
  // them and voids this deposit of $50.00.
  await atelier.order({
    customer_id,
    fittings: ['2031-05-04T10:00:00.000Z'],
    payments: [till.pay('card', 5000)],
  });
  await atelier.order({ payments: [till.pay('card', 5000)] });
  // The third order leaves the shop with $75.00 paid and a balance still owed, which a later test
  // collects.
  await atelier.handOver([await atelier.readyOrder()], [till.pay('card', 7500)]);
  await shop.call('settings.savePrinter', { name: 'Office laser', kind: 'a4', connection: 'preview' });
  // The three roles share these two rights. The clerk gets one more for orders and the sewer one
  // more for stages, so a difference in what they are offered comes from that one right.
  const look = ['atelier.use', 'atelier.view_all'] as const;
  await addRole(shop, 'viewer', look);
  await addRole(shop, 'clerk', [...look, 'atelier.order']);
  await addRole(shop, 'sewer', [...look, 'atelier.stage']);
  await personWithRole(shop, 'qc_inspector');

  program = await startProgram({ shop, headless: true });
  desk = await program.window();
  await desk.page.setViewport({ width: 1366, height: 900 });
  await desk.signIn();
});
afterAll(async () => {
  // Either may still be undefined when the setup failed halfway, and closing must not hide that
  // failure behind another.
  await program?.close();
  shop?.close();
});

const order = (id: number) => desk.ask('atelier.order', { id });

/**
 * Clicks the first client that the search leaves, so the name has to be narrow enough to bring the
 * right one to the top.
 */
async function pickClient(name: string) {
  await desk.page.locator('.client-search [type=search]').fill(name);
  await desk.page.locator('.client-list button').click();
}

async function pickCloth(placeholder: string) {
  await desk.page.locator(`[placeholder^="${placeholder}"]`).fill('Swiss');
  await desk.page.locator('[role=option]::-p-text(Swiss lace)').click();
}

test('a client is measured, orders a gown, and takes it home once it is sewn, fitted and paid', async () => {
  await desk.open('/atelier/measurements?new=1');
  await pickClient('Amina');
  await desk.choose(
    'Template',
    String((await desk.ask('atelier.templates')).find(({ name }) => name === 'Shirt')!.id),
  );
  await desk.fill('Neck', '14');
  await desk.press('Save measurements');
  await desk.sees('Version 1, measured today');

  await desk.open('/atelier/new');
  await pickClient('Amina');
  // The client's versions load after the client is picked, and choosing one before its option is
  // there would fail.
  await desk.page.waitForSelector('option::-p-text(version 1)');
  await desk.choose('Measurements to cut from', '1');
  await desk.choose('Garment *', 'Gown');
  await desk.fill('Price each', '200');
  await pickCloth('Find a fabric');
  await desk.choose('Priority', 'express');
  // The first attempt is refused because the fabric length is missing. The second goes through
  // with a decimal comma, and 1,5 is taken as 1.5.
  await desk.press('Take order');
  await desk.sees('Say how much fabric the garment takes');
  await desk.fill('Length per piece *', '1,5');
  await desk.press('Take order');
  await payAtTill(desk, '$125.00', 'deposit');

  // Job cards are routed to the receipt roll, which an A5 sheet doesn't fit.
  await desk.open(`/atelier/${NEW}`);
  await desk.press('Work orders');
  await desk.page.waitForSelector('.printer:has(:checked) ::-p-text(Office laser)');
  expect(await desk.page.$$('.printer :checked')).toHaveLength(1);

  await desk.open('/atelier/scan');
  // The page puts the focus here by itself. Keys scanned before that would land elsewhere.
  await desk.page.waitForSelector('.workshop-scan-code:focus');
  for (let scans = 0; scans < 3; scans++) await desk.scan('ATL-000004-1');
  await desk.sees('Gown → Cutting');
  await desk.fill('Note', 'Lined in silk');
  await wait(300); // The scanner's keys carry times from before this moment, and must not join the note's.
  await desk.scan('ATL-000004');
  await desk.sees('ATL-000004 → Sewing');
  // The history has its newest entry first, so the note that went along with the last scan is at
  // index 0.
  expect((await order(NEW)).history[0]?.note).toBe('Lined in silk');
  // Of the 10 on the roll, the gown took 1.5.
  expect(await desk.ask('materials.rolls', { product_id: cloth })).toMatchObject([{ quantity: 8.5 }]);

  await desk.open('/atelier');
  await desk.page.locator('#page [type=search]').click();
  // The same code in small letters finds the garment too, here from the search field of the
  // overview.
  await desk.scan('atl-000004-1');
  await desk.press('Book a fitting');
  await desk.press('Book');
  await desk.press('Record');
  // A cancelled fitting must not stand in the way of the next one, which is booked right after it.
  await desk.press('Cancelled');
  await desk.press('Book a fitting');
  await desk.press('Book');
  await desk.press('Record');
  await desk.fill('What to change', 'Take in the waist');
  await desk.press('Save fitting');
  await desk.sees('Adjust: Take in the waist');
  await desk.press('Move stage');
  await desk.choose('To', 'ready');
  await desk.press('Move');
  await desk.press('Hand over');
  await desk.press('Send it with a rider');
  await desk.fill('Address *', '4 Marina');
  await desk.fill('Delivery fee', '5');
  await desk.press('Charge at till');
  await payAtTill(desk, '$130.00', 'sale');
  // The deposit of $125.00 and the $130.00 at the handover, of which $5.00 is the delivery fee,
  // make $255.00 or 25,500 cents.
  expect((await order(NEW)).order).toMatchObject({
    status: 'delivered',
    measurement_version_id: 1,
    paid: 25_500,
    balance_due: 0,
  });
});

test('an order taken before its client was measured gets the measurements, and a deposit taken by mistake is voided', async () => {
  await desk.open(`/atelier/${FOR_ROLES}`);
  await desk.press('Edit');
  // Version 1 belongs to the same client and was saved by the first test, after this order had
  // been taken.
  await desk.page.waitForSelector('[role=dialog] option::-p-text(version 1)');
  await desk.choose('Measurements to cut from', '1');
  await desk.press('Save');
  await desk.sees('Saved');

  await desk.press('Void deposit DEP-000001');
  await desk.fill('Reason *', 'Wrong client');
  await desk.press('Void deposit');
  await desk.fill('Supervisor’s PIN', '1111');
  await desk.press('Approve');
  await desk.sees('Deposit voided');
  expect((await order(FOR_ROLES)).order).toMatchObject({ measurement_version_id: 1, paid: 0 });
});

test('a balance is collected after the handover, and the alteration under warranty is free', async () => {
  await desk.open(`/atelier/${ON_CREDIT}?pay=1`);
  await desk.press('Record payment');
  await desk.sees('Payment recorded');
  expect((await order(ON_CREDIT)).order.balance_due).toBe(0);

  await desk.press('Alteration');
  await desk.sees('Alteration on ATL-000003');
  await desk.sees('Free alterations until');
  await desk.choose('Garment *', 'Hem');
  // Unlike with the gown, no price is filled in and no payment at the till follows.
  await desk.press('Take order');
  await desk.sees('Alteration of ATL-000003');
});

test('a group takes a guest who is noted on the spot', async () => {
  await desk.open('/atelier/groups');
  await desk.press('New group');
  await desk.fill('Name *', 'Ada’s wedding');
  await pickClient('Amina');
  await desk.fill('Price each', '80');
  await pickCloth('Find a fabric');
  await desk.fill('Fabric for each member *', '2,5');
  await desk.press('Create group');
  await desk.fill('Garment', 'Kaftan');
  await desk.page.locator('.client-search [type=search]').fill('Bisi Ojo');
  await desk.press('Add “Bisi Ojo” as a new client');
  // The search field may hold the same name, so the selector leaves it out and waits for the
  // focused name field of the dialog, where Enter then submits.
  await desk.page.waitForSelector('[role=dialog] input[value="Bisi Ojo"]:not([type=search]):focus');
  await desk.page.keyboard.press('Enter');
  await desk.press('Add to group');
  await desk.sees('Swiss lace: 2.5 set aside · total $80.00');
});

test('a clerk cancels an order with a manager’s PIN, and the client gets store credit', async () => {
  await desk.signIn('clerk');
  await desk.open(`/atelier/${TO_CANCEL}`);
  await desk.press('Cancel order');
  await desk.fill('Reason *', 'Wedding called off');
  await desk.press('Cancel the order');
  await desk.page.waitForSelector('.authorize input:focus');
  await desk.page.keyboard.type('1111');
  await desk.page.keyboard.press('Enter');
  await desk.sees('Cancelled: Wedding called off');
  // Of the $50.00 paid in the setup, $35.00 becomes credit and $15.00 does not.
  expect((await order(TO_CANCEL)).order.store_credit).toBe(3500);
});

test('a tailor who sees no customer records finds a client’s measurements', async () => {
  await desk.signIn('sewer');
  await desk.open('/atelier/measurements');
  await pickClient('Amina');
  await desk.sees('Version 1');
});

test('an inspector, who can open no order, sends a garment back to be sewn again', async () => {
  await desk.signIn('qc_inspector');
  await desk.open('/atelier');
  await desk.page.locator('#page [type=search]').fill('ATL-000001-1');
  await desk.page.keyboard.press('Enter');
  for (const [stage, name] of [
    ['qc', 'Quality check'],
    ['sewing', 'Sewing'],
  ] as const) {
    await desk.press('Move stage');
    await desk.choose('To', stage);
    await desk.press('Move');
    // The new stage has to show up in the dialog before the next round, or the second move could
    // start while the first is still under way.
    await desk.page.waitForSelector(`[role=dialog] li::-p-text(${name})`);
  }
});

const EDITING = ['Edit', 'Book a fitting', 'Record', 'Cancel order'];
const SEWING = ['Move stage', 'Issue materials'];

// The window is passed as a function because this call runs while the tests are being collected,
// before the setup has assigned it. The order is still open by now, and with its deposit voided
// there is money left to charge.
testOfferedActions(
  { address: `/atelier/${FOR_ROLES}`, window: () => desk },
  {
    viewer: ['Work orders'],
    clerk: ['Work orders', ...EDITING],
    sewer: ['Work orders', ...SEWING],
    owner: ['Work orders', ...EDITING, ...SEWING, 'Charge at till'],
  },
);
