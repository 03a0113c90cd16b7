/*
 * Drives a whole shop through its channels and then reads the current shift's report, which should
 * account for money that the sales totals alone don't explain. The report belongs to a shift, so
 * one is opened before anything is rung up, and the report is read again after the calls that
 * should show in it. `toMatchObject` ignores other fields of an object but wants arrays of the
 * same length, so the lists below also prove that nothing else was listed.
 */
import { expect, test } from 'vitest';

import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

// Neither act leaves a sale behind. Discarding only writes an audit entry, and a practice checkout
// runs without a trace before its total is audited, which is why the report counts 0 sales but
// still knows of 500 and 700.
test('the shift report knows of practice sales and of carts that were thrown away', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['cashier']);
  const as = { as: 'cashier' } as const;
  const tea = await till.product({ selling_price: 500 });
  await shop.call('sales.discardCart', { total: 700, items: 2 }, as);
  await shop.call('session.training', { on: true }, as);
  const payments = [till.pay('cash', 500)];
  const practised = { lines: [till.line(tea)], payments, request_key: 'sent-once' };
  await shop.call('sales.checkout', practised, as);
  const { report } = await shop.call('cash.currentShift', undefined, as);
  expect(report).toMatchObject({
    sales: { count: 0 },
    practised: { count: 1, total: 500 },
    discarded: { count: 1, total: 700 },
  });
  shop.close();
});

test('the shift report lists what was sold below the shelf price, and the gift cards with their cash', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  await till.openShifts(['cashier']);
  const as = { as: 'cashier' } as const;
  const television = await till.product({ name: 'Television', selling_price: 50_000 });
  const trade = await shop.call('customerGroups.save', { name: 'Trade' });
  const prices = [{ group_id: trade, price: 31_000 }];
  await shop.call('customerGroups.setPrices', { product_id: television.id, prices });
  const customer_id = await till.customer({ customer_group_id: trade });
  // A group's own prices are what its members pay every day, and would hide the others.
  const kettle = await till.product({ name: 'Kettle', selling_price: 4000 });
  // The cashier rings this up, but the report is expected to put the manager's name to the cut.
  const authorized_by = await till.approval('sale.price_override');
  await till.sell([till.line(kettle, 1, { unit_price: 3000 })], [till.pay('cash', 3000)], {
    customer_id,
    authorized_by,
    as: 'cashier',
  });
  // A receipt names what was sold, whatever the request calls it.
  const cheaper = till.line(television, 2, { unit_price: 31_000, name: 'Plastic bag' });
  // Two at 31,000 instead of 50,000 make 2 × 19,000 = 38,000 in the report. That row names the
  // group and has nobody in `given_by`.
  const sold = await till.sell([cheaper], [till.pay('cash', 62_000)], { customer_id, as: 'cashier' });
  expect(sold.items[0]!.name).toBe('Television');
  // Sold at the shelf price without a customer, so it must add no row to `belowShelf`.
  await till.sell([till.line(television)], [till.pay('cash', 50_000)], { as: 'cashier' });
  const card = await shop.call('giftcards.issue', { amount: 5000, paid: 'cash' }, as);
  await shop.call('giftcards.topUp', { id: card.id, amount: 1000, paid: 'cash' }, as);
  // This top-up brings no cash: the card is worth 5000 + 1000 + 700 = 6700, of which 6000 was
  // received and 700 came by bank.
  const byCard = { paid: 'bank', authorized_by: await till.approval('customer.credit') } as const;
  await shop.call('giftcards.topUp', { id: card.id, amount: 700, ...byCard }, as);

  const { report } = await shop.call('cash.currentShift', undefined, as);
  expect(report).toMatchObject({
    belowShelf: [
      { group_name: 'Trade', quantity: 2, given_by: null, amount: 38_000 },
      {
        name: 'Kettle',
        quantity: 1,
        unit_price: 3000,
        shelf_price: 4000,
        given_by: 'Musa Manager',
        amount: 1000,
      },
    ],
    giftCards: [{ code: `…${card.code.slice(-4)}`, amount: 6700, received: 6000, by_bank: 700 }],
  });
  const paper = await shop.call('cash.shiftReportHtml', { id: report!.shift.id }, as);
  expect(paper.html).toContain('Paid by card or transfer');
  expect(paper.html).toContain('2 at the prices for “Trade”');
  shop.close();
});

test('the shift report names who gave discounts away, and not for what the shop’s own offers took off', async () => {
  const shop = openShop({ modules: ['promotions'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const [tea, jam] = [await till.product(), await till.product()];
  await shop.call('promotions.save', { name: 'Tea week', kind: 'percentage', value: 20, product_id: tea.id });
  const coupon = {
    name: 'Flyer',
    kind: 'coupon',
    value: 10,
    coupon_code: 'FLYER',
    product_id: jam.id,
  } as const;
  await shop.call('promotions.save', coupon);
  // The shop's own 20% brings the tea from 1000 to 800, and nobody has given that away.
  await till.sell([till.line(tea)], [till.pay('cash', 800)]);
  // Asks for the report anew at each call, so that the same shift can be checked between sales.
  const given = async () => (await shop.call('cash.currentShift')).report!.givenAway;
  expect(await given()).toEqual([]);
  await till.sell([till.line(tea)], [till.pay('cash', 750)], { order_discount_amount: 50 });
  await till.sell([till.line(jam)], [till.pay('cash', 900)], { coupon_code: 'FLYER' });
  // The 50 off the order and the 10% coupon on the jam, 100, make 150 on two lines. The 20% off
  // the tea stays out of it.
  expect(await given()).toMatchObject([{ name: 'Ada Owner', lines: 2, amount: 150 }]);
  shop.close();
});
