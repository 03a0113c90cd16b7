/*
 * Offers the report requests over IPC: listing and running need the right to view reports,
 * exporting a right of its own.
 */
import { handle, serve } from '../../ipc/registry.ts';
import { exportReport, listReports, runOfferedReport } from './requests.ts';

export function registerReportHandlers(): void {
  serve('reports.list', { permission: 'reports.view' }, listReports);
  serve('reports.run', { permission: 'reports.view' }, runOfferedReport);
  handle('reports.exportCsv', { permission: 'reports.export' }, exportReport);
}
