/*
 * Takes staff records from hiring to erasure, imports a sheet and checks what people with fewer
 * rights can see and change. The setup hires Tunde, whose pay the clerk's test has to leave alone,
 * and adds a second branch for the new employee. The tests click through the dialogs of the HR
 * page and then read the record with hr.employees. They share one window, so a test that signs in
 * as somebody else affects the ones after it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { hire, openHrShop } from '../main/testing/hr.ts';
import type { Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openHrShop();
  await hire(shop, { full_name: 'Tunde Ade', monthly_salary: 90_000, bank_name: 'First Bank' });
  await addRole(shop, 'viewer', ['hr.view']);
  await addRole(shop, 'clerk', ['hr.view', 'hr.manage']);
  // The module has to be on before the second branch is saved. That branch is the 2 chosen for
  // Amina later.
  await shop.call('settings.update', { modules: { multi_branch: true } });
  await shop.call('branches.save', { code: 'APT', name: 'Airport' });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/** A button of the topmost dialog. */
const inDialog = (name: string) =>
  till.page.locator(`[role=dialog] ::-p-aria([name="${name}"][role="button"])`).click();
/**
 * Includes people who have left, so that undefined means there is no such record and not merely
 * that somebody is gone from the staff. Only the first match is returned.
 */
const find = async (q: string) => (await till.ask('hr.employees', { q, include_left: true }))[0];

/**
 * Waits for the dialog's file field, which may not have been drawn yet, and puts the file in the
 * shop's own folder.
 */
async function chooseFile(name: string, content: string | Uint8Array) {
  const path = join(shop.folder, name);
  writeFileSync(path, content);
  await (await till.page.waitForSelector('[role=dialog] input[type=file]'))!.uploadFile(path);
}

test('somebody is hired, onboarded, documented, offboarded and erased', async () => {
  await till.signIn();
  await till.open('/hr');
  await till.press('Add employee');
  await till.fill('PIN', '43a21');
  await till.choose('Role at the till *', 'cashier');
  await till.choose('Branch', '2');
  await inDialog('Pay');
  await till.fill('Monthly salary', '1500');
  // The missing name brings its tab forward.
  await inDialog('Save');
  await till.fill('Name *', 'Amina Bello');
  await till.page.keyboard.press('Enter');
  await till.sees('Employee saved');
  // The salary of 1500 is stored in hundredths. Nobody set the status: a new employee starts with
  // onboarding.
  expect(await find('Amina')).toMatchObject({
    monthly_salary: 150_000,
    role_name: 'Cashier',
    status: 'onboarding',
  });
  expect((await till.ask('users.list')).find((user) => user.full_name === 'Amina Bello')?.branches).toBe('2');

  await inDialog('Checklist');
  for (let done = 0; done < 5; done++) {
    // Waiting for the counter before each click makes sure that the last tick was taken in.
    // Otherwise the same box could be clicked twice.
    await till.sees(`${done}/5`);
    await till.page.locator('[role=dialog] [type=checkbox]:not(:checked)').click();
  }
  await till.page.waitForSelector('[role=dialog] .badge.ok');

  await inDialog('Documents');
  await inDialog('Upload document');
  // A picture of the till's own window stands in for the passport, which gives a real image that
  // the viewer can decode.
  await chooseFile('passport.png', await till.page.screenshot());
  await till.press('Confidential');
  await till.page.locator('[role=dialog] [type=submit]:not([aria-disabled])').click();
  await till.press('View: passport');
  await till.page.waitForFunction(`document.querySelector('img[alt=passport]')?.naturalWidth > 0`);
  await till.press('Close');
  await till.page.waitForSelector('img[alt=passport]', { hidden: true });
  const [document] = await till.ask('hr.documents');
  // The viewer has just shown the picture, but the general asset address must deny that a
  // confidential document exists.
  expect(
    await till.page.evaluate(`fetch('/asset/${document!.file_path}').then((reply) => reply.status)`),
  ).toBe(404);

  await inDialog('Job');
  await inDialog('Offboard');
  // A last day far in the future means notice was given: she is leaving, but has not left yet.
  await till.fill('Last working day *', '01/31/2090');
  await till.page.keyboard.press('Enter');
  await till.page.waitForSelector('[role=dialog] ::-p-text(Leaving)');
  // What was said when notice was given stays.
  await inDialog('Offboard');
  await till.page.waitForSelector('::-p-aria([name="Last working day *"][role="textbox"])');
  expect(
    await till.page.$eval(
      '::-p-aria([name="Last working day *"])',
      (field) => (field as { value?: string }).value,
    ),
  ).toBe('Jan 31, 2090');
  // A day in the past ends the employment at once. The date is then corrected by a day, and the
  // record has to keep the correction, 2024-01-30.
  await till.fill('Last working day *', '01/31/2024');
  await till.page.keyboard.press('Enter');
  await inDialog('Edit last day');
  await till.fill('Last working day *', '01/30/2024');
  await till.page.keyboard.press('Enter');
  await till.sees('Employee saved');
  expect(await find('Amina')).toMatchObject({ status: 'left', end_date: '2024-01-30' });
  await inDialog('Erase personal data');
  await till.fill('Why is it being erased? *', 'She asked');
  await inDialog('Erase for good');
  await till.page.waitForSelector('[role=dialog]', { hidden: true });
  // Even a search that includes leavers no longer finds her by name.
  expect(await find('Amina')).toBeUndefined();
});

test('a sheet is imported once its rows are right', async () => {
  await till.open('/hr');
  await till.press('Import');
  // Has a title above the headings and an empty line between the people. Rows are numbered as in
  // the file, with both counted, so Kemi's unreadable date is in row 5.
  await chooseFile('wrong.csv', 'Our staff\nFull name,Start date\nBola Ige,1/2/2024\n\nKemi Ojo,soon\n');
  await till.sees('Row 5: A date could not be read');
  // A note of 600 characters and a hundred nameless columns, as spreadsheets may leave behind.
  // Only Notes may be reported as not read, and the rest must still import.
  const [notes, unused] = ['x'.repeat(600), ','.repeat(100)];
  const right = `Full name,Start date,Monthly salary,Notes${unused}\nBola Ige,1/2/2024,1500,${notes}${unused}\n`;
  await chooseFile('right.csv', right);
  await till.sees('Columns that are not read: Notes.');
  await till.sees('$1,500.00');
  // 1/2/2024 can be 2 January or 1 February, so the program has to ask. The answer below decides
  // what is stored.
  await till.sees('Which day is 1/2/2024 in this file?');
  await inDialog('Jan 02, 2024');
  await inDialog('Import');
  await till.page.waitForSelector('::-p-aria(Open Bola Ige)');
  expect(await find('Bola')).toMatchObject({ start_date: '2024-01-02' });
});

test('a clerk who may not see pay edits a record, and the pay stays', async () => {
  await till.signIn('clerk');
  await till.open('/hr');
  await till.press('Open Tunde Ade');
  await till.sees('Pay details hidden');
  await till.fill('Phone', '0803');
  await inDialog('Save');
  await till.sees('Employee saved');
  // The owner reads the record, because the clerk is not shown the pay. Saving a form with hidden
  // fields must not have emptied them.
  await till.signIn();
  expect(await find('Tunde')).toMatchObject({
    phone: '0803',
    monthly_salary: 90_000,
    bank_name: 'First Bank',
  });
});

/**
 * The words before the colon are the names given to look in the walk below, and tell the record's
 * buttons from those of the page.
 */
const EDITING = ['Add employee', 'Setup', 'record: Save', 'record: Offboard', 'history: Add'];

testOfferedActions(
  {
    address: '/hr',
    window: () => till,
    async walk(look) {
      await look();
      await till.press('Open Tunde Ade');
      // Goes from the page to the record and on to its history, as the buttons of a later step
      // only exist once it is open.
      await look('record');
      await inDialog('History');
      await look('history');
    },
  },
  { viewer: [], clerk: EDITING, owner: [...EDITING, 'Import', 'record: Pay', 'record: Export data'] },
);
