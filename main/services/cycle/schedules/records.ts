/*
 * Ties the channels of the schedule settings to the types of their answers, so that the handlers
 * in `requests.ts` are checked against one map, which `CycleAnswers` extends with the other
 * notification channels.
 */
import type { EndOfDaySection } from '../../../../shared/reports/endOfDay.ts';
import type { EndOfDayPreview, EndOfDayRun } from '../../endOfDay/records.ts';
import type { ReportRun, ReportSchedule } from '../../reports/schedules/records.ts';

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

/**
 * `scheduleOverview` cuts catalogue definitions down to these three fields.
 */
export type SchedulableReport = { key: string; title: string; group: string };
