/*
 * Checks how the till tells a website that was restored from a backup, or built anew with other
 * ids, from one that merely changed. Each test syncs a shop with the fake website, then sets that
 * back, renumbers it or edits it, syncs again and looks at both sides. Dates decide much of this,
 * so the website's clock is moved on between the steps. A restored website must get back what it
 * lost, while ordinary changes must still reach the till.
 */
import { afterEach, expect, it, vi } from 'vitest';

import { assertConsistent } from '../../testing/consistency.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { tillOf } from '../../testing/till.ts';

// The first test fakes the date. Undone here, it can't leak into the others, even if that test
// fails.
afterEach(() => {
  vi.useRealTimers();
});

it('keeps what a restored website has lost apart from what has its ids now, and sends it again', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T08:00:00Z') });
  const { shop, web, sync, addProduct, product, rows, changesAtRest } = await openConnectedShop({
    publish_status: 'publish',
    customers: 'both',
  });
  const till = tillOf(shop);
  function passHours(hours: number) {
    vi.setSystemTime(Date.now() + hours * 3_600_000);
    // Brings the website's clock up to the till's instead of adding the same hours, so the two
    // can't drift apart.
    web.passSeconds((Date.now() - web.now.getTime()) / 1000);
  }
  const kettle = await addProduct('Kettle', { opening_stock: 50 });
  const cap = await addProduct('Cap');
  const small = { attributes: { Size: 'S' }, selling_price: 900 };
  await till.variant({ id: cap }, 'S', small);
  await sync('full');
  passHours(10);
  const restore = web.backUp();

  passHours(1);
  web.placeOrder(web.bySku('KETTLE')!);
  web.saveCustomer({ email: 'bo@example.com', first_name: 'Bo' });
  web.saveProduct({
    name: 'Shoes',
    sku: 'SHOES',
    regular_price: '80.00',
    manage_stock: true,
    stock_quantity: 3,
  });
  await addProduct('Tea', { opening_stock: 7 });
  await till.variant({ id: cap }, 'M', { attributes: { Size: 'M' }, selling_price: 950 });
  const prices = { cost_price: 400, selling_price: 1200 };
  await shop.call('products.save', { id: kettle, name: 'Kettle', sku: 'KETTLE', ...prices });
  const variant = till.value(`SELECT id FROM product_variants WHERE name = 'S'`);
  await shop.call('products.saveVariant', {
    id: variant,
    product_id: cap,
    name: 'S',
    ...small,
    selling_price: 1100,
  });
  for (const mode of ['full', 'incremental'] as const) await sync(mode);
  expect(web.bySku('KETTLE')).toMatchObject({ regular_price: '12.00', stock_quantity: 49 });

  passHours(8);
  restore();
  // The website is back at its old price of 10.00, so 5 kettles cost 5000 and not 6000. It gives
  // this order the id of the one that it lost.
  const order = web.placeOrder(web.bySku('KETTLE')!, 5);
  const { id: customer_id } = web.saveCustomer({ email: 'cy@example.com', first_name: 'Cy' });
  const billing = { email: 'cy@example.com', first_name: 'Cy' };
  web.saveProduct({ name: 'Hat', sku: 'HAT', regular_price: '15.00', manage_stock: true, stock_quantity: 4 });
  web.placeOrder(web.bySku('KETTLE')!, 1, { customer_id, billing });
  passHours(1);
  for (let pass = 0; pass < 2; pass++) await sync();

  // The first two sales share an id, but their order keys differ. So makeWayFor only renames the
  // first one's idempotency key, and it stays completed beside the new one.
  expect(rows(`SELECT source_ref_id, total FROM sales WHERE status = 'completed' ORDER BY id`)).toMatchObject(
    [{ source_ref_id: order.id, total: 1000 }, { source_ref_id: order.id, total: 5000 }, { total: 1000 }],
  );
  expect(rows('SELECT name FROM customers WHERE is_walk_in = 0')).toEqual([{ name: 'Bo' }, { name: 'Cy' }]);
  expect(product('KETTLE')).toMatchObject({ selling_price: 1200 });
  const offered = [...web.products.values()].map(({ sku, regular_price, stock_quantity }) =>
    [sku, regular_price, stock_quantity].join(' '),
  );
  // Shoes, tea and size M are back, though the backup had none of them. The kettles are 50 − 1 − 5
  // − 1 = 43, as the sale of the lost order still counts. The cap itself has neither price nor
  // stock, which join as empty text.
  expect(offered.sort()).toEqual([
    'CAP  ',
    'CAP-M 9.50 10',
    'CAP-S 11.00 10',
    'HAT 15.00 4',
    'KETTLE 12.00 43',
    'SHOES 80.00 3',
    'TEA 10.00 7',
  ]);
  expect(await changesAtRest()).toEqual([]);
  assertConsistent(shop.db);
});

it('notices a restored website whose changed product was ordered since', async () => {
  const { web, sync, addProduct, product, rows, shop } = await openConnectedShop({
    publish_status: 'publish',
  });
  const id = await addProduct('Kettle', { opening_stock: 50 });
  await sync('full');
  const restore = web.backUp();
  web.passSeconds(7200);
  await shop.call('products.save', {
    id,
    name: 'Kettle',
    sku: 'KETTLE',
    cost_price: 400,
    selling_price: 1200,
  });
  await sync();
  web.placeOrder(web.bySku('KETTLE')!);
  await sync();
  restore();
  web.passSeconds(7200);
  // This order dates the kettle anew, so its old price no longer comes with an older date, and
  // ageOf alone would take it as current. hasOlderOrders can still tell, from an order with a
  // known id but another key and a later creation date.
  web.placeOrder(web.bySku('KETTLE')!);
  await sync();
  expect(product('KETTLE')).toMatchObject({ selling_price: 1200 });
  expect(web.bySku('KETTLE')).toMatchObject({ regular_price: '12.00', stock_quantity: 48 });
  expect(rows('SELECT total FROM sales')).toEqual([{ total: 1200 }, { total: 1000 }]);
});

// First, 3 becomes 103. Then 3 and 4 change places, so a link leads to a record that exists but is
// the wrong one.
it.each([
  ['new ids', (id: number) => id + 100],
  ['each other’s ids', (id: number) => (id % 2 === 0 ? id - 1 : id + 1)],
])('knows everything on a website that was built anew, and where it has %s', async (_, idOf) => {
  const { shop, web, sync, addProduct, rows, changesAtRest } = await openConnectedShop();
  const food = web.addCategory('Food');
  web.addCategory('Kitchen');
  await addProduct('Kettle', { opening_stock: 50, category_name: 'Kitchen' });
  await addProduct('Cap', { opening_stock: 20, selling_price: 500, category_name: 'Kitchen' });
  await sync('full');
  for (const first_name of ['Ann', 'Bo'])
    web.saveCustomer({ email: `${first_name}@example.com`, first_name });
  const orders = ['KETTLE', 'CAP'].map((sku) => {
    // Gives the orders different creation dates. lostSales takes a sale with the same date as the
    // order's own, even if the keys differ.
    web.passSeconds(60);
    return web.placeOrder(web.bySku(sku)!, 2);
  });
  await sync('full');
  const records = () => [
    rows(`SELECT p.name, sku, selling_price, quantity, c.name AS category FROM products p
      JOIN inventory_levels l ON l.product_id = p.id JOIN categories c ON c.id = p.category_id WHERE sku <> 'BREAD'`),
    rows('SELECT name, email FROM customers'),
    rows('SELECT total, status FROM sales'),
  ];
  const before = records();

  web.passSeconds(7200);
  web.renumber(idOf);
  const bread = { name: 'Bread', sku: 'BREAD', regular_price: '3.00', categories: [{ id: idOf(food.id) }] };
  web.saveProduct(bread);
  for (const mode of ['incremental', 'full'] as const) await sync(mode);
  expect(records()).toEqual(before);
  web.changeOrder(idOf(orders[1]!.id), { status: 'cancelled' });
  for (let pass = 0; pass < 2; pass++) await sync();
  expect(rows(`SELECT total FROM sales WHERE status = 'voided'`)).toEqual([{ total: 1000 }]);
  // Only the caps come back, 18 + 2 = 20. Had the ids been mixed up, the kettles' sale would have
  // been voided.
  expect(['KETTLE', 'CAP'].map((sku) => web.bySku(sku)!.stock_quantity)).toEqual([48, 20]);
  expect(await changesAtRest()).toEqual([]);
  assertConsistent(shop.db);
});

type Connected = Awaited<ReturnType<typeof openConnectedShop>>;
type Change = (web: Connected['web'], orderId: number) => void;

/**
 * Makes the order look newly made, but its key stays the same, and isLostOrder needs another key
 * as well.
 */
const edit: Change = (web, id) =>
  web.changeOrder(id, {
    date_created_gmt: web.now.toISOString().slice(0, 19),
    billing: { email: 'bo@example.com' },
  });

it.each<[string, Change, { keyless?: true }?]>([
  ['an order with another date and buyer', edit],
  ['such an order that an older version has booked', edit, { keyless: true }],
  ['a deleted order', (web, id) => web.orders.delete(id)],
  [
    'a product that was duplicated',
    (web) =>
      web.saveProduct({ ...web.bySku('KETTLE')!, id: undefined, name: 'Kettle (Copy)', sku: 'KETTLE-1' }),
  ],
  ['a clock that was set back by some minutes', (web) => web.passSeconds(-600)],
])('takes no website for a restored one over %s', async (_, change, { keyless } = {}) => {
  const { shop, web, sync, addProduct, product, rows, messages } = await openConnectedShop();
  await addProduct('Kettle', { opening_stock: 50 });
  await sync('full');
  const { id } = web.placeOrder(web.bySku('KETTLE')!, 1, { billing: { email: 'ann@example.com' } });
  await sync();
  // Cuts the key from the sale, as in 'a#b' to 'a', and from the link. Without a known key,
  // isOtherKey is false, so the order counts as the same one.
  if (keyless)
    shop.db.exec(`UPDATE sales SET idempotency_key = SUBSTR(idempotency_key, 1, INSTR(idempotency_key, '#') - 1);
      UPDATE woo_links SET remote_hash = NULL WHERE entity = 'order'`);
  web.passSeconds(60);
  change(web, id);
  web.passSeconds(60);
  web.saveProduct({ id: web.bySku('KETTLE')!.id, regular_price: '13.00' });
  // Matters where the clock was set back: the new price is dated 60 − 600 + 60 = −480 seconds from
  // the order, 8 minutes older but within CLOCK_ERROR. These 900 seconds bring the store's answer
  // past the time last seen, or ageOf would call the price outdated.
  web.passSeconds(900);
  for (const mode of ['incremental', 'full'] as const) await sync(mode);
  expect(messages('store.restored')).toEqual([]);
  expect(rows('SELECT status, total FROM sales')).toEqual([{ status: 'completed', total: 1000 }]);
  expect(product('KETTLE')).toMatchObject({ selling_price: 1300 });
});
