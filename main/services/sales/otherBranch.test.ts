/*
 * Runs two shops with a database each, enters something on one computer and checks what both make
 * of it afterwards: stock, batches, serials, tax, ledger and drawers. Each test starts with
 * openBranches, which fills the shared business, first, mall and tills that the helpers read. What
 * one computer enters reaches the other at business.settle(), so the places of those calls decide
 * who knows what. Ids belong to one database, which is why records are found again on the other
 * computer by uuid, receipt number, code or name.
 */
import { afterEach, expect, test } from 'vitest';
import type { BusinessType } from '../../../shared/business/businessTypes.ts';

import { assertConsistent } from '../../testing/consistency.ts';
import type { Shop, ShopPerson } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { type Goods, type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { refundSale } from './refunds.ts';

/** What customers buy in one branch and bring back to another, which has a computer of its own. */

let business: SyncedShops;
/**
 * Both are undefined until openBranches has run, hence the exclamation marks wherever they are
 * used.
 */
let [first, mall]: Shop[] = [];
/**
 * Index 0 is the till of the first branch and index 1 that of the mall, in the order of
 * business.shops.
 */
let tills: [Till, Till];

/**
 * The mall's warehouse under the id that it has in the given shop's own database.
 */
const store = (shop: Shop) =>
  tillOf(shop).value(
    `SELECT id FROM warehouses WHERE branch_id = (SELECT id FROM branches WHERE code = 'MALL')`,
  );
/**
 * TOTAL gives 0 where there is no row at all, while SUM would give NULL. Rounding to six places
 * keeps sums of fractions comparable with whole numbers.
 */
const stockAtMall = (goods: string) =>
  tillOf(mall!).value(
    `SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels
     WHERE product_id = (SELECT id FROM products WHERE name = ?) AND warehouse_id = ?`,
    goods,
    store(mall!),
  );

/**
 * Leaves the owner with an open shift in the first branch and the manager with one at the mall.
 * The mall is created on the first computer only and has to travel before anybody can work there.
 */
async function openBranches(type: BusinessType): Promise<void> {
  business = await openSyncedShops(2, { type, modules: ['multi_branch', 'serials'] });
  [first, mall] = business.shops;
  tills = [tillOf(first!), tillOf(mall!)];
  const branches = await first!.call('branches.save', { name: 'Mall', code: 'mall' });
  await first!.call('users.save', {
    id: tills[0].personId('manager'),
    username: 'manager',
    full_name: 'Musa Manager',
    role_codes: ['manager'],
    branch_ids: [branches.find(({ name }) => name === 'Mall')!.id],
  });
  await tills[0].openShifts(['owner']);
  // Ids that differ from those of the first branch's computer.
  await tills[1].product({ name: 'Wine' });
  // The branch and the manager's right to work in it were entered on the first computer, so the
  // mall's shift can only be opened after this.
  await business.settle();
  await tills[1].openShifts(['manager']);
}
afterEach(() => business.close());

/** Sells three pieces in the first branch, of which two come back at the mall, one after the other. */
async function bringBackToMall(goods: Goods, fields: Partial<Line> = {}, price = 1000): Promise<void> {
  // The price is that of one piece with its options, since it only serves to pay the exact total:
  // three burgers at 1200 are paid with 3600.
  const line = tills[0].line(goods, 3, fields);
  const { sale } = await tills[0].sell([line], [tills[0].pay('cash', 3 * price)]);
  await business.settle();
  const id = tills[1].value<number>('SELECT id FROM sales WHERE receipt_no = ?', sale.receipt_no);
  // The sale has a single line, so its id is enough to find it.
  const sale_item_id = tills[1].value<number>('SELECT id FROM sale_items WHERE sale_id = ?', id);
  // Two refunds of one piece each, with no exchange in between, have to add up like one of two
  // pieces. The third piece stays with the customer.
  for (let piece = 0; piece < 2; piece++) {
    const items = [{ sale_item_id, quantity: 1 }];
    const authorized_by = tills[1].personId('manager');
    await mall!.call(
      'sales.refund',
      { sale_id: id, items, reason: 'Cold', authorized_by },
      { as: 'manager' },
    );
  }
  await business.settle();
  for (const { db } of business.shops) assertConsistent(db);
}

test('they are in stock where they were brought, with what their options had used up', async () => {
  await openBranches('restaurant');
  const burger = await tills[0].product({ name: 'Burger' });
  const cheese = await tills[0].product({ name: 'Cheese' });
  // Each burger with this option takes two pieces of cheese out of stock, so three sold burgers
  // use six.
  const uses = { ingredient_product_id: cheese.id, ingredient_quantity: 2 };
  const options = [{ name: 'Extra cheese', price: 200, ...uses }];
  await first!.call('restaurant.saveModifierGroup', { name: 'Extras', options, product_ids: [burger.id] });

  await bringBackToMall(burger, { modifiers: [{ name: 'Extra cheese', price: 200 }] }, 1200);
  // Two burgers came back, and with them 2 × 2 = 4 pieces of cheese.
  expect([stockAtMall('Burger'), stockAtMall('Cheese')]).toEqual([2, 4]);
  // The first till's figures include what now lies at the mall. Both goods start with 10: 10 - 3 +
  // 2 = 9 burgers, and 10 - 6 + 4 = 8 pieces of cheese.
  expect([tills[0].stock(burger), tills[0].stock(cheese)]).toEqual([9, 8]);
});

test('they keep their batch and their numbers, and can be sold there', async () => {
  await openBranches('retail');
  // Three in stock, three serials and three sold: every number leaves the shop, so what is in
  // stock at the mall can only have come back.
  const phone = await tills[0].product({ name: 'Phone', track_serials: true, opening_stock: 3 });
  const serials = ['P-1', 'P-2', 'P-3'];
  await first!.call('serials.register', { product_id: phone.id, serials });
  await bringBackToMall(phone, { serials });
  const atMall = `SELECT COUNT(*) FROM product_serials WHERE status = 'in_stock' AND warehouse_id = ?`;
  expect(tills[1].value(atMall, store(mall!))).toBe(2);

  // Without opening stock, all the milk there is belongs to the batch of five saved next.
  const milk = await tills[0].product({ name: 'Milk', opening_stock: 0 });
  await first!.call('products.saveBatch', { product_id: milk.id, batch_no: 'M-1', quantity: 5 });
  await bringBackToMall(milk);
  const batches = `SELECT json_group_array(json_array(batch_no, quantity)) FROM (SELECT * FROM product_batches ORDER BY quantity)`;
  // Of the five, three were sold and two came back: 2 are left in the first branch and 2 lie at
  // the mall under the same batch number. The two refunds end in one row of 2, not in two rows of
  // 1.
  expect(JSON.parse(tills[1].value<string>(batches))).toEqual([
    ['M-1', 2],
    ['M-1', 2],
  ]);
  // The product was created on the first computer, so its id has to be replaced by the one it has
  // at the mall before it can be sold there.
  const there = { ...milk, id: tills[1].value(`SELECT id FROM products WHERE name = 'Milk'`) };
  await tills[1].sell([tills[1].line(there, 2)], [tills[1].pay('cash', 2000)], { as: 'manager' });
  expect(stockAtMall('Milk')).toBe(0);
});

test('the tax that two branches gave back for one piece counts once, for the branch that was first, as in the ledger', async () => {
  await openBranches('retail');
  const tea = await tills[0].product({ name: 'Tea' });
  const { sale } = await tills[0].sell(
    [tills[0].line(tea, 1, { tax_rate: 10, tax_inclusive: false })],
    [tills[0].pay('cash', 1100)],
  );
  await business.settle();
  // Both branches take back the same single piece. There must be no exchange inside this loop, or
  // the second computer would already know of the first refund.
  for (const [n, as] of (['owner', 'manager'] as const).entries()) {
    const { value, personId } = tills[n]!;
    const sale_id = value<number>('SELECT id FROM sales WHERE uuid = ?', sale.uuid);
    const items = [
      { sale_item_id: value<number>('SELECT id FROM sale_items WHERE sale_id = ?', sale_id), quantity: 1 },
    ];
    const request = { sale_id, items, reason: 'Cold', authorized_by: personId(as) };
    await business.shops[n]!.call('sales.refund', request, { as });
  }
  await business.settle();

  // Both computers have to come to the same answer, whichever of the refunds was their own.
  for (const shop of business.shops) {
    const returned = await Promise.all(
      ['MAIN', 'MALL'].map(async (code) => {
        const branchId = tillOf(shop).value<number>('SELECT id FROM branches WHERE code = ?', code);
        const { totals } = await shop.call('reports.run', { key: 'tax_summary', params: { branchId } });
        return [totals?.returned, totals?.tax_returned];
      }),
    );
    // The tax of 10 % comes on top of 1000, which is why 1100 was paid. The first branch keeps the
    // whole return, 1000 and 100, and the mall's refund counts for nothing.
    expect(returned).toEqual([
      [1000, 100],
      [0, 0],
    ]);
    // The 100 from the sale and the 100 given back cancel out. An account that is missing from the
    // ledger counts as 0.
    expect(tillOf(shop).ledger()['2100'] ?? 0).toBe(0);
  }
});

test.each([
  { back_where_sold: undefined, stock: [8, 1] },
  { back_where_sold: true, stock: [8, 0] },
])('what another branch enters is in stock where the goods are ($back_where_sold)', async (one) => {
  const { back_where_sold, stock } = one;
  await openBranches('retail');
  const tea = await tills[0].product({ name: 'Tea' });
  const { sale } = await tills[0].sell([tills[0].line(tea, 3)], [tills[0].pay('cash', 3000)]);
  await business.settle();
  const { value, personId } = tills[1];
  const sale_id = value<number>('SELECT id FROM sales WHERE uuid = ?', sale.uuid);
  const items = [
    { sale_item_id: value('SELECT id FROM sale_items WHERE sale_id = ?', sale_id), quantity: 1 },
  ];
  const returned = { sale_id, items, reason: 'Cold', authorized_by: personId('manager'), back_where_sold };
  await mall!.call('sales.refund', returned, { as: 'manager' });
  await business.settle();
  // The first till counts both branches together, so it shows 10 - 3 + 1 = 8 in either case. Only
  // the mall's own stock tells where the piece went.
  expect([tills[0].stock(tea), stockAtMall('Tea')]).toEqual(stock);
  for (const { db } of business.shops) assertConsistent(db);
});

test('what was bought in the shop and comes back at its kiosk is in stock there, unless somebody says otherwise', async () => {
  await openBranches('retail');
  const [till] = tills;
  const kiosk = { code: 'KIOSK', name: 'Kiosk', branch_id: first!.branchId, purpose: 'selling' } as const;
  await first!.call('inventory.saveWarehouse', { ...kiosk, is_active: true });
  const outlet_id = till.value(`SELECT id FROM warehouses WHERE code = 'KIOSK'`);
  const ctx = first!.ctx();
  // A copy of the user who stands at the kiosk, so the context of the shop itself stays as it was.
  // The refunds below call refundSale directly because they need this context.
  const atKiosk = { ...ctx, user: { ...ctx.user!, outlet_id } };
  const tea = await till.product({ name: 'Tea' });
  const { sale, items } = await till.sell([till.line(tea, 3)], [till.pay('cash', 3000)]);
  // One piece comes back to the kiosk and one to the place that sold it, both from the same line
  // of three.
  for (const back_where_sold of [false, true])
    refundSale(atKiosk, {
      sale_id: sale.id,
      items: [{ sale_item_id: items[0]!.id, quantity: 1 }],
      reason: 'Cold',
      authorized_by: till.personId('owner'),
      back_where_sold,
    });
  const at = (place: number) =>
    till.value(
      'SELECT quantity FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
      tea.id,
      place,
    );
  // The shop's warehouse had 10, sold 3 and got 1 back, which makes 8. The other piece is at the
  // kiosk.
  expect([at(first!.warehouseId), at(outlet_id)]).toEqual([8, 1]);
  assertConsistent(first!.db);
});

test('a paper whose number both branches have printed opens the sale of the branch where it is scanned', async () => {
  await openBranches('retail');
  const sold = [];
  // Neither computer hears of the other's sale before both are made, so both number their receipts
  // alone.
  for (const [at, as] of ['owner', 'manager'].entries()) {
    const till = tills[at]!;
    const goods = await till.product({ track_stock: false, opening_stock: 0 });
    sold.push((await till.sell([till.line(goods)], [till.pay('cash', 1000)], { as: as as ShopPerson })).sale);
  }
  const code = sold[0]!.receipt_no;
  // The rest only proves something if the numbers really are the same.
  expect(sold[1]!.receipt_no).toBe(code);
  await business.settle();
  // Answers with the uuid, because the same sale has different ids on the two computers. The other
  // branch's sale must still be offered beside the one that opens.
  const scan = async (shop: Shop, as: ShopPerson) => {
    const found = await shop.call('sales.byReceiptNo', { code }, { as });
    expect(found!.others).toHaveLength(1);
    return tillOf(shop).value('SELECT uuid FROM sales WHERE id = ?', found!.id);
  };
  expect([await scan(first!, 'owner'), await scan(mall!, 'manager')]).toEqual(sold.map(({ uuid }) => uuid));
});

test('an office voids what a till of another branch took in cash, and counts what that gives back once', async () => {
  await openBranches('retail');
  const goods = await tills[1].product({ track_stock: false, opening_stock: 0 });
  const { sale } = await tills[1].sell([tills[1].line(goods)], [tills[1].pay('cash', 1000)], {
    as: 'manager',
  });
  await business.settle();
  const id = tills[0].value<number>('SELECT id FROM sales WHERE uuid = ?', sale.uuid);
  const gives_back = { type: 'sale', id } as const;
  const places = await first!.call('cash.places', { came_in: false, gives_back });
  // The drawer at the mall that took the money for this sale, as the office sees it.
  const took = places.find((place) => place.kind === 'elsewhere' && place.took);
  const authorized_by = tills[0].personId('owner');
  await first!.call('sales.void', { id, reason: 'Not wanted', authorized_by, explains_shortage: took!.id });
  await business.settle();
  // The drawer took 1000 and the void explains why 1000 is gone, so an empty drawer is exactly
  // what is expected.
  const { shift } = await mall!.call('cash.closeShift', { actual_cash: 0 }, { as: 'manager' });
  expect(shift.difference).toBe(0);
  await business.settle();
  // Here expect.anything() matches every value except null and undefined, so even a 0 left under
  // 1000 would not pass.
  for (const till of tills) expect(till.ledger()).not.toMatchObject({ 1000: expect.anything() });

  // A customer of the office's branch may get the cash back at the mall.
  await mall!.call('cash.openShift', { opening_float: 1000 }, { as: 'manager' });
  const sold = await tills[0].sell([tills[0].line(await tills[0].product())], [tills[0].pay('cash', 1000)]);
  // With its own shift closed, the office has to look to another branch's drawer for the money.
  await first!.call('cash.closeShift', { actual_cash: 1000 });
  await business.settle();
  const { id: elsewhere } = sold.sale;
  const offers = await first!.call('cash.places', {
    came_in: false,
    gives_back: { type: 'sale', id: elsewhere },
  });
  // This time a drawer that did not take the money for the sale, and whose "at" is null.
  const gaveBack = offers.find((place) => place.kind === 'elsewhere' && !place.took && place.at === null);
  const request = { id: elsewhere, reason: 'Not wanted', authorized_by, explains_shortage: gaveBack!.id };
  await first!.call('sales.void', request);
  await business.settle();
  // The float of 1000 went to the office's customer, so counting 0 leaves no difference.
  const counted = await mall!.call('cash.closeShift', { actual_cash: 0 }, { as: 'manager' });
  expect(counted.shift.difference).toBe(0);
  await business.settle();
  for (const till of tills) expect(till.ledger()).not.toMatchObject({ 1000: expect.anything() });

  // Whoever works in one branch only is offered none of the others.
  const offered = await mall!.call('cash.places', { came_in: false }, { as: 'manager' });
  expect(offered.filter(({ kind }) => kind === 'elsewhere')).toEqual([]);
});

test('what a kitchen without a till needs is paid out of a shop’s drawer, and counts once wherever it is entered', async () => {
  await openBranches('bakery');
  // Relies on the new branch being the last in the answer.
  const kitchen = (await first!.call('branches.save', { name: 'Kitchen', code: 'kitchen' })).at(-1)!;
  await mall!.call('cash.movement', { kind: 'cash_in', amount: 1000, reason: 'Change' }, { as: 'manager' });
  await business.settle();
  // Enters an expense of 300 for the kitchen and says which drawer paid it. The kind picks the
  // place: a movement already made by hand is named as such, other places as a shortage that the
  // expense explains. It ends with an exchange, so the next entry may be made on either computer.
  const enter = async (shop: Shop, kind: string, branch_id: number, as: ShopPerson) => {
    const place = (await shop.call('cash.places', { came_in: false, branch_id }, { as })).find(
      (one) => one.kind === kind,
    );
    const said = kind === 'by_hand' ? { moved_by_hand: place!.id } : { explains_shortage: place!.id };
    const [category] = await shop.call('expenses.categories');
    const flour = { category_id: category!.id, amount: 300, expense_date: today(), branch_id };
    await shop.call('expenses.save', { ...flour, ...said }, { as });
    await business.settle();
  };
  await enter(first!, 'elsewhere', kitchen.id, 'owner');

  const there = tills[1].value('SELECT id FROM branches WHERE uuid = ?', kitchen.uuid);
  // The money leaves the drawer here, and the expense entered next only says what it was for. It
  // must not be taken out a second time.
  await mall!.call('cash.movement', { kind: 'cash_out', amount: 300, reason: 'Flour' }, { as: 'manager' });
  await enter(mall!, 'by_hand', there, 'manager');
  const { shift } = await mall!.call('cash.closeShift', { actual_cash: 100 }, { as: 'manager' });
  // Of 1000, one expense entered by the owner and one movement by hand took 300 each. That leaves
  // 400 expected against 100 counted.
  expect(shift.difference).toBe(-300);
  // The shift is closed already. Explaining its shortage afterwards has to bring the stored
  // difference back to 0.
  await enter(mall!, 'counted', there, 'manager');
  expect(tills[1].value('SELECT difference FROM cash_shifts WHERE id = ?', shift.id)).toBe(0);
  // Three expenses of 300 make -900 on both computers. Had the movement by hand been booked beside
  // its expense, it would be -1200.
  for (const till of tills) expect(till.ledger()).toMatchObject({ 1000: -900 });
  for (const { db } of business.shops) assertConsistent(db);
});
