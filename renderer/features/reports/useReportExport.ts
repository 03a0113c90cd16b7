/*
 * Has the main process write a report as CSV or PDF, then tells the person about the saved file.
 * Both exports go through one `attempt`, so they share `busy` and the same failure message.
 */
import type { ReportParams } from '../../../shared/reports/report.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt, useSavedFile } from '../../kit/index.ts';

/** Saves a report as a file, and says where it went or why it failed. */
export function useReportExport() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const showSaved = useSavedFile();
  const failed = t('reports.export.failed');
  return {
    busy,
    exportCsv: (key: string, params: ReportParams) =>
      attempt(
        async () => {
          // The answer also holds the number of rows, which the message repeats.
          const saved = await call('reports.exportCsv', { key, params });
          showSaved(saved, {
            title: t('reports.export.done'),
            body: t('reports.export.rows', { count: saved.rows }),
          });
        },
        { failed },
      ),
    exportPdf: (name: string, html: string) =>
      attempt(
        async () => {
          const saved = await call('documents.pdf', { name, html });
          // An answer without a path names no saved file, so nothing is announced.
          if ('path' in saved) showSaved(saved, { title: t('reports.export.pdf_done') });
        },
        { failed },
      ),
  };
}
