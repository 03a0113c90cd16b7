/*
 * Drives the component gallery in a real browser through Puppeteer, for behaviour that depends on
 * true focus, layout, key presses and touch. One gallery serves the whole run, while each test
 * opens its own section of it and stores it in the shared `page`. The helpers read that variable,
 * so they work only after a test has assigned it, and two tests of this file must not run at once.
 * The hooks close the page after each test and the gallery at the end.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { openGallery, type Pages } from '../testing/pages.ts';

let gallery: Pages;
let page: Page;

beforeAll(async () => {
  gallery = await openGallery();
});
// If the gallery failed to open there is nothing to close, and the hook must not add an error of
// its own.
afterAll(() => gallery?.close());
afterEach(() => page?.close());

/**
 * Chains each press onto the promise of the one before, so that `press('ArrowDown', 'Enter')`
 * sends Enter only when ArrowDown is through.
 */
const press = (...keys: Parameters<Page['keyboard']['press']>[0][]) =>
  keys.reduce((before, key) => before.then(() => page.keyboard.press(key)), Promise.resolve());
const click = (text: string) => page.locator(`::-p-text(${text})`).click();
/**
 * A sheet marked `closing` is still in the document but no longer counts, so titles can be read
 * right after Escape.
 */
const dialogs = () =>
  page.$$eval('.sheet-layer:not(.closing) [role=dialog] h2', (all) => all.map((one) => one.textContent));
/**
 * An element with empty text, such as a button with only an icon, answers with its `aria-label`
 * instead.
 */
const focused = () =>
  page.evaluate(
    () => document.activeElement?.textContent || document.activeElement?.getAttribute('aria-label'),
  );
const value = (selector: string) => page.$eval(selector, (input) => (input as HTMLInputElement).value);
/**
 * Waits for a frame and then 250 ms more, for what is drawn or moved late after the last action.
 */
const settle = () =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done, 250))));

it('closes only the topmost sheet on Escape, and gives the focus back', async () => {
  page = await gallery.open('section=overlays');
  await click('Modal');
  await page.locator('[role=dialog] ::-p-text(Confirm)').click();
  expect(await dialogs()).toEqual(['Add product', 'Delete this product?']);
  // The question on top starts on Cancel, so an Enter pressed at once does not confirm the
  // deletion.
  expect(await focused()).toBe('Cancel');

  await press('Escape');
  expect(await dialogs()).toEqual(['Add product']);
  // The focus returns to the button that opened the closed sheet: first Confirm inside the lower
  // sheet, then Modal on the page.
  expect(await focused()).toBe('Confirm');
  await press('Escape');
  expect(await dialogs()).toEqual([]);
  expect(await focused()).toBe('Modal');

  await click('Not dismissible');
  await press('Escape');
  expect(await dialogs()).toEqual(['Delete this product?']);
});

it('keeps the keyboard inside an open sheet', async () => {
  page = await gallery.open('section=overlays');
  await click('Drawer');
  for (let presses = 0; presses < 8; presses += 1) {
    await press('Tab');
    // The body is allowed, as the focus may rest there between two rounds, and so are the
    // messages. Anything else outside the dialog fails.
    const outside = await page.evaluate(
      () =>
        document.activeElement !== document.body &&
        !document.activeElement?.closest('[role=dialog], .toasts'),
    );
    expect(outside).toBe(false);
  }
});

it('asks for the exact word before it lets a person confirm', async () => {
  page = await gallery.open('section=overlays');
  await click('Confirm by typing');
  const confirm = '[role=dialog] .danger';
  const disabled = () => page.$eval(confirm, (button) => (button as HTMLButtonElement).disabled);
  // Lower case is not enough, while the spaces around ` RESTORE ` below do no harm.
  await page.keyboard.type('restore');
  expect(await disabled()).toBe(true);
  // Enter must not get past the disabled button: the dialog stays open.
  await press('Enter');
  expect(await dialogs()).toHaveLength(1);
  // Selects the wrong word so that the next typing replaces it and is not added to it.
  await page.$eval('[role=dialog] input', (input) => (input as HTMLInputElement).select());
  await page.keyboard.type(' RESTORE ');
  expect(await disabled()).toBe(false);
  await press('Enter');
  await page.waitForSelector('.toast.success');
});

it('shows at most five messages', async () => {
  page = await gallery.open('section=overlays');
  for (let pushed = 0; pushed < 7; pushed += 1) await click('Toast: error');
  expect(await page.$$('.toast')).toHaveLength(5);
});

it.each(['Modal', 'Drawer'])('lays no message over the controls of an open %s', async (sheet) => {
  page = await gallery.open('section=overlays');
  await page.setViewport({ width: 1024, height: 768 });
  await click('Toast: error');
  await click(sheet);
  // Both may still be moving into place, and rectangles measured too early would prove nothing.
  await settle();
  const overlap = await page.evaluate(() => {
    const [toast, dialog] = ['.toast', '[role=dialog]'].map((one) =>
      document.querySelector(one)!.getBoundingClientRect(),
    );
    // Two rectangles overlap only if they do so across and down, so a single false comparison
    // means they are apart.
    return (
      toast!.left < dialog!.right &&
      toast!.right > dialog!.left &&
      toast!.top < dialog!.bottom &&
      toast!.bottom > dialog!.top
    );
  });
  expect(overlap).toBe(false);
});

it('keeps what is being typed into a number field', async () => {
  page = await gallery.open('section=fields');
  const price = 'input[type=number]';
  await page.focus(price);
  await settle();
  // Entered by keyboard, the old value is selected and typing replaces it.
  await page.keyboard.type('2.50');
  expect(await value(price)).toBe('2.50');
  await press('Backspace', 'Backspace', 'Backspace', 'Backspace');
  // While the field has the focus it may stay empty. Only leaving it turns the empty text into 0.
  expect(await value(price)).toBe('');
  await press('Tab');
  expect(await value(price)).toBe('0');

  // On a busy computer the first key comes before the selection, and may repeat the value.
  await page.$eval(price, async (input) => {
    // The field holds 0 from the step before, so the inserted 0 repeats its value. If the field
    // selected its text again during the frame in between, `.5` would replace the 0 and leave `.5`
    // instead of `0.5`.
    const field = input as HTMLInputElement;
    field.focus();
    field.select();
    document.execCommand('insertText', false, '0');
    await new Promise(requestAnimationFrame);
    document.execCommand('insertText', false, '.5');
  });
  expect(await value(price)).toBe('0.5');
});

it('finds a choice by typing, and Escape closes the list alone', async () => {
  page = await gallery.open('section=pickers');
  const box = '[role=combobox]';
  await page.click(box);
  await page.keyboard.type('mwangi 20');
  await press('ArrowDown', 'Enter');
  expect(await value(box)).toBe('Grace Mwangi 200');

  await press('ArrowDown');
  expect(await page.$$('[role=listbox]')).toHaveLength(1);
  expect(await page.$eval('.popup-note', (note) => note.textContent)).toMatch(/^250 more/);
  // This Escape takes away the list but leaves the chosen name in the box.
  await press('Escape');
  expect(await page.$$('[role=listbox]')).toHaveLength(0);
  expect(await value(box)).toBe('Grace Mwangi 200');
});

it('takes a typed choice when the box is left, if it says which one is meant', async () => {
  page = await gallery.open('section=pickers');
  const boxes = await page.$$('[role=combobox]');
  // The cases share one page, so each starts from what the one before left. With several matches
  // the box falls back to the name it had, and the third case must change it from Grace Mwangi
  // 200.
  for (const [place, typed, taken] of [
    // A closed list: several match, one matches, a whole name.
    [0, 'mwangi', 'Daniel Okafor 1'],
    [0, 'mwangi 200', 'Grace Mwangi 200'],
    [0, 'daniel okafor 1', 'Daniel Okafor 1'],
    // One that takes new words.
    [2, 'Bread', 'Bread'],
    [2, 'bread rolls', 'Bread rolls'],
  ] as const) {
    await boxes[place]?.focus();
    await page.keyboard.type(typed);
    const rows = await page.$$eval('[role=option]', (all) => all.map((row) => row.textContent));
    // The row that offers a new word must be there for `Bread`, typed into the box that takes new
    // words.
    expect(rows.includes('Use “Bread”')).toBe(typed === 'Bread');
    await press('Tab');
    expect(await boxes[place]?.evaluate((input) => (input as HTMLInputElement).value)).toBe(taken);
  }
});

it('sorts a table by its headers and gives the delivered order back', async () => {
  page = await gallery.open('section=tables');
  const column = (place: number) =>
    page.$$eval(`.table td:nth-child(${place})`, (cells) => cells.map((cell) => cell.textContent));
  const delivered = await column(4);
  const total = 'th.is-sortable:nth-child(4)';
  await page.waitForSelector(total);
  await page.click(total);
  await page.click(total);
  expect(await column(4)).toEqual([...delivered].reverse());
  expect(await page.$eval(total, (heading) => heading.ariaSort)).toBe('descending');
  // The third activation ends the round of orders. It comes by keyboard, so the heading must
  // answer Enter as well as a click.
  await page.focus(total);
  await press('Enter');
  expect(await column(4)).toEqual(delivered);
});

it('draws only the rows in sight of ten thousand, and sorts them all', async () => {
  page = await gallery.open('section=rows');
  const frame = '.table-frame.virtual';
  const total = 'th.is-sortable:nth-child(4)';
  await page.waitForSelector(total);
  await page.click(total);
  await page.click(total);
  await page.waitForFunction(
    () => document.querySelector('.table tbody td:nth-child(4)')?.textContent === '$999.85',
  );

  // The lowest amount in the last row shows that the sort also covered rows that had not been
  // drawn.
  await page.$eval(frame, (area) => area.scrollTo({ top: area.scrollHeight }));
  await page.waitForFunction(
    () => document.querySelector('.table tbody tr:last-child td:last-child')?.textContent === '$0.00',
  );
  expect((await page.$$(`${frame} tbody tr`)).length).toBeLessThan(60);
});

it('brings the on-screen keyboard up for a field that opens after a touch, not after a click', async () => {
  page = await gallery.open('section=overlays');
  await page.evaluate(() => {
    document.documentElement.dataset.shown = '0';
    const show = () => {
      const { dataset } = document.documentElement;
      dataset.shown = String(Number(dataset.shown) + 1);
    };
    // An own property hides the browser's read-only one. The count is kept on the root element,
    // where later calls into the page can read it.
    Object.defineProperty(navigator, 'virtualKeyboard', { value: { show } });
  });
  const shown = () => page.$eval('html', (root) => root.dataset.shown);
  const opener = await page.waitForSelector('::-p-text(Confirm by typing)');
  await opener?.click();
  await page.waitForSelector('[role=dialog] input:focus');
  expect(await shown()).toBe('0');
  await press('Escape');

  // Lets the first sheet go, so that the tap meets the button and the next wait finds the field of
  // the new sheet.
  await settle();
  await opener?.tap();
  await page.waitForSelector('[role=dialog] input:focus');
  expect(await shown()).toBe('1');
});

it('leaves nothing of an older palette behind', async () => {
  page = await gallery.open('section=buttons&palette=ocean');
  const own = () =>
    page.$eval('html', (root) => [...(root as HTMLElement).style].filter((name) => /surface|bg/.test(name)));
  // Makes sure the filter finds inline properties at all, or the empty list below would prove
  // nothing.
  expect(await own()).toContain('--surface');
  await page.select('select[aria-label=palette]', 'brand');
  expect(await own()).toEqual([]);
});

it('sorts a whole list itself, also from the filter sheet of a phone, where no figure is cut off', async () => {
  page = await gallery.open('section=page', { width: 360, height: 800 });
  await click('Filters');
  // Looked up by its text, so that the test does not depend on the value behind the option.
  const byStock = await page.$eval(
    'option::-p-text(In stock, descending)',
    (option) => option.getAttribute('value') ?? '',
  );
  await page.select('[role=dialog] select', byStock);
  await click('Done');
  const rows = await page.$$eval('.stacked-rows > li', (all) =>
    all.map((row) => ({ text: row.textContent, cut: row.scrollWidth > row.clientWidth })),
  );
  // Sorted as numbers: as texts, 48 and 3 would come before 120.
  expect(rows.map(({ text }) => /In stock(\d+)/.exec(text)?.[1])).toEqual(['120', '48', '17', '3', '0', '0']);
  expect(rows.filter(({ cut }) => cut)).toEqual([]);
});

it('returns from a record to its list as it was filtered', async () => {
  page = await gallery.open('section=page');
  await page.locator('.filter-bar ::-p-text(Low stock)').click();
  await page.locator('tr[aria-label="Open Sunflower oil 2 l"]').click();
  await page.locator('.page-back').click();
  // The pressed button and the three rows together show that the filter outlived the visit to the
  // record.
  await page.waitForSelector('.filter-bar [aria-pressed=true]');
  expect(await page.$$('tbody tr')).toHaveLength(3);
});
