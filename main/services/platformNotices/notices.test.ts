/*
 * Runs the notices from fetch to screen and back, with a test cloud and an open shop set up for
 * each test. Most tests publish a list, which stores it through a real sync pass, then act through
 * the shop's calls and compare which ids are still due.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { pendingFor } from './notices.ts';

let cloud: TestCloud;
let shop: Shop;
beforeEach(async () => {
  cloud = await startCloud();
  shop = openShop({ modules: ['sync'] });
  await cloud.connect(shop);
});
afterEach(async () => {
  // Recording an action leaves a timer behind, so this comes before the cloud and the shop close.
  shop.app.noticeSync.stop();
  await cloud.close();
  shop.close();
});

const DAY = 86_400_000;
const notice = (id: number, fields = {}) => ({
  id,
  version: 1,
  content: { en: { title: `Notice ${id}` } },
  ...fields,
});
/**
 * Replaces the whole published list, so a notice left out of the next call is withdrawn from the
 * shop.
 */
function publish(...notices: Record<string, unknown>[]) {
  cloud.notices.published.notices = notices;
  return shop.app.noticeSync.sync();
}
/**
 * With the default sign-in time of 0, no dismissal is older than the sign-in, so an
 * "every_sign_in" notice that was dismissed stays hidden.
 */
const due = (as: ShopPerson = 'owner', signedInAt = 0, at?: number) =>
  pendingFor(shop.ctx(as), signedInAt, at).map(({ id }) => id);

test('people see what is meant for them now, the most urgent first and in their language', async () => {
  const at = Date.now();
  const moment = new Date(at).toISOString();
  await publish(
    notice(1, {
      severity: 'critical',
      starts_at: moment,
      link_url: 'javascript:alert(1)',
      content: { en: { title: 'Hello' }, pt: { title: ' Olá ', body: 7 } },
    }),
    notice(2, { severity: 'odd', staff: 'managers' }),
    notice(3, { severity: 'warning' }),
    notice(4, { ends_at: moment }),
    notice(5, { content: { en: { title: ' ' }, fr: null } }),
    notice(1.5),
  );
  // Notice 1 starts and notice 4 ends at the same moment: at that moment 1 shows and 4 is gone,
  // one millisecond earlier it is the other way round. The unknown severity of 2 ranks as info,
  // and 5 and 1.5 never appear.
  expect([due('owner', 0, at), due('cashier', 0, at), due('cashier', 0, at - 1)]).toEqual([
    [1, 3, 2],
    [1, 3],
    [3, 4],
  ]);
  shop.db.exec(`UPDATE users SET language = 'pt-BR'`);
  expect((await shop.call('notices.pending'))[0]).toMatchObject({ title: 'Olá', body: '', link_url: null });
});

test('a closed notice returns as its display says, and with every new version', async () => {
  const notices = ['once', 'daily', 'every_sign_in', 'until_acknowledged'].map((display, i) =>
    notice(i + 1, { display }),
  );
  await publish(...notices);
  const before = Date.now();
  await shop.call('notices.record', { id: 1, action: 'seen' });
  await expect(shop.call('notices.record', { id: 4, action: 'dismissed' })).rejects.toMatchObject({
    code: 'validation',
  });
  expect(due()).toEqual([4, 3, 2, 1]);
  // No notice 99 is stored, so recording it must pass without an error.
  for (const id of [1, 2, 3, 99]) await shop.call('notices.record', { id, action: 'dismissed' });
  await shop.call('notices.record', { id: 4, action: 'acknowledged' });
  const later = before + 2 * DAY;
  expect([due('owner', before, before), due('owner', later, later), due('cashier')]).toEqual([
    [],
    [3, 2],
    [4, 3, 2, 1],
  ]);

  // The acknowledgement belonged to version 1. Marking version 2 as seen must not carry it over.
  await publish({ ...notices[3], version: 2 });
  await shop.call('notices.record', { id: 4, action: 'seen' });
  expect(due()).toEqual([4]);
});

test('a failing service changes nothing, and receipts wait until it accepts them', async () => {
  await publish(notice(1));
  await publish(notice(1));
  await shop.call('notices.record', { id: 1, action: 'seen' });
  let down = true;
  const accepted: unknown[] = [];
  cloud.on('GET /api/notices', () => ({}));
  cloud.on('POST /api/notices/receipts', ({ json }) =>
    down ? Promise.reject(new Refusal(500, 'down')) : accepted.push(json()),
  );
  // The first pass fails and keeps the receipt, the second delivers it, and the third has nothing
  // left to send.
  for (down of [true, false, false]) await shop.app.noticeSync.sync();
  expect(accepted).toMatchObject([
    { receipts: [{ notice_id: 1, user_ref: String(shop.ctx().user?.id), action: 'seen' }] },
  ]);
  expect(due()).toEqual([1]);
  expect(shop.platform.sent.filter(({ channel }) => channel === 'event.noticesChanged')).toHaveLength(1);
});

test('each request of the back office switches sync on and runs one pass', async () => {
  await shop.call('settings.update', { sync: { enabled: false } });
  const runOnce = vi.spyOn(shop.app.sync, 'runOnce').mockResolvedValue(shop.app.sync.status());
  // The repeated first day counts as already answered, so three passes give two runs.
  for (const day of ['01', '01', '02']) {
    cloud.notices.published.sync_requested_at = `2026-03-${day}T08:00:00.000Z`;
    await publish();
  }
  expect([runOnce.mock.calls.length, shop.app.settings().sync.enabled]).toEqual([2, true]);
});
