import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useConfirm } from '../../kit/index.ts';

/**
 * Asks about an invoice number that another delivery of the supplier has: one person books a delivery when it comes, and
 * another books its goods anew when the bill is there.
 */
export function useNewInvoice({ supplier_id: supplierId }: PurchaseOrderDetail) {
  const { t, list } = useT();
  const confirm = useConfirm();
  return async (typed: string, confirmLabel: string): Promise<boolean> => {
    const invoiceNo = typed.trim();
    if (!invoiceNo) return true;
    const { rows } = await call('purchasing.list', { supplierId, invoiceNo });
    if (rows.length === 0) return true;
    const order = list(rows.map(({ po_number }) => po_number));
    return confirm({
      title: t('purchasing.receive.invoice'),
      message: t('purchasing.receive.invoice_recorded', { invoice: invoiceNo, order }),
      confirmLabel,
      tone: 'primary',
      focusCancel: true,
    });
  };
}
