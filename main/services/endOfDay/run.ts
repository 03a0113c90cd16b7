/*
 * Prepares the summary of a day, either to be looked at or to be sent to a schedule's recipients.
 * Both ways build the report through `longRead`, but only a run leaves traces: a recorded run,
 * alerts for what went wrong and messages in the outbox. The build comes before the transaction,
 * in which the run is recorded first because alerts and messages carry its id. Repeating a run is
 * harmless to recipients, since the key of each message keeps it from being queued again.
 */
import { dayWindow, localDate } from '../../../shared/days.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { END_OF_DAY, eodConfig, reportDate } from '../../../shared/reports/endOfDay.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { type PlatformLog, platform } from '../../platform/platform.ts';
import { queueMessage } from '../messages/outbox.ts';
import { notify } from '../notifications/notifications.ts';
import type { ReportSchedule } from '../reports/schedules/records.ts';
import { type NewRun, recordRun, setQueued } from '../reports/schedules/runs.ts';
import { wordsFor } from './blocks.ts';
import { type Computer, check, checkText } from './checks.ts';
import type { EndOfDayPreview, EndOfDayRun, EndOfDaySummary } from './records.ts';
import { renderEndOfDay } from './render.ts';

type Channel = 'email' | 'whatsapp';

export type EndOfDayDeps = {
  ctx: ServiceContext;
  settings: AppSettings;
  words: Translator;
  /** Recipients on the other channels are left out, and the run's checks say so. */
  enabledChannels: readonly Channel[];
  /** False for a shop with one computer, which must not be warned every night of devices that it doesn't have. */
  syncs: boolean;
  computer: Computer;
  log: PlatformLog;
};

/** The id is 0 for the test of a schedule that is not saved. */
export type EndOfDaySchedule = Pick<
  ReportSchedule,
  'id' | 'name' | 'params' | 'email_recipients' | 'whatsapp_numbers'
>;

/**
 * What the steps of one run share. `date` is the day reported on, already settled, while `at` is
 * the moment of the run, which goes into the footer and the messages' keys.
 */
type Run = {
  deps: EndOfDayDeps;
  schedule: EndOfDaySchedule;
  date: string;
  at: Date;
  test: boolean;
};

/** Shows today also for a schedule that covers yesterday. It records and sends nothing. */
export async function previewEndOfDay(
  { ctx, settings, words, syncs, computer }: EndOfDayDeps,
  params: ReportSchedule['params'],
  date = localDate(new Date(), settings.timezone),
): Promise<EndOfDayPreview> {
  const moment = { at: new Date(), syncs, computer };
  const report = await longRead(ctx, 'reports.endOfDay', eodConfig(params), date, moment);
  return { date, status: report.status, checks: report.checks, ...renderEndOfDay(report, words) };
}

/** Builds the summary, records its run and queues its messages. A summary that can't be built is a failed run. */
export async function runEndOfDay(
  deps: EndOfDayDeps,
  schedule: EndOfDaySchedule,
  at: Date,
  options: { test?: boolean; date?: string } = {},
): Promise<EndOfDayRun> {
  const { ctx, settings, syncs, computer } = deps;
  const config = eodConfig(schedule.params);
  // A date that is passed in wins. Otherwise the schedule decides in the shop's zone: one for
  // yesterday that runs at 00:10 on 6 March covers 5 March.
  const date = options.date ?? reportDate(at, config, settings.timezone);
  const run = { deps, schedule, date, at, test: options.test ?? false };
  let report: EndOfDaySummary;
  // Only the build is caught. An error while recording or queueing doesn't become a failed run but
  // reaches the caller.
  try {
    report = await longRead(ctx, 'reports.endOfDay', config, date, { at, syncs, computer });
  } catch (error) {
    return recordFailure(run, error);
  }
  // Warnings never hold a summary back; it takes an error, a schedule that asks for it, and a run
  // that is no test.
  const held = report.status === 'error' && config.on_mismatch === 'hold' && !run.test;
  return ctx.db.transaction(() => recordAndQueue(run, report, held));
}

function record(
  { deps, schedule, date, test }: Run,
  outcome: Pick<NewRun, 'status' | 'checks' | 'summary' | 'error'>,
): number {
  // The period is stored as moments and not as a date: 5 March in Nairobi starts at 21:00Z on the
  // 4th.
  const { start, end } = dayWindow(date, deps.settings.timezone);
  // An unsaved schedule has the id 0, which belongs to no stored row, so the run is recorded
  // without one.
  return recordRun(deps.ctx, {
    schedule_id: schedule.id > 0 ? schedule.id : null,
    report_key: END_OF_DAY,
    name: schedule.name,
    period_from: start,
    period_to: end,
    is_test: test,
    ...outcome,
  });
}

/**
 * Saves the notice at once but broadcasts it only after the commit, so that no window hears of a
 * run that was rolled back. The keys passed in hold the run's id, so a later run can alert again.
 */
function alert({ ctx }: EndOfDayDeps, dedupe_key: string, title: string, body: string): void {
  const notice = { kind: 'report.failed', level: 'error', title, body } as const;
  notify(ctx, { ...notice, route: '/settings/notifications', dedupe_key });
  ctx.db.afterCommit(() => platform().broadcast('event.notification', notice));
}

/**
 * Answers with a failed run instead of throwing. There is no report, so its status is null.
 */
function recordFailure(run: Run, failure: unknown): EndOfDayRun {
  const { deps, schedule, date } = run;
  const w = wordsFor(deps.words);
  // Anything can be thrown in JavaScript, not only an Error with a message.
  const error = failure instanceof Error ? failure.message : String(failure);
  deps.log.error(`End-of-day report "${schedule.name}" could not be prepared`, failure);
  const run_id = record(run, { status: 'failed', error });
  alert(
    deps,
    `eod:failed:${run_id}`,
    w('alert.failed_title'),
    w('alert.failed_body', { name: schedule.name, date, error }),
  );
  return { run_id, status: 'failed', queued: 0, date, report_status: null, error };
}

/**
 * Even an outcome that sends nothing is recorded. Held and empty runs end with 0 queued; the
 * others go on to the outbox.
 */
function recordAndQueue(run: Run, report: EndOfDaySummary, held: boolean): EndOfDayRun {
  const { deps, schedule, date } = run;
  const { name } = schedule;
  const w = wordsFor(deps.words);
  // Channels with at least one recipient, whether or not they are enabled.
  const addressed = (['email', 'whatsapp'] as const).filter(
    (channel) => recipientsOn(schedule, channel).length > 0,
  );
  const off = addressed.filter((channel) => !deps.enabledChannels.includes(channel));
  // Held comes before empty, so a held run without recipients raises no alert that nobody is
  // there. A run whose recipients are all on disabled channels still counts as queued, with 0
  // messages.
  const status = held ? 'held' : addressed.length > 0 ? 'queued' : 'empty';
  // Disabled channels are added to the run's checks alone. They say nothing about the figures, so
  // the report's status stays as it was.
  const run_id = record(run, {
    status,
    checks: [...report.checks, ...off.map((channel) => check(`channel_off_${channel}`, 'warning'))],
    summary: {
      date,
      status: report.status,
      net: report.summary.net,
      transactions: report.summary.transactions,
      expenses: report.expenses.total,
      net_profit: report.profit.net_profit,
      currency: report.currency,
      decimals: report.decimals,
      branches: report.branches.map((branch) => branch.name),
    },
  });
  const result = { run_id, status, queued: 0, date, report_status: report.status } as const;

  // Errors raise an alert also when the summary goes out; only the title tells the two cases
  // apart.
  if (report.status === 'error') {
    const errors = report.checks
      .filter((item) => item.status === 'error')
      .map((item) => checkText(deps.words, item));
    alert(
      deps,
      `eod:mismatch:${run_id}`,
      w(held ? 'alert.held_title' : 'alert.mismatch_title'),
      errors.join(' '),
    );
  }
  if (status === 'empty')
    alert(deps, `eod:nobody:${run_id}`, w('alert.nobody_title'), w('alert.nobody_body', { name }));
  if (status !== 'queued') return result;

  const queued = queueSummary(run, run_id, report);
  setQueued(deps.ctx, run_id, queued);
  // Counts recipients and not channels: two WhatsApp numbers without WhatsApp give 2.
  const count = off.flatMap((channel) => recipientsOn(schedule, channel)).length;
  if (count > 0)
    alert(
      deps,
      `eod:channel:${run_id}`,
      w('alert.channel_off_title'),
      w('alert.channel_off_body', { count, name }),
    );
  return { ...result, queued };
}

function recipientsOn(schedule: EndOfDaySchedule, channel: Channel): readonly string[] {
  return channel === 'email' ? schedule.email_recipients : schedule.whatsapp_numbers;
}

/**
 * A run reaches each recipient once, also when it is repeated; every test goes out. A summary sent by hand during the
 * day doesn't stand for that evening's.
 */
function queueSummary(
  { deps, schedule, date, at, test }: Run,
  runId: number,
  report: EndOfDaySummary,
): number {
  // Rendered just for runs that send, with the moment of the run in the footer.
  const { subject, text, html, whatsapp, csv } = renderEndOfDay(report, deps.words, { test, at });
  const contents = {
    email: {
      body: text,
      html,
      attachment: { name: `end-of-day-${date}.csv`, mime: 'text/csv', content: csv },
    },
    whatsapp: { body: whatsapp },
  };
  // Cut to the minute, such as `2026-03-05T18:00`. A repeat with the same `at` meets the same key,
  // while a run at noon and one in the evening differ.
  const minute = at.toISOString().slice(0, 16);
  // Schedule 7 gives `7:2026-03-05:2026-03-05T18:00`. A test takes the current millisecond
  // instead, so it neither meets an earlier message nor blocks the real one.
  const stamp = test ? `test:${Date.now()}` : `${schedule.id > 0 ? schedule.id : 'adhoc'}:${date}:${minute}`;
  const ids = deps.enabledChannels.flatMap((channel) =>
    recipientsOn(schedule, channel).map((recipient) =>
      queueMessage(deps.ctx, {
        channel,
        recipient,
        subject,
        ...contents[channel],
        source: 'report_run',
        source_id: runId,
        dedupe_key: `eod:${stamp}:${channel}:${recipient}`,
      }),
    ),
  );
  // A null id means that no message was added, so a repeated run counts 0.
  return ids.filter((id) => id !== null).length;
}
