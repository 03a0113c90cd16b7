/*
 * Follows customers who owe money, have credit or belong to a group, through the pages where staff
 * deal with them. The setup makes six sales of tea at $10.00 in a fixed order, and the tests refer
 * to them by number. Each of the first tests takes a customer of its own, so that one's payments
 * don't disturb another's debt. Dora is the exception: her credit is first warned about and then
 * spent. Windows do the work under test, while till.ask sets up what happens elsewhere and checks
 * the records.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Goods, tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let shop: Shop;
let program: Program;
let till: TestWindow;
let tea: Goods;
let amina: number;
let transfer: number;

beforeAll(async () => {
  shop = openShop({ modules: ['loyalty'] });
  const seller = tillOf(shop);
  await seller.openShifts(['owner']);
  tea = await seller.product({ name: 'Tea', opening_stock: 20 });
  amina = await seller.customer({ name: 'Amina Yusuf' });
  const bisi = await seller.customer({ name: 'Bisi' });
  // The order fixes the numbers. Amina gets sales 1 and 2 for $10.00 and $30.00, Bisi gets 3 and 4
  // for the same amounts, and with no payments all four are owed. Chidi's sale by cheque is then
  // 5.
  for (const customer_id of [amina, bisi])
    for (const quantity of [1, 3]) await seller.sell([seller.line(tea, quantity)], [], { customer_id });
  const customer_id = await seller.customer({ name: 'Chidi' });
  await seller.sell([seller.line(tea, 2)], [seller.pay('cheque', 2000)], { customer_id });
  const dora = await seller.customer({ name: 'Dora' });
  const sold = await seller.sell([seller.line(tea)], [seller.pay('cash', 1000)], { customer_id: dora });
  // Refunding to credit gives out no cash: the $10.00 stays on Dora's account, where two later
  // tests need it.
  await seller.refund(sold, [1], { refund_method_id: seller.methodId('credit') });
  transfer = seller.methodId('transfer');
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const enter = () => till.page.keyboard.press('Enter');
const dialogsClosed = () => till.page.waitForSelector('[role=dialog]', { hidden: true });
/**
 * Wants the field to hold the amount and to have the focus, so that a cashier can press Enter
 * straight away.
 */
const amountIs = (text: string) =>
  till.page.waitForFunction(`document.querySelector('input[name=amount]:focus')?.value === '${text}'`);

test('a debt is paid in two parts, after which the customer can be forgotten', async () => {
  await till.open('/customers?filter=owing');
  await till.press('Open Amina Yusuf');
  await till.press('Pay SALE-000002');
  // The amount offered is that of the chosen sale, 30.00, and not the whole debt of 40.00.
  await amountIs('30.00');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  // One cent over the debt of 10 + 30 is the smallest amount that has to be refused.
  await till.fill('Amount *', '40.01');
  await till.sees('They owe only $40.00.');
  // More than sale 1 but less than sale 2 comes to: 40 − 25 leaves 15, which the next payment is
  // then offered.
  await till.fill('Amount *', '25');
  await enter();
  await till.sees('Amina Yusuf still owes $15.00.');
  await till.press('Done');
  await till.sees('Part paid');

  await till.press('Receive payment');
  await amountIs('15.00');
  await enter();
  await till.sees('Amina Yusuf owes nothing now.');
  await till.press('Done');
  const { rows } = await till.ask('payments.list', { customerId: amina });
  // The newest payment comes first, so the 15.00 stands before the 25.00.
  expect(rows.map(({ amount }) => amount)).toEqual([1500, 2500]);

  // She owes nothing by now. The first press asks and the second confirms.
  await till.press('Forget');
  await till.press('Forget them');
  await dialogsClosed();
  expect(await till.ask('customers.get', { id: amina })).toMatchObject({ name: 'Forgotten customer' });
});

test('a payment for a sale that was paid meanwhile does not become one for another sale', async () => {
  await till.open('/customers?filter=owing');
  await till.press('Open Bisi');
  await till.press('Pay SALE-000003');
  await amountIs('10.00');
  const { id, customer_id } = (await till.ask('sales.get', { id: 3 })).sale;
  // Pays the sale behind the open form's back, as another till could. Bisi still owes $30.00 for
  // sale 4.
  await till.ask('payments.record', { customer_id: customer_id!, sale_id: id, amount: 1000 });
  await till.sees('Owes $30.00');
  // The field has to go empty. Had it kept 10.00 or taken up 30.00, Enter would record a payment
  // that nobody meant.
  await till.page.waitForFunction(`document.querySelector('input[name=amount]')?.value === ''`);
});

test('a cheque that bounced is owed again, and what is transferred instead goes back that way', async () => {
  const approve = async () => {
    await till.fill('Supervisor’s PIN', '1111');
    await till.press('Approve');
  };
  await till.open('/payments');
  await till.press('Void payment SALE-000005');
  await till.fill('Reason *', 'It bounced');
  await till.press('Void payment');
  await approve();
  await till.sees('Payment voided');
  const { sale } = await till.ask('sales.get', { id: 5 });
  // With the cheque voided, both teas are unpaid again: 2 × 1000.
  expect(sale).toMatchObject({ balance_due: 2000 });

  // Nobody hands out money for goods that were never paid for.
  await till.open('/sales/5');
  await till.press('Return items');
  await till.fill('Return now: Tea', '1');
  await till.sees('Refund $0.00');
  await till.fill('Return now: Tea', '');
  await till.press('Cancel');
  await dialogsClosed();

  const customer_id = sale.customer_id!;
  // No sale is named, yet the money has to settle sale 5, as it is the one Chidi owes for.
  await till.ask('payments.record', { customer_id, amount: 2000, payment_method_id: transfer });
  const returnTea = async () => {
    await till.open('/sales/5');
    await till.press('Return items');
    await till.fill('Return now: Tea', '1');
    await till.fill('Reason *', 'Not wanted');
    await till.press('Refund $10.00');
    await approve();
  };
  await returnTea();
  await till.sees('1 returned');
  const { returns } = await till.ask('sales.get', { id: 5 });
  // One of the two paid teas comes back, so 1000 is paid out, by transfer and not by the cheque
  // that was voided.
  expect(returns).toMatchObject([{ payout: 1000, refund_method_id: transfer }]);

  const line = { key: 'tea', product_id: tea.id, name: tea.name, quantity: 1, unit_price: 1000 };
  // Bought without paying, so Chidi owes 1000 when the second tea of sale 5 comes back. The refund
  // of 1000 has to cancel that debt, which leaves a balance of 0.
  await till.ask('sales.checkout', { lines: [line], payments: [], customer_id });
  await returnTea();
  await till.sees('2 returned');
  // Whoever buys on account and owes gets no money.
  expect((await till.ask('customers.get', { id: customer_id })).account_balance).toBe(0);
});

test('who deletes a customer hears of the credit that is lost with them', async () => {
  await till.open('/customers');
  await till.press('Open Dora');
  await till.press('Delete');
  await till.sees('Dora still has $10.00 of credit');
  // Cancelling matters beyond this test, because the next one sells to Dora.
  await till.press('Cancel');
});

test('whoever exchanges goods for dearer ones pays the difference, and owes nothing', async () => {
  await till.open('/pos');
  await till.press('Walk-in customer Add a customer to earn points');
  await till.page.locator('.sheet-row ::-p-text(Dora)').click();
  await dialogsClosed();
  // Clicking the same tile again adds to the quantity, so three clicks make $30.00.
  for (let count = 0; count < 3; count++) await till.page.locator('.tile ::-p-text(Tea)').click();
  await till.page.waitForSelector('.cart-pay:enabled strong::-p-text($30.00)');
  await till.page.keyboard.press('F8');
  // Credit can only cover what is left at the end: 30 − 10 = 20 has to be taken in another way
  // before the account can pay the rest.
  await till.sees('There is $10.00 of credit on the account. To use it, take the other $20.00 first.');
  await till.page.keyboard.type('20');
  await till.press('Add part payment');
  await till.press('Customer Account');
  await till.press('Complete sale');
  // The button that was pressed keeps the focus until the question is there.
  await till.sees('Confirm payment');
  await till.page.waitForSelector('[role=dialog] button.primary:focus ::-p-text(Space)');
  await till.page.keyboard.press('Space');
  await till.sees('Sale complete');
  const [dora] = await till.ask('customers.search', { q: 'Dora' });
  expect(dora!.account_balance).toBe(0);
});

test('a new group gets a member, points and its own price', async () => {
  await till.open('/customers');
  await till.press('Groups');
  await till.press('Add a group');
  await till.fill('Name of the group *', 'Trade');
  await enter();
  await till.sees('Group added');
  await till.press('Close');
  await dialogsClosed();
  // The shop has no other group, so the first in the list is the new one.
  const [group] = await till.ask('customerGroups.list');

  await till.press('New customer');
  await till.fill('Name *', 'Bola Ade');
  await till.page.select('select[name=customer_group_id]', String(group!.id));
  await till.fill('Days to pay', '14');
  await till.press('Save');
  await dialogsClosed();
  await till.press('Open Bola Ade');
  await till.sees('14 days');
  await till.press('Record a refusal');
  // The button goes once the refusal is recorded. Only then is agreement given, which has to
  // replace the refusal, as the last check confirms.
  await till.page.waitForFunction(`!document.body.innerText.includes('Record a refusal')`);
  await till.press('Agrees to marketing messages');
  await till.press('Adjust');
  await till.fill('Points *', '1000');
  await till.fill('Reason *', 'Welcome');
  await enter();
  // Gold therefore starts at 5,000 points: 1,000 were given and 4,000 are wanting.
  await till.sees('4,000 more for Gold');

  await till.open(`/products/${tea.id}`);
  await till.press('Edit');
  // The price field carries the name of the group, and 8.50 is stored as 850.
  await till.fill('Trade', '8.50');
  await till.press('Save');
  await dialogsClosed();
  expect(await till.ask('customerGroups.priceList', { group_id: group!.id })).toEqual([
    { product_id: tea.id, price: 850 },
  ]);
  // Matching a list also compares its length, so this allows exactly one group, with Bola as its
  // one member.
  expect(await till.ask('customerGroups.list')).toMatchObject([{ customer_count: 1 }]);
  const [bola] = await till.ask('customers.search', { q: 'Bola' });
  expect(bola).toMatchObject({ marketing_consent: 1 });
});
