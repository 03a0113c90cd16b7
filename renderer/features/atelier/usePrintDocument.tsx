import { useT } from '../../core/language.ts';
import { useAttempt } from '../../kit/index.ts';
import { PrintPreview, type PrintPreviewRequest, usePrintPreview } from '../printPreview/index.ts';

/** `print` opens the preview at once and fills it when the document is made. Draw `dialog` once on the screen. */
export function usePrintDocument() {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { request, showAsync, hide } = usePrintPreview();
  return {
    print: (document: Omit<PrintPreviewRequest, 'html'>, makeHtml: () => Promise<string>) =>
      attempt(() => showAsync(document, makeHtml), { failed: t('fashion.print.failed') }),
    dialog: request && <PrintPreview {...request} open preferSheetPrinter onClose={hide} />,
  };
}
