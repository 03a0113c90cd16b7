/*
 * Runs purchase receiving and returns to suppliers against a newly opened shop, and reads the
 * outcome in stock, costs, prices, batches, serial numbers and ledger. The buyer orders, receives
 * and sends back, while the till sells, refunds and reads stock, ledger and database values.
 * Quantities passed to the buyer are in the unit of the order line, often a case, and follow the
 * order of its lines; stock is read in pieces. Money is in the smallest coin, and ledger balances
 * are positive for debit and negative for credit. The consistency check after every test also
 * covers those with few expectations of their own.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { updateSettings } from '../settings/settings.ts';

let shop: Shop;
let buyer: Buyer;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['purchasing', 'suppliers', 'serials'] });
  buyer = buyerOf(shop);
  till = tillOf(shop);
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const productOf = ({ product_id }: { product_id: number }) => shop.call('products.get', { id: product_id });
const stockOf = ({ product_id }: { product_id: number }) => till.stock({ id: product_id });
/**
 * Keyed by batch number, so it suits only tests whose numbers differ: a second batch with the same
 * number would overwrite the first.
 */
const batches = () =>
  Object.fromEntries(
    shop.db
      .prepare<{ batch_no: string; quantity: number }>('SELECT batch_no, quantity FROM product_batches')
      .all()
      .map(({ batch_no, quantity }) => [batch_no, quantity]),
  );

// The freight of 320 is shared by value, 2400 to 800, so the cases bear 240 and the loose goods
// 80. Landed cost is 2640 / 24 = 110 a piece and 880 / 8 = 110. Tax is 7.5% of the 2400 for the
// cases, 180, and stays out of the cost.
it('receives an order in two deliveries, with freight in the cost and the tax set against sales tax', async () => {
  const cases = await buyer.product({ caseOf: 12, opening_stock: 24, cost_price: 90 });
  const loose = await buyer.product();
  const order = await buyer.order([
    { ...cases, quantity: 3, unit_cost: 1200, tax_rate: 7.5 },
    { ...loose, quantity: 8, unit_cost: 100 },
  ]);
  // The opening stock of 24 pieces may stand in Inventory already, so the check at the end looks
  // at what the deliveries add to it.
  const ledgerBefore = till.ledger()[1200] ?? 0;
  // Emptied so that the entities found below were queued by the delivery and not by the setup.
  shop.db.exec('DELETE FROM sync_queue');

  // The same delivery is sent twice under one key. A second booking would show as 72 pieces of the
  // first product instead of 48, and in a doubled balance.
  const delivery = { extra_costs: 320, request_key: 'delivery-1' };
  await buyer.receive(order, [2, 8], delivery);
  const first = await buyer.receive(order, [2, 8], delivery);
  expect(first).toMatchObject({ grn_number: 'GRN-000001', order: { status: 'partially_received' } });
  expect([stockOf(cases), stockOf(loose)]).toEqual([48, 8]);
  // 24 pieces at 1.10 landed join 24 at 0.90.
  expect([(await productOf(cases)).cost_price, (await productOf(loose)).cost_price]).toEqual([100, 110]);
  expect(buyer.balance(order)).toBe(2400 + 180 + 800 + 320);
  const queued = shop.db.prepare<{ entity: string }>('SELECT entity FROM sync_queue').all();
  expect(queued.map(({ entity }) => entity)).toEqual(
    expect.arrayContaining(['purchase_orders', 'goods_receipts', 'stock_movements', 'journal_entries']),
  );

  // The zero for the second line is dropped, and that line counts as complete from the first
  // delivery. One case adds 1200 to Inventory and 90 of tax, which makes 3520 + 1200 = 4720, 180 +
  // 90 = 270 and 3700 + 1290 = 4990.
  expect((await buyer.receive(order, [1, 0])).order.status).toBe('received');
  expect(till.ledger()).toMatchObject({ 1200: ledgerBefore + 4720, 2100: 270, 2000: -4990 });
  await expect(buyer.receive(order, [1])).rejects.toMatchObject({ code: 'invalid_status' });
});

// 0.416667 of a case of 12 is 5.000004 pieces, a little more than the 5 on the line. It has to
// count as exactly the rest, or the delivery would be refused as too much.
it('completes a line whose rest is no round part of a case', async () => {
  const goods = await buyer.product({ caseOf: 12 });
  const order = await buyer.order([{ ...goods, quantity: 0.416667, unit_cost: 1200 }]);
  shop.db.exec('UPDATE purchase_order_items SET quantity = 5');
  expect((await buyer.receive(order, [0.416667])).order.status).toBe('received');
  expect(stockOf(goods)).toBe(5);
});

// Parts of a case become whole pieces at 100 each: 1.42 × 12 = 17.04 is 17, 0.33 × 12 = 3.96 is 4
// and 1.08 × 12 = 12.96 is 13, which completes the 17. Sending back 0.42 × 12 = 5.04 takes 5 and
// leaves 12. Amounts follow the whole pieces, so 0.33 of a case costs 400 and not 396.
it('counts whole bottles, of which somebody orders, receives and returns a part of a case', async () => {
  const goods = await buyer.product({ caseOf: 12 });
  const order = await buyer.order([{ ...goods, quantity: 1.42, unit_cost: 1200 }]);
  expect(order).toMatchObject({ total: 1700, items: [{ quantity: 17 }] });
  await buyer.receive(order, [0.33]);
  expect([await stockOf(goods), buyer.balance(order)]).toEqual([4, 400]);
  expect((await buyer.receive(order, [1.08])).order.status).toBe('received');
  await buyer.sendBack(order, [0.42]);
  expect([await stockOf(goods), buyer.balance(order)]).toEqual([12, 1200]);
});

// The sale leaves stock at -5 and Inventory at -400, since its cost was taken at 80. Receiving 3
// at 100 still leaves -2 pieces, worth -200, and receiving 10 leaves 5, worth 500. In both cases
// the missing 100 for the five sold moves from Inventory to cost of sales, 400 + 100 = 500.
it.each([3, 10])('receives %i into stock that was oversold by 5, at what they cost', async (quantity) => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  await till.openShifts(['owner']);
  const goods = await buyer.product({ cost_price: 80 });
  const sold = { id: goods.product_id, name: 'Soap', selling_price: 200 };
  await till.sell([till.line(sold, 5)], [till.pay('cash', 1000)]);
  await buyer.receive(await buyer.order([{ ...goods, quantity, unit_cost: 100 }]), [quantity]);
  expect([stockOf(goods), (await productOf(goods)).cost_price]).toEqual([quantity - 5, 100]);
  // The five that were sold at 80 cost 100 too.
  expect(till.ledger()).toMatchObject({ 1200: (quantity - 5) * 100, 5000: 500 });
});

// A screw costs 1.4 or 1.6, which no whole coin can express. Four deliveries of 10,000 cost 14,000
// + 16,000 + 14,000 + 16,000 = 60,000, and once all 40,000 are sold exactly that must stand in
// cost of sales. The bolts cost 140 or 160 and stay in stock, 12 at an average of 150.
it('costs screws in all what was paid for them, though each is worth a part of a cent', async () => {
  await till.openShifts(['owner']);
  const screws = await buyer.product({ caseOf: 1000, cost_price: 0, selling_price: 5 });
  const bolts = await buyer.product({ cost_price: 0 });
  for (const unit_cost of [1400, 1600, 1400, 1600]) {
    const items = [
      { ...screws, quantity: 10, unit_cost },
      { ...bolts, quantity: 3, unit_cost: unit_cost / 10 },
    ];
    await buyer.receive(await buyer.order(items), [10, 3]);
    // Checked after each delivery too, because a rounding difference in one could be cancelled by
    // the next before the test ends.
    assertConsistent(shop.db);
  }
  // But for the first, each delivery has one entry of its own and one for all new average costs.
  expect(till.value('SELECT COUNT(*) FROM journal_entries')).toBe(7);
  const sold = { id: screws.product_id, name: 'Screw', selling_price: 5 };
  await till.sell([till.line(sold, 40_000)], [till.pay('cash', 200_000)]);
  expect(till.ledger()).toMatchObject({ 1200: 12 * 150, 5000: 60_000 });
});

// The 10 opening pieces and the 5 of the first order carry no variant, while the 10 of the second
// belong to size L, which has a cost of its own. The size is received first, so the plain pieces
// then arrive into a product that already holds stock of both kinds.
it('keeps Inventory at the stock’s cost when pieces of one product lie beside its sizes', async () => {
  const { product_id } = await buyer.product({ opening_stock: 10 });
  const plain = await buyer.order([{ product_id, quantity: 5, unit_cost: 700 }]);
  const saved = await shop.call('products.saveVariant', { product_id, name: 'L', cost_price: 300 });
  const large = await buyer.order([{ product_id, variant_id: saved[0]!.id, quantity: 10, unit_cost: 400 }]);
  for (const order of [large, plain]) {
    await buyer.receive(order, [order.items[0]!.quantity]);
    assertConsistent(shop.db);
  }
});

// The price follows the cost of this delivery and not the average with the 100 pieces in stock:
// (380 + 20) × 1.25 = 500. The second order names no rule, yet 800 × 1.25 = 1000 comes from the
// one kept with the product.
it('reprices from the landed cost by the line’s rule, which then stays with the product', async () => {
  const goods = await buyer.product({ opening_stock: 100 });
  const price_rule = { basis: 'markup', kind: 'percent', value: 25 } as const;
  await buyer.receive(await buyer.order([{ ...goods, quantity: 1, unit_cost: 380, price_rule }]), [1], {
    extra_costs: 20,
  });
  expect(await productOf(goods)).toMatchObject({ selling_price: 500, price_rule_value: 25 });
  await buyer.receive(await buyer.order([{ ...goods, quantity: 1, unit_cost: 800 }]), [1]);
  expect((await productOf(goods)).selling_price).toBe(1000);
});

// At 1400 a thousand, a piece costs 1.4 and a markup of 200% gives 4.2, so 4; a cost rounded to 1
// first would give 3. At 100 a thousand the result is 0.3, which rounds to 0, and the old price of
// 5 stays.
it.each([
  [1400, 4],
  // What rounds to nothing is no price.
  [100, 5],
])('prices screws by the exact cost of a piece, at %i for a thousand', async (unit_cost, price) => {
  const price_rule = { basis: 'markup', kind: 'percent', value: 200 } as const;
  const screws = await buyer.product({ caseOf: 1000, selling_price: 5 });
  await buyer.receive(await buyer.order([{ ...screws, quantity: 1, unit_cost, price_rule }]), [1]);
  expect((await productOf(screws)).selling_price).toBe(price);
});

/**
 * A null rule keeps the price as it is, while a rule left out lets the one stored with the product
 * apply.
 */
type Delivery = { unit_cost: number; extra_costs?: number; price_rule?: null };
// Markup is 25% with a floor of 450. A cost of 300 would give 375 and is lifted to 450; 800 gives
// 1000. Without a goods value there is nothing to price by, even if freight was paid, so 500
// stays.
it.each([
  ['a free sample', { unit_cost: 0 }, 500],
  ['a free sample with freight', { unit_cost: 0, extra_costs: 100 }, 500],
  ['a cheaper delivery', { unit_cost: 300 }, 450],
  ['a dearer delivery', { unit_cost: 800 }, 1000],
  ['a price that was to be kept', { unit_cost: 800, price_rule: null }, 500],
])('sets a sound price after %s, which a later edit keeps', async (_, delivery: Delivery, price) => {
  const { extra_costs, ...bought } = delivery;
  const price_rule = { basis: 'markup', kind: 'percent', value: 25 } as const;
  const oil = { name: 'Oil', cost_price: 400, selling_price: 500, minimum_price: 450, price_rule };
  const goods = await buyer.product({ ...oil, opening_stock: 10 });
  const order = await buyer.order([{ ...goods, quantity: 1, ...bought }]);
  const { repriced } = await buyer.receive(order, [1], { extra_costs });
  // A delivery that leaves the price at 500 must not report the product as repriced.
  expect(repriced).toEqual(price === 500 ? [] : [{ name: 'Oil', selling_price: price }]);
  const { id, cost_price, selling_price } = await productOf(goods);
  expect(selling_price).toBe(price);
  // The edit still sends the old price of 500 with the rule and the new average cost. After the
  // dearer delivery that average is about 436, which by the rule would give 545, yet saving must
  // keep the 1000 set by the delivery.
  const edited = { ...oil, id, cost_price, manufacturer: 'Mill' };
  expect(await shop.call('products.save', edited)).toMatchObject({ selling_price: price });
});

// By price these goods would weigh nothing. By stock cost they weigh 900 and 2 × 50 = 100, so the
// freight of 100 splits into 90 and 10. The latter falls on the two pieces of a case, which makes
// 5 each.
it('spreads the freight of free goods by what they are worth in stock', async () => {
  const goods = [
    await buyer.product({ cost_price: 900 }),
    await buyer.product({ cost_price: 50, caseOf: 2 }),
  ];
  const free = goods.map((one) => ({ ...one, quantity: 1, unit_cost: 0 }));
  await buyer.receive(await buyer.order(free), [1, 1], { extra_costs: 100 });
  expect(await Promise.all(goods.map(productOf))).toMatchObject([{ cost_price: 90 }, { cost_price: 5 }]);
  assertConsistent(shop.db);
});

// The warehouse is active when the order is placed and switched off before the delivery. Both the
// order and the stock must end up at the default one.
it('receives into the usual warehouse when the one ordered for was switched off', async () => {
  const warehouse_id = insertRow(shop.ctx(), 'warehouses', {
    code: 'BACK',
    name: 'Back store',
    is_active: 1,
  });
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 3, unit_cost: 100 }], { warehouse_id });
  updateRow(shop.ctx(), 'warehouses', warehouse_id, { is_active: 0 });
  expect((await buyer.receive(order, [3])).order.warehouse_id).toBe(shop.warehouseId);
  expect(till.value('SELECT warehouse_id FROM inventory_levels')).toBe(shop.warehouseId);
});

it('brings a product back that was deleted before its delivery, so that its stock is listed', async () => {
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 3, unit_cost: 100 }]);
  await shop.call('products.delete', { id: goods.product_id });
  await buyer.receive(order, [3]);
  expect((await shop.call('inventory.levels', {})).rows).toMatchObject([{ quantity: 3, value: 300 }]);
});

// Many of these deliveries start with a good line, so stock and documents may already be written
// when a later line fails. The dump must still match the one taken before.
it('refuses a bad delivery as a whole', async () => {
  const line = { quantity: 2, unit_cost: 100 };
  const order = await buyer.order([
    { ...(await buyer.product()), ...line },
    { ...(await buyer.product({ track_batches: true, track_expiry: true })), ...line },
    { ...(await buyer.product({ track_serials: true, caseOf: 2 })), ...line },
    { ...(await buyer.product({ track_batches: true })), ...line },
  ]);
  const foreign = await buyer.order([{ ...(await buyer.product()), ...line }]);
  // Either item alone fits the 2 ordered, but together they make 3. The second must be measured
  // against what the first left, 1.
  const twice = [1, 2].map((quantity) => ({ item_id: order.items[0]!.id, quantity }));
  const before = till.dump();
  // Where no batch number is given, the line that also tracks expiry asks for the date instead,
  // since its date can stand in for the number. A blank number counts as none. One case of 2 needs
  // two serial numbers, and A and a count as the same one.
  const cases: [Parameters<Buyer['receive']>[1], Parameters<Buyer['receive']>[2], string][] = [
    [[0, -1], {}, 'purchasing.enter_received_quantities'],
    [[2.001], {}, 'purchasing.cannot_receive_quantity_name_only'],
    [[], { items: twice }, 'purchasing.cannot_receive_quantity_name_only'],
    [[], { items: [{ item_id: foreign.items[0]!.id, quantity: 1 }] }, 'missing.purchase_order_item'],
    [[1], { received_on: addDays(today(), 3) }, 'purchasing.received_on_future'],
    [[1], { received_on: '2026-02-30' }, 'purchasing.received_on_future'],
    [[1, 0, 0, { quantity: 1, batch_no: ' ' }], {}, 'purchasing.batch_number_required_name'],
    [[1, 1], {}, 'purchasing.expiry_date_required_name'],
    [[1, { quantity: 1, batch_no: 'L1' }], {}, 'purchasing.expiry_date_required_name'],
    [[1, 0, { quantity: 1, serials: ['A'] }], {}, 'serials.input_name_tracked_serial_number_quantity'],
    [[1, 0, { quantity: 1, serials: ['A', 'a'] }], {}, 'serials.s_list_twice'],
  ];
  for (const [lines, fields, key] of cases) {
    await expect(buyer.receive(order, lines, fields)).rejects.toMatchObject({ key: `errors.${key}` });
  }
  expect(till.dump()).toEqual(before);
});

// The expiry date serves as batch number, so the first and third delivery share a batch of 4 + 2 =
// 6 and the second keeps its own 3.
it('keeps what expires by its date where nobody gives it a batch number', async () => {
  const milk = await buyer.product({ track_expiry: true });
  const order = await buyer.order([{ ...milk, quantity: 9, unit_cost: 90 }]);
  const [soon, later] = [addDays(today(), 1), addDays(today(), 8)];
  await buyer.receive(order, [{ quantity: 4, expiry_date: soon }]);
  await buyer.receive(order, [{ quantity: 3, expiry_date: later }]);
  await buyer.receive(order, [{ quantity: 2, expiry_date: soon }]);
  const { rows } = await shop.call('products.batches', { productId: milk.product_id });
  expect(rows.map(({ batch_no, expiry_date, quantity }) => [batch_no, expiry_date, quantity]).sort()).toEqual(
    [
      [soon, soon, 6],
      [later, later, 3],
    ],
  );
  assertConsistent(shop.db);
});

// The two phones are in stock and on record before their delivery is entered. The delivery must
// not count them again, so stock stays at 2 - 1 = 1, and A1 stays sold instead of becoming
// available.
it('takes the numbers of a delivery that somebody had typed as stock before, though one of its pieces is sold', async () => {
  await till.openShifts(['owner']);
  const phone = await till.product({ track_serials: true, opening_stock: 2 });
  await shop.call('serials.register', { product_id: phone.id, serials: ['A1', 'A2'] });
  await till.sell([till.line(phone, 1, { serials: ['A1'] })], [till.pay('cash', 1000)]);
  const line = { product_id: phone.id, quantity: 2, unit_cost: 600 };
  const receive = async (serials: string[]) =>
    buyer.receive(await buyer.order([line]), [{ quantity: 2, serials }], { before_count: true });
  await receive(['A1', 'A2']);
  expect(await shop.call('serials.available', { product_id: phone.id })).toMatchObject([{ serial: 'A2' }]);
  expect(till.stock(phone)).toBe(1);
  // The typed stock has been matched to its delivery by now, so a further delivery with A2 names a
  // phone that is here already.
  await expect(receive(['A2', 'A3'])).rejects.toThrow('A2 is already on record');
});

// The product still tracks serial numbers; switching off the module alone lifts the demand for
// them.
it('asks for no serial numbers while that module is off', async () => {
  const goods = await buyer.product({ track_serials: true });
  await shop.call('settings.update', { modules: { serials: false } });
  await buyer.receive(await buyer.order([{ ...goods, quantity: 1, unit_cost: 100 }]), [1]);
  expect(stockOf(goods)).toBe(1);
});

// Both variants arrive twice under L1. The second delivery must find the batch of its own variant,
// which gives two batches of 2 instead of one of 4 or four of 1.
it('keeps one lot of two variants in two batches, so that the till can sell both', async () => {
  const { product_id } = await buyer.product({ track_batches: true });
  await shop.call('products.saveVariant', { product_id, name: 'Red' });
  const variants = await shop.call('products.saveVariant', { product_id, name: 'Blue' });
  const order = await buyer.order(
    variants.map(({ id }) => ({ product_id, variant_id: id, quantity: 2, unit_cost: 100 })),
  );
  const lot = { quantity: 1, batch_no: 'L1' };
  await buyer.receive(order, [lot, lot]);
  await buyer.receive(order, [lot, lot]);
  expect(shop.db.prepare('SELECT variant_id, quantity FROM product_batches ORDER BY id').all()).toEqual(
    variants.map(({ id }) => ({ variant_id: id, quantity: 2 })),
  );
});

// The bill comes to 4 × 1200 + 6 × 1500 = 13,800, and 15,180 with 10% tax. A credit at the order's
// price would be 13,200 and leave 1980 owing for goods that are all gone.
it('credits what goes back at the price on the bill, which was not the order’s', async () => {
  const goods = await buyer.product({ caseOf: 12 });
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 1200, tax_rate: 10 }]);
  await buyer.receive(order, [4]);
  await buyer.receive(order, [{ quantity: 6, unit_cost: 1500 }]);
  const { summary } = await shop.call('suppliers.get', { id: order.supplier_id });
  expect([summary.received_value, buyer.balance(order)]).toEqual([13_800, 15_180]);
  await buyer.sendBack(order, [10]);
  expect([buyer.balance(order), stockOf(goods)]).toEqual([0, 0]);
});

// Received were 3000 of goods, 225 of tax and 500 of freight, 3725 together. A case goes back for
// 1000 + 75, so its freight stays owed. The line shows 83 a piece, yet its total comes from the
// case: 12 × 83 would give only 996 before tax.
it('returns a case at the order’s price, and no more than arrived', async () => {
  const goods = await buyer.product({ caseOf: 12, opening_stock: 100 });
  const order = await buyer.order([{ ...goods, quantity: 3, unit_cost: 1000, tax_rate: 7.5 }]);
  await buyer.receive(order, [3], { extra_costs: 500 });
  const { total, detail } = await buyer.sendBack(order, [1]);
  expect([total, buyer.balance(order), stockOf(goods)]).toEqual([1075, 3725 - 1075, 124]);
  expect(detail.items).toMatchObject([{ quantity: 12, unit_cost: 83, line_total: 1075 }]);
  expect(till.ledger()[2000]).toBe(-2650);

  // One return may name a product in two units. Of 36 pieces 24 are left; after 5 single ones 19
  // remain, which is 1.583333 of a case, while 2 cases would need 24.
  const { product_id } = goods;
  const pieces = { product_id, unit_id: (await productOf(goods)).unit_id, quantity: 5 };
  await expect(
    buyer.sendBack(order, [], { items: [pieces, { product_id, quantity: 2 }] }),
  ).rejects.toMatchObject({
    params: { returnable: '1.583333' },
  });
  // 1.583333 × 12 is 18.999996 and must count as 19, so that the line closes at exactly 36
  // returned.
  await buyer.sendBack(order, [], { items: [pieces, { product_id, quantity: 1.583333 }] });
  expect(await shop.call('purchasing.get', { id: order.id })).toMatchObject({
    status: 'received',
    items: [{ received_quantity: 36, returned_quantity: 36 }],
  });
  // The refused attempt has left no document behind.
  expect((await shop.call('purchasing.supplierReturns', { purchase_order_id: order.id })).total).toBe(2);
});

// The refund without restocking leaves the piece out of stock but known as written off. A plain
// return finds nothing to take, while one marked as written off credits the supplier and leaves
// stock at 0. With sale, refund, purchase and return undone in full, no account keeps a balance.
it('sends back what a customer had returned broken, which is out of stock already', async () => {
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 1, unit_cost: 100 }]);
  await buyer.receive(order, [1]);
  await till.openShifts(['owner']);
  const sold = await till.sell([till.line(await productOf(goods))], [till.pay('cash', 200)]);
  const wereWrittenOff = async () =>
    (await shop.call('purchasing.get', { id: order.id })).items[0]!.written_off;
  expect(await wereWrittenOff()).toBe(0);
  await till.refund(sold, [1], { restock: false });
  expect(await wereWrittenOff()).toBe(1);
  await expect(buyer.sendBack(order, [1])).rejects.toMatchObject({ code: 'insufficient_stock' });
  await buyer.sendBack(order, [1], { written_off: true });
  expect([buyer.balance(order), stockOf(goods)]).toEqual([0, 0]);
  expect(Object.values(till.ledger()).filter(Boolean)).toEqual([]);
});

// The reasons to refuse are a blank reason, a supplier who is not the order's, a product that does
// not match the order line it names, and 3 pieces where 2 are in stock. None may leave a trace.
it('refuses a bad return as a whole', async () => {
  const [cheap, dear] = [await buyer.product(), await buyer.product()];
  const order = await buyer.order([
    { ...cheap, quantity: 2, unit_cost: 10 },
    { ...dear, quantity: 2, unit_cost: 9000 },
  ]);
  await buyer.receive(order, [2, 2]);
  const other = await buyer.supplier();
  // The cheap product points at the line of the dear one, which would credit 9000 for goods bought
  // at 10.
  const onDearLine = {
    product_id: cheap.product_id,
    purchase_order_item_id: order.items[1]!.id,
    quantity: 1,
  };
  const before = till.dump();
  const cases: [Parameters<Buyer['sendBack']>[2], object][] = [
    [{ reason: ' ' }, { key: 'errors.purchasing.say_why_goods_going_back' }],
    [{ supplier_id: other }, { key: 'errors.purchasing.order_from_different_supplier' }],
    [{ items: [onDearLine] }, { key: 'errors.purchasing.product_name_not_po_number' }],
    [{ purchase_order_id: null, items: [{ ...cheap, quantity: 3 }] }, { code: 'insufficient_stock' }],
  ];
  for (const [fields, refusal] of cases)
    await expect(buyer.sendBack(order, [1], fields)).rejects.toMatchObject(refusal);
  expect(till.dump()).toEqual(before);
});

// The order brought A with 2 and B with 3, so returning 3 empties A and takes 1 from B, though OLD
// is older. Without an order the 6 come from OLD first, 5, and then 1 from B.
it('takes returned goods out of the batches of their own delivery first, expired or not', async () => {
  const goods = await buyer.product({ track_batches: true, track_expiry: true });
  const line = [{ ...goods, quantity: 5, unit_cost: 100 }];
  await buyer.receive(await buyer.order(line), [{ quantity: 5, batch_no: 'OLD', expiry_date: '2001-01-01' }]);
  const order = await buyer.order(line);
  await buyer.receive(order, [{ quantity: 2, batch_no: 'A', expiry_date: '2002-01-01' }]);
  await buyer.receive(order, [{ quantity: 3, batch_no: 'B', expiry_date: '2099-01-01' }]);
  await buyer.sendBack(order, [3]);
  expect(batches()).toEqual({ OLD: 5, A: 0, B: 2 });
  await buyer.sendBack(order, [], { purchase_order_id: null, items: [{ ...goods, quantity: 6 }] });
  expect(batches()).toEqual({ OLD: 0, A: 0, B: 1 });
});

it('marks as returned the serial numbers that were named, else those that came on the order', async () => {
  const goods = await buyer.product({ track_serials: true });
  const line = [{ ...goods, quantity: 2, unit_cost: 100 }];
  const order = await buyer.order(line);
  await buyer.receive(order, [{ quantity: 2, serials: ['A1', 'A2'] }]);
  await buyer.receive(await buyer.order(line), [{ quantity: 2, serials: ['B1', 'B2'] }]);
  // Joins the marked numbers into one string, so that a single comparison shows both which are
  // marked and that no others are.
  const returned = () =>
    till.value(`SELECT group_concat(serial) FROM product_serials WHERE status = 'returned_to_supplier'`);
  // No number is named, so one is picked from A1 and A2, which came on this order; B1 and B2 must
  // stay untouched.
  await buyer.sendBack(order, [1]);
  expect(returned()).toBe('A2');
  // Names the piece itself. A2 has left already and is refused, while A1 is still here.
  const faulty = (serial: string) =>
    buyer.sendBack(order, [], { items: [{ ...goods, quantity: 1, serials: [serial] }] });
  await expect(faulty('A2')).rejects.toMatchObject({ key: 'errors.serials.not_here' });
  await faulty('A1');
  expect(returned()).toBe('A1,A2');

  // The supplier repaired one of them.
  const repaired = async (serial: string) =>
    buyer.receive(await buyer.order([{ ...line[0]!, quantity: 1 }]), [{ quantity: 1, serials: [serial] }]);
  await repaired('A1');
  expect(returned()).toBe('A2');

  // So it did with one that a customer had brought back broken, and not with the one that another still has.
  await till.openShifts(['owner']);
  const phone = { id: goods.product_id, name: 'Phone', selling_price: 200 };
  // Both phones are sold, but only the first sale is kept, for its refund. B2 stays with its
  // customer and so cannot arrive again.
  const [broken] = [
    await till.sell([till.line(phone, 1, { serials: ['B1'] })], [till.pay('cash', 200)]),
    await till.sell([till.line(phone, 1, { serials: ['B2'] })], [till.pay('cash', 200)]),
  ];
  await till.refund(broken, [1], { restock: false });
  await repaired('B1');
  await expect(repaired('B2')).rejects.toMatchObject({ key: 'errors.serials.s_already_record_product' });
  // Coming back into stock must also cut the tie to the former sale and its warranty, or the next
  // buyer would inherit them.
  expect(await shop.call('serials.lookup', { serial: 'B1' })).toMatchObject([
    { status: 'in_stock', sale_id: null, warranty_until: null },
  ]);
});
