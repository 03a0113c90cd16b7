/*
 * Tests how the notification center empties the outbox: what it sends, puts off, gives up or takes
 * back. Each test gets a fresh shop and a center whose clock reads a variable, so that hours and
 * days pass by changing a number. Messages are queued directly or by calls to the app, a flush or
 * a tick deals with them, and the test then compares the outbox rows with what local mail, HTTP or
 * cloud servers received.
 */
import { readFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';

import { updateRow } from '../../db/rows.ts';
import { addRow } from '../../testing/addRow.ts';
import { type Certificate, makeCertificate, trust } from '../../testing/certificates.ts';
import { startCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { type ReceivedRequest, startHttpServer } from '../../testing/httpServer.ts';
import { MAIL_PASSWORD, mailSetUp, startMailServer } from '../../testing/mailServer.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { UNSUBSCRIBE_MARKER } from '../documents/email/page.ts';
import { type OutgoingMessage, queueMessage } from '../messages/outbox.ts';
import type { OutboxRow } from '../messages/records.ts';
import { createTransportResolver } from '../messages/resolver.ts';
import { pushListenerJob } from '../notifications/job.ts';
import { pushFor } from '../notifications/push.ts';
import { NotificationCenter } from './notificationCenter.ts';

/**
 * JSON escapes the quotation mark, so this key has one form in a header and another in a request
 * body. A search for the plain form alone would miss the second.
 */
const KEY = 'key/with"marks';
/**
 * What a row looks like when its service could not be reached. The attempts stay at 0, so waiting
 * for a connection uses up none of a message's tries.
 */
const WAITING = { status: 'queued', attempts: 0, last_error: 'Waiting for a connection' };

let certificate: Certificate;
let distrust: () => void;
beforeAll(async () => {
  certificate = await makeCertificate();
  // The local servers show this certificate by default, so it has to be trusted before a test can
  // send to them. The trust is taken back after the last test.
  distrust = trust(certificate);
});
afterAll(() => distrust());

let shop: Shop;
let now: number;
/**
 * Goes on counting from test to test, so no two queued messages share a dedupe key unless a test
 * sets one itself.
 */
let serial = 0;
beforeEach(() => {
  shop = openShop();
  now = Date.now();
  useCenter();
});
afterEach(async () => {
  // The center stops before the shop closes, since a delivery that is still running has its result
  // to write to the database.
  await center().stop();
  shop.close();
  vi.useRealTimers();
});

const center = () => shop.app.notificationCenter;
const outbox = () => shop.db.prepare<OutboxRow>('SELECT * FROM notification_outbox ORDER BY id').all();
const statuses = () => outbox().map(({ status }) => status);
/**
 * The flag creates a log that doesn't exist yet, so a test in which nothing was logged reads an
 * empty text instead of failing.
 */
const logged = () => readFileSync(`${shop.platform.paths.logs}/main.log`, { encoding: 'utf8', flag: 'a+' });

/**
 * Puts a center with the test's clock in place of the app's own. The clock reads the variable anew
 * at each call, so a later change to it needs no new center. A short timeout keeps a test with a
 * silent server quick.
 */
function useCenter(timeoutMs?: number) {
  const transport = createTransportResolver(shop.app, timeoutMs);
  shop.app.notificationCenter = new NotificationCenter(shop.app, { transport, clock: () => new Date(now) });
}

/**
 * Writes to the outbox without sending. The given fields come last and so replace the defaults,
 * the recipient and the dedupe key included.
 */
function queue(channel: OutgoingMessage['channel'], fields: Partial<OutgoingMessage> = {}) {
  const recipient = channel === 'email' ? 'ada@example.com' : '+234 800 111 2222';
  queueMessage(shop.ctx(), { channel, recipient, body: 'Hello', dedupe_key: `m${++serial}`, ...fields });
}

/** An HTTPS server as both the SMS gateway and the WhatsApp endpoint. */
async function gateway(
  answer: (response: ServerResponse, request: ReceivedRequest) => unknown,
  shown = certificate,
) {
  const server = await startHttpServer((request, response) => answer(response, request), shown);
  onTestFinished(server.close);
  // Both channels share one server and differ in the path, so a test sees their requests in one
  // list, in the order of arrival.
  for (const channel of ['sms', 'whatsapp'] as const) {
    const config = { endpoint: `${server.url}/${channel}`, sender: 'SHOP' };
    await shop.call('notifications.saveTransport', { channel, is_enabled: true, config, secret: KEY });
  }
  return server;
}

it('keeps messages while the mail server is away, and sends each once when the connection is back', async () => {
  // A server that was started and closed again leaves a port at which nothing listens, so
  // connections to it are refused at once.
  const gone = await startMailServer();
  await gone.close();
  await shop.call('notifications.saveTransport', mailSetUp(gone.port));
  queue('email', { subject: 'First' });
  queue('email', { subject: 'Second' });
  queue('sms');
  // The SMS counts as neither deferred nor failed: its channel is not set up, which costs it an
  // attempt, but it stays in the queue.
  expect(await center().flush()).toMatchObject({ sent: 0, deferred: 2, failed: 0 });
  expect(outbox()).toMatchObject([
    WAITING,
    WAITING,
    { attempts: 1, last_error: expect.stringContaining('SMS is not switched on') },
  ]);

  const server = await startMailServer();
  onTestFinished(server.close);
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  // A working server alone does not make the messages due. At the same moment of the clock they
  // still wait, until the center hears that the connection is back.
  expect((await center().flush()).sent).toBe(0);
  center().setOnline(true);
  await center().flush('waiting');
  // Polls because going online may start a delivery of its own, which the test has no promise for.
  // The order of the subjects below shows that the queue was kept.
  await expect.poll(statuses).toEqual(['sent', 'sent', 'queued']);
  expect(server.received.map(({ parsed }) => parsed.subject)).toEqual(['First', 'Second']);
  expect(server.received[0]!.parsed.html).toContain('Corner Shop');
  // The refused one kept its wait, and a channel that is not set up fills no log.
  expect(outbox()[2]!.attempts).toBe(1);
  expect(logged()).not.toContain('Could not deliver');
});

// The code alone doesn't decide. The two 550 answers differ in their words: a used-up daily limit
// passes, while an unknown user stays unknown.
it.each([
  [451, 'Too many messages', 'sent'],
  [550, '5.4.5 Daily user sending limit exceeded', 'sent'],
  [550, '5.1.1 No such user', 'failed'],
])(
  'a message that the mail server refuses with %i %s until the next day ends as %s',
  async (responseCode, words, end) => {
    const opens = now + 24 * 60 * 60_000;
    // From the next day on the server takes everything, even for the unknown user. That this
    // message still ends as failed shows that it was given up before then.
    const server = await startMailServer({
      onRcptTo: (_address, _session, done) =>
        now < opens ? done(Object.assign(new Error(words), { responseCode })) : done(),
    });
    onTestFinished(server.close);
    await shop.call('notifications.saveTransport', mailSetUp(server.port));
    queue('email');
    // Flushes once an hour from hour 0 to hour 30, so the server refuses during the first 24 hours
    // and has six more in which to accept.
    for (; now <= opens + 6 * 60 * 60_000; now += 60 * 60_000) await center().flush();
    expect(statuses()).toEqual([end]);
    expect(server.received).toHaveLength(end === 'sent' ? 1 : 0);
  },
);

it('stops a campaign behind the message that is on its way, and retries none of it', async () => {
  // The handler below needs the id before the campaign exists. It is the first campaign of a fresh
  // shop, and the check after saving confirms the number.
  const id = 1;
  const server = await startMailServer({
    // Cancels the campaign while the server is still being asked to accept the recipient. The
    // answer comes after the cancelling is done, so the first message is certain to be on its way
    // at that moment.
    onRcptTo: (_address, _session, done) => void shop.call('crm.cancelCampaign', { id }).then(() => done()),
  });
  onTestFinished(server.close);
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  await shop.call('settings.update', { modules: { crm: true } });
  for (const email of ['ada@example.com', 'ben@example.com', 'cy@example.com'])
    await shop.call('crm.setConsent', { customer_id: await tillOf(shop).customer({ email }), consent: true });
  const segment = await shop.call('crm.saveSegment', { name: 'All' });
  const offer = { name: 'Sale', segment_id: segment.id, channel: 'email', body: '20% off' } as const;
  expect(await shop.call('crm.saveCampaign', offer)).toMatchObject({ id });
  await shop.call('crm.sendCampaign', { id });
  // Gives the campaign one failed message. Without it, the retry further down would have nothing
  // that it could wrongly send again.
  shop.db.exec(`UPDATE notification_outbox SET status = 'failed' WHERE recipient = 'cy@example.com'`);
  expect(await shop.call('crm.campaigns')).toMatchObject([{ recipients: 3, waiting: 2, failed: 1 }]);
  // Brings the center's clock up to the present, since the set-up has taken some time since the
  // test began.
  now = Date.now();
  expect(await center().flush()).toMatchObject({ sent: 1 });
  await shop.call('notifications.retryOutbox');
  // The message on its way went out. The waiting one and the failed one did not, even after the
  // retry, and the campaign no longer counts them.
  expect(server.received.map(({ to }) => to)).toEqual([['ada@example.com']]);
  expect(await shop.call('crm.campaigns')).toMatchObject([{ waiting: 0, failed: 0 }]);
});

it('takes back a payment reminder that had to wait until the debt was paid or covered, and corrects its balance', async () => {
  const gone = await startMailServer();
  await gone.close();
  await shop.call('notifications.saveTransport', mailSetUp(gone.port));
  await shop.call('settings.update', { timezone: 'UTC', credit: { reminders: { enabled: true } } });
  await shop.call('settings.update', { modules: { cheques: true } });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await till.product();
  const debtor = async (name: string) => {
    const customer_id = await till.customer({ name, email: `${name}@example.com` });
    // Sells two units without a payment, which leaves a debt of 2000 in minor units, or $20.00.
    const { sale } = await till.sell([till.line(tea, 2)], [], { customer_id });
    await shop.call('sales.setDueDate', { id: sale.id, due_date: '2030-03-10' });
    return customer_id;
  };
  const [paid, partly, covered] = [await debtor('paid'), await debtor('partly'), await debtor('covered')];
  await debtor('unpaid');
  // Noon on the day when the debts are due. The tick writes a reminder for each of the four, and
  // all of them wait because the mail server is away.
  now = Date.parse('2030-03-10T12:00Z');
  await center().tick();
  expect(statuses()).toEqual(['queued', 'queued', 'queued', 'queued']);
  // A reminder sent by hand, queued while the balance is still $20.00. It must be corrected too,
  // although no scan would write it again.
  await shop.call('receivables.send', { ids: [partly], what: 'reminder', channel: 'email' });

  // Three ways in which a waiting reminder goes out of date: 2000 pays the debt, 500 leaves $15.00
  // of it, and a cheque over 2000 covers it although it falls due only in April.
  await shop.call('payments.record', { customer_id: paid, amount: 2000 });
  await shop.call('payments.record', { customer_id: partly, amount: 500 });
  const cheque = { direction: 'received', customer_id: covered, due_date: '2030-04-01' } as const;
  await shop.call('cheques.record', { ...cheque, cheque_no: '1', amount: 2000 });
  const server = await startMailServer();
  onTestFinished(server.close);
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  now += 24 * 60 * 60_000;
  // Two ticks give the center room to take back an outdated reminder, write it anew and send it.
  for (let minute = 0; minute < 2; minute++) await center().tick();
  // Compares the first dollar amount in each text, which is the balance that the customer is told.
  // The paid and the covered customer are absent.
  expect(server.received.map(({ to, parsed }) => [to[0], parsed.text?.match(/\$[\d.]+/)?.[0]])).toEqual([
    ['unpaid@example.com', '$20.00'],
    // The one by hand, and the automatic one that the scan wrote anew.
    ['partly@example.com', '$15.00'],
    ['partly@example.com', '$15.00'],
  ]);
  expect(await shop.call('receivables.reminders', { id: paid })).toEqual([]);
});

it('lets automatic reminders that waited into the night go in the morning, the last one only, to the present address', async () => {
  // Fakes the date alone. Timers stay real, since the connections to the mail server depend on
  // them.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Moves both clocks together: the variable that the center reads, and the system date that the
  // rest of the app reads. With one of them left behind, the two would disagree on the day.
  const clock = (time: string) => {
    now = Date.parse(time);
    vi.setSystemTime(now);
    return center().tick();
  };
  vi.setSystemTime('2030-03-07T12:00Z');
  const gone = await startMailServer();
  await gone.close();
  await shop.call('notifications.saveTransport', mailSetUp(gone.port));
  await shop.call('settings.update', { timezone: 'UTC', credit: { reminders: { enabled: true } } });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const customer_id = await till.customer({ name: 'Ada', email: 'wrong@example.com' });
  const { sale } = await till.sell([till.line(await till.product())], [], { customer_id });
  await shop.call('sales.setDueDate', { id: sale.id, due_date: '2030-03-10' });
  await clock('2030-03-07T12:00Z');
  await clock('2030-03-10T19:30Z');
  // Two ticks have passed, three days before the due date and on it, yet a single message waits.
  // The history at the end shows that it is the one for the due date.
  expect(statuses()).toEqual(['queued']);
  await shop.call('receivables.send', { ids: [customer_id], what: 'reminder', channel: 'email' });
  // Changes the address after both messages were queued to the old one. Neither may go there any
  // more.
  await shop.call('customers.save', { id: customer_id, name: 'Ada', email: 'ada@example.com' });

  const server = await startMailServer();
  onTestFinished(server.close);
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  const received = async (time: string) => {
    await clock(time);
    return server.received.map(({ to }) => to[0]);
  };
  // The one by hand.
  expect(await received('2030-03-10T22:00Z')).toEqual(['ada@example.com']);
  // At 22:00 the reminder by hand went out alone. A minute before 08:00 the automatic one is still
  // held back, and at 08:00 it follows.
  expect(await received('2030-03-11T07:59Z')).toHaveLength(1);
  expect(await received('2030-03-11T08:00Z')).toEqual(['ada@example.com', 'ada@example.com']);
  const history = await shop.call('receivables.reminders', { id: customer_id });
  expect(history.map(({ rule, recipient }) => [rule, recipient])).toEqual([
    ['due', 'ada@example.com'],
    [null, 'ada@example.com'],
  ]);
});

it('sends what waited for a customer to the number that they have now, and nothing to one that was only taken away', async () => {
  const { requests } = await gateway((response) => response.end());
  // In order: no change, a new phone, a WhatsApp number beside the old phone, and a phone that was
  // removed.
  const changes = [{}, { phone: '+234 803 000 0001' }, { whatsapp: '+234 803 000 0002' }, { phone: null }];
  for (const change of changes) {
    // The number equals the default recipient of a queued message except for the spaces.
    const customer_id = addRow(shop.db, 'customers', { name: 'Ada', phone: '+2348001112222' });
    queue('sms', { customer_id });
    queue('whatsapp', { customer_id });
    updateRow(shop.ctx(), 'customers', customer_id, change);
  }
  await center().flush();
  const old = '2348001112222';
  // SMS numbers carry a plus and WhatsApp numbers do not, so it is dropped before comparing. The
  // new phone moves both of its messages. The added WhatsApp number moves none, as the old phone
  // still belongs to the customer.
  expect(requests.map(({ body }) => JSON.parse(String(body)).to.replace('+', ''))).toEqual([
    old,
    old,
    '2348030000001',
    '2348030000001',
    old,
    old,
  ]);
  // Eight were queued. The two for the removed phone are gone from the outbox, not merely unsent.
  expect(outbox()).toHaveLength(6);
});

it('takes back a receipt or a quote that was called off or replaced while it waited', async () => {
  const gone = await startMailServer();
  await gone.close();
  await shop.call('notifications.saveTransport', mailSetUp(gone.port));
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await till.product();
  const email = (name: string) => `${name}@example.com`;
  const send = (id: number, name: string) =>
    shop.call('sales.sendReceipt', { id, channel: 'email', recipient: email(name) });
  const sell = async (name: string) => {
    const { sale } = await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
    await send(sale.id, name);
    return sale.id;
  };
  // This receipt stays valid and must arrive, which shows that the others are missing for a
  // reason.
  await sell('stands');
  await till.voidSale(await sell('voided'));
  // Queues a receipt before the void and another after it. The first is out of date, but the
  // second was asked for with the sale already voided, so it goes and says so.
  const askedFor = await sell('asked');
  await till.voidSale(askedFor);
  await send(askedFor, 'asked');
  const quote = async (name: string) => {
    const customer_id = await till.customer({ email: email(name) });
    const terms = { customer_id, lines: [{ product_id: tea.id, quantity: 1 }] };
    const { id } = (await shop.call('invoices.save', terms)).invoice;
    await shop.call('invoices.send', { id });
    return { ...terms, id };
  };
  await shop.call('invoices.cancel', { id: (await quote('cancelled')).id, reason: 'Sold out' });
  // The quote goes out for one unit, then changes to three and goes out again. Only the second
  // message may arrive, with $30.00 instead of $10.00.
  const changed = await quote('changed');
  await shop.call('invoices.save', { ...changed, lines: [{ product_id: tea.id, quantity: 3 }] });
  await shop.call('invoices.send', { id: changed.id });

  const server = await startMailServer();
  onTestFinished(server.close);
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  await center().flush('waiting');
  expect(
    server.received.map(({ to, parsed }) => [to[0], parsed.text?.match(/VOIDED|\$[\d.]+/)?.[0]]),
  ).toEqual([
    [email('stands'), '$10.00'],
    [email('asked'), 'VOIDED'],
    [email('changed'), '$30.00'],
  ]);
});

it('takes back what was news days ago, and a pre-order that was collected meanwhile', async () => {
  // Four hours before midnight in the shop's time zone, which the next lines set to UTC, so that
  // the steps below can cross into another day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2030-03-10T20:00Z') });
  now = Date.now();
  await shop.call('settings.update', { timezone: 'UTC' });
  const ready = addRow(shop.db, 'preorders', { status: 'ready' }, true);
  const collected = addRow(shop.db, 'preorders', { status: 'collected' }, true);
  // In a fresh outbox these rows get the ids 1 to 6, by which the checks below name them. No
  // channel is set up, so a row can leave the list only by being taken back.
  queue('sms', { source: 'reminder.birthday' });
  queue('push', { source: 'push', recipient: '1', body: '{"category":"kitchen"}' });
  queue('push', { source: 'push', recipient: '1', body: '{"category":"stock"}' });
  for (const id of [ready, collected])
    queue('sms', { source: 'reminder.preorder_ready', source_id: `preorder:${id}` });
  queue('sms', { source: 'crm_campaign' });
  const waiting = async (hours: number) => {
    now += hours * 60 * 60_000;
    await center().flush('waiting');
    return outbox().map(({ id }) => id);
  };
  // At 22:00 the kitchen push, id 2, is too old, and the collected pre-order, id 5, needs no
  // message any more.
  expect(await waiting(2)).toEqual([1, 3, 4, 6]);
  // It is another day.
  expect(await waiting(2)).toEqual([3, 4, 6]);
  // After 52 hours the stock push is gone as well. The pre-order that is still ready and the
  // campaign keep waiting, as age alone does not end them.
  expect(await waiting(48)).toEqual([4, 6]);
});

// Each case names a kind of message, the record that it points to, and a statement that removes
// the reason for it.
it.each([
  ['fitting_24h', 'fitting:1:2030-03-11T10:00:00.000Z', `UPDATE atelier_fittings SET status = 'done'`],
  ['order_received', 'order:1', `UPDATE atelier_orders SET status = 'cancelled'`],
  ['order_ready', 'order:1', `UPDATE atelier_orders SET stage = 'delivered'`],
  ['uncollected', 'order:1:week2', `UPDATE atelier_orders SET status = 'cancelled'`],
  ['balance_due', 'order:1', 'UPDATE atelier_orders SET balance_due = 0'],
  ['gym_dues', '1', `UPDATE gym_memberships SET status = 'cancelled'`],
])('sends a waiting %s message only while there is something to remind of', async (key, source_id, done) => {
  await gateway((response) => response.end());
  // The day before the fitting and two days before the membership ends, so that both still lie
  // ahead.
  now = Date.parse('2030-03-10T12:00Z');
  const customer_id = addRow(shop.db, 'customers', { name: 'Ada' });
  addRow(shop.db, 'atelier_orders', { id: 1, customer_id, status: 'open', stage: 'ready', balance_due: 500 });
  const scheduled_at = '2030-03-11T10:00:00.000Z';
  addRow(shop.db, 'atelier_fittings', { id: 1, order_id: 1, scheduled_at, status: 'booked' });
  addRow(shop.db, 'gym_memberships', { customer_id, uuid: 'm1', ends_on: '2030-03-12', status: 'active' });
  const gym = key === 'gym_dues';
  const remind = (channel: 'sms' | 'whatsapp') =>
    queue(channel, {
      source: gym ? key : `reminder.${key}`,
      source_id: gym ? customer_id : source_id,
      dedupe_key: `gym-due:m1:2030-03-12:${channel}`,
    });
  // The first message goes while the reason still holds. Without this half, the test would also
  // pass if such messages were never sent.
  remind('sms');
  await center().flush();
  expect(statuses()).toEqual(['sent']);
  remind('whatsapp');
  shop.db.exec(done);
  await center().flush();
  // One row is left, the one sent earlier. The second was removed without being sent.
  expect(statuses()).toEqual(['sent']);
});

it('posts SMS and WhatsApp messages as their services expect them', async () => {
  const { requests } = await gateway((response) => response.end());
  queue('sms', { subject: 'Shop', body: 'x'.repeat(1000) });
  queue('whatsapp', { subject: 'Shop' });
  // Has to come before the next message: with this currency, a local number that starts with 0
  // gets the country code, so 0803 123 4567 becomes 2348031234567.
  await shop.call('settings.update', { currency: 'NGN' });
  queue('whatsapp', { recipient: '0803 123 4567' });
  expect((await center().flush()).sent).toBe(3);
  // The text is cut to 918 characters with the subject counted in: 6 for the subject, colon and
  // space, and 912 of the 1000 letters.
  const text = `Shop: ${'x'.repeat(912)}`;
  expect(requests.map(({ headers }) => headers.authorization)).toEqual(Array(3).fill(`Bearer ${KEY}`));
  // The SMS body carries the text and the key under more than one name. WhatsApp puts a blank line
  // between subject and body, where SMS has a colon.
  expect(requests.map(({ body }) => JSON.parse(String(body)))).toEqual([
    { to: '+2348001112222', from: 'SHOP', sms: text, message: text, api_key: KEY },
    {
      messaging_product: 'whatsapp',
      recipient_type: 'individual',
      to: '2348001112222',
      type: 'text',
      text: { preview_url: false, body: 'Shop\n\nHello' },
    },
    expect.objectContaining({ to: '2348031234567' }),
  ]);
});

/**
 * A refusal counts as an attempt and keeps the gateway's reason, unlike a missing connection.
 */
const refused = (words: string) => ({
  status: 'queued',
  attempts: 1,
  last_error: `The SMS gateway refused the message: ${words}`,
});

// The last number is how many requests two messages cause. After a 429 or a dropped connection the
// second message is put off without a request of its own. The redirect stays at two because it
// isn't followed: a request for the new path would raise the count.
it.each<[string, (response: ServerResponse) => unknown, object, number]>([
  ['answers 429', (response) => response.writeHead(429).end(), WAITING, 1],
  ['answers 503', (response) => response.writeHead(503).end(), WAITING, 2],
  ['hangs up', (response) => response.destroy(), WAITING, 1],
  ['redirects', (response) => response.writeHead(302, { location: '/ok' }).end(), refused('status 302'), 2],
  ['refuses', (response) => response.writeHead(400).end('Unknown network'), refused('Unknown network'), 2],
])('accounts for two messages when the gateway %s', async (_, answer, row, calls) => {
  const { requests } = await gateway(answer);
  queue('sms');
  queue('sms');
  await center().flush();
  expect(outbox()).toMatchObject([row, row]);
  expect(requests).toHaveLength(calls);
});

it('tells a gateway with an unknown certificate nothing', async () => {
  // A second certificate, which the test run was never told to trust. The connection must fail
  // before a request is written, since the request would carry the key.
  const { requests } = await gateway((response) => response.end(), await makeCertificate());
  queue('sms');
  await center().flush();
  expect([outbox(), requests]).toMatchObject([[WAITING], []]);
});

it('waits once for a silent gateway, and its long queue does not keep other messages back', async () => {
  useCenter(50);
  // Takes the request and never answers, so the wait ends by the timeout of 50 ms.
  const { requests } = await gateway(() => {});
  for (let n = 0; n < 25; n++) queue('sms');
  expect((await center().flush()).deferred).toBe(25);
  // One timeout speaks for the whole channel, so the other 24 are put off untried. Even the first
  // request may be missing here if the time runs out while connecting.
  expect(requests.length).toBeLessThanOrEqual(1);

  now += 5 * 60_000;
  queue('email');
  await center().flush();
  // The email stands behind 25 waiting messages. Its attempt shows that the pass reached it, even
  // though no mail server is set up to take it.
  expect(outbox().at(-1)).toMatchObject({ channel: 'email', attempts: 1 });
});

it('lets no secret into an answer, the audit log or the log', async () => {
  // Answers with the key in both forms: plain from the header, and escaped from the end of the
  // JSON body. Such an answer becomes the error text, which is stored, shown and logged.
  await gateway((response, { body, headers }) =>
    response.writeHead(401).end(`${headers.authorization} ${String(body).slice(-40)}`),
  );
  await shop.call('notifications.saveTransport', mailSetUp(1));
  const echoed = await shop.call('notifications.sendTest', { channel: 'sms', recipient: '123456' });
  expect(echoed).toEqual({ ok: false, message: expect.stringContaining('"api_key":"[redacted]"') });

  // No header can hold a line break, and `fetch` says so with the value.
  const { config } = (await shop.call('notifications.config')).transports[1]!;
  // This secret makes the request fail before it leaves, so the text to clean comes from the
  // platform and not from a server.
  await shop.call('notifications.saveTransport', { channel: 'whatsapp', config, secret: 'two\nmarks' });
  const unusable = await shop.call('notifications.sendTest', { channel: 'whatsapp', recipient: '123456' });

  const stored = ['audit_logs', 'notification_transports'].map((table) =>
    shop.db.prepare(`SELECT * FROM ${table}`).all(),
  );
  const answers = [await shop.call('notifications.config'), await shop.call('notifications.outbox')];
  const everything = JSON.stringify([echoed, unusable, stored, answers, logged()]);
  // Proves that the failure was logged and gathered. Otherwise the next check would pass on an
  // empty log.
  expect(everything).toContain('Could not deliver a sms message');
  // Both channel secrets contain this word, so one pattern finds them whole, escaped or in part.
  expect(everything).not.toMatch(new RegExp(`marks|${MAIL_PASSWORD}`));
});

it('keeps, replaces or removes a secret, and says what is wrong with the set-up', async () => {
  const server = await startMailServer();
  onTestFinished(server.close);
  const { config } = mailSetUp(server.port);
  const test = async () =>
    (await shop.call('notifications.sendTest', { channel: 'email', recipient: 'ada@example.com' })).message;
  await shop.call('notifications.saveTransport', mailSetUp(server.port));
  await shop.call('notifications.saveTransport', { channel: 'email', config, secret: '' });
  // The second save brought no new password, and the server still accepts the stored one.
  expect(await test()).toBe('Test message sent to ada@example.com.');

  server.close();
  const notReached = 'No connection to 127.0.0.1: It takes no connections at this port.';
  expect(await test()).toBe(notReached);
  expect(outbox().at(-1)).toMatchObject(WAITING);
  // Removes the test message that is waiting, so that the attempts counted below belong to the
  // other tests alone.
  shop.db.exec('DELETE FROM notification_outbox WHERE id = (SELECT MAX(id) FROM notification_outbox)');

  // Random bytes stand where the encrypted secret was, so decrypting fails as it would for a
  // secret stored by another computer.
  shop.db.exec(`UPDATE notification_transports SET secret_cipher = randomblob(60)`);
  expect(await test()).toContain('cannot be read on this computer');
  // Null removes the stored secret, and the message changes from unreadable to not saved.
  await shop.call('notifications.saveTransport', { channel: 'email', config, secret: null });
  expect(await test()).toBe('No password or token has been saved for this channel yet.');
  // A test tries only itself, so the earlier ones keep their attempts.
  expect(outbox().map(({ attempts }) => attempts)).toEqual([0, 1, 1]);

  await shop.call('notifications.saveTransport', {
    channel: 'sms',
    is_enabled: true,
    config: { endpoint: 'http://x' },
    secret: KEY,
  });
  const plain = await shop.call('notifications.sendTest', { channel: 'sms', recipient: '123456' });
  expect(plain.message).toBe('The SMS gateway must be an https address.');

  // Without secure storage a secret can't be encrypted, so saving one is refused instead of
  // storing it in plain form.
  shop.platform.supports = () => false;
  await expect(shop.call('notifications.saveTransport', mailSetUp(1))).rejects.toMatchObject({
    code: 'no_secure_storage',
  });
});

it('gives a message up after six refusals, tells of a lost summary, and sends it again only on request', async () => {
  let status = 400;
  await gateway((response) => response.writeHead(status).end('No'));
  // The source marks the message as a report, which is why its loss leads to a notice in the list
  // below.
  queue('whatsapp', { source: 'report_run', source_id: 1 });
  // Eight days with a flush on each, two more than the tries that a message has. The attempts
  // still end at 6.
  for (let day = 0; day < 8; day++) {
    now += 24 * 60 * 60_000;
    await center().flush();
  }
  expect(outbox()).toMatchObject([{ status: 'failed', attempts: 6 }]);
  expect((await shop.call('notifications.list')).rows).toMatchObject([
    { kind: 'report.delivery_failed', title: 'A report could not be delivered to +234 800 111 2222' },
  ]);
  // From here the gateway would accept the message. One call both puts it back in the queue and
  // sends it.
  status = 200;
  expect(await shop.call('notifications.retryOutbox')).toEqual({
    retried: 1,
    sent: 1,
    deferred: 0,
    failed: 0,
  });
});

it('on closing, finishes the message that is on its way and keeps the others waiting', async () => {
  // Hands the open response to the test, which can then decide when the gateway answers.
  const held = Promise.withResolvers<ServerResponse>();
  await gateway(held.resolve);
  queue('sms');
  queue('sms');
  const flushed = center().flush();
  // Once the request has arrived, the first message is certain to be under way when the center is
  // told to stop.
  const response = await held.promise;
  // Not awaited here, because stopping waits for the message on its way, and that one waits for
  // the answer that the test gives below.
  const stopped = center().stop();
  expect(statuses()).toEqual(['sending', 'queued']);
  response.end();
  await Promise.all([stopped, flushed]);
  expect(statuses()).toEqual(['sent', 'queued']);
});

it('prefers the mail relay, and gives it what the reader can opt out of', async () => {
  const cloud = await startCloud();
  onTestFinished(cloud.close);
  await cloud.connect(shop);
  // A mail server of the shop's own is set up too, at a port where none was started, so mail that
  // arrives must have gone through the relay.
  await shop.call('notifications.saveTransport', mailSetUp(1));
  queue('email', {
    source: 'sale_voided',
    html: '<BODY>Hi</BODY>',
    attachment: { name: 'a.csv', mime: '', content: 'é' },
  });
  queue('email', { source: 'crm_campaign', subject: 'Offer' });
  queue('email', { source: 'receipt' });
  await center().flush();
  const [alert, campaign, receipt] = cloud.mail.sent;
  expect(alert).toMatchObject({
    unsubscribe_key: 'event:sale_voided',
    unsubscribe_label: 'Sale voided',
    locale: 'en',
    html: expect.stringContaining(`${UNSUBSCRIBE_MARKER}</p></BODY>`),
    attachment: { name: 'a.csv', mime: 'application/octet-stream', content_base64: 'w6k=' },
  });
  expect(campaign).toMatchObject({
    unsubscribe_key: 'marketing',
    html: expect.stringContaining('you agreed to hear'),
  });
  // A receipt belongs to a purchase, so it offers no way to opt out.
  expect(receipt!.html).not.toContain(UNSUBSCRIBE_MARKER);

  // A 429 leaves the message waiting with no attempt counted, while a 422 is a refusal and keeps
  // the reason.
  for (const status of [429, 422]) {
    cloud.on('POST /api/mail/send', () => Promise.reject(new Refusal(status, 'no', 'Not today')));
    queue('email');
    await center().flush();
  }
  // Skips the three messages that were sent before.
  expect(outbox().slice(3)).toMatchObject([
    WAITING,
    { last_error: 'Zorvaline email refused the message: Not today' },
  ]);
});

it('sends a push within moments, ahead of other messages, and reports on a test push', async () => {
  const cloud = await startCloud();
  onTestFinished(cloud.close);
  await cloud.connect(shop);
  expect(await shop.call('push.test')).toEqual({ devices: 0, sent: 0, waiting: 0, errors: [] });
  await shop.call('push.register', { kind: 'fcm', token: 'phone' });
  expect(await shop.call('push.test')).toEqual({ devices: 1, sent: 1, waiting: 0, errors: [] });

  // Delivers pushes without a flush by the test. It has to be stopped afterwards, or it would go
  // on listening once the shop is closed.
  pushListenerJob.start(shop.app);
  onTestFinished(() => void pushListenerJob.stop(shop.app));
  // Fills the queue ahead of the pushes. In plain order of arrival they would have to wait behind
  // these 30.
  for (let n = 0; n < 30; n++) queue('sms');
  pushFor(shop.ctx(null), { kind: 'kitchen.ticket', title: 'Table 4' });
  shop.app.recordBackupFailure(
    { kind: 'backup', title: 'Daily backup failed', level: 'error' },
    'backup:failed:1',
  );
  await expect.poll(() => statuses().slice(-2)).toEqual(['sent', 'sent']);
  // Leaves out the first push, which was the test push above.
  expect(cloud.push.sent.slice(1)).toMatchObject([
    { payload: { title: 'Table 4' } },
    { payload: { kind: 'backup', priority: 'high' } },
  ]);

  // With the cloud gone, the test push is reported as waiting along with the reason, and not as an
  // error of the device.
  await cloud.close();
  expect(await shop.call('push.test')).toEqual({
    devices: 1,
    sent: 0,
    waiting: 1,
    errors: [WAITING.last_error],
  });
});
