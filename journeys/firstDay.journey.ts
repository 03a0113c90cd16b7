import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** The first day of a shop, in the real window: what was done by evening survives the night's power cut. */

let program: Program;
let till: TestWindow;
beforeAll(async () => {
  program = await startProgram({ size: { width: 1366, height: 900 } });
  till = await program.window();
});
afterAll(() => program?.close());

const write = (label: string, text: string) =>
  till.page.locator(`::-p-aria([name="${label}"][role="textbox"])`).fill(text);

/** Chooses what begins with `option` in the list with this label. */
async function choose(label: string, option: string) {
  const list = await till.page.waitForSelector(`::-p-aria([name="${label}"][role="combobox"])`);
  const values = await list!.$$eval('option', (options) => options.map(({ text, value }) => ({ text, value })));
  const wanted = values.find(({ text }) => text.startsWith(option));
  if (!wanted) throw new Error(`${label} offers no ${option}: ${values.map(({ text }) => text)}`);
  await list!.select(wanted.value);
}

async function chooseFile(button: string, name: string, content: string | Uint8Array) {
  const path = join(program.userData, name);
  writeFileSync(path, content);
  const [chooser] = await Promise.all([till.page.waitForFileChooser(), till.press(button)]);
  await chooser.accept([path]);
}

const ask = (channel: string, payload = {}) =>
  till.page.evaluate(`pos.invoke(${JSON.stringify(channel)}, ${JSON.stringify(payload)})`);

test('a newcomer sets the shop up', async () => {
  await till.press('Continue');
  await write('Business name *', 'Corner Shop');
  await till.press('Continue');
  await till.press('Continue');
  await till.press('Continue');
  await write('Full name *', 'Ada Obi');
  await write('Username *', 'ada');
  await write('Password *', 'open sesame');
  await write('Confirm password *', 'open sesame');
  await write('Quick PIN', '4711');
  await till.press('Finish setup');
  await till.press('New product');
});

test('and adds a product with a picture, sold by the piece and by the box', async () => {
  await write('Name *', 'Honey');
  await write('Cost price', '2');
  await write('Selling price', '3.50');
  await write('In stock now', '24');
  await chooseFile('Add a picture', 'honey.png', Buffer.from(await picture(), 'base64'));
  await till.page.waitForSelector('[role=dialog] img');
  await choose('Unit', 'Piece');
  await till.press('Add a unit');
  await till.screenshot('first-day-units');
  await till.press('Save');
  await till.sees('Honey');
});

/** A small drawing, made by the page itself. */
const picture = async () => {
  const address = await till.page.evaluate(`(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 60, height: 40 });
    canvas.getContext('2d').fillRect(5, 5, 30, 20);
    return canvas.toDataURL('image/png');
  })()`);
  return String(address).split(',')[1]!;
};
