import { END_OF_DAY } from '../../../../shared/reports/endOfDay.ts';
import type { AppContext } from '../../../host/context.ts';
import { reportParams } from '../../../ipc/schemas/reports.ts';
import { platform } from '../../../platform/platform.ts';
import { wentOnAlone } from '../../customers/changedSinceBackup.ts';
import { type EndOfDayDeps, runEndOfDay } from '../../endOfDay/run.ts';
import { readLan } from '../../link/linkSettings.ts';
import { isChannelSetUp } from '../../messages/resolver.ts';
import { prepareFile } from '../../reports/requests.ts';
import { computeNextRun } from '../../reports/schedules/nextRun.ts';
import { coveredDays, latestRun } from '../../reports/schedules/period.ts';
import type { ReportSchedule } from '../../reports/schedules/records.ts';
import { dueSchedules, followClock, getSchedule, markRun } from '../../reports/schedules/schedules.ts';
import { clockStamp } from '../../settings/clock.ts';
import { daysInName } from '../../settings/daysInName.ts';
import { queueToEach, recipientsOf } from '../staffMessages.ts';
import type { ScheduleAnswers } from './records.ts';
import { reportEmail } from './reportEmail.ts';

const MISSED_DAYS_SENT = 7;

/** The cycle's step. A report that fails still moves on to its next run, or it would fail again every minute. */
export async function runDueSchedules(app: AppContext, at: Date): Promise<number> {
  const ctx = app.serviceContext();
  const due = dueSchedules(ctx, at);
  const alone = wentOnAlone(ctx.db);
  for (const schedule of due) {
    try {
      // A lost computer has sent what was due until then, and knew more than its backup.
      if (schedule.next_run_at! < alone) platform().log.info(`"${schedule.name}" goes on with its next run`);
      else if (schedule.report_key === END_OF_DAY) await catchUpEndOfDay(app, schedule, at);
      else await renderAndQueue(app, schedule, at, latestRun(schedule, app.settings().timezone, at));
    } catch (error) {
      platform().log.error(`Scheduled report "${schedule.name}" could not be prepared`, error);
    }
    // It may have been deleted while its report ran.
    if (getSchedule(ctx, schedule.id)) markRun(ctx, schedule.id, at);
  }
  followClock(ctx, at);
  return due.length;
}

/** Sends a schedule now, without moving its next run. */
export function runScheduleNow(
  app: AppContext,
  id: number,
): Promise<ScheduleAnswers['notifications.runSchedule']> {
  // As nobody: the report covers the whole business, whoever presses the button.
  return app.withRequest(async () => {
    const schedule = getSchedule(app.serviceContext(), id);
    if (!schedule) return { queued: 0 };
    if (schedule.report_key !== END_OF_DAY)
      return { queued: await renderAndQueue(app, schedule, new Date()) };
    const run = await runEndOfDay(eodDeps(app), schedule, new Date());
    return { queued: run.queued, run };
  });
}

export function eodDeps(app: AppContext): EndOfDayDeps {
  const channels = ['email', 'whatsapp'] as const;
  // A linked till may be asking.
  const host = app.link?.platform ?? platform();
  return {
    ctx: app.withRequest(() => app.serviceContext()),
    settings: app.settings(),
    words: app.documentTranslator(),
    enabledChannels: channels.filter((channel) => isChannelSetUp(app.notificationCenter.transport, channel)),
    syncs: app.settings().sync.enabled && app.modules().sync && app.cloud.apiClient() !== undefined,
    computer: { device_id: host.deviceId(), name: readLan(app.db, host).name },
    log: platform().log,
  };
}

/** A till that was off over a long weekend sends one summary for each missed day. */
async function catchUpEndOfDay(app: AppContext, schedule: ReportSchedule, at: Date): Promise<void> {
  let moment = new Date(schedule.next_run_at ?? at);
  for (let sent = 0; sent < MISSED_DAYS_SENT && moment <= at; sent++) {
    await runEndOfDay(eodDeps(app), schedule, moment);
    moment = new Date(computeNextRun(schedule, app.settings().timezone, moment));
  }
}

/**
 * Covers the days that were over at the moment `meantFor`. The keys name the pending run and what it covers, so each
 * recipient gets these figures once: one sent by hand during the day doesn't stand for that evening's.
 */
async function renderAndQueue(
  app: AppContext,
  schedule: ReportSchedule,
  at: Date,
  meantFor = at,
): Promise<number> {
  const ctx = app.serviceContext();
  const covered = coveredDays(schedule, app.settings().timezone, meantFor);
  const params = { ...reportParams().parse(schedule.params), ...covered };
  const report = await prepareFile(ctx, schedule.report_key, params, app.documentTranslator());
  const stamp = clockStamp(ctx, at);
  const today = stamp.slice(0, 10);
  const { days } = report;
  const period = days && [...new Set([days.from, days.to])].join(' – ');
  const title = `${report.title} — ${period ?? stamp}`;
  const figures = covered.to < today ? covered.to : stamp;
  const count = report.rows;
  const plain = [
    `${report.title} for ${app.settings().business_name}${period ? `, ${period}` : ''}.`,
    `${count} ${count === 1 ? 'row' : 'rows'}, prepared ${stamp}.`,
    'The full figures are attached as a spreadsheet file.',
  ].join('\n');
  let email: { text: string; html?: string } = { text: plain };
  try {
    email = reportEmail(ctx, schedule, report, { title, stamp });
  } catch (error) {
    platform().log.warn(`The email for "${schedule.name}" could not be laid out; it goes as text`, error);
  }
  const attachment = {
    name: `${schedule.report_key}-${daysInName(days, today)}.csv`,
    mime: 'text/csv',
    content: report.csv,
  };
  return queueToEach(
    ctx,
    recipientsOf(schedule.email_recipients, schedule.whatsapp_numbers),
    ({ channel, recipient }) => ({
      subject: title,
      ...(channel === 'email'
        ? { body: email.text, html: email.html, attachment }
        : { body: `${plain}\nAsk for the file by email if you need the detail.` }),
      dedupe_key: `schedule:${schedule.id}:${schedule.next_run_at ?? stamp}:${figures}:${channel}:${recipient}`,
      source: 'report_schedule',
      source_id: schedule.id,
    }),
  );
}
