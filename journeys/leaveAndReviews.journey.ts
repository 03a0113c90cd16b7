/*
 * Walks staff matters through the people they pass between: leave from request to approval and
 * cancellation, a review from the person to the reviewer and back, and an applicant from posting
 * to hiring. A single window serves both sides, so each change of hands is a new sign-in followed
 * by opening that person's page. What one person enters is then looked for on the other's screen.
 * The tests share one shop, and the role checks come last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { openHrShop, supervisedCashier } from '../main/testing/hr.ts';
import type { Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
/**
 * Serves as the option value by which the cashier is chosen in the goal and review forms.
 */
let cashier: number;

beforeAll(async () => {
  shop = openHrShop();
  // The outer parentheses are needed, since a statement that begins with a brace would be read as
  // a block.
  ({ cashier } = await supervisedCashier(shop));
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * The page behind a dialog can have a button of the same name, as with "Start a review", so the
 * search is limited to the dialog.
 */
const inDialog = (name: string) =>
  till.page.locator(`[role=dialog] ::-p-aria([name="${name}"][role="button"])`).click();
const dialogCloses = () => till.page.waitForSelector('[role=dialog]', { hidden: true });

/**
 * Signing in comes first, so that the address is opened as the new person.
 */
async function visit(person: 'owner' | 'cashier', address: string) {
  await till.signIn(person);
  await till.open(address);
}

test('leave is set up, asked for, approved and cancelled', async () => {
  await visit('owner', '/hr?tab=setup');
  // Days are kept in halves: 25.3 is stored as 25.5. Leaving the field is what saves it, hence the
  // Tab and the polling after it.
  await till.fill('Days a year: Annual leave', '25.3');
  await till.page.keyboard.press('Tab');
  await expect
    .poll(async () => (await till.ask('leave.types'))[0])
    .toMatchObject({ days_per_year: 25.5, carry_over_cap: 5 });
  await till.fill('Date', '2090-03-07');
  await till.fill('Name of the holiday', 'Founders’ Day');
  await till.page.keyboard.press('Enter');
  await till.sees('Holiday added');

  await visit('cashier', '/me/hr');
  await till.press('Book leave');
  await till.choose('Kind of leave *', '1');
  // Half a day is chosen before the dates, but the request then spans several days and is counted
  // in whole ones.
  await till.press('Half day');
  await till.fill('From *', '2090-03-06');
  await till.fill('To *', '2090-03-08');
  // The 6th to the 8th are a Monday to a Wednesday. The holiday on the 7th drops out, which leaves
  // 2 days, and 25.5 − 2 = 23.5.
  await till.sees('2 working days · 23.5 left afterwards');
  await inDialog('Send request');
  await till.sees('Request sent for approval');

  await visit('owner', '/hr?tab=leave');
  // Matched by the start of the label alone, because the rest of it varies with the request.
  await till.page.locator('[aria-label^="Approve: "]').click();
  await till.sees('Nothing is waiting for a decision');

  await visit('cashier', '/me/hr');
  await till.sees('Approved');
  await till.page.locator('[aria-label^="Cancel leave: "]').click();
  await till.sees('Cancel this leave?');
  // The question is answered by keyboard. This depends on one Tab reaching the confirming button,
  // so a changed focus order would make Enter do something else.
  await till.page.keyboard.press('Tab');
  await till.page.keyboard.press('Enter');
  await till.sees('Cancelled');
});

test('a goal is followed, and a review goes from the person to the reviewer and back', async () => {
  await visit('owner', '/hr?tab=performance');
  await till.press('Set a goal');
  await till.choose('Name *', String(cashier));
  await till.fill('Goal *', 'Loyalty cards');
  await till.fill('Target', '200');
  await inDialog('Save');
  // The dialog has to be gone before the page behind it is pressed again.
  await dialogCloses();
  await till.press('Start a review');
  await till.choose('Name *', String(cashier));
  await inDialog('Start a review');
  await till.sees('Self review');

  await visit('cashier', '/me/hr');
  await till.fill('Progress: Loyalty cards', '50');
  await till.page.keyboard.press('Enter');
  // A progress of 50 towards the target of 200 is 25 percent.
  await till.page.waitForSelector('[role=progressbar][aria-valuenow="25"]');
  await till.press('Open review');
  await till.page.locator('input[aria-label="5 out of 5"]').click();
  await till.fill('Comments', 'My best year');
  await inDialog('Submit my review');
  await till.sees('With the reviewer');

  await visit('owner', '/hr?tab=performance');
  await till.press('Reviews');
  // The name is taken from the shop's own record of the cashier, so the test does not depend on
  // how it is spelled.
  await till.press(`Open ${shop.ctx('cashier').user!.full_name}`);
  await till.sees('My best year');
  await till.fill('Strengths', 'Calm in a queue');
  await inDialog('Complete review');
  await dialogCloses();

  await visit('cashier', '/me/hr');
  await till.press('Open review');
  await till.sees('Calm in a queue');
  await inDialog('I have read this');
  await till.sees('Acknowledged');
  // The owner wrote strengths but picked no rating, and manager_rating still comes out as 5, the
  // same as the self rating.
  expect(await till.ask('performance.reviews')).toMatchObject([{ self_rating: 5, manager_rating: 5 }]);
});

test('a job is posted, and an applicant is moved on and hired', async () => {
  await visit('owner', '/hr?tab=recruitment');
  await till.press('Post a job');
  await till.fill('Job title *', 'Driver');
  await inDialog('Save');
  await dialogCloses();
  await till.press('Add applicant');
  await till.fill('Name *', 'Ngozi Eze');
  // Starting at the interview stage leaves a single "Move on" before the applicant is hired.
  await till.choose('Stage', 'interview');
  await till.fill('Monthly salary offered', '800');
  await inDialog('Save');
  await dialogCloses();
  await till.press('Move on: Ngozi Eze');
  await till.press('Hire: Ngozi Eze');
  await inDialog('Hire');
  await till.sees('Filled');
  // The new employee takes the job title from the posting, and the offered 800 is stored in
  // hundredths as 80,000.
  expect(await till.ask('hr.employees', { q: 'Ngozi' })).toMatchObject([
    { job_role: 'Driver', monthly_salary: 80_000 },
  ]);
});

testOfferedActions(
  { address: '/hr?tab=leave', window: () => till },
  { cashier: ['Book leave'], owner: ['Book leave', 'Waiting', 'Recruitment', 'Setup'] },
);
