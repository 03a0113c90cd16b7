/*
 * Switches settings in their own section and then looks for the effect on the page where it
 * belongs, to prove that a saved choice is really used. The table of cases drives one test, which
 * checks the page before, presses and saves, and checks it again. Shop and window are shared, so
 * settings saved by one case still hold in the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

/** Settings are changed where a person changes them, and then looked for where they have to show. */

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  shop = openShop();
  const [brand] = await shop.call('brands.save', { name: 'Acme' });
  const [category] = await shop.call('categories.save', { name: 'Drinks', color: '#2563eb' });
  // The brand and the coloured category give the till something to show once brands and tinted
  // tiles are switched on.
  await tillOf(shop).product({ brand_id: brand!.id, category_id: category!.id });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Gives source text to be run in the page, not an answer. Quoting through JSON keeps selectors
 * that contain quotes intact.
 */
const has = (selector: string) => `document.querySelector(${JSON.stringify(selector)}) !== null`;
/**
 * Matches only once the products have finished loading.
 */
const PRODUCT = '.product-scroll [aria-busy=false] button';

/**
 * Each key of effects is the label to press, and its value an expression that is true in the page
 * once the setting works. All the effects of a case must hold together, so the switch from tiles
 * to a list has a case of its own.
 */
type Case = { section: string; page: string; ready: string; effects: Record<string, string> };

/** What is pressed in the section, and what each press does to the page. */
const CASES: Case[] = [
  {
    section: 'pos',
    page: '/pos',
    ready: PRODUCT,
    effects: {
      Small: `document.querySelector('.product-grid')?.style.getPropertyValue('--columns') === '6'`,
      'Use brands': `document.querySelector('main').textContent.includes('Acme')`,
      'Colour tiles by category': has(`${PRODUCT}.tinted`),
      'Colourful buttons': has('.till-bar-button[style*="--tone"]'),
    },
  },
  {
    section: 'pos',
    page: '/pos',
    ready: PRODUCT,
    effects: { 'Show products as tiles': has('.product-list') },
  },
  {
    section: 'payments',
    page: '/products?new=1',
    ready: '[role=dialog] [role=switch]',
    effects: {
      'Prices include tax': `[...document.querySelectorAll('[role=dialog] [role=switch][aria-checked=true]')]
        .some((toggle) => toggle.textContent.startsWith('Prices include tax'))`,
    },
  },
  {
    section: 'appearance',
    page: '/audit',
    ready: 'h1',
    effects: {
      Glass: has(':root[data-style=glass]'),
      'Touch screen': has(':root[data-touch=on]'),
      'Show keyboard shortcuts': has(':root[data-shortcuts=off]'),
    },
  },
];

test.each(CASES)('$section settings show on $page', async ({ section, page, ready, effects }) => {
  const names = Object.keys(effects);
  async function shown() {
    // Joins the expressions into one array, so they are read at the same moment and come back in
    // the order of the names. None may have a comma outside brackets, which would shift the
    // answers.
    const found = (await till.page.evaluate(`[${Object.values(effects).join()}]`)) as boolean[];
    return names.filter((_, index) => found[index]);
  }
  await till.open(page);
  await till.page.waitForSelector(ready);
  // Nothing may show yet, or the check after saving would prove nothing.
  expect(await shown()).toEqual([]);

  await till.open(`/settings/${section}`);
  for (const name of names) await till.press(name);
  await till.page.locator('.settings-content [type=submit]:not([aria-disabled])').click();
  await till.sees('Settings saved');
  await till.open(page);
  // The page may take a while to follow, so it is asked again until every effect shows.
  await expect.poll(shown, { timeout: 15_000 }).toEqual(names);
});

test('a tax rate that is no longer available is not offered for products', async () => {
  const rate = { name: 'Old VAT', rate: 16 };
  // Answers with all the rates, from which the id is picked below.
  const rates = await till.ask('settings.saveTaxRate', rate);
  await till.open('/products?new=1');
  const list = await till.page.waitForSelector('::-p-aria([name="Tax"][role="combobox"])');
  // Reads the same list each time. The page is not reloaded, so the rate has to appear and
  // disappear while the form is open.
  const offered = () => list!.$$eval('option', (options) => options.map(({ text }) => text));
  await expect.poll(offered).toContain(rate.name);

  const { id } = rates.find(({ name }) => name === rate.name)!;
  // The rate is kept and only marked as inactive.
  await till.ask('settings.saveTaxRate', { id, ...rate, is_active: false });
  await expect.poll(offered, { timeout: 15_000 }).not.toContain(rate.name);
});
