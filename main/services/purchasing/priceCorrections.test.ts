/*
 * Checks what happens when the price of delivered goods is corrected, or a later bill or credit
 * comes for them: the supplier's balance, the cost of the goods, the ledger and the reports all
 * have to agree afterwards. Most tests order, receive and often sell goods in a fresh shop, then
 * correct the price and compare the figures with sums worked out by hand. Money is in whole
 * hundredths, so 1200 is 12.00, and in the ledger a debt to suppliers stands below 0 under account
 * 2000. Tests about two computers open a pair of their own, leave the shared shop alone and close
 * the pair themselves.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { openTwoComputers } from '../../testing/twoComputers.ts';
import { workshopOf } from '../../testing/workshop.ts';
import { runReport } from '../reports/runReport.ts';

let shop: Shop;
let buyer: Buyer;
let till: Till;
beforeEach(async () => {
  shop = openShop({ type: 'bakery', modules: ['accounting', 'purchasing', 'suppliers', 'production'] });
  buyer = buyerOf(shop);
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
// Runs after each test, so a test whose own expectations hold can still fail here when the books
// of the shop don't add up. The check needs the open database, so it comes before the close.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * `before` and `sold` count pieces, `price` is what the 100 pieces were billed at and `right` what
 * they should have cost. `moved` pieces leave through the workshop helper, and `typed` is a cost
 * that somebody enters by hand on the product. A step whose figure is left out or 0 is skipped.
 */
type Story = {
  before?: number;
  price?: number;
  sold?: number;
  moved?: number;
  typed?: number;
  right?: number;
};

/** So many pieces at 10.00 are there before 100 more come in at the price. Then some are sold, and the price is corrected. */
async function corrected({ before = 0, price = 1200, sold = 0, moved, typed, right = 1000 }: Story) {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: before });
  const order = await buyer.order([{ product_id: goods.id, quantity: 100, unit_cost: price }]);
  await buyer.receive(order, [100]);
  // The cash handed over is exactly the selling price of 20.00 for each piece, so no change or
  // debt gets into the ledger.
  if (sold) await till.sell([till.line(goods, sold)], [till.pay('cash', sold * 2000)]);
  if (moved) await till.workshop({ product_id: goods.id, quantity: moved });
  const { id, name, selling_price } = goods;
  // This happens after the sale and before the correction. The order matters: a typed cost
  // revalues the pieces that are still in stock, and the correction then has to leave them alone.
  if (typed) await shop.call('products.save', { id, name, selling_price, cost_price: typed });
  await correct(order, right);
  return { goods, order };
}

/**
 * Corrects the first item of an order. Without a delivery the new price holds for all that came in
 * on the order; with the id of one, the earlier deliveries keep theirs.
 */
const correct = (
  order: { id: number; items: { id: number }[] },
  unit_cost: number,
  goods_receipt_id: number | null = null,
) =>
  shop.call('purchasing.correctPrices', {
    purchase_order_id: order.id,
    goods_receipt_id,
    reason: 'Credit note 4711',
    items: [{ item_id: order.items[0]!.id, unit_cost }],
  });
const costOf = ({ id }: { id: number }) => till.value('SELECT cost_price FROM products WHERE id = ?', id);

// The 100 pieces were billed at 120,000 and should have cost 100,000, so 20,000 comes off. With 60
// sold, 60 x 200 = 12,000 of that lowers the cost of sales from 72,000 to 60,000, and the rest
// lowers the stock. With a typed cost the 40 pieces left are at 1000 already, so the whole 20,000
// comes off the sales: 72,000 - 20,000 = 52,000. With 100 older pieces the average was 1100, and
// the correction brings it back to 1000.
test.each<[string, Story, { cost: number; sales: number; losses?: number; owed?: number }]>([
  ['comes off the goods in stock', {}, { cost: 1000, sales: 0 }],
  ['comes off the cost of what was sold too', { sold: 60 }, { cost: 1000, sales: 60_000 }],
  ['counts when all is sold', { sold: 100 }, { cost: 1000, sales: 100_000 }],
  ['keeps to the average cost', { before: 100, sold: 100 }, { cost: 1000, sales: 100_000 }],
  ['follows the goods to another warehouse', { sold: 60, moved: 40 }, { cost: 1000, sales: 60_000 }],
  // The owner has noticed it, which wrote 40 x 2.00 off the stock.
  ['leaves a typed cost', { sold: 60, typed: 1000 }, { cost: 1000, sales: 52_000, losses: 8000 }],
  [
    'may raise the price',
    { price: 1000, sold: 60, right: 1200 },
    { cost: 1200, sales: 72_000, owed: 120_000 },
  ],
])('a corrected price %s', async (_, story, { cost, sales, losses, owed = 100_000 }) => {
  const { goods, order } = await corrected(story);
  expect([costOf(goods), buyer.balance(order)]).toEqual([cost, owed]);
  // An account without a balance is missing from the ledger. Sales therefore fall back to 0, while
  // losses stay undefined on both sides where a case names none.
  const { 5000: soldAt = 0, 5100: lost, 2000: payables } = till.ledger();
  expect([soldAt, lost, payables]).toEqual([sales, losses, -owed]);
});

// 1200 with no tax is the same money as 1000 and 20 % tax. The correction so changes nothing in
// the debt of 60 x 1200 = 72,000, but splits it anew: 10,000 for the 10 pieces in stock, 50,000
// for the 50 sold and 12,000 of tax.
test('a delivery that was entered with its tax in the price comes right though most of it is sold', async () => {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const order = await buyer.order([{ product_id: goods.id, quantity: 100, unit_cost: 1200 }]);
  await buyer.receive(order, [60]);
  await till.sell([till.line(goods, 50)], [till.pay('cash', 100_000)]);
  const taxes = () =>
    runReport(shop.ctx(), 'purchase_tax').rows.map(({ tax_rate, taxable, tax }) => [tax_rate, taxable, tax]);
  // Takes a price, a tax rate or both. What is left out stays as it was corrected last, which the
  // later steps rely on.
  const fix = (right: { unit_cost?: number; tax_rate?: number }) =>
    shop.call('purchasing.correctPrices', {
      purchase_order_id: order.id,
      reason: 'Invoice 12',
      items: [{ item_id: order.items[0]!.id, ...right }],
    });
  expect((await fix({ unit_cost: 1000, tax_rate: 20 })).total).toBe(0);
  expect([costOf(goods), buyer.balance(order)]).toEqual([1000, 72_000]);
  expect(till.ledger()).toMatchObject({ 1200: 10_000, 2000: -72_000, 2100: 12_000, 5000: 50_000 });
  // The rate of 0 keeps its row with nothing in it, since the delivery was first booked there and
  // then taken out again.
  expect(taxes()).toEqual([
    [20, 60_000, 12_000],
    [0, 0, 0],
  ]);

  // What goes back has the right tax, and so has a price that is corrected again, and the next order.
  await buyer.sendBack(order, [10]);
  expect(buyer.balance(order)).toBe(60_000);
  expect(await shop.call('purchasing.lastOrders', { product_ids: [goods.id] })).toMatchObject([
    { tax_rate: 20 },
  ]);
  expect(await shop.call('purchasing.reorderSuggestions')).toMatchObject([{ unit_cost: 1000, tax_rate: 20 }]);
  await fix({ unit_cost: 900 });
  // 50 pieces are left after 10 went back: 50 x 900 = 45,000, with 9000 of tax. At 10 % the debt
  // below becomes 45,000 + 4500 = 49,500.
  expect(taxes()[0]).toEqual([20, 45_000, 9000]);
  await fix({ tax_rate: 10 });
  expect(buyer.balance(order)).toBe(49_500);

  // So has the rest of the order, and what the supplier waives of it all.
  await buyer.receive(order, [40]);
  // The other 40 pieces come in at the corrected price and rate without either being entered
  // again: 40 x 990 = 39,600.
  expect(buyer.balance(order)).toBe(49_500 + 39_600);
  expect(taxes()).toEqual([
    [20, 0, 0],
    [10, 81_000, 8100],
    [0, 0, 0],
  ]);
  const { supplier_id } = order;
  // The payment settles the whole debt, 49,500 + 39,600 = 89,100. All of it was taxed at 10 %, so
  // the 1100 that is waived is 1000 of goods and 100 of tax, and the report falls from 81,000 to
  // 80,000. With no payment method the money comes from account 1010 and needs no drawer.
  await shop.call('suppliers.pay', { supplier_id, amount: 89_100, discount: 1100, from_drawer: false });
  expect(taxes()[1]).toEqual([10, 80_000, 8000]);
});

const sell = (goods: Goods, quantity: number) =>
  till.sell([till.line(goods, quantity)], [till.pay('cash', quantity * goods.selling_price)]);

// The 40 pieces leave at 1200 and come back at 1200, after a cheaper delivery has lowered the
// average to 960. In the end 100 x 1000 + 40 x 600 = 124,000 lies in 140 pieces, which is 886
// rounded. Taking the wrong delivery back must remove just its own 600,000, or the old average
// would not return.
test('goods that came back before their price was corrected keep their cost when a wrong delivery goes back', async () => {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const receive = async (quantity: number, unit_cost: number) =>
    buyer.receive(await buyer.order([{ product_id: goods.id, quantity, unit_cost }]), [quantity]);
  const { order, grn_id } = await receive(100, 1200);
  const sold = await sell(goods, 40);
  await receive(40, 600);
  await till.refund(sold, [40]);
  await correct(order, 1000, grn_id);
  expect(costOf(goods)).toBe(886);
  const wrong = await receive(10, 60_000);
  await buyer.sendBack(wrong.order, [10]);
  expect(costOf(goods)).toBe(886);
});

/** Each takes 40 of 100 pieces away, and returns what brings them back. */
const WAYS_BACK: [string, (goods: Goods) => Promise<() => Promise<unknown>>][] = [
  [
    'a customer returns',
    async (goods) => {
      const sold = await sell(goods, 40);
      return () => till.refund(sold, [40]);
    },
  ],
  [
    'a void brings back',
    async (goods) => {
      const { sale } = await sell(goods, 40);
      return () => till.voidSale(sale.id);
    },
  ],
  [
    'were on their way to another warehouse',
    async ({ id: product_id }) => {
      // A transfer that is dispatched and not yet received has left the first warehouse without
      // reaching the second, so a correction in between finds these 40 pieces in neither.
      // Receiving them puts them into the cellar, and the cost of the product has to come out the
      // same.
      const to_warehouse_id = stockKeeperOf(shop).addWarehouse('Cellar');
      const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id };
      const items = [{ product_id, quantity: 40 }];
      const { id } = await shop.call('inventory.saveTransfer', { ...places, items });
      await shop.call('inventory.dispatchTransfer', { id });
      return () => shop.call('inventory.receiveTransfer', { id });
    },
  ],
  [
    'a batch had too much of',
    async ({ id }) => {
      const workshop = workshopOf(shop);
      const bread = await workshop.style('Bread');
      // One bread takes 4 pieces of the goods, so a batch of 10 takes 40. The return then gives
      // all 40 back, and the batch is left with no material.
      await workshop.bill(bread, [[id, 4]]);
      const batch = await workshop.plan(bread, { One: 10 });
      await workshop.advance(batch);
      return () => workshop.move(batch, 'return', id, 40);
    },
  ],
];
// Pairs each way back with both orders of events, which makes 8 cases. The words say when the
// correction comes: `meanwhile` is while the goods are away, `afterwards` is once they are back.
test.each(
  WAYS_BACK.flatMap(([way, take]) => [['meanwhile', way, take] as const, ['afterwards', way, take] as const]),
)('a price that is corrected %s holds for goods that %s', async (when, _, take) => {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const order = await buyer.order([{ product_id: goods.id, quantity: 100, unit_cost: 10_000 }]);
  await buyer.receive(order, [100]);
  const bringBack = await take(goods);
  // The goods in stock have cost less on average by then than those that left.
  const line = { product_id: goods.id, quantity: 100, unit_cost: 1000 };
  // The order names the shop's own warehouse, as one of the ways back has added a second. With 60
  // pieces left at 10,000 and 100 new ones at 1000 the average is 4375, so goods that came back at
  // today's average instead of their own cost would spoil the sum.
  await buyer.receive(await buyer.order([line], { warehouse_id: shop.warehouseId }), [100]);
  if (when === 'afterwards') await bringBack();
  await correct(order, 1000);
  if (when === 'meanwhile') await bringBack();
  expect(costOf(goods)).toBe(1000);
  // Both deliveries end at 100 x 1000. The ledger is compared as a whole, so a rest on sales,
  // cash, losses or work in progress would fail the test too.
  expect(till.ledger()).toEqual({ 1200: 200_000, 2000: -200_000 });
});

it('reaches what was made of the goods, what is made of that, and what is still being made', async () => {
  const flour = await till.product({ name: 'Flour', cost_price: 0, opening_stock: 0 });
  const workshop = workshopOf(shop);
  const bread = await workshop.style('Bread', { selling_price: 2000, track_batches: true });
  const toast = await workshop.style('Toast');
  await workshop.bill(bread, [[flour.id, 1]], { overhead_percent: 10 });
  await workshop.bill(toast, [[bread, 2]], { overhead_percent: 10 });
  // Stops short of completing the batch. The caller decides when the pieces come into stock, which
  // lets one batch stay open across the correction.
  const begin = async (style: number, pieces: number) => {
    const batch = await workshop.plan(style, { One: pieces });
    return workshop.advance(batch, 'finishing');
  };
  const order = await buyer.order([{ product_id: flour.id, quantity: 100, unit_cost: 10_000 }]);
  await buyer.receive(order, [100]);
  await workshop.complete(await begin(bread, 20));
  await workshop.complete(await begin(toast, 5));
  const sold = await sell({ id: bread, name: 'Bread', selling_price: 2000 }, 4);
  // These 30 breads have taken their flour at the wrong price and are finished after the
  // correction. Their cost has to change while they are still being made.
  const open = await begin(bread, 30);

  await correct(order, 1000);
  // The overhead is a share of what the material costs.
  expect([flour.id, bread, toast].map((id) => costOf({ id }))).toEqual([1000, 1100, 2420]);
  expect(till.value('SELECT cost_price FROM product_batches')).toBe(1100);
  await workshop.complete(open);
  await till.refund(sold, [4]);
  // A bread is 1000 of flour and 10 % overhead, 1100. A toast is two breads and 10 %, 2200 + 220 =
  // 2420. Finishing the open batch and taking back sold breads must not move either.
  expect([bread, toast].map((id) => costOf({ id }))).toEqual([1100, 2420]);
  // Of 100 flour, 20 and 30 went into bread. Of 50 breads, 10 went into toast, and the 4 that were
  // sold are back, so 40 are left. The stock of 106,100 is above the debt of 100,000 by the
  // overhead: 50 x 100 for bread and 5 x 220 for toast.
  const stock = 50 * 1000 + 40 * 1100 + 5 * 2420;
  expect(till.ledger()).toMatchObject({ 1200: stock, 2000: -100_000 });
});

it('shows in the cost of batches, in the trace of what was sold and in the history of prices', async () => {
  const goods = await till.product({ selling_price: 2000, opening_stock: 0, track_batches: true });
  const order = await buyer.order([{ product_id: goods.id, quantity: 10, unit_cost: 10_000 }]);
  await buyer.receive(order, [{ quantity: 10, batch_no: 'L1' }]);
  await sell(goods, 2);
  await correct(order, 1000);
  expect(till.value('SELECT cost_price FROM product_batches')).toBe(1000);
  // Two pieces sold at 2000 that now cost 1000 leave 2000 of profit. The history below has to
  // forget the wrong 10,000 as well, or it would still be the highest price.
  expect(runReport(shop.ctx(), 'item_trace', {}).rows).toMatchObject([
    { purchase_price: 1000, profit: 2000 },
  ]);
  const { summary } = await shop.call('materials.priceHistory', { product_id: goods.id });
  expect(summary).toMatchObject({ highest: 1000, last: 1000 });
});

it('holds for what goes back and is ordered next, and is taken back by correcting it again', async () => {
  const { goods, order } = await corrected({ sold: 60 });
  await buyer.sendBack(order, [10]);
  expect(buyer.balance(order)).toBe(90_000);
  const last = () => shop.call('purchasing.lastOrders', { product_ids: [goods.id] });
  expect(await last()).toMatchObject([{ unit_cost: 1000 }]);
  // A price that equals the present one is refused, so that a correction always changes something.
  await expect(correct(order, 1000)).rejects.toMatchObject({ key: 'errors.purchasing.enter_right_price' });

  await correct(order, 1200);
  // Setting the old price again takes the correction back for the 90 pieces that are left: 90 x
  // 1200 = 108,000. Neither the pieces that went back nor the credit of the first correction may
  // show as paid.
  expect([costOf(goods), buyer.balance(order)]).toEqual([1200, 108_000]);
  expect(await last()).toMatchObject([{ unit_cost: 1200 }]);
  expect(await shop.call('purchasing.get', { id: order.id })).toMatchObject({ owed: 108_000, paid: 0 });
});

it('holds for the rest of the order, whose own bill may differ again', async () => {
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 100, unit_cost: 1200 }]);
  await buyer.receive(order, [50]);
  await correct(order, 1000);
  // No price is given, so the 30 pieces come in at the corrected 1000. The next 20 have a bill of
  // their own at 1200 and add 24,000.
  await buyer.receive(order, [30]);
  expect([buyer.balance(order), costOf({ id: goods.product_id })]).toEqual([80_000, 1000]);
  await buyer.receive(order, [{ quantity: 20, unit_cost: 1200 }]);
  expect(buyer.balance(order)).toBe(104_000);
  // Correcting the whole order to 1000 passes over the 80 pieces that are at that price already.
  // The last 20 change, which takes 20 x 200 = 4000 off the debt.
  await correct(order, 1000);
  expect([buyer.balance(order), costOf({ id: goods.product_id })]).toEqual([100_000, 1000]);
  const last = await shop.call('purchasing.lastOrders', { product_ids: [goods.product_id] });
  expect(last).toMatchObject([{ unit_cost: 1000 }]);
});

it('corrects the price of one delivery, and that of the next ones', async () => {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const order = await buyer.order([{ product_id: goods.id, quantity: 120, unit_cost: 1000 }]);
  await buyer.receive(order, [50]);
  const { sale } = await sell(goods, 50);
  const { grn_id } = await buyer.receive(order, [50]);
  // The first 50 pieces were sold before the second delivery came, and their cost of 50,000 must
  // stay. The debt is 50,000 + 50 x 1300 = 115,000, and the 65,000 is all in stock.
  await correct(order, 1300, grn_id);
  expect([costOf(goods), buyer.balance(order)]).toEqual([1300, 115_000]);
  expect(till.ledger()).toMatchObject({ 1200: 65_000, 5000: 50_000 });
  expect((await shop.call('purchasing.get', { id: order.id })).delivered).toMatchObject([
    { billed_in_unit: 1000 },
    { billed_in_unit: 1300 },
  ]);

  await buyer.receive(order, [20]);
  expect([costOf(goods), buyer.balance(order)]).toEqual([1300, 141_000]);
  const last = await shop.call('purchasing.lastOrders', { product_ids: [goods.id] });
  expect(last).toMatchObject([{ unit_cost: 1300 }]);

  // Without a delivery the correction reaches all three, at 1000, 1300 and 1300 until now: 120 x
  // 1100 = 132,000. The voided sale brings its 50 pieces back at 1100 too, though they were sold
  // at a cost of 1000.
  await correct(order, 1100);
  await till.voidSale(sale.id);
  expect([costOf(goods), buyer.balance(order)]).toEqual([1100, 132_000]);
  expect(till.ledger()).toEqual({ 1200: 132_000, 2000: -132_000 });
  await expect(correct(order, 1100, grn_id)).rejects.toMatchObject({
    key: 'errors.purchasing.enter_right_price',
  });
});

// The later delivery is corrected first and the earlier one second. The cost still stays at 5500,
// because the order of the deliveries counts and not that of the corrections. Without stock the
// whole 5500 + 4000 goes to account 5200.
it('is what goods without stock cost from now on, if they came last', async () => {
  const { product_id } = await buyer.product({ track_stock: false });
  const order = await buyer.order([{ product_id, quantity: 2, unit_cost: 5000 }]);
  const first = await buyer.receive(order, [1]);
  const last = await buyer.receive(order, [1]);
  await correct(order, 5500, last.grn_id);
  await correct(order, 4000, first.grn_id);
  expect([costOf({ id: product_id }), till.ledger()]).toEqual([5500, { 2000: -9500, 5200: 9500 }]);
});

it('spreads a later bill over the delivery that it is for', async () => {
  const goods = await till.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const order = await buyer.order([{ product_id: goods.id, quantity: 100, unit_cost: 1000 }]);
  await buyer.receive(order, [50]);
  await sell(goods, 50);
  const { grn_id } = await buyer.receive(order, [50]);
  const bill = { purchase_order_id: order.id, supplier_id: order.supplier_id, reason: 'Waybill 88' };
  // The 10,000 is spread over the 50 pieces of this delivery, 200 each, and makes them 1200. The
  // 50 that were sold from the first one keep their cost of 50,000.
  await shop.call('purchasing.addCosts', { ...bill, goods_receipt_id: grn_id, amount: 10_000 });
  expect([costOf(goods), till.ledger()]).toMatchObject([1200, { 1200: 60_000, 5000: 50_000 }]);

  await sell(goods, 1);
  expect(runReport(shop.ctx(), 'purchase_sale', {}).rows).toMatchObject([{ bought: 100, spent: 110_000 }]);
  // A later bill is kept in the table of supplier returns with a total below 0, as the SQL for
  // what is owed shows. The report of what went back has to leave it out.
  expect(runReport(shop.ctx(), 'supplier_returns', {}).rows).toEqual([]);
  expect(runReport(shop.ctx(), 'item_trace', {}).rows).toMatchObject([
    { purchase_price: 1200, profit: 800 },
    { purchase_price: 1000, profit: 50_000 },
  ]);
});

it('reports what screws cost that are cheaper than the smallest coin, with their freight', async () => {
  const [screws, boards] = [await buyer.product({ caseOf: 200 }), await buyer.product()];
  const order = await buyer.order([
    { ...screws, quantity: 5, unit_cost: 500, tax_rate: 10 },
    { ...boards, quantity: 1, unit_cost: 7500 },
  ]);
  // The freight of 100 is shared by value: 2500 of screws bear 25 and 7500 of boards bear 75. The
  // tax on the screws is no part of what was spent.
  await buyer.receive(order, [5, 1], { extra_costs: 100 });
  expect(runReport(shop.ctx(), 'purchase_sale', {}).rows).toMatchObject([{ spent: 7575 }, { spent: 2525 }]);
  await sell({ id: screws.product_id, name: 'Screws', selling_price: 200 }, 400);
  // One of the 1000 screws costs 2.525, shown as 3. The profit is reckoned before rounding: 400 x
  // 200 - 1010 = 78,990, where the rounded price would give 78,800.
  expect(runReport(shop.ctx(), 'item_trace', {}).rows).toMatchObject([{ purchase_price: 3, profit: 78_990 }]);
});

it('credits cases with their tax, and what was paid already comes back or pays the next delivery', async () => {
  const box = await buyer.product({ caseOf: 12 });
  const order = await buyer.order([{ ...box, quantity: 3, unit_cost: 1000, tax_rate: 10 }]);
  await buyer.receive(order, [3]);
  const { supplier_id } = order;
  await shop.call('suppliers.pay', { supplier_id, amount: 3300 });
  // Three cases at 900 with 10 % tax are 2970, and 3300 was paid. The 330 too much turns the
  // balance below 0, which is also the most that the supplier may pay back.
  await correct(order, 900);
  expect(await shop.call('suppliers.get', { id: supplier_id })).toMatchObject({
    balance: -330,
    most_refund: 330,
    items: [{ last_unit_cost: 900, spent: 2700 }],
    summary: { received_value: 2700 },
  });
  const { rows } = runReport(shop.ctx(), 'contact_statement', { supplierId: supplier_id });
  expect(rows).toMatchObject([{}, {}, { kind: 'Price correction', settled: 330, balance: -330 }]);
});

it('adds a carrier’s later bill to what the goods cost, and owes it to the carrier', async () => {
  const { goods, order } = await corrected({ sold: 60, price: 1000, right: 900 });
  const carrier = await buyer.supplier('Carrier');
  const bill = { purchase_order_id: order.id, supplier_id: carrier, reason: 'Waybill 88', tax_rate: 10 };
  await shop.call('purchasing.addCosts', { ...bill, amount: 20_000 });
  // The carrier's 20,000 is 200 for each of 100 pieces and lifts their cost from 900 to 1100, also
  // for the 60 sold. The supplier is still owed 90,000, and the carrier gets the bill with its
  // tax, 22,000.
  expect([costOf(goods), buyer.balance(order), buyer.balance({ supplier_id: carrier })]).toEqual([
    1100, 90_000, 22_000,
  ]);
  expect(till.ledger()).toMatchObject({ 1200: 44_000, 2000: -112_000, 5000: 66_000 });
  expect(await shop.call('purchasing.get', { id: order.id })).toMatchObject({ owed: 90_000, paid: 0 });
  expect(runReport(shop.ctx(), 'purchase_tax', {}).rows[0]).toMatchObject({ taxable: 20_000, tax: 2000 });
  expect(runReport(shop.ctx(), 'payables', {}).totals).toMatchObject({ balance_due: 112_000 });
  expect(runReport(shop.ctx(), 'payables', { supplierId: carrier }).rows).toMatchObject([
    { supplier_name: 'Carrier', delivered_value: 22_000, balance_due: 22_000 },
  ]);
  await buyer.sendBack(order, [10]);
  // The supplier credits their own price, 10 x 900, and not the freight, which was never paid to
  // them.
  expect(buyer.balance(order)).toBe(81_000);

  // The same bill with its amount below 0 is a credit note. It takes the freight and its tax back
  // out, so the goods cost 900 again and nothing is owed to the carrier.
  await shop.call('purchasing.addCosts', { ...bill, amount: -20_000 });
  expect([costOf(goods), buyer.balance({ supplier_id: carrier })]).toEqual([900, 0]);
  const { rows } = runReport(shop.ctx(), 'contact_statement', { supplierId: carrier });
  expect(rows).toMatchObject([
    { kind: 'Later bill', reference: expect.stringMatching(/^SRN-\d+ · Waybill 88$/), balance: 22_000 },
    { kind: 'Credit note', balance: 0 },
  ]);
});

it('counts what went back as neither bought nor paid for, also where a price is corrected after that', async () => {
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 1000, tax_rate: 10 }]);
  await buyer.receive(order, [10]);
  await buyer.sendBack(order, [4]);
  await correct(order, 900);
  expect(buyer.balance(order)).toBe(6 * 990);
  expect(runReport(shop.ctx(), 'purchase_sale', {}).rows).toMatchObject([{ bought: 6, spent: 5400 }]);
});

it('takes a supplier’s credit for what was missing when goods went back', async () => {
  const goods = await buyer.product();
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 1200, tax_rate: 10 }]);
  await buyer.receive(order, [10]);
  const line = { ...goods, purchase_order_item_id: order.items[0]!.id, quantity: 10, unit_cost: 1000 };
  // The goods were billed at 1200 and the supplier credits 1000, so 10 x 200 is written off as a
  // loss and still owed with its tax. The credit of 2000 that follows finds no goods in stock to
  // lower and goes to the cost of sales. Debt and tax end at 0 and drop out of the ledger.
  await buyer.sendBack(order, [], { items: [line] });
  const { id: purchase_order_id, supplier_id } = order;
  const credit = { purchase_order_id, supplier_id, reason: 'Credit note 4712', amount: -2000, tax_rate: 10 };
  await shop.call('purchasing.addCosts', credit);
  expect(till.ledger()).toEqual({ 5000: -2000, 5100: 2000 });
});

it('moves a selling price that follows the cost of the latest delivery', async () => {
  const goods = await buyer.product();
  const price_rule = { basis: 'markup', kind: 'percent', value: 50 } as const;
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 200, price_rule }]);
  await buyer.receive(order, [10], { extra_costs: 100 });
  // The freight is 10 for each piece, so the cost is 310 and half as much again makes 465. Once a
  // later delivery has come in, correcting the first one must leave the selling price alone.
  expect(await correct(order, 300)).toMatchObject({ repriced: [{ selling_price: 465 }] });
  await buyer.receive(await buyer.order([{ ...goods, quantity: 10, unit_cost: 400 }]), [10]);
  expect(await correct(order, 200)).toMatchObject({ repriced: [] });
});

it('moves that price back once a wrong delivery has gone back', async () => {
  const goods = await buyer.product();
  const price_rule = { basis: 'markup', kind: 'percent', value: 50 } as const;
  await buyer.receive(await buyer.order([{ ...goods, quantity: 10, unit_cost: 200, price_rule }]), [10]);
  const wrong = await buyer.order([{ ...goods, quantity: 5, unit_cost: 9000 }]);
  expect(await buyer.receive(wrong, [5])).toMatchObject({ repriced: [{ selling_price: 13_500 }] });
  expect(await buyer.sendBack(wrong, [5])).toMatchObject({ repriced: [{ selling_price: 300 }] });
});

it('moves it by the rule that the goods have by now, and not by that of their order', async () => {
  const goods = await buyer.product();
  const price_rule = { basis: 'markup', kind: 'percent', value: 50 } as const;
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 200, price_rule }]);
  await buyer.receive(order, [10]);
  // Changes the rule of the product while the order keeps its 50 %. The price of 300 is then
  // doubled to 600, where the rule of the order would give 450.
  shop.db.exec('UPDATE products SET price_rule_value = 100');
  expect(await correct(order, 300)).toMatchObject({ repriced: [{ selling_price: 600 }] });
  const wrong = await buyer.order([{ ...goods, quantity: 5, unit_cost: 9000 }]);
  await buyer.receive(wrong, [5]);
  expect(await buyer.sendBack(wrong, [5])).toMatchObject({ repriced: [{ selling_price: 600 }] });
});

it('moves an order that was entered for the wrong supplier, with its debt, on every computer', async () => {
  const apart = await openTwoComputers();
  const [first, second] = apart.computers;
  const goods = await apart.tills[0].product({ cost_price: 1200, opening_stock: 0 });
  const order = await buyerOf(first).order([{ product_id: goods.id, quantity: 10, unit_cost: 100 }]);
  await buyerOf(first).receive(order, [10]);
  await buyerOf(first).sendBack(order, [1]);
  const right = await buyerOf(first).supplier('Right');
  await apart.business.settle();
  await first.call('purchasing.changeSupplier', { id: order.id, supplier_id: right });
  // The other one pays the wrong supplier before it hears of that.
  const wrong = tillOf(second).value(`SELECT id FROM suppliers WHERE name <> 'Right'`);
  await second.call('suppliers.pay', { supplier_id: wrong, amount: 300 });
  const figures = `SELECT s.name, s.balance, (SELECT balance FROM suppliers WHERE name <> 'Right') AS other
    FROM purchase_orders o JOIN suppliers s ON s.id = o.supplier_id`;
  // The debt of 9 x 100 goes to the right supplier with the order. The payment names no order, so
  // it stays with the supplier who got the money and leaves 300 of credit there.
  expect(await apart.afterSync(figures)).toEqual({ name: 'Right', balance: 900, other: -300 });
  apart.business.close();
});

it('counts once where two computers read one credit note, and each knows the new cost', async () => {
  const apart = await openTwoComputers();
  const [first, second] = apart.computers;
  const goods = await apart.tills[0].product({ cost_price: 1200, opening_stock: 0 });
  const order = await buyerOf(first).order([{ product_id: goods.id, quantity: 100, unit_cost: 1200 }]);
  await buyerOf(first).receive(order, [100]);
  await apart.business.settle();
  for (const computer of [first, second]) {
    // Ids are looked up on the computer that uses them, as a row may have another id on each.
    const id = tillOf(computer).value('SELECT id FROM purchase_orders');
    const { items } = await computer.call('purchasing.get', { id });
    await computer.call('purchasing.correctPrices', {
      ...{ purchase_order_id: id, reason: 'Credit note 4711' },
      items: [{ item_id: items[0]!.id, unit_cost: 1000 }],
    });
  }
  const figures = `SELECT balance, (SELECT cost_price FROM products) AS cost,
    (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS inventory FROM suppliers`;
  // Both corrections take off 20,000 before the computers have heard of each other. Counted twice,
  // they would leave 80,000 of debt and stock instead of 100,000.
  expect(await apart.afterSync(figures)).toEqual({ balance: 100_000, cost: 1000, inventory: 100_000 });
  apart.business.close();
});

it.each<[string, number, number]>([
  ['some', 4, 0],
  ['all, some of them twice', 4, 8],
])('knows what is left of a delivery booked twice, when %s went back', async (_, here, there) => {
  const apart = await openTwoComputers();
  const [first, second] = apart.computers;
  const goods = await apart.tills[0].product({ cost_price: 1000, opening_stock: 0 });
  const order = await buyerOf(first).order([{ product_id: goods.id, quantity: 10, unit_cost: 1000 }]);
  await apart.business.settle();
  await buyerOf(first).receive(order, [10]);
  await buyerOf(first).sendBack(order, [here]);
  const id = tillOf(second).value<number>('SELECT id FROM purchase_orders');
  const same = await second.call('purchasing.get', { id });
  await buyerOf(second).receive(same, [10]);
  if (there) await buyerOf(second).sendBack(same, [there]);
  await apart.business.settle();
  const { delivered } = await first.call('purchasing.get', { id: order.id });
  // The delivery that both computers booked counts as 10 pieces and not 20. In the second case 4
  // and 8 went back, more than ever came, so the figure stops at 10.
  expect(delivered).toMatchObject([{ received_quantity: 10, returned_quantity: Math.min(10, here + there) }]);
  apart.business.close();
});

it('holds on every computer for goods that come back to another one', async () => {
  const apart = await openTwoComputers();
  const [first, second] = apart.computers;
  const [there, here] = apart.tills;
  const goods = await there.product({ cost_price: 1000, selling_price: 2000, opening_stock: 0 });
  const order = await buyerOf(first).order([{ product_id: goods.id, quantity: 10, unit_cost: 10_000 }]);
  await buyerOf(first).receive(order, [10]);
  await there.sell([there.line(goods, 4)], [there.pay('cash', 8000)]);
  await first.call('purchasing.correctPrices', {
    ...{ purchase_order_id: order.id, reason: 'Credit note 4711' },
    items: [{ item_id: order.items[0]!.id, unit_cost: 1000 }],
  });
  await apart.business.settle();
  // The second computer takes back a sale that was booked at the wrong cost. The 4 pieces have to
  // return at 1000, for 10 x 1000 in all; at the old 10,000 the stock would be 6000 + 40,000.
  await here.voidSale(tillOf(second).value('SELECT id FROM sales'));
  const figures = `SELECT cost_price AS cost,
    (SELECT SUM(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS inventory FROM products`;
  expect(await apart.afterSync(figures)).toEqual({ cost: 1000, inventory: 10_000 });
  apart.business.close();
});
