/*
 * Changes settings on their own pages and checks both what the window shows at once and what the
 * program stored. The tests share one restaurant shop and one signed-in window, and what they save
 * stays, such as the business name or the currency. Most follow one path: open a section, change a
 * field, save, wait for the message, then ask the program afresh through bootstrap.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  // The type decides what is there from the start: the restaurant and kds modules are on in the
  // test that switches them off.
  shop = openShop({ type: 'restaurant' });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Asked anew each time, so it gives what is stored and not what a form still holds.
 */
const bootstrap = () => till.ask('app.bootstrap');
/**
 * Reads only what is set on the root element itself; a value that comes from a style sheet does
 * not show here.
 */
const rootStyle = (name: string) =>
  till.page.evaluate(`document.documentElement.style.getPropertyValue('${name}')`);

/**
 * Waits until the form can be sent, then for the given text, which may also be a question that
 * comes before the saving.
 */
async function save(toast = 'Settings saved') {
  await till.page.locator('[type=submit]:not([aria-disabled])').click();
  await till.sees(toast);
}

test('the settings open on the business, whose new name shows at once', async () => {
  await till.open('/settings');
  await till.fill('Business name *', 'Harbour Grill');
  await save();
  await till.sees('This copy is not updated automatically');
  expect((await bootstrap()).organization?.name).toBe('Harbour Grill');
});

test('what is typed stays when another setting changes elsewhere, which the save keeps', async () => {
  await till.open('/settings');
  await till.fill('Business name *', 'Harbour Bar');
  // Changed behind the open form while the new name is still unsaved. The form has to take this in
  // before the save, which must neither lose the name nor write the old channel back.
  await till.ask('settings.update', { update_channel: 'beta' });
  await till.page.waitForSelector('[name=update_channel] option[value=beta]:checked');
  await save();
  expect((await bootstrap()).settings).toMatchObject({
    business_name: 'Harbour Bar',
    update_channel: 'beta',
  });
});

test('an emptied field shows the default that is stored for it', async () => {
  await till.open('/settings/backup');
  await till.fill('Backups to keep', '');
  await save();
  // An empty value is falsy, so this waits until the form has been given the stored default.
  const shown = await till.page.waitForFunction(`document.querySelector('[name=keep]').value`);
  expect(await shown.jsonValue()).toBe('30');
});

test('a prefix is cleaned as it is typed, and only its own series changes', async () => {
  // The sales series comes first; the others are kept to prove that they stay as they are.
  const [sale, ...others] = await till.ask('settings.listNumbering');
  await till.open('/settings/numbering');
  // Becomes INV2: put in capitals, with the space and the slash dropped.
  await till.fill('Prefix · Sales receipts', 'inv 2/');
  await till.sees('INV2-000001');
  await save('Numbering saved');
  expect(await till.ask('settings.listNumbering')).toEqual([{ ...sale, prefix: 'INV2' }, ...others]);
});

test('a currency with other decimals is saved only after a warning', async () => {
  await till.open('/settings/language');
  await till.page.locator('input[role=combobox][aria-labelledby]').click();
  await till.page.keyboard.type('JPY');
  await till.page.keyboard.press('Enter');
  // Here the text is the warning. Amounts are stored in the smallest unit, so the 100000 behind
  // $1,000.00 would read as ¥100,000 without decimals.
  await save('$1,000.00 becomes ¥100,000');
  // Two decimals still, so nothing is saved until the warning is accepted.
  expect((await bootstrap()).settings.decimal_places).toBe(2);
  await till.press('Change the currency');
  await till.sees('Settings saved');
  // The symbol and the decimals come along with the currency.
  expect((await bootstrap()).settings).toMatchObject({
    currency: 'JPY',
    currency_symbol: '¥',
    decimal_places: 0,
  });
});

test('a module that is switched off takes those that need it along', async () => {
  expect((await bootstrap()).modules).toMatchObject({ restaurant: true, kds: true });
  await till.open('/settings/modules');
  await till.page.locator('::-p-xpath(//button[@role="switch"][starts-with(., "Restaurant")])').click();
  await save();
  // Only restaurant was switched off; kds went with it, while pos does not need it.
  expect((await bootstrap()).modules).toMatchObject({ restaurant: false, kds: false, pos: true });
});

test('a new branch brings its warehouse, a branch that has closed is left, and a department is listed once', async () => {
  // The test needs more than one branch, so the module for it is switched on first.
  await till.ask('settings.update', { modules: { multi_branch: true } });
  await till.open('/settings/branches');
  await till.press('Add branch');
  await till.fill('Name *', 'North');
  await till.fill('Code *', 'nth');
  await till.page.keyboard.press('Enter');
  // The warehouse is made with the branch and takes its code in capitals.
  await till.sees('NTH-MAIN');

  // Nobody has said yet where this computer stands.
  await till.sees('In which branch is this computer?');
  await till.press('North');
  // The answer is stored a moment after the press. Until then there is no branch for this
  // computer.
  await expect.poll(async () => (await bootstrap()).computer_branch).not.toBeNull();
  const { branches, session, computer_branch } = await bootstrap();
  const north = branches.find(({ name }) => name === 'North')?.id;
  // The answer moves the signed-in session as well as the computer.
  expect([session?.branch_id, computer_branch]).toEqual([north, north]);

  await till.page.locator('td::-p-text(North)').click();
  // Switches off the branch in which the window now works; only the first one is then left in the
  // list.
  await till.press('In use');
  await till.press('Save');
  await till.sees('Not in use');
  expect((await bootstrap()).branches).toHaveLength(1);

  await till.open('/settings/branches');
  // The first differs from the existing Kitchen only in its capital and adds nothing; the second
  // is new and loses its spaces. Enter only adds to the form, and the save below stores both at
  // once.
  for (const name of ['kitchen', ' Pastry ']) {
    await till.fill('New department', name);
    await till.page.keyboard.press('Enter');
  }
  await save();
  expect((await bootstrap()).settings.stock_issuing.departments).toEqual([
    'Kitchen',
    'Bar',
    'Housekeeping',
    'Pastry',
  ]);
});

test('a font is tried on the whole window, and undone by leaving without saving', async () => {
  await till.open('/settings/appearance');
  await till.choose('Font', 'lato');
  // Applied without any saving, which is why leaving must undo it.
  await expect.poll(() => rootStyle('--font-sans')).toMatch(/^Lato/);
  await till.page.locator('a[href="#/settings/sound"]').click();
  // Confirms that the unsaved change is to be dropped.
  await till.page.locator('[role=dialog] .button.danger, [role=alertdialog] .button.danger').click();
  await expect.poll(() => rootStyle('--font-sans')).toMatch(/^Quicksand/);

  await till.press('Barcode scan');
  await save();
  // Only the cue that was changed is stored.
  expect((await bootstrap()).settings.sound.cues).toEqual({ scan: false });
});

test('a sign-in design and a palette are saved, and the reset leaves nothing of them', async () => {
  // Kept to compare with after the reset.
  const before = await bootstrap();
  await till.open('/settings/sign-in');
  await till.page.locator('[data-layout=split]').click();
  await till.fill('Headline', 'Welcome aboard');
  await till.choose('Show', 'slides');
  await till.page.waitForSelector('.sign-in-settings input[type=file]');
  // Makes the pictures inside the page, 400 and 3000 wide. Setting the files from a script raises
  // no event, so the change is sent by hand.
  await till.page.evaluate(`(async () => {
    const chosen = new DataTransfer();
    for (const width of [400, 3000]) {
      const canvas = new OffscreenCanvas(width, 1000);
      canvas.getContext('2d').fillRect(0, 0, 200, 200);
      chosen.items.add(new File([await canvas.convertToBlob()], width + '.png', { type: 'image/png' }));
    }
    const input = document.querySelector('.sign-in-settings input[type=file]');
    input.files = chosen.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  })()`);
  await till.sees('400.png was not added');
  // The slide must be in the form before it is saved.
  await till.page.waitForSelector('.sign-in-slides');
  await till.fill('Line under it', 'Fresh every day');
  await till.page.keyboard.press('Enter');
  await till.sees('Settings saved');
  // Exactly one slide, the wide one: the narrow picture was turned down.
  expect((await bootstrap()).sign_in).toMatchObject({
    layout: 'split',
    headline: 'Welcome aboard',
    slides: [{ path: expect.any(String), small: expect.any(String) }],
  });

  await till.open('/settings/branding');
  await till.press('Ocean palette');
  await save('Branding saved');
  // The palette sets its colours on the root element; the reset has to remove them again.
  expect(await rootStyle('--bg')).not.toBe('');
  await till.open('/settings/branding');
  await till.press('Reset branding and sign-in screens');
  await till.sees('Branding saved');
  expect(await rootStyle('--bg')).toBe('');
  // A reset on the branding page also undoes the sign-in design saved earlier in this test.
  expect((await bootstrap()).sign_in).toEqual(before.sign_in);
});

test('the shop’s own wording shows at once, and a made-up placeholder is pointed out', async () => {
  await till.open('/settings/translations');
  await till.choose('Language', 'en');
  await till.page.locator('.settings-content input[type=search]').fill('settings.description');
  // Never saved: it only brings up the warning and is replaced below.
  await till.fill('Your wording · settings.description', 'For {owner}');
  await till.sees('These placeholders are not in the English: {owner}');
  await till.fill('Your wording · settings.description', 'Our house rules');
  await till.page.locator('.wording .primary:not([aria-disabled])').click();
  await till.sees('Translation saved');
  // The description stands beside the page's heading, so the new wording shows there without a
  // restart.
  expect(await till.page.evaluate(`document.querySelector('h1').closest('header').textContent`)).toContain(
    'Our house rules',
  );
});
