/*
 * Checks how a shop keeps its cloud account and platform settings, and what it does with them,
 * using a real shop and a local test cloud. Connecting the shop gives it a token and the first
 * settings; a test then changes what the cloud offers or refuses and looks at the status, the
 * stored state or the requests. A restart is played by building `CloudServices` again over the
 * same shop, so that whatever survives must come from storage.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { Heartbeat } from '../../host/heartbeat.ts';
import { readCircumstances } from '../../host/problems/circumstances.ts';
import { CrashReports } from '../../host/problems/crashReports.ts';
import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { CloudServices } from './cloudServices.ts';

let cloud: TestCloud;
let shop: Shop;
beforeEach(async () => {
  cloud = await startCloud();
  shop = openShop();
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await cloud.close();
  shop.close();
});

/**
 * The new object stands beside `shop.app.cloud` and does not replace it. `key` is the public key
 * that settings must be signed with, by default that of the test cloud.
 */
const restarted = (key = cloud.platform.publicKey, host = shop.platform) =>
  new CloudServices(shop.app, host, key);
const refusing = (status: number) => () =>
  Promise.reject(new Refusal(status, 'refused', `Refused with ${status}`));

// The first start stores the trimmed token, the second keeps it and adds the code as 123456,
// digits only, and the third finds both stored and ignores the environment.
it('takes a token and the business code from the environment once, and keeps them sealed', () => {
  expect(shop.app.cloud.serviceClient()).toBeUndefined();
  vi.stubEnv('ZVL_CLOUD_TOKEN', ' first-token ');
  restarted();
  vi.stubEnv('ZVL_CLOUD_TOKEN', 'second-token');
  vi.stubEnv('ZVL_BUSINESS_CODE', '123 456');
  restarted();
  vi.stubEnv('ZVL_BUSINESS_CODE', '654321');
  expect(restarted().account()).toMatchObject({ token: 'first-token', org_code: '123456' });
  // Latin-1 maps each byte to one character, so a token stored as plain text would show up in the
  // binary file.
  expect(readFileSync(join(shop.platform.paths.userData, 'account.dat'), 'latin1')).not.toContain(
    'first-token',
  );
});

it('lets the environment name a relay only outside a packaged build', () => {
  vi.stubEnv('ZVL_AI_RELAY_URL', cloud.url);
  // The key is empty and the shop has no account, so the variable is the only source of an
  // address.
  const relay = (isPackaged: boolean) =>
    restarted('', { ...shop.platform, isPackaged }).serviceClient({ override: 'ZVL_AI_RELAY_URL' });
  expect([relay(false), relay(true)]).toEqual([expect.anything(), undefined]);
});

it('sends heartbeats once it has a token', async () => {
  // Without a token this sends nothing, which is why the count at the end is 1 and not 2.
  await new Heartbeat(shop.app).sendHeartbeat();
  await cloud.connect(shop);
  await new Heartbeat(shop.app).sendHeartbeat();
  expect(cloud.devices.heartbeats).toHaveLength(1);
});

it('sends a problem report with or without a token', async () => {
  await cloud.connect(shop);
  const reports = new CrashReports({
    dir: join(shop.folder, 'crash-reports'),
    circumstances: () => readCircumstances(shop.app),
    logFile: join(shop.folder, 'no.log'),
    // The client is asked for at each sending, so the second report goes out after the account was
    // emptied.
    client: () => shop.app.cloud.reportClient(),
  });
  const send = (problem: string) => reports.send(reports.record('main', new Error(problem))!.id);
  expect(await send('With a token')).toEqual({ ok: true, reference: 'R-1' });
  shop.app.cloud.saveAccount({});
  expect(await send('Without one')).toEqual({ ok: true, reference: 'R-2' });
});

it('says so when the build has no key, and asks nobody', async () => {
  // The address is known, so the missing key is the only thing that can hold the call back.
  shop.app.cloud.saveAccount({ service_url: cloud.url });
  expect(await shop.call('platform.refresh')).toMatchObject({
    configured: false,
    last_error: expect.stringContaining('no key'),
  });
  expect(cloud.requests).toEqual([]);
});

it('keeps the configuration across a restart, unless another key signed it', async () => {
  await cloud.connect(shop);
  expect(restarted().platformStatus()).toMatchObject({
    version: 1,
    personalised: true,
    effective: { syncUrl: cloud.url },
  });
  // Only the public key of this second cloud is needed, so it can be closed at once. Stored
  // settings are checked against the key again at a start, and count as absent when it doesn't
  // match.
  const other = await startCloud();
  await other.close();
  expect(restarted(other.platform.publicKey).platformStatus().configured).toBe(false);
});

it('takes only a configuration that is signed, well-formed and newer', async () => {
  await cloud.connect(shop);
  const manager = shop.app.cloud.platformConfig;
  const { signed } = cloud.platform;
  // The first offer carries a signature made for other content, so changing the version alone
  // breaks it. Version 0 is properly signed but older than the current 1: it is passed over
  // without an error.
  const offers = [
    [
      { ...signed({ version: 9 }), signature: signed().signature },
      'The platform settings are not signed by Zorvaline',
    ],
    [signed({ version: 9, kind: 'licence' }), 'That is not a platform settings document'],
    [signed({ version: 1.5 }), 'The platform settings are malformed'],
    [signed({ version: 0 }), null],
  ] as const;
  for (const [config, error] of offers)
    expect([manager.adopt({ config }), manager.error()]).toEqual([false, error]);
  // None of the offers has replaced version 1, and polling finds the same version on the server,
  // so there is nothing to adopt.
  expect([manager.version(), await manager.poll()]).toEqual([1, false]);
  cloud.platform.config.version = 2;
  expect([await manager.poll(), manager.version()]).toEqual([true, 2]);
});

it('falls back to the public copy when refused, and to the stored address only when unreachable', async () => {
  const moved = await startCloud();
  // The settings name another server for the API, so after connecting, calls go to `moved`, while
  // the account still stores the address of `cloud`.
  cloud.platform.config.services.api = { enabled: true, url: moved.url };
  // The copy for this business is refused with 403, so connecting takes the public one.
  cloud.on('POST /api/platform/config', refusing(403));
  await cloud.connect(shop);
  moved.on('POST /api/platform/config', refusing(500), { public: true });
  cloud.platform.config.version = 2;
  // `moved` answers, though with an error, so the stored address is not tried and version 2, which
  // waits there, is not found.
  expect(await shop.call('platform.refresh')).toMatchObject({
    version: 1,
    personalised: false,
    last_error: 'Refused with 500',
  });
  await moved.close();
  // Now `moved` can't be reached at all. The stored address is asked, refuses the business's copy
  // again and gives its public version 2.
  expect(await shop.call('platform.refresh')).toMatchObject({ version: 2, last_error: null });
});

it('applies the owner’s choice at once and passes it on to the other tills', async () => {
  await cloud.connect(shop);
  const own = { mode: 'own', sync: 'own', sync_url: 'http://192.168.1.9' } as const;
  const syncedTo: unknown[] = [];
  // Records the address at the moment sync is started, which proves that the choice is in force
  // before the restart of sync and not after it.
  shop.app.startSync = () => void syncedTo.push(shop.app.cloud.endpoints().syncUrl);
  await expect(shop.call('platform.saveChoice', own, { as: 'manager' })).rejects.toMatchObject({
    code: 'forbidden',
  });
  // The same plain HTTP that passes for a local address is refused for a public host.
  await expect(
    shop.call('platform.saveChoice', { ...own, sync_url: 'http://example.com' }),
  ).rejects.toMatchObject({
    code: 'validation',
  });
  await shop.call('platform.saveChoice', own);
  expect(syncedTo[0]).toBe(own.sync_url);
  expect(shop.platform.sent.map((event) => event.channel)).toContain('event.platformChanged');

  // A second shop on the same cloud plays another till: it receives the choice from the server
  // without making one.
  const office = openShop();
  await cloud.connect(office);
  expect(office.app.cloud.endpoints()).toMatchObject({ syncUrl: own.sync_url, choiceFrom: 'server' });
  office.close();
  // The mode decides: `sync` and `sync_url` still name the own server in the input, but both are
  // reset.
  const back = await shop.call('platform.saveChoice', { ...own, mode: 'platform' });
  expect(back.local_choice).toMatchObject({ sync: 'platform', sync_url: null, source: 'device' });
});

it('tests an address without the token, and answers a failure', async () => {
  await cloud.connect(shop);
  expect(await shop.call('platform.testConnection', { url: cloud.url })).toMatchObject({ ok: true });
  expect(cloud.requests.at(-1)?.headers).not.toHaveProperty('authorization');
  cloud.on('GET /api/health', refusing(503), { public: true });
  // A failed test is a result to show, so the call resolves with the server's message instead of
  // throwing.
  expect(await shop.call('platform.testConnection', { url: cloud.url })).toEqual({
    ok: false,
    message: 'Refused with 503',
  });
});
