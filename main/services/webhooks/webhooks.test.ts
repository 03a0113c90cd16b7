import { createHmac } from 'node:crypto';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { startHttpServer, type TestServer } from '../../testing/httpServer.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { BACKOFF, deliverDue, postWebhook } from './deliveries.ts';
import { emit, salePayload } from './events.ts';
import { webhookJob } from './job.ts';
import { checkUrl, removeWebhook } from './webhooks.ts';

let shop: Shop;
/** Answers with the status that the path names, and never on "/silent". */
let receiver: TestServer;
beforeEach(async () => {
  shop = openShop();
  receiver = await startHttpServer(({ path }, response) => {
    if (path !== '/silent') response.writeHead(Number(path.slice(1)), { location: '/200' }).end();
  });
});
afterEach(async () => {
  vi.useRealTimers();
  await receiver.close();
  shop.close();
});

const add = (path: string | number, events = ['sale.completed']) =>
  shop.call('webhooks.add', { url: `${receiver.url}/${path}`, events });
const sell = () => emit(shop.ctx(), 'sale.completed', () => ({ name: 'Café' }));
const deliver = () => deliverDue(shop.ctx(null));
const deliveries = (id: number) => shop.call('webhooks.deliveries', { id });

it.each([
  [' HTTPS://Example.COM ', 'https://example.com/'],
  ['http://LOCALHOST:8080/a', 'http://localhost:8080/a'],
  ['http://[::1]/', 'http://[::1]/'],
])('stores the address %j', (typed, stored) => expect(checkUrl(typed)).toBe(stored));

it.each([
  ['http://192.168.1.20/', ['sale.voided'], 'address_must_start_https'],
  ['example.com/hook', ['sale.voided'], 'not_web_address'],
  ['https://ada:secret@example.com', ['sale.voided'], 'not_web_address'],
  ['https://example.com', ['sale.eaten'], 'choose_least_one_thing_announce'],
])('refuses %s for %j', async (url, events, key) => {
  await expect(shop.call('webhooks.add', { url, events })).rejects.toMatchObject({
    key: `errors.webhooks.${key}`,
  });
});

it('posts a signed event to those who listen, and shows the secret only once', async () => {
  const { secret } = await add(204, ['sale.completed', 'sale.completed', 'sale.eaten']);
  await add(200, ['lead.won']);
  expect([sell(), await deliver(), await deliver()]).toEqual([1, 1, 0]);

  const { headers, body } = receiver.requests[0]!;
  const [, time, digest] = /^t=(\d+),v1=(\w+)$/.exec(String(headers['x-zvl-signature']))!;
  expect(digest).toBe(createHmac('sha256', secret).update(`${time}.`).update(body).digest('hex'));
  expect(JSON.parse(String(body))).toMatchObject({ event: 'sale.completed', data: { name: 'Café' } });
  const list = await shop.call('webhooks.list');
  expect(list.hooks[0]).toMatchObject({
    events: ['sale.completed'],
    queued: 0,
    last_sent_at: expect.any(String),
  });
  const stored = ['webhooks', 'audit_logs'].map((table) => shop.db.prepare(`SELECT * FROM ${table}`).all());
  expect(JSON.stringify([list, stored])).not.toContain(secret.slice(6));
});

it('repeats a refused delivery with the same number and body until the waits run out', async () => {
  const { id } = await add(500);
  vi.setSystemTime('2026-03-02T12:00:00Z');
  sell();
  await deliver();
  for (const [earlier, minutes] of BACKOFF.entries()) {
    vi.setSystemTime(Date.now() + minutes * 60_000 - 1);
    await deliver();
    expect(receiver.requests).toHaveLength(earlier + 1);
    vi.setSystemTime(Date.now() + 1);
    await deliver();
  }
  expect(await deliveries(id)).toMatchObject([{ status: 'failed', attempts: 8, response_status: 500 }]);
  const distinct = (name: string) =>
    new Set(receiver.requests.map((sent) => `${sent.headers[name]}${sent.body}`)).size;
  expect([distinct('x-zvl-delivery'), distinct('x-zvl-signature')]).toEqual([1, 8]);
});

it('counts a redirect and an unreadable secret as failures and goes on to the next webhook', async () => {
  const [moved, restored, good] = [await add(302), await add(200), await add(200)];
  shop.db.prepare(`UPDATE webhooks SET secret = 'c2VhbGVkIGVsc2V3aGVyZQ==' WHERE id = ?`).run(restored.id);
  sell();
  expect(await deliver()).toBe(1);
  expect(await Promise.all([moved, restored, good].map(({ id }) => deliveries(id)))).toMatchObject([
    [{ status: 'queued', last_error: 'The other end answered 302' }],
    [{ status: 'queued', attempts: 1, last_error: expect.stringContaining('signing secret') }],
    [{ status: 'sent' }],
  ]);
  expect(receiver.requests).toHaveLength(2);
});

it('tells the windows when the outcome of a delivery is stored', async () => {
  const { id } = await add(200);
  await shop.call('webhooks.ping', { id });
  webhookJob.start(shop.app);
  const told = { channel: 'event.webhookAttempted', payload: {} };
  await expect.poll(() => shop.platform.sent).toContainEqual(told);
  webhookJob.stop(shop.app);
  expect(await deliveries(id)).toMatchObject([{ status: 'sent' }]);
});

it('gives up on a receiver that stays silent', async () => {
  const { id } = await add('silent');
  sell();
  await deliverDue(shop.ctx(null), (url, body, headers) => postWebhook(url, body, headers, 20));
  expect(await deliveries(id)).toMatchObject([{ status: 'queued', attempts: 1, response_status: null }]);
});

it('holds deliveries while paused, and cancels them on removal even in the middle of an attempt', async () => {
  const { id } = await add(200);
  await shop.call('webhooks.ping', { id });
  await shop.call('webhooks.setActive', { id, active: false });
  expect([sell(), await deliver()]).toEqual([0, 0]);
  await expect(shop.call('webhooks.ping', { id })).rejects.toMatchObject({ key: 'errors.webhooks.paused' });
  await shop.call('webhooks.setActive', { id, active: true });
  expect([await deliver(), sell()]).toEqual([1, 1]);
  await deliverDue(shop.ctx(null), async () => {
    removeWebhook(shop.ctx(), { id });
    return { status: 500 };
  });
  expect(await deliveries(id)).toMatchObject([{ status: 'cancelled' }, { event: 'ping', status: 'sent' }]);
  await expect(shop.call('webhooks.setActive', { id, active: true })).rejects.toMatchObject({
    code: 'not_found',
  });
});

it('describes a sale without naming the walk-in customer or what goods cost', () => {
  const one = (sql: string) => shop.db.prepare<{ id: number }>(sql).get()!.id;
  const customer_id = one('SELECT id FROM customers WHERE is_walk_in = 1');
  const sale_id = addRow(shop.db, 'sales', { customer_id, branch_id: shop.branchId, total: 500 });
  const item = {
    sku: 'T',
    name: 'Tea',
    quantity: 2,
    unit_price: 250,
    discount_amount: 0,
    tax_amount: 0,
    line_total: 500,
  };
  addRow(shop.db, 'sale_items', { sale_id, cost_price: 90, ...item });
  const payment_method_id = one(`SELECT id FROM payment_methods WHERE code = 'cash'`);
  addRow(shop.db, 'sale_payments', { sale_id, payment_method_id, amount: 500 });
  const payload = salePayload(shop.ctx(), sale_id);
  expect(payload).toMatchObject({ total: 500, customer_name: null, branch: expect.any(String) });
  expect([payload.items, payload.payments]).toEqual([[item], [{ method: 'cash', amount: 500 }]]);
});
