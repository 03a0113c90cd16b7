/*
 * Tests schedules from saving to the queued message, mostly against a shop opened afresh for each
 * test. Schedules are saved through `save` or, where permissions matter, through `shop.call` as a
 * certain user. The clock is passed in as `at`, and `markRun` puts the next run where a test wants
 * it, so a cycle can be played on a chosen day. What was sent is read from the outbox table. The
 * two tables of cases at the start check the next run and the covered days without a shop.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { END_OF_DAY } from '../../../../shared/reports/endOfDay.ts';
import { type ChannelData, IPC_SCHEMAS } from '../../../ipc/schemas/index.ts';
import { mailSetUp } from '../../../testing/mailServer.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import { markFailed, markSent } from '../../messages/attempts.ts';
import { queueMessage } from '../../messages/outbox.ts';
import type { OutboxRow } from '../../messages/records.ts';
import { computeNextRun } from '../../reports/schedules/nextRun.ts';
import { coveredDays } from '../../reports/schedules/period.ts';
import type { ReportSchedule, ScheduleTiming } from '../../reports/schedules/records.ts';
import { listRuns, recordRun } from '../../reports/schedules/runs.ts';
import { getSchedule, markRun } from '../../reports/schedules/schedules.ts';
import { updateSettings } from '../../settings/settings.ts';
import { optOutKey } from '../emails/optOut.ts';
import { saveScheduleOfReport } from './requests.ts';
import { runDueSchedules, runScheduleNow } from './runSchedules.ts';

/** Texts without a zone are on this computer's clock, as schedules are. */
const local = (text: string) => new Date(text);

const DAILY = {
  name: 'Morning',
  report_key: 'sales_daily',
  frequency: 'daily',
  time_of_day: '07:00',
  email_recipients: ['a@example.com'],
} as const;

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

/**
 * In the order of queueing, so `at(-1)` is the newest message.
 */
const outbox = () => shop.db.prepare<OutboxRow>('SELECT * FROM notification_outbox ORDER BY id').all();

/**
 * Parses the input as the channel would, then calls the handler directly. It throws at once
 * instead of rejecting, which is why the tests wrap it in a function for `toThrow`.
 */
function save(fields: Partial<ChannelData<'notifications.saveSchedule'>> = {}) {
  return saveScheduleOfReport(
    shop.ctx(),
    IPC_SCHEMAS['notifications.saveSchedule']().parse({ ...DAILY, ...fields }),
  );
}

/** Manages the settings, and may not see costs and profits. */
async function makeCashierHelper() {
  await shop.call('roles.save', {
    code: 'helper',
    name: 'Helper',
    permissions: ['settings.manage', 'reports.view'],
  });
  // Moves the existing cashier to the new role, so `as: 'cashier'` acts with the helper's two
  // permissions from here on.
  shop.db.exec(`UPDATE user_roles SET role_id = (SELECT id FROM roles WHERE code = 'helper')
    WHERE user_id = ${tillOf(shop).personId('cashier')}`);
}

// The next run is strictly later than the given moment: at 07:00 sharp it is tomorrow's. A weekly
// schedule without a day runs on Monday, and day 0 is Sunday. Day 31 falls on the last day of a
// shorter month, 29 February 2028, and is back on 31 March afterwards, so it must be worked out
// from the schedule and not from the last run.
it.each<[Omit<ScheduleTiming, 'time_of_day'>, string, string]>([
  [{ frequency: 'daily' }, '2026-12-31T06:59', '2026-12-31'],
  [{ frequency: 'daily' }, '2026-12-31T07:00', '2027-01-01'],
  [{ frequency: 'weekly' }, '2026-04-06T06:00', '2026-04-06'],
  [{ frequency: 'weekly' }, '2026-04-06T08:00', '2026-04-13'],
  [{ frequency: 'weekly', day_of_week: 0 }, '2026-04-06T08:00', '2026-04-12'],
  [{ frequency: 'monthly', day_of_month: 31 }, '2028-01-31T08:00', '2028-02-29'],
  [{ frequency: 'monthly', day_of_month: 31 }, '2028-02-29T07:00', '2028-03-31'],
  [{ frequency: 'monthly' }, '2026-12-01T07:00', '2027-01-01'],
])('%o at 07:00 runs after %s on %s', (timing, from, day) => {
  // Without a time zone the computer's own clock counts, the same that `local` reads.
  expect(computeNextRun({ ...timing, time_of_day: '07:00' }, null, local(from))).toBe(
    local(`${day}T07:00`).toISOString(),
  );
});

// The hour decides whether the day of sending counts as over. At 07:00 a daily report covers
// yesterday, at 18:00 today. Likewise a monthly one on 31 December covers November in the morning
// and December in the evening.
it.each([
  ['daily', '2026-04-05T07:00', '2026-04-04', '2026-04-04'],
  ['daily', '2026-04-05T18:00', '2026-04-05', '2026-04-05'],
  ['weekly', '2026-04-06T07:00', '2026-03-30', '2026-04-05'],
  ['monthly', '2027-01-01T07:00', '2026-12-01', '2026-12-31'],
  ['monthly', '2026-12-31T18:00', '2026-12-01', '2026-12-31'],
  ['monthly', '2026-12-31T07:00', '2026-11-01', '2026-11-30'],
] as const)('a %s report sent at %s covers %s to %s', (frequency, at, from, to) => {
  expect(coveredDays({ frequency }, null, local(at))).toEqual({ from, to });
});

it('refuses a schedule without its day, its recipients or its report, and an id that is gone', async () => {
  // `computeNextRun` would take Monday, but saving insists on a day.
  expect(() => save({ frequency: 'weekly' })).toThrow('Choose which day of the week');
  expect(() => save({ email_recipients: [] })).toThrow('Add at least one');
  expect(() => save({ report_key: 'unknown' })).toThrow('That report does not exist.');
  // Day 0 must pass as a choice and not as a missing day.
  const { id } = save({ frequency: 'weekly', day_of_week: 0 });
  await shop.call('notifications.deleteSchedule', { id });
  expect(() => save({ id })).toThrow('no longer exists');
});

it('has nobody sent a report that they may not run', async () => {
  // With payroll switched on, the refusal below is about the user's permissions and not about a
  // module that is off.
  updateSettings(shop.ctx(), { modules: { hr_payroll: true } });
  await makeCashierHelper();
  const schedule = (report_key: string) =>
    shop.call(
      'notifications.saveSchedule',
      { ...DAILY, email_recipients: ['helper@example.com'], report_key },
      { as: 'cashier' },
    );
  await expect(schedule('payroll_summary')).rejects.toMatchObject({ code: 'forbidden' });
  // A new schedule has no earlier recipients, so the columns are the default ones that the helper
  // may know.
  const { params } = await schedule('sales_daily');
  expect(params.columns).toContain('gross');
  expect(params.columns).not.toContain('profit');
  // Asks for the profit alone. For the cashier that leaves no section, and `knownSummary` falls
  // back to the others, so there is a text to look at.
  const summary = async (as: 'cashier' | 'owner') =>
    (await shop.call('notifications.previewEndOfDay', { params: { sections: ['profit'] } }, { as })).text;
  expect(await summary('owner')).toMatch(/profit/i);
  expect(await summary('cashier')).not.toMatch(/profit/i);
  const { reports } = await shop.call('notifications.schedules', undefined, { as: 'cashier' });
  expect(reports.map(({ key }) => key)).toEqual(expect.arrayContaining([END_OF_DAY, 'sales_daily']));
  expect(reports.map(({ group }) => group)).not.toContain('Payroll');
});

it('keeps the profit in a schedule that somebody edits who may not see it, unless it goes to somebody new', async () => {
  await makeCashierHelper();
  // Sends the schedule back as it was read, profit included, as a form would that changes nothing
  // but the recipients.
  const edit = async (before: ReportSchedule, email_recipients = before.email_recipients) => {
    const { id, name, report_key, frequency, time_of_day, params } = before;
    const edited = { id, name, report_key, frequency, time_of_day, params, email_recipients };
    return (await shop.call('notifications.saveSchedule', edited, { as: 'cashier' })).params;
  };
  const daily = save({ params: { columns: ['date', 'profit'] } });
  const evening = save({ report_key: END_OF_DAY, params: { sections: ['profit', 'tills'] } });
  expect(await edit(daily)).toEqual(daily.params);
  expect(await edit(evening)).toEqual(evening.params);
  const more = ['a@example.com', 'helper@example.com'];
  // One new address among the known ones is enough to lose the profit.
  expect((await edit(daily, more)).columns).not.toContain('profit');
  expect((await edit(evening, more)).sections).toEqual(['tills']);
});

it('answers with the profit of a summary only to those who may see it', async () => {
  await makeCashierHelper();
  const config = { endpoint: 'https://127.0.0.1:1', sender: '1' };
  // `eodDeps` names the channels that are set up, and the summary leaves out recipients on others.
  // Without this there would be no WhatsApp message to look into.
  await shop.call('notifications.saveTransport', {
    channel: 'whatsapp',
    is_enabled: true,
    config,
    secret: 'key',
  });
  // A language that needs few letters comes to the profit soon.
  updateSettings(shop.ctx(), { business_name: '小店', document_language: 'zh' });
  const params = { sections: ['profit'] };
  const { id } = save({ report_key: END_OF_DAY, params, whatsapp_numbers: ['123456'] });
  await runScheduleNow(shop.app, id);
  // Shows that the profit really is in the queued text; otherwise its absence from the cashier's
  // answer would prove nothing.
  expect(outbox().at(-1)).toMatchObject({ channel: 'whatsapp', body: expect.stringContaining('利润') });
  // Both answers as one text, so the profit is found wherever in them it turns up.
  const seen = async (as: 'owner' | 'cashier') =>
    JSON.stringify([
      await shop.call('notifications.reportRuns', {}, { as }),
      await shop.call('notifications.outbox', {}, { as }),
    ]);
  expect(await seen('owner')).toMatch(/"net":0.*"net_profit":0/);
  // The cashier still gets the run with its other figures; just the profit is withheld.
  expect(await seen('cashier')).toMatch(/"net":0/);
  expect(await seen('cashier')).not.toMatch(/profit|利润/i);
});

it('sends the last finished day of a due report once, as nobody, and moves on past one that fails', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  await till.sell([till.line(await till.product({ selling_price: 1250 }))], [till.pay('cash', 1250)]);
  // The first fails when its params are parsed, because `many` is no number. The second goes to
  // one mailbox and one phone. The third is switched off and must not count as due.
  const ids = [
    save({ params: { limit: 'many' } }),
    save({ whatsapp_numbers: ['123456'], params: { columns: ['date', 'gross'] } }),
    save({ is_active: false }),
  ].map(({ id }) => id);
  // Puts the next run of each at 07:00 on 3 April, so that by the 5th several runs have been
  // missed.
  for (const id of ids) markRun(shop.ctx(), id, local('2026-04-02T07:00'));
  // The cashier sees only their own sales, and this one is the owner's.
  shop.app.setSession(shop.ctx('cashier').user);
  // Moves every sale to the given day, so the day that a report covers is the day with takings.
  const sellOn = (day: string) => shop.db.prepare('UPDATE sales SET sale_date = ?').run(day);
  sellOn('2026-04-04');

  const cycle = (at: string) => shop.app.withRequest(() => runDueSchedules(shop.app, local(at)));
  // Two were due, the failing one included. The second cycle at the same moment finds none, so a
  // failure is not tried again.
  expect([await cycle('2026-04-05T13:00'), await cycle('2026-04-05T13:00')]).toEqual([2, 0]);
  // Two messages from one schedule, and none for the runs missed on the 3rd and 4th: a report goes
  // out for its latest run, that of the 5th, which covers the 4th. The sale of 1250 appears as
  // 12.50. WhatsApp gets the text without the file.
  expect(outbox()).toMatchObject([
    {
      channel: 'email',
      subject: 'Daily Sales — 2026-04-04',
      attachment_name: 'sales_daily-2026-04-04.csv',
      attachment_body: '\uFEFFDate,Takings\n2026-04-04,12.50',
      html: expect.stringContaining('$12.50'),
    },
    {
      channel: 'whatsapp',
      attachment_body: null,
      body: expect.stringContaining('Daily Sales for Corner Shop, 2026-04-04.\n1 row, prepared'),
    },
  ]);
  expect(await cycle('2026-04-06T07:00')).toBe(2);
  expect(outbox()).toHaveLength(4);

  // `runScheduleNow` goes by the real time, so the sale moves to the last day that a daily report
  // would cover now.
  const { to } = coveredDays(DAILY, null, new Date());
  sellOn(to);
  expect(await runScheduleNow(shop.app, ids[1]!)).toEqual({ queued: 2 });
  expect(outbox().at(-2)?.attachment_body).toContain(`${to},12.50`);
  await runScheduleNow(shop.app, save({ report_key: 'sales_list' }).id);
  const { html } = outbox().at(-1)!;
  expect(html).toContain('SALE-000001');
  // Times in the table have gone through `when`; a raw one such as 2026-04-05T07:00 would match.
  expect(html).not.toMatch(/\dT\d\d:/);
});

it('keeps to its hour when another computer has set the clock of the business', async () => {
  updateSettings(shop.ctx(), { timezone: 'America/Sao_Paulo' });
  const { id } = save();
  updateSettings(shop.ctx(), { timezone: 'Asia/Tokyo' });
  // Nothing needs to be due here: `followClock` runs at the end of every cycle and works out the
  // next run anew.
  await runDueSchedules(shop.app, new Date());
  // 07:00 in Tokyo, nine hours ahead, is 22:00 UTC on the day before. In São Paulo it had been
  // 10:00 UTC.
  expect(getSchedule(shop.ctx(), id)?.next_run_at).toMatch(/T22:00:00/);
});

it('catches up on missed end-of-day summaries, a week at most', async () => {
  await shop.call('notifications.saveTransport', mailSetUp(1));
  // `local` writes times on this computer's clock, so the business has to be on the same one for
  // 07:00 to mean 07:00.
  await shop.call('settings.update', { timezone: Intl.DateTimeFormat().resolvedOptions().timeZone });
  const { id } = save({ report_key: END_OF_DAY });
  markRun(shop.ctx(), id, local('2026-04-02T07:00'));
  // Half an hour before the run of the 6th, so those of the 3rd, 4th and 5th are due, each with a
  // summary of its own.
  await runDueSchedules(shop.app, local('2026-04-06T06:30'));
  expect(outbox().map((row) => row.attachment_name)).toEqual(
    [3, 4, 5].map((day) => `end-of-day-2026-04-0${day}.csv`),
  );
  expect(getSchedule(shop.ctx(), id)?.next_run_at).toBe(local('2026-04-06T07:00').toISOString());
  // Months of runs have been missed by now. The loop stops after seven, and `markRun` then moves
  // the schedule past the rest.
  await runDueSchedules(shop.app, local('2026-09-01T12:00'));
  expect(listRuns(shop.ctx())).toHaveLength(3 + 7);
});

it('lists each run with what became of its messages', async () => {
  const ctx = shop.ctx();
  const run = {
    schedule_id: 7,
    report_key: END_OF_DAY,
    name: 'Evening',
    period_from: '',
    period_to: '',
    status: 'queued',
  } as const;
  const [real, test] = [
    recordRun(ctx, { ...run, summary: { net: 5 } }),
    recordRun(ctx, { ...run, is_test: true }),
  ];
  // The three messages belong to the real run. The third is left alone and has to be counted as
  // waiting.
  const [sent, failed] = ['a', 'b', 'c'].map((recipient) =>
    queueMessage(ctx, {
      channel: 'email',
      recipient,
      body: '',
      dedupe_key: recipient,
      source: 'report_run',
      source_id: real,
    }),
  );
  markSent(ctx, sent!);
  // With one attempt allowed the first failure is final, so `retryMinutes` plays no part and the
  // message counts as failed.
  markFailed(ctx, failed!, 'No such box', { retryMinutes: 5, maxAttempts: 1 });
  // The newest run comes first, so the test run leads although it was recorded second.
  expect(await shop.call('notifications.reportRuns')).toMatchObject([
    { id: test, is_test: true, summary: null, delivery: { sent: 0, errors: [] } },
    {
      summary: { net: 5 },
      delivery: { sent: 1, waiting: 1, failed: 1, errors: [{ recipient: 'b', error: 'No such box' }] },
    },
  ]);
  const keyOf = (id: number) =>
    optOutKey(ctx, { channel: 'email', source: 'report_run', source_id: String(id) });
  // Opting out of a run's message means opting out of its schedule, 7 here. A test run gives no
  // key, though it carries the same `schedule_id`.
  expect([keyOf(real), keyOf(test)]).toEqual(['schedule:7', null]);
});

it('sends the account statement of the customer or supplier who was chosen', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const [ada, bola] = [await till.customer({ name: 'Ada' }), await till.customer({ name: 'Bola' })];
  const tea = await till.product();
  // Sold without payment, so both customers owe: Bola 30.00 for three pieces, Ada a third of that.
  // The 30.00 expected below can't come from the wrong account.
  for (const [customer_id, pieces] of [
    [ada, 1],
    [bola, 3],
  ] as const)
    await till.sell([till.line(tea, pieces)], [], { customer_id });
  expect(() => save({ report_key: 'contact_statement' })).toThrow('Choose the customer or supplier');
  // In the morning a report covers the day before, which is the day of the sale.
  const tomorrow = new Date();
  tomorrow.setDate(tomorrow.getDate() + 1);
  tomorrow.setHours(7, 0, 0, 0);
  save({ report_key: 'contact_statement', params: { customerId: bola } });
  // Fakes the date and leaves the timers real, so that awaited work which relies on them still
  // finishes.
  vi.useFakeTimers({ toFake: ['Date'], now: tomorrow });
  // Saving set the next run by the real clock. This makes it due exactly at the faked moment.
  shop.db.prepare('UPDATE report_schedules SET next_run_at = ?').run(tomorrow.toISOString());
  await runDueSchedules(shop.app, tomorrow);
  expect(outbox()[0]).toMatchObject({
    subject: expect.stringContaining('Account Statement: Bola — '),
    attachment_body: expect.stringContaining('Sale'),
    html: expect.stringContaining('$30.00'),
  });

  // On a day without entries it still says what is owed.
  const nextDay = new Date(tomorrow.getTime() + 24 * 60 * 60_000);
  vi.setSystemTime(nextDay);
  // Covers the day after the sale, which has no entries. The 30.00 must then come from the balance
  // brought forward.
  await runDueSchedules(shop.app, nextDay);
  expect(outbox()[1]).toMatchObject({
    attachment_body: expect.stringMatching(/Brought forward,,,,30\.00$/),
    html: expect.stringContaining('$30.00'),
  });
});
