/*
 * Watches the splash that covers the page while it loads: it holds back keys and focus, and leaves
 * at a key or by itself. Both tests start from `reload`, which puts a competing field and a key
 * listener into the new page, and then wait for the splash to say that it is ready. All readings
 * are taken inside the page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  program = await startProgram({ headless: true });
  till = await program.window();
});
afterAll(() => program?.close());

/** Loads the page afresh with a field below the splash that asks for the focus and notes each key. */
async function reload() {
  // Doesn't wait for the whole page, so the field can ask for the focus while the splash is still
  // up.
  await till.page.reload({ waitUntil: 'domcontentloaded' });
  await till.page.evaluate(`{
    const field = document.createElement('input');
    field.id = 'below';
    document.body.append(field);
    field.focus();
    window.keys = [];
    document.addEventListener('keydown', (event) => keys.push(event.key));
  }`);
}
const shown = () => till.page.evaluate('document.querySelector("[data-splash]") !== null');
/**
 * The field below answers with its id, the splash's button with its label, so one reading tells
 * them apart.
 */
const focused = () => till.page.evaluate('document.activeElement.id || document.activeElement.ariaLabel');
const ready = () => till.page.waitForSelector('[data-splash][data-ready]');

test('the splash keeps keys and focus from the page, goes at the first key once ready, and gives the focus back', async () => {
  await reload();
  await ready();
  await till.page.keyboard.press('Tab');
  await till.page.evaluate('below.focus()');
  expect(await focused()).toBe('Zorvaline. Press to draw the mark again.');
  await till.press('Zorvaline. Press to draw the mark again.');
  expect(await shown()).toBe(true);
  // With the button still focused, the key would go to it and not to the page as a whole.
  await till.page.evaluate('document.activeElement.blur()');
  await till.page.keyboard.press('a');
  await expect.poll(shown).toBe(false);
  // Whichever field of the page asked last.
  expect(await till.page.evaluate('document.activeElement.matches("input, button")')).toBe(true);
  // Neither Tab nor the "a" that closed the splash has reached the page's listener.
  expect(await till.page.evaluate('keys')).toEqual([]);
});

test('it leaves by itself, sooner for a person who wants no motion', async () => {
  // Set before the reload, so the new page finds the preference from its start.
  await till.page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  await reload();
  await ready();
  await till.page.waitForFunction('!document.querySelector("[data-splash]")');
  // Milliseconds since this page began to load, so loading counts towards both limits.
  const after = Number(await till.page.evaluate('performance.now()'));
  expect(after).toBeGreaterThan(4600);
  expect(after).toBeLessThan(7000);
});
