import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../../context.ts';
import type { PlatformLog } from '../../../host/platform.ts';
import type { ReportSchedule } from '../../reports/schedules/records.ts';
import type { EndOfDayPreview, EndOfDayRun, SchedulableReport } from './records.ts';

/** What schedules need of the reports and of the end-of-day summary. */
export type ReportSource = {
  definitions: readonly (SchedulableReport & { detail?: boolean })[];
  /** Runs a report of the catalogue, off the main thread, and writes its CSV with the business's decimal places. */
  runReport(ctx: ServiceContext, key: string, params: ReportSchedule['params']): Promise<PreparedReport>;
  /** Builds the summary, records its run and queues its messages. */
  runEndOfDay(
    deps: EndOfDayDeps,
    schedule: EndOfDaySchedule,
    at: Date,
    options?: { test?: boolean; date?: string },
  ): Promise<EndOfDayRun>;
  previewEndOfDay(
    deps: EndOfDayDeps,
    params: ReportSchedule['params'],
    date?: string,
  ): Promise<EndOfDayPreview>;
};

export type PreparedReport = {
  title: string;
  columns: readonly { key: string; label: string; type?: string; optional?: boolean }[];
  rows: readonly Readonly<Record<string, unknown>>[];
  csv: string;
};

export type EndOfDayDeps = {
  ctx: ServiceContext;
  settings: AppSettings;
  words: Translator;
  /** Recipients on the other channels are left out, and the run's checks say so. */
  enabledChannels: readonly ('email' | 'whatsapp')[];
  log: PlatformLog;
};

/** The id is 0 for the test of a schedule that is not saved. */
export type EndOfDaySchedule = Pick<
  ReportSchedule,
  'id' | 'name' | 'params' | 'email_recipients' | 'whatsapp_numbers'
>;
