/*
 * Works the controls of a gallery in a real browser and checks what the fields show, what the form
 * saved and what the page reports as heard. One gallery serves the whole run, while each test
 * opens a page of its own, which the helpers read at the moment they are called, so a test has to
 * open it first. Bursts of keys and mouse presses bear times from one shared clock, keyTime,
 * because the controls tell a scanner from a person, and a double press from two presses, by the
 * pauses. A helper that sends timed input therefore has to start from that clock.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { KeyInput, Page } from 'puppeteer-core';
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';
import { openGallery, type Pages } from '../testing/pages.ts';

let gallery: Pages;
let page: Page;

beforeAll(async () => {
  gallery = await openGallery();
});
// The gallery is undefined when opening it failed, and a second error here would hide the first.
afterAll(() => gallery?.close());
afterEach(() => page?.close());

const input = (name: string) => `input[name=${name}]`;
const shown = (name: string) => page.$eval(input(name), (box) => (box as HTMLInputElement).value);
const texts = (selector: string) => page.$$eval(selector, (all) => all.map((one) => one.textContent));
/**
 * Asks again until the expectation holds or time runs out, for what the page shows some time after
 * the key.
 */
const eventually = <Value>(read: () => Promise<Value>) => expect.poll(read);

async function press(...keys: KeyInput[]) {
  for (const key of keys) await page.keyboard.press(key);
}

/**
 * Selects all and deletes it before typing, so an empty text simply clears the field. Nothing is
 * pressed afterwards: the field keeps the focus, and what was typed is not yet confirmed by
 * leaving it.
 */
async function retype(selector: string, text: string) {
  await page.focus(selector);
  await page.$eval(selector, (box) => (box as HTMLInputElement).select());
  await press('Backspace');
  await page.keyboard.type(text);
}

/** Real key presses that carry their own times, so that a busy machine does not change the pauses between them. */
async function strike(
  keys: readonly string[],
  pauses: (place: number) => number = () => 10,
  { autoRepeat = false, atOnce = false } = {},
) {
  // The keyboard of Puppeteer takes no time for a key, so these go to the browser through the
  // DevTools protocol, which does.
  const session = await page.createCDPSession();
  // Otherwise well after any earlier burst.
  if (!atOnce) keyTime = Math.max(keyTime, Date.now()) + 100;
  // The pause comes before its key: pauses(5) lies between the fifth and the sixth. For a code of
  // five characters, place 5 is the first Enter.
  const sent = keys.map((key, place) => {
    keyTime += pauses(place);
    // Enter needs a carriage return to act as a typed key. Named keys such as Shift or Tab have no
    // text and go out as raw keys.
    const text = key === 'Enter' ? '\r' : key.length === 1 ? key : undefined;
    const windowsVirtualKeyCode = { Backspace: 8, ' ': 32 }[key];
    const down = session.send('Input.dispatchKeyEvent', {
      type: text ? 'keyDown' : 'rawKeyDown',
      key,
      text,
      windowsVirtualKeyCode,
      autoRepeat: autoRepeat && place > 0,
      timestamp: keyTime / 1000,
    });
    // A space presses a button once it is released.
    const up = { type: 'keyUp', key, windowsVirtualKeyCode, timestamp: keyTime / 1000 } as const;
    return key === ' ' ? Promise.all([down, session.send('Input.dispatchKeyEvent', up)]) : down;
  });
  // Awaited together, not one by one, so that the keys also arrive close together in real time, by
  // which the timers of the page run.
  await Promise.all(sent);
  // The next key is pressed after these.
  await wait(keyTime + 100 - Date.now());
}
/** Some scanners end a code with two Enters. */
const burst = (code: string, pauses?: (place: number) => number) =>
  strike([...code, 'Enter', 'Enter'], pauses);
/**
 * Milliseconds of the last timed key or press. A strike starts at least 100 ms after it, or
 * directly behind it with atOnce. Declared below its users, which is fine as they first run inside
 * a test.
 */
let keyTime = 0;

describe('typed dates and numbers', () => {
  // An empty or missing text is read as null, so null means that nothing was saved.
  const saved = async () => JSON.parse((await texts('[data-saved]'))[0] || 'null');

  // Day comes before month here, so 03/04/26 is 3 April. A comma in "0,5" is still taken as a
  // decimal, "930" becomes 09:30, and $2,500.5 is saved as 250050, in hundredths. The day is typed
  // last and never left, so Enter itself has to take it over before the form is saved.
  it('follow the locale of the shop, and Enter saves what was just typed', async () => {
    page = await gallery.open('section=typing&locale=en-GB');
    await retype(input('quantity'), '0,5');
    await retype(input('price'), '$2,500.5');
    await retype(input('time'), '930');
    await retype(input('moment'), '1/5/26');
    await press('F8');
    expect(await shown('moment')).toBe('01 May 2026');
    await retype(input('day'), '03/04/26');
    await press('Enter');
    expect(await saved()).toMatchObject({
      day: '2026-04-03',
      time: '09:30',
      moment: '2026-05-01T09:30',
      quantity: '0.5',
      price: 250050,
    });
    // After saving, the fields show the tidy form of the values and no longer what was typed.
    expect(await Promise.all(['day', 'quantity', 'price'].map(shown))).toEqual([
      '03 Apr 2026',
      '0.5',
      '2500.50',
    ]);
  });

  // In each round the mistyped text stays as it was, nothing is saved and exactly one error shows.
  // "1,250" is refused because it can be read as 1250 or as 1.25.
  it('say what is wrong and keep the form from being saved', async () => {
    page = await gallery.open('section=typing&locale=en-GB');
    for (const [name, typed, problem] of [
      ['day', '31/02/2026', /^Enter a date like 31\/12\//],
      ['day', '31/12/2025', /^Enter 01 Jan 2026 or later/],
      ['time', '25:00', /^Enter a time like 14:30/],
      ['quantity', '1,250', /^Write 1250 or 1.25/],
      ['quantity', '-1', /^Enter 0 or more/],
      ['price', '12x', /^Enter an amount/],
    ] as const) {
      await retype(input(name), typed);
      await press('Tab');
      // requestSubmit goes through the submit event like a press on the button, whereas submit()
      // would pass it by.
      await page.$eval('form', (form) => form.requestSubmit());
      expect([await shown(name), await saved()]).toEqual([typed, null]);
      expect(await texts('.field-error')).toEqual([expect.stringMatching(problem)]);
      // Emptied again, so that the next round sees no error but its own.
      await retype(input(name), '');
    }
  });

  // "29" is no full date, so 16:30 has no day to belong to yet. It has to be kept until the day is
  // put right, and is then saved with it.
  it('a time that is typed after a mistyped day waits for the right one', async () => {
    page = await gallery.open('section=typing&locale=en-GB');
    await retype(input('moment'), '29');
    await press('Tab');
    await page.keyboard.type('1630');
    await press('Tab');
    expect(await shown('moment')).toBe('29');
    await retype(input('moment'), '1/5/26');
    await press('Enter');
    expect(await saved()).toMatchObject({ moment: '2026-05-01T16:30' });
  });

  // The same "1.250" is an amount of 1250,00 but a doubtful quantity, so the first Enter saves
  // nothing. Values are saved with a point whatever the locale: "1,250" is shown as 1,25 and saved
  // as 1.25.
  it('are read and shown as the shop writes them where that is with decimal commas', async () => {
    page = await gallery.open('section=typing&locale=fr');
    await retype(input('price'), '1.250');
    await retype(input('quantity'), '1.250');
    await press('Enter');
    expect([await shown('quantity'), await saved()]).toEqual(['1.250', null]);
    expect(await texts('.field-error')).toEqual(['Write 1250 or 1,25']);

    await retype(input('quantity'), '1,250');
    await press('Enter');
    expect(await saved()).toMatchObject({ quantity: '1.25', price: 125_000 });
    expect([await shown('quantity'), await shown('price')]).toEqual(['1,25', '1250,00']);
  });

  it('are picked from the calendar by keyboard, within the limits', async () => {
    page = await gallery.open('section=typing&locale=en-GB');
    await retype(input('day'), '03/01/2026');
    // The first ArrowDown opens the calendar on 3 January. A week up would be 27 December, which
    // the limit turns into 1 January; Page Down leads to 1 February and ArrowRight to the 2nd.
    await press('ArrowDown', 'ArrowUp', 'PageDown', 'ArrowRight', 'Enter');
    expect(await shown('day')).toBe('02 Feb 2026');
    // Escape drops the move to the 3rd, so the Enter after it saves the 2nd.
    await press('ArrowDown', 'ArrowRight', 'Escape', 'Enter');
    expect(await saved()).toMatchObject({ day: '2026-02-02' });
  });

  // In the second round the new start, 1 December, is typed while the other field still holds 30
  // November. The start has to survive being later than the end until the new end is typed.
  it('a period moves on, whichever of its days is typed first', async () => {
    page = await gallery.open('section=pickers&locale=en-GB');
    const range = '.dropdown:has(.date-range)';
    await page.locator('.dropdown > button::-p-text(Last 7 days)').click();
    for (const [from, to] of [
      ['01/11/2026', '30/11/2026'],
      ['01/12/2026', '31/12/2026'],
    ] as const) {
      await retype('.date-range .field:nth-of-type(1) input', from);
      await retype('.date-range .field:nth-of-type(2) input', to);
    }
    await page.locator(`${range} button.primary:enabled`).click();
    await page.waitForSelector('.dropdown > button::-p-text(2026-12-01 → 2026-12-31)');
  });
});

describe('at the till', () => {
  // The page's record of what it heard, with commas between the entries; empty when there was
  // nothing.
  const heard = async () => (await texts('[data-heard]'))[0];

  // Pauses of 44 ms still make a scan, but one of 60 ms inside the code, or of 50 ms before its
  // Enter, makes it typing. A burst into the note is not reported as a scan either, which leaves
  // two of the five.
  it('a scanner is told from a person by its speed and by where it types', async () => {
    page = await gallery.open('section=till');
    await burst('AB-12', () => 44);
    await burst('ABCDE', (place) => (place === 2 ? 60 : 10));
    await burst('ABCDE', (place) => (place === 5 ? 50 : 10));
    await page.focus(input('note'));
    await burst('NOTE1');
    await page.focus(input('scan'));
    // The spaces around the code are dropped, the one inside it stays.
    await burst(' A B1 ');
    expect((await heard())?.match(/scan [^,]*/g)).toEqual(['scan AB-12', 'scan A B1']);
    expect(await shown('scan')).toBe('');
  });

  // The keys are struck between an "x" and a "y", so a character that is lost, doubled or put at
  // the end of the box shows up in the result.
  it.each([
    { what: 'typed very fast', keys: [...'terrible'], gives: 'xterribley' },
    { what: 'scanned without an Enter', keys: [...'5000000000017'], gives: 'x5000000000017y' },
    { what: 'that is too short for a code', keys: [...'abc', 'Enter'], gives: 'xabcy' },
    { what: 'corrected at once', keys: [...'abcdef', 'Backspace', 'g'], gives: 'xabcdegy' },
    { what: 'with capitals', keys: [...'abc', 'Shift', 'D', 'Shift', 'E', 'f'], gives: 'xabcDEfy' },
    { what: 'of a key that is held down', keys: [...'aaaaaaaa'], autoRepeat: true, gives: 'xaaaaaaaay' },
    { what: 'with a pause in it', keys: [...'abcdefgh'], pause: 60, gives: 'xabcdefghy' },
  ])('a scan box gets every character of a text $what, once and in its place', async (text) => {
    const { keys, gives, pause = 10, autoRepeat } = text;
    page = await gallery.open('section=till');
    // Slow enough that these two letters cannot count as the start of the burst.
    await page.type(input('scan'), 'xy', { delay: 100 });
    await press('ArrowLeft');
    // The longer pause falls before the sixth key.
    await strike(keys, (place) => (place === 5 ? pause : 10), { autoRepeat });
    // Polled, since the box may get the characters later than the keys were sent.
    await eventually(() => shown('scan')).toBe(gives);
    // Nothing follows later.
    await wait(100);
    expect(await shown('scan')).toBe(gives);
    // Without an Enter not even thirteen fast digits are reported as a scan.
    expect(await heard()).toBe('');
  });

  // Enters 7.5 by finger and by key, then sends a scan that must leave no digit behind. Backspace
  // proves it: it takes away the 5, so that "7." is heard. The last strike has pauses of 50 ms,
  // which is a person again, and its digits are added.
  it('the number pad takes fingers and keys, but no scanned code', async () => {
    page = await gallery.open('section=till');
    const amount = async () => (await texts('[data-amount]'))[0];
    await page.tap('[data-pad-key="7"]');
    await press(',', '5');
    await eventually(amount).toBe('$7.50');
    // In one task, so that no timer of the pad can fall between two keys.
    await page.evaluate(() => {
      for (const key of [...'6001240100011', 'Enter']) {
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
      }
    });
    await press('Backspace', 'Enter');
    await eventually(heard).toMatch(/pad 7\.$/);
    await strike([...'1234', 'Enter'], () => 50);
    await eventually(heard).toMatch(/pad 7\.1234$/);
  });

  // The field has the focus and would take the digits of the code, so the $7.00 shows that they
  // were kept out or taken back.
  it('a barcode scanned into the field of the number pad leaves the amount as it was, and is heard', async () => {
    page = await gallery.open('section=till');
    await page.locator('::-p-text(Use the keyboard)').click();
    await page.keyboard.type('7');
    await burst('6001240100011');
    expect([await texts('[data-amount]'), await heard()]).toEqual([['$7.00'], 'scan 6001240100011']);
  });

  // The first two codes are scanned with the search not focused by the test, the third from a
  // button beside it. None may be appended to the one before.
  it('the search of a list takes what is scanned beside it, and each code replaces the one before', async () => {
    page = await gallery.open('section=page');
    const search = () =>
      page.$eval('.filter-bar input[type=search]', (box) => (box as HTMLInputElement).value);
    for (const code of ['6001240100011', '6001240100035']) {
      await burst(code);
      expect(await search()).toBe(code);
    }
    await page.focus('.filter-bar button');
    await burst('6001240100042');
    expect(await search()).toBe('6001240100042');
  });

  // The characters are wrong for the code, so 1001-A has to be worked out from the physical keys
  // and from Shift, which is the 8 in the modifiers.
  it('a scanner that types for another keyboard, or ends with Tab, is understood, also behind a word', async () => {
    page = await gallery.open('section=page');
    const session = await page.createCDPSession();
    const search = '.filter-bar input[type=search]';
    /** What a French keyboard makes of the keys 1001-A. */
    async function scanOnFrenchKeyboard() {
      const keys = ['&', 'à', 'à', '&', ')', 'Q'];
      const codes = ['Digit1', 'Digit0', 'Digit0', 'Digit1', 'Minus', 'KeyA'];
      // These events need a key position and modifiers, which strike does not send, but they start
      // from the same clock.
      keyTime = Math.max(keyTime, Date.now()) + 100;
      await Promise.all(
        [...keys, 'Tab'].map((key, place) =>
          session.send('Input.dispatchKeyEvent', {
            type: key === 'Tab' ? 'rawKeyDown' : 'keyDown',
            key,
            text: key === 'Tab' ? undefined : key,
            code: codes[place] ?? 'Tab',
            modifiers: key === 'Q' ? 8 : 0,
            timestamp: (keyTime + place * 10) / 1000,
          }),
        ),
      );
    }
    // Scans from a button first, then inside the search. The "x" that the first round leaves there
    // has to give way to the second scan.
    for (const focused of ['.filter-bar button', search]) {
      await page.focus(focused);
      await scanOnFrenchKeyboard();
      await eventually(() => page.$eval(search, (box) => (box as HTMLInputElement).value)).toBe('1001-A');
      // The Tab that ends the code must not carry the focus on to the next control.
      expect(await page.$eval(search, (box) => box === document.activeElement)).toBe(true);
      await retype(search, 'x');
    }
  });

  // A scan replaces an earlier code in the field, but is put behind words such as "Serial ".
  it('a field for a code holds the one that was scanned last, and words stay in front of theirs', async () => {
    page = await gallery.open('section=till');
    await page.focus(input('note'));
    for (const code of ['6001240100011', '6001240100035']) await burst(code);
    expect(await shown('note')).toBe('6001240100035');
    await retype(input('note'), 'Serial ');
    // Keeps the typed word apart from the burst, so that it is not taken as part of the code.
    await wait(100);
    await burst('SN-0001');
    expect(await shown('note')).toBe('Serial SN-0001');
    await retype(input('note'), '');
    // A wireless scanner stumbles in the middle.
    for (const stumble of [2, 6]) {
      // A pause of 80 ms splits the thirteen digits into 2 and 11, or into 6 and 7. The field
      // still has to end up with the whole code, once.
      await burst('6001240100011', (place) => (place === stumble ? 80 : 10));
      expect(await shown('note')).toBe('6001240100011');
      await retype(input('note'), '');
    }
  });

  // All of it happens in one task, so no timer can hand over digits that are being held back. The
  // pointerdown has to do that itself, before the amount is read.
  it('a press finds the digits that were typed right before it', async () => {
    page = await gallery.open('section=till');
    const amount = await page.evaluate(() => {
      for (const key of '42')
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
      return document.querySelector('[data-amount]')?.textContent;
    });
    expect(amount).toBe('$42.00');
  });

  // Shift+F4 has no meaning of its own and falls back to F4, while Ctrl+F4 is heard as itself.
  it('a shortcut answers with any modifier that has none of its own', async () => {
    page = await gallery.open('section=till');
    await page.focus(input('note'));
    for (const modifier of ['Shift', 'Control'] as const) {
      await page.keyboard.down(modifier);
      await press('F4');
      await page.keyboard.up(modifier);
    }
    expect(await heard()).toBe('F4, Ctrl+F4');
  });

  it('a reason is required, and outlives a refusal', async () => {
    page = await gallery.open('section=till');
    const confirm = '[role=dialog] [type=submit]';
    await page.locator('::-p-text(Void sale)').click();
    // Four characters with the spaces, but just two without them, which is not enough.
    await retype('[role=dialog] textarea', ' ab ');
    expect(await page.$(`${confirm}:disabled`)).not.toBeNull();
    await retype('[role=dialog] textarea', 'refuse');
    await page.locator(confirm).click();
    await page.waitForSelector('[role=dialog] [role=alert]');
    // Adds to what is already there: "refused" can be heard only if "refuse" was still in the box
    // after the refusal. The space at the end is dropped.
    await page.type('[role=dialog] textarea', 'd ');
    await page.locator(confirm).click();
    await page.waitForSelector('[role=dialog]', { hidden: true });
    expect(await heard()).toBe('reason refused');
  });
});

describe('the lines of an order', () => {
  const picker = '.line-adder input';
  // Each line as its quantity and name, such as "1 Bread rolls". The quantity is the value of the
  // first input of the row.
  const lines = () =>
    page.$$eval('.line-items tbody tr', (rows) =>
      rows.map((row) => `${row.querySelector('input')?.value} ${row.cells[0]?.firstChild?.textContent}`),
    );

  it('take quick scans one after the other, and keep an unknown code for correcting', async () => {
    page = await gallery.open('section=lines');
    await page.focus(picker);
    // Three codes in one strike, with no time for the list to catch up between them, ended by
    // Enter or by Tab.
    await strike([...'6001240100035', 'Enter', ...'6001240100035', 'Tab', ...'sku-1', 'Tab']);
    await eventually(lines).toEqual(['3 Basmati rice 5 kg', '2 Sunflower oil 2 l', '2 Whole milk 1 l']);
    await burst('999999');
    await page.waitForSelector('.toast.warning');
    // The unknown code is still in the picker, and this one has to take its place instead of being
    // joined to it.
    await burst('6001240100066');
    await eventually(lines).toContain('1 Bread rolls');
  });

  it('ask for the variant, follow Enter from field to field and add up', async () => {
    page = await gallery.open('section=lines');
    await page.type(picker, 'tea');
    await page.locator('[role=option]::-p-text(Green tea)').click();
    // The dialog has to have the focus on a button before the arrow is pressed, or the key would
    // go elsewhere.
    await page.waitForSelector('[role=dialog] button:focus');
    await press('ArrowDown', 'Enter');
    await eventually(lines).toContain('1 Green tea, 50 bags · Mint');

    await page.locator('[aria-label="Remove Sunflower oil 2 l"]').click();
    // The first input of the lines is the quantity of the first one. Enter then leads to the price
    // of the same line.
    await retype('.line-items td input', '0,5');
    await press('Enter');
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Price: Basmati rice 5 kg');
    // Net, tax and total belong together: 10.05 + 0.75 = 10.80.
    expect(await texts('.totals-block dd')).toEqual(['$10.05', '$0.75', '$10.80']);
  });
});

it('neither a held Enter nor a scanned code works the control that has the focus by chance', async () => {
  page = await gallery.open('section=overlays');
  const question = () => page.$$eval('[role=alertdialog], [role=dialog]', (all) => all.length);
  const button = await page.waitForSelector('button::-p-text(Confirm)');
  await button?.focus();
  // The second code has a space in it, which would press the focused button just as Enter would.
  for (const code of ['SKU-0001', 'SKU 0001']) await burst(code);
  expect(await question()).toBe(0);
  // Pressing a key that is already down counts as its repetition. The first Enter opens the
  // question, and the three repeats must not answer it: one dialog and no toast.
  for (let repeated = 0; repeated < 4; repeated++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  expect([await question(), await texts('.toast')]).toEqual([1, []]);
  await page.close();

  page = await gallery.open('section=fields');
  await page.focus('.field select');
  // Letters typed into a select choose an option by its first characters, so the value has to be
  // as before.
  await burst('MUG-0001');
  expect(await page.$eval('.field select', (select) => (select as HTMLSelectElement).value)).toBe('1');
  await page.close();

  page = await gallery.open('section=pickers');
  const words = (await page.$$('[role=combobox]'))[2];
  await words?.focus();
  // The code must not stay behind as text in the combobox once it is left.
  await burst('6001240100011');
  await press('Tab');
  expect(await words?.evaluate((box) => (box as HTMLInputElement).value)).toBe('');
});

/** A mouse press with a time of its own, like a key. */
async function click(selector: string, clickCount: number, pause = 100) {
  // Sent through the protocol for the sake of the time. A first press comes at least a second
  // after everything before it; with a higher clickCount it follows the last one by the given
  // pause.
  const session = await page.createCDPSession();
  const { x, y } = await (await page.waitForSelector(selector))!.clickablePoint();
  keyTime = clickCount > 1 ? keyTime + pause : Math.max(keyTime, Date.now()) + 1000;
  for (const type of ['mousePressed', 'mouseReleased'] as const) {
    const at = { x, y, clickCount, timestamp: keyTime / 1000 };
    await session.send('Input.dispatchMouseEvent', { type, button: 'left', ...at });
  }
}

// Tries both directions: a second press that lands on the drawer just opened, and one that lands
// on the opener behind the drawer just closed. Either would undo what the first press did. Layers
// that are still closing do not count as open.
it('the second half of a double press works neither the dialog that it opened nor what a closed one lay on', async () => {
  page = await gallery.open('section=overlays');
  const open = () => page.$$eval('.sheet-layer:not(.closing)', (all) => all.length);
  const [opener, save] = ['button::-p-text(Drawer)', '.sheet-footer .primary'];
  await click(opener, 1);
  await click(save, 2);
  expect(await open()).toBe(1);
  // Somebody who goes on pressing means what is there now.
  await click(save, 3, 600);
  expect(await open()).toBe(0);
  await click(opener, 1);
  await click(save, 1);
  await click(opener, 2);
  expect(await open()).toBe(0);

  for (const key of ['Enter', ' ']) {
    await page.focus('.row button');
    // By keyboard the second press comes 100 ms after the first, and one drawer is open, untouched
    // by it.
    await strike([key, key], () => 100);
    expect(await open(), key).toBe(1);
    await press('Escape');
    await eventually(open).toBe(0);
  }
});

// Removing a line moves the next one under the pointer, where the second press would remove that
// too. A stepper stays in its place, so quick presses on it all count.
it('the second half of a double press leaves the line alone that has moved up, and works the same control and its neighbour', async () => {
  page = await gallery.open('section=lines');
  const lines = () => page.$$eval('.line-remove > button', (all) => all.length);
  await click('.line-remove > button', 1);
  await click('.line-remove > button', 2);
  expect(await lines()).toBe(1);

  page = await gallery.open('section=till');
  const figure = () => page.$eval('.stepper-figure', (shown) => Number(shown.textContent));
  const before = await figure();
  await click('.stepper button:last-child', 1);
  await click('.stepper button:last-child', 2);
  expect(await figure()).toBe(before + 2);
  // Fingers that go on to the neighbour mean it.
  await click('.stepper button:first-child', 1);
  await click('.stepper button:last-child', 2);
  // One down and one up again: had the second press been ignored, the figure would be one lower.
  expect(await figure()).toBe(before + 2);
});

// The pointer is released outside the button in both halves. What decides is whether the pointer
// moved or the button did.
it('a press counts for the button that moves away under it, unless the finger slides off', async () => {
  page = await gallery.open('section=overlays');
  const open = () => page.$$eval('.sheet-layer', (all) => all.length);
  const opener = (await page.waitForSelector('button::-p-text(Drawer)'))!;
  const { x, y } = await opener.clickablePoint();
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + 100);
  await page.mouse.up();
  expect(await open()).toBe(0);

  await page.mouse.move(x, y);
  await page.mouse.down();
  await opener.evaluate((button) => (button as HTMLElement).style.setProperty('translate', '0 100px'));
  await page.mouse.up();
  expect(await open()).toBe(1);
});

// The first Enter opens the dialog with the name focused. One that comes 200 ms later by its own
// time is ignored, and one that comes well over half a second later saves.
it('a second Enter does not save what a dialog suggests before it can be read', async () => {
  page = await gallery.open('section=page');
  await page.locator('tbody tr').click();
  await (await page.waitForSelector('button::-p-text(Edit)'))?.focus();
  await strike(['Enter']);
  await page.waitForSelector('[role=dialog] [name=name]:focus');
  // atOnce leaves out the usual 100 ms, so the distance is exactly 200 ms however slow the machine
  // is.
  await strike(['Enter'], () => 200, { atOnce: true });
  expect(await page.$('[role=dialog] [name=name]:focus')).not.toBeNull();
  await strike(['Enter'], () => 600);
  await page.waitForSelector('[role=dialog] [name=name]', { hidden: true });
});

// The dialog opens after ten digits and focuses a button. The rest follows 10 ms after the last
// digit by its own time, so its Enter still belongs to the scan and the dialog stays open.
it('a question that opens in the middle of a scan is not answered by its Enter', async () => {
  page = await gallery.open('section=overlays');
  const button = await page.waitForSelector('button::-p-text(Confirm)');
  await strike([...'6001240100']);
  await button?.click();
  await page.waitForSelector(':is([role=alertdialog], [role=dialog]) button:focus');
  await strike([...'11', 'Enter'], undefined, { atOnce: true });
  expect(await page.$$eval('.sheet-layer:not(.closing)', (all) => all.length)).toBe(1);
});

it('a scan into a PIN is taken back, since it would count as a wrong try', async () => {
  page = await gallery.open('section=fields');
  const pin = 'input[type=password][inputmode=numeric]';
  await page.focus(pin);
  await burst('5000000000017');
  // What the field held before the scan, with no digit added or lost.
  expect(await page.$eval(pin, (box) => (box as HTMLInputElement).value)).toBe('2580');
});

// The Enters of both scans leave the dialog open; the one pressed by hand at the end saves. The
// name keeps its code, while the price is compared with what it was before the scan.
it('a code scanned into a form stays in a text field, leaves an amount alone and does not save', async () => {
  page = await gallery.open('section=page');
  await page.locator('tbody tr').click();
  await page.locator('button.primary').click();
  await page.waitForSelector('[role=dialog] [name=name]:focus');
  await burst('INV-0815');
  await page.focus(input('price'));
  const price = await shown('price');
  await burst('1001');
  expect([await shown('name'), await shown('price')]).toEqual([expect.stringContaining('INV-0815'), price]);
  await press('Enter');
  await page.waitForSelector('[role=dialog]', { hidden: true });
});

it('the keys with which an input method is worked reach no list, form or dialog', async () => {
  page = await gallery.open('section=page');
  await page.locator('button.primary').click();
  await page.waitForSelector('[role=dialog] [name=name]:focus');
  await page.keyboard.type('x');
  const session = await page.createCDPSession();
  // Starts a composition that is not finished, so the Escape after it belongs to the input method
  // and must not close the dialog.
  await session.send('Input.imeSetComposition', { text: 'cha', selectionStart: 3, selectionEnd: 3 });
  await press('Escape');
  expect([await shown('name'), await page.$$eval('[role=dialog]', (all) => all.length)]).toEqual(['xcha', 1]);
});

// The text is wrapped in two marks that steer the writing direction. The browser inserts nothing
// for a paste event made by a script, so the text in the field comes from the page's own handling,
// which also has to put it behind "to: ".
it('a pasted address comes without the invisible marks that messengers copy with it', async () => {
  page = await gallery.open('section=till');
  await page.type(input('note'), 'to: ');
  await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', '\u202aama@example.com\u202c');
    const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(paste);
  });
  expect(await shown('note')).toBe('to: ama@example.com');
});

it('drags a row by mouse and by finger, and Escape puts it back', async () => {
  page = await gallery.open('section=work');
  const order = () => texts('[data-order] li');
  // Points just inside the grips, read once. They stand for the places in the list, whichever row
  // lies there later.
  const grips = await page.$$eval('.reorder-grip', (all) =>
    all.map((grip) => grip.getBoundingClientRect()).map(({ x, y }) => [x + 10, y + 10] as const),
  );

  await page.touchscreen.touchStart(...grips[0]!);
  await page.touchscreen.touchMove(...grips[2]!);
  // Waits for the mark that shows the target, since letting go earlier might drop the row nowhere.
  await page.waitForSelector('[data-drop=after]');
  await page.touchscreen.touchEnd();
  await eventually(order).toEqual(['Sewing', 'Finishing', 'Cutting', 'Ready']);

  // The first drag ends with Escape and must change nothing. Had it counted, the second would have
  // moved Cutting to the top instead of Ready.
  for (const cancelled of [true, false]) {
    await page.mouse.move(...grips[3]!);
    await page.mouse.down();
    await page.mouse.move(...grips[0]!);
    await page.waitForSelector('[data-drop=before]');
    if (cancelled) await press('Escape');
    await page.mouse.up();
  }
  await eventually(order).toEqual(['Ready', 'Sewing', 'Finishing', 'Cutting']);
});
