/*
 * Exercises payment reminders through a test shop that beforeEach builds anew. Helpers sell tea on
 * credit and set due dates, and scan() runs the automatic scan for a chosen moment and computer,
 * so a test can walk through a month in a loop. What a scan sends is stored and decides what later
 * scans still send, which makes the order of the scans part of a test. Reminders by hand go
 * through the shop's calls instead, and both kinds end up in the outbox that the tests read.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { ReminderRules } from '../../../shared/receivables/paymentReminders.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { scanReminders } from './reminders.ts';

let shop: Shop;
let till: Till;
let tea: Goods;
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  await till.openShifts(['owner']);
  tea = await till.product();
  // Lagos is one hour ahead of UTC all year, so a scan at 12:00Z happens at 13:00 in the shop,
  // outside the quiet hours.
  await shop.call('settings.update', { timezone: 'Africa/Lagos', credit: { reminders: { enabled: true } } });
});
afterEach(() => shop.close());

const setRules = (reminders: Partial<Omit<ReminderRules, 'channels'>> & { channels?: ('email' | 'sms')[] }) =>
  shop.call('settings.update', { credit: { reminders } });

/**
 * Nothing is paid at the till, so the whole price, 1000 for one tea, goes on the customer's
 * account.
 */
async function sellDueOn(customer_id: number, due_date: string): Promise<number> {
  const { sale } = await till.sell([till.line(tea)], [], { customer_id });
  await shop.call('sales.setDueDate', { id: sale.id, due_date });
  return sale.id;
}

/**
 * Owes 1000, due on 10 March. Pass an empty object for a customer without any address.
 */
async function debtor(
  fields: Parameters<Till['customer']>[0] = { email: 'amina@example.com' },
): Promise<number> {
  const id = await till.customer(fields);
  await sellDueOn(id, '2030-03-10');
  return id;
}

/**
 * Both channels count as set up here, whatever the transports table holds. The context has no
 * user, as for a scan that nobody started.
 */
function scan(moment: string, deviceId = shop.ctx().deviceId) {
  const request = { at: new Date(moment), channels: { email: true, sms: true } };
  return scanReminders({ ...shop.ctx(null), deviceId }, request);
}

const outbox = () =>
  shop.db.prepare('SELECT channel, recipient, subject, body FROM notification_outbox ORDER BY id').all();

it('reminds before, on and after the due day, once each, and starts again with the next sale', async () => {
  const id = await debtor();
  const next = await sellDueOn(id, '2030-03-31');
  await setRules({ channels: ['email', 'sms'] });
  const days = Array.from({ length: 27 }, (_, index) => String(index + 1).padStart(2, '0'));
  // With the sale due on the 10th, the steps fall three days before, on the day and seven days
  // after. The customer has no phone, so SMS adds nothing to the count.
  expect(days.filter((day) => scan(`2030-03-${day}T12:00Z`).sent > 0)).toEqual(['07', '10', '17']);

  // Settles the older sale exactly, which makes the one due on 31 March the next to be reminded
  // of, three days ahead on the 28th.
  await shop.call('payments.record', { customer_id: id, amount: 1000 });
  expect(scan('2030-03-28T12:00Z')).toEqual({ checked: 1, sent: 1, quiet: false });
  const history = await shop.call('receivables.reminders', { id });
  expect(history.map(({ rule }) => rule)).toEqual(['before', 'after:1', 'due', 'before']);
  expect(history[0]).toMatchObject({ balance: 1000, outbox_status: 'queued', user_name: null });

  // Given more time, they are reminded of the new day as well.
  await shop.call('sales.setDueDate', { id: next, due_date: '2030-04-20' });
  // The dedupe key ends with the due date, so the steps sent for 31 March don't count against 20
  // April.
  const april = days.filter((day) => scan(`2030-04-${day}T12:00Z`).sent > 0);
  expect(april).toEqual(['17', '20', '27']);
});

it('writes on every channel in the shop’s own words, and counts the step once', async () => {
  // The braces in the name must come out as they are: text that was filled in is not searched for
  // placeholders again.
  await debtor({ name: 'Amina {balance}', email: 'amina@example.com', phone: '+234 (801) 555-0100' });
  await setRules({
    channels: ['sms', 'email'],
    max_count: 2,
    sms_body: '{customer}: {balance} by {due_date} {Other}',
  });
  // Two messages leave per step, yet max_count counts distinct steps. The 7th and the 10th use up
  // the two allowed, and the 17th gets none.
  expect(['07', '10', '17'].map((day) => scan(`2030-03-${day}T12:00Z`).sent)).toEqual([2, 2, 0]);
  expect(outbox().slice(0, 2)).toMatchObject([
    { recipient: '+2348015550100', subject: null, body: 'Amina {balance}: $10.00 by 3/10/2030 {Other}' },
    { recipient: 'amina@example.com', subject: expect.stringMatching(/^Payment reminder from ./) },
  ]);
});

it('keeps the quiet hours by the shop’s clock, and leaves the sending to one computer', async () => {
  await debtor();
  // 06:59Z is 07:59 in Lagos and still quiet, 19:00Z is 20:00 and quiet again, and 07:00Z is
  // 08:00, when sending may start.
  expect(scan('2030-03-10T06:59Z')).toEqual({ checked: 0, sent: 0, quiet: true });
  expect(scan('2030-03-10T19:00Z').quiet).toBe(true);
  expect(scan('2030-03-10T07:00Z', 'another-till').sent).toBe(0);
  expect(scan('2030-03-10T07:00Z').sent).toBe(1);
});

it('skips who opted out, and reaches a customer once they have an address', async () => {
  await shop.call('receivables.setOptOut', { id: await debtor(), opt_out: true });
  const id = await debtor({});
  // The customer who opted out is not even counted. The one without an address is counted as
  // checked but gets nothing.
  expect(scan('2030-03-10T12:00Z')).toEqual({ checked: 1, sent: 0, quiet: false });
  await shop.call('customers.save', { id, name: 'Bola', email: 'bola@example.com' });
  // The step missed on the 10th is still sent a day late, since it was not recorded as sent.
  expect(scan('2030-03-11T12:00Z').sent).toBe(1);
});

it('reminds of what no post-dated cheque will pay, and of that alone', async () => {
  await shop.call('settings.update', { modules: { cheques: true } });
  // Sending by hand needs the channel switched on, while scan() passes its own channels.
  addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
  const lastBody = () => (outbox().at(-1) as { body: string }).body;
  // Each customer owes 2000 in two equal sales, due on 10 and 31 March. A cheque of 2000 covers
  // both and 1000 covers the older, but 999 covers neither in full, so the first reminder is for
  // the 10th and asks for 2000 - 999 = 1001.
  for (const [amount, firstReminder, owed] of [
    [2000, null, null],
    // The cheque goes to the older sale, as it will when it clears.
    [1000, '2030-03-31', '$10.00'],
    [999, '2030-03-10', '$10.01'],
  ] as const) {
    const id = await debtor();
    await sellDueOn(id, '2030-03-31');
    const cheque = { direction: 'received', customer_id: id, due_date: '2030-04-15' };
    await shop.call('cheques.record', { ...cheque, cheque_no: String(amount), amount });
    const byHand = await shop.call('receivables.send', { ids: [id], what: 'reminder', channel: 'email' });
    expect(byHand.queued).toBe(owed ? 1 : 0);
    const days = ['2030-03-10', '2030-03-31'];
    // The reminder just sent by hand doesn't use up a step, because the scan counts those of kind
    // 'auto'.
    expect(days.find((day) => scan(`${day}T12:00Z`).sent > 0) ?? null).toBe(firstReminder);
    if (owed) expect(lastBody()).toContain(`${owed} is due`);
    // Keeps this customer out of the scans of the next rounds, which would otherwise count their
    // reminders too.
    await shop.call('receivables.setOptOut', { id, opt_out: true });
  }
});

it('does not remind again because one of two sales of the same day is paid in part', async () => {
  const customer_id = await till.customer({ email: 'amina@example.com' });
  for (const quantity of [2, 1]) {
    const { sale } = await till.sell([till.line(tea, quantity)], [], { customer_id });
    await shop.call('sales.setDueDate', { id: sale.id, due_date: '2030-03-10' });
  }
  expect(scan('2030-03-10T12:00Z').sent).toBe(1);
  // The first sale was 2000, so 1500 leaves it open with 500. It stays the sale that the reminder
  // is about, and the step already sent is found again.
  await shop.call('payments.record', { customer_id, amount: 1500 });
  expect(scan('2030-03-10T12:01Z').sent).toBe(0);
});

it('offers only the channels that are switched on', async () => {
  addRow(shop.db, 'notification_transports', { channel: 'sms', is_enabled: 1 });
  addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 0 });
  expect(await shop.call('receivables.channels')).toEqual({ email: false, sms: true });
});

it('sends reminders by hand as often as asked, and says whom it skipped and why', async () => {
  const [amina, optedOut, noAddress] = [await debtor(), await debtor(), await debtor({})];
  const paidUp = await till.customer({ email: 'paid@example.com' });
  await shop.call('receivables.setOptOut', { id: optedOut, opt_out: true });
  const remind = (...ids: number[]) =>
    shop.call('receivables.send', { ids, what: 'reminder', channel: 'email' });
  // A channel that is off fails the whole call rather than skipping customers one by one.
  await expect(remind(amina)).rejects.toMatchObject({ code: 'channel_off' });

  addRow(shop.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
  // Amina is named twice and gets two messages, as the random part of the key keeps them apart.
  expect(await remind(optedOut, noAddress, paidUp, amina, amina)).toMatchObject({
    queued: 2,
    skipped: [
      { id: optedOut, key: 'errors.receivables.opted_out' },
      { id: noAddress, key: 'errors.receivables.no_email' },
      { id: paidUp, key: 'errors.receivables.nothing_owed' },
    ],
  });
  // All ids are looked up before the first message is queued, so the unknown 999 leaves the outbox
  // at two.
  await expect(remind(amina, 999, amina)).rejects.toMatchObject({ code: 'not_found' });
  expect(outbox()).toHaveLength(2);

  // A debt from before has no sale behind it. The text must still name a day, taken from when that
  // debt began, and not a dash.
  await remind(await till.customer({ email: 'bola@example.com', owed_before: 5000 }));
  expect(outbox().at(-1)).toMatchObject({ body: expect.stringMatching(/\$50\.00 .* by \d/) });
});

it('reminds of the next bill once the first is paid, also where another computer had reminded of that', async () => {
  // Just Date is faked, so that real timers still run while the calls are awaited.
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    vi.setSystemTime('2030-03-01T12:00Z');
    const id = await debtor();
    await sellDueOn(id, '2030-03-12');
    const sentBy = (device: string, day: string) => scan(`2030-03-${day}T12:00Z`, device).sent;
    expect(['10', '17', '20'].map((day) => sentBy('till', day))).toEqual([1, 1, 0]);
    expect(sentBy('office', '24')).toBe(0);
    // The payment must fall on the 25th: remindedUntil then counts from that day and not from the
    // sale on the 1st, so it doesn't take the second bill as already reminded of by the other
    // computer.
    vi.setSystemTime('2030-03-25T12:00Z');
    await shop.call('payments.record', { customer_id: id, amount: 1000 });
    expect(['26', '27'].map((day) => sentBy('office', day))).toEqual([1, 0]);
  } finally {
    vi.useRealTimers();
  }
});
