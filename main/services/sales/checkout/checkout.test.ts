/*
 * Drives checkout through the channels of a real shop with its own database, and checks what a
 * sale leaves in stock, journal, drawer, points and serial numbers. A fresh shop and a product
 * called rice are made before each test, and the consistency check runs after it, so a test that
 * passes its own expectations can still fail on books that disagree. The groups go from sales that
 * succeed, through refusals that must change nothing, to a cashier's rights, stock movements, the
 * cash drawer and practice mode. Amounts are whole cents: 300 prints as $3.00. Most expected
 * figures rest on rice costing 600, selling at 1000 and starting with 10 in stock.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { addDays } from '../../../../shared/days.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { linesOf } from '../../../testing/sampleDocuments.ts';
import { openShop, SHOP_PASSWORD, type Shop } from '../../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import { updateSettings } from '../../settings/settings.ts';
import { receiptContext } from '../receipts/context.ts';

let shop: Shop;
let till: Till;
let rice: Goods;

// Shifts are opened for the owner and the cashier but not for the manager. The refusal for a
// missing shift and the practice sales depend on that. The settings matter to later sums too: a
// point is worth 10 and a euro 1.25 of the shop's currency.
beforeEach(async () => {
  shop = openShop({ modules: ['loyalty', 'promotions', 'serials'] });
  till = tillOf(shop);
  await till.openShifts(['owner', 'cashier']);
  rice = await till.product({ name: 'Rice' });
  updateSettings(shop.ctx(), {
    extra_business_types: ['cafe', 'pharmacy'],
    modules: { restaurant: true, pharmacy: true },
    loyalty: { enabled: true, redemption_value: 10 },
    currencies: { enabled: true, list: [{ code: 'EUR', symbol: '€', rate: 1.25 }] },
  });
});
// The check needs an open database, so it comes before close.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const cash = (amount: number) => till.pay('cash', amount);
const customerRow = (id: number) => shop.call('customers.get', { id });

describe('a sale', () => {
  test('prices, takes the money, moves the stock and posts the journal', async () => {
    const vat = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 10 });
    const oil = await till.product({
      selling_price: 500,
      cost_price: 200,
      tax_rate_id: vat,
      tax_inclusive: false,
    });
    // The cost of 1 sent with the rice must be ignored: the stored cost is the product's own 600.
    // Rice comes to 2000 less 10%, so 1800, and oil to 500. The order discount of 230 is shared
    // over 2300 in proportion, 180 to rice and 50 to oil. Tax is then 10% of the remaining 450, so
    // 45, and the total is 1620 + 495 = 2115.
    const lines = [till.line(rice, 2, { discount_percent: 10, cost_price: 1 }), till.line(oil, 1)];
    const sold = await till.sell(lines, [till.pay('card', 600), cash(2000)], { order_discount_amount: 230 });

    expect(sold).toMatchObject({ receipt_no: 'SALE-000001', change_due: 485 });
    expect(sold.sale).toMatchObject({
      subtotal: 2500,
      discount_total: 430,
      tax_total: 45,
      total: 2115,
      paid_total: 2115,
      cost_total: 1400,
      balance_due: 0,
      due_date: null,
      source: 'pos',
      customer_name: 'Walk-in Customer',
    });
    expect(sold.items).toMatchObject([
      { own_discount: 200, discount_amount: 380, line_total: 1620, cost_price: 600 },
      { own_discount: 0, discount_amount: 50, tax_amount: 45, line_total: 495 },
    ]);
    // The payment is stored without its change. The card covers 600 of 2115, so 1515 of the 2000
    // in cash is kept and 485 goes back.
    expect(sold.payments.map(({ method_name, amount }) => [method_name, amount])).toEqual([
      ['Card', 600],
      ['Cash', 1515],
    ]);
    expect([till.stock(rice), till.stock(oil), await till.expectedCash()]).toEqual([8, 9, 1515]);
    // Debits are positive and credits negative, and they sum to zero: 1515 + 600 + 430 + 1400
    // against 2500 + 45 + 1400. Sales are posted before discount, with the discount in an account
    // of its own.
    expect(till.posted()).toEqual({
      1000: 1515,
      1010: 600,
      4200: 430,
      4000: -2500,
      2100: -45,
      5000: 1400,
      1200: -1400,
    });
    const queued = JSON.parse(
      till.value<string>(`SELECT payload_json FROM sync_queue WHERE entity = 'sales'`),
    );
    expect([queued.items.length, queued.payments.length]).toEqual([2, 2]);
  });

  // Closing the shift between the two calls shows that the key is looked up before the shift is
  // asked for, since a new sale would be refused by then. The stock of 9 shows that the goods
  // moved once.
  test('sent again with its key is answered with the first, even after the shift has closed', async () => {
    const send = () => till.sell([till.line(rice)], [cash(1500)], { idempotency_key: 'cart-1' });
    const first = await send();
    await shop.call('cash.closeShift', { actual_cash: 1000 });
    expect(await send()).toEqual(first);
    expect(till.stock(rice)).toBe(9);
  });

  // 1000 lines at 3 make 3000, and a discount of 400 is 0.4 a line, which no line can carry in
  // whole cents. The shares have to be rounded so that their sum is still exactly 400, giving
  // 2600.
  test('of 1,000 lines is whole', async () => {
    const nail = await till.product({ selling_price: 3, opening_stock: 1000 });
    const lines = Array.from({ length: 1000 }, () => till.line(nail));
    const { sale, items } = await till.sell(lines, [cash(2600)], { order_discount_amount: 400 });
    expect([sale.total, items.length, till.stock(nail)]).toEqual([2600, 1000, 0]);
  });

  test('turns foreign cash at the shop’s rate and takes the change off the shop’s own notes', async () => {
    // The amount of 1 is a dummy: the worth is worked out from the foreign amount and the shop's
    // rate, so 800 becomes 1000. The lower-case code also has to be recognised as EUR.
    const euros = (foreign_amount: number) => till.pay('cash', 1, { currency: 'eur', foreign_amount });
    // The euros alone pay the 1000, so the 300 in the shop's own money is all change and leaves no
    // payment row. In the second sale the euros are worth 500, and 500 of the 2000 in cash is
    // kept.
    const sold = await till.sell([till.line(rice)], [cash(300), euros(800)]);
    expect(sold.change_due).toBe(300);
    expect(sold.payments).toMatchObject([
      { amount: 1000, currency: 'EUR', foreign_amount: 800, exchange_rate: 1.25 },
    ]);
    const { sale, payments } = await till.sell([till.line(rice)], [euros(400), cash(2000)]);
    expect(payments.map(({ amount, currency }) => [amount, currency])).toEqual([
      [500, 'EUR'],
      [500, null],
    ]);
    expect((await shop.call('cash.currentShift')).report).toMatchObject({
      cashSales: 2000,
      foreignCash: [{ currency: 'EUR', amount: 1200, worth: 1500 }],
    });
    // The receipt shows what was handed over, unlike the payment rows: the 300 that went straight
    // back is still printed as cash, with its change below.
    const paidWith = async (id: number) =>
      linesOf((await shop.call('sales.receiptHtml', { id })).html).filter((line) =>
        /^(Cash|Change)/.test(line),
      );
    expect([await paidWith(sold.sale.id), await paidWith(sale.id)]).toEqual([
      ['Cash | $3.00', 'Cash 8.00 EUR at 1.25 | $10.00', 'Change | $3.00'],
      ['Cash 4.00 EUR at 1.25 | $5.00', 'Cash | $20.00', 'Change | $15.00'],
    ]);
  });

  // The credit tender becomes a balance instead of a payment, so there is one payment row, and 400
  // stands both in the receivables account and on the customer. A second sale that is short by
  // just 1 is refused, since the limit of 400 is used up and nothing is free.
  test('on account is owed by the customer, on their terms', async () => {
    const customer_id = await till.customer({ credit_limit: 400, payment_terms_days: 7 });
    const { sale, payments } = await till.sell(
      [till.line(rice)],
      [till.pay('card', 600), till.pay('credit', 400)],
      { customer_id },
    );
    expect(sale).toMatchObject({ paid_total: 600, balance_due: 400, due_date: addDays(sale.sale_date, 7) });
    expect([payments.length, till.ledger()[1100], (await customerRow(customer_id)).account_balance]).toEqual([
      1, 400, 400,
    ]);
    await expect(till.sell([till.line(rice)], [cash(999)], { customer_id })).rejects.toMatchObject({
      code: 'credit_limit',
      params: { free: '$0.00' },
      details: { limit: 400, balance: 400 },
    });
  });

  // Two teas cost 1250, which earns 12 points at one per full 100, and their own 4 points each add
  // 8, making 20. Spending 15 takes 150 off the rice, and the 850 left earns 8, for a balance of
  // 13. The amount is kept in points_discount, so discount_total stays 0, and the cashier needs no
  // approval.
  test('earns points on its total and its products, and spends them as a discount', async () => {
    const customer_id = await till.customer();
    const tea = await till.product({ selling_price: 625, loyalty_points: 4 });
    await till.sell([till.line(tea, 2)], [cash(1250)], { customer_id });
    expect((await customerRow(customer_id)).loyalty_points).toBe(20);
    const { sale } = await till.sell([till.line(rice)], [cash(850)], {
      customer_id,
      redeem_points: 15,
      as: 'cashier',
    });
    expect(sale).toMatchObject({ total: 850, discount_total: 0, points_discount: 150 });
    expect((await customerRow(customer_id)).loyalty_points).toBe(20 - 15 + 8);
  });

  // Voiding the sale frees the quote, so it can be fulfilled again. Of the two sales that went
  // through one was voided, which leaves 9 of 10 in stock.
  test('fulfils the quote that it came from, once', async () => {
    const customer_id = await till.customer();
    const quote = await shop.call('invoices.save', {
      customer_id,
      lines: [{ product_id: rice.id, quantity: 1 }],
    });
    const sell = () =>
      till.sell([till.line(rice)], [cash(1000)], { customer_id, invoice_id: quote.invoice.id });
    const { sale } = await sell();
    await expect(sell()).rejects.toMatchObject({ code: 'invoice_fulfilled' });
    await till.voidSale(sale.id);
    await sell();
    expect(till.stock(rice)).toBe(9);
  });
});

describe('a refused sale leaves nothing behind', () => {
  type Attempt = Parameters<Till['sell']>;
  // Most of these cases pass no or odd payments on purpose: what is refused has to be the point
  // named in the title.
  const riceFor = (payments: Attempt[1], fields?: Attempt[2]): Attempt => [
    [till.line(rice)],
    payments,
    fields,
  ];
  // A sound rice line goes first, so the fault is met on the second line, where work done for the
  // first would show if it were kept. The cash is ample, so that a shortage of money is not the
  // reason for an ordinary case.
  const one = async (fields: Parameters<Till['product']>[0], quantity = 1, line = {}): Promise<Attempt> => [
    [till.line(rice), till.line(await till.product(fields), quantity, line)],
    [cash(100_000)],
  ];

  // A case holds its title, the error key without its errors. prefix, and a function that builds
  // the attempt. It has to be a function because products, coupons and cards can be made only once
  // beforeEach has opened the shop.
  test.each<[string, string, () => Attempt | Promise<Attempt>]>([
    ['no shift', 'sales.open_your_shift_before_making_sales', () => riceFor([], { as: 'manager' })],
    ['an unknown product', 'missing.product_line_raw_name', () => one({}, 1, { product_id: 999 })],
    ['a product not on sale', 'sales.p_name_not_available_sale', () => one({ is_active: false })],
    ['a restricted medicine', 'pharmacy.restricted_needs_prescription', () => one({ is_restricted: true })],
    [
      'a price below the minimum',
      'sales.line_name_err',
      () => one({ minimum_price: 900 }, 1, { unit_price: 899 }),
    ],
    ['a quantity that rounds to nothing', 'sales.line_name_err', () => one({}, 1e-8)],
    ['a barcode typed as the quantity', 'sales.amount_too_large', () => one({ selling_price: 1e9 }, 1e9)],
    [
      'part of a whole unit',
      'sales.line_name_fraction',
      () => one({ unit_id: till.value('SELECT id FROM units WHERE allow_decimal = 0') }, 1.5),
    ],
    ['a comp without a reason', 'sales.say_why_line_name_being_given', () => one({}, 1, { is_comp: true })],
    ['more than is in stock', 'inventory.not_enough_stock_p_name_available', () => one({}, 11)],
    ['no serial number', 'serials.input_name_sold_serial_number_choose', () => one({ track_serials: true })],
    [
      'another product’s batch',
      'missing.batch',
      async () => {
        // The batch carries a price of 1 and belongs to the cheap product, while the line sells
        // another. Accepting it would let goods go at the price of a batch they don't come from.
        const cheap = await till.product();
        await shop.call('products.saveBatch', {
          product_id: cheap.id,
          batch_no: 'B',
          quantity: 5,
          selling_price: 1,
        });
        return one({}, 1, { batch_id: till.value('SELECT id FROM product_batches'), unit_price: 1 });
      },
    ],
    [
      'an unknown coupon',
      'sales.coupon_not_valid_customer_today',
      () => riceFor([], { coupon_code: 'NOPE' }),
    ],
    [
      'a coupon for another tier',
      'sales.coupon_not_valid_customer_today',
      async () => {
        // The coupon exists and its code is right, but the new customer isn't in the gold tier.
        // The answer is the same as for a code that nobody ever made.
        const coupon = { name: 'Gold', kind: 'coupon', value: 50, coupon_code: 'GOLD' } as const;
        await shop.call('promotions.save', { ...coupon, customer_tier: 'gold' });
        return riceFor([], { coupon_code: 'GOLD', customer_id: await till.customer() });
      },
    ],
    ['points of nobody', 'sales.select_customer_redeem_points', () => riceFor([], { redeem_points: 1 })],
    [
      'points that the customer lacks',
      'customers.customer_does_not_enough_points',
      async () => riceFor([], { redeem_points: 1, customer_id: await till.customer() }),
    ],
    [
      'a currency that the shop does not take',
      'sales.currency_not_currency_shop_takes',
      () => riceFor([till.pay('cash', 1, { currency: 'GBP', foreign_amount: 1 })]),
    ],
    [
      'the shop’s own money at a rate',
      'sales.currency_not_currency_shop_takes',
      () => riceFor([till.pay('cash', 1, { currency: 'USD', foreign_amount: 1 })]),
    ],
    [
      'foreign money by card',
      'sales.only_cash_taken_another_currency',
      () => riceFor([till.pay('card', 1, { currency: 'EUR', foreign_amount: 1 })]),
    ],
    [
      'credit for the walk-in customer',
      'sales.credit_sales_require_registered_customer',
      () => riceFor([cash(999)]),
    ],
    [
      'change from a card',
      'sales.overpayment_only_allowed_cash_payments',
      () => riceFor([till.pay('card', 1100), cash(50)]),
    ],
    [
      'the lay-by tender',
      'sales.selected_payment_method_not_available',
      () => riceFor([till.pay('layby', 1000)]),
    ],
    ['a gift card without its code', 'sales.enter_value_code', () => riceFor([till.pay('gift_card', 1000)])],
    [
      'a gift card used twice beyond its balance',
      'giftcards.card_only_balance_left',
      async () => {
        // Each half of 500 fits the balance of 900 by itself, but together they need 1000. The
        // tenders on one card have to be added up, not checked one by one against the same
        // balance.
        await shop.call('giftcards.issue', { amount: 900, code: 'GIFT-1' });
        const half = till.pay('gift_card', 500, { reference: 'GIFT-1' });
        return riceFor([half, half]);
      },
    ],
    [
      'a line’s fault before the coupon’s and the tenders’',
      'sales.p_name_not_available_sale',
      async () => [(await one({ is_active: false }))[0], [till.pay('card', 1e6)], { coupon_code: 'NOPE' }],
    ],
  ])('%s', async (_, key, prepare) => {
    // The dump is taken after prepare, since making products and cards writes rows of its own.
    // Between the two dumps lies the refused sale alone, so a single row left over from it fails
    // the test.
    const attempt = await prepare();
    const before = till.dump();
    await expect(till.sell(...attempt)).rejects.toMatchObject({ key: `errors.${key}` });
    expect(till.dump()).toEqual(before);
  });

  // The stock lies with the size, and the shirt itself starts at 0. The message has to name both,
  // or the cashier would not know which size ran out.
  test('more than is in stock of one size, and says which', async () => {
    const shirt = await till.product({ name: 'Shirt', opening_stock: 0 });
    const variant_id = await till.variant(shirt, 'Large');
    await expect(till.sell([till.line(shirt, 11, { variant_id })], [cash(11_000)])).rejects.toMatchObject({
      params: { p_name: 'Shirt · Large' },
    });
  });

  // Each case changes the shop behind the till's back, between a sale that goes through and an
  // identical one that must not. The values go through till.value, which reads a result, and so
  // the updates end in RETURNING id.
  test.each<[string, () => unknown]>([
    [
      'price',
      () => till.value('UPDATE products SET selling_price = 1100 WHERE id = ? RETURNING id', rice.id),
    ],
    [
      'lower price of goods that may be sold for more',
      () =>
        till.value(
          'UPDATE products SET selling_price = 900, allow_price_override = 1 WHERE id = ? RETURNING id',
          rice.id,
        ),
    ],
    [
      'tax',
      () => {
        const tax = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 10 });
        updateRow(shop.ctx(), 'products', rice.id, { tax_rate_id: tax });
      },
    ],
    ['promotion', () => shop.call('promotions.save', { name: 'Spring', kind: 'percentage', value: 10 })],
  ])('a %s that the till has not shown yet, even from somebody who may change prices', async (_, change) => {
    // base_price, tax_rate and shown_total are what the till had on its screen. In the case where
    // the price falls to 900 with overrides allowed, 1000 would pass as a permitted higher price;
    // the stale base price is what tells the two apart.
    const line = till.line(rice, 1, { base_price: 1000, tax_rate: 0 });
    const pay = () => till.sell([line], [cash(2000)], { shown_total: 1000 });
    expect((await pay()).sale.total).toBe(1000);
    await change();
    const before = till.dump();
    await expect(pay()).rejects.toMatchObject({ code: 'prices_changed' });
    expect(till.dump()).toEqual(before);
  });

  test('the lay-by tender cannot be switched on', async () => {
    const method = {
      id: till.methodId('layby'),
      name: 'Paid on lay-by',
      kind: 'custom',
      is_active: true,
    } as const;
    await expect(shop.call('settings.savePaymentMethod', method)).rejects.toMatchObject({
      code: 'validation',
    });
  });
});

describe('a cashier', () => {
  // Without these two rights a discount or a sale on account asks for approval, which is what the
  // tests of this group look for. The price tests need no change to the role.
  beforeEach(() => {
    shop.db.exec(`DELETE FROM role_permissions WHERE role_id = (SELECT id FROM roles WHERE code = 'cashier')
      AND permission_code IN ('sale.discount', 'sale.credit')`);
  });
  // The 5000 in cash covers the prices used here and the rest is change, so a refusal comes from
  // the price or the right and not from too little money. line and fields are spread last and can
  // replace the defaults.
  const sellAt = (goods: Goods, unit_price: number, fields = {}, line = {}) =>
    till.sell([till.line(goods, 1, { unit_price, ...line })], [cash(5000)], { as: 'cashier', ...fields });
  const needs = (permission: string) => ({ code: 'authorization_required', details: { permission } });

  // Naming the manager is not enough: the id has to be backed by an approval that till.approval
  // obtained. Naming the cashier's own id gives forbidden instead, as that person lacks the right.
  // One approval covers both the line's and the order's discount, and is then used up, so the same
  // sale sent again needs another.
  test('gives a discount only with an approval that was proven, and only once', async () => {
    const discounted = (authorized_by?: number) =>
      sellAt(rice, 1000, { authorized_by, order_discount_percent: 5 }, { discount_amount: 100 });
    await expect(discounted()).rejects.toMatchObject(needs('sale.discount'));
    await expect(discounted(till.personId('manager'))).rejects.toMatchObject(needs('sale.discount'));
    await expect(discounted(till.personId('cashier'))).rejects.toMatchObject({ code: 'forbidden' });

    const manager = await till.approval('sale.discount');
    const { sale, items } = await discounted(manager);
    expect([sale.discount_approved_by, items[0]?.approved_by]).toEqual([manager, manager]);
    await expect(discounted(manager)).rejects.toMatchObject(needs('sale.discount'));
  });

  test('needs an approval to sell on account', async () => {
    // With no payments at all, the whole 1000 would go on account.
    const onAccount = till.sell([till.line(rice)], [], { as: 'cashier', customer_id: await till.customer() });
    await expect(onAccount).rejects.toMatchObject(needs('sale.credit'));
  });

  test('sells at the shelf or group price, and above it where the product allows', async () => {
    const fixed = await till.product({ allow_price_override: false });
    const open = await till.product({ allow_price_override: true });
    const group_id = insertRow(shop.ctx(), 'customer_groups', { name: 'Trade' });
    await shop.call('customerGroups.setPrices', { product_id: fixed.id, prices: [{ group_id, price: 800 }] });
    const trader = { customer_id: await till.customer({ customer_group_id: group_id }) };

    // Small has no price of its own and so follows the product, the group price of 800 included.
    // Large costs 1100 by itself, and the group price of its product does not reach it.
    const variant_id = await till.variant(fixed, 'Small');
    const dearer = await till.variant(fixed, 'Large', { selling_price: 1100 });
    await sellAt(fixed, 800, trader);
    await sellAt(fixed, 800, trader, { variant_id });
    await sellAt(fixed, 1000, trader);
    await sellAt(open, 1200);
    // These are functions, so that one attempt has been answered before the next starts. The
    // trader may pay 800 or the shelf price of 1000, but 900 is neither. 999 is below the shelf
    // price of goods that may only go higher, and a tax rate of 5 on untaxed rice counts as
    // changing the price.
    for (const attempt of [
      () => sellAt(fixed, 800, trader, { variant_id: dearer }),
      () => sellAt(fixed, 900, trader),
      () => sellAt(fixed, 800),
      () => sellAt(open, 999),
      () => sellAt(rice, 1000, {}, { tax_rate: 5 }),
    ]) {
      await expect(attempt()).rejects.toMatchObject(needs('sale.price_override'));
    }
  });

  test('can’t use up a held sale or a quote that they may not open', async () => {
    // Both are made without naming the cashier. The right to see all invoices is then taken from
    // all roles, so a passing sale would mean that naming an id is enough to use up a colleague's
    // record. The held sale must still be in the list afterwards.
    const held = await shop.call('sales.hold', { lines: [till.line(rice)], total: 1000 });
    const lines = [{ product_id: rice.id, quantity: 1 }];
    const quote = await shop.call('invoices.save', { customer_id: await till.customer(), lines });
    shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'invoice.view_all'`);
    for (const named of [{ held_sale_id: held.id }, { invoice_id: quote.invoice.id }]) {
      await expect(sellAt(rice, 1000, named)).rejects.toMatchObject({ key: 'errors.visibility.not_yours' });
    }
    expect(await shop.call('sales.heldList')).toHaveLength(1);
  });

  // An empty price on the variant means the product's price, not zero. The same goes for cost,
  // which is why the sale costs 600, and why selling it at 0 is refused like any other price below
  // the shelf.
  test('sells a variant without a price at its product’s, not for nothing', async () => {
    const [variant] = await shop.call('products.saveVariant', {
      product_id: rice.id,
      name: 'Red',
      opening_stock: 2,
    });
    const line = { variant_id: variant?.id };
    const { sale } = await sellAt(rice, 1000, {}, line);
    expect(till.value('SELECT cost_total FROM sales WHERE id = ?', sale.id)).toBe(600);
    await expect(sellAt(rice, 0, {}, line)).rejects.toMatchObject(needs('sale.price_override'));
  });

  // The label holds the product and the price: after the leading 2 come 123456, the sku, and
  // 00437, the price. It excuses a price of 437 for cheese, but not 400, nor 437 for rice. The
  // television's label would say 1, but unlike the cheese it is not given a unit that allows
  // decimals or a price of 0, so the label does not count.
  test('sells at the price on a scale’s label, but no other product and at no other price', async () => {
    updateSettings(shop.ctx(), { pos: { price_embedded_barcodes: true } });
    const unit_id = till.value('SELECT id FROM units WHERE allow_decimal = 1');
    const cheese = await till.product({ sku: '123456', unit_id, selling_price: 0 });
    const television = await till.product({ sku: '100023' });
    const label = { scanned_code: '2123456004375' };
    expect((await sellAt(cheese, 437, {}, label)).sale.total).toBe(437);
    await expect(sellAt(cheese, 400, {}, label)).rejects.toMatchObject(needs('sale.price_override'));
    await expect(sellAt(rice, 437, {}, label)).rejects.toMatchObject(needs('sale.price_override'));
    await expect(sellAt(television, 1, {}, { scanned_code: '2100023000019' })).rejects.toMatchObject(
      needs('sale.price_override'),
    );
  });

  // The promotion and the 900 off come from the till and are dropped: with no promotion in force
  // the rice costs 1000. Once one of 10% exists the line costs 900, and since the shop granted it,
  // nobody has to approve it.
  test('gets promotions as they stand now, whatever the till worked out', async () => {
    const claimed = { promotion_id: 77, discount_amount: 900 };
    expect((await sellAt(rice, 1000, {}, claimed)).sale.total).toBe(1000);
    await shop.call('promotions.save', { name: 'Spring', kind: 'percentage', value: 10 });
    expect((await sellAt(rice, 1000, {}, claimed)).items).toMatchObject([
      { line_total: 900, discount_reason: 'Promotion: Spring', approved_by: null },
    ]);
  });

  // The code is found despite its spaces and small letters. A limit per customer can't be counted
  // without one, so the sale to nobody is refused first. The coupon then takes 50% off, and its
  // second use by the same customer fails.
  test('takes a coupon as often as it may be used', async () => {
    await shop.call('promotions.save', {
      name: 'Hello',
      kind: 'coupon',
      value: 50,
      coupon_code: 'HELLO',
      max_uses_per_customer: 1,
    });
    const coupon = { coupon_code: ' hello ', customer_id: await till.customer() };
    await expect(sellAt(rice, 1000, { coupon_code: 'HELLO' })).rejects.toMatchObject({
      key: 'errors.sales.coupon_once_per_customer_so_choose',
    });
    expect((await sellAt(rice, 1000, coupon)).sale.total).toBe(500);
    await expect(sellAt(rice, 1000, coupon)).rejects.toMatchObject({
      key: 'errors.sales.coupon_been_used_many_times_may',
    });
  });
});

describe('stock', () => {
  const addBatch = (goods: Goods, batch_no: string, quantity: number, expiry_date: string | null) =>
    shop.call('products.saveBatch', { product_id: goods.id, batch_no, quantity, expiry_date });
  // Gives one JSON text, such as {"red":3,"blue":1}, so a single comparison covers all batches.
  // The cast drops the decimals that a stored quantity may have.
  const batches = () =>
    till.value<string>('SELECT json_group_object(batch_no, CAST(quantity AS INT)) FROM product_batches');

  test('leaves the batch that expires first, never an expired one, and comes back to the same batches', async () => {
    const milk = await till.product({ opening_stock: 0, track_batches: true, track_expiry: true });
    await addBatch(milk, 'old', 10, addDays(today(), -2));
    await addBatch(milk, 'never', 5, null);
    await addBatch(milk, 'soon', 2, addDays(today(), 30));
    // 17 are on the shelf, but the 10 in the old batch have expired, so a sale of 8 finds 7. A
    // sale of 4 then takes both from soon and 2 from never, since a batch without a date goes
    // last.
    await expect(till.sell([till.line(milk, 8)], [cash(8000)])).rejects.toMatchObject({
      code: 'insufficient_stock',
      params: { picked: '7' },
    });

    const sold = await till.sell([till.line(milk, 4)], [cash(4000)]);
    expect(batches()).toBe('{"old":10,"never":3,"soon":0}');
    await till.refund(sold, [1]);
    // Together the refunds bring back 3 of 4: soon is full again at 2 and never holds 4, one short
    // of where it started. No batch receives more than the sale took from it.
    await till.refund(sold, [2]);
    expect(batches()).toBe('{"old":10,"never":4,"soon":2}');

    updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
    // With negative stock allowed, 8 are sold though just 6 are fit to sell. The batches give
    // those 6 and the other 2 come off the product alone, so its stock is 8 while the expired
    // batch still holds 10. Voiding has to put back both parts.
    const { sale } = await till.sell([till.line(milk, 8)], [cash(8000)]);
    expect([batches(), till.stock(milk)]).toEqual(['{"old":10,"never":0,"soon":0}', 8]);
    await till.voidSale(sale.id);
    expect([batches(), till.stock(milk)]).toEqual(['{"old":10,"never":4,"soon":2}', 16]);
  });

  test('is left to sell itself out where nobody counts it, and until somebody has counted the shop again', async () => {
    const mug = await till.product({ opening_stock: 1 });
    const two = () => till.sell([till.line(mug, 2)], [cash(2000)]);
    await expect(two()).rejects.toMatchObject({ code: 'insufficient_stock' });
    // With Inventory off the sale may go below zero, from 1 to -1. Switching it on again does not
    // bring the refusal back at once: the figures have drifted, so the next sale passes too and
    // leaves -3.
    updateSettings(shop.ctx(), { modules: { inventory: false } });
    await two();
    expect(till.stock(mug)).toBe(-1);
    await shop.call('settings.update', { modules: { inventory: true } });
    await two();
    expect(till.stock(mug)).toBe(-3);
  });

  test('is counted from then on where Inventory is switched on, also of goods that were added before', async () => {
    const uncounted = { opening_stock: 0, track_stock: false };
    // Both goods are saved as uncounted, the bag while Inventory is on and the rose while it is
    // off. Switching it on starts counting the rose, which falls to -3, but leaves the bag's
    // setting as a choice that was made, so it stays at 0.
    const bag = await till.product(uncounted);
    await shop.call('settings.update', { modules: { inventory: false } });
    const rose = await till.product(uncounted);
    // The log of another computer doesn't know who switched it off.
    shop.db.exec('DELETE FROM audit_logs');
    await shop.call('settings.update', { modules: { inventory: true } });
    await till.sell([till.line(rose, 3), till.line(bag, 3)], [cash(6000)]);
    expect([till.stock(rose), till.stock(bag)]).toEqual([-3, 0]);
  });

  test('of a variant leaves only that variant’s batches', async () => {
    const dye = await till.product({ opening_stock: 0, track_batches: true });
    // Opening stock on a variant makes a batch, and the newest id is the one just made.
    // saveVariant answers with a list of variants, hence the search by name. The batch is renamed
    // so that batches() can tell the colours apart.
    const variantWithBatch = async (name: string) => {
      const variants = await shop.call('products.saveVariant', {
        product_id: dye.id,
        name,
        opening_stock: 3,
      });
      const variant_id = variants.find((variant) => variant.name === name)?.id;
      const batch_id = till.value<number>('SELECT MAX(id) FROM product_batches')!;
      updateRow(shop.ctx(), 'product_batches', batch_id, { batch_no: name });
      return { variant_id, batch_id };
    };
    const red = await variantWithBatch('red');
    const { variant_id } = await variantWithBatch('blue');
    await till.sell([till.line(dye, 2, { variant_id })], [cash(2000)]);
    expect(batches()).toBe('{"red":3,"blue":1}');
    // variant_id comes after the spread and replaces red's, so the line asks for blue goods out of
    // the red batch.
    await expect(till.sell([till.line(dye, 1, { ...red, variant_id })], [cash(1000)])).rejects.toMatchObject({
      key: 'errors.missing.batch',
    });
  });

  test('of a set and of an option’s ingredient moves once, and comes back once', async () => {
    const ribbon = await till.product({ track_stock: false, opening_stock: 0 });
    const bundle_items = [
      { component_product_id: rice.id, quantity: 2 },
      { component_product_id: ribbon.id, quantity: 1 },
    ];
    const hamper = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
    const options = [
      { name: 'Extra rice', price: 150, ingredient_product_id: rice.id, ingredient_quantity: 0.5 },
    ];
    await shop.call('restaurant.saveModifierGroup', {
      name: 'Extras',
      min_select: 1,
      options,
      product_ids: [hamper.id],
    });
    await expect(till.sell([till.line(hamper)], [cash(1000)])).rejects.toMatchObject({
      key: 'errors.modifiers.product_name_problem',
    });

    // One hamper holds 2 rice and a ribbon, and the option adds half a rice, so it costs 1200 +
    // 600 + 300 = 2100. The option's price is taken from the shop, not from the 0 that was sent,
    // which makes 1150 each and 3300 with the single rice.
    const sell = () =>
      till.sell(
        [till.line(hamper, 2, { modifiers: [{ name: 'extra rice', price: 0 }] }), till.line(rice)],
        [cash(3300)],
      );
    const stock = () => [rice, ribbon, hamper].map(till.stock);
    const sold = await sell();
    expect(sold.items[0]).toMatchObject({ unit_price: 1150, cost_price: 2100 });
    expect(stock()).toEqual([4, 0, 0]);
    await till.voidSale(sold.sale.id);
    expect(stock()).toEqual([10, 0, 0]);
    await till.refund(await sell(), [1]);
    expect(stock()).toEqual([6.5, 0, 0]);
  });

  test('by serial number is sold once, and again after it came back', async () => {
    const phone = await till.product({ track_serials: true });
    await shop.call('serials.register', { product_id: phone.id, serials: ['A1', 'B2'] });
    // The number is typed as 'a 1' and still has to find A1, or the same unit could be entered
    // twice under two spellings.
    const sell = () => till.sell([till.line(phone, 1, { serials: ['a 1'] })], [cash(1000)]);
    const sold = await sell();
    await expect(sell()).rejects.toMatchObject({ key: 'errors.serials.serial_already_been_sold' });
    await till.refund(sold, [1]);
    await till.voidSale((await sell()).sale.id);
    expect(await shop.call('serials.available', { product_id: phone.id })).toHaveLength(2);
  });

  test('of a set takes the numbers of the products in it, and gives them back', async () => {
    // The same number may stand on two products.
    const [body, lens] = [
      await till.product({ name: 'Body', track_serials: true, warranty_days: 30 }),
      await till.product({ name: 'Lens', track_serials: true }),
    ];
    await shop.call('serials.register', { product_id: body.id, serials: ['1', '2', '3'] });
    await shop.call('serials.register', { product_id: lens.id, serials: ['1', '2', '3', '4', '5'] });
    const bundle_items = [
      { component_product_id: body.id, quantity: 1 },
      { component_product_id: rice.id, quantity: 1 },
      { component_product_id: lens.id, quantity: 2 },
    ];
    const camera = await till.product({ product_type: 'bundle', opening_stock: 0, bundle_items });
    const sell = (quantity: number, ...serials: string[]) =>
      till.sell([till.line(camera, quantity, { serials })], [cash(1000 * quantity)]);
    // Joins the free numbers into one text per product, body first: ['2', '3'] means that body 2
    // and lens 3 are left.
    const left = async () => {
      const shelf = await Promise.all(
        [body, lens].map(({ id }) => shop.call('serials.available', { product_id: id })),
      );
      return shelf.map((units) => units.map(({ serial }) => serial).join(''));
    };
    // One set needs a body number and then two lens numbers, in the order of its products. The
    // attempts give none, too few, too many, and finally three whose first, 4, is not the number
    // of a body.
    for (const serials of [[], ['1', '4'], ['1', '4', '5', '3'], ['4', '1', '2']]) {
      await expect(sell(1, ...serials)).rejects.toThrow(/Body|Lens/);
    }
    // For two sets the numbers are read product by product, not set by set: 1 and 3 are bodies,
    // and 1, 2, 4 and 5 are lenses. Refunding one set brings back body 3 and lenses 4 and 5, the
    // last of each, while body 1 and lenses 1 and 2 stay sold.
    const sold = await sell(2, '1', '3', '1', '2', '4', '5');
    expect(await left()).toEqual(['2', '3']);
    expect(await shop.call('serials.lookup', { serial: '3' })).toContainEqual(
      expect.objectContaining({ product_name: 'Body', sale_id: sold.sale.id, under_warranty: true }),
    );
    await till.refund(sold, [1]);
    expect(await left()).toEqual(['23', '345']);
    await till.voidSale((await sell(1, '2', '3', '4')).sale.id);
    expect(await left()).toEqual(['23', '345']);

    // Sold alone as well, each number comes back with the line that it left on.
    const set = till.line(camera, 1, { serials: ['2', '3', '4'] });
    const both = await till.sell([till.line(body, 1, { serials: ['3'] }), set], [cash(2000)]);
    const printed = () => receiptContext(shop.ctx(), both.sale.id).items.map(({ serials }) => serials);
    expect(printed()).toEqual([['3'], ['2', '3', '4']]);
    // Only the set is refunded, so body 3 stays out although it is the same product as the one in
    // the set. The receipt agrees: the first line keeps its number and the second has none left.
    await till.refund(both, [0, 1]);
    expect([await left(), printed()]).toEqual([
      ['2', '345'],
      [['3'], []],
    ]);
    await till.refund(both, [1]);
    expect(await left()).toEqual(['23', '345']);
  });
});

describe('the drawer', () => {
  test('opens for cash but not for a card, and a printer that is off costs no sale', async () => {
    // The drawer fails on purpose, and the late failure is caught by a spy, which also keeps it
    // from being raised elsewhere. The sale is answered without waiting for the drawer, so the
    // test has to poll for the logged failure. Stock of 8 shows that both sales stood.
    const open = vi.spyOn(shop.platform, 'openCashDrawer').mockRejectedValue(new Error('The printer is off'));
    const logged = vi.spyOn(shop.db, 'onLateFailure').mockReturnValue();
    await till.sell([till.line(rice)], [till.pay('card', 1000)]);
    expect(open).not.toHaveBeenCalled();
    await till.sell([till.line(rice)], [cash(1000)]);
    await expect.poll(() => logged.mock.calls.length).toBe(1);
    expect(till.stock(rice)).toBe(8);
  });

  test('opens once more when a till that lost the answer hears that the cart was paid, since the change is still due', async () => {
    const cart = { lines: [till.line(rice)], payments: [cash(2000)], idempotency_key: 'paid' };
    await shop.call('sales.checkout', cart);
    // The spy is set after the first checkout, so the opening that belonged to that sale isn't
    // counted.
    const open = vi.spyOn(shop.platform, 'openCashDrawer');
    const ask = (idempotency_key: string) =>
      shop.call('sales.tryCheckout', { ...cart, idempotency_key, unanswered: true });
    // The elements of an array are evaluated in order, so the count is read after the answer has
    // come. A key that was never paid is given up and opens nothing; the paid one gives the change
    // of 1000 again and opens the drawer once.
    expect([await ask('never arrived'), open.mock.calls.length]).toEqual([{ paid: null, given_up: true }, 0]);
    expect([(await ask('paid')).paid?.change_due, open.mock.calls.length]).toEqual([1000, 1]);
  });

  test('opens for cash that is paid out or comes in without a sale, but not for a card’s refund', async () => {
    const open = vi.spyOn(shop.platform, 'openCashDrawer');
    const customer_id = await till.customer({ credit_limit: 5000 });
    // Clearing the spy first makes the count belong to this one action, whatever the sales in
    // between did to the drawer.
    const times = async (act: () => Promise<unknown>) => {
      open.mockClear();
      await act();
      return open.mock.calls.length;
    };
    // The sale is wholly on credit and is settled in cash before its refund, so there is money to
    // hand back. No refund method is named there, and the drawer opens; the later refund names the
    // card, and it stays shut.
    const sale = await till.sell([till.line(rice, 2)], [till.pay('credit', 2000)], { customer_id });
    const payment = { customer_id, amount: 2000, payment_method_id: till.pay('cash', 0).payment_method_id };
    expect(await times(() => shop.call('customers.receivePayment', payment))).toBe(1);
    expect(await times(() => till.refund(sale, [1]))).toBe(1);
    const onCard = await till.sell([till.line(rice)], [till.pay('card', 1000)]);
    const refund_method_id = till.pay('card', 0).payment_method_id;
    expect(await times(() => till.refund(onCard, [1], { refund_method_id }))).toBe(0);
    const movement = { kind: 'cash_out', amount: 100, reason: 'Change' } as const;
    expect(await times(() => shop.call('cash.movement', movement))).toBe(1);
    await shop.call('settings.update', { pos: { open_drawer_on_cash: false } });
    expect(await times(() => shop.call('cash.movement', movement))).toBe(0);
  });
});

describe('practice mode', () => {
  const as = 'manager';

  test('runs every rule without a shift, and leaves only a line in the audit log', async () => {
    const open = vi.spyOn(shop.platform, 'openCashDrawer');
    await shop.call('session.training', { on: true }, { as });
    // The audit log is blanked on both sides, since practice may write there. Everything else in
    // the dump has to be equal, after a sale that passed and one that was refused for stock.
    const stored = () => ({ ...till.dump(), audit_logs: null });
    const before = stored();
    expect(await till.sell([till.line(rice)], [cash(2000)], { as, idempotency_key: 'k' })).toMatchObject({
      training: true,
      receipt_no: 'TRAINING',
      sale: { receipt_no: 'TRAINING' },
      change_due: 1000,
    });
    await expect(till.sell([till.line(rice, 11)], [cash(11_000)], { as })).rejects.toMatchObject({
      code: 'insufficient_stock',
    });
    expect(stored()).toEqual(before);
    expect(open).not.toHaveBeenCalled();
    // The first real sale still gets number 1, so practice has used up none. It is made by
    // somebody else, whose sales the manager's practice mode does not touch.
    expect((await till.sell([till.line(rice)], [cash(1000)])).receipt_no).toBe('SALE-000001');
  });

  test('is known to the screens, and ends with the next sign-in', async () => {
    await shop.call('session.training', { on: true }, { as });
    expect((await shop.call('app.bootstrap', undefined, { as })).training).toBe(true);
    const signIn = { username: as, password: SHOP_PASSWORD };
    // The sign-in is sent with nobody signed in, as from the login screen. Its answer has to say
    // that training is off, or the manager would go on selling without anything being recorded.
    expect((await shop.call('auth.loginPassword', signIn, { as: null })).training).toBe(false);
  });
});
