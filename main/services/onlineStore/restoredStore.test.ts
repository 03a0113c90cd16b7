import { afterEach, expect, it, vi } from 'vitest';

import { assertConsistent } from '../../testing/consistency.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { tillOf } from '../../testing/till.ts';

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
  const prices = { cost_price: 400, selling_price: 1200 };
  await shop.call('products.save', { id: kettle, name: 'Kettle', sku: 'KETTLE', ...prices });
  const variant = till.value('SELECT id FROM product_variants');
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
  const order = web.placeOrder(web.bySku('KETTLE')!, 5);
  const { id: customer_id } = web.saveCustomer({ email: 'cy@example.com', first_name: 'Cy' });
  const billing = { email: 'cy@example.com', first_name: 'Cy' };
  web.saveProduct({ name: 'Hat', sku: 'HAT', regular_price: '15.00', manage_stock: true, stock_quantity: 4 });
  web.placeOrder(web.bySku('KETTLE')!, 1, { customer_id, billing });
  passHours(1);
  for (let pass = 0; pass < 2; pass++) await sync();

  expect(rows(`SELECT source_ref_id, total FROM sales WHERE status = 'completed' ORDER BY id`)).toMatchObject(
    [{ source_ref_id: order.id, total: 1000 }, { source_ref_id: order.id, total: 5000 }, { total: 1000 }],
  );
  expect(rows('SELECT name FROM customers WHERE is_walk_in = 0')).toEqual([{ name: 'Bo' }, { name: 'Cy' }]);
  expect(product('KETTLE')).toMatchObject({ selling_price: 1200 });
  const offered = [...web.products.values()].map(({ sku, regular_price, stock_quantity }) =>
    [sku, regular_price, stock_quantity].join(' '),
  );
  expect(offered.sort()).toEqual([
    'CAP  ',
    'CAP-S 11.00 10',
    'HAT 15.00 4',
    'KETTLE 12.00 43',
    'SHOES 80.00 3',
    'TEA 10.00 7',
  ]);
  expect(await changesAtRest()).toEqual([]);
  assertConsistent(shop.db);
});
