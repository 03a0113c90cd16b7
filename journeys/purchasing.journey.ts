/*
 * Plays the whole way of buying in a browser window: reorder, approval, delivery, return, payment,
 * and the corrections that come later. The tests share one shop and run in the order they are
 * written, so quantities and balances carry over from one to the next. PO-000001 from the Farm
 * comes from the setup and is used up step by step until it is closed near the end, while
 * PO-000002 is made by the first test. Direct calls through till.ask check the stored result or
 * act as a second person at work while a dialog is open. Stored amounts are in hundredths, so 4720
 * is $47.20.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ElementHandle } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { buyerOf } from '../main/testing/buyer.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole, personWithRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let mill: number;
let depot: number;
let cola: number;
let rice: number;

beforeAll(async () => {
  shop = openShop({ modules: ['purchasing', 'suppliers', 'serials', 'cheques'] });
  await shop.call('cheques.saveBankAccount', { name: 'Main account' });
  const buyer = buyerOf(shop);
  mill = await buyer.supplier('Mill');
  depot = await buyer.supplier('Depot');
  // Depot is paid 500 while nothing is owed to it. The refund test later gets these $5.00 back.
  await shop.call('suppliers.pay', { supplier_id: depot, amount: 500 });
  cola = (await buyer.product({ name: 'Cola', sku: 'COLA', caseOf: 12, reorder_level: 24 })).product_id;
  await buyer.product({ name: 'Phone', cost_price: 5000, reorder_level: 1, track_serials: true });
  rice = (await buyer.product({ name: 'Rice', sku: 'RICE' })).product_id;
  // PO-000001 is approved, and the Farm is owed for most of it. Its syrup came in two batches.
  const { product_id: syrup } = await buyer.product({ name: 'Syrup', track_batches: true });
  // Rice comes first, and later tests rely on that when they take items[0] of this order for Rice.
  const ordered = [rice, syrup].map((product_id) => ({ product_id, quantity: 6, unit_cost: 100 }));
  const order = await buyer.order(ordered, { supplier_id: await buyer.supplier('Farm') });
  // The bare 1 is for Rice and the object for Syrup. After both deliveries 2 of 6 Rice and 6 of 6
  // Syrup have arrived, which at 100 apiece makes a debt of 800.
  await buyer.receive(order, [1, { quantity: 2, batch_no: 'OLD' }]);
  await buyer.receive(order, [1, { quantity: 4, batch_no: 'RECALLED' }]);

  // A single level from an amount of 0 catches orders of any size, and distinct_approvers keeps
  // those who made an order from approving it. This is switched on after PO-000001 has been
  // received.
  const levels = [{ name: 'Manager', role_codes: [], permissions: [], min_amount: 0 }];
  const purchase_order = { enabled: true, min_amount: 0, distinct_approvers: true, levels };
  await shop.call('settings.update', { approval_workflows: { purchase_order } });
  await addRole(shop, 'viewer', ['purchase.view', 'purchase.view_all', 'supplier.view']);
  await addRole(shop, 'receiver', ['purchase.view', 'purchase.receive', 'supplier.view']);
  await personWithRole(shop, 'accountant');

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
 * Opens the picker in the row of the article, searches for Mill and clicks the match, since typing
 * alone chooses nothing.
 */
async function chooseSupplier(article: string) {
  await till.press(`Supplier for ${article}: Choose…`);
  await till.choose(`Supplier for ${article}`, 'Mill');
  await till.page.locator('[role=option]::-p-text(Mill)').click();
}

test('what runs low is ordered, approved, received in two deliveries, partly returned and paid by cheque', async () => {
  await till.open('/purchases');
  await till.press('Suggest a reorder');
  await till.sees('2 items have no supplier.');
  await chooseSupplier('Cola');
  await till.page.locator('[aria-label="Include Phone"]').click();
  // Phone is included but still has no supplier, so the button refuses and names it.
  await till.press('Draft orders for 2 items');
  await till.sees('Choose a supplier for Phone.');
  await chooseSupplier('Phone');
  await till.press('Draft orders for 2 items');
  await till.press('Open PO-000002');
  // Cola has a reorder level of 24 and comes in boxes of 12. The 48 pieces are twice that level
  // and make 4 boxes.
  await till.sees('4 box (48 pc)');

  // Whoever looks again before the goods are there doesn't order them twice.
  await till.open('/purchases');
  await till.press('Suggest a reorder');
  // What is on order counts as coming, so Cola is still listed but no longer ticked.
  await till.page.waitForSelector('[aria-label="Include Cola"]:not(:checked)');
  await till.open('/purchases/2');

  await till.press('Approve');
  await till.sees('Someone else must approve');
  await till.signIn('manager');
  await till.open('/purchases/2');
  await till.press('Approve');
  await till.press('Mark as ordered');

  await till.press('Receive goods');
  await till.fill('Receiving Cola', '1');
  await till.fill('Freight, duty and handling', '11,20');
  // One serial number for two phones: the delivery is refused as a whole until A2 is there as
  // well.
  await till.fill('Serial numbers for Phone', 'A1\n');
  await till.press('Receive 2 lines');
  await till.sees('Could not receive');
  await till.fill('Serial numbers for Phone', 'A1\nA2\n');
  await till.sees('2 of 2 scanned');
  await till.press('Receive 2 lines');
  await till.sees('3 box (36 pc) due');
  // The freight is shared out by value. 12 Cola at 100 and 2 phones at 5000 make 11200, of which
  // 1120 is a tenth, so a Cola costs 110 instead of 100.
  expect(await till.ask('products.get', { id: cola })).toMatchObject({ cost_price: 110, stock_on_hand: 12 });
  await till.press('Receive goods');
  // The 3 boxes left over are filled in already, and Phone has nothing left to receive.
  await till.press('Receive 1 line');
  await till.page.waitForFunction(`!document.querySelector('#page').textContent.includes('due')`);
  // The invoice comes after its goods. The latest delivery stands last.
  await till.press('Supplier invoice number');
  await till.fill('Supplier invoice number', 'M-12');
  await till.press('Save');
  await till.sees('M-12');

  await till.press('Return goods');
  // Quantities are in boxes here: 1 and 3 have arrived, so 5 are too many.
  await till.fill('Return Cola', '5');
  await till.sees('Only 4 box of Cola can go back.');
  await till.fill('Return Cola', '1');
  await till.fill('Why it is going back *', 'Crushed');
  await till.fill('Return Phone', '1');
  await till.press('A1');
  // 12 Cola at $1.00 and one phone at $50.00. The credit follows the order price, without the
  // freight that was added to the cost.
  await till.press('Return for $62.00 credit');
  await till.sees('1 box (12 pc) returned');
  expect(await till.ask('serials.lookup', { serial: 'A1' })).toMatchObject([
    { status: 'returned_to_supplier' },
  ]);

  await till.open('/suppliers');
  await till.press('Pay Mill');
  await till.fill('Amount *', '47.20');
  await till.choose('Paid by', String(tillOf(shop).methodId('transfer')));
  await till.fill('Withholding tax %', '5');
  await till.fill('Discount', '0.20');
  // The discount comes off first: 47.20 less 0.20 is 47.00, of which 5% is 2.35, and 44.65 remain
  // to be handed over.
  await till.sees('Hand over $44.65 · $2.35 kept back');
  await till.press('Record payment');
  await till.sees('Payment recorded');

  await till.open('/cheques?tab=issued');
  await till.press('Record an issued cheque');
  await till.fill('Cheque number *', '000412');
  await till.fill('Amount *', '50');
  await till.choose('From bank account *', '1');
  await till.choose('Supplier *', 'mil');
  await till.press('Mill');
  await till.press('Save');
  await till.press('Open 000412');
  await till.press('Mark cleared');
  // A cleared cheque leaves this list.
  await till.sees('No cheques to show');
  // The balance works out at 0: goods for 14800 and freight of 1120, less the return of 6200, are
  // 9720, and the payments are 5000 and 4720. Tax kept back and discount count as part of the
  // 4720. The later payment stands first.
  expect(await till.ask('suppliers.get', { id: mill })).toMatchObject({
    balance: 0,
    orders: [{ status: 'received' }],
    payments: [
      { amount: 5000, reference: 'Cheque 000412' },
      { amount: 4720, withholding: 235, discount: 20 },
    ],
  });
});

test('a supplier pays back what they were paid too much', async () => {
  await till.open(`/suppliers/${depot}`);
  await till.press('Record refund');
  await till.sees('$5.00 in your favour');
  // Enter is enough, as the amount is filled in with what Depot holds.
  await till.page.keyboard.press('Enter');
  await till.sees('Refund recorded');
  expect((await till.ask('suppliers.get', { id: depot })).balance).toBe(0);
});

test('a payment in advance that was for another supplier is voided', async () => {
  await till.open(`/suppliers/${depot}`);
  await till.press('Pay in advance');
  await till.fill('Amount *', '7');
  // Taken from the current year, so that the date stays in the future whenever the test runs.
  const nextYear = Number(today().slice(0, 4)) + 1;
  await till.fill('Date *', `12/28/${nextYear}`);
  await till.press('Record payment');
  await till.sees('or earlier');
  await till.fill('Date *', '1/1/2026');
  await till.press('Record payment');
  await till.sees('Payment recorded');
  // This button names the payment, and the one pressed after it confirms.
  await till.press('Void payment $7.00');
  await till.sees('What you owe Depot changes by $7.00 again');
  await till.press('Void payment');
  await till.sees('Payment voided');
  expect((await till.ask('suppliers.get', { id: depot })).balance).toBe(0);
});

test('a transfer or cheque to a supplier that is recorded already is pointed out to whoever enters it again', async () => {
  const { id: supplier_id } = await till.ask('suppliers.save', { name: 'Bakery' });
  // Waits until the warning has disappeared, which shows that the last change was taken in and not
  // that the warning had yet to come.
  const isGone = () => till.page.waitForFunction(`!document.body.innerText.includes('it would count twice')`);
  const paidBy = (key: string) => String(tillOf(shop).methodId(key));
  await till.ask('suppliers.pay', {
    supplier_id,
    amount: 900,
    payment_method_id: tillOf(shop).methodId('transfer'),
  });
  await till.open(`/suppliers/${supplier_id}`);
  await till.press('Pay in advance');
  await till.fill('Amount *', '9');
  await till.choose('Paid by', paidBy('transfer'));
  await till.sees('$9.00 to them is recorded already');
  // The same amount by another method isn't the same payment, so the warning goes.
  await till.choose('Paid by', paidBy('cheque'));
  await isGone();
  await till.fill('Reference', '77');
  await till.press('Record payment');
  await till.sees('Payment recorded');

  await till.open('/cheques?tab=issued');
  await till.press('Record an issued cheque');
  await till.fill('Cheque number *', '000077');
  await till.fill('Amount *', '9');
  await till.choose('Supplier *', 'bak');
  await till.press('Bakery');
  // Cheque 000077 is taken for the payment with reference 77: leading zeros don't matter.
  await till.sees('$9.00 to them is recorded already');
  await till.fill('Cheque number *', '000078');
  await isGone();
  await till.choose('From bank account *', '1');
  await till.press('Save');
  await till.sees('Cheque recorded');

  await till.open(`/suppliers/${supplier_id}`);
  await till.press('Pay in advance');
  await till.fill('Amount *', '9');
  await till.choose('Paid by', paidBy('cheque'));
  await till.fill('Reference', '78');
  await till.sees('$9.00 to them is recorded already');
  await till.fill('Reference', '79');
  await isGone();
  // A cheque says what is left after the tax that is kept back.
  await till.fill('Reference', '78');
  await till.fill('Amount *', '10');
  await isGone();
  await till.fill('Withholding tax %', '10');
  // 10% of $10.00 is kept back, which leaves $9.00, the amount of cheque 000078.
  await till.sees('$9.00 to them is recorded already');
});

test('what somebody else pays a supplier, or books of a delivery, while the dialog is open is not done twice', async () => {
  await till.open('/suppliers');
  await till.press('Pay Farm');
  await till.page.waitForSelector('[role=dialog] [name=amount]');
  // Reads the field at once and would fail without it, hence the wait for the dialog above.
  const shown = async () => Number(await till.page.evaluate(`document.querySelector('[name=amount]').value`));
  const owed = await shown();
  const { rows } = await till.ask('suppliers.list', { search: 'Farm' });
  await till.ask('suppliers.pay', { supplier_id: rows[0]!.id, amount: 200 });
  // The amount follows the payment of 200, which is $2.00, while the dialog is open. It is still
  // refused once, so that the person sees what changed.
  await expect.poll(shown).toBe(owed - 2);
  await till.press('Record payment');
  await till.sees('This was changed elsewhere while you were typing');

  await till.open('/purchases/1');
  await till.press('Receive goods');
  await till.fill('Receiving Rice', '2');
  const { items } = await till.ask('purchasing.get', { id: 1 });
  const delivery = { purchase_order_id: 1, items: [{ item_id: items[0]!.id, quantity: 2 }] };
  await till.ask('purchasing.receive', delivery);
  await till.press('Receive 1 line');
  await till.sees('This was changed elsewhere while you were typing');
  // 2 from the setup and 2 from the other person. Had the typed delivery been booked as well, it
  // would be 6.
  expect((await till.ask('purchasing.get', { id: 1 })).items[0]).toMatchObject({ received_quantity: 4 });
});

test('a return that somebody else books while it is typed is not booked twice', async () => {
  await till.open('/purchases/1');
  await till.press('Return goods');
  await till.fill('Return Rice', '1');
  await till.fill('Why it is going back *', 'Damp');
  const { supplier_id, items } = await till.ask('purchasing.get', { id: 1 });
  const { id, product_id } = items[0]!;
  const line = { product_id, purchase_order_item_id: id, quantity: 1 };
  const sameReturn = { supplier_id, purchase_order_id: 1, reason: 'Damp', items: [line] };
  await till.ask('purchasing.returnToSupplier', sameReturn);
  await till.press('Return for $1.00 credit');
  await till.sees('This was changed elsewhere while you were typing');
  expect((await till.ask('purchasing.get', { id: 1 })).items[0]).toMatchObject({ returned_quantity: 1 });
  // Now 4 of the 4 Rice received have gone back, so the 1 that is still typed in the open dialog
  // is too many.
  await till.ask('purchasing.returnToSupplier', { ...sameReturn, items: [{ ...line, quantity: 3 }] });
  await till.sees('of Rice can go back');
});

test('a recalled batch goes back to its supplier, and the other one stays', async () => {
  await till.open('/purchases/1');
  await till.press('Return goods');
  await till.fill('Return Syrup', '3');
  // A credit below the order price of $1.00 is allowed: 3 times 0.90 is 2.70.
  await till.fill('Credit for one Syrup', '0.90');
  const { rows } = await till.ask('products.batches', { search: 'RECALLED' });
  await till.choose('Batch of Syrup', String(rows[0]!.id));
  await till.fill('Why it is going back *', 'Recalled');
  await till.press('Return for $2.70 credit');
  await till.sees('3 returned');
  // 3 of the 4 recalled pieces are gone. Sorting by batch number fixes the order in which the two
  // rows are compared.
  expect((await till.ask('products.batches', { sort: 'batch_no' })).rows).toMatchObject([
    { batch_no: 'OLD', quantity: 2 },
    { batch_no: 'RECALLED', quantity: 1 },
  ]);
});

test('whoever sends back goods of which some were written off says whether these are among them', async () => {
  const stock = async () => (await till.ask('products.get', { id: cola })).stock_on_hand;
  await till.ask('inventory.adjust', { product_id: cola, quantity: 12, reason: 'damage' });
  // Read after the write-off, so that the comparison at the end covers the return alone.
  const before = await stock();
  await till.open('/purchases/2');
  await till.press('Return goods');
  await till.fill('Return Cola', '1');
  await till.fill('Credit for one Cola', '5');
  await till.fill('Why it is going back *', 'Leaking');
  // The form can't be sent until the question about the written-off goods is answered.
  await till.page.waitForSelector('[role=dialog] [type=submit]:disabled');
  await till.press('No, they left it before');
  await till.press('Return for $5.00 credit');
  await till.sees('2 box (24 pc) returned');
  // The box was among the goods written off, so the supplier's credit is booked but the stock
  // isn't lowered a second time.
  expect(await stock()).toBe(before);
});

test('a supplier credits a wrong price, of one delivery or of all', async () => {
  await till.open('/purchases/1');
  await till.press('Correct prices or tax');
  const { receipts } = await till.ask('purchasing.get', { id: 1 });
  await till.choose('For which delivery? *', String(receipts[0]!.id));
  await till.fill('Right price of Syrup', '0.80');
  await till.fill('Credit note or invoice *', '4711');
  // The first delivery brought 2 Syrup, and each is $0.20 cheaper than the $1.00 ordered.
  await till.sees('Credit $0.40');
  await till.choose('For which delivery? *', 'all');
  // Of 6 Syrup 3 went back in the recall, so the correction counts the 3 that were kept: 3 times
  // 0.20 is 0.60.
  await till.press('Credit $0.60');
  await till.sees('$0.60 off what you owe Farm.');
  await till.sees('Price corrections');
});

test('a carrier’s bill that came later is added to what the goods cost', async () => {
  // Goes on from the page of PO-000001 that the test before left open.
  await till.press('Later bill or credit');
  await till.choose('For which delivery? *', 'all');
  await till.choose('Supplier *', 'Depot');
  await till.press('Depot');
  await till.fill('Subtotal *', '3');
  await till.fill('Tax %', '10');
  await till.fill('Credit note or invoice *', 'Waybill 88');
  await till.press('Owe $3.30 more');
  await till.sees('Waybill 88');
  // 3.00 and 10% tax are 3.30. Depot stood at 0 after its refund and the voided payment, so the
  // bill is its whole balance.
  expect((await till.ask('suppliers.get', { id: depot })).balance).toBe(330);

  // Somebody else finds the same bill on the pile.
  await till.press('Later bill or credit');
  await till.choose('Supplier *', 'Depot');
  await till.press('Depot');
  await till.fill('Subtotal *', '3,30');
  await till.fill('Credit note or invoice *', 'WB 88');
  // The bill is typed differently, with the tax inside the subtotal and 'WB' for 'Waybill'. The
  // same total and the same 88 are enough to recognise it, and 89 clears the warning.
  await till.sees('$3.30 is recorded already, with PO-000001');
  await till.fill('Credit note or invoice *', 'WB 89');
  await till.page.waitForFunction(`!document.body.innerText.includes('it would count twice')`);
});

test('an order for a new supplier is made of a chosen product and a sheet with decimal commas', async () => {
  await till.signIn();
  // The address names Cola twice, next to a word and a zero. What comes of it is a single Cola
  // line of 24 pieces.
  await till.open(`/purchases/new?products=${cola},x,0,${cola}`);
  await till.sees('= 24 pc');
  await till.choose('Supplier *', 'Dairy');
  await till.press('Create supplier “Dairy”');
  // Enter goes to whatever has the focus, so it has to be inside the new dialog first.
  await till.page.waitForSelector('[role=dialog] input:focus');
  await till.page.keyboard.press('Enter');
  await till.sees('Dairy added as a supplier');
  await till.fill('Unit cost of Cola', '10');

  const sheet = join(shop.folder, 'list.csv');
  // The cast also drops the null that $ gives when nothing matches.
  const chooser = (await till.page.$('input[type=file]')) as ElementHandle<never>;
  // 'Dealer price' isn't taken for a cost. Two lines are in the sheet, but TEA matches no product,
  // so just 1 lacks a cost.
  writeFileSync(sheet, 'Item Code,Qty,Dealer price\ncola,12,1\nTEA,1,1\n');
  await chooser.uploadFile(sheet);
  await till.sees('1 line has no cost.');
  await till.sees('Columns that are not read: dealer_price.');
  await till.press('Cancel');
  // Quoted fields keep their decimal commas apart from the commas between columns: 2,5 is read as
  // 2.5 and 3,20 as 320.
  writeFileSync(sheet, 'Item Code,Qty,Unit Price\ncola,12,1\nRICE,"2,5","3,20"\nTEA,1,1\n');
  await chooser.uploadFile(sheet);
  await till.sees('2 of 3 matched a product');
  await till.press('Add the matched lines');
  // Clicked twice in a row, and the list below must still hold one order.
  await till.page.locator('#page [type=submit]:not([aria-disabled])').click({ count: 2, delay: 80 });
  await till.sees('Dairy · ordered');
  const { rows } = await till.ask('purchasing.list', { search: 'Dairy' });
  expect(rows).toHaveLength(1);
  // The 12 Cola of the sheet are pieces and join the 24 on the line. The $10.00 typed for a box
  // stays, although the sheet says 1 for a piece.
  expect((await till.ask('purchasing.get', { id: rows[0]!.id })).items).toMatchObject([
    { quantity: 36, unit_cost_in_unit: 1000 },
    { quantity: 2.5, unit_cost: 320 },
  ]);
});

test('new goods that are scanned into an order are created with their barcode, and not named after it', async () => {
  const barcode = '7777777000019';
  await till.open('/purchases/new');
  // The form has to be there before the scan, or the keystrokes would go nowhere.
  await till.sees('No items yet');
  await till.scan(barcode);
  await till.page.locator('[role=option]::-p-text(Create product)').click();
  await till.fill('Name *', 'Honey');
  await till.press('Create and use');
  await till.sees('Honey created');
  expect((await till.ask('products.list', { search: barcode })).rows).toMatchObject([
    { name: 'Honey', barcode },
  ]);
});

test('a product is given its supplier in the editor', async () => {
  await till.open(`/products/${rice}`);
  await till.press('Edit');
  await till.choose('Supplier', 'mil');
  await till.press('Mill');
  await till.press('Save');
  // Polled because the test waits for no message after saving, and an immediate read could come
  // too early.
  await expect
    .poll(async () => (await till.ask('products.get', { id: rice })).supplier_id, { timeout: 30_000 })
    .toBe(mill);
});

testOfferedActions(
  { address: '/purchases', window: () => till },
  { viewer: [], owner: ['Export', 'Suggest a reorder', 'New purchase order'] },
);
// Has to stand before the test that closes this order: 'Receive goods' and 'Close order' are
// expected while some Rice is still due.
testOfferedActions(
  { address: '/purchases/1', window: () => till },
  {
    viewer: [],
    receiver: ['Receive goods', 'Return goods'],
    // The supplier's invoice comes to them.
    accountant: ['Export', 'Correct prices or tax', 'Later bill or credit'],
    owner: [
      'Export',
      'Receive goods',
      'Return goods',
      'Correct prices or tax',
      'Later bill or credit',
      'Change supplier',
      'Close order',
    ],
  },
);
test('a bill whose goods were booked already is pointed out before they count twice', async () => {
  await till.signIn();
  const delivered = await till.ask('purchasing.get', { id: 1 });
  // Brings the Rice of PO-000001 to 5 of 6 and leaves invoice F-9 behind, which is typed as f-9
  // below and recognised all the same.
  await till.ask('purchasing.receive', {
    purchase_order_id: 1,
    supplier_invoice_no: 'F-9',
    items: [{ item_id: delivered.items[0]!.id, quantity: 1 }],
  });
  const items = [{ product_id: rice, quantity: 1, unit_cost: 100 }];
  const { id } = await till.ask('purchasing.save', { supplier_id: delivered.supplier_id, items });
  // Whoever saved the order can't approve it, so the manager steps in.
  await till.signIn('manager');
  await till.ask('purchasing.setStatus', { id, status: 'approved' });
  await till.signIn();
  await till.open(`/purchases/${id}`);
  await till.press('Receive goods');
  await till.fill('Supplier invoice number', 'f-9');
  await till.press('Receive 1 line');
  await till.sees('Invoice f-9 is recorded already, with PO-000001');
  await till.press('Cancel');
  // The old warning must be gone, or the next wait for the same words would be met by it at once.
  await till.page.waitForFunction(`!document.body.innerText.includes('recorded already')`);
  expect((await till.ask('purchasing.get', { id })).status).toBe('approved');
  // Cancelling kept the typed delivery, so this brings the warning up again. The second press
  // under the same name confirms it.
  await till.press('Receive 1 line');
  await till.sees('recorded already');
  await till.press('Receive 1 line');
  await till.sees('Goods received');
  expect((await till.ask('purchasing.get', { id })).status).toBe('received');
});

test('a delivery that came after some goods were typed and before others were counted is asked about for each', async () => {
  const prices = { cost_price: 100, selling_price: 200 };
  const typed = await till.ask('products.save', { ...prices, name: 'Jam', opening_stock: 8 });
  const counted = await till.ask('products.save', { ...prices, name: 'Honey' });
  // With set_to the 9 is the counted stock itself and not a change to it.
  const found = { product_id: counted.id, quantity: 9, set_to: true, reason: 'adjustment' } as const;
  await till.ask('inventory.adjust', found);
  const items = [typed, counted].map((goods) => ({ product_id: goods.id, quantity: 4, unit_cost: 100 }));
  const { id } = await till.ask('purchasing.save', { supplier_id: mill, items });
  await till.signIn('manager');
  await till.ask('purchasing.setStatus', { id, status: 'approved' });
  await till.signIn();
  await till.open(`/purchases/${id}`);
  await till.press('Receive goods');
  await till.press('Receive 2 lines');
  await till.sees('The stock of Jam');
  await till.press('No, after the count');
  await till.sees('The stock of Honey');
  await till.press('Yes, before the count');
  await till.sees('Goods received');
  const held = [typed, counted].map((goods) => till.ask('products.get', { id: goods.id }));
  // Jam gets its 4 on top of the 8 that were typed. Honey's 4 were already there when the 9 were
  // counted, so adding them would make 13.
  expect((await Promise.all(held)).map((goods) => goods.stock_on_hand)).toEqual([12, 9]);
});

test('an order whose rest never comes is closed', async () => {
  await till.open('/purchases/1');
  await till.sees('due');
  await till.press('Close order');
  await till.sees('What has not arrived is no longer on order.');
  // The first press asks, the second confirms. One Rice of 6 is still due and is given up.
  await till.press('Close order');
  await till.page.waitForFunction(`!document.querySelector('#page').textContent.includes('due')`);
  expect((await till.ask('purchasing.get', { id: 1 })).status).toBe('received');
});

test('goods that were moved since their delivery go back to the supplier from where they are', async () => {
  await till.ask('inventory.saveWarehouse', { code: 'SHELF', name: 'Shelf', branch_id: shop.branchId });
  const shelf = (await till.ask('inventory.warehouses')).find(({ code }) => code === 'SHELF')!.id;
  // The whole stock of Rice is moved, so the return can't be served from the warehouse that
  // received it.
  const { stock_on_hand: quantity } = await till.ask('products.get', { id: rice });
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id: shelf };
  const moved = { ...places, items: [{ product_id: rice, quantity }] };
  const { id } = await till.ask('inventory.saveTransfer', moved);
  await till.ask('inventory.dispatchTransfer', { id });
  await till.ask('inventory.receiveTransfer', { id });

  await till.open('/purchases/1');
  await till.press('Return goods');
  await till.fill('Return Rice', '1');
  await till.fill('Why it is going back *', 'Weevils');
  await till.choose('Warehouse', String(shelf));
  await till.press('Return for $1.00 credit');
  await till.sees('off what you owe Farm');
  // The product's stock counts both warehouses: moving it changed nothing, and the return takes 1.
  expect((await till.ask('products.get', { id: rice })).stock_on_hand).toBe(quantity - 1);
});
// Depot is owed the 330 of the carrier's bill by now, so this table rests on what the tests above
// left.
testOfferedActions(
  { address: '/suppliers', window: () => till },
  { viewer: [], owner: ['Export', 'New supplier', 'Pay Depot', 'Pay Farm'] },
);
