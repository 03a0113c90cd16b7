/*
 * Checks that several synchronised computers together write to staff once about each piece of
 * news. Three shops share one business, and each test makes something happen on one of them, runs
 * cycles on those that are switched on, and reads every shop's own outbox. Which outbox holds a
 * message shows who took it on. The clock is set by hand, so days of absence pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DEFAULT_BUSINESS_CHOICE } from '../../../shared/cloud/platform.ts';
import { runWithPlatform } from '../../platform/platform.ts';
import { mailSetUp } from '../../testing/mailServer.ts';
import type { Shop } from '../../testing/shop.ts';
import { openSyncedShops, type SyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';
import { CHOICE_OPTION } from '../cloud/cloudServices.ts';
import { setSetting } from '../settings/options.ts';
import { collectEvents } from './collectEvents.ts';
import { collectFashionReminders } from './collectFashionReminders.ts';

/** The stall can't send e-mail. The office is the first that could. */
let business: SyncedShops;
let [office, counter, stall]: Shop[] = [];
let all: Shop[];

beforeEach(async () => {
  // Only Date is faked. Real timers keep running, so awaited work that depends on them can still
  // finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.setSystemTime('2026-04-03T09:00:00Z');
  business = await openSyncedShops(3, { type: 'fashion_design' });
  all = business.shops;
  [office, counter, stall] = all;
  // With a window of 0 minutes, the scope of the news takes the place of the time window in the
  // dedupe key, so moving the clock can't by itself let a message through twice.
  await office!.call('settings.update', {
    timezone: 'UTC',
    notifications: { email: { enabled: true, recipients: ['owner@example.com'] }, dedupe_minutes: 0 },
  });
  const ownMail = {
    ...DEFAULT_BUSINESS_CHOICE,
    mode: 'own',
    email: 'own',
    updated_at: '2026-04-03T09:00:00Z',
  };
  for (const { db } of all) setSetting(db, CHOICE_OPTION, { ...ownMail, source: 'device' });
  for (const shop of [office!, counter!]) await shop.call('notifications.saveTransport', mailSetUp(1));
  await business.settle();
  for (const shop of all) await tillOf(shop).openShifts(['owner']);
  // The office runs alone first, so that it can claim the e-mail channel before the counter has
  // had a cycle.
  await cycle(office!);
  await cycle(...all);
});
afterEach(async () => {
  await business.close();
  vi.useRealTimers();
});

/** These computers are on: they synchronise and look for news, twice, so that each hears of the others. */
async function cycle(...on: Shop[]) {
  // In the first round, a computer early in the list can't yet have what a later one uploads.
  for (let round = 0; round < 2; round++) {
    for (const { app, platform } of on) {
      await runWithPlatform(platform, async () => {
        await app.sync.runOnce();
        await collectEvents(app, new Date());
        collectFashionReminders(app, new Date());
      });
    }
  }
}

async function voidASale(shop: Shop, name: string) {
  const till = tillOf(shop);
  const { sale } = await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  await shop.call('sales.void', { id: sale.id, reason: name, authorized_by: till.personId('owner') });
}

const mailsOf = (shop: Shop, source: string) =>
  shop.db
    .prepare<{ body: string }>('SELECT body FROM notification_outbox WHERE source = ? ORDER BY id')
    .all(source)
    .map(({ body }) => body);
/**
 * One list for each shop, in the order office, counter, stall. The reason given for a void serves
 * as its name.
 */
const voidsMailed = () =>
  all.map((shop) => mailsOf(shop, 'sale_voided').map((body) => /Reason given: (.*)/.exec(body)?.[1]));

it('writes to staff once: from where it happened, or from the automatic sender for a computer without e-mail', async () => {
  await voidASale(counter!, 'At the counter');
  await cycle(...all);
  await voidASale(stall!, 'At the stall');
  await cycle(...all);
  // The counter mails its own void, while the office writes for the stall.
  expect(voidsMailed()).toEqual([['At the stall'], ['At the counter'], []]);

  // The office is switched off over a long weekend, just after a void. What the stall does waits for another sender.
  await voidASale(office!, 'Before closing');
  // It only synchronises, without collecting events, so the others learn of the void but no mail
  // is queued for it yet.
  await office!.app.sync.runOnce();
  vi.setSystemTime('2026-04-03T17:00:00Z');
  await voidASale(stall!, 'In the evening');
  for (const day of ['04', '05', '06']) {
    vi.setSystemTime(`2026-04-${day}T09:00:00Z`);
    await cycle(counter!, stall!);
  }
  expect(voidsMailed()).toEqual([['At the stall'], ['At the counter'], []]);
  // The office last synchronised on the 3rd at 09:00. Cycles up to the 6th left the stall's void
  // waiting, and now, four days on, the counter takes over.
  vi.setSystemTime('2026-04-07T09:00:00Z');
  await cycle(counter!, stall!);
  // Back again, the office still mails its own void, but doesn't repeat the one that the counter
  // has written of.
  await cycle(...all);
  expect(voidsMailed()).toEqual([
    ['At the stall', 'Before closing'],
    ['At the counter', 'In the evening'],
    [],
  ]);
});

it('leaves what only a computer without e-mail knows to one that can send, once', async () => {
  const till = tillOf(stall!);
  const tea = await till.product({ name: 'Tea', reorder_level: 5 });
  await stall!.call('inventory.adjust', { product_id: tea.id, quantity: -6, reason: 'damage' });
  const { reference } = await stall!.call('support.submit', { subject: 'Drawer', body: 'It is stuck' });
  // The second pass would show a duplicate if the first hadn't been marked as told.
  for (const time of ['09:01', '09:02']) {
    vi.setSystemTime(`2026-04-03T${time}:00Z`);
    await cycle(...all);
  }
  const mails = (source: string) => all.map((shop) => mailsOf(shop, source));
  expect(mails('low_stock')).toEqual([[expect.stringContaining('Tea')], [], []]);
  expect(mails('support_request')).toEqual([[expect.stringContaining(reference)], [], []]);
});

it('sends the evening’s digest once a day, from another computer while the automatic sender is off', async () => {
  const digests = () =>
    all.map((shop) => mailsOf(shop, 'reminder.daily_digest').map((body) => body.slice(0, 10)));
  vi.setSystemTime('2026-04-03T20:00:00Z');
  // The office runs last and still gets the digest, as the other two leave the first turn to it.
  await cycle(stall!, counter!, office!);
  expect(digests()).toEqual([['2026-04-03'], [], []]);
  // The counter has one computer before it, which is a turn of 5 minutes. If it first finds the
  // digest due at 20:00, it may send once it has pulled at 20:05 or later, so by 20:20. The later
  // times must add nothing.
  for (const time of ['20:00', '20:20', '21:10', '23:00']) {
    vi.setSystemTime(`2026-04-04T${time}:00Z`);
    await cycle(stall!, counter!);
  }
  // The returning office must find the day marked and stay silent.
  await cycle(...all);
  expect(digests()).toEqual([['2026-04-03'], ['2026-04-04'], []]);
});
