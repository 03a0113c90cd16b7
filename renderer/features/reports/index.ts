/** For the pages that export or print a report. */

export { ReportBrandHeader } from './ReportBrandHeader.tsx';
export { useReportExport } from './useReportExport.ts';
