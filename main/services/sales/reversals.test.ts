/*
 * Voids and returns in a single shop have to undo what a sale did to stock, batches, cards,
 * points, accounts and the drawer, or be refused without a trace. Each test starts with a new
 * shop, open shifts for owner and cashier, one kind of goods and one customer, all held in shared
 * variables that the helpers read. Amounts in the ledger are positive for debits and negative for
 * credits, and accounts that come to zero drop out of the expected sums. After each test the
 * database is checked for consistency, so a test can fail there although its own expectations
 * held.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { insertRow } from '../../db/rows.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { updateSettings } from '../settings/settings.ts';

let shop: Shop;
let till: Till;
let rice: Goods;
let customer_id: number;

beforeEach(async () => {
  shop = openShop({ modules: ['loyalty', 'accounting', 'serials'] });
  till = tillOf(shop);
  // Cash needs an open drawer, so both people start a shift before anything is sold.
  await till.openShifts(['owner', 'cashier']);
  rice = await till.product();
  customer_id = await till.customer();
});
// The check has to run before the shop closes its database.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const refusal = (key: string) => ({ key: `errors.${key}` });
/**
 * Goods cost 1000 a unit by default, so the cash covers the sale exactly.
 */
const sellForCash = (quantity = 1) =>
  till.sell([till.line(rice, quantity)], [till.pay('cash', 1000 * quantity)]);
const customer = () => shop.call('customers.get', { id: customer_id });
/**
 * This reads the table without a condition and so suits tests that issue a single card.
 */
const cardBalance = () => till.value('SELECT balance FROM gift_cards');
const by = (code: string) => ({ refund_method_id: till.methodId(code) });

test('money paid back leaves the accounts that the business has by now, also for a sale from before', async () => {
  const pay = () => [till.pay('cash', 1000), till.pay('card', 1000)];
  const returned = await till.sell([till.line(rice, 2)], pay());
  const voided = await till.sell([till.line(rice, 2)], pay());
  insertRow(shop.ctx(), 'accounts', { code: '1001', name: 'Front drawer', type: 'asset' });
  insertRow(shop.ctx(), 'accounts', { code: '1020', name: 'Current account', type: 'asset' });
  await shop.call('accounting.saveMapping', { mapping: { 1000: '1001', 1010: '1020' } });
  // Both sales put 1000 in cash and 1000 by card on the old accounts, which keep their 2000 each.
  // The return takes 2000 out of 1020, and the void takes 1000 out of 1001 and 1000 out of 1020,
  // together -3000 there.
  await till.refund(returned, [2], by('card'));
  await till.voidSale(voided.sale.id);
  expect(till.posted()).toEqual({ 1000: 2000, 1001: -1000, 1010: 2000, 1020: -3000 });
  expect((await shop.call('finance.unreconciled')).lines.map(({ credit }) => credit)).toEqual([2000, 1000]);
});

describe('a void', () => {
  test('leaves stock, cards, points, accounts and the drawer as they were', async () => {
    updateSettings(shop.ctx(), { loyalty: { enabled: true } });
    await shop.call('giftcards.issue', { amount: 700, code: 'GIFT-1' });
    // An earlier sale gives the points, the drawer and the ledger values other than zero, so a
    // void that cleared them instead of restoring them would be noticed.
    await till.sell([till.line(rice)], [till.pay('cash', 1000)], { customer_id });
    const state = async () => {
      const { account_balance, loyalty_points } = await customer();
      return [
        account_balance,
        loyalty_points,
        cardBalance(),
        till.stock(rice),
        till.ledger(),
        await till.expectedCash(),
      ];
    };
    const before = await state();

    // The sale comes to 3000. These payments cover 1500 and the points 10, so 1490 go onto the
    // account and the void has five different things to undo.
    const payments = [
      till.pay('gift_card', 700, { reference: 'GIFT-1' }),
      till.pay('cash', 500),
      till.pay('card', 300),
    ];
    const { sale } = await till.sell([till.line(rice), till.line(rice, 2)], payments, {
      customer_id,
      redeem_points: 10,
    });
    expect(await till.voidSale(sale.id)).toMatchObject({
      status: 'voided',
      balance_due: 0,
      voided_by: till.personId('owner'),
    });
    // The state is read anew and compared as a whole, with the one sale from before still standing
    // in it.
    expect(await state()).toEqual(before);
    await expect(till.voidSale(sale.id)).rejects.toMatchObject(refusal('sales.sale_already_voided'));
  });

  // A voucher of 1500 pays 1000 and is then empty, as the other 500 are forfeited. The void
  // restores the 1000 that were used, not the 1500 that were issued.
  test('gives a voucher back what it paid; its forfeited rest stays lost', async () => {
    await shop.call('giftcards.issue', { kind: 'voucher', amount: 1500, code: 'VOUCHER-1' });
    const { sale } = await till.sell(
      [till.line(rice)],
      [till.pay('voucher', 1000, { reference: 'VOUCHER-1' })],
    );
    expect(cardBalance()).toBe(0);
    await till.voidSale(sale.id);
    expect(cardBalance()).toBe(1000);
  });

  test('by a cashier corrects the count that missed its cash once a supervisor approves', async () => {
    const sell = () => till.sell([till.line(rice)], [till.pay('cash', 1000)], { as: 'cashier' });
    await sell();
    const { sale } = await sell();
    // The two sales should have left 2000 in the drawer. Only 1000 are counted, and a close with
    // such a difference needs an approval.
    const authorized_by = await till.approval('cash.override_difference');
    const { shift } = await shop.call(
      'cash.closeShift',
      { actual_cash: 1000, authorized_by },
      { as: 'cashier' },
    );
    // A new shift is opened so that there is another drawer from which the void could wrongly take
    // the cash.
    await shop.call('cash.openShift', { opening_float: 500 }, { as: 'cashier' });
    const gives_back = { type: 'sale', id: sale.id } as const;
    const places = await shop.call('cash.places', { came_in: false, gives_back }, { as: 'cashier' });
    // The cashier is offered two places: their own drawer, and the closed shift that is 1000
    // short, for cash that never came in.
    expect(places).toMatchObject([{ is_own: true }, { kind: 'never_paid', id: shift.id, difference: -1000 }]);
    // The parameter hides the approval used for closing the shift, so the first attempt really
    // goes without one.
    const undo = (authorized_by?: number) => {
      const said = { explains_shortage: shift.id, authorized_by };
      return shop.call('sales.void', { id: sale.id, reason: 'Rung up twice', ...said }, { as: 'cashier' });
    };
    await expect(undo()).rejects.toMatchObject({ code: 'authorization_required' });
    await undo(await till.approval('sale.void'));
    // The open drawer keeps its float of 500. Instead the closed shift now expects 1000, as
    // counted, and its difference is gone.
    expect(await till.expectedCash('cashier')).toBe(500);
    const { rows } = await shop.call('cash.shifts', { status: 'closed' });
    expect(rows).toMatchObject([{ expected_cash: 1000, difference: 0 }]);
  });

  test('by a cashier needs a supervisor who was there, records both, and takes the cash from the drawer that has it', async () => {
    const { sale } = await sellForCash();
    const ask = (authorized_by?: number) =>
      shop.call('sales.void', { id: sale.id, reason: 'Mistake', authorized_by }, { as: 'cashier' });
    // Naming a manager is not enough: without an approval the void asks for one. A cashier who
    // names themselves is refused outright, which is a different code.
    await expect(ask(till.personId('manager'))).rejects.toMatchObject({ code: 'authorization_required' });
    await expect(ask(till.personId('cashier'))).rejects.toMatchObject({ code: 'forbidden' });
    await ask(await till.approval('sale.void'));
    expect(
      JSON.parse(till.value(`SELECT after_json FROM audit_logs WHERE action = 'sale.voided'`)),
    ).toMatchObject({
      authorized_by_name: 'Musa Manager',
      performed_by: till.personId('cashier'),
    });
    // The owner's drawer took the 1000 and gives them back, though the cashier did the void. The
    // cashier's own drawer stays at 0.
    expect([await till.expectedCash(), await till.expectedCash('cashier')]).toEqual([0, 0]);
    // No supervisor is called for what they couldn't approve either.
    await expect(ask()).rejects.toMatchObject(refusal('sales.sale_already_voided'));
  });

  // Two separate sales show the two reasons. One has already had a unit returned, the other was
  // sold on account and has had 400 paid towards it.
  test('is refused after a return, and after a payment on account', async () => {
    const returned = await sellForCash(2);
    await till.refund(returned, [1]);
    await expect(till.voidSale(returned.sale.id)).rejects.toMatchObject(
      refusal('sales.sale_refunds_cannot_voided_use_return'),
    );

    const { sale } = await till.sell([till.line(rice)], [], { customer_id });
    await shop.call('payments.record', { customer_id, amount: 400 });
    await expect(till.voidSale(sale.id)).rejects.toMatchObject(refusal('receivables.void_has_payments'));
  });

  test('is refused whole once the points that the sale earned are spent', async () => {
    updateSettings(shop.ctx(), { loyalty: { enabled: true } });
    const { sale } = await till.sell([till.line(rice)], [till.pay('cash', 1000)], { customer_id });
    // Goods for 10 are paid wholly with 10 points, which uses up what the first sale earned.
    await till.sell([till.line(await till.product({ selling_price: 10 }))], [], {
      customer_id,
      redeem_points: 10,
    });
    // The dump before and after shows that the refusal left nothing half done, neither stock nor
    // money nor points.
    const before = till.dump();
    await expect(till.voidSale(sale.id)).rejects.toMatchObject(
      refusal('customers.customer_does_not_enough_points'),
    );
    expect(till.dump()).toEqual(before);
  });

  // The figures fit 20 points for 2000. All 20 are spent, so the balance is 0 and the lifetime
  // total 20. Each return takes 10 from both: first -10 and 10, then -20 and 0.
  test('and a return take back what the goods earned, though it is spent, also from the tier', async () => {
    updateSettings(shop.ctx(), { loyalty: { enabled: true } });
    const cash = till.pay('cash', 2000);
    const bought = await till.sell([till.line(rice, 2)], [cash], { customer_id });
    await till.sell([till.line(await till.product({ selling_price: 20 }))], [], {
      customer_id,
      redeem_points: 20,
    });
    const points = async () => {
      const { loyalty_points, lifetime_points } = await shop.call('customers.get', { id: customer_id });
      return [loyalty_points, lifetime_points];
    };
    const [, earned] = await points();
    await till.refund(bought, [1]);
    expect(await points()).toEqual([-earned! / 2, earned! / 2]);
    await till.refund(bought, [1]);
    expect(await points()).toEqual([-earned!, 0]);
    // Three units earn 30, which lifts the balance from -20 to 10. The void takes them off again
    // and leaves -20, where it stood before this sale.
    const mistake = await till.sell([till.line(rice, 3)], [till.pay('cash', 3000)], { customer_id });
    expect(await points()).toEqual([earned! / 2, (earned! * 3) / 2]);
    await till.voidSale(mistake.sale.id);
    expect(await points()).toEqual([-earned!, 0]);
  });

  test('and returns, part by part, give back the points that paid for the goods', async () => {
    // A point is worth 2 here, so points and money can't be mistaken for each other: 2000 points
    // pay 4000, the price of both lines.
    updateSettings(shop.ctx(), { loyalty: { enabled: true, redemption_value: 2 } });
    await shop.call('customers.adjustPoints', { customer_id, points: 2000, note: 'Welcome' });
    const points = async () => (await customer()).loyalty_points;
    const dear = till.line(await till.product({ selling_price: 3000 }));
    const free = await till.sell([till.line(rice, 1), dear], [], { customer_id, redeem_points: 2000 });
    expect([free.sale.total, await points()]).toEqual([0, 0]);
    // The first line is 1000 of the 4000 and gives back a quarter, 500 points. The second is worth
    // 3000 and brings the other 1500.
    await till.refund(free, [1]);
    expect(await points()).toBe(500);
    await till.refund(free, [0, 1]);
    expect(await points()).toBe(2000);
  });

  test('and a return bring goods back while the level stays below zero', async () => {
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
    const [first, second] = [await sellForCash(), await sellForCash()];
    await sellForCash(20);
    // Selling below zero is switched off again before the goods come back. The level rises from
    // -12 to -10, still below zero, and a check on the level alone would refuse that.
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: false } });
    await till.voidSale(first.sale.id);
    await till.refund(second, [1]);
    expect(till.stock(rice)).toBe(-10);
  });
});

// A set holds two services for 600 and two goods for 1200. Only the goods leave account 1200. The
// cost of the services is balanced on 5200 instead, and a return has to split the cost the same
// way.
test('what a service costs never touches the stock account, alone or in a set', async () => {
  const cut = await till.product({ product_type: 'service', cost_price: 300, opening_stock: 0 });
  const bundle_items = [cut, rice].map(({ id }) => ({ component_product_id: id, quantity: 2 }));
  const set = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
  const sold = await till.sell([till.line(cut), till.line(set, 3)], [till.pay('cash', 4000)]);
  const costs = (services: number, goods: number) => ({
    1200: -goods,
    5000: services + goods,
    5200: -services,
  });
  // One service alone and three sets cost 300 + 3 x 600 = 2100 for services and 3 x 1200 = 3600
  // for goods.
  expect(till.posted()).toMatchObject(costs(300 + 3 * 600, 3 * 1200));
  await till.refund(sold, [1, 1]);
  expect(till.posted()).toMatchObject(costs(2 * 600, 2 * 1200));
  await till.refund(sold, [0, 1], { restock: false });
  // A set that is not restocked moves the 1200 of its goods from 5000 to 5100. Account 1200
  // doesn't change, as nothing returns to the shelf, and the cost of the services stays where it
  // was.
  expect(till.posted()).toMatchObject({ ...costs(2 * 600, 2 * 1200), 5000: 2 * 600 + 1200, 5100: 1200 });
  await till.refund(sold, [0, 1]);
  // Of three sets, two are back on the shelf and one is written off. What stays on 5000 is the 600
  // for the services of the set that was written off.
  expect(till.posted()).toMatchObject({ 1200: -1200, 5000: 600, 5100: 1200, 5200: -600 });
});

test.each(['voided', 'returned'])(
  'goods that were sold before their batch came can be sold again once %s',
  async (undone) => {
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
    const milk = await till.product({ track_batches: true, opening_stock: 0 });
    const sell = (quantity: number) =>
      till.sell([till.line(milk, quantity)], [till.pay('cash', quantity * milk.selling_price)]);
    const early = await sell(2);
    // Two were sold with nothing in stock, which left -2. The level is now set to 5, and the two
    // that come back make it 7.
    await shop.call('inventory.adjust', {
      product_id: milk.id,
      quantity: 5,
      set_to: true,
      reason: 'adjustment',
    });
    await (undone === 'voided' ? till.voidSale(early.sale.id) : till.refund(early, [2]));
    updateSettings(shop.ctx(), { pos: { allow_negative_stock: false } });
    // Selling all seven with negative stock switched off shows that the returned two can really be
    // drawn, not just that the level looks right.
    await sell(7);
    expect(till.stock(milk)).toBe(0);
  },
);

test('a sale and a return that lost their numbers to another computer’s still find the goods that they moved', async () => {
  const milk = await till.product({ opening_stock: 0 });
  for (const batch_no of ['A', 'B']) {
    await shop.call('products.saveBatch', { product_id: milk.id, batch_no, quantity: 2 });
  }
  const batches = () => till.value('SELECT json_group_array(CAST(quantity AS INT)) FROM product_batches');
  // The first sale takes one from A. The second takes the last of A and one of B, which leaves 0
  // and 1.
  const mistake = await till.sell([till.line(milk)], [till.pay('cash', 1000)]);
  const sold = await till.sell([till.line(milk, 2)], [till.pay('cash', 2000)]);
  // The numbers change after the goods have moved, so a search for the movements by receipt number
  // would find nothing. The void still has to put its unit into A, giving 1 and 1.
  shop.db.exec(`UPDATE sales SET receipt_no = receipt_no || '-BEEF'`);
  await till.voidSale(mistake.sale.id);
  expect(batches()).toBe('[1,1]');
  await till.refund(sold, [1]);
  // The first return loses its number as well. The second must still see which batch already got
  // its unit back, so that A and B both end at 2.
  shop.db.exec(`UPDATE sale_returns SET return_no = return_no || '-BEEF'`);
  await till.refund(sold, [1]);
  expect(batches()).toBe('[2,2]');
});

describe('a return', () => {
  test('unit by unit gives back exactly what the line was charged', async () => {
    // The line comes to 3000 - 2130 = 870, and 15 percent of tax makes it 1001 after rounding.
    // That doesn't divide by three.
    const line = till.line(rice, 3, { discount_amount: 2130, tax_rate: 15, tax_inclusive: false });
    const sold = await till.sell([line], [], { customer_id });
    const refunds = [];
    // The returns run one after another, because each depends on what the earlier ones gave back.
    // The last gets 333, so the three add up to 1001 and no rest stays on the account.
    for (let unit = 0; unit < 3; unit++) refunds.push((await till.refund(sold, [1])).refund_total);
    expect(refunds).toEqual([334, 334, 333]);
    expect((await shop.call('sales.get', { id: sold.sale.id })).sale).toMatchObject({
      status: 'refunded',
      balance_due: 0,
    });
    // The discount was given all the same, so revenue keeps it.
    expect([till.posted(), (await customer()).account_balance]).toEqual([{ 4000: -2130, 4200: 2130 }, 0]);
  });

  test('cancels what the sale still owes before anything is paid out', async () => {
    // Of 2000 only 1500 are paid, so 500 are owed. The returned unit is worth 1000: half of it
    // cancels the debt and half is paid out, which leaves 1000 in the drawer.
    const sold = await till.sell([till.line(rice, 2)], [till.pay('cash', 1500)], { customer_id });
    expect((await till.refund(sold, [1])).refund_total).toBe(1000);
    expect(await shop.call('sales.get', { id: sold.sale.id })).toMatchObject({
      sale: { status: 'partially_refunded', balance_due: 0 },
      returns: [{ payout: 500 }],
    });
    expect([await till.expectedCash(), (await customer()).account_balance]).toEqual([1000, 0]);
    expect(till.posted()).toEqual({ 1000: 1000, 4000: -1000, 5000: 600, 1200: -600 });
  });

  test('may leave the goods with a customer who need not pay all that they owe', async () => {
    // With tax on top the sale is 2200. After a payment of 2000 the customer owes 200, which is
    // the most that can be let off: 201 is refused.
    const sold = await till.sell([till.line(rice, 2, { tax_rate: 10, tax_inclusive: false })], [], {
      customer_id,
    });
    await shop.call('payments.record', { customer_id, amount: 2000 });
    const less = (money_only: number) => till.refund(sold, [], { money_only });
    await expect(less(201)).rejects.toMatchObject(refusal('sales.refund_above_rest'));
    await less(200);
    // The debt is gone, the two units stay with the customer and no cash has moved.
    expect([(await customer()).account_balance, till.stock(rice), await till.expectedCash()]).toEqual([
      0, 8, 0,
    ]);
    // Letting off 200 lowers tax and revenue together. The 2000 that were paid contain 2000 x 10 /
    // 110 = 182 of tax and 1818 of revenue.
    expect(till.posted()).toEqual({ 1010: 2000, 2100: -182, 4000: -1818, 5000: 1200, 1200: -1200 });
    // What comes back later is worth what was paid for it.
    expect((await till.refund(sold, [1])).refund_total).toBe(1000);
  });

  test('of a part brings back the numbered units that are named, also out of a set', async () => {
    const phone = await till.product({ name: 'Phone', track_serials: true });
    const kit = await till.product({
      product_type: 'bundle',
      opening_stock: 0,
      bundle_items: [{ component_product_id: phone.id, quantity: 1 }],
    });
    await shop.call('serials.register', { product_id: phone.id, serials: ['A', 'B', 'C', 'D'] });
    const sold = await till.sell(
      [till.line(phone, 2, { serials: ['A', 'B'] }), till.line(kit, 2, { serials: ['C', 'D'] })],
      [till.pay('cash', 4000)],
    );
    // The quantities that refund takes by position can't name a serial, so the items are written
    // out with the line that they belong to.
    const back = (line: number, serial: string) => ({
      items: [{ sale_item_id: sold.items[line]!.id, quantity: 1, serials: [serial] }],
    });
    // C was sold, but within the set of the other line, so it can't come back on this one.
    await expect(till.refund(sold, [], back(0, 'C'))).rejects.toMatchObject(
      refusal('serials.serial_not_record_input_name'),
    );
    await till.refund(sold, [], back(0, 'A'));
    await till.refund(sold, [], back(1, 'C'));
    const onShelf = await shop.call('serials.available', { product_id: phone.id });
    // B and D are still with the customer. Counting alone would not show it if the wrong two had
    // come back.
    expect(onShelf.map(({ serial }) => serial)).toEqual(['A', 'C']);
  });

  test('of a set puts its parts into the batches that they came out of', async () => {
    const milk = await till.product({ opening_stock: 0, track_expiry: true });
    // The batch that expires first is emptied first. Two crates need four units: three from 2998
    // and one from 2999, which leaves 0 and 4.
    for (const [expiry_date, quantity] of [
      ['2998-01-01', 3],
      ['2999-01-01', 5],
    ] as const)
      await shop.call('products.saveBatch', {
        product_id: milk.id,
        batch_no: expiry_date,
        expiry_date,
        quantity,
      });
    const bundle_items = [{ component_product_id: milk.id, quantity: 2 }];
    const crate = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
    const sold = await till.sell([till.line(crate, 2)], [till.pay('cash', 2000)]);
    const batches = () => till.value('SELECT json_group_array(CAST(quantity AS INT)) FROM product_batches');
    expect(batches()).toBe('[0,4]');
    // One crate brings back two units, both into the earlier batch. The next brings one into each,
    // since the earlier batch gave only three.
    await till.refund(sold, [1]);
    expect(batches()).toBe('[2,4]');
    await till.refund(sold, [1]);
    expect(batches()).toBe('[3,5]');
  });

  test.each([
    ['was cancelled', `status = 'void'`],
    ['expired', `expires_at = '2020-01-01'`],
  ])('or a void is not paid onto a gift card that %s meanwhile', async (_, change) => {
    await shop.call('giftcards.issue', { amount: 1000, code: 'LOST' });
    const sold = await till.sell([till.line(rice)], [till.pay('gift_card', 1000, { reference: 'LOST' })]);
    // The card is changed after the sale, directly in the table, so the payment was valid when it
    // was made.
    shop.db.exec(`UPDATE gift_cards SET ${change}`);
    const refused = refusal('giftcards.pay_back_otherwise');
    await expect(till.refund(sold, [1], by('gift_card'))).rejects.toMatchObject(refused);
    // A void pays back the way that the sale was paid, so it meets the same dead card. A return
    // can still choose cash.
    await expect(till.voidSale(sold.sale.id)).rejects.toMatchObject(refused);
    await till.refund(sold, [1], by('cash'));
  });

  test.each([0, 700])(
    'of goods that had no variants when they were sold brings back the one that it is (costs %i)',
    async (cost_price) => {
      const sold = await sellForCash(2);
      // The variants are created after the sale, so the line sold names none and the person who
      // takes it back has to say which one it is.
      const [large, small] = [
        await till.variant(rice, 'Large', { opening_stock: 0, cost_price }),
        await till.variant(rice, 'Small', { opening_stock: 0 }),
      ];
      const { variants_since } = await shop.call('sales.get', { id: sold.sale.id });
      expect(variants_since.map(({ id }) => id)).toEqual([large, small]);
      const sale_item_id = sold.items[0]!.id;
      const back = (variant_id: number) =>
        till.refund(sold, [], { items: [{ sale_item_id, quantity: 1, variant_id }] });
      // A variant of other goods is refused, even though it exists.
      const other = await till.variant(await till.product(), 'Other');
      await expect(back(other)).rejects.toMatchObject({ code: 'not_found' });
      await back(large);
      const held = 'SELECT quantity FROM inventory_levels WHERE variant_id = ?';
      // The returned unit lies under the large variant. The 8 left after the sale stay under
      // variant 0, the goods as they were before.
      expect([till.value(held, large), till.value(held, 0)]).toEqual([1, 8]);
    },
  );

  test('that is not restocked is written off', async () => {
    await till.refund(await sellForCash(), [1], { restock: false, refund_method_id: 999 });
    // Nine stay on the shelf. Revenue and cash cancel out and vanish from the sums, and the cost
    // of 600 stays off the stock account and turns up on 5100.
    expect([till.stock(rice), till.posted(), await till.expectedCash()]).toEqual([
      9,
      { 5100: 600, 1200: -600 },
      0,
    ]);
  });

  test('goes onto the customer’s account, or onto the card that paid', async () => {
    await shop.call('giftcards.issue', { amount: 2000, code: 'GIFT-1' });
    const sold = await till.sell(
      [till.line(rice, 2)],
      [till.pay('gift_card', 2000, { reference: 'GIFT-1' })],
      { customer_id },
    );
    // The card paid for both units, yet one is credited to the account by choice. Each place gets
    // 1000, and the card doesn't get back what went elsewhere.
    await till.refund(sold, [1], by('credit'));
    await till.refund(sold, [1], by('gift_card'));
    expect([(await customer()).account_balance, cardBalance()]).toEqual([-1000, 1000]);
    expect(till.posted()).toEqual({ 1100: -1000, 2350: -1000, 4200: 2000 });
  });

  test('goes onto the accounts of its sale, whatever the mapping says by now', async () => {
    const sold = await sellForCash();
    insertRow(shop.ctx(), 'accounts', { code: '4050', name: 'Shop sales', type: 'income' });
    // The first sale is on 4000 and the next on 4050. The return clears 4000, where its own sale
    // stands, so the 1000 of the second sale stay on 4050. Accounts for money, in contrast, follow
    // the present mapping.
    await shop.call('accounting.saveMapping', { mapping: { 4000: '4050' } });
    await sellForCash();
    await till.refund(sold, [1]);
    expect(till.posted()).toEqual({ 1000: 1000, 4050: -1000, 5000: 600, 1200: -600 });
  });

  test('takes part of a unit only of goods that are sold in parts', async () => {
    const unit = (parts: number) => till.value('SELECT id FROM units WHERE allow_decimal = ?', parts);
    const goods = [await till.product({ unit_id: unit(0) }), await till.product({ unit_id: unit(1) })];
    // Whole units are sold of both, so it is the return alone that asks for a half. Half a unit of
    // the second is worth 500.
    const sold = await till.sell(
      goods.map((one) => till.line(one)),
      [till.pay('cash', 2000)],
    );
    await expect(till.refund(sold, [0.5, 0])).rejects.toMatchObject(refusal('sales.line_name_fraction'));
    expect((await till.refund(sold, [0, 0.5])).refund_total).toBe(500);
  });

  test('sent twice with its key pays once', async () => {
    const sold = await sellForCash(2);
    const once = { request_key: 'return-of-rice', reason: 'Not wanted' };
    // The second call gives the same answer as the first, and the drawer falls from 2000 to 1000
    // once.
    expect(await till.refund(sold, [1], once)).toEqual(await till.refund(sold, [1], once));
    expect(await till.expectedCash()).toBe(1000);
  });

  // The fields are functions, because neither the till nor the id of the sold line exists yet when
  // the table is built. Two units are sold, so 2.000001 is just too many. Naming the line twice
  // with 1 and 2 is refused as well, since together they make 3.
  test.each<[string, (item: number) => Parameters<Till['refund']>[2]]>([
    [
      'sales.cannot_return_quantity_name_only',
      (id) => ({ items: [{ sale_item_id: id, quantity: 2.000001 }] }),
    ],
    ['sales.cannot_return_quantity_name_only', (id) => ({ items: [{ sale_item_id: id, quantity: -1 }] })],
    [
      'sales.cannot_return_quantity_name_only',
      (id) => ({ items: [1, 2].map((quantity) => ({ sale_item_id: id, quantity })) }),
    ],
    ['missing.sale_item', (id) => ({ items: [{ sale_item_id: id + 1, quantity: 1 }] })],
    ['sales.sale_not_paid_card_so_cannot', () => by('gift_card')],
    ['sales.credit_sales_require_registered_customer', () => by('credit')],
    ['sales.selected_payment_method_not_available', () => by('layby')],
    ['sales.what_needs_supervisors_approval', () => ({ authorized_by: null })],
  ])('is refused whole with %s', async (key, fields) => {
    const sold = await sellForCash(2);
    // This second sale makes the next item id exist. The case with id + 1 therefore names a real
    // line, but one of another sale.
    await sellForCash();
    const before = till.dump();
    // The fields of the case are laid over a return of one unit, so in the later rows the goods
    // are fine and the way of paying or the approval is what fails.
    await expect(till.refund(sold, [1], fields(sold.items[0]!.id))).rejects.toMatchObject(refusal(key));
    expect(till.dump()).toEqual(before);
  });
});
