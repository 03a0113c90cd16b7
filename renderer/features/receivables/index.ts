/** Payments on account and the payment status of a sale, for the customer, sale and payment pages. */

export { OpenSaleSummary } from './OpenSaleSummary.tsx';
export { PAYMENT_STATUSES, PaymentStatusBadge, saleStatus } from './PaymentStatusBadge.tsx';
export { mayBeSame, RecordedAlready } from './RecordedAlready.tsx';
export { RecordPaymentDialog, type RecordPaymentDialogProps } from './RecordPaymentDialog.tsx';
export { SpentAlready } from './SpentAlready.tsx';
export { otherReceipts } from './sameNumber.ts';
export { usePaymentReceipt } from './usePaymentReceipt.tsx';
