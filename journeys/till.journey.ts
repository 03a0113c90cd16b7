/*
 * Sells at the till in a real window, by scanner, keyboard, finger and mouse, with a test printer
 * that records what it receives. One shop, program, page and printer serve all the tests, so a
 * test that leaves a cart, a printer mode or a window size behind affects the next one. The first
 * test works as the cashier and opens a shift of its own; most others go through `openTill`, which
 * signs in the owner, whose shift is opened at the start. The small helpers poll the page until it
 * shows what is expected, which is how the steps keep pace with the window.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { KeyInput } from 'puppeteer-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startPrinter, type TestPrinter } from '../main/testing/printer.ts';
import { decodeEscPos } from '../main/testing/printerOutput.ts';
import { plugInScanner } from '../main/testing/scanner.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import type { TillSettings } from '../shared/settings/till.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { testOfferedActions } from './offeredActions.ts';

/**
 * Runs from 5000000000100 to 5000000000129, clear of the codes of Tea and Jam.
 */
const CODES = Array.from({ length: 30 }, (_, n) => String(5000000000100 + n));
const [TEA, JAM] = ['5000000000017', '5000000000024'];
/**
 * Given to `expect.poll`, which by default stops after one second.
 */
const PATIENT = { timeout: 30_000 };

let shop: Shop;
let printer: TestPrinter;
let program: Program;
let till: TestWindow;
let scanner: Awaited<ReturnType<typeof plugInScanner>>;

beforeAll(async () => {
  shop = openShop({ modules: ['cash'] });
  printer = await startPrinter();
  const desk = tillOf(shop);
  // The cashier gets no shift here, since the first test has to find the till closed.
  await desk.openShifts(['owner']);
  await desk.product({ name: 'Tea', barcode: TEA, selling_price: 1000, opening_stock: 100 });
  await desk.product({ name: 'Jam', barcode: JAM, selling_price: 400, opening_stock: 100 });
  for (const code of CODES) await desk.product({ name: `Tin ${code}`, barcode: code });
  // Saves over the receipt profile that the shop already has, so that receipts go to the test
  // printer's address.
  await shop.call('settings.savePrinter', {
    id: desk.value<number>(`SELECT id FROM printer_profiles WHERE kind = 'receipt'`),
    name: 'Counter',
    kind: 'receipt',
    connection: 'network',
    address: printer.address,
    is_default: true,
  });
  await shop.call('settings.update', { receipt: { auto_print: true }, appearance: { animations: false } });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 768 });
  scanner = await plugInScanner(till.page);
});
// The question marks let the rest be closed when `beforeAll` failed halfway and some of these were
// never set.
afterAll(async () => {
  await program?.close();
  await printer?.switchOff();
  shop?.close();
});

const texts = (selector: string) =>
  till.page.$$eval(selector, (found) => found.map((element) => element.textContent.trim()));
/**
 * Compares the whole list in page order, so an extra element fails as well. Without expected texts
 * it waits until nothing matches.
 */
const shows = (selector: string, ...expected: string[]) =>
  expect.poll(() => texts(selector), PATIENT).toEqual(expected);
/**
 * Titles go from the lowest dialog to the one on top, as in 'Payment', 'Confirm payment'. A dialog
 * that is already closing does not count, and `dialogs()` waits until none is open.
 */
const dialogs = (...titles: string[]) => shows('.sheet-layer:not(.closing) h2', ...titles);
const total = (amount: string) => shows('.cart-pay strong', amount);

async function press(...keys: KeyInput[]) {
  for (const key of keys) await till.page.keyboard.press(key);
}

/** At a person's pace: a pad takes anything quicker for a scanner. */
const type = (digits: string) => till.page.keyboard.type(digits, { delay: 130 });

/**
 * Walks from wherever the focus is, so it also proves that the button can be reached without a
 * mouse. The text must match exactly, and a button that already has the focus is pressed without a
 * Tab. The limit turns a button that is missing or out of reach into an error instead of an
 * endless loop.
 */
async function tabToAndPress(name: string) {
  const focused = 'document.activeElement.matches("button") && document.activeElement.textContent';
  for (let tabs = 0; (await till.page.evaluate(focused)) !== name; tabs++) {
    if (tabs > 80) throw new Error(`Tab never reached “${name}”`);
    await press('Tab');
  }
  await press('Enter');
}

async function approveAsManager() {
  // Keys go to whatever has the focus, so typing before the field has it would send the code
  // elsewhere.
  await till.page.waitForSelector('.authorize input:focus');
  await till.page.keyboard.type('2222');
  await press('Enter');
}

/**
 * Needs an open shift, as it waits for the drawer's amount. The layout is saved before the page is
 * opened, so that the till comes up in it.
 */
async function openTill(till_layout: TillSettings['till_layout'] = 'classic') {
  await till.signIn('owner');
  await till.ask('settings.update', { pos: { till_layout } });
  await till.open('/pos');
  await till.sees('in the drawer');
}

/**
 * The second press answers the question that the first one raises. Waiting for zero leaves an
 * empty cart to the next test.
 */
async function voidSale() {
  await till.press('Void sale');
  await till.press('Void');
  await total('$0.00');
}

test('a cashier’s shift, by scanner and keyboard alone', async () => {
  await till.signIn('cashier');
  await till.open('/pos');
  await till.sees('Till closed');
  await press('F7');
  await dialogs('The till is closed');
  await press('Enter');
  await dialogs('Open a shift');
  // A second press must not open it with an empty drawer.
  await press('Enter');
  await type('100');
  await press('Enter');
  await till.sees('$100.00 in the drawer');

  // The unknown code in the middle must not stop the one after it: Jam at $4.00 and Tea at $10.00
  // make $14.00.
  await scanner.scan(JAM, '0000000000000', TEA);
  await till.sees('No product has the code 0000000000000');
  await total('$14.00');
  // The till takes an Enter right after a code for the scanner's second one.
  await wait(300);
  await press('Enter');
  await dialogs('Tea');
  await type('3');
  // Three Teas and one Jam: $30.00 + $4.00 = $34.00.
  await press('Enter', 'Escape');
  await dialogs();
  await total('$34.00');

  await press('F4');
  await till.sees('Held as');
  await total('$0.00');
  await press('F3');
  await dialogs('Held sales');
  await tabToAndPress('Resume');
  await dialogs();
  await total('$34.00');

  await press('ArrowUp', 'Enter');
  await dialogs('Tea');
  await tabToAndPress('Discount');
  await dialogs('Discount');
  await type('10');
  await press('Enter');
  // The 10 is a percentage of the Tea line alone: $30.00 less $3.00, plus $4.00 for Jam. Taken off
  // the whole cart it would give $30.60.
  await total('$31.00');
  expect(await accessibilityProblems(till.page)).toEqual([]);

  await press('F8');
  await dialogs('Payment');
  await type('11');
  await press('Enter');
  await till.sees('$11.00 paid of $31.00');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  // Moves from cash to card for the remaining $20.00, which a cashier needs a manager's approval
  // for.
  await press('ArrowRight', 'Enter');
  await till.page.waitForSelector('.authorize input:focus');
  // F4 holds a sale elsewhere on the till. Here the approval has to stay open, as the next steps
  // still type into it.
  await press('F4');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  await approveAsManager();
  await dialogs('Payment', 'Confirm payment');

  // Nothing gets past the question: not Enter, not a function key, not a scan.
  await press('Enter', 'F4', 'F5', 'F9');
  await scanner.scan(JAM);
  await till.sees('Answer the question on the screen');
  await dialogs('Payment', 'Confirm payment');
  await shows('.pay-confirm li', 'Cash $11.00', 'Card $20.00');

  // Somebody decides about the receipt with the mouse, and still confirms as the button says.
  for (const _ of ['off', 'on']) await till.press('Print the receipt');
  await press('Space');
  await dialogs('Sale complete');
  // A function, so that each poll decodes everything received up to then.
  const printed = () => decodeEscPos(Buffer.concat(printer.received)).events;
  await expect.poll(printed, PATIENT).toEqual(expect.arrayContaining(['picture', 'cut', 'drawer']));
  await press('Enter');
  await dialogs();
  // Resuming the sale must have taken it off the held list.
  expect(await till.ask('sales.heldList')).toEqual([]);

  const [sale] = await till.ask('sales.recent');
  const { payments } = await till.ask('sales.get', { id: sale!.id });
  expect(payments).toMatchObject([{ amount: 1100 }, { amount: 2000 }]);
  // Once for the float, once for the sale.
  expect(printed().filter((event) => event === 'drawer')).toHaveLength(2);

  // A scanned receipt number opens that sale, from which the return starts.
  await scanner.scan(sale!.receipt_no);
  await till.sees('Return items');
  await tabToAndPress('Return items');
  await till.fill('Return now: Jam', '1');
  await till.fill('Reason *', 'Not wanted');
  await tabToAndPress('Refund $4.00');
  await approveAsManager();
  await till.sees('1 returned');
  await dialogs();
  await tabToAndPress('Sell');
  // Most of it was paid by card, and so it goes back.
  await till.sees('$111.00 in the drawer');

  // A part payment that is given back after the count leaves nothing of that count.
  await scanner.scan(TEA);
  await press('F8');
  await dialogs('Payment');
  await type('6');
  await press('Enter');
  await till.sees('$6.00 paid of $10.00');
  await press('Escape', 'F7');
  await till.sees('Expected in drawer');
  await tabToAndPress('Close shift');
  // Counts the part payment in: $111.00 + $6.00. Once the $6.00 is given back the count has to be
  // made again, and 111 balances.
  await type('117');
  await tabToAndPress('Close shift');
  await till.sees('Give back $6.00 first');
  await tabToAndPress('Given back');
  await till.sees('Expected in drawer');
  await tabToAndPress('Close shift');
  await type('111');
  await till.sees('The drawer balances');
  await tabToAndPress('Close shift');
  await till.sees('You counted $111.00');
  await press('Enter');
  await till.sees('The drawer balanced');
  await tabToAndPress('Finish and sign out');
  await till.press('Leave');
  await till.page.waitForSelector('.till', { hidden: true });
});

test('a receipt is tried again as a copy when the printer had no paper, since that prints it with a new roll', async () => {
  await openTill();
  // Emptied in place, because the printer goes on adding to this same array.
  printer.received.length = 0;
  printer.mode = 'run dry';
  await scanner.scan(TEA);
  await total('$10.00');
  await press('F9');
  await till.page.waitForSelector('[role=dialog] button.primary:focus');
  await press('Space');
  await till.sees('has no paper');
  printer.mode = 'print';
  await till.press('Try again');
  // Decodes each received entry by itself, so that the failed receipt and its copy give one height
  // each, in the order they were sent.
  const heights = () =>
    printer.received.flatMap((bytes) => decodeEscPos(bytes).pictures.map(({ height }) => height));
  await expect.poll(() => heights().length, PATIENT).toBe(2);
  // It has a line more, which says so.
  expect(heights()[1]).toBeGreaterThan(heights()[0]!);
});

test.each([
  ['classic', '#till-search'],
  ['classic', '#page'],
  ['keypad', '#page'],
] as const)('30 codes in a row give 30 items in their order (%s, focus on %s)', async (layout, focus) => {
  // The total below is 30 tins at $10.00. The search has to end up empty, whichever element had
  // the focus, or digits of a code were left in it.
  await openTill(layout);
  await till.page.focus(focus);
  await scanner.scan(...CODES);
  // A busy computer may be slow to look them up, but loses none.
  await expect
    .poll(() => texts('.cart-words strong'), { timeout: 100_000 })
    .toEqual(CODES.map((code) => `Tin ${code}`));
  await total('$300.00');
  expect(await till.page.evaluate('document.getElementById("till-search").value')).toBe('');
  await voidSale();
});

/** What sticks out of the window, what is too small for a finger, and whether anything but a list scrolls. */
const MISFITS = `[
  ...[...document.querySelectorAll(':is(.till, .sheet) button')]
    .filter((button) => !button.closest('[inert], .product-scroll, .cart-lines, nav'))
    .filter((button) => {
      const box = button.getBoundingClientRect();
      const outside = box.left < 0 || box.top < 0 || box.right > innerWidth || box.bottom > innerHeight;
      return outside || Math.min(box.width, box.height) < 43.5;
    }),
  ...[...document.querySelectorAll('#page, .till, .till-cart, .sheet-body')].filter(
    (box) => box.scrollHeight > box.clientHeight + 1 || box.scrollWidth > box.clientWidth + 1,
  ),
].map((element) => element.ariaLabel ?? element.className + ': ' + element.textContent.slice(0, 30))`;

describe.each(['classic', 'counter', 'keypad'] as const)('the %s layout', (layout) => {
  test.each([
    { width: 1366, height: 768 },
    { width: 1024, height: 640 },
  ])('sells by finger alone at $width × $height, and nothing scrolls', async (size) => {
    // Set before the till is opened, since Puppeteer may reload the page when touch is switched on
    // or off.
    await till.page.setViewport({ ...size, hasTouch: true });
    await openTill(layout);
    // An empty list means that everything fits. Otherwise the failure shows the labels or the
    // first words of the elements at fault.
    const fits = () => expect.poll(() => till.page.evaluate(MISFITS), PATIENT).toEqual([]);
    // Waits until the button is enabled, as a tap on a disabled one would do nothing.
    const tap = async (selector: string) => (await till.page.waitForSelector(`${selector}:enabled`))!.tap();

    await tap('.tile[title=Tea]');
    await tap('.tile[title=Jam]');
    await total('$14.00');
    await fits();
    await tap('.cart-pay');
    await dialogs('Payment');
    await tap('.pay [data-pad-key="2"]');
    await tap('.pay [data-pad-key="0"]');
    await fits();
    await tap('.pay-actions .primary');
    await dialogs('Payment', 'Confirm payment');
    await fits();
    await tap('.center .primary');
    // Pad keys 2 and 0 make $20.00, and the cart costs $14.00.
    await shows('.done-change .num', '$6.00');
    await fits();
  });
});

test('a double click on each step of paying sells once, and the change stays on the screen', async () => {
  // Goes back to the desktop size without touch, which the layout tests had changed.
  await till.page.setViewport({ width: 1366, height: 768 });
  await openTill();
  // Compared with the count afterwards, so the limit has to stay above the number of sales made in
  // this file.
  const before = (await till.ask('sales.recent', { limit: 200 })).length;
  // The second click may land on whatever the first one has just opened, and must not carry out
  // that step too.
  const doubleClick = (selector: string) => till.page.locator(selector).click({ count: 2, delay: 60 });
  await scanner.scan(TEA);
  await total('$10.00');
  await doubleClick('.cart-pay');
  await dialogs('Payment');
  await till.press('$20.00');
  await doubleClick('.pay-actions .primary');
  await dialogs('Payment', 'Confirm payment');
  await doubleClick('.center .primary');
  await shows('.done-change .num', '$10.00');
  expect(await till.ask('sales.recent', { limit: 200 })).toHaveLength(before + 1);

  // A scan while the change is still showing closes that dialog and starts the next sale with the
  // item.
  await scanner.scan(JAM);
  await dialogs();
  await total('$4.00');
  await till.press('Leave the till');
  await till.sees('1 item is in the cart');
  await till.press('Leave');
  await till.page.waitForSelector('.top-bar');
});

test('cash that was typed for a part before a card was chosen can still be added', async () => {
  await openTill();
  await scanner.scan(TEA);
  await total('$10.00');
  await press('F8');
  await dialogs('Payment');
  await type('6');
  // Choosing the card leaves the typed $6.00 out of the payment until it is added as a part; the
  // card then takes the other $4.00.
  await till.press('Card');
  await till.sees('$6.00 in cash is not included');
  await till.press('Add part payment');
  await till.sees('$6.00 paid of $10.00');
  await shows('.pay-amount .num', '$4.00');
  await till.press('Complete sale');
  await shows('.pay-confirm li', 'Cash $6.00', 'Card $4.00');
  await till.press('Confirm');
  await dialogs('Sale complete');
  await press('Enter');
  await dialogs();
});

test('an item that is scanned while somebody types a note is sold and not written down', async () => {
  await openTill();
  await scanner.scan(TEA);
  await total('$10.00');
  await till.press('Note');
  await dialogs('Note');
  await till.page.keyboard.type('Gift');
  await wait(300); // The scanner's keys carry times from before this moment.
  await scanner.scan(JAM);
  await dialogs('Note');
  // Enter saves the note, which must read Gift without the digits of the code, while Jam brings
  // the total to $14.00.
  await press('Enter');
  await total('$14.00');
  await till.sees('Note: Gift');
  await voidSale();
});

test.each(['classic', 'counter', 'keypad'] as const)(
  'a product that was clicked is not added again by what a scanner types (%s)',
  async (layout) => {
    await openTill(layout);
    // A clicked button normally keeps the focus, and an Enter would then click it again: a second
    // Jam would make $8.00.
    await till.page.locator('[title=Jam]').click();
    await total('$4.00');
    // Too short for a code, and one whose Enter comes late.
    for (const code of ['12', '12345']) {
      await till.page.keyboard.type(code);
      await press('Enter', 'Escape');
    }
    await dialogs();
    await total('$4.00');
    await voidSale();
  },
);

const WAYS_OUT = {
  async 'the search'() {
    await till.page.keyboard.down('Control');
    await press('k');
    await till.page.keyboard.up('Control');
    // The search has to hold the focus before its text is typed, or the first letters go to the
    // till.
    await till.page.waitForSelector('[role=dialog] input:focus');
    await till.page.keyboard.type('Customers');
    await press('Enter');
  },
  /** The main process sends this once the notice of the system is clicked. */
  async 'a notice'() {
    const opened = { kind: 'event', event: 'event.pushOpen', payload: { route: '/customers' } };
    // The inner call makes the message text, the outer one turns that text into a string literal
    // for the evaluated script.
    await till.page.evaluate(`zorvalineReceive(${JSON.stringify(JSON.stringify(opened))})`);
  },
};

test.each(['the search', 'a notice'] as const)(
  'a cart that is left through %s gives its money back, and is on the shift’s report',
  async (way) => {
    await openTill();
    // The owner's shift is shared with other tests and may already hold discarded carts, so the
    // test compares with the figures from before.
    const discarded = async () => (await till.ask('cash.currentShift')).report!.discarded;
    const before = await discarded();
    await scanner.scan(JAM);
    await total('$4.00');
    await press('F8');
    await dialogs('Payment');
    await type('1');
    await press('Enter');
    await till.sees('$1.00 paid of $4.00');
    await press('Escape');
    await dialogs();
    await WAYS_OUT[way]();
    await till.sees('1 item is in the cart');
    // The second press must not answer the next question.
    await till.page.locator('.sheet-footer .danger').click({ count: 2, delay: 60 });
    await till.sees('Give back $1.00 first');
    await till.press('Given back');
    await till.page.waitForSelector('.top-bar');
    // One more cart, worth the full 400 cents of Jam; the $1.00 that was paid and given back does
    // not lower it.
    expect(await discarded()).toEqual({ count: before.count + 1, total: before.total + 400 });
  },
);

// The window is passed as a function because this call runs while the tests are being collected,
// before `beforeAll` has set `till`.
testOfferedActions(
  { address: '/pos', window: () => till },
  { cashier: ['Held', 'Recent', 'Shift'], manager: ['Leave the till', 'Held', 'Recent', 'Shift'] },
);
