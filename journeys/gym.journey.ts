/*
 * Takes one gym member from a new plan through its sale at the till to the door and a class, then
 * checks who gets to see the sale and who may add classes. Members are picked in two ways, by
 * typing with a wait for the list and by a card reader that waits for nothing. The second test
 * needs the sale made in the first, and both share one shop and one window, in which different
 * people sign in.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { now } from '../main/db/time.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole, personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { payAtTill } from './atTheTill.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'gym', modules: ['gym_pro'] });
  const till = tillOf(shop);
  // The membership is paid for at the till by the owner, who has a shift open for it.
  await till.openShifts(['owner']);
  await till.customer({ name: 'Amina' });
  await personWithRole(shop, 'trainer');
  await addRole(shop, 'onlooker', ['gym.view_members']);
  // The doorman may view sales, so a missing link later comes from whose sale it is.
  await addRole(shop, 'doorman', ['gym.view_members', 'sale.view']);
  await shop.call('gym.saveClass', { name: 'Yoga', starts_at: now() });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

async function pickAmina(): Promise<void> {
  // Keys go to whatever has the focus, and Enter takes the option on offer, so both have to be
  // waited for.
  await window.page.waitForSelector('[role=combobox]:focus');
  await window.page.keyboard.type('ami');
  await window.page.waitForSelector('[role=option] ::-p-text(Amina)');
  await window.page.keyboard.press('Enter');
}

/** The reader's Enter comes before the search has begun. */
async function scanAmina(times = 1): Promise<void> {
  const [amina] = await window.ask('gym.members', { search: 'Amina' });
  await window.page.waitForSelector('[role=combobox]');
  // The same code is handed over as often as asked, one reading straight after the other.
  await window.scan(...Array(times).fill(amina!.code));
}

test('a membership goes from its sale to the door, where its one visit is used up, and to a class', async () => {
  await window.open('/gym?view=plans');
  await window.press('New plan');
  await window.fill('Name *', 'Taster');
  await window.fill('Price *', '25');
  await window.fill('Visits', '1');
  await window.press('Save');
  await window.sees('1 visit');

  await window.open('/gym?view=members&q=ami');
  await window.press('Open Amina');
  await window.press('Sell membership');
  // The plans arrive after the form; before that there is nothing to choose.
  await window.page.waitForSelector('option::-p-text(Taster)');
  await window.choose('Plan *', '1');
  await window.press('Charge at till · $25.00');
  await payAtTill(window, '$25.00', 'sale');

  await window.open('/gym?view=door');
  // A reader that reads a card twice has seen one visit.
  await scanAmina(2);
  await window.sees('0 visits left');
  await window.press('Undo the check-in of Amina');
  await window.sees('In today: 0');
  // Readings of a card in quick succession count as one, so the next scan keeps its distance to
  // count as a new one.
  await wait(1100);
  await scanAmina();
  await window.sees('0 visits left');
  await wait(1100);
  // Somebody has pressed something else meanwhile.
  await window.page.focus('#page .tab');
  await scanAmina();
  await window.sees('Not let in');
  await window.fill('Reason for letting them in', 'Forgot her bag');
  await window.press('Let in anyway');
  // Two are in: the scan after the undo and the one let in by hand. The refused scan does not
  // count.
  await window.sees('In today: 2');

  await window.open('/gym?view=classes');
  await window.press('Open Yoga');
  await pickAmina();
  await window.press('Attended: Amina');
  await window.page.waitForSelector('[role=dialog] .badge::-p-text(Attended)');
  // Newest first. The check-in that was undone is gone from the list, and attending the class adds
  // none.
  expect((await window.ask('gym.checkins')).map(({ outcome }) => outcome)).toEqual([
    'override',
    'refused',
    'ok',
  ]);
});

test('a membership leads to its sale, but not somebody who sees only their own sales', async () => {
  const link = () => window.page.$$('[role=dialog] a::-p-text(View sale)');
  for (const [person, links] of [
    ['doorman', 0],
    ['owner', 1],
  ] as const) {
    await window.signIn(person);
    await window.open('/gym?view=members&q=ami');
    await window.press('Open Amina');
    await window.sees('$25.00');
    // Answered after the page's own question whose sale it is.
    await window.ask('users.othersRecords', { page: 'sales', ids: [1] });
    // The person stands in both lists so that a failure says whose turn it was.
    expect([person, (await link()).length]).toEqual([person, links]);
  }
});

// The onlooker has a right to view members and nothing else, and is offered no action here.
testOfferedActions(
  { address: '/gym?view=classes', window: () => window },
  { owner: ['New class'], trainer: ['New class'], onlooker: [] },
);
