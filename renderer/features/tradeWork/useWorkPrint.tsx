/*
 * Runs the loading of a printable page under `attempt`, which gets the message for a failure, and
 * passes only its `html` on to the preview. Until there is a request, `preview` holds nothing to
 * draw.
 */
import { useT } from '../../core/language.ts';
import { useAttempt } from '../../kit/index.ts';
import { PrintPreview, type PrintPreviewRequest, usePrintPreview } from '../printPreview/index.ts';

/** Shows a ticket or job card in the print preview. Draw `preview`. */
export function useWorkPrint() {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { request, showAsync, hide } = usePrintPreview();
  return {
    print(next: PrintPreviewRequest, load: () => Promise<{ html: string }>) {
      void attempt(() => showAsync(next, async () => (await load()).html), {
        failed: t('trades.print_failed'),
      });
    },
    preview: request && <PrintPreview open {...request} onClose={hide} />,
  };
}
