/*
 * Runs parked sales and lay-bys through the shop's channels, as the till would, and checks what
 * each step leaves in the held list, the ledger and the cash drawers. The tests share a shop, a
 * till, one cart line and a customer, which are made anew before each test. A typical lay-by costs
 * 1000, starts with 300 in cash, may take instalments by card, and ends when it is collected or
 * called off. Ledger totals count debits as positive and credits as negative, and an account that
 * nets to nothing is absent from them.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { insertRow } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { offTheShelf } from '../inventory/offTheShelf.ts';
import { sellingPlaceId } from '../inventory/places.ts';

let shop: Shop;
let till: Till;
let lines: Line[];
let customer_id: number;

// The shifts have to be open before a test takes cash, because a cash deposit without an open
// shift is refused. The shared line sells at 1000 and costs 600, the figures that the ledger
// checks below rest on.
beforeEach(async () => {
  shop = openShop({ modules: ['accounting', 'layby'] });
  till = tillOf(shop);
  await till.openShifts();
  lines = [till.line(await till.product())];
  customer_id = await till.customer({ name: 'Amina' });
});
// Each test also has to leave a consistent database behind, so a wrong booking can fail here even
// when the test's own expectations hold. The check needs the database open and so comes before the
// close.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Picks out one refusal by its message key. Where a test matches on a code instead, any message
 * with that code will do.
 */
const refusal = (key: string) => ({ key: `errors.${key}` });

describe('a held sale', () => {
  test('comes back as it was parked, and goes when it is rung up', async () => {
    const { id, reference } = await shop.call('sales.hold', {
      lines,
      total: 1000,
      customer_id,
      reference: ' ',
    });
    // A reference of nothing but blanks counts as none, so the sale gets the first number in the
    // series.
    expect(reference).toBe('HOLD-0001');
    expect(await shop.call('sales.resumeHeld', { id })).toMatchObject({
      lines,
      customer: { name: 'Amina' },
      paid: 0,
    });
    await till.sell(lines, [till.pay('cash', 1000)], { held_sale_id: id });
    // Ringing the sale up has already ended it, and deleting it afterwards is no error: the answer
    // is just the list, now empty.
    expect(await shop.call('sales.deleteHeld', { id })).toEqual([]);
  });

  test('is closed to a cashier who sees only their own sales', async () => {
    const { id } = await shop.call('sales.hold', { lines, total: 1000 });
    // The sale was parked by the shop's default user. The cashier's list leaves it out, and
    // knowing its id doesn't help either, as resuming and deleting are both forbidden.
    const as = 'cashier';
    expect(await shop.call('sales.heldList', undefined, { as })).toEqual([]);
    await expect(shop.call('sales.resumeHeld', { id }, { as })).rejects.toMatchObject({ code: 'forbidden' });
    await expect(shop.call('sales.deleteHeld', { id }, { as })).rejects.toMatchObject({ code: 'forbidden' });
  });

  test('stays with its cashier when a manager has looked into it and parked it again', async () => {
    const as = 'cashier';
    const parked = await shop.call('sales.hold', { lines, total: 1000 }, { as });
    // Parking with held_sale_id replaces the earlier held sale. The cashier still finds the new
    // one in their own list, with the manager's total of 900, so ownership follows the first
    // parking and not the last.
    const again = { lines, total: 900, held_sale_id: parked.id, reference: parked.reference };
    const { id } = await shop.call('sales.hold', again, { as: 'manager' });
    expect(await shop.call('sales.heldList', undefined, { as })).toMatchObject([{ id, total: 900 }]);
  });
});

describe('a lay-by', () => {
  // The standard lay-by: 300 of 1000 in cash, which leaves 700. The fields given override these
  // defaults one by one, so a cart with another price needs its own total too.
  const start = (fields: Partial<ChannelInput<'layby.create'>> = {}) =>
    shop.call('layby.create', {
      lines,
      customer_id,
      total: 1000,
      deposit: 300,
      payment_method_id: till.methodId('cash'),
      ...fields,
    });
  // Pays by card, so an instalment changes account 1010 and leaves the expected cash alone.
  const pay = (id: number, amount: number) =>
    shop.call('layby.pay', { id, amount, payment_method_id: till.methodId('card') });
  // Rings up the shared lines with the rest in cash. A lay-by with other lines has to be rung up
  // through till.sell with those same lines.
  const collect = (held_sale_id: number, amount: number, fields: Parameters<Till['sell']>[2] = {}) =>
    till.sell(lines, [till.pay('cash', amount)], { held_sale_id, ...fields });

  test('is paid off with whoever is at the till, also with a cashier who sees only their own sales', async () => {
    const { id } = await start();
    const as = 'cashier';
    // Unlike a plain held sale, a lay-by is listed for a cashier who didn't start it. Its 300
    // count as paid, so 700 in cash settles the 1000.
    expect(await shop.call('sales.heldList', undefined, { as })).toMatchObject([{ id, paid: 300 }]);
    expect(await shop.call('sales.resumeHeld', { id }, { as })).toMatchObject({ paid: 300 });
    expect((await collect(id, 700, { as })).sale).toMatchObject({ total: 1000, balance_due: 0 });
  });

  test('is named to whoever counts its shelf, and collected though they have missed it', async () => {
    const dress = await till.product({ opening_stock: 1 });
    const laidBy = [till.line(dress)];
    const { id } = await start({ lines: laidBy });
    const count = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [dress.id] });
    const [line] = count.items;
    expect(line).toMatchObject({ expected_quantity: 1, kept: 1 });
    // Whoever counts it may work in another branch, whose own shelf has nothing of it.
    const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
    // The same shop seen from another branch. The kept goods must be looked up by the place that
    // is asked about and not by the branch of whoever asks, hence 1 for the shop's warehouse and 0
    // for the mall's own place.
    const mall = { ...shop.ctx(), branchId: branches.find(({ code }) => code === 'MALL')!.id };
    const kept = [shop.warehouseId, sellingPlaceId(mall)].map(
      (place) => offTheShelf(mall, place)({ product_id: dress.id }).kept,
    );
    expect(kept).toEqual([1, 0]);
    // The counter reports 0 although the laid-by dress is still there.
    const items = [{ id: line!.id, counted_quantity: 0, age: 0 }];
    await shop.call('inventory.saveCountItems', { count_id: count.id, items });
    await shop.call('inventory.completeCount', { id: count.id });

    await till.sell(laidBy, [till.pay('cash', 700)], { held_sale_id: id });
    // One dress came in and one went out, and its cost of 600 is booked once. Count and collection
    // together must not take the same dress off twice.
    expect(till.stock(dress)).toBe(0);
    expect(till.posted()).toEqual({ 1000: 1000, 4000: -1000, 5000: 600, 1200: -600 });
  });

  test('is paid off at the till, for its own customer, and only once', async () => {
    const { id } = await start();
    expect(await pay(id, 100)).toEqual({ paid: 400, remaining: 600 });
    const { report } = await shop.call('cash.currentShift');
    expect(report!.deposits).toMatchObject({
      count: 2,
      total: 400,
      byMethod: [{ amount: 300 }, { amount: 100 }],
    });
    // 400 are paid, so 600 more would reach the total of 1000. That last payment has to go through
    // checkout, which also hands over the goods.
    await expect(pay(id, 600)).rejects.toMatchObject(refusal('layby.pays_off_ring_lay_up_till'));
    await expect(shop.call('sales.deleteHeld', { id })).rejects.toMatchObject(
      refusal('sales.money_been_paid_against_lay_call'),
    );
    await expect(collect(id, 600, { customer_id: await till.customer() })).rejects.toMatchObject(
      refusal('layby.belongs_to_another_customer'),
    );

    const collected = await collect(id, 600);
    // What was paid before appears as a single tender of 400 under the lay-by's number, although
    // it came in two payments.
    expect(collected).toMatchObject({
      sale: { customer_id, paid_total: 1000 },
      payments: [{ amount: 400, reference: 'HOLD-0001' }, { amount: 600 }],
    });
    const { html } = await shop.call('sales.receiptHtml', { id: collected.sale.id });
    expect(linesOf(html)).toContainEqual(expect.stringMatching(/HOLD-0001/));
    // Cash is the deposit of 300 plus the last 600, and the card account holds the instalment of
    // 100. Account 2200, which held the 400 until now, nets to nothing and so is missing here.
    expect(till.posted()).toEqual({ 1000: 900, 1010: 100, 4000: -1000, 5000: 600, 1200: -600 });
    expect(await till.expectedCash()).toBe(900);
    await expect(collect(id, 600, { customer_id })).rejects.toMatchObject(refusal('missing.lay_by'));
  });

  test('is open again, with its money, once its sale was voided', async () => {
    const { id } = await start();
    await pay(id, 100);
    const first = await collect(id, 600);
    expect(await shop.call('sales.heldList')).toEqual([]);
    await till.voidSale(first.sale.id);
    expect(await shop.call('sales.heldList')).toMatchObject([{ id, paid: 400, total: 1000 }]);
    // The void gives back the 600 paid at collection and leaves the earlier 400 owed to the
    // customer again. Of those, 300 are cash in the drawer and 100 came by card.
    expect([till.posted()[2200], await till.expectedCash()]).toEqual([-400, 300]);

    const second = await collect(id, 600);
    expect([second.sale.paid_total, await shop.call('sales.heldList')]).toEqual([1000, []]);
    await till.voidSale(second.sale.id);
    // After two collections and two voids the refund is still 400, split by the methods it came in
    // on.
    expect(await shop.call('layby.cancel', { id, reason: 'Moved away' })).toEqual({
      refunded: 400,
      payments: [
        { name: 'Cash', amount: 300 },
        { name: 'Card', amount: 100 },
      ],
    });
    expect([till.posted(), await till.expectedCash()]).toEqual([{}, 0]);
  });

  test('is collected at a discount in the name of whoever gave it', async () => {
    const authorized_by = await till.approval('sale.discount');
    const cheaper = [{ ...lines[0]!, discount_percent: 20 }];
    const layby = {
      lines: cheaper,
      customer_id,
      total: 800,
      deposit: 300,
      payment_method_id: till.methodId('cash'),
    };
    const { id } = await shop.call('layby.create', { ...layby, authorized_by }, { as: 'cashier' });
    const sold = await till.sell(cheaper, [till.pay('cash', 500)], { held_sale_id: id, as: 'owner' });
    // The owner rings it up, but the approval stored with the line when the lay-by was made is the
    // one that counts. 20 percent off 1000 gives 800, of which 300 were paid as the deposit.
    expect(sold.items).toMatchObject([{ line_total: 800, approved_by: till.personId('manager') }]);
  });

  test('stands for its quote, which nobody sells beside it and which is sold once it is collected', async () => {
    const goods = lines.map(({ product_id }) => ({ product_id, quantity: 1, unit_price: 900 }));
    const { invoice } = await shop.call('invoices.save', { customer_id, lines: goods });
    const cart = await shop.call('invoices.toCart', { id: invoice.id });
    const quoted = { lines: cart.lines as Line[], total: 900, invoice_id: invoice.id, quoted_total: 900 };
    const { id } = await start(quoted);
    const status = async () => (await shop.call('invoices.get', { id: invoice.id })).invoice.effective_status;
    // While the lay-by is open, its quote can neither be loaded into a cart again nor be sold
    // directly.
    await expect(shop.call('invoices.toCart', { id: invoice.id })).rejects.toMatchObject(
      refusal('invoices.laid_by'),
    );
    await expect(
      till.sell(quoted.lines, [till.pay('cash', 900)], { customer_id, invoice_id: invoice.id }),
    ).rejects.toMatchObject(refusal('invoices.laid_by'));

    // It takes longer to pay than the offer held.
    shop.db.exec(`UPDATE invoices SET valid_until = '2020-01-01'`);
    const collected = () => till.sell(quoted.lines, [till.pay('cash', 600)], { held_sale_id: id });
    const { sale } = await collected();
    expect([sale.total, await status()]).toEqual([900, 'fulfilled']);
    await till.voidSale(sale.id);
    // With the sale voided the quote is no longer fulfilled, and its date has passed, so it reads
    // as expired. The lay-by can still be collected at the promised 900.
    expect(await status()).toBe('expired');
    await collected();
    expect(await status()).toBe('fulfilled');
  });

  test('gives away no more because the shelf price has risen since', async () => {
    const cheaper = [{ ...lines[0]!, unit_price: 900 }];
    // One lay-by at the shelf price of 1000 and one at 900, both made before the price rises to
    // 1500.
    const ids = [(await start()).id, (await start({ lines: cheaper, total: 900 })).id];
    shop.db.exec('UPDATE products SET selling_price = 1500');
    await collect(ids[0]!, 700);
    await till.sell(cheaper, [till.pay('cash', 600)], { held_sale_id: ids[1] });
    const { report } = await shop.call('cash.currentShift');
    // The report measures against the 1000 of the day the lay-by was made. So the first sale isn't
    // listed at all, and the second gives away 100, not 600.
    expect(report!.belowShelf).toMatchObject([{ unit_price: 900, shelf_price: 1000, amount: 100 }]);
  });

  test('at the price of a group is nobody’s gift, also once the group pays another', async () => {
    await shop.call('customerGroups.save', { name: 'Trade' });
    const group_id = till.value('SELECT id FROM customer_groups');
    const groupPays = (price: number) =>
      shop.call('customerGroups.setPrices', {
        product_id: lines[0]!.product_id,
        prices: [{ group_id, price }],
      });
    await groupPays(900);
    shop.db.prepare('UPDATE customers SET customer_group_id = ? WHERE id = ?').run(group_id, customer_id);
    const cheaper = [{ ...lines[0]!, unit_price: 900 }];
    const { id } = await start({ lines: cheaper, total: 900 });
    // The group's price moves after the promise was made. The line must still count as a group
    // price, with nobody named as the giver, although 900 is no longer what the group pays.
    await groupPays(950);
    await till.sell(cheaper, [till.pay('cash', 600)], { held_sale_id: id });
    const { report } = await shop.call('cash.currentShift');
    expect(report!.belowShelf).toMatchObject([{ group_name: 'Trade', given_by: null, amount: 100 }]);
  });

  test('that is called off gives all its money back the way it came, whatever the mapping says by now', async () => {
    const { id } = await start();
    await pay(id, 200);
    insertRow(shop.ctx(), 'accounts', { code: '2250', name: 'Lay-bys', type: 'liability' });
    // From here on 2200 stands for another account. The refund has to clear the account that the
    // payments were booked to: debiting the new one would leave 500 open on each of the two, on
    // opposite sides, and the ledger would not come out empty.
    await shop.call('accounting.saveMapping', { mapping: { 2200: '2250' } });
    expect(await shop.call('layby.cancel', { id, reason: 'Moved away' })).toMatchObject({ refunded: 500 });
    expect([till.posted(), await till.expectedCash(), await shop.call('sales.heldList')]).toEqual([
      {},
      0,
      [],
    ]);
    await expect(collect(id, 500, { customer_id })).rejects.toMatchObject(refusal('missing.lay_by'));
  });

  test('goes on without an instalment that was entered wrongly, but not without its only payment', async () => {
    const { id } = await start();
    await pay(id, 100);
    await shop.call('layby.pay', { id, amount: 200, payment_method_id: till.methodId('cash') });
    const payments = await shop.call('layby.payments', { id });
    // The newest comes first, so place 0 is the 200 in cash, place 1 the 100 by card and place 2
    // the deposit.
    expect(payments).toMatchObject([{ amount: 200, method_name: 'Cash' }, { amount: 100 }, { amount: 300 }]);
    const takeBack = (place: number, as?: 'cashier', authorized_by?: number) =>
      shop.call('layby.voidPayment', { id: payments[place]!.id, authorized_by }, { as });
    await expect(takeBack(0, 'cashier')).rejects.toMatchObject({ code: 'authorization_required' });
    const approval = await till.approval('sale.refund');
    expect(await takeBack(0, 'cashier', approval)).toEqual({ paid: 400, remaining: 600 });
    // A payment can be taken back once; after that it is no longer found.
    await expect(takeBack(0)).rejects.toMatchObject({ code: 'not_found' });
    expect(await takeBack(1)).toEqual({ paid: 300, remaining: 700 });
    // Only the deposit of 300 is left. Taking it back too would leave a lay-by with nothing paid.
    await expect(takeBack(2)).rejects.toMatchObject(refusal('layby.lay_starts_deposit'));
    expect(till.posted()).toEqual({ 1000: 300, 2200: -300 });
    // The cashier took the payment back, but the 200 left the drawer that had received them. The
    // cashier's own drawer stays at 0.
    expect([await till.expectedCash(), await till.expectedCash('cashier')]).toEqual([300, 0]);
    expect((await collect(id, 700)).sale).toMatchObject({ paid_total: 1000, balance_due: 0 });
  });

  test('gives an instalment that was entered wrongly back out of the drawer that took it, also that of a colleague', async () => {
    addRow(shop.db, 'lan_devices', { device_id: 'till 2' });
    // With the owner's shift moved to another till and the cashier's joined, both cash payments
    // land in the cashier's drawer.
    shop.db
      .prepare(`UPDATE cash_shifts SET device_id = 'till 2' WHERE user_id = ?`)
      .run(till.personId('owner'));
    const { shift } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
    await shop.call('cash.joinShift', { id: shift!.id });
    const { id } = await start();
    await shop.call('layby.pay', { id, amount: 200, payment_method_id: till.methodId('cash') });
    const [payment] = await shop.call('layby.payments', { id });
    await shop.call('layby.voidPayment', { id: payment!.id }, { as: 'manager' });
    // 300 and 200 went in, and the manager's reversal takes the 200 out of that same drawer.
    expect(await till.expectedCash('cashier')).toBe(300);
  });

  test('is called off by a cashier with a supervisor’s approval', async () => {
    const { id } = await start();
    const cancel = (authorized_by?: number) =>
      shop.call('layby.cancel', { id, reason: 'Moved away', authorized_by }, { as: 'cashier' });
    await expect(cancel()).rejects.toMatchObject({ code: 'authorization_required' });
    expect(await cancel(await till.approval('sale.refund'))).toMatchObject({ refunded: 300 });
  });

  // The fields are functions because the table is built before beforeEach has run, when shop, till
  // and lines don't exist yet.
  test.each<[string, () => Parameters<typeof start>[0]]>([
    [
      'layby.lay_kept_somebody_choose_customer_first',
      () => ({ customer_id: till.value('SELECT id FROM customers WHERE is_walk_in') }),
    ],
    ['layby.lay_starts_deposit', () => ({ deposit: 0 })],
    ['layby.whole_price_sell_instead', () => ({ deposit: 1000 })],
    ['layby.lay_paid_cash_card_transfer', () => ({ payment_method_id: till.methodId('gift_card') })],
    ['sales.nothing_hold', () => ({ lines: [] })],
    [
      'trade.part_not_offered',
      () => ({ lines: [{ ...lines[0]!, source: { kind: 'appointment', id: 1, part: 'charge' } }] }),
    ],
  ])('is refused whole with %s', async (key, fields) => {
    // The whole database is compared, so a refusal that comes late must undo whatever was written
    // before it.
    const before = till.dump();
    await expect(start(fields())).rejects.toMatchObject(refusal(key));
    expect(till.dump()).toEqual(before);
  });

  test('takes cash only into an open drawer, which then expects it', async () => {
    const { id } = await shop.call('cash.currentShift').then(({ shift }) => shift!);
    await start();
    expect(till.value('SELECT SUM(amount) FROM cash_movements WHERE kind = ?', 'cash_in')).toBe(300);
    // With the drawer closed, the same deposit that just went through is refused.
    shop.db.prepare(`UPDATE cash_shifts SET status = 'closed' WHERE id = ?`).run(id);
    await expect(start()).rejects.toMatchObject({ code: 'no_shift' });
  });
});
