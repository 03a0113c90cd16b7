/*
 * Runs the reminders against a shop that is opened anew for each test, and checks what lands in
 * the outbox for clients and in the notices for staff. Time is simulated: a scan gets a moment
 * counted in hours from `start`, which some tests move to a fixed date or to the moment an order
 * became ready. What one scan queues stays in the database, so later scans in the same test show
 * whether a reminder repeats itself.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ReminderKey } from '../../../../shared/fashion/reminders.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { addRow } from '../../../testing/addRow.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { billedLines, tillOf } from '../../../testing/till.ts';
import { collectFashionReminders } from '../../cycle/collectFashionReminders.ts';
import { claimDue } from '../../messages/attempts.ts';
import { scan } from './scan.ts';
import { remindClient } from './send.ts';

let shop: Shop;
let customer_id: number;
/**
 * In milliseconds. `after` reads it at each call, so moving it affects later moments and not those
 * already stored.
 */
let start: number;

/**
 * In hours, to be multiplied into the arguments of `after` and `countsAt`.
 */
const DAY = 24;
/** A moment so many hours after the test began. */
const after = (hours: number) => new Date(start + hours * 3_600_000).toISOString();
/**
 * The context has no user, as a scan runs without anybody signed in.
 */
const scanAt = (at: string) => scan(shop.ctx(null), at);
const setFashion = (fashion: ChannelInput<'settings.update'>['fashion']) =>
  shop.call('settings.update', { fashion });

const sent = (key: ReminderKey) =>
  shop.db
    .prepare<{ channel: string; recipient: string; body: string }>(
      'SELECT channel, recipient, body FROM notification_outbox WHERE source = ? ORDER BY id',
    )
    .all(`reminder.${key}`);
const notices = (key: ReminderKey) =>
  shop.db
    .prepare<{ title: string }>('SELECT title FROM notifications WHERE kind = ? ORDER BY id')
    .all(`atelier_${key}`)
    .map(({ title }) => title);

/** Scans at each of these hours, and returns how many messages of the key there are after each scan. */
function countsAt(key: ReminderKey, ...hours: number[]): number[] {
  // The counts add up over the scans: [0, 1, 1] means that the second scan sent the message and
  // the third did not repeat it.
  return hours.map((hour) => {
    scanAt(after(hour));
    return sent(key).length;
  });
}

/**
 * A reminder leaves by a channel only if that channel is switched on here, whatever the messaging
 * setting allows.
 */
function switchOn(...channels: string[]) {
  const sql = `INSERT INTO notification_transports (channel, is_enabled, updated_at) VALUES (?, 1, '')`;
  for (const channel of channels) shop.db.prepare(sql).run(channel);
}

async function editReminder(
  key: ReminderKey,
  channel: string,
  changes: Omit<ChannelInput<'atelier.saveReminder'>, 'id'>,
) {
  // Each key has a template for each channel, so both are needed to find the one to edit.
  const { id } = (await shop.call('atelier.reminders')).find(
    (it) => it.key === key && it.channel === channel,
  )!;
  await shop.call('atelier.saveReminder', { id, ...changes });
}

/**
 * By default one gown at $1,234.50, with no deposit and no due date. `rest` is spread last, so a
 * test can replace any of it.
 */
async function takeOrder(rest: Partial<ChannelInput<'atelier.createOrder'>> = {}) {
  const lines = [
    {
      garment_type: 'Gown',
      unit_price: 123_450,
      fabric_source: 'customer',
      customer_fabric_desc: 'Lace',
    } as const,
  ];
  return (await shop.call('atelier.createOrder', { customer_id, lines, ...rest })).order;
}

/**
 * Scanning the order's number, and not a garment's code, moves the order as a whole.
 */
const makeReady = (code: string, to_stage = 'ready') => shop.call('atelier.scan', { code, to_stage });

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  start = Date.now();
  // With the business on UTC, hours after a UTC midnight are also hours on its own clock.
  await shop.call('settings.update', { timezone: 'UTC' });
  customer_id = (
    await shop.call('customers.save', {
      name: 'Amara Obi',
      phone: '+234 (80) 111-222',
      email: 'Amara@example.com',
    })
  ).id;
  // One open channel means one outbox row for each reminder, which keeps the counts simple.
  switchOn('whatsapp');
});
afterEach(() => shop.close());

test('a new order, new measurements and a ready order each write to the client once', async () => {
  const { order_no } = await takeOrder();
  const profile = await shop.call('atelier.saveProfile', { customer_id, label: 'Self' });
  await shop.call('atelier.recordMeasurements', {
    profile_id: profile.id,
    values: [{ field_code: 'hip', value: 40 }],
  });
  // Goes back to `qc` and becomes ready a second time. Both times share the scope of the order, so
  // only one message is expected.
  for (const stage of ['ready', 'qc', 'ready']) await makeReady(order_no, stage);

  // The recipient has lost the spaces, brackets and dash of the saved number, and the greeting
  // uses the first name alone.
  expect(sent('order_received')).toEqual([
    {
      channel: 'whatsapp',
      recipient: '+23480111222',
      body: `Hello Amara, we have your order ${order_no}. Total $1,234.50, paid $0.00, balance $1,234.50. Ready by to be agreed.`,
    },
  ]);
  expect(sent('measurement_confirmation')).toMatchObject([
    { body: expect.stringContaining('(Self) are saved with us as version 1') },
  ]);
  expect(sent('order_ready')).toHaveLength(1);
});

test('the message about a new order waits for its deposit at the till, and names it', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { id } = await takeOrder({ deposit: 50_000 });
  // Nothing is paid of the 50,000 required, so the message is held for ten minutes and can't be
  // claimed yet.
  expect(claimDue(shop.ctx(null))).toEqual([]);
  const work = { kind: 'atelier_order', id, part: 'deposit' } as const;
  const lines = billedLines(await shop.call('tradeWork.bill', work));
  await shop.call('sales.checkout', { lines, payments: [till.pay('cash', 50_000)], customer_id });
  // The payment withdrew the held message and wrote it again: 1,234.50 less 500.00 leaves 734.50.
  // The new one isn't held.
  expect(claimDue(shop.ctx(null))).toMatchObject([
    { source: 'reminder.order_received', body: expect.stringContaining('paid $500.00, balance $734.50') },
  ]);

  // Who pays later hears of the order all the same, unless it was a mistake.
  const mistaken = await takeOrder({ deposit: 50_000 });
  const { order_no } = await takeOrder({ deposit: 50_000 });
  await shop.call('atelier.cancel', { order_id: mistaken.id, reason: 'Wrong client', refund_as: 'none' });
  // An hour later the ten minutes are over. Only the unpaid order is left, as cancelling withdrew
  // the message of the mistaken one.
  expect(claimDue(shop.ctx(null), 9, new Date(start + 3_600_000))).toMatchObject([
    { subject: `Order ${order_no} received` },
  ]);
});

test('clients are written to in the language of the documents, until the house has words of its own', async () => {
  await shop.call('settings.update', { document_language: 'es' });
  // Only this template gets words of its own, so the message about the new order still comes in
  // Spanish.
  await editReminder('order_ready', 'whatsapp', { body: 'Come and see it, {name}' });
  const { order_no } = await takeOrder();
  await makeReady(order_no);
  const [received] = sent('order_received');
  expect(received?.body).toMatch(/^Hola, Amara: .*Total \$1,234\.50.* Entrega: por acordar\.$/);
  expect(sent('order_ready')).toMatchObject([{ body: 'Come and see it, Amara' }]);
});

test.each([
  ['whatsapp', false, ['whatsapp']],
  ['both', true, ['whatsapp', 'sms', 'email']],
  ['none', false, []],
  ['none', true, ['email']],
] as const)(
  'with messaging "%s" and the e-mail template on: %s, a reminder goes by %j',
  async (messaging, enabled, channels) => {
    // WhatsApp is already on, so now all three channels are open and the result depends only on
    // the setting and the template. The setting governs WhatsApp and SMS; e-mail follows its
    // template.
    switchOn('sms', 'email');
    await setFashion({ messaging });
    await editReminder('order_ready', 'email', { enabled });
    // Called directly, so the scope needs no real order behind it.
    remindClient(shop.ctx(), 'order_ready', customer_id, {}, 'order:1');
    expect(sent('order_ready').map(({ channel }) => channel)).toEqual(channels);
  },
);

test('a name is filled in literally, and an unknown placeholder stays', async () => {
  // In a JavaScript replacement string `$&` stands for the matched text, and `{house}` would be
  // filled if the result were read a second time. Neither may happen to a client's name.
  updateRow(shop.ctx(), 'customers', customer_id, { name: '$&{house}' });
  await editReminder('birthday', 'whatsapp', { body: '{name} {fitting_at}' });
  remindClient(shop.ctx(), 'birthday', customer_id, {}, 'once');
  expect(sent('birthday')).toMatchObject([{ body: '$&{house} {fitting_at}' }]);
});

test('a fitting is announced a day and two hours before, and not once it has passed', async () => {
  await takeOrder({ fittings: [after(30), after(100)] });
  // The fitting at hour 30 is due from hour 6. The one at hour 100 would be due from 76, which
  // these scans don't reach.
  expect(countsAt('fitting_24h', 5.9, 6, 7)).toEqual([0, 1, 1]);
  // Due from hour 28. The second fitting was due from 98, but by 101 it has passed, so it is never
  // announced.
  expect(countsAt('fitting_2h', 27.9, 28, 101)).toEqual([0, 1, 1]);
});

test('a fitting is announced again for its new time, and not at all once its appointment is called off', async () => {
  await takeOrder({ fittings: [after(30)] });
  // The newest appointment is the one that was made for the order's fitting.
  const id = shop.db.prepare<{ id: number }>('SELECT MAX(id) AS id FROM appointments').get()!.id;
  expect(countsAt('fitting_24h', 7)).toEqual([1]);
  // The start is given without milliseconds and zone, as a time on the business's clock, which is
  // UTC here.
  await shop.call('appointments.save', {
    id,
    customer_id,
    service: 'Fitting',
    starts_at: after(60).slice(0, 19),
  });
  // Moved to hour 60, the fitting is due again from 36: nothing new at 8, a second message at 37.
  expect(countsAt('fitting_24h', 8, 37)).toEqual([1, 2]);
  // As when another computer cancelled the appointment, and the order has not arrived yet.
  shop.db.prepare(`UPDATE appointments SET status = 'cancelled'`).run();
  // Hour 59 lies within two hours of the fitting, so only the cancelled appointment keeps the
  // reminder back.
  expect(countsAt('fitting_2h', 59)).toEqual([0]);
});

test('a ready order is reminded of its balance once, and of collection every week, with the storage fee', async () => {
  await setFashion({ storage_fee_per_day: 100 });
  await makeReady((await takeOrder()).order_no);
  // Taken again now that the order is ready, because the waiting times count from that moment.
  start = Date.now();
  const wantsNone = (opt_out: boolean) => shop.call('receivables.setOptOut', { id: customer_id, opt_out });
  await wantsNone(true);
  // Two days after the order became ready the reminder would be due, but the client has opted out.
  expect(countsAt('balance_due', 48)).toEqual([0]);
  await wantsNone(false);
  expect(countsAt('balance_due', 47, 48, 72)).toEqual([0, 1, 1]);
  // Days 14 and 20 both fall in week 2, so only the first sends. Day 35 is in week 5 and sends
  // again.
  expect(countsAt('uncollected', 13 * DAY, 14 * DAY, 20 * DAY, 35 * DAY)).toEqual([0, 1, 1, 2]);
  // On day 14 no fee has built up yet, so the terms are told. On day 35 it is five days past the
  // 30, at $1.00 a day.
  expect(sent('uncollected').map(({ body }) => body)).toEqual([
    expect.stringContaining('After 30 days a storage fee of $1.00 a day applies.'),
    expect.stringContaining('A storage fee of $5.00 has built up.'),
  ]);
});

test('the countdown to an event goes once, seven days before', async () => {
  await takeOrder({ event_date: '2099-06-20', occasion: 'the wedding' });
  // Exactly seven days before nine o'clock on the day of the event. Six minutes earlier nothing
  // may go.
  start = Date.parse('2099-06-13T09:00Z');
  expect(countsAt('event_countdown', -0.1, 0, 24)).toEqual([0, 1, 1]);
  expect(sent('event_countdown')[0]!.body).toContain('7 days to the wedding');
});

test('only the latest measurements of a person grow old', async () => {
  const { id: profile_id } = await shop.call('atelier.saveProfile', { customer_id, label: 'Self' });
  for (const measured_at of ['2020-01-01', after(0)]) {
    await shop.call('atelier.recordMeasurements', {
      profile_id,
      measured_at,
      values: [{ field_code: 'hip', value: 40 }],
    });
  }
  // At hour 0 the version of 2020 is long past its age, yet a newer one exists. By day 190 that
  // newer one is old too, and by day 400 it has already been told.
  expect(countsAt('remeasure', 0, 190 * DAY, 400 * DAY)).toEqual([0, 1, 1]);
});

test('a greeting does not come twice on a channel, though the client got another number and one more channel opens', async () => {
  await setFashion({ messaging: 'both' });
  updateRow(shop.ctx(), 'customers', customer_id, { birthday: '1990-05-04' });
  start = Date.parse('2030-05-04T00:00Z');
  // SMS is allowed by the setting but not switched on yet, so this scan sends by WhatsApp alone.
  scanAt(after(10));
  updateRow(shop.ctx(), 'customers', customer_id, { phone: '+234 80 999 888' });
  switchOn('sms');
  // The second message is the one by SMS. WhatsApp is not used again, although the number has
  // changed.
  expect(countsAt('birthday', 11, 12)).toEqual([2, 2]);
  expect(sent('birthday').map(({ channel }) => channel)).toEqual(['whatsapp', 'sms']);
});

test.each([
  ['1990-05-04', '2099-05-04'],
  ['1992-02-29', '2097-02-28'],
])('a birthday on %s is greeted from nine, once a year', (birthday, greeted) => {
  updateRow(shop.ctx(), 'customers', customer_id, { birthday });
  start = Date.parse(`${greeted}T00:00Z`);
  // The last scan is at nine a year later, where the new year in the scope allows a second
  // greeting. In a year without 29 February that birthday is greeted on the 28th.
  expect(countsAt('birthday', 8.9, 9, 12, 365 * DAY + 9)).toEqual([0, 1, 1, 2]);
});

test('the designer hears once that an order is at risk and once that it is late, whatever other orders hold', async () => {
  const designer_id = shop.ctx('manager').user!.id;
  updateRow(shop.ctx(), 'users', designer_id, { phone: '0700 1' });
  // An order with an unreadable due time must not stop the scan from reaching the others.
  updateRow(shop.ctx(), 'atelier_orders', (await takeOrder()).id, { expected_at: '2020-99-99 damaged' });
  const { order_no } = await takeOrder({ designer_id, expected_at: after(60) });
  // At risk from hour 12, which is 48 hours before the due time. At hour 60 itself the order isn't
  // late yet; at 61 it is.
  expect(countsAt('order_at_risk', 11, 12, 59, 60, 61, 99)).toEqual([0, 1, 1, 1, 2, 2]);
  expect(notices('order_at_risk')).toEqual([`${order_no} is at risk`, `${order_no} is late`]);
  expect(notices('stage_due_today')).toEqual([`Due today: ${order_no}`]);
});

test('a low material is noticed once a day, and a due service once', async () => {
  // Stock equal to the reorder level already counts as low.
  await shop.call('materials.save', {
    name: 'Zip',
    material_kind: 'trim',
    cost_price: 5,
    opening_stock: 10,
    reorder_level: 10,
  });
  const iron = { name: 'Iron', asset_type: 'iron', cost: 900, purchase_date: '2026-01-05', life_months: 12 };
  const { id: asset_id } = await shop.call('equipment.register', iron);
  await shop.call('equipment.saveSchedule', { asset_id, task: 'Descale', interval_days: 1 });
  // Four scans on three different days: the second scan at hour 0 adds nothing, so the material is
  // noticed three times.
  for (const hours of [0, 0, 2 * DAY, 3 * DAY]) scanAt(after(hours));
  expect(notices('low_material')).toEqual(['Low: Zip', 'Low: Zip', 'Low: Zip']);
  expect(notices('maintenance_due')).toEqual(['Service due: Iron']);
});

test('only one computer of the business sends what the scan finds', async () => {
  await takeOrder({ fittings: [after(30)] });
  // Another device scans first. The fitting would be due from hour 6, but this computer then
  // leaves the sending to the other.
  scan({ ...shop.ctx(null), deviceId: 'office' }, after(0));
  expect(countsAt('fitting_24h', 7)).toEqual([0]);
});

test('the digest goes once for each evening, also across midnight UTC', async () => {
  const notifications = { email: { enabled: true, recipients: ['owner@example.com'] } };
  await shop.call('settings.update', { timezone: 'America/Bogota', notifications });
  // In Bogota these are 17:59, 18:00 and 19:30 on the 1st and 18:00 on the 2nd. The third is
  // already the 2nd in UTC but belongs to the same evening as the second.
  const evening = ['2099-03-01T22:59Z', '2099-03-01T23:00Z', '2099-03-02T00:30Z', '2099-03-02T23:00Z'];
  expect(evening.map((at) => collectFashionReminders(shop.app, new Date(at)))).toEqual([0, 1, 0, 1]);
});

test('the digest tells what is due, owed and done', async () => {
  const { order_no } = await takeOrder({ expected_at: after(0) });
  await takeOrder({ expected_at: after(DAY) });
  await makeReady(order_no, 'sewing');
  // Puts the moves at the same moment as `start`, so they fall on the day that is asked for even
  // if midnight passes during the test.
  shop.db.prepare('UPDATE order_status_history SET created_at = ?').run(after(0));
  // Of which one piece came back.
  addRow(shop.db, 'sales', { status: 'partially_refunded', total: 5000, created_at: after(0) });
  const day = after(0).slice(0, 10);
  // The first order is due today and still at sewing, so it counts as due and as late. Two unpaid
  // orders of $1,234.50 make up the $2,469.00.
  expect(await shop.call('atelier.digest', { day })).toEqual({
    subject: 'Corner Shop: the day in brief',
    body: [
      day,
      'Due today: 1 · due tomorrow: 1 · late: 1',
      'Deposits and part-payments taken: $0.00',
      'Balances outstanding: $2,469.00',
      'Sales today: $50.00',
      'Top worker: Ada Owner (1 stages)',
    ].join('\n'),
  });
});

test('a broadcast reaches every client but those who said no', async () => {
  // More than the 200 of one slice, so the broadcast must go on to a second one.
  shop.db.transaction(() => {
    for (let n = 0; n < 250; n++) {
      const refused = n < 10 ? { marketing_consent: 0, marketing_consent_at: after(0) } : {};
      insertRow(shop.ctx(), 'customers', {
        code: `B${n}`,
        name: `Client ${n}`,
        phone: `070${n}`,
        ...refused,
      });
    }
  });
  // Of the 250 clients 10 refused, and the client from the setup is added: 241.
  expect(await shop.call('atelier.broadcast', { message: 'New lace is in' })).toEqual({
    recipients: 241,
    queued: 241,
  });
  // Somebody of the same name and number is the same person, and is written to once.
  for (const n of [1, 11]) await shop.call('customers.save', { name: `Client ${n}`, phone: `0-70${n}` });
  // The new record of Client 1 doesn't get round the refusal given under that number, and Client
  // 11 still counts once, so the figure stays the same.
  expect(await shop.call('atelier.broadcast', { message: 'And lining' })).toMatchObject({ queued: 241 });
  // Nobody has this tier, so the first slice is empty and the loop doesn't run.
  expect(await shop.call('atelier.broadcast', { message: 'Hi', tier: 'vip' })).toEqual({
    recipients: 0,
    queued: 0,
  });
});
