/*
 * Fetches the HTML of one shift's report when somebody asks to print it, and hands it to the print
 * preview. Until there is a request to show, `preview` is empty, so a screen can draw it from the
 * start.
 */
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt } from '../../kit/index.ts';
import { PrintPreview, usePrintPreview } from '../printPreview/index.ts';

/** `print` opens the shift's report in the print preview. Draw `preview` anywhere on the screen. */
export function useShiftReportPrint(id: number) {
  const { t } = useT();
  const { request, showAsync, hide } = usePrintPreview();
  const { attempt } = useAttempt();
  const report = {
    jobType: 'report',
    title: t('sales.cash.past_dialog.print_title', { id: String(id) }),
    reference: `SHIFT-${id}`,
    source: 'cash_shift',
    sourceId: id,
  } as const;
  const print = () =>
    attempt(() => showAsync(report, async () => (await call('cash.shiftReportHtml', { id })).html), {
      failed: t('sales.cash.past_dialog.print_failed'),
    });
  // `open` and `onClose` come after the spread, so they win over the same names in `request`.
  return { print, preview: request && <PrintPreview {...request} open onClose={hide} /> };
}
