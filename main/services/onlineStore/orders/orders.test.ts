/*
 * Plays the shop's till against a fake web store and checks how orders and customers of that store
 * turn into sales, stock, ledger entries and messages. A test usually alters the store's data
 * through `web`, runs one or more passes with `sync`, and then compares rows of the till's
 * database with the store's own `stock_quantity`. Amounts are whole cents at the till and decimal
 * strings at the store, so '10.00' there comes back as 1000 here. Repeated passes, and
 * `changesAtRest` after them, expect that a state once reached causes nothing further. In tests
 * with several computers, the order of passes to the store and exchanges between the databases
 * decides which computer has heard of what.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import type { WooOptions } from '../../../../shared/onlineStore/onlineStore.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { Refusal } from '../../../testing/cloud/server.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openConnectedComputers } from '../../../testing/onlineStore/connectedComputers.ts';
import { openConnectedShop } from '../../../testing/onlineStore/connectedShop.ts';
import {
  connectionSettings,
  connectStore,
  installEngine,
  runDueJobs,
} from '../../../testing/onlineStore/engine.ts';
import { startFakeStore } from '../../../testing/onlineStore/fakeStore.ts';
import { StoreRefusal } from '../../../testing/onlineStore/storeData.ts';
import { linesOf } from '../../../testing/sampleDocuments.ts';
import { SHOP_PASSWORD, type Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { tillOf } from '../../../testing/till.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { scanReminders, sendReminderNow } from '../../receivables/reminders.ts';
import { today } from '../../settings/clock.ts';
import { updateSettings } from '../../settings/settings.ts';
import type { StoreOrder, StoreOrderItem, StoreProduct } from '../api/types.ts';

/**
 * The e-mail address is what ties these tests together: a customer saved at the till with the same
 * address is expected to be the one on whose account an order with `billing: ANN` lands.
 */
const ANN = { first_name: 'Ann', last_name: 'Lee', email: 'ann@example.com' };

/** A customer of the shop who has brought something back, and has its price as credit. */
async function annWithCredit(till: ReturnType<typeof tillOf>, credit: number): Promise<number> {
  // The address has to equal that of `ANN`. With another one, a later order would open an account
  // of its own, and the credit made here would not meet it.
  const customer_id = await till.customer({ name: 'Ann Lee', email: ANN.email });
  const tea = await till.product({ selling_price: credit });
  const sold = await till.sell([till.line(tea)], [till.pay('cash', credit)], { customer_id });
  // Refunding to the 'credit' method leaves the cash in the drawer and takes the account below
  // zero. With a credit of 1500, the ledger has 1500 in cash and the customer stands at -1500, so
  // an order of 1000 later brings the account to -500.
  await till.refund(sold, [1], { refund_method_id: till.methodId('credit') });
  return customer_id;
}

/**
 * Common start of most single-shop tests: ten kettles at the till and at the store. The later
 * figures rest on a kettle being sold for 1000 and costing 400, such as a `cost_total` of 800 for
 * two of them.
 */
async function sellingKettles(options: Partial<WooOptions> = {}) {
  const connected = await openConnectedShop(options);
  await connected.addProduct('Kettle', { opening_stock: 10 });
  // The full pass has to come before the `return`, which looks the kettle up in the store by its
  // SKU and relies on finding it there.
  await connected.sync('full');
  // Reads the first row of the table without naming a product. That is the kettle as long as its
  // row comes first; tests that follow several products at once mostly query them by id or in a
  // fixed order instead.
  const stock = () => connected.rows('SELECT quantity FROM inventory_levels')[0]!.quantity;
  return { ...connected, kettle: connected.web.bySku('KETTLE')!, stock };
}

const ALWAYS = { from: '2000-01-01', to: '2999-12-31' };

/** A moment so many seconds from now, as the store writes it. */
const gmtIn = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString().slice(0, 19);

describe('orders from the online store', () => {
  it('counts for nobody what customers order, cancel and send back on the website', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    // Three kettles and one kettle, 4000 in all. The first pass books both as sales; the refund of
    // one piece and the cancellation then come in with the second pass, as changes to sales that
    // exist already.
    const orders = [web.placeOrder(kettle, 3), web.placeOrder(kettle)];
    await sync();
    web.refund(orders[0]!.id, 10, 1);
    web.changeOrder(orders[1]!.id, { status: 'cancelled' });
    await sync();
    const product = await shop.call('products.get', { id: Number(rows('SELECT id FROM products')[0]!.id) });
    // A sale by a person at the till gives the reports something to tell apart from the website's
    // orders.
    await till.sell([till.line(product)], [till.pay('cash', 1000)]);

    // The website's row keeps the figures apart: the cancelled order of 1000 is a void and no
    // longer among the takings, while the refunded 1000 is listed beside the takings of 3000 and
    // not subtracted from them. The owner's row shows none of this, though the owner's computer
    // did the booking.
    const people = await shop.call('dashboard.exceptions');
    expect(people.map((row) => [row.name, row.takings, row.void_value, row.refund_value])).toEqual([
      ['Online store', 3000, 1000, 1000],
      ['Ada Owner', 1000, 0, 0],
    ]);
    const { cashier_activity } = await shop.call('dashboard.summary');
    expect(cashier_activity.map(({ name, total }) => [name, total])).toEqual([
      ['Online store', 3000],
      ['Ada Owner', 1000],
    ]);
    const report = async (key: string, userId?: number) =>
      (await shop.call('reports.run', { key, params: { ...ALWAYS, userId } })).rows;
    // The same 3000 and 1000 have to come out of a report by cashier. The `user_id` of a row is
    // then fed back as the filter of the list of sales, so the row of the online store needs an id
    // that the list understands as well.
    const sold = await report('sales_by_cashier');
    expect(sold).toMatchObject([{ net: 3000 }, { cashier: 'Ada Owner', net: 1000 }]);
    // Each row opens its own sales.
    for (const { user_id, net } of sold)
      expect(await report('sales_list', Number(user_id))).toMatchObject([{ total: net }]);
    expect(await report('refunds_by_user')).toMatchObject([
      { user_name: 'Online store', refund_total: 1000 },
    ]);
  });

  it('books an order in the branch of its connection, and in an open one once that has closed', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    await shop.call('settings.update', { modules: { multi_branch: true } });
    const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
    const airport = branches.find(({ code }) => code === 'APT')!.id;
    // Written straight into the connection's row, so that the test depends on what the booking
    // reads there and on no settings call.
    shop.db.exec(`UPDATE woo_connections SET branch_id = ${airport}`);
    // The branch is saved before the order is placed in both rounds. In the first it is open and
    // gets the sale; in the second it has been closed, and the sale has to go to the shop's own
    // branch instead of being refused.
    for (const is_active of [true, false]) {
      await shop.call('branches.save', { id: airport, code: 'APT', name: 'Airport', is_active });
      web.placeOrder(kettle, 1);
      await sync();
    }
    expect(rows('SELECT branch_id FROM sales ORDER BY id').map((sale) => sale.branch_id)).toEqual([
      airport,
      shop.branchId,
    ]);
  });

  it('books an order once, with its tax, discount, delivery, stock and customer, and voids it when it is cancelled', async () => {
    const { shop, web, kettle, sync, stock, rows, messages, changesAtRest } = await sellingKettles();
    // The sums of this order: 18.00 + 1.00 + 5.00 net, with 1.80 + 0.50 tax, make 26.30. The
    // second line has neither a product id nor an SKU that the till could link, and the second
    // shipping line costs nothing, so three sale items are expected and not four.
    const order = web.placeOrder(kettle, 2, {
      line_items: [
        {
          product_id: kettle.id,
          name: 'Kettle',
          quantity: 2,
          subtotal: '20.00',
          total: '18.00',
          total_tax: '1.80',
        },
        { product_id: 0, sku: null, name: 'Gone', quantity: 1, subtotal: '1.00', total: '1.00' },
      ],
      shipping_lines: [{ method_title: 'Bike', total: '5.00', total_tax: '0.50' }, { total: '0.00' }],
      ...{ discount_total: '2.00', total_tax: '2.30', total: '26.30', billing: ANN },
    });
    // Set before the order is booked, to show that the language of documents works on the printed
    // receipt alone: the sale item is stored as 'Delivery: Bike', and the receipt prints 'Entrega:
    // Bike'.
    await shop.call('settings.update', { document_language: 'pt' });
    await sync();
    // The subtotal is taken before the discount: 20.00 + 1.00 + 5.00 = 2600. Less 200 and with 230
    // of tax, that gives 2630. The cost of 800 is that of two kettles; the line that the till does
    // not know adds none.
    expect(rows('SELECT s.*, c.name FROM sales s JOIN customers c ON c.id = s.customer_id')).toMatchObject([
      {
        receipt_no: `WEB-1-${order.id}`,
        subtotal: 2600,
        total: 2630,
        paid_total: 2630,
        cost_total: 800,
        name: 'Ann Lee',
      },
    ]);
    // The rates are worked out from the amounts of each line: 1.80 on 18.00 and 0.50 on 5.00 are
    // both 10 %. The unknown line carries no tax and gets 0.
    expect(rows('SELECT name, tax_rate FROM sale_items').map(Object.values)).toEqual([
      ['Kettle', 10],
      ['Gone', 0],
      ['Delivery: Bike', 10],
    ]);
    const { html } = await shop.call('sales.receiptHtml', { id: 1 });
    expect(linesOf(html)).toEqual(
      expect.arrayContaining(['Entrega: Bike | 1 | $5.00 | $5.50', 'Loja online Online | $26.30']),
    );
    const posted = `SELECT posted_as, debit - credit FROM journal_lines
      WHERE entry_id = (SELECT id FROM journal_entries WHERE reference_type = 'sale')`;
    // The entry balances: 2630 + 200 + 800 stand against 2600 + 230 + 800. The discount is posted
    // by itself and not netted, which is why 2600 appears and not 2400.
    expect(rows(posted).map(Object.values)).toEqual([
      ['1010', 2630],
      ['4200', 200],
      ['4000', -2600],
      ['2100', -230],
      ['5000', 800],
      ['1200', -800],
    ]);
    expect(messages('order.warning')).toEqual([expect.stringContaining('"Gone" is not on the till')]);
    // This pass comes after the booking to show that nothing is taken off a second time. The store
    // lowered its count when the order was placed and the till lowered its own through the sale,
    // so both are at 8 and must stay there.
    await sync();
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([8, 8]);
    expect(await changesAtRest()).toEqual([]);

    // A refund that names money but no goods. The till does not touch the sale for it and asks the
    // shop once; that the next look at the order stays silent is what `changesAtRest` and the
    // single message show.
    web.changeOrder(order.id, { refunds: [{ total: '-5.00' }] });
    expect(await changesAtRest()).toEqual([]);
    expect(messages('order.partial_refund')).toHaveLength(1);

    // Cancelling voids the sale and puts both kettles back. When the order then returns to
    // 'processing', the voided sale is not revived and no second one is booked; stock stays at 10
    // and the shop gets one message about it.
    for (const status of ['cancelled', 'processing']) {
      web.changeOrder(order.id, { status });
      await sync();
      expect([stock(), rows('SELECT status FROM sales')]).toEqual([10, [{ status: 'voided' }]]);
    }
    expect(await changesAtRest()).toEqual([]);
    expect(messages('order.restored')).toHaveLength(1);
    assertConsistent(shop.db);
  });

  it('names what an order has sold to whoever counts, until it is sent', async () => {
    const { shop, web, kettle, sync } = await sellingKettles();
    // A count sheet names for its goods how many are sold but may still lie on the shelf. A fresh
    // count is started at each call because the figure is read when the sheet is made.
    const unsent = async () => {
      const { items } = await shop.call('inventory.startCount', { kind: 'full' });
      return items[0]!.sold;
    };
    const [sent, collected] = [web.placeOrder(kettle, 2), web.placeOrder(kettle, 1)];
    await sync();
    // Two pieces of one order and one of the other. Completing the first order takes its two out
    // of the figure, since whoever counts will no longer find them; stock itself does not change
    // by that.
    expect(await unsent()).toBe(3);
    web.changeOrder(sent.id, { status: 'completed' });
    await sync();
    expect(await unsent()).toBe(1);
    // Some of it may still be on the shelf.
    for (const [status, left] of [
      ['partial-shipped', 1],
      ['completed', 0],
    ] as const) {
      web.changeOrder(collected.id, { status });
      await sync();
      expect(await unsent()).toBe(left);
    }
  });

  it('books an order that the shop has moved on to a status of a plugin before the till saw it', async () => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    // Two ways in which an order with an unfamiliar status proves that it is real: it has a date
    // of payment, or it is to be paid on delivery. The first is booked as paid, the second as
    // owed.
    const paid = web.placeOrder(kettle, 2, { date_paid_gmt: gmtIn(0) });
    const onDelivery = web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN });
    for (const { id } of [paid, onDelivery]) web.changeOrder(id, { status: 'shipped' });
    // These two must stay out. The offer waits for a bank transfer that has not come, and the
    // draft is of a checkout that was not finished, although its payment method alone would let it
    // in.
    const offer = { payment_method: 'bacs', billing: ANN };
    web.placeOrder(kettle, 1, { ...offer, status: 'quote-requested' });
    web.placeOrder(kettle, 1, { payment_method: 'cod', status: 'checkout-draft' });
    // The second pass looks at the same orders again. A sale booked twice would show as a third
    // row and as a stock below 7.
    for (let pass = 0; pass < 2; pass++) await sync();
    const sales = rows('SELECT source_ref_id, total, paid_total FROM sales').map(Object.values);
    expect(sales.sort()).toEqual([
      [paid.id, 2000, 2000],
      [onDelivery.id, 1000, 0],
    ]);
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([7, 7]);
    assertConsistent(shop.db);
  });

  it('asks for prescriptions and which numbered pieces were sent, also in a set, and notes these with their sale', async () => {
    const { shop, addProduct, web, kettle, sync, messages, rows } = await sellingKettles();
    const phone = await addProduct('Phone', { track_serials: true, opening_stock: 5 });
    // The phone is sold once by itself and once inside the kit, so the till has to look into the
    // parts of a set to notice that a second numbered piece is needed.
    const bundle_items = [{ component_product_id: phone, quantity: 1 }];
    await addProduct('Kit', { product_type: 'bundle', bundle_items });
    const line = { product_id: 0, quantity: 1, subtotal: '1.00', total: '1.00' };
    await addProduct('Codeine', { is_restricted: true });
    // The lines carry product id 0 and are recognised by their SKU, which is the upper-case name.
    // Four lines of 1.00 give the total of 4.00 below.
    const line_items = ['Phone', 'Kit', 'Kettle', 'Codeine'].map((name) => ({
      ...line,
      name,
      sku: name.toUpperCase(),
    }));
    web.placeOrder(kettle, 1, { line_items, total: '4.00' });
    await sync();
    const asksForPhone = expect.stringContaining('"Phone" is sold by serial number');
    const asksForPrescription = expect.stringContaining('"Codeine" is sold on prescription only');
    // Two questions about the phone, one for its own line and one for the kit, and one about the
    // prescription. The kettle raises none.
    expect(messages('order.warning')).toEqual([asksForPhone, asksForPhone, asksForPrescription]);

    const waiting = () => shop.call('serials.withoutSerial', { product_id: phone });
    await shop.call('serials.register', { product_id: phone, serials: ['A1', 'A2', 'A3'] });
    // Both phones wait for their number, also the one in the kit. Only three of the five pieces in
    // stock have been registered by now, which is enough for the two.
    const [one, other] = await waiting();
    const sent = { product_id: phone, serial: 'A1', sale_item_id: one!.sale_item_id };
    await shop.call('serials.recordSent', sent);
    // The sale item is for a single phone and already has its number. A second number has to be
    // refused, or a piece would leave the register that is still on the shelf; the list of waiting
    // items is then checked to be otherwise unchanged.
    await expect(shop.call('serials.recordSent', { ...sent, serial: 'A2' })).rejects.toThrow();
    expect(await waiting()).toEqual([other]);
    const [found] = await shop.call('serials.lookup', { serial: 'A1' });
    expect(found).toMatchObject({ status: 'sold', receipt_no: one!.receipt_no });
    web.changeOrder(Number(rows('SELECT source_ref_id FROM sales')[0]!.source_ref_id), {
      status: 'cancelled',
    });
    // Undoing the order frees the number that was recorded as sent, so all three registered pieces
    // are available again, and the other phone no longer waits for one.
    await sync();
    expect(await shop.call('serials.available', { product_id: phone })).toHaveLength(3);
    expect(await waiting()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('takes the goods from the warehouse that has them all', async () => {
    const { shop, web, sync, addProduct, rows } = await openConnectedShop();
    // One kettle lies in the shop's main warehouse. The loop adds five to a warehouse for
    // processing and two to one for selling.
    const product_id = await addProduct('Kettle', { opening_stock: 1 });
    for (const [code, purpose, quantity] of [
      ['KITCHEN', 'processing', 5],
      ['DEPOT', 'store', 2],
    ] as const) {
      await shop.call('inventory.saveWarehouse', { name: code, code, purpose });
      const warehouse_id = Number(rows('SELECT id FROM warehouses WHERE code = ?', code)[0]!.id);
      await shop.call('inventory.adjust', { product_id, warehouse_id, quantity, reason: 'opening_stock' });
    }
    await sync('full');
    // 1 + 2 = 3: what lies in the warehouse for processing is not offered on the website.
    expect(web.bySku('KETTLE')!.stock_quantity).toBe(3);
    // The order is turned into two lines of one kettle each. Taken line by line, the main
    // warehouse with its single kettle would seem to do; the lines have to be added up per product
    // before a warehouse is chosen.
    const { id, line_items } = web.placeOrder(web.bySku('KETTLE')!);
    // One for each of two people.
    web.changeOrder(id, { line_items: [...line_items, ...line_items], total: '20.00' });
    await sync();
    // Both pieces come from the depot, which is the one selling warehouse that has two. The
    // kitchen has enough too, but its five must stay.
    expect(rows('SELECT quantity FROM inventory_levels ORDER BY warehouse_id')).toEqual([
      { quantity: 1 },
      { quantity: 5 },
      { quantity: 0 },
    ]);
    assertConsistent(shop.db);
  });

  it('takes the goods of an order that no warehouse has as a whole from where they lie, and puts them back there', async () => {
    const { shop, web, sync, addProduct, rows } = await openConnectedShop();
    await shop.call('settings.update', { modules: { multi_branch: true } });
    for (const code of ['DRESSES', 'PHONES']) await shop.call('branches.save', { code, name: code });
    // A new branch gets a warehouse whose code is that of the branch followed by '-MAIN'; the
    // tests look it up by that.
    const at = (code: string) =>
      Number(rows(`SELECT id FROM warehouses WHERE code = ? || '-MAIN'`, code)[0]!.id);
    const main = shop.warehouseId;
    // Three mugs are ordered below, and they exist only if the one in the main warehouse and the
    // two with the phones are taken together. No warehouse holds the whole order, so it has to be
    // split by product and, for the mugs, within a product.
    for (const [name, stock] of [
      ['Dress', { [at('DRESSES')]: 2 }],
      ['Phone', { [at('PHONES')]: 3 }],
      ['Mug', { [main]: 1, [at('PHONES')]: 2 }],
    ] as const) {
      const product_id = await addProduct(name);
      // The warehouse ids are keys of an object literal and come back as strings, hence the
      // conversion to a number before they are sent.
      for (const [place, quantity] of Object.entries(stock))
        await shop.call('inventory.adjust', {
          ...{ product_id, warehouse_id: Number(place), quantity, reason: 'opening_stock' },
        });
    }
    await sync('full');
    const order = web.placeOrder(web.bySku('DRESS')!, 1, {
      line_items: Object.entries({ DRESS: 1, PHONE: 2, MUG: 3 }).map(([name, quantity]) => ({
        ...{ product_id: web.bySku(name)!.id, name, quantity, subtotal: '9.00', total: '9.00' },
      })),
      total: '27.00',
    });
    const stock = () =>
      rows(`SELECT p.sku, l.warehouse_id AS place, l.quantity FROM inventory_levels l JOIN products p ON p.id = l.product_id
        WHERE l.quantity <> 0 ORDER BY p.id, place`).map(({ sku, place, quantity }) => [
        sku,
        place,
        quantity,
      ]);
    await sync();
    // One dress of two and one phone of three are left. The mugs are gone from both places, and
    // rows with nothing left are filtered out by the query, so they do not appear.
    expect(stock()).toEqual([
      ['DRESS', at('DRESSES'), 1],
      ['PHONE', at('PHONES'), 1],
    ]);
    // Each branch reads what it has to send.
    expect(rows('SELECT note FROM sales')[0]!.note).toContain(
      ' — DRESSES Store: DRESS — PHONES Store: PHONE',
    );
    expect(rows(`SELECT body FROM notifications WHERE kind = 'online.order'`)[0]!.body).toContain(
      ' · DRESSES Store: DRESS · PHONES Store: PHONE',
    );
    web.changeOrder(order.id, { status: 'cancelled' });
    await sync();
    // After the cancellation the dress and the phones lie where they were taken from. The three
    // mugs, which had come from two warehouses, are expected together in the main one.
    expect(stock()).toEqual([
      ['DRESS', at('DRESSES'), 2],
      ['PHONE', at('PHONES'), 3],
      ['MUG', main, 3],
    ]);
    assertConsistent(shop.db);
  });

  it('takes goods out of stock once that were packed and sent before the order came in', async () => {
    const { shop, addProduct, web, kettle, stock, sync, messages } = await sellingKettles();
    // These modules are needed for pick lists and for serial numbers on them; the business type
    // and the modules are set together in one call.
    const modules = { warehouse: true, ecommerce: true, serials: true };
    updateSettings(shop.ctx(), { business_type: 'wholesale', modules });
    const till = tillOf(shop);
    const product_id = till.value(`SELECT id FROM products WHERE sku = 'KETTLE'`);
    const bin = { warehouse_id: shop.warehouseId, code: 'A', is_active: true };
    const bin_id = insertRow(shop.ctx(), 'warehouse_bins', bin, false);
    // The stock has to lie in a bin before anything can be picked from it, so the ten kettles are
    // put away first.
    await shop.call('warehouse.putaway', { product_id, quantity: 10, to_bin_id: bin_id });
    // Takes a pick list through its whole course: saved, picked, packed, dispatched. Stock falls
    // at the dispatch, which is why goods can leave before the order for them has reached the
    // till. The serial numbers are handed over with the last step.
    async function send(reference: string, quantity: number, goods = product_id, serials: string[] = []) {
      const { items, id } = await shop.call('warehouse.savePick', {
        reference,
        items: [{ product_id: goods, quantity }],
      });
      const item_id = items[0]!.id;
      await shop.call('warehouse.pickItem', { item_id, quantity });
      await shop.call('warehouse.setPickStatus', { id, status: 'packed' });
      await shop.call('warehouse.setPickStatus', { id, status: 'dispatched', lines: [{ item_id, serials }] });
    }

    // Dated a minute back, so that the order is older than the pick lists that follow, though the
    // till has not heard of it yet.
    const order = web.placeOrder(kettle, 4, { date_created_gmt: gmtIn(-60) });
    // The list belongs to the order through the number in its reference. The one called 'Samples'
    // names no order and must not be counted towards it. Together they take 3 + 2 off the ten.
    await send(`Ann #${order.id}`, 3);
    await send('Samples', 2);
    expect(stock()).toBe(5);
    await sync();
    await sync();
    const { 5000: cost } = till.ledger();
    // The order is for four and three had left with the pick list, so its sale takes one more: 5 -
    // 1 = 4. The cost of 2400 is six kettles at 400, the four of the order and the two samples.
    // The store had counted 10 - 4 = 6 and is brought to 4.
    expect([stock(), cost, web.bySku('KETTLE')!.stock_quantity]).toEqual([4, 2400, 4]);
    const receipt = till.value<string>(`SELECT receipt_no FROM sales WHERE source = 'woocommerce'`);
    // The fourth kettle is packed after the sale was booked, this time under the receipt's number.
    // The sale has taken it off already, and the dispatch must not do so again.
    await send(receipt, 1);
    expect(stock()).toBe(4);
    web.changeOrder(order.id, { status: 'cancelled' });
    await sync();
    // Cancelling returns the four kettles of the order whichever way they left. 4 + 4 = 8, and the
    // two samples stay gone.
    expect(stock()).toBe(8);

    const phone = await addProduct('Phone', { track_serials: true, opening_stock: 2 });
    await shop.call('serials.register', { product_id: phone, serials: ['A1', 'A2'] });
    await shop.call('warehouse.putaway', { product_id: phone, quantity: 2, to_bin_id: bin_id });
    const line = { product_id: 0, name: 'Phone', sku: 'PHONE', quantity: 1, subtotal: '9.00', total: '9.00' };
    const { id } = web.placeOrder(kettle, 1, { line_items: [line], date_created_gmt: gmtIn(-60) });
    // The phone leaves with its number before the order comes in. When the sale is booked, it has
    // to take over that number: nothing waits for one, the piece shows the sale's receipt, and no
    // question is raised.
    await send(`#${id}`, 1, phone, ['A2']);
    await sync();
    expect(await shop.call('serials.withoutSerial', { product_id: phone })).toEqual([]);
    const [piece] = await shop.call('serials.lookup', { serial: 'A2' });
    expect(piece).toMatchObject({ status: 'sold', receipt_no: expect.stringContaining(`${id}`) });
    expect(messages('order.warning')).toEqual([]);
    assertConsistent(shop.db);
  });

  it('is packed and delivered as it is now once the customer has changed it, also in parts', async () => {
    const { shop, addProduct, web, kettle, sync, messages } = await sellingKettles();
    const modules = { warehouse: true, ecommerce: true, delivery: true };
    updateSettings(shop.ctx(), { business_type: 'wholesale', modules });
    const till = tillOf(shop);
    const cup = { id: await addProduct('Cup', { opening_stock: 5 }) };
    await sync();
    // `pot` is the kettle of the other tests under a shorter name; it is the kettle's id that is
    // read here.
    const pot = { id: till.value(`SELECT id FROM products WHERE sku = 'KETTLE'`) };
    const bin = { warehouse_id: shop.warehouseId, code: 'A', is_active: true };
    const bin_id = insertRow(shop.ctx(), 'warehouse_bins', bin, false);
    for (const { id } of [cup, pot])
      await shop.call('warehouse.putaway', {
        product_id: id,
        quantity: till.stock({ id }),
        to_bin_id: bin_id,
      });
    const getPick = (id: number) => shop.call('warehouse.getPick', { id });
    // Picks just the items that are not complete yet. After an order was changed its list holds a
    // mixture of finished and open items, and a finished one is left as it is.
    async function pack(id: number) {
      for (const line of (await getPick(id)).items)
        if (line.quantity > line.picked_quantity)
          await shop.call('warehouse.pickItem', { item_id: line.id, quantity: line.quantity });
      await shop.call('warehouse.setPickStatus', { id, status: 'packed' });
    }
    // What is sold and not sent, per product. In this test the cup comes before the kettle, as the
    // later expectation of [0, 2] shows.
    const unsent = async () => {
      const { items } = await shop.call('inventory.startCount', { kind: 'full' });
      return items.map(({ sold }) => sold);
    };

    // Three kettles are sold, promised to a delivery and fully packed before the customer changes
    // the order. That leaves two records, the delivery and the pick list, that have to follow the
    // change.
    const order = web.placeOrder(kettle, 3);
    await sync();
    const sale_id = till.value('SELECT id FROM sales');
    await shop.call('deliveries.create', { sale_id, contact_name: 'Ann', address: 'Mill Lane 1' });
    const items = [{ product_id: pot.id, quantity: 3 }];
    const { id } = await shop.call('warehouse.savePick', { reference: `WEB-1-${order.id}`, items });
    await pack(id);
    web.changeOrder(order.id, {
      line_items: [web.lineOf(kettle, 2), web.lineOf(web.bySku('CUP')!, 2)],
      total: '40.00',
    });
    await sync();
    const list = await getPick(id);
    expect(messages('order.edited')).toEqual([expect.stringContaining(`Pick list ${list.pick_no}`)]);
    // The list goes back from packed to 'picking'. Of the kettles, the quantity and the picked
    // quantity both fall from 3 to 2; the two cups are new and nothing of them is picked. So the
    // packer sees what is left to do without starting again.
    expect([list.status, list.items.map((line) => [line.name, line.quantity, line.picked_quantity])]).toEqual(
      [
        'picking',
        [
          ['Kettle', 2, 2],
          ['Cup', 2, 0],
        ],
      ],
    );
    // A changed order is booked as a new sale and the former one is voided. The delivery has to
    // move to the newest sale, or it would bring the goods of a voided one.
    expect(till.value('SELECT sale_id FROM deliveries')).toBe(till.value('SELECT MAX(id) FROM sales'));
    expect(await unsent()).toEqual([2, 2]);
    await pack(id);
    await shop.call('warehouse.setPickStatus', { id, status: 'dispatched' });
    // The dispatch itself takes nothing more: 10 - 2 kettles and 5 - 2 cups were taken by the
    // sale. It does clear the two figures of what is still to be sent.
    expect([till.stock(pot), till.stock(cup), await unsent()]).toEqual([8, 3, [0, 0]]);

    const later = web.placeOrder(kettle, 3);
    await sync();
    const first = [{ product_id: pot.id, quantity: 1 }];
    // The list covers one of the three kettles, and its reference is the order's number. After it
    // is dispatched two kettles are left to send.
    const part = await shop.call('warehouse.savePick', { reference: `#${later.id}`, items: first });
    await pack(part.id);
    await shop.call('warehouse.setPickStatus', { id: part.id, status: 'dispatched' });
    expect(await unsent()).toEqual([0, 2]);
    web.changeOrder(later.id, {
      line_items: [web.lineOf(kettle, 3), web.lineOf(web.bySku('CUP')!, 1)],
      total: '40.00',
    });
    await sync();
    // A cup is added, and the order is booked anew. The kettle that was sent for the former sale
    // still counts as sent, so one cup and two kettles are open, and not three kettles.
    expect(await unsent()).toEqual([1, 2]);
    assertConsistent(shop.db);
  });

  it('belongs to the day of the order and to the till’s tax rates, and is nobody’s commission', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    // The rates that the till knows. The store's own figures hit neither exactly, because its tax
    // is rounded per line: 2.03 on 27.00 is 7.52 %, and 0.38 on 5.00 is 7.6 %.
    shop.db.exec(`INSERT INTO tax_rates (name, rate) VALUES ('VAT', 7.5), ('Reduced', 5)`);
    // The person who runs the passes gets a commission, so that a sale wrongly credited to them
    // would show in the report at the end.
    await shop.call('staff.setCommission', { user_id: shop.ctx().user!.id, rate: 5 });
    const item = { product_id: kettle.id, name: 'Kettle', quantity: 3 };
    // The amounts: 27.00 + 5.00 - 4.00 net and 2.03 + 0.38 - 0.30 tax give 30.11. The fee is a
    // discount and has a negative tax, from which a rate must come out all the same.
    web.placeOrder(kettle, 3, {
      line_items: [{ ...item, subtotal: '27.00', total: '27.00', total_tax: '2.03' }],
      shipping_lines: [{ method_title: 'Bike', total: '5.00', total_tax: '0.38' }],
      fee_lines: [{ name: 'Pay online and save', total: '-4.00', total_tax: '-0.30' }],
      ...{ date_created_gmt: '2026-03-31T12:00:00', total_tax: '2.11', total: '30.11' },
    });
    await sync();
    const sale_date = '2026-03-31';
    // The order's own date counts for the sale and for its journal entry, not the day on which the
    // pass brought it in.
    expect(rows('SELECT sale_date FROM sales')).toEqual([{ sale_date }]);
    expect(rows(`SELECT entry_date FROM journal_entries WHERE reference_type = 'sale'`)).toEqual([
      { entry_date: sale_date },
    ]);
    // All three items, with the delivery and the discount, share the till's 7.5 %. Rates taken
    // straight from the amounts would split the tax report into several odd ones.
    expect(rows('SELECT DISTINCT tax_rate FROM sale_items')).toEqual([{ tax_rate: 7.5 }]);
    expect(await shop.call('staff.commission', { from: sale_date, to: sale_date })).toMatchObject([
      { sold: 0, commission: 0 },
    ]);
  });

  it('has one tax rate with the others, also where the till’s was changed before it came', async () => {
    const { web, kettle, sync, rows } = await sellingKettles();
    // Amounts from which no clean rate follows: 3.33 on 16.66 is 19.99 %, 0.83 on 4.17 is 19.90 %,
    // 1.67 on 8.32 is 20.07 % and 0.84 on 4.16 is 20.19 %. Within the rounding of a cent all four
    // fit 20, and that one rate is what the sale items must show.
    for (const [total, total_tax, delivery, deliveryTax] of [
      ['16.66', '3.33', '4.17', '0.83'],
      ['8.32', '1.67', '4.16', '0.84'],
    ] as const)
      web.placeOrder(kettle, 1, {
        line_items: [
          { product_id: kettle.id, name: 'Kettle', quantity: 1, subtotal: total, total, total_tax },
        ],
        shipping_lines: [{ method_title: 'Bike', total: delivery, total_tax: deliveryTax }],
        total_tax: (Number(total_tax) + Number(deliveryTax)).toFixed(2),
        total: [total, total_tax, delivery, deliveryTax]
          .reduce((sum, one) => sum + Number(one), 0)
          .toFixed(2),
      });
    await sync();
    expect(rows('SELECT DISTINCT tax_rate FROM sale_items')).toEqual([{ tax_rate: 20 }]);
  });

  it('keeps out what a data reset has cleared', async () => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    web.placeOrder(kettle, 2);
    await sync();
    const confirmation = { phrase: 'Corner Shop', password: SHOP_PASSWORD, acknowledged: true };
    // Clears the sales of the till but not its stock, so the two kettles stay gone although their
    // sale does not exist any more.
    await shop.call('dataReset.perform', { groups: ['sales'], ...confirmation });
    // The order still stands in the store, and a full pass sees it again. It must neither be
    // booked a second time nor be held back as an open order; the latter would bring the store's
    // count down to 6.
    for (const mode of ['full', 'incremental'] as const) await sync(mode);
    expect([rows('SELECT 1 FROM sales'), stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([[], 8, 8]);
    // An order placed after the reset is booked as usual, which shows that the reset closes the
    // door on the old ones alone: 8 - 1 = 7.
    web.placeOrder(kettle);
    await sync();
    expect([rows('SELECT 1 FROM sales').length, stock()]).toEqual([1, 7]);
  });

  it('takes nothing twice from a product that opened with the store’s count', async () => {
    const { shop, web, sync, rows } = await openConnectedShop();
    const counted = { regular_price: '5.00', manage_stock: true, stock_quantity: 10 };
    // A simple product and a variation, because the store counts the two in different records.
    // Neither exists at the till, which therefore opens their stock with the store's count.
    const tea = web.saveProduct({ ...counted, name: 'Tea', sku: 'TEA' });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    const small = web.saveProduct({ ...counted, parent_id: cap.id, sku: 'CAP-S' });
    // Placed before the till has seen the products. The store has lowered both counts to 8 by the
    // time they are read.
    const orders = [tea, small].map((sold) => web.placeOrder(sold, 2));
    const expectStock = async (quantity: number) => {
      for (const mode of ['full', 'incremental'] as const) await sync(mode);
      expect([tea, small].map(({ sku }) => web.bySku(sku!)!.stock_quantity)).toEqual([quantity, quantity]);
      expect(rows('SELECT quantity FROM inventory_levels')).toEqual([{ quantity }, { quantity }]);
    };
    // The opening count is 8 + 2 = 10, as `openingCount` adds what the open orders have already
    // taken off. Their sales then take the two away again. Opening with 8 would end at 6.
    await expectStock(8);
    for (const sold of [tea, small]) web.placeOrder(sold, 1);
    await expectStock(7);
    // After one more piece each was sold, the first two orders are cancelled: 7 + 2 = 9. It comes
    // out right only if their pieces were part of the opening count.
    for (const { id } of orders) web.changeOrder(id, { status: 'cancelled' });
    await expectStock(9);
    assertConsistent(shop.db);
  });

  it.each([
    ['on-hold', 'cancelled', 10],
    ['pending', 'processing', 8],
    ['completed', 'refunded', 10],
  ])('a product that comes in while an order is %s is right when it is %s', async (before, after, left) => {
    // The product comes in while the order has its first status, and the order changes afterwards.
    // For 'on-hold', the store shows 8 and the till has to open with 10, since no sale has taken
    // the two pieces and none will once the order is cancelled.
    const { shop, web, sync, rows } = await openConnectedShop();
    const counted = { regular_price: '5.00', manage_stock: true, stock_quantity: 10 };
    const tea = web.saveProduct({ ...counted, name: 'Tea', sku: 'TEA' });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    const small = web.saveProduct({ ...counted, parent_id: cap.id, sku: 'CAP-S' });
    const orders = [tea, small].map((sold) => web.placeOrder(sold, 2, { status: before }));
    await sync('full');
    // The change is made between the two passes, so the opening count is already fixed when the
    // order reaches its last status. The full pass after the incremental one must not correct
    // anything further.
    for (const { id } of orders) web.changeOrder(id, { status: after });
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    expect(rows('SELECT quantity FROM inventory_levels')).toEqual([{ quantity: left }, { quantity: left }]);
    expect([tea, small].map(({ sku }) => web.bySku(sku!)!.stock_quantity)).toEqual([left, left]);
    assertConsistent(shop.db);
  });

  it.each([
    ['before the shelf was counted', 8, 0],
    ['between a count and its run', 10, 120_000],
    ['before the stock was set by hand', 8, null],
  ])('takes goods once that left %s, when their order comes in after that', async (_how, found, age) => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    // Moves the opening stock a day back. Otherwise the movement would be as new as the order, and
    // the question of what a later count has seen could not be told from it.
    shop.db.exec(
      `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-1 day')`,
    );
    // The goods left a minute ago, but the till has not heard of the order when the shelf is
    // counted.
    const order = web.placeOrder(kettle, 2, { date_completed_gmt: gmtIn(-60) });
    Object.assign(order, { status: 'completed' });
    const product_id = Number(rows('SELECT id FROM products')[0]!.id);
    if (age === null)
      await shop.call('inventory.adjust', {
        product_id,
        quantity: found,
        set_to: true,
        reason: 'adjustment',
      });
    else {
      const { id, items } = await shop.call('inventory.startCount', {
        kind: 'cycle',
        product_ids: [product_id],
      });
      // `age` tells how far back the shelf was looked at. With 0 the count of 8 was made after the
      // goods had left, and the sale must take nothing more. With 120_000 all ten were still
      // there, so the sale has to take its two although the count is completed before the order
      // comes in.
      const counted = { id: items[0]!.id, counted_quantity: found, age };
      await shop.call('inventory.saveCountItems', { count_id: id, items: [counted] });
      await shop.call('inventory.completeCount', { id });
    }
    await sync();
    // The three ways end alike. A stock of 6 would mean that the two pieces were missing from the
    // count and taken by the sale as well; 10 would mean that nobody took them.
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([8, 8]);
  });

  it('takes a new variation in when it is sold before the next pass', async () => {
    const { web, sync, rows } = await openConnectedShop();
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    const add = (sku?: string) =>
      web.saveProduct({
        parent_id: cap.id,
        sku,
        regular_price: '5.00',
        manage_stock: true,
        stock_quantity: 5,
      });
    add('CAP-S');
    await sync('full');
    // The second variation is created and sold at once, without an SKU. The till learns of it
    // through the order or the pass that brings the order.
    web.placeOrder(add(), 2);
    await sync();
    // The first variation keeps its 5. The new one stood at 3 in the store, is opened with the two
    // sold ones added, and comes to 3 again through the sale.
    expect(rows('SELECT quantity FROM inventory_levels ORDER BY variant_id')).toEqual([
      { quantity: 5 },
      { quantity: 3 },
    ]);
  });

  it('never offers the last piece again between its order and the next pass', async () => {
    const { web, store, kettle, sync, stock } = await sellingKettles();
    const counts: unknown[] = [];
    // Collects the counts that the till sends with its batches of product updates. The list is the
    // real subject of the test: a count sent too late could put back on offer what was just sold.
    store.intercept = ({ body }) => {
      for (const { stock_quantity } of (body.update as StoreProduct[]) ?? []) counts.push(stock_quantity);
    };
    for (const mode of ['incremental', 'full'] as const) {
      web.placeOrder(kettle, 5);
      await sync(mode);
    }
    // Two orders of five use up the ten kettles. The store has taken them off by itself and the
    // till arrives at the same figure, so there is no count to send at all, not even a correct
    // one.
    expect([counts, stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([[], 0, 0]);
  });

  it('says when the till has sold meanwhile what was ordered', async () => {
    const { shop, web, kettle, sync, stock, messages } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    // Nine of ten are sold at the till, and the store is not told before the next two orders come
    // in.
    await till.sell([till.line({ id: 1, name: 'Kettle', selling_price: 1000 }, 9)], [till.pay('cash', 9000)]);
    for (const quantity of [1, 1]) web.placeOrder(kettle, quantity);
    await sync();
    // The first order gets the last kettle, the second takes the stock to -1. The order is booked
    // nevertheless, and the shop is warned once, for the order that could not be filled.
    expect([stock(), messages('order.warning')]).toEqual([
      -1,
      [expect.stringContaining('not enough "Kettle" left')],
    ]);
  });

  it('finds enough of goods that were ordered without a variant while any of their variants are left', async () => {
    const { shop, web, kettle, sync, messages } = await sellingKettles();
    // Two variants with one piece each. The ten kettles counted without a variant are then set to
    // 0, so what is left lies in the variants alone.
    for (const name of ['Red', 'Blue'])
      await shop.call('products.saveVariant', { product_id: 1, name, opening_stock: 1 });
    // What was counted as a whole is now counted by variant.
    await shop.call('inventory.adjust', { product_id: 1, quantity: 0, set_to: true, reason: 'count' });
    const isOut = () => messages('order.warning').some((message) => String(message).includes('not enough'));
    // The website's kettle has no variant, and its own count is 0. The check has to add up the
    // variants: two ordered, two left, no warning. The next order finds none and must warn.
    web.placeOrder(kettle, 2);
    await sync();
    expect(isOut()).toBe(false);
    web.placeOrder(kettle);
    await sync();
    expect(isOut()).toBe(true);
  });

  it('does not offer what an order holds that waits for its payment', async () => {
    const { web, kettle, sync, stock } = await sellingKettles();
    const order = web.placeOrder(kettle, 9, { status: 'on-hold' });
    const expectStock = async (...expected: number[]) => {
      for (const mode of ['incremental', 'full'] as const) await sync(mode);
      expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual(expected);
    };
    // The till still has its ten, as the order is not booked, but offers one: 10 less the nine
    // that `heldByOpenOrders` finds. Once paid, the order becomes a sale and both sides show 1;
    // the nine must then not be held on top of the sale.
    await expectStock(10, 1);
    web.changeOrder(order.id, { status: 'processing' });
    await expectStock(1, 1);
    web.changeOrder(order.id, { status: 'cancelled' });
    await expectStock(10, 10);
  });

  it('does not offer what was added to an order after it was booked, nor other goods that it has now', async () => {
    const { web, kettle, sync, addProduct, openSecondStore, shop, work } = await sellingKettles();
    const { id: marketId, market } = { ...(await openSecondStore()) };
    await addProduct('Pot', { opening_stock: 10 });
    await sync('full');
    await sync('full', marketId);
    // The order of the four figures is kettle and pot in the first store, then kettle and pot in
    // the second one.
    const offered = () =>
      [web, market.data].flatMap((store) => ['KETTLE', 'POT'].map((sku) => store.bySku(sku)!.stock_quantity));
    const order = web.placeOrder(kettle, 2);
    await sync();
    await sync('incremental', marketId);
    // The second store hears of the sale through the till: 10 - 2 = 8 kettles there too.
    expect(offered()).toEqual([8, 10, 8, 10]);

    const pot = web.bySku('POT')!;
    const [kettles] = order.line_items;
    const pots = {
      product_id: pot.id,
      name: 'Pot',
      sku: 'POT',
      quantity: 4,
      subtotal: '40.00',
      total: '40.00',
    };
    // The order grows from two kettles to five and gets four pots. The kettle's line keeps its
    // other fields, so it is the same line with a larger quantity.
    const line_items = [{ ...kettles!, quantity: 5, subtotal: '50.00', total: '50.00' }, pots];
    web.changeOrder(order.id, { line_items, total: '90.00' });
    // The store counts what was added at once.
    web.saveProduct({ id: kettle.id, stock_quantity: 5 });
    web.saveProduct({ id: pot.id, stock_quantity: 6 });
    for (const mode of ['incremental', 'full'] as const) {
      await sync(mode);
      await sync(mode, marketId);
      // Both stores have to arrive at 10 - 5 kettles and 10 - 4 pots. A difference taken off
      // twice, once by the store and once by the till, would show as 2 and 2.
      expect(offered()).toEqual([5, 6, 5, 6]);
    }
    // The order is back at its two kettles, but nobody corrects the store's counts this time. They
    // stand at 5 and 6 until the till sends 8 and 10, and the second store has to follow.
    web.changeOrder(order.id, { line_items: [kettles!], total: '20.00' });
    for (let pass = 0; pass < 2; pass++) {
      await sync();
      await sync('incremental', marketId);
    }
    expect(offered()).toEqual([8, 10, 8, 10]);
    await work();
    assertConsistent(shop.db);
  });

  // The connection books completed orders alone, so this one stays unbooked through the three
  // statuses of the loop and its goods have to be held back instead.
  it('does not offer what an order holds in the status of a plugin, where only sent orders are booked', async () => {
    const { web, kettle, sync, stock, shop } = await sellingKettles({ order_statuses: ['completed'] });
    const { id } = web.placeOrder(kettle, 2, { date_paid_gmt: gmtIn(0) });
    // 'packed' and 'shipped' are no statuses that the till can ask the store for by name.
    // `rememberOpenOrder` keeps the id of such an order, and the goods stay held from one pass to
    // the next: ten in stock, eight offered.
    for (const status of ['processing', 'packed', 'shipped']) {
      web.changeOrder(id, { status });
      for (const mode of ['incremental', 'full'] as const) {
        await sync(mode);
        expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([10, 8]);
      }
    }
    web.changeOrder(id, { status: 'completed' });
    await sync();
    await sync('full');
    // Completed at last, the order becomes a sale. The hold has to end in the same step, or the
    // store would be sent 6.
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([8, 8]);
    assertConsistent(shop.db);
  });

  it('holds back what is in an unpaid set, and the sets that lack what is in an unpaid order', async () => {
    const { shop, web, sync, addProduct, changesAtRest } = await openConnectedShop();
    const coffee = await addProduct('Coffee', { opening_stock: 10 });
    const cup = await addProduct('Cup', { opening_stock: 4 });
    // Builds the parts of the set with or without cups, so that the test can change what a set
    // consists of while an order for it is open.
    const partsOf = (cups: number) => ({
      product_type: 'bundle' as const,
      bundle_items: [
        { component_product_id: coffee, quantity: 1 },
        ...(cups > 0 ? [{ component_product_id: cup, quantity: cups }] : []),
      ],
    });
    const id = await addProduct('Hamper', partsOf(2));
    /** Another order has come in, and nothing else counts as changed any more. */
    const anHourLater = async () => {
      // Dates the till's own changes far back. Whatever count the next passes still send is then
      // due to what the orders hold, and not to a product or a movement that looks recently
      // changed.
      for (const [table, column] of [
        ['products', 'updated_at'],
        ['stock_movements', 'created_at'],
      ])
        shop.db.exec(`UPDATE ${table} SET ${column} = '2020-01-01T00:00:00.000Z'`);
      web.passSeconds(3600);
      web.placeOrder(web.saveProduct({ name: 'Tea', sku: `TEA-${web.writes}`, regular_price: '5.00' }));
      await sync();
    };
    const expectOffered = async (...counts: number[]) => {
      await sync();
      expect(['HAMPER', 'CUP', 'COFFEE'].map((sku) => web.bySku(sku)!.stock_quantity)).toEqual(counts);
    };
    await sync('full');
    const hamper = web.placeOrder(web.bySku('HAMPER')!, 1, { status: 'on-hold' });
    // The hamper holds one coffee and two cups. That leaves 4 - 2 = 2 cups and 10 - 1 = 9 coffees,
    // and of these parts one more hamper can be made.
    await expectOffered(1, 2, 9);
    const single = web.placeOrder(web.bySku('CUP')!, 1, { status: 'on-hold' });
    // One more cup is held by an order for the cup itself. With a single cup left there is no
    // hamper to sell, since it needs two.
    await expectOffered(0, 1, 9);
    web.changeOrder(single.id, { status: 'cancelled' });
    await expectOffered(1, 2, 9);
    await anHourLater();
    await addProduct('Hamper', { id, ...partsOf(0) });
    // The hamper now consists of coffee alone. What the open order holds is worked out from the
    // set as it is at present, so the cups are free again and nine hampers can be made of nine
    // coffees.
    await expectOffered(9, 4, 9);
    await anHourLater();
    await addProduct('Hamper', { id, ...partsOf(2) });
    await expectOffered(1, 2, 9);
    web.changeOrder(hamper.id, { status: 'processing' });
    // The paid order becomes a sale of the same parts. The offered counts do not change by that;
    // what was held is now really taken.
    await expectOffered(1, 2, 9);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('holds back the new parts of an unpaid set, and offers the old ones again', async () => {
    const { addProduct, web, shop, sync } = await openConnectedShop();
    const parts = [];
    for (const name of ['Coffee', 'Cup', 'Spoon']) parts.push(await addProduct(name, { opening_stock: 10 }));
    const [coffee, cup, spoon] = parts as [number, number, number];
    const madeOf = (...ids: number[]) => ({
      ...{ name: 'Hamper', sku: 'HAMPER', cost_price: 800, selling_price: 1000 },
      product_type: 'bundle' as const,
      bundle_items: ids.map((id) => ({ component_product_id: id, quantity: 2 })),
    });
    const { id } = await shop.call('products.save', madeOf(coffee, cup));
    await sync('full');
    const expectOffered = async (...counts: number[]) => {
      await sync();
      expect(['COFFEE', 'CUP', 'SPOON'].map((sku) => web.bySku(sku)!.stock_quantity)).toEqual(counts);
    };
    web.placeOrder(web.bySku('HAMPER')!, 1, { status: 'on-hold' });
    await expectOffered(8, 8, 10);
    // The same expectation twice: the second pass finds the same open order and has to leave the
    // counts alone.
    await expectOffered(8, 8, 10);
    // The cup is replaced by a spoon, two pieces of each per set. The order still waits, so the
    // two cups go back on offer in the same pass in which two spoons are held: 8, 10, 8.
    await shop.call('products.save', { id, ...madeOf(coffee, spoon) });
    await expectOffered(8, 10, 8);
  });

  it.each(['processing', 'on-hold'])(
    'offers a set again once an order (%s) that had taken one of its parts is made smaller',
    async (status) => {
      const { shop, web, sync, addProduct } = await openConnectedShop();
      const cup = await addProduct('Cup', { opening_stock: 5 });
      await addProduct('Tea', { opening_stock: 9 });
      // A pair takes two cups, so it can be offered half as often as there are cups left, rounded
      // down.
      const bundle_items = [{ component_product_id: cup, quantity: 2 }];
      await addProduct('Pair', { product_type: 'bundle', bundle_items });
      await sync('full');
      const order = web.placeOrder(web.bySku('CUP')!, 1, { status });
      const [cups] = order.line_items;
      const teas = { ...cups!, product_id: web.bySku('TEA')!.id, name: 'Tea' };
      const offered: unknown[] = [];
      for (const line_items of [
        [cups],
        [{ ...cups, quantity: 2 }],
        [{ ...cups, quantity: 2 }, teas],
        [teas],
      ]) {
        const total = 10 * line_items.reduce((sum, line) => sum + (line?.quantity ?? 0), 0);
        web.changeOrder(order.id, {
          line_items: line_items as typeof order.line_items,
          total: total.toFixed(2),
        });
        // With the products dated far back, the count of the pair can change only through what the
        // order holds or has taken of its part.
        shop.db.exec(`UPDATE products SET updated_at = '2020-01-01T00:00:00.000Z'`);
        // After that, nothing else counts as changed.
        for (let pass = 0; pass < 3; pass++) {
          // Several passes with an hour between them give a sale that is booked anew, or a count
          // that follows a later pass, time to settle before the figure is read.
          await sync();
          web.passSeconds(3600);
        }
        offered.push(web.bySku('PAIR')!.stock_quantity);
      }
      // Five cups less one allow 2 pairs, less two allow 1. Tea changes nothing. When the cups
      // leave the order, all five are there again and give 2. The last step is the hard one: the
      // order no longer names the cup, and the pair still has to be offered anew.
      expect(offered).toEqual([2, 1, 1, 2]);
    },
  );

  it('offers all of a set again that was new while an unpaid order held a part of it', async () => {
    const { addProduct, web, kettle, sync } = await sellingKettles();
    const { id } = web.placeOrder(kettle, 1, { status: 'on-hold' });
    await addProduct('Pair', {
      product_type: 'bundle',
      bundle_items: [{ component_product_id: 1, quantity: 2 }],
    });
    // The open order holds one of ten kettles when the pair first reaches the store: nine kettles
    // make 4 pairs. The cancellation after the first round frees the tenth, and then it is 5. In
    // the second round the cancellation changes nothing.
    for (const offered of [4, 5]) {
      await sync();
      expect(web.bySku('PAIR')!.stock_quantity).toBe(offered);
      web.changeOrder(id, { status: 'cancelled' });
    }
  });

  it.each<[string, number[] | null, string, string]>([
    ['and says so', [2], '15.00', '0.00'],
    ['at no price', null, '15.00', '0.00'],
    ['at theirs', null, '0.00', '15.00'],
  ])(
    'takes the parts of a set once where the website lists them too, %s',
    async (_, bundled_items, whole, parts) => {
      // The three cases are ways in which a website shows that lines below a set are its parts: it
      // names them in `bundled_items`, it lists them without a price, or it prices the parts and
      // leaves the set itself at 0.00.
      const { shop, web, kettle, sync, stock, addProduct, messages } = await sellingKettles();
      const kettleId = shop.db
        .prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'KETTLE'`)
        .get()!.id;
      const bundle_items = [{ component_product_id: kettleId, quantity: 2 }];
      await addProduct('Pair', { product_type: 'bundle', bundle_items });
      // The kettles appear twice in the order, inside the set and as a line of their own. The line
      // with quantity 0 stands for a part that was taken out; it must neither take stock nor raise
      // a warning.
      const part = { product_id: kettle.id, name: 'Kettle', sku: 'KETTLE', subtotal: parts, total: parts };
      const set = { product_id: 0, name: 'Pair', sku: 'PAIR', quantity: 1, subtotal: whole, total: whole };
      const line_items = [
        { ...set, bundled_items },
        { ...part, quantity: 2 },
        // Nothing is left of this one.
        { ...part, quantity: 0 },
      ];
      web.placeOrder(kettle, 1, { line_items, total: '15.00' });
      await sync();
      // Two kettles have left, 10 - 2 = 8. Counting the set and the listed parts would give 6.
      expect([stock(), messages('order.warning')]).toEqual([8, []]);
      assertConsistent(shop.db);
    },
  );

  it('puts back what was in a set, though it was deleted or renamed between its order and its return', async () => {
    const { shop, addProduct, web, sync, stock } = await sellingKettles();
    const kettles = [{ component_product_id: 1, quantity: 2 }];
    // Both sets consist of two kettles. One is deleted while its order waits to be paid, the other
    // renamed after it was ordered and once more after it was booked.
    const set = (name: string) => addProduct(name, { product_type: 'bundle', bundle_items: kettles });
    const [pair, duo] = [await set('Pair'), await set('Duo')];
    const rename = (name: string) =>
      shop.call('products.save', {
        ...{ id: duo, name, sku: 'DUO', cost_price: 800, selling_price: 1000 },
        ...{ product_type: 'bundle', bundle_items: kettles },
      });
    await sync('full');
    const unpaid = web.placeOrder(web.bySku('PAIR')!, 1, { status: 'on-hold' });
    await shop.call('products.delete', { id: pair });
    await sync();
    // The deleted set still holds its two kettles back: nothing is booked, so the till has ten,
    // and eight are offered.
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([10, 8]);
    web.changeOrder(unpaid.id, { status: 'processing' });
    web.placeOrder(web.bySku('DUO')!);
    await rename('Two kettles');
    await sync();
    // Both orders are booked, each with two kettles: 10 - 4 = 6. The first is of a set that the
    // till has deleted, the second of one that no longer bears the name on the order.
    expect(stock()).toBe(6);
    await rename('Kettles for two');
    for (const id of [1, 2]) {
      await shop.call('sales.refund', {
        ...{ sale_id: id, items: [{ sale_item_id: id, quantity: 1 }], reason: 'Too big' },
        authorized_by: shop.ctx().user!.id,
      });
    }
    // Taking back one set from each sale returns four kettles. This works if the return goes by
    // what the sale took, and not by looking the set up under its present name.
    expect(stock()).toBe(10);
    assertConsistent(shop.db);
  });

  it('offers in no store what an unpaid order of another one holds', async () => {
    const { shop, web, id, sync, addProduct, openSecondStore } = await openConnectedShop();
    const { market, id: second } = await openSecondStore();
    const coffee = await addProduct('Coffee', { opening_stock: 10 });
    const bundle_items = [{ component_product_id: coffee, quantity: 2 }];
    await addProduct('Pair', { product_type: 'bundle', bundle_items });
    // A pass that moves stock is followed by another one.
    const syncBoth = async () => {
      // Both stores are asked twice in turn. What one pass learns from the first store has to
      // reach the second, and the other way round; after a single round one of them would still
      // show the former counts.
      for (const connection of [second, id, second, id]) await sync('incremental', connection);
    };
    const offered = () =>
      [web, market.data].flatMap((at) => ['COFFEE', 'PAIR'].map((sku) => at.bySku(sku)!.stock_quantity));
    await syncBoth();
    // Ten coffees give five pairs of two. The four figures are coffee and pair in the first store,
    // then the same in the second.
    expect(offered()).toEqual([10, 5, 10, 5]);

    const order = web.placeOrder(web.bySku('COFFEE')!, 9, { status: 'on-hold' });
    await syncBoth();
    // Nine coffees are held by an unpaid order in the first store. The second store must not offer
    // them either, and one coffee is too little for a pair in both.
    expect(offered()).toEqual([1, 0, 1, 0]);
    web.changeOrder(order.id, { status: 'processing' });
    await syncBoth();
    expect(offered()).toEqual([1, 0, 1, 0]);

    const pair = market.data.placeOrder(market.data.bySku('COFFEE')!, 1, { status: 'on-hold' });
    await syncBoth();
    // The last coffee is now held by an order in the second store, and the first one has to stop
    // offering it. Here a booked order of one store and an unpaid one of the other count together.
    expect(offered()).toEqual([0, 0, 0, 0]);
    for (const [at, { id }] of [
      [market.data, pair],
      [web, order],
    ] as const)
      at.changeOrder(id, { status: 'cancelled' });
    await syncBoth();
    // Both orders are cancelled, one of them after it was booked. Ten coffees are free again only
    // if the hold ended and the sale was undone.
    expect(offered()).toEqual([10, 5, 10, 5]);
    assertConsistent(shop.db);
  });

  it('takes nothing out of a count that was made after the goods had left', async () => {
    const { shop, web, sync, addProduct, rows } = await openConnectedShop({
      import_orders_from: '2026-01-01',
    });
    const kettle = await addProduct('Kettle', { opening_stock: 15, track_batches: true });
    const bundle_items = [{ component_product_id: kettle, quantity: 2 }];
    await addProduct('Pair', { product_type: 'bundle', bundle_items });
    await sync('full');
    // Placed and sent before the kettles were counted at the till, but after the day from which
    // orders are imported. So the orders belong in the books, though not in the stock.
    const sold = { date_created_gmt: '2026-03-02T10:00:00', date_completed_gmt: '2026-03-04T10:00:00' };
    for (const sku of ['KETTLE', 'PAIR']) {
      const order = web.placeOrder(web.bySku(sku)!, 3, sold);
      Object.assign(order, { status: 'completed' });
    }
    await sync('full');
    // The cost is booked as usual: three kettles at 400 are 1200, and three pairs are six kettles,
    // 2400. Leaving the stock alone must not make the sales look free of cost.
    expect(rows('SELECT total, cost_total FROM sales').map(Object.values)).toEqual([
      [3000, 1200],
      [3000, 2400],
    ]);
    // The opening stock of 15 was counted after the parcels had left, so neither order may lower
    // it. The product is counted by batches, where a sale would otherwise take from one of them.
    expect(rows('SELECT quantity FROM inventory_levels')).toEqual([{ quantity: 15 }]);
    assertConsistent(shop.db);
  });

  it('leaves what expired before it came in to be thrown away, and is filled from the next delivery', async () => {
    const { shop, web, sync, addProduct, rows } = await openConnectedShop();
    const product_id = await addProduct('Milk', { track_batches: true, track_expiry: true });
    const receive = (batch_no: string, quantity: number) =>
      shop.call('products.saveBatch', { product_id, batch_no, quantity, expiry_date: '2999-01-01' });
    await receive('OLD', 5);
    await sync('full');
    web.placeOrder(web.bySku('MILK')!, 4);
    // The batch is made to expire after the order was placed and before the till hears of it. The
    // sale may not take milk from it, so its four pieces are left owing.
    shop.db.exec(`UPDATE product_batches SET expiry_date = '2020-01-01'`);
    await sync();
    const batch_id = Number(rows('SELECT id FROM product_batches')[0]!.id);
    // The whole batch of five can still be thrown away. Had the order been filled from it, there
    // would be just one left to remove.
    await shop.call('inventory.adjust', { product_id, batch_id, quantity: 5, reason: 'expiry' });
    await receive('NEW', 10);
    await sync();
    // The new batch of ten covers the four that were owing: 10 - 4 = 6 are offered.
    expect(web.bySku('MILK')).toMatchObject({ stock_quantity: 6 });
    assertConsistent(shop.db);
  });

  it('says when an order is sent whose sale was voided at the till', async () => {
    const { shop, web, kettle, sync, messages } = await sellingKettles();
    const { id } = web.placeOrder(kettle);
    await sync();
    // The till voids its sale while the order goes on at the website. When that order is sent,
    // nothing is booked again, but the shop is told; the full pass after the incremental one must
    // not tell it a second time.
    await tillOf(shop).voidSale(1);
    web.changeOrder(id, { status: 'completed' });
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    expect(messages('order.restored')).toEqual([expect.stringContaining('stands on the website')]);
  });

  it('tells sizes apart where the store names them all alike, as it does with many attributes', async () => {
    const { shop, web, sync, addProduct, messages } = await openConnectedShop({ publish_status: 'publish' });
    const shirt = { id: await addProduct('Shirt') };
    for (const size of ['M', 'L']) await tillOf(shop).variant(shirt, size, { sku: size });
    await sync('full');
    const [medium, large] = ['M', 'L'].map((sku) => web.bySku(sku)!);
    const order = web.placeOrder(medium!);
    // The line carries the bare product name without a size. If the sale and the order were
    // compared by names, the exchange of M for L below would look like no change.
    const named = { ...order.line_items[0]!, name: 'Shirt', parent_name: 'Shirt' };
    web.changeOrder(order.id, { line_items: [named] });
    await sync();
    web.changeOrder(order.id, { line_items: [{ ...named, variation_id: large!.id, sku: 'L' }] });
    // The store moves its own counts when the size is exchanged: M is back at 10, L down to 9. The
    // till has to arrive at the same two figures, which it does if it puts the M back and takes
    // the L.
    web.saveProduct({ id: medium!.id, stock_quantity: 10 });
    web.saveProduct({ id: large!.id, stock_quantity: 9 });
    await sync();
    expect([medium, large].map(({ id } = medium!) => web.products.get(id)!.stock_quantity)).toEqual([10, 9]);
    expect(messages('order.edited')).toEqual([expect.stringContaining('was changed')]);
  });

  it('books an order anew whose goods were exchanged at the same price, once the store is done with it', async () => {
    const { shop, web, kettle, sync, addProduct, rows, messages, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    const pot = { id: await addProduct('Pot', { opening_stock: 5 }) };
    await sync();
    const order = web.placeOrder(kettle, 2);
    await sync();
    const { id, sku = null, name = '' } = web.bySku('POT')!;
    const line_items = [{ ...order.line_items[0]!, product_id: id, sku, name }];
    // The shop edits the order in steps, as somebody does who works on it in the website's
    // backend: emptied, filled with the pot, then released. Passes run between the steps and see
    // unfinished states.
    const steps = [
      { status: 'on-hold', line_items: [], total: '0.00' },
      { status: 'on-hold', line_items },
      { status: 'processing', total: '20.00' },
    ];
    for (const [place, step] of steps.entries()) {
      web.changeOrder(order.id, step);
      await sync();
      const isDone = place === 2;
      // While the order is on hold nothing is booked anew: all five pots are there and no message
      // is written. With the last step the order is complete again; two pots leave and one message
      // tells of the change.
      expect([till.stock(pot), messages('order.edited').length]).toEqual(isDone ? [3, 1] : [5, 0]);
    }
    // The price is the same, so a comparison of totals alone would have missed the exchange. The
    // former sale is voided and a second one booked over the same 2000.
    expect(rows('SELECT status, total FROM sales').map(Object.values)).toEqual([
      ['voided', 2000],
      ['completed', 2000],
    ]);
    // The ledger holds the 2000 once, because the voided sale gave up its payment to the new one,
    // and the kettles are back on offer.
    expect([till.ledger()[1010], web.bySku('KETTLE')!.stock_quantity]).toEqual([2000, 10]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('says when other goods are sent than were ordered', async () => {
    const { shop, web, kettle, sync, addProduct, messages } = await sellingKettles();
    await addProduct('Teapot', { opening_stock: 5 });
    await sync();
    const order = web.placeOrder(kettle);
    await sync();
    const { line_items } = order;
    // Just the name and the SKU change; product id, quantity and price remain. The SKU is enough
    // to see that a teapot and not a kettle is meant.
    web.changeOrder(order.id, { line_items: [{ ...line_items[0]!, name: 'Teapot', sku: 'TEAPOT' }] });
    await sync();
    await sync('full');
    // One message for the incremental and the full pass together. The notice that a person sees
    // has the same text as the message in the connection's log, under a title with the order's
    // number.
    expect(messages('order.edited')).toEqual([expect.stringContaining('other goods')]);
    const [notice] = (await shop.call('notifications.list', {})).rows;
    expect(notice).toMatchObject({
      title: `Check online order #${order.id}`,
      body: messages('order.edited')[0],
    });
  });

  it('knows an order that came under an earlier address or on another computer, but no other store’s', async () => {
    const { shop, web, store, id, settings, kettle, sync, connect, rows } = await sellingKettles();
    web.placeOrder(kettle);
    await sync();
    // The same store under another folder of its address. The full pass goes through its orders
    // again and has to recognise the one that it has booked.
    await shop.call('woo.saveConnection', { ...settings, id, store_url: `${store.url}/shop` });
    await sync('full');
    expect(rows('SELECT 1 FROM sales')).toHaveLength(1);

    // The other computer has the sale, but has never heard of the connection.
    await shop.call('woo.removeConnection', { id });
    // Makes the removed connection useless as a hint: its address belongs elsewhere and its
    // cursors are empty. What identifies the order now has to come from the sale itself.
    shop.db.exec(`UPDATE woo_connections SET store_url = 'https://elsewhere.example', cursors_json = '{}'`);
    const other = await connect();
    await sync('full', other.id);
    expect(rows('SELECT 1 FROM sales')).toHaveLength(1);

    // Nor of an address that the website has had since.
    await shop.call('woo.saveConnection', { ...settings, id: other.id, store_url: `${store.url}/new` });
    shop.db.exec(`UPDATE woo_connections SET cursors_json = '{}'`);
    await sync('full', other.id);
    expect(rows('SELECT 1 FROM sales')).toHaveLength(1);

    // Alters the store's part of the key that is kept with the sale, so that the sale seems to
    // come from another store. The order is then unknown and is booked, which makes two sales.
    // Without this step the test could pass by refusing orders altogether.
    shop.db.exec(
      `UPDATE sales SET idempotency_key = REPLACE(idempotency_key, 'store-', 'store-another') || 'x'`,
    );
    await sync('full', other.id);
    expect(rows('SELECT 1 FROM sales')).toHaveLength(2);
  });

  it('books no order of an older version again when its store moves, is connected anew and moves again', async () => {
    const { shop, web, store, id, settings, kettle, sync, rows } = await sellingKettles();
    web.placeOrder(kettle);
    await sync();
    // Cuts the key down to what stands before the '#' and empties the links' hash. Sales in that
    // shorter form have to be recognised as well, though they say less about where they came from.
    shop.db.exec(`UPDATE sales SET idempotency_key = SUBSTR(idempotency_key, 1, INSTR(idempotency_key, '#') - 1);
      UPDATE woo_links SET remote_hash = NULL WHERE entity = 'order'`);
    // The store is met under three addresses in turn: its first one, 'shop' before and after it is
    // connected anew, and 'new'. What is known about the order has to be handed on at each move,
    // since the next step can build on the last address alone.
    const at = (folder: string) => ({ ...settings, store_url: `${store.url}/${folder}` });
    await shop.call('woo.saveConnection', { ...at('shop'), id });
    await sync();
    await shop.call('woo.removeConnection', { id });
    const anew = await connectStore(shop, at('shop'));
    await shop.call('woo.saveConnection', { ...at('new'), id: anew.id });
    await sync('full', anew.id);
    expect(rows('SELECT 1 FROM sales')).toHaveLength(1);
  });

  it.each(['kept', 'deleted'])(
    'voids the second sale of an order that two computers booked while they were apart, and the store has %s',
    async (fate) => {
      const { shops, store, syncBoth } = await openConnectedComputers(2);
      const { id } = store.data.placeOrder(store.data.bySku('MUG')!, 2);
      // Booked twice, then voided on both computers, then at rest.
      await syncBoth();
      // In this case the order is gone from the store after both computers have booked it. Which
      // of the two sales is voided then has to be decided without asking the store for the order.
      if (fate === 'deleted') store.data.orders.delete(id);
      for (let round = 0; round < 2; round++) await syncBoth();
      for (const { db } of shops) {
        expect(db.prepare(`SELECT last_error FROM woo_jobs WHERE status = 'dead'`).all()).toEqual([]);
        // Both computers have to agree: one sale of two mugs stands, the other is voided, and 10 -
        // 2 = 8 are left. The queue has no job that gave up, such as one that wanted to void what
        // the other computer had voided already.
        expect(db.prepare('SELECT quantity FROM inventory_levels').all()).toEqual([{ quantity: 8 }]);
        expect(db.prepare('SELECT status FROM sales ORDER BY status').all()).toEqual([
          { status: 'completed' },
          { status: 'voided' },
        ]);
        assertConsistent(db);
      }
      expect(store.data.bySku('MUG')!.stock_quantity).toBe(8);
    },
  );

  it.each([
    { act: 'return', by: 0, live: 1, stock: 9 },
    { act: 'return', by: 1, live: 1, stock: 9 },
    { act: 'void', by: 0, live: 0, stock: 10 },
    { act: 'void', by: 1, live: 0, stock: 10 },
  ])(
    'keeps a $act of one of two sales that an order got (computer $by)',
    async ({ act, by, live, stock }) => {
      const { shops, store, syncBoth, connections } = await openConnectedComputers(2);
      store.data.placeOrder(store.data.bySku('MUG')!, 2);
      // Each computer asks the store and books before their databases are exchanged, so the order
      // gets two sales. The return or the void below then concerns just the one that its own
      // computer knows.
      for (const { shop, id } of connections) {
        await shop.call('woo.syncNow', { id, mode: 'incremental' });
        await runDueJobs(shop.app);
      }
      const shop = shops[by]!;
      const first = (sql: string) => shop.db.prepare<{ id: number }>(sql).get()!.id;
      const approved = { reason: 'Not wanted', authorized_by: shop.ctx().user!.id };
      const sale_id = first('SELECT id FROM sales');
      if (act === 'void') await shop.call('sales.void', { id: sale_id, ...approved });
      else
        await shop.call('sales.refund', {
          ...{
            sale_id,
            ...approved,
            items: [{ sale_item_id: first('SELECT id FROM sale_items'), quantity: 1 }],
          },
          refund_method_id: first(`SELECT id FROM payment_methods WHERE code = 'woocommerce'`),
        });
      // Three rounds: the sales have to reach the other computer, one of them has to be voided,
      // and that has to travel back.
      for (let round = 0; round < 3; round++) await syncBoth();
      for (const { db } of shops) {
        // After a return of one mug, a single sale of two stands with one piece back: 10 - 2 + 1 =
        // 9. After a void, none may stand; the second sale must not step in for the one that a
        // person undid on purpose.
        expect(db.prepare('SELECT quantity FROM inventory_levels').all()).toEqual([{ quantity: stock }]);
        expect(db.prepare(`SELECT 1 FROM sales WHERE status <> 'voided'`).all()).toHaveLength(live);
        assertConsistent(db);
      }
      // The order itself still stands on the website after a void at the till. It holds its two
      // mugs, so 10 - 2 = 8 are offered there although ten are in stock.
      expect(store.data.bySku('MUG')!.stock_quantity).toBe(act === 'void' ? 8 : stock);
    },
  );

  it('asks for the return of the rest where both computers took back goods of an order that they had booked', async () => {
    const { shops, store, pass, settle, syncBoth } = await openConnectedComputers(2);
    const { id } = store.data.placeOrder(store.data.bySku('MUG')!, 2);
    // Each computer books the order and takes one mug back before it hears of the other. Both
    // returns are real, but they were entered on two different sales of the same order.
    for (const shop of shops) {
      await pass(shop);
      const sold = shop.db
        .prepare<{ id: number; sale_id: number }>('SELECT id, sale_id FROM sale_items')
        .get()!;
      const items = [{ sale_item_id: sold.id, quantity: 1 }];
      const approved = { reason: 'Not wanted', authorized_by: shop.ctx().user!.id };
      await shop.call('sales.refund', { sale_id: sold.sale_id, items, ...approved });
    }
    await settle();
    for (let round = 0; round < 3; round++) await syncBoth();
    for (const { db } of shops) {
      // Sorted by the length of the receipt's number: the sale that keeps the plain number comes
      // first, and the other one has something appended to it.
      const [first, second] = db
        .prepare<{ receipt_no: string }>('SELECT receipt_no FROM sales ORDER BY LENGTH(receipt_no)')
        .all();
      expect(first!.receipt_no).toBe(`WEB-1-${id}`);
      const told = db.prepare(`SELECT message FROM woo_events WHERE event = 'order.partial_refund'`).all();
      // Neither computer can settle this alone, so both get the same message, which names the
      // second sale as the one whose remaining goods have to be returned.
      expect(told).toEqual([
        { message: expect.stringContaining(`return of the rest against sale ${second!.receipt_no}.`) },
      ]);
    }
  });

  it('takes products, customers and payments in once, also when two computers meet them while apart', async () => {
    const { shops, store, syncBoth } = await openConnectedComputers(2, {
      order_statuses: ['on-hold', 'processing'],
    });
    const { data: web } = store;
    const counted = { regular_price: '5.00', manage_stock: true, stock_quantity: 10 };
    web.saveProduct({ ...counted, name: 'Tea', sku: 'TEA' });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    web.saveProduct({ ...counted, parent_id: cap.id, sku: 'CAP-S' });
    const order = web.placeOrder(web.bySku('MUG')!, 2, { status: 'on-hold', billing: ANN });
    const expectOnBoth = async (sql: string, ...expected: unknown[]) => {
      for (let round = 0; round < 3; round++) await syncBoth();
      for (const { db } of shops) {
        expect(db.prepare(sql).all().map(Object.values)).toEqual(expected);
        assertConsistent(db);
      }
    };
    const stock = `SELECT p.sku, l.quantity FROM products p JOIN inventory_levels l ON l.product_id = p.id ORDER BY p.sku`;
    // The mug was ordered twice while on hold and that status counts here, so eight are left. The
    // new products have their store's ten on both computers, and not twenty.
    await expectOnBoth(stock, ['CAP', 10], ['MUG', 8], ['TEA', 10]);
    // The store still has its four records. A computer that failed to recognise a product brought
    // in by the other would have sent it to the store as a new one.
    expect([...web.products.values()].map(({ sku }) => sku)).toEqual(['MUG', 'TEA', 'CAP', 'CAP-S']);

    // Three views of one debt: the customer's balance, the ledger's receivable and the bank. The
    // order first stands as 2000 owed; with 'processing' the transfer has come, and the 2000 move
    // to the bank once, although both computers hear of it.
    const owed = `SELECT c.account_balance, (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100'),
      (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1010') FROM customers c WHERE is_walk_in = 0`;
    await expectOnBoth(owed, [2000, 2000, 0]);
    web.changeOrder(order.id, { status: 'processing' });
    await expectOnBoth(owed, [0, 0, 2000]);
  });

  it.each([true, false])(
    'books the whole transfer for an order of which a part came back before, heard of everywhere: %s',
    async (heardOf) => {
      const { shops, store, syncBoth, connections } = await openConnectedComputers(2, {
        order_statuses: ['on-hold', 'processing'],
      });
      const { data: web } = store;
      const order = web.placeOrder(web.bySku('MUG')!, 2, {
        ...{ status: 'on-hold', payment_method: 'bacs', billing: ANN },
      });
      // Taking the second connection out of the list leaves the first computer as the one that
      // books the order. It is put back afterwards and joins in for the payment.
      const second = connections.pop()!;
      await syncBoth();
      connections.push(second);
      const till = tillOf(shops[0]!);
      await till.openShifts(['owner']);
      const sale_id = till.value('SELECT id FROM sales');
      const sale_item_id = till.value('SELECT id FROM sale_items');
      const items = [{ sale_item_id, quantity: 1 }];
      const authorized_by = till.personId('owner');
      // One of the two mugs comes back without a refund method, so its 1000 go against the
      // customer's account, which then owes 1000.
      await shops[0]!.call('sales.refund', { sale_id, items, reason: 'Too many', authorized_by });
      // With `heardOf` the return reaches the second computer before the transfer is known.
      // Without it, that computer may see a payment for an order of which, as far as it knows,
      // nothing has come back.
      if (heardOf) await syncBoth();
      web.changeOrder(order.id, { status: 'processing' });
      for (let round = 0; round < 3; round++) await syncBoth();
      for (const { db } of shops) {
        const figures = `SELECT c.account_balance, s.paid_total, s.balance_due,
          (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100') AS receivable,
          (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1010') AS bank
          FROM sales s JOIN customers c ON c.id = s.customer_id`;
        // The customer has transferred the 2000 that the order cost, though 1000 were enough after
        // the return. The bank has all of it, the sale is paid, and 1000 are left as credit on the
        // account.
        expect(db.prepare(figures).all()).toEqual([
          { account_balance: -1000, paid_total: 2000, balance_due: 0, receivable: -1000, bank: 2000 },
        ]);
        assertConsistent(db);
      }
    },
  );

  it.each([
    ['delivery', 1000, 0],
    ['return', 2000, -1000],
  ])(
    'has one payment on delivery where one computer had not heard of a return (%s last)',
    async (last, paid, owed) => {
      const { shops, store, syncBoth, connections } = await openConnectedComputers(2);
      const { data: web } = store;
      // Two mugs for 2000, to be paid to the carrier, and ordered an hour ago so that payment and
      // return can both be dated after it.
      const order = web.placeOrder(web.bySku('MUG')!, 2, {
        ...{ date_created_gmt: gmtIn(-3600), payment_method: 'cod', billing: ANN },
      });
      const second = connections.pop()!;
      await syncBoth();
      connections.push(second);
      const till = tillOf(shops[0]!);
      await till.openShifts(['owner']);
      const items = [{ sale_item_id: till.value('SELECT id FROM sale_items'), quantity: 1 }];
      const sale_id = till.value('SELECT id FROM sales');
      const authorized_by = till.personId('owner');
      // The return is known on the first computer alone while the second one comes to the store
      // again.
      await shops[0]!.call('sales.refund', { sale_id, items, reason: 'Too many', authorized_by });
      // The other computer hears of the return when it has booked the payment.
      web.changeOrder(order.id, {
        status: 'completed',
        ...(last === 'return' && { date_paid_gmt: gmtIn(-60) }),
      });
      // The dates decide. Paid after the return, the carrier collected 2000 - 1000 = 1000 and
      // nothing is owed. Paid a minute earlier than the return, it collected 2000, and the
      // returned mug is a credit of 1000. In both cases there has to be one payment, whichever
      // computer booked it first.
      for (let round = 0; round < 3; round++) await syncBoth();
      for (const { db } of shops) {
        const figures = `SELECT c.account_balance, s.paid_total, s.balance_due,
        (SELECT json_group_array(amount) FROM sale_payments) AS payments,
        (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100') AS receivable,
        (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1010') AS bank
        FROM sales s JOIN customers c ON c.id = s.customer_id`;
        expect(db.prepare(figures).all()).toEqual([
          {
            account_balance: owed,
            paid_total: paid,
            balance_due: 0,
            payments: `[${paid}]`,
            receivable: owed,
            bank: paid,
          },
        ]);
        assertConsistent(db);
      }
    },
  );

  it.each([
    ['cod', 2000, 0],
    ['bacs', 2000, 0],
    ['cod', 500, 1500],
  ])(
    'is paid once where another computer had not heard what the till took (%s, %i)',
    async (payment_method, amount, bank) => {
      const { shops, store, syncBoth, connections } = await openConnectedComputers(2, {
        order_statuses: ['on-hold', 'processing'],
      });
      const [, second] = connections;
      // The second computer has no part in the store's passes until it is put back further down.
      // By then the till's payment exists on the first one and the order is completed.
      connections.pop();
      const { data: web } = store;
      // The status that belongs to an unpaid order of either kind: one to be paid on delivery is
      // in 'processing', one that waits for a transfer is 'on-hold'.
      const unpaid = { status: payment_method === 'cod' ? 'processing' : 'on-hold', payment_method };
      const order = web.placeOrder(web.bySku('MUG')!, 2, { ...unpaid, billing: ANN });
      await syncBoth();
      const till = tillOf(shops[0]!);
      await till.openShifts(['owner']);
      await shops[0]!.call('payments.record', {
        customer_id: Number(till.value('SELECT customer_id FROM sales')),
        sale_id: till.value('SELECT id FROM sales'),
        amount,
        payment_method_id: till.methodId('cash'),
      });
      // The store's payment has to be later than the one at the till. If the two moments fell
      // together, it would not be clear that the store speaks of money that came in before.
      web.passSeconds(3600);
      web.changeOrder(order.id, { status: 'completed', date_paid_gmt: web.now.toISOString().slice(0, 19) });
      connections.push(second!);
      for (let round = 0; round < 3; round++) await syncBoth();
      for (const { db } of shops) {
        const figures = `SELECT c.account_balance, s.paid_total, s.balance_due,
          (SELECT TOTAL(amount) FROM sale_payments) AS online,
          (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1100') AS receivable,
          (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1010') AS bank
          FROM sales s JOIN customers c ON c.id = s.customer_id`;
        // The order costs 2000. When the till took all of it, nothing may be booked at the bank;
        // when it took 500, the carrier brings the other 1500. The sale is paid either way, and no
        // account is left with a credit that nobody gave.
        expect(db.prepare(figures).all()).toEqual([
          { account_balance: 0, paid_total: 2000, balance_due: 0, online: bank, receivable: 0, bank },
        ]);
        assertConsistent(db);
      }
    },
  );

  it.each(
    [0, 1].flatMap((first) => [
      { by: 'a person', first, owed: -1000, payments: [1000] },
      { by: 'the store', first, owed: 0, payments: [] },
    ]),
  )(
    'owes the customer what was paid on delivery while $by voided the sale elsewhere, unless the store gave it back ($first first)',
    async ({ by, first, owed, payments }) => {
      const { shops, store, pass, settle } = await openConnectedComputers(2);
      const [payer, voider] = shops as [Shop, Shop];
      const { data: web } = store;
      const order = web.placeOrder(web.bySku('MUG')!, 1, { payment_method: 'cod', billing: ANN });
      await pass(payer);
      await settle();
      // The carrier has collected the 1000, and the computer called `payer` books that. The other
      // one still knows the sale as unpaid when it is voided there.
      web.changeOrder(order.id, { status: 'completed' });
      await pass(payer);
      if (by === 'the store') {
        web.changeOrder(order.id, { status: 'refunded' });
        await pass(voider);
      } else await tillOf(voider).voidSale(tillOf(voider).value('SELECT id FROM sales'));

      // One of the two sends its news first. The cases go through both orders, since the result
      // must not depend on whether the payment meets the void or the void meets the payment.
      await shops[first]!.app.sync.runOnce();
      await settle();
      for (const shop of shops) {
        const till = tillOf(shop);
        const { 1010: bank = 0, 1100: receivable = 0 } = till.ledger();
        // When a person voided the sale, the money stays with the shop: the bank has 1000 and the
        // customer a credit of 1000, kept as a payment without a sale. When the store refunded the
        // order, nothing is left of either. `0 - owed` is used because `toEqual` tells 0 from -0.
        expect({
          account: till.value('SELECT account_balance FROM customers WHERE is_walk_in = 0'),
          payments: shop.db
            .prepare<{ amount: number }>('SELECT amount FROM customer_payments')
            .all()
            .map(({ amount }) => amount),
          receivable,
          bank,
        }).toEqual({ account: owed, payments, receivable: owed, bank: 0 - owed });
        assertConsistent(shop.db);
      }
    },
  );

  it('owes the customer what was paid for its second sale when a person had voided the unpaid one, until the store gives it back', async () => {
    const { shops, store, pass, settle, syncBoth, cloud } = await openConnectedComputers(2);
    const [payer, voider] = shops as [Shop, Shop];
    const { options } = cloud.sync;
    const { network } = options;
    // Cuts the computers off from each other while they can still reach the store. Both therefore
    // book the order, and neither knows of the other's sale.
    options.network = () => {
      throw new Refusal(503, 'unavailable');
    };
    const { id } = store.data.placeOrder(store.data.bySku('MUG')!, 1, {
      ...{ payment_method: 'cod', billing: ANN },
    });
    for (const shop of shops) await pass(shop);
    // The person voids one of the two sales while it is unpaid; the payment is then booked on the
    // other one, at the other computer. This is what the two databases have to reconcile once the
    // network is back.
    await tillOf(voider).voidSale(tillOf(voider).value('SELECT id FROM sales'));
    store.data.changeOrder(id, { status: 'completed' });
    await pass(payer);
    options.network = network;
    await settle();
    for (let round = 0; round < 2; round++) await syncBoth();
    for (const shop of shops) {
      const till = tillOf(shop);
      const { 1010: bank, 1100: receivable } = till.ledger();
      // Both sales end voided: one because a person did it, the other because it is the second
      // sale of the same order. The 1000 that were collected are still in the bank and have to be
      // owed to the customer.
      expect({
        sales: till.value(`SELECT COUNT(*) FROM sales WHERE status = 'voided'`),
        credit: till.value('SELECT TOTAL(-account_balance) FROM customers'),
        bank,
        receivable,
      }).toEqual({ sales: 2, credit: 1000, bank: 1000, receivable: -1000 });
      assertConsistent(shop.db);
    }
    // Now the store pays the money back. The credit must go as well, or the customer would get it
    // twice; no receivable is left in the ledger.
    store.data.changeOrder(id, { status: 'refunded' });
    for (let round = 0; round < 2; round++) await syncBoth();
    for (const shop of shops) {
      const till = tillOf(shop);
      expect([till.value('SELECT TOTAL(account_balance) FROM customers'), till.ledger()[1100]]).toEqual([
        0,
        undefined,
      ]);
      assertConsistent(shop.db);
    }
  });

  it('takes in every order of buyers who gave no address, whichever computer is on', async () => {
    const { shops, store, syncBoth, connections } = await openConnectedComputers(2);
    // `splice(0)` empties the shared list and hands out what was in it. The loop then puts one
    // connection at a time into it, so the computers take turns in asking the store.
    const [first, second] = connections.splice(0);
    for (const [orders, connection] of [first!, second!, first!].entries()) {
      connections.splice(0, 1, connection);
      store.data.placeOrder(store.data.bySku('MUG')!, 1, { payment_method: 'cod', billing: {} });
      await syncBoth();
      for (const { db } of shops) {
        const owed = db.prepare('SELECT account_balance FROM customers WHERE is_walk_in = 0').all();
        // Without name, address or telephone there is nothing by which two buyers could be
        // matched, so each order opens an account of its own with 1000. After the third order
        // there are three. The computers must not pick the same record for different buyers while
        // they take turns.
        expect(owed).toEqual(Array.from({ length: orders + 1 }, () => ({ account_balance: 1000 })));
        assertConsistent(db);
      }
    }
  });

  it('says on every computer that an order was paid, though only one is connected to the store', async () => {
    const { shops, store, syncBoth, connections } = await openConnectedComputers(2, {
      order_statuses: ['on-hold', 'processing'],
    });
    const { data: web } = store;
    // Shortens the list to the first connection. The second computer learns of the sale and of its
    // payment through the exchange of databases alone.
    connections.length = 1;
    const order = web.placeOrder(web.bySku('MUG')!, 2, { status: 'on-hold', billing: ANN });
    for (const [status, paid_total] of [
      ['on-hold', 0],
      ['processing', 2000],
    ] as const) {
      web.changeOrder(order.id, { status });
      await syncBoth();
      for (const { db } of shops) {
        expect(db.prepare('SELECT paid_total FROM sales').all()).toEqual([{ paid_total }]);
        assertConsistent(db);
      }
    }
  });

  it('imports two orders of one number, as of a store that counts anew every year', async () => {
    const { web, kettle, sync, rows } = await sellingKettles();
    // Two orders share the number '7'. The receipt's number has to be unique, so the second one
    // gets the order's id appended, while the first keeps the plain form.
    const [, second] = [1, 2].map(() => web.placeOrder(kettle, 1, { number: '7' }));
    await sync();
    expect(rows('SELECT receipt_no FROM sales').map((sale) => sale.receipt_no)).toEqual([
      'WEB-1-7',
      `WEB-1-7-${second!.id}`,
    ]);
  });

  it('takes in waiting orders at once when they begin to count', async () => {
    const { shop, web, kettle, sync, rows, id, settings } = await sellingKettles();
    for (let order = 0; order < 2; order++) {
      // On-hold orders do not count under the settings at this point. Both are seen in a pass and
      // left unbooked.
      web.placeOrder(kettle, 1, { status: 'on-hold', billing: ANN });
      await sync();
    }
    const options = { ...settings.options, order_statuses: ['on-hold'] as const };
    // The orders themselves have not changed since they were passed over. Saving the setting has
    // to make the next incremental pass look at them again, without a full one.
    await shop.call('woo.saveConnection', { ...settings, id, options });
    await sync();
    expect(rows('SELECT source_ref_id FROM sales')).toHaveLength(2);
  });

  it('puts an unpaid order on the customer’s account, and takes it off again', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles({ order_statuses: ['on-hold'] });
    const { id } = web.placeOrder(kettle, 1, { status: 'on-hold', billing: ANN });
    // Two orders that must not reach the account: one has a status that does not count here, the
    // other was placed before the orders that the connection imports begin. Either would raise the
    // balance above 1000.
    web.placeOrder(kettle, 1, { status: 'pending' });
    web.placeOrder(kettle, 1, { status: 'on-hold', date_created_gmt: '2019-12-30T23:59:59' });
    // The first round finds the order on the account. At its end the order fails, and the second
    // round expects the debt gone and the books still consistent.
    for (const account_balance of [1000, 0]) {
      await sync();
      expect(rows('SELECT account_balance FROM customers WHERE is_walk_in = 0')).toEqual([
        { account_balance },
      ]);
      assertConsistent(shop.db);
      web.changeOrder(id, { status: 'failed' });
    }
    // Without a due date, the end-of-day summary would take it for paid at the till.
    expect(rows('SELECT due_date > sale_date AS due_later FROM sales')).toEqual([{ due_later: 1 }]);
  });

  it.each([
    ['bank transfer', { status: 'on-hold', payment_method: 'bacs' }, 'processing'],
    ['cash on delivery', { status: 'processing', payment_method: 'cod' }, 'completed'],
  ])('pays the customer’s debt when the %s arrives', async (_, unpaid, paid) => {
    const { shop, web, kettle, sync, rows, stock } = await sellingKettles({
      order_statuses: ['on-hold', 'processing'],
    });
    const { id } = web.placeOrder(kettle, 1, { ...unpaid, billing: ANN });
    await sync();
    // The sale exists before any money does: nothing is paid and all of it is owed, on the account
    // of the customer.
    expect(rows('SELECT paid_total, balance_due FROM sales')).toEqual([{ paid_total: 0, balance_due: 1000 }]);
    // The payment comes with the first status of the list. 'completed' after that must not pay
    // again, and 'refunded' puts the kettle back. The sale still says that 1000 were paid, while
    // the customer's balance is 0 at each step.
    for (const [status, paid_total, quantity] of [
      [paid, 1000, 9],
      ['completed', 1000, 9],
      ['refunded', 1000, 10],
    ] as const) {
      web.changeOrder(id, { status });
      await sync();
      expect(rows('SELECT paid_total, balance_due FROM sales')).toEqual([{ paid_total, balance_due: 0 }]);
      expect(rows('SELECT account_balance FROM customers WHERE is_walk_in = 0')).toEqual([
        { account_balance: 0 },
      ]);
      expect(stock()).toBe(quantity);
      assertConsistent(shop.db);
    }
  });

  it.each([
    { status: 'on-hold', payment_method: 'bacs' },
    { status: 'processing', payment_method: 'cod' },
  ])('follows an unpaid order ($payment_method) that the customer changes by phone', async (unpaid) => {
    const { shop, web, kettle, sync, rows, stock } = await sellingKettles({
      order_statuses: ['on-hold', 'processing'],
    });
    const { id } = web.placeOrder(kettle, 3, { ...unpaid, billing: ANN });
    await sync();
    // The order grows from three kettles to four and then shrinks to two. After each change the
    // debt and the stock have to fit the present quantity: 4000 and 6, then 2000 and 8.
    for (const quantity of [4, 2]) {
      web.changeOrder(id, { line_items: [web.lineOf(kettle, quantity)], total: `${quantity}0.00` });
      await sync();
      expect([tillOf(shop).ledger()[1100], stock()]).toEqual([quantity * 1000, 10 - quantity]);
    }
    web.changeOrder(id, { status: 'completed' });
    await sync();
    // Only the last form of the order is paid, with 2000. The two sales before it are voided
    // without a payment and without anything left owing.
    expect(tillOf(shop).ledger()).toMatchObject({ 1010: 2000 });
    expect(rows('SELECT status, total, balance_due FROM sales').map(Object.values)).toEqual([
      ['voided', 3000, 0],
      ['voided', 4000, 0],
      ['completed', 2000, 0],
    ]);
    assertConsistent(shop.db);
  });

  it('leaves owed what is added to a paid order, and keeps what was paid for what is taken out until it is paid back', async () => {
    const { shop, web, kettle, sync, stock, rows, messages, changesAtRest } = await sellingKettles();
    const change = (id: number, quantity: number) =>
      web.changeOrder(id, { line_items: [web.lineOf(kettle, quantity)], total: `${quantity}0.00` });
    // Both orders were paid with 20.00. One will cost 10.00 more, the other 10.00 less, and the
    // two differences must not be set off against each other, as they may be of different people.
    const [larger, smaller] = [web.placeOrder(kettle, 2), web.placeOrder(kettle, 2)];
    await sync();
    change(larger.id, 3);
    change(smaller.id, 1);
    await sync();
    const money = () => [1010, 1100].map((code) => tillOf(shop).ledger()[code]);
    // The bank still has the 4000 that were paid, for no money has moved. The kettle that was
    // added is owed, and 3 + 1 kettles are gone, which leaves six.
    expect([money(), stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([[4000, 1000], 6, 6]);
    expect(messages('order.edited')).toEqual([
      expect.stringContaining('10.00 of it is still to be paid'),
      expect.stringContaining('10.00 more was paid for it than it costs now'),
    ]);
    // Whoever gave no address owes it all the same, or nobody could enter the payment.
    expect(rows('SELECT account_balance FROM customers WHERE is_walk_in = 0')).toEqual([
      { account_balance: 1000 },
    ]);
    expect(await changesAtRest()).toEqual([]);
    // The store has taken 20.00 for the first one, and gives that back first.
    web.refund(larger.id, 10, 1);
    await sync();
    // Of the order that is 10.00 short, one kettle is refunded. The bank pays out 1000 and the
    // kettle is back in stock, but the debt of 1000 remains.
    expect([money(), stock()]).toEqual([[3000, 1000], 7]);

    // Somebody has paid it back elsewhere, and later the kettle comes back too.
    const [item] = rows(`SELECT id, sale_id FROM sale_items WHERE name = 'To be paid back'`);
    const till = tillOf(shop);
    // What was paid too much stands in the sale as an item called 'To be paid back'. Returning
    // that item records the payment to the customer; there are no goods behind it, so the stock
    // stays at 7.
    await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
      ...{ reason: 'Took one less', authorized_by: till.personId('owner') },
      refund_method_id: till.methodId('woocommerce'),
    });
    expect([money(), stock()]).toEqual([[2000, 1000], 7]);
    // Now the last kettle of that order is refunded as well. It must be booked as a new refund
    // with goods, and not be taken for the 1000 that have just been recorded by hand.
    web.refund(smaller.id, 10, 1);
    await sync();
    expect([money(), stock()]).toEqual([[1000, 1000], 8]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('takes money that the store gives back for what a paid order costs less', async () => {
    const { shop, web, kettle, sync, stock, rows, addProduct, changesAtRest } = await sellingKettles();
    await addProduct('Cup', { opening_stock: 5, selling_price: 700 });
    await sync();
    const { id } = web.placeOrder(kettle);
    // The kettle is booked and paid with 10.00 before it is exchanged. The exchange and the refund
    // of 3.00 then reach the till in a single pass.
    await sync();
    // A cheaper one instead, and the difference back, at one sitting or two.
    web.changeOrder(id, { line_items: [web.lineOf(web.bySku('CUP')!)], total: '7.00' });
    web.refund(id, 3);
    await sync();
    // 1000 - 300 = 700 are in the bank, and the kettle is back. The exchange leaves an item of
    // 3.00 to be paid back, and the store's refund is booked as the return of that item, so
    // nothing remains open. The cup itself is not touched.
    expect([tillOf(shop).ledger()[1010], stock()]).toEqual([700, 10]);
    expect(
      rows('SELECT name, returned_quantity FROM sale_items ORDER BY id DESC LIMIT 2').map(Object.values),
    ).toEqual([
      ['To be paid back', 1],
      ['Cup', 0],
    ]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it.each<[string, { quantity?: number; refunds?: [] }, Record<'bank' | 'owed' | 'stock', number>]>([
    // Of three kettles, one came back.
    ['is left alone where that is taken out of it too', { quantity: 2 }, { bank: 2000, owed: 0, stock: 8 }],
    ['is booked anew with what is added', { quantity: 4 }, { bank: 2000, owed: 1000, stock: 7 }],
    ['is booked anew once that refund is deleted', { refunds: [] }, { bank: 3000, owed: 0, stock: 7 }],
  ])('after a refund, it %s', async (_, { quantity, refunds }, expected) => {
    const { shop, web, kettle, sync, stock, messages, changesAtRest } = await sellingKettles();
    const { id } = web.placeOrder(kettle, 3);
    await sync();
    // Of three kettles one is refunded: 2000 are left in the bank, two kettles are out, eight in
    // stock. All three cases start from here.
    web.refund(id, 10, 1);
    await sync();
    if (refunds) web.refunds.delete(id);
    // Either the quantity changes or the refund disappears. `refunds` is set to an empty list only
    // in the latter case, since giving it at all would overwrite what the store has noted.
    web.changeOrder(id, {
      ...(refunds && { refunds }),
      ...(quantity && { line_items: [web.lineOf(kettle, quantity)], total: `${quantity}0.00` }),
    });
    await sync();
    const { 1010: bank, 1100: owed = 0 } = tillOf(shop).ledger();
    // Lowering the order to two kettles only repeats what the refund has done, so nothing moves.
    // With four, one of them has come back, so three are kept: 2000 paid, 1000 owed, seven in
    // stock. Without the refund, the order is again three kettles for 3000.
    expect({ bank, owed, stock: stock() }).toEqual(expected);
    expect(web.bySku('KETTLE')!.stock_quantity).toBe(expected.stock);
    expect(messages('order.edited')).toHaveLength(quantity === 2 ? 0 : 1);
    expect(messages('order.partial_refund')).toHaveLength(1);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  type Steps = {
    /** What the order has from now on. */
    order: (kettles: number, cups?: number) => unknown;
    /** One more, on a line of its own, as the store does it. */
    add: (sku: 'KETTLE' | 'CUP') => unknown;
    /**
     * The amount includes tax, so 11 is the price of a kettle. `kettles` says how many pieces come
     * with the money; left out, money alone is paid back. `keepsOff` marks goods that are refunded
     * but do not return to the stock.
     */
    refund: (amount: number, kettles?: number, details?: { keepsOff?: boolean }) => unknown;
    /**
     * A refund followed by the status 'refunded', both before the next pass. The till then has to
     * see that what is refunded covers what the order costs now, not what was once paid for it.
     */
    refundAll: (amount: number, kettles?: number) => unknown;
    /** One kettle, at the till. */
    takeBackForCash: () => unknown;
  };
  // The base of the expected figures, so that a case has to name just those that differ from zero.
  const noMoney = { cash: 0, owed: 0, toPayBack: 0 };
  // With tax, a kettle costs 11.00 and a cup 7.70. Three kettles were ordered and paid, and there were 10 kettles and 5 cups.
  it.each<
    [string, ((shop: Steps) => unknown)[], typeof noMoney & { bank: number; tax: number; stock: number[] }]
  >([
    [
      'a part of what was paid beyond it comes back',
      [({ order }) => order(1), ({ refund }) => refund(5)],
      { ...noMoney, bank: 2800, toPayBack: 1700, tax: 100, stock: [9, 5] },
    ],
    [
      'something is added once what came back was taken out of it',
      [({ refund }) => refund(11, 1), ({ order }) => order(2), ({ order }) => order(2, 1)],
      { ...noMoney, bank: 2200, owed: 770, tax: 270, stock: [8, 4] },
    ],
    [
      'something is added once the money for what was taken out has come back',
      [({ order }) => order(2), ({ refund }) => refund(11), ({ order }) => order(2, 1)],
      { ...noMoney, bank: 2200, owed: 770, tax: 270, stock: [8, 4] },
    ],
    [
      'goods are taken out of it for which money alone came back',
      [({ refund }) => refund(11), ({ order }) => order(2)],
      { ...noMoney, bank: 2200, tax: 200, stock: [8, 5] },
    ],
    [
      'something is added after a return for cash, and then exchanged',
      [({ takeBackForCash }) => takeBackForCash(), ({ order }) => order(3, 1), ({ order }) => order(4)],
      { ...noMoney, bank: 3300, cash: -1100, owed: 1100, tax: 300, stock: [7, 5] },
    ],
    [
      'something is added once what came back for cash was taken out of it',
      [({ takeBackForCash }) => takeBackForCash(), ({ order }) => order(2), ({ order }) => order(2, 1)],
      { ...noMoney, bank: 3300, cash: -1100, owed: 770, tax: 270, stock: [8, 4] },
    ],
    [
      'something is added after a part was lost, and another part comes back',
      [
        ({ refund }) => refund(11, 1, { keepsOff: true }),
        ({ order }) => order(3, 1),
        ({ refund }) => refund(11, 1),
      ],
      { ...noMoney, bank: 1100, owed: 770, tax: 170, stock: [8, 4] },
    ],
    [
      'both lines of the same goods come back at once and something is added',
      [
        ({ order }) => order(1),
        ({ add }) => add('KETTLE'),
        ({ refund }) => refund(22, 2),
        ({ add }) => add('CUP'),
      ],
      { ...noMoney, bank: 1100, toPayBack: 330, tax: 70, stock: [10, 4] },
    ],
    [
      'all that it still costs is refunded with its goods',
      [({ order }) => order(2), ({ refundAll }) => refundAll(22, 2)],
      { ...noMoney, bank: 1100, toPayBack: 1100, tax: 0, stock: [10, 5] },
    ],
    [
      'all that it still costs is refunded at once',
      [({ order }) => order(2), ({ refundAll }) => refundAll(22)],
      { ...noMoney, bank: 1100, toPayBack: 1100, tax: 0, stock: [10, 5] },
    ],
  ])('has the money and goods of an order right when %s', async (_, steps, expected) => {
    const { shop, web, kettle, sync, rows, addProduct, changesAtRest } = await sellingKettles();
    await addProduct('Cup', { opening_stock: 5, selling_price: 700 });
    await sync();
    const till = tillOf(shop);
    // The tax is 10 % of the line's total, which turns the net prices of 10.00 and 7.00 into 11.00
    // and 7.70.
    const taxed = (line: StoreOrderItem) => ({ ...line, total_tax: (Number(line.total) / 10).toFixed(2) });
    // Keeps the order's totals in step with its lines. If the two disagreed, the till would book a
    // difference of its own, and the cases would test something else.
    const priced = (line_items: StoreOrderItem[]) => {
      const net = line_items.reduce((sum, { total }) => sum + Number(total), 0);
      return { line_items, total: (net * 1.1).toFixed(2), total_tax: (net / 10).toFixed(2) };
    };
    const { id } = web.placeOrder(kettle, 3, priced([taxed(web.lineOf(kettle, 3))]));
    await sync();
    const stepsOf: Steps = {
      // When the number of kettles is unchanged, the stored line is used again, so that the order
      // keeps that line and gets a cup beside it. A different number makes a new line. The refunds
      // of the store refer to lines, and this is what lets the cases tell the two apart.
      order(kettles, cups = 0) {
        const [line] = web.orders.get(id)!.line_items;
        const first = line!.quantity === kettles ? line! : taxed(web.lineOf(kettle, kettles));
        const cup = taxed(web.lineOf(web.bySku('CUP')!));
        web.changeOrder(id, priced(cups ? [first, cup] : [first]));
      },
      // Appends a separate line even when the order has one of the same goods. The till must be
      // able to tell what came back of the one and of the other.
      add(sku) {
        const { line_items } = web.orders.get(id)!;
        web.changeOrder(id, priced([...line_items, taxed(web.lineOf(web.bySku(sku)!))]));
      },
      refund: (amount, kettles, details) => web.refund(id, amount, kettles, details),
      refundAll(amount, kettles) {
        web.refund(id, amount, kettles);
        web.changeOrder(id, { status: 'refunded' });
      },
      async takeBackForCash() {
        // Sorted by id from the top, so the first row is the last item of the newest sale. After
        // an order was booked anew, a return has to go against that sale and not against the
        // voided one.
        const [item] = rows('SELECT id, sale_id FROM sale_items ORDER BY id DESC');
        await shop.call('sales.refund', {
          ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
          ...{ reason: 'Too big', authorized_by: till.personId('owner') },
          refund_method_id: till.methodId('cash'),
        });
      },
    };
    // A pass after each step: the cases are about what is left from one booking to the next, which
    // would not show if the till saw the final state alone.
    for (const step of steps) {
      await step(stepsOf);
      await sync();
    }
    const { 1000: cash = 0, 1010: bank = 0, 1100: owed = 0, 2100: tax = 0 } = till.ledger();
    // What is still to be paid back: the items noted as 'overpaid' in the newest sale, less what
    // returns have already given back of them. Sales before it are voided, and their items no
    // longer count.
    const toPayBack = till.value(
      `SELECT TOTAL(line_total - (SELECT TOTAL(amount) FROM sale_return_items WHERE sale_item_id = i.id))
       FROM sale_items i WHERE note = 'overpaid' AND sale_id = (SELECT MAX(id) FROM sales)`,
    );
    const stock = rows('SELECT quantity FROM inventory_levels ORDER BY product_id').map(
      (row) => row.quantity,
    );
    // The first case in figures: 33.00 was paid, and one kettle for 11.00 is kept, so 22.00 was
    // too much. The store sends 5.00 back: 28.00 in the bank, 17.00 still to pay back, 1.00 tax,
    // nine kettles. Where two kettles come back and a cup of 7.70 is added, 11.00 less 7.70 leaves
    // 3.30 to pay back.
    expect({ cash, bank, owed, toPayBack, tax: 0 - tax, stock }).toEqual(expected);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('leaves the tax of a month alone that may have been declared when it is changed', async () => {
    // Just the date is faked, so timers that the server and the passes rely on keep running. The
    // first day lies in one month and the change in the next.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-02-27T12:00:00Z') });
    onTestFinished(() => {
      vi.useRealTimers();
    });
    const { shop, web, kettle, sync } = await sellingKettles();
    const taxed = (quantity: number) => {
      const line = { ...web.lineOf(kettle, quantity), total_tax: `${quantity}.00` };
      return { line_items: [line], total: `${quantity * 11}.00`, total_tax: `${quantity}.00` };
    };
    const { id } = web.placeOrder(kettle, 2, taxed(2));
    await sync();
    vi.setSystemTime(new Date('2026-03-02T12:00:00Z'));
    // The fake store has a clock of its own, which has to be moved by the same three days.
    // Otherwise the store would date the change in the month before.
    web.passSeconds(3 * 86_400);
    web.changeOrder(id, taxed(1));
    await sync();
    const params = { from: '2026-02-01', to: '2026-03-31' };
    const { rows } = await shop.call('reports.run', { key: 'tax_periods', params });
    // Two kettles with 1.00 tax each make 200 in the first month. When one is taken out later,
    // that month keeps its 200, and the 100 are deducted in the month of the change.
    expect(rows).toMatchObject([
      { month: '2026-02', tax_due: 200 },
      { month: '2026-03', tax_due: -100 },
    ]);
  });

  it.each([
    ['was refunded in part', { refundedIn: '02', payments: [2000, 0] }],
    ['was paid in the next month', { paidIn: '03', payments: [0, 3000] }],
    ['was paid while this computer was off', { paidIn: '03', isOff: true, payments: [0, 4000] }],
  ] as const)('an order that %s and is changed later has each payment in its month', async (_, steps) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-02-26T12:00:00Z') });
    onTestFinished(() => {
      vi.useRealTimers();
    });
    const { shop, web, kettle, sync, rows, changesAtRest } = await sellingKettles({
      order_statuses: ['processing', 'on-hold', 'completed'],
    });
    // Moves both clocks to noon of a day: the store's by the difference to the present, then the
    // till's. The store has to come first, because the difference is measured from the till's
    // former time.
    const goTo = (day: string) => {
      const moment = new Date(`2026-${day}T12:00:00Z`);
      web.passSeconds((moment.getTime() - Date.now()) / 1000);
      vi.setSystemTime(moment);
    };
    const paidLater = 'paidIn' in steps;
    const { id } = web.placeOrder(kettle, 3, {
      billing: ANN,
      ...(paidLater && { status: 'on-hold', date_paid_gmt: null }),
    });
    await sync();
    goTo('02-27');
    if (!paidLater) web.refund(id, 10, 1);
    await sync();
    goTo('03-02');
    // In the cases that are paid later, the order waits on hold until now and gets its payment
    // date in the second month.
    if (paidLater) web.changeOrder(id, { status: 'processing', date_paid_gmt: gmtIn(0) });
    // Leaving this pass out plays the computer that was off. It then meets the payment and the
    // fourth kettle at the same time, and can't know that only three were paid for at first.
    if (!('isOff' in steps)) await sync();
    goTo('03-05');
    web.changeOrder(id, { line_items: [web.lineOf(kettle, 4)], total: '40.00' });
    await sync();
    const received: number[] = [];
    const banked: unknown[] = [];
    for (const [from, to] of [
      ['2026-02-01', '2026-02-28'],
      ['2026-03-01', '2026-03-31'],
    ] as const) {
      const report = await shop.call('reports.run', { key: 'payments_received', params: { from, to } });
      received.push(report.rows.reduce((sum, { amount }) => sum + Number(amount), 0));
      const entries = `journal_entries e JOIN journal_lines l ON l.entry_id = e.id WHERE l.posted_as = '1010'`;
      const inMonth = `SELECT TOTAL(l.debit - l.credit) AS sum FROM ${entries} AND e.entry_date BETWEEN ? AND ?`;
      banked.push(rows(inMonth, from, to)[0]!.sum);
    }
    // Three kettles less a refund leave 2000 in the first month. Paid in the second month, it is
    // 3000, and the kettle added afterwards is owed. With the computer off, the order appears as
    // paid with its 4000. The report of payments and the bank in the ledger have to give the same
    // figures.
    expect({ received, banked }).toEqual({ received: steps.payments, banked: steps.payments });
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('is owed in the customer’s statement until the day it was paid, also once it was undone', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles({ order_statuses: ['on-hold'] });
    // An order from the last day of a month that is paid in the following one, so the statement of
    // the first month has to end with the debt.
    const ordered = { date_created_gmt: '2025-03-31T12:00:00', status: 'on-hold', payment_method: 'bacs' };
    const { id } = web.placeOrder(kettle, 1, { ...ordered, billing: ANN });
    await sync();
    const [{ id: customerId }] = rows('SELECT id FROM customers WHERE is_walk_in = 0') as [{ id: number }];
    const statement = async (from: string, to: string) =>
      (await shop.call('reports.run', { key: 'contact_statement', params: { customerId, from, to } })).rows;
    // The payment date is given in both rounds. Undoing the order must not rewrite the past: the
    // first month still closes with 1000 owed, and the next one still shows the payment on its day
    // and a balance of 0.
    for (const status of ['processing', 'refunded']) {
      web.changeOrder(id, { status, date_paid_gmt: '2025-04-02T12:00:00' });
      await sync();
      expect(await statement('2025-03-01', '2025-03-31')).toMatchObject([{ kind: 'Sale', balance: 1000 }]);
      expect(await statement('2025-04-01', '2099-12-31')).toMatchObject([
        { kind: 'Brought forward', balance: 1000 },
        { kind: 'Payment', date: '2025-04-02', balance: 0 },
      ]);
    }
  });

  // Whoever pays the store or its carrier pays all that the store asks, unless a part was taken at the till.
  it.each([
    ['bank transfer', { status: 'on-hold', payment_method: 'bacs' }, 400, 0, -400],
    ['bank transfer, all covered', { status: 'on-hold', payment_method: 'bacs' }, 1500, 0, -1500],
    ['bank transfer, the rest taken at the till', { status: 'on-hold', payment_method: 'bacs' }, 400, 600, 0],
    ['cash on delivery', { status: 'processing', payment_method: 'cod' }, 400, 0, -400],
    ['cash on delivery, all covered', { status: 'processing', payment_method: 'cod' }, 1500, 0, -1500],
    [
      'cash on delivery, a part taken at the till',
      { status: 'processing', payment_method: 'cod' },
      400,
      100,
      0,
    ],
  ])('gives credit on the account back after a %s', async (_, unpaid, credit, atTill, balance) => {
    const { shop, web, kettle, sync, rows } = await sellingKettles({
      order_statuses: ['on-hold', 'processing'],
    });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    // The credit is there before the order comes in, so booking the order uses it at once. With
    // 400, the account shows 1000 - 400 = 600, and with 1500 it is still at -500.
    const customer_id = await annWithCredit(till, credit);
    const { id } = web.placeOrder(kettle, 1, { ...unpaid, billing: ANN });
    await sync();
    const owed = () => rows('SELECT account_balance FROM customers WHERE is_walk_in = 0')[0]!.account_balance;
    expect(owed()).toBe(1000 - credit);
    // Recorded without naming a sale, as a payment on the account. It is money that the store
    // knows nothing about.
    if (atTill)
      await shop.call('payments.record', {
        ...{ customer_id, amount: atTill },
        payment_method_id: till.methodId('cash'),
      });
    // The second round sets the same status again. A credit that was given back in the first must
    // not be given back twice.
    for (let round = 0; round < 2; round++) {
      web.changeOrder(id, { status: 'completed' });
      await sync();
      // The transfer brings the whole 1000, so the 400 of credit were not needed and return to the
      // account: -400. When the till has taken the other 600, nobody has to pay any more, and the
      // credit stays used. With 100 from the till the carrier brings the remaining 500, and the
      // balance is 0.
      expect(owed()).toBe(balance);
      const order = `SELECT paid_total, balance_due FROM sales WHERE source = 'woocommerce'`;
      expect(rows(order)).toEqual([{ paid_total: 1000, balance_due: 0 }]);
      assertConsistent(shop.db);
    }
  });

  it('books what a carrier collected for the goods that were kept, and leaves the customer their credit', async () => {
    const { shop, web, kettle, sync } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    await annWithCredit(till, 1500);
    const { id } = web.placeOrder(kettle, 2, { payment_method: 'cod', billing: ANN });
    await sync();
    const sale_id = till.value('SELECT MAX(id) FROM sales');
    const refused = till.value('SELECT id FROM sale_items WHERE sale_id = ?', sale_id);
    // One of the two kettles is refused at the door, and its 1000 are credited to the account. The
    // carrier therefore collects the price of the other one alone.
    await shop.call('sales.refund', {
      ...{ sale_id, items: [{ sale_item_id: refused, quantity: 1 }], reason: 'Refused' },
      ...{ authorized_by: till.personId('owner'), refund_method_id: till.methodId('credit') },
    });
    web.changeOrder(id, { status: 'completed' });
    await sync();
    // -1500 of credit, 2000 for the order, 1000 credited for the refused kettle and 1000 collected
    // give -1500 again: what was collected pays for the goods that were kept, and the credit is as
    // it was.
    expect([till.ledger()[1010], till.ledger()[1100]]).toEqual([1000, -1500]);
    assertConsistent(shop.db);
  });

  it('books no money for an order that credit has paid and the customer picks up, whoever takes cash on delivery', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles({ cash_on_delivery: 'bank' });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    await annWithCredit(till, 1500);
    // Two names under which a website may list that goods are fetched. With either, no carrier is
    // involved, so the setting that sends cash on delivery to the bank must not apply.
    for (const method_id of ['local_pickup', 'pickup_location']) {
      const shipping_lines = [{ method_id, method_title: 'Pickup', total: '0.00' }];
      const { id } = web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN, shipping_lines });
      await sync();
      web.changeOrder(id, { status: 'completed' });
      await sync();
    }
    // The first order uses 1000 of the credit and the second the last 500. That leaves 500 owed.
    // The 1500 in cash are from the sale that led to the credit, and no money is booked for the
    // orders themselves.
    expect(till.ledger()).toMatchObject({ 1000: 1500, 1100: 500 });
    expect(till.ledger()[1010]).toBeUndefined();
    expect(rows(`SELECT credit_used FROM sales WHERE source = 'woocommerce'`).map(Object.values)).toEqual([
      [1000],
      [500],
    ]);
    // The rest of the second one is in the drawer, once somebody records it.
    expect(messages('order.unpaid')).toEqual([expect.stringContaining('5.00 of it is still open')]);
    assertConsistent(shop.db);
  });

  it.each(['bank', 'till'] as const)(
    'takes in what was collected before the store was connected as paid, and what was collected since as owed (%s)',
    async (cash_on_delivery) => {
      const { shop, web, kettle, sync, rows } = await sellingKettles({ cash_on_delivery });
      const shipping_lines = [{ method_id: 'local_pickup', method_title: 'Pickup', total: '0.00' }];
      const collected = { payment_method: 'cod', billing: ANN, shipping_lines, status: 'completed' };
      const before = gmtIn(-86_400);
      // Sets the day of completion on the stored order directly, so this one was ordered and
      // collected a day before the store was connected. The order after it is collected since
      // then.
      Object.assign(web.placeOrder(kettle, 1, { ...collected, date_created_gmt: before }), {
        date_completed_gmt: before,
      });
      web.placeOrder(kettle, 2, collected);
      // Nothing changes at the next look.
      for (let pass = 0; pass < 2; pass++) {
        // A full pass is run twice, as the first one brings the orders in from before the
        // connection and the second has to find them unchanged. The earlier order of 1000 counts
        // as paid long ago; the later one of 2000 is owed, whoever takes cash on delivery.
        await sync('full');
        expect(rows('SELECT paid_total, balance_due FROM sales ORDER BY total')).toEqual([
          { paid_total: 1000, balance_due: 0 },
          { paid_total: 0, balance_due: 2000 },
        ]);
      }
      assertConsistent(shop.db);
    },
  );

  it('leaves out what was collected before the store was connected while the till was in use, which has sold it', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const product = await shop.call('products.get', { id: till.value<number>('SELECT id FROM products') });
    await till.sell([till.line(product)], [till.pay('cash', 1000)]);
    const [yesterday, sale_date] = [gmtIn(-86_400), addDays(today(shop.ctx()), -1)];
    // Puts the sale at the till on the day before. This shows that the till was already in use
    // when the orders below were collected, so that money taken in the shop went through it.
    shop.db.prepare('UPDATE sales SET created_at = ?, sale_date = ?').run(`${yesterday}.000Z`, sale_date);
    const shipping_lines = [{ method_id: 'local_pickup', method_title: 'Pickup', total: '0.00' }];
    // The two differ in the way of payment alone. The one to be paid on collection was paid in the
    // shop and is in its takings already; the one paid by card on the website is not, and has to
    // be booked.
    for (const payment_method of ['cod', 'stripe']) {
      const order = web.placeOrder(kettle, 1, { payment_method, shipping_lines, status: 'completed' });
      Object.assign(order, { date_created_gmt: yesterday, date_completed_gmt: yesterday });
    }
    for (let pass = 0; pass < 2; pass++) {
      await sync('full');
      expect(rows('SELECT source, total FROM sales ORDER BY id')).toEqual([
        { source: 'pos', total: 1000 },
        { source: 'woocommerce', total: 1000 },
      ]);
    }
    // The order that is left out is named in a single message, though two full passes have seen
    // it.
    expect(messages('order.left_out')).toEqual([expect.stringContaining('collected and paid in the shop')]);
  });

  it('says how much whoever brings an order is to collect where credit on the account has paid a part', async () => {
    const { shop, web, kettle, sync, messages } = await sellingKettles({ cash_on_delivery: 'till' });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    await annWithCredit(till, 400);
    web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN });
    await sync();
    expect(messages('order.warning')).toEqual([expect.stringMatching(/4\.00 of it .* Collect only 6\.00/)]);
  });

  it('books all that was paid on delivery after a part at the till, though credit came between that and the next pass', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer({ name: 'Ann Lee', email: ANN.email });
    const giveCredit = async (selling_price: number) => {
      const tea = await till.product({ selling_price });
      const sold = await till.sell([till.line(tea)], [till.pay('cash', selling_price)], { customer_id });
      await till.refund(sold, [1], { refund_method_id: till.methodId('credit') });
    };
    // A credit of 300 exists when the order of 1000 is booked, which leaves 700 open. 100 are then
    // paid in cash.
    await giveCredit(300);
    const cod = { payment_method: 'cod', billing: ANN };
    const { id } = web.placeOrder(kettle, 1, { ...cod, date_created_gmt: gmtIn(-7200) });
    await sync();
    await shop.call('payments.record', {
      customer_id,
      amount: 100,
      payment_method_id: till.methodId('cash'),
    });
    // Puts the returns and payments so far an hour back, between the order and its delivery. The
    // credit of 220 that is given next keeps the present time and so is later than the payment a
    // minute ago.
    for (const table of ['sale_returns', 'customer_payments'])
      shop.db.prepare(`UPDATE ${table} SET created_at = ?`).run(`${gmtIn(-3600)}.000Z`);
    await giveCredit(220);
    // By the date of payment, the carrier handed over its money before the last credit was given.
    // The till hears of it afterwards and has to work out what was open at that moment, not now.
    web.changeOrder(id, { status: 'completed', date_paid_gmt: gmtIn(-60) });
    await sync();
    expect(rows(`SELECT paid_total, credit_used FROM sales WHERE source = 'woocommerce'`)).toEqual([
      { paid_total: 1000, credit_used: 300 },
    ]);
    // The carrier collected 1000 - 300 - 100 = 600. The credit of 220 played no part in that and
    // is still on the account. Counting it would book 380 and leave the customer without it.
    expect([till.ledger()[1010], till.ledger()[1100]]).toEqual([600, -220]);
    assertConsistent(shop.db);
  });

  it('names orders from before its first day whose goods are still on the shelf, which then leave the stock once', async () => {
    const { shop, web, settings, sync, id, addProduct, rows } = await openConnectedShop({
      import_orders_from: null,
    });
    const mug = web.saveProduct({ name: 'Mug', sku: 'MUG', regular_price: '10.00' });
    const daysAgo = (days: number) => addDays(web.now.toISOString().slice(0, 10), -days);
    // Orders are placed today and their dates then moved back on the stored record, so that they
    // are as old as the case needs. A completed one gets its day of sending as well.
    const place = (days: number, status: string) => {
      const date_created_gmt = `${daysAgo(days)}T10:00:00`;
      const sent = status === 'completed' && { date_completed_gmt: `${daysAgo(days)}T12:00:00` };
      const order = web.placeOrder(mug, 1, { status });
      Object.assign(order, { date_created_gmt, date_paid_gmt: date_created_gmt, ...sent });
      return order.id;
    };
    const [, waiting] = [place(40, 'processing'), place(2, 'processing'), place(1, 'completed')];
    // Asked before and after the mug becomes a product of the till. At first no order is named;
    // afterwards it is the one from two days ago. The one from yesterday was sent, and the one
    // from forty days ago is not counted among those that still wait.
    expect(await shop.call('woo.beforeFirstSync', { id })).toMatchObject({ unsent: null });
    await addProduct('Mug', { opening_stock: 10 });
    expect(await shop.call('woo.beforeFirstSync', { id })).toMatchObject({
      unsent: { count: 1, since: daysAgo(2) },
    });
    // The day that was named is chosen as the first one to import. From then on the waiting order
    // belongs to the till, and the one that was sent comes in as well.
    const options = { ...settings.options, import_orders_from: daysAgo(2) };
    await shop.call('woo.saveConnection', { ...settings, id, options });
    await sync('full');
    web.changeOrder(waiting!, { status: 'completed' });
    await sync();
    // The one that was sent before the mugs were counted had left the shelf.
    expect(rows('SELECT quantity FROM inventory_levels')).toEqual([{ quantity: 9 }]);
    // The forgotten one still holds its mug there.
    expect(web.bySku('MUG')).toMatchObject({ stock_quantity: 8 });
    assertConsistent(shop.db);
  });

  it('books all that was paid on delivery, though an older sale was voided since and left its credit to the order', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer({ name: 'Ann Lee', email: ANN.email });
    const tea = await till.product({ selling_price: 300 });
    const paid = await till.sell([till.line(tea)], [till.pay('cash', 300)], { customer_id });
    await till.refund(paid, [1], { refund_method_id: till.methodId('credit') });
    // The purchase on account uses up the credit of 300 from the return before it, so no credit is
    // left when the order is booked.
    const onAccount = await till.sell([till.line(tea)], [], { customer_id });
    // Puts these sales and the return two hours back, before the order from an hour ago.
    shop.db.exec(
      `UPDATE sales SET created_at = '${gmtIn(-7200)}.000Z'; UPDATE sale_returns SET created_at = '${gmtIn(-7200)}.000Z'`,
    );
    const ordered = { payment_method: 'cod', billing: ANN, date_created_gmt: gmtIn(-3600) };
    const { id } = web.placeOrder(kettle, 1, ordered);
    await sync();
    // Voiding the purchase frees the 300 again, and the open order is the next thing that they
    // could pay for. That happens after the order was placed, and the carrier has asked for the
    // full price.
    await till.voidSale(onAccount.sale.id);
    web.changeOrder(id, { status: 'completed', date_paid_gmt: gmtIn(-60) });
    await sync();
    // The bank gets the whole 1000 and the 300 are the customer's again. Booking 700 because of
    // the freed credit would lose money that the carrier has really handed over.
    expect([till.ledger()[1010], till.ledger()[1100]]).toEqual([1000, -300]);
    expect(rows('SELECT account_balance FROM customers WHERE id = ?', customer_id)).toEqual([
      { account_balance: -300 },
    ]);
    assertConsistent(shop.db);
  });

  it('is owed by somebody also without an e-mail address, and says how it will be paid', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles({ customers: 'off' });
    const kofi = { first_name: 'Kofi', phone: '0551' };
    const cod = { payment_method: 'cod', payment_method_title: 'Cash on delivery' };
    // The first two name the same telephone number, once in Latin and once in Arabic-Indic digits,
    // and have to meet on one account. The third says nothing about the buyer.
    for (const billing of [kofi, { ...kofi, phone: '٠٥٥١' }, {}])
      web.placeOrder(kettle, 1, { ...cod, billing });
    // Paid on the website, so nobody owes anything for it. With customers switched off, it is
    // booked without one, although an address is given.
    web.placeOrder(kettle, 1, {
      billing: ANN,
      shipping_lines: [{ method_title: 'Local pickup', total: '0.00' }],
    });
    await sync();
    // Two orders of the first buyer add up to 2000. The nameless one goes to an account for such
    // buyers, because a debt needs somebody who owes it.
    expect(
      rows('SELECT name, account_balance FROM customers WHERE is_walk_in = 0').map(Object.values),
    ).toEqual([
      ['Kofi', 2000],
      ['Online customer', 1000],
    ]);
    // The note names how the order will be paid, or for a paid one how it gets to the customer.
    // The second column shows that it is the paid order alone which has no customer.
    expect(
      rows('SELECT note, customer_id IS NULL AS paid FROM sales').map(({ note, paid }) => [paid, note]),
    ).toEqual([
      ...[2, 3, 4].map((number) => [0, `Online order #${number} — Cash on delivery`]),
      [1, 'Online order #5 — Local pickup'],
    ]);
    assertConsistent(shop.db);
  });

  it('is paid by any cashier, who may take that money and no other', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const till = tillOf(shop);
    const cod = { payment_method: 'cod', billing: ANN };
    for (const order of [cod, cod, { billing: { ...ANN, email: 'paid@example.com' } }])
      web.placeOrder(kettle, 1, order);
    await sync();
    const [order, other, paidOnline] = rows('SELECT id FROM sales ORDER BY id').map(({ id }) => Number(id));
    const customer_id = Number(rows('SELECT customer_id FROM sales')[0]!.customer_id);
    const as = 'cashier';
    // A method of `null` leaves the choice of payment open, which is one of the cases below that
    // must be refused.
    const pay = (sale_id: number | undefined, amount: number, method: string | null = 'cash') => {
      const payment_method_id = method === null ? null : till.methodId(method);
      return shop.call('payments.record', { customer_id, sale_id, amount, payment_method_id }, { as });
    };
    // A cashier needs an open shift even for an amount that is otherwise allowed, since the cash
    // has to be counted in some drawer.
    await expect(pay(order, 400)).rejects.toMatchObject({ code: 'no_shift' });
    await till.openShifts(['owner', as]);
    // An ordinary purchase on account by the same customer. Cashiers may take money for website
    // orders, and this debt is there to show where that right ends.
    const onCredit = await till.sell([till.line(await till.product())], [], { customer_id });

    const listed = async () => (await shop.call('sales.list', {}, { as })).rows.map(({ id }) => id);
    // The newest order comes first. The list holds the orders that are still to be paid and leaves
    // out both the one paid online and the purchase on account.
    expect(await listed()).toEqual([other, order]);
    // A copy of the whole database before the refused attempts. The comparison further down shows
    // that none of them left anything behind.
    const before = till.dump();
    // The refusals in turn: a purchase that is no website order, a payment that names no sale, an
    // order that is already paid, more than is owed, and no way of payment.
    for (const [sale, amount, method, refusal] of [
      [onCredit.sale.id, 100, 'cash', { code: 'forbidden' }],
      [undefined, 100, 'cash', { code: 'forbidden' }],
      [paidOnline, 100, 'cash', { code: 'forbidden' }],
      [order, 1001, 'cash', { key: 'errors.receivables.more_than_owed' }],
      [order, 1000, null, { key: 'errors.layby.choose_how_money_paid' }],
    ] as const)
      await expect(pay(sale, amount, method), `${sale} ${amount}`).rejects.toMatchObject(refusal);
    await expect(shop.call('sales.get', { id: onCredit.sale.id }, { as })).rejects.toMatchObject({
      code: 'forbidden',
    });
    // Whoever hands it out has to find it, and see what is in it.
    const { receipt_no } = (await shop.call('sales.get', { id: paidOnline! }, { as })).sale;
    const found = (await shop.call('sales.list', { search: receipt_no }, { as })).rows;
    expect(found.map(({ id }) => id)).toEqual([paidOnline]);
    expect(await shop.call('search.global', { q: receipt_no }, { as })).toMatchObject([{ id: paidOnline }]);
    expect(till.dump()).toEqual(before);

    await pay(order, 400);
    // 400 and 600 settle the order of 1000. It then leaves the cashier's list, and the shift
    // expects both amounts in its drawer.
    expect(await pay(order, 600)).toMatchObject({ allocations: [{ sale_id: order, balance_after: 0 }] });
    expect((await shop.call('sales.get', { id: order! }, { as })).sale.paid_total).toBe(1000);
    expect(await listed()).toEqual([other]);
    const { report } = await shop.call('cash.currentShift', undefined, { as });
    expect(report?.expectedCash).toBe(1000);
    assertConsistent(shop.db);
  });

  it('asks for a return when it is undone after its money was taken at the till', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles();
    const { id } = web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN });
    await sync();
    const sale = rows('SELECT id, customer_id FROM sales')[0]!;
    // The money for the order was taken at the till's counter, and the store knows nothing of it.
    await shop.call('payments.record', {
      ...{ customer_id: Number(sale.customer_id), sale_id: Number(sale.id), amount: 1000 },
      payment_method_id: tillOf(shop).methodId('cash'),
    });
    web.changeOrder(id, { status: 'refunded' });
    await sync();
    await sync('full');
    expect(messages('job.dead')).toEqual([]);
    // The till can't know from which drawer the money goes back, so it does not void the paid sale
    // by itself. It asks once for the return, and no job ends as failed over it.
    expect(messages('order.partial_refund')).toEqual([expect.stringContaining('Record the return')]);
  });

  it('leaves open what the customer may have paid here already, without saying for what', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    await shop.call('customers.save', { name: 'Ann Lee', email: ANN.email });
    const customer_id = Number(rows('SELECT id FROM customers WHERE is_walk_in = 0')[0]!.id);
    // A purchase of 5000 that is older than the orders of 1000 and 2000 and is also open.
    const onAccount = await till.sell([till.line(await till.product({ selling_price: 5000 }))], [], {
      customer_id,
    });
    const orders = [1, 2].map((quantity) =>
      web.placeOrder(kettle, quantity, { payment_method: 'cod', billing: ANN, date_created_gmt: gmtIn(0) }),
    );
    await sync();
    const pay = (amount: number) =>
      shop.call('payments.record', { customer_id, amount, payment_method_id: till.methodId('cash') });
    // The customer pays 1500 and does not say for what. It may have been for the small order,
    // which costs less than that, but not for the larger one.
    await pay(1500);
    for (const { id } of orders) web.changeOrder(id, { status: 'completed' });
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    // The larger order was paid to somebody else.
    expect(till.ledger()).toMatchObject({ 1000: 1500, 1010: 2000, 1100: 4500 });
    expect(messages('order.unpaid')).toEqual([expect.stringContaining('10.00 of it is still open here')]);
    expect((await shop.call('sales.get', { id: onAccount.sale.id })).sale.balance_due).toBe(3500);
    // All of the older sale, and no other one. What the shop was told stays with it.
    await pay(3500);
    const another = web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN });
    await sync();
    for (const { id } of [...orders, another]) web.changeOrder(id, { status: 'completed' });
    await sync();
    // The new order brings 1000 more to the bank. The small one from before is still open and
    // makes up the 1000 that are owed; completing it again adds no second message.
    expect(till.ledger()).toMatchObject({ 1000: 5000, 1010: 3000, 1100: 1000 });
    expect(messages('order.unpaid')).toHaveLength(1);
    assertConsistent(shop.db);
  });

  it('books what a carrier collects, though the customer has paid later purchases here meanwhile', async () => {
    const { shop, web, kettle, sync, messages } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer({ name: 'Ann Lee', email: ANN.email });
    const ordered = { payment_method: 'cod', billing: ANN, date_created_gmt: gmtIn(-3600) };
    const { id } = web.placeOrder(kettle, 1, ordered);
    await sync();
    await till.sell([till.line(await till.product({ selling_price: 1200 }))], [], { customer_id });
    const { open } = await shop.call('receivables.customer', { id: customer_id });
    // The order is the first of the two open debts and the one that a carrier collects. The
    // purchase at the till was made later and is for the customer to pay here.
    expect(open.map(({ carrier_collects }) => carrier_collects)).toEqual([true, false]);
    const payment_method_id = till.methodId('cash');
    await shop.call('payments.record', { customer_id, amount: 1200, payment_method_id });
    web.changeOrder(id, { status: 'completed' });
    await sync();
    const { 1000: cash, 1010: bank, 1100: owed = 0 } = till.ledger();
    // The 1200 paid in cash are the exact price of the purchase at the till, so they say nothing
    // about the order. Its 1000 are booked to the bank when it is completed, and nothing is owed.
    expect({ cash, bank, owed }).toEqual({ cash: 1200, bank: 1000, owed: 0 });
    expect(messages('order.unpaid')).toEqual([]);
    assertConsistent(shop.db);
  });

  it('reminds customers of what they owe, and not of what a carrier collects', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const reminders = { enabled: true, quiet_start: '00:00', quiet_end: '00:00' };
    // Purchases on account fall due at once and the quiet hours are empty, so the time of day at
    // which the test runs makes no difference to the reminders.
    await shop.call('settings.update', { credit: { default_terms_days: 0, reminders } });
    web.placeOrder(kettle, 1, { payment_method: 'cod', billing: ANN });
    await sync();
    const scan = () =>
      scanReminders(shop.ctx(null), { at: new Date(), channels: { email: true, sms: false } }).sent;
    // The debt exists, but the customer will pay it at the door. Neither the automatic scan nor a
    // reminder sent by hand may ask for it now.
    expect(scan()).toBe(0);
    const customer_id = Number(rows('SELECT customer_id FROM sales')[0]!.customer_id);
    const byHand = () => sendReminderNow(shop.ctx(), documentTranslator(shop.db), customer_id, 'email');
    expect(byHand).toThrow('A carrier pays it');
    await till.sell([till.line(await till.product({ selling_price: 1200 }))], [], { customer_id });
    expect(scan()).toBe(1);
    // 22.00 are owed in all, and the message names 12.00, the part that the customer has to pay
    // here.
    expect(rows('SELECT body FROM notification_outbox')).toEqual([
      { body: expect.stringContaining('$12.00') },
    ]);
  });

  it('waits for the cash that the shop takes itself, also when the store completes the order first', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles({ cash_on_delivery: 'till' });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const cod = { payment_method: 'cod', billing: ANN };
    const { id } = web.placeOrder(kettle, 2, cod);
    await sync();
    web.changeOrder(id, { status: 'completed' });
    // Three kettles were ordered and two of them refused, before the till hears of the order at
    // all. It is booked and reduced in the same passes.
    const refused = web.placeOrder(kettle, 3, { ...cod, status: 'completed' });
    web.refund(refused.id, 20, 2);
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    // 2000 for the first order and 1000 for what is left of the second. Completion in the store is
    // no proof of payment here, as the shop's own people bring the money; two messages say what is
    // still open.
    expect(till.ledger()).toMatchObject({ 1100: 3000 });
    expect(messages('order.unpaid')).toEqual([
      expect.stringContaining('20.00 of it is still open'),
      expect.stringContaining('10.00 of it is still open'),
    ]);
    for (const { id, customer_id, balance_due } of rows('SELECT id, customer_id, balance_due FROM sales'))
      await shop.call('payments.record', {
        ...{ sale_id: Number(id), customer_id: Number(customer_id), amount: Number(balance_due) },
        payment_method_id: till.methodId('cash'),
      });
    // Paid back out of the same drawer, which nobody but the shop can say.
    web.refund(id, 10, 1);
    await sync();
    const { 1000: cash, 1010: bank = 0, 1100: owed = 0 } = till.ledger();
    // After both payments the drawer has 3000, and nothing is owed. The refund of one kettle
    // changes no amount: it would have to be paid out of that drawer, so the till asks for it to
    // be recorded.
    expect({ cash, bank, owed }).toEqual({ cash: 3000, bank: 0, owed: 0 });
    expect(messages('order.partial_refund').at(-1)).toContain('Record it against sale');
    assertConsistent(shop.db);
  });

  it('no longer sells what was moved to the website’s trash, unless it was paid or sent', async () => {
    const { shop, web, kettle, sync, stock, rows, messages, changesAtRest } = await sellingKettles();
    const cod = { payment_method: 'cod', billing: ANN };
    // Five orders of one kettle that differ in what has happened to them: not paid, paid, sent,
    // refunded in full, and cancelled before they go to the trash.
    const [unpaid, paid, sent, refunded, cancelled] = [cod, {}, { status: 'completed' }, {}, {}].map(
      (details) => web.placeOrder(kettle, 1, details),
    );
    await sync();
    expect(stock()).toBe(5);
    web.changeOrder(cancelled!.id, { status: 'cancelled' });
    await sync();
    web.refund(refunded!.id, 10, 1);
    const orders = [unpaid, paid, sent, refunded, cancelled].map((order) => order!.id);
    for (const id of orders) web.changeOrder(id, { status: 'trash' });
    for (const mode of ['incremental', 'full'] as const) await sync(mode);
    const statuses = () => rows('SELECT status FROM sales ORDER BY id').map(({ status }) => status);
    // The unpaid order is undone by the trash. The refunded and the cancelled ones are voided
    // already. Paid and sent orders keep their sales, since money or goods have really moved,
    // which leaves 10 - 2 = 8 in stock.
    expect(statuses()).toEqual(['voided', 'completed', 'completed', 'voided', 'voided']);
    expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([8, 8]);
    // The shop is told about the paid order that was not sent. The sent one needs no question, and
    // the full pass does not repeat the message.
    expect(messages('order.trashed')).toEqual([
      expect.stringContaining(`#${paid!.number} is in the website’s trash`),
    ]);
    const { 1010: bank, 1100: owed = 0 } = tillOf(shop).ledger();
    expect({ bank, owed }).toEqual({ bank: 2000, owed: 0 });
    expect(messages('order.restored')).toEqual([]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it.each(['trash', 'cancelled'])(
    'says when an order stands again whose sale was returned in part, and as a whole once it was undone (%s)',
    async (status) => {
      const { shop, web, kettle, sync, stock, messages, changesAtRest } = await sellingKettles();
      const { id } = web.placeOrder(kettle, 3, { payment_method: 'cod', billing: ANN });
      await sync();
      // One of the three kettles comes back at the till before the order is undone. When it is
      // undone the other two follow, and stock and store are both at ten.
      await shop.call('sales.refund', {
        ...{ sale_id: 1, items: [{ sale_item_id: 1, quantity: 1 }], reason: 'Too many' },
        authorized_by: shop.ctx().user!.id,
      });
      web.changeOrder(id, { status });
      await sync();
      expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([10, 10]);
      web.changeOrder(id, { status: 'processing' });
      for (const mode of ['incremental', 'full'] as const) await sync(mode);
      // The order stands again with its three kettles. The till does not book it anew and keeps
      // its ten, but the goods are promised: 10 - 3 = 7 are offered. One message asks the shop to
      // see to it.
      expect([stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([10, 7]);
      expect(messages('order.restored')).toEqual([expect.stringContaining('was returned')]);
      expect(await changesAtRest()).toEqual([]);
      assertConsistent(shop.db);
    },
  );

  it('asks once in a pass for the trash of a website that doesn’t list it', async () => {
    const { store, web, kettle, sync, rows } = await sellingKettles();
    web.placeOrder(kettle, 1);
    let asked = 0;
    store.intercept = ({ query }) => {
      // Refuses just the requests that ask for the trash, in the way of a website that doesn't
      // know the status as a filter. Other requests pass.
      if (query.get('status') !== 'trash') return;
      asked++;
      throw new StoreRefusal(400, 'rest_invalid_param');
    };
    await sync('full');
    // The full pass may ask as often as it likes; counting starts again here so that the figure
    // belongs to one incremental pass. The sale is still 'completed' afterwards: a refused
    // question must not be read as an answer.
    asked = 0;
    await sync();
    expect(asked).toBe(1);
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'completed' }]);
  });

  it('no longer owes what was refused at the door, though a till has taken the money for the rest', async () => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const { id } = web.placeOrder(kettle, 3, { payment_method: 'cod', billing: ANN });
    await sync();
    const sale = rows('SELECT id, customer_id FROM sales')[0]!;
    const paid = { customer_id: Number(sale.customer_id), sale_id: Number(sale.id), amount: 2000 };
    // Two of the three kettles are paid for at the till, and the store's refund of the third
    // follows before the next pass.
    await shop.call('payments.record', { ...paid, payment_method_id: till.methodId('cash') });
    web.refund(id, 10, 1);
    for (const status of ['processing', 'completed']) {
      web.changeOrder(id, { status });
      await sync();
      const { 1000: cash, 1010: bank = 0, 1100: owed = 0 } = till.ledger();
      // 3000 less the refused 1000 is what was paid in cash. Nothing is owed, and completing the
      // order must not lead to a booking at the bank for money that the till has. Two kettles are
      // gone.
      expect({ cash, bank, owed, stock: stock() }).toEqual({ cash: 2000, bank: 0, owed: 0, stock: 8 });
    }
    assertConsistent(shop.db);
  });

  it('gives back what was paid where a discount is on the whole order', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    // Three kettles for 30.00 less a discount of 5.00 with 0.33 of tax on it come to 24.67. The
    // discount belongs to the whole order and to no kettle.
    const fee = { name: 'Pay online and save', total: '-5.00', total_tax: '-0.33' };
    web.placeOrder(kettle, 3, { total: '24.67', total_tax: '-0.33', fee_lines: [fee] });
    await sync();
    const [goods, discount] = rows('SELECT id FROM sale_items ORDER BY id').map(({ id }) => Number(id));
    const takeBack = (id: number) =>
      shop.call('sales.refund', {
        ...{ sale_id: 1, items: [{ sale_item_id: id, quantity: 1 }], reason: 'Too big' },
        authorized_by: shop.ctx().user!.id,
      });
    // The discount is an item of the sale but can't be brought back. Returning it would mean that
    // the customer pays.
    await expect(takeBack(discount!)).rejects.toThrow('Select at least one item');
    const refunds = [await takeBack(goods!), await takeBack(goods!), await takeBack(goods!)];
    // 2467 shared by three kettles is 822.33 each. Two are paid back with 822 and the last one
    // with 823, so the sum is exactly what was paid, and the sale counts as refunded in full.
    expect(refunds.map(({ refund_total }) => refund_total)).toEqual([822, 822, 823]);
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'refunded' }]);
    expect(tillOf(shop).ledger()['2100']).toBeUndefined();
    assertConsistent(shop.db);
  });

  it('books money that the store gave back while the customer keeps the goods, which then pay back less', async () => {
    const { shop, web, kettle, sync, stock, rows, messages } = await sellingKettles();
    const order = web.placeOrder(kettle, 3, {
      line_items: [
        { product_id: kettle.id, quantity: 3, subtotal: '30.00', total: '30.00', total_tax: '3.00' },
      ],
      shipping_lines: [{ method_title: 'Parcel', total: '5.00', total_tax: '0.50' }],
      ...{ total: '38.50', total_tax: '3.50', billing: ANN },
    });
    await sync();
    // 7.00 without any goods, such as the till can't assign by itself. It asks the shop, which
    // then records the money below.
    web.changeOrder(order.id, { refunds: [{ total: '-7.00' }] });
    await sync();
    expect(messages('order.partial_refund')).toEqual([expect.stringContaining('7.00 of order')]);

    const till = tillOf(shop);
    const sale = await shop.call('sales.get', { id: 1 });
    const refund = (quantity: number, money_only = 0) =>
      shop.call('sales.refund', {
        ...{ sale_id: 1, money_only, reason: 'Late', authorized_by: till.personId('owner') },
        items: quantity > 0 ? [{ sale_item_id: sale.items[0]!.id, quantity }] : [],
        refund_method_id: sale.payments[0]!.payment_method_id,
      });
    // The order came to 3850, so 3851 is one cent more than can be paid back.
    await expect(refund(0, 3851)).rejects.toThrow('more than is left');
    await refund(0, 700);
    // 3850 - 700 = 3150. The tax falls in the same proportion: 7.00 of 38.50 takes 64 off the 350,
    // which leaves 286. The kettles are still with the customer.
    expect([till.ledger()[1010], till.ledger()[2100], stock()]).toEqual([3150, -286, 7]);
    // The recorded refund now answers the one in the store, so this pass does not ask again.
    await sync();
    expect(messages('order.partial_refund')).toHaveLength(1);

    // Each kettle cost 11.00, of which 2.00 went back.
    expect((await refund(1)).refund_total).toBe(900);
    expect((await refund(2)).refund_total).toBe(1800);
    // 3150 - 900 - 1800 = 450 stay in the bank for the delivery, which cost 5.50 and bears 1.00 of
    // the 7.00. With 41 of tax still in it, the sale is refunded in part and not as a whole.
    expect([till.ledger()[1010], till.ledger()[2100], stock()]).toEqual([450, -41, 10]);
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'partially_refunded' }]);
    assertConsistent(shop.db);
  });

  it('knows what the store gave money back for, and takes in goods that come back later', async () => {
    const { shop, web, kettle, sync, stock, rows, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    const shipping_lines = [{ method_title: 'Parcel', total: '5.00', total_tax: '0.00' }];
    // Two orders with a delivery of 5.00 each: 25.00 and 15.00, and three kettles that leave seven
    // in stock.
    const late = web.placeOrder(kettle, 2, { total: '25.00', shipping_lines });
    const onItsWay = web.placeOrder(kettle, 1, { total: '15.00', shipping_lines });
    await sync();
    // The first refund says that it is for the delivery, the second is the price of a kettle but
    // names no goods. Both are booked as money: 4000 - 500 - 1000 = 2500, with the stock
    // unchanged.
    web.refund(late.id, 5, 0, { isForDelivery: true });
    web.refund(onItsWay.id, 10);
    await sync();
    expect([till.ledger()[1010], stock()]).toEqual([2500, 7]);
    // The kettle of the second order arrives later, with a refund of 0. No money moves, but the
    // kettle has to go back into stock.
    web.refund(onItsWay.id, 0, 1);
    await sync();
    expect([till.ledger()[1010], stock(), web.bySku('KETTLE')!.stock_quantity]).toEqual([2500, 8, 8]);

    const [item] = rows('SELECT id, sale_id FROM sale_items WHERE quantity = 2');
    const { refund_total } = await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
      ...{ reason: 'Too big', authorized_by: till.personId('owner') },
    });
    // A kettle of the first order pays back its full 1000. The 5.00 were for the delivery and do
    // not lower its price, unlike money that was given back for the order in general.
    expect(refund_total).toBe(1000);
    await sync();
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('knows the goods of an order whose product the store has deleted since, when they come back or it is changed', async () => {
    const { shop, web, kettle, sync, stock, addProduct, messages } = await sellingKettles();
    await addProduct('Cup', { opening_stock: 5 });
    await sync();
    const { id } = web.placeOrder(kettle, 3);
    await sync();
    // The product is deleted in the store alone. The till still has its kettle and the sale of
    // three.
    web.remove(kettle.id);
    // All that is left of it there is its name.
    const nameless = (quantity: number) => ({ ...web.lineOf(kettle, quantity), product_id: 0, sku: null });
    web.changeOrder(id, { line_items: [nameless(3)] });
    // The refund of one kettle comes with a line that has no product id and no SKU. The till has
    // to find the goods through the sale that it booked: one is back, and 1000 are paid back.
    web.refund(id, 10, 1);
    await sync();
    expect([stock(), tillOf(shop).ledger()[1010]]).toEqual([8, 2000]);
    web.changeOrder(id, { line_items: [nameless(3), web.lineOf(web.bySku('CUP')!)], total: '40.00' });
    await sync();
    // The order is booked anew because a cup was added. The nameless kettles must again be taken
    // for kettles, with the returned one left out: 10 - 3 + 1 = 8, and the cup's 1000 are owed.
    expect([stock(), tillOf(shop).ledger()[1100]]).toEqual([8, 1000]);
    expect(messages('order.edited')).toEqual([expect.not.stringContaining('not on the till')]);
    assertConsistent(shop.db);
  });

  it.each<[string, boolean | null, boolean, number]>([
    ['a store where nobody has set up taxes', null, false, 700],
    ['one where they are on, without any rate', false, false, 700],
    ['one that charges none on this order, such as abroad', true, true, 0],
  ])(
    'owes the tax that is in the till’s prices, but for what goes untaxed: %s',
    async (_, pricesIncludeTax, hasRates, tax) => {
      const { shop, web, sync, rows } = await openConnectedShop();
      // The cases differ in what the store says about taxes: nothing at all, or that they are on
      // without a rate, or on with rates that charge none on this order. Only in the last has the
      // store decided that no tax is due.
      web.pricesIncludeTax = pricesIncludeTax;
      if (!hasRates) web.taxRates = [];
      const till = tillOf(shop);
      await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20 });
      const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 20');
      // The vase costs 24.00 with 20 % tax in it, the book has no tax. Both prices go to the store
      // as they are.
      await till.product({
        name: 'Vase',
        sku: 'VASE',
        selling_price: 2400,
        tax_rate_id,
        tax_inclusive: true,
      });
      await till.product({ name: 'Book', sku: 'BOOK', selling_price: 1200 });
      await sync('full');
      const vase = web.bySku('VASE')!;
      expect(vase.regular_price).toBe('24.00');
      // 24.00 less a coupon of 6.00, a book without tax, and the delivery.
      const { id } = web.placeOrder(vase, 1, {
        line_items: [{ ...web.lineOf(vase), total: '18.00' }, web.lineOf(web.bySku('BOOK')!)],
        shipping_lines: [{ method_title: 'Parcel', total: '40.00', total_tax: '0.00' }],
        total: '70.00',
      });
      await sync();
      // Tax of 700 fits 3.00 in the vase's 18.00 and 4.00 in that part of the delivery which falls
      // to the vase by price: 18 of 30 parts of 40.00 are 24.00. The total is 7000 with or without
      // it, since the tax is taken out of the price and not added.
      expect(
        rows('SELECT total, tax_total, subtotal - discount_total + tax_total AS sum FROM sales'),
      ).toEqual([{ total: 7000, tax_total: tax, sum: 7000 }]);
      expect(till.posted()).toMatchObject({ 1010: 7000, ...(tax && { 2100: -tax }) });
      web.refund(id, 18, 1);
      await sync();
      // The vase goes back and with it the 300 of tax in its price, so 400 stay for the delivery.
      // Without tax, the expression is 0, as nothing was posted at all.
      expect(till.posted()[2100] ?? 0).toBe(tax && 300 - tax);
      assertConsistent(shop.db);
    },
  );

  it('adds up where the store rounds the tax of the whole order', async () => {
    const { shop, web, kettle, sync, rows, messages } = await sellingKettles();
    const line = (quantity: number, total: string, total_tax: string) => ({
      ...{ product_id: 0, sku: null, name: 'Thing', quantity, subtotal: total, total, total_tax },
    });
    // The taxes of the lines add up to 3.81, but the store rounded the whole order to 3.82. The
    // net amounts and that tax would make 50.11, while the customer paid 50.10.
    const order = web.placeOrder(kettle, 1, {
      line_items: [line(11, '33.84', '2.79'), line(1, '0.99', '0.08'), line(13, '7.09', '0.58')],
      shipping_lines: [{ method_title: 'Bike', total: '4.37', total_tax: '0.36' }],
      ...{ total_tax: '3.82', total: '50.10' },
    });
    await sync();
    // The paid total and the order's tax are kept as the store states them, and the odd cent goes
    // into the subtotal: 4628 + 382 = 5010.
    expect(rows('SELECT subtotal, tax_total, total FROM sales').map(Object.values)).toEqual([
      [4628, 382, 5010],
    ]);
    assertConsistent(shop.db);
    // Here the total changes without any line. 60.00 - 50.10 = 9.90 is what the customer still has
    // to pay; a difference this large must not be treated like the odd cent.
    web.changeOrder(order.id, { total: '60.00' });
    await sync();
    await sync('full');
    expect(messages('order.edited')).toEqual([expect.stringContaining('9.90 of it is still to be paid')]);
  });

  it('adds up where the store counts without cents, at the till’s tax rate', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const line = { product_id: 0, sku: null, name: 'Thing', quantity: 1 };
    // The store rounds to whole units: 70 on 930 is 7.53 %, and three such lines give 210 where
    // the order says 209. The till has to book 7.5 % and still reach 3000.00.
    const sold = { ...line, subtotal: '930', total: '930', total_tax: '70' };
    // 3,000 with 7.5 % tax in it, which is 209.30.
    web.placeOrder(kettle, 1, { line_items: [sold, sold, sold], total_tax: '209', total: '3000' });
    await sync();
    expect(rows('SELECT name, tax_rate, line_total FROM sale_items').map(Object.values)).toEqual(
      Array(3).fill(['Thing', 7.5, 100_000]),
    );
    assertConsistent(shop.db);
  });

  it('adds up where a coupon is rounded on each line', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const line = (subtotal: string, total: string, total_tax: string) => ({
      ...{ product_id: 0, sku: null, name: 'Thing', quantity: 1, subtotal, total, total_tax },
    });
    // 29.97 and 14.99 with 7.5 % tax in them, less 10 %: the discounts are 2.788 and 1.394.
    web.placeOrder(kettle, 1, {
      line_items: [line('27.88', '25.09', '1.88'), line('13.94', '12.55', '0.94')],
      ...{ discount_total: '4.19', total_tax: '2.82', total: '40.46' },
    });
    await sync();
    // Line by line the discount is 27.88 - 25.09 = 2.79 and 13.94 - 12.55 = 1.39, 418 in all,
    // while the store states 4.19. The till goes by the lines, so that 4182 - 418 + 282 gives the
    // 4046 that were paid.
    expect(rows('SELECT subtotal, discount_total, total FROM sales')).toEqual([
      { subtotal: 4182, discount_total: 418, total: 4046 },
    ]);
    assertConsistent(shop.db);
  });

  it('adds up where a gift card of the store has paid a part', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    // Two kettles cost 20.00 and the store asks for 15.00, with no discount to explain it. The
    // difference becomes an item of its own, so the kettles keep their price and the sale its real
    // total.
    web.placeOrder(kettle, 2, { total: '15.00' });
    await sync();
    expect(rows('SELECT name, line_total FROM sale_items').map(Object.values)).toEqual([
      ['Kettle', 2000],
      ['Gift card or credit', -500],
    ]);
    assertConsistent(shop.db);
  });

  it('is content when the goods of a refunded order came back at the counter', async () => {
    const { shop, web, kettle, sync, stock, rows, messages } = await sellingKettles();
    const orders = [web.placeOrder(kettle, 2), web.placeOrder(kettle, 2)];
    await sync();
    // All of the first order comes back at the counter, and one of two kettles of the second.
    for (const [index, quantity] of [2, 1].entries()) {
      const [item] = rows('SELECT id, sale_id FROM sale_items ORDER BY id LIMIT 1 OFFSET ?', index);
      await shop.call('sales.refund', {
        sale_id: Number(item!.sale_id),
        items: [{ sale_item_id: Number(item!.id), quantity }],
        reason: 'Too big',
        authorized_by: shop.ctx().user!.id,
      });
    }
    // The money for the one piece that came back.
    web.changeOrder(orders[1]!.id, { refunds: [{ id: 1, total: '-10.00' }] });
    await sync();
    // The store's refund of 10.00 matches the return that the till has already recorded. It is the
    // same money seen from the other side, so there is nothing to ask.
    expect(messages('order.partial_refund')).toEqual([]);
    for (const { id } of orders) web.changeOrder(id, { status: 'refunded' });
    await sync();
    await sync('full');
    expect([messages('job.dead'), messages('order.partial_refund')]).toEqual([[], []]);
    // With the status 'refunded', the first sale needs nothing more, and the second still has one
    // kettle to take back. Both end as refunded with ten in stock, without a failed job.
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'refunded' }, { status: 'refunded' }]);
    expect(stock()).toBe(10);
    assertConsistent(shop.db);
  });

  it.each([
    ['all', 'such as for the delivery', 1],
    ['a part', 'only a part', 2],
  ])(
    'pays nothing back twice where %s of an order came back for cash and the store only notes that',
    async (_, text, pieces) => {
      const { shop, web, kettle, sync, rows, messages, changesAtRest } = await sellingKettles();
      const till = tillOf(shop);
      const total = (10 * pieces + 5).toFixed(2);
      // The order costs its kettles and 5.00 for the delivery: 15.00 for one, 25.00 for two.
      const shipping_lines = [{ method_title: 'Parcel', total: '5.00', total_tax: '0.00' }];
      const { id } = web.placeOrder(kettle, pieces, { total, shipping_lines });
      await sync();
      const [item] = rows('SELECT id, sale_id FROM sale_items ORDER BY id');
      await shop.call('sales.refund', {
        ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
        ...{ reason: 'Too big', authorized_by: till.personId('owner') },
        refund_method_id: till.methodId('cash'),
      });
      // The store writes a refund of all that it has, once somebody sets that status.
      web.refund(id, Number(total));
      web.changeOrder(id, { status: 'refunded' });
      await sync();
      // The drawer paid 1000 for one kettle. The store's note of a refund over the whole order is
      // not proof that money left the bank, so the bank keeps the full amount, and one message
      // asks the shop what was really paid back.
      expect([till.ledger()[1000], till.ledger()[1010]]).toEqual([-1000, Number(total) * 100]);
      expect(messages('order.partial_refund')).toEqual([expect.stringContaining(text)]);
      expect(await changesAtRest()).toEqual([]);
      assertConsistent(shop.db);
    },
  );

  it('records what the store has sent, also after a return for as much cash', async () => {
    const { shop, web, kettle, sync, stock, rows, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    const { id } = web.placeOrder(kettle, 3);
    await sync();
    const [item] = rows('SELECT id, sale_id FROM sale_items');
    await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
      ...{ reason: 'Too big', authorized_by: till.personId('owner') },
      refund_method_id: till.methodId('cash'),
    });
    // The same amount as the return for cash a moment before. `isSent` says that the store
    // transferred the money itself, so this is a second refund and no note of the first.
    web.refund(id, 10, 1, { isSent: true });
    await sync();
    // 1000 out of the drawer and 1000 out of the bank, for one kettle each. One kettle is left
    // with the customer: 10 - 3 + 2 = 9.
    expect([till.ledger()[1000], till.ledger()[1010], stock()]).toEqual([-1000, 2000, 9]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('is owed what a till had paid back before the store sent the money for the whole order', async () => {
    const { shop, web, kettle, sync, stock, rows, messages, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    const { id } = web.placeOrder(kettle, 3, { billing: ANN });
    await sync();
    const [item] = rows('SELECT id, sale_id FROM sale_items');
    await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
      ...{ reason: 'Too big', authorized_by: till.personId('owner') },
      refund_method_id: till.methodId('cash'),
    });
    // The store sends the price of all three kettles, though one of them was already paid back in
    // cash at the till.
    web.refund(id, 30, 3, { isSent: true });
    web.changeOrder(id, { status: 'refunded' });
    await sync();
    const { 1000: cash, 1010: bank = 0, 1100: owed } = till.ledger();
    // The bank is empty and the drawer has paid 1000 on top, so the customer has got 1000 too
    // much. That is entered as a debt on the account, and the message tells the shop about it.
    expect([cash, bank, owed, stock()]).toEqual([-1000, 0, 1000, 10]);
    expect(messages('order.partial_refund')).toEqual([expect.stringContaining('10.00 of it back here')]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('lowers a return that was entered here to what the store then pays back, and to no other goods’ refund', async () => {
    const { shop, web, kettle, sync, addProduct, stock, rows, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    await addProduct('Lid', { opening_stock: 5 });
    await sync();
    const lid = web.lineOf(web.bySku('LID')!);
    const { id } = web.placeOrder(kettle, 2, { line_items: [web.lineOf(kettle, 2), lid], total: '30.00' });
    await sync();
    const [item] = rows('SELECT id, sale_id FROM sale_items');
    // The return of one kettle is entered at the till with the store's own payment method, so 1000
    // count as paid back through the store before it has done so.
    await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 1 }] },
      ...{ reason: 'Too big', authorized_by: till.personId('owner') },
      refund_method_id: till.methodId('woocommerce'),
    });
    // `place: 1` makes this a refund for the lid. It must not be taken for the kettle's return
    // that waits for its amount, though the sums are near each other; the bank does not change at
    // first.
    web.refund(id, 8, 1, { place: 1 });
    await sync();
    expect(till.ledger()[1010]).toBe(2000);
    // Now the store really pays for the kettle, 7.50 and not 10.00. The return that was entered is
    // lowered to that, and the 8.00 for the lid are booked by themselves.
    web.refund(id, 7.5, 1, { isSent: true });
    await sync();
    await sync();
    expect(rows('SELECT refund_total, payout FROM sale_returns').map(Object.values)).toEqual([
      [750, 750],
      [800, 800],
    ]);
    // 3000 - 750 - 800 = 1450. A second return for the kettle, instead of a lowered one, would
    // show as a third row above and as ten kettles in stock here.
    expect([till.ledger()[1010], till.posted()[4000], stock()]).toEqual([1450, -1450, 9]);
    // What was kept is no part of the other one's price.
    web.refund(id, 10, 1);
    await sync();
    // The last kettle is refunded at its full 10.00, which leaves 450: 2.50 that were kept for the
    // first kettle and 2.00 for the lid.
    expect(till.ledger()[1010]).toBe(450);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it.each([
    ['records what the store pays back after a return for cash that was noted there too', true],
    ['asks what the store has paid back when other goods of the order came back for cash', false],
  ])('%s', async (_, isNoted) => {
    const { shop, web, kettle, sync, rows, messages, changesAtRest } = await sellingKettles();
    const { id } = web.placeOrder(kettle, 5);
    await sync();
    const [item] = rows('SELECT id, sale_id FROM sale_items');
    const till = tillOf(shop);
    await shop.call('sales.refund', {
      ...{ sale_id: Number(item!.sale_id), items: [{ sale_item_id: Number(item!.id), quantity: 2 }] },
      ...{
        reason: 'Too big',
        authorized_by: till.personId('owner'),
        refund_method_id: till.methodId('cash'),
      },
    });
    // The store is told about the two kettles that came back for cash, or it is not. Nothing is
    // asked at this point in either case.
    if (isNoted) web.refund(id, 20, 2);
    await sync();
    expect(messages('order.partial_refund')).toEqual([]);
    web.refund(id, 10, 1);
    await sync();
    // If the earlier return was noted in the store, the new refund can only be another one, and
    // 1000 leave the bank. If it was not, the refund might be a late note of that return; the bank
    // keeps its 5000 and the shop is asked to record it.
    expect([till.ledger()[1000], till.ledger()[1010]]).toEqual([-2000, isNoted ? 4000 : 5000]);
    const message = isNoted
      ? 'puts that back in stock'
      : '10.00 of order #2 was paid back on the website. Record it';
    expect(messages('order.partial_refund')).toEqual([expect.stringContaining(message)]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('leaves goods out of stock that the store refunded with the whole order, but did not get back', async () => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    const shipping_lines = [{ method_title: 'Parcel', total: '5.00', total_tax: '0.00' }];
    // Nobody counts that, and so the store can't say whether it came back.
    const wrapping = web.lineOf(web.saveProduct({ name: 'Gift wrapping', regular_price: '3.00' }));
    const line_items = [web.lineOf(kettle, 2), wrapping];
    const { id } = web.placeOrder(kettle, 2, { total: '28.00', shipping_lines, line_items });
    await sync();
    // The store refunds all 28.00 but says that the two kettles did not come back into its stock.
    web.refund(id, 28, 2, { keepsOff: true });
    // Adds the wrapping to the refund by hand, with the negative quantity and amount that a
    // refund's lines have. The till must not conclude from this uncounted line that the kettles
    // returned.
    web.refunds.get(id)![0]!.line_items!.push({ ...wrapping, quantity: -1, total: '-3.00' });
    web.changeOrder(id, { status: 'refunded' });
    for (let pass = 0; pass < 2; pass++) await sync();
    // All the money is gone from the bank, and the kettles are still missing: 8. The status
    // 'refunded' on its own must not put them back when the refund has said otherwise.
    expect([tillOf(shop).ledger()[1010], stock()]).toEqual([undefined, 8]);
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'refunded' }]);
    assertConsistent(shop.db);
  });

  it('records what the store pays back of an order that stands, such as all but a free sample', async () => {
    const { shop, web, kettle, sync, stock, changesAtRest } = await sellingKettles();
    // Two kettles for money and one for nothing. A refund of 20.00 is everything that was paid,
    // but not everything that was sent.
    const line_items = [web.lineOf(kettle, 2), web.lineOf(kettle, 1, 0)];
    const { id } = web.placeOrder(kettle, 2, { line_items });
    await sync();
    web.refund(id, 20, 2);
    await sync();
    // The two paid kettles are back and the free one stays with the customer: 10 - 3 + 2 = 9. The
    // order still stands, so the whole amount is no reason to undo the sale.
    expect([tillOf(shop).ledger()[1010], stock()]).toEqual([undefined, 9]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('says which refunded orders had been sent, since their goods are back in stock whether they come back or not', async () => {
    const { shop, web, kettle, sync, stock } = await sellingKettles();
    // The first order has left the shop, the second has not. Both are refunded by status alone,
    // which says nothing about where the goods are.
    const [sent, kept] = [web.placeOrder(kettle, 2, { status: 'completed' }), web.placeOrder(kettle)];
    await sync();
    for (const { id } of [sent, kept]) web.changeOrder(id, { status: 'refunded' });
    for (let pass = 0; pass < 2; pass++) await sync();
    expect(stock()).toBe(10);
    const { rows } = await shop.call('notifications.list', {});
    // The stock is ten again in both cases. For the parcel that had been sent this is an
    // assumption, so the shop is warned about that order and about no other.
    expect(rows.filter(({ level }) => level === 'warning')).toMatchObject([
      { title: `Check online order #${sent.number}`, body: expect.stringContaining('had been sent') },
    ]);
  });

  it('records what the store pays back of an order, with the goods that it names, and the rest once all is refunded', async () => {
    const { shop, web, kettle, sync, stock, rows, messages, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const { id } = web.placeOrder(kettle, 5);
    await sync();
    // Changes the store, runs one pass and reads three figures: the bank, the till's stock and the
    // store's stock. The last two have to be equal after each step.
    const after = async (paidBack: () => unknown) => {
      paidBack();
      await sync();
      return [till.ledger()[1010] ?? 0, stock(), web.bySku('KETTLE')!.stock_quantity];
    };
    // Five kettles were sold for 5000, so five are left. The first refund brings one kettle and
    // 1000 back: 4000 and six on both sides.
    expect(await after(() => web.refund(id, 10, 1))).toEqual([4000, 6, 6]);
    // For a late parcel, for a kettle less the postage, and for one that came back broken.
    expect(await after(() => web.refund(id, 3))).toEqual([3700, 6, 6]);
    expect(await after(() => web.refund(id, 7.5, 1))).toEqual([2950, 7, 7]);
    expect(await after(() => web.refund(id, 10, 1, { keepsOff: true }))).toEqual([1950, 7, 7]);
    // One return per refund, with what was paid and not the price of the goods. `restock` is 0 for
    // the broken kettle alone. No shift is named although the owner's is open, because the money
    // did not come out of that drawer.
    expect(rows('SELECT refund_total, restock, shift_id FROM sale_returns').map(Object.values)).toEqual([
      [1000, 1, null],
      [300, 1, null],
      [750, 1, null],
      [1000, 0, null],
    ]);
    expect(messages('order.partial_refund')[0]).toContain('10.00');
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);

    // The status takes back what is left: the remaining 1950, and two kettles that had not been
    // named yet. That makes nine and not ten, since the broken one stays out.
    expect(await after(() => web.changeOrder(id, { status: 'refunded' }))).toEqual([0, 9, 9]);
    expect(rows('SELECT status FROM sales')).toEqual([{ status: 'refunded' }]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it('comes back on the day on which the store paid it back, though the till hears of that later', async () => {
    const { shop, web, kettle, sync, stock, rows } = await sellingKettles();
    const day = 24 * 60 * 60;
    const [part, whole] = [1, 2].map(() =>
      web.placeOrder(kettle, 2, { date_created_gmt: gmtIn(-5 * day) }),
    ) as [StoreOrder, StoreOrder];
    await sync();
    for (const [{ id }, pieces] of [
      [part, 1],
      [whole, 2],
    ] as const) {
      web.refund(id, 10 * pieces, pieces);
      // Dates the refund three days back on the store's record. The order itself is five days old,
      // so the day of the refund lies between that and the present.
      web.refunds.get(id)![0]!.date_created_gmt = gmtIn(-3 * day);
    }
    web.changeOrder(whole.id, { status: 'refunded' });
    await sync();
    // A refund of one piece is a return, and an order undone as a whole a reversal of its sale.
    // Both entries have to bear the day of the refund, or a closed month could get them wrong in
    // either direction.
    const paidBack = rows(`SELECT reference_type, entry_date FROM journal_entries
      WHERE reference_type IN ('sale_return', 'sale_reversal') ORDER BY 1`);
    const entry_date = addDays(today(shop.ctx()), -3);
    expect(paidBack).toEqual([
      { reference_type: 'sale_return', entry_date },
      { reference_type: 'sale_reversal', entry_date },
    ]);
    // Four kettles were sold, and one and two have come back: 10 - 4 + 3 = 9.
    expect(stock()).toBe(9);
    assertConsistent(shop.db);
  });

  it('misses no goods in the next delivery that the till had sold before they could be sent', async () => {
    const { shop, web, sync, addProduct, rows, changesAtRest } = await sellingKettles();
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const id = await addProduct('Scarf', { opening_stock: 1 });
    await sync();
    const [scarf, kettle] = ['SCARF', 'KETTLE'].map((sku) => web.bySku(sku)!) as [StoreProduct, StoreProduct];
    // The only scarf is sold at the counter before the store knows, and the order for it below
    // takes the stock to -1.
    await till.sell([till.line({ id, name: 'Scarf', selling_price: 1000 })], [till.pay('cash', 1000)]);
    const line_items = [web.lineOf(kettle), web.lineOf(scarf)];
    const order = web.placeOrder(kettle, 1, { line_items, total: '20.00' });
    await sync();
    expect(till.stock({ id })).toBe(-1);
    // The second line, the scarf, is refunded without goods coming back. For a parcel that was
    // lost this would leave the stock alone, but here nothing was ever sent.
    web.refund(order.id, 10, 1, { place: 1, keepsOff: true });
    await sync();
    // The missing piece is cancelled out and the stock is 0. At -1, the next delivery would seem
    // one scarf short. The return still says that nothing was put back on the shelf.
    expect([till.stock({ id }), rows('SELECT restock FROM sale_returns')]).toEqual([0, [{ restock: 0 }]]);
    expect(await changesAtRest()).toEqual([]);
    assertConsistent(shop.db);
  });

  it.each([
    ['refunded', 'before', 11],
    ['completed', 'before', 11],
    ['refunded', 'after', 10],
    ['completed', 'after', 10],
  ])(
    'has a parcel in stock once where that is certain, and else says so (%s, counted %s)',
    async (status, when, left) => {
      const { shop, web, kettle, sync, stock, messages, changesAtRest } = await sellingKettles();
      vi.useFakeTimers({ toFake: ['Date'] });
      onTestFinished(() => void vi.useRealTimers());
      // Moves the store's clock and then sets the till's to the same moment. The cases depend on
      // which came first, the refund or the count, so the steps are an hour apart.
      const passAnHour = () => {
        web.passSeconds(3600);
        vi.setSystemTime(web.now);
      };
      passAnHour();
      const { id } = web.placeOrder(kettle, 1, { status: 'completed' });
      await sync();
      const pays = () => {
        passAnHour();
        web.refund(id, 10, 1);
        web.changeOrder(id, { status });
      };
      // The refund is made before or after the shelf is set to ten, but the till hears of it
      // afterwards in both cases.
      if (when === 'after') pays();
      passAnHour();
      const product_id = tillOf(shop).value('SELECT id FROM products WHERE sku = ?', 'KETTLE');
      const found = { product_id, quantity: 10, set_to: true, reason: 'adjustment' } as const;
      await shop.call('inventory.adjust', found);
      if (when === 'before') pays();
      passAnHour();
      await sync();
      // Refunded before the count, the returned kettle was on the shelf and is among the ten.
      // Refunded after it, the kettle comes on top and makes eleven; as it may have lain there
      // already, one message asks the shop to look.
      expect([stock(), messages('order.counted').length]).toEqual([left, when === 'after' ? 0 : 1]);
      expect(await changesAtRest()).toEqual([]);
      assertConsistent(shop.db);
    },
  );

  it('goes on past bad records, and reports each only once', async () => {
    const { shop, store, web, id, kettle, sync, rows, messages } = await sellingKettles();
    // A product with a negative price can't be taken in, and neither can the order in a foreign
    // currency. They stand before and between good records, which must come through.
    web.saveProduct({ name: 'Deposit back', regular_price: '-1.00' });
    web.placeOrder(kettle);
    const foreign = web.placeOrder(kettle, 1, { currency: 'EUR' });
    web.placeOrder(kettle);
    // The next pass is asked for while the first one runs.
    store.intercept = async () => {
      // The hook removes itself before it asks for another pass, so that the request is made once
      // and not with each answer of the store.
      store.intercept = null;
      await shop.call('woo.syncNow', { id, mode: 'incremental' });
    };
    for (const mode of ['full', 'incremental'] as const) await sync(mode);
    expect(rows('SELECT 1 FROM sales')).toHaveLength(2);
    // Two jobs have given up, one for the product and one for the order, and each is reported
    // once, though several passes went over the same records. Both good orders were booked.
    expect(messages('job.dead')).toHaveLength(2);
    expect(rows(`SELECT 1 FROM woo_events WHERE level <> 'info'`)).toHaveLength(2);
    const stopped = await shop.call('woo.jobs', { id, status: 'dead' });
    expect(stopped).toMatchObject([{ kind: 'pull_product' }, { kind: 'pull_order', remote_id: foreign.id }]);
    const notices = (await shop.call('notifications.list', {})).rows.filter(
      ({ level }) => level === 'warning',
    );
    expect(notices.map(({ title }) => title)).toEqual([
      'The online store could not be kept in step',
      'An online order could not be taken in',
    ]);

    // The order's currency is now the shop's, written in small letters. Retrying the stopped job
    // is enough to bring it in, without another pass.
    web.changeOrder(foreign.id, { currency: 'usd' });
    await shop.call('woo.retryJob', { job_id: stopped[1]!.id });
    await shop.app.woo.tick();
    expect(rows('SELECT 1 FROM sales')).toHaveLength(3);
  });

  it.each([
    { billing: { first_name: 'Ann', email: 'none' } },
    { total: '-5.00', fee_lines: [{ name: 'Given back', total: '-15.00' }] },
    { total: '25.00', total_tax: '2.00' },
    // What is left of a list out of which a plugin took an entry.
    { line_items: [null], refunds: [null] } as unknown as Partial<StoreOrder>,
  ])('books any order that the store has: %j', async (details) => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    // The odd details are written over a good order. The total of the result is what the store
    // charges, and the sale has to reach it even where the lines do not: 10.00 with a fee of
    // -15.00 is -5.00, and 25.00 leaves a gap that nothing explains.
    const { total } = Object.assign(web.placeOrder(kettle), details);
    await sync();
    expect(rows('SELECT total FROM sales')).toEqual([{ total: Number(total) * 100 }]);
    assertConsistent(shop.db);
  });

  it('loses no order when another one changes between two pages', async () => {
    const { store, web, kettle, sync, rows } = await sellingKettles();
    // 130 orders, ten seconds apart, are more than the store returns in one page, so reading them
    // takes at least two requests.
    const orders = Array.from({ length: 130 }, () => {
      web.passSeconds(10);
      return web.placeOrder(kettle);
    });
    let pages = 0;
    store.intercept = ({ path }) => {
      // Counts the requests for orders and acts at the second. The first order is changed just
      // then and may move within the list; the ones behind it shift by a place, and one of them
      // could slip into the page that was already read.
      if (path !== 'orders' || ++pages !== 2) return;
      web.passSeconds(60);
      web.changeOrder(orders[0]!.id, { status: 'completed' });
    };
    await sync();
    expect(rows('SELECT 1 FROM sales')).toHaveLength(130);
  });

  it('loses no order after one that a wrong clock of the store has dated ahead', async () => {
    const { shop, web, id, kettle, sync, rows } = await sellingKettles();
    // The store claims that this order was changed far in the future. If the till took that as the
    // point up to which it has read, the order placed next would lie before it and not be asked
    // for.
    web.placeOrder(kettle).date_modified_gmt = '2099-01-01T00:00:00';
    await sync();
    web.placeOrder(kettle);
    await sync();
    expect(rows('SELECT 1 FROM sales')).toHaveLength(2);
    // The cursor itself may be from then.
    const cursors = JSON.stringify({ orders_remote: '2098-01-01T00:00:00.000Z' });
    // Puts such a moment into the stored cursor itself, as though it had been taken over earlier.
    // The next pass has to notice that it can't be right and still find the new order.
    updateRow(shop.ctx(), 'woo_connections', id, { cursors_json: cursors }, false);
    web.placeOrder(kettle);
    await sync();
    expect(rows('SELECT 1 FROM sales')).toHaveLength(3);
  });

  it('does not book an order again when the store is connected anew', async () => {
    const { shop, web, id, kettle, sync, connect, stock, rows } = await sellingKettles();
    const order = web.placeOrder(kettle);
    await sync();
    await shop.call('woo.removeConnection', { id });
    const again = await connect();
    await sync('full', again.id);
    // A new connection to the same store knows its order and its product: one sale, nine kettles,
    // and no second kettle created in the store.
    expect([stock(), rows('SELECT 1 FROM sales').length, web.products.size]).toEqual([9, 1, 1]);
    // The refund comes in through the new connection and has to find the sale that the removed one
    // had booked.
    web.changeOrder(order.id, { status: 'refunded' });
    await sync('incremental', again.id);
    expect(stock()).toBe(10);
  });

  it.each([true, false])(
    'takes in what happened while the store was disconnected (a computer that syncs: %s)',
    async (syncs) => {
      vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00Z') });
      onTestFinished(() => void vi.useRealTimers());
      const { shop, web, id, kettle, sync, connect, stock } = await sellingKettles({
        import_orders_from: null,
      });
      // Whether a computer exchanges its database with others must make no difference to what it
      // finds after being connected again.
      await shop.call('settings.update', { modules: { sync: syncs } });
      const cancelled = web.placeOrder(kettle, 3);
      await sync();
      await shop.call('woo.removeConnection', { id });
      // Moves both clocks by a day, so that the changes in the store lie clearly between the
      // removal of the connection and the new one.
      const passDay = () => {
        vi.setSystemTime(Date.now() + 86_400_000);
        web.passSeconds(86_400);
      };
      passDay();
      web.placeOrder(kettle, 2);
      web.changeOrder(cancelled.id, { status: 'cancelled' });
      passDay();
      await sync('full', (await connect()).id);
      // The three kettles of the cancelled order are back and the two of the new one are gone: 10
      // - 2 = 8. No first day of import is given, so the new connection has to go back far enough
      // by itself.
      expect(stock()).toBe(8);
    },
  );
});

it('sends what another computer changed before the last pass, once that arrives', async () => {
  const { shops, settle, close } = await openSyncedShops(2, { modules: ['ecommerce'] });
  const [connected, other] = shops as [Shop, Shop];
  const store = await startFakeStore();
  // The sync engine of the connected computer is closed before the store that it talks to and the
  // shops, so no request is left running against a closed server.
  onTestFinished(async () => {
    await connected.app.woo.close();
    await Promise.all([store.close(), close()]);
  });
  const mug = { name: 'Mug', sku: 'MUG', cost_price: 100, selling_price: 1000 };
  for (const product of [mug, { ...mug, name: 'Cup', sku: 'CUP' }])
    await connected.call('products.save', product);
  await settle();
  installEngine(connected.app, store);
  const { id } = await connectStore(connected, connectionSettings(store.url, { customers: 'both' }));
  const sync = async () => {
    // Time passes in the store and the cup is saved there before each pass. There is then
    // something to read each time, and the point up to which the connection has read moves on.
    store.data.passSeconds(10);
    store.data.saveProduct({ id: store.data.bySku('CUP')?.id, name: 'Cup' });
    await connected.call('woo.syncNow', { id, mode: 'incremental' });
    await runDueJobs(connected.app);
  };
  // Three passes bring the connection to rest. What is changed afterwards on the other computer is
  // the only thing left to send.
  for (const _ of [1, 2, 3]) await sync();

  const theirs = other.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'MUG'`).get()!;
  await other.call('products.save', { ...mug, ...theirs, selling_price: 1500 });
  await other.call('products.save', { ...mug, name: 'Pot', sku: 'POT' });
  await other.call('customers.save', { name: 'Ann', email: 'ann@example.com' });
  // This pass runs after the other computer's changes but before they have arrived. By their own
  // time they are older than the pass, so a search for what has changed since would leave them
  // out.
  await sync();
  await settle();
  await sync();
  // After the exchange, the next pass sends them all the same: the new price, the new product, and
  // the customer. The connected computer has to go by when a change arrived and not by when it was
  // made.
  expect(['MUG', 'POT'].map((sku) => store.data.bySku(sku)?.regular_price)).toEqual(['15.00', '10.00']);
  expect([...store.data.customers.values()]).toMatchObject([{ email: 'ann@example.com' }]);
});

describe('customers and the online store', () => {
  it('travel both ways without an echo, and one that the store refuses stops nobody else', async () => {
    const { shop, store, web, sync, rows, changesAtRest } = await openConnectedShop({ customers: 'both' });
    await shop.call('customers.save', { name: 'A. Lee', email: 'Ann@Example.com', credit_limit: 5000 });
    await shop.call('customers.save', { name: 'Refused', email: 'no@example.com' });
    await shop.call('customers.save', { name: 'Bo van Dam', email: 'bo@example.com', phone: '555 0100' });
    // The store's customer has the same address as the first one at the till apart from capital
    // letters. The telephone number, in Arabic-Indic digits, is that of the third one.
    web.saveCustomer({ ...ANN, billing: { phone: '٥٥٥ ٠١٠٠', city: 'Lagos' } });
    store.intercept = ({ body }) => {
      if (body.email === 'no@example.com') throw new StoreRefusal(400, 'rest_invalid_param');
    };
    await sync('full');
    await sync();
    // The two records become one: name and city come from the store, and the credit limit of the
    // till is kept. The telephone number is not taken over.
    expect(rows(`SELECT * FROM customers WHERE email = 'ann@example.com'`)).toMatchObject([
      { name: 'Ann Lee', credit_limit: 5000, phone: null, address: 'Lagos' },
    ]);
    // The store gets the third customer with the name split after the first word. The one whom it
    // refuses is not there, but has not kept the third from being sent.
    expect([...web.customers.values()]).toMatchObject([ANN, { first_name: 'Bo', last_name: 'van Dam' }]);
    expect(await changesAtRest()).toEqual([]);
  });

  it.each([
    [{ first_name: 'Bo', last_name: 'Dam', company: 'Dam &amp; Sons' }, 'Bo Dam'],
    [{ first_name: '', last_name: null, company: 'Dam &amp; Sons' }, 'Dam & Sons'],
  ])('have the name to which they have bills sent: %j', async (billing, name) => {
    const { web, kettle, sync, rows } = await sellingKettles();
    const { id } = web.saveCustomer({ first_name: '', last_name: '', email: 'bo@example.com', billing });
    // One buyer has an account with the store but no name in it, the other is a guest. Both have
    // to get their name from the billing details.
    web.placeOrder(kettle, 1, { customer_id: id, billing: { ...billing, email: 'bo@example.com' } });
    web.placeOrder(kettle, 1, { billing: { ...billing, email: 'guest@example.com' } });
    await sync();
    // Without a first and last name the company's name is used, with its character entity turned
    // back into a plain sign.
    expect(rows('SELECT name FROM customers WHERE is_walk_in = 0')).toEqual([{ name }, { name }]);
  });

  it.each([true, false])(
    'are who they are at the till by name and telephone, with an account: %s',
    async (hasAccount) => {
      const { shop, web, kettle, sync, rows } = await sellingKettles();
      // The till knows these two by name and telephone, without an e-mail address. A match can
      // therefore not come from the address on the order.
      await shop.call('customers.save', { name: 'Ann Lee', phone: '0555 0100 22' });
      await shop.call('customers.save', { name: 'Bo Lee', phone: '0555 0100 33' });
      // The same number as the first customer's, written with a country code instead of the
      // leading zero and with other spaces. Name and number agree, so the debt belongs on the
      // existing account.
      const billing = { ...ANN, phone: '+234 555 010 022' };
      const customer_id = hasAccount ? web.saveCustomer({ ...ANN, billing }).id : 0;
      web.placeOrder(kettle, 1, { payment_method: 'cod', customer_id, billing });
      // Here the number is the second customer's but the name is not. That is not enough to take
      // them for one person, and a third record is opened, as the expected rows show.
      web.placeOrder(kettle, 1, { billing: { ...ANN, email: 'c@example.com', phone: '0555 0100 33' } });
      await sync();
      expect(
        rows('SELECT name, account_balance FROM customers WHERE is_walk_in = 0').map(Object.values),
      ).toEqual([
        ['Ann Lee', 1000],
        ['Bo Lee', 0],
        ['Ann Lee', 0],
      ]);
    },
  );

  it('opens no account for a guest, and updates an address that the store spells in its own way', async () => {
    const { shop, web, kettle, sync, rows, messages, settings, id } = await sellingKettles();
    web.placeOrder(kettle, 1, { billing: ANN });
    const zoe = web.saveCustomer({ first_name: 'Zoe', last_name: 'Kunde', email: 'Zoe.Kunde@example.com' });
    await sync('full');
    // From now on, customers are sent to the store as well. The guest was taken in at the till but
    // has no account there, and none may be opened because of the changed setting.
    const options = { ...settings.options, customers: 'both' } as const;
    await shop.call('woo.saveConnection', { ...settings, id, options });
    const [known] = rows(`SELECT id FROM customers WHERE name = 'Zoe Kunde'`);
    updateRow(shop.ctx(), 'customers', Number(known!.id), { phone: '555 0199' });
    await sync();
    expect(messages('job.dead')).toEqual([]);
    // The store still has its one customer. The new number arrives there and the address keeps the
    // store's capitals; had it been compared by its exact spelling, the till would have tried to
    // create a second one.
    expect([...web.customers.values()]).toMatchObject([
      { id: zoe.id, email: 'Zoe.Kunde@example.com', billing: { phone: '555 0199' } },
    ]);
  });

  it('keep what the store has changed when the till sends another detail', async () => {
    const { shop, web, sync, work, rows } = await openConnectedShop({ customers: 'both' });
    const { id } = web.saveCustomer({ ...ANN, billing: { phone: '555 0100' } });
    await sync('full');
    // The number is changed in the store and the till has not seen it yet when the name is changed
    // below.
    web.saveCustomer({ id, billing: { phone: '555 0199' } });
    // The till's change is a day later than the store's. A rule by which the newest record wins as
    // a whole would send the old number back and lose the new one.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 });
    onTestFinished(() => void vi.useRealTimers());
    const [ann] = rows('SELECT id FROM customers WHERE is_walk_in = 0');
    updateRow(shop.ctx(), 'customers', Number(ann!.id), { name: 'Ann Li' });
    await sync();
    await work();
    expect(rows('SELECT name, phone FROM customers WHERE is_walk_in = 0')).toEqual([
      { name: 'Ann Li', phone: '555 0199' },
    ]);
    // Both sides end with the till's new name and the store's new number, so the two records were
    // merged detail by detail.
    expect([...web.customers.values()]).toMatchObject([{ last_name: 'Li', billing: { phone: '555 0199' } }]);
  });

  it('a forgotten customer stays forgotten, and a new order is booked on a new record', async () => {
    const { shop, web, kettle, sync, rows } = await sellingKettles();
    const remote = web.saveCustomer(ANN);
    await sync('full');
    const id = Number(rows('SELECT id FROM customers WHERE is_walk_in = 0')[0]!.id);
    // This is how an erased customer looks at the till: the name replaced, the address gone and
    // the record marked as deleted. The store still has the person's details.
    updateRow(shop.ctx(), 'customers', id, { name: 'Erased', email: null, deleted_at: now() });
    await sync('full');
    // The full pass reads that customer again and must not write the name back into the erased
    // record or open a new one.
    expect(rows('SELECT name FROM customers WHERE is_walk_in = 0')).toEqual([{ name: 'Erased' }]);
    web.placeOrder(kettle, 1, { customer_id: remote.id });
    await sync();
    expect(rows('SELECT name FROM customers WHERE id = ?', id)).toEqual([{ name: 'Erased' }]);
    // An order does need somebody to belong to. It gets a record of its own, the next id after the
    // erased one, and the link to the store's customer no longer leads to the former.
    expect(rows('SELECT customer_id FROM sales')).toEqual([{ customer_id: id + 1 }]);
  });
});
