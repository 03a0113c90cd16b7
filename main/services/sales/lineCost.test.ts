/*
 * Sells, refunds, voids, counts and cancels goods in a restaurant shop, then compares what the
 * ledger, the reports and the shelves say about cost. The tests share the shop, its till and two
 * goods, which are built anew before each test, so stock and ledger start from the same figures.
 * Sales go through the till helper or, for orders that pass the kitchen, through the restaurant
 * helper. Results are read as stock levels per place, as ledger balances, or as the five figures
 * that must agree. A consistency check closes each test, so one can still fail after its own
 * expectations have held.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { whileClockStands } from '../../testing/standingClock.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { stockLevel } from '../inventory/movements.ts';
import { runReport } from '../reports/runReport.ts';
import { refundSale } from './refunds.ts';

/** What sold goods cost, in the ledger, the reports and the stock. */

let shop: Shop;
let till: Till;
let rice: Goods;
let salt: Goods;

// Each test starts with 10 of rice at 7 and 10 of salt at 3, so Inventory opens at 70 + 30 = 100.
// The expected figures below count down from there.
beforeEach(async () => {
  shop = openShop({ type: 'restaurant', modules: ['accounting', 'suppliers', 'purchasing'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
  // The recipes use parts such as 0.2 and 0.1, so both goods need a unit that allows decimals.
  const unit_id = till.value<number>(`SELECT id FROM units WHERE allow_decimal = 1`);
  rice = await till.product({ name: 'Rice', unit_id, cost_price: 7 });
  salt = await till.product({ name: 'Salt', unit_id, cost_price: 3 });
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Pays in cash exactly what the lines come to, so that no sale made this way leaves a debt.
 * Modifiers aren't added to the sum, which holds because the options made below cost 0.
 */
const sell = (...lines: ReturnType<Till['line']>[]) =>
  till.sell(lines, [
    till.pay(
      'cash',
      lines.reduce((sum, line) => sum + line.quantity * line.unit_price, 0),
    ),
  ]);

/** The only option of a new group, as the till sends it. */
async function option(group: string, name: string, { id }: Goods, ingredient_quantity: number, dish: Goods) {
  const options = [{ name, price: 0, ingredient_product_id: id, ingredient_quantity }];
  // The answer holds the groups, and the new one is looked up by its name. A test must therefore
  // not use one group name twice. The option id goes along with the modifier because the name
  // alone can't tell two options called the same apart.
  const groups = await shop.call('restaurant.saveModifierGroup', {
    name: group,
    min_select: 0,
    max_select: 1,
    free_quantity: 0,
    product_ids: [dish.id],
    options,
  });
  return { name, price: 0, option_id: groups.find((one) => one.name === group)!.options[0]!.id };
}

/**
 * Reads one truth from independent sources: Inventory and cost from the ledger, the stock valued
 * at the present cost price, the cost kept on sales that aren't voided, and today's product
 * report. An account without entries is absent from the ledger, hence the defaults of 0.
 */
const figures = () => {
  const report = runReport(shop.ctx(), 'sales_by_product', { from: today(), to: today() });
  const { 1200: inventory = 0, 5000: cost = 0 } = till.ledger();
  return {
    inventory,
    stock: till.value(
      'SELECT TOTAL(l.quantity * p.cost_price) FROM inventory_levels l JOIN products p ON p.id = l.product_id',
    ),
    cost,
    sales: till.value(`SELECT TOTAL(cost_total) FROM sales WHERE status <> 'voided'`),
    products: report.totals?.cost ?? 0,
  };
};

test('what is sold by the pinch costs in the ledger and in every report what the stock is worth less', async () => {
  const dish = await till.product({
    name: 'Risotto',
    product_type: 'composite',
    opening_stock: 0,
    bundle_items: [
      { component_product_id: rice.id, quantity: 0.2 },
      { component_product_id: salt.id, quantity: 0.1 },
    ],
  });
  const modifiers = [await option('Extra', 'Salt', salt, 0.1, dish)];
  // One portion takes 0.2 of rice and, with the extra, 0.2 of salt, worth 1.4 + 0.6 = 2. Sold one
  // at a time, the ten must still come to 20, though no ingredient costs a whole amount in any of
  // them.
  for (let sold = 0; sold < 10; sold++) await sell(till.line(dish, 1, { modifiers }));
  const { sale } = await sell(till.line(dish, 10));
  // Each half costs 3.5. Were both rounded up on their own, the ledger would book 8 for one unit
  // of rice that is worth 7.
  await sell(till.line(rice, 0.5));
  await sell(till.line(rice, 0.5));
  // 5 of rice at 7 and 3 of salt at 3.
  expect(figures()).toEqual({ inventory: 56, stock: 56, cost: 44, sales: 44, products: 44 });
  // The ten portions without the extra took 2 of rice and 1 of salt, so the void moves 14 + 3 = 17
  // from cost back to Inventory: 44 becomes 27, and 56 becomes 73.
  await till.voidSale(sale.id);
  expect(figures()).toEqual({ inventory: 73, stock: 73, cost: 27, sales: 27, products: 27 });
});

// Each case sells two, changes a product and only then takes the goods back. The refund has to
// follow what the sale took from stock, not what the changed product would take now.
test.each([
  ['an uncounted part costs more', { id: 'ham', cost_price: 130, track_stock: false }],
  ['an uncounted part is counted', { id: 'ham', cost_price: 100, track_stock: true }],
  ['it gets a recipe', { id: 'plain', cost_price: 150, product_type: 'composite' }],
  ['it is made in place of bought', { id: 'bought', cost_price: 150, product_type: 'composite' }],
] as const)('a dish that comes back after %s leaves Inventory at the stock', async (_, { id, ...change }) => {
  const ham = await till.product({ name: 'Ham', cost_price: 100, track_stock: false, opening_stock: 0 });
  const bundle_items = [rice, ham].map((part) => ({ component_product_id: part.id, quantity: 1 }));
  const sold = {
    ham: await till.product({ product_type: 'composite', opening_stock: 0, bundle_items }),
    plain: await till.product({ cost_price: 150, track_stock: false, opening_stock: 0 }),
    bought: await till.product({ cost_price: 150, opening_stock: 2 }),
  }[id];
  const sale = await sell(till.line(sold, 2));
  // In the ham cases the part changes and the dish stays as it was. In the others the sold product
  // itself becomes composite, which is why only those send a recipe along when saving.
  const { id: changed, name, selling_price } = id === 'ham' ? ham : sold;
  const fields = { ...change, name, selling_price, tax_rate_id: null };
  await shop.call('products.save', { ...fields, id: changed, ...(id !== 'ham' && { bundle_items }) });
  // Read after the product is saved, so that the difference shows the refund alone and nothing
  // that the change itself may have booked.
  const before = figures().inventory;
  await till.refund(sale, [1]);
  // The dish with ham brings back one rice worth 7. Its ham had no stock when it was sold, so it
  // adds nothing, even where it is counted by now. The other two products have no stock of their
  // own any more and add 0.
  expect(figures().inventory - before).toBe(id === 'ham' ? 7 : 0);
  // Its cost leaves the sales, and what had no stock is no longer made up for.
  await till.refund(sale, [1]);
  expect(till.ledger()[5000] ?? 0).toBe(0);
});

// Ten at 100 and ten at 200 make 20 worth 150 each. Selling the ten of the older batch costs 1500
// rather than 1000, and leaves 1500 of honey beside the 100 of rice and salt.
test('a batch that the cashier names costs what it was worth in stock, whatever it was bought at', async () => {
  const honey = await till.product({ cost_price: 100, opening_stock: 0, track_batches: true });
  const buyer = buyerOf(shop);
  for (const [batch_no, unit_cost] of Object.entries({ OLD: 100, NEW: 200 })) {
    const order = await buyer.order([{ product_id: honey.id, quantity: 10, unit_cost }], {
      warehouse_id: shop.warehouseId,
    });
    await buyer.receive(order, [{ quantity: 10, batch_no }]);
  }
  const batch_id = till.value<number>(`SELECT id FROM product_batches WHERE batch_no = 'OLD'`);
  await sell(till.line(honey, 10, { batch_id }));
  // With 10 of rice and salt.
  expect(figures()).toEqual({ inventory: 1600, stock: 1600, cost: 1500, sales: 1500, products: 1500 });
});

test('an option that comes back alone brings its own ingredient, not that of another group’s option of its name', async () => {
  const lunch = await till.product({ name: 'Lunch' });
  const muchRice = await option('Rice', 'Large', rice, 1, lunch);
  const muchSalt = await option('Seasoning', 'Large', salt, 1, lunch);
  // Both options are called Large, and each goes on a line of its own. The refund can thus bring
  // back the first line alone: rice returns to 10 while salt stays at 9.
  const sold = await sell(...[muchRice, muchSalt].map((one) => till.line(lunch, 1, { modifiers: [one] })));
  expect([till.stock(rice), till.stock(salt)]).toEqual([9, 9]);
  await till.refund(sold, [1, 0]);
  expect([till.stock(rice), till.stock(salt)]).toEqual([10, 9]);
});

test('an ingredient that comes back at a linked till is worth in stock what the main till had booked for it', async () => {
  const dish = await till.product({ name: 'Curry', track_stock: false, opening_stock: 0 });
  const modifiers = [await option('Extra', 'Rice', rice, 1, dish)];
  const { sale, items } = await sell(till.line(dish, 1, { modifiers }));
  expect(figures()).toMatchObject({ inventory: 93, stock: 93 });
  const returned = { sale_id: sale.id, items: [{ sale_item_id: items[0]!.id, quantity: 1 }] };
  // The service is called directly, because the test has to hand it a context with another device
  // id. Apart from that id, the refund works on the same database as the sale.
  refundSale(
    { ...shop.ctx(), deviceId: 'linked' },
    { ...returned, reason: 'Cold', authorized_by: till.personId('owner') },
  );
  expect(figures()).toMatchObject({ inventory: 100, stock: 100 });
});

// The kitchen gets 3 of the 10 rice and all the salt, so the start is 3 and 7 of rice, 10 and 0 of
// salt. A portion needs 2 of rice, and 1 of salt with the extra.
test('the ingredients of a dish are taken from the kitchen first, and come back to where they were taken', async () => {
  const dish = await till.product({
    name: 'Risotto',
    product_type: 'composite',
    opening_stock: 0,
    bundle_items: [{ component_product_id: rice.id, quantity: 2 }],
  });
  const modifiers = [await option('Extra', 'Salt', salt, 1, dish)];
  const kitchen = await till.workshop(
    { product_id: rice.id, quantity: 3 },
    { product_id: salt.id, quantity: 10 },
  );
  // One row for each ingredient, rice before salt, and in each row the kitchen before the shop.
  const held = () =>
    [rice, salt].map(({ id }) =>
      [kitchen, shop.warehouseId].map((place) => stockLevel(shop.ctx(), id, place)),
    );

  const first = await sell(till.line(dish, 1, { modifiers }));
  expect(held()).toEqual([
    [1, 7],
    [9, 0],
  ]);
  // The kitchen has 1 of the 2 rice that this portion needs. The shop has enough, so it gives both
  // and the 1 stays where it is: an amount isn't split while one place can give all of it.
  const second = await sell(till.line(dish));
  expect(held()).toEqual([
    [1, 5],
    [9, 0],
  ]);
  // Neither place has enough for three.
  const third = await sell(till.line(dish, 3, { modifiers }));
  // Three portions need 6 of rice, which is the 1 in the kitchen and the 5 in the shop together.
  // The 3 of salt still come from the kitchen alone.
  expect(held()).toEqual([
    [0, 0],
    [6, 0],
  ]);
  await expect(sell(till.line(dish))).rejects.toThrow('Rice');

  // Two of the three portions return 4 of rice and 2 of salt. All of it goes to the kitchen,
  // although the shop had given 5 of the 6 rice.
  await till.refund(third, [2]);
  expect(held()).toEqual([
    [4, 0],
    [8, 0],
  ]);
  // The second sale took its rice from the shop and gives 2 back there. The first took from the
  // kitchen, which goes from 4 to 6 of rice and from 8 to 9 of salt.
  await till.voidSale(second.sale.id);
  await till.voidSale(first.sale.id);
  expect(held()).toEqual([
    [6, 2],
    [9, 0],
  ]);
  // What is sold as it is comes from the shop alone.
  await expect(sell(till.line(salt))).rejects.toThrow('Salt');
  expect(figures()).toMatchObject({ inventory: 8 * 7 + 9 * 3, stock: 8 * 7 + 9 * 3 });
});

test('a combo takes what its dish is made of from the kitchen, and its bottle from the shop', async () => {
  const flour = await till.product({ name: 'Flour', selling_price: 0, opening_stock: 5 });
  // Also sold over the counter, but all of it lies in the kitchen today.
  const cheese = await till.product({ name: 'Cheese', opening_stock: 5 });
  const bottle = await till.product({ name: 'Cola' });
  // All the flour and cheese move to the kitchen, but only 4 of the 10 bottles. With bottles in
  // both places, the result shows which place the combo chose.
  const kitchen = await till.workshop(
    { product_id: flour.id, quantity: 5 },
    { product_id: cheese.id, quantity: 5 },
    { product_id: bottle.id, quantity: 4 },
  );
  const combo = await till.product({
    name: 'Pizza and cola',
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items: [flour, cheese, bottle].map(({ id }) => ({ component_product_id: id, quantity: 1 })),
  });
  await sell(till.line(combo, 2));
  const held = [flour, cheese, bottle].map(({ id }) =>
    [kitchen, shop.warehouseId].map((place) => stockLevel(shop.ctx(), id, place)),
  );
  // Two combos take 2 of flour and 2 of cheese from the kitchen. The bottles there stay at 4,
  // while those in the shop go from 6 to 4.
  expect(held).toEqual([
    [3, 0],
    [3, 0],
    [4, 4],
  ]);
});

test('steaks that lie in the kitchen are taken from there once their table has paid', async () => {
  const house = await restaurantOf(shop);
  const steak = await house.dish({ name: 'Steak', opening_stock: 3 });
  const kitchen = await till.workshop({ product_id: steak.id, quantity: 3 });
  const held = () => [kitchen, shop.warehouseId].map((place) => stockLevel(shop.ctx(), steak.id, place));
  // Two orders, so that one sale can be voided and the other refunded: both ways back have to end
  // in the kitchen, not in the shop.
  const [first, second] = [await house.cooking(null, steak), await house.cooking(null, steak)];
  const [kept, voided] = [await house.pay(first), await house.pay(second)];
  expect(held()).toEqual([1, 0]);
  await till.voidSale(voided.sale.id);
  // The refund asks for restocking outright. With it and the void, the one steak left in the
  // kitchen becomes three again.
  await till.refund(kept, [1], { restock: true });
  expect(held()).toEqual([3, 0]);
});

test('a table gets beer from the bar where it lies only there', async () => {
  const house = await restaurantOf(shop);
  const beer = await house.dish({ name: 'Wheat beer', opening_stock: 0 });
  const place = { code: 'BAR', name: 'Bar', branch_id: shop.branchId, is_active: true };
  // The new place also sells, and it holds the only 3 beers. The order names no place, so the sale
  // has to find the bar by itself and leave 2 there, without taking the shop below 0.
  await shop.call('inventory.saveWarehouse', { ...place, purpose: 'selling' });
  const bar = till.value(`SELECT id FROM warehouses WHERE code = 'BAR'`);
  const delivered = { product_id: beer.id, warehouse_id: bar, quantity: 3, reason: 'opening_stock' } as const;
  await shop.call('inventory.adjust', delivered);
  await house.pay(await house.cooking(null, beer));
  expect([bar, shop.warehouseId].map((place) => stockLevel(shop.ctx(), beer.id, place))).toEqual([2, 0]);
});

/** The cook counts while a table that had three portions hasn't paid. The shop keeps more rice than the kitchen. */
test.each([
  { applied: 'before they pay', counted: 1, lost: 0 },
  { applied: 'after they pay', counted: 1, lost: 0 },
  { applied: 'after they pay, from a list on paper', counted: 1, lost: 0 },
  { applied: 'before they pay', counted: 0, lost: 1 },
  { applied: 'before they pay', counted: 4, lost: -3, cooked: true },
])('rice that guests had is gone once: $counted of 4 counted, applied $applied', async (example) => {
  // The kitchen starts with 4 of rice and the dish takes 3, so finding 1 means no loss. Finding 0
  // loses one more, worth 7. Finding 4 after the dish was reported ready is a gain of 3, booked as
  // -21.
  const { applied, counted, lost, cooked } = example;
  const house = await restaurantOf(shop);
  const kitchen = await till.workshop({ product_id: rice.id, quantity: 4 });
  const bundle_items = [{ component_product_id: rice.id, quantity: 3 }];
  const dish = await house.dish({ product_type: 'composite', opening_stock: 0, bundle_items });
  const order = await house.cooking(await house.table('Window'), dish);
  // Otherwise a count that finds it all there shows that it still waits.
  if (cooked) await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status: 'ready' });
  const held = () => [kitchen, shop.warehouseId].map((place) => stockLevel(shop.ctx(), rice.id, place));

  const count = await shop.call('inventory.startCount', { kind: 'full', warehouse_id: kitchen });
  const line = count.items.find(({ product_id }) => product_id === rice.id)!;
  const countedAt = Date.now();
  // Tells the service how long ago the rice was counted. A list on paper is typed in after the
  // payment, and only its age shows that the count came before. The clock stands meanwhile, so
  // that the age still fits when the call reads the time.
  const type = () =>
    whileClockStands(() => {
      const items = [{ id: line.id, counted_quantity: counted, age: Date.now() - countedAt }];
      return shop.call('inventory.saveCountItems', { count_id: count.id, items });
    });
  const apply = () => shop.call('inventory.completeCount', { id: count.id });
  const onPaper = applied.endsWith('on paper');
  // The order of the steps is what the cases differ in: type, apply, pay; or type, pay, apply; or,
  // from paper, pay, type, apply. In all of them the payment must not take the 3 of rice from the
  // counted figure again.
  if (!onPaper) await type();
  if (applied === 'before they pay') await apply();
  const { sale } = await house.pay(order);
  if (onPaper) await type();
  if (applied !== 'before they pay') await apply();
  expect(held()).toEqual([counted, 6]);
  expect(till.ledger()[5100] ?? 0).toBe(lost * 7);

  // The void puts the rice back, and so the second bill takes it again.
  await till.voidSale(sale.id);
  await house.pay(order);
  expect(held()).toEqual([counted, 6]);
});

// Rice starts at 10, the dish takes 3, and each case has to end at 7. The counted figure tells
// whether the rice was gone by then: after 10 the payment or the kitchen still takes 3, after 7
// nothing more may leave.
test.each([
  { kitchen: 'gets it on the day', sent: 'after the count', counted: 10 },
  { kitchen: 'had its slip for days', sent: 'before the count', counted: 10 },
  { kitchen: 'works without slips', sent: 'never', counted: 10 },
  { kitchen: 'had made it by then without a slip', sent: 'never', counted: 7 },
  { kitchen: 'says so only once it is counted', sent: 'before the count', counted: 7 },
])(
  'rice for a party is used up once though it was ordered before a count, and the kitchen $kitchen',
  async (example) => {
    const { sent, counted } = example;
    const house = await restaurantOf(shop);
    const bundle_items = [{ component_product_id: rice.id, quantity: 3 }];
    const dish = await house.dish({ product_type: 'composite', opening_stock: 0, bundle_items });
    const order = await house.open(null, dish);
    if (sent === 'before the count') await house.send(order);
    await shop.call('inventory.adjust', {
      product_id: rice.id,
      quantity: counted,
      set_to: true,
      reason: 'adjustment',
    });
    if (sent === 'after the count') await house.send(order);
    // An order that was never sent has no ticket. Those cases skip the kitchen, and the payment
    // alone has to settle the rice.
    const [ticket] = await shop.call('kds.tickets');
    if (ticket) await shop.call('kds.setStatus', { ticket_id: ticket.id, status: 'ready' });
    await house.pay(order);
    expect(till.stock(rice)).toBe(7);
  },
);

test.each([
  { counted: 10, when: 'before the kitchen makes it' },
  { counted: 7, when: 'once it is made' },
])(
  'rice of a lunch that was paid first leaves the stock once, also if it is counted $when',
  async ({ counted }) => {
    const house = await restaurantOf(shop);
    const bundle_items = [{ component_product_id: rice.id, quantity: 3 }];
    const dish = await house.dish({ product_type: 'composite', opening_stock: 0, bundle_items });
    const order = await house.cooking(null, dish);
    await house.pay(order);
    const count = { product_id: rice.id, quantity: counted, set_to: true, reason: 'adjustment' } as const;
    await shop.call('inventory.adjust', count);
    // The ticket goes back to new before it is ready, as when somebody taps the wrong button.
    // Passing through the states more than once must not take the rice twice.
    for (const status of ['preparing', 'new', 'ready'] as const)
      await shop.call('kds.setStatus', { ticket_id: order.tickets[0]!.id, status });
    expect(till.stock(rice)).toBe(7);
    // The three rice cost 21 and stand as cost of the sale. No entry on 5100 may remain, or the
    // count would have booked as lost what the lunch used.
    expect(till.posted()).toEqual({ 1000: 1000, 1200: -21, 4000: -1000, 5000: 21 });
  },
);

/** Rice costs 7. Its dish takes 3 of it, and its option one more. */
test.each([
  { cancelled: 'before anybody cooks it', cooked: 'new', made: undefined, lost: 0 },
  { cancelled: 'once it is being cooked', cooked: 'preparing', made: undefined, lost: 4 },
  { cancelled: 'once it is eaten, on a kitchen that works from paper', cooked: 'new', made: true, lost: 4 },
  { cancelled: 'though the display was touched by mistake', cooked: 'ready', made: false, lost: 0 },
] as const)('a dish that is cancelled $cancelled has used up $lost of its rice', async (example) => {
  const { cooked, made, lost } = example;
  const house = await restaurantOf(shop);
  const kitchen = await till.workshop({ product_id: rice.id, quantity: 10 });
  const bundle_items = [{ component_product_id: rice.id, quantity: 3 }];
  const dish = await house.dish({ product_type: 'composite', opening_stock: 0, bundle_items });
  const more = { name: 'More rice', price: 100, ingredient_product_id: rice.id, ingredient_quantity: 1 };
  await shop.call('restaurant.saveModifierGroup', { name: 'Size', options: [more], product_ids: [dish.id] });
  const ordered = { dish, quantity: 1, modifiers: [{ name: 'More rice', price: 100 }] };
  // Orders the dish anew for each way of cancelling. The ticket is looked up by its order, since
  // the one from an earlier round may still be listed.
  const cook = async () => {
    const order = await house.cooking(null, ordered);
    const ticket = (await shop.call('kds.tickets')).find(({ order_id }) => order_id === order.id)!;
    await shop.call('kds.setStatus', { ticket_id: ticket.id, status: cooked });
    return { order_id: order.id, item_id: order.items[0]!.id };
  };
  const held = () => stockLevel(shop.ctx(), rice.id, kitchen);

  const { item_id } = await cook();
  // What the staff say about the dish goes before what the display shows: true uses up the rice on
  // a new ticket, and false spares it on one that is ready. Left undefined, the ticket's state
  // decides.
  await shop.call('restaurant.updateItem', { item_id, cancel: true, made });
  expect(held()).toBe(10 - lost);
  const { order_id, ...line } = await cook();
  // Cancelling a whole order takes a list of the dishes that were made. An empty list says that
  // none was, which isn't the same as leaving it undefined.
  const dishes = made === undefined ? undefined : made ? [line.item_id] : [];
  await shop.call('restaurant.setStatus', { order_id, status: 'cancelled', made: dishes });
  expect(held()).toBe(10 - 2 * lost);
  // Two lost dishes of 4 rice each come to 8 × 7 = 56, booked on 5100 and not as cost of sales,
  // because nothing was sold. Where nothing is lost, nothing may be posted at all.
  expect(till.posted()).toEqual(lost ? { 1200: -2 * lost * 7, 5100: 2 * lost * 7 } : {});
});

test('beer that a table had before a dearer delivery and a count leaves the ledger at what the stock is worth', async () => {
  const house = await restaurantOf(shop);
  const beer = await house.dish({ name: 'Wheat beer', cost_price: 100, opening_stock: 5 });
  const order = await house.cooking(null, { dish: beer, quantity: 2 });
  const buyer = buyerOf(shop);
  await buyer.receive(await buyer.order([{ product_id: beer.id, quantity: 5, unit_cost: 900 }]), [5]);
  // Five and five delivered, less the two on the table, make 8. The payment afterwards must leave
  // the 8 alone, and the prices of 100 and 900 are far enough apart to show a cost taken at the
  // wrong moment.
  const counted = { product_id: beer.id, quantity: 8, set_to: true, reason: 'adjustment' } as const;
  await shop.call('inventory.adjust', counted);
  await house.pay(order);
  expect(till.stock(beer)).toBe(8);
});

test('what is cooked before its delivery is entered is missing in the kitchen, not in the shop for good', async () => {
  await shop.call('settings.update', { pos: { allow_negative_stock: true } });
  const flour = await till.product({ name: 'Flour', selling_price: 0, opening_stock: 0 });
  // The kitchen gets only salt, so it exists but has never held flour. The missing flour still has
  // to be booked there, at -1, while the shop stays at 0.
  const kitchen = await till.workshop({ product_id: salt.id, quantity: 1 });
  const bundle_items = [{ component_product_id: flour.id, quantity: 1 }];
  await sell(till.line(await till.product({ product_type: 'composite', opening_stock: 0, bundle_items })));
  expect([kitchen, shop.warehouseId].map((place) => stockLevel(shop.ctx(), flour.id, place))).toEqual([
    -1, 0,
  ]);
});
