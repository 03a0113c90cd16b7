/*
 * Runs whole sync passes of one till against a test cloud and checks what they leave in the
 * outbox, the tables, the sync state and the events sent to the windows. A test first arranges
 * what the server answers or holds: `cloud.on` sets the reply of one route,
 * `cloud.sync.options.network` wraps the sync traffic, and `sendFromElsewhere` puts a record on
 * the server as another device would. Then it runs `pass()` and looks at the result. The helpers
 * read `business`, `cloud` and `shop`, which are replaced before each test, so they work only
 * inside one.
 */
import { randomBytes } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { enqueueSync } from '../../db/outbox.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { uuid } from '../../db/time.ts';
import type { TestCloud } from '../../testing/cloud/index.ts';
import { type CloudHandler, Refusal } from '../../testing/cloud/server.ts';
import { SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import { keepFile } from '../catalogue/imports/keptFiles.ts';
import { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';
import type { UploadedChange } from '../cloud/wire.ts';
import { forgetSenderSyncState } from './broughtInCopy.ts';
import { recoverTransportFailures } from './queue.ts';
import { CATCHUP_ENTITIES, PULL_CURSOR, readState, writeState } from './state.ts';

let business: SyncedShops;
let cloud: TestCloud;
let shop: Shop;
// The emptying comes after `settle`, so that what the setup itself queued, requested and announced
// is not counted. Tests rely on it when they take `outbox()[0]` for their own entry or compare all
// push requests.
beforeEach(async () => {
  business = await openSyncedShops(1);
  cloud = business.cloud;
  shop = business.shops[0]!;
  await business.settle();
  shop.db.exec('DELETE FROM sync_queue');
  cloud.requests.length = 0;
  shop.platform.sent.length = 0;
});
// The spies sit on `performance` and on the prototype of `ApiClient`, which all tests here share,
// so one left in place would change the tests after it.
afterEach(async () => {
  vi.restoreAllMocks();
  await business.close();
});

const PUSH = 'POST /api/sync/push';
const PULL = 'POST /api/sync/pull';
/**
 * A failed exchange does not reject this call. It resolves to the sync status, with the failure in
 * `last_error` or `blocked`.
 */
const pass = () => shop.call('sync.runNow');
const addBrand = (name = 'Acme') => insertRow(shop.ctx(), 'brands', { name });
const outbox = () => shop.db.prepare<Tables['sync_queue']>('SELECT * FROM sync_queue ORDER BY id').all();
const events = (of: Shop, channel: string) =>
  of.platform.sent.filter((sent) => sent.channel === channel).map(({ payload }) => payload);
const refuse =
  (status: number): CloudHandler =>
  () =>
    Promise.reject(new Refusal(status, 'no', `Refused with ${status}`));
/**
 * The status is 200, so only the content tells that a hotspot's page answered instead of the sync
 * server. A pass has to treat that as not having reached the server.
 */
const html: CloudHandler = ({ response }) =>
  response.writeHead(200, { 'content-type': 'text/html' }).end('<h1>Hotel Wi-Fi</h1>');

/**
 * Gives every entry of a push the same result, under the entry's own idempotency key, so that each
 * result can be matched to what was sent. It holds for later passes too, until the route is given
 * another answer.
 */
function answerEach(result: object) {
  cloud.on(PUSH, ({ json }) => ({
    results: json<{ items: UploadedChange[] }>().items.map(({ idempotency_key }) => ({
      idempotency_key,
      ...result,
    })),
  }));
}

/**
 * The record goes to the server only, and the till gets it with its next pull. `fields` is spread
 * last, so it can replace the old dates, and a fixed `entity_uuid` lets a test send a later
 * version of the same record.
 */
function sendFromElsewhere(entity: string, fields: object, entity_uuid = uuid()) {
  const payload = { created_at: '2020-01-01', updated_at: '2020-01-01', ...fields };
  const sender = { idempotency_key: uuid(), device_id: 'elsewhere', branch_id: null };
  cloud.sync.business().accept({ ...sender, entity, entity_uuid, operation: 'upsert', payload });
}

describe('sending', () => {
  // The rows pin down a batch's two limits. 250 small entries go as 100, 100 and 50. Of the
  // entries with 51,500 characters, 40 make 2,060,000 and still fit, while a 41st would make
  // 2,111,500 and has to start the next batch. An entry of 3 MiB is still sent, alone, and its
  // neighbours do not jump over it to share a batch.
  test.each([
    ['250 small entries', Array<number>(250).fill(0), [100, 100, 50]],
    ['one that is too large for any batch', [0, 3 * 2 ** 20, 0], [1, 1, 1]],
    ['entries that fill a batch early', Array<number>(45).fill(51_500), [40, 5]],
  ])('batches %s', async (_, sizes, batches) => {
    for (const size of sizes) enqueueSync(shop.ctx(), 'brands', uuid(), 'upsert', { name: 'x'.repeat(size) });
    expect(await pass()).toMatchObject({ pending: 0, last_push_at: expect.any(String) });
    const pushes = cloud.requests.filter(({ path }) => path === '/api/sync/push');
    expect(pushes.map(({ body }) => JSON.parse(String(body)).items.length)).toEqual(batches);
  });

  // The last column tells whose fault the failure is. Only the 400 is about what was sent, so only
  // it uses up one of the entry's attempts. A lost connection, a refused sign-in or an unreadable
  // reply could otherwise make a sound change fail for good.
  test.each([
    ['500', refuse(500), 'Refused with 500', 0],
    ['429', refuse(429), 'Refused with 429', 0],
    ['401', refuse(401), 'Refused with 401', 0],
    ['a web page', html, 'Could not reach the server', 0],
    ['no results', () => ({}), 'could not be read', 0],
    ['400', refuse(400), 'Refused with 400', 1],
  ])('keeps the change when the server answers %s', async (_, handler, message, attempts) => {
    addBrand();
    cloud.on(PUSH, handler);
    expect((await pass()).last_error).toContain(message);
    expect(outbox()).toMatchObject([{ status: 'pending', attempts }]);
  });

  test('a refused entry waits longer each time, fails at the eighth, and goes when it is retried', async () => {
    addBrand();
    answerEach({ status: 'invalid', message: 'Not this one' });
    for (let attempt = 1; attempt <= 8; attempt++) {
      await pass();
      const { next_attempt_at, updated_at, attempts } = outbox()[0]!;
      expect(attempts).toBe(attempt);
      // The shortest wait that is accepted doubles with each attempt: 1.8 seconds after the first,
      // 230.4 seconds after the eighth.
      expect(Date.parse(next_attempt_at!) - Date.parse(updated_at)).toBeGreaterThan(2 ** attempt * 900);
      // This extra pass comes while the entry is still waiting, so it must not send it. If it did,
      // the attempts would be at eight too early and the entry would already count as failed.
      if (attempt === 7) expect((await pass()).failed).toBe(0);
      // Puts the next attempt in the past. Otherwise the next round's pass would leave the entry
      // alone and `attempts` would not rise.
      shop.db.exec(`UPDATE sync_queue SET next_attempt_at = '2000-01-01'`);
    }
    expect(await pass()).toMatchObject({
      failed: 1,
      pending: 0,
      blocked: { direction: 'push', label: 'Acme', error: 'Not this one' },
    });
    // The server did answer and refused the entry, so the recovery meant for lost connections must
    // leave it failed. Only the explicit retry brings it back.
    expect(recoverTransportFailures(shop.ctx())).toBe(0);
    expect((await shop.call('sync.queue', {})).rows).toMatchObject([{ entity: 'brands', status: 'failed' }]);
    expect(await shop.call('sync.retryFailed')).toEqual({ retried: 1 });
    answerEach({ status: 'accepted' });
    expect(await pass()).toMatchObject({ failed: 0, pending: 0, blocked: null });
  });

  // One refusal is enough for a retry, without waiting for the eighth. The pass follows at once,
  // so the retry must also end the entry's waiting time.
  test.each(['conflict', 'invalid'])('retrying sends what the server refused once (%s)', async (status) => {
    addBrand();
    answerEach({ status });
    expect(await pass()).toMatchObject({ blocked: { label: 'Acme' } });
    expect(await shop.call('sync.retryFailed')).toEqual({ retried: 1 });
    answerEach({ status: 'accepted' });
    expect(await pass()).toMatchObject({ conflicts: 0, pending: 0, blocked: null });
  });

  test('a change for which the server refuses the whole request holds up no other', async () => {
    const sound = cloud.sync.options.network;
    // Refuses any request that mentions the bad name, whatever else is in it. The three brands
    // would go in one batch, so Acme and Globe can arrive only if the till sends them apart from
    // Bad.
    cloud.sync.options.network = (request, handle) =>
      JSON.stringify(request.json()).includes('Bad')
        ? Promise.reject(new Refusal(422, 'no', 'Bad name'))
        : sound(request, handle);
    for (const name of ['Acme', 'Bad', 'Globe']) addBrand(name);
    expect((await pass()).last_error).toBe('Bad name');
    sendFromElsewhere('brands', { name: 'Fresh' });
    shop.db.exec(`UPDATE sync_queue SET next_attempt_at = NULL`);
    expect(await pass()).toMatchObject({ last_error: null, pending: 1, blocked: { label: 'Bad' } });
    // The three brands made here and the one from elsewhere: reading went on although one entry
    // could not be sent.
    expect(tillOf(shop).value('SELECT COUNT(*) FROM brands')).toBe(4);
  });

  test('entries that an early version gave up for a lost connection wait again', () => {
    addBrand();
    shop.db.exec(`UPDATE sync_queue SET status = 'failed', attempts = 8, last_error = 'Server returned 502'`);
    recoverTransportFailures(shop.ctx());
    expect(outbox()).toMatchObject([{ status: 'pending', attempts: 0, last_error: null }]);
  });

  // Keeping the local version leaves the change waiting to be sent again, hence one pending entry.
  // Keeping the server's version gives the local change up, and nothing is left to send.
  test.each([
    ['keep_local', 1],
    ['keep_server', 0],
  ])('a conflict is settled with %s', async (resolution, pending) => {
    addBrand();
    answerEach({ status: 'conflict' });
    expect(await pass()).toMatchObject({
      conflicts: 1,
      blocked: { error: 'Conflicting change on the server' },
    });
    expect(await shop.call('sync.resolveConflict', { id: outbox()[0]!.id, resolution })).toMatchObject({
      conflicts: 0,
      pending,
    });
    await expect(shop.call('sync.resolveConflict', { id: 999_999, resolution })).rejects.toMatchObject({
      code: 'not_found',
    });
  });

  test('an edit made while its record is on the way becomes an entry of its own', async () => {
    const id = addBrand();
    cloud.sync.options.network = (_, handle) => {
      // The edit is made while the request is under way, when its content is already fixed. It
      // adds a second entry, so the length check lets it happen only once. The server's acceptance
      // may then settle the first entry alone: the row itself stays `pending`, or the edit would
      // be taken for sent.
      if (outbox().length === 1) updateRow(shop.ctx(), 'brands', id, { name: 'Edited' });
      return handle();
    };
    await pass();
    expect(outbox().map(({ status }) => status)).toEqual(['synced', 'pending']);
    expect(tillOf(shop).value('SELECT sync_status FROM brands')).toBe('pending');
  });

  test('a row that could not be queued is queued by the next pass, and one that still cannot stops nothing', async () => {
    // Lets the brand be stored but not queued. The block can name it only by table and id, as
    // there is no outbox entry to describe.
    shop.db.exec(`CREATE TEMP TRIGGER refuse BEFORE INSERT ON sync_queue WHEN NEW.payload_json ->> 'name' = 'Bad'
      BEGIN SELECT RAISE(ABORT, 'No room'); END`);
    const id = addBrand('Bad');
    addBrand('Good');
    expect(await pass()).toMatchObject({
      last_error: null,
      pending: 1,
      blocked: { label: `brands ${id}`, error: 'No room' },
    });
    shop.db.exec('DROP TRIGGER refuse');
    expect(await pass()).toMatchObject({ pending: 0, blocked: null });
    expect(outbox().map(({ status }) => status)).toEqual(['synced', 'synced']);
  });
});

describe('reading', () => {
  // `group_concat` over no rows gives null, so null means that no brand was stored.
  const brands = () => tillOf(shop).value<string | null>('SELECT group_concat(name) FROM brands');

  // `constructor` is a property that every plain object inherits, so a careless lookup by table
  // name would find something for it. The odd key must not reach the SQL as a column name. The
  // sender's id of 77 is not taken over either: the row gets this till's next id, which is 1.
  test('ignores unknown tables and columns, applies the rest and tells the windows', async () => {
    const moments = { server_version: 900, updated_at: '2020-01-01' };
    const payload = {
      id: 77,
      name: 'Acme',
      created_at: '2020-01-01',
      updated_at: '2020-01-01',
      'x); DROP TABLE sales; --': 1,
    };
    const changes = ['settings', 'constructor', 'brands'].map((entity) => ({
      entity,
      entity_uuid: 'u',
      operation: 'upsert',
      payload,
      ...moments,
    }));
    cloud.on(PULL, () => ({ changes, cursor: '900', has_more: false }));
    expect(await pass()).toMatchObject({ last_error: null, online: true });
    expect(shop.db.prepare('SELECT id, name FROM brands').all()).toEqual([{ id: 1, name: 'Acme' }]);
    expect(events(shop, 'event.dataChanged')).toEqual([
      { channel: 'sync.applied', tables: ['brands'], reason: 'sync_applied' },
    ]);
  });

  // Only the web page counts as offline, since a server that answers 401 or 500 was reached. The
  // change without a uuid is turned down while the page is checked, before anything is applied, so
  // the cursor 99 is not stored either.
  test.each([
    ['a web page', html, false],
    ['401', refuse(401), true],
    ['500', refuse(500), true],
    ['other JSON', () => ({ welcome: true }), true],
    ['a change without a uuid', () => ({ changes: [{ entity: 'brands', payload: {} }], cursor: '99' }), true],
  ])('leaves the database as it was when the server answers %s', async (_, handler, online) => {
    const before = tillOf(shop).dump();
    cloud.on(PULL, handler);
    expect(await pass()).toMatchObject({ last_error: expect.any(String), online });
    expect(tillOf(shop).dump()).toEqual(before);
  });

  // The two rows fail at different moments. The missing price fails while the change is being
  // applied, so the change at fault is known. The missing category shows only at the commit, and
  // `findBrokenLink` has to apply the changes again to find the one to name.
  test.each([
    ['cannot be written', 'products', { name: 'Tea', sku: 'T-1', selling_price: null }, 'Tea (T-1)'],
    ['breaks a link at the commit', 'products', { name: ' Tea ', category_id: 4040 }, 'Tea'],
  ])(
    'a page with a change that %s is not stored, and the change is named',
    async (_, entity, fields, label) => {
      // However slow the computer, the page is one slice.
      vi.spyOn(performance, 'now').mockReturnValue(0);
      // Links are checked at the commit where lines are replaced.
      const replaceLines = () =>
        sendFromElsewhere('modifier_groups', { name: 'Heat', options: [{ name: 'Hot' }] }, 'heat');
      // The first round stores the group, so that the same group in the failing page replaces
      // lines that exist. The events are emptied after it, because the failing page must not
      // announce anything.
      replaceLines();
      await pass();
      shop.platform.sent.length = 0;
      const cursor = readState(shop.db, PULL_CURSOR);
      replaceLines();
      sendFromElsewhere('brands', { name: 'Acme' });
      sendFromElsewhere(entity, fields, 'bad');
      const { blocked, last_error } = await pass();
      expect(blocked).toMatchObject({ direction: 'pull', entity, label, error: last_error });
      // The whole block is compared, including `since`: the same failure met again keeps the time
      // at which it began.
      expect((await pass()).blocked).toEqual(blocked);
      expect([brands(), readState(shop.db, PULL_CURSOR), events(shop, 'event.dataChanged')]).toEqual([
        null,
        cursor,
        [],
      ]);

      cloud.sync.options.keepsHistory = false;
      sendFromElsewhere(entity, { name: 'Tea' }, 'bad');
      expect(await pass()).toMatchObject({ blocked: null, last_error: null });
      expect(brands()).toBe('Acme');
    },
  );

  // Slices of a page are committed one by one, and the cursor is stored only with the last.
  // Movements stored before the bad entry therefore arrive a second time, and have to be
  // recognised by their version for the stock to stay at 100.
  test('a large page that fails halfway is read again, and no stock is counted twice', async () => {
    const product = await tillOf(shop).product({ opening_stock: 0 });
    const links = {
      product_id__uuid: tillOf(shop).value('SELECT uuid FROM products'),
      warehouse_id__uuid: tillOf(shop).value('SELECT uuid FROM warehouses'),
    };
    for (let i = 0; i < 100; i++)
      sendFromElsewhere('stock_movements', { ...links, movement_type: 'purchase', quantity: 1 });
    sendFromElsewhere('journal_entries', {}, 'bad');
    expect((await pass()).blocked).toMatchObject({ entity: 'journal_entries' });
    cloud.sync.business().log.find(({ change }) => change.entity_uuid === 'bad')!.cleared = true;
    expect((await pass()).blocked).toBeNull();
    expect(tillOf(shop).stock(product)).toBe(100);
  });

  test('tries every waiting change, however many before it still wait', async () => {
    const waiting = (name: string, parent: string) => {
      const payload = { code: name, name, type: 'asset', parent_id: 1, parent_id__uuid: parent };
      sendFromElsewhere('accounts', payload, name);
    };
    // The 1,100 accounts wait for a parent that is never sent, so they never make room. A pass
    // that tried only the first so many would not get to `z`, although its parent has come.
    for (let i = 0; i < 1100; i++) waiting(`a${i}`, 'never');
    waiting('z', 'parent');
    await pass();
    sendFromElsewhere('accounts', { code: 'parent', name: 'Parent', type: 'asset' }, 'parent');
    await pass();
    expect(
      tillOf(shop).value(
        `SELECT p.name FROM accounts a JOIN accounts p ON p.id = a.parent_id WHERE a.uuid = 'z'`,
      ),
    ).toBe('Parent');
  });

  test('signs out a person who was switched off elsewhere, and reloads the settings that arrive', async () => {
    const office = await business.join();
    await business.settle();
    shop.app.setSession(shop.ctx('cashier').user);
    updateRow(office.ctx(), 'users', tillOf(office).personId('cashier'), { is_active: false });
    await office.call('settings.update', { business_name: 'New name' });
    await business.settle();
    expect([shop.app.session, shop.app.settings().business_name]).toEqual([null, 'New name']);
    expect(events(shop, 'event.sessionExpired')).toHaveLength(1);
    expect(events(shop, 'event.dataChanged').at(-1)).toMatchObject({ channel: 'settings.update' });
  });
});

test('a reset ordered elsewhere clears this till before it sends, once, also when its acknowledgement is lost', async () => {
  const office = await business.join();
  await business.settle();
  await tillOf(shop).customer({ name: 'Practice' });
  const { phrase } = await office.call('dataReset.preview', { groups: [] });
  await office.call('dataReset.perform', {
    groups: ['customers'],
    phrase,
    password: SHOP_PASSWORD,
    acknowledged: true,
  });
  const receipts: unknown[] = [];
  cloud.on('POST /api/sync/resets/:id/ack', ({ json }) => {
    // `push` returns the new length, so only the first acknowledgement is lost. The till has
    // cleared its one customer by then, and reports 0 rows when it acknowledges again. The windows
    // must still hear of the reset only once, with the 1 row.
    if (receipts.push(json()) === 1) throw new Refusal(502, 'lost');
  });
  expect((await pass()).last_error).toBe('lost');
  expect((await pass()).last_error).toBeNull();
  expect(receipts).toEqual([1, 0].map((rows_cleared) => ({ status: 'applied', rows_cleared, remaining: 0 })));
  expect(events(shop, 'event.dataReset')).toMatchObject([
    { groups: ['customers'], by: 'owner', rows: 1, here: false },
  ]);
  expect(cloud.sync.business().log.filter(({ change }) => change.entity === 'customers')).toEqual([]);
});

// Without the cursor, the copy reads from the beginning instead of from where its sender had got
// to. Settings that do not belong to the sender's sync, such as `stations.mode`, stay.
test.each([
  [false, 0],
  [true, 1],
])('a copy for another computer forgets its sender (keepUnsent: %s)', (keepUnsent, pending) => {
  addBrand();
  writeState(shop.db, 'stations.mode', 'shared');
  forgetSenderSyncState(shop.db, { keepUnsent });
  expect(['device.self', PULL_CURSOR, 'stations.mode'].map((key) => readState(shop.db, key))).toEqual([
    null,
    null,
    'shared',
  ]);
  expect(outbox()).toHaveLength(pending);
});

// The web device has the latest time of all, but is no till: it must raise neither the count nor
// `last_synced_at`.
test('the tills of the business are counted, and asked to sync only by a connected computer', async () => {
  const devices = [
    { kind: 'till', last_synced_at: '2030-05-02' },
    { kind: 'till', last_synced_at: '2030-05-01' },
    { kind: 'till', last_synced_at: null },
    { kind: 'web', last_synced_at: '2030-06-01' },
  ];
  cloud.on('GET /api/sync/devices', () => ({ devices, sync_requested_at: null }));
  const summary = () => shop.call('sync.devices', undefined, { as: null });
  expect(await summary()).toEqual({
    tills: 3,
    never_synced: 1,
    last_synced_at: '2030-05-02',
    sync_requested_at: null,
  });
  await shop.call('sync.requestAll');
  expect(cloud.sync.business().syncRequestedAt).not.toBeNull();
  shop.app.cloud.saveAccount({});
  expect(await summary()).toBeNull();
  await expect(shop.call('sync.requestAll')).rejects.toMatchObject({ code: 'unavailable' });
});

test('a server address that would carry the records in the clear is refused', async () => {
  const save = (server_url: string) => shop.call('settings.update', { sync: { server_url } });
  await expect(save('http://sync.example.com')).rejects.toMatchObject({ code: 'validation' });
  // Plain HTTP is accepted for an address in the private network, where a shop may run its own
  // server.
  await save('http://192.168.1.9:8080');
});

test('what arrived is settled too when its sender had more to send and never comes back', async () => {
  const till = tillOf(shop);
  const { id } = await till.product({ opening_stock: 5 });
  await pass();
  const product = shop.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id)!;
  const at = new Date(Date.now() + 1000).toISOString();
  // The deletion is dated a second ahead, so that it is newer than the product here.
  // `more_follows` says that its sender has more to send, and while that is awaited, `pull` skips
  // the steps that settle what arrived.
  const deletion = { ...product, deleted_at: at, updated_at: at, more_follows: { elsewhere: true } };
  sendFromElsewhere('products', deletion, product.uuid);
  const isDeleted = () => till.value('SELECT deleted_at IS NOT NULL FROM products WHERE id = ?', id);
  await pass();
  expect(isDeleted()).toBe(1);
  // Eleven minutes later the sender is no longer awaited, so the settling runs and the product,
  // which still has stock, comes back. Only `Date` is faked, as the pass needs real timers to get
  // on.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 });
  await pass();
  vi.useRealTimers();
  expect(isDeleted()).toBe(0);
});

/** Returns what makes the server know the kind. */
function refuseKind(unknown: string, status = 422): () => void {
  // Any request that names the kind is refused whole, also for the known kinds in it. A push names
  // kinds in its `items`, a pull in its `entities`. The rest goes to the function that was in
  // place before, which the returned function puts back.
  const { network } = cloud.sync.options;
  cloud.sync.options.network = (request, handle) => {
    const { items, entities } = request.json<{ items?: UploadedChange[]; entities?: string[] }>();
    const kinds = entities ?? items!.map(({ entity }) => entity);
    return kinds.includes(unknown)
      ? Promise.reject(new Refusal(status, 'unknown_kind'))
      : network(request, handle);
  };
  return () => {
    cloud.sync.options.network = network;
  };
}

test('a kind of record that the server does not know waits by itself', async () => {
  const accept = refuseKind('loyalty_transactions');
  const customer_id = await tillOf(shop).customer();
  await shop.call('customers.adjustPoints', { customer_id, points: 10 });
  sendFromElsewhere('brands', { name: 'Acme' });
  // As after an update.
  writeState(shop.db, CATCHUP_ENTITIES, '["brands", "loyalty_transactions"]');
  expect(await pass()).toMatchObject({ last_error: null, failed: 0, blocked: null, pending: 1 });
  expect(tillOf(shop).value('SELECT name FROM brands')).toBe('Acme');
  expect(outbox().filter(({ status }) => status !== 'synced')).toMatchObject([
    { entity: 'loyalty_transactions', status: 'pending', attempts: 0 },
  ]);

  // Ends both waits, that of the outbox entry and that of the kind, so that the next pass offers
  // the kind again in both directions.
  const nextDay = () =>
    shop.db.exec(`UPDATE sync_queue SET next_attempt_at = NULL;
      UPDATE sync_state SET value = '' WHERE key GLOB 'new_kind_unknown_until:*'`);
  nextDay();
  sendFromElsewhere('brands', { name: 'Globe' });
  expect(await pass()).toMatchObject({ last_error: null, blocked: null, pending: 1 });
  expect(tillOf(shop).value('SELECT COUNT(*) FROM brands')).toBe(2);

  accept();
  // The next pass still leaves this kind out, and the main cursor moves past the record. It
  // arrives only after `nextDay`, because the kind is still listed for catching up and is then
  // read from the beginning. The two rows at the end are this one and the till's own.
  sendFromElsewhere('loyalty_transactions', { customer_id, points: 5, kind: 'adjust' });
  await pass();
  nextDay();
  expect(await pass()).toMatchObject({ last_error: null, pending: 0 });
  expect(tillOf(shop).value('SELECT COUNT(*) FROM loyalty_transactions')).toBe(2);
});

test('a list of products that is too long for a slow line holds up nothing else', async () => {
  // Taken before the spy replaces it, since the mock passes on to it whatever is short enough.
  const { pushChanges } = ApiClient.prototype;
  vi.spyOn(ApiClient.prototype, 'pushChanges').mockImplementation(function (this: ApiClient, items) {
    const isSlow = items.join().length > 250_000;
    return isSlow ? Promise.reject(new ApiError(0, 'Too slow', 'timeout')) : pushChanges.call(this, items);
  });
  // Random content can hardly be made shorter than its bytes, so the first list stays above
  // 250,000 characters however it is packed. One of 70,000 bytes is about 140,000 characters in
  // hex and gets through. The big list was queued first, so the others have to go past it.
  for (const size of [300_000, 70_000, 70_000])
    keepFile(shop.ctx(), ['name'], [{ id: 1, cells: { name: randomBytes(size).toString('hex') } }], null);
  addBrand();
  expect(await pass()).toMatchObject({ last_error: null, failed: 0, blocked: null, pending: 1 });
  expect(outbox().map(({ entity, status }) => `${entity} ${status}`)).toEqual([
    'product_files pending',
    'product_files synced',
    'product_files synced',
    'brands synced',
  ]);
});

// A 422 puts the unknown kind off for a day and a 500 for ten minutes. In both cases each new kind
// is asked for alone, so points are sent and read although `product_files` has to wait.
test.each([422, 500])(
  'a new kind that the server knows does not wait for another one (%i)',
  async (status) => {
    refuseKind('product_files', status);
    const customer_id = await tillOf(shop).customer();
    await shop.call('products.importBulk', { rows: [{ name: 'Tea' }] });
    await shop.call('customers.adjustPoints', { customer_id, points: 10 });
    addBrand();
    sendFromElsewhere('loyalty_transactions', { customer_id, points: 5, kind: 'adjust' });
    expect(await pass()).toMatchObject({ last_error: null, failed: 0, blocked: null, pending: 1 });
    expect(outbox().filter(({ status }) => status !== 'synced')).toMatchObject([{ entity: 'product_files' }]);
    expect(tillOf(shop).value('SELECT COUNT(*) FROM loyalty_transactions')).toBe(2);
  },
);

test('what a server does not know yet is no change that waits for a lost connection', async () => {
  refuseKind('product_files');
  await shop.call('products.importBulk', { rows: [{ name: 'Tea' }] });
  expect(await pass()).toMatchObject({ blocked: null, pending: 1 });
  // Makes the entry look as if it had waited for years. Together with a server that fails, that
  // could pass for a change held up by the connection, but this one waits only because its kind is
  // unknown.
  shop.db.exec(`UPDATE sync_queue SET created_at = '2020-01-01'`);
  cloud.on(PULL, refuse(500));
  expect(await pass()).toMatchObject({ last_error: 'Refused with 500', blocked: null });
});
