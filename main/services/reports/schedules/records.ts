import type { EndOfDayCheck } from '../../../../shared/reports/endOfDay.ts';
import type { Tables } from '../../../db/tables.ts';
import type { MessageChannel } from '../../messages/records.ts';

export type ScheduleTiming = {
  frequency: 'daily' | 'weekly' | 'monthly';
  /** 0 is Sunday. */
  day_of_week?: number | null;
  day_of_month?: number | null;
  /** "HH:MM" on this computer's clock. */
  time_of_day: string;
};

export type ReportSchedule = Required<ScheduleTiming> &
  Pick<
    Tables['report_schedules'],
    'id' | 'name' | 'report_key' | 'last_run_at' | 'next_run_at' | 'created_at' | 'updated_at'
  > & {
    params: Record<string, unknown>;
    email_recipients: string[];
    whatsapp_numbers: string[];
    is_active: boolean;
  };

/** "empty": nobody to send to. "held": the figures did not add up. "failed": the summary could not be prepared. */
export type RunStatus = 'queued' | 'empty' | 'held' | 'failed';

/** The headline figures of an end-of-day summary. */
export type RunSummary = { date?: string; net?: number; transactions?: number; [figure: string]: unknown };

export type ReportRun = Omit<Tables['report_runs'], 'status' | 'is_test' | 'checks_json' | 'summary_json'> & {
  status: RunStatus;
  is_test: boolean;
  checks: EndOfDayCheck[];
  summary: RunSummary | null;
  delivery: RunDelivery;
};

/** What became of a run's messages. */
export type RunDelivery = {
  sent: number;
  waiting: number;
  failed: number;
  errors: { recipient: string; channel: MessageChannel; error: string }[];
};
