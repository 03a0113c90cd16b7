/*
 * Takes laundry tickets through their life: priced, written, paid, picked up, delivered, cancelled
 * and made urgent. Two tickets are made in the setup and a third in the first test, and the later
 * steps rely on the numbers 1, 2 and 3 that result. The owner's open shift is shared, so cash
 * checks build on what earlier tests took in. Ticket 1 keeps its deposit unpaid throughout,
 * because the role checks at the end expect the button that takes it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { addRole } from '../main/testing/staff.ts';
import { tillOf } from '../main/testing/till.ts';
import { addLaundryService } from '../main/testing/trades/laundry.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { payAtTill } from './atTheTill.ts';
import { testOfferedActions } from './offeredActions.ts';

// The tickets, in the order in which they are made below.
const [FOR_ROLES, PICKUP, WRITTEN] = [1, 2, 3];

let shop: Shop;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ type: 'laundry' });
  const till = tillOf(shop);
  // Deposits and payments in cash are counted in a shift, and expectedCash reads the current one.
  await till.openShifts(['owner']);
  await till.product({ name: 'Garment bag' });
  await addRole(shop, 'presser', ['laundry.use', 'laundry.view_all']);
  await shop.call('laundry.saveSettings', { starch_price: 100, pickup_fee: 500 });
  const service_id = await addLaundryService(shop, 'Wash & Iron');
  const ticket = {
    customer_id: await till.customer({ name: 'Bola' }),
    items: [{ garment_name: 'Duvet', service_id, quantity: 1 }],
  };
  // Naming no payment method leaves the deposit to be taken later: ticket 1 still offers "Take
  // $3.00 deposit" at the end.
  await shop.call('laundry.create', { ...ticket, deposit: 300 });
  // The fee of 0 overrides the shop's pickup fee of 500 for this ticket. With a payment method
  // given, the deposit counts as paid by card, which matters for the refund.
  await shop.call('laundry.create', {
    ...ticket,
    intake: 'pickup',
    pickup_address: '4 Mill Lane',
    pickup_fee: 0,
    return_mode: 'delivery',
    delivery_address: '4 Mill Lane',
    deposit: 300,
    deposit_method_id: till.methodId('card'),
  });

  program = await startProgram({ shop, headless: true });
  window = await program.window();
  await window.page.setViewport({ width: 1366, height: 900 });
  await window.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const ticket = (id: number) => window.ask('laundry.get', { id });
const expectedCash = async () => (await window.ask('cash.currentShift')).report?.expectedCash;

test('a ticket goes from the price list and the counter, through a deposit, to its receipt', async () => {
  await window.open('/laundry/services');
  await window.fill('Garment types', 'Shirt');
  await window.press('Add');
  await window.fill('Shirt, Wash & Iron', '9');
  await window.page.keyboard.press('Enter');
  await expect.poll(() => window.ask('laundry.prices'), { timeout: 30_000 }).toMatchObject([{ price: 900 }]);
  // Escape has to discard the 12. Tab then leaves the field, which would store the new price if
  // the field still held it, so the price asked for next must still be 900.
  await window.fill('Shirt, Wash & Iron', '12');
  await window.page.keyboard.press('Escape');
  await window.page.keyboard.press('Tab');
  expect(await window.ask('laundry.prices')).toMatchObject([{ price: 900 }]);

  await window.open('/laundry/new');
  await window.fill('New customer name', 'Amina');
  await window.press('Add');
  // The small customer form has to be gone before the ticket's own fields are filled in.
  await window.page.waitForSelector('.quick-customer', { hidden: true });
  await window.choose('Garment', '1');
  await window.choose('Service', '1');
  await window.choose('Starch', 'light');
  await window.fill('Qty', '3');
  // The shirts are filled in but not yet added, so the total is still $0.00 and the press brings a
  // reminder where a ticket would otherwise be made.
  await window.press('Create ticket · $0.00');
  await window.sees('This garment is not on the ticket yet');
  await window.press('Add garment');
  await window.fill('Discount', '2');
  await window.fill('Deposit to ask for', '10');
  // Three shirts at $9.00 plus $1.00 starch each make $30.00, and the discount of $2.00 leaves
  // $28.00.
  await window.press('Create ticket · $28.00');
  await payAtTill(window, '$10.00', 'deposit');

  await window.open(`/laundry/${WRITTEN}`);
  await window.press('Move to Sorting');
  await window.sees('Back to Received');
  await window.choose('Skip to…', 'ready');
  // $28.00 less the deposit of $10.00 leaves $18.00 to pay.
  await window.press('Charge at till · $18.00');
  await payAtTill(window, '$18.00', 'sale');
  expect(await ticket(WRITTEN)).toMatchObject({ status: 'collected', total: 2800, deposit: 1000 });
  // The deposit of 1000 and the rest of 1800 are both in the drawer. The card deposit of ticket 2
  // adds nothing to it.
  expect(await expectedCash()).toBe(2800);
});

test('a pickup keeps its waived fee through an edit, goes out, and is cancelled with a refund', async () => {
  await window.open('/laundry?tab=runs');
  await window.press('Mark picked up');
  await window.sees('LDY-000002 picked up');

  await window.open(`/laundry/${PICKUP}`);
  await window.press('Edit');
  await window.fill('Special instructions', 'No bleach');
  // One duvet costs $8.00. If the edit brought back the shop's pickup fee of $5.00, the button
  // would read $13.00.
  await window.press('Save changes · $8.00');
  await window.sees('Ticket LDY-000002 updated');
  await window.choose('Skip to…', 'out_for_delivery');
  await window.fill('Rider *', 'Tunde');
  await window.page.keyboard.press('Enter');
  await window.sees('Rider: Tunde');

  // The drawer already holds money from the first test, so the refund is judged against this
  // amount and not against zero.
  const before = await expectedCash();
  await window.press('Cancel ticket');
  await window.fill('Reason', 'Nobody home');
  // The same label is pressed three times: to open the form, to send the reason, and to confirm
  // the warning that the ticket is closed for good.
  await window.press('Cancel ticket');
  await window.sees('The ticket is closed for good');
  await window.press('Cancel ticket');
  await window.sees('The deposit of $3.00 was given back.');
  expect(await ticket(PICKUP)).toMatchObject({ total: 800, cancelled_reason: 'Nobody home' });
  // It had come by card.
  expect(await expectedCash()).toBe(before);
});

test('goods that were left in the cart are held before a deposit is taken', async () => {
  await window.open('/pos');
  await window.page.waitForSelector('.tile');
  await window.page.waitForSelector('.till-curtain', { hidden: true });
  await window.page.locator('.tile:enabled ::-p-text(Garment bag)').click();
  // The cart is kept in the session storage. Opening the next address before the bag is written
  // there could lose it, and nothing would be left to hold.
  await window.page.waitForFunction(`Object.values(sessionStorage).join().includes('Garment bag')`);
  await window.open(`/pos?work=laundry_ticket:${FOR_ROLES}:deposit`);
  await window.sees('Held as');
  await window.sees('Take deposit');
  // The amount is the deposit alone, so the garment bag is no longer part of what is being paid.
  // The test stops before paying, which leaves the deposit open for the role checks.
  await window.page.waitForSelector('.cart-pay:enabled strong::-p-text("$3.00")');
});

test('a ticket that becomes urgent is promised sooner', async () => {
  await window.open(`/laundry/${FOR_ROLES}`);
  await window.press('Edit');
  await window.press('Express');
  // Express raises the duvet from $8.00 to $12.00.
  await window.press('Save changes · $12.00');
  await window.sees('Ticket LDY-000001 updated');
  const { expected_at } = await ticket(FOR_ROLES);
  // The difference is turned from milliseconds into hours. Rounding absorbs the short time between
  // the save and this check, so 5.99 still counts as 6.
  expect(Math.round((Date.parse(expected_at!) - Date.now()) / 3_600_000)).toBe(6);
});

testOfferedActions(
  { address: `/laundry/${FOR_ROLES}`, window: () => window },
  {
    owner: ['Print', 'Edit', 'Cancel ticket', 'Move to Sorting', 'Take $3.00 deposit'],
    presser: ['Print', 'Edit', 'Cancel ticket', 'Move to Sorting'],
  },
);
