import type { SalesAnswers } from '../../../main/services/sales/records.ts';
import { currentT } from '../../core/language.ts';
import type { ToastMessage } from '../../kit/index.ts';

/** Offers the other sales whose receipts were printed with the number that was looked up. */
export function otherReceipts(
  { others }: NonNullable<SalesAnswers['sales.byReceiptNo']>,
  open: (path: string) => unknown,
): ToastMessage | null {
  if (others.length === 0) return null;
  return {
    title: currentT().t('sales.list.same_number'),
    level: 'warning',
    actions: others.map(({ id, number }) => ({ label: number, onClick: () => void open(`/sales/${id}`) })),
  };
}
