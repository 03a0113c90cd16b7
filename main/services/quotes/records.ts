import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { QuoteStatus } from '../../../shared/quotes/quotes.ts';
import type { Tables } from '../../db/tables.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { SavedFileResult } from '../../platform/records.ts';

/** The tables and channels call a quote an invoice. */
export type Invoice = Omit<Tables['invoices'], 'status'> & {
  status: Exclude<QuoteStatus, 'expired'>;
  effective_status: QuoteStatus;
  customer_name: string | null;
  customer_phone: string | null;
  customer_email: string | null;
  prepared_by: string | null;
  /** Of the sale that the quote became. */
  receipt_no: string | null;
  sale_balance_due: number | null;
  sale_due_date: string | null;
};

/** `discount_amount` is the line's whole discount: its own amount, its percentage and its share of the order's. */
export type InvoiceItem = Omit<Tables['invoice_items'], 'tax_inclusive'> & { tax_inclusive: boolean };

export type InvoiceWithItems = { invoice: Invoice; items: InvoiceItem[] };

export type OpenQuoteSummary = { count: number; value: number; expiring_soon: number; expired: number };

export type QuoteCart = {
  invoice_id: number;
  invoice_no: string;
  customer_id: number;
  customer_name: string;
  note: string | null;
  /** Both are 0: the lines already hold their shares of the quote's order discount. */
  order_discount_amount: number;
  order_discount_percent: number;
  quoted_total: number;
  custom_fields: CustomFieldValues;
  /** Ready to be sent to checkout. */
  lines: ChannelInput<'sales.checkout'>['lines'];
};

export type SentQuote = { queued: boolean; recipient: string; invoice: Invoice };

export interface QuoteAnswers {
  'invoices.list': PageResult<Invoice>;
  'invoices.get': InvoiceWithItems;
  'invoices.save': InvoiceWithItems;
  'invoices.html': { html: string };
  'invoices.pdf': SavedFileResult & { invoice_no: string };
  'invoices.send': SentQuote;
  'invoices.toCart': QuoteCart;
  'invoices.saveCustomFields': { ok: true };
  'invoices.cancel': Invoice;
}
