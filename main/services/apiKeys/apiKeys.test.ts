import { afterEach, beforeEach, expect, test } from 'vitest';

import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let cloud: TestCloud;
let shop: Shop;
beforeEach(async () => {
  cloud = await startCloud();
  shop = openShop({ modules: ['sync', 'api'] });
});
afterEach(async () => {
  await cloud.close();
  shop.close();
});

const audited = () =>
  shop.db.prepare(`SELECT action, after_json FROM audit_logs WHERE entity = 'api_key' ORDER BY id`).all();

test('a key is made, rotated and revoked, and its secret is not kept here', async () => {
  await cloud.connect(shop);
  const made = await shop.call('apiKeys.create', { name: 'Website', scopes: ['products:read'] });
  const rotated = await shop.call('apiKeys.rotate', { id: made.key.id });
  expect(rotated.key).toMatchObject({ name: 'Website', created_by: 'Ada Owner', rate_limit: null });
  await shop.call('apiKeys.revoke', { id: rotated.key.id });
  expect((await shop.call('apiKeys.list')).keys.map(({ status }) => status)).toEqual(['revoked', 'revoked']);
  expect(audited().map(({ action }) => action)).toEqual([
    'api_key.created',
    'api_key.rotated',
    'api_key.revoked',
  ]);
  expect(JSON.stringify(audited())).not.toMatch(new RegExp(`${made.secret}|${rotated.secret}`));
});

test('the service’s refusals keep their reason, anything else reads as offline, and nothing is audited', async () => {
  const offline = { code: 'offline', key: 'errors.api_keys.needs_cloud' };
  await expect(shop.call('apiKeys.list')).rejects.toMatchObject(offline);
  await cloud.connect(shop);
  await expect(
    shop.call('apiKeys.create', { name: 'Website', scopes: ['everything'] }),
  ).rejects.toMatchObject({
    code: 'invalid',
    params: { reason: 'That scope does not exist' },
  });
  await expect(shop.call('apiKeys.revoke', { id: 9 })).rejects.toMatchObject({ code: 'no_such_key' });
  cloud.on('POST /api/api-keys/:id/rotate', () => Promise.reject(new Refusal(503, 'down')));
  await expect(shop.call('apiKeys.rotate', { id: 1 })).rejects.toMatchObject(offline);
  expect(audited()).toEqual([]);
});
