/*
 * Opens the settings page in a shared gallery and follows the offline storage form through three
 * states: no owner password, a wrong one, and the right one.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openGallery, type Pages } from '../../testing/pages.ts';

let gallery: Pages;
beforeAll(async () => {
  gallery = await openGallery();
});
// The optional call covers a failed `openGallery`, which leaves `gallery` undefined; a second
// error from here would only cloud the first.
afterAll(() => gallery?.close());

it('keeps no copy of the books without the owner’s password, and says why it was refused', async () => {
  const page = await gallery.open('section=settings');
  const enable = await page.waitForSelector('::-p-aria([name="Enable offline storage"][role="button"])');
  const disabled = () => enable!.evaluate((button) => (button as HTMLButtonElement).disabled);
  const fill = (label: string, text: string) =>
    page.locator(`::-p-aria([name="${label}"][role="textbox"])`).fill(text);

  // An authenticator code alone must not enable the button.
  await fill('Authenticator code, if enabled', '123456');
  expect(await disabled()).toBe(true);
  await fill('Owner password', 'open barley');
  await enable!.click();
  const alert = await page.waitForSelector('[role=alert]');
  expect(await alert!.evaluate((words) => words.textContent)).toBe('Wrong password');

  await fill('Owner password', 'open sesame');
  await enable!.click();
  // Passes once the alert is gone or invisible, and fails by timing out if the refusal stays.
  await page.waitForSelector('[role=alert]', { hidden: true });
});
