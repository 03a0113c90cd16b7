export const reportsExport = {
  'reports.export.pdf_done': 'Report saved as PDF',
} as const;
