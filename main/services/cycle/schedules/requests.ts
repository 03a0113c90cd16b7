/** What the schedule cards of the notification settings ask for. */

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { findReport, REPORT_DEFINITIONS } from '../../../../shared/reports/catalogue/index.ts';
import { chooseColumns } from '../../../../shared/reports/columns.ts';
import { END_OF_DAY, EOD_SECTIONS, eodConfig } from '../../../../shared/reports/endOfDay.ts';
import { ACCOUNT_STATEMENT } from '../../../../shared/reports/report.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid, notFound } from '../../../errors.ts';
import type { AppContext } from '../../../host/context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { audit } from '../../audit/audit.ts';
import { runEndOfDay } from '../../endOfDay/run.ts';
import { assertOffered, offeredReports } from '../../reports/requests.ts';
import { mayKnow } from '../../reports/runReport.ts';
import type { ReportSchedule } from '../../reports/schedules/records.ts';
import { getRun } from '../../reports/schedules/runs.ts';
import { getSchedule, listSchedules, saveSchedule } from '../../reports/schedules/schedules.ts';
import type { ScheduleAnswers } from './records.ts';
import { eodDeps, runScheduleNow } from './runSchedules.ts';

/** What is scheduled already keeps its title, also for somebody who is not offered that report. */
export function scheduleOverview(ctx: ServiceContext): ScheduleAnswers['notifications.schedules'] {
  const schedules = listSchedules(ctx);
  const offered = offeredReports(ctx).filter(({ detail }) => !detail);
  // The set compares objects, not keys, so `offeredReports` and `findReport` must hand out the
  // very definitions that stand in `REPORT_DEFINITIONS`. A key that `findReport` doesn't know adds
  // `undefined`, which matches nothing.
  const shown = new Set([...offered, ...schedules.map(({ report_key }) => findReport(report_key))]);
  // Going through the catalogue, not the set, keeps its order and lists a report once, however
  // many schedules use it.
  const catalogue = REPORT_DEFINITIONS.filter((report) => shown.has(report)).map(({ key, title, group }) => ({
    key,
    title,
    group,
  }));
  return {
    schedules,
    reports: [{ key: END_OF_DAY, title: 'End-of-day summary', group: 'Summaries' }, ...catalogue],
    sections: EOD_SECTIONS,
  };
}

/**
 * A schedule runs as nobody, so only those who may run a report may have it sent, and only with what they see in it or what
 * its recipients get already.
 */
export function saveScheduleOfReport(
  ctx: ServiceContext,
  input: ChannelData<'notifications.saveSchedule'>,
): ScheduleAnswers['notifications.saveSchedule'] {
  const key = input.report_key;
  // The end-of-day summary is no report of the catalogue, so its key skips this check and the
  // next.
  if (key !== END_OF_DAY && !findReport(key)) {
    throw notFound(msg('errors.notifications_handlers.report_does_not_exist'), { key });
  }
  if (key !== END_OF_DAY) assertOffered(ctx, key);
  if (key === ACCOUNT_STATEMENT && !input.params?.customerId && !input.params?.supplierId)
    throw invalid(msg('errors.report_schedules.choose_account'), { field: 'customerId' });
  // Has to be read before `saveSchedule` replaces the stored recipients, or everybody would count
  // as known.
  const sent = sentAlready(ctx, input);
  const params =
    key === END_OF_DAY ? knownSummary(ctx, input.params, sent) : knownColumns(ctx, key, input.params, sent);
  return saveSchedule(ctx, { ...input, params });
}

type Params = ChannelData<'notifications.saveSchedule'>['params'];

/** What the schedule sent before, unless it now goes to somebody new. */
function sentAlready(
  ctx: ServiceContext,
  { id, report_key, email_recipients, whatsapp_numbers }: ChannelData<'notifications.saveSchedule'>,
): ReportSchedule['params'] | undefined {
  const before = id ? getSchedule(ctx, id) : undefined;
  // Also ends here for a new schedule, where `before` is undefined, and for one that changes to
  // another report, whose old params say nothing about the new one.
  if (before?.report_key !== report_key) return undefined;
  const known = [...before.email_recipients, ...before.whatsapp_numbers];
  const recipients = [...(email_recipients ?? []), ...(whatsapp_numbers ?? [])];
  // Taking recipients away keeps the old params. With a@ stored, a@ alone passes, while a@ and b@
  // together give undefined.
  return recipients.every((recipient) => known.includes(recipient)) ? before.params : undefined;
}

function knownColumns(
  ctx: ServiceContext,
  key: string,
  params: Params,
  sent: ReportSchedule['params'] | undefined,
): Params {
  // The key is known here, because `saveScheduleOfReport` has refused the others.
  const { columns } = findReport(key)!;
  const known = columns.filter((column) => mayKnow(ctx, column));
  if (known.length === columns.length) return params;
  // The columns that were asked for give way in both cases: to the stored ones if the recipients
  // get them already, otherwise to the default choice among those this user may know. So nobody
  // can add a hidden column by naming it.
  return { ...params, columns: sent ? sent.columns : chooseColumns(known).map((column) => column.key) };
}

/** The options of an end-of-day summary without its profit, for somebody who may not know that. */
export function knownSummary(ctx: ServiceContext, params: Params, sent?: ReportSchedule['params']): Params {
  if (may(ctx, 'reports.profit') || (sent && eodConfig(sent).sections.includes('profit'))) return params;
  const known = EOD_SECTIONS.filter((section) => section !== 'profit');
  // Sections `profit` and `tills` leave `tills`. If `profit` was the sole choice nothing is left,
  // and the summary gets the other sections instead of none.
  const chosen = known.filter((section) => eodConfig(params).sections.includes(section));
  return { ...params, sections: chosen.length > 0 ? chosen : known };
}

export async function sendScheduleNow(
  app: AppContext,
  { id }: ChannelData<'notifications.runSchedule'>,
): Promise<ScheduleAnswers['notifications.runSchedule']> {
  const result = await runScheduleNow(app, id);
  // Written in the name of whoever asked; the run itself went as nobody.
  audit(app.serviceContext(), 'notifications.schedule_run', 'report_schedule', id, null, result);
  await app.notificationCenter.flush('waiting');
  return result;
}

export async function testEndOfDay(
  app: AppContext,
  {
    name,
    params,
    email_recipients = [],
    whatsapp_numbers = [],
    date,
  }: ChannelData<'notifications.testEndOfDay'>,
): Promise<ScheduleAnswers['notifications.testEndOfDay']> {
  const ctx = app.serviceContext();
  // Called without `sent`, so a test never shows the profit to somebody who may not know it, even
  // if the saved schedule has it.
  const known = knownSummary(ctx, params) ?? {};
  const unsaved = { id: 0, name, params: known, email_recipients, whatsapp_numbers };
  const run = await runEndOfDay(eodDeps(app), unsaved, new Date(), { test: true, date });
  // Comes before `getRun`, so that the detail is read after the messages had their attempt.
  await app.notificationCenter.flush('waiting');
  audit(ctx, 'notifications.eod_test', 'report_run', run.run_id, null, run);
  return { run, detail: getRun(ctx, run.run_id) ?? null };
}
