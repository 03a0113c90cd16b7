/*
 * Drives the gallery's pages in a real browser to test custom fields, price rules and quick
 * product creation from the keyboard to the text on screen. One gallery serves all the tests,
 * while each opens its own page, which is closed afterwards so that no typed state carries over.
 * The helpers find things as a person would, by their text, or by the `data-answer` mark of a
 * field.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { openGallery, type Pages } from '../../testing/pages.ts';

let gallery: Pages;
let page: Page;

beforeAll(async () => {
  gallery = await openGallery();
});
// The `?.` keeps a gallery that failed to open from adding a second error here.
afterAll(() => gallery?.close());
afterEach(() => page?.close());

const click = (text: string) => page.locator(`::-p-text(${text})`).click();
const answer = (key: string) => `[data-answer="categories.${key}"] input`;
const typedIn = (selector: string) => page.$eval(selector, (input) => (input as HTMLInputElement).value);

/**
 * Three clicks select the whole line and Backspace empties it, so an empty `text` leaves the field
 * blank. Real key presses are sent, which lets inputs react to each character.
 */
async function retype(selector: string, text: string): Promise<void> {
  await page.locator(selector).click({ count: 3 });
  await page.keyboard.press('Backspace');
  await page.keyboard.type(text);
}

it('changes the answers of a saved record, and sends nothing that a field refuses', async () => {
  page = await gallery.open('section=records');
  await click('Edit details');
  await retype(answer('deposit'), '12,50');
  await retype(answer('aisle'), '');
  // The comma was taken as a decimal mark, and the amount was written out in full once the field
  // was left.
  expect(await typedIn(answer('deposit'))).toBe('12.50');
  await click('Save details');
  await page.waitForSelector('::-p-text(This is required)');
  // The refused field must have the focus: the next step types straight away, without a click.
  await page.waitForFunction((selector) => document.activeElement?.matches(selector), {}, answer('aisle'));

  await page.keyboard.type('7');
  // There is no 31st month, so this cannot be a date in either order of day and month.
  await retype(answer('since'), '31/31/2026');
  await click('Save details');
  await page.waitForSelector(`${answer('since')}[aria-invalid=true]:focus`);
  await retype(answer('since'), '3/14/26');
  await click('Save details');
  await page.waitForSelector('.answers-view ::-p-text($12.50)');
  // Needs no wait of its own, as the amount found just before comes from the same reading of the
  // record.
  expect(await page.$('.answers-view ::-p-text(Mar 14, 2026)')).not.toBeNull();
});

it('keeps the text of a price rule while it is typed, and reads it again for an amount', async () => {
  page = await gallery.open('section=answers');
  const second = '.price-rule:nth-child(2)';
  // The percent sign in the text makes this a percentage. Both prices fit a base of $8.00: 8 ×
  // 1.125 = 9, and later 8 + 25 = 33.
  await retype(`${second} input`, '12,5%');
  expect(await typedIn(`${second} input`)).toBe('12,5%');
  await page.waitForSelector(`${second} ::-p-text(Sells at $9.00)`);
  await retype(`${second} input`, '25');
  // Switching the kind of rule must read the "25" already there as an amount, without typing it
  // again.
  await page.locator(`${second} button:nth-child(2)`).click();
  await page.waitForSelector(`${second} ::-p-text(Sells at $33.00)`);
});

it('makes a product on the spot once it has a name and what the shop requires', async () => {
  page = await gallery.open('section=records');
  await click('Add product');
  const [name, aisle] = ['.quick-create > .field:first-child input', '.quick-create [data-answer] input'];
  await page.waitForSelector(aisle);
  // Three characters, but one letter: the spaces around it must not count towards the two.
  await retype(name, ' x ');
  await page.keyboard.press('Enter');
  await page.waitForSelector('::-p-text(Give it a name of at least two letters.)');
  // With the name accepted, the next refusal comes from the shop's required field.
  await retype(name, 'Rice');
  await page.keyboard.press('Enter');
  await page.waitForSelector('::-p-text(This is required)');
  await page.locator(aisle).fill('4 B');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.toast ::-p-text(Rice created)');
});
