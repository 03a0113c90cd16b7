import type { ReportEntry, ReportResult } from '../../../shared/reports/report.ts';
import type { SavedCsv } from '../../host/records.ts';

export interface ReportAnswers {
  'reports.list': ReportEntry[];
  'reports.run': ReportResult;
  'reports.exportCsv': SavedCsv;
}
