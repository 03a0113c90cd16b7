/*
 * Runs each test on a new pharmacy shop and follows two figures for a product: pieces kept for
 * customers, and pieces sold but not yet sent out. Goods are prepared, sold and delivered through
 * the shop's own calls. Dates are then changed directly in the database to cross the time limits,
 * and the figures are read again.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

let shop: Shop;
let till: Till;
beforeEach(async () => {
  shop = openShop({ type: 'pharmacy', modules: ['delivery'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
afterEach(() => {
  // Reads the database, so it has to come before the shop is closed.
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Gets the figures from a new count's line and from a stock query for the same warehouse, and
 * fails if they differ.
 */
const named = async ({ id }: Goods) => {
  const count = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [id] });
  const [line] = count.items;
  const [at] = await shop.call('inventory.stockAt', {
    product_ids: [id],
    warehouse_ids: [count.warehouse_id],
  });
  expect(at).toMatchObject({ kept: line!.kept, sold: line!.sold });
  return { kept: line!.kept, sold: line!.sold };
};

test('medicine that was prepared for a patient is kept until it is paid or forgotten', async () => {
  const tablets = await till.product({ opening_stock: 30 });
  const lines = [{ product_id: tablets.id, quantity: 21 }];
  const { id } = await shop.call('pharmacy.prepare', { lines });
  expect(await named(tablets)).toEqual({ kept: 21, sold: 0 });
  // A prepared order keeps its goods for 14 days. It still awaits payment, but its age alone takes
  // 21 to 0.
  shop.db.exec(`UPDATE dispense_orders SET created_at = '2020-01-01T00:00:00.000Z'`);
  expect(await named(tablets)).toEqual({ kept: 0, sold: 0 });
  await shop.call('pharmacy.cancelOrder', { id });
});

test('what is sold counts as still there until it is sent out, which may take weeks', async () => {
  const [bed, cup] = [await till.product({ opening_stock: 5 }), await till.product({ opening_stock: 9 })];
  const bundle_items = [{ component_product_id: cup.id, quantity: 6 }];
  const cups = await till.product({ name: 'Six cups', product_type: 'bundle', bundle_items });
  const { sale } = await till.sell([till.line(bed, 2), till.line(cups)], [till.pay('cash', 3000)]);
  const to = { contact_name: 'Tom', address: '2 Mill Lane' };
  const id = await shop.call('deliveries.create', { ...to, sale_id: sale.id });
  // A set counts as its parts: one set of 6 cups gives 6.
  expect([await named(bed), await named(cup)]).toEqual([
    { kept: 0, sold: 2 },
    { kept: 0, sold: 6 },
  ]);
  // Dates are compared as text, so this must have the ISO form that the SQL limit has.
  const bookedAt = (daysAgo: number) =>
    shop.db
      .prepare('UPDATE deliveries SET created_at = ?')
      .run(new Date(Date.now() - daysAgo * 86_400_000).toISOString());
  bookedAt(45);
  expect(await named(bed)).toEqual({ kept: 0, sold: 2 });
  // The limit is 90 days: 45 was within it, 200 is not.
  bookedAt(200);
  expect(await named(bed)).toEqual({ kept: 0, sold: 0 });
  // The later of booking and planned day counts, so the 2 beds return.
  shop.db.prepare('UPDATE deliveries SET scheduled_for = ?').run(today());
  expect(await named(bed)).toEqual({ kept: 0, sold: 2 });
  await shop.call('deliveries.setStatus', { id, status: 'out', rider: 'Ben' });
  expect(await named(bed)).toEqual({ kept: 0, sold: 0 });
});
