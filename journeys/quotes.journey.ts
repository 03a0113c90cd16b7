/*
 * Follows quotes through the window: one is written, edited and cancelled, another is sold on
 * account and paid off in two parts. The setup saves two quotes for the same customer and signs in
 * once, and the tests share that window. Results are checked on the page, through service calls
 * and in the text of PDFs saved to disk. At the end, the actions offered to three roles are
 * compared on the quote list and on an opened quote.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PDFiumLibrary } from '@hyzyla/pdfium';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Invoice } from '../main/services/quotes/records.ts';
import { addRow } from '../main/testing/addRow.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let accepted: Invoice;
let open: Invoice;

beforeAll(async () => {
  shop = openShop();
  await shop.call('customers.save', { name: 'Ann' });
  // With no tax rate on the kettle, the totals below are price times quantity less the discount.
  const kettle = { name: 'Kettle', barcode: '40012345', cost_price: 600, selling_price: 1000 };
  await shop.call('products.save', { ...kettle, tax_rate_id: null });
  addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
  const desk = tillOf(shop);
  await desk.openShifts(['owner']);
  const customer_id = await desk.customer({ name: 'Bola Ade', email: 'bola@example.com' });
  const lines = [{ product_id: (await desk.product({ name: 'Toaster' })).id, quantity: 4 }];
  // This quote is used up by the credit sale; the second one stays open, so that the role checks
  // at the end still find its actions.
  accepted = (await shop.call('invoices.save', { customer_id, lines })).invoice;
  open = (await shop.call('invoices.save', { customer_id, lines })).invoice;
  await personWithRole(shop, 'accountant');
  await shop.call('settings.update', { appearance: { animations: false } });
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

async function scan(code: string) {
  // Focus goes to the adder first, so that the code adds a line whatever held the cursor before.
  await till.page.focus('.line-adder input');
  await till.scan(code);
}

/** Answers the save dialog with this title, and reads the saved PDF back as one line of text. */
async function savedPdf(title: string, savedNotice: string): Promise<string> {
  // The title serves both to find the dialog's window and to name the file, so two calls with one
  // title would write to the same path.
  const path = join(program.userData, `${title}.pdf`);
  const dialog = await program.window(title);
  await dialog.fill('Name', path);
  // The window closes under the key.
  await dialog.page.keyboard.down('Enter').catch(() => {});
  // The notice has to come before the read, or the file might be missing or half written.
  await till.sees(savedNotice);
  const library = await PDFiumLibrary.init();
  const pdf = await library.loadDocument(readFileSync(path));
  const text = [...pdf.pages()].map((page) => page.getText()).join(' ');
  // The text is already copied out by now; the document is released before the library that holds
  // it.
  pdf.destroy();
  library.destroy();
  // A dot in a pattern does not match a line break, so the callers' patterns can span the text
  // only once it is one line.
  return text.replace(/\s+/g, ' ');
}

test('a quote is written, changed and cancelled', async () => {
  await till.open('/invoices');
  await till.press('New quote');
  await till.choose('Customer *', 'an');
  await till.press('Ann');
  await scan('40012345');
  // The next piece is scanned while the cursor still stands in the quantity.
  await till.page.locator('[aria-label="Quantity: Kettle"]').click();
  await till.scan('40012345');
  // The second scan must raise the quantity to 2 rather than type its digits into the field: 2 ×
  // 10.00 less 1.50 gives the $18.50 below.
  await till.page.waitForFunction(`document.querySelector('[aria-label="Quantity: Kettle"]')?.value === '2'`);
  await till.fill('Discount: Kettle', '1.50');
  await till.press('Save quote');
  await till.sees('$18.50');

  // Relies on the newest quote coming first, since the setup has already saved two. The expiry
  // date is kept to check that editing leaves it alone.
  const { id, invoice_no, valid_until } = (await till.ask('invoices.list')).rows[0]!;
  await till.press(`Open ${invoice_no}`);
  await till.press('Edit');
  await till.fill('Quantity: Kettle', '0');
  await till.press('Save quote');
  await till.sees('Enter a quantity above 0 for Kettle.');
  // The comma could mark thousands or decimals, so the form asks instead of choosing between 1250
  // and 1.25.
  await till.fill('Quantity: Kettle', '1,250');
  await till.press('Save quote');
  await till.sees('Write 1250 or 1.25');
  // The discount belongs to the line and not to each piece: 3 × 10.00 less 1.50 is $28.50.
  await till.fill('Quantity: Kettle', '3');
  await till.press('Save quote');
  await till.sees('$28.50');

  await till.fill('Cancel this quote', 'Too dear');
  await till.press('Cancel quote');
  await till.sees('It can no longer be changed');
  // The first press only brought up the warning; this one cancels.
  await till.press('Cancel quote');
  await till.sees('Cancelled: Too dear');
  expect(await till.ask('invoices.get', { id })).toMatchObject({
    invoice: { customer_name: 'Ann', valid_until, total: 2850, status: 'cancelled' },
    items: [{ quantity: 3, discount_amount: 150 }],
  });
});

test('a quote becomes a credit sale and is paid in two parts, which the statement shows', async () => {
  await till.open('/invoices');
  await till.press(`Open ${accepted.invoice_no}`);
  await till.press('Download PDF');
  expect(await savedPdf('Save quote', 'PDF saved')).toMatch(/Bola Ade.*Toaster.*Total \$40\.00/);
  await till.press('Email');
  await till.sees('Quote on its way to bola@example.com');

  await till.press('Accept and sell');
  await till.sees('is in the cart');
  // F8 is pressed once the pay button is enabled, as the cart may still be filling.
  await till.page.waitForSelector('.cart-pay:enabled');
  await till.page.keyboard.press('F8');
  await till.press('Customer Account');
  await till.page.keyboard.press('F8');
  // Space presses whatever has the focus, so the confirm button must hold it first.
  await till.page.waitForFunction(
    `document.activeElement.textContent.startsWith('Confirm') && document.activeElement.matches('button')`,
  );
  await till.page.keyboard.press('Space');
  await till.sees('$40.00 was put on the account of Bola Ade.');

  await till.open(`/customers/${accepted.customer_id}`);
  // The account starts at $40.00: 25 leaves 15.00, and another 15 leaves nothing.
  for (const [amount, owing] of [
    ['25', '15.00'],
    ['15', '0.00'],
  ] as const) {
    await till.press('Receive payment');
    await till.fill('Amount *', amount);
    await till.press('Record payment');
    await till.press('Print receipt');
    // Until the frame has a body the chain gives undefined, which the pattern does not match, so
    // the wait goes on. The backslashes are doubled because the pattern sits inside a template
    // string.
    await till.page.waitForFunction(
      `/Still owing\\s+\\$${owing}/.test(document.querySelector('iframe')?.contentDocument?.body?.innerText)`,
    );
    await till.open(`/customers/${accepted.customer_id}`);
  }

  await till.press('Statement PDF');
  // The later receipt is expected above the earlier one.
  expect(await savedPdf('Save the statement', 'Statement saved')).toMatch(
    /Balance due \$0\.00.*Nothing is owed\..*RCV-000002 .* \$15\.00 RCV-000001 .* \$25\.00/,
  );
});

const WRITING = ['New quote', 'Email', 'Edit'];

testOfferedActions(
  {
    address: '/invoices',
    // The call runs while the file loads, before the setup has assigned the window, so a function
    // hands it over later.
    window: () => till,
    // The list and the opened quote offer different actions, so both are looked at.
    walk: async (look) => {
      await look();
      await till.press(`Open ${open.invoice_no}`);
      await look();
    },
  },
  { manager: [...WRITING, 'Accept and sell'], cashier: ['Accept and sell'], accountant: [] },
);
