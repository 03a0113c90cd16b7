/*
 * Runs the webhooks end to end: a shop registers them on a simulated store, signed requests go
 * over real HTTP to the receiver, and the queued jobs run when a test calls work or sync. The
 * expectations then look at the answers, the job log and the till's own tables. Each test builds
 * its own shop through receiving, so no state passes from one to the next.
 */
import { createHmac } from 'node:crypto';
import { describe, expect, it } from 'vitest';

import { startHttpServer } from '../../../testing/httpServer.ts';
import { openConnectedShop } from '../../../testing/onlineStore/connectedShop.ts';
import { LIMIT } from './receiver.ts';

/**
 * Opens a shop that has synced once, with a listening receiver and registered webhooks, and adds
 * `deliver`, which posts one signed delivery and returns status and text, such as "200 queued".
 */
async function receiving() {
  const connected = await openConnectedShop({ webhooks: true, webhook_public_url: 'https://till.example/' });
  const { shop, store, web, id, webhook_path, sync } = connected;
  await sync('full');
  // Borrows a free port.
  const other = await startHttpServer(() => {});
  // The receiver gets the helper server's own port, so `other.url` reaches the receiver once the
  // helper has closed.
  const receiver = { port: Number(new URL(other.url).port), host: '127.0.0.1' } as const;
  const taken = { running: false, port_in_use: true };
  // The helper still holds the port, so listening must fail and be reported. The same config is
  // sent again after it closes, and has to be tried anew although nothing in it changed.
  expect(await shop.call('woo.setReceiver', receiver)).toMatchObject(taken);
  await other.close();
  expect(await shop.call('woo.setReceiver', receiver)).toMatchObject({ running: true, port_in_use: false });
  store.receiver = other.url;
  await shop.call('woo.registerWebhooks', { id });
  // The receiver stays open, and jobs wait for the test.
  shop.app.woo.stop();

  const deliver = async (topic: string, record: unknown, { secret = '', path = webhook_path } = {}) => {
    // Slashes are escaped as PHP's JSON encoder does by default. A signature checked against JSON
    // written out again by JavaScript would fail on them, so this holds the check to the raw
    // bytes. A string goes out as it is, for bodies that are not JSON.
    const body = typeof record === 'string' ? record : JSON.stringify(record).replaceAll('/', '\\/');
    // An empty secret means the one that was registered with the store.
    const key = secret || String([...web.webhooks.values()][0]!.secret);
    const signature = createHmac('sha256', key).update(body).digest('base64');
    // The delivery id never varies, so a repeated delivery can be told from a different record
    // only by the hash of its body.
    const headers = {
      'x-wc-webhook-topic': topic,
      'x-wc-webhook-delivery-id': 'same',
      'x-wc-webhook-signature': signature,
    };
    const response = await fetch(other.url + path, { method: 'POST', headers, body });
    return `${response.status} ${await response.text()}`;
  };
  return { ...connected, deliver };
}

describe('the store’s webhooks', () => {
  it('are replaced, not doubled, when they are registered again', async () => {
    const { shop, web, id, webhook_path } = await receiving();
    const [first] = web.webhooks.values();
    // One webhook is already gone from the store, so deleting the old ones meets a 404 that must
    // not stop the registration.
    web.webhooks.delete(Number(first!.id));
    const { webhook_ids } = await shop.call('woo.registerWebhooks', { id });
    expect([...web.webhooks.keys()]).toEqual(webhook_ids);
    const webhook = { secret: first!.secret, delivery_url: `https://till.example${webhook_path}` };
    // Six topics for orders and products and two for customers make eight, all with the secret
    // that was there before.
    expect([...web.webhooks.values()]).toMatchObject(Array(8).fill(webhook));
  });

  it('are switched on again when the store gave up on them overnight', async () => {
    const { web, sync } = await receiving();
    const webhooks = [...web.webhooks.values()];
    webhooks[0]!.status = 'disabled';
    await sync();
    expect(webhooks.map(({ status }) => status)).toEqual(Array(8).fill('active'));
  });

  it('turn away what is forged, oversized or not for this shop', async () => {
    const { deliver, rows } = await receiving();
    // The answers below stand in the same order. `{` cannot be parsed and gives 400, while `null`
    // is valid JSON without a record and gives 200. The ping passes with a wrong secret because it
    // is answered before the signature is checked.
    expect([
      await deliver('order.created', { id: 1 }, { secret: 'guess' }),
      await deliver('order.created', 'x'.repeat(LIMIT + 1)),
      await deliver('order.created', { id: 1 }, { path: `/woocommerce/${crypto.randomUUID()}` }),
      await deliver('order.created', { id: 1 }, { path: '/other' }),
      await deliver('order.created', '{'),
      await deliver('order.created', 'null'),
      await deliver('', 'webhook_id=7', { secret: 'unsigned' }),
    ]).toEqual([
      '401 Bad signature',
      '413 Too large',
      '404 Unknown',
      '404 Not found',
      '400 Not JSON',
      '200 ignored',
      '200 ok',
    ]);
    // The full sync in the setup leaves a job of its own, so only other kinds would show that a
    // refused delivery was queued.
    expect(rows(`SELECT 1 FROM woo_jobs WHERE kind <> 'full'`)).toEqual([]);
  });

  it('take in every record of one second once, a variation through its parent', async () => {
    const { shop, web, deliver, work, rows } = await receiving();
    const tea = web.saveProduct({ name: 'Tea 1/2 kg', sku: 'TEA', regular_price: '2.00' });
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    const variation = web.saveProduct({ parent_id: cap.id, sku: 'CAP-S', regular_price: '5.00' });
    const order = web.placeOrder(tea);
    // Cap itself is never delivered. Both CAP and CAP-S must come in through the job that the
    // variation queues for its parent.
    expect([await deliver('product.created', tea), await deliver('product.updated', variation)]).toEqual([
      '200 queued',
      '200 queued',
    ]);

    // A delivery that could not be queued leaves no receipt.
    shop.db.exec(`CREATE TRIGGER full_disk BEFORE INSERT ON woo_jobs BEGIN SELECT RAISE(ABORT, 'full'); END`);
    // The failing job insert rolls back the receipt written before it. Otherwise the next try
    // would be answered as a duplicate and the order lost.
    expect(await deliver('order.created', order)).toBe('500 Error');
    shop.db.exec('DROP TRIGGER full_disk');
    expect([await deliver('order.created', order), await deliver('order.created', order)]).toEqual([
      '200 queued',
      '200 duplicate',
    ]);
    await work();
    expect(
      rows('SELECT sku FROM products UNION ALL SELECT sku FROM product_variants')
        .map(({ sku }) => sku)
        .sort(),
    ).toEqual(['CAP', 'CAP-S', 'TEA']);
    expect(rows('SELECT total FROM sales')).toEqual([{ total: 200 }]);
  });

  it('neither book a cancelled order nor void a paid one when they arrive late', async () => {
    const { web, deliver, sync, work, rows } = await receiving();
    const tea = web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' });
    const cancelled = web.placeOrder(tea);
    const paidAtLast = web.placeOrder(tea, 1, { status: 'failed' });
    web.changeOrder(cancelled.id, { status: 'cancelled' });
    web.changeOrder(paidAtLast.id, { status: 'processing' });
    await sync();
    // These bodies show the orders before their status changed. An order's job is queued without
    // the body, so the current state decides.
    for (const older of [cancelled, paidAtLast]) await deliver('order.updated', older);
    await work();
    expect(rows('SELECT source_ref_id, status FROM sales')).toEqual([
      { source_ref_id: paidAtLast.id, status: 'completed' },
    ]);
  });

  it('ask nobody about a product that was deleted before they arrive', async () => {
    const { web, deliver, work, messages } = await receiving();
    const tea = web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' });
    web.remove(tea.id);
    await deliver('product.created', tea);
    await work();
    // A product that is gone from the store must let its job finish, not end as a dead one.
    expect([messages('job.done').length, messages('job.dead')]).toEqual([2, []]);
  });

  it('leave a product deleted in the store that is sold on at the till', async () => {
    const { web, deliver, sync, product } = await receiving();
    const tea = web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' });
    await sync('full');
    web.remove(tea.id);
    await deliver('product.deleted', { id: tea.id });
    await sync('full');
    // The second full sync must neither switch the product off at the till nor create it again in
    // the store.
    expect([product('TEA')?.is_active, web.products.size]).toEqual([1, 0]);
  });

  // With 0 seconds both versions carry the same time, so comparing times alone could not tell the
  // older one. The later price of 3.00 has to stand as 300.
  it.each([0, 5])('do not undo a newer price with a body that is %i seconds older', async (seconds) => {
    const { web, deliver, sync, work, product } = await receiving();
    const older = web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' });
    web.passSeconds(seconds);
    web.saveProduct({ id: older.id, regular_price: '3.00' });
    await sync();
    await deliver('product.updated', older);
    await work();
    expect(product('TEA')).toMatchObject({ selling_price: 300 });
  });
});
