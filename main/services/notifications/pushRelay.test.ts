/*
 * Runs queued pushes against a test cloud to check delivery, a device that the push service has
 * dropped, the kinds of failure, and how long the relay's answer about its support is kept. Each
 * test connects a fresh shop to its own cloud and registers one webpush device. Pushing only fills
 * the outbox; sendQueued then claims what is due and hands it to the transport.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { claimDue } from '../messages/attempts.ts';
import { pushTransport } from '../messages/pushTransport.ts';
import { pushFor } from './push.ts';

let cloud: TestCloud;
let shop: Shop;
const keys = { p256dh: 'p', auth: 'a' };
beforeEach(async () => {
  cloud = await startCloud();
  shop = openShop();
  await cloud.connect(shop);
  await shop.call('push.register', { kind: 'webpush', token: 'phone', keys });
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  await cloud.close();
  shop.close();
});

/**
 * With no acting person nobody is left out, and with no tag each call queues a message of its own.
 */
const push = () => pushFor(shop.ctx(null), { kind: 'backup', title: 'Backup failed' }).queued;
async function sendQueued(): Promise<void> {
  // The first send that fails ends the loop and passes its error to the caller, which the failure
  // cases rely on.
  for (const { id, channel, recipient, body } of claimDue(shop.ctx(null))) {
    await pushTransport(shop.app)?.send({ id, channel, recipient, body });
  }
}

it('relays a push, and switches off a device that the push service no longer knows', async () => {
  vi.stubEnv('ZVL_WORKSPACE_ID', 'w1');
  cloud.push.gone.add('phone');
  expect([push(), push()]).toEqual([1, 1]);
  await sendQueued();
  // Two messages were queued but one is sent: its answer switches the device off, and the second
  // is no longer relayed.
  expect(cloud.push.sent).toMatchObject([
    { token: 'phone', keys, payload: { title: 'Backup failed', workspace: 'w1' } },
  ]);
  expect(await shop.call('push.devices')).toMatchObject([{ enabled: false, last_error: expect.any(String) }]);
  // Devices that are switched off are not selected for queueing, so nothing is added.
  expect(push()).toBe(0);
});

// Each row pairs the name of the expected error with what the relay does. A refusal with
// push_disabled counts as not configured, another refusal stays an ApiError, and a throttled
// result for the device gives a plain Error.
it.each([
  ['TransportOfflineError', () => cloud.close()],
  ['TransportNotConfiguredError', () => Promise.reject(new Refusal(403, 'push_disabled'))],
  ['ApiError', () => Promise.reject(new Refusal(400, 'bad_request'))],
  ['Error', () => ({ results: [{ status: 'throttled' }] })],
])('fails with a %s', async (name, relay) => {
  cloud.on('POST /api/push/send', relay);
  push();
  await expect(sendQueued()).rejects.toMatchObject({ name });
});

it('asks the relay what it supports again a minute after a failure', async () => {
  cloud.on('GET /api/push/config', () => Promise.reject(new Refusal(403, 'push_disabled')));
  vi.setSystemTime('2026-03-02T12:00:00Z');
  await shop.call('push.config');
  // The relay answers again from here on, but the refusal is kept for 60 seconds, so the old
  // reason still comes back. At exactly 12:01:00 it has expired and the relay is asked anew.
  cloud.on('GET /api/push/config', () => ({ fcm: true }));
  expect(await shop.call('push.config')).toMatchObject({ fcm: false, reason: 'push_disabled' });
  vi.setSystemTime('2026-03-02T12:01:00Z');
  expect(await shop.call('push.config')).toMatchObject({ fcm: true, reason: null });
});
