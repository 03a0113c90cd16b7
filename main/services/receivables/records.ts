import type { DebtBucket, PaymentState } from '../../../shared/receivables/credit.ts';
import type { Tables } from '../../db/tables.ts';
import type { CustomerDetail } from '../customers/records.ts';

export interface ReceivableAnswers {
  'customers.receivePayment': CustomerDetail;
  'payments.record': PaymentDetail;
  'payments.get': PaymentDetail;
  'receivables.customer': CustomerReceivable;
  'receivables.openSales': OpenSale[];
}

export type OpenSale = Pick<
  Tables['sales'],
  'id' | 'receipt_no' | 'sale_date' | 'due_date' | 'total' | 'paid_total' | 'balance_due'
> & {
  /** The quote that the sale fulfilled. */
  invoice_id: number | null;
  invoice_no: string | null;
  status: PaymentState;
};

export type CustomerReceivable = {
  customer_id: number;
  /** Never below 0. */
  balance: number;
  ageing: Record<DebtBucket, number>;
  oldest_due: string | null;
  open: OpenSale[];
  reminders_opt_out: boolean;
  payment_terms_days: number | null;
};

/** A payment on account. Both `balance_after` figures are as of reading. */
export type PaymentDetail = {
  id: number;
  receipt_no: string;
  customer_id: number;
  customer_name: string;
  amount: number;
  method: string | null;
  reference: string | null;
  created_at: string;
  cashier_name: string | null;
  allocations: { sale_id: number; receipt_no: string; amount: number; balance_after: number }[];
  balance_after: number;
};
