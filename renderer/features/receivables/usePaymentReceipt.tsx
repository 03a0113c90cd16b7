/*
 * Fetches the receipt of a payment as HTML and hands it to the print preview. `open` starts this,
 * and `preview` stays empty until there is a request to show.
 */
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt } from '../../kit/index.ts';
import { PrintPreview, usePrintPreview } from '../printPreview/index.ts';

/** Opens the receipt of a payment on account in the print preview. The page draws `preview` once. */
export function usePaymentReceipt() {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { request, showAsync, hide } = usePrintPreview();

  // A first print carries no label; only `reprint` marks the copy.
  function open({ id, receipt_no }: { id: number; receipt_no: string }, reprint = false) {
    const receipt = {
      jobType: 'receipt',
      title: t('sales.payments.receipt_title', { number: receipt_no }),
      reference: receipt_no,
      source: 'customer_payment',
      sourceId: id,
    } as const;
    // Passed on as a function, so that fetching runs inside `attempt` and its failure is reported
    // like one of the preview.
    const load = async () =>
      (await call('payments.receiptHtml', { id, copyLabel: reprint ? 'REPRINT' : null })).html;
    return attempt(() => showAsync(receipt, load), { failed: t('sales.payments.print_failed') });
  }

  return { open, preview: request && <PrintPreview {...request} open onClose={hide} /> };
}
