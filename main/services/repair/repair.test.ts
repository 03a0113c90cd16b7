/*
 * Runs repair jobs through the shop's own channels, from booking and fitting parts to billing,
 * refunds and cancelling, and checks stock, ledger and job after each step. Every test gets a
 * fresh shop with an open shift for the owner and one named customer, and ends with a consistency
 * check of the whole database. Payment goes the same way throughout: tradeWork.bill gives the
 * lines, and the till sells them. Amounts are whole hundredths, so 9000 is printed as 90.00.
 * Direct SQL is used where a test needs a state that it doesn't reach through a channel.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { RepairStatus } from '../../../shared/repair/jobs.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole, personWithRole } from '../../testing/staff.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';

/**
 * These three are set anew before each test, so nothing may read them while the file is still
 * being loaded. Helpers that need them are functions for that reason.
 */
let shop: Shop;
let till: Till;
let customer_id: number;

beforeEach(async () => {
  shop = openShop({ type: 'repair', modules: ['serials', 'purchasing', 'suppliers'] });
  till = tillOf(shop);
  // The shift has to be open before a test takes money, as cash deposits and sales are booked by
  // the owner unless a call names somebody else.
  await till.openShifts(['owner']);
  customer_id = await till.customer({ name: 'Amina' });
});
afterEach(() => {
  // The check needs the database open, so it comes before the close. It runs after every test,
  // which means that a test can fail here although its own expectations held.
  assertConsistent(shop.db);
  shop.close();
});

const kind = 'repair_job';
/**
 * Gives just the key, for toMatchObject, so that a refusal is recognised by its message key and
 * not by its wording.
 */
const refusal = (key: string) => ({ key: `errors.${key}` });
const book = (fields: Partial<ChannelInput<'repair.create'>> = {}) =>
  shop.call('repair.create', { customer_id, device_type: 'Phone', complaint: 'No picture', ...fields });
const move = (id: number, status: RepairStatus) => shop.call('repair.setStatus', { id, status });
/**
 * Naming a payment method makes the deposit a paid one. A booking with a deposit but no method
 * merely asks for it, as the tests at the till show.
 */
const inCash = (deposit: number) => ({ deposit, deposit_method_id: till.methodId('cash') });

// The fields are wrapped in functions because this table is built before beforeEach has run, when
// `till` is still undefined. The first case has two faults, a blank device type and an unknown
// customer, and expects the device type to be named, which pins the order of the checks.
test.each([
  [() => ({ device_type: ' ', customer_id: 99 }), 'repair.device_item_type_required'],
  [() => ({ complaint: '' }), 'repair.customer_complaint_required'],
  [
    () => ({ customer_id: till.value('SELECT id FROM customers WHERE is_walk_in') }),
    'repair.repair_jobs_need_named_customer',
  ],
  [() => ({ technician_id: 99 }), 'missing.user'],
  [() => ({ deposit: 500, deposit_method_id: 99 }), 'sales.selected_payment_method_not_available'],
])('a refused booking leaves nothing behind (%#)', async (fields, key) => {
  // Comparing dumps catches rows in tables that the test doesn't think of, such as a job that was
  // written before its deposit was refused.
  const before = till.dump();
  await expect(book(fields())).rejects.toMatchObject(refusal(key));
  expect(till.dump()).toEqual(before);
});

test('the work of a technician who left stays with their name', async () => {
  const technician_id = till.personId('manager');
  await book({ technician_id });
  // Set directly, so the open job keeps its technician. listTechnicians then finds the person
  // through the count of open jobs and not through their role, since the role counts for active
  // users alone.
  shop.db.prepare('UPDATE users SET is_active = 0 WHERE id = ?').run(technician_id);
  const technicians = await shop.call('repair.technicians');
  expect(technicians.find(({ id }) => id === technician_id)).toMatchObject({ open_jobs: 1, has_left: 1 });
});

test('an edit changes only what it names', async () => {
  const { id } = await book({ brand: 'Nokia', model: '3310', estimate: 900 });
  // A null clears the model, while the brand and the estimate, which aren't named, stay. A labour
  // charge below zero is stored as 0.
  const edited = await shop.call('repair.update', { id, model: null, diagnosis: 'Wet', labour_charge: -5 });
  expect(edited).toMatchObject({ brand: 'Nokia', model: null, estimate: 900, labour_charge: 0 });
  expect(linesOf((await shop.call('repair.jobCardHtml', { id })).html).join('\n')).toMatch(
    /JOB-000001[\s\S]*Nokia[\s\S]*Wet/,
  );
});

// With a deposit of 3000 paid, a part at 500 brings the balance to 500 - 3000 = -2500, and the
// card must not print that. Labour of 7500 makes the total 8000, so 5000 is left to pay, printed
// as 50.00, and the estimate goes.
test('the job card names the estimate until there is a price, and only then a balance', async () => {
  const { id } = await book({ ...inCash(3000), estimate: 9000 });
  const card = async () => linesOf((await shop.call('repair.jobCardHtml', { id })).html).join('\n');
  expect(await card()).toMatch(/Estimate\W+90\.00[\s\S]*Deposit\W+30\.00/);
  await shop.call('repair.addPart', { job_id: id, name: 'Screws', quantity: 1, unit_price: 500 });
  expect(await card()).not.toContain('Balance');
  await shop.call('repair.update', { id, labour_charge: 7500 });
  expect(await card()).toMatch(/Balance\W+50\.00/);
  expect(await card()).not.toContain('Estimate');
});

test('the receipt of a deposit says what is still to pay only once the job costs more', async () => {
  // Answers for both forms of the receipt, first the HTML and then the plain text, so that the two
  // can't drift apart.
  const receiptOf = async (id: number) => {
    const [deposit] = await shop.call('deposits.forWork', { kind, id });
    const { html, text } = await shop.call('deposits.receiptHtml', { id: deposit!.id });
    return [html, text].map((paper) => paper.includes('Still owing'));
  };
  const { id } = await book({ estimate: 6000, ...inCash(2000) });
  expect(await receiptOf(id)).toEqual([false, false]);

  // The second job has its price before the deposit is paid: 5000 of labour less 2000 leaves 3000
  // owing. The first has merely an estimate, so its receipt can't say what is left.
  const priced = await book({ estimate: 6000 });
  await shop.call('repair.update', { id: priced.id, labour_charge: 5000 });
  const { lines } = await shop.call('tradeWork.bill', { kind, id: priced.id, part: 'deposit', amount: 2000 });
  await shop.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', 2000)] });
  expect(await receiptOf(priced.id)).toEqual([true, true]);
});

test('a job says how the deposit that it still holds was paid', async () => {
  const { id } = await book({ deposit: 3000, deposit_method_id: till.methodId('card') });
  const [first] = await shop.call('deposits.forWork', { kind, id });
  const approval = { reason: 'Wrong amount', authorized_by: till.personId('owner') };
  // After the card deposit is voided and 2000 is paid in cash, the job must list the cash payment
  // alone. The voided 3000 would otherwise show up as a second entry, which the exact length of
  // the expected array rules out.
  await shop.call('deposits.void', { id: first!.id, ...approval });
  const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'deposit', amount: 2000 });
  await shop.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', 2000)] });
  expect(await shop.call('repair.get', { id })).toMatchObject({
    deposit_payments: [{ payment_method_id: till.methodId('cash'), amount: 2000 }],
  });
});

test('the receipt of a deposit speaks the language of the documents', async () => {
  const { id } = await book(inCash(2000));
  // The language is changed after the deposit was taken, so the receipt has to be worded when it
  // is printed and not when the money came in.
  await shop.call('settings.update', { document_language: 'es' });
  const [deposit] = await shop.call('deposits.forWork', { kind, id });
  const { html } = await shop.call('deposits.receiptHtml', { id: deposit!.id });
  expect(linesOf(html)).toContain('Anticipo de JOB-000001');
});

test('a job moves freely, goes to whoever starts on it, and is announced once', async () => {
  const { id } = await book();
  // The job was booked without a technician, and the manager is the first to start on it, so it
  // becomes theirs. The owner's later moves, one of them to repairing again, don't take it away.
  await shop.call('repair.setStatus', { id, status: 'repairing' }, { as: 'manager' });
  for (const status of ['ready', 'repairing', 'approved', 'ready'] as const) await move(id, status);
  const job = await shop.call('repair.get', { id });
  expect(job).toMatchObject({ technician_name: 'Musa Manager', approved_at: expect.any(String) });
  // Booking counts as the first entry, the manager's move as the second, and the loop adds four.
  // The job became ready twice, yet there is one notification.
  expect(job.history).toHaveLength(6);
  expect(till.value(`SELECT COUNT(*) FROM notifications WHERE kind = 'repair_ready'`)).toBe(1);
  expect(await shop.call('repair.technicians')).toMatchObject([{ open_jobs: 0 }, { open_jobs: 1 }]);
  // A job can't be set to collected by hand. That status comes from selling its balance at the
  // till, which is where the money is taken.
  await expect(move(id, 'collected')).rejects.toMatchObject(
    refusal('laundry.use_collect_action_complete_payment'),
  );
});

describe('a part from stock', () => {
  test('leaves at the catalogue’s cost when it is fitted, and not again when it is paid', async () => {
    const [{ id }, screen] = [await book(), await till.product()];
    // The unit cost of 1 has to be ignored, because goods from the catalogue bring their own. The
    // figures below show what the sample product is: ten in stock, sold at 1000, with a cost of
    // 600.
    const part = { job_id: id, product_id: screen.id, unit_cost: 1 };
    await expect(shop.call('repair.addPart', { ...part, quantity: 11 })).rejects.toMatchObject({
      code: 'insufficient_stock',
    });
    expect(await shop.call('repair.addPart', { ...part, quantity: 2 })).toMatchObject({ total: 2000 });
    const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    await till.sell(lines as Line[], [till.pay('cash', 2000)]);
    // Two pieces at 600 make 1200 in account 5000. If the sale posted their cost or took them from
    // stock again, this would be 2400 and 6.
    expect([till.stock(screen), till.ledger()['5000']]).toEqual([8, 1200]);
    await expect(shop.call('repair.removePart', { part_id: 1 })).rejects.toMatchObject(
      refusal('repair.job_closed'),
    );
  });

  test('may be fitted before its delivery is entered, where goods may be sold like that', async () => {
    const [{ id }, screen] = [await book(), await till.product({ opening_stock: 0 })];
    // Called twice, before and after the setting is changed. Fitting asks mayOversell each time,
    // so the same request that was refused then goes through and takes the level to -1.
    const fit = () => shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 1 });
    await expect(fit()).rejects.toMatchObject({ code: 'insufficient_stock' });
    await shop.call('settings.update', { pos: { allow_negative_stock: true } });
    await fit();
    const buyer = buyerOf(shop);
    const order = await buyer.order([{ product_id: screen.id, quantity: 2, unit_cost: 700 }]);
    await buyer.receive(order, [2]);
    // Fitting posted the catalogue's cost of 600, though the delivery then charged 700. The
    // missing 100 is added once the goods arrive, so account 5000 ends at 700 for the fitted
    // piece, and 1200 at 700 for the one left of two.
    expect([till.stock(screen), till.ledger()]).toMatchObject([1, { 1200: 700, 5000: 700 }]);
  });

  // Ten pieces were on record and eight were counted. If the two fitted ones were already gone at
  // the count, taking them off again would leave six on record with eight on the shelf.
  test('that was fitted before its shelf was counted is gone once, though it is entered later', async () => {
    const [{ id }, screen] = [await book(), await till.product()];
    const count = { product_id: screen.id, quantity: 8, set_to: true, reason: 'adjustment' } as const;
    await shop.call('inventory.adjust', count);
    const fit = (before_count: boolean | 'ask') =>
      shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 2, before_count });
    // With 'ask' nothing is written. The error tells that the count had found two fewer, so that
    // the person can say whether the part explains them.
    await expect(fit('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -2 } });
    // Fitted before the count, the two pieces are those that it missed, so stock stays at 8 and
    // its value at 8 × 600 = 4800. Fitted after it, the next two do leave: 6 pieces, worth 3600.
    await fit(true);
    expect([till.stock(screen), till.ledger()['1200']]).toEqual([8, 4800]);
    await fit(false);
    expect([till.stock(screen), till.ledger()['1200']]).toEqual([6, 3600]);
  });

  test('costs its sale what it cost, and the ledger only once', async () => {
    const [{ id }, screen] = [await book(), await till.product()];
    await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 2 });
    await shop.call('repair.addPart', {
      job_id: id,
      name: 'Glue',
      quantity: 1,
      unit_price: 150,
      unit_cost: 90,
    });
    const collect = async () => {
      const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
      return till.sell(lines as Line[], [till.pay('cash', due)]);
    };
    const first = await collect();
    // Screens at 2000 and glue at 150 make the total. The cost is that of the two screens, 2 ×
    // 600. The 90 for the glue was typed and moved no stock, so it is neither posted nor counted
    // here.
    expect([first.sale.total, first.sale.cost_total]).toEqual([2150, 1200]);
    // What the shop says its labour costs is no part's cost.
    shop.db.prepare(`UPDATE products SET cost_price = 700 WHERE sku = 'REPAIR-LABOUR'`).run();
    // Voiding the sale opens the job again but takes no part out of the device, so the 1200 stays
    // in account 5000 and the job can be billed a second time.
    await till.voidSale(first.sale.id);
    expect(till.ledger()['5000']).toBe(1200);
    const second = await collect();
    expect(second.sale.cost_total).toBe(1200);
    // This returns everything that was sold. The job is then open again with its parts still
    // fitted, so their cost stays where it is until the job is cancelled. Cancelling puts the
    // screens back, which makes ten in stock and leaves nothing posted on balance.
    await till.refund(second, [2, 1]);
    expect(till.ledger()['5000']).toBe(1200);
    await move(id, 'cancelled');
    expect([till.stock(screen), till.posted()]).toEqual([10, {}]);
    const { gross_profit, refunded_profit } = await shop.call('dashboard.summary');
    // The profit is 2150 - 1200 = 950, and the refund has to take back the same amount. A
    // different cost on either side would leave a profit or a loss from a repair that never earned
    // anything.
    expect([gross_profit, refunded_profit]).toEqual([950, 950]);
  });

  test('is on the shelf again, and off the job, once the customer returns it alone', async () => {
    const [{ id }, screen] = [await book(), await till.product({ track_serials: true })];
    const product_id = screen.id;
    await shop.call('serials.register', { product_id, serials: ['S1', 'S2'] });
    const serials = ['S1', 'S2'];
    // Three pieces with two numbers: one of them has none. This matters below, where the job has
    // to decide which pieces came back when the customer names no number.
    await shop.call('repair.addPart', { job_id: id, product_id, quantity: 3, serials });
    await shop.call('repair.update', { id, labour_charge: 500 });
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    const detail = await shop.call('sales.get', { id: sold.sale.id });
    expect(detail.serials.map(({ serial }) => serial)).toEqual(serials);
    // The array gives the quantity returned of each sale line, and labour is the first line. Two
    // pieces are left, as many as there are numbers, so S1 and S2 stay and the one without a
    // number is written off: 600 moves from account 5000 to 5100 and stock stays at 7.
    await till.refund(sold, [0, 1], { restock: false });
    expect([till.stock(screen), till.ledger()]).toMatchObject([7, { 5000: 1200, 5100: 600 }]);
    // This time the piece goes back on the shelf. One is left, so S1 is kept and S2 comes back,
    // which takes stock to 8 and another 600 out of account 5000.
    await till.refund(sold, [0, 1]);
    expect([till.stock(screen), till.ledger()]).toMatchObject([8, { 5000: 600, 5100: 600 }]);
    // The total is 500 of labour and one screen at 1000. The balance is 0 all the same, because a
    // collected job owes nothing, whatever its total is.
    expect(await shop.call('repair.get', { id })).toMatchObject({
      status: 'collected',
      total: 1500,
      balance_due: 0,
      parts: [{ quantity: 1, serials_json: '["S1"]' }],
    });
    // With the labour and the last screen, nothing of the sale is left. The job opens again and
    // keeps that screen, so that the 1500 can be billed once more or the job cancelled.
    await till.refund(sold, [1, 1]);
    expect(await shop.call('repair.get', { id })).toMatchObject({ status: 'ready', balance_due: 1500 });
    await move(id, 'cancelled');
    // Of three pieces two are on the shelf again, so 9 of 10 remain. The entries that are left
    // over are those of the one written off, 600 out of account 1200 and into 5100.
    expect([till.stock(screen), till.posted()]).toEqual([9, { 1200: -600, 5100: 600 }]);
  });

  // The part is typed and has no stock behind it, so the test is about prices alone: two at 500
  // and 700 of labour.
  test('stays on the job when only the labour was paid back, which the job no longer earns', async () => {
    const { id } = await book();
    await shop.call('repair.addPart', { job_id: id, name: 'Screen', quantity: 2, unit_price: 500 });
    await shop.call('repair.update', { id, labour_charge: 700 });
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    const earned = async () => {
      const { rows } = await shop.call('reports.run', { key: 'repair_jobs' });
      return rows.map(({ labour, parts, total }) => [labour, parts, total]);
    };
    await till.refund(sold, [0, 1]);
    expect(await earned()).toEqual([[700, 500, 1200]]);
    await till.refund(sold, [1, 0]);
    expect(await earned()).toEqual([[0, 500, 500]]);
    // Paying labour back doesn't change the job's own total, which stays at 700 + 500. The 700 is
    // carried apart as returned, and the report and the card subtract it.
    expect(await shop.call('repair.get', { id })).toMatchObject({ total: 1200, returned: 700 });
    expect(linesOf((await shop.call('repair.jobCardHtml', { id })).html).join('\n')).toMatch(
      /Returned\W+7\.00[\s\S]*Total\W+5\.00/,
    );
    await till.refund(sold, [0, 1]);
    expect(await earned()).toEqual([[0, 500, 500]]);
    // The last piece opens the job again. The labour that was paid back is off the job by then, so
    // the total is the 500 for the part and `returned` starts over at 0. Leaving it in would
    // charge 700 again that the customer got back.
    expect(await shop.call('repair.get', { id })).toMatchObject({ status: 'ready', total: 500, returned: 0 });
  });

  test('stays written off when the whole repair is paid back, and the job is cancelled', async () => {
    const [{ id }, battery] = [await book(), await till.product()];
    await shop.call('repair.addPart', { job_id: id, product_id: battery.id, quantity: 1 });
    await shop.call('repair.update', { id, labour_charge: 500 });
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    // Everything is returned at once here, but not restocked. Unlike a part that goes back in a
    // full return, this one leaves the job, so the balance is the 500 of labour.
    await till.refund(sold, [1, 1], { restock: false });
    expect(await shop.call('repair.get', { id })).toMatchObject({
      status: 'ready',
      balance_due: 500,
      parts: [],
    });
    // Cancelling has no part left to put on the shelf. If the battery were still on the job, it
    // would return to stock although it was written off, and stock would be 10.
    await move(id, 'cancelled');
    expect([till.stock(battery), till.posted()]).toEqual([9, { 1200: -600, 5100: 600 }]);
  });

  test('is paid for also when it was the last of a product that the shop has deleted since', async () => {
    const [{ id }, screen] = [await book(), await till.product({ opening_stock: 1 })];
    await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 1 });
    // The product goes while the job still holds its only piece. Billing must work from what was
    // written on the job and can't depend on the product still being offered.
    await shop.call('products.delete', { id: screen.id });
    const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    expect((await till.sell(lines as Line[], [till.pay('cash', 1000)])).sale.total).toBe(1000);
  });

  // Both parts have the same name and quantity, so the price is what tells them apart. The line
  // returned is the one at 1000: its part goes from 2 to 1 and then off the job, and the total
  // from 2000 to 1000 to 0. Matching by name alone would take the free pieces first and leave the
  // total at 2000.
  test('leaves the job at its own price when the customer returns one of two alike', async () => {
    const [{ id }, battery] = [await book(), await till.product({ name: 'Battery' })];
    const fit = (quantity: number, unit_price: number) =>
      shop.call('repair.addPart', { job_id: id, product_id: battery.id, quantity, unit_price });
    await fit(2, 0);
    await fit(2, 1000);
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    await till.refund(sold, [0, 1]);
    expect(await shop.call('repair.get', { id })).toMatchObject({ total: 1000 });
    await till.refund(sold, [0, 1]);
    expect(await shop.call('repair.get', { id })).toMatchObject({
      total: 0,
      parts: [{ quantity: 2, unit_price: 0 }],
    });
  });

  test('takes its serial number along, under warranty from the handover', async () => {
    const [{ id }, board] = [
      await book(),
      await till.product({ track_serials: true, warranty_days: 90, opening_stock: 3 }),
    ];
    const product_id = board.id;
    await shop.call('serials.register', { product_id, serials: ['B1', 'B2', 'B3'] });
    const shelf = async () =>
      (await shop.call('serials.available', { product_id })).map(({ serial }) => serial).join();
    const fit = (...serials: string[]) =>
      shop.call('repair.addPart', { job_id: id, product_id, quantity: 1, serials });
    // The number is entered in lower case and still takes B1 off the shelf. Asking for B1 again is
    // refused, as it is already in the device.
    const { parts } = await fit('b1');
    expect(await shelf()).toBe('B2,B3');
    await expect(fit('B1')).rejects.toMatchObject(refusal('serials.not_here'));
    await fit('B2');
    await shop.call('repair.removePart', { part_id: parts[0]!.id });
    expect(await shelf()).toBe('B1,B3');

    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    // The receipt names the number of the part that is still on the job. B1 was taken off before
    // the bill and must not appear.
    expect(sold.items[0]).toMatchObject({ note: 'S/N B2' });
    expect(await shop.call('serials.lookup', { serial: 'B2' })).toMatchObject([
      { status: 'sold', customer_name: 'Amina', under_warranty: true },
    ]);
    // After the void the sale is gone but B2 is still fitted, so it isn't back on the shelf. It
    // gets there when the job is cancelled.
    await till.voidSale(sold.sale.id);
    expect(await shelf()).toBe('B1,B3');
    await move(id, 'cancelled');
    expect(await shelf()).toBe('B1,B2,B3');
  });

  // Two lines of the same product at the same price can be told apart by their numbers alone. The
  // line's note lists all that were sold, and the part lists those still there, so a part belongs
  // to a line when each of its numbers is in the note.
  test('comes back under the number that the customer brings, of several on a line', async () => {
    const [{ id }, screen] = [await book(), await till.product({ track_serials: true })];
    const product_id = screen.id;
    await shop.call('serials.register', { product_id, serials: ['S1', 'S2', 'S3', 'S4', 'S5'] });
    for (const serials of [
      ['S1', 'S2', 'S3'],
      ['S4', 'S5'],
    ])
      await shop.call('repair.addPart', { job_id: id, product_id, quantity: serials.length, serials });
    await move(id, 'ready');
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const { sale, items } = await till.sell(lines as Line[], [till.pay('cash', due)]);
    // Groups the numbers by sale line, so that a number that ends up under the wrong line is
    // noticed even if the sale as a whole is right.
    const withCustomer = async () => {
      const { serials } = await shop.call('sales.get', { id: sale.id });
      return items.map((item) =>
        serials.filter((one) => one.sale_item_id === item.id).map(({ serial }) => serial),
      );
    };
    const bringBack = (line: number, ...serials: string[]) =>
      shop.call('sales.refund', {
        sale_id: sale.id,
        items: [{ sale_item_id: items[line]!.id, quantity: 1, serials }],
        reason: 'Cracked',
        authorized_by: till.personId('owner'),
      });
    expect(await withCustomer()).toEqual([
      ['S1', 'S2', 'S3'],
      ['S4', 'S5'],
    ]);
    // S4 was sold on the other line, so it can't come back on this one, and the message has to
    // name it.
    await expect(bringBack(0, 'S4')).rejects.toThrow('S4');
    await bringBack(0, 'S1');
    // Both lines now have two pieces left at the same price.
    await bringBack(1, 'S4');
    // Had the return of S4 been booked against the first line's part, S2 and S3 would no longer
    // match up. As it is, each line keeps one piece: S3 and S5. Stock is 10 - 5 + 3 = 8.
    await bringBack(0, 'S2');
    expect(await withCustomer()).toEqual([['S3'], ['S5']]);
    const shelf = await shop.call('serials.available', { product_id });
    expect(shelf.map(({ serial }) => serial)).toEqual(['S1', 'S2', 'S4']);
    expect(till.stock(screen)).toBe(8);
  });

  test('comes from the shop where the default warehouse has none', async () => {
    const [{ id }, screen] = [await book(), await till.product({ track_serials: true, opening_stock: 2 })];
    const product_id = screen.id;
    await shop.call('serials.register', { product_id, serials: ['S1'] });
    await till.backStore();
    // One piece is asked for by its number and one without any. Both have to be found where they
    // are, so stock ends at 0 and neither request is refused.
    for (const serials of [['S1'], []])
      await shop.call('repair.addPart', { job_id: id, product_id, quantity: 1, serials });
    expect(till.stock(screen)).toBe(0);
  });

  test('costs the customer what it does at the till, with its tax and the price of their group', async () => {
    const rates = await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 15 });
    const tax_rate_id = rates.find(({ name }) => name === 'VAT')!.id;
    const [screen, case_] = [await till.product({ tax_rate_id }), await till.product()];
    const group_id = await shop.call('customerGroups.save', { name: 'Trade' });
    const prices = [{ group_id, price: 800 }];
    await shop.call('customerGroups.setPrices', { product_id: screen.id, prices });
    // The customer joins the group before the booking. Parts then get the group's price: 800 plus
    // 15% makes 920 for the screen, while the other product has no group price and no tax and
    // stays at 1000.
    shop.db.prepare('UPDATE customers SET customer_group_id = ? WHERE id = ?').run(group_id, customer_id);
    const { id } = await book();
    for (const product_id of [screen.id, case_.id])
      await shop.call('repair.addPart', { job_id: id, product_id, quantity: 1 });
    await shop.call('repair.update', { id, labour_charge: 2300 });
    await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    // The shop gives its labour a price and a tax. What was written on the job stays.
    shop.db
      .prepare(
        `UPDATE products SET selling_price = 5000, allow_price_override = 0, tax_rate_id = ? WHERE sku = 'REPAIR-LABOUR'`,
      )
      .run(tax_rate_id);
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    // Labour stays at the 2300 that was written on the job, though its product now says 5000 and
    // forbids other prices. A cashier can sell it like that, since the price comes from the bill.
    expect(due).toBe(2300 + 920 + 1000);
    await till.openShifts(['cashier']);
    const { sale, items } = await till.sell(lines as Line[], [till.pay('cash', due)], { as: 'cashier' });
    // The tax is contained in the price: 2300 × 15 / 115 = 300 for labour and 920 × 15 / 115 = 120
    // for the screen. The third line has none.
    expect([sale.total, ...items.map(({ tax_amount }) => tax_amount)]).toEqual([due, 300, 120, 0]);
    const { rows } = await shop.call('reports.run', { key: 'repair_parts', params: {} });
    // Tax is no profit, so the screen earns 920 - 120 - 600 = 200 and the other part 1000 - 600 =
    // 400.
    expect(rows.map(({ profit }) => profit)).toEqual([920 - 120 - 600, 1000 - 600]);
  });

  test('goes back into the batch that it came out of', async () => {
    const glue = await till.product({ opening_stock: 0, track_expiry: true });
    for (const expiry_date of ['2998-01-01', '2999-01-01'])
      await shop.call('products.saveBatch', {
        product_id: glue.id,
        batch_no: expiry_date,
        expiry_date,
        quantity: 1,
      });
    const { parts } = await shop.call('repair.addPart', {
      job_id: (await book()).id,
      product_id: glue.id,
      quantity: 1,
    });
    await shop.call('repair.removePart', { part_id: parts[0]!.id });
    // Each batch held one piece. Had the part been put into the other batch, the total would still
    // be 2, but the two quantities would be 0 and 2.
    expect(till.value('SELECT json_group_array(CAST(quantity AS INT)) FROM product_batches')).toBe('[1,1]');
  });

  test('is no dead stock, and is ordered before it runs out', async () => {
    const [{ id }, screen, idle] = [await book(), await till.product(), await till.product()];
    // Fitting nine of ten has to count as demand like a sale does. The product then isn't listed
    // as dead stock, and with one left after nine used it is suggested for ordering.
    await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 9 });
    const { rows } = await shop.call('reports.run', { key: 'dead_stock' });
    expect(rows).toMatchObject([{ product_id: idle.id, last_sale: null }]);
    const suggestions = await shop.call('purchasing.reorderSuggestions');
    expect(suggestions).toMatchObject([{ product_id: screen.id, sold: 9, on_hand: 1, days_left: 0 }]);
  });

  test('is never a set, whose products would stay on the shelf', async () => {
    const [{ id }, glass] = [await book(), await till.product()];
    const bundle_items = [{ component_product_id: glass.id, quantity: 1 }];
    const kit = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
    await expect(
      shop.call('repair.addPart', { job_id: id, product_id: kit.id, quantity: 1 }),
    ).rejects.toMatchObject(refusal('catalog.component_is_set'));
  });

  test('is a variant at its own price, and goes back to it', async () => {
    const [{ id }, screen] = [await book(), await till.product({ opening_stock: 0 })];
    const variant_id = await till.variant(screen, 'Black', { selling_price: 1500, cost_price: 900 });
    const part = { job_id: id, product_id: screen.id, variant_id, quantity: 2 };
    const { parts } = await shop.call('repair.addPart', part);
    expect(parts).toMatchObject([{ name: `${screen.name} · Black`, unit_price: 1500, unit_cost: 900 }]);
    await shop.call('repair.removePart', { part_id: parts[0]!.id });
    // Reading every level and comparing exactly shows two things: the variant has its ten pieces
    // back, and no second level was made for the product without its variant.
    expect(shop.db.prepare('SELECT variant_id, quantity FROM inventory_levels').all()).toEqual([
      { variant_id, quantity: 10 },
    ]);
  });

  test('goes back to the warehouse that it came from', async () => {
    const [{ id }, screen] = [await book(), await till.product()];
    const { parts } = await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 2 });
    // The default warehouse changes while the part is fitted. Its return follows the warehouse of
    // the movement that took it, so the Annex must not get a level at all.
    shop.db.exec('UPDATE warehouses SET is_default = 0');
    addRow(shop.db, 'warehouses', { name: 'Annex', branch_id: shop.branchId, is_default: 1 });
    expect(await shop.call('repair.removePart', { part_id: parts[0]!.id })).toMatchObject({
      total: 0,
      parts: [],
    });
    expect(shop.db.prepare('SELECT warehouse_id, quantity FROM inventory_levels').all()).toEqual([
      { warehouse_id: shop.warehouseId, quantity: 10 },
    ]);
    expect(till.ledger()['5000']).toBeUndefined();
  });

  // Cancelling takes off what came from stock and reverses its cost. The glue was typed, so there
  // is nothing to put back and its line stays as a record. The total is therefore 150, while the
  // balance of a cancelled job is 0.
  test('comes off a cancelled job, while a typed one stays', async () => {
    const [{ id }, screen] = [await book(), await till.product()];
    await shop.call('repair.addPart', { job_id: id, product_id: screen.id, quantity: 2 });
    await shop.call('repair.addPart', { job_id: id, name: 'Glue', quantity: 1, unit_price: 150 });
    expect(await move(id, 'cancelled')).toMatchObject({
      total: 150,
      balance_due: 0,
      parts: [{ name: 'Glue' }],
    });
    expect([till.stock(screen), till.ledger()['5000']]).toEqual([10, undefined]);
  });
});

describe('at the till', () => {
  test('a job is offered for its deposit, and for its balance once it is ready', async () => {
    await book();
    const { id } = await book({ deposit: 500, estimate: 1000, brand: 'Nokia' });
    // The first job has no deposit to ask for and isn't ready, so it isn't offered. The second is
    // offered with the 500 that were asked for at booking but not paid.
    expect(await shop.call('tradeWork.open')).toMatchObject([
      { title: 'Repair JOB-000002 · Nokia', parts: ['deposit'], amount_due: 500 },
    ]);
    // The job has no price yet, so its estimate of 1000 is the most that a deposit may be, and
    // nothing can be said to be owing afterwards.
    expect(await shop.call('tradeWork.bill', { kind, id, part: 'deposit' })).toMatchObject({
      due: 500,
      max_amount: 1000,
      owing_after: 0,
    });
    await expect(shop.call('tradeWork.bill', { kind, id, part: 'balance' })).rejects.toMatchObject(
      refusal('repair.nothing_bill_job'),
    );
    await shop.call('repair.update', { id, labour_charge: 900 });
    await move(id, 'ready');
    // Once the job is ready, the balance comes first and is the whole 900, as the deposit was
    // never paid. A deposit is still possible.
    expect(await shop.call('tradeWork.open')).toMatchObject([
      { parts: ['balance', 'deposit'], amount_due: 900 },
    ]);
  });

  test('a job has earned what its customer paid after a discount, and kept', async () => {
    const { id } = await book();
    await shop.call('repair.addPart', { job_id: id, name: 'Screen', quantity: 2, unit_price: 500 });
    await shop.call('repair.update', { id, labour_charge: 1000 });
    await move(id, 'ready');
    const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    const earned = async () => {
      const { rows } = await shop.call('reports.run', { key: 'repair_jobs' });
      return [(await shop.call('repair.get', { id })).charged, rows[0]!.total];
    };
    expect(await earned()).toEqual([2000, 2000]);
    // The discount of 200 on 2000 is a tenth, and it is spread over the lines. Each screen was
    // thus paid with 450, and labour with 900.
    const sold = await till.sell(lines as Line[], [till.pay('cash', 1800)], { order_discount_amount: 200 });
    expect(await earned()).toEqual([1800, 1800]);
    await till.refund(sold, [0, 1]);
    // One screen back leaves 1800 - 450 = 1350. The card shows the same from the other side: 1500
    // at list price less the 150 of discount that still applies. Labour goes next with 900, which
    // leaves 450.
    expect(await earned()).toEqual([1350, 1350]);
    expect(linesOf((await shop.call('repair.jobCardHtml', { id })).html).join('\n')).toMatch(
      /Discount\W+1\.50[\s\S]*Total\W+13\.50/,
    );
    await till.refund(sold, [1]);
    expect(await earned()).toEqual([450, 450]);
  });

  test('a deposit can be asked for once the diagnosis is there', async () => {
    const { id } = await book();
    await shop.call('repair.update', { id, estimate: 20_000, deposit: 8000 });
    expect(await shop.call('tradeWork.open')).toMatchObject([{ id, parts: ['deposit'], amount_due: 8000 }]);
  });

  // Both jobs cost nothing. The first is collected with an empty list of payments. The second
  // still holds 500 of the customer's money, which would be lost from sight if the job were closed
  // like that.
  test('a finished job that costs nothing is handed over, unless it holds a deposit', async () => {
    const [{ id }, paid] = [await book(), await book(inCash(500))];
    for (const job of [id, paid.id]) await move(job, 'ready');
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    expect(due).toBe(0);
    await till.sell(lines as Line[], []);
    expect(await shop.call('repair.get', { id })).toMatchObject({ status: 'collected' });
    await expect(shop.call('tradeWork.bill', { kind, id: paid.id, part: 'balance' })).rejects.toMatchObject(
      refusal('repair.nothing_bill_job'),
    );
  });

  test('a finished job takes no deposit above its price', async () => {
    const { id } = await book({ deposit: 4000, estimate: 9000 });
    await shop.call('repair.update', { id, labour_charge: 1500 });
    await move(id, 'ready');
    const deposit = { kind, id, part: 'deposit' } as const;
    // The price of 1500 is known now and replaces the estimate of 9000 as the limit, so the 4000
    // that were asked for come down to 1500. One more than that is refused.
    expect(await shop.call('tradeWork.bill', deposit)).toMatchObject({ due: 1500, max_amount: 1500 });
    await expect(shop.call('tradeWork.bill', { ...deposit, amount: 1501 })).rejects.toMatchObject(
      refusal('trade.deposit_more_than_owing'),
    );
  });

  test('a deposit above the final price is not swallowed', async () => {
    const { id, balance_due } = await book(inCash(2000));
    // With no price yet the balance is 0 - 2000. Below zero it tells how much of the deposit the
    // job hasn't used, and labour of 1500 would still leave 500, so the sale is refused.
    expect(balance_due).toBe(-2000);
    await shop.call('repair.update', { id, labour_charge: 1500 });
    const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
    await expect(till.sell(lines as Line[], [])).rejects.toMatchObject(
      refusal('trade.deposit_more_than_total'),
    );
  });
});

test('a technician cancels a job that holds a deposit only with a supervisor’s approval', async () => {
  // The role is added to those that the cashier has. The test on visibility replaces the role
  // instead, as a further one could let the person see more.
  shop.db
    .prepare(`INSERT INTO user_roles (user_id, role_id) SELECT ?, id FROM roles WHERE code = 'technician'`)
    .run(till.personId('cashier'));
  await till.openShifts(['cashier']);
  const cancel = (id: number, authorized_by?: number) => {
    const request = { id, status: 'cancelled', refund: true, authorized_by } as const;
    return shop.call('repair.setStatus', request, { as: 'cashier' });
  };
  // A job without a deposit has no money to give back, so it is cancelled without approval. It
  // shows that the refusal below comes from the deposit.
  await cancel((await book()).id);
  const { id } = await book(inCash(2000));
  await expect(cancel(id)).rejects.toMatchObject(refusal('sales.cancelling_needs_approval'));
  expect(await till.expectedCash('cashier')).toBe(0);
  const cancelled = await cancel(id, await till.approval('sale.refund'));
  // The owner took the deposit, but the cashier pays it back from their own drawer, which is why
  // that one goes from 0 to -2000 and not back to 0.
  expect([cancelled.given_back, await till.expectedCash('cashier')]).toEqual([2000, -2000]);
});

test('a technician reaches their own and the unassigned jobs only', async () => {
  shop.db
    .prepare(
      `UPDATE user_roles SET role_id = (SELECT id FROM roles WHERE code = 'technician') WHERE user_id = ?`,
    )
    .run(till.personId('cashier'));
  const as = { as: 'cashier' } as const;
  const [own, free] = [await book({ technician_id: till.personId('cashier') }), await book({ imei: '3569' })];
  const { id } = await book({ technician_id: till.personId('manager') });
  const { parts } = await shop.call('repair.addPart', { job_id: id, name: 'Glue', quantity: 1 });
  // The newest job comes first. The manager's job is missing, while the one without a technician
  // is there, because listJobs asks for unowned jobs too.
  expect((await shop.call('repair.jobs', {}, as)).rows).toMatchObject([{ id: free.id }, { id: own.id }]);
  expect(await shop.call('repair.jobs', { active: true, unassigned: true })).toMatchObject({
    total: 1,
    rows: [{ id: free.id }],
  });
  expect((await shop.call('repair.jobs', { search: '569' }, as)).rows).toMatchObject([{ id: free.id }]);
  await shop.call('repair.update', { id: free.id, diagnosis: 'Wet' }, as);
  // Reading the job, adding a part and removing one by its own id must all be refused. The last
  // request doesn't name the job, so the check has to find it through the part.
  for (const request of [
    () => shop.call('repair.get', { id }, as),
    () => shop.call('repair.addPart', { job_id: id, name: 'Tape', quantity: 1 }, as),
    () => shop.call('repair.removePart', { part_id: parts[0]!.id }, as),
  ])
    await expect(request()).rejects.toMatchObject(refusal('visibility.not_yours'));
});

test('a technician books a device in for a colleague, whose own role the shop has made, and prints its card', async () => {
  await personWithRole(shop, 'technician');
  // The colleague's role is one that the shop made. listTechnicians goes by the permission and not
  // by the role's code, so they can be chosen like any other technician.
  await addRole(shop, 'bench', ['repair.use', 'repair.technician']);
  const as = { as: 'technician' as ShopPerson };
  const colleague = (await shop.call('repair.technicians', {}, as)).find(
    (one) => one.full_name === 'Sam bench',
  );
  const device = { customer_id, device_type: 'Phone', complaint: 'No picture', technician_id: colleague!.id };
  const { id, job_no } = await shop.call('repair.create', device, as);
  expect((await shop.call('repair.jobCardHtml', { id }, as)).html).toContain(job_no);
  // The technician may open and print what they booked for somebody else, but it isn't in their
  // list, which goes by who the job is given to.
  expect((await shop.call('repair.jobs', {}, as)).total).toBe(0);

  // So does whoever hands over a job of their own.
  const own = await book({ technician_id: till.value(`SELECT id FROM users WHERE username = 'technician'`) });
  await shop.call('repair.update', { id: own.id, technician_id: colleague!.id }, as);
  expect(await shop.call('repair.get', { id: own.id }, as)).toMatchObject({ technician_name: 'Sam bench' });
});

test('a supplier takes back the broken part of a repair, and the good ones stay in stock', async () => {
  const buyer = buyerOf(shop);
  const screen = await buyer.product();
  const { id } = await buyer.order([{ ...screen, quantity: 3, unit_cost: 100 }]);
  const order = () => shop.call('purchasing.get', { id });
  await buyer.receive(await order(), [3]);
  expect((await order()).items[0]!.written_off).toBe(0);
  await shop.call('repair.addPart', { job_id: (await book()).id, ...screen, quantity: 1, unit_price: 0 });
  // So whoever sends one back says whether it is in stock.
  expect((await order()).items[0]!.written_off).toBe(1);
  // Three were bought and one is in a device. Saying that the returned one was already written off
  // leaves both good pieces in stock. Without that, stock would go down to 1.
  await buyer.sendBack(await order(), [1], { written_off: true });
  expect(till.stock({ id: screen.product_id })).toBe(2);
});

// The first piece is fitted at 2000, before the correction to 1000, and the next four at 1000
// after it. Five are then left at 1000, and five more at 1200 make ten at 1100.
test('parts that were fitted after the supplier’s price was corrected come back at what they cost', async () => {
  const buyer = buyerOf(shop);
  const oil = await till.product({ name: 'Oil', cost_price: 1000, opening_stock: 0 });
  const buy = async (quantity: number, unit_cost: number) => {
    const order = await buyer.order([{ product_id: oil.id, quantity, unit_cost }]);
    await buyer.receive(order, [quantity]);
    return order;
  };
  const { id, items } = await buy(10, 2000);
  const { id: job_id } = await book();
  const fit = (quantity: number) => shop.call('repair.addPart', { job_id, product_id: oil.id, quantity });
  await fit(1);
  const corrected = [{ item_id: items[0]!.id, unit_cost: 1000 }];
  await shop.call('purchasing.correctPrices', { purchase_order_id: id, reason: 'Credit', items: corrected });
  const { parts } = await fit(4);
  await buy(5, 1200);
  // The second part is the one that was fitted at the corrected price. Putting its four back at
  // their own cost gives (10 × 1100 + 4 × 1000) / 14, which is 1071 when rounded.
  await shop.call('repair.removePart', { part_id: parts[1]!.id });
  // Ten at 11.00, and four at 10.00.
  expect(till.value('SELECT cost_price FROM products WHERE id = ?', oil.id)).toBe(1071);
});
