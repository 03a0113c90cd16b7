/*
 * Drives the notification cycle from its ticks down to the rows it queues and the e-mails it lays
 * out. Each test gets its own shop and till, makes sales, shifts or settings through shop calls or
 * direct rows, and then ticks a NotificationCenter, collects events or calls one of the queueing
 * and layout functions by hand. The outcome is read back from the outbox, the in-program notices
 * or a mocked send. Where a test collects before it sells, that first collect marks the end of
 * history, so its place matters.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { queueMessage } from '../messages/outbox.ts';
import type { OutboxRow } from '../messages/records.ts';
import { collectEvents } from './collectEvents.ts';
import { eventEmail } from './emails/eventEmail.ts';
import { NotificationCenter } from './notificationCenter.ts';
import { queueDailyDigest, queueToRecipients } from './staffMessages.ts';
import type { CycleStep } from './steps.ts';

const DAY = 24 * 60 * 60_000;
/**
 * One address and one number, so a text told to the staff adds two outbox rows. The 2s in the
 * counts of queued messages come from here.
 */
const STAFF = {
  email: { enabled: true, recipients: ['owner@example.com'] },
  whatsapp: { enabled: true, numbers: ['+234 800 000'] },
};

let shop: Shop;
let till: Till;
beforeEach(() => {
  shop = openShop();
  till = tillOf(shop);
});
afterEach(() => shop.close());

/**
 * Several tests compare these rows by position, so they must come back in the order they were
 * queued.
 */
const outbox = (channel: string) =>
  shop.db.prepare<OutboxRow>('SELECT * FROM notification_outbox WHERE channel = ? ORDER BY id').all(channel);
const collect = (at = new Date()) => collectEvents(shop.app, at);

describe('the cycle', () => {
  it('runs each step as nobody, goes on after one that fails, and keeps to modules and days', async () => {
    // The text has no zone, so it is read as local time. Three ticks a minute apart fall at 23:58,
    // 23:59 and 00:00, and the last one is on a new day.
    let now = Date.parse('2026-04-03T23:58');
    const ran: string[] = [];
    const step = (name: string, options: Partial<CycleStep> = {}): CycleStep => ({
      run(app) {
        // With the user name in the text, a step that ran under the cashier's session would show
        // up as a different entry.
        ran.push(`${name}${app.session?.username ?? ''}`);
        throw new Error('Broken');
      },
      failure: `${name} failed`,
      ...options,
    });
    const steps = [step('often'), step('gym', { module: 'gym_pro' }), step('daily', { daily: true })];
    const center = new NotificationCenter(shop.app, { steps, clock: () => new Date(now) });
    const logged = vi.spyOn(shop.platform.log, 'error');
    shop.app.setSession(shop.ctx('cashier').user);
    // Two ticks start together in each minute, yet only one run a minute is expected, so the
    // second of a pair must add nothing.
    for (let minute = 0; minute < 3; minute++, now += 60_000)
      await Promise.all([center.tick(), center.tick()]);
    // `daily` runs at 23:58 and again at 00:00, but not at 23:59. `gym` is missing because its
    // module isn't on in this shop.
    expect(ran).toEqual(['often', 'daily', 'often', 'often', 'daily']);
    expect(logged.mock.calls.map(([text]) => text)).toEqual(ran.map((name) => `${name} failed`));
  });

  it('fails what was interrupted without sending it, and keeps ticking while a send hangs', async () => {
    for (const key of ['interrupted', 'next'])
      queueMessage(shop.ctx(), { channel: 'sms', recipient: '1', body: key, dedupe_key: key });
    // Puts the first message in the state that a program stopped in the middle of a send would
    // leave behind.
    shop.db.exec(`UPDATE notification_outbox SET status = 'sending' WHERE dedupe_key = 'interrupted'`);
    // This promise stays open until the test resolves it, so the send is still under way while the
    // runs of the step are counted.
    const hanging = Promise.withResolvers<void>();
    const send = vi.fn(() => hanging.promise);
    const run = vi.fn();
    const center = new NotificationCenter(shop.app, {
      steps: [{ run, failure: '' }],
      transport: (channel) => ({ channel, send }),
    });
    center.start(5);
    await expect.poll(() => run.mock.calls.length).toBeGreaterThan(3);
    hanging.resolve();
    await center.stop();
    // The interrupted message may already have reached its reader, so it has to end as failed
    // without another call of `send`.
    expect(send.mock.calls).toMatchObject([[{ body: 'next' }]]);
    expect(outbox('sms').map(({ status }) => status)).toEqual(['failed', 'sent']);
  });

  it('waits in the morning for what the other computers know, but not for ever', async () => {
    // Only `Date` is faked. Real timers go on working, and the clock stands still between the
    // `setSystemTime` calls.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-04-14T12:00:00Z') });
    const business = await openSyncedShops(2);
    const [office, counter] = business.shops as [Shop, Shop];
    addRow(office.db, 'notification_transports', { channel: 'email', is_enabled: 1 });
    await office.call('settings.update', { timezone: 'UTC', credit: { reminders: { enabled: true } } });
    const desk = tillOf(office);
    await desk.openShifts(['owner']);
    for (const name of ['ann', 'ben']) {
      const customer_id = await desk.customer({ name, email: `${name}@example.com` });
      const { sale } = await desk.sell([desk.line(await desk.product())], [], { customer_id });
      await office.call('sales.setDueDate', { id: sale.id, due_date: '2026-04-18' });
    }
    await business.settle();
    const customer_id = tillOf(counter).value(`SELECT id FROM customers WHERE name = 'ben'`);
    // Ben's 1000 covers his whole sale. The counter passes it on with the next line, but the
    // office hasn't synchronized since.
    await counter.call('payments.record', { customer_id, amount: 1000 });
    await counter.app.sync.runOnce();

    const send = vi.fn();
    const center = new NotificationCenter(office.app, { transport: (channel) => ({ channel, send }) });
    const reminded = () => send.mock.calls.map(([{ recipient }]) => recipient);
    try {
      // Three days before the due date the office could remind both customers, Ben wrongly, so it
      // must hold back until it has synchronized.
      vi.setSystemTime('2026-04-15T09:00:00Z');
      await center.tick();
      expect(reminded()).toEqual([]);
      await office.app.sync.runOnce();
      await center.tick();
      expect(reminded()).toEqual(['ann@example.com']);

      vi.setSystemTime('2026-04-18T09:00:00Z');
      // No sync happens on this day, and the clock is frozen at 09:00, so the wait is counted in
      // ticks: fifteen send nothing and the sixteenth stops waiting.
      for (let minute = 0; minute < 15; minute++) await center.tick();
      expect(reminded()).toHaveLength(1);
      await center.tick();
      expect(reminded()).toHaveLength(2);
    } finally {
      // In `finally`, because a failed expectation would otherwise leave the shops open and the
      // faked `Date` in place for the tests after it.
      await business.close();
      vi.useRealTimers();
    }
  });
});

describe('events', () => {
  it('measures a discount by the prices that it came off, whether or not they contain the tax', async () => {
    await shop.call('settings.update', { notifications: STAFF });
    const rates = await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20 });
    const tax_rate_id = rates.find(({ name }) => name === 'VAT')!.id;
    await collect();
    await shop.call('cash.openShift', { opening_float: 0 });
    // The price is 1200 both times, with 200 of tax inside it or 240 on top. 18% makes 216 and 25%
    // makes 300 of that same 1200, so only the 25% sales may be told, one for each kind of price.
    for (const tax_inclusive of [true, false]) {
      const wine = await till.product({ selling_price: 1200, tax_rate_id, tax_inclusive });
      for (const discount_percent of [18, 25])
        await till.sell([till.line(wine, 1, { discount_percent })], [till.pay('cash', 2000)]);
    }
    // Nobody has given this away: each sale of the day has it.
    await shop.call('settings.update', { modules: { promotions: true } });
    await shop.call('promotions.save', { name: 'Half price', kind: 'percentage', value: 50 });
    expect(
      (await till.sell([till.line(await till.product())], [till.pay('cash', 500)])).sale.discount_total,
    ).toBe(500);
    await collect();
    const told = outbox('whatsapp').filter(({ subject }) => subject?.startsWith('Large discount'));
    expect(told.map(({ body }) => body)).toEqual(Array(2).fill('$3.00 off a subtotal of $12.00'));
  });

  it('tells of each kind once: in the program, by WhatsApp and in an e-mail with its facts', async () => {
    await shop.call('settings.update', {
      notifications: { ...STAFF, events: { sale_completed: true, shift_opened: true } },
    });
    const tea = await till.product({ name: 'Tea <b>', reorder_level: 8 });
    // Sugar is below its level before the first collect, so it is no news of its own. It turns up
    // only inside the e-mail about Tea, among the other products that run low.
    await till.product({ name: 'Sugar', opening_stock: 1, reorder_level: 5 });
    expect(await collect()).toBe(0);

    await shop.call('cash.openShift', { opening_float: 5000 });
    await till.voidSale((await till.sell([till.line(tea)], [till.pay('cash', 1000)])).sale.id);
    await till.refund(await till.sell([till.line(tea)], [till.pay('cash', 1000)]), [1]);
    // Two at 1000 less 25% make 1500, so 2000 leaves 500 in change. The void and the refund put
    // their units back, which leaves Tea at 8, and being exactly at the reorder level already
    // counts as low.
    await till.sell([till.line(tea, 2, { discount_percent: 25 })], [till.pay('cash', 2000)]);
    // The drawer should hold the float of 5000 and the 1500 of the last sale, as the other two
    // were cancelled or paid back. Against 6500 the counted 6250 is 250 short.
    await shop.call('cash.closeShift', { actual_cash: 6250 });
    addRow(shop.db, 'sync_queue', {
      entity: 'sales',
      status: 'failed',
      updated_at: new Date().toISOString(),
    });
    // Forgets what the calls above sent, so that the eight counted below come from collecting
    // alone.
    shop.platform.sent.length = 0;
    expect([await collect(), await collect()]).toEqual([8, 0]);

    // Only the third sale is told as completed, since the first was voided and the second refunded
    // before anything was collected.
    expect(outbox('whatsapp').map(({ subject, body }) => `${subject} | ${body}`)).toEqual([
      'Sale SALE-000003 | Completed for $15.00',
      'Sale SALE-000001 voided | $10.00 cancelled: Rung up by mistake',
      expect.stringMatching(/^Refund \S+ \| \$10.00 returned: Not wanted$/),
      'Large discount on SALE-000003 | $5.00 off a subtotal of $20.00',
      'Shift opened by Ada Owner | Opening float $50.00',
      'Drawer short at close | Ada Owner closed with a difference of $2.50',
      'Low stock: Tea <b> | Only 8 left (reorder level 8)',
      'Could not send sales to the server | Every retry failed. Open Settings, Synchronization to try again.',
    ]);
    const notices = (await shop.call('notifications.list')).rows.map(({ title }) => title);
    // The program holds a single notice of the short drawer, under its own title, so the collected
    // event must not add a second one.
    expect(notices.filter((title) => title.includes('short'))).toEqual(['Shift #1 closed short']);
    const facts = [
      ['Sale SALE-000003: $15.00', 'Change: $5.00'],
      ['Sale SALE-000001 was voided', 'Reason given: Rung up by mistake'],
      [': $10.00', 'Put back in stock: Yes'],
      ['Large discount on SALE-000003', '$5.00 came off a subtotal of $20.00 (25%)'],
      ['Shift opened by Ada Owner', 'a float of $50.00'],
      ['Drawer short by $2.50', 'Difference: −$2.50'],
      ['Tea <b> is running low', 'Sugar'],
      ['Could not send sales', 'What it was: sales'],
    ];
    expect(outbox('email').map(({ subject, body }) => [subject, body])).toEqual(
      facts.map((texts) => texts.map((text) => expect.stringContaining(text))),
    );
    // The name holds markup on purpose: it must be escaped in the HTML, though the subject shows
    // it as typed.
    expect(outbox('email')[6]!.html).toContain('Tea &lt;b&gt;');
    expect(shop.platform.sent.filter(({ channel }) => channel === 'event.notification')).toHaveLength(8);
    expect(till.value(`SELECT COUNT(*) FROM notifications WHERE title LIKE 'Low stock: Tea%'`)).toBe(1);
    expect(till.value(`SELECT COUNT(*) FROM notifications WHERE kind = 'sale_voided'`)).toBe(1);
  });

  it('passes over history, what happened while switched off, and all but fifty of a flood', async () => {
    // Writes straight to the table, which lets a sale carry a `created_at` in the past.
    const addSales = (count: number, at = Date.now()) => {
      for (let n = 0; n < count; n++)
        addRow(shop.db, 'sales', {
          status: 'completed',
          total: 5000,
          created_at: new Date(at).toISOString(),
        });
    };
    addSales(1);
    await collect();
    // Sales aren't among the events told yet. Switching them on afterwards must not bring this one
    // back.
    addSales(1);
    expect(await collect()).toBe(0);
    await shop.call('settings.update', {
      decimal_places: 0,
      notifications: { events: { sale_completed: true } },
    });
    addSales(60, Date.now() - 2 * DAY);
    addSales(1);
    expect(await collect()).toBe(1);
    expect((await shop.call('notifications.list')).rows).toMatchObject([{ body: 'Completed for $5,000' }]);
    addSales(60);
    // Fifty of the sixty are told. The other ten are dropped, not kept for the next collect.
    expect([await collect(), await collect()]).toEqual([50, 0]);
  });

  it('tells of a void and of a short drawer though a newer sale or shift came to it first', async () => {
    const tea = await till.product();
    await till.openShifts(['owner', 'cashier']);
    const sales = [];
    for (let n = 0; n < 2; n++) sales.push(await till.sell([till.line(tea)], [till.pay('cash', 1000)]));
    await collect();
    // The newer sale is voided first, so a bookmark on the highest sale id told so far would miss
    // the void of the older one.
    for (const { sale } of sales.reverse()) {
      await till.voidSale(sale.id);
      expect([await collect(), await collect()]).toEqual([1, 0]);
    }
    // The cashier's shift was opened last but closes first, which puts the owner's older shift
    // behind a newer one in the same way.
    await shop.call('cash.closeShift', { actual_cash: 100 }, { as: 'cashier' });
    expect(await collect()).toBe(1);
    await shop.call('cash.closeShift', { actual_cash: 100 });
    expect([await collect(), await collect()]).toEqual([1, 0]);
  });

  // No sale has the id 99, so used as it stands this event has no record to lay out.
  const NEWS = {
    event: 'sale_voided',
    level: 'warning',
    entity: 'sale',
    entity_id: '99',
    dedupe_key: 'k',
    record: true,
    moment: '2026-04-03T10:00:00.000Z',
    made_on: null,
    title: 'Sale 99 voided',
    body: '5.00 cancelled',
  } as const;

  it('sends an event whose record is gone as its own words', () => {
    const email = eventEmail(shop.ctx(), NEWS, shop.app.documentTranslator());
    expect(email).toMatchObject({
      subject: 'Sale 99 voided',
      html: expect.stringContaining('5.00 cancelled'),
    });
  });

  it('writes payments that add up with their change, and where the money of a refund left the drawer', async () => {
    await till.openShifts(['owner']);
    const sold = await till.sell([till.line(await till.product())], [till.pay('cash', 1500)]);
    await till.refund(sold, [1]);
    const mall = (await shop.call('branches.save', { code: 'MALL', name: 'Mall' })).find(
      ({ code }) => code === 'MALL',
    )!;
    // Moves the refund away from the branch of its sale. The e-mail can name Mall only if it
    // prefers the refund's own branch.
    shop.db.prepare('UPDATE sale_returns SET branch_id = ?').run(mall.id);
    const write = (event: 'sale_completed' | 'sale_refunded', id: number) =>
      eventEmail(shop.ctx(), { ...NEWS, event, entity_id: String(id) }, shop.app.documentTranslator());
    expect(write('sale_completed', sold.sale.id).text).toMatch(/15\.00.*5\.00/s);
    expect(write('sale_refunded', till.value('SELECT id FROM sale_returns')).text).toContain('Mall');

    const onAccount = { customer_id: await till.customer() };
    // Nothing is paid here, so the refund only lowers a debt. Its payout is 0, and naming Cash as
    // the way it was paid back would be untrue.
    const owed = await till.sell([till.line(await till.product())], [], onAccount);
    const { return_id } = await till.refund(owed, [1]);
    const { text } = write('sale_refunded', return_id);
    expect(text).toContain('Paid back: $0.00');
    expect(text).not.toContain('Cash');
  });

  it('sends the same text once in a window, every event without a window, and the digest once a day', async () => {
    const at = (minutes: number) => new Date(Date.parse('2026-04-03T10:00Z') + minutes * 60_000);
    const news = { subject: 'Same', body: 'text' };
    const tell = (scope: string, minutes: number) =>
      queueToRecipients(shop.ctx(), { ...news, scope }, at(minutes));
    expect(tell('a', 0)).toBe(0);
    await shop.call('settings.update', { notifications: STAFF });
    // The same text is held back at minute 59 although its scope differs, and goes out again at
    // 60, when the window has passed.
    expect([tell('a', 0), tell('b', 59), tell('c', 60)]).toEqual([2, 0, 2]);
    await shop.call('settings.update', { notifications: { dedupe_minutes: 0 } });
    // Without a window the scope decides: `d` and `e` both go out at minute 0, but a second `e` is
    // refused even 999 minutes later.
    expect([tell('d', 0), tell('e', 0), tell('e', 999)]).toEqual([2, 2, 0]);
    const days = ['2026-03-02', '2026-03-02', '2026-03-03'];
    expect(days.map((day) => queueDailyDigest(shop.ctx(), { ...news, day }))).toEqual([2, 0, 2]);
  });
});

describe('support requests', () => {
  it('are numbered, announced, e-mailed whole and closed once', async () => {
    await shop.call('settings.update', { notifications: STAFF });
    const submit = (subject: string) =>
      shop.call(
        'support.submit',
        { subject, body: ' It jams ', context: { screen: '/pos', version: 'made up' } },
        { as: 'cashier' },
      );
    await expect(submit('  ')).rejects.toMatchObject({ key: 'errors.support.say_few_words_what_problem' });
    // The number is still the first one, so the refused request before it used none up.
    const { id, reference } = await submit('x'.repeat(250));
    expect(reference).toBe('HELP-00001');
    // WhatsApp is enabled for the staff, yet the request goes out by e-mail alone, with its
    // subject uncut and its body trimmed.
    expect([outbox('email'), outbox('whatsapp')]).toMatchObject([
      [
        {
          subject: `[Corner Shop] Support request HELP-00001: ${'x'.repeat(250)}`,
          body: 'It jams\n\nRaised by: Chi Cashier\nReference: HELP-00001',
        },
      ],
      [],
    ]);
    expect((await shop.call('notifications.list')).rows).toMatchObject([
      { title: 'Support request HELP-00001' },
    ]);
    const [listed] = (await shop.call('support.list', { status: 'open', sort: 'user_name' })).rows;
    // The stored subject is cut to 200 characters, while the e-mail carried all 250.
    expect(listed).toMatchObject({ subject: 'x'.repeat(200), area: 'general', user_name: 'Chi Cashier' });
    // `screen` is kept as the caller gave it, but `version` is replaced by the platform's own.
    expect(JSON.parse(listed!.context_json!)).toMatchObject({
      screen: '/pos',
      version: shop.platform.version,
    });

    // A resolution of blanks is stored as null, and closing the request a second time is an error.
    await shop.call('support.resolve', { id, resolution: ' ' });
    await expect(shop.call('support.resolve', { id })).rejects.toMatchObject({
      key: 'errors.support.request_already_closed',
    });
    expect((await shop.call('support.list')).rows).toMatchObject([{ status: 'resolved', resolution: null }]);
  });
});
