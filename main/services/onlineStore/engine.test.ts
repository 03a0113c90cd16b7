/*
 * Runs the sync engine against a fake website and checks what ends up in the till's tables, on the
 * website and in the event log. Each test opens its own connected shop, changes the two sides,
 * then lets the engine work through `sync`, `work` or a timer. `store.intercept` sits in front of
 * the fake website: a truthy result means that it has taken over the request, a falsy one lets the
 * usual answer go out, and a thrown StoreRefusal becomes an error answer. Failed jobs wait before
 * they run again, so tests call `makeJobsDue` to skip that wait.
 */
import { describe, expect, it, onTestFinished } from 'vitest';

import { updateRow } from '../../db/rows.ts';
import { openLinkedTill, startMainTill } from '../../testing/linkedTills.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { STORE_KEYS } from '../../testing/onlineStore/fakeStore.ts';
import { StoreRefusal } from '../../testing/onlineStore/storeData.ts';
import { tillOf } from '../../testing/till.ts';
import { createHttpsTransport } from './api/transport.ts';
import { WooEngine } from './engine.ts';
import { claimDue, enqueue, failJob, MAX_ATTEMPTS, recoverStale } from './queue.ts';

/**
 * Well formed, so that it can be saved like a real secret and the refusal comes from the store
 * once the engine uses it.
 */
const WRONG_SECRET = { consumer_secret: `cs_${'x'.repeat(40)}` };

describe('a store connection', () => {
  it.each([
    [{ store_url: 'shop.example.com' }, 'not_web_address_should_look_like'],
    [{ store_url: 'http://shop.example.com' }, 'website_must_use_https_keys_never'],
    [{ store_url: 'https://ann:pw@shop.example.com' }, 'leave_username_password_out_address'],
    [{ options: { order_statuses: ['cancelled'] } }, 'choose_least_one_order_status_counts'],
    [
      { options: { webhooks: true, webhook_public_url: 'http://till' } },
      'public_webhook_address_must_use_https',
    ],
  ] as const)('is refused with %j', async (changes, key) => {
    const { shop, settings } = await openConnectedShop();
    // The spread is shallow: a case that names `options` sends only those options, not the rest of
    // the valid settings.
    await expect(shop.call('woo.saveConnection', { ...settings, ...changes })).rejects.toMatchObject({
      key: `errors.woo.${key}`,
    });
  });

  it('is tested from end to end, and its keys show nowhere', async () => {
    // With the keys in the query they are part of each address, where they could most easily slip
    // into a logged path or an error message.
    const { shop, store, web, id, rows } = await openConnectedShop({ auth_in_query: true });
    web.saveProduct({ name: 'Tea' });
    expect(await shop.call('woo.test', { id })).toMatchObject({
      ok: true,
      message: 'Connected over TLSv1.3. 1 products on the website.',
      woocommerce_version: '11.0.1',
    });
    store.readOnly = true;
    expect(await shop.call('woo.test', { id })).toMatchObject({
      ok: false,
      message: expect.stringContaining('does not have write permissions'),
    });
    store.readOnly = false;
    // One refused check must not end the others. `system_status` fails and makes the result not
    // ok, yet the currency and the product count are still reported.
    store.intercept = ({ path }, response) => {
      if (path === 'system_status') throw new StoreRefusal(403, 'blocked');
      return path.startsWith('data') && Boolean(response.end('{"code":"EUR"}'));
    };
    expect(await shop.call('woo.test', { id })).toMatchObject({ ok: false, currency: 'EUR', products: 1 });

    const stored = rows('SELECT CAST(key_cipher AS TEXT), CAST(secret_cipher AS TEXT) FROM woo_connections');
    const shown = [
      await shop.call('woo.connections'),
      rows('SELECT * FROM audit_logs'),
      rows('SELECT * FROM woo_events'),
    ];
    // Sealed keys are cast to text so that one stored in the clear would match. The pattern joins
    // all the keys with "|", so a single one anywhere is enough to fail.
    expect(JSON.stringify([stored, shown])).not.toMatch(new RegExp(Object.values(STORE_KEYS).join('|')));

    // Clients are cached inside an engine, so only a new engine is sure to use another transport.
    // The empty sleep lets repeated attempts follow at once.
    shop.app.woo = new WooEngine(shop.app, { transport: createHttpsTransport(), sleep: async () => {} });
    expect((await shop.call('woo.test', { id })).message).toMatch(/Could not reach.*certificate/);

    // An AggregateError made this way has an empty message of its own, so the reason has to be
    // taken from the errors inside it.
    const transport = () => Promise.reject(new AggregateError([new Error('connect ECONNREFUSED')]));
    shop.app.woo = new WooEngine(shop.app, { transport, sleep: async () => {} });
    expect((await shop.call('woo.test', { id })).message).toMatch(/Could not reach.*ECONNREFUSED/);
  });

  it('says what to do about a website that answers anything but WooCommerce’s data', async () => {
    const { shop, store, web, id } = await openConnectedShop();
    const location = 'https://www.shop.example/wp-json/wc/v3/products?consumer_key=ck_1';
    const tested = async (status: number, body: string, headers = {}) => {
      store.intercept = (_, response) => Boolean(response.writeHead(status, headers).end(body));
      return (await shop.call('woo.test', { id })).message;
    };
    // The full stop and space right after the host prove that the path and the key in the query
    // were cut off before the address was shown.
    expect(await tested(301, '', { location })).toContain('points to https://www.shop.example. ');
    // A 404 has two meanings here: as a web page it points to the permalinks, while as JSON with
    // `rest_no_route`, further down, it points to the plugin.
    expect(await tested(404, '<html>')).toContain('Permalinks');
    expect(await tested(200, '<html>Home</html>')).toContain('firewall');
    expect(await tested(404, '{"code":"rest_no_route","message":"No route."}')).toContain('plugin is active');

    web.saveProduct({ name: 'Tea' });
    // PHP can print a notice ahead of the data. This one has brackets and braces of its own, so
    // looking for the first of them would not find where the JSON starts.
    store.intercept = (_, response, work) =>
      Boolean(response.end(`<b>Notice</b>: [x] in {main}<br />\n${JSON.stringify(work())}`));
    expect(await shop.call('woo.test', { id })).toMatchObject({ ok: true, products: 1, currency: 'USD' });
  });

  it('is taken over by whoever saves it once its maker has left, and by the computer that is given the keys', async () => {
    const { shop, store, id, settings, sync, messages } = await openConnectedShop();
    const maker = shop.ctx('cashier').user!.id;
    // The engine runs only connections that belong to its own computer. With another device ID the
    // pass is not even tried, which is why no job has died two lines further on.
    updateRow(shop.ctx(), 'woo_connections', id, { acting_user_id: maker, device_id: 'old computer' }, false);
    updateRow(shop.ctx(), 'users', maker, { is_active: false });
    await sync('full');
    expect(messages('job.dead')).toEqual([]);
    await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
    await sync('full');
    // The new keys bring the connection to this computer, but openRun refuses a person who is
    // switched off. That is an AppError, which is not retried, so the job dies at its first
    // attempt and before any request.
    expect([messages('job.dead'), store.requests]).toEqual([[expect.stringContaining('switched off')], []]);
    await shop.call('woo.saveConnection', { ...settings, id });
    await sync('full');
    expect(messages('sync.done')).toHaveLength(1);
  });

  it('is run by the main till when it was set up on a linked one', async () => {
    const { shop, id, settings, work, messages } = await openConnectedShop();
    // With the first connection gone, the single pass logged at the end can only belong to the one
    // made on the linked till.
    await shop.call('woo.removeConnection', { id });
    const main = await startMainTill(shop);
    const till = await openLinkedTill(main, 'Back office');
    // Registered before the first step that could fail, so that the till and the link are closed
    // even when an assertion throws.
    onTestFinished(() => {
      till.close();
      main.link.stop();
    });
    await till.signIn('owner');
    const connection = await till.call('woo.saveConnection', settings);
    await till.call('woo.setCredentials', { id: connection.id, ...STORE_KEYS });
    // Nobody asks for a pass here: a connection that has never run gets a full one from the
    // engine's own schedule.
    await work();
    expect(messages('sync.done')).toEqual(['Full sync complete']);
  });
});

describe('the engine', () => {
  it('sends what was sold, and takes in what was ordered, while it compares everything', async () => {
    const { shop, store, web, sync, addProduct, rows } = await openConnectedShop();
    const till = tillOf(shop);
    const id = await addProduct('Last one', { sku: 'LAST', opening_stock: 1 });
    // More than 100 products spill over to a second page, which gives the full pass a point
    // between pages where waiting jobs can run.
    for (let place = 0; place < 101; place++) web.saveProduct({ name: `Other ${place}`, sku: `O-${place}` });
    await sync('full');
    await till.openShifts(['owner']);
    const known: unknown[] = [];
    store.intercept = async ({ path, query }) => {
      if (path !== 'products' || query.get('orderby') !== 'id') return;
      if (query.get('page') === '2')
        known.push(web.bySku('LAST')!.stock_quantity, rows('SELECT 1 FROM sales').length);
      else {
        // Happens while the first page is being answered, so the full pass is already under way
        // when the sale, the website order and the incremental pass arrive.
        await till.sell([till.line({ id, name: 'Last one', selling_price: 1000 })], [till.pay('cash', 1000)]);
        web.placeOrder(web.bySku('O-1')!);
        await shop.call('woo.syncNow', { id: 1, mode: 'incremental' });
      }
    };
    await sync('full');
    // Seen when page two is asked for: the website's stock has gone from 1 to 0, and the till
    // holds its own sale and the website's order. Had the incremental pass waited for the full one
    // to end, this would be 1 and 1.
    expect(known).toEqual([0, 2]);
  });

  it('sends a change at the till by itself', async () => {
    const { web, sync, addProduct } = await openConnectedShop({}, { nudgeMs: 1 });
    await sync('full');
    // The product gets its name in capitals as its SKU. Nothing calls `sync` after this line, so
    // only the nudge, due after 1 ms instead of 3 seconds, can send it.
    await addProduct('Kettle');
    await expect.poll(() => web.bySku('KETTLE')).toBeDefined();
  });

  it('leaves a store that refuses the keys alone until it is given new ones', async () => {
    const { shop, store, id, work, rows, messages } = await openConnectedShop({
      schedule_minutes: 5,
      full_sync_hours: 24,
    });
    await shop.call('woo.setCredentials', { id, ...WRONG_SECRET });
    for (let tick = 0; tick < 5; tick++) await work();
    // Counts the requests of all five ticks together, so a schedule that tried the refused keys
    // again at each tick would go past four.
    expect(store.requests).toHaveLength(4);
    expect(messages('job.dead')[0]).toMatch(/Check the API keys/);

    // Everything here can happen within one millisecond, the precision of these times. Moving the
    // failures back a second makes the new keys clearly later.
    shop.db.exec(
      `UPDATE woo_jobs SET finished_at = strftime('%Y-%m-%dT%H:%M:%fZ', finished_at, '-1 second')`,
    );
    await shop.call('woo.setCredentials', { id, ...STORE_KEYS });
    await work();
    expect(rows('SELECT kind, status FROM woo_jobs').map(Object.values)).toEqual([
      ['full', 'done'],
      ['incremental', 'done'],
    ]);
  });

  // After the label come the status, headers and body of the answer, then the requests expected
  // and the whole-number pauses in milliseconds. A Retry-After of two minutes is too long to sit
  // out within a call, so there is one request and no pause.
  it.each([
    ['429', 429, {}, '', 3, [10_000, 10_000]],
    ['500', 500, {}, '', 5, [1000, 2000]],
    ['503 for two minutes', 503, { 'retry-after': '120' }, '', 1, []],
    ['a maintenance page', 200, {}, '<html>Back soon</html>', 5, [1000, 2000]],
  ])('backs off after %s and catches up later', async (_, status, headers, body, requests, pauses) => {
    const { shop, store, web, id, waits, sync, work, makeJobsDue, rows } = await openConnectedShop();
    web.placeOrder(web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' }));
    store.intercept = (_request, response) => Boolean(response.writeHead(status, headers).end(body));
    await sync('full');
    // A second round straight away must do nothing, because the failed job is not due yet. The
    // request count and the single attempt below would both show it.
    await work();
    expect(store.requests).toHaveLength(requests);
    // The rate limiter's own waits are fractions.
    expect(waits.filter(Number.isInteger)).toEqual(pauses);
    expect(await shop.call('woo.jobs', { id })).toMatchObject([{ status: 'queued', attempts: 1 }]);
    store.intercept = null;
    makeJobsDue();
    await work();
    expect(rows('SELECT total FROM sales')).toEqual([{ total: 200 }]);
  });

  it('takes orders in while the store fails with a product that both sides have', async () => {
    const { store, web, sync, addProduct, rows } = await openConnectedShop();
    for (const name of ['Kettle', 'Pot']) await addProduct(name, { opening_stock: 9 });
    await sync('full');
    // Looks at what the store is about to answer, so a whole list fails as soon as one product in
    // it has the word. The order for the pot does not, and has to come through.
    store.intercept = (_request, response, work) =>
      JSON.stringify(work()).includes('Cursed') && Boolean(response.writeHead(500).end());
    web.saveProduct({ id: web.bySku('KETTLE')!.id, description: 'Cursed' });
    web.placeOrder(web.bySku('POT')!);
    await sync();
    expect(rows('SELECT source_ref_id FROM sales')).toHaveLength(1);
  });

  it.each(['products', 'products/categories', 'settings/general/woocommerce_calc_taxes', 'customers'])(
    'takes orders in from a store that never shows its %s, and says that it failed',
    async (path) => {
      const { store, web, sync, addProduct, rows, messages } = await openConnectedShop();
      const tax_rate_id = Number(rows('SELECT id FROM tax_rates WHERE rate > 0')[0]!.id);
      // The category and the tax rate give the pass a reason to ask for the paths that fail in the
      // cases above.
      await addProduct('Kettle', { opening_stock: 9, category_name: 'Kitchen', tax_rate_id });
      web.placeOrder(web.saveProduct({ name: 'Kettle', sku: 'KETTLE', regular_price: '10.00' }));
      store.intercept = (request, response) =>
        request.path === path && Boolean(response.writeHead(500).end('<p>Critical error</p>'));
      await sync('full');
      expect(rows('SELECT total FROM sales')).toEqual([{ total: 1000 }]);
      // The sale alone is not enough: a pass that skipped the broken part silently would leave the
      // shop unaware of it.
      expect(messages('job.retry')).not.toEqual([]);
    },
  );

  it('goes on past whatever the store fails with, and says so', async () => {
    const { shop, store, web, id, sync, makeJobsDue, addProduct, product, rows, messages } =
      await openConnectedShop({ publish_status: 'publish', customers: 'both' });
    await addProduct('Kettle', { opening_stock: 9 });
    await sync('full');
    // The website breaks down over every record that has this word.
    const isBroken = (record: unknown) => JSON.stringify(record).includes('Cursed');
    store.intercept = ({ body }, response, work) => {
      // The order of the two checks matters. A broken record that is being sent is refused before
      // `work()` runs, so the website never stores it; otherwise the answer itself is examined.
      if (isBroken(body) || isBroken(work()))
        return Boolean(response.writeHead(500).end('<p>Critical error</p>'));
    };
    const order = (details: object = {}) => web.placeOrder(web.bySku('KETTLE')!, 1, details);
    // Readable orders stand on both sides of the broken one. The ID of this first one is where the
    // event below says that the reading got stuck.
    const before = order();
    order({ customer_note: 'Cursed' });
    order();
    const cap = web.saveProduct({ name: 'Cap', sku: 'CAP', type: 'variable' });
    // The broken variation spoils its parent Cap, and Tea comes after it to show that the pass
    // carries on.
    web.saveProduct({ parent_id: cap.id, sku: 'Cursed', regular_price: '5.00' });
    web.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '2.00' });
    const cursed = { description: 'Cursed', category_name: 'Cursed' };
    // Broken and good products alternate, so each good one is reached only by going on past a
    // failure. Aaa also has a category that the website refuses.
    for (const [name, details] of Object.entries({
      Aaa: cursed,
      Bowl: {},
      Cup: { description: 'Cursed' },
      Dish: {},
    }))
      await addProduct(name, details);
    await shop.call('customers.save', { name: 'Cursed Ann', email: 'ann@example.com' });
    await shop.call('customers.save', { name: 'Bo', email: 'bo@example.com' });
    // Three passes meet the same failures, so the checks below also prove that neither the event
    // nor the jobs pile up.
    for (const mode of ['incremental', 'full', 'incremental'] as const) await sync(mode);

    expect(rows('SELECT source_ref_id FROM sales')).toHaveLength(2);
    expect(product('TEA')).toMatchObject({ selling_price: 200 });
    expect(['BOWL', 'DISH'].map((sku) => web.bySku(sku)?.name)).toEqual(['Bowl', 'Dish']);
    expect([...web.customers.values()].map(({ email }) => email)).toEqual(['bo@example.com']);
    expect(messages('record.unreadable')).toEqual([
      expect.stringContaining(`(orders, after ID ${before.id})`),
    ]);
    const failed = (await shop.call('woo.jobs', { id, status: 'queued' })).map(({ kind }) => kind);
    // One job for each broken record: the order, Cap, Ann, and the products Aaa and Cup. Records
    // that worked leave nothing in the queue.
    expect(failed.sort()).toEqual([
      'pull_order',
      'pull_product',
      'push_customer',
      'push_product',
      'push_product',
    ]);
    // The order that can't be read holds its goods.
    expect(web.bySku('KETTLE')).toMatchObject({ stock_quantity: 6 });

    store.intercept = null;
    makeJobsDue();
    await sync();
    expect(rows('SELECT source_ref_id FROM sales')).toHaveLength(3);
    await sync('full');
    expect(['AAA', 'CUP'].map((sku) => web.bySku(sku)?.name)).toEqual(['Aaa', 'Cup']);
    expect(rows('SELECT name FROM product_variants')).toHaveLength(1);
    expect(await shop.call('woo.jobs', { id, status: 'queued' })).toEqual([]);
  });

  it('quits in the middle of a full pass, and resumes it at the next page', async () => {
    const { shop, store, web, work, newEngine, rows } = await openConnectedShop();
    for (let n = 0; n < 120; n++) web.saveProduct({ name: `P${n}`, regular_price: '1.00' });
    const secondPage = Promise.withResolvers<void>();
    store.intercept = ({ query }) => {
      if (query.get('page') !== '2') return false;
      secondPage.resolve();
      // Claims the request without ever answering it, which holds the engine in the middle of the
      // pass until it is closed.
      return true;
    };
    // Not awaited, since the round cannot end while the second page hangs.
    void work();
    await secondPage.promise;
    await shop.app.woo.close();

    store.intercept = null;
    store.requests.length = 0;
    // Plays the next start of the program, where the job left as "running" is queued again.
    newEngine();
    await work();
    // One request means that only page two was fetched. The first page's products were kept,
    // together with the place that the pass had reached.
    expect(store.requests.filter((request) => request === 'GET products')).toHaveLength(1);
    expect(rows('SELECT 1 FROM products')).toHaveLength(120);
    // Being cut short by a shutdown does not count as a failure, so it uses up none of the
    // attempts.
    expect(rows('SELECT status, attempts FROM woo_jobs')).toEqual([{ status: 'done', attempts: 0 }]);
  });
});

describe('the job queue', () => {
  it('finds a website again that was away for longer than a pass waits for it', async () => {
    const { store, work, rows, makeJobsDue } = await openConnectedShop({ schedule_minutes: 5 });
    store.intercept = () => {
      throw new StoreRefusal(503, 'down');
    };
    // Enough rounds to use up every attempt of a pass, so that the recovery below cannot come from
    // an ordinary retry.
    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
      await work();
      makeJobsDue();
    }
    store.intercept = null;
    // Unlike refused keys, an outage does not hold the schedule back: the passes are queued again
    // with nobody's help.
    await work();
    expect(new Set(rows('SELECT status FROM woo_jobs').map(({ status }) => status))).toEqual(
      new Set(['done']),
    );
  });

  it('runs a pass at once that a person asks for, though it has failed and waits', async () => {
    const { shop, id, store, work, sync, product } = await openConnectedShop();
    store.data.saveProduct({ name: 'Tea', sku: 'TEA', regular_price: '3.50' });
    store.intercept = () => {
      throw new StoreRefusal(503, 'down');
    };
    await sync();
    store.intercept = null;
    // The website is back, but the failed pass still has to wait, so this round brings nothing.
    // Only the request of a person, below, lifts that wait.
    await work();
    expect(product('TEA')).toBeUndefined();
    await shop.call('woo.syncNow', { id, mode: 'incremental' });
    await work();
    expect(product('TEA')).toMatchObject({ selling_price: 350 });
  });

  it('hands out orders first, merges twins and gives up at the eighth failure', async () => {
    const { shop, id, rows, makeJobsDue } = await openConnectedShop();
    const ctx = shop.ctx();
    const pass = enqueue(ctx, id, { kind: 'incremental', dedupe_key: 'incremental' });
    const order = (payload: string) => enqueue(ctx, id, { kind: 'pull_order', dedupe_key: 'order', payload });
    // The same `dedupe_key` gives back the same job, and the later payload replaces the earlier
    // one.
    expect(order('first')).toBe(order('second'));
    expect(claimDue(ctx, id)).toMatchObject([{ payload: 'second' }, { id: pass }]);
    // Arrives while its twin is claimed and running. After the recovery there must still be one
    // order to hand out, with the newest payload.
    order('third');
    recoverStale(ctx);
    expect(claimDue(ctx, id)).toMatchObject([{ payload: 'third' }, { id: pass }]);

    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt++) {
      // A twin asked for during the run must not get round the wait: after the failure, nothing
      // may be due until `makeJobsDue`.
      enqueue(ctx, id, { kind: 'incremental', dedupe_key: 'incremental' });
      // The last argument marks the failure as retryable. Failures one to seven put the job back
      // in the queue, and the eighth ends it.
      expect(failJob(ctx, pass, 'Down', true)).toBe(attempt < MAX_ATTEMPTS ? 'queued' : 'dead');
      if (attempt === MAX_ATTEMPTS) break;
      expect(claimDue(ctx, id)).toEqual([]);
      makeJobsDue();
      expect(claimDue(ctx, id)).toMatchObject([{ id: pass, attempts: attempt }]);
    }
    await shop.call('woo.removeConnection', { id });
    // Removal discards the jobs that are still open, including the claimed order, while the pass
    // that had already died stays dead.
    expect(rows('SELECT status FROM woo_jobs ORDER BY id').map(({ status }) => status)).toEqual([
      'dead',
      'discarded',
      'discarded',
    ]);
  });
});
