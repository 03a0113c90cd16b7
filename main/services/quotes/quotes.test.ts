/*
 * Tests quotes through the channels that the app itself calls, from writing and listing to selling
 * and sending. Each test starts with a new shop that has one product and one customer, kept in
 * variables that the short helpers read when they are called. Sales go the whole way through the
 * cart and the till, so the tests also cover how checkout treats a quote. Amounts are whole cents:
 * 2000 prints as $20.00.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { addRow } from '../../testing/addRow.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { recordSavedPdfs } from '../../testing/savedPdfs.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { openInvoices } from './quotes.ts';

type Fields = Partial<ChannelInput<'invoices.save'>>;

/**
 * Both days have to lie in the past, because a quote that runs out before its issue date is
 * refused.
 */
const EXPIRED = { issue_date: '2020-01-01', valid_until: '2020-01-15' };

let shop: Shop;
let till: Till;
let product: Goods;
let customer_id: number;
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  // The shelf price is left to the helper's default of 1000, on which the totals below rely. The
  // minimum of 800 is the limit that the price tests push against.
  product = await till.product({ name: 'Kettle', minimum_price: 800 });
  customer_id = await till.customer({ name: 'Ann', email: 'ann@example.com' });
});
afterEach(() => {
  // Runs after every test, also those that expect refusals, and has to come before the shop is
  // closed.
  assertConsistent(shop.db);
  shop.close();
});

/**
 * A function and not a constant, since product is only set once beforeEach has run.
 */
const line = (fields = {}) => ({ product_id: product.id, quantity: 1, ...fields });
/**
 * Fields given by a test replace the defaults, so passing just an id edits that quote with one
 * plain line.
 */
const save = (fields: Fields = {}) => shop.call('invoices.save', { customer_id, lines: [line()], ...fields });
const quote = async (fields?: Fields) => (await save(fields)).invoice;
const read = async (id: number) => (await shop.call('invoices.get', { id })).invoice;
const cancel = (id: number, reason = 'Too dear') => shop.call('invoices.cancel', { id, reason });

/**
 * Sells the lines just as the cart returns them and names the quote, so that checkout marks it as
 * fulfilled. A shift must be open by then. The default payment covers one unit at 1000.
 */
async function sell(id: number, paid = 1000) {
  const { lines } = await shop.call('invoices.toCart', { id });
  return till.sell(lines, [till.pay('cash', paid)], { customer_id, invoice_id: id });
}

describe('writing', () => {
  test('lines take the shelf price, their variant’s or the typed one, with the product’s tax', async () => {
    const tax_rate_id = addRow(shop.db, 'tax_rates', { rate: 15 });
    const added = await till.product({ tax_rate_id, tax_inclusive: false });
    const included = await till.product({ tax_rate_id, tax_inclusive: true, selling_price: 1150 });
    const variant = { product_id: product.id, name: 'Large', selling_price: 1400 };
    const [large] = await shop.call('products.saveVariant', variant);
    const { invoice, items } = await save({
      lines: [
        line({ product_id: added.id }),
        line({ product_id: included.id }),
        line({ variant_id: large!.id }),
        line({ unit_price: 2000, quantity: 0.5, discount_amount: 100, discount_percent: 10 }),
      ],
    });
    // The first line adds 15% to 1000, and the second already contains its 150. The last is 2000 ×
    // 0.5 = 1000, less 100, less 10% of the full 1000 and not of the remaining 900, which gives
    // 800.
    expect(items.map((item) => item.line_total)).toEqual([1150, 1150, 1400, 800]);
    // The subtotal is before tax and discounts: 1000 + 1000 + 1400 + 1000 = 4400. Less 200 and
    // plus 300 tax it makes 4500, which is also the sum of the line totals.
    expect(invoice).toMatchObject({ subtotal: 4400, discount_total: 200, tax_total: 300, total: 4500 });
    // No last day was given, so the quote gets one 14 days after its issue date.
    expect(invoice).toMatchObject({ status: 'draft', valid_until: addDays(invoice.issue_date, 14) });
    expect(invoice.invoice_no).toMatch(/^INV-\d{4}-000001$/);
  });

  test('a line says which variant it offers, at the product’s price where that has none, and is sold as quoted', async () => {
    const variant_id = await till.variant(product, 'Red');
    const { invoice, items } = await save({ lines: [line({ variant_id })] });
    expect(items).toMatchObject([{ name: 'Kettle · Red', unit_price: 1000 }]);
    // Only the tests under "selling" get their shifts opened for them, so this one has to do it
    // itself.
    await till.openShifts(['owner']);
    expect((await sell(invoice.id)).items).toMatchObject([{ variant_id, line_total: 1000 }]);
  });

  // For a member the group's price of 700 takes the place of the minimum of 800 as the lowest
  // price: 699 is refused and 700 passes. The cashier then sells at 700 without an approval.
  test('what a customer’s group pays can be quoted below the minimum price, and is sold like that', async () => {
    const customer_group_id = await shop.call('customerGroups.save', { name: 'Resellers' });
    const prices = [{ group_id: customer_group_id, price: 700 }];
    await shop.call('customerGroups.setPrices', { product_id: product.id, prices });
    const member = await till.customer({ customer_group_id });
    const quoted = (unit_price: number) => save({ customer_id: member, lines: [line({ unit_price })] });
    await expect(quoted(699)).rejects.toThrow('below the minimum');
    const { invoice } = await quoted(700);
    await till.openShifts();
    const as = 'cashier';
    const { lines } = await shop.call('invoices.toCart', { id: invoice.id }, { as });
    const fields = { customer_id: member, invoice_id: invoice.id, as } as const;
    expect((await till.sell(lines, [till.pay('cash', 700)], fields)).sale.total).toBe(700);
  });

  test('bad quotes leave nothing behind', async () => {
    // Created before the dump is taken, or the comparison at the end would fail on the new
    // product.
    const whole = await till.product({
      unit_id: till.value(`SELECT id FROM units WHERE abbreviation = 'pc'`),
    });
    const before = till.dump();
    // Each case spoils one thing in a quote that is otherwise valid, so the message shows which
    // rule refused it.
    for (const [fields, message] of [
      [{ customer_id: till.value('SELECT id FROM customers WHERE is_walk_in') }, 'not for the walk-in'],
      [{ lines: [] }, 'at least one item'],
      [{ lines: [line(), line({ product_id: 99 })] }, 'line 2 was not found'],
      [{ lines: [line({ variant_id: 99 })] }, 'variant was not found'],
      [{ lines: [line({ unit_price: 799 })] }, 'Kettle: Price is below the minimum'],
      [{ lines: [line({ product_id: whole.id, quantity: 2.5 })] }, 'sold in whole units (pc)'],
      [{ issue_date: '2030-01-02', valid_until: '2030-01-01' }, 'cannot run out before'],
      [{ custom_fields: { unknown: 1 } }, 'custom field'],
    ] satisfies [Fields, string][]) {
      await expect(save(fields)).rejects.toThrow(message);
    }
    // Compares the data after all the refusals, so a quote, a line or a used number left behind by
    // any of them would show up here.
    expect(till.dump()).toEqual(before);
  });

  test('an edit replaces the lines, keeps the number and the author, and can renew an expired quote', async () => {
    const { id, invoice_no, user_id } = await quote(EXPIRED);
    // The issue date is left out on purpose: the stored one has to stay. The new last day alone
    // turns the quote from expired back into a draft.
    const edit = { id, customer_id, valid_until: '2999-01-01', lines: [line({ quantity: 3 })] };
    // Saved by someone other than the author, to show that user_id does not follow the last
    // editor. A single item in the result means that the old line was replaced and not added to.
    expect(await shop.call('invoices.save', edit, { as: 'manager' })).toMatchObject({
      invoice: {
        invoice_no,
        user_id,
        issue_date: EXPIRED.issue_date,
        effective_status: 'draft',
        total: 3000,
      },
      items: [{ quantity: 3 }],
    });
  });

  test('a cancelled quote is closed for good', async () => {
    const { id } = await quote();
    // A reason of nothing but spaces counts as none, and the refusal leaves the quote open for the
    // next call.
    await expect(cancel(id, ' ')).rejects.toThrow('Give a reason');
    expect(await cancel(id, ' x ')).toMatchObject({ status: 'cancelled', cancel_reason: 'x' });
    await expect(cancel(id)).rejects.toMatchObject({ code: 'invoice_cancelled' });
    // No shift is needed here, since the sale already fails when the cart is asked for.
    await expect(sell(id)).rejects.toMatchObject({ code: 'invoice_cancelled' });
    await expect(save({ id })).rejects.toMatchObject({
      code: 'invoice_closed',
      details: { status: 'cancelled' },
    });
  });
});

test('the list and the open figures go by the last day of each quote', async () => {
  const valid = (valid_until: string, note?: string) =>
    quote({ issue_date: '2020-01-01', valid_until, note });
  const expired = await valid('2020-01-15');
  // With the next one these end on the day of reckoning, seven days after it and eight days after
  // it, to test both edges of "expiring soon".
  for (const day of ['2999-01-01', '2999-01-08']) await valid(day);
  const latest = await valid('2999-01-09', '50% down');
  await cancel((await valid('2999-01-01')).id);
  const listed = async (query: ChannelInput<'invoices.list'>) =>
    (await shop.call('invoices.list', query)).rows;
  // Expiry is worked out and not stored: the filter finds the quote although its status column
  // still says draft.
  expect(await listed({ status: 'expired' })).toMatchObject([{ id: expired.id, status: 'draft' }]);
  expect(await listed({ status: 'draft' })).toHaveLength(3);
  expect(await listed({ openOnly: true, search: 'ann' })).toHaveLength(3);
  // The percent sign is searched for as text and finds only the note with "50% down". As a
  // wildcard it would match every quote.
  expect(await listed({ search: '%' })).toMatchObject([{ id: latest.id }]);
  // A quote still counts as open on its last day. Of the three open ones, those ending on the 1st
  // and the 8th expire soon and the one on the 9th does not. The cancelled quote appears in no
  // figure.
  expect(openInvoices(shop.ctx(), '2999-01-01')).toEqual({
    count: 3,
    value: 3000,
    expiring_soon: 2,
    expired: 1,
  });
});

test('a user who sees only their own quotes can’t reach another’s', async () => {
  const { id } = await quote();
  // Takes the right from every role, so the cashier is left with their own quotes, of which there
  // are none.
  shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'invoice.view_all'`);
  const cashier = { as: 'cashier' } as const;
  // A list leaves out the quotes of others without an error, whereas asking for one by its id is
  // refused. Passing undefined also tests the list without any query.
  expect((await shop.call('invoices.list', undefined, cashier)).total).toBe(0);
  expect(openInvoices(shop.ctx('cashier')).count).toBe(0);
  for (const verb of ['get', 'html', 'pdf', 'toCart'] as const) {
    await expect(shop.call(`invoices.${verb}`, { id }, cashier)).rejects.toMatchObject({
      key: 'errors.visibility.not_yours',
    });
  }
});

describe('selling', () => {
  beforeEach(() => till.openShifts());

  // Here the cashier still has the right to see all quotes, which the test above takes away.
  test('a cashier, who writes no quotes, sells those of others', async () => {
    const { id } = await quote();
    const as = 'cashier';
    expect((await shop.call('invoices.list', { openOnly: true }, { as })).rows).toMatchObject([{ id }]);
    const { lines } = await shop.call('invoices.toCart', { id }, { as });
    await till.sell(lines, [till.pay('cash', 1000)], { customer_id, invoice_id: id, as });
    expect(await read(id)).toMatchObject({ status: 'fulfilled' });
  });

  // One quote is at the shelf price of 1000 and the other at 900. The shelf price then rises to
  // 1500, but both are still judged by the 1000 that held when they were written.
  test('a quote at the price of its day needs no approval and gives nothing away once that has risen', async () => {
    const ids = [(await quote()).id, (await quote({ lines: [line({ unit_price: 900 })] })).id];
    shop.db.exec('UPDATE products SET selling_price = 1500');
    const as = 'cashier';
    const sellQuote = async (invoice_id: number, authorized_by?: number) => {
      const { lines } = await shop.call('invoices.toCart', { id: invoice_id }, { as });
      return till.sell(lines, [till.pay('cash', 1000)], { customer_id, invoice_id, authorized_by, as });
    };
    // Editing after the rise must not move the line's list price to 1500, or the unchanged 1000
    // would look like a price cut and need approval.
    await save({ id: ids[0], lines: [line({ unit_price: 1000, note: 'In red' })] });
    await sellQuote(ids[0]!);
    // The refused attempt has to leave the quote open, because the next line sells the same one
    // with an approval.
    await expect(sellQuote(ids[1]!)).rejects.toMatchObject({ code: 'authorization_required' });
    await sellQuote(ids[1]!, await till.approval('sale.price_override'));
    const { report } = await shop.call('cash.currentShift', undefined, { as });
    // Given away are 1000 − 900 = 100, not the 600 that today's shelf price would suggest. The
    // first quote is not in the report at all.
    expect(report!.belowShelf).toMatchObject([{ unit_price: 900, shelf_price: 1000, amount: 100 }]);
  });

  test('the sale charges the quoted total: an order discount is not taken twice', async () => {
    const lines = [line(), line({ discount_percent: 10 }), line()];
    const { id, total } = await quote({ lines, order_discount_amount: 100, order_discount_percent: 10 });
    // The lines come to 1000 + 900 + 1000 = 2900. Off go 100 and 10% of the full 2900, so 2900 −
    // 100 − 290 = 2510.
    expect(total).toBe(2510);
    const cart = await shop.call('invoices.toCart', { id });
    // The cart's lines already carry their share of the order discount, so the cart itself must
    // report none, or checkout would take the 390 off again.
    expect(cart).toMatchObject({ quoted_total: 2510, order_discount_amount: 0, order_discount_percent: 0 });
    const { sale } = await sell(id, total);
    expect(sale.total).toBe(total);
    expect(await read(id)).toMatchObject({ status: 'fulfilled', receipt_no: sale.receipt_no });
  });

  test('a quote becomes one sale at most, and an expired one none', async () => {
    const [sold, expired] = [await quote(), await quote(EXPIRED)];
    const { sale } = await sell(sold.id);
    const before = till.dump();
    // Goes round the cart and names the quote on an ordinary sale, which shows that checkout
    // checks the quote for itself.
    const carrying = (invoice_id: number) =>
      till.sell([till.line(product)], [till.pay('cash', 1000)], { invoice_id });
    await expect(carrying(sold.id)).rejects.toMatchObject({
      code: 'invoice_fulfilled',
      details: { sale_id: sale.id },
    });
    await expect(carrying(expired.id)).rejects.toMatchObject({ code: 'invoice_expired' });
    await expect(cancel(sold.id)).rejects.toThrow(`became sale ${sale.receipt_no}`);
    // The refused sales and the refused cancellation must leave no trace, in stock and cash
    // included.
    expect(till.dump()).toEqual(before);
  });

  test('a void reopens the quote, and a refund does not', async () => {
    const { id } = await quote();
    await till.voidSale((await sell(id)).sale.id);
    // It goes back to draft because it was never sent; a quote that was sent becomes sent again.
    expect(await read(id)).toMatchObject({ status: 'draft', sale_id: null, fulfilled_at: null });
    // Selling the same quote a second time proves that the void really opened it. Returning the
    // goods afterwards leaves it fulfilled.
    await till.refund(await sell(id), [1]);
    expect((await read(id)).status).toBe('fulfilled');
  });

  test('custom fields of the same key and type are carried to the sale', async () => {
    for (const [module, label, field_type] of [
      ['invoices', 'Order', 'text'],
      ['sales', 'Order', 'text'],
      ['invoices', 'Site', 'text'],
      ['sales', 'Site', 'textarea'],
    ] as const) {
      await shop.call('customFields.saveDefinition', { module, label, field_type });
    }
    const { id } = await quote({ custom_fields: { order: 'PO-7', site: 'North' } });
    // "Site" exists on both sides, but as text on the quote and as a text area on the sale, so its
    // answer stays behind.
    expect((await shop.call('invoices.toCart', { id })).custom_fields).toEqual({ order: 'PO-7' });
  });
});

describe('sending', () => {
  const send = (id: number, fields = {}) => shop.call('invoices.send', { id, ...fields });
  const printed = async (id: number) => (await shop.call('invoices.html', { id })).html;
  // Sending only puts a row in this queue, so the tests can read what would go out.
  const outbox = () => shop.db.prepare('SELECT * FROM notification_outbox ORDER BY id').all();
  // Replaces the row if there is one, so it can switch email on and then off again within a test.
  const switchEmail = (is_enabled: number) =>
    shop.db
      .prepare(
        `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES ('email', ?, '')`,
      )
      .run(is_enabled);
  beforeEach(() => switchEmail(1));

  test('is refused without a mail server, and the quote stays a draft', async () => {
    switchEmail(0);
    const { id } = await quote();
    await expect(send(id)).rejects.toMatchObject({ key: 'errors.receivables.email_off' });
    // The refusal comes before anything is written: neither the status nor the queue may have
    // changed.
    expect([(await read(id)).status, outbox()]).toEqual(['draft', []]);
  });

  test('goes to the customer unless another address is given, and the quote stays sent after a void', async () => {
    const { id, invoice_no } = await quote();
    expect(await send(id)).toMatchObject({ queued: true, invoice: { status: 'sent' } });
    // The spaces around the address are deliberate, as the queue must hold it trimmed.
    await send(id, { recipient: ' buyer@example.com ', message: 'As we agreed' });
    expect(outbox()).toMatchObject([
      {
        recipient: 'ann@example.com',
        subject: `Quotation ${invoice_no} from Corner Shop`,
        attachment_name: `${invoice_no}.html`,
        attachment_body: await printed(id),
      },
      { recipient: 'buyer@example.com', body: expect.stringContaining('Dear Ann,\n\nAs we agreed') },
    ]);
    await till.openShifts();
    const { sale } = await sell(id);
    // A quote that was sold can't be sent any more, even though it has been sent before.
    await expect(send(id)).rejects.toThrow('already become a sale');
    await till.voidSale(sale.id);
    // Voiding clears the sale but not the fact that the quote was sent, so it does not fall back
    // to draft.
    expect((await read(id)).status).toBe('sent');
  });

  test('is refused without an address and for a cancelled quote', async () => {
    const { id } = await quote({ customer_id: await till.customer({ name: 'Bob' }) });
    await expect(send(id)).rejects.toThrow('Bob has no email address');
    expect((await read(id)).status).toBe('draft');
    await cancel(id);
    // An address is given this time, so that only the cancellation can be the reason for the
    // refusal.
    await expect(send(id, { recipient: 'bob@example.com' })).rejects.toThrow(
      'cancelled quote cannot be sent',
    );
    expect(outbox()).toEqual([]);
  });

  test('the PDF of a quote that was sold on credit says what is still owed after a return', async () => {
    await shop.call('settings.update', { currency_symbol: '$' });
    const { id, invoice_no } = await quote({ lines: [line({ quantity: 2 })] });
    await till.openShifts();
    // Pays 400 of 2000 and leaves the rest on the customer's account. Returning one of the two
    // units takes off 1000, so 2000 − 1000 − 400 = 600 is still owed.
    const sold = await sell(id, 400);
    const { sale } = sold;
    await till.refund(sold, [1]);
    // Has to be in place before the PDF is asked for, because it collects the HTML of those saved
    // after it.
    const saved = recordSavedPdfs(shop);
    expect(await shop.call('invoices.pdf', { id })).toEqual({ path: `${invoice_no}.pdf`, invoice_no });
    expect(linesOf(saved[0]!.html)).toEqual(
      expect.arrayContaining([
        'Invoiced',
        'Total | $20.00',
        'Returns | −$10.00',
        'Paid | $4.00',
        'Balance due | $6.00',
        `This quote has been taken up on sale ${sale.receipt_no}.`,
      ]),
    );

    const other = await quote();
    const { lines } = await shop.call('invoices.toCart', { id: other.id });
    // This sale holds one unit more than the quote, and nothing is paid.
    await till.sell([...lines, till.line(product)], [], { customer_id, invoice_id: other.id });
    const { html } = await shop.call('invoices.html', { id: other.id });
    // What is owed on that sale is not the quote's alone, so the document shows just the quoted
    // total, without lines for payment or balance.
    expect(linesOf(html).filter((row) => /^(Total|Paid|Balance)/.test(row))).toEqual(['Total | $10.00']);
  });
});
