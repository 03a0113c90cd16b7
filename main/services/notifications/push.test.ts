/*
 * Follows pushes from the request to the queued message: who receives one, in which language, at
 * what hour and with which names taken out, and how devices and preferences are stored. Each test
 * opens its own shop and gathers signals through the listener, so it can compare what windows hear
 * with what the outbox holds for devices. Signals come only after a commit, and a device has to be
 * registered before the push for a message to be queued to it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { english } from '../../../shared/i18n/english.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { listOutbox } from '../messages/outbox.ts';
import { updateSettings } from '../settings/settings.ts';
import { lockScreenText } from './lockScreen.ts';
import { notify } from './notifications.ts';
import { onSignal, pushFor } from './push.ts';
import type { PushSignal } from './records.ts';

let shop: Shop;
let signals: PushSignal[];
beforeEach(() => {
  shop = openShop();
  signals = [];
  onSignal((signal) => signals.push(signal));
});
afterEach(() => {
  vi.useRealTimers();
  // The listener is one module variable that outlives the shop, so it is cleared here and does not
  // carry over to whatever runs next.
  onSignal();
  shop.close();
});

const idOf = (person: ShopPerson) => shop.ctx(person).user!.id;
const register = (as: ShopPerson, token: string) =>
  shop.call('push.register', { kind: 'fcm', token }, { as });
const voided = { kind: 'sale_voided', title: 'Sale voided' };

it('pushes a notification once to the devices of its audience, but not to whoever caused it', async () => {
  await register('owner', 'a');
  await register('cashier', 'b');
  const phone = await register('manager', 'c');
  // No priority is given, so notify turns the level "error" into the "high" that the payload below
  // expects.
  const id = notify(shop.ctx(), { ...voided, level: 'error', dedupe_key: 'void:1' });
  notify(shop.ctx(), { ...voided, dedupe_key: 'void:1' });
  notify(shop.ctx(), { ...voided, push: false });

  const payload = {
    ...voided,
    body: '',
    category: 'sales',
    priority: 'high',
    route: '/sales',
    tag: `n${id}`,
  };
  // The owner caused it and the cashier is outside the kind's audience, which leaves the manager.
  // There is one signal for three calls because the second finds its key taken and the third asks
  // for no push.
  expect(signals).toEqual([{ ...payload, user_ids: [idOf('manager')] }]);
  expect(shop.db.prepare('SELECT * FROM notification_outbox').all()).toMatchObject([
    {
      recipient: String(phone.id),
      body: expect.stringContaining('"route":"/sales"'),
      source_id: 'sale_voided',
    },
  ]);
});

it('speaks to each person in their own language, and hides names in it', async () => {
  await register('manager', 'a');
  await register('cashier', 'b');
  addRow(shop.db, 'customers', { name: 'Grace Adeyemi' });
  // Only the manager gets a language of their own; the cashier's device falls back to the shop's
  // language.
  shop.db.prepare(`UPDATE users SET language = 'fr' WHERE id = ?`).run(idOf('manager'));
  pushFor(shop.ctx(), {
    kind: 'kitchen.ticket',
    title: english('notifications.notice.order_ahead', { name: 'Grace Adeyemi' }),
    user_ids: [idOf('manager'), idOf('cashier')],
  });
  expect(
    listOutbox(shop.ctx())
      .rows.map(({ subject }) => subject)
      .sort(),
  ).toEqual(['New order-ahead from a customer', 'Nouvelle commande à l’avance : un client']);
  // The signal carries the text untranslated but with the name already replaced, since each window
  // words it for itself.
  expect(signals[0]?.title).toBe('New order-ahead from a customer');
});

it('reaches only named people who are still active when the kind has no audience', () => {
  // Keeping the acting person in shows that the empty result below comes from the kind having no
  // permissions, not from the owner being left out as the cause.
  const call = { kind: 'waiter.order_ready', title: 'Table 4', exclude_actor: false };
  shop.db.prepare('UPDATE users SET is_active = 0 WHERE id = ?').run(idOf('manager'));
  expect(pushFor(shop.ctx(), call).users).toEqual([]);
  const named = [idOf('owner'), idOf('owner'), idOf('manager')];
  // Recipients are filtered out of the active people rather than copied from the list, so the
  // owner named twice comes out once and the inactive manager not at all.
  expect(pushFor(shop.ctx(), { ...call, user_ids: named }).users).toEqual([idOf('owner')]);
});

it('queues a tagged push once and an untagged one each time', async () => {
  await register('manager', 'c');
  const queued = (dedupe?: string) => pushFor(shop.ctx(), { ...voided, dedupe }).queued;
  // The outbox key joins the tag and the device's id, so the second "t" is already taken and
  // counts 0. Without a tag, the time and random bytes take its place and make each call a new
  // message.
  expect([queued('t'), queued('t'), queued(), queued()]).toEqual([1, 0, 1, 1]);
});

// The quiet hours run over midnight, from 22:00 up to but not including 07:00. At 23:30 low_stock
// is held back while qr.order gets through on its priority. At noon only muting counts: it stops
// sync_failed, but push.test is exempt.
it.each([
  ['23:30', 'low_stock', false],
  ['07:00', 'low_stock', true],
  ['23:30', 'qr.order', true],
  ['12:00', 'sync_failed', false],
  ['12:00', 'push.test', true],
])('keeps quiet hours by the business’s clock, and muting: %s %s', async (time, kind, pushed) => {
  updateSettings(shop.ctx(), { timezone: 'Asia/Tokyo' });
  await shop.call('push.savePreferences', { muted: ['system'], quiet_start: '22:00', quiet_end: '07:00' });
  // Without fake timers switched on, this changes only the date and leaves real timers running.
  // 23:30 in Tokyo is 14:30 UTC, so reading the clock in UTC would wrongly fall outside the quiet
  // hours.
  vi.setSystemTime(`2026-03-02T${time}:00+09:00`);
  // The context has no user, so the owner is not dropped as the acting person.
  const { users } = pushFor(shop.ctx(null), { kind, title: 'News', user_ids: [idOf('owner')] });
  expect(users.length > 0).toBe(pushed);
});

it('drops a push with its transaction, and keeps the notification when the push fails', async () => {
  // The device matters: with none registered nothing would be queued, and the dropped table
  // further down would cause no failure.
  await register('manager', 'c');
  const rolledBack = () =>
    shop.db.transaction(() => {
      notify(shop.ctx(), voided);
      throw new Error('Refused');
    });
  expect(rolledBack).toThrow('Refused');
  // The notification, its queued message and the signal waiting for the commit all hang on the
  // outer transaction, so the throw discards them together.
  expect(listOutbox(shop.ctx()).total).toBe(0);
  // Queueing now throws inside pushFor, which catches the error and undoes only its own
  // transaction. The notification was inserted before that and stays, while the signal is dropped.
  // The single row at the end also shows that the refused notification above left nothing.
  shop.db.exec('DROP TABLE notification_outbox');
  shop.db.transaction(() => notify(shop.ctx(), voided));
  expect(signals).toEqual([]);
  expect((await shop.call('notifications.list')).rows).toHaveLength(1);
});

it('takes names, addresses and phone numbers off the lock screen', () => {
  for (const name of ['Ada', 'Ada Obi', 'Al', 'Café Ọlá (Ikeja)', 'Οδυσσεύς', 'Ọlá', '王小明'])
    addRow(shop.db, 'customers', { name });
  addRow(shop.db, 'suppliers', { name: 'A+B Mills' });
  // Each key is a text and its value what must remain of it within 80 characters. Ada is matched
  // as a whole word in any case, so Adam stays, and so do the short name Al and the short number
  // 555 1234. Length counts UTF-16 units: 79 x and the ellipsis make 80, while 39 emoji of two
  // units and the ellipsis make 79, as a fortieth would not fit.
  const cases = {
    'Call ada obi on +234 803 123 4567 or ada@example.com': 'Call a customer on or',
    'Adam and Al, 555 1234, owe 1234567.890123': 'Adam and Al, 555 1234, owe',
    '(ADA  OBI) paid; her sister Ada’s laundry is ready':
      '(a customer) paid; her sister a customer’s laundry is ready',
    '王小明的订单 waits for ọlá': 'a customer的订单 waits for a customer',
    'CAFÉ ỌLÁ (IKEJA) , ΟΔΥΣΣΕΎΣ and A+B Mills': 'a customer, a customer and a supplier',
    ['x'.repeat(200)]: `${'x'.repeat(79)}…`,
    ['😀'.repeat(50)]: `${'😀'.repeat(39)}…`,
  };
  expect(Object.keys(cases).map((text) => lockScreenText(shop.ctx(), text, 80))).toEqual(
    Object.values(cases),
  );
  // Taking out the address leaves the title empty, so pushFor puts its fallback title there.
  pushFor(shop.ctx(), { ...voided, title: 'ada@example.com', body: 'For Ada' });
  expect(signals).toMatchObject([{ title: 'Zorvaline', body: 'For a customer' }]);
  // This name is added after earlier texts were already processed, so a list of names remembered
  // from then would let it through.
  addRow(shop.db, 'customers', { name: 'Grace' });
  expect(lockScreenText(shop.ctx(), 'For Grace', 80)).toBe('For a customer');
});

it('keeps one device per token, for whoever registered it last', async () => {
  const { id } = await register('owner', 'secret-token');
  expect(await register('cashier', ' secret-token ')).toMatchObject({ id, enabled: true });
  // The row kept its id but now belongs to the cashier, so the owner's delete matches nothing and
  // the owner's own list is empty.
  expect(await shop.call('push.unregister', { id })).toEqual([]);
  const devices = await shop.call('push.devices', {}, { as: 'cashier' });
  expect(devices).toMatchObject([{ id }]);
  expect(JSON.stringify(devices)).not.toContain('secret-token');
  expect(
    await shop.call('push.unregister', { kind: 'fcm', token: 'secret-token' }, { as: 'cashier' }),
  ).toEqual([]);
  // A webpush token needs both p256dh and auth, and only auth is given.
  await expect(
    shop.call('push.register', { kind: 'webpush', token: 't', keys: { auth: 'a' } }),
  ).rejects.toMatchObject({
    key: 'errors.push.no_token',
  });
});

it('stores only known categories and complete quiet hours', async () => {
  // The unknown "x" and the repeated "stock" are dropped. "7:00" lacks its leading zero, which
  // discards the valid 22:00 along with it.
  await shop.call('push.savePreferences', {
    muted: ['stock', 'x', 'stock'],
    quiet_start: '22:00',
    quiet_end: '7:00',
  });
  expect(await shop.call('push.preferences')).toEqual({
    muted: ['stock'],
    quiet_start: null,
    quiet_end: null,
  });
});
