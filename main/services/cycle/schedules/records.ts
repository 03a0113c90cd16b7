import type { EndOfDayCheck, EndOfDaySection } from '../../../../shared/reports/endOfDay.ts';
import type { ReportRun, ReportSchedule, RunStatus } from '../../reports/schedules/records.ts';

export interface ScheduleAnswers {
  'notifications.schedules': {
    schedules: ReportSchedule[];
    reports: SchedulableReport[];
    sections: readonly EndOfDaySection[];
  };
  'notifications.saveSchedule': ReportSchedule;
  'notifications.deleteSchedule': { ok: true };
  'notifications.runSchedule': { queued: number; run?: EndOfDayRun };
  'notifications.previewEndOfDay': EndOfDayPreview;
  'notifications.testEndOfDay': { run: EndOfDayRun; detail: ReportRun | null };
  'notifications.reportRuns': ReportRun[];
}

export type SchedulableReport = { key: string; title: string; group: string };

export type EndOfDayRun = {
  run_id: number;
  status: RunStatus;
  queued: number;
  date: string;
  report_status: EndOfDayCheck['status'] | null;
};

export type EndOfDayPreview = Record<'date' | 'subject' | 'text' | 'whatsapp' | 'html' | 'csv', string> & {
  status: EndOfDayCheck['status'];
  checks: EndOfDayCheck[];
};
