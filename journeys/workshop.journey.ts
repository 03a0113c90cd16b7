/*
 * Works through the screens of a fashion workshop by clicking and typing, and compares what they
 * show with what the program answers when asked. The setup puts a customer, a custom field and a
 * role into the shop before the program starts on it. All tests share that shop and one signed-in
 * window, so records carry over: the generator bought in one test is opened again by the walk at
 * the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'fashion_design' });
  await shop.call('cash.openShift', { opening_float: 50_000 });
  await shop.call('customers.save', { name: 'Tunde Bello', phone: '0801' });
  // This definition puts the 'Voltage' field into the equipment form, which the generator test
  // fills in.
  await shop.call('customFields.saveDefinition', {
    module: 'fixed_assets',
    label: 'Voltage',
    field_key: 'voltage',
    field_type: 'text',
  });
  // With this single permission, the walk at the end expects the role to be offered one action,
  // 'Report a fault'.
  await addRole(shop, 'operator', ['equipment.use']);

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
// The program goes first, since it runs on the shop. Either may be unset when the setup has
// failed.
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/** Two clicks as fast as a finger makes them. */
async function doublePress(name: string) {
  // The second click does not wait for what the first one sets off. The name has to match in full,
  // so 'Add' does not hit 'Add equipment'.
  await till.page.locator(`::-p-aria([name="${name}"][role="button"])`).click({ count: 2, delay: 40 });
}

test('a client is measured, an odd value is kept on purpose, and two versions are compared', async () => {
  const shirt = (await till.ask('atelier.templates')).find(({ name }) => name === 'Shirt')!;
  await till.open('/atelier/measurements?new=1');
  await till.page.locator('[role=dialog] [type=search]').fill('Tunde');
  await till.page.locator('[role=dialog] .client-list button').click();
  await till.choose('Template', String(shirt.id));
  await till.fill('Neck', '30');
  await till.fill('Chest', '40,5');
  await till.press('Save measurements');
  // The first save only asks. Version 1 appears after 'Keep as measured', and the count of 2 at
  // the end shows that the questioned save made no version of its own.
  await till.sees('Outside the usual range');
  await till.press('Keep as measured');
  await till.sees('Version 1, measured today');

  await till.press('Measure again');
  await till.fill('Neck', '16');
  await till.fill('Chest', '42');
  await till.press('Save measurements');
  await till.sees('Version 2, measured today');
  await till.press('Compare version 1');
  await till.press('Compare version 2');
  // The chest went from '40,5' to 42, and 42 - 40.5 = 1.5, so the comma was read as a decimal
  // mark.
  await till.sees('+1.5');

  await till.fill('Body notes', 'Left shoulder lower');
  await till.press('Save client');
  await till.sees('Client saved');
  const [client] = await till.ask('customers.search', { q: 'Tunde' });
  // The phone number comes from the setup, so saving the body notes must not have wiped it.
  expect(await till.ask('atelier.client', { customer_id: client!.id })).toMatchObject({
    client: { phone: '0801', body_notes: 'Left shoulder lower' },
    profiles: [{ label: 'Self', gender: 'male', versions: 2 }],
  });
  await till.press('Print card');
  await till.sees('Measurements: Self');
});

test('a fabric is received by the roll, and a scanned roll opens it', async () => {
  await till.open('/production/materials');
  await till.press('New material');
  await till.fill('Name *', 'French lace');
  await till.fill('Cost per unit', '180');
  await till.press('Add');
  await till.fill('Roll number', 'LACE-7');
  await till.fill('Length', '1,5');
  await till.choose('Where does it come from? *', 'new');
  await doublePress('Add roll');
  await till.sees('1.5 on hand at $180.00 each');
  await till.press('Close');

  // The roll was entered as 'LACE-7', so the search has to ignore case. Enter follows as it does
  // from a scanner that types like a keyboard.
  await till.page.locator('#page [type=search]').fill('lace-7');
  await till.page.keyboard.press('Enter');
  await till.sees('Supplier prices');
  // Had both presses of 'Add roll' counted, this would be 3 on hand in 2 rolls.
  expect(await till.ask('materials.list')).toMatchObject([{ on_hand: 1.5, rolls: 1 }]);
});

test('a generator is bought, serviced, repaired and fuelled, and a double press pays nothing twice', async () => {
  await till.open('/equipment');
  await till.press('Add equipment');
  await till.fill('Name *', 'Honda');
  await till.choose('Kind', 'generator');
  await till.fill('Cost *', '900');
  await till.fill('Voltage', '230 V');
  await doublePress('Add');
  await till.sees('now worth $900.00');
  await till.sees('230 V');

  await till.press('Schedule a service');
  await till.fill('Service *', 'Oil change');
  await till.fill('Or every (run hours)', '250');
  await till.press('Schedule');
  await till.press('Done');
  await till.fill('What it cost', '15');
  await doublePress('Save');
  await till.sees('Service history');

  await till.press('Report a fault');
  await till.fill('What is wrong *', 'No power');
  await till.press('Report');
  await till.press('Update');
  await till.fill('Cost', '40');
  await doublePress('Fixed');
  await till.sees('Repair updated');

  // `others` has to be empty: a second entry would mean that the double press on 'Add' bought two
  // generators.
  const [generator, ...others] = await till.ask('equipment.list');
  await till.open('/equipment?tab=fuel');
  await till.choose('Generator', String(generator!.id));
  await till.fill('Litres', '12,5');
  await till.fill('Cost', '20');
  await till.fill('Hours run', '4');
  await doublePress('Log');
  await till.sees('Fuel logged');
  await till.press('Running costs');
  // Service 15 + repair 40 + fuel 20 = 75, without the purchase price of 900. Any one of them
  // booked twice would show as 90, 115 or 95.
  await till.sees('$75.00');
  expect(others).toEqual([]);
  expect((await till.ask('equipment.get', { id: generator!.id })).fuel).toMatchObject([{ litres: 12.5 }]);
});

test('a renamed stage keeps its code, and a reminder is reworded', async () => {
  await till.open('/settings/fashion');
  await till.fill('Name of stage 4', '裁剪');
  await till.press('Add a stage');
  await till.press('Save changes');
  await till.sees('Fashion settings saved');
  const { stages } = (await till.ask('app.bootstrap')).settings.fashion;
  // The screen counts stages from 1, so stage 4 is `stages[3]`. The added one lands at index 10,
  // after the ten that were there.
  expect([stages[3], stages[10]?.label]).toEqual([{ code: 'cutting', label: '裁剪' }, 'New stage']);

  await till.open('/settings/fashion-reminders');
  await till.fill('Minutes', '-600');
  await till.press('Save');
  await till.sees('“Fitting, the day before” saved');
  // Looked up by its key, which stays `fitting_24h` even though the offset is now 600 minutes, or
  // ten hours.
  expect((await till.ask('atelier.reminders')).find(({ key }) => key === 'fitting_24h')?.offset_minutes).toBe(
    -600,
  );
});

testOfferedActions(
  {
    address: '/equipment',
    // A function, because this call runs while the tests are being collected, before `beforeAll`
    // has set `till`.
    window: () => till,
    async walk(look) {
      // Looks at the bare page first, then at the opened drawer, whose actions are listed below
      // with the prefix 'drawer: '. The drawer can open only if the generator test has run.
      await look();
      await till.press('Open Honda');
      await look('drawer');
    },
  },
  {
    operator: ['drawer: Report a fault'],
    owner: [
      'Add equipment',
      'Running costs',
      'drawer: Report a fault',
      'drawer: Lost or damaged',
      'drawer: Schedule a service',
      'drawer: Done',
    ],
  },
);
