import type { PageResult } from '../../../shared/paging.ts';
import type { DebtBucket, PaymentState } from '../../../shared/receivables/credit.ts';
import type { ReminderChannel } from '../../../shared/receivables/paymentReminders.ts';
import type { Tables } from '../../db/tables.ts';
import type { SavedCsv, SavedFileResult } from '../../platform/records.ts';
import type { CustomerDetail, ItemRefusal } from '../customers/records.ts';
import type { OutboxStatus } from '../messages/records.ts';

export interface ReceivableAnswers {
  'customers.receivePayment': CustomerDetail;
  'payments.record': PaymentDetail;
  'payments.void': PaymentDetail;
  'payments.get': PaymentDetail;
  'receivables.customer': CustomerReceivable;
  'receivables.openSales': OpenSale[];
  'payments.list': PaymentPage;
  'payments.exportCsv': SavedCsv;
  'payments.receiptHtml': { html: string };
  'receivables.channels': ReminderChannels;
  'receivables.reminders': PaymentReminder[];
  'receivables.setOptOut': CustomerReceivable;
  'receivables.runReminders': ReminderScan;
  'receivables.statementPdf': SavedFileResult & { count: number };
  'receivables.send': SendResult;
}

export type OpenSale = Pick<
  Tables['sales'],
  'id' | 'receipt_no' | 'sale_date' | 'due_date' | 'total' | 'paid_total' | 'balance_due' | 'source'
> & {
  /** The quote that the sale fulfilled. */
  invoice_id: number | null;
  invoice_no: string | null;
  status: PaymentState;
  /** Its money comes from whoever brings the order, and not from the customer. */
  carrier_collects: boolean;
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
  is_voided: number;
  branch_id: number | null;
};

/** A sale's tender, a payment on account, or a refund (with a negative amount). `id` is the row's in its own table. */
export type PaymentListRow = {
  key: string;
  kind: 'sale' | 'account' | 'refund';
  id: number;
  created_at: string;
  amount: number;
  method: string | null;
  payment_method_id: number | null;
  reference: string | null;
  document_no: string | null;
  sale_id: number | null;
  invoice_id: number | null;
  invoice_no: string | null;
  customer_id: number | null;
  /** Null for the walk-in customer. */
  customer_name: string | null;
  user_id: number | null;
  cashier_name: string | null;
  branch_id: number | null;
  branch_name: string | null;
  status: 'received' | 'refunded' | 'voided';
};

export type PaymentPage = PageResult<PaymentListRow> & {
  /** Over every matching row, the payments of voided sales included. Rows without a method have the method "". */
  totals: { amount: number; count: number; by_method: { method: string; amount: number; count: number }[] };
};

/** Whether a message to a customer can leave by each channel now. */
export type ReminderChannels = Record<ReminderChannel, boolean>;
export type ReminderKind = 'auto' | 'manual' | 'statement';
export type ReminderScan = { checked: number; sent: number; quiet: boolean };

export type PaymentReminder = Omit<Tables['payment_reminders'], 'kind' | 'channel'> & {
  kind: ReminderKind;
  channel: ReminderChannel;
  receipt_no: string | null;
  outbox_status: OutboxStatus | null;
  user_name: string | null;
};

export type SendResult = { queued: number; skipped: (ItemRefusal & { id: number; name: string })[] };

export type StatementCustomer = Pick<
  Tables['customers'],
  'name' | 'code' | 'phone' | 'email' | 'address' | 'account_balance'
> &
  Pick<CustomerReceivable, 'balance' | 'ageing' | 'open'> & {
    /** What the bank hasn't paid yet of their cheques, which the balance still has. */
    cheques: number;
    /** The latest ten payments on account, newest first. */
    payments: {
      id: number;
      receipt_no: string | null;
      created_at: string;
      method: string | null;
      amount: number;
    }[];
  };
