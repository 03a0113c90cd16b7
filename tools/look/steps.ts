/*
 * Carries out single actions on a page, each given as one text from the command line. Steps that
 * go by a name read the accessibility tree through `findNamed`, which keeps trying until the
 * control appears or the time is up. The caller awaits one step and then `settle` before the next,
 * so that a step meets the page its predecessor left behind.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { KeyInput, Page } from 'puppeteer-core';
import { waitUntilSettled } from '../../main/testing/settle.ts';

const TIMEOUT_MS = 8000;

/** What can be done on a page before its picture is taken. Each answers a line to print, or nothing. */
export const STEPS = {
  // `void` drops the result, so nothing is printed for this step.
  press: async (page, name) => void (await (await findNamed(page, name, PRESSABLE)).click()),
  click: (page, selector) => page.locator(selector).setTimeout(TIMEOUT_MS).click(),
  hover: async (page, name) => void (await (await findNamed(page, name, PRESSABLE)).hover()),
  async fill(page, pair) {
    // Only the first `=` separates label and text: `Note=a=b` fills the field "Note" with `a=b`.
    const [label = '', ...text] = pair.split('=');
    await (await findNamed(page, label, FILLABLE)).asLocator().fill(text.join('='));
  },
  write: (page, text) => page.keyboard.type(text),
  async key(page, combination) {
    // Splits at a plus only when something follows it, so `Control++` gives `Control` and `+`.
    const keys = combination.replace('Ctrl+', 'Control+').split(/\+(?=.)/) as KeyInput[];
    for (const key of keys) await page.keyboard.down(key);
    // Keys are released in the reverse order, so a modifier is held until the key it modifies is
    // up.
    for (const key of keys.reverse()) await page.keyboard.up(key);
  },
  wait: (page, text) =>
    page
      .locator(`::-p-text(${JSON.stringify(text)})`)
      .setTimeout(TIMEOUT_MS)
      .wait(),
  eval: async (page, expression) => JSON.stringify(await page.evaluate(expression)),
} satisfies Record<string, (page: Page, value: string) => Promise<unknown>>;

export type Step = { name: keyof typeof STEPS; value: string };

const FILLABLE = ['textbox', 'searchbox', 'combobox', 'spinbutton', 'Date', 'DateTime', 'InputTime'];
const PRESSABLE = [
  ...['button', 'tab', 'link', 'menuitem', 'menuitemradio', 'menuitemcheckbox', 'option', 'radio'],
  ...['checkbox', 'switch', 'DisclosureTriangle', ...FILLABLE, 'row', 'cell', 'StaticText'],
];

/** The control with this accessible name, else the first whose name begins with it. Earlier roles win. */
async function findNamed(page: Page, name: string, roles: readonly string[]) {
  const until = Date.now() + TIMEOUT_MS;
  for (;;) {
    const root = await page.accessibility.snapshot({ interestingOnly: false });
    const nodes = root ? [root] : [];
    // The list grows while the loop runs over it, so the loop also reaches children of children
    // and flattens the whole tree.
    for (const node of nodes) nodes.push(...(node.children ?? []));
    // Sorted by role first: a button comes before a plain text of the same name. An exact name
    // still beats a mere beginning, whatever the roles.
    const controls = roles.flatMap((role) => nodes.filter((node) => node.role === role && node.name));
    const found =
      controls.find((node) => node.name?.trim() === name) ??
      controls.find((node) => node.name?.trim().toLowerCase().startsWith(name.toLowerCase()));
    const element = await found?.elementHandle();
    // The element may have gone since the snapshot. Then the search starts again with a new one.
    if (element) return element;
    if (Date.now() > until) {
      const names = controls.filter(({ role }) => !['row', 'cell', 'StaticText'].includes(role));
      // Keeps the message readable: no repeats, 40 characters a name and 80 names at most.
      const listed = [...new Set(names.map((node) => node.name?.slice(0, 40)))].slice(0, 80).join(' | ');
      throw new Error(`Nothing is named "${name}". On the page: ${listed}`);
    }
    await wait(200);
  }
}

/** Answers false when the page never came to rest. */
export const settle = (page: Page) => waitUntilSettled(page, TIMEOUT_MS);
