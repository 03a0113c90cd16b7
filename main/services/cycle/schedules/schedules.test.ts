import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { END_OF_DAY } from '../../../../shared/reports/endOfDay.ts';
import { type ChannelData, IPC_SCHEMAS } from '../../../ipc/schemas/index.ts';
import { mailSetUp } from '../../../testing/mailServer.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { markFailed, markSent } from '../../messages/attempts.ts';
import { queueMessage } from '../../messages/outbox.ts';
import type { OutboxRow } from '../../messages/records.ts';
import { computeNextRun } from '../../reports/schedules/nextRun.ts';
import type { ScheduleTiming } from '../../reports/schedules/records.ts';
import { recordRun } from '../../reports/schedules/runs.ts';
import { getSchedule, markRun } from '../../reports/schedules/schedules.ts';
import { optOutKey } from '../emails/optOut.ts';
import type { ReportSource } from './reportSource.ts';
import { saveScheduleOfReport } from './requests.ts';
import { runDueSchedules, runScheduleNow } from './runSchedules.ts';

/** Texts without a zone are on this computer's clock, as schedules are. */
const local = (text: string) => new Date(text);

const reports = {
  definitions: ['takings', 'broken'].map((key) => ({ key, title: key, group: 'Sales' })),
  runReport: vi.fn<ReportSource['runReport']>(async (_, key) => {
    if (key === 'broken') throw new Error('Broken');
    const columns = [
      { key: 'name', label: 'Name' },
      { key: 'net', label: 'Net', type: 'money' },
    ];
    return { title: 'Takings', columns, rows: [{ name: 'Tea', net: 1250 }], csv: 'Tea,12.50' };
  }),
  runEndOfDay: vi.fn<ReportSource['runEndOfDay']>(),
  previewEndOfDay: vi.fn(),
};

const DAILY = {
  name: 'Morning',
  report_key: 'takings',
  frequency: 'daily',
  time_of_day: '07:00',
  email_recipients: ['a@example.com'],
} as const;

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  vi.clearAllMocks();
});
afterEach(() => shop.close());

const outbox = () => shop.db.prepare<OutboxRow>('SELECT * FROM notification_outbox ORDER BY id').all();

function save(fields: Partial<ChannelData<'notifications.saveSchedule'>> = {}) {
  return saveScheduleOfReport(
    shop.ctx(),
    reports,
    IPC_SCHEMAS['notifications.saveSchedule']().parse({ ...DAILY, ...fields }),
  );
}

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
  expect(computeNextRun({ ...timing, time_of_day: '07:00' }, local(from))).toBe(
    local(`${day}T07:00`).toISOString(),
  );
});

it('refuses a schedule without its day, its recipients or its report, and an id that is gone', async () => {
  expect(() => save({ frequency: 'weekly' })).toThrow('Choose which day of the week');
  expect(() => save({ email_recipients: [] })).toThrow('Add at least one');
  expect(() => save({ report_key: 'unknown' })).toThrow('That report does not exist.');
  const { id } = save({ frequency: 'weekly', day_of_week: 0 });
  await shop.call('notifications.deleteSchedule', { id });
  expect(() => save({ id })).toThrow('no longer exists');
});

it('sends a due report once, as nobody, and moves on past one that fails', async () => {
  const ids = [
    save({ report_key: 'broken' }),
    save({ whatsapp_numbers: ['123456'] }),
    save({ is_active: false }),
  ].map(({ id }) => id);
  for (const id of ids) markRun(shop.ctx(), id, local('2026-04-02T07:00'));
  shop.app.setSession(shop.ctx('cashier').user);
  expect(await runScheduleNow(shop.app, reports, ids[1]!)).toEqual({ queued: 2 });
  expect(reports.runReport.mock.calls[0]![0].user).toBeNull();

  const at = local('2026-04-05T09:00');
  expect([
    await runDueSchedules(shop.app, reports, at),
    await runDueSchedules(shop.app, reports, at),
  ]).toEqual([2, 0]);
  expect(outbox()).toMatchObject([
    { channel: 'email', attachment_body: 'Tea,12.50', html: expect.stringContaining('$12.50') },
    {
      channel: 'whatsapp',
      attachment_body: null,
      body: expect.stringContaining('Takings for Corner Shop.\n1 row, prepared'),
    },
  ]);
  expect(await runDueSchedules(shop.app, reports, local('2026-04-06T07:00'))).toBe(2);
  expect(outbox()).toHaveLength(4);
});

it('catches up on missed end-of-day summaries, a week at most', async () => {
  await shop.call('notifications.saveTransport', mailSetUp(1));
  const { id } = save({ report_key: END_OF_DAY });
  markRun(shop.ctx(), id, local('2026-04-02T07:00'));
  await runDueSchedules(shop.app, reports, local('2026-04-06T06:30'));
  expect(reports.runEndOfDay.mock.calls.map(([deps, , at]) => [deps.enabledChannels, at])).toEqual(
    [3, 4, 5].map((day) => [['email'], local(`2026-04-0${day}T07:00`)]),
  );
  expect(getSchedule(shop.ctx(), id)?.next_run_at).toBe(local('2026-04-06T07:00').toISOString());
  await runDueSchedules(shop.app, reports, local('2026-09-01T12:00'));
  expect(reports.runEndOfDay).toHaveBeenCalledTimes(3 + 7);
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
  markFailed(ctx, failed!, 'No such box', { retryMinutes: 5, maxAttempts: 1 });
  expect(await shop.call('notifications.reportRuns')).toMatchObject([
    { id: test, is_test: true, summary: null, delivery: { sent: 0, errors: [] } },
    {
      summary: { net: 5 },
      delivery: { sent: 1, waiting: 1, failed: 1, errors: [{ recipient: 'b', error: 'No such box' }] },
    },
  ]);
  const keyOf = (id: number) =>
    optOutKey(ctx, { channel: 'email', source: 'report_run', source_id: String(id) });
  expect([keyOf(real), keyOf(test)]).toEqual(['schedule:7', null]);
});
