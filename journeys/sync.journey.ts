/*
 * Drives the program's window against a test sync server while a second computer of the same
 * business works beside it. The tests share one program and one server and depend on their order:
 * the first enters the server address that the later ones sync with. After that they change what
 * the other computer or the server sends, and check what the pages say about it.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { Refusal } from '../main/testing/cloud/server.ts';
import type { Shop } from '../main/testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../main/testing/syncedShops.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

let business: SyncedShops;
/** The business's other computer, without a window. */
let office: Shop;
let program: Program;
let window: TestWindow;
beforeAll(async () => {
  business = await openSyncedShops(2);
  // `pop` takes this shop out of `business.shops`, which leaves `office` there. Green tea is added
  // before a server is named, so it is a change that has to wait.
  const shop = business.shops.pop()!;
  office = business.shops[0]!;
  await tillOf(shop).product({ name: 'Green tea' });
  program = await startProgram({ shop, env: { ZVL_CLOUD_TOKEN: business.cloud.issueToken('corner-shop') } });
  shop.close();
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await program?.close();
  await business?.close();
});

test('the owner names a server, the waiting changes leave, and another computer’s product appears', async () => {
  await window.open('/settings/sync');
  await window.sees('There is no sync server to send to');
  await window.sees('Stock Movements');
  await window.fill('Server address', 'http://sync.example.com');
  await window.press('Save changes');
  await window.sees('Use an address that starts with https://');
  await window.fill('Server address', business.cloud.url);
  await window.press('Save changes');
  await window.sees('Nothing is waiting to be sent');

  await window.open('/products');
  await window.sees('Green tea');
  // Holds the office back until the server has exactly one stream; by default Vitest would give up
  // after one second.
  await vi.waitFor(() => expect(business.cloud.sync.business().streams.size).toBe(1), 30_000);
  await tillOf(office).product({ name: 'Black coffee' });
  await business.settle();
  await window.sees('Black coffee');
  // Read from the office's own database: 1 means that Green tea went the other way too, and was
  // stored once.
  expect(tillOf(office).value(`SELECT COUNT(*) FROM products WHERE name = 'Green tea'`)).toBe(1);
});

test('the owner sees what went into and out of a drawer at another computer', async () => {
  // Amounts are in cents, so the 2000 taken out below shows as −$20.00.
  await office.call('cash.openShift', { opening_float: 5000 });
  await office.call('cash.movement', { kind: 'cash_out', amount: 2000, reason: 'To the safe' });
  await business.settle();
  await window.open('/cash');
  await window.page.locator('table[aria-label="Past shifts"] tbody tr').click();
  await window.sees('Drawer movements');
  await window.sees('−$20.00');
});

test('a clock that is hours off the server’s is named on every page', async () => {
  const { options } = business.cloud.sync;
  const { network } = options;
  // Sends a date three hours back, then handles the request as usual. The header must be set
  // before the answer goes out.
  options.network = ({ response }, handle) => {
    response.setHeader('date', new Date(Date.now() - 3 * 3_600_000).toUTCString());
    return handle();
  };
  await window.ask('sync.runNow');
  await window.sees('This computer’s clock says');
  options.network = network;
  await window.ask('sync.runNow');
  await window.page.waitForSelector('.shell-notice', { hidden: true });
});

test('a change that cannot be stored is named on every page, until the server no longer sends it', async () => {
  const { cloud } = business;
  const kept = cloud.sync.business();
  const product = {
    entity: 'products',
    entity_uuid: 'broken',
    operation: 'upsert',
    payload: { name: 'Odd jam' },
  } as const;
  kept.accept({ ...product, idempotency_key: 'broken', device_id: 'elsewhere', branch_id: null });
  await window.open('/settings/sync');
  await window.press('Sync now');
  await window.sees('A change to Odd jam from another computer cannot be stored here yet');
  await window.open('/products');
  await window.sees('Sync held back: Odd jam');

  // Pressed first: once the server no longer sends the change, any pass takes the notice away.
  await window.press('Synchronize now');
  kept.log.find(({ change }) => change.entity_uuid === 'broken')!.cleared = true;
  // Each attempt syncs again and gives the notice two seconds to go, so a slow pass is followed by
  // another.
  await vi.waitFor(async () => {
    await window.ask('sync.runNow');
    await window.page.waitForSelector('.shell-notice', { hidden: true, timeout: 2000 });
  }, 30_000);

  // Nothing takes this refusal back, so it has to stay the last step that needs a working pull.
  cloud.on('POST /api/sync/pull', () =>
    Promise.reject(new Refusal(500, 'down', 'The server is being repaired')),
  );
  await window.open('/settings/sync');
  await window.press('Sync now');
  await window.sees('Could not synchronize');
  await window.sees('The server is being repaired');
});
