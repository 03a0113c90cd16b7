import type { ReportEntry, ReportResult } from '../../../shared/reports/report.ts';
import type { SavedCsv } from '../../platform/records.ts';

export interface ReportAnswers {
  'reports.list': ReportEntry[];
  'reports.run': ReportResult;
  'reports.exportCsv': SavedCsv;
}

/** Both included. */
export type Days = { from: string; to: string };
export type Period = Days & { days: number };

/** A fashion house's income of one kind. `share` is its percent of all streams. */
export type RevenueStream = { stream: string; amount: number; share: number };
