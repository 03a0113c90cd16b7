/**
 * Labels and messages for exporting a report. The row count is a plural message: 1 gives "1 row",
 * while 0 and 250 give "0 rows" and "250 rows".
 */
export const reportsExport = {
  'reports.export.csv': 'Export CSV',
  'reports.export.done': 'Report exported',
  'reports.export.rows': '{count, plural, one {# row} other {# rows}}',
  'reports.export.failed': 'Could not export the report',
  'reports.export.pdf_done': 'Report saved as PDF',
} as const;
